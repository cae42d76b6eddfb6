// Selection, keys and the mouse.
#include <algorithm>

#include "controls/grids/VariableItemListBox.h"
#include "items/KeysIfBound.h"
#include "items/SelectedRows.h"
#include "items/UIItemContainer.h"
#include "platform/comctl/list-rules.h"
#include "platform/glazier/services.h"
#include "platform/glazier/tracking.h"
#include "platform/utils/key-sequence.h"
#include "platform/utils/keyboard.h"
#include "platform/windows/wheel.h"
#include "platform/xml/copies.h"

// Selection

void WVariableItemListBox::SetSelection(SelectionChange change, const std::vector<int>& indices) {
    std::vector<int> given;
    std::unordered_set<int> givenSet;
    for (const int index : indices)
        if (IsItem(index) && givenSet.insert(index).second) given.push_back(index);
    for (const int index : given) RepaintItem(index);
    if (change.toggles) {
        const std::unordered_set<int> former = selectionSet;
        std::erase_if(selection, [&](int index) { return givenSet.contains(index); });
        std::ranges::copy_if(given, std::back_inserter(selection),
                             [&](int index) { return !former.contains(index); });
    } else {
        for (const int index : selection) RepaintItem(index);
        selection = std::move(given);
    }
    if (!multipleSelect && selection.size() > 1) selection = {selection.back()};
    selectionSet = {selection.begin(), selection.end()};

    const Alive alive(this);
    if (!selection.empty() && change.movesCurrent)
        SetCurrentItem(selection.back());
    else
        MakeCurrentPrimary();
    if (alive && change.writes) WriteCurrentSelection();
}

void WVariableItemListBox::SelectRange(SelectionChange change, int from, int to) {
    std::vector<int> indices;
    for (int i = from; i != to; i += from < to ? 1 : -1) indices.push_back(i);
    indices.push_back(to);
    SetSelection(change, indices);
}

void WVariableItemListBox::SetCurrentItem(int index) {
    const Alive alive(this);
    if (index != marks.current) {
        // Without a current item, the focus ring is around the whole list.
        IsItem(marks.current) ? RepaintItem(marks.current) : Invalidate(FALSE);
        marks.SetCurrent(index);
        RepaintItem(marks.current);
        if (MakeCurrentPrimary()) WriteCurrentSelection();  // the order of the selection has changed
    }
    if (alive) EnsureVisible(marks.current);
}

bool WVariableItemListBox::MakeCurrentPrimary() {
    if (!IsItem(marks.current) || selection.size() < 2 || !IsSelected(marks.current) ||
        selection.back() == marks.current)
        return false;
    std::erase(selection, marks.current);
    selection.push_back(marks.current);
    return true;
}

WXmlNode WVariableItemListBox::MakeSelection() const {
    if (selection.empty()) return {};
    if (!multipleSelect)
        return IsItem(selection.back()) ? RowAt(selection.back()).node.Clone(true) : WXmlNode();
    WXmlNodeList nodes;
    for (const int index : selection)
        if (IsItem(index)) nodes.Add(RowAt(index).node);
    if (!nodes.Count()) return {};
    const WXmlNode container = rows.front().node.GetOwnerDocument().CreateNode(L"container");
    TmsXml::AppendCopies(container, nodes);
    return container;
}

void WVariableItemListBox::WriteCurrentSelection() { currentSelection = MakeSelection(); }

bool WVariableItemListBox::DeselectHiddenRows() {
    return ::DeselectHiddenRows(currentSelection, MakeSelection(),
                                [this](const WXmlNode& row) { return FindItemByGuid(row) >= 0; });
}

