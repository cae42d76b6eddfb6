#pragma once
// The internals that the files of the window system share.
//
// Any message may destroy any window. Code that sends a message keeps handles, never a Window*, across the
// call, and looks the window up again afterwards.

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

// Data that only few windows have.
struct WindowExtras {
    std::map<std::wstring, HANDLE> properties;
    std::vector<BYTE> extraBytes;
    ScrollBar bars[2];
    HMENU menu = nullptr, systemMenu = nullptr;
    HICON icons[2] = {};
    std::unique_ptr<SkRegion> shape;  // set by SetWindowRgn, relative to the window's corner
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

// The members that are read whenever siblings are searched come first and fill one cache line.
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
    RECT client;  // relative to the corner of `rect`
    RECT normal;  // its place when neither minimized nor maximized
    std::wstring text;
    std::unique_ptr<WindowExtras> extras;
    std::unique_ptr<Surface> surface;

    // Painting. Regions are in client coordinates.
    SkRegion update;
    bool needsErase = false, needsFramePaint = false;
    // Set if the window or any window inside it may have to paint. The search for windows to paint skips the
    // others.
    bool mayNeedPaint = false;
    bool redrawOff = false;  // set by WM_SETREDRAW
    // If this value equals `arrangementVersion`, `update` contains only visible parts of the window.
    // Otherwise `update` may also contain covered parts.
    uint64_t clippedAt = 0;

    bool destroying = false;
    bool destroySent = false;
    bool hiddenByOwner = false;
    // Set while the desktop does not show the window, for instance because the user has switched to another
    // workspace.
    bool hiddenByDesktop = false;
    // Set while the desktop hides the window together with its panels. A panel that the program shows
    // meanwhile stays hidden until the window is shown again.
    bool hidesPanels = false;
    bool isSizeForced = false;  // the desktop determines the size of the window
    bool captionActive = false;
    int timers = 0;

    WindowExtras& Extras() { return extras ? *extras : *(extras = std::make_unique<WindowExtras>()); }
    bool Has(DWORD bits) const { return (style & bits) == bits; }
    bool HasEx(DWORD bits) const { return (exStyle & bits) == bits; }
    int Width() const { return rect.right - rect.left; }
    int Height() const { return rect.bottom - rect.top; }
};

// Rises with every change that may affect which parts of windows are visible.
extern uint64_t arrangementVersion;

// handles.cpp
Window* Find(HWND window);  // null: there is no such window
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
// Whether the desktop does not show the window, for instance because it is minimized or on another workspace.
// Some desktops also count windows that are completely covered.
inline bool IsHiddenByDesktop(const Window& topLevel) {
    return topLevel.Has(WS_MINIMIZE) || topLevel.hiddenByDesktop;
}
bool IsSameOrBelow(const Window* w, const Window* ancestor);
bool IsShown(const Window& w);                        // the window and all its parents are visible
void Link(Window& w, Window& parent, Window* above);  // `above`: sibling above it; null: on top
void Unlink(Window& w);
std::vector<HWND> Children(const Window& w);

// position.cpp
POINT ClientOrigin(const Window& w);  // on the screen
POINT Origin(const Window& w);
RECT ScreenRect(const Window& w);
void CalculateClient(HWND window, const RECT& oldRect, WINDOWPOS* position);  // sends WM_NCCALCSIZE
void PlaceOnTop(Window& topLevel);  // if the window is visible, its owners are raised, too
bool MoveTo(WINDOWPOS position);    // implements SetWindowPos
// A further SWP_ flag: the window is being minimized, maximized or restored.
inline constexpr UINT stateChanges = 0x8000;
void OnPositionChanged(HWND window, const WINDOWPOS& position);  // sends WM_MOVE and WM_SIZE if needed
void SendSize(HWND window);
void SendMove(HWND window);

// focus.cpp, activation.cpp, capture.cpp
bool ActivateTopLevel(HWND window, bool byMouse);
// Activates the top-level window of `focus`. The default handling of WM_ACTIVATE then moves the focus to
// `focus`, if that is visible and enabled.
bool ActivateFor(HWND focus);
// Activates another window, if there is one. Called after the active window was hidden or minimized, and
// before it is destroyed.
void ActivateSuccessor(HWND window);
void ReactivateToClosePopups();  // deactivates and activates the program, so that menus and lists close
// While another program is active, records that `focus` gets the focus when this program is active again.
// Returns false if no other program is active.
bool RememberFocusWhileInactive(HWND focus);
void MoveFocus(HWND to);         // unlike SetFocus, does not check whether `to` can have the focus
void MoveFocusOutOf(Window& w);  // to the nearest parent that can have the focus
// Called after a window was shown or enabled. Gives the focus back to the window that waits for it, see
// ReturnFocusLaterTo, if that window can have it now.
void ReturnFocusIfPossible();
void OnInputDispatched(const MSG& message);
void ReleaseCaptureWithin(Window& w);
// Called when the display reports that one of our windows was activated or that the program became inactive,
// and by ReactivateToClosePopups.
void SetApplicationActive(bool active, HWND window, bool byMouse = false);
void ReturnCaptureUntilRelease(HWND window);
void OnButtonReleased();

// The active window and the focus. While another program is active: the window and the focus to which this
// program will return.
struct FocusState {
    HWND window = nullptr, focus = nullptr;
    // The control whose inner text field has the focus, or null. RestoreFocusState focuses the control if the
    // field has been deleted.
    HWND control = nullptr;
};
FocusState GetFocusState();
void RestoreFocusState(const FocusState& state);
HWND FocusOnActivation(HWND topLevel);  // the control that gets the focus, or the window itself

// questions.cpp. A question is a modal dialog.
bool IsBlockedByQuestion(const Window& topLevel);
void OnTopLevelCreated(Window& topLevel);
// When a question closes, the focus returns to the window that had it before. If that window is a parent of
// `focus`, `focus` will get it instead.
void RedirectFocusToRestore(HWND focus);
std::vector<HWND> GetQuestions();  // visible dialogs, the innermost last

// queue.cpp, timers.cpp
void KillTimers(Window& w);
LRESULT CallProcedure(WNDPROC procedure, HWND window, UINT message, WPARAM wParam, LPARAM lParam);

// session.cpp
void OpenBroadcastSocket();  // for messages that other processes broadcast
// Starts the thread that reads the socket, unless it runs already. Called when the queue is empty, and not
// when the socket is opened, so that the program starts sooner.
void StartBroadcastThread();

void NotifyVisibilityChanges();  // visibility.cpp

// mouse.cpp, caret.cpp
void StopLeaveTracking(HWND window);
void DestroyCaretOf(HWND window);

// display-link.cpp, input.cpp
POINT PointerPoint();
// Removes the window's Activate events from the queue. Some desktops send one for the click that minimizes
// the window, and it would restore the window at once.
void DiscardActivationEvents(const Window& w);
void OnWindowsChangedAt(const RECT& changed);  // windows appeared, moved or disappeared in this area
void UpdateOnDisplay(Window& topLevel);        // sends what has changed, such as the place or the title
void RemoveFromDisplay(HWND window);
void ActivateOnDisplay(const Window& topLevel);

}  // namespace TmsWindows
