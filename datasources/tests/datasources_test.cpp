// Tests the data sources of dialogs and menus, mostly through the properties and methods that UI documents
// bind to.

#include <gtest/gtest.h>

#include "binding/DataContext.h"
#include "core/AppFrameWrkMgr.h"
#include "core/FrameWorkMgrPriv.h"
#include "core/GenericPrefs.h"
#include "core/IRecentFilesList.h"
#include "datasources/AboutBoxDS.h"
#include "datasources/DeleteWorkspaceConfirmDS.h"
#include "datasources/DialogDataContext.h"
#include "datasources/FrameWndDataSource.h"
#include "datasources/HelpLinks.h"
#include "datasources/MessageBoxDS.h"
#include "datasources/ModalResultDS.h"
#include "datasources/NewWorkspaceDS.h"
#include "datasources/PaletteGridDS.h"
#include "datasources/ProgressBarDialogDS.h"
#include "datasources/SysInfoDS.h"
#include "frames/UserInterfaceMgr.h"
#include "platform/display.h"
#include "platform/host.h"
#include "platform/host/workspaces.h"
#include "platform/kernel/shell.h"
#include "platform/kernel/text.h"
#include "platform/ole/data.h"
#include "platform/ole/memory.h"
#include "platform/resources.h"
#include "platform/utils/preferences.h"
#include "platform/utils/services.h"
#include "tests/support/data-source.h"
#include "tests/support/folder.h"
#include "tests/support/framework-manager.h"
#include "uiconfig/AppUIConfig.h"
#include "uiconfig/UserUIConfig.h"

namespace {

using Str = TmsStringT<wchar_t>;

// Instead of showing a dialog, calls `act`, which does what the user would do.
class DialogUser : public WUserInterfaceMgr {
public:
    using WUserInterfaceMgr::WUserInterfaceMgr;

    // Runs inside ShowDialog and does the user's input. If it is empty, the dialog returns at
    // once, as if nothing was pressed.
    std::function<void(IDataContext&)> act;
    std::vector<std::wstring> shown;
    // The codes from the calls of CloseDialog, which only records them; `act` runs on to its end.
    std::vector<int> closed;
    bool isOpen = false;

    Str ShowDialog(const WCmnUI_Guid& guid, IDataContext* context) override {
        // A second dialog inside `act` is neither recorded nor shown, and its caller gets an empty
        // text.
        if (isOpen) return {};
        shown.emplace_back(guid.GetString());
        isOpen = true;
        if (act) act(*context);
        isOpen = false;
        return guid;
    }
    void CloseDialog(const WCmnUI_Guid&, int code, IDataContext*) override { closed.push_back(code); }
};

// Holds the files in memory. Adding and removing single files does nothing, so the tests fill
// `files` directly.
class RecentFiles : public IRecentFilesList {
public:
    std::vector<Str> files;

    int GetFileIndex(const Str&) override { return -1; }
    Str GetFileName(int index) override { return files[static_cast<size_t>(index)]; }
    int GetCount() override { return static_cast<int>(files.size()); }
    bool RemoveFile(const Str&) override { return false; }
    void AddFile(const Str&) override {}
    void ReplaceRecentFile(const Str&, const Str&) override {}
    void RemoveAll() override { files.clear(); }
};

class Manager : public FakeFrameworkManager {
public:
    RecentFiles recentFiles;
    IRecentFilesList* GetRecentFileList() override { return &recentFiles; }
};

class DialogTest : public testing::Test {
protected:
    DialogTest() {
        // `user` is constructed with the manager, so the link back can be made only when both
        // exist.
        manager.userInterfaceMgr = static_cast<IUserInterfaceMgr*>(&user);
        // Without a queued step, message boxes assume that there is no user, and don't open their dialog.
        HeadlessDisplay::Get().QueueStep([] {});
    }

    Manager manager;
    DialogUser user{&manager};
    DataContext context{&manager, L"Frame", L"test", nullptr};
};

}  // namespace

