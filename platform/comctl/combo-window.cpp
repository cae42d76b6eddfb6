/*
 * Runs a combo box as up to three windows: the combo, which owns the rows and the selection, an
 * edit in the editable kind, and a popup list that draws the combo's rows and keeps a highlight
 * and a scroll position. Keys and the wheel act on the open list, or change the selection directly
 * while it is closed. An open list normally ends in `Choose` or `Cancel`, which settle the
 * selection, notify the parent and call `CloseUp`. `isEnding` is set meanwhile, so that a message
 * sent by a handler cannot begin a second ending.
 */
#include "platform/comctl/combo-window.h"

#include "platform/comctl/edit.h"
#include "platform/comctl/looks.h"
#include "platform/utils/keyboard.h"
#include "platform/windows/desktop.h"
#include "platform/windows/messages.h"

#include <algorithm>
#include <utility>

namespace TmsControls {
namespace {

const struct ComboWindowRegistration {
    ComboWindowRegistration() {
        NativeControl::Register<ComboBox>(WC_COMBOBOXW, CS_DBLCLKS);
        NativeControl::Register<ComboList>(WC_COMBOLBOXW, CS_SAVEBITS | CS_DROPSHADOW);
    }
} comboWindowRegistration;

}  // namespace

bool IsComboBox(HWND window) {
    // A longer class name is cut to 15 characters, which still cannot equal the 8 characters of
    // "COMBOBOX".
    wchar_t name[16] = {};
    return window && GetClassNameW(window, name, 16) && TmsKernel::CompareNoCase(name, WC_COMBOBOXW) == 0;
}

LRESULT ComboBox::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
        case WM_CREATE:
            OnCreate();
            return 0;
        case WM_DESTROY:
            // The list is owned by the top-level window, not by the combo, and would outlive the
            // combo if it were not destroyed here. It is closed first, so that `CloseUp` can still
            // hide it and stop the watch.
            if (isDropped) CloseUp();
            DestroyWindow(listWindow);
            return 0;
        case WM_SIZE:
            PlaceEdit();
            Invalidate();
            return 0;
        case WM_SHOWWINDOW:
            if (!wParam) Cancel();
            return 0;
        case WM_ENABLE:
            if (!wParam) Cancel();
            EnableWindow(edit, static_cast<BOOL>(wParam));
            return NativeControl::Handle(message, wParam, lParam);
        case WM_GETDLGCODE:
            return DLGC_WANTARROWS | DLGC_WANTCHARS | Keys_OfRows | Keys_F4 | (isDropped ? Keys_All : 0);
        case WM_SETFOCUS:
            // A subclass may post WM_SETFOCUS while its own list has the focus, only to make the combo box
            // look focused. The edit must not take the focus from that list.
            if (GetFocus() == window && IsWindow(edit)) {
                SetFocus(edit);
                SendMessageW(edit, EM_SETSEL, 0, -1);
            } else {
                OnGotFocus();
            }
            return 0;
        case WM_KILLFOCUS:
            // Focus that moves between the combo, its edit and its list has not left the combo
            // box, so the parent gets no CBN_KILLFOCUS.
            if (!IsOwn(reinterpret_cast<HWND>(wParam))) OnLostFocus();
            return 0;
        case WM_COMMAND:
            // Without the test of `edit`, a command with a null lParam would match a combo that
            // has no edit.
            if (reinterpret_cast<HWND>(lParam) == edit && edit) OnEditNotification(HIWORD(wParam));
            return 0;
        case WM_KEYDOWN:
        case WM_SYSKEYDOWN:
            return OnKeyDown(message, wParam, lParam);
        case WM_CHAR:
            OnChar(static_cast<wchar_t>(wParam));
            return 0;
        case WM_LBUTTONDOWN:
        case WM_LBUTTONDBLCLK:
            OnPress(CPoint(lParam));
            return 0;
        case WM_MOUSEMOVE:
            // After a press on the combo the capture stays here, even when the pointer is dragged
            // over the list. The list gets the position in screen coordinates.
            if (isPressed && isDropped) {
                CPoint point(lParam);
                ClientToScreen(window, &point);
                list->OnPointer(point);
            }
            return NativeControl::Handle(message, wParam, lParam);
        case WM_LBUTTONUP: {
            if (!isPressed) return 0;
            isPressed = false;
            ReleaseCapture();
            CPoint point(lParam);
            // Press, drag and release chooses a row in one movement. A release outside the rows,
            // such as on the button itself, gives -1 and leaves the list open.
            MapWindowPoints(window, listWindow, &point, 1);
            if (const int row = isDropped ? list->RowAt(point) : -1; row >= 0) Choose(row);
            return 0;
        }
        case WM_CAPTURECHANGED:
            isPressed = false;
            return 0;
        case WM_MOUSEWHEEL:
            return OnWheel(message, wParam, lParam);
        case WM_TAMSOCOMBO_ACCEPT:
            // `Choose` and `Cancel` do nothing while an ending is under way. The selection is
            // already settled then, so closing is all that is left to do.
            if (isDropped && isEnding)
                CloseUp();
            else if (isDropped)
                Choose(list->ChosenRow());
            return 0;
        case WM_TAMSOCOMBO_CANCEL:
            if (isDropped && isEnding)
                CloseUp();
            else
                Cancel();
            return 0;
        case WM_SETREDRAW:  // sent before and after the program changes the rows
            // FALSE comes before the change and saves the highlighted row; TRUE comes after it and
            // looks for that row again.
            if (isDropped) wParam ? ShowNewRows() : RememberHighlightedRow();
            return 0;
        case WM_SETAPPEARANCE:
            appearance = static_cast<Appearance>(wParam);
            Invalidate();
            return 0;
        case WM_SETDROPHEIGHTS:
            minRoomBelow = static_cast<int>(wParam);
            maxDropHeight = static_cast<int>(lParam);
            return 0;
        default:
            return HandleItems(message, wParam, lParam);
    }
}

