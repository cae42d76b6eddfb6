/*
 * Tests whole programs on a display without a screen. The first group calls Program::Run, which
 * starts the program from a document given as text, runs the message loop and notes the phases in
 * `story`; steps queued beforehand act while the loop runs. The second group uses OpenFrame, which
 * shows the main frame without this loop, and then reloads, switches or damages the workspaces.
 * The framework manager, the log and the list of shown messages are global, so tests clear the
 * messages and the log before they rely on them.
 */
#include <gtest/gtest.h>

#include <fstream>

#include "binding/CreateBind.h"
#include "binding/IDataContext.h"
#include "commandbars/BarData.h"
#include "commandbars/BarDataMgr.h"
#include "commandbars/BarInstance.h"
#include "core/AppFrameWrkMgr.h"
#include "core/DataboundApp.h"
#include "core/FrameWorkMgrPriv.h"
#include "core/IUIItemFactory.h"
#include "core/PrefObject.h"
#include "core/WarningManager.h"
#include "core/WinMainFrameWindow.h"
#include "frames/FrameVisual.h"
#include "frames/MainFrame.h"
#include "frames/UserInterfaceMgr.h"
#include "items/IItemBundle.h"
#include "items/IModeData.h"
#include "items/IUIItem.h"
#include "items/IUIItemContainerData.h"
#include "items/KnownGuids.h"
#include "items/UIItemContainer.h"
#include "platform/glazier/timer.h"
#include "platform/kernel/process.h"
#include "platform/resources.h"
#include "tests/support/data-source.h"
#include "tests/support/program.h"
#include "uiconfig/AppUIConfig.h"
#include "uiconfig/UserUIConfig.h"

using Str = TmsStringT<wchar_t>;

namespace {

// A document with one button in one toolbar at the top of the main frame. The tests put
// `programInfo` in front of it, without which the start fails.
constexpr char frameWithBar[] = R"(
    <items><itemData guid="save" type="button" caption="Save"/></items>
    <commandBars><commandBarData guid="bar" type="toolbar"><toolbar><item guidRef="save"/></toolbar></commandBarData></commandBars>
    <frame state="frame"><container guid="Framework_MainFrame-layout" state="frame"><toolbar guidRef="bar" dock="top"/></container></frame>)";

// A host that returns null wherever null is allowed.
class MinimalProgram : public Program {
public:
    using Program::Program;
    IStartupNotice* GetStartupNotice() override { return nullptr; }
    const wchar_t* GetCommandLine() override { return nullptr; }
    IDataboundAppInfo* GetAppInfo() override { return nullptr; }
    CWnd* GetMainWnd() override { return nullptr; }
    ICmnUI_FrameWrkMgr* GetFrameworkManager() override { return nullptr; }
    TmsPref::GenericPrefs* GetPreferences() override { return nullptr; }
};

}  // namespace

TEST(ProgramRun, RunsUntilItsWindowIsClosed) {
    Program program(programInfo + std::string(frameWithBar));
    // The step is queued before the program runs, and is carried out by its message loop. Without
    // it, nothing in this test would end the loop.
    HeadlessDisplay::Get().QueueStep([] { IAppFramework::GetInstance().ExitApp(); });
    EXPECT_EQ(program.Run(), 0);
    EXPECT_EQ(program.story, "start loop end exit");
    // The manager must be gone after the run, both as the current one and in the list of managers,
    // so that the next program starts with none.
    EXPECT_FALSE(GetFrameworkManager());
    EXPECT_TRUE(AppFramework().GetFrameworkManagers().empty());
    EXPECT_TRUE(AppFramework().RunMessageLoop(true)) << "no application is running";
}

TEST(ProgramRun, WorksWithoutTheOptionalPartsOfAHost) {
    MinimalProgram program(programInfo + std::string(frameWithBar));
    // The list of shown messages is global and may still hold texts of earlier tests.
    TmsComponent::MessageMgr::ShownTexts().clear();
    HeadlessDisplay::Get().QueueStep([] { IAppFramework::GetInstance().ExitApp(); });
    EXPECT_EQ(program.Run(), 0);
    EXPECT_EQ(program.story, "start loop end exit");
    EXPECT_TRUE(TmsComponent::MessageMgr::ShownTexts().empty())
        << "the file with captions of the product is optional";
}

TEST(ProgramRun, AFailedStartNeverReachesTheMessageLoop) {
    // The cases fail at different points. Without a <frame>, or with a failure reported by the
    // host, nothing has been started: the story is empty and the exit code is 1. If the handler
    // "onStartUp" fails, it has already run, so the story is "start " and the exit code is -1. No
    // case reaches "loop", and the reason goes to stderr.
    const struct {
        const char* content;
        bool startsWell;
        const wchar_t* failure;
        int exitCode;
        const char *story, *said;
    } cases[] = {{"", true, L"", 1, "", "The program cannot start: WriterUI.xml has no <frame>\n"},
                 {frameWithBar, false, L"", -1, "start ",
                  "The program cannot start: \"onStartUp\" of <frame> failed\n"},
                 {frameWithBar, true, L"no licence", 1, "", "The program cannot start: no licence\n"}};
    for (const auto& [content, startsWell, failure, exitCode, story, said] : cases) {
        Program program(programInfo + std::string(content));
        program.startsWell = startsWell;
        program.startFailure = failure;
        testing::internal::CaptureStderr();
        EXPECT_EQ(program.Run(), exitCode);
        EXPECT_EQ(testing::internal::GetCapturedStderr(), said);
        EXPECT_EQ(program.story, story);
        // A failed start has to clean up as well as a complete run, or the next case would find
        // the manager of this one.
        EXPECT_FALSE(GetFrameworkManager());
        EXPECT_TRUE(AppFramework().GetFrameworkManagers().empty());
    }
}

TEST(ProgramRun, AWarningSaysThatNothingCanBeSaved) {
    Program program(programInfo + std::string(frameWithBar));
    // A plain file takes the place of the parent folder, so the folder "file/profile" cannot be
    // created below it.
    std::ofstream(program.folder.Path("file")) << "no folder";
    const std::string profile = program.folder.Path("file/profile");
    setenv("TMS_PROFILE_DIR", profile.c_str(), 1);
    auto& shown = TmsComponent::MessageMgr::ShownTexts();
    shown.clear();
    // This function is called while the program runs. The warning has to be there by then, and
    // must name the folder so that the user can find the cause.
    program.Run([&] {
        ASSERT_EQ(shown.size(), 1u);
        EXPECT_TRUE(shown[0].Contains(Str(TmsPlatform::FromUtf8(profile))))
            << TmsPlatform::ToUtf8(shown[0].AsView());
    });
}

TEST(ProgramRun, ExceptionsOfTheHostReachMain) {
    Program program(programInfo + std::string(frameWithBar));
    // The exception leaves Run and skips the normal end of the loop. The manager must be removed
    // on this way too.
    EXPECT_THROW(program.Run([] { throw Str(L"out of paper"); }), Str);
    EXPECT_FALSE(GetFrameworkManager());
    EXPECT_TRUE(AppFramework().RunMessageLoop(true)) << "main may still show a message";
}

TEST(ProgramRun, CallsACloseQueryThatWasSetWhileItRuns) {
    Program program(programInfo + std::string(frameWithBar));
    std::vector<bool> answers{true, false};  // used from the last to the first
    program.Run([&] {
        // The query is set when the program already runs, so the library has to look it up at each
        // attempt to close, and must not keep a copy from the start.
        program.data.closeQuery = {
            &answers, [](void* object, bool) {
                auto& left = *static_cast<std::vector<bool>*>(object);
                // Copies the value, because back() of a vector<bool> returns a proxy for an
                // element that the next line removes.
                const bool mayClose = left.back();
                left.pop_back();
                // The first answer is false and keeps the program open. It then needs another
                // request to close, or it would run forever. The second answer is true, which
                // leaves the list empty.
                if (!mayClose)
                    HeadlessDisplay::Get().QueueStep([] { IAppFramework::GetInstance().ExitApp(); });
                return mayClose;
            }};
    });
    EXPECT_TRUE(answers.empty());
}

namespace {

// Lives longer than the programs below, so each of them loads and saves the same object.
CAppPrefObject<int> savedTool(L"Test", L"Tool", 0);

class ToolDS : public DataSource<ToolDS> {
public:
    // Runs when the program ends and its data context is destroyed. The preferences must be saved
    // after that, or the value would be lost.
    ~ToolDS() override { savedTool = tool; }
    void FillDataSourceMap() {}
    // Reads the preference when the data source is created, so the preferences have to be loaded
    // before that.
    int tool = savedTool;
};
const DataSourceFactory<ToolDS> toolFactory(L"frame");

}  // namespace

