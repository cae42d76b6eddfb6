// Shapes, copies of pixels, and icons. Shapes have hard edges and opaque colors.

#include "include/core/SkColorPriv.h"
#include "include/core/SkImage.h"
#include "include/core/SkPath.h"
#include "include/core/SkShader.h"
#include "include/core/SkTileMode.h"
#include "platform/drawing/objects.h"

namespace TmsDrawing {

// Implements device context drawing calls with Skia: fills, frames, lines, polygons, single
// pixels, block copies and icons. A call opens a Drawing for its context, which gives the canvas
// and the state, then builds a paint from a brush, a pen or a color, draws, and reports the
// touched rectangle with AddDrawnArea. Anything new that paints must report its area too. Pens and
// the insides of rectangles and polygons follow the state's rop, while block copies get their
// operation as an argument. Copies first try to move rows directly between two targets, and
// otherwise draw an intermediate bitmap through the canvas.
void ApplyRop(const ContextState& state, SkPaint& paint) {
    switch (state.rop) {
        case R2_NOT:
            // Difference with white gives 255 minus the target's channel: 200 becomes 55, and a
            // second pass makes it 200 again.
            paint.setColor(SK_ColorWHITE);
            [[fallthrough]];
        case R2_XORPEN:
            paint.setBlendMode(SkBlendMode::kDifference);
            break;
        case R2_BLACK:
            paint.setColor(SK_ColorBLACK);
            break;
        default:
            break;
    }
}

// The first point starts the contour, and closing it joins the last point to the first, so callers
// do not repeat the first point. A count of 0 gives an empty path and reads no points.
SkPath MakePolygon(const POINT* points, int count) {
    SkPath path;
    for (int i = 0; i < count; ++i) {
        const auto x = static_cast<SkScalar>(points[i].x), y = static_cast<SkScalar>(points[i].y);
        i ? path.lineTo(x, y) : path.moveTo(x, y);
    }
    path.close();
    return path;
}

// False means that there is nothing to paint with, either because the handle is unknown or because
// the brush is BS_NULL. Callers must then skip the fill, since the paint is unchanged and would
// draw in its default black.
bool MakeBrushPaint(const ContextState& state, HBRUSH handle, SkPaint& paint) {
    const auto* brush = Find<BrushObject>(handle);
    if (!brush || brush->style == BS_NULL) return false;
    if (brush->style == BS_SOLID) {
        paint.setColor(Opaque(brush->color));
        return true;
    }
    SkBitmap tile = brush->pattern;
    if (brush->monochrome) {
        // A copied SkBitmap shares its pixels with the original. The colored tile therefore needs
        // memory of its own, or the brush itself would be recolored. White pattern pixels take the
        // background color and others the text color, as the context has them at this call.
        tile = SkBitmap();
        tile.allocPixels(brush->pattern.info());
        const SkPMColor text = SkPreMultiplyColor(Opaque(state.textColor));
        const SkPMColor ground = SkPreMultiplyColor(Opaque(state.bkColor));
        for (int y = 0; y < tile.height(); ++y)
            for (int x = 0; x < tile.width(); ++x)
                *tile.getAddr32(x, y) = *brush->pattern.getAddr32(x, y) == 0xFFFFFFFF ? ground : text;
    }
    // Moves the tile's corner to the brush origin. With an origin of 3 and a tile 8 pixels wide, x
    // = 3 shows column 0 and x = 2 shows column 7.
    const SkMatrix shift =
        SkMatrix::Translate(static_cast<SkScalar>(state.brushOrg.x), static_cast<SkScalar>(state.brushOrg.y));
    paint.setShader(tile.makeShader(SkTileMode::kRepeat, SkTileMode::kRepeat, SkSamplingOptions(), shift));
    return true;
}

namespace {

// Draws and reports nothing for an empty rectangle or a brush without paint. FrameRect relies on
// this for sides that have no pixels left.
void Fill(HDC dc, const SkIRect& rect, HBRUSH brush) {
    Drawing drawing(dc);
    SkPaint paint;
    if (!drawing || rect.isEmpty() || !MakeBrushPaint(drawing.State(), brush, paint)) return;
    drawing->drawIRect(rect, paint);
    drawing.AddDrawnArea(rect);
}

// Draws a line that is one pixel wide, without its last point.
void DrawPixelLine(Drawing& drawing, POINT from, POINT to, const PenObject& pen) {
    SkPaint paint;
    paint.setColor(Opaque(pen.color));
    ApplyRop(drawing.State(), paint);
    const int dx = to.x - from.x, dy = to.y - from.y;
    // The longer axis sets the number of steps, so each step moves one pixel along it and no pixel
    // is drawn twice. A second hit would undo the first when the paint inverts.
    const int steps = std::max(std::abs(dx), std::abs(dy));
    // Tells whether step i falls into a gap. A dash is 18 pixels and a gap of 6; a dot is 3 and 3;
    // dash-dot is 9 drawn, 3 free, 3 drawn, 3 free. Counting starts anew with each line.
    const auto isGap = [&](int i) {
        switch (pen.style) {
            case PS_DASH:
                return i % 24 >= 18;
            case PS_DOT:
                return i % 6 >= 3;
            case PS_DASHDOT:
                return i % 18 >= 9 && (i % 18 < 12 || i % 18 >= 15);
            default:
                return false;
        }
    };
    // Straight solid lines become one rectangle that leaves out the end point in either direction.
    // From x = 10 to 20 it covers 10 to 19; from 20 to 10 it covers 11 to 20. The axis without
    // movement gets a thickness of 1.
    if ((dx == 0 || dy == 0) && pen.style == PS_SOLID) {
        SkIRect line = SkIRect::MakeLTRB(
            std::min(from.x, dx < 0 ? to.x + 1 : to.x), std::min(from.y, dy < 0 ? to.y + 1 : to.y),
            std::max(from.x, to.x) + (dx <= 0), std::max(from.y, to.y) + (dy <= 0));
        // Without steps the rectangle would still be one pixel large, but a line that ends where
        // it starts draws nothing.
        if (steps > 0) drawing->drawIRect(line, paint);
    } else {
        // Other lines are plotted pixel by pixel, with 0.5 added to hit pixel centers. From (0, 0)
        // to (4, 2) there are 4 steps, at y = 0, 1, 1 and 2. With 0 steps the loop does not run,
        // so nothing is divided by zero.
        std::vector<SkPoint> points;
        points.reserve(static_cast<size_t>(steps));
        for (int i = 0; i < steps; ++i)
            if (!isGap(i))
                points.push_back(
                    {static_cast<SkScalar>(from.x + std::lround(double(dx) * i / steps)) + 0.5f,
                     static_cast<SkScalar>(from.y + std::lround(double(dy) * i / steps)) + 0.5f});
        drawing->drawPoints(SkCanvas::kPoints_PointMode, points.size(), points.data(), paint);
    }
    drawing.AddDrawnArea(SkIRect::MakeLTRB(std::min(from.x, to.x), std::min(from.y, to.y),
                                           std::max(from.x, to.x) + 1, std::max(from.y, to.y) + 1));
}

// Pens up to width 1, including 0, go to DrawPixelLine. Wider ones are stroked without gaps
// whatever their style, and PS_NULL draws nothing.
void DrawPenLine(Drawing& drawing, POINT from, POINT to) {
    const auto* pen = Find<PenObject>(drawing.State().pen);
    if (!pen || pen->style == PS_NULL) return;
    if (pen->width <= 1) return DrawPixelLine(drawing, from, to, *pen);
    SkPaint paint;
    paint.setColor(Opaque(pen->color));
    paint.setStroke(true);
    paint.setStrokeWidth(static_cast<SkScalar>(pen->width));
    ApplyRop(drawing.State(), paint);
    // The half pixel centers the stroke on the pixel row. A pen of width 3 at y = 10 covers 9 to
    // 12, which is rows 9, 10 and 11.
    drawing->drawLine(from.x + 0.5f, from.y + 0.5f, to.x + 0.5f, to.y + 0.5f, paint);
    drawing.AddDrawnArea(SkIRect::MakeLTRB(std::min(from.x, to.x), std::min(from.y, to.y),
                                           std::max(from.x, to.x) + 1, std::max(from.y, to.y) + 1)
                             .makeOutset(pen->width, pen->width));
}

// The pixels that a context draws on, top row first whatever their order in memory.
class Rows {
public:
    explicit Rows(const ContextObject& context)
        : flipHeight(context.target ? context.target->flipHeight : 0),
          isThere(context.target && context.target->GetPixels(pixels)) {}

