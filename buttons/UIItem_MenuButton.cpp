#include "buttons/UIItem_MenuButton.h"

#include "binding/IDataContext.h"
#include "buttons/BarItems.h"
#include "buttons/GeneratedItems.h"
#include "core/IUIItemFactory.h"
#include "items/AbstractItemVisitor.h"
#include "items/Exception.h"
#include "items/UIItemContainer.h"
#include "platform/resources.h"
#include "platform/utils/exceptions.h"
#include "uiconfig/GlobalItemProperties.h"

using Str = TmsStringT<wchar_t>;

CMenu* WCmnUI_UIItem_MenuButton::GetMenu() { return CMenu::FromHandle(menu); }

// Shows the entries of the native menu in a flyout. Leaves out entries whose item is not available.
int WCmnUI_UIItem_MenuButton::OnDDBDropDown() {
    return TmsPlatform::Guarded([this] { return ShowMenuAsFlyout(); });
}

int WCmnUI_UIItem_MenuButton::ShowMenuAsFlyout() {
    ICmnUI_FrameWrkMgr* const manager = GetItemContainer() ? GetItemContainer()->GetFrameWrkMgr() : nullptr;
    const WCmnUI_Guid bar = WCmnUI_Guid::NewGuid();
    WCmnUI_ToolBarData* const data = CreateTemporaryMenu(manager, bar, GetDataContext(), L"MenuButton Menu");
    if (!data) return 0;
    _ICmnUI_ModeData* const mode = data->GetCurrentModeData();

    // Creating an item without a caption may fail, and then the menu would not open. So an entry without text
    // borrows the caption of an earlier entry, if there is one.
    GeneratedEntryText text{Str()};
    for (int i = 0, count = GetMenu() ? GetMenu()->GetMenuItemCount() : 0; i < count; ++i) {
        std::wstring entryText;
        GetMenu()->GetMenuString(i, entryText, MF_BYPOSITION);
        if (!entryText.empty()) text = GeneratedEntryText(entryText);
        try {
            AddEntry(*mode, i, text);
        } catch (const WCmnUI_ExceptionItemNotAvailable&) {  // the other entries are still shown
        }
    }
    return ShowFlyoutBar(bar, GetDataContext());
}

void WCmnUI_UIItem_MenuButton::AddEntry(_ICmnUI_ModeData& mode, int position,
                                        const GeneratedEntryText& text) {
    const auto& creators = Framework::UI::Experimental::GetUIItemCreators();
    auto* const factory = GetItemContainer()->GetFrameWrkMgr()->GetInterface<_ICmnUI_UIItemFactory>();
    const unsigned id = GetMenu()->GetMenuItemID(position);
    const unsigned state = GetMenu()->GetMenuState(position, MF_BYPOSITION);
    _ICmnUI_UIItem* const parent = GetPlaceHolderParent();

    WCmnUI_Guid guid;
    if (id == GetCommandID())
        guid = factory->CreateTemporaryItem(creators.menuButton, id, text.caption, text.tooltip, Str(),
                                            text.newForVersion);
    else if (parent && id == parent->GetCommandID())
        guid = factory->CreateTemporaryItem(creators.commandButton, id, text.caption, text.tooltip, Str(),
                                            text.newForVersion);
    else
        guid = factory->GetPlaceholderItem(GetDataContext(), id, GetItemContainer()->GetContainerKind(),
                                           text.caption, text.tooltip, Str(), text.newForVersion, state);

    // If entries before this one were left out, the index of the item is not `position`.
    const int index = mode.InsertTemporaryItem(guid, GetDataContext(), position);
    _ICmnUI_ItemBundle* bundle = nullptr;
    if (index < 0 || !mode.GetBundleAt(index, &bundle)) return;
    _ICmnUI_UIItem* const item = bundle->GetItem(1, true);
    if (!item) return;
    if (const HMENU subMenu = ::GetSubMenu(menu, position)) item->SetSubMenu(subMenu);
    item->CheckItem((state & MF_CHECKED) != 0);
}

void WCmnUI_UIItem_MenuButton::AcceptVisitor(WCmnUI_AbstractItemVisitor& visitor) {
    visitor.VisitMenuButton(*this);
}
