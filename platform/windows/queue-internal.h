#pragma once
// Shared by the sources of the message queue.

#include "platform/utils/exceptions.h"
#include "platform/windows/last-input.h"
#include "platform/windows/system.h"

namespace TmsWindows {

// Selects the messages that a call may retrieve.
struct Filter {
    HWND window = nullptr;  // null: all; -1: only messages without window
    UINT first = 0, last = 0;

    bool TakesMessage(UINT message) const {
        return (!first && !last) || (message >= first && message <= last);
    }
    bool TakesAnyOf(UINT from, UINT to) const { return (!first && !last) || (first <= to && last >= from); }
    bool TakesWindow(HWND target) const;
    bool TakesAllWindows() const { return !window; }
    bool TakesAll() const { return !window && !first && !last; }
};

int64_t Now();  // the display's clock, milliseconds

enum class Taken { Nothing, Message, Swallowed };
Taken TakeInput(MSG* message, const Filter& filter, bool remove);
bool TakeDueTimer(MSG* message, const Filter& filter, bool remove);
bool TakePaint(MSG* message, const Filter& filter);
LRESULT DispatchTimer(const MSG& message);
int64_t NextTimer();  // when the next timer is due; -1: there is none

void PostFromAnyThread(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
void PostToOtherProcesses(UINT message, WPARAM wParam, LPARAM lParam);
const LoopFunctions& GetLoopFunctions();
bool HasMessage();         // whether there is anything to retrieve
const MSG& LastMessage();  // the message that was retrieved last
bool IsQuitPosted();

// Whether the running code was caused by the user. This includes messages that were posted while input was
// handled, and the start of the program. False: it was caused by a timer, another thread, or a request of the
// desktop to close windows.
bool IsCausedByUser();

}  // namespace TmsWindows
