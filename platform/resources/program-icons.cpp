// The icon of a program comes from its desktop entry, because program files contain no icons.

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <map>
#include <sstream>

#include "platform/kernel/files.h"
#include "platform/kernel/shell.h"
#include "platform/kernel/text.h"
#include "platform/resources.h"
#include "platform/windows/desktop.h"

namespace fs = std::filesystem;

namespace {

// Splits a list at its colons. An unset or empty variable counts as `otherwise`, and entries that
// are not absolute are dropped: "/usr/bin::bin:/opt" gives /usr/bin and /opt.
std::vector<fs::path> SplitPaths(const char* variable, const char* otherwise) {
    const char* const set = std::getenv(variable);
    std::istringstream list(set && *set ? set : otherwise);
    std::vector<fs::path> paths;
    for (std::string path; std::getline(list, path, ':');)
        if (path.starts_with('/')) paths.emplace_back(path);
    return paths;
}

// Returns the folders with desktop entries and icons, the user's own first.
std::vector<fs::path> DataFolders() {
    std::vector<fs::path> folders = SplitPaths("XDG_DATA_HOME", "");
    const char* const home = std::getenv("HOME");
    // This also applies if the variable has only relative paths. Without HOME, the list simply
    // starts with the shared folders.
    if (folders.empty() && home) folders.push_back(fs::path(home) / ".local/share");
    for (fs::path& folder : SplitPaths("XDG_DATA_DIRS", "/usr/local/share:/usr/share"))
        folders.push_back(std::move(folder));
    return folders;
}

// Returns the path of the program's file, with all links resolved. Empty: there is no such program.
fs::path FindProgram(const std::string& name) {
    std::error_code error;
    // `canonical` fails for files that do not exist and then returns an empty path, so it also
    // serves as the test for existence.
    if (name.starts_with('/')) return fs::canonical(name, error);
    for (const fs::path& folder : SplitPaths("PATH", ""))
        if (const fs::path file = fs::canonical(folder / name, error); !error) return file;
    return {};
}

// Both values are as written in the file: `program` may be a bare name that `FindProgram` has yet
// to resolve, and `icon` a name or an absolute path.
struct DesktopEntry {
    std::string program, icon;
};

// A file that cannot be opened gives an entry with empty texts.
DesktopEntry ReadEntry(const fs::path& file) {
    DesktopEntry entry;
    std::ifstream lines(file);
    bool isMain = false;
    for (std::string line; std::getline(lines, line);) {
        // Other sections, such as those for additional actions, can have their own `Exec` and
        // `Icon` lines, which must not replace the main ones.
        if (line.starts_with('[')) isMain = line == "[Desktop Entry]";
        if (!isMain) continue;
        if (line.starts_with("Icon=")) entry.icon = line.substr(5);
        if (!line.starts_with("Exec=")) continue;
        // Takes only the program, without its arguments: `Exec=gimp %U` gives `gimp`, and
        // `Exec="/opt/My App/run" %f` gives `/opt/My App/run`. If the closing character is
        // missing, the rest of the line is taken.
        const bool isQuoted = line.size() > 5 && line[5] == '"';
        const size_t start = isQuoted ? 6 : 5;
        entry.program = line.substr(start, line.find(isQuoted ? '"' : ' ', start) - start);
    }
    return entry;
}

// Programs and the names of their icons, read when the first icon is wanted.
const std::map<fs::path, std::string>& GetProgramIcons() {
    // The map is built once and never destroyed, so it stays usable while the program exits.
    // Desktop entries installed later are not noticed.
    static const auto& known = *new auto([] {
        std::map<fs::path, std::string> icons;
        std::error_code error;
        for (const fs::path& folder : DataFolders())
            for (const auto& file : fs::directory_iterator(folder / "applications", error)) {
                if (file.path().extension() != ".desktop") continue;
                const DesktopEntry entry = ReadEntry(file.path());
                // `try_emplace` keeps the first icon of a program, so the user's own entries win
                // over those of the system.
                if (!entry.icon.empty()) icons.try_emplace(FindProgram(entry.program), entry.icon);
            }
        // All programs that were not found share the empty path. Without this line, a look-up of
        // an unknown program, which also gives the empty path, would return one of their icons.
        icons.erase(fs::path());
        return icons;
    }());
    return known;
}

// An absolute name is returned without a check; loading the file fails later if it does not exist.
fs::path FindIconFile(const std::string& name) {
    std::error_code error;
    if (name.starts_with('/')) return name;
    for (const fs::path& folder : DataFolders()) {
        // The sizes are in order of preference, but the folder comes first: a 16x16 icon of the
        // user wins over a 32x32 icon of the system.
        for (const char* size : {"32x32", "48x48", "24x24", "64x64", "128x128", "256x256", "16x16"})
            if (const fs::path file = folder / "icons/hicolor" / size / "apps" / (name + ".png");
                fs::exists(file, error))
                return file;
        if (const fs::path file = folder / "pixmaps" / (name + ".png"); fs::exists(file, error)) return file;
    }
    // Drawings are a second pass, so they are used only if none of the folders has a PNG file.
    for (const fs::path& folder : DataFolders())
        if (const fs::path file = folder / "icons/hicolor/scalable/apps" / (name + ".svg");
            fs::exists(file, error))
            return file;
    return {};
}

HICON LoadProgramIcon(const wchar_t* program, int metric) {
    const auto& known = GetProgramIcons();
    // Both the keys and this path have their links resolved, so a program is also found through a
    // link to it.
    const auto entry = known.find(FindProgram(TmsKernel::NativePath(program ? program : L"")));
    const fs::path file = entry == known.end() ? fs::path() : FindIconFile(entry->second);
    const int size = GetSystemMetrics(metric);
    return file.empty() ? nullptr
                        : static_cast<HICON>(LoadImageW(nullptr, TmsKernel::FromUtf8(file.string()).c_str(),
                                                        IMAGE_ICON, size, size, LR_LOADFROMFILE));
}

}  // namespace

// Without an icon, the handles are null.
UINT ExtractIconExW(const wchar_t* file, int index, HICON* large, HICON* small, UINT count) {
    // Clears all `count` handles before any return, so that the caller never reads uninitialized
    // ones.
    if (large) std::fill_n(large, count, nullptr);
    if (small) std::fill_n(small, count, nullptr);
    // A program has one icon here, with index 0, so at most the first handle of each array is set.
    if (index != 0 || count == 0) return 0;
    if (large) *large = LoadProgramIcon(file, SM_CXICON);
    if (small) *small = LoadProgramIcon(file, SM_CXSMICON);
    // Counts icons, not handles: the result is 1 even if both sizes were loaded.
    return (large && *large) || (small && *small);
}
HICON ExtractIconW(HINSTANCE, const wchar_t* file, UINT index) {
    return index == 0 ? LoadProgramIcon(file, SM_CXICON) : nullptr;
}
// Reports failure for every file, but clears the record, provided that the caller's record is
// large enough.
DWORD_PTR SHGetFileInfoW(const wchar_t*, DWORD, SHFILEINFOW* info, UINT size, UINT) {
    if (info && size >= sizeof *info) *info = {};
    return 0;
}
