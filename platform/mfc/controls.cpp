/*
 * Implements the control classes by translating typed calls into window messages or image list
 * functions. The Create functions go through Make, which adds the child style to the native window
 * class; the other functions mostly pack pointers with Address and cast the control's answer. Most
 * state stays in the native control. Exceptions are the handle in CImageList and the date that
 * CDateTimeCtrl remembers while its calendar is open.
 */
#include "platform/mfc/buttons.h"
#include "platform/mfc/combo-box.h"
#include "platform/mfc/date-time-ctrl.h"
#include "platform/mfc/edit.h"
#include "platform/mfc/image-list.h"
#include "platform/mfc/list-ctrl.h"
#include "platform/mfc/tree-ctrl.h"

#include "platform/mfc/temporary.h"

namespace {

// Creates the native window of `control` as a child window.
BOOL Make(CWnd& control, const wchar_t* windowClass, const wchar_t* text, DWORD style, const RECT& rect,
          CWnd* parent, UINT id, DWORD exStyle = 0) {
    // The qualified name calls the version in CWnd directly, even if the control's class overrides
    // CreateEx.
    return control.CWnd::CreateEx(exStyle, windowClass, text, style | WS_CHILD, rect, parent, id);
}

// Also serves handles such as HTREEITEM and HIMAGELIST, which are pointers. T can be const, so
// read-only items need no const_cast.
template <class T>
LPARAM Address(T* value) {
    return reinterpret_cast<LPARAM>(value);
}

}  // namespace

// Image lists

BOOL CImageList::Create(int width, int height, UINT flags, int initialCount, int grow) {
    // Tests the handle before creating anything. Otherwise Attach would refuse the new list, and
    // nobody would destroy it.
    return !m_hImageList && Attach(ImageList_Create(width, height, flags, initialCount, grow));
}
// Refuses a second list, so that the handle of the first is not lost. Also turns a failed
// creation, which gives null, into FALSE.
BOOL CImageList::Attach(HIMAGELIST list) {
    if (!list || m_hImageList) return FALSE;
    m_hImageList = list;
    return TRUE;
}
// The object is empty afterwards, and destroying the list is up to the caller.
HIMAGELIST CImageList::Detach() { return std::exchange(m_hImageList, nullptr); }
// Detaches before destroying, so that the object does not keep a dead handle. A second call
// returns FALSE.
BOOL CImageList::DeleteImageList() { return m_hImageList && ImageList_Destroy(Detach()); }
int CImageList::Add(CBitmap* bitmap, COLORREF maskColor) {
    return ImageList_AddMasked(m_hImageList, *bitmap, maskColor);
}
// The mask may be null, but the bitmap is dereferenced and must exist.
int CImageList::Add(CBitmap* bitmap, CBitmap* mask) {
    return ImageList_Add(m_hImageList, *bitmap, mask ? static_cast<HBITMAP>(*mask) : nullptr);
}
BOOL CImageList::Draw(CDC* dc, int index, POINT point, UINT style) {
    return ImageList_Draw(m_hImageList, index, *dc, point.x, point.y, style);
}

// Creation

BOOL CStatic::Create(const wchar_t* text, DWORD style, const RECT& rect, CWnd* parent, UINT id) {
    return Make(*this, WC_STATICW, text, style, rect, parent, id);
}
BOOL CButton::Create(const wchar_t* caption, DWORD style, const RECT& rect, CWnd* parent, UINT id) {
    if (!Make(*this, WC_BUTTONW, caption, style, rect, parent, id)) return FALSE;
    // A click on Cancel must not take the focus from a field, which would write its text.
    if (id == IDCANCEL) ModifyStyleEx(0, WS_EX_NOACTIVATE);
    return TRUE;
}
BOOL CEdit::Create(DWORD style, const RECT& rect, CWnd* parent, UINT id) {
    return Make(*this, WC_EDITW, nullptr, style, rect, parent, id);
}
BOOL CComboBox::Create(DWORD style, const RECT& rect, CWnd* parent, UINT id) {
    return Make(*this, WC_COMBOBOXW, nullptr, style, rect, parent, id);
}
BOOL CScrollBar::Create(DWORD style, const RECT& rect, CWnd* parent, UINT id) {
    return Make(*this, WC_SCROLLBARW, nullptr, style, rect, parent, id);
}
BOOL CProgressCtrl::Create(DWORD style, const RECT& rect, CWnd* parent, UINT id) {
    return Make(*this, PROGRESS_CLASSW, nullptr, style, rect, parent, id);
}
BOOL CDateTimeCtrl::Create(DWORD style, const RECT& rect, CWnd* parent, UINT id) {
    return Make(*this, DATETIMEPICK_CLASSW, nullptr, style, rect, parent, id);
}
BOOL CListCtrl::Create(DWORD style, const RECT& rect, CWnd* parent, UINT id) {
    return Make(*this, WC_LISTVIEWW, nullptr, style, rect, parent, id);
}
BOOL CTreeCtrl::Create(DWORD style, const RECT& rect, CWnd* parent, UINT id) {
    return Make(*this, WC_TREEVIEWW, nullptr, style, rect, parent, id);
}
BOOL CTreeCtrl::CreateEx(DWORD exStyle, DWORD style, const RECT& rect, CWnd* parent, UINT id) {
    return Make(*this, WC_TREEVIEWW, nullptr, style, rect, parent, id, exStyle);
}

