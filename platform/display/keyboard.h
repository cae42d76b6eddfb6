#pragma once

#include <xkbcommon/xkbcommon-compose.h>
#include <xkbcommon/xkbcommon.h>

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "platform/display/key-characters.h"

namespace TmsDisplay {

// The person's keyboard as the desktop describes it: which keys its codes are, and what they type.
class Keyboard {
public:
    Keyboard();

    xkb_context* GetContext() const { return context.get(); }
    // Both answer whether the keys type other characters now.
    bool SetMap(xkb_keymap* map);  // takes it over
    bool SetState(uint32_t down, uint32_t latched, uint32_t locked, uint32_t layout);

    bool IsKnown() const { return state != nullptr; }
    const KeyCharacters& GetCharacters() const { return characters; }
    int KeyOf(uint32_t code) const;  // VK_..., 0 for none
    bool Repeats(uint32_t code) const { return xkb_keymap_key_repeats(map.get(), code) != 0; }
    // What the press of a key types; an accent waits for its letter.
    std::wstring TextOf(uint32_t code);
    std::string PlainTextOf(uint32_t code) const;  // whatever came before it and is held, in UTF-8
    // The right Alt key where it chooses characters. Programs know that as Ctrl+Alt; Alt alone would go to
    // the menu bar, and make shortcuts of the characters.
    bool IsAltGraph(uint32_t code) const;
    bool IsAccent(uint32_t code) const;  // for the letter behind it
    // Shift, Ctrl and Alt as they count for the next key without being pressed: the desktop keeps them for
    // who presses one key at a time, and programs that write tell nothing else. `isPressed` knows those that
    // are.
    std::vector<int> FindLatched(const std::function<bool(int)>& isPressed) const;

private:
    struct Release {
        void operator()(xkb_context* context) const { xkb_context_unref(context); }
        void operator()(xkb_keymap* map) const { xkb_keymap_unref(map); }
        void operator()(xkb_state* state) const { xkb_state_unref(state); }
        void operator()(xkb_compose_state* compose) const { xkb_compose_state_unref(compose); }
    };
    template <typename T>
    using Owned = std::unique_ptr<T, Release>;

    xkb_keysym_t SymbolOf(uint32_t code) const;
    bool IsHeld(const char* modifier) const;
    bool ReadLayout();
    void AssignKeys(uint32_t latinLayout);
    uint32_t FindLatinLayout() const;
    wchar_t CharacterOf(uint32_t code, uint32_t layout, uint32_t level) const;

    Owned<xkb_context> context;
    Owned<xkb_compose_state> compose;  // what accents make of letters
    Owned<xkb_keymap> map;
    Owned<xkb_state> state;
    uint32_t layout = 0;
    std::unordered_map<uint32_t, int> typingKeys;  // by code
    KeyCharacters characters = KeyCharacters::American();
};

}  // namespace TmsDisplay
