#include "containers/BasePopupDialogOwner.h"

#include "frames/UserInterfaceMgr.h"
#include "platform/glazier.h"

Framework::PEHandle WBasePopupDialogOwner::PopupGetOwnerWindow() {
    if (ownerWindow.GetWindow() && IsWindow(ownerWindow.GetWindow())) return ownerWindow;
    return uiManager ? uiManager->GetMainFrameHandle() : Framework::PEHandle();
}

IDataContext* WBasePopupDialogOwner::PopupGetDataContext() {
    auto* parent = dynamic_cast<IParent*>(uiManager);
    return parent ? parent->GetDataContext() : nullptr;
}

void WBasePopupDialogOwner::PopupGiveOwnerFocus() {
    if (!uiManager || !returnFocusToDocument) return;
    const HWND frame = uiManager->GetMainFrameHandle().GetWindow();
    if (frame && TmsWindows::IsCaptionActive(frame)) uiManager->ActivateViewHostOf(L"view+document");
}
