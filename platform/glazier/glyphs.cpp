// The small signs on buttons, drawn from lines so that they are sharp at every dpi.

#include "include/core/SkBitmap.h"
#include "platform/drawing/pixels.h"
#include "platform/glazier/canvas.h"
#include "platform/glazier/painter.h"

#include <map>
#include <vector>

namespace Glazier {
namespace {

// Draws a sign, such as an arrow, into a square. The coordinates (0, 0) mean the top left corner of this
// square, and (1, 1) its bottom right corner. Bars and frames are aligned to whole pixels.
class Sign {
    using ARGB = Framework::Theme::ARGB;

public:
    Sign(SkCanvas& canvas, const CRect& area, ARGB color) : canvas(canvas), color(color) {
        size = std::min(area.Width(), area.Height());
        const CRect square = Paint::Centered(area, size, size);
        left = static_cast<float>(square.left);
        top = static_cast<float>(square.top);
        weight = std::max(1, static_cast<int>(size / 10.f + 0.5f));
        stroke = std::max(1.35f, static_cast<float>(size) * 0.14f);
    }

    void Line(std::initializer_list<SkPoint> points) {
        SkPath path;
        for (const SkPoint& point : points) {
            const float x = left + point.x() * static_cast<float>(size),
                        y = top + point.y() * static_cast<float>(size);
            if (path.isEmpty())
                path.moveTo(x, y);
            else
                path.lineTo(x, y);
        }
        Paint::Stroke(canvas, path, stroke, color);
    }
    // Draws an arrowhead that points right, turned clockwise by quarters.
    void Chevron(int quarters, float shift = 0) {
        canvas.save();
        canvas.rotate(90.f * static_cast<float>(quarters), left + static_cast<float>(size) / 2,
                      top + static_cast<float>(size) / 2);
        Line({{0.32f + shift, 0.12f}, {0.70f + shift, 0.5f}, {0.32f + shift, 0.88f}});
        canvas.restore();
    }
    void Bar(float x1, float y, float x2) {
        const int at = Snap(y) - weight / 2;
        Box(Snap(x1), at, Snap(x2), at + weight);
    }
    void Frame(float x1, float y1, float x2, float y2) {
        const CRect rect(static_cast<int>(left) + Snap(x1), static_cast<int>(top) + Snap(y1),
                         static_cast<int>(left) + Snap(x2), static_cast<int>(top) + Snap(y2));
        Paint::Border(canvas, rect, weight, color, weight);
    }
    // Draws the top and the right side of a frame that is partly behind another one.
    void FrameBehind(float x1, float y1, float x2, float y2) {
        Box(Snap(x1), Snap(y1), Snap(x2), Snap(y1) + weight);
        Box(Snap(x2) - weight, Snap(y1) + weight, Snap(x2), Snap(y2));
    }
    void Plus() {
        const int length = size - 2 * Snap(0.08f), start = Snap(0.08f), middle = (size - weight) / 2;
        Box(start, middle, start + length, middle + weight);
        Box(middle, start, middle + weight, middle);
        Box(middle, middle + weight, middle + weight, start + length);
    }
    void Question() {
        SkPath path;
        const float s = static_cast<float>(size);
        path.moveTo(left + 0.27f * s, top + 0.30f * s);
        path.cubicTo(left + 0.30f * s, top - 0.02f * s, left + 0.78f * s, top + 0.00f * s, left + 0.74f * s,
                     top + 0.32f * s);
        path.cubicTo(left + 0.72f * s, top + 0.47f * s, left + 0.50f * s, top + 0.47f * s, left + 0.50f * s,
                     top + 0.68f * s);
        Paint::Stroke(canvas, path, stroke, color);
        const int dot = std::max(weight + weight / 2, 1);
        const CRect place(static_cast<int>(left) + (size - dot) / 2, static_cast<int>(top) + Snap(0.86f), 0,
                          0);
        Paint::Fill(canvas, CRect(place.TopLeft(), CSize(dot, dot)), color, dot / 2);
    }

private:
    int Snap(float part) const { return static_cast<int>(part * static_cast<float>(size) + 0.5f); }
    void Box(int x1, int y1, int x2, int y2) {
        const int x = static_cast<int>(left), y = static_cast<int>(top);
        Paint::Fill(canvas, CRect(x + x1, y + y1, x + x2, y + y2), color);
    }

