// Collects the contents of each category of the system information.

#include "datasources/SysInfoDS.h"
#include "platform/drawing/gdi.h"
#include "platform/glazier/services.h"
#include "platform/kernel/modules.h"
#include "platform/kernel/process.h"
#include "platform/kernel/shell.h"
#include "platform/kernel/system.h"
#include "platform/kernel/text.h"
#include "platform/resources.h"
#include "platform/utils/files.h"
#include "platform/utils/preferences.h"
#include "platform/utils/services.h"
#include "platform/windows/desktop.h"

#include <unistd.h>

#include <filesystem>
#include <fstream>
#include <set>

using Framework::Resources;
using Str = TmsStringT<wchar_t>;

namespace {

constexpr DWORD maxPath = 520;

// Returns the path that `get` writes into a buffer. Empty: `get` has failed, or the path is too long.
template <class Get>
Str ReadPath(Get get) {
    wchar_t buffer[maxPath] = {};
    const DWORD length = get(buffer);
    return length > 0 && length < maxPath ? Str(buffer, length) : Str();
}

Str GetSystemName() {
    HKEY key = nullptr;
    PREFUTILS::IRegistry& registry = PREFUTILS::IRegistry::GetInstance();
    if (registry.OpenKey(HKEY_LOCAL_MACHINE, L"SOFTWARE\\Microsoft\\Windows NT\\CurrentVersion", KEY_READ,
                         &key))
        return {};
    wchar_t name[131] = {};
    DWORD size = 130 * sizeof(wchar_t);
    const LSTATUS status = registry.QueryValue(key, L"ProductName", nullptr, name, &size);
    registry.CloseKey(key);
    return status == ERROR_SUCCESS ? Str(name) : Str();
}

bool HasFloatingPointUnit() {
    HKEY key = nullptr;
    PREFUTILS::IRegistry& registry = PREFUTILS::IRegistry::GetInstance();
    if (registry.OpenKey(HKEY_LOCAL_MACHINE, L"HARDWARE\\DESCRIPTION\\System\\FloatingPointProcessor",
                         KEY_READ, &key))
        return false;
    wchar_t name[260];
    DWORD length = 260;
    const LSTATUS status = registry.EnumKey(key, 0, name, &length);
    registry.CloseKey(key);
    return status == ERROR_SUCCESS;
}

// Returns the name that the processor itself reports, without repeated spaces.
Str GetCpuBrandString() {
    constexpr uint32_t firstLeaf = 0x80000002, lastLeaf = 0x80000004;
    uint32_t registers[4] = {};
    if (!TmsKernel::Cpuid(0x80000000, registers)) return {};
    const uint32_t highest = registers[0];
    std::string text;
    for (uint32_t leaf = firstLeaf; leaf <= std::min(lastLeaf, highest); ++leaf) {
        TmsKernel::Cpuid(leaf, registers);
        text.append(reinterpret_cast<const char*>(registers), sizeof(registers));
    }
    Str brand;
    bool pendingBlank = false;
    for (const char c : std::string_view(text.c_str())) {
        if (c == ' ' || c == '\t' || c == '\n' || c == '\r') {
            pendingBlank = true;
            continue;
        }
        if (pendingBlank && !brand.IsEmpty()) brand += L' ';
        pendingBlank = false;
        brand += static_cast<wchar_t>(static_cast<unsigned char>(c));
    }
    return brand;
}

Str GetProcessorText(DWORD processorType) {
    if (processorType == 4000) return Resources::GetString(L"8eab383e-db50-40fa-809d-a0e10500e60d");
    if (processorType == 21064) return Resources::GetString(L"5fd98961-a42b-4e17-b3e9-008c10507b6b");

    const Str label = Resources::GetString(L"7f5fc97e-4500-410e-a606-2babcfb531ae");
    if (processorType == 386) return label + Resources::GetString(L"70340cd8-94ee-4469-bdab-43b5f4102b42");
    if (processorType == 486) return label + Resources::GetString(L"82ccdaef-09aa-4ca2-b7ed-bbaf29b45006");
    const Str brand = GetCpuBrandString();
    if (!brand.IsEmpty()) return label + brand;
    return label + Resources::GetString(processorType == 586 ? L"d053e29d-798c-4b1f-b06d-59d97ffffbca"
                                                             : L"55ff1679-d3c1-489f-a5b7-56a63567a76b");
}

Str GetDriveTypeText(UINT driveType) {
    static constexpr struct {
        UINT type;
        const wchar_t* text;
    } kinds[] = {{DRIVE_REMOTE, L"a1cbffec-1601-4271-a201-6532e2733392"},
                 {DRIVE_CDROM, L"c5fe349b-547d-4858-809c-12ef921a3782"},
                 {DRIVE_RAMDISK, L"099f27ba-9299-4cf5-bb53-390de73b9f55"}};
    if (driveType < DRIVE_REMOTE) return {};
    Str text;
    for (const auto& kind : kinds)
        if (kind.type >= driveType && text.IsEmpty()) text = Resources::GetString(kind.text);
    return text;
}

Str GetProgramFolder() {
    const Str program =
        ReadPath([](wchar_t* buffer) { return GetModuleFileNameW(nullptr, buffer, maxPath); });
    const size_t separator = TmsKernel::FindLastSeparator(program.AsView());
    if (separator == Str::npos) return {};
    const Str folder = program.Left(static_cast<int>(separator));
    const Str full =
        ReadPath([&](wchar_t* buffer) { return GetFullPathNameW(folder, maxPath, buffer, nullptr); });
    return ReadPath([&](wchar_t* buffer) { return GetLongPathNameW(full, buffer, maxPath); });
}

// Removes the folder and the extension from a path. If there is no folder, nothing is removed.
Str GetProfileName(const Str& path) {
    if (TmsKernel::FindLastSeparator(path.AsView()) == Str::npos) return path;
    const Str name = SystemIO::Path::GetFileName(path);
    const int dot = name.ReverseFind(L'.');
    return dot < 0 ? name : name.Left(dot);
}

unsigned GetDepthResource(int bits) {
    switch (bits) {
        case 1:
            return 17979;
        case 4:
            return 17980;
        case 8:
            return 17981;
        case 15:
        case 16:
            return 17982;
        case 24:
            return 17983;
        default:
            return 17994;
    }
}

constexpr const wchar_t* libraryPatterns[] = {L"*.dll", L"*.so*"};

// Follows links and returns the version behind ".so.": "1.2.13" for "libz.so.1.2.13". Returns a space if
// there is none.
Str GetVersion(const Str& path) {
    std::error_code error;
    const std::string file =
        std::filesystem::canonical(TmsKernel::NativePath(path.AsView()), error).filename();
    constexpr std::string_view ending = ".so.";
    const size_t at = file.find(ending);
    return at == std::string::npos ? Str(L" ") : Str(TmsKernel::FromUtf8(file.substr(at + ending.size())));
}

Str DescribeFile(const Str& path) {
    const SYSTEMTIME date = TmsUtils::DateTime::FileTimeToSystemTime(SystemIO::File::GetLastWriteTime(path));
    return Str::Format(Resources::GetString(L"ab4af6c1-e2d7-43c4-b3ba-577acba92540"),
                       SystemIO::Path::GetFileName(path), GetVersion(path), date.wMonth, date.wDay,
                       date.wYear, static_cast<DWORD>(SystemIO::File::GetSize(path)));
}

// Recognizes programs by the permission to execute them, since they need no extension on this system.
// Excludes libraries, which may have this permission too.
bool IsProgram(const Str& path) {
    const Str name = SystemIO::Path::GetFileName(path);
    return !SystemIO::File::IsHidden(path) && name.Find(L".so") < 0 && name.Find(L".dll") < 0 &&
           access(TmsKernel::NativePath(path.AsView()).c_str(), X_OK) == 0;
}

// Returns the loaded libraries: those of the system, or all others. Leaves out libraries in the program's
// folder, since CollectProgramFiles lists this folder anyway.
std::set<Str> GetLoadedLibraries(bool ofSystem) {
    const Str programs = SystemIO::Path::AddBackslash(INIGetProgramsDir());
    std::set<Str> libraries;
    std::ifstream areas("/proc/self/maps");
    for (std::string area; std::getline(areas, area);) {
        const size_t start = area.find('/');
        if (start == std::string::npos || area.find(".so", start) == std::string::npos) continue;
        const std::string file = area.substr(start);
        if ((file.starts_with("/usr/") || file.starts_with("/lib")) != ofSystem) continue;
        const Str path(TmsKernel::FromUtf8(file));
        if (SystemIO::Path::AddBackslash(SystemIO::Path::GetParentFolder(path)) != programs &&
            TmsKernel::GetFileInfo(path.AsView()))
            libraries.insert(path);
    }
    return libraries;
}

}  // namespace

