#pragma once
// Text input into a page that the browser engine runs, also by input methods.

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "platform/pages/engine.h"

struct MSG;

namespace TmsBrowser {

class EnginePage;

unsigned HeldModifiers();  // as bits of PageModifiers

class PageKeys {
public:
    explicit PageKeys(EnginePage& window) : window(window) {}

    bool HandleKey(MSG& message);  // called before the message is dispatched; true: the key is handled
    void OnKeyDown(UINT key, LPARAM word);
    void OnKeyUp(UINT key);
    void OnCharacter(wchar_t character);
    void OnComposition();
    void EndComposing();
    void OnFocus(bool hasFocus);

    // Reports of the page: where the caret is
    void OnCaret(const std::optional<CRect>& place, bool isPassword);
    void OnFocusedFrame(const std::string& place);

private:
    void Press(PageKey key);
    void ShowCaret();
    void PlaceCaret();

    EnginePage& window;
    // A pressed key, which is passed on when its character follows as WM_CHAR.
    std::optional<PageKey> pendingKey;
    std::map<int, PageKey> held;  // pressed keys by virtual-key code
    // `expectsResult`: the composition has ended, and its text may follow as WM_CHAR messages.
    bool isComposing = false, expectsResult = false;
    std::wstring composedResult;  // the characters received so far
    std::optional<CRect> caret;   // relative to the HTML frame that contains it
    bool isPassword = false;      // the caret is in a password field
    // Positions of the HTML frames around the caret, the outermost first. Each is relative to the frame
    // around it, in CSS pixels.
    std::vector<CSize> frames;
};

}  // namespace TmsBrowser
