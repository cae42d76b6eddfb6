#pragma once
// What people set once for all their programs, and whether they are there. The desktop tells it over the bus;
// what it does not tell stays as it is here.

#include <functional>
#include <string>

namespace TmsDisplay {

struct DesktopSettings {
    int doubleClickTime = 500, menuDelay = 400;  // milliseconds
    int linesPerNotch = 3;                       // of the wheel
    bool isDark = false;
    std::string fontFamily;  // of the interface; empty: ours
    bool hasEventSounds = true;
    bool isLocked = false;  // nobody sees or works the programs

    bool operator==(const DesktopSettings&) const = default;
};

// `tell` is called on a thread of its own: soon, even without a desktop that knows anything, and after every
// change, until the process ends. False: it never is.
bool WatchDesktopSettings(std::function<void(const DesktopSettings&)> tell);

}  // namespace TmsDisplay
