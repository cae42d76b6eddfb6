/*
 * Connects a slider with an optional edit field to bound properties. CreateItem reads the
 * properties that shape the window before it creates it, and handlers pass later changes of the
 * others to the control. In the other direction, the SLN_ methods store the control's number in
 * trackingPos while the thumb moves and in value when the change is complete. EndTyping either
 * accepts such input or restores the bound value.
 */
#include "controls/grids/Slider.h"

#include "items/AttributeNames.h"
#include "items/WrittenLater.h"

using TmsUtils::MakeDelegate;

namespace {

const ElementRegistration<ElementFactory<WCmnUI_Slider>> slider_factoryfactory(L"slider");
// These names are compared again in CreateItem and MakeTransform. A transform added only here
// would leave the slider linear.
const AttributeNames ofEditLocation(L"editLocation", {L"left", L"right"}),
    ofTransform(L"transform", {L"none", L"logarithmic", L"exponential", L"combined"});

}  // namespace

WCmnUI_Slider::WCmnUI_Slider(WCmnUI_GlobalItemProperties& properties)
    : ClassicControl(properties),
      value(MakeDelegate<&WCmnUI_Slider::OnValueChanged>(this)),
      rangeMin(MakeDelegate<&WCmnUI_Slider::OnRangeMinChanged>(this)),
      rangeMax(MakeDelegate<&WCmnUI_Slider::OnRangeMaxChanged>(this)),
      numDecimalPlaces(MakeDelegate<&WCmnUI_Slider::OnNumDecimalPlacesChanged>(this)),
      majorTickFreq(MakeDelegate<&WCmnUI_Slider::OnMajorTickFreqChanged>(this)),
      minorTickFreq(MakeDelegate<&WCmnUI_Slider::OnMinorTickFreqChanged>(this)),
      increment(MakeDelegate<&WCmnUI_Slider::OnIncrementChanged>(this)),
      maxEditNumber(MakeDelegate<&WCmnUI_Slider::OnMaxEditNumberChanged>(this)),
      trackImage(MakeDelegate<&WCmnUI_Slider::OnTrackImageChanged>(this)) {}

BindingMap WCmnUI_Slider::GetBindingMap() {
    using Self = WCmnUI_Slider;
    static const BindingMapDestructor map{
        Prop(L"increment", &Self::increment, 1.0),
        Prop(L"rangeMin", &Self::rangeMin),
        Prop(L"rangeMax", &Self::rangeMax, 100.0),
        Prop(L"value", &Self::value),
        Prop(L"trackingPos", &Self::trackingPos),
        Prop(L"numDecimalPlaces", &Self::numDecimalPlaces),
        Prop(L"majorTickFreq", &Self::majorTickFreq, 20.0),
        Prop(L"minorTickFreq", &Self::minorTickFreq, 10.0),
        Prop(L"showEdit", &Self::showEdit, 1),
        Prop(L"editLocation", &Self::editLocation, L"right"),
        Prop(L"minDisplayWidth", &Self::minDisplayWidth, 100),
        Prop(L"transform", &Self::transform, L"none"),
        Prop(L"newMiddlePoint", &Self::newMiddlePoint),
        Prop(L"equiDistantFreq", &Self::equiDistantFreq),
        Prop(L"maxEditNumber", &Self::maxEditNumber),
        Prop(L"trackImage", &Self::trackImage),
    };
    return map;
}

// The control as an item of its container

int WCmnUI_Slider::CreateItem(CWnd* parent) {
    SetForceRefresh(true);
    // These six properties have no change handler, so they are fetched here before their first
    // use. The window style depends on showEdit and editLocation, and MakeTransform on transform
    // and newMiddlePoint.
    showEdit.Update(true);
    editLocation.Update(true);
    minDisplayWidth.Update(true);
    transform.Update(true);
    newMiddlePoint.Update(true);
    equiDistantFreq.Update(true);

    window = this;
    DWORD style = WS_CHILD | WS_TABSTOP | SLS_BASE;
    if (showEdit) style |= EqualsNoCase(editLocation.GetValue(), L"left") ? SLS_EDITLEFT : SLS_EDITRIGHT;
    if (!Create(style, GetLayoutRect(), parent, GetCommandID())) return 0;
    SetTransform(MakeTransform());
    trackImage.Update(true);
    return WCmnUI_UIItem_SliderCtrl::CreateItem(parent);
}

// Creates a new object on each call and keeps no pointer to it. For "none" or an unknown name the
// result is null.
WICmnUISliderTransform* WCmnUI_Slider::MakeTransform() const {
    if (EqualsNoCase(transform.GetValue(), L"logarithmic")) return new WCmnUILogarithmicSliderTransformation;
    if (EqualsNoCase(transform.GetValue(), L"exponential")) return new WCmnUIExponentialSliderTransformation;
    if (EqualsNoCase(transform.GetValue(), L"combined"))
        return new WCmnUICombinedSliderTransformation(newMiddlePoint);
    return nullptr;
}

