// Drags, keys, the wheel, menus, tooltips, and keys that move the focus to a neighboring list box.
#include <algorithm>

#include "controls/ListBox.h"
#include "items/ItemIterator.h"
#include "items/KeysIfBound.h"
#include "items/KnownGuids.h"
#include "items/UIItemContainer.h"
#include "platform/comctl/native-control.h"
#include "platform/kernel/files.h"
#include "platform/kernel/text.h"
#include "platform/mfc/list-ctrl.h"
#include "platform/ole/data.h"
#include "platform/tmsctl/tooltips.h"

// Drag and drop. The data source gets a DropData record, and sets its `effect` to what a drop would do.

int WListBox::RowAt(CPoint point) const {
    LVHITTESTINFO hit{.pt = point};
    AskList(LVM_HITTEST, 0, reinterpret_cast<LPARAM>(&hit));
    // LVHT_ONITEM combines icon, label and state icon, so any of them counts as the row.
    // Everything else gives -1.
    return hit.flags & LVHT_ONITEM ? hit.iItem : -1;
}

Framework::DropDataPtr WListBox::MakeDropRecord(CPoint point, TmsClip::DataPtr data, DWORD keyState) const {
    const int row = RowAt(point);
    // Stays empty if the point is not on a row, so the source can tell a drop on the list from a
    // drop on a row.
    WXmlNode node;
    if (row >= 0) node = const_cast<WListBox*>(this)->GetPaintedNode(static_cast<Row>(row));
    return std::make_shared<Framework::DropData>(std::move(data), node, Str(L"item"), keyState);
}

DWORD WListBox::DragEnter(CWnd*, TmsClip::DataPtr data, DWORD keyState, CPoint point) {
    const Framework::DropDataPtr record = MakeDropRecord(point, std::move(data), keyState);
    onDragEnter.SetAndUpdate(record);
    // The record is shared with the source, so the effect that it set during the update can be
    // read here.
    return record->effect;
}

DWORD WListBox::DragOver(CWnd*, TmsClip::DataPtr data, DWORD keyState, CPoint point) {
    const Framework::DropDataPtr record = MakeDropRecord(point, std::move(data), keyState);
    const Alive alive(this);
    onDragOver.SetAndUpdate(record);
    // Read through the local pointer, which stays valid even if the update destroyed this list.
    // Members may be used only after the check of `alive`.
    const DWORD effect = record->effect;
    if (!alive) return effect;
    if (effect == DROPEFFECT_COPY || effect == DROPEFFECT_MOVE)
        HighlightRowAt(point);
    else
        SuppressHotLook();  // otherwise the row highlighted before would look like the target
    return effect;
}

void WListBox::DragLeave() {
    SuppressHotLook();
    onDragLeave.Fire();
}

bool WListBox::Drop(CWnd*, TmsClip::DataPtr data, DWORD, CPoint point) {
    const Framework::DropDataPtr record = MakeDropRecord(point, std::move(data), 0);
    // The source also gets drops beside the rows. The result, however, is true only if the record
    // has a target node.
    onDrop.WriteAtOnce(record);
    return record->target.IsValid();
}

LRESULT WListBox::OnBeginDrag(NMLISTVIEW*) {
    // Asked before the event fires, because the handler may destroy the list.
    const bool isBound = onBeginDrag.GetEventBind()->IsBound();
    onBeginDrag.Fire();
    return isBound;
}

// Keys

// Keys whose event is not bound are left to the shortcuts of the program.
bool WListBox::WantsKey(unsigned key) {
    // Ctrl+A counts only if several rows can be selected, and F2 only if there are editors.
    return UsesKey(KeysIfBound(onCopyItem, Keys_Copy) | KeysIfBound(onAddItem, Keys_Insert) |
                       KeysIfBound(onDeleteItem, Keys_Delete) | (multipleSelect ? Keys_SelectAll : 0) |
                       (editorNodes.Count() ? Keys_F2 : 0),
                   key);
}

