#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace TmsKernel {

std::wstring PathFromFileAddress(std::string_view address);  // "file:///folder/a%20name"
// The local files of a list of addresses, a line each, as programs exchange them.
std::vector<std::wstring> FilesOfAddresses(std::string_view list);

}  // namespace TmsKernel
