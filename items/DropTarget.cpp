#include "items/DropTarget.h"

#include "core/FrameWorkMgrPriv.h"
#include "core/IFrameWrkMgr.h"
#include "items/CustMarker.h"
#include "items/DragMgr.h"
#include "items/IUIItem.h"
#include "items/UIItemContainerWnd.h"
#include "uiconfig/GlobalItemProperties.h"

WDragMgr* WCmnUIDropTarget::GetDragMgr() const {
    auto* manager = dynamic_cast<_ICmnUI_FrameWrkMgr*>(container.GetFrameWrkMgr());
    return manager && manager->GetFrameWorkMgrPriv() ? &manager->GetFrameWorkMgrPriv()->DragMgr() : nullptr;
}

DWORD WCmnUIDropTarget::OnDataEnter(CWnd* window, TmsClip::DataPtr data, DWORD keyState, CPoint point) {
    return OnDataOver(window, data, keyState, point);
}

DWORD WCmnUIDropTarget::GetItemEffect(_ICmnUI_UIItem* item, DWORD keyState) const {
    WDragMgr* drag = GetDragMgr();
    if (!drag || container.IsLayoutContainer()) return WDragMgr::Refused;
    if (item && item->GetGUID() == drag->GetItemGuid()) return WDragMgr::Refused;
    if (drag->GetItemProperties() && drag->GetItemProperties()->IsExcludedFrom(container.GetContainerKind())) return WDragMgr::Refused;
    return (keyState & MK_CONTROL) || drag->IsNotRemovable() ? DROPEFFECT_COPY : DROPEFFECT_MOVE;
}

// An item may open its flyout, so that the drag can go on in there.
void WCmnUIDropTarget::EnterItem(_ICmnUI_UIItem* item) {
    hovered = item;
    if (!item) return;
    WDragMgr* drag = GetDragMgr();
    item->DragEnter(drag ? drag->GetItemGuid() : TmsStringT<wchar_t>());
    MSG message;
    while (PeekMessageW(&message, nullptr, WM_PAINT, WM_PAINT, PM_REMOVE)) DispatchMessageW(&message);
}

DWORD WCmnUIDropTarget::OnDataOver(CWnd*, TmsClip::DataPtr data, DWORD keyState, CPoint point) {
    const bool isItem = data.Has(TmsClip::formats::Drovak());
    _ICmnUI_UIItem* item = container.ItemFromPoint(point, true);
    const CWnd::Alive alive(&container);
    DWORD effect = DROPEFFECT_NONE;
    if (isItem) effect = GetItemEffect(item, keyState);
    else if (_ICmnUI_UIItem* asked = item ? item : container.AsUIItem())
        effect = static_cast<DWORD>(asked->_GetDropEffect(&container, data, keyState, point));
    if (!alive) return DROPEFFECT_NONE;

    if (isItem && item != hovered) EnterItem(item);
    if (!alive) return DROPEFFECT_NONE;
    if (effect == DROPEFFECT_LINK) return effect;
    if (!isItem || effect == DROPEFFECT_NONE) WCmnUI_CustMarker::Remove();
    else if (effect != WDragMgr::Refused && !container.ShowInsertionMarker(point)) effect = WDragMgr::Refused;
    return effect;
}

void WCmnUIDropTarget::OnDragLeave(CWnd*) {
    hovered = nullptr;
    WCmnUI_CustMarker::Remove();
}

bool WCmnUIDropTarget::OnDataDrop(CWnd*, TmsClip::DataPtr data, DWORD effect, CPoint point) {
    hovered = nullptr;
    return container.HandleDrop(data, effect, point) != 0;
}
