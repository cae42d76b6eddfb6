// Draws texts in rectangles or at points, measures them, and shortens them with an ellipsis.
#include "platform/drawing/text.h"

#include "platform/drawing/objects.h"
#include "platform/drawing/shaped-text.h"
#include "platform/drawing/text-breaks.h"

#include <algorithm>
#include <deque>
#include <numeric>
#include <vector>

namespace TmsDrawing {
namespace {

constexpr int kOverhang = 2;  // letters may reach a little beyond their width

// `text` is a view of the caller's text, or of a copy if mnemonics were removed or the line was shortened.
struct Line {
    std::wstring_view text;
    size_t begin;  // index in TextLayout::fullText
    Reading reading;
    int width = 0;
};

// A text as `DrawText` lays it out.
class TextLayout {
public:
    // Mnemonics are removed first, because all later indices and widths refer to the text without
    // them. Then the text is split at line breaks, each paragraph is wrapped if wanted, and
    // finally the lines are measured and shortened.
    TextLayout(HFONT font, std::wstring_view text, int available, UINT flags, int tabCharacters)
        : font(font), fullText(text), expandsTabs(flags & DT_EXPANDTABS) {
        // Breaks words only if several letters fit on a line: a column of single letters is unreadable.
        breaksWords = flags & DT_BREAKWORDS && available >= 8 * GetFontMetrics(font).averageWidth;
        // At least 1, because ForEachPiece divides by it.
        tab = std::max(GetFontMetrics(font).averageWidth * tabCharacters, 1);
        if (!(flags & DT_NOPREFIX) && text.find(L'&') != text.npos) fullText = RemoveMnemonics(text);

        const bool isSingleLine = flags & DT_SINGLELINE;
        const bool wraps = flags & DT_WORDBREAK && !isSingleLine;
        // When only the size is calculated, the lines keep their full width.
        const bool shortens = flags & (DT_END_ELLIPSIS | DT_PATH_ELLIPSIS) && !(flags & DT_CALCRECT);
        size_t begin = 0;
        // Runs at least once, so even an empty text has one line. A line break at the very end
        // adds no further line: "a\n" gives one line, "a\n\nb" gives three.
        do {
            const size_t end = isSingleLine
                                   ? fullText.size()
                                   : std::min(fullText.find_first_of(L"\r\n", begin), fullText.size());
            if (wraps)
                Wrap(begin, end, available);
            else
                AddLine(begin, end);
            begin = fullText.substr(end).starts_with(L"\r\n") ? end + 2 : end + 1;
        } while (begin < fullText.size());
        for (Line& line : lines) {
            line.width = Measure(line.text, 0);
            if (shortens && line.width > available) Shorten(line, available, flags & DT_PATH_ELLIPSIS);
        }
    }

    const std::vector<Line>& GetLines() const { return lines; }
    // Needs at least one line, which the constructor guarantees.
    int GetWidth() const { return std::ranges::max(lines, {}, &Line::width).width; }

    void Draw(SkCanvas* canvas, const Line& line, int x, int baseline, SkColor color) const {
        ForEachPiece(line.text, 0, [&](std::wstring_view piece, int offset) {
            const int left = x + offset;
            DrawTextRun(canvas, font, piece, static_cast<SkScalar>(left), static_cast<SkScalar>(baseline),
                        color, line.reading);
            // The piece is a view into the line, so the distance between their pointers, added to
            // the start of the line, gives its index in `fullText`.
            const size_t begin = line.begin + static_cast<size_t>(piece.data() - line.text.data());
            for (const size_t mark : underlined)
                if (mark >= begin && mark < begin + piece.size() && piece[mark - begin] == fullText[mark])
                    UnderlineLetter(canvas, font, piece, mark - begin, left, baseline, color, line.reading);
        });
    }

private:
    // Removes the "&" of mnemonics and records which letters are underlined. "&&" becomes "&".
    std::wstring_view RemoveMnemonics(std::wstring_view text) {
        plain.reserve(text.size());
        // "&File && more" becomes "File & more", with index 0 underlined.
        for (size_t i = 0; i < text.size(); ++i) {
            if (text[i] == L'&') {
                // A single "&" at the end is dropped.
                if (++i == text.size()) break;
                if (text[i] != L'&') underlined.push_back(plain.size());
            }
            plain += text[i];
        }
        return plain;
    }
    void AddLine(size_t begin, size_t end, Reading reading = Reading::Automatic) {
        lines.push_back({fullText.substr(begin, end - begin), begin, reading});
    }

