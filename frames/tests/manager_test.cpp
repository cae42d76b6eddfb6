// The user-interface manager: tasks of other threads, the start and end of main frames, and the focus after
// menus.

#include <future>

#include "commandbars/IShortCutKeyMgr.h"
#include "core/AppEventListener.h"
#include "frames/MainFrame.h"
#include "frames/tests/framework.h"
#include "items/UIDriver.h"
#include "platform/windows/desktop-settings.h"

namespace {

// The tests use the manager of the fixture, or a second one where it must be destroyed, and check
// what happens while its message loops run. Tasks come from this thread and from others, but they
// run on this one, so a waiting thread depends on the loop being pumped. Other tests create main
// frames from XML and then close them, hide them or move the focus between their menus and fields.
// The window class here counts a message twice, once when a loop offers it for translation and
// once when it arrives, which tells the two kinds of loop apart.
struct Listener : CWnd {
    int offered = 0, received = 0;
    ~Listener() override { DestroyWindow(); }
    // The comma makes the result FALSE whatever was counted, so the message is still dispatched
    // afterwards.
    BOOL PreTranslateMessage(MSG* message) override { return offered += message->message == WM_USER, FALSE; }
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override {
        received += message == WM_USER;
        return CWnd::WindowProc(message, wParam, lParam);
    }
};

}  // namespace

// Keys that are pressed while the program waits for a thread must not invoke commands.
TEST_F(FramesTest, AWaitForAThreadHandlesTasksAndMessagesButNoShortcuts) {
    Listener window;
    ASSERT_TRUE(window.CreateEx(0, nullptr, nullptr, WS_POPUP, CRect(), nullptr, 0));
    window.PostMessage(WM_USER);
    // The quit message is posted before the wait begins, so the wait meets it and must hand it on
    // to the main loop.
    PostQuitMessage(7);
    bool isAsked = false;
    // The other thread blocks until its task has run here, so the answer can become ready only if
    // the wait below runs tasks as well as messages.
    std::future<bool> answer = std::async(std::launch::async, [&] {
        return uiMgr.InvokeOnUIThread(
            {&isAsked, [](void* asked) { return *static_cast<bool*>(asked) = true; }});
    });
    // A wait of zero seconds only asks for the state. A longer one would block the thread that has
    // to run the task.
    const auto isReady = [](void* future) {
        return static_cast<std::future<bool>*>(future)->wait_for(std::chrono::seconds(0)) ==
               std::future_status::ready;
    };
    EXPECT_TRUE(uiMgr.PumpMessagesUntil({&answer, isReady}));
    EXPECT_TRUE(isAsked && answer.get());
    // The message was delivered but never offered for translation, the stage at which shortcuts
    // would be recognised.
    EXPECT_EQ(window.received, 1);
    EXPECT_EQ(window.offered, 0);

    MSG message;
    EXPECT_FALSE(GetMessageW(&message, nullptr, 0, 0));
    EXPECT_EQ(message.wParam, 7u) << "the main loop still ends";
    // The same message in the normal loop is offered once, which proves that the zero above does
    // not come from a counter that cannot count.
    window.PostMessage(WM_USER);
    display.Run();
    EXPECT_EQ(window.offered, 1);
}

TEST_F(FramesTest, AnyThreadMayQueueTasks) {
    int runs = 0;  // needs no lock: all tasks run on this thread
    const auto kept = uiMgr.QueueUITask([&] { ++runs; });
    std::vector<IUserInterfaceMgr::Task> others;
    // Only the worker thread touches this vector while it runs, and the future is declared after
    // it, so the thread has ended before the vector is destroyed.
    const auto queued = std::async(std::launch::async, [&] {
        for (int i = 0; i < 100; ++i) others.push_back(uiMgr.QueueUITask([&] { ++runs; }));
    });
    // The loop runs in many short turns while the worker is still queueing, so tasks arrive both
    // during a turn and between turns.
    for (int i = 0; i < 100; ++i) display.Run(1);
    queued.wait();
    // Tasks queued after the last short turn run here, which gives 1 from this thread plus 100
    // from the worker.
    Run();
    EXPECT_EQ(runs, 101);
}

