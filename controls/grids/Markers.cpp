/*
 * Shows a wheel picture with markers from XML data on it and lets the user select and drag them. A
 * press hit-tests the markers, changes the selection and starts a gesture. Mouse movement just
 * requests an update, in which UpdateItem has the cursor position reported relative to the center.
 * Release, lost capture and cancellation meet in EndGesture. Marker positions rest on `margin` and
 * `wheelRadius`, which OnGeometryChanged computes. Writing a property can run handlers that delete
 * the control, hence the Alive tests between steps.
 */
#include "controls/grids/Markers.h"

#include <algorithm>
#include <cmath>

#include "core/IFrameWrkMgr.h"
#include "core/UIUpdate.h"
#include "items/OwnActions.h"
#include "items/PaletteCells.h"
#include "items/UIItemContainer.h"
#include "platform/comctl/looks.h"
#include "platform/glazier/painter.h"
#include "platform/glazier/services.h"
#include "platform/utils/keyboard.h"
#include "platform/windows/desktop.h"

using Framework::DCXCDC;
using Framework::IImage;
using TmsUtils::MakeDelegate;

namespace {

const ElementRegistration<ElementFactory<Markers>> oldMarkers_factoryfactory(L"oldMarkers");

// In pixels at 96 dpi, like `radius`
constexpr int hitDistance = 7;
constexpr CSize markerImageSize(19, 19);

// Bit 30 of a key message's lParam, seen in the flags as bit 14. It is set when the key repeats
// while held down.
constexpr UINT wasDownBefore = 0x4000;

bool HasFlag(const WXmlNode& marker, const wchar_t* name) { return marker.Attribute(name).GetBool(); }
// A marker without the attribute counts as selectable.
bool IsSelectable(const WXmlNode& marker) { return marker.Attribute(L"@selectable").GetBool(true); }
TmsStringT<wchar_t> MarkerGuid(const WXmlNode& marker) { return marker.Attribute(L"@guid").GetString(); }
CPoint RoundPoint(const TmsMath::vector2d& v) {
    return {static_cast<int>(std::lround(v.x)), static_cast<int>(std::lround(v.y))};
}

}  // namespace

Markers::Markers(WCmnUI_GlobalItemProperties& properties)
    : ClassicControl(properties),
      image(MakeDelegate<&Markers::OnGeometryChanged>(this)),
      size(MakeDelegate<&Markers::OnSizeChanged>(this)),
      radius(MakeDelegate<&Markers::OnGeometryChanged>(this)),
      onSelectedMarkerMovedUpdate(MakeDelegate<&Markers::Repaint>(this)),
      markers(MakeDelegate<&Markers::Repaint>(this)),
      selectedMarker(MakeDelegate<&Markers::Repaint>(this)),
      onDragWheelMarker(MakeDelegate<&Markers::Repaint>(this)),
      dblClickMarker(MakeDelegate<&Markers::Repaint>(this)),
      dblClickEmpty(MakeDelegate<&Markers::Repaint>(this)) {
    // Each move and each double click is written, even if the value is the same as before.
    onSelectedMarkerMovedUpdate.DisableOnlyWriteNewValues();
    dblClickMarker.DisableOnlyWriteNewValues();
    dblClickEmpty.DisableOnlyWriteNewValues();
}

Markers::~Markers() {
    EndLifetime();
    // Destroying the window sends messages to this object, so it has to happen while the members
    // still exist. The base class's destructor would be too late.
    DestroyWindow();
}

static const OwnActions oldMarkers_ownActions{L"@size"};

