#pragma once
// The token that the desktop passes to a program that the user starts. With it the first window may come to
// the front, and the desktop learns that the start is complete.

#include <cstdlib>
#include <string>

namespace TmsDisplay {

constexpr const char* kStartupTokenVariables[] = {"XDG_ACTIVATION_TOKEN", "DESKTOP_STARTUP_ID"};

inline std::string GetStartupToken() {
    for (const char* const variable : kStartupTokenVariables)
        if (const char* const token = std::getenv(variable); token && *token) return token;
    return {};
}

// Returns the token and removes it from the environment: child processes must not inherit it.
inline std::string TakeStartupToken() {
    const std::string token = GetStartupToken();
    if (!token.empty())
        for (const char* const variable : kStartupTokenVariables) unsetenv(variable);
    return token;
}

}  // namespace TmsDisplay
