#pragma once
// Processes, threads and what they wait for.

#include "platform/kernel/types.h"

#include <memory>
#include <mutex>
#include <string_view>

HANDLE GetCurrentProcess();
DWORD GetCurrentProcessId();  // never 0
DWORD GetCurrentThreadId();
BOOL TerminateProcess(HANDLE process, UINT exitCode);  // no clean-up at all; only for this process

inline constexpr DWORD INFINITE = 0xFFFFFFFF;
inline constexpr DWORD WAIT_OBJECT_0 = 0;
inline constexpr DWORD WAIT_TIMEOUT = 258;
inline constexpr DWORD WAIT_FAILED = 0xFFFFFFFF;

// Makes or opens the mutex of that name, shared by all processes of the user, or a private one for null.
// Re-entrant for the thread that owns it, and free again when its process has died.
HANDLE CreateMutexW(const void* security, BOOL owned, const wchar_t* name);
BOOL ReleaseMutex(HANDLE mutex);
DWORD WaitForSingleObject(HANDLE object, DWORD milliseconds);
BOOL CloseHandle(HANDLE object);

void Sleep(DWORD milliseconds);  // serves no messages
// Length without NUL; 0 when unset or, with the size needed, too long for the buffer.
DWORD GetEnvironmentVariableW(const wchar_t* name, wchar_t* buffer, DWORD size);
void OutputDebugStringW(const wchar_t* text);  // goes to the log

namespace TmsKernel {

// What a HANDLE of this layer points to. Threads and the like derive from it to be waited for and closed.
class KernelObject {
public:
    virtual ~KernelObject() = default;
    virtual DWORD Wait(DWORD milliseconds) = 0;  // WAIT_OBJECT_0, WAIT_TIMEOUT or WAIT_FAILED
    virtual bool Release() { return false; }     // ReleaseMutex
};
HANDLE MakeHandle(std::unique_ptr<KernelObject> object);  // CloseHandle deletes it

// A mutex that stands for a lock file, for whoever guards the folder it lies in.
HANDLE CreateFileMutex(const wchar_t* path);

// No wait takes longer than this: tests need not wait for a minute to see what happens after one. INFINITE
// lifts it.
void SetWaitLimit(DWORD milliseconds);

// The log that OutputDebugStringW writes: standard error when TMS_LOG is set in the environment, else
// nothing. A test may listen instead; null goes back.
using LogFunction = void (*)(std::wstring_view text);
void SetLog(LogFunction log);

}  // namespace TmsKernel
