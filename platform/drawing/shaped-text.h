#pragma once

#include <memory>
#include <string_view>
#include <vector>

#include "platform/drawing/text.h"

namespace TmsDrawing {

class FontFace;
struct ShapedWord;

// A line of text as it is painted, which may mix parts read from the left and from the right. Positions are
// indices of characters in the text; x counts pixels from the left edge of the line.
class ShapedText {
public:
    ShapedText(HFONT font, std::wstring_view text, Reading reading = Reading::Automatic);

    int GetWidth() const { return width; }
    bool IsFromRight() const { return isFromRight; }

    int GetCaret(size_t position) const;
    size_t GetPosition(int x) const;   // position of the gap between characters that is nearest to x
    size_t GetCharacter(int x) const;  // the character at x, or the nearest one
    struct Span {
        int left, right;
    };
    // Returns the areas that the characters from `begin` to `end` - 1 cover, from left to right. There may be
    // several if the line mixes reading directions.
    std::vector<Span> GetSpans(size_t begin, size_t end) const;
    // Returns how many characters fit, like FitText.
    size_t Fit(int available, int* widths) const;

    void Draw(SkCanvas& canvas, SkScalar x, SkScalar baseline, SkColor color) const;

private:
    struct Part {
        std::shared_ptr<const ShapedWord> word;
        size_t begin;
        int level;  // odd: read from the right
        int left = 0;

        size_t GetEnd() const;
        int GetRight() const;
        int GetCaretX(size_t position) const;
    };
    const Part& FindPart(int x) const;

    HFONT font;
    std::vector<Part> parts;  // in the order of the text
    int width = 0;
    bool isFromRight = false;
};

struct OrderedPart {
    size_t piece;
    size_t begin, end;  // indices in `pieces[piece]`, a text that was passed to OrderOnLine
    Reading reading;
};
// For a line whose pieces have different fonts. Splits the pieces into parts of one reading direction and
// returns these from left to right. Empty: nothing is read from the right, so the pieces keep their order.
std::vector<OrderedPart> OrderOnLine(const std::vector<std::wstring_view>& pieces, Reading reading);

}  // namespace TmsDrawing
