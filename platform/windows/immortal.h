#pragma once

namespace TmsWindows {

// A global variable that exists before the first static constructor and after the last destructor: windows
// are created and destroyed in both.
template <typename T>
union Immortal {
    T value;
    constexpr Immortal() : value() {}
    constexpr ~Immortal() {}
    constexpr T& operator*() { return value; }
    constexpr T* operator->() { return &value; }
};

}  // namespace TmsWindows
