/*
 * Runs a native combo box as the frame of a control whose real list is a separate drop-down.
 * Messages go through the mixins, then HandleMessage, then the native class, while notifications
 * sent to the parent come back through OnChildNotify. ApplyCurrentItem brings a value from the
 * binding into the field; typing goes the other way through OnEditChange, and Enter, Tab or loss
 * of focus commits it. Commits, events and focus changes can destroy the control, so the methods
 * hold an Alive and test it before they touch members again.
 */
#include "controls/ComboBoxEx.h"

#include "controls/ComboBoxExDS.h"
#include "controls/UIItem_ComboBox.h"
#include "items/UIItemContainer.h"
#include "items/WrittenLater.h"
#include "platform/comctl/native-control.h"
#include "platform/utils/keyboard.h"
#include "platform/windows/desktop.h"

namespace {

const ElementRegistration<ElementFactory<WCmnUI_ComboBoxEx>> comboBoxEx_factoryfactory(L"comboBoxEx");

}  // namespace

WCmnUI_ComboBoxEx::WCmnUI_ComboBoxEx(WCmnUI_GlobalItemProperties& properties)
    : ClassicControl(properties),
      contentButton(
          &mixinHost, [this] { ToggleDropDown(); }, false, Glazier::Style_ComboContentButton, Str()) {
    mixins.Add(&contentButton);
}

// The window

int WCmnUI_ComboBoxEx::CreateItem(CWnd* parent) {
    OnItemCreated();
    ReadSettings();
    // Remembers which style the window is created with. OnEditableChanged compares against it.
    isWindowEditable = editable != 0;
    const DWORD style = WS_VISIBLE | WS_BORDER | WS_VSCROLL | WS_TABSTOP | CBS_NOINTEGRALHEIGHT |
                        (editable ? CBS_DROPDOWN | CBS_AUTOHSCROLL : CBS_DROPDOWNLIST);
    if (!CComboBox::Create(style, GetLayoutRect(), parent, GetCommandID())) return 0;
    // DestroyWindow has set this if the window is being recreated. Left set, it would make
    // OnGotFocus ignore the new window.
    isClosing = false;
    window = this;
    // In the extended interface the arrow keys do not change the selection of a closed native
    // combo.
    SendMessage(CB_SETEXTENDEDUI, TRUE);
    SendMessage(CB_SETITEMHEIGHT, 0, 1);  // keeps the native list from opening
    return WCmnUI_UIItem_Wnd::CreateItem(parent);
}

BOOL WCmnUI_ComboBoxEx::DestroyWindow() {
    // Set before the window goes, because focus notifications can arrive during destruction and
    // OnGotFocus must ignore them. The field object is deleted only after its native window is
    // gone.
    isClosing = true;
    const Alive alive(this);
    const BOOL result = CComboBox::DestroyWindow();
    if (alive) DeleteEdit();
    return result;
}

void WCmnUI_ComboBoxEx::DestroyItem() {
    const Alive alive(this);
    CloseDropDown();
    // A commit that is still waiting is carried out now, before the base class takes the item
    // down. The member is cleared first, so that a nested call does not commit again.
    if (alive && std::exchange(commitTask, nullptr)) CommitAndNotify();
    if (alive) WCmnUI_UIItem_Wnd::DestroyItem();
}
// The pointer is cleared before the delete, so the destructor can call this again after
// DestroyWindow and then deletes null, which does nothing.
void WCmnUI_ComboBoxEx::DeleteEdit() { delete std::exchange(comboEdit, nullptr); }

WTamsoComboEdit* WCmnUI_ComboBoxEx::ConstructComboEdit() {
    return editable ? new WCmnUI_ComboExEdit(*this) : WTamsoComboBox::ConstructComboEdit();
}