TEST_F(DialogTest, EveryFrameHasTheSourcesOfItsMenusAndDialogs) {
    // Uses the name "frame", with which factories such as the one of WWhatsNewDataSource are
    // registered, and not "test" as the fixture does.
    DataContext frame(&manager, L"Frame", L"frame", nullptr);
    for (const wchar_t* name : {L"ModalResultDS", L"WPaletteGridDS", L"FrameWndDataSource",
                                L"WWhatsNewDataSource", L"ProgressBarDialogDS", L"HelpLinksDS"})
        EXPECT_TRUE(frame.HasDataSource(name)) << TmsPlatform::ToUtf8(name);

    IDataSource& result = *frame.HasDataSource(L"ModalResultDS");
    // The result is "Abort" until a button is pressed, and the last press counts.
    EXPECT_STREQ(Read<Str>(result, L"Result"), L"Abort");
    Call(result, L"OnCancel");
    Call(result, L"OnOk");
    EXPECT_STREQ(Read<Str>(result, L"Result"), L"Ok");
}

TEST(MessageBox, TheDefaultIsTheRequestedButtonOrTheNearestBefore) {
    const wchar_t *ok = L"30c29d38-924b-3b8d-4d35-42be47adeb36",
                  *no = L"c04f413e-c6c6-f3be-4784-00beac76a364",
                  *help = L"19967e93-9930-0a8b-4a12-7c50a106edd4",
                  *yes = L"5a54192f-31d1-d1a8-4775-c3e99ba4488f";
    // The last hex digit selects the buttons, and the third from the right the default: 0x104 is
    // Yes and No with the second as default, so No. 0x204 asks for a third button, which this box
    // lacks, so No is again expected. A digit out of range falls back to OK, as in 0x404 and 0x9.
    // The results 1, 6 and 7 are IDOK, IDYES and IDNO.
    const struct {
        unsigned type;
        const wchar_t* button;
        int result;
    } cases[] = {{0x104, no, 7},   {0x204, no, 7}, {0x4101, help, 1},
                 {0x4004, yes, 6}, {0x404, ok, 1}, {0x9, ok, 1}};
    for (const auto& [type, button, result] : cases) {
        // Fresh for each case, so that the answer of the case before can't pass for this one.
        Str guid;
        int answer = 0;
        MessageBoxDS::ResolveDefaultButton(type, guid, answer);
        EXPECT_STREQ(guid, button) << std::hex << type;
        EXPECT_EQ(answer, result) << std::hex << type;
    }
}

TEST_F(DialogTest, AMessageBoxReturnsThePressedButton) {
    user.act = [&](IDataContext& shown) {
        IDataSource& box = *shown.GetDataSource(L"MessageBoxDS");
        EXPECT_STREQ(Read<Str>(box, L"Message"), L"Save?");
        EXPECT_STREQ(Read<Str>(box, L"Icon"), L"guid://StockIcon::Warning");
        // A box with only Yes and No has no Cancel, so its close button is off.
        EXPECT_EQ(Read<int>(box, L"CloseButtonEnabled"), 0);
        EXPECT_GT(Read<int>(box, L"MessageWidth"), 20);
        EXPECT_LT(Read<int>(box, L"MessageWidth"), 200);
        // Fills the clipboard, which is checked after the box has closed.
        Call(box, L"Copy");
        Call(box, L"Yes");
    };
    // 0x134 has No as its default button, so the 6, which is IDYES, shows that the pressed button
    // counts.
    EXPECT_EQ(Framework::MessageBoxW::Show(L"Save?", L"Changed", 0x134, nullptr, nullptr, nullptr,
                                           Framework::MessageBoxW::Flags_None, &context),
              6);
    EXPECT_EQ(user.closed, std::vector<int>{0});
    ASSERT_TRUE(OpenClipboard(nullptr));
    EXPECT_EQ(TmsOle::TextFromBlock(GetClipboardData(CF_UNICODETEXT)),
              L"---------------------------\n\n---------------------------\nChanged\nSave?\n"
              L"---------------------------\nYes   No\n---------------------------\n");
    CloseClipboard();

    // In the following boxes, no button is pressed. A box must then return Cancel, No or Abort, or OK if it
    // has no other button.
    user.act = nullptr;
    for (const auto& [type, answer] : {std::pair(0u, IDOK),
                                       {1u, IDCANCEL},
                                       {2u, IDABORT},
                                       {3u, IDCANCEL},
                                       {4u, IDNO},
                                       {0x104u, IDNO},
                                       {5u, IDCANCEL},
                                       {6u, IDCANCEL}})
        EXPECT_EQ(Framework::MessageBoxW::Show(L"Save?", nullptr, type, nullptr, nullptr, nullptr,
                                               Framework::MessageBoxW::Flags_None, &context),
                  answer)
            << type;
    // A warning that is not registered counts as switched off.
    user.shown.clear();
    // The box is not opened, and the 7 is the default button No.
    EXPECT_EQ(Framework::MessageBoxW::Show(L"Save?", nullptr, 0x104, nullptr, nullptr, L"Unknown",
                                           Framework::MessageBoxW::Flags_None, &context),
              7);
    EXPECT_TRUE(user.shown.empty());
}

