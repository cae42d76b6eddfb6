/*
 * Keeps a window's size and the layout inside it in step, within the limits of the content and the
 * screens. Window messages record the normal rectangle in `savedRect`, and a change of size leads
 * through LayoutToSize to SizeToContent, which repeats FitOnce until the layout stays valid or the
 * rounds run out. FitOnce works from `savedRect`, resizes the host where needed and lays out the
 * client area. Resizing sends further messages, so these methods can be entered again from within.
 * ComputeFrameSize or MarkSizingInitialized must come first; until then SizeToContent and
 * LayoutToSize do nothing.
 */
#include "frames/SizingMixin.h"

#include <algorithm>

#include "core/AppEventBroadcaster.h"
#include "frames/FrameWindow.h"
#include "frames/Visual.h"
#include "items/ILayoutItem.h"
#include "items/WindowMover.h"
#include "platform/glazier/services.h"
#include "platform/windows/desktop.h"
#include "platform/windows/visibility.h"

namespace {

const CMNUI_DOCK_POSITION ownerChooses(CMNUI_DOCK_NONE);
constexpr int maximumRounds = 16;  // stops a layout that always invalidates itself

CSize Larger(CSize a, CSize b) { return {std::max(a.cx, b.cx), std::max(a.cy, b.cy)}; }
// The minimum wins over a smaller maximum: Clamp(50, 80, 60) gives 80. std::clamp itself is
// undefined for crossed limits.
int Clamp(int value, int minimum, int maximum) {
    return std::clamp(value, minimum, std::max(minimum, maximum));
}

}  // namespace

WFrameChromeMixin* WSizingMixin::GetChrome() const {
    // Does not simply cast `host`, because windows without chrome override AsFrameChromeMixin to return null.
    return static_cast<WFrameChromeMixin*>(const_cast<WSizingMixin*>(this)->AsFrameChromeMixin());
}
Framework::UI::IFrameChromeMixin* WSizingMixin::AsFrameChromeMixin() {
    return dynamic_cast<WFrameChromeMixin*>(&host);
}
bool WSizingMixin::IsChildFrame() const { return frame && frame->IsInPlaceActive(); }
bool WSizingMixin::IsFrameResizable() const { return !frame || frame->IsResizable(); }

LRESULT WSizingMixin::MixinWindowProc(UINT message, WPARAM wParam, LPARAM lParam, int& handled) {
    switch (message) {
        case WM_ENTERSIZEMOVE:
        case WM_EXITSIZEMOVE:
            isSizing = message == WM_ENTERSIZEMOVE;
            // Forgets the last correction, so that FitOnce does not undo it once the user has
            // begun to move or size the window.
            shift = CSize();
            handled = 1;
            return 0;
        case WM_SIZING:
            ConstrainSizingRect(static_cast<unsigned>(wParam), reinterpret_cast<RECT*>(lParam));
            handled = 1;
            return TRUE;
        case WM_WINDOWPOSCHANGED: {
            // Copied because the flags are still read after LayoutToSize, which can cause more
            // window messages.
            const WINDOWPOS position = *reinterpret_cast<const WINDOWPOS*>(lParam);
            const CWnd::Alive alive(&host);
            if (isInitialized) {
                const bool hasChanged =
                    (position.flags & (SWP_NOSIZE | SWP_NOMOVE)) != (SWP_NOSIZE | SWP_NOMOVE);
                // Must precede LayoutToSize, because SizeToContent starts from `savedRect` and not
                // from the size passed on. Minimized and maximized rectangles are left out, so the
                // normal one survives.
                if (hasChanged && !host.IsIconic() && !host.IsZoomed()) host.GetWindowRect(&savedRect);
                if (!(position.flags & SWP_NOSIZE)) LayoutToSize({position.cx, position.cy});
            }
            if (alive && position.flags & SWP_SHOWWINDOW) visual.Focus();
            return 0;
        }
        case WM_NCCALCSIZE: {
            // The cast fits both forms of this message: NCCALCSIZE_PARAMS also begins with the
            // window's rectangle. The insets taken off here are the ones that AdjustWindowRectUp
            // adds.
            RECT& rect = *reinterpret_cast<RECT*>(lParam);
            rect.left += borderInsets.left;
            rect.top += borderInsets.top;
            rect.right -= borderInsets.right;
            rect.bottom -= borderInsets.bottom;
            return 0;
        }
        default:
            return 0;
    }
}

