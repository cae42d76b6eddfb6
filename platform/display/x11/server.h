#pragma once
// What only the X server can say. In other sessions everything answers "unknown".

#include <optional>

#include "platform/mfc/values.h"

namespace TmsDisplay {

// Requests may reach the server after their window has gone. By default any such error ends the program.
void SurviveLateRequests();
std::optional<CPoint> AskPointerPosition();  // now, not as of the last event
std::optional<int> AskDpi();                 // as the desktop's settings have it

}  // namespace TmsDisplay