    SkCanvas& canvas;
    ARGB color;
    int size;
    int weight;    // thickness of horizontal and vertical lines
    float stroke;  // thickness of diagonal and curved lines
    float left, top;
};

void DrawSign(SkCanvas& canvas, const CRect& rect, int purpose, Framework::Theme::ARGB color) {
    Sign sign(canvas, rect, color);
    constexpr int right = 0, down = 1, left = 2, up = 3;
    switch (purpose) {
        case Glyph_Close:
            sign.Line({{0.14f, 0.14f}, {0.86f, 0.86f}});
            return sign.Line({{0.86f, 0.14f}, {0.14f, 0.86f}});
        case Glyph_Left:
        case Glyph_Back:
            return sign.Chevron(left);
        case Glyph_Right:
        case Glyph_Forward:
            return sign.Chevron(right);
        case Glyph_Up:
        case Glyph_BackUpright:
            return sign.Chevron(up);
        case Glyph_Down:
        case Glyph_ForwardUpright:
            return sign.Chevron(down);
        case Glyph_List:
            for (const float y : {0.2f, 0.5f, 0.8f}) sign.Bar(0.08f, y, 0.92f);
            return;
        case Glyph_Add:
            return sign.Plus();
        case Glyph_Minimize:
            return sign.Bar(0.08f, 0.55f, 0.92f);
        case Glyph_Maximize:
            return sign.Frame(0.08f, 0.08f, 0.92f, 0.92f);
        case Glyph_Restore:
            sign.Frame(0.08f, 0.28f, 0.72f, 0.92f);
            return sign.FrameBehind(0.28f, 0.08f, 0.92f, 0.72f);
        case Glyph_Help:
            return sign.Question();
        case Glyph_Check:
            return sign.Line({{0.14f, 0.54f}, {0.40f, 0.80f}, {0.88f, 0.22f}});
        default:
            return;
    }
}

constexpr int signMargin = 1;  // in pixels: the lines of small signs may extend beyond their square

// How much of each pixel a sign covers, row by row.
const std::vector<uint8_t>& SignCoverage(int purpose, int size) {
    static auto& cache = *new std::map<std::pair<int, int>, std::vector<uint8_t>>;
    std::vector<uint8_t>& coverage = cache[{purpose, size}];
    if (!coverage.empty()) return coverage;
    SkBitmap drawn;
    drawn.allocN32Pixels(size + 2 * signMargin, size + 2 * signMargin);
    drawn.eraseColor(SK_ColorTRANSPARENT);
    SkCanvas canvas(drawn);
    DrawSign(canvas, CRect(CPoint(signMargin, signMargin), CSize(size, size)), purpose,
             Framework::Theme::ARGB(0xFFFFFFFF));
    for (int y = 0; y < drawn.height(); ++y)
        for (int x = 0; x < drawn.width(); ++x)
            coverage.push_back(static_cast<uint8_t>(SkGetPackedA32(*drawn.getAddr32(x, y))));
    return coverage;
}

// Draws a sign, for instance an arrow, from a cached mask, because drawing its lines each time would take
// longer than drawing a word of text. Returns false if the mask cannot be used, for instance with a
// translucent color.
bool DrawCachedSign(SkCanvas& canvas, const CRect& rect, int purpose, Framework::Theme::ARGB color) {
    const int size = std::min(rect.Width(), rect.Height());
    constexpr int largest = 64;
    if (color.alpha != 255 || size > largest) return false;
    CRect place = Paint::Centered(rect, size, size);
    place.InflateRect(signMargin, signMargin);
    const auto pixels =
        TmsDrawing::FindPixels(canvas, SkIRect::MakeLTRB(place.left, place.top, place.right, place.bottom));
    if (!pixels) return false;
    const SkPMColor solid = SkPreMultiplyColor(color.ToSkColor());
    const uint8_t* covered = SignCoverage(purpose, size).data();
    for (int y = 0; y < pixels->height(); ++y)
        for (int x = 0; x < pixels->width(); ++x, ++covered)
            if (*covered) TmsDrawing::Cover(*pixels->writable_addr32(x, y), solid, *covered);
    return true;
}

}  // namespace

void WGlazier::DrawGlyph(const DC& dc, const CRect& rect, int purpose, ARGB color) {
    SkCanvas* canvas = dc.getSkCanvas();
    if (!canvas || rect.IsRectEmpty() || DrawCachedSign(*canvas, rect, purpose, color)) return;
    DrawSign(*canvas, rect, purpose, color);
}

}  // namespace Glazier
