#include "xplatform/lists/NavigableListFlyoutOwner.h"

#include "items/UIItemContainer.h"
#include "xplatform/lists/ListDataControl.h"

using Framework::Internal::GetFlyoutConductor;
using Framework::Internal::IFlyoutConductor;

WNavigableListFlyoutOwner::WNavigableListFlyoutOwner(Row row, _ICmnUI_UIItem& item,
                                                     const WCmnUI_Guid& flyoutBarRef)
    : WPianoFlyoutOwner(row, item), flyoutBarRef(flyoutBarRef) {
    returnFocusToDocument = false;  // the focus stays in the list
    openTimer.Subscribe(TmsUtils::MakeDelegate<&WNavigableListFlyoutOwner::OpenFlyout>(this));
}

WNavigableListFlyoutOwner::~WNavigableListFlyoutOwner() { EndLifetime(); }

// Closing

void WNavigableListFlyoutOwner::ShowItem(int show, Framework::IWindowMover&) {
    if (!show) CloseFlyout(false);
}

void WNavigableListFlyoutOwner::DestroyItem() {
    openTimer.Stop();
    CloseFlyout(true);
}

void WNavigableListFlyoutOwner::CloseFlyout(bool atOnce) {
    _ICmnUI_UIItem* const list = GetNavigableUIItem();
    IFlyoutConductor* const conductor = GetFlyoutConductor(list->GetFrameWorkMgr());
    if (!conductor || !IsPopupOpen()) return;
    const TmsStringT<wchar_t> name = GetPopupName();
    conductor->OnItemPressed(list->GetItemContainer(), nullptr);
    conductor->CloseFlyout(name, atOnce);
}

void WNavigableListFlyoutOwner::CloseUpPopup(unsigned, CPoint) {
    openTimer.Stop();
    IFlyoutConductor* const conductor = GetFlyoutConductor(GetNavigableUIItem()->GetFrameWorkMgr());
    if (conductor && IsPopupOpen()) conductor->CloseFlyout(TmsStringT<wchar_t>(GetPopupName()), false);
}

void WNavigableListFlyoutOwner::OnListKillFocus() { CloseUpPopup(0, CPoint()); }

bool WNavigableListFlyoutOwner::IsBusy() const {
    auto* const self = const_cast<WNavigableListFlyoutOwner*>(this);
    return WNavigableListEntry::IsBusy() || openTimer.IsRunning() || self->IsPopupOpen();
}

// Opening

int WNavigableListFlyoutOwner::OnItemPianoModeMouseEnter(unsigned flags, CPoint point) {
    _ICmnUI_UIItem* const list = GetNavigableUIItem();
    IFlyoutConductor* const conductor = GetFlyoutConductor(list->GetFrameWorkMgr());
    if (!conductor || conductor->IsFlyoutOwner(this)) return true;
    const auto alive = TmsUtils::GetWeak(this);
    enteringInPianoMode = true;
    WNavigableListEntry::OnItemPianoModeMouseEnter(flags, point);
    if (alive && !IsPopupOpen()) {
        conductor->OnItemPressed(list->GetItemContainer(), this);
        DropDownPopup(flags, point, false);
    }
    if (alive) enteringInPianoMode = false;
    return true;
}

int WNavigableListFlyoutOwner::OnItemPianoModeMouseLeave(unsigned) {
    IFlyoutConductor* const conductor = GetFlyoutConductor(GetNavigableUIItem()->GetFrameWorkMgr());
    return conductor && conductor->IsFlyoutOwner(this);
}

int WNavigableListFlyoutOwner::OnItemKeyDown(unsigned key, unsigned repeat, unsigned flags) {
    _ICmnUI_UIItem* const list = GetNavigableUIItem();
    IFlyoutConductor* const conductor = GetFlyoutConductor(list->GetFrameWorkMgr());
    const auto alive = TmsUtils::GetWeak(this);
    if (conductor && DoesKeyShowFlyout(key) && !IsPopupOpen()) {
        conductor->OnItemPressed(list->GetItemContainer(), this);
        DropDownPopup(flags, CPoint(), true);
        if (alive) conductor->FocusFlyout(TmsStringT<wchar_t>(GetPopupName()));
        return true;
    }
    if (conductor && DoesKeyHideFlyout(key) && IsPopupOpen()) {
        CloseUpPopup(flags, CPoint());
        auto* window = alive ? dynamic_cast<CWnd*>(list) : nullptr;
        if (alive && !window) window = list->GetParentContainerWnd();
        if (window) window->SetFocus();
        return true;
    }
    return WNavigableListEntry::OnItemKeyDown(key, repeat, flags);
}

void WNavigableListFlyoutOwner::DropDownPopup(unsigned, CPoint, bool fromKeyboard) {
    _ICmnUI_UIItemContainer* const container = GetNavigableUIItem()->GetItemContainer();
    if (flyoutBarRef.IsEmpty() || !container) return;
    const int delay = fromKeyboard ? 0 : container->GetFlyoutDelayTime();
    if (delay >= 1)
        openTimer.Start(static_cast<unsigned>(delay));
    else
        OpenFlyout();
}

void WNavigableListFlyoutOwner::OpenFlyout() {
    openTimer.Stop();
    INavigableRows* const rows = GetRows();
    if (!rows || !rows->IsRowFocusedAndSelected(GetRow())) return;
    const auto alive = TmsUtils::GetWeak(this);
    if (auto* const list = dynamic_cast<WListDataControl<WCmnUI_Control>*>(rows))
        rows->FireItemFlyout(list->GetItemNode(GetRow()));
    _ICmnUI_UIItemContainer* const container = alive ? GetNavigableUIItem()->GetItemContainer() : nullptr;
    if (!container) return;
    const TmsStringT<wchar_t> name = container->ShowItemDialog(flyoutBarRef, PopupGetDataContext(), *this);
    if (alive) popupName = name;
}

// Requests of the flyout

Framework::PEHandle WNavigableListFlyoutOwner::PopupGetOwnerWindow() {
    Framework::PEHandle window;
    if (auto* const container = GetNavigableUIItem()->GetItemContainer())
        container->GetPlatformWindow(window);
    return window;
}

IDataContext* WNavigableListFlyoutOwner::PopupGetDataContext() {
    return GetNavigableUIItem()->GetDataContext();
}

CRect WNavigableListFlyoutOwner::PopupGetLaunchSiteRect() {
    INavigableRows* const rows = GetRows();
    return rows ? rows->GetRowLaunchSite(GetRow()) : CRect();
}
