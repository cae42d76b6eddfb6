// The tabs below a document, and the strip that holds them.

#include "frames/TabView.h"
#include "frames/tests/framework.h"
#include "platform/elements/IPlatformElement.h"
#include "platform/glazier/clicks.h"
#include "platform/ole/data.h"
#include "platform/ole/memory.h"

using Str = TmsStringT<wchar_t>;

namespace {

// The data behind the tabs. The behaviors below hold references to it, so a test changes the pages
// here and lets the view ask again. The two functions let a test step in while the view is calling
// its host.
struct Document {
    std::vector<Str> pages{L"Plan", L"Section", L"Details"};
    int current = 0;
    Str log;
    std::function<void()> onClick;
    std::function<void(const Str&)> onCall;
    void ReportCall(const wchar_t* what) const {
        // Calls a copy, because the function may set onCall to null while it runs. Without the
        // copy that would destroy the running function and its captures.
        if (const auto ask = onCall) ask(what);
    }
};

class PageClick : public WClickTabBehavior {
public:
    explicit PageClick(Document& document) : document(document) {}
    int Do() override {
        WClickTabBehavior::Do();
        document.current = tab;
        // Comes after the page is stored, and no member is used after it, because the function may
        // destroy the view that was given this behavior.
        if (document.onClick) document.onClick();
        return 1;
    }

private:
    Document& document;
};

// Logs the tab and leaves the page names alone, so a test can tell a double click from a click,
// which sets the current page.
class PageRename : public WClickTabBehavior {
public:
    explicit PageRename(Document& document) : document(document) {}
    int Do() override {
        WClickTabBehavior::Do();
        document.log += Str::Format(L"rename %d;", tab);
        return 1;
    }

private:
    Document& document;
};

class Pages : public WUpdateTabBehavior {
public:
    explicit Pages(Document& document) : document(document) {
        leftClick = std::make_shared<PageClick>(document);
        leftDoubleClick = std::make_shared<PageRename>(document);
    }
    // Logs the request without reordering the pages, so several drags in one test start from the
    // same order.
    int DoPageTabMoveOrCopy(int from, int to, UINT mode) override {
        document.ReportCall(L"move");
        document.log += Str::Format(L"%s %d to %d;", mode == 8 ? L"copy" : L"move", from, to);
        return 1;
    }
    int nOnGetTabCount(int) override {
        document.ReportCall(L"count");
        return static_cast<int>(document.pages.size());
    }
    // The index is not checked. It must be below the count that nOnGetTabCount returns for the
    // same pages.
    void OnGetTabText(int index, Str* text, int) override {
        document.ReportCall(L"text");
        *text = document.pages[index];
    }
    int nOnGetCurTab(int) override {
        document.ReportCall(L"current");
        return document.current;
    }

private:
    Document& document;
};

class NewPage : public WInsertAfterBehavior {
public:
    explicit NewPage(Document& document) : document(document) {}
    int Do() override { return 1; }
    int CanInsertPage() override {
        document.ReportCall(L"can insert");
        // Three pages allow one more; with four the answer is 0 and the list stays as it is.
        return document.pages.size() < 4;
    }
    void DoInsertPage(int after) override {
        document.ReportCall(L"insert");
        // The argument is the index that the new page gets, from 0 to the number of pages. With
        // Plan as the current page it is 1, which gives Plan, New, Section, Details and makes New
        // current.
        document.pages.insert(document.pages.begin() + after, L"New");
        document.current = after;
    }

private:
    Document& document;
};

class View : public WTabView {
public:
    int layouts = 0;
    void RecalcLayout() override {
        ++layouts;
        WTabView::RecalcLayout();
    }
};

class TabsTest : public FramesTest {
protected:
    TabsTest() {
        Load(L"");
        window.CreateEx(0, AfxRegisterWndClass(0), nullptr, WS_POPUP | WS_VISIBLE, CRect(100, 100, 900, 140),
                        nullptr, 0);
        MakeView();
    }
    ~TabsTest() override { view.reset(); }

    void MakeView() {
        // The assignment destroys an earlier view before the new one creates its window, so a test
        // can call this repeatedly to start with a fresh strip.
        view = std::make_unique<View>();
        view->Create(AfxRegisterWndClass(0), L"", WS_CHILD | WS_VISIBLE, CRect(0, 0, 800, 20), &window, 7);
        view->SetUpdateTabBehavior(std::make_shared<Pages>(document));
        view->SetInsertThingBehavior(nullptr, std::make_shared<NewPage>(document));
        Run();
        Run();  // the button with the page number is updated in the second idle pass
    }
    void Drag(CPoint from, CPoint to) {
        display.MovePointer(from);
        display.PressButton();
        // The moves and the release are queued before Run, which lets them happen while the press
        // is still being handled. The steps copy both points because they run later than the lines
        // that queue them.
        display.QueueStep([=, this] { display.MovePointer(from + CSize(3, 0)); });
        display.QueueStep([=, this] { display.MovePointer(to); });
        display.QueueStep([this] { display.ReleaseButton(); });
        Run(1000);
    }

