/*
 * Checks a toolbar container as a toolbar, a menu, a menu bar and a floating bar, without a real
 * screen. The fixture loads a small XML configuration, and its Show function registers the
 * properties of a bar and its items and creates the bar inside the test frame. A test then usually
 * lays the bar out with Resize, lets UpdateItems fetch the state of the items, sends input through
 * the headless display or directly to the bar, and pumps messages before it looks at the result.
 * Commands and enabled IDs are kept in the shared frame, and the bar data in the manager.
 */
#include "binding/ActiveViewDataContextDS.h"
#include "binding/IDataContext.h"
#include "commandbars/BarDataMgr.h"
#include "commandbars/QuickCustomizeDS.h"
#include "commandbars/ToolBarData.h"
#include "commandbars/ToolbarContainer.h"
#include "commandbars/tests/framework.h"
#include "core/IUIItemFactory.h"
#include "core/UIItemCreators.h"
#include "frames/FrameMessageFilter.h"
#include "frames/IUserInterfaceMgr.h"
#include "frames/MainFrame.h"
#include "frames/UserInterfaceMgr.h"
#include "items/DragMgr.h"
#include "items/IItemBundle.h"
#include "items/IModeData.h"
#include "items/WindowMover.h"
#include "platform/display.h"
#include "platform/utils/preferences.h"
#include "uiconfig/CommandBarGIP.h"
#include "uiconfig/IGlobalItemPropMgr.h"

namespace {

class ToolbarTest : public FrameworkTest {
protected:
    ToolbarTest() {
        // The bar "bar" has five entries: three items and two uses of the same separator "line".
        // The bars "modal" and "otherModal" both have a mode "draw", but with different items,
        // which matters to the test of quick customizing. The dialog at the end is the pop-up that
        // the overflow button opens.
        Application().LoadFromString(
            LR"(<uiConfig>
            <items><itemData guid="1" userCaption="One"/><itemData guid="2" userCaption="Two"/><itemData guid="3" userCaption="Three"/><itemData guid="line"/>
              <itemData guid="file" type="flyout" userCaption="&amp;File" flyoutBarRef="fileMenu"/>
              <itemData guid="edit" type="flyout" userCaption="&amp;Edit" flyoutBarRef="editMenu"/></items>
            <commandBars><commandBarData guid="bar" type="toolbar"><toolbar itemFace="textOnly">
              <item guidRef="1"/><item guidRef="line"/><item guidRef="2"/><item guidRef="line"/><item guidRef="3"/>
            </toolbar></commandBarData>
            <commandBarData guid="otherModal" type="toolbar"><toolbar><modeData guid="draw"><item guidRef="3"/></modeData></toolbar></commandBarData>
            <commandBarData guid="modal" type="toolbar"><toolbar>
              <modeData guid="draw"><item guidRef="1"/></modeData><modeData guid="write"><item guidRef="2"/></modeData>
            </toolbar></commandBarData>
            <commandBarData guid="main" type="menubar"><menubar itemFace="textOnly"><item guidRef="file"/><item guidRef="edit"/></menubar></commandBarData>
            <commandBarData guid="fileMenu" type="menu"><menu><item guidRef="1"/><item guidRef="2"/></menu></commandBarData>
            <commandBarData guid="editMenu" type="menu"><menu><item guidRef="3"/></menu></commandBarData>
            </commandBars><dialogs><dialog guid="tmsfrmwk_overflowbar_horizontal" popUp="true"><container>
              <item guidRef="3"/></container></dialog></dialogs></uiConfig>)");
        manager.StartupFinished();
        manager.GetDataContext()->AddDataSource(CAppPrefManager::GetInstance().GetDataSource());
    }
    // The bar is destroyed first, while the manager and the frame it was created with still exist.
    ~ToolbarTest() override { bar.reset(); }

    // Registers the three buttons and the separator. The flyouts "file" and "edit" get no
    // properties here.
    void AddItems() {
        using Framework::UI::Experimental::GetUIItemCreators;
        for (const wchar_t* guid : {L"1", L"2", L"3"}) AddItem(guid, GetUIItemCreators().commandButton);
        AddItem(L"line", GetUIItemCreators().spacer);
    }

