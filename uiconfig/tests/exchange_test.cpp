// Exporting and importing workspaces.

#include "binding/DataContext.h"
#include "binding/List.h"
#include "commandbars/BarDataMgr.h"
#include "core/AppEventBroadcaster.h"
#include "frames/UserInterfaceMgr.h"
#include "platform/bindery/data-source.h"
#include "platform/kernel/text.h"
#include "platform/mfc/file-dialog.h"
#include "platform/utils/workspace.h"
#include "tests/support/data-source.h"
#include "uiconfig/ExportWorkspaceDS.h"
#include "uiconfig/ImportWorkspaceDS.h"
#include "uiconfig/tests/workspace.h"

namespace {

// These two constants are the values that the tests write to SelectedWorkspace. The first makes
// the import change the workspace in use, the second makes it create a new one that takes its name
// from WorkspaceName.
constexpr wchar_t currentWorkspace[] = L"b3aaf711-7cd4-41a2-8764-c1ee824e3838";
constexpr wchar_t newWorkspace[] = L"0397f6ce-1ecb-4827-a126-96cbd24755ee";

class ExchangeTest : public WorkspaceTest {
protected:
    ExchangeTest() {
        // Combining an enumerator with a plain number gives an integer, which C++ does not convert
        // back to the enumeration by itself, hence the cast. The features are set before Load() so
        // that they are in place when the UI documents are read.
        manager.SetAvailableFeatures(static_cast<CMNUI_FRAMEWRK_TYPE>(CMNUI_SHORTCUT_KEY_MGR | 2));
        IAppEventBroadcaster::GetInstance().AddListener(L"ImportWorkspaceDone",
                                                        TmsUtils::MakeDelegate<&ExchangeTest::OnDone>(this));
        Load();
    }
    ~ExchangeTest() override {
        // The delegate holds this fixture's address and the broadcaster is a shared instance, so
        // the listener has to go before the fixture does. It is removed with the same name and an
        // equally built delegate as in the constructor.
        IAppEventBroadcaster::GetInstance().RemoveListener(
            L"ImportWorkspaceDone", TmsUtils::MakeDelegate<&ExchangeTest::OnDone>(this));
    }
    // Each notification adds one entry, so a test can tell an import that failed (one false) from
    // one that was refused before it started (no entry at all).
    void OnDone(bool isImported) { results.push_back(isImported); }

    // Loads the UI documents, but without dialogs: the tests call the data sources of the dialogs directly.
    void Load() {
        WorkspaceTest::Load();
        // The nodes come from the application document, which the base class has just loaded, so
        // the deletion has to follow that call and be repeated after every reload.
        App().GetDoc().GetRootNode().DeleteNodes(L"dialogs");
    }

    // The name has to be one that the data context knows, because the pointer is dereferenced at
    // once. Tests keep the returned reference across several dialog calls.
    IDataSource& Source(const wchar_t* name) { return *manager.GetDataContext()->GetDataSource(name); }

    // Reports the items to `source`, as the tree control does when the user ticks them.
    static void Tick(IDataSource& source, const WXmlNode& tree, const WXPath& which = L".//itemData") {
        // The default path finds items at every depth, so a parent and its children are each
        // written separately. Every write gets a deep copy, which leaves the tree itself unchanged
        // for later use by the test.
        for (const WXmlNode& item : tree.GetNodes(which))
            Write(source, L"CheckedTreeItems", item.Clone(true));
    }

    // Exports with every item ticked and returns the path of the file. The answer for the file
    // dialog is queued first, because nobody is there to choose a path once the dialog asks for
    // one. The tree then has to be read and ticked before OnExportWorkspace is called.
    Str Export() {
        const Str path = folder.Wide("exported.tmws");
        CFileDialog::QueueAnswer(path.ToStdString());
        WExportWorkspaceDS::ShowDialog(manager.GetDataContext(), &manager);
        IDataSource& source = Source(L"WExportWorkspaceDS");
        Tick(source, Read<WXmlNode>(source, L"FillExportTree"));
        Call(source, L"OnExportWorkspace");
        return path;
    }
    // Browsing succeeds as soon as a file has been chosen, even if that file is damaged or
    // missing. Whether its content is usable shows only in the returned tree, which is an invalid
    // node for a rejected file.
    WXmlNode OpenImport(const Str& path) {
        CFileDialog::QueueAnswer(path.ToStdString());
        EXPECT_TRUE(WImportWorkspaceDS::BrowseWorkspaceFile(&manager));
        WImportWorkspaceDS::ShowDialog(manager.GetDataContext(), &manager);
        return Read<WXmlNode>(Source(L"WImportWorkspaceDS"), L"FillImportTree");
    }