TEST_F(DialogTest, AMessageBoxMayOpenAnother) {
    const auto ask = [&](const wchar_t* text) {
        return Framework::MessageBoxW::Show(text, nullptr, 3, nullptr, nullptr, nullptr,
                                            Framework::MessageBoxW::Flags_None, &context);
    };
    auto& texts = TmsComponent::MessageMgr::ShownTexts();
    texts.clear();
    // The inner box takes its answer from the queue, because DialogUser opens no second dialog
    // while the first is open.
    user.act = [&](IDataContext&) {
        TmsComponent::MessageMgr::Answers() = {IDNO};
        EXPECT_EQ(ask(L"Second?"), IDNO);
    };
    // The inner answer No must not become the answer of the outer box, in which nothing was
    // pressed.
    EXPECT_EQ(ask(L"First?"), IDCANCEL) << "the box was closed without an answer";
    ASSERT_EQ(texts.size(), 2u);
    EXPECT_STREQ(texts[0], L"First?");
    EXPECT_STREQ(texts[1], L"Second?");

    user.shown.clear();
    // Now the answer is set before the call, so the dialog must not open at all.
    TmsComponent::MessageMgr::Answers() = {IDYES};
    EXPECT_EQ(ask(L"Third?"), IDYES) << "a script has answered it beforehand";
    EXPECT_TRUE(user.shown.empty());
}

TEST_F(DialogTest, ANewWorkspaceNeedsAValidFileName) {
    DialogDataContext<NewWorkspaceDS> own(&context, L"NewWorkspaceDS");
    WorkspaceManager workspaces(L"Test");
    const Str current = workspaces.GetCurrent();
    auto& warnings = TmsComponent::MessageMgr::ShownTexts();
    warnings.clear();
    user.act = [&](IDataContext& shown) {
        IDataSource& source = *shown.GetDataSource(L"NewWorkspaceDS");
        EXPECT_STREQ(Read<WCmnUI_ListItem>(source, L"BasedOnValue").GetString(),
                     workspaces.GetWorkspaceDisplayName(current));
        // Blank names, a leading underscore, a dot, a slash, a vertical bar and a question mark
        // are refused.
        for (const wchar_t* refused : {L"", L"  ", L"_mine", L"a.b", L"a/b", L"a|b", L"a?"}) {
            Write<Str>(source, L"Name", refused);
            // Only blank names disable the button; the others are refused by OnOK.
            EXPECT_EQ(Read<int>(source, L"EnabledDuplicate"), !Str(refused).Trim().IsEmpty());
            Call(source, L"OnOK");  // shows why the name is refused
        }
        // One warning for each of the seven names, and the dialog is still open.
        EXPECT_EQ(warnings.size(), 7u);
        warnings.clear();
        EXPECT_TRUE(user.closed.empty());
        // The spaces around the name are cut off, and an underscore inside it is allowed.
        Write<Str>(source, L"Name", L" my_own ");
        EXPECT_EQ(Read<int>(source, L"EnabledDuplicate"), 1);
        Call(source, L"OnOK");
    };
    EXPECT_EQ(own.GetSource()->ShowDialog(&workspaces, true, current), IUserInterfaceMgr::CloseWithOK);
    EXPECT_TRUE(workspaces.FindWorkspaceFile(L"my_own"));

    // The workspace "my_own" exists now, so the dialog refuses this name.
    user.closed.clear();
    // The same `act` runs again, and its last OnOK is refused too. As nothing closes the dialog,
    // the result is Cancel.
    EXPECT_EQ(own.GetSource()->ShowDialog(&workspaces, true, current), IUserInterfaceMgr::CloseWithCancel);
    EXPECT_TRUE(user.closed.empty());
}

