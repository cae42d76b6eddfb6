/*
 * Connects a native date and time picker to two bindings that hold the same moment, one as a date
 * and one as a number of days. A new bound value reaches the picker through ShowDate or
 * ShowNumber, and a choice in the picker is written to both bindings by OnDateTimeChange. Mode and
 * editability become window styles, so they are read before the window is created.
 */
#include "controls/DateTime.h"

#include "items/AfterUse.h"
#include "items/AttributeNames.h"
#include "items/WrittenLater.h"
#include "platform/comctl/typed-date.h"

using TmsUtils::MakeDelegate;

namespace {

const ElementRegistration<ElementFactory<WDateTime>> dateTime_factoryfactory(L"dateTime");
const AttributeNames ofDateMode(L"mode", {L"date", L"time"});

}  // namespace

WDateTime::WDateTime(WCmnUI_GlobalItemProperties& properties)
    : ClassicControl(properties),
      format(MakeDelegate<&WDateTime::OnFormatChanged>(this)),
      curSel(MakeDelegate<&WDateTime::ShowDate>(this)),
      curSelDouble(MakeDelegate<&WDateTime::ShowNumber>(this)) {}

BindingMap WDateTime::GetBindingMap() {
    using Self = WDateTime;
    static const BindingMapDestructor map{
        Prop(L"mode", &Self::mode, L"date"),
        Prop(L"editable", &Self::editable),
        Prop(L"format", &Self::format),
        Prop(L"curSel", &Self::curSel, TmsUtils::Any(ATL::COleDateTime())),
        Prop(L"curSelDouble", &Self::curSelDouble),
    };
    return map;
}

int WDateTime::CreateItem(CWnd* parent) {
    OnItemCreated();
    mode.Update(true);
    editable.Update(true);
    const DWORD kind = mode.GetValue() == L"time" ? DTS_TIMEFORMAT : DTS_SHORTDATEFORMAT;
    if (!Create(WS_CHILD | WS_TABSTOP | kind | (editable ? DTS_APPCANPARSE : 0), GetLayoutRect(), parent,
                GetCommandID()))
        return 0;
    window = this;
    return WCmnUI_UIItem_Wnd::CreateItem(parent);
}

int WDateTime::GetDefaultToolbarControlLength(const Glazier::IMetrics& metrics) const {
    return TmsControls::GetDateFieldWidth(metrics, mode.GetValue() == L"time", format);
}

bool WDateTime::EndTyping(bool accepts) {
    const Alive alive(this);
    // Pending input is ended first. If it is rejected, both bindings are cancelled, since a choice
    // goes to both.
    EndInput(accepts);
    if (alive && !accepts) curSel.Cancel();
    if (alive && !accepts) curSelDouble.Cancel();
    return static_cast<bool>(alive);
}

// Properties. A value of the wrong type is logged and ignored.

void WDateTime::OnFormatChanged() {
    // An empty format leaves the picker's present format in place.
    if (!format->IsEmpty()) SetFormat(format->c_str());
}
void WDateTime::ShowDate() {
    const auto date = ValueOf<ATL::COleDateTime>(curSel, L"curSel");
    curSel->TryGet<ATL::COleDateTime>() ? Show(date) : ShowEmpty();
}
void WDateTime::ShowNumber() {
    const auto days = ValueOf<double>(curSelDouble, L"curSelDouble");
    // Whole days count from 30 December 1899 and the fraction is the time of day, so 2.5 is noon
    // on 1 January 1900.
    curSelDouble->TryGet<double>() ? Show(ATL::COleDateTime(days)) : ShowEmpty();
}
// Clears the field if neither "curSel" nor "curSelDouble" has a value.
void WDateTime::ShowEmpty() {
    // If only "curSelDouble" is bound, the default of "curSel" does not count as a value.
    const bool isDefault =
        curSel.GetBindType() == Framework::OneTime && curSelDouble.GetBindType() != Framework::OneTime;
    // If only "curSelDouble" is bound and has no value, isDefault is true and the field is
    // cleared, although "curSel" holds its default date. If the other binding still has a value,
    // the field stays as it is.
    if ((isDefault || curSel->IsEmpty()) && curSelDouble->IsEmpty()) SetEmpty();
}
void WDateTime::Show(const ATL::COleDateTime& time) {
    ShowAmbiguousBinding() ? SetEmpty() : void(SetTime(time));
}
void WDateTime::UpdateAvailableForShowAmbiguous() {
    AllowWritingSameValue(curSel, ShowAmbiguousBinding() != 0);
    AllowWritingSameValue(curSelDouble, ShowAmbiguousBinding() != 0);
    // Both are shown again in this order, so if both have values, the number is shown last and
    // stays.
    ShowDate();
    ShowNumber();
}

// The window

const AFX_MSGMAP* WDateTime::GetMessageMap() const {
    static const AFX_MSGMAP map(
        CDateTimeCtrl::GetMessageMap(),
        {
            OnReflected<WM_NOTIFY, DTN_DROPDOWN, &WDateTime::OnDateTimeChange>(),
            OnReflected<WM_NOTIFY, DTN_CLOSEUP, &WDateTime::OnDateTimeChange>(),
            OnReflected<WM_NOTIFY, DTN_DATETIMECHANGE, &WDateTime::OnDateTimeChange>(),
            OnReflected<WM_NOTIFY, DTN_DAYCHOSEN, &WDateTime::OnDayChosen>(),
            OnReflected<WM_NOTIFY, DTN_USERSTRINGW, &WDateTime::OnUserString>(),
        });
    return &map;
}

void WDateTime::OnDateTimeChange(NMHDR* change) {
    // The notifications for opening, closing and changing all end here. Those that yield no choice
    // write nothing.
    const auto time = ReadChoice(change->code);
    if (!time) return;
    const Alive alive(this);
    curSel = TmsUtils::Any(*time);
    // Writing the first binding can destroy the control, so the second is written only if it still
    // exists.
    if (alive) curSelDouble = TmsUtils::Any(static_cast<double>(*time));
    // A typed date may be reported after the control has lost the focus. Then it must be written at once.
    if (alive && !IsKeyboardFocusOnItem()) WritePending();
}
void WDateTime::OnDayChosen(NMHDR*) {
    if (IsKeyboardFocusOnItem()) ReturnFocusAfterUse(*this, Use::Changed);
}
// The picker asks for this only with DTS_APPCANPARSE, which CreateItem sets if the field is
// editable.
void WDateTime::OnUserString(NMDATETIMESTRINGW* request) { TmsControls::ReadTypedDate(m_hWnd, *request); }
