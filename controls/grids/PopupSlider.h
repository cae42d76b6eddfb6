/*
 * Feeds bound properties into a field with a pop-up slider. The private handlers pass a property's
 * current value to a setter of the base class. OnChildNotify is the way back: MFC calls it with
 * notifications that the control has sent to its parent.
 */
#pragma once

#include "controls/grids/UIItem_PopupSliderSpinCtrl.h"
#include "items/ClassicControl.h"

// The element "popupSlider": a number with a unit that is typed, stepped, or dragged in a pop-up.
class WCmnUI_PopupSlider
    : public ClassicControl<WCmnUI_PopupSlider, WCmnUI_LabeledControl, WCmnUI_UIItem_PopupSliderSpinCtrl> {
public:
    explicit WCmnUI_PopupSlider(WCmnUI_GlobalItemProperties& properties);

    static BindingMap GetBindingMap();

    // The control as an item of its container
    int CreateItem(CWnd* parent) override;
    using WCmnUI_UIItem::CreateItem;

    BOOL OnChildNotify(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) override;

protected:
    bool EndTyping(bool accepts) override;
    void UpdateAvailableForShowAmbiguous() override;
    Framework::LayoutProperties CalculateLayoutProperties(CMNUI_DOCK_POSITION dock) override;

private:
    // The limits and the increment go to the control together with displayUnit, while value goes
    // without a unit. A rangeMax of 10 therefore means 10 of whatever unit displayUnit holds when
    // the handler runs.
    void OnRangeMinChanged() { SetMinValue(rangeMin, displayUnit); }
    void OnRangeMaxChanged() { SetMaxValue(rangeMax, displayUnit); }
    void OnValueChanged() { SetCtrlValue(value); }
    void OnNumDecimalPlacesChanged() { SetNumDecimalPlaces(numDecimalPlaces); }
    void OnDisplayUnitChanged();
    void OnShowUnitChanged();
    void OnUnitStringTypeChanged() { SetUnitStringType(unitStringType); }
    void OnMajorTickFreqChanged();
    void OnMinorTickFreqChanged();
    void OnIncrementChanged() { SetIncrement(increment, displayUnit); }
    void OnVerticalChanged();

    ITamsoBinding<double> value, trackingPos, rangeMin, rangeMax;
    ITamsoBinding<unsigned int> numDecimalPlaces;
    ITamsoBinding<int> displayUnit, showUnit;
    ITamsoBinding<double> majorTickFreq, minorTickFreq, increment;
    ITamsoBinding<int> vertical, unitStringType;
};