TEST_F(DialogTest, DeletingAWorkspaceIsConfirmedAnewEachTime) {
    DialogDataContext<WDeleteWorkspaceConfirmDS> own(&context, L"Delete");
    user.act = [](IDataContext& shown) {
        Call(*shown.GetDataSource(L"WDeleteWorkspaceConfirmDS"), L"onDelete");
    };
    EXPECT_EQ(own.GetSource()->ShowDeleteConfirmationDialog(true), IUserInterfaceMgr::CloseWithOK);
    // The source is used again without a press, so the first confirmation must not linger.
    user.act = nullptr;
    EXPECT_EQ(own.GetSource()->ShowDeleteConfirmationDialog(true), IUserInterfaceMgr::CloseWithCancel);
}

TEST_F(DialogTest, ACountdownFollowsTheClock) {
    HeadlessDisplay& display = HeadlessDisplay::Get();
    DialogDataContext<ProgressBarDialogDS> own(&context, L"Progress");
    ProgressBarDialogDS& progress = *own.GetSource();
    user.act = [&](IDataContext&) {
        progress.ShowProgressBarDialog(10, L"");  // only restarts the countdown: the dialog is already open
        display.Run(500);
        // After half a second, 9.5 of 10 seconds are left. The text rounds down to 9, and the
        // progress follows it: (10 - 9) / 10 = 0.1 and not 0.05.
        EXPECT_STREQ(progress.GetTimeStamp(), L"Time remaining: 00:00:09");
        EXPECT_DOUBLE_EQ(progress.GetCurrentProgress(), 0.1);
        // Runs past the end, where time and progress must stop at 0 and 1.
        display.Run(11000);
        EXPECT_STREQ(progress.GetTimeStamp(), L"Time remaining: 00:00:00");
        EXPECT_DOUBLE_EQ(progress.GetCurrentProgress(), 1);
    };
    EXPECT_TRUE(progress.ShowProgressBarDialog(10, L""));
    EXPECT_EQ(user.closed, std::vector<int>{IUserInterfaceMgr::CloseWithOK}) << "the time is over";
    user.act = [&](IDataContext&) {
        // 360125 seconds are 100 hours (360000), 2 minutes (120) and 5 seconds, so the hours may
        // have three digits.
        EXPECT_TRUE(progress.GetTimeStamp().EndsWith(L" 100:02:05"));
        Call(progress, L"OnCancel");
    };
    EXPECT_FALSE(progress.ShowProgressBarDialog(360125, L""));
    user.act = nullptr;
    // A countdown of 0 seconds is complete at once, where a plain division by the total would
    // fail.
    EXPECT_TRUE(progress.ShowProgressBarDialog(0, L""));
    EXPECT_DOUBLE_EQ(progress.GetCurrentProgress(), 1);
    user.closed.clear();
    // Without `act`, the dialog returns at once, before the countdown ends, and this does not
    // count as cancelled.
    EXPECT_TRUE(progress.ShowProgressBarDialog(10, L""));
    display.Run(11000);
    EXPECT_TRUE(user.closed.empty()) << "the dialog was closed before, and another one may be open";

    auto document = std::make_unique<DialogDataContext<ProgressBarDialogDS>>(&context, L"Document");
    // Destroys the source while its own ShowProgressBarDialog is still running, which must then
    // end without using its members.
    user.act = [&](IDataContext&) { document.reset(); };
    EXPECT_FALSE(document->GetSource()->ShowProgressBarDialog(10, L"")) << "the data source was destroyed";
}

