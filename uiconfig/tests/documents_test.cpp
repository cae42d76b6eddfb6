/*
 * Checks how the UI document of the application, the changes of the user and the style sheets of
 * add-ons are combined, saved and loaded again. The tests write small input files, load them, and
 * then compare XPath matches in the documents or the exact bytes of files. `App()` gives access to
 * the application's document and `User()` to the user's, which is saved in the current workspace
 * file. For a second program that uses the same workspace, a test edits that file through
 * `WorkspaceFile` between a load and a save. Loops over `save` repeat a save without new changes,
 * which must leave the result as it was.
 */
#include <set>

#include "binding/IDataContext.h"
#include "commandbars/BarDataMgr.h"
#include "commandbars/ToolBarData.h"
#include "core/ExtensionXsltApplier.h"
#include "core/IUIItemFactory.h"
#include "items/IModeData.h"
#include "platform/drawing/gdi.h"
#include "platform/glazier/metrics.h"
#include "platform/kernel/log.h"
#include "platform/kernel/process.h"
#include "platform/kernel/text.h"
#include "platform/mfc/object.h"
#include "platform/resources/lists.h"
#include "platform/utils/files.h"
#include "platform/utils/services.h"
#include "platform/utils/workspace.h"
#include "platform/windows/window.h"
#include "uiconfig/AddonUIConfig.h"
#include "uiconfig/ExportStyleSheetBuilder.h"
#include "uiconfig/FloatFrameExtractor.h"
#include "uiconfig/GlobalItemPropMgr.h"
#include "uiconfig/TemporaryGlobalItemProperties.h"
#include "uiconfig/UIItemBmp.h"
#include "uiconfig/tests/workspace.h"

namespace {

class DocumentsTest : public WorkspaceTest {};

constexpr wchar_t caption[] = L"items/itemData/@userCaption";
constexpr char sheetStart[] =
    "<xsl:stylesheet version='1.0' xmlns:xsl='http://www.w3.org/1999/XSL/Transform'>";

// Returns a style sheet that sets this attribute of the document's root.
std::string Marking(const std::string& name) {
    return sheetStart + ("<xsl:template match='/*'><xsl:copy><xsl:attribute name='" + name +
                         "'>yes</xsl:attribute><xsl:copy-of "
                         "select='@*|node()'/></xsl:copy></xsl:template></xsl:stylesheet>");
}

}  // namespace

TEST_F(DocumentsTest, UserChangesAreLoadedWithTheWorkspace) {
    Load();
    // Kept to show at the end that the user's changes went into the workspace and left the
    // application's file untouched.
    const std::string shipped = Bytes(folder.Wide("app/UIConfig/DemoUI.xml"));
    EXPECT_TRUE(UserRoot().DoesNodeExist(L"userData"));
    WXmlDoc stored;
    EXPECT_TRUE(workspaces->GetCurrentWorkspaceFile().LoadUIConfigIntoXML(stored))
        << "a new workspace is saved at once";

    auto& items = *manager.GetDataContext()->GetGIPMgr();
    WCmnUI_GlobalItemProperties& item = items.GetItemProperties(button);
    item.SetUserCaption(L"Mine");
    EXPECT_TRUE(User().Save());
    // This caption is set after the save, so the reload has to discard it and bring back "Mine".
    item.SetUserCaption(L"Forgotten");
    Load();
    // The reference `item` was taken before the reload and is used again below. The items must
    // therefore drop what they hold and read the reloaded document.
    items.InvalidateAll();
    EXPECT_EQ(item.GetCaption(), L"Mine");
    EXPECT_EQ(Bytes(folder.Wide("app/UIConfig/DemoUI.xml")), shipped);
    EXPECT_TRUE(messages.empty());
}

TEST_F(DocumentsTest, ADamagedWorkspaceIsRenamedAndReplacedByAnEmptyOne) {
    Load();
    ASSERT_TRUE(User().Save());
    // The first 100 bytes end in the middle of the XML, so the file cannot be parsed.
    const std::string damaged = Bytes(CurrentFile()).substr(0, 100);
    // This file is well-formed, but it names another application. It is therefore kept under
    // "foreign" instead of "damaged".
    const std::string foreign =
        "<workspace format='1'><uiConfig><applicationInfo name='Other' userConfiguration='true'/></uiConfig>"
        "</workspace>";
    // The order of the cases matters: the second one finds the name "Default (damaged).tmws" taken
    // by the first and has to use the number 2. Without it, the earlier copy would be overwritten.
    const std::pair<std::string, const wchar_t*> cases[] = {{damaged, L"Default (damaged).tmws"},
                                                            {damaged, L"Default (damaged 2).tmws"},
                                                            {foreign, L"Default (foreign).tmws"}};
    for (const auto& [content, kept] : cases) {
        TmsKernel::ReplaceFile(CurrentFile().AsView(), content);
        EXPECT_TRUE(User().LoadOrStartEmpty());
        EXPECT_EQ(Bytes(SystemIO::Path::Combine(workspaces->GetWorkspaceFolder(), kept)), content);
        // Taking the messages out of the list makes the count apply to this case alone, and lets
        // the check after the next load start with an empty list.
        EXPECT_EQ(std::exchange(messages, {}).size(), 1u);
        // The empty replacement is saved and loaded once more. That load must succeed without a
        // message, otherwise the user would be told about the damage at each start.
        ASSERT_TRUE(User().Save());
        EXPECT_TRUE(User().LoadOrStartEmpty() && messages.empty());
    }
}

TEST_F(DocumentsTest, AWorkspaceOfANewerVersionIsNeverChanged) {
    Load();
    const std::string newer = "<workspace format='2'><uiConfig/></workspace>";
    TmsKernel::ReplaceFile(CurrentFile().AsView(), newer);
    // Unlike a damaged file, a newer one is not replaced by an empty workspace. The call fails,
    // and the file stays for the program that can read it.
    EXPECT_FALSE(User().LoadOrStartEmpty());
    ASSERT_EQ(messages.size(), 1u);
    EXPECT_TRUE(messages[0].Contains(L"newer version"));
    // Gives the document a change, so that `Save` has something to write and must refuse because
    // of the file's format.
    UserRoot().EnsureDescendantExists(L"items/itemData[@guid='ours']");
    EXPECT_FALSE(User().Save());
    EXPECT_EQ(Bytes(CurrentFile()), newer);
}

TEST_F(DocumentsTest, AWorkspaceDamagedWhileTheProgramRunsIsReplaced) {
    Load();
    UserRoot().EnsureDescendantExists(L"items/itemData[@guid='ours']");
    ASSERT_TRUE(User().Save());
    const std::string complete = Bytes(CurrentFile());
    // The lengths stand for an empty file, one that is cut in the middle, and one that lacks just
    // its last five bytes. Each damaged file must be kept under a name of its own, hence the
    // rising numbers.
    const struct {
        size_t length;
        const wchar_t* kept;
    } cases[] = {{0, L"Default (damaged).tmws"},
                 {complete.size() / 2, L"Default (damaged 2).tmws"},
                 {complete.size() - 5, L"Default (damaged 3).tmws"}};
    for (const auto& [length, kept] : cases) {
        const std::string damaged = complete.substr(0, length);
        TmsKernel::ReplaceFile(CurrentFile().AsView(), damaged);
        // The document has not changed since the last save. `Save` must nevertheless notice that
        // the file is unusable and write the whole document again, including the item "ours".
        EXPECT_TRUE(User().Save()) << length;
        WXmlDoc stored;
        ASSERT_TRUE(workspaces->GetCurrentWorkspaceFile().LoadUIConfigIntoXML(stored)) << length;
        EXPECT_TRUE(stored.GetRootNode().DoesNodeExist(L"items/itemData[@guid='ours']")) << length;
        EXPECT_EQ(Bytes(SystemIO::Path::Combine(workspaces->GetWorkspaceFolder(), kept)), damaged);
    }
}

