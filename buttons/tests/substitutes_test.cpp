// Buttons that show or open other items: tool groups, button-flyout pairs, prefilled placeholders, and the
// buddy buttons of items that are too wide for a bar.

#include "binding/IDataContext.h"
#include "buttons/ToolFlyoutButton.h"
#include "commandbars/BarDataMgr.h"
#include "frames/Element.h"
#include "frames/Visual.h"
#include "items/IItemBundle.h"
#include "items/IModeData.h"
#include "items/IUIItemContainerData.h"
#include "items/UIItemContainer.h"
#include "platform/windows/desktop.h"
#include "tests/support/window.h"

using Str = TmsStringT<wchar_t>;

namespace {

// Acts as the data behind the bindings in the item XML below. The tool, the run counter and the
// drop-down guid are static, so a test can read or set them without finding the instance that its
// context uses. The icon belongs to one instance.
class GroupTestDS : public DataSource<GroupTestDS> {
public:
    // The destructor must undo this entry, because SetTool and several tests call methods on each
    // pointer in the set.
    GroupTestDS() { all.insert(this); }
    ~GroupTestDS() override { all.erase(this); }
    void FillDataSourceMap() {
        // The TwoWay bindings need the setter as well: a click on a tool reaches `tool` through
        // SetTool.
        RegisterReadWriteProperty<&GroupTestDS::GetTool, &GroupTestDS::SetTool>(L"Tool");
        RegisterMethod<&GroupTestDS::OnRun>(L"OnRun");
        RegisterStringProperty<&GroupTestDS::GetIcon>(L"Icon");
        RegisterProperty<&GroupTestDS::GetDropDown>(L"DropDown");
    }
    WCmnUI_Guid GetDropDown() { return dropDown; }
    Str GetIcon() const { return icon; }
    Str GetTool() { return tool; }
    // The value is shared, so the listeners of each instance are told, not just those of this one.
    // Assigning `tool` directly skips this step and leaves the buttons with what they last heard.
    void SetTool(const Str& value) {
        tool = value;
        for (auto* const source : all) source->UpdateListeners(L"Tool");
    }
    void OnRun() { ++runs; }

