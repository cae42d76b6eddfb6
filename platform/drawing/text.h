#pragma once
// Measuring and painting text, both with the same shaper and the same fonts. The width of a line is the sum
// of the widths of its words and blanks.

#include <string>
#include <string_view>

#include "include/core/SkCanvas.h"
#include "include/core/SkColor.h"
#include "platform/drawing/gdi.h"

// An additional flag for DrawText with DT_WORDBREAK: also breaks words that are longer than a line, unless
// only a few letters fit on it.
inline constexpr UINT DT_BREAKWORDS = 0x01000000;
// An additional flag for DrawText: right-aligns lines that are read from the right, unless DT_CENTER is set.
inline constexpr UINT DT_READINGSIDE = 0x02000000;

namespace TmsDrawing {

struct FontMetrics {
    int ascent = 0;   // above the baseline
    int descent = 0;  // below the baseline
    int GetHeight() const { return ascent + descent; }
    int averageWidth = 0;
};
// An invalid `font` stands for the default font.
const FontMetrics& GetFontMetrics(HFONT font);
int MeasureText(HFONT font, std::wstring_view text);
// Returns how many characters fit. `widths`, if not null, receives the width of the text up to the end of
// each of these characters.
size_t FitText(HFONT font, std::wstring_view text, int available, int* widths = nullptr);

// The side from which a line is read. Some of its words may be read from the other side. Automatic: the
// script of the line's first letter decides. If a paragraph is wrapped, the first letter of the paragraph
// decides for all its lines.
enum class Reading { Automatic, FromLeft, FromRight };
Reading FindReading(std::wstring_view text);  // Automatic: the text has no letter

// Draws a text in one line. If the font has an angle, the line has it, too.
void DrawTextRun(SkCanvas* canvas, HFONT font, std::wstring_view text, SkScalar x, SkScalar baseline,
                 SkColor color, Reading reading = Reading::Automatic);
// Draws the line below a letter of a text. `x` and `baseline` are the position of the whole text.
void UnderlineLetter(SkCanvas* canvas, HFONT font, std::wstring_view text, size_t letter, int x, int baseline,
                     SkColor color, Reading reading = Reading::Automatic);

// Where ShortenText puts the ellipsis. `BeforeName` keeps the last part of a path, if that fits.
enum class Ellipsis { AtEnd, InMiddle, BeforeName };
std::wstring ShortenText(HFONT font, std::wstring_view text, int width, Ellipsis place = Ellipsis::AtEnd);

// Sets the font that is used for "MS Shell Dlg" and in place of fonts that are not installed. Has no effect
// if `family` is not installed.
void SetDefaultFontFamily(const char* family);

}  // namespace TmsDrawing
