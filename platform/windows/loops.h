#pragma once

#include "platform/windows/system.h"

namespace TmsWindows {

// A modal message loop within the window system. `Next` does idle work while the queue is empty, then returns
// the next message. False: the message was WM_QUIT, which is posted again for the outer loops.
class InnerLoop {
public:
    InnerLoop();  // sends WM_CANCELMODE to the window that has the capture
    bool Next(MSG& message);

private:
    bool idleNeeded = true;
};

// Releases the capture because another program becomes active. After KeepCapture(true) it stays: a drag may
// continue in that program.
void ReleaseCaptureUnlessKept();
void KeepCapture(bool keep);

}  // namespace TmsWindows