void WCmnUI_ComboBoxEx::OnEditableChanged() {
    const bool isEditable = editable != 0;
    // Without a window nothing is recorded, as CreateItem will read the setting itself. With one,
    // the stored style is replaced and compared in one step: if it was false and "editable"
    // becomes 1, the window is recreated, because a native combo cannot change this style later.
    if (!HasWindow() || std::exchange(isWindowEditable, isEditable) == isEditable) return;
    RecreateWindow(*this, [this] {
        // The new window starts without text, cue or length limit. The updates are forced because
        // the bound values themselves have not changed.
        items.Update(true);
        currentItem.Update(true);
        cueText.Update(true);
        maxNumChars.Update(true);
    });
}

// Showing the current item

void WCmnUI_ComboBoxEx::ApplyCurrentItem() {
    if (!GetSafeHwnd()) return;
    InvalidateRect(contentRect, FALSE);
    if (ShowAmbiguousBinding()) {
        // No row selected also means no text, so differing values show as an empty field.
        SetCurSel(-1);
        return Invalidate();
    }
    const Str text = GetItemNodeText(currentItem);
    // Read even if the text stays the same, since two items with equal texts can differ in this
    // attribute.
    discardsOnEdit = currentItem->Attribute(L"@discardOnEdit").GetBool();
    // Text that the user is typing is never overwritten here. Otherwise the single row is
    // exchanged: with "10" in row 0 and a new item "12", row 0 is deleted, and "12" is inserted
    // there and selected.
    if (!isTyping && GetEditText() != text) {
        if (GetCount() > 0) DeleteString(0);
        InsertString(0, text);
        SetItemData(0, 0);
        SetCurSel(0);
        if (::IsChild(m_hWnd, ::GetFocus())) SelectEditText(0);  // the next letter replaces the chosen text
        Invalidate();
    }
    HideAfterChoice();
}

void WCmnUI_ComboBoxEx::ApplyCueText() {
    if (GetSafeHwnd()) SendMessage(CB_SETCUEBANNER, 0, reinterpret_cast<LPARAM>(cueText->c_str()));
}
void WCmnUI_ComboBoxEx::ApplyMaxNumChars() {
    if (GetSafeHwnd()) SendMessage(CB_LIMITTEXT, static_cast<WPARAM>(maxNumChars.GetValue()));
}
// A completion that is set while the user types becomes part of the typing, so that one undo takes back both.
void WCmnUI_ComboBoxEx::SetEditText(const Str& text) {
    if (!isHandlingEditChange) return SetWindowText(text);
    comboEdit->SendMessage(TmsControls::WM_CORRECTTYPING, 0, reinterpret_cast<LPARAM>(text.c_str()));
}
void WCmnUI_ComboBoxEx::SelectEditText(int first) {
    // The low word is the start and the high word the end, where 0xFFFF means the end of the text.
    // With first = 3, "Monday" gets "day" selected, which suits a completion after "Mon"; 0
    // selects everything.
    SendMessage(CB_SETEDITSEL, 0, MAKELPARAM(first, 0xFFFF));
}

void WCmnUI_ComboBoxEx::OnPaint() {
    CPaintDC dc(this);
    CRect client;
    GetClientRect(&client);
    const Glazier::IMetrics& metrics = GetLayoutMetrics();
    const Framework::DCXCDC target(&dc);
    unsigned state = Glazier::State_Normal;
    if (!IsItemEnabled()) state |= Glazier::State_Disabled;
    if (IsDropDownOpen()) state |= Glazier::State_Dropped;
    if (contentButton.ThingIsHot()) state |= Glazier::State_Hot;
    // Only focus on the combo window itself counts. While the caret is in the text field, a child
    // window, this state is not set.
    if (::GetFocus() == m_hWnd) state |= Glazier::State_Focused;
    COLORREF ground = Glazier::SchemeColorAt(Glazier::Color_Base).ToColorRef();
    if (_ICmnUI_UIItemContainer* const container = GetItemContainer()) container->GetBackgroundColor(ground);
    dc.FillSolidRect(client, ground);  // visible outside the rounded corners
    WGlazier(metrics).DrawComboBox(target, client, Glazier::Schemes().Style(Glazier::Style_ComboFace), state);
    if (!HasPicture()) return;

    // Leaves room for the border, the drop-down button and a margin. With a width of 100, a button
    // of 17 and unscaled metrics, the picture area runs from 1 + 3 = 4 to 100 - 17 - 3 = 80.
    const int unit = metrics.ScaleH(1);
    client.right -= Glazier::EditControlProps::GetStandardButtonWidth(metrics);
    client.DeflateRect(unit, unit, 0, unit);
    client.DeflateRect(metrics.ScaleH(3), metrics.ScaleV(3));
    DrawCurrentIcon(target, client, metrics);
}

