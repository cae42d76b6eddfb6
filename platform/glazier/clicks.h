#pragma once

#include "platform/glazier/timer.h"
#include "platform/mfc/values.h"
#include "platform/utils/lifetime.h"

namespace Glazier {

// Recognizes the clicks, double clicks and long presses of a mouse button. `Click` may still become a double
// click, `FinalClick` cannot. Each event has the point and the flags of its press.
class Clicks : public TmsUtils::LifetimeTracked {
public:
    enum Kind : unsigned { Click = 0x1000, FinalClick = 0x2000, DoubleClick = 0x4000, LongPress = 0x8000 };
    using Handler = TmsUtils::Delegate<bool(CPoint, unsigned)>;  // true: handled

    explicit Clicks(const Handler& handler);
    ~Clicks() { EndLifetime(); }

    void Press(CPoint point, unsigned flags, bool mayBecomeDouble);
    // `isOnPressed`: true if the pointer is still on what was pressed. The release is then a click even if it
    // is far from the press.
    bool Release(CPoint point, bool isOnPressed);
    bool PressAgain(CPoint point, unsigned flags);  // the second press of a double click
    // If the pointer has moved away from the press, ends the wait for a double click and a long press. If the
    // button was already released during this wait, also reports FinalClick, because the click can no longer
    // become a double click.
    void Move(CPoint point);
    void Cancel();                               // ends the wait for a double click and a long press
    void IgnoreRelease() { isPressed = false; }  // the next release is no click
    CPoint GetPressPoint() const { return pressPoint; }

private:
    bool IsNear(CPoint point) const;
    void OnDoubleClickTimeOver();
    void OnLongPress();
    bool Report(Kind kind) { return handler(pressPoint, pressFlags | kind); }

    const Handler handler;
    WTimer doubleClickTimer, longPressTimer;
    CPoint pressPoint;
    unsigned pressFlags = 0;
    bool isPressed = false;  // true: the next release may be a click
};

}  // namespace Glazier
