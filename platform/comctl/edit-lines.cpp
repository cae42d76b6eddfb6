#include "platform/comctl/edit-lines.h"

#include "platform/drawing/text-breaks.h"

#include <algorithm>

namespace TmsControls {

void EditLines::Reset(HFONT newFont, int newWidth, bool newWraps, bool isMultiLine,
                      wchar_t newPasswordCharacter) {
    font = newFont;
    width = std::max(newWidth, 0);
    wraps = newWraps && width > 0;
    multiLine = isMultiLine;
    passwordCharacter = newPasswordCharacter;
    lineHeight = std::max(TmsDrawing::GetFontMetrics(font).GetHeight(), 1);
}

std::wstring EditLines::Shown(std::wstring_view part) const {
    if (passwordCharacter) return std::wstring(part.size(), passwordCharacter);
    std::wstring shown(part);
    // Line ends and tabs are painted as blanks.
    for (wchar_t& c : shown)
        if (IsBreak(c) || c == L'\t') c = L' ';
    return shown;
}

void EditLines::AddParagraph(const std::wstring& text, size_t start, std::vector<Line>& to) const {
    size_t end = text.size(), next = end;
    if (multiLine) {
        end = std::min(text.find_first_of(L"\r\n", start), text.size());
        next = end < text.size() ? TmsDrawing::NextCharacter(text, end) : end;
    }
    const std::wstring_view paragraph = std::wstring_view(text).substr(start, end - start);
    const TmsDrawing::Reading reading =
        passwordCharacter ? TmsDrawing::Reading::FromLeft : TmsDrawing::FindReading(paragraph);
    if (wraps) {
        const auto measure = [&](std::wstring_view part, int x) {
            return x + TmsDrawing::MeasureText(font, part);
        };
        const size_t paragraphStart = start;
        const std::vector<TmsDrawing::TextPart> ranges =
            TmsDrawing::BreakLines(font, Shown(paragraph), width, true, measure);
        // The blanks at which a line is wrapped stay at its end.
        for (size_t i = 1; i < ranges.size(); ++i) {
            const size_t cut = paragraphStart + ranges[i].begin;
            to.push_back({start, cut, cut, reading});
            start = cut;
        }
    }
    to.push_back({start, end, next, reading});
}

void EditLines::Layout(const std::wstring& text) {
    lines.clear();
    AddParagraph(text, 0, lines);
    while (lines.back().next > lines.back().end) AddParagraph(text, lines.back().next, lines);
}

void EditLines::Update(const std::wstring& text, size_t at, size_t removed, size_t inserted) {
    if (!multiLine || lines.empty()) return Layout(text);

    // The first line to lay out again: the first line of the changed paragraph. A change at the start of a
    // paragraph may also affect the paragraph before: if that paragraph ends with a CR and an LF now follows,
    // both are a single line end. So the search begins at the character before `at`.
    size_t first = LineOf(at > 0 ? at - 1 : 0);
    while (first > 0 && lines[first - 1].next == lines[first - 1].end) --first;
    // The first line after the changed paragraphs. The lines from there on keep their text: only their
    // offsets change.
    size_t last = LineOf(at + removed);
    while (last < lines.size() && lines[last].next == lines[last].end) ++last;
    last = std::min(last + 1, lines.size());
    const size_t shiftedStart =
        last < lines.size() ? lines[last].start - removed + inserted : text.size() + 1;

    std::vector<Line> fresh;
    AddParagraph(text, lines[first].start, fresh);
    while (fresh.back().next > fresh.back().end && fresh.back().next < shiftedStart)
        AddParagraph(text, fresh.back().next, fresh);
    if (last < lines.size() && fresh.back().next != shiftedStart) return Layout(text);

    for (size_t i = last; i < lines.size(); ++i) {
        lines[i].start += inserted - removed;
        lines[i].end += inserted - removed;
        lines[i].next += inserted - removed;
    }
    const auto from = lines.begin() + static_cast<ptrdiff_t>(first);
    const auto place = lines.erase(from, lines.begin() + static_cast<ptrdiff_t>(last));
    lines.insert(place, fresh.begin(), fresh.end());
}

size_t EditLines::LineOf(size_t position) const {
    const auto after = std::upper_bound(lines.begin(), lines.end(), position,
                                        [](size_t p, const Line& line) { return p < line.start; });
    return after == lines.begin() ? 0 : static_cast<size_t>(after - lines.begin()) - 1;
}

TmsDrawing::ShapedText EditLines::Shape(const std::wstring& text, size_t index) const {
    const Line& line = lines[index];
    return {font, Shown(std::wstring_view(text).substr(line.start, line.end - line.start)), line.reading};
}

int EditLines::OffsetOf(const std::wstring& text, size_t line, size_t position) const {
    const TmsDrawing::ShapedText shaped = Shape(text, line);
    return Indent(shaped) + shaped.GetCaret(position - lines[line].start);
}

size_t EditLines::PositionAt(const std::wstring& text, size_t line, int x) const {
    const TmsDrawing::ShapedText shaped = Shape(text, line);
    return std::min(lines[line].start + shaped.GetPosition(x - Indent(shaped)),
                    LastCaretPosition(text, line));
}

size_t EditLines::LastCaretPosition(const std::wstring& text, size_t index) const {
    const Line& line = lines[index];
    // Keeps the caret in front of the blank at which the line was wrapped. Behind the blank it might be
    // outside the box.
    const bool wraps = line.next == line.end && index + 1 < lines.size();
    return wraps && text[line.end - 1] == L' ' ? line.end - 1 : line.end;
}

}  // namespace TmsControls
