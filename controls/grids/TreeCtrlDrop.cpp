// Dragging into a tree and out of it. The data source gets a DropData record, and sets its `effect` to what a
// drop would do.
#include "controls/grids/TreeCtrl.h"

LRESULT WCmnUI_TreeCtrl::OnBeginDrag(NMTREEVIEWW* drag) {
    const Alive alive(this);
    const bool isBound = onBeginDrag.GetEventBind()->IsBound();
    SelectItem(drag->itemNew.hItem);
    if (alive) onBeginDrag.Fire();
    return isBound;
}

Framework::DropDataPtr WCmnUI_TreeCtrl::MakeDropRecord(TmsClip::DataPtr data, CPoint point,
                                                       HTREEITEM& item) const {
    item = HitTest(point);  // also finds the item if the point is beside its label
    if (!RecordOf(item)) item = nullptr;
    return std::make_shared<Framework::DropData>(std::move(data), NodeOf(item), item ? L"item" : L"none", 0);
}

DWORD WCmnUI_TreeCtrl::TrackDrag(ITamsoBinding<Framework::DropDataPtr>& property, TmsClip::DataPtr data,
                                 CPoint point) {
    HTREEITEM item = nullptr;
    const Framework::DropDataPtr record = MakeDropRecord(std::move(data), point, item);
    const Alive alive(this);
    property.SetAndUpdate(record);
    if (!alive || !m_hWnd) return record->effect;
    SelectDropTarget(record->effect ? item : nullptr);
    if (record->effect)
        UpdateAutoScroll(point);
    else
        autoScrollTimer.Stop();
    return record->effect;
}

// Scrolls the tree while the pointer is near its upper or lower edge.
void WCmnUI_TreeCtrl::UpdateAutoScroll(CPoint point) {
    constexpr unsigned interval = 40;
    const int zone = static_cast<int>(AskTree(TVM_GETITEMHEIGHT));
    CRect client;
    GetClientRect(&client);
    const bool isAtTop = point.y < zone;
    if (!isAtTop && point.y < client.bottom - zone) return autoScrollTimer.Stop();
    autoScrollCode = isAtTop ? SB_LINEUP : SB_LINEDOWN;
    if (!autoScrollTimer.IsRunning()) autoScrollTimer.Start(interval);
}

void WCmnUI_TreeCtrl::OnAutoScroll() {
    AskTree(WM_VSCROLL, autoScrollCode);
    if (Next(nullptr, TVGN_DROPHILITE)) SelectDropTarget(HitTest(CursorPoint()));
}

DWORD WCmnUI_TreeCtrl::DragEnter(CWnd*, TmsClip::DataPtr data, DWORD, CPoint point) {
    return TrackDrag(onDragEnter, std::move(data), point);
}

DWORD WCmnUI_TreeCtrl::DragOver(CWnd*, TmsClip::DataPtr data, DWORD, CPoint point) {
    return TrackDrag(onDragOver, std::move(data), point);
}

void WCmnUI_TreeCtrl::DragLeave() {
    autoScrollTimer.Stop();
    SelectDropTarget(nullptr);
    onDragLeave.Fire();
}

bool WCmnUI_TreeCtrl::Drop(CWnd*, TmsClip::DataPtr data, DWORD effect, CPoint point) {
    autoScrollTimer.Stop();
    SelectDropTarget(nullptr);
    HTREEITEM item = nullptr;
    const Framework::DropDataPtr record = MakeDropRecord(std::move(data), point, item);
    record->effect = effect;
    onDrop.WriteAtOnce(record);
    return record->effect != 0;
}