// Layout

Framework::LayoutProperties WCmnUI_ComboBoxEx::CalculateLayoutProperties(CMNUI_DOCK_POSITION dock) {
    Framework::LayoutProperties properties = ClassicControl::CalculateLayoutProperties(dock);
    FitLayout(properties, GetPadding(), leftLabelSize.cx + rightLabelSize.cx, GetLayoutMetrics());
    return properties;
}

void WCmnUI_ComboBoxEx::UpdateWindowSize(CRect rect, Framework::IWindowMover& mover) {
    if (IsStretchy()) SetContentRect(CRect(CPoint(), rect.Size()));  // WM_WINDOWPOSCHANGING uses this size
    ClassicControl::UpdateWindowSize(rect, mover);
    // With its own face but a fixed size, the combo takes the rectangle from the client area,
    // which is known only after the move.
    if (IsStretchy() || !HasOwnFace()) return;
    CRect client;
    GetClientRect(&client);
    SetContentRect(client);
}
void WCmnUI_ComboBoxEx::SetContentRect(const CRect& rect) {
    // An empty rectangle has a meaning: the content button covers nothing, and HandleMessage
    // passes mouse presses to OnPressed instead.
    contentRect = rect;
    contentButton.ButtonSetRect(rect, 1, 1);
}

// Messages

LRESULT WCmnUI_ComboBoxEx::WindowProc(UINT message, WPARAM wParam, LPARAM lParam) {
    return mixins.WindowProc(message, wParam, lParam, [&] { return HandleMessage(message, wParam, lParam); });
}

LRESULT WCmnUI_ComboBoxEx::HandleMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
        case WM_PAINT:
            if (!HasOwnFace()) break;
            OnPaint();
            return 0;
        case WM_WINDOWPOSCHANGING:
            // A native combo chooses its own height, so a stretchy one has its size forced here.
            // With a content rectangle of 200 by 40, any proposed size becomes 200 by 40. The
            // changed structure then goes on to the native class.
            if (auto& place = *reinterpret_cast<WINDOWPOS*>(lParam);
                !(place.flags & SWP_NOSIZE) && IsStretchy() && !contentRect.IsRectEmpty()) {
                place.cx = contentRect.Width();
                place.cy = contentRect.Height();
            }
            break;
        case CB_GETDROPPEDSTATE:
            // The native class would report its own list, which stays closed. It answers only
            // while there is no UI manager.
            if (!GetUIMgr()) break;
            return IsDropDownOpen();
        case WM_SYSKEYDOWN:  // received directly, or forwarded by the text field of an editable combo
            if (!TogglesList(wParam)) break;
            ToggleDropDown();
            return 0;
        // The second press of a double click closes the list that the first one has opened. Otherwise the
        // list would stay open without the focus.
        case WM_LBUTTONDBLCLK:
        case WM_LBUTTONDOWN:
            // The press is used up in either case, so the native combo never reacts to it.
            if (contentRect.IsRectEmpty()) OnPressed(CPoint(lParam));
            return 0;
        default:
            break;
    }
    return WTamsoComboBox::WindowProc(message, wParam, lParam);
}

