#include "containers/BasePopupDialogOwner.h"

#include "frames/IUserInterfaceMgr.h"
#include "frames/Parent.h"
#include "items/IUIItem.h"
#include "items/UIItemContainer.h"
#include "platform/mfc/window.h"

bool KeepsKeyboard(_ICmnUI_UIItem& item) {
    CMNUI_ITEM_APPEARANCE face;
    item.GetItemAppearance(face);
    if (face.faceFlags & ItemFace_KeepFocus) return true;
    _ICmnUI_UIItemContainer* const container = item.GetItemContainer();
    CWnd* above = container ? container->GetContainerWnd() : nullptr;
    while (above && !dynamic_cast<CDialog*>(above)) above = above->GetParent();
    return above != nullptr;
}

Framework::PEHandle WBasePopupDialogOwner::PopupGetOwnerWindow() {
    if (IsWindow(ownerWindow.GetWindow())) return ownerWindow;
    return uiManager ? uiManager->GetMainFrameHandle() : Framework::PEHandle();
}

IDataContext* WBasePopupDialogOwner::PopupGetDataContext() {
    auto* const root = dynamic_cast<IParent*>(uiManager);
    return root ? root->GetDataContext() : nullptr;
}

void WBasePopupDialogOwner::PopupGiveOwnerFocus() {
    if (IsWindow(keyboard)) return static_cast<void>(SetFocus(keyboard));
    // Inside another program's window the focus would otherwise stay with the frame.
    if (returnFocusToDocument && uiManager && uiManager->IsInPlaceActive())
        uiManager->ActivateViewHostOf(L"view+document");
}
