#pragma once

namespace TmsWindows {

// A global variable that static constructors and destructors can use: it exists before the first and after
// the last of them.
template <typename T>
union Immortal {
    T value;
    constexpr Immortal() : value() {}
    constexpr ~Immortal() {}
    constexpr T& operator*() { return value; }
    constexpr T* operator->() { return &value; }
};

}  // namespace TmsWindows