    // Outcomes of the finished imports in the order of their notifications; filled by OnDone.
    std::vector<bool> results;
};

}  // namespace

TEST_F(ExchangeTest, OffersOnlyListedBarsThatCanBeHidden) {
    WXmlNode bars = App().GetDoc().GetRootNode().GetNode(L"commandBars");
    // Makes three copies of the first bar, each with just one of the attributes, so each attribute
    // has to be enough on its own to keep a bar out of the tree. The new GUID keeps a copy from
    // being taken for the original.
    for (const wchar_t* attribute : {L"@unlisted", L"@noHiding", L"@flyout"}) {
        const WXmlNode hidden = bars.GetNode(L"commandBarData[1]").Clone(true);
        hidden.Attribute(L"@guid").SetString(WCmnUI_Guid::NewGuid().GetString());
        hidden.Attribute(attribute).SetBool(true);
        bars.Graft(hidden);
    }
    WExportWorkspaceDS::ShowDialog(manager.GetDataContext(), &manager);
    const WXmlNode tree = Read<WXmlNode>(Source(L"WExportWorkspaceDS"), L"FillExportTree");
    const WXmlNode top = tree.GetNode(L"itemData");
    // The top item names itself as its parent, which is how the root of the tree can be
    // recognised.
    EXPECT_EQ(top.Attribute(L"@guidParent").GetString(), top.Attribute(L"@guid").GetString());
    EXPECT_EQ(top.GetNodes(L"itemData").Count(), 6u);
    // Bars are on the third level. Four bars could appear here, the original and its three copies,
    // but only the original may.
    EXPECT_EQ(top.GetNodes(L"itemData/itemData").Count(), 1u);
    EXPECT_EQ(top.Attribute(L"itemData/itemData/@guid").GetString(), tools);
    // XPath counts from 1, so this is the fifth child of the top item. The status bar is an entry
    // of its own on the second level and not one of the bars below.
    EXPECT_EQ(top.Attribute(L"itemData[5]/@guid").GetString(), statusBar);
}

TEST_F(ExchangeTest, ANewWorkspaceGetsTheSelectedParts) {
    ASSERT_TRUE(UserRoot().EnsureDescendantExists(L"commandBars").IsValid());
    WXmlDoc mine;
    // The document has one sample of each section: two bars marked with @mine, a state with a
    // dialog and a docked panel, and a shortcut table. The panel has an event binding, which must
    // not survive the import.
    ASSERT_TRUE(mine.LoadFromString(
        L"<x><commandBars><commandBarData guid='11111111-0000-4000-8000-000000000001' type='toolbar' "
        L"mine='1'><toolbar/>"
        L"</commandBarData><commandBarData guid='8dd1c11e-7a20-4c92-b635-4b1ef0073493' type='toolbar' "
        L"mine='2'><toolbar/>"
        L"</commandBarData></commandBars><states><state name=''><dialog guidRef='d'/>"
        L"<container guidRef='c'><layout><dockerData guid='p' "
        L"onShow='*Bind(DataSource=UIMgr;Path=OnExit)'/></layout></container></state></states>"
        L"<shortcutKeyTables><table tableID='t'/></shortcutKeyTables></x>"));
    // The existing section is deleted first, as the grafted one would otherwise become a second
    // commandBars node beside it.
    UserRoot().DeleteNodes(L"commandBars");
    for (const WXmlNode& section : mine.GetRootNode().GetNodes(L"*")) UserRoot().Graft(section.Clone(true));
    const Str path = Export();

    const WXmlNode tree = OpenImport(path);
    IDataSource& source = Source(L"WImportWorkspaceDS");
    EXPECT_EQ(Read<WCmnUI_List>(source, L"GetWorkspaces").GetCount(), 1)
        << "no other property has to be read first";
    EXPECT_EQ(Read<int>(source, L"IsAllowedImport"), 0) << "the new workspace has no name yet";
    Write<Str>(source, L"WorkspaceName", L"a/b");
    EXPECT_EQ(Read<int>(source, L"IsAllowedImport"), 0) << "a file name cannot contain a slash";
    // A name in use still counts as allowed here, unlike an empty name or one with a slash. The
    // clash is only found when the import is started, which then shows a message and sends no
    // notification. The data source stays usable, so the test goes on with the same one.
    Write<Str>(source, L"WorkspaceName", workspaces->GetCurrent());
    EXPECT_EQ(Read<int>(source, L"IsAllowedImport"), 1);
    Call(source, L"OnImportWorkspace");
    EXPECT_EQ(messages.size(), 1u) << "an error says that the name is in use";
    EXPECT_TRUE(results.empty());
    // The name written before is still the one in use, but it does not matter when the current
    // workspace is the target.
    Write<Str>(source, L"SelectedWorkspace", currentWorkspace);
    EXPECT_EQ(Read<int>(source, L"IsAllowedImport"), 1);
    EXPECT_EQ(Read<int>(source, L"IsAllowedChanges"), 0);
    Write<Str>(source, L"SelectedWorkspace", newWorkspace);
    Write<Str>(source, L"WorkspaceName", L"Copy");
    EXPECT_EQ(Read<int>(source, L"IsAllowedImport"), 1);
    Tick(source, tree);
    WXmlNode keys = tree.GetNode(L"itemData/itemData[3]");  // selected, then cleared again
    // Tick() has already sent a copy of this item, so changing the node here has no effect until
    // it is written again. The second write takes back the first, which is why the shortcut tables
    // must be missing from the result.
    keys.Attribute(L"@check").SetBool(false);
    Write(source, L"CheckedTreeItems", keys);
    Call(source, L"OnImportWorkspace");

    EXPECT_EQ(results, std::vector<bool>{true});
    EXPECT_EQ(workspaces->GetCurrent(), L"Copy");
    Load();  // reads the imported workspace from its file
    EXPECT_EQ(UserRoot().GetNodes(L"commandBars/commandBarData[@mine]").Count(), 2u)
        << "the status bar is imported, too";
    EXPECT_TRUE(UserRoot().DoesNodeExist(L"states/state[@name='']/dialog[@guidRef='d']"));
    EXPECT_TRUE(UserRoot().DoesNodeExist(L"states//dockerData[not(@onShow)]"))
        << "events of imported panels have to be removed";
    EXPECT_FALSE(UserRoot().DoesNodeExist(L"shortcutKeyTables"));
    // A successful import clears the name, so it is not offered again for the next one.
    EXPECT_EQ(Read<Str>(source, L"WorkspaceName"), L"");
}

