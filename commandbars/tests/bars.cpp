/*
 * Tests the manager of toolbar and menu data against a small application document with four bars.
 * The fixture fills that document and registers the items. The tests then look bars up, change
 * them through their data objects or have native menus built, and compare the result with the
 * objects and with the user document. That document starts empty, so a node found there comes from
 * the test or from the calls it makes.
 */
#include "binding/IDataContext.h"
#include "commandbars/BarDataMgr.h"
#include "commandbars/CommandHandlingEmulator.h"
#include "commandbars/ToolBarData.h"
#include "commandbars/tests/framework.h"
#include "core/UIItemCreators.h"
#include "items/IItemBundle.h"
#include "items/IModeData.h"
#include "uiconfig/GlobalItemProperties.h"
#include "uiconfig/IGlobalItemPropMgr.h"

using Framework::Internal::IBarData;

namespace {

// Sets up bars that depend on one another: third follows follower, which follows standard, and the
// button more in loop opens loop itself.
class BarTest : public FrameworkTest {
protected:
    BarTest() {
        // The outer and repeated line entries of loop matter for the native menu test, which
        // expects its six items to shrink to three.
        Application().LoadFromString(
            LR"(<uiConfig>
            <items><itemData guid="open"/><itemData guid="save"/><itemData guid="line"/><itemData guid="more" flyoutBarRef="loop"/></items>
            <commandBars>
              <commandBarData guid="standard" type="toolbar" nonLocalizableName="Standard" userCaption="Standard">
                <toolbar itemFace="textOnly"><item guidRef="open"/><item guidRef="save"/></toolbar></commandBarData>
              <commandBarData guid="follower" type="toolbar" synchAttributesWith="standard"><toolbar/></commandBarData>
              <commandBarData guid="third" type="toolbar" synchAttributesWith="follower"><toolbar/></commandBarData>
              <commandBarData guid="loop" type="menu" userCaption="Loop"><menu>
                <item guidRef="line"/><item guidRef="open"/><item guidRef="line"/><item guidRef="line"/><item guidRef="more"/>
                <item guidRef="line"/></menu></commandBarData>
            </commandBars></uiConfig>)");
        using Framework::UI::Experimental::GetUIItemCreators;
        AddItem(L"open", GetUIItemCreators().commandButton, 1001);
        AddItem(L"save", GetUIItemCreators().commandButton, 1002);
        AddItem(L"line", GetUIItemCreators().spacer, 0);
        AddItem(L"more", GetUIItemCreators().menuButton, 0);
    }

    void AddItem(const wchar_t* guid, const UIItemCreator& creator, unsigned id) {
        Context()->GetGIPMgr()->AddItemProperties(
            guid, new WCmnUI_GlobalItemProperties(&manager, Context(), guid, creator, id));
    }
    IDataContext* Context() { return manager.GetDataContext(); }
    WCmnUI_BarDataMgr& Bars() { return *manager.GetBarDataMgr(); }
    // Asks the user document alone, so a bar that is defined just in the application document does
    // not count as stored.
    bool IsStored(const wchar_t* bar) {
        return User().GetRootNode().DoesNodeExist(
            WXPath::Format(L"commandBars/commandBarData[@guid='%s']", bar));
    }
    // Puts a space after each guid, also the last one, so the expected texts end with a space and
    // an empty list gives an empty text.
    static std::wstring Join(const std::vector<Str>& guids) {
        std::wstring text;
        for (const Str& guid : guids) text += guid.ToStdString() + L" ";
        return text;
    }
};

}  // namespace

