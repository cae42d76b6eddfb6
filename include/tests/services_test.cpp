// Small services of the framework: clipboard, keys, warnings, tabs and pop-ups.

#include "datasources/MessageBoxW.h"
#include "include/EventsAndServices.h"
#include "include/Functions.h"
#include "include/HostServices.h"
#include "include/Views.h"
#include "include/tests/paint.h"
#include "platform/ole.h"

namespace {

// The tabs of three pages, with a context menu.
class Pages : public WUpdateTabBehavior {
public:
    class Menu : public WRPopupMenuBehavior {
    public:
        void FillMenu(CMenu* menu) override {
            menu->CreatePopupMenu();
            // The ID tells which tab was clicked: the second one has the index 1 and gives 101.
            menu->AppendMenu(MF_STRING, static_cast<UINT>(100 + tab), L"Rename");
        }
    };
    class Choose : public WClickTabBehavior {
    public:
        explicit Choose(int& page) : page(page) {}
        int Do() override {
            WClickTabBehavior::Do();
            // The comma expression first stores the tab and then returns 1. page refers to
            // Pages::page, which nOnGetCurTab returns, so the strip learns of the choice from
            // there.
            return page = tab, 1;
        }
        int& page;
    };
    Pages() {
        leftClick = std::make_shared<Choose>(page);
        contextMenu = std::make_shared<Menu>();
    }
    int nOnGetTabCount(int) override { return 3; }
    void OnGetTabText(int index, Str* text, int) override { *text = Str::Format(L"Page %d", index + 1); }
    int nOnGetCurTab(int) override { return page; }

    int page = 0;
};

// Records the commands that reach the program.
class Commands : public CCmdTarget {
public:
    BOOL OnCmdMsg(UINT id, int code, void* extra, AFX_CMDHANDLERINFO* info) override {
        // Requests for the state of a command pass through this method too; only CN_COMMAND means
        // that the command is run.
        if (code == CN_COMMAND) ran.push_back(id);
        return CCmdTarget::OnCmdMsg(id, code, extra, info);
    }
    std::vector<UINT> ran;
};

}  // namespace

TEST_F(HostTest, TheProgramIsNotifiedOfTheClipboardAndReadsModifierKeys) {
    Run([&] {
        EXPECT_EQ(GetAppNameFromXMLConfig(), L"Writer");
        int changes = 0;
        {
            // Calls the function with the pointer to changes for each notification, and listens
            // only until the end of this block.
            const WClipboardListener listener({&changes, [](void* count) { ++*static_cast<int*>(count); }});
            OpenClipboard(nullptr);
            EmptyClipboard();
            // Emptying and filling between one OpenClipboard and its CloseClipboard count as a
            // single change, hence 1. The clipboard takes over the memory, so it is not freed
            // here.
            SetClipboardData(CF_UNICODETEXT, GlobalAlloc(GMEM_MOVEABLE | GMEM_ZEROINIT, 8));
            CloseClipboard();
            display.Run(50);
            EXPECT_EQ(changes, 1);
        }
        // The listener is gone, so this change must leave the count at 1.
        OpenClipboard(nullptr);
        EmptyClipboard();
        CloseClipboard();
        display.Run(50);
        EXPECT_EQ(changes, 1);

        PaintWindow window;
        auto held = Framework::Modifier::None;
        // Reads the modifiers during the press, while Ctrl, Shift and the button are held. After
        // the releases below it would be too late.
        window.onPress = [&] { held = Framework::GetModifiers(); };
        display.MovePointer(CPoint(700, 500));
        for (const int key : {VK_CONTROL, VK_SHIFT}) display.PressKey(key);
        display.PressButton();
        display.Run(50);
        display.ReleaseButton();
        for (const int key : {VK_CONTROL, VK_SHIFT}) display.ReleaseKey(key);
        display.Run(50);
        EXPECT_EQ(static_cast<unsigned>(held), 0x105u);
    });
}

