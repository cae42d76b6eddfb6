// Drags, menus, message boxes, tooltips, shortcuts and customizing in a program that uses the exported
// headers.

#include "include/DialogDataSources.h"
#include "include/Functions.h"
#include "include/HostServices.h"
#include "include/tests/paint.h"
#include "platform/resources.h"

namespace {

// Records which dialogs for customizing are to be shown.
class RecordingCustomize : public Framework::Internal::ICustomize {
public:
    void ShowExportWorkspaceDialog(IDataContext*) override { log += L"export "; }
    void ShowImportWorkspaceDialog(IDataContext*) override { log += L"import "; }
    void NewWorkspace() override { log += L"new "; }
    // From here on the methods only complete the interface: they do nothing or answer null or
    // false. The object therefore suits only code that opens the dialogs above.
    void GetAppConfigRoot(WXmlNode&) override {}
    void GetUserConfigRoot(WXmlNode&) override {}
    Framework::Internal::IBarDataCollection* GetBarDataCollection() override { return nullptr; }
    WXmlDoc* GetDocumentHandle(WUserUIConfig&) override { return nullptr; }
    _ICmnUI_EventMgr* GetEventMgr() override { return nullptr; }
    ICmnUI_ShortCutKeyMgr* GetShortCutKeyMgr() override { return nullptr; }
    ICmnUI_ModifierKeyMgr* GetModifierKeyMgr() override { return nullptr; }
    WCmnUI_DynamicCategory* FindDynamicCategory(Str) override { return nullptr; }
    void SetCustomizeMode(bool) override {}
    void DragItem(Str) override {}
    void CreateUserBar(Str&) override {}
    void GetIconUri(Str&, Str, Str, Str) override {}
    bool IsReloadRequested() override { return false; }
    void SetReloadRequested(bool) override {}
    bool IsCustomizing() override { return false; }
    void SetCustomizing(bool) override {}

    std::wstring log;
};

}  // namespace

TEST_F(HostTest, DataFromAWindowOfTheProgramIsDroppedOnTheFrame) {
    Run([&] {
        PaintWindow window;
        const CPoint start(700, 500);
        const CPoint red = Place(L"colors").TopLeft() + CSize(9, 9);
        const struct {
            const wchar_t* format;
            DWORD (*drag)(const TmsClip::MimeDataView&, bool);
            DWORD effect;
            const wchar_t* dropped;
        } cases[] = {{L"Color", Framework::DoDragDrop, DROPEFFECT_COPY, L"red"},
                     {L"Color", Framework::DoDragDropCross, DROPEFFECT_COPY, L"red"},
                     {L"Line", Framework::DoDragDrop, DROPEFFECT_NONE, L""}};
        for (const auto& c : cases) {
            // No case expects 99, so a drag that has not taken place is noticed.
            DWORD effect = 99;
            // The drag starts inside WM_LBUTTONDOWN, and the drag function returns only when the
            // drag has ended. The moves and the release are therefore queued before it is called
            // and run while it waits.
            window.onPress = [&] {
                // The first move goes 20 pixels away from the start in both directions, and the
                // other two are on the red swatch. The step copies point because the loop variable
                // is gone when the step runs.
                for (const CPoint point : {start + CSize(20, 20), red, red + CSize(1, 0)})
                    display.QueueStep([&, point] { display.MovePointer(point); });
                display.QueueStep([&] { display.ReleaseButton(); });
                effect = c.drag(TmsClip::MimeDataView({{c.format, {'r', 'e', 'd'}}}), false);
            };
            display.MovePointer(start);
            display.PressButton();
            display.Run(100);
            EXPECT_EQ(effect, c.effect);
            // OnDrop appends to the text, so it is emptied for the next case.
            EXPECT_EQ(std::exchange(PaintOf(context).dropped, L""), c.dropped);
        }
    });
}

