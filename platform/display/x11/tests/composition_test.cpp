#include "platform/display/x11/composition.h"

#include <gmock/gmock.h>

#include "platform/windows/keys.h"

namespace {

using TmsDisplay::Composition;
using TmsDisplay::KeyboardEvent;

constexpr uint32_t key = 38;

struct ComposingDesk {
    void Press(bool isKept, bool isWriting = true) {
        composition.OnKey({.code = key}, false, isWriting);
        if (!isKept) composition.TakeCode();
    }

    std::vector<std::wstring> told;  // texts that are composed in brackets
    Composition composition{[this](const DisplayEvent& event) {
        told.push_back(event.type == DisplayEvent::Composing ? L"[" + event.text + L"]" : event.text);
    }};
};

TEST(CompositionTest, TextsComeOnceAndKeysThatNobodyUsedComeBack) {
    const struct {
        const char* what;
        std::function<void(ComposingDesk&)> happens;
        std::vector<std::wstring> told;
        std::vector<uint32_t> handedBack;
    } cases[] = {
        {"a key without any input method", [](ComposingDesk& desk) { desk.Press(false); }, {}, {}},
        {"ibus keeps a key and composes with it",
         [](ComposingDesk& desk) {
             desk.Press(true);
             desk.composition.OnComposing("ㅎ", 1, 0);
         },
         {L"[ㅎ]"},
         {}},
        {"ibus keeps a blank that ends a Korean syllable, and has no use for it",
         [](ComposingDesk& desk) {
             desk.composition.OnComposing("한", 1, 0);
             desk.composition.BeginReading();
             desk.Press(true);
             desk.composition.OnText(1, "한");
         },
         {L"[한]", L"[]", L"한"},
         {key}},
        {"ibus keeps a blank that chooses among Chinese characters",
         [](ComposingDesk& desk) {
             desk.composition.OnComposing("ni", 2, 0);
             desk.composition.BeginReading();
             desk.Press(true);
             desk.composition.OnText(1, "你");
         },
         {L"[ni]", L"[]", L"你"},
         {}},
        {"ibus types Korean that it was composing when a click stops it",
         [](ComposingDesk& desk) {
             desk.composition.OnComposing("한", 1, 0);
             desk.composition.GiveUp();
             desk.composition.OnText(1, "한");
         },
         {L"[한]"},
         {}},
        {"it is heard of only in the next field, which a key has opened",
         [](ComposingDesk& desk) {
             desk.composition.OnComposing("한", 1, 0);
             desk.composition.GiveUp();
             desk.Press(false, false);
             desk.composition.OnText(1, "한");
         },
         {L"[한]"},
         {}},
    };
    for (const auto& [what, happens, told, handedBack] : cases) {
        ComposingDesk desk;
        desk.composition.BeginReading();
        happens(desk);
        EXPECT_EQ(desk.told, told) << what;
        std::vector<uint32_t> back;
        for (const KeyboardEvent& event : desk.composition.TakeUnusedKeys(true)) back.push_back(event.code);
        EXPECT_EQ(back, handedBack) << what;
    }
}

}  // namespace
