#pragma once
// What the painters draw with. Edges lie on whole pixels, so they stay sharp at every density.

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
// From the top to the bottom.
void FillShaded(SkCanvas& canvas, const CRect& rect, ARGB top, ARGB bottom, const Radii& radii);
// Inside the rectangle; `widths` has one for each side.
void Border(SkCanvas& canvas, const CRect& rect, const CRect& widths, ARGB color, const Radii& radii = {});
inline void Border(SkCanvas& canvas, const CRect& rect, int width, ARGB color, const Radii& radii = {}) {
    Border(canvas, rect, CRect(width, width, width, width), color, radii);
}
void Stroke(SkCanvas& canvas, const SkPath& path, float width, ARGB color);

CRect Centered(const CRect& rect, int width, int height);

// One line, centred vertically; the end that does not fit gives way to an ellipsis. Alignment as in WGlazier.
// A turned font: the rectangle as it stands on the screen; it underlines no letter.
void Text(SkCanvas& canvas, const CRect& rect, std::wstring_view text, HFONT font, ARGB color, int alignment,
          int angle = 0, int underlined = -1);
int AngleOf(int font);                    // of a font number
int ReadingSide(std::wstring_view text);  // the alignment of the side where it begins

// A check box or radio button and the text behind it: where the mark stands, how far behind it the text
// begins, and the ring of the keyboard focus on the mark.
CRect MarkRect(const CRect& rect, const IMetrics& metrics);
inline constexpr int markTextOffset = 20;  // unscaled
void MarkFocus(SkCanvas& canvas, const CRect& mark, bool isRound, bool isChosen, const IMetrics& metrics);

// `color`, or text colour or field colour when that would be hard to read on what lies in the middle of
// `rect`.
ARGB Legible(SkCanvas& canvas, const CRect& rect, ARGB color);
double Contrast(ARGB a, ARGB b);

}  // namespace Glazier::Paint
