// Editors of cells, tooltips of rows, and what is dragged over the list box.

#include <algorithm>

#include "core/DocumentLog.h"
#include "frames/UserInterfaceMgr.h"
#include "items/SelectedRows.h"
#include "platform/comctl/list-rules.h"
#include "platform/elements/IPlatformElement.h"
#include "platform/glazier/services.h"
#include "platform/utils/files.h"
#include "platform/windows/desktop.h"
#include "platform/windows/window.h"
#include "xplatform/lists/ListBox.h"

namespace Framework::UI::Experimental {

using Str = TmsStringT<wchar_t>;

void WListBox::OnEditorsChanged() { editorNodes = editors->GetNodes(L"descendant-or-self::editorData"); }

void WListBox::OnIsEditingChanged() {
    if (!isEditing) return CloseEditor();
    if (!editorDialog.IsEmpty() || !element) return;
    GetSelectedRows().empty() ? ResetEditingWithoutRow(isEditing, currentSelection) : EditSelectedRow();
}

void WListBox::EditSelectedRow() {
    if (!element) return;
    if (const auto rows = GetSelectedRows(); !rows.empty()) OpenEditor(rows.front(), 0);
}

WXmlNode WListBox::GetEditorNode(int column) const {
    return column >= 0 && column < static_cast<int>(editorNodes.Count())
               ? editorNodes[static_cast<size_t>(column)]
               : WXmlNode();
}

void WListBox::OpenEditorOnClick(const TmsItemIndex& index, int column, CPoint point) {
    const WXmlNode node = GetEditorNode(column);
    if (!node.IsValid() || !index.IsValid()) return;
    CRect cell;
    element->GetItemRect(cell, index, column);
    const CRect hotSpot = GetHotSpot(node, cell);
    if (hotSpot.PtInRect(point)) return OpenEditor(index, column);
    if (!hotSpot.IsRectEmpty()) return;
    pendingCell = {IdOf(index), column};
    editWait.Start();
}

void WListBox::OpenPendingEditor() {
    if (editWait.End()) OpenEditor(Find(pendingCell.row), pendingCell.column);
}

// Selects the row that is edited, because the source writes the typed text to the selected row. After the Tab
// key, another row may still be selected.
void WListBox::SelectEditedRow(const TmsItemIndex& index) {
    const std::vector<TmsItemIndex> chosen = GetSelectedRows();
    if (std::ranges::find(chosen, index) != chosen.end()) return;
    element->ClearSelection();
    element->SelectItem(index);
    element->SetCurrentItem(index);
    WriteSelection();
}

// Also expands the groups around the cell. Otherwise the user would type a name without seeing it.
void WListBox::ShowCell(const TmsItemIndex& row, int column) {
    const ListItem* const item = UsesVirtualRows() ? nullptr : model->ItemFromIndex(row);
    for (auto group = item ? item->parent.lock() : nullptr; group && group->index;
         group = group->parent.lock())
        element->ExpandGroup(*group->index);
    if (autoHeight) InvalidateParentLayout();
    element->EnsureVisible(row, column);
}

void WListBox::OpenEditor(const TmsItemIndex& index, int column) {
    if (!element || !index.IsValid()) return;
    const auto alive = TmsUtils::GetWeak<WCmnUI_UIItem>(this);
    const RowId row = IdOf(index);
    if (!WritePending()) return;
    editors.Update(false);  // the source may have another editor for each row
    const TmsItemIndex shown = alive && element ? Find(row) : TmsItemIndex();
    const Str dialog = shown.IsValid() && column < columnCount
                           ? GetEditorNode(column).Attribute(L"@editor").GetString()
                           : Str();
    if (dialog.IsEmpty()) return;
    SelectEditedRow(shown);
    if (!alive || !DeselectHiddenRows()) return;
    // Finds the row again, because the source may have replaced the rows when this row was selected.
    const TmsItemIndex edited = alive && WritePending() && element ? Find(row) : TmsItemIndex();
    if (!edited.IsValid()) return;
    ShowCell(edited, column);
    editedCell = {IdOf(edited), column};

    subItem.WriteAtOnce(column);
    IUserInterfaceMgr* uiMgr = alive && element ? GetUIMgr() : nullptr;
    if (!uiMgr) return;
    const Str name = uiMgr->ShowPopupDialog(dialog, this, true, false);
    if (!alive) return;
    if (name.IsEmpty())
        return LogDocumentFault(Str(L"listBoxEx ") + GetGUID().GetString(),
                                Str(L"there is no dialog \"") + dialog + L"\" to edit this column");
    editorDialog = name;
    isEditing.WriteState(1);
}

// Scrolls to the edited row and moves the editor there. Cancels the editor if the row no longer exists.
void WListBox::FollowEditedRow() {
    if (editorDialog.IsEmpty()) return;
    const TmsItemIndex row = Find(editedCell.row);
    if (!row.IsValid()) {
        if (WUserInterfaceMgr* const uiMgr = UIMgrOf(GetFrameWorkMgr()))
            uiMgr->CancelPopupByName(editorDialog);
        return;
    }
    editedCell.row = IdOf(row);
    ShowCell(row, editedCell.column);
    MoveEditor();
}

void WListBox::MoveEditor() {
    if (!editorDialog.IsEmpty()) editorMoved.Fire();
}

// The editor covers the cell. If the node "editorData" has a "position" and a hot spot, the editor opens
// below the hot spot.
EditorPlace WListBox::GetEditorPlace() const {
    if (!element) return {};
    CRect cell;
    element->GetItemRect(cell, IndexOfNumber(editedCell.row.number), editedCell.column);
    const WXmlNode node = GetEditorNode(editedCell.column);
    const IPlatformElement& face = *element->GetElement();
    if (!node.Attribute(L"@position").GetString().IsEmpty())
        return PlaceBelowHotSpot(node, cell, face.GetHandle().GetWindow());
    return {
        face.ClientToScreen(TmsControls::EditFieldOver(cell, element->GetRowsRect(), GetLayoutMetrics()))};
}

void WListBox::CloseEditor() {
    if (editorDialog.IsEmpty()) return;
    const Str dialog = editorDialog;
    const auto alive = TmsUtils::GetWeak<WCmnUI_UIItem>(this);
    if (IUserInterfaceMgr* uiMgr = GetUIMgr()) uiMgr->HideOrDestroyFrame(dialog, nullptr);
    if (alive) OnEditorClosed();
}

void WListBox::OnEditorClosed() {
    if (!std::exchange(editorDialog, Str()).IsEmpty()) isEditing.WriteState(0);
}

void WListBox::PopupGiveOwnerFocus() {
    if (element) element->GetElement()->SetFocus(0);
}

bool WListBox::PopupDoesKillFocusCommit() {
    const WXmlNode node = GetEditorNode(editedCell.column);
    return !node.IsValid() || node.Attribute(L"@doesKillFocusCommit").GetBool();
}

// Tab in the last control of an editor opens the editor of the next cell. After the last cell of a row, this
// is the first cell of the next row.
bool WListBox::PopupOnNavigateLoop(bool forward) {
    if (editorDialog.IsEmpty()) return true;
    const RowId row = editedCell.row;
    int column = editedCell.column + (forward ? 1 : -1);
    const auto alive = TmsUtils::GetWeak<WCmnUI_UIItem>(this);
    CloseEditor();
    if (!alive || !element) return true;
    int number = NumberOf(Find(row));
    if (number < 0) return true;
    if (column < 0 || column >= columnCount) {
        column = forward ? 0 : columnCount - 1;
        number += forward ? 1 : -1;
    }
    OpenEditor(IndexOfNumber(number), column);
    return true;
}

// Tooltips

void WListBox::OnItemTooltip(const TmsItemIndex& index, int column, CPoint screen) {
    const WXmlNode node = NodeOf(index);
    if (!element || !node.IsValid()) return;
    CRect rect;
    element->GetItemRect(rect, index, column);
    ShowEncodedTooltip(node.Attribute(L"@tooltip").GetString(), screen, rect);
}

// Drags over the list

void WListBox::OnDragData(ITamsoBinding<DropDataPtr>& property, const IPlatformElement::DragEvent& event,
                          EventResult& result, bool needsRow) {
    if (!element) return;
    TmsItemIndex row;
    element->HitTest(row, {event.x, event.y});
    const auto data = std::make_shared<DropData>(
        event.data ? TmsClip::DataPtr(*event.data) : TmsClip::DataPtr(), NodeOf(row), L"item", 0u);
    const auto alive = TmsUtils::GetWeak<WCmnUI_UIItem>(this);
    property.SetAndUpdate(data);
    const DropDataPtr answer = alive ? property.GetValue() : data;
    result.SetHandled();
    result.value = answer && (!needsRow || answer->target.IsValid()) ? answer->effect : 0;
}

}  // namespace Framework::UI::Experimental
