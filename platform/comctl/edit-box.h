#pragma once
#include "platform/comctl/edit-lines.h"
#include "platform/comctl/edit-text.h"
#include "platform/comctl/edit.h"
#include "platform/comctl/native-control.h"

#include <memory>
#include <optional>

namespace TmsControls {

void PutOnClipboard(HWND window, std::wstring_view text);
std::wstring FirstLineOnClipboard(HWND window);  // that says something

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
    bool IsReadOnly() const { return HasStyle(ES_READONLY); }
    bool IsPassword() const { return HasStyle(ES_PASSWORD) && !IsMultiLine(); }
    bool IsInCombo() const;

    // Somebody may paste a whole file into a field for a number.
    size_t UsualLimit() const { return IsMultiLine() ? EditText::largest : 32767; }

    void SetText(const wchar_t* newText);
    void OnShown();
    bool IsEdited() const { return FinalText().isModified && FinalText().Get() != shownText; }
    void ResumeTyping();
    LRESULT CopyText(wchar_t* buffer, size_t size) const;
    void OnFocus(bool gained);
    void PutCaret();

    // While an input method composes, `text` holds what it has so far as well.
    void ShowComposition(std::wstring_view composed, size_t caret);
    bool EndsComposition(UINT message, WPARAM wParam) const;
    static bool ChangesTextBelow(UINT message);
    const EditText& FinalText() const { return textBefore ? *textBefore : text; }

    // Keys
    LRESULT OnKeyDown(UINT message, WPARAM key, LPARAM lParam);
    void OnChar(wchar_t character);
    bool MoveByKey(WPARAM key, bool control, bool shift);
    void MoveByLines(int lines, bool extend);
    size_t NextWord() const;  // from the caret; a password shows none
    size_t PreviousWord() const;

    // Changes of the user: each runs one and reports it.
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
    size_t PositionAt(CPoint point) const;   // the nearest gap
    size_t CharacterAt(CPoint point) const;  // what lies under the point
    void ResetMargins();
    // `line`: where the caret is shown, when it could also be the one below.
    void Select(size_t anchor, size_t caret, size_t line = SIZE_MAX);
    void ShowCaretPlace(bool scroll);
    // As in a field that one has just entered: nobody looks for the caret at its end.
    bool IsAllMarked() const { return text.Selection().Length() == text.Length(); }
    void ScrollToCaret();
    int BeginningX() const;
    void ClampScroll();
    void ScrollTo(int x, int line);
    void ScrollLines(int count);
    void UpdateScrollBar();
    void OnVScroll(WORD code);

    void PaintLine(HDC dc, size_t line, CPoint at, TextRange selection, COLORREF textColour) const;

    EditText text;
    std::optional<EditText> textBefore;  // the composition, which is `composed` in `text`
    TextRange composed;
    std::wstring shownText;  // by the program, or taken over since
    struct Typing {
        std::optional<std::wstring> text;  // none: there are other news
        size_t anchor, caret;
        bool isEdited;
    };
    std::unique_ptr<Typing> heldTyping;  // while the box is disabled
    EditLines lines;
    std::wstring cue;
    bool cueStays = false;  // while the empty box has the focus
    Appearance appearance = Appearance::Plain;
    int leftMargin = 0, rightMargin = 0;
    int scrollX = 0;
    int firstLine = 0;               // the topmost one shown
    int wantedX = -1;                // of the caret while it moves by lines
    bool isCaretBehindLine = false;  // at the end of a wrapped line, not where the next one starts

    enum class Drag { None, Characters, Words, Paragraphs };
    Drag drag = Drag::None;
    TextRange dragOrigin;             // the word or paragraph where the drag began
    std::optional<CPoint> pressedAt;  // how far the text was scrolled: sideways, and the first line
    LONG doubleClickTime = 0;
    CPoint doubleClickPoint;
};

}  // namespace TmsControls
