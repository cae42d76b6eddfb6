/*
 * Tests framed windows on a simulated display: their first place, the place they are reopened at,
 * and how they react to the mouse, to changes of the monitors and to a new DPI. A test changes the
 * monitors or queues an event, calls Run to have it handled, and compares the frame's rectangle in
 * screen pixels. Places pass from one frame to the next through the registry file that FrameTest
 * sets up, under the id given to the constructor. So a frame must go out of scope before the next
 * one with its id can show what was saved.
 */
#include "platform/glazier/frame-chrome.h"
#include "platform/glazier/services.h"
#include "platform/glazier/tests/support.h"
#include "platform/kernel/registry.h"
#include "platform/utils/services.h"
#include "platform/windows/display-link.h"
#include "platform/windows/system.h"
#include "tests/support/folder.h"

using namespace Glazier;

namespace {

// A frame whose content needs 300 by 201 pixels.
class Frame : public CWnd, public WFrameChromeMixin {
public:
    explicit Frame(const wchar_t* id, FrameType type = FrameType::Frame)
        : WFrameChromeMixin(static_cast<CWnd&>(*this), id, type) {
        // This can't be left to the constructor of the base class: `mixins` doesn't exist yet at
        // that point, and the overrides below would not be called.
        mixins.Add(this);
        InitializeFrame();
    }
    // Destroys the window while `mixins` still exists, because WindowProc uses it for the messages
    // that are sent during destruction.
    ~Frame() override { DestroyWindow(); }
    bool Show(CWnd* owner = nullptr) {
        if (!CreateEx(0, AfxRegisterWndClass(0), L"Untitled 1", WS_OVERLAPPEDWINDOW, CRect(), owner, 0))
            return false;
        // ShowWindow returns whether the window was visible before, not whether it succeeded, so
        // its result is dropped. The window is created with an empty rectangle, and the tests
        // check the place that the frame finds for itself.
        return ShowWindow(FrameData().IsMaximized() ? SW_MAXIMIZE : SW_SHOW), true;
    }
    CRect Place() const {
        CRect rect;
        GetWindowRect(&rect);
        return rect;
    }

    std::vector<double> scales;
    MixinList mixins;

protected:
    void InitializeFrameSize(IFrameData& data) override {
        // A size that is already there, such as a saved one, is kept. Otherwise the content's size
        // is scaled and the borders are added: at 96 DPI, 300 by 201 becomes 308 by 232.
        if (data.GetSize().cx > 0) return;
        CRect rect(0, 0, GetFrameMetrics().ScaleH(300), GetFrameMetrics().ScaleV(201));
        AdjustWindowRectUp(rect);
        data.SetSize(rect.Size(), GetFrameMetrics());
    }
    void SetInitialGeometry(const IFrameData&) override {}
    void OnScaleChanged(double scale) override { scales.push_back(scale); }
    void AddHostMixin(IMixin* mixin) override { mixins.Add(mixin); }
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override {
        // The mixins see each message first. CWnd's own handling is passed along as a function, so
        // that they can decide about it.
        return mixins.WindowProc(message, wParam, lParam,
                                 [&] { return CWnd::WindowProc(message, wParam, lParam); });
    }
};

}  // namespace

// Gives each test an empty registry file in a folder of its own, so that no place saved by one
// test is found by another. The destructor detaches the registry before `folder`, a member, is
// destroyed.
class FrameTest : public GlazierTest {
protected:
    FrameTest() {
        TmsKernel::SetRegistryFile(folder.Wide("registry"));
        ApplicationInfo::Settings().registryKey = L"Suite";
    }
    ~FrameTest() override {
        ApplicationInfo::Settings().registryKey = {};
        TmsKernel::SetRegistryFile({});
    }
    void Click(CPoint point) {
        display.Click(point);
        display.Run();
    }
    TestFolder folder;
};

TEST_F(FrameTest, NewFramesOpenInTheMiddleOfTheScreenOrOwner) {
    Frame application(L"Main", FrameType::Application);
    ASSERT_TRUE(application.Show());
    // On the screen of 1920 by 1080, three quarters are 1440 by 810. That leaves (1920 - 1440) / 2
    // = 240 at the left and (1080 - 810) / 2 = 135 at the top.
    EXPECT_EQ(application.Place(), CRect(240, 135, 1680, 945))
        << "three quarters of the screen, in its middle";

    Frame dialog(L"Dialog");
    ASSERT_TRUE(dialog.Show(&application));
    EXPECT_EQ(dialog.Place().Size(), CSize(308, 232));
    EXPECT_EQ(dialog.Place().CenterPoint(), application.Place().CenterPoint());
    CRect client;
    dialog.GetClientRect(&client);
    EXPECT_EQ(client.Size(), CSize(300, 201));
    // AdjustWindowRectEx must calculate the same borders as the frame has.
    CRect plain(0, 0, 300, 201);
    AdjustWindowRectEx(&plain, WS_OVERLAPPEDWINDOW, FALSE, 0);
    EXPECT_EQ(plain.Size(), dialog.Place().Size());
}

