#pragma once
// Back to the state at the program's start; between tests.

namespace Glazier {

void ResetScheme();  // none is chosen: the desktop's

}  // namespace Glazier
