#pragma once

#include <cstdint>

namespace TmsWindows {

// Of the person's mouse, pen, fingers and keys, in milliseconds of the display's clock.
int64_t GetLastInputTime();
int64_t GetRestingTime();  // since then

void SetCalledFor(bool byPerson);  // whose doing all is that comes now

}  // namespace TmsWindows
