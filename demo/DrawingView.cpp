/*
 * Shows a drawing in a native window and turns mouse, pen, wheel, touch and key input into changes
 * to it. A press picks a drag mode, moves carry it on through DragTo or OnPen, and OnRelease
 * completes it or Cancel drops it. Input arrives in pixels, while shapes are kept in drawing
 * units; `origin` and the scale convert between the two. Changes to the drawing go through
 * OnDrawingChanged, which drops the cached bounds and marks the affected pixels as outdated. Paint
 * then redraws just those pixels, in strips that several threads may share.
 */
#include "demo/DrawingView.h"

#include <algorithm>
#include <atomic>
#include <cmath>
#include <system_error>
#include <thread>

#include "include/core/SkCanvas.h"
#include "include/core/SkPaint.h"
#include "include/core/SkPathEffect.h"
#include "include/effects/SkDashPathEffect.h"
#include "platform/glazier/theme.h"
#include "platform/resources/drawings.h"
#include "platform/windows/desktop.h"
#include "platform/windows/pens.h"
#include "xplatform/SimpleNativeElement.h"

namespace {

constexpr float pageWidth = 1122, pageHeight = 793, pageMargin = 20;
constexpr float pointsPerInch = 96;
constexpr SkColor selectionColor = SkColorSetRGB(0x1E, 0x88, 0xE5);

SkPaint Outline(SkColor color, float width) {
    SkPaint paint;
    paint.setAntiAlias(true);
    paint.setStyle(SkPaint::kStroke_Style);
    paint.setStrokeWidth(width);
    paint.setStrokeCap(SkPaint::kRound_Cap);
    paint.setStrokeJoin(SkPaint::kRound_Join);
    paint.setColor(color);
    return paint;
}

// Returns the paint for a shape's outline. Its round line ends make each dash longer by the line's width. So
// a tiny dash becomes a dot.
SkPaint Outline(const Shape& shape, float width) {
    SkPaint paint = Outline(shape.outline, width);
    // Dashes grow with the line but do not shrink below a width of 1. At width 4, a dash of 12
    // plus its round ends covers 16 units and leaves a gap of 8. Dots are then 4 units wide, with
    // gaps of about 4.
    const float unit = std::max(width, 1.0f);
    const SkScalar dashed[] = {3 * unit, 3 * unit}, dotted[] = {0.01f * unit, 2 * unit};
    if (shape.outlineStyle != OutlineStyle::Solid)
        paint.setPathEffect(
            SkDashPathEffect::Make(shape.outlineStyle == OutlineStyle::Dashed ? dashed : dotted, 2, 0));
    return paint;
}

// Draws a stroke whose width follows the pen pressure. A paint has just one stroke width, so the
// area that the stroke covers is filled instead.
void DrawInk(SkCanvas& canvas, const Shape& shape) {
    SkPaint ink;
    ink.setAntiAlias(true);
    ink.setColor(shape.outline);
    // The size of a screen pixel in drawing units. At scale 2 it is 0.5, so GetStrokeArea gets
    // 0.0625 and its detail follows the zoom.
    const float pixel = 1 / canvas.getTotalMatrix().getScaleX();
    const SkPath covered = shape.GetStrokeArea(canvas.getLocalClipBounds(), pixel / 8);
    if (shape.outlineStyle == OutlineStyle::Solid) return canvas.drawPath(covered, ink);
    // Makes the stroke dashed or dotted: a dashed or dotted line along the same path serves as its mask. This
    // line is as wide as the stroke at full pressure.
    const SkRect bounds = shape.GetBounds();
    SkPaint keep;
    // Keeps what is already in the layer below only where the mask is drawn. The ink needs a layer
    // of its own for this: directly on the canvas, the mask would also remove the page and the
    // shapes behind it.
    keep.setBlendMode(SkBlendMode::kDstIn);
    canvas.saveLayer(&bounds, nullptr);
    canvas.drawPath(covered, ink);
    canvas.saveLayer(&bounds, &keep);
    canvas.drawPath(shape.GetPath(), Outline(shape, 2 * shape.width));
    // The first restore applies the mask to the ink, the second puts the result onto the canvas.
    canvas.restore();
    canvas.restore();
}

void DrawOpaque(SkCanvas& canvas, const Shape& shape) {
    if (!shape.pressures.empty()) return DrawInk(canvas, shape);
    const SkPath path = shape.GetPath();
    // Relies on the order of ShapeKind: kinds after Ellipse, such as lines and strokes, have no
    // inside to fill.
    if (SkColorGetA(shape.fill) && shape.kind <= ShapeKind::Ellipse) {
        SkPaint paint;
        paint.setAntiAlias(true);
        paint.setColor(shape.fill);
        if (shape.kind == ShapeKind::Rectangle)
            canvas.drawRect(shape.GetRect(), paint);
        else
            canvas.drawPath(path, paint);
    }
    // Skia draws a stroke of width 0 as a hairline one pixel wide, so a shape without an outline
    // has to be skipped here.
    if (shape.width > 0 && SkColorGetA(shape.outline)) canvas.drawPath(path, Outline(shape, shape.width));
}

// Draws a transparent shape into a layer of its own. Otherwise its fill would be visible through its outline.
void DrawShape(SkCanvas& canvas, const Shape& shape) {
    if (shape.opacity == 100) return DrawOpaque(canvas, shape);
    const SkRect bounds = shape.GetBounds();
    // Converts percent to the range 0 to 255 and rounds down: an opacity of 50 becomes 127.
    canvas.saveLayerAlpha(&bounds, static_cast<U8CPU>(shape.opacity * 255 / 100));
    DrawOpaque(canvas, shape);
    canvas.restore();
}

// The result has one entry for each shape, in the same order. DrawShapes depends on this, because
// it uses one index for both lists.
std::vector<SkRect> BoundsOf(const std::vector<Shape>& shapes) {
    std::vector<SkRect> bounds;
    bounds.reserve(shapes.size());
    for (const Shape& shape : shapes) bounds.push_back(shape.GetBounds());
    return bounds;
}

void DrawShapes(SkCanvas& canvas, const std::vector<Shape>& shapes, const std::vector<SkRect>& bounds) {
    // The clip in drawing units, so it can be compared with the bounds. Shapes outside it are
    // skipped, which makes repainting a small area cheap. The others are drawn in list order, so
    // later shapes cover earlier ones.
    const SkRect visible = canvas.getLocalClipBounds();
    for (size_t i = 0; i < shapes.size(); ++i)
        if (SkRect::Intersects(bounds[i], visible) && !shapes[i].isHidden) DrawShape(canvas, shapes[i]);
}

// Cuts each rectangle of the region into strips at most 128 pixels high; a height of 300 gives
// 128, 128 and 44. The rectangles of a region do not overlap, so neither do the strips, and
// threads can draw them at the same time without locks.
std::vector<SkIRect> SplitIntoStrips(const SkRegion& region) {
    constexpr int height = 128;
    std::vector<SkIRect> pieces;
    for (SkRegion::Iterator each(region); !each.done(); each.next()) {
        const SkIRect& rect = each.rect();
        for (int top = rect.top(); top < rect.bottom(); top += height)
            pieces.push_back(
                SkIRect::MakeLTRB(rect.left(), top, rect.right(), std::min(top + height, rect.bottom())));
    }
    return pieces;
}

// Whether drawing the shapes takes long enough to use several threads.
bool IsSlowToDraw(const std::vector<Shape>& shapes, const std::vector<SkIRect>& pieces) {
    // Estimates the work as points times pixels. A region of 1920 by 1080 has about 2.07 million
    // pixels, so it passes the limit from 2412 points on. The sums are doubles, because such
    // products would overflow an int.
    double points = 0, pixels = 0;
    for (const Shape& shape : shapes) points += static_cast<double>(shape.points.size());
    for (const SkIRect& piece : pieces) pixels += static_cast<double>(piece.width()) * piece.height();
    return points * pixels > 5e9;
}

// Draws the shapes in strips. If this takes long, several threads share the strips, so that zooming is
// smooth.
void DrawShapesInPieces(SkCanvas& canvas, const SkRegion& region, const std::vector<Shape>& shapes,
                        const std::vector<SkRect>& bounds) {
    const std::vector<SkIRect> pieces = SplitIntoStrips(region);
    // The strips are in pixels but the shapes are in drawing units. So each strip is clipped with
    // the matrix reset, and this matrix is set again before drawing.
    const SkMatrix matrix = canvas.getTotalMatrix();
    const auto drawPiece = [&](SkCanvas& on, const SkIRect& piece) {
        on.save();
        on.resetMatrix();
        on.clipRect(SkRect::Make(piece));
        on.setMatrix(matrix);
        DrawShapes(on, shapes, bounds);
        on.restore();
    };
    SkImageInfo info;
    size_t rowBytes = 0;
    SkIPoint origin{0, 0};
    // Threads can share the work only if the canvas gives direct access to its pixels. The origin
    // must be zero as well, because otherwise the strips would land in the wrong place in that
    // memory. If either fails, this thread draws the strips one after another.
    void* const pixels =
        IsSlowToDraw(shapes, pieces) ? canvas.accessTopLayerPixels(&info, &rowBytes, &origin) : nullptr;
    if (!pixels || origin != SkIPoint{0, 0}) {
        for (const SkIRect& piece : pieces) drawPiece(canvas, piece);
        return;
    }
    // Hands out the strips. Each thread takes the next free one, so a thread with easy strips
    // simply draws more of them.
    std::atomic<size_t> next = 0;
    const auto drawPieces = [&] {
        // A canvas holds a current matrix and clip, so threads cannot share one. Each gets its own
        // canvas over the same pixels. It lacks the clip of `canvas`, but the strips already lie
        // within the region.
        const std::unique_ptr<SkCanvas> own = SkCanvas::MakeRasterDirect(info, pixels, rowBytes);
        for (size_t i; (i = next++) < pieces.size();) drawPiece(*own, pieces[i]);
    };
    // Must be declared after the things the threads use. A jthread waits for its thread when it is
    // destroyed, and locals are destroyed in reverse order, so the threads end before `next`,
    // `pieces` and the lambdas go away. This also means that the picture is complete when the
    // function returns.
    std::vector<std::jthread> helpers;
    // This thread draws too, so it counts as one: with 8 processors and 5 strips, 4 helpers start.
    // The number of processors may be reported as 0; then no helper starts and this thread draws
    // everything.
    const size_t count = std::min<size_t>(std::thread::hardware_concurrency(), pieces.size());
    try {
        while (helpers.size() + 1 < count) helpers.emplace_back(drawPieces);
    } catch (const std::system_error&) {  // no more threads can be created; the existing ones draw everything
    }
    drawPieces();
}

// Draws the shapes on a transparent bitmap that just encloses them. Returns an empty bitmap if
// there is nothing to draw or not enough memory.
SkBitmap PaintPicture(const std::vector<Shape>& shapes) {
    const std::vector<SkRect> bounds = BoundsOf(shapes);
    // Joining to an empty rectangle gives the other rectangle, so the picture does not stretch to
    // the point (0, 0).
    SkRect all = SkRect::MakeEmpty();
    for (const SkRect& each : bounds) all.join(each);
    const SkIRect area = all.roundOut();
    if (area.isEmpty()) return {};
    float scale = 1;  // reduced if the picture would be too large
    // Keeps at least one pixel, so that a long, thin picture does not vanish when it is reduced: a
    // height of 3 at scale 0.25 would be 0.75 and becomes 1. The lengths have 64 bits because the
    // difference of two int coordinates may not fit into an int.
    const auto scaled = [&](int64_t length) { return std::max(static_cast<float>(length) * scale, 1.0f); };
    while (!TmsResources::IsPictureSize(scaled(area.width64()), scaled(area.height64()))) scale /= 2;
    SkBitmap picture;
    if (!picture.tryAllocN32Pixels(static_cast<int>(scaled(area.width64())),
                                   static_cast<int>(scaled(area.height64()))))
        return {};
    picture.eraseColor(SK_ColorTRANSPARENT);
    SkCanvas canvas(picture);
    // Skia applies the later call to the points first. So the corner of the area moves to (0, 0)
    // and is scaled afterwards; in the other order, the offset would not be scaled with the
    // shapes.
    canvas.scale(scale, scale);
    canvas.translate(static_cast<float>(-area.left()), static_cast<float>(-area.top()));
    DrawShapes(canvas, shapes, bounds);
    return picture;
}

// Like SkRect::contains, but also works for horizontal and vertical lines, whose `rect` has no height or no
// width.
bool Encloses(const SkRect& area, const SkRect& rect) {
    return area.left() <= rect.left() && area.top() <= rect.top() && area.right() >= rect.right() &&
           area.bottom() >= rect.bottom();
}

// Bit 0 of the index selects the right side and bit 1 the bottom, so 0 is the top left, 1 the top
// right, 2 the bottom left and 3 the bottom right. The corner opposite to `index` is therefore 3 -
// index.
SkPoint Corner(const SkRect& rect, int index) {
    return {index & 1 ? rect.right() : rect.left(), index & 2 ? rect.bottom() : rect.top()};
}

// Sorts the coordinates, so the points may come in any order, as when dragging up or left: (10, 5)
// and (2, 9) give left 2, top 5, right 10 and bottom 9.
SkRect RectOf(SkPoint a, SkPoint b) {
    SkRect rect;
    const SkPoint points[] = {a, b};
    rect.setBounds(points, 2);
    return rect;
}

}  // namespace

