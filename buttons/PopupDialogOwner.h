#pragma once

#include <memory>

#include "platform/elements/records.h"
#include "platform/glazier/layout-properties.h"
#include "platform/mfc/values.h"
#include "platform/utils/delegate.h"

class IDataContext;

// The interface through which a pop-up calls its owner, the object that opened it. The owner may be destroyed
// while the pop-up is open, so the pop-up keeps a weak reference and tests it before every call.
class IPopupDialogOwner {
public:
    // On which side of the launch site (the button, field or row that opens the pop-up) the pop-up appears,
    // and with which edges aligned. PopupPositionDeterminator calculates with these numbers, so they must not
    // change.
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
    // `WMFCPopupDialogVisual::CloseAll` is called with a combination of these values. It closes each pop-up
    // whose owner returns one of them from `PopupGetCloseUpCriteria`.
    enum CloseUpCriteria : unsigned { CloseWithOthers = 1, CloseWithUser = 2, CloseWithHosts = 4 };

    IPopupDialogOwner() = default;
    IPopupDialogOwner(const IPopupDialogOwner&) {}  // a copy gets its own lifetime token
    IPopupDialogOwner& operator=(const IPopupDialogOwner&) { return *this; }
    virtual ~IPopupDialogOwner() = default;

    virtual Framework::PEHandle PopupGetOwnerWindow() = 0;
    virtual IDataContext* PopupGetDataContext() = 0;
    virtual void PopupGiveOwnerFocus();
    virtual void PopupRegisterLaunchSiteRectListener(const TmsUtils::Delegate<void()>&) {}
    virtual void PopupUnregisterLaunchSiteRectListener(const TmsUtils::Delegate<void()>&) {}
    // Called when the focus would move past the last or first item of the pop-up. True: the owner has handled
    // that, for instance by editing the next row.
    virtual bool PopupOnNavigateLoop(bool) { return false; }
    virtual bool PopupIsList() { return false; }    // true: Tab and F4 accept the marked row, like Return
    virtual bool PopupIsEditor() { return false; }  // an editor for a row of a list; Return accepts the input
    virtual void PopupOnOk() {}
    virtual void PopupOnCancel() {}
    virtual void PopupOnDestroy() {}
    virtual CRect PopupGetLaunchSiteRect();  // in screen coordinates
    virtual void PopupShowLaunchSite() {}    // if the pop-up edits a row of a list: scrolls to this row
    virtual CPoint PopupGetAnchorPoint();
    virtual bool PopupUseFixedPosition() { return false; }  // true: the pop-up covers exactly the launch site
    virtual LaunchDirection PopupGetLaunchDirection() { return BelowAtLeft; }
    virtual Framework::LayoutProperties PopupGetLayoutProperties();
    virtual Border PopupGetBorderStyle() { return ThinBorder; }
    virtual bool PopupGetUseDropShadow() { return false; }
    // True: if the pop-up closes without OK or Cancel, for instance by a click outside it, this counts as OK.
    virtual bool PopupDoesKillFocusCommit() { return false; }
    virtual CloseUpCriteria PopupGetCloseUpCriteria() { return CloseWithOthers; }
    virtual bool PopupDisableMouseHooks() { return false; }
    virtual void PopupRegisterDialogSizeDelegate(const TmsUtils::Delegate<CSize()>&) {}
    virtual bool PopupGetAlwaysOnTop() { return false; }
    virtual CRect PopupGetOwnerWindowRect() { return CRect(); }
    virtual bool PopupIsTouchBar() { return false; }
    virtual bool PopupEatMouseClickOnClose() { return true; }

    std::weak_ptr<void> GetLifeTimeTracker() const { return lifetime; }

    // Programs may call this function, the library itself never does.
    virtual bool PopupGetShowIconsOnFlyout() { return false; }

private:
    std::shared_ptr<void> lifetime = std::make_shared<bool>();
};
