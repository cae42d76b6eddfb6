/*
 * Tests how message loops treat input, focus and idle work around plain windows, modal dialogs, a
 * rectangle tracker and the file dialog. The tests feed keys and pointer actions to `display` and
 * let its Run process them. DoModal and Track run loops of their own and return when these end, so
 * a test queues its steps beforehand with QueueStep. The steps then run inside the inner loop, and
 * usually the last one ends it. Functions assigned to the hooks of a window or dialog record or
 * change what it receives.
 */
#include "platform/host.h"
#include "platform/mfc/application.h"
#include "platform/mfc/file-dialog.h"
#include "platform/mfc/handling.h"
#include "platform/mfc/tests/support.h"
#include "platform/resources.h"
#include "tests/support/folder.h"

#include <deque>
#include <fstream>
#include <set>

class PreTranslation : public DesktopTest {
protected:
    std::wstring calls;
    // Adds the name of the window to `calls` for the two messages the tests use, so that other
    // traffic does not disturb the order. The hook returns false, so the message continues on its
    // way.
    void RecordCalls(TestWnd& window, wchar_t name) {
        window.onPreTranslate = [this, name](MSG& message) {
            if (message.message == WM_USER || message.message == WM_SETFOCUS) calls += name;
            return false;
        };
    }
};

TEST_F(PreTranslation, IncludesParentsAndOwnersAndTheMainWindowLast) {
    CWinApp application;
    TestWnd main, popup, inner, elsewhere;
    ASSERT_TRUE(main.CreateTop() && popup.CreateTop({0, 0, 50, 50}, &main) && inner.CreateChild(&popup) &&
                elsewhere.CreateTop());
    application.m_pMainWnd = &main;
    RecordCalls(main, L'm'), RecordCalls(popup, L'p'), RecordCalls(inner, L'i'), RecordCalls(elsewhere, L'e');

    inner.PostMessage(WM_USER);
    elsewhere.PostMessage(WM_USER);
    display.Run();
    // The first message visits inner, its parent popup and popup's owner main. Main is also the
    // main window but is asked just once. The second message visits elsewhere and then main,
    // although the two windows are not related.
    EXPECT_EQ(calls, L"ipmem");

    calls.clear();
    const auto stop = popup.onPreTranslate;
    // Still records the call, but now returns true for WM_USER. This ends the round before main is
    // asked, and the message is not delivered to inner.
    popup.onPreTranslate = [&](MSG& message) { return stop(message), message.message == WM_USER; };
    bool delivered = false;
    inner.onMessage = [&](UINT message, WPARAM, LPARAM, LRESULT&) {
        return delivered |= message == WM_USER, false;
    };
    inner.PostMessage(WM_USER);
    display.Run();
    EXPECT_EQ(calls, L"ip");
    EXPECT_FALSE(delivered);
    // `main` is destroyed before the application, which must not keep a pointer to it.
    application.m_pMainWnd = nullptr;
}

// PreTranslateMessage may open a dialog, which then gets the release of the button. The press must then be
// dropped, otherwise a scroll bar or caption would wait for the release in vain.
TEST_F(PreTranslation, PressOnAFrameIsDroppedAfterItsRelease) {
    // The run without a release is the counter-check: there the press must reach the window.
    for (const bool isAsked : {false, true}) {
        TestWnd top;
        ASSERT_TRUE(top.CreateTop());
        bool isReached = false;
        top.onPreTranslate = [&](MSG& message) {
            // Stands for the loop of a dialog: the release is taken from the queue while the press
            // is still being pre-translated.
            if (isAsked && message.message == WM_NCLBUTTONDOWN) display.ReleaseButton(), AfxPumpMessage();
            return false;
        };
        top.onMessage = [&](UINT message, WPARAM, LPARAM, LRESULT& result) {
            // The answer HTBORDER turns the press into WM_NCLBUTTONDOWN. Returning true for
            // WM_NCHITTEST alone makes this result count and leaves other messages to the window.
            result = message == WM_NCHITTEST ? HTBORDER : 0;
            isReached |= message == WM_NCLBUTTONDOWN;
            return message == WM_NCHITTEST;
        };
        display.MovePointer({150, 150});
        display.PressButton();
        display.Run();
        EXPECT_NE(isReached, isAsked);
        // In the other run, the hook has already released the button.
        if (!isAsked) display.ReleaseButton(), display.Run();
    }
}

