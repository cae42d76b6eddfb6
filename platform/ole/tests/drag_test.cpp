/*
 * Tests dragging and the clipboard against a simulated desktop, `display`, which moves the
 * pointer, presses keys, advances the time and plays the other programs. A drag runs its own
 * message loop and returns only at its end, so `Drag::Run` queues the user's actions as steps
 * before it starts the loop. `Target` and `Source` record what the loop calls, and the tests
 * compare these records. The clipboard tests copy on one side and read on the other, and count
 * notifications and reads to check when data is really fetched.
 */
#include "platform/mfc/application.h"
#include "platform/mfc/tests/support.h"
#include "platform/ole/foreign.h"
#include "platform/ole/memory.h"
#include "platform/windows/questions.h"

#include <thread>

namespace {

// An effect outside the standard bits. A drag can return it only if the allowed effects include
// it.
constexpr DROPEFFECT Refused = 0x08000000;

// Records its calls: e enter, o over, l leave, d drop.
class Target : public COleDropTarget {
public:
    std::wstring calls;
    DROPEFFECT answer = DROPEFFECT_COPY;
    BOOL acceptsDrop = TRUE;
    DWORD keys = 0;
    CPoint point;
    std::wstring text;

    DROPEFFECT OnDragEnter(CWnd*, COleDataObject* data, DWORD keyState, CPoint at) override {
        // Reads the text on entering, which shows that the data is available before the drop. The
        // caller owns the returned block and must free it.
        const HGLOBAL block = data->GetGlobalData(CF_UNICODETEXT);
        text = TmsOle::TextFromBlock(block);
        GlobalFree(block);
        // The comma operators record the call first; the value returned is the last one, `answer`.
        return calls += L'e', keys = keyState, point = at, answer;
    }
    DROPEFFECT OnDragOver(CWnd*, COleDataObject*, DWORD keyState, CPoint at) override {
        return calls += L'o', keys = keyState, point = at, answer;
    }
    void OnDragLeave(CWnd*) override { calls += L'l'; }
    BOOL OnDrop(CWnd*, COleDataObject*, DROPEFFECT, CPoint at) override {
        return calls += L'd', point = at, acceptsDrop;
    }
};

struct Source : COleDropSource {
    std::vector<DROPEFFECT> shown;
    BOOL OnBeginDrag(CWnd*) override { return TRUE; }
    HRESULT GiveFeedback(DROPEFFECT effect) override { return shown.push_back(effect), S_OK; }
};

}  // namespace

class Drag : public DesktopTest {
protected:
    void SetUp() override {
        ASSERT_TRUE(window.CreateTop({100, 100, 300, 300}));
        // The position is relative to the client area of `window`, so the child covers (150, 150)
        // to (200, 200) on the screen. Most tests move to (160, 170), which is inside it.
        ASSERT_TRUE(inner.CreateChild(&window, 1, {50, 50, 100, 100}));
        ASSERT_TRUE(target.Register(&window));
        // The source takes over the block. The last character needs two UTF-16 units, so the tests
        // also cover surrogate pairs.
        data->CacheGlobalData(CF_UNICODETEXT, TmsOle::BlockFromText(L"dragged \U0001F600"));
        // Starts outside both windows, so that the first move of a test enters a target.
        display.MovePointer({500, 500});
    }
    ~Drag() override { data->Release(); }

    // Runs a whole drag and returns its effect. `allowed` is 3 by default, which is copy and move.
    DROPEFFECT Run(std::initializer_list<std::function<void()>> steps, const RECT* start = nullptr,
                   COleDropSource* with = nullptr, DWORD allowed = 3) {
        display.PressButton();
        display.Run();
        // The steps must be queued before DoDragDrop, because it does not return until the drag
        // has ended.
        for (const auto& step : steps) display.QueueStep(step);
        const DROPEFFECT effect = data->DoDragDrop(allowed, start, with);
        // However the drag ended, the mouse capture must have been given back.
        EXPECT_EQ(CWnd::GetCapture(), nullptr);
        return effect;
    }
    std::function<void()> To(CPoint point) {
        return [this, point] { display.MovePointer(point); };
    }
    std::function<void()> Release() {
        return [this] { display.ReleaseButton(); };
    }

    TestWnd window, inner;
    Target target;
    Source source;
    COleDataSource* data = new COleDataSource;
};