TEST_F(ExchangeTest, ANewWorkspaceIncludesUnsavedChanges) {
    OpenImport(Export());
    IDataSource& source = Source(L"WImportWorkspaceDS");
    // The attribute is set after the export and nothing is ticked, so it can reach the new
    // workspace only from the current state in memory, not from the imported file.
    UserRoot().Attribute(L"@unsaved").SetBool(true);
    Read<WCmnUI_ListItem>(source, L"SelectedBaseWorkspace");
    // SelectedWorkspace is not written in this test, yet a new workspace is made: that is the
    // choice an opened dialog starts with.
    Write<Str>(source, L"WorkspaceName", L"Copy");
    Call(source, L"OnImportWorkspace");
    EXPECT_EQ(workspaces->GetCurrent(), L"Copy");
    EXPECT_TRUE(UserRoot().Attribute(L"@unsaved").GetBool());
}

TEST_F(ExchangeTest, AnImportedLayoutIsNotOverwrittenByTheCurrentOne) {
    WXmlDoc description, mine;
    ASSERT_TRUE(description.LoadFromString(L"<frame><container/></frame>"));
    ASSERT_TRUE(
        mine.LoadFromString(L"<states><state name=''><frame guidRef='Framework_MainFrame'><float "
                            L"mine='1'/></frame></state></states>"));
    UserRoot().DeleteNodes(L"states");
    UserRoot().Graft(mine.GetRootNode().Clone(true));
    const Str path = Export();
    // The marked layout is now only in the exported file. Finding it later proves that it came
    // from the import.
    UserRoot().DeleteNodes(L"states");
    WUserInterfaceMgr& ui = *manager.GetFrameWorkMgrPriv()->GetUIMgr();
    // With a real main frame there is a live layout that could be saved over the imported one.
    // Without the frame the test would have nothing to guard against.
    ASSERT_TRUE(ui.CreateMainFrame(description.GetRootNode(), manager.GetDataContext(), nullptr, false));

    constexpr wchar_t imported[] = L"states/state/frame/float[@mine]";
    WXmlDoc stored;
    EXPECT_TRUE(manager.ImportWorkSpace(path));
    // The file is read instead of the document in memory, because an unwanted save of the current
    // layout would show up there.
    EXPECT_TRUE(workspaces->GetCurrentWorkspaceFile().LoadUIConfigIntoXML(stored));
    EXPECT_TRUE(stored.GetRootNode().DoesNodeExist(imported));

    // Removes the marker from memory before the same import is repeated through the dialog, the
    // first one having called the manager directly.
    UserRoot().DeleteNodes(imported);
    IDataSource& source = Source(L"WImportWorkspaceDS");
    Tick(source, OpenImport(path));
    Write<Str>(source, L"SelectedWorkspace", currentWorkspace);
    Call(source, L"OnImportWorkspace");
    EXPECT_TRUE(workspaces->GetCurrentWorkspaceFile().LoadUIConfigIntoXML(stored));
    EXPECT_TRUE(stored.GetRootNode().DoesNodeExist(imported));
    ui.CloseAllFrames();
}