DrawingView::DrawingView(Drawing& drawing, ToolSettings& tools, IDataContext* context)
    : drawing(drawing), tools(tools), context(context) {
    ConnectHandlers();
}
// Removes the window while the members still exist, because its handlers call into this object.
DrawingView::~DrawingView() { Destroy(); }

Framework::PEHandle DrawingView::Create(Framework::PEHandle parent) {
    Framework::UI::SimpleNativeElement place;
    place.handle = parent;
    view.CreatePlatformElement(place, this);
    return view.GetSafeHwnd();
}
void DrawingView::Destroy() { view.DestroyPlatformElement(); }

// The handlers capture `this`, so the view must stay at the same address as long as they are
// connected.
void DrawingView::ConnectHandlers() {
    auto& messages = view.messageHandlers;
    view.onPaint = [this](const Framework::DCXCDC& dc) { Paint(dc); };
    view.wheelFilter = [this](const auto& event) { return OnWheel(event); };
    messages.onSize = [this](UINT, int width, int height) {
        // The page keeps fitting the window until the user zooms or scrolls. An empty size is
        // skipped, because the margins would make the computed zoom negative.
        if (isZoomedToFit && width > 0 && height > 0) ZoomToFit();
        NotifyVisibleAreaChanged();
    };
    messages.onLButtonDown = [this](UINT keys, CPoint point) { OnPress(keys, point); };
    // Windows reports the second of two quick presses as a double click. Without this line, that
    // press would not start a drag, and a quickly drawn second stroke would be lost.
    messages.onLButtonDblClk = messages.onLButtonDown;
    messages.onMouseMove = [this](UINT, CPoint point) { OnMove(point); };
    // Pen events arrive here before the mouse messages that are made from them. OnPen handles moves that draw
    // freehand or erase, and suppresses their mouse messages.
    view.onPen = [this](const auto& event) {
        const PenState* const now = FindPen(event.wParam);
        return now ? OnPen(*now) : Framework::UI::PenFakeMouse::Default;
    };
    view.onDragEnter = view.onDragOver = [this](const auto&, const TmsClip::MimeDataView& data, UINT) {
        return onDragOver ? onDragOver(TmsClip::DataPtr(data)) : DROPEFFECT_NONE;
    };
    view.onDrop = [this](const auto&, const TmsClip::MimeDataView& data, uint32_t, uint32_t) {
        return onDrop ? onDrop(TmsClip::DataPtr(data)) : DROPEFFECT_NONE;
    };
    view.onGesture = [this](Framework::Gesture gesture) { return OnGesture(gesture); };
    // Releasing another button than the one that started a drag does not end it.
    messages.onLButtonUp = [this](UINT, CPoint point) {
        if (drag == Drag::Pan) return;
        // Carries the drag on to the point of release before ending it, since that point may
        // differ from the last move.
        OnMove(point);
        OnRelease();
    };
    messages.onMButtonDown = [this](UINT, CPoint point) {
        // Panning cannot start during another drag, which would otherwise lose its mode and not be
        // completed.
        if (drag != Drag::None) return;
        view.SetCapture();
        drag = Drag::Pan;
        lastPixel = point;
    };
    messages.onMButtonUp = [this](UINT, CPoint) {
        if (drag == Drag::Pan) OnRelease();
    };
    // Also ends a drag when the capture is lost, for example because a message box is shown.
    messages.onCaptureChanged = [this](CWnd*) { Finish(); };
    messages.onKeyDown = [this](UINT key, UINT, UINT) { OnKey(key); };
}

