#pragma once
// The window of a page, whichever engine shows it.

#include <functional>
#include <memory>
#include <string>

#include "platform/mfc/window.h"
#include "platform/ole/values.h"
#include "platform/utils/lifetime.h"

namespace TmsBrowser {

// Returns the scheme in lower case; empty: the address is a path or empty.
std::wstring SchemeOf(const std::wstring& address);
// Returns the path of a "file:" address, and any other address unchanged.
std::wstring PathOfAddress(const std::wstring& address);
std::wstring WithoutFragment(const std::wstring& address);  // without "#..." at the end
bool IsFile(const std::wstring& address);                   // a path or a "file:" address
bool IsWeb(const std::wstring& address);                    // "http:" or "https:"
bool IsInstalled(const std::wstring& address);              // a file in the application's folder

// Passed to IPlatformBrowserControl::Navigate as `readAccessUrl`, this marks a foreign page, see
// Owner::isForeign.
inline constexpr wchar_t kNoFiles[] = L"none:";

class PageElement {
public:
    virtual ~PageElement() = default;
    virtual std::string GetOuterHtml() = 0;
    virtual std::shared_ptr<PageElement> GetParent() = 0;  // null: this is the root
};

// The document of a page. Once the window shows another page, `GetBody` may return null.
class PageDocument {
public:
    virtual ~PageDocument() = default;
    virtual std::shared_ptr<PageElement> GetBody() = 0;  // null: there is none, or the page does not answer
};

class PageWindow : public CWnd {
public:
    // Callbacks to the owner of the window. Only `onUnusable` must be set. `mayNavigate` and those whose
    // names begin with "on" may destroy the window.
    struct Owner {
        std::function<bool(const std::wstring& address, bool byLink)> mayNavigate;
        // Called when a page replaces the former one, and when the address changes within a page.
        std::function<void(const std::wstring& address)> onNavigated;
        std::function<void(const std::wstring& address)> onCompleted;
        std::function<void()> onHistoryChanged;
        std::function<std::string()> getStyles;
        std::function<bool(CPoint screen)> onContextMenu;  // true: the page shows no menu
        std::function<void(const std::shared_ptr<PageElement>& element, bool isDoubleClick)> onClick;
        std::function<TmsUtils::comlike_ptr<IDispatch>()> getExternal;  // the page's object `external`
        // True: the address does not come from the program, but for instance from an imported workspace. Such
        // a page reads no files except installed ones, gets no object of the program, and opens no other
        // program by itself.
        std::function<bool()> isForeign;
        // Called if the engine that runs scripts cannot be used. The owner must then call `Replace`, which
        // replaces this window by one without that engine.
        std::function<void()> onUnusable;
    };

    // If the engine that runs scripts is available, returns a window with this engine. Otherwise returns a
    // window that only shows simple pages. The engine is loaded in the background. If it turns out to be
    // unusable, `onUnusable` is called.
    static std::unique_ptr<PageWindow> Make(Owner owner);
    static void Replace(std::unique_ptr<PageWindow>& page);

    virtual bool CreateIn(CWnd& parent, const CRect& rect);

    virtual void Navigate(const std::wstring& address) = 0;
    virtual void Refresh() = 0;
    virtual void Go(int steps) = 0;  // through the history
    virtual bool CanGo(int steps) const = 0;
    virtual void SetZoom(int percent) = 0;
    virtual void UpdateStyles() = 0;
    virtual std::shared_ptr<PageDocument> GetDocument() = 0;  // null before the first page
    // Calls `onSource` with the HTML of the shown page as soon as the page answers; empty: there is no page.
    virtual void RequestSource(std::function<void(const std::string& html)> onSource);
    virtual void RunScript(const std::wstring& code, const std::wstring& language) = 0;
    virtual void SetEditable(bool) {}  // lasts until a page is loaded, even the same one
    virtual void SuppressDialogs(bool) {}
    virtual void Print() = 0;  // asks the user for a printer
    // Handles a key message before it is dispatched. Some owners only pass Tab. True: the key is handled.
    virtual bool HandleKey(MSG& message) = 0;

    // For use in the callback `mayNavigate`. Returns whether the user or the program has requested the
    // navigation; in foreign pages, only requests by the user count. If the result is false, the owner must
    // not open the address in another program, such as a web browser.
    bool IsNavigationRequested() const { return isRequested; }
    bool IsForeign() const { return owner.isForeign && owner.isForeign(); }
    // Lets the owner show a menu. True: the page must show no menu of its own. May destroy this window.
    bool ShowsOwnersMenu(CPoint screen) const;

protected:
    explicit PageWindow(Owner owner) : owner(std::move(owner)) {}

    // Asks the owner. False: the navigation is refused, no page can show the address, or the owner has
    // destroyed the window.
    bool MayNavigate(const std::wstring& address, bool byLink, bool byUser);
    bool MayNavigate(const std::wstring& address) { return MayNavigate(address, false, !IsForeign()); }
    TmsUtils::comlike_ptr<IDispatch> GetExternal() const {
        return owner.getExternal && !IsForeign() ? owner.getExternal() : TmsUtils::comlike_ptr<IDispatch>();
    }

    Owner owner;
    std::wstring requestedAddress;  // the owner's last request; empty in a PageView
    int zoom = 100;

private:
    bool isRequested = false;
};

}  // namespace TmsBrowser