TEST_F(PreTranslation, IncludesFocusMessagesAlthoughTheyAreSent) {
    TestWnd top, field;
    ASSERT_TRUE(top.CreateTop() && field.CreateChild(&top));
    RecordCalls(top, L't');
    const MSG* current = nullptr;
    UINT during = 0;
    field.onMessage = [&](UINT message, WPARAM, LPARAM, LRESULT&) {
        // The pointer is null if no message is being pre-translated. Then `during` stays 0 and the
        // check below fails.
        if (message == WM_SETFOCUS && (current = AfxGetThreadState()->m_pMsgPreTranslated))
            during = current->message;
        return false;
    };
    field.SetFocus();
    EXPECT_EQ(calls.back(), L't');
    EXPECT_EQ(during, static_cast<UINT>(WM_SETFOCUS))
        << "it counts as pre-translated until it has been delivered";
    EXPECT_EQ(AfxGetThreadState()->m_pMsgPreTranslated, nullptr);
}

namespace {

// A dialog that reports how it was ended. OnOK adds 1 to `ended` and OnCancel adds 100, so 101
// means one call of each.
class TestDialog : public CDialog {
public:
    explicit TestDialog(CWnd* parent = nullptr) : CDialog(IDD_AFX_PLAIN, parent) {}
    ~TestDialog() override { DestroyWindow(); }

    std::function<void()> onInit;
    std::function<LRESULT()> onKick;
    int ended = 0;
    const AFX_MSGMAP* GetMessageMap() const override {
        static const AFX_MSGMAP map(CDialog::GetMessageMap(), {On<WM_KICKIDLE, &TestDialog::OnKick>()});
        return &map;
    }
    BOOL OnInitDialog() override {
        EXPECT_FALSE(IsWindowVisible());
        // Runs before the base class, so that controls created here exist when the dialog gives
        // the focus to its first tab stop.
        if (onInit) onInit();
        return CDialog::OnInitDialog();
    }
    void OnOK() override { ++ended, CDialog::OnOK(); }
    void OnCancel() override { ended += 100, CDialog::OnCancel(); }
    // A result other than 0 asks the loop to send WM_KICKIDLE again.
    LRESULT OnKick(WPARAM, LPARAM) { return onKick ? onKick() : 0; }
};

}  // namespace

class ModalDialog : public DesktopTest {
protected:
    TestWnd frame;
    void SetUp() override { ASSERT_TRUE(frame.CreateTop()); }
};

TEST_F(ModalDialog, DisablesItsOwnerUntilItEnds) {
    TestDialog dialog(&frame);
    int kicks = 0;
    // Returns TRUE for the first two calls and FALSE for the third, so the loop stops asking after
    // three.
    dialog.onKick = [&] { return ++kicks < 3; };
    display.QueueStep([&] {
        EXPECT_EQ(kicks, 3) << "repeated while there is more to do";
        EXPECT_FALSE(frame.IsWindowEnabled());
        EXPECT_TRUE(dialog.IsWindowVisible());
        EXPECT_EQ(CWnd::GetActiveWindow(), &dialog);
        EXPECT_EQ(dialog.GetOwner(), &frame);
        EXPECT_TRUE(dialog.m_nFlags & WF_MODALLOOP);
        // The value becomes the result of DoModal. The window is hidden here but destroyed later,
        // when DoModal returns.
        dialog.EndDialog(7);
        EXPECT_FALSE(dialog.IsWindowVisible()) << "hidden at once";
    });
    EXPECT_EQ(dialog.DoModal(), 7);
    EXPECT_TRUE(frame.IsWindowEnabled());
    EXPECT_EQ(CWnd::GetActiveWindow(), &frame);
    EXPECT_EQ(dialog.m_hWnd, nullptr);
}

TEST_F(ModalDialog, ContinuesTheIdleWorkOfTheProgram) {
    struct : CWinApp {
        // FALSE means that no work is left, so a single pass with count 0 is expected, which gives
        // 1.
        BOOL OnIdle(LONG count) override { return passes = count + 1, FALSE; }
        LONG passes = 0;
    } application;
    // The answer "?" makes the dialog really open. Any other text is taken as the chosen path, and
    // no dialog appears.
    CFileDialog::QueueAnswer(L"?");
    CFileDialog dialog(TRUE);
    display.QueueStep([&] {
        EXPECT_EQ(application.passes, 1);
        display.Key(VK_ESCAPE);
    });
    dialog.DoModal();
}

