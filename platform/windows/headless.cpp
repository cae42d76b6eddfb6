// Connects the headless display with the message loop.
#include "platform/windows/display-link.h"
#include "platform/windows/queue-internal.h"
#include "platform/windows/reset.h"

#include "platform/windows/messages.h"

#include <cstdio>
#include <cstdlib>

namespace TmsWindows {
namespace {

// Uses the application's own pump if there is one, otherwise the usual retrieve, translate and
// dispatch. RunUntilIdle calls it only after peeking a message other than WM_QUIT.
void PumpOne() {
    if (GetLoopFunctions().pumpMessage) {
        GetLoopFunctions().pumpMessage();
        return;
    }
    MSG message;
    if (!GetMessageW(&message, nullptr, 0, 0)) return;
    TranslateMessage(&message);
    DispatchMessageW(&message);
}

// Does what the main loop would do, until the main loop would sleep or end.
void RunUntilIdle() {
    const LoopFunctions& application = GetLoopFunctions();
    constexpr int tooMany = 1'000'000;
    int idleCount = 0;
    bool idleNeeded = true;
    // Each pass serves one message or makes one idle call, and both count toward the limit. So
    // idle work that never returns false ends in the abort, too.
    for (int served = 0;; ++served) {
        MSG message{};
        const bool hasMessage = PeekMessageW(&message, nullptr, 0, 0, PM_NOREMOVE);
        if (served == tooMany) {
            std::fprintf(stderr, "The program never becomes idle; the next message is 0x%X\n",
                         message.message);
            std::abort();
        }
        if (hasMessage) {
            if (message.message == WM_QUIT) return;  // WM_QUIT stays in the queue: it has the exit code
            PumpOne();
            // The pump retrieves the message itself, so LastMessage is asked only afterwards.
            // Without isIdleMessage, every message restarts the idle work.
            if (!application.isIdleMessage || application.isIdleMessage(LastMessage())) {
                idleNeeded = true;
                idleCount = 0;
            }
        } else if (idleNeeded && application.idle) {
            // If the idle function returns true, true, false, it is called with 0, 1 and 2, and
            // the next pass with an empty queue returns.
            TmsPlatform::CallProgram(L"Idle work", [&] { idleNeeded = application.idle(idleCount++); });
        } else {
            return;
        }
    }
}

std::optional<uint64_t> NextDue() {
    const int64_t next = IsQuitPosted() ? -1 : NextTimer();  // a loop that has ended serves no timers
    return next < 0 ? std::nullopt : std::optional(static_cast<uint64_t>(next));
}

void ResetAll() {
    if (!ClaimWindowThread()) return;
    // Windows go first, because their procedures run during destruction and may still set timers
    // or post messages. The resets below clear what they leave.
    for (Window* root : {&Desktop(), &MessageRoot()})
        for (HWND window : Children(*root)) DestroyWindow(window);
    ResetHooks();
    ResetTimers();
    ResetActivation();
    ResetFocus();
    ResetCapture();
    ResetKeyboard();
    ResetMouse();
    ResetPens();
    ResetTouch();
    ResetInput();
    ResetCursor();
    ResetDesktopSettings();
    ResetCaret();
    ResetComposition();
    ResetPainting();
    ResetQueue();
}

[[maybe_unused]] const bool joined = [] {
    HeadlessDisplay::SetLoopHooks(
        {.runUntilIdle = RunUntilIdle, .nextTimer = NextDue, .reset = ResetAll, .present = PresentAll});
    return true;
}();

}  // namespace
}  // namespace TmsWindows