    void AddItem(const wchar_t* guid, const UIItemCreator& creator) {
        // The counter is static, so an item gets a new command ID whenever it is registered, the
        // first being 2001. Tests must therefore ask the shown item for its ID instead of assuming
        // one.
        static unsigned id = 2000;
        manager.GetDataContext()->GetGIPMgr()->AddItemProperties(
            guid, new WCmnUI_GlobalItemProperties(&manager, manager.GetDataContext(), guid, creator, ++id));
        // Without this entry the frame would not count the new command as enabled. The ID is the
        // one that the statement above has just produced.
        frame.enabled.insert(id);
    }

    // Creates a bar of the given type from the configuration and gives it a window in the frame.
    // Call bar.reset() before a second Show: the new bar is created before the pointer gives up
    // the old one, so two bars would exist for a moment.
    void Show(const wchar_t* element = L"toolbar", const wchar_t* guid = L"bar") {
        IDataContext* const context = manager.GetDataContext();
        // The configuration defines "bar" as a toolbar, even if a test shows this bar as a menu.
        const Str items = Str(guid) == L"bar" ? L"toolbar" : element;
        auto node = std::make_unique<WXmlCompositeNode>(
            Application(), User(), WXPath::Format(L"commandBars/commandBarData[@guid='%s']/%s", guid, items));
        // The attributes below belong to the user's settings, so the writable node has to exist
        // before they are set.
        node->CreateReadWriteNode(true);
        node->GetReadOnlyNode().Attribute(L"@locked").SetString(locked);
        node->GetReadOnlyNode().Attribute(L"@hidden").SetString(L"false");
        // Properties left from an earlier Show must not be found again, because the bar and its
        // items are registered anew below.
        context->GetGIPMgr()->Clear();
        auto* const properties = new WCommandBarGIP(&manager, context, guid, items, std::move(node));
        // The type is set apart from the element name. Show(L"menu") reads the element "toolbar"
        // of "bar" but creates a menu.
        properties->SetType(element);
        context->GetGIPMgr()->AddItemProperties(guid, properties);
        AddItems();
        auto* const factory = manager.GetInterface<_ICmnUI_UIItemFactory>();
        bar.reset(
            dynamic_cast<WToolbarContainer*>(factory->CreateCompositeItemVisualChild(guid, context, Str())));
        ASSERT_TRUE(bar);
        ASSERT_TRUE(bar->AsUIItem()->CreateItem(&frame));
    }
    // Two passes are needed because an idle update can post messages. The second pass handles
    // those and updates once more.
    void Idle() {
        for (int pass = 0; pass < 2; ++pass) {
            RunMessages();
            manager.GetInterface<IUserInterfaceMgr>()->OnIdleUpdate();
        }
    }
    CSize Preferred() { return bar->GetLayoutProperties(CMNUI_DOCK_POSITION(CMNUI_DOCK_TOP)).preferred; }
    // Gives the bar the wanted width at its preferred height. The origin is (0, 0), so the tests
    // can use the rectangles of items directly as points on the display.
    void Resize(int width) {
        Framework::WWindowMover mover;
        static_cast<Framework::ILayoutItem&>(*bar).LayoutInRect(CRect(0, 0, width, Preferred().cy), mover);
    }
    // The index counts entries including separators. In "bar", 0 is item 1, 2 is item 2 and 4 is
    // item 3, while 1 and 3 are the lines. The empty mode name selects the entries outside any
    // mode, so this does not reach the items of "modal".
    static _ICmnUI_UIItem& ItemOf(WToolbarContainer& shown, unsigned index) {
        _ICmnUI_ItemBundle* bundle = nullptr;
        shown.GetContainerData()->GetModeData(Str())->GetBundleAt(index, &bundle);
        return *bundle->GetItem(1, false);
    }
    _ICmnUI_UIItem& Item(unsigned index) { return ItemOf(*bar, index); }
    CRect RectOf(unsigned index) { return Item(index).GetLayoutRect(); }
    // Writes the visible entries as text, with "|" for a separator. The complete bar gives
    // "1|2|3", and an entry that is hidden or does not fit is left out.
    std::wstring Shown() {
        std::wstring text;
        for (unsigned i = 0; i < bar->GetContainerData()->GetModeData(Str())->GetCount(); ++i)
            if (Item(i).IsItemVisible())
                text += Item(i).GetGUID() == L"line" ? L"|" : Item(i).GetGUID().GetString();
        return text;
    }