TEST_F(ExchangeTest, AnImportOrResetDoesNotDuplicateItemsOfAddOns) {
    // The stylesheet copies everything and appends one item to a toolbar without checking whether
    // the item is already there. Applying it to its own result would therefore give two items,
    // which is what the counts below would reveal.
    WriteFile("app/Addons/One/UserBar.xslt", R"(<xsl:stylesheet version='1.0'
 xmlns:xsl='http://www.w3.org/1999/XSL/Transform' xmlns:frmwrk='Tamso Framework Data'><frmwrk:uiconfig>
<frmwrk:compositeNode xPath="/uiConfig/commandBars/commandBarData[@guid='11111111-0000-4000-8000-000000000001']"/>
</frmwrk:uiconfig><xsl:template match='node()|@*'><xsl:copy><xsl:apply-templates select='node()|@*'/></xsl:copy>
</xsl:template><xsl:template match='commandBarData/toolbar'><xsl:copy><xsl:copy-of select='node()|@*'/>
<item guidRef='brought'/></xsl:copy></xsl:template></xsl:stylesheet>)");
    ASSERT_TRUE(manager.InitXmlUI(0));
    // InitXmlUI is called directly here and not through Load(), so the dialogs have to be removed
    // again.
    App().GetDoc().GetRootNode().DeleteNodes(L"dialogs");
    constexpr wchar_t brought[] = L"commandBars/commandBarData/toolbar/item[@guidRef='brought']";
    ASSERT_EQ(UserRoot().GetNodes(brought).Count(), 1u);

    IDataSource& source = Source(L"WImportWorkspaceDS");
    // The exported bar already contains the add-on's item, so the import has to cope with an item
    // that the stylesheet would bring once more.
    Tick(source, OpenImport(Export()));
    Write<Str>(source, L"SelectedWorkspace", currentWorkspace);
    Call(source, L"OnImportWorkspace");
    EXPECT_EQ(UserRoot().GetNodes(brought).Count(), 1u) << "imported";

    // With the item gone, a count of 1 after the reset means that the stylesheet was applied
    // again, and only once. A count of 0 would mean that the add-on was ignored.
    UserRoot().GetNode(brought).Prune();
    EXPECT_TRUE(manager.GetBarDataMgr()->ResetBar(tools, false));
    EXPECT_EQ(UserRoot().GetNodes(brought).Count(), 1u) << "reset";
}

TEST_F(ExchangeTest, ANameInUseNeverOverwritesItsWorkspace) {
    const Str path = Export(), current = workspaces->GetCurrent();
    IDataSource& source = Source(L"WImportWorkspaceDS");
    Tick(source, OpenImport(path));
    Write<Str>(source, L"WorkspaceName", current);
    // The bytes are taken directly before the call, so a difference could come only from the
    // refused import and not from the steps before it.
    const std::string before = Bytes(CurrentFile());
    Call(source, L"OnImportWorkspace");
    EXPECT_TRUE(results.empty());
    EXPECT_EQ(Bytes(CurrentFile()), before);
    EXPECT_EQ(messages.size(), 1u);
    Call(source, L"OnCancel");
}

