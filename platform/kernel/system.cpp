#include "platform/kernel/system.h"

#include "platform/kernel/files.h"
#include "platform/kernel/text.h"

#include <sys/statvfs.h>
#include <unistd.h>

#include <algorithm>
#include <fstream>
#include <string>

#if defined(__x86_64__) || defined(__i386__)
#include <cpuid.h>
#endif

namespace {

bool IsSystemDrive(std::wstring_view path) {
    return path.size() >= 2 && (path[0] == L'C' || path[0] == L'c') && path[1] == L':';
}

UINT CopyFolder(std::wstring_view folder, wchar_t* buffer, UINT size) {
    if (!buffer || size <= folder.size()) return static_cast<UINT>(folder.size() + 1);
    buffer[folder.copy(buffer, folder.size())] = 0;
    return static_cast<UINT>(folder.size());
}

}  // namespace

void GetSystemInfo(SYSTEM_INFO* info) {
    *info = {};
    info->dwNumberOfProcessors = static_cast<DWORD>(std::max(1L, sysconf(_SC_NPROCESSORS_ONLN)));
    info->dwPageSize = static_cast<DWORD>(sysconf(_SC_PAGESIZE));
}

BOOL GlobalMemoryStatusEx(MEMORYSTATUSEX* status) {
    if (status->dwLength != sizeof *status) return FALSE;
    std::ifstream facts("/proc/meminfo");
    std::string name, unit;
    for (ULONGLONG kilobytes = 0; facts >> name >> kilobytes && std::getline(facts, unit);) {
        const ULONGLONG bytes = kilobytes * 1024;
        if (name == "MemTotal:") status->ullTotalPhys = bytes;
        if (name == "MemAvailable:") status->ullAvailPhys = bytes;
        if (name == "SwapTotal:") status->ullTotalPageFile = bytes;
        if (name == "SwapFree:") status->ullAvailPageFile = bytes;
    }
    if (status->ullTotalPhys == 0) return FALSE;
    const ULONGLONG used = status->ullTotalPhys - std::min(status->ullAvailPhys, status->ullTotalPhys);
    status->dwMemoryLoad = static_cast<DWORD>(used * 100 / status->ullTotalPhys);
    return TRUE;
}

UINT GetDriveTypeW(const wchar_t* root) {
    return !root || IsSystemDrive(root) ? DRIVE_FIXED : DRIVE_NO_ROOT_DIR;
}

BOOL GetDiskFreeSpaceExW(const wchar_t* folder, ULONGLONG* availableToCaller, ULONGLONG* total,
                         ULONGLONG* free) {
    struct statvfs status;
    const std::string path = !folder ? "." : IsSystemDrive(folder) ? "/" : TmsKernel::NativePath(folder);
    if (statvfs(path.c_str(), &status) != 0) return FALSE;
    const ULONGLONG block = status.f_frsize;
    if (availableToCaller) *availableToCaller = status.f_bavail * block;
    if (total) *total = status.f_blocks * block;
    if (free) *free = status.f_bfree * block;
    return TRUE;
}

UINT GetWindowsDirectoryW(wchar_t* buffer, UINT size) { return CopyFolder(L"/usr", buffer, size); }
UINT GetSystemDirectoryW(wchar_t* buffer, UINT size) { return CopyFolder(L"/usr/lib", buffer, size); }

namespace TmsKernel {

bool Cpuid([[maybe_unused]] uint32_t leaf, [[maybe_unused]] uint32_t (&registers)[4]) {
#if defined(__x86_64__) || defined(__i386__)
    __cpuid(leaf, registers[0], registers[1], registers[2], registers[3]);
    return true;
#else
    return false;
#endif
}

}  // namespace TmsKernel