TEST_F(DialogTest, RecentFilesShowTheirPathsLiterally) {
    DialogDataContext<FrameWndDataSource> own(&context, L"Menus");
    FrameWndDataSource& menus = *own.GetSource();
    // An empty list still has one entry, which says so, and clearing it is disabled.
    EXPECT_EQ(Read<int>(menus, L"EnableRecentFileListClear"), 0);
    EXPECT_STREQ(Read<WXmlNode>(menus, L"RecentFilesList").GetNode(L"itemData/@text").GetValue(),
                 L"No recent files");

    // Ten paths from /a&b/0 to /a&b/9, followed by one that is too long for the menu.
    for (int i = 0; i < 10; ++i) manager.recentFiles.files.push_back(Str::Format(L"/a&b/%d", i));
    manager.recentFiles.files.push_back(L"/" + std::wstring(200, L'm') + L"/name");
    menus.InvalidateRecentFiles();
    const WXmlNodeList items = Read<WXmlNode>(menus, L"RecentFilesList").GetNodes(L"itemData");
    ASSERT_EQ(items.Count(), 13u);  // 11 files, a separator and the command that clears the list
    // The ninth file has the last digit key, &9. The & in the path is doubled, as a single one
    // would mark the next letter as a key.
    EXPECT_STREQ(items[8].Attribute(L"@text").GetString(), L"&9 /a&&b/8");
    EXPECT_STREQ(items[9].Attribute(L"@text").GetString(), L"/a&&b/9");
    // The middle of the long path is cut, and the file name stays whole.
    EXPECT_TRUE(std::wstring_view(items[10].Attribute(L"@text").GetString()).ends_with(L"m\u2026/name"));

    Call(menus, L"OnRecentFileListClear");
    EXPECT_EQ(Read<WXmlNode>(menus, L"RecentFilesList").GetNodes(L"itemData").Count(), 1u);
}

TEST_F(DialogTest, ChangesOfWindowsAndRecentFilesAreAnnounced) {
    DialogDataContext<FrameWndDataSource> own(&context, L"Menus");
    FrameWndDataSource& menus = *own.GetSource();
    struct Listener {
        int count = 0;
        void OnChanged() { ++count; }
    } tabs, clear;
    menus.Register(TmsUtils::MakeDelegate<&Listener::OnChanged>(&tabs), L"HasMultipleTabs");
    menus.Register(TmsUtils::MakeDelegate<&Listener::OnChanged>(&clear), L"EnableRecentFileListClear");
    for (const wchar_t* event : {L"NewWindowCreated", L"ActiveViewChange"})
        IAppEventBroadcaster::GetInstance().NotifyListeners(event);
    EXPECT_EQ(tabs.count, 2);
    // The events above may have reached this listener too, so it counts from 0 again.
    clear.count = 0;
    menus.InvalidateRecentFiles();
    EXPECT_EQ(clear.count, 1);
}

