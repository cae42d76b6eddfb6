#pragma once

#include <string_view>

namespace TmsKernel {

// Writes to standard error. Where nobody reads that any longer, the text is lost, and not the program.
void WriteError(std::string_view text);

// Whether somebody reads what OutputDebugStringW writes: in a debug build and where TMS_LOG is set in the
// environment, unless it is 0, or while a test listens.
bool IsLogWanted();

}  // namespace TmsKernel
