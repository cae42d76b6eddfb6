#pragma once

#include <functional>

#include "platform/display/keyboard.h"
#include "platform/display/x11/composition.h"
#include "platform/display/x11/held-keys.h"

struct SDL_KeyboardEvent;
union SDL_Event;

namespace TmsDisplay {

// Reports what the user types. Combines the events of the X server, SDL and input methods, because each of
// them reports only a part of it.
class Typing {
public:
    // `findSurface` returns the surface of an SDL window id.
    Typing(std::function<void(DisplayEvent)> put, std::function<uint64_t(uint32_t)> findSurface);

    const KeyCharacters& GetCharacters() const { return keyboard.GetCharacters(); }
    bool IsComposing() const { return composition.IsActive(); }
    void StopComposing() { composition.Finish(); }  // the program keeps what was composed so far

    void BeginReading() { composition.BeginReading(); }  // call it before each batch of events
    void Read(const SDL_Event& event);                   // ignores events that do not concern typing
    void EndReading();
    // Reports the key releases that were postponed when a window lost the focus, except for keys that are
    // held according to SDL. Call this function after each batch of events. If the focus has changed, report
    // this change first.
    void ReleasePostponedKeys();

private:
    void ReadKeyboard();
    void OnServerEvent(const KeyboardEvent& event);
    void PressKey(const SDL_KeyboardEvent& event);
    void PressUnknownKey();
    void ReleaseKey(HeldKeys::Place place);
    void ReadComposedText();

    const std::function<void(DisplayEvent)> put;
    const std::function<uint64_t(uint32_t)> findSurface;
    Keyboard keyboard;
    HeldKeys held;
    Composition composition{put};
    bool altGraph = false;            // AltGr is held, and was reported as Ctrl+Alt
    bool pressedBeforeFocus = false;  // SDL is reporting the keys that were held when a window got the focus
};

}  // namespace TmsDisplay
