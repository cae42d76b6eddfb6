#pragma once
// Pens and fingers as windows hear of them, before any mouse message is made from them.

#include <vector>

#include "platform/display/pen.h"
#include "platform/mfc/values.h"

// These go to the window below the pen, or to the one that it was put down on; who has no use for them hands
// them to its parent. wParam names what the pen tells, see `FindPen`; lParam is its `device`.
inline constexpr UINT WM_PENMESSAGE = 0x7FF0;    // any change, none left out. Not 0: no mouse messages
inline constexpr UINT WM_PENPROXIMITY = 0x7FF5;  // it has come into reach, or left it
inline constexpr UINT WM_PENCHANGE = 0x7FF7;     // another pen than last time, or its other end

// wParam: how many fingers touch, see `GetTouches`. The window below the first one hears of them all.
inline constexpr UINT WM_TOUCH = 0x0240;
inline constexpr LRESULT TOUCH_TAKEN = 1;         // no mouse messages
inline constexpr LRESULT TOUCH_WANTSGESTURE = 2;  // one finger is a mouse, two are asked about by WM_GESTURE
// A step of two fingers, see `GetGesture`. Not 0 for a first step: the gesture is taken.
inline constexpr UINT WM_GESTURE = 0x0119;

struct TouchPoint {
    int finger = 0;
    CPoint point;  // on the screen
    PointerPhase phase = PointerPhase::Continue;
};

struct GestureStep {
    bool isZoom = false;  // else it pans
    PointerPhase phase = PointerPhase::Begin;
    CPoint point;      // the middle of the fingers, on the screen
    double scale = 1;  // since the last step
    CSize offset;      // since the last step
};

// While the message is handled; null afterwards. Also for what the events of document views and frames carry.
const PenState* FindPen(uint64_t wParam);
const std::vector<TouchPoint>& GetTouches();
const GestureStep& GetGesture();
