#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace TmsKernel {

std::wstring PathFromFileAddress(std::string_view address);  // "file:///folder/a%20name"
// Returns the paths of the files in a list of addresses, one per line. Programs exchange such lists by the
// clipboard and by dragging. Addresses that are no files are skipped.
std::vector<std::wstring> FilesOfAddresses(std::string_view list);

// A list of full paths as one text, one per line. Names may contain line breaks: a new path begins only where
// a line begins with "/".
std::wstring JoinFiles(const std::vector<std::wstring>& files);
std::vector<std::wstring> SplitFiles(std::wstring_view lines);

}  // namespace TmsKernel