    explicit operator bool() const { return isThere; }
    SkIRect GetBounds() const { return pixels.bounds(); }
    // Row y counts from the top. With a flipHeight of 4, row 0 is the last one in memory, 3; a
    // flipHeight of 0 means that memory is already in this order. Callers must first limit x and y
    // to GetBounds.
    const uint32_t* At(int x, int y) const { return pixels.addr32(x, flipHeight ? flipHeight - 1 - y : y); }
    uint32_t* At(int x, int y) { return pixels.writable_addr32(x, flipHeight ? flipHeight - 1 - y : y); }
    SkPixmap& GetPixels() { return pixels; }

private:
    // Must stay declared before isThere: members are initialized in this order, and the
    // initializer of isThere fills the pixmap.
    SkPixmap pixels;
    int flipHeight;
    bool isThere;
};

// Converts the rectangle to the pixels of the context's target.
SkIRect ToTargetPixels(const ContextObject& context, const SkIRect& logical) {
    // The context must have a target, as it is used here without a check.
    return logical.makeOffset(context.GetTargetOffset() + context.target->GetCallerTranslation());
}

// Copies a part of what the context draws on. The copy is black where there are no pixels to read.
bool ReadPixels(const ContextObject& context, const SkIRect& logical, SkBitmap& copy) {
    const Rows rows(context);
    if (!rows || !copy.tryAllocN32Pixels(logical.width(), logical.height())) return false;
    const SkIRect rect = ToTargetPixels(context, logical);
    SkIRect part = rect;
    // A failed intersect leaves the rectangle as it was, so it must be emptied here, or the loop
    // would read outside the target's pixels.
    if (!part.intersect(rows.GetBounds())) part.setEmpty();
    // Only needed if some pixels are not overwritten below. For a rectangle from x = -2, the first
    // two columns of the copy stay black and target column 0 goes to copy column 2.
    if (part != rect) copy.eraseColor(SK_ColorBLACK);
    for (int y = part.top(); y < part.bottom(); ++y)
        memcpy(copy.getAddr32(part.left() - rect.left(), y - rect.top()), rows.At(part.left(), y),
               static_cast<size_t>(part.width()) * 4);
    return true;
}

// Copies pixels unchanged, row by row, without Skia. False: this is not possible between these contexts.
bool CopyPixels(const ContextObject& to, const ContextObject& from, const SkIRect& logical, SkIPoint source) {
    // Within one target, rows could be overwritten before they are read, so the caller has to go
    // through a separate copy.
    if (to.target == from.target || to.target->isCallersCanvas) return false;
    const Rows read(from);
    Rows write(to);
    if (!read || !write) return false;
    const SkIRect place = ToTargetPixels(to, logical);
    // The distance from a written pixel to the one it is read from, in target pixels. If logical
    // (30, 20) is pixel (0, 0) of the source and pixel (30, 20) of the destination, the shift is
    // (-30, -20).
    const SkIPoint shift =
        ToTargetPixels(from, logical.makeOffset(source - logical.topLeft())).topLeft() - place.topLeft();
    // Writing past the canvas also means writing past its clip, so the clip is applied by hand.
    // The bounds of both sides then keep the row pointers inside their memory, and pixels that
    // have no source keep their value.
    SkRegion clip = to.EffectiveClip();
    clip.op(place, SkRegion::kIntersect_Op);
    clip.op(write.GetBounds(), SkRegion::kIntersect_Op);
    clip.op(read.GetBounds().makeOffset(-shift), SkRegion::kIntersect_Op);
    for (SkRegion::Iterator i(clip); !i.done(); i.next())
        for (int y = i.rect().top(); y < i.rect().bottom(); ++y)
            memcpy(write.At(i.rect().left(), y), read.At(i.rect().left() + shift.x(), y + shift.y()),
                   static_cast<size_t>(i.rect().width()) * 4);
    return true;
}

// For channels of 0 and 255, multiply, screen and difference give the same results as AND, OR and
// XOR, which is what black and white masks need. False leaves the paint unchanged, and StretchBlt
// then fails without drawing.
bool SetBlend(DWORD operation, SkPaint& paint) {
    switch (operation) {
        case SRCCOPY:
            paint.setBlendMode(SkBlendMode::kSrc);
            return true;
        case SRCAND:
            paint.setBlendMode(SkBlendMode::kMultiply);
            return true;
        case SRCPAINT:
            paint.setBlendMode(SkBlendMode::kScreen);
            return true;
        case SRCINVERT:
            paint.setBlendMode(SkBlendMode::kDifference);
            return true;
        default:
            return false;
    }
}

}  // namespace
}  // namespace TmsDrawing