BindingMap Markers::GetBindingMap() {
    static const BindingMapDestructor map{
        Prop(L"image", &Markers::image),
        Prop(L"size", &Markers::size),
        Prop(L"radius", &Markers::radius),
        Prop(L"markers", &Markers::markers),
        Prop(L"selectedMarker", &Markers::selectedMarker),
        Prop(L"onDragWheelMarker", &Markers::onDragWheelMarker, Drag()),
        Prop(L"dblClickMarker", &Markers::dblClickMarker, Str()),
        Prop(L"dblClickEmpty", &Markers::dblClickEmpty, Vector()),
        Event<void()>(L"onSelectedMarkerDown", &Markers::onSelectedMarkerDown),
        Event<void()>(L"onSelectedMarkerUp", &Markers::onSelectedMarkerUp),
        Prop(L"onSelectedMarkerMovedUpdate", &Markers::onSelectedMarkerMovedUpdate),
    };
    return map;
}

const AFX_MSGMAP* Markers::GetMessageMap() const {
    static const AFX_MSGMAP map(CWnd::GetMessageMap(),
                                {
                                    On<WM_LBUTTONDOWN, &Markers::OnLButtonDown>(),
                                    On<WM_LBUTTONUP, &Markers::OnLButtonUp>(),
                                    On<WM_LBUTTONDBLCLK, &Markers::OnLButtonDblClk>(),
                                    On<WM_MOUSEMOVE, &Markers::OnMouseMove>(),
                                    On<WM_KEYDOWN, &Markers::OnKeyDown>(),
                                    On<WM_KEYUP, &Markers::OnKeyUp>(),
                                    On<WM_PAINT, &Markers::OnPaint>(),
                                    On<WM_SYSKEYDOWN, &Markers::OnSysKeyDown>(),
                                    On<WM_SYSKEYUP, &Markers::OnSysKeyUp>(),
                                    On<WM_SIZE, &Markers::OnSize>(),
                                    On<WM_SYSCOMMAND, &Markers::OnSysCommand>(),
                                    On<WM_SETFOCUS, &Markers::OnSetFocus>(),
                                    On<WM_KILLFOCUS, &Markers::OnKillFocus>(),
                                    On<WM_CAPTURECHANGED, &Markers::OnCaptureChanged>(),
                                });
    return &map;
}

// The control as an item of its container

int Markers::CreateItem(CWnd* parent) {
    SetForceRefresh(true);
    ImageListBinding().Update(true);
    if (!Create(nullptr, L"", WS_CHILD | WS_VISIBLE | 0x7, CRect(), parent, GetCommandID())) return 0;
    window = this;
    return WCmnUI_UIItem_Wnd::CreateItem(parent);
}

void Markers::UpdateItem() {
    const Alive alive(this);
    ClassicControl::UpdateItem();
    // Reporting the drag here and not for each mouse message lets several movements share one
    // report.
    if (!alive || !isDragging) return;
    DragUpdate();
    if (alive) Repaint();
}

TmsUtils::comlike_ptr<IImage> Markers::GetImage(const Str& name) const {
    const Framework::ImageList list = WCmnUI_Control::GetImageList();
    if (name.IsEmpty() || !list) return {};
    const auto found = list->GetItem(name);
    // Pictures are loaded on first use. An empty name, a missing list or an unknown name gives
    // null, which callers must test.
    if (found && !found->HasPicture()) found->Load(name, 0);
    return found;
}

CSize Markers::ScaledSize(IImage& picture) const {
    const Glazier::IMetrics& metrics = GetLayoutMetrics();
    return {metrics.ScaleH(picture.GetWidth(nullptr)), metrics.ScaleV(picture.GetHeight(nullptr))};
}

void Markers::InvalidateLayoutMetrics() {
    WCmnUI_UIItem_Wnd::InvalidateLayoutMetrics();
    if (HasWindow()) OnGeometryChanged();
}

void Markers::OnGeometryChanged() {
    // Without a picture both stay 0, and then DragTo and a double click on an empty place do
    // nothing.
    margin = wheelRadius = 0;
    const CSize former = imageSize;
    if (const auto wheel = GetImage(image)) {
        imageSize = ScaledSize(*wheel);
        wheelRadius = GetLayoutMetrics().ScaleH(radius);
        // The space between the picture's edge and the wheel. A picture 200 wide with a radius of
        // 90 leaves (200 - 180) / 2 = 10 on each side.
        margin = (imageSize.cx - 2 * wheelRadius) * 0.5;
    } else if (!image->IsEmpty()) {
        LogFault(L"\"image\": there is no picture \"" + image.GetValue() + L"\"");
    }
    // A new layout is requested only for a changed size, while a changed radius just needs the
    // repaint.
    if (imageSize != former) InvalidateParentLayout();
    Repaint();
}

