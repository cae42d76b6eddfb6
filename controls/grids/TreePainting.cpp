// The rows of a tree: painting, buttons and mouse input.
#include <algorithm>

#include "binding/CreateBind.h"
#include "controls/grids/TreeCtrl.h"
#include "frames/IUserInterfaceMgr.h"
#include "platform/drawing/text-breaks.h"
#include "platform/drawing/text.h"
#include "platform/glazier/services.h"
#include "platform/tmsctl/tooltips.h"
#include "platform/windows/desktop.h"

using Framework::DCXCDC;
using Framework::IImage;
using Glazier::SchemeColorAt;

// Buttons

std::vector<WCmnUI_TreeCtrl::ItemButton> WCmnUI_TreeCtrl::GetItemButtons(HTREEITEM item) const {
    std::vector<ItemButton> buttons;
    const WXmlNode node = templates->IsValid() ? NodeOf(item) : WXmlNode();
    const Str name = node.IsValid() ? node.Attribute(L"@template").GetString() : Str();
    CRect rect, client;
    if (name.IsEmpty() || !GetItemRect(item, &rect, TRUE)) return buttons;
    const WXmlNode design = templates->GetNode(WXPath::Format(L"*[@name='%s']", name));
    if (!design.IsValid()) {
        LogFault(L"\"template\" of a row: \"templates\" does not contain \"" + name + L"\"");
        return buttons;
    }
    GetClientRect(&client);
    rect.right = client.right;
    rect.left = rect.right - rect.Height();
    for (const WXmlNode& button : design.GetNodes(L"container/itemData[@type='button']")) {
        buttons.push_back({button, node, rect});
        rect.OffsetRect(1 - rect.Width(), 0);  // adjacent buttons share a border line
    }
    return buttons;
}

// Returns an attribute of the button. If its value is "@" and a name, returns the tree item's attribute of
// that name instead.
WCmnUI_TreeCtrl::Str WCmnUI_TreeCtrl::ButtonText(const ItemButton& button, const wchar_t* attribute) {
    const Str text = button.node.Attribute(attribute).GetString();
    return text.BeginsWith(L"@") ? button.item.Attribute(text.c_str()).GetString() : text;
}

bool WCmnUI_TreeCtrl::IsButtonVisible(const ItemButton& button, bool isSelected) const {
    const Str visible = ButtonText(button, L"@visible");
    return visible.IsEmpty() || visible == L"true" || (visible == L"selectedOnly" && isSelected);
}

std::optional<WCmnUI_TreeCtrl::ItemButton> WCmnUI_TreeCtrl::ButtonAt(HTREEITEM item, CPoint point) const {
    for (const ItemButton& button : GetItemButtons(item))
        if (button.rect.PtInRect(point) && IsButtonVisible(button, item == GetSelectedItem())) return button;
    return {};
}

void WCmnUI_TreeCtrl::ShowMenu(IUserInterfaceMgr& uiMgr, const Str& menu, CPoint point) {
    const Alive alive(this);
    const Str name = uiMgr.ShowFlyoutMenu(menu, point, GetDataContext(), CRect());
    if (alive) openMenu = name;
}

void WCmnUI_TreeCtrl::InvokeButton(const ItemButton& button) {
    if (!WritePending()) return;
    const Str bar = ButtonText(button, L"@flyoutBarRef");
    if (!bar.IsEmpty()) {
        CPoint corner(button.rect.left, button.rect.bottom);
        ClientToScreen(&corner);
        if (auto* const uiMgr = InterfaceOf<IUserInterfaceMgr>(GetFrameWorkMgr()))
            ShowMenu(*uiMgr, bar, corner);
        return;
    }
    BindingTracker tracker;
    tracker.Enable(true);
    tracker.SetActivityProperty(L"control", L"treeControl.button");
    tracker.SetActivityProperty(L"eventName", L"onInvoke");
    Framework::InvokeBindExpression(GetDataContext(), ButtonText(button, L"@onInvoke").c_str(), tracker);
}

// The mouse

CPoint WCmnUI_TreeCtrl::CursorPoint() const {
    CPoint point;
    UICUR_GetCursorPos(point);
    ScreenToClient(&point);
    return point;
}

