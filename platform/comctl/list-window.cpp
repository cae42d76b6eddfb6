/*
 * Implements a list view window under the class name of the Win32 control: it stores rows, their
 * states and marks, answers the list messages, reports changes and paints. Handle passes the
 * messages of the list to HandleRows and from there to HandleGeometry, and what it does not finish
 * itself to HandleInput. `states` has one entry per row, while `rows` stays empty with owner data;
 * both, selectedCount and the marks must change together. Changes of states are collected by
 * ChangeState and then repainted and notified by Report. Most other changes only set layoutIsOld
 * and invalidate, and EnsureLayout catches up before positions are used.
 */
#include "platform/comctl/list-window.h"

#include "platform/comctl/looks.h"
#include "platform/drawing/gdi.h"
#include "platform/glazier/painter.h"
#include "platform/utils/keyboard.h"

#include <algorithm>

namespace TmsControls {
namespace {

// The constructor registers the class during static initialization, so it exists before main
// creates a window. CS_DBLCLKS is needed for Windows to send double click messages; without it,
// the second press would arrive as another single one.
const struct ListWindowRegistration {
    ListWindowRegistration() { NativeControl::Register<ListWindow>(WC_LISTVIEWW, CS_DBLCLKS); }
} listWindowRegistration;

constexpr UINT firstListMessage = 0x1000, lastListMessage = 0x10FF;

// Copies as much as fits and always ends it with a zero: "Report" in a buffer of 4 becomes "Rep".
// The size is tested before the subtraction, because 0 - 1 as a size_t would be a huge length.
// string_view::copy adds no zero, so the last line does.
void CopyOut(std::wstring_view text, wchar_t* buffer, int size) {
    if (!buffer || size <= 0) return;
    const size_t length = std::min(text.size(), static_cast<size_t>(size) - 1);
    text.copy(buffer, length);
    buffer[length] = 0;
}

}  // namespace

// A case that returns is finished; one that breaks leaves the message to HandleInput as well.
LRESULT ListWindow::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
    if (message >= firstListMessage && message <= lastListMessage) return HandleRows(message, wParam, lParam);
    switch (message) {
        // The header is made in any view, so columns can be inserted before the list is switched
        // to LVS_REPORT.
        case WM_CREATE:
            header = Header::Make(window);
            return 0;
        // Messages may still arrive after this point, which is one reason why the users of
        // `header` test it for null.
        case WM_DESTROY:
            header = nullptr;
            return Default(message, wParam, lParam);
        case WM_SIZE:
            Relayout();
            return 0;
        case WM_STYLECHANGED: {
            // The layout itself shows and hides the scroll bars. This must not start another layout: if a
            // subclass always removes a scroll bar again, that would never end.
            const auto& change = *reinterpret_cast<const STYLESTRUCT*>(lParam);
            // The exclusive or leaves the bits that differ. If only WS_VSCROLL has changed,
            // nothing remains after masking and the layout stays as it is. Going from LVS_REPORT
            // to LVS_LIST leaves 1 ^ 3 = 2, so the rows are placed anew. Changes of the extended
            // window style also take that path.
            if (static_cast<int>(wParam) == GWL_STYLE &&
                !((change.styleOld ^ change.styleNew) & ~(WS_VSCROLL | WS_HSCROLL)))
                return Default(message, wParam, lParam);
            layoutIsOld = true;
            Invalidate();
            return Default(message, wParam, lParam);
        }
        case WM_ENABLE:
            if (header) EnableWindow(header->Window(), wParam != 0);
            break;
        // Without this answer, a dialog would use the arrow keys to move to another control
        // instead of another row.
        case WM_GETDLGCODE:
            return DLGC_WANTARROWS | DLGC_WANTCHARS | Keys_OfRows;
        case WM_VSCROLL:
        case WM_HSCROLL:
            OnScroll(message == WM_VSCROLL, LOWORD(wParam));
            return 0;
        // Only the header is answered here; notifications of other child windows go on to
        // HandleInput. A changed column moves the cells of all rows, so the whole layout is
        // outdated. A click is passed on to the parent with row -1 and the column in iSubItem.
        case WM_NOTIFY: {
            const auto& notification = *reinterpret_cast<const NMHEADER*>(lParam);
            if (!header || notification.hdr.hwndFrom != header->Window()) break;
            if (notification.hdr.code == HDN_ITEMCHANGEDW) {
                layoutIsOld = true;
                Invalidate();
            } else if (notification.hdr.code == HDN_ITEMCLICKW) {
                Notify(LVN_COLUMNCLICK, -1, notification.iItem);
            }
            return 0;
        }
        default:
            break;
    }
    return HandleInput(message, wParam, lParam);
}

