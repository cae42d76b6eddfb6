#include "frames/MFCFlyoutVisual.h"

#include "buttons/IFlyoutConductor.h"
#include "commandbars/MenuBarContainer.h"
#include "commandbars/ToolBarData.h"
#include "frames/ActivationPreventer.h"
#include "frames/Dialog.h"
#include "frames/UserInterfaceMgr.h"
#include "items/UIItemContainer.h"

// Reads `barData` only here: if the program closes the document while the flyout opens, this data is deleted.
WMFCFlyoutVisual::WMFCFlyoutVisual(WDialog* dialog, IPopupDialogOwner* owner, WCmnUI_ToolBarData* barData)
    : WMFCPopupDialogVisual(dialog, owner, true), hidesDisabledItems(barData && barData->GetFlyoutFlag()) {}

bool WMFCFlyoutVisual::Create() {
    WUserInterfaceMgr* uiManager = dialog->GetUIManager();
    if (!uiManager) return false;
    uiManager->FlyoutConductor().OpenFlyout(this, dialog->IElement::GetId(), LockOwner());
    if (!WMFCPopupDialogVisual::Create()) return false;
    uiManager->FlyoutConductor().OnFlyoutShown(this);
    return true;
}

void WMFCFlyoutVisual::ActivateWithoutStealing() {
    _ICmnUI_UIItemContainer* root = HasRootItem();
    CWnd* window = root ? root->GetContainerWnd() : nullptr;
    if (!window || !window->m_hWnd) return;
    IPFrameActivationPreventer preventer(dialog->GetUIManager());
    preventer.Start();
    window->SetFocus();
    preventer.Stop();
}

void WMFCFlyoutVisual::OnAfterShow() {
    _ICmnUI_UIItemContainer* root = HasRootItem();
    if (root && hidesDisabledItems) root->HideDisabledItems();
}

void WMFCFlyoutVisual::Close(bool now) {
    if (WUserInterfaceMgr* uiManager = dialog->GetUIManager())
        uiManager->FlyoutConductor().OnFlyoutClosing(dialog->IElement::GetId());
    if (!now) StopFollowingLaunchSite();
    WMFCPopupDialogVisual::Close(now);
}

// Escape closes the flyout here, so the flyout conductor has to be notified. Otherwise the bar that opened
// the flyout would still treat the flyout as open.
void WMFCFlyoutVisual::OnCancel() {
    WUserInterfaceMgr* uiManager = dialog->GetUIManager();
    if (!uiManager) return WMFCPopupDialogVisual::OnCancel();
    Framework::Internal::IFlyoutConductor& conductor = uiManager->FlyoutConductor();
    const Str name = dialog->IElement::GetId();
    if (_ICmnUI_UIItemContainer* const bar = conductor.GetLaunchContainer(name)) {
        // Escape closes one level only. The focus returns to the item that opened the flyout, so that the
        // arrow keys continue from there.
        auto* const menuBar = dynamic_cast<WMenuBarContainer*>(bar);
        const auto opener = TmsUtils::GetWeak(dynamic_cast<WCmnUI_UIItem*>(conductor.GetFlyoutOwner(bar)));
        if (opener && menuBar)
            menuBar->FocusWithoutActivating();  // activating the frame would pass the focus to the document
        conductor.CloseFlyout(name, true);
        WCmnUI_UIItem* const item = opener.Lock();
        if (item && item->GetParentContainerWnd() == GetFocus())
            item->GetItemContainer()->SetFocusItem(item, NavigateBy_Next);
        return;
    }
    // OnFlyoutClosing returns whether the flyout was still registered. If so, it is a context menu: the
    // flyouts of bars were handled above.
    const bool isContextMenu = conductor.OnFlyoutClosing(name);
    WMFCPopupDialogVisual::OnCancel();
    if (isContextMenu) conductor.CloseAll(false);
}

void WMFCFlyoutVisual::OnInterrupted() {
    if (WUserInterfaceMgr* uiManager = dialog->GetUIManager()) uiManager->FlyoutConductor().CloseAll(false);
}
