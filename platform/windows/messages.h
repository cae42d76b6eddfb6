/*
 * Names the numbers by which windows, controls and input code talk to each other, and the codes,
 * flags and structures that travel with them. A message carries its details in wParam and lParam,
 * and many are answered by a result, so the groups below go by the place where a value travels.
 * Larger details travel as a pointer in lParam to one of the structures near the end. The window
 * messages have their Win32 values. Some groups are bits to be combined, others plain numbers to
 * be compared whole, and mixing up the two gives wrong matches.
 */
#pragma once
// The numbers of the window messages and of the codes they carry.

#include "platform/kernel/types.h"

// Windows and frames
inline constexpr UINT WM_NULL = 0x0000;
inline constexpr UINT WM_CREATE = 0x0001;
inline constexpr UINT WM_DESTROY = 0x0002;
inline constexpr UINT WM_MOVE = 0x0003;
inline constexpr UINT WM_SIZE = 0x0005;
inline constexpr UINT WM_ACTIVATE = 0x0006;
inline constexpr UINT WM_SETFOCUS = 0x0007;
inline constexpr UINT WM_KILLFOCUS = 0x0008;
inline constexpr UINT WM_ENABLE = 0x000A;
inline constexpr UINT WM_SETREDRAW = 0x000B;
inline constexpr UINT WM_SETTEXT = 0x000C;
inline constexpr UINT WM_GETTEXT = 0x000D;
inline constexpr UINT WM_GETTEXTLENGTH = 0x000E;
inline constexpr UINT WM_PAINT = 0x000F;
inline constexpr UINT WM_CLOSE = 0x0010;
inline constexpr UINT WM_QUERYENDSESSION = 0x0011;
inline constexpr UINT WM_QUIT = 0x0012;
inline constexpr UINT WM_ERASEBKGND = 0x0014;
inline constexpr UINT WM_SYSCOLORCHANGE = 0x0015;
inline constexpr UINT WM_ENDSESSION = 0x0016;
inline constexpr UINT WM_SHOWWINDOW = 0x0018;
// In message maps, WM_CTLCOLOR stands for the seven WM_CTLCOLOR... messages.
inline constexpr UINT WM_CTLCOLOR = 0x0019;
inline constexpr UINT WM_SETTINGCHANGE = 0x001A;
inline constexpr UINT WM_ACTIVATEAPP = 0x001C;
inline constexpr UINT WM_FONTCHANGE = 0x001D;
inline constexpr UINT WM_CANCELMODE = 0x001F;
inline constexpr UINT WM_SETCURSOR = 0x0020;
inline constexpr UINT WM_MOUSEACTIVATE = 0x0021;
inline constexpr UINT WM_SETFONT = 0x0030;
inline constexpr UINT WM_GETFONT = 0x0031;
inline constexpr UINT WM_WINDOWPOSCHANGING = 0x0046;
inline constexpr UINT WM_WINDOWPOSCHANGED = 0x0047;
inline constexpr UINT WM_HELP = 0x0053;
inline constexpr UINT WM_STYLECHANGING = 0x007C;
inline constexpr UINT WM_STYLECHANGED = 0x007D;
inline constexpr UINT WM_CONTEXTMENU = 0x007B;
inline constexpr UINT WM_INPUTLANGCHANGE = 0x0051;
inline constexpr UINT WM_DISPLAYCHANGE = 0x007E;
inline constexpr UINT WM_GETICON = 0x007F;
inline constexpr UINT WM_SETICON = 0x0080;
inline constexpr UINT WM_NCCREATE = 0x0081;
inline constexpr UINT WM_NCDESTROY = 0x0082;
inline constexpr UINT WM_NCCALCSIZE = 0x0083;
inline constexpr UINT WM_NCHITTEST = 0x0084;
inline constexpr UINT WM_NCPAINT = 0x0085;
inline constexpr UINT WM_NCACTIVATE = 0x0086;
inline constexpr UINT WM_GETDLGCODE = 0x0087;
inline constexpr UINT WM_INITDIALOG = 0x0110;
inline constexpr UINT WM_COMMAND = 0x0111;
inline constexpr UINT WM_SYSCOMMAND = 0x0112;
inline constexpr UINT WM_TIMER = 0x0113;
inline constexpr UINT WM_HSCROLL = 0x0114;
inline constexpr UINT WM_VSCROLL = 0x0115;
inline constexpr UINT WM_INITMENU = 0x0116;
inline constexpr UINT WM_INITMENUPOPUP = 0x0117;
inline constexpr UINT WM_MENUSELECT = 0x011F;
inline constexpr UINT WM_CHANGEUISTATE = 0x0127;
inline constexpr UINT WM_UPDATEUISTATE = 0x0128;
inline constexpr UINT WM_QUERYUISTATE = 0x0129;
inline constexpr UINT WM_UNINITMENUPOPUP = 0x0125;
inline constexpr UINT WM_ENTERMENULOOP = 0x0211;
inline constexpr UINT WM_EXITMENULOOP = 0x0212;
inline constexpr UINT WM_SIZING = 0x0214;
inline constexpr UINT WM_CAPTURECHANGED = 0x0215;
inline constexpr UINT WM_MOVING = 0x0216;
inline constexpr UINT WM_MDIACTIVATE = 0x0222;
inline constexpr UINT WM_ENTERSIZEMOVE = 0x0231;
inline constexpr UINT WM_EXITSIZEMOVE = 0x0232;
inline constexpr UINT WM_WTSSESSION_CHANGE = 0x02B1;
// These travel in wParam of WM_WTSSESSION_CHANGE. They are plain numbers, not bits: 7 & 8 is 0,
// but 7 also contains the bits of 1, 2 and 4.
inline constexpr WPARAM WTS_SESSION_LOCK = 7, WTS_SESSION_UNLOCK = 8;
inline constexpr UINT WM_CUT = 0x0300;
inline constexpr UINT WM_COPY = 0x0301;
inline constexpr UINT WM_PASTE = 0x0302;
inline constexpr UINT WM_CLEAR = 0x0303;
inline constexpr UINT WM_UNDO = 0x0304;
inline constexpr UINT WM_PRINT = 0x0317;
inline constexpr UINT WM_PRINTCLIENT = 0x0318;
inline constexpr UINT WM_THEMECHANGED = 0x031A;
inline constexpr UINT WM_CLIPBOARDUPDATE = 0x031D;
inline constexpr UINT WM_DWMSENDICONICTHUMBNAIL = 0x0323;
inline constexpr UINT WM_DWMSENDICONICLIVEPREVIEWBITMAP = 0x0326;
// Numbers from here up to 0x7FFF belong to the window class that defines them, so the same number
// can mean different things to two controls. Those from WM_APP up to 0xBFFF belong to the
// application.
inline constexpr UINT WM_USER = 0x0400;
inline constexpr UINT WM_APP = 0x8000;

