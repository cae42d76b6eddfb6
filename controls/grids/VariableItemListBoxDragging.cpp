// Drags over the list. The data source gets a DropData record, and sets its `effect` to what a drop would do.
// If one of the list's own items is dragged, and the effect is not 0, the item changes its place during the
// drag already.
#include <algorithm>

#include "controls/grids/VariableItemListBox.h"
#include "platform/ole/foreign.h"
#include "platform/windows/input.h"

namespace {

constexpr unsigned autoScrollInterval = 40, hoverDelay = 1500;

}  // namespace

Framework::DropDataPtr WVariableItemListBox::MakeDropData(CPoint point, TmsClip::DataPtr data,
                                                          DWORD keyState) const {
    const int index = HitTest(point);
    const WXmlNode target = index < 0 ? WXmlNode() : RowAt(index).node.Clone(true);
    return std::make_shared<Framework::DropData>(std::move(data), target, L"item", keyState);
}

void WVariableItemListBox::SetDraggedIndex(int index, unsigned press) {
    draggedIndex = index;
    dragPress = press;
    ownDrag.Release();
}

// Remembers the data object with which one of the list's own items is dragged. If another data object enters
// the list later, the item's drag has ended outside the list. A fast pointer may have left the list before
// the drag began. Then the next drag that enters the list may belong to another press, or to another program.
void WVariableItemListBox::RecognizeDrag(const TmsClip::DataPtr& data) {
    if (!IsItem(draggedIndex) || !data.GetDataObject()) return;
    IDataObject* const object = data.GetDataObject()->GetIDataObject();
    IDataObject* const known = ownDrag.GetIDataObject();
    const bool isOwn = known ? object == known
                             : (!dragPress || dragPress == TmsWindows::GetLastPress().number) &&
                                   !dynamic_cast<TmsOle::ForeignData*>(object);
    if (!isOwn) return SetDraggedIndex(-1);
    if (!known) ownDrag.Attach(object);
}

DWORD WVariableItemListBox::DragEnter(CWnd*, TmsClip::DataPtr data, DWORD keyState, CPoint point) {
    isDropTargetActive = true;
    RecognizeDrag(data);
    if (!IsItem(draggedIndex) && HitTest(point) >= 0) hoverTimer.Start(hoverDelay);
    const Framework::DropDataPtr record = MakeDropData(point, std::move(data), keyState);
    onDragEnter.SetAndUpdate(record);
    return record->effect;
}

DWORD WVariableItemListBox::DragOver(CWnd*, TmsClip::DataPtr data, DWORD keyState, CPoint point) {
    const Framework::DropDataPtr record = MakeDropData(point, std::move(data), keyState);
    const Alive alive(this);
    onDragOver.SetAndUpdate(record);
    if (!alive) return record->effect;

    const int target = FindItemByGuid(record->target);
    if (IsItem(draggedIndex)) {
        dragPoint = point;
        if (record->effect) MoveDraggedItem(point, target);
        return record->effect;
    }
    if (target < 0 || target != marks.current)
        hoverTimer.Stop();
    else if (!hoverTimer.IsRunning())
        hoverTimer.Start(hoverDelay);
    if (target >= 0) SetCurrentItem(target);
    if (alive && target >= 0) SetHotItem(target);
    return record->effect;
}

// Moves the dragged item only if it ends up close to the pointer. Otherwise items of different height would
// jump to and fro.
void WVariableItemListBox::MoveDraggedItem(CPoint point, int target) {
    if (target < 0) target = Count() - 1;
    if (!IsItem(marks.current) || !IsItem(target)) return;
    const CRect place = GetItemRect(target);
    const int height = GetItemRect(marks.current).Height();
    const bool moves = (marks.current > target && std::abs(place.top - point.y) < height) ||
                       (marks.current < target && std::abs(point.y - place.bottom) < height);
    const Alive alive(this);
    if (moves) {
        reorderTarget = RowAt(target).node;
        MoveItem(marks.current, target);
        SetCurrentItem(target);
        if (alive) SetHotItem(target);
    }
    if (alive) UpdateAutoScroll(point);
}

// The selected items stay selected.
void WVariableItemListBox::MoveItem(int from, int to) {
    const auto first = rows.begin() + std::min(from, to), last = rows.begin() + std::max(from, to) + 1;
    std::rotate(first, from < to ? first + 1 : last - 1, last);
    for (int& index : selection)
        if (index == from)
            index = to;
        else if (from < index && index <= to)
            --index;
        else if (to <= index && index < from)
            ++index;
    selectionSet = {selection.begin(), selection.end()};
    marks.SetCurrent(to);
    rowsByGuid.clear();
    LayoutItems();
    Invalidate(FALSE);
}

void WVariableItemListBox::StopDragTimers() {
    autoScrollTimer.Stop();
    hoverTimer.Stop();
}

void WVariableItemListBox::DragLeave() {
    StopDragTimers();
    const Alive alive(this);
    if (IsItem(draggedIndex) && IsItem(marks.current) && marks.current != draggedIndex) {
        MoveItem(marks.current, draggedIndex);
        SetCurrentItem(draggedIndex);
        if (alive) SetHotItem(draggedIndex);
    }
    if (!alive) return;
    reorderTarget = {};
    isDropTargetActive = false;
    Invalidate(FALSE);
    onDragLeave.Fire();
}

bool WVariableItemListBox::Drop(CWnd*, TmsClip::DataPtr data, DWORD, CPoint point) {
    StopDragTimers();
    isDropTargetActive = false;
    const Framework::DropDataPtr record = MakeDropData(point, std::move(data), 0);
    if (reorderTarget.IsValid()) record->target = reorderTarget;
    if (!record->target.IsValid()) return false;

    const Alive alive(this);
    onDrop.WriteAtOnce(record);
    if (!alive) return true;
    SetDraggedIndex(-1);
    reorderTarget = {};
    EndPress();
    const int hit = HitTest(point), index = hit < 0 ? Count() - 1 : hit;
    SetHotItem(index);
    if (alive) SetCurrentItem(index);
    if (alive) SelectItem({}, marks.current);
    return true;
}

// Scrolls the list while the pointer is near its upper or lower edge, the faster the nearer it is.
void WVariableItemListBox::UpdateAutoScroll(CPoint point) {
    const int height = ClientSize().cy;
    const Row& edge = point.y > height / 2 ? rows.back() : rows.front();
    const int zone = edge.bottom - edge.top;
    const bool isAtBottom = point.y > height - zone, isAtTop = point.y < zone;
    const bool isAtEnd = marks.current == Count() - 1 || (marks.current == 0 && ScrollPosition() == 0);
    if (ContentHeight() < height || (!isAtBottom && !isAtTop) || isAtEnd) return autoScrollTimer.Stop();
    autoScrollStep = isAtBottom ? (zone + point.y - height) / 2 : (point.y - zone) / 2;
    if (!autoScrollTimer.IsRunning()) autoScrollTimer.Start(autoScrollInterval);
}

void WVariableItemListBox::OnAutoScrollTimer() {
    hoverTimer.Stop();
    const Alive alive(this);
    ScrollTo(ScrollPosition() + autoScrollStep);
    if (alive) MoveDraggedItem(dragPoint, HitTest(dragPoint));  // the rows move under the resting pointer
}

void WVariableItemListBox::OnHoverTimer() {
    hoverTimer.Stop();
    OnEditCommand();
}