TEST_F(BarTest, EachBarHasOneDataObjectPerContext) {
    IDataContext* const other = Context()->CreateChildDataContext(L"Other", L"other");
    WCmnUI_ToolBarData* const others = Bars().FindBarData(L"standard", other);
    // The name has to lead to the child context's object here, since the application's own object
    // is not asked for until the next line.
    EXPECT_EQ(Bars().FindBarDataByName(L"Standard"), others);
    WCmnUI_ToolBarData* const bar = Bars().FindAppBarData(L"standard");
    ASSERT_TRUE(bar);
    EXPECT_EQ(Bars().FindAppBarData(L"STANDARD"), bar);
    EXPECT_NE(others, bar);
    IDataContext::Destroy(other);
    EXPECT_EQ(Bars().FindBarDataByName(L"Standard"), bar);
    // A guid with quotes and XPath characters has to be treated as an unknown name, not as part of
    // the query.
    EXPECT_EQ(Bars().FindAppBarData(L"x'] | //*['"), nullptr);

    // The guids come sorted, not in the order of the document, which starts with standard.
    EXPECT_EQ(Join(Bars().GetAllBarGuids()), L"follower loop standard third ");
    // The result holds the bar itself and the bar it follows, but not third, which follows it in
    // turn.
    EXPECT_EQ(Join(Bars().GetSynchronizedBarGuids(L"follower")), L"follower standard ");
    EXPECT_STREQ(Bars().GetNewBarName().c_str(), L"Toolbar 1");
}

TEST_F(BarTest, SettingsAreSavedInTheUsersDocument) {
    WCmnUI_ToolBarData& bar = *Bars().FindAppBarData(L"standard");
    EXPECT_EQ(bar.GetFaceFlags(), 1u);
    EXPECT_EQ(bar.GetBarImageSize(), 1u);
    EXPECT_TRUE(bar.IsEnabled() && bar.IsListed() && bar.CanMove());
    bar.SetFaceFlags(11);
    bar.SetBarImageSize(3);
    bar.SetCanMove(false);
    bar.SetCaption(L"Mine");
    const WXmlNode user = User().GetRootNode().GetNode(L"commandBars/commandBarData[@guid='standard']");
    EXPECT_STREQ(user.Attribute(L"toolbar/@itemFace").GetString().c_str(), L"textBelowImage");
    EXPECT_STREQ(user.Attribute(L"toolbar/@imageSize").GetString().c_str(), L"large");
    EXPECT_STREQ(user.Attribute(L"@userCaption").GetString().c_str(), L"Mine");
    EXPECT_EQ(Bars().FindBarDataByName(L"Mine"), &bar);
    EXPECT_FALSE(bar.CanMove());
}

TEST_F(BarTest, TheUserCreatesAndDeletesBars) {
    struct Listener {
        void OnChanged() { ++changes; }
        int changes = 0;
    } listener;
    const auto onChanged = TmsUtils::MakeDelegate<&Listener::OnChanged>(&listener);
    IAppEventBroadcaster::GetInstance().AddListener(L"ToolbarListChanged", onChanged);
    EXPECT_TRUE(Bars().CreateBar(L"mine", Context(), WCmnUI_BarDataMgr::Toolbar, L"Mine", {}));
    EXPECT_TRUE(Bars().CreateBar(L"menu", Context(), WCmnUI_BarDataMgr::Menu, L"Menu", {}));
    EXPECT_FALSE(Bars().CreateBar(L"mine", Context(), WCmnUI_BarDataMgr::Toolbar, L"Again", {}));
    constexpr int unknownKind = 7;
    EXPECT_FALSE(Bars().CreateBar(L"odd", Context(), unknownKind, L"Odd", {}));
    EXPECT_FALSE(IsStored(L"odd"));
    // The delegate points to a local object, so it has to be removed before the test ends.
    IAppEventBroadcaster::GetInstance().RemoveListener(L"ToolbarListChanged", onChanged);
    EXPECT_EQ(listener.changes, 1);

    // DeleteBar accepts mine after this call but refuses standard, which the application document
    // defines.
    Bars().FindAppBarData(L"mine")->SetState(IBarData::UserBar);
    User()
        .GetRootNode()
        .EnsureDescendantExists(L"states/state/container")
        .Attribute(L"@guidRef")
        .SetString(L"mine");
    // Makes the button more open mine instead of loop, so that deleting mine leaves the button
    // without a menu. The container above is a second reference that has to go with the bar.
    User().GetRootNode().EnsureDescendantExists(L"items/itemData[@guid='more'][@flyoutBarRef='mine']");
    _ICmnUI_ModeData& standard = *Bars().FindAppBarData(L"standard")->GetCurrentModeData();
    standard.InsertItem(L"more", 1, false);
    EXPECT_FALSE(Bars().DeleteBar(L"standard"));
    EXPECT_TRUE(Bars().DeleteBar(L"mine"));
    EXPECT_EQ(standard.IndexOfGuid(L"more"), -1) << "a button without a menu is left";
    EXPECT_FALSE(IsStored(L"mine"));
    EXPECT_FALSE(User().GetRootNode().DoesNodeExist(L"states//*[@guidRef='mine']"));

    Bars().FindAppBarData(L"menu")->SetState(IBarData::TemporaryBar);
    EXPECT_EQ(Join(Bars().GetTemporaryBarGuids()), L"menu ");
    Bars().DeleteAll();
    EXPECT_FALSE(IsStored(L"menu"));
}

