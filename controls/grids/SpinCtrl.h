#pragma once

#include "controls/grids/UIItem_SpinCtrl.h"
#include "items/ClassicControl.h"

// The element "spinner": a number with a unit, typed or stepped with arrows. The bound value is in
// `internalUnit`, the shown number in `displayUnit`.
class WCmnUI_SpinCtrl
    : public ClassicControl<WCmnUI_SpinCtrl, WCmnUI_LabeledControl, WCmnUI_UIItem_SpinCtrl> {
public:
    explicit WCmnUI_SpinCtrl(WCmnUI_GlobalItemProperties& properties);

    static BindingMap GetBindingMap();

    // The control as an item of its container
    int CreateItem(CWnd* parent) override;
    using WCmnUI_UIItem::CreateItem;
    void Ok() override;
    int OnItemKillFocus() override;

    // The window
    const AFX_MSGMAP* GetMessageMap() const override;
    void Increment(int count, bool byUser) override;  // steps down have a negative count
    void OnSCNSpinning() override;
    void OnSCNChanged() override;
    void OnSCNKeystroke() override;

protected:
    bool EndTyping(bool accepts) override;
    void UpdateAvailableForShowAmbiguous() override;

private:
    void OnRangeMinChanged() { SetMinValue(rangeMin, internalUnit); }
    void OnRangeMaxChanged() { SetMaxValue(rangeMax, internalUnit); }
    void ShowBoundValue();
    void OnResolutionChanged();
    void OnIncrementSpeedChanged() { SetStyleBits(SPS_SPEED, incrementSpeed & SPS_SPEED); }
    void OnIncrementChanged() { SetIncrements(increment); }
    void OnNumDecimalPlacesChanged();
    void OnDisplayUnitChanged() { SetUnit(displayUnit); }
    void OnInternalUnitChanged();
    void OnShowUnitChanged() { SetStyleBits(SPS_HIDEUNIT, showUnit ? 0 : SPS_HIDEUNIT); }
    void OnShowTrailingZerosChanged();
    void OnScaleChanged() { SetScale(scale); }
    void OnTextChanged();
    void OnTrackingIncrementChanged() { trackingIncrement.DisableOnlyWriteNewValues(); }
    void OnShowSpinnerChanged() { SetStyleBits(SPS_HIDEARROWS, showSpinner ? 0 : SPS_HIDEARROWS); }

    void SetStyleBits(DWORD mask, DWORD bits) { SetStyle((GetStyles() & ~mask) | bits); }
    void CommitText();
    void RestoreText();
    void OnKillFocus(CWnd* newWindow);

    ITamsoBinding<double> value, trackingPos, rangeMin, rangeMax;
    ITamsoBinding<WUnitValuePair> increment;
    ITamsoBinding<int> displayUnit, internalUnit;
    ITamsoBinding<unsigned int> numDecimalPlaces;
    ITamsoBinding<int> showUnit, showSpinner, showTrailingZeros;
    ITamsoBinding<unsigned int> incrementSpeed;
    ITamsoBinding<double> scale, resolution;
    ITamsoBinding<TmsStringT<wchar_t>> text;  // shown in place of the value
    ITamsoBinding<int> writeValueOnKeystroke;
    ITamsoBinding<int> relativeIncrementMode;  // reports the steps instead of the resulting value
    ITamsoBinding<double> incrementedBy, trackingIncrement;
    ITamsoBinding<int> horizontal;
    IEventBinding trackingEnded, trackingCancelled, onEnter, onLostFocus;
};
