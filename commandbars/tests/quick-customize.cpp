/*
 * Tests the data source behind a list in which the user checks the items of a toolbar. The fixture
 * builds four bars, two of which serve as flyouts, and talks to the source through its named get_
 * and put_ members. A test picks a target bar, hands back the rows that should stay checked, and
 * then looks for excluded attributes in the user document or reads the list again.
 */
#include "binding/ActiveViewDataContextDS.h"
#include "binding/IDataContext.h"
#include "commandbars/BarDataMgr.h"
#include "commandbars/QuickCustomizeDS.h"
#include "commandbars/ToolBarData.h"
#include "commandbars/tests/framework.h"
#include "core/UIItemCreators.h"
#include "uiconfig/GlobalItemProperties.h"
#include "uiconfig/IGlobalItemPropMgr.h"

namespace {

class QuickCustomizeTest : public FrameworkTest {
protected:
    QuickCustomizeTest() {
        Application().LoadFromString(
            LR"(<uiConfig>
            <items><itemData guid="open" userCaption="&amp;Open"/><itemData guid="line" type="separator"/>
              <itemData guid="more" userCaption="More" flyoutBarRef="fly"/>
              <itemData guid="rest" userCaption="Rest" flyoutBarRef="twice"/>
              <itemData guid="a" caption="A"/><itemData guid="b" userCaption="B"/></items>
            <commandBars>
              <commandBarData guid="bar" type="toolbar"><toolbar>
                <item guidRef="open"/><item guidRef="line"/><item guidRef="more"/></toolbar></commandBarData>
              <commandBarData guid="fly" type="toolbar" userCaption="Fly"><toolbar>
                <item guidRef="a"/><item guidRef="b"/></toolbar></commandBarData>
              <commandBarData guid="wide" type="toolbar"><toolbar>
                <item guidRef="more"/><item guidRef="rest"/></toolbar></commandBarData>
              <commandBarData guid="twice" type="toolbar"><toolbar>
                <item guidRef="a"/><item guidRef="b"/><item guidRef="a"/></toolbar></commandBarData>
            </commandBars></uiConfig>)");
        IDataContext* const context = manager.GetDataContext();
        for (const wchar_t* guid : {L"open", L"more", L"rest", L"a", L"b"})
            context->GetGIPMgr()->AddItemProperties(
                guid, new WCmnUI_GlobalItemProperties(
                          &manager, context, guid,
                          Framework::UI::Experimental::GetUIItemCreators().commandButton, 1000));
        // The result is dropped: the lookup is made for its effect on the bar manager, before the
        // data source works with these bars.
        for (const wchar_t* bar : {L"bar", L"fly", L"wide", L"twice"})
            manager.GetBarDataMgr()->FindAppBarData(bar);
        source = Framework::FindDataSource<WQuickCustomizeDS>(context);
    }

    // The member is found by its name and signature, so a list called X needs a get_X that returns
    // a node.
    WXmlNode Get(const wchar_t* list) {
        const TmsUtils::Delegate<WXmlNode()> get{
            source->GetDelegateMemento(Str(L"get_") + list, TypeOf<WXmlNode()>())};
        return get();
    }
    // Takes rows at every depth in document order, so a flyout comes before its own items, as in
    // Fly A B.
    static std::wstring Texts(const WXmlNode& list) {
        std::wstring text;
        for (const WXmlNode& row : list.GetNodes(L".//itemData[@item-guid]"))
            text += row.Attribute(L"@text").GetString().ToStdString() + L" ";
        return text;
    }
    std::wstring Checked() { return Texts(Get(L"CheckedUIItemsList")); }

