/*
 * Draws a button as link text, shows a hand cursor over it and can limit its width.
 */
#include "buttons/WindowlessLinkButtonImpl.h"

#include "platform/glazier/painter.h"
#include "platform/glazier/services.h"
#include "platform/resources.h"

int WWindowlessLinkButtonImpl::OnItemSetCursor() {
    if (IsItemVisible()) Framework::SetCursor(L"IDC_HAND", Framework::PEHandle());
    // The result is 1 for a hidden item too, although the cursor is then left alone.
    return 1;
}

void WWindowlessLinkButtonImpl::DrawUIItem(const Framework::DCXCDC& dc) {
    const auto state = GetDrawState();
    TmsStringT<wchar_t> caption;
    GetCaptionText(caption);
    Glazier::WGlazier glazier(GetLayoutMetrics());
    glazier.DrawLinkText(dc, GetLayoutRect(), StripMenuText(caption), state.hot, state.pressed,
                         !state.enabled, centered, false, centered);
    // Drawn after the text, so that the text cannot cover the frame.
    if (state.focused)
        glazier.FrameRectangle(dc, GetLayoutRect(), GetLayoutMetrics().ScaleH(1),
                               Glazier::SchemeColorAt(Glazier::Color_FocusRing));
}

Framework::LayoutProperties WWindowlessLinkButtonImpl::CalculateLayoutProperties(CMNUI_DOCK_POSITION dock) {
    auto properties = WWindowlessButtonImpl<WCmnUI_UIItem_Button>::CalculateLayoutProperties(dock);
    const int length = GlobalProperties().GetLength().cx;
    // A limit, not a fixed width: if a length of 120 scales to 240, a link 300 wide shrinks to 240
    // and one 100 wide keeps its width. Zero means no limit.
    if (length > 0) properties.WidthAtMost(GetLayoutMetrics().ScaleH(length));
    return properties;
}
