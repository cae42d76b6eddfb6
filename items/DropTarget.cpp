#include "items/DropTarget.h"

#include <algorithm>

#include "commandbars/BarDataMgr.h"
#include "commandbars/BarInstance.h"
#include "core/FrameWorkMgrPriv.h"
#include "core/IFrameWrkMgr.h"
#include "items/CustMarker.h"
#include "items/DragMgr.h"
#include "items/DropSource.h"
#include "items/IUIItem.h"
#include "items/UIItemContainerWnd.h"
#include "uiconfig/GlobalItemProperties.h"

namespace {

// Whether the item opens this bar, directly or through other menus. The bar refuses such an item: with the
// item inside, there may be no way left to open the bar.
bool IsOpenedBy(Framework::Internal::IBarInstance* bar, WCmnUI_GlobalItemProperties& item) {
    WCmnUI_BarDataMgr* const bars = bar ? BarDataMgrOf(item.GetFrameworkManager()) : nullptr;
    if (!bars || !item.HasFlyoutBarRef()) return false;
    TmsStringT<wchar_t> guid;
    bar->GetGuid(guid);
    const TmsStringT<wchar_t>& opened = item.GetFlyoutBarRef();
    return EqualsNoCase(opened, guid) ||
           std::ranges::any_of(bars->GetFlyoutBarGuids(opened),
                               [&](const auto& inner) { return EqualsNoCase(inner, guid); });
}

DWORD GetItemDragEffect(WCmnUI_UIItemContainerWnd& container, const _ICmnUI_UIItem* item, DWORD keyState) {
    const WDragMgr* const drag = DragMgrOf(container.GetFrameWrkMgr());
    if (!drag || container.IsLayoutContainer() || drag->IsDraggedItem(item)) return DROPEFFECT_ITEM_REFUSED;
    WCmnUI_GlobalItemProperties* const properties = drag->GetItemProperties();
    if (properties && properties->IsExcludedFrom(static_cast<unsigned>(container.GetContainerKind())))
        return DROPEFFECT_ITEM_REFUSED;
    // Only bars accept items. Other containers host docked bars, panels and documents. A drop in a gap
    // between these does nothing (DROPEFFECT_ITEM_REFUSED), because the user has probably just missed a
    // docked bar. A drop on a panel or document (DROPEFFECT_NONE) may remove the dragged item from its bar,
    // or put a copy on a new bar.
    auto* const bar = dynamic_cast<Framework::Internal::IBarInstance*>(&container);
    if (!bar) return item ? DROPEFFECT_NONE : DROPEFFECT_ITEM_REFUSED;
    if (properties && IsOpenedBy(bar, *properties)) return DROPEFFECT_ITEM_REFUSED;
    return (keyState & MK_CONTROL) || !drag->IsRemovable() ? DROPEFFECT_COPY : DROPEFFECT_MOVE;
}

// Hides the dragged picture during the call: the item may open a flyout, which has to be painted first.
void NotifyDragEnter(_ICmnUI_UIItem& item, const WCmnUI_Guid& dragged) {
    CImageList::DragShowNolock(FALSE);
    item.DragEnter(dragged);
    MSG message;
    while (PeekMessageW(&message, nullptr, WM_PAINT, WM_PAINT, PM_REMOVE)) DispatchMessageW(&message);
    CImageList::DragShowNolock(TRUE);
}

}  // namespace

DWORD WCmnUIDropTarget::OnDataEnter(CWnd* window, TmsClip::DataPtr data, DWORD keyState, CPoint point) {
    return OnDataOver(window, data, keyState, point);
}

DWORD WCmnUIDropTarget::OnDataOver(CWnd* window, TmsClip::DataPtr data, DWORD keyState, CPoint point) {
    const bool isItemDrag = data.Has(TmsClip::formats::Drovak());
    auto* const container = dynamic_cast<WCmnUI_UIItemContainerWnd*>(window);
    if (!container) return isItemDrag ? DROPEFFECT_ITEM_REFUSED : DROPEFFECT_NONE;

    _ICmnUI_UIItem* const item = container->ItemFromPoint(point, true);
    DWORD effect = DROPEFFECT_NONE;
    if (isItemDrag)
        effect = GetItemDragEffect(*container, item, keyState);
    else if (_ICmnUI_UIItem* const receiver = item ? item : container->AsUIItem())
        effect = static_cast<DWORD>(receiver->_GetDropEffect(window, data, keyState, point));

    // Only dragged items open menus, not files on their way to the document.
    if (std::exchange(hoveredItem, item) != item && item && isItemDrag) {
        const CWnd::Alive alive(container);
        const WDragMgr* const drag = DragMgrOf(container->GetFrameWrkMgr());
        NotifyDragEnter(*item, drag ? drag->GetItemGuid() : WCmnUI_Guid());
        if (!alive) return DROPEFFECT_NONE;  // the container was destroyed, and this drop target with it
    }

    if (effect == DROPEFFECT_LINK) return effect;
    if (!isItemDrag || effect == DROPEFFECT_NONE || effect == DROPEFFECT_ITEM_REFUSED)
        WCmnUI_CustMarker::Delete();
    else if (!container->ShowInsertionMarker(point))
        effect = DROPEFFECT_ITEM_REFUSED;
    return effect;
}

void WCmnUIDropTarget::OnDragLeave(CWnd*) {
    hoveredItem = nullptr;
    WCmnUI_CustMarker::Delete();
}

bool WCmnUIDropTarget::OnDataDrop(CWnd* window, TmsClip::DataPtr data, DWORD effect, CPoint point) {
    hoveredItem = nullptr;
    auto* const container = dynamic_cast<WCmnUI_UIItemContainerWnd*>(window);
    return container && container->HandleDrop(data, effect, point) != DROPEFFECT_NONE;
}
