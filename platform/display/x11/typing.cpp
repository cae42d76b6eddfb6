/*
 * Merges what the X server, SDL and input methods report about the keyboard into key events for
 * the program. A server event updates the keyboard state and goes to `composition`; the SDL event
 * for the same key then takes the server's code from there and gets its key and text from the
 * keymap. EndReading reports the server keys that are left over at the end of a batch. `held`
 * remembers which key was reported as pressed at which place, so that the release reports the same
 * key.
 */
#include "platform/display/x11/typing.h"

#include <SDL.h>

#include "platform/display/keys.h"
#include "platform/display/scan-codes.h"
#include "platform/windows/keys.h"

namespace TmsDisplay {

Typing::Typing(std::function<void(DisplayEvent)> put, std::function<uint64_t(uint32_t)> findSurface)
    : put(std::move(put)), findSurface(std::move(findSurface)), held(SDL_NUM_SCANCODES) {
    // May call `put` while the object is still being constructed, so the callback must not use
    // this object yet.
    ReadKeyboard();
}

void Typing::Read(const SDL_Event& event) {
    switch (event.type) {
        case SDL_SYSWMEVENT:
            // A message from the server ends the series of key events that SDL makes up for keys
            // held when the window got the focus.
            pressedBeforeFocus = false;
            if (IsShortcutOfDesktop(*event.syswm.msg)) PressUnknownKey();
            if (const auto change = ReadKeyboardEvent(*event.syswm.msg)) OnServerEvent(*change);
            break;
        case SDL_KEYMAPCHANGED:
            ReadKeyboard();
            break;
        case SDL_KEYDOWN:
            PressKey(event.key);
            break;
        case SDL_KEYUP:
            // The release belongs to a window that no longer has the focus, so the key may still
            // be down. ReleasePostponedKeys decides this later from SDL's keyboard state.
            if (SDL_GetWindowFromID(event.key.windowID) != SDL_GetKeyboardFocus())
                held.PostponeRelease(event.key.keysym.scancode);
            else
                ReleaseKey(event.key.keysym.scancode);
            break;
        case SDL_TEXTEDITING:
            composition.OnComposing(event.edit.text, event.edit.start, event.edit.length);
            break;
        case SDL_TEXTEDITING_EXT:
            composition.OnComposing(event.editExt.text, event.editExt.start, event.editExt.length);
            // SDL allocates the text of this event type and leaves it to the receiver to free it,
            // here after OnComposing has read it.
            SDL_free(event.editExt.text);
            break;
        case SDL_TEXTINPUT:
            composition.OnText(findSurface(event.text.windowID), event.text.text);
            break;
        case SDL_WINDOWEVENT:
            if (event.window.event == SDL_WINDOWEVENT_FOCUS_GAINED) pressedBeforeFocus = true;
            if (event.window.event == SDL_WINDOWEVENT_FOCUS_LOST) held.OnFocusLost();
            break;
        default:
            break;
    }
}

void Typing::ReleasePostponedKeys() {
    // The array belongs to SDL and is indexed by scan code, the same numbers that Read passes to
    // PostponeRelease.
    const uint8_t* const isDown = SDL_GetKeyboardState(nullptr);
    for (const int key : held.TakeReleased([isDown](int each) { return isDown[each]; })) ReleaseKey(key);
}

void Typing::ReadKeyboard() {
    const ServerKeymap keymap = ReadKeymap(keyboard.GetContext());
    const bool isOther = keyboard.SetMap(keymap.map);
    // SetState has to stand before `isOther`. In the reverse order, a new map would skip the call
    // and never receive its layout. Both changes together still cause one event.
    if (keyboard.SetState(0, 0, 0, keymap.layout) || isOther) put({.type = DisplayEvent::KeyboardChanged});
}
void Typing::OnServerEvent(const KeyboardEvent& event) {
    if (keyboard.SetState(event.modifiers, 0, 0, event.layout)) put({.type = DisplayEvent::KeyboardChanged});
    composition.OnKey(event, event.released && held.IsDown(held.OfServer(event.released)),
                      SDL_IsTextInputActive());
}

void Typing::EndReading() {
    SDL_Window* const window = SDL_GetKeyboardFocus();
    // Releases are handled even if no window has the focus, since a key would otherwise stay held.
    // Presses need a focused window and active text input.
    for (const KeyboardEvent& event : composition.TakeUnusedKeys(keyboard.HasMap())) {
        if (event.released) {
            ReleaseKey(held.OfServer(event.released));
            continue;
        }
        if (!window || !SDL_IsTextInputActive()) continue;
        const int key = keyboard.KeyOf(event.code);
        if (!key || Composition::IsForInputMethod(key, SDL_GetModState() & KMOD_SHIFT)) continue;
        // Stores the key at the place of its server code, where the release branch above looks for
        // it.
        held.Press(held.OfServer(event.code), key);
        put({.type = DisplayEvent::KeyDown,
             .surface = findSurface(SDL_GetWindowID(window)),
             .key = key,
             .scanCode = ToScanCode(event.code),
             .text = keyboard.TextOf(event.code)});
    }
}

// Reads the text of a composition if the pressed key has ended it. The program must get this text before the
// key, but SDL reports it after the key.
void Typing::ReadComposedText() {
    if (!composition.IsActive()) return;
    SDL_Event next;
    // The two event types are neighbours in SDL's numbering, so the range covers nothing else and
    // other events keep their place in the queue.
    const auto peep = [&next](SDL_eventaction action) {
        return SDL_PeepEvents(&next, 1, action, SDL_TEXTEDITING, SDL_TEXTINPUT) == 1;
    };
    // Looks at an event before removing it. An editing event that still has text stays in the
    // queue and ends the loop, because the composition goes on.
    while (peep(SDL_PEEKEVENT) && (next.type == SDL_TEXTINPUT || !*next.edit.text) && peep(SDL_GETEVENT))
        Read(next);
}

void Typing::PressKey(const SDL_KeyboardEvent& event) {
    // `serverCode` is 0 if only SDL has reported the key, for instance because an input method has withheld
    // the server's event.
    const uint32_t serverCode = composition.TakeCode(), code = keyboard.HasMap() ? serverCode : 0;
    // Without a server code, the key comes from SDL's own key symbol and the text stays empty.
    DisplayEvent down{.type = DisplayEvent::KeyDown,
                      .surface = findSurface(event.windowID),
                      .key = code ? keyboard.KeyOf(code) : ToVirtualKey(event.keysym),
                      .scanCode = ToScanCode(code),
                      .repeat = event.repeat || pressedBeforeFocus};
    held.Press(event.keysym.scancode, down.key);
    if (code) {
        const std::string plain = keyboard.PlainTextOf(code);
        down.text = keyboard.TextOf(code);
        // Removes SDL's own event for the typed text. `down.text` replaces it, because SDL ignores accents.
        SDL_Event next;
        // Checks just the next event in the queue, and its type before its text, because SDL_Event
        // is a union. After a dead key the text need not match, unless a composition is active.
        if (SDL_PeepEvents(&next, 1, SDL_PEEKEVENT, SDL_FIRSTEVENT, SDL_LASTEVENT) == 1 &&
            next.type == SDL_TEXTINPUT &&
            (next.text.text == plain || (keyboard.IsDeadKey(code) && !composition.IsActive())))
            SDL_PeepEvents(&next, 1, SDL_GETEVENT, SDL_TEXTINPUT, SDL_TEXTINPUT);
        ReadComposedText();
        // Reports Ctrl before the AltGr key itself. The flag keeps repeated AltGr events from
        // pressing Ctrl again, and ReleaseKey resets it.
        if (keyboard.IsAltGraph(code) && !std::exchange(altGraph, true))
            put({.type = DisplayEvent::KeyDown, .surface = down.surface, .key = VK_LCONTROL});
    }
    // Latched modifiers apply although nobody holds them, so they are pressed and released around
    // the key: a latched Shift gives Shift down, key down, Shift up. They are not entered in
    // `held`.
    const std::vector<int> latched =
        keyboard.FindLatchedModifiers([this](int key) { return held.IsKeyDown(key); });
    for (const int key : latched) put({.type = DisplayEvent::KeyDown, .surface = down.surface, .key = key});
    put(std::move(down));
    for (const int key : latched) put({.type = DisplayEvent::KeyUp, .key = key});
}

// Called when the desktop has used a key for a shortcut, and the program does not receive the key. If Alt or
// another key is held, reports an unknown key instead. Otherwise releasing Alt would move the focus to the
// menu bar.
void Typing::PressUnknownKey() {
    if (held.IsEmpty()) return;
    put({.type = DisplayEvent::KeyDown});
    put({.type = DisplayEvent::KeyUp});
}

void Typing::ReleaseKey(HeldKeys::Place place) {
    // Empty if no key is held at this place, for instance on a second release. Then nothing is
    // reported.
    const std::optional<int> key = held.Release(place);
    if (!key) return;
    put({.type = DisplayEvent::KeyUp, .key = *key});
    if (*key == VK_RMENU && std::exchange(altGraph, false))
        put({.type = DisplayEvent::KeyUp, .key = VK_LCONTROL});
}

}  // namespace TmsDisplay