    // Read by Show, so a test has to change it before that call. An unlocked bar has a gripper.
    Str locked = L"true";
    std::unique_ptr<WToolbarContainer> bar;
};

}  // namespace

// Narrows the bar step by step and widens it again. At 20 pixels less than needed, item 3 goes
// together with the separator before it, so the text is "1|2" and not "1|2|". The last case proves
// that hidden items return.
TEST_F(ToolbarTest, OverflowKeepsWhatFits) {
    Show();
    const int all = Preferred().cx;
    const struct {
        int width;
        const wchar_t* shown;
    } cases[] = {{all, L"1|2|3"}, {all - 20, L"1|2"}, {all / 2, L"1"}, {20, L""}, {all, L"1|2|3"}};
    for (const auto& [width, shown] : cases) {
        Resize(width);
        EXPECT_EQ(Shown(), shown) << "width " << width;
        // The same width again must change nothing. A bar that still had no valid layout now would
        // request another one after each arrangement.
        Resize(width);
        EXPECT_TRUE(bar->IsItemVisible()) << "width " << width;
        EXPECT_TRUE(bar->IsLayoutCacheValid())
            << "width " << width << ": the frame would arrange itself forever";
    }
}

// The gripper takes 8 pixels. They must be added to the preferred width and not taken from the
// items, so item 1 starts at 8 and keeps its own preferred width.
TEST_F(ToolbarTest, TheGripperDoesNotShortenTheItems) {
    Show();
    const int fixed = Preferred().cx;
    bar.reset();
    locked = L"false";
    Show();
    EXPECT_EQ(Preferred().cx, fixed + 8);
    Resize(Preferred().cx);
    EXPECT_EQ(Shown(), L"1|2|3");
    EXPECT_EQ(RectOf(0).left, 8);
    EXPECT_EQ(RectOf(0).Width(), Item(0).GetLayoutProperties(CMNUI_DOCK_TOP).preferred.cx);
}

TEST_F(ToolbarTest, AClickRunsTheCommand) {
    Show();
    Resize(Preferred().cx);
    // The items take their enabled state from the frame here, before the click.
    bar->UpdateItems();
    HeadlessDisplay::Get().Click(RectOf(2).CenterPoint());
    RunMessages();
    EXPECT_EQ(frame.commands, std::vector<UINT>{Item(2).GetCommandID()});
}

// A reset deletes the saved attribute "type" of a bar. The type is then the name of the bar's element.
TEST_F(ToolbarTest, ABarKeepsItsTypeAfterAReset) {
    Show();
    WCmnUI_GlobalItemProperties& properties =
        manager.GetDataContext()->GetGIPMgr()->GetItemProperties(L"bar");
    // Show has stored a type through SetType. Both the cached value and the attribute in the user
    // document must go before the element name can decide.
    properties.ResetCache();
    User().GetRootNode().GetNode(L"commandBars/commandBarData[@guid='bar']/toolbar").DeleteNodes(L"@type");
    EXPECT_STREQ(properties.GetType(), L"toolbar");
}

TEST_F(ToolbarTest, AMenuIsOneColumn) {
    Show(L"menu");
    Resize(Preferred().cx);
    EXPECT_EQ(Shown(), L"1|2|3");
    // Separators are rows too, so the loop covers all five entries: each one starts where the one
    // before it ends.
    for (unsigned i = 1; i < 5; ++i) EXPECT_EQ(RectOf(i).top, RectOf(i - 1).bottom);
}

