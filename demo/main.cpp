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
Opens the given drawings. If the demo is already running, it opens them,
unless you use an option other than --profile.
    --open N         starts with N new drawings
    --sdi            opens each drawing in its own frame
    --online         allows internet access
    --profile DIR    stores the user's settings in this folder
    --ui DIR         reads UIConfig, Resources and Languages from this folder
    --script FILE    runs without a screen, with the commands from this file, or from standard input for "-"
    --size WxH       the size of the screen for --script, such as 1280x800
    --scale N        the display scale for --script, from 0.5 to 5
)";

// Read fills these fields from the command line; an option that is absent leaves its initial
// value. Afterwards, main moves `options` into the Host, and uses the other fields itself.
struct Arguments {
    // The default for --ui is the folder "demo" beside the folder of the executable: for
    // /x/build/demo it is /x/build/../demo.
    std::string ui = std::filesystem::canonical("/proc/self/exe").parent_path() / "../demo", profile, script;
    CSize size = CSize(1280, 800);
    double scale = 1;
    Host::Options options;
    bool isOnItsOwn = false;  // does not pass the files to a running instance

    // Returns an error message, or an empty text if the arguments are valid.
    std::string Read(int count, char** list) {
        for (int i = 1; i < count; ++i) {
            const std::string name = list[i];
            if (name.empty()) continue;
            options.commandLine += (i > 1 ? L" " : L"") + TmsPlatform::FromUtf8(name);
            if (!name.starts_with('-')) {
                // Made absolute because a running instance may have another working folder, where
                // a relative path would mean a different file.
                options.files.push_back(TmsPlatform::FromUtf8(std::filesystem::absolute(name).string()));
                continue;
            }
            // "--profile DIR a.txt" leaves this false, and adding "--sdi" makes it true. The value
            // of an option does not get here, because it is consumed below.
            isOnItsOwn |= name != "--profile";
            if (name == "--sdi") {
                options.hasFrameForEachDrawing = true;
            } else if (name == "--online") {
                TmsUtl::SetUserAllowedToUseInternet(true);
            } else {
                // Consumes the next argument, even if it begins with "-", as in "--script -". If
                // there is none, the empty text makes ReadValue report an error.
                const char* const value = ++i < count ? list[i] : "";
                if (const std::string error = ReadValue(name, value); !error.empty()) return error;
                options.commandLine += L" " + TmsPlatform::FromUtf8(value);
            }
        }
        return {};
    }

private:
    // Stores the value of one option. Returns an empty text if it is valid, otherwise a message
    // such as: --open: expected a number, found "x".
    std::string ReadValue(const std::string& name, const char* value) {
        const char* expected = "";  // what the option expects; set if its value is invalid
        if (std::string* const path = name == "--ui"        ? &ui
                                      : name == "--profile" ? &profile
                                      : name == "--script"  ? &script
                                                            : nullptr) {
            *path = value;
            if (path->empty()) expected = path == &script ? "a file" : "a folder";
        } else if (name == "--open") {
            if (std::sscanf(value, "%d", &options.drawings) != 1) expected = "a number";
        } else if (name == "--size") {
            // "1280" fills only one of the two numbers, so it is rejected.
            if (std::sscanf(value, "%dx%d", &size.cx, &size.cy) != 2) expected = "a size like 1280x800";
        } else if (name == "--scale") {
            scale = std::atof(value);
            // Also rejects text that is not a number, for which atof returns 0.
            if (scale < 0.5 || scale > 5) expected = "a number from 0.5 to 5";
        } else {
            return "unknown option " + name;
        }
        return *expected ? name + ": expected " + expected + ", found \"" + value + "\"" : "";
    }
};

// Installs a display with a single monitor, whose work area is the whole screen. The returned
// reference is valid as long as the installed display exists.
HeadlessDisplay& UseDisplayInMemory(CSize size, double scale) {
    DisplayMonitor monitor;
    monitor.bounds = monitor.workArea = CRect(CPoint(), size);
    // Adding 0.5 rounds to the nearest whole number: a scale of 1.33 gives 127.68, and so 128.
    monitor.dpi = static_cast<int>(96 * scale + 0.5);
    monitor.primary = true;
    auto made = std::make_unique<HeadlessDisplay>(std::vector{monitor});
    // Taken before the move, which leaves `made` empty.
    HeadlessDisplay& display = *made;
    IDisplay::Set(std::move(made));
    return display;
}

}  // namespace

int main(int argc, char** argv) {
    Arguments arguments;
    if (const std::string error = arguments.Read(argc, argv); !error.empty()) {
        std::fprintf(stderr, "error: %s\n%s", error.c_str(), usage);
        return 1;
    }
    // Replaces a value that the environment already has. Without --profile, in contrast,
    // TMS_PROFILE_DIR keeps its inherited value.
    setenv("TMS_APP_DIR", arguments.ui.c_str(), 1);
    if (!arguments.profile.empty()) setenv("TMS_PROFILE_DIR", arguments.profile.c_str(), 1);
    const std::string& script = arguments.script;
    // Null unless there is a script; further down, null selects the normal run.
    HeadlessDisplay* const display =
        script.empty() ? nullptr : &UseDisplayInMemory(arguments.size, arguments.scale);

    Host::Options& options = arguments.options;
    if (!options.files.empty() && !arguments.isOnItsOwn) {
        Host::OpenInRunningProgram(options.files);
        // OpenInRunningProgram may change the list. If it is empty now, nothing is left to open
        // here.
        if (options.files.empty()) return 0;
        // Starts with the files alone. A number from --open is not lost, because that option sets
        // isOnItsOwn and so skips this block.
        options.drawings = 0;
    }
    // `options` has been moved from after this line, so it must not be read any more.
    Host host(std::move(options));
    if (!display) return host.Run();

    std::ifstream file;
    if (script != "-") file.open(script);
    // For "-", no file was opened, so the stream has not failed and this test passes.
    if (!file) {
        std::fprintf(stderr, "error: cannot read the script %s\n", script.c_str());
        return 1;
    }
    Script commands(*display, script == "-" ? std::cin : file, host.GetExtensions());
    commands.Start();
    // The handler keeps a reference to `commands`, so it must be set after `commands` exists.
    host.GetDocuments().onCommand = [&](UINT id) { commands.RecordCommand(id); };
    return host.Run();
}
