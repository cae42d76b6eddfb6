#pragma once
// Mouse and touch input for a page that the engine runs, and the page's cursors and tooltips.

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

    std::optional<CPoint> Find() const;  // the pointer's place in the page; nullopt: elsewhere

    void OnMouse(UINT message, WPARAM keys, CPoint point);
    void OnWheel(int turn, bool isAcross, CPoint screen);
    void OnTouch();
    void OnLongTouch();

    // Reports of the page
    void OnPressed(bool isText) { selects = isText; }
    void OnReleased();
    void OnCursor(const std::string& style);
    void OnTip(const std::string& place, const std::string& text);
    void ForgetTip() { tip.clear(); }

    bool ShowCursor() const;  // false: the page has not set one yet
    bool TellTip(ToolTipRequest request, ToolTipQuery& query) const;

private:
    int CountPresses(bool isDouble, CPoint point);

    EnginePage& window;
    std::wstring cursor, tip;
    CRect tipRect;         // of the element with the tooltip
    bool selects = false;  // moving the pressed mouse selects text
    // Presses in a row, up to 3, and how many of the clicks the page has not handled yet.
    int presses = 0, unheardClicks = 0;
    LONG doubleClickTime = 0;
    CPoint doubleClickPoint;
    std::optional<TouchPoint> resting;  // a finger that opens the menu if it rests
    int menuFinger = -1;                // the finger that has opened the menu, -1: none
};

}  // namespace TmsBrowser
