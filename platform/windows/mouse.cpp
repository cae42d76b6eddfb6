// Makes messages from mouse events.
#include "platform/windows/desktop.h"
#include "platform/windows/input-internal.h"
#include "platform/windows/input.h"
#include "platform/windows/reset.h"

#include <algorithm>
#include <cstdlib>

namespace TmsWindows {
namespace {

// An empty Press has button 0, which no button from 1 to 3 matches, so it cannot start a double
// click.
struct Press {
    HWND window = nullptr;
    int button = 0;
    POINT point;
    uint64_t time = 0;
};
// Its number grows by one with each press, even one that reaches no window, and ResetMouse lets it
// go on counting.
PointerPress lastPointerPress;
Press lastPress;  // the first half of a double click, if another press follows in time
// The window that is waiting for WM_MOUSELEAVE. A request is good for one message: whoever posts
// it clears this first.
HWND leaveTracked = nullptr;
PointerObserver pointerObserver = nullptr;
HWND windowUnderPointer = nullptr;  // as last reported to `pointerObserver`

struct ButtonMessages {
    UINT down, up, doubleClick, ncDown, ncUp, ncDoubleClick;
    int key;
};
// The index is the button number minus 1, so the order has to stay left, right, middle. The flags
// in KeysAfter follow the same order.
constexpr ButtonMessages buttonMessages[] = {
    {WM_LBUTTONDOWN, WM_LBUTTONUP, WM_LBUTTONDBLCLK, WM_NCLBUTTONDOWN, WM_NCLBUTTONUP, WM_NCLBUTTONDBLCLK,
     VK_LBUTTON},
    {WM_RBUTTONDOWN, WM_RBUTTONUP, WM_RBUTTONDBLCLK, WM_NCRBUTTONDOWN, WM_NCRBUTTONUP, WM_NCRBUTTONDBLCLK,
     VK_RBUTTON},
    {WM_MBUTTONDOWN, WM_MBUTTONUP, WM_MBUTTONDBLCLK, WM_NCMBUTTONDOWN, WM_NCMBUTTONUP, WM_NCMBUTTONDBLCLK,
     VK_MBUTTON}};

// The clamp keeps the index inside the table: a button 0 counts as the left one, a button 5 as the
// middle one.
const ButtonMessages& MessagesOf(const DisplayEvent& event) {
    return buttonMessages[std::clamp(event.button, 1, 3) - 1];
}

bool IsPress(const DisplayEvent& event) { return event.type == DisplayEvent::ButtonDown; }

// The system metrics give the full size of a rectangle around the first press, so half of it is
// allowed to each side. With a width of 4, a second press up to 2 pixels to the left or right
// still counts.
bool IsSecondPress(const DisplayEvent& event, HWND window) {
    return lastPress.window == window && lastPress.button == event.button &&
           event.time - lastPress.time <= GetDoubleClickTime() &&
           std::abs(event.point.x - lastPress.point.x) <= GetSystemMetrics(SM_CXDOUBLECLK) / 2 &&
           std::abs(event.point.y - lastPress.point.y) <= GetSystemMetrics(SM_CYDOUBLECLK) / 2;
}

// Client areas get double clicks only if their class has CS_DBLCLKS, frames get them regardless.
// This reads `lastPress`, so it has to run before AcceptMouse replaces it with the current press.
UINT MessageNumber(const DisplayEvent& event, HWND window, bool client) {
    if (event.type == DisplayEvent::PointerMove) return client ? WM_MOUSEMOVE : WM_NCMOUSEMOVE;
    const ButtonMessages& m = MessagesOf(event);
    if (event.type == DisplayEvent::ButtonUp) return client ? m.up : m.ncUp;
    if (IsSecondPress(event, window) && (!client || GetClassLongW(window, GCL_STYLE) & CS_DBLCLKS))
        return client ? m.doubleClick : m.ncDoubleClick;
    return client ? m.down : m.ncDown;
}

// MAKELPARAM keeps the low 16 bits of each coordinate. A negative one survives as a signed word:
// -5 becomes 0xFFFB.
LPARAM PointParameter(POINT p) { return MAKELPARAM(static_cast<UINT>(p.x), static_cast<UINT>(p.y)); }

// The button flags describe the state after the event.
WPARAM KeysAfter(const DisplayEvent& event) {
    // AcceptMouse records the button only after the message is made, so the flag of this event is
    // added or removed here. A right press while the left button is held gives 0x01 | 0x02 = 0x03.
    WPARAM keys = MouseKeys();
    if (event.type == DisplayEvent::PointerMove) return keys;
    constexpr WPARAM flags[] = {MK_LBUTTON, MK_RBUTTON, MK_MBUTTON};
    const WPARAM flag = flags[std::clamp(event.button, 1, 3) - 1];
    return IsPress(event) ? keys | flag : keys & ~flag;
}

// The wheel goes to the window with the focus, then to the active one, and to the one under the
// pointer only if there is neither. The point stays in screen coordinates, and a horizontal
// distance takes precedence over a vertical one.
bool MakeWheelMessage(const DisplayEvent& event, MSG* message) {
    HWND target = GetFocus() ? GetFocus() : GetActiveWindow();
    if (!target) target = HitTest(event.point).window;
    message->hwnd = target;
    message->message = event.wheelX ? WM_MOUSEHWHEEL : WM_MOUSEWHEEL;
    message->wParam = MAKEWPARAM(static_cast<UINT>(MouseKeys()),
                                 static_cast<UINT>(event.wheelX ? event.wheelX : event.wheelY));
    message->lParam = PointParameter(event.point);
    return target;
}

// Activates the window, unless it refuses. False: the press must not reach it.
bool ActivateByPress(const MSG& message, int hitCode) {
    Window* w = Find(message.hwnd);
    if (!w) return false;
    const HWND top = TopLevel(*w).handle;
    // The active window itself is not asked again, but a child inside it is, because its handle
    // differs.
    if (GetActiveWindow() == message.hwnd) return true;
    const LRESULT answer = SendMessageW(message.hwnd, WM_MOUSEACTIVATE, reinterpret_cast<WPARAM>(top),
                                        MAKELPARAM(static_cast<UINT>(hitCode), message.message));
    // The handler of WM_MOUSEACTIVATE may have destroyed the window, so it is looked up anew.
    const Window* t = Find(top);
    if (!t) return false;
    const bool refused = answer == MA_NOACTIVATE || answer == MA_NOACTIVATEANDEAT;
    if (!refused && !t->HasEx(WS_EX_NOACTIVATE)) ActivateTopLevel(top, true);
    // Activation and delivery are decided separately: MA_NOACTIVATE leaves the window inactive but
    // still delivers the press.
    return answer != MA_ACTIVATEANDEAT && answer != MA_NOACTIVATEANDEAT;
}

}  // namespace

void SetPointerObserver(PointerObserver observer) { pointerObserver = observer; }
const PointerPress& GetLastPress() { return lastPointerPress; }

// False means that the message has no receiver. For a press with HTERROR the message is filled in
// all the same, so that AcceptMouse can show it to the hooks.
bool MakeMouseMessage(const DisplayEvent& event, MSG* message, int* hitCode) {
    *message = {.time = static_cast<DWORD>(event.time), .pt = event.point};
    *hitCode = HTCLIENT;
    if (event.type == DisplayEvent::Wheel) return MakeWheelMessage(event, message);

    // With capture, the hit code stays HTCLIENT even when the pointer is outside the window, so
    // the window gets client messages, possibly with negative coordinates.
    if (GetCapture()) {
        message->hwnd = GetCapture();
    } else {
        const Hit hit = HitTest(event.point);
        message->hwnd = hit.window;
        *hitCode = hit.code;
        // Returning here leaves the number at WM_NULL, by which AcceptMouse knows that there is no
        // message.
        if (!hit.window || (hit.code == HTERROR && !IsPress(event))) return false;
    }
    const bool client = *hitCode == HTCLIENT;
    message->message = MessageNumber(event, message->hwnd, client);
    message->wParam = client ? KeysAfter(event) : static_cast<WPARAM>(*hitCode);
    POINT p = event.point;
    if (client) MapWindowPoints(nullptr, message->hwnd, &p, 1);
    message->lParam = PointParameter(p);
    return *hitCode != HTERROR;
}

bool AcceptMouse(const DisplayEvent& event, MSG* message, int hitCode) {
    if (event.type == DisplayEvent::ButtonDown || event.type == DisplayEvent::ButtonUp)
        SetDown(MessagesOf(event).key, IsPress(event));
    // A press on a window that a modal dialog has disabled reaches no window, but hooks get it, so that
    // pop-ups close.
    const bool hasMessage = message->message != WM_NULL, hasTarget = hasMessage && hitCode != HTERROR;
    if (IsPress(event)) {
        lastPointerPress = {event.pointerType, event.point, lastPointerPress.number + 1};
        const HWND pressed = hasTarget ? message->hwnd : nullptr;
        // A second press empties the record, so three quick presses give a press, a double click
        // and a press, not two double clicks.
        lastPress =
            IsSecondPress(event, pressed) ? Press{} : Press{pressed, event.button, event.point, event.time};
    }
    if (hasMessage && CallMouseHooks(*message, hitCode, static_cast<DWORD>(event.wheelY) << 16)) {
        if (IsPress(event)) lastPress = {};  // the next press is no double click
        // A mouse hook has swallowed a move into another window. The window that the pointer has left must
        // not stay highlighted.
        if (event.type == DisplayEvent::PointerMove && windowUnderPointer &&
            message->hwnd != windowUnderPointer)
            OnPointerLeft();
        return false;
    }
    // Turning the wheel does not move the pointer, so the observer, the leave check and the cursor
    // are skipped.
    if (event.type == DisplayEvent::Wheel) return hasTarget && IsWindow(message->hwnd);

    windowUnderPointer = hasTarget ? message->hwnd : nullptr;
    if (pointerObserver)
        TmsPlatform::CallProgram(L"An observer of the pointer",
                                 [&] { pointerObserver(windowUnderPointer, *message); });
    // Only the client area counts as inside: a move onto the frame of the same window also ends
    // the tracking.
    CheckMouseLeave(hasTarget && hitCode == HTCLIENT ? message->hwnd : nullptr);
    if (!hasTarget || !IsWindow(message->hwnd)) return false;

    const HWND target = message->hwnd;
    if (event.type == DisplayEvent::ButtonUp) OnButtonReleased();
    // With capture, a press activates nothing and goes straight to the capturing window.
    if (IsPress(event) && !GetCapture() &&
        (IsMeantForCoveredWindow(event) || !ActivateByPress(*message, hitCode)))
        return false;
    if (!GetCapture())
        SendMessageW(target, WM_SETCURSOR, reinterpret_cast<WPARAM>(target),
                     MAKELPARAM(static_cast<UINT>(hitCode), message->message));
    // The handlers above may have destroyed the window.
    return IsWindow(target);
}

void CheckMouseLeave(HWND under) {
    if (!leaveTracked || leaveTracked == under) return;
    PostMessageW(std::exchange(leaveTracked, nullptr), WM_MOUSELEAVE);
}

void OnPointerLeft() {
    windowUnderPointer = nullptr;
    if (pointerObserver)
        TmsPlatform::CallProgram(L"An observer of the pointer", [] { pointerObserver(nullptr, {}); });
    CheckMouseLeave(nullptr);
}

void StopLeaveTracking(HWND window) {
    if (leaveTracked == window) leaveTracked = nullptr;
}

// The observer stays registered.
void ResetMouse() {
    windowUnderPointer = nullptr;
    leaveTracked = nullptr;
    lastPress = {};
}

}  // namespace TmsWindows

