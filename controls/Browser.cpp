/*
 * Hosts the Internet Explorer control as an item with bindable properties. A changed property
 * navigates or runs a command; in return, browser events write back the address and the back and
 * forward states, and the page's HTML is written when the window is destroyed or the program shuts
 * down. A foreign item gets no write-backs, no click or navigation events and no external object.
 * Handlers and data sources may destroy the browser in the middle of a method, so methods hold an
 * Alive guard and test it before they touch members again.
 */
#include "controls/Browser.h"

#include "core/DpiScale.h"
#include "core/HostDependencies.h"
#include "core/RegistryIoPolicy.h"
#include "platform/kernel/modules.h"
#include "platform/kernel/registry.h"
#include "platform/kernel/shell.h"
#include "platform/ole/memory.h"
#include "platform/utils/keyboard.h"

using TmsUtils::MakeDelegate;

namespace {

// Never used by name: constructing it at program start registers the factory for the element
// "browser".
const ElementRegistration<ElementFactory<WBrowser>> browser_factoryfactory(L"browser");

constexpr int noEmulation = -1;

// QueryInterface returns a reference that the caller owns, so it is attached without another
// AddRef. A null object or an unsupported interface gives null. The cast is unchecked: `iid` must
// be the ID of T.
template <class T>
TmsUtils::comlike_ptr<T> QueryFor(IUnknown* object, const GUID& iid) {
    void* found = nullptr;
    if (object && object->QueryInterface(iid, &found) != S_OK) found = nullptr;
    return TmsUtils::comlike_ptr<T>::Attach(static_cast<T*>(found));
}

// Owns a BSTR for the length of a call. Not copyable, because two owners would free the same
// string twice.
class ScriptText {
public:
    explicit ScriptText(const wchar_t* text) : text(SysAllocString(text)) {}
    ~ScriptText() { SysFreeString(text); }
    ScriptText(const ScriptText&) = delete;
    ScriptText& operator=(const ScriptText&) = delete;
    operator BSTR() const { return text; }

private:
    BSTR text;
};

// Unless `mode` is noEmulation, writes to the registry which browser version is emulated for this program.
// The destructor restores the former value, or writes 0 if there was none.
class BrowserEmulation {
public:
    explicit BrowserEmulation(int mode) : isSet(mode != noEmulation) {
        if (!isSet) return;
        // Must come before Write, which overwrites the value that the destructor puts back.
        former = Read();
        Write(static_cast<DWORD>(mode));
    }
    ~BrowserEmulation() {
        if (isSet) Write(former);
    }
    BrowserEmulation(const BrowserEmulation&) = delete;
    BrowserEmulation& operator=(const BrowserEmulation&) = delete;

private:
    static constexpr const wchar_t* path =
        L"Software\\Microsoft\\Internet Explorer\\Main\\FeatureControl\\FEATURE_BROWSER_EMULATION";

    // The registry value is named after the program's file, without its folder.
    static std::wstring ProgramName() {
        wchar_t program[1024] = {};
        GetModuleFileNameW(nullptr, program, 1024);
        return SystemIO::Path::GetFileName(program).ToStdString();
    }
    static DWORD Read() {
        HKEY key = nullptr;
        if (RegOpenKeyExW(HKEY_CURRENT_USER, path, 0, KEY_READ, &key) != ERROR_SUCCESS) return 0;
        // On input `size` is the room in `value`, so a longer value makes the query fail and
        // counts as none.
        DWORD value = 0, type = 0, size = sizeof value;
        const bool isRead =
            RegQueryValueExW(key, ProgramName().c_str(), nullptr, &type, &value, &size) == ERROR_SUCCESS;
        RegCloseKey(key);
        // A value of another type also counts as none.
        return isRead && type == REG_DWORD ? value : 0;
    }
    static void Write(DWORD value) {
        HKEY key = nullptr;
        // Creates the key if it is missing. A failure is ignored, and the page is then shown
        // without the emulation.
        if (RegCreateKeyExW(HKEY_CURRENT_USER, path, 0, nullptr, 0, KEY_ALL_ACCESS, nullptr, &key, nullptr) !=
            ERROR_SUCCESS)
            return;
        RegSetValueExW(key, ProgramName().c_str(), 0, REG_DWORD, &value, sizeof value);
        RegCloseKey(key);
    }

