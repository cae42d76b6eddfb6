#pragma once
// The layout of an edit box: its lines and the positions of its characters.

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
        size_t next;                  // start of the next line
        TmsDrawing::Reading reading;  // reading direction of its paragraph
    };

    // Call Reset and then Layout for a new font, width or text. Layout breaks the whole text into lines.
    // Without `wraps` only line ends begin a new line.
    void Reset(HFONT font, int width, bool wraps, bool multiLine, wchar_t passwordCharacter);
    void Layout(const std::wstring& text);
    // Updates the lines after a change at `at`. Measures only the changed paragraphs, if possible.
    void Update(const std::wstring& text, size_t at, size_t removed, size_t inserted);

    size_t Count() const { return lines.size(); }
    const Line& operator[](size_t index) const { return lines[index]; }
    size_t LineOf(size_t position) const;
    int LineHeight() const { return lineHeight; }
    // Returns the glyphs of a line, for painting and measuring. Positions in the result count from the start
    // of the line.
    TmsDrawing::ShapedText Shape(const std::wstring& text, size_t line) const;
    // The x of a line's left edge: text that reads from the right is aligned to the right. Negative if the
    // blanks at the end of a wrapped line have no room.
    int Indent(const TmsDrawing::ShapedText& shaped) const {
        const int room = width - shaped.GetWidth();
        return !shaped.IsFromRight() ? 0 : wraps ? room : std::max(room, 0);
    }
    int OffsetOf(const std::wstring& text, size_t line, size_t position) const;
    // The position between two characters that is nearest to x, at most LastCaretPosition().
    size_t PositionAt(const std::wstring& text, size_t line, int x) const;
    // Returns the last position in the line where the caret may be placed: the end of the line or, if the
    // line was wrapped after a blank, the position before that blank.
    size_t LastCaretPosition(const std::wstring& text, size_t line) const;

private:
    void AddParagraph(const std::wstring& text, size_t start, std::vector<Line>& to) const;
    std::wstring Shown(std::wstring_view part) const;  // as painted: dots for a password, blanks for tabs

    std::vector<Line> lines;
    HFONT font = nullptr;
    int width = 0;
    bool wraps = false;
    int lineHeight = 1;
    bool multiLine = false;
    wchar_t passwordCharacter = 0;
};

}  // namespace TmsControls
