/*
 * Starts programs, opens documents and addresses, and answers questions about printers with
 * Windows-style functions. ShellExecuteW sorts its target: addresses and plain files go to the
 * display, executable files go to Spawn, which detaches them from this process. The printer
 * functions read their list through Printers; the handle that OpenPrinterW returns is a copy on
 * the heap, which ClosePrinter deletes. Two variables of the whole file, recordedCalls and
 * testPrinters, put a test's own data in place of the desktop and of the printers.
 */
#include "platform/kernel/shell.h"

#include "platform/display.h"
#include "platform/kernel/addresses.h"
#include "platform/kernel/files.h"
#include "platform/kernel/text.h"

#include <errno.h>
#include <fcntl.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <cstring>
#include <fstream>
#include <optional>

namespace {

using TmsKernel::Printer;
using TmsKernel::ToUtf8;

constexpr intptr_t started = 42;  // any number above 32 means success
constexpr intptr_t fileNotFound = 2;
constexpr intptr_t noAssociation = 31;

std::vector<TmsKernel::ShellCall>* recordedCalls = nullptr;

HINSTANCE MakeShellResult(intptr_t code) { return reinterpret_cast<HINSTANCE>(code); }

// substr shortens the count to what is there, so a text shorter than `start` compares as different
// and does not throw.
bool BeginsWithNoCase(std::wstring_view text, std::wstring_view start) {
    return TmsKernel::CompareNoCase(text.substr(0, start.size()), start) == 0;
}

bool IsAddress(std::wstring_view target) {
    return BeginsWithNoCase(target, L"http://") || BeginsWithNoCase(target, L"https://") ||
           BeginsWithNoCase(target, L"mailto:");
}

// Splits at blanks, except between double quotes.
std::vector<std::string> SplitParameters(const wchar_t* parameters) {
    // isOpen tells whether the last element still receives characters. A quote opens an element
    // even if nothing follows, so `a "" "b c"d` gives three elements: "a", an empty one and "b
    // cd".
    std::vector<std::string> result;
    bool isQuoted = false, isOpen = false;
    for (const char c : ToUtf8(parameters ? parameters : L"")) {
        if (c == '"') {
            isQuoted = !isQuoted;
        } else if (!isQuoted && (c == ' ' || c == '\t')) {
            isOpen = false;
            continue;
        }
        if (!isOpen) result.emplace_back();
        isOpen = true;
        if (c != '"') result.back() += c;
    }
    return result;
}

// Optional, because an empty list is also a valid setting: a system without printers.
std::optional<std::vector<Printer>> testPrinters;

// Finds the printers for which there is a file that describes the driver. The file is named after the
// printer.
std::vector<Printer> ReadPrinters() {
    const std::wstring folder = L"/etc/cups/ppd/";
    std::vector<Printer> printers;
    for (const TmsKernel::FolderEntry& entry : TmsKernel::ListFolder(folder, L"*.ppd")) {
        Printer printer;
        // Cuts the four characters of ".ppd": "Office.ppd" becomes "Office". The driver keeps this
        // name if no usable NickName line follows.
        printer.name = printer.driverName = entry.name.substr(0, entry.name.size() - 4);
        printer.driverPath = folder + entry.name;
        std::ifstream description(ToUtf8(printer.driverPath));
        for (std::string line; std::getline(description, line);) {
            // The name lies between the first and the last quote of the line. The two positions
            // are equal if there is one quote, or none, when both are npos.
            const size_t start = line.find('"'), end = line.rfind('"');
            if (!line.starts_with("*NickName:") || start == end) continue;
            printer.driverName = TmsKernel::FromUtf8(line.substr(start + 1, end - start - 1));
            break;
        }
        printers.push_back(std::move(printer));
    }
    return printers;
}

const std::vector<Printer>& Printers() {
    // Never freed, so the list stays usable while static objects are destroyed at exit. Without
    // test printers, each call reads the folder again and overwrites the list, so references to
    // its elements must not be kept across calls.
    static std::vector<Printer>& known = *new std::vector<Printer>;
    if (testPrinters) return *testPrinters;
    return known = ReadPrinters();
}

// Writes texts and other data into a buffer, behind the records that point to them. The caller writes the
// records. Data that does not fit is not written, but counted by Needed.
class RecordDataWriter {
public:
    RecordDataWriter(void* target, DWORD size, size_t recordBytes)
        : buffer(static_cast<char*>(target)), room(size), used(recordBytes) {}