    const bool isSet;
    DWORD former = 0;
};

// Turns off the user's navigation sound as long as the object exists, because it is the program that
// navigates.
class SilentNavigation {
public:
    // Keeps the former sound for the destructor. If none was set, neither of them writes anything.
    SilentNavigation() {
        if (setting.Read(Name(), sound) && !sound.IsEmpty()) setting.Write(Name(), L"");
    }
    ~SilentNavigation() {
        if (!sound.IsEmpty()) setting.Write(Name(), sound);
    }
    SilentNavigation(const SilentNavigation&) = delete;
    SilentNavigation& operator=(const SilentNavigation&) = delete;

private:
    static TmsStringT<wchar_t> Name() { return {}; }  // no name: the default value of the registry key

    TmsPref::RegistryIoPolicy setting{
        L"HKEY_CURRENT_USER\\AppEvents\\Schemes\\Apps\\Explorer\\Navigating\\.Current\\"};
    TmsStringT<wchar_t> sound;
};

// Browser shortcuts that make no sense in a page that belongs to a program: open, new, print and find.
HACCEL GetSwallowedKeys() {
    // Created at the first call and kept until the program ends. If the creation fails, the handle
    // stays null and the next call tries again.
    static HACCEL keys = nullptr;
    if (!keys) {
        // FVIRTKEY compares key codes, not characters, so the state of Caps Lock does not matter.
        // The command 0 has no meaning of its own: what counts is that the key is taken.
        constexpr BYTE control = FVIRTKEY | FCONTROL;
        const ACCEL entries[] = {{control, 'O', 0}, {control, 'N', 0}, {control, 'P', 0}, {control, 'F', 0}};
        keys = CreateAcceleratorTableW(entries, 4);
    }
    return keys;
}

}  // namespace

// The properties with a delegate act as soon as they change. Others, such as `noContextMenu`, are
// read at the moment they are needed.
WBrowser::WBrowser(WCmnUI_GlobalItemProperties& properties)
    : ClassicControl(properties),
      href(MakeDelegate<&WBrowser::OnHrefChanged>(this)),
      refresh(MakeDelegate<&WBrowser::OnRefreshChanged>(this)),
      navigateBack(MakeDelegate<&WBrowser::OnNavigateBackChanged>(this)),
      navigateFwd(MakeDelegate<&WBrowser::OnNavigateFwdChanged>(this)),
      print(MakeDelegate<&WBrowser::OnPrintChanged>(this)),
      idispatch(MakeDelegate<&WBrowser::OnDispatchChanged>(this)),
      isForeign(Framework::Internal::IsForeign(properties)),
      shutdownListener([this] { OnShuttingDown(); }) {}

WBrowser::~WBrowser() {
    if (const auto notify = TmsFrmWk::ObjectModelDependency().onBrowserDestroyed) {
        // Its own reference keeps the object alive during the call, whatever happens to `external`
        // meanwhile.
        const Ref<IDispatch> held = external;
        notify(held);
    }
    // The event handler refers to this browser, so the page must not be able to call it any
    // longer.
    DisconnectEvents();
}

BindingMap WBrowser::GetBindingMap() {
    using Self = WBrowser;
    static const BindingMapDestructor map{
        Prop(L"href", &Self::href),
        Prop(L"source", &Self::source),
        Prop(L"refresh", &Self::refresh),
        Prop(L"navigateBack", &Self::navigateBack),
        Prop(L"navigateFwd", &Self::navigateFwd),
        Prop(L"canNavigateBack", &Self::canNavigateBack),
        Prop(L"canNavigateFwd", &Self::canNavigateFwd),
        Prop(L"print", &Self::print),
        Prop(L"editable", &Self::editable),
        Prop(L"idispatch", &Self::idispatch),
        Prop(L"appStyles", &Self::appStyles, 1),
        Prop(L"openExternal", &Self::openExternal),
        Prop(L"stylesheet", &Self::stylesheet),
        Prop(L"wantReturn", &Self::wantReturn),
        Prop(L"noContextMenu", &Self::noContextMenu),
        Prop(L"preventHotkeys", &Self::preventHotkeys, 1),
        Prop(L"suppressDialogs", &Self::suppressDialogs),
        Prop(L"wantEventHandler", &Self::wantEventHandler),
        Prop(L"IEEmulateMode", &Self::IEEmulateMode, noEmulation),
        Event<void(Str, bool&)>(L"onNavigate", &Self::onNavigate),
        Event<void(IHTMLEventObj*)>(L"onClick", &Self::onClick),
        Event<void(IHTMLEventObj*)>(L"onDblClick", &Self::onDblClick),
    };
    return map;
}

