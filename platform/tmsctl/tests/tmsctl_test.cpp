/*
 * Tests spin fields, tooltips, an editable combo, idle updates and state bitmaps with real window
 * objects on a simulated display. A test queues pointer and key input on the display, lets `Run`
 * handle it, for a given number of milliseconds where timing matters, and then compares texts,
 * values, windows or recorded notifications. The display and the tooltip controller are shared by
 * the tests, so each test that places windows resets the display first, and changed monitors are
 * put back at the end.
 */
#include "platform/comctl/native-control.h"
#include "platform/display.h"
#include "platform/elements/IPlatformElement.h"
#include "platform/glazier/clicks.h"
#include "platform/tmsctl/application.h"
#include "platform/tmsctl/combo.h"
#include "platform/tmsctl/spin.h"
#include "platform/tmsctl/state-bitmap.h"
#include "platform/tmsctl/tooltips.h"

#include <gtest/gtest.h>

#include <thread>

namespace {

// Logs each notification as one letter, so that a test can compare kind and order in a single
// string. A step adds a suffix: `t` while tracking, `1` for a single step. For example, "c1u" is a
// change by a single step, then the end of spinning.
class RecordingSpin : public WSpinCtrl {
public:
    std::wstring events;

    void OnSCNSpinning() override { Record(L's'); }
    void OnSCNChanged() override { Record(L'c'); }
    void OnSCNKeystroke() override { Record(L'k'); }
    void OnSpinUp(UINT) override { events += L'u'; }

private:
    void Record(wchar_t code) {
        double amount = 0.0;
        bool tracking = false;
        events += code;
        // Typing leaves no increment data, so a keystroke is logged as a bare `k`.
        if (GetLastIncrementData(amount, tracking)) events += tracking ? L't' : L'1';
    }
};

// The parent's corner is at (100, 100) on the screen and the spin field fills its first 100 x 24
// pixels. A screen point such as (190, 105) is therefore (90, 5) in the field, on the upper arrow.
class SpinTest : public testing::Test {
protected:
    void SetUp() override {
        display.Reset();
        parent.CreateEx(0, nullptr, L"", WS_POPUP | WS_VISIBLE, CRect(100, 100, 400, 300), nullptr, 0);
        parent.SetForegroundWindow();
        spin.Create(WS_CHILD | WS_VISIBLE | SPS_HIDEUNIT, CRect(0, 0, 100, 24), &parent, 5);
        spin.Initialize(0.0, 100.0, 0.0, nullptr, 17, 0.0, WUnitSpinBase::AutomaticDecimals, 0.0, 1.0,
                        nullptr);
    }
    void TearDown() override {
        parent.DestroyWindow();
        display.Reset();
    }
    // Empties the log as well, so each check sees just the notifications since the previous call.
    std::wstring Events() { return std::exchange(spin.events, {}); }