TEST_F(DialogTest, PaletteTooltipsPreferTheTooltipToTheText) {
    DialogDataContext<WPaletteGridDS> own(&context, L"Palette");
    WPaletteGridDS& source = *own.GetSource();
    // A tooltip without tags is passed over in favour of the text. In a tagged one, /TH= gives the
    // header and /TT= the description. Without a tooltip, /CT= in the text gives the header, while
    // the description is the whole text.
    const struct {
        const wchar_t *item, *header, *description;
    } cases[] = {{L"<itemData tooltip='plain' text='Red'/>", L"", L"Red"},
                 {L"<itemData tooltip='/TH=Head/TT=Body' text='Red/CT=Caption'/>", L"Head", L"Body"},
                 {L"<itemData text='Red/CT=Caption'/>", L"Caption", L"Red/CT=Caption"}};
    EXPECT_STREQ(Read<Str>(source, L"Header"), L"");
    for (const auto& [item, header, description] : cases) {
        WXmlDoc document;
        ASSERT_TRUE(document.LoadFromString(item));
        source.BuildItem(XmlItem(document.GetRootNode()), nullptr);
        EXPECT_STREQ(Read<Str>(source, L"Header"), header);
        // ReplaceSlashes is applied to the expected text, because the source returns the
        // description in that form.
        EXPECT_STREQ(Read<Str>(source, L"Description"), Framework::TextParser::ReplaceSlashes(description));
        EXPECT_FALSE(Read<WCmnUI_ListItem>(source, L"Icon").GetImage()->HasPicture());
    }
}

TEST_F(DialogTest, SystemInformationKeepsAllCharacters) {
    const TestFolder folder;
    const Str driver = folder.Wide("driver.ppd");
    ASSERT_TRUE(TmsKernel::ReplaceFile(driver.AsView(), "x"));
    // The driver file of the first printer exists, that of the second does not.
    TmsKernel::SetPrinters(
        {{L"one", L"Εκτυπωτής", driver.ToStdString(), L"usb"}, {L"two", L"Gone", L"/none", L"usb"}});

    DialogDataContext<WSysInfoDS> own(&context, L"WSysInfoDS");
    WSysInfoDS& info = *own.GetSource();
    info.BuildCategories();
    // Index 2 is Printers, as the list is in the order of the enum, which starts at 0.
    Write(info, L"SystemCategorySelected", Read<WCmnUI_List>(info, L"SystemCategoryList").GetAtIndex(2));
    EXPECT_EQ(Read<WXmlNode>(info, L"SystemInfoHeaders").GetNodes(L"itemData").Count(), 6u);
    for (int i = 0; i < 2; ++i)  // the second time, the printers must not be added again
        EXPECT_EQ(Read<WXmlNode>(info, L"SystemItemsList").GetNodes(L"itemData").Count(), 2u);

    auto& messages = TmsComponent::MessageMgr::ShownTexts();
    messages.clear();
    Call(info, L"SaveInfo");
    const Str path = SystemIO::Path::Combine(GetUserProfileConfigDir(), L"sysinfo.txt");
    const auto report = TmsKernel::ReadFile(path.AsView());
    ASSERT_TRUE(report);
    // The Greek name must survive the conversion to UTF-8. The driver name is the file name
    // without its extension.
    EXPECT_NE(report->find("Εκτυπωτής\tdriver\t"), std::string::npos);
    // The printer without a driver file is absent from the report, although the table has two
    // rows.
    EXPECT_EQ(report->find("Gone"), std::string::npos);
    // The three line breaks are the end of the last system line and the two that GetReport adds
    // after each category.
    EXPECT_LT(report->find("System\n"), report->find("\n\n\nDisplay\n"));
    const CRect screen = IDisplay::Get().GetMonitors().front().bounds;
    for (const std::string& line : {"Horizontal resolution\t" + std::to_string(screen.Width()) + " pixels",
                                    std::string("\ntest_datasources\t"), std::string("\nlibc.so.6\t6\t")})
        EXPECT_NE(report->find(line), std::string::npos) << line;
    // A library of the program must be listed before the heading of the system libraries, so in an
    // earlier category.
    EXPECT_LT(report->find("\nlibtmsplatform.so\t"), report->find("\nSystem libraries\n"));

    ASSERT_TRUE(DeleteFileW(path));
    // A folder with the report's name makes saving the report fail.
    ASSERT_TRUE(TmsKernel::CreateFolders(path.AsView()));
    Call(info, L"SaveInfo");
    ASSERT_EQ(messages.size(), 2u);
    const Str shown = TmsPlatform::FromUtf8(TmsKernel::NativePath(path.AsView()));
    EXPECT_STREQ(messages[0], L"The report was saved as " + shown);
    EXPECT_STREQ(messages[1], L"The report could not be saved as " + shown);
    // The printers are set for the whole process, so later tests would see them.
    TmsKernel::SetPrinters({});
}