    // Checks or unchecks an item as the list control does: gives the data source all rows that are checked
    // afterwards.
    void Toggle(const wchar_t* caption) {
        const WXmlNode rows = Get(L"CheckedUIItemsList").Clone(true);
        const WXPath path = WXPath::Format(L".//itemData[@text='%s']", caption);
        // DeleteNodes returns how many rows it removed. Zero means that the item was unchecked, so
        // its row is copied from the full list, together with the rows below it.
        if (!rows.DeleteNodes(path)) rows.Graft(Get(L"UIItemsList").GetNode(path).Clone(true));
        Check(rows);
    }
    void Check(const WXmlNode& rows) {
        const TmsUtils::Delegate<void(const WXmlNode&)> put{
            source->GetDelegateMemento(L"put_CheckedUIItemsList", TypeOf<void(const WXmlNode&)>())};
        put(rows);
    }
    // Takes the first match in the whole user document, so it suits a guid that occurs once there.
    bool IsExcluded(const wchar_t* item) {
        return User()
            .GetRootNode()
            .GetNode(WXPath::Format(L"//item[@guidRef='%s']", item))
            .Attribute(L"@excluded")
            .GetBool();
    }

    WQuickCustomizeDS* source = nullptr;
};

}  // namespace

TEST_F(QuickCustomizeTest, AFlyoutIsIncludedWhileOneOfItsItemsIsChecked) {
    ASSERT_TRUE(source);
    EXPECT_EQ(Texts(Get(L"UIItemsList")), L"") << "no bar yet";
    source->SetTargetBar(L"bar");
    // The separator is not listed, and the flyout appears as Fly, the caption of its bar, not as
    // More.
    EXPECT_EQ(Texts(Get(L"UIItemsList")), L"Open Fly A B ");
    EXPECT_EQ(Get(L"UIItemsList").GetNodes(L"itemData/container").Count(), 2u);
    EXPECT_EQ(Checked(), L"Open Fly A B ");

    Toggle(L"Open");
    EXPECT_TRUE(IsExcluded(L"open"));
    EXPECT_EQ(Checked(), L"Fly A B ");
    Toggle(L"A");
    EXPECT_FALSE(IsExcluded(L"more"));
    Toggle(L"B");
    EXPECT_TRUE(IsExcluded(L"more")) << "the flyout is empty";
    EXPECT_EQ(Checked(), L"");
    Toggle(L"Fly");
    EXPECT_FALSE(IsExcluded(L"a") || IsExcluded(L"b") || IsExcluded(L"more"));
    EXPECT_EQ(Checked(), L"Fly A B ");
    Toggle(L"Fly");
    EXPECT_TRUE(IsExcluded(L"more"));

    // Unchecking Fly excluded the button alone; its items kept their own state.
    source->SetTargetBar(L"bar");
    EXPECT_EQ(Checked(), L"A B ") << "read from the document again";
}

TEST_F(QuickCustomizeTest, EachRowChangesItsOwnCopyOfAnItem) {
    source->SetTargetBar(L"wide");
    EXPECT_EQ(Checked(), L"Fly A B Rest A B A ");
    const WXmlNode rows = Get(L"CheckedUIItemsList").Clone(true);
    // Rows of flyout items stand at the top level of this list, so the last row is the second A of
    // Rest and not Rest itself. It has to lead to item 3 of twice and leave the other two copies
    // of A unchanged.
    rows.DeleteNodes(L"itemData[last()]");
    Check(rows);
    const WXmlNode user = User().GetRootNode();
    EXPECT_EQ(user.GetNodes(L"//item[@excluded='true']").Count(), 1u);
    EXPECT_TRUE(user.DoesNodeExist(L"//*[@guid='twice']/toolbar/item[3][@excluded='true']"));
}

TEST_F(QuickCustomizeTest, TheDataSourceProvidesTheOverflowItems) {
    source->SetOverflowItems({L"open", L"line", L"a"});
    // The separator counts here, unlike in the lists above, and no target bar is needed.
    EXPECT_EQ(Get(L"OverflowList").GetNodes(L"itemData[@guid]").Count(), 3u);
    EXPECT_STREQ(Get(L"OverflowList").GetName().c_str(), L"placeholderData");
}
