#pragma once

#include <vector>

#include "containers/DockTarget.h"
#include "platform/mfc/values.h"
#include "platform/utils/string.h"

class ICompositeItem;
class IElement;

namespace Framework::Internal {

class IBarInstance;
class IDockHost;
class IViewHost;

// Any container window, as docking sees it.
class IAbstractDockItem {
public:
    virtual ICompositeItem* AsCompositeItem() = 0;
    // `AsBarInstance`, `AsViewHost` and `AsDockHost` return null unless the window is of that kind.
    virtual IBarInstance* AsBarInstance() = 0;
    virtual IViewHost* AsViewHost() = 0;
    virtual IDockHost* AsDockHost() = 0;
    virtual void GetGuid(TmsStringT<wchar_t>& guid) = 0;
    virtual void GetScreenRect(CRect& rect) = 0;
    virtual IAbstractDockItem* GetParentComposite() = 0;
    virtual int IndexInParent() = 0;
    virtual void SetPendingInsertIndex(int index) = 0;  // index of the next child to be inserted
    virtual void ReorderChildren(const std::vector<IElement*>& elements) = 0;
    virtual std::vector<DropZone> CollectDropZones(IDockItem* item) = 0;

protected:
    ~IAbstractDockItem() = default;
};

class IAbstractDockItemCoupler {
public:
    virtual IAbstractDockItem* GetAbstractDockItem() = 0;
    virtual const IAbstractDockItem* GetAbstractDockItem() const = 0;

protected:
    ~IAbstractDockItemCoupler() = default;
};

}  // namespace Framework::Internal
