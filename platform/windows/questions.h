#pragma once

#include "platform/windows/window.h"

namespace TmsWindows {

// Makes a dialog modal, as long as this object lives. Other top-level windows get no keys and clicks and stay
// below the dialog. The same holds for windows that open meanwhile, unless the dialog owns them or they
// cannot become active, like menus. Afterwards the focus returns to where it was, unless another window has
// become active. Nested questions have to end in reverse order.
class Question {
public:
    Question();   // create it before the dialog's window
    ~Question();  // destroy it after the dialog was hidden
    Question(const Question&) = delete;
    Question& operator=(const Question&) = delete;

    static void SetWindow(HWND window);  // the dialog of the innermost question
};

HWND GetQuestion();  // the innermost modal dialog that is visible and enabled, or null

}  // namespace TmsWindows
