/*
 * Provides Windows functions for processes, mutexes, waiting, environment variables and debug
 * output on top of POSIX. A handle is a pointer to a KernelObject that MakeHandle gives away and
 * CloseHandle deletes, except for the value -1, which means this process. WaitForSingleObject and
 * ReleaseMutex pass the call on to the object; for a mutex, it ends in a SharedMutex, which all
 * handles for the same lock file share. Debug output goes to the function set by SetLog, or else
 * to standard error if logging is wanted.
 */
#include "platform/kernel/process.h"

#include "platform/kernel/files.h"
#include "platform/kernel/log.h"
#include "platform/kernel/text.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <chrono>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <map>
#include <thread>
#include <utility>

namespace {

using Clock = std::chrono::steady_clock;
using TmsKernel::KernelObject;
using TmsKernel::ToUtf8;

// INFINITE is the largest DWORD, so at first this limits nothing.
std::atomic<DWORD> waitLimit = INFINITE;
std::atomic<TmsKernel::LogFunction> testLog = nullptr;

// A mutex to which this process may have several handles. Other processes are excluded by a lock on a file,
// which the system releases if this process dies.
class SharedMutex {
public:
    explicit SharedMutex(std::string lockFile) : path(std::move(lockFile)) {}

    // Takes `owner` against other threads first, then the file against other processes. So only
    // the thread that holds `owner` touches `depth` and `file`.
    DWORD Lock(DWORD milliseconds) {
        const auto end = Clock::now() + std::chrono::milliseconds(milliseconds);
        const bool isEndless = milliseconds == INFINITE;
        if (isEndless) {
            owner.lock();
        } else if (!owner.try_lock_until(end)) {
            return WAIT_TIMEOUT;
        }
        // A thread that already has the mutex must not lock the file again: a second open file
        // would conflict with its own lock.
        const DWORD result = depth > 0 || path.empty() ? WAIT_OBJECT_0 : LockFile(isEndless, end);
        if (result != WAIT_OBJECT_0) {
            owner.unlock();
            return result;
        }
        ++depth;
        ownerThread = std::this_thread::get_id();
        return result;
    }

