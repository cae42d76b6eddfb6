#pragma once

namespace TmsBindery {

// Counts the data sources and factories that have been added so far. When it has changed, items whose data
// source was missing try again.
unsigned CountSourceRegistrations();

}  // namespace TmsBindery