// An open editor goes to the selected item, because the source gives the next name to this item.
void WVariableItemListBox::ApplyCurrentSelection() {
    if (!HasWindow()) return;
    const Alive alive(this);
    const bool isEdited = !openEditor.IsEmpty() && IsItem(marks.current);
    const bool isEditedItemSelected =
        !isEdited || KeepEditedRowSelected(currentSelection, RowAt(marks.current).node.Clone(true));
    if (!alive || !currentSelection->IsValid()) return;
    std::vector<int> indices;
    const auto add = [&](const WXmlNode& node) {
        if (const int index = FindItemByGuid(node); index >= 0) indices.push_back(index);
    };
    if (multipleSelect)
        for (const WXmlNode& node : currentSelection->GetNodes(L"descendant-or-self::itemData")) add(node);
    else
        add(currentSelection);
    if (indices != selection) SetSelection({.writes = false}, indices);
    if (!alive || isEditedItemSelected || indices.empty() || ::GetFocus() == m_hWnd) return;
    PostMessage(EndEditMessage);
    OnEditCommand();
}

// The Return key calls Ok for all visible controls of a panel. Only the list with the focus activates its
// item.
void WVariableItemListBox::Ok() {
    if (!HasWindow()) return;
    const bool hasFocus = ::GetFocus() == m_hWnd;
    hasFocus ? onItemActivate.Fire() : currentSelection.OnCommit();
}

// The item under the pointer

void WVariableItemListBox::SetHotItem(int index) {
    if (index == hotIndex) return;
    RepaintItem(hotIndex);
    hotIndex = index;
    RepaintItem(hotIndex);
    hotTrackItem.WriteState(IsItem(index) ? RowAt(index).node.Clone(true) : WXmlNode());
}

void WVariableItemListBox::UpdateHot(CPoint point) { SetHotItem(HitTest(point)); }

// Keys

int WVariableItemListBox::OnItemKeyDown(unsigned key, unsigned, unsigned) {
    if (!HasWindow()) return 0;
    const bool isItem = IsItem(marks.current);
    switch (key) {
        case VK_SPACE:
            if (!multipleSelect)
                SelectItem({}, marks.current);
            else if (isItem && IsDown(VK_CONTROL))
                SelectItem({.toggles = true, .movesCurrent = false}, marks.current);
            return 1;
        case VK_PRIOR:
        case VK_NEXT:
            if (!rows.empty()) {
                const auto [first, next] = GetPage();
                MoveBy(key == VK_PRIOR ? first - next : next - first);
            }
            return 1;
        case VK_END:
            MoveTo(Count() - 1);
            return 1;
        case VK_HOME:
            MoveTo(0);
            return 1;
        case VK_UP:
            MoveBy(-1);
            return 1;
        case VK_DOWN:
            MoveBy(1);
            return 1;
        case VK_LEFT:
        case VK_RIGHT:
            return 1;  // the focus must not move to the next control
        default:
            return 0;
    }
}

void WVariableItemListBox::MoveBy(int delta) {
    if (!rows.empty()) MoveTo(std::clamp(marks.Start(delta < 0) + delta, 0, Count() - 1));
}

void WVariableItemListBox::MoveTo(int index) {
    if (!IsItem(index)) return;
    const bool isShiftDown = IsDown(VK_SHIFT);
    marks.anchor = isShiftDown ? marks.GetAnchor(index) : -1;
    if (multipleSelect && IsItem(marks.anchor))
        SelectRange({}, marks.anchor, index);
    else if (multipleSelect && IsDown(VK_CONTROL) && !isShiftDown)
        SetCurrentItem(index);
    else
        SelectItem({}, index);
}

void WVariableItemListBox::SelectAll() {
    if (multipleSelect && !rows.empty()) SelectRange({.movesCurrent = false}, 0, Count() - 1);
}

void WVariableItemListBox::OnEditCommand() {
    if (IsItem(marks.current)) PostMessage(BeginEditMessage, static_cast<WPARAM>(marks.current));
}

// Opens the editor if items have one, else activates the item.
void WVariableItemListBox::OnEnterCommand() {
    if (editor->IsValid() && !editor->Attribute(L"@editor").GetString().IsEmpty())
        OnEditCommand();
    else
        Ok();
}

// Keys whose event is not bound are left to the shortcuts of the program.
bool WVariableItemListBox::WantsKey(unsigned key) {
    return UsesKey(KeysIfBound(onCopyItem, Keys_Copy) | KeysIfBound(onPasteItem, Keys_Paste) |
                       KeysIfBound(onAddItem, Keys_Insert) | KeysIfBound(onDeleteItem, Keys_Delete) |
                       (multipleSelect ? Keys_SelectAll : 0) | (editor->IsValid() ? Keys_F2 : 0),
                   key);
}