LRESULT ComboBox::HandleItems(UINT message, WPARAM wParam, LPARAM lParam) {
    const int count = static_cast<int>(items.size());
    const int index = static_cast<int>(wParam);
    // Guards each use of `items[wParam]` below. The signed `index` lets callers pass -1.
    const bool isRow = index >= 0 && index < count;
    const auto* string = reinterpret_cast<const wchar_t*>(lParam);
    switch (message) {
        case CB_ADDSTRING: {
            if (!string) return CB_ERR;
            int place = count;
            // Finds the place after rows that compare equal: adding "pear" to "apple", "Pear",
            // "plum" gives 2. The search expects sorted rows, and CB_INSERTSTRING does not keep
            // them sorted.
            if (HasStyle(CBS_SORT))
                place = static_cast<int>(
                    std::upper_bound(items.begin(), items.end(), std::wstring_view(string),
                                     [](std::wstring_view text, const Item& item) {
                                         return TmsKernel::CompareNoCase(text, item.text) < 0;
                                     }) -
                    items.begin());
            return Insert(place, string);
        }
        case CB_INSERTSTRING:
            // A negative index appends. An index equal to the count is valid too and does the
            // same.
            return string && index <= count ? Insert(index < 0 ? count : index, string) : CB_ERR;
        case CB_DELETESTRING:
            if (!isRow) return CB_ERR;
            items.erase(items.begin() + index);
            // Deleting the selected row also clears the edit. If the row was above the selected
            // one, only the index moves, since the selected text stays the same.
            if (selection == index)
                Select(-1);
            else if (selection > index)
                --selection;
            // `count` is the number before the deletion, so count - 2 is the last row left. With 3
            // rows and the last one highlighted, the highlight goes from 2 to 1; when no row is
            // left it becomes -1.
            if (isDropped) list->SetHighlight(std::min(list->Highlight(), count - 2));
            return count - 1;
        case CB_RESETCONTENT:
            items.clear();
            Select(-1);
            if (isDropped) list->SetHighlight(-1);
            return CB_OKAY;
        case CB_GETCOUNT:
            return count;
        case CB_GETCURSEL:
            return selection;
        case CB_SETCURSEL:
            // An index out of range clears the selection like -1. The result is -1 in both cases,
            // so it does not tell an error from a requested clearing.
            Select(isRow ? index : -1);
            selectionBefore = selection;  // closing the open list keeps what the program has selected
            if (isDropped) list->SetHighlight(selection);
            return selection;
        case CB_GETLBTEXTLEN:
            return isRow ? static_cast<LRESULT>(items[wParam].text.size()) : CB_ERR;
        case CB_GETLBTEXT:
            if (!isRow || !lParam) return CB_ERR;
            // Copies the terminating null as well. The caller's buffer must hold one character
            // more than CB_GETLBTEXTLEN returns.
            std::copy_n(items[wParam].text.c_str(), items[wParam].text.size() + 1,
                        reinterpret_cast<wchar_t*>(lParam));
            return static_cast<LRESULT>(items[wParam].text.size());
        case CB_GETITEMDATA:
            return isRow ? items[wParam].data : CB_ERR;
        case CB_SETITEMDATA:
            if (!isRow) return CB_ERR;
            items[wParam].data = lParam;
            return CB_OKAY;
        case CB_FINDSTRINGEXACT:
            return string ? Find(string, index) : CB_ERR;
        case CB_SETITEMHEIGHT:
            // All rows share one height, so any index from 0 up sets it for the whole list.
            if (index < 0) return CB_ERR;
            // Stays at 1 or more, because `RowHeight` takes 0 as not set. Exactly 1 keeps the list
            // from opening, see `Drop`.
            rowHeight = std::max(static_cast<int>(lParam), 1);
            return CB_OKAY;
        case CB_GETITEMHEIGHT:
            return RowHeight();
        case CB_SETEXTENDEDUI:
            hasExtendedUi = wParam != 0;
            return CB_OKAY;
        case CB_GETDROPPEDSTATE:
            return isDropped;
        case CB_SHOWDROPDOWN:
            if (wParam)
                Drop();
            else
                Cancel();
            return TRUE;
        case CB_GETCOMBOBOXINFO:
            // Creates the list window if needed, so that `hwndList` is valid even before the list
            // has first been opened.
            MakeList();
            return FillInfo(reinterpret_cast<COMBOBOXINFO*>(lParam));
        case CB_SETCUEBANNER:
            cue = string ? string : L"";
            SendMessageW(edit, EM_SETCUEBANNER, 0, reinterpret_cast<LPARAM>(cue.c_str()));
            Invalidate();
            return TRUE;
        case CB_LIMITTEXT:
            SendMessageW(edit, EM_LIMITTEXT, wParam, 0);
            return TRUE;
        case CB_GETEDITSEL:
            return edit ? SendMessageW(edit, EM_GETSEL, wParam, lParam) : CB_ERR;
        case CB_SETEDITSEL: {
            if (!edit) return CB_ERR;
            const WORD start = LOWORD(static_cast<uintptr_t>(lParam)),
                       end = HIWORD(static_cast<uintptr_t>(lParam));
            // Turns the 16-bit -1 back into a real -1 instead of 65535. An lParam of 0xFFFF0000
            // gives start 0 and end -1, which selects the whole text.
            const auto position = [](WORD word) { return word == 0xFFFF ? -1 : static_cast<int>(word); };
            return SendMessageW(edit, EM_SETSEL, static_cast<WPARAM>(position(start)), position(end));
        }
        case WM_SETTEXT:
            if (!edit) return CB_ERR;
            // Text set this way belongs to no row, even if a row has the same text.
            selection = -1;
            SetEditText(string ? string : L"");
            return TRUE;
        case WM_GETTEXTLENGTH:
            return static_cast<LRESULT>(ShownText().size());
        case WM_GETTEXT: {
            const std::wstring shown = ShownText();
            if (!lParam || !wParam) return 0;
            // wParam counts the terminating null. With wParam 5, "Hello" is cut to "Hell" and the
            // result is 4.
            const size_t length = std::min<size_t>(shown.size(), wParam - 1);
            auto* buffer = reinterpret_cast<wchar_t*>(lParam);
            std::copy_n(shown.data(), length, buffer);
            buffer[length] = 0;
            return static_cast<LRESULT>(length);
        }
        case WM_CUT:
        case WM_COPY:
        case WM_PASTE:
        case WM_CLEAR:
            return SendMessageW(edit, message, 0, 0);
        default:
            return NativeControl::Handle(message, wParam, lParam);
    }
}

