#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace TmsKernel {

std::wstring PathFromFileAddress(std::string_view address);  // "file:///folder/a%20name"
// The local files of a list of addresses, a line each, as programs exchange them.
std::vector<std::wstring> FilesOfAddresses(std::string_view list);

// Full paths as one text, a line each. A name may have line breaks of its own.
std::wstring JoinFiles(const std::vector<std::wstring>& files);
std::vector<std::wstring> SplitFiles(std::wstring_view lines);

}  // namespace TmsKernel
