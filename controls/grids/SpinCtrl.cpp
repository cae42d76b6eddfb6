#include "controls/grids/SpinCtrl.h"

#include "items/WrittenLater.h"

using TmsUtils::MakeDelegate;
using Self = WCmnUI_SpinCtrl;

namespace {

const ElementRegistration<ElementFactory<WCmnUI_SpinCtrl>> spinner_factoryfactory(L"spinner");

void FireIfBound(IEventBinding& event) {
    if (event.GetEventBind()->IsBound()) event.Fire();
}

}  // namespace

WCmnUI_SpinCtrl::WCmnUI_SpinCtrl(WCmnUI_GlobalItemProperties& properties)
    : ClassicControl(properties),
      value(MakeDelegate<&Self::ShowBoundValue>(this)),
      rangeMin(MakeDelegate<&Self::OnRangeMinChanged>(this)),
      rangeMax(MakeDelegate<&Self::OnRangeMaxChanged>(this)),
      increment(MakeDelegate<&Self::OnIncrementChanged>(this)),
      displayUnit(MakeDelegate<&Self::OnDisplayUnitChanged>(this)),
      internalUnit(MakeDelegate<&Self::OnInternalUnitChanged>(this)),
      numDecimalPlaces(MakeDelegate<&Self::OnNumDecimalPlacesChanged>(this)),
      showUnit(MakeDelegate<&Self::OnShowUnitChanged>(this)),
      showSpinner(MakeDelegate<&Self::OnShowSpinnerChanged>(this)),
      showTrailingZeros(MakeDelegate<&Self::OnShowTrailingZerosChanged>(this)),
      incrementSpeed(MakeDelegate<&Self::OnIncrementSpeedChanged>(this)),
      scale(MakeDelegate<&Self::OnScaleChanged>(this)),
      resolution(MakeDelegate<&Self::OnResolutionChanged>(this)),
      text(MakeDelegate<&Self::OnTextChanged>(this)),
      trackingIncrement(MakeDelegate<&Self::OnTrackingIncrementChanged>(this)) {
    ownerCommits = 1;
}

BindingMap WCmnUI_SpinCtrl::GetBindingMap() {
    static const BindingMapDestructor map{
        Prop(L"rangeMin", &Self::rangeMin),
        Prop(L"rangeMax", &Self::rangeMax, 100.0),
        Prop(L"value", &Self::value),
        Prop(L"resolution", &Self::resolution),
        Prop(L"incrementSpeed", &Self::incrementSpeed, 1),
        Prop(L"increment", &Self::increment),
        Prop(L"numDecimalPlaces", &Self::numDecimalPlaces, AutomaticDecimals),
        Prop(L"displayUnit", &Self::displayUnit, TmsUnit_Plain),
        Prop(L"internalUnit", &Self::internalUnit, TmsUnit_Plain),
        Prop(L"showUnit", &Self::showUnit),
        Prop(L"showTrailingZeros", &Self::showTrailingZeros),
        Prop(L"scale", &Self::scale, 1.0),
        Prop(L"text", &Self::text),
        Prop(L"relativeIncrementMode", &Self::relativeIncrementMode),
        Prop(L"incrementedBy", &Self::incrementedBy),
        Prop(L"trackingIncrement", &Self::trackingIncrement),
        Prop(L"trackingPos", &Self::trackingPos),
        PassiveEvent<void()>(L"trackingEnded", &Self::trackingEnded),
        PassiveEvent<void()>(L"trackingCancelled", &Self::trackingCancelled),
        Event<void()>(L"onEnter", &Self::onEnter),
        PassiveEvent<void()>(L"onLostFocus", &Self::onLostFocus),
        Prop(L"showSpinner", &Self::showSpinner, 1),
        Prop(L"horizontal", &Self::horizontal),
        Prop(L"writeValueOnKeystroke", &Self::writeValueOnKeystroke),
    };
    return map;
}

// The control as an item of its container

int WCmnUI_SpinCtrl::CreateItem(CWnd* parent) {
    OnItemCreated();
    showSpinner.Update(true);
    horizontal.Update(true);
    if (horizontal) SetStyleBits(SPS_HORIZONTAL, SPS_HORIZONTAL);
    if (!WCmnUI_UIItem_SpinCtrl::CreateItem(parent)) return 0;
    Initialize(0.0, 100.0, 0.0, nullptr, 17, 0.0, AutomaticDecimals, 0.0, 1.0, nullptr);
    resolution.Update(true);
    internalUnit.Update(true);
    return 1;
}

void WCmnUI_SpinCtrl::Ok() {
    // The Return key calls Ok for all visible items of a container, but only the focused one fires onEnter.
    const bool hadFocus = GetFocus() == this;
    value.Update(false);
    if (EndTyping(true) && hadFocus) FireIfBound(onEnter);
}

// If `accepts` is false, discards input that is not written yet. If an arrow button is still pressed, also
// undoes its steps: the field and the property "trackingPos" get their former values back.
bool WCmnUI_SpinCtrl::EndTyping(bool accepts) {
    const Alive alive(this);
    if (accepts) {
        CommitText();
        return static_cast<bool>(alive);
    }
    for (auto* member : {&trackingPos, &incrementedBy, &trackingIncrement})
        if (alive) member->Cancel();
    if (alive && CancelPress() && !relativeIncrementMode) trackingPos = GetValue(internalUnit);
    if (alive) value.Cancel();
    if (!alive) return false;
    ShowBoundValue();
    SetAmbiguous(ShowAmbiguousBinding() != 0);  // a step or a typed number may have cleared this state
    RestoreText();
    trackingCancelled.Fire();
    return static_cast<bool>(alive);
}

