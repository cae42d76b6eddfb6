#pragma once
// The registry: a tree of keys and values that all processes of the user share, stored in an SQLite file, and
// a read-only tree for the machine, which the installation sets in text files. Can be used before main and
// until the very end of the process. The letter case of names does not matter.

#include "platform/kernel/types.h"

#include <string_view>

using LSTATUS = LONG;
using REGSAM = DWORD;
struct FILETIME;

inline constexpr LSTATUS ERROR_SUCCESS = 0;
inline constexpr LSTATUS ERROR_FILE_NOT_FOUND = 2;
inline constexpr LSTATUS ERROR_PATH_NOT_FOUND = 3;
inline constexpr LSTATUS ERROR_ACCESS_DENIED = 5;
inline constexpr LSTATUS ERROR_INVALID_HANDLE = 6;
inline constexpr LSTATUS ERROR_INVALID_PARAMETER = 87;
inline constexpr LSTATUS ERROR_INSUFFICIENT_BUFFER = 122;
inline constexpr LSTATUS ERROR_MORE_DATA = 234;
inline constexpr LSTATUS ERROR_NO_MORE_ITEMS = 259;
inline constexpr LSTATUS ERROR_WRITE_FAULT = 29;

inline constexpr DWORD REG_SZ = 1;
inline constexpr DWORD REG_DWORD = 4;
inline constexpr DWORD REG_CREATED_NEW_KEY = 1;
inline constexpr DWORD REG_OPENED_EXISTING_KEY = 2;
inline constexpr REGSAM KEY_READ = 0x20019;
inline constexpr REGSAM KEY_ALL_ACCESS = 0xF003F;
// These two flags are ignored: 32-bit and 64-bit programs see the same keys.
inline constexpr REGSAM KEY_WOW64_64KEY = 0x100;
inline constexpr REGSAM KEY_WOW64_32KEY = 0x200;

namespace TmsKernel::Detail {
extern HKEY__ currentUserHive, localMachineHive;
}
inline constexpr HKEY HKEY_CURRENT_USER = &TmsKernel::Detail::currentUserHive;
inline constexpr HKEY HKEY_LOCAL_MACHINE = &TmsKernel::Detail::localMachineHive;  // read-only

// Every call on a null key fails. A key that was opened with KEY_READ cannot be used to write values.
// RegOpenKeyExW never creates a key.
LSTATUS RegOpenKeyExW(HKEY key, const wchar_t* subKey, DWORD options, REGSAM access, HKEY* result);
// Creates all missing keys of the path.
LSTATUS RegCreateKeyExW(HKEY key, const wchar_t* subKey, DWORD reserved, const wchar_t* className,
                        DWORD options, REGSAM access, const void* security, HKEY* result, DWORD* disposition);
LSTATUS RegCloseKey(HKEY key);
// Sizes are in bytes: a text has sizeof(wchar_t) * (length + 1).
LSTATUS RegSetValueExW(HKEY key, const wchar_t* name, DWORD reserved, DWORD type, const void* data,
                       DWORD size);
// Without `data`, returns only type and size. A value may have any type: the caller must check `type`.
LSTATUS RegQueryValueExW(HKEY key, const wchar_t* name, DWORD* reserved, DWORD* type, void* data,
                         DWORD* size);
// The index counts from 0. `length` passes the size of the name buffer in characters, and receives the name's
// length without NUL.
LSTATUS RegEnumKeyExW(HKEY key, DWORD index, wchar_t* name, DWORD* length, DWORD* reserved,
                      wchar_t* className, DWORD* classLength, FILETIME* lastWrite);
LSTATUS RegEnumValueW(HKEY key, DWORD index, wchar_t* name, DWORD* length, DWORD* reserved, DWORD* type,
                      void* data, DWORD* size);

namespace TmsKernel {

// "HKEY_CURRENT_USER" or "HKEY_LOCAL_MACHINE", any case; null for every other word.
HKEY RegistryHive(std::wstring_view word);

// For tests: uses another file for the user's part of the registry, also for keys that are open. An empty
// path restores the user's own file.
void SetRegistryFile(std::wstring_view path);

}  // namespace TmsKernel