TEST_F(ModalDialog, KeepsADisabledOwnerDisabled) {
    TestDialog dialog(&frame);
    frame.EnableWindow(FALSE);
    // Ends the dialog before its loop has started. DoModal must still return this value, and it
    // must not enable an owner that was disabled before.
    dialog.onInit = [&] { dialog.EndDialog(IDOK); };
    EXPECT_EQ(dialog.DoModal(), IDOK);
    EXPECT_FALSE(frame.IsWindowEnabled());
}

TEST_F(ModalDialog, ClosesWithItsDefaultAnswerWithoutAScreen) {
    // Neither handler ends the dialog, so the loop has to close it by other means.
    class Stubborn : public TestDialog {
        void OnOK() override { ++ended; }
        void OnCancel() override { ended += 100; }
    };
    // Without waiting time, the loop gives up on an answer at once. It tries OnOK first, which is
    // enough for the plain dialog. The stubborn one gets OnCancel as well, hence 101, and is then
    // closed with IDCANCEL.
    HeadlessDisplay::SetModalLoopTimeout({});
    testing::internal::CaptureStderr();
    TestDialog dialog;
    EXPECT_EQ(dialog.DoModal(), IDOK);
    Stubborn stubborn;
    EXPECT_EQ(stubborn.DoModal(), IDCANCEL);
    EXPECT_EQ(stubborn.ended, 101);
    EXPECT_EQ(std::ranges::count(testing::internal::GetCapturedStderr(), '\n'), 2)
        << "each dialog writes a message";
    // The timeout is static and would otherwise apply to the following tests, too.
    HeadlessDisplay::SetModalLoopTimeout(std::chrono::seconds(5));
}

TEST_F(ModalDialog, PassesQuitToTheOuterLoop) {
    TestDialog dialog(&frame);
    display.QueueStep([] { PostQuitMessage(42); });
    dialog.DoModal();
    // The quit message ends the loop of the dialog but must not be used up there. The next
    // GetMessageW finds it again with its exit code.
    MSG message;
    EXPECT_FALSE(GetMessageW(&message, nullptr, 0, 0));
    EXPECT_EQ(message.wParam, 42u);
}

TEST_F(ModalDialog, OwnsDialogsThatOpenWhileItRuns) {
    CWinApp application;
    application.m_pMainWnd = &frame;
    EXPECT_EQ(CWnd::GetSafeOwner_(nullptr), &frame);
    TestDialog dialog(&frame);
    display.QueueStep([&] {
        // A null argument asks for the window that should own a new dialog. That is the running
        // dialog, and the main window once EndDialog has been called, even though this step still
        // runs inside DoModal.
        EXPECT_EQ(CWnd::GetSafeOwner_(nullptr), &dialog);
        dialog.EndDialog(1);
        EXPECT_EQ(CWnd::GetSafeOwner_(nullptr), &frame) << "its loop has ended";
    });
    dialog.DoModal();
    application.m_pMainWnd = nullptr;
}

TEST_F(ModalDialog, DisablesTheFrameEvenIfAPanelWasActive) {
    CWinApp application;
    application.m_pMainWnd = &frame;
    TestWnd panel;
    ASSERT_TRUE(panel.CreateTop({0, 0, 50, 50}, &frame));
    // The dialog gets no parent. It must disable the main window even if the panel, a window owned
    // by it, was active, and afterwards activate the window that was active before.
    for (TestWnd* const active : {&panel, &frame}) {
        active->SetActiveWindow();
        TestDialog dialog(nullptr);
        display.QueueStep([&] {
            EXPECT_FALSE(frame.IsWindowEnabled());
            dialog.EndDialog(IDOK);
        });
        EXPECT_EQ(dialog.DoModal(), IDOK);
        EXPECT_TRUE(frame.IsWindowEnabled());
        EXPECT_EQ(CWnd::GetActiveWindow(), active);
    }
    application.m_pMainWnd = nullptr;
}

