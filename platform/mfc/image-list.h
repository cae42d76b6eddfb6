#pragma once
// Images of one size, for lists, trees and drags.

#include "platform/comctl/image-list.h"
#include "platform/mfc/window.h"

class CImageList : public CObject {
public:
    CImageList() = default;
    ~CImageList() override { DeleteImageList(); }

    BOOL Create(int width, int height, UINT flags, int initialCount, int grow);
    BOOL Attach(HIMAGELIST list);  // takes ownership; FALSE: `list` is null, or this object has one already
    HIMAGELIST Detach();
    BOOL DeleteImageList();
    HIMAGELIST GetSafeHandle() const { return m_hImageList; }
    operator HIMAGELIST() const { return m_hImageList; }

    int Add(CBitmap* bitmap, COLORREF maskColor);
    int Add(CBitmap* bitmap, CBitmap* mask);
    BOOL Remove(int index) { return ImageList_Remove(m_hImageList, index); }
    BOOL Draw(CDC* dc, int index, POINT point, UINT style);

    // Prepares the image that follows the pointer during a drag. DragEnter shows it.
    BOOL BeginDrag(int index, CPoint hotSpot) {
        return ImageList_BeginDrag(m_hImageList, index, hotSpot.x, hotSpot.y);
    }
    static void EndDrag() { ImageList_EndDrag(); }
    // Here and in DragMove, `point` is relative to the top left corner of the window `lock`, or of the screen
    // if `lock` is null.
    static BOOL DragEnter(CWnd* lock, CPoint point) {
        return ImageList_DragEnter(AfxSafeHwnd(lock), point.x, point.y);
    }
    static BOOL DragLeave(CWnd* lock) { return ImageList_DragLeave(AfxSafeHwnd(lock)); }
    static BOOL DragMove(CPoint point) { return ImageList_DragMove(point.x, point.y); }
    static BOOL DragShowNolock(BOOL show) { return ImageList_DragShowNolock(show); }

    HIMAGELIST m_hImageList = nullptr;
};
