#include "platform/comctl/edit-lines.h"

#include "platform/comctl/edit-text.h"
#include "platform/drawing.h"

#include <algorithm>

namespace TmsControls {
namespace {

// One context for all measuring; making one for each keystroke would cost more than the measuring.
class Ruler {
public:
    explicit Ruler(HFONT font) : dc(Context()), former(SelectObject(dc, font)) {}
    ~Ruler() { SelectObject(dc, former); }
    operator HDC() const { return dc; }

private:
    static HDC Context() {
        static const HDC context = CreateCompatibleDC(nullptr);
        return context;
    }
    HDC dc;
    HGDIOBJ former;
};

}  // namespace

void EditLines::Reset(HFONT newFont, int newWrapWidth, bool isMultiLine, wchar_t newPasswordCharacter) {
    font = newFont;
    wrapWidth = newWrapWidth;
    multiLine = isMultiLine;
    passwordCharacter = newPasswordCharacter;
    SIZE size;
    GetTextExtentPoint32W(Ruler(font), L"X", 1, &size);
    lineHeight = std::max<int>(size.cy, 1);
}

std::wstring EditLines::Shown(std::wstring_view part) const {
    if (passwordCharacter) return std::wstring(part.size(), passwordCharacter);
    std::wstring shown(part);
    // A single line shows what would break it as spaces.
    for (wchar_t& c : shown)
        if (IsBreak(c) || c == L'\t') c = L' ';
    return shown;
}

std::vector<int> EditLines::Measure(std::wstring_view part) const {
    std::vector<int> offsets(part.size());
    if (part.empty()) return offsets;
    const std::wstring shown = Shown(part);
    GetTextExtentExPointW(Ruler(font), shown.data(), static_cast<int>(shown.size()), 0, nullptr,
                          offsets.data(), nullptr);
    return offsets;
}

void EditLines::AddParagraph(const std::wstring& text, size_t start, std::vector<Line>& to) const {
    if (!multiLine) return to.push_back({0, text.size(), text.size()});

    const size_t end = std::min(text.find_first_of(L"\r\n", start), text.size());
    size_t next = std::min(end + 1, text.size());
    if (end + 1 < text.size() && text[end] == L'\r' && text[end + 1] == L'\n') ++next;

    if (wrapWidth > 0 && end > start) {
        const std::vector<int> offsets = Measure(std::wstring_view(text).substr(start, end - start));
        size_t lineStart = start;
        int before = 0;  // offset of the line's start
        for (size_t i = start; i < end; ++i) {
            if (offsets[i - start] - before <= wrapWidth || text[i] == L' ' || i == lineStart) continue;
            // The word that does not fit goes to the next line; one that is longer than a line is cut.
            size_t wordStart = i;
            while (wordStart > lineStart && text[wordStart - 1] != L' ') --wordStart;
            const size_t cut = wordStart > lineStart ? wordStart : i;
            to.push_back({lineStart, cut, cut});
            lineStart = cut;
            before = offsets[cut - start - 1];
        }
        start = lineStart;
    }
    to.push_back({start, end, next});
}

void EditLines::Layout(const std::wstring& text) {
    lines.clear();
    AddParagraph(text, 0, lines);
    while (lines.back().next > lines.back().end) AddParagraph(text, lines.back().next, lines);
}

void EditLines::Update(const std::wstring& text, size_t at, size_t removed, size_t inserted) {
    if (!multiLine || lines.empty()) return Layout(text);

    // From the start of the touched paragraph (a line end before the place may have joined or split)...
    size_t first = LineOf(at > 0 ? at - 1 : 0);
    while (first > 0 && lines[first - 1].next == lines[first - 1].end) --first;
    // ...to the first paragraph that only moves.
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

std::vector<int> EditLines::Offsets(const std::wstring& text, size_t line) const {
    const Line& l = lines[line];
    return Measure(std::wstring_view(text).substr(l.start, l.end - l.start));
}

int EditLines::OffsetOf(const std::wstring& text, size_t position) const {
    const Line& line = lines[LineOf(position)];
    const size_t length = std::min(position, line.end) - line.start;
    return length ? Measure(std::wstring_view(text).substr(line.start, length)).back() : 0;
}

size_t EditLines::PositionAt(const std::wstring& text, size_t line, int x) const {
    const std::vector<int> offsets = Offsets(text, line);
    size_t index = 0;
    for (int before = 0; index < offsets.size() && (before + offsets[index]) / 2 <= x; ++index)
        before = offsets[index];
    // A wrapped line's last gap belongs to the next line's start.
    const Line& l = lines[line];
    if (index == offsets.size() && l.next == l.end && line + 1 < lines.size() && index > 0) --index;
    return l.start + index;
}

}  // namespace TmsControls