// Accepts typed text, or discards input that is not written yet.
bool WCmnUI_Slider::EndTyping(bool accepts) {
    const Alive alive(this);
    WCmnUISliderBuddyEdit* const edit = GetEdit();
    if (accepts) {
        if (edit) edit->AcceptText();
        if (alive) trackingPos.OnLostFocus();  // before `value`, which must be written last
        return static_cast<bool>(alive);
    }
    // The pending input is dropped before value is read again, so that the control returns to the
    // bound number. Each step is skipped once the control has been destroyed, and the result tells
    // the caller whether it still exists.
    trackingPos.Cancel();
    if (alive) value.Cancel();
    if (alive) CancelDrag();
    if (!alive) return false;
    SetCtrlValue(value);
    if (edit) edit->CancelText();
    SetAmbiguous(ShowAmbiguousBinding() != 0);
    return true;
}

Framework::LayoutProperties WCmnUI_Slider::CalculateLayoutProperties(CMNUI_DOCK_POSITION dock) {
    Framework::LayoutProperties properties = WCmnUI_UIItem_SliderCtrl::CalculateLayoutProperties(dock);
    const auto isEmpty = [](CSize size) { return !size.cx || !size.cy; };
    // An item that claims no room must not get a width from minDisplayWidth. A value of 0 turns
    // the extra minimum off.
    if (minDisplayWidth == 0 || (isEmpty(properties.minimum) && isEmpty(properties.preferred)))
        return properties;
    // "minDisplayWidth" is for the track alone, so labels and edit are added.
    const CRect padding = GetPadding(), margins = GetSystemEdgeMargins();
    // Only minDisplayWidth is scaled here; the other widths are added as they are. If 100 scales
    // to 150, the edit takes 60 and the labels 40, the minimum is 250 plus padding and margins.
    properties.WidthAtLeast(GetLayoutMetrics().ScaleH(minDisplayWidth) + GetWidthBesideTrack() +
                            leftLabelSize.cx + rightLabelSize.cx + padding.left + padding.right +
                            margins.left + margins.right);
    return properties;
}

// Properties

void WCmnUI_Slider::OnIncrementChanged() {
    SetIncrementValue(increment);
    SetLineSize(increment);
}

void WCmnUI_Slider::OnMajorTickFreqChanged() {
    double minor = 0.0, major = 0.0;
    // SetTickFreq takes both frequencies, so the unchanged one is read back from the control. If
    // majorTickFreq goes from 20 to 25 while minor is 10, the call passes 10 and 25.
    GetTickFreq(minor, major);
    SetTickFreq(minor, majorTickFreq, equiDistantFreq);
}

void WCmnUI_Slider::OnMinorTickFreqChanged() {
    double minor = 0.0, major = 0.0;
    GetTickFreq(minor, major);
    SetTickFreq(minorTickFreq, major, equiDistantFreq);
}

// The track's picture refers to the bound image list without owning it, so this is also called when the list
// changes.
void WCmnUI_Slider::OnTrackImageChanged() {
    Framework::IImageDelayedPtr image;
    if (GetImageList() && trackImage->IsValid())
        image = {GetImageList().Get(), trackImage->Attribute(L"@icon").GetString()};
    // Without a list or a valid trackImage the image is empty. It is set all the same, so that no
    // reference to a former list remains.
    GetAppearance()->SetTrackImage(image);
    if (HasWindow()) RedrawWindow();
}

void WCmnUI_Slider::UpdateAvailableForShowAmbiguous() {
    SetAmbiguous(ShowAmbiguousBinding() != 0);
    // While the state is ambiguous, the user may choose exactly the number that is already bound,
    // and this must still be written.
    AllowWritingSameValue(value, ShowAmbiguousBinding() != 0);
}

// Changes made by the user, and the position of the edit field

void WCmnUI_Slider::SLN_ThumbTrack() {
    const Alive alive(this);
    // This assignment can lead to the destruction of the control, so the base class is called only
    // if it is still alive.
    trackingPos = GetCtrlValue();
    if (alive) WCmnUI_UIItem_SliderCtrl::SLN_ThumbTrack();
}

void WCmnUI_Slider::SLN_ThumbPosition() {
    const Alive alive(this);
    trackingPos = GetCtrlValue();
    if (alive) WCmnUI_UIItem_SliderCtrl::SLN_ThumbPosition();
}

void WCmnUI_Slider::SLN_ChangeValueNotification() {
    const Alive alive(this);
    value = GetCtrlValue();
    // If the program has moved the focus during the drag, the value must be written at once.
    if (alive && !IsKeyboardFocusOnItem()) AcceptInput();
    if (alive) WCmnUI_UIItem_SliderCtrl::SLN_ChangeValueNotification();
}

// The edit field is as high as the slider. `area` only determines its width, and whether it is at the left or
// right end.
void WCmnUI_Slider::PositionBuddyEdit(HWND edit, const CRect& area, UINT flags) {
    CRect place;
    GetClientRect(&place);
    // In a client area from 0 to 200, an area from 150 to 200 moves the left edge to 150. An area
    // from 0 to 50 starts at the left end, so the right edge becomes 50.
    if (area.left > place.left)
        place.left = area.left;
    else
        place.right = area.right;
    ::SetWindowPos(edit, nullptr, place.left, place.top, place.Width(), place.Height(), flags | SWP_NOZORDER);
}
