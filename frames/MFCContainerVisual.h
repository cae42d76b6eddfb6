#pragma once

#include <memory>

#include "containers/CompositeItemVisualChild.h"
#include "frames/Container.h"
#include "frames/MFCVisual.h"

class WCmnUI_GlobalItemProperties;

// The visual of an inner node of a layout. It creates the container's window.
class WMFCContainerVisual : public WMFCVisual {
public:
    explicit WMFCContainerVisual(WContainer* container) : WMFCVisual(container), container(container) {}
    ~WMFCContainerVisual() override;

    void Update() override;
    TmsStringT<wchar_t> GetFocusId() override;
    Framework::ILayoutItem* GetLayoutItem() override;
    Framework::PEHandle GetNativeHandle() override;

    // WCmnUI_TmpItemBundle
    int ShowItem(Framework::IWindowMover* mover) override;
    _ICmnUI_UIItem* GetItem(int horizontal, bool create) override;
    int OnOrientationChanged(unsigned, bool) override { return 1; }
    int CreateItem(_ICmnUI_UIItemContainer*) override { return 0; }
    int DestroyItems(bool detach) override;

    ICompositeItemVisualChild* GetContainerWindow() const { return window; }

protected:
    int PlaceItem(_ICmnUI_UIItem*&) override { return 0; }

private:
    WContainer* container;
    ICompositeItemVisualChild* window = nullptr;  // this object deletes the window
};

// Creates item properties for a container or bar that is not defined as an item, and registers them with the
// data context.
WCmnUI_GlobalItemProperties* CreateContainerItemProperties(_ICmnUI_FrameWrkMgr* manager,
                                                           const WCmnUI_Guid& guid, const WXmlNode& node,
                                                           IDataContext* context);