    // Looked up at each call, since a test may replace the view. There must be a view when this is
    // called.
    WSheetTabWnd& Strip() { return static_cast<WSheetTabWnd&>(*view->GetDlgItem(0xEA02)); }
    // Returns the center of the tab in screen coordinates, which is what the pointer functions
    // take.
    CPoint Tab(int index) {
        CRect rect;
        EXPECT_TRUE(Strip().GetItemRect(index, &rect));
        Strip().ClientToScreen(&rect);
        return rect.CenterPoint();
    }
    // Returns a point in the button with this index, from 0 at the left to 6. Button 3 shows the number of
    // the current page.
    CPoint Button(int index) {
        // Six buttons are squares with sides of this length, and the one with the number takes
        // what is left after them and a margin of half a length. With a height of 20 and a total
        // width of 163, the length is 19 and the number's button is 163 - 9 - 114 = 40 wide.
        // Button 2 is then hit at x = 47, and button 4 at 57 + 40 + 9 = 106.
        const int length = Strip().GetTabControlHeight() - 1;
        const int status = Strip().GetScrollButWidth() - length / 2 - 6 * length;
        CPoint point(index < 3 ? index * length + length / 2 : (index - 1) * length + status + length / 2,
                     length / 2);
        Strip().ClientToScreen(&point);
        return point;
    }
    // Reads the names from the strip and not from the document, so it shows what the view has
    // taken over.
    Str Texts() {
        Str texts;
        for (int i = 0; i < Strip().GetItemCount(); ++i) {
            Str text;
            Strip().GetItemText(i, &text);
            texts += (i ? L"," : L"") + text;
        }
        return texts;
    }

    Document document;
    CWnd window;
    std::unique_ptr<View> view;
};

}  // namespace

TEST_F(TabsTest, TabsShowThePagesAndSwitchBetweenThem) {
    EXPECT_EQ(Texts(), L"Plan,Section,Details");
    Click(Tab(2));
    EXPECT_EQ(document.current, 2);
    EXPECT_EQ(Strip().GetCurSel(), 2);
    Click(Button(2));  // the previous page
    EXPECT_EQ(document.current, 1);
    Click(Button(5));
    EXPECT_EQ(document.current, 2);
    Click(Button(4));
    EXPECT_EQ(document.current, 2) << "there is no next one";
    Click(Button(1));
    EXPECT_EQ(document.current, 0);

    Click(Button(6));
    EXPECT_EQ(Texts(), L"Plan,New,Section,Details");
    EXPECT_EQ(Strip().GetCurSel(), 1);
    Click(Button(6));
    EXPECT_EQ(document.pages.size(), 4u) << "four are enough";

    document.pages = {L"Plan"};
    // The page inserted above left this at 1, which is no valid index in a list of one page.
    document.current = 0;
    Run();
    EXPECT_EQ(Texts(), L"Plan");

    // Lets time pass, so that the clicks above do not count as part of the double click.
    display.Run(1000);
    display.DoubleClick(Tab(0));
    Run();
    EXPECT_EQ(document.log, L"rename 0;");
}

TEST_F(TabsTest, DraggingATabMovesItsPage) {
    const auto drag = [&](CPoint to) {
        document.log = Str();
        Drag(Tab(0), to);
        return document.log;
    };
    EXPECT_EQ(drag(Tab(2)), L"move 0 to 2;");
    EXPECT_EQ(drag(Tab(2) + CSize(300, 0)), L"") << "beside the tabs";
    document.log = Str();
    // The press is 60 to the right of the last tab's center, past its edge. The target is a valid
    // tab, so an empty log shows that no drag of a page began.
    Drag(Tab(2) + CSize(60, 0), Tab(0));
    EXPECT_EQ(document.log, L"") << "from beside the tabs";

    auto* const elsewhere = new COleDataSource;
    // Uses the format of a dragged page and the name of a page that exists here too, so neither is
    // enough to make the strip accept the drop.
    elsewhere->CacheGlobalData(TmsClip::formats::ObjectsPageTab().Number(), TmsOle::BlockFromText(L"Plan"));
    {
        TmsOle::DragSession session(elsewhere, DROPEFFECT_COPY | DROPEFFECT_MOVE);
        session.Move(Tab(0), 0);
        session.Move(Tab(2), 0);
        EXPECT_EQ(session.Drop(Tab(2), 0), DROPEFFECT_NONE);
        EXPECT_EQ(document.log, L"") << "another document's page";
    }
    // The data source is reference counted, so it is released and not deleted, after the block
    // above has ended the session that uses it.
    elsewhere->Release();
}