    // Returns the x at which `text` ends if it begins at `x`. Both count from the start of the line.
    int Measure(std::wstring_view text, int x) const {
        // Without tabs, the whole text can be measured at once.
        if (!expandsTabs || text.find(L'\t') == text.npos) return x + MeasureText(font, text);
        return ForEachPiece(text, x, [](auto, int) {});
    }
    // Calls `visit` with each piece between tabs and its x. Returns where the last piece ends.
    template <class F>
    int ForEachPiece(std::wstring_view text, int x, F visit) const {
        for (;;) {
            // Without DT_EXPANDTABS the whole text is one piece, and tabs are left to the shaper.
            const size_t end = expandsTabs ? text.find(L'\t') : text.npos;
            const std::wstring_view piece = text.substr(0, end);
            visit(piece, x);
            x += MeasureText(font, piece);
            if (end == text.npos) return x;
            // Moves to the next tab stop, even if `x` is already on one: with a tab of 40, both 40
            // and 41 lead to 80.
            x = (x / tab + 1) * tab;
            text.remove_prefix(end + 1);
        }
    }

    void Wrap(size_t begin, size_t end, int available) {
        const std::wstring_view text = fullText.substr(begin, end - begin);
        // The x passed to Measure matters for tabs, whose width depends on where they begin in the
        // line.
        const std::vector<TextPart> ranges = BreakLines(font, text, available, breaksWords,
                                                        [&](auto part, int x) { return Measure(part, x); });
        // All lines of a wrapped paragraph share its reading, although a later line may begin with
        // a word of another script. A paragraph that fits on one line can be left to Automatic,
        // which looks at the same text.
        const Reading reading = ranges.size() > 1 ? FindReading(text) : Reading::Automatic;
        for (const TextPart& line : ranges) AddLine(begin + line.begin, begin + line.end, reading);
    }

    // Replaces the view with one of the shortened copy. `begin` is kept, so letters before the
    // ellipsis still match their indices in `fullText`.
    void Shorten(Line& line, int available, bool isPath) {
        line.reading = FindReading(line.text);  // before shortening, which may cut off the first letter
        line.text = shortened.emplace_back(
            ShortenText(font, line.text, available, isPath ? Ellipsis::BeforeName : Ellipsis::AtEnd));
        line.width = Measure(line.text, 0);
    }

    HFONT font;
    std::wstring_view fullText;  // without the "&" of mnemonics
    bool expandsTabs, breaksWords;
    int tab;
    // Must not change after RemoveMnemonics, because `fullText` and the lines are views into it.
    std::wstring plain;
    // A deque, because its elements stay in place when others are added at the end. In a vector,
    // growth would move the strings and leave the views of earlier lines dangling.
    std::deque<std::wstring> shortened;
    std::vector<size_t> underlined;  // indices in `fullText`
    std::vector<Line> lines;
};

// A line without any letter does not count as read from the right.
bool IsFromRight(const Line& line) {
    return (line.reading == Reading::Automatic ? FindReading(line.text) : line.reading) == Reading::FromRight;
}

// A negative count means that the text ends with a zero character. A null text gives an empty
// view.
std::wstring_view View(const wchar_t* text, int count) {
    if (!text) return {};
    return count < 0 ? std::wstring_view(text) : std::wstring_view(text, static_cast<size_t>(count));
}

}  // namespace

// Puts the result together from the text before `beginning`, the ellipsis, and the text from
// `ending` on. The ending is chosen first, and the beginning gets the room that remains.
std::wstring ShortenText(HFONT font, std::wstring_view text, int width, Ellipsis place) {
    if (MeasureText(font, text) <= width) return std::wstring(text);
    constexpr std::wstring_view ellipsis = L"\u2026";
    const int room = width - MeasureText(font, ellipsis);
    // Not even the ellipsis fits with anything beside it, so the text is just cut off.
    if (room <= 0) return std::wstring(text.substr(0, FitText(font, text, width)));

    size_t ending = text.size();
    if (place == Ellipsis::InMiddle) {
        // Moves the ending back by one character at a time while it fits in half of the room. This
        // stops at position 0 at the latest, because the whole text is wider than `width`.
        for (size_t next = ending; MeasureText(font, text.substr(next)) <= room / 2;
             next = PreviousCharacter(text, next))
            ending = next;
        // Leaves out blanks directly after the ellipsis. The loop below does the same for those
        // before it.
        ending = std::min(text.find_first_not_of(L' ', ending), text.size());
    } else if (place == Ellipsis::BeforeName) {
        // The separator belongs to the name, so a path may become "C:\\d…\\file.txt". If the name
        // does not fit, `ending` remains at the end of the text and the ellipsis comes last.
        const size_t name = text.find_last_of(L"\\/");
        if (name != text.npos && MeasureText(font, text.substr(name)) <= room) ending = name;
    }
    // With a width of 100, an ellipsis of 10 and an ending of 30, the beginning may take 60.
    size_t beginning = FitText(font, text, room - MeasureText(font, text.substr(ending)));
    for (;;) {
        while (beginning > 0 && text[beginning - 1] == L' ') --beginning;
        std::wstring made(text.substr(0, beginning));
        made.append(ellipsis).append(text.substr(ending));
        // The text may still be too wide: letters change their form, and with it their width, where a word is
        // cut.
        if (!beginning || MeasureText(font, made) <= width) return made;
        // Steps back by a whole character, so that a letter is not separated from its marks. At 0
        // the loop ends, whether or not the result fits.
        beginning = PreviousCharacter(text, beginning);
    }
}

void UnderlineLetter(SkCanvas* canvas, HFONT font, std::wstring_view text, size_t letter, int x, int baseline,
                     SkColor color, Reading reading) {
    const int thickness = std::max(GetFontMetrics(font).GetHeight() / 16, 1);
    SkPaint paint;
    paint.setColor(color);
    // The whole text is shaped, not the letter alone, because its neighbours influence its place
    // and form.
    for (const auto& [left, right] : ShapedText(font, text, reading).GetSpans(letter, letter + 1))
        canvas->drawIRect(
            SkIRect::MakeLTRB(x + left, baseline + thickness, x + right, baseline + 2 * thickness), paint);
}

}  // namespace TmsDrawing