// Coordinates

CSize DrawingView::GetSize() const {
    CRect rect;
    view.GetClientRect(&rect);
    return rect.Size();
}
float DrawingView::GetDensity() const {
    // The factor between the screen's resolution and 96 dots per inch: 144 dots per inch give 1.5.
    return static_cast<float>(GetDpiForWindow(GetWindow())) / pointsPerInch;
}
SkPoint DrawingView::ToDrawing(SkPoint point) const {
    // The reverse of ToScreen. With the origin at (100, 50) and scale 2, the pixel (30, 40) is the
    // point (115, 70) of the drawing.
    const float scale = GetScale();
    return {origin.x() + point.x() / scale, origin.y() + point.y() / scale};
}
SkPoint DrawingView::ToDrawing(const PenState& onDesktop) const {
    // The desktop's zero point in coordinates of the view, used as an offset. If the view starts
    // at (300, 200) on the desktop, this is (-300, -200). Adding it avoids passing the pen's
    // position through a CPoint, which holds whole numbers only.
    const CPoint corner = ToView({0, 0});
    return ToDrawing(
        SkPoint{static_cast<float>(onDesktop.x + corner.x), static_cast<float>(onDesktop.y + corner.y)});
}
CPoint DrawingView::ToView(CPoint onDesktop) const {
    view.ScreenToClient(&onDesktop);
    return onDesktop;
}
SkRect DrawingView::ToScreen(const SkRect& rect) const {
    const float scale = GetScale();
    return SkRect::MakeLTRB((rect.left() - origin.x()) * scale, (rect.top() - origin.y()) * scale,
                            (rect.right() - origin.x()) * scale, (rect.bottom() - origin.y()) * scale);
}

