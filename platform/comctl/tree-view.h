#pragma once

#include "platform/comctl/basic.h"
#include "platform/comctl/image-list.h"

inline constexpr const wchar_t* WC_TREEVIEWW = L"SysTreeView32";

using HTREEITEM = struct TREEITEM__*;
inline const HTREEITEM TVI_ROOT = reinterpret_cast<HTREEITEM>(static_cast<intptr_t>(-0x10000));
inline const HTREEITEM TVI_FIRST = reinterpret_cast<HTREEITEM>(static_cast<intptr_t>(-0xFFFF));
inline const HTREEITEM TVI_LAST = reinterpret_cast<HTREEITEM>(static_cast<intptr_t>(-0xFFFE));

inline constexpr DWORD TVS_HASBUTTONS = 1;
inline constexpr DWORD TVS_HASLINES = 2;
inline constexpr DWORD TVS_LINESATROOT = 4;
inline constexpr DWORD TVS_EDITLABELS = 8;
inline constexpr DWORD TVS_DISABLEDRAGDROP = 0x10;
inline constexpr DWORD TVS_SHOWSELALWAYS = 0x20;
inline constexpr DWORD TVS_FULLROWSELECT = 0x1000;
inline constexpr DWORD TVS_NOHSCROLL = 0x8000;

inline constexpr UINT TVM_DELETEITEM = 0x1101;
inline constexpr UINT TVM_EXPAND = 0x1102;
// lParam: the address of a RECT that receives the rectangle of the item. Before the call, the HTREEITEM must
// be written to the same address. wParam: TRUE for the rectangle of the text only, FALSE for the whole row.
inline constexpr UINT TVM_GETITEMRECT = 0x1104;
inline constexpr UINT TVM_GETCOUNT = 0x1105;
inline constexpr UINT TVM_GETINDENT = 0x1106;
inline constexpr UINT TVM_SETINDENT = 0x1107;
inline constexpr UINT TVM_GETIMAGELIST = 0x1108;
inline constexpr UINT TVM_SETIMAGELIST = 0x1109;
inline constexpr UINT TVM_GETNEXTITEM = 0x110A;
inline constexpr UINT TVM_SELECTITEM = 0x110B;
inline constexpr UINT TVM_HITTEST = 0x1111;
inline constexpr UINT TVM_ENSUREVISIBLE = 0x1114;
inline constexpr UINT TVM_ENDEDITLABELNOW = 0x1116;  // wParam 0 keeps the text, 1 discards it
inline constexpr UINT TVM_SETITEMHEIGHT = 0x111B;
inline constexpr UINT TVM_GETITEMHEIGHT = 0x111C;
inline constexpr UINT TVM_INSERTITEMW = 0x1132;
inline constexpr UINT TVM_GETITEMW = 0x113E;
inline constexpr UINT TVM_SETITEMW = 0x113F;
inline constexpr UINT TVM_EDITLABELW = 0x1141;  // returns the edit window or null
// Messages added to the standard ones. TVM_MOVEITEM moves the `item` of a TVINSERTSTRUCTW, with its children,
// to `hParent`, behind `hInsertAfter`.
inline constexpr UINT TVM_MOVEITEM = 0x11F0;
// lParam: the std::vector<HTREEITEM> to fill with all items whose parents are expanded, from top to bottom.
inline constexpr UINT TVM_GETLINES = 0x11F1;
// TVM_SETGAP sets where the arrow keys start while no item is selected. wParam: an index in the result of
// TVM_GETLINES. The Down key selects the item with this index, and the Up key selects the item before.
// TVM_GETGAP returns the index.
inline constexpr UINT TVM_SETGAP = 0x11F2;
inline constexpr UINT TVM_GETGAP = 0x11F3;

