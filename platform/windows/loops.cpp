/*
 * Runs the application's idle work and message test inside nested loops. Idle calls continue until
 * the application wants no more or a message arrives, and a fetched message can start them again.
 */
#include "platform/windows/loops.h"

#include "platform/windows/input.h"
#include "platform/windows/messages.h"
#include "platform/windows/queue-internal.h"

namespace TmsWindows {

InnerLoop::InnerLoop() {
    if (const HWND holder = GetCapture()) SendMessageW(holder, WM_CANCELMODE);
}

bool InnerLoop::Next(MSG& message) {
    const LoopFunctions& application = GetLoopFunctions();
    for (int count = 0; idleNeeded && application.idle && !HasMessage(); ++count) {
        bool more = false;
        TmsPlatform::CallProgram(L"Idle work", [&] { more = application.idle(count); });
        idleNeeded = more;
    }
    if (!GetMessageW(&message, nullptr, 0, 0)) {
        PostQuitMessage(static_cast<int>(message.wParam));
        return false;
    }
    // Without a test function, each message makes idle work due again.
    if (!application.isIdleMessage || application.isIdleMessage(message)) idleNeeded = true;
    return true;
}

}  // namespace TmsWindows