void DrawingView::RepaintPixels(const SkRect& pixels) {
    // Rounds outwards, so that pixels which a smooth edge covers only in part are repainted too,
    // and cuts off what lies outside the window.
    const CRect area = SkiaUtility::SkIRectToCRect(pixels.roundOut()) & CRect(CPoint(), GetSize());
    if (!area.IsRectEmpty()) view.InvalidateRect(&area, 0);
}
void DrawingView::Repaint(const SkRect& inDrawing) {
    // The margin is in pixels and added after the conversion, because the handles do not grow with
    // the zoom. Skia counts a rectangle without width or height as empty, so passing one repaints
    // nothing.
    const float around = GetHandleMargin();
    if (!inDrawing.isEmpty()) RepaintPixels(ToScreen(inDrawing).makeOutset(around, around));
}
void DrawingView::OnDrawingChanged(const SkRect& changed) {
    // The caches must go before the callback runs, because a listener that asks for the scroll
    // position would otherwise get one computed from the old bounds.
    shapeBounds.reset();
    contents.reset();
    if (onVisibleAreaChanged) onVisibleAreaChanged();
    Repaint(changed);
    // The frame can change although no shape does, for example when another shape is selected. So
    // its old and new lines are repainted separately from `changed`.
    const std::optional<SelectionFrame> former = std::exchange(frame, GetSelectionFrame());
    if (frame == former) return;
    if (former) RepaintFrame(former->rect);
    if (frame) RepaintFrame(frame->rect);
}

std::optional<DrawingView::SelectionFrame> DrawingView::GetSelectionFrame() const {
    if (drawing.GetSelection().empty()) return {};
    // Holds the visibility too, because hiding the selected shapes removes the handles even though
    // the rectangle stays the same.
    return SelectionFrame{drawing.GetSelectionRect(), drawing.IsSelectionVisible()};
}
// Repaints only the lines of the selection frame, because it may surround the whole drawing.
void DrawingView::RepaintFrame(const SkRect& inDrawing) {
    const SkRect rect = ToScreen(inDrawing);
    const float around = GetHandleMargin();
    // Pairs of corner numbers, as used by Corner: the top, right, bottom and left side.
    constexpr std::pair<int, int> sides[] = {{0, 1}, {1, 3}, {3, 2}, {2, 0}};
    for (const auto& [from, to] : sides)
        RepaintPixels(RectOf(Corner(rect, from), Corner(rect, to)).makeOutset(around, around));
}

void DrawingView::ZoomAt(SkPoint onScreen, double newZoom) {
    // Remembers which point of the drawing lies under `onScreen` and then shifts the origin so
    // that it stays there. With the origin at 0, going from scale 1 to 2 at pixel 100 would put
    // point 50 there instead of 100, so the origin moves by 50. If the zoom is already at its
    // limit, the shift is zero.
    const SkPoint fixed = ToDrawing(onScreen);
    zoom = std::clamp(newZoom, leastZoom, largestZoom);
    origin += fixed - ToDrawing(onScreen);
    isZoomedToFit = false;
    RepaintAll();
    NotifyVisibleAreaChanged();
}
void DrawingView::ZoomTo(double newZoom) {
    const CSize size = GetSize();
    ZoomAt({static_cast<float>(size.cx) / 2, static_cast<float>(size.cy) / 2}, newZoom);
}
void DrawingView::ZoomBy(double factor) { ZoomTo(zoom * factor); }

