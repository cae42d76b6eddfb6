// Dragging items off, along and between bars while the user customizes them.

#include <gtest/gtest.h>

#include "binding/DataContext.h"
#include "commandbars/BarDataMgr.h"
#include "commandbars/ToolBarData.h"
#include "items/DragMgr.h"
#include "items/DropSource.h"
#include "items/IModeData.h"
#include "items/TmpContainerData.h"
#include "items/WindowMover.h"
#include "items/tests/fakes.h"
#include "platform/display.h"
#include "tests/support/framework-manager.h"
#include "uiconfig/GlobalItemPropMgr.h"

using Str = TmsStringT<wchar_t>;

namespace {

// A bar manager whose bars live in one small document. What the drag manager changes through the
// overridden functions ends up in that document, and Items reads it back.
class Bars : public WCmnUI_BarDataMgr {
public:
    explicit Bars(FakeFrameworkManager& manager) : WCmnUI_BarDataMgr(&manager), manager(manager) {}
    void Reset() {
        // The bar data refer to nodes of the document, so they go before the document is loaded
        // again.
        data.clear();
        user.LoadFromString(L"<uiConfig><commandBars/></uiConfig>");
        Add(L"one", {L"a", L"b", L"c", L"d"});
        Add(L"two", {L"a"});
    }
    void Add(const wchar_t* guid, std::initializer_list<const wchar_t*> items) {
        WCmnUI_ToolBarData::CreateBarElement(user.GetRootNode().GetNode(L"commandBars"), guid, Toolbar, guid);
        // Both documents of the composite node are `user`, so changes to the bar are written where
        // Items looks for them.
        const WXmlCompositeNode node(user, user,
                                     WXPath::Format(L"commandBars/commandBarData[@guid='%s']", guid));
        const WXmlNode bar = node.GetReadWriteNode().CreateChild(L"toolbar");
        for (const wchar_t* item : items) bar.CreateChild(L"item").Attribute(L"@guidRef").SetString(item);
        data[guid] =
            std::make_unique<WCmnUI_ToolBarData>(&manager, manager.context, node, L"/toolbar", false);
        // The item elements must exist by now, because Load builds the data from them.
        ASSERT_TRUE(data[guid]->Load());
    }
    // Joins the guids without separators: "acdb" means the items a, c, d and b, in this order.
    Str Items(const wchar_t* guid) {
        Str items;
        for (const WXmlNode& item :
             user.GetRootNode().GetNodes(WXPath::Format(L"//commandBarData[@guid='%s']//item", guid)))
            items += item.Attribute(L"@guidRef").GetString();
        return items;
    }

    // Returns null for a bar that was not added, such as "gone". The pointer is valid until the
    // next Reset, or until the bar is added again.
    Framework::Internal::IBarData* GetBarData(const WCmnUI_Guid& bar) override {
        const auto found = data.find(bar);
        return found == data.end() ? nullptr : found->second.get();
    }
    const Instances& GetBarInstances(const WCmnUI_Guid&) override { return none; }
    void RebuildBarInstances(const WCmnUI_Guid&) override {}
    void RemoveBarItem(const WCmnUI_Guid& bar, const Str& mode, unsigned index, bool) override {
        GetBarData(bar)->GetModeData(mode)->RemoveAt(index, true);
    }
    Str GetNewBarName() override { return L"New"; }
    // The drag manager chooses the guid of a new bar, so it is recorded here for the test to find
    // the bar.
    bool CreateBar(const WCmnUI_Guid& bar, IDataContext*, int, const Str&, const WXmlNode&) override {
        Add(bar, {});
        created = bar.GetString();
        return true;
    }

    Str created;

private:
    FakeFrameworkManager& manager;
    WXmlDoc user;
    // Declared after `user`, so that the bar data are destroyed before the document to which their
    // nodes belong.
    std::map<WCmnUI_Guid, std::unique_ptr<WCmnUI_ToolBarData>> data;
    Instances none;
};

// Stands for a bar on the screen. It creates no window of its own but borrows the one of the test,
// so `window` must be set before its window functions are called.
class Bar : public BarWindow<FakeContainer> {
public:
    Bar(const wchar_t* guid, _ICmnUI_UIItemContainerData* data) : BarWindow(guid), data(data) {}
    _ICmnUI_UIItemContainerData* GetContainerData() override { return data; }
    void GetPlatformWindow(Framework::PEHandle& handle) override {
        handle = Framework::PEHandle(window->m_hWnd);
    }
    void ClientToScreen(RECT* rect) const override { window->ClientToScreen(rect); }

private:
    _ICmnUI_UIItemContainerData* data;
};

}  // namespace

