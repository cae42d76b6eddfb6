#pragma once
// The message queue of the user-interface thread: posting and sending, timers, hooks, messages by name.
//
// Order of retrieval: posted messages, input, WM_QUIT, WM_PAINT, WM_TIMER.

#include "platform/kernel/types.h"

#include <string>
#include <vector>

struct CREATESTRUCTW;

struct MSG {
    HWND hwnd = nullptr;
    UINT message = 0;
    WPARAM wParam = 0;
    LPARAM lParam = 0;
    DWORD time = 0;
    POINT pt;  // screen
};

inline const HWND HWND_BROADCAST = reinterpret_cast<HWND>(static_cast<uintptr_t>(0xFFFF));

LRESULT SendMessageW(HWND window, UINT message, WPARAM wParam = 0, LPARAM lParam = 0);
// From any thread. 0 for a window that does not exist: nobody else frees then what the message carries.
// Without a window the message goes to the user-interface thread. HWND_BROADCAST reaches every top-level
// window of the user's desktop.
BOOL PostMessageW(HWND window, UINT message, WPARAM wParam = 0, LPARAM lParam = 0);
void PostQuitMessage(int exitCode);
UINT RegisterWindowMessageW(
    const wchar_t* name);  // one number per name for all processes of the user's desktop

inline constexpr UINT PM_NOREMOVE = 0;
inline constexpr UINT PM_REMOVE = 1;
inline constexpr UINT PM_NOYIELD = 2;
// Window null: all; window -1: only messages without one. Numbers 0, 0: all.
BOOL PeekMessageW(MSG* message, HWND window, UINT first, UINT last, UINT remove);
BOOL GetMessageW(MSG* message, HWND window, UINT first, UINT last);  // 0 at WM_QUIT
BOOL WaitMessage();  // returns as soon as there is anything to retrieve
BOOL TranslateMessage(const MSG* message);
LRESULT DispatchMessageW(const MSG* message);
DWORD GetMessagePos();  // the point of the message last retrieved, two 16-bit words
LONG GetMessageTime();

// Timers
using TIMERPROC = void (*)(HWND, UINT, UINT_PTR, DWORD);
inline constexpr UINT USER_TIMER_MINIMUM = 10;
UINT_PTR SetTimer(HWND window, UINT_PTR id, UINT milliseconds, TIMERPROC function);
BOOL KillTimer(HWND window, UINT_PTR id);

// Hooks of the thread, the latest first. A non-zero answer swallows the event.
using HOOKPROC = LRESULT (*)(int code, WPARAM wParam, LPARAM lParam);
inline constexpr int WH_KEYBOARD = 2;  // wParam virtual key, lParam as in the key message
inline constexpr int WH_MOUSE = 7;     // wParam message, lParam a MOUSEHOOKSTRUCT
inline constexpr int HC_ACTION = 0;
struct MOUSEHOOKSTRUCT {
    POINT pt;
    HWND hwnd = nullptr;
    UINT wHitTestCode = 0;
    ULONGLONG dwExtraInfo = 0;
    DWORD mouseData = 0;  // high word: turn of the wheel
};
HHOOK SetWindowsHookExW(int kind, HOOKPROC function, HINSTANCE module, DWORD thread);
LRESULT CallNextHookEx(HHOOK hook, int code, WPARAM wParam, LPARAM lParam);
BOOL UnhookWindowsHookEx(HHOOK hook);

struct DisplayEvent;

namespace TmsWindows {

// WM_SETFOCUS, WM_KILLFOCUS and WM_INITDIALOG are sent, yet the windows above their target want to see them.
// This function is called with each of them just before its delivery, whoever sends it.
using SentMessageObserver = void (*)(const MSG& message);
void SetSentMessageObserver(SentMessageObserver observer);

// Called for each event of the pointer when it is taken from the queue, hooks passed and before its message
// is given out. `hit` is the window that it goes to, null when the pointer is over no window of ours.
using PointerObserver = void (*)(HWND hit, const MSG& message);
void SetPointerObserver(PointerObserver observer);

// Another program has put something on the clipboard.
void SetClipboardObserver(void (*observer)());

// Another program drags something over our windows.
using DragObserver = void (*)(const DisplayEvent& event);
void SetDragObserver(DragObserver observer);

// Runs for every new window before its first message; the place to put a procedure of one's own in front.
using WindowMadeObserver = void (*)(HWND window, const CREATESTRUCTW& create);
void SetWindowMadeObserver(WindowMadeObserver observer);

// Runs once for every window just after it has gone, its handle already dead.
using WindowGoneObserver = void (*)(HWND window);
void AddWindowGoneObserver(WindowGoneObserver observer);

// How the application serves its queue. Whoever drives the loop from outside, as tests do, goes through
// these, so that pre-translation and idle work take place as in the main loop. Without them messages are only
// translated and dispatched.
struct LoopFunctions {
    bool (*pumpMessage)() = nullptr;                      // takes one message; false at WM_QUIT
    bool (*isIdleMessage)(const MSG& message) = nullptr;  // whether idle work starts again after it
    bool (*idle)(int count) = nullptr;                    // true: more to do
};
void SetLoopFunctions(const LoopFunctions& functions);

// From any thread, any number of times: idle work runs soon, in whatever loop serves the queue. Posts a
// WM_NULL without window unless one is on its way.
void RequestIdlePass();
// Whether one is. Only the thread that serves the queue can rely on that: any other asks anew each time.
bool IsIdlePassRequested();
// For whoever does not leave it to the loop: what is requested from now on comes from the pass itself.
void BeginIdlePass();

// Rises with whatever may have changed any part of the interface: with each message but paints, and with each
// note. Idle work that finds it as it was has only what it was told of itself.
unsigned GetActivity();
void NoteActivity();
// For a window whose present message changes nothing but what its handlers announce: a pointer that moves
// over a drawing.
void DiscountActivity();

}  // namespace TmsWindows
