// Fingers. Their events are sent to the window that has the capture when the first finger lands, otherwise to
// the one under that finger. If the window does not handle them, one finger acts as the mouse. Two fingers
// zoom and pan, if the window wants that.
#include "platform/windows/desktop.h"
#include "platform/windows/input-internal.h"
#include "platform/windows/input.h"
#include "platform/windows/pens.h"
#include "platform/windows/reset.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

namespace TmsWindows {
namespace {

LRESULT AskWindow(HWND window, UINT message, WPARAM wParam = 0) {
    return IsWindow(window) ? SendMessageW(window, message, wParam, 0) : 0;
}

HWND WindowToTouch(CPoint point) {
    if (GetCapture()) return GetCapture();
    const Hit hit = HitTest(point);
    return hit.code == HTERROR ? nullptr : hit.window;
}

GestureStep currentStep;

// A gesture with two fingers. It pans the window, zooms it, or does both at once, depending on what the
// window accepts.
class TwoFingers {
public:
    bool Begin(HWND window, CPoint point) {
        target = window;
        remainderX = remainderY = 0;
        pans = SendStep(false, {.point = point});
        zooms = SendStep(true, {.point = point});
        return pans || zooms;
    }
    void Continue(CPoint point, double x, double y, double scale) {
        remainderX += x;
        remainderY += y;
        const CSize offset(static_cast<int>(remainderX), static_cast<int>(remainderY));
        remainderX -= offset.cx;
        remainderY -= offset.cy;
        const GestureStep next{
            .phase = PointerPhase::Continue, .point = point, .scale = scale, .offset = offset};
        if (pans && offset != CSize()) SendStep(false, next);
        if (zooms && scale != 1) SendStep(true, next);
    }
    void End(CPoint point) {
        const GestureStep end{.phase = PointerPhase::End, .point = point};
        if (std::exchange(pans, false)) SendStep(false, end);
        if (std::exchange(zooms, false)) SendStep(true, end);
    }

private:
    bool SendStep(bool isZoom, const GestureStep& values) const {
        currentStep = values;
        currentStep.isZoom = isZoom;
        return AskWindow(target, WM_GESTURE) != 0;
    }