void WCmnUI_TreeCtrl::TrackPointer(CPoint point) {
    if (hotButton.PtInRect(point)) return;
    if (!hotButton.IsRectEmpty()) InvalidateRect(hotButton, FALSE);
    hotButton = {};
    const HTREEITEM item = HitTest(point);
    const WXmlNode node = NodeOf(item);
    if (const auto button = ButtonAt(item, point)) {
        hotButton = button->rect;
        InvalidateRect(hotButton, FALSE);
        ShowToolTip(ButtonText(*button, L"@tooltip"));
    } else {
        ShowToolTip(node.IsValid() ? node.Attribute(L"@tooltip").GetString() : Str());
    }
    currentHot.WriteState(node);
}

void WCmnUI_TreeCtrl::ShowToolTip(const Str& text) {
    if (std::exchange(shownToolTip, text) == text) return;
    WToolTipController::Instance().CancelToolTips();
    SetToolTipText(text.c_str());
}

void WCmnUI_TreeCtrl::OnMouseMove(UINT flags, CPoint point) {
    const Alive alive(this);
    CTreeCtrl::OnMouseMove(flags, point);
    if (alive && m_hWnd) TrackPointer(point);
}

void WCmnUI_TreeCtrl::OnMouseLeave() {
    hotButton = {};
    CTreeCtrl::OnMouseLeave();  // repaints everything
}

void WCmnUI_TreeCtrl::OnSize(UINT type, int width, int height) {
    CTreeCtrl::OnSize(type, width, height);
    Invalidate();
}

void WCmnUI_TreeCtrl::OnLButtonDown(UINT flags, CPoint point) {
    const Alive alive(this);
    // If a text field has the focus, it must commit its text before the click has any effect.
    if (::GetFocus() != m_hWnd) SetFocus();
    if (!alive || !m_hWnd) return;
    // Updates `currentHot`, which tells the handler of a button its row. After scrolling, another row may be
    // under the pointer.
    hotButton = {};
    TrackPointer(point);
    if (!alive || !m_hWnd) return;
    UINT hit = 0;
    const HTREEITEM item = HitTest(point, &hit);
    if (!item) return;
    if (const auto button = ButtonAt(item, point)) {
        SetCapture();
        press = Press::Button;
        pressedButton = *button;
        return InvalidateRect(pressedButton.rect, FALSE);
    }
    if (showCheckBoxes && BeginCheckCapture(item, hit)) return;
    CTreeCtrl::OnLButtonDown(flags, point);
    if (alive && m_hWnd && hit & TVHT_ONITEMSTATEICON && HasTriangleStateImages()) Expand(item, TVE_TOGGLE);
}

void WCmnUI_TreeCtrl::OnLButtonUp(UINT flags, CPoint point) {
    const Alive alive(this);
    const Press ended = std::exchange(press, Press::None);
    const ItemButton button = std::exchange(pressedButton, ItemButton());
    CTreeCtrl::OnLButtonUp(flags, point);  // releases the capture
    if (!alive || !m_hWnd) return;
    Invalidate();
    if (ended == Press::Button && button.rect.PtInRect(point)) return InvokeButton(button);
    UINT hit = 0;
    CRect row;
    if (ended != Press::Check || !checkTarget || !GetItemRect(checkTarget, &row, FALSE)) return;
    point.y += row.top - checkTop;  // the row may have moved since the mouse button was pressed
    if (HitTest(point, &hit) == checkTarget && hit & TVHT_ONITEMSTATEICON) ToggleCheck(checkTarget);
}

void WCmnUI_TreeCtrl::OnLButtonDblClk(UINT flags, CPoint point) {
    UINT hit = 0;
    const HTREEITEM item = HitTest(point, &hit);
    if (hit & TVHT_ONITEMSTATEICON) {  // a double click toggles the check box or triangle twice
        SendMessage(WM_LBUTTONDOWN, flags, MAKELPARAM(point.x, point.y));
        return;
    }
    const std::vector<ItemButton> buttons = GetItemButtons(item);
    if (std::ranges::none_of(buttons, [&](const ItemButton& each) { return each.rect.PtInRect(point); }))
        CTreeCtrl::OnLButtonDblClk(flags, point);
}

void WCmnUI_TreeCtrl::OnCaptureChanged(CWnd* next) {
    press = Press::None;
    if (!pressedButton.rect.IsRectEmpty()) InvalidateRect(pressedButton.rect, FALSE);
    pressedButton = {};
    CTreeCtrl::OnCaptureChanged(next);
}

