#pragma once
// The way of an event of mouse or keyboard: put in by the display, kept raw, and made a message when it is
// retrieved.

#include "platform/windows/queue-internal.h"

#include "platform/display.h"
#include "platform/windows/keys.h"
#include "platform/windows/messages.h"

namespace TmsWindows {

// Where the mouse points to, by the answers to WM_NCHITTEST. A disabled top-level window answers HTERROR
// here.
struct Hit {
    HWND window = nullptr;
    int code = HTNOWHERE;
};
Hit HitTest(POINT screenPoint);
extern uint64_t pointedSurface;  // by the mouse, pen or finger, as of the message being handled

// Shift, Ctrl and Alt are on both sides of the keyboard. Displays tell the side; programs mostly ask for
// either.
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

// Alt or F10 alone, down and up again, asks for the menu. Any other key or a press in between makes it
// something else, also one that no window hears of because it was a shortcut.
extern int menuKeyAlone;

// The first makes the message without any effect, the second what goes with taking it: false when it is
// swallowed.
bool MakeMouseMessage(const DisplayEvent& event, MSG* message, int* hitCode);
bool AcceptMouse(const DisplayEvent& event, MSG* message, int hitCode);
bool MakeKeyMessage(const DisplayEvent& event, MSG* message);
bool AcceptKey(const DisplayEvent& event, MSG* message);
bool IsMeantForBelow(const DisplayEvent& press);  // for what a question has just come up in front of
void OnKeyboardChanged();
void OnComposing(const DisplayEvent& event);

bool CallMouseHooks(const MSG& message, int hitCode, DWORD mouseData);  // true: swallowed
bool CallKeyboardHooks(const MSG& message);

// What comes from a pen or a finger is told to the window concerned. The answer is the events of the mouse
// that are made from it, and may be empty.
using MouseEvents = std::vector<DisplayEvent>;
MouseEvents TellPen(const DisplayEvent& event);
MouseEvents TellTouch(const DisplayEvent& event);
void TellPinch(const DisplayEvent& event);
void LeaveToPen();  // the fingers, until they are lifted
bool IsPlainMove(const DisplayEvent& event);  // of a pen or a finger, without any button or landing
void PutMouseEvents(MouseEvents events);      // behind all that waits

void CheckMouseLeave(HWND under);  // the pointer is now over the client area of that window
void PointerLeft();                // it is over none of our windows

}  // namespace TmsWindows
