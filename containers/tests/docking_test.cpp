// Dock hosts, view hosts with their pages, and dragging.

#include "containers/DockHost.h"
#include "containers/DocumentTabSwitcher.h"
#include "containers/TrackerWnd.h"
#include "containers/ViewContainer.h"
#include "containers/ViewHost.h"
#include "containers/tests/layout.h"
#include "core/AppFramework.h"
#include "frames/FrameVisual.h"
#include "frames/UserInterfaceMgr.h"
#include "platform/glazier/services.h"
#include "platform/kernel/text.h"
#include "platform/utils/typing.h"
#include "platform/windows/desktop.h"

using Str = TmsStringT<wchar_t>;

namespace {

// The fixture gives the manager a user interface for as long as a test runs. The manager comes
// from the base class, so it exists before `ui` is built with its address and is destroyed after
// `ui`.
class DockingTest : public LayoutTest {
protected:
    DockingTest() { manager.userInterfaceMgr = &ui; }
    ~DockingTest() override {
        // The elements must go first. `ui` is destroyed right after this body, but a tree left in
        // `root` would live on until the base class is destroyed, and could then reach a manager
        // without a user interface.
        root.reset();
        manager.userInterfaceMgr = nullptr;
    }
    // Handles queued input and messages first, then lets the elements take over changed state, and
    // then arranges them. Tests that compare rectangles after this call must expect a window of
    // 800 x 300, whatever size they passed to Load.
    void UpdateAndArrange() {
        Display().Run();
        root->Update();
        Arrange({800, 300});
    }

    // A user interface that can be told to leave frames open. With `keepsFrames` set, a request to
    // close a frame is swallowed, which lets a test act out a page that refuses to close.
    class Frames : public WUserInterfaceMgr {
    public:
        using WUserInterfaceMgr::WUserInterfaceMgr;
        void HideOrDestroyFrame(const Str& id, IDataContext* context) override {
            if (!keepsFrames) WUserInterfaceMgr::HideOrDestroyFrame(id, context);
        }
        bool keepsFrames = false;
    } ui{&manager};
};

// Three containers whose items are 50, 30 and 70 wide. The outer two take the width of their items
// and the middle one fills the rest. At a width of 400 with gaps of 5 this gives 0-50, 55-325 and
// 330-400.
constexpr const wchar_t* threeInARow =
    L"<dockHost guid='host' orientation='horizontal' categories='any'>"
    L"<container guid='one' dock='left' maxItemWidth='1000' maxItemHeight='1000'><item guidRef='50x20 red' "
    L"dock='top'/></container>"
    L"<container guid='two' dock='fill' maxItemWidth='1000' maxItemHeight='1000'><item guidRef='30x20 green' "
    L"dock='top'/></container>"
    L"<container guid='three' dock='right' maxItemWidth='1000' maxItemHeight='1000'><item guidRef='70x20 "
    L"blue' dock='top'/></container>"
    L"</dockHost>";

// A window that can be dragged from and that writes each callback of the mixin to a text log. It
// is a popup without a border at the screen origin, so client and screen coordinates are the same
// and the tests can use one set of numbers for both.
class DragSource : public CWnd, public WDragSourceMixin {
public:
    DragSource() : WDragSourceMixin(this) {
        CreateEx(0, AfxRegisterWndClass(0), nullptr, WS_POPUP | WS_VISIBLE, CRect(0, 0, 200, 200), nullptr,
                 0);
    }
    // The window has to be destroyed here, while the overrides of this class still exist. In the
    // destructor of CWnd, messages would no longer reach this WindowProc.
    ~DragSource() override { DestroyWindow(); }
    // Returns the log and leaves it empty, so each check sees only the events since the previous
    // one.
    Str TakeLog() { return std::exchange(log, Str()); }

    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override {
        // Arms the drag before the mixin sees the same message. The macros keep the sign of the
        // coordinates, which LOWORD and HIWORD would lose for points left of or above the window.
        if (message == WM_LBUTTONDOWN) ArmDrag({GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)});
        int handled = 0;
        // The mixin gets each message first and reports through `handled` whether its result
        // counts. Otherwise the message takes the normal way through CWnd.
        const LRESULT result = MixinWindowProc(message, wParam, lParam, handled);
        return handled ? result : CWnd::WindowProc(message, wParam, lParam);
    }
    BOOL PreTranslateMessage(MSG* message) override { return MixinPreTranslateMessage(message); }

protected:
    void OnDragStart(CPoint point) override { LogPoint(L"start", point); }
    void OnDragMove(CPoint point) override { LogPoint(L"move", point); }
    void OnDragDrop(CPoint point) override { LogPoint(L"drop", point); }
    void OnDragCancel() override { log += L"cancel "; }

private:
    void LogPoint(const wchar_t* what, CPoint point) {
        // The space at the end separates the entries, so expected texts such as "start 50,50 "
        // must contain it too.
        log += Str::Format(L"%s %d,%d ", what, point.x, point.y);
    }
    Str log;
};

}  // namespace

// Runs one source through a completed drag and then through the ways to cancel one: Escape with
// and without Alt, the other mouse button, and loss of the capture. Each part must leave the
// buttons and keys released, or the next press would start from a wrong state.
TEST(DragSourceTest, DragBeginsBeyondTheClickDistance) {
    DragSource source;
    const int far = GetSystemMetrics(SM_CXDRAG);
    // Moves the pointer along y = 50 and returns what was logged by the move. A caller that
    // ignores the result thereby clears the log.
    const auto move = [&](int x) {
        Display().MovePointer({x, 50});
        Display().Run();
        return source.TakeLog();
    };
    // The pointer goes to the start point before the button is pressed, so each drag starts at
    // 50,50 wherever the last one ended.
    const auto press = [&] {
        move(50);
        Display().PressButton();
        Display().Run();
    };
    press();
    // A move by exactly the system distance is still a click. One pixel more starts the drag, and
    // the start reports the point where the button was pressed, not the current one.
    EXPECT_EQ(move(50 + far), L"");
    EXPECT_EQ(move(51 + far), L"start 50,50 ");
    Display().PressKey(VK_SHIFT);
    Display().Run();
    // The point is still 50,50 although the pointer is further right, because the move that
    // started the drag was reported only as the start. The key repeats the last reported point.
    EXPECT_EQ(source.TakeLog(), L"move 50,50 ") << "a modifier changes what a drop would do";
    Display().ReleaseKey(VK_SHIFT);
    Display().Run();
    // Drops whatever the release of Shift has logged, so that the next check sees the pointer move
    // alone.
    source.TakeLog();
    EXPECT_EQ(move(90), L"move 90,50 ");
    Display().ReleaseButton();
    Display().Run();
    EXPECT_EQ(source.TakeLog(), L"drop 90,50 ");
    // After the drop the source must have given up the mouse capture, and further moves must not
    // be logged.
    EXPECT_EQ(CWnd::GetCapture(), nullptr);
    EXPECT_EQ(move(120), L"");

    // While Alt is down, Windows delivers keys as WM_SYSKEYDOWN instead of WM_KEYDOWN, so Escape
    // arrives as a different message. Both kinds have to cancel the drag.
    for (const bool withAlt : {false, true}) {
        press();
        move(90);
        if (withAlt) Display().PressKey(VK_MENU);
        Display().Run();
        EXPECT_EQ(source.TakeLog(), withAlt ? L"move 50,50 " : L"");
        Display().Key(VK_ESCAPE);
        Display().Run();
        EXPECT_EQ(source.TakeLog(), L"cancel ");
        if (withAlt) Display().ReleaseKey(VK_MENU);
        Display().ReleaseButton();
        Display().Run();
        // The button was still down when Escape cancelled the drag. Its later release must not
        // count as a drop.
        EXPECT_EQ(source.TakeLog(), L"");
    }

    press();
    move(90);
    // The left button stays down meanwhile, so the cancel cannot come from its release. It is let
    // go only after the check.
    Display().PressButton(2);
    Display().ReleaseButton(2);
    Display().Run();
    EXPECT_EQ(source.TakeLog(), L"cancel ") << "the right button cancels the drag";
    Display().ReleaseButton();
    Display().Run();

    press();
    move(90);
    TmsReleaseCapture();
    // The log is read without running the message queue first. The cancel therefore has to arrive
    // within the call that releases the capture.
    EXPECT_EQ(source.TakeLog(), L"cancel ");
    EXPECT_FALSE(source.IsDragging());
}

