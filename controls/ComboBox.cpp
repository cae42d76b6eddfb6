#include "controls/ComboBox.h"

#include "core/IFrameWrkMgr.h"
#include "frames/IUserInterfaceMgr.h"
#include "items/AfterUse.h"
#include "items/OwnActions.h"
#include "items/WrittenLater.h"
#include "platform/kernel/shell.h"

using TmsUtils::MakeDelegate;

namespace {

const ElementRegistration<ElementFactory<WCmnUI_ComboBox>> comboBox_factoryfactory(L"comboBox");

int LeadingNumber(const std::wstring& text) {
    return static_cast<int>(std::clamp<long long>(std::wcstoll(text.c_str(), nullptr, 10), INT_MIN, INT_MAX));
}

}  // namespace

WCmnUI_ComboBox::WCmnUI_ComboBox(WCmnUI_GlobalItemProperties& properties)
    : ClassicControl(properties),
      items(MakeDelegate<&WCmnUI_ComboBox::FillList>(this)),
      currentItem(MakeDelegate<&WCmnUI_ComboBox::ShowCurrentItem>(this)),
      editable(MakeDelegate<&WCmnUI_ComboBox::OnEditableChanged>(this)),
      selectionRange(MakeDelegate<&WCmnUI_ComboBox::ShowSelectionRange>(this)),
      onIMEDisabled(MakeDelegate<&WCmnUI_ComboBox::DisableInputMethod>(this)) {}

static const OwnActions comboBox_ownActions{L"@onKillFocus"};

BindingMap WCmnUI_ComboBox::GetBindingMap() {
    using Self = WCmnUI_ComboBox;
    static const BindingMapDestructor map{
        Prop(L"items", &Self::items),
        Prop(L"currentItem", &Self::currentItem),
        Prop(L"editable", &Self::editable),
        Prop(L"sort", &Self::sort),
        Prop(L"selectionRange", &Self::selectionRange, CPoint(-1, 0)),
        Prop(L"characterMask", &Self::characterMask),
        Prop(L"onIMEDisabled", &Self::onIMEDisabled),
        Prop(L"focusStyle", &Self::focusStyle, L"notRead"),
        PassiveEvent<void()>(L"onKillFocus", &Self::onKillFocus),
        Event<void()>(L"onCommit", &Self::onCommit),
    };
    return map;
}

// The window

int WCmnUI_ComboBox::CreateItem(CWnd* parent) {
    OnItemCreated();
    for (ITamsoBinding<int>* const value : {&editable, &sort, &onIMEDisabled}) value->Update(false);
    isWindowEditable = editable != 0;
    const DWORD style = WS_VISIBLE | WS_BORDER | WS_VSCROLL | WS_TABSTOP | (sort ? CBS_SORT : 0) |
                        (editable ? CBS_DROPDOWN | CBS_AUTOHSCROLL : CBS_DROPDOWNLIST);
    if (!CComboBox::Create(style, GetLayoutRect(), parent, GetCommandID())) return 0;
    DisableInputMethod();
    return WCmnUI_UIItem_ComboBox::CreateItem(parent);
}

void WCmnUI_ComboBox::OnEditableChanged() {
    const bool isEditable = editable != 0;
    if (HasWindow() && std::exchange(isWindowEditable, isEditable) != isEditable)
        RecreateWindow(*this, [this] { items.Update(true); });
}

void WCmnUI_ComboBox::DisableInputMethod() {
    if (onIMEDisabled && GetSafeHwnd()) ImmAssociateContextEx(GetSafeHwnd(), nullptr, IACE_CHILDREN);
}

// Showing the items and the text

// ResetContent also clears the text. It is restored if its field has the focus, or if the chosen row is not
// written yet: currentItem.Update does not show the row then.
void WCmnUI_ComboBox::FillList() {
    const TmsStringT<wchar_t> text = GetWindowText();
    const auto range = static_cast<LPARAM>(SendMessage(CB_GETEDITSEL));
    const bool isChosen = GetCurSel() != CB_ERR;
    SetRedraw(FALSE);
    ResetContent();
    DWORD_PTR index = 0;
    for (const WCmnUI_ListItem& item : items.GetValue()) SetItemData(AddString(item.GetString()), index++);
    if (HasFocusInField() || currentItem.IsWritePending()) {
        if (!isChosen || SetCurSel(FindStringExact(-1, text)) == CB_ERR) SetWindowText(text);
        SendMessage(CB_SETEDITSEL, 0, range);
    }
    const Alive alive(this);
    currentItem.Update(true);
    if (alive) SetRedraw();
}

