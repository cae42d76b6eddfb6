#include "items/UIItem_Wnd_NoWnd.h"

#include <algorithm>

#include "core/DpiScale.h"
#include "items/ItemDrawingMgr.h"
#include "items/Mnemonic.h"
#include "items/UIItemContainer.h"
#include "platform/elements.h"
#include "platform/glazier/painter.h"
#include "platform/resources.h"
#include "platform/windows/desktop.h"
#include "uiconfig/GlobalItemProperties.h"

using Framework::LayoutProperties;

namespace {

constexpr int firstCommandId = 26494, lastCommandId = 30014;
constexpr int leastControlLength = 48;  // room for some digits and an arrow

// Returns an id for a control that has no command of its own. After the last id, starts again with the first
// one.
unsigned NextCommandId() {
    static int next = firstCommandId;
    const int id = next;
    next = id == lastCommandId ? firstCommandId : id + 1;
    return static_cast<unsigned>(id);
}

constexpr bool IsLeft(int position) {
    return position == CMNUI_LABEL_LEFT || position == CMNUI_LABEL_LOWER_LEFT;
}
constexpr bool IsLower(int position) { return position >= CMNUI_LABEL_LOWER_LEFT; }
constexpr int OtherOnSide(int position) { return IsLower(position) ? position - 2 : position + 2; }
constexpr bool IsPosition(int position) { return position >= 1 && position <= 4; }

}  // namespace

void WCmnUI_UIItem_Wnd_NoWnd::SetTextLabel(const wchar_t* text, CMNUI_UIITEM_LABEL_POSITION position) {
    if (!IsPosition(position)) return;
    textLabel[position - 1] = text;
    InvalidateParentLayout();
}
void WCmnUI_UIItem_Wnd_NoWnd::SetBitmapLabel(const TmsStringT<wchar_t>& icon, CSize size,
                                             CMNUI_UIITEM_LABEL_POSITION position) {
    if (!IsPosition(position)) return;
    bitmapLabel[position - 1] = icon;
    ChangeBitmapLabelSize(size, position);
}
void WCmnUI_UIItem_Wnd_NoWnd::ChangeBitmapLabelSize(CSize size, CMNUI_UIITEM_LABEL_POSITION position) {
    if (!IsPosition(position)) return;
    bitmapLabelSize[position - 1] = size;
    InvalidateParentLayout();
}
bool WCmnUI_UIItem_Wnd_NoWnd::IsLabelEnabled(CMNUI_UIITEM_LABEL_POSITION) { return IsItemEnabled(); }
void WCmnUI_UIItem_Wnd_NoWnd::InvalidateLabelItem() {
    InvalidateItem(1);
    InvalidateParentLayout();
}
bool WCmnUI_UIItem_Wnd_NoWnd::IsLabelUsed(int position) const {
    return !textLabel[position - 1].IsEmpty() || !bitmapLabel[position - 1].IsEmpty();
}
bool WCmnUI_UIItem_Wnd_NoWnd::HasAnyLabels() {
    return IsLabelUsed(1) || IsLabelUsed(2) || IsLabelUsed(3) || IsLabelUsed(4);
}

unsigned WCmnUI_UIItem_Wnd_NoWnd::GetCommandID() const {
    if (!WCmnUI_UIItem::GetCommandID()) GlobalProperties().SetCommandId(NextCommandId());
    return WCmnUI_UIItem::GetCommandID();
}
unsigned WCmnUI_UIItem_Wnd_NoWnd::GetMinItemLen() const {
    return std::max(WCmnUI_UIItem::GetMinItemLen(),
                    static_cast<unsigned>(leftLabelSize.cx + rightLabelSize.cx));
}
unsigned WCmnUI_UIItem_Wnd_NoWnd::GetLengthForWidth(int width) {
    const int control =
        std::max(width - GetWidthBesideControl(), static_cast<int>(WCmnUI_UIItem::GetMinItemLen()));
    return static_cast<unsigned>(DpiScale::UnscaleHorizontal(GetLayoutMetrics(), control));
}
int WCmnUI_UIItem_Wnd_NoWnd::IsMnemonicHandled(MSG* message) {
    return WCmnUI_UIItem::IsMnemonicHandled(message) ||
           std::ranges::any_of(textLabel, [&](const auto& text) { return IsMnemonicOf(text, message); });
}

// Moves the focus as Tab does, so that a text field selects its text.
void WCmnUI_UIItem_Wnd_NoWnd::OnMnemonicFired() {
    if (_ICmnUI_UIItemContainer* const container = GetItemContainer())
        container->SetFocusItem(this, NavigateBy_Next);
}

