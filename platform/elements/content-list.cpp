// A list of rows with the same height. The control that owns the element paints the rows. The scroll bars
// count pixels.
#include "platform/elements/element-window.h"
#include "platform/elements/scroll-axis.h"

#include <algorithm>
#include <climits>

namespace Framework::UI {
namespace {

using namespace Elements;
using ContentRecords = Records<IPlatformContentListBoxControl>;

// Scrolls a list of equally high rows and leaves their painting to the control. Refresh asks the
// control for the row height, the row count and the width; the scroll ranges and the row
// rectangles are computed from these stored numbers, so it has to be called again when they
// change. Moves by a scroll bar, the wheel or the program end in OnMovedTo, which repaints and
// then informs the control. Handlers may destroy the window, so methods that go on after such a
// call check an Alive guard.
class ContentWindow : public ElementWindow {
public:
    explicit ContentWindow(std::shared_ptr<const ContentRecords> given)
        : ElementWindow({given, &given->requests.common, &given->events.common, &given->events.element}),
          records(std::move(given)) {}

    // Can be called while painting. The scroll bars are then updated after painting, because they change the
    // size of the list.
    void Refresh() {
        const auto& requests = records->requests;
        rowHeight = std::max(CallHandler(requests.getRowHeight), 0);
        // Limits the count so that even the bottom of the row after the last one fits into an int.
        // With a height of 20, at most 107374181 rows are allowed, and that bottom is 2147483640,
        // just below INT_MAX. The inner maximum avoids a division by zero.
        rowCount = std::clamp(CallHandler(requests.getRowCount), 0, INT_MAX / std::max(rowHeight, 1) - 1);
        // A stretched list gets the width 0, so it has nothing to scroll sideways and GetRowRect
        // uses the width of the client area.
        contentWidth =
            CallHandler(requests.isHorizontallyStretched) ? 0 : CallHandler(requests.getContentWidth);
        // One step of the scroll bar is one row, but at least one pixel, so that it still moves if
        // rows have no height.
        vertical.SetLine(std::max(rowHeight, 1));
        horizontal.SetLine(std::max(CallHandler(requests.getIndentation), 1));
        if (isPainting)
            updatesBarsAfterPaint = true;
        else
            UpdateBars();
        Invalidate(FALSE);
    }

    CRect GetRowRect(int row) const {
        row = std::clamp(row, -1, rowCount);  // data sources may pass rows that do not exist
        // With a row height of 20 and a position of 50, row 3 begins at 3 * 20 - 50 = 10 and ends
        // at 30. The result may lie outside the client area.
        const int top = row * rowHeight - vertical.GetPosition(), left = -horizontal.GetPosition();
        return {left, top, left + std::max(ClientRect().Width(), contentWidth), top + rowHeight};
    }
    // The position in rows, with a fraction: 50 pixels at a row height of 20 give 2.5. Rows
    // without height give 0 instead of a division by zero.
    float GetRowOffset() const {
        return rowHeight ? static_cast<float>(vertical.GetPosition()) / static_cast<float>(rowHeight) : 0.0f;
    }
    const ScrollAxis& Axis(ScrollbarOrientation orientation) const {
        return orientation == ScrollbarOrientation::Vertical ? vertical : horizontal;
    }
    // Moves by the program are reported through onScrollbarChanged too, but only if the axis
    // reports a change.
    void MoveTo(ScrollbarOrientation orientation, int position) {
        if (Axis(orientation).MoveTo(position)) OnMovedTo(orientation);
    }

protected:
    void PaintElement(SkCanvas& canvas, const CRect&) override {
        // Makes a Refresh that the paint handler calls put off the update of the scroll bars.
        isPainting = true;
        const Alive alive(this);
        CallHandler(records->requests.paint, &canvas);
        if (!alive) return;
        // An empty list has no row to mark, so the focus is shown on the list as a whole.
        if (rowCount)
            MarkFocus(canvas, GetRowRect(CallHandler(records->requests.getFocusRow)));
        else
            MarkFocus(canvas);
        if (!alive) return;
        isPainting = false;
        // The message is posted, not sent, so the bars change only after the current paint message
        // has been finished.
        if (std::exchange(updatesBarsAfterPaint, false)) PostMessage(kUpdateBars);
    }
    void OnSized(CSize size) override {
        const Alive alive(this);
        // The ranges are updated first, so that whatever the base class calls for the new size
        // finds valid scroll positions.
        UpdateBars();
        if (alive) ElementWindow::OnSized(size);
    }
    void OnScrolled(ScrollbarOrientation orientation, int code, int) override {
        if (Axis(orientation).MoveBy(code)) OnMovedTo(orientation);
    }
    // Scrolls only sideways, because the control's onWheel handler scrolls up and down. If the list has no
    // vertical scroll bar, the parent window scrolls up or down instead.
    bool OnWheel(const MouseEvent& event) override {
        const Alive alive(this);
        // Read before the handler runs, because the handler may refresh the list and so add or
        // remove the bar.
        const bool hadBar = vertical.GetLast() > 0;
        if (ElementWindow::OnWheel(event) || !alive) return true;
        if (event.wheelY) return hadBar;
        if (!horizontal.MoveByWheel(-event.wheelX)) return false;
        OnMovedTo(ScrollbarOrientation::Horizontal);
        return true;
    }
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override {
        if (message != kUpdateBars) return ElementWindow::WindowProc(message, wParam, lParam);
        UpdateBars();
        return 0;
    }

private:
    static constexpr UINT kUpdateBars = WM_USER + 1;