TEST_F(FrameTest, FramesReopenWhereTheUserHasLeftThem) {
    const CRect left(50, 60, 450, 360);
    {
        Frame frame(L"Tools");
        ASSERT_TRUE(frame.Show());
        frame.SetGeometry(left.TopLeft(), left.Size());
        frame.DetachPersistentFrameData();
        // DetachPersistentFrameData saves the frame's place. If the frame moves after that, its new place
        // must be saved, too.
        frame.SetGeometry({70, 80}, left.Size());
    }
    {
        Frame frame(L"Tools");
        ASSERT_TRUE(frame.Show());
        // The last place counts, (70, 80) with a size of 400 by 300, and not the one that was
        // saved on detaching.
        EXPECT_EQ(frame.Place(), left + CPoint(20, 20));
        frame.MoveWindow(CRect(30, 80, 470, 380));      // as when the content grows
        display.PutEvent({.type = DisplayEvent::Moved,  // the desktop shows the frame full-screen
                          .surface = TmsWindows::SurfaceId(*TmsWindows::Find(frame.m_hWnd)),
                          .rect = display.GetMonitors().front().bounds,
                          .isUnrequested = true,
                          .isSizeForced = true});
        display.Run();
        EXPECT_EQ(frame.Place(), display.GetMonitors().front().bounds);
    }
    {
        Frame frame(L"Tools");
        ASSERT_TRUE(frame.Show());
        // The frame's own move to (30, 80) was saved, but the full-screen rectangle that the
        // desktop forced on it was not.
        EXPECT_EQ(frame.Place(), CRect(30, 80, 470, 380));
        frame.ShowWindow(SW_MAXIMIZE);
        frame.SendMessage(WM_EXITSIZEMOVE);
    }
    Frame frame(L"Tools");
    // The saved state is read by the constructor, so it is known before there is a window.
    EXPECT_TRUE(frame.FrameData().IsMaximized());
    Frame requested(L"Tools");
    requested.FrameData().SetInitialRect({5, 5, 405, 305});
    ASSERT_TRUE(requested.Show());
    // The frame still opens maximized, because the initial rectangle replaces only the place. It
    // has to be restored before the rectangle can be compared.
    requested.ShowWindow(SW_RESTORE);
    EXPECT_EQ(requested.Place(), CRect(5, 5, 405, 305)) << "a new initial rectangle replaces the saved place";
    // Detaching saves the place once more, so the deletion must come after it. Otherwise the loop
    // below would find the place again.
    requested.DetachPersistentFrameData();
    requested.DeleteSavedPlace();
    requested.DestroyWindow();
    // One id was never saved and the other has been deleted. Both must lead to the default place
    // in the middle of the screen, (960, 540).
    for (const wchar_t* id : {L"Other", L"Tools"}) {
        Frame other(id);
        ASSERT_TRUE(other.Show());
        EXPECT_EQ(other.Place().CenterPoint(), CPoint(960, 540)) << id;
    }
}

// The frame's place is saved after its content has grown, but not after a smaller screen has moved the frame.
TEST_F(FrameTest, SmallerScreenDoesNotChangeTheSavedPlace) {
    const std::vector<DisplayMonitor> monitors = display.GetMonitors();
    const auto open = [&](auto use) {
        Frame frame(L"Tools");
        // Each frame asks for the same initial rectangle. Only a rectangle that differs from the
        // one of the last time replaces the saved place, so the checks below still find `grown` or
        // `moved`.
        frame.FrameData().SetInitialRect({1000, 700, 1400, 1000});
        ASSERT_TRUE(frame.Show());
        use(frame);
    };
    const CRect grown(1000, 700, 1500, 1050), moved(30, 40, 530, 390);
    open([&](Frame& frame) { frame.MoveWindow(grown); });
    for (const bool isMoved : {false, true}) {
        display.SetMonitors({{.bounds = {0, 0, 800, 600}, .workArea = {0, 0, 800, 600}, .primary = true}});
        open([&](Frame& frame) {
            // The saved size of 500 by 350 is kept and the frame is pushed into the small screen:
            // 800 - 500 = 300 and 600 - 350 = 250.
            EXPECT_EQ(frame.Place(), CRect(300, 250, 800, 600));
            if (isMoved) frame.SetGeometry(moved.TopLeft(), moved.Size());
        });
        display.SetMonitors(monitors);
        // In the first round the small screen alone has moved the frame, so the large screen gets
        // `grown` back. In the second round the frame was moved on purpose, and that place is kept
        // on the large screen, too.
        open([&](Frame& frame) { EXPECT_EQ(frame.Place(), isMoved ? moved : grown); });
    }
}