// The header is a separate window with a font of its own, so it must be told. The layout is
// outdated because the new font may have another height.
void ListWindow::OnFontChanged() {
    if (header) SendMessageW(header->Window(), WM_SETFONT, reinterpret_cast<WPARAM>(font), TRUE);
    layoutIsOld = true;
    Invalidate();
}

// Row -1 stands for no row or, in a report about states, for all rows. Only a `change` fills the
// state members and sets uChanged. The result is what the receiver has answered.
LRESULT ListWindow::Notify(UINT code, int row, int column, CPoint point, const Change* change) const {
    NMITEMACTIVATE record;  // handlers may read it as an NMLISTVIEW, which has the same first members
    record.iItem = row, record.iSubItem = column, record.ptAction = point;
    if (change) {
        record.uOldState = change->before, record.uNewState = change->after;
        record.uChanged = LVIF_STATE;
    }
    // Compares with rows.size() and not with Count(): with owner data there are rows but no
    // entries in `rows`, and lParam stays 0.
    if (row >= 0 && row < static_cast<int>(rows.size())) record.lParam = rows[static_cast<size_t>(row)].data;
    return Send(code, record);
}

// Most messages have the row in wParam. The cast to int turns the -1 of a sender, which arrives as
// the largest WPARAM, back into -1.
LRESULT ListWindow::HandleRows(UINT message, WPARAM wParam, LPARAM lParam) {
    const int row = static_cast<int>(wParam);
    switch (message) {
        case LVM_GETITEMCOUNT:
            return Count();
        case LVM_INSERTITEMW:
            return InsertRow(*reinterpret_cast<const LVITEMW*>(lParam));
        case LVM_SETITEMW:
            return SetRow(*reinterpret_cast<const LVITEMW*>(lParam));
        case LVM_GETITEMW:
            return GetRow(*reinterpret_cast<LVITEMW*>(lParam));
        // Senders of this message fill in only the column and the text, so the mask and the row
        // are set here. This is done in a copy, as the record belongs to the sender.
        case LVM_SETITEMTEXTW: {
            LVITEMW item = *reinterpret_cast<const LVITEMW*>(lParam);
            item.mask = LVIF_TEXT, item.iItem = row;
            return SetRow(item);
        }
        // Returns the length of the whole text, even if less was copied: with 10 characters and a
        // buffer for 4, three are copied and 10 is returned. An invalid row gives an empty text
        // and 0.
        case LVM_GETITEMTEXTW: {
            auto& item = *reinterpret_cast<LVITEMW*>(lParam);
            const std::wstring text = IsRow(row) ? TextOf(row, item.iSubItem) : std::wstring();
            CopyOut(text, item.pszText, item.cchTextMax);
            return static_cast<LRESULT>(text.size());
        }
        case LVM_DELETEITEM:
            return DeleteRow(row);
        case LVM_DELETEALLITEMS:
            SetCount(0, false);
            return TRUE;
        case LVM_SETITEMCOUNT:
            // Only with owner data does this message create or remove rows. Otherwise it announces
            // how many will be inserted: memory is reserved, but Count() does not change.
            if (IsOwnerData())
                SetCount(row, (static_cast<DWORD>(lParam) & LVSICF_NOSCROLL) != 0);
            else
                rows.reserve(static_cast<size_t>(std::max(row, 0)));
            return TRUE;
        case LVM_GETNEXTITEM:
            return Next(row, static_cast<UINT>(lParam));
        case LVM_SETITEMSTATE: {
            const auto& item = *reinterpret_cast<const LVITEMW*>(lParam);
            if (row != -1 && !IsRow(row)) return FALSE;
            // When the program moves the focus, a later selection with Shift starts from there.
            // The anchor is set first, as SetState sends notifications and a handler may already
            // ask for it.
            if (row >= 0 && (item.state & item.stateMask & LVIS_FOCUSED)) marks.anchor = row;
            SetState(row, item.state, item.stateMask);
            return TRUE;
        }
        case LVM_GETITEMSTATE:
            return IsRow(row) ? states[wParam] & static_cast<UINT>(lParam) : 0;
        case LVM_GETSELECTEDCOUNT:
            return selectedCount;
        case LVM_GETSELECTIONMARK:
            return marks.anchor;
        case LVM_SETSELECTIONMARK:
            return std::exchange(marks.anchor,
                                 IsRow(static_cast<int>(lParam)) ? static_cast<int>(lParam) : -1);
        case LVM_GETMARKS:
            *reinterpret_cast<RowMarks*>(lParam) = marks;
            return TRUE;
        // The focused row is recorded twice, as marks.current and as LVIS_FOCUSED in `states`.
        // SetState brings the bit in line, or removes it from the former row if no row is wanted.
        // All marks are overwritten afterwards, so that what SetState did to them does not last.
        // SetState does not check the row, so the marks must already fit the present rows.
        case LVM_SETMARKS: {
            const RowMarks wanted = *reinterpret_cast<const RowMarks*>(lParam);
            if (const int focus = wanted.current >= 0 ? wanted.current : marks.current; focus >= 0)
                SetState(focus, wanted.current >= 0 ? LVIS_FOCUSED : 0, LVIS_FOCUSED);
            marks = wanted;
            return TRUE;
        }
        case LVM_INSERTCOLUMNW:
            return InsertColumn(row, *reinterpret_cast<const LVCOLUMNW*>(lParam));
        // The header decides first: if it refuses, the texts stay. Then each row drops the same
        // column, so that the later texts keep matching their columns: {a, b, c} without column 1
        // becomes {a, c}. A row may hold fewer texts than there are columns, hence the test of the
        // size.
        case LVM_DELETECOLUMN: {
            if (!header || !SendMessageW(header->Window(), HDM_DELETEITEM, wParam)) return FALSE;
            for (Row& each : rows)
                if (wParam < each.texts.size()) each.texts.erase(each.texts.begin() + row);
            layoutIsOld = true;
            Invalidate();
            return TRUE;
        }
        case LVM_GETHEADER:
            return header ? reinterpret_cast<LRESULT>(header->Window()) : 0;
        case LVM_GETCOLUMNWIDTH:
            return header && wParam < header->Items().size() ? header->Items()[wParam].width : 0;
        // The width is the low word of lParam, read as a signed number. No layout is requested
        // here; that happens in the WM_NOTIFY case of Handle when the header reports the change.
        case LVM_SETCOLUMNWIDTH: {
            HDITEMW item{.mask = HDI_WIDTH, .cxy = GET_X_LPARAM(lParam)};
            return header
                       ? SendMessageW(header->Window(), HDM_SETITEMW, wParam, reinterpret_cast<LPARAM>(&item))
                       : 0;
        }
        // The list destroys no image list here: the former one is returned, and the caller decides
        // what becomes of it. The test keeps the index within `images`, and as wParam is unsigned,
        // it also rejects negative values.
        case LVM_SETIMAGELIST: {
            if (wParam > LVSIL_STATE) return 0;
            const HIMAGELIST former = std::exchange(images[wParam], reinterpret_cast<HIMAGELIST>(lParam));
            if (wParam == LVSIL_STATE) hasDefaultChecks = false;
            layoutIsOld = true;
            Invalidate();
            return reinterpret_cast<LRESULT>(former);
        }
        case LVM_SETEXTENDEDLISTVIEWSTYLE: {
            // Only the bits in the mask are replaced. With former 0x20, wParam 4 and lParam 4, the
            // result is 0x24; with wParam 0, all bits count and 0x20 would be lost.
            const DWORD mask = wParam ? static_cast<DWORD>(wParam) : ~0u;
            const DWORD former = extendedStyle;
            extendedStyle = (former & ~mask) | (static_cast<DWORD>(lParam) & mask);
            // Only when check boxes are newly switched on do rows without a state image get image
            // 1, not checked. Rows that already have one keep it, and InsertRow gives it to later
            // rows. No notification is sent for this.
            if ((extendedStyle & ~former) & LVS_EX_CHECKBOXES) {
                hasDefaultChecks = images[LVSIL_STATE] == nullptr;
                for (uint16_t& state : states)
                    if (!(state & LVIS_STATEIMAGEMASK)) state |= 0x1000;
            }
            layoutIsOld = true;
            Invalidate();
            return former;
        }
        case LVM_GETEXTENDEDLISTVIEWSTYLE:
            return extendedStyle;
        default:
            return HandleGeometry(message, wParam, lParam);
    }
}

