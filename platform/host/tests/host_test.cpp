/*
 * Tests messages, the hand-over of commands between processes, workspaces and printing, without a
 * real screen. A modal dialog blocks its caller, so tests queue their key presses and checks on
 * HeadlessDisplay first, and these run while the dialog is open. The display, the lists of
 * MessageMgr and the message queue are shared by the whole process; tests reset or clear what they
 * depend on. The workspace tests work on real files below a temporary profile folder, and the
 * hand-over tests fork a child as the second program.
 */
#include "platform/host.h"
#include "platform/display.h"
#include "platform/glazier/theme.h"
#include "platform/host/hand-over.h"
#include "platform/host/message-dialog.h"
#include "platform/host/printing.h"
#include "platform/host/workspaces.h"
#include "platform/mfc/application.h"
#include "platform/mfc/file-dialog.h"
#include "platform/windows/desktop.h"
#include "platform/xml.h"
#include "tests/support/folder.h"

#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include <chrono>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <thread>

namespace {

using TmsComponent::MessageDialog;
using TmsComponent::MessageMgr;

TEST(MessagesTest, WithoutAScreenAnswersComeFromTheQueue) {
    MessageMgr::ShownTexts().clear();
    // There is one answer for the first message only. The error and the loop below find the queue
    // empty and get the default button.
    MessageMgr::Answers() = {IDNO};
    testing::internal::CaptureStderr();
    EXPECT_EQ(MessageMgr::ShowConfirmation(0x34, L"Replace\nit?"), IDNO);
    MessageMgr::ShowError(L"Not saved");
    // Each message takes one line, so the line break in the question is expected as a space. The
    // error has only an OK button, which is not named.
    EXPECT_EQ(testing::internal::GetCapturedStderr(), "Replace it? [No]\nNot saved\n");
    const struct {
        unsigned type;
        int answer;
    } defaults[] = {{0x34, IDYES}, {0x134, IDNO},   {0x203, IDCANCEL},
                    {0x304, IDNO}, {0x6, IDCANCEL}, {0xF, IDOK}};
    // 0x134 makes the second button the default, and 0x203 the third. 0x304 asks for a fourth
    // button where there are two, so the last one, No, counts. 0xF is none of the known button
    // sets and falls back to OK.
    for (const auto& [type, answer] : defaults)
        EXPECT_EQ(MessageMgr::ShowConfirmation(type, L"Again?"), answer) << std::hex << type;
    EXPECT_EQ(MessageMgr::ShownTexts().size(), 2 + std::size(defaults));
}

TEST(MessagesTest, KeysCloseTheDialogWithTheirResult) {
    HeadlessDisplay& display = HeadlessDisplay::Get();
    display.Reset();
    const struct {
        unsigned type;
        std::vector<int> keys;
        int answer;
    } cases[] = {{0x34, {VK_RETURN}, IDYES},
                 {0x134, {VK_RETURN}, IDNO},
                 // The user must choose between Yes and No: Escape and Alt+F4 have no effect.
                 {0x24, {VK_ESCAPE, VK_F4, VK_TAB, VK_SPACE}, IDNO},
                 {0x43, {VK_ESCAPE}, IDCANCEL},
                 {0x10, {VK_ESCAPE}, IDOK}};
    for (const auto& [type, keys, answer] : cases) {
        // The steps run inside Ask, after this loop has ended, so they need their own copy of the
        // key.
        for (const int key : keys)
            display.QueueStep(
                [&display, key = key] { key == VK_F4 ? display.Key(key, {VK_MENU}) : display.Key(key); });
        EXPECT_EQ(MessageDialog(L"Some text", L"Program", L"", type, nullptr).Ask(), answer)
            << std::hex << type;
    }
    // If the program ends while the dialog is open, the answer is No.
    display.QueueStep([] { PostQuitMessage(0); });
    EXPECT_EQ(MessageDialog(L"Some text", L"Program", L"", 0x34, nullptr).Ask(), IDNO);
    // The dialog's loop must leave the request to quit for the loop of the program. Removing it
    // here also keeps it from ending a loop in a later test.
    MSG quit;
    EXPECT_TRUE(PeekMessageW(&quit, nullptr, WM_QUIT, WM_QUIT, PM_REMOVE));
    // Saves pictures in both colour schemes for a person to look at, only if the variable names a
    // folder. Nothing is compared.
    if (const char* const folder = std::getenv("TMS_PICTURES")) {
        for (const bool dark : {false, true}) {
            Glazier::Schemes().Select(dark);
            display.QueueStep([&] {
                display.SavePng(std::string(folder) + "/message" + (dark ? "-dark" : "") + ".png");
                display.Key(VK_RETURN);
            });
            MessageDialog(
                L"A toolbar with this name exists already. If you replace it, its items are lost, and the "
                L"commands on them have to be placed anew.",
                L"Program", L"Replace the toolbar?", 0x33, nullptr)
                .Ask();
        }
        // The scheme applies to the whole process, so the light one is restored for later tests.
        Glazier::Schemes().Select(false);
    }
}

TEST(MessagesTest, RepaintingDoesNotMakeTheTextBolder) {
    HeadlessDisplay& display = HeadlessDisplay::Get();
    display.Reset();
    std::vector<SkBitmap> pictures;
    // Takes the picture before it asks for a repaint. The first picture thus shows the original
    // painting and the second the result of one repaint.
    const auto repaint = [&] {
        pictures.push_back(display.GetDesktop());
        RedrawWindow(GetAncestor(GetFocus(), GA_ROOT), nullptr, nullptr, RDW_INVALIDATE);
    };
    display.QueueStep(repaint), display.QueueStep(repaint),
        display.QueueStep([&] { display.Key(VK_RETURN); });
    MessageDialog(L"Some text", L"Program", L"", 0, nullptr).Ask();
    ASSERT_EQ(pictures.size(), 2u);
    // Smoothed edges of letters get darker if they are drawn again over themselves, so any missing
    // erasure changes some bytes.
    EXPECT_EQ(std::memcmp(pictures[0].getPixels(), pictures[1].getPixels(), pictures[0].computeByteSize()),
              0);
}

TEST(MessagesTest, LongTextScrollsSoThatTheButtonsStayVisible) {
    HeadlessDisplay& display = HeadlessDisplay::Get();
    display.Reset();
    std::wstring report;
    // 200 lines are meant to be higher than the screen, so that the dialog has to use its
    // scrollable field.
    for (int i = 0; i < 200; ++i) report += L"This file was not read.\n";
    CRect button;
    std::vector<int> places;
    const std::function<void()> steps[] = {[&] { display.Key(VK_NEXT); }, [&] { display.TurnWheel(-1); },
                                           [&] { display.Key(VK_PRIOR); }, [&] { display.Key(VK_RETURN); }};
    // Each step notes the scroll position before it acts. The four places are therefore the start,
    // then the positions after Page Down, after the wheel and after Page Up.
    for (const auto& step : steps)
        display.QueueStep([&] {
            GetWindowRect(GetFocus(), &button);
            // The focus is on a button, and the text field is expected to be the last of its
            // siblings. Its position changes although it does not have the focus.
            const HWND text = GetWindow(GetWindow(GetFocus(), GW_HWNDFIRST), GW_HWNDLAST);
            places.push_back(GetScrollPos(text, SB_VERT));
            step();
        });
    MessageDialog(report, L"Program", L"Some files are missing", 0x30, nullptr).Ask();
    const CRect work = display.GetMonitors().front().workArea;
    // An empty rectangle would pass the next check, which compares the button with its part inside
    // the work area.
    EXPECT_FALSE(button.IsRectEmpty());
    EXPECT_EQ(button & work, button);
    ASSERT_EQ(places.size(), 4u);
    EXPECT_LT(places[0], places[1]);
    EXPECT_LT(places[1], places[2]);
    EXPECT_GT(places[2], places[3]);
}

TEST(ComponentTest, KnowsItsMainThread) {
    EXPECT_TRUE(TmsComponent::IsOnMainThread());
    // Waiting for the thread makes sure that its check has run before the test ends.
    std::thread([] { EXPECT_FALSE(TmsComponent::IsOnMainThread()); }).join();
}

// Simulates a second start of the program: a child process hands a command to the running program, and exits
// with 0 if the program accepts the command.
class HandOverTest : public testing::Test, public CWinApp {
protected:
    HandOverTest() { HeadlessDisplay::Get().Reset(); }