BOOL WListBox::PreTranslateMessage(MSG* message) {
    // Moves the parts over the collapse buttons to their current places before anything handles
    // the mouse message.
    if (message->message == WM_MOUSEMOVE || message->message == WM_MOUSEWHEEL ||
        message->message == WM_MOUSELEAVE)
        UpdateGroupThings();
    const Alive alive(this);
    if (mixins.PreTranslateMessage(message)) return TRUE;

    static const ACCEL keys[] = {
        {FVIRTKEY | FCONTROL, 'C', CopyCommand}, {FVIRTKEY | FCONTROL, VK_INSERT, CopyCommand},
        {FVIRTKEY, VK_F2, EditCommand},          {FVIRTKEY, VK_DELETE, DeleteCommand},
        {FVIRTKEY, VK_INSERT, AddCommand},
    };
    static HACCEL table = nullptr;  // one for all lists, until the program ends
    if (!table) table = CreateAcceleratorTableW(keys, static_cast<int>(std::size(keys)));
    const auto key = static_cast<unsigned>(message->wParam);
    // An unwanted key must not be translated here. The accelerator would consume it, and the
    // program's own shortcut would never see it.
    const bool isForShortcuts = message->message == WM_KEYDOWN && !WantsKey(key);
    if (table && !isForShortcuts && TranslateAcceleratorW(m_hWnd, table, message)) return TRUE;
    // If a mixin destroyed the list, the message counts as handled, because the base class must
    // not run on a dead object.
    return !alive || CListCtrl::PreTranslateMessage(message);
}

// Applies to a drop list while the focus is in a text field of another top-level window. The list
// then gets WS_EX_NOACTIVATE, so that a click on it doesn't activate its window and take the focus
// from the field.
void WListBox::DetectTextFieldFocus() {
    const HWND focus = ::GetFocus();
    if (!mode->isDropList || !focus || LeavesFocusInField() ||
        ::IsChild(::GetAncestor(m_hWnd, GA_ROOT), focus))
        return;
    // A longer class name is cut to 15 characters, which still cannot equal "Edit".
    wchar_t className[16] = {};
    GetClassNameW(focus, className, static_cast<int>(std::size(className)));
    if (wcscasecmp(className, L"Edit") == 0) ModifyStyleEx(0, WS_EX_NOACTIVATE);
}

void WListBox::OnCopyCommand() {
    if (IsDown(VK_CONTROL)) onCopyItem.Fire();
}

void WListBox::OnDeleteCommand() {
    // Pending changes are written and hidden rows deselected first, so that the source deletes
    // what the user sees selected. If either step reports false, nothing is deleted.
    if (WritePending() && DeselectHiddenRows()) onDeleteItem.Fire();
}

void WListBox::OnEditCommand() {
    int row = NextRow(-1, LVNI_FOCUSED);
    if (row >= 0 && (RowState(row) & LVIS_SELECTED)) {
        // If several rows are selected, the text that the source shows and changes is that of the first one.
        row = NextRow(-1, LVNI_SELECTED);
        // With rows 2, 3 and 5 selected and 5 focused, row 2 is edited. It needs the focus because
        // OnBeginEdit reduces the selection to the edited row unless that row is both selected and
        // focused.
        SetRowState(row, LVIS_FOCUSED, LVIS_FOCUSED);
    }
    if (row >= 0) PostBeginEdit({row, 0});
}

void WListBox::OnChar(UINT character, UINT repeat, UINT flags) {
    // Ctrl combinations are commands, so their characters must not reach the list's search by
    // typing.
    if (!IsControlDown()) CListCtrl::OnChar(character, repeat, flags);
}

bool WListBox::IsSeparator(const WXmlNode& node) const {
    constexpr std::wstring_view separator = kSeparatorItem;
    return node.IsValid() && node.Attribute(L"@guid").GetString().CompareNoCase(separator) == 0;
}

bool WListBox::IsSeparatorRow(int row) { return !UsesVirtualRows() && row >= 0 && IsSeparator(NodeOf(row)); }

// Skips separators in the direction of the key, or backwards if no other row follows. The source only gets
// the final selection.
void WListBox::OnKeyDown(UINT key, UINT repeat, UINT flags) {
    const int before = NextRow(-1, LVNI_FOCUSED);
    const auto isOnlyOne = [this](int row) {
        return IsRow(row) && (RowState(row) & LVIS_SELECTED) && AskList(LVM_GETSELECTEDCOUNT) == 1;
    };
    // Remembered for the end of the function, which checks whether the selection is back where it
    // started.
    const bool wasOnlyOne = isOnlyOne(before);
    const Alive alive(this);
    CListCtrl::OnKeyDown(key, repeat, flags);
    if (!alive || !m_hWnd || !IsReport() || UsesVirtualRows()) return;
    int row = NextRow(-1, LVNI_FOCUSED);
    if (row == before || !IsSeparatorRow(row)) return;
    // Home lands at the top, so the only way on is down, and End is the reverse. For other keys,
    // the direction is that of the move.
    const bool goesDown = key == VK_HOME || (key != VK_END && row > before);
    // The inner loop ends at a normal row, or when a step no longer moves the focus. Suppose row 3
    // is normal and row 4, the last, is a separator. Down from 3 reaches 4, another Down changes
    // nothing, and the second pass goes Up to 3.
    for (const WPARAM step : {goesDown ? VK_DOWN : VK_UP, goesDown ? VK_UP : VK_DOWN})
        for (int former = -1; former != row && IsSeparatorRow(row);) {
            former = row;
            AskList(WM_KEYDOWN, step, 1);
            if (!alive || !m_hWnd) return;
            row = NextRow(-1, LVNI_FOCUSED);
        }
    // The focus came back to the same, solely selected row, so the source need not hear of a
    // change.
    if (row == before && wasOnlyOne && isOnlyOne(row)) selectionChange.Drop();
}

