// The browser control, which contains a PageWindow, and the interfaces of its document.
#include "platform/pages.h"

#include "platform/ole/counted.h"
#include "platform/ole/memory.h"
#include "platform/pages/page-window.h"
#include "platform/utils/string.h"

#include <array>
#include <map>

using namespace TmsBrowser;

namespace {

// Makes a new text that the receiver must free with SysFreeString.
BSTR NewText(const std::string& text) { return SysAllocString(TmsPlatform::FromUtf8(text).c_str()); }

using TmsOle::Counted;

// An object that offers no members to scripts.
template <class Interface>
class Object : public Counted<Interface> {
public:
    using Counted<Interface>::Counted;
    HRESULT GetIDsOfNames(const wchar_t* const*, UINT, DISPID*) override { return DISP_E_UNKNOWNNAME; }
    HRESULT Invoke(DISPID, WORD, DISPPARAMS*, VARIANT*) override { return DISP_E_MEMBERNOTFOUND; }
};

// Shares ownership of the page's element, so it stays usable after the page has moved on. Every
// request makes a new wrapper, so two pointers may differ although they stand for the same
// element.
class Element : public Object<IHTMLElement> {
public:
    explicit Element(std::shared_ptr<PageElement> element)
        : Object(IID_IHTMLElement), element(std::move(element)) {}

    HRESULT get_parentElement(IHTMLElement** parent) override {
        // An element without a parent gives S_OK and null, so callers must test the pointer, not
        // just the result.
        const auto above = element->GetParent();
        *parent = above ? new Element(above) : nullptr;
        return S_OK;
    }
    HRESULT get_outerHTML(BSTR* html) override {
        *html = NewText(element->GetOuterHtml());
        return S_OK;
    }

private:
    std::shared_ptr<PageElement> element;
};

class Event : public Object<IHTMLEventObj> {
public:
    explicit Event(std::shared_ptr<PageElement> element)
        : Object(IID_IHTMLEventObj), element(std::move(element)) {}
    HRESULT get_srcElement(IHTMLElement** source) override {
        *source = new Element(element);
        return S_OK;
    }

private:
    std::shared_ptr<PageElement> element;
};

// Returns the window that shows the page, or null. Documents and script windows may outlive the browser
// control, so they only hold weak pointers to this function.
using FindWindowOfPage = std::function<PageWindow*()>;

// Looks up the page at each call. The lock fails once the browser control is gone, and the
// function returns null once the page's window is destroyed. The code runs in the page that the
// window shows at that moment.
class ScriptWindow : public Object<IHTMLWindow2> {
public:
    explicit ScriptWindow(std::weak_ptr<FindWindowOfPage> window)
        : Object(IID_IHTMLWindow2), window(std::move(window)) {}
    HRESULT execScript(BSTR code, BSTR language, VARIANT*) override {
        const auto find = window.lock();
        PageWindow* const page = find ? (*find)() : nullptr;
        if (page) page->RunScript(code ? code : L"", language ? language : L"");
        // Also reached when there was no page, so S_OK does not prove that the code ran.
        return S_OK;
    }

private:
    std::weak_ptr<FindWindowOfPage> window;
};

// Listeners for clicks, shared by the document and its connection points.
using Sinks = std::map<DWORD, TmsUtils::comlike_ptr<IUnknown>>;

class ConnectionPoint : public Counted<IConnectionPoint> {
public:
    explicit ConnectionPoint(std::shared_ptr<Sinks> sinks)
        : Counted(IID_IConnectionPoint), sinks(std::move(sinks)) {}
    HRESULT Advise(IUnknown* sink, DWORD* cookie) override {
        // Shared by the connection points of all documents, so cookies count up from 1 across them
        // and 0 is left to mean failure.
        static DWORD last = 0;
        *cookie = 0;
        if (!sink) return E_POINTER;
        *cookie = ++last;
        // The entry stays until Unadvise, or until the document and all its connection points are
        // gone.
        sinks->emplace(*cookie, TmsUtils::comlike_ptr<IUnknown>(sink));
        return S_OK;
    }
    HRESULT Unadvise(DWORD cookie) override { return sinks->erase(cookie) ? S_OK : E_FAIL; }

private:
    std::shared_ptr<Sinks> sinks;
};

// Both bases derive from IUnknown separately. The overrides of AddRef and Release send calls
// through either one to the single count in Counted.
class Document : public Object<IHTMLDocument2>, public IConnectionPointContainer {
public:
    Document(std::shared_ptr<PageDocument> page, std::weak_ptr<FindWindowOfPage> window)
        : Object(IID_IHTMLDocument2), page(std::move(page)), window(std::move(window)) {}

