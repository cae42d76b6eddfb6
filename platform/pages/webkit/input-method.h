#pragma once
// Passes text from input methods to a page.

#include "platform/mfc/values.h"  // first: the engine's headers make macros of TRUE and FALSE

#include <wpe/webkit.h>

#include <functional>
#include <optional>
#include <string>

namespace TmsPages {

class InputMethod {
public:
    // Called with the caret's rectangle, in pixels relative to the HTML frame around it; nullopt: no field
    // has the focus.
    using CaretCallback = std::function<void(const std::optional<CRect>& place, bool isPassword)>;

    InputMethod(WebKitWebView* view, CaretCallback onCaret);
    ~InputMethod();
    InputMethod(const InputMethod&) = delete;
    InputMethod& operator=(const InputMethod&) = delete;

    // Shows text that is not final yet; `caret` counts characters.
    void Compose(const std::string& text, size_t caret);
    void Write(const std::string& text);  // final text; ends composing

private:
    WebKitInputMethodContext* const context;
};

}  // namespace TmsPages
