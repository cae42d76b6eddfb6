#pragma once

#include "buttons/IFlyoutConductor.h"
#include "containers/BasePopupDialogOwner.h"
#include "core/IFrameWrkMgr.h"
#include "frames/IUserInterfaceMgr.h"
#include "items/IUIItem.h"

// Base of items and list rows that own a pop-up. In piano mode, a flyout opens when the pointer slides onto
// the item or row that owns it.
template <class T>
class WPianoFlyoutOwner : public WBasePopupDialogOwner, public T {
public:
    using T::T;

    virtual bool IsPopupOpen() {
        if (popupName.IsEmpty()) return false;
        auto* const uiMgr = InterfaceOf<IUserInterfaceMgr>(this->GetNavigableUIItem()->GetFrameWorkMgr());
        return uiMgr && uiMgr->IsFrameOpen(popupName, nullptr);
    }
    virtual void DropDownPopup(unsigned flags, CPoint point, bool fromKeyboard) = 0;
    virtual void CloseUpPopup(unsigned flags, CPoint point) = 0;

    const TmsStringT<wchar_t>& GetPopupName() const { return popupName; }

protected:
    TmsStringT<wchar_t> popupName;  // the dialog or flyout opened last, which may be closed by now
    bool enteringInPianoMode = false;
};
