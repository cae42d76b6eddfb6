#pragma once
// Uses the X server directly for what SDL cannot do, or does wrongly.

#include <cstddef>
#include <cstdint>
#include <optional>
#include <string>

#include "platform/mfc/values.h"

struct SDL_SysWMmsg;
struct SDL_Window;
struct _XDisplay;

namespace TmsDisplay {

struct ServerWindow {
    _XDisplay* display = nullptr;
    unsigned long id = 0;
    explicit operator bool() const { return display; }
};
ServerWindow FindOnServer(SDL_Window* window);

// Ignores X errors: requests may arrive after their window is destroyed, and by default any error ends the
// program.
void IgnoreServerErrors();
// Returns the file descriptor of SDL's server connection. If the connection breaks, Xlib calls `onLost`
// instead of ending the program, perhaps in the midst of an SDL function.
int GetConnection(SDL_Window* window, void (*onLost)());
// With `refuse`, the window manager does not give the window the focus. Call it before the window is shown,
// and again without `refuse` afterwards.
void RefuseFocus(SDL_Window* window, bool refuse);
// Call it before a window is shown again: window managers forget that a hidden window is to stay on top or
// out of the task bar.
void RestoreStates(SDL_Window* window);
// Unlike SDL_SetWindowTitle, keeps characters that the locale does not have.
void SetTitle(SDL_Window* window, const std::string& title);
void FixSize(SDL_Window* window, CSize size);  // forbids the window manager any other size
void LetMouseThrough(SDL_Window* window);
// The color, 0xRRGGBB, in which newly exposed parts of the window appear until they are painted.
void SetBackgroundColor(SDL_Window* window, uint32_t color);
void DestroyWithColorMap(SDL_Window* window);  // SDL does not free the color map of the window
void ReleaseFromOwner(SDL_Window* window);     // undoes SDL_SetWindowModalFor
// Activates the window for a program that was started with this DESKTOP_STARTUP_ID, and reports the start as
// complete. The id contains the time when the user started it: window managers refuse the focus if another
// window was used since.
void ActivateForStartup(SDL_Window* window, const std::string& id);
bool IsMaximized(SDL_Window* window);
bool IsFullScreen(SDL_Window* window);
// Unlike SDL_RestoreWindow, does not bring the window back from the task bar.
void Unmaximize(SDL_Window* window);
// Raises the window and asks the window manager to give it the focus. Unlike SDL_RaiseWindow, does not tell
// the window manager when the window was last used. Otherwise xfwm4 and others would refuse the focus if
// another window was used later, even a dialog that is closed by now.
void Activate(SDL_Window* window);
void PutAbove(SDL_Window* window, SDL_Window* below);  // in the z-order; the focus stays
bool IsOnScreen(SDL_Window* window);                   // false also while the window manager hides it
// Show, Minimize, ReturnFromTaskBar and the Await functions wait at most a moment for the window manager: it
// may never respond, for example because the window is on another workspace.
void Show(SDL_Window* window);
void Hide(SDL_Window* window);
bool Minimize(SDL_Window* window);  // false: the window manager does not minimize it
void ReturnFromTaskBar(SDL_Window* window);
bool AwaitMaximized(SDL_Window* window);
bool AwaitFocusLoss();                              // true: none of our windows has the focus any more
std::optional<CRect> AskPlace(SDL_Window* window);  // from the server: SDL may be wrong
std::optional<CRect> AwaitPlace(SDL_Window* window, const CRect& wanted);
bool HasWindowManager();
bool HasCompositor();                        // without one, no window is translucent
std::optional<CPoint> AskPointerPosition();  // the present position, not that of the last event
std::optional<CPoint> ReadMotion(const SDL_SysWMmsg& message);
// The window manager has shown or hidden one of our windows. SDL does not notice this in i3, which hides the
// frame around the window instead.
struct WindowState {
    unsigned long window = 0;  // the server's id of the window
    bool isShown = false;
};
std::optional<WindowState> ReadWindowState(const SDL_SysWMmsg& message);
bool IsButtonHeld(int button);  // `button`: in the server's numbering
// Sends a button release that SDL has missed. Otherwise SDL would miss the next press, too.
void SendReleaseToSdl(SDL_Window* window, int button);
std::optional<int> AskDpi();  // from the desktop's settings
int GetBitsPerPixel();
CRect AskWorkArea();                              // from the window manager; empty: unknown
std::string ReadColorProfile(size_t monitor);     // empty: none is known
std::string GetExportedName(SDL_Window* window);  // for IDisplay::ExportSurface

}  // namespace TmsDisplay
