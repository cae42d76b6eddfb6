/*
 * Keeps registry keys and values in two SQLite tables that several processes may use at once.
 * Reads go through Try, which opens the file when needed and replaces it if it proves damaged;
 * changes go through Write, which adds a transaction. Their operations report success as
 * SQLITE_DONE or SQLITE_ROW, not SQLITE_OK. Each SQL text has its own statement, which a Query
 * borrows and which stays prepared until Close. Lookups use the folded columns, while the name
 * columns keep the spelling that was written first. SetFile must be called before everything else.
 */
#include <sqlite3.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <cstring>
#include <optional>
#include <string>
#include <utility>

#include "platform/kernel/files.h"
#include "platform/kernel/registry-store.h"
#include "platform/kernel/text.h"

namespace {

using TmsKernel::FoldPath;
using TmsKernel::FromUtf8;
using Value = TmsKernel::RegistryValue;

// One use of a prepared statement, which is reset at the end of the scope.
class Query {
public:
    // `prepared` is one of the store's statement fields, filled on first use and kept. Each field
    // must go with a single SQL text, as a second one would be ignored.
    Query(sqlite3* database, sqlite3_stmt*& prepared, const char* sql) : statement(prepared) {
        if (!prepared)
            result = sqlite3_prepare_v3(database, sql, -1, SQLITE_PREPARE_PERSISTENT, &prepared, nullptr);
    }
    ~Query() {
        // A SELECT that stopped at its first row would otherwise keep its read transaction open.
        sqlite3_reset(statement);
        sqlite3_clear_bindings(statement);
    }
    Query(const Query&) = delete;
    Query& operator=(const Query&) = delete;

    Query& Bind(std::string_view text) {
        // Parameters count from 1, so the Bind calls must follow the order of the question marks.
        // SQLite copies the text, because an argument such as FoldPath(path) is destroyed while it
        // is still bound.
        sqlite3_bind_text(statement, ++bound, text.data(), static_cast<int>(text.size()), SQLITE_TRANSIENT);
        return *this;
    }
    Query& Bind(int64_t number) {
        sqlite3_bind_int64(statement, ++bound, number);
        return *this;
    }
    Query& Bind(const void* data, size_t size) {
        // A null pointer would be bound as NULL, which the column `data` refuses, so an empty
        // value passes a literal instead.
        sqlite3_bind_blob(statement, ++bound, size ? data : "", static_cast<int>(size), SQLITE_TRANSIENT);
        return *this;
    }
    bool Next() {
        // Stops stepping after an error, so the first failure, also one of preparing, stays in
        // `result`.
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
        // Bytes with their count, so that NUL characters within a value survive. The memory
        // belongs to the statement, so callers must copy it before the next step or reset.
        const void* data = sqlite3_column_blob(statement, column);
        return {static_cast<const char*>(data), static_cast<size_t>(sqlite3_column_bytes(statement, column))};
    }

private:
    sqlite3_stmt*& statement;
    int result = SQLITE_OK;
    int bound = 0;
};

// Held while the store is opened, or a damaged one renamed, so that two processes never do that at the same
// time.
class OpeningLock {
public:
    // The lock is on a file of its own, because a lock on the store would move away with it when
    // it is renamed. A signal only makes the wait start again.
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

// The user's part of the registry in an SQLite file.
class Store final : public TmsKernel::IRegistryStore {
public:
    void SetFile(std::string path) override {
        Close();
        openPath = std::move(path);
    }

    // Checked each time, because another process may have renamed the file, or a test may have removed it.
    bool Exists() override { return IsCurrent() || access(openPath.c_str(), F_OK) == 0 || errno != ENOENT; }

    bool HasKey(const std::string& path) override {
        bool found = false;
        return Try([&] {
                   Query query = Prepare(hasKey, "SELECT 1 FROM keys WHERE folded = ?");
                   found = query.Bind(FoldPath(path)).Next();
                   return query.Result();
               }) &&
               found;
    }

    std::optional<bool> CreateKey(const std::string& path) override {
        // Reading first spares an existing key the write lock. AddKey looks again inside the
        // transaction, because another process may have created the key in between; `created` then
        // stays false.
        if (HasKey(path)) return false;
        bool created = false;
        const bool written = Write([&] { return AddKey(path, created); });
        return written ? std::optional(created) : std::nullopt;
    }

    std::optional<Value> GetValue(const std::string& path, const std::string& name) override {
        std::optional<Value> value;
        Try([&] {
            Query query = Prepare(getValue,
                                  "SELECT name, type, data FROM vals WHERE folded = ? AND key = "
                                  "(SELECT id FROM keys WHERE folded = ?)");
            if (query.Bind(FoldPath(name)).Bind(FoldPath(path)).Next()) value = ReadValue(query);
            return query.Result();
        });
        return value;
    }

