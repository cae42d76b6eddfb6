#pragma once
// The window of a page, whatever engine shows it.

#include <functional>
#include <memory>
#include <string>

#include "platform/mfc/window.h"
#include "platform/ole/values.h"
#include "platform/utils/lifetime.h"

namespace TmsBrowser {

std::wstring SchemeOf(const std::wstring& address);       // in small letters; a path has none
std::wstring PathOfAddress(const std::wstring& address);  // of a file
std::wstring WithoutMark(const std::wstring& address);    // of the whole page
bool IsInstalled(const std::wstring& address);            // a file that came with the program

// As what a page may read: somebody else than the program has named it.
inline constexpr wchar_t kNoFiles[] = L"none:";

class PageElement {
public:
    virtual ~PageElement() = default;
    virtual std::string GetOuterHtml() = 0;
    virtual std::shared_ptr<PageElement> GetParent() = 0;  // null above the root
};

// What a window shows until it shows another page. Whoever keeps it longer may find it empty.
class PageDocument {
public:
    virtual ~PageDocument() = default;
    virtual std::shared_ptr<PageElement> GetBody() = 0;  // null: it has none
};

class PageWindow : public CWnd {
public:
    // Whoever shows the page. Unset ones are not called. Any of them may destroy the window.
    struct Owner {
        std::function<bool(const std::wstring& address, bool byLink)> mayNavigate;  // decided when it returns
        std::function<void(const std::wstring& address)> onNavigated;               // the tree stands
        std::function<void(const std::wstring& address)> onCompleted;
        std::function<void()> onHistoryChanged;
        std::function<std::string()> getStyles;
        std::function<bool(CPoint screen)> onContextMenu;  // true: no menu of ours
        std::function<void(const std::shared_ptr<PageElement>& element, bool isSecond)> onClick;
        std::function<TmsUtils::comlike_ptr<IDispatch>()> getExternal;  // what scripts of the page get
        // Somebody else than the program has named what it shows. Such a page reads no files, gets nothing of
        // the program's, and opens nothing by itself.
        std::function<bool()> isForeign;
        std::function<void()> onUnusable;                               // call `Replace` then
    };

    // By the engine that runs scripts where it is installed, else by our own, which shows simple pages. The
    // first is loaded in the background and may turn out to be incomplete.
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
    // Of the page that stands, as soon as it answers; nothing when there is none.
    virtual void AskSource(std::function<void(const std::string& html)> tell);
    virtual void RunScript(const std::wstring& code, const std::wstring& language) = 0;
    virtual void SetEditable(bool) {}  // this page, as long as it is shown
    virtual void SuppressDialogs(bool) {}
    virtual void Print() = 0;  // asks for a printer
    // A key on its way to the window; true: the page has used it.
    virtual bool TakeKey(MSG& message) = 0;

    // For the owner while he decides on a navigation: the person has clicked for it, or the program wants it.
    // Nothing else opens anything outside.
    bool IsAskedFor() const { return isAskedFor; }
    bool IsForeign() const { return owner.isForeign && owner.isForeign(); }

protected:
    explicit PageWindow(Owner owner) : owner(std::move(owner)) {}

    // False also when the window has gone.
    bool MayNavigate(const std::wstring& address, bool byLink, bool byPerson);
    bool MayNavigate(const std::wstring& address) { return MayNavigate(address, false, !IsForeign()); }
    TmsUtils::comlike_ptr<IDispatch> GetExternal() const {
        return owner.getExternal && !IsForeign() ? owner.getExternal() : TmsUtils::comlike_ptr<IDispatch>();
    }

    Owner owner;
    std::wstring wanted;  // the address that was asked for last
    int zoom = 100;

private:
    bool isAskedFor = false;
};

}  // namespace TmsBrowser
