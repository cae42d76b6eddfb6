#pragma once

#include <vector>

#include "items/DockPosition.h"
#include "platform/glazier/layout-properties.h"

class _ICmnUI_UIItemContainer;
class _ICmnUI_UIItem;

namespace Framework {
class IWindowMover;
class ILayoutMgr;
}  // namespace Framework

// Base of the layout managers of item containers.
class WCmnUI_ItemLayoutMgr {
public:
    explicit WCmnUI_ItemLayoutMgr(_ICmnUI_UIItemContainer& container, int itemGap = 0, int rowGap = 0)
        : container(container), itemGap(itemGap), rowGap(rowGap) {}
    virtual ~WCmnUI_ItemLayoutMgr() = default;

    // Arranges the items. The resulting changes are not recorded as changes made by the user.
    bool LayoutWithFrameStateCleared(CRect rect, Framework::IWindowMover* mover);
    // Shows the separators that an earlier layout has hidden, and lets the container choose its orientation
    // again.
    void ResetRejectedSeparators();
    bool HasVerticalStretchItem();

protected:
    // An item that takes part in the layout, or a separator that an earlier layout has hidden.
    struct Entry {
        _ICmnUI_UIItem* item;
        unsigned index;  // index in the result of GetItems
        bool isSeparator;
        Framework::LayoutProperties properties;

        bool StretchesHorizontally() const;
        bool StretchesVertically() const;
    };

    virtual Framework::ILayoutMgr& AsLayoutMgr() = 0;
    virtual std::vector<_ICmnUI_UIItem*> GetItems() const;  // of the current mode
    std::vector<Entry> MeasureItems(CMNUI_DOCK_POSITION dock) const;
    static Framework::LayoutProperties MeasureSeparator(_ICmnUI_UIItem& separator, CMNUI_DOCK_POSITION dock);
    static void SetRejected(_ICmnUI_UIItem& separator, bool rejected);
    // Separators at the end are not shown.
    static size_t CountWithoutTrailingSeparators(const std::vector<Entry>& entries);
    // Shows the visible items. Hides all others, so that none of their windows or pop-ups stays on the
    // screen.
    void ShowVisibleItems(Framework::IWindowMover& mover) const;
    int GetIconSize() const;
    void CountStretchingItems(const std::vector<Entry>& entries);
    bool IsVertical() const;
    CMNUI_DOCK_POSITION MeasureDock() const;  // top if the layout is horizontal, else left

    _ICmnUI_UIItemContainer& container;
    int itemGap;
    int rowGap;
    int horizontalStretchCount = 0;
    int verticalStretchCount = 0;
    bool measureNeeded = true;
    Framework::LayoutProperties measured;
};
