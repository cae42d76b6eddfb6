#pragma once

#include <functional>

namespace TmsUtl {

// Calls `listener` whenever the user allows or forbids the internet, so that open connections can be closed
// at once. On the thread of the windows.
void SetInternetPermissionListener(std::function<void(bool isAllowed)> listener);

}  // namespace TmsUtl
