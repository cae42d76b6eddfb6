#pragma once
// One face in one size, with everything that was asked about its letters. Several threads may use it.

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

// A face in one size as Skia draws it, and so HarfBuzz measures it.
struct SizedFont {
    SkFont drawn;
    hb_font_t* measured = nullptr;  // as long as the process
    bool isColoured = false;        // pictures, which take no colour

    // What a glyph covers, row by row; its origin is at 0, 0.
    struct Coverage {
        SkIRect bounds;
        std::vector<uint8_t> values;
    };
    std::unordered_map<uint64_t, Coverage> coverages;
};

struct PlacedGlyph {
    SizedFont* font;
    SkGlyphID id;
    int quarters;  // of a pixel, from where its text begins
    int y;         // from the baseline
};

// Letters that stand together, as they are painted: joined, kerned, with their marks in place.
struct ShapedWord {
    std::vector<PlacedGlyph> glyphs;
    // How far from its beginning each character stands, in the direction in which it is read, and where the
    // last one ends. Marks stand behind their letter and have no width.
    std::vector<int> edges;
    int GetWidth() const { return edges.back(); }
};

class FontFace {
public:
    FontFace(const SkFont& font, const LOGFONTW& record);

    // Most texts are plain: letters without accents, digits and signs, which need nothing but kerning.
    struct PlainLetter {
        SkGlyphID glyph;  // 0: a blank
        int16_t width;
    };
    // Calls `visit` with each letter and its place. Answers where the text ends; nothing when it is not
    // plain, which may come out behind some of its letters.
    template <class F>
    std::optional<int> VisitPlain(std::wstring_view text, F visit);

    // A blank-free text that is read in one direction, or blanks alone.
    std::shared_ptr<const ShapedWord> GetWord(std::wstring_view text, bool isFromRight);

    // A text of this width; `angle` in degrees, against the clock.
    void Draw(SkCanvas& canvas, std::span<const PlacedGlyph> glyphs, int width, int angle, SkScalar x,
              SkScalar baseline, SkColor color);

    SizedFont& GetFont() const { return own; }
    FontMetrics metrics;

private:
    // From the blank on, and an ellipsis as the last one: it ends what does not fit.
    static constexpr unsigned plainCount = 96;
    static wchar_t PlainAt(unsigned i) {
        return i + 1 < plainCount ? static_cast<wchar_t>(L' ' + i) : L'\u2026';
    }
    static unsigned PlainIndex(wchar_t c) {
        const unsigned i = static_cast<unsigned>(c) - L' ';
        return i + 1 < plainCount ? i : c == L'\u2026' ? plainCount - 1 : plainCount;
    }
    static constexpr int16_t unknownStep = INT16_MIN;
    // How far behind the first letter the second one stands.
    int Step(unsigned first, unsigned second) {
        const int16_t known = steps[first * plainCount + second].load(std::memory_order_relaxed);
        return known != unknownStep ? known : FindStep(first, second);
    }
    int FindStep(unsigned first, unsigned second);

    struct Run;
    SizedFont& GetSizedFont(const SkFont& font, bool joinsLetters);
    std::vector<Run> FindRuns(std::wstring_view text);
    ShapedWord Shape(std::wstring_view text, bool isFromRight);

    // Dark letters are drawn a little bolder than light ones. `shift`: to the right, in quarters of a pixel.
    static const SizedFont::Coverage& GetCoverage(SizedFont& font, SkGlyphID id, int shift, SkColor color);
    // As Skia would, in a third of the time. False where the pixels cannot be written.
    bool DrawDirectly(SkCanvas& canvas, std::span<const PlacedGlyph> glyphs, int x, int baseline,
                      SkColor color);

    std::map<std::pair<SkTypefaceID, bool>, SizedFont> sizedFonts;
    std::mutex sizedFontsMutex;
    SizedFont& own;
    const bool isUnderlined, isStruckOut;

    bool hasPlainLetters;
    std::array<PlainLetter, plainCount> letters;
    std::array<std::atomic<int16_t>, plainCount * plainCount> steps;

    struct Hash {
        using is_transparent = void;
        size_t operator()(std::wstring_view text) const { return std::hash<std::wstring_view>()(text); }
    };
    using Words = std::unordered_map<std::wstring, std::shared_ptr<const ShapedWord>, Hash, std::equal_to<>>;
    std::array<Words, 2> words;  // read from the left, from the right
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
        x += Step(letter, next);
        letter = next;
    }
    visit(letters[letter], x);
    return x + letters[letter].width;
}

}  // namespace TmsDrawing
