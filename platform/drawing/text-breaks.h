#pragma once
// Where texts may be taken apart: between characters as readers see them, and between the words of a line.

#include <algorithm>
#include <string_view>
#include <vector>

#include "platform/drawing/text.h"

namespace TmsDrawing {

// A letter with its marks counts as one character, and so do joined emoji and "\r\n".
size_t NextCharacter(std::wstring_view text, size_t position);
size_t PreviousCharacter(std::wstring_view text, size_t position);
std::vector<size_t> FindCharacters(std::wstring_view text);  // where each begins, and where the last one ends

struct TextPart {
    size_t begin, end;
};
// The word around a position of a text without blanks: all of it, unless its language writes none.
TextPart FindWord(std::wstring_view text, size_t position);

// Goes through the pieces of a paragraph that stay together on a line: what stands between blanks, and single
// words or syllables where the language writes no blanks.
class LineWords {
public:
    explicit LineWords(std::wstring_view text) : text(text) {}

    bool Next();                // false behind the last one
    size_t begin = 0, end = 0;  // blanks before the first one belong to it

private:
    void FindBreaks();

    std::wstring_view text;
    size_t nextBlank = 0;
    std::vector<size_t> breaks;  // before it, the next one last
};

// The lines of a paragraph, without the blanks between them. `measure` answers where a part of the text ends
// that begins at this place of its line. A word that is too long stays whole, unless words may break.
template <class Measure>
std::vector<TextPart> BreakLines(HFONT font, std::wstring_view text, int available, bool breaksWords,
                                 Measure measure) {
    // No line has more characters. Measuring all that is left of a long word for each of its lines takes
    // long.
    const size_t mostCharacters = static_cast<size_t>(std::max(available, 0)) + 128;
    std::vector<TextPart> lines;
    TextPart line{0, 0};
    int x = 0;
    for (LineWords words(text); words.Next();) {
        int right = measure(text.substr(line.end, words.end - line.end), x);
        if (right > available && line.end > line.begin) {
            lines.push_back(line);
            line.begin = words.begin;
            right = measure(text.substr(line.begin, words.end - line.begin), 0);
        }
        while (breaksWords && right > available) {
            const bool isLong = words.end - line.begin > mostCharacters;
            const size_t end = isLong ? PreviousCharacter(text, line.begin + mostCharacters) : words.end;
            const std::wstring_view rest = text.substr(line.begin, end - line.begin);
            const size_t count = std::max(FitText(font, rest, available), NextCharacter(rest, 0));
            if (line.begin + count == words.end) break;
            lines.push_back({line.begin, line.begin + count});
            line.begin += count;
            right = words.end - line.begin > mostCharacters
                        ? available + 1
                        : measure(text.substr(line.begin, words.end - line.begin), 0);
        }
        line.end = words.end;
        x = right;
    }
    lines.push_back({line.begin, text.size()});
    return lines;
}

}  // namespace TmsDrawing