void WCmnUI_ComboBoxEx::OnPressed(CPoint point) {
    COMBOBOXINFO info;
    // In an editable combo, a press beside the button does not toggle the list. If the button's
    // place cannot be found out, the press counts as one on the button.
    if (editable && ::GetComboBoxInfo(m_hWnd, &info) && !PtInRect(&info.rcButton, point)) return;
    const Alive alive(this);
    if (editable && !::IsChild(m_hWnd, ::GetFocus())) SetFocus();
    if (alive) ToggleDropDown();
}

BOOL WCmnUI_ComboBoxEx::OnChildNotify(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) {
    if (message != WM_COMMAND) return CComboBox::OnChildNotify(message, wParam, lParam, result);
    switch (HIWORD(wParam)) {
        case CBN_SETFOCUS:
            OnGotFocus();
            break;
        case CBN_KILLFOCUS:
            OnFocusLost();
            break;
        case CBN_EDITCHANGE:
            OnEditChange();
            break;
        default:
            break;
    }
    return TRUE;
}

void WCmnUI_ComboBoxEx::OnGotFocus() {
    const HWND focus = ::GetFocus();
    const bool isOwn = focus == m_hWnd || ::IsChild(m_hWnd, focus);
    // This function is also called when a list has opened: OnListOpened posts WM_SETFOCUS, so that the combo
    // looks focused. If the list has the focus, the combo must not become the focused item of its container.
    if (isClosing || !isOwn) return;
    if (_ICmnUI_UIItemContainer* const container = GetItemContainer())
        container->SetFocusItem(this, NavigateBy_NativeFocus);
}

void WCmnUI_ComboBoxEx::OnFocusLost() {
    const Alive alive(this);
    // If the focus went to the list, the typing is set aside and not committed. The event fires in
    // both cases, after any commit.
    if (!SetTypingAsideForList()) CommitAndNotify();
    if (alive) onKillFocus.Fire();
}
void WCmnUI_ComboBoxEx::CommitAndNotify() {
    const Alive alive(this);
    CommitCurrentItem();
    // Tab and Enter have already fired onCommit and set isCommitted. The following loss of focus
    // uses up the flag without a second event, and the one after that fires again.
    if (alive && !enterToCommit && !std::exchange(isCommitted, false)) onCommit.Fire();
}
bool WCmnUI_ComboBoxEx::EndTyping(bool accepts) {
    const Alive alive(this);
    if (accepts) SetTypingAsideForList();
    return static_cast<bool>(alive);
}

void WCmnUI_ComboBoxEx::OnEditChange() {
    // CompleteText can change the text through SetEditText, which would notify again. The flag
    // stops that second round.
    if (!editable || isHandlingEditChange) return;
    if (GetCount() > 0) DeleteString(0);  // otherwise a key or the wheel could restore the former text
    BeginTyping();
    const Str text = GetEditText();
    isHandlingEditChange = true;
    CompleteText(text, isDeleting);
    isHandlingEditChange = false;
    const Alive alive(this);
    CommitEditText();
    // Cleared last, because an ApplyCurrentItem during the commit would set it from the item
    // again. From now on letters are added to the typed text.
    if (alive) discardsOnEdit = false;
}

// Keys

int WCmnUI_ComboBoxEx::OnItemKeyDown(unsigned key, unsigned, unsigned) {
    const Alive alive(this);
    isDeleting = key == VK_BACK || key == VK_DELETE;
    if (TogglesList(key)) return ToggleDropDown(), 1;
    switch (key) {
        case VK_TAB:
            Ok();
            // Set before the event, since a handler may move the focus and so reach
            // CommitAndNotify.
            if (alive) isCommitted = true;
            if (alive) onCommit.Fire();
            return 0;
        case VK_RETURN:
            if (enterToCommit)
                Ok();
            else
                CommitCurrentItem();
            // The typed text was not written until now. From here on, undoing it is up to the program, not to
            // the text field.
            if (alive && IsWrittenLater(currentItem)) ClearUndoHistory();
            if (alive) isCommitted = true;
            if (alive) onCommit.Fire();
            return 0;
        case VK_ESCAPE: {
            const bool endsList = IsDropDownOpen();  // Escape closes the list, not the dialog around it
            const bool isUndone = UndoTyping();
            if (alive) onCancelEdit.Fire();
            // One Escape takes back one thing: if typing was undone, the list is left for the next
            // Escape.
            if (isUndone) return 1;
            if (alive) dropped.WriteState(0);
            if (alive && endsList) CloseDropDown();
            return endsList;
        }
        case VK_SPACE:
            if (editable) return 0;
            ToggleDropDown();
            return 1;
        case VK_DOWN:
            EnterDropDown();
            return 1;
        default:
            return ForwardKeyToList(key);
    }
}

