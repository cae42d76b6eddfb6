/*
 * Paints fills, gradients, borders, strokes and single lines of text on a Skia canvas. Fill is at
 * the centre: it tries to write opaque pixels straight into memory and falls back on Skia where
 * that way returns false, and Border reduces its simple cases to Fill. The corners of direct fills
 * come from a table of coverage that is computed once for each radius and then kept. Legible works
 * the other way round: it reads back a painted pixel, so it has to be called after the ground
 * under a text is painted.
 */
#include "platform/glazier/canvas.h"

#include "include/core/SkBitmap.h"
#include "include/core/SkRRect.h"
#include "include/effects/SkGradientShader.h"
#include "platform/drawing/pixels.h"
#include "platform/glazier/metrics.h"

#include <cmath>
#include <map>
#include <vector>

namespace Glazier::Paint {
namespace {

// The corners shrink with the inset, so that an inner edge stays parallel to the outer one: radius
// 3 with an inset of 2 leaves 1, and an inset of 3 or more leaves a square corner. Unequal insets
// give elliptical corners. The array follows Skia's order, clockwise from the top left.
SkRRect Rounded(const CRect& rect, const Radii& radii, const CRect& inset = {}) {
    CRect inner = rect;
    inner.DeflateRect(inset.left, inset.top, inset.right, inset.bottom);
    const auto corner = [](float radius, int x, int y) {
        return SkVector{std::max(radius - static_cast<float>(x), 0.f),
                        std::max(radius - static_cast<float>(y), 0.f)};
    };
    const SkVector corners[4] = {corner(radii.corners[0], inset.left, inset.top),
                                 corner(radii.corners[1], inset.right, inset.top),
                                 corner(radii.corners[2], inset.right, inset.bottom),
                                 corner(radii.corners[3], inset.left, inset.bottom)};
    SkRRect result;
    result.setRectRadii(SkiaUtility::CRectToSkRect(inner), corners);
    return result;
}

SkPaint Solid(ARGB color) {
    SkPaint paint;
    paint.setColor(color.ToSkColor());
    paint.setAntiAlias(true);
    return paint;
}

// How much of each pixel in the top left corner of a rounded rectangle is covered, row by row.
const std::vector<uint8_t>& CornerCoverage(int radius) {
    static auto& cache = *new std::map<int, std::vector<uint8_t>>;
    // An empty entry means that this radius was not drawn yet. Entries stay in place when others
    // are added to the map, so the returned reference remains valid.
    std::vector<uint8_t>& coverage = cache[radius];
    if (!coverage.empty()) return coverage;
    SkBitmap drawn;
    // A side of three radii keeps the corners apart, so Skia does not scale them down. White on
    // transparent makes the alpha of a pixel its coverage, from 0 to 255.
    drawn.allocN32Pixels(3 * radius, 3 * radius);
    drawn.eraseColor(SK_ColorTRANSPARENT);
    SkCanvas(drawn).drawRRect(Rounded({0, 0, 3 * radius, 3 * radius}, radius), Solid(ARGB(0xFFFFFFFF)));
    for (int y = 0; y < radius; ++y)
        for (int x = 0; x < radius; ++x)
            coverage.push_back(static_cast<uint8_t>(SkColorGetA(drawn.getColor(x, y))));
    return coverage;
}

void FillRow(SkPMColor* first, int count, SkPMColor color) {
    // Writes each pixel as a wchar_t, because std::wmemset is faster than std::fill.
    static_assert(sizeof(wchar_t) == sizeof(SkPMColor));
    std::wmemset(reinterpret_cast<wchar_t*>(first), static_cast<wchar_t>(color), static_cast<size_t>(count));
}

// Fills a rounded rectangle by writing its pixels, which is faster than drawing a path. Returns false if that
// is not possible, for instance with a translucent color.
bool FillDirectly(SkCanvas& canvas, const CRect& rect, ARGB color, int radius) {
    // A translucent color would have to be blended, and corners that overlap would be scaled by
    // Skia. With radius 3, a height of 6 is still filled here, a height of 5 is not.
    if (color.alpha != 255 || 2 * radius > std::min(rect.Width(), rect.Height())) return false;
    const auto pixels =
        TmsDrawing::FindPixels(canvas, SkIRect::MakeLTRB(rect.left, rect.top, rect.right, rect.bottom));
    if (!pixels) return false;
    const SkPMColor solid = SkPreMultiplyColor(color.ToSkColor());
    const std::vector<uint8_t>& coverage = CornerCoverage(radius);
    for (int y = 0; y < pixels->height(); ++y) {
        SkPMColor *const left = pixels->writable_addr32(0, y), *const right = left + pixels->width() - 1;
        // Rows count from the nearer edge, so one table serves all four corners. With height 20
        // and radius 3, rows 0 and 19 use table row 0, rows 2 and 17 use row 2, and rows 3 to 16
        // are filled from side to side. This requires `pixels` to span the whole rectangle.
        const int fromEdge = std::min(y, pixels->height() - 1 - y), rounded = fromEdge < radius ? radius : 0;
        for (int x = 0; x < rounded; ++x) {
            const unsigned covered = coverage[static_cast<size_t>(fromEdge * radius + x)];
            TmsDrawing::Cover(left[x], solid, covered);
            TmsDrawing::Cover(right[-x], solid, covered);
        }
        FillRow(left + rounded, pixels->width() - 2 * rounded, solid);
    }
    return true;
}

// Fills a rectangle directly in the pixels. Returns false if that is not possible, for instance with a
// translucent color.
bool FillDirectly(SkCanvas& canvas, const CRect& rect, ARGB color) {
    if (color.alpha != 255) return false;
    // Without corners, every part of the rectangle is filled alike, so a clipped piece is enough
    // here.
    const auto pixels = TmsDrawing::FindVisiblePixels(
        canvas, SkIRect::MakeLTRB(rect.left, rect.top, rect.right, rect.bottom));
    if (!pixels) return false;
    const SkPMColor solid = SkPreMultiplyColor(color.ToSkColor());
    for (int y = 0; y < pixels->height(); ++y) FillRow(pixels->writable_addr32(0, y), pixels->width(), solid);
    return true;
}

// Relative luminance as WCAG defines it: the sRGB channels are made linear before they are
// weighted. Black gives 0, white 1.
double Luminance(ARGB color) {
    const auto linear = [](uint8_t value) {
        const double v = value / 255.0;
        return v <= 0.04045 ? v / 12.92 : std::pow((v + 0.055) / 1.055, 2.4);
    };
    return 0.2126 * linear(color.red) + 0.7152 * linear(color.green) + 0.0722 * linear(color.blue);
}

}  // namespace

void Fill(SkCanvas& canvas, const CRect& rect, ARGB color, const Radii& radii) {
    if (rect.IsRectEmpty() || !color.alpha) return;
    const auto& [first, second, third, fourth] = radii.corners;
    // A direct fill needs four equal corners. If it returns false, it has painted nothing, and
    // Skia draws the same shape below.
    if (first == second && first == third && first == fourth &&
        (first > 0 ? FillDirectly(canvas, rect, color, static_cast<int>(first))
                   : FillDirectly(canvas, rect, color)))
        return;
    const SkRRect shape = Rounded(rect, radii);
    const SkPaint paint = Solid(color);
    if (shape.isRect())
        canvas.drawRect(shape.rect(), paint);
    else
        canvas.drawRRect(shape, paint);
}

void FillShaded(SkCanvas& canvas, const CRect& rect, ARGB top, ARGB bottom, const Radii& radii) {
    if (top == bottom) return Fill(canvas, rect, top, radii);
    if (rect.IsRectEmpty()) return;
    // The shader replaces the color of the paint but is multiplied by its alpha, so the paint must
    // be opaque.
    SkPaint paint = Solid(ARGB(0xFF000000));
    const SkPoint ends[2] = {SkiaUtility::CPointToSkPoint({rect.left, rect.top}),
                             SkiaUtility::CPointToSkPoint({rect.left, rect.bottom})};
    const SkColor colors[2] = {top.ToSkColor(), bottom.ToSkColor()};
    paint.setShader(SkGradientShader::MakeLinear(ends, colors, nullptr, 2, SkTileMode::kClamp));
    canvas.drawRRect(Rounded(rect, radii), paint);
}

void Border(SkCanvas& canvas, const CRect& rect, const CRect& widths, ARGB color, const Radii& radii) {
    if (rect.IsRectEmpty() || !color.alpha || widths.IsRectNull()) return;
    CRect inner = rect;
    inner.DeflateRect(widths.left, widths.top, widths.right, widths.bottom);
    // The sides meet, so the border covers everything: a height of 4 with widths of 2 leaves no
    // inside.
    if (inner.IsRectEmpty()) return Fill(canvas, rect, color, radii);
    if (std::ranges::all_of(radii.corners, [](float radius) { return radius == 0; })) {
        // The strips at the left and right lie between those at the top and bottom. So no pixel is
        // painted twice, which would show with a translucent color.
        Fill(canvas, {rect.left, rect.top, rect.right, inner.top}, color);
        Fill(canvas, {rect.left, inner.bottom, rect.right, rect.bottom}, color);
        Fill(canvas, {rect.left, inner.top, inner.left, inner.bottom}, color);
        return Fill(canvas, {inner.right, inner.top, rect.right, inner.bottom}, color);
    }
    canvas.drawDRRect(Rounded(rect, radii), Rounded(rect, radii, widths), Solid(color));
}

void Stroke(SkCanvas& canvas, const SkPath& path, float width, ARGB color) {
    if (!color.alpha) return;
    SkPaint paint = Solid(color);
    paint.setStyle(SkPaint::kStroke_Style);
    paint.setStrokeWidth(width);
    paint.setStrokeCap(SkPaint::kRound_Cap);
    paint.setStrokeJoin(SkPaint::kRound_Join);
    canvas.drawPath(path, paint);
}

CRect Centered(const CRect& rect, int width, int height) {
    // If the size exceeds `rect`, the result sticks out on both sides: a width of 14 in a
    // rectangle 10 wide begins 2 pixels before it.
    const int left = rect.left + (rect.Width() - width) / 2, top = rect.top + (rect.Height() - height) / 2;
    return {left, top, left + width, top + height};
}

void Text(SkCanvas& canvas, const CRect& rect, std::wstring_view text, HFONT font, ARGB color, int alignment,
          int angle, int underlined) {
    if (rect.IsRectEmpty() || text.empty() || !color.alpha) return;
    // The reading direction of the whole text: shortening may remove the letter that determines it.
    const TmsDrawing::Reading reading = TmsDrawing::FindReading(text);
    // For a turned font, the line runs along the height of `rect`. The font itself is turned and
    // the canvas is not, so `draw` takes the start of the baseline in the coordinates of `rect`.
    const int length = angle ? rect.Height() : rect.Width(), thickness = angle ? rect.Width() : rect.Height();
    const std::wstring line = TmsDrawing::ShortenText(font, text, length);
    const TmsDrawing::FontMetrics& metrics = TmsDrawing::GetFontMetrics(font);
    const int spare = length - TmsDrawing::MeasureText(font, line);
    const int along = alignment == 4 ? 0 : alignment == 8 ? spare : spare / 2;
    const int across = (thickness - metrics.GetHeight()) / 2;
    const auto draw = [&](int x, int y) {
        TmsDrawing::DrawTextRun(&canvas, font, line, static_cast<float>(x), static_cast<float>(y),
                                color.ToSkColor(), reading);
    };
    switch (angle) {
        case 90:
            // This text runs upwards and the tops of its letters point left, so it starts near the
            // bottom. With a height of 100 and a centered text 60 long, `along` is 20 and the text
            // ends 20 below the top.
            return draw(rect.left + across + metrics.ascent, rect.bottom - along);
        case 270:
            return draw(rect.right - across - metrics.ascent, rect.top + along);
        default:
            break;
    }
    const int x = rect.left + along, baseline = rect.top + across + metrics.ascent;
    draw(x, baseline);
    const auto letter = static_cast<size_t>(underlined);
    // Shortening may have put the ellipsis in the place of this letter; then nothing is
    // underlined.
    if (underlined >= 0 && letter < line.size() && line[letter] == text[letter])
        TmsDrawing::UnderlineLetter(&canvas, font, line, letter, x, baseline, color.ToSkColor(), reading);
}

int ReadingSide(std::wstring_view text) {
    return TmsDrawing::FindReading(text) == TmsDrawing::Reading::FromRight ? 8 : 4;
}

CRect MarkRect(const CRect& rect, const IMetrics& metrics) {
    const int size = std::min<int>(metrics.ScaleH(14), rect.Height());
    return {CPoint(rect.left, rect.top + (rect.Height() - size) / 2), CSize(size, size)};
}

// Draws the same ring as on buttons and fields. Ring and checked mark are both blue, so a gap separates them.
void MarkFocus(SkCanvas& canvas, const CRect& mark, bool isRound, bool isChosen, const IMetrics& metrics) {
    const int line = metrics.ScaleH(1), radius = isRound ? mark.Width() / 2 : metrics.ScaleH(3);
    // At 96 dpi the ring is 2 pixels wide and the gap 1. For a round mark 14 wide, the radius goes
    // from 7 to 5 while the width goes to 10, so the gap is a circle too.
    Border(canvas, mark, 2 * line, SchemeColorAt(Color_FocusRing), radius);
    CRect inside = mark;
    inside.DeflateRect(2 * line, 2 * line);
    if (isChosen) Border(canvas, inside, line, SchemeColorAt(Color_Field), std::max(radius - 2 * line, 0));
}

int AngleOf(int font) {
    return font == Font_Upwards || font == Font_VerticalRuler ? 90 : font == Font_Downwards ? 270 : 0;
}

double Contrast(ARGB a, ARGB b) {
    // Adding 0.05 keeps the divisor above 0. The result goes from 1 for equal colors to 21 for
    // black and white, in either order.
    const double first = Luminance(a) + 0.05, second = Luminance(b) + 0.05;
    return first > second ? first / second : second / first;
}

ARGB Legible(SkCanvas& canvas, const CRect& rect, ARGB color) {
    // Outside the clip nothing was painted, so there is no background to compare `color` with.
    SkIRect visible = canvas.getTotalMatrix().mapRect(SkiaUtility::CRectToSkRect(rect)).roundOut();
    if (!visible.intersect(canvas.getDeviceClipBounds())) return color;
    SkBitmap pixel;
    pixel.allocN32Pixels(1, 1);
    // readPixels takes device coordinates and ignores the matrix, which is why the rectangle was
    // mapped first. The tested pixel lies in the middle of the part inside the clip.
    if (!canvas.readPixels(pixel, (visible.left() + visible.right()) / 2,
                           (visible.top() + visible.bottom()) / 2))
        return color;
    const ARGB ground(pixel.getColor(0, 0) | 0xFF000000);
    constexpr double readable = 3.5;
    if (Contrast(color, ground) >= readable) return color;
    const ARGB text = SchemeColorAt(Color_Text), field = SchemeColorAt(Color_Field);
    return Contrast(text, ground) >= Contrast(field, ground) ? text : field;
}

}  // namespace Glazier::Paint
