#include "buttons/MFCMarkedButtonImpl.h"

#include "buttons/ButtonMargins.h"
#include "items/AfterUse.h"
#include "platform/utils/keyboard.h"
#include "uiconfig/GlobalItemProperties.h"

int WMFCMarkedButtonImpl::SetCaption(const TmsStringT<wchar_t>& text) {
    const int result = WBaseWindowedItemImpl::SetCaption(text);
    if (GetSafeHwnd()) SetWindowText(text);
    InvalidateParentLayout();
    return result;
}

void WMFCMarkedButtonImpl::OnMnemonicFired() {
    const auto self = TmsUtils::GetWeak<WCmnUI_UIItem>(this);
    TakeFocus();
    if (self) Choose();
}

// Choosing a button may return the focus to the document. An arrow key must not do that: the user may press
// it again to reach the next radio button.
void WMFCMarkedButtonImpl::Choose() {
    const auto self = TmsUtils::GetWeak<WCmnUI_UIItem>(this);
    const bool isArrowKeyDown = IsDown(VK_LEFT) || IsDown(VK_UP) || IsDown(VK_RIGHT) || IsDown(VK_DOWN);
    if (!isArrowKeyDown) ReturnFocusAfterUse(*this, Use::Chosen);
    if (self) OnClicked();
}

BOOL WMFCMarkedButtonImpl::OnChildNotify(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) {
    if (message == WM_COMMAND && HIWORD(wParam) == BN_CLICKED) {
        // The click has already moved a native check box to its next state, which may be "indeterminate".
        // Choose sets it to checked or unchecked.
        Choose();
        return TRUE;
    }
    return CButton::OnChildNotify(message, wParam, lParam, result);
}

Framework::LayoutProperties WMFCMarkedButtonImpl::CalculateLayoutProperties(CMNUI_DOCK_POSITION dock) {
    constexpr int markAndGap = 23;  // in pixels at 96 dpi
    auto properties = WCmnUI_UIItem_Wnd_NoWnd::CalculateLayoutProperties(dock);
    if (HasNoSize(properties)) return properties;

    const Glazier::IMetrics& metrics = GetLayoutMetrics();
    const TmsStringT<wchar_t>& caption = GlobalProperties().GetCaption();
    const int mark = metrics.TextHeight(Glazier::Font_Default);
    CSize size = metrics.TextExtent(caption, GetItemFont());
    size.cx = std::max<LONG>(size.cx, mark) + (caption.IsEmpty() ? 0 : metrics.ScaleH(markAndGap)) + 2;
    size.cy = std::max<LONG>(size.cy, mark) + 2;
    properties.SetFixed(size);
    GrowWithoutLimit(properties);
    return properties;
}