TEST(TrackerTest, FrameCaptionLooksActiveDuringFeedback) {
    // A frame that counts how often it is asked to hold its caption. A zero wParam adds a hold and
    // any other value removes one, so 0 means that holds and releases are balanced.
    class Frame : public CWnd {
    public:
        Frame() {
            CreateEx(0, AfxRegisterWndClass(0), nullptr, WS_POPUP | WS_VISIBLE, CRect(0, 0, 90, 90), nullptr,
                     0);
        }
        ~Frame() override { DestroyWindow(); }
        LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override {
            if (message == WM_HOLDCAPTION) {
                // The count changes before the doomed window is destroyed. The handle is cleared
                // before the call, so a further WM_HOLDCAPTION sent during the destruction does
                // not destroy the window a second time.
                holds += wParam ? -1 : 1;
                ::DestroyWindow(std::exchange(doomed, nullptr));
            }
            return CWnd::WindowProc(message, wParam, lParam);
        }
        int holds = 0;
        HWND doomed = nullptr;  // destroyed when the frame receives WM_HOLDCAPTION
    } frame;
    {
        // The inner block limits the life of the tracker: the hold begins in its constructor and
        // must be taken back by its destructor.
        WTrackerWnd tracker(&frame);
        EXPECT_EQ(frame.holds, 1);
    }
    EXPECT_EQ(frame.holds, 0);

    for (const bool resizeFeedback : {false, true}) {
        CWnd panel;
        // The handle is stored directly instead of being attached, so MFC neither subclasses the
        // window nor enters it in its map. The frame destroys this child as soon as it gets
        // WM_HOLDCAPTION, that is, while the tracker is still being constructed.
        panel.m_hWnd = frame.doomed = CreateWindowExW(0, AfxRegisterWndClass(0), L"", WS_CHILD, 0, 0, 9, 9,
                                                      frame, nullptr, nullptr, nullptr);
        const WTrackerWnd tracker(&panel, resizeFeedback);
        // The tracker still exists here, so the balance must be restored when the window is lost,
        // not only when the tracker is destroyed.
        EXPECT_EQ(frame.holds, 0) << "feedback ends if its window is destroyed";
        // The window is already gone. Without this, the destructor of CWnd would try to destroy it
        // through the stale handle.
        panel.m_hWnd = nullptr;
    }
}

// Reads pixels from the screen to tell the filled feedback for the drop target from the outline
// for the dragged panel. The two rectangles overlap at 100,100, which shows whether the outline
// covers the target.
TEST_F(DockingTest, FeedbackShowsTheTargetOfADrag) {
    const auto at = [](int x, int y) { return Display().GetPixel({x, y}); };
    // The color has to be read before the tracker is moved, since it is the reference for whether
    // the feedback is visible at all.
    const SkColor before = at(100, 100);
    WTrackerWnd target(&window), dragged(&window);
    target.Move({50, 50, 250, 250});
    Display().Run();
    const SkColor tone = at(100, 100);
    EXPECT_NE(tone, before);
    EXPECT_EQ(tone, at(101, 100)) << "a plain color without a pattern";
    EXPECT_NE(at(51, 100), tone) << "the border has another color";

    dragged.isOutline = true;
    dragged.Move({80, 80, 280, 280});
    Display().Run();
    // This pixel lies on the left border of the dragged rectangle, which starts at 80, and well
    // inside the target. A difference can therefore come only from the outline.
    EXPECT_NE(at(81, 100), tone);
    EXPECT_EQ(at(100, 100), tone) << "the outline of the dragged panel is not filled";
}

TEST_F(DockingTest, DraggingAGapResizesItsNeighbors) {
    Load(threeInARow);
    EXPECT_EQ(Where(L"one"), CRect(0, 0, 50, 300));
    EXPECT_EQ(Where(L"two"), CRect(55, 0, 325, 300));
    EXPECT_EQ(Where(L"three"), CRect(330, 0, 400, 300));

    // Drags a gap from one x position to another. The pointer stops halfway, so the host gets more
    // than one move during the drag. Escape is pressed before the button is released, so that the
    // release comes after the cancel. The final arrangement at 400 x 300 shows what the drag has
    // left behind.
    const auto drag = [&](int from, int to, bool cancel) {
        Display().MovePointer({from, 100});
        Display().Run();
        EXPECT_EQ(Display().GetCursorName(), L"IDC_SIZEWE");
        Display().PressButton();
        Display().Run();
        Display().MovePointer({(from + to) / 2, 100});
        Display().Run();
        Display().MovePointer({to, 100});
        Display().Run();
        if (cancel) Display().Key(VK_ESCAPE);
        Display().ReleaseButton();
        Display().Run();
        Arrange({400, 300});
    };
    window.SetFocus();
    // The gap covers 50 to 55. A drag by 40 makes the left neighbor 90 wide and starts the middle
    // one at 95, while its right edge stays at 325.
    drag(52, 92, false);
    EXPECT_EQ(CWnd::GetFocus(), &window) << "the focus returns after the drag";
    EXPECT_EQ(Where(L"one").Width(), 90);
    EXPECT_EQ(Where(L"two"), CRect(95, 0, 325, 300));
    drag(92, 152, true);
    EXPECT_EQ(Where(L"one").Width(), 90);
    // The pointer goes far beyond the limit. The middle container starts at 95 and stops at the 30
    // of its item, so it ends at 125 and the next one begins after the gap at 130.
    drag(327, 10, false);
    EXPECT_EQ(Where(L"two").Width(), 30) << "the minimum width";
    EXPECT_EQ(Where(L"three").left, 130);
    // At this width the middle container is already at its minimum, and the right one gets only
    // 170 instead of the 270 it had. The drag ends by arranging at 400 again, where a left edge of
    // 130 means that the width of 270 was not lost.
    Arrange({300, 300});
    drag(127, 10, false);
    EXPECT_EQ(Where(L"three").left, 130) << "the gap cannot move without room";
}

