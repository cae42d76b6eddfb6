#pragma once

#include "core/Modifiers.h"
#include "platform/mfc/values.h"

namespace Framework {

class IDockItem;
class IDockTarget;

}  // namespace Framework

// One place where a dragged item can be dropped.
struct DropZone {
    CRect rect;         // in screen coordinates
    unsigned code = 0;  // lets the target recognize the zone
    Framework::IDockTarget* target = nullptr;
};

namespace Framework {

// Takes dropped items and shows where they would go.
class IDockTarget {
public:
    virtual void DragEnter(const DropZone& zone, IDockItem* item) = 0;
    virtual bool DragOver(const DropZone& zone, IDockItem* item, CPoint start, CPoint current) = 0;
    virtual void DragLeave(const DropZone& zone, IDockItem* item) = 0;
    virtual bool AcceptsModifiers(Modifier modifiers) = 0;
    virtual bool Drop(const DropZone& zone, IDockItem* item, CPoint start, CPoint current) = 0;

protected:
    ~IDockTarget() = default;
};

}  // namespace Framework
