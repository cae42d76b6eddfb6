/*
 * Answers the registry calls from two trees: the user's, which a separately loaded store keeps in
 * a file, and the machine's, which is held in memory and refuses writes. A call that reads or
 * writes locks the one mutex, has Registry::Find turn the handle into a path with access rights,
 * and picks the tree by the hive at the front of the path. An open key is nothing but this path
 * and its rights, so it outlives a change of the file. The machine tree is brought up to date when
 * HKEY_LOCAL_MACHINE itself is passed.
 */
#include "platform/kernel/registry.h"

#include "platform/kernel/delete-value.h"
#include "platform/kernel/files.h"
#include "platform/kernel/machine-part.h"
#include "platform/kernel/modules.h"
#include "platform/kernel/process.h"
#include "platform/kernel/registry-store.h"
#include "platform/kernel/text.h"

#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <fstream>
#include <mutex>
#include <optional>
#include <string>
#include <unordered_map>
#include <utility>

struct HKEY__ {};

namespace TmsKernel::Detail {
HKEY__ currentUserHive, localMachineHive;
}

namespace {

using TmsKernel::FromUtf8;
using TmsKernel::ToUtf8;

// KEY_ALL_ACCESS (0xF003F) contains this bit and KEY_READ (0x20019) does not, so one test tells
// who may write values.
constexpr REGSAM writeAccess = 0x2;  // the bit of KEY_SET_VALUE

// The paths of keys begin with the hive: "HKEY_CURRENT_USER\Software\...".

using TmsKernel::FoldPath;
using Value = TmsKernel::RegistryValue;

// The user's part of the registry. It is stored in a file, which a separate library reads and writes. This
// library is loaded only to write, or to read if the file exists.
class Store {
public:
    void SetFile(std::string newPath) {
        path = std::move(newPath);
        if (file) file->SetFile(GetPath());
    }
    bool HasKey(const std::string& path) {
        if (IsMissing()) return path.find('\\') == std::string::npos;  // without a file, only the hives exist
        return Load() && file->HasKey(path);
    }
    // Creates the key and all keys above it. Returns whether it is new; nullopt: the store cannot be written.
    std::optional<bool> CreateKey(const std::string& path) {
        const std::optional<bool> created = Load() ? file->CreateKey(path) : std::nullopt;
        LogIfFailed(created.has_value());
        return created;
    }
    template <class NameOrIndex>
    std::optional<Value> GetValue(const std::string& path, const NameOrIndex& which) {
        // A missing file ends the read before Load, so a program that only reads does not load the
        // library for nothing.
        return !IsMissing() && Load() ? file->GetValue(path, which) : std::nullopt;
    }
    bool SetValue(const std::string& path, const Value& value) {
        return LogIfFailed(Load() && file->SetValue(path, value));
    }
    bool DeleteValue(const std::string& path, const std::string& name) {
        return LogIfFailed(Load() && file->DeleteValue(path, name));
    }
    std::optional<std::string> GetSubKey(const std::string& path, DWORD index) {
        return !IsMissing() && Load() ? file->GetSubKey(path, index) : std::nullopt;
    }

private:
    std::string GetPath() const {
        return path.empty() ? TmsKernel::NativePath(TmsKernel::GetProfileRoot()) + "registry.db" : path;
    }
    // Whether the user's file does not exist. Reading must not create it.
    bool IsMissing() const {
        // errno counts only after access has failed. An error other than ENOENT, such as a folder
        // that may not be searched, does not mean missing, so the store is asked.
        return file ? !file->Exists() : access(GetPath().c_str(), F_OK) != 0 && errno == ENOENT;
    }
    // Logs that settings cannot be saved, but only for the first of several failures in a row. Returns
    // `isWritten`.
    bool LogIfFailed(bool isWritten) {
        // The exchange stores this result and yields the previous one, so only a change from
        // success to failure is logged: true, false, false, true, false gives two messages.
        if (std::exchange(isWritable, isWritten) && !isWritten)
            OutputDebugStringW((L"The settings cannot be saved in " + FromUtf8(GetPath()) + L"\n").c_str());
        return isWritten;
    }
    bool Load() {
        // The first call sets hasTried, so a library that could not be loaded is not looked for
        // again, and later calls fail at once.
        if (file || std::exchange(hasTried, true)) return file != nullptr;
        const auto open = reinterpret_cast<TmsKernel::IRegistryStore* (*)()>(
            TmsKernel::LoadPart(TmsKernel::kRegistryPart, "OpenRegistryStore"));
        if (open) file = open();
        if (file) file->SetFile(GetPath());
        return file != nullptr;
    }

