/*
 * Reports facts about processors, memory, disks and graphics adapters, taken from the system's
 * calls and from files below /proc, /sys and /usr/share. The Windows-style functions translate
 * these into the units and return values that their callers know. GetGraphicsAdapters goes from
 * connected monitors to their cards, and from a card's codes to a name in the PCI list. Nothing is
 * kept between calls, so each call reads the present state and the order of calls does not matter.
 */
#include "platform/kernel/system.h"

#include "platform/kernel/files.h"
#include "platform/kernel/text.h"

#include <sys/statvfs.h>
#include <unistd.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <set>
#include <string>

#if defined(__x86_64__) || defined(__i386__)
#include <cpuid.h>
#endif

namespace {

bool IsSystemDrive(std::wstring_view path) {
    // Only the first two characters count, so "c:\Temp" is on the system drive as well.
    return path.size() >= 2 && (path[0] == L'C' || path[0] == L'c') && path[1] == L':';
}

UINT CopyFolder(std::wstring_view folder, wchar_t* buffer, UINT size) {
    // The result has two meanings: the size needed with the final null, or the length copied
    // without it. "/usr" gives 5 for a buffer of 4 characters, but 4 for a buffer of 5.
    if (!buffer || size <= folder.size()) return static_cast<UINT>(folder.size() + 1);
    buffer[folder.copy(buffer, folder.size())] = 0;
    return static_cast<UINT>(folder.size());
}

std::string ReadWord(const std::filesystem::path& file) {
    std::string word;
    // Reading a word drops the line break at the end. A file that cannot be read gives "".
    std::ifstream(file) >> word;
    return word;
}

// Looks up a device by codes such as "0x8086" and "0x3e9b" in the list of PCI devices that most systems have.
// Returns "Maker Device", or only "Maker" if the device is not in the list, or "". In the list, a maker's
// line is "8086  Maker", and a device's line below it "\t3e9b  Device".
std::string FindPciName(const std::string& root, const std::string& maker, const std::string& device) {
    // Also catches the empty codes of files that could not be read, before substr(2) cuts off
    // "0x".
    if (maker.size() < 6 || device.size() < 6) return {};
    std::ifstream names(root + "/usr/share/misc/pci.ids");
    if (!names) names.open(root + "/usr/share/hwdata/pci.ids");
    std::string makerName;
    for (std::string line; std::getline(names, line);) {
        // Device codes are unique only below their maker, so device lines count only once the
        // maker is found. The next line that is neither indented nor a comment starts another
        // maker and ends the search. The names begin after four digits and two blanks, and a tab
        // for devices.
        if (line.starts_with(maker.substr(2) + "  "))
            makerName = line.substr(6);
        else if (!makerName.empty() && line.starts_with('\t' + device.substr(2) + "  "))
            return makerName + " " + line.substr(7);
        else if (!makerName.empty() && !line.starts_with('\t') && !line.starts_with('#'))
            break;
    }
    return makerName;
}

}  // namespace

void GetSystemInfo(SYSTEM_INFO* info) {
    *info = {};
    // sysconf returns -1 if it fails; callers still get at least one processor.
    info->dwNumberOfProcessors = static_cast<DWORD>(std::max(1L, sysconf(_SC_NPROCESSORS_ONLN)));
    info->dwPageSize = static_cast<DWORD>(sysconf(_SC_PAGESIZE));
}

BOOL GlobalMemoryStatusEx(MEMORYSTATUSEX* status) {
    if (status->dwLength != sizeof *status) return FALSE;
    std::ifstream facts("/proc/meminfo");
    std::string name, unit;
    // getline takes the rest of the line, so that a line without a unit does not upset the reading
    // of the next one.
    for (ULONGLONG kilobytes = 0; facts >> name >> kilobytes && std::getline(facts, unit);) {
        const ULONGLONG bytes = kilobytes * 1024;
        if (name == "MemTotal:") status->ullTotalPhys = bytes;
        if (name == "MemAvailable:") status->ullAvailPhys = bytes;
        if (name == "SwapTotal:") status->ullTotalPageFile = bytes;
        if (name == "SwapFree:") status->ullAvailPageFile = bytes;
    }
    if (status->ullTotalPhys == 0) return FALSE;
    // The minimum keeps the unsigned subtraction from wrapping around. With 8 GB in total and 6 GB
    // available, 2 GB are used and the load is 25.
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
    // statvfs counts blocks in units of f_frsize, not of f_bsize. f_bavail leaves out the blocks
    // reserved for root, so it can be less than f_bfree.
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

std::wstring GetGraphicsAdapters(const std::string& root) {
    const std::filesystem::path all = root + "/sys/class/drm";
    std::error_code none;
    // A set, so that a card with several connected monitors is named once, and the order does not
    // depend on the folder's.
    std::set<std::string> cards;
    for (const auto& entry : std::filesystem::directory_iterator(all, none)) {  // such as "card0-HDMI-A-1"
        const std::string name = entry.path().filename();
        // Connectors have a status file; "card0-HDMI-A-1" leads to "card0".
        if (ReadWord(entry.path() / "status") == "connected") cards.insert(name.substr(0, name.find('-')));
    }
    std::string names;
    for (const std::string& card : cards) {
        const std::filesystem::path device = all / card / "device";
        std::string name = FindPciName(root, ReadWord(device / "vendor"), ReadWord(device / "device"));
        // Without a name from the list, the name of the driver must do. If the link cannot be
        // read, the path is empty and the card is left out.
        if (name.empty()) name = std::filesystem::read_symlink(device / "driver", none).filename();
        if (!name.empty()) names += (names.empty() ? "" : ", ") + name;
    }
    return FromUtf8(names);
}

}  // namespace TmsKernel