void WSizingMixin::SetInitialRect(const Glazier::IFrameData& source) {
    savedRect = CRect(source.GetPosition(), source.GetSize());
}

void WSizingMixin::AdjustWindowRectUp(CRect& rect) {
    rect.InflateRect(borderInsets);
    if (const WFrameChromeMixin* chrome = GetChrome()) return chrome->AdjustWindowRectUp(rect);
    AdjustWindowRectEx(&rect, host.GetStyle(), FALSE, host.GetExStyle());
}

void WSizingMixin::AdjustWindowRectDown(CRect& rect) {
    rect.DeflateRect(borderInsets);
    if (const WFrameChromeMixin* chrome = GetChrome()) return chrome->AdjustWindowRectDown(rect);
    CRect borders;
    AdjustWindowRectEx(&borders, host.GetStyle(), FALSE, host.GetExStyle());
    // An empty rectangle grows by the borders, so left and top are negative. With {-8, -31, 8, 8},
    // the window loses 8 on the left, 31 at the top, and 8 on the right and at the bottom.
    rect.DeflateRect(-borders.left, -borders.top, borders.right, borders.bottom);
}

CSize WSizingMixin::GetBorders() {
    CRect rect;
    AdjustWindowRectUp(rect);
    return rect.Size();
}

void WSizingMixin::InflateSavedRect(const CRect& insets) {
    savedRect.InflateRect(insets);
    // Makes FitOnce choose the other screen adjustment, until a SizeToContent runs through to its
    // end.
    bordersAdded = true;
}

void WSizingMixin::AdaptToScale(const Glazier::IFrameData& source, const wchar_t* event) {
    host.SetRedraw(FALSE);
    // Has to come before SizeToContent, which takes the new rectangle from `savedRect`. The
    // SetWindowPos call in between neither moves nor sizes, so its message does not overwrite that
    // rectangle.
    SetInitialRect(source);
    visual.GetLayoutItem()->InvalidateLayoutMetrics();
    // Calculates the client area again for the new height of the caption, even if the window itself keeps its
    // size.
    host.SetWindowPos(nullptr, 0, 0, 0, 0,
                      SWP_NOMOVE | SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE | SWP_FRAMECHANGED);
    SizeToContent();
    IAppEventBroadcaster::Announce(event);
    host.SetRedraw(TRUE);
    host.RedrawWindow(nullptr, nullptr, RDW_INVALIDATE | RDW_ALLCHILDREN | RDW_FRAME);
}

Framework::LayoutProperties WSizingMixin::MeasureContent(Framework::ILayoutItem& item) const {
    Framework::LayoutProperties content = item.GetLayoutProperties(ownerChooses);
    // Otherwise a window that may not shrink could be clamped below a size it already needed. A
    // largest minimum of 400 x 300 turns a maximum of 300 x 500 into 400 x 500.
    if (increaseOnly) content.maximum = Larger(content.maximum, largestMinimum);
    return content;
}

// Takes and returns the size of the whole window, but compares the client area with the content's
// limits. With borders of 16 x 39, a window of 500 x 200 has a client area of 484 x 161; if the
// content needs a height of 180 at that width, the result is 500 x 219, provided it fits the
// screen.
CSize WSizingMixin::ConstrainSize(CSize size) {
    Framework::ILayoutItem* item = visual.GetLayoutItem();
    if (!item) return size;
    const Framework::LayoutProperties content = MeasureContent(*item);
    const CSize borders = GetBorders();
    int width = size.cx - borders.cx, height = size.cy - borders.cy;
    if (content.heightDependsOnWidth) {
        width = Clamp(width, content.minimum.cx, content.maximum.cx);
        // In a resizable frame, lists and the like may shrink to their minimum. Texts always need all their
        // lines.
        const int needed = item->GetHeightForSpecificWidth(width, IsFrameResizable());
        height = Clamp(height, needed, content.maximum.cy);
    } else if (content.widthDependsOnHeight) {
        height = Clamp(height, content.minimum.cy, content.maximum.cy);
        const int needed = item->GetWidthForSpecificHeight(height, false);
        width = Clamp(width, needed, content.maximum.cx);
    } else {
        width = Clamp(width, content.minimum.cx, content.maximum.cx);
        height = Clamp(height, content.minimum.cy, content.maximum.cy);
    }
    CRect window;
    host.GetWindowRect(&window);
    // The current corner only gives the screen adjustment a place to work with; the caller gets
    // the size alone.
    CRect fitted(window.TopLeft(), CSize(width + borders.cx, height + borders.cy));
    AdjustSizeableFrameForMultiScreens(fitted);
    return fitted.Size();
}

