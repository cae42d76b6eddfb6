#include "platform/drawing/wrapped-text.h"

#include <algorithm>

#include "platform/drawing/text.h"

namespace TmsDrawing {

WrappedText::WrappedText(HFONT font, std::wstring_view text) : lineHeight(GetFontMetrics(font).GetHeight()) {
    do {
        const size_t end = std::min(text.find_first_of(L"\r\n"), text.size());
        AddParagraph(font, text.substr(0, end));
        text.remove_prefix(end);
        text.remove_prefix(text.starts_with(L"\r\n") ? 2 : std::min<size_t>(text.size(), 1));
    } while (!text.empty());
}

void WrappedText::AddParagraph(HFONT font, std::wstring_view text) {
    // Blanks at its beginning belong to the first word.
    size_t end = std::min(text.find(L' ', std::min(text.find_first_not_of(L' '), text.size())), text.size());
    words.push_back({newParagraph, MeasureText(font, text.substr(0, end))});
    for (;;) {
        const size_t begin = text.find_first_not_of(L' ', end);
        if (begin == text.npos) return;
        const int gap = MeasureText(font, text.substr(end, begin - end));
        end = std::min(text.find(L' ', begin), text.size());
        words.push_back({gap, MeasureText(font, text.substr(begin, end - begin))});
    }
}

int WrappedText::GetHeight(int width) const {
    int lines = 0, x = 0;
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