    // Returns only in the parent. The child leaves with _exit, which skips the exit handlers and
    // buffered output it inherited from the test program.
    static pid_t StartAgain(const wchar_t* name, const wchar_t* command, unsigned patience = 3000) {
        const pid_t process = fork();
        if (process == 0) _exit(HandOver(name, L"desktop").Give(command, patience) ? 0 : 1);
        return process;
    }
    // Waits for the child to end. A child that crashed counts as a command that was not taken.
    static bool WasCommandTaken(pid_t process) {
        int status = 0;
        waitpid(process, &status, 0);
        return WIFEXITED(status) && WEXITSTATUS(status) == 0;
    }
    // Ends the loop of RunUntilCommand as soon as a command arrives. The returned value decides
    // whether the sender sees success.
    BOOL OnDDECommand(const wchar_t* text) override {
        taken = text;
        PostQuitMessage(0);
        return knowsCommand;
    }
    void RunUntilCommand() {
        MSG message;
        while (GetMessageW(&message, nullptr, 0, 0)) DispatchMessageW(&message);
    }

    std::wstring taken;
    bool knowsCommand = true;
};

TEST_F(HandOverTest, RunningProgramTakesTheCommandOfALaterStart) {
    EXPECT_FALSE(HandOver(L"Draw", L"desktop").Give(L"open x"));  // no program is running
    HandOver running(L"Draw", L"desktop");
    running.StartTaking();
    // The umlaut, the bar and the quotation marks must arrive unchanged, as the comparison below
    // shows.
    const pid_t later = StartAgain(L"Draw", L"open /tmp/Größe | \"1\".drawing");
    RunUntilCommand();
    EXPECT_TRUE(WasCommandTaken(later));
    EXPECT_EQ(taken, L"open /tmp/Größe | \"1\".drawing");

    taken.clear();
    // This process handles no messages while it waits for the child, so the child has to give up
    // after its short patience.
    EXPECT_FALSE(WasCommandTaken(StartAgain(L"Draw", L"open x", 100)));  // the running program hangs
    EXPECT_FALSE(WasCommandTaken(StartAgain(L"Write", L"open x")));
    running.StopTaking();
    EXPECT_FALSE(HandOver(L"Draw", L"desktop").Give(L"open x"));
    // The commands that were given up must not be carried out late: taking starts again, the loop
    // runs, and `taken` stays empty.
    running.StartTaking();
    HeadlessDisplay::Get().Run();
    EXPECT_EQ(taken, L"");
}

TEST_F(HandOverTest, UnknownCommandIsReturnedToTheSender) {
    HandOver running(L"Draw", L"desktop");
    running.StartTaking();
    knowsCommand = false;
    const pid_t later = StartAgain(L"Draw", L"print x");
    RunUntilCommand();
    // The command did reach the program, but OnDDECommand returned FALSE, and the sender must
    // learn of that.
    EXPECT_FALSE(WasCommandTaken(later));
    EXPECT_EQ(taken, L"print x");
}

TEST_F(HandOverTest, CommandOfAKilledProcessIsDeleted) {
    const std::string folder = TmsKernel::NativePath(TmsKernel::GetProfileRoot() + L"Commands");
    HandOver running(L"Draw", L"desktop");
    // Imitates the file of a sender that was killed before it could clean up. The file is dated
    // back by an hour, so that StartTaking finds it outdated: it must delete the file and not run
    // the command.
    const std::string file =
        folder + "/Draw-desktop-" + std::to_string(getuid()) + "." + std::to_string(getpid());
    std::ofstream(file) << "\nopen x";
    std::filesystem::last_write_time(file,
                                     std::filesystem::file_time_type::clock::now() - std::chrono::hours(1));
    running.StartTaking();
    EXPECT_EQ(taken, L"");
    EXPECT_FALSE(std::filesystem::exists(file));
}

class WorkspacesTest : public testing::Test {
protected:
    // Must happen before a test creates a WorkspaceManager. `profile` exists already, as members
    // are initialized before the body of the constructor, so each test starts with an empty folder
    // of its own.
    WorkspacesTest() { setenv("TMS_PROFILE_DIR", profile.Path("").c_str(), 1); }