void ComboBox::OnCreate() {
    if (IsEditable()) {
        constexpr int editId = 1001;
        edit = CreateWindowExW(WS_EX_NOPARENTNOTIFY, WC_EDITW, nullptr,
                               WS_CHILD | WS_VISIBLE | ES_AUTOHSCROLL, 0, 0, 0, 0, window,
                               reinterpret_cast<HMENU>(static_cast<intptr_t>(editId)), nullptr, nullptr);
        PlaceEdit();
    }
}

// The list window must be owned by the top-level window that contains the combo. That may change, for example
// when a panel is docked: then a new list window is created.
void ComboBox::MakeList() {
    // A list window whose owner is still the right one is kept. Replacing it loses no rows,
    // because they are stored in the combo.
    if (IsWindow(listWindow) && GetWindow(listWindow, GW_OWNER) == GetAncestor(window, GA_ROOT)) return;
    DestroyWindow(listWindow);
    // The last argument is the address of the member `list`. `ComboList` writes its own pointer
    // there in WM_NCCREATE, that is, before this call returns, so the next line can use it.
    listWindow = CreateWindowExW(WS_EX_TOPMOST | WS_EX_TOOLWINDOW | WS_EX_NOACTIVATE, WC_COMBOLBOXW, nullptr,
                                 WS_POPUP | WS_BORDER, 0, 0, 0, 0, window, nullptr, nullptr, &list);
    list->SetCombo(this);
}

void ComboBox::OnFontChanged() {
    SendMessageW(edit, WM_SETFONT, reinterpret_cast<WPARAM>(font), TRUE);
    PlaceEdit();
    Invalidate();
}

// Focus

bool ComboBox::IsOwn(HWND other) const {
    // `edit` and `listWindow` may be null. Without the first test, a null `other`, meaning no
    // window has the focus, would count as one of ours.
    return other && (other == window || other == edit || other == listWindow);
}

