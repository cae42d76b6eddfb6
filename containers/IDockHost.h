#pragma once

#include "containers/AbstractDockItem.h"
#include "items/Orientation.h"

namespace Framework::Internal {

// Lines up its children along one axis. Items of the accepted categories can be docked into it.
class IDockHost : public IAbstractDockItemCoupler {
public:
    using Str = TmsStringT<wchar_t>;

    virtual Orientation GetHostOrientation() = 0;
    // The size that the host keeps for a child, in pixels of the screen; (0, 0): none. The functions with
    // "Stored" in their names use pixels at 96 dpi instead.
    virtual CSize GetChildSize(const Str& guid) = 0;
    virtual CSize GetStoredChildSize(const Str& guid) = 0;
    virtual void SetChildSize(const Str& guid, CSize pixels, bool relayout) = 0;
    virtual void SetStoredChildSize(const Str& guid, CSize size, bool relayout) = 0;
    // `size`: the length that the item gets along the host's axis. If `size` is 0, an item with the `dock`
    // "fill" gets the remaining room. Any other item then becomes as long as the smaller one of its present
    // width and height: a panel from the left side, for example, keeps its thickness at the bottom.
    // `size` is ignored in a row of toolbars. An item that is already a child of this host also ignores
    // `size` and keeps its stored size, unless the item was docked as "fill".
    virtual bool DockItem(int index, const Str& dock, IDockItem* item, int size) = 0;
    // Puts the child at `index` and the item into a new host that is perpendicular to this one.
    virtual IDockHost* DockBeside(int index, bool before, IDockItem* item) = 0;
    virtual IDockHost* WrapInNewDockHost() = 0;
    virtual IDockHost* DockAtEdge(bool before, IDockItem* item) = 0;
    virtual std::vector<IAbstractDockItem*> GetChildren() = 0;  // the visible ones
    virtual bool IsDockable() = 0;

    // Called by programs that use this library, never by the library itself.
    virtual IDockHost* GetDocumentParentHost() = 0;
    virtual IAbstractDockItem* GetChildAt(int index) = 0;

protected:
    ~IDockHost() = default;
};

}  // namespace Framework::Internal
