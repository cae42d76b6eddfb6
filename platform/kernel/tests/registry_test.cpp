/*
 * Checks the registry functions against a database file in a temporary folder: finding keys and
 * values, the read-only machine part, and what happens when the file cannot be written, is damaged
 * or has several writers. The fixture points both the user's file and the machine folder at that
 * folder before each test. Most tests go through Create, Write and Read, while some edit the files
 * behind the library's back and then check what it makes of them. Tests that capture the log must
 * reset it at their end, because it is shared.
 */
#include "platform/kernel/delete-value.h"
#include "platform/kernel/files.h"
#include "platform/kernel/process.h"
#include "tests/support/folder.h"

#include <sqlite3.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <cstring>
#include <fstream>

namespace {

class RegistryTest : public testing::Test {
protected:
    void SetUp() override {
        // The machine part is read from the *.conf files in this folder, so a test can install
        // settings by writing such a file.
        setenv("TMS_MACHINE_DIR", folder.Path("").c_str(), 1);
        TmsKernel::SetRegistryFile(folder.Wide("registry.db"));
    }
    void TearDown() override {
        // The temporary folder goes away with the fixture, so later tests must not find the
        // variable still pointing there.
        setenv("TMS_MACHINE_DIR", getenv("TMS_PROFILE_DIR"), 1);
        TmsKernel::SetRegistryFile(L"");
    }

    static HKEY Create(const wchar_t* path) {
        HKEY key = nullptr;
        EXPECT_EQ(
            RegCreateKeyExW(HKEY_CURRENT_USER, path, 0, nullptr, 0, KEY_ALL_ACCESS, nullptr, &key, nullptr),
            0);
        return key;
    }
    static LSTATUS Write(HKEY key, const wchar_t* name, const std::wstring& text) {
        // The size is in bytes and includes the terminating null: "second" takes 7 * 4 = 28 bytes
        // with a wchar_t of 4 bytes.
        return RegSetValueExW(key, name, 0, REG_SZ, text.c_str(),
                              static_cast<DWORD>((text.size() + 1) * sizeof(wchar_t)));
    }
    // Returns "no key" or "no value" in place of an error code, so that a test can expect a
    // missing entry in the same way as a text. The first query gets the size in bytes, the second
    // one the data.
    static std::wstring Read(HKEY root, const wchar_t* path, const wchar_t* name) {
        HKEY key = nullptr;
        if (RegOpenKeyExW(root, path, 0, KEY_READ, &key) != 0) return L"no key";
        DWORD size = 0;
        std::wstring text = L"no value";
        if (RegQueryValueExW(key, name, nullptr, nullptr, nullptr, &size) == 0) {
            text.assign(size / sizeof(wchar_t), L'\0');
            EXPECT_EQ(RegQueryValueExW(key, name, nullptr, nullptr, text.data(), &size), 0);
            // Cuts the text at the first null, because the stored size counts the terminator: 28
            // bytes become 7 characters and then the 6 of "second".
            text.resize(std::wcslen(text.c_str()));
        }
        RegCloseKey(key);
        return text;
    }

