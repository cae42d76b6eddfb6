/*
 * Opens a topmost popup for a custom tooltip, sizes it to its content and paints its background.
 * Create makes the window with no size at the position in the frame data, sets up the dialog
 * content, and then resizes the window to fit. Erasing goes through the message map to
 * OnEraseBkgnd.
 */
#include "frames/MFCTooltipVisual.h"

#include "frames/CustomTooltipElement.h"
#include "items/ILayoutItem.h"
#include "platform/utils/exceptions.h"

WMFCTooltipVisual::WMFCTooltipVisual(WCustomTooltip* tooltip) : WMFCDialogVisual(tooltip) {}

bool WMFCTooltipVisual::Create() {
    return TmsPlatform::Guarded([&] {
        if (!CreateEx(WS_EX_NOACTIVATE | WS_EX_TOOLWINDOW | WS_EX_TOPMOST,
                      AfxRegisterWndClass(CS_SAVEBITS | CS_DROPSHADOW), L"", WS_POPUP | WS_DISABLED,
                      CRect(FrameData().GetPosition(), CSize()), nullptr, 0))
            return false;
        SetInitialRect(FrameData());
        dialog->GetContent().SetTooltipBackground();
        MarkSizingInitialized();
        dialog->OnVisualShown();
        if (Framework::ILayoutItem* item = GetLayoutItem()) {
            // The preferred size covers the content only, so AdjustWindowRectUp converts it to a
            // window size. SWP_NOMOVE keeps the position given at creation.
            CRect window(CPoint(), item->GetLayoutProperties(CMNUI_DOCK_POSITION(CMNUI_DOCK_NONE)).preferred);
            WSizingMixin::AdjustWindowRectUp(window);
            ::SetWindowPos(
                m_hWnd, HWND_TOP, 0, 0, window.Width(), window.Height(),
                SWP_NOMOVE | SWP_NOACTIVATE | SWP_NOOWNERZORDER | SWP_NOSENDCHANGING | SWP_NOCOPYBITS);
        }
        return true;
    });
}

const AFX_MSGMAP* WMFCTooltipVisual::GetMessageMap() const {
    static const AFX_MSGMAP map(WMFCDialogVisual::GetMessageMap(),
                                {On<WM_ERASEBKGND, &WMFCTooltipVisual::OnEraseBkgnd>()});
    return &map;
}

BOOL WMFCTooltipVisual::OnEraseBkgnd(CDC* dc) {
    CRect client;
    GetClientRect(&client);
    Glazier::WGlazier(GetFrameMetrics())
        .FillSolidRect(dc, client, Glazier::SchemeColorAt(Glazier::Color_Tooltip));
    // TRUE tells Windows that the background is already erased.
    return TRUE;
}
