#pragma once
// Processes, threads and what they wait for.

#include "platform/kernel/types.h"

#include <memory>
#include <mutex>
#include <string_view>

HANDLE GetCurrentProcess();
DWORD GetCurrentProcessId();  // never 0
DWORD GetCurrentThreadId();
// Ends this process at once, without running destructors. Fails for every other process.
BOOL TerminateProcess(HANDLE process, UINT exitCode);

inline constexpr DWORD INFINITE = 0xFFFFFFFF;
inline constexpr DWORD WAIT_OBJECT_0 = 0;
inline constexpr DWORD WAIT_TIMEOUT = 258;
inline constexpr DWORD WAIT_FAILED = 0xFFFFFFFF;

// Creates or opens the mutex of this name, which all processes of the user share. Without a name, creates one
// for this process only. The thread that owns the mutex may lock it again. If the owner's process dies, the
// mutex is released.
HANDLE CreateMutexW(const void* security, BOOL owned, const wchar_t* name);
BOOL ReleaseMutex(HANDLE mutex);
DWORD WaitForSingleObject(HANDLE object, DWORD milliseconds);
BOOL CloseHandle(HANDLE object);

void Sleep(DWORD milliseconds);  // handles no messages meanwhile
// Returns the length without NUL; 0: not set or empty. If the buffer is too small, returns the size needed.
DWORD GetEnvironmentVariableW(const wchar_t* name, wchar_t* buffer, DWORD size);
void OutputDebugStringW(const wchar_t* text);  // writes to the log, see IsLogWanted

namespace TmsKernel {

// Base class of the objects, such as mutexes and threads, whose HANDLE is passed to WaitForSingleObject and
// CloseHandle.
class KernelObject {
public:
    virtual ~KernelObject() = default;
    virtual DWORD Wait(DWORD milliseconds) = 0;  // WAIT_OBJECT_0, WAIT_TIMEOUT or WAIT_FAILED
    virtual bool Release() { return false; }     // called by ReleaseMutex
};
HANDLE MakeHandle(std::unique_ptr<KernelObject> object);  // CloseHandle deletes it

// Returns a mutex that is shared by all processes that use the same lock file. By convention, it protects the
// other files in the lock file's folder.
HANDLE CreateFileMutex(const wchar_t* path);

// Limits the time of every WaitForSingleObject, so that tests of long timeouts are quick. INFINITE: no limit.
void SetWaitLimit(DWORD milliseconds);

using LogFunction = void (*)(std::wstring_view text);
// For tests: passes the texts of OutputDebugStringW to `log` instead of writing them. Null ends that.
void SetLog(LogFunction log);

}  // namespace TmsKernel
