#pragma once

#include "items/ClassicControl.h"
#include "platform/glazier/metrics.h"
#include "platform/mfc/date-time-ctrl.h"
#include "platform/utils/any.h"

// The element "dateTime": a date with a calendar, or a time of day. `curSel` is an `ATL::COleDateTime` in a
// `TmsUtils::Any`, `curSelDouble` the same as a `double` in days. Either of them or both can be bound.
class WDateTime : public ClassicControl<WDateTime, WCmnUI_Control, WCmnUI_UIItem_Wnd, CDateTimeCtrl> {
public:
    explicit WDateTime(WCmnUI_GlobalItemProperties& properties);

    static BindingMap GetBindingMap();

    int CreateItem(CWnd* parent) override;
    using WCmnUI_UIItem::CreateItem;
    int GetDefaultToolbarControlLength(const Glazier::IMetrics& metrics) const override;

    const AFX_MSGMAP* GetMessageMap() const override;

protected:
    bool EndTyping(bool accepts) override;
    void UpdateAvailableForShowAmbiguous() override;

private:
    void OnFormatChanged();
    void ShowDate();
    void ShowNumber();
    void Show(const ATL::COleDateTime& time);
    void ShowEmpty();

    void OnDateTimeChange(NMHDR* change);
    void OnDayChosen(NMHDR*);
    void OnUserString(NMDATETIMESTRINGW* request);

    ITamsoBinding<TmsStringT<wchar_t>> mode;
    ITamsoBinding<int> editable;
    ITamsoBinding<TmsStringT<wchar_t>> format;
    ITamsoBinding<TmsUtils::Any> curSel;        // an ATL::COleDateTime
    ITamsoBinding<TmsUtils::Any> curSelDouble;  // the same date as a double, in days
};
