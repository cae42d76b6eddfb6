/*
 * Simulates pointer, buttons and time on the headless desktop and checks how parts and windows
 * respond. A typical test creates a part on `host`, gives it a rectangle, adds it to the mixins of
 * `window`, and then moves or presses; running the display delivers the messages, which `MixinWnd`
 * hands to its mixins. The fixture's window outlives parts that are local to a test, so they are
 * taken off its list before the test ends. Other tests do without window messages and call the
 * handlers of a part or of the click mixin directly. The last ones cover timers and scrolling.
 */
#include "platform/glazier/things.h"
#include "platform/glazier/tests/support.h"
#include "platform/mfc/date-time.h"
#include "platform/tmsctl/tooltips.h"

using namespace Glazier;
using WindowButton = Glazier::Button<WHotTrackedLikeThing>;

namespace {

// Must equal the numbers of the messages that the windows are sent when the pointer enters and
// leaves; a change there has to be repeated here.
constexpr UINT pointerEntered = 0xB403, pointerLeft = 0xB404;

// Lets a test decide in a function whether a message is handled. A handled message is answered
// with 7, which the sender can tell from the 0 of an unhandled one.
struct CallbackMixin : IMixin {
    explicit CallbackMixin(std::function<bool(UINT)> act) : act(std::move(act)) {}
    std::function<bool(UINT)> act;
    LRESULT MixinWindowProc(UINT message, WPARAM, LPARAM, int& handled) override {
        handled = act(message);
        return handled ? 7 : 0;
    }
};

}  // namespace

class ThingsTest : public GlazierTest {
protected:
    ThingsTest() { window.CreatePopup({100, 100, 400, 300}); }
    // Takes coordinates relative to the window, whose corner is at (100, 100) on the screen:
    // `Move(16, 16)` puts the pointer at (116, 116). The messages have been delivered when it
    // returns.
    void Move(int x, int y) {
        display.MovePointer({100 + x, 100 + y});
        display.Run();
    }
    void Press() { display.PressButton(), display.Run(); }
    void Release() { display.ReleaseButton(), display.Run(); }

    MixinWnd window;
    // Refers to `window` and so must be declared after it, which also means it is destroyed first.
    CWndMixinHost host{&window};
};

TEST_F(ThingsTest, WindowsAreNotifiedWhenThePointerEntersAndLeaves) {
    MixinWnd child;
    ASSERT_TRUE(child.CreateChild(&window, {50, 50, 100, 100}));
    window.recordedMessages = child.recordedMessages = {pointerEntered, pointerLeft, WM_MOUSEMOVE};
    Move(10, 10);
    Move(20, 20);
    // The notice of entering comes before the first move, and the second move inside the window
    // brings no other.
    EXPECT_EQ(window.received, (std::vector<UINT>{pointerEntered, WM_MOUSEMOVE, WM_MOUSEMOVE}));
    Move(60, 60);
    EXPECT_EQ(window.received.back(), pointerLeft);
    // A message that a child passes to its parent does not count as a move of the pointer.
    window.received.clear();
    // The pointer is over the child at this time. If the window took this message for a real move,
    // it would report the pointer as entered, and `received` would hold more than the one message.
    window.SendMessage(WM_MOUSEMOVE, 0, MAKELPARAM(60, 60));
    Move(61, 61);
    EXPECT_EQ(window.received, std::vector<UINT>{WM_MOUSEMOVE});
    Move(500, 500);
    // The child sees the two moves to 60 and 61 between entering and leaving. The last move goes
    // outside both windows.
    EXPECT_EQ(child.received, (std::vector<UINT>{pointerEntered, WM_MOUSEMOVE, WM_MOUSEMOVE, pointerLeft}));
}