// The user types in a panel, a question opens, and then an alert above it.
TEST_F(ModalDialog, BlocksOtherWindowsAndReturnsTheFocusToEachField) {
    TestWnd panel, late, typedIn, answerField;
    const CRect place(0, 0, 400, 400);
    ASSERT_TRUE(panel.CreateTop(place, &frame) && typedIn.CreateChild(&panel));
    TestDialog question(&frame), alert;
    question.onInit = [&] { answerField.CreateChild(&question, 10, {0, 0, 50, 20}, WS_TABSTOP); };
    alert.onInit = [&] {
        // Takes the activation and then ends before the dialog is shown. The focus must return
        // even then.
        alert.SetActiveWindow();
        alert.EndDialog(IDOK);
    };
    typedIn.SetFocus();
    display.QueueStep([&] {
        // The dialog now covers (150, 150), and so do the larger windows below it. The hit test
        // further down thus shows which window is in front.
        question.SetWindowPos(nullptr, 0, 0, 200, 200, SWP_NOZORDER);
        ASSERT_TRUE(late.CreateTop(place, &frame));  // as if a timer of the program opened a window
        // `late` did not exist when the dialog opened, but it must be blocked like the others and
        // enabled again at the end.
        for (TestWnd* const below : {&frame, &panel, &late}) {
            EXPECT_FALSE(below->IsWindowEnabled());
            below->SetForegroundWindow();  // as the desktop's window manager does
            below->SetFocus();
            EXPECT_EQ(CWnd::GetFocus(), &answerField);
        }
        EXPECT_EQ(CWnd::WindowFromPoint({150, 150}), &question) << "the dialog is in front";
        alert.DoModal();
        EXPECT_EQ(CWnd::GetFocus(), &answerField);
        question.EndDialog(IDOK);
    });
    EXPECT_EQ(question.DoModal(), IDOK);
    EXPECT_EQ(CWnd::GetFocus(), &typedIn);
    EXPECT_TRUE(late.IsWindowEnabled());
    alert.DoModal();
    EXPECT_EQ(CWnd::GetFocus(), &typedIn) << "even after a dialog that was never shown";
}

// A dialog may open by itself, here by a timer, while the user types or draws. That input must not answer it.
TEST_F(ModalDialog, IgnoresInputThatWasMeantForTheCoveredWindow) {
    struct Press {
        uint64_t pause;
        bool isClick;  // false: Return is pressed
    };
    std::deque<Press> presses;
    // Carries out the first entry, removes it and queues itself for the next one. Each press thus
    // happens in a separate step of the dialog's loop.
    const std::function<void()> press = [&] {
        // The pauses add up. In the second series, the third entry comes about 50 + 50 + 460 = 560
        // ms after the dialog opened, which is late enough, but 460 ms after the previous Return,
        // which is too early.
        display.AdvanceTime(presses.front().pause);
        presses.front().isClick ? display.Click({150, 150}) : display.Key(VK_RETURN);
        presses.pop_front();
        if (!presses.empty()) display.QueueStep(press);
    };
    frame.onMessage = [&](UINT message, WPARAM, LPARAM, LRESULT&) {
        // Otherwise the timer could open further dialogs while the first one runs.
        if (message == WM_TIMER) frame.KillTimer(1);
        // The dialog opens by a posted message, as after a command.
        if (message == WM_TIMER || message == WM_KEYDOWN) frame.PostMessage(WM_USER);
        if (message != WM_USER) return false;
        TestDialog question(&frame);
        TestWnd sheet;
        int clicks = 0;
        sheet.onMessage = [&](UINT each, WPARAM, LPARAM, LRESULT&) {
            return clicks += each == WM_LBUTTONDOWN, false;
        };
        question.onInit = [&] {
            // Places the dialog and its sheet under the point (150, 150), where the clicks go.
            question.SetWindowPos(nullptr, 100, 100, 200, 200, SWP_NOZORDER);
            sheet.CreateChild(&question, 10, {0, 0, 200, 200});
        };
        display.QueueStep(press);
        question.DoModal();
        // In both series, one Return and one click are accepted. More would mean that input for
        // the covered window had reached the dialog.
        EXPECT_EQ(question.ended, 1);
        EXPECT_EQ(clicks, 1);
        return true;
    };
    frame.SetFocus();
    presses = {{100, true}, {0, false}};
    display.Key(VK_F2);
    // F2 opens a dialog that must accept input at once. Only dialogs that open by themselves ignore input at
    // first.
    display.Run();
    frame.SetTimer(1, 10);
    // Each entry is a pause in milliseconds, then a click (true) or Return (false):
    // - The dialog ignores the first two, because it has been open for less than 500 ms.
    // - It ignores the next Return, because a key was pressed less than 500 ms before.
    // - It accepts the second click, because a click need not wait after a key press.
    // - It accepts the last Return, because the user has already clicked in the dialog.
    presses = {{50, true}, {50, false}, {460, false}, {0, true}, {0, false}};
    display.Run(10);
    EXPECT_TRUE(presses.empty());
}

