// Editing in place: a pop-up dialog over a cell, which binds to the sources like any other dialog.
#include <algorithm>

#include "controls/ListBox.h"
#include "frames/UserInterfaceMgr.h"
#include "items/SelectedRows.h"
#include "platform/comctl/list-rules.h"
#include "platform/utils/typing.h"
#include "platform/windows/desktop.h"

IUserInterfaceMgr* WListBox::GetUIMgr() const { return InterfaceOf<IUserInterfaceMgr>(GetFrameWorkMgr()); }

void WListBox::OnEditorsChanged() {
    editorNodes = editors->IsValid() ? editors->GetNodes(L"descendant-or-self::editorData") : WXmlNodeList();
}

void WListBox::OnIsEditingChanged() {
    if (!HasWindow()) return;
    const bool isOpen = !editorName.IsEmpty();
    if (isOpen && !isEditing) PostMessage(EndEdit);
    if (isOpen || !isEditing) return;
    isFocusNew = false;
    focusTimer.Stop();
    PostMessage(EditSelectedRow);
}

// Runs after all properties were read, because the source may have added and selected the row just now.
LRESULT WListBox::OnEditSelectedRow(WPARAM, LPARAM) {
    const int row = NextRow(-1, LVNI_SELECTED);
    if (row >= 0) return OnBeginEdit(static_cast<WPARAM>(row), 0);
    ResetEditingWithoutRow(isEditing, currentSelection);
    return 0;
}

// Starting by click

// Without "oneClick", the click that focuses a row must not also open its editor. So clicks open no editor
// until this function runs, a moment after the focus has moved to the row.
void WListBox::OnFocusSettled() {
    focusTimer.Stop();
    isFocusNew = false;
}

void WListBox::OpenEditorOnClick(const NMITEMACTIVATE& click) {
    const Cell cell{click.iItem, click.iSubItem};
    if (isFocusNew || !IsRow(cell.row) || !(RowState(cell.row) & LVIS_FOCUSED) || cell.column < 0 ||
        static_cast<size_t>(cell.column) >= editorNodes.Count())
        return;
    CRect rect;
    RowRect(cell.row, rect, mode->isOwnerDrawn ? LVIR_BOUNDS : LVIR_ICON);
    const CRect hotSpot = GetHotSpot(editorNodes[static_cast<size_t>(cell.column)], rect);
    if (!hotSpot.IsRectEmpty()) {
        if (hotSpot.PtInRect(click.ptAction)) PostBeginEdit(cell);
        return;
    }
    pendingCell = cell;
    editWait.Start();
}

void WListBox::OpenPendingEditor() {
    if (editWait.End()) PostBeginEdit(pendingCell);
}

void WListBox::PostBeginEdit(Cell cell) {
    PostMessage(BeginEdit, static_cast<WPARAM>(cell.row), cell.column);
}

// Opening and closing

// Also expands the group of the cell. Otherwise the user would type a name without seeing it.
void WListBox::ShowCell(Cell cell) {
    const Alive alive(this);
    LVGROUP expanded{.mask = LVGF_STATE, .stateMask = LVGS_COLLAPSED};
    for (size_t i = 0; i < groups.size(); ++i)
        if (std::ranges::binary_search(groups[i].rows, cell.row)) {
            AskList(LVM_SETGROUPINFO, i, reinterpret_cast<LPARAM>(&expanded));
            break;
        }
    if (!alive) return;
    EnsureVisible(cell.row, FALSE);
    CRect client, rect;
    GetClientRect(&client);
    if (columnAttributes.size() < 2 || !CellRect(cell.row, cell.column, LVIR_BOUNDS, rect)) return;
    const int shift = std::min<int>(rect.left, std::max<int>(rect.right - client.right, 0));
    if (shift) AskList(LVM_SCROLL, static_cast<WPARAM>(shift), 0);
}

// The editor covers the cell. An editor with a "position" and a hot spot (see GetHotSpot) opens below the hot
// spot instead.
EditorPlace WListBox::GetEditorPlace() const {
    const auto [row, column] = editedCell;
    if (!IsRow(row) || static_cast<size_t>(column) >= editorNodes.Count()) return {};
    const WXmlNode editor = editorNodes[static_cast<size_t>(column)];
    CRect rect;
    if (!editor.Attribute(L"@position").GetString().IsEmpty()) {
        CellRect(row, column, mode->isOwnerDrawn ? LVIR_BOUNDS : LVIR_ICON, rect);
        return PlaceBelowHotSpot(editor, rect, m_hWnd);
    }
    if (columnAttributes.size() == 1) {
        RowRect(row, rect);
        rect.left += CheckWidth(rect);
    } else {
        CellRect(row, column, LVIR_LABEL, rect);
        // A text field indents its text. To align this text with the text of the cell, the field begins a
        // little further left.
        if (rect.left > 0) rect.left = std::max<int>(rect.left - GetLayoutMetrics().ScaleH(3), 0);
    }
    CRect view, header;
    GetClientRect(&view);
    if (!(GetStyle() & LVS_NOCOLUMNHEADER) &&
        ::GetClientRect(reinterpret_cast<HWND>(AskList(LVM_GETHEADER)), &header))
        view.top = header.bottom;
    rect = TmsControls::EditFieldOver(rect, view, GetLayoutMetrics());
    ClientToScreen(&rect);
    return {rect};
}

