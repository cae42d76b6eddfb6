// Mouse and keyboard input of lists.
#include "platform/comctl/list-window.h"
#include "platform/comctl/looks.h"
#include "platform/glazier/painter.h"
#include "platform/glazier/services.h"
#include "platform/glazier/tracking.h"
#include "platform/utils/keyboard.h"

#include <algorithm>

namespace TmsControls {

// Turns mouse and keyboard messages into changes of selection, focus, check marks and scroll
// position, and into notifications. A press records its row and place and takes the capture;
// pointer moves may then report a drag, and the release reports the click. For keys, RowByKey
// finds the target row and MoveFocus applies it, while OnChar searches for rows by typed text.
// Handlers of notifications can destroy the window, so methods copy its handle and test it with
// IsWindow before they go on using the object. The layout is updated before key and mouse
// messages, because rows are found by their places.
LRESULT ListWindow::HandleInput(UINT message, WPARAM wParam, LPARAM lParam) {
    const CPoint point(lParam);
    if (message >= WM_KEYFIRST && message <= WM_MOUSELAST) EnsureLayout();
    switch (message) {
        case WM_LBUTTONDOWN:
            OnPress(point, false);
            return 0;
        case WM_LBUTTONDBLCLK:
            OnPress(point, true);
            return 0;
        case WM_LBUTTONUP:
            OnRelease(point);
            return 0;
        case WM_RBUTTONDOWN:
            OnRightPress(point);
            return 0;
        case WM_MOUSEMOVE:
            OnPointer(point, wParam);
            // OnPointer sends notifications, and their handler may have destroyed the window.
            return IsWindow(window) ? NativeControl::Handle(message, wParam, lParam) : 0;
        case WM_MOUSELEAVE:
            SetHot(-1);
            return NativeControl::Handle(message, wParam, lParam);
        // Without the capture the release may go elsewhere, so the press ends here. The list's own
        // ReleaseCapture calls lead here too.
        case WM_CAPTURECHANGED:
            isPressed = false;
            return 0;
        case WM_KEYDOWN:
            return OnKeyDown(message, wParam, lParam);
        case WM_CHAR:
            OnChar(static_cast<wchar_t>(wParam));
            return 0;
        case WM_MOUSEWHEEL: {
            const int pixels = CountWheelSteps(wParam, WheelStep(Kind(), LineDistance()));
            // LVS_LIST puts its columns side by side, so there the wheel scrolls sideways.
            // ScrollTo limits the result to the content.
            ScrollTo(View() == LVS_LIST ? scroll + CPoint(-pixels, 0) : scroll + CPoint(0, -pixels));
            return 0;
        }
        case WM_SETCURSOR:
            // The low word of lParam is the hit-test code. The program's cursor applies only
            // inside the client area while a row is hot.
            if (LOWORD(static_cast<uintptr_t>(lParam)) != HTCLIENT || hotRow < 0 || !hotCursor)
                return Default(message, wParam, lParam);
            SetCursor(hotCursor);
            return TRUE;
        default:
            return NativeControl::Handle(message, wParam, lParam);
    }
}

// A list with WS_EX_NOACTIVATE does not take the focus: it drops down from a text field, which keeps the
// focus.
bool ListWindow::TakeFocus() {
    const HWND self = window;
    const auto style = static_cast<DWORD>(GetWindowLongPtrW(self, GWL_EXSTYLE));
    if (!IsFocused() && !(style & WS_EX_NOACTIVATE)) SetFocus(self);
    // SetFocus sends messages at once, and their handlers may destroy the window. On false,
    // callers must not touch any member.
    return IsWindow(self);
}

// Selects at the press. Only a press on one of several selected rows waits for the release, because it may
// begin a drag of all of them.
void ListWindow::OnPress(CPoint point, bool isSecond) {
    const HWND self = window;
    if (!TakeFocus()) return;
    LVHITTESTINFO hit{.pt = point};
    HitTest(hit, true);
    if (hit.flags & LVHT_EX_GROUP_HEADER) {
        Group& group = groups[static_cast<size_t>(hit.iGroup)];
        // Group rectangles are relative to the content. This shift makes the rectangle relative to
        // the client area, like `point`, and the next line keeps just the header strip.
        CRect rect = group.rect + CPoint(-scroll.x, headerHeight - scroll.y);
        rect.bottom = rect.top + groupBorders.top;
        const CRect button = WGlazier(Glazier::Metrics(window)).GetListGroupHeaderRects(rect, {}, true);
        // A single press must hit the button, while a double click works anywhere on the header.
        // The complement together with the mask flips one bit: state 9 (collapsible and collapsed)
        // becomes 8.
        if (group.Has(LVGS_COLLAPSIBLE) && (isSecond || button.PtInRect(point)))
            SetGroupState(group, ~group.state, LVGS_COLLAPSED);
        return;
    }
    pressPoint = point;
    isSecondPress = IsDoubleClick(isSecond, marks.pressed, hit.iItem);
    marks.pressed = hit.iItem, pressedColumn = hit.iSubItem;
    CRect place;
    // OnRelease compares this place with the row's place at that time. It stays empty for a press
    // beside the rows.
    pressedPlace = RowRect(marks.pressed, place) ? std::optional(place.TopLeft()) : std::nullopt;
    isPressed = true, selectsAtRelease = isDragReported = false;
    SetCapture(self);

    // The order of the cases matters: the check box wins over the modifier keys, and Shift wins
    // over Ctrl.
    if (hit.iItem >= 0 && (hit.flags & LVHT_ONITEMSTATEICON)) {
        ToggleCheck(hit.iItem);
    } else if (hit.iItem < 0) {
        if (!IsDown(VK_CONTROL) && !IsDown(VK_SHIFT)) SetState(-1, 0, LVIS_SELECTED);
    } else if (!HasStyle(LVS_SINGLESEL) && IsDown(VK_SHIFT) && marks.anchor >= 0) {
        // The anchor stays where it was, so the next press with Shift measures its range from the
        // same row.
        SelectRange(marks.anchor, hit.iItem, hit.iItem);
    } else if (!HasStyle(LVS_SINGLESEL) && IsDown(VK_CONTROL)) {
        marks.anchor = hit.iItem;
        // The complement flips the selection of this row alone: a selected row yields 0, an
        // unselected one LVIS_SELECTED. The focus moves in either case.
        const UINT state = ~states[static_cast<size_t>(hit.iItem)] & LVIS_SELECTED;
        SetState(hit.iItem, state | LVIS_FOCUSED, LVIS_SELECTED | LVIS_FOCUSED);
    } else if ((states[static_cast<size_t>(hit.iItem)] & LVIS_SELECTED) && selectedCount > 1) {
        marks.anchor = hit.iItem;
        // Only the focus moves now. OnRelease reduces the selection to this row, unless a drag
        // ends elsewhere.
        selectsAtRelease = true;
        SetState(hit.iItem, LVIS_FOCUSED, LVIS_FOCUSED);
    } else {
        marks.anchor = hit.iItem;
        SelectOnly(hit.iItem);
    }
}

void ListWindow::OnRightPress(CPoint point) {
    if (!TakeFocus()) return;
    const int row = RowAt(point);
    // A press on a selected row leaves the whole selection as it is. Unlike OnPress, this method
    // takes no capture and records no press.
    if (row >= 0 && !(states[static_cast<size_t>(row)] & LVIS_SELECTED)) {
        marks.anchor = row;
        SelectOnly(row);
    }
}

// Reports a click on the pressed row or on the empty area. If the row has moved since the press, the reported
// point moves with it.
void ListWindow::OnRelease(CPoint point) {
    if (!isPressed) return;
    const HWND self = window;
    // Cleared before ReleaseCapture, which sends WM_CAPTURECHANGED to this window before it
    // returns.
    isPressed = false;
    ReleaseCapture();
    // After a reported drag, the release counts as a click only if it is on the pressed row again.
    if (!IsWindow(self) || (isDragReported && RowAt(point) != marks.pressed)) return;
    if (selectsAtRelease && IsRow(marks.pressed)) SelectOnly(marks.pressed);
    // SelectOnly may have run handlers of the program, which can also have changed the rows. Hence
    // the new layout before the row is looked up.
    if (!IsWindow(self)) return;
    EnsureLayout();
    CRect place;
    if (pressedPlace && !RowRect(marks.pressed, place)) return;  // the row was removed or hidden
    // If the press was at (10, 50) and the row has since moved from (0, 40) to (0, 60), the
    // reported point is (10, 70).
    if (pressedPlace) point = pressPoint + (place.TopLeft() - *pressedPlace);
    Notify(isSecondPress ? NM_DBLCLK : NM_CLICK, marks.pressed, pressedColumn, point);
}

void ListWindow::OnPointer(CPoint point, WPARAM keys) {
    if (isPressed && !isDragReported && (keys & MK_LBUTTON)) {
        // Small movements do not count as a drag. The row is checked again because it may have
        // been removed since the press.
        if (!Glazier::IsDrag(pressPoint, point) || marks.pressed < 0 || !IsRow(marks.pressed)) return;
        isDragReported = true;
        const HWND self = window;
        const bool isDragStarted = Notify(LVN_BEGINDRAG, marks.pressed, pressedColumn, pressPoint);
        // A result other than zero means that the program has taken over the drag. Losing the
        // capture clears isPressed, so no click follows.
        if (isDragStarted && IsWindow(self) && isPressed) ReleaseCapture();
        return;
    }
    if (!(extendedStyle & LVS_EX_TWOCLICKACTIVATE)) return;
    const int row = RowAt(point);
    const HWND self = window;
    // A result other than zero from the handler keeps the former hot row.
    if (Notify(LVN_HOTTRACK, row, 0, point) == 0 && IsWindow(self)) SetHot(row);
}

void ListWindow::SetHot(int row) {
    if (row == hotRow) return;
    CRect rect;
    // RowRect returns false for -1, so entering and leaving the rows needs no special case.
    if (RowRect(hotRow, rect)) Invalidate(rect);
    hotRow = row;
    if (RowRect(hotRow, rect)) Invalidate(rect);
}

void ListWindow::ToggleCheck(int row) {
    // Any state image other than 0x2000, even none at all, counts as unchecked, so the first
    // toggle checks the row. `row` must be valid, because it is used as an index without a test.
    const bool isChecked = (states[static_cast<size_t>(row)] & LVIS_STATEIMAGEMASK) == 0x2000;
    SetState(row, isChecked ? 0x1000 : 0x2000, LVIS_STATEIMAGEMASK);
}

// Keys

int ListWindow::RowByKey(WPARAM key) const {
    // Returns the row to go to, or -1 if the key moves nothing; OnKeyDown then tries its other
    // meanings.
    const int last = Count() - 1;
    if (last < 0) return -1;
    const int from = marks.Start(key == VK_UP || key == VK_LEFT || key == VK_PRIOR);
    if (!places.empty()) return RowByKeyInGroups(from, key);
    const bool isReport = View() == LVS_REPORT;
    const CSize cell = isReport ? CSize(1, RowHeight()) : CellSize();
    const CRect view = ViewRect();
    // With LVS_LIST, the items are numbered column by column, in all other views line by line. `across` is
    // the difference between the numbers of an item and its right neighbor, `down` the difference between an
    // item and the one below.
    int across = 1, down = isReport ? 1 : std::max<int>(view.Width() / cell.cx, 1);
    if (View() == LVS_LIST) across = std::max<int>(view.Height() / cell.cy, 1), down = 1;
    // A page is one line less than fits, so one line stays in sight. With 4 lines of 3 icons it is
    // (4 - 1) * 3 = 9 items.
    const int page = std::max<int>(view.Height() / cell.cy - 1, 1) * (View() == LVS_LIST ? 1 : down);
    // Without a focused row, no arrow key moves by more than one row.
    if (marks.current < 0) across = down = 1;
    // A step that would leave the list stays at `from`: with 10 icons in lines of 3, Down from
    // item 8 would lead to 11, so the result is 8. If no row is the starting point, the first row
    // is the result.
    const auto step = [&](int count) {
        const int to = from + count;
        return from < 0 ? 0
               : to < 0 || to > last
                   ? (std::abs(count) == page && page > down ? std::clamp(to, 0, last) : from)
                   : to;
    };
    switch (key) {
        case VK_UP:
            return step(-down);
        case VK_DOWN:
            return step(down);
        case VK_LEFT:
            // In report view -1 lets OnKeyDown scroll sideways instead.
            return isReport ? -1 : step(-across);
        case VK_RIGHT:
            return isReport ? -1 : step(across);
        case VK_PRIOR:
            return std::clamp(from - page, 0, last);
        case VK_NEXT:
            return std::clamp(from + page, 0, last);
        case VK_HOME:
            return 0;
        case VK_END:
            return last;
        default:
            return -1;
    }
}

// Skips the rows of collapsed groups. Each group begins a new line.
int ListWindow::RowByKeyInGroups(int from, WPARAM key) const {
    // The rows in the order in which they are displayed. From here on, `at` and `to` are positions
    // in this vector, not row numbers.
    std::vector<int> shown;
    for (const Group& group : groups)
        if (!group.Has(LVGS_COLLAPSED)) shown.insert(shown.end(), group.rows.begin(), group.rows.end());
    // The codes from VK_PRIOR to VK_DOWN are contiguous: paging, End, Home and the arrows.
    if (shown.empty() || key < VK_PRIOR || key > VK_DOWN) return -1;
    if ((key == VK_LEFT || key == VK_RIGHT) && View() == LVS_REPORT) return -1;

    const int last = static_cast<int>(shown.size()) - 1;
    auto found = std::ranges::find(shown, from);
    const bool isHidden = found == shown.end();  // from a hidden row, a step leads to the nearest shown row
    if (isHidden) found = std::ranges::find_if(shown, [&](int row) { return row > from; });
    // With rows 0, 1, 5 and 6 shown and row 3 hidden, `at` is 2. Down then leads to row 5, and Up,
    // one position less, to row 1. If no later row is shown, `at` is past the end until it is
    // clamped.
    int at = static_cast<int>(found - shown.begin());
    const auto placeAt = [&](int i) { return places[static_cast<size_t>(shown[static_cast<size_t>(i)])]; };
    // Moves `at` to the line above (`step` is -1) or below (1). A line may hold several rows side by side.
    // The new row is in the same column as the old one, or is the last row of its line if that line is too
    // short.
    const auto goToLine = [&](int step) {
        // Going down enters a line at its first row and moves right; going up enters at its last
        // row and moves left. From x = 200, a line with rows at 0 and 100 is left at 100.
        const CPoint start = placeAt(at);
        int to = at;
        while (to >= 0 && to <= last && placeAt(to).y == start.y) to += step;
        if (to < 0 || to > last) return;
        while (step > 0 && to < last && placeAt(to + 1).y == placeAt(to).y && placeAt(to + 1).x <= start.x)
            ++to;
        while (step < 0 && placeAt(to).x > start.x) --to;
        at = to;
    };
    // Counted in lines, not rows. At the first or last line goToLine changes nothing, so surplus
    // repetitions do no harm.
    const int page = std::max(ViewRect().Height() / LineDistance() - 1, 1);
    if (key == VK_HOME)
        at = 0;
    else if (key == VK_END)
        at = last;
    else if (isHidden)
        at = std::clamp(key == VK_UP || key == VK_LEFT || key == VK_PRIOR ? at - 1 : at, 0, last);
    else if (key == VK_LEFT || key == VK_RIGHT)
        at = std::clamp(at + (key == VK_LEFT ? -1 : 1), 0, last);
    else
        for (int i = key == VK_PRIOR || key == VK_NEXT ? page : 1; i > 0; --i)
            goToLine(key == VK_UP || key == VK_PRIOR ? -1 : 1);
    return shown[static_cast<size_t>(at)];
}

void ListWindow::MoveFocus(int row) {
    const HWND self = window;
    if (!HasStyle(LVS_SINGLESEL) && IsDown(VK_SHIFT)) {
        marks.anchor = marks.GetAnchor(row);
        SelectRange(marks.anchor, row, row);
    } else if (!HasStyle(LVS_SINGLESEL) && IsDown(VK_CONTROL)) {
        // With Ctrl only the focus moves, and the selection stays.
        SetState(row, LVIS_FOCUSED, LVIS_FOCUSED);
    } else {
        marks.anchor = row;
        SelectOnly(row);
    }
    if (IsWindow(self)) EnsureVisible(row);
}

LRESULT ListWindow::OnKeyDown(UINT message, WPARAM key, LPARAM lParam) {
    const HWND self = window;
    NMLVKEYDOWN notification;
    notification.wVKey = static_cast<WORD>(key);
    // The program is notified before the list acts on the key.
    Send(LVN_KEYDOWN, notification);
    if (!IsWindow(self)) return 0;
    // The row is determined only now, because the handler of LVN_KEYDOWN may have focused another row.
    if (const int row = RowByKey(key); row >= 0) {
        // Moving to another row ends the search by typing, so the next character begins a new one.
        typed.End();
        MoveFocus(row);
        return 0;
    }
    if (View() == LVS_REPORT && (key == VK_LEFT || key == VK_RIGHT)) {
        OnScroll(false, key == VK_LEFT ? SB_LINELEFT : SB_LINERIGHT);
    } else if (key == VK_RETURN) {
        Notify(NM_RETURN, marks.current);
    } else if (key == VK_SPACE && marks.current >= 0 && !IsInCollapsedGroup(marks.current) &&
               !typed.IsSearching()) {
        // During a search, Space does not get here but goes to Default, since it may be part of
        // the typed text. Otherwise it toggles the check box, or with Ctrl the selection, or else
        // selects the row.
        marks.anchor = marks.current;
        if (extendedStyle & LVS_EX_CHECKBOXES)
            ToggleCheck(marks.current);
        else if (IsDown(VK_CONTROL))
            SetState(marks.current, ~states[static_cast<size_t>(marks.current)], LVIS_SELECTED);
        else
            SetState(marks.current, LVIS_SELECTED, LVIS_SELECTED);
    } else if (key == 'A' && IsControlDown() && !HasStyle(LVS_SINGLESEL)) {
        // The focus stays on the current row.
        SelectRange(0, Count() - 1, marks.current);
    } else {
        return Default(message, key, lParam);
    }
    return 0;
}

void ListWindow::OnChar(wchar_t character) {
    if (!typed.Add(character) || !Count()) return;
    const std::wstring wanted = typed.Prefix();
    const int start = typed.Start(marks.current);
    int found = -1;
    // The program holds the texts of such a list, so it has to do the search. `wanted` must live
    // until Send returns, because the record points to its characters.
    if (IsOwnerData()) {
        NMLVFINDITEMW search;
        // The start may lie behind the last row; the search then begins at the top.
        search.iStart = start < Count() ? start : 0;
        search.lvfi.flags = LVFI_STRING | LVFI_SUBSTRING | LVFI_WRAP;
        search.lvfi.psz = wanted.c_str();
        const HWND self = window;
        found = static_cast<int>(Send(LVN_ODFINDITEMW, search));
        if (!IsWindow(self)) return;
    } else {
        // Rows in collapsed groups offer an empty text instead of their label, so a label that is
        // not displayed cannot be found.
        found = FindByPrefix(wanted, start, Count(), [this](int row) {
            return IsInCollapsedGroup(row) ? std::wstring() : TextOf(row, 0);
        });
    }
    // This also rejects -1 and any number outside the list that a handler returned.
    if (!IsRow(found)) return;
    marks.anchor = found;
    const HWND self = window;
    SelectOnly(found);
    if (IsWindow(self)) EnsureVisible(found);
}

}  // namespace TmsControls
