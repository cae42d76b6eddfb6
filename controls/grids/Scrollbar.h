#pragma once

#include "containers/ScrollHandler.h"
#include "items/ClassicControl.h"
#include "platform/mfc/buttons.h"

// The element "scrollbar": a scroll bar that is not part of another control. Its container gets the scroll
// messages of the native bar and passes them to OnScroll.
class WCmnUI_Scrollbar
    : public ClassicControl<WCmnUI_Scrollbar, WCmnUI_Control, WCmnUI_UIItem_Wnd, CScrollBar>,
      public IScrollHandler {
public:
    explicit WCmnUI_Scrollbar(WCmnUI_GlobalItemProperties& properties);

    static BindingMap GetBindingMap();

    int CreateItem(CWnd* parent) override;
    using WCmnUI_UIItem::CreateItem;
    int EnableItem(int enable) override;
    int DoesItemAcceptFocus() const override { return 0; }  // the focus stays with what the bar scrolls
    void OnScroll(unsigned code, unsigned position) override;

protected:
    Framework::LayoutProperties CalculateLayoutProperties(CMNUI_DOCK_POSITION dock) override;
    CRect GetPadding() override { return CRect(); }  // no padding: the bar is as thick as other scroll bars

private:
    bool IsVertical() const { return orientation.GetValue() == L"vertical"; }
    void OnRangeChanged();
    void OnValueChanged();
    void MoveTo(double newValue);

    // Conversion between bound values and positions of the native scroll bar
    int ToPosition(double number) const { return static_cast<int>((number - origin) / unit); }
    double FromPosition(int position) const;

    ITamsoBinding<double> value, trackingPos, rangeMin, rangeMax, increment, pageSize;
    ITamsoBinding<TmsStringT<wchar_t>> orientation;
    bool isThumbHeld = false;    // the user drags the thumb, so changes of `value` do not move it
    double first = 0, last = 0;  // rangeMin and rangeMax as whole numbers
    double thumbValue = 0;
    // `origin`: the bound value at the native position 0. `unit`: the change of the bound value from one
    // native position to the next. It is more than 1 if the range is too large for the native bar.
    double origin = 0, unit = 1;
};
