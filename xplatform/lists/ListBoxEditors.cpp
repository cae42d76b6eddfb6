// Editors of cells, tooltips of rows, and what is dragged over the list box.

#include <algorithm>
#include <cmath>

#include "core/DocumentLog.h"
#include "frames/UserInterfaceMgr.h"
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
    if (editor && !isEditing)
        CloseEditor();
    else if (!editor && isEditing)
        EditSelectedRow();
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

// The part of the cell that opens the editor at once; empty: all of it does, after a while.
CRect WListBox::GetHotSpot(const WXmlNode& node, const CRect& cell) const {
    const auto at = [&](const wchar_t* attribute, int start, int length) {
        return static_cast<int>(std::lround(start + node.Attribute(attribute).GetDouble() * length));
    };
    return {at(L"@hotSpotLeft", cell.left, cell.Width()), at(L"@hotSpotTop", cell.top, cell.Height()),
            at(L"@hotSpotRight", cell.left, cell.Width()), at(L"@hotSpotBottom", cell.top, cell.Height())};
}

void WListBox::ConsiderEditor(const TmsItemIndex& index, int column, CPoint point) {
    const WXmlNode node = GetEditorNode(column);
    if (!node.IsValid() || !index.IsValid()) return;
    CRect cell;
    element->GetItemRect(cell, index, column);
    const CRect hotSpot = GetHotSpot(node, cell);
    if (hotSpot.PtInRect(point)) return OpenEditor(index, column);
    if (!hotSpot.IsRectEmpty()) return;
    pendingEdit = {IdOf(index), column};
    editWait.Start();
}

void WListBox::OpenPendingEditor() {
    if (editWait.End()) OpenEditor(Find(pendingEdit->first), pendingEdit->second);
}

// The source writes what is typed to the row that is chosen. Tab comes to others, too.
void WListBox::ChooseEditedRow(const TmsItemIndex& index) {
    const std::vector<TmsItemIndex> chosen = GetSelectedRows();
    if (std::ranges::find(chosen, index) != chosen.end()) return;
    element->ClearSelection();
    element->SelectItem(index);
    element->SetCurrentItem(index);
    WriteSelection();
}

void WListBox::OpenEditor(const TmsItemIndex& index, int column) {
    const WXmlNode node = column < columnCount ? GetEditorNode(column) : WXmlNode();
    if (!element || !index.IsValid()) return;
    editorHasFixedSize = true;
    const Str dialog = node.Attribute(L"@editor").GetString();
    if (dialog.IsEmpty()) return;
    const auto alive = TmsUtils::GetWeak<WCmnUI_UIItem>(this);
    const RowId row = IdOf(index);
    ChooseEditedRow(index);
    const TmsItemIndex edited = alive && element ? Find(row) : TmsItemIndex();  // there may be new rows now
    if (!edited.IsValid()) return;
    element->EnsureVisible(edited, column);
    CRect cell;
    element->GetItemRect(cell, edited, column);
    editorRect = PlaceEditor(node, cell);

    subItem.SetValue(column);
    IUserInterfaceMgr* uiMgr = alive && element ? GetUIMgr() : nullptr;
    if (!uiMgr) return;
    const Str shown = uiMgr->ShowPopupDialog(dialog, this, true, false);
    if (!alive) return;
    if (shown.IsEmpty())
        return LogDocumentFault(Str(L"listBoxEx ") + GetGUID().GetString(),
                                Str(L"no such editor: ") + dialog);
    editor = Editor{shown, row, column};
    isEditing.SetValue(1);
}

// The rows are new: what is being typed goes on over the same one, or is given up with it.
void WListBox::FollowEditedRow() {
    if (!editor) return;
    const TmsItemIndex row = Find(editor->row);
    if (!row.IsValid()) {
        if (WUserInterfaceMgr* const uiMgr = UIMgrOf(GetFrameWorkMgr()))
            uiMgr->CancelPopupByName(editor->dialog);
        return;
    }
    editor->row = IdOf(row);
    element->EnsureVisible(row, editor->column);
    MoveEditor();
}

void WListBox::MoveEditor() {
    if (editor) editorMoved.Fire();
}

CRect WListBox::PopupGetLaunchSiteRect() {
    CRect cell;
    if (editor && element) {
        element->GetItemRect(cell, IndexOfNumber(editor->row.number), editor->column);
        editorRect = PlaceEditor(GetEditorNode(editor->column), cell);
    }
    return editorRect;
}

// On the screen. Over the cell, or hanging below its hot spot.
CRect WListBox::PlaceEditor(const WXmlNode& node, const CRect& cell) {
    const IPlatformElement& face = *element->GetElement();
    if (node.Attribute(L"@position").GetString().IsEmpty())
        return face.ClientToScreen(TmsControls::FieldOver(cell, element->GetRowsRect(), GetLayoutMetrics()));
    const CRect hotSpot = GetHotSpot(node, cell);
    if (hotSpot.IsRectEmpty()) return face.ClientToScreen(cell);
    const auto width = node.Attribute(L"@cx"), height = node.Attribute(L"@cy");
    editorHasFixedSize = width.Exists() && height.Exists();
    const CSize size = editorHasFixedSize ? CSize(width.GetInt(), height.GetInt()) : CSize();
    const int middle = hotSpot.left + hotSpot.Width() / 2;
    CRect rect(middle - size.cx / 2, hotSpot.bottom, middle + size.cx / 2, hotSpot.bottom + size.cy);
    if (const int below = rect.bottom - face.GetRect().bottom; below > 0) rect.OffsetRect(0, -below);
    rect = face.ClientToScreen(rect);
    AdjustRectForMultiScreens(rect, false);
    return rect;
}

void WListBox::CloseEditor() {
    if (!editor) return;
    const Str dialog = editor->dialog;
    const auto alive = TmsUtils::GetWeak<WCmnUI_UIItem>(this);
    if (IUserInterfaceMgr* uiMgr = GetUIMgr()) uiMgr->HideOrDestroyFrame(dialog, nullptr);
    if (alive) ForgetEditor();
}

void WListBox::ForgetEditor() {
    if (!std::exchange(editor, {})) return;
    isEditing.SetValue(0);
}

void WListBox::PopupGiveOwnerFocus() {
    if (element) element->GetElement()->SetFocus(0);
}

bool WListBox::PopupDoesKillFocusCommit() {
    const WXmlNode node = editor ? GetEditorNode(editor->column) : WXmlNode();
    return !node.IsValid() || node.Attribute(L"@doesKillFocusCommit").GetBool();
}

// Tab goes on to the next cell, and from the last one to the next row.
bool WListBox::PopupOnNavigateLoop(bool forward) {
    if (!editor) return true;
    const RowId row = editor->row;
    int column = editor->column + (forward ? 1 : -1);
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
    property.SetValue(data);
    if (!alive) return;
    property.Update(false);
    const DropDataPtr answer = alive ? property.GetValue() : data;
    result.SetHandled();
    result.value = answer && (!needsRow || answer->target.IsValid()) ? answer->effect : 0;
}

}  // namespace Framework::UI::Experimental