// While the control has the focus, command handlers must not overwrite what the user is typing. Items with
// the attribute "type" need no such protection, because command handlers never update them.
bool WCmnUI_UIItem_Wnd_NoWnd::IgnoreContainerUpdate() const {
    return IsKeyboardFocusOnItem() && GlobalProperties().GetType().IsEmpty();
}

void WCmnUI_UIItem_Wnd_NoWnd::InvalidateLayoutMetrics() {
    if (Framework::UI::IPlatformElement* element = GetPlatformElement()) element->NotifyMetricsChanged();
    FixupFonts();
    WCmnUI_UIItem::InvalidateLayoutMetrics();
}

void WCmnUI_UIItem_Wnd_NoWnd::DestroyItem() {
    leftLabelSize = rightLabelSize = CSize();
    WCmnUI_UIItem::DestroyItem();
}

int WCmnUI_UIItem_Wnd_NoWnd::GetDefaultToolbarControlLength(const Glazier::IMetrics& metrics) const {
    return metrics.ScaleH(80);
}
int WCmnUI_UIItem_Wnd_NoWnd::GetControlHeight(const Glazier::IMetrics& metrics) const {
    return metrics.IconSize(0);
}
int WCmnUI_UIItem_Wnd_NoWnd::GetStackableItemHeight(const Glazier::IMetrics& metrics) const {
    return metrics.TextHeight(Glazier::Font_Default) + metrics.ScaleH(2);
}

// Layout

void WCmnUI_UIItem_Wnd_NoWnd::CalculateLabelSizes() {
    leftLabelSize = rightLabelSize = CSize();
    if (!GetItemContainer() || !HasAnyLabels() || !IsHorizontal()) return;  // vertical bars show no labels

    const Glazier::IMetrics& metrics = GetLayoutMetrics();
    CMNUI_ITEM_APPEARANCE appearance;
    GetItemAppearance(appearance);
    const int iconBox = metrics.IconSize(appearance.IconSizeIndex()) - 2 * metrics.ScaleH(1);
    const int row = metrics.TextHeight(Glazier::Font_Default) + metrics.ScaleH(2);

    const auto textWidth = [&](int position) {
        const TmsStringT<wchar_t>& text = textLabel[position - 1];
        return text.IsEmpty()
                   ? 0
                   : metrics.TextExtent(StripMenuText(text), GetItemFont()).cx + 2 * metrics.ScaleH(2);
    };
    const auto measureSide = [&](int upper, int lower) {
        const int bitmaps = !bitmapLabel[upper - 1].IsEmpty() + !bitmapLabel[lower - 1].IsEmpty();
        if (bitmaps == 2) return CSize(row, 2 * row);
        if (bitmaps == 1) return CSize(iconBox, iconBox);
        const int width = std::max(textWidth(upper), textWidth(lower));
        return width ? CSize(width, 2 * row) : CSize();
    };
    leftLabelSize = measureSide(CMNUI_LABEL_LEFT, CMNUI_LABEL_LOWER_LEFT);
    rightLabelSize = measureSide(CMNUI_LABEL_RIGHT, CMNUI_LABEL_LOWER_RIGHT);
}

int WCmnUI_UIItem_Wnd_NoWnd::GetWidthBesideControl() {
    const CRect padding = GetPadding(), margins = GetSystemEdgeMargins();
    return padding.left + padding.right + margins.left + margins.right + leftLabelSize.cx + rightLabelSize.cx;
}

int WCmnUI_UIItem_Wnd_NoWnd::GetLabelHeight() const {
    if (leftLabelSize == CSize() && rightLabelSize == CSize()) return 0;
    const bool hasTwo = (IsLabelUsed(CMNUI_LABEL_LEFT) && IsLabelUsed(CMNUI_LABEL_LOWER_LEFT)) ||
                        (IsLabelUsed(CMNUI_LABEL_RIGHT) && IsLabelUsed(CMNUI_LABEL_LOWER_RIGHT));
    const Glazier::IMetrics& metrics = GetLayoutMetrics();
    return hasTwo ? 2 * metrics.TextHeight(Glazier::Font_Default) + metrics.ScaleV(2) : 0;
}

// If the width is too small, shortens the left label first, which is usually the longer one, then the right
// one.
void WCmnUI_UIItem_Wnd_NoWnd::FitLabels(int width) {
    const CRect padding = GetPadding();
    const int controlLength = GetMeasuredProperties().minimum.cx - padding.left - padding.right -
                              leftLabelSize.cx - rightLabelSize.cx;
    const int least = std::min(controlLength, GetLayoutMetrics().ScaleH(leastControlLength));
    const int room = std::max(0, width - std::max(0, least));
    rightLabelWidth = std::min<int>(rightLabelSize.cx, room);
    leftLabelWidth = std::min<int>(leftLabelSize.cx, room - rightLabelWidth);
}

