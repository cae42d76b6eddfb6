// The pop-ups that a toolbar opens itself: its context menu, quick customizing, and the items that did not
// fit.
#include "binding/ActiveViewDataContextDS.h"
#include "commandbars/BarDataMgr.h"
#include "commandbars/QuickCustomizeDS.h"
#include "commandbars/ToolbarContainer.h"
#include "core/AppEventBroadcaster.h"
#include "frames/MFCFlyoutVisual.h"
#include "frames/UserInterfaceMgr.h"
#include "frames/Visual.h"
#include "items/IItemBundle.h"
#include "items/IUIItem.h"
#include "items/KnownGuids.h"

namespace {

constexpr wchar_t contextBar[] = L"b298b2cb-c7f0-4266-aaf1-28c6b18592b1";
// The context menu's own bar is in this list, so a right click inside the open menu does not open
// it again. OnContextMenu checks the list late, so items on these bars can still show menus of
// their own.
constexpr const wchar_t* barsWithoutContextMenu[] = {
    contextBar,
    L"85cba9f9-ea49-4982-a00b-48c1f406384b",
    L"eba2e69e-cd1c-432f-bcfd-3fb8b5b6b035",
    L"e89409c1-e7ca-4a3f-86f7-fe834adaa2aa",
    L"784cd2ac-8c6b-45e6-86fd-50e7574b8182",
    L"2f38543e-e2b5-4bff-9bb3-ffd61a14ac8d",
    L"c652de37-7274-4560-b913-83044fe7ef5c",
    L"24ea2307-bd08-4322-98dc-0f023e5da4ae",
    L"85a1ccf6-f7d6-4934-a975-484500f1d308",
};
constexpr wchar_t overflowBar[] = L"tmsfrmwk_overflowbar_horizontal";
constexpr wchar_t verticalOverflowBar[] = L"tmsfrmwk_overflowbar_vertical";
// OnDestroy and HandleKeyMessage walk this list to close pop-ups. A dialog opened through OpenAt
// has to be listed here, or it stays open when the bar is destroyed.
constexpr const wchar_t* ownDialogs[] = {kQuickCustomizeDialog, overflowBar, verticalOverflowBar};

// Returns the direction away from the side at which the bar is docked. `unchanged`: the result if the bar is
// docked at no side.
IPopupDialogOwner::LaunchDirection DirectionFrom(DockPosition side,
                                                 IPopupDialogOwner::LaunchDirection unchanged) {
    switch (side) {
        case DockPosition_Top:
            return IPopupDialogOwner::BelowAtRight;
        case DockPosition_Bottom:
            return IPopupDialogOwner::AboveAtRight;
        case DockPosition_Left:
            return IPopupDialogOwner::RightAtBottom;
        case DockPosition_Right:
            return IPopupDialogOwner::LeftAtBottom;
        default:
            // Callers pass the owner's current direction, so a bar docked at no side keeps the
            // direction that was set last.
            return unchanged;
    }
}

// Closes the dialog if it is open, and returns whether it was.
bool CloseIfOpen(WUserInterfaceMgr& manager, const wchar_t* dialog) {
    // Looks only at the dialog's name, so it also closes a dialog that another bar has opened.
    // FindOwnPopup tells the bars apart.
    if (!manager.IsFrameOpen(dialog, nullptr)) return false;
    manager.CloseDialog(dialog, IUserInterfaceMgr::CloseWithCancel, nullptr);
    return true;
}

}  // namespace

// Null if the bar has no frame or the frame's visual is not a pop-up, so callers must test the
// result.
IPopupDialogOwner* WToolbarContainer::GetPopupOwner() {
    WFrameWindow* const frame = GetFrameElement();
    auto* const popup = frame ? dynamic_cast<IPopup*>(frame->GetVisual()) : nullptr;
    return popup ? popup->LockOwner() : nullptr;
}