// Drags items with the real drag manager. Two sets of data matter: `bars` holds the saved items,
// which the tests compare, and `live` holds the items on the screen, to which drop indices refer.
class DragMgrTest : public testing::Test {
protected:
    DragMgrTest() : context(&manager, L"test", L"", nullptr) {
        manager.context = &context;
        manager.bars = &bars;
        AddItems(context);
        // Must follow the assignment of `manager.context`, because Add passes the context to the
        // bar data.
        bars.Reset();
        window.CreateEx(0, AfxRegisterWndClass(0), nullptr, WS_POPUP | WS_VISIBLE, CRect(100, 100, 300, 130),
                        nullptr, 0);
        drag.SetCustomizeMode(true);
    }

    void AddItems(DataContext& owner) {
        for (const wchar_t* guid : {L"a", L"b", L"c", L"d"})
            owner.GetGIPMgr()->AddItemProperties(
                guid, new WCmnUI_TemporaryGlobalItemProperties(&manager, &owner, guid,
                                                               [] { return new PlainItem; }));
    }

    // Begins to drag an item of the bar "one". `index` counts only the items in the document, not the
    // generated item at the beginning of the bar.
    void Press(unsigned index) { Press(index, context); }
    void Press(unsigned index, DataContext& owner) {
        // Replacing the data destroys the old items while the old bar still exists to be notified;
        // the bar itself is replaced only afterwards.
        live.reset(
            WTmpContainerData::Create(&manager, &owner,
                                      L"<container><item guidRef='a'/><item guidRef='b'/><item guidRef='c'/>"
                                      L"<item guidRef='d'/></container>"));
        // Puts an item at index 0 that the saved bar lacks. Every index on the screen is thus one
        // higher than in the document, which the drag manager must take into account.
        live->GetCurrentModeData()->InsertTemporaryItem(L"a", &context, 0);
        bar = std::make_unique<Bar>(L"one", live.get());
        bar->window = &window;
        _ICmnUI_ItemBundle* bundle = nullptr;
        // Skips the generated item: index 1 gives bundle 2, the item "b".
        ASSERT_TRUE(live->GetCurrentModeData()->GetBundleAt(index + 1, &bundle));
        CMNUI_ITEM_INIT_INFO info;
        bundle->Load(&info);
        bundle->SetContainer(bar.get());
        _ICmnUI_UIItem* const item = bundle->GetItem(1, true);
        Framework::WWindowMover mover;
        // With the window at (100, 100), the item covers 110 to 130 by 105 to 125 on the screen,
        // so the pointer at (120, 115) is in its middle.
        item->LayoutInRect(CRect(10, 5, 30, 25), mover);
        display.MovePointer({120, 115});
        display.PressButton();
        display.Run();
        drag.BeginToolbarDrag(*bar, *item, {120, 115}, &manager);
    }
    // Ends the drag with a chosen effect directly, without a real drop.
    void Finish(DROPEFFECT effect) { drag.FinishDrag(effect); }

    HeadlessDisplay& display = HeadlessDisplay::Get();
    FakeFrameworkManager manager;
    DataContext context;
    Bars bars{manager};
    CWnd window;
    std::unique_ptr<Bar> bar;
    std::unique_ptr<WTmpContainerData> live;  // destroyed before `bar`, which is notified of destroyed items
    WDragMgr drag;
};

