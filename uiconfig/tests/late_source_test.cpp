// Tests items that are shown before their data sources exist.

#include "binding/IDataContext.h"
#include "frames/MainFrame.h"
#include "frames/tests/framework.h"
#include "items/UIDriver.h"
#include "platform/utils/preferences.h"

namespace {

// Unlike NoteDS, this source has no factory at file scope. Each test creates one as a local
// object, at the moment when the source is meant to appear, and it stays registered until that
// scope ends.
class AddOnDS : public DataSource<AddOnDS> {
public:
    void FillDataSourceMap() { RegisterStringProperty<&AddOnDS::GetTitle>(L"Title"); }
    TmsStringT<wchar_t> GetTitle() const { return L"Sharpen"; }
};

// The button "edit" on the bar opens the menu "edit-menu", whose two entries become available at
// different times: "redo" has a fixed caption, while "filter" takes its caption from AddOnDS.
constexpr const wchar_t* kProgram =
    LR"xml(
<items><controlResources><toolbar locked="0" hidden="0"/></controlResources>
  <itemData guid="filter" type="button" caption="*Xpr(AddOnDS.Title)"/><itemData guid="undo" type="button" userCaption="Undo"/>
  <itemData guid="redo" type="button" userCaption="Redo"/>
  <itemData guid="edit" type="flyout" userCaption="Edit" flyoutBarRef="edit-menu"/></items>
<views><viewTemplate guid="drawing" category="document"><item guidRef="undo" dock="top"/></viewTemplate></views>
<commandBars>
  <commandBarData guid="bar" type="toolbar"><toolbar itemFace="textOnly"><item guidRef="edit"/></toolbar></commandBarData>
  <commandBarData guid="edit-menu" type="menu" flyout="true"><menu><item guidRef="redo"/><item guidRef="filter"/></menu></commandBarData>
</commandBars>
<frame><container guid="Framework_MainFrame-layout"><toolbar guidRef="bar" dock="top"/>
  <dockHost guid="documents" orientation="horizontal" categories="host+view+document" dock="fill">
    <viewHost guid="views" category="view+document" tabString="1" dock="fill"/></dockHost></container></frame>)xml";

class NoteDS : public DataSource<NoteDS> {
public:
    void FillDataSourceMap() { RegisterStringProperty<&NoteDS::GetText, &NoteDS::SetText>(L"Text"); }
    TmsStringT<wchar_t> GetText() const { return text; }
    void SetText(const TmsStringT<wchar_t>& newText) { text = newText; }

    // Static, so the tests can read what was written without access to the data source object. It
    // therefore also keeps its value from one test to the next.
    static inline TmsStringT<wchar_t> text;
};
const DataSourceFactory<NoteDS> noteFactory(L"frame");

class LateSourceTest : public FramesTest {
protected:
    // Opens the menu with a real click, looks for the item while the menu is open, and closes the
    // menu again. The frame must already be shown.
    bool HasEntry(const wchar_t* item) {
        CRect button, entry;
        Framework::Internal::WUIDriver driver;
        EXPECT_TRUE(driver.GetItemScreenRect(L"bar", L"edit", button));
        Click(button.CenterPoint());
        const bool has = driver.GetItemInstance(L"edit-menu", item) != nullptr;
        Key(VK_ESCAPE);
        // Lets the closing of the menu finish, so that the next call starts with a closed menu and
        // its click opens it again.
        Run(1000);
        return has;
    }
    // Types into a field while an item appears next to it.
    void TypeWhileItemAppears(const wchar_t* content) {
        // The test that ran before leaves "abcd" here, which would break the check for an empty
        // text below.
        NoteDS::text = L"";
        // The content replaces %s and decides whether the two items sit on a bar or directly in
        // the frame.
        Load(Str::Format(
            L"<items><controlResources><toolbar locked='0' hidden='0'/></controlResources>"
            L"<itemData guid='note' type='editBox' "
            L"text='*Bind(DataSource=NoteDS;Path=Text;BindType=TwoWay;UpdateType=OnLostFocus)'/>"
            L"<itemData guid='filter' type='button' caption='*Xpr(AddOnDS.Title)'/></items>"
            L"<commandBars><commandBarData guid='bar' type='toolbar'><toolbar itemFace='textOnly'>"
            L"<item guidRef='note'/><item guidRef='filter'/></toolbar></commandBarData></commandBars>"
            L"<frame><container guid='Framework_MainFrame-layout'>%s</container></frame>",
            content));
        const WXmlNode frame = Application().GetRootNode().GetNode(L"/uiConfig/frame");
        uiMgr.CreateMainFrame(frame, manager.GetDataContext(), nullptr, false)->Show();
        Run();
        CRect place;
        Framework::Internal::WUIDriver driver;
        ASSERT_TRUE(driver.GetItemScreenRect(L"", L"note", place));
        Click(place.CenterPoint());
        Type(L"ab");
        // The source appears between "ab" and "cd", while the field has the focus. If the update
        // rebuilt the field or took its focus, "ab" would be written too early or "cd" would be
        // lost.
        const DataSourceFactory<AddOnDS> factory(L"frame");
        Run(1000);
        Type(L"cd");
        EXPECT_EQ(NoteDS::text, L"") << "the text is only written when the field loses the focus";
        // Taking the focus away triggers the one write that OnLostFocus allows, so the text must
        // now hold both halves, "abcd".
        SetFocus(nullptr);
        for (int i = 0; i < 2; ++i) Run(1000);
        EXPECT_EQ(NoteDS::text, L"abcd");
        Str caption;
        // Shows that the new item really arrived. Without this check the test would also pass if
        // the late source had no effect at all.
        driver.GetCaptionText(L"filter", caption);
        EXPECT_EQ(caption, L"Sharpen");
        EXPECT_TRUE(driver.GetItemScreenRect(L"", L"filter", place));
        uiMgr.CloseAllFrames();
    }
};

}  // namespace

// Goes through three stages with the same open frame: no entries at first, then "redo" once the
// preferences source is added, then "filter" once AddOnDS exists. Each stage calls Run before it
// looks at the menu, so that pending updates are done.
TEST_F(LateSourceTest, MenusAreCompletedOnceTheirSourcesExist) {
    Load(kProgram);
    IDataContext* const context = manager.GetDataContext();
    uiMgr.CreateMainFrame(Application().GetRootNode().GetNode(L"/uiConfig/frame"), context, nullptr, false)
        ->Show();
    uiMgr.ShowView(L"drawing", context, L"", 0, nullptr, WFrameWindow::NoHolder());
    Run();
    EXPECT_FALSE(HasEntry(L"redo"));
    context->AddDataSource(CAppPrefManager::GetInstance().GetDataSource());
    Run();
    EXPECT_TRUE(HasEntry(L"redo"));
    EXPECT_FALSE(HasEntry(L"filter"));
    // Declared in the test's own scope, so the source is still registered when the frames are
    // closed.
    const DataSourceFactory<AddOnDS> factory(L"frame");
    Run();
    EXPECT_TRUE(HasEntry(L"filter"));
    uiMgr.CloseAllFrames();
}

TEST_F(LateSourceTest, TypingOnABarContinues) {
    TypeWhileItemAppears(L"<toolbar guidRef='bar' dock='top'/>");
}
// Here the container holds both items itself and "bar" is not placed, so the update goes through
// the frame layout instead of a toolbar.
TEST_F(LateSourceTest, TypingInAFrameContinues) {
    TypeWhileItemAppears(L"<item guidRef='note' dock='top'/><item guidRef='filter' dock='top'/>");
}