    std::string path;  // empty: the user's own file
    // Null until Load has succeeded. It is not deleted here: the interface's destructor is
    // protected.
    TmsKernel::IRegistryStore* file = nullptr;
    bool hasTried = false;
    bool isWritable = true;
};

constexpr char kMachine[] = "HKEY_LOCAL_MACHINE";

// Appends `subKey` to `path`. Leaves out empty parts, such as between two backslashes.
std::string Join(std::string path, const std::string& subKey) {
    // Each pass takes the part up to the next backslash or the end. For "\Software\\App\", the
    // parts are "", "Software", "" and "App", and the hive HKEY_CURRENT_USER becomes
    // "HKEY_CURRENT_USER\Software\App".
    for (size_t start = 0; start < subKey.size();) {
        const size_t end = std::min(subKey.find('\\', start), subKey.size());
        if (end > start) path.append("\\").append(subKey, start, end - start);
        start = end + 1;
    }
    return path;
}
std::string Join(const std::string& path, const wchar_t* subKey) {
    return Join(path, ToUtf8(subKey ? subKey : L""));
}

struct OpenKey {
    std::string path;
    REGSAM access = 0;
};

// All registry state of this process. The methods do not lock, so their caller must hold `mutex`.
struct Registry {
    std::mutex mutex;
    Store store;
    std::unordered_map<HKEY, OpenKey> keys;
    uintptr_t lastKey = 0x1000;  // number of the last handle; handles are never reused
    TmsKernel::RegistryTree machine;
    // The MachineFiles::state when `machine` was last read, to notice when the installation's files change.
    std::optional<std::string> machineState;

    std::optional<OpenKey> Find(HKEY key) {
        if (key == HKEY_CURRENT_USER) return OpenKey{"HKEY_CURRENT_USER", KEY_ALL_ACCESS};
        if (key == HKEY_LOCAL_MACHINE) {
            // The only place that refreshes the machine tree. Keys opened below the hive see
            // changed files only after some call has passed HKEY_LOCAL_MACHINE itself.
            ReadMachinePart();
            return OpenKey{"HKEY_LOCAL_MACHINE", KEY_READ};
        }
        const auto found = keys.find(key);
        return found == keys.end() ? std::nullopt : std::optional(found->second);
    }

    HKEY Add(std::string path, REGSAM access) {
        // The first handle is 0x1004, the next 0x1008. As no number comes twice, a closed handle
        // is not found instead of reaching another key.
        const auto key = reinterpret_cast<HKEY>(lastKey += 4);
        keys.emplace(key, OpenKey{std::move(path), access});
        return key;
    }

