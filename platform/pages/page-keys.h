#pragma once
// Text input into a page that the engine runs, also by input methods.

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

    bool Take(MSG& message);  // called before the message is dispatched; true: the page has used it
    void OnKeyDown(UINT key, LPARAM word);
    void OnKeyUp(UINT key);
    void OnCharacter(wchar_t character);
    void OnComposing();
    void EndComposing();
    void OnFocus(bool hasFocus);

    // Reports of the page: where the caret is
    void OnCaret(const std::optional<CRect>& place, bool isSecret);
    void OnFrame(const std::string& place);

private:
    void Press(PageKey key);
    void ShowCaret();
    void PlaceCaret();

    EnginePage& window;
    std::optional<PageKey> typing;  // a pressed key whose character comes next
    std::map<int, PageKey> held;    // by virtual key
    // `isComposed`: composing has ended, and its result may follow as characters.
    bool isComposing = false, isComposed = false;
    std::wstring composedResult;  // what has followed so far
    std::optional<CRect> caret;   // relative to the innermost frame
    bool isSecret = false;        // the caret is in a password field
    std::vector<CSize> frames;  // positions of the frames around the caret, the outermost first, without zoom
};

}  // namespace TmsBrowser