TEST_F(TabsTest, TheCurrentTabIsScrolledIntoView) {
    const auto expectVisible = [&](size_t page) {
        document.current = static_cast<int>(page);
        Run();
        CRect strip, tab;
        Strip().GetClientRect(&strip);
        // Tabs can be scrolled below the buttons at the left, so the visible part starts where the
        // buttons end.
        strip.left = Strip().GetScrollButWidth();
        EXPECT_TRUE(Strip().GetItemRect(document.current, &tab));
        EXPECT_TRUE(strip.left <= tab.left && tab.right <= strip.right) << "page " << page;
    };
    const Str wide(L"A page with a long name");
    for (const std::vector<Str>& pages :
         std::vector<std::vector<Str>>{{wide + L" that fills", L"B", L"C", L"D"},
                                       {L"A", L"B", L"C", L"D", L"E", L"F", L"G", wide, L"I"}}) {
        document.pages = pages;
        for (size_t page = 0; page < pages.size(); ++page) {
            // Goes back to the first page each time, so that every page is reached from the same
            // scroll position and the way back is checked too.
            expectVisible(0);
            expectVisible(page);
        }
    }
    // The document still has the nine pages of the second list. A long first name pushes the last
    // page further right, so showing it scrolls tabs below the buttons.
    document.pages[0] = wide;
    expectVisible(document.pages.size() - 1);
    CPoint button = Button(6);
    Strip().ScreenToClient(&button);
    EXPECT_EQ(Strip().HitTest(button), WSheetTabWnd::HitTabNone) << "though tabs are scrolled below it";
}

TEST_F(TabsTest, HoldingDraggedDataOverATabShowsItsPage) {
    auto* const data = new COleDataSource;
    data->CacheGlobalData(CF_UNICODETEXT, TmsOle::BlockFromText(L"text"));
    {
        TmsOle::DragSession session(data, DROPEFFECT_COPY | DROPEFFECT_MOVE);
        session.Move(Tab(1), 0);
        // The pointer rests on the tab and nothing is dropped, so the page changes through the
        // passing of time alone.
        Run(2000);
        EXPECT_EQ(document.current, 1);
    }
    data->Release();
}

// A click on a tab may close the document, which destroys the tab strip.
TEST_F(TabsTest, AClickMayDestroyTheStrip) {
    // The view goes away while the strip is still handling the click that led here.
    document.onClick = [&] { view.reset(); };
    Click(Tab(1));
    EXPECT_FALSE(view);
    view = std::make_unique<View>();
}

TEST_F(TabsTest, AnyCallToTheHostMayDestroyTheStrip) {
    for (const wchar_t* end : {L"count", L"text", L"current", L"can insert", L"insert", L"move"}) {
        MakeView();
        // The points are taken before the function below is set, while the strip is sure to exist.
        const CPoint first = Tab(0), last = Tab(2), add = Button(6);
        document.onCall = [&](const Str& call) {
            if (call != end) return;
            // Cleared so that one call destroys the view and the MakeView of the next round can
            // ask the host undisturbed.
            document.onCall = nullptr;
            view.reset();
        };
        Run();
        // Some calls come from the update in Run, others need the click or the drag. Each step is
        // left out once the view is gone.
        if (view) Click(add);
        if (view) Drag(first, last);
        EXPECT_FALSE(view) << Str(end).c_str();
    }
}

TEST_F(TabsTest, ScrollBarAndTabsShareTheWidth) {
    CWnd& bar = *view->GetDlgItem(0xEA00);
    const auto widths = [&] {
        CRect tabs, scroll;
        Strip().GetWindowRect(&tabs);
        bar.GetWindowRect(&scroll);
        return std::pair(tabs.Width(), scroll.Width());
    };
    EXPECT_EQ(widths(), std::pair(400, 390));
    int min = 0, max = 0;
    // The second value is the space kept free beside the tabs, not their greatest width: at ratio
    // 1 they get 800 - max.
    view->GetMinMaxDragWndSpace(min, max);
    view->SetOccupencyRatio(0);
    EXPECT_EQ(widths().first, min) << "its buttons stay";
    view->SetOccupencyRatio(1);
    EXPECT_EQ(widths().first, 800 - max);
    view->HideScrollBar();
    EXPECT_EQ(widths().first, 800);
    view->ShowScrollBar();

    CRect handle;
    view->GetDlgItem(0xEA01)->GetWindowRect(&handle);
    display.MovePointer(handle.CenterPoint());
    display.PressButton();
    // The window starts at x = 100 on the screen, so the pointer stops 350 inside the view, and
    // the tabs must end there.
    display.MovePointer({100 + 350, handle.CenterPoint().y});
    display.ReleaseButton();
    Run();
    EXPECT_EQ(widths().first, 350);

    view->MoveWindow(0, 0, 0, 20);
    view->ShowTabs();  // must not fail although the view has no width
}

TEST_F(TabsTest, LayoutFollowsTheNumberOfTabs) {
    view->SetFlipperShowingThreshold(5);
    // A new layout is due only when the count crosses the threshold. The view starts with three
    // pages, so 5 stays on the same side, 6 crosses, 7 stays and 5 crosses back.
    const struct {
        size_t pages;
        bool changes;
    } steps[] = {{5, false}, {6, true}, {7, false}, {5, true}};
    for (const auto& [pages, changes] : steps) {
        document.pages.resize(pages);
        Strip().UpdateUI();
        // Reset after the strip has been updated, so that only layouts caused by UpdateTabs are
        // counted.
        view->layouts = 0;
        view->UpdateTabs();
        EXPECT_EQ(view->layouts > 0, changes) << pages;
    }
}
