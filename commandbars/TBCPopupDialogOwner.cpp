/*
 * Answers what a pop-up asks of the toolbar that opens it: its owner window, its data, whether the
 * closing click is swallowed, and its size.
 */
#include "commandbars/TBCPopupDialogOwner.h"

#include "commandbars/ToolbarContainer.h"
#include "frames/IUserInterfaceMgr.h"

Framework::PEHandle WTBCPopupDialogOwner::PopupGetOwnerWindow() {
    return Framework::PEHandle(toolbar.m_hWnd);
}
IDataContext* WTBCPopupDialogOwner::PopupGetDataContext() { return toolbar.GetDataContext(); }

bool WTBCPopupDialogOwner::PopupEatMouseClickOnClose() { return !toolbar.ContainerIsCustomizeModeOn(); }

// Prefers the toolbar's window inside a flyout, then ownerWindow if that window still exists, then
// the main frame. Without a manager the handle is empty.
Framework::PEHandle WTBContextPopupDialogOwner::PopupGetOwnerWindow() {
    if (toolbar.IsInFlyout()) return Framework::PEHandle(toolbar.m_hWnd);
    if (IsWindow(ownerWindow.GetWindow())) return ownerWindow;
    return uiManager ? uiManager->GetMainFrameHandle() : Framework::PEHandle();
}

Framework::LayoutProperties WTBCQuickCustPopupDialogOwner::PopupGetLayoutProperties() {
    return {.preferred = CSize(300, 0),
            .minimum = CSize(300, 0),
            .maximum = CSize(65535, 65535),
            .stretchFlags = Framework::Stretch_Both};
}