LRESULT WListBox::OnListKeyDown(NMLVKEYDOWN* press) {
    RestartHotTimer();
    const int count = RowCount();
    const bool isUp = press->wVKey == VK_UP;
    if ((!isUp && press->wVKey != VK_DOWN) || !count) return 1;
    constexpr unsigned chosen = LVIS_SELECTED | LVIS_FOCUSED;
    // This notification comes before the list moves the focus. Only a press at a row that is
    // already the outermost one leaves the list: with four rows, Down at row 3 but not at row 2.
    if ((RowState(isUp ? 0 : count - 1) & chosen) != chosen) return 1;
    // NextSibling returns only lists with rows, so the last row number is at least 0. Up enters
    // the previous list at its end, Down the next one at its start.
    if (WListBox* const sibling = NextSibling(!isUp))
        FocusSibling(*sibling, isUp ? sibling->RowCount() - 1 : 0);
    return 1;
}

// Menu, wheel, tooltip

// The menu key sends no position: the menu opens at the focused row.
void WListBox::OnContextMenu(CWnd*, CPoint screen) {
    CPoint point = screen;
    ScreenToClient(&point);
    if (screen == CPoint(-1, -1)) {
        CRect rect;
        const int row = NextRow(-1, LVNI_FOCUSED);
        if (row < 0) return;
        EnsureVisible(row, FALSE);
        if (!RowRect(row, rect)) return;
        // Half a row height from the left edge and vertically centered: a row at left 0, top 40
        // with height 20 gives (10, 50).
        point = {rect.left + rect.Height() / 2, rect.CenterPoint().y};
        screen = point;
        ClientToScreen(&screen);
    }
    if (RowAt(point) < 0 || (mode->isDropList && contextMenu->IsEmpty())) return;
    const Alive alive(this);
    // The selection must reach the source before the menu is updated, otherwise the menu would
    // belong to the row selected before. Each of these steps can destroy the list, hence the
    // repeated checks.
    selectionChange.Write();
    if (!alive || !WritePending()) return;
    DeselectHiddenRows();
    if (!alive) return;
    contextMenu.Update(false);  // the source may have another menu for each row
    if (!alive || contextMenu->IsEmpty()) return;
    if (IUserInterfaceMgr* const uiMgr = GetUIMgr())
        uiMgr->ShowFlyoutMenu(contextMenu, screen, GetDataContext(), CRect());
}

BOOL WListBox::OnMouseWheel(UINT flags, short delta, CPoint point) {
    const Alive alive(this);
    if (navigableList) navigableList->OnListKillFocus();
    if (!alive) return TRUE;
    // The flags of a wheel message don't include Alt, so the key is queried separately. With Alt
    // down, the list doesn't scroll and the source gets the rotation instead.
    if (!IsDown(VK_MENU)) return CListCtrl::OnMouseWheel(flags, delta, point);
    mouseWheelRotation.WriteAtOnce(delta);
    return TRUE;
}

void WListBox::ShowRowToolTip(CPoint point) {
    if (HasCompositeRows()) return;
    const int row = RowAt(point);
    // Cleared first, so that a row without a tooltip doesn't show the text of the previous row.
    SetToolTip(Str());
    if (row < 0) return WToolTipController::Instance().CancelToolTips();
    const WXmlNode node = NodeOf(row);
    const Str text = node.IsValid() ? node.Attribute(L"@tooltip").GetString() : Str();
    if (text.IsEmpty()) return;
    // Moving to another row closes the open tooltip, while moving within a row leaves it open.
    if (std::exchange(lastToolTipRow, row) != row) WToolTipController::Instance().CancelToolTips();
    SetToolTip(text);
}

