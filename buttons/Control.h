#pragma once

#include "buttons/ControlImpl.h"
#include "items/Control.h"
#include "items/Guid.h"
#include "items/WithBindings.h"

// Base of buttons, check boxes and radio buttons. Each consists of two objects: a control, which holds the
// bindings, and an item, which is shown in a container. This class is the control, and `controlImpl` is the
// item. The item owns the control.
class WControl : public WithBindings<WControl, WCmnUI_Control> {
public:
    using Text = ITamsoBinding<TmsStringT<wchar_t>>;

    explicit WControl(WCmnUI_GlobalItemProperties& properties);

    virtual IControlImpl* GetControlImpl() { return controlImpl; }

    _ICmnUI_UIItem* GetUIItem() override;  // throws while this control has no item

    static BindingMap GetBindingMap();

protected:
    void EnableControl(int enabled) override;
    void ShowControl(int shown) override;
    void SetToolTip(TmsStringT<wchar_t> text) override;
    void UpdateAvailableForEnable() override {
        if (controlImpl) WithBindings::UpdateAvailableForEnable();
    }
    void UpdateAvailableForCaption() override;
    void UpdateAvailableForIcon() override;

    // Stores the new implementation of this control. Null changes nothing.
    template <class Impl>
    void SetControlImpl(Impl* impl) {
        if (auto* const face = dynamic_cast<IControlImpl*>(impl)) controlImpl = face;
    }

private:
    // Returns the text for the kind of bar that contains the button. Null: no text for this kind of bar.
    const TmsStringT<wchar_t>* ChooseForContainer(const Text& toolBarText, const Text& touchBarText);

    Text toolBarCaption;
    Text touchBarCaption;
    Text toolBarIcon;
    Text touchBarIcon;
    IControlImpl* controlImpl = nullptr;
};
