#pragma once
// Finds modules by name: first those registered inside this program, then shared libraries, in the folder
// that the name contains or else beside the program. For a module or function that does not exist, the result
// is null, without a message.

#include "platform/kernel/types.h"

#include <initializer_list>
#include <string>
#include <utility>

using FARPROC = void (*)();

inline constexpr DWORD DLL_PROCESS_DETACH = 0;
inline constexpr DWORD DLL_PROCESS_ATTACH = 1;

// `name` null: the program's own module. Never loads a module: returns null if it is not loaded yet.
HMODULE GetModuleHandleW(const wchar_t* name);
// Each call needs a FreeLibrary. The first call for a module also calls its entry function with
// DLL_PROCESS_ATTACH; if that returns 0, loading fails.
HMODULE LoadLibraryW(const wchar_t* name);
FARPROC GetProcAddress(HMODULE module, const char* name);
BOOL FreeLibrary(HMODULE module);
// Returns the length of the path. If it is cut off, returns the size of the buffer.
DWORD GetModuleFileNameW(HMODULE module, wchar_t* buffer, DWORD size);

namespace TmsKernel {

// The entry function of a module: called when LoadLibraryW loads the module, and before FreeLibrary unloads
// it. A shared library exports it as "DllMain".
using ModuleEntryFunction = BOOL (*)(HINSTANCE module, DWORD reason, void* reserved);

// Registers a module that is a part of this program; it replaces an older one of that name. Names are
// compared in any letter case and without ".dll". A module without an entry function counts as loaded at
// once.
HMODULE RegisterModule(const wchar_t* name,
                       std::initializer_list<std::pair<const char*, FARPROC>> entries = {},
                       ModuleEntryFunction entry = nullptr);
void UnregisterModule(const wchar_t* name);

// The folder "tamso" with the files that this library loads at run time. Ends with a separator. Empty: not
// found.
std::wstring GetLibraryFolder();
// Loads a part of this library from a file in GetLibraryFolder() and returns one of the part's functions. The
// libraries that a part needs are thus loaded only by programs that use the part. Null: it cannot be loaded;
// the reason is written to standard error.
void* LoadPart(const char* file, const char* function);
bool HasPart(const char* file);

}  // namespace TmsKernel
