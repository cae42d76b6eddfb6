#pragma once

#include <array>

// The characters of the user's keyboard layout, by virtual key, without and with Shift. 0: none.
struct KeyCharacters {
    using Row = std::array<wchar_t, 2>;
    std::array<Row, 256> typed = {};
    // Further characters by which shortcuts may refer to the key: the Latin one of a Greek key, and the
    // American one if no key of the layout types it.
    std::array<Row, 256> latin = {};

    bool operator==(const KeyCharacters&) const = default;
    static const KeyCharacters& American();
};
