#pragma once
// What the desktop gives a program that a person starts: its window may come to the front, and the desktop
// learns by it that the start is over.

#include <cstdlib>
#include <string>

namespace TmsDisplay {

constexpr const char* kStartPermissions[] = {"XDG_ACTIVATION_TOKEN", "DESKTOP_STARTUP_ID"};

inline std::string GetStartPermission() {
    for (const char* const variable : kStartPermissions)
        if (const char* const permission = std::getenv(variable); permission && *permission)
            return permission;
    return {};
}

// For the first window. What the program starts itself gets none.
inline std::string TakeStartPermission() {
    const std::string permission = GetStartPermission();
    if (!permission.empty())
        for (const char* const variable : kStartPermissions) unsetenv(variable);
    return permission;
}

}  // namespace TmsDisplay