// Messages of the class library
inline constexpr UINT WM_KICKIDLE = 0x036A;  // tells a dialog to do idle work; result 0: none is left
// Both names have one number, so a switch cannot list both as cases, and a handler for one also
// receives the other.
inline constexpr UINT WM_IDLEUPDATECMDUI = WM_KICKIDLE;
inline constexpr UINT WM_FLOATSTATUS = 0x036D;
// Bits that can be combined in wParam of WM_FLOATSTATUS: FS_SHOW | FS_ACTIVATE is 0x05. Showing
// and hiding have separate bits, so a missing FS_SHOW does not mean "hide".
inline constexpr WPARAM FS_SHOW = 0x01;
inline constexpr WPARAM FS_HIDE = 0x02;
inline constexpr WPARAM FS_ACTIVATE = 0x04;
inline constexpr WPARAM FS_DEACTIVATE = 0x08;
inline constexpr WPARAM FS_ENABLE = 0x10;
inline constexpr WPARAM FS_DISABLE = 0x20;
inline constexpr WPARAM FS_SYNCACTIVE = 0x40;

// Owner-drawn children and notifications
inline constexpr UINT WM_DRAWITEM = 0x002B;
// For this message and the other item messages with a structure below, lParam points to that
// structure. WM_MEASUREITEM also uses it for the way back: the receiver writes the size into it.
inline constexpr UINT WM_MEASUREITEM = 0x002C;
inline constexpr UINT WM_DELETEITEM = 0x002D;
inline constexpr UINT WM_VKEYTOITEM = 0x002E;
inline constexpr UINT WM_CHARTOITEM = 0x002F;
inline constexpr UINT WM_COMPAREITEM = 0x0039;
// lParam points to an NMHDR, which is often the head of a larger structure.
inline constexpr UINT WM_NOTIFY = 0x004E;
// The seven color messages run without a gap from 0x0132 to 0x0138, so a range test recognizes
// them. They are requests: the answer is the brush for the background.
inline constexpr UINT WM_CTLCOLORMSGBOX = 0x0132;
inline constexpr UINT WM_CTLCOLOREDIT = 0x0133;
inline constexpr UINT WM_CTLCOLORLISTBOX = 0x0134;
inline constexpr UINT WM_CTLCOLORBTN = 0x0135;
inline constexpr UINT WM_CTLCOLORDLG = 0x0136;
inline constexpr UINT WM_CTLCOLORSCROLLBAR = 0x0137;
inline constexpr UINT WM_CTLCOLORSTATIC = 0x0138;

