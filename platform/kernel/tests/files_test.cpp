/*
 * Tests the file functions, and the search for graphics adapters, on real files in temporary
 * folders. Most tests prepare a TestFolder with the standard library, using Path for native names,
 * and then call the tested function with the same name from Wide. Where many inputs matter, a
 * table of cases is run through one check. The tests of ReplaceFile look at what is left after a
 * failure as well as at the new contents. One of them changes users, so it is skipped without
 * root.
 */
#include "platform/kernel/files.h"
#include "platform/kernel/system.h"
#include "tests/support/folder.h"

#include <grp.h>
#include <sys/mman.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

#include <fstream>

namespace {

TEST(FilesTest, FindsNamesWithoutRegardToCase) {
    const TestFolder folder;
    std::filesystem::create_directories(folder.Path("Languages/EN"));
    for (const char* name : {"Languages/EN/UserUIConfig.xslt", "Readme.txt", "README.TXT", "a|b.txt"})
        std::ofstream(folder.Path(name)) << name;

    // Slashes of both kinds separate folders, and an exact name wins over one that differs in
    // case. "%7C" stands for "|". Where nothing exists yet, the rest of the path stays as asked,
    // so that new files can be created: only "LANGUAGES" is corrected in the last case.
    const struct {
        const char* asked;
        const char* found;
    } cases[] = {
        {"languages\\en/USERUICONFIG.XSLT", "Languages/EN/UserUIConfig.xslt"},
        {"Readme.txt", "Readme.txt"},
        {"readme.TXT", "README.TXT"},  // two files match; this is the first one in sorted order
        {"a%7Cb.txt", "a|b.txt"},
        {"LANGUAGES\\New\\File", "Languages/New/File"},
    };
    for (const auto& [asked, found] : cases)
        EXPECT_EQ(TmsKernel::NativePath(folder.Wide(asked)), folder.Path(found));
    EXPECT_EQ(TmsKernel::NativePath(L"C:\\Windows"), "");
    EXPECT_FALSE(TmsKernel::GetFileInfo(L"C:\\"));
}

TEST(SystemTest, ListsAdaptersWithConnectedMonitors) {
    const TestFolder folder;
    const auto write = [&](const std::string& file, const char* text) {
        std::filesystem::create_directories(std::filesystem::path(folder.Path(file)).parent_path());
        std::ofstream(folder.Path(file)) << text;
    };
    // Nothing has been written yet: missing folders give an empty text, not an exception.
    EXPECT_EQ(TmsKernel::GetGraphicsAdapters(folder.Path("")), L"");
    // The code 3e9b appears below both makers, so a search that ignores the maker would find
    // "None" first.
    write("usr/share/misc/pci.ids",
          "# list\n1002  Other\n\t3e9b  None\n8086  Maker\n\t3e9a  No\n\t3e9b  Fast 9\n");
    // card0 has a full entry in the list. card1 has no connected monitor and is left out. The
    // device of card2 is not listed, so only its maker is named.
    for (const char* card : {"card0", "card1", "card2"}) {
        const std::string path = std::string("sys/class/drm/") + card;
        write(path + "-HDMI-A-1/status", card == std::string("card1") ? "disconnected\n" : "connected\n");
        write(path + "/device/vendor", "0x8086\n");
        write(path + "/device/device", card == std::string("card0") ? "0x3e9b\n" : "0x0001\n");
    }
    EXPECT_EQ(TmsKernel::GetGraphicsAdapters(folder.Path("")), L"Maker Fast 9, Maker");
}

TEST(FilesTest, ListsByPattern) {
    // "?" needs exactly one character, while "*" also accepts none. "*.*" matches names without a
    // dot, as on Windows. For "aab" and "*ab", the first "a" looks like a match but leads nowhere,
    // so the matcher must go back and let "*" take it.
    const struct {
        const wchar_t* name;
        const wchar_t* pattern;
        bool matches;
    } cases[] = {
        {L"AppExtra.xslt", L"app*.XSLT", true},
        {L"AppExtra.xslt", L"User*.xslt", false},
        {L"abc", L"a?c", true},
        {L"ac", L"a?c", false},
        {L"aXbXc", L"*b*c", true},
        {L"noDot", L"*.*", true},
        {L"", L"*", true},
        {L"a", L"", false},
        {L"aab", L"*ab", true},
    };
    for (const auto& [name, pattern, matches] : cases)
        EXPECT_EQ(TmsKernel::MatchesPattern(name, pattern), matches) << TmsKernel::ToUtf8(name);

    const TestFolder folder;
    std::filesystem::create_directory(folder.Path("sub"));
    // The entries may come in any order, so the loop collects what it has seen. The parent folder
    // belongs to the list too.
    bool hasParent = false, hasFolder = false;
    for (const TmsKernel::FolderEntry& entry : TmsKernel::ListFolder(folder.Wide(""), L"*")) {
        hasParent |= entry.name == L"..";
        hasFolder |= entry.name == L"sub" && entry.isFolder;
    }
    EXPECT_TRUE(hasParent && hasFolder);
}

TEST(FilesTest, ReadsOnlyRegularFiles) {
    const TestFolder folder;
    // Opening a pipe that nobody writes to would block, and /dev/zero never ends, so ReadFile must
    // refuse both instead of trying to read.
    ASSERT_EQ(mkfifo(folder.Path("pipe").c_str(), 0600), 0);
    for (const std::wstring& path : {folder.Wide(""), folder.Wide("pipe"), std::wstring(L"/dev/zero")})
        EXPECT_FALSE(TmsKernel::ReadFile(path)) << TmsKernel::ToUtf8(path);
}

TEST(FilesTest, FailedReplacementKeepsOldFile) {
    const TestFolder folder;
    const std::wstring path = folder.Wide("workspace");
    // Must neither block the first replacement nor remain: the count at the end allows one file
    // only.
    std::ofstream(folder.Path("workspace.unfinished")) << "by a killed process";
    EXPECT_TRUE(TmsKernel::ReplaceFile(path, "one"));
    // Renaming a new file over this one would need only the folder's permission, so the refusal
    // has to come from the file's own mode.
    chmod(folder.Path("workspace").c_str(), 0444);
    EXPECT_FALSE(TmsKernel::ReplaceFile(path, "two"));
    EXPECT_EQ(TmsKernel::ReadFile(path), "one");
    chmod(folder.Path("workspace").c_str(), 0640);
    // Must replace the existing file in spite of the case, not create a second one beside it.
    EXPECT_TRUE(TmsKernel::ReplaceFile(folder.Wide("WORKSPACE"), "two"));
    EXPECT_EQ(TmsKernel::ReadFile(path), "two");
    EXPECT_FALSE(TmsKernel::ReplaceFile(folder.Wide("missing/workspace"), "x"));
    // 255 bytes, the longest name that a file can have.
    const std::wstring longest = folder.Wide("") + std::wstring(85, L'\x754C');
    // The character takes 3 bytes in UTF-8, and 85 * 3 = 255. There is no room for a suffix, so a
    // temporary name cannot be this name with something added.
    EXPECT_TRUE(TmsKernel::ReplaceFile(longest, "x"));
    EXPECT_TRUE(DeleteFileW(longest.c_str()));
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder.Path("")), {}), 1)
        << "no temporary file must remain";

    SYSTEMTIME time;
    EXPECT_TRUE(FileTimeToSystemTime(&TmsKernel::GetFileInfo(path)->lastWrite, &time));
    EXPECT_GE(time.wYear, 2020);
    // The low half comes first. Together the halves count steps of 100 nanoseconds since the start
    // of 1601.
    const FILETIME known{0xD53E8000, 0x019DB1DE};  // the first second of 1970
    EXPECT_TRUE(FileTimeToSystemTime(&known, &time));
    // The third value is the day of the week, counted from Sunday as 0: a Thursday.
    EXPECT_EQ(time, (SYSTEMTIME{1970, 1, 4, 1, 0, 0, 0, 0}));
}

