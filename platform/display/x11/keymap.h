#pragma once
// Which keys the X server's codes are, and its changes, of which SDL tells too little.

#include <xkbcommon/xkbcommon.h>

#include <cstdint>
#include <optional>

struct SDL_SysWMmsg;
struct SDL_Window;

namespace TmsDisplay {

xkb_keymap* ReadKeymap(xkb_context* context);  // null: the server has none

// From then on the server's own events come as SDL_SYSWMEVENT, right before what SDL makes of them.
void WatchKeyboard(SDL_Window* window);

struct KeyboardEvent {
    uint32_t code = 0;  // 0: only the layout changed
    uint32_t modifiers = 0;
    uint32_t layout = 0;
};
std::optional<KeyboardEvent> ReadKeyboardEvent(const SDL_SysWMmsg& message);

}  // namespace TmsDisplay