TEST_F(DocumentsTest, ADeletedWorkspaceIsOnlyWrittenAgainAfterNewChanges) {
    Load();
    ASSERT_TRUE(User().Save());
    // After this load the document matches the file, so there are no unsaved changes when the
    // folder is deleted.
    Load();
    std::filesystem::remove_all(TmsKernel::NativePath(workspaces->GetWorkspaceFolder().AsView()));
    // Saving without changes succeeds but must not bring the folder back. The second round makes
    // sure that the first save did not leave behind a state that makes the next one write.
    for (const int save : {1, 2}) {
        EXPECT_TRUE(User().Save());
        EXPECT_FALSE(SystemIO::File::Exists(workspaces->GetWorkspaceFolder())) << save;
    }
    // A new change is the reason to write again, and `Save` then has to create the missing folder
    // as well as the file.
    UserRoot().EnsureDescendantExists(L"items/itemData[@guid='ours']");
    EXPECT_TRUE(User().Save());
    EXPECT_TRUE(SystemIO::File::Exists(workspaces->GetCurrentWorkspaceFile().GetPath()));
}

TEST_F(DocumentsTest, UserCaptionsOverrideThoseOfTheProgramAndAreSaved) {
    Load();
    auto& items = *manager.GetDataContext()->GetGIPMgr();
    auto& factory = *manager.GetInterface<_ICmnUI_UIItemFactory>();
    // The second command is created in code, so its GUID comes from the factory. Its caption has
    // to find its way back to it after the reload just like that of the first.
    const WCmnUI_Guid commands[] = {button,
                                    factory.CreateTemporaryCommandItem(manager.GetDataContext(), 7, L"save")};
    // Changes between this call and the one with 0 are recorded as the user's. Recording has to
    // end before the calls further down, which play the part of the program.
    manager.RecordChangesAsUserChanges(1);
    for (const WCmnUI_Guid& guid : commands) items.GetItemProperties(guid).SetUserCaption(L"Mine");
    manager.RecordChangesAsUserChanges(0);
    ASSERT_TRUE(User().Save());
    Load();
    items.InvalidateAll();
    for (const WCmnUI_Guid& guid : commands) {
        WCmnUI_GlobalItemProperties& item = items.GetItemProperties(guid);
        // The program sets its own caption after the user's has been loaded. The user's must still
        // win, while the tooltip is shown although it is not recorded.
        item.SetCaption(L"Save");
        item.SetUserToolTip(L"Saves");
        EXPECT_EQ(item.GetCaption(), L"Mine") << guid.GetString();
        EXPECT_EQ(item.GetToolTipBody(), L"Saves");
    }
    EXPECT_FALSE(UserRoot().DoesNodeExist(L"items/itemData[@guid='save']/@userToolTip"))
        << "tooltips of the program are not saved";
}

TEST_F(DocumentsTest, ShownItemsKeepTheirBoundCaptions) {
    // The caption is an expression whose value is "Hello". The test needs this exact text, because
    // a button that shows the item sets the same text again.
    WriteFile("app/UIConfig/DemoUI.xml",
              "<uiConfig><applicationInfo name='Demo' framework='Frame' version='22'/><items>"
              "<itemData guid='bound' type='button' caption=\"*XPR('Hello')\"/></items></uiConfig>");
    Load();
    auto& items = *manager.GetDataContext()->GetGIPMgr();
    WCmnUI_GlobalItemProperties& item = items.GetItemProperties(L"bound");
    // The value equals the current result of the expression, so this call must not replace the
    // binding by a fixed text.
    item.SetCaption(L"Hello");  // as the button does
    item.SetIcon(L"guid://new");
    EXPECT_EQ(item.GetCaption(), L"Hello");
    int changes = 0;
    // Counts the notifications for the caption. Invalidating the items must notify whoever shows
    // them, and the caption must then still have the value of the expression.
    item.Register({&changes, [](void* count) { ++*static_cast<int*>(count); }}, L"Caption");
    items.InvalidateAll();
    EXPECT_EQ(item.GetCaption(), L"Hello");
    EXPECT_GT(changes, 0);
}

TEST_F(DocumentsTest, ItemsInDocumentsFollowTheWorkspace) {
    Load();
    IDataContext& root = *manager.GetDataContext();
    const WCmnUI_Guid commands[] = {
        button, manager.GetInterface<_ICmnUI_UIItemFactory>()->CreateTemporaryCommandItem(&root, 7, L"save")};
    IDataContext* const document = root.CreateChildDataContext(L"Document", L"view");
    auto& items = *document->GetGIPMgr();
    // The captions are written straight into the user's document and are not saved, so that the
    // `Load` in the loop below can take them away again.
    for (const WCmnUI_Guid& guid : commands)
        UserRoot().EnsureDescendantExists(
            WXPath::Format(L"items/itemData[@guid='%s'][@userCaption='Mine']", guid.GetString()));
    // The first round sees the captions written above. The second runs after the reload has
    // dropped them and expects an empty caption.
    for (const wchar_t* const caption : {L"Mine", L""}) {
        WCmnUI_GlobalItemProperties* item = nullptr;
        for (const WCmnUI_Guid& guid : commands) EXPECT_TRUE(items.FindItemProperties(guid, item, true));
        EXPECT_EQ(items.GetItemProperties(button).GetCaption(), caption);
        Load();  // forgets the unsaved captions
        // Only the items of the root context are invalidated. The document has its own item
        // manager, which must follow without a call of its own.
        root.GetGIPMgr()->InvalidateAll();
    }
    IDataContext::Destroy(document);
}

TEST_F(DocumentsTest, OnlyTooltipsTakenFromTheCaptionFollowIt) {
    // The three items differ in where their tooltip comes from: "silent" rules one out, "own" gets
    // a text below, and "plain" has none and takes its caption.
    WriteFile(
        "app/UIConfig/DemoUI.xml",
        "<uiConfig><applicationInfo name='Demo' framework='Frame' version='22'/><items>"
        "<itemData guid='silent' type='button' tooltipRef='{none}'/><itemData guid='own' type='button'/>"
        "<itemData guid='plain' type='button'/></items></uiConfig>");
    Load();
    auto& items = *manager.GetDataContext()->GetGIPMgr();
    items.GetItemProperties(L"own").GetPlainToolTip();
    // The tooltip "Red" is also one of the captions in the loop. While both read "Red", the item
    // must not conclude that the tooltip came from the caption, or it would change to "Blue" in
    // the next step.
    items.GetItemProperties(L"own").NormalizeTipMarkup(L"Red");
    const std::pair<const wchar_t*, const wchar_t*> tips[] = {
        {L"silent", L""}, {L"own", L"Red"}, {L"plain", L"Blue"}};
    for (const auto& [guid, tip] : tips) {
        WCmnUI_GlobalItemProperties& item = items.GetItemProperties(guid);
        for (const wchar_t* const caption : {L"", L"Red", L"Blue"}) {
            item.SetCaption(caption);
            // Reading the tooltip after each caption makes the item work out its text for that
            // caption. A text kept from an earlier step would show up in the checks after the
            // loop.
            item.GetToolTipBody();
        }
        EXPECT_EQ(item.GetToolTipBody(), tip);
        EXPECT_EQ(item.GetPlainToolTip(), tip);
    }
}

