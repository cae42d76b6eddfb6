#pragma once

namespace TmsKernel {

// Whether somebody reads what OutputDebugStringW writes: in a debug build and where TMS_LOG is set in the
// environment, unless it is 0, or while a test listens.
bool IsLogWanted();

}  // namespace TmsKernel