TEST_F(Drag, DropsOnTheNearestTargetAndReturnsItsEffect) {
    // The first move enters the target, the second is a move over it, and the release drops:
    // "eod".
    EXPECT_EQ(Run({To({160, 170}), To({161, 170}), Release()}, nullptr, &source), DROPEFFECT_COPY);
    EXPECT_EQ(target.calls, L"eod") << "the window under the pointer has no target of its own";
    // The point is relative to the window that has the target, not to the child under the pointer:
    // 161 - 100 = 61 and 170 - 100 = 70.
    EXPECT_EQ(target.point, CPoint(61, 70));
    EXPECT_EQ(target.text, L"dragged \U0001F600");
    // The first 0 is shown while the pointer is still outside. The two moves then show a copy
    // each.
    EXPECT_EQ(source.shown, (std::vector<DROPEFFECT>{0, DROPEFFECT_COPY, DROPEFFECT_COPY}));
}

TEST_F(Drag, EachEnteredTargetGetsOneLeaveOrDrop) {
    const struct {
        DROPEFFECT answer;
        BOOL acceptsDrop;
        bool escape;
        DROPEFFECT result;
        // A target that answers 0 gets a leave instead of a drop. One that refuses in OnDrop has
        // had its last call already, so no leave follows. In the third case, pressing Alt changes
        // the modifier keys and causes the `o` before Escape causes the `l`.
        const wchar_t* calls;
    } cases[] = {{0, TRUE, false, 0, L"el"},
                 {2, FALSE, false, 0, L"ed"},
                 {2, TRUE, true, 0, L"eol"},
                 // `Refused` is not a standard drop effect, but one that the program has defined. DoDragDrop
                 // must return such effects, too.
                 {Refused, TRUE, false, Refused, L"ed"}};
    for (const auto& c : cases) {
        target.calls.clear();
        target.answer = c.answer;
        target.acceptsDrop = c.acceptsDrop;
        const auto escape = [this] {  // Escape must cancel the drag even while Alt is held
            display.PressKey(VK_MENU);
            display.Key(VK_ESCAPE);
            display.ReleaseKey(VK_MENU);
        };
        const auto end = c.escape ? std::function<void()>(escape) : Release();
        EXPECT_EQ(Run({To({160, 170}), end}, nullptr, &source, Refused | 3), c.result);
        EXPECT_EQ(target.calls, c.calls) << c.answer;
        // After Escape, the button is still down. It is released and the pointer is moved away, so
        // that the next case also starts outside with a new press.
        display.ReleaseButton();
        display.MovePointer({500, 500});
        display.Run();
    }
}

TEST_F(Drag, CallsTheTargetAgainWhenAModifierKeyChanges) {
    Run({To({160, 170}), [this] { display.PressKey(VK_CONTROL); }, [this] { display.ReleaseKey(VK_CONTROL); },
         Release()},
        nullptr, &source);
    // Both the press and the release of Control cause a call at an unchanged position.
    EXPECT_EQ(target.calls, L"eood");
    // The last OnDragOver came after Control was released, so only the mouse button is left.
    EXPECT_EQ(target.keys, MK_LBUTTON);
}

TEST_F(Drag, ClickDoesNotStartADrag) {
    EXPECT_EQ(data->DoDragDrop(), DROPEFFECT_NONE) << "no button is down";
    // The drag starts only when the pointer leaves this rectangle or the button is held for a
    // while. (510, 510) is still inside, so releasing there is a click.
    const RECT start = {480, 480, 520, 520};
    EXPECT_EQ(Run({To({510, 510}), Release()}, &start), DROPEFFECT_NONE);
    EXPECT_EQ(target.calls, L"");
    EXPECT_EQ(Run({To({160, 170}), To({162, 170}), Release()}, &start), DROPEFFECT_COPY);
    // Returns into the rectangle, so that in the last run the drag can start through waiting
    // alone, before the pointer moves.
    display.MovePointer({500, 500});
    display.Run();
    const auto waited = [this] { display.AdvanceTime(200); };
    target.calls.clear();
    EXPECT_EQ(Run({waited, To({160, 170}), Release()}, &start), DROPEFFECT_COPY) << "held long enough";
}

// The dialog runs inside the loop of the drag. The drag stays cancelled even if the mouse capture returns
// when the dialog is closed.
TEST_F(Drag, OpeningADialogCancelsTheDrag) {
    const auto ask = [this] {
        { TmsWindows::Question question; }
        // Checked inside the step, so the target must have had its leave while the drag loop was
        // still running. The later move and release must not add calls.
        EXPECT_EQ(target.calls, L"el");
    };
    EXPECT_EQ(Run({To({160, 170}), ask, To({161, 170}), Release()}, nullptr, &source), DROPEFFECT_NONE);
    EXPECT_EQ(target.calls, L"el");
}

