#pragma once

namespace TmsDisplay {

// Plays a sound of the desktop's theme, like "bell-window-system". False: it cannot be played.
bool PlayDesktopSound(const char* name);

}  // namespace TmsDisplay