// When a monitor is unplugged, the desktop may move the window before or after the program learns of it, or
// not at all.
TEST_F(FrameTest, FramesReturnToAMonitorThatIsBack) {
    const DisplayMonitor first = display.GetMonitors().front(),
                         second{.bounds = {1920, 0, 3840, 1080}, .workArea = {1920, 0, 3840, 1080}};
    // `place` is on the second monitor only. `whole` fits on the first one, while `inCorner` has
    // just 30 of its 400 pixels there, from 1890 to 1920.
    const CRect place(2000, 100, 2400, 400), whole(40, 40, 440, 340), inCorner(1890, 40, 2290, 340);
    enum { Never, Before, After };
    const struct {
        int desktopMoves;
        CRect desktopRect, found;
    } cases[] = {{Never, {}, {1520, 100, 1920, 400}},
                 {Before, whole, whole},
                 {After, whole, whole},
                 {Before, inCorner, {1520, 40, 1920, 340}},
                 {After, inCorner, {1520, 40, 1920, 340}}};
    for (const auto& [desktopMoves, desktopRect, found] : cases) {
        const auto open = [&](auto use) {
            Frame frame(L"Tools");
            frame.FrameData().SetInitialRect(place);
            ASSERT_TRUE(frame.Show());
            use(frame);
        };
        display.SetMonitors({first, second});
        open([&](Frame& frame) {
            ASSERT_EQ(frame.Place(), place);
            const auto move = [&](const CRect& rect) {
                display.PutEvent({.type = DisplayEvent::Moved,
                                  .surface = TmsWindows::SurfaceId(*TmsWindows::Find(frame.m_hWnd)),
                                  .rect = rect,
                                  .isUnrequested = true});
            };
            // The event is only queued here and is handled by Run below. So the two cases differ
            // in whether the desktop's move is in the queue before or after the change of
            // monitors.
            if (desktopMoves == Before) move(desktopRect);
            display.SetMonitors({first});
            if (desktopMoves == After) move(desktopRect);
            display.Run();
            EXPECT_EQ(frame.Place(), found) << desktopMoves;
        });
        display.SetMonitors({first, second});
        open([&](Frame& frame) {
            // The frame above was closed while it was displaced. Its place on the second monitor
            // must have been saved nevertheless.
            EXPECT_EQ(frame.Place(), place) << desktopMoves;
            display.SetMonitors({first});
            display.Run();
            display.SetMonitors({first, second});
            display.Run();
            EXPECT_EQ(frame.Place(), place) << "the frame returns with its monitor";
        });
    }
}

TEST_F(FrameTest, MaximizedFramesReturnToAMonitorThatIsBack) {
    const CRect left(0, 0, 1920, 1080), right(1920, 0, 3840, 1080);
    const DisplayMonitor first{.bounds = left, .workArea = left}, second{.bounds = right, .workArea = right};
    const auto screens = [&](const std::vector<DisplayMonitor>& monitors) {
        display.SetMonitors(monitors);
        display.Run();
    };
    // In the first round the normal rectangle and the maximized frame are both on the right
    // monitor, which is then unplugged. In the second round the normal rectangle is on the left
    // monitor, but the frame is maximized on the right one, and the left one is unplugged. When
    // both are back, the frame must be on the right, where it was maximized, and not where its
    // normal rectangle is.
    for (const bool isMovedAcross : {false, true}) {
        screens({first, second});
        Frame frame(L"Main", FrameType::Application);
        ASSERT_TRUE(frame.Show());
        frame.SetGeometry({isMovedAcross ? 100 : 2000, 100}, {400, 300});
        frame.ShowWindow(SW_MAXIMIZE);
        frame.MoveWindow(right);  // as by a keyboard shortcut of the desktop
        screens({isMovedAcross ? second : first});
        EXPECT_EQ(frame.Place(), isMovedAcross ? right : left);
        screens({first, second});
        EXPECT_EQ(frame.Place(), right);
        EXPECT_TRUE(frame.IsZoomed());
    }
}

