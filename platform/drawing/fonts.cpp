// Fonts: which face stands for a name, how wide its characters are, and drawing them.
#include "include/core/SkFontMetrics.h"
#include "include/core/SkFontMgr.h"
#include "include/core/SkTypeface.h"
#include "platform/drawing/objects.h"
#include "platform/drawing/pixels.h"
#include "platform/kernel/process.h"
#include "platform/kernel/text.h"

#include <array>
#include <span>
#include <unordered_map>

namespace TmsDrawing {
namespace {

// Finding a face takes milliseconds, so each is looked for once.
class Typefaces {
public:
    static Typefaces& Get() {
        static auto* const typefaces = new Typefaces;
        return *typefaces;
    }

    sk_sp<SkTypeface> Find(const std::string& family, const SkFontStyle& style) {
        sk_sp<SkTypeface>& face = faces[{family, KeyOf(style)}];
        if (face) return face;
        face.reset(SkFontMgr::RefDefault()->matchFamilyStyle(family.c_str(), style));
        if (!face && family != defaultFamily) return face = Find(defaultFamily, style);
        if (!face) face = SkTypeface::MakeFromName(nullptr, style);
        if (!face || face->countGlyphs() == 0)
            OutputDebugStringW(L"No font is installed: texts stay invisible.\n");
        return face;
    }

    // The number of a face that has the character, from 1; 0: nobody has it.
    uint16_t FindSubstitute(wchar_t c, const SkFontStyle& style) {
        const std::lock_guard lock(substitutesMutex);
        const auto [entry, isNew] = substituteOf.try_emplace({c, KeyOf(style)});
        if (!isNew) return entry->second;
        const sk_sp<SkTypeface> face(
            SkFontMgr::RefDefault()->matchFamilyStyleCharacter(nullptr, style, nullptr, 0, c));
        if (!face) return 0;
        const auto known = std::ranges::find_if(
            substitutes, [&](const auto& s) { return SkTypeface::Equal(s.get(), face.get()); });
        entry->second = static_cast<uint16_t>(known - substitutes.begin() + 1);
        if (known == substitutes.end()) substitutes.push_back(face);
        return entry->second;
    }
    SkFont Substitute(const SkFont& font, uint16_t number) {
        const std::lock_guard lock(substitutesMutex);
        SkFont result(font);
        result.setTypeface(substitutes[number - 1u]);
        return result;
    }

    std::mutex mutex;  // for finding faces
    std::string defaultFamily = "DejaVu Sans";

private:
    static int KeyOf(const SkFontStyle& style) { return style.weight() * 10 + style.slant(); }

    std::map<std::pair<std::string, int>, sk_sp<SkTypeface>> faces;
    std::mutex substitutesMutex;
    std::vector<sk_sp<SkTypeface>> substitutes;
    std::map<std::pair<wchar_t, int>, uint16_t> substituteOf;
};

struct Glyph {
    SkGlyphID id = 0;
    uint16_t face = 0;  // 0 the font's own, else a substitute
    int16_t advance = 0;
    uint16_t state = 0;
    enum : uint16_t { Unknown, Blank, Shown };
};

}  // namespace

// One face in one size, with the widths that were asked for. Several threads may measure with it.
class FontFace {
public:
    FontFace(SkFont own, const LOGFONTW& record) : font(std::move(own)) {
        SkFontMetrics measured;
        font.getMetrics(&measured);
        metrics.ascent = static_cast<int>(std::lround(-measured.fAscent));
        metrics.descent = static_cast<int>(std::lround(measured.fDescent));
        // A line has the height asked for, or a third more than its letters, so that texts of several lines
        // can breathe.
        const int line =
            record.lfHeight > 0 ? record.lfHeight : static_cast<int>(std::lround(font.getSize() * 4 / 3));
        metrics.ascent = std::max(line - metrics.descent, record.lfHeight > 0 ? 0 : metrics.ascent);
        underline = record.lfUnderline;
        strikeOut = record.lfStrikeOut;

        int letters = 0;
        for (wchar_t c = L'A'; c <= L'Z'; ++c) letters += Get(c).advance + Get(c + 32).advance;
        metrics.averageWidth = std::max((letters / 26 + 1) / 2, 1);
    }

    Glyph Get(wchar_t c) {
        const auto code = static_cast<uint32_t>(c);
        if (code < 0x10000)
            if (const Page* page = pages[code >> 8].load(std::memory_order_acquire)) {
                const Glyph glyph = (*page)[code & 0xFF].load(std::memory_order_relaxed);
                if (glyph.state != Glyph::Unknown) return glyph;
            }
        return Add(c);
    }