    const wchar_t* AddText(const std::wstring& text) {
        return static_cast<const wchar_t*>(Add(text.c_str(), (text.size() + 1) * sizeof(wchar_t)));
    }
    const void* Add(const void* data, size_t size) {
        const size_t start = used;
        // Rounds up to a multiple of 8 to keep the next item aligned: 12 bytes take 16. The sum
        // also grows when nothing is written, so one pass gives the full size.
        used += (size + 7) / 8 * 8;
        return Fits() ? std::memcpy(buffer + start, data, size) : nullptr;
    }
    // Stays false after the first item that did not fit, since `used` only grows. One check at the
    // end therefore covers all pointers that were handed out.
    bool Fits() const { return buffer && used <= room; }
    DWORD Needed() const { return static_cast<DWORD>(used); }

private:
    char* buffer;
    size_t room, used;
};

}  // namespace

bool TmsKernel::Spawn(std::vector<std::string> arguments, const std::string& folder, int input) {
    // Built before the fork, because the child must not allocate memory: another thread may have
    // held the allocator's lock. The pointers lead into `arguments`, which lives until the return.
    std::vector<char*> list;
    for (std::string& argument : arguments) list.push_back(argument.data());
    list.push_back(nullptr);

    int failure[2];  // a pipe: a successful start closes it, a failed one writes a byte
    if (pipe2(failure, O_CLOEXEC) != 0) return false;
    const pid_t child = fork();
    if (child == 0) {
        // The child only makes calls that are safe after a fork of a program with threads.
        setsid();
        // The process between exits at once, so the program loses its parent here and never
        // becomes a zombie of this process. If this second fork fails, its result is -1 and
        // control runs on to the failure byte.
        const pid_t program = fork();
        if (program > 0) _exit(0);
        // Copies made by dup2 do not inherit O_CLOEXEC, so the three standard streams stay open in
        // the new program.
        if (input >= 0) {
            dup2(input, STDIN_FILENO);
            const int nowhere = open("/dev/null", O_WRONLY | O_CLOEXEC);
            for (const int output : {STDOUT_FILENO, STDERR_FILENO}) dup2(nowhere, output);
        }
        if (program == 0 && (folder.empty() || chdir(folder.c_str()) == 0)) {
            // Only marks the descriptors for closing at the exec. Closing them now would also
            // close the pipe that must report a failed execvp.
            close_range(3, ~0U, CLOSE_RANGE_CLOEXEC);
            execvp(list[0], list.data());
        }
        // Reached only if the program was not started, since a successful execvp does not return.
        [[maybe_unused]] const ssize_t written = write(failure[1], "x", 1);
        _exit(127);
    }
    // The parent must give up its own writing end, or the read below would never meet the end of
    // the pipe. A read of 0 bytes then means success, and 1 byte means failure.
    close(failure[1]);
    char byte;
    // Repeats calls that a signal has interrupted: the program may have a handler for the end of a child.
    const bool isStarted = child > 0 && TEMP_FAILURE_RETRY(read(failure[0], &byte, 1)) == 0;
    close(failure[0]);
    // Collects the process between, not the program, so this does not wait until the program ends.
    if (child > 0) TEMP_FAILURE_RETRY(waitpid(child, nullptr, 0));
    return isStarted;
}