int WBrowser::CreateItem(CWnd* parent) {
    OnItemCreated();
    // These values must be current before the window exists: the control asks for the styles
    // through OnGetHostInfo and for the wanted keys through OnGetDlgCode.
    stylesheet.Update(true);
    wantReturn.InitValue();
    appStyles.InitValue();
    IEEmulateMode.InitValue();
    // A new window has a new browser without zoom, so the next completed navigation has to apply
    // it again.
    isZoomApplied = false;
    if (!Create(nullptr, nullptr, WS_CHILD | WS_VISIBLE | WS_TABSTOP, GetLayoutRect(), parent,
                GetCommandID()))
        return 0;
    window = this;
    return WCmnUI_UIItem_Wnd::CreateItem(parent);
}

Framework::LayoutProperties WBrowser::CalculateLayoutProperties(CMNUI_DOCK_POSITION) {
    Framework::LayoutProperties properties;
    // 100 by 100 units at normal scale, for example 150 by 150 at 150 percent.
    properties.preferred = properties.minimum = DpiScale::ScaleSize(GetLayoutMetrics(), 100, 100);
    // Keeps the maximum from falling below the scaled minimum.
    properties.maximum = {std::max(properties.minimum.cx, Framework::LayoutProperties::endless),
                          std::max(properties.minimum.cy, Framework::LayoutProperties::endless)};
    properties.StretchHorizontally();
    properties.StretchVertically();
    return properties;
}

void WBrowser::InvalidateLayoutMetrics() {
    // The zoom is derived from the layout metrics, so it has to follow when they change.
    ApplyZoom();
    WCmnUI_UIItem_Wnd::InvalidateLayoutMetrics();
}

void WBrowser::ApplyZoom() {
    IWebBrowser2* const browser = GetBrowser();
    // `isZoomApplied` stays false here, so OnNavigateComplete2 tries again later.
    if (!browser) return;
    VARIANT percent;
    percent.vt = VT_I4;
    // Scaling 100 gives the percentage itself: 150 at a scale of 150 percent.
    percent.lVal = DpiScale::ScaleHorizontal(GetLayoutMetrics(), 100);
    browser->ExecWB(OLECMDID_OPTICAL_ZOOM, OLECMDEXECOPT_DODEFAULT, &percent, nullptr);
    isZoomApplied = true;
}

// Properties

void WBrowser::OnHrefChanged() {
    // This object and `silence` must both exist during Navigate2. They are destroyed in reverse
    // order, so the sound returns first, then the registry value.
    const BrowserEmulation emulation(IEEmulateMode);
    const Str address = INIGetApplicationPath(href);
    const SilentNavigation silence;
    Navigate2(address.c_str());
}

// Writes a value to the data source of the property, unless the item is foreign (see IsForeign).
template <class T, class Value>
void WBrowser::WriteBack(ITamsoBinding<T>& property, const Value& value) {
    // Callers need no check of their own for foreign items. The write may destroy the browser, so
    // they must test Alive before they use a member afterwards.
    if (!isForeign) property.WriteAtOnce(value);
}