void Markers::OnSizeChanged() { InvalidateParentLayout(); }

Framework::LayoutProperties Markers::CalculateLayoutProperties(CMNUI_DOCK_POSITION) {
    Framework::LayoutProperties properties;
    const auto wheel = IsItemVisible() ? GetImage(image) : TmsUtils::comlike_ptr<IImage>();
    if (!wheel) return properties;
    // The scaled picture is the smallest size, so a layout that respects the minimum does not cut
    // it off. A hidden item or a missing picture leaves the default properties.
    properties.minimum = properties.preferred = ScaledSize(*wheel);
    properties.maximum = {Framework::LayoutProperties::endless, Framework::LayoutProperties::endless};
    properties.stretchFlags = Framework::Stretch_Both;
    return properties;
}

void Markers::OnSize(UINT type, int width, int height) {
    const Alive alive(this);
    CWnd::OnSize(type, width, height);
    if (alive && size.IsEstablished()) size.WriteState(CSize(width, height));
}

// The markers

WXmlNodeList Markers::MarkerNodes() const {
    return markers->IsValid() ? markers->GetNodes(L".//itemData") : WXmlNodeList();
}

Markers::Vector Markers::MarkerPosition(const WXmlNode& marker) const {
    // Coordinates from 0 to 1 span the wheel's diameter. With a radius of 90 and a margin of 10,
    // 0.25 becomes 0.25 * 180 + 10 = 55. The margin comes from the picture's width and serves both
    // axes.
    return {marker.Attribute(L"@x").GetDouble() * 2 * wheelRadius + margin,
            marker.Attribute(L"@y").GetDouble() * 2 * wheelRadius + margin};
}

// Markers are matched by guid because the selection holds clones, not the nodes of `markers`
// themselves. No match gives an invalid node.
WXmlNode Markers::FindMarker(const WXmlNode& parent, const Str& guid) {
    for (const WXmlNode& marker : parent.GetNodes(L".//itemData"))
        if (MarkerGuid(marker) == guid) return marker;
    return {};
}

WXmlNode Markers::PrimarySelection() const {
    const WXmlNodeList selected = selectedMarker->IsValid()
                                      ? selectedMarker->GetNodes(L"descendant-or-self::itemData")
                                      : WXmlNodeList();
    // The last node of the selection is the primary one. PressMarker relies on this and puts the
    // pressed marker at the end.
    return selected.Count() ? selected[selected.Count() - 1] : WXmlNode();
}

WXmlNode Markers::HitTest(CPoint point) const {
    const WXmlNodeList all = MarkerNodes();
    const Vector place{static_cast<double>(point.x), static_cast<double>(point.y)};
    const int reach = GetLayoutMetrics().ScaleH(hitDistance);
    // Markers that cannot be selected are passed over, so one that lies beneath them can still be
    // hit.
    for (size_t i = all.Count(); i-- > 0;)  // the last marker is on top
        if (IsSelectable(all[i]) && (MarkerPosition(all[i]) - place).Length() <= reach) return all[i];
    return {};
}

// Selecting and dragging

bool Markers::Select(const WXmlNode& selection) {
    const Alive alive(this);
    selectedMarker = selection;
    if (alive) selectedMarker.Update(true);
    if (alive) onDragWheelMarker.Update(true);
    return static_cast<bool>(alive);
}

void Markers::SelectAllSelectable() {
    const WXmlNode selection = PaletteHelpers::CopySelection(selectedMarker, markers);
    selection.DeleteNodes(L"itemData");
    for (const WXmlNode& marker : MarkerNodes())
        if (IsSelectable(marker)) selection.Graft(marker.Clone(true));
    Select(selection);
}