TEST_F(FrameTest, BordersAndCaptionButtonsReactToTheMouse) {
    Frame frame(L"Main", FrameType::Application);
    ASSERT_TRUE(frame.Show());
    frame.SetGeometry({100, 100}, {600, 400});
    const struct {
        CPoint point;
        int hit;
    } cases[] = {{{101, 101}, HTTOPLEFT}, {{300, 101}, HTTOP},       {{698, 498}, HTBOTTOMRIGHT},
                 {{698, 300}, HTRIGHT},   {{101, 300}, HTLEFT},      {{300, 115}, HTCAPTION},
                 {{680, 115}, HTCLOSE},   {{645, 115}, HTMAXBUTTON}, {{610, 115}, HTMINBUTTON},
                 {{300, 300}, HTCLIENT}};
    for (const auto& c : cases)
        EXPECT_EQ(frame.SendMessage(WM_NCHITTEST, 0,
                                    MAKELPARAM(static_cast<UINT>(c.point.x), static_cast<UINT>(c.point.y))),
                  c.hit)
            << c.point.x << "," << c.point.y;

    int options = 0;
    WFontGlyphButton button(
        &frame, [&] { ++options; }, false, Style_CaptionButton, Glyph_Help, 0.7);
    frame.AddFrameButton(&button);
    display.Run();
    // The added button is to the left of the minimize button, which was hit at 610.
    Click({585, 115});
    EXPECT_EQ(options, 1);
    // The pointer still rests on the button after the click. It must leave before the button cools
    // down.
    EXPECT_TRUE(button.ThingIsHot());
    display.MovePointer({300, 300});
    display.Run();
    EXPECT_FALSE(button.ThingIsHot());

    Click({645, 115});
    EXPECT_TRUE(frame.IsZoomed());
    CRect client;
    frame.GetClientRect(&client);
    EXPECT_EQ(client.Width(), frame.Place().Width()) << "no borders at the edge of the screen";
    // The same button now restores the frame. It has moved with the right edge, which is at 1920
    // instead of 700.
    Click({1870, 10});
    EXPECT_FALSE(frame.IsZoomed());
    EXPECT_TRUE(frame.SetSuperMaximized(true));
    // The result tells whether the state has changed, so a repeated call returns false.
    EXPECT_FALSE(frame.SetSuperMaximized(true));
    frame.GetClientRect(&client);
    EXPECT_EQ(client, CRect(0, 0, 1920, 1080));
    EXPECT_TRUE(frame.SetSuperMaximized(false));
    EXPECT_EQ(frame.Place(), CRect(100, 100, 700, 500));

    // A button that is pressed but released elsewhere does nothing.
    display.MovePointer({680, 115});
    display.PressButton();
    display.MovePointer({300, 300});
    display.ReleaseButton();
    display.Run();
    EXPECT_TRUE(frame.GetSafeHwnd());
    display.MovePointer({680, 115});
    display.PressButton();
    display.MovePointer({300, 300});
    // Lets the frame see that the pointer has left before it comes back. The button must stay
    // pressed in the meantime, so that the release on it still closes the frame.
    display.Run();
    display.MovePointer({680, 115});
    display.ReleaseButton();
    display.Run();
    EXPECT_FALSE(frame.GetSafeHwnd()) << "the pointer has returned before the release";
}

