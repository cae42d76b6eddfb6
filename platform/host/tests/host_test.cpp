// Messages of the host, on the headless display.
#include "platform/display.h"
#include "platform/glazier.h"
#include "platform/host.h"
#include "platform/host/message-dialog.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <thread>

namespace {

using TmsComponent::MessageDialog;
using TmsComponent::MessageMgr;

TEST(MessagesTest, WithoutAScreenTheQueueAnswers) {
    MessageMgr::ShownTexts().clear();
    MessageMgr::Answers() = {IDYES};
    EXPECT_EQ(MessageMgr::ShowConfirmation(0x34, L"Replace?"), IDYES);
    const struct {
        unsigned type;
        int answer;
    } defaults[] = {{0x34, IDYES}, {0x134, IDNO}, {0x203, IDCANCEL}, {0x304, IDNO}, {0x6, IDCANCEL}, {0xF, IDOK}};
    for (const auto& [type, answer] : defaults)
        EXPECT_EQ(MessageMgr::ShowConfirmation(type, L"Again?"), answer) << std::hex << type;
    EXPECT_EQ(MessageMgr::ShownTexts().size(), 1 + std::size(defaults));
}

TEST(MessagesTest, DialogEndsByButtonKeyAndEscape) {
    HeadlessDisplay& display = HeadlessDisplay::Get();
    display.Reset();
    const struct {
        unsigned type;
        std::vector<int> keys;
        int answer;
    } cases[] = {{0x34, {VK_RETURN}, IDYES},
                 {0x134, {VK_RETURN}, IDNO},
                 {0x24, {VK_ESCAPE, VK_TAB, VK_SPACE}, IDNO},  // a choice can't be escaped
                 {0x43, {VK_ESCAPE}, IDCANCEL},
                 {0x10, {VK_ESCAPE}, IDOK}};
    for (const auto& [type, keys, answer] : cases) {
        for (const int key : keys) display.Then([&display, key = key] { display.Key(key); });
        EXPECT_EQ(MessageDialog(L"Some text", L"Program", L"", type, nullptr).Ask(), answer) << std::hex << type;
    }
    if (const char* const folder = std::getenv("TMS_PICTURES")) {
        for (const bool dark : {false, true}) {
            Glazier::Schemes().Select(dark);
            display.Then([&] {
                display.SavePng(std::string(folder) + "/message" + (dark ? "-dark" : "") + ".png");
                display.Key(VK_RETURN);
            });
            MessageDialog(L"A toolbar with this name exists already. If you replace it, its items are lost, and the "
                          L"commands on them have to be placed anew.",
                          L"Program", L"Replace the toolbar?", 0x33, nullptr)
                .Ask();
        }
        Glazier::Schemes().Select(false);
    }
}

TEST(ComponentTest, KnowsItsMainThread) {
    EXPECT_TRUE(TmsComponent::IsOnMainThread());
    std::thread([] { EXPECT_FALSE(TmsComponent::IsOnMainThread()); }).join();
}

}  // namespace