    // As Skia would, in a third of the time. False where the pixels cannot be written or another font has to
    // help.
    bool DrawDirectly(SkCanvas& canvas, std::wstring_view text, int x, int baseline, SkColor color) {
        constexpr size_t longest = 128, tooManyShapes = 4096;
        if (SkColorGetA(color) != 255 || text.size() > longest) return false;
        const std::lock_guard lock(shapesMutex);
        if (shapes.size() > tooManyShapes) shapes.clear();
        std::array<std::pair<const Shape*, int>, longest> placed;
        size_t count = 0;
        SkIRect place = SkIRect::MakeEmpty();
        for (const wchar_t c : text) {
            const Glyph glyph = Get(c);
            if (glyph.state == Glyph::Shown) {
                if (glyph.face) return false;
                const Shape& shape = GetShape(glyph.id, color);
                place.join(shape.bounds.makeOffset(x, baseline));
                placed[count++] = {&shape, x};
            }
            x += glyph.advance;
        }
        if (place.isEmpty()) return true;
        const std::optional<SkPixmap> pixels = FindPixels(canvas, place);
        if (!pixels) return false;
        const SkPMColor solid = SkPreMultiplyColor(color);
        for (const auto& [shape, start] : std::span(placed).first(count)) {
            const uint8_t* coverage = shape->coverage.data();
            const SkIRect area = shape->bounds.makeOffset(start - place.left(), baseline - place.top());
            for (int y = area.top(); y < area.bottom(); ++y)
                for (SkPMColor *pixel = pixels->writable_addr32(area.left(), y), *const end =
                                                                                     pixel + area.width();
                     pixel < end; ++pixel)
                    if (const unsigned covered = *coverage++) Cover(*pixel, solid, covered);
        }
        return true;
    }

    SkFont font;
    FontMetrics metrics;
    bool underline = false;
    bool strikeOut = false;

private:
    using Page = std::array<std::atomic<Glyph>, 256>;

    Glyph Add(wchar_t c) {
        const std::lock_guard lock(mutex);
        const auto code = static_cast<uint32_t>(c);
        if (code >= 0x10000) {
            Glyph& glyph = rare[c];
            return glyph.state != Glyph::Unknown ? glyph : glyph = Find(c);
        }
        std::atomic<Page*>& page = pages[code >> 8];
        if (!page) {
            owned.push_back(std::make_unique<Page>());
            page.store(owned.back().get(), std::memory_order_release);
        }
        const Glyph glyph = Find(c);
        (*page)[code & 0xFF].store(glyph, std::memory_order_relaxed);
        return glyph;
    }

    // What a character covers, row by row; its origin is at 0, 0. Dark letters are drawn a little bolder than
    // light ones.
    struct Shape {
        SkIRect bounds;
        std::vector<uint8_t> coverage;
    };
    const Shape& GetShape(SkGlyphID id, SkColor color) {
        const auto [entry, isNew] = shapes.try_emplace(uint64_t{color} << 16 | id);
        Shape& shape = entry->second;
        if (!isNew) return shape;
        SkRect bounds;
        font.getBounds(&id, 1, &bounds, nullptr);
        shape.bounds = bounds.roundOut();
        SkBitmap drawn;
        drawn.allocN32Pixels(shape.bounds.width(), shape.bounds.height());
        drawn.eraseColor(SK_ColorTRANSPARENT);
        SkPaint paint;
        paint.setColor(color);
        const SkPoint origin{0, 0};
        SkCanvas(drawn).drawGlyphs(1, &id, &origin, SkPoint::Make(-shape.bounds.left(), -shape.bounds.top()),
                                   font, paint);
        for (int y = 0; y < drawn.height(); ++y)
            for (int x = 0; x < drawn.width(); ++x)
                shape.coverage.push_back(SkGetPackedA32(*drawn.getAddr32(x, y)));
        return shape;
    }

    Glyph Find(wchar_t c) const {
        Glyph glyph{.state = Glyph::Blank};
        if (c < 32 || (c >= 0x200B && c <= 0x200F) || c == 0xFEFF) return glyph;
        glyph.id = font.unicharToGlyph(c);
        SkScalar width = 0;
        if (!glyph.id) glyph.face = Typefaces::Get().FindSubstitute(c, font.getTypeface()->fontStyle());
        if (glyph.face) {
            const SkFont substitute = Typefaces::Get().Substitute(font, glyph.face);
            glyph.id = substitute.unicharToGlyph(c);
            substitute.getWidths(&glyph.id, 1, &width);
        } else {
            font.getWidths(&glyph.id, 1, &width);
        }
        glyph.advance = static_cast<int16_t>(std::lround(width));
        if (c != L' ' && c != 0xA0) glyph.state = Glyph::Shown;
        return glyph;
    }

