// Containers and their items: layout, painting, scrolling, mouse and keyboard input.

#include "containers/CompositeItemBase.h"
#include "containers/tests/layout.h"
#include "platform/kernel/text.h"
#include "platform/windows/desktop.h"

namespace {

// Determines which child a container shows, and whether elements are visible and enabled.
class ShownDS : public DataSource<ShownDS> {
public:
    using Str = TmsStringT<wchar_t>;
    // `Child` and `Fragile` get a setter as well because the tests bind them with
    // `BindType=TwoWay`. `Mode` and `HasA` have only a getter, so a binding can read them but not
    // write back.
    void FillDataSourceMap() {
        RegisterReadWriteProperty<&ShownDS::GetChild, &ShownDS::SetChild>(L"Child");
        RegisterStringProperty<&ShownDS::GetMode>(L"Mode");
        RegisterIntProperty<&ShownDS::HasA>(L"HasA");
        RegisterIntProperty<&ShownDS::GetFragile, &ShownDS::SetFragile>(L"Fragile");
    }
    WCmnUI_Guid GetChild() { return child; }
    // Stores the value without telling the listeners. This is the way a two-way binding writes
    // back; a test that wants the container to react calls `ShowChild` instead.
    void SetChild(const WCmnUI_Guid& guid) { child = guid; }
    Str GetMode() { return mode; }
    void ShowChild(const wchar_t* guid) {
        child = WCmnUI_Guid(guid);
        UpdateListeners(L"Child");
    }
    int HasA() const { return hasA; }
    // Mirrors `HasA` until `unreadable` is set, and then throws a string instead of returning a
    // value.
    int GetFragile() const { return unreadable ? throw Str(L"gone") : hasA; }
    // Drops the value, because the property is only a mirror of `hasA`. The call to the getter
    // makes a write fail exactly when a read fails.
    void SetFragile(int) { GetFragile(); }
    // Announces both names, since `Fragile` is computed from `hasA` too. Tests that assign `hasA`
    // directly do so before `Load`, when there is no binding to inform yet.
    void SetHasA(int has) {
        hasA = has;
        UpdateListeners(L"HasA,Fragile");
    }
    WCmnUI_Guid child;
    Str mode = L"autohide";
    int hasA = 0;
    bool unreadable = false;
};

}  // namespace

TEST_F(LayoutTest, ContainersPlaceAndPaintTheirItems) {
    Load(
        L"<container guid='outer'><item guidRef='400x30 red' dock='top'/>"
        L"<container guid='middle' dock='bottomCenter'><item guidRef='80x10 red' dock='left'/></container>"
        L"<container guid='box' caption='Box' headerStyle='groupbox' dock='left'><item guidRef='50x20 green' "
        L"dock='top'/>"
        L"<item guidRef='30x20 blue' dock='topCenter'/></container><item guidRef='60x40 black' "
        L"dock='right'/></container>");
    // The window is 400 pixels wide and the item asks for just that, so it fills the whole first
    // row.
    EXPECT_EQ(Where(L"400x30 red"), CRect(0, 0, 400, 30));
    const CRect box = Where(L"box"), green = Where(L"50x20 green"), blue = Where(L"30x20 blue");
    // The items docked to the left, right and center start below the red row: 30 pixels for the
    // item and 4 for the gap make 34.
    EXPECT_EQ(box.TopLeft(), CPoint(0, 34));
    // The content of a group box is set in by 8 pixels, which leaves room for its frame.
    EXPECT_EQ(green.left, box.left + 8);
    EXPECT_EQ(blue.CenterPoint().x, box.CenterPoint().x);
    EXPECT_EQ(Where(L"60x40 black").right, 400);
    const CRect middle = Where(L"middle");
    // A centered container gets its preferred width, here the 80 pixels of its only item: (400 -
    // 80) / 2 = 160, and 160 + 80 = 240.
    EXPECT_EQ(middle.left, 160);
    EXPECT_EQ(middle.right, 240) << "only as wide as its content";

    EXPECT_EQ(Display().GetPixel({200, 15}), SkColorSetRGB(255, 0, 0));
    EXPECT_EQ(Display().GetPixel(green.CenterPoint()), SkColorSetRGB(0, 255, 0));
    // Compares a point on the left border with one 3 pixels further in. That one still lies in the
    // margin of 8 pixels, so no item can cause the difference.
    const CPoint edge(box.left, box.CenterPoint().y);
    EXPECT_NE(Display().GetPixel(edge), Display().GetPixel(edge + CPoint(3, 0)))
        << "the frame of the group box";
}

TEST_F(LayoutTest, FlowingContentFitsBetweenTheMargins) {
    Load(
        L"<container><container guid='box' caption='Box' headerStyle='groupbox' dock='top'>"
        L"<item guidRef='800x300 water' dock='top'/></container></container>",
        {400, 900});
    const CRect box = Where(L"box"), water = Where(L"800x300 water");
    // The water item behaves like wrapped text and keeps its area of 800 * 300 when it gets
    // narrower. The expected height is computed from the actual width, so the test does not depend
    // on the exact margins of the group box.
    EXPECT_EQ(water.Height(), 800 * 300 / water.Width());
    // The box has to grow with the wrapped height. If it were sized by the preferred height of
    // 300, the item would reach beyond the bottom margin.
    EXPECT_EQ(box.bottom - water.bottom, box.right - water.right);

    Load(
        L"<container><container guid='box' caption='Box' headerStyle='groupbox' dock='left'>"
        L"<item guidRef='300x800 reed' dock='left'/></container></container>",
        {900, 400});
    const CRect reed = Where(L"300x800 reed");
    // The same in the other direction: the reed item is limited in height and gets wider to keep
    // its area, and the box has to follow its width.
    EXPECT_EQ(reed.Width(), 300 * 800 / reed.Height());
    // The box is docked to the left edge, so `reed.left` is the left margin, and the right one
    // must be equal to it.
    EXPECT_EQ(Where(L"box").right - reed.right, reed.left);
}

