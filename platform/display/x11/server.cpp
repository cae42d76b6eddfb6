#include "platform/display/x11/server.h"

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

std::optional<CPoint> AskPointerPosition() {
    static Display* const display = XOpenDisplay(nullptr);  // as long as the process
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
