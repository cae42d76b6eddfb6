/*
 * Implements streams over memory or files, threads with waitable handles, module loading, and
 * helpers for paths, files and URLs. A `Stream` passes its calls to a shared source, which holds
 * the position. The path functions work on text alone, while the file functions ask the kernel
 * layer about the disk. The URL functions convert to UTF-8 first, because percent escapes stand
 * for bytes and not for characters.
 */
#include "platform/utils/files.h"

#include <condition_variable>
#include <cstring>
#include <thread>

#include "platform/kernel/modules.h"
#include "platform/kernel/process.h"
#include "platform/kernel/shell.h"
#include "platform/kernel/text.h"
#include "platform/windows/desktop.h"
#include "platform/windows/input.h"

using SystemIO::Str;

namespace TmsUtils {
namespace {

// Keeps `position` at or below `bytes.size()`: `Seek` refuses anything beyond the end, and `Write`
// enlarges the buffer before it advances. Without this rule, the unsigned subtraction in `Read`
// would wrap around and allow a read past the buffer.
class MemorySource : public Stream::Source {
public:
    explicit MemorySource(std::string bytes) : bytes(std::move(bytes)) {}

    size_t Read(void* buffer, size_t size) override {
        size = std::min(size, bytes.size() - position);
        std::memcpy(buffer, bytes.data() + position, size);
        position += size;
        return size;
    }
    size_t Write(const void* buffer, size_t size) override {
        // Overwrites first and grows only by what is missing: with 5 bytes and position 3, writing
        // 4 bytes resizes to 7, replaces two bytes and adds two.
        if (position + size > bytes.size()) bytes.resize(position + size);
        std::memcpy(bytes.data() + position, buffer, size);
        position += size;
        return size;
    }
    bool Seek(uint64_t newPosition) override {
        if (newPosition > bytes.size()) return false;
        position = newPosition;
        return true;
    }
    uint64_t GetSize() override { return bytes.size(); }

private:
    std::string bytes;
    size_t position = 0;
};

// Owns the open file and closes it when the last stream that shares this source is gone.
class FileSource : public Stream::Source {
public:
    explicit FileSource(std::FILE* file) : file(file) {}
    ~FileSource() override { std::fclose(file); }