LayoutProperties WCmnUI_UIItem_Wnd_NoWnd::CalculateLayoutProperties(CMNUI_DOCK_POSITION) {
    if (!IsItemVisible() || (!IsHorizontal() && IsUsingAutoBuddy())) return {};

    CalculateLabelSizes();
    const Glazier::IMetrics& metrics = GetLayoutMetrics();
    const int length = HasGlobalProperties() ? GlobalProperties().GetLength().cx : -1;
    LayoutProperties properties;
    properties.SetFixed({length == -1 ? GetDefaultToolbarControlLength(metrics) : metrics.ScaleH(length),
                         std::max(GetControlHeight(metrics), GetLabelHeight())});
    const CRect padding = GetPadding();
    properties.Inflate({GetWidthBesideControl(), padding.top + padding.bottom});
    properties.StretchHorizontally();
    return properties;
}

void WCmnUI_UIItem_Wnd_NoWnd::PerformLayoutInRect(CRect rect, Framework::IWindowMover& mover) {
    WCmnUI_UIItem::PerformLayoutInRect(rect, mover);
    rect.DeflateRect(GetPadding());
    FitLabels(rect.Width());
    rect.DeflateRect(leftLabelWidth, 0, rightLabelWidth, 0);
    // Labels may need more height than the control, which stays in the middle.
    const int spare = rect.Height() - GetControlHeight(GetLayoutMetrics());
    if (spare > 0 && rect.Height() <= GetLabelHeight()) rect.DeflateRect(0, spare / 2, 0, spare - spare / 2);
    UpdateWindowSize(rect, mover);
}

CRect WCmnUI_UIItem_Wnd_NoWnd::GetCaptionRect(CMNUI_UIITEM_LABEL_POSITION position) {
    CRect rect = GetLayoutRect();
    rect.DeflateRect(GetPadding());
    if (IsLeft(position))
        rect.right = rect.left + leftLabelWidth;
    else
        rect.left = rect.right - rightLabelWidth;
    if (!IsLabelUsed(OtherOnSide(position))) return rect;

    const int height = std::min<int>((IsLeft(position) ? leftLabelSize : rightLabelSize).cy, rect.Height());
    if (IsLower(position))
        rect.top += height / 2;
    else
        rect.bottom = rect.top + height / 2 + 1;  // two stacked fields overlap by their common border line
    return rect;
}

// Painting

void WCmnUI_UIItem_Wnd_NoWnd::DrawUIItem(const Framework::DCXCDC& dc) {
    if (!IsHorizontal() || !IsItemVisible()) return;
    for (const auto position :
         {CMNUI_LABEL_LEFT, CMNUI_LABEL_LOWER_LEFT, CMNUI_LABEL_RIGHT, CMNUI_LABEL_LOWER_RIGHT})
        if (IsLabelUsed(position)) DrawLabel(dc, position);
}

void WCmnUI_UIItem_Wnd_NoWnd::DrawLabel(const Framework::DCXCDC& dc, CMNUI_UIITEM_LABEL_POSITION position) {
    const Glazier::IMetrics& metrics = GetLayoutMetrics();
    Glazier::WGlazier painter(metrics);
    const Glazier::ButtonColors& colors = Glazier::Schemes().Style(Glazier::Style_Item).colors;
    const unsigned state = IsLabelEnabled(position) ? Glazier::State_Normal : Glazier::State_Disabled;

    CRect rect = GetCaptionRect(position);
    const TmsStringT<wchar_t>& text = textLabel[position - 1];
    if (text.IsEmpty()) {
        painter.DrawButton(
            dc,
            {.content = {.icon = bitmapLabel[position - 1], .state = state}, .colors = colors, .rect = rect});
        return;
    }
    rect.OffsetRect(IsLeft(position) ? -metrics.ScaleH(2) : metrics.ScaleH(2), 0);  // away from the control
    WCmnUI_ItemAppearanceState label(*this);
    label.caption = text;
    label.rect = rect;
    label.font = GetItemFont();
    label.enabled = IsLabelEnabled(position);
    label.textColor =
        colors.Get(Glazier::ColorsState(state, false), Glazier::ButtonColors::Text).ToColorRef();
    label.appearance.textAlignment = IsLeft(position) ? Text_AtRight : Text_AtReadingSide;
    GetItemDrawingMgr()->DrawItemText(dc, label);
}
