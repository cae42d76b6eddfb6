#pragma once
// How the native controls look. Every colour comes from the scheme, every length from the window's density.

#include "platform/comctl/native-control.h"
#include "platform/mfc/values.h"

#include <string_view>

namespace TmsControls {

struct LookState {
    bool hot = false, pressed = false, dropped = false, focused = false, disabled = false;
};

COLORREF SchemeColour(int index);
HFONT DefaultFont(HWND window);
HFONT SchemeFont(HWND window, int font);
int ScaledLength(HWND window, int length);  // from 96 dots per inch
bool ShowsFocus(HWND window);               // it has the focus, and the keyboard has been used
void PaintFocusRing(HWND window, HDC dc);   // around a control that shows it by nothing else
void PaintFocusRing(HWND window, HDC dc, const CRect& row);  // around a painted row of it
int LineHeight(HFONT font);
int TextWidth(HFONT font, std::wstring_view text);

void Fill(HDC dc, const CRect& rect, COLORREF colour);
// What lies behind a child window, painted by its parent.
void PaintBehind(HWND child, HDC dc);
void PaintText(HDC dc, const CRect& rect, std::wstring_view text, HFONT font, COLORREF colour,
               UINT alignment = 0);  // one line, cut with dots; DT_ alignment
void PaintCue(HWND window, HDC dc, const CRect& rect, std::wstring_view text);

// Fields
struct FieldColours {
    COLORREF text = 0;
    bool isTransparent = false;  // what lies behind shows through
};
FieldColours AskFieldColours(HWND window, HDC dc);  // the parent, by WM_CTLCOLOREDIT
void PaintField(HWND window, HDC dc, const CRect& rect, Appearance appearance, const LookState& state,
                bool isTransparent);
struct SelectionColours {
    COLORREF text, background;
};
SelectionColours GetSelectionColours();

// Combo boxes
CRect ComboButtonRect(HWND window, const CRect& face);
void PaintCombo(HWND window, HDC dc, const CRect& rect, const LookState& state);
COLORREF FaceTextColour(const LookState& state);
int RowPadding(HWND window);
COLORREF FieldColour();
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
void PaintProgress(HWND window, HDC dc, const CRect& rect, double from, double to,
                   int state);  // parts of the length
struct ScrollBarLook {
    bool isVertical = false;
    CRect thumb;  // empty: nothing to scroll
    enum Part { None, First, Thumb, Last } hot = None, pressed = None;
    bool firstDisabled = false, lastDisabled = false;
};
void PaintScrollBar(HWND window, HDC dc, const CRect& rect, const ScrollBarLook& look);

// One arrow of a spin edit in its room.
enum class Direction { Up, Down, Left, Right };
void PaintSpinArrow(HWND window, HDC dc, const CRect& rect, Direction direction, const LookState& state);

}  // namespace TmsControls
