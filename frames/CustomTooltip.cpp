#include "frames/CustomTooltip.h"

#include "binding/DataContext.h"
#include "core/IFrameWrkMgr.h"
#include "frames/CustomTooltipElement.h"
#include "frames/UserInterfaceMgr.h"
#include "platform/glazier/services.h"
#include "platform/resources.h"
#include "platform/windows/desktop.h"

namespace {

using Str = TmsStringT<wchar_t>;
using Framework::TextParser;

// Never destroyed: the last tooltip may remove itself after static objects are destroyed.
std::map<Str, CustomTooltip*>& Tooltips() {
    static auto* const tooltips = new std::map<Str, CustomTooltip*>;
    return *tooltips;
}

Str TextOf(const std::map<int, Str>& tips, int id) {
    const auto found = tips.find(id);
    return found == tips.end() ? Str() : Framework::Resources::GetString(found->second);
}

}  // namespace

CustomTooltip::CustomTooltip(IDataContext* context, const Str& guid)
    : guid(guid), context(TmsUtils::GetWeak(dynamic_cast<DataContext*>(context))) {
    Tooltips()[guid] = this;
}

CustomTooltip::~CustomTooltip() {
    if (const auto found = Tooltips().find(guid); found != Tooltips().end() && found->second == this)
        Tooltips().erase(found);
    DataContext* const alive = GetFrameworkManager() ? context.Lock() : nullptr;
    if (!tipWindow || !alive) return;
    if (IUserInterfaceMgr* manager = alive->GetUIMgr())
        manager->CloseDialog(WCmnUI_Guid(guid), IUserInterfaceMgr::CloseAtOnce, alive);
}

int CustomTooltip::Release() {
    const int left = --references;
    if (left == 0) delete this;
    return left;
}

HWND CustomTooltip::Show(HWND window) {
    DataContext* const alive = GetFrameworkManager() ? context.Lock() : nullptr;
    WUserInterfaceMgr* manager = UIMgrOf(alive);
    if (!manager) return tipWindow = nullptr;
    if (!manager->FindFrame(guid, alive))
        if (WCustomTooltip* tooltip =
                manager->CreateCustomTooltipElement(manager, WCmnUI_Guid(guid), alive)) {
            tooltip->scale = Glazier::Metrics(window).Scale();
            if (!tooltip->ShowAsTooltip()) manager->DestroyElement(tooltip);
        }
    return tipWindow = manager->GetFrameHandle(guid, alive).GetWindow();
}

ITamsoTip* Framework::CreateTooltip(IDataContext* context, const WCmnUI_Guid& tooltipGuid) {
    const Str guid = tooltipGuid.GetString();
    if (const auto found = Tooltips().find(guid); found != Tooltips().end() && found->second->HasContext()) {
        found->second->AddRef();
        return found->second;
    }
    return new CustomTooltip(context, guid);
}

LRESULT HandleTamsoTooltipMessage(CWnd& window, WPARAM code, LPARAM request, std::map<int, Str>& tips,
                                  HINSTANCE) {
    auto& query = *reinterpret_cast<ToolTipQuery*>(request);
    switch (static_cast<ToolTipRequest>(code)) {
        case ToolTipRequest::MayShow:
            if (CMNUIIsToolTipsEnabled()) query.flags |= 1;
            return 1;
        case ToolTipRequest::FindTool:
            query.id = -1;
            for (const auto& tip : tips) {
                CWnd* control = window.GetDlgItem(tip.first);
                if (!control || !control->IsWindowVisible()) continue;
                CRect rect;
                control->GetWindowRect(&rect);
                if (!rect.PtInRect(query.point)) continue;
                query.id = tip.first;
                break;
            }
            return 1;
        case ToolTipRequest::Texts:
            if (const Str text = TextOf(tips, query.id); query.id != -1 && !text.IsEmpty()) {
                TextParser::GetTipHeaderText(text, query.header);
                TextParser::GetTipText(text, query.text);
                TextParser::GetTipGuid(text, query.guid);
            }
            return 1;
        case ToolTipRequest::CustomTip: {
            Str guid;
            ICmnUI_FrameWrkMgr* manager = GetFrameworkManager();
            if (query.id == -1 || !manager || !TextParser::GetTipGuid(TextOf(tips, query.id), guid) ||
                guid.IsEmpty())
                return 0;
            return reinterpret_cast<LRESULT>(
                Framework::CreateTooltip(manager->GetDataContext(), WCmnUI_Guid(guid)));
        }
        default:
            return 0;
    }
}
