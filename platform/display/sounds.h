#pragma once

namespace TmsDisplay {

// Plays one of the desktop's standard sounds, like "bell-window-system". False: it cannot be played.
bool PlayDesktopSound(const char* name);

}  // namespace TmsDisplay
