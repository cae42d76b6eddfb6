// A small drawing program.

#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iostream>

#include "demo/Host.h"
#include "demo/Script.h"
#include "platform/display.h"
#include "platform/kernel/text.h"
#include "platform/utils/services.h"

namespace {

constexpr char usage[] = R"(usage: demo [OPTION]... [FILE]...
Drawings open in the program that runs already, unless an option other than --profile is given.
    --open N         begins with N drawings
    --sdi            shows each drawing in a frame of its own
    --online         lets the program use the internet
    --profile DIR    keeps the settings there
    --ui DIR         takes the user interface from there
    --script FILE    is worked by commands, without a screen; "-" reads them as they come
    --size WxH       of the screen that is not there
    --scale N        of its pixels: from 0.5 to 5
)";

struct Arguments {
    std::string ui = std::filesystem::canonical("/proc/self/exe").parent_path() / "../demo", profile, script;
    CSize size = CSize(1280, 800);
    double scale = 1;
    Host::Options options;
    bool isOnItsOwn = false;  // ignores a program that runs already

    // False: the arguments are invalid.
    bool Read(int count, char** list) {
        for (int i = 1; i < count; ++i) {
            const std::string name = list[i];
            if (name.empty()) continue;
            options.commandLine += (i > 1 ? L" " : L"") + TmsPlatform::FromUtf8(name);
            if (!name.starts_with('-')) {
                options.files.push_back(TmsPlatform::FromUtf8(std::filesystem::absolute(name).string()));
                continue;
            }
            isOnItsOwn |= name != "--profile";
            if (name == "--sdi") {
                options.hasFrameForEachDrawing = true;
            } else if (name == "--online") {
                TmsUtl::SetUserAllowedToUseInternet(true);
            } else {
                if (++i == count || !ReadValue(name, list[i])) return false;
                options.commandLine += L" " + TmsPlatform::FromUtf8(list[i]);
            }
        }
        return true;
    }

private:
    bool ReadValue(const std::string& name, const char* value) {
        if (name == "--ui")
            ui = value;
        else if (name == "--profile")
            profile = value;
        else if (name == "--script")
            script = value;
        else if (name == "--scale")
            return (scale = std::atof(value)) >= 0.5 && scale <= 5;
        else if (name == "--open")
            options.drawings = std::atoi(value);
        else
            return name == "--size" && std::sscanf(value, "%dx%d", &size.cx, &size.cy) == 2;
        return true;
    }
};

HeadlessDisplay& UseDisplayInMemory(CSize size, double scale) {
    DisplayMonitor monitor;
    monitor.bounds = monitor.workArea = CRect(CPoint(), size);
    monitor.dpi = static_cast<int>(96 * scale + 0.5);
    monitor.primary = true;
    auto made = std::make_unique<HeadlessDisplay>(std::vector{monitor});
    HeadlessDisplay& display = *made;
    IDisplay::Set(std::move(made));
    return display;
}

}  // namespace

int main(int argc, char** argv) {
    Arguments arguments;
    if (!arguments.Read(argc, argv)) {
        std::fputs(usage, stderr);
        return 1;
    }
    setenv("TMS_APP_DIR", arguments.ui.c_str(), 1);
    if (!arguments.profile.empty()) setenv("TMS_PROFILE_DIR", arguments.profile.c_str(), 1);
    const std::string& script = arguments.script;
    HeadlessDisplay* const display =
        script.empty() ? nullptr : &UseDisplayInMemory(arguments.size, arguments.scale);

    Host::Options& options = arguments.options;
    if (!options.files.empty() && !arguments.isOnItsOwn) {
        Host::OpenInRunningProgram(options.files);
        if (options.files.empty()) return 0;
        options.drawings = 0;
    }
    Host host(std::move(options));
    if (!display) return host.Run();

    std::ifstream file;
    if (script != "-") file.open(script);
    if (!file) {
        std::fprintf(stderr, "error: cannot read %s\n", script.c_str());
        return 1;
    }
    Script commands(*display, script == "-" ? std::cin : file, host.GetExtensions());
    commands.Start();
    host.GetDocuments().onCommand = [&](UINT id) { commands.NoteCommand(id); };
    return host.Run();
}