    bool SetValue(const std::string& path, const Value& value) override {
        return Write([&] {
            // Creates the key if it is missing, for instance because a damaged store was replaced meanwhile.
            bool created = false;
            // Without the key, the SELECT below would yield no row, and nothing would be stored
            // although the statement ends with SQLITE_DONE.
            if (const int result = AddKey(path, created); result != SQLITE_DONE) return result;
            // An existing value keeps its id and spelling: setting "SIZE" after "Size" changes
            // type and data of the row named "Size", which also keeps its place in the
            // enumeration.
            Query query =
                Prepare(setValue,
                        "INSERT INTO vals (key, folded, name, type, data) "
                        "SELECT id, ?, ?, ?, ? FROM keys WHERE folded = ? "
                        "ON CONFLICT (key, folded) DO UPDATE SET type = excluded.type, data = excluded.data");
            query.Bind(FoldPath(value.name))
                .Bind(value.name)
                .Bind(int64_t{value.type})
                .Bind(value.data.data(), value.data.size())
                .Bind(FoldPath(path))
                .Run();
            return query.Result();
        });
    }

    bool DeleteValue(const std::string& path, const std::string& name) override {
        return Write([&] {
            Query query =
                Prepare(deleteValue,
                        "DELETE FROM vals WHERE folded = ? AND key = (SELECT id FROM keys WHERE folded = ?)");
            // SQLITE_DONE also comes when no row matched, so deleting a missing value succeeds.
            query.Bind(FoldPath(name)).Bind(FoldPath(path)).Run();
            return query.Result();
        });
    }

    std::optional<std::string> GetSubKey(const std::string& path, DWORD index) override {
        std::optional<std::string> name;
        Try([&] {
            Query query =
                Prepare(getSubKey,
                        "SELECT name FROM keys WHERE parent = (SELECT id FROM keys WHERE folded = ?) "
                        "ORDER BY id LIMIT 1 OFFSET ?");
            // The order by id puts new keys at the end, so earlier indexes keep their meaning.
            // Index 2 skips two rows; past the end there is no row, and the result is nullopt.
            if (query.Bind(FoldPath(path)).Bind(int64_t{index}).Next()) name = query.Text(0);
            return query.Result();
        });
        return name;
    }

