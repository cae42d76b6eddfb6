#pragma once

namespace TmsBindery {

// Grows with each data source and each factory that comes: whoever lacks one looks again then.
unsigned CountArrivals();

}  // namespace TmsBindery
