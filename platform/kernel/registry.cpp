#include "platform/kernel/registry.h"

#include "platform/kernel/delete-value.h"
#include "platform/kernel/files.h"
#include "platform/kernel/machine-part.h"
#include "platform/kernel/text.h"

#include <sqlite3.h>
#include <sys/file.h>
#include <sys/stat.h>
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

constexpr REGSAM writeAccess = 0x2;  // the bit of KEY_SET_VALUE

// Paths begin with the hive: "HKEY_CURRENT_USER\Software\...".
using TmsKernel::FoldPath;
using Value = TmsKernel::RegistryValue;

// One statement, ready for use again when it goes out of scope.
class Query {
public:
    Query(sqlite3* database, sqlite3_stmt*& prepared, const char* sql) : statement(prepared) {
        if (!prepared)
            result = sqlite3_prepare_v3(database, sql, -1, SQLITE_PREPARE_PERSISTENT, &prepared, nullptr);
    }
    ~Query() {
        sqlite3_reset(statement);
        sqlite3_clear_bindings(statement);
    }
    Query(const Query&) = delete;
    Query& operator=(const Query&) = delete;

    Query& Bind(std::string_view text) {
        sqlite3_bind_text(statement, ++bound, text.data(), static_cast<int>(text.size()), SQLITE_TRANSIENT);
        return *this;
    }
    Query& Bind(int64_t number) {
        sqlite3_bind_int64(statement, ++bound, number);
        return *this;
    }
    Query& Bind(const void* data, size_t size) {
        sqlite3_bind_blob(statement, ++bound, size ? data : "", static_cast<int>(size), SQLITE_TRANSIENT);
        return *this;
    }
    bool Next() {
        if (result == SQLITE_OK || result == SQLITE_ROW) result = sqlite3_step(statement);
        return result == SQLITE_ROW;
    }
    bool Run() {
        while (Next()) {
        }
        return result == SQLITE_DONE;
    }
    int Result() const { return result; }
    int64_t Number(int column) const { return sqlite3_column_int64(statement, column); }
    std::string_view Text(int column) const {
        const void* data = sqlite3_column_blob(statement, column);
        return {static_cast<const char*>(data), static_cast<size_t>(sqlite3_column_bytes(statement, column))};
    }

private:
    sqlite3_stmt*& statement;
    int result = SQLITE_OK;
    int bound = 0;
};

// Held by whoever opens the store or puts a damaged one aside, so that two processes never do so at the same
// time.
class OpeningLock {
public:
    explicit OpeningLock(const std::string& store)
        : file(open((store + ".lock").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600)) {
        while (file >= 0 && flock(file, LOCK_EX) != 0 && errno == EINTR) {
        }
    }
    ~OpeningLock() {
        if (file >= 0) close(file);
    }
    OpeningLock(const OpeningLock&) = delete;
    OpeningLock& operator=(const OpeningLock&) = delete;

private:
    int file;
};

// The SQLite file. All its functions are called under the registry's mutex.
class Store {
public:
    void SetFile(std::string newPath) {
        Close();
        customPath = std::move(newPath);
        openPath.clear();
    }

    bool HasKey(const std::string& path) {
        if (IsMissing()) return path.find('\\') == std::string::npos;  // the hives are always there
        bool found = false;
        return Try([&] {
                   Query query = Prepare(hasKey, "SELECT 1 FROM keys WHERE folded = ?");
                   found = query.Bind(FoldPath(path)).Next();
                   return query.Result();
               }) &&
               found;
    }

    // Makes the key with everything above it. Nothing when the store cannot be written.
    std::optional<bool> CreateKey(const std::string& path) {
        if (HasKey(path)) return false;
        bool created = false;
        const bool written = Write([&] { return AddKey(path, created); });
        return written ? std::optional(created) : std::nullopt;
    }

    std::optional<Value> GetValue(const std::string& path, const std::string& name) {
        std::optional<Value> value;
        if (IsMissing()) return value;
        Try([&] {
            Query query = Prepare(getValue,
                                  "SELECT name, type, data FROM vals WHERE folded = ? AND key = "
                                  "(SELECT id FROM keys WHERE folded = ?)");
            if (query.Bind(FoldPath(name)).Bind(FoldPath(path)).Next()) value = ReadValue(query);
            return query.Result();
        });
        return value;
    }

