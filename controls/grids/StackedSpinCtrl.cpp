#include "controls/grids/StackedSpinCtrl.h"

#include "items/WrittenLater.h"
#include "platform/utils/typing.h"
#include "uiconfig/GlobalItemProperties.h"

using TmsUtils::MakeDelegate;

namespace {

const ElementRegistration<ElementFactory<WCmnUI_StackedSpinCtrl, WStackedSpinCtrlFactory>>
    stackedSpinCtrl_factoryfactory(L"stackedSpinCtrl");

// Defines a property of the control's top or bottom number. `Side`: TopSide or BottomSide.
template <class Side, class T>
const ControlBinding* SideProp(const wchar_t* name, ITamsoBinding<T> StackedSpinSide::*member,
                               const std::type_identity_t<T>& value = T()) {
    ITamsoBinding<T> Side::*const ofSide = member;
    return Prop<WCmnUI_StackedSpinCtrl, T>(name, ofSide, value);
}

}  // namespace

// One side

StackedSpinSide::StackedSpinSide(WCmnUI_StackedSpinCtrl& control, int child)
    : enableSpin(MakeDelegate<&StackedSpinSide::OnEnableChanged>(this)),
      boundValue(MakeDelegate<&StackedSpinSide::ShowBoundValue>(this)),
      rangeMin(MakeDelegate<&StackedSpinSide::OnRangeMinChanged>(this)),
      rangeMax(MakeDelegate<&StackedSpinSide::OnRangeMaxChanged>(this)),
      displayUnit(MakeDelegate<&StackedSpinSide::OnDisplayUnitChanged>(this)),
      internalUnit(MakeDelegate<&StackedSpinSide::OnInternalUnitChanged>(this)),
      numDecimalPlaces(MakeDelegate<&StackedSpinSide::OnNumDecimalPlacesChanged>(this)),
      showUnit(MakeDelegate<&StackedSpinSide::UpdateSpinStyle>(this)),
      isAmbiguous(MakeDelegate<&StackedSpinSide::OnAmbiguousChanged>(this)),
      increment(MakeDelegate<&StackedSpinSide::OnIncrementChanged>(this)),
      incrementSpeed(MakeDelegate<&StackedSpinSide::OnIncrementSpeedChanged>(this)),
      scale(MakeDelegate<&StackedSpinSide::OnScaleChanged>(this)),
      resolution(MakeDelegate<&StackedSpinSide::OnResolutionChanged>(this)),
      owner(control),
      child(child) {}

WCmnUI_UIItem_SpinBase* StackedSpinSide::Spin() const { return owner.GetSpin(child); }

void StackedSpinSide::OnEnableChanged() {
    if (!enableSpin && Spin() && CWnd::GetFocus() == Spin()) {
        const CWnd::Alive alive(&owner);
        KeepTypedText(static_cast<IBindingOwner*>(&owner), &enableSpin);
        // Otherwise the changes could be written to an object that is selected later.
        if (alive) owner.DiscardChanges(child);
        if (!alive) return;
    }
    if (child == WCmnUI_StackedSpinCtrl::TopSpin)
        owner.EnableTopSpin(enableSpin != 0);
    else
        owner.EnableBottomSpin(enableSpin != 0);
    owner.InvalidateItem(1);
}

void StackedSpinSide::ShowBoundValue() {
    if (!Spin()) return;
    Spin()->SetValue(boundValue, internalUnit);
    owner.UpdateWindow();
}

void StackedSpinSide::OnRangeMinChanged() {
    if (Spin()) Spin()->SetMinValue(rangeMin, internalUnit);
}
void StackedSpinSide::OnRangeMaxChanged() {
    if (Spin()) Spin()->SetMaxValue(rangeMax, internalUnit);
}
void StackedSpinSide::OnDisplayUnitChanged() {
    if (Spin()) Spin()->SetUnit(displayUnit);
}
void StackedSpinSide::OnInternalUnitChanged() {
    OnRangeMinChanged();
    OnRangeMaxChanged();
    ShowBoundValue();
}
void StackedSpinSide::OnNumDecimalPlacesChanged() {
    if (Spin() && numDecimalPlaces != WUnitSpinBase::AutomaticDecimals)
        Spin()->SetNumDecimalPlaces(numDecimalPlaces);
}
void StackedSpinSide::OnIncrementChanged() {
    if (Spin()) Spin()->SetIncrements(increment);
}
void StackedSpinSide::OnScaleChanged() {
    if (Spin()) Spin()->SetScale(scale);
}
// The length of a pixel depends on the resolution, so range and value are set again.
void StackedSpinSide::OnResolutionChanged() {
    if (Spin()) Spin()->SetDPI(resolution);
    OnInternalUnitChanged();
}