// Follows one bar through creation, changes of its data, a reset and its destruction. The changes
// are made through the bar manager and must reach the bar that is shown.
TEST_F(ToolbarTest, AToolbarShowsTheChangesOfItsBar) {
    // Listeners may call any function of the new bar.
    struct Listener {
        WCmnUI_BarDataMgr& bars;
        size_t known = 0;
        void OnListChanged() {
            for (auto* live : WCmnUI_BarDataMgr::Instances(bars.GetBarInstances(L"bar"))) {
                EXPECT_TRUE(live->GetDataContext() && !live->IsFloating() && !live->IsInFlyout() &&
                            !live->IsVisible());
                // Counts bars over all calls. The expected total of 1 means one notification that
                // found one bar: a second call, or a second bar, would raise it.
                ++known;
            }
            throw known;  // an exception in a listener must not keep the bar from being shown
        }
    } listener{*manager.GetBarDataMgr()};
    const auto onChanged = TmsUtils::MakeDelegate<&Listener::OnListChanged>(&listener);
    IAppEventBroadcaster::GetInstance().AddListener(L"ToolbarListChanged", onChanged);
    Show();
    // The listener throws on each call, so it is removed before the changes below can notify it
    // again.
    IAppEventBroadcaster::GetInstance().RemoveListener(L"ToolbarListChanged", onChanged);
    EXPECT_EQ(listener.known, 1u);

    listener.bars.RemoveBarItem(L"bar", Str(), 0, true);
    Resize(Preferred().cx);
    // Removing item 1 leaves its separator without a left neighbour, and no "|" may be shown at
    // the start.
    EXPECT_EQ(Shown(), L"2|3");
    listener.bars.ResetBar(L"bar", false);
    Resize(Preferred().cx);
    EXPECT_EQ(Shown(), L"1|2|3");
    listener.bars.GetBarData(L"bar")->SetFaceFlags(ItemFace_ImageOnly);
    EXPECT_EQ(bar->GetBarData()->GetFaceFlags(), unsigned{ItemFace_ImageOnly});
    bar.reset();
    // A destroyed bar must also leave the list of instances, or the manager would go on using it.
    EXPECT_EQ(listener.bars.GetBarInstanceCount(L"bar"), 0u);

    Show(L"toolbar", L"modal");
    listener.bars.SetBarMode(L"modal", L"write");
    listener.bars.RebuildBarInstances(L"modal");
    // "draw" is the first mode in the configuration, so "write" shows that the chosen mode
    // outlives the rebuild.
    EXPECT_STREQ(listener.bars.GetBarCurrentMode(L"modal").c_str(), L"write");
}

// The space bar must run the focused item just while that item is visible in the current mode. The
// cases build on each other: the third undoes the second, and the last one switches to a mode
// without item 1.
TEST_F(ToolbarTest, KeysOnlyRunVisibleItems) {
    Show(L"toolbar", L"modal");
    bar->UpdateItems();
    _ICmnUI_UIItem* const item = bar->FindItem(L"1")->GetItem(1, false);
    const struct {
        const char* what;
        std::function<void()> happens;
        size_t commands;
    } cases[] = {{"stays", [] {}, 1},
                 {"hidden", [&] { item->SetItemVisibility(0); }, 0},
                 {"shown again", [&] { item->SetItemVisibility(1); }, 1},
                 {"another mode", [&] { bar->SetCurrentMode(L"write"); }, 0}};
    for (const auto& [what, happens, commands] : cases) {
        // The focus is set again for each case and before its change, so the key meets an item
        // that had the focus when it was hidden or left.
        bar->SetFocusItem(item, NavigateBy_Next);
        happens();
        // Cleared after the change and before the key, so the count below belongs to this key
        // alone.
        frame.commands.clear();
        MSG key{.hwnd = bar->GetSafeHwnd(), .message = WM_KEYDOWN, .wParam = VK_SPACE};
        bar->PreTranslateMessage(&key);
        RunMessages();
        EXPECT_EQ(frame.commands.size(), commands) << what;
    }
    bar->SetCurrentMode(L"draw");
    bar->SetFocusItem(item, NavigateBy_Next);
    bar->ContainerSetDockPosition(DockPosition_Left);
    // Docking at the left creates the item again. The bar's focus and the item's own focus state
    // are two records, and neither may remain.
    EXPECT_FALSE(bar->GetFocusItem() || item->IsKeyboardFocusOnItem()) << "the item was created again";
}