// Puts the same wrapping text into different kinds of containers and docks a blue item below each.
// The blue item shows how high the outer container believes the tested one to be.
TEST_F(LayoutTest, EveryContainerIsAsHighAsItsWrappedText) {
    const Str text = L"<item guidRef='800x60 water' dock='top'/>",
              other = L"<item guidRef='30x20 red' dock='top'/>";
    const Str containers[] = {
        L"<container dock='top'><item guidRef='800x60 water' dock='left'/></container>",
        L"<container dock='top'><item guidRef='30x20 red' dock='left'/><item guidRef='800x60 water' "
        L"dock='right'/></container>",
        L"<splitContainer orientation='left' splitterPos='120' dock='top'><container>" + text +
            L"</container><container>" + other + L"</container></splitContainer>",
        L"<splitContainer orientation='top' caption='Box' headerStyle='groupbox' dock='top'><container>" +
            other + L"</container><container>" + text + L"</container></splitContainer>",
        L"<dockHost orientation='vertical' dock='top'><container dock='top'>" + text +
            L"</container><container dock='fill'>" + other + L"</container></dockHost>",
        L"<dockHost orientation='horizontal' dock='top'><container dock='left'>" + other +
            L"</container><container dock='fill'>" + text + L"</container></dockHost>",
        L"<viewHost category='view+tab' tabString='1' dock='top'><viewTemplate guid='page' caption='Page'>" +
            text + L"</viewTemplate></viewHost>",
    };
    for (const Str& container : containers) {
        Load(L"<container>" + container + L"<item guidRef='20x20 blue' dock='top'/></container>", {400, 900});
        // Repeats the layout at an unchanged size. A container that derives its height from the
        // previous pass must arrive at a stable result and not grow or shrink with each pass.
        for (int pass = 0; pass < 3; ++pass) Arrange({400, 900});
        const CRect water = Where(L"800x60 water");
        // At a width of 400, for example, the text needs 800 * 60 / 400 = 120 pixels. The
        // tolerance of 1 allows for rounding, and `std::max` avoids a division by zero if the item
        // got no width.
        EXPECT_NEAR(water.Height(), 800 * 60 / std::max(water.Width(), 1), 1)
            << TmsPlatform::ToUtf8(container.AsView());
        EXPECT_GE(Where(L"20x20 blue").top, water.bottom) << TmsPlatform::ToUtf8(container.AsView());
        // Together with the check above, this allows less than 60 pixels between the text and the
        // blue item. That is enough for margins and the small red item, but not for a height that
        // was estimated much too large.
        EXPECT_LT(Where(L"20x20 blue").top, water.bottom + 60) << TmsPlatform::ToUtf8(container.AsView());
    }
}

// Loads content that needs more room than the window has. Items at the edges keep their size as
// far as possible, and the shortage falls on what lies between them.
TEST_F(LayoutTest, MiddleShrinksWhenRoomIsShort) {
    Load(
        L"<container><item guidRef='300x30 red' dock='top'/><item guidRef='300x20 blue' dock='bottom'/>"
        L"<item guidRef='20x50 white' dock='right'/><dockHost orientation='vertical' dock='fill'>"
        L"<container guid='upper' dock='top'><item guidRef='200x100 green' dock='top'/></container>"
        L"<container guid='lower' dock='fill'><item guidRef='200x101 green' "
        L"dock='top'/></container></dockHost></container>",
        {150, 130});
    // The window is 130 pixels high, so the bottom item with its 20 pixels begins at 110, although
    // the content above would need far more room.
    EXPECT_EQ(Where(L"300x20 blue").top, 110);
    EXPECT_EQ(Where(L"300x20 blue").bottom, 130);
    EXPECT_EQ(Where(L"20x50 white").right, 150);
    const CRect upper = Where(L"upper"), lower = Where(L"lower");
    EXPECT_LE(upper.right, Where(L"20x50 white").left);
    EXPECT_LE(lower.bottom, 110);
    EXPECT_LE(upper.bottom, lower.top);
    // The containers ask for 100 and 101 pixels but have less than 80 together. They must share
    // the shortage about equally, so that the upper one does not push the lower one out.
    EXPECT_NEAR(upper.Height(), lower.Height(), 5);

    Load(
        L"<gridContainer colDefs='*,auto'><item guidRef='100x50 red' dock='fill'/>"
        L"<item guidRef='20x50 blue' dock='fill'/></gridContainer>",
        {80, 60});
    // The `auto` column keeps the 20 pixels of its item, and the `*` column gives way: it gets at
    // most 60 of the 100 pixels that its item prefers.
    EXPECT_EQ(Where(L"20x50 blue").right, 80);
    EXPECT_LE(Where(L"100x50 red").right, Where(L"20x50 blue").left);

    Load(
        L"<container><item guidRef='80x50 red' dock='top'/><item guidRef='80x20 blue' "
        L"dock='bottom'/></container>",
        {80, 60});
    // The two items need 50 + 20 pixels but only 60 are there. The bottom item keeps its 20, and
    // the top item is cut to the 40 that remain, without a gap between them.
    EXPECT_EQ(Where(L"80x20 blue"), CRect(0, 40, 80, 60));
    EXPECT_EQ(Where(L"80x50 red"), CRect(0, 0, 80, 40));

    Load(
        L"<container><item guidRef='80x20 red' dock='top'/><item guidRef='80x90 blue' "
        L"dock='bottom'/></container>",
        {80, 60});
    // Here the bottom item is the one that is too large. The top item still gets its full 20
    // pixels, so being docked to the bottom does not give precedence at any size.
    EXPECT_EQ(Where(L"80x20 red"), CRect(0, 0, 80, 20)) << "the large item below does not cover it";
}

TEST_F(LayoutTest, MouseReachesItemsOfInnerContainers) {
    Load(
        L"<container><item guidRef='50x20 red' dock='top'/><item guidRef='50x20 green' dock='top'/>"
        L"<container guid='inner' dock='top'><item guidRef='50x20 blue' "
        L"dock='top'/></container></container>");
    // Returns only the events that this move caused, because `TakeLog` also empties the log. The
    // rows are 20 pixels high with gaps of 4, so y = 10, 30 and 55 hit red, green and blue.
    const auto move = [](int y) {
        Display().MovePointer({10, y});
        Display().Run();
        return Block::TakeLog();
    };
    EXPECT_EQ(move(10), L"red enter");
    // The old item must be told that the mouse left before the new one hears that it entered. The
    // next check expects the same order across the border of the inner container.
    EXPECT_EQ(move(30), L"red leave, green enter");
    EXPECT_EQ(move(55), L"green leave, blue enter");
    Display().PressButton();
    Display().Run();
    EXPECT_EQ(Block::TakeLog(), L"blue focus, blue press");
    EXPECT_EQ(move(10), L"") << "the mouse is captured";
    Display().ReleaseButton();
    Display().Run();
    // The leave event was held back during the capture and follows the release. The red item below
    // the pointer hears nothing until the next movement.
    EXPECT_EQ(Block::TakeLog(), L"blue release, blue leave");

    // An item that is disabled while it is pressed loses the mouse capture.
    move(30);
    Display().PressButton();
    Display().Run();
    Block::disabled.insert(L"green");
    // The update notices that the pressed item is disabled now. Without giving up the capture,
    // later mouse input would still go to an item that must not react.
    root->Update();
    EXPECT_EQ(CWnd::GetCapture(), nullptr);
    // Discards what was logged while the capture was lost, so that the next check sees only the
    // effect of the release.
    Block::TakeLog();
    Display().ReleaseButton();
    Display().Run();
    EXPECT_EQ(Block::TakeLog(), L"");
    // Only red reports an event: green is disabled and gets no leave event any more, and the mouse
    // works normally again.
    EXPECT_EQ(move(10), L"red enter");
}