// A child that was transferred is arranged only by its new host.
TEST_F(DockingTest, HostDoesNotArrangeAChildThatMovedAway) {
    Load(
        L"<dockHost guid='outer' orientation='horizontal'>"
        L"<dockHost guid='from' orientation='horizontal' categories='any' dock='fill'>"
        L"<container guid='one' dock='fill' maxItemWidth='1000' maxItemHeight='1000'><item guidRef='50x20 "
        L"red' dock='top'/></container>"
        L"<container guid='two' dock='right' maxItemWidth='1000' maxItemHeight='1000'><item guidRef='70x20 "
        L"blue' dock='top'/></container>"
        L"</dockHost>"
        L"<dockHost guid='to' orientation='horizontal' categories='other' dock='right'>"
        L"<container guid='three' dock='fill' maxItemWidth='1000' maxItemHeight='1000'><item guidRef='30x20 "
        L"green' dock='top'/></container>"
        L"</dockHost></dockHost>");
    auto *from = Find<WDockHost>(L"from"), *to = Find<WDockHost>(L"to");
    auto* child = Find<WCompositeItemBase>(L"two");
    ASSERT_TRUE(from && to && child);
    // The child goes to index 1, behind the container that is already in the new host. No layout
    // has run since, so its rectangle is still the one from the old host.
    ASSERT_TRUE(WCompositeItemBase::TransferItem(child, to, 1));
    EXPECT_EQ(from->IndexOfItem(child), -1);
    const CRect place = child->GetLayoutRect();
    Framework::WWindowMover mover;
    // Only the old host is laid out. It must leave the transferred child alone and also keep no
    // room or gap for it, so the remaining container gets all 200 pixels.
    from->LayoutInRect(CRect(0, 0, 200, 300), mover);
    EXPECT_EQ(child->GetLayoutRect(), place);
    EXPECT_EQ(Where(L"one"), CRect(0, 0, 200, 300));
    // Marks the new host as changed, so that the next arrangement includes the child it has just
    // received. The child is docked right in a host that is itself docked right, hence the edge at
    // 400.
    to->InvalidateLayout();
    Arrange({400, 300});
    EXPECT_EQ(Where(L"two").right, 400);
}

TEST_F(DockingTest, StoredSizesAreNotChangedByLayout) {
    const std::vector<DisplayMonitor> before = Display().GetMonitors();
    // 120 dpi is a scale of 125 percent. Most sizes then do not convert to whole pixels and back,
    // which would expose a layout that writes its rounded results into the stored sizes.
    Display().SetMonitors(
        {{.bounds = {0, 0, 800, 600}, .workArea = {0, 0, 800, 600}, .dpi = 120, .primary = true}});
    window.SetWindowPos(nullptr, 0, 0, 401, 300, SWP_NOZORDER);
    Load(threeInARow);
    auto* host = Find<WDockHost>(L"host");
    ASSERT_TRUE(host);
    // The size is stored under "ONE" and read under "one", so the lookup must ignore case.
    host->SetStoredChildSize(L"ONE", {103, 0}, true);
    for (int pass = 0; pass < 3; ++pass) {
        // The width changes in each pass, so that the host really arranges again. If the result
        // were stored, 103 would become 128 pixels, and 128 / 1.25 = 102.4 would already have lost
        // a unit after the first pass.
        Arrange({400 + pass, 300});
        host->InvalidateLayoutMetrics();
        EXPECT_EQ(host->GetStoredChildSize(L"one").cx, 103);
    }
    // 103 * 1.25 = 128.75, and the fraction is cut off.
    EXPECT_EQ(Where(L"one").Width(), 128);
    // 20 units are 25 pixels here, less than the item needs. The layout widens the container, but
    // this must stay a matter of the layout and not reach the stored value.
    host->SetStoredChildSize(L"one", {20, 0}, true);
    Arrange({400, 300});
    EXPECT_GE(Where(L"one").Width(), 50) << "as wide as its item";
    EXPECT_EQ(host->GetStoredChildSize(L"one").cx, 20) << "the stored width is kept";
    // The elements are released before the old monitors return, so the change of scale finds no
    // layout that would have to follow it.
    root.reset();
    Display().SetMonitors(before);
}

TEST_F(DockingTest, HostsShowOnePageAtATime) {
    Load(
        L"<dockHost orientation='horizontal' categories='host+view+docker'><container guid='rest' "
        L"dock='fill' maxItemWidth='1000' "
        L"maxItemHeight='1000'><item guidRef='10x10 x' dock='top'/></container>"
        L"<viewHost guid='host' category='view+docker' tabString='1' titleBar='1' dock='right'>"
        L"<dockerData guid='a' caption='Layers'><item guidRef='50x20 red' dock='top'/></dockerData>"
        L"<dockerData guid='b' caption='Colors'><item guidRef='50x20 green' dock='top'/></dockerData>"
        L"<dockerData guid='c' caption='Texts'><item guidRef='50x20 blue' "
        L"dock='top'/></dockerData></viewHost></dockHost>",
        {800, 300});
    auto* host = Find<WViewHost>(L"host");
    ASSERT_TRUE(host);
    EXPECT_EQ(host->GetActiveId(), L"a") << "the first page, if none was activated";
    // Asks the window itself, since a hidden page keeps its window and can still be found by its
    // guid.
    const auto isShown = [&](const wchar_t* guid) { return Find<CWnd>(guid)->IsWindowVisible() != 0; };
    EXPECT_TRUE(isShown(L"a"));
    EXPECT_FALSE(isShown(L"b"));
    const CRect page = Where(L"a");
    EXPECT_EQ(page.bottom, 300) << "a page fills its host";
    EXPECT_EQ(Display().GetPixel(Where(L"50x20 red").CenterPoint()), SkColorSetRGB(255, 0, 0));

    Display().Click({page.right + 10, 130});  // the second tab
    UpdateAndArrange();
    EXPECT_EQ(host->GetActiveId(), L"b");
    EXPECT_FALSE(isShown(L"a"));
    // The pages share one rectangle. This is why the click below could also hit the hidden first
    // page, if the search for the item ignored visibility.
    EXPECT_EQ(Where(L"b"), page);
    Display().Click(Where(L"50x20 green").CenterPoint());
    UpdateAndArrange();
    ASSERT_TRUE(host->GetFocusItem());
    EXPECT_EQ(host->GetFocusItem()->GetGUID(), WCmnUI_Guid(L"b")) << "not the hidden page at the same place";

    // An id without a page must leave the active page as it is.
    host->ActivateView(L"nowhere", true, WViewHost::Activated_ByUser);
    EXPECT_EQ(host->GetActiveId(), L"b");
    // From here until the flag is cleared, requests to close a frame have no effect, so
    // CloseAllViews must report failure and the pages remain for the steps below.
    ui.keepsFrames = true;
    EXPECT_FALSE(host->CloseAllViews(false)) << "the first page does not close";
    ui.keepsFrames = false;
    root->FindElement(L"b", false, false)->RequestHide();
    UpdateAndArrange();
    EXPECT_EQ(host->GetActiveId(), L"c") << "the next page";
    // The last page has no successor, so the choice goes back to a page before it.
    root->FindElement(L"c", false, false)->RequestHide();
    UpdateAndArrange();
    EXPECT_EQ(host->GetActiveId(), L"a");

    host->ToggleCollapsed();
    UpdateAndArrange();
    EXPECT_TRUE(host->IsCollapsed());
    // Collapsed, the host keeps little more than its strip of tabs. Expanding it must bring back
    // both the active page and its former width.
    EXPECT_LT(Where(L"host").Width(), 30);
    host->ToggleCollapsed();
    UpdateAndArrange();
    EXPECT_EQ(host->GetActiveId(), L"a");
    EXPECT_EQ(Where(L"a").Width(), page.Width());
}