TEST_F(ToolbarTest, AnEmptyToolbarIsVisibleWhileCustomizing) {
    Show();
    // Five removals are needed for three items and two separators. The index stays 0 because the
    // remaining entries move up.
    for (int i = 0; i < 5; ++i) manager.GetBarDataMgr()->RemoveBarItem(L"bar", Str(), 0, true);
    for (const bool isCustomizing : {false, true, false}) {
        manager.GetFrameWorkMgrPriv()->DragMgr().SetCustomizeMode(isCustomizing);
        bar->UpdateItems();
        EXPECT_EQ(bar->IsItemVisible(), isCustomizing);
    }
}

// Compares a partial repaint with a complete one. Item 1 is disabled, which makes it due for
// painting, and is then kept, hidden or removed before the paint happens.
TEST_F(ToolbarTest, ChangesDuringAnUpdateArePainted) {
    const auto picture = [&] {
        // Pending paint messages are handled first, or the pixels would show an older state.
        RunMessages();
        std::vector<SkColor> pixels;
        for (int y = 0; y < 30; ++y)
            for (int x = 0; x < 300; ++x) pixels.push_back(HeadlessDisplay::Get().GetPixel({x, y}));
        return pixels;
    };
    // What happens to the item before its window is painted.
    const std::pair<const char*, std::function<void()>> cases[] = {
        {"stays", [] {}},
        {"hidden",
         [&] {
             Item(0).SetForcedHidden(L"test", true, true);
             Resize(300);
         }},
        {"removed", [&] {
             manager.GetBarDataMgr()->RemoveBarItem(L"bar", Str(), 0, true);
             Resize(300);
         }}};
    for (const auto& [name, change] : cases) {
        SCOPED_TRACE(name);
        Show();
        Resize(300);
        bar->UpdateItems();
        const auto before = picture();
        // Changes the look of the item. The next case starts with an enabled item again, because
        // Show registers a new ID.
        frame.enabled.erase(Item(0).GetCommandID());
        bar->UpdateItems();
        change();
        const auto after = picture();
        EXPECT_TRUE(after != before);
        // Everything is painted again without another change. A different picture would mean that
        // the first paint had left out an area.
        bar->Invalidate();
        EXPECT_TRUE(after == picture()) << "something was not painted";
        bar.reset();
    }
}

// The handler runs inside UpdateItems and shortens the very list that is being updated. The ID is
// kept in a variable because Item(0) is another entry afterwards.
TEST_F(ToolbarTest, AnUpdateHandlerMayRemoveItsItem) {
    Show();
    const unsigned id = Item(0).GetCommandID();
    frame.onUpdate = [&] { manager.GetBarDataMgr()->RemoveBarItem(L"bar", Str(), 0, true); };
    frame.enabled = {id};
    bar->UpdateItems();
    EXPECT_NE(Item(0).GetCommandID(), id);
}

// Plays a whole session: open by click, change menus by pointer, run an entry, close with Escape
// and walk on with the arrow key.
TEST_F(ToolbarTest, MenusOpenFromTheMenuBar) {
    Show(L"menubar", L"main");
    bar->UpdateItems();
    Resize(300);
    WCmnUI_BarDataMgr& bars = *manager.GetBarDataMgr();
    HeadlessDisplay& display = HeadlessDisplay::Get();
    display.Click(RectOf(0).CenterPoint());
    Idle();
    ASSERT_EQ(bars.GetBarInstanceCount(L"fileMenu"), 1u);
    display.MovePointer(RectOf(1).CenterPoint());
    Idle();
    EXPECT_EQ(bars.GetBarInstanceCount(L"fileMenu"), 0u) << "the pointer is on the next item";
    ASSERT_EQ(bars.GetBarInstanceCount(L"editMenu"), 1u);

    auto* const menu = dynamic_cast<WToolbarContainer*>(*bars.GetBarInstances(L"editMenu").begin());
    CRect entry;
    menu->GetScreenRect(entry);
    // The menu has a single entry, so the centre of the menu hits it. The menu is closed by the
    // click, so its pointer must not be used after this.
    display.Click(entry.CenterPoint());
    Idle();
    EXPECT_EQ(frame.commands.size(), 1u);
    EXPECT_EQ(bars.GetBarInstanceCount(L"editMenu"), 0u);

    display.Click(RectOf(0).CenterPoint());
    Idle();
    ASSERT_EQ(bars.GetBarInstanceCount(L"fileMenu"), 1u);
    display.Key(VK_ESCAPE);
    display.Run();
    Idle();
    EXPECT_EQ(bars.GetBarInstanceCount(L"fileMenu"), 0u);
    EXPECT_EQ(bar->GetFocusItem(), &Item(0)) << "Escape closes only the menu";
    display.Key(VK_RIGHT);
    display.Run();
    Idle();
    EXPECT_EQ(bar->GetFocusItem(), &Item(1));
    // With no menu open, the arrow key moves the focus without opening the next menu.
    EXPECT_EQ(bars.GetBarInstanceCount(L"editMenu"), 0u);
}

