/*
 * Tests how Keyboard turns XKB key codes into virtual keys and text, using real layouts that
 * xkbcommon compiles from the installed keyboard data. A test first calls Use, which builds a
 * keymap and gives it to the keyboard. KeyAt and Press then look up a key by its XKB name in that
 * map and ask the keyboard about its code. SetState simulates modifiers, and its effect lasts
 * until the next call.
 */
#include "platform/display/keys.h"

#include <gtest/gtest.h>

#include "platform/display/keyboard.h"
#include "platform/windows/keys.h"

namespace {

using TmsDisplay::Keyboard;

struct KeyboardTest : testing::Test {
    // `layouts` may list several layouts, separated by commas; `layout` is the index of the active
    // one. The state is set after the map and starts without modifiers.
    void Use(const char* layouts, uint32_t layout = 0) {
        const xkb_rule_names names{
            .rules = "evdev", .model = "pc105", .layout = layouts, .variant = "", .options = ""};
        map = xkb_keymap_new_from_names(keyboard.GetContext(), &names, XKB_KEYMAP_COMPILE_NO_FLAGS);
        ASSERT_TRUE(map) << layouts;
        keyboard.SetMap(map);
        keyboard.SetState(0, 0, 0, layout);
    }
    int KeyAt(const char* place) const { return keyboard.KeyOf(xkb_keymap_key_by_name(map, place)); }
    // Can change the keyboard: a dead key is kept for the next call, so the order of calls
    // matters.
    std::wstring Press(const char* place) { return keyboard.TextOf(xkb_keymap_key_by_name(map, place)); }