BOOL WVariableItemListBox::PreTranslateMessage(MSG* message) {
    static const ACCEL keys[] = {
        {FVIRTKEY | FCONTROL, 'C', CopyCommand},
        {FVIRTKEY | FCONTROL, VK_INSERT, CopyCommand},
        {FVIRTKEY | FCONTROL, 'V', PasteCommand},
        {FVIRTKEY | FSHIFT, VK_INSERT, PasteCommand},
        {FVIRTKEY, VK_INSERT, AddCommand},
        {FVIRTKEY, VK_DELETE, DeleteCommand},
        {FVIRTKEY, VK_F2, EditCommand},
        {FVIRTKEY | FCONTROL, 'A', SelectAllCommand},
        {FVIRTKEY | FCONTROL, VK_OEM_PLUS, LargerCommand},
        {FVIRTKEY | FCONTROL, VK_ADD, LargerCommand},
        {FVIRTKEY | FCONTROL, VK_OEM_MINUS, SmallerCommand},
        {FVIRTKEY | FCONTROL, VK_SUBTRACT, SmallerCommand},
        {FVIRTKEY, VK_RETURN, EnterCommand},
    };
    static HACCEL table = nullptr;  // one for all lists, until the program ends
    if (!table) table = CreateAcceleratorTableW(keys, static_cast<int>(std::size(keys)));
    const Alive alive(this);
    const auto key = static_cast<unsigned>(message->wParam);
    constexpr int bindableKeys =
        Keys_Copy | Keys_Paste | Keys_Insert | Keys_Delete | Keys_SelectAll | Keys_F2;
    const bool isForShortcuts =
        message->message == WM_KEYDOWN && (UsesKey(bindableKeys, key) ? !WantsKey(key) : HasShortcutBegun());
    if (table && !isForShortcuts && TranslateAcceleratorW(m_hWnd, table, message)) return TRUE;
    return !alive || CWnd::PreTranslateMessage(message);
}

void WVariableItemListBox::OnDeleteCommand() {
    if (WritePending() && DeselectHiddenRows()) onDeleteItem.Fire();
}

// The mouse

void WVariableItemListBox::EndPress() {
    marks.pressed = -1;
    if (GetCapture() == this) TmsReleaseCapture();
}

void WVariableItemListBox::OnMouseMove(UINT flags, CPoint point) {
    const Alive alive(this);
    CWnd::OnMouseMove(flags, point);
    if (!alive || rows.empty()) return;
    if (marks.pressed >= 0 && !(flags & MK_LBUTTON)) EndPress();
    if (IsItem(marks.pressed)) {
        if (!Glazier::IsDrag(pressPoint, point) || !onBeginDrag.GetEventBind()->IsBound()) return;
        const int dragged = std::exchange(marks.pressed, -1);
        SelectItem({}, dragged);
        if (!alive) return;
        SetDraggedIndex(dragged, TmsWindows::GetLastPress().number);
        onBeginDrag.Fire();
        return;
    }
    if (std::exchange(mousePoint, point) == point) return;
    TRACKMOUSEEVENT request{.dwFlags = TME_LEAVE, .hwndTrack = m_hWnd};
    TrackMouseEvent(&request);
    UpdateHot(point);
}

void WVariableItemListBox::OnMouseLeave() {
    const Alive alive(this);
    CWnd::OnMouseLeave();
    if (!alive) return;
    mousePoint = {-1, -1};
    SetHotItem(-1);
}