TEST_F(DialogTest, TheSystemToolIsStartedByItsFullPath) {
    DialogDataContext<WAboutBoxDS> own(&context, L"About");
    EXPECT_TRUE(own.GetSource()->ShowAboutBoxDialog({.title = L"Pictures"}));
    EXPECT_STREQ(Read<Str>(*own.GetSource(), L"DlgTitle"), L"About Pictures");
    EXPECT_EQ(Read<int>(*own.GetSource(), L"IsCopyrightAvailable"), 1);
    for (const wchar_t* lacking :
         {L"IsSplashImageAvailable", L"AreLegalNoticesAvailable", L"IsLicenseAvailable"})
        EXPECT_EQ(Read<int>(*own.GetSource(), lacking), 0) << TmsPlatform::ToUtf8(lacking);

    std::vector<TmsKernel::ShellCall> calls;
    TmsKernel::RecordShellCalls(&calls);
    BYTE keys[256] = {};
    Call(*own.GetSource(), L"OnSystemInfo");
    EXPECT_EQ(user.shown.size(), 2u);
    // The high bit marks a key as pressed. With Ctrl held, the system's tool is started instead of
    // the dialog.
    keys[VK_CONTROL] = 0x80;
    SetKeyboardState(keys);
    Call(*own.GetSource(), L"OnSystemInfo");
    // Releases the key, so that it does not stay pressed for what follows.
    keys[VK_CONTROL] = 0;
    SetKeyboardState(keys);
    TmsKernel::RecordShellCalls(nullptr);
    EXPECT_EQ(user.shown.size(), 2u);
    ASSERT_EQ(calls.size(), 1u);
    // A full path starts with a separator; a bare name would have to be searched for.
    EXPECT_TRUE(TmsKernel::IsSeparator(calls[0].target[0]));
}

TEST(WhatsNew, TheApplicationsVersionHoldsUntilTheUserChangesIt) {
    WAppFrameWrkMgr manager(nullptr);
    WCmnUI_FrameWorkMgrPriv& parts = *manager.GetFrameWorkMgrPriv();
    parts.GetAppUIConfig().GetDoc().LoadFromString(
        LR"(<uiConfig><items><whatsNew sinceVersion="2020"/></items></uiConfig>)");
    parts.GetUserUIConfig().GetDoc().LoadFromString(L"<uiConfig/>");
    IDataSource& source = *manager.GetDataContext()->HasDataSource(L"WWhatsNewDataSource");
    // GetSettings passes over a manager that is still starting, so nothing has been read yet.
    EXPECT_STREQ(Read<Str>(source, L"ShowNewSinceVersion"), L"");
    manager.StartupFinished();
    EXPECT_STREQ(Read<Str>(source, L"ShowNewSinceVersion"), L"2020");

    struct {
        int count = 0;
        void OnHighlight() { ++count; }
    } listener;
    source.Register(TmsUtils::MakeDelegate<&decltype(listener)::OnHighlight>(&listener), L"SpecialHighlight");
    // The second write changes nothing and must not notify, so the count is 1.
    Write<Str>(source, L"ShowNewSinceVersion", L"off");
    Write<Str>(source, L"ShowNewSinceVersion", L"off");
    EXPECT_EQ(listener.count, 1);
    // The change goes to the user's configuration, which had no such element before.
    EXPECT_STREQ(
        parts.GetUserUIConfig().GetDoc().GetRootNode().GetNode(L"items/whatsNew/@sinceVersion").GetValue(),
        L"off");
}

