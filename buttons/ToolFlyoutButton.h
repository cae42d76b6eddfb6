#pragma once

#include "buttons/ItemControl.h"
#include "buttons/UIItem_TimedFlyoutButton.h"
#include "core/AppEventListener.h"

// The button of a tool group. It shows that tool of the group which was active last, initially the first one.
// Its flyout bar contains all tools of the group.
class WCmnUI_ToolFlyoutButton
    : public AppEventListener,
      public WItemControl<WCmnUI_ToolFlyoutButton, WCmnUI_UIItem_TimedFlyoutButton> {
public:
    explicit WCmnUI_ToolFlyoutButton(WCmnUI_GlobalItemProperties& properties);

    static BindingMap GetBindingMap();

    int CreateItem(_ICmnUI_UIItemContainer& container) override;
    using WCmnUI_UIItem::CreateItem;
    int InitItem(CMNUI_ITEM_INIT_INFO* info) override;
    int EnableItem(int enable) override { return WCmnUI_UIItem_Button::EnableItem(enable); }
    void OnCustomizeModeChanged() override;
    int OnItemLButtonDblClk(unsigned flags, CPoint point) override;
    void OnClick() override;
    bool UsesTouchFlyoutZone() override { return CanOpenFlyout(); }
    bool AvoidChangingTooltipText() override { return avoidChangingTooltipText != 0; }

protected:
    void InitEventMap() override;

private:
    bool FindMember(TmsUtils::function_view<bool(WCmnUI_GlobalItemProperties&)> visit);
    void SelectByGroupValue(const TmsStringT<wchar_t>& value);
    void UpdateSingleToolState();
    void OnGroupValueChanged();
    void OnShowFlyoutChanged();

    ITamsoBinding<TmsStringT<wchar_t>> currentActiveOfGroup;
    ITamsoBinding<int> showFlyoutBinding;
    ITamsoBinding<TmsStringT<wchar_t>> arrowStyle;
    ITamsoBinding<int> sendRedundantSelection;
    ITamsoBinding<int> avoidChangingTooltipText;
};