// Rows

int ListWindow::InsertRow(const LVITEMW& item) {
    // The index is limited to the number of rows: with 3 rows, a request for 100 inserts at 3, so
    // a very large index appends. A row is inserted by its column 0; with owner data, the number
    // of rows is set by LVM_SETITEMCOUNT instead.
    if (IsOwnerData() || item.iItem < 0 || item.iSubItem) return -1;
    const int place = std::min(item.iItem, Count());
    // Both vectors must grow at the same place before anything else looks at the rows. The marks
    // behind the place move along, and the hot row is forgotten, as its index may now mean another
    // row.
    rows.emplace(rows.begin() + place);
    states.insert(states.begin() + place,
                  static_cast<uint16_t>(extendedStyle & LVS_EX_CHECKBOXES ? 0x1000 : 0));
    marks.OnInserted(place);
    hotRow = -1;
    layoutIsOld = true;
    Invalidate();
    // SetRow fills in the contents, so the mask has the same meaning for new and existing rows. It
    // needs the limited index, therefore a copy. As the layout is already marked as old, it does
    // not ask for the place of the new row.
    LVITEMW placed = item;
    placed.iItem = place;
    SetRow(placed);
    return place;
}

// With owner data, texts, images, groups and data in the record are ignored, as the program has
// them; the call then only repaints the row and sets its state.
BOOL ListWindow::SetRow(const LVITEMW& item) {
    if (!IsRow(item.iItem) || item.iSubItem < 0) return FALSE;
    if (!IsOwnerData()) {
        Row& row = rows[static_cast<size_t>(item.iItem)];
        if (item.mask & LVIF_TEXT) {
            // The marker must be recognized before the pointer is read. The flag applies to the
            // whole row: TextOf then requests every column from the program, until column 0 gets a
            // text of its own.
            if (item.pszText == LPSTR_TEXTCALLBACKW) {
                row.asksForText = true;
            } else {
                const auto column = static_cast<size_t>(item.iSubItem);
                // Texts are stored only up to the highest column that was set. Setting column 2 in
                // a row with one text makes three, with an empty one between them.
                if (row.texts.size() <= column) row.texts.resize(column + 1);
                row.texts[column] = item.pszText ? item.pszText : L"";
                if (!column) row.asksForText = false;
            }
        }
        if (item.mask & LVIF_PARAM) row.data = item.lParam;
        if (item.mask & LVIF_IMAGE) row.image = item.iImage;
        if ((item.mask & LVIF_GROUPID) && std::exchange(row.group, item.iGroupId) != item.iGroupId)
            layoutIsOld = true;
    }
    CRect rect;
    // With an outdated layout, the rectangle of the row may be wrong, so the whole list is
    // repainted.
    if (layoutIsOld)
        Invalidate();
    else if (RowRect(item.iItem, rect))
        Invalidate(rect);
    // The state comes last because it sends notifications. A handler then finds the new contents,
    // and if it deletes the row, nothing here uses the row any more.
    if (item.mask & LVIF_STATE) SetState(item.iItem, item.state, item.stateMask);
    return TRUE;
}

