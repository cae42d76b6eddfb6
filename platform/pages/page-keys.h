#pragma once
// What is typed into a page that the engine runs, also by input methods.

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "platform/pages/engine.h"

struct MSG;

namespace TmsBrowser {

class EnginePage;

unsigned HeldModifiers();  // as the engine wants them

class PageKeys {
public:
    explicit PageKeys(EnginePage& window) : window(window) {}

    bool Take(MSG& message);  // on its way to the window; true: the page has used it
    void OnKeyDown(UINT key, LPARAM word);
    void OnKeyUp(UINT key);
    void OnCharacter(wchar_t character);
    void OnComposing();
    void EndComposing();
    void OnFocus(bool hasFocus);

    // The page tells where one writes
    void OnCaret(const std::optional<CRect>& place, bool isSecret);
    void OnFrame(const std::string& place);

private:
    void Press(PageKey key);
    void ShowCaret();
    void PlaceCaret();

    EnginePage& window;
    std::optional<PageKey> typing;                 // what it types comes next
    std::map<int, PageKey> held;                   // by virtual key
    bool isComposing = false, isComposed = false;  // the latter: it is over, what came of it may follow
    std::wstring composed;                         // what came of it so far
    std::optional<CRect> caret;                    // in the innermost frame
    bool isSecret = false;                         // what one writes there
    std::vector<CSize> frames;  // where those stand that one writes in, from the outermost, unzoomed
};

}  // namespace TmsBrowser
