/*
 * Typed access to a list view control and its column header. The inline functions pack their
 * arguments into wParam and lParam and cast the LRESULT back to the type that callers expect. The
 * two classes declare no data of their own, so rows, columns and styles are read from the control
 * whenever they are asked for.
 */
#pragma once
// The functions send messages to the control. comctl/list-view.h declares these messages.

#include "platform/comctl/list-view.h"
#include "platform/mfc/window.h"

class CImageList;

class CHeaderCtrl : public CWnd {
public:
    int GetItemCount() const { return static_cast<int>(SendMessage(HDM_GETITEMCOUNT)); }
    BOOL SetItem(int index, HDITEMW* item);
};

class CListCtrl : public CWnd {
public:
    using CWnd::Create;
    // Without the using-declaration above, this overload would hide the Create functions of CWnd.
    virtual BOOL Create(DWORD style, const RECT& rect, CWnd* parent, UINT id);

    int GetItemCount() const { return static_cast<int>(SendMessage(LVM_GETITEMCOUNT)); }
    BOOL SetItemCountEx(int count, DWORD flags = 0) {
        return static_cast<BOOL>(SendMessage(LVM_SETITEMCOUNT, static_cast<WPARAM>(count), flags));
    }
    int InsertColumn(int index, const wchar_t* heading, int format = 0, int width = -1, int subItem = -1);
    BOOL DeleteColumn(int index) {
        return static_cast<BOOL>(SendMessage(LVM_DELETECOLUMN, static_cast<WPARAM>(index)));
    }
    int InsertItem(const LVITEMW* item);
    BOOL SetItem(const LVITEMW* item);
    BOOL GetItem(LVITEMW* item) const;
    // Later rows move up by one. To delete rows 2 and 5, delete 5 first, because after deleting 2
    // the old row 5 is row 4.
    BOOL DeleteItem(int row) {
        return static_cast<BOOL>(SendMessage(LVM_DELETEITEM, static_cast<WPARAM>(row)));
    }
    BOOL DeleteAllItems() { return static_cast<BOOL>(SendMessage(LVM_DELETEALLITEMS)); }
    BOOL GetItemRect(int row, RECT* rect, UINT part) const;
    int HitTest(LVHITTESTINFO* info) const;
    int HitTest(CPoint point, UINT* flags = nullptr) const;
    BOOL SetItemState(int row, UINT state, UINT mask);
    UINT GetItemState(int row, UINT mask) const {
        return static_cast<UINT>(SendMessage(LVM_GETITEMSTATE, static_cast<WPARAM>(row), mask));
    }
    // The search starts after `row`, so -1 includes row 0, and the result is -1 when nothing is
    // left. With rows 2 and 5 selected, passing LVNI_SELECTED and each result in turn gives 2, 5,
    // -1.
    int GetNextItem(int row, int flags) const {
        return static_cast<int>(SendMessage(LVM_GETNEXTITEM, static_cast<WPARAM>(row), flags));
    }
    BOOL EnsureVisible(int row, BOOL partlyIsEnough) {
        return static_cast<BOOL>(SendMessage(LVM_ENSUREVISIBLE, static_cast<WPARAM>(row), partlyIsEnough));
    }
    BOOL RedrawItems(int first, int last) {
        return static_cast<BOOL>(SendMessage(LVM_REDRAWITEMS, static_cast<WPARAM>(first), last));
    }
    CSize SetIconSpacing(int width, int height);
    // Returns the object that is attached to the header, or else a temporary one, valid until the next idle
    // time.
    CHeaderCtrl* GetHeaderCtrl() const;
    HIMAGELIST SetImageList(CImageList* list, int kind);
    // The mask in wParam is 0, which replaces the whole set of extended styles. To add one style,
    // combine it with GetExtendedStyle first.
    DWORD SetExtendedStyle(DWORD style) {
        return static_cast<DWORD>(SendMessage(LVM_SETEXTENDEDLISTVIEWSTYLE, 0, static_cast<LPARAM>(style)));
    }
    DWORD GetExtendedStyle() const { return static_cast<DWORD>(SendMessage(LVM_GETEXTENDEDLISTVIEWSTYLE)); }
};
