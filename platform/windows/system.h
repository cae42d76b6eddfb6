#pragma once
// Inside the window system: what its files share. Nobody outside this folder includes this, the display
// excepted.
//
// Any message may destroy any window. Code that sends keeps handles, never a Window*, across the call, and
// looks the window up again afterwards.

#include "platform/windows/desktop.h"
#include "platform/windows/painting.h"
#include "platform/windows/queue.h"
#include "platform/windows/window.h"

#include "include/core/SkRegion.h"
#include "include/core/SkSurface.h"

#include <map>
#include <memory>
#include <string>
#include <vector>

namespace TmsWindows {

struct WindowClass {
    std::wstring name;
    UINT style = 0;
    WNDPROC procedure = nullptr;
    int windowExtra = 0;
    HINSTANCE instance = nullptr;
    HICON icon = nullptr, smallIcon = nullptr;
    HCURSOR cursor = nullptr;
    HBRUSH background = nullptr;
};

struct ScrollBar {
    int min = 0, max = 100, position = 0, track = 0;
    UINT page = 0;
    UINT arrows = ESB_ENABLE_BOTH;
    bool tracking = false;

    int LastPosition() const { return page > 0 ? max - static_cast<int>(page) + 1 : max; }
};

// What few windows have.
struct WindowExtras {
    std::map<std::wstring, HANDLE> properties;
    std::vector<BYTE> extraBytes;
    ScrollBar bars[2];
    HMENU menu = nullptr, systemMenu = nullptr;
    HICON icons[2] = {};
    std::unique_ptr<SkRegion> shape;  // SetWindowRgn, from the window's corner
    COLORREF key = 0;
    BYTE alpha = 255;
    DWORD layered = 0;
    bool restoreMaximized = false;
    WORD interfaceState = 0;  // UISF_ bits
};

// The pixels of a top-level window.
struct Surface {
    sk_sp<SkSurface> pixels;  // may be larger than the window
    SkRegion dirty;           // painted, not yet shown
};

// What every look at siblings needs comes first and fills one cache line.
struct alignas(64) Window {
    Window *above = nullptr, *below = nullptr;  // siblings
    Window *top = nullptr, *bottom = nullptr;   // children
    Window* parent = nullptr;                   // the desktop for top-level windows
    DWORD style = 0, exStyle = 0;
    RECT rect;  // in the client area of the parent

    HWND handle = nullptr;
    std::shared_ptr<WindowClass> windowClass;
    WNDPROC procedure = nullptr;
    HINSTANCE instance = nullptr;
    Window* owner = nullptr;
    LONG_PTR id = 0, userData = 0;
    RECT client;  // from the corner of rect
    RECT normal;  // where it stands when neither minimised nor maximised
    std::wstring text;
    std::unique_ptr<WindowExtras> extras;
    std::unique_ptr<Surface> surface;

    // Painting. Regions are in client coordinates.
    SkRegion update;
    bool eraseOwed = false, frameOwed = false;
    bool owesBelow = false;  // it or something below may owe; set upwards at once, cleared by searches
    bool redrawOff = false;  // WM_SETREDRAW
    uint64_t cutAt = 0;      // the arrangement in which `update` was cut to what shows; 0: it has grown since

    bool destroying = false;  // DestroyWindow has begun
    bool destroySent = false;
    bool hiddenByOwner = false;
    bool isPutAway = false;  // by the desktop: minimised, or on another workspace
    bool isAwayWithPanels = false;  // which are shown again with it
    bool isSizeGiven = false;  // by the desktop, which has refused another one
    bool captionActive = false;
    int timers = 0;

