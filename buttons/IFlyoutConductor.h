#pragma once

#include "platform/kernel/types.h"
#include "platform/utils/string.h"

class ICmnUI_FrameWrkMgr;
class INavigableItem;
class IPopupDialogOwner;
class WMFCFlyoutVisual;
class _ICmnUI_UIItemContainer;

// An arrow key that a bar in a flyout did not use, for the bar that launched it.
inline constexpr UINT WM_FLYOUTKEY = 0xB432;

namespace Framework::Internal {

// Keeps order among the flyouts of one user-interface manager. `now`: close at once, not by a posted command.
class IFlyoutConductor {
public:
    using Str = TmsStringT<wchar_t>;

    virtual ~IFlyoutConductor() = default;
    virtual void OpenFlyout(WMFCFlyoutVisual* visual, const Str& name, IPopupDialogOwner* owner) = 0;
    virtual bool OnFlyoutClosing(const Str& name) = 0;
    virtual void BeginPianoMode(_ICmnUI_UIItemContainer* container) = 0;
    virtual void CloseAll(bool now) = 0;  // and ends piano mode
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
    virtual void OnPopupDialogOpen(bool) {}  // each pop-up tells when it opens and when it has gone
};

IFlyoutConductor* GetFlyoutConductor(ICmnUI_FrameWrkMgr* manager);  // null: no manager, or no user interface

}  // namespace Framework::Internal
