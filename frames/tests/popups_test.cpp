// Pop-ups at a control, and what closes them.

#include "binding/IDataContext.h"
#include "containers/BasePopupDialogOwner.h"
#include "frames/MFCPopupDialogVisual.h"
#include "frames/tests/framework.h"
#include "platform/kernel/registry.h"
#include "platform/utils/services.h"
#include "tests/support/folder.h"

using Str = TmsStringT<wchar_t>;

namespace {

// These dialogs are loaded by the fixture, which also opens a plain window as the ground below the
// pop-ups. A test opens a pop-up through a launcher, the owner object that answers the pop-up's
// questions, then clicks, presses keys or changes windows, and checks whether the frame is still
// open and where it lies. The counters of the ground window tell whether a closing click was
// swallowed or passed on. Messages are handled only when the test runs the loop, so checks usually
// follow a run.
constexpr const wchar_t* popups =
    LR"xml(
<items><itemData guid="run" type="button" appearance="dialog" userCaption="Run"/></items>
<dialogs>
  <dialog guid="first" popUp="true"><container guid="first-content"><item guidRef="run" dock="top"/></container></dialog>
  <dialog guid="second" popUp="true"><container guid="second-content"><item guidRef="run" dock="top"/></container></dialog>
  <dialog guid="list" popUp="true" resizable="true"><container guid="list-content" maxItemWidth="2000" maxItemHeight="2000"><item guidRef="run" dock="fill"/></container></dialog>
  <dialog guid="tabs" popUp="true"><container guid="tabs-content"><viewHost category="view+tab" tabString="1" dock="top">
    <viewTemplate category="tab" caption="Page"><item guidRef="run" dock="top"/></viewTemplate></viewHost></container></dialog>
  <dialog guid="question"><container guid="question-content"><item guidRef="run" dock="top"/></container></dialog>
  <dialog guid="notes" modeless="true"><container guid="notes-content"><item guidRef="run" dock="top"/></container></dialog>
  <dialog guid="widget" popUpMode="openTypeListBox" anchored="rectangle"><container guid="widget-content"><item guidRef="run" dock="top"/></container></dialog>
</dialogs>)xml";

// The flags are read at the moment the pop-up asks, so a flag for closing may be set after
// opening, while one for the position must be set before.
class Launcher : public WBasePopupDialogOwner {
public:
    bool PopupEatMouseClickOnClose() override { return eatsClicks; }
    bool PopupGetUseDropShadow() override {
        // The owner window disappears in the middle of opening, at a point where the pop-up has
        // already begun to consult its owner.
        if (isDestroyedMeanwhile) ::DestroyWindow(ownerWindow.GetWindow());
        return false;
    }
    bool PopupUseFixedPosition() override { return coversSite; }
    bool eatsClicks = false;
    bool isDestroyedMeanwhile = false;
    bool coversSite = false;
};

// It counts the button messages that reach the window itself, so a click swallowed on behalf of a
// pop-up leaves the counters unchanged.
class Ground : public CWnd {
public:
    int presses = 0, releases = 0;

protected:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override {
        presses += message == WM_LBUTTONDOWN;
        releases += message == WM_LBUTTONUP;
        return CWnd::WindowProc(message, wParam, lParam);
    }
};

class PopupsTest : public FramesTest {
protected:
    PopupsTest() {
        Load(popups);
        // The window has no border, so a point in it is its screen position minus 100 in both
        // directions. Anchors of widgets are given in such coordinates.
        ground.CreateEx(0, AfxRegisterWndClass(0), nullptr, WS_POPUP | WS_VISIBLE, CRect(100, 100, 900, 700),
                        nullptr, 0);
        Run();
    }
    // The caller receives the owner and decides how long it lives; the pop-up may still be open
    // when the owner is deleted. The site is in screen coordinates.
    std::unique_ptr<Launcher> Show(const wchar_t* guid, CRect site, bool coversSite = false,
                                   bool takesFocus = false) {
        auto launcher = std::make_unique<Launcher>();
        launcher->coversSite = coversSite;
        launcher->uiManager = &uiMgr;
        launcher->ownerWindow = Framework::PEHandle(ground.m_hWnd);
        launcher->launchSiteRect = site;
        EXPECT_EQ(uiMgr.ShowPopupDialog(WCmnUI_Guid(guid), launcher.get(), takesFocus, false), guid);
        Run();
        return launcher;
    }
    bool IsOpen(const wchar_t* guid) { return uiMgr.IsFrameOpen(guid, manager.GetDataContext()); }
    CRect Place(const wchar_t* guid) { return RectOf(uiMgr.FindFrame(guid, manager.GetDataContext())); }

