/*
 * Opens a flyout bar either at once or after the container's delay. The buttons of this class
 * share one timer and one pending pointer, so a new request replaces the earlier one. OnDelayTimer
 * takes the pending button and opens its flyout only if the button is still in a container and
 * still the flyout owner.
 */
#include "buttons/UIItem_FlyoutButton.h"

#include <utility>

#include "buttons/BarItems.h"
#include "items/AbstractItemVisitor.h"
#include "items/UIItemContainer.h"
#include "uiconfig/GlobalItemProperties.h"

namespace {

constexpr UINT_PTR kDelayTimerId = 1999;

}  // namespace

WCmnUI_UIItem_FlyoutButton* WCmnUI_UIItem_FlyoutButton::pendingButton = nullptr;
UINT_PTR WCmnUI_UIItem_FlyoutButton::delayTimer = 0;

WCmnUI_UIItem_FlyoutButton::~WCmnUI_UIItem_FlyoutButton() {
    // The timer may still run; with the pointer cleared, its callback finds nothing to open
    // instead of a destroyed button.
    if (pendingButton == this) pendingButton = nullptr;
}

int WCmnUI_UIItem_FlyoutButton::OnDDBDropDown() {
    const auto self = TmsUtils::GetWeak<WCmnUI_UIItem>(this);
    // Cancels a delayed opening, which would otherwise show the flyout a second time.
    pendingButton = nullptr;
    ShowFlyout();
    if (self) InvalidateItem(false);
    return 1;
}

int WCmnUI_UIItem_FlyoutButton::OnDDBDelayDropDown() {
    if (delayTimer) KillTimer(nullptr, std::exchange(delayTimer, 0));
    pendingButton = this;
    const int delay = GetItemContainer() ? GetItemContainer()->GetFlyoutDelayTime() : 0;
    // With a null window, SetTimer makes up an ID of its own, so KillTimer needs the returned
    // value and not kDelayTimerId.
    if (delay > 0)
        delayTimer = SetTimer(nullptr, kDelayTimerId, static_cast<UINT>(delay), &OnDelayTimer);
    else
        ShowFlyout();
    return 1;
}

void WCmnUI_UIItem_FlyoutButton::OnDelayTimer(HWND, UINT, UINT_PTR, DWORD) {
    KillTimer(nullptr, std::exchange(delayTimer, 0));
    WCmnUI_UIItem_FlyoutButton* const button = std::exchange(pendingButton, nullptr);
    // The pointer may have moved on to another item meanwhile.
    if (button && button->GetItemContainer() && button->IsFlyoutOwner()) button->ShowFlyout();
}

WCmnUI_Guid WCmnUI_UIItem_FlyoutButton::GetFlyoutBar() { return GlobalProperties().GetFlyoutBarRef(); }

void WCmnUI_UIItem_FlyoutButton::ShowFlyout() {
    RedrawItem();
    ShowFlyoutBar(GetFlyoutBar(), GetFlyoutDataContext());
}

bool WCmnUI_UIItem_FlyoutButton::HasEnabledContent() {
    IDataContext* const context = GetDataContext();
    return HasEntryToOffer(FindBar(GetFrameWorkMgr(), GetFlyoutBar(), context), context,
                           GetItemContainer() && GetItemContainer()->HidesDisabledItems());
}

void WCmnUI_UIItem_FlyoutButton::DragEnter(const WCmnUI_Guid& guid) {
    if (CWnd* const window = GetParentContainerWnd()) window->SetFocus();
    // A button that is dragged over itself opens nothing.
    if (guid != GetGUID()) OnDDBDropDown();  // opens the bar, into which the dragged item can be dropped
}

void WCmnUI_UIItem_FlyoutButton::AcceptVisitor(WCmnUI_AbstractItemVisitor& visitor) {
    visitor.VisitFlyoutButton(*this);
}
