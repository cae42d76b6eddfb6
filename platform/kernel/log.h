#pragma once

#include <string_view>

namespace TmsKernel {

// Writes to standard error. If that is a pipe without a reader, the text is lost, but the program goes on.
void WriteError(std::string_view text);

// Whether OutputDebugStringW writes anything: if TMS_LOG is set in the environment, unless it is 0; if it is
// not set, in a debug build; and always while a test listens.
bool IsLogWanted();

}  // namespace TmsKernel
