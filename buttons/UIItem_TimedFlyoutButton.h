#pragma once

#include "buttons/UIItem_CommandDropDownButton.h"
#include "items/ItemIterator.h"

class WCmnUI_BarDataMgr;

// Shows one item of its flyout bar and runs that item when clicked. If the user holds the button down, the
// bar opens, and another item can be chosen.
class WCmnUI_UIItem_TimedFlyoutButton : public WCmnUI_UIItem_CommandDropDownButton {
public:
    int OnDDBDropDown() override;
    virtual bool AvoidChangingTooltipText() { return false; }
    int StartHoldTimer() override;
    int StopHoldTimer() override;

    unsigned GetCommandID() const override;
    int GetCaptionText(TmsStringT<wchar_t>& text) const override;
    int GetLongPromptText(TmsStringT<wchar_t>& text) const override;
    int GetToolTipText(TmsStringT<wchar_t>& text) const override;
    int GetToolTipHeaderText(TmsStringT<wchar_t>& text) const override;
    int GetToolTipGuid(TmsStringT<wchar_t>& text) const override;
    int GetFirstShortCutKeyText(TmsStringT<wchar_t>& text) const override;
    int ShowShortCutOnToolTipHeader() const override { return showFlyout; }
    int GetIcon(TmsStringT<wchar_t>& icon) const override;
    int EnableItem(int enable) override;
    void UpdateItem() override;
    int InitItem(CMNUI_ITEM_INIT_INFO* info) override;
    int SetTool(unsigned commandId) override;
    int GetItemAppearance(CMNUI_ITEM_APPEARANCE& appearance) const override;
    CMNUI_ITEM_CATEGORY GetItemCategory() const override { return CMNUI_ITEM_TIMED_FLYOUT; }
    void OnItemTimer() override;
    int OnItemKeyDown(unsigned key, unsigned repeat, unsigned flags) override;
    void DragEnter(const WCmnUI_Guid& guid) override;
    void AcceptVisitor(WCmnUI_AbstractItemVisitor& visitor) override;
    void OnClick() override;

protected:
    void DrawUIItem(const Framework::DCXCDC& dc) override;
    Framework::LayoutProperties CalculateLayoutProperties(CMNUI_DOCK_POSITION dock) override;

    // Calls `visit` for each available item of the flyout bar until `visit` returns true. Returns false if it
    // never did.
    bool FindInFlyoutBar(TmsUtils::function_view<bool(_ICmnUI_ItemBundle&)> visit);
    WCmnUI_GlobalItemProperties& CurrentItem() const;  // the button's own properties if no item is chosen
    bool HasCurrentItem() const { return currentItem != nullptr; }
    void SetCurrentItem(const WCmnUI_Guid& guid);
    void ShowAsCurrent(WCmnUI_GlobalItemProperties& item);
    bool CanOpenFlyout();
    bool OpensWhenDraggedOff() override { return CanOpenFlyout(); }

    WCmnUI_GlobalItemProperties* currentItem = nullptr;  // belongs to the item-property manager
    int showFlyout = 1;                                  // 0: the bar opens in customize mode only
    bool singleTool = false;                             // the bar contains only one tool
};
