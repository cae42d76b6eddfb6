#include "platform/pages/page-keys.h"

#include "platform/display/scan-codes.h"
#include "platform/pages/engine-page.h"
#include "platform/pages/page-menu.h"
#include "platform/utils/keyboard.h"
#include "platform/utils/string.h"
#include "platform/windows/typed-text.h"

#include <sstream>

using TmsPlatform::ToUtf8;

namespace TmsBrowser {
namespace {

constexpr int tabTimeout = 300;  // milliseconds

char32_t CharacterOfCommand(int key, bool isShifted) {
    const wchar_t latin = TmsWindows::LatinCharacterOfKey(key, isShifted);
    return static_cast<char32_t>(latin ? latin : TmsWindows::CharacterOfKey(key, isShifted));
}

}  // namespace

unsigned HeldModifiers() {
    return (GetKeyState(VK_CONTROL) < 0 ? PageControl : 0u) | (GetKeyState(VK_SHIFT) < 0 ? PageShift : 0u) |
           (GetKeyState(VK_MENU) < 0 ? PageAlt : 0u);
}

// Passes keys to the page before the dialog handles them. Tab moves between the page's fields, and leaves the
// page after the last one. The dialog gets Return, Escape, Ctrl+Tab and combinations with Alt first.
bool PageKeys::HandleKey(MSG& message) {
    const auto key = static_cast<UINT>(message.wParam);
    if (message.message != WM_KEYDOWN || window.HasProcessEnded() || key == VK_RETURN || key == VK_ESCAPE)
        return false;
    if (key == VK_TAB) {
        if (GetKeyState(VK_CONTROL) < 0 || !window.HasPage()) return false;
        constexpr PageKey tab{.key = VK_TAB, .scanCode = 0x0F};
        const CWnd::Alive alive(&window);
        // First waits until the page has handled earlier keys, since they would delay the Tab. A page that
        // does not answer in time gets no Tab: the focus would move later, unexpectedly.
        const int timeout = IDisplay::Get().IsHeadless() ? EnginePage::valueTimeout : tabTimeout;
        if (!window.Evaluate("1", timeout) || !alive || !window.GetPage()) return true;
        window.GetPage()->PressKey(tab, true, HeldModifiers());
        window.GetPageToChange().PressKey(tab, false, HeldModifiers());
        // If the page answers that none of its elements has the focus, returns false: the dialog then moves
        // the focus to another control. If the page does not answer, the focus stays in the page, which may
        // just have opened a dialog of its own.
        return window.Evaluate("tms.hasFocus()", timeout) != "0";
    }
    TranslateMessage(&message);
    DispatchMessageW(&message);
    return true;
}

// A page must get a key together with the character that the key types. So a key that types a character is
// only passed on when its WM_CHAR arrives.
void PageKeys::OnKeyDown(UINT key, LPARAM word) {
    pendingKey.reset();
    if (!window.GetPage()) return;
    EndComposing();
    const PageKey pressed{.key = static_cast<int>(key),
                          .scanCode = HIWORD(word) & (TmsDisplay::kExtendedKey | 0xFF)};
    if (TmsWindows::HasTyped(pressed.key)) {
        pendingKey = pressed;
        return;
    }
    const unsigned modifiers = HeldModifiers();
    if ((key == 'V' && modifiers == PageControl) || (key == VK_INSERT && modifiers == PageShift))
        CopyDesktopClipboardToPage(*window.GetPage());
    Press(pressed);
}

void PageKeys::Press(PageKey key) {
    unsigned modifiers = HeldModifiers();
    if (key.typed)
        modifiers &= PageShift;  // Ctrl and Alt were only pressed to type this character
    else if (modifiers & (PageControl | PageAlt))
        key.typed = CharacterOfCommand(key.key, modifiers & PageShift);
    held[key.key] = key;
    window.GetPageToChange().PressKey(key, true, modifiers);
    window.MeasureResponseTime();
}

void PageKeys::OnKeyUp(UINT key) {
    const auto released = held.extract(static_cast<int>(key));
    if (window.GetPage() && released)
        window.GetPageToChange().PressKey(released.mapped(), false, HeldModifiers());
}

void PageKeys::OnCharacter(wchar_t character) {
    if (!window.GetPage()) return;
    const bool isPrintable = character >= L' ' && character != 127;
    if (pendingKey) {
        PageKey key = *std::exchange(pendingKey, std::nullopt);
        key.typed = isPrintable ? static_cast<char32_t>(character) : 0;
        return Press(key);
    }
    if (!isPrintable) return;
    if (expectsResult) return void(composedResult += character);
    const SHORT place = isComposing ? SHORT(-1) : VkKeyScanW(character);
    if (place == -1) return window.GetPageToChange().Write(ToUtf8(std::wstring(1, character)));
    // The character came without a key, but pages may expect a key. So it is passed with the key that would
    // type it.
    const int key = place & 0xFF;
    const PageKey pressed{key, static_cast<char32_t>(character),
                          static_cast<int>(MapVirtualKeyW(static_cast<UINT>(key), MAPVK_VK_TO_VSC))};
    const unsigned modifiers = place & 0x100 ? PageShift : 0u;
    window.GetPageToChange().PressKey(pressed, true, modifiers);
    window.GetPage()->PressKey(pressed, false, modifiers);
}

// The result of composing, if there is one, follows as WM_CHAR messages. Its characters are passed to the
// page as one text. Otherwise a click could reach the page between two of them.
void PageKeys::OnComposition() {
    const TmsWindows::Composition& composition = TmsWindows::GetComposition();
    if (!composition.text.empty()) EndComposing();
    expectsResult = isComposing && composition.text.empty();
    if (expectsResult) window.SetTimer(composingTimer, 0, nullptr);
    if (!window.GetPage() || composition.text.empty()) return;
    isComposing = true;
    window.GetPageToChange().Compose(ToUtf8(composition.text), composition.caret);
}
void PageKeys::EndComposing() {
    window.KillTimer(composingTimer);
    if (!std::exchange(expectsResult, false)) return;
    isComposing = false;
    const std::wstring text = std::exchange(composedResult, {});
    if (!window.GetPage()) return;
    text.empty() ? window.GetPageToChange().Compose({}, 0) : window.GetPageToChange().Write(ToUtf8(text));
}

void PageKeys::OnFocus(bool hasFocus) {
    held.clear();
    if (!window.GetPage()) return;
    if (hasFocus && GetKeyState(VK_TAB) < 0)
        window.GetPage()->Run(
            GetKeyState(VK_SHIFT) < 0 ? "return await tms.enter(true)" : "return await tms.enter(false)",
            IEnginePage::World::Watcher, {});
}

// The page draws its own caret. The window's caret is invisible and tells input methods where text is
// entered.
void PageKeys::OnCaret(const std::optional<CRect>& place, bool isPasswordField) {
    caret = place && place->Height() ? place : std::nullopt;
    isPassword = isPasswordField;
    ShowCaret();
}

void PageKeys::ShowCaret() {
    if (::GetFocus() != window.m_hWnd) return;
    if (!caret) {
        DestroyCaret();
        return;
    }
    TmsWindows::CreateCaret(window.m_hWnd, 0, caret->Height(),
                            isPassword ? TmsWindows::CaretFor::NoInputMethod : TmsWindows::CaretFor::Text);
    PlaceCaret();
}

void PageKeys::PlaceCaret() {
    if (!caret || ::GetFocus() != window.m_hWnd) return;
    CPoint corner = caret->TopLeft();
    for (const CSize& frame : frames)
        corner += CSize(frame.cx * window.GetZoom() / 100, frame.cy * window.GetZoom() / 100);
    SetCaretPos(corner.x, corner.y);
}

// The page or one of its HTML frames has sent `place`, which contains one or three numbers. The first number
// is how deeply the sender is nested; 0: the page itself. If an HTML frame inside the sender has the focus,
// the other two numbers are the position of that inner frame.
void PageKeys::OnFocusedFrame(const std::string& place) {
    std::istringstream numbers(place);
    size_t depth = 0;
    double left = 0, top = 0;
    numbers >> depth;
    frames.resize(std::min(depth, frames.size()));
    if (numbers >> left >> top) frames.push_back(CSize(static_cast<int>(left), static_cast<int>(top)));
    PlaceCaret();
}

}  // namespace TmsBrowser
