#pragma once

#include <memory>

#include "containers/TrackerWnd.h"
#include "items/DockPosition.h"
#include "items/LayoutMgr.h"

class WSplitterItem;
class _ICmnUI_UIItem;

// Lays out two panes and the bar between them, and moves the bar. The near pane is at the side that is passed
// to SetOrientation. It keeps its size when the room changes, if possible. The far pane gets the rest.
class WSplitLayoutMgr : public Framework::ILayoutMgr {
public:
    explicit WSplitLayoutMgr(WSplitterItem& splitter) : splitter(splitter) {}

    void Measure(Framework::LayoutProperties& properties) override;
    int GetHeightForWidth(int width, bool minimum) override;
    int GetWidthForHeight(int, bool) override { return 0; }
    void ResetMeasure() override {}
    bool Arrange(CRect& rect, Framework::IWindowMover* mover) override;

    void SetOrientation(DockPosition side, bool isDrawer);
    void SetStoredPosition(int units);
    int GetPosition() const { return currentPosition; }
    const CRect& GetBar() const { return bar; }
    bool IsSideBySide() const { return system->IsTransposed(); }

    bool BeginDrag(CPoint point);  // false: not on the bar, or the bar cannot move
    void Drag(CPoint point);
    bool EndDrag();  // true: the bar has moved
    void CancelDrag();
    bool IsDragging() const { return dragging; }
    bool CanMove() const { return minimumPosition < maximumPosition; }

private:
    enum class Drawer { Open, Closed, Initial };

    void ReturnFocus();
    void RescalePositions();  // scales the positions when the screen's density has changed
    int BarThickness() const;
    bool IsVisible(_ICmnUI_UIItem* pane) const;
    void FindPanes();
    CRect GetMargins() const;
    Framework::LayoutProperties MeasurePane(_ICmnUI_UIItem& pane, int width) const;
    int DivideRoom(CSize room);  // returns the near pane's size, and finds out how far the bar can move
    void ResizeFrameForDrawer();
    void FitFixedWindow();
    void PlacePane(_ICmnUI_UIItem* pane, int size, CRect& room, Framework::IWindowMover& mover);

    WSplitterItem& splitter;
    _ICmnUI_UIItem* nearPane = nullptr;
    _ICmnUI_UIItem* farPane = nullptr;
    std::unique_ptr<WTrackerWnd> tracker;
    CPoint pressPoint;
    HWND formerFocus = nullptr;  // had the focus before the drag, and gets it back
    int delta = 0;               // positive: the near pane grows
    bool dragging = false;
    int minimumPosition = 0;
    int maximumPosition = -1;
    int requestedPosition = 0;  // 0: the near pane gets its preferred size
    int currentPosition = 0;
    int dpi = 96;  // density of the screen; the positions are in its pixels
    CRect bar;     // empty unless both panes are visible
    const CoordinateSystem* system = &CoordinateSystem::Get(0);
    bool nearFirst = true;
    bool isDrawer = false;
    Drawer drawer = Drawer::Initial;
    int shownPanes = -1;  // -1: not measured yet
};
