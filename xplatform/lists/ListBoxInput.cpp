#include "frames/IUserInterfaceMgr.h"
#include "items/IUIItemContainerData.h"
#include "items/ItemIterator.h"
#include "items/UIItemContainer.h"
#include "platform/windows/desktop.h"
#include "xplatform/lists/ListBox.h"

#include <algorithm>

namespace Framework::UI::Experimental {
namespace {

using TmsUtils::GetWeak;

constexpr unsigned typingPause = 2000;
constexpr auto controlKey = static_cast<uint32_t>(ControlModifier::List);
constexpr int keyDown = 1;

}  // namespace

// The mouse

void WListBox::OnItemClicked(const TmsItemIndex& index, int column, CPoint point,
                             IPlatformListBoxControl::Click click) {
    using Click = IPlatformListBoxControl::Click;
    const auto alive = GetWeak<WCmnUI_UIItem>(this);
    const RowId row = IdOf(index);
    if (isDropList) {
        if (click != Click::Second) Activate();
    } else {
        onItemClick.Fire();
    }
    if (alive && element && click == Click::OnCurrent) OpenEditorOnClick(Find(row), column, point);
}

void WListBox::OnItemActivated(const TmsItemIndex& index) {
    if (index.IsValid() && !isDropList) Activate();  // a drop list did so at the first click
}

// Only rows can be dragged. Otherwise changing the width of a column, or dragging the header of a group,
// would drag the selected row.
void WListBox::OnMouseDragStart(CPoint start) {
    TmsItemIndex row;
    if (element) element->HitTest(row, start);
    if (!row.IsValid()) return;
    const ListItem* const item = UsesVirtualRows() ? nullptr : model->ItemFromIndex(row);
    if (!item || !item->isGroup) onBeginDrag.Fire();
}

void WListBox::OnContextMenu(const IPlatformElement::ContextMenuEvent& event, EventResult& result) {
    const auto alive = GetWeak<WCmnUI_UIItem>(this);
    if (!WritePending()) return;
    DeselectHiddenRows();
    if (!alive) return;
    contextMenu.Update(false);  // the source may have another menu for each row
    IUserInterfaceMgr* const uiMgr = alive ? GetUIMgr() : nullptr;
    if (!uiMgr || !element || contextMenu->IsEmpty()) return;
    const CPoint point(event.x, event.y);
    const CRect origin = element->GetElement()->ScreenToClient(CRect(point, CSize()));
    TmsItemIndex row;
    element->GetCurrentItem(row);  // the menu key opens the menu for this row
    CRect rect;
    if (row.IsValid()) element->GetItemRect(rect, row, -1);
    if (!CRect(rect.left, rect.top, rect.right + 1, rect.bottom + 1).PtInRect(origin.TopLeft())) {
        element->HitTest(row, origin.TopLeft());
        rect = CRect();
        if (row.IsValid()) element->GetItemRect(rect, row, -1);
    }
    if (!rect.IsRectEmpty()) rect = element->GetElement()->ClientToScreen(rect);
    result.SetHandled();
    uiMgr->ShowFlyoutMenu(contextMenu, point, GetDataContext(), rect);
}

// Keys

void WListBox::OnKey(const IPlatformElement::KeyEvent& event, EventResult& result) {
    hotTimer.Start(std::max<int>(hotTrackInterval, 0));
    if (event.type != keyDown || !element) return;
    result.SetHandled();
    switch (event.key) {
        case VK_UP:
            return element->IsAtFirstItem() ? FocusSibling(false) : void();
        case VK_DOWN:
            return element->IsAtLastItem() ? FocusSibling(true) : void();
        case VK_DELETE:
            if (WritePending() && DeselectHiddenRows()) onDeleteItem.Fire();
            return;
        case VK_F2:
            return editorDialog.IsEmpty() ? EditSelectedRow() : void();
        default:
            if (event.modifiers != controlKey) return SearchByTyping(event.text);
            if (event.key == 'C') onCopyItem.Fire();
    }
}

// Selects the row that a delegate of the source finds for the letters typed since the last pause. Without
// this delegate, typing selects nothing.
void WListBox::SearchByTyping(const Str& text) {
    if (text.IsEmpty() || text.GetAt(0) < L' ') return;
    typedText += text;
    typingTimer.Start(typingPause);
    TmsItemIndex current;
    element->GetCurrentItem(current);
    Row row = kNoRow;
    const auto first = static_cast<Row>(std::max(NumberOf(current), 0));
    if (!SearchToIndex(typedText, row, first, kNoRow) || row > 0x7FFFFFFF) return;
    const TmsItemIndex found = IndexOfNumber(static_cast<long long>(row));
    if (!found.IsValid()) return;
    element->ClearSelection();
    element->SelectItem(found);
    element->EnsureVisible(found);
    WriteSelection();
}

void WListBox::OnTypingPaused() {
    typingTimer.Stop();
    typedText = {};
}

void WListBox::FocusSibling(bool forward) {
    WListBox* sibling = FindSibling(forward);
    if (!sibling) return;
    const auto alive = GetWeak<WCmnUI_UIItem>(sibling);
    element->ClearSelection();
    WriteSelection();
    if (!alive || !sibling->element) return;
    sibling->element->ClearSelection();
    sibling->element->TakeFocus();
    if (!alive || !sibling->element) return;
    const TmsItemIndex row = sibling->IndexOfNumber(forward ? 0 : sibling->model->leafCount - 1);
    sibling->element->SelectItem(row);
    sibling->element->SetCurrentItem(row);
    sibling->element->EnsureVisible(row);
    sibling->WriteSelection();
}

// The next or previous visible, enabled list in the same container that has rows and "siblingNavigation".
// Null: there is none, or this list has no "siblingNavigation".
WListBox* WListBox::FindSibling(bool forward) {
    _ICmnUI_UIItemContainer* container = siblingNavigation ? GetItemContainer() : nullptr;
    _ICmnUI_UIItemContainerData* data = container ? container->GetContainerData() : nullptr;
    if (!data) return nullptr;
    WCmnUI_ItemIterator walk(data, data->GetCurrentModeGuid());
    walk.SetCreatesItems(false);
    walk.Start();
    WListBox* previous = nullptr;
    bool hasPassedThis = false;
    for (_ICmnUI_UIItem* item; walk.NextItem(&item, IsHorizontal());) {
        auto* list = dynamic_cast<WListBox*>(item);
        if (list == this) {
            if (!forward) return previous;
            hasPassedThis = true;
        } else if (list && list->siblingNavigation && list->element && list->model->leafCount > 0 &&
                   list->IsItemVisible() && list->IsItemEnabled()) {
            if (hasPassedThis) return list;
            previous = list;
        }
    }
    return nullptr;
}

void WListBox::OnFocusIn() {
    lastHotRow = {};
    hotTimer.Start(std::max<int>(hotTrackInterval, 0));
    Base::OnFocusIn();
}

void WListBox::OnFocusOut() {
    Base::OnFocusOut();
    hotTimer.Stop();
}

}  // namespace Framework::UI::Experimental
