/*
 * Joins an edit window to the item interface and turns its notifications into virtual calls.
 * OnChildNotify returns the result of the matching function directly, so these notifications skip
 * the base class's OnChildNotify, while other messages go through it.
 */
#include "controls/UIItem_EditBox.h"

#include "items/AbstractItemVisitor.h"

int WCmnUI_UIItem_EditBox::CreateItem(CWnd* parent) {
    window = this;
    return WCmnUI_UIItem_Wnd::CreateItem(parent);
}

void WCmnUI_UIItem_EditBox::DestroyItem() { WCmnUI_UIItem_Wnd::DestroyItem(); }

int WCmnUI_UIItem_EditBox::OnItemSetFocus() {
    const Alive alive(this);
    const int result = WCmnUI_UIItem_Wnd::OnItemSetFocus();
    // Selects the text after the base class has handled the focus. Its handlers may delete the
    // item or destroy the window, so both are tested.
    if (alive && HasWindow()) SelectAll();
    return result;
}

void WCmnUI_UIItem_EditBox::AcceptVisitor(WCmnUI_AbstractItemVisitor& visitor) {
    visitor.VisitEditBox(*this);
}

BOOL WCmnUI_UIItem_EditBox::OnChildNotify(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) {
    if (message == WM_COMMAND) switch (HIWORD(wParam)) {
            case EN_CHANGE:
                return OnChange();
            case EN_ERRSPACE:
                return OnErrSpace();
            case EN_HSCROLL:
                return OnHScroll();
            case EN_KILLFOCUS:
                return OnKillFocus();
            case EN_MAXTEXT:
                return OnMaxText();
            case EN_SETFOCUS:
                return OnSetFocus();
            case EN_UPDATE:
                return OnUpdate();
            case EN_VSCROLL:
                return OnVScroll();
            default:
                break;
        }
    return WTamsoEdit::OnChildNotify(message, wParam, lParam, result);
}
