/*
 * Turns text into placed glyphs and paints them. GetWord takes plain letters from the tables that
 * the constructor fills and sends other text to Shape. Shape has FindRuns cut the text by script
 * and font, shapes each run with HarfBuzz and works out where each character begins. Draw first
 * tries DrawDirectly, which blends cached opacities into the pixels, and otherwise leaves the work
 * to Skia. Sized fonts, words and opacities each have a cache with its own mutex, and GetWord
 * releases its mutex while it shapes.
 */
#include "platform/drawing/font-face.h"

#include "include/core/SkCanvas.h"
#include "include/core/SkFontMetrics.h"
#include "platform/drawing/pixels.h"
#include "platform/drawing/text-breaks.h"
#include "platform/drawing/typefaces.h"

#include <algorithm>
#include <cmath>
#include <numeric>

namespace TmsDrawing {
namespace {

constexpr float unitsPerPixel = 64;  // HarfBuzz gives positions in these units

// The functions that HarfBuzz calls for a font: they return the glyphs and widths that Skia draws with.
// Everything else is in the font's tables.
hb_font_funcs_t* FontCallbacks() {
    // Made once, on first use, and then shared by the HarfBuzz fonts of all faces. That is why the
    // font to ask is passed as data and not captured.
    static hb_font_funcs_t* const callbacks = [] {
        hb_font_funcs_t* const made = hb_font_funcs_create();
        hb_font_funcs_set_nominal_glyph_func(
            made,
            [](hb_font_t*, void* font, hb_codepoint_t c, hb_codepoint_t* glyph, void*) -> hb_bool_t {
                // Glyph 0 means that the font lacks the character, so the assigned value is also
                // the result: 0 tells HarfBuzz that there is no glyph.
                return (*glyph = static_cast<const SkFont*>(font)->unicharToGlyph(static_cast<SkUnichar>(c)));
            },
            nullptr, nullptr);
        hb_font_funcs_set_glyph_h_advance_func(
            made,
            [](hb_font_t*, void* data, hb_codepoint_t glyph, void*) -> hb_position_t {
                const auto& font = *static_cast<const SkFont*>(data);
                const auto id = static_cast<SkGlyphID>(glyph);
                SkScalar width = 0;
                font.getWidths(&id, 1, &width);
                // A width of 7.4 pixels becomes 7 pixels, or 448 units, in a font that is placed
                // on whole pixels, and 474 units in a subpixel font.
                return static_cast<hb_position_t>(
                    std::lround((font.isSubpixel() ? width : std::round(width)) * unitsPerPixel));
            },
            nullptr, nullptr);
        hb_font_funcs_make_immutable(made);
        return made;
    }();
    return callbacks;
}

hb_script_t ScriptOf(wchar_t c) {
    return hb_unicode_script(hb_unicode_funcs_get_default(), static_cast<hb_codepoint_t>(c));
}
// False for characters that many scripts share, like commas and digits. They belong to the script of the
// letters around them.
bool HasScript(hb_script_t script) {
    return script != HB_SCRIPT_COMMON && script != HB_SCRIPT_INHERITED && script != HB_SCRIPT_UNKNOWN;
}
bool IsMark(wchar_t c) {
    const hb_unicode_general_category_t category =
        hb_unicode_general_category(hb_unicode_funcs_get_default(), static_cast<hb_codepoint_t>(c));
    return category == HB_UNICODE_GENERAL_CATEGORY_NON_SPACING_MARK ||
           category == HB_UNICODE_GENERAL_CATEGORY_SPACING_MARK ||
           category == HB_UNICODE_GENERAL_CATEGORY_ENCLOSING_MARK;
}
// Control characters, and characters that only affect their neighbors. No font needs glyphs for them.
bool IsInvisible(wchar_t c) {
    return c < L' ' || (c >= 0x200B && c <= 0x200F) || (c >= 0x202A && c <= 0x202E) ||
           (c >= 0x2060 && c <= 0x206F) || (c >= 0xFE00 && c <= 0xFE0F) || c == 0xFEFF;
}

// Whether the letters of a script are connected. Such letters are not placed on whole pixels, because that
// would leave gaps between them.
bool JoinsLetters(hb_script_t script) {
    constexpr hb_script_t joining[] = {HB_SCRIPT_ARABIC,     HB_SCRIPT_SYRIAC,  HB_SCRIPT_NKO,
                                       HB_SCRIPT_MONGOLIAN,  HB_SCRIPT_ADLAM,   HB_SCRIPT_MANDAIC,
                                       HB_SCRIPT_DEVANAGARI, HB_SCRIPT_BENGALI, HB_SCRIPT_GURMUKHI};
    return std::ranges::find(joining, script) != std::end(joining);
}
std::vector<hb_feature_t> FeaturesOf(hb_script_t script) {
    // The array has room for the four letters of the tag and the closing zero. The value 0
    // switches the feature off for all of the shaped text.
    constexpr auto off = [](const char(&name)[5]) {
        return hb_feature_t{HB_TAG(name[0], name[1], name[2], name[3]), 0, HB_FEATURE_GLOBAL_START,
                            HB_FEATURE_GLOBAL_END};
    };
    switch (script) {
        case HB_SCRIPT_LATIN:
        case HB_SCRIPT_GREEK:
        case HB_SCRIPT_CYRILLIC:
            return {off("liga"), off("clig")};  // no ligatures: a caret must fit between any two letters
        case HB_SCRIPT_HAN:
        case HB_SCRIPT_HIRAGANA:
        case HB_SCRIPT_KATAKANA:
        case HB_SCRIPT_THAI:
        case HB_SCRIPT_LAO:
        case HB_SCRIPT_KHMER:
        case HB_SCRIPT_MYANMAR:
        case HB_SCRIPT_TIBETAN:
            // In these scripts, words follow each other without blanks, so kerning would also change the
            // distance between two words. The width of a line would then differ from the sum of its words,
            // which are measured one by one when the text is broken into lines.
            return {off("kern")};
        default:
            return {};
    }
}

}  // namespace

// A part of a text in one script, which is drawn with one font.
struct FontFace::Run {
    // Indices into the text; `end` is one past the last character. The runs of a text follow each
    // other without gaps.
    size_t begin, end;
    hb_script_t script;
    SizedFont* font;
};

// `own` is bound by GetSizedFont, which already uses sizedFonts and its mutex, so both must stay
// declared before `own` in the class.
FontFace::FontFace(const SkFont& font, const LOGFONTW& record)
    : own(GetSizedFont(font, false)), isUnderlined(record.lfUnderline), isStruckOut(record.lfStrikeOut) {
    SkFontMetrics measured;
    font.getMetrics(&measured);
    // Skia gives the ascent as a negative number, since y grows downward. Here both distances are
    // positive.
    const int ascent = static_cast<int>(std::lround(-measured.fAscent)),
              descent = static_cast<int>(std::lround(measured.fDescent)),
              capital = static_cast<int>(std::lround(measured.fCapHeight));
    // If no line height is requested, the line height is at least 4/3 of the font size, which leaves some
    // room between lines.
    const int line =
        record.lfHeight > 0 ? record.lfHeight : static_cast<int>(std::lround(font.getSize() * 4 / 3));
    // Centers capital letters in the line, unless other letters need more room above or below.
    metrics.descent = std::max(std::min((line - capital) / 2, line - ascent), descent);
    // With a requested line of 20, an ascent of 14, a descent of 4 and capitals of 10, the descent
    // becomes min(5, 6) = 5 and the ascent 15, so capitals have 5 pixels above and below. Without
    // a requested height, the ascent never falls below that of the font, even if the line grows: a
    // line of 16 with an ascent of 13 and a descent of 4 takes 17.
    metrics.ascent = std::max(line - metrics.descent, record.lfHeight > 0 ? 0 : ascent);

    std::array<SkGlyphID, plainCount> glyphs;
    std::array<SkScalar, plainCount> widths;
    for (unsigned i = 0; i < plainCount; ++i) glyphs[i] = font.unicharToGlyph(PlainAt(i));
    font.getWidths(glyphs.data(), plainCount, widths.data());
    // Searches the glyphs of the font, before the blank's entry in `letters` is set to 0. If a
    // single one is missing, VisitPlain gives up on any text that is not empty, and the text is
    // shaped instead, which can find a substitute font.
    hasPlainLetters = std::ranges::find(glyphs, 0) == glyphs.end();
    for (unsigned i = 0; i < plainCount; ++i)
        letters[i] = {i ? glyphs[i] : SkGlyphID{0}, static_cast<int16_t>(std::lround(widths[i]))};
    int alphabet = 0;
    for (wchar_t c = L'A'; c <= L'Z'; ++c)
        alphabet += letters[PlainIndex(c)].width + letters[PlainIndex(c + 32)].width;
    // The average of the 52 letters, rounded to the nearest pixel: a sum of 390 gives 15 for a
    // pair of upper and lower case, and (15 + 1) / 2 = 8. It is at least 1, so callers can divide
    // by it.
    metrics.averageWidth = std::max((alphabet / 26 + 1) / 2, 1);
    // Relaxed order is enough here and in the later accesses, because each entry stands alone and
    // no other data is published through it.
    for (std::atomic<int16_t>& step : kernedAdvances) step.store(unknownAdvance, std::memory_order_relaxed);
}

int FontFace::MeasureKernedAdvance(unsigned first, unsigned second) {
    int step = letters[first].width;
    if (first && second) {  // blanks are never kerned, so that each word can be measured alone
        const wchar_t pair[] = {PlainAt(first), PlainAt(second)};
        // The second edge is where the second character begins, so it holds the width of the first
        // one with the kerning between them.
        step = Shape({pair, 2}, false).edges[1];
    }
    // Threads that measure the same pair at once store the same number, so no lock is needed.
    kernedAdvances[first * plainCount + second].store(static_cast<int16_t>(step), std::memory_order_relaxed);
    return step;
}

std::shared_ptr<const ShapedWord> FontFace::GetWord(std::wstring_view text, bool isFromRight) {
    constexpr size_t maxCharacters = 1 << 16;
    {
        // Held only for the lookup, so that a slow shaping does not stop other threads. Two
        // threads may therefore make the same word; emplace keeps the first, and each caller gets
        // an equal one.
        const std::lock_guard lock(wordsMutex);
        const auto known = words[isFromRight].find(text);
        if (known != words[isFromRight].end()) return known->second;
    }
    ShapedWord made;
    const auto end = VisitPlain(text, [&](const PlainLetter& letter, int x) {
        made.edges.push_back(x);
        if (letter.glyph) made.glyphs.push_back({&own, letter.glyph, x * 4, 0});
    });
    // Letters placed from left to right would be in the wrong order for a word read from the
    // right, so that word is shaped. Blanks look the same both ways. Shape's result also replaces
    // whatever was collected before VisitPlain met a character that is not plain.
    if (end && (!isFromRight || text.front() == L' '))
        made.edges.push_back(*end);
    else
        made = Shape(text, isFromRight);
    const auto word = std::make_shared<const ShapedWord>(std::move(made));

    const std::lock_guard lock(wordsMutex);
    keptCharacters += text.size();
    // Counts the characters of both directions together. Emptying the cache does not harm words in
    // use, because their callers share ownership of them.
    if (keptCharacters > maxCharacters) {
        words = {};
        keptCharacters = text.size();
    }
    words[isFromRight].emplace(text, word);
    return word;
}

SizedFont& FontFace::GetSizedFont(const SkFont& font, bool joinsLetters) {
    const std::lock_guard lock(sizedFontsMutex);
    const sk_sp<SkTypeface> face = font.refTypeface();
    // The size is not part of the key, since all fonts of a face have the same size. Entries of a
    // std::map never move, and `own`, the placed glyphs and the HarfBuzz font below all keep
    // pointers or references to them. The lock is held until the entry is complete, so no thread
    // sees a half-made one.
    const auto [entry, isNew] = sizedFonts.try_emplace({face->uniqueID(), joinsLetters});
    SizedFont& sized = entry->second;
    if (!isNew) return sized;
    sized.skFont = font;
    sized.skFont.setSubpixel(joinsLetters);
    // Fonts keep colored glyphs in these tables. An opacity per pixel cannot describe such glyphs,
    // so DrawDirectly refuses them.
    for (const SkFontTableTag table :
         {SkSetFourByteTag('C', 'B', 'D', 'T'), SkSetFourByteTag('C', 'O', 'L', 'R'),
          SkSetFourByteTag('S', 'V', 'G', ' '), SkSetFourByteTag('s', 'b', 'i', 'x')})
        sized.isColored |= face->getTableSize(table) > 0;

    hb_font_t* const tables = hb_font_create(Typefaces::Get().GetTables(face));
    // A font size of 12 pixels gives a scale of 768, so HarfBuzz positions come out in 1/64 pixel.
    const int scale = static_cast<int>(std::lround(font.getSize() * unitsPerPixel));
    hb_font_set_scale(tables, scale, scale);
    // The first call only asks for the number of axes, the second fills them in. HarfBuzz needs
    // the same position as Skia, or a variable font would be shaped for another weight than the
    // one drawn.
    const int axisCount = face->getVariationDesignPosition(nullptr, 0);
    if (axisCount > 0) {
        std::vector<SkFontArguments::VariationPosition::Coordinate> axes(static_cast<size_t>(axisCount));
        face->getVariationDesignPosition(axes.data(), axisCount);
        std::vector<hb_variation_t> variations;
        for (const auto& axis : axes) variations.push_back({axis.axis, axis.value});
        hb_font_set_variations(tables, variations.data(), static_cast<unsigned>(variations.size()));
    }
    // The sub-font copies scale and variations, so both must be set before. It asks its parent for
    // whatever FontCallbacks does not answer, and it holds a reference that keeps the parent alive
    // after the destroy call.
    sized.hbFont = hb_font_create_sub_font(tables);
    hb_font_destroy(tables);
    hb_font_set_funcs(sized.hbFont, FontCallbacks(), &sized.skFont, nullptr);
    return sized;
}

std::vector<FontFace::Run> FontFace::FindRuns(std::wstring_view text) {
    // Characters before the first letter take its script: in "1, α" the digit, the comma and the
    // blank are Greek. Text without letters counts as Latin.
    const auto firstLetter = std::ranges::find_if(text, [](wchar_t c) { return HasScript(ScriptOf(c)); });
    hb_script_t script = firstLetter != text.end() ? ScriptOf(*firstLetter) : HB_SCRIPT_LATIN;
    std::vector<Run> runs;
    for (size_t i = 0; i < text.size(); ++i) {
        const wchar_t c = text[i];
        if (HasScript(ScriptOf(c))) script = ScriptOf(c);
        // A mark can only be placed on its letter if both are in the same run.
        const bool isBound = !runs.empty() && (IsInvisible(c) || IsMark(c));
        // Invisible characters always extend the run. A mark does so only if the font of the run
        // has a glyph for it; otherwise it goes on below to find a font of its own.
        if (isBound && (IsInvisible(c) || runs.back().font->skFont.unicharToGlyph(c))) {
            runs.back().end = i + 1;
            continue;
        }
        // Each character starts again from the face's own font, so the text returns to it after a
        // substitute. If no substitute is found, the own font draws its glyph for missing
        // characters.
        SkFont font = own.skFont;
        if (!font.unicharToGlyph(c) && !IsInvisible(c))
            if (auto substitute =
                    Typefaces::Get().FindSubstitute(c, ScriptOf(c), font.getTypeface()->fontStyle()))
                font.setTypeface(std::move(substitute));
        SizedFont& sized = GetSizedFont(font, JoinsLetters(script));
        if (runs.empty() || runs.back().script != script || runs.back().font != &sized)
            runs.push_back({i, i, script, &sized});
        runs.back().end = i + 1;
    }
    return runs;
}

ShapedWord FontFace::Shape(std::wstring_view text, bool isFromRight) {
    std::vector<uint32_t> codes;
    // Control characters become zero width spaces instead of being dropped, so that an index into
    // `codes` is also an index into `text`.
    for (const wchar_t c : text) codes.push_back(c < L' ' ? 0x200B : static_cast<uint32_t>(c));
    std::vector<Run> runs = FindRuns(text);
    // The pen moves from left to right, so the run that is read last must be placed first.
    if (isFromRight) std::ranges::reverse(runs);

    ShapedWord word;
    // The width of each group of characters that the font draws as one, at the index of its first character.
    std::vector<std::optional<float>> advances(text.size());
    float pen = 0;
    const std::unique_ptr<hb_buffer_t, void (*)(hb_buffer_t*)> buffer(hb_buffer_create(), hb_buffer_destroy);
    for (const Run& run : runs) {
        hb_buffer_clear_contents(buffer.get());
        // HarfBuzz gets the whole text and the range of the run. It can then join letters with
        // neighbors in another run, and its clusters are indices into the whole text.
        hb_buffer_add_utf32(buffer.get(), codes.data(), static_cast<int>(codes.size()),
                            static_cast<unsigned>(run.begin), static_cast<int>(run.end - run.begin));
        hb_buffer_set_direction(buffer.get(), isFromRight ? HB_DIRECTION_RTL : HB_DIRECTION_LTR);
        hb_buffer_set_script(buffer.get(), run.script);
        const std::vector<hb_feature_t> features = FeaturesOf(run.script);
        hb_shape(run.font->hbFont, buffer.get(), features.data(), static_cast<unsigned>(features.size()));

        const bool isWhole = !run.font->skFont.isSubpixel();
        const auto pixels = [&](hb_position_t units) {
            const float exact = static_cast<float>(units) / unitsPerPixel;
            return isWhole ? std::round(exact) : exact;
        };
        unsigned count = 0;
        const hb_glyph_info_t* const infos = hb_buffer_get_glyph_infos(buffer.get(), &count);
        const hb_glyph_position_t* const positions = hb_buffer_get_glyph_positions(buffer.get(), nullptr);
        for (unsigned i = 0; i < count; ++i) {
            const float x = pen + pixels(positions[i].x_offset);
            // After shaping, `codepoint` holds a glyph of this font. HarfBuzz counts y upward and
            // PlacedGlyph downward, hence the minus.
            word.glyphs.push_back({run.font, static_cast<SkGlyphID>(infos[i].codepoint),
                                   static_cast<int>(std::lround(x * 4)),
                                   static_cast<int>(std::lround(-pixels(positions[i].y_offset)))});
            // Several glyphs can share a cluster, and their widths add up. An entry that stays
            // empty marks a character that has no glyph of its own. Since the index is a place in
            // the text, the edges below follow the reading direction although the pen does not.
            std::optional<float>& advance = advances[infos[i].cluster];
            advance = advance.value_or(0) + pixels(positions[i].x_advance);
            pen += pixels(positions[i].x_advance);
        }
    }

    // If the font has split what readers see as one character, the widths of its parts are added. If it has
    // joined several characters, each gets an equal share of the width.
    const std::vector<size_t> characters = FindCharacters(text);
    // `characters` holds the limits between characters, one more than there are characters.
    const size_t last = characters.size() - 1;
    std::vector<std::optional<float>> widths(last);
    for (size_t i = 0; i < last; ++i)
        for (size_t at = characters[i]; at < characters[i + 1]; ++at)
            if (advances[at]) widths[i] = widths[i].value_or(0) + *advances[at];
    std::vector<int> places;
    float place = 0;
    // Takes a character together with the following ones that have no width. If two letters are
    // joined in a glyph of 15 pixels, each gets 7.5, and the places are 0, 8 and 15. `place` is
    // rounded only when stored, so rounding errors do not add up.
    for (size_t begin = 0, end = 0; begin < last; begin = end) {
        for (end = begin + 1; end < last && !widths[end];) ++end;
        const float width = widths[begin].value_or(0) / static_cast<float>(end - begin);
        for (size_t i = begin; i < end; ++i, place += width)
            places.push_back(static_cast<int>(std::lround(place)));
    }
    // The total is rounded up so that the word does not end inside its last pixel: 12.3 gives 13.
    // The small deduction keeps a float error from adding a pixel, as 12.005 still gives 12.
    places.push_back(static_cast<int>(std::ceil(place - 0.01f)));
    // Stores where each character begins. Combining marks, such as accents, begin where their letter ends, so
    // they have no width.
    for (size_t i = 0; i < last; ++i) {
        word.edges.push_back(places[i]);
        // One edge per element of the text: for a letter of width 7 with an accent, the edges are
        // 0 and 7, and the next character also begins at 7.
        word.edges.insert(word.edges.end(), characters[i + 1] - characters[i] - 1, places[i + 1]);
    }
    word.edges.push_back(places.back());
    return word;
}

// The caller must hold coveragesMutex. The result stays valid while other glyphs are added, until
// the cache of the font is cleared.
const SizedFont::Coverage& FontFace::GetCoverage(SizedFont& font, SkGlyphID id, int shift, SkColor color) {
    // Packs 32 bits of color, 16 bits of glyph and 2 bits of shift, so `shift` must be from 0 to
    // 3.
    const uint64_t key = (uint64_t{color} << 16 | id) << 2 | static_cast<unsigned>(shift);
    const auto [entry, isNew] = font.coverages.try_emplace(key);
    SizedFont::Coverage& coverage = entry->second;
    if (!isNew) return coverage;
    SkRect bounds;
    font.skFont.getBounds(&id, 1, &bounds, nullptr);
    if (bounds.isEmpty()) return coverage;
    coverage.bounds = bounds.roundOut();
    // A shift of up to 3/4 pixel can push the right edge of the glyph into one more column.
    if (shift) ++coverage.bounds.fRight;
    SkBitmap drawn;
    drawn.allocN32Pixels(coverage.bounds.width(), coverage.bounds.height());
    drawn.eraseColor(SK_ColorTRANSPARENT);
    SkPaint paint;
    paint.setColor(color);
    const SkPoint origin{static_cast<SkScalar>(shift) / 4, 0};
    SkCanvas(drawn).drawGlyphs(
        1, &id, &origin, SkPoint::Make(-coverage.bounds.left(), -coverage.bounds.top()), font.skFont, paint);
    // The glyph was drawn on transparent pixels in an opaque color, which DrawDirectly ensures, so
    // the alpha of each pixel is its coverage.
    for (int y = 0; y < drawn.height(); ++y)
        for (int x = 0; x < drawn.width(); ++x)
            coverage.values.push_back(SkGetPackedA32(*drawn.getAddr32(x, y)));
    return coverage;
}

bool FontFace::DrawDirectly(SkCanvas& canvas, std::span<const PlacedGlyph> glyphs, int x, int baseline,
                            SkColor color) {
    constexpr size_t longest = 128, tooMany = 4096;
    constexpr SkScalar largest = 256;  // the cached glyphs of larger fonts would take too much memory
    if (own.skFont.getSize() > largest) return false;
    if (SkColorGetA(color) != 255 || glyphs.size() > longest) return false;
    const std::lock_guard lock(coveragesMutex);
    // All checks and all clearing come before the first GetCoverage, because `placed` keeps
    // pointers into these caches. The lock is held until the last pixel is drawn for the same
    // reason.
    for (const PlacedGlyph& glyph : glyphs) {
        if (glyph.font->isColored) return false;
        if (glyph.font->coverages.size() > tooMany) glyph.font->coverages.clear();
    }
    std::array<std::pair<const SizedFont::Coverage*, SkIRect>, longest> placed;
    size_t count = 0;
    SkIRect place = SkIRect::MakeEmpty();
    for (const PlacedGlyph& glyph : glyphs) {
        // Splits quarters into whole pixels and a shift: 13 is 3 pixels and 1 quarter, and -3 is
        // -1 pixel and 1 quarter.
        const SizedFont::Coverage& coverage = GetCoverage(*glyph.font, glyph.id, glyph.quarters & 3, color);
        const SkIRect area = coverage.bounds.makeOffset(x + (glyph.quarters >> 2), baseline + glyph.y);
        place.join(area);
        placed[count++] = {&coverage, area};
    }
    // True although nothing was drawn: there is nothing visible, and Draw need not try again with
    // Skia.
    if (place.isEmpty()) return true;
    const std::optional<SkPixmap> pixels = FindPixels(canvas, place);
    if (!pixels) return false;
    const SkPMColor solid = SkPreMultiplyColor(color);
    for (const auto& [coverage, area] : std::span(placed).first(count)) {
        // The values lie row by row without padding, so the pointer must advance for each pixel,
        // even one that is not covered.
        const uint8_t* value = coverage->values.data();
        for (int y = area.top() - place.top(); y < area.bottom() - place.top(); ++y)
            for (SkPMColor *pixel = pixels->writable_addr32(area.left() - place.left(), y), *const end =
                                                                                                pixel +
                                                                                                area.width();
                 pixel < end; ++pixel)
                if (const unsigned covered = *value++; covered == 255)
                    *pixel = solid;
                else if (covered)
                    Cover(*pixel, solid, covered);
    }
    return true;
}

void FontFace::Draw(SkCanvas& canvas, std::span<const PlacedGlyph> glyphs, int width, int angle, SkScalar x,
                    SkScalar baseline, SkColor color) {
    const int left = static_cast<int>(x), line = static_cast<int>(baseline);
    // Only upright text at whole pixels without lines can take the fast way, since the cached
    // glyphs are neither rotated nor moved by other fractions.
    const bool isPlain =
        !angle && !isUnderlined && !isStruckOut && x == SkScalar(left) && baseline == SkScalar(line);
    if (isPlain && DrawDirectly(canvas, glyphs, left, line, color)) return;

    SkPaint paint;
    paint.setColor(color);
    if (angle) {
        canvas.save();
        // Skia turns clockwise for positive degrees and `angle` counts the other way. The text
        // turns around its start on the baseline, and the lines below turn with it.
        canvas.rotate(static_cast<SkScalar>(-angle), x, baseline);
    }
    std::vector<SkGlyphID> ids;
    std::vector<SkPoint> places;
    for (size_t i = 0; i < glyphs.size(); ++i) {
        ids.push_back(glyphs[i].id);
        places.push_back({static_cast<SkScalar>(glyphs[i].quarters) / 4, static_cast<SkScalar>(glyphs[i].y)});
        // Collects neighboring glyphs until the font changes or the text ends, because one
        // drawGlyphs call takes one font.
        if (i + 1 < glyphs.size() && glyphs[i + 1].font == glyphs[i].font) continue;
        canvas.drawGlyphs(static_cast<int>(ids.size()), ids.data(), places.data(), {x, baseline},
                          glyphs[i].font->skFont, paint);
        ids.clear();
        places.clear();
    }
    const auto drawLine = [&](SkScalar y) {
        canvas.drawRect(SkRect::MakeXYWH(x, y, static_cast<SkScalar>(width), 1), paint);
    };
    if (isUnderlined) drawLine(baseline + 1);
    // Three tenths of the ascent above the baseline, on a whole pixel: with an ascent of 15 and a
    // baseline at 20, the line is at 15.
    if (isStruckOut) drawLine(std::floor(baseline - static_cast<SkScalar>(metrics.ascent) * 0.3f));
    if (angle) canvas.restore();
}

}  // namespace TmsDrawing