TEST_F(ExchangeTest, AnErrorIsShownIfAFileCannotBeReadOrWritten) {
    const Str path = Export();
    EXPECT_TRUE(messages.empty());
    // Runs once for changing the current workspace and once for creating one. The name is written
    // in both rounds but matters only in the second.
    for (const Str& choice : {Str(currentWorkspace), Str(newWorkspace)}) {
        IDataSource& source = Source(L"WImportWorkspaceDS");
        Tick(source, OpenImport(path));
        Write<Str>(source, L"SelectedWorkspace", choice);
        Write<Str>(source, L"WorkspaceName", L"Not made");
        const std::string kept = Bytes(path);
        // The file is deleted after its tree has been shown, so the import fails when it reads the
        // file again. The saved bytes are written back at the end of the round because the next
        // one opens the same path.
        std::filesystem::remove(TmsPlatform::ToUtf8(path.AsView()));
        const size_t count = workspaces->GetWorkspaceFiles().size();
        Call(source, L"OnImportWorkspace");
        // A failed import must not leave a half-made workspace in the list.
        EXPECT_EQ(workspaces->GetWorkspaceFiles().size(), count);
        // The exchange empties the list while comparing it, so the second round again expects
        // exactly one entry.
        EXPECT_EQ(std::exchange(results, {}), std::vector<bool>{false});
        EXPECT_EQ(messages.size(), 1u);
        messages.clear();
        WriteFile("exported.tmws", kept);
    }
    // The folder of this path does not exist, so the file cannot be created. The loop has cleared
    // the messages, which makes the expected count 1 again.
    CFileDialog::QueueAnswer(folder.Wide("missing/exported.tmws"));
    WExportWorkspaceDS::ShowDialog(manager.GetDataContext(), &manager);
    Call(Source(L"WExportWorkspaceDS"), L"OnExportWorkspace");
    EXPECT_EQ(messages.size(), 1u);
}

TEST_F(ExchangeTest, AnImportThatThrowsIsReportedAndStillCallsEndChange) {
    const Str path = Export();
    IDataSource& source = Source(L"WImportWorkspaceDS");
    Tick(source, OpenImport(path));
    Write<Str>(source, L"SelectedWorkspace", currentWorkspace);
    workspaces->throws = true;
    Call(source, L"OnImportWorkspace");
    EXPECT_EQ(results, std::vector<bool>{false});
    // One begin and one end show that the exception came after the change had begun and that the
    // change was still closed.
    EXPECT_EQ(workspaces->begun, 1);
    EXPECT_EQ(workspaces->ended, 1);
    EXPECT_EQ(messages.size(), 1u);
}

TEST_F(ExchangeTest, FilesThatAreNoExportsOfThisApplicationAreRejected) {
    // Settings that match this application, so a case using them is rejected for its other defect
    // alone: a missing end tag or a format of 2.
    const std::string good = "<exportSettings application='Demo' framework='Frame' version='22'/>";
    const auto sheet = [](const std::string& content) {
        return "<xsl:stylesheet version='1.0' xmlns:xsl='http://www.w3.org/1999/XSL/Transform' "
               "xmlns:export='export'>" +
               content + "</xsl:stylesheet>";
    };
    // Each case gives the file, its content and the number of messages expected. Version 22.0.1 is
    // already newer than 22, and the last case names the right application but lacks the
    // export:data element around its configuration.
    const struct {
        const char* name;
        std::string content;
        size_t messages;
    } cases[] = {
        {"empty.tmws", "", 1},
        {"damaged.tmws", "<workspace format='1'>" + good, 1},
        {"plain.tmws", "<workspace format='1'/>", 1},
        {"foreign.tmws",
         "<workspace format='1'><exportSettings application='Else' framework='Frame'/></workspace>", 1},
        {"newer.tmws",
         "<workspace format='1'><exportSettings application='Demo' framework='Frame' "
         "version='22.0.1'/></workspace>",
         1},
        {"newer-format.tmws", "<workspace format='2'>" + good + "</workspace>", 1},
        {"damaged.xslt", "<xsl:", 2},
        {"foreign.xslt",
         sheet("<export:data><uiConfig><applicationInfo name='Else' "
               "framework='Frame'/></uiConfig></export:data>"),
         1},
        {"bare.xslt", sheet("<uiConfig><applicationInfo name='Demo' framework='Frame'/></uiConfig>"), 1},
    };
    for (const auto& [name, content, count] : cases) {
        WriteFile(name, content);
        messages.clear();
        EXPECT_FALSE(OpenImport(folder.Wide(name)).IsValid()) << name;
        // This check has to stop the test on failure, since the next line reads the first message.
        ASSERT_EQ(messages.size(), count) << name;
        // Compares in both directions: files whose names start with "newer" must be reported as
        // newer, and the others must not be.
        EXPECT_EQ(messages[0].Contains(L"newer"), std::string_view(name).starts_with("newer")) << name;
    }
    EXPECT_FALSE(OpenImport(folder.Wide("missing.tmws")).IsValid());
}

