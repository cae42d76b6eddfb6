#pragma once

#include <memory>

#include "platform/elements/records.h"
#include "platform/glazier/layout-properties.h"
#include "platform/mfc/values.h"
#include "platform/utils/delegate.h"

class IDataContext;

// What a pop-up window asks whoever launched it. The launcher may go while the pop-up is open: the pop-up
// holds a weak reference and tests it before every call.
class IPopupDialogOwner {
public:
    // Where the pop-up opens from the launch site. Turning a direction by n gives (direction + n) & 7.
    enum LaunchDirection : unsigned {
        BelowAtLeft = 0,
        LeftAtTop = 1,
        AboveAtRight = 2,
        RightAtBottom = 3,
        BelowAtRight = 4,
        LeftAtBottom = 5,
        AboveAtLeft = 6,
        RightAtTop = 7,
    };
    enum Border : int { NoBorder = 0, DialogFrame = 1, ThinBorder = 2 };
    enum CloseUpCriteria : unsigned { CloseWithOthers = 1, CloseWithUser = 2, CloseWithHosts = 4 };  // bits

    IPopupDialogOwner() = default;
    IPopupDialogOwner(const IPopupDialogOwner&) {}  // a copy has a life of its own
    IPopupDialogOwner& operator=(const IPopupDialogOwner&) { return *this; }
    virtual ~IPopupDialogOwner() = default;

    virtual Framework::PEHandle PopupGetOwnerWindow() = 0;
    virtual IDataContext* PopupGetDataContext() = 0;
    virtual void PopupGiveOwnerFocus();
    virtual void PopupRegisterLaunchSiteRectListener(const TmsUtils::Delegate<void()>&) {}
    virtual void PopupUnregisterLaunchSiteRectListener(const TmsUtils::Delegate<void()>&) {}
    virtual bool PopupOnNavigateLoop(bool) {
        return false;
    }  // past the last or first item; true: the owner goes on
    virtual bool PopupIsList() { return false; }    // Tab and F4 take what is marked there, like Return
    virtual bool PopupIsEditor() { return false; }  // of a row, which is done with Return
    virtual void PopupOnOk() {}
    virtual void PopupOnCancel() {}
    virtual void PopupOnDestroy() {}
    virtual CRect PopupGetLaunchSiteRect();  // on the screen
    virtual void PopupShowLaunchSite() {}    // an editor's row, which was scrolled away
    virtual CPoint PopupGetAnchorPoint();
    virtual bool PopupUseFixedPosition() { return false; }  // the pop-up covers exactly the launch site
    virtual LaunchDirection PopupGetLaunchDirection() { return BelowAtLeft; }
    virtual Framework::LayoutProperties PopupGetLayoutProperties();
    virtual Border PopupGetBorderStyle() { return ThinBorder; }
    virtual bool PopupGetUseDropShadow() { return false; }
    virtual bool PopupDoesKillFocusCommit() { return false; }  // closed from outside: OK, not Cancel
    virtual CloseUpCriteria PopupGetCloseUpCriteria() { return CloseWithOthers; }
    virtual bool PopupDisableMouseHooks() { return false; }
    virtual void PopupRegisterDialogSizeDelegate(const TmsUtils::Delegate<CSize()>&) {}
    virtual bool PopupGetAlwaysOnTop() { return false; }
    virtual CRect PopupGetOwnerWindowRect() { return CRect(); }
    virtual bool PopupIsTouchBar() { return false; }
    virtual bool PopupEatMouseClickOnClose() { return true; }

    std::weak_ptr<void> GetLifeTimeTracker() const { return lifetime; }

    // For programs; the library itself never calls these.
    virtual bool PopupGetShowIconsOnFlyout() { return false; }

private:
    std::shared_ptr<void> lifetime = std::make_shared<bool>();
};