using namespace TmsDrawing;

// Returns the height of all lines, also when nothing can be drawn, but 0 without a context or
// rectangle. With DT_CALCRECT it only adjusts `rect`.
int DrawTextW(HDC dc, const wchar_t* text, int count, RECT* rect, UINT format) {
    const auto* context = FindContext(dc);
    if (!context || !rect) return 0;
    const bool hasTabWidth = format & DT_TABSTOP;
    // With DT_TABSTOP, bits 8 to 15 hold the tab width. They are cleared here, since they would
    // otherwise be taken for flags such as DT_NOCLIP or DT_CALCRECT.
    const UINT flags = hasTabWidth ? (format & ~0xFF00u) | DT_EXPANDTABS : format;
    const int width = rect->right - rect->left;
    const HFONT font = context->state.font;
    const FontMetrics& metrics = GetFontMetrics(font);
    const TextLayout layout(font, View(text, count), width, flags, hasTabWidth ? format >> 8 & 0xFF : 8);
    const int lineHeight = metrics.GetHeight();
    const int height = lineHeight * static_cast<int>(layout.GetLines().size());

    if (flags & DT_CALCRECT) {
        // Wrapped text keeps the width of the rectangle, unless a line is wider, for example
        // because of a long word. In other cases the right side moves to the end of the widest
        // line.
        const bool keepsWidth =
            flags & DT_WORDBREAK && !(flags & DT_SINGLELINE) && layout.GetWidth() <= width;
        if (!keepsWidth) rect->right = rect->left + layout.GetWidth();
        rect->bottom = rect->top + height;
        return height;
    }

    Drawing drawing(dc);
    if (!drawing) return height;
    int y = rect->top;
    // Vertical alignment applies to single lines only. Other text begins at the top.
    if (flags & DT_SINGLELINE) {
        if (flags & DT_VCENTER)
            y += (rect->bottom - rect->top - height) / 2;
        else if (flags & DT_BOTTOM)
            y = rect->bottom - height;
    }
    // Clipping is set up only if the text, by its measured size, extends beyond the rectangle.
    const bool clips =
        !(flags & DT_NOCLIP) && (layout.GetWidth() > width || y < rect->top || y + height > rect->bottom);
    if (clips) {
        drawing->save();
        drawing->clipIRect(ToSk(*rect));
    }
    const SkColor color = Opaque(context->state.textColor);
    for (const Line& line : layout.GetLines()) {
        // Leaves out a last line that would be visible only in part, but draws the first line even
        // if the rectangle is too low for it.
        if (flags & DT_EDITCONTROL && y + lineHeight > rect->bottom && y > rect->top) break;
        int x = rect->left;
        if (flags & DT_CENTER)
            x += (width - line.width) / 2;
        else if (flags & DT_RIGHT || (flags & DT_READINGSIDE && IsFromRight(line)))
            x += width - line.width;
        const SkIRect place = SkIRect::MakeXYWH(x, y, line.width, lineHeight);
        if (context->state.bkMode == OPAQUE) {
            SkPaint ground;
            ground.setColor(Opaque(context->state.bkColor));
            drawing->drawIRect(place, ground);
        }
        layout.Draw(drawing.GetCanvas(), line, x, y + metrics.ascent, color);
        // The area reported as drawn includes the overhang but stays within the clip. A line
        // completely outside the rectangle reports nothing.
        SkIRect touched = place.makeOutset(kOverhang, 0);
        if (!clips || touched.intersect(ToSk(*rect))) drawing.AddDrawnArea(touched);
        y += lineHeight;
    }
    if (clips) drawing->restore();
    return height;
}