TEST_F(LayoutTest, TabSkipsDisabledItems) {
    // Set before `Load`, so that the items are disabled from the start and not only after a later
    // update.
    Block::disabled = {L"black", L"white"};
    Load(
        L"<container><item guidRef='50x20 faulty' dock='top'/><item guidRef='50x20 red' dock='top'/>"
        L"<item guidRef='50x20 black' dock='top'/><item guidRef='50x20 green' dock='top'/>"
        L"<container guid='idle' dock='top'><item guidRef='50x20 white' dock='top'/></container>"
        L"<container guid='inner' dock='top'><item guidRef='50x20 blue' "
        L"dock='top'/></container></container>");
    // With 20 pixels per row and gaps of 4, y = 34 lies in the second row. The red item is
    // therefore focused when the steps begin.
    Display().Click({10, 34});
    Display().Click(Where(L"50x20 white").CenterPoint());  // leaves the focus where it is
    Display().Run();
    Block::TakeLog();
    const struct {
        int key;
        bool shift;
        const wchar_t* log;
    } steps[] = {{VK_TAB, false, L"green focus"}, {VK_TAB, false, L"blue focus"},
                 {VK_TAB, false, L"red focus"},   {VK_TAB, true, L"blue focus"},
                 {VK_TAB, true, L"green focus"},  {VK_UP, false, L"red focus"}};
    for (const auto& [key, shift, log] : steps) {
        if (shift)
            Display().Key(key, {VK_SHIFT});
        else
            Display().Key(key);
        Display().Run();
        EXPECT_EQ(Block::TakeLog(), log);
    }
}

TEST_F(LayoutTest, MnemonicRunsTheItemIfUnique) {
    Load(
        L"<container><item guidRef='50x20 red' dock='top'/><container guid='a' dock='top'>"
        L"<item guidRef='50x20 green' dock='top'/><item guidRef='50x20 blue' dock='top'/></container>"
        L"<container guid='b' dock='top'><item guidRef='50x20 black' dock='top'/></container></container>");
    FindItem(L"50x20 green")->SetCaptionText(L"&Save");
    // The doubled ampersand stands for a literal one, so the mnemonic is the C of "Copy" and not a
    // character right after "Cut".
    FindItem(L"50x20 blue")->SetCaptionText(L"Cut && &Copy");
    // Shares the letter S with the green item, which lies in a different container. The search for
    // a mnemonic has to cover both before it may run an item.
    FindItem(L"50x20 black")->SetCaptionText(L"&Size");
    Display().Click({10, 10});
    Display().Run();
    Block::TakeLog();
    const auto press = [&](int key) {
        MSG message{.message = WM_SYSKEYDOWN, .wParam = static_cast<WPARAM>(key)};
        // Hands the message directly to the container of the red item, which is the outermost one.
        // It has to look into `a` and `b` to find the mnemonics.
        FindItem(L"50x20 red")->GetItemContainer()->AsUIItem()->IsMnemonicHandled(&message);
        return Block::TakeLog();
    };
    EXPECT_EQ(press('C'), L"blue run");
    // While Ctrl is held, the same key press belongs to a keyboard shortcut and must not run the
    // blue item.
    Display().PressKey(VK_CONTROL);
    Display().Run();
    EXPECT_EQ(press('C'), L"") << "a shortcut";
    Display().ReleaseKey(VK_CONTROL);
    Display().Run();
    for (const wchar_t* focused : {L"green focus", L"black focus", L"green focus"})
        EXPECT_EQ(press('S'), focused) << "a mnemonic of two items only moves the focus between them";
    Display().Key(VK_TAB);
    Display().Run();
    EXPECT_EQ(Block::TakeLog(), L"blue focus") << "Tab continues from the focused item";
}

TEST_F(LayoutTest, UnreadablePropertyDoesNotBlockOtherProperties) {
    auto* source = ShownDS::CreateDataSourceInstance(context.GetDataSourceProvider());
    context.AddDataSource(source);
    // Makes `Fragile` read as 1 while the bindings are created, so `a` begins as visible. This is
    // the value that it has to keep later.
    source->SetHasA(1);
    Load(
        L"<container><container guid='a' dock='top' visible='*Bind(DataSource=ShownDS;Path=Fragile)' "
        L"enable='*Bind(DataSource=ShownDS;Path=HasA)'><item guidRef='50x20 red' dock='top'/></container>"
        L"<container guid='c' dock='top' "
        L"headerCollapsed='*Bind(DataSource=ShownDS;Path=Fragile;BindType=TwoWay)'/>"
        L"<container guid='b' dock='top' visible='*Bind(DataSource=ShownDS;Path=HasA)'/></container>");
    // Changes a state that is bound in both directions while `Fragile` can still be accessed. From
    // the next line on, reading the property as well as writing it throws.
    Find<WCompositeItemBase>(L"c")->SetCollapsed(false);
    source->unreadable = true;
    // Makes the bindings to both properties read again. `Fragile` would now return 0 and hide `a`
    // if it could be read, so a container that stays visible proves that the old value was kept.
    source->SetHasA(0);
    Block::disabled = {L"red"};
    root->Update();
    EXPECT_TRUE(FindItem(L"a")->IsItemVisible()) << "an unreadable property keeps its last value";
    // `enable` of the same container is bound to the readable property and must still follow it,
    // although the binding of `visible` failed.
    EXPECT_FALSE(FindItem(L"a")->IsItemEnabled());
    EXPECT_FALSE(FindItem(L"50x20 red")->IsItemEnabled());
    // This container comes after the two with the failing binding. It shows that the exception
    // does not end the update of its siblings.
    EXPECT_FALSE(FindItem(L"b")->IsItemVisible());
}

// Destroys either the next item or the whole tree from within an event handler, once for each
// combination. The code that sends the event must not touch the destroyed elements after the
// handler returns.
TEST_F(LayoutTest, ItemsMayBeDestroyedDuringEvents) {
    for (const wchar_t* event : {L"red cursor", L"red ok", L"red leave", L"red unfocus"}) {
        for (const bool all : {false, true}) {
            Load(
                L"<container><item guidRef='50x20 red' dock='top'/><item guidRef='50x20 green' dock='top'/>"
                L"<item guidRef='50x20 blue' dock='top'/></container>");
            // Focuses red and settles the pointer over it before the handler is installed. Return
            // and Tab below therefore reach red, and the first events of a fresh tree do not
            // interfere.
            Display().Click({10, 10});
            Display().Run();
            Display().MovePointer({11, 10});
            Display().Run();
            Block::onEvent = [&](const Str& what) {
                if (what != event) return;
                // Clears the handler before anything is destroyed, so it acts only once. The empty
                // handler later serves as the proof that the event really came.
                Block::onEvent = nullptr;
                if (all) return root.reset();
                IElement* next = root->FindElement(L"50x20 green", false, false);
                // `RemoveChild` only detaches the element. The test owns it afterwards and has to
                // delete it.
                root->RemoveChild(next);
                delete next;
            };
            // The following inputs cause the events in the order of the list: movement asks for
            // the cursor, Return runs the item, the move to y = 34 leaves it, and Tab takes the
            // focus away. They continue after the destruction, even if no tree is left.
            Display().MovePointer({12, 10});
            Display().Run();
            Display().Key(VK_RETURN);
            Display().Run();
            Display().MovePointer({10, 34});
            Display().Run();
            Display().Key(VK_TAB);
            Display().Run();
            EXPECT_FALSE(Block::onEvent) << Str(event).c_str();
            // Parks the pointer away from the three rows at the top, so that the next tree is not
            // created below it.
            Display().MovePointer({390, 290});
        }
    }
}