BOOL ListWindow::GetRow(LVITEMW& item) {
    if (!IsRow(item.iItem)) return FALSE;
    // With owner data there is no stored row, so the defaults of an empty one are returned. `row`
    // is a reference and may become invalid if the program changes the rows; the text, which may
    // have to be requested from the program, is therefore fetched last.
    const Row none, &row = IsOwnerData() ? none : rows[static_cast<size_t>(item.iItem)];
    if (item.mask & LVIF_STATE) item.state = states[static_cast<size_t>(item.iItem)] & item.stateMask;
    if (item.mask & LVIF_PARAM) item.lParam = row.data;
    if (item.mask & LVIF_IMAGE) item.iImage = row.image;
    if (item.mask & LVIF_GROUPID) item.iGroupId = row.group;
    if (item.mask & LVIF_TEXT) CopyOut(TextOf(item.iItem, item.iSubItem), item.pszText, item.cchTextMax);
    return TRUE;
}

BOOL ListWindow::DeleteRow(int row) {
    if (!IsRow(row)) return FALSE;
    // The count must be corrected while the state of the row still exists. `rows` is empty with
    // owner data, so it is tested separately.
    if (states[static_cast<size_t>(row)] & LVIS_SELECTED) --selectedCount;
    states.erase(states.begin() + row);
    if (!rows.empty()) rows.erase(rows.begin() + row);
    marks.OnErased(row);
    hotRow = -1;
    layoutIsOld = true;
    Invalidate();
    return TRUE;
}

