/*
 * Lets window-arranging code query, tile, combine and close a frame through an abstract interface,
 * without including the element-tree class WFrameWindow that implements it.
 */
#pragma once

#include "containers/DockItem.h"
#include "containers/IDockHost.h"
#include "containers/IViewHost.h"
#include "platform/elements/records.h"

namespace Framework::Internal {

// A frame or dialog, for code that arranges windows.
class IFrameWindow {
public:
    using Str = TmsStringT<wchar_t>;

    virtual const Str& GetId() const = 0;
    virtual PEHandle GetNativeHandle() = 0;
    virtual bool IsFlyout() = 0;
    virtual Str GetCaption() = 0;
    virtual void ConstrainSizingRect(unsigned edge, RECT* rect) = 0;
    // Can return null, as WFrameWindow's own implementation does for each item, so check the
    // result before use.
    virtual IFrameWindow* FloatItem(IDockItem* item, CPoint start, CPoint current, const CRect* rect) = 0;
    virtual void Close() = 0;
    virtual void Tile(const Str& category, bool horizontal) = 0;
    virtual IViewHost* CombineViewHosts(const Str& category) = 0;
    virtual std::vector<IDockHost*> GetDockHosts(const Str& category) = 0;
    virtual std::vector<IViewHost*> GetViewHosts(const Str& category) = 0;

protected:
    // Protected and non-virtual, so code outside the hierarchy cannot delete a frame through a
    // pointer to this interface.
    ~IFrameWindow() = default;
};

}  // namespace Framework::Internal