using namespace TmsWindows;

BOOL TrackMouseEvent(TRACKMOUSEEVENT* request) {
    if (!request || request->cbSize != sizeof(TRACKMOUSEEVENT)) return FALSE;
    if (request->dwFlags & TME_QUERY) {
        *request = {.dwFlags = leaveTracked ? TME_LEAVE : 0, .hwndTrack = leaveTracked};
        return TRUE;
    }
    if (!(request->dwFlags & TME_LEAVE)) return TRUE;
    if (!IsWindow(request->hwndTrack)) return FALSE;
    if (request->dwFlags & TME_CANCEL) {
        if (leaveTracked == request->hwndTrack) leaveTracked = nullptr;
        return TRUE;
    }
    // The new request is stored first, so that the check below can answer it at once if the
    // pointer is already outside.
    const HWND former = std::exchange(leaveTracked, request->hwndTrack);
    if (!GetCapture()) {
        const Hit hit = HitTest(PointerPoint());  // the pointer may have left the window already
        CheckMouseLeave(hit.code == HTCLIENT ? hit.window : nullptr);
    }
    if (!former || former == request->hwndTrack) return TRUE;
    // If the new request is still waiting, the former window loses its place and gets its message.
    // If it was answered at once, the former tracking goes on: when B asks while the pointer is in
    // A, B gets WM_MOUSELEAVE and A stays tracked.
    if (leaveTracked)
        PostMessageW(former, WM_MOUSELEAVE);  // only one window is tracked at a time
    else
        leaveTracked = former;
    return TRUE;
}