    std::array<std::atomic<Page*>, 256> pages{};
    std::vector<std::unique_ptr<Page>> owned;
    std::unordered_map<wchar_t, Glyph> rare;
    std::mutex mutex;
    std::unordered_map<uint64_t, Shape> shapes;
    std::mutex shapesMutex;
};

// Painters make the same few fonts again and again, so faces stay.
std::shared_ptr<FontFace> MakeFace(const LOGFONTW& record) {
    Typefaces& typefaces = Typefaces::Get();
    const std::lock_guard lock(typefaces.mutex);

    const std::wstring name(record.lfFaceName, wcsnlen(record.lfFaceName, LF_FACESIZE));
    const std::string family =
        name.empty() || name.starts_with(L"MS Shell Dlg") ? typefaces.defaultFamily : TmsKernel::ToUtf8(name);
    const int weight = record.lfWeight ? record.lfWeight : 400;
    static auto* const known =
        new std::map<std::tuple<std::string, int, int, bool, bool, bool>, std::shared_ptr<FontFace>>;
    std::shared_ptr<FontFace>& face =
        (*known)[{family, record.lfHeight, weight, record.lfItalic, record.lfUnderline, record.lfStrikeOut}];
    if (face) return face;

    SkFont font(typefaces.Find(
        family, SkFontStyle(weight, SkFontStyle::kNormal_Width,
                            record.lfItalic ? SkFontStyle::kOblique_Slant : SkFontStyle::kUpright_Slant)));
    font.setEdging(SkFont::Edging::kAntiAlias);
    font.setHinting(SkFontHinting::kNormal);
    font.setSubpixel(false);
    if (record.lfHeight > 0) {  // the height of a line: letters are smaller
        SkFontMetrics metrics;
        font.setSize(100);
        font.getMetrics(&metrics);
        const SkScalar line = metrics.fDescent - metrics.fAscent;
        font.setSize(static_cast<SkScalar>(record.lfHeight) * (line > 0 ? 100 / line : 1));
    } else {
        font.setSize(record.lfHeight < 0 ? static_cast<SkScalar>(-record.lfHeight) : 12);
    }
    return face = std::make_shared<FontFace>(std::move(font), record);
}

const FontObject& FindFont(HFONT font) {
    const auto* object = Find<FontObject>(font);
    return object ? *object : *Find<FontObject>(GetStockObject(SYSTEM_FONT));
}

void SetDefaultFontFamily(const char* family) {
    const std::lock_guard lock(Typefaces::Get().mutex);
    Typefaces::Get().defaultFamily = family;
}

std::future<void> PrepareFonts() {
    return std::async(std::launch::async, [] {
        Typefaces& typefaces = Typefaces::Get();
        const std::lock_guard lock(typefaces.mutex);
        typefaces.Find(typefaces.defaultFamily, SkFontStyle());
    });
}

const FontMetrics& GetFontMetrics(HFONT font) { return FindFont(font).face->metrics; }

int MeasureText(HFONT font, std::wstring_view text) {
    FontFace& face = *FindFont(font).face;
    int width = 0;
    for (const wchar_t c : text) width += face.Get(c).advance;
    return width;
}

size_t FitText(HFONT font, std::wstring_view text, int available, int* widths) {
    FontFace& face = *FindFont(font).face;
    int width = 0;
    for (size_t i = 0; i < text.size(); ++i) {
        width += face.Get(text[i]).advance;
        if (width > available) return i;
        if (widths) widths[i] = width;
    }
    return text.size();
}

void DrawTextRun(SkCanvas* canvas, HFONT handle, std::wstring_view text, SkScalar x, SkScalar baseline,
                 SkColor color) {
    const FontObject& font = FindFont(handle);
    FontFace& face = *font.face;
    if (!canvas || text.empty()) return;
    const int left = static_cast<int>(x), line = static_cast<int>(baseline);
    const bool isPlain = !font.angle && !face.underline && !face.strikeOut && x == left && baseline == line;
    if (isPlain && face.DrawDirectly(*canvas, text, left, line, color)) return;

    SkPaint paint;
    paint.setColor(color);
    if (font.angle) {
        canvas->save();
        canvas->rotate(static_cast<SkScalar>(-font.angle), x, baseline);
    }

    constexpr size_t longest = 128;
    SkGlyphID ids[longest];
    SkPoint positions[longest];
    int position = 0;
    for (size_t i = 0; i < text.size();) {
        int count = 0;
        uint16_t run = 0;
        for (; i < text.size() && count < static_cast<int>(longest); ++i) {
            const Glyph glyph = face.Get(text[i]);
            if (glyph.state == Glyph::Shown) {
                if (count && glyph.face != run) break;
                run = glyph.face;
                ids[count] = glyph.id;
                positions[count++] = {static_cast<SkScalar>(position), 0};
            }
            position += glyph.advance;
        }
        if (!count) continue;
        if (run)
            canvas->drawGlyphs(count, ids, positions, {x, baseline},
                               Typefaces::Get().Substitute(face.font, run), paint);
        else
            canvas->drawGlyphs(count, ids, positions, {x, baseline}, face.font, paint);
    }
    const auto drawLine = [&](SkScalar y) {
        canvas->drawRect(SkRect::MakeXYWH(x, y, static_cast<SkScalar>(position), 1), paint);
    };
    if (face.underline) drawLine(baseline + 1);
    if (face.strikeOut) drawLine(std::floor(baseline - static_cast<SkScalar>(face.metrics.ascent) * 0.3f));
    if (font.angle) canvas->restore();
}

}  // namespace TmsDrawing
