#pragma once
// The native controls as objects: each operation sends the control's message. Codes and records stand in
// comctl.h.
//
// Create answers FALSE when there is no window afterwards; WS_CHILD is added.

#include "platform/comctl.h"
#include "platform/mfc/date-time.h"
#include "platform/mfc/window.h"

class CImageList : public CObject {
public:
    CImageList() = default;
    ~CImageList() override { DeleteImageList(); }

    BOOL Create(int width, int height, UINT flags, int initialCount, int grow);
    BOOL Attach(HIMAGELIST list);  // takes it over
    HIMAGELIST Detach();
    BOOL DeleteImageList();
    HIMAGELIST GetSafeHandle() const { return m_hImageList; }
    operator HIMAGELIST() const { return m_hImageList; }

    int GetImageCount() const { return ImageList_GetImageCount(m_hImageList); }
    int Add(CBitmap* bitmap, COLORREF maskColor);
    int Add(CBitmap* bitmap, CBitmap* mask);
    BOOL Remove(int index) { return ImageList_Remove(m_hImageList, index); }
    BOOL Draw(CDC* dc, int index, POINT point, UINT style);

    // The image that follows a drag; points are the window's, or the screen's for null.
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

class CStatic : public CWnd {
public:
    using CWnd::Create;
    virtual BOOL Create(const wchar_t* text, DWORD style, const RECT& rect, CWnd* parent, UINT id = 0xFFFF);
};

class CButton : public CWnd {
public:
    using CWnd::Create;
    virtual BOOL Create(const wchar_t* caption, DWORD style, const RECT& rect, CWnd* parent, UINT id);

    int GetCheck() const { return static_cast<int>(SendMessage(BM_GETCHECK)); }
    void SetCheck(int check) { SendMessage(BM_SETCHECK, static_cast<WPARAM>(check)); }  // 2 is indeterminate
    UINT GetState() const { return static_cast<UINT>(SendMessage(BM_GETSTATE)); }
    void SetState(BOOL pushed) { SendMessage(BM_SETSTATE, static_cast<WPARAM>(pushed)); }
    UINT GetButtonStyle() const { return GetStyle() & 0xFFFF; }
    void SetButtonStyle(UINT style, BOOL redraw = TRUE) { SendMessage(BM_SETSTYLE, style, redraw); }
};

class CEdit : public CWnd {
public:
    using CWnd::Create;
    virtual BOOL Create(DWORD style, const RECT& rect, CWnd* parent, UINT id);

    void GetSel(int& start, int& end) const;
    void SetSel(int start, int end, BOOL noScroll = FALSE);
    void ReplaceSel(const wchar_t* text, BOOL canUndo = FALSE);
    BOOL GetModify() const { return static_cast<BOOL>(SendMessage(EM_GETMODIFY)); }
    void SetModify(BOOL modified = TRUE) { SendMessage(EM_SETMODIFY, static_cast<WPARAM>(modified)); }
    void LimitText(int characters = 0) { SendMessage(EM_LIMITTEXT, static_cast<WPARAM>(characters)); }
    BOOL SetReadOnly(BOOL readOnly = TRUE) {
        return static_cast<BOOL>(SendMessage(EM_SETREADONLY, static_cast<WPARAM>(readOnly)));
    }
    void SetMargins(UINT left, UINT right) {
        SendMessage(EM_SETMARGINS, EC_LEFTMARGIN | EC_RIGHTMARGIN, MAKELPARAM(left, right));
    }
    DWORD GetMargins() const { return static_cast<DWORD>(SendMessage(EM_GETMARGINS)); }
    BOOL SetCueBanner(const wchar_t* text, BOOL whenFocused = FALSE);
    void Cut() { SendMessage(WM_CUT); }
    void Copy() { SendMessage(WM_COPY); }
    void Paste() { SendMessage(WM_PASTE); }
    void Clear() { SendMessage(WM_CLEAR); }
    BOOL Undo() { return static_cast<BOOL>(SendMessage(EM_UNDO)); }
    BOOL CanUndo() const { return static_cast<BOOL>(SendMessage(EM_CANUNDO)); }
    int GetLineCount() const { return static_cast<int>(SendMessage(EM_GETLINECOUNT)); }
};

class CComboBox : public CWnd {
public:
    using CWnd::Create;
    virtual BOOL Create(DWORD style, const RECT& rect, CWnd* parent, UINT id);