TEST_F(ModalDialog, ReturnsTheCaptureUntilTheButtonIsReleased) {
    for (const bool isReleasedMeanwhile : {true, false}) {
        display.MovePointer({150, 150});
        display.PressButton();
        display.Run();
        frame.SetCapture();
        TestDialog dialog(&frame);
        display.QueueStep([&] {
            // The dialog takes the capture from the frame, otherwise the frame would still receive
            // the mouse input.
            EXPECT_EQ(CWnd::GetCapture(), nullptr);
            if (isReleasedMeanwhile) display.ReleaseButton();
            dialog.EndDialog(IDOK);
        });
        dialog.DoModal();
        // The capture returns only while the button is still down. After a release, the frame
        // would wait for an event that has already happened.
        EXPECT_EQ(CWnd::GetCapture(), isReleasedMeanwhile ? nullptr : &frame);
        display.ReleaseButton();
        display.Run();
        EXPECT_EQ(CWnd::GetCapture(), nullptr);
    }
}

TEST_F(ModalDialog, ClosingAPopupClosesTheNearestFrame) {
    TestWnd document, list, menu;
    // The owners form a chain: menu, list, document, frame. Closing from the menu must pass the
    // list and end at the document, which has a caption, without reaching the frame.
    ASSERT_TRUE(document.CreateEx(0, nullptr, L"", WS_POPUP | WS_CAPTION | WS_VISIBLE, CRect(0, 0, 50, 50),
                                  &frame, 0) &&
                list.CreateTop({}, &document) && menu.CreateTop({}, &list));
    EXPECT_TRUE(menu.HandleFloatingSysCommand(SC_CLOSE, 0));
    EXPECT_FALSE(document.m_hWnd);
    EXPECT_TRUE(frame.m_hWnd);
}

class DialogKeys : public DesktopTest {
protected:
    TestWnd frame;
    TestDialog dialog{&frame};
    TestWnd first, second;
    void SetUp() override {
        ASSERT_TRUE(frame.CreateTop());
        // Set before Create, because Create calls OnInitDialog.
        dialog.onInit = [this] {
            first.CreateChild(&dialog, 10, {0, 0, 50, 20}, WS_TABSTOP);
            second.CreateChild(&dialog, 11, {0, 20, 50, 40}, WS_TABSTOP);
        };
        ASSERT_TRUE(dialog.Create(IDD_AFX_PLAIN, &frame));
        dialog.ShowWindow(SW_SHOW);
    }
};

TEST_F(DialogKeys, TabMovesTheFocusUnlessTheControlHandlesIt) {
    EXPECT_EQ(CWnd::GetFocus(), &first) << "the first tab stop";
    display.Key(VK_TAB);
    display.Run();
    EXPECT_EQ(CWnd::GetFocus(), &second);
    display.Key(VK_TAB, {VK_SHIFT});
    display.Run();
    EXPECT_EQ(CWnd::GetFocus(), &first);

    WPARAM key = 0;
    first.onMessage = [&](UINT message, WPARAM w, LPARAM, LRESULT& result) {
        // The dialog asks the control before it uses the key, and wParam names the key.
        // DLGC_WANTTAB claims Tab for the control, so the focus stays.
        if (message == WM_GETDLGCODE) key = w, result = DLGC_WANTTAB;
        return message == WM_GETDLGCODE;
    };
    display.Key(VK_TAB);
    display.Run();
    EXPECT_EQ(CWnd::GetFocus(), &first);
    EXPECT_EQ(key, static_cast<WPARAM>(VK_TAB));
}

TEST_F(DialogKeys, ReturnAndEscapeEndTheDialogAndItRestoresItsFocus) {
    second.SetFocus();
    // Leaving the dialog and coming back must restore the focus to `second`, not to the first tab
    // stop.
    frame.SetActiveWindow();
    dialog.SetActiveWindow();
    EXPECT_EQ(CWnd::GetFocus(), &second);
    display.Key(VK_RETURN);
    display.Run();
    EXPECT_EQ(dialog.ended, 1);
    EXPECT_TRUE(dialog.m_hWnd) << "a modeless dialog is only hidden";
    dialog.ShowWindow(SW_SHOW);
    dialog.SetActiveWindow();
    display.Key(VK_ESCAPE);
    display.Run();
    EXPECT_EQ(dialog.ended, 101);
    // Destroys the window without calling OnCancel, which would have raised `ended` to 201.
    dialog.SendMessage(WM_CLOSE);
    EXPECT_EQ(dialog.m_hWnd, nullptr);
    EXPECT_EQ(dialog.ended, 101);
}

class Tracking : public DesktopTest {};