TEST_F(ThingsTest, MixinsMayDestroyTheirWindowAndRemoveEachOther) {
    auto doomed = std::make_unique<MixinWnd>();
    ASSERT_TRUE(doomed->CreateChild(&window, {0, 0, 10, 10}));
    int laterCalls = 0;
    // The comma makes the function return false after counting. Only WM_USER counts, as a window
    // can get other messages while it is created or destroyed.
    CallbackMixin second([&](UINT message) { return laterCalls += message == WM_USER, false; }),
        first([&](UINT message) {
            // Deletes the window while it is still passing this message to its mixins. The loop
            // over the mixins must notice that and stop without touching the list again, so
            // `second` is not called.
            if (message == WM_USER) doomed.reset();
            return false;
        });
    doomed->mixins.Add(&first);
    doomed->mixins.Add(&second);
    doomed->SendMessage(WM_USER);
    EXPECT_FALSE(doomed);
    EXPECT_EQ(laterCalls, 0);

    // Mixins do not get the message if they are disabled, or if an earlier mixin has removed them.
    CallbackMixin* toRemove = nullptr;
    // Yields false in either case, so the message goes on to the mixins after it.
    CallbackMixin removing(
        [&](UINT message) { return message == WM_USER && (window.mixins.Remove(toRemove), false); });
    CallbackMixin removed([&](UINT) { return ++laterCalls, true; }), disabled([&](UINT) { return true; }),
        answering([](UINT) { return true; });
    toRemove = &removed;
    disabled.SetMixinDisabled(true);
    for (IMixin* mixin : std::initializer_list<IMixin*>{&removing, &removed, &disabled, &answering})
        window.mixins.Add(mixin);
    // The list becomes shorter while it is being walked. The walk must pass over the removed mixin
    // and still reach those behind it, one of which answers with 7.
    EXPECT_EQ(window.SendMessage(WM_USER), 7);
    EXPECT_EQ(laterCalls, 0);
    // The mixins are local, but `window` belongs to the fixture and would otherwise keep pointers
    // to them.
    window.mixins.Clear();
}

TEST_F(ThingsTest, ButtonsClickOnlyWhenPressedAndReleasedInside) {
    int clicks = 0, doubles = 0, rights = 0, drags = 0;
    WindowButton button(&host,
                        WindowButton::Events{.onClick = [&] { ++clicks; },
                                             .onRightClick = [&] { ++rights; },
                                             .onDoubleClick = [&] { ++doubles; },
                                             .onDragStart = [&] { ++drags; }},
                        false, Style_GlyphButton, L"Text");
    window.mixins.Add(&button);
    Move(15, 15);
    Press(), Release();
    EXPECT_EQ(clicks, 0) << "without a rectangle nothing is hit";

    // The button can be hit only from now on. The pointer then moves by a pixel so that the button
    // gets a move message and becomes hot.
    button.ThingSetRect({10, 10, 40, 30});
    Move(16, 16);
    EXPECT_TRUE(button.ThingIsHot());
    // Waits beyond the double click time, so that the next press does not pair up with the
    // previous one. The same step separates the later cases.
    display.AdvanceTime(1000);
    Press(), Release();
    EXPECT_EQ(clicks, 1);
    Press(), Release();  // makes a double click with the previous click
    EXPECT_EQ(doubles, 1);
    EXPECT_EQ(clicks, 1);
    // Takes screen coordinates, unlike `Move`, so this is the point (16, 16) in the window. Button
    // 2 is the right one.
    display.Click({116, 116}, 2);
    display.Run();
    EXPECT_EQ(rights, 1);

    display.AdvanceTime(1000);
    // Leaving with the button held releases the look of the button but does not forget the press:
    // coming back before the release still clicks.
    Press(), Move(100, 100);
    EXPECT_FALSE(button.ThingIsHot() || button.ButtonIsPressed());
    Move(16, 16), Release();
    EXPECT_EQ(clicks, 2) << "the pointer has returned before the release";

    display.AdvanceTime(1000);
    Press(), Move(100, 100), Release();
    // The press happens at (100, 100), outside the button, so the release inside must not count as
    // a click.
    Press(), Move(16, 16), Release();
    EXPECT_EQ(clicks, 2) << "pressed elsewhere";

    display.AdvanceTime(1000);
    // Moving 8 pixels while staying inside starts a drag, which replaces the click. The total of
    // one drag also shows that the earlier moves out of the button did not start any.
    Press(), Move(24, 16), Release();
    EXPECT_EQ(drags, 1);
    EXPECT_EQ(clicks, 2);

    display.AdvanceTime(1000);
    button.ThingEnable(false);
    // The pointer is still inside at (24, 16), so only the disabled state prevents the click.
    Press(), Release();
    EXPECT_EQ(clicks, 2);
    window.mixins.Clear();
}

