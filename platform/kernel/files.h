#pragma once
// The one place where a path of the suite reaches the system. Both "\" and "/" separate, names are found
// without regard to case, and a path with a drive letter is never found. Texts keep the form they were given.

#include "platform/kernel/types.h"

#include <cstdio>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

struct FILETIME {
    DWORD dwLowDateTime = 0, dwHighDateTime = 0;  // 100 ns since 1601, UTC
    bool operator==(const FILETIME&) const = default;
};
struct SYSTEMTIME {
    WORD wYear = 0, wMonth = 0, wDayOfWeek = 0, wDay = 0, wHour = 0, wMinute = 0, wSecond = 0,
         wMilliseconds = 0;
    bool operator==(const SYSTEMTIME&) const = default;
};
BOOL FileTimeToSystemTime(const FILETIME* from, SYSTEMTIME* to);

// These write a path with its NUL and return its length; when the buffer is too small, the size needed.
DWORD GetTempPathW(DWORD size, wchar_t* buffer);  // ends with a separator
DWORD GetFullPathNameW(const wchar_t* path, DWORD size, wchar_t* buffer, wchar_t** filePart);
DWORD GetLongPathNameW(const wchar_t* path, wchar_t* buffer, DWORD size);  // 0 when the file does not exist
BOOL DeleteFileW(const wchar_t* path);

namespace TmsKernel {

// The system's own form: of existing folders and files their true spelling (the exact name first, else the
// first match in sorted order), the rest as given. "%7C" stands for "|" where only that name exists. Empty
// for a drive letter.
std::string NativePath(std::wstring_view path);

struct FileInfo {
    uint64_t size = 0;
    FILETIME lastWrite;
    bool isFolder = false;
};
std::optional<FileInfo> GetFileInfo(std::wstring_view path);  // nothing when it does not exist

struct FolderEntry {
    std::wstring name;
    bool isFolder = false;
};
// Pattern with "*" and "?", any case; the file system's order, "." and ".." included.
std::vector<FolderEntry> ListFolder(std::wstring_view folder, std::wstring_view pattern);
bool MatchesPattern(std::wstring_view name, std::wstring_view pattern);

std::FILE* OpenFile(std::wstring_view path, const char* mode);  // as fopen; closed again in started programs
std::optional<std::string> ReadFile(std::wstring_view path);    // nothing for folders, pipes and devices
// A reader sees the old contents or the new ones, whatever happens meanwhile. False: nothing has changed.
bool ReplaceFile(std::wstring_view path, std::string_view contents);
bool IsWriteProtected(std::wstring_view path);  // `ReplaceFile` leaves it as it is
bool CreateFolders(std::wstring_view path);  // with all folders above it; true when it exists afterwards

bool IsSeparator(wchar_t c);
// "\" or "/", whichever comes last; npos without one.
size_t FindLastSeparator(std::wstring_view path);

std::wstring GetProfileRoot();    // the user's own folder, TMS_PROFILE_DIR in the environment moves it; ends
                                  // with a separator
std::wstring GetProgramFolder();  // where the running program lies; ends with a separator

}  // namespace TmsKernel
