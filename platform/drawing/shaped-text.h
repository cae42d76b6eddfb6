#pragma once

#include <memory>
#include <string_view>
#include <vector>

#include "platform/drawing/text.h"

namespace TmsDrawing {

class FontFace;
struct ShapedWord;

// A line of text as it is painted: what is read from the right stands in its order among what is read from
// the left. Positions count characters of the text; places are pixels from its left edge.
class ShapedText {
public:
    ShapedText(HFONT font, std::wstring_view text, Reading reading = Reading::AsItBegins);

    int GetWidth() const { return width; }
    bool IsFromRight() const { return isFromRight; }

    int GetCaret(size_t position) const;
    size_t GetPosition(int x) const;   // the nearest gap between two characters
    size_t GetCharacter(int x) const;  // what stands there, or the nearest one
    // Where the characters from `begin` to `end` stand, from left to right.
    struct Span {
        int left, right;
    };
    std::vector<Span> GetSpans(size_t begin, size_t end) const;
    // As FitText.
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
        int GetPlace(size_t position) const;  // of a caret
    };
    const Part& FindPart(int x) const;

    HFONT font;
    std::vector<Part> parts;  // in the order of the text
    int width = 0;
    bool isFromRight = false;
};

// For lines of several fonts: the parts of their pieces as they follow each other from left to right. Empty
// when the pieces do so as they are.
struct OrderedPart {
    size_t piece;
    size_t begin, end;  // in its text
    Reading reading;
};
std::vector<OrderedPart> OrderOnLine(const std::vector<std::wstring_view>& pieces, Reading reading);

}  // namespace TmsDrawing