    bool SetValue(const std::string& path, const std::string& name, DWORD type, const void* data,
                  size_t size) {
        return Write([&] {
            // The key may be gone when a damaged store was replaced meanwhile.
            bool created = false;
            if (const int result = AddKey(path, created); result != SQLITE_DONE) return result;
            Query query =
                Prepare(setValue,
                        "INSERT INTO vals (key, folded, name, type, data) "
                        "SELECT id, ?, ?, ?, ? FROM keys WHERE folded = ? "
                        "ON CONFLICT (key, folded) DO UPDATE SET type = excluded.type, data = excluded.data");
            query.Bind(FoldPath(name))
                .Bind(name)
                .Bind(int64_t{type})
                .Bind(data, size)
                .Bind(FoldPath(path))
                .Run();
            return query.Result();
        });
    }

    bool DeleteValue(const std::string& path, const std::string& name) {
        return Write([&] {
            Query query =
                Prepare(deleteValue,
                        "DELETE FROM vals WHERE folded = ? AND key = (SELECT id FROM keys WHERE folded = ?)");
            query.Bind(FoldPath(name)).Bind(FoldPath(path)).Run();
            return query.Result();
        });
    }

    std::optional<std::string> GetSubKey(const std::string& path, DWORD index) {
        std::optional<std::string> name;
        if (IsMissing()) return name;
        Try([&] {
            Query query =
                Prepare(getSubKey,
                        "SELECT name FROM keys WHERE parent = (SELECT id FROM keys WHERE folded = ?) "
                        "ORDER BY id LIMIT 1 OFFSET ?");
            if (query.Bind(FoldPath(path)).Bind(int64_t{index}).Next()) name = query.Text(0);
            return query.Result();
        });
        return name;
    }

    std::optional<Value> GetValue(const std::string& path, DWORD index) {
        std::optional<Value> value;
        if (IsMissing()) return value;
        Try([&] {
            Query query = Prepare(getValueAt,
                                  "SELECT name, type, data FROM vals WHERE key = "
                                  "(SELECT id FROM keys WHERE folded = ?) ORDER BY id LIMIT 1 OFFSET ?");
            if (query.Bind(FoldPath(path)).Bind(int64_t{index}).Next()) value = ReadValue(query);
            return query.Result();
        });
        return value;
    }

private:
    Query Prepare(sqlite3_stmt*& statement, const char* sql) { return Query(database, statement, sql); }

    static Value ReadValue(const Query& query) {
        return {std::string(query.Text(0)), static_cast<DWORD>(query.Number(1)), std::string(query.Text(2))};
    }

    static bool IsDamage(int result) {
        const int kind = result & 0xFF;
        return kind == SQLITE_CORRUPT || kind == SQLITE_NOTADB;
    }

    // Runs an operation that gives an SQLite result. When the file turns out to be damaged, it is replaced
    // and the operation runs once more.
    template <class F>
    bool Try(F operation) {
        for (int attempt = 0; attempt < 2; ++attempt) {
            if (!IsCurrent() && !Open()) return false;
            const int result = operation();
            if (result == SQLITE_DONE || result == SQLITE_ROW) return true;
            if (!IsDamage(result)) return false;
            Close();
        }
        return false;
    }

    template <class F>
    bool Write(F operation) {
        return Try([&] {
            int result = Execute("BEGIN IMMEDIATE");
            if (result != SQLITE_OK) return result;
            result = operation();
            if (result == SQLITE_DONE) result = Execute("COMMIT");
            if (result == SQLITE_OK) return SQLITE_DONE;
            Execute("ROLLBACK");
            return result;
        });
    }

    // Inside a transaction.
    int AddKey(const std::string& path, bool& created) {
        {
            Query query = Prepare(hasKey, "SELECT 1 FROM keys WHERE folded = ?");
            if (query.Bind(FoldPath(path)).Next()) return SQLITE_DONE;
            if (query.Result() != SQLITE_DONE) return query.Result();
        }
        const size_t separator = path.rfind('\\');
        const std::string parent = separator == std::string::npos ? std::string() : path.substr(0, separator);
        if (!parent.empty())
            if (const int result = AddKey(parent, created); result != SQLITE_DONE) return result;
        Query query = Prepare(addKey,
                              "INSERT INTO keys (parent, folded, name) VALUES "
                              "((SELECT id FROM keys WHERE folded = ?), ?, ?)");
        created = query.Bind(FoldPath(parent)).Bind(FoldPath(path)).Bind(path.substr(separator + 1)).Run();
        return query.Result();
    }

    int Execute(const char* sql) { return sqlite3_exec(database, sql, nullptr, nullptr, nullptr); }

    std::string GetPath() const {
        return customPath.empty() ? TmsKernel::NativePath(TmsKernel::GetProfileRoot() + L"registry.db")
                                  : customPath;
    }

    // Another process may have put the file aside, and tests remove it.
    bool IsCurrent() const {
        struct stat status;
        return database && stat(openPath.c_str(), &status) == 0 && status.st_ino == inode &&
               status.st_dev == device;
    }