TEST_F(ThingsTest, ClicksMayDeleteTheButtonAndRepeatWhileItIsHeld) {
    std::unique_ptr<WindowButton> button;
    // The callback deletes the button that is calling it, and with it the callback itself. The
    // button must not use its members after the call. Removing it from the list comes first, or
    // the window would keep a pointer to a deleted part.
    button = std::make_unique<WindowButton>(
        &host, [&] { window.mixins.Remove(button.get()), button.reset(); }, false, Style_Button, L"");
    button->ThingSetRect({10, 10, 40, 30});
    window.mixins.Add(button.get());
    Move(16, 16), Press(), Release();
    EXPECT_FALSE(button);

    int lines = 0, pages = 0;
    WScrollButton scroll(
        &host, [&] { ++pages; }, [&] { ++lines; }, 0.6);
    scroll.ThingSetRect({10, 10, 40, 30});
    window.mixins.Add(&scroll);
    display.AdvanceTime(1000);
    // The pointer is already at (16, 16) from the first part, so another point is used to make a
    // real move over the new one. The first line scrolls on the press, not on the release.
    Move(17, 16), Press();
    EXPECT_EQ(lines, 1);
    // Runs a second of simulated time with the button held, during which the line callback
    // repeats.
    display.Run(1000);
    EXPECT_GT(lines, 5);
    const int before = lines;
    Move(100, 100);
    // The button is still held, but outside the part the repetition must pause.
    display.Run(1000);
    EXPECT_EQ(lines, before);
    EXPECT_EQ(pages, 0);
    window.mixins.Clear();
}

TEST_F(ThingsTest, HotButtonsProvideTheirTooltip) {
    WFontGlyphButton button(&host, {}, false, Style_GlyphButton, Glyph_Add, 0.7);
    button.ThingSetRect({10, 10, 40, 30});
    button.SetTooltip(L"Add or remove items");
    window.mixins.Add(&button);
    // Sends the query as the tooltip control would. The part writes its answer into `query`, which
    // is passed on from one request to the next.
    const auto ask = [&](ToolTipRequest request, ToolTipQuery& query) {
        return window.SendMessage(WM_TAMSOTOOLTIP, static_cast<WPARAM>(request),
                                  reinterpret_cast<LPARAM>(&query));
    };
    ToolTipQuery query{.point = {116, 116}};
    // The point in the query lies inside the button, but no move has made the button hot yet, so
    // it must refuse.
    EXPECT_FALSE(ask(ToolTipRequest::MayShow, query));
    Move(16, 16);
    EXPECT_TRUE(ask(ToolTipRequest::MayShow, query));
    EXPECT_TRUE(query.flags & 1);
    EXPECT_TRUE(ask(ToolTipRequest::Texts, query));
    EXPECT_STREQ(query.text.c_str(), L"Add or remove items");
    // The answer is in screen coordinates: the part's rectangle moved by the window's corner at
    // (100, 100).
    EXPECT_EQ(query.rect, CRect(110, 110, 140, 130));
    window.mixins.Clear();
}

TEST_F(ThingsTest, RemovedPartsGetNoMoreMessages) {
    DynamicMixins<int, WHotTrackedLikeThing, std::less<int>, IMixinHost*> headers(&host);
    // `Get` creates the part for a key that is new. Key 2 covers x from 40 to 60 and key 3 from 60
    // to 80, so the moves to 45 and 65 hit one after the other.
    for (const int key : {3, 1, 2}) headers.Get(key).ThingSetRect({key * 20, 0, key * 20 + 20, 20});
    window.mixins.Add(&headers);
    Move(45, 5);
    EXPECT_TRUE(headers.Find(2)->ThingIsHot());
    Move(65, 5);
    EXPECT_FALSE(headers.Find(2)->ThingIsHot());
    EXPECT_TRUE(headers.Find(3)->ThingIsHot());
    // Removes the part that is hot. The next move goes to the place it had, and must not be passed
    // to the deleted part. No value is compared after that; the move only has to go through.
    headers.Remove(3);
    EXPECT_EQ(headers.GetCount(), 2u);
    Move(66, 5);
    window.mixins.Clear();
}

