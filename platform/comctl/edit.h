#pragma once
// Edit boxes. They notify the parent when the text changes, except when the program sets the whole text.

#include "platform/kernel/types.h"

inline constexpr const wchar_t* WC_EDITW = L"EDIT";

inline constexpr DWORD ES_MULTILINE = 4;
inline constexpr DWORD ES_PASSWORD = 0x20;
inline constexpr DWORD ES_AUTOVSCROLL = 0x40;
inline constexpr DWORD ES_AUTOHSCROLL = 0x80;  // in a box with several lines: no wrapping
inline constexpr DWORD ES_READONLY = 0x800;
inline constexpr DWORD ES_WANTRETURN = 0x1000;

// Stores the start and the end of the selection where wParam and lParam point, unless null. Returns them as
// two 16-bit words; -1: they are too large.
inline constexpr UINT EM_GETSEL = 0xB0;
inline constexpr UINT EM_SETSEL = 0xB1;  // end -1: up to the end of the text; start -1: no selection
inline constexpr UINT EM_SCROLLCARET = 0xB7;
// Returns a flag that is set when the user or EM_REPLACESEL changes the text, and cleared by WM_SETTEXT.
// EM_SETMODIFY can change the flag, too.
inline constexpr UINT EM_GETMODIFY = 0xB8;
inline constexpr UINT EM_SETMODIFY = 0xB9;
inline constexpr UINT EM_GETLINECOUNT = 0xBA;
inline constexpr UINT EM_REPLACESEL = 0xC2;  // wParam: whether the change can be undone
inline constexpr UINT EM_LIMITTEXT = 0xC5;   // limits only what the user enters; 0 sets the default limit
inline constexpr UINT EM_CANUNDO = 0xC6;
inline constexpr UINT EM_UNDO = 0xC7;
inline constexpr UINT EM_EMPTYUNDOBUFFER = 0xCD;
inline constexpr UINT EM_CANREDO = 0x455;
inline constexpr UINT EM_SETREADONLY = 0xCF;
inline constexpr UINT EM_SETMARGINS = 0xD3;  // WM_SETFONT resets them
inline constexpr UINT EM_GETMARGINS = 0xD4;
inline constexpr UINT EM_POSFROMCHAR = 0xD6;     // returns x and y as two signed 16-bit words
inline constexpr UINT EM_SETCUEBANNER = 0x1501;  // wParam: the cue stays while the empty box has the focus
inline constexpr WPARAM EC_LEFTMARGIN = 1;
inline constexpr WPARAM EC_RIGHTMARGIN = 2;

inline constexpr WORD EN_SETFOCUS = 0x100;
inline constexpr WORD EN_KILLFOCUS = 0x200;
inline constexpr WORD EN_CHANGE = 0x300;
inline constexpr WORD EN_UPDATE = 0x400;  // sent before a change is painted
inline constexpr WORD EN_ERRSPACE = 0x500;
inline constexpr WORD EN_MAXTEXT = 0x501;
inline constexpr WORD EN_HSCROLL = 0x601;
inline constexpr WORD EN_VSCROLL = 0x602;
