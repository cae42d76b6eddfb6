/*
 * Gives the OLE drag loop a picture that follows the pointer, a cursor for the current drop
 * effect, and the meaning of a drop outside of all bars. The picture and its start position must
 * be set before the drag, because OnBeginDrag only displays them. From then on, QueryContinueDrag
 * moves the picture and records a cancellation, while GiveFeedback decides wantsNewBar and
 * wantsRemove anew on each call. After the drag, these two flags hold the last decision.
 */
#include "items/DropSource.h"

#include "items/CustMarker.h"
#include "items/UIItemContainerWnd.h"
#include "platform/glazier/images.h"
#include "platform/glazier/services.h"
#include "platform/windows/desktop.h"

namespace {

constexpr wchar_t kCopyCursor[] = L"1898ccef-7422-4ba1-49d8-174b343a91b4";
constexpr wchar_t kMoveCursor[] = L"IDC_ARROW";
constexpr wchar_t kRefusedCursor[] = L"ee85f62e-ca4f-f1a6-4015-ee14bf090690";
constexpr wchar_t kRemoveCursor[] = L"6f426250-6271-3fbf-420d-d298f90f0827";

// A picture of `size`, drawn by `draw`.
template <class Draw>
std::unique_ptr<CImageList> MakeImage(CSize size, Draw&& draw) {
    CWindowDC screen(nullptr);
    CDC dc;
    CBitmap bitmap;
    auto image = std::make_unique<CImageList>();
    // The bitmap takes its format from the screen. A new memory context holds a monochrome bitmap,
    // so a bitmap compatible with `dc` would have no colors.
    if (!dc.CreateCompatibleDC(&screen) || !bitmap.CreateCompatibleBitmap(&screen, size.cx, size.cy) ||
        !image->Create(size.cx, size.cy, ILC_COLOR32, 1, 1))
        return nullptr;
    CBitmap* const former = dc.SelectObject(&bitmap);
    draw(dc);
    // An image list cannot take a bitmap that is still selected into a device context.
    dc.SelectObject(former);
    return image->Add(&bitmap, static_cast<CBitmap*>(nullptr)) < 0 ? nullptr : std::move(image);
}

// Whether the pointer is over an empty part of a host of bars. A drop there must do nothing, because the user
// has probably just missed a bar. Without this check, the drop would count as outside of all bars, and could
// remove the dragged item from its bar.
bool IsBesideBars() {
    CPoint point;
    GetCursorPos(&point);
    HWND window = nullptr;
    // Goes down one level of child windows per step. Ends when the same window comes back, as no
    // child is under the pointer, or on null, when the point is outside of the client area.
    for (HWND inner = WindowFromPoint(point); inner && inner != window;) {
        window = inner;
        CPoint inside = point;
        ScreenToClient(window, &inside);
        inner = ChildWindowFromPointEx(window, inside, CWP_SKIPINVISIBLE);
    }
    auto* const host = dynamic_cast<WCmnUI_UIItemContainerWnd*>(CWnd::FromHandlePermanent(window));
    return host && !host->IsLayoutContainer();
}

}  // namespace

void WCmnUIDropSource::SetDragImage(Framework::IImage& image, bool isFromOutside) {
    const CSize size(24, 24);
    EndDrag();
    dragImage = MakeImage(size, [&](CDC& dc) {
        const CRect rect(CPoint(), size);
        dc.FillSolidRect(&rect, RGB(255, 255, 255));
        image.Draw(&dc, rect, Framework::IImage::Icon);
    });
    hotSpot = CPoint(12, 12);
    fromOutside = isFromOutside;
    GetCursorPos(&lastPosition);
}

void WCmnUIDropSource::PrepareDrag(CWnd* window, const CRect& rect, CPoint point, CSize offset,
                                   bool isFromOutside) {
    EndDrag();
    // With an empty rectangle, the drag runs without a picture; EndDrag has already dropped the
    // former one.
    if (!rect.IsRectEmpty())
        dragImage = MakeImage(rect.Size(), [&](CDC& dc) {
            CRect source = rect;
            window->ScreenToClient(&source);
            CDC* const from = window->GetDC();
            dc.BitBlt(0, 0, source.Width(), source.Height(), from, source.left, source.top, SRCCOPY);
            window->ReleaseDC(from);
        });
    hotSpot = CPoint(offset.cx, offset.cy);
    fromOutside = isFromOutside;
    lastPosition = point;
}

void WCmnUIDropSource::EndDrag() {
    if (!dragImage) return;
    CImageList::EndDrag();
    dragImage.reset();
}

BOOL WCmnUIDropSource::OnBeginDrag(CWnd* window) {
    wantsNewBar = wantsRemove = cancelled = false;
    if (!COleDropSource::OnBeginDrag(window)) return FALSE;
    if (dragImage && dragImage->BeginDrag(0, hotSpot)) CImageList::DragEnter(nullptr, lastPosition);
    return TRUE;
}

HRESULT WCmnUIDropSource::QueryContinueDrag(BOOL escapePressed, DWORD keyState) {
    CPoint cursor;
    if (GetCursorPos(&cursor) && cursor != lastPosition) {
        lastPosition = cursor;
        if (dragImage) CImageList::DragMove(cursor);
    }
    const HRESULT result = COleDropSource::QueryContinueDrag(escapePressed, keyState);
    cancelled = result == DRAGDROP_S_CANCEL;
    // The picture must be gone before the drop is carried out, so both a drop and a cancellation
    // end it here.
    if (result != S_OK) EndDrag();
    return result;
}

HRESULT WCmnUIDropSource::GiveFeedback(DROPEFFECT effect) {
    wantsNewBar = wantsRemove = false;
    if (effect == DROPEFFECT_NONE && IsBesideBars()) effect = DROPEFFECT_ITEM_REFUSED;
    const wchar_t* cursor = kCopyCursor;
    if (effect == DROPEFFECT_MOVE) {
        cursor = kMoveCursor;
    } else if (effect == DROPEFFECT_ITEM_REFUSED) {
        cursor = kRefusedCursor;
    } else if (effect != DROPEFFECT_COPY) {
        // GetKeyState is negative while the key is down. An item from a bar is thus removed with
        // Ctrl up, and copied to a new bar with Ctrl down; an item from outside can only get a new
        // bar.
        wantsRemove = !fromOutside && GetKeyState(VK_CONTROL) >= 0;
        wantsNewBar = !wantsRemove;
        if (wantsRemove) {
            cursor = kRemoveCursor;
            WCmnUI_CustMarker::Delete();
        }
    }
    Framework::SetCursor(cursor, HWND());
    // S_OK keeps the cursor set above; DRAGDROP_S_USEDEFAULTCURSORS would let OLE replace it.
    return S_OK;
}
