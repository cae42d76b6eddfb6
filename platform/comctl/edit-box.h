#pragma once
#include "platform/comctl/edit-lines.h"
#include "platform/comctl/edit-text.h"
#include "platform/comctl/edit.h"
#include "platform/comctl/native-control.h"
#include "platform/ole/data.h"

#include <memory>
#include <optional>

namespace TmsControls {

std::wstring FirstLineOnClipboard(HWND window);  // the first line that is not empty

// The window class "EDIT".
class EditBox : public NativeControl {
protected:
    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override;
    void Paint(HDC dc) override;
    void OnFontChanged() override;
    bool PaintsFrame() const override { return !HasStyle(WS_VSCROLL | WS_HSCROLL); }

private:
    LRESULT HandleText(UINT message, WPARAM wParam, LPARAM lParam);
    LRESULT HandleMouse(UINT message, WPARAM wParam, LPARAM lParam);
    bool IsMultiLine() const { return HasStyle(ES_MULTILINE); }
    bool Wraps() const { return IsMultiLine() && !HasStyle(ES_AUTOHSCROLL); }
    bool IsReadOnly() const { return HasStyle(ES_READONLY); }
    bool IsPassword() const { return HasStyle(ES_PASSWORD) && !IsMultiLine(); }
    bool IsInCombo() const;

    // The limit for text unless the program sets another one. It is low for a single line, because a pasted
    // line may be as long as a whole file.
    size_t UsualLimit() const { return IsMultiLine() ? EditText::largest : 32767; }

    void SetText(const wchar_t* newText);
    void RecordShownText();
    bool IsEdited() const { return FinalText().isModified && FinalText().Get() != shownText; }
    void RestoreTypedText();
    LRESULT CopyText(wchar_t* buffer, size_t size) const;
    void OnFocus(bool gained);
    void CreateTextCaret();

    // While an input method composes, `text` also contains the unfinished composition. FinalText() is the
    // text without it.
    void ShowComposition(std::wstring_view composed, size_t caret);
    bool EndsComposition(UINT message) const;
    static bool AppliesToFinalText(UINT message);
    const EditText& FinalText() const { return textWithoutComposition ? *textWithoutComposition : text; }

    // Keys
    LRESULT OnKeyDown(UINT message, WPARAM key, LPARAM lParam);
    void OnChar(wchar_t character);
    bool MoveByKey(WPARAM key, bool control, bool shift);
    void MoveByLines(int lines, bool extend);
    size_t NextWord() const;  // from the caret; a password counts as one word
    size_t PreviousWord() const;

    // Changes of the text. Edit runs `change`. If that returns true, Edit updates the layout and notifies the
    // parent.
    template <class Change>
    bool Edit(Change&& change);
    void Insert(std::wstring_view added, EditText::Kind kind, bool canUndo = true);
    void Cut();
    void Copy();
    void Paste();

    // Mouse
    void OnPress(CPoint point, bool extend, bool isDouble);
    void OnDrag(CPoint point);
    void EndDrag();
    void ShowMenu(CPoint screen);

    // Layout. Places are in client coordinates.
    void Relayout();
    CRect TextRect() const;
    void InvalidateText();
    int FirstLineTop() const;
    CPoint PlaceOf(size_t line, size_t position) const;
    CPoint CaretPlace() const { return PlaceOf(CaretLine(), text.Caret()); }
    size_t CaretLine() const { return lines.LineOf(text.Caret()) - (isCaretBehindLine ? 1 : 0); }
    size_t LineAt(CPoint point) const;
    size_t PositionAt(CPoint point) const;   // nearest position between two characters
    size_t CharacterAt(CPoint point) const;  // character under the point
    void ResetMargins();
    // `line`: the line that shows the caret if the position is both the end of a wrapped line and the start
    // of the next one.
    void Select(size_t anchor, size_t caret, size_t line = SIZE_MAX);
    void ShowCaretPlace(bool scroll);
    // Whether all text is selected, as after entering the field with Tab. The box then does not scroll to the
    // caret when it gets the focus or EM_SCROLLCARET.
    bool IsAllSelected() const { return text.Selection().Length() == text.Length(); }
    void ScrollToCaret();
    int BeginningX() const;
    void ClampScroll();
    void ScrollTo(int x, int line);
    void ScrollLines(int count);
    void UpdateScrollBar();
    void OnVScroll(WORD code);

    void PaintLine(HDC dc, size_t line, CPoint at, TextRange selection, COLORREF textColor) const;

    EditText text;
    std::optional<EditText> textWithoutComposition;  // nullopt: no composition is running
    TextRange composed;                              // place of the composition in `text`
    std::wstring shownText;                          // last text that the program set or declared unmodified
    // The text that the program would show now: `shownText`, or the text that the box had when it last lost
    // the focus or its undo history, or the one of WM_SETWRITTENTEXT, whichever is newest. The box keeps what
    // is being typed if the program shows this text while the box is disabled: it is for the same object.
    std::wstring writtenText;
    struct Typing {
        std::optional<std::wstring> text;  // the text to restore; nullopt: the program has set another one
        size_t anchor, caret;
        bool isEdited;
    };
    std::unique_ptr<Typing> keptTyping;  // what was being typed when the box was disabled
    EditLines lines;
    std::wstring cue;
    bool cueStays = false;  // the cue stays visible while the empty box has the focus
    Appearance appearance = Appearance::Plain;
    int leftMargin = 0, rightMargin = 0;
    int scrollX = 0;
    int firstLine = 0;  // topmost visible line
    int wantedX = -1;   // x to keep while the caret moves up and down; -1: the present x of the caret
    // The caret is shown at the end of a wrapped line, not at the start of the next one.
    bool isCaretBehindLine = false;

    enum class Drag { None, Characters, Words, Paragraphs };
    Drag drag = Drag::None;
    TextRange dragOrigin;                 // the word or paragraph where the drag began
    std::optional<CPoint> scrollAtPress;  // scrollX and firstLine when the mouse was pressed
    LONG doubleClickTime = 0;
    CPoint doubleClickPoint;
};

}  // namespace TmsControls