TEST_F(ExchangeTest, AnOlderExportIsConverted) {
    WriteFile(
        "old.xslt",
        R"(<xsl:stylesheet version='1.0' xmlns:xsl='http://www.w3.org/1999/XSL/Transform' xmlns:export='export'>
<export:data><uiConfig><applicationInfo name='Demo' framework='Frame' version='15'/><commandBars>
<commandBarData guid='11111111-0000-4000-8000-000000000001'><container imageSize='small'><item guidRef='a'/><item guidRef='b'/>
</container></commandBarData>
<commandBarData guid='44444444-0000-4000-8000-000000000001' userCreated='true' userCaption='Own'><container>
<container modeID='m'><item guidRef='c'/></container><item guidRef='dropped'/></container></commandBarData>
<commandBarData guid='44444444-0000-4000-8000-000000000002' userCreated='true'><container/></commandBarData>
<commandBarData guid='44444444-0000-4000-8000-000000000003'><container/></commandBarData></commandBars><items/>
<frame><dockBar position='top'><cmdBarLane><commandBar guidRef='f3016f3c-2847-4557-b61a-a2d05319cf18'/></cmdBarLane>
<cmdBarLane/><cmdBarLane><commandBar guidRef='11111111-0000-4000-8000-000000000001' visible='true'/></cmdBarLane>
</dockBar><dockBar position='float'><dockLane/><dockLane><dockSheet/></dockLane>
<cmdBarLane><commandBar guidRef='44444444-0000-4000-8000-000000000001'/></cmdBarLane></dockBar><dockBar position='right'><dockLane><dockSheet><dockPage guidRef='66666666-0000-4000-8000-000000000001'/></dockSheet>
</dockLane></dockBar></frame></uiConfig></export:data></xsl:stylesheet>)");
    WXmlNode own = UserRoot().EnsureDescendantExists(L"commandBars").CreateChild(L"commandBarData");
    own.Attribute(L"@guid").SetString(L"55555555-0000-4000-8000-000000000001");
    const WXmlNode tree = OpenImport(folder.Wide("old.xslt"));
    // The file has four bars, but only two of them are offered.
    EXPECT_EQ(tree.GetNodes(L"itemData/itemData/itemData").Count(), 2u);
    IDataSource& source = Source(L"WImportWorkspaceDS");
    Tick(source, tree);
    Write<Str>(source, L"SelectedWorkspace", currentWorkspace);
    Call(source, L"OnImportWorkspace");
    EXPECT_EQ(results, std::vector<bool>{true});

    const WXmlNode bars = UserRoot().GetNode(L"commandBars");
    // The old format has no type and calls the content a container. The conversion adds the type
    // and turns the container into a toolbar, keeping its image size and both items.
    const WXmlNode known = bars.GetNode(
        L"commandBarData[@guid='11111111-0000-4000-8000-000000000001'][@type='toolbar']/toolbar");
    EXPECT_EQ(known.Attribute(L"@imageSize").GetString(), L"small");
    EXPECT_EQ(known.GetNodes(L"item").Count(), 2u);
    // A nested container with a modeID becomes modeData with that value as its guid. The item
    // beside it is dropped, and the next search starts with a double slash, so it covers the whole
    // document.
    EXPECT_TRUE(bars.DoesNodeExist(L"commandBarData/toolbar/modeData[@guid='m']/item[@guidRef='c']"));
    EXPECT_FALSE(bars.DoesNodeExist(L"//item[@guidRef='dropped']"));
    EXPECT_TRUE(bars.DoesNodeExist(L"commandBarData[@guid='55555555-0000-4000-8000-000000000001']"))
        << "the export has no bar to replace it";
    EXPECT_TRUE(
        UserRoot().DoesNodeExist(L"states/state[@name='frame']//layout/dockHost/dockHost[1][@dock='top']/"
                                 L"toolbar[@userVisibility='true']"))
        << "the bar is at the top, although the lanes before it are empty";
    // The floating dock bar has three lanes, but one is empty and another has only an empty sheet.
    // Just the lane with the bar may become a floating frame.
    EXPECT_EQ(UserRoot().GetNodes(L"states/state/frame/float/frame").Count(), 1u);
    EXPECT_TRUE(UserRoot().DoesNodeExist(L"states/state/frame/float//toolbar"));
    EXPECT_FALSE(
        UserRoot().DoesNodeExist(L"states//dockHost[@categories='host+view+docker'][not(dockerData)]"))
        << "a lane without existing panels has to be removed";

    // The file is replaced while the dialog is open.
    Tick(source, OpenImport(folder.Wide("old.xslt")));
    Write<Str>(source, L"SelectedWorkspace", currentWorkspace);
    // The new content is well-formed XML but no export, so the import has to check the file again
    // and not rely on what it found when the dialog was opened.
    WriteFile("old.xslt", "<other/>");
    EXPECT_TRUE(messages.empty());
    Call(source, L"OnImportWorkspace");
    EXPECT_EQ(messages.size(), 1u);
}