// A subclass may open a list of its own, which may take the focus. The combo still counts as focused then:
// the subclass returns true for CB_GETDROPPEDSTATE.
bool ComboBox::HasFocus() const {
    return hasFocus && (IsOwn(GetFocus()) || SendMessageW(window, CB_GETDROPPEDSTATE, 0, 0));
}

void ComboBox::OnGotFocus() {
    hasFocus = true;
    Invalidate();
    NotifyCommand(CBN_SETFOCUS);
}

void ComboBox::OnLostFocus() {
    // Comes first, so that the parent hears of the closed list before it gets CBN_KILLFOCUS. An
    // open list is cancelled even if `hasFocus` is not set.
    Cancel();
    if (!hasFocus) return;
    hasFocus = false;
    Invalidate();
    NotifyCommand(CBN_KILLFOCUS);
}

void ComboBox::OnEditNotification(int code) {
    switch (code) {
        case EN_SETFOCUS:
            return OnGotFocus();
        case EN_KILLFOCUS:
            // The notification does not say where the focus went, so the new owner is asked for.
            if (!IsOwn(GetFocus())) OnLostFocus();
            return;
        case EN_UPDATE:
            return NotifyCommand(CBN_EDITUPDATE);
        case EN_CHANGE:
            // Cancelling the open list must not replace the typed text by the row that was selected before.
            selection = selectionBefore = -1;
            // Marks the row that equals the typed text, apart from case. Without such a row, -1
            // removes the highlight.
            if (isDropped) list->Mark(Find(ShownText(), -1));
            return NotifyCommand(CBN_EDITCHANGE);
        case EN_ERRSPACE:
            return NotifyCommand(CBN_ERRSPACE);
        default:
            return;
    }
}

// Items

int ComboBox::Insert(int index, const wchar_t* text) {
    items.insert(items.begin() + index, Item{text});
    // Keeps the selection on the same row: with row 2 selected, an insertion at 2 or above it
    // makes the selection 3.
    if (selection >= index) ++selection;
    return index;
}

int ComboBox::Find(std::wstring_view text, int after) const {
    const int count = static_cast<int>(items.size());
    for (int i = 1; i <= count; ++i) {
        // Begins after row `after`, wraps around and tests `after` itself last. With 4 rows and
        // `after` 2 the order is 3, 0, 1, 2; with -1 it is 0 to 3. Without rows the loop does not
        // run, so there is no division by zero.
        const int row = (std::max(after, -1) + i) % count;
        if (TmsKernel::CompareNoCase(items[static_cast<size_t>(row)].text, text) == 0) return row;
    }
    return CB_ERR;
}

int ComboBox::FindPrefix(std::wstring_view prefix, int start) const {
    return FindByPrefix(
        prefix, start, static_cast<int>(items.size()),
        [this](int row) -> const std::wstring& { return items[static_cast<size_t>(row)].text; });
}

std::wstring ComboBox::ShownText() const {
    if (IsWindow(edit)) {
        std::wstring text(static_cast<size_t>(GetWindowTextLengthW(edit)), L'\0');
        // The size passed includes the terminating null, which lands on the null that the string
        // already keeps behind its text.
        GetWindowTextW(edit, text.data(), static_cast<int>(text.size()) + 1);
        return text;
    }
    return selection >= 0 ? items[static_cast<size_t>(selection)].text : std::wstring();
}

// Changes the selection and the shown text, but sends nothing to the parent; callers notify where
// it is due. `row` must be -1 or a valid index.
void ComboBox::Select(int row) {
    selection = row;
    if (edit) SetEditText(row >= 0 ? items[static_cast<size_t>(row)].text : std::wstring());
    Invalidate();
}

void ComboBox::SetEditText(const std::wstring& text) {
    if (text == ShownText())  // setting the same text would clear the undo history
        SendMessageW(edit, EM_SETMODIFY, FALSE);
    else
        SendMessageW(edit, WM_SETTEXT, 0, reinterpret_cast<LPARAM>(text.c_str()));
}

void ComboBox::SelectByUser(int row) {
    // Choosing the selected row again is silent. The Down key on the last row, for example, is
    // clamped to that row and sends no CBN_SELCHANGE.
    if (row < 0 || row >= static_cast<int>(items.size()) || row == selection) return;
    Select(row);
    SendMessageW(edit, EM_SETSEL, 0, -1);
    isEnding = true;
    NotifyCommand(CBN_SELENDOK);
    isEnding = false;
    NotifyCommand(CBN_SELCHANGE);
}

// Keys and mouse

