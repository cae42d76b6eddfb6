#pragma once
// What the controls that show pages have in common.

#include <functional>

#include "core/AppEventListener.h"
#include "platform/glazier/theme.h"
#include "uiconfig/GlobalItemProperties.h"

namespace Framework::Internal {

// The scheme's colours, and of each picture the one that is drawn for this ground.
inline TmsStringT<wchar_t> GetPageStyles() {
    return Glazier::Schemes().GetStyleSheet() +
           (Theme::IsCurrentThemeDark() ? L".svgdark { display:inline; }\n.svglight { display:none; }\n"
                                        : L".svgdark { display:none; }\n.svglight { display:inline; }\n");
}

// Whether only the user's document names the item: he may have got it from anybody, with a workspace. A page
// that such an item shows uses nothing of the program's. What the application describes too is read from
// there alone.
inline bool IsForeign(WCmnUI_GlobalItemProperties& item) {
    return !item.HasNoAttributes() && !item.Node().GetReadOnlyNode().IsValid();
}

// Pages end with the application, before the controls that show them.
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
