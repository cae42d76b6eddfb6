#pragma once

#include "items/ClassicControl.h"
#include "platform/elements.h"
#include "xplatform/ItemBase.h"

namespace Framework::UI::Experimental {

// The element "popupSliderEx": a number to type, with a slider in a pop-up.
class WPopupSlider : public ClassicControl<WPopupSlider, WCmnUI_LabeledControl, WItemBase> {
public:
    using Base = ClassicControl<WPopupSlider, WCmnUI_LabeledControl, WItemBase>;

    explicit WPopupSlider(WCmnUI_GlobalItemProperties& properties);
    static BindingMap GetBindingMap();

    int CreateItem(_ICmnUI_UIItemContainer& container) override;
    using Base::CreateItem;
    void DestroyItem() override;
    IPlatformElement* GetPlatformElement() override { return element ? element->GetElement() : nullptr; }

protected:
    bool EndTyping(bool accepts) override;
    void UpdateAvailableForShowAmbiguous() override;
    LayoutProperties CalculateLayoutProperties(CMNUI_DOCK_POSITION dock) override;

private:
    void ApplyState();
    void OnValueSet(double number);

    ITamsoBinding<double> value;
    ITamsoBinding<double> trackingPos;  // written while the user drags the slider or holds an arrow button
    ITamsoBinding<double> rangeMin, rangeMax;
    ITamsoBinding<unsigned> numDecimalPlaces;
    ITamsoBinding<int> displayUnit, showUnit;
    ITamsoBinding<double> majorTickFreq, minorTickFreq, increment;
    ITamsoBinding<int> vertical, unitStringType;
    std::unique_ptr<IPlatformPopupSliderControl> element;
};

}  // namespace Framework::UI::Experimental