    TestFolder folder;
};

TEST_F(RegistryTest, FindsKeysAndValuesInAnyCase) {
    const HKEY key = Create(L"Software\\Tamso\\Box");
    EXPECT_EQ(Write(key, L"Language", L"Ärger \x1F600"), 0);
    // Replaces the value written above instead of adding another one, since the names differ only
    // in case.
    EXPECT_EQ(Write(key, L"LANGUAGE", L"second"), 0);
    EXPECT_EQ(Write(key, L"", L"the default"), 0);
    const DWORD number = 7;
    EXPECT_EQ(RegSetValueExW(key, L"Count", 0, REG_DWORD, &number, sizeof number), 0);
    EXPECT_EQ(Read(HKEY_CURRENT_USER, L"SOFTWARE\\tamso\\BOX", L"language"), L"second");
    // A null name means the default value, which was written above with an empty name.
    EXPECT_EQ(Read(HKEY_CURRENT_USER, L"Software\\Tamso\\Box", nullptr), L"the default");

    // Without a buffer, the size is returned. A buffer that is too small stays unchanged.
    DWORD type = 0, size = 0;
    EXPECT_EQ(RegQueryValueExW(key, L"Language", nullptr, &type, nullptr, &size), 0);
    EXPECT_EQ(type, REG_SZ);
    EXPECT_EQ(size, 7 * sizeof(wchar_t));
    // Holds 2 characters, but the value needs 7. The call must report the needed size and leave
    // the "x" alone.
    wchar_t small[2] = L"x";
    size = sizeof small;
    EXPECT_EQ(RegQueryValueExW(key, L"Language", nullptr, nullptr, small, &size), ERROR_MORE_DATA);
    EXPECT_EQ(size, 7 * sizeof(wchar_t));
    EXPECT_STREQ(small, L"x");

    EXPECT_EQ(Write(key, L"Old", L"x") | RegDeleteValueW(key, L"OLD"), 0);
    EXPECT_EQ(RegDeleteValueW(key, L"Old"), ERROR_FILE_NOT_FOUND);

    // Names keep the letter case in which they were first written.
    wchar_t name[20];
    const wchar_t* const names[] = {L"Language", L"", L"Count"};
    for (DWORD i = 0; i < 3; ++i) {
        // Goes in as the room in the buffer and comes back as the length of the name, so it has to
        // be set again for each call.
        DWORD length = 20;
        EXPECT_EQ(RegEnumValueW(key, i, name, &length, nullptr, nullptr, nullptr, nullptr), 0);
        EXPECT_STREQ(name, names[i]);
    }
    DWORD length = 20;
    EXPECT_EQ(RegEnumValueW(key, 3, name, &length, nullptr, nullptr, nullptr, nullptr), ERROR_NO_MORE_ITEMS);
    RegCloseKey(key);

    HKEY parent = nullptr;
    EXPECT_EQ(RegOpenKeyExW(HKEY_CURRENT_USER, L"software", 0, KEY_READ | KEY_WOW64_64KEY, &parent), 0);
    // Lists direct children only: Tamso is found, but Box below it is not. The assignment inside
    // the argument resets the length for this call.
    EXPECT_EQ(RegEnumKeyExW(parent, 0, name, &(length = 20), nullptr, nullptr, nullptr, nullptr), 0);
    EXPECT_STREQ(name, L"Tamso");
    EXPECT_EQ(RegEnumKeyExW(parent, 1, name, &(length = 20), nullptr, nullptr, nullptr, nullptr),
              ERROR_NO_MORE_ITEMS);
    // The key was opened for reading, so writing through it is refused.
    EXPECT_EQ(Write(parent, L"x", L"y"), ERROR_ACCESS_DENIED);
    RegCloseKey(parent);
    EXPECT_EQ(RegCloseKey(parent), ERROR_INVALID_HANDLE);
}

TEST_F(RegistryTest, ReadingCreatesNoFileAndMachinePartIsReadOnly) {
    EXPECT_EQ(Read(HKEY_CURRENT_USER, L"Software\\Missing", L"x"), L"no key");
    // No hive contains this key until something creates it.
    EXPECT_EQ(Read(HKEY_CURRENT_USER, L"Software", L"x"), L"no key");
    EXPECT_EQ(TmsKernel::RegistryHive(L"hkey_local_machine"), HKEY_LOCAL_MACHINE);
    EXPECT_EQ(TmsKernel::RegistryHive(L"HKEY_USERS"), nullptr);
    HKEY key = nullptr;
    EXPECT_EQ(RegOpenKeyExW(nullptr, L"Software", 0, KEY_READ, &key), ERROR_INVALID_HANDLE);
    EXPECT_EQ(
        RegCreateKeyExW(HKEY_LOCAL_MACHINE, L"New", 0, nullptr, 0, KEY_ALL_ACCESS, nullptr, &key, nullptr),
        ERROR_ACCESS_DENIED);

    const std::wstring system =
        Read(HKEY_LOCAL_MACHINE, L"SOFTWARE\\Microsoft\\Windows NT\\CurrentVersion", L"ProductName");
    EXPECT_NE(system, L"no value");
    EXPECT_FALSE(system.empty());

    // An empty path opens the hive itself, so the key exists and just the value is missing.
    EXPECT_EQ(Read(HKEY_CURRENT_USER, L"", L"x"), L"no value");
    EXPECT_FALSE(TmsKernel::GetFileInfo(folder.Wide("registry.db")));
}

TEST_F(RegistryTest, ReadsMachinePartFromInstalledFiles) {
    // Static, because a lambda without captures can still reach it. It keeps its text between
    // repeated runs, hence the clear().
    static std::wstring log;
    log.clear();
    TmsKernel::SetLog([](std::wstring_view text) { log += text; });
    const auto read = [](const wchar_t* name) {
        return Read(HKEY_LOCAL_MACHINE, L"Software\\Tamso\\Box", name);
    };

    // The user's file may contain a machine part that an older version of this library has written. The files
    // of the installation override its values.
    RegCloseKey(Create(L"Software"));
    sqlite3* store = nullptr;
    ASSERT_EQ(sqlite3_open(folder.Path("registry.db").c_str(), &store), SQLITE_OK);
    // Keys 50, 51 and 52 form the path Software, Tamso, Box, and `folded` holds the whole path in
    // lower case. Each value has 8 bytes, which is one letter and the terminating null.
    EXPECT_EQ(sqlite3_exec(store, R"(
        INSERT INTO keys (id, parent, folded, name) SELECT 50, id, 'hkey_local_machine\software', 'Software' FROM keys
            WHERE folded = 'hkey_local_machine';
        INSERT INTO keys (id, parent, folded, name) VALUES (51, 50, 'hkey_local_machine\software\tamso', 'Tamso'),
            (52, 51, 'hkey_local_machine\software\tamso\box', 'Box');
        INSERT INTO vals (key, folded, name, type, data) VALUES (52, 'language', 'Language', 1, X'6100000000000000'),
            (52, 'old', 'Old', 1, X'6200000000000000'))",
                           nullptr, nullptr, nullptr),
              SQLITE_OK);
    sqlite3_close(store);
    TmsKernel::SetRegistryFile(folder.Wide("registry.db"));
    EXPECT_EQ(read(L"Language"), L"a");

