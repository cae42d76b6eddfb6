#pragma once

#include "platform/windows/system.h"

namespace TmsWindows {

// The next message of a loop inside the window system. Like every loop of the thread it does the idle work
// when the queue runs empty. False at WM_QUIT, which goes back into the queue for the loops outside.
class InnerLoop {
public:
    InnerLoop();  // whoever holds the capture gives it up: WM_CANCELMODE
    bool Next(MSG& message);

private:
    bool idleNeeded = true;
};

// Another program becomes active: the capture is given up, unless what is dragged may go there.
void CaptureLeavesProgram();
void KeepCapture(bool keep);

}  // namespace TmsWindows