TEST_F(HostTest, TheUserCanDisableAWarning) {
    // Registered before the program starts and unregistered after its end, so the warning is known
    // during both OnInitInstance and OnExitInstance.
    Framework::WarningManager::Register(L"Overwrite", L"", false);
    Run([&] {
        Framework::WarningManager::OnInitInstance();
        EXPECT_TRUE(WarningsIsEnabled(L"Overwrite"));
        // The user ticks "Do not show this again" before each answer. That switches the question off only
        // together with Yes, the default answer.
        for (const int key : {VK_ESCAPE, int{'N'}, int{'Y'}}) {
            // Queued before Show, which waits for the answer. The key is queued from within the
            // step, so it comes after the tick.
            display.QueueStep([&] {
                CRect tick;
                EXPECT_TRUE(WUIDriver().GetItemScreenRect(L"9da43edc-3d0e-04ab-4e25-f6bb51a28ad0",
                                                          L"tmsfrmwk_box_again", tick));
                display.Click(tick.CenterPoint());
                display.QueueStep([&] { display.Key(key); });
            });
            Framework::MessageBoxW::Show(L"Replace it?", nullptr, 3, nullptr, nullptr, L"Overwrite",
                                         Framework::MessageBoxW::Flags_None, nullptr);
            // Escape and N leave the warning on in spite of the tick. Y switches it off and
            // therefore has to be the last answer tried.
            EXPECT_EQ(WarningsIsEnabled(L"Overwrite"), key != 'Y') << key;
        }
        WarningsSetEnabled(L"Overwrite", true);
        EXPECT_TRUE(WarningsIsEnabled(L"Overwrite"));
        Framework::WarningManager::OnExitInstance();
    });
    Framework::WarningManager::Unregister(L"Overwrite");
}

TEST_F(HostTest, PagesHaveTabsWithAMenu) {
    Run([&] {
        Commands commands;
        // commands is a local object, so the target is set back to nullptr before the work ends.
        AfxGetApp()->SetCommandTarget(&commands);
        PaintWindow window;
        WSheetTabWnd strip;
        const auto pages = std::make_shared<Pages>();
        ASSERT_TRUE(strip.Create(WS_CHILD | WS_VISIBLE, CRect(0, 100, 600, 120), &window, 1));
        strip.SetUpdateBehavior(pages);
        strip.UpdateUI();
        display.Run(50);
        ASSERT_EQ(strip.GetItemCount(), 3);
        CRect place;
        strip.GetItemRect(1, &place);
        // GetItemRect gives coordinates within the strip, whereas Click takes a point on the
        // screen.
        strip.ClientToScreen(&place);
        display.Click(place.CenterPoint());
        display.Run(50);
        EXPECT_EQ(pages->page, 1);

        // Both keys are queued before the click that opens the menu. Down selects "Rename", the
        // only entry, and Return runs it, which gives 101 for the tab with index 1.
        display.QueueStep([&] { display.Key(VK_DOWN); });
        display.QueueStep([&] { display.Key(VK_RETURN); });
        display.Click(place.CenterPoint(), 2);
        display.Run(50);
        EXPECT_EQ(commands.ran, std::vector<UINT>{101});
        AfxGetApp()->SetCommandTarget(nullptr);
        strip.DestroyWindow();
    });
}

TEST_F(HostTest, TheProgramClosesPopupsThatItHasOpened) {
    Run([&] {
        // The cast to a reference throws if the manager is of another class, so the test cannot go
        // on with a wrong object.
        auto& windows = dynamic_cast<WUserInterfaceMgr&>(*context->GetUIMgr());
        WBasePopupDialogOwner launcher;
        launcher.uiManager = &windows;
        launcher.launchSiteRect = CRect(500, 400, 560, 420);
        ASSERT_EQ(windows.ShowPopupDialog(L"options", &launcher, false, false), L"options");
        display.Run(50);
        WDialog* const dialog = windows.GetDialog(L"options", context);
        ASSERT_TRUE(dialog);
        std::map<WCmnUI_Guid, _ICmnUI_UIItem*> items;
        dialog->GetControlItemsInDialog(items);
        // The dialog contains "size" and "zoom", but only the spinner "size" counts as a control
        // here; the button "zoom" is not in the map.
        ASSERT_EQ(items.size(), 1u);
        EXPECT_EQ(items.begin()->first, L"size");
        // The dialog was opened with launcher as its owner, and the criteria of the same launcher
        // select what is closed.
        WMFCPopupDialogVisual::CloseAll(launcher.PopupGetCloseUpCriteria());
        display.Run(50);
        EXPECT_FALSE(windows.GetDialog(L"options", context));

        // The returned ID is kept because IsFrameOpen needs it, both while the menu is open and
        // after it has closed.
        const Str menu = windows.ShowFlyoutMenu(L"menu", CPoint(500, 400), context, CRect());
        display.Run(50);
        EXPECT_TRUE(windows.IsFrameOpen(menu, nullptr));
        windows.FlyoutConductor().CloseAll(true);
        display.Run(50);
        EXPECT_FALSE(windows.IsFrameOpen(menu, nullptr));
    });
}
