#include "platform/drawing/text.h"

#include <array>
#include <unordered_map>

#include "include/core/SkFontMetrics.h"
#include "include/core/SkFontMgr.h"
#include "include/core/SkTypeface.h"
#include "platform/drawing/objects.h"
#include "platform/kernel/process.h"
#include "platform/kernel/text.h"

namespace TmsDrawing {

namespace {

// Finding a face takes milliseconds, so each is looked for once.
struct Typefaces {
    std::mutex lock;
    std::string defaultFamily = "DejaVu Sans";
    std::map<std::pair<std::string, int>, sk_sp<SkTypeface>> faces;
    std::map<std::pair<wchar_t, int>, sk_sp<SkTypeface>> substitutes;  // for characters that a face lacks
};
Typefaces& GetTypefaces() {
    static auto* const typefaces = new Typefaces;
    return *typefaces;
}
int StyleKey(const SkFontStyle& style) { return style.weight() * 10 + style.slant(); }

sk_sp<SkTypeface> FindTypeface(const std::string& family, const SkFontStyle& style) {
    Typefaces& typefaces = GetTypefaces();
    auto& face = typefaces.faces[{family, StyleKey(style)}];
    if (face) return face;
    const auto manager = SkFontMgr::RefDefault();
    face.reset(manager->matchFamilyStyle(family.c_str(), style));
    if (!face && family != typefaces.defaultFamily) return face = FindTypeface(typefaces.defaultFamily, style);
    if (!face) face = SkTypeface::MakeFromName(nullptr, style);
    if (!face || face->countGlyphs() == 0) OutputDebugStringW(L"No font is installed: texts stay invisible.\n");
    return face;
}

struct Glyph {
    SkGlyphID id = 0;
    uint16_t face = 0;  // 0 the font's own, else a substitute
    int16_t advance = -1;  // -1: not looked up yet
};

}  // namespace

// One face in one size, with the widths that were asked for.
struct FontFace {
    std::vector<SkFont> fonts;  // the first is the font's own
    FontMetrics metrics;
    bool underline = false;
    bool strikeOut = false;
    SkScalar underlinePosition = 1;

    const Glyph& Get(wchar_t c) {
        Glyph& glyph = static_cast<size_t>(c) < common.size() ? common[static_cast<size_t>(c)] : others[c];
        if (glyph.advance < 0) Find(c, glyph);
        return glyph;
    }

private:
    void Find(wchar_t c, Glyph& glyph) {
        const bool invisible = c < 32 || (c >= 0x200B && c <= 0x200F) || c == 0xFEFF;
        glyph.id = invisible ? 0 : fonts[0].unicharToGlyph(c);
        if (!glyph.id && !invisible) {
            Typefaces& typefaces = GetTypefaces();
            std::lock_guard lock(typefaces.lock);
            const SkFontStyle style = fonts[0].getTypeface()->fontStyle();
            auto [entry, isNew] = typefaces.substitutes.try_emplace({c, StyleKey(style)});
            if (isNew) entry->second.reset(SkFontMgr::RefDefault()->matchFamilyStyleCharacter(nullptr, style, nullptr, 0, c));
            if (entry->second) {
                size_t face = 1;
                while (face < fonts.size() && fonts[face].getTypeface() != entry->second.get()) ++face;
                if (face == fonts.size()) {
                    fonts.push_back(fonts[0]);
                    fonts.back().setTypeface(entry->second);
                }
                glyph.face = static_cast<uint16_t>(face);
                glyph.id = fonts[face].unicharToGlyph(c);
            }
        }
        SkScalar width = 0;
        if (!invisible) fonts[glyph.face].getWidths(&glyph.id, 1, &width);
        glyph.advance = static_cast<int16_t>(std::lround(width));
    }