// Rows are added or removed at the end, and the others keep their states. Going from 10 to 4 rows
// removes the marks of 6 rows from row 4 on. Removed rows may have been selected, so the selected
// ones are counted again. A negative count means 0.
void ListWindow::SetCount(int count, bool keepsScroll) {
    const CPoint former = scroll;
    const int formerCount = Count();
    states.resize(static_cast<size_t>(std::max(count, 0)));
    if (!IsOwnerData()) rows.resize(states.size());
    selectedCount = static_cast<int>(
        std::ranges::count_if(states, [](UINT state) { return (state & LVIS_SELECTED) != 0; }));
    if (Count() < formerCount) marks.OnErased(Count(), formerCount - Count());
    if (hotRow >= Count()) hotRow = -1;
    // From 0 to -1 is an empty range: what was hinted before no longer applies to the new rows.
    hintedRows = {0, -1};
    // The layout is made at once, not at the next painting, since the scroll position it yields is
    // compared with the former one.
    Relayout();
    if (!keepsScroll && scroll != former) Notify(LVN_ENDSCROLL);
    Invalidate();
}

// Texts that the program keeps itself are requested from the program at each call.
std::wstring ListWindow::TextOf(int row, int column) {
    if (!IsOwnerData() && !rows[static_cast<size_t>(row)].asksForText) {
        const auto& texts = rows[static_cast<size_t>(row)].texts;
        return static_cast<size_t>(column) < texts.size() ? texts[static_cast<size_t>(column)]
                                                          : std::wstring();
    }
    // The program can write up to 1023 characters and a zero here, or replace pszText by a pointer
    // to its own text. Therefore the pointer is read again after the call. A null pointer, the
    // callback marker or a cleared LVIF_TEXT gives an empty text. The returned string is a copy,
    // so it outlives the buffer.
    wchar_t buffer[1024] = {};
    NMLVDISPINFOW request;
    request.item.mask = LVIF_TEXT;
    request.item.iItem = row, request.item.iSubItem = column;
    request.item.pszText = buffer, request.item.cchTextMax = static_cast<int>(std::size(buffer));
    Send(LVN_GETDISPINFOW, request);
    const wchar_t* const text = request.item.pszText;
    return (request.item.mask & LVIF_TEXT) && text && text != LPSTR_TEXTCALLBACKW ? text : L"";
}