void DrawingView::ZoomToFit() {
    const CSize size = GetSize();
    const float density = GetDensity(), margin = pageMargin * density;
    // The smaller ratio wins, so that the page fits in both directions. At density 1, a window of
    // 1162 by 900 gives 1122 / 1122 = 1 across and 860 / 793 = 1.08 down, so the zoom is 1.
    zoom = std::clamp<double>(std::min((size.cx - 2 * margin) / (pageWidth * density),
                                       (size.cy - 2 * margin) / (pageHeight * density)),
                              leastZoom, largestZoom);
    isZoomedToFit = true;
    const float scale = GetScale();
    // Centers the page, using the scale that results from the new zoom. In a window wider than the
    // page the origin is negative: at scale 1, a width of 1162 gives -20, which leaves 20 pixels
    // on each side.
    origin = {(pageWidth - size.cx / scale) / 2, (pageHeight - size.cy / scale) / 2};
    RepaintAll();
    NotifyVisibleAreaChanged();
}

void DrawingView::ScrollBy(float dx, float dy) {
    // The distances are in pixels, and the origin is in drawing units. Positive values move the
    // view right and down, so the contents move the other way.
    origin += SkVector{dx, dy} * (1 / GetScale());
    isZoomedToFit = false;
    const int right = static_cast<int>(dx), down = static_cast<int>(dy);
    // ScrollWindow can shift the picture only by whole pixels. For a distance such as 7.5,
    // everything is repainted instead.
    const bool isWhole = static_cast<float>(right) == dx && static_cast<float>(down) == dy;
    if (isWhole)
        view.ScrollWindow(-right, -down, nullptr, nullptr);  // repaints only the part that comes into view
    else
        RepaintAll();
    NotifyVisibleAreaChanged();
}

void DrawingView::NotifyVisibleAreaChanged() {
    // A held scroll area ends with any other zoom, scroll or change of size. ScrollTo sets it
    // again after its own call of ScrollBy.
    heldScrollArea.reset();
    if (onVisibleAreaChanged) onVisibleAreaChanged();
}

// Scroll bars

SkRect DrawingView::GetVisible() const {
    const CSize size = GetSize();
    return SkRect::MakeXYWH(origin.x(), origin.y(), size.cx / GetScale(), size.cy / GetScale());
}

const std::vector<SkRect>& DrawingView::GetShapeBounds() const {
    // Filled on first use and kept until OnDrawingChanged drops it, so a returned reference must
    // not be kept beyond that.
    if (!shapeBounds) shapeBounds = BoundsOf(drawing.GetShapes());
    return *shapeBounds;
}

SkRect DrawingView::GetScrollArea() const {
    // While a scroll bar is held, the area must not change, or the bar would move away under the
    // pointer.
    if (heldScrollArea) return *heldScrollArea;
    if (!contents) {
        contents = SkRect::MakeWH(pageWidth, pageHeight);
        for (const SkRect& shape : GetShapeBounds()) contents->join(shape);
    }
    // Divided by the zoom, so that the margin looks the same at each zoom: at zoom 0.5 it is 40
    // units.
    const float margin = pageMargin / static_cast<float>(zoom);
    SkRect reach = contents->makeOutset(margin, margin);
    // The view can be scrolled beyond the contents. Including what it shows keeps the position
    // from becoming negative.
    reach.join(GetVisible());
    return reach;
}

DrawingView::Scroll DrawingView::GetScroll(bool isDown) const {
    const SkRect reach = GetScrollArea(), visible = GetVisible();
    const float scale = GetScale();
    const double page = isDown ? GetSize().cy : GetSize().cx;
    const double length = (isDown ? reach.height() : reach.width()) * scale;
    const double position = (isDown ? visible.top() - reach.top() : visible.left() - reach.left()) * scale;
    // The range is the largest position, not the length of the area. If the area is 2000 pixels
    // high and the view shows 600 of them from 500 on, the result is 500, 600 and 1400.
    return {std::round(position), page, std::max(std::round(length - page), 0.0)};
}

void DrawingView::ScrollTo(bool isDown, double position, bool isHeld) {
    // Must be read before scrolling, because ScrollBy drops the held area, and the area computed
    // afterwards may differ.
    const SkRect reach = GetScrollArea();
    const float by = static_cast<float>(position - GetScroll(isDown).position);
    if (by != 0) ScrollBy(isDown ? 0 : by, isDown ? by : 0);
    heldScrollArea = isHeld ? std::optional(reach) : std::nullopt;
    // Letting go replaces the held area with the current one, so the scroll bars may change even
    // if the position does not.
    if (!isHeld && onVisibleAreaChanged) onVisibleAreaChanged();
}

bool DrawingView::OnWheel(const Framework::UI::IPlatformElement::MouseEvent& event) {
    constexpr uint32_t control = static_cast<uint32_t>(Framework::UI::ControlModifier::DocumentView);
    // A wheel step of 120 zooms by 1.2. The power makes small steps add up exactly: two steps of
    // 60 also give 1.2, and a step back restores the zoom. Without this key, a step scrolls by 60
    // pixels, and Shift turns it sideways.
    if (event.modifiers & control)
        ZoomAt({static_cast<float>(event.x), static_cast<float>(event.y)},
               zoom * std::pow(1.2, event.wheelY / 120.0));
    else if (event.modifiers & Framework::UI::kShiftModifier)
        ScrollBy(-event.wheelY / 2.0f, 0);
    else
        ScrollBy(event.wheelX / 2.0f, -event.wheelY / 2.0f);
    DragTo(lastPixel);  // keeps a dragged shape under the pointer
    return true;
}

// Painting

std::vector<Shape> DrawingView::GetSelected() const {
    // Keeps the order of the selection, which ResizeTo relies on to match these copies with the
    // selected shapes.
    std::vector<Shape> shapes;
    for (const size_t index : drawing.GetSelection()) shapes.push_back(drawing.GetShapes()[index]);
    return shapes;
}