void WSizingMixin::ConstrainSizingRect(unsigned edge, RECT* rect) {
    if (skipPlacement || edge < WMSZ_LEFT || edge > WMSZ_BOTTOMRIGHT || !visual.GetLayoutItem()) return;
    const CSize wanted(rect->right - rect->left, rect->bottom - rect->top);
    // If the left edge is dragged to make a window from 100 to 300 and the least width is 250, the
    // right edge stays at 300 and the left one goes back to 50.
    const CSize allowed = ConstrainSize(wanted);
    if (allowed == wanted) return;
    // Keeps the edge or corner opposite to the dragged one in place.
    if (edge == WMSZ_LEFT || edge == WMSZ_TOPLEFT || edge == WMSZ_BOTTOMLEFT)
        rect->left = rect->right - allowed.cx;
    else
        rect->right = rect->left + allowed.cx;
    if (edge == WMSZ_TOP || edge == WMSZ_TOPLEFT || edge == WMSZ_TOPRIGHT)
        rect->top = rect->bottom - allowed.cy;
    else
        rect->bottom = rect->top + allowed.cy;
}

void WSizingMixin::LayoutToSize(CSize size) {
    Framework::ILayoutItem* item = isInitialized ? visual.GetLayoutItem() : nullptr;
    if (!item) return;
    const CWnd::Alive alive(&host);
    host.SetRedraw(FALSE);
    item->InvalidateLayout();
    // Skips InvalidateContentLayout while the window follows a dragged border. Otherwise the content would be
    // measured once more for each movement.
    BOOL dragsFullWindows = TRUE;
    SystemParametersInfoW(SPI_GETDRAGFULLWINDOWS, 0, &dragsFullWindows, 0);
    if (frame && !(isSizing && dragsFullWindows)) frame->InvalidateContentLayout(ConstrainSize(size));
    SizeToContent();
    // The layout may have destroyed the window, and then the host must not be touched again.
    if (!alive) return;
    host.SetRedraw(TRUE);
    host.RedrawWindow(nullptr, nullptr, RDW_INVALIDATE | RDW_NOERASE | RDW_ALLCHILDREN);
}

void WSizingMixin::ComputeFrameSize(Glazier::IFrameData& data) {
    isInitialized = true;
    Framework::ILayoutItem* item = visual.GetLayoutItem();
    const Framework::LayoutProperties content = item ? MeasureContent(*item) : Framework::LayoutProperties();
    CSize client = content.preferred;
    const CSize borders = GetBorders();
    if (!skipPlacement) {
        const CSize saved = savedRect.Size() - borders;
        // Subtracting the borders makes an empty saved size negative or zero, so this test fails
        // for it.
        const bool hasSize = saved.cx > 0 && saved.cy > 0;  // otherwise only the position is known
        awaitsContent = !hasSize && content.preferred == CSize();
        if (IsFrameResizable() && hasSize) {
            // A window that only grows may reopen at a saved size beyond the content's present
            // maximum.
            const CSize maximum = increaseOnly ? Larger(content.maximum, saved) : content.maximum;
            client = {Clamp(saved.cx, content.minimum.cx, maximum.cx),
                      Clamp(saved.cy, content.minimum.cy, maximum.cy)};
        }
        savedRect = CRect(savedRect.TopLeft(), client + borders);
        AdjustSizeableFrameForMultiScreens(savedRect);
        // Read back because the screen adjustment may have changed the size. For example, a saved
        // 600 x 400 with borders of 16 x 39 gives a client area of 584 x 361; a minimum width of
        // 640 makes that 640 x 361 and the window 656 x 400, before any adjustment.
        client = savedRect.Size() - borders;
    }
    data.SetSize(client + borders, Glazier::Metrics(&host));
}

void WSizingMixin::SizeToContent() {
    if (!isInitialized || host.IsIconic()) return;  // a minimized window keeps its size
    const CWnd::Alive alive(&host);
    for (int round = 0; round < maximumRounds; ++round) {
        Framework::ILayoutItem* item = visual.GetLayoutItem();
        if (!item || !FitOnce(*item) || !alive) return;
        // Fetched again, since the layout pass may have replaced the item.
        item = visual.GetLayoutItem();
        if (!item || item->IsLayoutCacheValid()) break;
    }
    bordersAdded = false;
}