    ScrollAxis& Axis(ScrollbarOrientation orientation) {
        return orientation == ScrollbarOrientation::Vertical ? vertical : horizontal;
    }
    void OnMovedTo(ScrollbarOrientation orientation) {
        // Invalidates before calling the handler, since the handler may destroy the window and no
        // member may be used after it.
        Invalidate(FALSE);
        CallHandler(records->events.onScrollbarChanged, orientation);
    }
    // Showing or hiding a scroll bar changes the client area. OnSized then calls this function again.
    void UpdateBars() {
        const CRect client = ClientRect();
        const Alive alive(this);
        vertical.SetRange(rowCount * rowHeight, client.Height());
        // The width is measured again instead of being taken from `client`. If 10 rows of 20
        // pixels meet a height of 150, the vertical bar appears and leaves less width for the
        // rows.
        if (alive) horizontal.SetRange(contentWidth, ClientRect().Width());
    }

    std::shared_ptr<const ContentRecords> records;
    // Both axes refer to this window, so they must not outlive it.
    ScrollAxis vertical{*this, ScrollbarOrientation::Vertical},
        horizontal{*this, ScrollbarOrientation::Horizontal};
    int rowCount = 0, rowHeight = 0, contentWidth = 0;
    bool isPainting = false, updatesBarsAfterPaint = false;
};

class ContentList : public WindowedKind<IPlatformContentListBoxControl, ContentWindow> {
public:
    using WindowedKind::WindowedKind;
    bool CreateIn(PEHandle parent) { return window.CreateIn(parent); }
    CRect GetRowRect(int shownRow) const override { return window.GetRowRect(shownRow); }
    void Refresh() override { window.Refresh(); }
    float GetScrollRowOffset() const override { return window.GetRowOffset(); }
    void SetScrollPos(ScrollbarOrientation orientation, int position) override {
        window.MoveTo(orientation, position);
    }
    int GetScrollPos(ScrollbarOrientation orientation) const override {
        return window.Axis(orientation).GetPosition();
    }
    int GetScrollMax(ScrollbarOrientation orientation) const override {
        return window.Axis(orientation).GetLast();
    }
    int GetScrollMin(ScrollbarOrientation) const override { return 0; }
    // Follows from the range: a last position of 0 means that everything fits and there is nothing
    // to scroll.
    bool HasScrollBar(ScrollbarOrientation orientation) const override {
        return GetScrollMax(orientation) > 0;
    }
};

}  // namespace

namespace ElementCreation {
Created<IPlatformContentListBoxControl> CreatePlatformContentListBoxControl(
    PEHandle parent, IPlatformContentListBoxControl::RequestHandlers const& requests,
    IPlatformContentListBoxControl::EventHandlers const& events) {
    return Make<ContentList>(parent, Copy<IPlatformContentListBoxControl>(requests, events));
}
}  // namespace ElementCreation

}  // namespace Framework::UI
