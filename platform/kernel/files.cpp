#include "platform/kernel/files.h"

#include "platform/kernel/quick-writes.h"
#include "platform/kernel/text.h"

#include <dirent.h>
#include <fcntl.h>
#include <pwd.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <sys/xattr.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstdlib>
#include <fstream>
#include <functional>
#include <memory>
#include <utility>
#include <vector>

namespace {

using TmsKernel::FromUtf8;
using TmsKernel::ToUtf8;

using Folder = std::unique_ptr<DIR, int (*)(DIR*)>;
Folder OpenFolder(const std::string& path) { return {opendir(path.c_str()), closedir}; }

bool Exists(const std::string& path) {
    struct stat status;
    return lstat(path.c_str(), &status) == 0;
}

// Looks in `folder` for an entry whose name equals `name` apart from upper and lower case, and returns the
// entry's name. If several entries match, returns the first in sorted order, so that the result is always the
// same.
std::string FindNoCase(const std::string& folder, const std::string& name) {
    const Folder entries = OpenFolder(folder.empty() ? "." : folder);
    if (!entries) return {};
    const std::wstring wanted = FromUtf8(name);
    std::string found;
    while (const dirent* entry = readdir(entries.get())) {
        if (!found.empty() && found <= entry->d_name) continue;
        if (TmsKernel::CompareNoCase(FromUtf8(entry->d_name), wanted) == 0) found = entry->d_name;
    }
    return found;
}

std::string ReplaceAll(std::string text, std::string_view from, std::string_view to) {
    for (size_t at = text.find(from); at != std::string::npos; at = text.find(from, at + to.size()))
        text.replace(at, from.size(), to);
    return text;
}

// Returns the name of an entry as it is spelled in this folder; empty: there is none. In `name`, a "|" may be
// written as "%7C", because "|" separates the paths in some lists.
std::string FindName(const std::string& folder, const std::string& name) {
    if (Exists(folder + name)) return name;
    std::string found = FindNoCase(folder, name);
    if (!found.empty() || name.find('%') == std::string::npos) return found;
    const std::string withBars = ReplaceAll(ReplaceAll(name, "%7C", "|"), "%7c", "|");
    return withBars == name ? std::string() : FindName(folder, withBars);
}

FILETIME ToFileTime(const timespec& time) {
    constexpr int64_t secondsFrom1601 = 11644473600;
    const auto ticks = static_cast<uint64_t>((time.tv_sec + secondsFrom1601) * 10000000 + time.tv_nsec / 100);
    return {static_cast<DWORD>(ticks), static_cast<DWORD>(ticks >> 32)};
}

DWORD CopyPath(const std::wstring& path, DWORD size, wchar_t* buffer) {
    if (path.size() >= size || !buffer) return static_cast<DWORD>(path.size() + 1);
    std::copy_n(path.c_str(), path.size() + 1, buffer);
    return static_cast<DWORD>(path.size());
}

std::string FullPath(const std::string& path) {
    if (path.empty() || path[0] == '/') return path;
    const std::unique_ptr<char, void (*)(void*)> current(getcwd(nullptr, 0), std::free);
    return current ? std::string(current.get()) + '/' + path : path;
}

// Resolves "." and "..", which may come from joining a relative path.
std::string Simplify(const std::string& path) {
    std::vector<std::string_view> names;
    const std::string_view text = path;
    for (size_t start = 0; start <= text.size();) {
        const size_t end = std::min(text.find('/', start), text.size());
        const std::string_view name = text.substr(start, end - start);
        if (name == ".." && !names.empty()) names.pop_back();
        if (name != ".." && name != "." && !name.empty()) names.push_back(name);
        start = end + 1;
    }
    std::string result;
    for (const std::string_view name : names) result.append("/").append(name);
    return result.empty() || text.ends_with('/') ? result + '/' : result;
}

thread_local bool skipsDiskSync = false;

bool WriteAll(int file, std::string_view contents) {
    while (!contents.empty()) {
        const ssize_t written = write(file, contents.data(), contents.size());
        if (written < 0 && errno == EINTR) continue;
        if (written <= 0) return false;
        contents.remove_prefix(static_cast<size_t>(written));
    }
    return true;
}

// Whether the file begins with these contents. Reads it piece by piece: it may be larger than the memory.
bool BeginsWith(const std::string& path, std::string_view contents) {
    std::ifstream file(path, std::ios::binary);
    std::vector<char> piece(64 * 1024);
    while (!contents.empty()) {
        const size_t size = std::min(piece.size(), contents.size());
        if (!file.read(piece.data(), static_cast<std::streamsize>(size)) ||
            std::string_view(piece.data(), size) != contents.substr(0, size))
            return false;
        contents.remove_prefix(size);
    }
    return true;
}

// The name of the new file that will replace the target. Long names are shortened, because a name has at most
// 255 bytes, on encrypted disks 143. Two targets may therefore share this name. Their writers then wait for
// each other.
std::string GetUnfinishedName(const std::string& target) {
    size_t end = target.rfind('/') + 1 + 100;
    while (end < target.size() && (target[end] & 0xC0) == 0x80) --end;  // does not cut a character in two
    return target.substr(0, end) + ".unfinished";
}

// Opens or creates the file with this name, and locks it. The file may be left from a killed process. Other
// writers that use this name wait here until the file is closed.
int OpenUnfinished(const std::string& path) {
    for (;;) {
        const int file = open(path.c_str(), O_WRONLY | O_CREAT | O_NOFOLLOW | O_CLOEXEC, 0666);
        if (file < 0) return file;
        flock(file, LOCK_EX);
        struct stat opened, named;
        const bool isStillThere =
            fstat(file, &opened) == 0 && lstat(path.c_str(), &named) == 0 && opened.st_ino == named.st_ino;
        if (isStillThere) return file;
        close(file);
    }
}

// Opens a new file without a name. The file gets a name only when it is complete, so a process that is killed
// while it writes leaves no incomplete file behind. Returns a negative number if this fails, for instance
// because the file system does not support files without names.
int OpenUnnamed(const std::string& target) {
    return open(target.substr(0, target.rfind('/') + 1).c_str(), O_WRONLY | O_TMPFILE | O_CLOEXEC, 0666);
}

bool LinkUnfinished(int unnamed, const std::string& path) {
    // Locks the file before it gets the name `path`. Other writers that open `path` then wait until the file
    // is closed.
    flock(unnamed, LOCK_EX);
    const std::string source = "/proc/self/fd/" + std::to_string(unnamed);
    for (;;) {
        const int former = OpenUnfinished(path);
        if (former < 0) return false;
        const bool isFree = unlink(path.c_str()) == 0 || errno == ENOENT;
        const bool isNamed =
            isFree && linkat(AT_FDCWD, source.c_str(), AT_FDCWD, path.c_str(), AT_SYMLINK_FOLLOW) == 0;
        const int reason = errno;
        close(former);
        errno = reason;
        if (isNamed || !isFree || reason != EEXIST) return isNamed;
    }
}

bool Write(int file, std::string_view contents) {
    // If the file had a longer content, cuts off the rest only now. Emptying the file first would make some
    // file systems write it to the disk at once.
    return WriteAll(file, contents) && ftruncate(file, static_cast<off_t>(contents.size())) == 0 &&
           (skipsDiskSync || fsync(file) == 0);
}

// Gives the new file the group and permissions of the old one, so that the same users can write it. Also
// copies the owner, if the system allows that.
bool CopyPermissions(int file, const std::string& target, const struct stat& old) {
    struct stat own;
    if (fstat(file, &own) != 0) return false;
    if (own.st_gid != old.st_gid && fchown(file, static_cast<uid_t>(-1), old.st_gid) != 0) return false;
    [[maybe_unused]] const int isGiven = fchown(file, old.st_uid, static_cast<gid_t>(-1));
    if (fchmod(file, old.st_mode & 07777) != 0) return false;
    constexpr const char* list = "system.posix_acl_access";  // permissions of further users
    char accessList[4096];
    const ssize_t size = getxattr(target.c_str(), list, accessList, sizeof accessList);
    return size <= 0 || fsetxattr(file, list, accessList, static_cast<size_t>(size), 0) == 0;
}

// Writes a new file and renames it to the target. Except with QuickWrites, the new file is completely on the
// disk before it is renamed: otherwise a power cut could leave neither the old contents nor the new ones.
bool WriteAndRename(const std::string& unfinished, const std::string& target,
                    const std::function<bool(int)>& fill) {
    int file = OpenUnnamed(target);
    bool isDone = file >= 0 && fill(file) && LinkUnfinished(file, unfinished);
    if (!isDone) {
        if (file >= 0) close(file);
        file = OpenUnfinished(unfinished);
        if (file < 0) return false;
        isDone = fill(file);
    }
    isDone = isDone && rename(unfinished.c_str(), target.c_str()) == 0;
    const int reason = errno;
    if (!isDone) unlink(unfinished.c_str());
    close(file);
    errno = reason;
    return isDone;
}

// Overwrites the target itself. Used if the system forbids creating a new file in the target's folder, or
// giving the new file the target's group and permissions. Meanwhile readers may see incomplete contents. If
// writing fails, tries to write back the old contents.
bool Overwrite(const std::string& target, std::string_view contents) {
    const std::optional<std::string> former = TmsKernel::ReadFile(FromUtf8(target));
    const int file = former ? open(target.c_str(), O_WRONLY | O_CLOEXEC) : -1;
    if (file < 0) return false;
    flock(file, LOCK_EX);
    const bool isDone = Write(file, contents);
    if (!isDone && lseek(file, 0, SEEK_SET) == 0) Write(file, *former);
    close(file);
    return isDone;
}

}  // namespace

