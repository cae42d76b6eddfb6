// Drop-down buttons and their pop-ups, the margins of buttons, and key events.

#include <gtest/gtest.h>

#include "buttons/ButtonMargins.h"
#include "buttons/DropDownButtonHelper.h"
#include "buttons/DropDownWindowLauncher.h"
#include "buttons/KeyEventByMsg.h"
#include "buttons/PopupDialogOwner.h"
#include "platform/glazier/metrics.h"
#include "platform/tmsctl/drop-down-window.h"

using Framework::LayoutProperties;

namespace {

template <class Helper>
class Parts : public Helper {
public:
    Parts() { this->DDBInitialize(Glazier::MetricsOneToOne(), CRect(0, 0, 40, 24)); }
    void DDBInvalidate(const CRect& rect) override { invalidated = rect; }
    int OnDDBDropDown() override { return ++opened; }
    bool IsHeld() const { return this->stateFlags != 0; }

    CRect invalidated;
    int opened = 0;
};

class Owner : public IPopupDialogOwner {
public:
    explicit Owner(LaunchDirection direction) : direction(direction) {}
    Framework::PEHandle PopupGetOwnerWindow() override { return {}; }
    IDataContext* PopupGetDataContext() override { return nullptr; }
    CRect PopupGetLaunchSiteRect() override { return {100, 100, 150, 120}; }
    LaunchDirection PopupGetLaunchDirection() override { return direction; }

private:
    LaunchDirection direction;
};

// Fails to open `refusals` times, then opens.
class DropDown : public WDropDownWindowHelper {
public:
    static inline int refusals = 0;
    static inline int alive = 0;
    DropDown() { ++alive; }
    ~DropDown() override { --alive; }
    bool CreateDropDown(CWnd* owner, CPoint point) override {
        if (refusals-- > 0) return false;
        return CreateEx(0, AfxRegisterWndClass(0), nullptr, WS_POPUP, CRect(point, CSize(80, 60)), owner, 0);
    }
};

}  // namespace

TEST(DropDownParts, FaceRunsTheCommandAndArrowOpensThePopup) {
    Parts<WCommandDropDownButtonHelper> parts;
    EXPECT_EQ(parts.GetArrowRect(), CRect(24, 0, 40, 24));
    EXPECT_EQ(parts.DDBHitTest({30, 10}), 2u);
    EXPECT_EQ(parts.DDBHitTest({10, 10}), 1u);
    EXPECT_EQ(parts.DDBHitTest({50, 10}), 0u);

    parts.OnDDBLButtonDown(0, {10, 10});
    EXPECT_EQ(parts.opened, 0);
    parts.OnDDBLButtonUp(0, {10, 10});
    parts.OnDDBLButtonDown(0, {30, 10});
    EXPECT_EQ(parts.opened, 1);
    parts.OnDDBLButtonUp(0, {300, 10});
    EXPECT_FALSE(parts.IsHeld()) << "releasing the mouse outside ends the press, too";
    EXPECT_EQ(parts.invalidated, parts.GetArrowRect());
}

TEST(DropDownParts, ButtonMayBeDestroyedWhileOpening) {
    struct DeletesItself : Parts<WSimpleDropDownButtonHelper> {
        int OnDDBDropDown() override {
            delete this;
            return 1;
        }
    };
    EXPECT_EQ((new DeletesItself)->OnDDBLButtonDown(0, {10, 10}), 1);
}

TEST(PopupOwner, AnchorIsACornerOfTheLaunchSite) {
    const CPoint anchors[] = {{100, 120}, {100, 100}, {150, 100}, {150, 120},
                              {150, 120}, {100, 120}, {100, 100}, {150, 100}};
    for (unsigned direction = 0; direction < 8; ++direction)
        EXPECT_EQ(Owner(static_cast<IPopupDialogOwner::LaunchDirection>(direction)).PopupGetAnchorPoint(),
                  anchors[direction])
            << direction;
}

TEST(DropDownLauncher, WindowThatFailsToOpenDoesNotCountAsOpen) {
    CWnd owner;
    ASSERT_TRUE(
        owner.CreateEx(0, AfxRegisterWndClass(0), nullptr, WS_POPUP, CRect(10, 10, 110, 40), nullptr, 0));
    WDropDownWindowLauncher launcher;
    EXPECT_FALSE(launcher.Launch(&owner, nullptr, 1)) << "there is no window factory";
    launcher.SetWindowFactory({&launcher, [](void*) -> CWnd* { return new CWnd; }});
    EXPECT_FALSE(launcher.Launch(&owner, nullptr, 1)) << "a window of another class, which must not leak";
    launcher.SetWindowFactory({&launcher, [](void*) -> CWnd* { return new DropDown; }});

    DropDown::refusals = 1;
    EXPECT_FALSE(launcher.Launch(&owner, nullptr, 1));
    EXPECT_EQ(DropDown::alive, 0);
    EXPECT_TRUE(launcher.Launch(&owner, nullptr, 1));
    CRect rect;
    launcher.GetLaunchedWindow()->GetWindowRect(&rect);
    EXPECT_EQ(rect, CRect(10, 40, 90, 100));

    CWnd* const window = launcher.GetLaunchedWindow();
    window->DestroyWindow();
    EXPECT_EQ(launcher.GetLaunchedWindow(), nullptr);
    delete window;
}

TEST(ButtonMargins, MarginsWidenNormalButtonsOnly) {
    const struct {
        const wchar_t* sizeType;
        CRect margins;
        CSize preferred, minimum;
        CSize newPreferred, newMinimum, newMaximum;
    } cases[] = {
        {L"normal", {2, 3, 2, 3}, {60, 22}, {50, 20}, {64, 22}, {54, 20}, {104, 30}},
        {L"mini", {2, 3, 2, 3}, {60, 22}, {50, 20}, {64, 28}, {54, 26}, {104, 36}},
        {L"normal", {}, {60, 22}, {50, 20}, {60, 22}, {50, 20}, {100, 30}},
        {L"normal", {}, {40, 22}, {50, 20}, {50, 22}, {50, 20}, {100, 30}},
    };
    for (const auto& c : cases) {
        LayoutProperties properties{.preferred = c.preferred, .minimum = c.minimum, .maximum = {100, 30}};
        AddButtonMargins(properties, c.margins, c.sizeType);
        EXPECT_EQ(properties.preferred, c.newPreferred);
        EXPECT_EQ(properties.minimum, c.newMinimum);
        EXPECT_EQ(properties.maximum, c.newMaximum);
    }
}

TEST(KeyEvent, IsReadFromTheMessage) {
    MSG message{.message = WM_KEYDOWN, .wParam = VK_SHIFT, .lParam = 0x40000003};
    const auto press = CreateKeyEventByMsg(&message);
    EXPECT_EQ(press.type, 1);
    EXPECT_EQ(press.modifiers, 0x02000000u);
    EXPECT_EQ(press.repeated, 1);
    EXPECT_EQ(press.count, 3);
    message.message = WM_CHAR;
    const auto other = CreateKeyEventByMsg(&message);
    EXPECT_EQ(other.type, 0);
    EXPECT_EQ(other.count, 1);
}