    static inline std::set<GroupTestDS*> all;  // one source for each context; they all share `tool`
    static inline Str tool;
    static inline int runs = 0;
    static inline WCmnUI_Guid dropDown = L"run";
    Str icon = L"dry";
};
DataSourceFactory<GroupTestDS> groupSource(L"frame");

// Is created during a test, like the data source of an add-on that is loaded late.
class LateTestDS : public DataSource<LateTestDS> {
public:
    // The tooltip of "ink" binds to this property. No factory is declared here for the class, so a
    // test creates the instance itself and adds it to the context.
    void FillDataSourceMap() { RegisterStringProperty<&LateTestDS::GetTip>(L"Tip"); }
    Str GetTip() const { return L"Late tip"; }
};

// The tools and the buttons showing them are linked through the bound Tool value. That value is a
// tool's identifier, such as "Brush", or its guid when it has none, as with "crayon". The two long
// captions are measured by the size tests, so shortening them can break those.
constexpr const wchar_t* kGroupItems =
    LR"xml(
<itemData guid="run" userCaption="Run" type="button"/>
<itemData guid="group" userCaption="Group" type="toolFlyout" flyoutBarRef="tools"
    currentActiveOfGroup="*Bind(DataSource=GroupTestDS;Path=Tool;BindType=TwoWay;UpdateType=Immediate)"/>
<itemData guid="pen" userCaption="Pen" type="groupedRadioButton" identifier="Pen"
    currentActiveOfGroup="*Bind(DataSource=GroupTestDS;Path=Tool;BindType=TwoWay;UpdateType=Immediate)"/>
<itemData guid="brush" userCaption="Brush" type="groupedRadioButton" identifier="Brush"
    currentActiveOfGroup="*Bind(DataSource=GroupTestDS;Path=Tool;BindType=TwoWay;UpdateType=Immediate)"/>
<itemData guid="other" userCaption="Other" type="toolFlyout" flyoutBarRef="unopened"
    currentActiveOfGroup="*Bind(DataSource=GroupTestDS;Path=Tool;BindType=TwoWay;UpdateType=Immediate)"/>
<itemData guid="face" userCaption="Face" type="flyout" flyoutBarRef="inks"
    currentActiveOfGroup="*Bind(DataSource=GroupTestDS;Path=Tool)"/>
<itemData guid="ink" userCaption="Ink" type="groupedRadioButton" icon="*Bind(DataSource=GroupTestDS;Path=Icon)"
    toolTip="*Bind(DataSource=LateTestDS;Path=Tip)"/>
<itemData guid="star" userCaption="A longer name" type="idButton" identifier="Star" flyoutBarRef="tools"/>
<itemData guid="long" userCaption="A longer name" type="button"/>
<itemData guid="sprays" userCaption="Sprays" type="toolFlyout" flyoutBarRef="sprayTools"
    currentActiveOfGroup="*Bind(DataSource=GroupTestDS;Path=Tool;BindType=TwoWay;UpdateType=Immediate)"/>
<itemData guid="fine" userCaption="Fine" type="groupedRadioButton" identifier="Fine"/>
<itemData guid="coarse" userCaption="A can that covers large areas with coarse dots" type="groupedRadioButton"
    identifier="Coarse"/>
<itemData guid="chalk" caption="Chalk" toolTip="Draws softly." type="groupedRadioButton"/>
<itemData guid="foreign" caption="*Xpr(MissingDS.Title)" type="groupedRadioButton"/>
<itemData guid="crayon" caption="Crayon" type="groupedRadioButton"/>
<itemData guid="pair" userCaption="Pair" type="buttonFlyoutPair" dropDownRef="*Bind(DataSource=GroupTestDS;Path=DropDown)"
    onInvoke="*Bind(DataSource=GroupTestDS;Path=OnRun;UpdateType=Immediate)"/>
<itemData guid="barPair" userCaption="BarPair" type="buttonFlyoutPair" flyoutBarRef="tools"/>
<itemData guid="wide" userCaption="Wide" toolTip="Needs room." type="button" usingAutoBuddy="true"
    onInvoke="*Bind(DataSource=GroupTestDS;Path=OnRun;UpdateType=Immediate)"/>
<itemData guid="holder" userCaption="Holder" type="placeHolder" prefillBarGuid="tools" addSeparator="0"/>)xml";
// The order in "bar" matters, as tests use fixed positions: run 0, group 1, pair 2, barPair 3,
// wide 4. The placeholder then puts pen and brush at 5 and 6 and ends up at 7 itself. An item
// added ahead of it shifts these numbers. No test opens the bar "unopened", since one test relies
// on its tools not having been shown.
constexpr const wchar_t* kGroupBars =
    LR"xml(
<commandBarData guid="bar" type="toolbar"><toolbar itemFace="textOnly"><item guidRef="run"/><item guidRef="group"/>
  <item guidRef="pair"/><item guidRef="barPair"/><item guidRef="wide"/><item guidRef="holder"/>
  <item guidRef="sprays"/><item guidRef="other"/><item guidRef="star"/><item guidRef="long"/>
  <item guidRef="face"/></toolbar></commandBarData>
<commandBarData guid="sprayTools" type="menu" flyout="true"><menu>
  <item guidRef="fine"/><item guidRef="coarse"/></menu></commandBarData>
<commandBarData guid="unopened" type="menu" flyout="true"><menu><item guidRef="chalk"/>
  <item guidRef="foreign"/><item guidRef="crayon"/></menu></commandBarData>
<commandBarData guid="inks" type="menu" flyout="true"><menu><item guidRef="ink"/></menu></commandBarData>
<commandBarData guid="tools" type="menu" flyout="true"><menu>
  <item guidRef="pen"/><item guidRef="brush"/></menu></commandBarData>)xml";