TEST_F(Tracking, ADraggedHandleMovesItsEdges) {
    TestWnd window;
    ASSERT_TRUE(window.CreateTop({100, 100, 500, 400}));
    // The handles lie outside the rectangle. So (122, 82), just beyond its corner at (120, 80),
    // hits a handle, and (40, 17), above its top edge, hits the border. The inside hits nothing.
    CRectTracker tracker(CRect(20, 20, 120, 80),
                         CRectTracker::resizeOutside | CRectTracker::hatchedBorder | CRectTracker::solidLine);
    EXPECT_EQ(tracker.HitTest({60, 50}), CRectTracker::hitNothing);
    EXPECT_EQ(tracker.HitTest({40, 17}), CRectTracker::hitMiddle);
    const CPoint corner(122, 82);
    ASSERT_EQ(tracker.HitTest(corner), CRectTracker::hitBottomRight);

    // Presses the button on the corner handle, then moves the pointer by (30, -10) and runs `end`
    // inside the loop of Track. The window starts at (100, 100), so the client point (122, 82) is
    // (222, 182) on the screen.
    const auto drag = [&](std::function<void()> end) {
        display.MovePointer(CPoint(100, 100) + corner);
        display.PressButton();
        display.Run();
        display.QueueStep([&] { display.MovePointer(CPoint(100, 100) + corner + CSize(30, -10)); });
        display.QueueStep(end);
        const BOOL kept = tracker.Track(&window, corner, FALSE, &window);
        // After Escape the button is still down. It must be up before the next drag can press it.
        display.ReleaseButton();
        display.Run();
        return kept;
    };
    EXPECT_FALSE(drag([&] { display.Key(VK_ESCAPE); }));
    EXPECT_EQ(tracker.m_rect, CRect(20, 20, 120, 80));
    EXPECT_TRUE(drag([&] { display.ReleaseButton(); }));
    // The right edge moves from 120 to 150 and the bottom edge from 80 to 70. The opposite corner
    // stays.
    EXPECT_EQ(tracker.m_rect, CRect(20, 20, 150, 70));
    EXPECT_EQ(CWnd::GetCapture(), nullptr);
}

TEST_F(Tracking, QueuedAnswersReplaceTheFileDialog) {
    CFileDialog::QueueAnswer(L"/tmp/one.tmws");
    CFileDialog dialog(TRUE, L"tmws", L"/tmp/*.tmws", OFN_HIDEREADONLY, L"Workspaces|*.tmws||");
    EXPECT_EQ(dialog.DoModal(), IDOK);
    EXPECT_EQ(dialog.GetPathName(), L"/tmp/one.tmws");
    EXPECT_EQ(dialog.GetFileExt(), L"tmws");
    EXPECT_EQ(dialog.DoModal(), IDCANCEL) << "without a screen there is no further answer";
}