    int GetCount() const { return static_cast<int>(SendMessage(CB_GETCOUNT)); }
    int GetCurSel() const { return static_cast<int>(SendMessage(CB_GETCURSEL)); }
    int SetCurSel(int row) { return static_cast<int>(SendMessage(CB_SETCURSEL, static_cast<WPARAM>(row))); }
    int AddString(const wchar_t* text) { return static_cast<int>(SendMessage(CB_ADDSTRING, 0, Text(text))); }
    int InsertString(int row, const wchar_t* text) {
        return static_cast<int>(SendMessage(CB_INSERTSTRING, static_cast<WPARAM>(row), Text(text)));
    }
    int DeleteString(UINT row) { return static_cast<int>(SendMessage(CB_DELETESTRING, row)); }
    void ResetContent() { SendMessage(CB_RESETCONTENT); }
    int FindStringExact(int after, const wchar_t* text) const {
        return static_cast<int>(SendMessage(CB_FINDSTRINGEXACT, static_cast<WPARAM>(after), Text(text)));
    }
    int GetLBTextLen(int row) const {
        return static_cast<int>(SendMessage(CB_GETLBTEXTLEN, static_cast<WPARAM>(row)));
    }
    std::wstring GetLBText(int row) const;
    DWORD_PTR GetItemData(int row) const {
        return static_cast<DWORD_PTR>(SendMessage(CB_GETITEMDATA, static_cast<WPARAM>(row)));
    }
    int SetItemData(int row, DWORD_PTR data) {
        return static_cast<int>(
            SendMessage(CB_SETITEMDATA, static_cast<WPARAM>(row), static_cast<LPARAM>(data)));
    }
    int SetItemHeight(int row, UINT height) {
        return static_cast<int>(SendMessage(CB_SETITEMHEIGHT, static_cast<WPARAM>(row), height));
    }
    DWORD GetEditSel() const { return static_cast<DWORD>(SendMessage(CB_GETEDITSEL)); }
    BOOL SetEditSel(int start, int end) {
        return static_cast<BOOL>(
            SendMessage(CB_SETEDITSEL, 0, MAKELPARAM(static_cast<UINT>(start), static_cast<UINT>(end))));
    }
    BOOL LimitText(int characters) {
        return static_cast<BOOL>(SendMessage(CB_LIMITTEXT, static_cast<WPARAM>(characters)));
    }
    void ShowDropDown(BOOL show = TRUE) { SendMessage(CB_SHOWDROPDOWN, static_cast<WPARAM>(show)); }
    BOOL GetDroppedState() const { return static_cast<BOOL>(SendMessage(CB_GETDROPPEDSTATE)); }
    int SetExtendedUI(BOOL extended = TRUE) {
        return static_cast<int>(SendMessage(CB_SETEXTENDEDUI, static_cast<WPARAM>(extended)));
    }
    BOOL SetCueBanner(const wchar_t* text) {
        return static_cast<BOOL>(SendMessage(CB_SETCUEBANNER, 0, Text(text)));
    }

private:
    static LPARAM Text(const wchar_t* text) { return reinterpret_cast<LPARAM>(text); }
};

class CScrollBar : public CWnd {
public:
    using CWnd::Create;
    virtual BOOL Create(DWORD style, const RECT& rect, CWnd* parent, UINT id);

    int GetScrollPos() const { return ::GetScrollPos(m_hWnd, SB_CTL); }
    int SetScrollPos(int position, BOOL redraw = TRUE) {
        return ::SetScrollPos(m_hWnd, SB_CTL, position, redraw);
    }
    void GetScrollRange(int* min, int* max) const { ::GetScrollRange(m_hWnd, SB_CTL, min, max); }
    void SetScrollRange(int min, int max, BOOL redraw = TRUE) {
        ::SetScrollRange(m_hWnd, SB_CTL, min, max, redraw);
    }
    BOOL GetScrollInfo(SCROLLINFO* info, UINT mask = SIF_ALL) const;
    BOOL SetScrollInfo(SCROLLINFO* info, BOOL redraw = TRUE);
    BOOL EnableScrollBar(UINT arrows = ESB_ENABLE_BOTH) { return ::EnableScrollBar(m_hWnd, SB_CTL, arrows); }
};

class CProgressCtrl : public CWnd {
public:
    using CWnd::Create;
    virtual BOOL Create(DWORD style, const RECT& rect, CWnd* parent, UINT id);

    void SetRange(short lower, short upper) {
        SendMessage(PBM_SETRANGE, 0, MAKELPARAM(static_cast<WORD>(lower), static_cast<WORD>(upper)));
    }
    int SetPos(int position) {
        return static_cast<int>(SendMessage(PBM_SETPOS, static_cast<WPARAM>(position)));
    }
    int GetPos() const { return static_cast<int>(SendMessage(PBM_GETPOS)); }
    BOOL SetMarquee(BOOL on, int interval) {
        return static_cast<BOOL>(SendMessage(PBM_SETMARQUEE, static_cast<WPARAM>(on), interval));
    }
    int SetState(int state) {
        return static_cast<int>(SendMessage(PBM_SETSTATE, static_cast<WPARAM>(state)));
    }
};

class CDateTimeCtrl : public CWnd {
public:
    using CWnd::Create;
    virtual BOOL Create(DWORD style, const RECT& rect, CWnd* parent, UINT id);

