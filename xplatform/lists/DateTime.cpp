/*
 * Connects a platform date field to two bindings for the same moment, `curSel` as a date and
 * `curSelDouble` as a number. A value from the program goes through Show into `shownValue`, and
 * ApplyState hands it to the element with the mode and the format. A picked date goes the other
 * way through OnPicked, which writes both bindings. ApplyState does nothing without an element, so
 * bindings may change before CreateItem and after DestroyItem.
 */
#include "xplatform/lists/DateTime.h"

#include "core/PlatformCreators.h"
#include "items/AfterUse.h"
#include "items/UIItemContainer.h"
#include "items/WrittenLater.h"
#include "platform/comctl/typed-date.h"

using TmsUtils::MakeDelegate;

namespace Framework::UI::Experimental {
namespace {

const ElementRegistration<ElementFactory<WDateTime>> dateTimeEx_factoryfactory(L"dateTimeEx");

}  // namespace

WDateTime::WDateTime(WCmnUI_GlobalItemProperties& properties)
    : ClassicControl(properties),
      mode(MakeDelegate<&WDateTime::ApplyState>(this)),
      editable(MakeDelegate<&WDateTime::ApplyState>(this)),
      format(MakeDelegate<&WDateTime::ApplyState>(this)),
      curSel(MakeDelegate<&WDateTime::ApplyCurSel>(this)),
      curSelDouble(MakeDelegate<&WDateTime::ApplyCurSelDouble>(this)) {}

BindingMap WDateTime::GetBindingMap() {
    static const BindingMapDestructor map{
        Prop(L"mode", &WDateTime::mode, L"date"),
        Prop(L"editable", &WDateTime::editable),
        Prop(L"format", &WDateTime::format),
        Prop(L"curSel", &WDateTime::curSel),
        Prop(L"curSelDouble", &WDateTime::curSelDouble),
    };
    return map;
}

int WDateTime::CreateItem(_ICmnUI_UIItemContainer& container) {
    OnItemCreated();
    mode.Update(true);
    editable.Update(true);

    IPlatformDateTimeControl::RequestHandlers requests;
    IPlatformDateTimeControl::EventHandlers events;
    InitializeCommonHandlers(events.common, requests);
    events.onValueChanged = [this](const ATL::COleDateTime& time) { OnPicked(time); };
    events.onDayChosen = [this] {
        if (IsKeyboardFocusOnItem()) ReturnFocusAfterUse(*this, Use::Changed);
    };

    PEHandle window;
    container.GetPlatformWindow(window);
    if (const auto& create = GetPlatformElementCreators().dateTimeControl)
        element = create(window, requests, events);
    if (!element) return 0;
    // Earlier changes found no element and were skipped, so the whole state is passed on here.
    ApplyState();
    return Base::CreateItem(container);
}

int WDateTime::GetDefaultToolbarControlLength(const Glazier::IMetrics& metrics) const {
    return TmsControls::GetDateFieldWidth(metrics, mode.GetValue() == L"time", format);
}

void WDateTime::DestroyItem() {
    Base::DestroyItem();
    element.reset();
}

bool WDateTime::EndTyping(bool accepts) {
    // Ending the input may destroy the control. The result tells the caller whether it still
    // exists.
    const auto alive = TmsUtils::GetWeak<WCmnUI_UIItem>(this);
    EndNativeTyping(accepts);
    if (alive && !accepts) curSel.Cancel();
    if (alive && !accepts) curSelDouble.Cancel();
    return static_cast<bool>(alive);
}

void WDateTime::ApplyState() {
    // An ambiguous binding shows an empty field, but `shownValue` keeps the last value for the
    // time after that.
    if (element)
        element->SetState(mode.GetValue() == L"time", editable != 0, format,
                          ShowAmbiguousBinding() ? TmsUtils::Any() : shownValue);
}
void WDateTime::UpdateAvailableForShowAmbiguous() {
    // While the field looks empty, the user may pick the very value that the binding holds. This
    // must still be written.
    AllowWritingSameValue(curSel, ShowAmbiguousBinding() != 0);
    AllowWritingSameValue(curSelDouble, ShowAmbiguousBinding() != 0);
    ApplyState();
}

// A value of the wrong type is ignored. An empty curSel is ignored while curSelDouble has a value, and vice
// versa.

void WDateTime::ApplyCurSel() {
    ValueOf<ATL::COleDateTime>(curSel, L"curSel");  // logs a value of the wrong type
    Show(curSel, curSel->TryGet<ATL::COleDateTime>());
}
void WDateTime::ApplyCurSelDouble() {
    ValueOf<double>(curSelDouble, L"curSelDouble");
    Show(curSelDouble, curSelDouble->TryGet<double>());
}

void WDateTime::Show(const TmsUtils::Any& value, bool isDate) {
    // A value of the wrong type is not empty, so the test for two empty bindings fails and the
    // field stays as it is. The field is cleared only when both are empty.
    if (!isDate && !(curSel->IsEmpty() && curSelDouble->IsEmpty())) return;
    shownValue = value;
    ApplyState();
}

void WDateTime::OnPicked(const ATL::COleDateTime& time) {
    const auto alive = TmsUtils::GetWeak<WCmnUI_UIItem>(this);
    // The caller's date may go away if writing `curSel` destroys the control, so a copy is used
    // from here on.
    const ATL::COleDateTime picked = time;
    shownValue = picked;
    curSel = TmsUtils::Any(picked);
    if (alive) curSelDouble = TmsUtils::Any(static_cast<double>(picked));
    // The field may have lost the focus before it reports a typed date. The date is then written at once.
    if (alive && !IsKeyboardFocusOnItem()) WritePending();
}

}  // namespace Framework::UI::Experimental
