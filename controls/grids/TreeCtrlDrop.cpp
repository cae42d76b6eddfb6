// Dragging into a tree and out of it. What happens is up to the source, which sets the effect in the record.
#include "controls/grids/TreeCtrl.h"

LRESULT WCmnUI_TreeCtrl::OnBeginDrag(NMTREEVIEWW* drag) {
    const Alive alive(this);
    SelectItem(drag->itemNew.hItem);
    if (alive) onBeginDrag.Fire();
    return 0;
}

Framework::DropDataPtr WCmnUI_TreeCtrl::MakeDropRecord(TmsClip::DataPtr data, CPoint point,
                                                       HTREEITEM& item) const {
    UINT hit = 0;
    item = HitTest(point, &hit);
    if (!(hit & TVHT_ONITEM) || !RecordOf(item)) item = nullptr;
    return std::make_shared<Framework::DropData>(std::move(data), NodeOf(item), item ? L"item" : L"none", 0);
}

DWORD WCmnUI_TreeCtrl::TrackDrag(ITamsoBinding<Framework::DropDataPtr>& property, TmsClip::DataPtr data,
                                 CPoint point) {
    HTREEITEM item = nullptr;
    const Framework::DropDataPtr record = MakeDropRecord(std::move(data), point, item);
    const Alive alive(this);
    property = record;
    if (alive) property.Update(true);
    if (alive && m_hWnd) SelectDropTarget(record->effect ? item : nullptr);
    return record->effect;
}

DWORD WCmnUI_TreeCtrl::DragEnter(CWnd*, TmsClip::DataPtr data, DWORD, CPoint point) {
    return TrackDrag(onDragEnter, std::move(data), point);
}

DWORD WCmnUI_TreeCtrl::DragOver(CWnd*, TmsClip::DataPtr data, DWORD, CPoint point) {
    return TrackDrag(onDragOver, std::move(data), point);
}

void WCmnUI_TreeCtrl::DragLeave() {
    SelectDropTarget(nullptr);  // nothing will be dropped there
    onDragLeave.Fire();
}

bool WCmnUI_TreeCtrl::Drop(CWnd*, TmsClip::DataPtr data, DWORD effect, CPoint point) {
    SelectDropTarget(nullptr);
    HTREEITEM item = nullptr;
    const Framework::DropDataPtr record = MakeDropRecord(std::move(data), point, item);
    record->effect = effect;
    const Alive alive(this);
    onDrop = record;
    if (alive) onDrop.Update(true);
    return record->effect != 0;
}
