#include "platform/display/x11/server.h"

#include <SDL.h>
#include <SDL_syswm.h>
#include <X11/Xatom.h>
#include <X11/Xlib.h>

#include <cstdlib>
#include <memory>

namespace TmsDisplay {
namespace {

struct Closer {
    void operator()(Display* display) const { XCloseDisplay(display); }
};
using Connection = std::unique_ptr<Display, Closer>;

}  // namespace

void SurviveLateRequests() {
    XSetErrorHandler([](Display*, XErrorEvent*) { return 0; });
}

int GetConnection(SDL_Window* window, void (*onLost)()) {
    SDL_SysWMinfo info;
    SDL_VERSION(&info.version);
    if (!SDL_GetWindowWMInfo(window, &info)) return -1;
    XSetIOErrorHandler([](Display*) { return 0; });  // the default one ends the program
    XSetIOErrorExitHandler(
        info.info.x11.display, [](Display*, void* lost) { reinterpret_cast<void (*)()>(lost)(); },
        reinterpret_cast<void*>(onLost));
    return ConnectionNumber(info.info.x11.display);
}

void ShowWithoutFocus(SDL_Window* window) {
    SDL_SysWMinfo info;
    SDL_VERSION(&info.version);
    if (!SDL_GetWindowWMInfo(window, &info)) return;
    Display* const display = info.info.x11.display;
    constexpr unsigned long never = 0;
    XChangeProperty(display, info.info.x11.window, XInternAtom(display, "_NET_WM_USER_TIME", False),
                    XA_CARDINAL, 32, PropModeReplace, reinterpret_cast<const unsigned char*>(&never), 1);
}

std::optional<CPoint> AskPointerPosition() {
    static Display* const display = [] {  // as long as the process
        Display* const opened = XOpenDisplay(nullptr);
        if (opened)
            XSetIOErrorExitHandler(
                opened, [](Display*, void*) {}, nullptr);
        return opened;
    }();
    if (!display) return std::nullopt;
    Window root, child;
    int x, y, insideX, insideY;
    unsigned int mask;
    if (!XQueryPointer(display, DefaultRootWindow(display), &root, &child, &x, &y, &insideX, &insideY, &mask))
        return std::nullopt;
    return CPoint(x, y);
}

std::optional<int> AskDpi() {
    const Connection display(XOpenDisplay(nullptr));  // a new one sees new settings
    const char* const value = display ? XGetDefault(display.get(), "Xft", "dpi") : nullptr;
    return value ? std::optional(std::atoi(value)) : std::nullopt;
}

}  // namespace TmsDisplay
