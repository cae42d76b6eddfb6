#include "platform/drawing/shaped-text.h"

#include <fribidi.h>

#include <algorithm>
#include <numeric>

#include "platform/drawing/font-face.h"
#include "platform/drawing/objects.h"
#include "platform/drawing/text-breaks.h"

namespace TmsDrawing {
namespace {

// Below 0x590, where the Hebrew characters begin, no character is read from right to left.
bool IsReadFromRight(wchar_t c) {
    return c >= 0x590 && FRIBIDI_IS_RTL(fribidi_get_bidi_type(static_cast<FriBidiChar>(c)));
}

// Returns the bidi level of each character. An odd level means that the character is read from right to left.
// Empty: all characters are read from left to right. Sets `reading` to the direction of the line.
std::vector<FriBidiLevel> FindLevels(std::wstring_view text, Reading& reading) {
    if (reading != Reading::FromRight && std::ranges::none_of(text, IsReadFromRight)) {
        reading = Reading::FromLeft;
        return {};
    }
    const std::vector<FriBidiChar> characters(text.begin(), text.end());
    const auto count = static_cast<FriBidiStrIndex>(text.size());
    std::vector<FriBidiCharType> types(text.size());
    std::vector<FriBidiBracketType> brackets(text.size());
    fribidi_get_bidi_types(characters.data(), count, types.data());
    fribidi_get_bracket_types(characters.data(), count, types.data(), brackets.data());
    FriBidiParType paragraph = reading == Reading::Automatic  ? FRIBIDI_PAR_ON
                               : reading == Reading::FromLeft ? FRIBIDI_PAR_LTR
                                                              : FRIBIDI_PAR_RTL;
    std::vector<FriBidiLevel> levels(text.size());
    if (!fribidi_get_par_embedding_levels_ex(types.data(), brackets.data(), count, &paragraph, levels.data()))
        return {};
    reading = FRIBIDI_IS_RTL(paragraph) ? Reading::FromRight : Reading::FromLeft;
    // Blanks at the end of a line have the line's direction, so that they stay at its end.
    for (size_t i = text.size(); i > 0 && text[i - 1] == L' '; --i)
        levels[i - 1] = reading == Reading::FromRight;
    return levels;
}

// Returns the indices of the parts in their order on the screen, from left to right. `levels`: the bidi level
// of each part. For each level above 0, neighboring parts with at least this level are put in reverse order.
std::vector<size_t> OrderByLevels(const std::vector<int>& levels) {
    std::vector<size_t> order(levels.size());
    std::iota(order.begin(), order.end(), size_t{0});
    for (int level = levels.empty() ? 0 : std::ranges::max(levels); level > 0; --level)
        for (auto begin = order.begin(); begin != order.end();) {
            const auto isDeeper = [&](size_t i) { return levels[i] >= level; };
            begin = std::find_if(begin, order.end(), isDeeper);
            const auto end = std::find_if_not(begin, order.end(), isDeeper);
            std::reverse(begin, end);
            begin = end;
        }
    return order;
}

}  // namespace

Reading FindReading(std::wstring_view text) {
    for (const wchar_t c : text) {
        const FriBidiCharType type = fribidi_get_bidi_type(static_cast<FriBidiChar>(c));
        if (FRIBIDI_IS_LETTER(type)) return FRIBIDI_IS_RTL(type) ? Reading::FromRight : Reading::FromLeft;
    }
    return Reading::Automatic;
}

std::vector<OrderedPart> OrderOnLine(const std::vector<std::wstring_view>& pieces, Reading reading) {
    std::wstring line;
    for (const std::wstring_view piece : pieces) line += piece;
    const std::vector<FriBidiLevel> levelsOfLine = FindLevels(line, reading);
    if (levelsOfLine.empty()) return {};

    std::vector<OrderedPart> parts, ordered;
    std::vector<int> levels;
    auto level = levelsOfLine.begin();
    for (size_t piece = 0; piece < pieces.size(); ++piece)
        for (size_t i = 0; i < pieces[piece].size(); ++i, ++level) {
            if (i == 0 || *level != levels.back()) {
                parts.push_back({piece, i, i, *level % 2 ? Reading::FromRight : Reading::FromLeft});
                levels.push_back(*level);
            }
            parts.back().end = i + 1;
        }
    for (const size_t i : OrderByLevels(levels)) ordered.push_back(parts[i]);
    return ordered;
}

size_t ShapedText::Part::GetEnd() const { return begin + word->edges.size() - 1; }
int ShapedText::Part::GetRight() const { return left + word->GetWidth(); }
int ShapedText::Part::GetCaretX(size_t position) const {
    const int edge = word->edges[position - begin];
    return level % 2 ? GetRight() - edge : left + edge;
}

ShapedText::ShapedText(HFONT font, std::wstring_view text, Reading reading) : font(font) {
    const std::vector<FriBidiLevel> levels = FindLevels(text, reading);
    isFromRight = reading == Reading::FromRight;
    FontFace& face = *FindFont(font).face;
    const auto levelOf = [&](size_t i) { return levels.empty() ? 0 : levels[i]; };
    constexpr size_t longest = 4096;  // the time for shaping grows faster than the length
    for (size_t begin = 0, end = 0; begin < text.size(); begin = end) {
        const bool isBlank = text[begin] == L' ';
        const int level = levelOf(begin);
        while (end < text.size() && end - begin <= longest && (text[end] == L' ') == isBlank &&
               levelOf(end) == level)
            ++end;
        if (end - begin > longest) end = PreviousCharacter(text, end);
        parts.push_back({face.GetWord(text.substr(begin, end - begin), level % 2), begin, level});
    }

    std::vector<int> partLevels;
    for (const Part& part : parts) partLevels.push_back(part.level);
    for (const size_t i : OrderByLevels(partLevels)) {
        parts[i].left = width;
        width = parts[i].GetRight();
    }
}

int ShapedText::GetCaret(size_t position) const {
    if (parts.empty()) return 0;
    const auto behind = std::ranges::upper_bound(parts, position, {}, &Part::begin);
    const Part& part = behind == parts.begin() ? parts.front() : *(behind - 1);
    return part.GetCaretX(std::min(position, part.GetEnd()));
}

const ShapedText::Part& ShapedText::FindPart(int x) const {
    const auto under =
        std::ranges::find_if(parts, [x](const Part& part) { return x >= part.left && x < part.GetRight(); });
    return under != parts.end() ? *under : parts.back();
}

size_t ShapedText::GetCharacter(int x) const {
    if (parts.empty()) return 0;
    x = std::clamp(x, 0, std::max(width - 1, 0));
    const Part& part = FindPart(x);
    const int distance = part.level % 2 ? part.GetRight() - 1 - x : x - part.left;
    // Finds the character that covers the pixel at `distance` from the start of the word. Combining marks
    // have no width, so they are never found.
    const auto behind = std::ranges::upper_bound(part.word->edges, distance);
    return part.begin + static_cast<size_t>(behind - part.word->edges.begin()) - 1;
}

size_t ShapedText::GetPosition(int x) const {
    const size_t end = parts.empty() ? 0 : parts.back().GetEnd();
    if (x < 0) return isFromRight ? end : 0;
    if (x >= width) return isFromRight ? 0 : end;
    const Part& part = FindPart(x);
    const std::vector<int>& edges = part.word->edges;
    const size_t character = GetCharacter(x) - part.begin;
    const auto nextEdge = std::ranges::upper_bound(edges, edges[character]);
    if (nextEdge == edges.end()) return part.GetEnd();
    // If the character has combining marks, the positions before and after each mark have the same edge,
    // `*nextEdge`. Takes the last of these positions, so that the caret is never placed between a character
    // and its marks.
    const auto next = std::ranges::upper_bound(edges, *nextEdge) - edges.begin() - 1;
    const int distance = part.level % 2 ? part.GetRight() - x : x - part.left;
    const bool isNearer = (edges[character] + *nextEdge) / 2 <= distance;
    return part.begin + (isNearer ? static_cast<size_t>(next) : character);
}

std::vector<ShapedText::Span> ShapedText::GetSpans(size_t begin, size_t end) const {
    std::vector<Span> spans;
    for (const Part& part : parts) {
        const size_t first = std::max(begin, part.begin), last = std::min(end, part.GetEnd());
        if (first >= last) continue;
        const auto [left, right] = std::minmax({part.GetCaretX(first), part.GetCaretX(last)});
        if (left < right) spans.push_back({left, right});
    }
    std::ranges::sort(spans, {}, &Span::left);
    // Merges adjoining spans.
    size_t count = 0;
    for (const Span& span : spans)
        if (count && spans[count - 1].right == span.left)
            spans[count - 1].right = span.right;
        else
            spans[count++] = span;
    spans.resize(count);
    return spans;
}

size_t ShapedText::Fit(int available, int* widths) const {
    int before = 0;
    for (const Part& part : parts) {
        const std::vector<int>& edges = part.word->edges;
        for (size_t i = 1; i < edges.size(); ++i) {
            if (before + edges[i] > available) return part.begin + i - 1;
            if (widths) widths[part.begin + i - 1] = before + edges[i];
        }
        before += part.word->GetWidth();
    }
    return parts.empty() ? 0 : parts.back().GetEnd();
}

void ShapedText::Draw(SkCanvas& canvas, SkScalar x, SkScalar baseline, SkColor color) const {
    std::vector<PlacedGlyph> glyphs;
    for (const Part& part : parts)
        for (PlacedGlyph glyph : part.word->glyphs) {
            glyph.quarters += part.left * 4;
            glyphs.push_back(glyph);
        }
    const FontObject& drawn = FindFont(font);
    drawn.face->Draw(canvas, glyphs, width, drawn.angle, x, baseline, color);
}

}  // namespace TmsDrawing
