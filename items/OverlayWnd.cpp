#include "items/OverlayWnd.h"

#include "items/IUIItem.h"
#include "platform/glazier/painter.h"
#include "platform/utils/exceptions.h"
#include "platform/windows/desktop.h"

bool WOverlayWnd::Create(bool visible) {
    if (!parent || !parent->GetSafeHwnd()) return false;
    const DWORD style = WS_CHILD | (visible ? WS_VISIBLE : 0);
    if (!CreateEx(WS_EX_TRANSPARENT, AfxRegisterWndClass(0), nullptr, style, CRect(), parent, 0))
        return false;
    parent->ModifyStyleEx(0, WS_EX_COMPOSITED);  // lets the overlay read what is painted below it
    return true;
}

void WOverlayWnd::SetParentWindow(CWnd* newParent) {
    if (!m_hWnd || GetParent() == newParent) return;
    parent = newParent;
    SetParent(parent);
}

void WOverlayWnd::SetKind(unsigned newKind) {
    if (kind == newKind) return;
    kind = newKind;
    if (m_hWnd) Invalidate(FALSE);
}

void WOverlayWnd::InvalidateScreenRect(RECT rect) {
    if (!m_hWnd) return;
    ScreenToClient(&rect);
    InvalidateRect(&rect, TRUE);
}

LRESULT WOverlayWnd::WindowProc(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
        case WM_NCHITTEST:
            return takesClicks ? HTCLIENT : HTTRANSPARENT;
        case WM_ERASEBKGND:
            return 1;
        case WM_PAINT:
            return OnPaint(), 0;
        default:
            return CWnd::WindowProc(message, wParam, lParam);
    }
}

// Copies what is painted below the overlay. Depending on `kind`, adds an outline, or a tint and the item on
// top.
void WOverlayWnd::OnPaint() {
    CPaintDC screen(this);
    CRect client;
    GetClientRect(&client);
    if (client.IsRectEmpty()) return;

    CDC memory;
    CBitmap bitmap;
    if (!memory.CreateCompatibleDC(&screen) ||
        !bitmap.CreateCompatibleBitmap(&screen, client.Width(), client.Height()))
        return;
    CBitmap* former = memory.SelectObject(&bitmap);
    memory.BitBlt(0, 0, client.Width(), client.Height(), &screen, 0, 0, SRCCOPY);

    if (kind == Outline) {
        Gdiplus::Pen pen(0x7814FF14, 1);
        pen.SetAlignment(Gdiplus::PenAlignmentInset);
        Gdiplus::Graphics(memory.m_hDC).DrawRectangle(pen, client);
    } else if (kind == NewItem) {
        CRect wash = client;
        wash.DeflateRect(1, 1);
        Glazier::WGlazier& painter = Glazier::WGlazier::GetInstance();
        const auto color = Glazier::SchemeColorAt(Glazier::Color_NewItemWash);
        painter.FillSolidRect(&memory, wash, color);
        // A new item is marked by a background color. If the item has a window of its own, this window hides
        // the color, so a frame in the same color is added.
        if (owner->GetItemCategory() == CMNUI_ITEM_WINDOWED)
            painter.FrameRectangle(&memory, client, IOverlayWindow::FieldFrame,
                                   Framework::Theme::ARGB::FromColorRef(color.ToColorRef()));
        if (IsCoveringItem()) PaintItem(memory);
    }
    screen.BitBlt(0, 0, client.Width(), client.Height(), &memory, 0, 0, SRCCOPY);
    memory.SelectObject(former);
}

// Shifts the origin, because the item draws at its place in the container.
void WOverlayWnd::PaintItem(CDC& dc) {
    CRect place;
    GetClientRect(&place);
    MapWindowPoints(parent, &place);
    const CPoint origin = dc.SetWindowOrg(place.TopLeft());
    paintingItem = true;
    TmsPlatform::Guarded([&] { owner->DrawEx(Framework::DCXCDC(&dc)); });
    paintingItem = false;
    dc.SetWindowOrg(origin);
}
