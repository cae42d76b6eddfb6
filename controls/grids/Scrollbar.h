#pragma once

#include "containers/ScrollHandler.h"
#include "items/ClassicControl.h"
#include "platform/mfc/buttons.h"

// The element "scrollbar": a bar that stands alone. Its container hands it what its window tells.
class WCmnUI_Scrollbar
    : public ClassicControl<WCmnUI_Scrollbar, WCmnUI_Control, WCmnUI_UIItem_Wnd, CScrollBar>,
      public IScrollHandler {
public:
    explicit WCmnUI_Scrollbar(WCmnUI_GlobalItemProperties& properties);

    static BindingMap GetBindingMap();

    int CreateItem(CWnd* parent) override;
    using WCmnUI_UIItem::CreateItem;
    int EnableItem(int enable) override;
    int DoesItemAcceptFocus() const override { return 0; }  // the keyboard stays with what it scrolls
    void OnScroll(unsigned code, unsigned position) override;

protected:
    Framework::LayoutProperties CalculateLayoutProperties(CMNUI_DOCK_POSITION dock) override;
    CRect GetPadding() override { return CRect(); }  // as thick as all other bars

private:
    bool IsVertical() const { return orientation.GetValue() == L"vertical"; }
    void OnRangeChanged();
    void OnValueChanged();
    void MoveTo(double newPlace);

    // Between the values and the positions of the window
    int ToPosition(double number) const { return static_cast<int>((number - origin) / unit); }
    double FromPosition(int position) const;

    ITamsoBinding<double> value, trackingPos, rangeMin, rangeMax, increment, pageSize;
    ITamsoBinding<TmsStringT<wchar_t>> orientation;
    bool isThumbHeld = false;     // the place is the user's
    double first = 0, last = 0;   // of the range
    double place = 0;             // where the thumb stands
    double origin = 0, unit = 1;  // of the window's positions, which are whole numbers of 32 bits
};