// If a command property such as "refresh" is not 0, executes the command, then resets the property with
// WriteBack.
template <class F>
void WBrowser::RunCommand(ITamsoBinding<int>& command, F&& run) {
    // Also ends a recursion: if resetting the property calls its handler again, the value is 0 and
    // nothing runs.
    if (!command.GetValue()) return;
    const Alive alive(this);
    // Without a browser the command is dropped, but the property is still reset, so it does not
    // run later.
    if (IWebBrowser2* const browser = GetBrowser()) run(*browser);
    // `command` is a member of the browser, so it is gone if running the command destroyed the
    // item.
    if (alive) WriteBack(command, 0);
}
void WBrowser::OnRefreshChanged() {
    RunCommand(refresh, [](IWebBrowser2& browser) { browser.Refresh(); });
}
void WBrowser::OnNavigateBackChanged() {
    RunCommand(navigateBack, [](IWebBrowser2& browser) { browser.GoBack(); });
}
void WBrowser::OnNavigateFwdChanged() {
    RunCommand(navigateFwd, [](IWebBrowser2& browser) { browser.GoForward(); });
}
void WBrowser::OnPrintChanged() {
    if (isForeign) return;  // otherwise an imported page could open the print dialog
    RunCommand(print, [](IWebBrowser2& browser) {
        browser.ExecWB(OLECMDID_PRINT, OLECMDEXECOPT_PROMPTUSER, nullptr, nullptr);
    });
}
// OnGetExternal prefers this object and makes one of its own only if it is null.
void WBrowser::OnDispatchChanged() { external = idispatch.GetValue(); }

// Navigation

void WBrowser::OnBeforeNavigate2(const wchar_t* url, DWORD flags, const wchar_t*, const std::string&,
                                 const wchar_t*, BOOL* cancel) {
    constexpr DWORD fromHyperlink = 0x40;
    constexpr std::wstring_view unsafe = L"unsafe:", outside = L"external:", command = L"hvxcmd:";
    // Set at each navigation, so a change of `suppressDialogs` to true takes effect with the next
    // page.
    if (suppressDialogs && GetBrowser()) GetBrowser()->put_Silent(VARIANT_TRUE);
    std::wstring address = url;
    // Only clicked links and "hvxcmd:" addresses are offered to `onNavigate`; other navigations go
    // ahead without a question.
    if (!(flags & fromHyperlink) && !address.starts_with(command)) return;

    const Alive alive(this);
    bool isCancelled = false;
    if (!isForeign && onNavigate.GetEventBind()->IsBound())
        onNavigate.FireAs<void(Str, bool&)>(Str(url), isCancelled);
    // The handler may have destroyed the browser. `cancel` belongs to the caller and can still be
    // written, but members cannot be read.
    if (isCancelled || !alive) {
        *cancel = TRUE;
        return;
    }
    // Turns "unsafe:external:..." into "external:...". Only the local copy changes: an address
    // without "external:" is still loaded as the control gave it.
    if (address.starts_with(unsafe)) address.erase(0, unsafe.size());
    if (!address.starts_with(outside)) return;

    *cancel = TRUE;
    const Str target = SystemIO::URL::Unescape(address.substr(outside.size()));
    // ShellExecuteW opens files and programs as well, so only a web address from a requested
    // navigation is passed on. If it is refused, the navigation in the control remains cancelled.
    if (IsNavigationRequested() && SystemIO::URL::IsWebAddress(target))
        ShellExecuteW(m_hWnd, nullptr, target.c_str(), nullptr, nullptr, SW_SHOWNORMAL);
}

void WBrowser::OnNavigateComplete2(const wchar_t* url) {
    // Needed only once per window; later changes of the scale go through InvalidateLayoutMetrics.
    if (!isZoomApplied) ApplyZoom();
    const Alive alive(this);
    // Stores the address that was reached, which after a redirect differs from the one requested.
    WriteBack(href, Str(url));
    if (!alive || !editable) return;
    // The design mode belongs to the document, so it is turned on again after each navigation.
    if (const auto document = GetDocument()) document->put_designMode(ScriptText(L"On"));
}

void WBrowser::OnDocumentComplete(const wchar_t* url) {
    CHtmlView::OnDocumentComplete(url);
    // The control reports completion for each frame as well as for the page, so this may run
    // several times for one page. Without disconnecting first, the former connection would be left
    // behind.
    DisconnectEvents();
    if (wantEventHandler && !isForeign) ConnectEvents();
}

void WBrowser::OnCommandStateChange(LONG command, BOOL enable) {
    // `command` can match only one of the two lines, so no member is touched after a write that
    // destroyed the browser.
    if (command == CSC_NAVIGATEFORWARD) WriteBack(canNavigateFwd, enable);
    if (command == CSC_NAVIGATEBACK) WriteBack(canNavigateBack, enable);
}

// The document