int ListWindow::InsertColumn(int index, const LVCOLUMNW& column) {
    // Columns exist only in the header, which also chooses the returned index.
    if (!header) return -1;
    HDITEMW item{.mask = HDI_WIDTH | HDI_FORMAT, .cxy = column.mask & LVCF_WIDTH ? column.cx : Scaled(50)};
    item.fmt = column.mask & LVCF_FMT ? column.fmt : LVCFMT_LEFT;
    if (column.mask & LVCF_TEXT) item.mask |= HDI_TEXT, item.pszText = column.pszText;
    layoutIsOld = true;
    Invalidate();
    return static_cast<int>(SendMessageW(header->Window(), HDM_INSERTITEMW, static_cast<WPARAM>(index),
                                         reinterpret_cast<LPARAM>(&item)));
}

// States

void ListWindow::InvalidateRows(const std::vector<Change>& changes) {
    // Collects one rectangle around all changed rows in view. If rows 2 and 9 have changed, those
    // between them are repainted, too. Rows outside the view are left out, so that they do not
    // enlarge it.
    const CRect view = ViewRect();
    CRect rect, dirty;
    for (const Change& change : changes)
        if (RowRect(change.row, rect) && rect.bottom > view.top && rect.top < view.bottom) dirty |= rect;
    if (!dirty.IsRectEmpty()) Invalidate(dirty);
}

// Stores a state and keeps selectedCount and marks.current in line with it, so states of existing
// rows should not be selected or focused in any other way. It only records the change; the caller
// passes the list to Report when all rows are done. An unchanged state is not recorded and so not
// reported.
void ListWindow::ChangeState(std::vector<Change>& changes, int row, UINT state) {
    const auto place = static_cast<size_t>(row);
    const UINT before = states[place];
    if (before == state) return;
    states[place] = static_cast<uint16_t>(state);
    // Adds 1 when the row becomes selected, -1 when it is deselected and 0 otherwise.
    selectedCount += ((state & LVIS_SELECTED) != 0) - ((before & LVIS_SELECTED) != 0);
    if (state & LVIS_FOCUSED)
        marks.SetCurrent(row);
    else if (marks.current == row)
        marks.SetCurrent(-1);
    changes.push_back({row, before, state});
}

// Only the bits in the mask change: state 0x1001 with mask and state LVIS_SELECTED becomes 0x1003.
// Row -1 means all rows; any other row must exist.
void ListWindow::SetState(int row, UINT state, UINT mask) {
    state &= mask;
    std::vector<Change> changes;
    const auto put = [&](int each) {
        const UINT before = states[static_cast<size_t>(each)];
        ChangeState(changes, each, (before & ~mask) | state);
    };
    const int formerFocus = marks.current;
    if (row == -1) {
        // State images are not counted anywhere, so this shortcut is possible only if the mask
        // leaves them out.
        if (!(mask & LVIS_STATEIMAGEMASK) && !state && !selectedCount && marks.current < 0)
            return;  // nothing to clear
        for (int each = 0; each < Count(); ++each) put(each);
    } else {
        // Other rows lose the selection or the focus before the new row gets it, so handlers are
        // told in this order. The former focus was saved above because ChangeState updates
        // marks.current.
        if ((state & LVIS_SELECTED) && HasStyle(LVS_SINGLESEL) && selectedCount)
            for (int each = 0; each < Count(); ++each)
                if (each != row)
                    ChangeState(changes, each, states[static_cast<size_t>(each)] & ~LVIS_SELECTED);
        if ((state & LVIS_FOCUSED) && formerFocus >= 0 && formerFocus != row)
            ChangeState(changes, formerFocus, states[static_cast<size_t>(formerFocus)] & ~LVIS_FOCUSED);
        put(row);
    }
    // Handlers run only now, when all states, counts and marks fit together.
    Report(changes);
}

// For row -1 the range is empty, so this clears the selection and the focus.
void ListWindow::SelectOnly(int row) { SelectRange(row, row, row); }

