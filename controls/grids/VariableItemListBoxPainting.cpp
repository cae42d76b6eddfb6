// Painting of the element "variableItemListBox".
#include <algorithm>

#include "controls/grids/VariableItemListBox.h"
#include "platform/comctl/looks.h"
#include "platform/drawing/text.h"
#include "platform/glazier/painter.h"

using Framework::IImage;
using TmsControls::SchemeColorRef;

namespace {

constexpr int textMargin = 2;
constexpr const wchar_t* closeIcon = L"guid://f99e3459-6c88-94a4-403a-99f9106b0e5d";

}  // namespace

unsigned long WVariableItemListBox::GetItemTextColor() const {
    return SchemeColorRef(IsWindowEnabled() ? Glazier::Color_Text : Glazier::Color_DisabledText);
}

// An item that is selected but not hot is highlighted only while the list has the keyboard focus.
// During a drop, the selected item under the pointer is highlighted even without the focus.
WVariableItemListBox::Look WVariableItemListBox::GetLook(int index) const {
    const bool isHot = index == hotIndex, isSelected = IsSelected(index);
    const bool hasFocus = ::GetFocus() == m_hWnd;
    return {.isSelected = isSelected,
            .isHighlighted = isSelected && (hasFocus || (isDropTargetActive && isHot)),
            .isHot = isHot};
}

void WVariableItemListBox::OnPaint() {
    CPaintDC dc(this);
    CRect client;
    GetClientRect(&client);
    const HGDIOBJ formerFont = dc.SelectObject(HGDIOBJ(GetLayoutMetrics().FontHandle(Glazier::Font_Default)));
    dc.FillSolidRect(&client, SchemeColorRef(IsWindowEnabled() ? Glazier::Color_Field : Glazier::Color_Base));
    dc.SetBkMode(TRANSPARENT);
    if (rows.empty()) {
        PaintCueText(dc, client);
    } else {
        const int top = ScrollPosition();
        // The limit to Count() - 1 keeps the loop within the rows when the view reaches below the
        // last item.
        const int last = std::min(FirstBottomFrom(top + client.bottom), Count() - 1);
        const auto paint = [&](int index) {
            const CRect rect = GetItemRect(index);
            // RectVisible tests against the clipping region, so items outside the part to be
            // repainted cost no drawing.
            if (dc.RectVisible(&rect)) PaintItem(dc, index);
        };
        for (int i = FirstBottomFrom(top); i <= last; ++i)
            if (i != marks.current) paint(i);
        // The current item comes after its neighbors, so that its focus ring is not painted over
        // by their backgrounds. It may lie outside the loop's range; the test in `paint` then
        // skips it.
        if (IsItem(marks.current)) paint(marks.current);
        const CRect addRow = GetAddRowsRect();
        if (!addRow.IsRectEmpty() && dc.RectVisible(&addRow)) PaintAddRowsRow(dc, addRow);
    }
    dc.SelectObject(formerFont);
    // Without a current item, the ring goes around the whole list. Otherwise PaintItem has drawn
    // it around the item.
    if (!IsItem(marks.current)) TmsControls::PaintFocusRing(m_hWnd, dc);
}

void WVariableItemListBox::PaintItem(CDC& dc, int index) {
    const Look look = GetLook(index);
    const CRect rect = GetItemRect(index);
    const Glazier::RowColors colors = Glazier::GetRowColors(
        (look.isSelected ? Glazier::State_Pressed : 0u) | (look.isHighlighted ? Glazier::State_Focused : 0u) |
        (look.isHot ? Glazier::State_Hot : 0u) | (IsWindowEnabled() ? 0u : Glazier::State_Disabled));
    // Other items keep the background with which OnPaint has filled the client area.
    if (look.isSelected || look.isHot) dc.FillSolidRect(&rect, colors.ground.ToColorRef());
    CRect text = rect;
    // With an image, the text begins where the image area ends; without one, it uses the full
    // width of the item.
    if (const auto image = GetItemImage(index)) {
        CRect area = rect;
        area.right = text.left = area.left + GetImageArea(image).cx;
        PaintItemImage(dc, area, *image, look);
    }
    text.DeflateRect(ScaleX(textMargin), ScaleY(textMargin));
    dc.SetBkMode(TRANSPARENT);
    // A hot item that is not selected gets the hot background but keeps the normal text color.
    dc.SetTextColor(look.isSelected ? colors.text.ToColorRef() : static_cast<COLORREF>(GetItemTextColor()));
    dc.DrawText(RowAt(index).text.AsView(), &text, DT_READINGSIDE | DT_WORDBREAK | DT_NOPREFIX);

    if (index == marks.current) TmsControls::PaintFocusRing(m_hWnd, dc, rect);
    if (look.isHot) PaintCloseButton(dc, look.isHighlighted ? IImage::Icon | IImage::Selected : IImage::Icon);
}

void WVariableItemListBox::PaintItemImage(CDC& dc, const CRect& area, IImage& image, const Look& look) {
    // GetImageArea includes the item margins, so they are taken off again to get the size of the
    // picture itself.
    const CSize size = GetImageArea(&image) - ItemMargins();
    // Centers the picture vertically: in an area 40 pixels high, a picture of 24 pixels begins 8
    // pixels below the top.
    const CPoint corner(area.left + ScaleX(textMargin), area.top + (area.Height() - size.cy) / 2);
    const bool hasFocus = ::GetFocus() == m_hWnd;
    image.Draw(&dc, CRect(corner, size), GetLayoutMetrics(), IImage::Fit,
               !IsWindowEnabled()            ? IImage::Icon | IImage::Disabled
               : look.isSelected && hasFocus ? IImage::Icon | IImage::Selected
                                             : IImage::Icon);
}

