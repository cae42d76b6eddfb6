/*
 * Checks how the values of a spin control are converted between text, display unit and internal
 * unit, and how dragging its thumb turns into increments. The thumb keeps its last position and
 * increment between calls, so the moves in the second test build on each other and their order
 * matters.
 */
#include <gtest/gtest.h>

#include "xplatform/grids/SpinControlValueUtility.h"

using Framework::UI::Experimental::WSpinControlValueUtility;
using Framework::UI::Experimental::WThumbScroll;

namespace {

// Plays one mouse event: both positions have to be set before Process computes the increment.
// Moving up, to a smaller y, gives a positive step.
double Move(WThumbScroll& thumb, int y, int globalY) {
    thumb.SetCurPos({0, y});
    thumb.SetCurGlobalPos({500, globalY});
    thumb.Process();
    return thumb.GetIncrement();
}

}  // namespace

TEST(SpinValues, AreReadAndShownInTheUnitOfTheUser) {
    WSpinControlValueUtility values;
    values.SetUnit(TmsUnit_Millimeter);
    values.SetInternalUnit(TmsUnit_Inch);
    EXPECT_DOUBLE_EQ(values.InternalToDisplay(2), 50.8);
    EXPECT_EQ(values.StringFromSpinBoxValue(2, 1, false), L"50.8");
    // 25.4 mm are 1 inch, and the last argument divides this by 2, which gives 0.5. Blanks around
    // the number are ignored.
    EXPECT_DOUBLE_EQ(values.ValueFromSpinBoxEnteredText(L" 25.4 ", TmsUnit_Millimeter, 2), 0.5);
    EXPECT_EQ(values.ValueFromSpinBoxEnteredText(L"wide", TmsUnit_Millimeter, 2), 0);

    const struct {
        const wchar_t* text;
        double value;
    } cases[] = {{L"", -1}, {L"wide", -1}, {L"254", 5}, {L"0", 0.25}, {L"25.4", 0.5}};
    // Text without a number gives the fallback -1. "0" is raised to the minimum 0.25, and "254" is
    // 10 inches, halved to exactly the maximum 5.
    for (const auto& [text, value] : cases)
        EXPECT_DOUBLE_EQ(values.ValueFromStringWithValidation(text, TmsUnit_Millimeter, 0.25, 5, 2, -1),
                         value);

    values.SetUnit(TmsUnit_None);
    values.SetInternalUnit(TmsUnit_None);
    EXPECT_EQ(values.DisplayToInternal(7), 7);
}

TEST(SpinValues, AThumbStepsFasterTheFartherItIsDragged) {
    WSpinControlValueUtility values;
    values.SetDefaultIncrement(WUnitValuePair(TmsUnit_Plain, 0.5));
    WThumbScroll& thumb = values.GetThumbScroll();
    thumb.SetScreenRect({0, 0, 1000, 200});
    EXPECT_EQ(Move(thumb, -1, 99), 0.5) << "the first step is a single one";
    // From -1 to -6 are 5 pixels, times the increment of 0.5.
    EXPECT_EQ(Move(thumb, -6, 94), 2.5);
    EXPECT_EQ(Move(thumb, -4, 96), -1);
    thumb.SetOnRollOverBorder(true);
    thumb.SetRollover(1);
    // The global y grows by 203, which is 3 more than the screen height of 200: three steps of 0.5
    // downwards. The local y alone would look like a long way up.
    EXPECT_EQ(Move(thumb, -300, 299), -1.5) << "a jump to the other side keeps the direction";
    thumb.SetOnRollOverBorder(false);
    thumb.SetSpinning(false);

    // Copied before the style changes and before more moves are made, so it must still hold the
    // last increment, -1.5.
    auto copy = std::make_unique<WSpinControlValueUtility>(values);
    values.SetStyle(WSpinControlValueUtility::LightningScroll);
    // In this style the step depends on the distance itself, not on the change since the last
    // event: it triples beyond 33 and again beyond 66.
    const std::pair<int, double> cases[] = {{-33, 0.5}, {-34, 1.5}, {-66, 1.5}, {-67, 4.5}};
    for (const auto& [y, step] : cases) EXPECT_EQ(Move(thumb, y, 0), step) << y;
    EXPECT_EQ(copy->GetThumbScroll().GetIncrement(), -1.5) << "the copy uses its own style";
}