    const std::shared_ptr<PageDocument>& GetPage() const { return page; }
    void NotifyClick(const std::shared_ptr<PageElement>& element, bool isDoubleClick) {
        // Works on a copy, because a listener may call Advise or Unadvise while it handles the
        // click, which could invalidate the loop's position in the map. A listener removed during
        // the loop still gets this click.
        const Sinks listeners = *sinks;
        for (const auto& [cookie, sink] : listeners) {
            IDispatch* handler = nullptr;
            // Listeners that offer no IDispatch are skipped. The reference obtained here is
            // released at the end of each pass.
            if (sink->QueryInterface(IID_IDispatch, reinterpret_cast<void**>(&handler)) != S_OK || !handler)
                continue;
            VARIANT argument;
            argument.vt = VT_DISPATCH;
            // The variant owns the event's first reference, and VariantClear gives it back after
            // the call. A handler that wants to keep the event must add its own.
            argument.pdispVal = new Event(element);
            DISPPARAMS parameters{.rgvarg = &argument, .cArgs = 1};
            handler->Invoke(
                isDoubleClick ? DISPID_HTMLELEMENTEVENTS2_ONDBLCLICK : DISPID_HTMLELEMENTEVENTS2_ONCLICK,
                DISPATCH_METHOD, &parameters, nullptr);
            VariantClear(&argument);
            handler->Release();
        }
    }

    HRESULT QueryInterface(const GUID& iid, void** result) override {
        // This interface belongs to the second base, whose address differs from the first, so it
        // needs its own cast. The other ids are left to Counted.
        if (iid != IID_IConnectionPointContainer) return Object::QueryInterface(iid, result);
        *result = static_cast<IConnectionPointContainer*>(this);
        AddRef();
        return S_OK;
    }
    ULONG AddRef() override { return Object::AddRef(); }
    ULONG Release() override { return Object::Release(); }
    // Supports one set of events; others yield null and E_POINTER. Each call makes a new
    // connection point over the same map, so a cookie from one can be removed through another.
    HRESULT FindConnectionPoint(const GUID& events, IConnectionPoint** point) override {
        *point = events == DIID_HTMLDocumentEvents2 ? new ConnectionPoint(sinks) : nullptr;
        return *point ? S_OK : E_POINTER;
    }
    HRESULT get_body(IHTMLElement** body) override {
        const auto element = page->GetBody();
        *body = element ? new Element(element) : nullptr;
        return S_OK;
    }
    HRESULT put_designMode(BSTR mode) override {
        const auto find = window.lock();
        PageWindow* const shown = find ? (*find)() : nullptr;
        // A client may still hold the document of a former page, which must not switch the editing
        // of the page shown now. Every mode except "On", in upper or lower case, ends editing, and
        // so does null.
        if (shown && shown->GetDocument() == page)
            shown->SetEditable(mode && EqualsNoCase(TmsStringT<wchar_t>(mode), L"On"));
        return S_OK;
    }
    HRESULT get_parentWindow(IHTMLWindow2** result) override {
        *result = new ScriptWindow(window);
        return S_OK;
    }

private:
    std::shared_ptr<PageDocument> page;
    std::weak_ptr<FindWindowOfPage> window;
    std::shared_ptr<Sinks> sinks = std::make_shared<Sinks>();
};

}  // namespace

// Puts the page's window into two nested windows, because programs that look for it expect it at this depth.
class CHtmlView::Browser {
public:
    // Makes no windows yet, because a constructor could not report their failure; Create does
    // that. `control` merely stores the reference, as this object is still incomplete here.
    explicit Browser(CHtmlView& view) : view(view), control(*this) {}

