#pragma once
// What only the X server can say. In other sessions everything answers "unknown".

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

// Requests may reach the server after their window has gone. By default any such error ends the program.
void SurviveLateRequests();
// The file that events come through. The end of it does not end the program either, but calls `onLost`,
// within any of SDL's functions.
int GetConnection(SDL_Window* window, void (*onLost)());
// While it is being shown, or the window manager gives it the keyboard.
void RefuseFocus(SDL_Window* window, bool refuse);
// Before it is shown again: the window manager forgets them with a window that is hidden.
void RestoreStates(SDL_Window* window);
void SetTitle(SDL_Window* window, const std::string& title);  // SDL writes what the program's locale knows
void FixSize(SDL_Window* window, CSize size);                 // for the window manager
void LetMouseThrough(SDL_Window* window);
// What the window gains has this colour, 0xRRGGBB, until it is painted. Else the window manager's shows.
void SetGround(SDL_Window* window, uint32_t color);
void DestroyWithColors(SDL_Window* window);  // SDL leaves the colour map of each in the server
void ReleaseFromOwner(SDL_Window* window);   // above whom SDL_SetWindowModalFor keeps it
// The window appears for a program that was started under this name, DESKTOP_STARTUP_ID. The name tells when
// the person did so: window managers refuse the focus when something else was used later. And they learn that
// nothing more comes of that start.
void AppearForStart(SDL_Window* window, const std::string& id);
bool IsMaximized(SDL_Window* window);
bool IsFullScreen(SDL_Window* window);
// SDL_RestoreWindow does both at once, or nothing.
void Unmaximize(SDL_Window* window);
// SDL_RaiseWindow tells when that window was last used. Another one was since, if only a dialog that has
// gone, and xfwm4 refuses the keyboard then, as others do.
void Activate(SDL_Window* window);
void PutAbove(SDL_Window* window, SDL_Window* below);  // which keeps the keyboard
bool IsSeen(SDL_Window* window);                       // not minimized, nor on another workspace
// These give the window manager a moment to answer.
// Tiling ones show nothing beside a window that fills the screen, nor on another workspace.
void Show(SDL_Window* window);
void Hide(SDL_Window* window);
bool Minimize(SDL_Window* window);  // false: it stays
void ReturnFromTaskBar(SDL_Window* window);
bool AwaitMaximized(SDL_Window* window);
bool AwaitFocusLoss();                              // by all our windows
std::optional<CRect> AskPlace(SDL_Window* window);  // now, whatever SDL believes
std::optional<CRect> AwaitPlace(SDL_Window* window, const CRect& wanted);
bool HasWindowManager();
bool HasCompositor();                        // else no window is half transparent
std::optional<CPoint> AskPointerPosition();  // now, not as of the last event
std::optional<CPoint> ReadMotion(const SDL_SysWMmsg& message);
// The window manager shows one of our windows, or has put it away. i3 hides what lies around it, which SDL
// does not see.
struct WindowState {
    unsigned long window = 0;  // on the server
    bool isShown = false;
};
std::optional<WindowState> ReadState(const SDL_SysWMmsg& message);
bool IsButtonHeld(int button);                      // of the mouse, in the server's numbers
void TellReleased(SDL_Window* window, int button);  // SDL has not seen it, and would miss the next press
std::optional<int> AskDpi();                        // as the desktop's settings have it
int GetBitsPerPixel();
CRect AskWorkArea();                              // as the window manager has it; empty: it tells none
std::string ReadColorProfile(size_t monitor);     // empty: it has none
std::string GetExportedName(SDL_Window* window);  // as other programs ask for it

}  // namespace TmsDisplay