TmsUtils::comlike_ptr<IHTMLDocument2> WBrowser::GetDocument() const {
    // GetHtmlDocument returns a reference that the caller must release. The query gives null if
    // the control shows something other than HTML.
    const auto document = Ref<IDispatch>::Attach(GetHtmlDocument());
    return QueryFor<IHTMLDocument2>(document, IID_IHTMLDocument2);
}

// Returns the page's HTML, or an empty text if there is neither a page nor an address. nullopt: the page
// cannot be read, for example because it is not loaded yet.
std::optional<TmsStringT<wchar_t>> WBrowser::GetPageSource() const {
    const auto document = GetDocument();
    // Without a document, an address means that the page is not there yet, so the result is
    // nullopt and WriteSource leaves the source as it is.
    if (!document) return href.GetValue().IsEmpty() ? std::optional<Str>(L"") : std::nullopt;
    IHTMLElement *body = nullptr, *root = nullptr;
    if (document->get_body(&body) != S_OK || !body) return {};
    const auto heldBody = Ref<IHTMLElement>::Attach(body);
    // The parent of the body is the html element, whose outer HTML also contains the head.
    if (body->get_parentElement(&root) != S_OK || !root) return {};
    const auto heldRoot = Ref<IHTMLElement>::Attach(root);
    BSTR html = nullptr;
    if (root->get_outerHTML(&html) != S_OK) return {};
    // Empty HTML counts as unreadable, so it does not overwrite the source.
    if (!html || !*html) return SysFreeString(html), std::nullopt;
    // The outer HTML of an element does not include the document type, so a fixed one is put in
    // front.
    const Str text = Str(L"<!DOCTYPE HTML PUBLIC \"-//W3C//DTD HTML 4.01//EN\" "
                         L"\"http://www.w3.org/TR/html4/strict.dtd\">\n") +
                     html;
    SysFreeString(html);
    return text;
}

// Looks up the document's connection point for its events and registers a new handler there. If a
// step before Advise fails, no handler is created and the page works without events.
void WBrowser::ConnectEvents() {
    const auto document = GetDocument();
    const auto points = QueryFor<IConnectionPointContainer>(document, IID_IConnectionPointContainer);
    IConnectionPoint* clicks = nullptr;
    if (!points || points->FindConnectionPoint(DIID_HTMLDocumentEvents2, &clicks) != S_OK || !clicks) return;
    const auto held = Ref<IConnectionPoint>::Attach(clicks);
    eventHandler = std::make_unique<WDocEventHandler>(*this);
    // FALSE requests the interface without an additional reference, since Advise takes its own. A
    // cookie of 0 stands for "not connected".
    if (clicks->Advise(eventHandler->GetIDispatch(FALSE), &eventCookie) != S_OK) eventCookie = 0;
    // Remembered because the browser may already show another document when the connection is
    // ended.
    eventDocument = document;
}

// Can be called repeatedly: the members are cleared before the connection is ended, so a second or
// nested call finds no cookie.
void WBrowser::DisconnectEvents() {
    const auto document = std::exchange(eventDocument, {});
    const DWORD cookie = std::exchange(eventCookie, 0);
    const auto points = QueryFor<IConnectionPointContainer>(document, IID_IConnectionPointContainer);
    IConnectionPoint* clicks = nullptr;
    if (cookie && points && points->FindConnectionPoint(DIID_HTMLDocumentEvents2, &clicks) == S_OK && clicks)
        Ref<IConnectionPoint>::Attach(clicks)->Unadvise(cookie);
    // Not before Unadvise, because until then the page may call the handler.
    eventHandler.reset();
}

// Without EnableAutomation the object has no IDispatch to give to Advise. The browser owns this
// object, so the reference stays valid.
WDocEventHandler::WDocEventHandler(WBrowser& browser) : browser(browser) { EnableAutomation(); }

std::span<const AFX_DISPMAP_ENTRY> WDocEventHandler::GetDispatchMap() const {
    // Pairs the event IDs with methods; the document's other events have no entry and go
    // unhandled.
    static constexpr AFX_DISPMAP_ENTRY map[] = {
        OnAutomation<&WDocEventHandler::OnClick>(L"HTMLELEMENTEVENTS2_ONCLICK",
                                                 DISPID_HTMLELEMENTEVENTS2_ONCLICK),
        OnAutomation<&WDocEventHandler::OnDblClick>(L"HTMLELEMENTEVENTS2_ONDBLCLICK",
                                                    DISPID_HTMLELEMENTEVENTS2_ONDBLCLICK)};
    return map;
}

