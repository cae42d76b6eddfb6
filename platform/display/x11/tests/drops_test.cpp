/*
 * Checks that ChooseEffect keeps all allowed effects without a key, takes move for Shift, copy for
 * Ctrl and link for both, and ignores a key whose effect is not allowed, as in the last row.
 */
#include "platform/display/x11/drops.h"

#include <gmock/gmock.h>

TEST(DropsTest, KeysChooseTheEffectIfTheSourceAllowsIt) {
    using namespace TmsDisplay;
    const struct {
        int allowed;
        bool isCtrlDown, isShiftDown;
        int chosen;
    } cases[] = {
        {kCopy | kMove, false, false, kCopy | kMove},
        {kCopy | kMove, false, true, kMove},
        {kCopy | kMove, true, false, kCopy},
        {kCopy | kMove | kLink, true, true, kLink},
        {kCopy, false, true, kCopy},
    };
    for (const auto& [allowed, isCtrlDown, isShiftDown, chosen] : cases)
        EXPECT_EQ(ChooseEffect(allowed, isCtrlDown, isShiftDown), chosen)
            << allowed << isCtrlDown << isShiftDown;
}
