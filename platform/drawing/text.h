#pragma once
// One shaper and one font choice for measuring and painting. A line is as wide as its words and the blanks
// between them.

#include <string>
#include <string_view>

#include "include/core/SkCanvas.h"
#include "include/core/SkColor.h"
#include "platform/drawing/gdi.h"

// A flag of `DrawText`, ours: a word that is longer than the line breaks too.
inline constexpr UINT DT_BREAKWORDS = 0x01000000;
// Another one: a paragraph without DT_CENTER and DT_RIGHT begins on the side from which it is read.
inline constexpr UINT DT_READINGSIDE = 0x02000000;

namespace TmsDrawing {

struct FontMetrics {
    int ascent = 0;   // above the baseline
    int descent = 0;  // below it
    int GetHeight() const { return ascent + descent; }
    int averageWidth = 0;
};
// A dead handle gives the default font.
const FontMetrics& GetFontMetrics(HFONT font);
int MeasureText(HFONT font, std::wstring_view text);
// How many characters fit; `widths`, which may be null, gets how wide the text is up to each of them.
size_t FitText(HFONT font, std::wstring_view text, int available, int* widths = nullptr);

// On which side a line begins, and so the order of its words where it mixes directions. Its first letter says
// it; further lines of a paragraph are told.
enum class Reading { AsItBegins, FromLeft, FromRight };
Reading FindReading(std::wstring_view text);  // AsItBegins: it has no letter

// A turned font draws along its direction.
void DrawTextRun(SkCanvas* canvas, HFONT font, std::wstring_view text, SkScalar x, SkScalar baseline,
                 SkColor color, Reading reading = Reading::AsItBegins);
// The line below one letter of a text that was drawn there.
void UnderlineLetter(SkCanvas* canvas, HFONT font, std::wstring_view text, size_t letter, int x, int baseline,
                     SkColor color, Reading reading = Reading::AsItBegins);

// What does not fit gives way to an ellipsis; `BeforeName` keeps the last part of a path.
enum class Ellipsis { AtEnd, InMiddle, BeforeName };
std::wstring ShortenText(HFONT font, std::wstring_view text, int width, Ellipsis place = Ellipsis::AtEnd);

// What stands in for faces that are not here, and for "MS Shell Dlg" and the like.
void SetDefaultFontFamily(const char* family);

}  // namespace TmsDrawing
