#include "binding/IDataContext.h"
#include "commandbars/BarDataMgr.h"
#include "commandbars/ToolBarData.h"
#include "commandbars/ToolbarContainer.h"
#include "commandbars/tests/framework.h"
#include "core/IUIItemFactory.h"
#include "core/UIItemCreators.h"
#include "items/IItemBundle.h"
#include "items/IModeData.h"
#include "items/WindowMover.h"
#include "platform/display.h"
#include "uiconfig/CommandBarGIP.h"
#include "uiconfig/IGlobalItemPropMgr.h"

namespace {

class ToolbarTest : public FrameworkTest {
protected:
    ToolbarTest() {
        Application().LoadFromString(
            LR"(<uiConfig>
            <items><itemData guid="1" userCaption="One"/><itemData guid="2" userCaption="Two"/><itemData guid="3" userCaption="Three"/><itemData guid="line"/></items>
            <commandBars><commandBarData guid="bar" type="toolbar"><toolbar itemFace="textOnly">
              <item guidRef="1"/><item guidRef="line"/><item guidRef="2"/><item guidRef="line"/><item guidRef="3"/>
            </toolbar></commandBarData></commandBars></uiConfig>)");
        manager.GetDataContext()->AddDataSource(CAppPrefManager::GetInstance().GetDataSource());
    }
    ~ToolbarTest() override { bar.reset(); }

    void AddItems() {
        using Framework::UI::Experimental::GetUIItemCreators;
        for (const wchar_t* guid : {L"1", L"2", L"3"}) AddItem(guid, GetUIItemCreators().commandButton);
        AddItem(L"line", GetUIItemCreators().spacer);
    }

    void AddItem(const wchar_t* guid, const UIItemCreator& creator) {
        static unsigned id = 2000;
        manager.GetDataContext()->GetGIPMgr()->AddItemProperties(
            guid, new WCmnUI_GlobalItemProperties(&manager, manager.GetDataContext(), guid, creator, ++id));
        frame.enabled.insert(id);
    }

    void Show(const wchar_t* element = L"toolbar") {
        IDataContext* const context = manager.GetDataContext();
        auto node = std::make_unique<WXmlCompositeNode>(Application(), User(),
                                                        L"commandBars/commandBarData[@guid='bar']/toolbar");
        node->CreateReadWriteNode(true);
        node->GetReadOnlyNode().Attribute(L"@locked").SetString(locked);
        node->GetReadOnlyNode().Attribute(L"@hidden").SetString(L"false");
        context->GetGIPMgr()->Clear();
        auto* const properties = new WCommandBarGIP(&manager, context, L"bar", L"toolbar", std::move(node));
        properties->SetType(element);
        context->GetGIPMgr()->AddItemProperties(L"bar", properties);
        AddItems();
        auto* const factory = manager.GetInterface<_ICmnUI_UIItemFactory>();
        bar.reset(dynamic_cast<WToolbarContainer*>(
            factory->CreateCompositeItemVisualChild(L"bar", context, Str())));
        ASSERT_TRUE(bar);
        ASSERT_TRUE(bar->AsUIItem()->CreateItem(&frame));
    }
    CSize Preferred() { return bar->GetLayoutProperties(CMNUI_DOCK_POSITION(CMNUI_DOCK_TOP)).preferred; }
    void Resize(int width) {
        Framework::WWindowMover mover;
        static_cast<Framework::ILayoutItem&>(*bar).LayoutInRect(CRect(0, 0, width, Preferred().cy), mover);
    }
    _ICmnUI_UIItem& Item(unsigned index) {
        _ICmnUI_ItemBundle* bundle = nullptr;
        bar->GetContainerData()->GetModeData(Str())->GetBundleAt(index, &bundle);
        return *bundle->GetItem(1, false);
    }
    CRect RectOf(unsigned index) { return Item(index).GetLayoutRect(); }
    std::wstring Shown() {
        std::wstring text;
        for (unsigned i = 0; i < bar->GetContainerData()->GetModeData(Str())->GetCount(); ++i)
            if (Item(i).IsItemVisible())
                text += Item(i).GetGUID() == L"line" ? L"|" : Item(i).GetGUID().GetString();
        return text;
    }

    Str locked = L"true";
    std::unique_ptr<WToolbarContainer> bar;
};

}  // namespace

TEST_F(ToolbarTest, OverflowKeepsWhatFits) {
    Show();
    const int all = Preferred().cx;
    const struct {
        int width;
        const wchar_t* shown;
    } cases[] = {{all, L"1|2|3"}, {all - 20, L"1|2"}, {all / 2, L"1"}, {all, L"1|2|3"}};
    for (const auto& [width, shown] : cases) {
        Resize(width);
        EXPECT_EQ(Shown(), shown) << "width " << width;
    }
}

TEST_F(ToolbarTest, TheGripperTakesNothingFromTheItems) {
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
    bar->UpdateItems();
    HeadlessDisplay::Get().Click(RectOf(2).CenterPoint());
    RunMessages();
    EXPECT_EQ(frame.commands, std::vector<UINT>{Item(2).GetCommandID()});
}

TEST_F(ToolbarTest, AMenuIsOneColumn) {
    Show(L"menu");
    Resize(Preferred().cx);
    EXPECT_EQ(Shown(), L"1|2|3");
    for (unsigned i = 1; i < 5; ++i) EXPECT_EQ(RectOf(i).top, RectOf(i - 1).bottom);
}

TEST_F(ToolbarTest, ItHearsOfChangesOfItsBar) {
    // Whoever hears of a new bar may ask it anything.
    struct Listener {
        WCmnUI_BarDataMgr& bars;
        size_t known = 0;
        void OnListChanged() {
            for (auto* live : WCmnUI_BarDataMgr::Instances(bars.GetBarInstances(L"bar"))) {
                EXPECT_TRUE(live->GetDataContext() && !live->IsFloating() && !live->IsInFlyout() &&
                            !live->IsVisible());
                ++known;
            }
        }
    } listener{*manager.GetBarDataMgr()};
    const auto onChanged = TmsUtils::MakeDelegate<&Listener::OnListChanged>(&listener);
    IAppEventBroadcaster::GetInstance().AddListener(L"ToolbarListChanged", onChanged);
    Show();
    IAppEventBroadcaster::GetInstance().RemoveListener(L"ToolbarListChanged", onChanged);
    EXPECT_EQ(listener.known, 1u);

    listener.bars.RemoveBarItem(L"bar", Str(), 0, true);
    Resize(Preferred().cx);
    EXPECT_EQ(Shown(), L"2|3");
    listener.bars.ResetBar(L"bar", false);
    Resize(Preferred().cx);
    EXPECT_EQ(Shown(), L"1|2|3");
    bar.reset();
    EXPECT_EQ(listener.bars.GetBarInstanceCount(L"bar"), 0u);
}
