#pragma once

#include <string_view>
#include <vector>

#include "platform/drawing/gdi.h"

namespace TmsDrawing {

// Computes the height of a wrapped text at any width. Measures each word only once, which is fast enough for
// lists that are laid out anew while the user drags their edge. The height is that of DrawText with
// DT_WORDBREAK | DT_NOPREFIX.
class WrappedText {
public:
    WrappedText() = default;
    WrappedText(HFONT font, std::wstring_view text);
    int GetHeight(int width) const;

private:
    struct Word {
        int gap;  // width of the blanks before the word, or `newParagraph` for the first word of a paragraph
        int width;
    };
    static constexpr int newParagraph = -1;

    void AddParagraph(HFONT font, std::wstring_view text);

    std::vector<Word> words;
    int lineHeight = 0;
};

}  // namespace TmsDrawing
