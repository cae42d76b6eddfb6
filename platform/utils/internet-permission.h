#pragma once

#include <functional>

namespace TmsUtl {

// Who has the internet open hears at once when the user allows or forbids it. On the windows' thread.
void FollowInternetPermission(std::function<void(bool isAllowed)> follower);

}  // namespace TmsUtl