LRESULT ComboBox::OnKeyDown(UINT message, WPARAM key, LPARAM lParam) {
    if (TogglesList(key) || (hasExtendedUi && !isDropped && key == VK_DOWN)) {
        if (isDropped)
            Choose(list->ChosenRow());
        else
            Drop();
        return 0;
    }
    if (IsDown(VK_MENU)) return Default(message, key, lParam);

    const int last = static_cast<int>(items.size()) - 1;
    const int current = isDropped ? list->Highlight() : selection;
    // Paging in the open list keeps one row of the former page in view: with 8 rows visible it
    // moves by 7. A closed list moves by a single row.
    const int page = isDropped ? std::max(list->RowsPerPage() - 1, 1) : 1;
    int row = current;
    switch (key) {
        case VK_UP:
            row = current - 1;
            break;
        case VK_DOWN:
            row = current + 1;
            break;
        case VK_PRIOR:
            row = current - page;
            break;
        case VK_NEXT:
            row = current + page;
            break;
        case VK_HOME:
            row = 0;
            break;
        case VK_END:
            row = last;
            break;
        case VK_RETURN:
            // Takes the highlighted row even if only the pointer has highlighted it.
            if (isDropped) Choose(current);
            return 0;
        case VK_ESCAPE:
            Cancel();
            return 0;
        default:
            return Default(message, key, lParam);
    }
    // Without rows `last` is -1, and `std::clamp` must not get an upper bound below the lower one.
    if (last < 0) return 0;
    // Also covers the case that nothing is current: from -1, Down gives 0, and Up gives -2, which
    // becomes 0.
    row = std::clamp(row, 0, last);
    if (isDropped)
        list->Mark(row);
    else
        SelectByUser(row);
    return 0;
}

void ComboBox::OnChar(wchar_t character) {
    // Searching by typed letters is for combos without an edit; an edit handles its own
    // characters.
    if (edit || !typed.Add(character)) return;
    const int row = FindPrefix(typed.Prefix(), typed.Start(isDropped ? list->Highlight() : selection));
    if (row < 0) return;
    if (isDropped)
        list->Mark(row);
    else
        SelectByUser(row);
}

void ComboBox::OnPress(CPoint point) {
    if (!IsOwn(GetFocus())) {
        SetFocus(edit ? edit : window);
        // Handlers that run during the change of focus may have moved it elsewhere. The list is
        // not opened then.
        if (!IsOwn(GetFocus())) return;
    }
    // In an editable combo only the button opens or closes the list.
    if (edit && !ButtonRect().PtInRect(point)) return;
    if (isDropped) return Cancel();
    Drop();
    // `Drop` may decline, for instance for a row height of 1. The mouse is captured only for a
    // list that is really open.
    if (!isDropped) return;
    isPressed = true;
    SetCapture(window);
}

LRESULT ComboBox::OnWheel(UINT message, WPARAM wParam, LPARAM lParam) {
    if (isDropped) return SendMessageW(listWindow, message, wParam, lParam);
    // Without the focus the wheel does not change the selection, so scrolling past a combo cannot
    // alter it by accident.
    if (!HasFocus()) return Default(message, wParam, lParam);
    const int steps = CountWheelSteps(wParam, 1);
    // A positive count moves towards the first row. With nothing selected, a count of -1 gives -1
    // + 1 = 0. The clamp stops the movement at both ends.
    if (steps && !items.empty())
        SelectByUser(std::clamp(selection - steps, 0, static_cast<int>(items.size()) - 1));
    return 0;
}

// The list

void ComboBox::Drop() {
    if (isDropped || !IsEnabled()) return;
    // A subclass that shows a list of its own sets the row height to 1, to keep the native list closed.
    if (rowHeight == 1) return;
    NotifyCommand(CBN_DROPDOWN);  // a handler may still fill the list
    // The handler may also have opened the list itself or destroyed the combo.
    if (isDropped || !IsWindow(window)) return;
    MakeList();
    isDropped = true;
    // A click elsewhere closes the list and still reaches the window that was clicked.
    watch.Start([this](HWND pressed) { return IsOwn(pressed); }, [this] { Cancel(); }, window,
                [this] { CloseWithMarkedRow(); });
    // Read after CBN_DROPDOWN, whose handler may have changed the selection. `Cancel` returns to
    // this row.
    selectionBefore = selection;
    const std::wstring text = ShownText();
    // If text is typed but no row is selected, a row that begins with the text is highlighted.
    // `Show` leaves it unmarked, so merely closing the list does not choose it.
    list->Show(DropRect(), selection >= 0 || text.empty() ? selection : FindPrefix(text, 0));
    Invalidate();
}