TEST(ProgramRun, ADataSourceCanSaveAPreferenceWhenItIsDestroyed) {
    // The first pass finds the default 0 and changes only the data source to 1. The second pass
    // sees 1 only if the destructor has passed the value on in time.
    for (const int tool : {0, 1}) {
        Program program(programInfo + std::string(frameWithBar));
        program.Run([&] {
            auto& source = dynamic_cast<ToolDS&>(
                GetFrameworkManager()->GetDataContext()->GetDataSourceReference(L"ToolDS"));
            EXPECT_EQ(source.tool, tool);
            source.tool = 1;
        });
    }
}

// In a process of its own, because the library cannot be used again after a DataboundApp.
TEST(ProgramRun, OnStartedCanShowDialogs) {
    class Writer : public DataboundApp {
    public:
        Writer() : DataboundApp(L"Writer") {}

    private:
        void OnStarted() override {
            // Both conditions need a complete start: the warnings have been loaded, and the user
            // interface manager accepts MarkUIReady.
            const bool isWarningShown = WarningsIsEnabled(L"UnableToLoadAddonWarning"),
                       canOtherThreadsWakeIt = GetDataContext()->GetUIMgr()->MarkUIReady();
            // Ends the process at once, without destructors. The exit code is the only result that
            // the parent process sees.
            std::_Exit(isWarningShown && canOtherThreadsWakeIt ? 0 : 1);
        }
    };
    // In this style the child process starts the test program anew and runs just this test. So the
    // library is unused there, whatever tests ran before in the parent.
    testing::FLAGS_gtest_death_test_style = "threadsafe";
    // Is never run. Its constructor prepares the files that the DataboundApp needs.
    const Program files(programInfo + std::string(frameWithBar));
    EXPECT_EXIT(Writer().Run(), testing::ExitedWithCode(0), "");
}

// The user must still be able to save the documents.
TEST(ProgramRun, AFailingIdleHandlerDoesNotEndTheProgram) {
    Program program(programInfo + std::string(frameWithBar));
    // Throws each time the program is idle. The loop has to survive this and still carry out the
    // queued step, which ends the program in the normal way.
    program.data.onIdle = {nullptr, [](void*, long) -> bool { throw Str(L"out of ink"); }};
    HeadlessDisplay::Get().QueueStep([] { IAppFramework::GetInstance().ExitApp(); });
    EXPECT_EQ(program.Run(), 0);
    EXPECT_EQ(program.story, "start loop end exit");
}

// A program that renders continuously is never idle.
TEST(ProgramRun, ScriptsRunEvenIfTheIdleHandlerAlwaysRequestsMore) {
    Program program(programInfo + std::string(frameWithBar));
    // The result true asks for more idle time. The loop must not wait until the handler is
    // satisfied, because then the queued step would never run and the test would hang.
    program.data.onIdle = {nullptr, [](void*, long) { return true; }};
    HeadlessDisplay::Get().QueueStep([] { IAppFramework::GetInstance().ExitApp(); });
    EXPECT_EQ(program.Run(), 0);
}

TEST(ProgramRun, ABrokenDocumentEndsTheProgramWithAReason) {
    testing::FLAGS_gtest_death_test_style = "threadsafe";
    const struct {
        const char *content, *reason;
    } cases[] = {{"<items>\n<itemData>\n</items>", "WriterUI.xml: line 4: .*itemData"},
                 {"<items/>", "WriterUI.xml: expected <applicationInfo name=\"Writer\""}};
    for (const auto& [content, reason] : cases)
        EXPECT_EXIT(Program(content).Run(), testing::ExitedWithCode(EXIT_FAILURE), reason);
}

