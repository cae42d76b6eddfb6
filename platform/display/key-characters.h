#pragma once

#include <array>

// What the person's keyboard types, by virtual key and with or without Shift. 0: nothing.
struct KeyCharacters {
    using Row = std::array<wchar_t, 2>;
    std::array<Row, 256> typed = {};
    // What shortcuts may mean by the key as well, because it cannot be typed so easily: the Latin character
    // of a Greek key, and the American one where no key types that.
    std::array<Row, 256> latin = {};

    bool operator==(const KeyCharacters&) const = default;
    static const KeyCharacters& American();
};
