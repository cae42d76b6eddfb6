/*
 * Collects the settings that an installation provides for all users, and keeps keys and values in
 * a tree in memory. FindMachineFiles lists the *.conf files, weakest folder first; ReadMachineFile
 * parses one of them and passes its values to a callback. The files have to be applied in the
 * order of that list, so that a later value replaces an earlier one, as RegistryTree::Set does.
 * The tree compares paths and names through FoldPath, but keeps the spelling that came first.
 */
#include "platform/kernel/machine-part.h"

#include "platform/kernel/files.h"
#include "platform/kernel/process.h"
#include "platform/kernel/registry.h"
#include "platform/kernel/text.h"

#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cstdlib>

namespace TmsKernel {
namespace {

// Text of nothing but blanks gives an empty view. "\r" counts as a blank, so that lines ending in
// CR LF read the same.
std::string_view TrimBlanks(std::string_view text) {
    constexpr std::string_view blanks = " \t\r";
    const size_t start = text.find_first_not_of(blanks);
    return start == text.npos ? std::string_view()
                              : text.substr(start, text.find_last_not_of(blanks) + 1 - start);
}

// Returns the folders with settings for all users: the one beside the program, then those of XDG_CONFIG_DIRS
// in reverse order, because later folders override earlier ones. If TMS_MACHINE_DIR is set, returns only
// that.
std::vector<std::string> MachineFolders() {
    if (const char* const moved = std::getenv("TMS_MACHINE_DIR"); moved && *moved) return {moved};
    const char* const set = std::getenv("XDG_CONFIG_DIRS");
    std::string_view rest = set && *set ? set : "/etc/xdg";
    std::vector<std::string> folders;
    while (!rest.empty()) {
        const std::string_view folder = rest.substr(0, rest.find(':'));
        // No colon follows the last folder: without the limit, one character more than there is
        // would be removed.
        rest.remove_prefix(std::min(folder.size() + 1, rest.size()));
        // Skips relative and empty entries. Inserting at the front reverses the order: "/a:/b"
        // becomes "/b/Tamso", "/a/Tamso".
        if (folder.starts_with('/')) folders.insert(folders.begin(), std::string(folder) + "/Tamso");
    }
    folders.insert(folders.begin(), ToUtf8(GetProgramFolder()) + "Tamso");
    return folders;
}

}  // namespace

// The data is the raw bytes of the wide text with its final null: "ab" takes 3 * sizeof(wchar_t)
// bytes.
RegistryValue MakeTextValue(std::string name, std::string_view text) {
    const std::wstring wide = FromUtf8(text);
    return {std::move(name), REG_SZ,
            std::string(reinterpret_cast<const char*>(wide.c_str()), (wide.size() + 1) * sizeof(wchar_t))};
}

std::string FoldPath(std::string_view path) {
    std::wstring wide = FromUtf8(path);
    for (wchar_t& c : wide) c = FoldCase(c);
    return ToUtf8(wide);
}

// The result points into `values`, so it is invalid once a value is added to this key.
const RegistryValue* RegistryTree::Key::Find(std::string_view name) const {
    const auto found = std::find_if(values.begin(), values.end(), [&](const RegistryValue& value) {
        return FoldPath(value.name) == FoldPath(name);
    });
    return found == values.end() ? nullptr : &*found;
}

const RegistryTree::Key* RegistryTree::Find(const std::string& path) const {
    const auto found = keys.find(FoldPath(path));
    return found == keys.end() ? nullptr : &found->second;
}

RegistryTree::Key& RegistryTree::Add(const std::string& path) {
    // Only a new key is entered in its parent, so the recursion stops at the first parent that
    // exists. In an empty tree, "X\A\B" also creates "X\A" and "X". `key` stays valid meanwhile,
    // because a map does not move its elements.
    const auto [key, isNew] = keys.try_emplace(FoldPath(path));
    const size_t separator = path.rfind('\\');
    if (isNew && separator != path.npos)
        Add(path.substr(0, separator)).subKeys.push_back(path.substr(separator + 1));
    return key->second;
}

void RegistryTree::Set(const std::string& path, RegistryValue value) {
    Key& key = Add(path);
    if (auto* const known = const_cast<RegistryValue*>(key.Find(value.name))) {
        // A replaced value keeps its place in the order and the first spelling of its name.
        value.name = known->name;
        *known = std::move(value);
    } else {
        key.values.push_back(std::move(value));
    }
}

MachineFiles FindMachineFiles() {
    MachineFiles files;
    for (const std::string& folder : MachineFolders()) {
        // Skips a missing folder quickly: ListFolder would search for it in any letter case.
        if (access(folder.c_str(), F_OK) != 0) continue;
        std::vector<std::string> names;
        for (const FolderEntry& entry : ListFolder(FromUtf8(folder), L"*.conf"))
            if (!entry.isFolder) names.push_back(ToUtf8(entry.name));
        // The order of the bytes decides which file overrides which: "20.conf" comes after
        // "10.conf", but "9.conf" after both.
        std::sort(names.begin(), names.end());
        for (const std::string& name : names) {
            const std::string path = folder + "/" + name;
            // Stays zero if the file disappears before `stat`.
            struct stat status {};
            stat(path.c_str(), &status);
            files.paths.push_back(path);
            files.state += path;
            // The inode number changes when another file is renamed to this path; the nanoseconds
            // reveal quick changes that keep the size.
            for (const auto number :
                 {static_cast<long long>(status.st_ino), static_cast<long long>(status.st_size),
                  static_cast<long long>(status.st_mtim.tv_sec),
                  static_cast<long long>(status.st_mtim.tv_nsec)})
                files.state += ' ' + std::to_string(number);
            files.state += '\n';
        }
    }
    return files;
}

bool ReadMachineFile(const std::string& path,
                     const std::function<void(const std::string& key, RegistryValue value)>& addValue) {
    const auto refuse = [&](const std::string& why) {
        OutputDebugStringW(FromUtf8(path + ": " + why + "; all settings in this file are ignored\n").c_str());
        return false;
    };
    const auto contents = ReadFile(FromUtf8(path));
    if (!contents) return refuse("cannot be read");
    // Refuses bytes that do not survive the way to wide text and back. A null character is valid
    // UTF-8, so it needs a search of its own.
    if (ToUtf8(FromUtf8(*contents)) != *contents || contents->find('\0') != std::string::npos)
        return refuse("is not UTF-8 text");

    // Values wait here until the last line has been checked; only then does `addValue` see the
    // first one.
    std::vector<std::pair<std::string, RegistryValue>> values;
    std::string key;
    int number = 0;
    std::string_view rest = *contents;
    if (constexpr std::string_view mark = "\xEF\xBB\xBF"; rest.starts_with(mark))  // byte order mark
        rest.remove_prefix(mark.size());
    while (!rest.empty()) {
        std::string_view line = rest.substr(0, rest.find('\n'));
        rest.remove_prefix(std::min(line.size() + 1, rest.size()));
        line = TrimBlanks(line);
        // Blank lines and comments count too, so that messages give the number that an editor
        // shows.
        ++number;
        const std::string place = "line " + std::to_string(number) + ": ";
        if (line.empty() || line[0] == '#') continue;
        if (line[0] == '[') {
            // This also refuses a lone "[", so that the line has at least two characters below.
            if (!line.ends_with(']')) return refuse(place + "the \"]\" at the end is missing");
            key = TrimBlanks(line.substr(1, line.size() - 2));
            continue;
        }
        // The first "=" separates: "a = b=c" sets "a" to "b=c".
        const size_t sign = line.find('=');
        if (sign == line.npos) return refuse(place + "expected NAME=VALUE");
        if (key.empty()) return refuse(place + "the \"[key]\" above it is missing");
        values.emplace_back(key, MakeTextValue(std::string(TrimBlanks(line.substr(0, sign))),
                                               TrimBlanks(line.substr(sign + 1))));
    }
    for (auto& [name, value] : values) addValue(name, std::move(value));
    return true;
}

}  // namespace TmsKernel