// Firing the event may destroy the browser and with it this object, so nothing may follow.
void WDocEventHandler::OnClick(IDispatch* event) {
    // The local reference keeps the event object alive while the handler runs.
    const auto click = QueryFor<IHTMLEventObj>(event, IID_IHTMLEventObj);
    if (click && browser.onClick.GetEventBind()->IsBound())
        browser.onClick.FireAs<void(IHTMLEventObj*)>(click.get());
}
void WDocEventHandler::OnDblClick(IDispatch* event) {
    const auto click = QueryFor<IHTMLEventObj>(event, IID_IHTMLEventObj);
    if (click && browser.onDblClick.GetEventBind()->IsBound())
        browser.onDblClick.FireAs<void(IHTMLEventObj*)>(click.get());
}

// Scripts

Framework::Internal::VariantDataBind* WBrowser::GetDataBind(const Str& dataSource, const Str& property) {
    return GetVariantDataBind(scriptBinds, GetDataContext(), dataSource, property);
}
Framework::Internal::VariantEventBind* WBrowser::GetEventBind(const Str& dataSource, const Str& event) {
    return GetVariantEventBind(scriptBinds, GetDataContext(), dataSource, event);
}

void WBrowser::ExecScript(const wchar_t* code, const wchar_t* language) {
    const auto document = GetDocument();
    IHTMLWindow2* scripts = nullptr;
    // Does nothing if there is no HTML page, so the caller does not learn whether the script ran.
    if (!document || document->get_parentWindow(&scripts) != S_OK || !scripts) return;
    // The temporary strings live until execScript returns. Its result is ignored.
    Ref<IHTMLWindow2>::Attach(scripts)->execScript(ScriptText(code), ScriptText(language), nullptr);
}

HRESULT WBrowser::OnGetExternal(IDispatch** given) {
    if (isForeign) return E_FAIL;
    const auto make = TmsFrmWk::ObjectModelDependency().makeExternalObject;
    // The object is made at the first request and then kept. If the hook yields null, this request
    // fails and the next one tries again.
    if (!external && make) {
        IDispatch* made = nullptr;
        make(this, made);
        external = Ref<IDispatch>::Attach(made);
    }
    *given = Ref<IDispatch>(external).Detach();
    // The page receives a reference of its own, while `external` keeps another.
    return *given ? S_OK : E_FAIL;
}

// Requests of the page

HRESULT WBrowser::OnGetHostInfo(DOCHOSTUIINFO* info) {
    *info = {.cbSize = sizeof(DOCHOSTUIINFO), .dwFlags = DOCHOSTUIFLAG_DPI_AWARE};
    if (!appStyles) return S_OK;
    // The item's own stylesheet comes last, so it wins over application rules of equal weight.
    const Str styles = Framework::Internal::GetPageStyles() + stylesheet.GetValue();
    if (styles.IsEmpty()) return S_OK;
    // Includes the terminating zero: 3 characters need 4 * 2 = 8 bytes.
    const size_t length = static_cast<size_t>(styles.GetLength()) + 1;
    // The control frees this memory itself, so it must come from the COM allocator. If the
    // allocation fails, the page is shown without these styles.
    info->pchHostCss = static_cast<wchar_t*>(CoTaskMemAlloc(length * sizeof(wchar_t)));
    if (info->pchHostCss) std::copy_n(styles.c_str(), length, info->pchHostCss);
    return S_OK;
}

HRESULT WBrowser::OnShowContextMenu(DWORD kind, POINT* point, IUnknown* commands, IDispatch* object) {
    // S_OK tells the control that the menu has been dealt with, so it shows none.
    return noContextMenu ? S_OK : CHtmlView::OnShowContextMenu(kind, point, commands, object);
}

// Keys