TEST(ProgramRun, EachFaultOfADocumentIsLoggedOnceWithItsLine) {
    // Static, because the function that receives the log has no captures. It is therefore cleared
    // at the start of the test.
    static std::wstring log;
    log.clear();
    TmsKernel::SetLog([](std::wstring_view text) { log += text; });
    // Each entry inserts its `xml` into its section of the document, and expects its `line` in the log. An
    // entry with an empty `xml` expects one more line for the last `xml` above it. The lines of the section
    // "shown" are not caused by any `xml`, but by the calls in `QueueStep`.
    const struct {
        const char *section, *xml;
        const wchar_t* line;
    } mistakes[] = {
        {"items", "<itemData guid='twice' type='button'/><itemData guid='twice' type='button'/>",
         L"itemData twice: duplicate GUID; only the first element is used"},
        {"items", "<itemData type='button' caption='Save'/>",
         L"itemData in items: \"guid\" is missing: <itemData type=\"button\" caption=\"Save\"/>"},
        {"items", "<itemdata guid='case' type='button'/>",
         L"itemdata case: ignored in items: expected itemData, controlResources or whatsNew"},
        {"items", "<itemData guid='letters' type='button' captoin='Save'/>",
         L"itemData letters \"captoin\": unknown attribute; did you mean \"caption\"?"},
        {"items", "<itemData guid='big' type='button' Caption='Save'/>",
         L"itemData big \"Caption\": unknown attribute; did you mean \"caption\"?"},
        {"items", "<itemData guid='table' type='listBox'><headerItems/></itemData>",
         L"headerItems in itemData table: ignored: write it as an attribute, headerItems=\"*Bind(...)\""},
        {"items", "<itemData guid='choice' type='comboBoxExEx' currentSelection='*I2S(1)'/>",
         L"itemData choice \"currentSelection\": only used by lists; the selected row of a combo box is "
         L"\"currentItem\""},
        {"items", "<itemData guid='kind' type='buton'/>",
         L"itemData kind: unknown type \"buton\"; docs/elements.md lists all types"},
        {"items", "<itemData guid='picture' type='button' icon='guid://nowhere'/>",
         L"itemData picture \"icon\": there is no icon \"guid://nowhere\""},
        {"items", "<itemData guid='plain' type='button' icon='ca8e1756-01f8-49cc-99cb-ff64e664bf5e'/>",
         L"itemData plain \"icon\": expected guid://ca8e1756-01f8-49cc-99cb-ff64e664bf5e, found "
         L"\"ca8e1756-01f8-49cc-99cb-ff64e664bf5e\""},
        {"items", "<itemData guid='source' type='button' caption='*Bind(DataSource=NoDS;Path=Text)'/>",
         L"itemData source \"caption\": there is no data source \"NoDS\""},
        {"items",
         "<itemData guid='path' type='button' caption='*Bind(DataSource=FrameWndDataSource;Path=Nothing)'/>",
         L"itemData path \"caption\": FrameWndDataSource has no property \"Nothing\""},
        {"items",
         "<itemData guid='value' type='button' "
         "caption='*Bind(DataSource=FrameWndDataSource;Path=RecentFilesList)'/>",
         L"itemData value \"caption\": FrameWndDataSource.RecentFilesList has the type WXmlNode, expected "
         L"TmsStringT<wchar_t>"},
        {"items",
         "<itemData guid='written' type='checkButton' "
         "check='*Bind(DataSource=FrameWndDataSource;Path=EnableRecentFileListClear;BindType=TwoWay)'/>",
         L"itemData written \"check\": FrameWndDataSource.EnableRecentFileListClear is read-only; remove "
         L"BindType=TwoWay, or register a setter for it"},
        {"items",
         "<itemData guid='event' type='button' "
         "onInvoke='*Bind(DataSource=FrameWndDataSource;Path=OnNothing)'/>",
         L"itemData event \"onInvoke\": FrameWndDataSource has no method \"OnNothing\""},
        {"items",
         "<itemData guid='closed-menu' type='button' "
         "onInvoke='*Bind(DataSource=FrameWndDataSource;Path=Abou)'/>",
         L"itemData closed-menu \"onInvoke\": FrameWndDataSource has no method \"Abou\""},
        {"items", "<itemData guid='open' type='button' enable='*Bind(DataSource=FrameWndDataSource;Path=X'/>",
         L"itemData open \"enable\": expected a binding like "
         L"\"*Bind(DataSource=PictureDS;Path=PenWidth;BindType=TwoWay)\", found "
         L"\"*Bind(DataSource=FrameWndDataSource;Path=X\""},
        {"items",
         "<itemData guid='star' type='button' caption='Bind(DataSource=FrameWndDataSource;Path=X)'/>",
         L"itemData star \"caption\": used as plain text, because the * at the beginning is missing: "
         L"Bind(DataSource=FrameWndDataSource;Path=X)"},
        {"items", "<itemData guid='sum' type='button' enable='*Xpr(1 / 0)'/>",
         L"itemData sum \"enable\": Data binding error in XPR expression: Division by zero Expression: 1 / "
         L"0"},
        {"items", "<itemData guid='string' type='button' caption=\"*XPR(LoadString('','no-string'))\"/>",
         L"itemData string \"caption\": there is no text \"no-string\""},
        {"items", "<itemData guid='yes' type='button' enable='yes'/>",
         L"itemData yes \"enable\": expected a whole number, \"true\" or \"false\", found \"yes\""},
        {"items", "<itemData guid='unit' type='button' visible='1px'/>",
         L"itemData unit \"visible\": expected a whole number, \"true\" or \"false\", found \"1px\""},
        {"items", "<itemData guid='number' type='button' length='90px'/>",
         L"itemData number \"length\": expected a whole number, 0 or more, found \"90px\""},
        {"items", "<itemData guid='side' type='groupedRadioButton' activateOn='hover'/>",
         L"itemData side \"activateOn\": expected click or navigate, found \"hover\""},
        {"items", "<itemData guid='range' type='spinner' rangeMin='200'/>",
         L"itemData range \"rangeMin\": 200 is greater than \"rangeMax\" (100)"},
        {"items", "<itemData guid='grid' type='gridPicker' gridSize='(0,3)' cellSize='(-24,24)'/>",
         L"itemData grid \"gridSize\": expected a size above 0, like \"(24,16)\", found \"(0,3)\""},
        {"items", "",
         L"itemData grid \"cellSize\": expected a size above 0, like \"(24,16)\", found \"(-24,24)\""},
        {"items", "<itemData guid='columns' type='paletteGridEx' columnsCount='-3'/>",
         L"itemData columns \"columnsCount\": expected a whole number, 0 or more, found \"-3\""},
        {"items", "<itemData guid='rows' type='comboBoxEx' items='red,green'/>",
         L"itemData rows \"items\": expected a binding like \"*Bind(...)\", found \"red,green\""},
        {"items", "<itemData guid='words' type='button'>Save</itemData>",
         L"itemData words: text between the tags is ignored: Save"},
        {"items", "<itemData guid='menu' type='flyout' flyoutBarRef='no-menu'/>",
         L"itemData menu \"flyoutBarRef\": there is no toolbar or menu \"no-menu\""},
        {"items", "<itemData guid='popup' type='button' popupRef='no-dialog'/>",
         L"itemData popup \"popupRef\": there is no dialog \"no-dialog\""},
        {"items", "<itemData guid='text' type='button' captionRef='guid://no-text'/>",
         L"itemData text \"captionRef\": there is no text \"guid://no-text\""},
        {"items", "<itemData guid='tip' type='button' tooltipRef='no-tip'/>",
         L"itemData tip \"tooltipRef\": there is no text \"no-tip\""},
        {"items", "<itemData guid='panel' type='checkButton' check=\"*Docker('no-panel')\"/>",
         L"itemData panel \"check\": there is no panel \"no-panel\""},
        {"items",
         "<itemData guid='toolbar' type='checkButton' "
         "check='*Bind(DataSource=SDIFrameDS;Path=toolbar:no-bar)'/>",
         L"itemData toolbar \"check\": there is no toolbar \"no-bar\""},
        {"items", "<itemData guid='typeless' caption='Save'/>", L"itemData typeless: \"type\" is missing"},
        {"bar", "<item guidRef='nobody'/>", L"item nobody: there is no itemData with this GUID"},
        {"bar", "<item guidRef='case'/>", L"item case: there is no itemData with this GUID"},
        {"bar", "<item guidRef='bar'/>", L"item bar: not shown, because it would contain itself"},
        {"bar", "<menu guidRef='loop'/>",
         L"menu loop: ignored in toolbar in commandBarData bar: to open a menu, place an item whose "
         L"\"flyoutBarRef\" names it"},
        {"bar", "<item guidref='save'/>",
         L"item in toolbar in commandBarData bar \"guidref\": unknown attribute; did you mean \"guidRef\"?"},
        {"bar", "", L"item in toolbar in commandBarData bar: \"guidRef\" is missing"},
        {"bar", "<item guidRef='save' caption='Save'/>",
         L"item save \"caption\": unknown attribute; see \"item\" in docs/elements.md"},
        {"commandBars",
         "<commandBarData guid='loop' type='menu'><menu><item guidRef='again'/></menu></commandBarData>",
         L"commandBarData loop: the menu opens itself through its item \"again\""},
        {"layout", "<toolbar guidRef='path' dock='topp'/>",
         L"toolbar path \"dock\": expected top, bottom, left, right, fill, topCenter, bottomCenter, "
         L"leftCenter, "
         L"rightCenter, header or float, found \"topp\""},
        {"layout", "", L"toolbar path: ignored in container main: an item has the same GUID"},
        {"layout", "<toolbar guidRef='gone' dock='top'/>",
         L"toolbar gone: ignored in container main: there is no toolbar with this GUID"},
        {"layout", "<toolbar guidRef='' guid='own' dock='top'/>", L"toolbar own \"guidRef\": is empty"},
        {"layout", "<toolbar guidRef='*Bind(DataSource=X;Path=Y' dock='top'/>",
         L"toolbar *Bind(DataSource=X;Path=Y \"guidRef\": the ) at the end is missing: "
         L"*Bind(DataSource=X;Path=Y"},
        {"layout", "<itme guidRef='save'/>", L"itme save: ignored in container main: unknown element"},
        {"layout", "<container guid='inner' dokc='left' saveLayout='no'/>",
         L"container inner \"dokc\": unknown attribute; did you mean \"dock\"?"},
        {"layout", "", L"container inner \"saveLayout\": expected \"true\" or \"false\", found \"no\""},
        {"dialogs",
         "<dialog guid='holder'><container><viewHost guid='panels' "
         "category='view+dcker' minItemWidth='280'/></container></dialog>",
         L"viewHost panels \"category\": there is no view or dockHost for the category \"view+dcker\""},
        {"dialogs", "",
         L"viewHost panels \"minItemWidth\": unknown attribute; see \"viewHost\" in docs/elements.md"},
        {"dialogs",
         "<dialog guid='cells'><container><gridContainer colDefs='auto;*;auto'>"
         "<item guidRef='save' Grid.Column='two' Grid.RowSpan='-2'/></gridContainer></container></dialog>",
         L"gridContainer in container in dialog cells \"colDefs\": expected sizes, \"auto\" or shares of the "
         L"remaining space, like "
         L"\"100,auto,2*\", found \"auto;*;auto\""},
        {"dialogs", "",
         L"item save \"Grid.Column\": expected the number of a column, starting at 0, found \"two\""},
        {"dialogs", "", L"item save \"Grid.RowSpan\": expected a whole number, 1 or more, found \"-2\""},
        {"layout",
         "<dockHost guid='around' categories='toolbar'><dockHost guid='wide' "
         "dockHost.size='(312)'/></dockHost>",
         L"dockHost wide \"dockHost.size\": expected a size like \"(320,300)\", found \"(312)\""},
        {"layout", "<button guidRef='save'/>",
         L"button save: ignored in container main: define controls in <items>, and place them here with "
         L"<item guidRef=\"...\"/>"},
        {"layout", "<item guidRef='again' Grid.Column='7'/>",
         L"item again \"Grid.Column\": ignored, because the element is not directly in a gridContainer"},
        {"layout", "<splitContainer guid='halves' dock='left' splitterPos='wide'/>",
         L"splitContainer halves: \"splitterPos\": expected a whole number, found \"wide\""},
        {"dialogs",
         "<dialog guid='lost' initialFocus='no-field' defaultPushButton='no-button' "
         "shortCutsTable='no-keys'/>",
         L"dialog lost \"initialFocus\": there is no item \"no-field\""},
        {"dialogs", "", L"dialog lost \"defaultPushButton\": there is no item \"no-button\""},
        {"dialogs", "", L"dialog lost \"shortCutsTable\": there is no shortcut table \"no-keys\""},
        {"frame", "onStartUp='*Bind(DataSource=FrameWndDataSource;Path=OnBegin)'",
         L"frame \"onStartUp\": FrameWndDataSource has no method \"OnBegin\""},
        {"layout",
         "<dockHost guid='host' categories='toolbar' dock='top'><viewTemplate guid='loose'/></dockHost>",
         L"viewTemplate loose: ignored in dockHost host: place views and panels in a viewHost"},
        {"dialogs", "<dialog guid='closed'><item guidRef='save'/></dialog>",
         L"item save: ignored in dialog closed: expected container, toolbar, menu or touchbar"},
        {"keys", "<keySequence itemRef='lost'><key crtl='true'>s</key></keySequence>",
         L"keySequence lost: there is no itemData with this GUID"},
        {"keys", "", L"key in keySequence lost \"crtl\": unknown attribute; did you mean \"ctrl\"?"},
        {"keys", "<keySequence itemRef='save'><key>VK_DEL</key></keySequence>",
         L"key in keySequence save: expected a character or a name like VK_F5 (Ctrl is the attribute "
         L"ctrl=\"true\"), found \"VK_DEL\""},
        {"keys",
         "<keySequence itemRef='save'><key ctrl='true'>q</key></keySequence>"
         "<keySequence itemRef='again'><key ctrl='true'>Q</key></keySequence>",
         L"keySequence again: the shortcut ctrl+Q already belongs to \"save\""},
        {"items", "<itemData guid='paper' type='button' caption='*Bind(DataSource=PaperDS;Path=Title)'/>",
         L"itemData paper \"caption\": there is no data source \"PaperDS\""},
        {"shown", "", L"there is no dialog \"board\""},
        {"shown", "", L"FocusItem: no open dialog or view \"main\" contains the item \"filed\""},
        {"shown", "", L"there is no text \"no-words\""},
        {"commandBars", "<dialog guid='stray'/>",
         L"dialog stray: ignored in commandBars: expected commandBarData"},
        {"commandBars", "<commandBarData guid='odd' type='popup'><menu/></commandBarData>",
         L"commandBarData odd \"type\": expected menu, the name of the element in it, found \"popup\""},
    };
    // Joins the `xml` of all entries of a section. The line break after each one keeps two entries
    // from sharing a line, so that the number in the log tells which of them is meant.
    const auto all = [&](std::string_view section) {
        std::string xml;
        for (const auto& mistake : mistakes)
            if (section == mistake.section) xml += std::string(mistake.xml) + "\n";
        return xml;
    };
    std::string placed;
    // Puts these items on the toolbar, so that controls are created for them too. Others, like
    // "letters", are placed nowhere, and their faults must be found all the same. In both cases a
    // fault may be logged just once.
    for (const char* guid : {"twice", "source", "path", "value", "written", "event", "open", "sum", "yes",
                             "unit", "panel", "toolbar", "typeless", "string"})
        placed += "<item guidRef='" + std::string(guid) + "'/>";
    // The fixed elements are what the entries refer to. For instance, "save" and "again" are valid
    // items, "again" opens the menu "loop" that an entry defines, and the toolbar "path" has the
    // GUID of an item on purpose. The view "page" contains the item "paper", and the dockHost
    // "documents" gives this view a place.
    const std::string content =
        programInfo +
        ("<items><itemData guid='save' type='button'/>"
         "<itemData guid='again' type='flyout' flyoutBarRef='loop'/>" +
         all("items") + "</items>") +
        "<commandBars><commandBarData guid='bar' type='toolbar'><toolbar>" + placed + all("bar") +
        "</toolbar></commandBarData>"
        "<commandBarData guid='path' type='toolbar'><toolbar/></commandBarData>" +
        all("commandBars") +
        "</commandBars><views><viewTemplate guid='page'><container><item "
        "guidRef='paper'/></container></viewTemplate>"
        "</views><dialogs>" +
        all("dialogs") + "</dialogs><shortcutKeyTables><table tableID='main'>" + all("keys") +
        "</table></shortcutKeyTables>" + "<frame " + all("frame") +
        "><container guid='main'><toolbar guidRef='bar' dock='top'/>" + all("layout") +
        "<dockHost guid='documents' categories='host+view+document' dock='fill'>"
        "<viewHost guid='pages' category='view+document' dock='fill'/></dockHost></container></frame>";
    Program program(content);
    HeadlessDisplay::Get().QueueStep([] {
        IDataContext* const context = GetFrameworkManager()->GetDataContext();
        // This call and the next ones ask for a dialog, an item and a text that do not exist. They
        // cause the three lines of the section "shown".
        context->GetUIMgr()->ShowDialog(WCmnUI_Guid(L"board"), context);
        context->GetUIMgr()->FocusItem(WCmnUI_Guid(L"filed"), L"main");
        Framework::Resources::GetString(L"no-words");
        // Opens the view that contains the item "paper", whose binding names a missing data
        // source.
        context->GetUIMgr()->ShowView(WCmnUI_Guid(L"page"), context, Str(), 0, nullptr,
                                      WFrameWindow::NoHolder());
        IAppFramework::GetInstance().ExitApp();
    });
    EXPECT_EQ(program.Run(), 0);
    // Stops the recording before the log is evaluated, so that later tests do not add to it.
    TmsKernel::SetLog(nullptr);
    EXPECT_LT(log.find(L"itemdata case"), log.find(L"item case")) << "the cause comes first";
    // Faults in one section appear in the order of the document.
    EXPECT_LT(log.find(L"itemData twice"), log.find(L"itemData typeless"));
    // Kept between the passes: an entry with an empty `xml` uses the position of the entry above
    // it.
    std::ptrdiff_t start = 0;
    for (const auto& [section, xml, text] : mistakes) {
        if (*xml) start = static_cast<std::ptrdiff_t>(content.find(xml));
        const auto number = std::count(content.begin(), content.begin() + start, '\n') + 2;
        std::wstring line = text + std::wstring(L"\n");
        // Faults of calls have no place in the document, so their lines carry no file name and
        // number.
        if (section != std::string_view("shown"))
            line = L"WriterUI.xml:" + std::to_wstring(number) + L": " + line;
        const size_t found = log.find(line);
        EXPECT_NE(found, log.npos) << TmsPlatform::ToUtf8(line);
        // Removes the line that was found. Whatever is left at the end is a message that was
        // logged twice or that nobody expected, and the last check fails.
        if (found != log.npos) log.erase(found, line.size());
    }
    EXPECT_EQ(TmsPlatform::ToUtf8(log), "");
}