    // Covers what the parser must cope with: a comment, both kinds of line ends, an empty line,
    // another letter case, and a blank at the end of a value. Just the first "=" separates name
    // and value, so the address keeps its own.
    std::ofstream(folder.Path("10-suite.conf"))
        << "# For everybody\r\n\n[software\\Tamso\\BOX]\r\nlanguage = de\r\n"
           "Guide=https://example.com/?a=%s \n";
    // Starts with a byte order mark, which must not hide the section. Its "fr" wins over the "de"
    // of 10-suite.conf.
    std::ofstream(folder.Path("20-site.conf")) << "\xEF\xBB\xBF[Software\\Tamso\\Box]\nLanguage = fr\n";
    std::ofstream(folder.Path("30-broken.conf")) << "[Software\\Tamso\\Box]\nLanguage = it\nGuide\n";
    // Not a .conf file, so its "nl" must not show up.
    std::ofstream(folder.Path("notes.txt")) << "[Software\\Tamso\\Box]\nLanguage = nl\n";
    EXPECT_EQ(read(L"Language"), L"fr");
    EXPECT_EQ(read(L"Guide"), L"https://example.com/?a=%s");
    // No installed file sets this name, so the value from the database stays visible.
    EXPECT_EQ(read(L"Old"), L"b");
    EXPECT_NE(log.find(L"30-broken.conf: line 3: expected NAME=VALUE"), std::wstring::npos);

    // Programs cannot change the machine part. It only changes when the installation's files do.
    HKEY key = nullptr;
    EXPECT_EQ(RegOpenKeyExW(HKEY_LOCAL_MACHINE, L"Software\\Tamso\\Box", 0, KEY_ALL_ACCESS, &key),
              ERROR_ACCESS_DENIED);
    EXPECT_EQ(Write(HKEY_LOCAL_MACHINE, L"Language", L"x"), ERROR_ACCESS_DENIED);
    // The next read must notice the missing file by itself, without another call of
    // SetRegistryFile.
    std::filesystem::remove(folder.Path("20-site.conf"));
    EXPECT_EQ(read(L"Language"), L"de");
    TmsKernel::SetLog(nullptr);
}

TEST_F(RegistryTest, LogsOnceThatSettingsCannotBeSaved) {
    static std::wstring log;
    log.clear();
    TmsKernel::SetLog([](std::wstring_view text) { log += text; });
    std::ofstream(folder.Path("file")) << "in place of a folder";
    TmsKernel::SetRegistryFile(folder.Wide("file/registry.db"));
    HKEY key = nullptr;
    // Both attempts must fail with the same error, but the log is compared as a whole and may
    // contain the message once.
    for (int i = 0; i < 2; ++i)
        EXPECT_EQ(
            RegCreateKeyExW(HKEY_CURRENT_USER, L"A", 0, nullptr, 0, KEY_ALL_ACCESS, nullptr, &key, nullptr),
            ERROR_WRITE_FAULT);
    EXPECT_EQ(log, L"The settings cannot be saved in " + folder.Wide("file/registry.db") + L"\n");
    TmsKernel::SetLog(nullptr);
}