// Keys
inline constexpr UINT WM_KEYFIRST = 0x0100;
inline constexpr UINT WM_KEYDOWN = 0x0100;
inline constexpr UINT WM_KEYUP = 0x0101;
inline constexpr UINT WM_CHAR = 0x0102;
inline constexpr UINT WM_DEADCHAR = 0x0103;
// The messages of keys pressed with Alt lie 4 above their plain counterparts: WM_KEYDOWN 0x0100
// becomes 0x0104, and WM_CHAR 0x0102 becomes 0x0106.
inline constexpr UINT WM_SYSKEYDOWN = 0x0104;
inline constexpr UINT WM_SYSKEYUP = 0x0105;
inline constexpr UINT WM_SYSCHAR = 0x0106;
inline constexpr UINT WM_SYSDEADCHAR = 0x0107;
inline constexpr UINT WM_UNICHAR = 0x0109;
// The upper end of the range for filters that want keyboard messages. The input method messages
// start at 0x010D and so lie outside it.
inline constexpr UINT WM_KEYLAST = 0x0109;
// These messages report text that an input method is composing, see GetComposition. The final text arrives as
// characters.
inline constexpr UINT WM_IME_STARTCOMPOSITION = 0x010D;
inline constexpr UINT WM_IME_ENDCOMPOSITION = 0x010E;
inline constexpr UINT WM_IME_COMPOSITION = 0x010F;

// Mouse
inline constexpr UINT WM_NCMOUSEMOVE = 0x00A0;
// Each message for the frame lies 0x160 below its client counterpart, for example 0x00A1 and
// 0x0201. The frame messages carry a hit code in wParam and screen coordinates in lParam, where
// the client ones carry MK_ flags and client coordinates.
inline constexpr UINT WM_NCLBUTTONDOWN = 0x00A1;
inline constexpr UINT WM_NCLBUTTONUP = 0x00A2;
inline constexpr UINT WM_NCLBUTTONDBLCLK = 0x00A3;
inline constexpr UINT WM_NCRBUTTONDOWN = 0x00A4;
inline constexpr UINT WM_NCRBUTTONUP = 0x00A5;
inline constexpr UINT WM_NCRBUTTONDBLCLK = 0x00A6;
inline constexpr UINT WM_NCMBUTTONDOWN = 0x00A7;
inline constexpr UINT WM_NCMBUTTONUP = 0x00A8;
inline constexpr UINT WM_NCMBUTTONDBLCLK = 0x00A9;
inline constexpr UINT WM_MOUSEFIRST = 0x0200;
inline constexpr UINT WM_MOUSEMOVE = 0x0200;
inline constexpr UINT WM_LBUTTONDOWN = 0x0201;
inline constexpr UINT WM_LBUTTONUP = 0x0202;
inline constexpr UINT WM_LBUTTONDBLCLK = 0x0203;
inline constexpr UINT WM_RBUTTONDOWN = 0x0204;
inline constexpr UINT WM_RBUTTONUP = 0x0205;
inline constexpr UINT WM_RBUTTONDBLCLK = 0x0206;
inline constexpr UINT WM_MBUTTONDOWN = 0x0207;
inline constexpr UINT WM_MBUTTONUP = 0x0208;
inline constexpr UINT WM_MBUTTONDBLCLK = 0x0209;
inline constexpr UINT WM_MOUSEWHEEL = 0x020A;
inline constexpr UINT WM_MOUSEHWHEEL = 0x020E;
// The range from WM_MOUSEFIRST to here leaves out the WM_NC... messages and WM_MOUSELEAVE, so a
// filter for it does not take them.
inline constexpr UINT WM_MOUSELAST = 0x020E;
inline constexpr UINT WM_MOUSELEAVE = 0x02A3;