void Markers::OnLButtonDown(UINT flags, CPoint point) {
    const Alive alive(this);
    SetFocus();
    // Moving the focus runs handlers of this and other windows, which may delete the control or
    // destroy its window.
    if (!alive || !HasWindow()) return;
    // Clears what the former gesture left behind, before PressMarker sets the state of the new
    // one.
    hasMoved = isDragging = false;
    click = Click::Nothing;
    pressPoint = point;
    if (!selectedMarker->IsValid()) return;
    if (const WXmlNode marker = HitTest(point); marker.IsValid())
        PressMarker(marker, flags, point);
    else
        SelectAllSelectable();
    if (alive) IgnoreMenuKey();
}

void Markers::PressMarker(const WXmlNode& marker, UINT flags, CPoint point) {
    const Vector place = MarkerPosition(marker), arm = Center() - place;
    const bool addsOrRemoves = flags & MK_CONTROL, adds = flags & MK_SHIFT;
    // The distance from the cursor to the marker's center, which DragTo adds again so that the
    // marker does not jump. A marker at (55, 100) pressed at (58, 98) gives (-3, 2).
    dragOffset = {place.x - point.x, place.y - point.y};
    // Distance and angle are taken at the press and feed the guide lines, which therefore stay in
    // place while the marker moves.
    lockedDistance = arm.Length();
    lockedAngle = TmsMath::Radians::VectorToAngle(arm);
    isDistanceLocked = addsOrRemoves;
    isAngleLocked = adds;
    isAltDown = IsDown(VK_MENU);

    const WXmlNode selection = PaletteHelpers::CopySelection(selectedMarker, markers);
    // A press on a selected marker may begin a drag of the whole selection, so its effect as a
    // click is only noted and left to EndGesture. Ctrl will deselect the marker, Shift changes
    // nothing, and no key leaves it as the only one. Its old node is removed here because a fresh
    // clone is added at the end, which makes it primary. A marker not yet selected replaces the
    // selection, or joins it with Ctrl or Shift.
    if (const WXmlNode former = FindMarker(selection, MarkerGuid(marker)); former.IsValid()) {
        click = addsOrRemoves ? Click::Deselect : adds ? Click::Nothing : Click::SelectOnly;
        former.Prune();
    } else if (!addsOrRemoves && !adds) {
        selection.DeleteNodes(L"itemData");
    }
    selection.Graft(marker.Clone(true));

    // Captures the mouse before the selection is written: if the data source then opens a message box, the
    // lost capture ends the drag.
    const Alive alive(this);
    SetCapture();
    isDragging = true;
    escape.Start([this] { CancelDrag(); }, &::ReleaseCapture);
    // An empty value equals no drag, so the first report of this gesture goes out even if it
    // matches the last one of the former gesture.
    lastDrag.reset();
    selectedMarker = selection;
    if (alive) onSelectedMarkerDown.Fire();
    if (alive) selectedMarker.Update(true);
    if (alive) onDragWheelMarker.Update(true);
}

void Markers::OnMouseMove(UINT flags, CPoint point) {
    if (!isDragging) return;
    if (!(flags & MK_LBUTTON)) return EndGesture(false);  // another window has got the release
    const CSize way = point - pressPoint;
    // One pixel in any direction is enough. The flag stays set when the cursor returns to its
    // start, so the release then does not count as a click.
    hasMoved |= std::hypot(way.cx, way.cy) >= 1.0;
    Framework::MarkPending();  // requests an update, in which UpdateItem reports the drag
    IgnoreMenuKey();
}

void Markers::OnLButtonUp(UINT, CPoint) {
    const Alive alive(this);
    if (isDragging && hasMoved) DragUpdate();  // the last movement may not be reported yet
    // Tested again because the report above may have ended the gesture, for example through a lost
    // capture.
    if (alive && isDragging) EndGesture(!hasMoved);
}

