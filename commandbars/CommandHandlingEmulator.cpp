#include "commandbars/CommandHandlingEmulator.h"

#include "binding/IDataContext.h"
#include "core/DynamicCommandsMgr.h"
#include "core/IFrameWrkMgr.h"
#include "items/ControlFactory.h"
#include "platform/mfc/message-map.h"
#include "uiconfig/GlobalItemProperties.h"
#include "uiconfig/IGlobalItemPropMgr.h"

unsigned WCommandHandlingEmulator::GetCommandId(const WCmnUI_Guid& item) {
    const auto known = std::find(items.begin(), items.end(), item);
    const unsigned id = FirstId + static_cast<unsigned>(known - items.begin());
    if (id > LastId) return 0;
    if (known == items.end()) items.push_back(item);
    return id;
}

int WCommandHandlingEmulator::OnCmdMsg(unsigned id, int code, void* extra, AFX_CMDHANDLERINFO* handlerInfo) {
    if (id < FirstId || id - FirstId >= items.size()) return 0;
    if (code != CN_COMMAND && code != CN_UPDATE_COMMAND_UI) return 0;

    WCmnUI_GlobalItemProperties* item = nullptr;
    _ICmnUI_GlobalItemPropMgr* const properties = frameworkManager->GetDataContext()->GetGIPMgr();
    if (!properties || !properties->FindItemProperties(items[id - FirstId], item, true)) return 0;

    const bool isControl = !item->GetType().IsEmpty();
    const TmsStringT<wchar_t> command = isControl ? TmsStringT<wchar_t>() : item->GetDynamicCommand();
    if (!isControl && command.IsEmpty()) return 0;
    if (handlerInfo) return 1;

    CCmdUI* const state = code == CN_UPDATE_COMMAND_UI ? static_cast<CCmdUI*>(extra) : nullptr;
    if (isControl) {
        if (state)
            item->ControlFactory().UpdateCommandUI(*item, *state);
        else
            item->ControlFactory().InvokeControl(*item);
        return 1;
    }
    auto* const commands = frameworkManager->GetInterface<ICmnUI_DynamicCommandsMgr>();
    WCmnUI_DynamicCategory* const category =
        commands ? commands->FindCategoryByName(item->DynamicCategory()) : nullptr;
    if (state) state->Enable();
    if (category && state)
        category->OnCommandUpdate(*state, command);
    else if (category)
        RunDynamicCommand(*category, command);
    return 1;
}