// Edit and combo box

void CEdit::GetSel(int& start, int& end) const {
    // The control writes both positions through the pointers. The return value of EM_GETSEL is
    // ignored, because it has just 16 bits for each position.
    DWORD first = 0, last = 0;
    SendMessage(EM_GETSEL, reinterpret_cast<WPARAM>(&first), Address(&last));
    start = static_cast<int>(first);
    end = static_cast<int>(last);
}
void CEdit::SetSel(int start, int end, BOOL noScroll) {
    // An end of -1 keeps its sign in the LPARAM and means the end of the text, so 0 and -1 select
    // everything.
    SendMessage(EM_SETSEL, static_cast<WPARAM>(start), end);
    if (!noScroll) SendMessage(EM_SCROLLCARET);
}
void CEdit::ReplaceSel(const wchar_t* text, BOOL canUndo) {
    SendMessage(EM_REPLACESEL, static_cast<WPARAM>(canUndo), Address(text));
}
BOOL CEdit::SetCueBanner(const wchar_t* text, BOOL whenFocused) {
    return static_cast<BOOL>(SendMessage(EM_SETCUEBANNER, static_cast<WPARAM>(whenFocused), Address(text)));
}

// Asks for the length first; an empty row and an error code both give an empty string. The buffer
// has one character more for the final zero, which resize then cuts off: "Blue" needs 5 characters
// and is returned with 4.
std::wstring CComboBox::GetLBText(int row) const {
    const int length = GetLBTextLen(row);
    if (length <= 0) return {};
    std::wstring text(static_cast<size_t>(length) + 1, L'\0');
    const LRESULT written = SendMessage(CB_GETLBTEXT, static_cast<WPARAM>(row), Address(text.data()));
    text.resize(written > 0 ? static_cast<size_t>(written) : 0);
    return text;
}

// Scroll bar

BOOL CScrollBar::GetScrollInfo(SCROLLINFO* info, UINT mask) const {
    // Size and mask are filled in here, so the caller need not prepare the structure.
    info->cbSize = sizeof *info;
    info->fMask = mask;
    return m_hWnd && ::GetScrollInfo(m_hWnd, SB_CTL, info);
}
BOOL CScrollBar::SetScrollInfo(SCROLLINFO* info, BOOL redraw) {
    if (!m_hWnd) return FALSE;
    // Unlike GetScrollInfo, this leaves fMask to the caller, who must say which fields are meant.
    info->cbSize = sizeof *info;
    ::SetScrollInfo(m_hWnd, SB_CTL, info, redraw);
    // The native function returns the scroll position, which may well be 0, so its answer cannot
    // tell success.
    return TRUE;
}

// Date and time