    // Only who writes makes the file: a program's first start reads much and stores nothing.
    bool IsMissing() {
        if (IsCurrent()) return false;
        if (openPath.empty()) openPath = GetPath();
        return access(openPath.c_str(), F_OK) != 0 && errno == ENOENT;
    }

    bool Open() {
        Close();
        openPath = GetPath();
        TmsKernel::CreateFolders(FromUtf8(openPath.substr(0, openPath.rfind('/'))));
        const OpeningLock lock(openPath);
        int result = OpenFile();
        if (IsDamage(result)) {
            Close();
            PutAside();
            result = OpenFile();
        }
        if (result != SQLITE_OK) Close();
        return database != nullptr;
    }

    int OpenFile() {
        const int flags = SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE | SQLITE_OPEN_NOMUTEX;
        if (const int result = sqlite3_open_v2(openPath.c_str(), &database, flags, nullptr);
            result != SQLITE_OK)
            return result;
        sqlite3_extended_result_codes(database, 1);
        sqlite3_busy_handler(
            database,
            [](void*, int) {
                usleep(1000);
                return 1;  // a store in use is always worth waiting for, writes take microseconds
            },
            nullptr);

        // A write-ahead log leaves the old state or the new one when a process dies, and readers never wait
        // for writers.
        // A new file holds nothing yet whose loss would need to be prevented.
        int result = Execute("PRAGMA synchronous = OFF; PRAGMA journal_mode = WAL");
        if (result == SQLITE_OK) result = Check();
        if (result == SQLITE_OK) result = CreateTables();
        if (result == SQLITE_OK) result = Execute("PRAGMA synchronous = NORMAL");
        struct stat status;
        if (result == SQLITE_OK && stat(openPath.c_str(), &status) == 0) {
            inode = status.st_ino;
            device = status.st_dev;
        }
        return result;
    }

    int Check() {
        sqlite3_stmt* statement = nullptr;
        int result = sqlite3_prepare_v2(database, "PRAGMA quick_check(1)", -1, &statement, nullptr);
        if (result == SQLITE_OK) {
            result = sqlite3_step(statement);
            const auto* answer = reinterpret_cast<const char*>(sqlite3_column_text(statement, 0));
            if (result == SQLITE_ROW)
                result = answer && std::strcmp(answer, "ok") == 0 ? SQLITE_OK : SQLITE_CORRUPT;
        }
        sqlite3_finalize(statement);
        return result;
    }

    int CreateTables() {
        int result = Execute(
            "BEGIN IMMEDIATE;"
            "CREATE TABLE IF NOT EXISTS keys (id INTEGER PRIMARY KEY, parent INTEGER,"
            " folded TEXT NOT NULL UNIQUE, name TEXT NOT NULL);"
            "CREATE INDEX IF NOT EXISTS children ON keys (parent);"
            "CREATE TABLE IF NOT EXISTS vals (id INTEGER PRIMARY KEY, key INTEGER NOT NULL,"
            " folded TEXT NOT NULL, name TEXT NOT NULL, type INTEGER NOT NULL, data BLOB NOT NULL,"
            " UNIQUE (key, folded));"
            "INSERT OR IGNORE INTO keys (parent, folded, name) VALUES"
            " (0, 'hkey_current_user', 'HKEY_CURRENT_USER'),"
            " (0, 'hkey_local_machine', 'HKEY_LOCAL_MACHINE');"
            "COMMIT");
        if (result != SQLITE_OK) Execute("ROLLBACK");
        return result;
    }

    // Under a name that is still free, with its log, which may hold the last changes.
    void PutAside() {
        std::string aside;
        for (int number = 1; aside.empty() || access(aside.c_str(), F_OK) == 0; ++number)
            aside = openPath + ".damaged-" + std::to_string(number);
        rename(openPath.c_str(), aside.c_str());
        rename((openPath + "-wal").c_str(), (aside + "-wal").c_str());
        unlink((openPath + "-shm").c_str());
    }

    void Close() {
        for (sqlite3_stmt** statement :
             {&hasKey, &addKey, &getValue, &setValue, &deleteValue, &getSubKey, &getValueAt}) {
            sqlite3_finalize(*statement);
            *statement = nullptr;
        }
        sqlite3_close(database);
        database = nullptr;
    }

    sqlite3* database = nullptr;
    sqlite3_stmt *hasKey = nullptr, *addKey = nullptr, *getValue = nullptr, *setValue = nullptr,
                 *deleteValue = nullptr, *getSubKey = nullptr, *getValueAt = nullptr;
    std::string customPath, openPath;
    ino_t inode = 0;
    dev_t device = 0;
};

