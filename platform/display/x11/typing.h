#pragma once

#include <functional>

#include "platform/display/keyboard.h"
#include "platform/display/x11/composition.h"
#include "platform/display/x11/held-keys.h"

struct SDL_KeyboardEvent;
union SDL_Event;

namespace TmsDisplay {

// What the user types. Server, SDL and input methods each report only a part of it.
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
    void ReleasePostponedKeys();  // call it when it is known which program has the focus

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
    bool altGraph = false;            // the right Alt key counts as Ctrl+Alt until it is released
    bool pressedBeforeFocus = false;  // SDL is reporting the keys that were held when a window got the focus
};

}  // namespace TmsDisplay
