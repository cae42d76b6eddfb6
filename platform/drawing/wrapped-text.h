#pragma once

#include <string_view>
#include <vector>

#include "platform/drawing/gdi.h"

namespace TmsDrawing {

// How high a text is at any width, for lists that are laid out anew while the user drags their edge: its
// words are measured once. Agrees with DrawText and DT_WORDBREAK | DT_NOPREFIX.
class WrappedText {
public:
    WrappedText() = default;
    WrappedText(HFONT font, std::wstring_view text);
    int GetHeight(int width) const;

private:
    struct Word {
        int gap;  // the blanks before it; a paragraph begins with `newParagraph`
        int width;
    };
    static constexpr int newParagraph = -1;

    void AddParagraph(HFONT font, std::wstring_view text);

    std::vector<Word> words;
    int lineHeight = 0;
};

}  // namespace TmsDrawing
