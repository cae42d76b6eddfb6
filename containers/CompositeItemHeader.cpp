// The header band of a container: its caption, the expander, and the items beside it.

#include <algorithm>

#include "containers/CompositeItem.h"
#include "core/DpiScale.h"
#include "frames/Container.h"
#include "items/AfterUse.h"
#include "items/IUIItemContainerData.h"
#include "platform/elements/records.h"
#include "platform/glazier/services.h"
#include "platform/windows/desktop.h"

using Framework::LayoutProperties;
using Str = TmsStringT<wchar_t>;

namespace {

// The range test depends on the order of the WContainer enumerators: a style that is inserted
// between Header_Flat and Header_DialogCollapsible gets a band without any change here.
bool HasBand(int style) {
    return (style >= WContainer::Header_Flat && style <= WContainer::Header_DialogCollapsible) ||
           style == WContainer::Header_LineCollapsible || style == WContainer::Header_TriangleCollapsible;
}
bool HasLeftExpander(int style) {
    return style == WContainer::Header_SuperflatCollapsible ||
           style == WContainer::Header_DialogCollapsible || style == WContainer::Header_LineCollapsible;
}
// This range goes on to Header_LineCollapsible, so Header_LightBorder has to be excluded by name.
// GetHeaderWidth measures its caption with the item font instead of the bold one.
bool HasCaptionFont(int style) {
    return style >= WContainer::Header_Flat && style <= WContainer::Header_LineCollapsible &&
           style != WContainer::Header_LightBorder;
}

}  // namespace

// Without container data, the style is Header_None, so the header code treats the container as one
// without a band or an expander.
int WCompositeItem::GetHeaderStyle() const {
    return containerData ? containerData->GetHeaderStyle() : WContainer::Header_None;
}

bool WCompositeItem::IsCollapsible() const {
    const int style = GetHeaderStyle();
    return HasLeftExpander(style) || style == WContainer::Header_FlatCollapsible ||
           style == WContainer::Header_TriangleCollapsible;
}

// In this state, the expander is neither painted nor hot, and the mouse handlers leave presses on
// the header to the base class.
bool WCompositeItem::IsManagedByParent() const { return containerData && containerData->IsAutoHide(); }

Str WCompositeItem::GetHeaderCaption() {
    Str caption;
    GetCaptionText(caption);
    return caption;
}

// Lays out the container again when it gets or loses its caption: most headers are only shown with a caption.
void WCompositeItem::UpdateAvailableForCaption() {
    if (GetHeaderStyle() == WContainer::Header_None) return WCompositeItemBase::UpdateAvailableForCaption();
    // The caption is read before and after the base call, because only the comparison shows
    // whether it has appeared or vanished. A change from one text to another needs no new layout
    // here.
    const bool hadCaption = !GetHeaderCaption().IsEmpty();
    WCompositeItemBase::UpdateAvailableForCaption();
    const bool hasCaption = !GetHeaderCaption().IsEmpty();
    if (hasCaption == hadCaption || !containerData) return;
    containerData->SetHeaderCaptioned(hasCaption);
    InvalidateLayout();
}

// Returns 0 without a window, a header style or a caption. The lengths must match those in
// GetExpanderRect and GetHeaderTextRect, or the caption gets too little room.
int WCompositeItem::GetHeaderWidth() {
    const int style = GetHeaderStyle();
    const Str caption = GetSafeHwnd() && style != WContainer::Header_None ? GetHeaderCaption() : Str();
    if (caption.IsEmpty()) return 0;
    const Glazier::Font font =
        HasCaptionFont(style) ? static_cast<Glazier::Font>(Glazier::Font_Bold) : ContainerGetItemFont();
    const int text = GetLayoutMetrics().TextExtent(caption, font).cx;
    const auto s = [this](int length) { return ScaleSize(length, false); };
    if (style == WContainer::Header_Flat) return text + 2 * s(5);
    // Adds the expander's side of 21 and its gap of 2 to the padding. Unscaled, a text of 60
    // pixels needs 60 + 10 + 21 + 2 = 93.
    if (HasLeftExpander(style) || style == WContainer::Header_FlatCollapsible)
        return text + 2 * s(5) + s(21) + s(2);
    if (style == WContainer::Header_Superflat || style == WContainer::Header_SuperflatSeparator) return text;
    return text + 2 * s(Glazier::LogicalDimensions::GroupBoxPadding) + 2 * s(4);  // as in DrawGroupBox
}