TEST_F(ToolbarTest, AltMovesTheFocusToTheMenuBarAndBack) {
    Show(L"menubar", L"main");
    bar->UpdateItems();
    Resize(300);
    auto* const filter = dynamic_cast<IFrameMessageFilter*>(bar.get());
    CPoint pointer(10, 10);
    // Passes messages directly to the filter of the bar, as if they were meant for the frame. The
    // default state has bit 29 set, which Windows uses to say that Alt is down.
    const auto send = [&](UINT message, WPARAM key, LPARAM state = 0x20000000) {
        MSG msg{.hwnd = frame.m_hWnd, .message = message, .wParam = key, .lParam = state, .pt = pointer};
        return filter->FilterFrameMessage(&msg);
    };
    const auto pressAlt = [&](UINT between) {
        send(WM_SYSKEYDOWN, VK_MENU);
        // Bit 30 is set in addition to bit 29: the key was already down, so this is a repeat and
        // not a second press.
        send(WM_SYSKEYDOWN, VK_MENU, 0x60000000);  // Alt is held
        // With 0 nothing comes between press and release. Otherwise the message tells whether the
        // press still counts as Alt alone.
        if (between) send(between, 0);
        send(WM_SYSKEYUP, VK_MENU);
        return bar->GetFocusItem();
    };
    const auto showsMnemonics = [&] {
        CMNUI_ITEM_APPEARANCE face;
        Item(0).GetItemAppearance(face);
        return (face.faceFlags & ItemFace_PlainMarkup) != 0;
    };
    // The messages all carry the point (10, 10). It is new to the bar in this first press and
    // cancels it. In the third press the same point means that the pointer has not moved, so Alt
    // counts.
    EXPECT_EQ(pressAlt(WM_MOUSEMOVE), nullptr);
    EXPECT_FALSE(showsMnemonics());
    EXPECT_EQ(pressAlt(WM_SYSKEYDOWN), nullptr) << "a shortcut with Alt";
    EXPECT_EQ(pressAlt(WM_MOUSEMOVE), &Item(0)) << "the pointer rests";
    EXPECT_TRUE(showsMnemonics());
    // Alt toggles: with the focus on the bar, the next press takes it away, and the mnemonics with
    // it.
    EXPECT_EQ(pressAlt(0), nullptr);
    EXPECT_FALSE(showsMnemonics());

    send(WM_SYSKEYDOWN, VK_MENU);
    send(WM_KEYUP, VK_MENU);  // reported when Alt is released while Ctrl is held
    EXPECT_EQ(pressAlt(0), &Item(0)) << "the next press counts";
    EXPECT_EQ(pressAlt(0), nullptr);
    frame.SetCapture();
    EXPECT_EQ(pressAlt(0), nullptr) << "Alt is a modifier during a drag";
    ReleaseCapture();
    // Idle lets the pressed key take effect before Alt is sent. Shift has to be released again
    // below, or the later presses would be ignored as well.
    HeadlessDisplay::Get().PressKey(VK_SHIFT), Idle();
    EXPECT_EQ(pressAlt(0), nullptr) << "Shift+Alt may change the keyboard layout";
    HeadlessDisplay::Get().ReleaseKey(VK_SHIFT), Idle();

    send(WM_SYSKEYDOWN, VK_MENU);
    // "E" is the mnemonic of "&Edit". The result true means that the filter has handled the
    // message, so the frame must not process it again.
    EXPECT_TRUE(send(WM_SYSKEYDOWN, 'E'));
    Idle();
    EXPECT_EQ(manager.GetBarDataMgr()->GetBarInstanceCount(L"editMenu"), 1u);
    // While the menu is open, the bar does not receive the release of Alt. After Escape has closed the menu,
    // the next press of Alt must still move the focus to the bar.
    HeadlessDisplay::Get().Key(VK_ESCAPE);
    Idle();
    EXPECT_EQ(pressAlt(0), &Item(0));
}

