#pragma once

#include <functional>
#include <string>

namespace TmsUtl {

// SetUserAllowedToUseInternet calls `listener` before it returns, so that the change takes effect at once.
void SetInternetPermissionListener(std::function<void(bool isAllowed)> listener);

// Returns true if there is a usable default route, or an IPv4 route to a directly connected network. `ipv4`
// and `ipv6` are the contents of /proc/net/route and /proc/net/ipv6_route.
bool HasRoute(const std::string& ipv4, const std::string& ipv6);

}  // namespace TmsUtl