TEST_F(Drag, DispatchesMessagesAndIgnoresDestroyedWindows) {
    inner.onMessage = [this](UINT message, WPARAM, LPARAM, LRESULT&) {
        // The message is posted to the child, and its handler destroys the parent in the middle of
        // the drag. This works only if the drag loop dispatches messages of other windows.
        if (message == WM_USER) window.DestroyWindow();
        return false;
    };
    EXPECT_EQ(Run({To({160, 170}), [this] { inner.PostMessage(WM_USER); }, Release()}, nullptr, &source),
              DROPEFFECT_NONE);
    // The target gets neither a leave nor a drop, because its window no longer exists.
    EXPECT_EQ(target.calls, L"e");
    ASSERT_TRUE(window.CreateTop());
    EXPECT_TRUE(target.Register(&window)) << "the target was revoked when its window was destroyed";
}

TEST_F(Drag, IdleWorkContinues) {
    struct : CWinApp {
        int passes = 0;
        // FALSE means that no more idle work is wanted, so the count grows only when the loop
        // becomes idle again.
        BOOL OnIdle(LONG) override { return ++passes, FALSE; }
    } application;
    int before = 0;
    // The posted message wakes the loop, after which it must become idle again before the next
    // step compares the counts.
    Run({To({160, 170}), [&] { before = application.passes, window.PostMessage(WM_USER); },
         [&] { EXPECT_GT(application.passes, before) << "idle work must not wait for the drop"; }, Release()},
        nullptr, &source);
}

TEST_F(Drag, TargetThatThrowsRefusesTheData) {
    struct : Target {
        DROPEFFECT OnDragOver(CWnd*, COleDataObject*, DWORD, CPoint) override { throw 5; }
        void OnDragLeave(CWnd*) override { throw 5; }
    } failing;
    ASSERT_TRUE(failing.Register(&inner));
    // The second move makes OnDragOver throw, which counts as the effect 0. The third goes to
    // (120, 120), outside the child, so OnDragLeave throws as well; the drag must still go on and
    // drop on the target of the parent.
    EXPECT_EQ(Run({To({160, 170}), To({161, 170}), To({120, 120}), Release()}, nullptr, &source),
              DROPEFFECT_COPY);
    EXPECT_EQ(source.shown, (std::vector<DROPEFFECT>{0, DROPEFFECT_COPY, 0, DROPEFFECT_COPY}));
}

TEST_F(Drag, OtherProgramsCanDropOnOurTargets) {
    const ExchangeData text = {{"text/plain", "from outside"}};
    // The result is the effect that the other program is told: 1 is a copy.
    EXPECT_EQ(display.DragOver({160, 170}, text), 1);
    EXPECT_EQ(display.DragOver({161, 170}, text), 1);
    EXPECT_EQ(display.DragOver({500, 500}, text), 0) << "there is no target";
    EXPECT_EQ(display.DragOver({160, 170}, text), 1);
    EXPECT_EQ(target.text, L"from outside");
    EXPECT_EQ(display.DropThere(), 1);
    // Leaving for (500, 500) and coming back gives a leave and a second enter, so the drop belongs
    // to the second visit.
    EXPECT_EQ(target.calls, L"eoled");
    target.calls.clear();
    display.DragOver({160, 170}, text);
    display.DragAway();
    EXPECT_EQ(target.calls, L"el");
}

TEST_F(Drag, OtherProgramsMayChangeTheAllowedEffects) {
    const ExchangeData text = {{"text/plain", "from outside"}};
    target.answer = DROPEFFECT_MOVE;
    EXPECT_EQ(display.DragOver({160, 170}, text, 3), DROPEFFECT_MOVE);
    // The target still answers with a move, but 1 allows only a copy, so nothing is left. The next
    // call allows 3 again and must restore the move.
    EXPECT_EQ(display.DragOver({161, 170}, text, 1), 0) << "the other program allows only a copy";
    EXPECT_EQ(display.DragOver({162, 170}, text, 3), DROPEFFECT_MOVE);
    display.DragAway();
}

TEST_F(Drag, OtherProgramsReceiveOurDrags) {
    display.SetOutsideDropEffect(DROPEFFECT_COPY);
    const auto raise = [this] { display.SwitchAway(); };  // another program becomes active
    // The target is entered first and then left for a place outside our windows, where the other
    // program accepts a copy. Its effect becomes the result of the drag.
    EXPECT_EQ(Run({To({160, 170}), raise, To({600, 500}), Release()}, nullptr, &source), DROPEFFECT_COPY);
    EXPECT_EQ(target.calls, L"el");
    EXPECT_EQ(source.shown.back(), DROPEFFECT_COPY);
    // The surrogate pair of the block must arrive as one character of four bytes in UTF-8.
    EXPECT_EQ(display.GetDroppedData(),
              (ExchangeData{{"text/plain;charset=utf-8", "dragged \xF0\x9F\x98\x80"}}));
}

