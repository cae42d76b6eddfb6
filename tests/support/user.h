#pragma once
// Base of tests in which a user works with mouse and keyboard.

#include <gtest/gtest.h>

#include <string>

#include "platform/display.h"

class UserTest : public testing::Test {
protected:
    // Lets the program do its work, while `rest` milliseconds of its clock pass.
    virtual void Run(uint64_t rest = 0) { display.Run(rest); }

    void MoveTo(CPoint point, uint64_t rest = 0) {
        display.MovePointer(point);
        Run(rest);
    }
    void Click(CPoint point, int button = 1) {
        display.Click(point, button);
        Run();
    }
    void Key(int key, std::initializer_list<int> modifiers = {}) {
        display.Key(key, modifiers);
        Run();
    }
    void Type(const std::wstring& text) {
        display.Type(text);
        Run();
    }

    HeadlessDisplay& display = HeadlessDisplay::Get();
};
