#include "platform/display.h"

#include <csignal>
#include <cstdio>
#include <cstdlib>

#include "platform/display/desktop-settings.h"
#include "platform/display/file-portal.h"
#include "platform/display/printers.h"
#include "platform/kernel/modules.h"

namespace {

std::unique_ptr<IDisplay>& Current() {
    // Never destroyed: some windows live longer than static objects.
    static auto& display = *new std::unique_ptr<IDisplay>;
    return display;
}

bool lacksPackage = false;  // the display's library cannot be loaded; standard error says why

std::unique_ptr<IDisplay> Open(const char* libraryName) {
    const auto open = reinterpret_cast<IDisplay* (*)()>(TmsKernel::LoadPart(libraryName, "OpenDisplay"));
    lacksPackage = !open;
    return std::unique_ptr<IDisplay>(open ? open() : nullptr);
}

// Prefers Wayland to X11: on a Wayland desktop, the windows of X11 programs are blurred on scaled monitors.
// SDL_VIDEODRIVER overrides the choice, as it does for other programs.
std::unique_ptr<IDisplay> OpenDesktop() {
    const char* const wanted = getenv("SDL_VIDEODRIVER");
    const bool isWayland =
        wanted ? std::string_view(wanted).starts_with("wayland") : getenv("WAYLAND_DISPLAY") != nullptr;
    std::unique_ptr<IDisplay> display = isWayland ? Open("libtmswayland.so") : nullptr;
    return display || !getenv("DISPLAY") ? std::move(display) : Open("libtmsx11.so");
}

// When the terminal that started the program is closed, the program ends as by SIGTERM, so that it can offer
// to save. Started with "nohup" it keeps running.
void EndWithTerminal() {
    const auto former = std::signal(SIGHUP, [](int) { std::raise(SIGTERM); });
    if (former != SIG_DFL) std::signal(SIGHUP, former);
}

}  // namespace

IDisplay& IDisplay::Get() {
    auto& display = Current();
    if (display) return *display;
    const char* const headless = getenv("TMS_HEADLESS");
    if ((!headless || !*headless) && !getenv("TMS_SCRIPT")) {
        display = OpenDesktop();
        if (!display) {
            std::fputs(lacksPackage
                           ? "The program cannot show its windows; install the library named above.\n"
                           : "The program cannot connect to an X11 or Wayland desktop. To run it without a "
                             "screen, set TMS_HEADLESS=1, or TMS_SCRIPT=FILE with a script.\n",
                       stderr);
            std::_Exit(1);  // ends at once: there is nothing to save or close yet
        }
        EndWithTerminal();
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

std::unique_ptr<TmsDisplay::IFilePortal> TmsDisplay::OpenFilePortal(const FileDialogOptions& options,
                                                                    const std::string& parentWindow) {
    static const auto open = reinterpret_cast<IFilePortal* (*)(const FileDialogOptions&, const std::string&)>(
        TmsKernel::LoadPart("libtmsportal.so", "OpenPortal"));
    return std::unique_ptr<IFilePortal>(open ? open(options, parentWindow) : nullptr);
}

std::unique_ptr<TmsDisplay::IPrinters> TmsDisplay::FindPrinters() {
    static const auto open =
        reinterpret_cast<IPrinters* (*)()>(TmsKernel::LoadPart("libtmscups.so", "OpenPrinters"));
    return std::unique_ptr<IPrinters>(open ? open() : nullptr);
}

bool TmsDisplay::WatchDesktopSettings(std::function<void(const DesktopSettings&)> onChange) {
    const auto watch = reinterpret_cast<void (*)(std::function<void(const DesktopSettings&)>)>(
        TmsKernel::LoadPart("libtmsportal.so", "WatchDesktop"));
    if (watch) watch(std::move(onChange));
    return watch;
}