TEST_F(Tracking, FileDialogOpensAndSavesFiles) {
    const TestFolder folder;
    const std::wstring start = folder.Wide("");
    for (const wchar_t* name : {L"one.txt", L"two.png"}) std::fclose(TmsKernel::OpenFile(start + name, "w"));
    // Opens a dialog, runs the steps in it and returns the chosen path relative to the test
    // folder, or an empty string after a cancellation. The steps must end the dialog. A dialog for
    // saving starts with the name "mine".
    const auto choose = [&](BOOL open, std::initializer_list<std::function<void()>> steps) {
        CFileDialog::QueueAnswer(L"?");
        CFileDialog dialog(open, L"txt", (start + (open ? L"" : L"mine")).c_str(), OFN_OVERWRITEPROMPT,
                           L"Texts|*.txt|Pictures|*.png||");
        for (const auto& step : steps) display.QueueStep(step);
        return dialog.DoModal() == IDOK ? dialog.GetPathName().substr(start.size()) : L"";
    };
    const auto key = [&](int which) { return [this, which] { display.Key(which); }; };
    const auto type = [&](const wchar_t* text) { return [this, text] { display.Type(text); }; };
    // Sends the command of a button to the dialog directly, so the focus need not move there
    // first.
    const auto press = [](UINT id) {
        return [id] { SendMessageW(GetParent(::GetFocus()), WM_COMMAND, id, 0); };
    };
    constexpr UINT newFolder = 103;

    EXPECT_EQ(choose(TRUE, {type(L"one"), key(VK_RETURN)}), L"one.txt");
    const auto back = [this] { display.Key(VK_TAB, {VK_SHIFT}); };
    // The focus starts in the name field. Tab leads to the file kinds, where Down selects the
    // pictures. Two steps back lead past the name to the list, where End selects the file.
    EXPECT_EQ(choose(TRUE, {key(VK_TAB), key(VK_DOWN), back, back, key(VK_END), key(VK_RETURN)}), L"two.png")
        << "the only file of the other kind";
    EXPECT_EQ(choose(TRUE, {key(VK_ESCAPE)}), L"");
    // The first Return creates the folder and opens it, the second saves the file. Later cases use
    // the folder "fresh", so the order of the cases matters.
    EXPECT_EQ(choose(FALSE, {back, back, key(VK_SPACE), type(L"fresh"), key(VK_RETURN), key(VK_RETURN)}),
              L"fresh/mine.txt")
        << "the button for a new folder precedes the list";
    EXPECT_EQ(choose(FALSE, {press(newFolder), key(VK_ESCAPE), key(VK_RETURN)}), L"mine.txt")
        << "Escape restores the name of the file";
    EXPECT_EQ(choose(TRUE, {type(L"fresh"), key(VK_RETURN), back, key(VK_BACK), key(VK_TAB), type(L"one"),
                            key(VK_RETURN)}),
              L"one.txt")
        << "Backspace opens the folder above";

    EXPECT_EQ(choose(FALSE, {type(L"typed"), back, key(VK_DOWN), key(VK_DOWN), key(VK_RETURN), key(VK_TAB),
                             key(VK_RETURN)}),
              L"fresh/typed.txt")
        << "the typed name is kept in another folder";
    // The first Return opens the existing folder and keeps the text as the file name, so the
    // second saves "fresh" inside "fresh".
    EXPECT_EQ(choose(FALSE, {type(L"fresh"), key(VK_RETURN), key(VK_RETURN)}), L"fresh/fresh.txt");
    // Typing ".." leads back from the new folder, and the name from before is still there.
    EXPECT_EQ(choose(FALSE, {press(newFolder), type(L"deep"), key(VK_RETURN), type(L".."), key(VK_RETURN),
                             key(VK_RETURN)}),
              L"mine.txt");

    // The first answer refuses to replace one.txt, and the dialog stays open for another name. The
    // second one allows replacing two.png, which "Two.png" matches despite the capital letter.
    TmsComponent::MessageMgr::Answers() = {IDNO, IDYES};
    const auto all = [this] { display.Key('A', {VK_CONTROL}); };
    EXPECT_EQ(choose(FALSE, {type(L"one"), key(VK_RETURN), all, type(L"Two.png"), key(VK_RETURN)}),
              L"Two.png");
    EXPECT_TRUE(TmsComponent::MessageMgr::Answers().empty()) << "asked before each file is replaced";
    EXPECT_TRUE(TmsComponent::MessageMgr::ShownTexts().back().Contains(L"two.png")) << "its true name";

    // Text after a dot counts as an extension only if it belongs to a listed kind. So ".2" is kept
    // and ".txt" is added. A dot at the end is not doubled.
    const std::pair<const wchar_t*, const wchar_t*> points[] = {
        {L"Plan 1.2", L"Plan 1.2.txt"}, {L"24.12.", L"24.12.txt"}, {L"J. Smith", L"J. Smith.txt"}};
    for (const auto& [typed, saved] : points)
        EXPECT_EQ(choose(FALSE, {type(typed), key(VK_RETURN)}), saved)
            << "otherwise the next dialog would not list the file";
    CFileDialog::QueueAnswer(L"?");
    // The folder "/gone" does not exist, so the dialog keeps just the name "next".
    CFileDialog next(FALSE, L"txt", L"/gone/next");
    display.QueueStep(key(VK_RETURN));
    EXPECT_EQ(next.DoModal(), IDOK);
    EXPECT_EQ(next.GetPathName(), start + L"next.txt") << "the folder of the latest file";
}

TEST_F(Tracking, FileDialogFontFollowsTheResolutionOfTheScreen) {
    DisplayMonitor monitor = display.GetMonitors().front();
    const auto scale = [&](int dpi) { monitor.dpi = dpi, display.SetMonitors({monitor}); };
    std::vector<int> heights;
    const auto measure = [&] {
        LOGFONTW record;
        GetObjectW(*CWnd::FromHandle(::GetFocus())->GetFont(), sizeof(record), &record);
        heights.push_back(record.lfHeight);
    };
    for (const int dpi : {96, 192}) {
        scale(dpi);
        CFileDialog::QueueAnswer(L"?");
        CFileDialog dialog(TRUE);
        // 288 - dpi swaps the two values: 96 becomes 192, and 192 becomes 96. Each dialog thus
        // sees one change while it is open, and the next step measures the font again.
        display.QueueStep([&] { measure(), scale(288 - dpi); });
        display.QueueStep([&] { measure(), display.Key(VK_ESCAPE); });
        dialog.DoModal();
    }
    const int usual = heights.front();
    EXPECT_EQ(heights, (std::vector<int>{usual, 2 * usual, 2 * usual, usual}))
        << "also when the resolution changes";
}