// Requests the closing of an item, its container or the root while the item is being updated, that
// is, while the updates of its parents are still running.
TEST_F(LayoutTest, ElementsMayCloseDuringTheirOwnUpdate) {
    for (const wchar_t* victim : {L"50x20 red", L"inner", L"outer"}) {
        Load(
            L"<container guid='outer'><container guid='inner' dock='top'><item guidRef='50x20 red' "
            L"dock='top'/>"
            L"<item guidRef='50x20 blue' dock='top'/></container><item guidRef='50x20 green' dock='top'/>"
            L"</container>");
        Block::onEvent = [&](const Str& what) {
            if (what != L"red update") return;
            Block::onEvent = nullptr;
            root->FindElement(victim, false, false)->RequestClose();
        };
        // The request alone must not end the tree: even the root still reports success in the
        // update during which it was asked to close.
        EXPECT_TRUE(root->Update());
        // Stops the test if the red item was not updated, because then nothing was asked to close
        // and the checks below would mean nothing.
        ASSERT_FALSE(Block::onEvent) << Str(victim).c_str();
        // The second update carries out the closing. It returns false if the root itself was
        // closed, and the tree must not be searched any more in that case.
        const bool stays = root->Update();
        EXPECT_EQ(stays, Str(victim) != L"outer");
        EXPECT_FALSE(stays && root->FindElement(victim, false, false));
        // Green lies outside of the red item and of `inner`, so it has to survive the closing of
        // either.
        EXPECT_TRUE(!stays || FindItem(L"50x20 green"));
    }
}

TEST_F(LayoutTest, ContainersRecreateTheirItems) {
    Load(
        L"<container guid='outer'><container guid='inner' dock='top'><item guidRef='50x20 red' dock='top'/>"
        L"</container><item guidRef='50x20 green' dock='top'/></container>");
    const CRect red = Where(L"50x20 red"), green = Where(L"50x20 green");
    for (const wchar_t* guid : {L"inner", L"outer"}) {
        // The items are looked up again by `Where` after this call, since pointers to the earlier
        // items may not be used any more.
        Find<_ICmnUI_UIItemContainer>(guid)->RecreateItems();
        root->Update();
        // New items have no place until they are arranged. Only then can their rectangles be
        // compared with those from before.
        Arrange({400, 300});
        EXPECT_EQ(Where(L"50x20 red"), red) << guid;
        EXPECT_EQ(Where(L"50x20 green"), green) << guid;
    }
}

TEST_F(LayoutTest, ClickOnHeaderCollapsesTheContainer) {
    Load(
        L"<container><container guid='a' caption='More' headerStyle='superflatCollapsible' dock='top'><item "
        L"guidRef='50x20 red' "
        L"dock='top'/></container><item guidRef='50x20 green' dock='top'/></container>");
    const int open = Where(L"50x20 green").top;
    // Collapsing removes the 20 pixels of the red item and the gap of 4, so green moves up by 24.
    // The second click must toggle as well, even if it arrives as a double click.
    for (const int expected : {open - 24, open, open - 24}) {  // clicks as quickly as for a double click
        Display().Click({40, 10});
        Display().Run();
        root->Update();
        Arrange({400, 300});
        EXPECT_EQ(Where(L"50x20 green").top, expected);
    }
}

TEST_F(LayoutTest, HeaderScrollsWithTheContent) {
    Load(
        L"<container><container guid='view' caption='More' headerStyle='superflatCollapsible' dock='top' "
        L"vertScrollable='true' minItemHeight='100' maxItemHeight='100'><item guidRef='50x300 red' "
        L"dock='top'/></container><item guidRef='50x20 green' dock='top'/></container>");
    CWnd* const view = Find<_ICmnUI_UIItemContainer>(L"view")->GetContainerWnd();
    const int open = Where(L"50x20 green").top;
    // One notch down moves the header out of the view, so the click at y = 10 hits the content and
    // collapses nothing. One notch up brings the header back, and the same click collapses the
    // container.
    for (const auto& [turn, isCollapsed] : {std::pair(-120, false), {120, true}}) {
        // The high word of `wParam` holds the turn of the wheel as a signed number, and the low
        // word the pressed keys, here none.
        view->SendMessage(WM_MOUSEWHEEL, MAKEWPARAM(0, turn));
        Display().Click({200, 10});
        Display().Run();
        Arrange({400, 300});
        // The view is fixed at 100 pixels while it is open. Green moves up by more than 70 only if
        // little more than a header is left of it.
        EXPECT_EQ(Where(L"50x20 green").top < open - 70, isCollapsed)
            << "a collapsed container shows only its header";
    }
}

TEST_F(LayoutTest, HeaderIsShownWithACaption) {
    auto* source = ShownDS::CreateDataSourceInstance(context.GetDataSourceProvider());
    context.AddDataSource(source);
    // The caption is empty when the container is created, so `bare` is the position of the content
    // without a header.
    source->mode = L"";
    Load(
        L"<container><container headerStyle='flat' dock='top' caption='*Bind(DataSource=ShownDS;Path=Mode)'>"
        L"<item guidRef='50x20 red' dock='top'/></container></container>");
    const int bare = Where(L"50x20 red").top;
    // A header of 20 pixels appears with the first caption and disappears again with the empty
    // one. The style alone does not reserve any room.
    for (const auto& [caption, height] : {std::pair(L"Title", 20), {L"", 0}}) {
        source->mode = caption;
        // `mode` was assigned directly, so the binding learns of the new caption only by this
        // call.
        source->UpdateListeners(L"Mode");
        root->Update();
        Arrange({400, 300});
        EXPECT_EQ(Where(L"50x20 red").top, bare + height);
    }
}

