#pragma once
// Events of mouse and keyboard. They are queued as the display delivers them, and become messages only when
// they are retrieved.

#include "platform/windows/queue-internal.h"

#include "platform/display.h"
#include "platform/windows/keys.h"
#include "platform/windows/messages.h"

namespace TmsWindows {

// The window at a point, and the code that it has returned for WM_NCHITTEST. For a disabled top-level window
// the code is HTERROR.
struct Hit {
    HWND window = nullptr;
    int code = HTNOWHERE;
};
Hit HitTest(POINT screenPoint);
// The surface under the mouse, pen or finger, as of the message being handled.
extern uint64_t pointedSurface;

// Shift, Ctrl and Alt exist on both sides of the keyboard. Displays report the side, but programs mostly ask
// for either key.
template <class State>
constexpr bool IsEitherDown(int key, State isDown) {
    if (key < VK_SHIFT || key > VK_MENU) return false;
    const int left = VK_LSHIFT + 2 * (key - VK_SHIFT);
    return isDown(left) || isDown(left + 1);
}

// Keyboard state as of the message being handled.
bool IsDown(int virtualKey);
void SetDown(int virtualKey, bool down);
WPARAM MouseKeys();  // MK_ flags

// The key, Alt or F10, whose release opens the menu bar; 0: none. Another key or button that is pressed
// before the release resets it, even if no window gets that press.
extern int menuKeyAlone;

// The Make functions build the message of an event, and change nothing. They return false if no window is to
// get a mouse event, or if a text event is empty. The Accept functions are called when the message is removed
// from the queue. They update the key states, call hooks and activate the window that was clicked. They
// return false if the message is dropped.
bool MakeMouseMessage(const DisplayEvent& event, MSG* message, int* hitCode);
bool AcceptMouse(const DisplayEvent& event, MSG* message, int hitCode);
bool MakeKeyMessage(const DisplayEvent& event, MSG* message);
bool AcceptKey(const DisplayEvent& event, MSG* message);
// Whether the press was meant for a window that a dialog has just covered.
bool IsMeantForCoveredWindow(const DisplayEvent& press);
void OnKeyboardChanged();
void OnComposing(const DisplayEvent& event);
// Returns what the input method has made of the composed `text` in the meantime, and removes it from the
// queue. Otherwise a text that is finished by both sides would come twice.
std::wstring TakeComposedText(std::wstring text);

bool CallMouseHooks(const MSG& message, int hitCode, DWORD mouseData);  // true: swallowed
bool CallKeyboardHooks(const MSG& message);

// SendPenEvent and SendTouchEvent send the event to its window. They return the events that replace it in the
// queue, for instance mouse events if the window does not handle pens or fingers.
using MouseEvents = std::vector<DisplayEvent>;
MouseEvents SendPenEvent(const DisplayEvent& event);
MouseEvents SendTouchEvent(const DisplayEvent& event);
void SendPinchEvent(const DisplayEvent& event);
void IgnoreCurrentFingers();  // until they are lifted, the fingers act neither as the mouse nor as a gesture
// Whether the event is a move of a pen or finger, without a press or release.
bool IsPlainMove(const DisplayEvent& event);
void QueueMouseEvents(MouseEvents events);  // at the end of the queue

// Posts WM_MOUSELEAVE to the window tracked by TrackMouseEvent, unless this window is `under`.
// `under`: the window that now gets WM_MOUSEMOVE, because it has the capture or its client area is under the
// pointer; null: none.
void CheckMouseLeave(HWND under);
void OnPointerLeft();  // tells the PointerObserver and the tracked window that the pointer has left

}  // namespace TmsWindows