TEST_F(ThingsTest, PanelsInClassicDialogsAreNotifiedOfANewDpi) {
    struct Panel : WLegacyPanelHelper {
        using WLegacyPanelHelper::WLegacyPanelHelper;
        int changes = 0;
        void OnScalingChanged() override { ++changes; }
    } panel(&window);
    window.mixins.Add(&panel);
    // A new size alone must not count as a change of scaling. The new dpi set below then has to be
    // reported exactly once.
    window.SetWindowPos(nullptr, 0, 0, 300, 300, SWP_NOMOVE | SWP_NOZORDER);
    EXPECT_EQ(panel.changes, 0);
    display.SetMonitors(
        {{.bounds = {0, 0, 1920, 1080}, .workArea = {0, 0, 1920, 1080}, .dpi = 144, .primary = true}});
    display.Run();
    EXPECT_EQ(panel.changes, 1);
    window.mixins.Clear();
}

// Parts on a platform element

TEST_F(ThingsTest, PartsOfElementsGetEventsFromTheirHost) {
    // A host without a window. It keeps the listeners that a part attaches and the areas it
    // invalidates, so the test can call the handlers itself and look at the effects.
    struct ElementHost : WindowMixinHost {
        std::map<TmsStringT<wchar_t>, EventListeners> listeners;
        std::vector<CRect> invalid;
        CWnd* GetMixinHostCWnd() override { return nullptr; }
        const IMetrics& MixinHostMetrics() override { return MetricsOneToOne(); }
        void AttachEventListeners(const Key& key, const EventListeners& handlers) override {
            listeners[key] = handlers;
        }
        void AttachEventListeners(const Key&, const CommonListeners&) override {}
        void DetachEventListeners(const Key& key, const EventListeners&) override { listeners.erase(key); }
        void DetachEventListeners(const Key&, const CommonListeners&) override {}
        void InvalidateThing(const CRect& area) override { invalid.push_back(area); }
    } elementHost;
    int clicks = 0;
    Framework::UI::EventResult result;
    {
        // Lives in a block of its own so that the check after the block can see whether its
        // destructor detached the listeners.
        Glazier::Button<WCrossPlatformThing> button(
            &elementHost, [&] { ++clicks; }, false, Style_RowButton, L"f99e3459-6c88-94a4-403a-99f9106b0e5d");
        button.ThingSetRect({10, 10, 30, 30});
        ASSERT_EQ(elementHost.listeners.size(), 1u);
        const auto handlers = elementHost.listeners.begin()->second;
        // Setting the rectangle may have invalidated areas already. Only those caused by the move
        // are of interest.
        elementHost.invalid.clear();
        handlers.onMouseMove({.x = 15, .y = 15}, result);
        EXPECT_FALSE(result.handled) << "other parts must see the pointer leave";
        EXPECT_EQ(elementHost.invalid, std::vector<CRect>{CRect(10, 10, 30, 30)});
        handlers.onButtonDown({.button = 1, .x = 15, .y = 15}, result);
        EXPECT_TRUE(result.handled);
        handlers.onButtonUp({.button = 1, .x = 15, .y = 15}, result);
        // This press is followed by leaving the element, so its release does not count, and the
        // single click is that of the first pair.
        handlers.onButtonDown({.button = 1, .x = 15, .y = 15}, result);
        handlers.onMouseLeave({}, result);
        handlers.onButtonUp({.button = 1, .x = 15, .y = 15}, result);
        EXPECT_EQ(clicks, 1);
    }
    EXPECT_TRUE(elementHost.listeners.empty());
}