// Hidden pages have no tabs, but keep their places among the other pages.
TEST_F(DockingTest, ViewsAreDroppedBetweenTabs) {
    // Holds the switch for the visibility of page "a". It starts at 0, so the target host first
    // shows only the tab of "b".
    class PanelsDS : public DataSource<PanelsDS> {
    public:
        void FillDataSourceMap() { RegisterIntProperty<&PanelsDS::IsShown>(L"Shown"); }
        int IsShown() const { return shown; }
        int shown = 0;
    };
    auto* source = PanelsDS::CreateDataSourceInstance(context.GetDataSourceProvider());
    context.AddDataSource(source);
    Load(
        L"<dockHost orientation='horizontal' categories='host+view+docker'>"
        L"<viewHost guid='from' category='view+docker' tabString='1' dock='left'>"
        L"<dockerData guid='c'><item guidRef='50x20 red' dock='top'/></dockerData>"
        L"<dockerData guid='d'><item guidRef='50x20 red' dock='top'/></dockerData></viewHost>"
        L"<viewHost guid='to' category='view+docker' tabString='1' dock='fill'>"
        L"<dockerData guid='a' visible='*Bind(DataSource=PanelsDS;Path=Shown)'><item guidRef='50x20 red' "
        L"dock='top'/></dockerData>"
        L"<dockerData guid='b'><item guidRef='50x20 red' dock='top'/></dockerData></viewHost></dockHost>",
        {800, 300});
    auto* host = Find<WViewHost>(L"to");
    ASSERT_TRUE(host);
    EXPECT_EQ(host->GetActiveId(), L"b");
    const CRect place = Where(L"to");  // its tabs are at the right
    // The first point is near the top of the only tab, so the view goes before "b". The second is
    // below the tabs, so the view goes to the end. A position found among the visible tabs must be
    // translated to one among all pages: the place before "b" is tab 0 but page 1, which gives
    // "acb" and not "cab".
    const struct {
        const wchar_t* docker;
        CPoint point;
        const wchar_t* order;
    } drops[] = {{L"c", {place.right - 10, place.top + 2}, L"acb"},
                 {L"d", {place.right - 10, place.bottom - 60}, L"acbd"}};
    for (const auto& [docker, point, order] : drops) {
        EXPECT_TRUE(host->Drop({}, Find<WViewContainer>(docker), point, point));
        UpdateAndArrange();
        Str shown;
        // ViewCount and GetViewContainerAt include hidden pages, so the text shows the full order
        // and not just that of the tabs.
        for (int i = 0; i < host->ViewCount(); ++i) {
            Str guid;
            host->GetViewContainerAt(i)->GetAbstractDockItem()->GetGuid(guid);
            shown += guid;
        }
        EXPECT_EQ(shown, order);
    }
    source->shown = 1;
    // The member is a plain int, so the bindings learn of the new value only through this call.
    source->UpdateListeners(L"Shown");
    UpdateAndArrange();
    // The index counts tabs. While "a" was hidden, the first tab belonged to "c".
    host->ActivateTab(0);
    EXPECT_EQ(host->GetActiveId(), L"a") << "the page has a tab since it is visible";
}

TEST_F(DockingTest, InitialPageComesFromTheDataSource) {
    // The second pair names a page that does not exist, in which case the host must fall back to
    // its first page. The guid of the host differs in each round, so nothing kept under the first
    // guid can decide the second.
    for (const auto& [named, shown] : {std::pair(L"second", L"second"), std::pair(L"gone", L"first")}) {
        Load(
            Str::Format(L"<dockHost orientation='horizontal' categories='any'>"
                        L"<viewHost guid='host of %s' category='view+tab' activePage='%s' dock='fill'>"
                        L"<viewTemplate guid='first'><item guidRef='50x20 red' dock='top'/></viewTemplate>"
                        L"<viewTemplate guid='second'><item guidRef='90x20 red' dock='top'/></viewTemplate>"
                        L"</viewHost></dockHost>",
                        Str(named), Str(named)));
        UpdateAndArrange();
        auto* host = Find<WViewHost>(Str::Format(L"host of %s", Str(named)));
        ASSERT_TRUE(host);
        // The active id belongs to the page made from a template and is not the guid of that
        // template. The page has to be looked up before the two can be compared.
        auto* page = host->FindViewContainer(WCmnUI_Guid(host->GetActiveId()));
        ASSERT_TRUE(page);
        EXPECT_EQ(page->GetTemplateGuid(), shown);
        // The larger page needs 90, the other one only 50. The host must ask for 90 even while the
        // smaller page is active, or it would change its size with each change of page.
        EXPECT_GE(host->GetLayoutProperties(CMNUI_DOCK_NONE).preferred.cx, 90)
            << "wide enough for the larger page";

        auto* window = dynamic_cast<WViewContainer*>(page);
        bool endReached = false;
        // Without a focused item the search starts at the beginning of the page, so the next step
        // must land on a control and not run off the end.
        window->KillItemFocus();
        EXPECT_TRUE(window->FocusNextItem(endReached, VK_TAB) && !endReached) << "its first control";
        // Now the page as a whole has the focus within the host. The only other page is hidden, so
        // the host must return false and set `endReached`, which lets the caller go on outside the
        // host.
        host->SetFocusItem(window, NavigateBy_Silent);
        EXPECT_FALSE(host->FocusNextItem(endReached, VK_TAB)) << "hidden pages are skipped";
        EXPECT_TRUE(endReached) << "the buttons of the dialog are next";
    }
}

TEST_F(DockingTest, TabbedPagesAreAsWideAsTheirTabs) {
    Str pages;
    for (int i = 0; i < 9; ++i)
        pages += Str::Format(
            L"<viewTemplate guid='%d' caption='Page %d of nine'><item guidRef='50x20 red' "
            L"dock='top'/></viewTemplate>",
            i, i);
    Load(
        Str::Format(L"<container><viewHost guid='host' category='view+tab' tabString='1' dock='fill'>%s"
                    L"</viewHost></container>",
                    pages));
    auto* host = Find<WViewHost>(L"host");
    ASSERT_TRUE(host);
    // The preferred width has room for whole captions, the minimum width only for shortened ones.
    // At both widths all nine tabs must fit, so the checks below use exactly these two values.
    const auto measured = host->GetLayoutProperties(CMNUI_DOCK_NONE);
    EXPECT_LT(measured.minimum.cx, measured.preferred.cx) << "captions may be cut off, tabs never";
    for (const int width : {measured.preferred.cx, measured.minimum.cx}) {
        Arrange({width, 100});
        // Without this, the second round would start with the last page still active from the
        // first one and would pass even if the click missed.
        host->ActivateTab(0);
        // The point is 5 pixels from the right edge, where the ninth tab must be. If tabs were
        // pushed out or left a gap at the end, another page or none would be chosen.
        Display().Click(Where(L"host").TopLeft() + CPoint(width - 5, 10));
        Display().Run();
        EXPECT_EQ(host->FindViewContainer(WCmnUI_Guid(host->GetActiveId()))->GetTemplateGuid(), L"8")
            << width;
    }
    // Starts from page 8: Ctrl+Page Up goes to 7, Ctrl+Page Down back to 8, and the next one wraps
    // around to page 0.
    for (const auto& [key, shown] : {std::pair(VK_PRIOR, L"7"), {VK_NEXT, L"8"}, {VK_NEXT, L"0"}}) {
        Display().Key(key, {VK_CONTROL});
        Display().Run();
        EXPECT_EQ(host->FindViewContainer(WCmnUI_Guid(host->GetActiveId()))->GetTemplateGuid(), shown);
    }
}

