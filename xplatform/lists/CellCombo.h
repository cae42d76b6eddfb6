/*
 * Declares a combo box that is a bound control and the owner of its own pop-up dialog at once. The
 * bindings feed the private Compute methods, whose results go into `popup`; the overrides for
 * layout and for the pop-up read them from there. The platform element exists only between
 * CreateItem and DestroyItem, so methods that can be called outside that time check it first.
 */
#pragma once

#include "binding/List.h"
#include "buttons/PopupDialogOwner.h"
#include "items/ClassicControl.h"
#include "platform/elements.h"
#include "xplatform/ItemBase.h"
#include "xplatform/lists/CellComboBoxDS.h"

namespace Framework::UI::Experimental {

// The element "cellComboEx": shows the current item of a list, and opens a grid of all items. Adds the
// definitions of its pop-up to the program's UI document.
class WCellCombo : public ClassicControl<WCellCombo, WCmnUI_LabeledControl, WItemBase>,
                   public IPopupDialogOwner {
public:
    using Base = ClassicControl<WCellCombo, WCmnUI_LabeledControl, WItemBase>;

    explicit WCellCombo(WCmnUI_GlobalItemProperties& properties);
    static BindingMap GetBindingMap();

    int CreateItem(_ICmnUI_UIItemContainer& container) override;
    using Base::CreateItem;
    void DestroyItem() override;
    int EnableItem(int enable) override;
    int OnItemKeyDown(unsigned key, unsigned repeat, unsigned flags) override;
    // Null until creation has succeeded and again after destruction, so callers have to check it.
    IPlatformElement* GetPlatformElement() override { return element ? element->GetElement() : nullptr; }
    int GetItemAppearance(CMNUI_ITEM_APPEARANCE& appearance) const override;
    void InvalidateLayoutMetrics() override;

    // IPopupDialogOwner
    PEHandle PopupGetOwnerWindow() override {
        return element ? element->GetElement()->GetHandle() : PEHandle();
    }
    IDataContext* PopupGetDataContext() override { return GetDataContext(); }
    void PopupGiveOwnerFocus() override;
    bool PopupIsList() override { return true; }
    void PopupOnDestroy() override;
    LayoutProperties PopupGetLayoutProperties() override;
    CRect PopupGetOwnerWindowRect() override { return element ? element->GetOwnerWindowRect() : CRect(); }

protected:
    LayoutProperties CalculateLayoutProperties(CMNUI_DOCK_POSITION dock) override;
    void PerformLayoutInRect(CRect rect, IWindowMover& mover) override;
    void UpdateAvailableForShowAmbiguous() override;

private:
    void ClosePopup();
    void OnItemsChanged();
    void ApplyCurrentItem();
    void ComputePopupGridSize();
    void ComputePopupCellSize();
    void SetContentSize(CSize pixels);
    void WritePopupDocument();
    void OpenPopup();
    bool HasPicture();
    CRect GetPictureMargins() const;
    void PaintFace(SkCanvas* canvas);
    // The size is empty without an element, as cells may be measured before the combo is created.
    CSize GetFaceSize() const { return element ? element->GetContentRect().Size() : CSize(); }

    ITamsoBinding<WCmnUI_List> items;
    ITamsoBinding<WCmnUI_ListItem> currentItem;
    // The binding map sets (1, 8) as default: a single column with eight rows.
    ITamsoBinding<CSize> gridSize;  // columns, rows
    ITamsoBinding<CSize> previewContentSize;
    ITamsoBinding<CSize> cellSize;  // (0,0): computed from the items
    IEventBinding onInvokeOtherBtn;
    ITamsoBinding<Str> otherBtnText;
    ITamsoBinding<int> showPreview;
    // If not 0, the combo takes its fixed size from the picture instead of the usual layout.
    ITamsoBinding<int> autoSizeToDisplayFullBitmap;
    ITamsoBinding<WCmnUI_ListItem> currentPreview;
    // If not 0, cells are fitted to the width of the combo; otherwise the pop-up starts from the
    // width of a cell.
    ITamsoBinding<int> autoStretchItemWidth;
    IEventBinding onApply;
    IEventBinding onCancelPreview;

    // Shared because the data source of the pop-up is given it too. It exists from construction
    // on, so it is used without a check for null; its `context` tells whether the pop-up is open.
    std::shared_ptr<CellComboPopup> popup = std::make_shared<CellComboPopup>();
    CSize contentSize;  // the picture with its margins, in pixels; used with autoSizeToDisplayFullBitmap
    // Its handlers point back to this combo, which therefore owns it alone.
    std::unique_ptr<IPlatformCellComboControl> element;
};

}  // namespace Framework::UI::Experimental
