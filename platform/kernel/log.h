#pragma once

#include <string_view>

namespace TmsKernel {

// Writes to standard error. If that is a pipe without a reader, the text is lost, but the program goes on.
void WriteError(std::string_view text);

// Whether OutputDebugStringW does anything: always while a test listens (see SetLog), otherwise if TMS_LOG is
// set in the environment to anything but 0. If it is not set, only debug builds write to the log.
bool IsLogWanted();

}  // namespace TmsKernel