TEST_F(LayoutTest, LongCaptionsAreCutAndTurnGrayWhenDisabled) {
    auto* source = ShownDS::CreateDataSourceInstance(context.GetDataSourceProvider());
    context.AddDataSource(source);
    for (const wchar_t* const style : {L"flat", L"groupbox"}) {
        source->hasA = 1;
        Load(
            Str::Format(L"<container><container guid='a' headerStyle='%s' dock='top' "
                        L"enable='*Bind(DataSource=ShownDS;Path=HasA)' "
                        L"caption='A caption that is longer than all of the place for it'><item "
                        L"guidRef='50x20 red' dock='top'/>"
                        L"</container></container>",
                        style));
        // A long caption must not widen the container. It is cut instead, and the minimum width
        // stays below 100 pixels.
        EXPECT_LT(FindItem(L"a")->GetLayoutProperties(CMNUI_DOCK_NONE).minimum.cx, 100);
        // Searches the upper 20 rows of the container, where the caption is, for a pixel of
        // exactly the given color. Blended pixels at the edges of letters do not count, so one
        // fully inked pixel is needed.
        const auto hasColor = [&](Glazier::SchemeColor color) {
            const CRect place = Where(L"a");
            const SkBitmap desktop = Display().GetDesktop();
            for (int y = place.top; y < place.top + 20; ++y)
                for (int x = place.left + 8; x < place.right - 8; ++x)
                    if (desktop.getColor(x, y) == Glazier::SchemeColorAt(color).ToSkColor()) return true;
            return false;
        };
        EXPECT_TRUE(hasColor(Glazier::Color_Text));
        source->SetHasA(0);
        root->Update();
        // Lets the pending painting happen. Without it, the picture of the desktop would still
        // show the caption in its old color.
        Display().Run();
        // The normal color must be gone completely, so the gray caption has to replace the old one
        // and not just be drawn over it.
        EXPECT_FALSE(hasColor(Glazier::Color_Text));
        EXPECT_TRUE(hasColor(Glazier::Color_DisabledText));
    }
}

TEST_F(LayoutTest, HeaderItemsStayUsableWhileCollapsed) {
    Load(
        L"<container><container guid='a' caption='Shadow' headerStyle='lineCollapsible' dock='top'><item "
        L"guidRef='20x10 red' dock='header'/><item guidRef='50x20 green' "
        L"dock='top'/></container></container>");
    const CRect inHeader = Where(L"20x10 red");
    // An empty rectangle here would make the comparison after collapsing pass without any meaning.
    ASSERT_FALSE(inHeader.IsRectEmpty());
    Find<WCompositeItemBase>(L"a")->SetCollapsed(true);
    Arrange({400, 300});
    // `Where` yields an empty rectangle for the content that is no longer shown, while the item
    // docked to the header keeps its place.
    EXPECT_TRUE(Where(L"50x20 green").IsRectEmpty());
    EXPECT_EQ(Where(L"20x10 red"), inHeader);
    EXPECT_TRUE(FindItem(L"a")->DoesItemAcceptFocus());
}

TEST_F(LayoutTest, InitialStateComesFromTheDataSource) {
    auto* source = ShownDS::CreateDataSourceInstance(context.GetDataSourceProvider());
    context.AddDataSource(source);
    Load(
        L"<container><container guid='a' caption='Hidden' headerStyle='flat' dock='top' "
        L"visible='*Bind(DataSource=ShownDS;Path=HasA)'><item guidRef='50x20 red' dock='top'/></container>"
        L"<container guid='b' dock='top' enable='*Bind(DataSource=ShownDS;Path=HasA)'>"
        L"<container guid='c' dock='top'><item guidRef='50x20 green' dock='top'/></container>"
        L"<container guid='d' dock='top' enable='0'><item guidRef='50x20 blue' dock='top'/></container>"
        L"</container></container>");
    // `hasA` is 0 from the start, so `a` with its header must be hidden in the very first layout
    // and take no room above green.
    EXPECT_EQ(Where(L"50x20 green").top, 0);
    for (const bool isEnabled : {false, true, false}) {
        source->SetHasA(isEnabled);
        // Gives the change two updates to get from `b` through `c` down to the green item.
        for (int pass = 0; pass < 2; ++pass) root->Update();
        for (const wchar_t* guid : {L"b", L"c", L"50x20 green"})
            EXPECT_EQ(FindItem(guid)->IsItemEnabled(), isEnabled) << Str(guid).c_str();
        // `d` is disabled by its own attribute. Enabling the container around it must not override
        // that, neither for `d` nor for its item.
        for (const wchar_t* guid : {L"d", L"50x20 blue"})
            EXPECT_FALSE(FindItem(guid)->IsItemEnabled()) << Str(guid).c_str();
    }
}

TEST_F(LayoutTest, ExpandedItemsAreUpToDate) {
    Load(
        L"<container><container guid='a' caption='More' headerStyle='superflatCollapsible' dock='top' "
        L"collapsed='true'><item guidRef='50x20 red' dock='top'/></container></container>");
    // A container that starts collapsed has not created its items yet, so the lookup finds
    // nothing.
    ASSERT_FALSE(FindItem(L"50x20 red"));
    dynamic_cast<WContainer*>(root->FindElement(L"a", false, false))->SetCollapsed(false);
    ASSERT_TRUE(FindItem(L"50x20 red"));
    // There is no update between expanding and this check. The item has to be created in its
    // proper state and not become enabled only later.
    EXPECT_TRUE(FindItem(L"50x20 red")->IsItemEnabled());
}

// The content is 200 + 4 + 200 pixels high. Three notches move it by 30 each, the fourth only by
// the 14 that are left up to 404 - 300 = 104, and the fifth by nothing.
TEST_F(LayoutTest, WheelScrollsContentThatDoesNotFit) {
    Load(
        L"<container vertScrollable='true'><item guidRef='50x200 red' dock='top'/><item guidRef='50x200 "
        L"green' dock='top'/></container>");
    Display().Click({10, 10});
    Display().Run();
    for (const int expected : {-30, -60, -90, -104, -104}) {  // the content is 404 pixels high, the view 300
        Display().TurnWheel(-1);
        Display().Run();
        Arrange({400, 300});
        EXPECT_EQ(Where(L"50x200 red").top, expected);
    }
}

TEST_F(LayoutTest, HighResolutionWheelsScrollAsFar) {
    Load(L"<container guid='view' vertScrollable='true'><item guidRef='50x900 red' dock='top'/></container>");
    CWnd* view = Find<_ICmnUI_UIItemContainer>(L"view")->GetContainerWnd();
    // A full notch is 120, so three turns of -40 add up to one step of 30 pixels and the first two
    // have no visible effect. Then -240 moves two steps to -90, and 120 moves one step back to
    // -60.
    for (const auto& [turn, top] : {std::pair(-40, 0), {-40, 0}, {-40, -30}, {-240, -90}, {120, -60}}) {
        view->SendMessage(WM_MOUSEWHEEL, MAKEWPARAM(0, turn));
        EXPECT_EQ(Where(L"50x900 red").top, top) << turn;
    }
}

// The pointer is over an inner container that may scroll but whose 50 pixels of content fit. The
// wheel must pass on to the outer container instead of being lost there.
TEST_F(LayoutTest, WheelSkipsContainersThatCannotScroll) {
    Load(
        L"<container vertScrollable='true'><container dock='top' vertScrollable='true'><item guidRef='50x50 "
        L"red' dock='top'/></container><item guidRef='50x900 green' dock='top'/></container>");
    const int top = Where(L"50x900 green").top;
    Display().Click({10, 10});
    Display().TurnWheel(-1);
    Display().Run();
    EXPECT_EQ(Where(L"50x900 green").top, top - 30);
}