TEST_F(ThingsTest, DistinguishesClicksLongPressesAndDrags) {
    // Records what the click mixin reports: the flags of a click, or 1 for the start of a drag.
    // `IsOnPressed` accepts a release less than 20 pixels to the right of the press.
    struct Owner : IMouseClickOwner {
        std::vector<unsigned> received;
        bool takesDrag = true;
        bool OnMouseClick(CPoint, unsigned flags) override { return received.push_back(flags), true; }
        void OnMouseDragStart(CPoint) override { received.push_back(1); }
        bool TakesMouseDrag() override { return takesDrag; }
        bool IsOnPressed(CPoint pressed, CPoint released) override { return released.x - pressed.x < 20; }
    };
    using Type = Framework::UI::IPlatformElement::MouseTypeEvent;
    // After the event at `x`, the test lets `waits` milliseconds pass before the next step.
    struct Step {
        Type type;
        int x = 0;
        int waits = 0;
    };
    // The waiting times below are chosen around this value, so it has to agree with the time the
    // click mixin works with.
    constexpr int doubleClickTime = 500;
    // A click reports 0x1100 and, unless a double click follows or the pointer leaves, later
    // 0x2100. Held for 600 ms, a press gives only 0x2100; held for 1000 ms, it gives 0x8100 and
    // nothing on release. The limit for a long press must lie between the two. Without dragging, a
    // release 12 pixels away still counts as a click, because 12 is less than 20, but one 30
    // pixels away reports nothing.
    const struct {
        const char* name;
        std::vector<Step> steps;
        std::vector<unsigned> received;
        bool takesDrag = true;
    } cases[] = {
        {"click", {{Type::Down}, {Type::Up, 0, doubleClickTime}}, {0x1100, 0x2100}},
        {"double click",
         {{Type::Down}, {Type::Up}, {Type::DoubleClick}, {Type::Up, 0, 2000}},
         {0x1100, 0x4100}},
        {"long press", {{Type::Down, 0, 2 * doubleClickTime}, {Type::Up, 0, 1000}}, {0x8100}},
        {"slow click", {{Type::Down, 0, doubleClickTime + 100}, {Type::Up, 0, 1000}}, {0x2100}},
        {"moved away after a click", {{Type::Down}, {Type::Up}, {Type::Move, 50, 1000}}, {0x1100, 0x2100}},
        {"left the element after a click", {{Type::Down}, {Type::Up}, {Type::Leave, 0, 1000}}, {0x1100}},
        {"drag",
         {{Type::Down}, {Type::Move, 3}, {Type::Move, 20}, {Type::Move, 40}, {Type::Up, 40, 1000}},
         {1}},
        {"moved a little while pressed",
         {{Type::Down}, {Type::Move, 12}, {Type::Up, 12, 1000}},
         {0x2100},
         false},
        {"released far from the press", {{Type::Down}, {Type::Move, 30}, {Type::Up, 30, 1000}}, {}, false},
        {"pressed elsewhere", {{Type::Up, 0, 1000}}, {}},
    };
    for (const auto& c : cases) {
        Owner owner;
        owner.takesDrag = c.takesDrag;
        WMouseClickMixin clicks(owner);
        for (const Step& step : c.steps) {
            Framework::UI::EventResult result;
            // Moving and leaving are not caused by a button, so they carry 0 instead of 1.
            const bool isButton = step.type != Type::Move && step.type != Type::Leave;
            clicks.MouseMixinHandle({.button = isButton ? 1u : 0u, .x = step.x}, result, step.type);
            display.Run(static_cast<uint64_t>(step.waits));
        }
        EXPECT_EQ(owner.received, c.received) << c.name;
    }
}

TEST_F(ThingsTest, TimersRestartAndMayBeDeletedInTheirTick) {
    // Deletes its own timer within the third tick, so the timer must not use its members after
    // calling the delegate.
    struct Ticker {
        std::unique_ptr<WTimer> timer = std::make_unique<WTimer>();
        int ticks = 0, last = 3;
        void Tick() {
            if (++ticks == last) timer.reset();
        }
    } ticker;
    ticker.timer->Subscribe(TmsUtils::MakeDelegate<&Ticker::Tick>(&ticker));
    ticker.timer->Start(100);
    display.Run(50);
    // 110 ms pass after the first start, but only 60 after this one, so no tick is due yet.
    ticker.timer->Start(100);  // restarts the timer
    display.Run(60);
    EXPECT_EQ(ticker.ticks, 0);
    // A second would be enough for about ten ticks. The count stays at 3 because the timer is
    // gone.
    display.Run(1000);
    EXPECT_EQ(ticker.ticks, 3);

    // Continues the count of the same ticker. It is already past `last`, so `Tick` does not reset
    // the other timer again.
    WTimer idle(TmsUtils::MakeDelegate<&Ticker::Tick>(&ticker));
    idle.Start(0);
    display.Run();
    EXPECT_GE(ticker.ticks, 4);
    // While timers are shut down, starting one has no effect; 100 ms would otherwise bring several
    // ticks. The state is global, so it must be switched back at the end for later tests.
    WTimer::GlobalTimerShutdownTime();
    const int before = ticker.ticks;
    idle.Start(10);
    display.Run(100);
    EXPECT_EQ(ticker.ticks, before);
    WTimer::GlobalTimerStartTime();
}