TEST_F(DockingTest, TabsUseTheRoomOfTheHiddenListButton) {
    class NewDS : public DataSource<NewDS> {
    public:
        void FillDataSourceMap() { RegisterMethod<&NewDS::Add>(L"Add"); }
        // Does nothing, because the test only needs an event that can be bound.
        void Add() {}
    };
    context.AddDataSource(NewDS::CreateDataSourceInstance(context.GetDataSourceProvider()));
    // The tabs are in a strip along the right edge of the window. This column of pixels runs
    // through them without touching text, so equal colors at two heights mean the same tab or
    // background.
    const auto colorAt = [&](int y) { return Display().GetPixel({783, y}); };  // beside the captions
    for (const wchar_t* const adds :
         {L"guid='host'", L"guid='adding' onAddButton='*Bind(DataSource=NewDS;Path=Add)'"}) {
        Load(Str::Format(
                 L"<dockHost orientation='horizontal' categories='host+view+docker'>"
                 L"<viewHost category='view+docker' tabString='1' titleBar='1' dock='fill' %s>"
                 L"<dockerData guid='a' caption='Page'><item guidRef='50x20 red' dock='top'/></dockerData>"
                 L"<dockerData guid='b' caption='A page with a name too long for its tab'>"
                 L"<item guidRef='50x20 red' dock='top'/></dockerData></viewHost></dockHost>",
                 adds),
             {800, 300});
        EXPECT_EQ(colorAt(268), colorAt(150)) << "the second tab ends above the Add button";
        // Without a bound event the second tab also covers the place of the button, so the color
        // at 290 is still that of the tab. Only the second host, named "adding", may differ there.
        EXPECT_EQ(colorAt(290) != colorAt(150), Find<WViewHost>(L"adding") != nullptr)
            << "the Add button is shown only if its event is bound";
    }

    bool hasText = false;
    // The host from the last round is still loaded. Looks for any pixel that differs from the tab
    // color near the end of the second tab, where only the long caption can have drawn it.
    for (int y = 268; y < 275; ++y)
        for (int x = 786; x < 794; ++x) hasText |= Display().GetPixel({x, y}) != colorAt(150);
    EXPECT_TRUE(hasText) << "the caption also uses the place of the hidden close button";
}

TEST_F(DockingTest, TabsKeepTheirLengthWhenAnotherIsChosen) {
    Load(
        L"<dockHost orientation='horizontal' categories='any'>"
        L"<viewHost guid='documents' category='view+document' tabString='1' dock='fill'>"
        L"<viewTemplate guid='a' caption='A drawing whose long name has room'><item guidRef='50x20 red' "
        L"dock='top'/></viewTemplate><viewTemplate guid='b' caption='Short'><item guidRef='50x20 red' "
        L"dock='top'/></viewTemplate></viewHost></dockHost>",
        {800, 300});
    auto* host = Find<WViewHost>(L"documents");
    ASSERT_TRUE(host);
    // The same point must belong to the long tab whether it is active or not. If that tab became
    // shorter when "b" is chosen, the click at 220 would miss it in the second round.
    for (const int chosen : {0, 1}) {
        host->ActivateTab(chosen);
        Display().Click(Where(L"documents").TopLeft() + CPoint(220, 10));
        Display().Run();
        EXPECT_EQ(host->FindViewContainer(WCmnUI_Guid(host->GetActiveId()))->GetTemplateGuid(), L"a")
            << chosen;
    }
}

TEST_F(DockingTest, SourceRemembersTheActivePage) {
    // Stores the name of the active page on behalf of the hosts. It outlives each of them, so it
    // is the only link between the hosts that the test opens one after another.
    class PageDS : public DataSource<PageDS> {
    public:
        void FillDataSourceMap() {
            RegisterStringProperty<&PageDS::Get, &PageDS::Set>(L"Page");
            RegisterMethod<&PageDS::Add>(L"Add");
        }
        void Add() {}
        Str Get() const { return page; }
        void Set(Str value) { page = value; }
        Str page;
    };
    context.AddDataSource(PageDS::CreateDataSourceInstance(context.GetDataSourceProvider()));
    // Loads a new host each time, under another guid but bound to the same source. Callers must
    // use the returned pointer, since the host from the previous call has been replaced.
    const auto open = [&](const wchar_t* guid, const wchar_t* category = L"view+tab") {
        Load(Str::Format(
            L"<dockHost orientation='horizontal' categories='any'><viewHost guid='%s' category='%s' "
            L"dock='fill' onAddButton='*Bind(DataSource=PageDS;Path=Add)' "
            L"activePage='*Bind(DataSource=PageDS;Path=Page;BindType=TwoWay;UpdateType=OnCommit)'>"
            L"<viewTemplate guid='first'><item guidRef='50x20 red' dock='top'/></viewTemplate>"
            L"<viewTemplate guid='second'><item guidRef='90x20 red' dock='top'/></viewTemplate>"
            L"</viewHost></dockHost>",
            Str(guid), Str(category)));
        UpdateAndArrange();
        return Find<WViewHost>(guid);
    };
    WViewHost* host = open(L"before");
    Str second;
    host->GetViewContainerAt(1)->GetAbstractDockItem()->GetGuid(second);
    // A click on a tab writes the page to the source. The next host has new pages, so the stored
    // value must still lead to the page made from the same template.
    host->OnTabClicked(second);
    host = open(L"after");
    EXPECT_EQ(host->FindViewContainer(WCmnUI_Guid(host->GetActiveId()))->GetTemplateGuid(), L"second");
    host->ActivateNeighbor(-1);  // by the keyboard
    host = open(L"last");
    EXPECT_EQ(host->FindViewContainer(WCmnUI_Guid(host->GetActiveId()))->GetTemplateGuid(), L"first");

    host = open(L"documents", L"view+document");
    // The source still names the first page. The first step goes to the second page, and the other
    // step must neither wrap around nor leave the host without an active page.
    for (int i = 0; i < 2; ++i) host->ActivateNeighbor(1);
    EXPECT_EQ(host->FindViewContainer(WCmnUI_Guid(host->GetActiveId()))->GetTemplateGuid(), L"second")
        << "the next tab is the New tab, which has no page";
}

TEST_F(DockingTest, DropsOnAPageReachTheDataSourceOfTheHost) {
    // The events of the host are bound as two-way properties, so each event arrives as a call of
    // the setter with the drop data. The getter has nothing to offer and returns an empty pointer.
    class DropsDS : public DataSource<DropsDS> {
    public:
        void FillDataSourceMap() {
            RegisterReadWriteProperty<&DropsDS::Get, &DropsDS::OnDragOver>(L"Over");
            RegisterReadWriteProperty<&DropsDS::Get, &DropsDS::OnDrop>(L"Drop");
        }
        Framework::DropDataPtr Get() { return {}; }
        // The answer goes back through the shared object: the caller reads the effect that is set
        // here.
        void OnDragOver(const Framework::DropDataPtr& drop) { drop->effect = DROPEFFECT_COPY; }
        void OnDrop(const Framework::DropDataPtr& drop) { droppedEffect = drop->effect; }
        uint32_t droppedEffect = DROPEFFECT_NONE;
    };
    auto* source = DropsDS::CreateDataSourceInstance(context.GetDataSourceProvider());
    context.AddDataSource(source);
    Load(
        L"<dockHost orientation='horizontal' categories='any'>"
        L"<viewHost guid='documents' category='view+document' dock='fill' "
        L"onDragOver='*Bind(DataSource=DropsDS;Path=Over;BindType=TwoWay;UpdateType=OnCommit)' "
        L"onDrop='*Bind(DataSource=DropsDS;Path=Drop;BindType=TwoWay;UpdateType=OnCommit)'>"
        L"<viewTemplate><item guidRef='50x20 red' dock='top'/></viewTemplate></viewHost></dockHost>");
    auto* page = dynamic_cast<WViewContainer*>(Find<WViewHost>(L"documents")->GetViewContainerAt(0));
    ASSERT_TRUE(page);
    // This point is in page coordinates. The page must convert the point to host coordinates. Otherwise the
    // host would take it for a point on the tabs, where nothing can be dropped.
    const CPoint top(60, 5);
    // The request starts at the page, goes to the host and from there to the bound source. Only
    // the source sets the copy effect, so this result proves that the whole way was taken.
    EXPECT_EQ(page->_GetDropEffect(page, {}, 0, top), static_cast<unsigned long>(DROPEFFECT_COPY));
    EXPECT_TRUE(page->DragEnd({}, DROPEFFECT_COPY, top));
    EXPECT_EQ(source->droppedEffect, static_cast<uint32_t>(DROPEFFECT_COPY));
}