// The UI documents of older programs contain copies of all definitions of the library. These must not appear
// twice.
TEST_F(DocumentsTest, DefinitionsOfTheApplicationReplaceThoseOfTheLibrary) {
    const Str standardFile = TmsResources::DataFolder() + L"/StandardUI.xml";
    WXmlDoc standard;
    ASSERT_TRUE(standard.Load(standardFile));
    // The path `parts` selects the definitions two levels below the root that have a GUID or a
    // table ID. Their number in the library's document is what each combined document must have as
    // well.
    constexpr wchar_t parts[] = L"*/*[@guid or @tableID]", ok[] = L"b635516e-1a0d-4ca2-adaf-7d5873cebf3e";
    const size_t count = standard.GetRootNode().GetNodes(parts).Count();

    const std::string info = "<uiConfig><applicationInfo name='Demo' framework='Frame' version='22'/>";
    std::string copy = Bytes(standardFile);
    // The start tag "<uiConfig>" has 10 characters. It is replaced by `info`, which brings its own
    // start tag and adds the application's data, so the result is a complete copy of the library's
    // definitions.
    copy.replace(copy.find("<uiConfig>"), 10, info);
    // The application's document is in turn a full copy of the library's, one with nothing but an
    // empty frame, and one that redefines a single button.
    for (const std::string& own :
         {copy, info + "<frame/></uiConfig>",
          info +
              "<items><itemData guid='b635516e-1a0d-4ca2-adaf-7d5873cebf3e' mine='1'/></items></uiConfig>"}) {
        WriteFile("app/UIConfig/DemoUI.xml", own);
        ASSERT_TRUE(App().Load());
        const WXmlNode root = App().GetDoc().GetRootNode();
        EXPECT_EQ(root.GetNodes(parts).Count(), count);
        const WXmlNodeList buttons = root.GetNodes(WXPath::Format(L"items/itemData[@guid='%s']", ok));
        ASSERT_EQ(buttons.Count(), 1u);
        // The mark "mine" exists in the third document alone. Finding it on the one remaining
        // button shows that the application's definition replaced the library's and was not
        // dropped in its favour.
        EXPECT_EQ(buttons[0].Attribute(L"@mine").GetBool(), own.find("mine") != own.npos);
        // The template for view hosts must be present exactly if the combined document has a
        // frame.
        EXPECT_EQ(root.DoesNodeExist(L"frame/templates/viewHost"), root.DoesNodeExist(L"frame"));
    }
}

// The user's saved layout refers to them.
TEST_F(DocumentsTest, HostsWithoutAGuidGetTheSameOneAtEachStart) {
    // The add-on appends one more dock host without a GUID to the container "layout", so hosts
    // from style sheets are covered too.
    WriteFile("app/Addons/One/AppHost.xslt",
              sheetStart +
                  std::string(
                      "<xsl:template match='@*|node()'><xsl:copy><xsl:apply-templates select='@*|node()'/>"
                      "<xsl:if test=\"@guid='layout'\"><dockHost><toolbar guidRef='bar'/></dockHost></xsl:if>"
                      "</xsl:copy></xsl:template></xsl:stylesheet>"));
    std::set<Str> guids;
    // The second document has an additional item at the start of a host. The GUIDs must not depend
    // on such content, or an update of the application would separate the saved layout from its
    // hosts.
    for (const char* const newItem : {"", "<item guidRef='new'/>"}) {
        WriteFile("app/UIConfig/DemoUI.xml",
                  std::string("<uiConfig><applicationInfo name='Demo' framework='Frame' version='22'/><frame>"
                              "<container guid='layout'><dockHost/><dockHost>") +
                      newItem +
                      "<toolbar guidRef='bar'/><viewHost category='view+docker'/></dockHost></container>"
                      "</frame></uiConfig>");
        ASSERT_TRUE(manager.InitXmlUI(0));
        // Collects the GUIDs of both starts in one set, in which equal ones count once.
        for (const WXmlNode& guid : App().GetDoc().GetRootNode().GetNodes(L"frame/container//*/@guid"))
            guids.insert(guid.GetValue());
    }
    // There are four hosts without a GUID: two dock hosts and a view host in the document, and the
    // add-on's dock host. A GUID that changed between the starts would make the set larger.
    EXPECT_EQ(guids.size(), 4u);
}

TEST_F(DocumentsTest, ChangesOfTwoProgramsToOneWorkspaceAreMerged) {
    Load();
    UserRoot().EnsureDescendantExists(L"items/itemData[@guid='gone']");
    UserRoot().EnsureDescendantExists(L"items/itemData[@guid='ours'][@userCaption='Old']");
    // Adds a shortcut to the main table and marks the tables as customized, in whichever document
    // is passed.
    const auto giveKey = [](const WXmlNode& root, const wchar_t* key) {
        const WXmlNode table = root.EnsureDescendantExists(L"shortcutKeyTables/table[@tableID='main']");
        table.GetParent().Attribute(L"@customized").SetBool(true);
        table.CreateChild(L"keySequence").CreateChild(L"key").SetValue(key);
    };
    giveKey(UserRoot(), L"old");
    // This save is the common state from which both programs start. The merge needs it to tell a
    // deletion by one program from an addition by the other.
    ASSERT_TRUE(User().Save());

    const WorkspaceFile file = workspaces->GetCurrentWorkspaceFile();
    WXmlDoc theirs;
    ASSERT_TRUE(file.LoadUIConfigIntoXML(theirs));
    const WXmlNode root = theirs.GetRootNode();
    // From here on the other program makes its changes: it deletes one item, adds a bar, renames
    // "ours", records an add-on and adds a shortcut.
    root.DeleteNodes(L"items/itemData[@guid='gone']");
    root.EnsureDescendantExists(L"commandBars/commandBarData[@guid='theirs']");
    root.GetNode(L"items/itemData[@guid='ours']").Attribute(L"@userCaption").SetString(L"Theirs");
    root.EnsureDescendantExists(L"Addons/new_element[@installFile='/addons/one/user.xslt']");
    giveKey(root, L"theirs");
    ASSERT_TRUE(file.SaveUIConfigFromXML(theirs));

    // Both programs have now changed the same caption. The expected result is "Ours", because the
    // program that saves last wins a conflict.
    UserRoot().GetNode(L"items/itemData[@guid='ours']").Attribute(L"@userCaption").SetString(L"Ours");
    UserRoot().DeleteNodes(L"shortcutKeyTables");  // the user has reset the shortcuts in this program
    for (const int save : {1, 2}) {
        ASSERT_TRUE(User().Save());
        WXmlDoc stored;
        ASSERT_TRUE(file.LoadUIConfigIntoXML(stored));
        const auto has = [&](const wchar_t* path) { return stored.GetRootNode().DoesNodeExist(path); };
        EXPECT_TRUE(has(L"commandBars/commandBarData[@guid='theirs']")) << save;
        EXPECT_TRUE(has(L"items/itemData[@guid='ours'][@userCaption='Ours']")) << save;
        EXPECT_FALSE(has(L"items/itemData[@guid='gone']")) << save;
        EXPECT_TRUE(has(L"Addons/new_element")) << "otherwise the add-on would be applied again";
        // The deletion in this program covers what it knew, so the key "old" disappears. The key
        // "theirs" was added by the other program in the meantime and has to survive the reset.
        EXPECT_TRUE(has(L"shortcutKeyTables[@customized='true']/table/keySequence[key='theirs']")) << save;
        EXPECT_FALSE(has(L"shortcutKeyTables/table/keySequence[key='old']")) << save;
    }
}

TEST_F(DocumentsTest, ChangesOfTwoProgramsToOneBarAreMerged) {
    Load();
    // Works on the item list of one bar: removes an item unless `removed` is null, then appends
    // another.
    const auto change = [](const WXmlNode& root, const wchar_t* removed, const wchar_t* added) {
        const WXmlNode list =
            root.GetNode(WXPath::Format(L"commandBars/commandBarData[@guid='%s']/toolbar", tools));
        if (removed) list.DeleteNodes(WXPath::Format(L"item[@guidRef='%s']", removed));
        list.CreateChild(L"item").Attribute(L"@guidRef").SetString(added);
    };
    // Puts a copy of the application's bar into the user's document. The copy is needed because
    // `Graft` would otherwise take the node out of the application's document.
    UserRoot()
        .EnsureDescendantExists(L"commandBars")
        .Graft(App()
                   .GetDoc()
                   .GetRootNode()
                   .GetNode(WXPath::Format(L"commandBars/commandBarData[@guid='%s']", tools))
                   .Clone(true));
    const WorkspaceFile file = workspaces->GetCurrentWorkspaceFile();
    WXmlDoc theirs;
    ASSERT_TRUE(file.LoadUIConfigIntoXML(theirs));
    // The file receives the same bar, so the two programs differ merely in the changes made below.
    theirs.GetRootNode()
        .EnsureDescendantExists(L"commandBars")
        .Graft(UserRoot().GetNode(L"commandBars/*").Clone(true));
    change(theirs.GetRootNode(), button, L"theirs");
    ASSERT_TRUE(file.SaveUIConfigFromXML(theirs));
    change(UserRoot(), nullptr, L"ours");
    for (const int save : {1, 2}) {
        ASSERT_TRUE(User().Save());
        WXmlDoc stored;
        ASSERT_TRUE(file.LoadUIConfigIntoXML(stored));
        std::set<Str> items;
        for (const WXmlNode& item : stored.GetRootNode().GetNodes(L"commandBars/*/toolbar/item"))
            items.insert(item.Attribute(L"@guidRef").GetString());
        // The shipped button is missing because the other program removed it and this one did not
        // touch it. The two additions do not exclude each other, so both remain.
        EXPECT_EQ(items, (std::set<Str>{L"ours", L"theirs"})) << save;
    }
}