    size_t Read(void* buffer, size_t size) override { return std::fread(buffer, 1, size, file); }
    size_t Write(const void* buffer, size_t size) override { return std::fwrite(buffer, 1, size, file); }
    bool Seek(uint64_t position) override {
        return std::fseek(file, static_cast<long>(position), SEEK_SET) == 0;
    }
    // Measures by seeking to the end, then restores the position, so that a caller can ask for the
    // size between two reads.
    uint64_t GetSize() override {
        const long position = std::ftell(file);
        std::fseek(file, 0, SEEK_END);
        const long size = std::ftell(file);
        std::fseek(file, position, SEEK_SET);
        return size < 0 ? 0 : static_cast<uint64_t>(size);
    }

private:
    std::FILE* file;
};

// Wraps the file only if it could be opened, so a `FileSource` made here never holds null.
Stream Open(const Str& path, const char* mode) {
    std::FILE* const file = TmsKernel::OpenFile(path.AsView(), mode);
    return file ? Stream(std::make_shared<FileSource>(file)) : Stream();
}

}  // namespace

Stream Stream::FromMemory(std::string bytes) {
    return Stream(std::make_shared<MemorySource>(std::move(bytes)));
}

std::string Stream::ReadAll() {
    std::string bytes;
    char part[16384];
    while (const size_t count = Read(part, sizeof part)) bytes.append(part, count);
    return bytes;
}

Stream FileStream::OpenForRead(const Str& path) {
    // Folders are refused explicitly, since POSIX systems can let a folder be opened for reading.
    const auto info = TmsKernel::GetFileInfo(path.AsView());
    return info && !info->isFolder ? Open(path, "rb") : Stream();
}
Stream FileStream::Create(const Str& path) { return Open(path, "w+b"); }

// The leading `::` selects the system function; without it, this function would call itself.
unsigned System::GetDoubleClickTime() { return ::GetDoubleClickTime(); }
CRect System::GetWorkAreaSizeWithoutTaskBarAndToolbarRectPixels() {
    CRect area;
    SystemParametersInfoW(SPI_GETWORKAREA, 0, &area, 0);
    return area;
}

intptr_t ShellUtils::ExecuteW(HWND window, const wchar_t* verb, const wchar_t* target,
                              const wchar_t* parameters, const wchar_t* folder, int show) {
    return reinterpret_cast<intptr_t>(ShellExecuteW(window, verb, target, parameters, folder, show));
}

SYSTEMTIME DateTime::FileTimeToSystemTime(const FILETIME& time) {
    SYSTEMTIME result;
    ::FileTimeToSystemTime(&time, &result);
    return result;
}

namespace {

// The thread is detached and shares `state` with this object. The object can therefore be
// destroyed while the function still runs, and the mutex and condition live until both sides have
// released them. The function's result is discarded.
class Thread : public TmsKernel::KernelObject {
public:
    explicit Thread(std::function<unsigned()> function) {
        std::thread([function = std::move(function), state = state] {
            function();
            // `done` changes under the mutex, so a waiter cannot miss the notification between its
            // check and its sleep.
            const std::lock_guard lock(state->mutex);
            state->done = true;
            state->ended.notify_all();
        }).detach();
    }
    // The predicate covers a thread that ended before the wait began, as well as spurious
    // wake-ups. A timeout of 0 just polls the state.
    DWORD Wait(DWORD milliseconds) override {
        std::unique_lock lock(state->mutex);
        const auto isDone = [&] { return state->done; };
        if (milliseconds == INFINITE)
            state->ended.wait(lock, isDone);
        else
            state->ended.wait_for(lock, std::chrono::milliseconds(milliseconds), isDone);
        return state->done ? WAIT_OBJECT_0 : WAIT_TIMEOUT;
    }

private:
    struct State {
        std::mutex mutex;
        std::condition_variable ended;
        bool done = false;
    };
    std::shared_ptr<State> state = std::make_shared<State>();
};

}  // namespace

HANDLE TmsThread::Create(std::function<unsigned()> function) {
    return TmsKernel::MakeHandle(std::make_unique<Thread>(std::move(function)));
}

bool TmsLibrary::Load() {
    // Repeated calls load the module once, so that a single `Unload` balances them.
    if (!module) module = LoadLibraryW(name.c_str());
    return module;
}
void TmsLibrary::Unload() {
    // Sets `module` to null, which makes a further `Unload`, such as the one in the destructor, do
    // nothing.
    if (module) FreeLibrary(std::exchange(module, nullptr));
}
void (*TmsLibrary::GetEntryPoint(const char* function) const)() {
    return module ? GetProcAddress(module, function) : nullptr;
}

DynAPIMgr& DynAPIMgr::GetInst() {
    static DynAPIMgr manager;
    return manager;
}
void (*DynAPIMgr::GetFunction(const wchar_t* module, const char* function))() {
    // The module is not released here, so the returned address stays usable after the call.
    const HMODULE loaded = LoadLibraryW(module);
    return loaded ? GetProcAddress(loaded, function) : nullptr;
}

}  // namespace TmsUtils