TEST_F(HostTest, ANativeMenuIsShownByTheFramework) {
    Run([&] {
        PaintWindow window;
        CMenu menu;
        menu.CreatePopupMenu();
        menu.AppendMenu(MF_STRING, 11, L"&Cut");
        menu.AppendMenu(MF_STRING, 12, L"Copy");
        menu.AppendMenu(MF_SEPARATOR, 0, nullptr);
        menu.AppendMenu(MF_STRING, 13, L"Paste");
        const struct {
            // The position in the menu, counting the separator: 0 is "Cut" and 3 is "Paste".
            int entry;
            UINT flags;
            // Without TPM_RETURNCMD, 1 stands for success. With it, the result is the ID of the
            // chosen command, or 0 if none was chosen.
            int result;
            // The IDs that the window receives as WM_COMMAND. TPM_RETURNCMD alone does not prevent
            // the message; TPM_NONOTIFY does.
            std::vector<int> posted;
        } cases[] = {{0, 0, 1, {11}},
                     {3, TPM_RETURNCMD, 13, {13}},
                     {3, TPM_RETURNCMD | TPM_NONOTIFY, 13, {}},
                     {1, TPM_RETURNCMD, 0, {}}};  // "Copy" is disabled by PaintWindow::OnCmdMsg()
        for (const auto& c : cases) {
            display.QueueStep([&] { display.MovePointer(CPoint(655, 455)); });
            display.QueueStep([&] {
                CRect place;
                EXPECT_TRUE(WUIDriver().GetActiveMenuItemScreenRect(c.entry, place));
                display.Click(place.CenterPoint());
                EXPECT_EQ(
                    Framework::Menu::TrackPopupMenu(menu.m_hMenu, 0, 0, 0, 0, window.m_hWnd, nullptr, false),
                    0)
                    << "only one menu can be open";
            });
            // The click on the disabled entry chooses nothing, so Escape ends the menu and lets
            // TrackPopupMenu return 0.
            if (!c.result) display.QueueStep([&] { display.Key(VK_ESCAPE); });
            EXPECT_EQ(Framework::Menu::TrackPopupMenu(menu.m_hMenu, c.flags, 650, 450, 0, window.m_hWnd,
                                                      nullptr, false),
                      c.result);
            // Lets a posted command reach PaintWindow::WindowProc before commands is compared.
            display.Run(50);
            EXPECT_EQ(std::exchange(window.commands, {}), c.posted);
        }

        CMenu more;
        more.CreatePopupMenu();
        more.AppendMenu(MF_STRING, 21, L"Mirror");
        menu.AppendMenu(MF_STRING, 14, L"");  // has no text, so it is left out
        menu.AppendMenu(MF_POPUP, reinterpret_cast<UINT_PTR>(more.m_hMenu), L"&More");
        window.SetFocus();
        // M opens the submenu by the mnemonic of "&More", and Return picks "Mirror", hence 21. If
        // these keys chose nothing, the two Escapes would close the submenu and the menu. int{'M'}
        // gives the list a single type, as the VK_ constants are of type int.
        for (const int key : {int{'M'}, VK_RETURN, VK_ESCAPE, VK_ESCAPE})
            display.QueueStep([this, key] { display.Key(key); });
        EXPECT_EQ(Framework::Menu::TrackPopupMenu(menu.m_hMenu, TPM_RETURNCMD, 650, 450, 0, window.m_hWnd,
                                                  nullptr, false),
                  21);
        EXPECT_EQ(GetFocus(), window.m_hWnd);
    });
}

TEST_F(HostTest, MessageBoxesAreCenteredOnTheFrameOnAnyMonitor) {
    const std::vector<DisplayMonitor> monitors = display.GetMonitors();
    // The second monitor begins at x = 1920 and has 3840 x 2160 pixels at 192 dpi, twice the usual
    // 96. The tests share the display, so the former monitors are put back at the end.
    display.SetMonitors(
        {monitors[0], {.bounds = {1920, 0, 5760, 2160}, .workArea = {1920, 0, 5760, 2160}, .dpi = 192}});
    Run([&] {
        const HWND frame = context->GetUIMgr()->GetMainFrameHandle().GetWindow();
        // With 100 the frame covers x = 100 to 1300, left of the second monitor; with 2500 it
        // covers 2500 to 3700, on the second monitor.
        for (const int left : {100, 2500}) {
            SetWindowPos(frame, nullptr, left, 100, 1200, 800, SWP_NOZORDER);
            display.Run(100);
            // Runs while Show waits for an answer, when the message box is the active window. The
            // tolerance of 1 allows for halves lost in rounding, and Escape closes the box so that
            // Show returns.
            display.QueueStep([&] {
                CRect box, around;
                GetWindowRect(GetActiveWindow(), &box);
                GetWindowRect(frame, &around);
                EXPECT_NEAR(box.CenterPoint().x, around.CenterPoint().x, 1);
                EXPECT_NEAR(box.CenterPoint().y, around.CenterPoint().y, 1);
                display.Key(VK_ESCAPE);
            });
            Framework::MessageBoxW::Show(L"Save the changes?", L"", 0);
        }
    });
    display.SetMonitors(monitors);
}

