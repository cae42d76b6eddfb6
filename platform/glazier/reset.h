#pragma once
// Restores the state at the start of the program; for tests.

namespace Glazier {

void ResetScheme();  // follows the desktop's scheme again

}  // namespace Glazier