    // Builds the chain view, frames[0], frames[1], page, in which each window is the parent of the
    // next. On false some of them may exist already, and CHtmlView::Create then discards them all.
    bool Create() {
        CRect rect;
        view.GetClientRect(rect);
        const wchar_t* const frameClass = AfxRegisterWndClass(0);
        CWnd* parent = &view;
        for (CWnd& frame : frames) {
            if (!frame.CreateEx(0, frameClass, L"", WS_CHILD | WS_VISIBLE | WS_CLIPCHILDREN, rect, parent, 0))
                return false;
            parent = &frame;
        }
        // The callbacks turn events of the page into calls of the view's virtual functions. They
        // capture `this`, which is valid because the Browser owns the page.
        page = PageWindow::Make(
            {.mayNavigate = [this](const std::wstring& address,
                                   bool byLink) { return MayNavigate(address, byLink); },
             .onNavigated =
                 [this](const std::wstring& address) { view.OnNavigateComplete2(address.c_str()); },
             .onCompleted = [this](const std::wstring& address) { view.OnDocumentComplete(address.c_str()); },
             .onHistoryChanged =
                 [this] {
                     // The first call may run code that deletes the view and this Browser with it.
                     // `page` and `view` may be touched again only if the view is still alive.
                     const CWnd::Alive alive(&view);
                     view.OnCommandStateChange(CSC_NAVIGATEFORWARD, page->CanGo(1));
                     if (alive) view.OnCommandStateChange(CSC_NAVIGATEBACK, page->CanGo(-1));
                 },
             .getStyles = [this] { return GetStyles(); },
             .onContextMenu =
                 [this](CPoint screen) {
                     return view.OnShowContextMenu(0, &screen, nullptr, nullptr) == S_OK;
                 },
             .onClick =
                 [this](const std::shared_ptr<PageElement>& element, bool isDoubleClick) {
                     // The copy keeps the document alive while listeners run, since one of them
                     // may load another page and cause `document` to be replaced.
                     const auto current = document;
                     // Listeners can be added only through a document from GetDocument. If nobody
                     // has requested one for the page shown, there is nobody to notify.
                     if (current && current->GetPage() == page->GetDocument())
                         current->NotifyClick(element, isDoubleClick);
                 },
             .getExternal =
                 [this] {
                     IDispatch* external = nullptr;
                     // The result can be ignored, because `external` stays null if the view offers
                     // nothing. Attach takes over the reference that the view has returned.
                     view.OnGetExternal(&external);
                     return TmsUtils::comlike_ptr<IDispatch>::Attach(external);
                 },
             .isForeign = [this] { return view.IsForeign(); },
             .onUnusable = [this] { PageWindow::Replace(page); }});
        return page->CreateIn(frames[1], rect);
    }
    void Resize() {
        CRect rect;
        view.GetClientRect(rect);
        // A client rectangle starts at 0, 0, so the same one fits at every level of the nesting.
        for (CWnd& frame : frames) frame.MoveWindow(rect);
        if (page) page->MoveWindow(rect);
    }
    // The PageWindow object can outlast its window. Checking the handle here makes GetControl,
    // GetDocument and the commands of Control treat a destroyed window as no page.
    PageWindow* GetPage() const { return page && page->m_hWnd ? page.get() : nullptr; }
    IWebBrowser2* GetControl() { return GetPage() ? &control : nullptr; }

    IDispatch* GetDocument() {
        const auto shown = GetPage() ? page->GetDocument() : nullptr;
        if (!shown) return nullptr;
        // Reuses the document while the same page is shown, so listeners added through an earlier
        // pointer keep getting clicks. After a navigation a new one is made, without listeners;
        // the old one lives on only as long as clients hold it.
        if (!document || document->GetPage() != shown)
            document = TmsUtils::comlike_ptr<Document>::Attach(new Document(shown, findPage));
        // This reference is for the caller; `document` keeps its own.
        document->AddRef();
        return static_cast<IHTMLDocument2*>(document.get());
    }

private:
    // Part of the view, so references are not counted.
    class Control : public IWebBrowser2, public IOleInPlaceActiveObject {
    public:
        explicit Control(Browser& browser) : browser(browser) {}

