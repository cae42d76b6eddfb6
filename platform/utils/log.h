#pragma once

#include <string>

namespace TmsPlatform {

// A line of the log that is written once, however often what it tells happens.
void LogOnce(const std::wstring& text);

}  // namespace TmsPlatform