template <class... A>
void WSysInfoDS::AddResourceLine(int category, unsigned resource, const A&... arguments) {
    AddLine(category, UTLLoadStringEx(resource, arguments...));
}

// System

void WSysInfoDS::CollectSystem() {
    if (const Str name = GetSystemName(); !name.IsEmpty()) AddResourceLine(System, 17997, name);
    SYSTEM_INFO system;
    GetSystemInfo(&system);
    AddLine(System, GetProcessorText(system.dwProcessorType));
    AddResourceLine(System, 17976, static_cast<ULONGLONG>(system.dwNumberOfProcessors));
    AddResourceLine(System, HasFloatingPointUnit() ? 17961 : 17962);

    MEMORYSTATUSEX memory;
    GlobalMemoryStatusEx(&memory);
    AddResourceLine(System, 17957, memory.ullTotalPhys >> 20);
    AddResourceLine(System, 17958, memory.ullAvailPhys >> 20);
    AddResourceLine(System, 17959, memory.ullTotalPageFile >> 20);
    AddResourceLine(System, 17960, memory.ullAvailPageFile >> 20);
    CollectDrives();

    AddResourceLine(System, 17964,
                    ReadPath([](wchar_t* buffer) { return GetWindowsDirectoryW(buffer, maxPath); }));
    AddResourceLine(System, 17965, ReadPath([](wchar_t* buffer) { return GetTempPathW(maxPath, buffer); }));
    wchar_t product[maxPath] = {};
    if (BOXIDGetBoxName(product, maxPath)) AddResourceLine(System, 17987, product);
    if (const Str folder = GetProgramFolder(); !folder.IsEmpty()) AddResourceLine(System, 17998, folder);
}

