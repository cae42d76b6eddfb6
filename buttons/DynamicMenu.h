#pragma once

#include "buttons/ItemControl.h"
#include "buttons/UIItem_FlyoutButton.h"
#include "items/ElementFactory.h"

// A button that opens a menu, created anew each time from the entries in the button's XML element.
class WDynamicMenu : public WItemControl<WDynamicMenu, WCmnUI_UIItem_FlyoutButton> {
public:
    explicit WDynamicMenu(WCmnUI_GlobalItemProperties& properties) : WItemControl(properties) {}

    static BindingMap GetBindingMap();

    void ShowFlyout() override;
    int CreateItem(_ICmnUI_UIItemContainer& container) override { return CreateBoundItem(container); }
    using WCmnUI_UIItem::CreateItem;

private:
    ITamsoBinding<WXmlNode> items;
    ITamsoBinding<unsigned int> invokedCmd;
    ITamsoBinding<WCmnUI_Guid> owningItemGuid;
    ITamsoBinding<unsigned int> identify;
    ITamsoBinding<int> check;
};

class WDynamicMenuFactoryBase : public ElementFactory<WDynamicMenu> {
public:
    using ElementFactory<WDynamicMenu>::ElementFactory;
};

class WDynamicMenuFactory : public WDynamicMenuFactoryBase {
public:
    using Str = TmsStringT<wchar_t>;
    using WDynamicMenuFactoryBase::WDynamicMenuFactoryBase;

    void CreateBinds(WXmlNode node, IDataContext* context, WBindCollection& binds) override {
        GetBinds(node, context, binds);
    }
    void GetBinds(const WXmlNode& node, IDataContext* context, WBindCollection& binds);
    static void CopyBindingFromGIP(WCmnUI_GlobalItemProperties& owner, const Str& name,
                                   WBindCollection& binds);

    // Creates a menu item that opens a submenu with the entries in the element `entry`. Throws a string if
    // the caption is empty.
    WCmnUI_Guid CreateSubMenuItem(const Str& caption, const Str& tooltip, const Str& tooltipGuid,
                                  const Str& owner, const WXmlNode& entry, IDataContext* context);
};