    WindowExtras& Extras() { return extras ? *extras : *(extras = std::make_unique<WindowExtras>()); }
    bool Has(DWORD bits) const { return (style & bits) == bits; }
    bool HasEx(DWORD bits) const { return (exStyle & bits) == bits; }
    int Width() const { return rect.right - rect.left; }
    int Height() const { return rect.bottom - rect.top; }
};

// Goes on whenever a window moves, shows, hides or changes what it covers of others.
extern uint64_t arrangement;

// handles.cpp
Window* Find(HWND window);  // null for dead handles
Window* NewWindow();
void FreeWindow(Window* window);
Window& Desktop();
Window& MessageRoot();  // parent of message-only windows
bool OnWindowThread();
bool ClaimWindowThread();  // false while windows of another thread exist
DWORD WindowThread();

// relations.cpp
inline bool IsTopLevel(const Window& w) { return w.parent == &Desktop(); }
Window& TopLevel(Window& w);  // w itself or the ancestor right below the desktop
// Nobody sees it, whatever its place: it is minimised, or the desktop has put it away.
inline bool IsAway(const Window& topLevel) { return topLevel.Has(WS_MINIMIZE) || topLevel.isPutAway; }
bool IsSameOrBelow(const Window* w, const Window* ancestor);
bool IsShown(const Window& w);                        // with all ancestors
void Link(Window& w, Window& parent, Window* above);  // above null: on top
void Unlink(Window& w);
std::vector<HWND> Children(const Window& w);

// position.cpp
POINT ClientOrigin(const Window& w);  // on the screen
POINT Origin(const Window& w);
RECT ScreenRect(const Window& w);
void CalculateClient(HWND window, const RECT& oldRect, WINDOWPOS* position);  // WM_NCCALCSIZE
void PlaceOnTop(Window& topLevel);                                            // with its owners
bool MoveTo(WINDOWPOS position);                                              // SetWindowPos
inline constexpr UINT stateChanges = 0x8000;  // beside the SWP_ flags: minimised, maximised or restored
void OnPositionChanged(HWND window, const WINDOWPOS& position);  // default handling: WM_MOVE, WM_SIZE
void SendSize(HWND window);
void SendMove(HWND window);

// focus.cpp, activation.cpp, capture.cpp
bool ActivateTopLevel(HWND window, bool byMouse);
bool ActivateFor(HWND focus);         // its top-level window, which gives the keyboard straight to it
void ActivateSuccessor(HWND window);  // the active window is about to go
void LeaveForAMoment();               // menus and lists close, as for another program
bool KeepForReturn(HWND focus);       // true: another program has the keyboard, and it stays there
void MoveFocus(HWND to);              // sends both messages, checks nothing
void FocusLeaves(Window& w);          // w and what is below can no longer have it
void FocusMayReturn();                // a window can be used again
void OnInputDispatched(const MSG& message);
void CaptureLeaves(Window& w);
void SetApplicationActive(bool active, HWND window, bool byMouse = false);  // told by the display
void GiveCaptureBack(HWND window);                                          // for the rest of a press
void PressEnds();                                                           // a button was released

// Who has the keyboard; while another program is active, who gets it with the next change.
struct KeyboardPlace {
    HWND window = nullptr, focus = nullptr;
    HWND control = nullptr;  // that holds the focus in a field of its own, which may end with it
};
KeyboardPlace GetKeyboardPlace();
void GiveKeyboardBack(const KeyboardPlace& place);
HWND FocusOnActivation(HWND topLevel);  // the field that gets it back, else the window itself

// questions.cpp
bool IsBelowQuestion(const Window& topLevel);
void OnTopLevelMade(Window& topLevel);
void PassOnBelowQuestions(HWND focus);  // a window gives the keyboard to one inside it, before it has it back
std::vector<HWND> GetQuestions();       // that are seen, the innermost last

// queue.cpp, timers.cpp
void KillTimers(Window& w);
LRESULT CallProcedure(WNDPROC procedure, HWND window, UINT message, WPARAM wParam, LPARAM lParam);

void ListenToOtherProcesses();  // from the first top-level window on
// At the latest when the queue is empty. It takes a thread, without which a program starts quicker.
void HearOtherProcesses();

void JudgeSight();  // sight.cpp

// mouse.cpp, caret.cpp
void ForgetPointer(HWND window);
void DestroyCaretOf(HWND window);

// display-link.cpp
POINT PointerPoint();  // where the pointer is now
// By the desktop, as far as it still waits. Some tell behind a click that it has made the window the active
// one, which then would come back from the task bar.
void ForgetActivation(const Window& w);
void PointerMayHaveMoved(const RECT& changed);  // windows came or went in that part of the screen
void TellDisplay(Window& topLevel);             // place, title, order, visibility
void ForgetTopLevel(HWND window);
void ActivateOnDisplay(const Window& topLevel);

}  // namespace TmsWindows