    const CRect site{200, 200, 260, 220};
    // The point lies on the ground window but away from the pop-ups, so a click there is a press
    // outside that the ground can count.
    const CPoint elsewhere{800, 650};
    Ground ground;
};

}  // namespace

TEST_F(PopupsTest, APressOutsideClosesAPopup) {
    for (const bool eats : {false, true}) {
        SCOPED_TRACE(eats);
        const auto launcher = Show(L"first", site);
        // The flag is set while the pop-up is open, so it has to be asked for when the press
        // comes, not remembered from the opening.
        launcher->eatsClicks = eats;
        // The site spans 200 to 260 across and 200 to 220 down, so the pop-up starts at 200, 220.
        EXPECT_EQ(Place(L"first").TopLeft(), CPoint(site.left, site.bottom)) << "below its control";
        Click(Place(L"first").TopLeft() + CSize(3, 3));
        EXPECT_TRUE(IsOpen(L"first"));
        // The click inside the pop-up comes first, and the counter is cleared so that only the
        // press outside is judged.
        ground.presses = 0;
        Click(elsewhere);
        EXPECT_FALSE(IsOpen(L"first"));
        EXPECT_EQ(ground.presses, eats ? 0 : 1);
    }
    const auto launcher = Show(L"first", site);
    display.SwitchAway();
    Run();
    EXPECT_FALSE(IsOpen(L"first")) << "another program came to the front";
    display.SwitchBack();

    const auto last = Show(L"first", site);
    std::vector<DisplayMonitor> monitors = display.GetMonitors();
    // Changing the resolution moves controls on the screen, so a pop-up that stayed would no
    // longer lie at its control.
    monitors[0].dpi *= 2;
    display.SetMonitors(monitors);
    Run();
    EXPECT_FALSE(IsOpen(L"first")) << "its control has moved";
    monitors[0].dpi /= 2;
    display.SetMonitors(monitors);
    Run();
}

TEST_F(PopupsTest, AClickOnATabOfAPopupLeavesItOpen) {
    const auto launcher = Show(L"tabs", site, false, true);
    // The pop-up has the focus here, and a click on its own tab must not be taken for a press
    // outside.
    Click(Place(L"tabs").TopLeft() + CSize(20, 16));
    EXPECT_TRUE(IsOpen(L"tabs"));
}

TEST_F(PopupsTest, EscapeClosesAPopupThatHasTheFocus) {
    for (const bool takesFocus : {false, true}) {
        ground.SetFocus();
        const auto launcher = Show(L"first", site, false, takesFocus);
        // A pop-up that does not take the focus leaves it with the ground, so the Escape below
        // goes there and the pop-up stays open.
        EXPECT_EQ(GetFocus() == ground.m_hWnd, !takesFocus);
        display.Key(VK_ESCAPE);
        Run();
        EXPECT_EQ(IsOpen(L"first"), !takesFocus);
        EXPECT_EQ(GetFocus(), ground.m_hWnd);
        // This closes the pop-up that Escape has left open, so that the next round can start
        // without one.
        Click(elsewhere);
    }
}

// The owner of a pop-up may be destroyed before the pop-up closes, for instance together with its document.
TEST_F(PopupsTest, APressOutsideClosesAPopupWithoutOwner) {
    // Deleting the owner leaves the pop-up open. With nobody to ask about the click, the press
    // closes the pop-up and still reaches the ground.
    Show(L"first", site).reset();
    ground.presses = 0;
    Click(elsewhere);
    EXPECT_FALSE(IsOpen(L"first"));
    EXPECT_EQ(ground.presses, 1);
}

TEST_F(PopupsTest, OpeningADialogClosesPopups) {
    auto launcher = Show(L"first", site, false, true);
    uiMgr.ShowDialog(L"notes", manager.GetDataContext());
    Run();
    EXPECT_FALSE(IsOpen(L"first"));

    launcher = Show(L"first", site, false, true);
    // The second dialog is modal, so its call returns only after it has closed. The check must
    // therefore be queued beforehand, and its Escape ends the dialog.
    display.QueueStep([&] {
        Run();
        EXPECT_FALSE(IsOpen(L"first"));
        display.Key(VK_ESCAPE);
    });
    uiMgr.ShowDialog(L"question", manager.GetDataContext());
    Run();
}

