/*
 * Shows markers and their links on a picture and lets the user select, drag, add and delete them.
 * The data source owns the list: ReadMarkers fetches it before painting, pressing and dragging,
 * and changes go back as a whole new list. Marker places are fractions of GetMarkerArea, which
 * painting, hit tests and dragging share. A press stores the starting places in `drag`, moves
 * calculate from them, and either the release commits or CancelDrag restores them. Calls to the
 * data source can destroy the control, hence the checks of `alive`.
 */
#include "xplatform/grids/MarkersControl.h"

#include "include/core/SkPath.h"
#include "items/OwnActions.h"
#include "platform/glazier/services.h"
#include "platform/host.h"
#include "platform/windows/desktop.h"
#include "xplatform/grids/PenService.h"

using TmsUtils::MakeDelegate;

namespace Framework::UI::Experimental {
namespace {

const ElementRegistration<ElementFactory<WMarkersControl>> markers_factoryfactory(L"markers");

// Width and height before scaling to the dpi.
constexpr int markerSize = 12;

// Looks the handler up anew for each event. Null if there is no application or no such service, so
// callers need a fallback.
IPenHandler* FindPenHandler() {
    ITamsoCmn_App* const app = TmsComponent::GetAppInterface();
    void* service = nullptr;
    if (!app || !app->FindInterfaceByIID(kPenServiceId, &service) || !service) return nullptr;
    return static_cast<IPenService*>(service)->GetPenHandler();
}

}  // namespace

WMarkersControl::WMarkersControl(WCmnUI_GlobalItemProperties& properties)
    : ImageBasedControl(properties),
      markers(MakeDelegate<&WMarkersControl::Repaint>(this)),
      selectedMarkers(MakeDelegate<&WMarkersControl::Repaint>(this)),
      aspectRatio(MakeDelegate<&WMarkersControl::OnAspectRatioChanged>(this)),
      multiSelect(MakeDelegate<&WMarkersControl::OnMultiSelectChanged>(this)),
      contentPadding(MakeDelegate<&WMarkersControl::Repaint>(this)) {
    markers.DisableOnlyReadNewValues();  // otherwise a change of color alone would not repaint the markers
}

static const OwnActions markers_ownActions{L"@onItemCreated", L"@selectedMarkers"};

BindingMap WMarkersControl::GetBindingMap() {
    using Self = WMarkersControl;
    static const BindingMapDestructor map{
        Prop(L"markers", &Self::markers, TmsUtils::Any(MarkerList())),
        Prop(L"selectedMarkers", &Self::selectedMarkers, TmsUtils::Any(MarkerSelection())),
        Prop(L"constraintEnforcer", &Self::constraintEnforcer, TmsUtils::Any(MarkerConstraint())),
        Prop(L"newMarkerHandler", &Self::newMarkerHandler, TmsUtils::Any(NewMarkerHandler())),
        Prop(L"aspectRatio", &Self::aspectRatio, -1.0),
        Prop(L"multiSelect", &Self::multiSelect),
        Prop(L"appearance", &Self::appearance, L"dialog"),
        Prop(L"contentPadding", &Self::contentPadding, 1),
        Prop(L"cursor", &Self::cursor),
        Prop(L"allowRightButtonDrag", &Self::allowRightButtonDrag),
        Event<void()>(L"onDeleteKey", &Self::onDeleteKey),
        Event<void()>(L"onCommit", &Self::onCommit),
        PassiveEvent<void(IPlatformElement*)>(L"onItemCreated", &Self::onItemCreated),
        PassiveEvent<void(double, double, int)>(L"onZoom", &Self::onZoom),
    };
    return map;
}

void WMarkersControl::SetBinds(WBindCollection& binds) {
    ImageBasedControl::SetBinds(binds);
    appearance.InitValue();  // needed before the item exists
}

void WMarkersControl::OnItemCreated() {
    ImageBasedControl::OnItemCreated();
    onItemCreated.FireAs<void(IPlatformElement*)>(GetPlatformElement());
}

void WMarkersControl::OnAspectRatioChanged() {
    // The default of -1 means that there is no fixed ratio and the markers use the whole area.
    const bool isFixed = aspectRatio != -1.0;
    if (std::exchange(hasFixedRatio, isFixed) != isFixed) InvalidateParentLayout();
    Repaint();
}

// Also called by OnButtonUp to clear the selection. The assignment comes last, because it may
// destroy the control.
void WMarkersControl::OnMultiSelectChanged() {
    if (multiSelect) return;
    Repaint();
    selectedMarkers = TmsUtils::Any(MarkerSelection());
}

// Layout

CMNUI_ITEM_CATEGORY WMarkersControl::GetItemCategory() const {
    return appearance.GetValue() == L"toolbar" ? CMNUI_ITEM_BUTTON : CMNUI_ITEM_WINDOWED;
}

LayoutProperties WMarkersControl::CalculateLayoutProperties(CMNUI_DOCK_POSITION dock) {
    // In a toolbar, the layout of a plain item replaces that of an image.
    if (GetItemCategory() == CMNUI_ITEM_BUTTON) return WCmnUI_UIItem::CalculateLayoutProperties(dock);
    LayoutProperties properties = ImageBasedControl::CalculateLayoutProperties(dock);
    properties.heightDependsOnWidth = hasFixedRatio && IsItemVisible();
    return properties;
}

int WMarkersControl::GetHeightForSpecificWidth(int width, bool) {
    // For a ratio of 1.5, a width of 300 gives a height of 200. Without a positive ratio there is
    // no height to derive, and the division is avoided.
    return aspectRatio > 0 ? ToPixel(width / aspectRatio) : 0;
}

// Sizes and positions of the markers

CSize WMarkersControl::GetMarkerSize() const {
    const Glazier::IMetrics& metrics = GetLayoutMetrics();
    return {metrics.ScaleH(markerSize), metrics.ScaleV(markerSize)};
}

WMarkersControl::Area WMarkersControl::GetMarkerArea() const {
    CRect rect = GetElementRect();
    if (contentPadding) {
        const CSize size = GetMarkerSize();
        // Half a marker on each side, so that markers at the fractions 0 and 1 still fit
        // completely into the control.
        rect.DeflateRect(size.cx / 2, size.cy / 2);
    }
    Area area{static_cast<double>(rect.left), static_cast<double>(rect.top),
              static_cast<double>(rect.Width()), static_cast<double>(rect.Height())};
    const double ratio = aspectRatio;
    // Written as a negation so that NaN, too, counts as no ratio.
    if (!(ratio > 0) || area.IsEmpty()) return area;
    // The largest area with this ratio that fits, centered below. For 400 x 200 and ratio 1, width
    // and height become 200 and the left edge moves by 100.
    const double width = std::min(area.width, ratio * area.height),
                 height = std::min(area.height, area.width / ratio);
    return {area.left + (area.width - width) * 0.5, area.top + (area.height - height) * 0.5, width, height};
}

// The picture fills the same area that the markers refer to, so a marker keeps its place on the
// picture at any size.
CRect WMarkersControl::GetContentRect() const {
    const Area area = GetMarkerArea();
    return {ToPixel(area.left), ToPixel(area.top), ToPixel(area.left + area.width),
            ToPixel(area.top + area.height)};
}

CRect WMarkersControl::GetMarkerBox(const Marker& marker, const Area& area) const {
    const CSize size = GetMarkerSize();
    const Place middle = area.ToPixels(marker.x, marker.y);
    // The place of a marker is the center of its box: 100 with a size of 12 gives a box from 94 to
    // 106.
    return {CPoint(ToPixel(middle.x - size.cx * 0.5), ToPixel(middle.y - size.cy * 0.5)), size};
}

// Finds the first enabled marker at this point, although later ones are painted over it.
std::optional<TmsUtils::Guid> WMarkersControl::HitTest(CPoint point) const {
    const Area area = GetMarkerArea();
    for (const Marker& marker : GetMarkers())
        if (marker.enabled && GetMarkerBox(marker, area).PtInRect(point)) return marker.id;
    return {};
}

// Painting

void WMarkersControl::DrawOverlay(SkCanvas* canvas) {
    // Reading calls the data source, after which the control may be gone.
    if (!ReadMarkers()) return;
    const MarkerList all = GetMarkers();
    const MarkerSelection selection = GetSelection();
    const Area area = GetMarkerArea();
    const CRect contentRect = GetContentRect();
    // Links come first, so that the markers cover the ends of the lines.
    DrawLinks(canvas, all, area);
    for (const Marker& marker : all) {
        if (marker.hidden) continue;
        const CRect box = GetMarkerBox(marker, area);
        // The disabled look takes precedence over the selected one.
        const IImage::Effect effect = !marker.enabled || !IsItemEnabled() ? IImage::Disabled
                                      : selection.contains(marker.id)     ? IImage::SelectedInactive
                                                                          : IImage::Plain;
        // A band spans the content's width, which the cached pictures of the painter do not know.
        if (marker.shape == Marker::Band)
            MarkerImage(marker).Draw(DCXCDC(canvas), contentRect, box, effect);
        else
            painter.Draw(canvas, marker, box, effect, GetLayoutMetrics());
    }
}

void WMarkersControl::DrawLinks(SkCanvas* canvas, const MarkerList& all, const Area& area) const {
    // Saves building the map for lists without links.
    if (std::ranges::all_of(all, [](const Marker& marker) { return marker.links.empty(); })) return;
    std::unordered_map<TmsUtils::Guid, const Marker*> byId;
    // The pointers refer to elements of `all`, which must not change while the map is in use.
    for (const Marker& marker : all) byId.emplace(marker.id, &marker);  // the first marker with each id

    const auto pixel = [&](double x, double y) {
        const Place place = area.ToPixels(x, y);
        return SkiaUtility::CPointToSkPoint({ToPixel(place.x), ToPixel(place.y)});
    };
    SkPaint paint;
    paint.setAntiAlias(true);
    paint.setStyle(SkPaint::kStroke_Style);
    std::vector<SkPoint> lines;  // from, to, from, to ...
    for (const Marker& marker : all)
        for (const MarkerLink& link : marker.links) {
            const auto target = byId.find(link.target);
            // A link to a marker that is not in the list is left out.
            if (target == byId.end()) continue;
            const SkPoint from = pixel(marker.x, marker.y), to = pixel(target->second->x, target->second->y);
            if (link.straight) {
                // Straight links are collected as pairs of points and drawn with a single call at
                // the end; curves need a path each.
                lines.insert(lines.end(), {from, to});
                continue;
            }
            SkPath path;
            path.moveTo(from);
            path.cubicTo(pixel(link.x1, link.y1), pixel(link.x2, link.y2), to);
            canvas->drawPath(path, paint);
        }
    canvas->drawPoints(SkCanvas::kLines_PointMode, lines.size(), lines.data(), paint);
}

// Input. Whenever the data source is called, it may destroy the control.

void WMarkersControl::InitializeImageHandlers(IPlatformElement::EventHandlers& events) {
    events.onButtonDown = [this](const MouseEvent& event, EventResult&) { OnButtonDown(event); };
    events.onMouseMove = [this](const MouseEvent& event, EventResult&) { OnPointerMove(event); };
    events.onButtonUp = [this](const MouseEvent&, EventResult&) { OnButtonUp(); };
    events.onDoubleClick = [this](const MouseEvent& event, EventResult&) {
        if (event.button != 1) return;
        // Without a "newMarkerHandler", double clicks have no meaning: the second press drags like any other.
        if (ValueOf<NewMarkerHandler>(newMarkerHandler, L"newMarkerHandler"))
            OfferNewMarker({event.x, event.y}, Modifier_DoubleClick);
        else
            OnButtonDown(event);
    };
    events.onWheel = [this](const MouseEvent& event, EventResult&) { OnWheel(event); };
    events.onMouseLeave = [](const MouseEvent&, EventResult&) { SetCursor(IDC_ARROW, PEHandle()); };
    events.onKey = [this](const IPlatformElement::KeyEvent& event, EventResult& result) {
        constexpr int released = 2;
        if (event.key != VK_DELETE || event.type == released) return;
        // Set before the event fires, because the handler may delete more than the marker.
        result.value = 1;
        onDeleteKey.Fire();
    };
    // The two pen handlers capture nothing from the control; they only forward to the service.
    events.onPen = [](const IPlatformElement::PenEvent& event) {
        IPenHandler* const handler = FindPenHandler();
        return handler ? handler->OnPen(event) : PenFakeMouse::Default;
    };
    events.onPenProximity = [](const IPlatformElement::PenProximityEvent& event) {
        if (IPenHandler* const handler = FindPenHandler()) handler->OnPenProximity(event);
    };
}

void WMarkersControl::OnButtonDown(const MouseEvent& event) {
    const CPoint point(event.x, event.y);
    const bool isRight = event.button == 4;
    if ((event.button != 1 && !isRight) || !ReadMarkers()) return;
    const Modifier button = isRight ? Modifier::RightButton : Modifier::LeftButton;
    // Without "allowRightButtonDrag", a right press can add a marker but neither selects nor drags
    // one.
    if (isRight && !allowRightButtonDrag) {
        OfferNewMarker(point, button);
        return;
    }
    auto hit = HitTest(point);
    // A press on an empty place may add a marker. The second hit test finds it in the updated
    // list, so that the same press can go on to drag it.
    if (!hit && OfferNewMarker(point, button)) hit = HitTest(point);
    if (!hit) return;

    const auto alive = TmsUtils::GetWeak<WCmnUI_UIItem>(this);
    selectedMarkers = TmsUtils::Any(MarkerSelection{*hit});
    if (!alive) return;
    // Shared, so that DragTo can hold on to it while a callback ends the drag.
    const auto startedDrag = std::make_shared<Drag>();
    startedDrag->start = point;
    // Stores the places of all markers, not just the pressed one, because DragTo moves whatever is
    // selected at that time and CancelDrag restores the whole list.
    for (const Marker& marker : GetMarkers())
        startedDrag->places.emplace(marker.id, Place{marker.x, marker.y});
    drag = startedDrag;
    // The first callback undoes the drag, the second one keeps the result and commits it.
    escape.Start([this] { CancelDrag(); },
                 [this] {
                     EndDrag();  // the selection stays, because the key may be for the selected marker
                     onCommit.Fire();
                 });
    Repaint();
}

bool WMarkersControl::OfferNewMarker(CPoint point, Modifier modifier) {
    const auto handler = ValueOf<NewMarkerHandler>(newMarkerHandler, L"newMarkerHandler");
    const Area area = GetMarkerArea();
    // An empty area has no fractions, as converting the point would divide by zero.
    if (!handler || area.IsEmpty()) return false;
    const auto alive = TmsUtils::GetWeak<WCmnUI_UIItem>(this);
    const Place place = area.ToFractions(point);
    // The order of the conditions matters: `alive` is tested after the handler has run and before
    // ReadMarkers uses members. True thus means that the list has changed, was read again and the
    // control still exists.
    return handler(place.x, place.y, modifier) && alive && ReadMarkers();
}

// Reads the markers and the selection again. Otherwise a drag could bring back a marker that the source has
// deleted. False: the control was destroyed.
bool WMarkersControl::ReadMarkers() {
    const auto alive = TmsUtils::GetWeak<WCmnUI_UIItem>(this);
    markers.Update(false);
    // Updating the markers may already have destroyed the control.
    if (alive) selectedMarkers.Update(false);
    return static_cast<bool>(alive);
}

void WMarkersControl::OnPointerMove(const MouseEvent& event) {
    SetCursor(cursor->IsEmpty() ? Str(IDC_ARROW) : cursor.GetValue(), PEHandle());
    if (!event.buttonState) EndDrag();  // the button may have been released in another window
    if (drag) DragTo({event.x, event.y});
}

// Calculates the new positions from those at the start of the drag, so that errors do not add up, and a
// marker that a constraint has held back can catch up.
void WMarkersControl::DragTo(CPoint point) {
    if (!ReadMarkers()) return;
    const Area area = GetMarkerArea();
    const MarkerSelection selection = GetSelection();
    if (selection.empty() || area.IsEmpty()) return;
    const auto constrain = ValueOf<MarkerConstraint>(constraintEnforcer, L"constraintEnforcer");
    // Keeps the starting places valid for the whole loop, even if the constraint ends the drag and
    // the member is reset.
    const auto startedDrag = drag;
    const auto alive = TmsUtils::GetWeak<WCmnUI_UIItem>(this);
    const CSize distance = point - startedDrag->start;
    const MarkerList current = GetMarkers();
    MarkerList next = current;
    for (size_t i = 0; i < current.size(); ++i) {
        const auto from = startedDrag->places.find(current[i].id);
        // Leaves markers alone that were added since the press or are not selected.
        if (from == startedDrag->places.end() || !selection.contains(current[i].id)) continue;
        // Pixels become fractions of the area: 40 pixels in a width of 400 move a marker from 0.2
        // to 0.3.
        next[i].x = from->second.x + distance.cx / area.width;
        next[i].y = from->second.y + distance.cy / area.height;
        if (!constrain) continue;
        // The constraint sees the present marker and may correct the proposed one in place, for
        // example to hold it inside a region.
        constrain(current[i], next[i]);
        if (!alive) return;
    }
    // Comes before the assignment, which may destroy the control.
    Repaint();
    markers = TmsUtils::Any(std::move(next));
}

// Does not commit; callers that finish a drag fire onCommit themselves. Harmless without a drag.
void WMarkersControl::EndDrag() {
    drag.reset();
    escape.Stop();
}

// Restores the positions from before the drag, also in the data source, which may have followed the markers.
void WMarkersControl::CancelDrag() {
    // Takes the drag away first, so that a later move cannot continue it and a second call returns
    // at once.
    const auto startedDrag = std::exchange(drag, nullptr);
    if (!startedDrag || !ReadMarkers()) return;
    MarkerList places = GetMarkers();
    // Starts from the list as it is now: markers added since the press keep their places, and
    // deleted ones do not come back.
    for (Marker& marker : places)
        if (const auto from = startedDrag->places.find(marker.id); from != startedDrag->places.end())
            marker.x = from->second.x, marker.y = from->second.y;
    Repaint();
    const auto alive = TmsUtils::GetWeak<WCmnUI_UIItem>(this);
    markers = TmsUtils::Any(std::move(places));
    // The restored places are written now rather than with a later change.
    if (alive) WritePending();
}

void WMarkersControl::OnButtonUp() {
    // Ends the drag before the data source is called, so that a move arriving meanwhile finds
    // nothing to drag.
    EndDrag();
    const auto alive = TmsUtils::GetWeak<WCmnUI_UIItem>(this);
    OnMultiSelectChanged();  // without "multiSelect", clears the selection
    if (alive) onCommit.Fire();
}

void WMarkersControl::OnWheel(const MouseEvent& event) {
    const Area area = GetMarkerArea();
    // Without an area, ToFractions would divide by zero.
    if (area.IsEmpty()) return;
    // A negative coordinate lies outside the control; the zoom then refers to the top left corner.
    const bool isInside = event.x >= 0 && event.y >= 0;
    const Place place = area.ToFractions(isInside ? CPoint(event.x, event.y) : CPoint());
    onZoom.FireAs<void(double, double, int)>(place.x, place.y, event.wheelY);
}

}  // namespace Framework::UI::Experimental