std::function<SkBitmap()> DrawingView::GetPicture() const {
    // Takes the whole drawing if nothing visible is selected.
    std::vector<Shape> shapes = drawing.IsSelectionVisible() ? GetSelected() : drawing.GetShapes();
    std::erase_if(shapes, [](const Shape& shape) { return shape.isHidden; });
    // The function owns copies of the shapes, so it can run later and still paint them as they are
    // now.
    return [shapes = std::move(shapes)] { return PaintPicture(shapes); };
}

// Repaints only the outdated areas, because the view keeps the rest of its picture.
void DrawingView::Paint(const Framework::DCXCDC& dc) {
    SkCanvas& canvas = *dc.getSkCanvas();
    Tms2D::Region outdated;
    view.GetUpdateRgn(outdated, 0);
    // Limits the drawing below, including the background and the selection, to the outdated
    // pixels.
    canvas.clipRegion(outdated.Get());
    canvas.drawColor(Glazier::SchemeColorAt(Glazier::Color_Gap).ToSkColor());
    canvas.save();
    canvas.scale(GetScale(), GetScale());
    canvas.translate(-origin.x(), -origin.y());
    SkPaint page;
    page.setColor(SK_ColorWHITE);
    canvas.drawRect(SkRect::MakeWH(pageWidth, pageHeight), page);
    if (preview) {
        // Changes the style in a copy, so that a preview leaves the drawing itself untouched. The
        // copy has the same shapes in the same order, so the cached bounds still match by index.
        std::vector<Shape> shapes = drawing.GetShapes();
        for (const size_t index : drawing.GetSelection()) shapes[index].outlineStyle = *preview;
        DrawShapesInPieces(canvas, outdated.Get(), shapes, GetShapeBounds());
    } else {
        DrawShapesInPieces(canvas, outdated.Get(), drawing.GetShapes(), GetShapeBounds());
    }
    // The shape being drawn is not part of the drawing until OnRelease adds it, so it is painted
    // here, on top of the others.
    if (drag == Drag::Draw) DrawShape(canvas, sketch);
    // PaintSelection works in pixels, so the scale and the offset must be undone first.
    canvas.restore();
    PaintSelection(canvas);
}

void DrawingView::Preview(std::optional<OutlineStyle> style) {
    if (style == preview) return;
    preview = style;
    Repaint(drawing.GetSelectionBounds());
}

void DrawingView::PaintSelection(SkCanvas& canvas) const {
    SkPaint line = Outline(selectionColor, GetDensity());
    // Sharp corners: if a rectangle has round corners, Skia may also blur its straight sides.
    line.setStrokeJoin(SkPaint::kMiter_Join);
    if (drag == Drag::SelectArea) canvas.drawRect(ToScreen(area), line);
    if (drawing.GetSelection().empty()) return;
    // Moves the frame onto whole pixels, so that it is sharp.
    const float offset = std::lround(GetDensity()) % 2 ? 0.5f : 0;
    // A line is sharp if its edges fall between pixels. A line of width 1 centered at 10.5 covers
    // just 10 to 11, while one of width 2 needs a whole number: at 10 it covers 9 to 11.
    const SkRect rect = SkRect::Make(ToScreen(drawing.GetSelectionRect()).round()).makeOffset(offset, offset);
    canvas.drawRect(rect, line);
    if (!drawing.IsSelectionVisible()) return;  // no handles if all selected shapes are hidden
    SkPaint inside;
    inside.setColor(SK_ColorWHITE);
    for (int i = 0; i < 4; ++i) {
        const SkPoint corner = Corner(rect, i);
        // Half the side of the handle's box. It is rounded so that the box has the same offset to
        // the pixels as the frame and is just as sharp.
        const float half = std::round(handleSize * GetDensity());
        const SkRect box =
            SkRect::MakeLTRB(corner.x() - half, corner.y() - half, corner.x() + half, corner.y() + half);
        canvas.drawRect(box, inside);
        canvas.drawRect(box, line);
    }
}

// The pointer

int DrawingView::FindHandle(SkPoint onScreen) const {
    if (!drawing.IsSelectionVisible()) return -1;
    // Compares in pixels, so that handles are equally easy to hit at each zoom. The reach is twice
    // the half side of the box, so a press slightly beside it counts too.
    const SkRect rect = ToScreen(drawing.GetSelectionRect());
    for (int i = 0; i < 4; ++i)
        if (SkPoint::Distance(Corner(rect, i), onScreen) <= 2 * handleSize * GetDensity()) return i;
    return -1;
}

void DrawingView::PressWithSelectTool(UINT keys, SkPoint at) {
    // Handles come before shapes, because they are painted on top of them. OnPress must have set
    // `lastPixel` already.
    const int handle = FindHandle({static_cast<float>(lastPixel.x), static_cast<float>(lastPixel.y)});
    if (handle >= 0) {
        const SkRect rect = drawing.GetSelectionRect();
        const SkPoint opposite = Corner(rect, 3 - handle);
        // Keeps the fixed corner, the way from it to the dragged one, and copies of the shapes,
        // from which ResizeTo computes each new size.
        corner = {opposite, Corner(rect, handle) - opposite, GetSelected()};
        drag = Drag::Resize;
        return;
    }
    // The tolerance shrinks in drawing units as the zoom grows, to 1.5 at zoom 2, so it stays the
    // same on the screen.
    const int hit = drawing.FindAt(at, static_cast<float>(3 / zoom));
    std::vector<size_t> selection = drawing.GetSelection();
    if (hit < 0) {
        // With Shift, the selection stays until OnRelease finds shapes inside the area.
        if (!(keys & MK_SHIFT)) drawing.Select({});
        drag = Drag::SelectArea;
        area = RectOf(at, at);
        return;
    }
    const size_t index = static_cast<size_t>(hit);
    const auto found = std::find(selection.begin(), selection.end(), index);
    // A press on one of several selected shapes must keep them all selected, since a move may
    // follow. OnRelease uses this index to select just the one shape if none did.
    clicked = index;
    if (keys & MK_SHIFT) {
        // Shift has already added or removed the shape, so releasing the button must not reduce
        // the selection to it.
        clicked.reset();
        if (found == selection.end())
            selection.push_back(index);
        else
            selection.erase(found);
        drawing.Select(selection);
    } else if (found == selection.end()) {
        drawing.Select({index});
    }
    drag = Drag::Move;
}

