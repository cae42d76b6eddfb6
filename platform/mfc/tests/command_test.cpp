/*
 * Tests how a command finds its handler, from a WM_COMMAND message or a menu update through
 * message maps, views and the application, and how a parent hands notifications back to the child
 * they came from. The Routing tests share a window that lists the commands it ran, so that both
 * the choice and the order of handlers can be compared with an expected list. Other targets
 * override OnCmdMsg and need no window. The Reflection tests send messages to the parent and read
 * the child's answer from the result.
 */
#include "platform/comctl/basic.h"
#include "platform/mfc/application.h"
#include "platform/mfc/tests/support.h"

namespace {

constexpr UINT Save = 100, Locked = 101, First = 200, Last = 299, Button = 10001;
constexpr WORD Chosen = 5;  // a notification code of the button

class CommandWnd : public TestWnd {
public:
    std::vector<UINT> ran;
    const AFX_MSGMAP* GetMessageMap() const override {
        // The map is built on the first call and continues in the map of TestWnd. Locked has a
        // command handler as well as an update handler that disables it, so a test can tell a
        // disabled command from an unknown one.
        static const AFX_MSGMAP map(
            TestWnd::GetMessageMap(),
            {OnCommandId<Save, &CommandWnd::OnSave>(), OnCommandId<Locked, &CommandWnd::OnSave>(),
             OnUpdateId<Locked, &CommandWnd::OnUpdateLocked>(),
             OnCommandIds<First, Last, &CommandWnd::OnRange>(),
             OnControl<Chosen, Button, &CommandWnd::OnButton>()});
        return &map;
    }
    void OnSave() { ran.push_back(Save); }
    void OnRange(UINT id) { ran.push_back(id); }
    void OnButton() { ran.push_back(Button); }
    void OnUpdateLocked(CCmdUI* ui) { ui->Enable(FALSE); }
};

struct Command : public CCmdTarget {
    UINT id = 0;
    int ran = 0;
    BOOL OnCmdMsg(UINT asked, int code, void*, AFX_CMDHANDLERINFO* info) override {
        if (asked != id || code != CN_COMMAND) return FALSE;
        // A caller that passes `info` asks whether a handler exists. Such a question must not
        // count as a run.
        if (!info) ++ran;
        return TRUE;
    }
};

// Records whether the command is enabled.
struct ReadUI : CCmdUI {
    // Stays -1 until Enable is called, so that "left alone" differs from "disabled" (0).
    int enabled = -1;
    // The override does not call the base class, so it has to set the flag itself.
    void Enable(BOOL on) override { m_bEnableChanged = TRUE, enabled = on; }
};

}  // namespace

class Routing : public DesktopTest {
protected:
    CommandWnd window;
};

TEST_F(Routing, MenuCommandsRunWithAnyNotificationCode) {
    ASSERT_TRUE(window.CreateTop());
    // The code goes into the high word of wParam, and lParam stays 0 because no control sends the
    // command. First + 5 is 205, which the range 200 to 299 covers. The ids 0 and 77 have no
    // entry, so the result is 0.
    const struct {
        WORD id, code;
        LRESULT handled;
        std::vector<UINT> ran;
    } cases[] = {
        {Save, 0xFFFF, 1, {Save}},
        {Save, 1, 1, {Save}},
        {First + 5, 0, 1, {First + 5}},
        {Locked, 0, 1, {}},  // a disabled command counts as handled
        {0, 0, 0, {}},
        {77, 0, 0, {}},
    };
    for (const auto& c : cases) {
        window.ran.clear();
        EXPECT_EQ(window.SendMessage(WM_COMMAND, MAKEWPARAM(c.id, c.code)), c.handled) << c.id;
        EXPECT_EQ(window.ran, c.ran) << c.id;
    }
}

TEST_F(Routing, DerivedClassHandlesCommandsFirstEvenByARange) {
    // The range 100 to 105 covers Save and Locked. For Save, OnOwn records 1100 and returns TRUE,
    // which ends the search before the map of the base class.
    struct Derived : CommandWnd {
        const AFX_MSGMAP* GetMessageMap() const override {
            static const AFX_MSGMAP map(CommandWnd::GetMessageMap(),
                                        {OnCommandIds<Save, Save + 5, &Derived::OnOwn>()});
            return &map;
        }
        BOOL OnOwn(UINT id) { return ran.push_back(id + 1000), id != Locked; }
    } derived;
    derived.OnCmdMsg(Save, CN_COMMAND, nullptr, nullptr);
    // For `Locked`, the handler of the derived class records `Locked + 1000` and returns FALSE. So OnSave,
    // the handler of the base class, runs, too. OnSave always records `Save`, even for `Locked`.
    derived.OnCmdMsg(Locked, CN_COMMAND, nullptr, nullptr);
    EXPECT_EQ(derived.ran, (std::vector<UINT>{Save + 1000, Locked + 1000, Save}));
}

