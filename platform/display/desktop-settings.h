#pragma once
// Settings that the user makes once for all programs, and whether the session is locked. They are read from
// the desktop over D-Bus. Settings that the desktop does not report keep these defaults.

#include <functional>
#include <string>

namespace TmsDisplay {

struct DesktopSettings {
    int doubleClickTime = 500, menuDelay = 400;  // milliseconds
    int linesPerNotch = 3;                       // of the mouse wheel
    bool isDark = false;
    std::string fontFamily;  // of the interface; empty: the desktop reports none
    bool hasEventSounds = true;
    bool isLocked = false;

    bool operator==(const DesktopSettings&) const = default;
};

// Calls `onChange` on a separate thread: once at the start, even if the desktop reports nothing, and after
// every change. The calls may continue until the process ends. False: `onChange` will never be called.
bool WatchDesktopSettings(std::function<void(const DesktopSettings&)> onChange);

}  // namespace TmsDisplay
