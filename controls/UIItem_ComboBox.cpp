/*
 * Joins a combo box window to the item interface and turns its notifications into virtual calls. A
 * notification enters at OnChildNotify, CallHook picks the handler by code, and a nonzero result
 * ends the matter there. Ok and Cancel work the other way round: they send the combo a message
 * whose notifications can lead back into them, so a flag stops the second call. Handlers may
 * delete the object, hence the Alive tests before members are touched again.
 */
#include "controls/UIItem_ComboBox.h"

#include "items/AbstractItemVisitor.h"

void RecreateWindow(WCmnUI_UIItem_Wnd& combo, TmsUtils::function_view<void()> showValues) {
    CWnd& window = *combo.GetItemWindow();
    // The focus of an editable combo is in its child field, so children count too. This must be
    // read before DestroyWindow, which takes the focus away.
    const bool hadFocus = ::GetFocus() == window.m_hWnd || ::IsChild(window.m_hWnd, ::GetFocus());
    CWnd* const parent = window.GetParent();
    const bool wasVisible = window.GetStyle() & WS_VISIBLE;
    const int wasEnabled = combo.IsItemEnabled();
    CRect place;
    window.GetWindowRect(&place);
    // GetWindowRect gives screen coordinates, but MoveWindow expects those of the parent's client
    // area.
    parent->ScreenToClient(&place);

    // Destroying the window runs message handlers that may delete the combo. `window` belongs to
    // the same object, so neither may be used once this reference has expired.
    const auto alive = TmsUtils::GetWeak<WCmnUI_UIItem>(&combo);
    window.DestroyWindow();
    if (!alive || !combo.CreateItem(parent)) return;
    combo.EnableItem(wasEnabled);
    window.MoveWindow(&place);
    if (!wasVisible) window.ShowWindow(SW_HIDE);
    showValues();
    if (alive && hadFocus) window.SetFocus();
}

int WCmnUI_UIItem_ComboBox::CreateItem(CWnd* parent) {
    window = this;
    SendMessage(CB_SETEXTENDEDUI, TRUE);  // the Down key opens the list
    return WCmnUI_UIItem_Wnd::CreateItem(parent);
}

// Deletes the edit object last, otherwise it would destroy the text field while the combo still exists.
BOOL WCmnUI_UIItem_ComboBox::DestroyWindow() {
    const Alive alive(this);
    const BOOL result = WAutoSizeCombo::DestroyWindow();
    if (alive) DeleteEdit();
    return result;
}
void WCmnUI_UIItem_ComboBox::DeleteEdit() { delete std::exchange(comboEdit, nullptr); }

void WCmnUI_UIItem_ComboBox::Ok() {
    if (isAccepting) return;
    const Alive alive(this);
    isAccepting = true;
    SendMessage(WM_TAMSOCOMBO_ACCEPT);
    if (alive) isAccepting = false;
}
void WCmnUI_UIItem_ComboBox::Cancel() {
    if (isCancelling) return;
    const Alive alive(this);
    isCancelling = true;
    SendMessage(WM_TAMSOCOMBO_CANCEL);
    if (alive) isCancelling = false;
}

void WCmnUI_UIItem_ComboBox::AcceptVisitor(WCmnUI_AbstractItemVisitor& visitor) {
    visitor.VisitComboBox(*this);
}

// Notifications

BOOL WCmnUI_UIItem_ComboBox::OnChildNotify(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) {
    const Alive alive(this);
    // The cast keeps negative codes comparable: CBN_ERRSPACE is -1, arrives as 65535 in the high
    // word, and becomes -1 again as a short.
    if (message == WM_COMMAND && CallHook(static_cast<short>(HIWORD(wParam)))) return TRUE;
    // If the handler has deleted this object, TRUE ends the processing without a call to the base
    // class.
    return alive ? WAutoSizeCombo::OnChildNotify(message, wParam, lParam, result) : TRUE;
}

int WCmnUI_UIItem_ComboBox::CallHook(int code) {
    switch (code) {
        case CBN_ERRSPACE:
            return OnErrSpace();
        case CBN_SELCHANGE:
            return OnSelChange();
        case CBN_DBLCLK:
            return OnDblClk();
        case CBN_SETFOCUS:
            return OnSetFocus();
        case CBN_KILLFOCUS:
            return OnKillFocus();
        case CBN_EDITCHANGE:
            return OnEditChange();
        case CBN_EDITUPDATE:
            return OnEditUpdate();
        case CBN_DROPDOWN:
            return OnDropDown();
        case CBN_CLOSEUP:
            return OnCloseUp();
        case CBN_SELENDOK:
            return OnSelEndOk();
        case CBN_SELENDCANCEL:
            return OnSelEndCancel();
        default:
            return 0;
    }
}

int WCmnUI_UIItem_ComboBox::OnDropDown() {
    // While this is set, WantReturn claims the Return key for the open list.
    isDropped = true;
    return 0;
}
int WCmnUI_UIItem_ComboBox::OnCloseUp() {
    isDropped = false;
    return 0;
}
// Does not call an override of Cancel, because that would also discard text typed before the list opened.
int WCmnUI_UIItem_ComboBox::OnSelEndCancel() {
    WCmnUI_UIItem_ComboBox::Cancel();
    return 1;
}
int WCmnUI_UIItem_ComboBox::OnSelEndOk() {
    Ok();
    return 1;
}

// The field

WTamsoComboEdit* WCmnUI_UIItem_ComboBox::ConstructComboEdit() { return new WCmnUI_UIItem_ComboEdit; }

const AFX_MSGMAP* WCmnUI_UIItem_ComboEdit::GetMessageMap() const {
    static const AFX_MSGMAP map(WTamsoComboEdit::GetMessageMap(),
                                {
                                    On<WM_LBUTTONUP, &WCmnUI_UIItem_ComboEdit::OnLButtonUp>(),
                                    On<WM_KEYDOWN, &WCmnUI_UIItem_ComboEdit::OnKeyDown>(),
                                });
    return &map;
}

void WCmnUI_UIItem_ComboEdit::OnLButtonUp(UINT, CPoint) {
    const Alive alive(this);
    // The window's own processing comes first, because it moves the caret that is then reported.
    Default();
    if (alive) NotifyCaretMoved();
}
void WCmnUI_UIItem_ComboEdit::OnKeyDown(UINT key, UINT, UINT) {
    const Alive alive(this);
    Default();
    // The range 0x21 to 0x28 holds Page Up, Page Down, End, Home and the four arrows. VK_DELETE,
    // 0x2E, lies outside it.
    if (alive && key >= VK_PRIOR && key <= VK_DOWN) NotifyCaretMoved();
}
void WCmnUI_UIItem_ComboEdit::NotifyCaretMoved() {
    if (auto* combo = dynamic_cast<WCmnUI_UIItem_ComboBox*>(GetParent())) combo->OnEditCaretMoved();
}
