#include "platform/display.h"

#include <cstdio>
#include <cstdlib>

#include "platform/display/sdl.h"

namespace {

std::unique_ptr<IDisplay>& Current() {
    static auto& display = *new std::unique_ptr<IDisplay>;  // windows may go as late as static objects do
    return display;
}

}  // namespace

IDisplay& IDisplay::Get() {
    auto& display = Current();
    if (!display && !getenv("TMS_HEADLESS")) {
        const char* const driver = getenv("SDL_VIDEODRIVER");
        if (driver && std::string_view(driver) == "wayland") display = TmsDisplay::OpenWaylandScreen();
        if (!display) display = TmsDisplay::OpenScreen();
        if (!display) std::fputs("No screen: running on a desktop in memory\n", stderr);
    }
    if (!display) display = std::make_unique<HeadlessDisplay>();
    return *display;
}

void IDisplay::Set(std::unique_ptr<IDisplay> display) { Current() = std::move(display); }

HeadlessDisplay& HeadlessDisplay::Get() {
    auto* headless = dynamic_cast<HeadlessDisplay*>(Current().get());
    if (!headless) {
        auto made = std::make_unique<HeadlessDisplay>();
        headless = made.get();
        Set(std::move(made));
    }
    return *headless;
}
