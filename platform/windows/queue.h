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
    POINT pt;  // in screen coordinates
};

inline const HWND HWND_BROADCAST = reinterpret_cast<HWND>(static_cast<uintptr_t>(0xFFFF));

LRESULT SendMessageW(HWND window, UINT message, WPARAM wParam = 0, LPARAM lParam = 0);
// Thread-safe. `window` null: the message goes to the user-interface thread. HWND_BROADCAST: the message goes
// to all top-level windows of the user's desktop, including those of other processes that use this library.
// Returns 0 if the window does not exist. The caller then has to free any data to which `wParam` or `lParam`
// points.
BOOL PostMessageW(HWND window, UINT message, WPARAM wParam = 0, LPARAM lParam = 0);
void PostQuitMessage(int exitCode);
// Returns the same number for a name in all processes of the user's desktop, unless the profile folder cannot
// be written.
UINT RegisterWindowMessageW(const wchar_t* name);

inline constexpr UINT PM_NOREMOVE = 0;
inline constexpr UINT PM_REMOVE = 1;
inline constexpr UINT PM_NOYIELD = 2;
// `window` null: messages with or without a window; -1: only those without one. `first` and `last` both 0:
// all message numbers.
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

// Hooks of the thread. The latest one is called, and calls the next one by CallNextHookEx. If the result is
// not 0, the event is dropped.
using HOOKPROC = LRESULT (*)(int code, WPARAM wParam, LPARAM lParam);
inline constexpr int WH_KEYBOARD = 2;  // wParam virtual key, lParam as in the key message
inline constexpr int WH_MOUSE = 7;     // wParam message, lParam a MOUSEHOOKSTRUCT
inline constexpr int HC_ACTION = 0;
struct MOUSEHOOKSTRUCT {
    POINT pt;
    HWND hwnd = nullptr;
    UINT wHitTestCode = 0;
    ULONGLONG dwExtraInfo = 0;
    DWORD mouseData = 0;  // high word: vertical turn of the wheel
};
HHOOK SetWindowsHookExW(int kind, HOOKPROC function, HINSTANCE module, DWORD thread);
LRESULT CallNextHookEx(HHOOK hook, int code, WPARAM wParam, LPARAM lParam);
BOOL UnhookWindowsHookEx(HHOOK hook);

struct DisplayEvent;

namespace TmsWindows {

// Called just before WM_SETFOCUS, WM_KILLFOCUS or WM_INITDIALOG is delivered. These are sent, so the message
// loop does not see them, but PreTranslateMessage has to see them.
using SentMessageObserver = void (*)(const MSG& message);
void SetSentMessageObserver(SentMessageObserver observer);

// Called for each mouse event that is retrieved, except for the wheel and for events that a hook has dropped.
// `hit`: the window that has the capture or is under the pointer; null: there is none, or it is disabled. A
// call with null and an empty message reports that the pointer has left the window of the previous call.
using PointerObserver = void (*)(HWND hit, const MSG& message);
void SetPointerObserver(PointerObserver observer);

// Called when another program has changed the clipboard.
void SetClipboardObserver(void (*observer)());

// Called when another program drags data over our windows or out of them, or drops data on them.
using DragObserver = void (*)(const DisplayEvent& event);
void SetDragObserver(DragObserver observer);

// Called for each new window before its first message. This is the time to subclass it.
using WindowCreatedObserver = void (*)(HWND window, const CREATESTRUCTW& create);
void SetWindowCreatedObserver(WindowCreatedObserver observer);

// Called for each window right after it was destroyed. The handle is invalid by then.
using WindowDestroyedObserver = void (*)(HWND window);
void AddWindowDestroyedObserver(WindowDestroyedObserver observer);

// How the application handles messages and does idle work. The headless display uses these functions in place
// of the main loop. The loops of drags and menus use them for idle work.
struct LoopFunctions {
    bool (*pumpMessage)() = nullptr;                      // handles one message; false at WM_QUIT
    bool (*isIdleMessage)(const MSG& message) = nullptr;  // whether idle work starts again after the message
    bool (*idle)(int count) = nullptr;                    // true: more to do
};
void SetLoopFunctions(const LoopFunctions& functions);

// Makes the loop that serves the queue do idle work soon. Thread-safe. It posts a WM_NULL without a window
// unless one is pending, so it may be called any number of times.
void RequestIdlePass();
// Whether a request is pending. Only the thread that serves the queue can rely on that: others have to call
// RequestIdlePass each time.
bool IsIdlePassRequested();
// Clears the request made by RequestIdlePass. Call it before idle work outside the main loop. Afterwards,
// IsIdlePassRequested tells whether another pass was requested during the idle work.
void BeginIdlePass();

// A counter that rises with everything that may have changed the interface: each message that is dispatched
// to a window, except WM_PAINT, and each RecordActivity. While it is unchanged, idle work may skip all
// controls for which no update was requested.
unsigned GetActivity();
void RecordActivity();
// Call this function while a message is handled, for instance a mouse move over a drawing. GetActivity then
// does not count this message, so idle work may skip all controls for which no update was requested.
// Therefore, the handlers of the message must request an update for each control that they change.
void DiscountActivity();

}  // namespace TmsWindows