// Bits in wParam of the client mouse messages. For the wheel messages they are only the low word,
// as the high word holds the distance.
inline constexpr WPARAM MK_LBUTTON = 0x01;
inline constexpr WPARAM MK_RBUTTON = 0x02;
inline constexpr WPARAM MK_SHIFT = 0x04;
inline constexpr WPARAM MK_CONTROL = 0x08;
inline constexpr WPARAM MK_MBUTTON = 0x10;
inline constexpr WPARAM MK_ALT = 0x20;  // in the key state of a drag, not in mouse messages
// The distance of one notch of the wheel. Fine wheels report fractions of it, so receivers should
// add up the distances rather than divide each one: 40 / 120 is 0.
inline constexpr int WHEEL_DELTA = 120;
// The cast restores the sign: a high word of 0xFF88 is -120, one notch back, and not 65416.
constexpr SHORT GET_WHEEL_DELTA_WPARAM(WPARAM w) { return static_cast<SHORT>(HIWORD(w)); }

// wParam of WM_SIZE, WM_ACTIVATE, WM_SIZING
inline constexpr WPARAM SIZE_RESTORED = 0;
inline constexpr WPARAM SIZE_MINIMIZED = 1;
inline constexpr WPARAM SIZE_MAXIMIZED = 2;
// In WM_ACTIVATE these fill only the low word of wParam. The high word tells whether the window is
// minimized, so compare LOWORD(wParam) and not the whole value.
inline constexpr WPARAM WA_INACTIVE = 0;
inline constexpr WPARAM WA_ACTIVE = 1;
inline constexpr WPARAM WA_CLICKACTIVE = 2;
// Not bits, but a corner is the sum of its two edges: WMSZ_TOP 3 + WMSZ_RIGHT 2 gives
// WMSZ_TOPRIGHT 5, and WMSZ_BOTTOM 6 + WMSZ_LEFT 1 gives WMSZ_BOTTOMLEFT 7.
inline constexpr WPARAM WMSZ_LEFT = 1;
inline constexpr WPARAM WMSZ_RIGHT = 2;
inline constexpr WPARAM WMSZ_TOP = 3;
inline constexpr WPARAM WMSZ_TOPLEFT = 4;
inline constexpr WPARAM WMSZ_TOPRIGHT = 5;
inline constexpr WPARAM WMSZ_BOTTOM = 6;
inline constexpr WPARAM WMSZ_BOTTOMLEFT = 7;
inline constexpr WPARAM WMSZ_BOTTOMRIGHT = 8;

// Answers to WM_NCHITTEST
inline constexpr int HTERROR = -2;
// The negative codes lose their sign when they are packed into the low word of an lParam: -1
// arrives as 0xFFFF and HTERROR as 0xFFFE. Cast the word to SHORT before comparing.
inline constexpr int HTTRANSPARENT = -1;
inline constexpr int HTNOWHERE = 0;
inline constexpr int HTCLIENT = 1;
inline constexpr int HTCAPTION = 2;
inline constexpr int HTSYSMENU = 3;
inline constexpr int HTSIZE = 4;
inline constexpr int HTMENU = 5;
inline constexpr int HTHSCROLL = 6;
inline constexpr int HTVSCROLL = 7;
inline constexpr int HTMINBUTTON = 8;
inline constexpr int HTMAXBUTTON = 9;
// From here to HTBOTTOMRIGHT the codes are in the order of the WMSZ_ values and 9 above them:
// HTLEFT 10 is WMSZ_LEFT 1, HTBOTTOMRIGHT 17 is WMSZ_BOTTOMRIGHT 8. A new code in between would
// break a conversion by subtraction.
inline constexpr int HTLEFT = 10;
inline constexpr int HTRIGHT = 11;
inline constexpr int HTTOP = 12;
inline constexpr int HTTOPLEFT = 13;
inline constexpr int HTTOPRIGHT = 14;
inline constexpr int HTBOTTOM = 15;
inline constexpr int HTBOTTOMLEFT = 16;
inline constexpr int HTBOTTOMRIGHT = 17;
inline constexpr int HTBORDER = 18;
inline constexpr int HTCLOSE = 20;

