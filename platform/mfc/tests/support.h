#pragma once
// A window whose messages are handled by functions of the test, and a headless desktop for each test.

#include "platform/display.h"
#include "platform/mfc/window.h"

#include <gtest/gtest.h>

#include <functional>
#include <string>
#include <vector>

class DesktopTest : public testing::Test {
protected:
    DesktopTest() : display(HeadlessDisplay::Get()) {}
    ~DesktopTest() override { display.Reset(); }

    HeadlessDisplay& display;
};

// Calls functions of the test for its messages. If these return false, the default handling follows.
class TestWnd : public CWnd {
public:
    ~TestWnd() override {
        onMessage = nullptr;  // variables that the handler has captured may be destroyed already
        onPreTranslate = nullptr;
        DestroyWindow();
    }

    BOOL CreateTop(const CRect& rect = {100, 100, 400, 300}, CWnd* owner = nullptr) {
        return CreateEx(0, nullptr, L"", WS_POPUP | WS_VISIBLE, rect, owner, 0);
    }
    BOOL CreateChild(CWnd* parent, UINT id = 1, const CRect& rect = {0, 0, 100, 50}, DWORD style = 0) {
        return CreateEx(0, nullptr, L"", WS_CHILD | WS_VISIBLE | style, rect, parent, id);
    }

    std::function<bool(UINT, WPARAM, LPARAM, LRESULT&)> onMessage;
    std::function<bool(MSG&)> onPreTranslate;
    std::function<bool(UINT, WPARAM, LPARAM, LRESULT&)> onChildNotify;

    BOOL PreTranslateMessage(MSG* message) override {
        return (onPreTranslate && onPreTranslate(*message)) || CWnd::PreTranslateMessage(message);
    }
    BOOL OnChildNotify(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) override {
        return (onChildNotify && onChildNotify(message, wParam, lParam, *result)) ||
               CWnd::OnChildNotify(message, wParam, lParam, result);
    }
    using CWnd::Default;

protected:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override {
        LRESULT result = 0;
        const auto handler = onMessage;  // the handler may replace itself, or delete the window
        const Alive alive(this);
        if ((handler && handler(message, wParam, lParam, result)) || !alive) return result;
        return CWnd::WindowProc(message, wParam, lParam);
    }
};