// The ends may come in either order: from 5 to 2 selects rows 2 to 5. Rows in collapsed groups are
// left out, and state images are kept. A focused row outside the range gets the focus without
// being selected. Each row goes straight to its final state and is thus recorded once.
void ListWindow::SelectRange(int from, int to, int focus) {
    if (from > to) std::swap(from, to);
    EnsureLayout();
    std::vector<Change> changes;
    const auto wanted = [&](int row) {
        const bool isInside = row >= std::max(from, 0) && row <= to && !IsInCollapsedGroup(row);
        return (states[static_cast<size_t>(row)] & LVIS_STATEIMAGEMASK) | (isInside ? LVIS_SELECTED : 0u) |
               (row == focus ? LVIS_FOCUSED : 0u);
    };
    // Rows that are deselected or lose the focus are changed, and so reported, before the others.
    for (int row = 0; row < Count(); ++row)
        if (row != focus && (states[static_cast<size_t>(row)] & ~wanted(row)))
            ChangeState(changes, row, wanted(row));
    for (int row = std::max(from, 0); row <= to && row < Count(); ++row)
        ChangeState(changes, row, wanted(row));
    // Needed for a focused row outside the range. Inside it, the loop has already set the state,
    // and ChangeState finds nothing to do.
    if (IsRow(focus)) ChangeState(changes, focus, wanted(focus));
    Report(changes);
}

void ListWindow::Report(const std::vector<Change>& changes) {
    if (changes.empty()) return;
    InvalidateRows(changes);
    // Without a focused row, the focus ring surrounds the whole list. Repaints the list when this ring
    // appears or disappears.
    const auto changesFocus = [](const Change& change) {
        return ((change.before ^ change.after) & LVIS_FOCUSED) != 0;
    };
    // Moving the focus from one row to another makes two such changes, and the ring around the
    // list is not concerned. Exactly one means that the focus has gone to a row from none, or the
    // reverse.
    if (std::ranges::count_if(changes, changesFocus) == 1) Invalidate();

    // With owner data, selecting several rows is reported as one change of row -1, and so is deselecting
    // them. A row whose other states change, too, is reported separately.
    const HWND self = window;
    bool isReported[2] = {};
    for (const UINT before : {UINT(LVIS_SELECTED), 0u}) {
        const Change all{-1, before, before ^ LVIS_SELECTED};
        // True if nothing but the selection differs. From 0 to 2 counts; from 0 to 3 does not, as
        // the row also gets the focus, and 3 ^ 2 is 1 instead of 0. Deselected rows are looked at
        // first, and a single such row is left to the loop below.
        const auto isSuch = [&](const Change& change) {
            return change.before == (change.after ^ LVIS_SELECTED) &&
                   (change.before & LVIS_SELECTED) == before;
        };
        if (!IsOwnerData() || std::ranges::count_if(changes, isSuch) < 2) continue;
        isReported[before != 0] = true;
        Notify(LVN_ITEMCHANGED, -1, 0, {}, &all);
        if (!IsWindow(self)) return;
    }
    for (const Change& change : changes) {
        // Handlers called before may have removed rows, so each row is checked again. Those
        // covered by a report for row -1 are skipped.
        if (IsRow(change.row) && !(change.before == (change.after ^ LVIS_SELECTED) &&
                                   isReported[(change.before & LVIS_SELECTED) != 0]))
            Notify(LVN_ITEMCHANGED, change.row, 0, {}, &change);
        if (!IsWindow(self)) return;
    }
}

// The focused row is known without a search, but it is returned only if it comes after the given
// one: with focus on row 4, -1 gives 4 and 4 gives -1, so a loop over the results ends. Without
// either flag, simply the next row is returned.
int ListWindow::Next(int after, UINT flags) const {
    if ((flags & LVNI_FOCUSED) && !(flags & LVNI_SELECTED)) return marks.current > after ? marks.current : -1;
    if ((flags & LVNI_SELECTED) && !selectedCount) return -1;
    for (int row = std::max(after + 1, 0); row < Count(); ++row)
        if ((states[static_cast<size_t>(row)] & flags & 3) == (flags & 3)) return row;
    return -1;
}

// Painting. Some lists, such as WListBox, handle WM_PAINT themselves instead.