TEST_F(DocumentsTest, LayoutChangesOfTwoProgramsAreMerged) {
    constexpr wchar_t arrangement[] =
        L"<states><state name='frame'><container guidRef='main'><layout>"
        L"<dockHost guid='left' dock='left' dockHost.size='(100,500)'><toolbar guidRef='a' dock='top'/>"
        L"<toolbar guidRef='b' dock='top'/></dockHost><dockHost guid='right' dock='fill' "
        L"dockHost.size='(300,500)'/></layout></container></state></states>";
    // Matches either attribute because hosts have a "guid" whereas toolbars and dialogs have a
    // "guidRef".
    const auto find = [](const WXmlNode& root, const wchar_t* guid) {
        return root.GetNode(WXPath::Format(L"states//*[@guid='%s' or @guidRef='%s']", guid, guid));
    };
    // `Graft` moves the toolbar node out of its old host, so the toolbar is never in two hosts of
    // the same document.
    const auto move = [&](const WXmlNode& root, const wchar_t* bar, const wchar_t* host) {
        find(root, host).Graft(find(root, bar));
    };
    const auto set = [&](const WXmlNode& root, const wchar_t* guid, const wchar_t* name,
                         const wchar_t* value) { find(root, guid).Attribute(name).SetString(value); };
    // The cases cover each combination of who moves a toolbar. The host of "a" is "right" as soon
    // as one of the programs has moved "a" there; in the third case the other program moves "b"
    // instead.
    const struct {
        bool isMovedHere, isMovedThere;
        const wchar_t* hostOfA;
    } cases[] = {
        {false, true, L"right"}, {true, false, L"right"}, {true, true, L"right"}, {false, false, L"left"}};
    for (const auto& [isMovedHere, isMovedThere, hostOfA] : cases) {
        Load();
        // The reload brings back the arrangement that the previous case saved. It has to go first,
        // otherwise the document would contain two sets of states.
        UserRoot().DeleteNodes(L"states");
        WXmlDoc states;
        states.LoadFromString(arrangement);
        UserRoot().Graft(states.GetRootNode());
        const WorkspaceFile file = workspaces->GetCurrentWorkspaceFile();
        // Saves the arrangement as the common starting point before the two programs change it
        // differently.
        ASSERT_TRUE(User().Save());

        WXmlDoc theirs;
        ASSERT_TRUE(file.LoadUIConfigIntoXML(theirs));
        const WXmlNode other = theirs.GetRootNode();
        // If this program moves "a", the other one moves "b", so that two moves into the same host
        // have to be merged.
        if (isMovedThere) move(other, isMovedHere ? L"b" : L"a", L"right");
        find(other, L"left").CreateChild(L"toolbar").Attribute(L"@guidRef").SetString(L"new");
        set(other, L"b", L"@userVisibility", L"false");
        set(other, L"left", L"@dockHost.size", L"(150,500)");
        other.EnsureDescendantExists(L"states/state[@name='frame']/dialog[@guidRef='theirs']");
        ASSERT_TRUE(file.SaveUIConfigFromXML(theirs));

        if (isMovedHere) move(UserRoot(), L"a", L"right");
        set(UserRoot(), L"left", L"@dockHost.size", L"(100,700)");  // changes only the height, which was 500
        set(UserRoot(), L"a", L"@userVisibility", L"false");
        for (const int save : {1, 2}) {
            // A host's size is merged by its parts. Starting from (100,500), the other program
            // made the width 150 and this one made the height 700, so the file must contain
            // (150,700) and lose neither change.
            ASSERT_TRUE(User().Save());
            WXmlDoc stored;
            ASSERT_TRUE(file.LoadUIConfigIntoXML(stored));
            const WXmlNode root = stored.GetRootNode();
            const std::string what = TmsPlatform::ToUtf8(root.GetXml().AsView()) + std::to_string(save);
            EXPECT_EQ(find(root, L"a").GetParent().Attribute(L"@guid").GetString(), hostOfA) << what;
            // The toolbar "b" is moved in the third case alone, and stays on the left in the
            // others.
            EXPECT_EQ(find(root, L"b").GetParent().Attribute(L"@guid").GetString(),
                      isMovedHere && isMovedThere ? L"right" : L"left")
                << what;
            EXPECT_EQ(find(root, L"new").GetParent().Attribute(L"@guid").GetString(), L"left") << what;
            // One program has hidden "b" and the other "a", which makes two hidden toolbars,
            // wherever they have been moved.
            EXPECT_EQ(root.GetNodes(L"states//toolbar[@userVisibility='false']").Count(), 2u) << what;
            EXPECT_EQ(find(root, L"left").Attribute(L"@dockHost.size").GetSize(), CSize(150, 700)) << what;
            EXPECT_TRUE(find(root, L"theirs").IsValid()) << what;
        }
    }
}

TEST_F(DocumentsTest, TheSameChangeIsSavedAgainAfterAnotherStateWasLoaded) {
    Load();
    // The state of the file before the mark is set. It is put back at the end of each round.
    const std::string former = Bytes(CurrentFile());
    for (const int time : {1, 2}) {
        UserRoot().Attribute(L"@mine").SetBool(true);
        EXPECT_TRUE(User().Save());
        EXPECT_TRUE(User().Save());
        EXPECT_NE(Bytes(CurrentFile()).find("mine"), std::string::npos) << time;
        ASSERT_TRUE(TmsKernel::ReplaceFile(CurrentFile().AsView(), former));
        // Loading the former file must also replace what the program regards as saved. If it still
        // compared with its last save, the same change in the second round would look saved
        // already and would not be written.
        ASSERT_TRUE(User().Load());
    }
}

TEST_F(DocumentsTest, AddOnItemsThatTheUserRemovedStayRemoved) {
    // The style sheet keeps the user's document as it is and appends one item to it.
    WriteFile("app/Addons/One/User.xslt",
              sheetStart + std::string("<xsl:template match='/*'><xsl:copy><xsl:copy-of select='@*|node()'/>"
                                       "<items><itemData guid='added'/></items></xsl:copy></xsl:template>"
                                       "</xsl:stylesheet>"));
    EXPECT_TRUE(manager.InitXmlUI(0));
    manager.GetExtensionXsltApplier()->Start();
    manager.GetExtensionXsltApplier()->Wait();
    // The count of 1 shows that the add-on has been applied, and that it has not added its item
    // twice.
    EXPECT_EQ(UserRoot().DeleteNodes(L"items/itemData[@guid='added']"), 1u);
    // The document now lacks something that the add-on would add. Saving must respect that and
    // must not bring the item back.
    EXPECT_TRUE(User().Save());
    EXPECT_EQ(Bytes(CurrentFile()).find("added"), std::string::npos);
}