TEST_F(ExchangeTest, ABarWithoutReplacementIsKept) {
    constexpr wchar_t guid[] = L"55555555-0000-4000-8000-000000000001";
    UserRoot()
        .EnsureDescendantExists(L"commandBars")
        .CreateChild(L"commandBarData")
        .Attribute(L"@guid")
        .SetString(guid);
    WorkspaceFileExportSettings settings;
    // The flag at the front tells whether the bar is to be imported. Both bars are wanted here,
    // but the incoming document has neither of them.
    settings.toolbars = {{true, guid, L""}, {true, tools, L""}};
    WXmlDoc incoming;
    // The apostrophe in the guid would end a string in single quotes early if it were put into an
    // XPath expression as it is. The item still has to arrive.
    ASSERT_TRUE(incoming.LoadFromString(L"<uiConfig><items><itemData guid=\"it's\"/></items></uiConfig>"));
    EXPECT_TRUE(User().ImportWorkspace(settings, incoming));
    EXPECT_EQ(UserRoot().GetNodes(L"commandBars/commandBarData").Count(), 2u)
        << "the second bar comes from the application";
    EXPECT_TRUE(UserRoot().DoesNodeExist(L"items/itemData"));
}

TEST_F(ExchangeTest, RelatedBarsAreImportedWithABar) {
    const WXmlNode application = App().GetDoc().GetRootNode();
    // Links two further bars to the tools bar: one is opened by an item, the other takes its
    // attributes from the bar. These links are set only in the application's document, as the
    // incoming one has no such attributes.
    application.GetNode(L"items/itemData").Attribute(L"@flyoutBarRef").SetString(L"opened");
    const WXmlNode opened = application.GetNode(L"commandBars").CreateChild(L"commandBarData"),
                   follower = application.GetNode(L"commandBars").CreateChild(L"commandBarData");
    opened.Attribute(L"@guid").SetString(L"opened");
    follower.Attribute(L"@guid").SetString(L"follower");
    follower.Attribute(L"@synchAttributesWith").SetString(tools);
    WXmlDoc incoming;
    ASSERT_TRUE(
        incoming.LoadFromString(Str(L"<uiConfig><items><itemData text='Renamed' guid='") + button +
                                L"'/></items><commandBars><commandBarData guid='follower' theirs='1'/>"
                                L"<commandBarData guid='opened' theirs='1'/></commandBars></uiConfig>"));
    WorkspaceFileExportSettings settings;
    // Only the tools bar is requested, so both marked bars can get in only through their relation
    // to it.
    settings.toolbars = {{true, tools, L""}};
    ASSERT_TRUE(User().ImportWorkspace(settings, incoming));
    EXPECT_EQ(UserRoot().GetNodes(L"commandBars/commandBarData[@theirs]").Count(), 2u);
}

TEST_F(ExchangeTest, AnImportAddsNewItemsButNotThoseThatTheUserRemoved) {
    // The item is new for version 22 and the incoming workspace is from version 21, so it
    // qualifies for being added in each case. Only the record of shipped items makes the
    // difference.
    App().GetDoc().GetRootNode().GetNode(L"items/itemData").Attribute(L"@newForVersion").SetString(L"22");
    // The imported toolbar is always empty. If the record lists the button, the user had it and
    // removed it, so it stays away. If the record is missing or lists only another item, the
    // button is added.
    const std::pair<Str, bool> cases[] = {{L"", true},  // older versions did not record the shipped items
                                          {L"shippedItems='|other|'", true},
                                          {Str::Format(L"shippedItems='|%s|'", button), false}};
    for (const auto& [record, isAdded] : cases) {
        WXmlDoc incoming;
        ASSERT_TRUE(incoming.LoadFromString(
            Str::Format(L"<uiConfig><applicationInfo version='21'/><commandBars><commandBarData guid='%s'>"
                        L"<toolbar %s/></commandBarData></commandBars></uiConfig>",
                        tools, record)));
        WorkspaceFileExportSettings settings;
        settings.toolbars = {{true, tools, L""}};
        ASSERT_TRUE(User().ImportWorkspace(settings, incoming));
        User().AddNewItems();  // as when the workspace is loaded again after the import
        EXPECT_EQ(UserRoot().DoesNodeExist(L"commandBars//item"), isAdded)
            << TmsPlatform::ToUtf8(record.AsView());
    }
}

