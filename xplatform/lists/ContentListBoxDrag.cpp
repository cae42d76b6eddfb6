#include "xplatform/lists/ContentListBox.h"

#include <utility>

namespace Framework::UI::Experimental {

// A drag that begins on a row

void WContentListBox::OnBeginDrag(int row) {
    // Both the row and its pressed part, such as the caption, begin a drag. Only the first one counts.
    if (std::exchange(marks.pressed, -1) < 0) return;
    // The data source drags the selected row, so this row must be selected first.
    if (ActivateRow(static_cast<Index>(row))) onBeginDrag.Fire();
}

// Drags over the list

DropDataPtr WContentListBox::MakeDropData(const DragEvent& event) {
    const Index index = RowFromY(event.y);
    const TmsClip::DataPtr data = event.data ? TmsClip::DataPtr(*event.data) : TmsClip::DataPtr();
    return std::make_shared<DropData>(data, index == noRow ? WXmlNode() : GetPaintedNode(index), L"item", 0);
}

WContentListBox::DropTarget WContentListBox::ComputeDropTarget(const DropDataPtr& data, int y) {
    const int index = data->target.Attribute(L"@index").GetInt(-1);
    DropTarget target;
    target.row = index < 0 ? -1 : IndexToRow(static_cast<Index>(index));
    if (target.row < 0) return target;
    const CRect rect = GetRowRect(target.row);
    const int part = rect.Height() / (useOverDropPosition ? 3 : 2);
    const int endOfAbove = rect.top + part, endOfOn = useOverDropPosition ? endOfAbove + part : endOfAbove;
    if (y < rect.top || y > rect.bottom) return target;
    target.position = y <= endOfAbove ? DropTarget::Above
                      : y <= endOfOn  ? DropTarget::OnRow
                                      : DropTarget::Below;
    return target;
}

void WContentListBox::StopAutoScroll() {
    autoScrollTimer.Stop();
    isAutoScrolling = false;
}

void WContentListBox::OnDragEnterEvent(const DragEvent& event, EventResult& result) {
    result.value = 0;
    const DropDataPtr data = MakeDropData(event);
    onDragEnter.SetAndUpdate(data);
    result.value = data->effect;
}

void WContentListBox::OnDragOverEvent(const DragEvent& event, EventResult& result) {
    result.value = 0;
    const Alive alive = GetWeakThis();
    const DropDataPtr data = MakeDropData(event);
    if (!alive || !data->target.IsValid()) return;
    dropTarget = ComputeDropTarget(data, event.y);

    // The data source may refuse this drop position. In a tree, the source also sets the indentation of the
    // drop mark.
    dropPosition.WriteAtOnce(CSize(dropTarget.position, data->target.Attribute(L"@index").GetInt(-1)));
    if (alive) dropPosition.Notify();
    if (alive) dropPosition.Update(false);
    if (!alive) return;
    const CSize answer = dropPosition;
    if (answer.cx == 0) dropTarget.position = DropTarget::None;
    dropTarget.level = answer.cy;

    ensureVisible.WriteState(-1);
    if (!alive) return;
    StopAutoScroll();
    onDragOver.SetAndUpdate(data);
    result.value = data->effect;
    result.handled = true;
    if (alive) InvalidateItem(false);
}

void WContentListBox::OnDragLeaveEvent(EventResult& result) {
    constexpr unsigned left = 2;
    const Alive alive = GetWeakThis();
    onDragLeave.Fire();
    result.value = left;
    if (!alive) return;
    StopAutoScroll();
    ensureVisible.WriteState(-1);
    if (!alive) return;
    dropTarget.row = -1;
    dropTarget.position = DropTarget::None;
    InvalidateItem(false);
}

void WContentListBox::OnDropEvent(const DragEvent& event, EventResult& result) {
    result.value = 0;
    StopAutoScroll();
    const Alive alive = GetWeakThis();
    const DropDataPtr data = MakeDropData(event);
    if (!alive || !data->target.IsValid()) return;
    onDrop.WriteAtOnce(data);
    if (alive) {
        dropTarget = DropTarget();
        InvalidateItem(false);
    }
    result.value = data->effect;
    result.handled = true;
}

}  // namespace Framework::UI::Experimental