TEST_F(DocumentsTest, AMenuThatIsOpenWhileSavingIsNotStored) {
    Load();
    WCmnUI_BarDataMgr& bars = *manager.GetBarDataMgr();
    for (const wchar_t* bar : {L"mine", L"open"})
        ASSERT_TRUE(bars.CreateBar(bar, manager.GetDataContext(), WCmnUI_BarDataMgr::Menu, bar, {}));
    // Both bars are created in the same way. This state alone marks "open" as a bar that exists
    // just while its menu is shown.
    bars.FindAppBarData(L"open")->SetState(WCmnUI_ToolBarData::TemporaryBar);
    ASSERT_TRUE(User().Save());

    WXmlDoc stored;
    ASSERT_TRUE(workspaces->GetCurrentWorkspaceFile().LoadUIConfigIntoXML(stored));
    EXPECT_TRUE(stored.GetRootNode().DoesNodeExist(L"commandBars/commandBarData[@guid='mine']"));
    EXPECT_FALSE(stored.GetRootNode().DoesNodeExist(L"commandBars/commandBarData[@guid='open']"));
    EXPECT_TRUE(UserRoot().DoesNodeExist(L"commandBars/commandBarData[@guid='open']"))
        << "the open menu still needs its bar";
}

TEST_F(DocumentsTest, OnlyBarsThatTheUserChangedAreStored) {
    Load();
    constexpr wchar_t toolsInDocument[] =
        L"commandBars/commandBarData[@guid='11111111-0000-4000-8000-000000000001']/toolbar/item";
    // Saves, then looks into the file instead of the document in memory, because the document may
    // contain a bar that is left out of the file.
    const auto isStored = [&] {
        WXmlDoc stored;
        EXPECT_TRUE(User().Save());
        EXPECT_TRUE(workspaces->GetCurrentWorkspaceFile().LoadUIConfigIntoXML(stored));
        return stored.GetRootNode().DoesNodeExist(toolsInDocument);
    };
    WCmnUI_ToolBarData& bar = *manager.GetBarDataMgr()->FindAppBarData(tools);
    // Showing a bar also stores a dock position and the item face "notSet". These do not count as changes by
    // the user.
    bar.SetDock(DockPosition_Left);
    bar.SetItemFace(CMNUI_ITEMFACE_NOTSET);
    // The bar has its copy in the user's document by now. The next check therefore shows that
    // `Save` leaves it out, and not that it was missing all along.
    ASSERT_TRUE(UserRoot().DoesNodeExist(toolsInDocument));
    EXPECT_FALSE(isStored());
    bar.SetItemFace(CMNUI_ITEMFACE_TEXTONLY);
    EXPECT_TRUE(isStored());
    // After the item face is set back, the bar equals the shipped one again and disappears from
    // the file. What counts is the difference from the shipped bar, not whether the bar was ever
    // changed.
    bar.SetItemFace(CMNUI_ITEMFACE_NOTSET);
    EXPECT_FALSE(isStored());
    // A changed list of items makes the bar the user's, just as a changed item face does.
    bar.GetCurrentModeData()->InsertItem(button, 0, false);
    EXPECT_TRUE(isStored());
}

TEST_F(DocumentsTest, ChangedBarsGetNewItemsOfTheApplication) {
    // Turns letters into item elements. A space becomes the GUID of the blank item, which
    // separates groups.
    const auto itemsOf = [](std::string_view letters) {
        std::string items;
        for (const char letter : letters)
            items += "<item guidRef='" +
                     (letter == ' ' ? "266435b4-6e53-460f-9fa7-f45be187d400" : std::string(1, letter)) +
                     "'/>";
        return items;
    };
    // Each letter is an item: the small letters are defined in the document, K is a command that is created
    // in code, and N belongs to an add-on that is missing after the update.
    std::string definitions;
    for (char letter = 'a'; letter <= 'z'; ++letter)
        definitions += "<itemData guid='" + std::string(1, letter) + "'/>";
    // Plays an installation followed by a start: it writes the application's document with these
    // items in the bar "tools" and loads everything again. The bar "other" keeps K in each
    // release, so K remains in use even when "tools" no longer ships it. N gets no definition at
    // all.
    const auto release = [&](std::string_view letters, const char* modes = "") {
        WriteFile("app/UIConfig/DemoUI.xml",
                  "<uiConfig><applicationInfo name='Demo' framework='Frame' version='22'/><items>" +
                      definitions +
                      "</items><commandBars>"
                      "<commandBarData guid='tools' type='toolbar'><toolbar>" +
                      itemsOf(letters) + modes +
                      "</toolbar></commandBarData><commandBarData guid='other' type='toolbar'><toolbar>" +
                      itemsOf("K") + "</toolbar></commandBarData></commandBars></uiConfig>");
        EXPECT_TRUE(manager.InitXmlUI(0));
    };
    constexpr wchar_t bar[] = L"commandBars/commandBarData[@guid='tools']/toolbar";
    // Each letter is an item of the toolbar. The program has shipped `shipped`, and the user has changed it
    // to `users`. `shown`: the toolbar after an update that ships `newer`. `back`: the toolbar after the
    // older version is installed again.
    const struct {
        // Two cases look alike but end differently. With "aKb" and "ab", K is still known, so the
        // update has really removed it from the bar and "bKa" becomes "ba". With "aNb" and "ab", N
        // is unknown at the moment, so the user's bar keeps it and stays "bNa".
        std::string_view shipped, users, newer, shown, back;
    } cases[] = {
        {"abc", "acb", "abnc", "acbn", "acb"},            // the update adds n after b; the user has moved b
        {"abc", "ca", "abnc", "can", "ca"},               // the user has removed b, so n is added after a
        {"ab cd", "cd ab", "ab ncd", "ncd ab", "cd ab"},  // n joins the group cd, which the user has moved
        {"ab c", "ax c", "ab no c", "ax no c", "ax  c"},  // n and o are a new group; spaces separate groups
        {"abc", "ba", "n abc", "n ba", " ba"},
        {"abc", "", "abcn", "n", ""},
        {"ab", "x", "ab n", "n x", " x"},  // the user has removed all items before n
        {"ab", "ba", "ab", "ba", "ba"},
        // The update removes c, and the older version brings c back. The user's own item x stays.
        {"abc", "cxba", "ab", "xba", "cxba"},
        {"aKb", "bKa", "ab", "ba", "bKa"},
        {"ab", "aKb", "abK", "aKb", "aKb"},  // the user had added K before the application did
        {"ab", "Kab", "Kab", "Kab", "Kab"},
        {"aNb", "bNa", "ab", "bNa", "bNa"},
        {"abc", "ab", "ab", "ab", "ab"},  // the user has removed c
        {"aNb", "b", "ab", "b", "b"},
    };
    for (const auto& [shipped, users, newer, shown, back] : cases) {
        release(shipped);
        // Removes the bar of the previous case, so that the next call creates the user's bar anew
        // from the shipped items.
        UserRoot().DeleteNodes(L"commandBars");
        ASSERT_TRUE(manager.GetBarDataMgr()->FindAppBarData(L"tools"));
        WXmlDoc changed;
        changed.LoadFromString(TmsPlatform::FromUtf8("<toolbar>" + itemsOf(users) + "</toolbar>"));
        const WXmlNode list = UserRoot().GetNode(bar);
        list.DeleteNodes(L"item");
        // Replaces the shipped items by the user's, moved one by one from the parsed list, which
        // keeps their order.
        for (const WXmlNode& item : changed.GetRootNode().GetNodes(L"item")) list.Graft(item);
        EXPECT_TRUE(User().Save());
        // The first two starts use the newer release, and the second of them must not add the new
        // items again. The third start returns to the older release. There "ax no c" becomes "ax
        // c" with two spaces: n and o go, but both separators stay.
        for (const int start : {1, 2, 3}) {
            release(start == 3 ? shipped : newer);
            std::string letters;
            for (const WXmlNode& item : UserRoot().GetNodes(Str(bar) + L"/item")) {
                const Str guid = item.Attribute(L"@guidRef").GetString();
                // A GUID with one character is one of the letters. A longer one is the separator
                // and is turned back into a space.
                letters += guid.GetLength() == 1 ? TmsPlatform::ToUtf8(guid.AsView()) : " ";
            }
            EXPECT_EQ(letters, start == 3 ? back : shown) << "start " << start;
            EXPECT_TRUE(User().Save());
        }
        // Drops the bar objects of this case, since the next case ships another bar under the same
        // GUID.
        manager.GetBarDataMgr()->DeleteAll();
    }
    // The user's bar has modes, the application's has none.
    UserRoot().GetNode(bar).DeleteNodes(L"item");
    const WXmlNode mode = UserRoot().GetNode(bar).CreateChild(L"modeData");
    mode.Attribute(L"@guid").SetString(L"m");
    mode.CreateChild(L"item").Attribute(L"@guidRef").SetString(L"a");
    EXPECT_TRUE(User().Save());
    release("ab");
    release("abn");
    // The mode had just a, and n is the item that the last release added, which makes two. The
    // item b was shipped before, so its absence counts as the user's choice.
    EXPECT_EQ(UserRoot().GetNodes(Str(bar) + L"/modeData/item").Count(), 2u);
    // The new item has to go into the mode. Beside the modes it would not belong to the list that
    // the user has set up.
    EXPECT_FALSE(UserRoot().DoesNodeExist(Str(bar) + L"/item"));

    // The application's bar has modes, the user's has none.
    UserRoot().DeleteNodes(Str(bar) + L"/modeData");
    UserRoot().GetNode(bar).CreateChild(L"item").Attribute(L"@guidRef").SetString(L"a");
    EXPECT_TRUE(User().Save());
    // The new release has no items outside its mode "new", whereas the user's bar has one item and
    // no mode.
    release("", "<modeData guid='new'><item guidRef='a'/></modeData>");
    EXPECT_EQ(manager.GetBarDataMgr()->GetBarData(L"tools")->GetCurrentMode(), L"new")
        << "otherwise the bar would be empty";
}