bool WCmnUI_ComboBox::HasFocusInField() const {
    return comboEdit && ::GetFocus() == comboEdit->GetSafeHwnd();
}

// Finds the row of an item of the bound list. The rows may be sorted, and several may have the same text.
int WCmnUI_ComboBox::FindRow(const WCmnUI_ListItem& item) const {
    const long long index = items->GetIndexOf(item);
    for (int row = 0; index >= 0 && row < GetCount(); ++row)
        if (GetItemData(row) == static_cast<DWORD_PTR>(index)) return row;
    return CB_ERR;
}

void WCmnUI_ComboBox::ShowCurrentItem() {
    if (isTyping) return;
    if (ShowAmbiguousBinding()) {
        SetCurSel(-1);
        Invalidate();
        return;
    }
    const TmsStringT<wchar_t>& text = currentItem->GetString();
    const int selected = GetCurSel();
    int row = FindRow(currentItem);
    // The text may be shown already. Then the selection changes only if another row with the same text is the
    // current one. Looking for the text again could turn a typed "red" into "Red".
    const bool isOtherRow = row != CB_ERR && selected != CB_ERR && row != selected;
    if (text.AsView() == GetWindowText() && (HasFocusInField() || selected != CB_ERR) && !isOtherRow) return;
    if (row == CB_ERR) row = FindStringExact(-1, text);
    if (row != CB_ERR || GetCurSel() != CB_ERR) SetCurSel(row);
    if (row == CB_ERR) SetWindowText(text);
}

void WCmnUI_ComboBox::SelectText() { SendMessage(CB_SETEDITSEL, 0, MAKELPARAM(0, 0xFFFF)); }
void WCmnUI_ComboBox::ShowSelectionRange() {
    SendMessage(CB_SETEDITSEL, 0, MAKELPARAM(selectionRange->x, selectionRange->y));
}

// If the value may belong to another object than before, and the user is not typing, the update has two more
// effects:
// - The undo history is cleared.
// - If the text in the focused field changes, all of it is selected, so that the next letter replaces it.
void WCmnUI_ComboBox::UpdateFromBindings(bool force) {
    const bool mayBeOfOtherObject = comboEdit && currentItem.MayBelongToOtherObjects() && !isTyping;
    const std::wstring former = mayBeOfOtherObject ? GetWindowText() : std::wstring();
    const CPoint formerRange = selectionRange;
    if (mayBeOfOtherObject) comboEdit->EmptyUndoBuffer();
    ClassicControl::UpdateFromBindings(force);
    // Selects the whole new text, unless the update has also changed "selectionRange".
    if (mayBeOfOtherObject && HasFocusInField() && GetWindowText() != former &&
        selectionRange.GetValue() == formerRange)
        SelectText();
}
void WCmnUI_ComboBox::UpdateAvailableForShowAmbiguous() {
    if (comboEdit) comboEdit->EmptyUndoBuffer();
    AllowWritingSameValue(currentItem, ShowAmbiguousBinding() != 0);
    currentItem.Update(true);
}

// Input

void WCmnUI_ComboBox::ReadSelection() {
    if (const int row = GetCurSel(); row != CB_ERR) {
        const DWORD_PTR index = GetItemData(row);
        if (index >= items->size()) return;  // the list has changed since the window was filled
        const WCmnUI_ListItem chosen(items->GetAtIndex(static_cast<long long>(index)));
        // An unchanged value must not be assigned: with the update type Timer it would be written again.
        const bool isHeld =
            !ShowAmbiguousBinding() && !currentItem.IsReadPending() && FindRow(currentItem) == row;
        if (!isHeld) currentItem = chosen;
        return;
    }
    if (!editable) return;  // no row is selected, and no text can be typed: currentItem keeps its value
    const std::wstring text = GetWindowText();
    // If the selected objects have different values, an empty text must not overwrite these values.
    if (ShowAmbiguousBinding() && text.empty()) return currentItem.Cancel();
    // A row that the user types in full has the same data as if it had been chosen in the list.
    if (const long long index = items->GetIndexOf(TmsStringT<wchar_t>(text)); index >= 0)
        return void(currentItem = WCmnUI_ListItem(items->GetAtIndex(index)));
    WCmnUI_ListItem typed;
    typed.SetString(text);
    typed.SetItemData(static_cast<unsigned long long>(LeadingNumber(text)));
    currentItem = typed;
}