TEST_F(LayoutTest, WheelDistanceScalesWithTheScreen) {
    const std::vector<DisplayMonitor> before = Display().GetMonitors();
    std::vector<DisplayMonitor> fine = before;
    // 192 dpi is twice the normal 96, so one notch moves the content by 60 pixels instead of 30.
    for (DisplayMonitor& monitor : fine) monitor.dpi = 192;
    Display().SetMonitors(fine);
    Display().Run();
    Load(L"<container vertScrollable='true'><item guidRef='50x900 red' dock='top'/></container>");
    Display().Click({10, 10});
    Display().TurnWheel(-1);
    Display().Run();
    EXPECT_EQ(Where(L"50x900 red").top, -60);
    // Restores the monitors, so that what runs next on this display does not inherit the doubled
    // resolution.
    Display().SetMonitors(before);
    Display().Run();
}

TEST_F(LayoutTest, ScrollPositionAdaptsToTheContent) {
    Load(
        L"<container vertScrollable='true'><item guidRef='800x100 water' dock='top'/><item guidRef='50x100 "
        L"red' dock='top'/><item guidRef='50x100 green' dock='top'/></container>");
    Display().Click({10, 10});
    // Nine notches ask for 270 pixels, which is more than the content exceeds the view. The
    // position therefore stops at the end of the content.
    for (int i = 0; i < 9; ++i) Display().TurnWheel(-1);
    Display().Run();
    Arrange({400, 300});
    EXPECT_EQ(Where(L"50x100 red").Height(), 100) << "wrapped text above it must not shrink it";
    EXPECT_EQ(Where(L"50x100 green").bottom, 300);
    // The larger view reduces the distance that can be scrolled. The old position has to be
    // reduced with it, or an empty strip would appear below green.
    Arrange({400, 350});
    EXPECT_EQ(Where(L"50x100 green").bottom, 350) << "a larger window still shows the end of the content";
    // Without the water item, the rest needs 100 + 4 + 100 = 204 of the 350 pixels, so the scroll
    // position has to return to 0.
    FindItem(L"800x100 water")->SetForcedHidden(L"test", true, true);
    Arrange({400, 350});
    EXPECT_EQ(Where(L"50x100 red").top, 0) << "content that fits is not scrolled";

    // Beside a scroll bar, the photo is narrower and therefore low enough to fit. The scroll bar must stay
    // nevertheless, because the photo does not fit without it.
    Load(L"<container vertScrollable='true'><item guidRef='400x305 photo' dock='top'/></container>");
    const CRect beside = Where(L"400x305 photo");
    EXPECT_LT(beside.Width(), 400);
    Arrange({400, 300});
    // A second layout at the same size must find the same result, or the scroll bar would appear
    // and disappear by turns.
    EXPECT_EQ(Where(L"400x305 photo"), beside);
}

TEST_F(LayoutTest, ScrollBarIsHiddenWhenNotNeeded) {
    Load(L"<container vertScrollable='true'><item guidRef='800x100 water' dock='top'/></container>");
    // At a width of 200 the text would be 800 * 100 / 200 = 400 pixels high, far more than 202, so
    // a scroll bar takes a part of the width.
    Arrange({200, 202});
    EXPECT_LT(Where(L"800x100 water").Width(), 200);
    // At the full width of 400 the text is 200 pixels high and fits into 202. The layout must try
    // the width without the bar and not only check whether the text fits beside the bar that is
    // already there.
    Arrange({400, 202});
    EXPECT_EQ(Where(L"800x100 water"), CRect(0, 0, 400, 200))
        << "the text fits, but would not fit beside a scroll bar";
}

TEST_F(LayoutTest, ScrollBarsAreShownOnlyWhenNeeded) {
    Load(
        L"<container guid='view' role='tmsfrmwkDialogRoot' vertScrollable='true' horzScrollable='true'>"
        L"<item guidRef='290x180 red' dock='top'/></container>");
    // Starts with ample room, so that the margins are measured while no scroll bar is needed.
    Arrange({900, 900});
    const CRect red = Where(L"290x180 red");
    // The size of the item with its margins. The right margin equals `red.left`, and the bottom margin equals
    // `red.top`.
    const CSize fitting(red.right + red.left, red.bottom + red.top);
    const int bar = GetSystemMetrics(SM_CXVSCROLL);
    const struct {
        CSize more;
        // `more` is added to the fitting size. A horizontal bar takes height: with `bar` extra
        // pixels of height it alone is enough, with one pixel less it makes a vertical bar
        // necessary too. The same holds with the directions exchanged, and the cases of {0, 0}
        // check that the bars vanish again.
        bool scrollsAcross, scrollsDown;
    } cases[] = {{{0, 0}, false, false},      {{-1, -1}, true, true},      {{0, 0}, false, false},
                 {{-1, bar}, true, false},    {{-1, bar - 1}, true, true}, {{bar, -1}, false, true},
                 {{bar - 1, -1}, true, true}, {{0, 0}, false, false}};
    for (const auto& [more, across, down] : cases) {
        auto* const view = Find<_ICmnUI_UIItemContainer>(L"view");
        // A scroll request without effect must not keep scroll bars from appearing or disappearing.
        view->GetContainerWnd()->SendMessage(WM_VSCROLL, SB_TOP);
        Arrange(fitting + more);
        CRect shown;
        view->GetClientRect(&shown);
        // A vertical bar reduces the width of the client area and a horizontal one its height, so
        // the size of the client area tells which bars are shown.
        EXPECT_EQ(shown.Size(), fitting + more - CSize(down ? bar : 0, across ? bar : 0))
            << more.cx << " " << more.cy;
        // The item neither shrinks nor moves when bars appear. It keeps its size and is scrolled
        // instead.
        EXPECT_EQ(Where(L"290x180 red"), red);
    }
}

TEST_F(LayoutTest, CollapsedGroupHasNoScrollBar) {
    Load(
        L"<container><container guid='group' headerStyle='flatCollapsible' caption='Group' dock='top' "
        L"vertScrollable='true'><item guidRef='50x100 red' dock='top'/></container></container>");
    auto* const group = Find<WCompositeItemBase>(L"group");
    for (const bool isCollapsed : {true, false}) {
        group->SetCollapsed(isCollapsed);
        Arrange({400, 300});
        CRect shown;
        group->GetClientRect(&shown);
        // The client area equals the whole window only if no scroll bar takes a part of it. This
        // has to hold for the collapsed group, which shows just its header, and again after it is
        // expanded.
        EXPECT_EQ(shown.Size(), Where(L"group").Size());
    }
}