TEST_F(BarTest, ResettingABarRestoresTheApplicationsVersion) {
    _ICmnUI_ItemBundle* bundle = nullptr;
    ASSERT_TRUE(Bars().FindAppBarData(L"standard")->GetModeData(Str())->GetBundleAt(1, &bundle));
    // Index 1 is save. The bar loses open at index 0 below, so this item stays in the bar, and the
    // same reference shows its length before and after the reset.
    WCmnUI_GlobalItemProperties& field = bundle->GetPrimaryItemProperties();
    const CSize length = field.GetLength();
    field.SetLength(300);
    Bars().FindAppBarData(L"standard")->GetModeData(Str())->RemoveAt(0, true);
    EXPECT_EQ(Bars().FindAppBarData(L"standard")->GetModeData(Str())->GetCount(), 1u);
    EXPECT_TRUE(Bars().ResetBar(L"standard", false));
    EXPECT_EQ(field.GetLength(), length);
    EXPECT_EQ(Bars().FindAppBarData(L"standard")->GetModeData(Str())->GetCount(), 2u);

    ASSERT_TRUE(Bars().CreateBar(L"mine", Context(), WCmnUI_BarDataMgr::Toolbar, L"Mine", {}));
    EXPECT_TRUE(Bars().ResetBar(L"mine", false));
    EXPECT_TRUE(IsStored(L"mine")) << "the application does not define this bar";
}

TEST_F(BarTest, NativeMenusOfBarsThatOpenEachOtherHaveALimitedDepth) {
    EXPECT_EQ(Join(Bars().GetFlyoutBarGuids(L"loop")), L"loop ");
    const HMENU menu = Bars().BuildNativeMenu(L"loop", true);
    ASSERT_EQ(GetMenuItemCount(menu), 3);  // no separators at the ends, and only one in between
    EXPECT_EQ(GetMenuItemID(menu, 0), 1001u);
    EXPECT_EQ(GetMenuItemID(menu, 1), 0u);
    int depth = 1;
    // Index 2 is the button more, whose submenu is loop again. The outer menu counts as 1, so nine
    // nested copies follow until a menu has no submenu at that place.
    for (HMENU inner = GetSubMenu(menu, 2); inner; inner = GetSubMenu(inner, 2)) ++depth;
    EXPECT_EQ(depth, 10);
    DestroyMenu(menu);
}

TEST_F(BarTest, ItemsWithoutACommandGetAnIdForNativeMenus) {
    WCommandHandlingEmulator& emulator = Bars().CommandEmulator();
    EXPECT_EQ(emulator.GetCommandId(L"a"), 22992u);
    EXPECT_EQ(emulator.GetCommandId(L"b"), 22993u);
    EXPECT_EQ(emulator.GetCommandId(L"A"), 22992u);
    // 22994 would be the next id but belongs to no item yet, so the command is not handled.
    EXPECT_FALSE(emulator.OnCmdMsg(22994, CN_COMMAND, nullptr, nullptr));
    // Together with a and b this asks for 3501 ids, which would end at 26492. The next item gets
    // 0, while an id given earlier stays the same.
    for (int i = 0; i < 3499; ++i) emulator.GetCommandId(Str::Format(L"item %d", i));
    EXPECT_EQ(emulator.GetCommandId(L"one too many"), 0u);
    EXPECT_EQ(emulator.GetCommandId(L"b"), 22993u);
}