TEST_F(ToolbarTest, TheOverflowButtonShowsTheRemainingItems) {
    Show();
    const int width = Preferred().cx - 20;
    bar->UpdateItems();
    Resize(width);
    // Clicks near the right end, where the overflow button is, and returns whether the pop-up is
    // open afterwards. The point is computed from the fixed width, so the bar must have that width
    // at each click.
    const auto click = [&] {
        HeadlessDisplay::Get().Click(CPoint(width - 12, Preferred().cy / 2));
        Idle();
        return manager.GetInterface<IUserInterfaceMgr>()->IsFrameOpen(L"tmsfrmwk_overflowbar_horizontal",
                                                                      nullptr);
    };
    EXPECT_TRUE(click());
    auto* const source = Framework::FindDataSource<WQuickCustomizeDS>(manager.GetDataContext());
    // The delegate asks the data source at each call, so the same object shows the list before and
    // after a change of width.
    const TmsUtils::Delegate<WXmlNode()> rest{
        source->GetDelegateMemento(L"get_OverflowList", TypeOf<WXmlNode()>())};
    EXPECT_TRUE(rest().DoesNodeExist(L"itemData[@guid='3']"));
    EXPECT_FALSE(rest().DoesNodeExist(L"itemData[@guid='2']"));
    // The bar is now 50 pixels narrower than it needs to be, so item 2 has to join item 3 in the
    // list.
    Resize(width - 30);
    EXPECT_TRUE(rest().DoesNodeExist(L"itemData[@guid='2']"))
        << "the open pop-up shows what does not fit now";
    Resize(width);
    EXPECT_FALSE(click()) << "the second click closes it";
    EXPECT_TRUE(click());
    MSG escape{.hwnd = bar->m_hWnd, .message = WM_KEYDOWN, .wParam = VK_ESCAPE};
    bar->PreTranslateMessage(&escape);
    Idle();
    EXPECT_FALSE(
        manager.GetInterface<IUserInterfaceMgr>()->IsFrameOpen(L"tmsfrmwk_overflowbar_horizontal", nullptr));
}

// Several bars may have modes with the same GUID, for example if these are bound to the same value.
TEST_F(ToolbarTest, QuickCustomizingListsTheItemsOfItsOwnBar) {
    // Makes the other bar with a mode "draw" known first. A search by the mode alone could find
    // its item 3 instead of item 1 of "modal".
    manager.GetBarDataMgr()->FindAppBarData(L"otherModal");
    Show(L"toolbar", L"modal");
    auto* const source = Framework::FindDataSource<WQuickCustomizeDS>(manager.GetDataContext());
    source->SetTargetBar(L"modal");
    const TmsUtils::Delegate<WXmlNode()> items{
        source->GetDelegateMemento(L"get_UIItemsList", TypeOf<WXmlNode()>())};
    EXPECT_TRUE(items().DoesNodeExist(L".//itemData[@item-guid='1']"));
}

