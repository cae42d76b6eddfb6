#pragma once

#include <array>

// The characters of the user's keyboard layout, by virtual key, without and with Shift. 0: none.
struct KeyCharacters {
    using Row = std::array<wchar_t, 2>;
    std::array<Row, 256> typed = {};
    // Further characters by which shortcuts may refer to a key: a Greek key also has a Latin letter, and
    // characters that the layout lacks are where an American keyboard has them.
    std::array<Row, 256> latin = {};

    bool operator==(const KeyCharacters&) const = default;
    static const KeyCharacters& American();
};
