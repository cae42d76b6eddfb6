/*
 * Turns a key code of an XKB keyboard map into a Windows virtual key, a character or typed text.
 * SetMap and SetState record the map and the current layout, then ReadLayout assigns virtual keys
 * to the typing keys and rebuilds the character tables from them. KeyOf looks in that assignment
 * first and asks ToVirtualKey about the remaining keys. TextOf and PlainTextOf read the live XKB
 * state instead, so SetState must be told about changed modifiers, too. TextOf shares one compose
 * state with CharacterOf, so reading a layout can drop a pending accent. Queries about a key need
 * a map: check HasMap() first.
 */
#include "platform/display/keyboard.h"

#include <algorithm>
#include <bitset>
#include <cstdlib>
#include <optional>
#include <string_view>
#include <utility>
#include <vector>

#include "platform/display/keys.h"
#include "platform/kernel/text.h"
#include "platform/windows/keys.h"

namespace TmsDisplay {
namespace {

// Returns the character that an American keyboard types with the key at `place`, an XKB name like "AD01". 0:
// American keyboards lack this key. nullopt: the key is on the number pad, or types no letter, digit or sign,
// such as the space bar.
std::optional<wchar_t> GetAmericanCharacter(std::string_view place) {
    constexpr std::pair<std::string_view, std::string_view> rows[] = {
        {"AE", "1234567890-="}, {"AD", "qwertyuiop[]"}, {"AC", "asdfghjkl;'"}, {"AB", "zxcvbnm,./"}};
    constexpr std::pair<std::string_view, wchar_t> others[] = {
        {"TLDE", L'`'}, {"BKSL", L'\\'}, {"LSGT", L'<'}};
    for (const auto& [name, character] : others)
        if (place == name) return character;
    for (const auto& [row, characters] : rows) {
        if (place.size() != 4 || !place.starts_with(row)) continue;
        // The two digits count from 01: "AD01" gives 0 * 10 + 1 - 1 = 0, the q. "AB11" gives 10,
        // just past the ten characters of its row, and so returns 0.
        const auto index = static_cast<size_t>((place[2] - '0') * 10 + place[3] - '1');
        return index < characters.size() ? static_cast<wchar_t>(characters[index]) : L'\0';
    }
    return std::nullopt;
}

// Finds the virtual key whose unshifted character on an American keyboard is `character`, 0 if
// there is none. Plus and < get keys of their own because Americans type them only with Shift. The
// search skips the number pad, whose codes come before the VK_OEM_ ones: otherwise '/' could be
// found at VK_DIVIDE instead of VK_OEM_2. A zero character never enters the loop, so it cannot
// match an empty row.
int KeyOfCharacter(wchar_t character) {
    if (character == L'+') return VK_OEM_PLUS;
    if (character == L'<') return VK_OEM_102;
    const auto& typed = KeyCharacters::American().typed;
    for (int key = '0'; character && key <= VK_OEM_7; ++key)
        if ((key < VK_NUMPAD0 || key > VK_DIVIDE) && typed[static_cast<size_t>(key)][0] == character)
            return key;
    return 0;
}

bool IsDigitCharacter(wchar_t c) { return c >= L'0' && c <= L'9'; }
bool IsLatinLetter(wchar_t c) { return c >= L'a' && c <= L'z'; }

// Uses the order in which the C library reads these variables. A variable that is set but empty
// counts as missing.
const char* GetLocale() {
    for (const char* const name : {"LC_ALL", "LC_CTYPE", "LANG"})
        if (const char* const locale = std::getenv(name); locale && *locale) return locale;
    return "C";
}

}  // namespace

Keyboard::Keyboard() : context(xkb_context_new(XKB_CONTEXT_NO_FLAGS)) {
    xkb_compose_table* const table =
        xkb_compose_table_new_from_locale(context.get(), GetLocale(), XKB_COMPOSE_COMPILE_NO_FLAGS);
    // Without a compose table for the locale, `compose` stays null: then TextOf combines nothing
    // and CharacterOf returns 0 for dead keys. The state holds its own reference to the table, so
    // ours can go.
    if (table) compose.reset(xkb_compose_state_new(table, XKB_COMPOSE_STATE_NO_FLAGS));
    xkb_compose_table_unref(table);
}

// A null map also clears the state, so HasMap() becomes false, while the characters stay as they
// were. The layout restarts at 0 because the former index may not exist in the new map; SetState
// then supplies the real one.
bool Keyboard::SetMap(xkb_keymap* newMap) {
    state.reset(newMap ? xkb_state_new(newMap) : nullptr);
    map.reset(newMap);
    layout = 0;
    return ReadLayout();
}

bool Keyboard::SetState(uint32_t down, uint32_t latched, uint32_t locked, uint32_t newLayout) {
    if (!state) return false;
    xkb_state_update_mask(state.get(), down, latched, locked, 0, 0, newLayout);
    // Reads the layout back, because XKB brings an index outside the map into range and
    // FindLatinLayout compares it with real indices.
    newLayout = xkb_state_serialize_layout(state.get(), XKB_STATE_LAYOUT_EFFECTIVE);
    // `layout` must change before ReadLayout runs, which reads it. A change of modifiers alone
    // ends here, without rebuilding the tables.
    return std::exchange(layout, newLayout) != newLayout && ReadLayout();
}

// Returns what the key types in a layout at a level (0 plain, 1 with Shift), whatever modifiers
// are held. Returns 0 for a key with no symbol or several, and for control characters such as
// those of Return and Tab.
wchar_t Keyboard::CharacterOf(uint32_t code, uint32_t ofLayout, uint32_t level) const {
    const xkb_keysym_t* symbols = nullptr;
    if (xkb_keymap_key_get_syms_by_level(map.get(), code, ofLayout, level, &symbols) != 1) return 0;
    if (const uint32_t character = xkb_keysym_to_utf32(symbols[0]))
        return character < L' ' ? L'\0' : static_cast<wchar_t>(character);
    if (!compose) return 0;
    // The character of a dead key is its accent, as typed when the space bar follows.
    char text[8] = "";
    // The first reset drops an unfinished sequence, which would otherwise mix with this accent.
    // The last one keeps this trial from affecting the next letter that the user types. A dead
    // circumflex followed by a space gives '^', for example.
    xkb_compose_state_reset(compose.get());
    xkb_compose_state_feed(compose.get(), symbols[0]);
    xkb_compose_state_feed(compose.get(), XKB_KEY_space);
    if (xkb_compose_state_get_status(compose.get()) == XKB_COMPOSE_COMPOSED)
        xkb_compose_state_get_utf8(compose.get(), text, sizeof(text));
    xkb_compose_state_reset(compose.get());
    const std::wstring accent = TmsKernel::FromUtf8(text);
    // If nothing was composed, the text is still empty and the result is 0.
    return accent.size() == 1 ? accent[0] : L'\0';
}

// Returns the index of the layout from which shortcuts take their Latin letters: the current one or, if that
// is Greek for instance, another one of the user's layouts. If none has Latin letters, returns an index past
// the last layout, and shortcuts use the letters of an American keyboard.
uint32_t Keyboard::FindLatinLayout() const {
    const auto isLatin = [this](uint32_t which) {
        std::bitset<26> letters;
        for (xkb_keycode_t code = xkb_keymap_min_keycode(map.get());
             code <= xkb_keymap_max_keycode(map.get()); ++code)
            if (const wchar_t typed = CharacterOf(code, which, 0); IsLatinLetter(typed))
                letters.set(static_cast<size_t>(typed - L'a'));
        // Needs at least 14 different letters of 26. The bitset counts a letter once even if two
        // keys type it.
        return letters.count() > letters.size() / 2;
    };
    if (isLatin(layout)) return layout;
    const uint32_t count = xkb_keymap_num_layouts(map.get());
    for (uint32_t other = 0; other < count; ++other)
        if (other != layout && isLatin(other)) return other;
    return count;
}

// Fills `typingKeys`, which ReadLayout must have emptied, since a key that already has an entry
// keeps it. With `latin` past the last layout, the American characters stand in for the Latin
// ones.
void Keyboard::AssignKeys(uint32_t latin) {
    struct Key {
        uint32_t code;
        wchar_t plain, shifted, american;
    };
    std::vector<Key> keys;
    const bool hasLatin = latin < xkb_keymap_num_layouts(map.get());
    for (xkb_keycode_t code = xkb_keymap_min_keycode(map.get()); code <= xkb_keymap_max_keycode(map.get());
         ++code) {
        const char* const place = xkb_keymap_key_get_name(map.get(), code);
        const std::optional<wchar_t> american = place ? GetAmericanCharacter(place) : std::nullopt;
        // Leaves out keys that type nothing in the current layout, with or without Shift. If this
        // leaves out all of them, ReadLayout keeps the former characters.
        if (!american || (!CharacterOf(code, layout, 0) && !CharacterOf(code, layout, 1))) continue;
        keys.push_back({code, hasLatin ? CharacterOf(code, latin, 0) : *american,
                        hasLatin ? CharacterOf(code, latin, 1) : L'\0', *american});
    }

    // Derives the virtual keys from what the keys type, then from their positions. The remaining keys get
    // free ones. No two keys get the same virtual key.
    std::bitset<256> taken;
    using Rule = int (*)(const Key&);
    // The order matters: letters, digits, other characters, positions. The top left letter key of
    // a French keyboard types a, so it becomes 'A'. If positions came first, it would take 'Q'
    // from the key that types q.
    constexpr Rule rules[] = {
        [](const Key& key) { return IsLatinLetter(key.plain) ? KeyOfCharacter(key.plain) : 0; },
        [](const Key& key) {
            // On a French keyboard the digits need Shift: the first key of that row types & and,
            // with Shift, 1. It becomes '1'.
            const wchar_t digit = IsDigitCharacter(key.plain) ? key.plain : key.shifted;
            return IsDigitCharacter(digit) ? KeyOfCharacter(digit) : 0;
        },
        [](const Key& key) { return KeyOfCharacter(key.plain); },
        [](const Key& key) { return KeyOfCharacter(key.american); }};
    // The first claim wins: a virtual key that is taken, or a key that already has one, is left
    // alone. 0 means that the rule does not apply.
    const auto assign = [&](const Key& key, int virtualKey) {
        if (!virtualKey || taken[static_cast<size_t>(virtualKey)] || typingKeys.contains(key.code)) return;
        taken.set(static_cast<size_t>(virtualKey));
        typingKeys[key.code] = virtualKey;
    };
    // Each rule sees all keys before the next rule starts. With the loops swapped, an early key
    // could take by its position what a later key should get for its letter.
    for (const Rule rule : rules)
        for (const Key& key : keys) assign(key, rule(key));
    constexpr int others[] = {VK_OEM_4, VK_OEM_6, VK_OEM_1, VK_OEM_2,   VK_OEM_3,      VK_OEM_5,
                              VK_OEM_7, 0xDF,     0xC1,     VK_OEM_102, VK_OEM_PERIOD, VK_OEM_MINUS,
                              0xC2,     0xE1,     0xE3,     0xE4};
    // After a key has got the first free entry, assign ignores the rest for it. If the list runs
    // out, the key stays without an entry and KeyOf falls back to ToVirtualKey.
    for (const Key& key : keys)
        for (const int virtualKey : others) assign(key, virtualKey);
}

// Rebuilds the virtual keys first, then the characters, which are stored by virtual key. Returns
// whether a character differs from before, so switching between layouts that type the same reports
// nothing.
bool Keyboard::ReadLayout() {
    typingKeys.clear();
    if (!map) return false;
    const uint32_t latin = FindLatinLayout();
    AssignKeys(latin);
    // A layout without typing keys belongs to an on-screen keyboard, or to a program that types. The
    // characters stay those of the real keyboard.
    if (typingKeys.empty()) return false;
    const KeyCharacters former = std::exchange(characters, KeyCharacters::American());

    // Removes the American characters, so that none remains on a virtual key that this layout does
    // not use. Rows below '0', such as that of the space bar, and the number pad keep theirs.
    for (size_t key = '0'; key < characters.typed.size(); ++key)
        if (key < VK_NUMPAD0 || key > VK_DIVIDE) characters.typed[key] = {};
    for (const auto& [code, key] : typingKeys)
        characters.typed[static_cast<size_t>(key)] = {CharacterOf(code, layout, 0),
                                                      CharacterOf(code, layout, 1)};
    // Reads `characters.typed`, so it must run after the loop above has filled it. Looks only at
    // the levels without and with Shift.
    const auto isTyped = [this](wchar_t character) {
        return std::ranges::any_of(characters.typed, [&](const KeyCharacters::Row& row) {
            return row[0] == character || row[1] == character;
        });
    };
    for (const auto& [code, key] : typingKeys) {
        const std::optional<wchar_t> american =
            GetAmericanCharacter(xkb_keymap_key_get_name(map.get(), code));
        const auto& places = KeyCharacters::American().typed;
        // A key that American keyboards lack gives 0 here, so it uses the row of virtual key 0.
        const auto place = static_cast<size_t>(KeyOfCharacter(american.value_or(L'\0')));
        for (const size_t level : {0, 1}) {
            wchar_t& other = characters.latin[static_cast<size_t>(key)][level];
            // Another layout with Latin letters supplies the characters if the current one has
            // none. If no layout has them, the American ones at the same position do. If the
            // current layout is Latin itself, an American character is added only where no key
            // types it: a German keyboard has '[' only on AltGr, so the ü key gets it.
            if (latin != layout && latin < xkb_keymap_num_layouts(map.get()))
                other = CharacterOf(code, latin, static_cast<uint32_t>(level));
            else if (latin != layout || !isTyped(places[place][level]))
                other = places[place][level];

            // Notes what the key would type in the user's other layouts: with English current and
            // Greek as the second layout, the A key gets α. If several layouts have such a
            // character, the last one wins.
            for (uint32_t which = 0; which < xkb_keymap_num_layouts(map.get()); ++which) {
                constexpr wchar_t lastAscii = 0x7F;
                const wchar_t character = CharacterOf(code, which, static_cast<uint32_t>(level));
                if (which != layout && character > lastAscii)
                    characters.nonAscii[static_cast<size_t>(key)][level] = character;
            }
        }
    }
    return former != characters;
}

xkb_keysym_t Keyboard::SymbolOf(uint32_t code) const {
    const xkb_keysym_t symbol = xkb_state_key_get_one_sym(state.get(), code);
    // Ignores the modifiers, except on the number pad, where Num Lock turns a key into another one.
    const bool isPad = symbol >= XKB_KEY_KP_Space && symbol <= XKB_KEY_KP_Equal;
    const xkb_keysym_t* plain = nullptr;
    const bool hasPlain = xkb_keymap_key_get_syms_by_level(map.get(), code, layout, 0, &plain) > 0;
    // For example, Shift+Tab has a symbol of its own, but the plain level still says Tab. On the
    // number pad the same key is KP_7 or KP_Home, depending on Num Lock.
    return isPad || !hasPlain ? symbol : plain[0];
}

int Keyboard::KeyOf(uint32_t code) const {
    const auto found = typingKeys.find(code);
    return found == typingKeys.end() ? ToVirtualKey(SymbolOf(code)) : found->second;
}

bool Keyboard::IsAltGraph(uint32_t code) const { return SymbolOf(code) == XKB_KEY_ISO_Level3_Shift; }

bool Keyboard::IsDeadKey(uint32_t code) const {
    // Unlike SymbolOf, this respects the modifiers, because a key can be dead at one level and not
    // at another.
    const xkb_keysym_t symbol = xkb_state_key_get_one_sym(state.get(), code);
    return symbol >= XKB_KEY_dead_grave && symbol <= XKB_KEY_dead_longsolidusoverlay;
}

// Latched and locked modifiers count as well as pressed ones. The result of XKB is negative if the
// map lacks the modifier, hence the comparison with 0.
bool Keyboard::IsHeld(const char* modifier) const {
    return xkb_state_mod_name_is_active(state.get(), modifier, XKB_STATE_MODS_EFFECTIVE) > 0;
}

std::vector<int> Keyboard::FindLatchedModifiers(const std::function<bool(int)>& isPressed) const {
    constexpr std::pair<const char*, int> modifiers[] = {
        {XKB_MOD_NAME_SHIFT, VK_LSHIFT}, {XKB_MOD_NAME_CTRL, VK_LCONTROL}, {XKB_MOD_NAME_ALT, VK_LMENU}};
    std::vector<int> found;
    // The right-hand key follows the left one in number, such as VK_LSHIFT and VK_RSHIFT, so `left
    // + 1` checks it. The left one is reported for both.
    for (const auto& [name, left] : modifiers)
        if (state && IsHeld(name) && !isPressed(left) && !isPressed(left + 1)) found.push_back(left);
    return found;
}

std::string Keyboard::PlainTextOf(uint32_t code) const {
    char text[64] = "";
    xkb_state_key_get_utf8(state.get(), code, text, sizeof(text));
    // Without the cast, the first byte of a letter like é could be negative and pass for a control
    // character. A key without text gives 0 and is dropped here, too.
    const auto first = static_cast<unsigned char>(text[0]);
    return first < ' ' || first == 0x7F ? std::string() : text;
}

std::wstring Keyboard::TextOf(uint32_t code) {
    // Mod5 is usually AltGr, which may come together with Ctrl and must still type. Returning
    // before the compose state is fed keeps a pending accent through a shortcut.
    if (IsHeld(XKB_MOD_NAME_CTRL) && !IsHeld("Mod5")) return {};  // a shortcut types nothing
    std::string text = PlainTextOf(code);
    // Modifier keys are not accepted by the compose state, so pressing Shift between an accent and
    // its letter does not break the sequence.
    if (compose && xkb_compose_state_feed(compose.get(), xkb_state_key_get_one_sym(state.get(), code)) ==
                       XKB_COMPOSE_FEED_ACCEPTED) {
        const xkb_compose_status status = xkb_compose_state_get_status(compose.get());
        // Clears the text while a sequence is unfinished, and also when the letter does not fit
        // the accent: then neither is typed. With no sequence under way, the plain text stays.
        if (status != XKB_COMPOSE_NOTHING) text.clear();
        if (status == XKB_COMPOSE_COMPOSED) {
            char composed[64] = "";
            xkb_compose_state_get_utf8(compose.get(), composed, sizeof(composed));
            text = composed;
        }
    }
    return TmsKernel::FromUtf8(text);
}

}  // namespace TmsDisplay
