// A small drawing program.

#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iostream>
#include <optional>

#include "demo/Host.h"
#include "demo/Script.h"
#include "platform/display.h"
#include "platform/utils/services.h"

constexpr char usage[] = R"(usage: demo [OPTION]... [FILE]...
Drawings open in the program that runs already, unless an option other than --profile is given.
    --open N         begins with N drawings
    --sdi            shows each drawing in a frame of its own
    --online         lets the program use the internet
    --profile DIR    keeps the settings there
    --ui DIR         takes the user interface from there
    --script FILE    is worked by commands, without a screen; "-" reads them as they come
    --size WxH       of the screen that is not there
    --scale N        of its pixels
)";

int main(int argc, char** argv) {
    std::string ui = std::filesystem::canonical("/proc/self/exe").parent_path() / "../demo", profile, script;
    CSize size(1280, 800);
    double scale = 1;
    Host::Options options;
    bool isOnItsOwn = false;
    for (int i = 1; i < argc; ++i) {
        const std::string name = argv[i];
        options.commandLine += (i > 1 ? L" " : L"") + TmsPlatform::FromUtf8(name);
        if (!name.starts_with('-')) {
            options.files.push_back(TmsPlatform::FromUtf8(std::filesystem::absolute(name).string()));
            continue;
        }
        isOnItsOwn |= name != "--profile";
        if (name == "--sdi") {
            options.hasFrameForEachDrawing = true;
            continue;
        }
        if (name == "--online") {
            TmsUtl::SetUserAllowedToUseInternet(true);
            continue;
        }
        const char* value = i + 1 < argc ? argv[++i] : nullptr;
        if (value) options.commandLine += L" " + TmsPlatform::FromUtf8(value);
        if (value && name == "--ui")
            ui = value;
        else if (value && name == "--profile")
            profile = value;
        else if (value && name == "--script")
            script = value;
        else if (value && name == "--scale")
            scale = std::atof(value);
        else if (value && name == "--open")
            options.drawings = std::atoi(value);
        else if (!value || name != "--size" || std::sscanf(value, "%dx%d", &size.cx, &size.cy) != 2) {
            std::fputs(usage, stderr);
            return 1;
        }
    }
    setenv("TMS_APP_DIR", ui.c_str(), 1);
    if (!profile.empty()) setenv("TMS_PROFILE_DIR", profile.c_str(), 1);
    HeadlessDisplay* display = nullptr;
    if (!script.empty()) {
        DisplayMonitor monitor;
        monitor.bounds = monitor.workArea = CRect(CPoint(), size);
        monitor.dpi = static_cast<int>(96 * scale + 0.5);
        monitor.primary = true;
        auto made = std::make_unique<HeadlessDisplay>(std::vector{monitor});
        display = made.get();
        IDisplay::Set(std::move(made));
    }
    if (!options.files.empty() && !isOnItsOwn) {
        Host::OpenInRunningProgram(options.files);
        if (options.files.empty()) return 0;
        options.drawings = 0;
    }
    Host host(std::move(options));
    std::ifstream file;
    if (display && script != "-") {
        file.open(script);
        if (!file) {
            std::fprintf(stderr, "error: cannot read %s\n", script.c_str());
            return 1;
        }
    }
    std::optional<Script> commands;
    if (display) {
        commands.emplace(*display, script == "-" ? std::cin : file, host.GetExtensions()).Start();
        host.GetDocuments().onCommand = [&](UINT id) { commands->NoteCommand(id); };
    }
    return host.Run();
}