BOOL CDateTimeCtrl::SetTime(const COleDateTime& time) {
    SYSTEMTIME moment;
    // A time that is null, invalid or out of range becomes GDT_NONE, and the content of `moment`
    // does not matter then.
    const int kind = time.GetAsSystemTime(moment) ? GDT_VALID : GDT_NONE;
    const LRESULT isSet = SendMessage(DTM_SETSYSTEMTIME, static_cast<WPARAM>(kind), Address(&moment));
    // A date set by the program while the calendar is open becomes the new reference. Otherwise
    // ReadChoice would take it for the user's choice when the calendar closes.
    if (isCalendarOpen) GetTime(formerTime);
    return static_cast<BOOL>(isSet);
}
void CDateTimeCtrl::SetEmpty() {
    COleDateTime none;
    none.SetStatus(COleDateTime::null);
    SetTime(none);
}
// An empty field counts as success: the answer is TRUE and the status null. A failed message gives
// FALSE and the status invalid. Without a window, `time` stays as it was.
BOOL CDateTimeCtrl::GetTime(COleDateTime& time) const {
    SYSTEMTIME moment;
    if (!m_hWnd) return FALSE;
    const LRESULT kind = SendMessage(DTM_GETSYSTEMTIME, 0, Address(&moment));
    if (kind == GDT_VALID) return time.SetSystemTime(moment);
    time.SetStatus(kind == GDT_NONE ? COleDateTime::null : COleDateTime::invalid);
    return kind == GDT_NONE;
}
BOOL CDateTimeCtrl::SetFormat(const wchar_t* format) {
    return static_cast<BOOL>(SendMessage(DTM_SETFORMATW, 0, Address(format)));
}
void CDateTimeCtrl::EndInput(bool accepts) { SendMessage(DTM_ENDINPUT, accepts); }
// Example: the calendar opens on 5 May, which is stored. A click on 7 May while it is open gives
// nullopt, and closing it then gives 7 May. Closing it on 5 May gives nullopt.
std::optional<COleDateTime> CDateTimeCtrl::ReadChoice(UINT notification) {
    const bool closes = notification == DTN_CLOSEUP;
    if (notification == DTN_DROPDOWN) isCalendarOpen = true, GetTime(formerTime);
    if (closes) isCalendarOpen = false;
    COleDateTime time;
    if (isCalendarOpen || !GetTime(time) || time.GetStatus() != COleDateTime::valid) return {};
    // Compares only on closing. For a date typed into the field, formerTime may be long outdated.
    return closes && time == formerTime ? std::nullopt : std::optional(time);
}

// List

BOOL CHeaderCtrl::SetItem(int index, HDITEMW* item) {
    return static_cast<BOOL>(SendMessage(HDM_SETITEMW, static_cast<WPARAM>(index), Address(item)));
}

// A width or subItem of -1 means "not given": the mask then lacks the flag, and the control
// ignores the field.
int CListCtrl::InsertColumn(int index, const wchar_t* heading, int format, int width, int subItem) {
    LVCOLUMNW column;
    column.mask = LVCF_TEXT | LVCF_FMT;
    column.pszText = const_cast<wchar_t*>(heading);
    column.fmt = format;
    if (width != -1) column.mask |= LVCF_WIDTH, column.cx = width;
    if (subItem != -1) column.mask |= LVCF_SUBITEM, column.iSubItem = subItem;
    return m_hWnd ? static_cast<int>(
                        SendMessage(LVM_INSERTCOLUMNW, static_cast<WPARAM>(index), Address(&column)))
                  : -1;
}
// Answers -1 without a window, because 0 would be a valid row.
int CListCtrl::InsertItem(const LVITEMW* item) {
    return m_hWnd ? static_cast<int>(SendMessage(LVM_INSERTITEMW, 0, Address(item))) : -1;
}
BOOL CListCtrl::SetItem(const LVITEMW* item) {
    return static_cast<BOOL>(SendMessage(LVM_SETITEMW, 0, Address(item)));
}
BOOL CListCtrl::GetItem(LVITEMW* item) const {
    return static_cast<BOOL>(SendMessage(LVM_GETITEMW, 0, Address(item)));
}
BOOL CListCtrl::GetItemRect(int row, RECT* rect, UINT part) const {
    // LVM_GETITEMRECT reads the wanted part of the row from rect->left before it writes the
    // rectangle.
    rect->left = static_cast<LONG>(part);
    return static_cast<BOOL>(SendMessage(LVM_GETITEMRECT, static_cast<WPARAM>(row), Address(rect)));
}
int CListCtrl::HitTest(LVHITTESTINFO* info) const {
    return m_hWnd ? static_cast<int>(SendMessage(LVM_HITTEST, 0, Address(info))) : -1;
}
int CListCtrl::HitTest(CPoint point, UINT* flags) const {
    LVHITTESTINFO info;
    info.pt = point;
    const int row = HitTest(&info);
    if (flags) *flags = info.flags;
    return row;
}
// Only the bits in the mask change. State 0 with the mask LVIS_SELECTED deselects the row and
// leaves its focus alone.
BOOL CListCtrl::SetItemState(int row, UINT state, UINT mask) {
    LVITEMW item;
    item.state = state;
    item.stateMask = mask;
    return static_cast<BOOL>(SendMessage(LVM_SETITEMSTATE, static_cast<WPARAM>(row), Address(&item)));
}
CSize CListCtrl::SetIconSpacing(int width, int height) {
    const uintptr_t former = static_cast<uintptr_t>(
        SendMessage(LVM_SETICONSPACING, 0,
                    static_cast<LPARAM>(MAKELONG(static_cast<UINT>(width), static_cast<UINT>(height)))));
    // The control returns the former spacing packed like the new one: 75 by 80 is 80 * 65536 + 75.
    return {LOWORD(former), HIWORD(former)};
}
CHeaderCtrl* CListCtrl::GetHeaderCtrl() const {
    return AfxTemporary<CHeaderCtrl>(reinterpret_cast<HWND>(SendMessage(LVM_GETHEADER)));
}
// Null takes the list away from the control. The answer is the former handle, not a CImageList.
HIMAGELIST CListCtrl::SetImageList(CImageList* list, int kind) {
    const HIMAGELIST handle = list ? list->m_hImageList : nullptr;
    return reinterpret_cast<HIMAGELIST>(
        SendMessage(LVM_SETIMAGELIST, static_cast<WPARAM>(kind), Address(handle)));
}