    // Each successful Lock needs its own Unlock. The check comes first because unlocking `owner`
    // from another thread is undefined behavior.
    bool Unlock() {
        if (ownerThread != std::this_thread::get_id()) return false;
        if (--depth == 0) {
            ownerThread = std::thread::id();
            // Closing the file releases its lock. This must come before `owner` is unlocked, as
            // the next thread then uses `file` itself.
            if (file >= 0) close(std::exchange(file, -1));
        }
        owner.unlock();
        return true;
    }

private:
    // Tries again and again, because `flock` cannot wait with a time limit. The pauses double from
    // 200 µs up to 10 ms. The time is checked after an attempt, so that a wait of 0 ms still makes
    // one.
    DWORD LockFile(bool isEndless, Clock::time_point end) {
        auto pause = std::chrono::microseconds(200);
        for (;;) {
            // Without O_CLOEXEC, a program started meanwhile would inherit the file and could keep
            // it locked.
            file = open(path.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
            if (file < 0) return WAIT_FAILED;
            if (flock(file, LOCK_EX | LOCK_NB) == 0 && IsFileInPlace()) return WAIT_OBJECT_0;
            close(std::exchange(file, -1));
            if (!isEndless && Clock::now() >= end) return WAIT_TIMEOUT;
            std::this_thread::sleep_for(pause);
            pause = std::min(pause * 2, std::chrono::microseconds(10000));
        }
    }

    // Whether the path still leads to the locked file. Otherwise another process may have locked a new file
    // of that name.
    bool IsFileInPlace() const {
        struct stat locked, named;
        return fstat(file, &locked) == 0 && stat(path.c_str(), &named) == 0 && locked.st_ino == named.st_ino;
    }

    std::string path;  // path of the lock file; empty: the mutex is only for this process
    std::recursive_timed_mutex owner;
    // Atomic, because Unlock reads it in threads that do not hold `owner`.
    std::atomic<std::thread::id> ownerThread;
    int depth = 0;
    int file = -1;
};

// One per handle. Closing a handle drops its share of the mutex but does not unlock it.
class MutexHandle : public KernelObject {
public:
    explicit MutexHandle(std::shared_ptr<SharedMutex> shared) : mutex(std::move(shared)) {}
    DWORD Wait(DWORD milliseconds) override { return mutex->Lock(milliseconds); }
    bool Release() override { return mutex->Unlock(); }

private:
    std::shared_ptr<SharedMutex> mutex;
};

// Returns the mutex of this lock file. The mutex is never deleted, because a thread may still own it after
// all handles to it were closed.
std::shared_ptr<SharedMutex> FindMutex(const std::string& path) {
    // Allocated and never freed, so that both still exist while static objects are destroyed at
    // exit.
    static std::mutex& guard = *new std::mutex;
    static auto& mutexes = *new std::map<std::string, std::shared_ptr<SharedMutex>>;
    const std::lock_guard lock(guard);
    std::shared_ptr<SharedMutex>& mutex = mutexes[path];
    if (!mutex) mutex = std::make_shared<SharedMutex>(path);
    return mutex;
}

// Escapes each byte that is not a letter or digit, "%" included, so that different names get
// different files and no separator remains: "Local\My App" becomes "Local%5CMy%20App".
std::string LockFileFor(std::wstring_view name) {
    const std::wstring folder = TmsKernel::GetProfileRoot() + L"Locks/";
    TmsKernel::CreateFolders(folder);
    std::string file;
    for (const char c : ToUtf8(name)) {
        char escaped[4] = {c};
        if (!isalnum(static_cast<unsigned char>(c)))
            std::snprintf(escaped, sizeof escaped, "%%%02X", c & 0xFF);
        file += escaped;
    }
    return TmsKernel::NativePath(folder) + file;
}

}  // namespace

// No object has this address. Functions that take a handle must compare with it before they cast.
HANDLE GetCurrentProcess() { return reinterpret_cast<HANDLE>(intptr_t{-1}); }
DWORD GetCurrentProcessId() { return static_cast<DWORD>(getpid()); }
DWORD GetCurrentThreadId() { return static_cast<DWORD>(gettid()); }

BOOL TerminateProcess(HANDLE process, UINT exitCode) {
    if (process != GetCurrentProcess()) return FALSE;
    // Ends at once: no destructors or exit handlers run, and buffered output is not written.
    _exit(static_cast<int>(exitCode));
}

HANDLE CreateMutexW(const void*, BOOL owned, const wchar_t* name) {
    auto shared = name && *name ? FindMutex(LockFileFor(name)) : std::make_shared<SharedMutex>(std::string());
    const HANDLE handle = TmsKernel::MakeHandle(std::make_unique<MutexHandle>(std::move(shared)));
    // Does not wait: if another thread or process has the mutex, the caller gets the handle
    // without owning it.
    if (owned) WaitForSingleObject(handle, 0);
    return handle;
}

BOOL ReleaseMutex(HANDLE mutex) {
    return mutex && mutex != GetCurrentProcess() && static_cast<KernelObject*>(mutex)->Release();
}

DWORD WaitForSingleObject(HANDLE object, DWORD milliseconds) {
    if (!object) return WAIT_FAILED;
    // With a limit of 5000, INFINITE becomes 5000, while 100 stays 100.
    milliseconds = std::min(milliseconds, waitLimit.load());
    if (object != GetCurrentProcess()) return static_cast<KernelObject*>(object)->Wait(milliseconds);
    Sleep(milliseconds);  // `object` is this process: waiting for its end can only time out
    return WAIT_TIMEOUT;
}

BOOL CloseHandle(HANDLE object) {
    if (!object) return FALSE;
    if (object != GetCurrentProcess()) delete static_cast<KernelObject*>(object);
    return TRUE;
}

void Sleep(DWORD milliseconds) {
    // INFINITE milliseconds are only about 49 days, hence the loop.
    do std::this_thread::sleep_for(std::chrono::milliseconds(milliseconds));
    while (milliseconds == INFINITE);
}

DWORD GetEnvironmentVariableW(const wchar_t* name, wchar_t* buffer, DWORD size) {
    const char* const value = std::getenv(ToUtf8(name ? name : L"").c_str());
    if (!value) return 0;
    const std::wstring text = TmsKernel::FromUtf8(value);
    if (buffer && size) *buffer = 0;
    // The result counts the final null only if the text does not fit: "abc" returns 3 for a size
    // of 4, but 4 for a size of 3, with an empty string in the buffer.
    if (!buffer || text.size() >= size) return static_cast<DWORD>(text.size() + 1);
    std::copy_n(text.c_str(), text.size() + 1, buffer);
    return static_cast<DWORD>(text.size());
}

void OutputDebugStringW(const wchar_t* text) {
    if (!text) return;
    // Reads `testLog` once, as another thread may reset it between the check and the call.
    if (const TmsKernel::LogFunction log = testLog) return log(text);
    if (!TmsKernel::IsLogWanted()) return;
    TmsKernel::WriteError(ToUtf8(text));
}

namespace TmsKernel {

// If standard error is a pipe without a reader, writing raises SIGPIPE, which would end the program. So the
// signal is blocked in this thread, and discarded afterwards.
void WriteError(std::string_view text) {
    sigset_t pipe, former, waiting;
    sigemptyset(&pipe);
    sigaddset(&pipe, SIGPIPE);
    // A SIGPIPE that was already waiting is not ours, so it is left for the program.
    sigpending(&waiting);
    pthread_sigmask(SIG_BLOCK, &pipe, &former);
    std::fwrite(text.data(), 1, text.size(), stderr);
    constexpr timespec atOnce = {};
    // Takes the signal without waiting for one. It has to be gone before the former mask returns,
    // or it would be delivered then.
    if (!sigismember(&waiting, SIGPIPE)) sigtimedwait(&pipe, nullptr, &atOnce);
    pthread_sigmask(SIG_SETMASK, &former, nullptr);
}

HANDLE MakeHandle(std::unique_ptr<KernelObject> object) { return object.release(); }

HANDLE CreateFileMutex(const wchar_t* path) {
    return MakeHandle(std::make_unique<MutexHandle>(FindMutex(NativePath(path))));
}

void SetWaitLimit(DWORD milliseconds) { waitLimit = milliseconds; }

void SetLog(LogFunction log) { testLog = log; }
bool IsLogWanted() {
#ifdef NDEBUG
    constexpr bool isDefault = false;
#else
    constexpr bool isDefault = true;
#endif
    // Read once, at the first call: later changes of the variable have no effect, whereas
    // `testLog` is checked each time.
    static const char* const setting = std::getenv("TMS_LOG");
    return testLog || (setting ? std::string_view(setting) != "0" : isDefault);
}

}  // namespace TmsKernel
