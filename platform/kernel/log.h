#pragma once

#include <string_view>

namespace TmsKernel {

// Writes to standard error. If that is a pipe without a reader, the text is lost, but the program goes on.
void WriteError(std::string_view text);

// Whether OutputDebugStringW does anything. Always true while a test listens (see SetLog). Otherwise the
// environment variable TMS_LOG decides: 0 means false, any other value means true. If TMS_LOG is not set, the
// result is true in debug builds only.
bool IsLogWanted();

}  // namespace TmsKernel