int WCmnUI_SpinCtrl::OnItemKillFocus() {
    const Alive alive(this);
    if (EndTyping(true)) FireIfBound(onLostFocus);
    return alive ? ClassicControl::OnItemKillFocus() : 1;
}

// Properties

void WCmnUI_SpinCtrl::ShowBoundValue() {
    SetValue(value, internalUnit);
    UpdateWindow();
}

void WCmnUI_SpinCtrl::OnNumDecimalPlacesChanged() {
    if (numDecimalPlaces != AutomaticDecimals) SetNumDecimalPlaces(numDecimalPlaces);
}

// Sets the range and the value again: if they are given in pixels, the lengths that they stand for depend on
// the resolution.
void WCmnUI_SpinCtrl::OnResolutionChanged() {
    SetDPI(resolution);
    OnInternalUnitChanged();
}

void WCmnUI_SpinCtrl::OnInternalUnitChanged() {
    OnRangeMinChanged();
    OnRangeMaxChanged();
    OnIncrementChanged();
    ShowBoundValue();
}

void WCmnUI_SpinCtrl::OnShowTrailingZerosChanged() {
    SetStyleBits(SPS_TRAILINGZEROS, showTrailingZeros ? SPS_TRAILINGZEROS : 0);
    RefreshSpinCtrl();
}

void WCmnUI_SpinCtrl::OnTextChanged() {
    if (text.GetValue().IsEmpty())
        RefreshSpinCtrl();
    else if (!IsBeingTyped())
        SetWindowText(text.GetValue());
}

void WCmnUI_SpinCtrl::UpdateAvailableForShowAmbiguous() {
    SetAmbiguous(ShowAmbiguousBinding() != 0);
    AllowWritingSameValue(value, ShowAmbiguousBinding() != 0);
}

// The window

const AFX_MSGMAP* WCmnUI_SpinCtrl::GetMessageMap() const {
    static const AFX_MSGMAP map(WCmnUI_UIItem_SpinCtrl::GetMessageMap(),
                                {On<WM_KILLFOCUS, &Self::OnKillFocus>()});
    return &map;
}

void WCmnUI_SpinCtrl::OnKillFocus(CWnd* newWindow) {
    const Alive alive(this);
    WSpinBase::OnKillFocus(newWindow);
    if (alive) CommitText();  // onLostFocus is not fired here, but in OnItemKillFocus
}

void WCmnUI_SpinCtrl::Increment(int count, bool byUser) {
    const Alive alive(this);
    SetNotifyIncrementChangesOnce(relativeIncrementMode != 0);
    incrementedBy.DisableOnlyWriteNewValues();  // equal steps must be written each time
    trackingIncrement.DisableOnlyWriteNewValues();
    WCmnUI_UIItem_SpinCtrl::Increment(count, byUser);
    if (alive && !byUser) CommitText();
}

void WCmnUI_SpinCtrl::OnSCNSpinning() {
    const Alive alive(this);
    WCmnUI_UIItem_SpinCtrl::OnSCNSpinning();
    if (!alive) return;
    double amount = 0.0;
    bool tracking = false;
    if (relativeIncrementMode && GetLastIncrementData(amount, tracking) && tracking)
        trackingIncrement.WriteAtOnce(amount);
    else
        trackingPos = GetValue(internalUnit);
}

void WCmnUI_SpinCtrl::OnSCNChanged() {
    const Alive alive(this);
    WCmnUI_UIItem_SpinCtrl::OnSCNChanged();
    if (!alive) return;
    double amount = 0.0;
    bool tracking = false;
    if (!relativeIncrementMode || !GetLastIncrementData(amount, tracking))
        value = KeepIfSame(value,
                           writeValueOnKeystroke ? GetValueNoUpdate(internalUnit) : GetValue(internalUnit));
    else if (!tracking)  // the steps of a held arrow have already been reported by trackingIncrement
        incrementedBy.WriteAtOnce(amount);
    if (alive) trackingEnded.Fire();
    if (!alive || !pendingCommit) return;
    CommitText();
    if (alive) pendingCommit = false;
}

void WCmnUI_SpinCtrl::OnSCNKeystroke() {
    const Alive alive(this);
    WCmnUI_UIItem_SpinCtrl::OnSCNKeystroke();
    if (alive && writeValueOnKeystroke && HasNumber()) OnSCNChanged();
}

// Writes the number if it was typed, even if steps have changed it since. Steps alone are not written here,
// because OnSCNChanged reports them.
void WCmnUI_SpinCtrl::CommitText() {
    const Alive alive(this);
    const bool isTyped = GetModify(), isAccepted = isTyped && AcceptChanges();
    if (isTyped && !isAccepted) {
        ShowBoundValue();
        RestoreText();
    } else if (isTyped || pendingCommit) {
        value = KeepIfSame(value, GetValue(internalUnit));
    }
    if (alive) trackingPos.OnLostFocus();
    if (alive) value.OnLostFocus();
    // With "writeValueOnKeystroke", the last key has fired trackingEnded already.
    if (alive && isAccepted && !writeValueOnKeystroke) trackingEnded.Fire();
}

// Discards typed text, and shows the value or the bound `text` again.
void WCmnUI_SpinCtrl::RestoreText() {
    CancelChanges();
    if (!text->IsEmpty()) SetWindowText(text.GetValue());
}