// The sizes are stored, so that panels also keep them after a restart.
TEST_F(DockingTest, CollapsedPanelsExpandToTheirFormerSize) {
    Load(
        L"<container><dockHost guid='row' orientation='horizontal' categories='host+view+docker' dock='fill'>"
        L"<container guid='drawing' dock='fill' maxItemWidth='1000' maxItemHeight='1000'>"
        L"<item guidRef='10x10 y' dock='top'/></container>"
        L"<dockHost guid='column' orientation='vertical' categories='host+view+docker' dock='right' "
        L"dockHost.size='(400,300)'>"
        L"<viewHost guid='upper' category='view+docker' dock='top' userCollapsed='true' "
        L"dockHost.size='(400,100)'><dockerData guid='p'><item guidRef='50x20 p' dock='top'/></dockerData>"
        L"</viewHost>"
        L"<viewHost guid='lower' category='view+docker' dock='fill' userCollapsed='true'>"
        L"<dockerData guid='q'><item guidRef='50x20 q' dock='top'/></dockerData></viewHost>"
        L"</dockHost></dockHost></container>",
        {800, 300});
    // Both panels in the column are collapsed, so the column shrinks from its stored 400 to the 20
    // pixels of a tab strip. The stored sizes checked below must not follow, or there would be
    // nothing to expand to.
    EXPECT_EQ(Where(L"column"), CRect(780, 0, 800, 300));
    EXPECT_EQ(Where(L"lower").bottom, 300) << "the tabs run along the whole column";
    EXPECT_EQ(Find<WDockHost>(L"row")->GetStoredChildSize(L"column"), CSize(400, 300));
    EXPECT_EQ(Find<WDockHost>(L"column")->GetStoredChildSize(L"upper"), CSize(400, 100));
    // Squeezes the column to less than half its height and then restores it. The sizes checked
    // after expanding must not have suffered from this.
    Arrange({800, 120});
    EXPECT_GE(Where(L"lower").Height(), 50) << "its tab can still be pressed";
    Arrange({800, 300});
    Find<WViewHost>(L"lower")->ToggleCollapsed();
    UpdateAndArrange();
    // One panel was expanded, and the column is back at its stored width: 800 - 400 = 400. The
    // other panel also has its stored height of 100 again.
    EXPECT_EQ(Where(L"column"), CRect(400, 0, 800, 300));
    EXPECT_EQ(Where(L"upper").Height(), 100);
    IElement* column = root->FindElement(L"column", false, false);
    // Hides and shows the column with no update in between, so the sizes must survive both calls
    // and not depend on a layout of the hidden state.
    column->Hide();
    column->Show();
    UpdateAndArrange();
    EXPECT_EQ(Where(L"upper"), CRect(400, 0, 800, 100)) << "closed and opened again";
}

// Tests two collapsed columns beside each other that are docked to the same side.
TEST_F(DockingTest, CollapsedColumnsReachTheEdge) {
    for (const Str dock : {L"left", L"right"}) {
        SCOPED_TRACE(dock.ToStdString());
        const auto column = [&](const wchar_t* guid) {
            return Str::Format(
                L"<viewHost guid='%s' category='view+docker' dock='%s' userCollapsed='true'>"
                L"<dockerData guid='in %s'><item guidRef='50x20 %s' dock='top'/></dockerData></viewHost>",
                Str(guid), dock, Str(guid), Str(guid));
        };
        Load(Str::Format(L"<container><dockHost guid='columns %s' orientation='horizontal' "
                         L"categories='host+view+docker' dock='right'>%s%s</dockHost></container>",
                         dock, column(L"a"), column(L"b")),
             {800, 300});
        UpdateAndArrange();
        // Each collapsed column is 20 wide and the gap is 5, so the host needs 45 and starts at
        // 755. The result must be the same for both sides, with no room left at the window edge.
        EXPECT_EQ(Where(L"a"), CRect(755, 0, 775, 300));
        EXPECT_EQ(Where(L"b"), CRect(780, 0, 800, 300));
    }
}

TEST_F(DockingTest, DraggingTheGapExpandsACollapsedPanel) {
    Load(
        L"<dockHost orientation='horizontal' categories='host+view+docker'>"
        L"<container guid='drawing' dock='fill' maxItemWidth='1000'><item guidRef='10x10 y' dock='top'/>"
        L"</container><viewHost guid='panel' category='view+docker' dock='right' userCollapsed='true'>"
        L"<dockerData guid='p'><item guidRef='50x20 p' dock='top'/></dockerData></viewHost></dockHost>",
        {800, 300});
    UpdateAndArrange();
    const int edge = Where(L"panel").left;
    ASSERT_EQ(edge, 780);
    // The press is 2 pixels left of the panel, within the gap. That distance must be kept during
    // the drag, so the last pointer position of 478 puts the edge of the panel at 480.
    Display().MovePointer({edge - 2, 100});
    Display().PressButton();
    for (const int x : {edge - 20, edge - 300, edge - 302}) {
        Display().MovePointer({x, 100});
        // The panel expands in the middle of the drag. Updating after each move makes sure that
        // the drag goes on across the new layout.
        UpdateAndArrange();
    }
    Display().ReleaseButton();
    UpdateAndArrange();
    EXPECT_EQ(Where(L"panel").left, edge - 300);
}

TEST_F(DockingTest, HostRecreatesItsPages) {
    Load(
        L"<container><dockHost orientation='horizontal' categories='host+view+docker' dock='fill'>"
        L"<viewHost guid='panel' category='view+docker' dock='right'>"
        L"<dockerData guid='a'><item guidRef='50x20 red' dock='top'/></dockerData>"
        L"<dockerData guid='b'><item guidRef='50x20 blue' dock='top'/></dockerData>"
        L"</viewHost></dockHost></container>");
    UpdateAndArrange();
    auto* host = Find<WViewHost>(L"panel");
    host->ActivateTab(1);
    UpdateAndArrange();
    const Str active = host->GetActiveId();
    const CRect blue = Where(L"50x20 blue");
    host->RecreateItems();
    UpdateAndArrange();
    // Only the pages are made anew, and the host object stays. This has to be an ASSERT, because
    // the checks below use the old pointer.
    ASSERT_EQ(Find<WViewHost>(L"panel"), host);
    EXPECT_EQ(host->ViewCount(), 2);
    EXPECT_EQ(host->GetActiveId(), active);
    EXPECT_EQ(Where(L"50x20 blue"), blue);
}

