#pragma once
#include "platform/comctl/combo-box.h"
#include "platform/comctl/drop-down-watch.h"
#include "platform/comctl/native-control.h"
#include "platform/comctl/type-ahead.h"

#include <vector>

namespace TmsControls {

class ComboList;

// Whether a window is a combo box: the edit inside one hands over the keys that move the list.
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
    void Choose(int row);  // ends an open list; a row that is none cancels it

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

    // The keyboard focus belongs to the combo, its edit and its list together.
    bool IsOwn(HWND other) const;
    bool HasFocus() const;
    void OnGotFocus();
    void OnLostFocus();

    // The list. Every end of it goes through Choose or Cancel, whoever causes it.
    void Drop();
    void Cancel();
    void Leave();  // by a press elsewhere
    void CloseUp();
    CRect DropRect() const;  // screen
    void KeepMarkedRow();
    void ShowNewRows();

    bool IsEditable() const { return (Style() & 3) == CBS_DROPDOWN; }
    int Insert(int index, const wchar_t* text);
    int Find(std::wstring_view text, int after) const;
    int FindPrefix(std::wstring_view prefix, int start) const;
    void Select(int row);        // silent
    void SelectByUser(int row);  // in the closed combo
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
    int rowHeight = 0;                         // 0: by the font
    int minDropHeight = 0, maxDropHeight = 0;  // 0: no limit but the screen
    int selectionBefore = -1;                  // the list was opened
    int markedRow = -1;                        // in the open list before its rows changed
    std::wstring markedText;                   // of that row
    Appearance appearance = Appearance::Field;
    bool hasExtendedUi = false;
    bool hasFocus = false;
    bool isDropped = false;
    bool isEnding = false;   // a choice or cancel is being reported
    bool isPressed = false;  // since the press that opened the list
    DropDownWatch watch;
};

// The list window of a combo. It never takes the focus.
class ComboList : public NativeControl {
public:
    void SetCombo(ComboBox* newCombo) { combo = newCombo; }
    void Show(const CRect& rect, int row);
    void Place(const CRect& rect, int row);  // with the rows that it has now
    void Hide();
    int Highlight() const { return highlight; }
    void SetHighlight(int row, bool scroll = true);
    void Mark(int row) { isMarked = true, SetHighlight(row); }  // by a key
    int ChosenRow() const;                                      // when the list ends
    int RowsPerPage() const;
    void Scroll(int rows);
    void OnPointer(CPoint screenPoint);   // the pointer moved, perhaps captured by the combo
    int RowAt(CPoint clientPoint) const;  // -1 none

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
    CPoint lastPoint{-1, -1};  // a list that opens under a resting pointer keeps its row
};

}  // namespace TmsControls
