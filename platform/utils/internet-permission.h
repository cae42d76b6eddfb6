#pragma once

#include <functional>

namespace TmsUtl {

// Calls `follower` whenever the user allows or forbids the internet, so that open connections can follow at
// once. On the thread of the windows.
void FollowInternetPermission(std::function<void(bool isAllowed)> follower);

}  // namespace TmsUtl