TEST_F(Routing, HandlersOfControlsDependOnTheNotificationCode) {
    ASSERT_TRUE(window.CreateTop());
    TestWnd button;
    ASSERT_TRUE(button.CreateChild(&window, Button));
    // A window handle in lParam marks the message as coming from a control. Then the code counts:
    // the map has an entry for Button with code 5, but none for BN_CLICKED, which is 0.
    const LPARAM from = reinterpret_cast<LPARAM>(button.m_hWnd);
    window.SendMessage(WM_COMMAND, MAKEWPARAM(Button, BN_CLICKED), from);
    EXPECT_TRUE(window.ran.empty());
    window.SendMessage(WM_COMMAND, MAKEWPARAM(Button, Chosen), from);
    EXPECT_EQ(window.ran, std::vector<UINT>{Button});
}

TEST_F(Routing, HandlersAreFoundWithoutRunningThem) {
    AFX_CMDHANDLERINFO info;
    EXPECT_TRUE(window.OnCmdMsg(Save, CN_COMMAND, nullptr, &info));
    EXPECT_EQ(info.pTarget, &window);
    EXPECT_FALSE(window.OnCmdMsg(77, CN_COMMAND, nullptr, &info));
    EXPECT_TRUE(window.ran.empty());
}

TEST_F(Routing, UpdateDisablesCommandsWithoutAHandler) {
    // Save has a command handler but no update handler: it is enabled, yet DoUpdate returns FALSE.
    // Without any handler, `flag` decides: TRUE disables 77, and FALSE leaves it at -1. Locked is
    // answered by its update handler, hence TRUE and 0.
    const struct {
        UINT id;
        BOOL flag, updated;
        int enabled;
    } cases[] = {
        {Save, TRUE, FALSE, 1}, {77, TRUE, FALSE, 0}, {77, FALSE, FALSE, -1}, {Locked, TRUE, TRUE, 0}};
    for (const auto& c : cases) {
        ReadUI ui;
        ui.m_nID = c.id;
        EXPECT_EQ(ui.DoUpdate(&window, c.flag), c.updated) << c.id;
        EXPECT_EQ(ui.enabled, c.enabled) << c.id;
    }
}

TEST_F(Routing, FramePassesCommandsToItsViewTheApplicationAndTheHost) {
    CWinApp application;
    Command host;
    host.id = 900;
    application.SetCommandTarget(&host);
    struct Frame : CFrameWnd {
        ~Frame() override { DestroyWindow(); }
    } frame;
    ASSERT_TRUE(frame.CreateEx(0, nullptr, L"", WS_OVERLAPPEDWINDOW, CRect(0, 0, 300, 200), nullptr, 0));
    ASSERT_TRUE(window.CreateChild(&frame));
    frame.SetActiveView(&window);
    frame.SendMessage(WM_COMMAND, Save);
    EXPECT_EQ(window.ran, std::vector<UINT>{Save});
    frame.SendMessage(WM_COMMAND, host.id);
    EXPECT_EQ(host.ran, 1);
    // The host is destroyed before the application, because it was declared later. The application
    // must not keep a pointer to it.
    application.SetCommandTarget(nullptr);
}

TEST_F(Routing, MenuUpdateSkipsEntriesThatAHandlerHasAdded) {
    struct Filler : CCmdTarget {
        int asked = 0;
        BOOL OnCmdMsg(UINT id, int code, void* extra, AFX_CMDHANDLERINFO*) override {
            if (code != CN_UPDATE_COMMAND_UI || id != First) return FALSE;
            // Replaces the menu entry by three entries.
            CCmdUI& ui = *static_cast<CCmdUI*>(extra);
            ++asked;
            // On the first call only First exists. Deleting the two missing entries has no effect.
            for (UINT i = 0; i < 3; ++i) ui.m_pMenu->DeleteMenu(First + i, MF_BYCOMMAND);
            for (UINT i = 0; i < 3; ++i)
                ui.m_pMenu->InsertMenu(ui.m_nIndex + i, MF_BYPOSITION, First + i, L"name");
            // The index of the first entry wraps from 0 to the largest UINT, so a plain increment
            // would lead back to entry 0 and ask for First again. The test expects a single
            // question.
            --ui.m_nIndex;
            // Without this flag, the update could treat the command as one without a handler and
            // disable it.
            ui.m_bEnableChanged = TRUE;
            ui.m_nIndexMax = static_cast<UINT>(ui.m_pMenu->GetMenuItemCount());
            return TRUE;
        }
    } filler;
    CMenu menu;
    menu.CreatePopupMenu();
    menu.AppendMenu(MF_STRING, First, L"(none)");
    menu.AppendMenu(MF_SEPARATOR);
    menu.AppendMenu(MF_STRING, Save, L"Save");
    AfxUpdateMenu(&menu, &filler, TRUE);
    EXPECT_EQ(filler.asked, 1);
    ASSERT_EQ(menu.GetMenuItemCount(), 5);
    // The filler returns FALSE for First + 2, so the entry would be gray if the update had asked
    // about it. Save is gray for that very reason.
    EXPECT_FALSE(menu.GetMenuState(First + 2, MF_BYCOMMAND) & MF_GRAYED);
    EXPECT_TRUE(menu.GetMenuState(Save, MF_BYCOMMAND) & MF_GRAYED);
}

