/*
 * Extends the dock item interface with what an element needs from its container window: saving the
 * layout, docking, collapsing and access to the platform window.
 */
#pragma once

#include "containers/AbstractDockItem.h"
#include "items/DockPosition.h"
#include "platform/elements/records.h"
#include "platform/glazier/images.h"

class IVisual;
class WXmlCompositeNode;
class _ICmnUI_UIItemContainer;

// A container window, as seen by its element.
class ICompositeItem : public Framework::Internal::IAbstractDockItem {
public:
    virtual Framework::ImageList GetImageList() = 0;
    virtual void SaveLayout(WXmlCompositeNode& node) = 0;
    virtual void SetDock(DockPosition position) = 0;
    virtual void SetCollapsed(bool collapsed) = 0;
    virtual void SetParentVisual(IVisual* visual) = 0;
    virtual void InvalidateLayout() = 0;
    virtual void GetPlatformWindow(Framework::PEHandle& window) = 0;
    virtual _ICmnUI_UIItemContainer* AsItemContainer() = 0;

protected:
    // Protected and not virtual, so nobody can delete a container through this interface.
    ~ICompositeItem() = default;
};