namespace {

// Shows the main frame with its bar, without calling `Program::Run`.
class OpenFrame : public Program {
public:
    // Takes the steps of a start one by one: initialize the manager, add the data source of the
    // preferences, read the document, create the main frame and show it. `barsOfCode` is a
    // document with bars that are added by calls, as a program would do it, and not by the
    // document of the application.
    explicit OpenFrame(const std::string& content = frameWithBar, const char* barsOfCode = "")
        : Program(programInfo + content), manager(std::make_unique<WAppFrameWrkMgr>(nullptr)) {
        manager->InitializeFrmWk({&workspaces, L"", L"Writer", L"Writer", L"Writer", L"22"});
        manager->GetDataContext()->AddDataSource(CAppPrefManager::GetInstance().GetDataSource());
        manager->InitXmlUI(0);
        WCmnUI_FrameWorkMgrPriv& own = *manager->GetFrameWorkMgrPriv();
        // These bars have to be added before the frame is created, because its layout refers to
        // them by their GUIDs.
        WXmlDoc bars;
        if (bars.LoadFromString(TmsPlatform::FromUtf8(barsOfCode)))
            for (const WXmlNode& bar : bars.GetRootNode().GetNodes(L"*"))
                manager->GetInterface<_ICmnUI_UIItemFactory>()->AddCommandBar(bar);
        const WXmlNode node = own.GetAppUIConfig().GetDoc().GetRootNode().GetNode(L"frame");
        manager->Load(own.GetUIMgr()->CreateMainFrame(node, manager->GetDataContext(), nullptr, false));
        // Handles messages for 100 milliseconds, so that the windows are laid out and painted
        // before a test uses them.
        HeadlessDisplay::Get().Run(100);
    }
    // Deletes the saved workspaces, so that a later program with the same profile folder does not
    // start with the changes made here.
    ~OpenFrame() {
        std::filesystem::remove_all(TmsPlatform::ToUtf8(TmsKernel::GetProfileRoot()) + "/Workspaces");
    }
    // Returns the first instance of the bar, or null if it is not shown. A reload may replace the
    // instance, so tests call this again after each change and do not keep the pointer.
    _ICmnUI_UIItemContainer* Bar(const wchar_t* guid = L"bar") {
        const auto& bars = manager->GetBarDataMgr()->GetBarInstances(guid);
        return bars.empty() ? nullptr : (*bars.begin())->AsItemContainer();
    }
    // Returns the file of the current workspace. The result changes with each switch, so a test
    // that needs the old file must ask before it switches.
    std::string File() {
        return TmsKernel::NativePath(workspaces.GetCurrentWorkspaceFile().GetPath().AsView());
    }

    // A pointer, so that a test can destroy the manager while the rest of the program still
    // exists.
    std::unique_ptr<WAppFrameWrkMgr> manager;
};

}  // namespace

TEST(FrameworkManager, CanBeDestroyedWhileItsWindowIsInUse) {
    OpenFrame program;
    ASSERT_TRUE(program.Bar());
    CRect rect;
    program.Bar()->GetContainerWnd()->GetWindowRect(&rect);
    // Places the pointer 12 pixels from the left edge at half the height of the bar, so that the
    // bar is handling the mouse when its manager is destroyed.
    HeadlessDisplay::Get().MovePointer(rect.TopLeft() + CSize(12, rect.Height() / 2));
    HeadlessDisplay::Get().Run(100);
    program.manager.reset();
    EXPECT_FALSE(GetFrameworkManager());
}

namespace {

class LateDS : public DataSource<LateDS> {
public:
    void FillDataSourceMap() { RegisterStringProperty<&LateDS::GetTitle>(L"Title"); }

private:
    Str GetTitle() const { return L"Here"; }
};

}  // namespace