bool WSizingMixin::FitOnce(Framework::ILayoutItem& item) {
    const CWnd::Alive alive(&host);
    Framework::LayoutProperties content = MeasureContent(item);
    // Returns before `awaitsContent` is consumed, so the preferred size is still taken once
    // content arrives.
    if (content.preferred == CSize()) {
        // Without content the window keeps its size and only shows its background.
        CRect client;
        host.GetClientRect(&client);
        Framework::WWindowMover mover;
        if (!client.IsRectEmpty()) item.LayoutInRect(client, mover);
        return false;
    }
    if (skipPlacement || IsMixinDisabled()) host.GetWindowRect(&savedRect);

    if (!host.IsZoomed() && !TmsWindows::IsSizeForced(host)) {
        largestMinimum = Larger(largestMinimum, content.minimum);
        if (increaseOnly) content.preferred = Larger(content.preferred, largestMinimum);
        const bool isChild = IsChildFrame();
        CRect working = savedRect;
        CWnd* parent = isChild ? host.GetParent() : nullptr;
        if (parent) parent->ScreenToClient(&working);
        // A window still standing where the last correction put it goes back to the place it
        // wanted. If a window wanted its left edge at 1700 but was moved to 1620, `shift` is -80;
        // the next pass starts at 1700 again, so the window can return when its content shrinks.
        if (working.TopLeft() == shiftedTo) working.OffsetRect(-shift);
        CRect client = working;
        AdjustWindowRectDown(client);
        // The flag works once: this pass keeps the content's preferred size, and later passes go
        // back to the saved client size within the content's limits.
        if (!std::exchange(awaitsContent, false) && !working.IsRectEmpty()) {
            if (!frame || !frame->IsWidthUserSized())
                content.preferred.cx = Clamp(client.Width(), content.minimum.cx, content.maximum.cx);
            if (!frame || !frame->IsHeightUserSized())
                content.preferred.cy = Clamp(client.Height(), content.minimum.cy, content.maximum.cy);
        }
        const CSize size = ConstrainSize(content.preferred + GetBorders());
        const auto [horizontal, vertical] =
            frame ? frame->GetGrowthAnchors()
                  : std::pair<unsigned, unsigned>(WFrameWindow::Anchor_Left, WFrameWindow::Anchor_Top);
        // The anchored edge stays and the opposite one moves. Anchored on the right, a window from
        // 100 to 400 that needs a width of 350 becomes 50 to 400.
        CRect target = working;
        if (horizontal == WFrameWindow::Anchor_Right)
            target.left = target.right - size.cx;
        else
            target.right = target.left + size.cx;
        if (vertical == WFrameWindow::Anchor_Bottom)
            target.top = target.bottom - size.cy;
        else
            target.bottom = target.top + size.cy;
        CRect current;
        host.GetWindowRect(&current);
        // The user may have moved the window partly off the screen. It stays there as long as its size does
        // not change and its caption can be reached.
        const CRect topEdge(current.left, current.top, current.right, current.top + 1);
        // MonitorFromRect returns null if the strip touches no monitor, and then even a window of
        // unchanged size is brought back. This needs screen coordinates, so `current` is converted
        // for the parent only afterwards.
        const bool stays = target == current && MonitorFromRect(&topEdge, MONITOR_DEFAULTTONULL);
        if (isChild)
            target = childPlacement;
        else if (skipPlacement || bordersAdded)
            AdjustRectForMultiScreens(target, false);
        else if (!stays) {
            const CPoint wanted = target.TopLeft();
            AdjustSizeableFrameForMultiScreens(target);
            shiftedTo = target.TopLeft();
            shift = shiftedTo - wanted;
        }

        if (parent) parent->ScreenToClient(&current);
        // SetWindowPos sends WM_WINDOWPOSCHANGED before it returns, which starts a nested layout
        // from the new `savedRect`. Skipping the call for an unchanged rectangle lets this
        // recursion end.
        if (target != current)
            host.SetWindowPos(nullptr, target.left, target.top, target.Width(), target.Height(),
                              SWP_NOZORDER | SWP_NOACTIVATE);
        if (!alive) return false;
    }
    CRect client;
    host.GetClientRect(&client);
    // The nested layout may have replaced the content, so `item` is no longer used here.
    Framework::ILayoutItem* laidOut = visual.GetLayoutItem();
    if (!laidOut) return false;
    Framework::WWindowMover mover;
    laidOut->LayoutInRect(client, mover);
    return true;
}
