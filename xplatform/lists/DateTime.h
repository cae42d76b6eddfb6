#pragma once

#include "items/ClassicControl.h"
#include "platform/elements.h"
#include "platform/mfc/date-time.h"
#include "xplatform/ItemBase.h"

namespace Framework::UI::Experimental {

// The element "dateTimeEx": a date with a calendar, or a time of day. Programs bind the value as `curSel`, as
// `curSelDouble`, or as both. Each is a `TmsUtils::Any`, with an `ATL::COleDateTime` or a `double` in days.
class WDateTime : public ClassicControl<WDateTime, WCmnUI_LabeledControl, WItemBase> {
public:
    using Base = ClassicControl<WDateTime, WCmnUI_LabeledControl, WItemBase>;

    explicit WDateTime(WCmnUI_GlobalItemProperties& properties);
    static BindingMap GetBindingMap();

    int CreateItem(_ICmnUI_UIItemContainer& container) override;
    using Base::CreateItem;
    void DestroyItem() override;
    IPlatformElement* GetPlatformElement() override { return element ? element->GetElement() : nullptr; }
    int GetDefaultToolbarControlLength(const Glazier::IMetrics& metrics) const override;

protected:
    bool EndTyping(bool accepts) override;
    void UpdateAvailableForShowAmbiguous() override;

private:
    void ApplyState();
    void ApplyCurSel();
    void ApplyCurSelDouble();
    void Show(const TmsUtils::Any& value, bool isDate);
    void OnPicked(const ATL::COleDateTime& time);

    ITamsoBinding<Str> mode;  // "time" in exactly this spelling, else a date
    ITamsoBinding<int> editable;
    ITamsoBinding<Str> format;
    ITamsoBinding<TmsUtils::Any> curSel;        // an ATL::COleDateTime
    ITamsoBinding<TmsUtils::Any> curSelDouble;  // a double
    TmsUtils::Any shownValue;                   // the last value of curSel or curSelDouble
    std::unique_ptr<IPlatformDateTimeControl> element;
};

}  // namespace Framework::UI::Experimental
