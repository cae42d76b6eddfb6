/*
 * Splits a text into paragraphs and words and measures them once, so that GetHeight can break
 * lines at any width by adding up stored numbers, without the font.
 */
#include "platform/drawing/wrapped-text.h"

#include <algorithm>

#include "platform/drawing/text-breaks.h"
#include "platform/drawing/text.h"

namespace TmsDrawing {

WrappedText::WrappedText(HFONT font, std::wstring_view text) : lineHeight(GetFontMetrics(font).GetHeight()) {
    do {
        const size_t end = std::min(text.find_first_of(L"\r\n"), text.size());
        AddParagraph(font, text.substr(0, end));
        text.remove_prefix(end);
        // CR LF counts as one break. A break at the very end adds no line, but an empty text still
        // has one.
        text.remove_prefix(text.starts_with(L"\r\n") ? 2 : std::min<size_t>(text.size(), 1));
    } while (!text.empty());
}

void WrappedText::AddParagraph(HFONT font, std::wstring_view text) {
    int gap = newParagraph;
    size_t end = 0;
    for (LineWords next(text); next.Next(); end = next.end) {
        if (next.begin > 0) gap = MeasureText(font, text.substr(end, next.begin - end));
        words.push_back({gap, MeasureText(font, text.substr(next.begin, next.end - next.begin))});
    }
    if (end == 0) words.push_back({newParagraph, 0});
}

int WrappedText::GetHeight(int width) const {
    int lines = 0, x = 0;
    // With widths 30 and 40, a gap of 5 and a limit of 60, 30 + 5 + 40 = 75 starts a second line
    // at x = 40; the gap is dropped.
    for (const Word& word : words)
        if (word.gap == newParagraph || x + word.gap + word.width > width) {
            ++lines;
            x = word.width;
        } else {
            x += word.gap + word.width;
        }
    return lines * lineHeight;
}

}  // namespace TmsDrawing