    // An exact comparison is enough, whatever letter case the caller uses, because the hive at the
    // front of a path comes from Find.
    static bool IsMachine(const std::string& path) { return path.starts_with(kMachine); }
    bool HasKey(const std::string& path) {
        return IsMachine(path) ? machine.Find(path) != nullptr : store.HasKey(path);
    }
    std::optional<Value> GetValue(const std::string& path, const std::string& name) {
        if (!IsMachine(path)) return store.GetValue(path, name);
        // Both pointers lead into `machine`, which ReadMachinePart may replace later, so the value
        // is copied out.
        const auto* const key = machine.Find(path);
        const Value* const value = key ? key->Find(name) : nullptr;
        return value ? std::optional(*value) : std::nullopt;
    }
    std::optional<Value> GetValue(const std::string& path, DWORD index) {
        if (!IsMachine(path)) return store.GetValue(path, index);
        const auto* const key = machine.Find(path);
        return key && index < key->values.size() ? std::optional(key->values[index]) : std::nullopt;
    }
    std::optional<std::string> GetSubKey(const std::string& path, DWORD index) {
        if (!IsMachine(path)) return store.GetSubKey(path, index);
        const auto* const key = machine.Find(path);
        return key && index < key->subKeys.size() ? std::optional(key->subKeys[index]) : std::nullopt;
    }

private:
    void ReadMachinePart();
    void ImportFromStore(const std::string& path);
    void AddMachineFacts();
};

// Reads the machine part if that was not done yet, or if the installation's files have changed since.
void Registry::ReadMachinePart() {
    const TmsKernel::MachineFiles files = TmsKernel::FindMachineFiles();
    // An empty machineState equals no state, so the first use, and the first after
    // SetRegistryFile, always reads.
    if (machineState == files.state) return;
    machineState = files.state;
    machine = {};
    // The order decides which value stays when a name occurs twice: the facts come after the
    // import, and the installation's files after both.
    ImportFromStore(kMachine);
    AddMachineFacts();
    for (const std::string& file : files.paths)
        TmsKernel::ReadMachineFile(file, [&](const std::string& key, Value value) {
            machine.Set(Join(kMachine, key), std::move(value));
        });
}

// Copies the key `path`, with all keys below it, from the user's file to `machine`. Older versions of this
// library stored keys of HKEY_LOCAL_MACHINE in the user's file. The installation's files are read later, and
// their values replace the copied ones.
void Registry::ImportFromStore(const std::string& path) {
    machine.Add(path);
    // Both loops end at the first index without a result. If the user's file is missing, that is
    // index 0, and only the empty hive is added.
    for (DWORD i = 0; auto value = store.GetValue(path, i); ++i) machine.Set(path, std::move(*value));
    for (DWORD i = 0; const auto name = store.GetSubKey(path, i); ++i) ImportFromStore(path + '\\' + *name);
}

// Adds the facts about the machine that programs expect to find.
void Registry::AddMachineFacts() {
    std::string system = "Linux";
    std::ifstream release("/etc/os-release");
    for (std::string line; std::getline(release, line);) {
        if (!line.starts_with("PRETTY_NAME=")) continue;
        // "PRETTY_NAME=" has 12 characters, so PRETTY_NAME="Example 1" leaves Example 1 once the
        // quotes are erased. Without such a line, the name stays "Linux".
        system = line.substr(12);
        std::erase(system, '"');
    }
    machine.Set(Join(kMachine, "SOFTWARE\\Microsoft\\Windows NT\\CurrentVersion"),
                TmsKernel::MakeTextValue("ProductName", system));
    machine.Add(Join(kMachine, "HARDWARE\\DESCRIPTION\\System\\FloatingPointProcessor\\0"));
}

// Never destroyed, because static objects may still save preferences when they are destroyed.
Registry& GetRegistry() {
    static Registry& registry = *new Registry;
    return registry;
}

// Reports the full size whenever `size` is given, even if the data does not fit. For a value of 10
// bytes and a buffer of 4, `size` becomes 10, the buffer stays untouched and the result is
// ERROR_MORE_DATA, so the caller can repeat the call with enough room.
LSTATUS CopyData(const Value& value, DWORD* type, void* data, DWORD* size) {
    if (type) *type = value.type;
    if (!size) return data ? ERROR_INVALID_PARAMETER : ERROR_SUCCESS;
    const DWORD room = std::exchange(*size, static_cast<DWORD>(value.data.size()));
    if (!data) return ERROR_SUCCESS;
    if (room < value.data.size()) return ERROR_MORE_DATA;
    std::memcpy(data, value.data.data(), value.data.size());
    return ERROR_SUCCESS;
}

LSTATUS CopyName(const std::string& text, wchar_t* name, DWORD* length) {
    const std::wstring wide = FromUtf8(text);
    if (!name || !length) return ERROR_INVALID_PARAMETER;
    // The room must include the NUL: a name of 5 characters fails with a `length` of 5 and fits
    // with 6. On failure `length` keeps its value.
    if (*length <= wide.size()) return ERROR_MORE_DATA;
    std::copy_n(wide.c_str(), wide.size() + 1, name);
    *length = static_cast<DWORD>(wide.size());
    return ERROR_SUCCESS;
}

}  // namespace