// `x` and `y` are a reference point, and the alignment of the context decides which part of the
// text lies there. The calls for the background come first, so that the text is painted over it.
BOOL ExtTextOutW(HDC dc, int x, int y, UINT options, const RECT* rect, const wchar_t* text, UINT count,
                 const int* widths) {
    Drawing drawing(dc);
    if (!drawing) return FALSE;
    const ContextState& state = drawing.State();
    SkPaint ground;
    ground.setColor(Opaque(state.bkColor));
    if (options & ETO_OPAQUE && rect) {
        drawing->drawIRect(ToSk(*rect), ground);
        drawing.AddDrawnArea(ToSk(*rect));
    }
    // A call without text is valid and may serve just to fill the rectangle.
    if (!text || !count) return TRUE;

    const std::wstring_view view(text, count);
    const FontMetrics& metrics = GetFontMetrics(state.font);
    const int width = widths ? std::accumulate(widths, widths + count, 0) : MeasureText(state.font, view);
    const int angle = FindFont(state.font).angle;
    // TA_CENTER contains the bit of TA_RIGHT, and TA_BASELINE that of TA_BOTTOM. Therefore all
    // bits of the combined values are compared, and before the single ones.
    if ((state.textAlign & TA_CENTER) == TA_CENTER)
        x -= width / 2;
    else if (state.textAlign & TA_RIGHT)
        x -= width;
    int baseline = y + metrics.ascent;
    if ((state.textAlign & TA_BASELINE) == TA_BASELINE)
        baseline = y;
    else if (state.textAlign & TA_BOTTOM)
        baseline = y - metrics.descent;

    const bool clips = options & ETO_CLIPPED && rect;
    if (clips) {
        drawing->save();
        drawing->clipIRect(ToSk(*rect));
    }
    const SkColor color = Opaque(state.textColor);
    const auto draw = [&](std::wstring_view part, int left, int bottom) {
        DrawTextRun(drawing.GetCanvas(), state.font, part, static_cast<SkScalar>(left),
                    static_cast<SkScalar>(bottom), color);
    };
    if (angle) {
        // The point is the corner where the text starts. The baseline is `ascent` away from it, at a right
        // angle to the direction of writing.
        const double radians = angle * M_PI / 180;
        // At 90 degrees with an ascent of 10, the baseline starts 10 to the right of the point and
        // at the same height.
        draw(view, x + static_cast<int>(std::lround(std::sin(radians) * metrics.ascent)),
             y + static_cast<int>(std::lround(std::cos(radians) * metrics.ascent)));
        // A square around the starting point is larger than needed but does not depend on the
        // direction.
        const int reach = width + metrics.GetHeight();
        drawing.AddDrawnArea(SkIRect::MakeLTRB(x - reach, y - reach, x + reach, y + reach));
    } else {
        // Calculated before drawing, because the loop below changes `x`.
        const SkIRect place = SkIRect::MakeXYWH(x, baseline - metrics.ascent, width, metrics.GetHeight());
        // With ETO_OPAQUE, the background is the rectangle of the caller instead of the box around
        // the text.
        if (state.bkMode == OPAQUE && !(options & ETO_OPAQUE)) drawing->drawIRect(place, ground);
        // Given widths place each character separately: from x = 10, widths of 7 and 5 put the
        // first two characters at 10 and 17.
        if (!widths)
            draw(view, x, baseline);
        else
            for (size_t i = 0; i < view.size(); x += widths[i++]) draw(view.substr(i, 1), x, baseline);
        drawing.AddDrawnArea(place.makeOutset(kOverhang, 0));
    }
    if (clips) drawing->restore();
    return TRUE;
}

// The height is that of one line in the current font, whatever the text contains.
BOOL GetTextExtentPoint32W(HDC dc, const wchar_t* text, int count, SIZE* size) {
    const auto* context = FindContext(dc);
    if (!context || !size) return FALSE;
    *size = {MeasureText(context->state.font, View(text, count)),
             GetFontMetrics(context->state.font).GetHeight()};
    return TRUE;
}