    std::array<Glyph, 0x250> common;
    std::unordered_map<wchar_t, Glyph> others;
};

std::shared_ptr<FontFace> MakeFace(const LOGFONTW& record) {
    Typefaces& typefaces = GetTypefaces();
    std::lock_guard lock(typefaces.lock);

    std::wstring name(record.lfFaceName, wcsnlen(record.lfFaceName, LF_FACESIZE));
    const std::string family =
        name.empty() || name.starts_with(L"MS Shell Dlg") ? typefaces.defaultFamily : TmsKernel::ToUtf8(name);
    const SkFontStyle style(record.lfWeight ? record.lfWeight : 400, SkFontStyle::kNormal_Width,
                            record.lfItalic ? SkFontStyle::kOblique_Slant : SkFontStyle::kUpright_Slant);

    auto face = std::make_shared<FontFace>();
    SkFont font(FindTypeface(family, style));
    font.setEdging(SkFont::Edging::kAntiAlias);
    font.setHinting(SkFontHinting::kNormal);
    font.setSubpixel(false);
    SkFontMetrics metrics;
    if (record.lfHeight > 0) {  // the height of a line: letters are smaller
        font.setSize(100);
        font.getMetrics(&metrics);
        const SkScalar line = metrics.fDescent - metrics.fAscent;
        font.setSize(line > 0 ? record.lfHeight * 100 / line : static_cast<SkScalar>(record.lfHeight));
    } else {
        font.setSize(record.lfHeight < 0 ? static_cast<SkScalar>(-record.lfHeight) : 12);
    }
    font.getMetrics(&metrics);
    face->fonts.push_back(font);
    face->metrics.ascent = static_cast<int>(std::lround(-metrics.fAscent));
    face->metrics.descent = static_cast<int>(std::lround(metrics.fDescent));
    // A line has the height asked for, or a third more than its letters, so that texts of several lines can breathe.
    const int line = record.lfHeight > 0 ? record.lfHeight : static_cast<int>(std::lround(font.getSize() * 4 / 3));
    face->metrics.ascent = std::max(line - face->metrics.descent, record.lfHeight > 0 ? 0 : face->metrics.ascent);
    face->underline = record.lfUnderline;
    face->strikeOut = record.lfStrikeOut;
    return face;
}

const FontObject& FindFont(HFONT font) {
    const auto* object = Find<FontObject>(font);
    return object ? *object : *Find<FontObject>(GetStockObject(SYSTEM_FONT));
}

void SetDefaultFontFamily(const char* family) {
    std::lock_guard lock(GetTypefaces().lock);
    GetTypefaces().defaultFamily = family;
}

const FontMetrics& GetFontMetrics(HFONT font) {
    FontFace& face = *FindFont(font).face;
    if (!face.metrics.averageWidth) {
        int width = 0;
        for (wchar_t c = L'A'; c <= L'Z'; ++c) width += face.Get(c).advance + face.Get(static_cast<wchar_t>(c + 32)).advance;
        face.metrics.averageWidth = std::max((width / 26 + 1) / 2, 1);
    }
    return face.metrics;
}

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

void DrawTextRun(SkCanvas* canvas, HFONT handle, std::wstring_view text, SkScalar x, SkScalar baseline, SkColor color) {
    const FontObject& font = FindFont(handle);
    FontFace& face = *font.face;
    if (!canvas || text.empty()) return;

    SkPaint paint;
    paint.setColor(color);
    if (font.angle) {
        canvas->save();
        canvas->rotate(static_cast<SkScalar>(-font.angle), x, baseline);
    }

    constexpr size_t kShort = 128;
    SkGlyphID ids[kShort];
    SkPoint positions[kShort];
    SkScalar position = 0;
    size_t i = 0;
    while (i < text.size()) {
        size_t count = 0;
        const uint16_t run = face.Get(text[i]).face;
        for (; i < text.size() && count < kShort; ++i) {
            const Glyph& glyph = face.Get(text[i]);
            if (glyph.face != run) break;
            if (glyph.id) {
                ids[count] = glyph.id;
                positions[count++] = {position, 0};
            }
            position += glyph.advance;
        }
        if (count) canvas->drawGlyphs(static_cast<int>(count), ids, positions, {x, baseline}, face.fonts[run], paint);
    }
    const auto line = [&](SkScalar y) { canvas->drawRect(SkRect::MakeXYWH(x, y, position, 1), paint); };
    if (face.underline) line(baseline + 1);
    if (face.strikeOut) line(std::floor(baseline - face.metrics.ascent * 0.3f));
    if (font.angle) canvas->restore();
}

namespace {

// A text as `DrawText` lays it out.
struct Line {
    std::wstring text;
    std::vector<size_t> underlined;  // letters after "&"
    int width = 0;
};

class TextLayout {
public:
    TextLayout(HFONT font, std::wstring_view text, int width, UINT format) : font(font), format(format) {
        tab = GetFontMetrics(font).averageWidth * (format & DT_TABSTOP ? (format >> 8 & 0xFF) : 8);
        if (tab <= 0) tab = 1;
        SplitLines(text);
        if (format & DT_WORDBREAK && !(format & DT_SINGLELINE)) Wrap(width);
        for (auto& line : lines) {
            line.width = Measure(line.text);
            if (format & (DT_END_ELLIPSIS | DT_PATH_ELLIPSIS) && line.width > width) Shorten(line, width);
        }
    }