// Returns an empty rectangle if there is no band to show, and callers test for this. Only
// Header_TriangleCollapsible keeps its band without a caption.
CRect WCompositeItem::GetHeaderRect() {
    CRect band;
    const int style = GetHeaderStyle();
    if (!containerData || !GetSafeHwnd() || !HasBand(style)) return band;
    if (style != WContainer::Header_TriangleCollapsible && GetHeaderCaption().IsEmpty()) return band;
    CRect margins;
    containerData->GetMargins(margins, GetLayoutMetrics());
    GetClientRect(&band);
    // The band fills the top margin that the container data reserves. With a margin of 24 and a
    // scroll position of 30, it ends up between -30 and -6, outside the visible area.
    band.bottom = band.top + margins.top;
    // The header scrolls with the content. If the header stayed at the top, the content would be scrolled
    // over it.
    band.OffsetRect(0, -verticalScroll.position);
    return band;
}

CRect WCompositeItem::GetExpanderRect() {
    CRect rect = GetHeaderRect();
    const int style = GetHeaderStyle();
    // With the triangle style, the whole band is the expander.
    if (rect.IsRectEmpty() || style == WContainer::Header_TriangleCollapsible) return rect;
    const int side = ScaleSize(21, false), gap = ScaleSize(2, false);
    // Centers the square vertically. In a band from 0 to 31, a side of 21 gives 5 to 26. In a band
    // of only 17, the offset is -2, so the square extends beyond the band on both sides.
    rect.top += (rect.Height() - side) / 2;
    rect.bottom = rect.top + side;
    // In a band from 0 to 200, an expander on the left covers 2 to 23 and one on the right 177 to
    // 198, if nothing is scaled.
    if (HasLeftExpander(style)) {
        rect.left += gap;
        rect.right = rect.left + side;
    } else if (style != WContainer::Header_Flat && style != WContainer::Header_Superflat &&
               style != WContainer::Header_SuperflatSeparator) {
        rect.right -= gap;
        rect.left = rect.right - side;
    }
    return rect;
}

void WCompositeItem::PlaceHeaderItems(Framework::IWindowMover& mover) {
    const int style = GetHeaderStyle();
    if (style != WContainer::Header_Flat && style != WContainer::Header_LineCollapsible) return;
    CRect band = GetHeaderRect();
    const int dx = style == WContainer::Header_Flat ? ScaleSize(2, false) : 0, dy = ScaleSize(2, true);
    band.DeflateRect(dx, dy);
    // Deflating an empty or very narrow band makes its width negative, so it is limited to 0.
    const int available = std::max(0, band.Width());
    // Starts with a rectangle of no width at the right edge. If no item is visible, it stays
    // empty, and GetHeaderTextRect then gives the caption the full width.
    headerItemRect = CRect(band.right, band.top, band.right, band.bottom);
    for (_ICmnUI_UIItem* item : GetItems()) {
        if (item->GetDockPanelPosition().side != CMNUI_DOCK_HEADER) continue;
        if (!item->IsItemVisible()) {
            item->ShowItem(false, mover);
            continue;
        }
        const LayoutProperties measured = item->GetLayoutProperties(CMNUI_DOCK_NONE);
        // The minimum takes precedence over the available width. With 100 available, a preferred
        // width of 120 and a maximum of 300, the item gets 100. If its minimum is 130, it gets 130
        // and extends beyond the left edge of the band.
        const int width =
            std::max<int>(measured.minimum.cx, std::min({available, static_cast<int>(measured.maximum.cx),
                                                         static_cast<int>(measured.preferred.cx)}));
        headerItemRect.left = band.right - width;
        item->LayoutInRect(headerItemRect, mover);
        item->ShowItem(true, mover);
    }
}

// Painting

