#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace TmsKernel {

std::wstring PathFromFileAddress(std::string_view address);  // "file:///folder/a%20name"
// Returns the paths of the local files in `list`, which has one address per line, as programs exchange it.
std::vector<std::wstring> FilesOfAddresses(std::string_view list);

// A list of full paths as one text, one per line. Names may contain line breaks: a new path begins only where
// a line begins with "/".
std::wstring JoinFiles(const std::vector<std::wstring>& files);
std::vector<std::wstring> SplitFiles(std::wstring_view lines);

}  // namespace TmsKernel
