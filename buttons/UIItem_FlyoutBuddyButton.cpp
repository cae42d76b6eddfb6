/*
 * Stands in for the primary item of its bundle: it shows that item's icon and, if the item's type
 * is empty, uses its command ID. Each opening builds a temporary bar under a new GUID, puts the
 * primary item into it and shows it through ShowFlyoutBar. Without a bundle no flyout opens, and
 * the icon comes from the base class.
 */
#include "buttons/UIItem_FlyoutBuddyButton.h"

#include "buttons/BarItems.h"
#include "items/AbstractItemVisitor.h"
#include "items/UIItemContainer.h"
#include "platform/utils/exceptions.h"
#include "uiconfig/GlobalItemProperties.h"

// Callers must check GetItemBundle for null first; this method does not.
WCmnUI_GlobalItemProperties& WCmnUI_UIItem_FlyoutBuddyButton::GetBuddyItem() const {
    return GetItemBundle()->GetPrimaryItemProperties();
}

int WCmnUI_UIItem_FlyoutBuddyButton::CreateItem(_ICmnUI_UIItemContainer& container) {
    const int created = WCmnUI_UIItem::CreateItem(container);
    GlobalProperties().SetFlyoutBarRef(WCmnUI_Guid::NewGuid());
    return created;
}

void WCmnUI_UIItem_FlyoutBuddyButton::ShowFlyout() {
    if (!GetItemContainer() || !GetItemBundle()) return;
    const WCmnUI_Guid bar = WCmnUI_Guid::NewGuid();
    GlobalProperties().SetFlyoutBarRef(bar);
    WCmnUI_ToolBarData* const data =
        CreateTemporaryMenu(GetItemContainer()->GetFrameWrkMgr(), bar, GetDataContext(), L"FlyoutBuddy Bar");
    if (!data) return;
    data->GetCurrentModeData()->InsertItem(GetBuddyItem().GetGuid(), static_cast<unsigned>(-1), false);
    RedrawItem();
    ShowFlyoutBar(bar, GetDataContext());
}

unsigned WCmnUI_UIItem_FlyoutBuddyButton::GetCommandID() const {
    if (!GetItemBundle()) return kMadeInCodeCommand;
    WCmnUI_GlobalItemProperties& buddy = GetBuddyItem();
    return buddy.GetType().IsEmpty() ? buddy.GetCommandId() : kMadeInCodeCommand;
}

int WCmnUI_UIItem_FlyoutBuddyButton::GetIcon(TmsStringT<wchar_t>& icon) const {
    icon = {};
    if (GetItemBundle()) icon = TmsPlatform::Guarded([this] { return GetBuddyItem().GetIcon(); });
    return icon.IsEmpty() ? WCmnUI_UIItem_FlyoutButton::GetIcon(icon) : 1;
}

// Ignores the argument and passes 1, so the flyout can be opened whatever the state of the item in
// it.
int WCmnUI_UIItem_FlyoutBuddyButton::EnableItem(int) { return WCmnUI_UIItem_FlyoutButton::EnableItem(1); }

void WCmnUI_UIItem_FlyoutBuddyButton::AcceptVisitor(WCmnUI_AbstractItemVisitor& visitor) {
    visitor.VisitFlyoutBuddyButton(*this);
}