void WVariableItemListBox::OnLButtonDown(UINT flags, CPoint point) {
    const Alive alive(this);
    CWnd::OnLButtonDown(flags, point);
    if (alive) SetFocus();
    if (!alive || !m_hWnd || rows.empty()) return;
    if (IsOverAddRowsRow(point)) return onAddItem.Fire();
    UpdateHot(point);
    if (!alive) return;
    if (GetCloseButtonRect().PtInRect(point)) {
        SelectItem({}, hotIndex);
        if (alive) onDeleteItem.Fire();
        return;
    }
    SetDraggedIndex(-1);
    marks.pressed = -1;
    editsAtRelease = false;
    pressPoint = point;
    const int index = HitTest(point);
    if (index < 0) return SetSelection({.movesCurrent = false}, {});

    SetCapture();
    marks.pressed = index;
    marks.anchor = !(flags & MK_SHIFT) ? -1 : IsItem(marks.anchor) ? marks.anchor : marks.current;
    if (multipleSelect && IsItem(marks.anchor))
        SelectRange({}, marks.anchor, index);
    else
        SelectItem({.toggles = multipleSelect && (flags & MK_CONTROL)}, index);
}

// Selects the item for a context menu that may follow. If it is selected already, the menu is for all
// selected items.
void WVariableItemListBox::OnRButtonDown(UINT flags, CPoint point) {
    const Alive alive(this);
    CWnd::OnRButtonDown(flags, point);
    if (alive) SetFocus();
    const int index = alive && m_hWnd ? HitTest(point) : -1;
    if (index >= 0 && !IsSelected(index)) SelectItem({}, index);
}

// The second press may begin a drag, so the editor only opens at the release.
void WVariableItemListBox::OnLButtonDblClk(UINT flags, CPoint point) {
    const Alive alive(this);
    UpdateHot(point);
    // The first click may have deleted an item by its close button. The second one must not delete or edit
    // the item that has taken its place.
    if (!alive || GetCloseButtonRect().PtInRect(point) || IsOverAddRowsRow(point)) return;
    const int index = HitTest(point);
    const bool extends = multipleSelect && flags & (MK_CONTROL | MK_SHIFT);
    if (TmsControls::SelectsAgain(IsSelected(index) && selection.size() == 1, extends)) {
        OnLButtonDown(flags, point);
    } else {
        SetCapture();
        marks.pressed = index;
        pressPoint = point;
    }
    // If several items can be selected, a double click with Ctrl or Shift only changes the selection.
    if (alive) editsAtRelease = IsItem(marks.pressed) && !extends;
}

void WVariableItemListBox::OnLButtonUp(UINT, CPoint) {
    if (editsAtRelease && IsItem(marks.pressed))
        PostMessage(BeginEditMessage, static_cast<WPARAM>(marks.pressed));
    EndPress();
}

// Ends the press, because another window or program may get the release of the button.
void WVariableItemListBox::OnCaptureChanged(CWnd*) { marks.pressed = -1; }

BOOL WVariableItemListBox::OnMouseWheel(UINT, short delta, CPoint) {
    if (IsDown(VK_MENU)) {
        mouseWheelRotation.WriteAtOnce(delta);
        return TRUE;
    }
    constexpr UINT wholePage = 0xFFFFFFFF;
    UINT lines = 0;
    SystemParametersInfoW(SPI_GETWHEELSCROLLLINES, 0, &lines, 0);
    if (rows.empty()) return TRUE;
    const bool isPage = lines == wholePage;
    const int steps = TmsWindows::CountWheelSteps(wheelRemainder, delta,
                                                  isPage ? 1 : static_cast<int>(std::min(lines, 100u)));
    if (steps) ScrollTo(ScrollPosition() - steps * (isPage ? GetPageHeight() : GetLineHeight()));
    return TRUE;
}

void WVariableItemListBox::OnSetFocus(CWnd* former) {
    const Alive alive(this);
    CWnd::OnSetFocus(former);
    if (!alive) return;
    Invalidate(FALSE);  // selected items look different with the focus
    // The container passes the keys to its focus item. This must be the list, even if the focus returns from
    // an editor or from another window.
    if (_ICmnUI_UIItemContainer* const container = GetItemContainer())
        container->SetFocusItem(this, NavigateBy_NativeFocus);
}

void WVariableItemListBox::OnKillFocus(CWnd* next) {
    const Alive alive(this);
    CWnd::OnKillFocus(next);
    if (alive) Invalidate(FALSE);
}

void WVariableItemListBox::OnEnable(BOOL) {
    Default();
    Invalidate(FALSE);
}