    Keyboard keyboard;
    xkb_keymap* map = nullptr;  // owned by `keyboard`
};

// Names like "AD06" give the row, from AE with the digits down to AB, and the column. `typed`
// holds the characters without and with Shift. `latin` holds those that the key has on a Latin
// layout, where the test expects them to be kept. For example, "ru" AB03 types a Cyrillic letter,
// but becomes 'C' by its position, so that shortcuts like Ctrl+C work.
TEST_F(KeyboardTest, VirtualKeyFollowsTheCharacterOrElseThePosition) {
    const struct {
        const char *layouts, *place;
        int key;
        KeyCharacters::Row typed, latin;
    } cases[] = {
        {"us", "AD06", 'Y', {L'y', L'Y'}, {}},
        {"us", "AE12", VK_OEM_PLUS, {L'=', L'+'}, {}},
        {"de", "AD06", 'Z', {L'z', L'Z'}, {}},
        {"de", "AD12", VK_OEM_PLUS, {L'+', L'*'}, {L']', L'}'}},  // German keyboards type ']' only with AltGr
        {"de", "AB10", VK_OEM_MINUS, {L'-', L'_'}, {}},
        {"de", "AD11", VK_OEM_4, {L'ü', L'Ü'}, {L'[', L'{'}},
        {"fr", "AD01", 'A', {L'a', L'A'}, {}},
        {"fr", "AE01", '1', {L'&', L'1'}, {}},
        {"fr", "AE06", '6', {L'-', L'6'}, {}},  // types '-', but Ctrl with this key is Ctrl+6
        {"ru", "AB03", 'C', {L'с', L'С'}, {L'c', L'C'}},
        {"ru,de", "AD06", 'Z', {L'н', L'Н'}, {L'z', L'Z'}},  // Latin letters come from the second layout
        {"gr", "AD01", 'Q', {L';', L':'}, {L'q', L'Q'}},
    };
    for (const auto& [layouts, place, key, typed, latin] : cases) {
        Use(layouts);
        const std::string where = std::string(layouts) + " " + place;
        // Must hold before the next checks, because the virtual key is the index into both tables.
        ASSERT_EQ(KeyAt(place), key) << where;
        EXPECT_EQ(keyboard.GetCharacters().typed[static_cast<size_t>(key)], typed) << where;
        EXPECT_EQ(keyboard.GetCharacters().latin[static_cast<size_t>(key)], latin) << where;
    }
}

// If two keys shared a virtual key, the program could not tell them apart. `places` remembers
// which key was the first to get each number.
TEST_F(KeyboardTest, EachKeyHasItsOwnVirtualKey) {
    for (const char* const layouts : {"us", "de", "fr", "ru", "cz", "tr", "jp", "br", "ch"}) {
        Use(layouts);
        std::map<int, std::string> places;
        for (const char* const row : {"AE", "AD", "AC", "AB"})
            for (int column = 1; column <= 12; ++column) {
                // Pads the column to two digits: row "AE" and column 1 give "AE01".
                const std::string place = row + std::string(column < 10 ? "0" : "") + std::to_string(column);
                const xkb_keycode_t code = xkb_keymap_key_by_name(map, place.c_str());
                // Not every position exists or has symbols in each keymap.
                if (code == XKB_KEYCODE_INVALID || !xkb_keymap_num_layouts_for_key(map, code)) continue;
                const int key = keyboard.KeyOf(code);
                // Fails for a key without a virtual key, and for a number that is already taken;
                // the message then names the earlier place.
                EXPECT_TRUE(key && places[key].empty()) << layouts << " " << place << " " << places[key];
                places[key] = place;
            }
    }
}

TEST_F(KeyboardTest, KeysWithoutCharactersFollowTheirSymbol) {
    Use("de");
    const std::pair<const char*, int> keys[] = {
        {"FK12", VK_F12},    {"KP7", VK_HOME},     {"TAB", VK_TAB},
        {"RALT", VK_RMENU},  {"LSGT", VK_OEM_102}, {"PRSC", VK_SNAPSHOT},
        {"LFSH", VK_LSHIFT}, {"SPCE", VK_SPACE},   {"I172", 0}};
    for (const auto& [place, key] : keys) EXPECT_EQ(KeyAt(place), key) << place;
    // SetState takes bit masks, but the keymap gives an index, hence the shift. As a locked
    // modifier, Num Lock turns the same key from Home into the digit 7.
    const uint32_t numLock = 1u << xkb_keymap_mod_get_index(map, XKB_MOD_NAME_NUM);
    keyboard.SetState(0, 0, numLock, 0);
    EXPECT_EQ(KeyAt("KP7"), VK_NUMPAD7);
}

// The virtual key is VK_RMENU in each case. Only IsAltGraph tells the difference, and it follows
// the active layout: with "us,de" the second one, index 1, makes the key AltGr.
TEST_F(KeyboardTest, RightAltIsAltGraphOnlyWhereItSelectsCharacters) {
    const struct {
        const char* layouts;
        uint32_t layout;
        bool isAltGraph;
    } cases[] = {{"us", 0, false}, {"de", 0, true}, {"us,de", 1, true}};
    for (const auto& [layouts, layout, isAltGraph] : cases) {
        Use(layouts, layout);
        EXPECT_EQ(KeyAt("RALT"), VK_RMENU) << layouts;
        EXPECT_EQ(keyboard.IsAltGraph(xkb_keymap_key_by_name(map, "RALT")), isAltGraph) << layouts;
        EXPECT_FALSE(keyboard.IsAltGraph(xkb_keymap_key_by_name(map, "LALT"))) << layouts;
    }
}

TEST_F(KeyboardTest, DeadKeysCombineWithTheNextLetter) {
    Use("de");
    // On the German layout this is the dead acute accent. It gives no text yet and waits for the
    // letter.
    EXPECT_EQ(Press("AE12"), L"");
    EXPECT_EQ(Press("AD03"), L"é");
    // Mod5 is the modifier of AltGr, which turns the key for 'ü' into a dead diaeresis.
    keyboard.SetState(1u << xkb_keymap_mod_get_index(map, "Mod5"), 0, 0, 0);
    EXPECT_EQ(Press("AD11"), L"");
    // Releasing AltGr must not discard the waiting dead key.
    keyboard.SetState(0, 0, 0, 0);
    EXPECT_EQ(Press("AC01"), L"ä");
    // With Ctrl the key for '+' must not type anything.
    keyboard.SetState(1u << xkb_keymap_mod_get_index(map, XKB_MOD_NAME_CTRL), 0, 0, 0);
    EXPECT_EQ(Press("AD12"), L"") << "a shortcut";
}

}  // namespace