// The button sits in the top right corner of the hot item. At 100 % scale, an item with right edge
// 200 and top 40 gives a button from (184, 43) to (197, 56). The result is empty if there is no
// button, and PaintCloseButton relies on that.
CRect WVariableItemListBox::GetCloseButtonRect() const {
    if (!showItemClose || !IsItem(hotIndex)) return {};
    constexpr int side = 13, distance = 3;
    const CRect rect = GetItemRect(hotIndex);
    const int right = rect.right - ScaleX(distance), top = rect.top + ScaleY(distance);
    return {right - ScaleX(side), top, right, top + ScaleY(side)};
}

void WVariableItemListBox::PaintCloseButton(CDC& dc, IImage::Effect effect) {
    const CRect rect = GetCloseButtonRect();
    if (!rect.IsRectEmpty()) Framework::DrawIcon(&dc, closeIcon, rect, IImage::Fill, effect);
}

// Paints the text in the middle of the list, each line centered.
void WVariableItemListBox::PaintCueText(CDC& dc, const CRect& client) {
    if (cueText->IsEmpty()) return;
    CFont font;
    constexpr int normalWeight = 400;
    constexpr BYTE anyCharSet = 1;
    font.CreateFont(ScaleY(14), 0, 0, 0, normalWeight, TRUE, FALSE, FALSE, anyCharSet, 0, 0, 0, 0,
                    L"MS Shell Dlg");
    CFont* const former = dc.SelectObject(&font);
    constexpr UINT format = DT_CENTER | DT_WORDBREAK | DT_EDITCONTROL;
    CRect rect = client;
    // DT_CALCRECT measures without drawing and changes `rect` to the size of the wrapped text. The
    // offset then centers it: text 28 pixels high in a client area of 100 moves down by 36.
    dc.DrawText(cueText->AsView(), &rect, format | DT_CALCRECT);
    rect.OffsetRect((client.Width() - rect.Width()) / 2, (client.Height() - rect.Height()) / 2);
    dc.SetTextColor(SchemeColorRef(Glazier::Color_DisabledText));
    dc.DrawText(cueText->AsView(), &rect, format);
    // The font must leave the DC before `font` is destroyed at the end of the function.
    dc.SelectObject(former);
}

void WVariableItemListBox::RepaintItem(int index) {
    const CRect rect = GetItemRect(index);
    // No erasing is needed, because OnPaint fills the background itself.
    if (HasWindow() && !rect.IsRectEmpty()) InvalidateRect(&rect, FALSE);
}

// The row for adding items, below the others

void WVariableItemListBox::PaintAddRowsRow(CDC& dc, CRect rect) {
    // The row needs a background of its own, since it can cover items when addRowsAlwaysOnTop is
    // set.
    dc.FillSolidRect(&rect, SchemeColorRef(IsWindowEnabled() ? Glazier::Color_Field : Glazier::Color_Base));
    rect.DeflateRect(ScaleX(textMargin), ScaleY(5));
    // Null if the binding holds no unsigned value; the label then gets the color of the items.
    const unsigned* const color = addRowsLabelColor->TryGet<unsigned>();
    dc.SetBkMode(TRANSPARENT);
    dc.SetTextColor(color ? *color : static_cast<COLORREF>(GetItemTextColor()));
    dc.DrawText(addRowsLabel->AsView(), &rect,
                DT_READINGSIDE | DT_SINGLELINE | DT_END_ELLIPSIS | DT_NOPREFIX);
}

// Leaves the size at zero without a window or label, which makes the rectangle from GetAddRowsRect
// empty. At 100 % scale, a label of 80 x 16 gives a row of 84 x 26; with addRowsAlwaysOnTop, the
// row is as wide as the client area.
void WVariableItemListBox::MeasureAddRowsRow() {
    addRowsSize = {};
    if (!HasWindow() || addRowsLabel->IsEmpty()) return;
    const CSize label = GetLayoutMetrics().TextExtent(addRowsLabel, Glazier::Font_Default);
    addRowsSize = {addRowsAlwaysOnTop ? ClientSize().cx : label.cx + 2 * ScaleX(textMargin),
                   label.cy + 2 * ScaleY(5)};
}

CRect WVariableItemListBox::GetAddRowsRect() const {
    if (!HasWindow() || !IsAddRowsShown() || rows.empty()) return {};
    int top = GetItemRect(Count() - 1).bottom;
    // Keeps the row in view: if the last item ends at 500, a row 26 high in a client area of 300
    // begins at 274. If the items end at 100, it follows them directly.
    if (addRowsAlwaysOnTop) top = std::min<int>(top, ClientSize().cy - addRowsSize.cy);
    return {CPoint(0, top), addRowsSize};
}

void WVariableItemListBox::RepaintAddRowsRow() {
    const CRect rect = GetAddRowsRect();
    if (!rect.IsRectEmpty()) InvalidateRect(&rect, FALSE);
}