TEST(HelpMenu, AddressesAreNotUsedAsFormatStrings) {
    TmsPref::GenericPrefs store;
    store.StageText(L"/QuickStartGuideURL", L"https://example.com/%s%%20%s%n%s");
    store.StageText(L"/VideoTutorialURL", L"https://example.com/%s/%s");
    CLocalMachinePrefManager::GetInstance().OnInitInstance(store);
    std::vector<TmsKernel::ShellCall> calls;
    TmsKernel::RecordShellCalls(&calls);
    HelpLinks links;
    links.OpenQuickStartGuide();
    links.OpenVideoTutorials();
    links.OpenContentManual();  // opens nothing, because there is no manual
    TmsKernel::RecordShellCalls(nullptr);
    CLocalMachinePrefManager::GetInstance().OnExitInstance();
    ASSERT_EQ(calls.size(), 2u);
    // The first two %s become "en" and "2020", and %% becomes %. The %n and the third %s stay as
    // they are, because nothing is filled in for them.
    EXPECT_EQ(calls[0].target, L"https://example.com/en%202020%n%s");
    // This address takes the same two values in the opposite order.
    EXPECT_EQ(calls[1].target, L"https://example.com/2020/en");
}

TEST_F(DialogTest, TheLauncherListsInstalledApplications) {
    const TestFolder folder;
    ASSERT_TRUE(TmsKernel::ReplaceFile(folder.Wide("paint"), "x"));
    setenv("TMS_MACHINE_DIR", folder.Path("").c_str(), 1);
    setenv("XDG_DATA_HOME", folder.Path("").c_str(), 1);  // where the program's desktop entry is
    std::filesystem::create_directory(folder.Path("applications"));
    ASSERT_TRUE(TmsKernel::ReplaceFile(
        folder.Wide("applications/paint.desktop"),
        "[Desktop Entry]\nExec=" + folder.Path("paint") + " %F\nIcon=" + folder.Path("paint.png") + "\n"));
    HeadlessDisplay::Get().SavePng(folder.Path("paint.png"));
    // The file of the second entry does not exist, so the menu must list only the first.
    ASSERT_TRUE(TmsKernel::ReplaceFile(folder.Wide("launcher.conf"),
                                       "[Software\\Tamso\\AppLauncher]\nTamso Glintrae HDR & 3 = " +
                                           folder.Path("paint") + "\nGone = " + folder.Path("gone")));
    {
        DialogDataContext<FrameWndDataSource> own(&context, L"Menus");
        FrameWndDataSource& menus = *own.GetSource();
        const WXmlNodeList items = Read<WXmlNode>(menus, L"AppLaunchItems").GetNodes(L"itemData");
        ASSERT_EQ(items.Count(), 1u);
        EXPECT_STREQ(items[0].Attribute(L"@text").GetString(), L"Tamso Glintrae HDR && 3");
        EXPECT_EQ(Read<int>(menus, L"IsGlintraeButtonItem"), 1);
        HICON icon = nullptr;
        // The file "paint" holds only an x, so its icon can come only from the picture named in
        // the desktop entry.
        EXPECT_EQ(ExtractIconExW(folder.Wide("paint").c_str(), 0, nullptr, &icon, 1), 1u);
        DestroyIcon(icon);

        std::vector<TmsKernel::ShellCall> calls;
        TmsKernel::RecordShellCalls(&calls);
        Call(menus, L"OnAppLaunchClick");  // nothing is chosen
        Write<WXmlNode>(menus, L"SelectedApp", items[0]);
        // An empty node must not undo the choice: the click after it still starts "paint".
        Write<WXmlNode>(menus, L"SelectedApp", {});
        Call(menus, L"OnAppLaunchClick");
        // The path behind this name does not exist, so it adds no call.
        Write<Str>(menus, L"OnAppLaunchItemClick", L"Gone");
        TmsKernel::RecordShellCalls(nullptr);
        ASSERT_EQ(calls.size(), 1u);
        EXPECT_EQ(calls[0].target, folder.Wide("paint"));
    }
    // Keeps later tests from reading the folder of this one.
    setenv("TMS_MACHINE_DIR", getenv("TMS_PROFILE_DIR"), 1);
    unsetenv("XDG_DATA_HOME");
}
