#pragma once

namespace Framework {

class IDockItem;

// The container of a docked item, which can release the item.
class IDockSource {
public:
    virtual bool ReleaseDockItem(IDockItem* item) = 0;  // false: not in this container

protected:
    ~IDockSource() = default;
};

}  // namespace Framework