void ComboBox::Choose(int row) {
    if (!isDropped || isEnding) return;
    // A row of -1 is the usual way to say that nothing was chosen.
    if (row < 0 || row >= static_cast<int>(items.size())) return Cancel();
    Select(row);
    SendMessageW(edit, EM_SETSEL, 0, -1);
    isEnding = true;
    NotifyCommand(CBN_SELENDOK);
    CloseUp();
    isEnding = false;
    // Sent last, with the list closed and `isEnding` reset, so that a list opened again by the
    // handler can end normally. It is sent even if the chosen row was selected before.
    NotifyCommand(CBN_SELCHANGE);
}

void ComboBox::Cancel() {
    if (!isDropped || isEnding) return;
    // After typing, both values are -1 and the text stays. If rows were removed and the former
    // index is now beyond the end, the present selection is kept.
    if (selection != selectionBefore && selectionBefore < static_cast<int>(items.size()))
        Select(selectionBefore);
    isEnding = true;
    NotifyCommand(CBN_SELENDCANCEL);
    CloseUp();
    isEnding = false;
}

// Chooses the marked row, but keeps the typed text if the two differ at most in upper and lower case.
void ComboBox::CloseWithMarkedRow() {
    const int row = list->ChosenRow();
    // If "paris" is typed and the row "Paris" is marked, `Find` returns that row. -1 then makes
    // `Choose` cancel, and the edit keeps "paris".
    const bool isTyped = edit && row == Find(ShownText(), -1);
    Choose(isTyped ? -1 : row);
}

void ComboBox::CloseUp() {
    if (!isDropped) return;
    // Cleared before anything that can send messages, so a nested call returns at once and
    // CBN_CLOSEUP is sent once for each opening.
    isDropped = false;
    watch.Stop();
    if (isPressed) ReleaseCapture();
    if (IsWindow(listWindow)) list->Hide();  // a frame that closes destroys the list before the combo
    Invalidate();
    NotifyCommand(CBN_CLOSEUP);
}

void ComboBox::RememberHighlightedRow() {
    highlightedRow = list->Highlight();
    highlightedText = highlightedRow >= 0 ? items[static_cast<size_t>(highlightedRow)].text : std::wstring();
}

void ComboBox::ShowNewRows() {
    // Starting after the row before the old one tests the old index first. If several rows have
    // the same text, the highlight therefore stays where it was whenever that row still matches.
    const int row = highlightedText.empty() ? CB_ERR : Find(highlightedText, highlightedRow - 1);
    list->Place(DropRect(), row >= 0 ? row : list->Highlight());
    selectionBefore = selection;  // the old index may now belong to another row
}

// The list is below the combo. If there is too little room below and more above, it is above the combo.
CRect ComboBox::DropRect() const {
    CRect face;
    GetWindowRect(window, &face);
    MONITORINFO monitor;
    GetMonitorInfoW(MonitorFromWindow(window, MONITOR_DEFAULTTONEAREST), &monitor);
    const CRect work = monitor.rcWork;

    constexpr int border = 1;  // of the list's window
    // An empty list is still one row high.
    const int rows = std::max(static_cast<int>(items.size()), 1);
    const int row = RowHeight();
    int height = rows * row;
    if (maxDropHeight > 0) height = std::min(height, maxDropHeight);
    const int below = work.bottom - face.bottom - 2 * border, above = face.top - work.top - 2 * border;
    // The list may open below without fitting completely. 20 rows of 18 pixels need 360, but with
    // a `minRoomBelow` of at most 90, 90 is enough. With 100 free below it opens there, is cut to
    // 100 and then rounded to 5 whole rows, 90. With 60 below and 400 above it goes up with its
    // full 360.
    const int enough = std::min(height, std::max(minRoomBelow, 5 * row));
    const bool goesUp = below < enough && above > below;
    // Keeps at least one row, even if neither side has room for it.
    height = std::min(height, std::max(goesUp ? above : below, row));
    if (!HasStyle(CBS_NOINTEGRALHEIGHT)) height = std::max(height / row, 1) * row;

    // Rows that do not fit bring a scroll bar, and its width is added so that it does not take
    // room from the longest text.
    const int bar = rows * row > height ? GetSystemMetrics(SM_CXVSCROLL) : 0;
    int width = face.Width();
    for (const Item& item : items)
        width = std::max(width, TextWidth(Font(), item.text) + RowPadding(window) * 2 + 2 * border + bar);
    width = std::min(width, work.Width());

    // Moves a wide list to the left rather than over the edge of the screen: in a work area from 0
    // to 1920, a combo at 1800 with a list 200 wide puts it at 1720.
    const int left = std::clamp(face.left, work.left, std::max<int>(work.right - width, work.left));
    height += 2 * border;
    const int top = goesUp ? face.top - height : face.bottom;
    return {left, top, left + width, top + height};
}

// Until CB_SETITEMHEIGHT sets a height, it follows the font.
int ComboBox::RowHeight() const { return rowHeight ? rowHeight : LineHeight(Font()) + Scaled(4); }

// Layout and painting