// Answers to WM_MOUSEACTIVATE
inline constexpr int MA_ACTIVATE = 1;
// The answers combine two decisions: whether the window becomes active, and whether the press is
// dropped ("eat") instead of being delivered. ActivateByPress in mouse.cpp evaluates them.
inline constexpr int MA_ACTIVATEANDEAT = 2;
inline constexpr int MA_NOACTIVATE = 3;
inline constexpr int MA_NOACTIVATEANDEAT = 4;

// Answers to WM_GETDLGCODE
inline constexpr int DLGC_WANTARROWS = 0x01;
// These are bits, and a control answers with all that apply: DLGC_WANTARROWS | DLGC_WANTCHARS is
// 0x81. A key that the control does not claim is left to the dialog for its navigation.
inline constexpr int DLGC_WANTTAB = 0x02;
inline constexpr int DLGC_WANTALLKEYS = 0x04;
inline constexpr int DLGC_HASSETSEL = 0x08;
inline constexpr int DLGC_DEFPUSHBUTTON = 0x10;
inline constexpr int DLGC_UNDEFPUSHBUTTON = 0x20;
inline constexpr int DLGC_RADIOBUTTON = 0x40;
inline constexpr int DLGC_WANTCHARS = 0x80;
inline constexpr int DLGC_STATIC = 0x100;
inline constexpr int DLGC_BUTTON = 0x2000;

// wParam of WM_CHANGEUISTATE and WM_UPDATEUISTATE: a UIS_ value in the low word, UISF_ flags in the high word
inline constexpr WORD UIS_SET = 1;
// The flags say what is hidden, so clearing them makes things visible. UIS_CLEAR with both UISF_
// flags is 0x00030002 and shows the focus rectangles and the underlined letters.
inline constexpr WORD UIS_CLEAR = 2;
inline constexpr WORD UIS_INITIALIZE = 3;
inline constexpr WORD UISF_HIDEFOCUS = 1;
inline constexpr WORD UISF_HIDEACCEL = 2;

// wParam of WM_SYSCOMMAND. Its lowest four bits carry a detail: for SC_SIZE, the dragged edge.
inline constexpr WPARAM SC_SIZE = 0xF000;
// Mask wParam with 0xFFF0 before comparing it with these. For example, 0xF012 & 0xFFF0 is SC_MOVE,
// while a direct comparison fails.
inline constexpr WPARAM SC_MOVE = 0xF010;
inline constexpr WPARAM SC_MINIMIZE = 0xF020;
inline constexpr WPARAM SC_MAXIMIZE = 0xF030;
inline constexpr WPARAM SC_CLOSE = 0xF060;
inline constexpr WPARAM SC_KEYMENU = 0xF100;
inline constexpr WPARAM SC_RESTORE = 0xF120;

// wParam of WM_GETICON and WM_SETICON.
inline constexpr WPARAM ICON_SMALL = 0;
inline constexpr WPARAM ICON_BIG = 1;
// A bit in lParam of WM_QUERYENDSESSION and WM_ENDSESSION. Test it with &, because other bits may
// accompany it.
inline constexpr LPARAM ENDSESSION_CLOSEAPP = 1;

// lParam of WM_PRINT
inline constexpr LPARAM PRF_CHECKVISIBLE = 0x01;
inline constexpr LPARAM PRF_NONCLIENT = 0x02;
inline constexpr LPARAM PRF_CLIENT = 0x04;
inline constexpr LPARAM PRF_ERASEBKGND = 0x08;
inline constexpr LPARAM PRF_CHILDREN = 0x10;