HRESULT WBrowser::OnTranslateAccelerator(MSG* message, const GUID*, DWORD) {
    // S_OK means that the key is used up, S_FALSE that the page gets it. The program's top window
    // is asked first, so its shortcuts win unless the page needs the key for editing or Return.
    CWnd* const top = CWnd::FromHandle(::GetAncestor(m_hWnd, GA_ROOT));
    const Alive alive(this);
    const auto key = static_cast<unsigned>(message->wParam);
    // Alt is excluded because AltGr is reported as Ctrl+Alt and types characters.
    const bool isEditing = key >= 'A' && key <= 'Z' && IsDown(VK_CONTROL) && !IsDown(VK_MENU) &&
                           UsesKey(DLGC_HASSETSEL | Keys_Text, key);  // text shortcuts such as Ctrl+C
    const bool isForPage = isEditing || (key == VK_RETURN && wantReturn);
    if (!preventHotkeys && !isForPage && top && top->PreTranslateMessage(message)) return S_OK;
    // The program's shortcut may have closed this window, so the key must not be processed any
    // further.
    if (!alive) return S_OK;
    const HACCEL keys = GetSwallowedKeys();
    // Comes after the program's turn, so the program can still use a key such as Ctrl+F for
    // itself.
    return keys && TranslateAcceleratorW(m_hWnd, keys, message) ? S_OK : S_FALSE;
}

// Offers the message to the page first, which calls back OnTranslateAccelerator for its keys, and
// then to the parent window.
BOOL WBrowser::PreTranslateMessage(MSG* message) {
    const Alive alive(this);
    if (const auto active = GetActiveObject(); active && active->TranslateAccelerator(message) == S_OK)
        return TRUE;
    CWnd* const parent = alive ? CWnd::GetParent() : nullptr;
    // A destroyed browser reports the message as handled; one that merely has no parent reports it
    // as not handled.
    if (!parent) return !alive;
    return parent->PreTranslateMessage(message);
}

TmsUtils::comlike_ptr<IOleInPlaceActiveObject> WBrowser::GetActiveObject() const {
    return QueryFor<IOleInPlaceActiveObject>(GetBrowser(), IID_IOleInPlaceActiveObject);
}

// The window

const AFX_MSGMAP* WBrowser::GetMessageMap() const {
    // Messages without an entry here go on to the map of CHtmlView.
    static const AFX_MSGMAP map(CHtmlView::GetMessageMap(), {
                                                                On<WM_DESTROY, &WBrowser::OnDestroy>(),
                                                                On<WM_GETDLGCODE, &WBrowser::OnGetDlgCode>(),
                                                            });
    return &map;
}

// Returns only the keys that the control wants in addition to those of the page.
LRESULT WBrowser::OnGetDlgCode(WPARAM, LPARAM) {
    return (wantReturn ? Keys_Return : 0) | (preventHotkeys ? Keys_All : 0);
}

// Writes the page's HTML to `source`. Silent mode suppresses the dialogs of the page, because an open one
// would block the reading.
void WBrowser::WriteSource() {
    // Saves reading the page if the result could not be stored.
    if (isForeign || !source.IsWritable()) return;
    if (GetBrowser()) GetBrowser()->put_Silent(VARIANT_TRUE);
    if (const auto text = GetPageSource()) WriteBack(source, *text);
}

void WBrowser::OnDestroy() {
    const Alive alive(this);
    // The order matters: the clicks are disconnected first, then the HTML is read while the page
    // still exists, and only then does the base class tear it down.
    DisconnectEvents();
    // After OnShuttingDown the HTML is already written and the page is gone, so it is not read
    // again.
    if (!isPageDestroyed) WriteSource();
    if (alive) CHtmlView::OnDestroy();
}

// Destroys only the page: the item stays until its container deletes it.
void WBrowser::OnShuttingDown() {
    HWND page = nullptr;
    // Yields the window of the page inside the control, not that of the item. Without one, only
    // the external object is released.
    if (const auto active = GetActiveObject(); active && active->GetWindow(&page) == S_OK) {
        const Alive alive(this);
        WriteSource();
        if (!alive) return;
        // Set before the window is destroyed, so that an OnDestroy during or after that does not
        // write the source a second time.
        isPageDestroyed = true;
        ::DestroyWindow(page);
        // Messages sent while the page is destroyed may have deleted the browser, and `external`
        // with it.
        if (!alive) return;
    }
    external = {};  // not earlier, because the page's scripts may use it until the page is destroyed
}
