#pragma once
// Native menus: their data, and functions that show them as pop-ups.

#include "platform/kernel/types.h"

inline constexpr UINT MF_BYCOMMAND = 0x000;
inline constexpr UINT MF_BYPOSITION = 0x400;
inline constexpr UINT MF_STRING = 0x000;
inline constexpr UINT MF_ENABLED = 0x000;
inline constexpr UINT MF_UNCHECKED = 0x000;
inline constexpr UINT MF_GRAYED = 0x001;
inline constexpr UINT MF_DISABLED = 0x002;
inline constexpr UINT MF_BITMAP = 0x004;
inline constexpr UINT MF_CHECKED = 0x008;
inline constexpr UINT MF_POPUP = 0x010;
inline constexpr UINT MF_MENUBARBREAK = 0x020;
inline constexpr UINT MF_MENUBREAK = 0x040;
inline constexpr UINT MF_HILITE = 0x080;
inline constexpr UINT MF_OWNERDRAW = 0x100;
inline constexpr UINT MF_SEPARATOR = 0x800;

inline constexpr UINT MFT_STRING = MF_STRING;
inline constexpr UINT MFT_BITMAP = MF_BITMAP;
inline constexpr UINT MFT_OWNERDRAW = MF_OWNERDRAW;
inline constexpr UINT MFT_RADIOCHECK = 0x200;
inline constexpr UINT MFT_SEPARATOR = MF_SEPARATOR;
inline constexpr UINT MFS_GRAYED = 0x003;
inline constexpr UINT MFS_DISABLED = MFS_GRAYED;
inline constexpr UINT MFS_CHECKED = MF_CHECKED;
inline constexpr UINT MFS_ENABLED = 0;

inline constexpr UINT MIIM_STATE = 0x001;
inline constexpr UINT MIIM_ID = 0x002;
inline constexpr UINT MIIM_SUBMENU = 0x004;
inline constexpr UINT MIIM_CHECKMARKS = 0x008;
inline constexpr UINT MIIM_TYPE = 0x010;  // fType, and the text or bitmap in dwTypeData
inline constexpr UINT MIIM_DATA = 0x020;
inline constexpr UINT MIIM_STRING = 0x040;
inline constexpr UINT MIIM_BITMAP = 0x080;
inline constexpr UINT MIIM_FTYPE = 0x100;

// The system's own bitmaps
inline const HBITMAP HBMMENU_POPUP_CLOSE = reinterpret_cast<HBITMAP>(static_cast<intptr_t>(8));
inline const HBITMAP HBMMENU_POPUP_RESTORE = reinterpret_cast<HBITMAP>(static_cast<intptr_t>(9));
inline const HBITMAP HBMMENU_POPUP_MAXIMIZE = reinterpret_cast<HBITMAP>(static_cast<intptr_t>(10));
inline const HBITMAP HBMMENU_POPUP_MINIMIZE = reinterpret_cast<HBITMAP>(static_cast<intptr_t>(11));

struct MENUITEMINFOW {
    UINT cbSize = sizeof(MENUITEMINFOW);
    UINT fMask = 0, fType = 0, fState = 0, wID = 0;
    HMENU hSubMenu = nullptr;
    HBITMAP hbmpChecked = nullptr, hbmpUnchecked = nullptr;
    ULONGLONG dwItemData = 0;
    wchar_t* dwTypeData = nullptr;
    UINT cch = 0;
    HBITMAP hbmpItem = nullptr;
};

HMENU CreateMenu();
HMENU CreatePopupMenu();
BOOL DestroyMenu(HMENU menu);  // with its sub-menus
BOOL IsMenu(HMENU menu);
BOOL AppendMenuW(HMENU menu, UINT flags, UINT_PTR idOrSubMenu, const wchar_t* text);
BOOL InsertMenuW(HMENU menu, UINT position, UINT flags, UINT_PTR idOrSubMenu, const wchar_t* text);
BOOL DeleteMenu(HMENU menu, UINT position, UINT flags);  // destroys the entry's sub-menu
BOOL RemoveMenu(HMENU menu, UINT position, UINT flags);  // keeps the sub-menu
int GetMenuItemCount(HMENU menu);                        // -1: no such menu
UINT GetMenuItemID(HMENU menu, int position);            // 0: a separator; -1: a sub-menu, or no entry
HMENU GetSubMenu(HMENU menu, int position);
// Returns the MF_ flags of the entry. If it has a sub-menu, bits 8 to 15 hold the number of entries there.
// -1: no such entry.
UINT GetMenuState(HMENU menu, UINT item, UINT flags);
int GetMenuStringW(HMENU menu, UINT item, wchar_t* buffer, int size, UINT flags);
BOOL GetMenuItemInfoW(HMENU menu, UINT item, BOOL byPosition, MENUITEMINFOW* info);
BOOL SetMenuItemInfoW(HMENU menu, UINT item, BOOL byPosition, const MENUITEMINFOW* info);
BOOL EnableMenuItem(HMENU menu, UINT item, UINT flags);  // returns the former state, -1: no such entry
DWORD CheckMenuItem(HMENU menu, UINT item, UINT flags);
HMENU GetMenu(HWND window);
BOOL SetMenu(HWND window, HMENU menu);
HMENU GetSystemMenu(HWND window, BOOL revert);

inline constexpr UINT TPM_LEFTALIGN = 0x0000;
inline constexpr UINT TPM_RIGHTBUTTON = 0x0002;
inline constexpr UINT TPM_CENTERALIGN = 0x0004;
inline constexpr UINT TPM_RIGHTALIGN = 0x0008;
inline constexpr UINT TPM_VCENTERALIGN = 0x0010;
inline constexpr UINT TPM_BOTTOMALIGN = 0x0020;
inline constexpr UINT TPM_VERTICAL = 0x0040;
inline constexpr UINT TPM_NONOTIFY = 0x0080;
inline constexpr UINT TPM_RETURNCMD = 0x0100;
struct TPMPARAMS {
    UINT cbSize = sizeof(TPMPARAMS);
    RECT rcExclude;
};
// Returns when an entry is chosen or the menu closes. With TPM_RETURNCMD returns the id of the entry, or 0.
// Otherwise posts the id to the window as WM_COMMAND, unless TPM_NONOTIFY is set.
BOOL TrackPopupMenu(HMENU menu, UINT flags, int x, int y, int reserved, HWND window, const RECT* ignored);
BOOL TrackPopupMenuEx(HMENU menu, UINT flags, int x, int y, HWND window, const TPMPARAMS* parameters);

// Finds the place for a pop-up of this size: aligned to the anchor as `flags` say, on the monitor of the
// anchor, and not over the excluded rectangle, if there is room.
BOOL CalculatePopupWindowPosition(const POINT* anchor, const SIZE* size, UINT flags, const RECT* exclude,
                                  RECT* position);