// If a task stayed pending, a thread or destructor that waits for it would wait forever.
TEST_F(FramesTest, PendingTasksFailWhenTheirManagerIsDestroyed) {
    bool hasRun = false;
    auto other = std::make_unique<WAppFrameWrkMgr>(nullptr);
    WUserInterfaceMgr& itsMgr = *other->GetFrameWorkMgrPriv()->GetUIMgr();
    const auto before = itsMgr.QueueUITask([&] { hasRun = true; });
    itsMgr.MarkShuttingDown();
    // The get() waits only until the task has been queued, not until it has run, so one task
    // precedes the shutdown mark and one follows it.
    const auto later =
        std::async(std::launch::async, [&] { return itsMgr.QueueUITask([&] { hasRun = true; }); }).get();
    other.reset();
    Run();
    EXPECT_FALSE(hasRun);
    // Either call may throw the expected error. A task that was left pending would instead block
    // in get() and hang the test.
    for (const auto& task : {before, later}) EXPECT_THROW(task->get_future().get(), std::future_error);
}

// The second task closes the dialog that the first one shows.
TEST_F(FramesTest, OtherTasksRunWhileATaskShowsADialog) {
    Load(L"<dialogs><dialog guid='progress'><container/></dialog></dialogs>");
    bool wasStuck = false;
    // Each level queues the next only when it runs, so the check comes three steps later and
    // leaves the closing task time to run. If the dialog is still open then, Escape ends it, and
    // the test fails instead of hanging.
    display.QueueStep([&] {
        display.QueueStep([&] {
            display.QueueStep([&] {
                wasStuck = uiMgr.IsFrameOpen(L"progress", nullptr);
                if (wasStuck) display.Key(VK_ESCAPE);
            });
        });
    });
    // This task does not return while its dialog is open, so the closing task has to run in the
    // loop of the dialog, inside the first task.
    const auto show = uiMgr.QueueUITask([&] { uiMgr.ShowDialog(L"progress", manager.GetDataContext()); });
    const auto close = uiMgr.QueueUITask(
        [&] { uiMgr.CloseDialog(L"progress", IUserInterfaceMgr::CloseAtOnce, manager.GetDataContext()); });
    Run();
    EXPECT_FALSE(wasStuck);
}

TEST_F(FramesTest, AFrameStartsAndEndsWithoutTheDataSourceOfItsEvents) {
    Load(
        L"<frame onStartUp='*Bind(DataSource=Nobody;Path=Run)' "
        L"onShutDown='*Bind(DataSource=Nobody;Path=Run)'/>");
    const WXmlNode node = Application().GetRootNode().GetNode(L"/uiConfig/frame");
    // Both events name a source that does not exist. Neither the start nor the later closing may
    // throw because of it.
    EXPECT_NO_THROW(EXPECT_TRUE(uiMgr.CreateMainFrame(node, manager.GetDataContext(), nullptr, false)));
    EXPECT_NO_THROW(uiMgr.CloseAllFrames());
}

TEST_F(FramesTest, AFrameStartsWithoutItsDataSources) {
    Load(
        LR"xml(<frame caption="*Xpr(Gone.Title)" visible="*Xpr(Gone.Shown)" dataContext="*Xpr(Gone.Context)"><container
        dataContext="*Xpr(Gone.Context)"><container guid="inner"/><container caption="*Xpr(Gone.Title)"/><item/><container guidRef="*Bind(DataSource=Gone;Path=Id)"/></container></frame>)xml");
    WMainFrame* const frame = uiMgr.CreateMainFrame(Application().GetRootNode().GetNode(L"/uiConfig/frame"),
                                                    manager.GetDataContext(), nullptr, false);
    // The frame must show although its visibility, caption and data context cannot be evaluated.
    ASSERT_TRUE(frame && frame->Show());
    Run();
    // This container lies inside one whose data context is missing, and it must still be created.
    EXPECT_TRUE(frame->FindElement(L"inner", false, false)->GetVisual());
}