void ListWindow::Paint(HDC dc) {
    // Earlier changes may only have marked the layout as old, so it is renewed before any
    // rectangle is read. The cache hint goes out before the texts are requested, so that a program
    // with owner data can load them together.
    EnsureLayout();
    SendCacheHint();
    Fill(dc, ClientRect(), IsEnabled() ? FieldColor() : SchemeColorRef(Glazier::Color_Base));
    CRect clip;
    GetClipBox(dc, &clip);
    Glazier::WGlazier glazier(Glazier::Metrics(window));
    if (showsGroups)
        for (const Group& group : groups) {
            if (group.Has(LVGS_NOHEADER) || group.rect.IsRectEmpty()) continue;
            // The rectangles of groups do not include scrolling or the header. With top 300,
            // scrolled by 120 and a header of 24, the group begins at 204 in the window. Its title
            // fills the border above the rows.
            CRect top = group.rect + CPoint(-scroll.x, headerHeight - scroll.y);
            top.bottom = top.top + groupBorders.top;
            Glazier::ItemPaintState look;
            look.text = group.header;
            glazier.DrawListGroupHeader(dc, top, look, Glazier::ItemPaintState(), group.Has(LVGS_COLLAPSIBLE),
                                        group.Has(LVGS_COLLAPSED));
        }
    // Only the report view shows more than column 0. So the header is read below only where it
    // exists.
    const int columns = View() == LVS_REPORT && header ? static_cast<int>(header->Items().size()) : 1;
    for (const int row : RowsIn(clip)) {
        CRect bounds;
        if (!RowRect(row, bounds) || CRect(bounds & clip).IsRectEmpty()) continue;
        const UINT state = states[static_cast<size_t>(row)];
        // Without the input focus, the selection is hidden unless the style asks for it; the state
        // itself stays.
        const bool isSelected = (state & LVIS_SELECTED) && (IsFocused() || HasStyle(LVS_SHOWSELALWAYS));
        const Glazier::RowColors colors = Glazier::GetRowColors((isSelected ? Glazier::State_Pressed : 0u) |
                                                                (IsFocused() ? Glazier::State_Focused : 0u) |
                                                                (IsEnabled() ? 0u : Glazier::State_Disabled));
        if (isSelected) Fill(dc, bounds, colors.ground.ToColorRef());
        const COLORREF color = colors.text.ToColorRef();
        CRect icon;
        if (StateWidth() && PartRect(row, LVIR_BOUNDS, icon)) {
            icon.right = icon.left + StateWidth();
            // The box is centred in the strip for the state and never higher than the row: with a
            // strip of 20, a row of 18 and a side of 14, it is moved by 3 and 2.
            const int side = std::min<int>(Scaled(14), icon.Height());
            const CRect box(
                CPoint(icon.left + (icon.Width() - side) / 2, icon.top + (icon.Height() - side) / 2),
                CSize(side, side));
            glazier.DrawCheckbox(dc, box, 0, (state & LVIS_STATEIMAGEMASK) == 0x2000, false);
        }
        const int kind = View() == LVS_ICON ? LVSIL_NORMAL : LVSIL_SMALL;
        // With owner data `rows` is empty, so the number of an image can not be read from it.
        if (!IsOwnerData() && images[kind] && PartRect(row, LVIR_ICON, icon))
            ImageList_Draw(images[kind], rows[static_cast<size_t>(row)].image, dc, icon.left, icon.top,
                           ILD_TRANSPARENT);
        for (int column = 0; column < columns && !(extendedStyle & LVS_EX_HIDELABELS); ++column) {
            CRect label;
            if (!CellRect(row, column, LVIR_LABEL, label)) continue;
            label.DeflateRect(Scaled(4), 0);
            // Column 0 is aligned to the left whatever its format says.
            const int format =
                column > 0 ? header->Items()[static_cast<size_t>(column)].format & 3 : LVCFMT_LEFT;
            PaintText(dc, label, TextOf(row, column), Font(), color,
                      format == LVCFMT_RIGHT    ? DT_RIGHT
                      : format == LVCFMT_CENTER ? DT_CENTER
                                                : DT_LEFT);
        }
        // Comes after the ground, pictures and texts, so that none of them covers the ring.
        if (state & LVIS_FOCUSED) PaintFocusRing(window, dc, bounds);
    }
    if (marks.current < 0) PaintFocusRing(window, dc);
}

}  // namespace TmsControls
