#pragma once
// Common notifications; buttons, static texts, progress and scroll bars.

#include "platform/windows/messages.h"

inline constexpr const wchar_t* WC_BUTTONW = L"BUTTON";
inline constexpr const wchar_t* WC_STATICW = L"STATIC";
inline constexpr const wchar_t* WC_SCROLLBARW = L"SCROLLBAR";
inline constexpr const wchar_t* PROGRESS_CLASSW = L"msctls_progress32";

// WM_NOTIFY codes that several controls send
inline constexpr UINT NM_CLICK = static_cast<UINT>(-2);
inline constexpr UINT NM_DBLCLK = static_cast<UINT>(-3);
inline constexpr UINT NM_RETURN = static_cast<UINT>(-4);
inline constexpr UINT NM_RCLICK = static_cast<UINT>(-5);
inline constexpr UINT NM_RDBLCLK = static_cast<UINT>(-6);
inline constexpr UINT NM_SETFOCUS = static_cast<UINT>(-7);
inline constexpr UINT NM_KILLFOCUS = static_cast<UINT>(-8);
inline constexpr UINT NM_CUSTOMDRAW = static_cast<UINT>(-12);

// Custom drawing
inline constexpr DWORD CDDS_PREPAINT = 1;
inline constexpr DWORD CDDS_POSTPAINT = 2;
inline constexpr DWORD CDDS_ITEM = 0x10000;
inline constexpr DWORD CDDS_ITEMPREPAINT = CDDS_ITEM | CDDS_PREPAINT;
inline constexpr DWORD CDDS_ITEMPOSTPAINT = CDDS_ITEM | CDDS_POSTPAINT;
inline constexpr DWORD CDRF_DODEFAULT = 0;
inline constexpr DWORD CDRF_NEWFONT = 2;
inline constexpr DWORD CDRF_SKIPDEFAULT = 4;
inline constexpr DWORD CDRF_NOTIFYPOSTPAINT = 0x10;
inline constexpr DWORD CDRF_NOTIFYITEMDRAW = 0x20;
inline constexpr DWORD CDRF_NOTIFYPOSTERASE = 0x40;
inline constexpr UINT CDIS_SELECTED = 1;
inline constexpr UINT CDIS_FOCUS = 0x10;
inline constexpr UINT CDIS_HOT = 0x40;
struct NMCUSTOMDRAW {
    NMHDR hdr;
    DWORD dwDrawStage = 0;
    HDC hdc = nullptr;
    RECT rc;
    DWORD_PTR dwItemSpec = 0;
    UINT uItemState = 0;
    LPARAM lItemlParam = 0;
};

// Buttons. The BS_AUTO... kinds change their own check state before they send BN_CLICKED.
inline constexpr DWORD BS_PUSHBUTTON = 0;
inline constexpr DWORD BS_DEFPUSHBUTTON = 1;
inline constexpr DWORD BS_CHECKBOX = 2;
inline constexpr DWORD BS_AUTOCHECKBOX = 3;
inline constexpr DWORD BS_RADIOBUTTON = 4;
inline constexpr DWORD BS_3STATE = 5;
inline constexpr DWORD BS_AUTO3STATE = 6;
inline constexpr DWORD BS_AUTORADIOBUTTON = 9;  // a click clears the other radio buttons of the group
inline constexpr DWORD BS_TYPEMASK = 15;
inline constexpr UINT BM_GETCHECK = 0xF0;
inline constexpr UINT BM_SETCHECK = 0xF1;  // sends no notification
inline constexpr UINT BM_GETSTATE = 0xF2;  // returns the check state with BST_PUSHED and BST_FOCUS
inline constexpr UINT BM_SETSTATE = 0xF3;  // wParam: whether the button looks pressed
inline constexpr UINT BM_SETSTYLE = 0xF4;
inline constexpr UINT BM_CLICK = 0xF5;  // sends BN_CLICKED at once, unless the button is disabled
inline constexpr int BST_UNCHECKED = 0;
inline constexpr int BST_CHECKED = 1;
inline constexpr int BST_INDETERMINATE = 2;
inline constexpr int BST_PUSHED = 4;
inline constexpr int BST_FOCUS = 8;
inline constexpr WORD BN_CLICKED = 0;

// Static texts. Their background is transparent, and mouse input goes to the window behind them.
inline constexpr DWORD SS_LEFT = 0;
inline constexpr DWORD SS_CENTER = 1;
inline constexpr DWORD SS_RIGHT = 2;
inline constexpr DWORD SS_LEFTNOWORDWRAP = 12;
inline constexpr DWORD SS_TYPEMASK = 0x1F;
inline constexpr DWORD SS_NOPREFIX = 0x80;
inline constexpr DWORD SS_CENTERIMAGE = 0x200;  // a single line, centered vertically

// Progress bars. The range is 0 to 100 at first.
inline constexpr DWORD PBS_SMOOTH = 1;
inline constexpr DWORD PBS_MARQUEE = 8;
inline constexpr UINT PBM_SETRANGE = WM_USER + 1;  // two 16-bit words in lParam; the position is clamped
inline constexpr UINT PBM_SETPOS = WM_USER + 2;    // returns the former position
inline constexpr UINT PBM_GETPOS = WM_USER + 8;
inline constexpr UINT PBM_SETMARQUEE = WM_USER + 10;  // wParam on or off, lParam milliseconds a step
inline constexpr UINT PBM_SETSTATE = WM_USER + 16;
inline constexpr int PBST_NORMAL = 1;
inline constexpr int PBST_ERROR = 2;
inline constexpr int PBST_PAUSED = 3;

// Scroll bars do not change their position: the parent sets it when it gets WM_HSCROLL or WM_VSCROLL.
inline constexpr DWORD SBS_HORZ = 0;
inline constexpr DWORD SBS_VERT = 1;
inline constexpr DWORD SBS_TOPALIGN = 2;
inline constexpr DWORD SBS_LEFTALIGN = 2;
