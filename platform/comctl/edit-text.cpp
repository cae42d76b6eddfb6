/*
 * Keeps the text of an edit field together with its selection, length limit and undo history, and
 * finds the words and paragraphs in it. Typing, erasing, corrections and undo steps all change the
 * text through Apply, which notes the change in lastChange; Set replaces the text directly and
 * drops the history. Each recorded change holds an offset, the removed and the inserted text, so
 * it fits the text only while changes are undone and redone strictly in order. A correction
 * belongs to the change below it on the undo stack, and both are undone and redone together.
 */
#include "platform/comctl/edit-text.h"

#include "platform/drawing/text-breaks.h"

#include <algorithm>
#include <cwctype>

namespace TmsControls {
namespace {

// ReplaceSelection drops the oldest change once the stack has this size. CorrectTyping does not
// check it, so a correction may lie on top of a full stack.
constexpr size_t historyLength = 200;

enum class CharKind { Space, Word, Sign, Break };
CharKind KindOf(wchar_t c) {
    // Must come before the test for spaces, because iswspace is also true for CR and LF.
    if (IsBreak(c)) return CharKind::Break;
    if (std::iswspace(static_cast<wint_t>(c)) || c == 0xA0) return CharKind::Space;
    // Code units from 0x80 on count as word characters, including both halves of a surrogate pair,
    // so a pair is never split between two kinds.
    const bool isWord = c == L'_' || c >= 0x80 || std::iswalnum(static_cast<wint_t>(c));
    return isWord ? CharKind::Word : CharKind::Sign;
}

// Like KindOf, but a point or comma within a number counts as part of the number.
CharKind KindInWord(std::wstring_view text, size_t position) {
    const wchar_t c = text[position];
    // In "3.14" the point has a digit on both sides and counts as Word; in "3." it is the last
    // character and stays a Sign.
    const bool isInNumber = (c == L'.' || c == L',') && position > 0 && position + 1 < text.size() &&
                            IsDigit(text[position - 1]) && IsDigit(text[position + 1]);
    return isInNumber ? CharKind::Word : KindOf(c);
}

}  // namespace

// The result points into `text` and is valid until the next change, so ReplaceSelection copies it
// into the history before it calls Apply.
std::wstring_view EditText::Part(TextRange range) const {
    return std::wstring_view(text).substr(range.start, range.Length());
}

void EditText::Set(std::wstring_view newText) {
    // Without the test for empty text, the empty selection in an empty field would count as "all
    // selected", and the new text would appear selected.
    const bool isAllSelected = !text.empty() && Selection() == TextRange{0, text.size()};
    text = newText;
    Select(isAllSelected ? 0 : anchor, isAllSelected ? text.size() : caret);
    ClearHistory();
    isModified = false;
}

// Finds the smallest differing middle part and records it as one change: from "teh" to "the",
// start is 1 and same is 0, so "eh" is replaced by "he". Without a change to belong to, the new
// text is simply set. An earlier correction is taken back first, so two never lie on top of each
// other.
void EditText::CorrectTyping(std::wstring_view newText) {
    if (undoStack.empty()) return Set(newText);
    if (undoStack.back().kind == Kind::Correction) UndoOne();
    const size_t shorter = std::min(text.size(), newText.size());
    size_t start = 0, same = 0;  // characters that old and new text share at the start and at the end
    while (start < shorter && text[start] == newText[start]) ++start;
    // The bound keeps the shared end from overlapping the shared start. From "aa" to "aaa", start
    // is 2 and same must stay 0, or `removed` would wrap below zero.
    while (same < shorter - start &&
           text.end()[-1 - static_cast<ptrdiff_t>(same)] == newText.end()[-1 - static_cast<ptrdiff_t>(same)])
        ++same;
    const size_t removed = text.size() - same - start;
    const std::wstring_view inserted = newText.substr(start, newText.size() - same - start);
    undoStack.push_back(
        {start, text.substr(start, removed), std::wstring(inserted), anchor, caret, Kind::Correction});
    // Also discards the earlier correction that UndoOne has just put there.
    redoStack.clear();
    Apply(start, removed, inserted);
    merges = false;
}

TextRange EditText::Selection() const { return {std::min(anchor, caret), std::max(anchor, caret)}; }

void EditText::Select(size_t newAnchor, size_t newCaret) {
    // The positions may come from another text, and be within a line end or an emoji of this one.
    const auto toStart = [this](size_t position) {
        // Stepping back from position + 1 gives the start of the character that contains the
        // position. Positions behind the end become the end.
        return position < text.size() ? PreviousTyped(position + 1) : text.size();
    };
    newAnchor = toStart(newAnchor);
    newCaret = toStart(newCaret);
    // Selecting the same place again keeps `merges`, so it does not split the typing into two undo
    // steps.
    if (newAnchor == anchor && newCaret == caret) return;
    anchor = newAnchor;
    caret = newCaret;
    merges = false;
}

// Records the change in the form that EditLines::Update takes. It moves the anchor and the caret
// behind the inserted text, so callers that need another selection set it afterwards.
void EditText::Apply(size_t at, size_t removedLength, std::wstring_view inserted) {
    text.replace(at, removedLength, inserted);
    lastChange = {at, removedLength, inserted.size()};
    anchor = caret = at + inserted.size();
    isModified = true;
}

bool EditText::ReplaceSelection(std::wstring_view with, Kind kind, bool canUndo) {
    const TextRange range = Selection();
    const size_t remaining = text.size() - range.Length();
    // The limit may be lower than the length of the present text; the test keeps the subtraction
    // from wrapping.
    const size_t room = limit > remaining ? limit - remaining : 0;
    wasTruncated = with.size() > room;
    // Cuts at the start of the character that would cross the limit. With room for 1 unit, an
    // emoji of two units is left out completely.
    if (wasTruncated) with = with.substr(0, TmsDrawing::PreviousCharacter(with, room + 1));
    // If the limit leaves no room for the input, the selected text is not deleted.
    if (with.empty() && (range.IsEmpty() || wasTruncated)) return false;

    const bool continuesWord = kind == Kind::Typing && MergeCompletion(range);
    if (!canUndo) {
        // The older changes hold offsets into a text that no longer exists after a change that is
        // not recorded.
        ClearHistory();
    } else if (continuesWord || (merges && kind == Kind::Typing && range.IsEmpty() && !undoStack.empty() &&
                                 undoStack.back().at + undoStack.back().inserted.size() == range.start)) {
        // Typing that directly follows the last typing extends it: "a", "b" and "c" become one
        // change that inserts "abc", and one Undo removes them.
        undoStack.back().inserted += with;
    } else {
        if (undoStack.size() >= historyLength) undoStack.erase(undoStack.begin());
        // If the dropped change had a correction, that correction is now at the bottom. Undo would
        // take it back and then look for a change below it that is gone.
        if (!undoStack.empty() && undoStack.front().kind == Kind::Correction)
            undoStack.erase(undoStack.begin());
        undoStack.push_back(
            {range.start, std::wstring(Part(range)), std::wstring(with), anchor, caret, kind});
    }
    redoStack.clear();
    Apply(range.start, range.Length(), with);
    merges = canUndo && kind == Kind::Typing;
    return true;
}

// The user is typing over the selected text `rest`. If the program added `rest` to complete a typed word,
// merges the typing and the completion into one change, so that one Undo removes the whole word. Otherwise
// returns false.
bool EditText::MergeCompletion(TextRange rest) {
    if (rest.IsEmpty() || undoStack.size() < 2 || undoStack.back().kind != Kind::Correction) return false;
    const Change& spelled = undoStack.back();
    Change& typed = undoStack.end()[-2];
    const size_t typedEnd = typed.at + typed.inserted.size();
    // The positions must show that the correction lies on the typed text and that `rest` reaches
    // exactly to the end of the corrected word.
    if (typed.kind != Kind::Typing || rest.start < typedEnd || spelled.at < typed.at ||
        spelled.at + spelled.removed.size() > typedEnd ||
        typedEnd - spelled.removed.size() + spelled.inserted.size() != rest.end)
        return false;
    // Example: "ca" was typed at 0 and corrected to "Cart", with 2 to 4 selected. The typed change
    // becomes "Cart" and is then cut to "Ca"; ReplaceSelection appends the new "t", so the change
    // inserts "Cat".
    typed.inserted.replace(spelled.at - typed.at, spelled.removed.size(), spelled.inserted);
    typed.inserted.resize(rest.start - typed.at);
    undoStack.pop_back();
    return true;
}

// Makes the range the selection, so that ReplaceSelection removes it and records the change.
bool EditText::Erase(TextRange range) {
    if (range.IsEmpty()) return false;
    const size_t oldAnchor = anchor, oldCaret = caret;
    anchor = range.start;
    caret = range.end;
    if (!ReplaceSelection({})) return false;
    undoStack.back().anchor = oldAnchor;  // otherwise Undo would select the restored text
    undoStack.back().caret = oldCaret;
    return true;
}

bool EditText::Undo() {
    if (undoStack.empty()) return false;
    const size_t length = text.size();
    const bool wasCorrected = undoStack.back().kind == Kind::Correction;
    if (wasCorrected) UndoOne();
    UndoOne();
    // Each UndoOne describes just its own step in lastChange. For two steps together, the whole
    // text is reported as changed.
    if (wasCorrected) lastChange = {0, length, text.size()};
    return true;
}

bool EditText::Redo() {
    if (redoStack.empty()) return false;
    const size_t length = text.size();
    RedoOne();
    // Undo puts the correction on the redo stack before the change it belongs to, so here it comes
    // up right after that change.
    if (redoStack.empty() || redoStack.back().kind != Kind::Correction) return true;
    RedoOne();
    lastChange = {0, length, text.size()};
    return true;
}

// The undo stack must not be empty. The recorded selection is restored after Apply, which would
// overwrite it.
void EditText::UndoOne() {
    Change change = std::move(undoStack.back());
    undoStack.pop_back();
    Apply(change.at, change.inserted.size(), change.removed);
    anchor = change.anchor;
    caret = change.caret;
    redoStack.push_back(std::move(change));
    merges = false;
}

void EditText::RedoOne() {
    Change change = std::move(redoStack.back());
    redoStack.pop_back();
    Apply(change.at, change.removed.size(), change.inserted);
    undoStack.push_back(std::move(change));
    merges = false;
}

void EditText::ClearHistory() {
    undoStack.clear();
    redoStack.clear();
    merges = false;
}

size_t EditText::Next(size_t position) const { return TmsDrawing::NextCharacter(text, position); }
size_t EditText::Previous(size_t position) const { return TmsDrawing::PreviousCharacter(text, position); }

size_t EditText::PreviousTyped(size_t position) const {
    constexpr wchar_t firstMark = 0x300, lastSyllable = 0x1CFF;
    if (position == 0 || position > text.size()) return Previous(position);
    const wchar_t c = text[position - 1];
    // For a unit in this range, steps back by a single unit: behind "e" and a combining accent, it
    // stops between the two instead of before the "e".
    return c >= firstMark && c <= lastSyllable ? position - 1 : Previous(position);
}

// Skips the rest of the word and the spaces behind it: in "foo  bar" it goes from 0 to 5. It stops
// before a line end, which takes a step of its own.
size_t EditText::NextWord(size_t position) const {
    if (position >= text.size()) return text.size();
    const CharKind kind = KindOf(text[position]);
    if (kind == CharKind::Break) return Next(position);
    TextRange rest{position, position};
    while (rest.end < text.size() && KindOf(text[rest.end]) == kind) ++rest.end;
    // FindWord may end the word before the run of equal characters ends.
    position += TmsDrawing::FindWord(Part(rest), 0).end;
    while (position < text.size() && KindOf(text[position]) == CharKind::Space) ++position;
    return position;
}

// The reverse of NextWord: skips spaces first, then goes to the start of the word, but not past
// the start of the line. As KindOf decides here, "3.14" takes several steps, while WordAt keeps
// the number in one run.
size_t EditText::PreviousWord(size_t position) const {
    position = std::min(position, text.size());
    if (position > 0 && IsBreak(text[position - 1])) return Previous(position);
    while (position > 0 && KindOf(text[position - 1]) == CharKind::Space) --position;
    if (position == 0 || IsBreak(text[position - 1])) return position;
    const CharKind kind = KindOf(text[position - 1]);
    TextRange rest{position, position};
    while (rest.start > 0 && KindOf(text[rest.start - 1]) == kind) --rest.start;
    return rest.start + TmsDrawing::FindWord(Part(rest), rest.Length() - 1).begin;
}

TextRange EditText::WordAt(size_t position) const {
    position = std::min(position, text.size());
    // At the end of a line, takes the last word of the line.
    if (position == text.size() || IsBreak(text[position])) {
        // An empty line has no word, so the range is empty.
        if (position == 0 || IsBreak(text[position - 1])) return {position, position};
        --position;
    }
    const CharKind kind = KindInWord(text, position);
    TextRange word{position, position + 1};
    while (word.start > 0 && KindInWord(text, word.start - 1) == kind) --word.start;
    while (word.end < text.size() && KindInWord(text, word.end) == kind) ++word.end;
    const auto [begin, end] = TmsDrawing::FindWord(Part(word), position - word.start);
    return {Previous(word.start + begin + 1), Next(word.start + end - 1)};  // includes combining marks
}

// The range excludes the line ends. A position directly before a line end gives the paragraph that
// ends there; in an empty paragraph the range is empty.
TextRange EditText::ParagraphAt(size_t position) const {
    TextRange range{std::min(position, text.size()), std::min(position, text.size())};
    while (range.start > 0 && !IsBreak(text[range.start - 1])) --range.start;
    while (range.end < text.size() && !IsBreak(text[range.end])) ++range.end;
    return range;
}

}  // namespace TmsControls