    int GetWidth() const {
        int width = 0;
        for (const auto& line : lines) width = std::max(width, line.width);
        return width;
    }
    const std::vector<Line>& GetLines() const { return lines; }

    // Pieces between tabs with where they begin.
    template <class F>
    void ForEachPiece(const std::wstring& text, F&& visit) const {
        int x = 0;
        size_t start = 0;
        for (;;) {
            const size_t end = format & (DT_EXPANDTABS | DT_TABSTOP) ? text.find(L'\t', start) : std::wstring::npos;
            const auto piece = std::wstring_view(text).substr(start, end == std::wstring::npos ? end : end - start);
            visit(piece, x, start);
            x += MeasureText(font, piece);
            if (end == std::wstring::npos) break;
            x = (x / tab + 1) * tab;
            start = end + 1;
        }
        width = x;
    }
    int Measure(const std::wstring& text) const {
        ForEachPiece(text, [](auto, int, size_t) {});
        return width;
    }

private:
    void SplitLines(std::wstring_view text) {
        lines.emplace_back();
        for (size_t i = 0; i < text.size(); ++i) {
            wchar_t c = text[i];
            if (!(format & DT_SINGLELINE) && (c == L'\n' || c == L'\r')) {
                if (c == L'\r' && i + 1 < text.size() && text[i + 1] == L'\n') ++i;
                lines.emplace_back();
                continue;
            }
            if (c == L'&' && !(format & DT_NOPREFIX)) {
                if (++i == text.size()) break;
                c = text[i];
                if (c != L'&') lines.back().underlined.push_back(lines.back().text.size());
            }
            lines.back().text += c;
        }
    }
    void Wrap(int available) {
        std::vector<Line> wrapped;
        for (const auto& line : lines) {
            size_t start = 0;
            while (Measure(line.text.substr(start)) > available) {
                // The last blank before the edge, or the first one after it: a word stays whole.
                size_t end = start + FitText(font, std::wstring_view(line.text).substr(start), available);
                size_t blank = line.text.rfind(L' ', end);
                if (blank == std::wstring::npos || blank <= start) blank = line.text.find(L' ', start + 1);
                if (blank == std::wstring::npos) break;
                Cut(line, start, blank, wrapped);
                start = line.text.find_first_not_of(L' ', blank);
                if (start == std::wstring::npos) break;
            }
            if (start != std::wstring::npos) Cut(line, start, line.text.size(), wrapped);
        }
        lines = std::move(wrapped);
    }
    static void Cut(const Line& line, size_t start, size_t end, std::vector<Line>& out) {
        Line part;
        part.text = line.text.substr(start, end - start);
        for (const size_t mark : line.underlined)
            if (mark >= start && mark < end) part.underlined.push_back(mark - start);
        out.push_back(std::move(part));
    }
    void Shorten(Line& line, int available) const {
        const int dots = MeasureText(font, L"\u2026");
        if (format & DT_PATH_ELLIPSIS) {
            const size_t name = line.text.find_last_of(L"\\/");
            if (name != std::wstring::npos && name > 0) {
                const std::wstring end = line.text.substr(name);
                const size_t fit = FitText(font, line.text, std::max(available - dots - MeasureText(font, end), 0));
                if (fit > 0 || MeasureText(font, end) + dots <= available) {
                    line.text = line.text.substr(0, fit) + L"\u2026" + end;
                    line.width = Measure(line.text);
                    return;
                }
            }
        }
        line.text = line.text.substr(0, FitText(font, line.text, std::max(available - dots, 0))) + L"\u2026";
        std::erase_if(line.underlined, [&](size_t mark) { return mark + 1 >= line.text.size(); });
        line.width = Measure(line.text);
    }

