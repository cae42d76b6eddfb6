/*
 * Lets the user choose a fraction by dragging a thumb along a track over a picture. Painting, hit
 * tests and the conversion from pointer to value all start from GetContentRect, the track, and
 * GetThumbSize, so these must stay consistent. A press starts a drag and remembers the old value,
 * moves write the new one, and the release fires onCommit; CancelDrag puts the old value back
 * instead. Vertical sliders reuse the horizontal geometry with swapped axes.
 */
#include "xplatform/grids/ImageSlider.h"

#include <cmath>

#include "core/DocumentLog.h"
#include "items/Orientation.h"
#include "items/WrittenLater.h"
#include "platform/glazier/painter.h"
#include "platform/windows/desktop.h"

using TmsUtils::MakeDelegate;

namespace Framework::UI::Experimental {
namespace {

const ElementRegistration<ElementFactory<WImageSlider>> imageSlider_factoryfactory(L"imageSlider");

constexpr int thumbThickness = 6, thumbLength = 18;

double Fraction(double value) { return value > 0 ? std::min(value, 1.0) : 0; }  // NaN becomes 0, too

// Swaps the axes. Applied twice, it gives the original rectangle, which GetContentRect uses for
// vertical sliders.
constexpr CRect Transposed(const CRect& rect) { return {rect.top, rect.left, rect.bottom, rect.right}; }

// The track: a strip along the middle. The center of the thumb can reach both its ends.
constexpr CRect GetHorizontalTrack(const CRect& area, CSize thumb) {
    // For an area of 200 x 40 and a thumb of 6 x 18, inset is 3 and top is 11. The track then runs
    // from 3 to 197 and from 14 to 26, so the thumb overlaps it by 3 above and below.
    const int inset = thumb.cx / 2, top = area.top + (area.Height() - thumb.cy) / 2;
    return {area.left + inset, top + inset, area.right - inset, top - inset + thumb.cy};
}

}  // namespace

WImageSlider::WImageSlider(WCmnUI_GlobalItemProperties& properties)
    : ImageBasedControl(properties), value(MakeDelegate<&WImageSlider::Repaint>(this)) {}

BindingMap WImageSlider::GetBindingMap() {
    static const BindingMapDestructor map{
        Prop(L"value", &WImageSlider::value),
        Prop(L"orientation", &WImageSlider::orientation, OrientationToString(Orientation_Horizontal)),
        Event<void()>(L"onCommit", &WImageSlider::onCommit),
    };
    return map;
}

int WImageSlider::CreateItem(_ICmnUI_UIItemContainer& container) {
    orientation.InitValue();  // the size depends on it
    // An unfit value is logged, but the item is still created; CalculateLayoutProperties then
    // returns plain default properties.
    if (OrientationFromString(orientation) == Orientation_NotRead)
        LogFault(L"\"orientation\": " +
                 Framework::DescribeUnfit(L"horizontal or vertical", orientation.GetValue()));
    return ImageBasedControl::CreateItem(container);
}

void WImageSlider::UpdateAvailableForShowAmbiguous() {
    // While the binding is ambiguous, choosing the value that is already stored is still a choice
    // and has to be written.
    AllowWritingSameValue(value, ShowAmbiguousBinding() != 0);
    Repaint();
}

// Places

CSize WImageSlider::GetThumbSize() const {
    const Glazier::IMetrics& metrics = GetLayoutMetrics();
    return OrientationFromString(orientation) == Orientation_Horizontal
               ? CSize(metrics.ScaleH(thumbThickness), metrics.ScaleV(thumbLength))
               : CSize(metrics.ScaleH(thumbLength), metrics.ScaleV(thumbThickness));
}

CRect WImageSlider::GetContentRect() const {
    const CRect area = GetElementRect();
    const CSize thumb = GetThumbSize();
    switch (OrientationFromString(orientation)) {
        case Orientation_Horizontal:
            return GetHorizontalTrack(area, thumb);
        case Orientation_Vertical:
            return Transposed(GetHorizontalTrack(Transposed(area), {thumb.cy, thumb.cx}));
        default:
            return area;
    }
}

CRect WImageSlider::GetThumbRect() const {
    const CRect area = GetElementRect(), track = GetContentRect();
    const CSize size = GetThumbSize();
    const double place = Fraction(value);
    CPoint corner;
    switch (OrientationFromString(orientation)) {
        case Orientation_Horizontal:
            // The track starts half a thumb inside the area, so the distance along it is directly
            // the thumb's left edge, provided that the element's rectangle starts at 0. With a
            // track width of 194 and value 0.5 the edge is at 97 and the center of a 6 wide thumb
            // at 100. Subtracting half the thickness undoes the track's inset.
            corner = CPoint(static_cast<int>(std::lround(track.Width() * place)), track.top - size.cx / 2);
            break;
        case Orientation_Vertical:
            corner = CPoint(track.left - size.cy / 2, static_cast<int>(std::lround(track.Height() * place)));
            break;
        default:
            break;
    }
    // Half of an odd thickness is rounded down: a thumb of 7 in a width of 200 gives a track of
    // 194, and value 1 would end at 201. The limit moves the corner to 193.
    return {CPoint(std::min(corner.x, area.right - size.cx), std::min(corner.y, area.bottom - size.cy)),
            size};
}

LayoutProperties WImageSlider::CalculateLayoutProperties(CMNUI_DOCK_POSITION) {
    LayoutProperties properties;
    const Orientation direction = OrientationFromString(orientation);
    const bool isHorizontal = direction == Orientation_Horizontal,
               isVertical = direction == Orientation_Vertical;
    if (!IsItemVisible() || !(isHorizontal || isVertical)) return properties;
    const CRect padding = GetPadding();
    // Fixes both directions first; the branches below then free the one along the track.
    properties.SetFixed(GetThumbSize() + CSize(padding.left + padding.right, padding.top + padding.bottom));
    if (isHorizontal) {
        properties.maximum.cx = LayoutProperties::endless;
        properties.StretchHorizontally();
    } else {
        properties.maximum.cy = LayoutProperties::endless;
        properties.StretchVertically();
    }
    return properties;
}

// If enabled, the thumb is a black frame with a white one inside, so that it is visible on any picture.
void WImageSlider::DrawOverlay(SkCanvas* canvas) {
    // An ambiguous binding has no single value to show, so the thumb appears only during a drag.
    if (ShowAmbiguousBinding() && !dragging) return;
    CRect rect = GetThumbRect();
    using Glazier::SchemeColorAt;
    const std::array plain{Theme::ARGB(0xFF000000), Theme::ARGB(0xFFFFFFFF)};
    const std::array grayed{SchemeColorAt(Glazier::Color_DisabledText), SchemeColorAt(Glazier::Color_Field)};
    const Glazier::IMetrics& metrics = GetLayoutMetrics();
    const int line = metrics.ScaleH(1);
    for (const Theme::ARGB color : IsItemEnabled() ? plain : grayed) {
        Glazier::WGlazier(metrics).FrameRectangle(DCXCDC(canvas), rect, line, color);
        rect.DeflateRect(line, line);
    }
}

// The pointer

void WImageSlider::InitializeImageHandlers(IPlatformElement::EventHandlers& events) {
    constexpr uint32_t left = 1;
    events.onButtonDown = [this](const MouseEvent& event, EventResult&) {
        if (event.button == left) OnButtonDown({event.x, event.y});
    };
    events.onDoubleClick = events.onButtonDown;  // a quick second press is handled like any other
    events.onMouseMove = [this](const MouseEvent& event, EventResult&) { OnPointerMove(event); };
    events.onButtonUp = [this](const MouseEvent& event, EventResult&) {
        if (event.button == left) OnButtonUp();
    };
}

void WImageSlider::OnButtonDown(CPoint point) {
    // A press on the thumb keeps the value until the pointer moves; elsewhere on the track the
    // thumb jumps to the pointer. In the ambiguous state no thumb is drawn, so none can be hit.
    const bool isOnThumb = !ShowAmbiguousBinding() && GetThumbRect().PtInRect(point);
    if (!isOnThumb && !GetContentRect().PtInRect(point)) return;
    dragging = true;
    // Must be saved before SetValueFromPoint changes the value.
    valueAtPress = value;
    escape.Start([this] { CancelDrag(); }, [this] { OnButtonUp(); });
    if (!isOnThumb) SetValueFromPoint(point);
}

void WImageSlider::OnPointerMove(const MouseEvent& event) {
    dragging = dragging && event.buttonState;  // the button may have been released in another window
    if (dragging)
        SetValueFromPoint({event.x, event.y});
    else
        escape.Stop();
}

void WImageSlider::OnButtonUp() {
    // A release without a drag does nothing, so one drag cannot commit twice.
    if (!std::exchange(dragging, false)) return;
    escape.Stop();
    Repaint();
    onCommit.Fire();
}

// Restores the value from before the drag, also in the data source, which may have followed the thumb.
void WImageSlider::CancelDrag() {
    dragging = false;
    Repaint();
    // Each change of the value may run code that destroys this control, so members are used
    // afterwards only if it still exists.
    const auto alive = TmsUtils::GetWeak<WCmnUI_UIItem>(this);
    value.Cancel();
    if (alive && value != valueAtPress) value = valueAtPress;
    if (alive) WritePending();
}

void WImageSlider::SetValueFromPoint(CPoint point) {
    const CRect track = GetContentRect();
    const CSize thumb = GetThumbSize();
    Repaint();
    // Inverse of GetThumbRect, with the pointer at the thumb's center: x = 100, thumb 6 and track
    // 194 give 97 / 194 = 0.5. Points beyond the track are limited to 0 or 1, and so is the
    // infinity from a track of zero length.
    value = Fraction(OrientationFromString(orientation) == Orientation_Horizontal
                         ? (point.x - thumb.cx * 0.5) / track.Width()
                         : (point.y - thumb.cy * 0.5) / track.Height());
}

}  // namespace Framework::UI::Experimental
