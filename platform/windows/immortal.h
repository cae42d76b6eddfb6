#pragma once

namespace TmsWindows {

// A global that is there before the first static constructor and after the last destructor: windows are made
// and ended in both.
template <typename T>
union Immortal {
    T value;
    constexpr Immortal() : value() {}
    constexpr ~Immortal() {}
    constexpr T& operator*() { return value; }
    constexpr T* operator->() { return &value; }
};

}  // namespace TmsWindows