// Climbs from a bar in a flyout or pop-up to the bar that launched it, and on from there. With a
// docked bar A that opens flyout B, which opens flyout C, a call on C takes two steps and returns
// A. A bar that no other bar launched returns itself.
WToolbarContainer& WToolbarContainer::GetLaunchingBar() {
    WToolbarContainer* bar = this;
    for (int steps = 0; steps < 16; ++steps) {  // the limit prevents an endless loop
        WToolbarContainer* launcher = nullptr;
        auto* const conductor = bar->GetFlyoutConductor();
        if (bar->IsInFlyout() && conductor) {
            const Str flyout = bar->GetFrameElement()->GetId();
            launcher = dynamic_cast<WToolbarContainer*>(conductor->GetLaunchContainer(flyout));
        } else if (IPopupDialogOwner* const owner = bar->GetPopupOwner()) {
            // FromHandlePermanent finds only windows that already have a lasting MFC object.
            // FromHandle could create a temporary plain CWnd, for which the cast would fail
            // anyway.
            launcher = dynamic_cast<WToolbarContainer*>(
                CWnd::FromHandlePermanent(owner->PopupGetOwnerWindow().GetWindow()));
        }
        // Tested before the step, so the result is the last bar that was reached with a live
        // window.
        if (!launcher || launcher == bar || !IsWindow(launcher->m_hWnd)) break;
        bar = launcher;
    }
    return *bar;
}

LRESULT WToolbarContainer::OnContextMenu(WPARAM wParam, LPARAM lParam) {
    if (ContainerIsCustomizeModeOn()) return 0;
    // Windows passes -1 instead of a position if the menu was requested by keyboard. The menu then
    // opens at the lower left corner of the focused item, or at the client origin if no item has
    // the focus.
    const bool isByKey = lParam == -1;
    CPoint point(lParam), inside = point;
    ScreenToClient(&inside);
    _ICmnUI_UIItem* const item = isByKey ? GetFocusItem() : ItemFromPoint(inside, false);
    if (isByKey) {
        const CRect place = item ? item->GetLayoutRect() : CRect();
        point = CPoint(place.left, place.bottom);
        ClientToScreen(&point);
    }
    CWnd* const window = FromHandle(reinterpret_cast<HWND>(wParam));
    // The item may show a menu of its own.
    if (item && item->IsItemEnabled() && item->OnItemContextMenu(window, point)) return 0;

    // Comes after the item's own menu, which therefore also works on bars that cannot be
    // customized.
    if (!customizable.GetValue()) return 0;
    for (const wchar_t* bar : barsWithoutContextMenu)
        if (GetGUID() == bar) return 0;

    // wParam is the window that was clicked. If it is a child window of the bar, the menu still
    // opens, but no new target is announced.
    if (reinterpret_cast<HWND>(wParam) == m_hWnd) {
        IAppEventBroadcaster::Announce(L"TargetBarChanged",
                                       static_cast<Framework::Internal::IBarInstance*>(this));
        // The hot item takes precedence over the one found by position or focus.
        _ICmnUI_UIItem* const target = GetHotItem() ? GetHotItem() : item;
        if (target && target->GetItemBundle() && !target->GetItemBundle()->IsTemporary())
            IAppEventBroadcaster::Announce(L"TargetItemChanged", target);
    }
    if (IPopupDialogOwner* const owner = GetPopupOwner())
        contextOwner.alwaysOnTop = owner->PopupGetAlwaysOnTop();
    // An empty rectangle in screen coordinates: the menu starts at the point itself.
    contextOwner.launchSiteRect = CRect(point, point);
    contextOwner.ownerWindow = Framework::PEHandle(GetAncestor(m_hWnd, GA_ROOT));
    OpenFlyoutBar(
        contextBar, GetDataContext(), contextOwner,
        {.opening = FlyoutBarOptions::ByMouse | FlyoutBarOptions::AtPointer, .isFromHorizontalBar = false});
    return 0;
}

// Takes client coordinates and converts them for the owner. Set the launch direction before the
// call. The owner must be a member, not a local, because FindOwnPopup recognizes the pop-up by the
// owner's address.
void WToolbarContainer::OpenAt(const CRect& clientRect, WBasePopupDialogOwner& owner, const wchar_t* dialog) {
    owner.launchSiteRect = clientRect;
    ClientToScreen(&owner.launchSiteRect);
    GetUIManager()->ShowPopupDialog(dialog, &owner, true, true);
}

// Returns the open pop-up `dialog` if this bar has opened it, else null.
IPopup* WToolbarContainer::FindOwnPopup(const wchar_t* dialog) {
    // Bars share the dialog names, so an open dialog may belong to another bar. Only the address
    // of its owner shows who opened it.
    WUserInterfaceMgr* const manager = GetUIManager();
    IElement* const frame = manager ? manager->FindFrame(dialog, nullptr) : nullptr;
    auto* const popup = frame ? dynamic_cast<IPopup*>(frame->GetVisual()) : nullptr;
    IPopupDialogOwner* const owner = popup ? popup->LockOwner() : nullptr;
    return owner == &quickCustomizeOwner || owner == &overflowOwner ? popup : nullptr;
}

