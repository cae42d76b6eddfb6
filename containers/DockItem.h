#pragma once

#include "items/DockPosition.h"
#include "platform/glazier/metrics.h"

class _ICmnUI_UIItem;

namespace Framework {

class IDockSource;
class IDockTarget;

// An item that can be dragged and docked: a view, a view host, a toolbar or a floating frame.
class IDockItem {
public:
    using Str = TmsStringT<wchar_t>;

    virtual void GetCategory(Str& category) = 0;
    virtual IDockSource* GetDockSource() = 0;  // null: the item cannot be moved out of its container
    virtual void GetGuid(Str& guid) = 0;
    virtual bool CanDockAt(DockPosition position) = 0;
    virtual bool MatchesCategory(const Str& category) = 0;
    virtual bool PrefersFill() = 0;
    virtual _ICmnUI_UIItem* AsUIItem() = 0;
    virtual void SetDockPosition(DockPosition position) = 0;
    virtual void SetDockTarget(IDockTarget* target) = 0;
    virtual void GetScreenRect(CRect& rect) = 0;
    virtual void GetLayoutProperties(LayoutProperties& properties) = 0;
    virtual bool SharesFillSpace() = 0;
    virtual const Glazier::IMetrics& GetLayoutMetrics() const = 0;

protected:
    ~IDockItem() = default;
};

}  // namespace Framework
