#pragma once
// The window of a page: history, scrolling, zoom and links.

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "platform/clip-browser/page.h"
#include "platform/mfc/window.h"

namespace TmsBrowser {

std::wstring PathOfAddress(const std::wstring& address);  // of a file
std::wstring WithoutMark(const std::wstring& address);    // of the whole page

class PageView : public CWnd {
public:
    // Whoever shows the page. Unset ones are not called.
    struct Owner {
        std::function<bool(const std::wstring& address, bool byLink)> mayNavigate;  // decided when it returns
        std::function<void(const std::wstring& address)> onNavigated;               // the tree stands
        std::function<void(const std::wstring& address)> onCompleted;
        std::function<void()> onHistoryChanged;
        std::function<std::string()> getStyles;
        std::function<bool(CPoint screen)> onContextMenu;  // true: no menu of ours
        std::function<void(xmlNode* element, bool isSecond)> onClick;
    };

    explicit PageView(Owner owner);
    ~PageView() override;
    bool CreateIn(CWnd& parent, const CRect& rect);

    void Navigate(const std::wstring& address, bool byLink = false);
    void Refresh();
    void Go(int steps);  // through the history
    bool CanGo(int steps) const;
    void SetZoom(int percent);
    void UpdateStyles() { Relayout(); }

    const std::shared_ptr<Page>& GetPage() const { return page; }
    bool ClickElement(std::string_view idOrText);  // false: there is none
    bool OnKey(UINT key);                          // true: the page has used it

protected:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    void Open(const std::wstring& address, int newPlace);
    void Complete();
    void Relayout();
    void ScrollTo(int position);
    void OnScroll(int code);
    void OnPress(xmlNode* element, bool isSecond);
    void ShowMenu(CPoint screen);
    void Paint();

    Owner owner;
    std::shared_ptr<Page> page;
    std::vector<std::wstring> history;
    int place = -1;  // in the history
    int zoom = 100;
    int scroll = 0, wheelRest = 0;
    bool isCompleting = false;  // the page stands, its owner has not heard yet
    xmlNode* pressed = nullptr;
    bool isSecondPress = false;
};

}  // namespace TmsBrowser
