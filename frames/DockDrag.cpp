#include "frames/DockDrag.h"

#include <algorithm>

#include "frames/UserInterfaceMgr.h"
#include "items/IUIItem.h"
#include "platform/utils/typing.h"
#include "platform/windows/desktop.h"

void DockDrag::Begin(Framework::IDockItem* item, CPoint start) {
    const auto* dragged = dynamic_cast<TmsUtils::LifetimeTracked*>(item->AsUIItem());
    if (!dragged) return;
    state = {item, dragged->GetLifetimeToken(), start, {}, {}};
    CollectZones();
}

void DockDrag::CollectZones() {
    state.zones.clear();
    WFrameWindow* main = manager.GetMainFrame();
    if (!main) return;
    for (const DropZone& zone : main->CollectDockTargets(state.item))
        if (const auto* target = dynamic_cast<TmsUtils::LifetimeTracked*>(zone.target))
            state.zones.push_back({zone, target->GetLifetimeToken()});
}

void DockDrag::LeaveZone() {
    const auto left = std::exchange(state.current, {});
    if (left && !left->lifetime.expired()) left->target->DragLeave(*left, state.item);
}

bool DockDrag::DragOver(CPoint point) {
    if (state.itemLifetime.expired()) return Cancel(), false;
    const auto isDestroyed = [](const Zone& zone) { return zone.lifetime.expired(); };
    if (std::ranges::any_of(state.zones, isDestroyed)) {  // the remaining targets may have moved
        LeaveZone();
        CollectZones();
    }
    const Framework::Modifier modifiers = Framework::GetModifiers();
    const auto under = std::ranges::find_if(state.zones, [&](const DropZone& zone) {
        return zone.rect.PtInRect(point) && zone.target->AcceptsModifiers(modifiers);
    });
    if (under == state.zones.end()) return LeaveZone(), false;
    const bool isSame =
        state.current && state.current->target == under->target && state.current->code == under->code;
    if (!isSame) {
        LeaveZone();
        state.current = *under;
        under->target->DragEnter(*under, state.item);
    }
    return state.current->target->DragOver(*state.current, state.item, state.start, point);
}

bool DockDrag::Drop(CPoint point) {
    const State drag = std::exchange(state, {});
    FinishTyping();  // commits text that is being typed, which may close the dragged panel
    return drag.current && !drag.current->lifetime.expired() && !drag.itemLifetime.expired() &&
           drag.current->target->Drop(*drag.current, drag.item, drag.start, point);
}

void DockDrag::Cancel() {
    LeaveZone();
    state = {};
}