class SubstitutesTest : public WindowTest {
protected:
    explicit SubstitutesTest(const wchar_t* dock = L"top") : WindowTest(kGroupItems, kGroupBars, dock) {}
    // Static values outlive a test, so they return to their initial state here. Otherwise a tool
    // chosen in one test would still be active in the next.
    ~SubstitutesTest() override {
        GroupTestDS::tool = Str();
        GroupTestDS::runs = 0;
        GroupTestDS::dropDown = L"run";
    }
    static Str GetCaption(const wchar_t* item) {
        Str caption;
        Get(item)->GetCaptionText(caption);
        return caption;
    }
    // Gives a point 5 pixels inside the right edge, at half height: an item from x = 100 to 160 is
    // hit at x = 155. If the item is not found, the test is marked as failed but still continues,
    // because ASSERT_TRUE cannot be used in a function that returns a value.
    static CPoint GetArrow(const wchar_t* item) {
        CRect rect;
        EXPECT_TRUE(WUIDriver().GetItemScreenRect(L"bar", item, rect));
        return {rect.right - 5, rect.CenterPoint().y};
    }
    static bool IsOpen(const wchar_t* item) {
        return Get<WCmnUI_UIItem_BaseDropDownButton>(item)->IsPopupOpen();
    }
    using WUIDriver = Framework::Internal::WUIDriver;
};

// Runs the same items on a bar docked at the side, where the layout is vertical and menus have to
// open sideways.
class VerticalBarTest : public SubstitutesTest {
protected:
    explicit VerticalBarTest(const wchar_t* dock = L"left") : SubstitutesTest(dock) {}
};
struct RightBarTest : VerticalBarTest {
    RightBarTest() : VerticalBarTest(L"right") {}
};

}  // namespace

TEST_F(SubstitutesTest, ToolGroupShowsTheChosenTool) {
    EXPECT_EQ(GetCaption(L"group"), L"Pen") << "the first tool, as long as none is active";
    EXPECT_EQ(Get(L"group")->GetCheckState(), 0);
    // Holding the button down opens the menu after a delay. It must still be closed after Run(100)
    // and be open after a further Run(300).
    display.MovePointer(Center(L"group"));
    display.PressButton();
    Run(100);
    EXPECT_FALSE(IsOpen(L"group"));
    Run(300);
    EXPECT_TRUE(IsOpen(L"group"));
    display.ReleaseButton();
    Run();
    // The bar has to be named, because the placeholder also puts a "brush" on the main bar.
    Click(Center(L"brush", L"tools"));
    EXPECT_EQ(GroupTestDS::tool, L"Brush");
    EXPECT_EQ(GetCaption(L"group"), L"Brush");
    EXPECT_EQ(Get(L"group")->GetCheckState(), 1);
    EXPECT_FALSE(IsOpen(L"group"));

    Run(1000);
    // This pair opens the same "tools" bar, so the tool chosen through the group must appear
    // checked here too. The second click on the arrow closes it again.
    Click(GetArrow(L"barPair"));
    EXPECT_EQ(Get(L"brush", L"tools")->GetCheckState(), 1);
    Click(GetArrow(L"barPair"));

    // Assigned directly, without telling the listeners, so the group goes on showing Brush. The
    // click must then write "Brush" back, which proves that it ran the tool and did not merely
    // open the menu.
    GroupTestDS::tool = Str();
    Run(1000);
    Click(Center(L"group"));
    EXPECT_EQ(GroupTestDS::tool, L"Brush") << "a click runs the tool again";
}

TEST_F(SubstitutesTest, ToolGroupIsPressedOnlyUnderThePointer) {
    // The second point is 25 pixels above the centre of the button, which takes the pointer off it
    // while the button stays held.
    const CPoint group = Center(L"group"), elsewhere = group - CSize(0, 25);
    const auto isPressed = [] { return Get<WCmnUI_UIItem_Button>(L"group")->GetButtonState() == 2; };
    MoveTo(group);
    display.PressButton();
    MoveTo(elsewhere, 10);
    EXPECT_FALSE(isPressed());
    MoveTo(group, 10);
    EXPECT_TRUE(isPressed());
    display.ReleaseButton();
    // Waits longer than the 400 in total after which a held button has opened its menu in the test
    // above, so a delay that was still running would show up as an open menu.
    Run(500);
    EXPECT_EQ(GroupTestDS::tool, L"Pen") << "leaving the button and returning is one click";
    EXPECT_FALSE(IsOpen(L"group"));

    // Now the release happens outside, so the press must be dropped without opening the menu
    // later.
    display.PressButton();
    MoveTo(elsewhere, 10);
    display.ReleaseButton();
    Run(500);
    EXPECT_FALSE(IsOpen(L"group"));
}