TEST_F(HostTest, TheFrameReturnsToItsPlaceOnAnyMonitor) {
    const std::vector<DisplayMonitor> monitors = display.GetMonitors();
    display.SetMonitors(
        {monitors[0], {.bounds = {1920, 0, 5760, 2160}, .workArea = {1920, 0, 5760, 2160}, .dpi = 192}});
    TestFolder folder;
    // Both runs of the program use this file, which carries the place of the frame from the first
    // run to the second.
    TmsKernel::SetRegistryFile(folder.Wide("registry"));
    CRect left;
    for (const bool isFirst : {true, false})
        Run([&] {
            const HWND frame = context->GetUIMgr()->GetMainFrameHandle().GetWindow();
            if (isFirst) SetWindowPos(frame, nullptr, 2500, 100, 500, 300, SWP_NOZORDER);
            display.Run(100);
            CRect now;
            GetWindowRect(frame, &now);
            // In the first run the comparison below holds by itself. The second run does not move
            // the frame, so it must find the place measured here.
            if (isFirst) left = now;
            EXPECT_EQ(now, left);
        });
    EXPECT_GT(left.left, 1920);
    // Undone before folder is destroyed, so that later tests do not use a path in it.
    TmsKernel::SetRegistryFile({});
    display.SetMonitors(monitors);
}

TEST_F(HostTest, NativeWindowsShowTooltipsOfTheFramework) {
    Run([&] {
        TestFolder folder;
        // The temporary stream closes the file at the end of this statement, so the text is
        // complete when AddList reads it. TG=tip in the second text names the dialog "tip" of
        // paintDocument.
        std::ofstream(folder.Path("Tips.xml")) << "<resources><text id='plain'>Plain/TH=Pen</text><text "
                                                  "id='rich'>Rich/TG=tip</text></resources>";
        ASSERT_TRUE(Framework::Resources::AddList(L"Tips", folder.Wide("Tips.xml")));
        PaintWindow window;
        window.tips = {{7, L"plain"}, {8, L"rich"}};
        CWnd pen, color;
        pen.Create(nullptr, L"", WS_CHILD | WS_VISIBLE, CRect(10, 10, 60, 30), &window, 7);
        color.Create(nullptr, L"", WS_CHILD | WS_VISIBLE, CRect(10, 50, 60, 70), &window, 8);
        const auto isTipOpen = [&] { return context->GetUIMgr()->IsFrameOpen(L"tip", context); };
        // The window begins at (600, 400), so on the screen pen covers x = 610 to 660 and y = 410
        // to 430, and color the same x and y = 450 to 470. This point is in pen, (620, 460) is in
        // color, and (790, 590) is in neither.
        display.MovePointer(CPoint(620, 420));
        display.Run(3000);
        EXPECT_TRUE(WToolTipController::Instance().GetTipWindow());
        EXPECT_FALSE(isTipOpen());
        display.MovePointer(CPoint(620, 460));
        display.Run(3000);
        EXPECT_TRUE(isTipOpen()) << "the tooltip is a dialog of the UI document";
        display.MovePointer(CPoint(790, 590));
        display.Run(3000);
        EXPECT_FALSE(isTipOpen());
    });
}

TEST_F(HostTest, ShortcutsWorkInNativeWindowsAndCanBeEdited) {
    Run([&] {
        ICmnUI_ShortCutKeyMgr* const keys = GetFrameworkManager()->GetFrame()->GetShortCutKeyMgr();
        ASSERT_TRUE(keys);
        EXPECT_EQ(Customize().GetShortCutKeyMgr(), keys);
        // Replaces the whole key table of the thread: 0x80 marks Ctrl as pressed, and all other
        // keys count as released.
        const auto holdControl = [](bool hold) {
            BYTE state[256] = {};
            state[VK_CONTROL] = hold ? 0x80 : 0;
            SetKeyboardState(state);
        };
        const auto runs = [&](WPARAM letter, UINT message = WM_KEYDOWN) {
            const MSG key{.message = message, .wParam = letter, .lParam = 1};
            holdControl(true);
            const int used = keys->TranslateKey(CreateKeyEventByMsg(&key), context);
            holdControl(false);
            display.Run(50);
            // The exchange stands first, so saved returns to 0 even if the key was not used. The
            // result is true only if the key was used and OnSave ran exactly once.
            return std::exchange(PaintOf(context).saved, 0) == 1 && used;
        };
        EXPECT_FALSE(runs('S', WM_CHAR));
        EXPECT_TRUE(runs('S'));
        // Shows that Ctrl+B does nothing yet, so that its success further down is due to the added
        // sequence.
        EXPECT_FALSE(runs('B'));

        // Adds a shortcut in the same way as a program's own dialog for shortcuts.
        auto& editor = *GetFrameworkManager()->GetInterface<_ICmnUI_ShortCutKeyMgr>();
        Framework::Internal::IKeySequence* typed = nullptr;
        editor.CreateKeySequence(typed, 1);
        // AddKey is given only the letter. Ctrl is held during the call to become part of the
        // sequence, as the text "Ctrl+B" below confirms.
        holdControl(true);
        EXPECT_TRUE(typed->AddKey('B', 1, true));
        holdControl(false);
        editor.GetTable(keys->GetMainTableID())->AddSequence(*typed, L"save", 1);
        typed->Release();
        Str text;
        keys->GetShortCutKeyText(L"save", text);
        EXPECT_EQ(text, L"Ctrl+B\nCtrl+S") << "the user's own keys come first";
        EXPECT_TRUE(runs('B'));

        keys->EnableShortCutKeys(0, nullptr);
        EXPECT_FALSE(runs('S'));
    });
}

