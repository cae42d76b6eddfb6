#include "platform/display/x11/composition.h"

#include <utility>

#include "platform/kernel/text.h"
#include "platform/windows/keys.h"

namespace TmsDisplay {
namespace {

bool IsKorean(wchar_t c) {
    return (c >= 0x1100 && c < 0x1200) || (c >= 0x3130 && c < 0x3190) || (c >= 0xAC00 && c < 0xD7B0);
}

}  // namespace

void Composition::OnComposing(const std::string& newText, int start, int length) {
    const bool wasActive = IsActive();
    text = TmsKernel::FromUtf8(newText);
    if (IsActive()) writesKorean = IsKorean(text.front());
    if (!wasActive && !IsActive()) return;
    // Without a start the caret is assumed to be at the end. Without a length no text is selected.
    const int caret = start < 0 ? static_cast<int>(text.size()) : start + std::max(length, 0);
    put({.type = DisplayEvent::Composing, .text = text, .caret = caret});
}

void Composition::OnText(uint64_t surface, const std::string& newText) {
    const std::wstring added = TmsKernel::FromUtf8(newText);
    typed += added;
    // When ibus is stopped, it types the Korean text that it was composing. The program has that already.
    if (std::exchange(finishedText, {}) == added) return;
    if (IsActive()) OnComposing("", 0, 0);
    put({.type = DisplayEvent::Text, .surface = surface, .text = added});
}

void Composition::Finish() {
    if (IsActive()) finishedText = std::exchange(text, {});
}

void Composition::OnKey(const KeyboardEvent& event, bool releasesUnusedKey, bool isTextInputActive) {
    if (code) withheld.push_back({.code = code});
    if (event.released && (!withheld.empty() || releasesUnusedKey))
        withheld.push_back({.released = event.released});
    code = event.code;
    // Keeps `finishedText` if a key is pressed while text input is off. The program already has this text,
    // but ibus may still type it when the next text field gets the focus. OnText must then recognize and
    // ignore the text.
    if (code && isTextInputActive) finishedText.clear();
}

void Composition::BeginReading() {
    before = text;
    typed.clear();
}

// While the user writes Korean, ibus withholds all keys, and returns the unused ones by events that SDL
// ignores. Keys count as unused if the text has not changed and nothing is being composed afterwards.
std::vector<KeyboardEvent> Composition::TakeUnusedKeys(bool canRead) {
    if (code) withheld.push_back({.code = TakeCode()});
    const bool isUnused = canRead && writesKorean && !IsActive() && typed == before;
    std::vector<KeyboardEvent> back = std::exchange(withheld, {});
    if (!isUnused) std::erase_if(back, [](const KeyboardEvent& event) { return !event.released; });
    return back;
}

bool Composition::IsForInputMethod(int key, bool isShifted) {
    return key == VK_RMENU || (key == VK_SPACE && isShifted);
}

}  // namespace TmsDisplay