        // Offers no id for IWebBrowser2 itself; clients get that pointer from
        // CHtmlView::GetBrowser.
        HRESULT QueryInterface(const GUID& iid, void** result) override {
            if (iid == IID_IOleInPlaceActiveObject)
                *result = static_cast<IOleInPlaceActiveObject*>(this);
            else if (iid == IID_IUnknown || iid == IID_IDispatch)
                *result = static_cast<IWebBrowser2*>(this);
            else
                *result = nullptr;
            return *result ? S_OK : E_NOINTERFACE;
        }
        // Holding a reference does not prolong the life of this object: pointers to it become
        // invalid together with the Browser.
        ULONG AddRef() override { return 1; }
        ULONG Release() override { return 1; }
        HRESULT GetIDsOfNames(const wchar_t* const*, UINT, DISPID*) override { return DISP_E_UNKNOWNNAME; }
        HRESULT Invoke(DISPID, WORD, DISPPARAMS*, VARIANT*) override { return DISP_E_MEMBERNOTFOUND; }

        HRESULT put_Silent(VARIANT_BOOL silent) override {
            return Do([&](PageWindow& page) { page.SuppressDialogs(silent); });
        }
        HRESULT Refresh() override {
            return Do([](PageWindow& page) { page.Refresh(); });
        }
        HRESULT GoBack() override {
            return Do([](PageWindow& page) { page.Go(-1); });
        }
        HRESULT GoForward() override {
            return Do([](PageWindow& page) { page.Go(1); });
        }
        HRESULT ExecWB(int command, int, const VARIANT* in, VARIANT*) override {
            // A zoom command whose argument is missing or not VT_I4 falls through to the next test
            // and ends with E_FAIL, since it is not the print command either.
            if (command == OLECMDID_OPTICAL_ZOOM && in && in->vt == VT_I4)
                return Do([&](PageWindow& page) { page.SetZoom(in->lVal); });
            if (command != OLECMDID_PRINT) return E_FAIL;
            return Do([](PageWindow& page) { page.Print(); });
        }
        HRESULT get_Document(IDispatch** result) override {
            // The reference added by GetDocument passes to the caller.
            return (*result = browser.GetDocument()) ? S_OK : E_FAIL;
        }

        HRESULT GetWindow(HWND* window) override {
            *window = AfxSafeHwnd(browser.GetPage());
            return *window ? S_OK : E_FAIL;
        }
        HRESULT TranslateAccelerator(MSG* message) override {
            PageWindow* const page = browser.GetPage();
            const bool isKey = message->message == WM_KEYDOWN || message->message == WM_SYSKEYDOWN;
            // Handles only key presses meant for the page's own window. S_FALSE tells the caller
            // to go on with the message.
            if (!page || !isKey || message->hwnd != page->m_hWnd) return S_FALSE;
            const CWnd::Alive alive(&browser.view);
            // The view has the first say. Its handler may delete the view, and this object with
            // it, so in that case S_OK is returned without touching a member.
            if (browser.view.OnTranslateAccelerator(message, nullptr, 0) == S_OK || !alive) return S_OK;
            // The handler may have destroyed only the page's window, so GetPage is asked again
            // before the page gets the key.
            return browser.GetPage() && page->HandleKey(*message) ? S_OK : S_FALSE;
        }

    private:
        // Common guard of the commands: E_FAIL without a page, otherwise S_OK, whatever the
        // command has achieved.
        template <class F>
        HRESULT Do(F&& command) {
            PageWindow* const page = browser.GetPage();
            if (!page) return E_FAIL;
            command(*page);
            return S_OK;
        }
        Browser& browser;
    };

    bool MayNavigate(const std::wstring& address, bool byLink) {
        constexpr DWORD fromHyperlink = 0x40;
        // Starts as FALSE, so a view that does not touch it permits the navigation.
        BOOL cancel = FALSE;
        view.OnBeforeNavigate2(address.c_str(), byLink ? fromHyperlink : 0, L"", {}, L"", &cancel);
        return !cancel;
    }
    std::string GetStyles() {
        DOCHOSTUIINFO info;
        if (view.OnGetHostInfo(&info) != S_OK || !info.pchHostCss) return {};
        // Converts the styles before the block is freed. On S_OK the text belongs to this side and
        // must be released with CoTaskMemFree.
        const std::string styles = TmsPlatform::ToUtf8(info.pchHostCss);
        CoTaskMemFree(info.pchHostCss);
        return styles;
    }