// A data source may be missing when the frame is shown, for instance because the library of an add-on is
// loaded later.
TEST(FrameworkManager, ItemsAreCreatedOnceTheirDataSourceExists) {
    OpenFrame program(R"xml(
        <items><itemData guid="save" type="button" caption="*Xpr(LateDS.Title)"/></items>
        <commandBars><commandBarData guid="bar" type="toolbar"><toolbar><item guidRef="save"/></toolbar></commandBarData></commandBars>
        <frame state="frame"><container guid="Framework_MainFrame-layout" state="frame"><toolbar guidRef="bar" dock="top"/></container></frame>)xml");
    // Tells whether the first item of the bar has been created. GetBundleAt may leave `bundle`
    // null, hence the check.
    const auto isThere = [&] {
        _ICmnUI_ItemBundle* bundle = nullptr;
        program.Bar()->GetContainerData()->GetCurrentModeData()->GetBundleAt(0, &bundle);
        return bundle && bundle->GetItem(1, true);
    };
    // The caption needs LateDS, which has no factory yet, so the item is left out. The frame and
    // the bar are shown nevertheless.
    EXPECT_FALSE(isThere());
    const DataSourceFactory<LateDS> factory(L"frame");
    // The next idle event tries again to create what was left out. No reload is needed.
    IAppEventBroadcaster::GetInstance().NotifyListeners(L"AppIdle");
    EXPECT_TRUE(isThere());
}

namespace {

class CloserDS : public DataSource<CloserDS> {
public:
    void FillDataSourceMap() { RegisterMethod<&CloserDS::OnClose>(L"OnClose"); }
    // Static, because the library creates the data source and the test has no object on which it
    // could set the action.
    static inline std::function<void()> action = [] {};

private:
    void OnClose() {
        // Replaces the action before it is called. So it runs once, even if closing something
        // calls OnClose again or if the action throws.
        std::exchange(action, [] {})();
    }
};

}  // namespace

// A change of the workspace may close panels. The `onClose` handler of a panel may then close a document, for
// instance the document that the panel has worked on.
TEST(FrameworkManager, PanelsMayCloseDocumentsWhileTheWorkspaceChanges) {
    const DataSourceFactory<CloserDS> factory(L"frame");
    // Switches the mode on for this test. It is declared before `program`, so the mode is reset
    // after the program is destroyed, also if an exception ends the test.
    const struct SingleDocumentMode {
        SingleDocumentMode() { AppFramework().SetSingleDocumentMode(true); }
        ~SingleDocumentMode() { AppFramework().SetSingleDocumentMode(false); }
    } mode;
    OpenFrame program(R"xml(
        <items><itemData guid="save" type="button" caption="Save"/></items>
        <views><viewTemplate guid="drawing" category="document" caption="Drawing"><item guidRef="save" dock="fill"/></viewTemplate></views>
        <dockers><dockerData guid="colors" caption="Colors" onClose="*Bind(DataSource=CloserDS;Path=OnClose;UpdateType=Immediate)">
            <item guidRef="save" dock="top"/></dockerData></dockers>
        <containers><container guid="document-layout" saveLayout="true">
            <dockHost guid="panels" orientation="horizontal" categories="host+view+docker" dock="fill">
                <dockHost guid="documents" orientation="horizontal" categories="host+view+document" contentNode="true" dock="fill"/>
            </dockHost></container></containers>
        <frame><templates>
            <frame category="view+sdi" caption="Writer"><container guidRef="document-layout"/></frame>
            <frame category="view+docker"><container guid="float-layout"><dockHost guid="float-host" contentNode="true"
                orientation="horizontal" categories="host+view+docker" dock="fill"/></container></frame>
            <viewHost category="view+docker" tabString="1" titleBar="1"/></templates>
            <container guid="Framework_MainFrame-layout" saveLayout="true"/></frame>)xml");
    IDataContext* const root = program.manager->GetDataContext();
    auto& windows = *root->GetUIMgr();
    // Covers four cases: the handler closes the document that owns the panel (0) or another one
    // (1), while the panel is docked or floats.
    for (const auto& [closed, floats] : {std::pair(0, false), {1, false}, {0, true}, {1, true}}) {
        IDataContext* contexts[3];
        Str views[3];
        for (int i = 0; i < 3; ++i) {
            // Each document has a data context of its own, and one view in it. To destroy the
            // context is to close the document.
            contexts[i] = root->CreateChildDataContext(Str(std::to_wstring(i)), L"view,sdiView");
            views[i] = windows.ShowView(L"drawing", contexts[i], L"", 0, nullptr, WFrameWindow::NoHolder());
        }
        EXPECT_EQ(windows.ShowDocker(L"colors", contexts[0], floats, nullptr), L"colors");
        HeadlessDisplay::Get().Run(100);
        bool hasClosed = false;
        // Called by the `onClose` handler in the middle of FlushAndReload. The reload must not
        // keep using the context that disappears here. If the panel floats, the handler also
        // throws, which must neither stop the reload nor keep the panel open.
        CloserDS::action = [&] {
            hasClosed = true;
            IDataContext::Destroy(contexts[closed]);
            if (floats) throw Str(L"The panel closes all the same.");
        };
        EXPECT_TRUE(program.manager->FlushAndReload());
        EXPECT_TRUE(hasClosed);
        // The action refers to variables of this pass, so it must not outlive them.
        CloserDS::action = [] {};
        for (int i = 0; i < 3; ++i) {
            // This context was already destroyed by the handler, and must not be destroyed twice.
            // The views of the other two documents have to be open still.
            if (i == closed) continue;
            EXPECT_TRUE(windows.IsFrameOpen(views[i], contexts[i])) << i << closed << floats;
            IDataContext::Destroy(contexts[i]);
        }
        HeadlessDisplay::Get().Run(100);
    }
    program.manager.reset();
}

TEST(FrameworkManager, AFailedReloadKeepsTheItemsOfBars) {
    OpenFrame program;
    // Replaces the workspace by that of a program with another name, which the manager must refuse
    // to load.
    std::ofstream(program.File())
        << "<workspace><uiConfig><applicationInfo name='Other'/></uiConfig></workspace>";
    EXPECT_FALSE(program.manager->FlushAndReload());
    // The mark for a running change has to be removed on the way of the failure too. The bar must
    // still have its one item, so a failed reload may not leave it empty.
    EXPECT_FALSE(program.manager->IsWorkspaceChanging());
    ASSERT_TRUE(program.Bar());
    EXPECT_EQ(program.Bar()->GetContainerData()->GetCurrentModeData()->GetCount(), 1u);
}

TEST(FrameworkManager, AReloadContinuesAfterAFailingListener) {
    OpenFrame program(R"(
        <items><itemData guid="save" type="button" caption="Save"/></items>
        <commandBars><commandBarData guid="bar" type="toolbar"><toolbar><item guidRef="save"/></toolbar></commandBarData></commandBars>
        <dockers><dockerData guid="colors"><item guidRef="save" dock="top"/></dockerData></dockers>
        <frame><container guid="Framework_MainFrame-layout"><toolbar guidRef="bar" dock="top"/>
            <viewHost guid="panels" category="view+docker" dock="left"><dockerData guidRef="colors"/></viewHost>
        </container></frame>)");
    WUserInterfaceMgr& windows = *program.manager->GetFrameWorkMgrPriv()->GetUIMgr();
    bool isCalled = false;
    // The assignment comes first: it notes the call, and its result, a bool, is then thrown.
    const IBroadcaster::Listener failing(&isCalled,
                                         [](void* called) { throw *static_cast<bool*>(called) = true; });
    // Both counts change while the reload closes and opens the panel, so the exception comes at a
    // time when the work is half done. The bar and the panel must be back afterwards in spite of
    // it.
    for (const wchar_t* count : {L"NumDockers", L"NumDocViews"}) windows.Register(failing, count);
    EXPECT_TRUE(program.manager->FlushAndReload());
    // The listener points to a local variable, so it is removed before the test ends.
    for (const wchar_t* count : {L"NumDockers", L"NumDocViews"}) windows.UnRegister(failing, count);
    EXPECT_TRUE(isCalled);
    ASSERT_TRUE(program.Bar());
    EXPECT_TRUE(windows.IsFrameOpen(L"colors", program.manager->GetDataContext()));
}

// One bar is inside the layout that is replaced, the others are around it.
TEST(FrameworkManager, BarsMadeInCodeSurviveAChangeOfWorkspaces) {
    // The second argument adds the three bars by calls. They are not in the document, so a reload
    // cannot read them again from there and has to keep their items itself.
    OpenFrame program(R"(
        <items><itemData guid="save" type="button" caption="Save"/></items>
        <frame state="frame"><container guid="around">
            <menubar guidRef="f3016f3c-2847-4557-b61a-a2d05319cf18" dock="top"/>
            <toolbar guidRef="above" dock="top"/>
            <container guid="Framework_MainFrame-layout" state="frame" dock="fill">
                <toolbar guidRef="bar" dock="top"/></container></container></frame>)",
                      R"(<commandBars>
        <commandBarData guid="f3016f3c-2847-4557-b61a-a2d05319cf18" type="menubar">
            <menubar><item guidRef="save"/></menubar></commandBarData>
        <commandBarData guid="above" type="toolbar"><toolbar><item guidRef="save"/></toolbar></commandBarData>
        <commandBarData guid="bar" type="toolbar"><toolbar><item guidRef="save"/></toolbar></commandBarData>
        </commandBars>)");
    // The second change starts from what the first one has left behind, so it finds items that
    // survive only once.
    for (int change = 0; change < 2; ++change) {
        EXPECT_TRUE(program.manager->FlushAndReload());
        for (const wchar_t* guid : {L"f3016f3c-2847-4557-b61a-a2d05319cf18", L"above", L"bar"}) {
            ASSERT_TRUE(program.Bar(guid)) << change;
            EXPECT_EQ(program.Bar(guid)->GetContainerData()->GetCurrentModeData()->GetCount(), 1u);
        }
    }
}

