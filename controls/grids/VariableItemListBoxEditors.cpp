// Editing an item in a pop-up dialog, and the row for adding items.
#include "controls/grids/VariableItemListBox.h"
#include "core/IFrameWrkMgr.h"
#include "frames/IUserInterfaceMgr.h"
#include "items/SelectedRows.h"
#include "platform/glazier/services.h"

IUserInterfaceMgr* WVariableItemListBox::GetUIMgr() const {
    return InterfaceOf<IUserInterfaceMgr>(GetFrameWorkMgr());
}

LRESULT WVariableItemListBox::BeginEdit(WPARAM wanted, LPARAM) {
    const int index = static_cast<int>(wanted);
    if (!IsItem(index) || !editor->IsValid()) return 0;
    const Alive alive(this);
    if (index != marks.current) SetCurrentItem(index);
    if (alive && !IsSelected(marks.current)) SelectItem({}, marks.current);
    if (!alive || !DeselectHiddenRows() || !WritePending()) return 0;
    editor.Update(false);  // the source may have another editor for each item
    // Writing the selection may have made the source remove the item.
    if (!alive || !IsItem(marks.current)) return 0;

    const Str name = editor->Attribute(L"@editor").GetString();
    IUserInterfaceMgr* const uiMgr = GetUIMgr();
    if (name.IsEmpty() || !uiMgr) return 0;
    openEditor = name;
    const Str dialog = uiMgr->ShowPopupDialog(WCmnUI_Guid(name), this, true, true);
    if (!alive || openEditor.IsEmpty()) return 0;
    // If `name` is a control, ShowPopupDialog returns the name of the dialog around it.
    if (!dialog.IsEmpty()) openEditor = dialog;
    isEditing.WriteState(1);
    return 0;
}

// Closes the editor. The list gets the focus back, unless the user has clicked another control.
LRESULT WVariableItemListBox::EndEdit(WPARAM, LPARAM) {
    if (openEditor.IsEmpty()) return 0;
    IUserInterfaceMgr* const uiMgr = GetUIMgr();
    const HWND editorFrame =
        uiMgr ? uiMgr->GetFrameHandle(WCmnUI_Guid(openEditor), GetDataContext()).GetWindow() : nullptr;
    const auto takeFocus = [this, editorFrame] {
        const HWND focus = ::GetFocus(), frame = GetAncestor(focus, GA_ROOT);
        if (focus == frame || frame == editorFrame) SetFocus();
    };
    const Alive alive(this);
    takeFocus();
    if (alive) CloseEditor();
    if (alive) takeFocus();
    if (!alive || !autoHeight) return 0;
    UpdateScrollBar();
    return 0;
}

void WVariableItemListBox::CloseEditor() {
    if (openEditor.IsEmpty()) return;
    const Str name = std::exchange(openEditor, Str());
    const Alive alive(this);
    isEditing.WriteState(0);  // first: otherwise, an update while the editor closes could open it again
    if (IUserInterfaceMgr* const uiMgr = alive ? GetUIMgr() : nullptr)
        uiMgr->CloseDialog(WCmnUI_Guid(name), IUserInterfaceMgr::CloseWithOK, GetDataContext());
}

void WVariableItemListBox::OnIsEditingChanged() {
    if (!HasWindow()) return;
    const bool isOpen = !openEditor.IsEmpty();
    if (isOpen && !isEditing) PostMessage(EndEditMessage);
    if (isOpen || !isEditing) return;
    IsItem(marks.current) ? OnEditCommand() : ResetEditingWithoutRow(isEditing, currentSelection);
}

// The editor's owner

void WVariableItemListBox::PopupRegisterLaunchSiteRectListener(const TmsUtils::Delegate<void()>& listener) {
    launchSiteMoved.Subscribe(listener.GetObject(), listener);
}
void WVariableItemListBox::PopupUnregisterLaunchSiteRectListener(const TmsUtils::Delegate<void()>& listener) {
    launchSiteMoved.Unsubscribe(listener.GetObject());
}

bool WVariableItemListBox::PopupOnNavigateLoop(bool) {
    PostMessage(EndEditMessage);
    return true;
}

bool WVariableItemListBox::PopupDoesKillFocusCommit() {
    return !editor->IsValid() || editor->Attribute(L"@doesKillFocusCommit").GetBool();
}

CRect WVariableItemListBox::PopupGetLaunchSiteRect() {
    CRect rect = GetItemRect(marks.current), client;
    rect.DeflateRect(ScaleX(2), ScaleY(2));
    if (const int missing = ScaleY(10) - rect.Height(); missing > 0) {
        rect.top -= missing / 2;
        rect.bottom += missing - missing / 2;
    }
    GetClientRect(&client);
    rect = rect & client;
    ClientToScreen(&rect);
    return rect;
}

// New items

void WVariableItemListBox::OnAddRowsChanged() {
    if (!HasWindow()) return;
    MeasureAddRowsRow();
    const Alive alive(this);
    Relayout();
    if (alive) InvalidateAutoHeight();
}

void WVariableItemListBox::OnAddRowsLabelColorChanged() {
    ValueOf<unsigned>(addRowsLabelColor, L"addRowsLabelColor");  // called only to log a value of wrong type
    RepaintAddRowsRow();
}

int WVariableItemListBox::OnItemSetCursor() {
    if (isDropTargetActive) return 1;
    if (!IsOverAddRowsRow(mousePoint)) return 0;
    Framework::SetCursor(L"IDC_HAND", m_hWnd);
    return 1;
}