    HeadlessDisplay& display = HeadlessDisplay::Get();
    CWnd parent;
    RecordingSpin spin;
};

TEST_F(SpinTest, ArrowsReportShortAndHeldSteps) {
    display.Click({190, 105});
    display.Run();
    EXPECT_EQ(Events(), L"c1u");
    EXPECT_EQ(spin.GetValue(22), 1.0);

    display.PressButton();
    // The press makes the first step and the repeat the second, hence "stst". Comparing four
    // characters keeps the check independent of further repeats.
    display.Run(450);  // a held arrow repeats its step after 400 ms
    const std::wstring held = Events();
    EXPECT_EQ(held.substr(0, 4), L"stst");
    display.ReleaseButton();
    display.Run();
    // Releasing a held arrow sends one final change, still marked as tracking, before the spin-up.
    EXPECT_EQ(Events(), L"ctu");

    display.Key(VK_DOWN);
    display.Run();
    // A step by key has no button to release, so no `u` follows.
    EXPECT_EQ(Events(), L"c1");
    // 200 steps of 1 would pass the upper limit, so the value stops at 100.
    spin.Increment(200, false);
    EXPECT_EQ(Events(), L"c1");
    EXPECT_EQ(spin.GetValue(22), 100.0);

    spin.CancelChanges();
    spin.SetValue(0, 22);
    spin.SetIncrement(0.1, 22);
    // 0.1 has no exact binary form, so simply adding it 37 times and subtracting it again can
    // leave a tiny remainder. The value must return to exactly 0.
    for (const int step : {1, -1})
        for (int i = 0; i < 37; ++i) spin.Increment(step, true);
    EXPECT_EQ(spin.GetValue(22), 0.0);
    spin.SetIncrement(1, 22);
    Events();

    double amount = 0.0;
    bool tracking = false;
    EXPECT_TRUE(spin.GetLastIncrementData(amount, tracking));
    // With this setting the increment data can be read during the notification, which still logs
    // the `1`, but is gone afterwards. Before, it stayed readable.
    spin.SetNotifyIncrementChangesOnce(true);
    display.Key(VK_DOWN);
    display.Run();
    EXPECT_EQ(Events(), L"c1");
    EXPECT_FALSE(spin.GetLastIncrementData(amount, tracking));
}

TEST_F(SpinTest, DoubleAndTripleClicksSelectAll) {
    spin.SetUnit(TmsUnit_Millimeter);
    spin.SetStyle(0);
    spin.SetValue(31, TmsUnit_Millimeter);
    display.DoubleClick({110, 110});
    // A move by one pixel after the double click must not disturb the selection.
    display.MovePointer({111, 110});
    display.Run();
    int start = 0, end = 0;
    spin.GetSel(start, end);
    EXPECT_EQ(end - start, spin.GetWindowTextLength());
    // This third click continues the double click. If it merely placed the caret, the typed digits
    // would be mixed into "31 mm".
    display.Click({111, 110});
    display.Type(L"70");
    display.Run();
    EXPECT_EQ(spin.GetWindowText(), L"70");
}

TEST_F(SpinTest, TypedTextIsReadWithItsUnit) {
    spin.SetUnit(TmsUnit_Millimeter);
    spin.SetMaxValue(1000.0, TmsUnit_Millimeter);
    spin.SetFocus();
    spin.SetSel(0, -1);
    display.Type(L"2 cm");
    display.Run();
    EXPECT_EQ(Events(), L"kkkk");
    // Reads 2 cm as 20 mm from the unaccepted text and leaves that text as typed. `AcceptChanges`
    // then rewrites it in the field's own unit, without "mm" because of SPS_HIDEUNIT.
    EXPECT_EQ(spin.GetValueNoUpdate(TmsUnit_Millimeter), 20.0);
    EXPECT_EQ(spin.GetWindowText(), L"2 cm");
    EXPECT_EQ(spin.AcceptChanges(), 1);
    EXPECT_EQ(spin.GetWindowText(), L"20");
    EXPECT_FALSE(spin.GetModify());

    spin.SetStyle(0);
    EXPECT_EQ(spin.GetWindowText(), L"20 mm");
    display.Type(L"30");
    display.Run();
    EXPECT_EQ(spin.GetWindowText(), L"30")
        << "typing replaces a value that was set while the field had the focus";
    spin.CancelChanges();
    display.Click({135, 110});
    display.Click({135, 110});  // the second click on the unit selects the whole text
    display.Type(L"much");
    display.Run();
    EXPECT_EQ(spin.GetWindowText(), L"much");
    // Text that is not a number is refused with 0, and `CancelChanges` brings back the last
    // accepted value.
    EXPECT_EQ(spin.AcceptChanges(), 0);
    spin.CancelChanges();
    EXPECT_EQ(spin.GetWindowText(), L"20 mm");

    // An ambiguous field looks empty but keeps its value: 20 mm, read here as 2 cm.
    spin.SetAmbiguous(true);
    EXPECT_EQ(spin.GetWindowText(), L"");
    EXPECT_EQ(spin.GetValue(TmsUnit_Centimeter), 2.0);
}

// A window whose left part has a tooltip.
class TipHost : public CWnd {
public:
    // Counts requests of all kinds, so 0 means that the controller has not asked anything yet.
    int requests = 0;

protected:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override {
        if (message != WM_TAMSOTOOLTIP) return CWnd::WindowProc(message, wParam, lParam);
        ++requests;
        auto& query = *reinterpret_cast<ToolTipQuery*>(lParam);
        switch (static_cast<ToolTipRequest>(wParam)) {
            case ToolTipRequest::MayShow:
                query.flags |= 1;
                return 1;
            case ToolTipRequest::FindTool:
                // The window starts at x = 100 on the screen, so the tool covers 100 to 199. The
                // result is 1 even without a tool, which ends the search instead of passing it on
                // to a parent.
                query.id = query.point.x < 200 ? 1 : -1;
                return 1;
            case ToolTipRequest::Texts:
                query.text = L"What it does";
                query.rect = CRect(100, 100, 200, 200);
                return 1;
            // Answering `CustomTip` with 0 makes the controller show its plain text tip.
            default:
                return 0;
        }
    }
};

TEST(ToolTips, ShowWhereThePointerRests) {
    HeadlessDisplay& display = HeadlessDisplay::Get();
    display.Reset();
    TipHost host;
    host.CreateEx(0, nullptr, L"", WS_POPUP | WS_VISIBLE, CRect(100, 100, 400, 300), nullptr, 0);
    WTamsoWinApp app;
    WToolTipController& tips = WToolTipController::Instance();
    display.MovePointer({150, 150});
    // The controller waits for the system's menu delay before it sends a request. 100 ms of rest
    // are too short for that, 600 ms in total are enough.
    display.Run(100);
    EXPECT_EQ(host.requests, 0);
    display.Run(500);
    ASSERT_TRUE(IsWindowVisible(tips.GetTipWindow()));
    CRect rect;
    GetWindowRect(tips.GetTipWindow(), &rect);
    EXPECT_EQ(WindowFromPoint(rect.CenterPoint()), host.m_hWnd) << "the pointer goes through the tooltip";
    // Still inside the rectangle given for `Texts`, so the tip stays. The move to x = 250 leaves
    // it and closes the tip, and the following search finds no tool.
    display.MovePointer({160, 150});
    display.Run(10);
    EXPECT_TRUE(tips.GetTipWindow());
    display.MovePointer({250, 150});
    display.Run(1000);
    EXPECT_FALSE(tips.GetTipWindow());

    display.MovePointer({150, 150});
    display.Run(1000);
    EXPECT_TRUE(tips.GetTipWindow());
    display.MovePointer({600, 150});
    display.Run(1000);
    EXPECT_FALSE(tips.GetTipWindow()) << "the pointer has left all windows";
    // The two rests use x = 160 and x = 115, because a move to an unchanged position is ignored.
    // After 1000 ms a visible tip must close. After 100 ms the timer is still running and must not
    // open a tip once the pointer is absent.
    for (const int rest : {1000, 100}) {
        display.MovePointer({110 + rest / 20, 150});
        display.Run(rest);
        EXPECT_EQ(tips.GetTipWindow() != nullptr, rest > 500);
        display.PutEvent({.type = DisplayEvent::PointerLeave});
        display.Run(1000);
        EXPECT_FALSE(tips.GetTipWindow())
            << "the pointer has left all windows after " << rest << " ms, and its position is unknown";
    }

    // A mouse hook that returns a nonzero value swallows the messages, so the controller does not
    // hear of the next move.
    const HHOOK menu = SetWindowsHookExW(
        WH_MOUSE, [](int, WPARAM, LPARAM) -> LRESULT { return 1; }, nullptr,
        GetWindowThreadProcessId(host, nullptr));
    // Starts the timer and sets the last known position to (600, 160). When the timer fires, the
    // real pointer is at (150, 150), and this difference suppresses the tip.
    tips.OnMessage({.message = WM_MOUSEMOVE, .pt = {600, 160}});  // as if the pointer had moved in the menu
    display.MovePointer({150, 150});
    display.Run(1000);
    EXPECT_FALSE(tips.GetTipWindow()) << "the window is behind an open menu, which gets all mouse input";
    UnhookWindowsHookEx(menu);

    tips.SetAllowShowingFunc([] { return false; });
    display.MovePointer({150, 150});
    display.Run(1000);
    EXPECT_FALSE(tips.GetTipWindow());
    tips.SetAllowShowingFunc({});
    display.MovePointer({155, 150});
    display.Run(100);
    // The timer is already running here, so the window's state has to be checked when it fires,
    // not when the pointer moves.
    host.EnableWindow(FALSE);
    display.Run(1000);
    EXPECT_FALSE(tips.GetTipWindow()) << "a dialog has opened and disabled the window";
    host.EnableWindow(TRUE);
    display.SwitchAway();
    display.MovePointer({150, 150});
    display.Run(1000);
    EXPECT_FALSE(tips.GetTipWindow()) << "another program is active";
    display.SwitchBack();

    // Static, because the callback is a plain function pointer and its lambda cannot capture a
    // local variable.
    static unsigned clicked = 0;
    EXPECT_TRUE(tips.Notify(
        {100, 100, 200, 120}, L"Header", L"Body", 2, [](unsigned number) { clicked = number; }, 42, true));
    GetWindowRect(tips.GetTipWindow(), &rect);
    // The controller ignores a button press on its own balloon. The balloon closes itself on
    // release and then passes on the number 42.
    display.Click(rect.CenterPoint());
    display.Run();
    EXPECT_EQ(clicked, 42u);
    EXPECT_FALSE(tips.GetTipWindow());
}

TEST(ToolTips, AreScaledForTheirMonitor) {
    HeadlessDisplay& display = HeadlessDisplay::Get();
    display.Reset();
    const std::vector<DisplayMonitor> monitors = display.GetMonitors();
    // The second monitor begins at x = 1920 and has 192 dpi. The balloon's scale follows the
    // centre of its rectangle: x = 150 is on the first monitor, x = 2550 on the second.
    display.SetMonitors(
        {monitors[0], {.bounds = {1920, 0, 5760, 2160}, .workArea = {1920, 0, 5760, 2160}, .dpi = 192}});
    WToolTipController& tips = WToolTipController::Instance();
    CRect small, large;
    tips.Notify({100, 100, 200, 120}, L"Header", L"What it does", 1, nullptr, 0, true);
    GetWindowRect(tips.GetTipWindow(), &small);
    tips.Notify({2500, 100, 2600, 120}, L"Header", L"What it does", 1, nullptr, 0, true);
    GetWindowRect(tips.GetTipWindow(), &large);
    // Rounded lengths and font sizes do not double exactly, hence the tolerance of 4 pixels.
    EXPECT_NEAR(large.Width(), 2 * small.Width(), 4);
    EXPECT_NEAR(large.Height(), 2 * small.Height(), 4);
    tips.CancelToolTips();
    display.SetMonitors(monitors);
}

// An editable combo whose edit has a class of its own.
class ItemCombo : public WAutoSizeCombo {
public:
    class Edit : public WTamsoComboEdit {
    protected:
        // Drops every typed `x`, which shows whether input really passes through this class: "axb"
        // must arrive as "ab".
        LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override {
            return message == WM_CHAR && wParam == L'x'
                       ? 0
                       : WTamsoComboEdit::WindowProc(message, wParam, lParam);
        }
    };
    // The combo object owns the edit object made by `ConstructComboEdit`. A test that deletes it
    // earlier must set the pointer to null.
    ~ItemCombo() override { delete comboEdit; }
    WTamsoComboEdit* ConstructComboEdit() override { return new Edit; }
    int GetMaxDropHeight() override { return 90; }
    BOOL OnChildNotify(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) override {
        // Records the notification codes that the combo sends to its parent and that are reflected
        // back to it.
        if (message == WM_COMMAND) codes.push_back(HIWORD(wParam));
        return WAutoSizeCombo::OnChildNotify(message, wParam, lParam, result);
    }

