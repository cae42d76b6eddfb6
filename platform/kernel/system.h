#pragma once
// Facts about the machine.

#include "platform/kernel/types.h"

#include <string>

struct SYSTEM_INFO {
    DWORD dwNumberOfProcessors = 0;
    DWORD dwProcessorType = 0;  // always 0; see Cpuid
    DWORD dwPageSize = 0;
};
void GetSystemInfo(SYSTEM_INFO* info);

struct MEMORYSTATUSEX {
    DWORD dwLength = sizeof(MEMORYSTATUSEX);
    DWORD dwMemoryLoad = 0;
    ULONGLONG ullTotalPhys = 0, ullAvailPhys = 0, ullTotalPageFile = 0, ullAvailPageFile = 0;
};
BOOL GlobalMemoryStatusEx(MEMORYSTATUSEX* status);

// For GetDriveTypeW and GetDiskFreeSpaceExW, the drive letter C stands for the root file system. Other drives
// do not exist.
inline constexpr UINT DRIVE_UNKNOWN = 0;
inline constexpr UINT DRIVE_NO_ROOT_DIR = 1;
inline constexpr UINT DRIVE_REMOVABLE = 2;
inline constexpr UINT DRIVE_FIXED = 3;
inline constexpr UINT DRIVE_REMOTE = 4;
inline constexpr UINT DRIVE_CDROM = 5;
inline constexpr UINT DRIVE_RAMDISK = 6;
UINT GetDriveTypeW(const wchar_t* root);
BOOL GetDiskFreeSpaceExW(const wchar_t* folder, ULONGLONG* availableToCaller, ULONGLONG* total,
                         ULONGLONG* free);

UINT GetWindowsDirectoryW(wchar_t* buffer, UINT size);
UINT GetSystemDirectoryW(wchar_t* buffer, UINT size);

namespace TmsKernel {

// The registers EAX, EBX, ECX, EDX that the CPUID instruction gives; false on processors without it.
bool Cpuid(uint32_t leaf, uint32_t (&registers)[4]);

// The names of the graphics adapters that monitors are connected to. Empty: none was found. `root`: for
// tests, a folder in place of "/".
std::wstring GetGraphicsAdapters(const std::string& root = "");

}  // namespace TmsKernel
