#pragma once
// Which keys the X server's codes are, and its changes, of which SDL tells too little.

#include <xkbcommon/xkbcommon.h>

#include <cstdint>
#include <optional>

struct SDL_SysWMmsg;
struct SDL_Window;

namespace TmsDisplay {

struct ServerKeymap {
    xkb_keymap* map = nullptr;  // the caller's; null: the server has none
    uint32_t layout = 0;        // of its layouts, the one in use
};
ServerKeymap ReadKeymap(xkb_context* context);

void WatchKeyboard(SDL_Window* window);

struct KeyboardEvent {
    uint32_t code = 0;      // of a press
    uint32_t released = 0;  // the same of a release; both 0: only what is held, or the layout, has changed
    uint32_t modifiers = 0;
    uint32_t layout = 0;
};
std::optional<KeyboardEvent> ReadKeyboardEvent(const SDL_SysWMmsg& message);
bool IsShortcutOfDesktop(const SDL_SysWMmsg& message);  // which keeps the keys until that is released

}  // namespace TmsDisplay
