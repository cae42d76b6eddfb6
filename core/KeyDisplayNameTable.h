#pragma once

#include <span>
#include <string_view>

// The keys that are not named after a character, such as Shift, F1 and Space: their codes, their names in
// documents, and the texts for the user.
class KeyDisplayNameTable {
public:
    struct Row {
        int code;                  // virtual key
        const wchar_t* displayId;  // id of the key's text in the resources
        const wchar_t* name;       // "VK_F1"
    };
    static std::span<const Row> GetRows();
    static const Row* Find(int code);                // null: the key has no row
    static const Row* Find(std::wstring_view name);  // in exactly this spelling
};

// The character that each key types, with and without Shift. 0: none.
class KeyCharacterTable {
public:
    static constexpr int size = 255;

    static void Update();  // reads the keyboard layout again if it has changed
    static std::span<const wchar_t> GetCharacters(bool shift);
};
