// Handles the input of pens, such as those of drawing tablets. Every change of a pen's state is sent to a
// window. Windows that do not handle pens also get mouse events.
#include "platform/windows/pens.h"
#include "platform/windows/input-internal.h"
#include "platform/windows/input.h"
#include "platform/windows/reset.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <map>

namespace TmsWindows {
namespace {

struct Pen {
    PenState state{.isInRange = false};
    HWND pressed = nullptr;      // the window that got the press; null: none
    uint32_t passedButtons = 0;  // the buttons at the last call of MouseOfPen
    uint32_t mouseButtons = 0;   // the buttons that mouse events have reported as pressed
    uint64_t lastId = 0;
};
std::map<int, Pen> pens;  // by their device
int lastDevice = 0;       // 0: none yet

// A change that is being handled. `outer`: an earlier change whose handler runs a message loop, or null.
struct HandledPen {
    uint64_t id;
    const PenState& state;
    const HandledPen* outer;
};
const HandledPen* handledPen = nullptr;
uint64_t lastPenId = 0;

CPoint PixelOf(const PenState& pen) {
    return CPoint(static_cast<int>(std::floor(pen.x)), static_cast<int>(std::floor(pen.y)));
}

HWND WindowOfPen(const Pen& pen, bool takesOver) {
    if (GetCapture() && !takesOver) return GetCapture();
    if (IsWindow(pen.pressed)) return pen.pressed;
    const Hit hit = HitTest(PixelOf(pen.state));
    return hit.code == HTERROR ? nullptr : hit.window;
}

// Makes mouse events from a change of the pen. If `isWanted` is false, makes only the releases of buttons
// that earlier mouse events have pressed.
MouseEvents MouseOfPen(Pen& pen, const DisplayEvent& event, const PenState& former, bool isWanted) {
    MouseEvents made;
    DisplayEvent mouse{.type = DisplayEvent::PointerMove,
                       .surface = event.surface,
                       .point = PixelOf(*event.pen),
                       .pointerType = 2,
                       .time = event.time};
    if (isWanted && (!former.isInRange || mouse.point != PixelOf(former))) made.push_back(mouse);
    // The buttons at the previous call of this function. `former.buttons` cannot be used instead, because
    // this function is not called for every change of the pen.
    const uint32_t formerButtons = std::exchange(pen.passedButtons, event.pen->buttons);
    constexpr std::pair<uint32_t, int> buttons[] = {{1, 1}, {2, 3}, {4, 2}};  // pen flag, mouse button
    for (const auto& [flag, number] : buttons) {
        const bool isDown = event.pen->buttons & flag;
        if (isDown == !!(formerButtons & flag)) continue;
        if (isDown ? !isWanted : !(pen.mouseButtons & flag)) continue;
        pen.mouseButtons ^= flag;
        mouse.type = isDown ? DisplayEvent::ButtonDown : DisplayEvent::ButtonUp;
        mouse.button = number;
        made.push_back(mouse);
    }
    return made;
}

// Releases the left mouse button when the pen is pressed. The button may also count as pressed because a hand
// rests on the screen. The release must not cause a click, so it is reported at a point outside all windows.
MouseEvents EndOtherPress(const DisplayEvent& event) {
    constexpr POINT nowhere{-32000, -32000};
    if (const HWND holder = GetCapture()) SendMessageW(holder, WM_CANCELMODE);
    ReleaseCapture();
    return {{.type = DisplayEvent::ButtonUp, .point = nowhere, .button = 1, .time = event.time}};
}

}  // namespace

bool IsPlainMove(const DisplayEvent& event) {
    if (event.type == DisplayEvent::Touch) return event.phase == PointerPhase::Continue;
    if (event.type != DisplayEvent::Pen) return false;
    const auto known = pens.find(event.pen->device);
    return known != pens.end() && event.pen->isInRange && known->second.state.isInRange &&
           event.pen->buttons == known->second.state.buttons;
}

MouseEvents SendPenEvent(const DisplayEvent& event) {
    const PenState now = *event.pen;
    Pen& pen = pens[now.device];
    // If the pen gets out of reach while it is pressed, first reports its release.
    if (!now.isInRange && pen.state.buttons) {
        DisplayEvent lifted = event;
        lifted.pen = pen.state;
        lifted.pen->buttons = 0;
        lifted.pen->pressure = 0;
        const uint64_t id = lastPenId + 1;
        MouseEvents made = SendPenEvent(lifted);
        if (pen.lastId == id) SendPenEvent(event);  // otherwise a later event was handled already
        return made;
    }
    const PenState former = std::exchange(pen.state, now);
    const uint64_t id = pen.lastId = ++lastPenId;
    const HandledPen current{id, now, handledPen};
    handledPen = &current;
    const bool isPress = now.buttons && !former.buttons, takesOver = isPress && IsDown(VK_LBUTTON);
    if (isPress) IgnoreCurrentFingers();
    const HWND target = WindowOfPen(pen, takesOver);
    if (isPress) pen.pressed = target;
    const auto sendToTarget = [&](UINT message) {
        return IsWindow(target) ? SendMessageW(target, message, static_cast<WPARAM>(id), now.device) : 0;
    };
    const bool isOther = now.isInRange && std::exchange(lastDevice, now.device) != now.device;
    if (isOther) sendToTarget(WM_PENCHANGE);
    if (now.isInRange != former.isInRange) sendToTarget(WM_PENPROXIMITY);
    const bool isWanted = now.isInRange && !sendToTarget(WM_PENMESSAGE);
    handledPen = current.outer;
    // No mouse events are made if a later change of this pen has already been handled, for instance by the
    // message loop of a dialog that a handler has opened.
    if (pen.lastId != id) return {};
    if (!now.buttons) pen.pressed = nullptr;
    MouseEvents made = takesOver ? EndOtherPress(event) : MouseEvents();
    std::ranges::move(MouseOfPen(pen, event, former, isWanted), std::back_inserter(made));
    return made;
}

void ResetPens() {
    pens.clear();
    lastDevice = 0;
}

}  // namespace TmsWindows

using namespace TmsWindows;

const PenState* FindPen(uint64_t wParam) {
    for (const HandledPen* each = handledPen; each; each = each->outer)
        if (each->id == wParam) return &each->state;
    return nullptr;
}