TEST_F(FrameTest, FramesScaleWithTheDpiOfTheirMonitor) {
    display.SetMonitors(
        {{.bounds = {0, 0, 1920, 1080}, .workArea = {0, 0, 1920, 1080}, .dpi = 96, .primary = true},
         {.bounds = {1920, 0, 5760, 2160}, .workArea = {1920, 0, 5760, 2160}, .dpi = 192}});
    Frame frame(L"Main", FrameType::Application);
    ASSERT_TRUE(frame.Show());
    frame.SetGeometry({100, 100}, {600, 400});
    // Of the frame's 600 pixels, 120 stay on the first monitor and 480 are on the second, so the
    // second one's DPI applies. The size doubles although the call asks for no change of size, and
    // the top left corner stays where it was put.
    frame.SetWindowPos(nullptr, 1800, 100, 0, 0, SWP_NOSIZE | SWP_NOZORDER);
    // Exactly one call is expected, with 192 / 96 = 2. A second entry would mean that the frame
    // was scaled twice.
    EXPECT_EQ(frame.scales, std::vector<double>{2});
    EXPECT_EQ(frame.Place(), CRect({1800, 100}, CSize(1200, 800)))
        << "the frame may extend across both monitors";
    // Compares addresses: frames of the same DPI share one metrics object.
    EXPECT_EQ(&frame.GetFrameMetrics(), &MetricsForDpi(192));

    frame.ShowWindow(SW_MAXIMIZE);
    std::vector<DisplayMonitor> monitors = display.GetMonitors();
    // The DPI changes while the frame is maximized, so only the hidden restored rectangle can show
    // the effect: 1200 by 800 becomes 600 by 400 again.
    monitors[1].dpi = 96;
    display.SetMonitors(monitors);
    display.Run();
    EXPECT_TRUE(frame.IsZoomed());
    frame.ShowWindow(SW_RESTORE);
    EXPECT_EQ(frame.Place(), CRect({1800, 100}, CSize(600, 400))) << "the restored rectangle is scaled, too";
}

TEST_F(FrameTest, FramesReturnToTheirPlaceAfterALargerScale) {
    const auto scale = [&](int dpi) {
        const CRect screen(0, 0, 1920, 1080);
        display.SetMonitors({{.bounds = screen, .workArea = screen, .dpi = dpi, .primary = true}});
        display.Run();
    };
    Frame frame(L"Tools");
    ASSERT_TRUE(frame.Show());
    frame.SetGeometry({1000, 700}, {400, 300});
    scale(192);
    // The size doubles to 800 by 600. From 700 the frame would reach down to 1300, so it moves up
    // to 1080 - 600 = 480.
    EXPECT_EQ(frame.Place(), CRect(1000, 480, 1800, 1080)) << "the whole frame stays visible";
    scale(96);
    // The way back must not start from the displaced rectangle, or the frame would stay at 480.
    // Its own place is remembered and used again as soon as it fits.
    EXPECT_EQ(frame.Place(), CRect(1000, 700, 1400, 1000));
}

TEST_F(FrameTest, BordersDependOnTheFrameType) {
    const struct {
        FrameType type;
        CRect insets;
    } cases[] = {{FrameType::InPlace, {0, 0, 0, 0}},
                 {FrameType::Docker, {4, 22, 4, 4}},
                 {FrameType::PopupWithClose, {1, 21, 1, 1}},
                 {FrameType::DialUp, {4, 27, 4, 4}}};
    for (const auto& c : cases) {
        CRect rect(100, 100, 200, 200);
        FrameChrome::AdjustWindowRectUp(MetricsOneToOne(), c.type, rect, false);
        EXPECT_EQ(rect, CRect(100 - c.insets.left, 100 - c.insets.top, 200 + c.insets.right,
                              200 + c.insets.bottom));
        // Down must undo Up exactly, or a frame would grow or shrink each time its size is
        // converted.
        FrameChrome::AdjustWindowRectDown(MetricsOneToOne(), c.type, rect, false);
        EXPECT_EQ(rect, CRect(100, 100, 200, 200));
    }
    Frame frame(L"Main", FrameType::Application);
    ASSERT_TRUE(frame.Show());
    // Changes the type of a visible window. The client area must follow at once and fill the whole
    // window, because this type has no borders.
    frame.UpdateFrameType(FrameType::InPlace);
    CRect client;
    frame.GetClientRect(&client);
    EXPECT_EQ(client.Size(), frame.Place().Size());
}

TEST_F(FrameTest, RectanglesAreMovedIntoTheWorkArea) {
    const struct {
        CRect rect, moved, sized;
    } cases[] = {{{10, 10, 110, 110}, {10, 10, 110, 110}, {10, 10, 110, 110}},
                 {{1900, -50, 2000, 50}, {1820, 0, 1920, 100}, {1820, 0, 1920, 100}},
                 {{0, 0, 3000, 100}, {0, 0, 3000, 100}, {0, 0, 1920, 100}}};
    for (const auto& c : cases) {
        CRect moved = c.rect, sized = c.rect;
        EXPECT_EQ(AdjustRectForMultiScreens(moved, false), c.moved != c.rect);
        AdjustSizeableFrameForMultiScreens(sized);
        EXPECT_EQ(moved, c.moved);
        EXPECT_EQ(sized, c.sized);
    }
}