TEST_F(FramesTest, DesktopSettingsAreReportedOnceForSeveralMainFrames) {
    struct SettingsListener : AppEventListener {
        // The listener is active exactly as long as the object lives, so the destructor has to
        // undo this call.
        SettingsListener() { ActivateAppEventListeners(); }
        ~SettingsListener() override { DeactivateAppEventListeners(); }
        void InitEventMap() override {
            if (BeginEventMap()) Listen<&SettingsListener::OnSettings>(L"SystemSettingsChange", this);
        }
        void OnSettings() { ++changes; }
        int changes = 0;
    } listener;
    Load(L"<frame guid='one'/><frame guid='two'/>");
    std::vector<WMainFrame*> frames;
    for (const WXmlNode& node : Application().GetRootNode().GetNodes(L"/uiConfig/frame")) {
        frames.push_back(uiMgr.CreateMainFrame(node, manager.GetDataContext(), nullptr, false));
        ASSERT_TRUE(frames.back() && frames.back()->Show());
    }
    const TmsDisplay::DesktopSettings former = TmsWindows::GetDesktopSettings();
    TmsDisplay::DesktopSettings settings = former;
    // The expected total rises by one per change, not by one per frame: 1 after the first round
    // and 2 after the second. The first frame is hidden after the first round, so the second shows
    // that the report does not need it to be visible.
    for (int changes : {1, 2}) {
        settings.doubleClickTime += 10;
        TmsWindows::ChangeDesktopSettings(settings);
        EXPECT_EQ(listener.changes, changes);
        frames.front()->Hide();
    }
    frames.front()->Show();  // so that the end of the test also closes this frame
    TmsWindows::ChangeDesktopSettings(former);
}

TEST_F(FramesTest, TheVisibilityOfAFrameCanBeBound) {
    Load(L"<frame visible='*Bind(DataSource=UIMgr;Path=HideToolbars)'/>");
    WMainFrame* const frame = uiMgr.CreateMainFrame(Application().GetRootNode().GetNode(L"/uiConfig/frame"),
                                                    manager.GetDataContext(), nullptr, false);
    ASSERT_TRUE(frame->Show());
    // The binding makes the frame visible while toolbars are hidden, so setting the hidden flag to
    // true shows the frame. Going from false to true and back covers both directions.
    for (const bool isShown : {false, true, false}) {
        uiMgr.SetHidden(IUserInterfaceMgr::HideKind_Toolbars, isShown);
        Run();
        EXPECT_EQ(static_cast<IElement*>(frame)->GetVisual()->GetWindow()->IsWindowVisible(), isShown);
    }
}

TEST_F(FramesTest, ClosingTheProgramTwiceAsksOnce) {
    struct Person {
        bool MayClose(bool) {
            ++asked;
            // The program is asked to close again while the first question is still open. The
            // inner call must refuse at once; if it asked again, the two functions would call each
            // other without end.
            EXPECT_FALSE(uiMgr.QueryClose(true));
            return true;
        }
        WUserInterfaceMgr& uiMgr;
        int asked = 0;
    } person{.uiMgr = uiMgr};
    uiMgr.SetCloseQuery(TmsUtils::MakeDelegate<&Person::MayClose>(&person));
    EXPECT_TRUE(uiMgr.QueryClose(false));
    EXPECT_EQ(person.asked, 1);
    // The delegate points to a local object, so it is removed before that object goes out of
    // scope.
    uiMgr.SetCloseQuery({});
}