TEST_F(DocumentsTest, UserIconsAreLoadedAgain) {
    Load();
    // The length is given because the text begins with zero bytes, at which a plain C string would
    // end. The six bytes before "icon" are the header of an icon file with one picture.
    WriteFile("own.ico", std::string_view("\0\0\1\0\1\0icon", 10));
    const Str icon = L"guid://" + workspaces->StoreIcon(folder.Wide("own.ico"));
    auto& items = *manager.GetDataContext()->GetGIPMgr();
    items.GetItemProperties(button).SetAttribute(L"icon", icon);
    EXPECT_TRUE(User().Save());
    // Starts again from the files, so the icon must be found through the reference in the saved
    // workspace and not through anything kept in memory.
    EXPECT_TRUE(manager.InitXmlUI(0));
    items.InvalidateAll();
    EXPECT_EQ(items.GetItemProperties(button).GetIcon(), icon);
}

TEST_F(DocumentsTest, InvalidWorkspacesAreRejectedAndNotChanged) {
    Load();
    // An unsaved mark in the current document. It would be lost if a rejected file replaced the
    // document.
    UserRoot().Attribute(L"@mine").SetBool(true);
    const auto file = [](const std::string& info) {
        return "<workspace format='1'><uiConfig>" + info + "</uiConfig></workspace>";
    };
    // In order: an empty file, a cut one, an unknown format, no application data, data without the
    // mark for user configurations, a name that differs in case alone, and another framework. The
    // last four are well-formed, so their content has to be checked too.
    for (const std::string& content :
         {std::string(), std::string("<workspace format='1'><uiCon"),
          std::string("<workspace format='999'/>"), file(""),
          file("<applicationInfo name='Demo' framework='Frame' version='22'/>"),
          file("<applicationInfo name='demo' framework='Frame' version='22' userConfiguration='true'/>"),
          file("<applicationInfo name='Demo' framework='Other' version='22' userConfiguration='true'/>")}) {
        ASSERT_TRUE(TmsKernel::ReplaceFile(CurrentFile().AsView(), content));
        // Drops the messages of the previous file, so that the count below belongs to this one.
        messages.clear();
        EXPECT_FALSE(User().Load()) << content;
        EXPECT_EQ(messages.size(), 1u) << content;
        EXPECT_EQ(Bytes(CurrentFile()), content);
        EXPECT_TRUE(UserRoot().Attribute(L"@mine").GetBool()) << "the current document is kept";
    }
}

TEST_F(DocumentsTest, AFailedSwitchKeepsTheOldWorkspace) {
    Load();
    const Str old = workspaces->GetCurrent(), oldFile = CurrentFile();
    ASSERT_EQ(workspaces->CreateWorkspace(L"other", L"", {}, {}), 0);
    const Str otherFile = workspaces->FindWorkspaceFile(L"other")->GetPath();
    // The file can be parsed, but it belongs to the application "Else". The switch therefore fails
    // while loading, after the workspace itself has been found.
    const std::string other =
        "<workspace format='1' name='other'><uiConfig><applicationInfo name='Else'/></uiConfig></workspace>";
    ASSERT_TRUE(TmsKernel::ReplaceFile(otherFile.AsView(), other));
    // The change is unsaved when the switch is tried. It must survive the failure and then be
    // saved in the old workspace.
    UserRoot().Attribute(L"@mine").SetBool(true);

    // As with `CreateWorkspace` above, 0 means success, so a failure is any other value.
    EXPECT_NE(workspaces->SwitchTo(L"other", 1, 1), 0);
    EXPECT_EQ(workspaces->GetCurrent(), old);
    EXPECT_FALSE(SystemIO::File::Exists(workspaces->GetIniFile()))
        << "the next start has to use the old workspace";
    // After the failure a save must go to the old file again. If the program still pointed to the
    // other workspace, it would overwrite a file that it could not load.
    EXPECT_TRUE(manager.SaveUserConfig());
    EXPECT_NE(Bytes(oldFile).find("mine=\"true\""), std::string::npos);
    EXPECT_EQ(Bytes(otherFile), other);
}

TEST_F(DocumentsTest, TheStyleSheetOfTheLanguageRunsOnceAndNotForOlderDocuments) {
    // The folder is named after the current language, so the test does not depend on the language
    // in which it runs.
    const std::string sheet = "app/Languages/" +
                              TmsPlatform::ToUtf8(IGLB_UILanguage::GetInst().GetLanguageText().AsView()) +
                              "/DemoUserUIConfig.xslt";
    const struct {
        const char* version;
        std::string sheet;
        bool isApplied, isRecorded;
    } cases[] = {
        {"2100", Marking("done"), false, false},
        {"22", Marking("done"), true, true},
        {"2300", Marking("done"), true, true},
        {"22",
         sheetStart + std::string("<xsl:template match='/'><xsl:unknown/></xsl:template></xsl:stylesheet>"),
         false, true}};
    ASSERT_TRUE(App().Load());
    for (const auto& [version, text, isApplied, isRecorded] : cases) {
        WriteFile(sheet, text);
        const std::string content =
            std::string(
                "<workspace format='1'><uiConfig><applicationInfo name='Demo' framework='Frame' "
                "userConfiguration='true' version='") +
            version + "'/></uiConfig></workspace>";
        ASSERT_TRUE(TmsKernel::ReplaceFile(CurrentFile().AsView(), content));
        EXPECT_TRUE(User().Load()) << version;
        EXPECT_EQ(UserRoot().Attribute(L"@done").Exists(), isApplied) << version;
        EXPECT_EQ(UserRoot().Attribute(L"applicationInfo/@localizedLang").Exists(), isRecorded) << version;
        // What follows concerns the older document alone.
        if (isRecorded) continue;
        User().AddNewItems();  // also raises the document's version to the current one
        // With the version raised, saving and loading again must now apply the sheet that was
        // skipped before.
        EXPECT_TRUE(User().Save() && User().Load());
        EXPECT_TRUE(UserRoot().Attribute(L"@done").Exists());
    }
}