TEST_F(PopupsTest, APopupClosesWhenItsControlIsHiddenOrDisabled) {
    Ground control;
    control.CreateEx(0, AfxRegisterWndClass(0), nullptr, WS_CHILD | WS_VISIBLE, CRect(0, 0, 50, 20), &ground,
                     1);
    for (const bool isHidden : {true, false}) {
        const auto launcher = Show(L"first", site, false, true);
        // The owner window is exchanged after opening, and the pop-up must stay open until
        // something happens to the new window.
        launcher->ownerWindow = Framework::PEHandle(control.m_hWnd);
        Run();
        EXPECT_TRUE(IsOpen(L"first"));
        isHidden ? control.ShowWindow(SW_HIDE) : control.EnableWindow(FALSE);
        Run();
        EXPECT_FALSE(IsOpen(L"first")) << (isHidden ? "hidden" : "disabled");
        // The focus must not go to a control that can no longer use it.
        EXPECT_NE(GetFocus(), control.m_hWnd);
        control.ShowWindow(SW_SHOW);
    }
}

TEST_F(PopupsTest, AnItemOpensAsAPopupWithoutADialog) {
    // Without any dialogs, the name can be found only among the items, and the frame made for it
    // gets the suffix _dialog.
    Application().GetRootNode().GetNode(L"dialogs").Prune();
    Launcher launcher;
    launcher.uiManager = &uiMgr;
    launcher.launchSiteRect = site;
    EXPECT_EQ(uiMgr.ShowPopupDialog(L"run", &launcher, false, false), L"run_dialog");
    Run();
    EXPECT_GT(Place(L"run_dialog").Width(), 20);
}

TEST_F(PopupsTest, AControlReceivesTheReleaseOfItsPressAfterItsPopupHasOpened) {
    const auto launcher = Show(L"first", site);
    display.MovePointer(site.CenterPoint());
    display.PressButton();
    Run();
    // The capture directs the release to the ground wherever the pointer is, and the open pop-up
    // must not swallow it.
    ground.SetCapture();
    display.MovePointer(elsewhere);
    display.ReleaseButton();
    Run();
    EXPECT_EQ(ground.releases, 1);
    ReleaseCapture();
}

TEST_F(PopupsTest, AWidgetStaysUntilAPressOutside) {
    uiMgr.ShowPopupWidget(L"widget", &ground, CRect(100, 100, 160, 120), true, false, false,
                          manager.GetDataContext());
    Run();
    CRect place = Place(L"widget");
    // The anchor ends at 120 in the ground window, which starts at 100 on the screen. With a gap
    // of 8 the widget starts at 228.
    EXPECT_EQ(place.top, 100 + 120 + 8) << "below its anchor";
    place.right += 50;
    uiMgr.GetDialog(L"widget", manager.GetDataContext())->GetVisual()->GetWindow()->MoveWindow(place);
    // Several runs give the widget the chance to return to its first size, which it must not do.
    for (int i = 0; i < 3; ++i) Run();
    EXPECT_EQ(Place(L"widget"), place);
    Click(elsewhere);
    EXPECT_FALSE(IsOpen(L"widget"));
    EXPECT_EQ(ground.presses, 0);
}

// The test first creates the widget as a child window, by giving no anchor, and then as a top-level window,
// by giving an anchor. Each time, the widget must move when it is shown again with another anchor.
TEST_F(PopupsTest, WidgetsFollowTheirAnchor) {
    CWnd host;
    host.CreateEx(0, AfxRegisterWndClass(0), nullptr, WS_CHILD | WS_VISIBLE, CRect(50, 50, 400, 400), &ground,
                  1);
    const CRect anchor(110, 110, 160, 120);
    for (const CRect& first : {CRect(), CRect(10, 10, 60, 20)}) {
        uiMgr.ShowPopupWidget(L"widget", &host, first, false, false, false, manager.GetDataContext());
        // The widget is still open, so this call must move it rather than leave it at the first
        // anchor.
        uiMgr.ShowPopupWidget(L"widget", &host, anchor, false, false, false, manager.GetDataContext());
        Run();
        CRect place = anchor;
        // The host starts at 150 on the screen, so the anchor becomes 260 to 310 across and ends
        // at 270, and the widget must start at 278.
        host.ClientToScreen(&place);
        EXPECT_EQ(Place(L"widget").CenterPoint().x, place.CenterPoint().x);
        EXPECT_EQ(Place(L"widget").top, place.bottom + 8);
        // Destroying the widget makes the next round create it anew, this time with an anchor from
        // the start.
        uiMgr.DestroyFrame(L"widget", manager.GetDataContext());
        Run();
    }
}

TEST_F(PopupsTest, WidgetsCloseWhenThePointerStaysAway) {
    uiMgr.ShowPopupWidget(L"widget", &ground, CRect(100, 100, 160, 120), false, false, true,
                          manager.GetDataContext());
    Run();
    CRect place = Place(L"widget");
    // The widget is widened so that its far corner is well away from the anchor. The pointer there
    // is still inside the widget, which must be enough to keep it open.
    place.right += 300;
    uiMgr.GetDialog(L"widget", manager.GetDataContext())->GetVisual()->GetWindow()->MoveWindow(place);
    display.MovePointer(place.BottomRight() - CSize(5, 5));
    Run(5000);
    EXPECT_TRUE(IsOpen(L"widget"));
    display.MovePointer(elsewhere);
    Run(5000);
    EXPECT_FALSE(IsOpen(L"widget"));
}

