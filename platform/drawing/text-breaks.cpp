/*
 * Splits text into characters, words and possible line ends with ICU, which works on UTF-16, while
 * callers use indices of wide characters. FindBoundaries converts between the two, and the other
 * functions build on it. Text without combining marks or special scripts mostly takes shortcuts
 * that do not need ICU. LineWords::Next goes from blank to blank and calls FindBreaks only for
 * words with characters of scripts that are written without blanks.
 */
#include "platform/drawing/text-breaks.h"

#include <unicode/ubrk.h>

#include <algorithm>
#include <memory>
#include <string>

namespace TmsDrawing {
namespace {

// The boundaries within a text, without its beginning and end.
std::vector<size_t> FindBoundaries(UBreakIteratorType type, std::wstring_view text) {
    // Each thread keeps its iterators, because creating one takes longer than using it.
    struct Closer {
        void operator()(UBreakIterator* iterator) const { ubrk_close(iterator); }
    };
    // The iterator type is the index, and UBRK_SENTENCE is the highest one that fits.
    thread_local std::unique_ptr<UBreakIterator, Closer> iterators[UBRK_SENTENCE + 1];
    std::unique_ptr<UBreakIterator, Closer>& iterator = iterators[type];
    UErrorCode error = U_ZERO_ERROR;
    if (!iterator) iterator.reset(ubrk_open(type, "", nullptr, 0, &error));

    std::u16string units;
    std::vector<size_t> positions;  // for each element of `units`, the index of its character in `text`
    for (size_t i = 0; i < text.size(); ++i) {
        const auto c = static_cast<char32_t>(text[i]);
        if (c > 0xFFFF) {
            // 0xD7C0 is 0xD800 less 0x10000 >> 10. For example, 0x1F600 becomes 0xD83D and 0xDE00.
            // Both units get the same index in `positions`, so boundaries can be mapped back to
            // `text`.
            units += static_cast<char16_t>(0xD7C0 + (c >> 10));
            positions.push_back(i);
        }
        units += static_cast<char16_t>(c > 0xFFFF ? 0xDC00 | (c & 0x3FF) : c);
        positions.push_back(i);
    }
    // The iterator refers to `units` without copying it, so `units` must stay unchanged until the
    // loop below ends.
    ubrk_setText(iterator.get(), units.data(), static_cast<int32_t>(units.size()), &error);
    std::vector<size_t> boundaries;
    // Without boundaries, callers treat the text as one piece.
    if (U_FAILURE(error)) return boundaries;
    // The last boundary ICU reports is the end of the text. It has no element in `positions` and
    // is left out.
    for (int32_t at = ubrk_next(iterator.get()); at != UBRK_DONE; at = ubrk_next(iterator.get()))
        if (static_cast<size_t>(at) < positions.size())
            boundaries.push_back(positions[static_cast<size_t>(at)]);
    return boundaries;
}

// Whether the code of the character is below those of all combining marks. Two plain characters are never
// joined, except "\r\n".
bool IsPlain(wchar_t c) { return c < 0x300; }

// Returns the boundaries of the characters near a position, in order. Reads only a short part of the text,
// because it may contain thousands of combining marks in a row.
std::vector<size_t> CharactersAround(std::wstring_view text, size_t position) {
    constexpr size_t reach = 64;
    // A plain character is a good place to start, because it does not attach to what precedes it,
    // apart from "\r\n". If none is found within `reach`, the place where the search stops counts
    // as a boundary.
    size_t start = position;
    while (start > 0 && position - start < reach && !IsPlain(text[start])) --start;
    const size_t end = std::min(position + reach, text.size());
    std::vector<size_t> found{start};
    for (const size_t boundary : FindBoundaries(UBRK_CHARACTER, text.substr(start, end - start)))
        found.push_back(start + boundary);
    found.push_back(end);
    return found;
}

bool IsWrittenWithoutBlanks(wchar_t character) {
    const auto c = static_cast<uint32_t>(character);
    constexpr struct {
        uint32_t first, last;
    } ranges[] = {
        {0x0E00, 0x0FFF},    // Thai, Lao, Tibetan
        {0x1000, 0x109F},    // Burmese
        {0x1780, 0x17FF},    // Khmer
        {0x2E80, 0xA4CF},    // Chinese, Japanese, Yi
        {0xF900, 0xFAFF},    // Chinese
        {0xFF00, 0xFF9F},    // full-width forms, half-width Katakana
        {0x20000, 0x3FFFF},  // Chinese
    };
    // The ranges ascend, so the first comparison spares most alphabetic text the search.
    return c >= ranges[0].first && std::ranges::any_of(ranges, [c](const auto& range) {
               return c >= range.first && c <= range.last;
           });
}

}  // namespace

size_t NextCharacter(std::wstring_view text, size_t position) {
    if (position + 1 >= text.size()) return text.size();
    const wchar_t c = text[position], next = text[position + 1];
    // In "a\r\nb", position 1 leads to 3.
    if (IsPlain(c) && IsPlain(next)) return position + (c == L'\r' && next == L'\n' ? 2 : 1);
    const std::vector<size_t> boundaries = CharactersAround(text, position);
    // There is a result, because the last element, the end of the part, is greater than
    // `position`.
    return *std::ranges::upper_bound(boundaries, position);
}

size_t PreviousCharacter(std::wstring_view text, size_t position) {
    position = std::min(position, text.size());
    if (position < 2) return 0;
    const wchar_t c = text[position - 1], previous = text[position - 2];
    if (IsPlain(c) && IsPlain(previous)) return position - (previous == L'\r' && c == L'\n' ? 2 : 1);
    // Starting from `position - 1` ensures that the first element is less than `position`, so
    // there is an element before the lower bound.
    const std::vector<size_t> boundaries = CharactersAround(text, position - 1);
    return *(std::ranges::lower_bound(boundaries, position) - 1);
}

// The result begins with 0 and ends with the length of the text. For an empty text it is a single
// 0.
std::vector<size_t> FindCharacters(std::wstring_view text) {
    std::vector<size_t> found{0};
    if (std::ranges::all_of(text, IsPlain)) {
        while (found.back() < text.size()) found.push_back(NextCharacter(text, found.back()));
        return found;
    }
    const std::vector<size_t> boundaries = FindBoundaries(UBRK_CHARACTER, text);
    found.insert(found.end(), boundaries.begin(), boundaries.end());
    found.push_back(text.size());
    return found;
}

TextPart FindWord(std::wstring_view text, size_t position) {
    TextPart word{0, text.size()};
    if (std::ranges::none_of(text, IsWrittenWithoutBlanks)) return word;
    const std::vector<size_t> boundaries = FindBoundaries(UBRK_WORD, text);
    // With boundaries 3 and 7, position 3 gives the word from 3 to 7. Before the first boundary or
    // after the last one, the preset ends of the text remain.
    const auto next = std::ranges::upper_bound(boundaries, position);
    if (next != boundaries.begin()) word.begin = *(next - 1);
    if (next != boundaries.end()) word.end = *next;
    return word;
}

// For "  ab cd" the parts are 0 to 4 and 5 to 7. Text that has only blanks left yields no part.
bool LineWords::Next() {
    const bool isFirst = end == 0;
    begin = std::min(text.find_first_not_of(L' ', end), text.size());
    if (begin == text.size()) return false;
    // Otherwise the present word still has breaks left from an earlier call.
    if (begin >= nextBlank) {
        bool hasWords = false;
        for (nextBlank = begin; nextBlank < text.size() && text[nextBlank] != L' '; ++nextBlank)
            hasWords |= IsWrittenWithoutBlanks(text[nextBlank]);
        if (hasWords) FindBreaks();
    }
    end = nextBlank;
    if (!breaks.empty()) {
        end = breaks.back();
        breaks.pop_back();
    }
    // Done last, because the search above needs the position after the blanks.
    if (isFirst) begin = 0;
    return true;
}

// Expects `begin` and `nextBlank` to enclose a word without blanks.
void LineWords::FindBreaks() {
    for (const size_t boundary : FindBoundaries(UBRK_LINE, text.substr(begin, nextBlank - begin))) {
        const size_t at = begin + boundary;
        // Breaks that ICU finds elsewhere, such as after a hyphen in a Latin word, are ignored.
        // Both indices are valid, because the boundaries exclude the beginning and the end.
        if (IsWrittenWithoutBlanks(text[at - 1]) || IsWrittenWithoutBlanks(text[at])) breaks.push_back(at);
    }
    // Next() takes the nearest break from the back.
    std::ranges::reverse(breaks);
}

}  // namespace TmsDrawing
