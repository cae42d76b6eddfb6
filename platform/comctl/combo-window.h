#pragma once
#include "platform/comctl/combo-box.h"
#include "platform/comctl/drop-down-watch.h"
#include "platform/comctl/native-control.h"
#include "platform/comctl/type-ahead.h"

#include <vector>

namespace TmsControls {

class ComboList;

// Used by edit boxes: inside a combo box, they pass keys such as Up and Down to the combo box.
bool IsComboBox(HWND window);

// The window class "COMBOBOX".
class ComboBox : public NativeControl {
public:
    struct Item {
        std::wstring text;
        LPARAM data = 0;
    };
    const std::vector<Item>& Items() const { return items; }
    int RowHeight() const;
    HFONT RowFont() const { return Font(); }
    void Choose(int row);  // closes the open list and selects the row; an invalid row cancels

protected:
    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override;
    void Paint(HDC dc) override;
    void OnFontChanged() override;
    bool PaintsFrame() const override { return true; }

private:
    LRESULT HandleItems(UINT message, WPARAM wParam, LPARAM lParam);
    void OnCreate();
    void OnEditNotification(int code);
    LRESULT OnKeyDown(UINT message, WPARAM key, LPARAM lParam);
    void OnChar(wchar_t character);
    void OnPress(CPoint point);
    LRESULT OnWheel(UINT message, WPARAM wParam, LPARAM lParam);

    // Whether the window is the combo, its edit or its list. While one of them has the focus, the combo
    // counts as focused.
    bool IsOwn(HWND other) const;
    bool HasFocus() const;
    void OnGotFocus();
    void OnLostFocus();

    // Drop opens the list. Cancel closes the list, selects the row again that was selected before, and tells
    // the parent that no row was chosen. CloseUp closes the list and keeps the present selection.
    void Drop();
    void Cancel();
    void CloseWithMarkedRow();  // called for a click outside the combo
    void CloseUp();
    CRect DropRect() const;  // in screen coordinates
    void RememberHighlightedRow();
    void ShowNewRows();

    bool IsEditable() const { return (Style() & 3) == CBS_DROPDOWN; }
    int Insert(int index, const wchar_t* text);
    int Find(std::wstring_view text, int after) const;
    int FindPrefix(std::wstring_view prefix, int start) const;
    void Select(int row);        // sends no notification
    void SelectByUser(int row);  // called for keys and the wheel while the list is closed
    void SetEditText(const std::wstring& text);
    std::wstring ShownText() const;
    CRect ButtonRect() const;
    CRect ItemRect() const;
    void PlaceEdit();
    void MakeList();
    LRESULT FillInfo(COMBOBOXINFO* info) const;

    std::vector<Item> items;
    int selection = -1;
    HWND edit = nullptr;
    HWND listWindow = nullptr;
    ComboList* list = nullptr;
    std::wstring cue;
    TypeAhead typed;
    int rowHeight = 0;                        // 0: depends on the font
    int minRoomBelow = 0, maxDropHeight = 0;  // set by WM_SETDROPHEIGHTS; 0: not set
    int selectionBefore = -1;                 // the selection that Cancel restores
    // Saved before the program changes the rows, to highlight the same row again.
    int highlightedRow = -1;
    std::wstring highlightedText;
    Appearance appearance = Appearance::Field;
    bool hasExtendedUi = false;
    bool hasFocus = false;
    bool isDropped = false;
    bool isEnding = false;   // the parent is being notified of a choice or a cancellation
    bool isPressed = false;  // the mouse button that opened the list is still held
    DropDownWatch watch;
};

// The list window of a combo. It never takes the focus.
class ComboList : public NativeControl {
public:
    void SetCombo(ComboBox* newCombo) { combo = newCombo; }
    void Show(const CRect& rect, int row);
    void Place(const CRect& rect, int row);  // moves the list, which may be open, and highlights the row
    void Hide();
    int Highlight() const { return highlight; }
    void SetHighlight(int row, bool scroll = true);
    void Mark(int row) { isMarked = true, SetHighlight(row); }  // for rows found by a key or by typing
    // Returns the highlighted row if it was found by a key or by typing, or if the Return key is down;
    // otherwise -1.
    int ChosenRow() const;
    int RowsPerPage() const;
    void Scroll(int rows);
    void OnPointer(CPoint screenPoint);   // highlights the row under the pointer
    int RowAt(CPoint clientPoint) const;  // -1: none

protected:
    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override;
    void Paint(HDC dc) override;

private:
    void UpdateScrollBar();
    void OnVScroll(WORD code);

    ComboBox* combo = nullptr;
    int highlight = -1;
    bool isMarked = false;
    int top = 0;
    // Last position of the pointer, in screen coordinates. OnPointer does nothing if the pointer has not
    // moved.
    CPoint lastPoint{-1, -1};
    int pressedLine = -1;  // the line of the pressed row, counted from the top of the window
};

}  // namespace TmsControls
