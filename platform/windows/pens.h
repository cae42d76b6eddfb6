#pragma once
// Messages about pens and fingers. They arrive before the mouse messages that are made from the same events.

#include <vector>

#include "platform/display/pen.h"
#include "platform/mfc/values.h"

// Messages about pens. They are sent to the window that has the capture, otherwise to the one on which the
// pen was put down, otherwise to the one under the pen. The default handling passes them on to the parent.
// wParam: the value for `FindPen`; lParam: the pen's `device`.
//
// WM_PENMESSAGE is sent at every change while the pen is in reach. If the window returns not 0, no mouse
// messages follow, except for the release of a mouse button that is down.
inline constexpr UINT WM_PENMESSAGE = 0x7FF0;
inline constexpr UINT WM_PENPROXIMITY = 0x7FF5;  // the pen has come into reach, or left it
inline constexpr UINT WM_PENCHANGE = 0x7FF7;     // another pen, or the other end of the pen, is used now

// wParam: the number of fingers in `GetTouches`, which includes a finger that is being lifted. All fingers
// are reported to one window: the one that has the capture when the first finger lands, otherwise the one
// under that finger.
inline constexpr UINT WM_TOUCH = 0x0240;
// A window returns this for WM_TOUCH if it handles the fingers itself and wants no mouse messages from them.
// The value has no effect once a finger acts as the mouse or a gesture has begun.
inline constexpr LRESULT TOUCH_TAKEN = 1;
// A window returns this for the first WM_TOUCH if it wants WM_GESTURE when two fingers are used. A single
// finger acts as the mouse.
inline constexpr LRESULT TOUCH_WANTSGESTURE = 2;
// Sent for each step of a gesture with two fingers; GetGesture returns the step. Each gesture begins with one
// message for panning and one for zooming. If the window returns 0 for one of these two messages, it gets no
// further steps of that kind.
inline constexpr UINT WM_GESTURE = 0x0119;

struct TouchPoint {
    int finger = 0;
    CPoint point;  // on the screen
    PointerPhase phase = PointerPhase::Continue;
};

struct GestureStep {
    bool isZoom = false;  // false: it pans
    PointerPhase phase = PointerPhase::Begin;
    CPoint point;      // in screen coordinates: the middle of the fingers, or for a touchpad the pointer
    double scale = 1;  // zoom factor, relative to the previous step
    CSize offset;      // how far the fingers have moved since the previous step
};

// These functions return the data of the pen or finger message that is being handled.
// `wParam`: the parameter `wParam` of the pen message. Controls, document views and frames turn pen messages
// into events, which have the same `wParam`. FindPen returns null once the message has been handled.
const PenState* FindPen(uint64_t wParam);
const std::vector<TouchPoint>& GetTouches();
const GestureStep& GetGesture();