void Markers::OnCaptureChanged(CWnd* next) {
    const Alive alive(this);
    CWnd::OnCaptureChanged(next);
    if (alive && isDragging) EndGesture(false);
}

void Markers::EndGesture(bool isClick) {
    const Alive alive(this);
    // Cleared before the capture is released. The release sends WM_CAPTURECHANGED, and
    // OnCaptureChanged would otherwise end the gesture a second time.
    isDragging = false;
    escape.Stop();
    if (CWnd::GetCapture() == this) TmsReleaseCapture();
    lockedDistance = 0;
    isDistanceLocked = isAngleLocked = isAltDown = false;
    if (!alive) return;
    onSelectedMarkerUp.Fire();
    if (!alive) return;
    // After a click the primary marker is the pressed one. With A and B selected, a plain click on
    // A leaves A alone, and a click with Ctrl leaves B.
    const WXmlNode last = isClick && click != Click::Nothing ? PrimarySelection() : WXmlNode();
    if (last.IsValid()) {
        const WXmlNode selection = PaletteHelpers::CopySelection(selectedMarker, markers);
        if (click == Click::SelectOnly) {
            selection.DeleteNodes(L"itemData");
            selection.Graft(last.Clone(true));
        } else {
            FindMarker(selection, MarkerGuid(last)).Prune();
        }
        // The object is gone if Select returns false, so the repaint below must not be reached.
        if (!Select(selection)) return;
    }
    Repaint();
}

void Markers::CancelDrag() {
    // Puts the marker back by reporting the press point as if the cursor were there: with
    // `dragOffset` added, that is the marker's original place. DragTo expects screen coordinates,
    // hence the conversion.
    CPoint start = pressPoint;
    ClientToScreen(&start);
    const Alive alive(this);
    if (hasMoved) DragTo(start);
    // The report may already have ended the gesture or deleted the control. Passing false keeps
    // the selection as it is.
    if (alive && isDragging) EndGesture(false);
}

void Markers::DragUpdate() {
    CPoint point;
    UICUR_GetCursorPos(point);
    DragTo(point);
}

// Reports the position of the dragged marker and the state of Ctrl, Shift and Alt, unless they are unchanged.
void Markers::DragTo(CPoint point) {
    const WXmlNode primary = PrimarySelection();
    const Str guid = primary.IsValid() ? MarkerGuid(primary) : Str();
    // The data may have changed during the drag, so the primary marker must still be among
    // `markers`.
    if (guid.IsEmpty() || !markers->IsValid() || !FindMarker(markers, guid).IsValid()) return;
    if (wheelRadius <= 0 || imageSize.cx <= 0 || imageSize.cy <= 0) return;  // no picture or radius

    CRect place;
    GetWindowRect(&place);
    // From here on the point is relative to the window's top left corner, where the picture is
    // drawn.
    point -= place.TopLeft();
    // Converts from parts of the picture's width to parts of the radius, so 0 is the center and 1
    // the rim. With a width of 200 and a radius of 50 the factor is 4, and x = 150 gives (0.75 -
    // 0.5) * 4 = 1.
    const double scale = imageSize.cx / wheelRadius;
    const Vector fromCenter{((point.x + dragOffset.x) / imageSize.cx - 0.5) * scale,
                            ((point.y + dragOffset.y) / imageSize.cy - 0.5) * scale};
    // The keys are read anew for each report, so a key message that went to another window does no
    // harm here.
    isDistanceLocked = IsDown(VK_CONTROL);
    isAngleLocked = IsDown(VK_SHIFT);
    isAltDown = IsDown(VK_MENU);
    const Drag drag(fromCenter, isDistanceLocked, isAngleLocked, isAltDown);
    // Stores the new value and compares it with the former one in a single step.
    if (std::exchange(lastDrag, drag) == drag) return;

    // The writes below can each run handlers that delete the control. The drag value goes first,
    // and the notice of the movement last, when the selection has been written as well.
    const Alive alive(this);
    onDragWheelMarker.SetAndUpdate(TmsUtils::Any(drag));
    if (alive) selectedMarker = selectedMarker->Clone(true);
    if (alive) selectedMarker.Update(true);
    if (alive) onSelectedMarkerMovedUpdate.SetAndUpdate(0);
}