TEST_F(ExchangeTest, BarsCanBeImportedWithoutTheLayoutOfPanels) {
    WXmlDoc mine, theirs;
    // The user's layout has the bar "both" in the host "middle" next to the panels, and a
    // collapsed panel container. An import of bars alone must leave these as they are.
    ASSERT_TRUE(mine.LoadFromString(
        L"<states><state name='frame'><frame guidRef='main'><float/></frame><container "
        L"guidRef='layout'><layout><menubar guidRef='menu'/>"
        L"<dockHost guid='all'><dockHost guid='middle'><toolbar guidRef='both'/><viewHost guid='panels' "
        L"category='view+docker'/></dockHost></dockHost></layout></container></state>"
        L"<state name=''><container guidRef='panels' collapsed='true'/></state></states>"));
    ASSERT_TRUE(theirs.LoadFromString(
        L"<uiConfig><states><state name='frame'><frame guidRef='main'><float>"
        L"<frame guid='f1' category='toolbar,toolbar+palette'><container><toolbar "
        L"guidRef='new2'/></container></frame>"
        L"<frame guid='f2' category='toolbar,toolbar+palette'><container><toolbar "
        L"guidRef='unticked'/></container></frame>"
        L"</float></frame><container guidRef='layout'><layout><dockHost guid='all'><toolbar guidRef='both'/>"
        L"<dockHost guid='row'><toolbar guidRef='other'/><toolbar guidRef='new1'/></dockHost>"
        L"<dockHost guid='middle'/></dockHost></layout></container></state>"
        L"<state name=''><container guidRef='panels'/><frame guidRef='f1'/></state></states></uiConfig>"));
    UserRoot().DeleteNodes(L"states");
    UserRoot().Graft(mine.GetRootNode());
    WorkspaceFileExportSettings settings;
    // The bar "other" of the incoming layout is not listed at all and "unticked" is listed with
    // false. Neither may be imported.
    settings.toolbars = {
        {true, L"both", L""}, {true, L"new1", L""}, {true, L"new2", L""}, {false, L"unticked", L""}};
    ASSERT_TRUE(User().ImportWorkspace(settings, theirs));
    // The bar "both" stays in "middle", although the incoming layout has it directly in "all". The
    // host "row" is added before "middle" with "new1" but without "other", and the floating frame
    // "f1" comes along for "new2", while "f2" is left out.
    EXPECT_EQ(
        UserRoot().GetNode(L"states/state[@name='frame']").GetXml(),
        L"<state name=\"frame\"><frame guidRef=\"main\"><float><frame guid=\"f1\" "
        L"category=\"toolbar,toolbar+palette\"><container><toolbar guidRef=\"new2\"/></container></frame>"
        L"</float></frame><container guidRef=\"layout\"><layout><menubar guidRef=\"menu\"/><dockHost "
        L"guid=\"all\"><dockHost "
        L"guid=\"row\"><toolbar guidRef=\"new1\"/></dockHost><dockHost guid=\"middle\"><toolbar "
        L"guidRef=\"both\"/><viewHost guid=\"panels\" category=\"view+docker\"/></dockHost></dockHost>"
        L"</layout></container></state>");
    // The panels stay collapsed, and only the state of the added frame is new.
    EXPECT_EQ(UserRoot().GetNode(L"states/state[@name='']").GetXml(),
              L"<state name=\"\"><container guidRef=\"panels\" collapsed=\"true\"/><frame "
              L"guidRef=\"f1\"/></state>");

    // The same import with the layout included now replaces the panels too, so the user's viewHost
    // disappears. The unticked bar's frame still stays out.
    settings.layout = true;
    ASSERT_TRUE(User().ImportWorkspace(settings, theirs));
    EXPECT_FALSE(UserRoot().DoesNodeExist(L"states//viewHost"));
    EXPECT_TRUE(UserRoot().DoesNodeExist(L"states//layout/menubar")) << "the user could not show it again";
    EXPECT_TRUE(UserRoot().DoesNodeExist(L"states//frame[@guid='f1']"));
    EXPECT_FALSE(UserRoot().DoesNodeExist(L"states//frame[@guid='f2']"));
}