HINSTANCE ShellExecuteW(HWND, const wchar_t* verb, const wchar_t* target, const wchar_t* parameters,
                        const wchar_t* folder, int show) {
    const std::wstring_view action = verb ? verb : L"";
    if (!target || !*target) return MakeShellResult(fileNotFound);
    if (!action.empty() && TmsKernel::CompareNoCase(action, L"open") != 0)
        return MakeShellResult(noAssociation);
    // Comes after the checks of target and verb, so calls that these refuse are not recorded.
    if (recordedCalls) {
        recordedCalls->push_back(
            {std::wstring(action), target, parameters ? parameters : L"", folder ? folder : L"", show});
        // msinfo32.exe does not exist on this system, so it is reported as missing.
        return MakeShellResult(TmsKernel::CompareNoCase(target, L"msinfo32.exe") == 0 ? fileNotFound
                                                                                      : started);
    }
    IDisplay& desktop = IDisplay::Get();
    if (IsAddress(target))
        return MakeShellResult(desktop.OpenTarget(ToUtf8(target)) ? started : noAssociation);

    std::wstring path =
        BeginsWithNoCase(target, L"file://") ? TmsKernel::PathFromFileAddress(ToUtf8(target)) : target;
    // A relative target starts at `folder`: "SH" with "\bin" becomes "\bin/SH".
    if (folder && *folder && !TmsKernel::IsSeparator(path[0])) path = std::wstring(folder) + L'/' + path;
    // Passes the full path, so that a name that begins with "-" is not taken for an option.
    wchar_t full[4096];
    const DWORD length = GetFullPathNameW(path.c_str(), 4096, full, nullptr);
    // If the buffer is too small, the result is the size needed, so a large value also means
    // failure.
    if (length == 0 || length >= 4096) return MakeShellResult(fileNotFound);
    const std::string file = TmsKernel::NativePath(full);
    struct stat status;
    if (stat(file.c_str(), &status) != 0) return MakeShellResult(fileNotFound);

    // Folders usually have the execute permission too, so only regular files count as programs.
    const bool isProgram = S_ISREG(status.st_mode) && access(file.c_str(), X_OK) == 0;
    if (!isProgram || desktop.IsHeadless())
        return MakeShellResult(desktop.OpenTarget(file) ? started : noAssociation);
    std::vector<std::string> arguments = SplitParameters(parameters);
    // execvp takes the first element both as the file to run and as the program's argument 0.
    arguments.insert(arguments.begin(), file);
    const std::string startFolder = TmsKernel::NativePath(folder ? folder : L"");
    return MakeShellResult(TmsKernel::Spawn(std::move(arguments), startFolder) ? started : noAssociation);
}

BOOL EnumPrintersW(DWORD kinds, const wchar_t*, DWORD level, void* buffer, DWORD size, DWORD* needed,
                   DWORD* count) {
    if (level != 2 || !needed || !count) return FALSE;
    std::vector<Printer> printers = Printers();
    // `kinds` is a set of bits: 2 keeps local printers only, 6 keeps connections as well.
    std::erase_if(printers, [&](const Printer& printer) { return !(printer.kind & kinds); });

    // Leaves room for all records at the front. They are collected in a vector first, because the
    // buffer may be null or too small.
    RecordDataWriter writer(buffer, size, printers.size() * sizeof(PRINTER_INFO_2W));
    std::vector<PRINTER_INFO_2W> records;
    for (const Printer& printer : printers) {
        const DEVMODEW mode{printer.driverVersion};
        records.push_back({writer.AddText(printer.name), writer.AddText(printer.driverName),
                           writer.AddText(printer.port),
                           static_cast<const DEVMODEW*>(writer.Add(&mode, sizeof mode))});
    }
    *needed = writer.Needed();
    *count = 0;
    // Must precede the check of the buffer: with no printers nothing is needed, and even a call
    // without a buffer succeeds.
    if (records.empty()) return TRUE;
    if (!writer.Fits()) return FALSE;
    std::memcpy(buffer, records.data(), records.size() * sizeof records[0]);
    *count = static_cast<DWORD>(records.size());
    return TRUE;
}

BOOL OpenPrinterW(const wchar_t* name, HANDLE* printer, const void*) {
    *printer = nullptr;
    for (const Printer& known : Printers()) {
        // The handle gets its own copy, because the list is overwritten when the printers are read
        // again.
        if (name && known.name == name) *printer = new Printer(known);
    }
    return *printer != nullptr;
}

BOOL GetPrinterDriverW(HANDLE printer, const wchar_t*, DWORD level, void* buffer, DWORD size, DWORD* needed) {
    if (!printer || level != 2 || !needed) return FALSE;
    const Printer& known = *static_cast<const Printer*>(printer);
    RecordDataWriter writer(buffer, size, sizeof(DRIVER_INFO_2W));
    const DRIVER_INFO_2W record{writer.AddText(known.driverName), writer.AddText(known.driverPath)};
    *needed = writer.Needed();
    if (!writer.Fits()) return FALSE;
    std::memcpy(buffer, &record, sizeof record);
    return TRUE;
}

BOOL ClosePrinter(HANDLE printer) {
    // Deleting null does nothing, so a null handle only gives FALSE.
    delete static_cast<Printer*>(printer);
    return printer != nullptr;
}

namespace TmsKernel {

// The list still belongs to the caller and must live until another call replaces it or passes
// null.
void RecordShellCalls(std::vector<ShellCall>* calls) { recordedCalls = calls; }
void SetPrinters(std::vector<Printer> printers) { testPrinters = std::move(printers); }

}  // namespace TmsKernel
