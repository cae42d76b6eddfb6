#include "xplatform/grids/ScrollSupport.h"

#include <algorithm>
#include <utility>

namespace Framework::UI::Experimental {
namespace {

// How far to scroll along one axis so that at least half of the span is visible.
int FindScrollStep(int start, int end, int view, int step) {
    const int half = (end - start) / 2;
    if (-start > half) return start / step * step;
    if (const int beyond = end - view; beyond > half) return (beyond + step - 1) / step * step;
    return 0;
}

}  // namespace

void WScrollSupport::SetContentSize(CSize size) {
    CRect view;
    GetViewRect(view);
    const CSize viewport(view.Width() - margins.left - margins.right,
                         view.Height() - margins.top - margins.bottom);
    const bool isNewSize = std::exchange(contentExtent, size) != size;
    const bool isNewView = std::exchange(viewportSize, viewport) != viewport;
    const bool hasSwitchedBars = std::exchange(hadScrollBars, scrollBarsEnabled) != scrollBarsEnabled;
    if (!isNewSize && !isNewView && !hasSwitchedBars) return;
    if (std::exchange(unitOfLayout, unit) != unit)
        position = CPoint();
    else if (!hasSwitchedBars)
        ReadScrollBar();

    const bool isTooHigh = size.cy >= 1 && size.cy > viewport.cy,
               isTooWide = size.cx >= 1 && size.cx > viewport.cx;
    mode = !scrollBarsEnabled ? NoBar : isTooHigh ? VerticalBar : isTooWide ? HorizontalBar : NoBar;
    if (mode != NoBar) {
        SetScrollBarRange(mode == VerticalBar ? size.cy : size.cx);
        SetScrollBarPageStep(mode == VerticalBar ? viewport.cy : viewport.cx);
        SetScrollBarLineStep(mode == VerticalBar ? unit.cy : unit.cx);
    }
    ShowScrollBar(mode != NoBar, mode);
    ApplyScrollPosition();
}

// Reads the position of the scroll bar, which the user may have moved.
void WScrollSupport::ReadScrollBar() {
    if (!scrollBarsEnabled) return;
    const int value = mode == NoBar ? 0 : GetScrollBarPosition();
    position = mode == HorizontalBar ? CPoint(value, 0) : CPoint(0, value);
}

CPoint WScrollSupport::GetScrollPosition() {
    ReadScrollBar();
    return {position.x - position.x % unit.cx, position.y - position.y % unit.cy};
}

void WScrollSupport::ApplyScrollPosition() {
    // Prevents scrolling past the end of the contents. Adds `step - 1`, because GetScrollPosition rounds
    // down; otherwise the end could stay hidden.
    const auto clamp = [](LONG at, LONG content, LONG view, LONG step) {
        return view + at >= content ? std::max<LONG>(content - view + (content > view ? step - 1 : 0), 0)
                                    : std::max<LONG>(at, 0);
    };
    if (!scrollBarsEnabled)
        position = {clamp(position.x, contentExtent.cx, viewportSize.cx, unit.cx),
                    clamp(position.y, contentExtent.cy, viewportSize.cy, unit.cy)};
    OnScrollPositionChanged(mode == HorizontalBar ? position.x : position.y);
}

void WScrollSupport::ScrollTo(CPoint newPosition) {
    if (std::exchange(position, newPosition) != newPosition) ApplyScrollPosition();
}

// Scrolls by about 60 pixels per notch, because rows of swatches are small.
void WScrollSupport::ScrollByWheel(int turnX, int turnY) {
    const bool isTooHigh = contentExtent.cy > viewportSize.cy;
    if (contentExtent.cx <= viewportSize.cx && !isTooHigh) return;
    ReadScrollBar();
    // If the contents are too wide, but not too high, the vertical wheel scrolls them sideways.
    wheelRemainder += CSize(((isTooHigh ? 0 : turnY) - turnX) / 2, turnY / 2);
    const CSize steps(wheelRemainder.cx / unit.cx, wheelRemainder.cy / unit.cy);
    wheelRemainder = {wheelRemainder.cx % unit.cx, wheelRemainder.cy % unit.cy};
    ScrollTo({position.x - steps.cx * unit.cx, position.y - steps.cy * unit.cy});
}

void WScrollSupport::EnsureRectVisible(const CRect& rect) {
    ReadScrollBar();
    ScrollTo({position.x + FindScrollStep(rect.left, rect.right, viewportSize.cx, unit.cx),
              position.y + FindScrollStep(rect.top, rect.bottom, viewportSize.cy, unit.cy)});
}

}  // namespace Framework::UI::Experimental