using namespace TmsDrawing;

// Returns 1 even if the rectangle is empty or the brush paints nothing; only a null rectangle or
// an unknown context gives 0.
int FillRect(HDC dc, const RECT* rect, HBRUSH brush) {
    if (!rect || !FindContext(dc)) return 0;
    Fill(dc, ToSk(*rect), brush);
    return 1;
}

int FrameRect(HDC dc, const RECT* rect, HBRUSH brush) {
    if (!rect) return 0;
    const SkIRect r = ToSk(*rect);
    if (r.isEmpty()) return 0;
    Fill(dc, SkIRect::MakeLTRB(r.left(), r.top(), r.right(), r.top() + 1), brush);
    Fill(dc, SkIRect::MakeLTRB(r.left(), r.bottom() - 1, r.right(), r.bottom()), brush);
    // The sides leave out the top and bottom rows, so corners are not painted again. A frame of 4
    // by 3 has two rows of 4 pixels and two sides of 1 pixel. With a height of 1 the sides are
    // empty.
    Fill(dc, SkIRect::MakeLTRB(r.left(), r.top() + 1, r.left() + 1, r.bottom() - 1), brush);
    Fill(dc, SkIRect::MakeLTRB(r.right() - 1, r.top() + 1, r.right(), r.bottom() - 1), brush);
    return 1;
}