// The bar may keep its window when the workspace changes. Still, an item that is removed from the bar in one
// workspace must stay in the other one.
TEST(FrameworkManager, ChangesOfABarBelongToOneWorkspace) {
    OpenFrame program;
    const Str first = program.workspaces.GetCurrent();
    // The new workspace starts as a copy of the first one, so both show one item in the bar.
    program.workspaces.CreateWorkspace(L"Other", first, {}, {});
    // Switches to the workspace and counts the items of the bar. A missing bar counts as 99, so
    // that the comparison fails and the test does not crash. SwitchTo returns 0 on success.
    const auto countIn = [&](const Str& workspace) {
        EXPECT_EQ(program.workspaces.SwitchTo(workspace, 1, 1), 0);
        return program.Bar() ? program.Bar()->GetContainerData()->GetCurrentModeData()->GetCount() : 99;
    };
    EXPECT_EQ(countIn(L"Other"), 1u);
    EXPECT_EQ(countIn(first), 1u);
    const _ICmnUI_UIItemContainer* const shown = program.Bar();
    EXPECT_EQ(countIn(L"Other"), 1u);
    // The same object is shown in both workspaces. This is the case to test: the window stays, so
    // its items have to be exchanged.
    EXPECT_EQ(program.Bar(), shown);
    // The current workspace is "Other", so the item is removed there.
    program.manager->GetBarDataMgr()->RemoveBarItem(L"bar", L"", 0, true);
    // Goes back and forth twice, because a switch could also carry the items of one workspace into
    // the other when it saves them.
    for (int i = 0; i < 2; ++i) {
        EXPECT_EQ(countIn(first), 1u);
        EXPECT_EQ(countIn(L"Other"), 0u);
    }
}

// One toolbar displays a single tool of the menu "tools", the other one displays all of them.
TEST(FrameworkManager, AKeptBarShowsTheToolsOfTheNextWorkspace) {
    // The item "group" shows one tool of the menu, and "holder" fills its bar with the whole menu.
    // Neither bar is changed itself; both have to notice that the menu they refer to is different
    // in the next workspace.
    OpenFrame program(R"(
        <items>
            <itemData guid="pen" type="groupedRadioButton" userCaption="Pen"/>
            <itemData guid="brush" type="groupedRadioButton" userCaption="Brush"/>
            <itemData guid="group" type="toolFlyout" flyoutBarRef="tools"/>
            <itemData guid="holder" type="placeHolder" prefillBarGuid="tools" addSeparator="0"/></items>
        <commandBars>
            <commandBarData guid="bar" type="toolbar"><toolbar><item guidRef="group"/></toolbar></commandBarData>
            <commandBarData guid="filled" type="toolbar"><toolbar><item guidRef="holder"/></toolbar></commandBarData>
            <commandBarData guid="tools" type="menu" flyout="true"><menu>
                <item guidRef="pen"/><item guidRef="brush"/></menu></commandBarData></commandBars>
        <frame><container guid="Framework_MainFrame-layout" saveLayout="true">
            <toolbar guidRef="bar" dock="top"/><toolbar guidRef="filled" dock="top"/></container></frame>)");
    // Returns the caption of the tool in "group" and the number of items in the bar "filled", like
    // "Pen 3". That number is one more than the number of tools in the menu.
    const auto shownIn = [&](const Str& workspace) {
        EXPECT_EQ(program.workspaces.SwitchTo(workspace, 1, 1), 0);
        // The bars are brought up to date when the program is idle, so this has to happen before
        // they are read.
        program.manager->GetDataContext()->GetUIMgr()->OnIdleUpdate();
        Str caption;
        _ICmnUI_ItemBundle* group = nullptr;
        if (program.Bar()->GetContainerData()->GetCurrentModeData()->GetBundleAt(0, &group))
            group->GetItem(1, true)->GetCaptionText(caption);
        const unsigned count = program.Bar(L"filled")->GetContainerData()->GetCurrentModeData()->GetCount();
        return TmsPlatform::ToUtf8(caption.AsView()) + " " + std::to_string(count);
    };
    const Str first = program.workspaces.GetCurrent();
    program.workspaces.CreateWorkspace(L"Other", L"", {}, {});
    EXPECT_EQ(shownIn(L"Other"), "Pen 3");
    // Removes the pen in the workspace "Other". There the group has to change to the next tool,
    // and the other bar has one item less: "Brush 2". The first workspace stays at "Pen 3".
    program.manager->GetBarDataMgr()->RemoveBarItem(L"tools", Str(), 0, true);
    EXPECT_EQ(shownIn(first), "Pen 3");
    EXPECT_EQ(shownIn(L"Other"), "Brush 2");
    EXPECT_EQ(shownIn(first), "Pen 3");
}

TEST(FrameworkManager, BindingsToTheUsersDocumentFollowTheWorkspace) {
    OpenFrame program;
    // The binding is created once and kept through all switches. Each switch exchanges the content
    // of the user's document, so the binding must not hold on to a node of the old one.
    const std::unique_ptr<Framework::IDataBind<Str>> bind(
        Framework::CreateDataBind<Str>(program.manager->GetDataContext(),
                                       L"*Bind(DataSource=UserUIConfig;Path=notes/@text;BindType=TwoWay)"));
    ASSERT_TRUE(bind);
    const auto textIn = [&](const Str& workspace) {
        EXPECT_EQ(program.workspaces.SwitchTo(workspace, 1, 1), 0);
        // This text would remain if the binding could not be read. A new workspace has no such
        // attribute, and reading it still has to succeed and clear the text.
        Str text = L"none";
        bind->Read(text);
        return text;
    };
    const Str first = program.workspaces.GetCurrent();
    program.workspaces.CreateWorkspace(L"Other", L"", {}, {});
    // Written while the first workspace is current. It must be saved with this workspace, and must
    // not show up in the other one.
    bind->Write(L"of the first");
    EXPECT_EQ(textIn(L"Other"), L"");
    bind->Write(L"of the other");
    EXPECT_EQ(textIn(first), L"of the first");
    EXPECT_EQ(textIn(L"Other"), L"of the other");
}

TEST(FrameworkManager, ChangesAreSavedWhenTheUserPauses) {
    Glazier::WTimer::GlobalTimerStartTime();
    OpenFrame program;
    WUserUIConfig& user = program.manager->GetFrameWorkMgrPriv()->GetUserUIConfig();
    // Reads the file of the workspace again, since the document in memory has the new element in
    // any case.
    const auto isWritten = [&] {
        user.GetSavedRoot();  // waits for a running save
        WXmlDoc stored;
        return program.workspaces.GetCurrentWorkspaceFile().LoadUIConfigIntoXML(stored) &&
               stored.GetRootNode().DoesNodeExist(L"mine");
    };
    // Tells the program that it is idle, and then lets this time go by.
    const auto pass = [](int milliseconds) {
        IAppEventBroadcaster::GetInstance().NotifyListeners(L"AppIdle");
        HeadlessDisplay::Get().Run(milliseconds);
    };
    user.GetDoc().GetRootNode().CreateChild(L"mine");
    for (int i = 0; i < 10; ++i) {
        // A different place each time, so that the pointer really moves. In this way the user is
        // active once a second for ten seconds, and the saving is put off each time.
        HeadlessDisplay::Get().MovePointer({100 + i, 100});
        pass(1000);
    }
    EXPECT_FALSE(isWritten()) << "the user is still active";
    // Three seconds without input are enough of a pause, so the change is written without any call
    // to save it.
    pass(3000);
    EXPECT_TRUE(isWritten());
}

TEST(FrameworkManager, APanelThatIsClosedBeforeASwitchClosesInTheOldWorkspace) {
    OpenFrame program(R"(
        <items><itemData guid="save" type="button" caption="Save"/></items>
        <dockers><dockerData guid="panel" caption="Panel"><item guidRef="save" dock="top"/></dockerData></dockers>
        <frame><container guid="Framework_MainFrame-layout" saveLayout="true">
            <dockHost guid="panels" orientation="horizontal" categories="host+view+docker" dock="fill">
                <viewHost guid="side" category="view+docker" dock="left"><dockerData guidRef="panel"/></viewHost>
            </dockHost></container></frame>)");
    IDataContext* const context = program.manager->GetDataContext();
    // Switches to the workspace and lets the frames do their pending work, so that the result
    // tells what this workspace shows.
    const auto isOpenIn = [&](const Str& workspace) {
        EXPECT_EQ(program.workspaces.SwitchTo(workspace, 1, 1), 0);
        context->GetUIMgr()->OnIdleUpdate();
        return context->GetUIMgr()->IsFrameOpen(L"panel", context);
    };
    const Str first = program.workspaces.GetCurrent();
    program.workspaces.CreateWorkspace(L"Other", L"", {}, {});
    // The order counts: the first workspace is asked last, and so is the current one when the
    // panel is closed.
    EXPECT_TRUE(isOpenIn(L"Other") && isOpenIn(first));
    // No idle time follows before the next switch, so the closing may still be pending then. It
    // has to be completed for the first workspace, and must not hit the panel of the one that is
    // loaded next.
    context->GetUIMgr()->CloseDialog(L"panel", 0, context);
    EXPECT_TRUE(isOpenIn(L"Other"));
    EXPECT_FALSE(isOpenIn(first));
}