// Tree

HTREEITEM CTreeCtrl::InsertItem(TVINSERTSTRUCTW* item) {
    return reinterpret_cast<HTREEITEM>(SendMessage(TVM_INSERTITEMW, 0, Address(item)));
}
BOOL CTreeCtrl::SetItem(TVITEMW* item) {
    return static_cast<BOOL>(SendMessage(TVM_SETITEMW, 0, Address(item)));
}
BOOL CTreeCtrl::GetItem(TVITEMW* item) const {
    return static_cast<BOOL>(SendMessage(TVM_GETITEMW, 0, Address(item)));
}
BOOL CTreeCtrl::DeleteItem(HTREEITEM item) {
    // Null stands for the root, so DeleteItem(nullptr) empties the whole tree.
    return static_cast<BOOL>(SendMessage(TVM_DELETEITEM, 0, Address(item ? item : TVI_ROOT)));
}
BOOL CTreeCtrl::Expand(HTREEITEM item, UINT code) {
    return static_cast<BOOL>(SendMessage(TVM_EXPAND, code, Address(item)));
}
HTREEITEM CTreeCtrl::GetNextItem(HTREEITEM item, UINT which) const {
    return reinterpret_cast<HTREEITEM>(SendMessage(TVM_GETNEXTITEM, which, Address(item)));
}
BOOL CTreeCtrl::Select(HTREEITEM item, UINT code) {
    return static_cast<BOOL>(SendMessage(TVM_SELECTITEM, code, Address(item)));
}
BOOL CTreeCtrl::GetItemRect(HTREEITEM item, RECT* rect, BOOL textOnly) const {
    // TVM_GETITEMRECT takes the item at the beginning of the RECT.
    std::memcpy(static_cast<void*>(rect), &item, sizeof item);
    // The control overwrites the item with the rectangle. If the answer is FALSE, `rect` may
    // therefore still hold the handle.
    return static_cast<BOOL>(SendMessage(TVM_GETITEMRECT, static_cast<WPARAM>(textOnly), Address(rect)));
}
HTREEITEM CTreeCtrl::HitTest(TVHITTESTINFO* info) const {
    return reinterpret_cast<HTREEITEM>(SendMessage(TVM_HITTEST, 0, Address(info)));
}
HTREEITEM CTreeCtrl::HitTest(CPoint point, UINT* flags) const {
    TVHITTESTINFO info;
    info.pt = point;
    // Calls the other overload, which returns the item and leaves the details of the hit in
    // info.flags.
    const HTREEITEM item = HitTest(&info);
    if (flags) *flags = info.flags;
    return item;
}
BOOL CTreeCtrl::EnsureVisible(HTREEITEM item) {
    return static_cast<BOOL>(SendMessage(TVM_ENSUREVISIBLE, 0, Address(item)));
}
CEdit* CTreeCtrl::EditLabel(HTREEITEM item) {
    return AfxTemporary<CEdit>(reinterpret_cast<HWND>(SendMessage(TVM_EDITLABELW, 0, Address(item))));
}
HIMAGELIST CTreeCtrl::SetImageList(CImageList* list, int kind) {
    const HIMAGELIST handle = list ? list->m_hImageList : nullptr;
    return reinterpret_cast<HIMAGELIST>(
        SendMessage(TVM_SETIMAGELIST, static_cast<WPARAM>(kind), Address(handle)));
}
