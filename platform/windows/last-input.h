#pragma once

#include <cstdint>

namespace TmsWindows {

// When the user last used mouse, pen, fingers or keys, in milliseconds of the display's clock.
int64_t GetLastInputTime();
int64_t GetTimeSinceInput();  // milliseconds since the last input

void SetCausedByUser(bool byUser);  // sets the result of IsCausedByUser

}  // namespace TmsWindows
