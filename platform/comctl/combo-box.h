#pragma once
// Combo boxes. The window of their list has the class "ComboLBox".

#include "platform/kernel/types.h"

inline constexpr const wchar_t* WC_COMBOBOXW = L"COMBOBOX";
inline constexpr const wchar_t* WC_COMBOLBOXW = L"ComboLBox";

inline constexpr DWORD CBS_DROPDOWN = 2;
inline constexpr DWORD CBS_DROPDOWNLIST = 3;
inline constexpr DWORD CBS_AUTOHSCROLL = 0x40;
inline constexpr DWORD CBS_SORT = 0x100;
inline constexpr DWORD CBS_NOINTEGRALHEIGHT = 0x400;

inline constexpr int CB_OKAY = 0;
inline constexpr int CB_ERR = -1;

inline constexpr UINT CB_GETEDITSEL = 0x140;  // start in the low word, end in the high word
inline constexpr UINT CB_LIMITTEXT = 0x141;
// Selects text in the edit. The low word of lParam is the start; -1 removes the selection. The high word is
// the end; -1 means the end of the text.
inline constexpr UINT CB_SETEDITSEL = 0x142;
inline constexpr UINT CB_ADDSTRING = 0x143;  // at its sorted place with CBS_SORT, otherwise at the end
inline constexpr UINT CB_DELETESTRING = 0x144;
inline constexpr UINT CB_GETCOUNT = 0x146;
inline constexpr UINT CB_GETCURSEL = 0x147;
inline constexpr UINT CB_GETLBTEXT = 0x148;
inline constexpr UINT CB_GETLBTEXTLEN = 0x149;
inline constexpr UINT CB_INSERTSTRING = 0x14A;
inline constexpr UINT CB_RESETCONTENT = 0x14B;
inline constexpr UINT CB_SETCURSEL = 0x14E;  // -1: none, which also clears the edit
inline constexpr UINT CB_SHOWDROPDOWN = 0x14F;
inline constexpr UINT CB_GETITEMDATA = 0x150;
inline constexpr UINT CB_SETITEMDATA = 0x151;
inline constexpr UINT CB_SETITEMHEIGHT = 0x153;  // lParam: the height of each row
inline constexpr UINT CB_GETITEMHEIGHT = 0x154;
inline constexpr UINT CB_SETEXTENDEDUI = 0x155;
inline constexpr UINT CB_GETDROPPEDSTATE = 0x157;
inline constexpr UINT CB_FINDSTRINGEXACT = 0x158;  // ignores case; starts after row wParam and wraps around
inline constexpr UINT CB_GETCOMBOBOXINFO = 0x164;
inline constexpr UINT CB_SETCUEBANNER = 0x1703;

inline constexpr short CBN_ERRSPACE = -1;
inline constexpr short CBN_SELCHANGE = 1;
inline constexpr short CBN_DBLCLK = 2;
inline constexpr short CBN_SETFOCUS = 3;
inline constexpr short CBN_KILLFOCUS = 4;
inline constexpr short CBN_EDITCHANGE = 5;
inline constexpr short CBN_EDITUPDATE = 6;
inline constexpr short CBN_DROPDOWN = 7;
inline constexpr short CBN_CLOSEUP = 8;
inline constexpr short CBN_SELENDOK = 9;
inline constexpr short CBN_SELENDCANCEL = 10;

// Messages of our own that close an open list. ACCEPT selects the highlighted row if a key or typed text has
// highlighted it, or while the Return key is down; otherwise it has the effect of CANCEL. CANCEL restores the
// former selection, but keeps typed text.
inline constexpr UINT WM_TAMSOCOMBO_ACCEPT = 0x464;
inline constexpr UINT WM_TAMSOCOMBO_CANCEL = 0x465;

inline constexpr DWORD STATE_SYSTEM_PRESSED = 0x8;
struct COMBOBOXINFO {
    DWORD cbSize = sizeof(COMBOBOXINFO);
    RECT rcItem, rcButton;  // in client coordinates of the combo
    DWORD stateButton = 0;
    // hwndItem: the edit, or the combo if it has none.
    HWND hwndCombo = nullptr, hwndItem = nullptr, hwndList = nullptr;
};
BOOL GetComboBoxInfo(HWND combo, COMBOBOXINFO* info);