void WCmnUI_ComboBoxEx::Ok() {
    const Alive alive(this);
    CommitCurrentItem();
    if (alive && ::IsChild(m_hWnd, ::GetFocus())) SelectEditText(0);
    if (alive) CloseDropDown();
}

void WCmnUI_ComboBoxEx::Cancel() {
    const Alive alive(this);
    // Unlike Escape, this closes the list even if typing was undone, and it fires no onCancelEdit.
    UndoTyping();
    if (alive) CloseDropDown();
}

// The drop-down

TmsStringT<wchar_t> WCmnUI_ComboBoxEx::GetDropDownSource() const {
    return ComboBoxExDS::GetRegisteredDataSourceName();
}
Framework::PEHandle WCmnUI_ComboBoxEx::PopupGetOwnerWindow() { return Framework::PEHandle(GetSafeHwnd()); }

void WCmnUI_ComboBoxEx::TakeFocus() {
    if (GetSafeHwnd()) SetFocus();
}

// The field

const AFX_MSGMAP* WCmnUI_ComboExEdit::GetMessageMap() const {
    static const AFX_MSGMAP map(WTamsoComboEdit::GetMessageMap(),
                                {
                                    On<WM_CHAR, &WCmnUI_ComboExEdit::OnChar>(),
                                    On<WM_KEYDOWN, &WCmnUI_ComboExEdit::OnKeyDown>(),
                                });
    return &map;
}

bool WCmnUI_ComboExEdit::ClearText() {
    const Alive alive(this);
    // Clearing the selection, unlike setting a new text, can be undone by the field. It also
    // reports a change, so OnEditChange runs and its commit may destroy this object.
    SetSel(0, -1);
    SendMessage(EM_SCROLLCARET);
    SendMessage(WM_CLEAR);
    return static_cast<bool>(alive);
}

void WCmnUI_ComboExEdit::OnChar(UINT character, UINT, UINT) {
    const bool types = character != VK_ESCAPE && character != VK_BACK && !IsControlDown();
    // With "Auto" shown, typing 1 first empties the field, and the default handling then inserts
    // "1".
    if (!combo.DiscardsOnEdit() || !types || ClearText()) Default();
}

void WCmnUI_ComboExEdit::OnKeyDown(UINT key, UINT, UINT) {
    if (!combo.DiscardsOnEdit()) return static_cast<void>(Default());
    const bool control = IsControlDown(), shift = IsDown(VK_SHIFT);
    int first = 0, last = 0;
    GetSel(first, last);
    const bool cuts = first != last && ((control && key == 'X') || (shift && key == VK_DELETE));
    const bool pastes = (control && key == 'V') || (shift && key == VK_INSERT);
    // A key that would remove nothing must not clear the field. In "Auto" with the caret at 4,
    // Delete fails 4 < 4 and leaves the text, while Backspace passes 4 > 0 and clears it.
    const bool deletes =
        (key == VK_DELETE && !shift && first < GetWindowTextLength()) || (key == VK_BACK && last > 0);
    // Copied before ClearText, which replaces the selection by the whole text. With "ut" selected
    // in "Auto", the clipboard gets "ut" and the field becomes empty.
    if (cuts) SendMessage(WM_COPY);
    if (!(cuts || pastes || deletes) || ClearText()) Default();
}
