/*
 * Declares a slider whose number is bound twice: trackingPos follows the thumb during a drag, and
 * value receives the completed change. The private handlers carry property changes to the control,
 * and the SLN_ overrides carry the user's changes back. EndTyping settles input that is still
 * pending in both bindings.
 */
#pragma once

#include "controls/grids/UIItem_SliderCtrl.h"
#include "items/ClassicControl.h"

// The element "slider": a number that is dragged along a track, or typed beside it.
class WCmnUI_Slider : public ClassicControl<WCmnUI_Slider, WCmnUI_LabeledControl, WCmnUI_UIItem_SliderCtrl> {
public:
    explicit WCmnUI_Slider(WCmnUI_GlobalItemProperties& properties);

    static BindingMap GetBindingMap();

    // The control as an item of its container
    int CreateItem(CWnd* parent) override;
    using WCmnUI_UIItem::CreateItem;

    // The window
    void SLN_ThumbTrack() override;
    void SLN_ThumbPosition() override;
    void SLN_ChangeValueNotification() override;
    void OnEscape() override { Cancel(); }
    void PositionBuddyEdit(HWND edit, const CRect& area, UINT flags) override;

protected:
    // Returns false if the control was destroyed while input was written or discarded. The caller
    // must not touch it after that.
    bool EndTyping(bool accepts) override;
    void UpdateAvailableForShowAmbiguous() override;
    void UpdateAvailableForImageList() override { OnTrackImageChanged(); }
    Framework::LayoutProperties CalculateLayoutProperties(CMNUI_DOCK_POSITION dock) override;

private:
    void OnIncrementChanged();
    void OnRangeMinChanged() { SetRangeMin(rangeMin); }
    void OnRangeMaxChanged() { SetRangeMax(rangeMax); }
    void OnValueChanged() { SetCtrlValue(value); }
    void OnNumDecimalPlacesChanged() { SetDecimalPlaces(numDecimalPlaces); }
    void OnMajorTickFreqChanged();
    void OnMinorTickFreqChanged();
    void OnMaxEditNumberChanged() { SetEditBoxMax(maxEditNumber); }
    void OnTrackImageChanged();
    WICmnUISliderTransform* MakeTransform() const;  // null: the slider stays linear

    ITamsoBinding<double> value, trackingPos, rangeMin, rangeMax;
    ITamsoBinding<unsigned int> numDecimalPlaces;
    // Has no handler of its own. It is passed along whenever one of the two tick frequencies is
    // set, so a later change shows only then.
    ITamsoBinding<int> equiDistantFreq;
    ITamsoBinding<double> majorTickFreq, minorTickFreq, increment;
    ITamsoBinding<int> showEdit;
    ITamsoBinding<TmsStringT<wchar_t>> editLocation;
    ITamsoBinding<int> minDisplayWidth;
    ITamsoBinding<TmsStringT<wchar_t>> transform;
    // newMiddlePoint matters only for the transform "combined", and is read once, when the item is
    // created.
    ITamsoBinding<double> newMiddlePoint, maxEditNumber;
    ITamsoBinding<WXmlNode> trackImage;
};