// Counting the generated item, "b" is at index 2. Index 5 is after "d" and gives "acdb", index 4
// is before "d" and gives "acbd", indices 2 and 3 are the two sides of "b" itself and change
// nothing, and index 1 is before "a" and gives "bacd".
TEST_F(DragMgrTest, MovesOrCopiesTheItemToTheMarker) {
    const struct {
        DROPEFFECT effect;
        const wchar_t* target;
        int index;  // where the item is dropped; index 0 is before the generated item
        const wchar_t* one;
        const wchar_t* two;
    } cases[] = {
        {DROPEFFECT_MOVE, L"one", 5, L"acdb", L"a"},  {DROPEFFECT_MOVE, L"one", 4, L"acbd", L"a"},
        {DROPEFFECT_MOVE, L"one", 3, L"abcd", L"a"},  {DROPEFFECT_MOVE, L"one", 2, L"abcd", L"a"},
        {DROPEFFECT_MOVE, L"one", 1, L"bacd", L"a"},  {DROPEFFECT_COPY, L"one", 5, L"abcdb", L"a"},
        {DROPEFFECT_MOVE, L"two", -1, L"acd", L"ab"}, {DROPEFFECT_COPY, L"two", -1, L"abcd", L"ab"},
        {DROPEFFECT_MOVE, L"gone", 0, L"abcd", L"a"}, {DROPEFFECT_MOVE, nullptr, 0, L"abcd", L"a"},
    };
    for (const auto& [effect, target, index, one, two] : cases) {
        bars.Reset();
        Press(1);
        display.MovePointer({600, 400});
        display.Run();
        // Only the bar "one" gets the data on the screen. For "two" there are none, and index -1
        // appends the item.
        Bar targetBar(target, target == Str(L"one") ? live.get() : nullptr);
        FakeContainer noBar;
        // "gone" names a bar without data, and `noBar` is a container but no bar. In both cases
        // the item must stay where it was, even though the effect is a move.
        drag.SetDragTarget(target ? static_cast<_ICmnUI_UIItemContainer&>(targetBar) : noBar, L"", index);
        Finish(effect);
        EXPECT_EQ(bars.Items(L"one"), one) << "effect " << effect << " at " << index;
        EXPECT_EQ(bars.Items(L"two"), two) << "effect " << effect << " at " << index;
        // Finish skips the usual end of a drag, so the timer and the button are reset here before
        // the next case presses again.
        drag.StopDragTimer();
        display.ReleaseButton();
        display.Run();
    }
}

// The drag must not depend on the document in which it began. Once that is gone, the properties of
// "b" come from the application's context, which has an item with the same guid.
TEST_F(DragMgrTest, DocumentMayCloseDuringADrag) {
    auto document = std::make_unique<DataContext>(&manager, L"document", L"", &context);
    AddItems(*document);
    Press(1, *document);
    // Items, bar and context are destroyed in this order, since the items notify the bar and refer
    // to the context.
    live.reset();
    bar.reset();
    document.reset();
    EXPECT_EQ(drag.GetItemProperties(), &context.GetGIPMgr()->GetItemProperties(L"b"));
}

// The three drags share one set of bars without a Reset. The first two must therefore leave "abcd"
// intact for the last one, which removes "b".
TEST_F(DragMgrTest, DropOutsideOfBarsRemovesOrCopiesTheItem) {
    const auto run = [&](std::initializer_list<std::function<void()>> steps) {
        Press(1);
        // Each drag first leaves the bar for a place where there is none; the given steps decide
        // how it ends.
        display.QueueStep([&] { display.MovePointer({600, 400}); });
        for (const auto& step : steps) display.QueueStep(step);
        display.Run(600);
        // The drag that is cancelled with Escape has not released the button yet. The next Press
        // needs it up.
        display.ReleaseButton();
        display.Run();
    };
    const auto release = [&] { display.ReleaseButton(); };

    run({[&] { display.Key(VK_ESCAPE); }});
    EXPECT_EQ(bars.Items(L"one"), L"abcd") << "Escape cancels the drag, even if released at once";
    // Control is still down at the release, which makes the drop a copy: the original stays and a
    // new bar receives the second "b".
    run({[&] { display.PressKey(VK_CONTROL); }, release});
    display.ReleaseKey(VK_CONTROL);
    EXPECT_EQ(bars.Items(L"one"), L"abcd");
    EXPECT_EQ(bars.Items(bars.created), L"b") << "a new bar with a copy";
    EXPECT_EQ(bars.GetBarData(bars.created.c_str())->GetState(), Framework::Internal::IBarData::UserBar);
    run({release});
    EXPECT_EQ(bars.Items(L"one"), L"acd");
}