TEST_F(DocumentsTest, OtherAddOnsAreAppliedEvenIfOneFails) {
    // This sheet stops with an error as soon as it runs. The sheets after it must be applied
    // nevertheless.
    WriteFile(
        "app/Addons/One/UserBroken.xslt",
        sheetStart +
            std::string("<xsl:template match='/'><xsl:message terminate='yes'>no</xsl:message></xsl:template>"
                        "</xsl:stylesheet>"));
    WriteFile("app/Addons/One/UserGood.xslt", Marking("good"));
    // The beginning of the file name decides which document a sheet changes: "App" or "User". The
    // extension is in capitals here and must be accepted as well, whereas "Readme.xslt" has
    // neither beginning and must be ignored.
    WriteFile("app/Addons/Two/AppGood.XSLT", Marking("good"));
    WriteFile("app/Addons/Two/Readme.xslt", Marking("bad"));
    // Adds a panel and also has a template for "itmeData", an element that the document does not
    // contain. The sheet must take effect, and the useless template must be logged.
    WriteFile("app/Addons/Two/AppPanel.xslt",
              sheetStart + std::string("<xsl:template match='/*'><xsl:copy><xsl:copy-of select='@*|node()'/>"
                                       "<dockers><dockerData guid='panel'/></dockers></xsl:copy>"
                                       "</xsl:template><xsl:template match='itmeData'/></xsl:stylesheet>"));
    // The variable is static because the function passed to `SetLog` captures nothing.
    static std::wstring log;
    TmsKernel::SetLog([](std::wstring_view text) { log += text; });
    EXPECT_TRUE(manager.InitXmlUI(0));
    TmsKernel::SetLog(nullptr);
    EXPECT_NE(log.find(L"AppPanel.xslt: no element of the UI document matches the template \"itmeData\""),
              log.npos)
        << TmsPlatform::ToUtf8(log);
    const WXmlNodeList marked = App().GetDoc().GetRootNode().GetNodes(L"//*[@addOn]/@guid");
    ASSERT_EQ(marked.Count(), 1u) << "only the panel of the add-on is marked";
    EXPECT_EQ(marked[0].GetValue(), L"panel");
    for (const WXmlNode& root : {UserRoot(), App().GetDoc().GetRootNode()}) {
        // Each root gets its mark from a different sheet: the user's from "UserGood.xslt" and the
        // application's from "AppGood.XSLT".
        EXPECT_TRUE(root.Attribute(L"@good").Exists());
        EXPECT_FALSE(root.Attribute(L"@bad").Exists());
    }
    // The two entries are for the sheets of the user's document. The one that failed is recorded
    // too.
    EXPECT_EQ(UserRoot().GetNodes(L"Addons/new_element").Count(), 2u);
    WAddonUIConfig again(&manager, User().GetDoc(), true);
    // Both sheets are recorded, so applying them again must do nothing and leave the document
    // unmodified.
    again.Apply(false);
    EXPECT_FALSE(again.IsModified());
    // Without the mark, its return shows that removing the records has made the sheets run again.
    UserRoot().DeleteNodes(L"@good");
    again.RemoveAddonsNode();
    EXPECT_TRUE(again.IsModified());
    EXPECT_TRUE(UserRoot().Attribute(L"@good").Exists()) << "the style sheets have to be applied again";
    EXPECT_EQ(UserRoot().GetNodes(L"Addons/new_element").Count(), 2u);

    // As if the application had been moved to another folder.
    for (const WXmlNode& entry : UserRoot().GetNodes(L"Addons/new_element")) {
        // The recorded paths are in small letters, so the folder has to be converted before it can
        // be found and replaced.
        WXmlValueAccessor path = entry.Attribute(L"@installFile");
        path.SetString(
            path.GetString().Replace(Str(folder.Wide("app")).MakeLower().AsView(), L"/opt/former"));
    }
    WAddonUIConfig moved(&manager, User().GetDoc(), true);
    // The files are the same although the recorded folder differs. They must be recognized, or
    // moving the application would apply each add-on a second time.
    moved.Apply(false);
    EXPECT_FALSE(moved.IsModified());
}

TEST_F(DocumentsTest, AnAddOnThatRemovesRequiredPartsIsIgnored) {
    // Wraps the given elements in a sheet that returns them in place of the whole document.
    const auto giving = [](const std::string& result) {
        return sheetStart + ("<xsl:template match='/*'>" + result + "</xsl:template></xsl:stylesheet>");
    };
    // The first result has a root with the wrong name, and the second lacks the application's
    // data. Neither may be used, so both documents must keep their root and the name "Demo".
    WriteFile("app/Addons/One/App.xslt", giving("<other><xsl:copy-of select='node()'/></other>"));
    WriteFile("app/Addons/One/User.xslt", giving("<uiConfig><items/></uiConfig>"));
    EXPECT_TRUE(manager.InitXmlUI(0));
    for (const WXmlNode& root : {UserRoot(), App().GetDoc().GetRootNode()}) {
        EXPECT_EQ(root.GetName(), L"uiConfig");
        EXPECT_EQ(root.Attribute(L"applicationInfo/@name").GetString(), L"Demo");
    }
    Load();
}

TEST_F(DocumentsTest, StyleSheetsOfTheHostAreAppliedToEachWorkspace) {
    Load();
    // The sheet comes from a stream in memory, and the same fragment serves both rounds below. The
    // second round would get an empty sheet if the stream were read just once and left at its end.
    const WAddonUIConfig::Fragments brought{
        {L"of the host",
         {},
         TmsUtils::Stream::FromMemory(
             sheetStart + std::string("<xsl:template match='node()'><xsl:copy><xsl:apply-templates/>"
                                      "</xsl:copy></xsl:template><xsl:template match='commandBars'>"
                                      "<brought/></xsl:template></xsl:stylesheet>"))}};
    for (int workspace = 0; workspace < 2; ++workspace) {
        WXmlDoc document;
        // The document has no "commandBars", yet "brought" can come from the template for that
        // element alone. The section must therefore be created before the sheet runs.
        document.LoadFromString(L"<uiConfig/>");
        WAddonUIConfig(&manager, document, false).ApplyAddonFiles({}, brought);
        EXPECT_TRUE(document.GetRootNode().DoesNodeExist(L"brought")) << workspace;
    }
}

TEST_F(DocumentsTest, FaultsOfAddOnsAreLogged) {
    // Three different faults: a sheet that is cut off, a pattern that is not valid XPath, and a
    // file name that begins with neither "App" nor "User". The log must name the file each time,
    // with the line or the pattern where there is one.
    WriteFile("app/Addons/One/UserCut.xslt", "<xsl:stylesheet");
    WriteFile("app/Addons/One/UserPath.xslt",
              sheetStart + std::string("<xsl:template match='items['/></xsl:stylesheet>"));
    WriteFile("app/Addons/One/Weather.xslt", Marking("bad"));
    static std::wstring log;
    TmsKernel::SetLog([](std::wstring_view text) { log += text; });
    EXPECT_TRUE(manager.InitXmlUI(0));
    TmsKernel::SetLog(nullptr);
    for (const wchar_t* part : {L"/app/Addons/One/UserCut.xslt: line 1", L"UserPath.xslt: ", L"items[",
                                L"/One/Weather.xslt: not applied"})
        EXPECT_NE(log.find(part), log.npos) << TmsPlatform::ToUtf8(log);
}