void DrawingView::OnPress(UINT keys, CPoint point) {
    if (drag != Drag::None) return;
    view.SetFocus();
    // With the capture, moves and the release arrive even when the pointer leaves the window.
    view.SetCapture();
    // Separates this drag from earlier joined changes, such as nudges with the arrow keys. Cancel
    // needs this, because it takes IsJoining as the sign that the drag itself has changed
    // something.
    drawing.EndJoining();
    lastPixel = point;
    const bool isPen = TmsWindows::GetLastPress().pointerType == 2;
    // For a pen, uses the position that OnPen stored just before, rather than that of the mouse
    // message made from it.
    start = last = isPen ? ToDrawing(pen) : ToDrawing(point);
    if (isPen && pen.isEraser) {
        drag = Drag::Erase;
        return EraseTo(start);
    }
    if (tools.tool == ToolSettings::Select) return PressWithSelectTool(keys, start);
    // Indexed by the tool's number, so the order must follow that of the tools in ToolSettings.
    static constexpr ShapeKind kinds[] = {ShapeKind::Rectangle, ShapeKind::Rectangle, ShapeKind::Ellipse,
                                          ShapeKind::Line, ShapeKind::Stroke};
    // Starts with the same point twice. DragTo moves the second one as the opposite end of the
    // shape, and ExtendStroke needs two points to be there before it adds a third.
    sketch = Shape{.kind = kinds[tools.tool],
                   .points = {start, start},
                   .fill = tools.fill,
                   .outline = tools.outline,
                   .width = tools.width,
                   .outlineStyle = tools.outlineStyle,
                   .opacity = tools.opacity};
    // There must be one pressure for each point, hence two here. A stroke made with the mouse has
    // none and is drawn at an even width.
    if (isPen && sketch.kind == ShapeKind::Stroke)
        sketch.pressures.assign(2, static_cast<float>(pen.pressure));
    drag = Drag::Draw;
    Repaint(sketch.GetBounds());
}

Framework::UI::PenFakeMouse DrawingView::OnPen(const PenState& now) {
    using Framework::UI::PenFakeMouse;
    // Stored before any return, because OnPress and ExtendStroke read the position and the
    // pressure from `pen`.
    const PenState former = std::exchange(pen, now);
    if (!(now.buttons & 1)) return PenFakeMouse::Default;
    // When the pen is pressed, cancels a drag that the hand resting on the screen may have begun.
    if (!(former.buttons & 1)) Cancel();
    // When the pen is just being pressed, no drag has begun yet. So the event has to go on as a
    // mouse message, which leads to OnPress.
    if (!IsPenAtWork()) return PenFakeMouse::Default;
    const SkPoint at = ToDrawing(now);
    drag == Drag::Erase ? EraseTo(at) : ExtendStroke(at);
    return PenFakeMouse::None;
}

// Repaints only the last three points: a new point also changes the curve before it.
void DrawingView::ExtendStroke(SkPoint at) {
    sketch.points.push_back(at);
    if (!sketch.pressures.empty()) sketch.pressures.push_back(static_cast<float>(pen.pressure));
    SkRect changed;
    changed.setBounds(&sketch.points[sketch.points.size() - 3], 3);
    // The outset covers the line's width and its smooth edge. It also gives a straight horizontal
    // or vertical piece some area, without which Repaint would ignore it.
    Repaint(changed.makeOutset(sketch.GetMaxHalfWidth() + 1, sketch.GetMaxHalfWidth() + 1));
}

// Deletes the foremost shape at each point between the last position of the pointer and `at`.
void DrawingView::EraseTo(SkPoint at) {
    const float reach = static_cast<float>(3 / zoom);
    const SkVector way = at - last;
    // A fast pointer jumps between events, so the way is checked in steps no longer than the
    // reach: 10 units with a reach of 3 give 4 steps of 2.5. At least one step is made, so that a
    // press without a move erases too.
    const int steps = std::max(static_cast<int>(std::ceil(way.length() / reach)), 1);
    for (int step = 1; step <= steps; ++step) {
        const int hit =
            drawing.FindAt(last + way * (static_cast<float>(step) / static_cast<float>(steps)), reach);
        // Deleting changes the indexes of the shapes, so each step searches again instead of
        // collecting its hits first.
        if (hit >= 0) drawing.Delete({static_cast<size_t>(hit)}, L"erase");
    }
    last = at;
}

// Zooms and pans the drawing with two fingers.
bool DrawingView::OnGesture(Framework::Gesture gesture) {
    const auto takes = [](const auto&) { return true; };
    return gesture({.zoomStart = takes,
                    .zoomContinue =
                        [this](const Framework::ZoomGestureContinue& step) {
                            // The scale of a step is relative to the current zoom, so the factors
                            // multiply up over the gesture. The center comes in desktop
                            // coordinates.
                            ZoomAt(SkiaUtility::CPointToSkPoint(ToView(step.center)), zoom * step.scale);
                            return true;
                        },
                    .zoomEnd = takes,
                    .panStart = takes,
                    .panContinue =
                        [this](const Framework::PanGestureContinue& step) {
                            // The view moves against the fingers, so that the drawing follows
                            // them.
                            ScrollBy(static_cast<float>(-step.offset.cx),
                                     static_cast<float>(-step.offset.cy));
                            return true;
                        },
                    .panEnd = takes});
}