inline constexpr UINT TVE_COLLAPSE = 1;
inline constexpr UINT TVE_EXPAND = 2;
inline constexpr UINT TVE_TOGGLE = 3;
inline constexpr UINT TVGN_ROOT = 0;
inline constexpr UINT TVGN_NEXT = 1;
inline constexpr UINT TVGN_PREVIOUS = 2;
inline constexpr UINT TVGN_PARENT = 3;
inline constexpr UINT TVGN_CHILD = 4;
inline constexpr UINT TVGN_FIRSTVISIBLE = 5;
inline constexpr UINT TVGN_NEXTVISIBLE = 6;
inline constexpr UINT TVGN_PREVIOUSVISIBLE = 7;
inline constexpr UINT TVGN_DROPHILITE = 8;
inline constexpr UINT TVGN_CARET = 9;
// Not a constant of Windows: the item that was last pressed with the left button, or null.
inline constexpr UINT TVGN_PRESSED = 0xF0;
inline constexpr int TVSIL_NORMAL = 0;
inline constexpr int TVSIL_STATE = 2;

inline constexpr UINT TVIF_TEXT = 1;
inline constexpr UINT TVIF_IMAGE = 2;
inline constexpr UINT TVIF_PARAM = 4;
inline constexpr UINT TVIF_STATE = 8;
inline constexpr UINT TVIF_HANDLE = 0x10;
inline constexpr UINT TVIF_SELECTEDIMAGE = 0x20;
inline constexpr UINT TVIF_CHILDREN = 0x40;
inline constexpr UINT TVIS_SELECTED = 2;
inline constexpr UINT TVIS_DROPHILITED = 8;
inline constexpr UINT TVIS_BOLD = 0x10;
inline constexpr UINT TVIS_EXPANDED = 0x20;
inline constexpr UINT TVIS_STATEIMAGEMASK = 0xF000;

struct TVITEMW {
    UINT mask = 0;
    HTREEITEM hItem = nullptr;
    UINT state = 0, stateMask = 0;
    wchar_t* pszText = nullptr;
    int cchTextMax = 0, iImage = 0, iSelectedImage = 0, cChildren = 0;
    LPARAM lParam = 0;
};
struct TVINSERTSTRUCTW {
    HTREEITEM hParent = nullptr, hInsertAfter = nullptr;
    TVITEMW item;
};

inline constexpr UINT TVHT_NOWHERE = 1;
inline constexpr UINT TVHT_ONITEMICON = 2;
inline constexpr UINT TVHT_ONITEMLABEL = 4;
inline constexpr UINT TVHT_ONITEMINDENT = 8;
inline constexpr UINT TVHT_ONITEMBUTTON = 0x10;
inline constexpr UINT TVHT_ONITEMRIGHT = 0x20;
inline constexpr UINT TVHT_ONITEMSTATEICON = 0x40;  // only with a state image list
inline constexpr UINT TVHT_ONITEM = TVHT_ONITEMICON | TVHT_ONITEMLABEL | TVHT_ONITEMSTATEICON;
struct TVHITTESTINFO {
    POINT pt;
    UINT flags = 0;
    HTREEITEM hItem = nullptr;
};

inline constexpr UINT TVN_SELCHANGEDW = static_cast<UINT>(-451);
inline constexpr UINT TVN_ITEMEXPANDINGW = static_cast<UINT>(-454);
inline constexpr UINT TVN_ITEMEXPANDEDW = static_cast<UINT>(-455);
inline constexpr UINT TVN_BEGINDRAGW = static_cast<UINT>(-456);
inline constexpr UINT TVN_BEGINLABELEDITW = static_cast<UINT>(-459);
inline constexpr UINT TVN_ENDLABELEDITW = static_cast<UINT>(-460);
inline constexpr UINT TVC_UNKNOWN = 0;
inline constexpr UINT TVC_BYMOUSE = 1;
inline constexpr UINT TVC_BYKEYBOARD = 2;

struct NMTREEVIEWW {
    NMHDR hdr;
    UINT action = 0;
    TVITEMW itemOld, itemNew;
    POINT ptDrag;
};
struct NMTVDISPINFOW {
    NMHDR hdr;
    TVITEMW item;
};
struct NMTVCUSTOMDRAW {
    NMCUSTOMDRAW nmcd;
    COLORREF clrText = 0, clrTextBk = 0;
    int iLevel = 0;
};
