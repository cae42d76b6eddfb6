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
    // If the main frame is embedded in another program's window, the document gets the focus.
    if (returnFocusToDocument && uiManager && uiManager->IsInPlaceActive())
        uiManager->ActivateViewHostOf(L"view+document");
}