// For instance a large download that the user saves once more.
TEST(FilesTest, ReplacesFileLargerThanMemory) {
    const TestFolder folder;
    // 1 TiB in all, of which 1 MiB can be read.
    constexpr size_t size = size_t{1} << 40, readable = size_t{1} << 20;
    std::ofstream(folder.Path("large")) << "old";
    // Extends the file without writing data, so that on file systems with sparse files it takes
    // hardly any space.
    std::filesystem::resize_file(folder.Path("large"), size);
    // Only the beginning of the new contents can be read, so that writing soon fails.
    void* const contents = mmap(nullptr, size, PROT_NONE, MAP_PRIVATE | MAP_ANONYMOUS | MAP_NORESERVE, -1, 0);
    // The mapping only reserves addresses. When write reaches the unreadable part, the system call
    // returns an error, whereas reading it in the program itself would crash. The new contents
    // must therefore go to the file directly, not through a copy in memory.
    ASSERT_EQ(mprotect(contents, readable, PROT_READ), 0);
    EXPECT_FALSE(TmsKernel::ReplaceFile(folder.Wide("large"), {static_cast<const char*>(contents), size}));
    munmap(contents, size);
}

// Needs root, to change the owner of files and the user of a process.
TEST(FilesTest, ReplacedFileStaysWritableForItsGroup) {
    if (geteuid() != 0) GTEST_SKIP() << "needs root";
    constexpr gid_t team = 4242;
    constexpr uid_t colleague = 4343, user = 4444;
    // In a 0777 folder the user may create and rename files. In a 0755 folder the user can do
    // neither, and can only write into the existing file. The sticky bit of 01777 allows new
    // files, but not replacing or deleting those of others, which includes the leftover in the
    // last case.
    constexpr struct {
        mode_t folder;
        const char* leftover;  // unfinished file of another user, whose program was killed
    } cases[] = {{0777, nullptr}, {0755, nullptr}, {01777, nullptr}, {01777, "shared.unfinished"}};
    for (const auto& [mode, leftover] : cases) {
        const TestFolder folder;
        for (const char* const name : {"shared", leftover}) {
            if (!name) continue;
            std::ofstream(folder.Path(name)) << "the colleague's";
            ASSERT_EQ(chown(folder.Path(name).c_str(), colleague, team), 0);
            // Set explicitly, because the umask may have removed the group's right to write when
            // the file was created.
            chmod(folder.Path(name).c_str(), 0664);
        }
        chmod(folder.Path("").c_str(), mode);
        // A separate process, because giving up root cannot be undone and the next case needs it
        // again.
        const pid_t saving = fork();
        if (!saving) {
            // The order matters: after setuid the process may no longer change its groups. `team`
            // is only an additional group here; the main group is 4444, which a new file would
            // normally get.
            const bool isUser = !setgroups(1, &team) && !setgid(user) && !setuid(user);
            // _exit skips destructors, so the child does not delete the folder that the parent
            // still examines.
            _exit(isUser && TmsKernel::ReplaceFile(folder.Wide("shared"), "new") ? 0 : 1);
        }
        // Starts as a failure, in case waitpid does not set it.
        int status = 1;
        waitpid(saving, &status, 0);
        EXPECT_EQ(status, 0) << std::oct << mode;
        struct stat saved {};
        stat(folder.Path("shared").c_str(), &saved);
        EXPECT_EQ(TmsKernel::ReadFile(folder.Wide("shared")), "new") << std::oct << mode;
        // Group and mode must survive whichever way the file was replaced, or the colleague could
        // no longer save it.
        EXPECT_EQ(saved.st_gid, team) << std::oct << mode;
        EXPECT_EQ(saved.st_mode & 0777, 0664u) << std::oct << mode;
    }
}

}  // namespace
