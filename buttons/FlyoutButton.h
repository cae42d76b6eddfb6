#pragma once

#include "buttons/ItemControl.h"
#include "buttons/UIItem_FlyoutButton.h"

// A flyout button. If "currentActiveOfGroup" is bound, the button shows the icon of the radio button that is
// chosen in its flyout bar.
class WCmnUI_FlyoutButton : public WItemControl<WCmnUI_FlyoutButton, WCmnUI_UIItem_FlyoutButton> {
public:
    explicit WCmnUI_FlyoutButton(WCmnUI_GlobalItemProperties& properties);
    ~WCmnUI_FlyoutButton() override;

    static BindingMap GetBindingMap();

    int CreateItem(_ICmnUI_UIItemContainer& container) override;
    using WCmnUI_UIItem::CreateItem;
    void UpdateItem() override;
    int GetIcon(TmsStringT<wchar_t>& icon) const override;
    int GetItemAppearance(CMNUI_ITEM_APPEARANCE& appearance) const override;
    IDataContext* GetFlyoutDataContext() override;

protected:
    Framework::LayoutProperties CalculateLayoutProperties(CMNUI_DOCK_POSITION dock) override;
    void UpdateAvailableForIcon() override;

private:
    void OnGroupValueChanged();
    WCmnUI_GlobalItemProperties* FindMember(const TmsStringT<wchar_t>& identity);
    void WatchIcon(WCmnUI_GlobalItemProperties* member);  // null: stops watching
    void OnIconChanged() { iconChanged = true; }
    void CopyIcon();

    ITamsoBinding<TmsStringT<wchar_t>> currentActiveOfGroup;
    ITamsoBinding<TmsStringT<wchar_t>> arrowStyle;
    ITamsoBinding<TmsStringT<wchar_t>> sizeType;
    ITamsoBinding<IDataContext*> flyoutBarContext;
    WCmnUI_Guid shownItem;  // the item whose icon the button shows
    WCmnUI_GlobalItemProperties* watchedMember = nullptr;
    std::shared_ptr<const WBindCollection> watchedBinds;               // owns `watchedIcon`
    Framework::IDataBind<TmsStringT<wchar_t>>* watchedIcon = nullptr;  // the bind "icon" of `watchedMember`
    bool iconChanged = false;
};
