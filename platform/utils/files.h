#pragma once
// Streams, paths, files, threads, libraries, and a few functions of the system.

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "platform/kernel/files.h"
#include "platform/mfc/values.h"
#include "platform/utils/lifetime.h"
#include "platform/utils/string.h"

namespace TmsUtils {

// A reference-counted stream; copies share the position. An empty stream reads nothing.
class Stream {
public:
    class Source {
    public:
        virtual ~Source() = default;
        virtual size_t Read(void* buffer, size_t size) = 0;
        virtual size_t Write(const void* buffer, size_t size) = 0;
        virtual bool Seek(uint64_t position) = 0;
        virtual uint64_t GetSize() = 0;
    };

    Stream() = default;
    explicit Stream(std::shared_ptr<Source> source) : source(std::move(source)) {}
    static Stream FromMemory(std::string bytes);

    bool IsEmpty() const { return !source; }
    size_t Read(void* buffer, size_t size) { return source ? source->Read(buffer, size) : 0; }
    size_t Write(const void* buffer, size_t size) { return source ? source->Write(buffer, size) : 0; }
    bool Seek(uint64_t position) { return source && source->Seek(position); }
    uint64_t GetSize() const { return source ? source->GetSize() : 0; }
    std::string ReadAll();  // reads from the present position to the end

private:
    std::shared_ptr<Source> source;
};

namespace FileStream {
Stream OpenForRead(const TmsStringT<wchar_t>& path);  // returns an empty stream if it cannot be opened
Stream Create(const TmsStringT<wchar_t>& path);       // for reading and writing; deletes the former content
}  // namespace FileStream

struct NamedStream {
    TmsStringT<wchar_t> name;
    std::optional<TmsStringT<wchar_t>> path;
    Stream stream;
};

namespace System {
unsigned GetDoubleClickTime();
CRect GetWorkAreaSizeWithoutTaskBarAndToolbarRectPixels();
}  // namespace System

namespace AppUtils {
inline bool CanLoadBinariesOutsideInstallFolder() { return true; }
inline bool IsSandboxedApp() { return false; }
}  // namespace AppUtils

namespace ShellUtils {
// Returns more than 32 on success.
intptr_t ExecuteW(HWND window, const wchar_t* verb, const wchar_t* target, const wchar_t* parameters,
                  const wchar_t* folder, int show);
}  // namespace ShellUtils

namespace DateTime {
SYSTEMTIME FileTimeToSystemTime(const FILETIME& time);
}

// Starts a separate thread. Its handle can be waited for and closed.
namespace TmsThread {
HANDLE Create(std::function<unsigned()> function);
}

// Loads a module when `Load` is called, and unloads it in the destructor.
class TmsLibrary {
public:
    explicit TmsLibrary(const wchar_t* name) : name(name) {}
    ~TmsLibrary() { Unload(); }
    TmsLibrary(const TmsLibrary&) = delete;
    TmsLibrary& operator=(const TmsLibrary&) = delete;

    bool Load();
    void Unload();
    bool IsLoaded() const { return module != nullptr; }
    void (*GetEntryPoint(const char* function) const)();

private:
    TmsStringT<wchar_t> name;
    HMODULE module = nullptr;
};

// Finds a function in a module. Either may be missing.
class DynAPIMgr {
public:
    static DynAPIMgr& GetInst();
    void (*GetFunction(const wchar_t* module, const char* function))();  // null: not found
};

}  // namespace TmsUtils

namespace SystemIO {

using Str = TmsStringT<wchar_t>;

namespace Path {
Str AddBackslash(const Str& path);  // adds nothing if the path is empty or ends with a separator
Str Combine(const Str& folder, const Str& name);
Str Combine(const Str& folder, const Str& name, const Str& extension);
Str Append(const Str& path, const Str& part);
bool HasExtension(const Str& path, const Str& extension);  // extension: such as ".xslt"; ignores case
Str GetFolderName(const Str& path);                        // the path before its last separator
Str GetParentFolder(const Str& path);
Str GetFileName(const Str& path);
}  // namespace Path

namespace File {
bool Exists(const Str& path);
std::vector<Str> Find(const Str& folder, const Str& pattern, bool recursive, bool folders);
bool IsHidden(const Str& path);
FILETIME GetLastWriteTime(const Str& path);
uint64_t GetSize(const Str& path);
}  // namespace File

namespace URL {
Str FromFilePath(const Str& path);
bool IsWebAddress(const Str& address);  // http or https; ignores case
Str Unescape(const Str& address);
}  // namespace URL

namespace Bookmark {
inline bool RequireUserPermissionToFileSystem() { return false; }
inline void StopAccessAllBookmark() {}
}  // namespace Bookmark

}  // namespace SystemIO
