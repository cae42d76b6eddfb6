// Sliders, grids and the cell combo on the headless display.
#include "platform/display.h"
#include "platform/elements/IPlatformElement.h"
#include "platform/glazier/clicks.h"
#include "platform/tmsctl/cell-combo.h"
#include "platform/tmsctl/slider.h"
#include "tests/support/user.h"

#include <gtest/gtest.h>

#include <cstdlib>

namespace {

using Log = std::vector<std::string>;

// The parent is a pop-up window without a frame, 400 by 300 pixels, with its corner at (100, 100)
// on the screen. So a screen position is a position in the parent plus 100. Click adds this
// itself; calls that go straight to the display must include it.
class PickersTest : public UserTest {
protected:
    PickersTest() {
        display.Reset();
        parent.CreateEx(0, AfxRegisterWndClass(0), L"", WS_POPUP | WS_VISIBLE | WS_CLIPCHILDREN,
                        CRect(100, 100, 500, 400), nullptr, 0);
        parent.SetForegroundWindow();
    }
    ~PickersTest() override {
        parent.DestroyWindow();
        display.Reset();
    }
    void Click(int x, int y) { display.Click({100 + x, 100 + y}), display.Run(); }
    // Without TMS_PICTURES in the environment, returns before it touches the color scheme.
    // Otherwise writes two files, such as slider.png and slider-dark.png, and selects the light
    // scheme again for the checks that follow.
    void SavePictures(const std::string& name) {
        const char* const folder = std::getenv("TMS_PICTURES");
        for (const bool dark : {false, true}) {
            if (!folder) return;
            Glazier::Schemes().Select(dark);
            parent.RedrawWindow(nullptr, nullptr, RDW_INVALIDATE | RDW_ALLCHILDREN | RDW_ERASE);
            display.Run();
            display.SavePng(folder + ("/" + name) + (dark ? "-dark" : "") + ".png");
        }
        Glazier::Schemes().Select(false);
    }