TEST_F(SubstitutesTest, ToolIsChosenByOneDrag) {
    MoveTo(Center(L"group"));
    display.PressButton();
    MoveTo(Center(L"group") + CSize(0, 60), 10);
    // Stops here on failure, because the position of "brush" in the menu can be asked for only
    // while the menu is open.
    ASSERT_TRUE(IsOpen(L"group"));
    MoveTo(Center(L"brush", L"tools"), 10);
    display.ReleaseButton();
    Run();
    EXPECT_EQ(GroupTestDS::tool, L"Brush");
}

TEST_F(SubstitutesTest, ToolGroupUpdatesWhenItsBarIsCustomized) {
    const auto arrow = [] {
        CMNUI_ITEM_APPEARANCE appearance;
        Get(L"group")->GetItemAppearance(appearance);
        return appearance.kind;
    };
    EXPECT_NE(arrow(), Arrow_None);
    // Removes the entry at index 0 of "tools", which is the pen. Brush is then the single tool
    // left, and the group has to take over its caption.
    manager.GetBarDataMgr()->RemoveBarItem(L"tools", Str(), 0, true);
    Get(L"group")->GetItemContainer()->NotifyCustomizeChanged();
    Run();
    EXPECT_EQ(GetCaption(L"group"), L"Brush");
    EXPECT_EQ(arrow(), Arrow_None) << "a single tool needs no menu";
    // The key goes to the focused item, so the group needs the focus first.
    Get(L"group")->GetItemContainer()->SetFocusItem(Get<WCmnUI_UIItem>(L"group"), NavigateBy_Next);
    Key(VK_SPACE);
    EXPECT_EQ(GroupTestDS::tool, L"Brush") << "without a menu, the key runs the tool";
    (*GroupTestDS::all.begin())->SetTool(L"Pen");
    // The tool was set back to Pen just before, so finding "Brush" afterwards can only be the
    // result of this touch, not a leftover from the key.
    display.Touch(1, Center(L"group"));
    display.LiftFinger(1);
    Run(1000);
    EXPECT_EQ(GroupTestDS::tool, L"Brush") << "and so does a finger";
}

TEST_F(SubstitutesTest, DialogWidensForALongerToolName) {
    WXmlDoc form;
    form.LoadFromString(
        L"<dialog guid='form' modeless='true'><container><item guidRef='sprays' dock='top'/>"
        L"</container></dialog>");
    // The form is added to the application's configuration before ShowDialog, which looks it up
    // there by its guid.
    WXmlDoc& application = manager.GetFrameWorkMgrPriv()->GetAppUIConfig().GetDoc();
    application.GetRootNode().GetNode(L"/uiConfig/dialogs").Graft(form.GetRootNode());
    uiMgr.ShowDialog(L"form", manager.GetDataContext());
    // Chooses a tool, lets the dialog lay itself out again and returns the width of its window.
    const auto widthWith = [this](const wchar_t* tool) {
        (*GroupTestDS::all.begin())->SetTool(tool);
        Run();
        CRect window;
        uiMgr.FindFrame(L"form", nullptr)->GetVisual()->GetWindow()->GetWindowRect(&window);
        return window.Width();
    };
    // The short caption is measured first, so the dialog has to grow while it is open. If it is
    // 150 pixels wide with "Fine", it must exceed 250 with the long caption of "Coarse".
    const int width = widthWith(L"Fine");
    EXPECT_GT(widthWith(L"Coarse"), width + 100);
}

TEST_F(SubstitutesTest, ToolGroupShowsTextsOfToolsThatWereNeverShown) {
    Str toolTip;
    // No tool is active, so the first one in the group's bar, "chalk", supplies both the caption
    // and the tooltip, although its menu was not opened.
    EXPECT_EQ(GetCaption(L"other"), L"Chalk");
    EXPECT_TRUE(Get(L"other")->GetToolTipText(toolTip));
    EXPECT_EQ(toolTip, L"Draws softly.");
}

// Also checks that a tool with a missing data source, listed before "crayon", does not stop the search.
TEST_F(SubstitutesTest, ToolsWithoutIdentifierAreIdentifiedByTheirGuid) {
    (*GroupTestDS::all.begin())->SetTool(L"crayon");
    Run();
    // The guid is "crayon" and the caption "Crayon", so the capital letter shows that the text
    // comes from the tool that was found and not from the bound value.
    EXPECT_EQ(GetCaption(L"other"), L"Crayon");
    EXPECT_EQ(Get(L"other")->GetCheckState(), 1);
}

