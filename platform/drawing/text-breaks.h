#pragma once
// Finds where a text may be split: between characters as readers see them, and between the words of a line.

#include <algorithm>
#include <string_view>
#include <vector>

#include "platform/drawing/text.h"

namespace TmsDrawing {

// A letter with its marks counts as one character, and so do joined emoji and "\r\n".
size_t NextCharacter(std::wstring_view text, size_t position);
size_t PreviousCharacter(std::wstring_view text, size_t position);
// Where each character begins, and where the last one ends.
std::vector<size_t> FindCharacters(std::wstring_view text);

struct TextPart {
    size_t begin, end;
};
// Returns the word at `position` if the text contains characters of a language without blanks between words,
// such as Thai. Otherwise returns the whole text, even if it contains blanks.
TextPart FindWord(std::wstring_view text, size_t position);

// Iterates over the parts of a paragraph between which a new line may begin: words between blanks, and single
// words or syllables in languages that are written without blanks.
class LineWords {
public:
    explicit LineWords(std::wstring_view text) : text(text) {}

    bool Next();                // false: no more parts
    size_t begin = 0, end = 0;  // the present part; the first part includes the blanks before it

private:
    void FindBreaks();

    std::wstring_view text;
    size_t nextBlank = 0;
    std::vector<size_t> breaks;  // possible line ends before nextBlank, the last one first
};

// Breaks a paragraph into lines, without the blanks between them. `measure(part, x)` returns the x at which
// `part` ends if it begins at `x`. A word that is longer than a line is broken only with `breaksWords`.
template <class Measure>
std::vector<TextPart> BreakLines(HFONT font, std::wstring_view text, int available, bool breaksWords,
                                 Measure measure) {
    // When a long word is broken, at most this many characters are measured for each line. Measuring the
    // whole rest each time would take long.
    const size_t maxCharacters = static_cast<size_t>(std::max(available, 0)) + 128;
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
            const bool isLong = words.end - line.begin > maxCharacters;
            const size_t end = isLong ? PreviousCharacter(text, line.begin + maxCharacters) : words.end;
            const std::wstring_view rest = text.substr(line.begin, end - line.begin);
            const size_t count = std::max(FitText(font, rest, available), NextCharacter(rest, 0));
            if (line.begin + count == words.end) break;
            lines.push_back({line.begin, line.begin + count});
            line.begin += count;
            right = words.end - line.begin > maxCharacters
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