TEST_F(DocumentsTest, ResettingAnItemRestoresItsStoredCopy) {
    Load();
    auto& items = dynamic_cast<WCmnUI_GlobalItemPropMgr&>(*manager.GetDataContext()->GetGIPMgr());
    Str stored;
    User().GetUserConfigFilePath(stored);
    EXPECT_TRUE(stored.EndsWith(L"\\DEMOUIConfig.xml"));
    // Changes the item and also sets a mark outside the section "items", which shows later how
    // much a reset replaces.
    const auto change = [&] {
        items.GetItemProperties(button).SetAttribute(L"text", L"Changed");
        UserRoot().Attribute(L"@kept").SetBool(true);
    };
    change();
    // The stored copy is written further down. Here the reset has nothing to restore, so it
    // removes the user's entry for the item.
    EXPECT_TRUE(items.ResetItem(button));
    EXPECT_FALSE(UserRoot().DoesNodeExist(L"items/itemData"));

    change();
    ASSERT_TRUE(
        TmsKernel::ReplaceFile(stored.AsView(),
                               "<uiConfig><items><itemData guid='22222222-0000-4000-8000-000000000001' "
                               "text='Stored'/></items></uiConfig>"));
    EXPECT_TRUE(items.ResetItem(button));
    EXPECT_EQ(UserRoot().Attribute(L"items/itemData/@text").GetString(), L"Stored");
    // The mark is not in the stored file. It remains because the reset takes over the item and not
    // the whole stored document.
    EXPECT_TRUE(UserRoot().Attribute(L"@kept").GetBool());
    ASSERT_TRUE(TmsKernel::ReplaceFile(stored.AsView(), "<uiConfig>"));
    // The stored file now ends after its start tag. Restoring from it must fail with a message.
    EXPECT_FALSE(User().RestoreSectionFromFile(L"items"));
    EXPECT_EQ(messages.size(), 1u);
}

TEST_F(DocumentsTest, OpenDocumentsShowTheUsersChanges) {
    Load();
    IDataContext* const document = manager.GetDataContext()->CreateChildDataContext(L"Page", L"view");
    auto& items = dynamic_cast<WCmnUI_GlobalItemPropMgr&>(*manager.GetDataContext()->GetGIPMgr());
    WCmnUI_GlobalItemProperties& item = items.GetItemProperties(button);
    // Belongs to the item manager of the open document, whereas the changes below are made through
    // `item` in the root context.
    WCmnUI_GlobalItemProperties& shown = document->GetGIPMgr()->GetItemProperties(button);
    const auto texts = [&] {
        return shown.GetCaption() + L", " + shown.GetToolTipBody() + L", " + shown.GetIcon();
    };
    // The texts are read before the first change, because the reset has to lead back to exactly
    // these.
    const Str shipped = texts();
    item.SetUserCaption(L"Mine");
    item.SetUserToolTip(L"Saves");
    item.SetIcon(Str(L"guid://") + kBlankItem);
    EXPECT_EQ(texts(), Str(L"Mine, Saves, guid://") + kBlankItem);
    EXPECT_TRUE(items.ResetItem(button));
    EXPECT_EQ(texts(), shipped);
    IDataContext::Destroy(document);
}

TEST_F(DocumentsTest, AGuidWithMarkupCreatesNoItem) {
    // The text contains a quotation mark and the end of a tag. Pasted unescaped into XML, it would
    // close the attribute and begin a second item, so the check looks for items anywhere in the
    // document.
    WCmnUI_TemporaryGlobalItemProperties item(&manager, manager.GetDataContext(), L"x'/><itemData guid='y",
                                              WCmnUI_GlobalItemProperties::ItemCreator());
    EXPECT_FALSE(item.GetAppDocument().GetRootNode().DoesNodeExist(L"//itemData"));
}

TEST_F(DocumentsTest, OldBitmapsBecomeIconsAndCannotChooseTheirFileNames) {
    const std::string temporary = folder.Path("tmp");
    // The folder for temporary files starts with one file, which makes the count at the end 1 if
    // nothing is left behind.
    WriteFile("tmp/keep", "");
    // Lies one level above the temporary folder. A file named after the GUID "../x" in that folder
    // would end up here and overwrite it.
    WriteFile("x.ico", "mine");
    const char* const former = getenv("TMPDIR");
    // The text is copied because the pointer from `getenv` may become invalid once the variable is
    // set.
    const std::string formerText = former ? former : "";
    setenv("TMPDIR", temporary.c_str(), 1);

    const auto picture = [](int size) {
        CMemFile file;
        // Each pixel takes four bytes, so a picture of 16 by 16 needs 1024. All channels are 0x80,
        // including alpha, so no part of the picture is fully transparent.
        std::vector<BYTE> bits(static_cast<size_t>(size * size) * 4, 0x80);
        WCmnUI_UIItemBmp bitmap;
        BITMAPINFO info{};
        info.bmiHeader.biSize = sizeof info.bmiHeader;
        info.bmiHeader.biWidth = info.bmiHeader.biHeight = size;
        info.bmiHeader.biPlanes = 1;
        info.bmiHeader.biBitCount = 32;
        EXPECT_TRUE(bitmap.Initialize(&info, bits.data()));
        {
            // The archive lives in a block of its own. Its destructor writes out the buffered
            // data, which must happen before the bytes of the file are read.
            CArchive archive(&file, CArchive::store);
            archive.WriteObject(&bitmap);
        }
        std::wstring hex;
        for (const BYTE byte : file.Bytes()) hex += Str::Format(L"%02x", byte).ToStdString();
        return Str(hex);
    };
    WXmlDoc document;
    // The first item has a GUID that looks like a path, the second has a bitmap of a single byte,
    // which cannot be read, and the third has a larger picture.
    ASSERT_TRUE(document.LoadFromString(
        L"<uiConfig><items><itemData guid='../x'><userSmallBitmap>" + picture(16) +
        L"</userSmallBitmap></itemData><itemData guid='z'><userLargeBitmap>00</userLargeBitmap>"
        L"</itemData><itemData guid='large'><userLargeBitmap>" +
        picture(24) + L"</userLargeBitmap></itemData></items></uiConfig>"));
    Load();
    ConvertUserBitmaps(document, manager);
    // Restores the variable for the tests that follow, or removes it if it was not set before.
    former ? setenv("TMPDIR", formerText.c_str(), 1) : unsetenv("TMPDIR");

    const WXmlNodeList items = document.GetRootNode().GetNodes(L"items/itemData");
    EXPECT_TRUE(items[0].Attribute(L"@icon").GetString().BeginsWith(L"guid://"));
    EXPECT_FALSE(items[1].Attribute(L"@icon").Exists());
    // The old elements go in each case, even where the bitmap could not be converted.
    EXPECT_FALSE(document.GetRootNode().DoesNodeExist(L"items/itemData/*"));
    const auto icons = workspaces->GetIcons();
    EXPECT_EQ(icons.size(), 2u);
    for (const auto& [name, path] : icons) {
        const auto shown = Framework::Resources::LoadPicture(path, 48);
        ASSERT_TRUE(shown);
        // Looks at the middle row, close to the right edge. With a size of 48, this is the pixel
        // at x 46 and y 24.
        EXPECT_NE(SkColorGetA(shown->getColor(shown->width() - 2, 24)), 0u)
            << "the right edge of the picture is missing";
    }
    EXPECT_EQ(Bytes(folder.Wide("x.ico")), "mine");
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(temporary), {}), 1)
        << "temporary files have to be deleted";
}

TEST_F(DocumentsTest, OnlyFramesWithAStoredPositionAreRecorded) {
    WXmlDoc incoming;
    // The state lists two floating frames, but just the first has a placement, in a separate
    // element that refers to it.
    ASSERT_TRUE(incoming.LoadFromString(
        L"<uiConfig><states><state name='frame'><frame><float><frame "
        L"guid='33333333-0000-4000-8000-000000000001'/>"
        L"<frame guid='33333333-0000-4000-8000-000000000002'/></float></frame>"
        L"<frame guidRef='33333333-0000-4000-8000-000000000001'><placement rect='100,50,400,250'/></frame>"
        L"</state></states></uiConfig>"));
    WorkspaceFileExportSettings settings;
    settings.version = L"17";
    WUserUIConfig::FloatingFrames frames;
    // The constructor does all the work and fills `frames`, so the object itself is not kept.
    WFloatFrameExtractor(Glazier::MetricsPrimaryDisplay(), settings, incoming, frames);
    ASSERT_EQ(frames.size(), 1u);
    // The rectangle gives left, top, right and bottom. The position is thus (100,50), and the size
    // is 400 - 100 = 300 by 250 - 50 = 200.
    EXPECT_EQ(frames.begin()->second.position, CPoint(100, 50));
    EXPECT_EQ(frames.begin()->second.size, CSize(300, 200));
}
