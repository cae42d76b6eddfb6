// A small drawing program.
//
//     demo [--ui DIR] [--profile DIR] [--size WxH] [--scale N] [--script FILE]

#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iostream>
#include <optional>

#include "demo/Host.h"
#include "demo/Script.h"
#include "platform/display.h"

int main(int argc, char** argv) {
    std::string ui = std::filesystem::canonical("/proc/self/exe").parent_path() / "../demo", profile, script;
    CSize size(1280, 800);
    double scale = 1;
    for (int i = 1; i < argc; i += 2) {
        const std::string name = argv[i];
        const char* value = i + 1 < argc ? argv[i + 1] : nullptr;
        if (value && name == "--ui")
            ui = value;
        else if (value && name == "--profile")
            profile = value;
        else if (value && name == "--script")
            script = value;
        else if (value && name == "--scale")
            scale = std::atof(value);
        else if (!value || name != "--size" || std::sscanf(value, "%dx%d", &size.cx, &size.cy) != 2) {
            std::fprintf(stderr,
                         "usage: demo [--ui DIR] [--profile DIR] [--size WxH] [--scale N] [--script FILE]\n");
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
    TmsUtl::DelayInitRegistrar::RunStartup();
    int exitCode = 0;
    {
        Host host;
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
            commands.emplace(*display, script == "-" ? std::cin : file).Start();
            host.GetDocuments().onCommand = [&](UINT id) { commands->NoteCommand(id); };
        }
        exitCode = host.Run();
    }
    TmsUtl::DelayInitRegistrar::RunShutdown();
    return exitCode;
}
