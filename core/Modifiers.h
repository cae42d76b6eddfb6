#pragma once

#include <cstdint>

namespace Framework {

// Modifier keys and mouse buttons that are held down.
enum class Modifier : uint32_t {
    None = 0,
    Control = 1,
    Alt = 2,
    Shift = 4,
    LeftButton = 0x100,
    RightButton = 0x200,
    MiddleButton = 0x400,
};
constexpr Modifier operator|(Modifier a, Modifier b) {
    return static_cast<Modifier>(static_cast<uint32_t>(a) | static_cast<uint32_t>(b));
}
constexpr bool HasModifier(Modifier mask, Modifier one) {
    return static_cast<uint32_t>(mask) & static_cast<uint32_t>(one);
}

Modifier GetModifiers();

}  // namespace Framework
