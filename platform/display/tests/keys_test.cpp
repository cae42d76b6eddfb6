#include "platform/display/keys.h"

#include <gtest/gtest.h>

#include "platform/windows/keys.h"

namespace {

TEST(KeysTest, TheLetterCountsElseThePlace) {
    const struct {
        xkb_keysym_t symbol, place;
        int key;
    } cases[] = {{XKB_KEY_a, XKB_KEY_q, 'A'},            // a French keyboard
                 {XKB_KEY_ampersand, XKB_KEY_1, '1'},    // and its digits
                 {XKB_KEY_Cyrillic_es, XKB_KEY_c, 'C'},  // Ctrl+C works everywhere
                 {XKB_KEY_udiaeresis, XKB_KEY_bracketleft, VK_OEM_4},
                 {XKB_KEY_less, XKB_KEY_less, VK_OEM_102},
                 {XKB_KEY_KP_7, XKB_KEY_KP_Home, VK_NUMPAD7},
                 {XKB_KEY_KP_Home, XKB_KEY_KP_Home, VK_HOME},
                 {XKB_KEY_F13, XKB_KEY_F13, VK_F13},
                 {XKB_KEY_ISO_Level3_Shift, XKB_KEY_Alt_R, VK_RMENU},
                 {XKB_KEY_XF86AudioPlay, XKB_KEY_XF86AudioPlay, 0}};
    for (const auto& [symbol, place, key] : cases)
        EXPECT_EQ(TmsDisplay::ToVirtualKey(symbol, place), key) << std::hex << symbol;
}

}  // namespace