LRESULT WCmnUI_TreeCtrl::OnClick(NMHDR*) {
    if (!showCheckBoxes) return 0;
    if (const HTREEITEM item = Next(nullptr, TVGN_PRESSED)) SelectItem(item);
    return 0;
}

LRESULT WCmnUI_TreeCtrl::OnItemMenu(NMHDR*) {
    const Alive alive(this);
    const CPoint point = CursorPoint();
    if (const HTREEITEM item = HitTest(point)) SelectItem(item);
    if (alive && m_hWnd) ShowItemMenu(point);
    return 0;
}

// The menu key opens the menu at the selected item.
void WCmnUI_TreeCtrl::OnContextMenu(CWnd*, CPoint) {
    const HTREEITEM item = GetSelectedItem();
    CRect label;
    if (!item) return;
    EnsureVisible(item);
    if (GetItemRect(item, &label, TRUE)) ShowItemMenu({label.left, label.bottom});
}

void WCmnUI_TreeCtrl::ShowItemMenu(CPoint point) {
    const Alive alive(this);
    if (!WritePending()) return;
    itemMenu.Update(false);
    if (!alive || !m_hWnd || itemMenu->IsEmpty()) return;
    ClientToScreen(&point);
    if (auto* const uiMgr = InterfaceOf<IUserInterfaceMgr>(GetFrameWorkMgr()))
        ShowMenu(*uiMgr, itemMenu.GetValue(), point);
}

// Painting

LRESULT WCmnUI_TreeCtrl::OnCustomDraw(NMTVCUSTOMDRAW* draw) {
    constexpr LRESULT notifyAll = CDRF_NOTIFYITEMDRAW | CDRF_NOTIFYPOSTPAINT | CDRF_NOTIFYPOSTERASE;
    switch (draw->nmcd.dwDrawStage) {
        case CDDS_PREPAINT:
            return notifyAll;
        case CDDS_ITEMPREPAINT:
            FitLabel(reinterpret_cast<HTREEITEM>(draw->nmcd.dwItemSpec));
            return notifyAll | CDRF_SKIPDEFAULT;  // PaintRow paints the row instead
        case CDDS_ITEMPOSTPAINT:
            PaintRow(*draw);
            return CDRF_DODEFAULT;
        default:
            return CDRF_DODEFAULT;
    }
}

// Shortens the label so that it does not run under the buttons.
void WCmnUI_TreeCtrl::FitLabel(HTREEITEM item) {
    const std::vector<ItemButton> buttons = GetItemButtons(item);
    ItemRecord* const record = RecordOf(item);
    CRect place, client;
    if (buttons.empty() || !record || !GetItemRect(item, &place, TRUE)) return;
    GetClientRect(&client);
    const Glazier::IMetrics& metrics = GetLayoutMetrics();
    int limit = client.right;
    for (const ItemButton& button : buttons)  // the last button is the leftmost
        if (IsButtonVisible(button, item == GetSelectedItem())) limit = button.rect.left - metrics.ScaleH(2);
    const HFONT font = metrics.FontHandle(record->isBold ? Glazier::Font_Bold : Glazier::Font_Default);
    const Str text = record->node.Attribute(L"@text").GetString();
    const int available = limit - place.left;
    if (TmsDrawing::MeasureText(font, text.AsView()) <= available) return SetLabel(*record, text);
    constexpr std::wstring_view dots = L"...";
    const size_t count =
        std::max(TmsDrawing::FitText(font, text.AsView(), available - TmsDrawing::MeasureText(font, dots)),
                 TmsDrawing::NextCharacter(text.AsView(), 0));
    SetLabel(*record, text.Left(static_cast<int>(count)) + dots.data());
}

TmsUtils::comlike_ptr<IImage> WCmnUI_TreeCtrl::GetImage(const Str& name) const {
    if (name.IsEmpty() || !images) return {};
    const auto image = images->GetItem(name);
    if (image && !image->HasPicture()) image->Load(name, 0);
    return image;
}

