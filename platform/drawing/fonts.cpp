// Finds the face for a font handle, and measures and draws texts with it.
#include "include/core/SkFontMetrics.h"
#include "platform/drawing/font-face.h"
#include "platform/drawing/objects.h"
#include "platform/drawing/shaped-text.h"
#include "platform/drawing/typefaces.h"
#include "platform/kernel/text.h"

namespace TmsDrawing {

// Returns the face for a font. Faces are never deleted, since painters create the same few fonts again and
// again.
std::shared_ptr<FontFace> MakeFace(const LOGFONTW& record) {
    Typefaces& typefaces = Typefaces::Get();
    // Also protects `known` until the new face is stored, so threads that ask for the same font
    // get the same face.
    const std::lock_guard lock(typefaces.mutex);

    // A name that fills the whole array has no closing zero, so the length is limited.
    const std::wstring name(record.lfFaceName, wcsnlen(record.lfFaceName, LF_FACESIZE));
    const std::string family = name.empty() || name.starts_with(L"MS Shell Dlg")
                                   ? typefaces.GetDefaultFamily()
                                   : TmsKernel::ToUtf8(name);
    // Replaced before the lookup, so that weights 0 and 400 share one face.
    const int weight = record.lfWeight ? record.lfWeight : 400;
    static auto* const known =
        new std::map<std::tuple<std::string, int, int, bool, bool, bool>, std::shared_ptr<FontFace>>;
    // The angle is not part of the key: fonts that differ only in it share a face, and DrawTextRun
    // passes the angle on. A new entry is null until the end of the function fills it.
    std::shared_ptr<FontFace>& face =
        (*known)[{family, record.lfHeight, weight, record.lfItalic, record.lfUnderline, record.lfStrikeOut}];
    if (face) return face;

    SkFont font(typefaces.Find(
        family, SkFontStyle(weight, SkFontStyle::kNormal_Width,
                            record.lfItalic ? SkFontStyle::kOblique_Slant : SkFontStyle::kUpright_Slant)));
    font.setEdging(SkFont::Edging::kAntiAlias);
    font.setHinting(SkFontHinting::kNormal);
    font.setSubpixel(false);
    if (record.lfHeight > 0) {  // a positive lfHeight is the line height, not the font size
        SkFontMetrics metrics;
        // Measures the line at size 100 and scales it: if it is 116 high there, a requested height
        // of 29 gives size 25. A font without usable metrics gets the height as its size.
        font.setSize(100);
        font.getMetrics(&metrics);
        const SkScalar line = metrics.fDescent - metrics.fAscent;
        font.setSize(static_cast<SkScalar>(record.lfHeight) * (line > 0 ? 100 / line : 1));
    } else {
        font.setSize(record.lfHeight < 0 ? static_cast<SkScalar>(-record.lfHeight) : 12);
    }
    return face = std::make_shared<FontFace>(std::move(font), record);
}

// A handle that is no font falls back to the system font, so callers need no check.
const FontObject& FindFont(HFONT font) {
    const auto* object = Find<FontObject>(font);
    return object ? *object : *Find<FontObject>(GetStockObject(SYSTEM_FONT));
}

// Faces that MakeFace has already made, and the fonts that use them, stay as they are.
void SetDefaultFontFamily(const char* family) {
    Typefaces& typefaces = Typefaces::Get();
    const std::lock_guard lock(typefaces.mutex);
    typefaces.requestedFamily = family;
}

const FontMetrics& GetFontMetrics(HFONT font) { return FindFont(font).face->metrics; }

// The empty visitor leaves only the width. Text that is not plain is shaped.
int MeasureText(HFONT font, std::wstring_view text) {
    const auto plain = FindFont(font).face->VisitPlain(text, [](const auto&, int) {});
    return plain ? *plain : ShapedText(font, text).GetWidth();
}

size_t FitText(HFONT font, std::wstring_view text, int available, int* widths) {
    size_t count = 0, fitting = 0;
    const auto plain = FindFont(font).face->VisitPlain(text, [&](const FontFace::PlainLetter& letter, int x) {
        // Counting stops for good at the first letter that does not fit. With letters 5 wide and
        // 12 available, the ends are 5, 10 and 15, so 2 fit and `widths` gets 5 and 10.
        if (fitting == count && x + letter.width <= available) {
            if (widths) widths[count] = x + letter.width;
            ++fitting;
        }
        ++count;
    });
    return plain ? fitting : ShapedText(font, text).Fit(available, widths);
}

void DrawTextRun(SkCanvas* canvas, HFONT handle, std::wstring_view text, SkScalar x, SkScalar baseline,
                 SkColor color, Reading reading) {
    if (!canvas || text.empty()) return;
    const FontObject& font = FindFont(handle);
    FontFace& face = *font.face;
    std::array<PlacedGlyph, 128> glyphs;
    size_t count = 0;
    // The array limits the length, and text read from the right must be shaped.
    const bool isShort = text.size() <= glyphs.size() && reading != Reading::FromRight;
    // Longer text is replaced by an empty one, so the visitor cannot write past the array. The
    // width is then 0 and not empty, which is why isShort is tested again below.
    const auto width = face.VisitPlain(isShort ? text : std::wstring_view(),
                                       [&](const FontFace::PlainLetter& letter, int left) {
                                           if (letter.glyph)
                                               glyphs[count++] = {&face.GetFont(), letter.glyph, left * 4, 0};
                                       });
    if (isShort && width)
        face.Draw(*canvas, std::span(glyphs).first(count), *width, font.angle, x, baseline, color);
    else
        ShapedText(handle, text, reading).Draw(*canvas, x, baseline, color);
}

}  // namespace TmsDrawing
