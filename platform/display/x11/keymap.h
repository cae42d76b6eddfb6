#pragma once
// The keyboard map of the X server and its changes, which SDL reports incompletely.

#include <xkbcommon/xkbcommon.h>

#include <cstdint>
#include <optional>

struct SDL_SysWMmsg;
struct SDL_Window;

namespace TmsDisplay {

struct ServerKeymap {
    xkb_keymap* map = nullptr;  // owned by the caller; null: it could not be read
    uint32_t layout = 0;        // the current one of the map's layouts
};
ServerKeymap ReadKeymap(xkb_context* context);

void WatchKeyboard(SDL_Window* window);

struct KeyboardEvent {
    uint32_t code = 0;      // key code of a press
    uint32_t released = 0;  // key code of a release; if this and `code` are 0, the layout may have changed
    uint32_t modifiers = 0;
    uint32_t layout = 0;
};
std::optional<KeyboardEvent> ReadKeyboardEvent(const SDL_SysWMmsg& message);
// Whether another program has just grabbed the keyboard, as the desktop does for its shortcuts.
bool IsShortcutOfDesktop(const SDL_SysWMmsg& message);

}  // namespace TmsDisplay
