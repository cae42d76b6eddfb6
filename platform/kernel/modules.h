#pragma once
// Modules by name: first the table of what this program registered, then a shared library beside the program.
// A module or an entry that does not exist is null, silently.

#include "platform/kernel/types.h"

#include <initializer_list>
#include <string>
#include <utility>

using FARPROC = void (*)();

inline constexpr DWORD DLL_PROCESS_DETACH = 0;
inline constexpr DWORD DLL_PROCESS_ATTACH = 1;

HMODULE GetModuleHandleW(
    const wchar_t* name);  // null is the program; with a name only asks whether it is loaded
HMODULE LoadLibraryW(
    const wchar_t* name);  // counted; calls the module's entry function with 1, 0 fails the load
FARPROC GetProcAddress(HMODULE module, const char* name);
BOOL FreeLibrary(HMODULE module);
DWORD GetModuleFileNameW(HMODULE module, wchar_t* buffer,
                         DWORD size);  // length written, cut off at the buffer's end

namespace TmsKernel {

// The function that a module exports as "DllMain": called after its static constructors and before its
// destructors.
using ModuleEntryFunction = BOOL (*)(HINSTANCE module, DWORD reason, void* reserved);

// Enters a module that lives inside this program, loaded from now on. Names compare without regard to case
// and without
// ".dll". An older module of that name goes.
HMODULE RegisterModule(const wchar_t* name,
                       std::initializer_list<std::pair<const char*, FARPROC>> entries = {},
                       ModuleEntryFunction entry = nullptr);
void UnregisterModule(const wchar_t* name);

// Where this library keeps what it loads: a folder beside it. Ends with a separator.
std::wstring GetLibraryFolder();
// A part of this library that brings many others with it, so that it is loaded by those alone who need it: a
// function in a file of that folder. Null, with the reason on standard error, when it cannot be loaded.
void* LoadPart(const char* file, const char* function);
bool HasPart(const char* file);

}  // namespace TmsKernel
