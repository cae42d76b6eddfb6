#pragma once
// For tests: resets state that would otherwise influence the next test.

namespace Glazier {

void ResetScheme();  // follows the desktop's scheme again

}  // namespace Glazier
