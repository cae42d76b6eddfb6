#pragma once

#include "platform/mfc/values.h"

namespace Framework::UI::Experimental {

// Scrolls the contents of an element by whole rows or columns, with or without a scroll bar.
class WScrollSupport {
public:
    enum ScrollMode : int { VerticalBar = 0, HorizontalBar = 1, NoBar = 2 };

    virtual ~WScrollSupport() = default;
    virtual void OnScrollPositionChanged(int position) = 0;
    virtual void GetViewRect(CRect& rect) = 0;
    virtual void ShowScrollBar(bool visible, int mode) = 0;
    virtual int GetScrollBarPosition() = 0;
    virtual void SetScrollBarRange(int extent) = 0;
    virtual void SetScrollBarLineStep(int step) = 0;
    virtual void SetScrollBarPageStep(int step) = 0;

protected:
    void SetContentSize(CSize size);  // 0: no scrolling on that axis
    void SetScrollUnit(CSize size) { unit = {size.cx > 1 ? size.cx : 1, size.cy > 1 ? size.cy : 1}; }
    void ScrollTo(CPoint newPosition);
    void ScrollByWheel(int turnX, int turnY);   // 120 per notch; positive: to the right, away from the user
    void EnsureRectVisible(const CRect& rect);  // (0, 0): the view's top left corner, inside the margins
    CPoint GetScrollPosition();                 // a multiple of the scroll unit

    bool scrollBarsEnabled = false;
    CSize contentExtent, viewportSize;
    CSize unit{1, 1};
    CRect margins;  // widths of the four margins

private:
    void ApplyScrollPosition();
    void ReadScrollBar();

    int mode = NoBar;
    bool hadScrollBars = false;
    CPoint position;
    CSize unitOfLayout{1, 1};
    CSize wheelRemainder{1, 1};
};

}  // namespace Framework::UI::Experimental