// A region's iterator yields rectangles that do not overlap, so no pixel is painted twice. The
// reported area is their common bounding box.
BOOL FillRgn(HDC dc, HRGN region, HBRUSH brush) {
    const SkRegion* const found = GetRegion(region);
    Drawing drawing(dc);
    SkPaint paint;
    if (!found || !drawing || !MakeBrushPaint(drawing.State(), brush, paint)) return FALSE;
    for (SkRegion::Iterator i(*found); !i.done(); i.next()) drawing->drawIRect(i.rect(), paint);
    drawing.AddDrawnArea(found->getBounds());
    return TRUE;
}

BOOL InvertRect(HDC dc, const RECT* rect) {
    return rect &&
           PatBlt(dc, rect->left, rect->top, rect->right - rect->left, rect->bottom - rect->top, DSTINVERT);
}

BOOL DrawFocusRect(HDC dc, const RECT* rect) {
    Drawing drawing(dc);
    if (!drawing || !rect) return FALSE;
    const SkIRect r = ToSk(*rect);
    if (r.isEmpty()) return TRUE;
    // A checkerboard that is made once and kept until the program ends. Under the difference mode
    // its white pixels invert the target and its zero pixels leave it alone, so drawing the same
    // rectangle again removes it.
    static const SkBitmap& dots = *[] {
        auto* tile = new SkBitmap;
        tile->allocN32Pixels(2, 2);
        *tile->getAddr32(0, 0) = *tile->getAddr32(1, 1) = 0xFFFFFFFF;
        *tile->getAddr32(1, 0) = *tile->getAddr32(0, 1) = 0;
        return tile;
    }();
    SkPaint paint;
    paint.setBlendMode(SkBlendMode::kDifference);
    paint.setShader(dots.makeShader(SkTileMode::kRepeat, SkTileMode::kRepeat, SkSamplingOptions()));
    SkRegion frame(r);
    // Takes out the inside to leave a frame one pixel wide. A rectangle of width or height up to 2
    // has no inside and is dotted completely.
    if (r.width() > 2 && r.height() > 2) frame.op(r.makeInset(1, 1), SkRegion::kDifference_Op);
    for (SkRegion::Iterator i(frame); !i.done(); i.next()) drawing->drawIRect(i.rect(), paint);
    drawing.AddDrawnArea(r);
    return TRUE;
}

BOOL MoveToEx(HDC dc, int x, int y, POINT* former) {
    auto* context = FindContext(dc);
    if (!context) return FALSE;
    // The former position must be read before it is overwritten; callers that do not need it pass
    // null.
    if (former) *former = context->state.position;
    context->state.position = {x, y};
    return TRUE;
}