TEST_F(LayoutTest, AccordionsShowOneChild) {
    auto* source = ShownDS::CreateDataSourceInstance(context.GetDataSourceProvider());
    context.AddDataSource(source);
    Load(
        L"<container collapseMode='*Bind(DataSource=ShownDS;Path=Mode)' preferredItem='c' "
        L"scrollTo='*Bind(DataSource=ShownDS;Path=Child;BindType=TwoWay;UpdateType=OnCommit)'>"
        L"<container guid='a' visible='*Bind(DataSource=ShownDS;Path=HasA)' headerStyle='flatCollapsible' "
        L"dock='top'><item guidRef='9x20 a' dock='top'/></container>"
        L"<container guid='b' headerStyle='flatCollapsible' dock='top'><item guidRef='9x20 b' "
        L"dock='top'/></container>"
        L"<container guid='c' headerStyle='flatCollapsible' dock='top'><item guidRef='9x20 c' "
        L"dock='top'/></container></container>");
    // Returns the guids of the visible children in a fixed order, such as "c" or "abc". It updates
    // twice, so that a change has a second pass to take effect before the layout.
    const auto shown = [&] {
        for (int pass = 0; pass < 2; ++pass) root->Update();
        Arrange({400, 300});
        Str guids;
        for (const wchar_t* guid : {L"a", L"b", L"c"})
            if (!Where(guid).IsRectEmpty()) guids += guid;
        return guids;
    };
    // `a` is hidden at first because `hasA` is 0, and `Child` names nothing yet, so
    // `preferredItem` decides.
    EXPECT_EQ(shown(), L"c") << "the preferred item";
    source->SetHasA(1);
    EXPECT_EQ(shown(), L"c") << "a child that becomes available does not replace the shown one";
    // The last name belongs to no child, so `b` from the step before stays.
    for (const auto& [named, expected] : {std::pair(L"a", L"a"), {L"b", L"b"}, {L"gone", L"b"}}) {
        source->ShowChild(named);
        EXPECT_EQ(shown(), expected) << "the last existing child that was requested";
        // The container writes the child that it really shows back to the source. After the
        // request for "gone", the property therefore holds `b` again.
        EXPECT_EQ(source->child, WCmnUI_Guid(expected));
    }
    source->ShowChild(L"a");
    EXPECT_EQ(shown(), L"a");
    // Hides the child that is shown at this moment. The container must not be left without a
    // visible child.
    source->SetHasA(0);
    EXPECT_EQ(shown(), L"b") << "another child replaces the hidden one";
    source->SetHasA(1);
    // Switches the accordion off while it runs. The children that it had hidden must all come
    // back, including `a`, which is available again.
    source->mode = L"none";
    source->UpdateListeners(L"Mode");
    EXPECT_EQ(shown(), L"abc");
    EXPECT_EQ(Where(L"a").top, 0) << "a container without a scroll bar is not scrolled";
}

TEST_F(LayoutTest, ScrollToBringsItemsIntoView) {
    auto* source = ShownDS::CreateDataSourceInstance(context.GetDataSourceProvider());
    context.AddDataSource(source);
    for (const Str mode : {L"top", L"auto"}) {
        Load(
            Str::Format(L"<container guid='%s' vertScrollable='true' scrollToMode='%s' "
                        L"scrollTo='*Bind(DataSource=ShownDS;Path=Child)'>"
                        L"<item guidRef='9x196 red' dock='top'/><item guidRef='9x96 green' dock='top'/>"
                        L"<item guidRef='9x300 blue' dock='top'/></container>",
                        mode, mode));
        const struct {
            const wchar_t* named;
            // The items begin at 0, 200 and 300 in a content of 600 pixels, and the view shows
            // 300. Green ends at 296 and is visible already, so only the mode `top` scrolls to it.
            // Blue does not fit below its start at 300, so both modes bring it to the top.
            int top;
        } steps[] = {{L"9x96 green", mode == L"top" ? 0 : 200}, {L"9x300 blue", 0}, {L"9x196 red", 0}};
        for (const auto& [named, top] : steps) {
            source->ShowChild(named);
            root->Update();
            Arrange({400, 300});
            EXPECT_EQ(Where(named).top, top) << mode.ToStdString() << " " << Str(named).ToStdString();
        }
    }
}

TEST_F(LayoutTest, FocusByKeyScrollsItemsIntoView) {
    Load(
        L"<container><container guid='view' dock='top' vertScrollable='true' horzScrollable='true' "
        L"maxItemWidth='200' maxItemHeight='100'><item guidRef='50x200 red' dock='top'/>"
        L"<container guid='row' dock='top'><item guidRef='300x20 green' dock='left'/>"
        L"<item guidRef='60x20 blue' dock='left'/></container></container></container>");
    const CRect view = Where(L"view");
    EXPECT_EQ(view.Height(), 100);
    // The width is 300 + 4 + 60 = 364. The view is at most 200 wide but scrolls horizontally, so
    // the row may keep its preferred width.
    EXPECT_EQ(Where(L"row").Width(), 364) << "the row is not narrowed to the width of the view";
    for (const wchar_t* guid : {L"300x20 green", L"60x20 blue"}) {
        _ICmnUI_UIItem* item = FindItem(guid);
        // Moves the focus as a key would. The row lies below the red item of 200 pixels, so the
        // view has to scroll down, and for blue also to the right.
        item->GetItemContainer()->SetFocusItem(item, NavigateBy_Next);
        Display().Run();
        CRect seen;
        seen.IntersectRect(Where(guid), view);
        EXPECT_EQ(seen.Height(), 20) << Str(guid).c_str();
        // Green is wider than the view and can be seen only in part, so 60 pixels are enough. For
        // blue, the same number means its full width.
        EXPECT_GE(seen.Width(), 60) << Str(guid).c_str();
    }
}

TEST_F(LayoutTest, GridColumnsShareTheRoom) {
    Load(
        L"<gridContainer colDefs='100,auto,2*,1*' interItemSpacingOff='true'><item guidRef='10x20 red'/>"
        L"<item guidRef='50x20 green'/><item guidRef='10x20 blue'/><item guidRef='11x20 a'/>"
        L"<item guidRef='12x20 b' Grid.Row='+'/><item guidRef='13x20 c' Grid.Column='-5' Grid.Row='2'/>"
        L"<item guidRef='14x20 d' Grid.Column='3' Grid.Row='2' Grid.ColumnSpan='900'/></gridContainer>",
        {500, 300});
    // The last two columns get their minimum widths, 10 and 14, and share the remaining room 2 : 1.
    const struct {
        const wchar_t* guid;
        CPoint place;
    } cells[] = {{L"10x20 red", {0, 0}}, {L"50x20 green", {100, 0}}, {L"10x20 blue", {150, 0}},
                 {L"11x20 a", {378, 0}}, {L"12x20 b", {0, 20}},      {L"14x20 d", {378, 40}}};
    for (const auto& [guid, place] : cells) EXPECT_EQ(Where(guid).TopLeft(), place) << Str(guid).c_str();
    EXPECT_TRUE(Where(L"13x20 c").IsRectEmpty()) << "column -5 does not exist";
}

TEST_F(LayoutTest, GridCellsWrapBeforeTheyAreCutOff) {
    Load(
        L"<gridContainer colDefs='auto,*' interItemSpacingOff='true'><item guidRef='40x20 red'/>"
        L"<item guidRef='800x20 water' dock='top'/><item guidRef='30x20 green' "
        L"Grid.Row='+'/></gridContainer>",
        {300, 300});
    // The first column takes 40 of the 300 pixels, so the text has 260 and needs 800 * 20 / 260 =
    // 61 pixels of height, rounded down. The row has to grow to that, and the next row begins
    // there.
    EXPECT_EQ(Where(L"800x20 water"), CRect(40, 0, 300, 61));
    EXPECT_EQ(Where(L"30x20 green").top, 61);
}

