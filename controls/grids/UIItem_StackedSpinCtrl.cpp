#include "controls/grids/UIItem_StackedSpinCtrl.h"

#include <utility>

#include "frames/CustomTooltip.h"
#include "items/AbstractItemVisitor.h"
#include "items/UIItemContainer.h"
#include "items/WindowMover.h"
#include "platform/glazier/services.h"
#include "platform/tmsctl/application.h"
#include "platform/utils/keyboard.h"
#include "platform/windows/desktop.h"

using Str = TmsStringT<wchar_t>;

WCmnUI_UIItem_StackedSpinCtrl::WCmnUI_UIItem_StackedSpinCtrl() : spinStyle(SPS_HORIZONTAL) {
    mixins.Add(&colors);
}
WCmnUI_UIItem_StackedSpinCtrl::~WCmnUI_UIItem_StackedSpinCtrl() {
    delete std::exchange(topSpin, nullptr);
    delete std::exchange(bottomSpin, nullptr);
}

// Creating and destroying

int WCmnUI_UIItem_StackedSpinCtrl::CreateItem(CWnd* parent) {
    window = this;
    const CRect place = GetLayoutRect();
    if (!CreateEx(WS_EX_CONTROLPARENT, nullptr, nullptr, WS_CHILD | WS_CLIPCHILDREN,
                  CRect(CPoint(), place.Size()), parent, GetCommandID()))
        AfxThrowMemoryException();
    if (!topSpin) topSpin = CreateSpin(TopSpin);
    if (!bottomSpin) bottomSpin = CreateSpin(BottomSpin);
    CreateSpinWindow(TopSpin);
    CreateSpinWindow(BottomSpin);
    InitializeSpins();
    for (WCmnUI_UIItem_SpinBase* const spin : {topSpin, bottomSpin}) {
        GetLayoutMetrics().ApplyFonts(spin->GetSafeHwnd());
        spin->SetWindowPos(nullptr, 0, 0, 0, 0, SWP_NOSIZE | SWP_NOMOVE | SWP_NOZORDER | SWP_SHOWWINDOW);
    }
    return WCmnUI_UIItem_Wnd::CreateItem(parent);
}

WCmnUI_UIItem_SpinBase* WCmnUI_UIItem_StackedSpinCtrl::CreateSpin(int) { return new WCmnUI_UIItem_SpinBase; }
void WCmnUI_UIItem_StackedSpinCtrl::DeleteSpin(WCmnUI_UIItem_SpinBase* spin) { delete spin; }

void WCmnUI_UIItem_StackedSpinCtrl::CreateSpinWindow(int child) {
    GetSpin(child)->Create(WS_CHILD | WS_TABSTOP | spinStyle | SPS_STACKED, CRect(), this,
                           static_cast<UINT>(child));
}

// Deletes the spin edits, and with them text that is being typed.
void WCmnUI_UIItem_StackedSpinCtrl::DestroyItem() {
    if (topSpin) DeleteSpin(std::exchange(topSpin, nullptr));
    if (bottomSpin) DeleteSpin(std::exchange(bottomSpin, nullptr));
    WCmnUI_UIItem_Wnd::DestroyItem();
}

int WCmnUI_UIItem_StackedSpinCtrl::EnableItem(int enable) {
    const int result = WCmnUI_UIItem_Wnd::EnableItem(enable);
    EnableTopSpin(enable);
    EnableBottomSpin(enable);
    return result;
}
// The upper and the lower spin edit share a border line. If one of them is disabled, it is moved to the
// bottom of the z-order, so that the enabled one paints this line.
static int EnableSpin(WCmnUI_UIItem_SpinBase* spin, bool enable) {
    if (!spin) return 1;
    // Discards text that is not committed yet. Otherwise, it could be committed later as the value of another
    // object.
    if (!enable && spin->GetModify()) spin->CancelChanges();
    spin->EnableWindow(enable);
    if (!enable) SetWindowPos(*spin, HWND_BOTTOM, 0, 0, 0, 0, SWP_NOSIZE | SWP_NOMOVE | SWP_NOACTIVATE);
    return 1;
}
int WCmnUI_UIItem_StackedSpinCtrl::EnableTopSpin(bool enable) { return EnableSpin(topSpin, enable); }
int WCmnUI_UIItem_StackedSpinCtrl::EnableBottomSpin(bool enable) { return EnableSpin(bottomSpin, enable); }
int WCmnUI_UIItem_StackedSpinCtrl::DoesItemAcceptFocus() const {
    const bool isUsable =
        (topSpin && topSpin->IsWindowEnabled()) || (bottomSpin && bottomSpin->IsWindowEnabled());
    return isUsable && WCmnUI_UIItem_Wnd::DoesItemAcceptFocus();
}
CWnd* WCmnUI_UIItem_StackedSpinCtrl::GetLabeledPart(CMNUI_UIITEM_LABEL_POSITION position) {
    const bool isLower = position == CMNUI_LABEL_LOWER_LEFT || position == CMNUI_LABEL_LOWER_RIGHT;
    return isLower ? bottomSpin : topSpin;
}