    CHtmlView& view;
    Control control;
    // Declared before `page`, so the page is destroyed first and its parent windows after it.
    std::array<CWnd, 2> frames;
    std::unique_ptr<PageWindow> page;
    TmsUtils::comlike_ptr<Document> document;
    // Holds the lasting strong pointer to the function; documents and script windows get weak
    // ones. As the last member it is destroyed first, so a document that a client still holds can
    // no longer reach the page while the rest is torn down.
    const std::shared_ptr<FindWindowOfPage> findPage =
        std::make_shared<FindWindowOfPage>([this] { return GetPage(); });
};

CHtmlView::CHtmlView() = default;
CHtmlView::~CHtmlView() {
    // Removes the inner windows while the view's own window still exists. `browser` is already
    // null during this, so WindowProc and the getters act as if there were no page.
    browser.reset();
    if (m_hWnd) DestroyWindow();
}

BOOL CHtmlView::Create(const wchar_t* className, const wchar_t* title, DWORD style, const RECT& rect,
                       CWnd* parent, UINT id, void* context) {
    if (!CWnd::Create(className, title, style, rect, parent, id, context)) return FALSE;
    // Set after the view's window exists, so messages sent during its creation find no browser and
    // go to CWnd alone.
    browser = std::make_unique<Browser>(*this);
    if (browser->Create()) return TRUE;
    // Same order as in the destructor: inner windows first, then the view's. After FALSE no window
    // is left.
    browser.reset();
    DestroyWindow();
    return FALSE;
}

LRESULT CHtmlView::WindowProc(UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_SIZE && browser) browser->Resize();
    // The view passes the focus on to the page, so that keys arrive there. If there is no page,
    // CWnd handles the message.
    if (message == WM_SETFOCUS && browser && browser->GetPage()) {
        browser->GetPage()->SetFocus();
        return 0;
    }
    return CWnd::WindowProc(message, wParam, lParam);
}

void CHtmlView::Navigate2(const wchar_t* address, DWORD, const wchar_t*, const wchar_t*, void*) {
    if (browser && browser->GetPage()) browser->GetPage()->Navigate(address ? address : L"");
}
void CHtmlView::Refresh() {
    // GetBrowser returns null before Create and after the page's window is destroyed; the command
    // then has no effect.
    if (GetBrowser()) GetBrowser()->Refresh();
}
void CHtmlView::GoBack() {
    if (GetBrowser()) GetBrowser()->GoBack();
}
void CHtmlView::GoForward() {
    if (GetBrowser()) GetBrowser()->GoForward();
}
bool CHtmlView::IsNavigationRequested() const {
    return browser && browser->GetPage() && browser->GetPage()->IsNavigationRequested();
}
IDispatch* CHtmlView::GetHtmlDocument() const { return browser ? browser->GetDocument() : nullptr; }
IWebBrowser2* CHtmlView::GetBrowser() const { return browser ? browser->GetControl() : nullptr; }

// Leaves `*cancel` at FALSE, so every navigation is allowed by default.
void CHtmlView::OnBeforeNavigate2(const wchar_t*, DWORD, const wchar_t*, const std::string&, const wchar_t*,
                                  BOOL*) {}
void CHtmlView::OnNavigateComplete2(const wchar_t*) {}
void CHtmlView::OnDocumentComplete(const wchar_t*) {}
void CHtmlView::OnCommandStateChange(LONG, BOOL) {}
HRESULT CHtmlView::OnShowContextMenu(DWORD, POINT*, IUnknown*, IDispatch*) { return S_FALSE; }
// Leaves the pointer untouched; the caller has set it to null before.
HRESULT CHtmlView::OnGetExternal(IDispatch**) { return E_FAIL; }
HRESULT CHtmlView::OnGetHostInfo(DOCHOSTUIINFO*) { return S_FALSE; }
HRESULT CHtmlView::OnTranslateAccelerator(MSG*, const GUID*, DWORD) { return S_FALSE; }