BOOL LineTo(HDC dc, int x, int y) {
    Drawing drawing(dc);
    if (!drawing) return FALSE;
    DrawPenLine(drawing, drawing.State().position, {x, y});
    // The position moves even if the pen draws nothing. The end pixel that this line omits is the
    // first one of the next LineTo, so chained thin lines do not draw their joints twice.
    drawing.State().position = {x, y};
    return TRUE;
}

BOOL Rectangle(HDC dc, int left, int top, int right, int bottom) {
    Drawing drawing(dc);
    const SkIRect rect = SkIRect::MakeLTRB(left, top, right, bottom);
    if (!drawing || rect.isEmpty()) return FALSE;
    const auto* pen = Find<PenObject>(drawing.State().pen);
    // The border lies within the rectangle: with a pen of width 1, a rectangle of 10 by 8 keeps an
    // inside of 8 by 6. Without a pen, the brush fills it to the edge.
    const int border = pen && pen->style != PS_NULL ? pen->width : 0;
    SkPaint inside;
    if (MakeBrushPaint(drawing.State(), drawing.State().brush, inside)) {
        ApplyRop(drawing.State(), inside);
        drawing->drawIRect(rect.makeInset(border, border), inside);
    }
    if (border) {
        SkPaint line;
        line.setColor(Opaque(pen->color));
        ApplyRop(drawing.State(), line);
        SkRegion frame(rect);
        // If the border takes up the whole width or height, the frame stays the full rectangle and
        // is painted in the pen's color.
        if (rect.width() > 2 * border && rect.height() > 2 * border)
            frame.op(rect.makeInset(border, border), SkRegion::kDifference_Op);
        for (SkRegion::Iterator i(frame); !i.done(); i.next()) drawing->drawIRect(i.rect(), line);
    }
    drawing.AddDrawnArea(rect);
    return TRUE;
}

BOOL Polygon(HDC dc, const POINT* points, int count) {
    if (!points || count < 2) return FALSE;
    Drawing drawing(dc);
    if (!drawing) return FALSE;
    const SkPath path = MakePolygon(points, count);
    SkPaint inside;
    if (MakeBrushPaint(drawing.State(), drawing.State().brush, inside)) {
        ApplyRop(drawing.State(), inside);
        drawing->drawPath(path, inside);
    }
    // This covers only the inside; DrawPenLine reports the outline, which can reach further with a
    // wide pen.
    drawing.AddDrawnArea(path.getBounds().roundOut());
    for (int i = 0; i < count; ++i) DrawPenLine(drawing, points[i], points[(i + 1) % count]);
    return TRUE;
}

// Leaves the context's position alone and does not join the ends. With a thin pen the very last
// point stays undrawn.
BOOL Polyline(HDC dc, const POINT* points, int count) {
    if (!points || count < 2) return FALSE;
    Drawing drawing(dc);
    if (!drawing) return FALSE;
    for (int i = 0; i + 1 < count; ++i) DrawPenLine(drawing, points[i], points[i + 1]);
    return TRUE;
}

COLORREF GetPixel(HDC dc, int x, int y) {
    RECT box;
    // The result must be checked first, because the box is only filled on success. Passing this
    // test also means that the context exists, which the dereference of FindContext below depends
    // on.
    if (GetClipBox(dc, &box) <= NULLREGION || x < box.left || y < box.top || x >= box.right ||
        y >= box.bottom)
        return CLR_INVALID;
    SkBitmap pixel;
    if (!ReadPixels(*FindContext(dc), SkIRect::MakeXYWH(x, y, 1, 1), pixel)) return CLR_INVALID;
    const SkColor color = pixel.getColor(0, 0);
    return RGB(SkColorGetR(color), SkColorGetG(color), SkColorGetB(color));
}

// Ignores the state's rop and returns the given color, even if the clip kept the pixel from
// changing.
COLORREF SetPixel(HDC dc, int x, int y, COLORREF color) {
    Drawing drawing(dc);
    if (!drawing) return CLR_INVALID;
    SkPaint paint;
    paint.setColor(Opaque(color));
    drawing->drawIRect(SkIRect::MakeXYWH(x, y, 1, 1), paint);
    drawing.AddDrawnArea(SkIRect::MakeXYWH(x, y, 1, 1));
    return color;
}

