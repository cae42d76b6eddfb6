#pragma once
// Base class of tests that send mouse and keyboard input.

#include <gtest/gtest.h>

#include <string>

#include "platform/display.h"

class UserTest : public testing::Test {
protected:
    // Handles all messages, and advances the program's clock by `rest` milliseconds.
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
