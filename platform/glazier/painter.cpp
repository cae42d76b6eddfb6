// Shapes, bars, frames and texts.

#include "platform/glazier/painter.h"

#include "platform/glazier/canvas.h"

namespace Glazier {

// Returns the painter for the present dpi of the primary monitor. Painters for former dpi stay valid.
WGlazier& WGlazier::GetInstance() {
    // The map is never deleted, and std::map does not move its elements when it grows, so a
    // returned reference lasts until the process ends. The key is the address of the metrics, not
    // their content.
    static auto* const painters = new std::map<const IMetrics*, WGlazier>;
    const IMetrics& metrics = MetricsPrimaryDisplay();
    return painters->try_emplace(&metrics, metrics).first->second;
}

// Shapes

void WGlazier::FillSolidRect(const DC& dc, const CRect& rect, ARGB color) {
    if (SkCanvas* canvas = dc.getSkCanvas()) Paint::Fill(*canvas, rect, color);
}

void WGlazier::FrameRectangle(const DC& dc, const CRect& rect, int width, ARGB color) {
    if (SkCanvas* canvas = dc.getSkCanvas()) Paint::Border(*canvas, rect, width, color);
}

// `borderWidths` and `radii` are not rectangles but sets of four numbers. In `radii`, left, top,
// right and bottom stand for the top left, top right, bottom right and bottom left corner, the
// order that Paint::Radii takes.
void WGlazier::DrawRectangleEx(const DC& dc, const CRect& rect, const CRect& borderWidths, ARGB border,
                               ARGB fill, ARGB secondFill, const CRect& radii) {
    SkCanvas* canvas = dc.getSkCanvas();
    if (!canvas) return;
    const Paint::Radii corners(radii.left, radii.top, radii.right, radii.bottom);
    // IsRectNull is true only if all four widths are 0, so a border on a single side counts too.
    const bool isBordered = border.alpha && !borderWidths.IsRectNull();
    // Fills the whole rectangle with the border's color first, so that the background does not show through
    // at the corners.
    if (isBordered && fill == secondFill && fill.alpha == 255 && border.alpha == 255) {
        CRect inner = rect;
        inner.DeflateRect(borderWidths.left, borderWidths.top, borderWidths.right, borderWidths.bottom);
        Paint::Fill(*canvas, rect, border, corners);
        // The inner corner is rounder by the width of the border, so that both curves run
        // parallel: radius 4 and width 1 give 3. A square corner stays at 0 instead of becoming
        // negative.
        const auto inset = [](int radius, int width) { return std::max(radius - width, 0); };
        return Paint::Fill(
            *canvas, inner, fill,
            {inset(radii.left, borderWidths.left), inset(radii.top, borderWidths.top),
             inset(radii.right, borderWidths.right), inset(radii.bottom, borderWidths.bottom)});
    }
    // Shaded or translucent fills and missing borders come here. The border is painted after the
    // fill, since the fill covers the whole rectangle.
    Paint::FillShaded(*canvas, rect, fill, secondFill, corners);
    Paint::Border(*canvas, rect, borderWidths, border, corners);
}

// The parameters name the bottom left corner before the bottom right one, but Paint::Radii goes
// clockwise, hence the swap in the call.
void WGlazier::DrawRoundedRectangle(const DC& dc, const CRect& rect, int topLeft, int topRight,
                                    int bottomLeft, int bottomRight, ARGB color) {
    if (SkCanvas* canvas = dc.getSkCanvas())
        Paint::Fill(*canvas, rect, color, {topLeft, topRight, bottomRight, bottomLeft});
}

void WGlazier::DrawEllipse(const DC& dc, const CRect& rect, int lineWidth, ARGB fill, ARGB line) {
    SkCanvas* canvas = dc.getSkCanvas();
    if (!canvas || rect.IsRectEmpty()) return;
    SkPaint paint;
    paint.setAntiAlias(true);
    SkRect oval = SkiaUtility::CRectToSkRect(rect);
    const bool isLined = line.alpha && lineWidth > 0;
    const float width = static_cast<float>(lineWidth);
    // Fills the whole ellipse with the line's color first, so that neither the background nor the fill shows
    // through at the edge.
    if (isLined && fill.alpha == 255 && line.alpha == 255) {
        paint.setColor(line.ToSkColor());
        canvas->drawOval(oval, paint);
        // Insets by the full width, because the line is what remains visible of the larger ellipse
        // below.
        oval.inset(width, width);
        paint.setColor(fill.ToSkColor());
        canvas->drawOval(oval, paint);
        return;
    }
    if (fill.alpha) {
        paint.setColor(fill.ToSkColor());
        canvas->drawOval(oval, paint);
    }
    if (!isLined) return;
    // Skia centers a stroke on its path. Half the width inwards keeps the outer edge inside the
    // rectangle: with width 2, the path lies 1 pixel inside and the stroke reaches from 0 to 2.
    oval.inset(width / 2, width / 2);
    paint.setColor(line.ToSkColor());
    paint.setStyle(SkPaint::kStroke_Style);
    paint.setStrokeWidth(width);
    canvas->drawOval(oval, paint);
}

// `side` must be exactly one bit of Edges. A combination such as Bottom | Top matches no case and
// draws nothing, which is why DrawToolbarBackground calls this once for each edge.
void WGlazier::DrawLine(const DC& dc, const CRect& rect, int width, ARGB color, unsigned side) {
    CRect line = rect;
    switch (side) {
        case Bottom:
            line.top = line.bottom - width;
            break;
        case Top:
            line.bottom = line.top + width;
            break;
        case Left:
            line.right = line.left + width;
            break;
        case Right:
            line.left = line.right - width;
            break;
        default:
            return;
    }
    FillSolidRect(dc, line, color);
}

void WGlazier::DrawSeparator(const DC& dc, const CRect& rect, bool vertical, ARGB color) {
    const int width = metrics.ScaleH(1);
    FillSolidRect(
        dc,
        vertical ? Paint::Centered(rect, width, rect.Height()) : Paint::Centered(rect, rect.Width(), width),
        color);
}

// The shadow lies outside `rect`, so the caller has to leave room for it at the right and below.
// The two strips do not overlap, which would darken a translucent color at the corner. With depth
// 3, the rectangle 0, 0, 100, 50 gets the strips 3, 50, 103, 53 and 100, 3, 103, 50.
void WGlazier::DrawRectDropShadow(const DC& dc, const CRect& rect, int size, ARGB color) {
    const int depth = metrics.ScaleH(size);
    FillSolidRect(dc, {rect.left + depth, rect.bottom, rect.right + depth, rect.bottom + depth}, color);
    FillSolidRect(dc, {rect.right, rect.top + depth, rect.right + depth, rect.bottom}, color);
}

// Bars and frames

void WGlazier::DrawToolbarBackground(const DC& dc, const CRect& rect, unsigned edges) {
    FillSolidRect(dc, rect, SchemeColorAt(Color_Base));
    for (const unsigned side : {Bottom, Top, Left, Right})
        if (edges & side) DrawLine(dc, rect, metrics.ScaleH(1), SchemeColorAt(Color_LightBorder), side);
}

void WGlazier::DrawToolbarGripper(const DC& dc, const CRect& rect) {
    SkCanvas* canvas = dc.getSkCanvas();
    if (!canvas || rect.IsRectEmpty()) return;
    const bool isUpright = rect.Height() >= rect.Width();
    const int dot = metrics.ScaleH(2), step = 2 * dot, length = isUpright ? rect.Height() : rect.Width();
    // `count` dots take count * step - dot pixels, and about one step stays free at each end. With
    // dot 2, step 4 and length 22 this gives (22 - 8 + 2) / 4 = 4 dots, which take 14 pixels and
    // leave 4 at each end. A very short bar still gets one dot.
    const int count = std::max((length - 2 * step + dot) / step, 1);
    const CRect strip = isUpright ? Paint::Centered(rect, dot, count * step - dot)
                                  : Paint::Centered(rect, count * step - dot, dot);
    for (int i = 0; i < count; ++i) {
        const CPoint at(strip.left + (isUpright ? 0 : i * step), strip.top + (isUpright ? i * step : 0));
        Paint::Fill(*canvas, CRect(at, CSize(dot, dot)), SchemeColorAt(Color_StripBorder));
    }
}

void WGlazier::DrawMenuBorder(const DC& dc, const CRect& rect) {
    FillSolidRect(dc, rect, SchemeColorAt(Color_Base));
    FrameRectangle(dc, rect, metrics.ScaleH(1), SchemeColorAt(Color_FieldBorder));
}

void WGlazier::DrawResizeGripper(const DC& dc, const CRect& rect) {
    SkCanvas* canvas = dc.getSkCanvas();
    if (!canvas) return;
    // Six dots that form a triangle in the corner; dots outside the rectangle are left out.
    const int dot = metrics.ScaleH(2), step = dot + metrics.ScaleH(1);
    for (int row = 0; row < 3; ++row)
        for (int column = 0; column <= row; ++column) {
            // Row 0 is the top one and has a single dot at the right; row 2 has three. With dot 2
            // and step 3, the dots of the bottom row begin 2, 5 and 8 pixels from the right edge.
            const CPoint at(rect.right - dot - column * step, rect.bottom - dot - (2 - row) * step);
            if (at.x >= rect.left && at.y >= rect.top)
                Paint::Fill(*canvas, CRect(at, CSize(dot, dot)), SchemeColorAt(Color_FieldBorder));
        }
}

void WGlazier::DrawGroupBox(const DC& dc, const CRect& rect, const StyleRecord& style, ARGB background,
                            const TmsStringT<wchar_t>& caption, bool disabled) {
    const int width = metrics.ScaleH(1), radius = metrics.ScaleH(style.radius);
    if (caption.IsEmpty())
        return DrawRectangleEx(dc, rect, {width, width, width, width}, style.border, background, background,
                               {radius, radius, radius, radius});

    const int line = metrics.TextHeight(Font_Default),
              padding = metrics.ScaleH(LogicalDimensions::GroupBoxPadding);
    CRect frame = rect;
    // Lowers the frame by half a line of text, so that its top edge runs through the middle of the
    // caption.
    frame.top += line / 2;
    DrawRectangleEx(dc, frame, {width, width, width, width}, style.border, background, background,
                    {radius, radius, radius, radius});
    CRect title(rect.left + padding, rect.top, rect.right - padding, rect.top + line);
    const int gap = metrics.ScaleH(4);
    title.right =
        std::min<int>(title.right, title.left + metrics.TextExtent(caption, Font_Default).cx + 2 * gap);
    // Erases the piece of the border behind the caption, so it must come after the frame and
    // before the text. It needs a visible background color: with alpha 0 the border would cross
    // the letters. The title is one gap wider than the text on both sides, which the deflation
    // below takes off again.
    FillSolidRect(dc, {title.left, frame.top, title.right, frame.top + width}, background);
    title.DeflateRect(gap, 0);
    DrawUIText(dc, caption, title, Font_Default, SchemeColorAt(disabled ? Color_DisabledText : Color_Text), 4,
               3);
}

// Texts

void WGlazier::DrawDockerCaptionText(const DC& dc, const CRect& rect, const TmsStringT<wchar_t>& text,
                                     ARGB color, int tabSide) {
    // The caption is turned if the tabs are at the top or bottom, the reverse of
    // DrawDockerTabText, where tabs at the left or right are turned.
    const Font font = tabSide == TabSide_Top      ? Font_Downwards
                      : tabSide == TabSide_Bottom ? Font_Upwards
                                                  : Font_Default;
    DrawUIText(dc, text, rect, font, color, 4, 3, true);
}

void WGlazier::DrawDockerTabText(const DC& dc, const CRect& rect, const TmsStringT<wchar_t>& text, ARGB color,
                                 int tabSide) {
    const Font font = tabSide == TabSide_Left    ? Font_Downwards
                      : tabSide == TabSide_Right ? Font_Upwards
                                                 : Font_Default;
    // Shortens in the middle: names that begin alike often differ at the end.
    const int room = font == Font_Default ? rect.Width() : rect.Height();
    // For a turned font the text runs along the height, so `room` is the height there. Measuring
    // with the same font that draws the text keeps DrawUIText from having to shorten it a second
    // time at its end.
    const std::wstring shown = TmsDrawing::ShortenText(metrics.FontHandle(font), text.AsView(), room,
                                                       TmsDrawing::Ellipsis::InMiddle);
    DrawUIText(dc, shown, rect, font, color, 4, 3);
}

void WGlazier::DrawUIText(const DC& dc, const TmsStringT<wchar_t>& text, const CRect& rect, Font font,
                          ARGB color, int alignment, int, bool legible) {
    SkCanvas* canvas = dc.getSkCanvas();
    if (!canvas || text.IsEmpty() || rect.IsRectEmpty()) return;
    if (legible) color = Paint::Legible(*canvas, rect, color);
    // Replaces 4 by a definite side that depends on the text itself. DrawLinkText asks the same
    // function, so that its underline lies below the text.
    if (alignment == 4) alignment = Paint::ReadingSide(text.AsView());
    Paint::Text(*canvas, rect, text.AsView(), metrics.FontHandle(font), color, alignment,
                Paint::AngleOf(font));
}

void WGlazier::DrawLinkText(const DC& dc, const CRect& rect, const TmsStringT<wchar_t>& caption, bool hot,
                            bool pressed, bool disabled, bool centered, bool, bool) {
    const ARGB color = SchemeColorAt(disabled ? Color_DisabledText : pressed ? Color_Text : Color_Link);
    DrawUIText(dc, caption, rect, Font_Default, color, centered ? 48 : 4, 3);
    if (!hot || disabled) return;
    // A caption wider than the rectangle is shortened when drawn, so the underline must not be
    // longer than the rectangle.
    const int length = std::min<int>(metrics.TextExtent(caption, Font_Default).cx, rect.Width());
    const CRect line = Paint::Centered(rect, rect.Width(), metrics.TextHeight(Font_Default));
    const int spare = rect.Width() - length;
    // With a width of 100 and a text of 60, 40 pixels are spare: the line begins at 20 if
    // centered, at 40 if the text is read from the right, and otherwise at 0.
    const int left = rect.left + (centered                                    ? spare / 2
                                  : Paint::ReadingSide(caption.AsView()) == 8 ? spare
                                                                              : 0);
    // The bottom of the text line minus the descent is the baseline. Unscaled, the underline
    // covers the second pixel row below it and leaves one row free.
    const int bottom = line.bottom - metrics.TextDescent(Font_Default) + metrics.ScaleV(2);
    FillSolidRect(dc, {left, bottom - metrics.ScaleV(1), left + length, bottom}, color);
}

}  // namespace Glazier