constexpr char kMachine[] = "HKEY_LOCAL_MACHINE";

// Empty parts of a path do not count.
std::string Join(std::string path, const std::string& subKey) {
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

struct Registry {
    std::mutex mutex;
    Store store;
    std::unordered_map<HKEY, OpenKey> keys;
    uintptr_t lastKey = 0x1000;  // numbers are never used again
    TmsKernel::RegistryTree machine;
    std::optional<std::string> machineState;  // of the files that it was read from

    std::optional<OpenKey> Find(HKEY key) {
        if (key == HKEY_CURRENT_USER) return OpenKey{"HKEY_CURRENT_USER", KEY_ALL_ACCESS};
        if (key == HKEY_LOCAL_MACHINE) {
            ReadMachinePart();
            return OpenKey{"HKEY_LOCAL_MACHINE", KEY_READ};
        }
        const auto found = keys.find(key);
        return found == keys.end() ? std::nullopt : std::optional(found->second);
    }

    HKEY Add(std::string path, REGSAM access) {
        const auto key = reinterpret_cast<HKEY>(lastKey += 4);
        keys.emplace(key, OpenKey{std::move(path), access});
        return key;
    }

    static bool IsMachine(const std::string& path) { return path.starts_with(kMachine); }
    bool HasKey(const std::string& path) {
        return IsMachine(path) ? machine.Find(path) != nullptr : store.HasKey(path);
    }
    std::optional<Value> GetValue(const std::string& path, const std::string& name) {
        if (!IsMachine(path)) return store.GetValue(path, name);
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
    void TakeOverFromStore(const std::string& path);
    void AddMachineFacts();
};

// Again whenever the installation's files have changed.
void Registry::ReadMachinePart() {
    const TmsKernel::MachineFiles files = TmsKernel::FindMachineFiles();
    if (machineState == files.state) return;
    machineState = files.state;
    machine = {};
    TakeOverFromStore(kMachine);
    AddMachineFacts();
    for (const std::string& file : files.paths)
        TmsKernel::ReadMachineFile(file, [&](const std::string& key, Value value) {
            machine.Set(Join(kMachine, key), std::move(value));
        });
}

// Each user once had a machine part of his own. What stands there counts where the installation sets nothing.
void Registry::TakeOverFromStore(const std::string& path) {
    machine.Add(path);
    for (DWORD i = 0; auto value = store.GetValue(path, i); ++i) machine.Set(path, std::move(*value));
    for (DWORD i = 0; const auto name = store.GetSubKey(path, i); ++i) TakeOverFromStore(path + '\\' + *name);
}

// What programs expect to find about the machine that they run on.
void Registry::AddMachineFacts() {
    std::string system = "Linux";
    std::ifstream release("/etc/os-release");
    for (std::string line; std::getline(release, line);) {
        if (!line.starts_with("PRETTY_NAME=")) continue;
        system = line.substr(12);
        std::erase(system, '"');
    }
    machine.Set(Join(kMachine, "SOFTWARE\\Microsoft\\Windows NT\\CurrentVersion"),
                TmsKernel::MakeTextValue("ProductName", system));
    machine.Add(Join(kMachine, "HARDWARE\\DESCRIPTION\\System\\FloatingPointProcessor\\0"));
}

// Never destroyed: preferences are written back by the last static objects.
Registry& GetRegistry() {
    static Registry& registry = *new Registry;
    return registry;
}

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
    if (registry.IsMachine(base->path)) return ERROR_ACCESS_DENIED;
    const std::string path = Join(base->path, subKey);
    const std::optional<bool> created = registry.store.CreateKey(path);
    if (!created) return ERROR_WRITE_FAULT;
    if (disposition) *disposition = *created ? REG_CREATED_NEW_KEY : REG_OPENED_EXISTING_KEY;
    *result = registry.Add(path, access);
    return ERROR_SUCCESS;
}

LSTATUS RegCloseKey(HKEY key) {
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
    if (!(open->access & writeAccess)) return ERROR_ACCESS_DENIED;
    const bool isStored = registry.store.SetValue(open->path, ToUtf8(name ? name : L""), type, data, size);
    return isStored ? ERROR_SUCCESS : ERROR_WRITE_FAULT;
}

LSTATUS RegDeleteValueW(HKEY key, const wchar_t* name) {
    Registry& registry = GetRegistry();
    const std::lock_guard lock(registry.mutex);
    const std::optional<OpenKey> open = registry.Find(key);
    if (!open) return ERROR_INVALID_HANDLE;
    if (!(open->access & writeAccess)) return ERROR_ACCESS_DENIED;
    const std::string value = ToUtf8(name ? name : L"");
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
    registry.machineState.reset();
}

}  // namespace TmsKernel
