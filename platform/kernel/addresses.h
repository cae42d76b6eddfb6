#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace TmsKernel {

std::wstring PathFromFileAddress(std::string_view address);  // "file:///folder/a%20name"
// Reads a list of addresses, one per line. Programs exchange such lists by the clipboard and by dragging.
// Addresses that are no files are skipped.
std::vector<std::wstring> PathsFromAddressList(std::string_view list);

// A list of full paths as one text, one per line. Names may contain line breaks: a new path begins only where
// a line begins with "/".
std::wstring PathsToLines(const std::vector<std::wstring>& paths);
std::vector<std::wstring> PathsFromLines(std::wstring_view lines);

}  // namespace TmsKernel