BOOL FileTimeToSystemTime(const FILETIME* from, SYSTEMTIME* to) {
    const uint64_t ticks = (uint64_t{from->dwHighDateTime} << 32) | from->dwLowDateTime;
    if (ticks >> 63) return FALSE;
    const time_t seconds = static_cast<time_t>(ticks / 10000000) - 11644473600;
    tm parts{};
    if (!gmtime_r(&seconds, &parts)) return FALSE;
    *to = {static_cast<WORD>(parts.tm_year + 1900), static_cast<WORD>(parts.tm_mon + 1),
           static_cast<WORD>(parts.tm_wday),        static_cast<WORD>(parts.tm_mday),
           static_cast<WORD>(parts.tm_hour),        static_cast<WORD>(parts.tm_min),
           static_cast<WORD>(parts.tm_sec),         static_cast<WORD>(ticks / 10000 % 1000)};
    return TRUE;
}

DWORD GetTempPathW(DWORD size, wchar_t* buffer) {
    const char* folder = std::getenv("TMPDIR");
    std::wstring path = FromUtf8(folder && *folder ? folder : "/tmp");
    if (!TmsKernel::IsSeparator(path.back())) path += L'/';
    return CopyPath(path, size, buffer);
}

DWORD GetFullPathNameW(const wchar_t* path, DWORD size, wchar_t* buffer, wchar_t** filePart) {
    if (filePart) *filePart = nullptr;
    if (!path || !*path) return 0;
    const std::wstring full = FromUtf8(Simplify(FullPath(ReplaceAll(ToUtf8(path), "\\", "/"))));
    const DWORD length = CopyPath(full, size, buffer);
    const size_t separator = TmsKernel::FindLastSeparator(full);
    if (filePart && length < size && separator + 1 < full.size()) *filePart = buffer + separator + 1;
    return length;
}

