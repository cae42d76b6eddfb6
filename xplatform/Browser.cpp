/*
 * Shows web pages in an item by driving a platform browser element. Changed properties arrive
 * through delegates and become navigation or commands, while events of the element come back
 * through the handlers set in CreateItem and are written to the bound properties. The element may
 * be missing, before creation, after a failed creation or after shutdown, so methods test it
 * before use. Handlers and bindings can also destroy the item itself, which is why several methods
 * hold a weak reference across such calls.
 */
#include "xplatform/Browser.h"

#include "core/DpiScale.h"
#include "core/PlatformCreators.h"
#include "datasources/MessageBoxW.h"
#include "items/UIItemContainer.h"
#include "platform/pages/page-window.h"
#include "platform/resources.h"
#include "platform/resources/texts.h"

namespace Framework::UI::Experimental {
namespace {

using TmsUtils::MakeDelegate;

const ElementRegistration<ElementFactory<WBrowser>> browserEx_factoryfactory(L"browserEx");

constexpr const wchar_t* offlineCaption = L"29d3eccc-9675-4d47-a5a4-dd7ddd152a51";

bool CanUseInternet() { return TmsUtl::IsUserAllowedToUseInternet() && TmsUtl::IsConnectedToInternet(); }

}  // namespace

// Properties with a delegate here act as soon as they change; the others are read when they are
// needed. The shutdown listener releases the element while the item may live on.
WBrowser::WBrowser(WCmnUI_GlobalItemProperties& properties)
    : ClassicControl(properties),
      href(MakeDelegate<&WBrowser::OnHrefChanged>(this)),
      refresh(MakeDelegate<&WBrowser::OnRefreshChanged>(this)),
      navigateBack(MakeDelegate<&WBrowser::OnNavigateBackChanged>(this)),
      navigateFwd(MakeDelegate<&WBrowser::OnNavigateFwdChanged>(this)),
      print(MakeDelegate<&WBrowser::OnPrintChanged>(this)),
      isForeign(Internal::IsForeign(properties)),
      isInternetAvailable(CanUseInternet()),
      shutdownListener([this] { element.reset(); }) {}

BindingMap WBrowser::GetBindingMap() {
    using Self = WBrowser;
    // The map holds pointers to members and no values, so one static map serves all browsers.
    static const BindingMapDestructor map{
        Prop(L"href", &Self::href),
        Prop(L"source", &Self::source),
        Prop(L"readAccessUrl", &Self::readAccessUrl),
        Prop(L"refresh", &Self::refresh),
        Prop(L"navigateBack", &Self::navigateBack),
        Prop(L"navigateFwd", &Self::navigateFwd),
        Prop(L"canNavigateBack", &Self::canNavigateBack),
        Prop(L"canNavigateFwd", &Self::canNavigateFwd),
        Prop(L"print", &Self::print),
        Prop(L"editable", &Self::editable),
        Prop(L"appStyles", &Self::appStyles, 1),
        Prop(L"openExternal", &Self::openExternal),
        Prop(L"stylesheet", &Self::stylesheet),
        Prop(L"noContextMenu", &Self::noContextMenu),
        Prop(L"preventHotkeys", &Self::preventHotkeys, 1),
        Prop(L"suppressDialogs", &Self::suppressDialogs),
        Prop(L"wantReturn", &Self::wantReturn),
        Event<void(Str, bool&)>(L"onNavigate", &Self::onNavigate),
    };
    return map;
}

// Returns 1 on success and 0 if the platform has no creator for browsers or the creator gives no
// element. The handlers are filled in first because the creator receives them.
int WBrowser::CreateItem(_ICmnUI_UIItemContainer& container) {
    IPlatformBrowserControl::RequestHandlers requests;
    IPlatformBrowserControl::EventHandlers events;
    InitializeCommonHandlers(events.common, requests.common);
    events.onNavigate = [this](const Str& url) { return OnNavigating(url); };
    events.onCompleted = [this](const Str& url) { OnNavigated(url); };
    events.onPageSource = [this](const Str& text) { WriteBack(source, text); };
    // These handlers read the property on each call, so a later change takes effect without a new
    // element.
    requests.openLinksExternally = [this] { return openExternal == 1; };
    requests.preventHotKeys = [this] { return preventHotkeys == 1; };
    requests.noContextMenu = [this] { return noContextMenu == 1; };
    OnItemCreated();

    PEHandle parent;
    container.GetPlatformWindow(parent);
    const auto& create = GetPlatformElementCreators().browserControl;
    element = create ? create(parent, requests, events) : nullptr;
    if (!element) return 0;
    // A new element has no zoom yet. OnNavigated applies it when the first page is complete.
    isZoomApplied = false;
    wantReturn.Update(false);
    stylesheet.Update(true);
    appStyles.InitValue();
    ApplyStyles();
    return 1;
}

LayoutProperties WBrowser::CalculateLayoutProperties(CMNUI_DOCK_POSITION) {
    LayoutProperties properties;
    // At least 100 by 100 units, scaled for the display, with no upper limit, so the browser takes
    // whatever space the layout can give.
    properties.preferred = properties.minimum = DpiScale::ScaleSize(GetLayoutMetrics(), 100, 100);
    properties.maximum = {std::max(properties.minimum.cx, LayoutProperties::endless),
                          std::max(properties.minimum.cy, LayoutProperties::endless)};
    properties.StretchHorizontally();
    properties.StretchVertically();
    return properties;
}

// The zoom factor is derived from the layout metrics, so it has to be set again when they change.
void WBrowser::InvalidateLayoutMetrics() {
    ApplyZoom();
    WItemBase::InvalidateLayoutMetrics();
    ApplyStyles();
}

void WBrowser::ApplyZoom() {
    if (!element) return;
    // The factor is a percentage: 100 at normal scale, 150 at a scale of 1.5.
    element->SetZoomFactor(DpiScale::ScaleHorizontal(GetLayoutMetrics(), 100));
    isZoomApplied = true;
}

// A data source runs a command of the browser, such as "refresh", by setting the property of that name. After
// the command, the browser resets the property to 0. A browser that may come from an imported workspace does
// not reset the property, because such a browser must not change data sources.

void WBrowser::RunCommand(ITamsoBinding<int>& command, void (IPlatformBrowserControl::*run)()) {
    // Zero means that no command is pending. This also makes the reset to 0 harmless if it leads
    // back here.
    if (!command.GetValue()) return;
    // Running the command can destroy this item. In that case the property must not be touched any
    // more.
    const auto alive = TmsUtils::GetWeak<WCmnUI_UIItem>(this);
    if (element) (element.get()->*run)();
    if (alive) WriteBack(command, 0);
}
void WBrowser::OnRefreshChanged() { RunCommand(refresh, &IPlatformBrowserControl::Refresh); }
void WBrowser::OnNavigateBackChanged() { RunCommand(navigateBack, &IPlatformBrowserControl::GoBack); }
void WBrowser::OnNavigateFwdChanged() { RunCommand(navigateFwd, &IPlatformBrowserControl::GoForward); }
void WBrowser::OnPrintChanged() {
    // An item that may come from an imported workspace must not print: the print dialog could open without
    // any action by the user.
    if (!isForeign) RunCommand(print, &IPlatformBrowserControl::Print);
}

// Navigation

void WBrowser::OnHrefChanged() {
    // For an item that may come from an imported workspace, the bound readAccessUrl is ignored and
    // the page gets no access to files.
    const Str readable = isForeign ? Str(TmsBrowser::kNoFiles) : readAccessUrl.GetValue();
    if (element) element->Navigate(INIGetApplicationPath(href), readable);
}

// Returns true to cancel the navigation and false to let it go on.
bool WBrowser::OnNavigating(const Str& url) {
    if (suppressDialogs && element) element->SuppressDialogs(true);
    const bool isAvailable = CanUseInternet();
    // Stores the new state and compares it with the old one in a single step: stored true and now
    // false gives hasChanged true.
    const bool hasChanged = std::exchange(isInternetAvailable, isAvailable) != isAvailable;
    if (!isAvailable && EqualsNoCase(url.Left(4), L"http")) {
        if (!isForeign)  // a page from an imported workspace could show this message hundreds of times
            MessageBoxW::Show(Resources::GetString(kOfflineText).c_str(),
                              Resources::GetString(offlineCaption).c_str(), 0);
        return true;
    }
    const auto alive = TmsUtils::GetWeak<WCmnUI_UIItem>(this);
    // Kept in a local variable, so that it can still be read if the event handler destroys the
    // item.
    bool isCancelled = false;
    if (!url.IsEmpty() && !isForeign && onNavigate.GetEventBind()->IsBound())
        onNavigate.FireAs<void(Str, bool&)>(url, isCancelled);
    // A destroyed item counts as cancelled, and the return comes before any member is used again.
    if (isCancelled || !alive) return true;
    // After a change of connection the sheet is set even if appStyles is off, because the rules
    // that hide online content depend on the connection.
    if (element && (hasChanged || appStyles)) element->SetStyleSheet(GetStyles());
    return false;
}

void WBrowser::OnNavigated(const Str& url) {
    if (!isZoomApplied) ApplyZoom();
    const auto alive = TmsUtils::GetWeak<WCmnUI_UIItem>(this);
    // Each write can run code of a data source that destroys the item or releases the element, so
    // both are tested again before every further step.
    WriteBack(href, url);
    if (alive && element) WriteBack(canNavigateBack, element->CanGoBack());
    if (alive && element) WriteBack(canNavigateFwd, element->CanGoForward());
    if (alive && element) element->AfterNavigate();
}

// Style sheets

TmsStringT<wchar_t> WBrowser::GetStyles() const {
    // The order matters: where rules are equally specific, the later one wins in CSS, so the bound
    // stylesheet can override the page styles and the offline rules.
    Str styles = Internal::GetPageStyles();
    if (!isInternetAvailable)
        styles +=
            L".OnlineContent { display: none; }\n.LearnMoreHint { display: none; }\n"
            L".LearnMore { display: none; }\n";
    return styles + stylesheet.GetValue();
}

void WBrowser::ApplyStyles() {
    // With appStyles off, the pages keep their own look.
    if (!element || !appStyles) return;
    element->SetStyleSheet(GetStyles());
}

void WBrowser::OnColorSchemeChanged() {
    WItemBase::OnColorSchemeChanged();
    // The element holds the text of the earlier sheet, so a new one is built and set after the
    // base class has handled the change.
    if (element && appStyles) element->SetStyleSheet(GetStyles());
}

}  // namespace Framework::UI::Experimental
