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

// The user's keyboard layout as the desktop describes it. Maps key codes to virtual keys and characters.
class Keyboard {
public:
    Keyboard();

    xkb_context* GetContext() const { return context.get(); }
    // SetMap and SetState return whether the keys type other characters than before.
    bool SetMap(xkb_keymap* map);  // takes ownership
    bool SetState(uint32_t down, uint32_t latched, uint32_t locked, uint32_t layout);

    bool HasMap() const { return state != nullptr; }
    const KeyCharacters& GetCharacters() const { return characters; }
    int KeyOf(uint32_t code) const;  // VK_..., 0 for none
    bool Repeats(uint32_t code) const { return xkb_keymap_key_repeats(map.get(), code) != 0; }
    // The text that a press of the key types. Call it once for each press: a dead key types nothing, but
    // changes the next letter.
    std::wstring TextOf(uint32_t code);
    std::string PlainTextOf(uint32_t code) const;  // ignores an accent that was typed before; UTF-8
    // Whether the key is AltGr: in many layouts the right Alt key. Callers report it as Ctrl+Alt, because Alt
    // alone would open the menu bar, and characters typed with Alt would count as shortcuts.
    bool IsAltGraph(uint32_t code) const;
    bool IsDeadKey(uint32_t code) const;  // its accent is combined with the next letter
    // Returns those of Shift, Ctrl and Alt that apply although no such key is held: with sticky keys, or when
    // a program simulates typing. `isPressed` tells whether a virtual key is held.
    std::vector<int> FindLatchedModifiers(const std::function<bool(int)>& isPressed) const;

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
    Owned<xkb_compose_state> compose;  // combines accents and letters
    Owned<xkb_keymap> map;
    Owned<xkb_state> state;
    uint32_t layout = 0;
    // Virtual keys by key code, for keys that type characters, except the space bar and the number pad.
    std::unordered_map<uint32_t, int> typingKeys;
    KeyCharacters characters = KeyCharacters::American();
};

}  // namespace TmsDisplay
