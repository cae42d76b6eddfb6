#pragma once

#include <array>

// The characters of the user's keyboard layout, by virtual key, without and with Shift. 0: none.
struct KeyCharacters {
    using Row = std::array<wchar_t, 2>;
    std::array<Row, 256> typed = {};
    // Further characters by which shortcuts may refer to a key. A key with a Greek letter also has a Latin
    // one. A character like "[" that a Latin layout types only with AltGr, or not at all, belongs to the key
    // that has it on an American keyboard.
    std::array<Row, 256> latin = {};

    bool operator==(const KeyCharacters&) const = default;
    static const KeyCharacters& American();
};