TEST_F(FramesTest, WithoutADocumentMenusReturnTheFocusToTheField) {
    Load(
        LR"xml(<items><controlResources><menu locked="0" hidden="0"/><menubar locked="0" hidden="0"/></controlResources>
          <itemData guid="text" type="editBox"/><itemData guid="run" type="button" userCaption="Run"/>
          <itemData guid="tools" type="flyout" userCaption="Tools" flyoutBarRef="menu"/></items>
        <commandBars><commandBarData guid="menu" type="menu" flyout="true"><menu><item guidRef="run"/></menu></commandBarData>
          <commandBarData guid="bar" type="menubar"><menubar><item guidRef="tools"/></menubar></commandBarData></commandBars>
        <shortcutKeyTables><table tableID="keys"><keySequence itemRef="run"><key ctrl="true">VK_F10</key></keySequence></table></shortcutKeyTables>
        <frame><container guid="Framework_MainFrame-layout"><menubar guidRef="bar" dock="top"/><item guidRef="text" dock="top"/>
          <dockHost guid="documents" categories="host+view+document" dock="fill"><viewHost guid="pages" category="view+document" dock="fill"/></dockHost></container></frame>
        <views><viewTemplate guid="page" category="document"><container/></viewTemplate></views>)xml");
    // The shortcut table is loaded before the frame exists, and only the Ctrl+F10 step near the
    // end uses it.
    manager.SetAvailableFeatures(CMNUI_SHORTCUT_KEY_MGR);
    dynamic_cast<_ICmnUI_ShortCutKeyMgr&>(*manager.GetInterface<ICmnUI_ShortCutKeyMgr>()).Load();
    WMainFrame* const frame = uiMgr.CreateMainFrame(Application().GetRootNode().GetNode(L"/uiConfig/frame"),
                                                    manager.GetDataContext(), nullptr, false);
    ASSERT_TRUE(frame->Show());
    Run();
    HWND field = nullptr;
    enum { AtTheStart, AfterADocument, InAField };
    // The field is read anew in each state, because what has the focus may differ at the start,
    // after a document has come and gone, and after a click in the edit box.
    for (const int state : {AtTheStart, AfterADocument, InAField}) {
        if (state == AfterADocument) {
            IDataContext* const context = manager.GetDataContext();
            // The view gets an identifier of its own, which is needed to close exactly this page
            // again.
            const Str page = uiMgr.ShowView(L"page", context, L"", 0, nullptr, WFrameWindow::NoHolder());
            Run();
            uiMgr.HideOrDestroyFrame(page, context);
            Run();
        }
        if (state == InAField) Click(ItemRect(frame->FindElement(L"text", false, false)).CenterPoint());
        field = GetFocus();
        // Return runs the menu item and leaves the menu in one step. Escape needs two: the first
        // closes the menu, the second leaves the menu bar, so the focus must still be away from
        // the field before the second.
        for (const std::vector<int>& keys : {std::vector{VK_RETURN}, std::vector{VK_ESCAPE, VK_ESCAPE}}) {
            CRect menu;
            ASSERT_TRUE(Framework::Internal::WUIDriver().GetItemScreenRect(L"bar", L"tools", menu));
            Click(menu.CenterPoint());
            for (const int key : keys) {
                EXPECT_NE(GetFocus(), field);
                display.Key(key);
                Run();
            }
            EXPECT_EQ(GetFocus(), field) << state;
            Run(1000);
        }
    }
    display.Key(VK_F10, {VK_CONTROL});
    Run();
    EXPECT_EQ(GetFocus(), field) << "a shortcut";
    const auto visitAnotherProgram = [&] {
        display.SwitchAway(), Run();
        display.SwitchBack(), Run();
    };
    // Alt or F10 alone moves the focus to the menu bar. It must come back in both ways of leaving:
    // the same key again, or a visit to another program.
    for (const int key : {VK_MENU, VK_F10})
        for (const bool visits : {false, true}) {
            display.Key(key);
            Run();
            EXPECT_NE(GetFocus(), field);
            visits ? visitAnotherProgram() : display.Key(key);
            Run();
            EXPECT_EQ(GetFocus(), field) << visits;
        }
    // With one Escape the menu is closed but the menu bar still holds the focus, so the visit to
    // another program starts from a different state in each round.
    for (const bool escapes : {false, true}) {
        CRect menu;
        ASSERT_TRUE(Framework::Internal::WUIDriver().GetItemScreenRect(L"bar", L"tools", menu));
        Run(1000);
        Click(menu.CenterPoint());
        if (escapes) display.Key(VK_ESCAPE), Run();
        visitAnotherProgram();
        EXPECT_EQ(GetFocus(), field) << escapes;
    }
}
