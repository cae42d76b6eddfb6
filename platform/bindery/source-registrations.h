#pragma once

namespace TmsBindery {

// Counts the data sources and factories that have been added so far. When the number changes, UI items whose
// data source was missing look for it again.
unsigned CountSourceRegistrations();

}  // namespace TmsBindery
