#pragma once
// The desktop around the program: starting documents and programs, icons of files, printers, the taskbar's
// functions and the input method.

#include "platform/kernel/types.h"

#include <string>
#include <vector>

// Opens an address or a document, or starts a program. Returns more than 32 if that has succeeded. The target
// is passed on as one argument, never through a shell. Without a screen nothing is started: HeadlessDisplay
// only records the target.
HINSTANCE ShellExecuteW(HWND owner, const wchar_t* verb, const wchar_t* target, const wchar_t* parameters,
                        const wchar_t* folder, int show);

struct SHFILEINFOW {
    HICON hIcon = nullptr;
    int iIcon = 0;
    DWORD dwAttributes = 0;
    wchar_t szDisplayName[260] = {};
    wchar_t szTypeName[80] = {};
};
inline constexpr UINT SHGFI_ICON = 0x100;
inline constexpr UINT SHGFI_SMALLICON = 0x1;
DWORD_PTR SHGetFileInfoW(const wchar_t* path, DWORD attributes, SHFILEINFOW* info, UINT size, UINT flags);
UINT ExtractIconExW(const wchar_t* file, int index, HICON* large, HICON* small, UINT count);
HICON ExtractIconW(HINSTANCE instance, const wchar_t* file, UINT index);

// Printers. EnumPrintersW and GetPrinterDriverW fill a buffer with records, followed by the texts and other
// data to which the records point. A call without a buffer sets `needed` to the size that the buffer must
// have, in bytes.
struct DEVMODEW {
    WORD dmDriverVersion = 0;
};
struct PRINTER_INFO_2W {
    const wchar_t* pPrinterName;
    const wchar_t* pDriverName;
    const wchar_t* pPortName;
    const DEVMODEW* pDevMode;
};
struct DRIVER_INFO_2W {
    const wchar_t* pName;
    const wchar_t* pDriverPath;
};
inline constexpr DWORD PRINTER_ENUM_LOCAL = 2;
inline constexpr DWORD PRINTER_ENUM_CONNECTIONS = 4;
BOOL EnumPrintersW(DWORD kinds, const wchar_t* server, DWORD level, void* buffer, DWORD size, DWORD* needed,
                   DWORD* count);
BOOL OpenPrinterW(const wchar_t* name, HANDLE* printer, const void* defaults);
BOOL GetPrinterDriverW(HANDLE printer, const wchar_t* environment, DWORD level, void* buffer, DWORD size,
                       DWORD* needed);
BOOL ClosePrinter(HANDLE printer);

// Input method.
inline constexpr DWORD IACE_CHILDREN = 1;
UINT ImmGetVirtualKey(HWND window);  // the key that SetProcessKey has set
// Turns input methods off permanently, for the window and, with IACE_CHILDREN, for its present children. Does
// nothing if `context` is not null.
BOOL ImmAssociateContextEx(HWND window, HIMC context, DWORD flags);

// Types and constants for the taskbar's functions. Callers look up these functions by name in "dwmapi.dll",
// "shell32.dll" and "propsys.dll". Only tests provide the functions; outside of tests, the lookup returns
// null.
using HTHUMBNAIL = HANDLE;
struct DWM_THUMBNAIL_PROPERTIES {
    DWORD dwFlags = 0;
    RECT rcDestination, rcSource;
    BYTE opacity = 255;
    BOOL fVisible = FALSE, fSourceClientAreaOnly = FALSE;
};
inline constexpr DWORD DWMWA_FORCE_ICONIC_REPRESENTATION = 7;
inline constexpr DWORD DWMWA_HAS_ICONIC_BITMAP = 10;

namespace TmsKernel {

// Starts a program that is no child of this process and may outlive it. False: it cannot be run. If `input`
// is given, it becomes the program's standard input, and the program's output is dropped.
bool Spawn(std::vector<std::string> arguments, const std::string& folder, int input = -1);

struct ShellCall {
    std::wstring verb, target, parameters, folder;
    int show = 0;
};
// For tests: ShellExecuteW adds its calls to this list instead of starting anything. Null ends that.
void RecordShellCalls(std::vector<ShellCall>* calls);

struct Printer {
    std::wstring name, driverName, driverPath, port;
    WORD driverVersion = 0;
    DWORD kind = PRINTER_ENUM_LOCAL;
};
void SetPrinters(std::vector<Printer> printers);  // for tests: replaces the printers that the system knows

bool HasInputMethod(HWND window);
void SetProcessKey(UINT key);  // for tests: the key that ImmGetVirtualKey returns

}  // namespace TmsKernel