TEST(FrameworkManager, TheHostIsNotifiedIfAWorkspaceCannotBeSaved) {
    OpenFrame program;
    EXPECT_EQ(program.manager->WorkSpaceChanging(1, 0), 0);
    const std::string file = program.File();
    std::filesystem::remove(file);
    // A folder that is not empty takes the place of the file. It can neither be opened for writing
    // nor be replaced by a new file, so each attempt to save fails.
    std::filesystem::create_directories(file + "/in the way");
    EXPECT_FALSE(program.manager->SaveUserConfig());
    // The host gets 1 now, and got 0 for the same call before. So it can tell that the workspace
    // must not be changed.
    EXPECT_EQ(program.manager->WorkSpaceChanging(1, 0), 1);
    const WXmlNode user = program.manager->GetFrameWorkMgrPriv()->GetUserUIConfig().GetDoc().GetRootNode();
    // An unsaved change, which has to survive the refused reload below.
    user.Attribute(L"@changed").SetBool(true);
    TmsComponent::MessageMgr::ShownTexts().clear();
    EXPECT_FALSE(program.manager->ModifyWorkspace({}, {}, false))
        << "a reload would replace the changes by the old file";
    EXPECT_EQ(TmsComponent::MessageMgr::ShownTexts().size(), 1u);
    EXPECT_TRUE(user.Attribute(L"@changed").GetBool());
    program.workspaces.CreateWorkspace(L"Other", L"", {}, {});
    // The commands of the workspace menu are numbered from FirstWorkspaceId, so adding 1 selects
    // the second workspace, "Other". The current one still cannot be saved, which gives a second
    // message.
    program.manager->OnHandleWorkSpaceSwitchItem(WCmnUI_FrameWrkMgr::FirstWorkspaceId + 1);
    EXPECT_EQ(TmsComponent::MessageMgr::ShownTexts().size(), 2u) << "the user chose a workspace in a menu";
    // With 0 as its first argument, the call does not report the failed saving.
    EXPECT_EQ(program.manager->WorkSpaceChanging(0, 0), 0);
}

TEST(FrameworkManager, AnImportedLayoutIsShownAndKept) {
    OpenFrame program(R"(<items><itemData guid="save" type="button" caption="Save"/></items>
        <commandBars><commandBarData guid="bar" type="toolbar"><toolbar><item guidRef="save"/></toolbar></commandBarData></commandBars>
        <frame state="frame"><container guid="Framework_MainFrame-layout" state="frame" saveLayout="true">
            <dockHost guid="row" orientation="horizontal" categories="toolbar" dock="top">
                <toolbar guidRef="bar" dock="left"/></dockHost></container></frame>)");
    // Saves the workspace and looks for the hidden toolbar in the file. It therefore tests what
    // the next start would load, and not just what is on the screen.
    const auto isHidden = [&] {
        WXmlDoc stored;
        return program.manager->SaveUserConfig() &&
               program.workspaces.GetCurrentWorkspaceFile().LoadUIConfigIntoXML(stored) &&
               stored.GetRootNode().DoesNodeExist(L"states//toolbar[@userVisibility='false']");
    };
    // This call has also saved the workspace, so the layout with its toolbar is in the file that
    // is exported below.
    ASSERT_FALSE(isHidden());
    WorkspaceFileExportSettings settings;
    // The names and the number equal those that OpenFrame passes to InitializeFrmWk. An import
    // could otherwise take the file for that of another program.
    settings.applicationName = settings.frameworkName = L"Writer";
    settings.version = L"22";
    settings.layout = true;
    const Str exported = program.workspaces.GetWorkspaceFolder() + L"\\exported.tmws";
    ASSERT_EQ(program.workspaces.Export(exported, settings), 0);
    WXmlDoc file;
    ASSERT_TRUE(file.Load(exported));
    // Changes the exported file and not the running program. If the toolbar is hidden afterwards,
    // this can only come from the import.
    file.GetRootNode().GetNode(L"uiConfig/states//toolbar").Attribute(L"@userVisibility").SetBool(false);
    ASSERT_TRUE(file.Save(exported));
    EXPECT_TRUE(program.manager->ImportWorkSpace(exported));
    // Saves before any message is handled. The windows may still have the former layout at this
    // time, and it must not replace the imported one.
    EXPECT_TRUE(program.manager->SaveUserConfig()) << "for instance because the program imports another file";
    HeadlessDisplay::Get().Run(100);
    EXPECT_TRUE(isHidden());
}

TEST(FrameworkManager, TheUserCanSwitchAwayFromAWriteProtectedWorkspace) {
    OpenFrame program;
    const Str first = program.workspaces.GetCurrent();
    program.workspaces.CreateWorkspace(L"Other", L"", {}, {});
    // Makes an unsaved change, so that the next switch has something to save.
    const auto change = [&] {
        program.manager->GetFrameWorkMgrPriv()->GetUserUIConfig().GetDoc().GetRootNode().CreateChild(L"mine");
    };
    change();
    // Takes away the permission to write. The change cannot be saved, but the user must not be
    // caught in this workspace, so the switch succeeds.
    std::filesystem::permissions(program.File(), std::filesystem::perms(0444));
    EXPECT_EQ(program.workspaces.SwitchTo(L"Other", 1, 1), 0);
    EXPECT_EQ(program.workspaces.GetCurrent(), L"Other");

    change();
    // The current workspace is "Other" by now, so this is its file and not the protected one.
    const std::string file = program.File();
    std::filesystem::remove(file);
    std::filesystem::create_directories(file + "/in the way");
    // Here the file is not protected but cannot be written at all, so the switch is refused with a
    // result other than 0.
    EXPECT_NE(program.workspaces.SwitchTo(first, 1, 1), 0) << "the changes would be lost";
    auto& shown = TmsComponent::MessageMgr::ShownTexts();
    shown.clear();
    // The argument is the workspace that the user wanted. The message has to name the other one,
    // whose changes could not be saved.
    program.workspaces.OnSwitchFailed(first);
    ASSERT_EQ(shown.size(), 1u);
    EXPECT_TRUE(shown[0].Contains(L"\"Other\""));
}

// The line is below a bar at the top of the window, and above a bar at the bottom.
TEST(FrameworkManager, BarsAreSeparatedFromTheContentByALine) {
    OpenFrame program(R"(
        <items><itemData guid="save" type="button" caption="Save"/></items>
        <commandBars><commandBarData guid="bar" type="toolbar"><toolbar><item guidRef="save"/></toolbar></commandBarData>
            <commandBarData guid="status" type="toolbar"><toolbar><item guidRef="save"/></toolbar></commandBarData></commandBars>
        <frame state="frame"><container guid="Framework_MainFrame-layout" state="frame">
            <toolbar guidRef="bar" dock="top"/><toolbar guidRef="status" dock="bottom"/></container></frame>)");
    for (const wchar_t* const bar : {L"bar", L"status"}) {
        CRect rect;
        program.Bar(bar)->GetContainerWnd()->GetWindowRect(&rect);
        // Takes a pixel near the right end of the bar, in the given row of the screen.
        const auto at = [&](int y) { return HeadlessDisplay::Get().GetPixel({rect.right - 3, y}); };
        // A line is recognized by a colour that differs from the middle of the bar. The bottom of
        // a rectangle lies outside of it, so the last row of the bar is bottom - 1.
        const bool isAbove = at(rect.top) != at(rect.CenterPoint().y),
                   isBelow = at(rect.bottom - 1) != at(rect.CenterPoint().y);
        // The bar at the top must have the line just on its lower side, and the one at the bottom
        // just on its upper side. A line on both sides of a bar fails as well.
        EXPECT_EQ(isAbove, Str(bar) == L"status");
        EXPECT_EQ(isBelow, Str(bar) == L"bar");
    }
}

