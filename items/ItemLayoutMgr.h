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

// What the managers of item containers share.
class WCmnUI_ItemLayoutMgr {
public:
    explicit WCmnUI_ItemLayoutMgr(_ICmnUI_UIItemContainer& container, int itemGap = 0, int rowGap = 0)
        : container(container), itemGap(itemGap), rowGap(rowGap) {}
    virtual ~WCmnUI_ItemLayoutMgr() = default;

    // Arranges without recording lengths and hidden states as changes of the user.
    bool LayoutWithFrameStateCleared(CRect rect, Framework::IWindowMover* mover);
    // Shows the separators that an earlier layout rejected, and lets the container choose its orientation
    // again.
    void ResetRejectedSeparators();
    bool HasVerticalStretchItem();

protected:
    // An item that can be shown: rejected separators are measured as if they were.
    struct Entry {
        _ICmnUI_UIItem* item;
        unsigned index;  // among all items of the mode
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
    // Separators at the end, and everything behind the first of them, are not shown.
    static size_t CountWithoutTrailingSeparators(const std::vector<Entry>& entries);
    // An item that has no place may still have a window, or an open pop-up.
    void ShowVisibleItems(Framework::IWindowMover& mover) const;
    int GetIconSize() const;
    void CountStretchingItems(const std::vector<Entry>& entries);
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
