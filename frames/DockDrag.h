#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "containers/DockTarget.h"

class WUserInterfaceMgr;

// The drag of a panel, view or toolbar over the places where it can be dropped.
class DockDrag {
public:
    explicit DockDrag(WUserInterfaceMgr& manager) : manager(manager) {}

    void Begin(Framework::IDockItem* item, CPoint start);
    bool DragOver(CPoint point);
    bool Drop(CPoint point);  // drops the item onto the target under the pointer
    void Cancel();

private:
    struct Zone : DropZone {
        std::weak_ptr<const bool> lifetime;  // of the target, which may close meanwhile
    };
    struct State {
        Framework::IDockItem* item = nullptr;
        std::weak_ptr<const bool> itemLifetime;
        CPoint start;
        std::vector<Zone> zones;
        std::optional<Zone> current;
    };

    void CollectZones();
    void LeaveZone();

    WUserInterfaceMgr& manager;
    State state;
};
