#pragma once
// What is written without keys, on its way into a page.

#include "platform/mfc/values.h"  // first: the engine's headers make macros of TRUE and FALSE

#include <wpe/webkit.h>

#include <functional>
#include <optional>
#include <string>

namespace TmsPages {

class InputMethod {
public:
    // Where one writes in the page's pixels, without those of frames around it; nothing: nowhere.
    using TellCaret = std::function<void(const std::optional<CRect>& place, bool isSecret)>;

    InputMethod(WebKitWebView* view, TellCaret tell);
    ~InputMethod();
    InputMethod(const InputMethod&) = delete;
    InputMethod& operator=(const InputMethod&) = delete;

    void Compose(const std::string& text, size_t caret);  // not final yet; the caret counts letters
    void Write(const std::string& text);                  // ends what is composed

private:
    WebKitInputMethodContext* const context;
};

}  // namespace TmsPages