    HWND target = nullptr;
    bool pans = false, zooms = false;
    double remainderX = 0, remainderY = 0;  // fractions of a pixel that have not been sent yet
};
TwoFingers onPad, onScreen;

std::vector<TouchPoint> fingers;          // in the order in which they landed
std::vector<TouchPoint> reportedFingers;  // including the one that is being lifted
uint64_t fingerEventCount = 0;
HWND touched = nullptr;
// What the fingers on the screen are used for.
enum class Use { Unknown, Window, Undecided, Mouse, Gesture, Nothing } use = Use::Unknown;
// The event with which the first finger landed. While this finger acts as the mouse, each new event of the
// finger replaces the stored event.
DisplayEvent firstTouch;
UINT_PTR fingerWait = 0;  // timer that waits for a second finger

DisplayEvent MouseOfFinger(DisplayEvent::Type type, const DisplayEvent& touch) {
    return {.type = type,
            .surface = touch.surface,
            .point = touch.point,
            .button = type == DisplayEvent::PointerMove ? 0 : 1,
            .pointerType = 1,
            .time = touch.time};
}

void StopFingerWait() {
    if (fingerWait) KillTimer(nullptr, std::exchange(fingerWait, 0));
}

MouseEvents PressByFinger() {
    StopFingerWait();
    use = Use::Mouse;
    return {MouseOfFinger(DisplayEvent::PointerMove, firstTouch),
            MouseOfFinger(DisplayEvent::ButtonDown, firstTouch)};
}

void OnFingerWaited(HWND, UINT, UINT_PTR, DWORD) {
    StopFingerWait();
    if (use == Use::Undecided) QueueMouseEvents(PressByFinger());
}

MouseEvents OnFirstFinger(const DisplayEvent& event, bool mayBeGesture) {
    constexpr UINT patience = 100;  // milliseconds
    firstTouch = event;
    if (!mayBeGesture) return PressByFinger();
    use = Use::Undecided;
    fingerWait = SetTimer(nullptr, 0, patience, OnFingerWaited);
    return {};
}

// Releases the mouse button and lets the pointer leave the window, because a lifted finger points at nothing.
MouseEvents ReleaseByFinger() {
    use = Use::Nothing;
    return {MouseOfFinger(DisplayEvent::ButtonUp, firstTouch), {.type = DisplayEvent::PointerLeave}};
}

MouseEvents OnFingerAsMouse(const DisplayEvent& event) {
    if (event.finger != firstTouch.finger) return {};
    firstTouch = event;
    if (event.phase == PointerPhase::Continue) return {MouseOfFinger(DisplayEvent::PointerMove, event)};
    return ReleaseByFinger();
}

bool IsResting(const DisplayEvent& event) {
    constexpr int slack = 6;  // pixels at 96 dpi
    const int most = slack * static_cast<int>(GetDpiForWindow(touched)) / 96;
    return event.phase == PointerPhase::Continue && std::abs(event.point.x - firstTouch.point.x) <= most &&
           std::abs(event.point.y - firstTouch.point.y) <= most;
}

// The middle between the first two fingers, and the distance between them.
struct Span {
    CPoint middle;
    double width = 1;
};
Span MeasureSpan() {
    if (fingers.size() < 2) return {};
    const CPoint a = fingers[0].point, b = fingers[1].point;
    return {CPoint((a.x + b.x) / 2, (a.y + b.y) / 2), std::max(1.0, std::hypot(a.x - b.x, a.y - b.y))};
}

MouseEvents OnUndecidedFingers(const DisplayEvent& event) {
    if (IsResting(event)) return {};
    if (event.phase == PointerPhase::Begin) {
        StopFingerWait();
        if (!onScreen.Begin(touched, MeasureSpan().middle)) return PressByFinger();
        use = Use::Gesture;
        return {};
    }
    MouseEvents made = PressByFinger();
    for (DisplayEvent& next : OnFingerAsMouse(event)) made.push_back(std::move(next));
    return made;
}

void OnFingersAsGesture(const DisplayEvent& event, const Span& former) {
    if (event.phase == PointerPhase::Begin) return;
    if (event.phase == PointerPhase::End) {
        use = Use::Nothing;
        return onScreen.End(former.middle);
    }
    const Span now = MeasureSpan();
    const CSize way(now.middle - former.middle);
    onScreen.Continue(now.middle, way.cx, way.cy, now.width / former.width);
}

bool IsTouching(int finger) { return std::ranges::count(fingers, finger, &TouchPoint::finger) > 0; }

// Updates the list of fingers that touch the screen. Returns false if an unknown finger has moved or was
// lifted, or if a known finger has landed again. A lifted finger is removed before the window handles the
// event. Otherwise, if the window opens a dialog in response, the first finger that touches this dialog would
// count as a second one.
bool RecordFinger(const DisplayEvent& event) {
    for (TouchPoint& each : fingers) each.phase = PointerPhase::Continue;
    const auto found = std::ranges::find(fingers, event.finger, &TouchPoint::finger);
    if ((found == fingers.end()) != (event.phase == PointerPhase::Begin)) return false;
    if (found == fingers.end())
        fingers.push_back({event.finger, event.point, event.phase});
    else
        *found = {event.finger, event.point, event.phase};
    reportedFingers = fingers;
    if (event.phase == PointerPhase::End)
        std::erase_if(fingers, [&](const TouchPoint& each) { return each.finger == event.finger; });
    return true;
}

}  // namespace

MouseEvents SendTouchEvent(const DisplayEvent& event) {
    if (use == Use::Mouse && !IsTouching(firstTouch.finger)) {
        // The finger that acted as the mouse was lifted. The window is still handling that event, for
        // instance because it has opened a dialog, so the mouse button still counts as pressed. Releases the
        // button before the new event is handled.
        MouseEvents made = ReleaseByFinger();
        made.push_back(event);
        return made;
    }
    const Span former = MeasureSpan();
    if (!RecordFinger(event)) return {};
    const uint64_t number = ++fingerEventCount;
    if (fingers.size() == 1 && event.phase == PointerPhase::Begin) {
        StopFingerWait();
        touched = WindowToTouch(event.point);
        use = Use::Unknown;
    }
    const LRESULT answer = AskWindow(touched, WM_TOUCH, reportedFingers.size());
    if (number != fingerEventCount) return {};  // a later event was handled inside the window's handler
    if (answer == TOUCH_TAKEN && (use == Use::Unknown || use == Use::Undecided)) {
        StopFingerWait();
        use = Use::Window;
    }
    switch (use) {
        case Use::Unknown:
            // A finger that is lifted while the window handles its landing has no effect.
            if (event.phase == PointerPhase::End) return {};
            return OnFirstFinger(event, answer == TOUCH_WANTSGESTURE);
        case Use::Undecided:
            return OnUndecidedFingers(event);
        case Use::Mouse:
            return OnFingerAsMouse(event);
        case Use::Gesture:
            OnFingersAsGesture(event, former);
            return {};
        default:
            return {};
    }
}

void IgnoreCurrentFingers() {
    StopFingerWait();
    if (use == Use::Gesture) onScreen.End(MeasureSpan().middle);
    if (use != Use::Window) use = Use::Nothing;
}

void SendPinchEvent(const DisplayEvent& event) {
    if (event.phase == PointerPhase::Begin)
        onPad.Begin(WindowToTouch(event.point), event.point);
    else if (event.phase == PointerPhase::Continue)
        onPad.Continue(event.point, event.offsetX, event.offsetY, event.scale);
    else
        onPad.End(event.point);
}

void ResetTouch() {
    fingers.clear();
    use = Use::Unknown;
    fingerWait = 0;
    onPad = onScreen = {};
}

}  // namespace TmsWindows

const std::vector<TouchPoint>& GetTouches() { return TmsWindows::reportedFingers; }
const GestureStep& GetGesture() { return TmsWindows::currentStep; }