void WToolbarContainer::OnDestroy() {
    // Runs before the base class handles the destruction, while the owners that these pop-ups
    // refer to still exist.
    for (const wchar_t* dialog : ownDialogs)
        if (IPopup* const popup = FindOwnPopup(dialog)) popup->Close(false);
    WCompositeItemBase::OnDestroy();
}

bool WToolbarContainer::HandleKeyMessage(MSG* message) {
    // A bar inside a flyout leaves Escape entirely to the base class. Otherwise the base class
    // still gets the key after the pop-ups are closed.
    const bool closes = message->wParam == VK_ESCAPE && !IsInFlyout();
    if (WUserInterfaceMgr* const manager = closes ? GetUIManager() : nullptr)
        for (const wchar_t* dialog : ownDialogs) CloseIfOpen(*manager, dialog);
    return WCompositeItemBase::HandleKeyMessage(message);
}

void WToolbarContainer::OnQuickCustomize() {
    WUserInterfaceMgr* const manager = GetUIManager();
    if (!manager) return;
    // A second click on the button closes the dialog instead of opening it again.
    if (CloseIfOpen(*manager, kQuickCustomizeDialog)) return;

    IAppEventBroadcaster::Announce(L"TargetBarChanged",
                                   static_cast<Framework::Internal::IBarInstance*>(this));
    // The target must be set before the dialog opens, so that it shows the items of this bar.
    if (auto* const source = Framework::FindDataSource<WQuickCustomizeDS>(GetDataContext()))
        source->SetTargetBar(GetGUID().GetString());

    CRect site = quickCustomizeButton.GetThingRect();
    // Moves the edge facing away from the docked side. If the gap is 4 and the button of a top bar
    // ends at 30, the site ends at 34. A floating bar gets no gap.
    const int gap = GetMetrics().ScaleV(2);
    const DockPosition side = GetBarSide();
    if (side == DockPosition_Top) site.bottom += gap;
    if (side == DockPosition_Bottom) site.top -= gap;
    if (side == DockPosition_Left) site.right += gap;
    if (side == DockPosition_Right) site.left -= gap;
    quickCustomizeOwner.launchDirection = DirectionFrom(side, quickCustomizeOwner.launchDirection);
    OpenAt(site, quickCustomizeOwner, kQuickCustomizeDialog);
}

void WToolbarContainer::ProvideOverflowItems() {
    auto* const source = Framework::FindDataSource<WQuickCustomizeDS>(GetDataContext());
    if (!source) return;
    std::vector<Str> items;
    // Keeps the order of the row and includes the separators between overflowing items.
    for (const OverflowEntry& entry : overflowList) items.push_back(entry.guid);
    source->SetOverflowItems(items);
}

void WToolbarContainer::UpdateOverflowPopup() {
    // Checks both dialogs, since the bar may have been docked at another side after the pop-up
    // opened. If nothing but separators is left, HasOverflow is false and the pop-up closes.
    for (const wchar_t* dialog : {overflowBar, verticalOverflowBar})
        if (IPopup* const popup = FindOwnPopup(dialog))
            HasOverflow() ? ProvideOverflowItems() : popup->Close(false);
}

void WToolbarContainer::OnShowOverflow() {
    ProvideOverflowItems();
    const DockPosition side = GetBarSide();
    const bool isHorizontal = side == DockPosition_Top || side == DockPosition_Bottom;
    const wchar_t* const dialog = isHorizontal ? overflowBar : verticalOverflowBar;
    WUserInterfaceMgr* const manager = GetUIManager();
    if (!manager) return;
    if (CloseIfOpen(*manager, dialog)) return;

    CRect site = overflowButton.GetThingRect(), client;
    GetClientRect(&client);
    // Extends the site from the button to the bar's edge, so the pop-up starts beside the bar and
    // does not cover it. In a top bar 30 high, a button from 8 to 22 gives a site from 8 to 30.
    if (side == DockPosition_Top) site.bottom = client.bottom;
    if (side == DockPosition_Bottom) site.top = client.top;
    if (side == DockPosition_Left) site.right = client.right;
    if (side == DockPosition_Right) site.left = client.left;
    overflowOwner.launchDirection = DirectionFrom(side, overflowOwner.launchDirection);
    OpenAt(site, overflowOwner, dialog);
}
