#pragma once
// A font face in one size, with caches for measuring and drawing. Several threads may use it at once.

#include <hb.h>

#include <array>
#include <atomic>
#include <map>
#include <memory>
#include <mutex>
#include <optional>
#include <span>
#include <string>
#include <unordered_map>
#include <vector>

#include "include/core/SkFont.h"
#include "include/core/SkTypeface.h"
#include "platform/drawing/text.h"

namespace TmsDrawing {

// A typeface in one size: the font of Skia draws texts, and the font of HarfBuzz shapes them, with the same
// widths.
struct SizedFont {
    SkFont skFont;
    hb_font_t* hbFont = nullptr;  // never freed
    bool isColored = false;       // its glyphs may be pictures, which ignore the text color

    // The opacity of each pixel of a glyph, row by row. `bounds` is relative to the origin of the glyph.
    struct Coverage {
        SkIRect bounds;
        std::vector<uint8_t> values;
    };
    std::unordered_map<uint64_t, Coverage> coverages;
};

struct PlacedGlyph {
    SizedFont* font;
    SkGlyphID id;
    int quarters;  // x from the left edge of the word or line, in quarters of a pixel
    int y;         // below the baseline
};

// A word that is ready to be painted: its glyphs are chosen and placed.
struct ShapedWord {
    std::vector<PlacedGlyph> glyphs;
    // The distance of each character from the start of the word, in reading direction. The last element is
    // the width of the word. Combining marks are at the end of their letter and have no width.
    std::vector<int> edges;
    int GetWidth() const { return edges.back(); }
};

class FontFace {
public:
    FontFace(const SkFont& font, const LOGFONTW& record);

    // A printable ASCII character or the ellipsis. Most texts consist only of these, and need no shaping
    // except kerning.
    struct PlainLetter {
        SkGlyphID glyph;  // 0: a blank
        int16_t width;
    };
    // Calls `visit` with each letter and its x. Returns the width of the text. nullopt: the text has a
    // character that is no PlainLetter, or the font does not have all plain letters; `visit` may have been
    // called for some letters nevertheless.
    template <class F>
    std::optional<int> VisitPlain(std::wstring_view text, F visit);

    // `text`: contains no blanks, or only blanks, and does not mix reading directions.
    std::shared_ptr<const ShapedWord> GetWord(std::wstring_view text, bool isFromRight);

    // `width`: the length of an underline or strikeout. `angle`: in degrees, counterclockwise.
    void Draw(SkCanvas& canvas, std::span<const PlacedGlyph> glyphs, int width, int angle, SkScalar x,
              SkScalar baseline, SkColor color);

    SizedFont& GetFont() const { return own; }
    FontMetrics metrics;

private:
    // The plain characters are printable ASCII and, as the last one, the ellipsis of shortened texts.
    static constexpr unsigned plainCount = 96;
    static wchar_t PlainAt(unsigned i) {
        return i + 1 < plainCount ? static_cast<wchar_t>(L' ' + i) : L'\u2026';
    }
    static unsigned PlainIndex(wchar_t c) {
        const unsigned i = static_cast<unsigned>(c) - L' ';
        return i + 1 < plainCount ? i : c == L'\u2026' ? plainCount - 1 : plainCount;
    }
    static constexpr int16_t unknownAdvance = INT16_MIN;
    // Returns the distance between the starts of two adjacent characters, with kerning. Both are given by
    // their PlainIndex, which must be less than plainCount.
    int GetKernedAdvance(unsigned first, unsigned second) {
        const int16_t known = kernedAdvances[first * plainCount + second].load(std::memory_order_relaxed);
        return known != unknownAdvance ? known : MeasureKernedAdvance(first, second);
    }
    int MeasureKernedAdvance(unsigned first, unsigned second);

    struct Run;
    SizedFont& GetSizedFont(const SkFont& font, bool joinsLetters);
    std::vector<Run> FindRuns(std::wstring_view text);
    ShapedWord Shape(std::wstring_view text, bool isFromRight);

    // Returns the glyph's opacity. It depends on the color, because dark letters are drawn a little bolder
    // than light ones. `shift`: to the right, in quarters of a pixel.
    static const SizedFont::Coverage& GetCoverage(SizedFont& font, SkGlyphID id, int shift, SkColor color);
    // Draws the same as Skia would, but faster. False: not possible here, and nothing was drawn.
    bool DrawDirectly(SkCanvas& canvas, std::span<const PlacedGlyph> glyphs, int x, int baseline,
                      SkColor color);

    std::map<std::pair<SkTypefaceID, bool>, SizedFont> sizedFonts;
    std::mutex sizedFontsMutex;
    SizedFont& own;
    const bool isUnderlined, isStruckOut;

    bool hasPlainLetters;
    std::array<PlainLetter, plainCount> letters;
    std::array<std::atomic<int16_t>, plainCount * plainCount> kernedAdvances;

    struct Hash {
        using is_transparent = void;
        size_t operator()(std::wstring_view text) const { return std::hash<std::wstring_view>()(text); }
    };
    using Words = std::unordered_map<std::wstring, std::shared_ptr<const ShapedWord>, Hash, std::equal_to<>>;
    std::array<Words, 2> words;  // [0]: written from left to right, [1]: from right to left
    size_t keptCharacters = 0;
    std::mutex wordsMutex;

    std::mutex coveragesMutex;
};

template <class F>
std::optional<int> FontFace::VisitPlain(std::wstring_view text, F visit) {
    if (text.empty()) return 0;
    unsigned letter = PlainIndex(text[0]);
    if (!hasPlainLetters || letter >= plainCount) return {};
    int x = 0;
    for (const wchar_t c : text.substr(1)) {
        const unsigned next = PlainIndex(c);
        if (next >= plainCount) return {};
        visit(letters[letter], x);
        x += GetKernedAdvance(letter, next);
        letter = next;
    }
    visit(letters[letter], x);
    return x + letters[letter].width;
}

}  // namespace TmsDrawing
