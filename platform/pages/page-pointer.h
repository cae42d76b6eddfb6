#pragma once
// The mouse and the fingers over a page that the engine runs, and what the page shows at the pointer.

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

    std::optional<CPoint> Find() const;  // where it is over the page

    void OnMouse(UINT message, WPARAM keys, CPoint point);
    void OnWheel(int turn, bool isAcross, CPoint screen);
    void OnTouch();
    void OnLongTouch();

    // The page tells
    void OnPressed(bool isText) { selects = isText; }
    void OnReleased();
    void OnCursor(const std::string& style);
    void OnTip(const std::string& place, const std::string& text);
    void ForgetTip() { tip.clear(); }

    bool ShowCursor() const;  // false: the page has said nothing of it
    bool TellTip(ToolTipRequest request, ToolTipQuery& query) const;

private:
    int CountPresses(bool isDouble, CPoint point);

    EnginePage& window;
    std::wstring cursor, tip;
    CRect tipRect;                       // of the element that has it
    bool selects = false;                // the press marks text
    int presses = 0, unheardClicks = 0;  // up to three in a row; of them, those that the page has to do yet
    LONG doubleClickTime = 0;
    CPoint doubleClickPoint;
    std::optional<TouchPoint> resting;  // a finger that may want the menu
    int finished = -1;                  // one that got it
};

}  // namespace TmsBrowser
