// The element of a browser control. Contains the window that shows the page.
#include "platform/elements/element-window.h"
#include "platform/kernel/text.h"
#include "platform/pages/page-window.h"
#include "platform/utils/files.h"
#include "platform/utils/keyboard.h"

namespace Framework::UI {
namespace {

using namespace Elements;
using Str = TmsStringT<wchar_t>;
using BrowserRecords = Records<IPlatformBrowserControl>;
using TmsBrowser::PageWindow;

// Hosts the page window as a child that fills it, and translates between the page's callbacks and
// the handlers in the control's records. Focus that reaches this window is passed on to the page.
class BrowserWindow : public ElementWindow {
public:
    // `given` is copied into the base class first and moved into `records` only afterwards,
    // because the base also takes pointers into it. The page's callbacks capture `this`, so this
    // object must not move.
    explicit BrowserWindow(std::shared_ptr<const BrowserRecords> given)
        : ElementWindow({given, &given->requests.common, &given->events.common, nullptr}),
          records(std::move(given)),
          page(PageWindow::Make(
              {.mayNavigate = [this](const std::wstring& address,
                                     bool byLink) { return MayNavigate(address, byLink); },
               .onNavigated =
                   [this](const std::wstring& address) {
                       // The control's onCompleted is raised when the page reports that it has
                       // navigated. The page's own onCompleted leads to onPageSource instead.
                       CallHandler(records->events.onCompleted, Str(address));
                   },
               .onCompleted = [this](const std::wstring&) { SendPageSource(); },
               .getStyles = [this] { return styles; },
               .onContextMenu = [this](CPoint) { return CallHandler(records->requests.noContextMenu); },
               .isForeign = [this] { return isForeign; },
               .onUnusable = [this] { PageWindow::Replace(page); }})) {}

    // Separate from the constructor, because the page needs this window as its parent. The page
    // starts with an empty rectangle and gets its size in OnSized.
    bool CreatePage() { return page->CreateIn(*this, CRect()); }
    PageWindow& GetPage() { return *page; }
    void Navigate(const Str& address, const Str& readable) {
        // Set before navigating, because the page asks for this flag through its isForeign
        // callback.
        isForeign = readable == TmsBrowser::kNoFiles;
        page->Navigate(address.ToStdString());
    }
    void SetStyles(const Str& text) {
        // The page fetches the text through getStyles, so it must be stored before UpdateStyles is
        // called.
        styles = TmsPlatform::ToUtf8(text.AsView());
        page->UpdateStyles();
    }
    void TakeFocus(int) override { page->SetFocus(); }
    // Tab first moves the focus through the page, and only then out of it.
    BOOL PreTranslateMessage(MSG* message) override {
        const bool isTab = message->message == WM_KEYDOWN && message->wParam == VK_TAB;
        // Only a Tab meant for the page window itself is offered to the page. If HandleKey returns
        // false, the base class handles the key as usual.
        return (isTab && message->hwnd == page->m_hWnd && page->HandleKey(*message)) ||
               ElementWindow::PreTranslateMessage(message);
    }

protected:
    void OnSized(CSize size) override { page->MoveWindow(0, 0, size.cx, size.cy); }
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override {
        if (message == WM_SETFOCUS) {
            // Moving the focus can run handlers that delete this window; after that, no member may
            // be touched.
            const Alive alive(this);
            page->SetFocus();
            if (!alive) return 0;
        }
        return ElementWindow::WindowProc(message, wParam, lParam);
    }
    int KeysUsed() const override {
        // If preventHotKeys returns true, the element claims all keys, in addition to those of the
        // base class.
        return ElementWindow::KeysUsed() | (CallHandler(records->requests.preventHotKeys) ? Keys_All : 0);
    }

private:
    bool MayNavigate(const std::wstring& address, bool byLink) {
        const Alive alive(this);
        // A handler that returns true cancels the navigation. It may also have deleted this
        // window, in which case the navigation is refused without reading any member.
        if (CallHandler(records->events.onNavigate, Str(address)) || !alive) return false;
        const bool opensOutside = byLink && SystemIO::URL::IsWebAddress(address) &&
                                  CallHandler(records->requests.openLinksExternally);
        // A clicked web link that is to open externally is refused here in any case, but it is
        // passed to the system only if the page says that the navigation was requested. Navigation
        // that does not come from a link stays in the page.
        if (opensOutside && page->IsNavigationRequested())
            TmsUtils::ShellUtils::ExecuteW(m_hWnd, nullptr, address.c_str(), nullptr, nullptr, SW_SHOWNORMAL);
        return !opensOutside;
    }
    void SendPageSource() {
        // The page delivers its source as UTF-8 through this callback, and the handler gets it as
        // a wide string.
        page->RequestSource([this](const std::string& html) {
            CallHandler(records->events.onPageSource, TmsPlatform::FromUtf8(html));
        });
    }

    std::shared_ptr<const BrowserRecords> records;
    std::string styles;
    bool isForeign = false;
    // Declared last, so it is destroyed first, while the records and styles that its callbacks use
    // still exist.
    std::unique_ptr<PageWindow> page;
};

class BrowserControl : public WindowedKind<IPlatformBrowserControl, BrowserWindow> {
public:
    using WindowedKind::WindowedKind;
    // The page is created only if its parent window exists; a failure of either step makes the
    // whole creation fail.
    bool CreateIn(PEHandle parent) { return window.CreateIn(parent, WS_VISIBLE) && window.CreatePage(); }
    void Navigate(const Str& url, const Str& readable) override { window.Navigate(url, readable); }
    void Refresh() override { window.GetPage().Refresh(); }
    void GoBack() override { window.GetPage().Go(-1); }
    void GoForward() override { window.GetPage().Go(1); }
    void SetZoomFactor(int percent) override { window.GetPage().SetZoom(percent); }
    void Print() override { window.GetPage().Print(); }
    void AfterNavigate() override { window.Invalidate(FALSE); }
    void SuppressDialogs(bool suppress) override { window.GetPage().SuppressDialogs(suppress); }
    void SetStyleSheet(const Str& text) override { window.SetStyles(text); }
    // The cast is needed because GetPage is not const; the page is only queried here.
    bool CanGoBack() const override { return const_cast<BrowserWindow&>(window).GetPage().CanGo(-1); }
    bool CanGoForward() const override { return const_cast<BrowserWindow&>(window).GetPage().CanGo(1); }
};

}  // namespace

namespace ElementCreation {
Created<IPlatformBrowserControl> CreatePlatformBrowserControl(
    PEHandle parent, IPlatformBrowserControl::RequestHandlers const& requests,
    IPlatformBrowserControl::EventHandlers const& events) {
    return Make<BrowserControl>(parent, Copy<IPlatformBrowserControl>(requests, events));
}
}  // namespace ElementCreation

}  // namespace Framework::UI