void DrawingView::ResizeTo(SkPoint at) {
    const SkVector to = at - corner.opposite;
    // Within a pixel of the fixed corner the shapes would shrink to almost nothing, so they keep
    // their last size.
    if ((std::abs(to.x()) + std::abs(to.y())) * GetScale() < 1) return;
    auto former = corner.shapes.begin();
    drawing.ChangeSelection(
        L"resize",
        [&](Shape& shape) {
            if (former == corner.shapes.end() || former->id != shape.id) return;  // the selection has changed
            // Starts from the points at the time of the press, not from the last step. So rounding
            // errors do not add up, and a shape that was squeezed flat gets its form back.
            shape.points = (former++)->points;
            shape.Stretch(corner.opposite, corner.from, to);
        },
        true);
}

void DrawingView::DragTo(CPoint point) {
    if (drag == Drag::None || IsPenAtWork()) return;
    // Computed anew even for an unchanged pixel: after a scroll by the wheel, the same pixel lies
    // over another point, and `by` makes up for it.
    const SkPoint at = ToDrawing(point);
    const SkVector by = at - last;
    switch (drag) {
        case Drag::Pan:
            // Works in pixels, because panning moves the origin and thus the coordinates of the
            // drawing under the pointer.
            ScrollBy(static_cast<float>(lastPixel.x - point.x), static_cast<float>(lastPixel.y - point.y));
            break;
        case Drag::Draw:
            if (sketch.kind == ShapeKind::Stroke) {
                ExtendStroke(at);
            } else {
                // Both the old and the new outline need repainting; otherwise the old one would
                // stay visible when the shape shrinks.
                const SkRect before = sketch.GetBounds();
                sketch.points[1] = at;
                SkRect changed = sketch.GetBounds();
                changed.join(before);
                Repaint(changed);
            }
            break;
        case Drag::Move:
            drawing.ChangeSelection(
                L"move",
                [&](Shape& shape) {
                    for (SkPoint& p : shape.points) p += by;
                },
                true);
            break;
        case Drag::Resize:
            ResizeTo(at);
            break;
        case Drag::SelectArea:
            // Repaints the frame at its old place, and below at its new one.
            RepaintFrame(area);
            area = RectOf(start, at);
            RepaintFrame(area);
            break;
        case Drag::Erase:
        case Drag::None:
            break;
    }
    // Set only after the switch, which still needs the previous values.
    last = at;
    lastPixel = point;
}

void DrawingView::OnRelease() {
    // Cleared before the capture is released, because Windows then sends the message that calls
    // Finish, which must not find this drag still going on.
    const Drag ended = std::exchange(drag, Drag::None);
    view.ReleaseMouseCapture();
    drawing.EndJoining();
    if (ended == Drag::Move) {
        // The pointer ended where it started, so this was a click, and just the clicked shape
        // stays selected.
        if (clicked && last == start) drawing.Select({*clicked});
    } else if (ended == Drag::SelectArea) {
        std::vector<size_t> inside;
        for (size_t i = 0; i < drawing.GetShapes().size(); ++i)
            if (const Shape& shape = drawing.GetShapes()[i];
                !shape.isHidden && Encloses(area, shape.GetRect()))
                inside.push_back(i);
        // Removes the frame from the screen even if it enclosed nothing. In that case the
        // selection stays as the press left it.
        RepaintFrame(area);
        if (!inside.empty()) drawing.Select(inside);
    } else if (ended == Drag::Draw) {
        const SkRect rect = sketch.GetRect();
        // The pen can draw a dot, but a mouse click draws nothing.
        const bool isDot = !sketch.pressures.empty();
        // Width and height together must reach one pixel; anything smaller is taken for a click.
        // Otherwise the sketch is dropped and its place repainted.
        if (isDot || (rect.width() + rect.height()) * GetScale() >= 1)
            drawing.Add(std::move(sketch));
        else
            Repaint(sketch.GetBounds());
    }
}

void DrawingView::Cancel() {
    if (drag == Drag::None) return;
    // Just these modes change the drawing while they run. A sketch or a selection area exists only
    // in the view and disappears with the repaint; a pan stays where it is.
    const bool changes = drag == Drag::Move || drag == Drag::Resize || drag == Drag::Erase;
    drag = Drag::None;
    view.ReleaseMouseCapture();
    // If the drag has not changed anything yet, Undo would take back an earlier change instead.
    if (changes && drawing.IsJoining()) drawing.Undo();
    RepaintAll();
}

void DrawingView::OnKey(UINT key) {
    // The first Escape during a drag cancels it, and only the next one clears the selection.
    if (key == VK_ESCAPE) return drag == Drag::None ? drawing.Select({}) : Cancel();
    const float step = 1;
    // Moves by one drawing unit, so the distance on the screen depends on the zoom. Other keys
    // give a zero vector, which leaves the drawing unchanged.
    const SkVector by = key == VK_LEFT    ? SkVector{-step, 0}
                        : key == VK_RIGHT ? SkVector{step, 0}
                        : key == VK_UP    ? SkVector{0, -step}
                        : key == VK_DOWN  ? SkVector{0, step}
                                          : SkVector{0, 0};
    if (!by.isZero())
        drawing.ChangeSelection(
            L"nudge",
            [&](Shape& shape) {
                for (SkPoint& p : shape.points) p += by;
            },
            true);
}