    std::optional<Value> GetValue(const std::string& path, DWORD index) override {
        std::optional<Value> value;
        Try([&] {
            Query query = Prepare(getValueAt,
                                  "SELECT name, type, data FROM vals WHERE key = "
                                  "(SELECT id FROM keys WHERE folded = ?) ORDER BY id LIMIT 1 OFFSET ?");
            // Deleting a value moves the later ones down: once index 0 is gone, the former index 1
            // is found there.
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
        // The low byte of an extended result is the basic code: SQLITE_CORRUPT_INDEX is 779, and
        // 779 & 0xFF is 11, SQLITE_CORRUPT.
        const int kind = result & 0xFF;
        return kind == SQLITE_CORRUPT || kind == SQLITE_NOTADB;
    }

    // Runs an operation that returns an SQLite result. If the file is damaged, replaces it and runs the
    // operation once more.
    template <class F>
    bool Try(F operation) {
        for (int attempt = 0; attempt < 2; ++attempt) {
            if (!IsCurrent() && !Open()) return false;
            const int result = operation();
            if (result == SQLITE_DONE || result == SQLITE_ROW) return true;
            if (!IsDamage(result)) return false;
            // Makes the second attempt call Open, whose check finds the damage and sets the file
            // aside. Other errors have already returned above.
            Close();
        }
        return false;
    }

    template <class F>
    bool Write(F operation) {
        return Try([&] {
            // IMMEDIATE takes the write lock at the start. AddKey reads before it writes, and
            // after a plain BEGIN another process could write in between and make that write fail.
            int result = Execute("BEGIN IMMEDIATE");
            if (result != SQLITE_OK) return result;
            result = operation();
            if (result == SQLITE_DONE) result = Execute("COMMIT");
            // COMMIT returns SQLITE_OK, which Try would take for a failure.
            if (result == SQLITE_OK) return SQLITE_DONE;
            // Also reached after a failed COMMIT. Its own result is ignored, so that Try sees the
            // first error and can recognize damage.
            Execute("ROLLBACK");
            return result;
        });
    }

    // Must be called inside a transaction.
    int AddKey(const std::string& path, bool& created) {
        {
            // The inner scope resets this statement before the recursion binds to the same one,
            // which would fail while it is still in use.
            Query query = Prepare(hasKey, "SELECT 1 FROM keys WHERE folded = ?");
            if (query.Bind(FoldPath(path)).Next()) return SQLITE_DONE;
            if (query.Result() != SQLITE_DONE) return query.Result();
        }
        const size_t separator = path.rfind('\\');
        const std::string parent = separator == std::string::npos ? std::string() : path.substr(0, separator);
        // Parents come first: for "HKEY_CURRENT_USER\A\B" with only the hive present, the
        // recursion stops at the hive, then "A" is inserted, then "B".
        if (!parent.empty())
            if (const int result = AddKey(parent, created); result != SQLITE_DONE) return result;
        Query query = Prepare(addKey,
                              "INSERT INTO keys (parent, folded, name) VALUES "
                              "((SELECT id FROM keys WHERE folded = ?), ?, ?)");
        // Overwrites what the recursion left in `created`, so it speaks of `path` itself and not
        // of a parent. Without a separator, npos + 1 is 0, and the whole path is the name.
        created = query.Bind(FoldPath(parent)).Bind(FoldPath(path)).Bind(path.substr(separator + 1)).Run();
        return query.Result();
    }

    int Execute(const char* sql) { return sqlite3_exec(database, sql, nullptr, nullptr, nullptr); }

    bool IsCurrent() const {
        struct stat status;
        // If the path now names another file, the connection still refers to the renamed or
        // deleted one, and other processes would not see its writes.
        return database && stat(openPath.c_str(), &status) == 0 && status.st_ino == inode &&
               status.st_dev == device;
    }

    bool Open() {
        Close();
        // The folder must exist before the lock file can be created in it.
        TmsKernel::CreateFolders(FromUtf8(openPath.substr(0, openPath.rfind('/'))));
        const OpeningLock lock(openPath);
        // A process that waited while another one replaced a damaged file opens the new file here
        // and has nothing to rename.
        int result = OpenFile();
        if (IsDamage(result)) {
            Close();
            RenameDamagedFile();
            result = OpenFile();
        }
        // SQLite can hand out a connection even if opening fails, so it must be closed then too.
        // Close sets `database` to null, which makes the result false.
        if (result != SQLITE_OK) Close();
        return database != nullptr;
    }

    int OpenFile() {
        // Without SQLite's own mutexes, two threads must not use the connection at once; the
        // registry's mutex sees to that.
        const int flags = SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE | SQLITE_OPEN_NOMUTEX;
        if (const int result = sqlite3_open_v2(openPath.c_str(), &database, flags, nullptr);
            result != SQLITE_OK)
            return result;
        sqlite3_extended_result_codes(database, 1);
        sqlite3_busy_handler(
            database,
            [](void*, int) {
                usleep(1000);
                return 1;  // tries again until the store is free: writes take microseconds
            },
            nullptr);

        // With a write-ahead log, a process that dies leaves the old state or the new one, and readers never
        // wait for writers. While the tables are created, nothing waits for the disk: a new file has no
        // contents yet that could be lost.
        int result = Execute("PRAGMA synchronous = OFF; PRAGMA journal_mode = WAL");
        if (result == SQLITE_OK) result = Check();
        if (result == SQLITE_OK) result = CreateTables();
        // From here on there are contents to lose. In this mode a power cut may take the last
        // commits, but it leaves the file consistent.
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
            // A sound file answers "ok", and any other text describes a problem. Both arrive as
            // SQLITE_ROW, so the text decides; errors such as SQLITE_NOTADB pass through
            // unchanged.
            if (result == SQLITE_ROW)
                result = answer && std::strcmp(answer, "ok") == 0 ? SQLITE_OK : SQLITE_CORRUPT;
        }
        sqlite3_finalize(statement);
        return result;
    }

    int CreateTables() {
        // Runs at every opening and changes nothing if tables and hives exist. The hives have
        // parent 0, which is no key's id, so they never appear as subkeys. SetValue's ON CONFLICT
        // depends on UNIQUE (key, folded).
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
        // Execution stops at the first error and may leave the transaction open.
        if (result != SQLITE_OK) Execute("ROLLBACK");
        return result;
    }

    // Renames a damaged file to a free name, together with its log, which may contain the last changes.
    void RenameDamagedFile() {
        std::string newPath;
        for (int number = 1; newPath.empty() || access(newPath.c_str(), F_OK) == 0; ++number)
            newPath = openPath + ".damaged-" + std::to_string(number);
        rename(openPath.c_str(), newPath.c_str());
        // SQLite finds a log by the database's name plus "-wal", so both need the same new name.
        // Left behind, the old log would lie beside the new file.
        rename((openPath + "-wal").c_str(), (newPath + "-wal").c_str());
        unlink((openPath + "-shm").c_str());
    }

    void Close() {
        for (sqlite3_stmt** statement :
             {&hasKey, &addKey, &getValue, &setValue, &deleteValue, &getSubKey, &getValueAt}) {
            // sqlite3_close refuses while statements exist, so they go first, and a new statement
            // field must join this list. Null makes Query prepare it again for the next
            // connection.
            sqlite3_finalize(*statement);
            *statement = nullptr;
        }
        sqlite3_close(database);
        database = nullptr;
    }

    sqlite3* database = nullptr;
    sqlite3_stmt *hasKey = nullptr, *addKey = nullptr, *getValue = nullptr, *setValue = nullptr,
                 *deleteValue = nullptr, *getSubKey = nullptr, *getValueAt = nullptr;
    std::string openPath;
    ino_t inode = 0;
    dev_t device = 0;
};

}  // namespace

// Never destroyed, because static objects may still save preferences when they are destroyed.
extern "C" TmsKernel::IRegistryStore* OpenRegistryStore() { return new Store; }