void Markers::OnLButtonDblClk(UINT, CPoint point) {
    if (const WXmlNode marker = HitTest(point); marker.IsValid()) {
        dblClickMarker.WriteAtOnce(TmsUtils::Any(MarkerGuid(marker)));
        return;
    }
    if (wheelRadius <= 0) return;
    // The inverse of MarkerPosition: with a radius of 90 and a margin of 10, x = 55 gives 45 / 180
    // = 0.25.
    const Vector place{(point.x - margin) / (2 * wheelRadius), (point.y - margin) / (2 * wheelRadius)};
    // Accepts only points inside the wheel, which has a radius of 0.5 in these units. The point
    // (0.9, 0.9) is about 0.57 from the center and is ignored.
    if ((place - Vector{0.5, 0.5}).Length() < 0.5) dblClickEmpty.WriteAtOnce(TmsUtils::Any(place));
}

// Keys

// Asks the framework manager not to watch the Alt key, because Alt also changes what a drag does. The
// library's own manager, WCmnUI_FrameWrkMgr, ignores this call, but a program may use another manager.
void Markers::IgnoreMenuKey() {
    _ICmnUI_UIItemContainer* const container = GetItemContainer();
    if (auto* const manager = InternalMgrOf(container ? container->GetFrameWrkMgr() : nullptr))
        manager->SetMenuKeyWatching(0);
}

void Markers::UpdateDragAfterKey() {
    const Alive alive(this);
    // A key changes the drag without any mouse movement, so the report cannot wait for one.
    if (isDragging) DragUpdate();
    if (alive) Repaint();
}

void Markers::OnKeyDown(UINT key, UINT, UINT flags) {
    // Repeats of a held key are skipped, since they change nothing.
    if ((key != VK_CONTROL && key != VK_SHIFT) || flags & wasDownBefore) return;
    (key == VK_CONTROL ? isDistanceLocked : isAngleLocked) = true;
    if (isDragging) UpdateDragAfterKey();
}

void Markers::OnKeyUp(UINT key, UINT, UINT) {
    if (key != VK_CONTROL && key != VK_SHIFT) return;
    (key == VK_CONTROL ? isDistanceLocked : isAngleLocked) = false;
    if (isDragging) UpdateDragAfterKey();
}

void Markers::OnSysKeyDown(UINT key, UINT repeat, UINT flags) {
    // Alt does not go to the base class, so Windows does not begin its menu handling for it. The
    // repaint in UpdateDragAfterKey matters even without a drag, because DrawArm shows some lines
    // only while Alt is down.
    if (key != VK_MENU) return CWnd::OnSysKeyDown(key, repeat, flags);
    isAltDown = true;
    UpdateDragAfterKey();
}

void Markers::OnSysKeyUp(UINT key, UINT repeat, UINT flags) {
    if (key != VK_MENU) return CWnd::OnSysKeyUp(key, repeat, flags);
    isAltDown = false;
    UpdateDragAfterKey();
}

void Markers::OnSysCommand(UINT id, LPARAM lParam) {
    // SC_KEYMENU is dropped, so the keyboard cannot open the window menu from here.
    if (id != SC_KEYMENU) CWnd::OnSysCommand(id, lParam);
}

void Markers::OnKillFocus(CWnd* next) {
    const Alive alive(this);
    CWnd::OnKillFocus(next);
    if (!alive) return;
    // Once the focus is elsewhere, the release of Alt goes to another window, and the flag would
    // stay set.
    isAltDown = false;
    Repaint();
}

// Painting