// While the tool "ink" is chosen, the button must show each change of its icon. This must still work after a
// data source was added, and after the tool was chosen a second time.
TEST_F(SubstitutesTest, FlyoutShowsTheIconOfTheChosenTool) {
    const auto choose = [this](const wchar_t* tool) {
        (*GroupTestDS::all.begin())->SetTool(tool);
        Run();
    };
    // Sets the icon on each instance, because the field is not shared, and then reads what the
    // button shows. Calls alternate between "wet" and "dry", starting with the one that is not the
    // default, so an icon that was not refreshed fails the check.
    const auto showsIcon = [this](const wchar_t* icon) {
        for (auto* const source : GroupTestDS::all) {
            source->icon = icon;
            source->UpdateListeners(L"Icon");
        }
        Run();
        Str shown;
        Get(L"face")->GetIcon(shown);
        return shown == icon;
    };
    choose(L"ink");
    EXPECT_TRUE(showsIcon(L"wet"));
    IDataContext* const context = manager.GetDataContext();
    // This is the source that the tooltip of "ink" was bound to without finding it. Adding it
    // while "ink" is chosen must not cut off the updates of the icon.
    auto* const late = LateTestDS::CreateDataSourceInstance(context->GetDataSourceProvider());
    context->AddDataSource(late);
    Run();
    Run();
    EXPECT_TRUE(showsIcon(L"dry"));
    // Choosing another tool in between makes the button let go of "ink" and pick it up anew.
    choose(L"Pen");
    choose(L"ink");
    EXPECT_TRUE(showsIcon(L"wet"));
}

TEST_F(SubstitutesTest, ButtonFlyoutPairRunsOrOpens) {
    // Eight pixels left of the centre lies on the part that runs the command, away from the arrow
    // at the right edge.
    Click(Center(L"pair") - CSize(8, 0));
    EXPECT_EQ(GroupTestDS::runs, 1);
    EXPECT_FALSE(uiMgr.IsFrameOpen(L"run_dialog", manager.GetDataContext()));
    Run(1000);
    Click(GetArrow(L"pair"));
    EXPECT_TRUE(uiMgr.IsFrameOpen(L"run_dialog", manager.GetDataContext()));
    Run(1000);
    Click(GetArrow(L"pair"));
    EXPECT_FALSE(uiMgr.IsFrameOpen(L"run_dialog", manager.GetDataContext()));
    // Still 1, so neither opening nor closing through the arrow has run the command.
    EXPECT_EQ(GroupTestDS::runs, 1);

    Run(1000);
    // This pair names a bar instead of an item, so its arrow opens a popup and not a dialog.
    Click(GetArrow(L"barPair"));
    EXPECT_TRUE(IsOpen(L"barPair"));
    Run(1000);
    Click(GetArrow(L"barPair"));
    EXPECT_FALSE(IsOpen(L"barPair"));
}

TEST_F(SubstitutesTest, DialogOfAPairClosesWhenThePairGetsAnotherOne) {
    const auto isOpen = [&] { return uiMgr.IsFrameOpen(L"run_dialog", manager.GetDataContext()); };
    Click(GetArrow(L"pair"));
    EXPECT_TRUE(isOpen());
    GroupTestDS::dropDown = L"long";
    // The guid was assigned directly, so the binding learns of the change only through this call.
    for (auto* const source : GroupTestDS::all) source->UpdateListeners(L"DropDown");
    Run();
    EXPECT_FALSE(isOpen());
}

TEST_F(SubstitutesTest, PairIsNotPressedAfterAReleaseOverItsDialog) {
    MoveTo(GetArrow(L"pair"));
    display.PressButton();
    Run();
    // The pointer is 25 pixels below the arrow when the button is released, over the open dialog.
    // The pair therefore does not get the release on itself and must still drop its pressed look
    // once Escape has closed the dialog.
    MoveTo(GetArrow(L"pair") + CSize(0, 25));
    display.ReleaseButton();
    Run();
    display.Key(VK_ESCAPE);
    Run();
    EXPECT_FALSE(uiMgr.IsFrameOpen(L"run_dialog", manager.GetDataContext()));
    EXPECT_FALSE(Get<WCmnUI_UIItem_CommandDropDownButton>(L"pair")->IsDropDownPressed());
}

