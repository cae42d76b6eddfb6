/*
 * Replays sequences of keys and input method events on a Composition, then compares the texts it
 * reported and the keys it gives back. Every case gets a new fixture whose first reading has
 * begun. The cases differ in whether a key is withheld and whether the final text equals the
 * composed one.
 */
#include "platform/display/x11/composition.h"

#include <gmock/gmock.h>

#include "platform/windows/keys.h"

namespace {

using TmsDisplay::Composition;
using TmsDisplay::KeyboardEvent;

constexpr uint32_t key = 38;

struct CompositionFixture {
    // TakeCode marks the key as having arrived normally. A withheld key skips it and stays a
    // candidate for TakeUnusedKeys.
    void Press(bool isWithheld, bool isTextInputActive = true) {
        composition.OnKey({.code = key}, false, isTextInputActive);
        if (!isWithheld) composition.TakeCode();
    }

    // Declared before composition, whose callback appends to it, so that it is destroyed later.
    std::vector<std::wstring> reported;  // texts; those still being composed are in brackets
    Composition composition{[this](const DisplayEvent& event) {
        reported.push_back(event.type == DisplayEvent::Composing ? L"[" + event.text + L"]" : event.text);
    }};
};

TEST(CompositionTest, ReportsEachTextOnceAndReturnsUnusedKeys) {
    const struct {
        const char* what;
        std::function<void(CompositionFixture&)> act;
        std::vector<std::wstring> reported;
        std::vector<uint32_t> unusedKeys;
    } cases[] = {
        {"a key without any input method", [](CompositionFixture& fixture) { fixture.Press(false); }, {}, {}},
        {"ibus withholds a key and composes with it",
         [](CompositionFixture& fixture) {
             fixture.Press(true);
             fixture.composition.OnComposing("ㅎ", 1, 0);
         },
         {L"[ㅎ]"},
         {}},
        {"ibus withholds a blank that ends a Korean syllable, but does not use it",
         [](CompositionFixture& fixture) {
             fixture.composition.OnComposing("한", 1, 0);
             // Puts the blank and the final text into a later reading than the composing.
             fixture.composition.BeginReading();
             fixture.Press(true);
             // The text is exactly what was being composed, so the blank added nothing and must
             // come back.
             fixture.composition.OnText(1, "한");
         },
         {L"[한]", L"[]", L"한"},
         {key}},
        {"ibus withholds a blank that selects one of several Chinese characters",
         [](CompositionFixture& fixture) {
             fixture.composition.OnComposing("ni", 2, 0);
             fixture.composition.BeginReading();
             fixture.Press(true);
             // The text differs from the composed "ni", so the blank was used to choose it and
             // must not come back.
             fixture.composition.OnText(1, "你");
         },
         {L"[ni]", L"[]", L"你"},
         {}},
        {"ibus types the Korean text that it was composing when a click stops it",
         [](CompositionFixture& fixture) {
             fixture.composition.OnComposing("한", 1, 0);
             fixture.composition.Finish();
             // The text already stands as composed when Finish is called. Reporting it again would
             // double it.
             fixture.composition.OnText(1, "한");
         },
         {L"[한]"},
         {}},
        {"ibus types that text only in the next field, which a key has opened",
         [](CompositionFixture& fixture) {
             fixture.composition.OnComposing("한", 1, 0);
             fixture.composition.Finish();
             // This key arrives normally while no text input is active. It must not make the late
             // text count as new.
             fixture.Press(false, false);
             fixture.composition.OnText(1, "한");
         },
         {L"[한]"},
         {}},
    };
    for (const auto& [what, act, reported, unusedKeys] : cases) {
        CompositionFixture fixture;
        fixture.composition.BeginReading();
        act(fixture);
        // The brackets also show that a composition is cleared, as "[]", before its text is
        // reported.
        EXPECT_EQ(fixture.reported, reported) << what;
        std::vector<uint32_t> back;
        for (const KeyboardEvent& event : fixture.composition.TakeUnusedKeys(true))
            back.push_back(event.code);
        EXPECT_EQ(back, unusedKeys) << what;
    }
}

}  // namespace
