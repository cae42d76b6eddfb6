#pragma once
// How the native controls look, in the colors of the scheme and at the dpi of their window.

#include "platform/comctl/native-control.h"
#include "platform/mfc/values.h"

#include <string_view>

namespace TmsControls {

struct LookState {
    bool hot = false, pressed = false, dropped = false, focused = false, disabled = false;
};

COLORREF SchemeColorRef(int index);
HFONT DefaultFont(HWND window);
HFONT SchemeFont(HWND window, int font);
int ScaledLength(HWND window, int length);                   // from pixels at 96 dpi
bool ShowsFocus(HWND window);                                // has the focus, and focus rings are on
void PaintFocusRing(HWND window, HDC dc);                    // around the whole control
void PaintFocusRing(HWND window, HDC dc, const CRect& row);  // around a row of the control
int LineHeight(HFONT font);
int TextWidth(HFONT font, std::wstring_view text);

void Fill(HDC dc, const CRect& rect, COLORREF color);
// Lets the parent windows paint what is behind a child window.
void PaintBehind(HWND child, HDC dc);
// Paints one line, which is shortened with an ellipsis if it is too long. `alignment`: DT_ flags.
void PaintText(HDC dc, const CRect& rect, std::wstring_view text, HFONT font, COLORREF color,
               UINT alignment = 0);
void PaintCue(HWND window, HDC dc, const CRect& rect, std::wstring_view text);

// Fields
struct FieldColors {
    COLORREF text = 0;
    bool isTransparent = false;  // the parent shows through
};
FieldColors AskFieldColors(HWND window, HDC dc);  // asks the parent by WM_CTLCOLOREDIT
void PaintField(HWND window, HDC dc, const CRect& rect, Appearance appearance, const LookState& state,
                bool isTransparent);
struct SelectionColors {
    COLORREF text, background;
};
SelectionColors GetSelectionColors();

// Combo boxes
CRect ComboButtonRect(HWND window, const CRect& face);
void PaintCombo(HWND window, HDC dc, const CRect& rect, const LookState& state);
COLORREF FaceTextColor(const LookState& state);
int RowPadding(HWND window);
COLORREF FieldColor();
void PaintRow(HWND window, HDC dc, const CRect& rect, std::wstring_view text, HFONT font, bool isHighlighted);

// Tooltips
void PaintTipBackground(HWND window, HDC dc, const CRect& rect);
void PaintTipIcon(HDC dc, const CRect& rect, int icon);  // 1 information, 2 warning, 3 error

// Buttons
void PaintPushButton(HWND window, HDC dc, const CRect& rect, std::wstring_view text, HFONT font,
                     const LookState& state, bool isDefault);
enum class Mark { None, Set, Mixed };
void PaintCheckBox(HWND window, HDC dc, const CRect& rect, std::wstring_view text, HFONT font,
                   const LookState& state, Mark mark, bool isRadio);

// Progress and scroll bars

// Paints a progress bar that is filled between `from` and `to`, which are parts of its length, 0 to 1.
// `state`: PBST_...
void PaintProgress(HWND window, HDC dc, const CRect& rect, double from, double to, int state);
struct ScrollBarLook {
    bool isVertical = false;
    CRect thumb;  // empty: no thumb is shown
    enum Part { None, First, Thumb, Last } hot = None, pressed = None;
    bool firstDisabled = false, lastDisabled = false;
};
void PaintScrollBar(HWND window, HDC dc, const CRect& rect, const ScrollBarLook& look);

// Where the arrow of a spin button points.
enum class Direction { Up, Down, Left, Right };
void PaintSpinArrow(HWND window, HDC dc, const CRect& rect, Direction direction, const LookState& state);

}  // namespace TmsControls