CRect WCompositeItem::GetHeaderTextRect() {
    CRect text = GetHeaderRect();
    const int style = GetHeaderStyle(), gap = ScaleSize(3, false);
    // If no expander is shown, a rectangle of no width at the left edge stands in for it, so that
    // a caption that follows the expander starts at the edge plus the gap.
    const CRect expander = IsCollapsible() && !IsManagedByParent()
                               ? GetExpanderRect()
                               : CRect(text.left, text.top, text.left, text.bottom);
    // Relies on PlaceHeaderItems having set headerItemRect for the current size. The caption ends
    // one gap before the item.
    if (style == WContainer::Header_Flat) {
        text.DeflateRect(gap, 0);
        if (!headerItemRect.IsRectEmpty()) text.right = headerItemRect.left - gap;
    } else if (HasLeftExpander(style)) {
        text.left = expander.right + gap;
        text.right = (headerItemRect.IsRectEmpty() ? text.right : headerItemRect.left) - gap;
    } else if (style == WContainer::Header_FlatCollapsible) {
        text.left += gap;
        // The expander is on the right here. The substitute rectangle is at the left edge, so its
        // position must not be used when the parent manages the container.
        text.right = (IsManagedByParent() ? text.right : expander.left) - gap;
    }
    return text;
}

void WCompositeItem::PaintExpander(const Framework::DCXCDC& dc) {
    if (IsManagedByParent()) return;
    const unsigned state =
        (expanderHot ? Glazier::State_Hot : 0u) | (expanderPressed ? Glazier::State_Pressed : 0u);
    // Container data needs no check here: PaintHeader calls this only for a band that is not
    // empty, and GetHeaderRect returns such a band only if there is container data.
    Glazier::WGlazier(GetLayoutMetrics())
        .DrawExpander(dc, GetExpanderRect(), containerData->IsCollapsed() ? 2 : 3, state);
}

void WCompositeItem::PaintHeader(const Framework::DCXCDC& dc) {
    const int style = GetHeaderStyle();
    if (!HasBand(style)) return;
    const Glazier::IMetrics& metrics = GetLayoutMetrics();
    Glazier::WGlazier painter(metrics);
    const auto line = Glazier::SchemeColorAt(Glazier::Color_Line);
    const bool isFramed = style == WContainer::Header_Flat || style == WContainer::Header_FlatCollapsible;
    // This frame surrounds the whole client area and does not scroll. It is drawn before the test
    // for an empty band, so a container without a caption has it, too.
    if (isFramed) {
        CRect client;
        GetClientRect(&client);
        painter.FrameRectangle(dc, client, 1, line);
    }
    const CRect band = GetHeaderRect();
    if (band.IsRectEmpty()) return;
    if (style == WContainer::Header_TriangleCollapsible) return PaintExpander(dc);

    const Str caption = GetHeaderCaption();
    const bool hasSeparator =
        style == WContainer::Header_SuperflatSeparator || style == WContainer::Header_DialogCollapsible;
    CRect text = GetHeaderTextRect();
    // The caption gets only the width that it needs, since the separator begins after it.
    if (hasSeparator)
        text.right =
            std::min<int>(text.right, text.left + metrics.TextExtent(caption, Glazier::Font_Bold).cx);
    const auto color =
        Glazier::SchemeColorAt(IsItemEnabled() ? Glazier::Color_Text : Glazier::Color_DisabledText);
    if (!caption.IsEmpty()) painter.DrawUIText(dc, caption, text, Glazier::Font_Bold, color, 4, 3);
    if (isFramed) painter.FrameRectangle(dc, band, 1, line);
    if (IsCollapsible()) PaintExpander(dc);
    if (hasSeparator) {
        CRect separator = band;
        // With a band from 0 to 200 and a caption from 26 to 106, the line starts at 109. A
        // caption that is cut off at 197 would put the start at 200, so no line is drawn.
        separator.left = text.right + ScaleSize(3, false);
        if (separator.left < separator.right) painter.DrawSeparator(dc, separator, false, line);
    }
    if (style == WContainer::Header_LineCollapsible)
        painter.DrawLine(dc, band, 2, Glazier::SchemeColorAt(Glazier::Color_LightBorder), 2);
}

// Mouse