class ClipboardTest : public DesktopTest {
protected:
    TestWnd window, listener;
    int updates = 0;
    void SetUp() override {
        ASSERT_TRUE(window.CreateTop());
        // A window with the parent HWND_MESSAGE is never shown and only receives messages.
        ASSERT_TRUE(listener.CreateEx(0, nullptr, nullptr, 0, 0, 0, 0, 0, HWND_MESSAGE, nullptr));
        listener.onMessage = [this](UINT message, WPARAM, LPARAM, LRESULT&) {
            // Adds 1 for a clipboard notification and 0 for other messages. The result false
            // leaves the message to its usual handling.
            return updates += message == WM_CLIPBOARDUPDATE, false;
        };
        ASSERT_TRUE(AddClipboardFormatListener(listener));
    }
    static std::wstring Read(const COleDataObject& data) {
        const HGLOBAL block = data.GetGlobalData(CF_UNICODETEXT);
        const std::wstring text = TmsOle::TextFromBlock(block);
        GlobalFree(block);
        return text;
    }
};

TEST_F(ClipboardTest, ExchangesTextsWithTheDesktopAndNotifiesListeners) {
    ASSERT_TRUE(OpenClipboard(window));
    EXPECT_FALSE(OpenClipboard(listener)) << "another window has it open";
    EmptyClipboard();
    // The clipboard takes over the block, so the test does not free it.
    SetClipboardData(CF_UNICODETEXT, TmsOle::BlockFromText(L"größer"));
    CloseClipboard();
    // The notifications arrive through the message loop, so they can be counted only after it has
    // run. Emptying, setting and closing together give one.
    display.Run();
    EXPECT_EQ(updates, 1);
    // The literal is split because the escape \x9F would otherwise take the following `e` as
    // another hexadecimal digit.
    EXPECT_EQ(display.GetClipboardData("text/plain;charset=utf-8"),
              "gr\xC3\xB6\xC3\x9F"
              "er");

    display.CopyInOtherProgram({{"UTF8_STRING", "from outside"}, {"text/uri-list", "file:///tmp/a%20b\r\n"}});
    display.Run();
    EXPECT_EQ(updates, 2);
    COleDataObject data;
    data.AttachClipboard();
    EXPECT_EQ(Read(data), L"from outside");
    EXPECT_TRUE(data.IsDataAvailable(CF_HDROP));
    // The content now comes from another program, so no source of ours owns the clipboard.
    EXPECT_EQ(COleDataSource::GetClipboardOwner(), nullptr);
}