// Keyboard navigation and flyouts of rows

WNavigableListEntryBase* WListBox::EntryOf(int row) const {
    if (!navigableList || row < 0) return nullptr;
    // With composite rows, the number on screen can differ from the index by which entries are
    // stored.
    const Row index = HasCompositeRows() ? ShownRowToIndex(static_cast<Row>(row)) : static_cast<Row>(row);
    navigableList->EnsureEntry(index, const_cast<WListBox&>(*this));
    return navigableList->GetEntry(index);
}

void WListBox::FocusRow(Row row) {
    const auto number = static_cast<int>(row);
    if (!HasWindow() || !IsRow(number)) return;
    EnsureVisible(number, FALSE);
    constexpr unsigned chosen = LVIS_SELECTED | LVIS_FOCUSED;
    SetRowState(number, chosen, chosen);
}

bool WListBox::IsRowFocusedAndSelected(Row row) {
    constexpr unsigned chosen = LVIS_SELECTED | LVIS_FOCUSED;
    return HasWindow() && (RowState(static_cast<int>(row)) & chosen) == chosen;
}

CRect WListBox::GetRowLaunchSite(Row row) {
    CRect rect, whole;
    if (!HasWindow() || !RowRect(static_cast<int>(row), rect)) return {};
    ClientToScreen(&rect);
    GetWindowRect(&whole);
    // As high as the row but as wide as the whole list window, plus one pixel on each side. A
    // window from 100 to 300 and a row from 40 to 60 give (99, 40, 301, 60) in screen coordinates.
    return {whole.left - 1, rect.top, whole.right + 1, rect.bottom};
}

// Moving between the lists of a container

std::vector<WListBox*> WListBox::GetSiblings() const {
    // The result includes this list itself, which NextSibling needs as its starting point. It is
    // empty if this list doesn't take part in the navigation.
    std::vector<WListBox*> siblings;
    auto* const container = const_cast<WListBox*>(this)->GetItemContainer();
    if (!siblingNavigation || !container) return siblings;
    WCmnUI_ItemIterator walk(container->GetContainerData(), container->GetCurrentModeGuid());
    walk.Start();
    _ICmnUI_UIItem* item = nullptr;
    while (walk.NextItem(&item, container->ContainerIsHorizontal()))
        if (auto* const list = dynamic_cast<WListBox*>(item);
            list && list->siblingNavigation && list->HasWindow())
            siblings.push_back(list);
    return siblings;
}

WListBox* WListBox::NextSibling(bool forward) const {
    std::vector<WListBox*> siblings = GetSiblings();
    // Reversed, the same search also works backwards. For lists A, B, C with B empty, A leads
    // forward to C and C back to A. There is no wrapping: after the last list the result is null.
    if (!forward) std::ranges::reverse(siblings);
    const auto self = std::ranges::find(siblings, this);
    // If this list is not among the siblings, `self` is already the end, and self + 1 would be out
    // of range.
    const auto next =
        self == siblings.end() ? self : std::find_if(self + 1, siblings.end(), [](WListBox* list) {
            return list->IsItemVisible() && list->IsItemEnabled() && list->RowCount() > 0;
        });
    return next == siblings.end() ? nullptr : *next;
}

bool WListBox::HasFocusedSibling() const {
    return std::ranges::any_of(GetSiblings(),
                               [&](WListBox* list) { return list != this && list->HasFocus(); });
}

void WListBox::FocusSibling(WListBox& sibling, int row) {
    // Watches the sibling, not this list, because its handlers run during the selection and could
    // destroy it.
    const Alive alive(&sibling);
    constexpr unsigned chosen = LVIS_SELECTED | LVIS_FOCUSED;
    sibling.SetRowState(row, chosen, chosen);
    if (!alive) return;
    sibling.EnsureVisible(row, FALSE);
    sibling.SetFocus();
}

void WListBox::TypeInto(WListBox& sibling, const wchar_t* text) {
    // Must come first: SendInput delivers keys to whichever window has the focus.
    sibling.SetFocus();
    for (; *text; ++text) {
        INPUT input;
        input.ki.wScan = static_cast<WORD>(*text);
        // With this flag, wScan is a UTF-16 unit and not a key code, so the text doesn't depend on
        // the keyboard layout. A character outside the basic plane takes two rounds of the loop.
        input.ki.dwFlags = KEYEVENTF_UNICODE;
        SendInput(1, &input, sizeof(input));
    }
}
