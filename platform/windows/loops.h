#pragma once

#include "platform/windows/system.h"

namespace TmsWindows {

// A modal message loop within the window system. `Next` does idle work while the queue is empty, then fetches
// the next message. It returns false for WM_QUIT, which it posts again for the outer loops.
class InnerLoop {
public:
    InnerLoop();  // sends WM_CANCELMODE to the window that has the capture
    bool Next(MSG& message);

private:
    bool idleNeeded = true;
};

// Called when another program becomes active. KeepCapture(true) prevents the release, so that a drag can
// continue in that program.
void ReleaseCaptureUnlessKept();
void KeepCapture(bool keep);

}  // namespace TmsWindows