TEST_F(DockingTest, CancelledDragRestoresThePanelSize) {
    // The open panel starts at 400 wide and the collapsed one as a strip. Both must end at the
    // stored 400: a cancelled drag drops the dragged width, but the collapsed panel stays
    // expanded.
    for (const Str collapsed : {L"false", L"true"}) {
        Load(Str::Format(
                 L"<container><dockHost guid='row %s' orientation='horizontal' categories='host+view+docker' "
                 L"dock='fill'><container guid='drawing' dock='fill' maxItemWidth='1000'><item guidRef='9x9 "
                 L"y'/></container>"
                 L"<viewHost guid='panel' category='view+docker' dock='right' userCollapsed='%s' "
                 L"dockHost.size='(400,300)'><dockerData guid='p'><item guidRef='50x20 p' dock='top'/>"
                 L"</dockerData></viewHost></dockHost></container>",
                 collapsed, collapsed),
             {800, 300});
        UpdateAndArrange();
        Display().MovePointer({Where(L"panel").left - 2, 100});
        Display().PressButton();
        for (const int x : {370, 350}) {
            Display().MovePointer({x, 100});
            UpdateAndArrange();
        }
        ::ReleaseCapture();
        UpdateAndArrange();
        // The button is released only after the capture was lost and the panel restored. The
        // release must not apply the dragged width after all.
        Display().ReleaseButton();
        UpdateAndArrange();
        EXPECT_EQ(Where(L"panel").Width(), 400) << "collapsed: " << collapsed.ToStdString();
    }
}

// The order is updated when Ctrl is released, not while the user steps through the documents.
TEST_F(DockingTest, CtrlTabFollowsTheOrderOfVisits) {
    // Writes down which documents the switcher wants to show. It does not report them back as
    // activated, so any change in the order comes from the switcher itself or from the test.
    class Recorder : public WUserInterfaceMgr {
    public:
        using WUserInterfaceMgr::WUserInterfaceMgr;
        void ActivateView(const WCmnUI_Guid& view, IDataContext*) override { shown += view.GetString(); }
        Str shown;
    } recorder(&manager);
    manager.userInterfaceMgr = &recorder;
    // The switcher is given no manager, so it has to find one through the framework. Both settings
    // are undone at the end, because `recorder` is local to this test.
    SetFrameworkManagerForTests(&manager);
    DocumentTabSwitcher switcher;
    // The repeated document moves behind "B", which makes the order B, a, C with the current
    // document at the end. The docker view noted next is not a document and must not be added.
    for (const wchar_t* id : {L"A", L"B", L"a", L"C"})
        switcher.NoteActivated(L"view+document", id);  // "A" and "a" are the same document
    switcher.NoteActivated(L"view+docker", L"D");

    // Stands in for the main window. It has the focus, so the keys go to it, and it offers each
    // message to the switcher before it is dispatched. It is declared after the switcher and the
    // recorder and so is destroyed before them, as it only refers to both.
    class Keys : public CWnd {
    public:
        Keys(DocumentTabSwitcher& switcher, Str& log) : switcher(switcher), log(log) {
            CreateEx(0, AfxRegisterWndClass(0), nullptr, WS_POPUP | WS_VISIBLE, CRect(0, 0, 9, 9), nullptr,
                     0);
            SetFocus();
        }
        BOOL PreTranslateMessage(MSG* message) override { return switcher.HandleKey(*message); }
        LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override {
            if (message == WM_FINISHINPUT) log += L"+";
            return CWnd::WindowProc(message, wParam, lParam);
        }
        DocumentTabSwitcher& switcher;
        Str& log;
    } keys(switcher, recorder.shown);
    Display().PressKey(VK_CONTROL);
    Display().Key(VK_TAB);
    Display().Key(VK_TAB);
    Display().Run();
    // Starting from C at the end, two steps go back through "a" to "B". The order itself stays
    // unchanged until Ctrl is released, otherwise the second Tab would return to C.
    EXPECT_EQ(recorder.shown, L"aB");
    EXPECT_EQ(switcher.GetOrder().back(), L"C");
    Display().ReleaseKey(VK_CONTROL);
    Display().Run();
    EXPECT_EQ(switcher.GetOrder().back(), L"B");

    // Documents that are opened or closed before Ctrl is released
    using Order = std::vector<Str>;
    Display().PressKey(VK_CONTROL);
    Display().Key(VK_TAB);
    Display().Run();
    switcher.NoteActivated(L"view+document", L"New");
    Display().ReleaseKey(VK_CONTROL);
    Display().Run();
    // The order was a, C, B, so Tab led to C. On release C moves to the end first, and the
    // document that was opened meanwhile goes behind it as the latest one.
    EXPECT_EQ(switcher.GetOrder(), (Order{L"a", L"B", L"C", L"New"}));
    Display().PressKey(VK_CONTROL);
    Display().Key(VK_TAB);
    Display().Run();
    switcher.Remove(L"C");
    switcher.NoteActivated(L"view+document", L"a");  // the neighbor of the closed document
    Display().ReleaseKey(VK_CONTROL);
    Display().Run();
    // Tab led to C again, which was then closed. The release must not bring it back, and the
    // document activated in its place ends up last.
    EXPECT_EQ(switcher.GetOrder(), (Order{L"B", L"New", L"a"}));
    recorder.shown = {};

    keys.SetCapture();  // as a slider does while its thumb is dragged
    Display().PressKey(VK_CONTROL);
    Display().Key(VK_TAB);
    Display().Run();
    // Tab leads from "a" to "New". The plus sign comes first, so the window with the capture got
    // WM_FINISHINPUT before the other document was shown.
    EXPECT_EQ(recorder.shown, L"+New") << "the value is written before the document changes";
    for (const wchar_t* id : {L"A", L"b", L"New"}) switcher.Remove(id);  // closed before Ctrl is released
    Display().ReleaseKey(VK_CONTROL);
    Display().Run();
    // The ids were removed in another case than they were noted, and the chosen document is among
    // them. Releasing Ctrl must not add it again.
    EXPECT_TRUE(switcher.GetOrder().empty());
    SetFrameworkManagerForTests(nullptr);
    manager.userInterfaceMgr = nullptr;
}

TEST_F(DockingTest, PageScrollsToItsEnd) {
    Load(
        L"<container><viewHost category='view+tab' tabString='1' dock='fill'><viewTemplate guid='page' "
        L"category='tab' vertScrollable='true'><item guidRef='50x900 red' dock='top'/></viewTemplate>"
        L"</viewHost></container>");
    // The page is made from a template, so the test reaches its window from the item inside: up to
    // the parent element, and from there to the composite item that scrolls.
    IElement* const element = root->FindElement(L"50x900 red", false, false)->GetParent()->GetElement();
    auto* const page = dynamic_cast<WCompositeItem*>(static_cast<WContainer*>(element)->GetCompositeItem());
    // The high word is the wheel distance, and negative values scroll down. At 120 per notch this
    // is about 83 notches, meant to go far past the end of an item 900 high, so the page must stop
    // by itself.
    page->SendMessage(WM_MOUSEWHEEL, MAKEWPARAM(0, -9999));
    Arrange({400, 300});
    CRect shown;
    page->GetWindowRect(&shown);
    EXPECT_LT(Where(L"50x900 red").bottom, shown.bottom) << "the page also shows the margin below the item";
}