void WCmnUI_UIItem_StackedSpinCtrl::Ok() {
    for (WCmnUI_UIItem_SpinBase* const spin : {topSpin, bottomSpin})
        if (spin && spin->GetModify() && !spin->AcceptChanges()) spin->CancelChanges();
}
void WCmnUI_UIItem_StackedSpinCtrl::Cancel() {
    for (WCmnUI_UIItem_SpinBase* const spin : {topSpin, bottomSpin})
        if (spin) spin->CancelChanges();
}

void WCmnUI_UIItem_StackedSpinCtrl::AcceptVisitor(WCmnUI_AbstractItemVisitor& visitor) {
    visitor.VisitStackedSpin(*this);
}

// Focus: Tab moves from one spin edit to the other, then to the next item.

void WCmnUI_UIItem_StackedSpinCtrl::FocusSpin(int child) {
    WCmnUI_UIItem_SpinBase* const spin = GetSpin(child);
    const Alive alive(spin);
    spin->SetFocus();
    if (alive && *spin) spin->SetSel(0, -1);
}

int WCmnUI_UIItem_StackedSpinCtrl::OnItemSetFocus() {
    const int result = WCmnUI_UIItem_Wnd_NoWnd::OnItemSetFocus();
    if (!HasWindow()) return result;
    const MSG* const message = WTamsoWinApp::GetCurrentMsgBeingPreTranslated();
    const bool isForBottom = message && message->hwnd == *bottomSpin;
    const bool isShiftTab =
        message && message->message == WM_KEYDOWN && message->wParam == VK_TAB && IsDown(VK_SHIFT);
    const int child = isForBottom || isShiftTab ? BottomSpin : TopSpin;
    FocusSpin(GetSpin(child)->IsWindowEnabled() ? child : TopSpin + BottomSpin - child);
    return result;
}

int WCmnUI_UIItem_StackedSpinCtrl::OnItemKeyDown(unsigned key, unsigned, unsigned) {
    if (key != VK_TAB || !HasWindow()) return 0;
    const bool isBackwards = IsDown(VK_SHIFT);
    const int from = isBackwards ? BottomSpin : TopSpin, to = isBackwards ? TopSpin : BottomSpin;
    if (GetFocus() != GetSpin(from) || !GetSpin(to)->IsWindowEnabled()) return 0;
    FocusSpin(to);
    return 1;
}

// Messages

BOOL WCmnUI_UIItem_StackedSpinCtrl::PreTranslateMessage(MSG* message) {
    return mixins.PreTranslateMessage(message) || CWnd::PreTranslateMessage(message);
}
LRESULT WCmnUI_UIItem_StackedSpinCtrl::WindowProc(UINT message, WPARAM wParam, LPARAM lParam) {
    return mixins.WindowProc(message, wParam, lParam,
                             [&] { return CWnd::WindowProc(message, wParam, lParam); });
}

const AFX_MSGMAP* WCmnUI_UIItem_StackedSpinCtrl::GetMessageMap() const {
    using Self = WCmnUI_UIItem_StackedSpinCtrl;
    static const AFX_MSGMAP map(CWnd::GetMessageMap(), {On<WM_TAMSOTOOLTIP, &Self::OnTooltipRequest>(),
                                                        On<WM_SETFONT, &Self::OnSetFont>()});
    return &map;
}

LRESULT WCmnUI_UIItem_StackedSpinCtrl::OnSetFont(WPARAM font, LPARAM redraw) {
    for (const WCmnUI_UIItem_SpinBase* const spin : {topSpin, bottomSpin})
        if (spin) spin->SendMessage(WM_SETFONT, font, redraw);
    return Default();
}

BOOL WCmnUI_UIItem_StackedSpinCtrl::OnCommand(WPARAM wParam, LPARAM lParam) {
    const Alive alive(this);
    if (CWnd::OnCommand(wParam, lParam) || !alive) return TRUE;
    const auto sender = reinterpret_cast<HWND>(lParam);
    const int child = sender && sender == AfxSafeHwnd(topSpin) ? TopSpin : BottomSpin;
    if (sender) switch (HIWORD(wParam)) {
            case SCN_SPINNING:
                return OnSpinTracking(child), TRUE;
            case 2:
                return OnSpinNotification2(child), TRUE;
            case SCN_CHANGED:
                return OnSpinValueChanged(child), TRUE;
            case SCN_KEYSTROKE:
                return OnSpinKeystroke(child), TRUE;
            case 5:
                return OnSpinNotification5(child), TRUE;
            case EN_SETFOCUS:
                return OnSpinNotification100(child), TRUE;
            case EN_KILLFOCUS:
                return OnSpinNotification200(child), TRUE;
            default:
                break;
        }
    const CWnd* const parent = GetParent();
    return parent && parent->SendMessage(WM_COMMAND, wParam, lParam) != 0;
}

