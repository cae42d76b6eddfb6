#pragma once

namespace TmsDisplay {

// One of the desktop's sounds, by the name that sound themes have for it. False: nothing can play it.
bool PlayDesktopSound(const char* name);

}  // namespace TmsDisplay
