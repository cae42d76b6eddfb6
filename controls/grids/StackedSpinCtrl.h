#pragma once

#include "controls/grids/UIItem_StackedSpinCtrl.h"
#include "items/ClassicControl.h"

class WCmnUI_StackedSpinCtrl;

// One of the two numbers of a WCmnUI_StackedSpinCtrl. Connects the bound properties of the number with its
// spin edit, if that exists.
class StackedSpinSide {
public:
    StackedSpinSide(WCmnUI_StackedSpinCtrl& control, int child);

    void ShowBoundValue();
    void WriteValue();
    void WriteTrackingPos();
    void RestoreBoundValue();
    void AcceptTypedText();
    void UpdateSpinStyle();

    ITamsoBinding<int> enableSpin;
    ITamsoBinding<double> boundValue, trackingPos, rangeMin, rangeMax;
    ITamsoBinding<int> displayUnit, internalUnit;
    ITamsoBinding<unsigned int> numDecimalPlaces;
    ITamsoBinding<int> showUnit, isAmbiguous;  // isAmbiguous: the selected objects differ
    ITamsoBinding<WUnitValuePair> increment;
    ITamsoBinding<unsigned int> incrementSpeed;
    ITamsoBinding<double> scale, resolution;
    bool isChanged = false;  // the user has changed the number, and it is not written yet

private:
    WCmnUI_UIItem_SpinBase* Spin() const;
    void OnEnableChanged();
    void OnRangeMinChanged();
    void OnRangeMaxChanged();
    void OnDisplayUnitChanged();
    void OnInternalUnitChanged();
    void OnNumDecimalPlacesChanged();
    void OnAmbiguousChanged();
    void OnIncrementChanged();
    void OnIncrementSpeedChanged() { showUnit.Update(true); }  // calls UpdateSpinStyle
    void OnScaleChanged();
    void OnResolutionChanged();

    WCmnUI_StackedSpinCtrl& owner;
    int child;
};
template <int which>
class StackedSpinSideOf : public StackedSpinSide {
public:
    explicit StackedSpinSideOf(WCmnUI_StackedSpinCtrl& control) : StackedSpinSide(control, which) {}
};

// The element "stackedSpinCtrl": a pair of numbers, such as width and height.
class WCmnUI_StackedSpinCtrl
    : public ClassicControl<WCmnUI_StackedSpinCtrl, WCmnUI_LabeledControl, WCmnUI_UIItem_StackedSpinCtrl>,
      public StackedSpinSideOf<WCmnUI_UIItem_StackedSpinCtrl::TopSpin>,
      public StackedSpinSideOf<WCmnUI_UIItem_StackedSpinCtrl::BottomSpin> {
public:
    using TopSide = StackedSpinSideOf<TopSpin>;
    using BottomSide = StackedSpinSideOf<BottomSpin>;

    explicit WCmnUI_StackedSpinCtrl(WCmnUI_GlobalItemProperties& properties);

    static BindingMap GetBindingMap();

    // The control as an item of its container
    int CreateItem(CWnd* parent) override;
    using WCmnUI_UIItem::CreateItem;
    void Ok() override;
    int OnItemKillFocus() override;

    // The two spin edits. Each is enabled only if the control is enabled and the property for this edit,
    // "topEnable" or "bottomEnable", is on.
    int EnableTopSpin(bool enable) override;
    int EnableBottomSpin(bool enable) override;
    void InitializeSpins() override;
    void OnSpinTracking(int child) override;
    void OnSpinValueChanged(int child) override;
    void OnSpinKeystroke(int child) override;
    void OnSpinNotification100(int child) override;  // the spin edit got the focus
    void DiscardChanges(int child);                  // changes of the user that are not written yet
    DWORD GetSpinStyle() const { return spinStyle; }
    bool ShowsTrailingZeros() const { return showTrailingZeros != 0; }

protected:
    bool EndTyping(bool accepts) override;
    void ShowWhetherObjectsDiffer() override;
    // Posts no command, because changes go to the bound properties.
    void FireCommand(unsigned short, unsigned short, HWND) override {}

private:
    StackedSpinSide& Side(int child);
    bool WritesAtCommit() const;
    void CommitBoth();
    void OnShowSpinnerChanged();
    void OnShowTrailingZerosChanged();

    ITamsoBinding<int> showSpinner, showTrailingZeros, writeValueOnKeystroke;
    IEventBinding onEnter, onLostFocus;
    bool isWriting = false;
    int lastFocused = BottomSpin;
};

class WStackedSpinCtrlFactory : public IControlFactory {
public:
    using IControlFactory::IControlFactory;
    bool WouldControlBeEnabled(WCmnUI_GlobalItemProperties& properties) override;
};