void WSysInfoDS::CollectDrives() {
    for (wchar_t letter = L'A'; letter <= L'Z'; ++letter) {
        const UINT driveType = GetDriveTypeW(Str(&letter, 1) + L":/");
        if (driveType < DRIVE_REMOVABLE) continue;
        ULONGLONG available = 0;
        if (GetDiskFreeSpaceExW(Str(&letter, 1) + L":\\", &available, nullptr, nullptr))
            AddResourceLine(System, 17963, letter, available >> 20, GetDriveTypeText(driveType));
    }
}

// Display

void WSysInfoDS::CollectDisplay() {
    static constexpr wchar_t separator[] = L"-----------";
    bool isFirst = true;
    DISPLAY_DEVICEW adapter, monitor;
    for (DWORD i = 0; EnumDisplayDevicesW(nullptr, i, &adapter, 0); ++i) {
        for (DWORD j = 0; EnumDisplayDevicesW(adapter.DeviceName, j, &monitor, 0); ++j) {
            if (!(monitor.StateFlags & DISPLAY_DEVICE_ATTACHED) ||
                adapter.StateFlags & DISPLAY_DEVICE_MIRRORING_DRIVER)
                continue;
            if (!std::exchange(isFirst, false)) {
                categoryLines[Display].push_back(separator);
                AddFields(Display, {separator, Str()});
            }
            AddMonitor(adapter.DeviceName, adapter.DeviceString, monitor.DeviceString);
        }
    }
}

void WSysInfoDS::AddMonitor(const Str& device, const Str& adapter, const Str& monitor) {
    AddResourceLine(Display, 18001, device);
    if (!adapter.IsEmpty()) AddResourceLine(Display, 17999, adapter);
    if (!monitor.IsEmpty()) AddResourceLine(Display, 18002, monitor);
    const HDC dc = CreateDCW(device, nullptr, nullptr, nullptr);
    if (!dc) return;

    const int driver = GetDeviceCaps(dc, DRIVERVERSION);
    AddResourceLine(Display, (driver >> 12 & 0xF) == 0 ? 17986 : 17995, driver >> 8 & 0xF, driver & 0xFF);
    AddResourceLine(Display, 17977, static_cast<ULONGLONG>(GetDeviceCaps(dc, HORZRES)));
    AddResourceLine(Display, 17978, static_cast<ULONGLONG>(GetDeviceCaps(dc, VERTRES)));
    AddResourceLine(Display, GetDepthResource(GetDeviceCaps(dc, BITSPIXEL) * GetDeviceCaps(dc, PLANES)));

    wchar_t path[260] = {};
    DWORD size = 260;
    GetICMProfileW(dc, &size, path);
    const Str profile = GetProfileName(path);
    if (!profile.IsEmpty()) OutputDebugStringW((profile + L"\r\n").c_str());
    AddResourceLine(Display, 18000, profile);
    DeleteDC(dc);
}