TEST_F(Tracking, FileDialogButtonsFitLongCaptions) {
    const TestFolder folder;
    const auto translate = [&](const char* text) {
        // The stream is a temporary object and is closed at the end of the statement. The text is
        // therefore in the file before AddList gets its path.
        std::ofstream(folder.Path("Long.xml"))
            << "<resources><text id='tmsfrmwk_file_save'>" << text << "</text></resources>";
        Framework::Resources::AddList(L"Long", folder.Wide("Long.xml"));
    };
    std::vector<int> widths;
    for (const char* const text : {"Save it right here and now", "Save"}) {
        translate(text);
        CFileDialog::QueueAnswer(L"?");
        CFileDialog dialog(FALSE);
        display.QueueStep([&] {
            // Both buttons are measured, because the long caption of one must widen the other as
            // well. With the short caption, both return to 80.
            for (const int id : {IDOK, IDCANCEL}) {
                CRect rect;
                GetWindowRect(GetDlgItem(GetParent(::GetFocus()), id), &rect);
                widths.push_back(rect.Width());
            }
            display.Key(VK_ESCAPE);
        });
        dialog.DoModal();
    }
    const int wide = widths.front();
    EXPECT_GT(wide, 130);
    EXPECT_EQ(widths, (std::vector<int>{wide, wide, 80, 80}));
}

TEST_F(DesktopTest, PaintAndMouseLeaveMessagesArePreTranslated) {
    TestWnd window;
    ASSERT_TRUE(window.CreateTop());
    // Handles the messages from the creation of the window first, so that the paint message
    // recorded below comes from Invalidate.
    display.Run();
    std::set<UINT> seen;
    window.onPreTranslate = [&](MSG& message) { return seen.insert(message.message), false; };
    window.Invalidate();
    display.Run();
    EXPECT_TRUE(seen.contains(WM_PAINT));

    CRect rect;
    window.GetWindowRect(&rect);
    // The pointer must be inside the window before tracking starts, so that the later move really
    // leaves it.
    display.MovePointer({rect.left + 2, rect.top + 2});
    display.Run();
    TRACKMOUSEEVENT track{.dwFlags = TME_LEAVE, .hwndTrack = window.m_hWnd};
    TrackMouseEvent(&track);
    display.MovePointer({rect.right + 50, rect.bottom + 50});
    display.Run();
    EXPECT_TRUE(seen.contains(WM_MOUSELEAVE));
}

TEST_F(DesktopTest, CallsAfterAMessageRunEvenIfOneFails) {
    TestWnd window;
    ASSERT_TRUE(window.CreateTop());
    int calls = 0;
    // The exception must neither prevent the second call nor leave display.Run. Both calls wait
    // until a message has been handled, hence the posted one.
    AfxCallAfterMessage([] { throw 1; });
    AfxCallAfterMessage([&] { ++calls; });
    window.PostMessage(WM_USER);
    display.Run();
    EXPECT_EQ(calls, 1);
}

TEST_F(DesktopTest, OnlyMessagesThatMayChangeSomethingStartIdleWork) {
    CWinThread thread;
    const auto starts = [&](UINT message, CPoint point) {
        MSG each{.message = message, .pt = point};
        return thread.IsIdleMessage(&each) != 0;
    };
    EXPECT_FALSE(starts(WM_PAINT, {}));
    EXPECT_FALSE(starts(WM_TIMER, {}));
    EXPECT_TRUE(starts(WM_KEYDOWN, {}));
    // The thread remembers the position of the last mouse move, so the order of these checks
    // matters: the same point again starts no idle work, a new one does.
    EXPECT_TRUE(starts(WM_MOUSEMOVE, {3, 4}));
    EXPECT_FALSE(starts(WM_MOUSEMOVE, {3, 4})) << "the pointer rests";
    EXPECT_TRUE(starts(WM_MOUSEMOVE, {4, 4}));
}
