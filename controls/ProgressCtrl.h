/*
 * Declares a UI element around a native progress bar, in which each bound property has a change
 * handler that passes the new value on to the window made by CreateItem.
 */
#pragma once

#include "items/ClassicControl.h"
#include "platform/mfc/buttons.h"

// A progress bar. Shows the position as a fraction of the range from "min" to "max".
class WCmnUI_ProgressCtrl
    : public ClassicControl<WCmnUI_ProgressCtrl, WCmnUI_Control, WCmnUI_UIItem_Wnd, CProgressCtrl> {
public:
    explicit WCmnUI_ProgressCtrl(WCmnUI_GlobalItemProperties& properties);

    using WCmnUI_UIItem::CreateItem;
    int DoesItemAcceptFocus() const override { return 0; }
    int CreateItem(CWnd* parent) override;

    static BindingMap GetBindingMap();

protected:
    Framework::LayoutProperties CalculateLayoutProperties(CMNUI_DOCK_POSITION dock) override;

private:
    // Shared by min, max and position, since each of them changes the filled share.
    void ShowShare();
    void OnStateChanged();
    void OnMarqueeChanged();

    ITamsoBinding<double> min;
    ITamsoBinding<double> max;
    ITamsoBinding<double> position;
    ITamsoBinding<TmsStringT<wchar_t>> state;
    ITamsoBinding<int> marquee;
};
