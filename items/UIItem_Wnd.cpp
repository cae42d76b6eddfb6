#include "items/UIItem_Wnd.h"

#include "items/AbstractItemVisitor.h"
#include "items/UIItemContainer.h"
#include "items/WindowMover.h"
#include "platform/tmsctl/plug-ins.h"
#include "platform/windows/desktop.h"

int WCmnUI_UIItem_Wnd::InitItem(CMNUI_ITEM_INIT_INFO* info) {
    WCmnUI_UIItem_Wnd_NoWnd::InitItem(info);
    CWnd* parent = GetParentContainerWnd();
    if (parent && HasWindow() && window->GetParent() != parent) window->SetParent(parent);
    return 1;
}

int WCmnUI_UIItem_Wnd::CreateItem(CWnd* parent) {
    if (!HasWindow() || window->GetParent() != parent) return 0;
    SetFieldLook(window);
    Glazier::Font font = GetItemFont();
    if (font == Glazier::Font_Upwards || font == Glazier::Font_Downwards)
        font = Glazier::Font_Default;  // a control shows horizontal text even on a vertical bar
    window->SendMessage(WM_SETFONT, reinterpret_cast<WPARAM>(GetLayoutMetrics().FontHandle(font)), TRUE);
    EnableItem(window->IsWindowEnabled());
    return 1;
}

void WCmnUI_UIItem_Wnd::SetFieldLook(CWnd* field) const {
    const auto* const client = dynamic_cast<WWndPlugInClient*>(field);
    auto* const look = client ? client->GetPlugIn<WWndAppearancePlugIn>() : nullptr;
    CMNUI_ITEM_APPEARANCE appearance;
    if (look && GetItemAppearance(appearance)) look->SetWindowAppearance(appearance.windowAppearance == 1);
}

int WCmnUI_UIItem_Wnd::SetItemContainer(_ICmnUI_UIItemContainer* container) {
    if (container != GetItemContainer() && HasWindow())
        window->SetParent(container ? container->GetContainerWnd() : nullptr);
    if (HasWindow()) GetLayoutMetrics().ApplyFonts(window->GetSafeHwnd());
    return WCmnUI_UIItem_Wnd_NoWnd::SetItemContainer(container);
}

// Returns a horizontal font even on vertical bars, because controls are not turned.
Glazier::Font WCmnUI_UIItem_Wnd::GetItemFont() {
    const Glazier::Font font = WCmnUI_UIItem_Wnd_NoWnd::GetItemFont();
    return font == Glazier::Font_Upwards || font == Glazier::Font_Downwards
               ? Glazier::Font(Glazier::Font_Default)
               : font;
}

int WCmnUI_UIItem_Wnd::EnableItem(int enable) {
    const int result = WCmnUI_UIItem_Wnd_NoWnd::EnableItem(enable);
    if (HasWindow()) window->EnableWindow(enable);
    return result;
}

bool WCmnUI_UIItem_Wnd::IsLabelEnabled(CMNUI_UIITEM_LABEL_POSITION position) {
    const CWnd* part = GetLabeledPart(position);
    return part ? part->IsWindowEnabled() : IsItemEnabled();
}

void WCmnUI_UIItem_Wnd::ShowItem(int show, Framework::IWindowMover& mover) {
    WCmnUI_UIItem_Wnd_NoWnd::ShowItem(show, mover);
    if (!HasWindow()) return;
    const bool isVisible = window->GetStyle() & WS_VISIBLE;
    if (isVisible == (show != 0) || (show && IsItemFrameworkHidden())) return;

    CRect place;
    window->GetWindowRect(&place);
    // A window without a size gets the rectangle of its item before it is shown. An empty rectangle is not
    // used: a bar would find no room for its items.
    if (show && place.IsRectEmpty() && !GetLayoutRect().IsRectEmpty()) LayoutInRect(GetLayoutRect(), mover);
    mover.ShowWindow(window->GetSafeHwnd(), show);
}

void WCmnUI_UIItem_Wnd::DestroyItem() {
    if (HasWindow()) {
        OnDestroyingWindow();
        window->DestroyWindow();
    }
    WCmnUI_UIItem_Wnd_NoWnd::DestroyItem();
}

int WCmnUI_UIItem_Wnd::DrawSelectionRect(CDC* dc) {
    if (HasWindow()) window->UpdateWindow();  // repaints the content first: the frame is drawn over it
    return WCmnUI_UIItem_Wnd_NoWnd::DrawSelectionRect(dc);
}

int WCmnUI_UIItem_Wnd::OnItemSetFocus() {
    const int result = WCmnUI_UIItem_Wnd_NoWnd::OnItemSetFocus();
    const bool hasFocus = HasWindow() && IsChild(window->GetSafeHwnd(), ::GetFocus());
    if (HasWindow() && !hasFocus && DoesItemAcceptFocus()) window->SetFocus();
    return result;
}
void WCmnUI_UIItem_Wnd::UpdateWindowSize(CRect rect, Framework::IWindowMover& mover) {
    if (HasWindow()) mover.SetWindowPos(window->GetSafeHwnd(), rect);
}
void WCmnUI_UIItem_Wnd::FixupFonts() {
    if (HasWindow()) Glazier::Metrics(window).ApplyFonts(window->GetSafeHwnd());
}
bool WCmnUI_UIItem_Wnd::HasWindow() const { return window && window->GetSafeHwnd(); }

void WCmnUI_UIItem_Wnd::AcceptVisitor(WCmnUI_AbstractItemVisitor& visitor) { visitor.VisitWnd(*this); }