void Markers::OnPaint() {
    // Needed even if nothing is painted: it validates the window, and without that WM_PAINT would
    // keep coming.
    CPaintDC dc(this);
    CRect client;
    GetClientRect(&client);
    if (client.IsRectEmpty()) return;
    CDC memory;
    CBitmap bitmap;
    // Everything is drawn into a bitmap and copied in one go, which prevents flicker.
    memory.CreateCompatibleDC(&dc);
    bitmap.CreateCompatibleBitmap(&dc, client.Width(), client.Height());
    CBitmap* const former = memory.SelectObject(&bitmap);
    {
        const DCXCDC target(&memory);
        WGlazier(GetLayoutMetrics())
            .FillSolidRect(target, client, Glazier::SchemeColorAt(Glazier::Color_Base));
        if (const auto wheel = GetImage(image))
            DrawPart(target, *wheel, CRect(CPoint(), imageSize),
                     {wheel->GetWidth(nullptr), wheel->GetHeight(nullptr)});
    }
    DrawMarkers(memory);
    TmsControls::PaintFocusRing(m_hWnd, memory);
    dc.BitBlt(0, 0, client.Width(), client.Height(), &memory, 0, 0, SRCCOPY);
    // A bitmap cannot be deleted while it is selected into a device context, so the former one is
    // put back before both are destroyed.
    memory.SelectObject(former);
}

void Markers::DrawMarkers(CDC& dc) const {
    const WXmlNodeList all = MarkerNodes();
    const WXmlNode primary = PrimarySelection();
    const Str primaryGuid = primary.IsValid() ? MarkerGuid(primary) : Str();
    {
        // The inner block ends the GDI+ object before the pictures are drawn into the same device
        // context, because GDI+ may hold back its output until then.
        Gdiplus::Graphics graphics(dc.GetSafeHdc());
        graphics.SetSmoothingMode(Gdiplus::SmoothingModeAntiAlias);
        for (size_t i = 0; i < all.Count(); ++i) {
            if (MarkerGuid(all[i]).IsEmpty()) continue;
            // Drawn ahead of the first arm, so the guides lie beneath the arms.
            if (i == 0 && isDragging) DrawGuides(graphics);
            DrawArm(graphics, all[i], primaryGuid);
        }
    }
    const DCXCDC target(&dc);
    // A second pass over the markers puts the pictures above all arms, not just above their own.
    for (const WXmlNode& marker : all) {
        if (MarkerGuid(marker).IsEmpty() || HasFlag(marker, L"@arm") || HasFlag(marker, L"@emptyarm"))
            continue;
        const CPoint place = RoundPoint(MarkerPosition(marker));
        // The zero size stands for the whole picture. It is drawn first and so lies beneath the
        // one from "@image", of which a fixed part is used.
        DrawImageCentered(target, marker.Attribute(L"@image2").GetString(), place, CSize());
        DrawImageCentered(target, marker.Attribute(L"@image").GetString(), place, markerImageSize);
    }
}

namespace {

Gdiplus::Pen MakeDashedPen(Gdiplus::ARGB color, float width) {
    constexpr float dashes[] = {12, 9};
    Gdiplus::Pen pen(color, width);
    // GDI+ multiplies the pattern by the pen's width: at a width of 2, dashes are 24 long and gaps
    // 18.
    pen.SetDashPattern(dashes, 2);
    return pen;
}

void DrawSegment(Gdiplus::Graphics& graphics, const Gdiplus::Pen& pen, const TmsMath::vector2d& from,
                 const TmsMath::vector2d& to) {
    graphics.DrawLine(pen, static_cast<float>(from.x), static_cast<float>(from.y), static_cast<float>(to.x),
                      static_cast<float>(to.y));
}

}  // namespace

