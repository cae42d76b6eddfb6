#pragma once

#include <cstdint>

namespace TmsWindows {

// When the user last used mouse, pen, fingers or keys, in milliseconds of the display's clock.
int64_t GetLastInputTime();
int64_t GetRestingTime();  // milliseconds since then

void SetCalledFor(bool byPerson);  // whether the user's input causes what is done from now on

}  // namespace TmsWindows
