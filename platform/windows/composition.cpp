// Tells the focused window which text an input method is composing.
#include "platform/drawing/gdi.h"
#include "platform/kernel/shell.h"
#include "platform/windows/caret.h"
#include "platform/windows/input-internal.h"
#include "platform/windows/input.h"
#include "platform/windows/reset.h"

#include <algorithm>
#include <utility>

namespace TmsWindows {
namespace {

// Couples the composition that other code can read with the window it belongs to. A null window
// means that nothing is being composed.
struct Composing : Composition {
    HWND window = nullptr;
};
Composing composing;
// Counts the living InputMethodPause objects, so pauses can be nested: input methods come back
// only when the last one is gone.
int pauses = 0;
HWND compositionWindow = nullptr;

// Clears the state before it sends anything, so a handler that asks for the composition finds it
// empty, and a nested FinishComposition returns at once.
void EndComposing() {
    const HWND window = std::exchange(composing, {}).window;
    SendMessageW(window, WM_IME_COMPOSITION);
    SendMessageW(window, WM_IME_ENDCOMPOSITION);
}

}  // namespace

const Composition& GetComposition() { return composing; }

void OnComposing(const DisplayEvent& event) {
    if (event.text.empty()) {
        if (composing.window) EndComposing();
        return;
    }
    const HWND window = GetFocus();
    if (!window) return;
    const bool isNew = composing.window != window;
    // The focus has moved since the last report. The text composed so far goes to its former
    // window as typed characters before the new window starts its own composition.
    if (isNew) FinishComposition();
    const auto caret = static_cast<size_t>(std::max(event.caret, 0));
    // Keeps the caret inside the text: with 4 characters, -1 becomes 0 and 9 becomes 4.
    composing = {{event.text, std::min(caret, event.text.size())}, window};
    if (isNew) SendMessageW(window, WM_IME_STARTCOMPOSITION);
    SendMessageW(window, WM_IME_COMPOSITION);
}

void FinishComposition() {
    if (!composing.window) return;
    // Both values are copied out here because EndComposing empties `composing`.
    const auto [text, window] = std::pair(TakeComposedText(composing.text), composing.window);
    EndComposing();
    IDisplay::Get().SetTextInputArea(0, nullptr);  // resets the input method
    for (const wchar_t character : text) SendMessageW(window, WM_CHAR, static_cast<WPARAM>(character), 1);
    UpdateTextInputArea();
}

void ShowComposition(HWND window) {
    // The popup is built anew for each change. With an empty text, removing the old one is all
    // that happens.
    DestroyWindow(std::exchange(compositionWindow, nullptr));
    POINT place;
    if (composing.text.empty() || !GetCaretPos(&place)) return;
    ClientToScreen(window, &place);
    const HDC dc = GetDC(window);
    SIZE size{};
    GetTextExtentPoint32W(dc, composing.text.c_str(), static_cast<int>(composing.text.size()), &size);
    ReleaseDC(window, dc);
    constexpr int margin = 6;
    compositionWindow =
        CreateWindowExW(WS_EX_NOACTIVATE | WS_EX_TOPMOST | WS_EX_TOOLWINDOW, L"EDIT", composing.text.c_str(),
                        WS_POPUP | WS_BORDER, place.x - margin, place.y - 2, size.cx + 2 * margin,
                        size.cy + 4, window, nullptr, nullptr, nullptr);
    ShowWindow(compositionWindow, SW_SHOWNOACTIVATE);
}

bool IsInputMethodOn(HWND window) { return !pauses && TmsKernel::HasInputMethod(window); }

InputMethodPause::InputMethodPause() {
    // Must come first, so that text which is still being composed reaches its window and is not
    // lost.
    FinishComposition();
    ++pauses;
    UpdateTextInputArea();
}
InputMethodPause::~InputMethodPause() {
    --pauses;
    UpdateTextInputArea();
}

void ResetComposition() {
    composing = {};
    pauses = 0;
}

}  // namespace TmsWindows