    static TmsUtils::MultiLanguageString Text(const wchar_t* text) {
        TmsUtils::MultiLanguageString texts;
        texts.SetLangString(L"EN", text);
        return texts;
    }
    static std::vector<std::wstring> Names(IWorkspaceManager& manager) {
        std::vector<std::wstring> names;
        for (const WorkspaceFile& file : manager.GetWorkspaceFiles())
            names.push_back(file.name.ToStdString());
        return names;
    }

    TestFolder profile;
};

TEST_F(WorkspacesTest, CreatesSwitchesAndRemembersWorkspaces) {
    using Names_ = std::vector<std::wstring>;
    int switches = 0;
    {
        // This manager ends with the block, so the second one below can know the workspaces and
        // the current one only from the disk.
        WorkspaceManager manager(L"App", {.onSwitched = [&] { ++switches; }});
        EXPECT_EQ(Names(manager), Names_{L"Default"});
        WXmlDoc user;
        EXPECT_FALSE(manager.GetCurrentWorkspaceFile().LoadUIConfigIntoXML(user));
        user.LoadFromString(L"<uiConfig a='1'/>");
        EXPECT_TRUE(manager.GetCurrentWorkspaceFile().SaveUIConfigFromXML(user));

        EXPECT_EQ(manager.CreateWorkspace(L"Mine", L"Default", Text(L"My own"), Text(L"For drawing")), 0);
        // In this order: a name in use, an empty one, a leading underscore, a path separator, the
        // parent folder, and a leading space.
        for (const wchar_t* const refused : {L"Mine", L"", L"_x", L"a/b", L"..", L" x"})
            EXPECT_NE(manager.CreateWorkspace(refused, L"Default", {}, {}), 0) << refused;
        EXPECT_NE(manager.CreateWorkspace(L"Other", L"None", {}, {}), 0);
        EXPECT_NE(manager.SwitchTo(L"None", 1, 1), 0);
        EXPECT_EQ(manager.SwitchTo(L"Mine", 1, 1), 0);
        // The failed switch to "None" must not have called onSwitched.
        EXPECT_EQ(switches, 1);
    }
    WorkspaceManager manager(L"App");
    EXPECT_EQ(manager.GetCurrent(), L"Mine");
    EXPECT_EQ(Names(manager), (Names_{L"Default", L"Mine"}));
    EXPECT_EQ(manager.GetWorkspaceDisplayName(L"Mine"), L"My own");
    EXPECT_EQ(manager.GetDescription(L"Mine"), L"For drawing");
    TmsStringT<wchar_t> name;
    EXPECT_TRUE(manager.GetWorkspaceNameFromDisplayName(L"My own", name));
    EXPECT_EQ(name, L"Mine");
    WXmlDoc user;
    // The configuration was saved in "Default" before "Mine" was created from it.
    EXPECT_TRUE(manager.GetCurrentWorkspaceFile().LoadUIConfigIntoXML(user));  // copied from "Default"

    // In a folder that was copied by hand, the document still contains the name of the original. The name of
    // the folder counts.
    std::filesystem::create_directory(profile.Path("Workspaces/App/Copy"));
    std::filesystem::copy(profile.Path("Workspaces/App/Mine/Mine.tmws"),
                          profile.Path("Workspaces/App/Copy/Copy.tmws"));
    EXPECT_EQ(Names(manager), (Names_{L"Copy", L"Default", L"Mine"}));
    EXPECT_EQ(manager.GetCurrentWorkspaceFile().GetBasedOn(), std::vector<TmsStringT<wchar_t>>{L"Default"});
}

TEST_F(WorkspacesTest, EachProgramMovesItsWorkspacesOutOfTheCommonFolder) {
    // Writes a workspace directly into the common folder, where only the name in applicationInfo
    // tells which program it belongs to.
    const auto write = [&](const char* name, const char* owner) {
        std::filesystem::create_directories(profile.Path("Workspaces/") + name);
        const std::string text = "<workspace format='1'><uiConfig><applicationInfo name='" +
                                 std::string(owner) + "'/></uiConfig></workspace>";
        TmsKernel::ReplaceFile(profile.Wide(std::string("Workspaces/") + name + "/" + name + ".tmws"), text);
    };
    write("Default", "Writer");
    write("Mine", "Painter");
    write("Writer", "Painter");  // this workspace of Painter is named like the program Writer
    write("Painter", "Painter");
    // The common folder has one current workspace for both programs. It belongs to Painter, so
    // Writer must start with "Default".
    TmsKernel::ReplaceFile(profile.Wide("Workspaces/current.txt"), "Mine");
    TmsKernel::ReplaceFile(profile.Wide("Workspaces/Mine/UIConfig.xml"), "stored");
    using Names_ = std::vector<std::wstring>;
    // The first round moves the workspaces; the second must find them in their new places and
    // change nothing.
    for (int start = 0; start < 2; ++start) {
        WorkspaceManager writer(L"Writer"), painter(L"Painter");
        EXPECT_EQ(Names(writer), Names_{L"Default"});
        EXPECT_EQ(writer.GetCurrent(), L"Default");
        EXPECT_EQ(Names(painter), (Names_{L"Mine", L"Painter", L"Writer"}));
        EXPECT_EQ(painter.GetCurrent(), L"Mine");
    }
    // Other files in the folder of a workspace have to move along with it.
    EXPECT_TRUE(std::filesystem::exists(profile.Path("Workspaces/Painter/Mine/UIConfig.xml")));
    EXPECT_FALSE(std::filesystem::exists(profile.Path("Workspaces/Mine")));
}

TEST_F(WorkspacesTest, WorkspaceOfALaterVersionIsNotReplaced) {
    { WorkspaceManager later(L"App"); }
    const std::wstring file = profile.Wide("Workspaces/App/Default/Default.tmws");
    const std::string newer = "<workspace format='2'><uiConfig/></workspace>";
    TmsKernel::ReplaceFile(file, newer);
    // The second start must use "Default 2" again instead of creating yet another workspace.
    for (int start = 0; start < 2; ++start)
        EXPECT_EQ(WorkspaceManager(L"App").GetCurrent(), L"Default 2") << start;
    EXPECT_EQ(TmsKernel::ReadFile(file), newer);
    TmsKernel::ReplaceFile(file, "<workspace format='1'/>");  // a version that this program can read
    // Once the file is readable again, "Default" is preferred to the substitute.
    EXPECT_EQ(WorkspaceManager(L"App").GetCurrent(), L"Default");
}

TEST_F(WorkspacesTest, ExportContainsSettingsAndIcons) {
    WorkspaceManager manager(L"App");
    // The length is given because the text contains null bytes, at which the constructor would
    // otherwise stop: 6 bytes of header and 4 of content.
    const std::string icon("\0\0\1\0\1\0rest", 10);
    TmsKernel::ReplaceFile(profile.Wide("a.ico"), icon);
    TmsKernel::ReplaceFile(profile.Wide("b.ico"), "no icon");
    EXPECT_TRUE(manager.StoreIcon(profile.Wide("b.ico")).IsEmpty());
    const auto id = manager.StoreIcon(profile.Wide("a.ico"));
    ASSERT_FALSE(id.IsEmpty());

    WorkspaceFileExportSettings settings{.applicationName = L"App", .version = L"22", .layout = true};
    settings.toolbars = {{true, L"guid", L"Tools & more"}};
    settings.flyoutBars = {{L"fly", L"menu"}};
    const TmsStringT<wchar_t> exported = profile.Wide("out.tmws");
    ASSERT_EQ(manager.Export(exported, settings), 0);
    // A workspace that is no export has no such settings, which is reported with 1.
    EXPECT_EQ(manager.ReadExportSettings(manager.GetCurrentWorkspaceFile().GetPath(), settings), 1);

    // The export is read from a new, empty workspace, so that the icon found later can only come
    // from the import.
    ASSERT_EQ(manager.CreateWorkspace(L"Empty", L"", {}, {}), 0);
    ASSERT_EQ(manager.SwitchTo(L"Empty", 1, 1), 0);
    WorkspaceFileExportSettings read;
    ASSERT_EQ(manager.ReadExportSettings(exported, read), 0);
    EXPECT_TRUE(read.layout && !read.shortcutKeys);
    ASSERT_EQ(read.toolbars.size(), 1u);
    EXPECT_EQ(read.toolbars[0].caption, L"Tools & more");
    EXPECT_EQ(read.flyoutBars, settings.flyoutBars);

    // The second import must not store the icon twice.
    manager.ImportHostData(WorkspaceFile(exported));
    manager.ImportHostData(WorkspaceFile(exported));
    const auto icons = manager.GetIcons();
    ASSERT_EQ(icons.size(), 1u);
    EXPECT_EQ(icons[0].first, id);
    EXPECT_EQ(TmsKernel::ReadFile(icons[0].second.AsView()), icon);
    EXPECT_EQ(manager.ImportApplicationPart(exported), 1);

    TmsComponent::MessageMgr::ShownTexts().clear();
    // With a damaged document, the icons cannot be stored in the current workspace.
    TmsKernel::ReplaceFile(manager.GetCurrentWorkspaceFile().GetPath().AsView(), "damaged");
    manager.ImportHostData(WorkspaceFile(exported));
    EXPECT_EQ(TmsComponent::MessageMgr::ShownTexts().size(), 1u) << "the user must learn that icons are lost";
}

TEST(PrintingTest, WithoutAScreenPagesAreWrittenToAFile) {
    const TestFolder folder;
    // Without an answer from QueueAnswer, the file dialog is cancelled.
    EXPECT_EQ(PrintJob::Ask(nullptr, L"Drawing"), nullptr);
    CFileDialog::QueueAnswer(folder.Wide("pages"));
    const std::unique_ptr<PrintJob> job = PrintJob::Ask(nullptr, L"Drawing");
    ASSERT_TRUE(job);
    SkBitmap page;
    // The height is less than that of a full page, which a job accepts.
    page.allocN32Pixels(job->GetPageSize().cx, 40);
    page.eraseColor(SK_ColorRED);
    job->Add(page);
    job->Add(page);
    EXPECT_TRUE(job->Finish());

    CFileDialog::QueueAnswer(folder.Wide("incomplete"));
    const std::unique_ptr<PrintJob> incomplete = PrintJob::Ask(nullptr, L"Drawing");
    incomplete->Add(page);
    incomplete->Add(SkBitmap());  // cannot be compressed, like a page that is too large
    // Cleared just before Finish, so that the count below covers only its message.
    TmsComponent::MessageMgr::ShownTexts().clear();
    EXPECT_FALSE(incomplete->Finish());
    EXPECT_EQ(TmsComponent::MessageMgr::ShownTexts().size(), 1u);
    // Nothing may be written if a page is missing, not even the page that succeeded.
    EXPECT_FALSE(std::filesystem::exists(folder.Path("incomplete")));

    std::ifstream file(folder.Path("pages"), std::ios::binary);
    const std::string pdf{std::istreambuf_iterator(file), {}};
    EXPECT_NE(pdf.find("/Count 2"), std::string::npos);
    // Readers of PDF files find the objects by the table of offsets at the end.
    size_t at = std::stoul(pdf.substr(pdf.rfind("startxref") + 9));
    ASSERT_EQ(pdf.substr(at, 5), "xref\n");
    // Skips the entry of object 0, so that `at` points to the entry of object 1.
    at = pdf.find(" f \n", at) + 4;
    // Two pages make 2 + 2 * 3 = 8 objects. Their entries are 20 bytes apart, and the first 10
    // digits must be the place where the object begins.
    for (int number = 1; number <= 8; ++number, at += 20)
        EXPECT_EQ(pdf.find(std::to_string(number) + " 0 obj"), std::stoul(pdf.substr(at, 10)));
}

}  // namespace
