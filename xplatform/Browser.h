#pragma once

#include "core/PageSupport.h"
#include "items/ClassicControl.h"
#include "platform/elements.h"
#include "xplatform/ItemBase.h"

namespace Framework::UI::Experimental {

// The element "browserEx": a web page in a dialog or panel. Web addresses are refused if there is no
// connection, or if the user has not allowed the use of the internet.
class WBrowser : public ClassicControl<WBrowser, WCmnUI_Control, WItemBase> {
public:
    using Base = ClassicControl<WBrowser, WCmnUI_Control, WItemBase>;

    explicit WBrowser(WCmnUI_GlobalItemProperties& properties);
    static BindingMap GetBindingMap();

    int CreateItem(_ICmnUI_UIItemContainer& container) override;
    using Base::CreateItem;
    IPlatformElement* GetPlatformElement() override { return element ? element->GetElement() : nullptr; }
    int WantReturn() const override { return wantReturn; }
    void InvalidateLayoutMetrics() override;

protected:
    LayoutProperties CalculateLayoutProperties(CMNUI_DOCK_POSITION dock) override;
    void OnColorSchemeChanged() override;

private:
    using NotifyShutdown = Internal::PageShutdownListener;

    void OnHrefChanged();
    void OnRefreshChanged();
    void OnNavigateBackChanged();
    void OnNavigateFwdChanged();
    void OnPrintChanged();
    void RunCommand(ITamsoBinding<int>& command, void (IPlatformBrowserControl::*run)());

    bool OnNavigating(const Str& url);  // true: cancels the navigation
    void OnNavigated(const Str& url);

    template <class T, class Value>
    void WriteBack(ITamsoBinding<T>& property, const Value& value) {
        // An item that may come from an imported workspace must not change data sources.
        if (!isForeign) property.WriteAtOnce(value);
    }

    void ApplyZoom();
    void ApplyStyles();
    Str GetStyles() const;

    ITamsoBinding<Str> href;
    ITamsoBinding<Str> source;
    ITamsoBinding<Str> readAccessUrl;
    ITamsoBinding<int> refresh;
    ITamsoBinding<int> navigateBack;
    ITamsoBinding<int> navigateFwd;
    ITamsoBinding<int> canNavigateBack;
    ITamsoBinding<int> canNavigateFwd;
    ITamsoBinding<int> print;
    ITamsoBinding<int> editable;
    ITamsoBinding<int> appStyles;
    ITamsoBinding<int> openExternal;
    ITamsoBinding<Str> stylesheet;
    ITamsoBinding<int> noContextMenu;
    ITamsoBinding<int> preventHotkeys;
    ITamsoBinding<int> suppressDialogs;
    ITamsoBinding<int> wantReturn;
    IEventBinding onNavigate;

    const bool isForeign;
    std::unique_ptr<IPlatformBrowserControl> element;
    bool isZoomApplied = false;
    bool isInternetAvailable;  // at the last check
    NotifyShutdown shutdownListener;
};

}  // namespace Framework::UI::Experimental