    HFONT font;
    UINT format;
    int tab;
    std::vector<Line> lines;
    mutable int width = 0;
};

}  // namespace
}  // namespace TmsDrawing

using namespace TmsDrawing;

static std::wstring_view View(const wchar_t* text, int count) {
    if (!text) return {};
    return count < 0 ? std::wstring_view(text) : std::wstring_view(text, static_cast<size_t>(count));
}

int DrawTextW(HDC dc, const wchar_t* text, int count, RECT* rect, UINT format) {
    const auto* context = Find<ContextObject>(dc);
    if (!context || !rect || !text) return 0;
    if (format & DT_TABSTOP) format = (format & 0xFFFF) | DT_EXPANDTABS;
    // With a tab width in bits 8 to 15 these are no flags.
    const UINT flags = format & DT_TABSTOP ? format & 0xFF : format;

    const HFONT font = context->state.font;
    const int lineHeight = GetFontMetrics(font).GetHeight();
    const TextLayout layout(font, View(text, count), rect->right - rect->left,
                            format & DT_TABSTOP ? format : flags);
    const int height = lineHeight * static_cast<int>(layout.GetLines().size());
    if (flags & DT_CALCRECT) {
        const int width = layout.GetWidth();
        if (!(flags & DT_WORDBREAK) || flags & DT_SINGLELINE || width > rect->right - rect->left) rect->right = rect->left + width;
        rect->bottom = rect->top + height;
        return height;
    }

    Drawing drawing(dc);
    if (!drawing) return 0;
    int y = rect->top;
    if (flags & DT_SINGLELINE) {
        if (flags & DT_VCENTER) y = rect->top + (rect->bottom - rect->top - height) / 2;
        else if (flags & DT_BOTTOM) y = rect->bottom - height;
    }
    const bool clips = !(flags & DT_NOCLIP) && (layout.GetWidth() > rect->right - rect->left || y < rect->top || y + height > rect->bottom);
    if (clips) {
        drawing->save();
        drawing->clipIRect(ToSk(*rect));
    }
    SkPaint ground;
    ground.setColor(Opaque(context->state.bkColor));
    const SkColor color = Opaque(context->state.textColor);
    const int ascent = GetFontMetrics(font).ascent;
    for (const auto& line : layout.GetLines()) {
        if (flags & DT_EDITCONTROL && y + lineHeight > rect->bottom && y > rect->top) break;
        int x = rect->left;
        if (flags & DT_CENTER) x += (rect->right - rect->left - line.width) / 2;
        else if (flags & DT_RIGHT) x = rect->right - line.width;
        if (context->state.bkMode == OPAQUE) drawing->drawIRect(SkIRect::MakeXYWH(x, y, line.width, lineHeight), ground);
        layout.ForEachPiece(line.text, [&](std::wstring_view piece, int offset, size_t start) {
            DrawTextRun(drawing.GetCanvas(), font, piece, static_cast<SkScalar>(x + offset), static_cast<SkScalar>(y + ascent), color);
            for (const size_t mark : line.underlined) {
                if (mark < start || mark >= start + piece.size()) continue;
                const int left = x + offset + MeasureText(font, piece.substr(0, mark - start));
                SkPaint underline;
                underline.setColor(color);
                drawing->drawIRect(SkIRect::MakeXYWH(left, y + ascent + 1, MeasureText(font, piece.substr(mark - start, 1)), 1), underline);
            }
        });
        y += lineHeight;
    }
    if (clips) drawing->restore();
    drawing.Touch(clips ? ToSk(*rect) : SkIRect::MakeLTRB(rect->left, rect->top, rect->right, std::max<int>(y, rect->bottom)).makeOutset(2, 0));
    return height;
}

BOOL TextOutW(HDC dc, int x, int y, const wchar_t* text, int count) {
    return ExtTextOutW(dc, x, y, 0, nullptr, text, static_cast<UINT>(View(text, count).size()), nullptr);
}