// Printers

void WSysInfoDS::CollectPrinters() {
    AddResourceLine(Printers, 17990);
    for (const DWORD kind : {PRINTER_ENUM_LOCAL, PRINTER_ENUM_CONNECTIONS})
        if (!AddPrinters(kind)) return;
}

bool WSysInfoDS::AddPrinters(unsigned kind) {
    DWORD size = 0, count = 0;
    EnumPrintersW(kind, nullptr, 2, nullptr, 0, &size, &count);
    if (size == 0) return true;
    std::vector<BYTE> buffer(size);
    if (!EnumPrintersW(kind, nullptr, 2, buffer.data(), size, &size, &count)) return true;

    for (const PRINTER_INFO_2W& printer :
         std::span(reinterpret_cast<const PRINTER_INFO_2W*>(buffer.data()), count)) {
        HANDLE handle = nullptr;
        if (!OpenPrinterW(printer.pPrinterName, &handle, nullptr)) return false;
        DWORD driverSize = 0;
        GetPrinterDriverW(handle, nullptr, 2, nullptr, 0, &driverSize);
        std::vector<BYTE> driver(driverSize);
        const bool hasDriver =
            driverSize > 0 && GetPrinterDriverW(handle, nullptr, 2, driver.data(), driverSize, &driverSize);
        ClosePrinter(handle);
        if (!hasDriver) continue;

        const Str path = reinterpret_cast<const DRIVER_INFO_2W*>(driver.data())->pDriverPath;
        const auto file = TmsKernel::GetFileInfo(path.AsView());
        if (!file) continue;
        const SYSTEMTIME date = TmsUtils::DateTime::FileTimeToSystemTime(file->lastWrite);
        const WORD version = printer.pDevMode ? printer.pDevMode->dmDriverVersion : 0;
        AddResourceLine(Printers, 17991, printer.pDriverName, GetProfileName(path), HIBYTE(version),
                        LOBYTE(version), date.wMonth, date.wDay, date.wYear, static_cast<DWORD>(file->size),
                        printer.pPortName);
    }
    return true;
}

// Files

void WSysInfoDS::CollectProgramFiles() {
    const UTL_WaitCursorObject wait;
    const Str folder = SystemIO::Path::AddBackslash(INIGetProgramsDir());
    AddResourceLine(ProgramFiles, 17988);
    for (const Str& path : SystemIO::File::Find(folder, L"*", false, false))
        if (IsProgram(path)) AddLine(ProgramFiles, DescribeFile(path));
    for (const wchar_t* pattern : libraryPatterns)
        for (const Str& line : FileVersion(folder, folder + pattern)) AddLine(ProgramFiles, line);
    for (const Str& path : GetLoadedLibraries(false)) AddLine(ProgramFiles, DescribeFile(path));
}

void WSysInfoDS::CollectSystemDlls() {
    const UTL_WaitCursorObject wait;
    AddLine(SystemDlls, Resources::GetString(L"6f5c71d8-3d17-4a0e-b371-074af29a250d"));
    for (const Str& path : GetLoadedLibraries(true)) AddLine(SystemDlls, DescribeFile(path));
}

std::vector<Str> WSysInfoDS::FileVersion(const Str& folder, const Str& pattern) {
    std::vector<Str> lines;
    for (const Str& found : SystemIO::File::Find(SystemIO::Path::GetParentFolder(pattern),
                                                 SystemIO::Path::GetFileName(pattern), false, false))
        if (!SystemIO::File::IsHidden(found))
            lines.push_back(
                DescribeFile(SystemIO::Path::Combine(folder, SystemIO::Path::GetFileName(found))));
    return lines;
}
