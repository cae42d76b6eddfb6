#include "containers/BasePopupDialogOwner.h"

#include "frames/IUserInterfaceMgr.h"
#include "frames/Parent.h"
#include "platform/mfc/window.h"

Framework::PEHandle WBasePopupDialogOwner::PopupGetOwnerWindow() {
    if (IsWindow(ownerWindow.GetWindow())) return ownerWindow;
    return uiManager ? uiManager->GetMainFrameHandle() : Framework::PEHandle();
}

IDataContext* WBasePopupDialogOwner::PopupGetDataContext() {
    auto* const root = dynamic_cast<IParent*>(uiManager);
    return root ? root->GetDataContext() : nullptr;
}

void WBasePopupDialogOwner::PopupGiveOwnerFocus() {
    // Inside another program's window the focus would otherwise stay with the frame.
    if (returnFocusToDocument && uiManager && uiManager->IsInPlaceActive())
        uiManager->ActivateViewHostOf(L"view+document");
}
