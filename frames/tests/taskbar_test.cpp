// Documents in the desktop's taskbar.

#include "tests/support/taskbar.h"
#include "frames/Win7Taskbar.h"
#include "frames/tests/framework.h"

namespace {

// Must exist before the taskbar service, which looks for the desktop's taskbar only once.
RecordingTaskbar desktop;

class DocumentWindow : public CWnd {
public:
    DocumentWindow() {
        CreateEx(0, AfxRegisterWndClass(0), nullptr, WS_POPUP | WS_VISIBLE, CRect(0, 0, 300, 200), nullptr,
                 0);
    }
    int closes = 0;

protected:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override {
        // WM_CLOSE is counted and goes no further, since the default handling would destroy the
        // window that the test still uses.
        if (message != WM_CLOSE) return CWnd::WindowProc(message, wParam, lParam);
        ++closes;
        return 0;
    }
};

}  // namespace

TEST(TaskbarTest, ATabRepresentsADocument) {
    Win7Taskbar& taskbar = Win7Taskbar::GetInstance();
    // The recorder is shared by the tests in this program, so old calls must go before calls[0]
    // can mean the tab added here.
    desktop.calls.clear();
    CSize asked;
    auto document = std::make_unique<DocumentWindow>();
    taskbar.AddTab(document.get(), [&](int width, int height) -> HBITMAP {
        asked = CSize(width, height);
        return nullptr;
    });
    taskbar.SetTabText(document.get(), L"Plan");
    ASSERT_FALSE(desktop.calls.empty());
    const HWND tab = desktop.calls[0].tab;
    EXPECT_EQ(CWnd::FromHandle(tab)->GetWindowText(), L"Plan");
    EXPECT_TRUE(desktop.attributes[tab][DWMWA_HAS_ICONIC_BITMAP]);
    // The message carries the height in the low word and the width in the high word, so (120, 200)
    // asks for a bitmap 200 wide and 120 high.
    SendMessageW(tab, WM_DWMSENDICONICTHUMBNAIL, 0, MAKELPARAM(120, 200));
    EXPECT_EQ(asked, CSize(200, 120));
    SendMessageW(tab, WM_CLOSE, 0, 0);
    EXPECT_EQ(document->closes, 1);

    taskbar.BeginPeek();
    // Counted after BeginPeek, so that calls made by BeginPeek itself do not matter. Activating a
    // tab during the peek must add none.
    const size_t before = desktop.calls.size();
    taskbar.SetTabActive(document.get());
    EXPECT_EQ(desktop.calls.size(), before);
    taskbar.EndPeek();

    // The document may be destroyed before its tab is removed. Messages that the tab gets in between must do
    // no harm.
    const HWND key = document->m_hWnd;
    document.reset();
    for (const UINT message : {WM_CLOSE, WM_SETFOCUS, WM_DWMSENDICONICLIVEPREVIEWBITMAP})
        SendMessageW(tab, message, 0, 0);
    taskbar.RemoveTabEx(static_cast<void*>(key));
    EXPECT_FALSE(IsWindow(tab));
}

TEST(TaskbarTest, ACallbackMayRemoveItsOwnTab) {
    Win7Taskbar& taskbar = Win7Taskbar::GetInstance();
    const WCmnUI_Guid plan(L"plan");
    auto document = std::make_shared<int>();
    const std::weak_ptr<int> captured = document;
    bool isAlive = false;
    // The callback takes over the only strong reference, so the weak pointer expires as soon as
    // the callback is destroyed.
    auto close = [&, document = std::move(document)] {
        taskbar.RemoveTabEx(plan);
        isAlive = !captured.expired();
    };
    desktop.calls.clear();
    // Moved and not copied, because a copy left in the test would keep the value alive and hide an
    // early destruction.
    taskbar.AddTabEx(plan, {.Close = std::move(close)}, nullptr);
    ASSERT_FALSE(desktop.calls.empty());
    SendMessageW(desktop.calls[0].tab, WM_CLOSE, 0, 0);
    EXPECT_TRUE(isAlive) << "the callback was destroyed while it ran";
    EXPECT_FALSE(taskbar.FindTabEx(plan));
}