LSTATUS RegOpenKeyExW(HKEY key, const wchar_t* subKey, DWORD, REGSAM access, HKEY* result) {
    if (!result) return ERROR_INVALID_PARAMETER;
    *result = nullptr;
    Registry& registry = GetRegistry();
    const std::lock_guard lock(registry.mutex);
    const std::optional<OpenKey> base = registry.Find(key);
    if (!base) return ERROR_INVALID_HANDLE;
    const std::string path = Join(base->path, subKey);
    if (!registry.HasKey(path)) return ERROR_FILE_NOT_FOUND;
    // Tested after the existence, so a missing machine key gives ERROR_FILE_NOT_FOUND even if
    // writing was asked for. This test keeps the write bit out of every handle below the machine
    // hive.
    if (registry.IsMachine(path) && (access & writeAccess)) return ERROR_ACCESS_DENIED;
    *result = registry.Add(path, access);
    return ERROR_SUCCESS;
}

LSTATUS RegCreateKeyExW(HKEY key, const wchar_t* subKey, DWORD, const wchar_t*, DWORD, REGSAM access,
                        const void*, HKEY* result, DWORD* disposition) {
    if (!result) return ERROR_INVALID_PARAMETER;
    *result = nullptr;
    Registry& registry = GetRegistry();
    const std::lock_guard lock(registry.mutex);
    const std::optional<OpenKey> base = registry.Find(key);
    if (!base) return ERROR_INVALID_HANDLE;
    // Refuses the whole machine tree, even a key that exists and could be opened.
    if (registry.IsMachine(base->path)) return ERROR_ACCESS_DENIED;
    const std::string path = Join(base->path, subKey);
    const std::optional<bool> created = registry.store.CreateKey(path);
    if (!created) return ERROR_WRITE_FAULT;
    if (disposition) *disposition = *created ? REG_CREATED_NEW_KEY : REG_OPENED_EXISTING_KEY;
    *result = registry.Add(path, access);
    return ERROR_SUCCESS;
}

LSTATUS RegCloseKey(HKEY key) {
    // The hives are not in `keys`, so there is nothing to erase and no need to lock.
    if (key == HKEY_CURRENT_USER || key == HKEY_LOCAL_MACHINE) return ERROR_SUCCESS;
    Registry& registry = GetRegistry();
    const std::lock_guard lock(registry.mutex);
    return registry.keys.erase(key) ? ERROR_SUCCESS : ERROR_INVALID_HANDLE;
}

LSTATUS RegSetValueExW(HKEY key, const wchar_t* name, DWORD, DWORD type, const void* data, DWORD size) {
    Registry& registry = GetRegistry();
    const std::lock_guard lock(registry.mutex);
    const std::optional<OpenKey> open = registry.Find(key);
    if (!open) return ERROR_INVALID_HANDLE;
    if (!data && size) return ERROR_INVALID_PARAMETER;
    // Machine keys stop here too, as they never have the write bit, so the store gets only paths
    // of the user's hive.
    if (!(open->access & writeAccess)) return ERROR_ACCESS_DENIED;
    const Value value{ToUtf8(name ? name : L""), type, std::string(static_cast<const char*>(data), size)};
    const bool isStored = registry.store.SetValue(open->path, value);
    return isStored ? ERROR_SUCCESS : ERROR_WRITE_FAULT;
}