void WCompositeItem::SetExpanderHot(bool hot) {
    // Mouse moves call this repeatedly, so it goes on only if the state changes.
    if (std::exchange(expanderHot, hot) == hot) return;
    const CRect rect = GetExpanderRect();
    InvalidateRect(&rect);
    TRACKMOUSEEVENT request;
    request.dwFlags = TME_LEAVE | (hot ? 0 : TME_CANCEL);
    request.hwndTrack = GetSafeHwnd();
    TrackMouseEvent(&request);
}

void WCompositeItem::OnMouseMove(UINT flags, CPoint point) {
    // The base handler may destroy this object, so no member may be used after it until `alive`
    // has been tested.
    const Alive alive(this);
    WCompositeItemBase::OnMouseMove(flags, point);
    if (alive && IsCollapsible()) SetExpanderHot(!IsManagedByParent() && GetExpanderRect().PtInRect(point));
}

void WCompositeItem::OnMouseLeave() {
    if (expanderHot) SetExpanderHot(false);
    WCompositeItemBase::OnMouseLeave();
}

LRESULT WCompositeItem::OnLButtonDown(WPARAM wParam, LPARAM lParam) {
    const CPoint point(lParam);
    if (IsCollapsible() && !IsManagedByParent()) {
        const CRect expander = GetExpanderRect();
        // Stores the new state and repaints only if it differs from the old one. A press elsewhere
        // also clears the state.
        if (const bool isOnExpander = expander.PtInRect(point);
            std::exchange(expanderPressed, isOnExpander) != isOnExpander)
            InvalidateRect(&expander);
        // The whole band reacts to a press, not just the expander, but items in it keep their own
        // clicks. The capture brings the release to OnLButtonUp even if the mouse has left the
        // window. Neither the base class nor onSelect learns of this press.
        if (GetHeaderRect().PtInRect(point) && !ItemFromPoint(point, false)) {
            SetCapture();
            return 0;
        }
    }
    const Alive alive(this);
    const LRESULT result = WCompositeItemBase::OnLButtonDown(wParam, lParam);
    // Fires only for presses on the free area of the container, and only after the base class has
    // handled them.
    if (alive && onSelect.IsEstablished() && !ItemFromPoint(point, false))
        onSelect.Fire(static_cast<unsigned>(wParam));
    return result;
}

// The second press of a double click on the header counts as a press, too.
LRESULT WCompositeItem::OnLButtonDblClk(WPARAM wParam, LPARAM lParam) {
    // Forwarding to OnLButtonDown sets the capture again, without which OnLButtonUp would not
    // toggle. Two quick clicks thus collapse and expand the container.
    const CPoint point(lParam);
    const bool isOnHeader = IsCollapsible() && !IsManagedByParent() && GetHeaderRect().PtInRect(point) &&
                            !ItemFromPoint(point, false);
    return isOnHeader ? OnLButtonDown(wParam, lParam) : WCompositeItemBase::OnLButtonDblClk(wParam, lParam);
}

LRESULT WCompositeItem::OnLButtonUp(WPARAM wParam, LPARAM lParam) {
    const CPoint point(lParam);
    // Only a release that belongs to a press captured by this window is handled here. If an item
    // has the capture, the base class takes over.
    if (!IsCollapsible() || IsManagedByParent() || GetCapturedItem() || GetCapture() != this)
        return WCompositeItemBase::OnLButtonUp(wParam, lParam);
    TmsReleaseCapture();
    expanderPressed = false;
    // The band is read before SetCollapsed can change the layout, so the hit test uses the header
    // that the user saw.
    const CRect band = GetHeaderRect();
    InvalidateRect(&band);
    const Alive alive(this);
    // Releasing the button outside the band cancels the toggle.
    if (band.PtInRect(point))
        SetCollapsed(!containerData->IsCollapsed());
    else
        WCompositeItemBase::OnLButtonUp(wParam, lParam);
    // Toggling or the base handler may have destroyed this object, so the focus is returned only
    // if it still exists.
    if (alive) ReturnFocusAfterUse(static_cast<_ICmnUI_UIItemContainer&>(*this), Use::Changed);
    return 0;
}
