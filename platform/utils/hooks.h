#pragma once

#include "platform/utils/delegate.h"

namespace TmsUtl {

// Runs hooks when the program starts and ends. A hook is usually a static object: its constructor only
// registers it, its destructor removes it.
class DelayInitRegistrar {
public:
    using Hook = TmsUtils::Delegate<bool()>;

    // Each hook runs once: low priorities first, equal priorities in the order of registration. RunShutdown
    // runs the hooks in reverse order.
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

// Each framework manager calls UTLInitialize at its start and UTLUninitialize at its end. UTLInitialize runs
// the startup hooks if no other manager is running. Each hook runs only once, even if all managers end and a
// new one starts.
void UTLInitialize();
void UTLUninitialize();

namespace CFileLocations {
inline void CheckForMissingLocations() {}
inline void StartAccessResource() {}
}  // namespace CFileLocations