LSTATUS RegDeleteValueW(HKEY key, const wchar_t* name) {
    Registry& registry = GetRegistry();
    const std::lock_guard lock(registry.mutex);
    const std::optional<OpenKey> open = registry.Find(key);
    if (!open) return ERROR_INVALID_HANDLE;
    if (!(open->access & writeAccess)) return ERROR_ACCESS_DENIED;
    const std::string value = ToUtf8(name ? name : L"");
    // Needed to recognize a missing value, because the store reports success even if there was
    // nothing to delete. It also keeps a delete from creating the user's file.
    if (!registry.GetValue(open->path, value)) return ERROR_FILE_NOT_FOUND;
    return registry.store.DeleteValue(open->path, value) ? ERROR_SUCCESS : ERROR_WRITE_FAULT;
}

LSTATUS RegQueryValueExW(HKEY key, const wchar_t* name, DWORD*, DWORD* type, void* data, DWORD* size) {
    Registry& registry = GetRegistry();
    const std::lock_guard lock(registry.mutex);
    const std::optional<OpenKey> open = registry.Find(key);
    if (!open) return ERROR_INVALID_HANDLE;
    const std::optional<Value> value = registry.GetValue(open->path, ToUtf8(name ? name : L""));
    return value ? CopyData(*value, type, data, size) : ERROR_FILE_NOT_FOUND;
}

LSTATUS RegEnumKeyExW(HKEY key, DWORD index, wchar_t* name, DWORD* length, DWORD*, wchar_t* className,
                      DWORD* classLength, FILETIME* lastWrite) {
    Registry& registry = GetRegistry();
    const std::lock_guard lock(registry.mutex);
    const std::optional<OpenKey> open = registry.Find(key);
    if (!open) return ERROR_INVALID_HANDLE;
    const std::optional<std::string> found = registry.GetSubKey(open->path, index);
    if (!found) return ERROR_NO_MORE_ITEMS;
    // The class is always empty and the time zero. Both are set before CopyName, so also when the
    // name does not fit.
    if (className && classLength && *classLength) *className = 0;
    if (classLength) *classLength = 0;
    if (lastWrite) *lastWrite = {};
    return CopyName(*found, name, length);
}

LSTATUS RegEnumValueW(HKEY key, DWORD index, wchar_t* name, DWORD* length, DWORD*, DWORD* type, void* data,
                      DWORD* size) {
    Registry& registry = GetRegistry();
    const std::lock_guard lock(registry.mutex);
    const std::optional<OpenKey> open = registry.Find(key);
    if (!open) return ERROR_INVALID_HANDLE;
    const std::optional<Value> value = registry.GetValue(open->path, index);
    if (!value) return ERROR_NO_MORE_ITEMS;
    // A name that does not fit ends the call before type and data are touched. If only the data
    // does not fit, `length` already holds the name's length, so the caller must set it again
    // before repeating the call.
    if (const LSTATUS result = CopyName(value->name, name, length); result != ERROR_SUCCESS) return result;
    return CopyData(*value, type, data, size);
}

namespace TmsKernel {

HKEY RegistryHive(std::wstring_view word) {
    if (CompareNoCase(word, L"HKEY_CURRENT_USER") == 0) return HKEY_CURRENT_USER;
    if (CompareNoCase(word, L"HKEY_LOCAL_MACHINE") == 0) return HKEY_LOCAL_MACHINE;
    return nullptr;
}

void SetRegistryFile(std::wstring_view path) {
    Registry& registry = GetRegistry();
    const std::lock_guard lock(registry.mutex);
    registry.store.SetFile(NativePath(path));
    // The machine tree contains keys imported from the former file, so its next use must build it
    // anew.
    registry.machineState.reset();
}

}  // namespace TmsKernel
