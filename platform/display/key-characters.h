#pragma once

#include <array>

// The characters of the user's keyboard layout, by virtual key, without and with Shift. 0: none.
struct KeyCharacters {
    using Row = std::array<wchar_t, 2>;
    std::array<Row, 256> typed = {};
    // Further characters by which shortcuts may refer to a key, such as the Latin letter of a Greek key. A
    // German keyboard types "[" only with AltGr; there, shortcuts with "[" use the key that has "[" on an
    // American keyboard.
    std::array<Row, 256> latin = {};
    // Characters beyond ASCII that the key types in another of the user's layouts. Otherwise, shortcuts that
    // were assigned there, such as Ctrl+Ж or Ctrl+Ü, would do nothing in an American layout.
    std::array<Row, 256> nonAscii = {};

    bool operator==(const KeyCharacters&) const = default;
    static const KeyCharacters& American();
};