namespace SystemIO {
namespace Path {

Str AddBackslash(const Str& path) {
    return path.IsEmpty() || TmsKernel::IsSeparator(path.GetAt(path.GetLength() - 1)) ? path : path + L'\\';
}

// Puts one separator between the parts: "a\" and "\b" give "a\b". An empty folder returns the name
// unchanged, including a leading separator.
Str Combine(const Str& folder, const Str& name) {
    if (folder.IsEmpty()) return name;
    return AddBackslash(folder) +
           (!name.IsEmpty() && TmsKernel::IsSeparator(name.GetAt(0)) ? name.Mid(1) : name);
}
// Adds the point itself, so the extension is passed without one, unlike in `HasExtension`.
Str Combine(const Str& folder, const Str& name, const Str& extension) {
    return Combine(folder, name) + L'.' + extension;
}
Str Append(const Str& path, const Str& part) { return Combine(path, part); }

bool HasExtension(const Str& path, const Str& extension) {
    // The path must be longer than the extension, so a file named just ".xslt" does not count as
    // having it.
    return path.GetLength() > extension.GetLength() &&
           EqualsNoCase(path.Right(extension.GetLength()), extension);
}

// Returns -1 if there is no separator. `GetFileName` then starts at 0 and returns the whole path,
// and `GetFolderName` returns an empty text.
static int LastSeparator(const Str& path) {
    const size_t found = TmsKernel::FindLastSeparator(path.AsView());
    return found == Str::npos ? -1 : static_cast<int>(found);
}
Str GetFolderName(const Str& path) { return path.Left(std::max(0, LastSeparator(path))); }
Str GetParentFolder(const Str& path) { return GetFolderName(path); }
Str GetFileName(const Str& path) { return path.Mid(LastSeparator(path) + 1); }

}  // namespace Path

namespace File {

bool Exists(const Str& path) { return TmsKernel::GetFileInfo(path.AsView()).has_value(); }

// Returns either folders or files, depending on `folders`, with paths that start with the given
// folder. A matching folder comes before its contents.
std::vector<Str> Find(const Str& folder, const Str& pattern, bool recursive, bool folders) {
    std::vector<Str> found;
    // Lists everything and applies the pattern later, so that the search also descends into
    // folders whose own names do not match.
    for (const auto& entry : TmsKernel::ListFolder(folder.AsView(), L"*")) {
        // Following these two entries would make the recursion endless.
        if (entry.name == L"." || entry.name == L"..") continue;
        const Str path = Path::Combine(folder, Str(entry.name));
        if (entry.isFolder == folders && TmsKernel::MatchesPattern(entry.name, pattern.AsView()))
            found.push_back(path);
        if (!recursive || !entry.isFolder) continue;
        const auto below = Find(path, pattern, true, folders);
        found.insert(found.end(), below.begin(), below.end());
    }
    return found;
}

bool IsHidden(const Str& path) { return Path::GetFileName(path).BeginsWith(L"."); }
FILETIME GetLastWriteTime(const Str& path) {
    const auto info = TmsKernel::GetFileInfo(path.AsView());
    return info ? info->lastWrite : FILETIME();
}
// Returns 0 for a missing file too, so use `Exists` to tell it from an empty one.
uint64_t GetSize(const Str& path) {
    const auto info = TmsKernel::GetFileInfo(path.AsView());
    return info ? info->size : 0;
}

}  // namespace File

namespace URL {

Str FromFilePath(const Str& path) {
    std::string address = "file://";
    const std::string bytes = TmsPlatform::ToUtf8(path.AsView());
    if (bytes.empty() || !TmsKernel::IsSeparator(path.GetAt(0))) address += '/';
    for (const char c : bytes) {
        const auto byte = static_cast<unsigned char>(c);
        const bool plain = std::isalnum(byte) || std::strchr("/-_.~!$&'()*+,;=:@", c);
        if (c == '\\')
            address += '/';
        else if (plain && c)
            address += c;
        else
            address += {'%', "0123456789ABCDEF"[byte >> 4], "0123456789ABCDEF"[byte & 15]};
    }
    return TmsPlatform::FromUtf8(address);
}

bool IsWebAddress(const Str& address) {
    return EqualsNoCase(address.Left(7), L"http://") || EqualsNoCase(address.Left(8), L"https://");
}

// Collects bytes before decoding UTF-8, because one character may span several escapes: "%C3%A9"
// becomes a single letter. Malformed or truncated escapes, such as "%zz" or a final "%4", are kept
// as they are.
Str Unescape(const Str& address) {
    const auto digit = [](char c) {
        return c >= '0' && c <= '9' ? c - '0' : (c | 32) >= 'a' && (c | 32) <= 'f' ? (c | 32) - 'a' + 10 : -1;
    };
    const std::string escaped = TmsPlatform::ToUtf8(address.AsView());
    std::string bytes;
    for (size_t i = 0; i < escaped.size(); ++i) {
        const int high = escaped[i] == '%' && i + 2 < escaped.size() ? digit(escaped[i + 1]) : -1;
        const int low = high >= 0 ? digit(escaped[i + 2]) : -1;
        // Skips the two digits only after both proved valid. For "%41", `high` is 4 and `low` is
        // 1, which gives 0x41, the letter A.
        if (low >= 0) i += 2;
        bytes += low >= 0 ? static_cast<char>(high << 4 | low) : escaped[i];
    }
    return TmsPlatform::FromUtf8(bytes);
}

}  // namespace URL
}  // namespace SystemIO
