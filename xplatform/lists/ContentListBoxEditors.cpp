#include "frames/Dialog.h"
#include "frames/DialogVisual.h"
#include "frames/UserInterfaceMgr.h"
#include "platform/comctl/list-rules.h"
#include "platform/glazier/services.h"
#include "platform/utils/typing.h"
#include "platform/windows/desktop.h"
#include "xplatform/lists/ContentListBox.h"
#include "xplatform/lists/NavigableList.h"

namespace Framework::UI::Experimental {

void WContentListBox::OnEditorsChanged() {
    editorNodes = editors.GetValue().GetNodes(L"descendant-or-self::editorData");
}

void WContentListBox::OnIsEditingChanged() {
    const Alive alive = GetWeakThis();
    if (!isEditing) {
        EndEdit();
    } else if (editorDialog.IsEmpty()) {
        itemToEdit.Update(true);
        if (alive && editorDialog.IsEmpty()) BeginEdit(itemToEdit);
    }
}

void WContentListBox::OnItemToEditChanged() {
    if (itemToEdit != lastEditedItem) BeginEdit(itemToEdit);
}

// Opening

void WContentListBox::BeginEdit(int item) {
    if (item == -1) {
        lastEditedItem = -1;
        return EndEdit();
    }
    IUserInterfaceMgr* const uiMgr = GetUIMgr();
    const WXmlNode editor = editorNodes.Count() ? editorNodes[0] : WXmlNode();
    const Str name = editor.Attribute(L"@editor").GetString();
    if (name.IsEmpty() || !element || item < 0 || IndexToRow(static_cast<Index>(item)) < 0) return;

    const Alive alive = GetWeakThis();
    if (!editorDialog.IsEmpty() && uiMgr)  // closes the editor of another row
        uiMgr->HideOrDestroyFrame(std::exchange(editorDialog, Str()), GetDataContext());
    if (alive) ActivateRow(static_cast<Index>(item));
    const int row = alive ? IndexToRow(static_cast<Index>(item)) : -1;
    if (row < 0 || !element || !uiMgr) return;
    ScrollTo(GetRowRect(row));
    // The editor may cover only one part of the row. Painting determines where this part is.
    UpdateWindow(PopupGetOwnerWindow().GetWindow());
    if (!alive || !element) return;
    lastEditedItem = item;
    editedKey = IndexToKey(static_cast<Index>(item));
    const Str dialog = uiMgr->ShowPopupDialog(WCmnUI_Guid(name), this, true, false);
    if (!alive) return;
    if (dialog.IsEmpty()) return void(lastEditedItem = -1);
    editorDialog = dialog;
    isEditing.WriteState(1);
}

// Scrolls to the edited row and moves the editor there. Cancels the editor if the row was removed or, in a
// tree, hidden.
void WContentListBox::FollowEditedItem() {
    if (editorDialog.IsEmpty() || !element) return;
    const int item = KeyToRow(editedKey);
    const int row = item < 0 ? -1 : IndexToRow(static_cast<Index>(item));
    if (row < 0) {
        if (WUserInterfaceMgr* const uiMgr = UIMgrOf(GetFrameWorkMgr()))
            uiMgr->CancelPopupByName(editorDialog);
        return;
    }
    const Alive alive = GetWeakThis();
    lastEditedItem = item;
    itemToEdit.WriteState(item);
    if (!alive || !element) return;
    ScrollTo(GetRowRect(row));
    // The editor may cover only one part of the row. Painting determines where this part is.
    UpdateWindow(PopupGetOwnerWindow().GetWindow());
    if (alive) MoveEditor();
}

void WContentListBox::MoveEditor() {
    if (!editorDialog.IsEmpty()) launchSiteMoved.Fire();
}

// The editor covers the whole row or, with "numLeftElem" or "numRightElem", only the middle part of the row.
// With "position", it opens below the hot spot instead, if GetHotSpot returns one.
EditorPlace WContentListBox::GetEditorPlace() {
    const auto index = static_cast<Index>(lastEditedItem);
    const int shown = lastEditedItem < 0 ? -1 : IndexToRow(index);
    if (!element || shown < 0) return {};
    const WXmlNode editor = editorNodes.Count() ? editorNodes[0] : WXmlNode();
    const auto isSet = [&](const wchar_t* name) { return editor.Attribute(name).GetInt() != 0; };
    CRect row = GetRowRect(shown);
    if ((isSet(L"@numLeftElem") || isSet(L"@numRightElem")) && navigableList) {
        navigableList->EnsureEntry(index, *this);
        const WNavigableListEntryBase* const entry = navigableList->GetEntry(index);
        if (const CRect content = entry ? entry->GetContentRect() : CRect(); !content.IsRectEmpty())
            row.left = content.left, row.right = content.right;
    }
    if (!editor.Attribute(L"@position").GetString().IsEmpty())
        return PlaceBelowHotSpot(editor, row, PopupGetOwnerWindow().GetWindow());
    return {element->GetElement()->ClientToScreen(
        TmsControls::EditFieldOver(row, GetVisibleRect(), GetLayoutMetrics()))};
}

// Closing

void WContentListBox::EndEdit() {
    if (editorDialog.IsEmpty()) return;
    const Alive alive = GetWeakThis();
    if (IUserInterfaceMgr* const uiMgr = GetUIMgr())
        uiMgr->HideOrDestroyFrame(Str(editorDialog), GetDataContext());
    if (alive) OnEditorClosed();
}

void WContentListBox::OnEditorClosed() {
    // An empty `editorDialog` means that the closing was already handled, or that BeginEdit has closed the
    // editor to open it for another row.
    if (std::exchange(editorDialog, Str()).IsEmpty()) return;
    lastEditedItem = -1;
    const Alive alive = GetWeakThis();
    isEditing.WriteState(0);
    if (alive) itemToEdit.WriteState(-1);
}

void WContentListBox::PopupGiveOwnerFocus() {
    if (IPlatformElement* const native = GetPlatformElement()) native->SetFocus(0);
}

bool WContentListBox::PopupDoesKillFocusCommit() {
    return !editorNodes.Count() || editorNodes[0].Attribute(L"@doesKillFocusCommit").GetBool();
}

// With "shouldEditNextItem", Tab in the last control of an editor opens the editor of the next row. Shift+Tab
// in the first control opens the editor of the previous row. The typed text is written before the other
// editor opens. If the data source asks the user a question about this text, the other editor opens only
// after the answer.

bool WContentListBox::PopupOnNavigateLoop(bool forward) {
    const Alive alive = GetWeakThis();
    // Read before FinishTyping: if the source then asks the user a question, the editor closes, and
    // lastEditedItem becomes -1.
    const Str key = lastEditedItem < 0 ? Str() : editedKey;
    FinishTyping();
    if (!alive) return true;
    IUserInterfaceMgr* const uiMgr = GetUIMgr();
    if (uiMgr && !navigateTask)  // the task runs after the editor has handled the key
        navigateTask = uiMgr->QueueUITask(
            std::function<void()>([this, forward, key] { OnNavigateLoopTask(forward, key); }));
    return true;
}

void WContentListBox::OnNavigateLoopTask(bool forward, const Str& key) {
    const IUserInterfaceMgr::Task running = std::exchange(navigateTask, nullptr);
    const Alive alive = GetWeakThis();
    WUserInterfaceMgr* const uiMgr = UIMgrOf(GetFrameWorkMgr());
    WDialog* const dialog = uiMgr ? uiMgr->GetDialog(WCmnUI_Guid(editorDialog), GetDataContext()) : nullptr;
    if (auto* const visual = dialog ? dynamic_cast<IDialogVisual*>(dialog->GetVisual()) : nullptr)
        visual->OK();
    if (alive) EndEdit();
    if (!alive || !shouldEditNextItem || key.IsEmpty()) return;
    const int row = IndexToRow(static_cast<Index>(KeyToRow(key)));  // the typed text may have moved the row
    const int next = row + (forward ? 1 : -1);
    if (row >= 0 && next >= 0 && next < rowCount) BeginEdit(static_cast<int>(RowToIndex(next)));
}

}  // namespace Framework::UI::Experimental