void StackedSpinSide::UpdateSpinStyle() {
    if (!Spin()) return;
    DWORD style = owner.GetSpinStyle() & ~(SPS_HIDEUNIT | SPS_TRAILINGZEROS | SPS_SPEED);
    if (!showUnit) style |= SPS_HIDEUNIT;
    if (owner.ShowsTrailingZeros()) style |= SPS_TRAILINGZEROS;
    Spin()->SetStyle(style | (incrementSpeed & SPS_SPEED));
    Spin()->RefreshSpinCtrl();
}

void StackedSpinSide::OnAmbiguousChanged() {
    AllowWritingSameValue(boundValue, isAmbiguous != 0);
    if (Spin()) Spin()->SetAmbiguous(isAmbiguous != 0);
}

// Writes the value last, because the data source may react by destroying the control.
void StackedSpinSide::WriteValue() {
    isChanged = false;
    boundValue = KeepIfSame(boundValue, Spin()->GetValue(internalUnit));
}
void StackedSpinSide::WriteTrackingPos() {
    trackingPos = KeepIfSame(trackingPos, Spin()->GetValue(internalUnit));
}

void StackedSpinSide::RestoreBoundValue() {
    if (!Spin()) return;
    ShowBoundValue();
    Spin()->CancelChanges();
    Spin()->SetAmbiguous(isAmbiguous != 0);  // a step or a typed number may have cleared this state
}

void StackedSpinSide::AcceptTypedText() {
    if (!Spin() || !Spin()->GetModify()) return;
    if (Spin()->AcceptChanges())
        isChanged = true;
    else if (isChanged)
        Spin()->CancelChanges();
    else
        RestoreBoundValue();  // "writeValueOnKeystroke" may have written the beginning of the text
}

// The control

WCmnUI_StackedSpinCtrl::WCmnUI_StackedSpinCtrl(WCmnUI_GlobalItemProperties& properties)
    : ClassicControl(properties),
      TopSide(*this),
      BottomSide(*this),
      showSpinner(MakeDelegate<&WCmnUI_StackedSpinCtrl::OnShowSpinnerChanged>(this)),
      showTrailingZeros(MakeDelegate<&WCmnUI_StackedSpinCtrl::OnShowTrailingZerosChanged>(this)) {}

BindingMap WCmnUI_StackedSpinCtrl::GetBindingMap() {
    using Self = WCmnUI_StackedSpinCtrl;
    using Side = StackedSpinSide;
    constexpr UINT automatic = WUnitSpinBase::AutomaticDecimals;
    static const BindingMapDestructor map{
        SideProp<TopSide>(L"topResolution", &Side::resolution),
        SideProp<TopSide>(L"topInternalUnit", &Side::internalUnit, TmsUnit_Plain),
        SideProp<TopSide>(L"topEnable", &Side::enableSpin, 1),
        SideProp<TopSide>(L"topRangeMin", &Side::rangeMin),
        SideProp<TopSide>(L"topRangeMax", &Side::rangeMax, 100.0),
        SideProp<TopSide>(L"topValue", &Side::boundValue),
        SideProp<TopSide>(L"topTrackingPos", &Side::trackingPos),
        SideProp<TopSide>(L"topNumDecimalPlaces", &Side::numDecimalPlaces, automatic),
        SideProp<TopSide>(L"topDisplayUnit", &Side::displayUnit, TmsUnit_Plain),
        SideProp<TopSide>(L"topShowUnit", &Side::showUnit),
        SideProp<TopSide>(L"topShowAmbiguous", &Side::isAmbiguous),
        SideProp<TopSide>(L"topIncrement", &Side::increment),
        SideProp<TopSide>(L"topIncrementSpeed", &Side::incrementSpeed, 1),
        SideProp<TopSide>(L"topScale", &Side::scale, 1.0),
        SideProp<BottomSide>(L"bottomResolution", &Side::resolution),
        SideProp<BottomSide>(L"bottomInternalUnit", &Side::internalUnit, TmsUnit_Plain),
        SideProp<BottomSide>(L"bottomEnable", &Side::enableSpin, 1),
        SideProp<BottomSide>(L"bottomRangeMin", &Side::rangeMin),
        SideProp<BottomSide>(L"bottomRangeMax", &Side::rangeMax, 100.0),
        SideProp<BottomSide>(L"bottomValue", &Side::boundValue),
        SideProp<BottomSide>(L"bottomTrackingPos", &Side::trackingPos),
        SideProp<BottomSide>(L"bottomNumDecimalPlaces", &Side::numDecimalPlaces, automatic),
        SideProp<BottomSide>(L"bottomDisplayUnit", &Side::displayUnit, TmsUnit_Plain),
        SideProp<BottomSide>(L"bottomShowUnit", &Side::showUnit),
        SideProp<BottomSide>(L"bottomShowAmbiguous", &Side::isAmbiguous),
        SideProp<BottomSide>(L"bottomIncrement", &Side::increment),
        SideProp<BottomSide>(L"bottomIncrementSpeed", &Side::incrementSpeed, 1),
        SideProp<BottomSide>(L"bottomScale", &Side::scale, 1.0),
        Prop(L"showSpinner", &Self::showSpinner, 1),
        Prop(L"showTrailingZeros", &Self::showTrailingZeros),
        Prop(L"writeValueOnKeystroke", &Self::writeValueOnKeystroke),
        Event<void()>(L"onEnter", &Self::onEnter),
        PassiveEvent<void()>(L"onLostFocus", &Self::onLostFocus),
    };
    return map;
}

