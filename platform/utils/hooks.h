#pragma once

#include "platform/utils/delegate.h"

namespace TmsUtl {

// What runs when the program starts and ends. Hooks are static objects: constructors only record, destructors
// forget.
class DelayInitRegistrar {
public:
    using Hook = TmsUtils::Delegate<bool()>;

    // Each hook once; priority 0 before 2, then in the order of registration. The end goes in reverse.
    static void RunStartup();
    static void RunShutdown();
};

class StartupHook {
public:
    explicit StartupHook(DelayInitRegistrar::Hook hook, int priority = 0);
    ~StartupHook();
    StartupHook(const StartupHook&) = delete;
    StartupHook& operator=(const StartupHook&) = delete;
};
class ShutdownHook {
public:
    explicit ShutdownHook(DelayInitRegistrar::Hook hook, int priority = 0);
    ~ShutdownHook();
    ShutdownHook(const ShutdownHook&) = delete;
    ShutdownHook& operator=(const ShutdownHook&) = delete;
};
class InitHook {
public:
    InitHook(DelayInitRegistrar::Hook start, DelayInitRegistrar::Hook end, int priority = 0)
        : startup(start, priority), shutdown(end, priority) {}

private:
    StartupHook startup;
    ShutdownHook shutdown;
};

}  // namespace TmsUtl

// A counted pair of each framework manager. The first call also starts what has not run yet.
void UTLInitialize();
void UTLUninitialize();

namespace CFileLocations {
inline void CheckForMissingLocations() {}
inline void StartAccessResource() {}
}  // namespace CFileLocations