// Shows the bar through the user interface manager instead of Show, so the member "bar" stays
// empty. The floating window needs a frame template of the category "toolbar", which is added to
// the configuration first.
TEST_F(ToolbarTest, AToolbarWithoutAPlaceFloatsInOneRow) {
    AddItems();
    Application()
        .GetRootNode()
        .GetNode(L"/uiConfig")
        .CreateChild(L"frame")
        .CreateChild(L"templates")
        .CreateChild(L"frame")
        .Attribute(L"@category")
        .SetString(L"toolbar");
    const WXmlNode description = Application().GetRootNode().GetNode(L"/uiConfig/frame");
    description.GetNode(L"templates/frame")
        .CreateChild(L"container")
        .Attribute(L"@contentNode")
        .SetBool(true);
    description.CreateChild(L"container");
    auto* const ui = UIMgrOf(&manager);
    ASSERT_TRUE(ui->CreateMainFrame(description, manager.GetDataContext(), nullptr, false));
    const CPoint corner(40, 60);
    ASSERT_EQ(ui->ShowToolbar(L"bar", WCmnUI_Guid(), manager.GetDataContext(), &corner), L"bar");
    Idle();
    auto* const shown =
        dynamic_cast<WToolbarContainer*>(*manager.GetBarDataMgr()->GetBarInstances(L"bar").begin());
    ASSERT_TRUE(shown);
    CRect rect;
    shown->GetScreenRect(rect);
    EXPECT_EQ(rect.TopLeft(), corner);
    // Three buttons in one row are much wider than high. Wrapped into several rows, they would
    // fail this comparison.
    EXPECT_GT(rect.Width(), 3 * rect.Height());

    const CPoint elsewhere(90, 70);
    CRect main, after;
    manager.GetFrameWnd()->GetWindowRect(&main);
    EXPECT_TRUE(manager.GetBarDataMgr()->MoveFloatingBar(L"bar", elsewhere));
    // The bar is a child window, so its topmost parent is the floating window that has to be at
    // the new place. The main frame must not move with it.
    GetWindowRect(GetAncestor(shown->m_hWnd, GA_ROOT), &rect);
    EXPECT_EQ(rect.TopLeft(), elsewhere);
    manager.GetFrameWnd()->GetWindowRect(&after);
    EXPECT_EQ(after, main);

    _ICmnUI_UIItemContainer* const holder = shown->GetItemContainer();
    ASSERT_TRUE(holder);
    const auto gap = [&] {
        Idle();
        return ItemOf(*shown, 1).GetLayoutRect().left - ItemOf(*shown, 0).GetLayoutRect().right;
    };
    EXPECT_EQ(gap(), 2);
    // The 7 is just a mark that differs from the 0 left by a reset. A size set through the manager
    // must keep it, while a size set on the bar's own data clears it.
    holder->SetValueB(7);
    manager.GetBarDataMgr()->SetBarImageSize(L"bar", 3);
    EXPECT_EQ(holder->GetValueB(), 7u);
    EXPECT_EQ(gap(), 4) << "as wide as in a docked one";
    shown->GetScreenRect(rect);
    EXPECT_GT(rect.Width(), 3 * rect.Height()) << "larger, and still one row";
    shown->GetBarData()->SetBarImageSize(2);
    EXPECT_EQ(holder->GetValueB(), 0u) << "reset by a change of the bar itself";

    manager.GetBarDataMgr()->SetBarItemFace(L"bar", ItemFace_ImageOnly);
    manager.GetBarDataMgr()->RebuildBarInstances(L"bar");
    // The item face must be written to the user document, and rebuilding the bar must not lose it.
    EXPECT_STREQ(User()
                     .GetRootNode()
                     .GetNode(L"commandBars/commandBarData[@guid='bar']/toolbar")
                     .Attribute(L"@itemFace")
                     .GetString()
                     .c_str(),
                 L"imageOnly");

    // Unlike the docked bar in the test above, an empty floating bar stays visible even without
    // customizing.
    for (int i = 0; i < 5; ++i) manager.GetBarDataMgr()->RemoveBarItem(L"bar", Str(), 0, true);
    Idle();
    EXPECT_TRUE(shown->IsVisible()) << "items can be dropped into the empty bar";
    // These frames belong to the user interface manager, so resetting "bar" in the destructor
    // would not close them.
    ui->CloseAllFrames();
}

TEST_F(ToolbarTest, AComponentMayBeRemovedWhileItsButtonsAreShown) {
    // Item 2 is assigned to the component before the bar is created, so that the removal concerns
    // a button already shown.
    Application()
        .GetRootNode()
        .GetNode(L"items/itemData[@guid='2']")
        .Attribute(L"@component")
        .SetString(L"extra");
    Show();
    Resize(Preferred().cx);
    manager.RemoveComponent(L"extra");
    Idle();
    // The button must survive the removal, and creating the bar again must still find the item.
    EXPECT_EQ(Item(2).GetGUID(), L"2");
    bar.reset();
    Show();
    EXPECT_EQ(Shown(), L"1|2|3") << "the documents still have it";
}