BOOL ExtTextOutW(HDC dc, int x, int y, UINT options, const RECT* rect, const wchar_t* text, UINT count, const int* widths) {
    Drawing drawing(dc);
    if (!drawing) return FALSE;
    const ContextState& state = drawing.State();
    SkPaint ground;
    ground.setColor(Opaque(state.bkColor));
    if (options & ETO_OPAQUE && rect) {
        drawing->drawIRect(ToSk(*rect), ground);
        drawing.Touch(ToSk(*rect));
    }
    if (!text || !count) return TRUE;

    const std::wstring_view view(text, count);
    const FontMetrics& metrics = GetFontMetrics(state.font);
    const bool turned = FindFont(state.font).angle != 0;
    const int width = MeasureText(state.font, view);
    if ((state.textAlign & TA_CENTER) == TA_CENTER) x -= width / 2;
    else if (state.textAlign & TA_RIGHT) x -= width;
    int baseline = y + metrics.ascent;
    if ((state.textAlign & TA_BASELINE) == TA_BASELINE) baseline = y;
    else if (state.textAlign & TA_BOTTOM) baseline = y - metrics.descent;

    const bool clips = options & ETO_CLIPPED && rect;
    if (clips) {
        drawing->save();
        drawing->clipIRect(ToSk(*rect));
    }
    const SkColor color = Opaque(state.textColor);
    if (turned) {
        // The point is the corner where the text starts: its line stands beside it, in the direction of writing.
        const int angle = FindFont(state.font).angle;
        const double radians = angle * M_PI / 180;
        const auto sx = static_cast<SkScalar>(x + std::lround(std::sin(radians) * metrics.ascent));
        const auto sy = static_cast<SkScalar>(y + std::lround(std::cos(radians) * metrics.ascent));
        DrawTextRun(drawing.GetCanvas(), state.font, view, sx, sy, color);
        const int reach = width + metrics.GetHeight();
        drawing.Touch(SkIRect::MakeLTRB(x - reach, y - reach, x + reach, y + reach));
    } else {
        if (state.bkMode == OPAQUE && !(options & ETO_OPAQUE))
            drawing->drawIRect(SkIRect::MakeXYWH(x, baseline - metrics.ascent, width, metrics.GetHeight()), ground);
        if (widths) {
            int left = x;
            for (size_t i = 0; i < view.size(); left += widths[i++])
                DrawTextRun(drawing.GetCanvas(), state.font, view.substr(i, 1), static_cast<SkScalar>(left), static_cast<SkScalar>(baseline), color);
            drawing.Touch(SkIRect::MakeLTRB(x, baseline - metrics.ascent, left, baseline + metrics.descent));
        } else {
            DrawTextRun(drawing.GetCanvas(), state.font, view, static_cast<SkScalar>(x), static_cast<SkScalar>(baseline), color);
            drawing.Touch(SkIRect::MakeXYWH(x - 2, baseline - metrics.ascent, width + 4, metrics.GetHeight()));
        }
    }
    if (clips) drawing->restore();
    return TRUE;
}

BOOL GetTextExtentPoint32W(HDC dc, const wchar_t* text, int count, SIZE* size) {
    const auto* context = Find<ContextObject>(dc);
    if (!context || !size) return FALSE;
    *size = {MeasureText(context->state.font, View(text, count)), GetFontMetrics(context->state.font).GetHeight()};
    return TRUE;
}

BOOL GetTextExtentExPointW(HDC dc, const wchar_t* text, int count, int available, int* fit, int* widths, SIZE* size) {
    const auto* context = Find<ContextObject>(dc);
    if (!context) return FALSE;
    const std::wstring_view view = View(text, count);
    if (fit) *fit = static_cast<int>(FitText(context->state.font, view, available, widths));
    else if (widths) FitText(context->state.font, view, INT32_MAX, widths);
    return !size || GetTextExtentPoint32W(dc, text, count, size);
}

BOOL GetTextMetricsW(HDC dc, TEXTMETRICW* metrics) {
    const auto* context = Find<ContextObject>(dc);
    if (!context || !metrics) return FALSE;
    const FontMetrics& font = GetFontMetrics(context->state.font);
    *metrics = {font.GetHeight(), font.ascent, font.descent, 0, 0, font.averageWidth, font.averageWidth * 3,
                FindFont(context->state.font).record.lfWeight, 0};
    return TRUE;
}