StackedSpinSide& WCmnUI_StackedSpinCtrl::Side(int child) {
    if (child == TopSpin) return static_cast<TopSide&>(*this);
    return static_cast<BottomSide&>(*this);
}

int WCmnUI_StackedSpinCtrl::CreateItem(CWnd* parent) {
    OnItemCreated();
    showSpinner.Update(true);
    return WCmnUI_UIItem_StackedSpinCtrl::CreateItem(parent);
}

void WCmnUI_StackedSpinCtrl::InitializeSpins() {
    for (const int child : {TopSpin, BottomSpin})
        GetSpin(child)->Initialize(0.0, 100.0, 0.0, nullptr, 17, 0.0, WUnitSpinBase::AutomaticDecimals, 0.0,
                                   1.0, nullptr);
}

int WCmnUI_StackedSpinCtrl::EnableTopSpin(bool enable) {
    return WCmnUI_UIItem_StackedSpinCtrl::EnableTopSpin(enable && IsItemEnabled() &&
                                                        Side(TopSpin).enableSpin);
}
int WCmnUI_StackedSpinCtrl::EnableBottomSpin(bool enable) {
    return WCmnUI_UIItem_StackedSpinCtrl::EnableBottomSpin(enable && IsItemEnabled() &&
                                                           Side(BottomSpin).enableSpin);
}

void WCmnUI_StackedSpinCtrl::OnShowSpinnerChanged() {
    spinStyle = (spinStyle & ~SPS_HIDEARROWS) | (showSpinner ? 0 : SPS_HIDEARROWS);
}
void WCmnUI_StackedSpinCtrl::OnShowTrailingZerosChanged() {
    Side(TopSpin).showUnit.Update(true);  // calls UpdateSpinStyle
    Side(BottomSpin).showUnit.Update(true);
}

// Writing

bool WCmnUI_StackedSpinCtrl::WritesAtCommit() const {
    return onLostFocus.GetEventBind()->IsBound() || onEnter.GetEventBind()->IsBound();
}

void WCmnUI_StackedSpinCtrl::OnSpinTracking(int child) { Side(child).WriteTrackingPos(); }

void WCmnUI_StackedSpinCtrl::OnSpinValueChanged(int child) {
    if (isWriting) return;
    Side(child).isChanged = true;
    if (WritesAtCommit()) return;
    const Alive alive(this);
    isWriting = true;
    Side(child).WriteValue();
    if (alive) isWriting = false;
}

void WCmnUI_StackedSpinCtrl::OnSpinKeystroke(int child) {
    if (writeValueOnKeystroke && GetSpin(child)->HasNumber()) OnSpinValueChanged(child);
}

