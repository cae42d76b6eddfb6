#pragma once
// Mouse and touch input for a page that the browser engine runs, and the page's cursors and tooltips.

#include <optional>
#include <string>

#include "platform/windows/pens.h"

enum class ToolTipRequest : WPARAM;
struct ToolTipQuery;

namespace TmsBrowser {

class EnginePage;

class PagePointer {
public:
    explicit PagePointer(EnginePage& window) : window(window) {}

    std::optional<CPoint> GetPosition() const;  // in the page; nullopt: the pointer is elsewhere

    void OnMouse(UINT message, WPARAM keys, CPoint point);
    void OnWheel(int turn, bool isAcross, CPoint screen);
    void OnTouch();
    void OnLongTouch();

    // Reports of the page
    void OnPressReported(bool isText) { selectsText = isText; }
    void OnReleaseReported();
    void OnCursor(const std::string& style);
    void OnTip(const std::string& place, const std::string& text);
    void ClearTip() { tip.clear(); }

    bool ShowCursor() const;  // false: the page has not set a cursor yet
    bool AnswerToolTipQuery(ToolTipRequest request, ToolTipQuery& query) const;

private:
    int CountPresses(bool isDouble, CPoint point);

    EnginePage& window;
    std::wstring cursor, tip;
    CRect tipRect;             // of the element with the tooltip
    bool selectsText = false;  // moving the pointer with the button pressed selects text
    // `presses`: 2 for a double click, 3 for a triple click. `unhandledClicks`: clicks that the page has not
    // handled yet.
    int presses = 0, unhandledClicks = 0;
    LONG lastPressTime = 0;
    CPoint lastPressPoint;
    std::optional<TouchPoint> resting;  // a touch that opens the menu if it does not move or end soon
    int menuFinger = -1;                // the finger that has opened the menu, -1: none
};

}  // namespace TmsBrowser
