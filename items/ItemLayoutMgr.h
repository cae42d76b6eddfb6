#pragma once

#include "items/DockPosition.h"
#include "platform/glazier.h"

class _ICmnUI_UIItemContainer;
class _ICmnUI_UIItem;

namespace Framework {
class IWindowMover;
class ILayoutMgr;
}

// What the managers of item containers share.
class WCmnUI_ItemLayoutMgr {
public:
    explicit WCmnUI_ItemLayoutMgr(_ICmnUI_UIItemContainer& container, int itemGap = 0, int rowGap = 0)
        : container(container), itemGap(itemGap), rowGap(rowGap) {}
    virtual ~WCmnUI_ItemLayoutMgr() = default;

    // Arranges without recording lengths and hidden states as changes of the user.
    bool LayoutWithFrameStateCleared(CRect rect, Framework::IWindowMover* mover);
    // Shows the separators that an earlier layout rejected, and lets the container choose its orientation again.
    void ResetRejectedSeparators();
    bool HasVerticalStretchItem();

protected:
    virtual Framework::ILayoutMgr& AsLayoutMgr() = 0;
    bool IsVertical() const;
    CMNUI_DOCK_POSITION MeasureDock() const;  // top for horizontal containers, else left

    _ICmnUI_UIItemContainer& container;
    int itemGap;
    int rowGap;
    int horizontalStretchCount = 0;
    int verticalStretchCount = 0;
    bool measureNeeded = true;
    Framework::LayoutProperties measured;
};
