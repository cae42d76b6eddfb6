#include "platform/glazier/mixins.h"
#include "platform/windows/wheel.h"

namespace {

// Returns the first multiple of the step at which the end of the contents is visible.
int LastPosition(int length, int view, int step) {
    const int last = std::max(length - view, 0);
    return step > 1 ? (last + step - 1) / step * step : last;
}

// Rounds to a multiple of the step, in the direction of the move, so that a small move is never lost.
int Snap(int wanted, int current, int step, int last) {
    wanted = std::clamp(wanted, 0, last);
    if (step <= 1) return wanted;
    return (wanted > current ? (wanted + step - 1) / step : wanted / step) * step;
}
CPoint Snap(CPoint wanted, CPoint current, CSize step, CSize contents, CSize view) {
    return {Snap(wanted.x, current.x, step.cx, LastPosition(contents.cx, view.cx, step.cx)),
            Snap(wanted.y, current.y, step.cy, LastPosition(contents.cy, view.cy, step.cy))};
}

// Returns the nearest position that shows the range from `start` to `end`. If the view is too small, the
// start is shown.
int Reveal(int start, int end, int position, int view) {
    if (end > position + view) position = end - view;
    return std::min(position, start);
}

}  // namespace

CSize WScrollMixin::ScrollGetViewSize() const {
    CRect client;
    if (scrollWindow.GetSafeHwnd()) scrollWindow.GetClientRect(&client);
    return {std::max(client.Width() - margins.left - margins.right, 0),
            std::max(client.Height() - margins.top - margins.bottom, 0)};
}

CSize WScrollMixin::ScrollGetPageSize() const {
    const CSize view = ScrollGetViewSize();
    return {std::max(view.cx - lineSize.cx, lineSize.cx), std::max(view.cy - lineSize.cy, lineSize.cy)};
}

void WScrollMixin::ScrollSetVirtualSize(CSize size) {
    if (size == virtualSize && !isStale) return;
    virtualSize = size;
    ScrollUpdate();
}

void WScrollMixin::ScrollSetMargins(const CRect& newMargins) {
    if (newMargins == margins) return;
    margins = newMargins;
    ScrollUpdate();
}

void WScrollMixin::ScrollSetUseScrollbars(bool use) {
    if (useScrollbars == use) return;
    useScrollbars = use;
    ScrollUpdate();
}

void WScrollMixin::ScrollEnsureVisible(const CRect& rect) {
    const CSize view = ScrollGetViewSize();
    ScrollTo({Reveal(rect.left, rect.right, position.x, view.cx),
              Reveal(rect.top, rect.bottom, position.y, view.cy)});
}

void WScrollMixin::ScrollTo(CPoint newPosition) {
    const CSize view = ScrollGetViewSize();
    newPosition = Snap(newPosition, position, snapping, virtualSize, view);
    if (newPosition == position) return;

    const CSize moved = position - newPosition;
    position = newPosition;
    if (scrollWindow.GetSafeHwnd()) {
        CRect client;
        scrollWindow.GetClientRect(&client);
        client.DeflateRect(margins.left, margins.top, margins.right, margins.bottom);
        ScrollShowBar(SB_HORZ, virtualSize.cx, view.cx, position.x);
        ScrollShowBar(SB_VERT, virtualSize.cy, view.cy, position.y);
        scrollWindow.ScrollWindowEx(moved.cx, moved.cy, &client, &client, nullptr, nullptr,
                                    SW_INVALIDATE | SW_ERASE);
    }
    OnScrollChanged();
}

// A scroll bar that appears or disappears changes the size of the view, and the owner may then change the
// size of the contents. So the bars are updated until nothing changes, but only a few times.
void WScrollMixin::ScrollUpdate() {
    if (isUpdating) {
        isStale = true;
        return;
    }
    isUpdating = true;
    constexpr int enoughRounds = 4;
    for (int round = 0; round < enoughRounds; ++round) {
        isStale = false;
        const CSize view = ScrollGetViewSize();
        position = Snap(position, position, snapping, virtualSize, view);
        ScrollShowBar(SB_HORZ, virtualSize.cx, view.cx, position.x);
        ScrollShowBar(SB_VERT, virtualSize.cy, view.cy, position.y);
        if (!isStale && view == ScrollGetViewSize()) break;
    }
    isStale = isUpdating = false;
    if (scrollWindow.GetSafeHwnd()) scrollWindow.Invalidate();
    OnScrollChanged();
}

