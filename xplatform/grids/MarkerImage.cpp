/*
 * Draws single markers in four shapes, either directly or through a cache. MarkerImage::Draw
 * completes the parameters, rotates the canvas around the center of the bounds and hands over to
 * the method for the shape. MarkerPainter::Draw lets MarkerImage draw each distinct look once into
 * a bitmap and afterwards copies that picture to the place of the marker. Bands depend on the
 * content's width and are meant for MarkerImage directly.
 */
#include "xplatform/grids/MarkerImage.h"

#include <bit>
#include <cmath>

#include "include/core/SkBitmap.h"
#include "include/core/SkCanvas.h"
#include "include/core/SkPath.h"
#include "platform/glazier/theme.h"
#include "platform/windows/desktop.h"

namespace Framework::UI::Experimental {
namespace {

constexpr SkColor disabledLine = 0xFF444444, disabledGround = 0xFFCCCCCC;
// Before scaling to the dpi.
constexpr int innerSize = 8;  // of swatches and triangles

SkColor LineColor(IImage::Effect effect) {
    return effect == IImage::Disabled           ? disabledLine
           : effect == IImage::SelectedInactive ? SK_ColorRED
                                                : SK_ColorBLACK;
}

SkPoint MiddleOf(const CRect& rect) {
    return {static_cast<float>(rect.left + rect.right) * 0.5f,
            static_cast<float>(rect.top + rect.bottom) * 0.5f};
}

SkRect Around(SkPoint middle, int width, int height) {
    const float halfWidth = static_cast<float>(width) * 0.5f, halfHeight = static_cast<float>(height) * 0.5f;
    return SkRect::MakeLTRB(middle.x() - halfWidth, middle.y() - halfHeight, middle.x() + halfWidth,
                            middle.y() + halfHeight);
}

}  // namespace

void MarkerImage::Draw(const DCXCDC& dc, const DrawParams& given) {
    DrawParams params = given;
    constexpr unsigned canvasTarget = 2;
    if (!SanitizeDrawParams(dc, params, canvasTarget)) return;
    // DrawSwatch and DrawTriangle dereference the metrics without a check.
    if (!params.metrics) params.metrics = &Glazier::MetricsPrimaryDisplay();

    SkCanvas* const canvas = dc.getSkCanvas();
    const SkPoint middle = SkiaUtility::CPointToSkPoint(TmsMath::GetRectCenter(params.bounds));
    // Together with restore below, keeps the rotation from affecting what the caller draws next.
    canvas->save();
    if (angle != 0) canvas->rotate(static_cast<float>(angle), middle.x(), middle.y());
    switch (shape) {
        case Marker::Ring:
            DrawRing(canvas, params);
            break;
        case Marker::Swatch:
            DrawSwatch(canvas, params);
            break;
        case Marker::Triangle:
            DrawTriangle(canvas, params);
            break;
        // The shape is a plain number, so besides `Band` this also takes values outside the
        // enumeration.
        default:
            DrawBand(canvas, params);
    }
    canvas->restore();
}

void MarkerImage::DrawRing(SkCanvas* canvas, const DrawParams& params) const {
    const SkPoint middle = MiddleOf(params.bounds);
    const float radius = static_cast<float>(params.bounds.Width()) * 0.5f;
    SkPaint paint;
    paint.setAntiAlias(true);
    paint.setColor(LineColor(params.effect));
    canvas->drawCircle(middle, radius, paint);
    paint.setColor(params.effect == Disabled ? disabledGround : SK_ColorWHITE);
    // The smaller disc covers the middle of the first one and leaves the ring: a width of 12 gives
    // radii of 6 and 4.8, thus a line of 1.2.
    canvas->drawCircle(middle, radius * 0.8f, paint);
}

// Draws a black and a white frame around the color, so that the swatch stands out on any picture.
void MarkerImage::DrawSwatch(SkCanvas* canvas, const DrawParams& params) const {
    const Glazier::IMetrics& metrics = *params.metrics;
    const SkRect square =
        Around(MiddleOf(params.bounds), metrics.ScaleH(innerSize), metrics.ScaleV(innerSize));
    const auto line = static_cast<float>(metrics.ScaleH(1)), frame = static_cast<float>(metrics.ScaleH(2)),
               radius = static_cast<float>(metrics.ScaleV(2));
    SkPaint paint;
    paint.setAntiAlias(true);
    paint.setStyle(SkPaint::kStroke_Style);
    paint.setStrokeJoin(SkPaint::kRound_Join);
    paint.setStrokeWidth(line);
    // A new paint is black. These two thin lines lie inside and outside the edge of the square,
    // and the white frame is then drawn between them, so the order matters.
    canvas->drawRect(square.makeInset(line, line), paint);
    canvas->drawRoundRect(square.makeOutset(line, line), frame, radius, paint);

    paint.setColor(SK_ColorWHITE);
    paint.setStrokeWidth(frame);
    SkiaUtility::DrawWithShadow(canvas, paint, SK_ColorBLACK, line, {0, 0}, [&](const SkPaint& shade) {
        canvas->drawRoundRect(square, frame * 0.5f, radius * 0.5f, shade);
    });

    const float inset = std::ceil((frame + line) * 0.5f);
    SkPaint fill;
    fill.setAntiAlias(true);
    fill.setColor(SkiaUtility::FromColorRef(color));
    SkiaUtility::DrawWithShadow(canvas, fill, SK_ColorWHITE, 0, {0, 0}, [&](const SkPaint& shade) {
        canvas->drawRect(square.makeInset(inset, inset), shade);
    });
}

void MarkerImage::DrawBand(SkCanvas* canvas, const DrawParams& params) const {
    const CRect& area = params.bounds;
    const int middle = (params.imageRect.top + params.imageRect.bottom) / 2;
    // A box height of 12 gives half = 3, a band 6 high. The overhang is half the space to the left
    // of the content: if the content starts at 6, the band extends 3 beyond it on both sides.
    const int half = params.imageRect.Height() / 4, overhang = area.left / 2;
    SkPaint paint;
    paint.setAntiAlias(true);
    paint.setStyle(SkPaint::kStroke_Style);
    paint.setColor(disabledLine);
    canvas->drawRect(SkiaUtility::CRectToSkRect(
                         CRect(area.left - overhang, middle - half, area.right + overhang, middle + half)),
                     paint);
}

void MarkerImage::DrawTriangle(SkCanvas* canvas, const DrawParams& params) const {
    const Glazier::IMetrics& metrics = *params.metrics;
    const SkPoint middle = MiddleOf(params.bounds);
    const SkRect rect =
        Around(middle, metrics.ScaleH(innerSize), metrics.ScaleV(innerSize))
            .makeOutset(static_cast<float>(metrics.ScaleH(1)), static_cast<float>(metrics.ScaleV(1)));
    // Puts the centroid on the middle, so that the triangle turns in place. In a height of 10 the
    // tip is 5 above the middle and the base 2.5 below it.
    const float base = rect.top() + 0.75f * rect.height();
    SkPath path;
    path.moveTo(middle.x(), rect.top());
    path.lineTo(rect.right(), base);
    path.lineTo(rect.left(), base);
    path.close();
    SkPaint paint;
    paint.setAntiAlias(true);
    paint.setStyle(SkPaint::kStroke_Style);
    paint.setColor(LineColor(params.effect));
    canvas->drawPath(path, paint);
}

// The cached picture has a margin of half the box, for shadows and rotated corners.
void MarkerPainter::Draw(SkCanvas* canvas, const Marker& marker, const CRect& box, IImage::Effect effect,
                         const Glazier::IMetrics& metrics) {
    const CSize margin(box.Width() / 2, box.Height() / 2);
    CRect place = box;
    place.InflateRect(margin);
    // Markers outside the clip cost neither a lookup nor a new picture.
    if (canvas->quickReject(SkiaUtility::CRectToSkRect(place))) return;

    constexpr size_t maxPictures = 4096;
    // Colors and angles can take very many values, so the cache needs a limit. It is emptied
    // before the lookup, because the reference `picture` below must stay valid.
    if (pictures.size() >= maxPictures) pictures.clear();
    const bool isSwatch = marker.shape == Marker::Swatch;
    // Properties without influence on the picture get a fixed value, so that equal pictures share
    // one entry: color counts only for swatches, the angle not for rings, and the effect not for
    // swatches.
    const Look look{marker.shape, isSwatch ? marker.color : 0,
                    std::bit_cast<uint64_t>(marker.shape == Marker::Ring ? 0.0 : marker.angle),
                    isSwatch ? IImage::Plain : effect, &metrics};
    // Adds an empty entry for a new look, which is filled below.
    sk_sp<SkImage>& picture = pictures[look];
    if (!picture) {
        SkBitmap pixels;
        pixels.allocN32Pixels(place.Width(), place.Height());
        pixels.eraseColor(SK_ColorTRANSPARENT);
        SkCanvas drawing(pixels);
        // The bitmap has its own coordinates: a box of 12 x 12 is drawn at (6, 6) in a picture of
        // 24 x 24, wherever the marker is on the canvas.
        MarkerImage(marker).Draw(
            DCXCDC(&drawing),
            {.bounds = CRect(CPoint(margin), box.Size()), .metrics = &metrics, .effect = effect});
        // Skia can share the pixels of an immutable bitmap with the image instead of copying them.
        pixels.setImmutable();
        picture = pixels.asImage();
    }
    canvas->drawImage(picture, static_cast<float>(place.left), static_cast<float>(place.top));
}

}  // namespace Framework::UI::Experimental