// Scrolling

class ScrollingWnd : public MixinWnd, public WScrollMixin {
public:
    // `MixinWnd` must stay the first base class: it is then constructed before the scroll mixin,
    // which needs a reference to it, and its list exists when the object adds itself.
    ScrollingWnd() : WScrollMixin(static_cast<CWnd&>(*this)) { mixins.Add(this); }
    int changes = 0;

protected:
    void OnScrollChanged() override { ++changes; }
};

TEST_F(ThingsTest, ContentsScrollNoFurtherThanNecessary) {
    ScrollingWnd view;
    ASSERT_TRUE(view.CreateChild(&window, {0, 0, 100, 100}));
    view.ScrollSetUseScrollbars(false);
    view.ScrollSetLineSize({20, 20});
    view.ScrollSetSnapping({20, 20});
    view.ScrollSetMargins({0, 10, 0, 10});
    view.ScrollSetVirtualSize({0, 400});
    // The margins of 10 above and below reduce the height of 100 to 80. The following positions
    // depend on it.
    EXPECT_EQ(view.ScrollGetViewSize(), CSize(100, 80));

    // The cases build on each other, since each starts where the last one ended. The second needs
    // 110 - 80 = 30, which snapping to 20 raises to 40. The third area already lies within 40 to
    // 120, so nothing moves. The fourth scrolls back to 20, and the last one needs 400 - 80 = 320.
    const struct {
        CRect shown;
        int position;
    } cases[] = {{{0, 0, 10, 80}, 0},
                 {{0, 90, 10, 110}, 40},
                 {{0, 50, 10, 60}, 40},
                 {{0, 20, 10, 40}, 20},
                 {{0, 380, 10, 400}, 320}};
    for (const auto& c : cases) {
        view.ScrollEnsureVisible(c.shown);
        EXPECT_EQ(view.ScrollGetPosition(), CPoint(0, c.position)) << c.shown.top;
    }
    EXPECT_TRUE(view.ScrollIsAtBottom());
    view.ScrollLineRight();
    EXPECT_EQ(view.ScrollGetPosition(), CPoint(0, 320)) << "no scrolling on that axis";

    Move(50, 50);
    view.SetFocus();
    const int changes = view.changes;
    display.TurnWheel(1);
    display.Run();
    // One notch of the wheel scrolls three lines of 20, from 320 to 260, and reports a single
    // change.
    EXPECT_EQ(view.ScrollGetPosition(), CPoint(0, 260));
    EXPECT_EQ(view.changes, changes + 1);
    view.ScrollSetVirtualSize({0, 100});
    // Contents of 100 in a view of 80 leave a range of 20, so the old position 260 has to be
    // reduced.
    EXPECT_EQ(view.ScrollGetPosition(), CPoint(0, 20)) << "the range has become shorter";

    view.ScrollSetVirtualSize({0, 400});
    view.ScrollSetUseScrollbars(true);
    EXPECT_TRUE(view.GetStyle() & WS_VSCROLL);
    EXPECT_LT(view.ScrollGetViewSize().cx, 100);
    view.SendMessage(WM_VSCROLL, SB_BOTTOM);
    EXPECT_TRUE(view.ScrollIsAtBottom());
    // The native scroll bar must show the same position that the mixin keeps.
    EXPECT_EQ(view.GetScrollPos(SB_VERT), view.ScrollGetPosition().y);

    // The last position is a multiple of the step, even if the view then ends below the contents. WM_SIZE
    // must not change the position.
    view.ScrollSetVirtualSize({0, 390});
    view.SendMessage(WM_VSCROLL, SB_BOTTOM);
    // The range is 390 - 80 = 310, rounded up to 320 by the step of 20. Limiting the position to
    // 310 on WM_SIZE would make the contents jump.
    EXPECT_EQ(view.ScrollGetPosition(), CPoint(0, 320));
    view.SendMessage(WM_SIZE);
    EXPECT_EQ(view.ScrollGetPosition(), CPoint(0, 320));
    EXPECT_EQ(view.GetScrollPos(SB_VERT), 320);
}