    CWnd parent;
};

TEST_F(PickersTest, ASliderReportsAfterItsNumberHasChanged) {
    struct Slider : WCmnUISliderCtrl {
        void Record(const char* what) {
            // Reads the number field at the moment of the call, so the log shows whether the field
            // already had the new value when the slider reported.
            log.push_back(what + std::to_string(std::lround(GetBuddy()->GetCtrlValue())));
        }
        void SLN_ThumbTrack() override { Record("track "); }
        void SLN_ThumbPosition() override { Record("drop "); }
        void SLN_ChangeValueNotification() override { Record("change "); }
        Log log;
    } slider;
    slider.Create(WS_VISIBLE | WS_TABSTOP | SLS_BASE | SLS_EDITRIGHT, CRect(10, 10, 270, 34), &parent, 1);
    slider.SetIncrementValue(5);
    slider.SetLineSize(5);
    Click(110, 22);
    ASSERT_EQ(slider.log.size(), 3u);
    const double value = slider.GetCtrlValue();
    EXPECT_EQ(std::fmod(value, 5), 0);
    EXPECT_GT(value, 30);
    EXPECT_LT(value, 70);
    slider.log.clear();
    Key(VK_HOME);
    Key(VK_RIGHT);
    EXPECT_EQ(slider.log, (Log{"change 0", "change 5"}));
    slider.log.clear();
    slider.SetRangeMax(97);
    Key(VK_END);
    EXPECT_EQ(slider.log, Log{"change 97"}) << "the maximum can be reached even if it is between two steps";
    slider.SetRangeMax(100);
    slider.log.clear();
    Click(250, 22);
    slider.SelectBuddyContent();
    display.Type(L"42");
    Key(VK_RETURN);
    EXPECT_EQ(slider.log.back(), "change 42");
    slider.log.clear();
    slider.SelectBuddyContent();
    // The log was cleared before this text, so the exact comparison after the Up key also proves
    // that a refused text is not reported.
    display.Type(L"7 or so");  // no number
    Key(VK_RETURN);
    EXPECT_EQ(slider.GetCtrlValue(), 42);
    slider.SelectBuddyContent();
    display.Type(L"50");
    // First the typed 50 is accepted and reported, then the step to 55. A step from the old value
    // 42 would give 47.
    Key(VK_UP);  // the step starts from the typed number
    EXPECT_EQ(slider.log, (Log{"change 50", "change 55"}));
    slider.log.clear();
    display.MovePointer({100 + 30, 100 + 22}), display.PressButton(), display.Run();
    ::ReleaseCapture();  // as if another window had opened
    display.ReleaseButton(), display.Run();
    EXPECT_EQ(slider.log.back(), "change " + std::to_string(std::lround(slider.GetCtrlValue())));
    // The lost capture must end the drag like a release, and the real release after it must add
    // nothing. So the count is the same as for the plain click above.
    EXPECT_EQ(slider.log.size(), 3u);
    display.MovePointer({100 + 30, 100 + 22}), display.PressButton(), display.Run();
    const double held = slider.GetCtrlValue();
    // The slider moves 30 pixels to the right under a resting pointer, which is then left of it.
    // The value must not follow, as the pointer itself has not moved.
    slider.MoveWindow(40, 10, 260, 24);  // as if the new value had changed the layout
    display.Run();
    EXPECT_EQ(slider.GetCtrlValue(), held);
    slider.MoveWindow(10, 10, 260, 24);
    display.ReleaseButton(), display.Run();
    SavePictures("slider");
}

TEST(SliderTransforms, KeepTheirEndsAndOrder) {
    WCmnUICombinedSliderTransformation combined(10);
    WCmnUILogarithmicSliderTransformation logarithmic;
    WCmnUIExponentialSliderTransformation exponential;
    for (WICmnUISliderTransform* const each :
         {static_cast<WICmnUISliderTransform*>(&combined), static_cast<WICmnUISliderTransform*>(&logarithmic),
          static_cast<WICmnUISliderTransform*>(&exponential)}) {
        each->InitTransformation(0, 100, 1);
        EXPECT_NEAR(each->GetMappedValue(0), 0, 1e-9);
        EXPECT_NEAR(each->GetMappedValue(1000), 100, 1e-9);
        // Steps of 50 check that the values rise strictly and that GetLinearValue undoes
        // GetMappedValue.
        for (int position = 50; position <= 1000; position += 50) {
            EXPECT_GT(each->GetMappedValue(position), each->GetMappedValue(position - 50));
            EXPECT_NEAR(each->GetLinearValue(each->GetMappedValue(position)), position, 1e-6);
        }
    }
    // The middle of the track stands for 10, the number given to the constructor. So half of the
    // way covers 0 to 10, and the other half 10 to 100.
    EXPECT_NEAR(combined.GetMappedValue(500), 10, 1e-9);
}

TEST_F(PickersTest, ASpinOpensASliderInAPopUp) {
    class Parent : public CWnd {
    public:
        Log log;

    protected:
        BOOL OnCommand(WPARAM wParam, LPARAM) override {
            // The codes of edit controls start at 0x100, so the limit of 5 keeps them out of the
            // log but lets the SCN_ codes in, such as 1 for SCN_SPINNING and 3 for SCN_CHANGED.
            if (HIWORD(wParam) < 5) log.push_back(std::to_string(HIWORD(wParam)));
            return TRUE;
        }
    } owner;
    owner.CreateEx(0, nullptr, L"", WS_CHILD | WS_VISIBLE, CRect(0, 0, 300, 100), &parent, 0);
    WCmnUIPopUpSliderSpinnerCtrl spin;
    spin.Create(WS_VISIBLE, CRect(10, 10, 110, 34), &owner, 1);
    spin.Initialize(0, 100, 20, nullptr, 17, 1, 0, 0, 1, nullptr);
    spin.SetFocus();
    Key(VK_F4);
    SavePictures("popup-slider");
    // The field covers (110, 110) to (210, 134) on the screen, so these positions are measured
    // from its lower left corner, below which the slider has opened.
    display.MovePointer({110 + 70, 134 + 16}), display.PressButton(), display.Run();
    display.MovePointer({110 + 90, 134 + 16}), display.ReleaseButton(), display.Run();
    // The press and the drag report SCN_SPINNING, the release SCN_CHANGED. Opening the slider with
    // F4 reports neither.
    EXPECT_EQ(owner.log, (Log{"1", "1", "3"}));
    EXPECT_GT(spin.GetCtrlValue(), 50);
    EXPECT_EQ(std::fmod(spin.GetCtrlValue(), 1), 0) << "the value has no more decimal places than the field";
    EXPECT_EQ(::GetFocus(), spin.m_hWnd);
    spin.SetCtrlValue(80);
    display.MovePointer({110 + 111, 134 + 16}), display.PressButton(), display.Run();
    display.ReleaseButton(), display.Run();
    EXPECT_EQ(spin.GetCtrlValue(), 80) << "the press was on the thumb, which had moved to the new value";
    spin.DestroyWindow();
    owner.DestroyWindow();
}

TEST_F(PickersTest, GridSelectsWithModifiers) {
    struct Grid : WMultiSelectGrid {
        // Leaves the last of the five rows, cells 20 to 24, empty.
        bool IsCellValid(int cell) override { return cell >= 0 && cell < 20; }
        void SelectedCellsChanged() override { ++changes; }
        void GPNDblClk() override { ++doubles; }
        bool GPNBeginDrag() override { return ++drags; }
        void GPPaintCell(CDC& dc, int cell, const CRect& rect, Framework::Theme::ARGB color) override {
            dc.FillSolidRect(rect, RGB(cell * 10, 200 - cell * 8, 120));
            WMultiSelectGrid::GPPaintCell(dc, cell, rect, color);
        }
        int changes = 0, doubles = 0, drags = 0;
    } grid;
    // Cells begin every 16 pixels but are 17 wide, as neighbors share a line. Five of them need 5
    // * 16 + 1 = 81 pixels.
    grid.Create(WS_VISIBLE | WS_TABSTOP, CRect(10, 10, 10 + 5 * 16 + 1, 10 + 5 * 16 + 1), &parent, 1);
    grid.multiCell = grid.alwaysActive = 1;
    grid.SetNumberOfCells(25);
    grid.InitializeGridPicker(GPS_GRID | GPS_REPORTDRAGS);
    grid.SetItemsOverlap(1);
    EXPECT_EQ(grid.GetCellRect(6, 1), CRect(16, 16, 33, 33));
    EXPECT_EQ(grid.GetCellRect(6, 0), CRect(17, 17, 32, 32));
    // A position in the grid, divided by 16, gives column and row: (24, 24) is column 1 in row 1,
    // thus cell 1 * 5 + 1 = 6. In the same way, (56, 24) is cell 8.
    Click(10 + 24, 10 + 24);
    EXPECT_EQ(grid.GetSelectedCellIndexes(), std::set{6});
    display.Run(1000);
    display.PutEvent({.type = DisplayEvent::KeyDown, .key = VK_SHIFT});
    Click(10 + 56, 10 + 24);
    display.PutEvent({.type = DisplayEvent::KeyUp, .key = VK_SHIFT});
    EXPECT_EQ(grid.GetSelectedCellIndexes(), (std::set{6, 7, 8}));
    Key(VK_DOWN);
    EXPECT_EQ(grid.GetSelectedCellIndexes(), std::set{13});
    EXPECT_EQ(grid.changes, 3);
    Key(VK_DOWN);
    Key(VK_DOWN);  // does nothing: the cells of the next line are empty
    EXPECT_EQ(grid.GetSelectedCellIndexes(), std::set{18});
    display.PutEvent({.type = DisplayEvent::KeyDown, .key = VK_CONTROL});
    // Cell 3 * 5 + 3 = 18 is the selected one, so the click with Ctrl deselects it.
    Click(10 + 56, 10 + 56);
    EXPECT_EQ(grid.GetSelectedCellIndexes(), std::set<int>());
    Click(10 + 24, 10 + 24);
    EXPECT_EQ(grid.GetSelectedCellIndexes(), std::set{6}) << "without the cell that was deselected";
    display.PutEvent({.type = DisplayEvent::KeyUp, .key = VK_CONTROL});

    // Selected cells are dragged together. A click on one of them selects only that one.
    const auto drag = [&](CPoint from) {
        display.Run(1000);
        display.MovePointer(from), display.PressButton(), display.MovePointer(from + CPoint(30, 0)),
            display.ReleaseButton();
        display.Run(1000);
        return std::exchange(grid.drags, 0);
    };
    display.Run(1000);
    display.PutEvent({.type = DisplayEvent::KeyDown, .key = VK_SHIFT});
    Click(10 + 56, 10 + 24);
    display.PutEvent({.type = DisplayEvent::KeyUp, .key = VK_SHIFT});
    const CPoint corner(110, 110);
    EXPECT_EQ(drag(corner + CPoint(40, 24)), 1);
    EXPECT_EQ(grid.GetSelectedCellIndexes(), (std::set{6, 7, 8}));
    Click(10 + 40, 10 + 24);
    EXPECT_EQ(grid.GetSelectedCellIndexes(), std::set{7});
    // The position (24, 72) is in cell 4 * 5 + 1 = 21, which IsCellValid refuses.
    EXPECT_EQ(drag(corner + CPoint(24, 72)), 0) << "an empty cell";
    display.DoubleClick(corner + CPoint(24, 72));
    display.Run(1000);
    EXPECT_EQ(grid.doubles, 0);
    SavePictures("grid");
}

TEST_F(PickersTest, ACellComboSelectsACellAndThenCloses) {
    struct Combo : WCellComboBox {
        void PaintCell(CDC& dc, int cell, const CRect& rect, int, Framework::Theme::ARGB) override {
            dc.FillSolidRect(rect, RGB(cell * 20, 250 - cell * 18, 160));
        }
        void OnCCBNSelEndOk() override { log.push_back("chosen " + std::to_string(GetCurSel())); }
        // Tells whether the grid was already gone when the call came, which the checks below
        // require.
        void OnCCBNCloseUp() override {
            log.push_back(GetDropDown()->GetGridPicker() ? "still open" : "closed");
        }
        void OnCCBNCellHot(int cell) override { log.push_back("hot " + std::to_string(cell)); }
        void OnCCBNOtherButton() override { log.push_back("other"); }
        Log log;
    } combo;
    combo.Create(WS_VISIBLE | WS_TABSTOP, CRect(10, 10, 90, 34), &parent, 1);
    combo.SetStyle(CCBS_BASE | CCBS_OTHERBUTTON);
    combo.SetOtherButtonText(L"More...");
    combo.SetCellCount(12);
    combo.SetDroppedWidth(4);
    combo.SetDroppedHeight(3);
    combo.SetLogicalCellSize(20, 16);
    combo.SetCurSel(1);
    Click(80, 20);
    ASSERT_TRUE(combo.GetDropDown()->GetGridPicker());
    // With four cells in a row, one row down from cell 1 is cell 5.
    Key(VK_DOWN);
    SavePictures("cell-combo");
    Key(VK_RETURN);
    EXPECT_EQ(combo.log, (Log{"hot 5", "chosen 5", "hot -1", "closed"}));
    combo.log.clear();
    Key(VK_F4);
    CRect rect = combo.GetDropDown()->GetGridPicker()->GetCellRect(2, 0);
    combo.GetDropDown()->GetGridPicker()->ClientToScreen(static_cast<RECT*>(rect));
    display.Click(rect.CenterPoint()), display.Run();
    EXPECT_EQ(combo.log, (Log{"hot 2", "chosen 2", "hot -1", "closed"}));
    EXPECT_EQ(::GetFocus(), combo.m_hWnd);
    display.MovePointer({490, 390}), display.Run();
    Key(VK_F4);
    combo.log.clear();
    Click(390, 290);
    // No key has moved to another cell since the list opened, so a click outside chooses nothing.
    // The loop below shows the contrast: after the Down key, both ways of closing choose cell 5.
    EXPECT_EQ(combo.log, (Log{"hot -1", "closed"}));
    for (const bool isByKey : {true, false}) {
        combo.SetCurSel(1);
        combo.SetFocus();
        Key(VK_F4);
        Key(VK_DOWN);
        combo.log.clear();
        isByKey ? Key(VK_F4) : Click(390, 290);
        EXPECT_EQ(combo.log, (Log{"chosen 5", "hot -1", "closed"})) << "closed by a key: " << isByKey;
    }

    // This point is 20 pixels from the left edge of the combo and at half its height, so it
    // samples the closed field. The color there must change when the combo is disabled.
    const SkColor color = display.GetPixel({130, 122});
    combo.EnableWindow(FALSE);
    display.Run();
    EXPECT_NE(display.GetPixel({130, 122}), color);
}

}  // namespace