CRect ComboBox::ButtonRect() const { return ComboButtonRect(window, ClientRect()); }

CRect ComboBox::ItemRect() const {
    CRect rect = ClientRect();
    rect.right = ButtonRect().left;
    // Leaves room for the border and the focus ring, and a margin before the text.
    rect.DeflateRect(Scaled(6), Scaled(2), Scaled(2), Scaled(2));
    return rect;
}

void ComboBox::PlaceEdit() {
    if (!edit) return;
    const CRect rect = ItemRect();
    // In a very small combo the margins exceed the client area, and the size would become
    // negative.
    SetWindowPos(edit, nullptr, rect.left, rect.top, std::max(rect.Width(), 0), std::max(rect.Height(), 0),
                 SWP_NOZORDER | SWP_NOACTIVATE);
}

LRESULT ComboBox::FillInfo(COMBOBOXINFO* info) const {
    if (!info) return FALSE;
    *info = {.rcItem = ItemRect(),
             .rcButton = ButtonRect(),
             .stateButton = isDropped ? STATE_SYSTEM_PRESSED : 0,
             .hwndCombo = window,
             .hwndItem = edit ? edit : window,
             .hwndList = listWindow};
    return TRUE;
}

void ComboBox::Paint(HDC dc) {
    const LookState state{
        .hot = isHot, .dropped = isDropped, .focused = HasFocus(), .disabled = !IsEnabled()};
    PaintCombo(window, dc, ClientRect(), state);
    // The edit draws its own text and cue.
    if (edit) return;
    if (selection < 0) {
        if (!cue.empty()) PaintCue(window, dc, ItemRect(), cue);
        return;
    }
    PaintText(dc, ItemRect(), items[static_cast<size_t>(selection)].text, Font(), FaceTextColor(state));
}

// ComboList

LRESULT ComboList::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
    const CPoint point(lParam);
    switch (message) {
        case WM_NCCREATE:
            *static_cast<ComboList**>(reinterpret_cast<CREATESTRUCT*>(lParam)->lpCreateParams) = this;
            return TRUE;
        // A click on a row leaves the activation, and with it the focus, where it was.
        case WM_MOUSEACTIVATE:
            return MA_NOACTIVATE;
        case WM_MOUSEMOVE: {
            CPoint screen = point;
            ClientToScreen(window, &screen);
            OnPointer(screen);
            return 0;
        }
        case WM_LBUTTONDOWN: {
            const int row = RowAt(point);
            // Stores the line on the screen, not the row, so the release can be compared with it
            // even if the rows have changed since.
            pressedLine = row < 0 ? -1 : row - top;
            // Does not scroll, so that the pressed row stays under the pointer.
            if (row >= 0) isMarked = false, SetHighlight(row, false);
            return 0;
        }
        case WM_LBUTTONUP: {
            // A release on the pressed line chooses the highlighted row, and one on another line
            // chooses the row there. Outside the rows nothing is chosen and the list stays open.
            const int row = RowAt(point), line = std::exchange(pressedLine, -1);
            // If the program has changed the rows since the press, the pressed row is still highlighted.
            const int chosen = row >= 0 && row - top == line ? highlight : row;
            if (chosen >= 0) combo->Choose(chosen);
            return 0;
        }
        case WM_VSCROLL:
            OnVScroll(LOWORD(wParam));
            return 0;
        case WM_MOUSEWHEEL:
            Scroll(-CountWheelSteps(wParam, LinesPerNotch()));
            return 0;
        default:
            return NativeControl::Handle(message, wParam, lParam);
    }
}

void ComboList::Show(const CRect& rect, int row) {
    highlight = row;
    isMarked = false;
    top = 0;
    POINT pointer;
    // A window that appears under a resting pointer gets a mouse move. Knowing the position lets
    // `OnPointer` ignore it, so that it does not take the highlight from the selected row.
    lastPoint = GetCursorPos(&pointer) ? CPoint(pointer) : CPoint(-1, -1);
    Place(rect, row);
    SetWindowPos(window, HWND_TOPMOST, 0, 0, 0, 0, SWP_NOACTIVATE | SWP_NOMOVE | SWP_NOSIZE | SWP_SHOWWINDOW);
}

void ComboList::Place(const CRect& rect, int row) {
    // The size must be set first, because the highlight and the scroll position depend on
    // `RowsPerPage`.
    SetWindowPos(window, HWND_TOPMOST, rect.left, rect.top, rect.Width(), rect.Height(), SWP_NOACTIVATE);
    SetHighlight(row);
    Scroll(0);  // corrects `top` if there are fewer rows than before
    UpdateScrollBar();
    Invalidate();
}

void ComboList::Hide() { ShowWindow(window, SW_HIDE); }

int ComboList::RowsPerPage() const { return std::max(ClientRect().Height() / combo->RowHeight(), 1); }

