#pragma once
// Shared by the controls that show web pages.

#include <functional>

#include "core/AppEventListener.h"
#include "platform/glazier/theme.h"
#include "uiconfig/GlobalItemProperties.h"

namespace Framework::Internal {

// The style sheet of pages: has the colors of the scheme, and selects the pictures for a dark or a light
// background.
inline TmsStringT<wchar_t> GetPageStyles() {
    return Glazier::Schemes().GetStyleSheet() +
           (Theme::IsCurrentThemeDark() ? L".svgdark { display:inline; }\n.svglight { display:none; }\n"
                                        : L".svgdark { display:none; }\n.svglight { display:inline; }\n");
}

// Whether only the user's UI document defines the item. The page of such an item gets no access to the
// program, because the definition may have been imported from an untrusted source.
inline bool IsForeign(WCmnUI_GlobalItemProperties& item) {
    return !item.HasNoAttributes() && !item.Node().GetReadOnlyNode().IsValid();
}

// Calls `onShutdown` when the application shuts down. Browser controls then destroy their pages; the controls
// themselves are destroyed later.
class PageShutdownListener : public AppEventListener {
public:
    explicit PageShutdownListener(std::function<void()> onShutdown) : onShutdown(std::move(onShutdown)) {}
    void InitEventMap() override {
        if (BeginEventMap()) Listen<&PageShutdownListener::OnShuttingDown>(L"AppShuttingDown", this);
    }

private:
    void OnShuttingDown() { onShutdown(); }

    std::function<void()> onShutdown;
};

}  // namespace Framework::Internal