class Reflection : public DesktopTest {
protected:
    TestWnd parent;
    void SetUp() override { ASSERT_TRUE(parent.CreateTop()); }
    // Sends a notification to the parent in the name of the child and returns the result that the
    // handler has set.
    LRESULT Notify(CWnd& child, UINT code) {
        NMHDR header{.hwndFrom = child, .idFrom = 1, .code = code};
        return parent.SendMessage(WM_NOTIFY, 1, reinterpret_cast<LPARAM>(&header));
    }
};

namespace {

class Reflecting : public TestWnd {
public:
    BOOL isKeptFromParent = TRUE;
    HBRUSH brush = nullptr;
    const AFX_MSGMAP* GetMessageMap() const override {
        static const AFX_MSGMAP map(TestWnd::GetMessageMap(),
                                    {OnReflected<WM_NOTIFY, NM_CLICK, &Reflecting::OnPlain>(),
                                     OnReflectedEx<WM_NOTIFY, NM_RETURN, &Reflecting::OnExtended>(),
                                     OnReflected<WM_CTLCOLOR, 0, &Reflecting::OnColor>()});
        return &map;
    }
    // The handlers set different results, 8 and 9, so the result tells which of them ran. It is 0
    // if neither did.
    void OnPlain(NMHDR*, LRESULT* result) { *result = 8; }
    BOOL OnExtended(NMHDR*, LRESULT* result) { return *result = 9, isKeptFromParent; }
    HBRUSH OnColor(CDC* dc, UINT) { return dc->SetTextColor(RGB(1, 2, 3)), brush; }
};

}  // namespace

TEST_F(Reflection, ControlHandlesItsNotificationsBeforeItsParent) {
    Reflecting child;
    ASSERT_TRUE(child.CreateChild(&parent));
    EXPECT_EQ(Notify(child, NM_CLICK), 8);
    EXPECT_EQ(Notify(child, NM_RETURN), 9);
    EXPECT_EQ(Notify(child, NM_DBLCLK), 0);

    // If the control returns no brush, the parent decides.
    CDC dc;
    dc.CreateCompatibleDC(nullptr);
    // The parent receives WM_CTLCOLOREDIT, but the child's map lists it as WM_CTLCOLOR.
    const auto ask = [&] {
        return parent.SendMessage(WM_CTLCOLOREDIT, reinterpret_cast<WPARAM>(dc.m_hDC),
                                  reinterpret_cast<LPARAM>(child.m_hWnd));
    };
    child.brush = GetSysColorBrush(COLOR_HOTLIGHT);
    EXPECT_EQ(reinterpret_cast<HBRUSH>(ask()), child.brush);
    EXPECT_EQ(dc.GetTextColor(), RGB(1, 2, 3));
    // With a null brush, OnColor still runs and sets the text color, but its answer no longer
    // counts. The comparison works because the parent's own choice for an edit control is a
    // different brush.
    const HBRUSH own = std::exchange(child.brush, nullptr);
    EXPECT_NE(reinterpret_cast<HBRUSH>(ask()), own);
}

TEST_F(Reflection, ControlMayDeleteItselfInItsHandler) {
    auto* child = new TestWnd;
    ASSERT_TRUE(child->CreateChild(&parent));
    // The lambda is stored in the child, so `delete child` destroys its captures as well. The
    // result must be set before, and nothing captured may be used afterwards.
    child->onChildNotify = [child](UINT, WPARAM, LPARAM, LRESULT& result) {
        result = 5;
        delete child;
        return true;
    };
    EXPECT_EQ(Notify(*child, NM_CLICK), 5);
}