TEST_F(ClipboardTest, WaitsOnlyOnceForAHangingProgram) {
    int reads = 0;
    const auto read = [&](const std::string&) -> std::optional<std::string> {
        ++reads;
        // Simulates a program that answers only after 9 seconds, longer than the pause of 5
        // seconds in `ForeignData`.
        display.AdvanceTime(9'000);
        return {};
    };
    auto* const data = new TmsOle::ForeignData(
        [] {
            return std::vector<std::string>{"text/plain", "text/html"};
        },
        read);
    // Two formats are requested, but the first failure blocks the second type, too, so there is
    // one read.
    for (const UINT format : data->GetFormats()) EXPECT_FALSE(data->GetGlobalData(format));
    EXPECT_EQ(reads, 1);
    // The pause counts from the end of the failed read. After exactly 5,000 the next read is
    // allowed.
    display.AdvanceTime(5'000);
    EXPECT_FALSE(data->GetGlobalData(CF_UNICODETEXT));
    EXPECT_EQ(reads, 2);
    data->Release();
}

TEST_F(ClipboardTest, DataIsCreatedOnceWhenItIsPasted) {
    // Creates its data only on request and counts the requests.
    struct Late : COleDataSource {
        std::vector<UINT> GetFormats() override { return {CF_UNICODETEXT}; }
        HGLOBAL GetGlobalData(UINT) override { return ++reads, TmsOle::BlockFromText(L"late"); }
        int reads = 0;
    };
    auto* const source = new Late;
    source->SetClipboard();
    EXPECT_EQ(display.GetClipboardTypes().size(), 3u);
    // Offering the types must not create the data. The first paste creates it, and the second gets
    // the same data without another call.
    EXPECT_EQ(source->reads, 0);
    for (int pasted = 0; pasted < 2; ++pasted) EXPECT_EQ(display.GetClipboardData("text/plain"), "late");
    EXPECT_EQ(source->reads, 1);

    source->SetClipboard();
    OleFlushClipboard();
    // The flush itself may read the data, so the count starts again after it.
    source->reads = 0;
    EXPECT_EQ(display.GetClipboardData("text/plain"), "late");
    EXPECT_EQ(source->reads, 0) << "after the flush, the source is no longer needed";
    source->Release();
}

TEST_F(ClipboardTest, ExchangesFilesAndPicturesWithTheDesktop) {
    const UINT picture = RegisterClipboardFormatW(L"image/png"), own = RegisterClipboardFormatW(L"Own");
    // The zero byte shows that binary data is not cut off like a text.
    const BYTE bytes[] = {137, 'P', 'N', 'G', 0, 1};
    auto* source = new COleDataSource;
    source->CacheGlobalData(static_cast<CLIPFORMAT>(own), TmsOle::BlockFromBytes(bytes));
    source->CacheGlobalData(static_cast<CLIPFORMAT>(picture), TmsOle::BlockFromBytes(bytes));
    // The last line is part of the second file name, which contains a line break. In an address it
    // becomes %0A, so it cannot be taken for a separator.
    source->CacheGlobalData(CF_HDROP, TmsOle::BlockFromText(L"/tmp/a b\n/tmp/\u00FC\nline"));
    source->SetClipboard();
    source->Release();
    const ExchangeData given = {
        {"image/png", std::string(reinterpret_cast<const char*>(bytes), sizeof(bytes))},
        {"text/uri-list", "file:///tmp/a%20b\r\nfile:///tmp/%C3%BC%0Aline\r\n"},
        {"x-special/gnome-copied-files", "copy\nfile:///tmp/a%20b\nfile:///tmp/%C3%BC%0Aline"}};
    // `Own` has no slash in its name and is not offered, while the files count twice. Three
    // formats therefore give three types.
    EXPECT_EQ(display.GetClipboardTypes().size(), given.size());
    for (const auto& [type, content] : given) EXPECT_EQ(display.GetClipboardData(type), content.Get());

    display.CopyInOtherProgram(given);
    display.Run();
    COleDataObject data;
    data.AttachClipboard();
    // Here each of the three types gives its own format, including the second type for files,
    // which is registered under its name.
    EXPECT_EQ(data.GetFormats().size(), given.size());
    const HGLOBAL files = data.GetGlobalData(CF_HDROP);
    EXPECT_EQ(TmsOle::TextFromBlock(files), L"/tmp/a b\n/tmp/\u00FC\nline");
    GlobalFree(files);

    display.CopyInOtherProgram({{"text/uri-list", "https://example.com/\r\n"}});
    display.Run();
    // The old object still lists its formats, but the picture was not read before the content
    // changed, so it is no longer available.
    EXPECT_TRUE(data.GetFormats().size() == given.size() && !data.GetGlobalData(picture))
        << "an old object must not read the new content";
    data.AttachClipboard();
    EXPECT_TRUE(data.GetFormats().empty()) << "web addresses are no files";
}

TEST_F(ClipboardTest, SourceOwnsTheClipboardUntilItIsFlushedOrReplaced) {
    auto* source = new COleDataSource;
    source->CacheGlobalData(CF_UNICODETEXT, TmsOle::BlockFromText(L"kept"));
    source->SetClipboard();
    EXPECT_EQ(COleDataSource::GetClipboardOwner(), source);
    // The clipboard keeps the source alive, so the text can still be read after the test has given
    // up its reference.
    source->Release();
    COleDataObject one, two;
    one.AttachClipboard(), two.AttachClipboard();
    // Releasing one reader must not close the data for the other.
    one.Release();
    EXPECT_EQ(Read(two), L"kept");
    OleFlushClipboard();
    // After the flush the clipboard still has the text, but it no longer depends on the source.
    EXPECT_EQ(COleDataSource::GetClipboardOwner(), nullptr);
    EXPECT_TRUE(IsClipboardFormatAvailable(CF_UNICODETEXT));
    // A null source empties the clipboard.
    OleSetClipboard(nullptr);
    EXPECT_FALSE(IsClipboardFormatAvailable(CF_UNICODETEXT));
    EXPECT_EQ(Read(two), L"kept") << "the data stays readable for existing readers";
}
