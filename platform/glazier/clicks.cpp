/*
 * Turns presses, releases, moves and the ends of two timers into calls of one handler. Press
 * starts the timers; a release while the wait for a double click lasts reports Click, and
 * FinalClick follows when that wait ends without a second press. If no double click is possible,
 * the release reports FinalClick at once.
 */
#include "platform/glazier/clicks.h"

#include <cstdlib>
#include <utility>

#include "platform/windows/desktop.h"
#include "platform/windows/input.h"

namespace Glazier {

Clicks::Clicks(const Handler& handler)
    : handler(handler),
      doubleClickTimer(TmsUtils::MakeDelegate<&Clicks::OnDoubleClickTimeOver>(this)),
      longPressTimer(TmsUtils::MakeDelegate<&Clicks::OnLongPress>(this)) {}

bool Clicks::IsNear(CPoint point) const {
    return std::abs(point.x - pressPoint.x) <= GetSystemMetrics(SM_CXDOUBLECLK) &&
           std::abs(point.y - pressPoint.y) <= GetSystemMetrics(SM_CYDOUBLECLK);
}

void Clicks::Cancel() {
    doubleClickTimer.Stop();
    longPressTimer.Stop();
}

void Clicks::Press(CPoint point, unsigned flags, bool mayBecomeDouble) {
    // The handler may destroy this object, after which no member can be touched.
    const auto alive = TmsUtils::GetWeak(this);
    if (doubleClickTimer.IsRunning()) Report(FinalClick);  // a new click begins: the former one is final
    if (!alive) return;
    Cancel();
    // Twice the wait for a double click: at 500 ms, a button still held passes
    // OnDoubleClickTimeOver without a report and becomes a LongPress at 1000 ms.
    longPressTimer.Start(2 * GetDoubleClickTime());
    if (mayBecomeDouble) doubleClickTimer.Start(GetDoubleClickTime());
    pressPoint = point;
    pressFlags = flags;
    isPressed = true;
}

bool Clicks::Release(CPoint point, bool isOnPressed) {
    longPressTimer.Stop();
    if (!std::exchange(isPressed, false) || !(isOnPressed || IsNear(point))) return false;
    return Report(doubleClickTimer.IsRunning() ? Click : FinalClick);
}

bool Clicks::PressAgain(CPoint point, unsigned flags) {
    Cancel();
    pressPoint = point;
    pressFlags = flags;
    isPressed = false;  // the release of a double click is not reported
    return Report(DoubleClick);
}

void Clicks::Move(CPoint point) {
    const bool isPending = doubleClickTimer.IsRunning();
    if ((!isPending && !longPressTimer.IsRunning()) || IsNear(point)) return;
    Cancel();
    if (isPending && !isPressed) Report(FinalClick);
}

void Clicks::OnDoubleClickTimeOver() {
    doubleClickTimer.Stop();
    // While the timer for the long press runs, the button is still pressed, and this is no click yet.
    if (!longPressTimer.IsRunning()) Report(FinalClick);
}

void Clicks::OnLongPress() {
    longPressTimer.Stop();
    // The release that follows a long press must not count as a click.
    isPressed = false;
    Report(LongPress);
}

}  // namespace Glazier