TEST_F(HostTest, TestsCanReplaceTheDialogsForCustomizing) {
    Run([&] {
        RecordingCustomize notes;
        // notes is a local object, so it must be replaced with nullptr before it goes out of
        // scope.
        Framework::Internal::SetCustomizeForTests(&notes);
        CWnd* const frame = GetFrameworkManager()->GetFrameWnd();
        constexpr WPARAM exportWorkspace = 18, importWorkspace = 19;
        // SendMessage returns after the frame has handled the message, so the log can be read
        // without running the display.
        for (const WPARAM code : {exportWorkspace, importWorkspace}) frame->SendMessage(WM_NOTIFYAPP, code);
        EXPECT_EQ(notes.log, L"export import ");
        Framework::Internal::SetCustomizeForTests(nullptr);
        EXPECT_NE(&Customize(), &notes);
    });
}

TEST_F(HostTest, AnItemIsDraggedFromADialogOntoABar) {
    Run([&] {
        Framework::Internal::ICustomize& customize = Customize();
        customize.SetCustomizeMode(true);
        customize.SetCustomizing(true);
        PaintWindow window;
        // DragItem is called within the button press, as in the test that drags data, so the moves
        // and the release are queued before the button is pressed.
        window.onPress = [&] { customize.DragItem(L"zoom"); };
        const CPoint start(700, 500), target = Place(L"save").CenterPoint();
        EXPECT_EQ(WUIDriver().GetNumItemsOnBar(L"bar"), 2);
        for (const CPoint point : {start + CSize(20, 20), target, target + CSize(1, 0)})
            display.QueueStep([&, point] { display.MovePointer(point); });
        display.QueueStep([&] { display.ReleaseButton(); });
        display.MovePointer(start);
        display.PressButton();
        display.Run(100);
        customize.SetCustomizeMode(false);
        customize.SetCustomizing(false);
        EXPECT_EQ(WUIDriver().GetNumItemsOnBar(L"bar"), 3);
        // The bar in paintDocument has two items. The third, "zoom", is recorded in the user's
        // configuration, and ResetBar takes it away again, which leaves 2.
        WXmlNode user;
        customize.GetUserConfigRoot(user);
        EXPECT_TRUE(user.GetNode(L".//item[@guidRef='zoom']").IsValid());
        ASSERT_TRUE(customize.GetBarDataCollection()->ResetBar(L"bar", false));
        display.Run(100);
        EXPECT_EQ(WUIDriver().GetNumItemsOnBar(L"bar"), 2);
    });
}

TEST_F(HostTest, ClassesOfAddedModulesAreFoundByName) {
    static const CRuntimeClass shape{"PaintShape", sizeof(CObject), 1, nullptr, &CObject::classCObject};
    AFX_MODULE_STATE module;
    module.m_classList = {&shape};
    EXPECT_FALSE(CRuntimeClass::FromName("PaintShape"));
    const Framework::CAddRuntimeClassToApplicationModule added(&module);
    ASSERT_TRUE(added.GetLibrary());
    EXPECT_EQ(CRuntimeClass::FromName("PaintShape"), &shape);
    // Deleting the library ends the registration, so the name is unknown again.
    delete added.GetLibrary();
    EXPECT_FALSE(CRuntimeClass::FromName("PaintShape"));
    // The program's own module needs no adding, so no library is created for it.
    EXPECT_FALSE(Framework::CAddRuntimeClassToApplicationModule(AfxGetModuleState()).GetLibrary());
}