// Closed panels keep their places in the column, but the index for DockItem counts only the visible panels.
TEST_F(DockingTest, DockingPositionsIgnoreClosedPanels) {
    const auto panel = [](const wchar_t* guid, bool isShown, const wchar_t* dock) {
        return Str::Format(
            L"<viewHost guid='%s' category='view+docker' dock='%s' userVisibility='%s'>"
            L"<dockerData guid='page %s'><item guidRef='50x20 %s' dock='top'/></dockerData></viewHost>",
            Str(guid), Str(dock), Str(isShown ? L"true" : L"false"), Str(guid), Str(guid));
    };
    Load(Str(L"<container><dockHost guid='outer' orientation='horizontal' categories='host+view+docker' "
             L"dock='fill'>"
             L"<container guid='drawing' dock='fill' maxItemWidth='1000' maxItemHeight='1000'>"
             L"<item guidRef='9x9 y' dock='top'/></container>"
             L"<dockHost guid='column' orientation='vertical' categories='host+view+docker' dock='right'>") +
             panel(L"a", false, L"top") + panel(L"b", false, L"top") + panel(L"c", true, L"top") +
             panel(L"d", true, L"top") + panel(L"e", true, L"fill") + L"</dockHost>" +
             panel(L"f", true, L"right") + L"</dockHost></container>",
         {800, 600});
    // Runs twice, so that whatever the first arrangement posts or invalidates is also handled
    // before the rectangles are read.
    const auto updateAndArrange = [&] {
        for (int pass = 0; pass < 2; ++pass) {
            Display().Run();
            root->Update();
            Arrange({800, 600});
        }
    };
    updateAndArrange();
    auto* column = Find<WDockHost>(L"column");
    ASSERT_TRUE(column);
    // Index 1 means behind "c", the first visible panel. If the closed panels "a" and "b" were
    // counted, "f" would land between them and appear above "c".
    EXPECT_TRUE(column->DockItem(1, L"top", Find<WViewHost>(L"f"), 0));
    updateAndArrange();
    EXPECT_EQ(Where(L"f").top, Where(L"c").bottom + 5);
    EXPECT_EQ(Where(L"d").top, Where(L"f").bottom + 5);
    // The visible order is c, f, d, e, and the moved panel still counts: index 3 is the place
    // before "e". The result is f, d, c, e.
    EXPECT_TRUE(column->DockItem(3, L"top", Find<WViewHost>(L"c"), 0));
    updateAndArrange();
    EXPECT_EQ(Where(L"d").top, Where(L"f").bottom + 5);
    EXPECT_EQ(Where(L"c").top, Where(L"d").bottom + 5);

    const CSize size = Where(L"e").Size();
    EXPECT_TRUE(column->DockItem(0, L"top", Find<WViewHost>(L"e"), 0));
    updateAndArrange();
    // The panel filled the rest of the column before and is now docked at the top, so it needs a
    // height of its own. The expected one is the smaller side of its former rectangle.
    EXPECT_EQ(Where(L"e").Height(), std::min(size.cx, size.cy))
        << "the panel is not reduced to its minimum height";
}

TEST_F(DockingTest, ColumnExpandsAsAWholeAndClosesWithItsLastPanel) {
    const auto panel = [](const wchar_t* guid, const wchar_t* isCollapsed) {
        return Str::Format(
            L"<viewHost guid='%s' category='view+docker' dock='top' userCollapsed='%s'>"
            L"<dockerData guid='page %s'><item guidRef='50x20 %s' dock='top'/></dockerData></viewHost>",
            Str(guid), Str(isCollapsed), Str(guid), Str(guid));
    };
    Load(
        Str(L"<container><dockHost guid='row' orientation='horizontal' categories='host+view+docker,toolbar' "
            L"dock='fill'>") +
            panel(L"a", L"false") +
            L"<container guid='drawing' dock='fill' maxItemWidth='1000'><item guidRef='9x9 y' dock='top'/>"
            L"</container>"
            L"<dockHost guid='column' orientation='vertical' categories='host+view+docker' dock='right'>" +
            panel(L"b", L"true") + panel(L"c", L"true") + L"</dockHost></dockHost></container>",
        {1000, 600});
    const auto updateAndArrange = [&] {
        for (int pass = 0; pass < 2; ++pass) {
            Display().Run();
            root->Update();
            Arrange({1000, 600});
        }
    };
    updateAndArrange();
    EXPECT_EQ(Where(L"column").Width(), 20);
    // An open panel joins two collapsed ones. The column cannot be open and collapsed at once, so
    // all three must be expanded afterwards.
    Find<WDockHost>(L"column")->DockItem(0, L"top", Find<WViewHost>(L"a"), 0);
    updateAndArrange();
    EXPECT_GT(Where(L"column").Width(), 100);
    for (const wchar_t* guid : {L"a", L"b", L"c"}) {
        EXPECT_FALSE(Find<WViewHost>(guid)->IsCollapsed());
        // Takes the panels out of the column one by one, each to the left end of the row. The last
        // one leaves the column empty, and neither the column nor its gap may keep any room at the
        // right.
        Find<WDockHost>(L"row")->DockItem(0, L"left", Find<WViewHost>(guid), 0);
    }
    updateAndArrange();
    EXPECT_EQ(Where(L"drawing").right, 1000);
}

// Open panels fill the column while others are closed, and shrink again when these are shown.
TEST_F(DockingTest, ClosedPanelsReopenWithTheirFormerLength) {
    const auto panel = [](const wchar_t* guid, const wchar_t* dock) {
        return Str::Format(
            L"<viewHost guid='%s' category='view+docker' dock='%s'>"
            L"<dockerData guid='page %s'><item guidRef='50x20 %s' dock='top'/></dockerData></viewHost>",
            Str(guid), Str(dock), Str(guid), Str(guid));
    };
    constexpr const wchar_t* panels[] = {L"a", L"b", L"c"};
    // Covers the filling panel at the end, at the start and in the middle, and a column where none
    // fills. In the first case the heights are 110, 70 and the remaining 300 - 180 - 2 * 5 = 110.
    for (const auto& docks : {std::array{L"top", L"top", L"fill"},
                              {L"fill", L"bottom", L"bottom"},
                              {L"top", L"fill", L"bottom"},
                              {L"top", L"top", L"top"}}) {
        Str column = L"<dockHost guid='column' orientation='vertical' categories='host+view+docker'>";
        for (size_t i = 0; i < std::size(panels); ++i) column += panel(panels[i], docks[i]);
        Load(column + L"</dockHost>", {800, 300});
        Find<WDockHost>(L"column")->SetStoredChildSize(L"a", {0, 110}, true);
        Find<WDockHost>(L"column")->SetStoredChildSize(L"b", {0, 70}, true);
        const auto places = [&] {
            UpdateAndArrange();
            UpdateAndArrange();
            return std::array{Where(L"a"), Where(L"b"), Where(L"c")};
        };
        const auto before = places();
        // Closes single panels and pairs. The pairs include the last two in reverse order and the
        // two outer ones, so a panel may lose its neighbors on either side before it is shown
        // again.
        for (const auto& closed : {std::vector{0}, {1}, {2}, {2, 1}, {0, 2}}) {
            for (const int each : closed) {
                root->FindElement(panels[each], false, false)->Hide();
                EXPECT_EQ(places()[each], CRect());
            }
            int height = 0;
            // Each open panel counts with its height and one gap of 5. There is one gap less than
            // there are open panels, so a filled column gives 300 + 5, however many are open.
            for (const CRect& place : places()) height += place.Height() + (place.Height() > 0) * 5;
            EXPECT_EQ(height, 305) << "the open panels fill the column";
            for (const int each : closed) root->FindElement(panels[each], false, false)->Show();
            EXPECT_EQ(places(), before) << TmsPlatform::ToUtf8(column.AsView()) << closed.front();
        }
    }
}