    std::vector<int> codes;
};

TEST(AutoSizeCombo, HasItsOwnEditAndAListOfItsRows) {
    HeadlessDisplay& display = HeadlessDisplay::Get();
    display.Reset();
    CWnd parent;
    parent.CreateEx(0, nullptr, L"", WS_POPUP | WS_VISIBLE, CRect(100, 100, 400, 300), nullptr, 0);
    parent.SetForegroundWindow();
    ItemCombo combo;
    ASSERT_TRUE(combo.Create(WS_VISIBLE | CBS_DROPDOWN | CBS_AUTOHSCROLL, CRect(0, 0, 120, 24), &parent, 5));
    ASSERT_TRUE(combo.comboEdit);
    EXPECT_EQ(combo.comboEdit->GetParent(), &combo);
    combo.SetFocus();
    display.Type(L"axb");
    display.Run();
    EXPECT_EQ(combo.GetWindowText(), L"ab");

    for (int i = 0; i < 20; ++i) combo.AddString(L"row");
    combo.ShowDropDown();
    COMBOBOXINFO info;
    GetComboBoxInfo(combo, &info);
    CRect list;
    GetWindowRect(info.hwndList, &list);
    // Twenty rows would need more than the 90 pixels of `GetMaxDropHeight`. The lower bound rules
    // out a list that has collapsed to a row or two.
    EXPECT_LE(list.Height(), 92);
    EXPECT_GT(list.Height(), 40);
    // Typing and opening the list may have added codes, so the log is emptied before the
    // cancellation.
    combo.codes.clear();
    combo.SendMessage(WM_TAMSOCOMBO_CANCEL);
    EXPECT_EQ(combo.codes, std::vector<int>({CBN_SELENDCANCEL, CBN_CLOSEUP}));

    // The same combo object can create a second window, here without an edit.
    delete std::exchange(combo.comboEdit, nullptr);
    combo.DestroyWindow();
    ASSERT_TRUE(combo.Create(WS_VISIBLE | CBS_DROPDOWNLIST, CRect(0, 0, 120, 24), &parent, 5));
    EXPECT_FALSE(combo.comboEdit);
    // The rows belonged to the destroyed window, not to the combo object.
    EXPECT_EQ(combo.GetCount(), 0);
    parent.DestroyWindow();
}

TEST(UIUpdate, EveryRequestIsFollowedByAnIdlePass) {
    class App : public WTamsoWinApp {
    public:
        // Counts passes, not calls: `OnIdle` is called with a count of 0 at the start of each
        // pass.
        int passes = 0;
        BOOL OnIdle(LONG count) override {
            // Requests an update during the first pass, which requires a second pass.
            if (count == 0 && ++passes == 1) TmsCtl::UIUpdate::MarkPending();
            return WTamsoWinApp::OnIdle(count);
        }
    } app;
    HeadlessDisplay& display = HeadlessDisplay::Get();
    // Lets the passes from start-up finish, so that they are not counted below.
    display.Run();
    app.passes = 0;
    // Both requests come from another thread and are complete before `Run`, so one pass serves
    // them. That pass makes a request itself, which gives the second and last one: 2 in total, not
    // 3.
    std::thread([] {
        TmsCtl::UIUpdate::MarkPending();
        TmsCtl::UIUpdate::MarkPending();
    }).join();
    display.Run();
    EXPECT_EQ(app.passes, 2);
}

TEST(StateBitmap, ArchivesReadBackOnlyWhatWasWritten) {
    const DWORD pixels[] = {0xFF112233, 0x80402010};
    const BITMAPINFO info{.bmiHeader = {.biWidth = 2, .biHeight = 1}};
    WStateBitmap bitmap, copy;
    ASSERT_TRUE(bitmap.Initialize(&info, pixels));
    bitmap.stateCount = 2;
    CMemFile file;
    {
        CArchive archive(&file, CArchive::store);
        bitmap.Serialize(archive);
    }
    // The storing archive ended with its block, which flushed its buffer. Before that, the file
    // could be incomplete.
    file.Seek(0);
    CArchive archive(&file, CArchive::load);
    copy.Serialize(archive);
    // Two pixels of width divided among two states give 1 x 1, so the state count has been
    // archived, too.
    EXPECT_EQ(copy.GetStateSize(), CSize(1, 1));
    // Nothing is left in the file, so a further read must throw instead of yielding an empty
    // bitmap.
    EXPECT_THROW(copy.Serialize(archive), CArchiveException);
}

}  // namespace
