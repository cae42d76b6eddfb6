#pragma once
// The token that the desktop passes to a program that the user starts. With it the first window may come to
// the front, and the desktop learns that the start is complete.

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

// Returns the token and removes it from the environment: child processes must not inherit it.
inline std::string TakeStartPermission() {
    const std::string permission = GetStartPermission();
    if (!permission.empty())
        for (const char* const variable : kStartPermissions) unsetenv(variable);
    return permission;
}

}  // namespace TmsDisplay
