/*
 * Checks process, module and shell functions through their Win32-style calls, with real forks,
 * pipes and signals where a second process matters. A forked child does the risky part and reports
 * through a pipe or its exit status, which the parent judges after waitpid. The module and shell
 * tests change state that the whole test program shares, such as registered modules, the call
 * recorder and the printer list, and clear it at their end.
 */
#include "platform/kernel/process.h"
#include "platform/kernel/log.h"
#include "platform/kernel/modules.h"
#include "platform/kernel/shell.h"
#include "tests/support/folder.h"

#include <dlfcn.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <thread>

namespace {

// Tries to lock the mutex on another thread, without waiting. Returns the result.
DWORD TryLockOnOtherThread(HANDLE mutex) {
    DWORD result = WAIT_FAILED;
    std::thread([&] {
        result = WaitForSingleObject(mutex, 0);
        // The lock belongs to the thread that took it, so it is given back here, before this
        // thread ends.
        if (result == WAIT_OBJECT_0) ReleaseMutex(mutex);
    }).join();
    return result;
}

TEST(ProcessTest, MutexBelongsToOneThreadOfOneProcess) {
    const TestFolder folder;
    const std::wstring path = folder.Wide("lock");
    const HANDLE mutex = TmsKernel::CreateFileMutex(path.c_str());
    const HANDLE same = TmsKernel::CreateFileMutex(path.c_str());
    EXPECT_EQ(WaitForSingleObject(mutex, 60000), WAIT_OBJECT_0);
    // Both handles name one file and share one lock count, which is 2 after this line. The
    // releases below bring it to 1 and then 0, so the other thread still times out after the first
    // one, and a third release fails.
    EXPECT_EQ(WaitForSingleObject(same, 60000), WAIT_OBJECT_0) << "the owner may lock it again";
    EXPECT_EQ(TryLockOnOtherThread(mutex), WAIT_TIMEOUT);
    EXPECT_TRUE(ReleaseMutex(mutex));
    EXPECT_EQ(TryLockOnOtherThread(mutex), WAIT_TIMEOUT);
    EXPECT_TRUE(ReleaseMutex(mutex));
    EXPECT_FALSE(ReleaseMutex(mutex));
    EXPECT_EQ(TryLockOnOtherThread(mutex), WAIT_OBJECT_0);

    // Another process locks the mutex and is killed.
    int ready[2];
    ASSERT_EQ(pipe(ready), 0);
    const pid_t child = fork();
    if (child == 0) {
        WaitForSingleObject(mutex, INFINITE);
        // Tells the parent that the child now holds the lock. Without this byte, the parent could
        // try the mutex too early and get it.
        [[maybe_unused]] const ssize_t told = write(ready[1], "x", 1);
        pause();
    }
    char byte;
    EXPECT_EQ(read(ready[0], &byte, 1), 1);
    // The child keeps the lock until it is killed, so without this limit the next wait would last
    // the full 60000 ms.
    TmsKernel::SetWaitLimit(1);
    EXPECT_EQ(WaitForSingleObject(mutex, 60000), WAIT_TIMEOUT);
    TmsKernel::SetWaitLimit(INFINITE);
    kill(child, SIGKILL);
    waitpid(child, nullptr, 0);
    EXPECT_EQ(WaitForSingleObject(mutex, 60000), WAIT_OBJECT_0);
    EXPECT_TRUE(ReleaseMutex(mutex));
    EXPECT_TRUE(CloseHandle(mutex) && CloseHandle(same));
}

// Starting a program takes two processes, but the system may allow only one more.
TEST(ProcessTest, AProgramThatTheSystemRefusesIsReportedAsNotStarted) {
    // The child gives up root and lowers its own process limit, which must not happen to the test
    // program itself.
    const pid_t child = fork();
    if (child == 0) {
        constexpr uid_t user = 60123;  // a user without other processes, because root has no limit
        // The child already counts as one process of this user, so a limit of 2 leaves room for
        // one more.
        constexpr rlimit processes{2, 2};
        if (setresuid(user, user, user) != 0 || setrlimit(RLIMIT_NPROC, &processes) != 0) _exit(2);
        // The result becomes the exit code: false ends as 0, which the parent expects. Code 2
        // stands for a failed setup and skips the test.
        _exit(TmsKernel::Spawn({"true"}, {}));
    }
    int status = -1;
    waitpid(child, &status, 0);
    if (WIFEXITED(status) && WEXITSTATUS(status) == 2) GTEST_SKIP() << "needs root";
    EXPECT_EQ(status, 0);
}

// The reader of standard error may have exited, as in a pipe to `head`.
TEST(ProcessTest, WritingErrorsWithoutReaderDoesNotEndProcess) {
    const pid_t child = fork();
    if (child == 0) {
        int ends[2];
        if (pipe(ends) || dup2(ends[1], STDERR_FILENO) < 0) _exit(2);
        // This was the sole read end. A write to standard error now raises SIGPIPE, which by
        // default ends the process.
        close(ends[0]);
        TmsKernel::WriteError("nobody reads this\n");
        sigset_t left;
        // A SIGPIPE that was blocked during the write and left pending could still strike later,
        // so a pending one gives exit code 1.
        _exit(sigpending(&left) || sigismember(&left, SIGPIPE));
    }
    int status = -1;
    waitpid(child, &status, 0);
    EXPECT_EQ(status, 0);
}

int attached = 0;
bool acceptsAttach = true;
BOOL Entry(HINSTANCE, DWORD reason, void*) {
    // Keeps a balance: 1 while the module is attached, 0 again after it is detached.
    attached += reason == DLL_PROCESS_ATTACH ? 1 : -1;
    return acceptsAttach;
}
void Function() {}

TEST(ModulesTest, FindsAndLoadsRegisteredModules) {
    EXPECT_EQ(GetModuleHandleW(L"UnitTestMarker.dll"), nullptr);
    TmsKernel::RegisterModule(L"UnitTestMarker.dll");
    EXPECT_NE(GetModuleHandleW(L"unittestmarker"), nullptr);
    TmsKernel::UnregisterModule(L"UnitTestMarker.dll");
    EXPECT_EQ(GetModuleHandleW(L"UnitTestMarker.dll"), nullptr);
    EXPECT_EQ(LoadLibraryW(L"TmsInterop.dll"), nullptr);
    EXPECT_EQ(GetProcAddress(nullptr, "NoSuchFunctionAnywhere"), nullptr);
    EXPECT_NE(GetModuleHandleW(nullptr), nullptr);

    TmsKernel::RegisterModule(L"Plugin.dll", {{"Function", Function}}, Entry);
    // The folder and the letter case do not matter for a registered module, nor does a missing
    // ".dll" in the next call. The second load returns the same module without calling Entry
    // again.
    const HMODULE module = LoadLibraryW(L"\\some folder\\PLUGIN.DLL");
    EXPECT_EQ(LoadLibraryW(L"plugin"), module);
    EXPECT_EQ(attached, 1);
    EXPECT_EQ(GetProcAddress(module, "Function"), Function);
    EXPECT_EQ(GetProcAddress(module, "function"), nullptr);
    // Two loads need two calls of FreeLibrary. The last one detaches the module, so a third one
    // fails.
    EXPECT_TRUE(FreeLibrary(module) && FreeLibrary(module));
    EXPECT_EQ(attached, 0);
    EXPECT_FALSE(FreeLibrary(module));
    // Entry now returns false, which makes the load fail.
    acceptsAttach = false;
    EXPECT_EQ(LoadLibraryW(L"Plugin.dll"), nullptr);
    TmsKernel::UnregisterModule(L"Plugin.dll");
}

TEST(ModulesTest, FindsOnlyFunctionsOfLibraryItself) {
    Dl_info sqlite;
    ASSERT_TRUE(dladdr(dlsym(RTLD_DEFAULT, "sqlite3_libversion"), &sqlite));
    const HMODULE module = LoadLibraryW(TmsKernel::FromUtf8(sqlite.dli_fname).c_str());
    ASSERT_TRUE(module);
    EXPECT_TRUE(GetProcAddress(module, "sqlite3_libversion"));
    // A plain dlsym on a library handle also searches the libraries it depends on and would find
    // malloc.
    EXPECT_FALSE(GetProcAddress(module, "malloc")) << "a function of another library that it needs";
    EXPECT_TRUE(FreeLibrary(module));
}

TEST(ShellTest, RecordsCallsAndListsPrinters) {
    std::vector<TmsKernel::ShellCall> calls;
    TmsKernel::RecordShellCalls(&calls);
    const auto run = [](const wchar_t* verb, const wchar_t* target) {
        return reinterpret_cast<intptr_t>(ShellExecuteW(nullptr, verb, target, L"a b", nullptr, 1));
    };
    EXPECT_GT(run(L"open", L"https://example.com/?a=1&b=$(x)"), 32);
    EXPECT_LE(run(L"open", L"msinfo32.exe"), 32);
    EXPECT_LE(run(L"print", L"/a"), 32);
    TmsKernel::RecordShellCalls(nullptr);
    EXPECT_LE(run(nullptr, L"/no/such/file"), 32);
    EXPECT_LE(run(nullptr, L"file://"), 32);
    ASSERT_EQ(calls.size(), 2u);
    EXPECT_EQ(calls[0].target, L"https://example.com/?a=1&b=$(x)");
    EXPECT_EQ(calls[0].parameters, L"a b");

    TmsKernel::SetPrinters({{L"Laser", L"Laser driver", L"/etc/laser.ppd", L"USB1", 0x0102},
                            {L"Far", L"Driver", L"/x", L"", 0, PRINTER_ENUM_CONNECTIONS}});
    DWORD needed = 0, count = 0;
    // The first call has no buffer, so it fails but returns the needed size in bytes. The second
    // call fills a buffer of that size. GetPrinterDriverW below works the same way.
    EXPECT_FALSE(EnumPrintersW(PRINTER_ENUM_LOCAL, nullptr, 2, nullptr, 0, &needed, &count));
    std::vector<char> buffer(needed);
    EXPECT_TRUE(EnumPrintersW(PRINTER_ENUM_LOCAL, nullptr, 2, buffer.data(), needed, &needed, &count));
    ASSERT_EQ(count, 1u);
    const auto* const info = reinterpret_cast<const PRINTER_INFO_2W*>(buffer.data());
    EXPECT_STREQ(info->pDriverName, L"Laser driver");
    EXPECT_EQ(info->pDevMode->dmDriverVersion, 0x0102);
    HANDLE printer = nullptr;
    ASSERT_TRUE(OpenPrinterW(info->pPrinterName, &printer, nullptr));
    EXPECT_FALSE(GetPrinterDriverW(printer, nullptr, 2, nullptr, 0, &needed));
    std::vector<char> driver(needed);
    EXPECT_TRUE(GetPrinterDriverW(printer, nullptr, 2, driver.data(), needed, &needed));
    EXPECT_STREQ(reinterpret_cast<const DRIVER_INFO_2W*>(driver.data())->pDriverPath, L"/etc/laser.ppd");
    EXPECT_TRUE(ClosePrinter(printer));
    TmsKernel::SetPrinters({});
    // Without printers no space is needed, so even the call without a buffer succeeds.
    EXPECT_TRUE(EnumPrintersW(PRINTER_ENUM_LOCAL, nullptr, 2, nullptr, 0, &needed, &count));
    EXPECT_EQ(count, 0u);
}

}  // namespace