TEST_F(LayoutTest, GridCellsFollowTheOrderOfTheItems) {
    Load(
        L"<gridContainer colDefs='auto,auto' interItemSpacingOff='true'><item guidRef='40x20 red'/>"
        L"<item guidRef='30x20 green'/></gridContainer>");
    _ICmnUI_UIItem* const first = FindItem(L"40x20 red");
    // Moves the first of two items behind the last one. The cast to a reference throws if the
    // container has another type, so no null check is needed.
    dynamic_cast<WCompositeItemBase&>(*first->GetItemContainer()).MoveItem(first, 2);
    Arrange({300, 300});
    EXPECT_EQ(Where(L"30x20 green").left, 0);
    // The items have no explicit cells, so their new order decides the columns. Red now begins
    // after the 30 pixels of the green one.
    EXPECT_EQ(Where(L"40x20 red").left, 30);
}

TEST_F(LayoutTest, SplitterMovesWithinTheLimitsOfItsPanes) {
    constexpr const wchar_t* panes =
        L"<splitContainer guid='%s' orientation='%s' splitterPos='120'>"
        L"<container guid='one' minItemWidth='80' maxItemWidth='1000'><item guidRef='50x20 red' "
        L"dock='top'/></container>"
        L"<container guid='two' minItemWidth='100' maxItemWidth='1000'><item guidRef='30x20 green' "
        L"dock='top'/></container></splitContainer>";
    // Drags the splitter with the left button and returns the resulting width of the first pane.
    // `from` must lie on the splitter, which is 5 pixels wide and begins where the pane ends.
    const auto drag = [&](int from, int to) {
        Display().MovePointer({from, 100});
        Display().PressButton();
        Display().Run();
        Display().MovePointer({to, 100});
        Display().Run();
        Display().ReleaseButton();
        Display().Run();
        Arrange({400, 300});
        return Where(L"one").Width();
    };
    Load(Str::Format(panes, L"x", L"left"));
    EXPECT_EQ(Where(L"one").Width(), 120);
    // The first pane has 120 pixels and the splitter 5, so the second one begins at 125 and takes
    // the rest.
    EXPECT_EQ(Where(L"two"), CRect(125, 0, 400, 300));
    const auto isInked = [](int y) { return Display().GetPixel({122, y}) != Display().GetPixel({120, y}); };
    int dots = 0;
    // Counts the places where ink begins on the way down the middle of the splitter. A dot counts
    // once, however many pixels high it is.
    for (int y = 1; y < 300; ++y) dots += isInked(y) && !isInked(y - 1);
    EXPECT_EQ(dots, 6) << "the grip in the middle of the splitter has six dots";
    window.SetFocus();
    // This click is followed at once by the press of the drag, which the system may therefore
    // report as a double click.
    Display().Click({122, 100});
    EXPECT_EQ(drag(122, 162), 160) << "the second press of a double click begins a drag, too";
    // Moving the splitter must not take the focus away from the window that had it.
    EXPECT_EQ(GetFocus(), window.m_hWnd);
    // The pointer moves 142 pixels to the left, which would leave 18 for the first pane. Its
    // `minItemWidth` stops it at 80.
    EXPECT_EQ(drag(162, 20), 80) << "the minimum width of the first pane";
    // The splitter is now at 80 to 85, so the drag begins at 82. The second pane keeps 100 pixels:
    // 400 - 5 - 100 = 295.
    EXPECT_EQ(drag(82, 390), 295) << "the minimum width of the second pane";

    Arrange({150, 300});
    // With 150 pixels, 80 + 5 + 100 do not fit. The first pane gets 150 - 5 - 100 = 45, less than
    // its own minimum.
    EXPECT_EQ(Where(L"one").Width(), 45) << "if the minimum widths do not fit, the second pane keeps its own";

    const std::vector<DisplayMonitor> before = Display().GetMonitors();
    std::vector<DisplayMonitor> fine = before;
    for (DisplayMonitor& monitor : fine) monitor.dpi = 192;
    Display().SetMonitors(fine);
    Display().Run();
    Arrange({800, 600});
    // The 295 pixels become 590 at twice the resolution, which is also the limit 800 - 10 - 200.
    // The 45 pixels of the narrow window were only temporary and did not replace the chosen
    // position.
    EXPECT_EQ(Where(L"one").Width(), 590) << "the size scales with the screen";
    Display().SetMonitors(before);
    Display().Run();

    Load(Str::Format(panes, L"y", L"right"));
    EXPECT_EQ(Where(L"two").Width(), 120) << "splitterPos is the width of the second pane";
}

TEST_F(LayoutTest, PanesMeasureTheirContent) {
    // Returns the preferred width of a split container with the given attributes. The argument has
    // to begin with `splitContainer`, because the closing tag is fixed.
    const auto measured = [&](const wchar_t* container) {
        Load(
            Str::Format(L"<%s><container><item guidRef='800x60 water' dock='top'/></container><container>"
                        L"<item guidRef='30x20 red' dock='top'/></container></splitContainer>",
                        container));
        return root->GetVisual()->GetLayoutItem()->GetLayoutProperties({}).preferred.cx;
    };
    // The panes lie one above the other, so the wider one decides: 800 and not 30. The preferred
    // width does not depend on the narrower window either.
    EXPECT_EQ(measured(L"splitContainer orientation='top'"), 800) << "the preferred width of the text";
    // Side by side, the widths add up: 800 + 5 + 30 = 835.
    EXPECT_EQ(measured(L"splitContainer orientation='left'"), 835) << "both panes and the splitter";
}

TEST_F(LayoutTest, OnlyTheFirstFillChildIsShown) {
    Load(
        L"<container><container guid='first' dock='fill'><item guidRef='9x9 red' dock='top'/></container>"
        L"<container guid='second' dock='fill'><item guidRef='9x9 green' "
        L"dock='top'/></container></container>");
    const auto isVisible = [&](const wchar_t* guid) {
        auto* const container = Find<WCompositeItemBase>(guid);
        // A container that cannot be found counts as not visible, so the check works whether the
        // second one is hidden or does not exist.
        return container && container->GetContainerWnd()->IsWindowVisible();
    };
    for (const bool isFirstShown : {true, false, true}) {
        IElement* const first = root->FindElement(L"first", false, false);
        // The cast to `void` gives both branches of the conditional the same type.
        isFirstShown ? void(first->Show()) : first->Hide();
        root->Update();
        Arrange({400, 300});
        EXPECT_EQ(isVisible(L"first"), isFirstShown);
        // The second container takes the room while the first is hidden, and has to give it back
        // as soon as the first is shown again.
        EXPECT_EQ(isVisible(L"second"), !isFirstShown);
    }
}
