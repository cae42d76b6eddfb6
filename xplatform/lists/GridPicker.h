#pragma once

#include "binding/List.h"
#include "frames/IUserInterfaceMgr.h"
#include "items/ClassicControl.h"
#include "xplatform/ItemBase.h"
#include "xplatform/lists/WindowLessItemMixinHost.h"
#include "xplatform/lists/XmlListItemModel.h"

namespace Framework::UI::Experimental {

// The element "gridPickerEx": the pictures or texts of a list as cells, of which one is the current item.
class WGridPicker : public ClassicControl<WGridPicker, WCmnUI_LabeledControl, WItemBase> {
public:
    using Base = ClassicControl<WGridPicker, WCmnUI_LabeledControl, WItemBase>;

    explicit WGridPicker(WCmnUI_GlobalItemProperties& properties);
    ~WGridPicker() override;
    static BindingMap GetBindingMap();

    int CreateItem(_ICmnUI_UIItemContainer& container) override;
    using Base::CreateItem;
    void DestroyItem() override;
    IPlatformElement* GetPlatformElement() override { return element ? element->GetElement() : nullptr; }
    Glazier::IMixinHost* GetMixinHost() override { return mixinHost.get(); }
    ImageList GetImageList() override { return images; }
    void InvalidateLayoutMetrics() override;
    int OnItemKeyDown(unsigned key, unsigned repeat, unsigned flags) override;
    void OnFocusOut() override;

protected:
    int GetDefaultToolbarControlLength(const Glazier::IMetrics&) const override { return Measure().cx; }
    LayoutProperties CalculateLayoutProperties(CMNUI_DOCK_POSITION dock) override;
    void PerformLayoutInRect(CRect rect, IWindowMover& mover) override;
    void OnColorSchemeChanged() override;

private:
    void RebuildRows();
    void ApplyCurrentItem();
    void ApplyCellSize();
    void ApplyScheme();
    void UpdateLayout();  // requests a layout if the size has changed
    CSize Measure() const;
    CSize GetCellExtent() const;
    CRect PaintCell(SkCanvas* canvas, int row) const;
    void Pick(int row);

    ITamsoBinding<WCmnUI_List> items;
    ITamsoBinding<WCmnUI_ListItem> currentItem;
    ITamsoBinding<CSize> cellSize;  // without the room around the picture
    ITamsoBinding<CSize> gridSize;  // columns, rows
    IEventBinding onItemSelected;
    WCmnUI_List shownItems;                     // copy of `items`, to find the focused row in a changed list
    ImageList images;                           // the picture of each row, by the row's GUID
    int currentRow = 0;                         // equals the number of rows if no row is current
    std::optional<WCmnUI_ListItem> markedItem;  // reached by a key, but not picked yet
    IUserInterfaceMgr::Task unmarkTask;         // removes the mark unless the focus has returned
    CSize measuredSize;                         // at the last layout
    std::unique_ptr<IPlatformListBoxControl> element;
    std::unique_ptr<CrossplatformWindowLessItemMixinHost> mixinHost;
    std::shared_ptr<WXmlListItemModel> model;
};

}  // namespace Framework::UI::Experimental
