#pragma once

#include <functional>
#include <string>

namespace TmsUtl {

// SetUserAllowedToUseInternet calls `listener` before it returns, so that the change takes effect at once.
void SetInternetPermissionListener(std::function<void(bool isAllowed)> listener);

// Whether there is a default route. For IPv4, a directly connected network is enough. The parameters are the
// contents of "route" and "ipv6_route" in /proc/net.
bool HasRoute(const std::string& ipv4, const std::string& ipv6);

}  // namespace TmsUtl
