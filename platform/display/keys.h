#pragma once

#include <SDL2/SDL_keyboard.h>
#include <xkbcommon/xkbcommon.h>

namespace TmsDisplay {

// Return the virtual key (VK_...) of a key, 0 for none.
int ToVirtualKey(const SDL_Keysym& key);
// `symbol`: what the key gives without any modifier but Num Lock.
int ToVirtualKey(xkb_keysym_t symbol);

}  // namespace TmsDisplay
