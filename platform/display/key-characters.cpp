/*
 * Builds the characters of an American keyboard at compile time and hands out one shared constant
 * table, which is therefore ready before any static object is constructed.
 */
#include "platform/display/key-characters.h"

#include "platform/windows/keys.h"

namespace {

constexpr KeyCharacters MakeAmerican() {
    KeyCharacters keys;
    for (size_t key = 'A'; key <= 'Z'; ++key)
        keys.typed[key] = {static_cast<wchar_t>(key + 'a' - 'A'), static_cast<wchar_t>(key)};
    for (size_t digit = 0; digit <= 9; ++digit) {
        const auto c = static_cast<wchar_t>(L'0' + digit);
        // The string holds the signs above the digits, beginning with 0: key '2' gets L'2' and,
        // with Shift, L'@'. On the number pad, Shift makes no difference.
        keys.typed['0' + digit] = {c, L")!@#$%^&*("[digit]};
        keys.typed[VK_NUMPAD0 + digit] = {c, c};
    }
    constexpr struct {
        size_t key;
        KeyCharacters::Row typed;
    } signs[] = {{VK_SPACE, {L' ', L' '}},     {VK_OEM_1, {L';', L':'}},     {VK_OEM_PLUS, {L'=', L'+'}},
                 {VK_OEM_COMMA, {L',', L'<'}}, {VK_OEM_MINUS, {L'-', L'_'}}, {VK_OEM_PERIOD, {L'.', L'>'}},
                 {VK_OEM_2, {L'/', L'?'}},     {VK_OEM_3, {L'`', L'~'}},     {VK_OEM_4, {L'[', L'{'}},
                 {VK_OEM_5, {L'\\', L'|'}},    {VK_OEM_6, {L']', L'}'}},     {VK_OEM_7, {L'\'', L'"'}},
                 {VK_MULTIPLY, {L'*', L'*'}},  {VK_ADD, {L'+', L'+'}},       {VK_SUBTRACT, {L'-', L'-'}},
                 {VK_DECIMAL, {L'.', L'.'}},   {VK_DIVIDE, {L'/', L'/'}}};
    // Keys that are not listed keep 0, which means no character.
    for (const auto& [key, typed] : signs) keys.typed[key] = typed;
    return keys;
}

constexpr KeyCharacters american = MakeAmerican();

}  // namespace

const KeyCharacters& KeyCharacters::American() { return american; }