void WCmnUI_TreeCtrl::PaintRow(const NMTVCUSTOMDRAW& draw) {
    const auto item = reinterpret_cast<HTREEITEM>(draw.nmcd.dwItemSpec);
    const TVITEMW now = Read(item);
    const auto* const record = reinterpret_cast<const ItemRecord*>(now.lParam);
    CRect row, text;
    if (!record || !GetItemRect(item, &row, FALSE) || !GetItemRect(item, &text, TRUE)) return;
    const Glazier::IMetrics& metrics = GetLayoutMetrics();
    WGlazier glazier(metrics);
    const DCXCDC dc(draw.nmcd.hdc);
    const bool isEnabled = IsWindowEnabled(), isDropTarget = now.state & TVIS_DROPHILITED;
    const bool isChosen = draw.nmcd.uItemState & (CDIS_SELECTED | CDIS_FOCUS);
    const bool hasFocusedLook = isChosen && ::GetFocus() == m_hWnd;
    const int height = text.Height();

    const Glazier::RowColors colors = Glazier::GetRowColors((isChosen ? Glazier::State_Pressed : 0u) |
                                                            (hasFocusedLook ? Glazier::State_Focused : 0u) |
                                                            (isEnabled ? 0u : Glazier::State_Disabled));
    const auto ink = colors.text;
    glazier.FillSolidRect(dc, row, SchemeColorAt(isEnabled ? Glazier::Color_Field : Glazier::Color_Base));
    glazier.FillSolidRect(dc, row, colors.ground);
    if (isDropTarget)  // a frame, so that the row differs from the selected one
        glazier.FrameRectangle(
            dc, row, metrics.ScaleH(2),
            SchemeColorAt(hasFocusedLook ? Glazier::Color_Field : Glazier::Color_Highlight));

    int left = text.left - (hasIcons ? height : 0);  // all rows leave room if any item has an icon
    if (const auto icon = GetImage(record->icon)) {
        CRect place(text.left - height, text.top, text.left, text.bottom);
        place.DeflateRect(metrics.ScaleH(1), metrics.ScaleV(1));
        icon->Draw(dc, place, metrics, IImage::Largest, colors.icon);
    }
    if (showCheckBoxes) {
        left -= height;
        const CheckState check = GetCheckState(item);
        const bool isPressed = (now.state & TVIS_STATEIMAGEMASK) >= 0x4000;
        const CRect place(CPoint(left + metrics.ScaleH(2), text.top), CSize(height, height));
        glazier.DrawCheckbox(
            dc, place, (isPressed ? Glazier::State_Pressed : 0u) | (isEnabled ? 0u : Glazier::State_Disabled),
            check == Checked, check == Mixed);
    }
    if (now.cChildren) {
        const CRect place(left - metrics.ScaleH(11), text.top, left, text.bottom);
        glazier.DrawTreeExpandCollapse(dc, place,
                                       (now.state & TVIS_EXPANDED ? Glazier::State_Dropped : 0u) |
                                           (hasFocusedLook ? Glazier::State_Focused : 0u) |
                                           (isEnabled ? 0u : Glazier::State_Disabled));
    }

    CRect label = text;
    label.left += metrics.ScaleH(2);
    const Glazier::Font font = record->isBold ? Glazier::Font_Bold : Glazier::Font_Default;
    // Right-to-left text is aligned to the right end of `label`, so `label` must not be wider than the text.
    label.right = std::min<int>(row.right, label.left + metrics.TextExtent(record->label, font).cx);
    glazier.DrawUIText(dc, record->label, label, font, ink, 4, 3);
    PaintButtons(dc, item);
}

void WCmnUI_TreeCtrl::PaintButtons(const DCXCDC& dc, HTREEITEM item) {
    const Glazier::IMetrics& metrics = GetLayoutMetrics();
    WGlazier glazier(metrics);
    const CPoint cursor = CursorPoint();
    for (const ItemButton& button : GetItemButtons(item)) {
        if (!IsButtonVisible(button, item == GetSelectedItem())) continue;
        Glazier::ItemPaintState face(Glazier::Schemes().Style(Glazier::Style_TreeButton));
        face.state = (button.rect.PtInRect(cursor) ? Glazier::State_Hot : 0u) |
                     (button.rect == pressedButton.rect ? Glazier::State_Pressed : 0u);
        CRect inside = button.rect;
        inside.DeflateRect(1, 1);
        glazier.FillSolidRect(dc, inside, SchemeColorAt(Glazier::Color_Field));
        glazier.DrawButton(dc, button.rect, face);
        inside.DeflateRect(metrics.ScaleH(1), metrics.ScaleV(1));
        if (const auto icon = GetImage(ButtonText(button, L"@icon")))
            icon->Draw(dc, inside, metrics, IImage::Fill,
                       IsWindowEnabled() ? IImage::Icon : IImage::Icon | IImage::Disabled);
    }
}