TEST_F(PopupsTest, APopupMayCoverItsControl) {
    const auto launcher = Show(L"first", site, true);
    EXPECT_EQ(Place(L"first"), site);
}

TEST_F(PopupsTest, AResizablePopupReopensWithItsSize) {
    TestFolder folder;
    TmsKernel::SetRegistryFile(folder.Wide("registry"));
    ApplicationInfo::Settings().registryKey = L"Suite";
    auto launcher = Show(L"list", site);
    const CRect first = Place(L"list");
    display.MovePointer(first.BottomRight() - CSize(2, 2));
    display.PressButton();
    // Sizing with the mouse runs in a loop of its own, so the move and the release are queued
    // before it starts. The pointer goes from 2 inside the corner to 98 and 58 beyond it, which
    // adds 100 to the width and 60 to the height.
    display.QueueStep([&] { display.MovePointer(first.BottomRight() + CSize(98, 58)); });
    display.QueueStep([&] { display.ReleaseButton(); });
    Run();
    Click(elsewhere);
    EXPECT_FALSE(IsOpen(L"list"));
    // The site is 50 further right, so the saved size must be used while the position follows the
    // control and is not restored.
    launcher = Show(L"list", site + CPoint(50, 0));
    EXPECT_EQ(Place(L"list"), CRect(first.TopLeft() + CSize(50, 0), first.Size() + CSize(100, 60)));
    ApplicationInfo::Settings().registryKey = {};
    TmsKernel::SetRegistryFile({});
}

TEST_F(PopupsTest, PopupsAreScaledForTheirMonitor) {
    const std::vector<DisplayMonitor> monitors = display.GetMonitors();
    display.SetMonitors(
        {monitors[0], {.bounds = {1920, 0, 5760, 2160}, .workArea = {1920, 0, 5760, 2160}, .dpi = 192}});
    std::map<Str, CSize> sizes;
    for (const int left : {100, 2500}) {
        ground.MoveWindow(left, 100, 800, 600);
        Run();
        for (const wchar_t* guid : {L"first", L"list", L"widget"}) {
            std::unique_ptr<Launcher> launcher;
            if (guid == Str(L"widget"))
                uiMgr.ShowPopupWidget(guid, &ground, CRect(100, 100, 160, 120), true, false, false,
                                      manager.GetDataContext());
            else
                launcher = Show(guid, CRect(left + 100, 200, left + 160, 220));
            Run();
            // The entry is made on the first monitor and not overwritten later, so on the second,
            // with 192 dpi, the size must be twice the stored one.
            const CSize size = Place(guid).Size(), first = sizes.try_emplace(guid, size).first->second;
            EXPECT_EQ(size, left > 1920 ? first + first : first) << TmsPlatform::ToUtf8(guid);
            uiMgr.DestroyFrame(guid, manager.GetDataContext());
            Run();
        }
    }
    display.SetMonitors(monitors);
}

TEST_F(PopupsTest, ThePopupThatOpenedFirstMayCloseFirst) {
    const auto first = Show(L"first", site);
    const auto second = Show(L"second", CRect(400, 200, 460, 220));
    // The pop-ups end in the order they were opened, not in reverse, and the second must still
    // notice a press outside.
    uiMgr.DestroyFrame(L"first", manager.GetDataContext());
    Run();
    EXPECT_TRUE(IsOpen(L"second"));
    Click(elsewhere);
    EXPECT_FALSE(IsOpen(L"second"));
    ground.presses = 0;
    Click(elsewhere);
    EXPECT_EQ(ground.presses, 1) << "a mouse hook is left";
}

TEST_F(PopupsTest, APopupThatCannotBeShownIsDeleted) {
    Launcher launcher;
    launcher.uiManager = &uiMgr;
    launcher.ownerWindow = Framework::PEHandle(ground.m_hWnd);
    launcher.isDestroyedMeanwhile = true;
    // A failed opening is reported by an empty name, and the half-built frame may remain neither
    // under its name nor in the list of open frames.
    EXPECT_EQ(uiMgr.ShowPopupDialog(L"first", &launcher, false, false), L"");
    EXPECT_FALSE(uiMgr.FindFrame(L"first", manager.GetDataContext()));
    EXPECT_TRUE(uiMgr.GetOpenFrames().empty());
}
