#pragma once
// Access to files by paths in the form that programs use: both "\" and "/" are separators, and names are
// found in any letter case. A path with a drive letter is never found. Functions of the system need the path
// that NativePath returns.

#include "platform/kernel/types.h"

#include <cstdio>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

struct FILETIME {
    DWORD dwLowDateTime = 0, dwHighDateTime = 0;  // in units of 100 ns since 1601, UTC
    bool operator==(const FILETIME&) const = default;
};
struct SYSTEMTIME {
    WORD wYear = 0, wMonth = 0, wDayOfWeek = 0, wDay = 0, wHour = 0, wMinute = 0, wSecond = 0,
         wMilliseconds = 0;
    bool operator==(const SYSTEMTIME&) const = default;
};
BOOL FileTimeToSystemTime(const FILETIME* from, SYSTEMTIME* to);

// The next three functions write a path with its NUL and return its length without NUL. If the buffer is too
// small, they return the size needed.
DWORD GetTempPathW(DWORD size, wchar_t* buffer);  // ends with a separator
DWORD GetFullPathNameW(const wchar_t* path, DWORD size, wchar_t* buffer, wchar_t** filePart);
DWORD GetLongPathNameW(const wchar_t* path, wchar_t* buffer, DWORD size);  // 0 when the file does not exist
BOOL DeleteFileW(const wchar_t* path);

namespace TmsKernel {

// Converts a path to the path of the same file on this system. Existing folders and files get their true
// spelling (the exact name if there is one, else the first match in sorted order), the rest stays as given. A
// name with "%7C" also finds a file that has "|" instead. Empty: the path is empty or has a drive letter.
std::string NativePath(std::wstring_view path);

struct FileInfo {
    uint64_t size = 0;
    FILETIME lastWrite;
    bool isFolder = false;
};
std::optional<FileInfo> GetFileInfo(std::wstring_view path);  // nullopt: not found, or no access

struct FolderEntry {
    std::wstring name;
    bool isFolder = false;
};
// The entries whose names match a pattern with "*" and "?", in any letter case and in no particular order.
// "*" also matches "." and "..".
std::vector<FolderEntry> ListFolder(std::wstring_view folder, std::wstring_view pattern);
bool MatchesPattern(std::wstring_view name, std::wstring_view pattern);

std::FILE* OpenFile(std::wstring_view path, const char* mode);  // like fopen, with O_CLOEXEC
std::optional<std::string> ReadFile(std::wstring_view path);    // nullopt also for folders, pipes and devices
// Writes a file so that readers see either the old contents or the new ones, also after a crash (but see
// QuickWrites). Exception: if the user may not replace the old file by a new one with the same group and
// permissions, the old file is overwritten in place. False: the file could not be written.
bool ReplaceFile(std::wstring_view path, std::string_view contents);
bool IsWriteProtected(std::wstring_view path);  // true: ReplaceFile does not change it
bool CreateFolders(std::wstring_view path);  // also creates the folders above it; true: the folder exists now

bool IsSeparator(wchar_t c);
// The position of the last "\" or "/"; npos: there is none.
size_t FindLastSeparator(std::wstring_view path);

// The folder for the user's settings, usually "~/.config/Tamso", or TMS_PROFILE_DIR if that is set in the
// environment. Ends with a separator.
std::wstring GetProfileRoot();
std::wstring GetProgramFolder();  // the folder of the running program; ends with a separator

}  // namespace TmsKernel
