#pragma once

#include "platform/kernel/types.h"
#include "platform/utils/string.h"

class ICmnUI_FrameWrkMgr;
class INavigableItem;
class IPopupDialogOwner;
class WMFCFlyoutVisual;
class _ICmnUI_UIItemContainer;

// Posted to the bar that opened a flyout: an arrow key that the flyout did not use.
inline constexpr UINT WM_FLYOUTKEY = 0xB432;

namespace Framework::Internal {

// Keeps track of the open flyouts of one user-interface manager, and of piano mode: after a press on a bar,
// each button that the pointer slides onto opens its flyout. CloseAll, CloseFlyout and CloseFlyouts close
// flyouts at once if `now` is true, otherwise by a posted message.
class IFlyoutConductor {
public:
    using Str = TmsStringT<wchar_t>;

    virtual ~IFlyoutConductor() = default;
    virtual void OpenFlyout(WMFCFlyoutVisual* visual, const Str& name, IPopupDialogOwner* owner) = 0;
    virtual bool OnFlyoutClosing(const Str& name) = 0;
    virtual void BeginPianoMode(_ICmnUI_UIItemContainer* container) = 0;
    virtual void CloseAll(bool now) = 0;  // also ends piano mode, in which hovering opens flyouts
    virtual bool IsPianoMode(_ICmnUI_UIItemContainer* container) = 0;
    virtual bool IsFlyoutOwner(INavigableItem* item) = 0;
    virtual INavigableItem* GetFlyoutOwner(_ICmnUI_UIItemContainer* container) = 0;
    virtual void OnItemPressed(_ICmnUI_UIItemContainer* container, INavigableItem* item) = 0;
    virtual _ICmnUI_UIItemContainer* GetLaunchContainer(const Str& name) = 0;
    virtual void OnFlyoutShown(WMFCFlyoutVisual* visual) = 0;
    virtual void FocusFlyout(const Str& name) = 0;
    virtual bool PostToFlyout(_ICmnUI_UIItemContainer* container, WPARAM wParam, LPARAM lParam) = 0;
    virtual void CloseFlyout(const Str& name, bool now) = 0;
    virtual IPopupDialogOwner* GetPopupOwner() = 0;
    virtual void CloseFlyouts(bool now) = 0;
    virtual void OnPointerCrossedBar(_ICmnUI_UIItemContainer* container, bool entered) = 0;
    virtual void OnPopupDialogOpen(bool) {}  // true: a pop-up opens; false: it is destroyed
};

IFlyoutConductor* GetFlyoutConductor(ICmnUI_FrameWrkMgr* manager);  // null: no manager, or no user interface

}  // namespace Framework::Internal
