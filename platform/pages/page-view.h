#pragma once
// A window that shows web pages when no browser engine is used. The library paints the pages itself, and
// ignores the scripts in them. The window offers a history, scrolling, zoom and links.

#include <memory>
#include <string>
#include <vector>

#include "platform/pages/page-window.h"
#include "platform/pages/page.h"

namespace TmsBrowser {

class PageView : public PageWindow {
public:
    explicit PageView(Owner owner) : PageWindow(std::move(owner)) {}
    ~PageView() override;

    void Navigate(const std::wstring& address) override { NavigateTo(address, false); }
    void Refresh() override;
    void Go(int steps) override;
    bool CanGo(int steps) const override;
    void SetZoom(int percent) override;
    void UpdateStyles() override { Relayout(); }
    std::shared_ptr<PageDocument> GetDocument() override { return document; }
    void RunScript(const std::wstring& code, const std::wstring& language) override;
    bool HandleKey(MSG& message) override;
    void Print() override;

protected:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    void NavigateTo(const std::wstring& address, bool byLink);
    void Open(const std::wstring& address, int newPlace);
    void NotifyLoaded();
    void Relayout();
    void ScrollTo(int position);
    void OnScroll(int code);
    void OnClick(xmlNode* element, bool isDoubleClick);
    void ShowMenu(CPoint screen);
    void Paint();
    bool OnKey(UINT key);  // true: the key is handled

    std::shared_ptr<Page> page;
    std::shared_ptr<PageDocument> document;  // returned by GetDocument; lets the caller read the shown page
    std::vector<std::wstring> history;
    int place = -1;  // index of the shown page in `history`; -1: none
    int scroll = 0, wheelRemainder = 0;
    bool isCompleting = false;  // loaded, but the owner has not been notified yet
    xmlNode* pressed = nullptr;
    bool isDoublePress = false;
};

}  // namespace TmsBrowser