DWORD GetLongPathNameW(const wchar_t* path, wchar_t* buffer, DWORD size) {
    const std::string native = TmsKernel::NativePath(path ? path : L"");
    return Exists(native) ? CopyPath(FromUtf8(native), size, buffer) : 0;
}

BOOL DeleteFileW(const wchar_t* path) {
    return unlink(TmsKernel::NativePath(path ? path : L"").c_str()) == 0;
}

namespace TmsKernel {

std::string NativePath(std::wstring_view path) {
    const auto isLetter = [](wchar_t c) { return (c >= L'a' && c <= L'z') || (c >= L'A' && c <= L'Z'); };
    if (path.size() >= 2 && path[1] == L':' && isLetter(path[0])) return {};

    const std::string wanted = ReplaceAll(ToUtf8(path), "\\", "/");
    if (wanted.empty() || Exists(wanted)) return wanted;

    // Usually the folder is spelled correctly, and only the last name of the path must be searched for.
    const size_t last = wanted.find_last_of('/', wanted.size() - 2) + 1;
    std::string found = wanted.substr(0, last);
    if (last > 0 && !Exists(found)) found.clear();
    for (size_t start = found.size(); start < wanted.size();) {
        const size_t end = wanted.find('/', start);
        const std::string name = wanted.substr(start, end == std::string::npos ? end : end - start);
        const std::string spelled = name.empty() ? name : FindName(found, name);
        if (spelled.empty() && !name.empty()) return found + wanted.substr(start);
        found += spelled;
        if (end == std::string::npos) break;
        found += '/';
        start = end + 1;
    }
    return found;
}

std::optional<FileInfo> GetFileInfo(std::wstring_view path) {
    struct stat status;
    if (stat(NativePath(path).c_str(), &status) != 0) return std::nullopt;
    return FileInfo{static_cast<uint64_t>(status.st_size), ToFileTime(status.st_mtim),
                    S_ISDIR(status.st_mode)};
}

std::vector<FolderEntry> ListFolder(std::wstring_view folder, std::wstring_view pattern) {
    const std::string path = NativePath(folder);
    const Folder entries = OpenFolder(path);
    std::vector<FolderEntry> result;
    if (!entries) return result;
    while (const dirent* entry = readdir(entries.get())) {
        std::wstring name = FromUtf8(entry->d_name);
        if (!MatchesPattern(name, pattern)) continue;
        bool isFolder = entry->d_type == DT_DIR;
        if (entry->d_type == DT_LNK || entry->d_type == DT_UNKNOWN) {
            struct stat status;
            isFolder =
                fstatat(dirfd(entries.get()), entry->d_name, &status, 0) == 0 && S_ISDIR(status.st_mode);
        }
        result.push_back({std::move(name), isFolder});
    }
    return result;
}

bool MatchesPattern(std::wstring_view name, std::wstring_view pattern) {
    if (pattern == L"*.*") return true;  // means every name, also one without a dot
    size_t n = 0, p = 0;
    // The position of the last "*" reached in the pattern, and the place in the name where the text after
    // this "*" is being tried.
    size_t star = std::wstring_view::npos, retry = 0;
    while (n < name.size()) {
        if (p < pattern.size() && pattern[p] == L'*') {
            star = p++;
            retry = n;
        } else if (p < pattern.size() && (pattern[p] == L'?' || FoldCase(pattern[p]) == FoldCase(name[n]))) {
            ++p;
            ++n;
        } else if (star != std::wstring_view::npos) {
            p = star + 1;
            n = ++retry;
        } else {
            return false;
        }
    }
    return pattern.find_first_not_of(L'*', p) == std::wstring_view::npos;
}

std::FILE* OpenFile(std::wstring_view path, const char* mode) {
    const std::string native = NativePath(path);
    return native.empty() ? nullptr : std::fopen(native.c_str(), (std::string(mode) + 'e').c_str());
}

std::optional<std::string> ReadFile(std::wstring_view path) {
    // Does not wait for pipes and devices, which may have no data or never end.
    const int file = open(NativePath(path).c_str(), O_RDONLY | O_NONBLOCK | O_CLOEXEC);
    if (file < 0) return std::nullopt;
    struct stat status;
    if (fstat(file, &status) != 0 || !S_ISREG(status.st_mode)) {
        close(file);
        return std::nullopt;
    }
    // One byte more than the file has. Otherwise the buffer would have to grow for the last call of `read`,
    // which only finds the end of the file.
    std::string contents(static_cast<size_t>(status.st_size) + 1, '\0');
    size_t filled = 0;
    ssize_t length = 0;
    do {
        if (filled == contents.size()) contents.resize(filled + 4096);  // the file has grown
        length = read(file, contents.data() + filled, contents.size() - filled);
        if (length > 0) filled += static_cast<size_t>(length);
    } while (length > 0 || (length < 0 && errno == EINTR));
    close(file);
    if (length < 0) return std::nullopt;
    contents.resize(filled);
    return contents;
}

QuickWrites::QuickWrites(bool isEnabled) : former(std::exchange(skipsDiskSync, skipsDiskSync || isEnabled)) {}
QuickWrites::~QuickWrites() { skipsDiskSync = former; }

bool IsWriteProtected(std::wstring_view path) {
    const std::string native = NativePath(path);
    struct stat status;
    if (stat(native.c_str(), &status) != 0) return false;
    // Also checks the permissions themselves, because `access` allows root to write every file.
    return (status.st_mode & 0222) == 0 || access(native.c_str(), W_OK) != 0;
}

bool ReplaceFile(std::wstring_view path, std::string_view contents) {
    std::string target = NativePath(path);
    if (target.empty()) return false;
    // A link to an existing file stays a link: that file is replaced.
    if (const std::unique_ptr<char, void (*)(void*)> real(realpath(target.c_str(), nullptr), std::free); real)
        target = real.get();

    struct stat old;
    const bool isReplaced = stat(target.c_str(), &old) == 0;
    // Checks the write protection here, because renaming would replace a protected file, too.
    if (isReplaced && (IsWriteProtected(path) || !S_ISREG(old.st_mode))) return false;
    // Does not write an unchanged file, because that would wait for the disk.
    if (isReplaced && static_cast<size_t>(old.st_size) == contents.size() && BeginsWith(target, contents))
        return true;

    const std::string unfinished = GetUnfinishedName(target);
    const auto fill = [&](int file) {
        return (!isReplaced || CopyPermissions(file, target, old)) && Write(file, contents);
    };
    const auto isForbidden = [] { return errno == EACCES || errno == EPERM || errno == EROFS; };
    if (WriteAndRename(unfinished, target, fill)) return true;
    // Another user's killed program may have left an unfinished file, which this user cannot replace. So a
    // second name is tried.
    if (isForbidden() && WriteAndRename(unfinished + '-' + std::to_string(getuid()), target, fill))
        return true;
    return isReplaced && isForbidden() && Overwrite(target, contents);
}

bool CreateFolders(std::wstring_view path) {
    const std::string native = NativePath(path);
    const auto isThere = [&] {
        struct stat status;
        return stat(native.c_str(), &status) == 0 && S_ISDIR(status.st_mode);
    };
    if (isThere()) return true;
    for (size_t end = 1; end <= native.size(); ++end) {
        if (end < native.size() && native[end] != '/') continue;
        mkdir(native.substr(0, end).c_str(), 0777);
    }
    return isThere();
}

bool IsSeparator(wchar_t c) { return c == L'\\' || c == L'/'; }

size_t FindLastSeparator(std::wstring_view path) { return path.find_last_of(L"\\/"); }

std::wstring GetProfileRoot() {
    const auto folder = [](const char* name) {
        const char* value = std::getenv(name);
        return std::string(value ? value : "");
    };
    std::string root = folder("TMS_PROFILE_DIR");
    if (root.empty()) {
        std::string config = folder("XDG_CONFIG_HOME");
        if (config.empty() || config[0] != '/') {
            std::string home = folder("HOME");
            const passwd* user = home.empty() ? getpwuid(getuid()) : nullptr;
            config = (user ? user->pw_dir : home) + "/.config";
        }
        root = config + "/Tamso";
    }
    return FromUtf8(root.back() == '/' ? root : root + '/');
}

std::wstring GetProgramFolder() {
    static const std::wstring& folder = *[] {
        const std::unique_ptr<char, void (*)(void*)> program(realpath("/proc/self/exe", nullptr), std::free);
        const std::wstring path = FromUtf8(program ? program.get() : "/");
        return new std::wstring(path, 0, FindLastSeparator(path) + 1);
    }();
    return folder;
}

}  // namespace TmsKernel
