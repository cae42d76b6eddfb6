#pragma once

#include "buttons/ItemControl.h"
#include "buttons/UIItem_Button.h"
#include "items/ElementFactory.h"

// A button for an entry that a data source provides at run time. Buttons with the same "dynamicCategory"
// share bindings, so each button writes its command id to tell the data source which entry it means.
class WCmnUI_DynamicButton : public WItemControl<WCmnUI_DynamicButton, WCmnUI_UIItem_Button> {
public:
    explicit WCmnUI_DynamicButton(WCmnUI_GlobalItemProperties& properties);

    static BindingMap GetBindingMap();

    Framework::ImageList GetImageList() override;
    int CreateItem(_ICmnUI_UIItemContainer& container) override { return CreateBoundItem(container); }
    using WCmnUI_UIItem::CreateItem;
    void OnClick() override;
    void UpdateFromBindings(bool force) override;

private:
    void OnCheckChanged();
    void OnRadioChanged();
    bool UpdateCommandId();

    ITamsoBinding<unsigned int> invokedCmd;
    IEventBinding onInvoke;
    ITamsoBinding<unsigned int> identify;
    ITamsoBinding<int> check;
    ITamsoBinding<int> radio;
    ITamsoBinding<TmsStringT<wchar_t>> dynamicCategory;
};

class WDynamicButtonFactoryBase : public ElementFactory<WCmnUI_DynamicButton> {
public:
    using ElementFactory<WCmnUI_DynamicButton>::ElementFactory;
};

class WDynamicButtonFactory : public WDynamicButtonFactoryBase {
public:
    using Str = TmsStringT<wchar_t>;

    // The properties of an entry. "check", "radio" and "enable" are constants or bindings.
    struct Entry {
        Str caption;
        Str tooltip;
        Str tooltipGuid;
        Str icon;
        Str component;
        Str controlType = L"button";
        Str check;
        Str radio;
        Str enable;
        Str category;  // GUID of the item with which this entry shares bindings
        Str newForVersion;
    };

    using WDynamicButtonFactoryBase::WDynamicButtonFactoryBase;

    void CreateBinds(WXmlNode node, IDataContext* context, WBindCollection& binds) override {
        GetBinds(node, context, binds);
    }
    bool InvokeControl(WCmnUI_GlobalItemProperties& properties) override;
    void UpdateCommandUI(WCmnUI_GlobalItemProperties& properties, CCmdUI& commandUI) override;

    void GetBinds(const WXmlNode& node, IDataContext* context, WBindCollection& binds);

    // Fills the item properties that are registered under this GUID. Throws a string if the entry has no
    // caption.
    static void SetupItemProperties(const WCmnUI_Guid& item, IDataContext* context, const Entry& entry);
};