TEST(FrameworkManager, PopUpsCloseWithTheirToolbar) {
    OpenFrame program(R"(
        <items><itemData guid="save" type="button" caption="Save"/></items>
        <commandBars><commandBarData guid="bar" type="toolbar">
            <toolbar supportsQuickCustomized="1"><item guidRef="save"/></toolbar></commandBarData></commandBars>
        <frame state="frame"><container guid="Framework_MainFrame-layout" state="frame">
            <dockHost guid="row" orientation="horizontal" categories="toolbar" dock="top">
                <toolbar guidRef="bar" dock="left"/></dockHost></container></frame>)");
    WUserInterfaceMgr& frames = *program.manager->GetFrameWorkMgrPriv()->GetUIMgr();
    CRect rect;
    program.Bar()->GetContainerWnd()->GetWindowRect(&rect);
    // Clicks 15 pixels from the right end of the toolbar, where the button for the quick
    // customizing is. This opens the pop-up.
    HeadlessDisplay::Get().Click({rect.right - 15, rect.CenterPoint().y});
    HeadlessDisplay::Get().Run(100);
    EXPECT_TRUE(frames.IsFrameOpen(kQuickCustomizeDialog, nullptr));
    // Closes the toolbar and not the pop-up. The pop-up belongs to the toolbar, and would
    // otherwise stay open without it.
    frames.CloseDialog(L"bar", IUserInterfaceMgr::CloseWithCancel, program.manager->GetDataContext());
    frames.OnIdleUpdate();
    HeadlessDisplay::Get().Run(100);
    EXPECT_FALSE(frames.IsFrameOpen(kQuickCustomizeDialog, nullptr));
}

TEST(FrameworkManager, TheWorkspaceMenuListsEachWorkspaceOnceUpToItsLimit) {
    OpenFrame program;
    // In a menu, & marks the letter for the keyboard. The name has to appear as "R&&D" in the
    // list, or the menu would show it without the character.
    program.workspaces.CreateWorkspace(L"R&D", L"", {}, {});
    // Adds 18 workspaces. Together with the first one and "R&D" there are 20, more than the menu
    // lists.
    for (int i = 2; i < 20; ++i) program.workspaces.CreateWorkspace(Str::Format(L"Space %d", i), L"", {}, {});
    ASSERT_EQ(program.workspaces.GetWorkspaceFiles().size(), 20u);
    CMenu menu;
    menu.CreatePopupMenu();
    menu.AppendMenu(MF_STRING, 1, L"Before");
    // The menu is filled each time it opens. The second time must replace the entries of the first
    // time, so there are again 17 of them after the entry "Before".
    for (int opened = 0; opened < 2; ++opened) {
        CCmdUI update;
        update.m_pMenu = &menu;
        // The entries start at this position, behind the entry that is already there.
        update.m_nIndex = 1;
        program.manager->OnUpdateWorkSpaceList(&update);
        EXPECT_EQ(menu.GetMenuItemCount(), 1 + 17);
    }
    IDataSource* const source = program.manager->GetDataContext()->GetDataSource(L"WorkspacesDS");
    ASSERT_TRUE(source);
    EXPECT_EQ(Read<WXmlNode>(*source, L"List").Attribute(L"itemData[2]/@text").GetString(), L"R&&D");
}

TEST(FrameOfElements, AsksItsOwnerBeforeItCloses) {
    OpenFrame program;
    WFrameWindow& frame = *program.manager->GetFrameWorkMgrPriv()->GetUIMgr()->GetMainFrame();
    bool allows = false;
    std::string heard;
    Framework::UI::IPlatformFrameWindow::RequestHandlers requests;
    requests.getTitle = [](Str& title) { title = L"Letter"; };
    // Both requests get the same answer, which the test changes later through `allows`.
    requests.mayClose = requests.mayEndSession = [&] { return allows; };
    Framework::UI::IPlatformFrameWindow::EventHandlers events;
    events.onCreated = [&] { heard += "created "; };
    events.onEnabled = [&](bool enabled) { heard += enabled ? "enabled " : "disabled "; };
    // The window borrows the visual of the program's main frame, so it needs no document of its
    // own. It is declared after the handlers and what they refer to, and is destroyed before them.
    Framework::UI::WinMainFrameWindow window(*frame.IElement::GetVisual(), frame, requests, events,
                                             program.manager.get());
    ASSERT_TRUE(window.CreateFrame(L"LetterFrame", L"", L"", 1));
    EXPECT_TRUE(window.IsWindowVisible());
    EXPECT_EQ(window.GetWindowText(), L"Letter");
    window.EnableWindow(FALSE);
    window.EnableWindow(TRUE);
    EXPECT_EQ(heard, "created disabled enabled ");

    constexpr LPARAM closesApplication = 1;
    MSG message;
    // Looks for WM_QUIT and removes it, so that one check does not influence the next one or a
    // later message loop.
    const auto quits = [&] { return PeekMessageW(&message, nullptr, WM_QUIT, WM_QUIT, PM_REMOVE) != 0; };
    // The owner may refuse the end of a session, and the result is then 0. If just the application
    // is to be closed, as the flag in the next call says, its refusal does not count.
    EXPECT_EQ(window.SendMessage(WM_QUERYENDSESSION, 0, 0), 0);
    EXPECT_EQ(window.SendMessage(WM_QUERYENDSESSION, 0, closesApplication), 1);
    // The owner still refuses, so the request to close has no effect. Once it allows this, the
    // same message ends the message loop.
    window.SendMessage(WM_CLOSE);
    EXPECT_FALSE(quits());
    allows = true;
    EXPECT_EQ(window.SendMessage(WM_QUERYENDSESSION, 0, 0), 1);
    window.SendMessage(WM_CLOSE);
    EXPECT_TRUE(quits());
    EXPECT_TRUE(::IsWindow(window.m_hWnd)) << "the window is destroyed after the message loop";

    EXPECT_EQ(window.SendMessage(WM_NCACTIVATE, FALSE), 1);
    // Holds are counted: 0 adds one and 1 releases one. Two holds and one release leave one, so
    // the window still refuses to draw its caption as inactive.
    for (const WPARAM release : {0, 0, 1}) window.SendMessage(WM_HOLDCAPTION, release);
    EXPECT_EQ(window.SendMessage(WM_NCACTIVATE, FALSE), 0) << "its caption stays active";
}

TEST(FrameworkManager, TabletModeIsReportedOnceToTheWorkspaceManager) {
    OpenFrame program;
    // SendMessage returns after the window has handled the message, so a report made during the
    // message would already be counted in the check below.
    const auto change = [&](const wchar_t* setting) {
        program.manager->GetFrameWnd()->SendMessage(WM_SETTINGCHANGE, 0, reinterpret_cast<LPARAM>(setting));
    };
    // This setting has nothing to do with the tablet mode. The two after it both announce a change
    // of the mode, and are merged into one report.
    change(L"Policy");
    change(L"userinteractionmode");
    change(L"ConvertibleSlateMode");
    EXPECT_EQ(program.workspaces.modeChanges, 0) << "not during the message";
    HeadlessDisplay::Get().Run(50);
    EXPECT_EQ(program.workspaces.modeChanges, 1);
    // The first report is complete, so another message must be reported again. Merging must not
    // swallow later changes.
    change(L"ConvertibleSlateMode");
    HeadlessDisplay::Get().Run(50);
    EXPECT_EQ(program.workspaces.modeChanges, 2);
}

TEST(FrameworkManager, ARenamedToolbarShowsItsNameAtOnce) {
    OpenFrame program;
    WCmnUI_BarDataMgr& bars = *program.manager->GetBarDataMgr();
    IDataContext* const context = program.manager->GetDataContext();
    const WCmnUI_Guid guid = WCmnUI_Guid::NewGuid();
    ASSERT_TRUE(bars.CreateBar(guid, context, WCmnUI_BarDataMgr::Toolbar, L"First", WXmlNode()));
    auto* const data = bars.GetBarData(guid);
    data->SetState(Framework::Internal::IBarData::UserBar);
    // The bar has to float, because then it has a frame of its own with a title. A docked bar has
    // no title that could be read.
    dynamic_cast<_ICmnUI_UIItemContainerData*>(data)->SetDock(DockPosition_Float);
    data->GetCurrentModeData()->InsertItem(L"save", 0, false);
    CPoint place(300, 300);
    context->GetUIMgr()->ShowToolbar(guid, guid, context, &place);
    HeadlessDisplay::Get().Run(300);
    // Reads the title of the outermost window around the bar, since the caption belongs to the
    // floating frame and not to the window of the bar. The text stays empty if the bar is not
    // shown, so the comparison fails and nothing crashes.
    const auto title = [&] {
        context->GetUIMgr()->OnIdleUpdate();
        const auto& instances = bars.GetBarInstances(guid);
        wchar_t text[100] = {};
        if (!instances.empty())
            GetWindowTextW(
                GetAncestor((*instances.begin())->AsItemContainer()->GetContainerWnd()->m_hWnd, GA_ROOT),
                text, 100);
        return Str(text);
    };
    EXPECT_EQ(title(), L"First");
    // Changes only the data of the bar. Its open frame has to take over the name with the next
    // idle update, without being closed and shown again.
    data->SetCaption(L"Second");
    EXPECT_EQ(title(), L"Second");
}
