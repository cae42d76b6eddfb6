#pragma once

#include "platform/glazier/timer.h"
#include "platform/mfc/values.h"
#include "platform/utils/lifetime.h"

namespace Glazier {

// What presses and releases of a button amount to: a click that may still become a double one, a final click,
// a double click, or a long press. Each is told with the point and the flags of its press.
class Clicks : public TmsUtils::LifetimeTracked {
public:
    enum Kind : unsigned { Click = 0x1000, FinalClick = 0x2000, DoubleClick = 0x4000, LongPress = 0x8000 };
    using Told = TmsUtils::Delegate<bool(CPoint, unsigned)>;  // true: handled

    explicit Clicks(const Told& told);
    ~Clicks() { EndLifetime(); }

    void Press(CPoint point, unsigned flags, bool mayBecomeDouble);
    bool Release(CPoint point, bool isOnPressed);   // on what was pressed, however far away
    bool PressAgain(CPoint point, unsigned flags);  // within the time of a double click
    void Move(CPoint point);  // a button that is held is no click yet, nor a long press any more
    void Cancel();            // what is still to be told is not
    void ForgetPress() { isPressed = false; }
    CPoint GetPressPoint() const { return pressPoint; }

private:
    bool IsNear(CPoint point) const;
    void OnDoubleClickTimeOver();
    void OnLongPress();
    bool Tell(Kind kind) { return told(pressPoint, pressFlags | kind); }

    const Told told;
    WTimer doubleClickTimer, longPressTimer;
    CPoint pressPoint;
    unsigned pressFlags = 0;
    bool isPressed = false;  // and the release is still to be told
};

}  // namespace Glazier