// The focus has moved to `child`: writes the other number if the user has changed it. But if "onEnter" or
// "onLostFocus" is bound, both numbers are written together when the user presses Return or leaves the
// control.
void WCmnUI_StackedSpinCtrl::OnSpinNotification100(int child) {
    lastFocused = child;
    StackedSpinSide& former = Side(TopSpin + BottomSpin - child);
    if (WritesAtCommit()) return;
    const Alive alive(this);
    former.AcceptTypedText();
    if (alive && former.isChanged)
        former.WriteValue();
    else if (alive)
        former.ShowBoundValue();  // "writeValueOnKeystroke" may have written the beginning of a refused text
    if (alive) former.trackingPos.OnLostFocus();
    if (alive) former.boundValue.OnLostFocus();
}

// Writes the numbers that the user has changed. If "onEnter" or "onLostFocus" is bound, both numbers are
// written even if the user has changed only one. But an unchanged number is not written if it differs between
// the selected objects, or if the data source has a newer one: if it keeps the proportions, a new width also
// changes the height.
void WCmnUI_StackedSpinCtrl::CommitBoth() {
    const Alive alive(this);
    // Ends the press of an arrow. Otherwise its steps could be written to an object selected later.
    for (const int child : {TopSpin, BottomSpin})
        if (alive && GetSpin(child)) GetSpin(child)->FinishPress();
    if (!alive) return;
    for (const int child : {TopSpin, BottomSpin}) Side(child).AcceptTypedText();
    const bool isPair = WritesAtCommit() && (Side(TopSpin).isChanged || Side(BottomSpin).isChanged);
    // The number that the user has typed last is written last, because writing it may change the other one.
    const bool areBothChanged = Side(TopSpin).isChanged && Side(BottomSpin).isChanged;
    const int last = areBothChanged ? lastFocused : BottomSpin;
    // With SuperImmediate, writing the first number may replace the last one in its field.
    const double lastNumber = GetSpin(last) ? GetSpin(last)->GetValue(Side(last).internalUnit) : 0;
    for (const int child : {TopSpin + BottomSpin - last, last}) {
        WCmnUI_UIItem_SpinBase* const spin = alive ? GetSpin(child) : nullptr;
        if (!spin) continue;
        const bool isCurrent = !spin->IsAmbiguous() && !Side(child).boundValue.IsReadPending();
        if (Side(child).isChanged && child == last) spin->SetValue(lastNumber, Side(child).internalUnit);
        if (Side(child).isChanged || (isPair && isCurrent)) Side(child).WriteValue();
        // Writes a delayed number now, because the data source may answer with another last number.
        if (alive) Side(child).trackingPos.OnLostFocus();
        if (alive) Side(child).boundValue.OnLostFocus();
    }
}

void WCmnUI_StackedSpinCtrl::Ok() {
    // The Return key calls Ok for all visible items of a container, but only the focused one fires onEnter.
    const bool hadFocus = ::IsChild(m_hWnd, ::GetFocus());
    if (EndTyping(true) && hadFocus && onEnter.GetEventBind()->IsBound()) onEnter.Fire();
}

// Discards changes that are not written yet. If an arrow button is pressed, also takes back the steps of this
// press. trackingPos has followed these steps, so it gets the former number again.
void WCmnUI_StackedSpinCtrl::DiscardChanges(int child) {
    const Alive alive(this);
    StackedSpinSide& side = Side(child);
    side.isChanged = false;
    side.trackingPos.Cancel();
    if (alive && GetSpin(child) && GetSpin(child)->CancelPress()) side.WriteTrackingPos();
    if (alive) side.boundValue.Cancel();
    if (alive) side.RestoreBoundValue();
}

bool WCmnUI_StackedSpinCtrl::EndTyping(bool accepts) {
    const Alive alive(this);
    if (accepts) CommitBoth();
    for (const int child : {TopSpin, BottomSpin})
        if (alive && !accepts) DiscardChanges(child);
    return static_cast<bool>(alive);
}

void WCmnUI_StackedSpinCtrl::ShowWhetherObjectsDiffer() {
    const Alive alive(this);
    for (const int child : {TopSpin, BottomSpin})
        if (alive) ShowIfStillAmbiguous(Side(child).isAmbiguous);
}

int WCmnUI_StackedSpinCtrl::OnItemKillFocus() {
    const Alive alive(this);
    if (EndTyping(true) && onLostFocus.GetEventBind()->IsBound()) onLostFocus.Fire();
    return alive ? ClassicControl::OnItemKillFocus() : 1;
}

// The factory

bool WStackedSpinCtrlFactory::WouldControlBeEnabled(WCmnUI_GlobalItemProperties& properties) {
    return properties.IsOn(L"topEnable") || properties.IsOn(L"bottomEnable");
}
