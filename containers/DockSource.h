#pragma once

namespace Framework {

class IDockItem;

// Holds a docked item and lets go of it.
class IDockSource {
public:
    virtual bool ReleaseDockItem(IDockItem* item) = 0;  // false: it is not here, and the docking is given up

protected:
    ~IDockSource() = default;
};

}  // namespace Framework
