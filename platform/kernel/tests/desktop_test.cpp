/*
 * Tests the input method, the taskbar and the opening of targets without a real desktop.
 * MakeWindow supplies plain windows, a RecordingTaskbar provides the taskbar's functions while it
 * lives, and the headless display lists the targets that would have been opened. The tests share
 * that display, so the shell test resets it first.
 */
#include "platform/display.h"
#include "platform/windows/window.h"
#include "tests/support/taskbar.h"

#include <gtest/gtest.h>

namespace {

HWND MakeWindow(HWND parent) {
    WNDCLASSEXW windowClass{};
    windowClass.cbSize = sizeof windowClass;
    windowClass.lpfnWndProc = DefWindowProcW;
    windowClass.lpszClassName = L"DesktopTest";
    // Runs for every window with the same class name. The result is ignored, because a repeated
    // registration may fail without harm.
    RegisterClassExW(&windowClass);
    return CreateWindowExW(0, L"DesktopTest", L"title", parent ? WS_CHILD : WS_POPUP, 0, 0, 50, 50, parent,
                           nullptr, nullptr, nullptr);
}

TEST(InputMethodTest, IsTurnedOffForWindowAndExistingChildren) {
    const HWND top = MakeWindow(nullptr), child = MakeWindow(top), other = MakeWindow(nullptr);
    EXPECT_TRUE(ImmAssociateContextEx(top, nullptr, IACE_CHILDREN));
    EXPECT_FALSE(TmsKernel::HasInputMethod(top) || TmsKernel::HasInputMethod(child));
    // The last window is a child made after the call, so it keeps its input method: the flag
    // reaches present children only.
    EXPECT_TRUE(TmsKernel::HasInputMethod(other) && TmsKernel::HasInputMethod(MakeWindow(top)));
    TmsKernel::SetProcessKey('A');
    EXPECT_EQ(ImmGetVirtualKey(top), UINT{'A'});
    DestroyWindow(top);
    DestroyWindow(other);
}

TEST(TaskbarTest, RecordsCallsUntilItIsDestroyed) {
    void* list = nullptr;
    const HWND window = MakeWindow(nullptr);
    {
        RecordingTaskbar taskbar;
        ASSERT_EQ(CoCreateInstance(CLSID_TaskbarList, nullptr, CLSCTX_ALL, IID_ITaskbarList3, &list), S_OK);
        auto* const tabs = static_cast<ITaskbarList3*>(list);
        tabs->HrInit();
        tabs->RegisterTab(window, nullptr);
        tabs->Release();
        // Release leaves no entry, so exactly two calls are expected, in this order.
        EXPECT_EQ(taskbar.calls, (std::vector<RecordingTaskbar::Call>{{"HrInit"}, {"RegisterTab", window}}));

        const auto invalidate = reinterpret_cast<HRESULT (*)(HWND)>(
            GetProcAddress(LoadLibraryW(L"dwmapi.dll"), "DwmInvalidateIconicBitmaps"));
        ASSERT_NE(invalidate, nullptr);
        invalidate(window);
        MSG message;
        ASSERT_TRUE(
            PeekMessageW(&message, window, WM_DWMSENDICONICTHUMBNAIL, WM_DWMSENDICONICTHUMBNAIL, PM_REMOVE));
        // The message carries the largest size allowed for the thumbnail: the width in the high
        // word, the height in the low word.
        EXPECT_EQ(HIWORD(static_cast<uintptr_t>(message.lParam)), 200);
        EXPECT_EQ(LOWORD(static_cast<uintptr_t>(message.lParam)), 120);
    }
    // The inner block has destroyed the taskbar, so both ways to reach it must fail again.
    EXPECT_NE(CoCreateInstance(CLSID_TaskbarList, nullptr, CLSCTX_ALL, IID_ITaskbarList3, &list), S_OK);
    EXPECT_EQ(LoadLibraryW(L"dwmapi.dll"), nullptr);
    DestroyWindow(window);
}

TEST(ShellTest, StartsNothingOnHeadlessDisplay) {
    HeadlessDisplay::Get().Reset();
    // A shell would interpret "&" and "$(x)". They must arrive unchanged.
    EXPECT_GT(reinterpret_cast<intptr_t>(
                  ShellExecuteW(nullptr, L"open", L"https://example.com/?a=1&b=$(x)", nullptr, nullptr, 1)),
              32);
    // A null verb counts as "open". The name is joined to the folder and found in spite of its
    // case, which gives "/bin/sh".
    EXPECT_GT(reinterpret_cast<intptr_t>(ShellExecuteW(nullptr, nullptr, L"SH", nullptr, L"\\bin", 1)), 32);
    EXPECT_EQ(HeadlessDisplay::Get().GetOpenedTargets(),
              (std::vector<std::string>{"https://example.com/?a=1&b=$(x)", "/bin/sh"}));
}

}  // namespace
