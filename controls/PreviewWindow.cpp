#include "controls/PreviewWindow.h"

#include "controls/CellCombo.h"
#include "platform/glazier/services.h"
#include "platform/windows/desktop.h"

namespace {

constexpr DWORD previewStyle = WS_POPUP | WS_BORDER;

}  // namespace

void WCmnUI_PreviewWindow::CreateFor(WCmnUI_CellCombo& combo) {
    DestroyWindow();
    if (!::IsWindow(combo.GetSafeHwnd())) return;
    static const wchar_t* const windowClass = AfxRegisterWndClass(CS_SAVEBITS);
    owner = &combo;
    CreateEx(0, windowClass, L"", previewStyle, CRect(), owner, 0);
}

void WCmnUI_PreviewWindow::Show(const WCmnUI_ListItem& newItem, POINT right, POINT left, SIZE size) {
    if (!GetSafeHwnd()) return;
    if (!newItem.IsPreviewAvail()) {
        ShowWindow(SW_HIDE);
        return;
    }
    item = newItem;

    CRect place(0, 0, size.cx, size.cy), combo;
    AdjustWindowRect(&place, previewStyle, FALSE);
    place.OffsetRect(right);
    owner->GetWindowRect(&combo);
    const bool isOnScreenOfCombo = MonitorFromPoint(combo.TopLeft(), MONITOR_DEFAULTTONULL) ==
                                   MonitorFromPoint(place.TopLeft(), MONITOR_DEFAULTTONULL);
    if (!isOnScreenOfCombo || AdjustRectForMultiScreens(place, false))
        place = CRect(left.x - size.cx, left.y, left.x, left.y + size.cy);
    SetWindowPos(&wndTop, place.left, place.top, place.Width(), place.Height(),
                 SWP_SHOWWINDOW | SWP_NOACTIVATE);
    Invalidate();
}

const AFX_MSGMAP* WCmnUI_PreviewWindow::GetMessageMap() const {
    static const AFX_MSGMAP map(CWnd::GetMessageMap(), {On<WM_PAINT, &WCmnUI_PreviewWindow::OnPaint>()});
    return &map;
}

void WCmnUI_PreviewWindow::OnPaint() {
    CPaintDC dc(this);
    if (!IsWindowVisible()) return;
    const int saved = dc.SaveDC();
    CRect client;
    GetClientRect(&client);
    dc.FillSolidRect(client, Glazier::SchemeColorAt(Glazier::Color_Field).ToColorRef());
    item.PaintPreview(&dc, client, Glazier::Metrics(this));
    dc.RestoreDC(saved);
}