void WCmnUI_ComboBox::ReadSelectionRange() {
    const auto range = static_cast<DWORD>(SendMessage(CB_GETEDITSEL));
    selectionRange = CPoint(LOWORD(range), HIWORD(range));
}

// Closes the open list. Does not call ClassicControl::Ok, which would first write typed text that the chosen
// row is about to replace.
int WCmnUI_ComboBox::OnSelEndOk() {
    isTakenFromList = WantReturn();
    WCmnUI_UIItem_ComboBox::Ok();
    return 1;
}

// Calls EndEdit only after a choice in the open list, because this choice is final. In a closed combo, keys
// and the wheel may change the selection several times.
int WCmnUI_ComboBox::OnSelChange() {
    const Alive alive(this);
    const bool isTaken = std::exchange(isTakenFromList, false);
    ReadSelection();
    if (alive && editable) ReadSelectionRange();
    if (alive && isTaken) EndEdit();
    if (alive && isTaken && !isChoosingByTab) ReturnFocusAfterUse(*this, Use::Changed);
    return 1;
}

// Does not read the text: each change was read as soon as the user made it. Without a change, reading the
// text could still write a different value to the data source.
int WCmnUI_ComboBox::OnKillFocus() {
    const Alive alive(this);
    EndEdit();
    if (alive) onKillFocus.Fire();
    return 1;
}

// Reads the text back after writing it, because the source may correct it.
int WCmnUI_ComboBox::OnEditChange() {
    const Alive alive(this);
    if (!std::exchange(isTyping, false))
        shownText = ShowAmbiguousBinding() ? TmsStringT<wchar_t>() : currentItem->GetString();
    const bool isUndone = IsWrittenLater(currentItem) && shownText.AsView() == GetWindowText();
    isUndone ? currentItem.Cancel() : ReadSelection();
    if (alive) currentItem.Update(false);
    if (!alive) return 1;
    isTyping = !isUndone && HasFocusInField();
    OnEditCaretMoved();
    return 1;
}

void WCmnUI_ComboBox::EndEdit() {
    const Alive alive(this);
    currentItem.OnLostFocus();
    if (alive && std::exchange(isTyping, false)) ShowCurrentItem();
}

void WCmnUI_ComboBox::Cancel() {
    const Alive alive(this);
    const bool hasFocus = ::GetFocus() == GetSafeHwnd() || HasFocusInField();
    ClassicControl::Cancel();
    if (!alive || !hasFocus) return;
    isTyping = false;
    currentItem.Cancel();
    if (alive) ShowCurrentItem();
    if (alive && HasFocusInField()) SelectText();
}

int WCmnUI_ComboBox::OnEditCaretMoved() {
    if (editable) ReadSelectionRange();
    return 1;
}

int WCmnUI_ComboBox::OnItemKeyDown(unsigned key, unsigned, unsigned) {
    if (key == VK_ESCAPE && WantReturn()) {  // Escape closes the list, not the dialog around it
        Cancel();
        return 1;
    }
    if (key != VK_TAB && key != VK_RETURN) return 0;
    const Alive alive(this);
    const int endsList = key == VK_RETURN && WantReturn();
    isChoosingByTab = key == VK_TAB;
    Ok();
    if (alive) isChoosingByTab = false;
    if (alive) EndEdit();  // first, because the handler of onCommit may show the next object
    // The typed text was not written until now. From here on, undoing it is up to the program, not to the
    // text field.
    if (alive && key == VK_RETURN && comboEdit && IsWrittenLater(currentItem)) comboEdit->EmptyUndoBuffer();
    if (alive) onCommit.Fire();
    return endsList;
}

// The field

WTamsoComboEdit* WCmnUI_ComboBox::ConstructComboEdit() { return new WCmnUI_ComboEdit(*this); }

// Control characters such as Backspace are always allowed.
bool WCmnUI_ComboBox::CanType(wchar_t character) const {
    return !IsText(character) || characterMask->IsEmpty() || characterMask->Find(character) >= 0;
}

const AFX_MSGMAP* WCmnUI_ComboEdit::GetMessageMap() const {
    static const AFX_MSGMAP map(WCmnUI_UIItem_ComboEdit::GetMessageMap(),
                                {On<WM_CHAR, &WCmnUI_ComboEdit::OnChar>()});
    return &map;
}
void WCmnUI_ComboEdit::OnChar(UINT character, UINT, UINT) {
    if (combo.CanType(static_cast<wchar_t>(character))) Default();
}