// Draws the lines on which a locked marker moves: with Ctrl a circle around the center, with Shift a straight
// line through the center.
void Markers::DrawGuides(Gdiplus::Graphics& graphics) const {
    const Vector center = Center();
    if (isDistanceLocked && wheelRadius > 0) {
        const double d = lockedDistance;
        // The circle fades with its distance: alpha is 255 at the center, 153 at the rim and 0
        // from two and a half radii on. The clamp prevents negative values beyond that.
        const int alpha = std::clamp(static_cast<int>(255 - d / wheelRadius * 102), 0, 255);
        const auto side = static_cast<float>(static_cast<int>(2 * d));
        // A sweep of 360 degrees closes the circle, so the start angle just decides where the
        // dashes begin.
        graphics.DrawArc(MakeDashedPen(static_cast<Gdiplus::ARGB>(alpha) << 24 | 0xFFFFFF, LineWidth()),
                         static_cast<float>(static_cast<int>(center.x - d)),
                         static_cast<float>(static_cast<int>(center.y - d)), side, side, 254, 360);
    }
    if (isAngleLocked) {
        // Reaches one radius to each side of the center, so the line spans the wheel's whole
        // diameter.
        const Vector way = TmsMath::Radians::AngleToVector(lockedAngle, wheelRadius);
        DrawSegment(graphics, MakeDashedPen(0xFFFFFFFF, LineWidth()), center - way, center + way);
    }
}

void Markers::DrawArm(Gdiplus::Graphics& graphics, const WXmlNode& marker, const Str& primary) const {
    // Rounded in the same way as in DrawMarkers, so the line ends exactly at the picture's center.
    const CPoint rounded = RoundPoint(MarkerPosition(marker));
    const Vector place{static_cast<double>(rounded.x), static_cast<double>(rounded.y)}, center = Center();
    const Vector middle{std::trunc(center.x), std::trunc(center.y)};
    if (HasFlag(marker, L"@arm")) {
        // A marker with "@arm" is a mere line, seen only while Alt is held.
        if (isAltDown) DrawSegment(graphics, MakeDashedPen(0xFFFFFFFF, LineWidth()), place, middle);
        return;
    }
    // Secondary markers get the same gray at about half the opacity.
    Gdiplus::Pen pen(HasFlag(marker, L"@secondary") ? 0x805F5F5F : 0xFF5F5F5F, LineWidth());
    if (HasFlag(marker, L"@emptyarm")) pen.SetDashStyle(Gdiplus::DashStyleDashDot);
    if (!isAngleLocked || !isDragging || MarkerGuid(marker) != primary)
        return DrawSegment(graphics, pen, place, middle);

    // The arm is the line between the center and a marker. With Shift, the arm of the dragged marker lies on
    // the straight line that DrawGuides draws.
    const Vector way = TmsMath::Radians::AngleToVector(lockedAngle), arm = place - center;
    // Keeps the arm's length and takes the side from the sign of the dot product. With `way` (1,
    // 0) and `arm` (-30, 40) the length is 50 and the product -30, so the arm is drawn 50 to the
    // left of the center.
    const double length = way.Dot(arm) < 0 ? -arm.Length() : arm.Length();
    DrawSegment(graphics, pen, center, {center.x + length * way.x, center.y + length * way.y});
}

void Markers::DrawPart(const DCXCDC& dc, IImage& picture, const CRect& place, CSize part) const {
    picture.DrawFrom(dc, place, CRect(CPoint(), part), IsWindowEnabled() ? IImage::Plain : IImage::Disabled);
}

void Markers::DrawImageCentered(const DCXCDC& dc, const Str& name, CPoint center, CSize part) const {
    const auto picture = GetImage(name);
    if (!picture) return;
    if (part == CSize()) part = {picture->GetWidth(nullptr), picture->GetHeight(nullptr)};
    const Glazier::IMetrics& metrics = GetLayoutMetrics();
    // The part is measured in the picture's own pixels, and only the target rectangle is scaled.
    // At 96 dpi a part 19 wide starts 9 pixels left of the center, which leaves 9 on the right as
    // well.
    const CSize size(metrics.ScaleH(part.cx), metrics.ScaleV(part.cy));
    DrawPart(dc, *picture, CRect(CPoint(center.x - size.cx / 2, center.y - size.cy / 2), size), part);
}