BOOL BitBlt(HDC dc, int x, int y, int width, int height, HDC source, int sourceX, int sourceY,
            DWORD operation) {
    // Without a source only the operations of PatBlt are possible; SRCCOPY, for example, then
    // returns FALSE.
    if (!source) return PatBlt(dc, x, y, width, height, operation);
    return StretchBlt(dc, x, y, width, height, source, sourceX, sourceY, width, height, operation);
}

BOOL StretchBlt(HDC dc, int x, int y, int width, int height, HDC source, int sourceX, int sourceY,
                int sourceWidth, int sourceHeight, DWORD operation) {
    SkPaint paint;
    const auto* from = FindContext(source);
    const SkIRect place = SkIRect::MakeXYWH(x, y, width, height);
    const SkIRect sourceRect = SkIRect::MakeXYWH(sourceX, sourceY, sourceWidth, sourceHeight);
    // Negative sizes count as empty, so mirrored copies are refused.
    if (!from || !from->target || place.isEmpty() || sourceRect.isEmpty() || !SetBlend(operation, paint))
        return FALSE;
    Drawing drawing(dc);
    if (!drawing) return FALSE;

    drawing.AddDrawnArea(place);
    const bool isScaled = place.size() != sourceRect.size();
    if (operation == SRCCOPY && !isScaled &&
        CopyPixels(drawing.GetContext(), *from, place, sourceRect.topLeft()))
        return TRUE;
    SkBitmap copy;  // a copy, because source and target may be the same
    if (!ReadPixels(*from, sourceRect, copy)) return FALSE;
    // Skia can then share the pixels with the image instead of copying them once more.
    copy.setImmutable();
    // Equal sizes use the default nearest sampling, which keeps pixel values exact; only scaled
    // copies are smoothed.
    drawing->drawImageRect(copy.asImage().get(), SkRect::Make(place),
                           isScaled ? SkSamplingOptions(SkFilterMode::kLinear) : SkSamplingOptions(), &paint);
    return TRUE;
}

BOOL PatBlt(HDC dc, int x, int y, int width, int height, DWORD operation) {
    Drawing drawing(dc);
    if (!drawing) return FALSE;
    SkPaint paint;
    switch (operation) {
        case BLACKNESS:
            paint.setColor(SK_ColorBLACK);
            break;
        case WHITENESS:
            paint.setColor(SK_ColorWHITE);
            break;
        case DSTINVERT:
            paint.setColor(SK_ColorWHITE);
            paint.setBlendMode(SkBlendMode::kDifference);
            break;
        case PATCOPY:
        case PATINVERT:
            // A brush without paint counts as success, with nothing drawn.
            if (!MakeBrushPaint(drawing.State(), drawing.State().brush, paint)) return TRUE;
            if (operation == PATINVERT) paint.setBlendMode(SkBlendMode::kDifference);
            break;
        default:
            return FALSE;
    }
    const SkIRect rect = SkIRect::MakeXYWH(x, y, width, height);
    drawing->drawIRect(rect, paint);
    drawing.AddDrawnArea(rect);
    return TRUE;
}

BOOL DrawIconEx(HDC dc, int x, int y, HICON icon, int width, int height, UINT, HBRUSH background, UINT) {
    auto* object = Find<IconObject>(icon);
    if (!object) return FALSE;
    // Width and height are replaced separately: a width of 0 and a height of 16 draw a 32 by 32
    // icon at 32 by 16.
    if (width <= 0) width = object->pixels.width();
    if (height <= 0) height = object->pixels.height();
    const SkIRect rect = SkIRect::MakeXYWH(x, y, width, height);
    if (background) Fill(dc, rect, background);
    Drawing drawing(dc);
    if (!drawing) return FALSE;
    // The image is kept in the icon for later calls, so the icon's pixels must not change after it
    // was first drawn.
    if (!object->image) object->image = object->pixels.asImage();
    const bool isScaled = rect.size() != object->pixels.dimensions();
    drawing->drawImageRect(
        object->image.get(), SkRect::Make(rect),
        isScaled ? SkSamplingOptions(SkCubicResampler::CatmullRom()) : SkSamplingOptions());
    drawing.AddDrawnArea(rect);
    return TRUE;
}