// Repaints both spin edits when the pointer enters or leaves one of them.
BOOL WCmnUI_UIItem_StackedSpinCtrl::OnNotify(WPARAM wParam, LPARAM lParam, LRESULT* result) {
    const NMHDR& header = *reinterpret_cast<const NMHDR*>(lParam);
    if ((header.code == SCN_POINTERENTERED || header.code == SCN_POINTERLEFT) &&
        (header.idFrom == TopSpin || header.idFrom == BottomSpin))
        for (WCmnUI_UIItem_SpinBase* const spin : {topSpin, bottomSpin})
            if (spin) spin->RedrawWindow(nullptr, nullptr, RDW_INVALIDATE | RDW_NOERASE | RDW_FRAME);
    return CWnd::OnNotify(wParam, lParam, result);
}

void WCmnUI_UIItem_StackedSpinCtrl::FireSpinCommand(int child, unsigned short code) {
    const bool isKnown = child == TopSpin || child == BottomSpin;
    FireCommand(static_cast<unsigned short>(isKnown ? child : 0), code,
                isKnown ? AfxSafeHwnd(GetSpin(child)) : nullptr);
}
void WCmnUI_UIItem_StackedSpinCtrl::OnSpinTracking(int child) { FireSpinCommand(child, SCN_SPINNING); }
void WCmnUI_UIItem_StackedSpinCtrl::OnSpinNotification2(int child) { FireSpinCommand(child, 2); }
void WCmnUI_UIItem_StackedSpinCtrl::OnSpinValueChanged(int child) { FireSpinCommand(child, SCN_CHANGED); }
void WCmnUI_UIItem_StackedSpinCtrl::OnSpinNotification5(int child) { FireSpinCommand(child, 5); }
void WCmnUI_UIItem_StackedSpinCtrl::OnSpinKeystroke(int child) { FireSpinCommand(child, SCN_KEYSTROKE); }

LRESULT WCmnUI_UIItem_StackedSpinCtrl::OnTooltipRequest(WPARAM request, LPARAM lParam) {
    auto* const query = reinterpret_cast<ToolTipQuery*>(lParam);
    if (!query) return 0;
    switch (static_cast<ToolTipRequest>(request)) {
        case ToolTipRequest::MayShow:
            if (!CMNUIIsToolTipsEnabled()) return 0;
            query->flags |= 1;
            return 1;
        case ToolTipRequest::FindTool:
            query->id = static_cast<int>(GetCommandID());
            query->window = this;
            return 1;
        case ToolTipRequest::Texts:
            query->rect = GetLayoutRect();
            if (const CWnd* const parent = GetParentContainerWnd()) parent->ClientToScreen(&query->rect);
            GetToolTipText(query->text);
            GetToolTipHeaderText(query->header);
            GetToolTipGuid(query->guid);
            return 1;
        case ToolTipRequest::CustomTip: {
            Str guid;
            GetToolTipGuid(guid);
            return guid.IsEmpty() ? 0
                                  : reinterpret_cast<LRESULT>(
                                        Framework::CreateTooltip(GetDataContext(), WCmnUI_Guid(guid)));
        }
        default:
            return 0;
    }
}

// Layout

int WCmnUI_UIItem_StackedSpinCtrl::GetDefaultToolbarControlLength(const Glazier::IMetrics& metrics) const {
    return metrics.ScaleH(88);
}

int WCmnUI_UIItem_StackedSpinCtrl::GetControlHeight(const Glazier::IMetrics& metrics) const {
    return 2 * GetStackableItemHeight(metrics) - metrics.ScaleV(1);
}

void WCmnUI_UIItem_StackedSpinCtrl::PerformLayoutInRect(CRect rect, Framework::IWindowMover& mover) {
    WCmnUI_UIItem_Wnd::PerformLayoutInRect(rect, mover);
    if (!HasWindow() || !topSpin || !bottomSpin) return;
    const Glazier::IMetrics& metrics = GetLayoutMetrics();
    const int row = GetStackableItemHeight(metrics);
    CRect place;
    GetClientRect(&place);
    place.bottom = place.top + row;
    mover.SetWindowPos(*topSpin, place);
    place.OffsetRect(0, row - metrics.ScaleV(1));
    mover.SetWindowPos(*bottomSpin, place);
}