TEST_F(RegistryTest, RenamesDamagedFileAndCreatesNewOne) {
    const std::string garbage(5000, 'x');
    std::ofstream(folder.Path("registry.db")) << garbage;
    EXPECT_EQ(Read(HKEY_CURRENT_USER, L"Software", L"x"), L"no key");
    EXPECT_EQ(TmsKernel::ReadFile(folder.Wide("registry.db.damaged-1")), garbage);

    const HKEY key = Create(L"Software");
    EXPECT_EQ(Write(key, L"x", L"first"), 0);
    TmsKernel::SetRegistryFile(folder.Wide("registry.db"));  // same path as before; this closes the file

    // Damages the file, except for its header. Writing to the open key still succeeds, because a new file
    // replaces the damaged one.
    std::fstream file(folder.Path("registry.db"), std::ios::in | std::ios::out | std::ios::binary);
    // The header of an SQLite file is 100 bytes long. With it intact, the file still looks like a
    // database when it is opened.
    file.seekp(100);
    file << std::string(8000, '\xFF');
    file.close();
    EXPECT_EQ(Write(key, L"x", L"again"), 0);
    EXPECT_EQ(Read(HKEY_CURRENT_USER, L"Software", L"x"), L"again");
    EXPECT_TRUE(TmsKernel::GetFileInfo(folder.Wide("registry.db.damaged-2")));
    RegCloseKey(key);
}

// Several processes write at the same time, and one of them is killed. Each value must be there if the call
// that wrote it has returned.
TEST_F(RegistryTest, NothingIsLostWhenAWriterIsKilled) {
    constexpr int writers = 4, values = 200;
    int progress[2];
    ASSERT_EQ(pipe(progress), 0);
    pid_t children[writers];
    for (int writer = 0; writer < writers; ++writer) {
        children[writer] = fork();
        // The parent goes on to fork the next writer. A child continues below and leaves through
        // _exit, so it neither forks nor runs the rest of the test.
        if (children[writer] != 0) continue;
        const HKEY key = Create((L"Writer" + std::to_wstring(writer)).c_str());
        // Writer 0 has no end of its own and goes on until it is killed. The others stop after 200
        // values.
        for (int i = 0; writer == 0 || i < values; ++i) {
            if (Write(key, std::to_wstring(i).c_str(), std::to_wstring(i)) != 0) _exit(1);
            // Reports a number after its value was written, so whatever the parent reads here must
            // be in the registry. So few bytes go through a pipe in one piece.
            if (writer == 0 && write(progress[1], &i, sizeof i) < 0) _exit(1);
        }
        _exit(0);
    }
    int last = 0;
    while (last < values && read(progress[0], &last, sizeof last) == sizeof last) {
    }
    kill(children[0], SIGKILL);
    // The reading below ends when no process holds the write end any more, so the parent has to
    // close its own. The other writers inherited it too and are waited for in this way.
    close(progress[1]);
    // Collects the reports sent before the kill. At the end of the pipe, `last` keeps the highest
    // number reported.
    while (read(progress[0], &last, sizeof last) == sizeof last) {
    }
    close(progress[0]);
    for (const pid_t child : children) {
        int status = 0;
        waitpid(child, &status, 0);
        // Writer 0 must have died from the signal, which shows that it was still writing.
        EXPECT_TRUE(child == children[0] ? WIFSIGNALED(status)
                                         : WIFEXITED(status) && WEXITSTATUS(status) == 0);
    }
    // Includes `last` itself, because its write had returned. A later value may or may not exist,
    // so it is not checked.
    for (int i = 0; i <= last; ++i)
        ASSERT_EQ(Read(HKEY_CURRENT_USER, L"Writer0", std::to_wstring(i).c_str()), std::to_wstring(i));
    for (int writer = 1; writer < writers; ++writer)
        for (int i = 0; i < values; ++i)
            ASSERT_EQ(Read(HKEY_CURRENT_USER, (L"Writer" + std::to_wstring(writer)).c_str(),
                           std::to_wstring(i).c_str()),
                      std::to_wstring(i));
}

}  // namespace
