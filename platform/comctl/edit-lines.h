#pragma once
// Where the text of an edit box stands: its lines and the places of its characters.

#include "platform/comctl/edit-text.h"
#include "platform/drawing/shaped-text.h"

#include <algorithm>
#include <string>
#include <vector>

namespace TmsControls {

class EditLines {
public:
    struct Line {
        size_t start, end;            // without the line end
        size_t next;                  // where the next one starts
        TmsDrawing::Reading reading;  // of its paragraph
    };

    // Everything anew: another font, another width or another text. Without `wraps` only line ends break.
    void Reset(HFONT font, int width, bool wraps, bool multiLine, wchar_t passwordCharacter);
    void Layout(const std::wstring& text);
    // After a change at `at`: only the touched paragraphs are measured again.
    void Update(const std::wstring& text, size_t at, size_t removed, size_t inserted);

    size_t Count() const { return lines.size(); }
    const Line& operator[](size_t index) const { return lines[index]; }
    size_t LineOf(size_t position) const;
    int LineHeight() const { return lineHeight; }
    // A line as it is painted; its positions count from the line's start.
    TmsDrawing::ShapedText Shape(const std::wstring& text, size_t line) const;
    // Where it begins: what is read from the right stands at the right.
    int Indent(const TmsDrawing::ShapedText& shaped) const {
        return shaped.IsFromRight() ? std::max(width - shaped.GetWidth(), 0) : 0;
    }
    int OffsetOf(const std::wstring& text, size_t line, size_t position) const;
    // The nearest gap. The last one of a wrapped line is also the first one of the next.
    size_t PositionAt(const std::wstring& text, size_t line, int x) const;
    size_t LastGap(const std::wstring& text, size_t line) const;

private:
    void AddParagraph(const std::wstring& text, size_t start, std::vector<Line>& to) const;
    std::wstring Shown(std::wstring_view part) const;  // what is painted for it

    std::vector<Line> lines;
    HFONT font = nullptr;
    int width = 0;
    bool wraps = false;
    int lineHeight = 1;
    bool multiLine = false;
    wchar_t passwordCharacter = 0;
};

}  // namespace TmsControls
