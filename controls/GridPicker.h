#pragma once

#include "binding/List.h"
#include "items/ClassicControl.h"
#include "items/KeysIfBound.h"
#include "platform/tmsctl/grid-picker.h"

// The element "gridPicker": cells with the entries of a list, from which the user selects one or several.
class WCmnUI_GridPicker
    : public ClassicControl<WCmnUI_GridPicker, WCmnUI_LabeledControl, WCmnUI_UIItem_Wnd, WMultiSelectGrid> {
public:
    explicit WCmnUI_GridPicker(WCmnUI_GlobalItemProperties& properties);

    static BindingMap GetBindingMap();

    // The control as an item of its container
    bool WantsKey(unsigned key) override { return UsesKey(KeysIfBound(onDeleteKey, Keys_Delete), key); }
    int CreateItem(CWnd* parent) override;
    using WCmnUI_UIItem::CreateItem;

    // The window
    const AFX_MSGMAP* GetMessageMap() const override;
    void GPNDblClk() override { onDoubleClick.Fire(); }
    bool GPNBeginDrag() override;
    void GPPaintCell(CDC& dc, int cell, const CRect& rect, Framework::Theme::ARGB color) override;
    bool IsCellValid(int cell) override { return cell >= 0 && cell < items->GetCount(); }
    void SelectedCellsChanged() override;

protected:
    int GetDefaultToolbarControlLength(const Glazier::IMetrics& metrics) const override {
        return Measure(metrics).cx;
    }
    Framework::LayoutProperties CalculateLayoutProperties(CMNUI_DOCK_POSITION dock) override;
    void ReleaseCell(int cell) override;

private:
    void ApplyGrid();
    void OnGridChanged();
    void OnItemsChanged();
    void ShowBoundSelection();
    void SelectItemsAgain(bool selectedByUser);
    WCmnUI_List GetMarkedItems();
    void OnLButtonDown(UINT flags, CPoint point);
    bool DeselectHiddenItems();
    void OnKeyDown(UINT key, UINT repeat, UINT flags);
    int GetGridCells() const { return static_cast<int>(gridSize->cx * gridSize->cy); }
    bool NeedsRoomForScrollBar() const;
    CSize Measure(const Glazier::IMetrics& metrics) const;

    ITamsoBinding<WCmnUI_List> items;
    ITamsoBinding<WCmnUI_List> selectedItems;
    ITamsoBinding<CSize> cellSize;  // in pixels at 96 dpi
    ITamsoBinding<CSize> gridSize;  // columns, rows
    ITamsoBinding<int> isItemsSelectable;
    ITamsoBinding<int> isScrollable;
    ITamsoBinding<int> hasGridBorder;
    IEventBinding onDoubleClick;
    IEventBinding onDrag;
    IEventBinding onDeleteKey;
    WCmnUI_List shownItems;  // the items at the last update of the cells
    CSize shownGrid;         // gridSize at the last ApplyGrid
    bool hasRoomForScrollBar = false;
};