TEST_F(SubstitutesTest, PrefilledItemsAreBeforeThePlaceholder) {
    const auto index = [](const wchar_t* item) { return Get(item)->GetItemIndex(); };
    EXPECT_EQ(index(L"pen"), 5u);
    EXPECT_EQ(index(L"brush"), 6u);
    EXPECT_EQ(index(L"holder"), 7u);
    // Docks the bar left and then back at the top, where the fixture had put it. If each change
    // filled the placeholder again, its index would rise by two every time.
    for (const DockPosition side : {DockPosition_Left, DockPosition_Top}) {
        Get(L"run")->GetItemContainer()->ContainerSetDockPosition(side);
        Run();
    }
    EXPECT_EQ(index(L"holder"), 7u) << "docking the bar elsewhere does not insert the items again";
}

TEST_F(VerticalBarTest, BuddyButtonOpensItemsThatAreTooWide) {
    _ICmnUI_UIItemContainer& bar = *Get(L"run")->GetItemContainer();
    _ICmnUI_ItemBundle* wide = nullptr;
    // Position 4 is "wide". Its bundle holds the buddy button that stands in for the item on this
    // narrow bar, and the buddy must carry over the item's tooltip.
    ASSERT_TRUE(bar.GetContainerData()->GetCurrentModeData()->GetBundleAt(4, &wide));
    Str toolTip;
    wide->GetItem(0, true)->GetToolTipText(toolTip);
    EXPECT_EQ(toolTip, L"Needs room.");
    CRect buddy = wide->GetItem(0, true)->GetLayoutRect();
    // The layout rectangle is relative to the bar's window, while clicks are given in screen
    // coordinates.
    bar.ClientToScreen(&buddy);
    Click(buddy.CenterPoint());
    // The first click only opens the item; the command must wait for the click on the item itself.
    EXPECT_EQ(GroupTestDS::runs, 0);
    Click({buddy.right + 20, buddy.top + 14});  // on the item that the buddy button has opened
    EXPECT_EQ(GroupTestDS::runs, 1);
}

TEST_F(RightBarTest, ToolIsChosenByOneDragToTheLeft) {
    CWnd* const frame = Get<WCmnUI_UIItem>(L"group")->GetParentContainerWnd()->GetTopLevelParent();
    CRect rect;
    frame->GetWindowRect(&rect);
    // Moves the window flush with the right edge of the screen, so there is no room for a menu on
    // that side. A window 800 wide on a screen of 1920 gets its left edge at 1120. The two zeros
    // for the size are ignored because of SWP_NOSIZE.
    frame->SetWindowPos(nullptr, GetSystemMetrics(SM_CXSCREEN) - rect.Width(), rect.top, 0, 0, SWP_NOSIZE);
    Run();
    // Taken after the move, since the earlier screen position would no longer fit.
    const CPoint group = Center(L"group");
    MoveTo(group);
    display.PressButton();
    MoveTo(group - CSize(40, 0), 10);
    ASSERT_TRUE(IsOpen(L"group"));
    const CPoint brush = Center(L"brush", L"tools");
    // Confirms that the menu opened to the left, so the drag really crosses in that direction.
    EXPECT_LT(brush.x, group.x);
    MoveTo(brush, 10);
    display.ReleaseButton();
    Run();
    EXPECT_EQ(GroupTestDS::tool, L"Brush");
}

TEST_F(VerticalBarTest, CaptionsAreNotCutOff) {
    // On a vertical bar the text runs along the bar, so the length of a caption shows up as the
    // item's height.
    const int length = Get(L"long")->GetLayoutRect().Height();
    EXPECT_GT(length, 2 * Get(L"run")->GetLayoutRect().Height());
    // Both items have the same caption, so the different button type must not change the space it
    // gets.
    EXPECT_EQ(Get(L"star")->GetLayoutRect().Height(), length);
    // An item much narrower than it is long shows that the text is turned and not laid out across
    // the bar. With a length of 90, the width must stay below 45.
    EXPECT_LT(Get(L"long")->GetLayoutRect().Width(), length / 2);
}