bool WScrollMixin::ScrollHasBar(int bar) const {
    if (useScrollbars) return *useScrollbars;
    return firstStyle.value_or(0) & (bar == SB_HORZ ? WS_HSCROLL : WS_VSCROLL);
}

void WScrollMixin::ScrollShowBar(int bar, int length, int view, int at) {
    if (!scrollWindow.GetSafeHwnd()) return;
    if (!firstStyle) firstStyle = scrollWindow.GetStyle();
    if (!ScrollHasBar(bar)) {
        if (useScrollbars && scrollWindow.GetStyle() & (bar == SB_HORZ ? WS_HSCROLL : WS_VSCROLL))
            scrollWindow.ShowScrollBar(static_cast<UINT>(bar), FALSE);
        return;
    }
    const int last = LastPosition(length, view, bar == SB_VERT ? snapping.cy : snapping.cx);
    SCROLLINFO info{.fMask = SIF_RANGE | SIF_PAGE | SIF_POS,
                    .nMax = std::max((last ? last + view : length) - 1, 0),
                    .nPage = static_cast<UINT>(std::max(view, 1)),
                    .nPos = at};
    scrollWindow.SetScrollInfo(bar, &info);
}

void WScrollMixin::OnScrollMessage(int bar, int action) {
    const bool isVertical = bar == SB_VERT;
    const auto by = [&](CSize step, int sign) {
        isVertical ? ScrollBy(0, sign * step.cy) : ScrollBy(sign * step.cx, 0);
    };
    const auto to = [&](int at) { ScrollTo(isVertical ? CPoint(position.x, at) : CPoint(at, position.y)); };
    switch (action) {
        case SB_LINEUP:
            return by(lineSize, -1);
        case SB_LINEDOWN:
            return by(lineSize, 1);
        case SB_PAGEUP:
            return by(ScrollGetPageSize(), -1);
        case SB_PAGEDOWN:
            return by(ScrollGetPageSize(), 1);
        case SB_TOP:
            return to(0);
        case SB_BOTTOM:
            return to(isVertical ? virtualSize.cy : virtualSize.cx);
        case SB_THUMBTRACK:
        case SB_THUMBPOSITION: {
            SCROLLINFO info{.fMask = SIF_TRACKPOS};
            if (!scrollWindow.GetScrollInfo(bar, &info, SIF_TRACKPOS)) return;
            // Rounds to the nearest multiple. ScrollTo would round in the direction of the move, and jump
            // back and forth while the thumb is between two multiples.
            const int step = std::max(isVertical ? snapping.cy : snapping.cx, 1);
            return to((info.nTrackPos + step / 2) / step * step);
        }
        default:
            return;
    }
}

LRESULT WScrollMixin::MixinWindowProc(UINT message, WPARAM wParam, LPARAM lParam, int& handled) {
    switch (message) {
        case WM_HSCROLL:
        case WM_VSCROLL:
            if (lParam) return 0;  // sent by a scroll bar control, not by the window's own bar
            handled = 1;
            OnScrollMessage(message == WM_VSCROLL ? SB_VERT : SB_HORZ, LOWORD(wParam));
            return 0;
        case WM_MOUSEWHEEL: {
            const CSize view = ScrollGetViewSize();
            const bool isVertical = virtualSize.cy > view.cy;
            if (!isVertical && virtualSize.cx <= view.cx) return 0;  // leaves the wheel to the parent window
            handled = 1;
            const int steps = TmsWindows::CountWheelSteps(wheelRest, GET_WHEEL_DELTA_WPARAM(wParam),
                                                          TmsWindows::WheelLinesPerNotch());
            isVertical ? ScrollBy(0, -steps * lineSize.cy) : ScrollBy(-steps * lineSize.cx, 0);
            return 0;
        }
        default:
            return 0;
    }
}

LRESULT WScrollMixin::MixinWindowProcPost(UINT message, WPARAM, LPARAM, int&) {
    if (message == WM_SIZE) ScrollUpdate();
    return 0;
}