    BOOL SetTime(const COleDateTime& time);  // silent; a null one empties the field
    BOOL GetTime(COleDateTime& time) const;
    BOOL SetFormat(const wchar_t* format);
    void EndInput(bool takes);  // an open calendar or what is being typed
};

class CHeaderCtrl : public CWnd {
public:
    int GetItemCount() const { return static_cast<int>(SendMessage(HDM_GETITEMCOUNT)); }
    BOOL SetItem(int index, HDITEMW* item);
};

class CListCtrl : public CWnd {
public:
    using CWnd::Create;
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
    BOOL DeleteItem(int row) {
        return static_cast<BOOL>(SendMessage(LVM_DELETEITEM, static_cast<WPARAM>(row)));
    }
    BOOL DeleteAllItems() { return static_cast<BOOL>(SendMessage(LVM_DELETEALLITEMS)); }
    BOOL GetItemRect(int row, RECT* rect, UINT part) const;
    BOOL GetSubItemRect(int row, int column, int part, CRect& rect) const;
    int HitTest(LVHITTESTINFO* info) const;
    int HitTest(CPoint point, UINT* flags = nullptr) const;
    BOOL SetItemState(int row, UINT state, UINT mask);
    UINT GetItemState(int row, UINT mask) const {
        return static_cast<UINT>(SendMessage(LVM_GETITEMSTATE, static_cast<WPARAM>(row), mask));
    }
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
    CHeaderCtrl* GetHeaderCtrl()
        const;  // the object attached to it, else a plain one until the next idle time
    HIMAGELIST SetImageList(CImageList* list, int kind);
    DWORD SetExtendedStyle(DWORD style) {
        return static_cast<DWORD>(SendMessage(LVM_SETEXTENDEDLISTVIEWSTYLE, 0, static_cast<LPARAM>(style)));
    }
    DWORD GetExtendedStyle() const { return static_cast<DWORD>(SendMessage(LVM_GETEXTENDEDLISTVIEWSTYLE)); }
};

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
    BOOL DeleteAllItems() { return DeleteItem(nullptr); }
    BOOL Expand(HTREEITEM item, UINT code);
    HTREEITEM GetNextItem(HTREEITEM item, UINT which) const;
    HTREEITEM GetSelectedItem() const { return GetNextItem(nullptr, TVGN_CARET); }
    BOOL SelectItem(HTREEITEM item) { return Select(item, TVGN_CARET); }
    BOOL SelectDropTarget(HTREEITEM item) { return Select(item, TVGN_DROPHILITE); }
    BOOL Select(HTREEITEM item, UINT code);
    BOOL GetItemRect(HTREEITEM item, RECT* rect, BOOL textOnly) const;
    HTREEITEM HitTest(TVHITTESTINFO* info) const;
    HTREEITEM HitTest(CPoint point, UINT* flags = nullptr) const;
    BOOL EnsureVisible(HTREEITEM item);
    CEdit* EditLabel(HTREEITEM item);  // null: refused
    BOOL EndEditLabelNow(BOOL cancel) {
        return static_cast<BOOL>(SendMessage(TVM_ENDEDITLABELNOW, static_cast<WPARAM>(cancel)));
    }
    HIMAGELIST SetImageList(CImageList* list, int kind);
};

// Asks for a file. Without a desktop the answers come from a queue.
class CFileDialog {
public:
    // Filter: "text|pattern|...||".
    CFileDialog(BOOL open, const wchar_t* defaultExtension = nullptr, const wchar_t* fileName = nullptr,
                DWORD flags = 0, const wchar_t* filter = nullptr, CWnd* parent = nullptr);

    int DoModal();                                            // IDOK or IDCANCEL
    const std::wstring& GetPathName() const { return path; }  // full
    std::wstring GetFileName() const;
    std::wstring GetFileExt() const;

    // For programs that run without anybody at the screen: the next answers, an empty one cancels. When there
    // is none, the dialog is cancelled.
    static void QueueAnswer(std::wstring path);

private:
    BOOL open;
    std::wstring defaultExtension, path, filter;
    DWORD flags;
    CWnd* parent;
};
inline constexpr DWORD OFN_HIDEREADONLY = 0x4;
inline constexpr DWORD OFN_OVERWRITEPROMPT = 0x2;
inline constexpr DWORD OFN_PATHMUSTEXIST = 0x800;
inline constexpr DWORD OFN_FILEMUSTEXIST = 0x1000;
