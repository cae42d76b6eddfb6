#pragma once
// The text of an edit box with its selection and history, without a window.

#include <cstddef>
#include <string>
#include <string_view>
#include <vector>

namespace TmsControls {

inline bool IsBreak(wchar_t c) { return c == L'\r' || c == L'\n'; }
inline bool IsDigit(wchar_t c) { return c >= L'0' && c <= L'9'; }

struct TextRange {
    size_t start = 0, end = 0;
    bool IsEmpty() const { return start == end; }
    size_t Length() const { return end - start; }
    bool operator==(const TextRange&) const = default;
};

class EditText {
public:
    const std::wstring& Get() const { return text; }
    size_t Length() const { return text.size(); }
    std::wstring_view Part(TextRange range) const;
    // For text that the program sets. Keeps the selection as far as possible, and clears the undo history and
    // isModified.
    void Set(std::wstring_view newText);
    // `newText` is the whole text after the program has corrected or completed what the user has just typed.
    // Undo takes back the typing and the correction at once.
    void CorrectTyping(std::wstring_view newText);

    TextRange Selection() const;
    size_t Caret() const { return caret; }
    size_t Anchor() const { return anchor; }
    // A position beyond the end means the end. One within a line end or an emoji means its start.
    void Select(size_t newAnchor, size_t newCaret);

    enum class Kind { Typing, Other, Correction };
    // Returns whether the text has changed. So do Erase, Undo and Redo.
    bool ReplaceSelection(std::wstring_view with, Kind kind = Kind::Other, bool canUndo = true);
    bool Erase(TextRange range);
    bool Undo();
    bool Redo();
    bool CanUndo() const { return !undoStack.empty(); }
    bool CanRedo() const { return !redoStack.empty(); }
    void ClearHistory();

    // The next and the previous caret position. A line end, or a letter with its combining marks, counts as
    // one character.
    size_t Next(size_t position) const;
    size_t Previous(size_t position) const;
    // Returns the start of what Backspace deletes: the character before `position`, or only a part of it, for
    // example its last combining mark.
    size_t PreviousTyped(size_t position) const;
    size_t NextWord(size_t position) const;        // start of the next word
    size_t PreviousWord(size_t position) const;    // nearest start of a word before `position`
    TextRange WordAt(size_t position) const;       // the word, or a run of spaces or signs
    TextRange ParagraphAt(size_t position) const;  // without its line end

    size_t limit = largest;     // longest text that the user may enter
    bool wasTruncated = false;  // the limit has shortened the last input
    bool isModified = false;
    struct Place {
        size_t at = 0, removed = 0, inserted = 0;
    };
    Place lastChange;
    static constexpr size_t largest = 0x7FFFFFFE;

private:
    struct Change {
        size_t at;
        std::wstring removed, inserted;
        size_t anchor, caret;  // before the change
        Kind kind;
    };
    void Apply(size_t at, size_t removedLength, std::wstring_view inserted);
    bool MergeCompletion(TextRange rest);
    void UndoOne();
    void RedoOne();

    std::wstring text;
    size_t anchor = 0, caret = 0;
    std::vector<Change> undoStack, redoStack;  // the last element is the next change to undo or redo
    bool merges = false;                       // the next typed character is added to the last change
};

}  // namespace TmsControls
