/*
 * Wraps a tree view control in a window object: a method turns its arguments into a message for
 * the control and returns the answer. Selection and deletion share a few general methods, to which
 * the short inline ones only add a fixed code or a null item.
 */
#pragma once
// The functions send messages to the control. comctl/tree-view.h declares these messages.

#include "platform/comctl/tree-view.h"
#include "platform/mfc/window.h"

class CEdit;
class CImageList;

class CTreeCtrl : public CWnd {
public:
    using CWnd::Create;
    using CWnd::CreateEx;
    virtual BOOL Create(DWORD style, const RECT& rect, CWnd* parent, UINT id);
    virtual BOOL CreateEx(DWORD exStyle, DWORD style, const RECT& rect, CWnd* parent, UINT id);

    HTREEITEM InsertItem(TVINSERTSTRUCTW* item);
    BOOL SetItem(TVITEMW* item);
    BOOL GetItem(TVITEMW* item) const;
    BOOL DeleteItem(HTREEITEM item);
    // A null item stands for the whole tree.
    BOOL DeleteAllItems() { return DeleteItem(nullptr); }
    BOOL Expand(HTREEITEM item, UINT code);
    HTREEITEM GetNextItem(HTREEITEM item, UINT which) const;
    // The selected item is found without a starting item.
    HTREEITEM GetSelectedItem() const { return GetNextItem(nullptr, TVGN_CARET); }
    BOOL SelectItem(HTREEITEM item) { return Select(item, TVGN_CARET); }
    // Marks a drop target only; the selection made with TVGN_CARET is separate.
    BOOL SelectDropTarget(HTREEITEM item) { return Select(item, TVGN_DROPHILITE); }
    BOOL Select(HTREEITEM item, UINT code);
    BOOL GetItemRect(HTREEITEM item, RECT* rect, BOOL textOnly) const;
    HTREEITEM HitTest(TVHITTESTINFO* info) const;
    HTREEITEM HitTest(CPoint point, UINT* flags = nullptr) const;
    BOOL EnsureVisible(HTREEITEM item);
    CEdit* EditLabel(HTREEITEM item);  // null: the label cannot be edited
    // With `cancel` set, the edited text is discarded; otherwise it is taken over.
    BOOL EndEditLabelNow(BOOL cancel) {
        return static_cast<BOOL>(SendMessage(TVM_ENDEDITLABELNOW, static_cast<WPARAM>(cancel)));
    }
    HIMAGELIST SetImageList(CImageList* list, int kind);
};
