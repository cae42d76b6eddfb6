#pragma once
// Base classes for tests of parts, mixins and frames on the headless desktop.

#include "platform/display.h"
#include "platform/glazier/mixins.h"

#include <gtest/gtest.h>

class GlazierTest : public testing::Test {
protected:
    HeadlessDisplay& display = HeadlessDisplay::Get();
    const std::vector<DisplayMonitor> monitors = display.GetMonitors();
    ~GlazierTest() override {
        display.SetMonitors(monitors);
        Glazier::Schemes().Select(false);
    }
};

// A window that passes its messages to its mixins, and can record them.
class MixinWnd : public CWnd {
public:
    ~MixinWnd() override {
        mixins.Clear();  // otherwise DestroyWindow could call mixins that are already destroyed
        DestroyWindow();
    }

    bool CreatePopup(const CRect& rect) {
        return CreateEx(0, AfxRegisterWndClass(CS_DBLCLKS), L"", WS_POPUP | WS_VISIBLE, rect, nullptr, 0);
    }
    bool CreateChild(CWnd* parent, const CRect& rect, DWORD style = 0) {
        return CreateEx(0, nullptr, L"", WS_CHILD | WS_VISIBLE | style, rect, parent, 1);
    }

    MixinList mixins;
    std::vector<UINT> received;  // the messages of `recordedMessages` that the window got
    std::vector<UINT> recordedMessages;

protected:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override {
        if (std::ranges::count(recordedMessages, message)) received.push_back(message);
        return mixins.WindowProc(message, wParam, lParam,
                                 [&] { return CWnd::WindowProc(message, wParam, lParam); });
    }
};
