#pragma once
// Images of one size, for lists, trees and drags.

#include "platform/comctl/image-list.h"
#include "platform/mfc/window.h"

class CImageList : public CObject {
public:
    CImageList() = default;
    ~CImageList() override { DeleteImageList(); }

    BOOL Create(int width, int height, UINT flags, int initialCount, int grow);
    BOOL Attach(HIMAGELIST list);  // takes ownership; FALSE: null, or this has a list already
    HIMAGELIST Detach();
    BOOL DeleteImageList();
    HIMAGELIST GetSafeHandle() const { return m_hImageList; }
    operator HIMAGELIST() const { return m_hImageList; }

    int Add(CBitmap* bitmap, COLORREF maskColor);
    int Add(CBitmap* bitmap, CBitmap* mask);
    BOOL Remove(int index) { return ImageList_Remove(m_hImageList, index); }
    BOOL Draw(CDC* dc, int index, POINT point, UINT style);

    // The image that follows the pointer during a drag. In DragEnter and DragMove, `point` is relative to the
    // corner of the window `lock`, or of the screen if that is null.
    BOOL BeginDrag(int index, CPoint hotSpot) {
        return ImageList_BeginDrag(m_hImageList, index, hotSpot.x, hotSpot.y);
    }
    static void EndDrag() { ImageList_EndDrag(); }
    static BOOL DragEnter(CWnd* lock, CPoint point) {
        return ImageList_DragEnter(AfxSafeHwnd(lock), point.x, point.y);
    }
    static BOOL DragLeave(CWnd* lock) { return ImageList_DragLeave(AfxSafeHwnd(lock)); }
    static BOOL DragMove(CPoint point) { return ImageList_DragMove(point.x, point.y); }
    static BOOL DragShowNolock(BOOL show) { return ImageList_DragShowNolock(show); }

    HIMAGELIST m_hImageList = nullptr;
};