// Ids of the dialog buttons
inline constexpr int IDOK = 1;
inline constexpr int IDCANCEL = 2;
inline constexpr int IDABORT = 3;
inline constexpr int IDRETRY = 4;
inline constexpr int IDIGNORE = 5;
inline constexpr int IDYES = 6;
inline constexpr int IDNO = 7;
inline constexpr int IDCLOSE = 8;
inline constexpr int IDHELP = 9;

// Ids of common commands, and the range of ids for view panes
inline constexpr UINT ID_EDIT_COPY = 0xE122;
inline constexpr UINT ID_HELP_INDEX = 0xE142, ID_CONTEXT_HELP = 0xE145, ID_HELP = 0xE146;
// Both ends belong to the range, which gives 256 ids.
inline constexpr int AFX_IDW_PANE_FIRST = 0xE900, AFX_IDW_PANE_LAST = 0xE9FF;

// Notifications with more details begin with this structure, so a receiver reads `code` first and
// only then casts the pointer to the larger type. That needs these members at the very start.
// `code` is unsigned, while the common controls number their codes downwards from zero: a code of
// -2 is stored as 0xFFFFFFFE.
struct NMHDR {
    HWND hwndFrom = nullptr;
    UINT_PTR idFrom = 0;
    UINT code = 0;
};

// lParam of WM_HELP points to this. `iCtrlId` and `hItemHandle` identify the control, and
// `MousePos` is in screen coordinates.
struct HELPINFO {
    UINT cbSize = sizeof(HELPINFO);
    int iContextType = 1;  // 1: a window
    int iCtrlId = 0;
    HANDLE hItemHandle = nullptr;
    DWORD_PTR dwContextId = 0;
    POINT MousePos;
};

// Owner drawing
inline constexpr UINT ODT_MENU = 1;
inline constexpr UINT ODT_LISTBOX = 2;
inline constexpr UINT ODT_COMBOBOX = 3;
inline constexpr UINT ODT_BUTTON = 4;
inline constexpr UINT ODT_STATIC = 5;
inline constexpr UINT ODA_DRAWENTIRE = 1;
// The ODA_ bits in `itemAction` tell why an item is drawn, the ODS_ bits in `itemState` how it
// must look afterwards. Both can have several bits set.
inline constexpr UINT ODA_SELECT = 2;
inline constexpr UINT ODA_FOCUS = 4;
inline constexpr UINT ODS_SELECTED = 0x0001;
inline constexpr UINT ODS_GRAYED = 0x0002;
inline constexpr UINT ODS_DISABLED = 0x0004;
inline constexpr UINT ODS_CHECKED = 0x0008;
inline constexpr UINT ODS_FOCUS = 0x0010;
// The item is drawn in the selection field of the combo box and not in its list.
inline constexpr UINT ODS_COMBOBOXEDIT = 0x1000;

// `rcItem` is in the coordinates of `hDC`. For a menu, `hwndItem` holds the handle of the menu
// rather than of a window, so check `CtlType` before using it as one.
struct DRAWITEMSTRUCT {
    UINT CtlType = 0, CtlID = 0, itemID = 0, itemAction = 0, itemState = 0;
    HWND hwndItem = nullptr;
    HDC hDC = nullptr;
    RECT rcItem;
    ULONGLONG itemData = 0;
};
// The receiver fills in `itemWidth` and `itemHeight`; the other members tell it which item is
// meant. There is no window handle here, so the owner has to find the control by `CtlID`.
struct MEASUREITEMSTRUCT {
    UINT CtlType = 0, CtlID = 0, itemID = 0, itemWidth = 0, itemHeight = 0;
    ULONGLONG itemData = 0;
};
struct DELETEITEMSTRUCT {
    UINT CtlType = 0, CtlID = 0, itemID = 0;
    HWND hwndItem = nullptr;
    ULONGLONG itemData = 0;
};
// The owner answers with a negative number, 0 or a positive number, depending on whether item 1
// sorts before, with or after item 2.
struct COMPAREITEMSTRUCT {
    UINT CtlType = 0, CtlID = 0;
    HWND hwndItem = nullptr;
    UINT itemID1 = 0;
    ULONGLONG itemData1 = 0;
    UINT itemID2 = 0;
    ULONGLONG itemData2 = 0;
    DWORD dwLocaleId = 0;
};