int ComboList::RowAt(CPoint point) const {
    const CRect rect = ClientRect();
    if (!rect.PtInRect(point)) return -1;
    // With `top` 4 and rows 18 pixels high, a point 40 pixels down is in row 4 + 40 / 18 = 6. The
    // space below the last row gives -1.
    const int row = top + (point.y - rect.top) / combo->RowHeight();
    return row < static_cast<int>(combo->Items().size()) ? row : -1;
}

void ComboList::OnPointer(CPoint screenPoint) {
    if (screenPoint == lastPoint) return;
    lastPoint = screenPoint;
    CPoint point = screenPoint;
    ScreenToClient(window, &point);
    const int row = RowAt(point);
    if (IsDown(VK_LBUTTON) && row >= 0 && row - top == pressedLine) return;  // a slight move during a click
    // The pointer has left the pressed line, so the release will take the row that is under it
    // then.
    pressedLine = -1;
    if (row < 0 || row == highlight) return;
    // A highlight set by the pointer is not a choice: a click elsewhere then cancels instead of
    // selecting the row.
    isMarked = false;
    SetHighlight(row, false);
}

int ComboList::ChosenRow() const { return isMarked || IsClosedByReturn() ? highlight : -1; }

void ComboList::SetHighlight(int row, bool scroll) {
    const int former = highlight, formerTop = top;
    highlight = row;
    if (scroll && row >= 0) {
        const int last = std::max(static_cast<int>(combo->Items().size()) - RowsPerPage(), 0);
        // The inner clamp scrolls just far enough to show the row. With 8 rows a page and `top` 0,
        // row 10 gives 3; going back to row 2 then gives 2. The outer clamp avoids empty lines
        // after the last row.
        top = std::clamp(std::clamp(top, row - RowsPerPage() + 1, row), 0, last);
    }
    if (top != formerTop) UpdateScrollBar();
    if (former != highlight || top != formerTop) Invalidate();
}

void ComboList::Scroll(int rows) {
    const int former = top;
    top = std::clamp(top + rows, 0, std::max(static_cast<int>(combo->Items().size()) - RowsPerPage(), 0));
    if (top == former) return;
    UpdateScrollBar();
    Invalidate();
}

void ComboList::UpdateScrollBar() {
    // The maximum is the last row's index, and the page size shortens the way of the thumb. 20
    // rows with 8 a page give a maximum of 19 and a last position of 19 - 8 + 1 = 12, the same
    // limit that `Scroll` uses.
    const SCROLLINFO info{.fMask = SIF_RANGE | SIF_PAGE | SIF_POS,
                          .nMax = static_cast<int>(combo->Items().size()) - 1,
                          .nPage = static_cast<UINT>(RowsPerPage()),
                          .nPos = top};
    SetScrollInfo(window, SB_VERT, &info, TRUE);
}

void ComboList::OnVScroll(WORD code) {
    SCROLLINFO info{.fMask = SIF_ALL};
    // Reads the thumb position from the scroll bar because the message itself carries only 16 bits
    // of it.
    GetScrollInfo(window, SB_VERT, &info);
    switch (code) {
        case SB_LINEUP:
            return Scroll(-1);
        case SB_LINEDOWN:
            return Scroll(1);
        case SB_PAGEUP:
            return Scroll(-RowsPerPage());
        case SB_PAGEDOWN:
            return Scroll(RowsPerPage());
        case SB_THUMBTRACK:
        case SB_THUMBPOSITION:
            // `Scroll` takes a distance, so the difference leads exactly to the thumb's row. The
            // highlight stays on its row and may scroll out of view.
            return Scroll(info.nTrackPos - top);
        default:
            return;
    }
}

void ComboList::Paint(HDC dc) {
    const CRect rect = ClientRect();
    Fill(dc, rect, FieldColor());
    const std::vector<ComboBox::Item>& items = combo->Items();
    const int height = combo->RowHeight();
    CRect row(rect.left, rect.top, rect.right, rect.top + height);
    // Starts at the first visible row and includes one that is cut off at the bottom.
    for (size_t i = static_cast<size_t>(top); i < items.size() && row.top < rect.bottom; ++i) {
        PaintRow(window, dc, row, items[i].text, combo->RowFont(), static_cast<int>(i) == highlight);
        row.OffsetRect(0, height);
    }
}

}  // namespace TmsControls

BOOL GetComboBoxInfo(HWND combo, COMBOBOXINFO* info) {
    // The caller must have `cbSize` set, which the default initializer of the struct does. Asking
    // by message also lets a subclass give its own answer.
    return info && info->cbSize == sizeof(COMBOBOXINFO) &&
           SendMessageW(combo, CB_GETCOMBOBOXINFO, 0, reinterpret_cast<LPARAM>(info)) != 0;
}
