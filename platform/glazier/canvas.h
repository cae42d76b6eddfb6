#pragma once
// The functions that the painters draw with. The edges of rectangles are aligned to whole pixels, so they are
// sharp at every dpi.

#include "include/core/SkCanvas.h"
#include "include/core/SkPath.h"
#include "platform/drawing/text.h"
#include "platform/drawing/tms2d.h"
#include "platform/glazier/metrics.h"
#include "platform/glazier/theme.h"

#include <string_view>

namespace Glazier::Paint {

using Framework::Theme::ARGB;

// Corners: top left, top right, bottom right, bottom left.
struct Radii {
    float corners[4] = {0, 0, 0, 0};
    Radii() = default;
    Radii(int all) : Radii(all, all, all, all) {}
    Radii(int topLeft, int topRight, int bottomRight, int bottomLeft)
        : corners{static_cast<float>(topLeft), static_cast<float>(topRight), static_cast<float>(bottomRight),
                  static_cast<float>(bottomLeft)} {}
};

void Fill(SkCanvas& canvas, const CRect& rect, ARGB color, const Radii& radii = {});
// Fills with a vertical gradient.
void FillShaded(SkCanvas& canvas, const CRect& rect, ARGB top, ARGB bottom, const Radii& radii);
// Draws a border inside the rectangle; `widths` has one width for each side.
void Border(SkCanvas& canvas, const CRect& rect, const CRect& widths, ARGB color, const Radii& radii = {});
inline void Border(SkCanvas& canvas, const CRect& rect, int width, ARGB color, const Radii& radii = {}) {
    Border(canvas, rect, CRect(width, width, width, width), color, radii);
}
void Stroke(SkCanvas& canvas, const SkPath& path, float width, ARGB color);

CRect Centered(const CRect& rect, int width, int height);

// Draws one line of text, centered vertically. If it is too long, it ends in an ellipsis. `alignment`: 4
// left, 8 right, 48 centered. `angle`: 90 or 270 if the font is turned; the text then runs along the height
// of `rect`. `underlined`: index of a letter, -1: none; ignored if the font is turned.
void Text(SkCanvas& canvas, const CRect& rect, std::wstring_view text, HFONT font, ARGB color, int alignment,
          int angle = 0, int underlined = -1);
int AngleOf(int font);                    // degrees by which this font is turned
int ReadingSide(std::wstring_view text);  // the side where the text begins: 4 left, 8 right

// Returns the rectangle of the mark of a check box or radio button. `rect` includes the text.
CRect MarkRect(const CRect& rect, const IMetrics& metrics);
inline constexpr int markTextOffset = 20;  // from the left edge of the mark to the text, in pixels at 96 dpi
// Draws the focus ring on the mark of a check box or radio button.
void MarkFocus(SkCanvas& canvas, const CRect& mark, bool isRound, bool isChosen, const IMetrics& metrics);

// Returns `color`. If that has too little contrast to what is painted in the middle of `rect`, returns the
// scheme's text color or field color instead, whichever has more contrast.
ARGB Legible(SkCanvas& canvas, const CRect& rect, ARGB color);
double Contrast(ARGB a, ARGB b);

}  // namespace Glazier::Paint