LRESULT WListBox::OnBeginEdit(WPARAM rowNumber, LPARAM columnNumber) {
    const Cell cell{static_cast<int>(rowNumber), static_cast<int>(columnNumber)};
    const Alive alive(this);
    if (!WritePending()) return 0;
    editors.Update(false);  // the source may have another editor for each row
    if (!alive || !IsRow(cell.row) || cell.column < 0 ||
        static_cast<size_t>(cell.column) >= columnAttributes.size() ||
        static_cast<size_t>(cell.column) >= editorNodes.Count())
        return 0;
    const WXmlNode editor = editorNodes[static_cast<size_t>(cell.column)];
    constexpr unsigned chosen = LVIS_SELECTED | LVIS_FOCUSED;
    if ((RowState(cell.row) & chosen) != chosen) {
        {
            const UnwrittenChange::ByProgram guard(selectionChange);
            SetRowState(-1, 0, chosen);
            SetRowState(cell.row, chosen, chosen);
        }
        WriteCurrentSelection();
    }
    if (!alive || !DeselectHiddenRows()) return 0;
    // Writing the selection may have changed the rows.
    if (!WritePending() || !IsRow(cell.row)) return 0;
    ShowCell(cell);
    if (!alive) return 0;
    const Str name = editor.Attribute(L"@editor").GetString();
    IUserInterfaceMgr* const uiMgr = GetUIMgr();
    if (name.IsEmpty() || !uiMgr) return 0;

    subItem.WriteAtOnce(cell.column);
    if (!alive) return 0;
    editedCell = cell;
    editedKey = GetRowKey(cell.row);
    editorName = name;
    const Str dialog = uiMgr->ShowPopupDialog(WCmnUI_Guid(name), this, true, true);
    if (!alive || editorName.IsEmpty()) return 0;
    // "editor" may name an item instead of a dialog. In this case, `dialog` is the name of the dialog that
    // was made for the item.
    if (!dialog.IsEmpty()) editorName = dialog;
    isEditing.WriteState(1);
    return 0;
}

// Scrolls the edited cell into view and moves the editor there. Cancels the editor if the cell no longer
// exists.
void WListBox::FollowEditedRow() {
    editedCell.row = FindAgain(editedKey, editedCell.row);
    const auto column = static_cast<size_t>(editedCell.column);
    if (!IsRow(editedCell.row) || column >= editorNodes.Count()) {
        if (WUserInterfaceMgr* const uiMgr = UIMgrOf(GetFrameWorkMgr())) uiMgr->CancelPopupByName(editorName);
        PostMessage(EndEdit);  // ends the editing even if no editor dialog is open
        return;
    }
    const Alive alive(this);
    ShowCell(editedCell);
    if (alive) MoveEditor();
}

void WListBox::MoveEditor() {
    if (!editorName.IsEmpty()) editorMoved.Fire();
}

LRESULT WListBox::OnEndEdit(WPARAM, LPARAM) {
    if (editorName.IsEmpty()) return 0;
    const Str name = std::exchange(editorName, Str());
    const Alive alive(this);
    if (IUserInterfaceMgr* const uiMgr = GetUIMgr()) uiMgr->HideOrDestroyFrame(name, GetDataContext());
    if (alive) isEditing.WriteState(0);
    return 0;
}

void WListBox::OnEditorClosed() {
    editorName = {};
    isEditing.WriteState(0);
}

// The editor's owner

Framework::PEHandle WListBox::PopupGetOwnerWindow() { return Framework::PEHandle(m_hWnd); }

bool WListBox::PopupDoesKillFocusCommit() {
    const auto column = static_cast<size_t>(editedCell.column);
    return editedCell.column < 0 || column >= editorNodes.Count() ||
           editorNodes[column].Attribute(L"@doesKillFocusCommit").GetBool();
}

// Tab in the last control of an editor opens the editor of the next cell. Shift+Tab in the first control
// opens the editor of the previous cell. The typed text is written first: if the source asks the user about
// it, the next editor opens only afterwards.
bool WListBox::PopupOnNavigateLoop(bool forward) {
    const Alive alive(this);
    FinishTyping();
    if (!alive) return true;
    PostMessage(EndEdit);
    const int columns = static_cast<int>(columnAttributes.size());
    Cell next{editedCell.row, editedCell.column + (forward ? 1 : -1)};
    if (next.column >= columns)
        next = {next.row + 1, 0};
    else if (next.column < 0)
        next = {next.row - 1, columns - 1};
    if (IsRow(next.row)) PostBeginEdit(next);
    return true;
}
