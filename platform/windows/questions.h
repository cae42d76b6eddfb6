#pragma once

#include "platform/windows/window.h"

namespace TmsWindows {

// What people answer before they go on: a modal dialog. Until then no key and no click reaches what lies
// below it, also what the program opens there meanwhile, and nothing covers it. Afterwards the keyboard is
// back in the window and the field that had it. Questions end in the opposite order.
class Question {
public:
    Question();   // before its window is made
    ~Question();  // after that was hidden
    Question(const Question&) = delete;
    Question& operator=(const Question&) = delete;

    static void SetWindow(HWND window);  // of the innermost one
};

HWND GetQuestion();  // the one that can be answered now, or null

}  // namespace TmsWindows
