#pragma once

#include "binding/List.h"
#include "controls/PreviewWindow.h"
#include "items/ClassicControl.h"
#include "platform/glazier/timer.h"
#include "platform/tmsctl/cell-combo.h"

// The elements "cellCombo" and "comboBoxOrCellComboBox": a combo that shows the current item of a list and
// drops down a grid of all items. The item under the pointer, or the one selected by a key, becomes
// `currentPreview` after a short delay.
class WCmnUI_CellCombo
    : public ClassicControl<WCmnUI_CellCombo, WCmnUI_LabeledControl, WCmnUI_UIItem_Wnd, WCellComboBox> {
public:
    explicit WCmnUI_CellCombo(WCmnUI_GlobalItemProperties& properties);
    ~WCmnUI_CellCombo() override;

    static BindingMap GetBindingMap();

    // The control as an item of its container
    int CreateItem(CWnd* parent) override;
    using WCmnUI_UIItem::CreateItem;
    void SetOrientation(CMNUI_DOCK_POSITION position) override;
    int WantReturn() const override { return GetDropDown()->GetGridPicker() != nullptr; }
    int OnItemKeyDown(unsigned key, unsigned repeat, unsigned flags) override;
    void InvalidateLayoutMetrics() override;
    void AcceptVisitor(WCmnUI_AbstractItemVisitor& visitor) override;

    // Overrides of WCellComboBox, and the handler of the preview timer
    void PaintSelection(CDC& dc, const CRect& rect) override;
    void PaintDisabledState(CDC& dc, const CRect& rect) override;
    void PaintCell(CDC& dc, int cell, const CRect& rect, int state, Framework::Theme::ARGB color) override;
    void OnCCBNSelEndOk() override;
    void OnOk() override { Ok(); }
    void OnCancel() override { Cancel(); }
    void OnCCBNOtherButton() override;
    void OnCCBNEyedropper() override;
    void OnCCBNCloseUp() override;
    void OnCCBNDropDown() override;
    void OnCCBNCellHot(int cell) override;
    void OnCCBNSetFocus() override;
    bool GetCellTooltip(int cell, TmsStringT<wchar_t>& text) override;
    TmsStringT<wchar_t> GetSelectionText() override;
    virtual void OnPreviewTimer();

protected:
    Framework::LayoutProperties CalculateLayoutProperties(CMNUI_DOCK_POSITION dock) override;
    void PerformLayoutInRect(CRect rect, Framework::IWindowMover& mover) override;
    void UpdateAvailableForShowAmbiguous() override;

private:
    void OnItemsChanged();
    void OnCurrentItemChanged();
    void OnOtherBtnTextChanged() { SetOtherButtonText(otherBtnText); }
    void OnShowPreviewChanged();
    void UpdateDroppedSize();
    void UpdateCellSize();
    void HidePreview();
    const WCmnUI_ListItem* ItemAt(int cell) const;  // null: no item for this cell

    ITamsoBinding<WCmnUI_List> items;
    ITamsoBinding<WCmnUI_ListItem> currentItem;
    ITamsoBinding<CSize> gridSize;            // largest number of columns and rows
    ITamsoBinding<CSize> cellSize;            // (0,0): computed from the items
    ITamsoBinding<CSize> previewContentSize;  // size of the preview for items that do not set it
    ITamsoBinding<TmsStringT<wchar_t>> otherBtnText;
    ITamsoBinding<int> showPreview;
    ITamsoBinding<int> autoSizeToDisplayFullBitmap;
    ITamsoBinding<int> autoStretchItemWidth;
    IEventBinding onInvokeOtherBtn;
    IEventBinding onInvokeEyedropper;
    ITamsoBinding<WCmnUI_ListItem> currentPreview;
    IEventBinding onApply;
    IEventBinding onCancelPreview;

    WCmnUI_List shownItems;  // the items at the last update of the cells
    WCmnUI_PreviewWindow preview;
    CSize controlSize;  // in pixels; used with autoSizeToDisplayFullBitmap
    WTimer previewTimer;
    int hoveredCell = 0;
};
