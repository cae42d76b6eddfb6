/*
 * Declares the numbers and records that programs, the list and its header exchange through window
 * messages, with the names and values known from the Win32 common controls. A request goes to the
 * window as an LVM_ or HDM_ message, often with a pointer to a record in lParam; the list reports
 * back through WM_NOTIFY with an LVN_ code. Many records start with a mask whose bits tell which
 * members count, so a sender fills in only these and leaves the others at their defaults. There is
 * no behaviour here: ListWindow gives the messages their effect, so a changed value or member
 * order affects both sides.
 */
#pragma once
// The list view and its header.

#include "platform/comctl/basic.h"
#include "platform/comctl/image-list.h"
#include "platform/windows/window.h"

inline constexpr const wchar_t* WC_LISTVIEWW = L"SysListView32";
inline constexpr const wchar_t* WC_HEADERW = L"SysHeader32";

// The four views are numbers in the two lowest bits, not flags, so a style has to be masked with
// LVS_TYPEMASK and then compared. Testing for the bit LVS_SMALLICON alone would also match
// LVS_LIST, as 3 & 2 is 2, and LVS_ICON has no bit to test at all.
inline constexpr DWORD LVS_ICON = 0;
inline constexpr DWORD LVS_REPORT = 1;
inline constexpr DWORD LVS_SMALLICON = 2;
inline constexpr DWORD LVS_LIST = 3;
inline constexpr DWORD LVS_TYPEMASK = 3;
inline constexpr DWORD LVS_SINGLESEL = 4;
inline constexpr DWORD LVS_SHOWSELALWAYS = 8;
inline constexpr DWORD LVS_SHAREIMAGELISTS = 0x40;
inline constexpr DWORD LVS_AUTOARRANGE = 0x100;
// With this style the program keeps texts and other contents itself. The list stores only the
// number of rows and a state for each, and requests a text with LVN_GETDISPINFOW when it needs
// one.
inline constexpr DWORD LVS_OWNERDATA = 0x1000;
inline constexpr DWORD LVS_NOSCROLL = 0x2000;
inline constexpr DWORD LVS_NOCOLUMNHEADER = 0x4000;
inline constexpr DWORD LVS_EX_CHECKBOXES = 4;
inline constexpr DWORD LVS_EX_FULLROWSELECT = 0x20;
inline constexpr DWORD LVS_EX_TWOCLICKACTIVATE = 0x80;
inline constexpr DWORD LVS_EX_INFOTIP = 0x400;
inline constexpr DWORD LVS_EX_BORDERSELECT = 0x8000;
inline constexpr DWORD LVS_EX_HIDELABELS = 0x20000;

inline constexpr UINT LVM_SETIMAGELIST = 0x1003;
inline constexpr UINT LVM_GETITEMCOUNT = 0x1004;
inline constexpr UINT LVM_DELETEITEM = 0x1008;
inline constexpr UINT LVM_DELETEALLITEMS = 0x1009;
// wParam: the row after which the search starts, so -1 begins with the first row, and passing the
// last result again finds the next one. The answer is -1 when no further row has the states in
// lParam.
inline constexpr UINT LVM_GETNEXTITEM = 0x100C;
inline constexpr UINT LVM_GETITEMRECT = 0x100E;  // RECT::left: which part (LVIR_...)
inline constexpr UINT LVM_GETITEMPOSITION = 0x1010;
inline constexpr UINT LVM_HITTEST = 0x1012;
inline constexpr UINT LVM_ENSUREVISIBLE = 0x1013;
inline constexpr UINT LVM_SCROLL = 0x1014;
inline constexpr UINT LVM_REDRAWITEMS = 0x1015;  // may be posted from any thread
inline constexpr UINT LVM_GETCOLUMNWIDTH = 0x101D;
inline constexpr UINT LVM_SETCOLUMNWIDTH = 0x101E;
inline constexpr UINT LVM_DELETECOLUMN = 0x101C;
inline constexpr UINT LVM_GETHEADER = 0x101F;
inline constexpr UINT LVM_GETTOPINDEX = 0x1027;
inline constexpr UINT LVM_GETCOUNTPERPAGE = 0x1028;
inline constexpr UINT LVM_SETITEMSTATE = 0x102B;  // row -1: all
inline constexpr UINT LVM_GETITEMSTATE = 0x102C;
inline constexpr UINT LVM_SETITEMCOUNT = 0x102F;
inline constexpr UINT LVM_GETSELECTEDCOUNT = 0x1032;
inline constexpr UINT LVM_SETICONSPACING = 0x1035;
inline constexpr UINT LVM_SETEXTENDEDLISTVIEWSTYLE = 0x1036;  // wParam: which bits to change; 0: all
inline constexpr UINT LVM_GETEXTENDEDLISTVIEWSTYLE = 0x1037;
inline constexpr UINT LVM_GETSUBITEMRECT = 0x1038;  // RECT::top: the column; RECT::left: the part
inline constexpr UINT LVM_SETHOTITEM = 0x103C;      // sends no notification
inline constexpr UINT LVM_GETHOTITEM = 0x103D;
inline constexpr UINT LVM_SETHOTCURSOR = 0x103E;
inline constexpr UINT LVM_APPROXIMATEVIEWRECT = 0x1040;
inline constexpr UINT LVM_GETSELECTIONMARK = 0x1042;  // where a selection with Shift begins
inline constexpr UINT LVM_SETSELECTIONMARK = 0x1043;
inline constexpr UINT LVM_GETITEMW = 0x104B;
inline constexpr UINT LVM_SETITEMW = 0x104C;
inline constexpr UINT LVM_INSERTITEMW = 0x104D;
inline constexpr UINT LVM_GETGROUPSTATE = 0x105C;
inline constexpr UINT LVM_INSERTCOLUMNW = 0x1061;
inline constexpr UINT LVM_GETGROUPRECT = 0x1062;
inline constexpr UINT LVM_GETITEMTEXTW = 0x1073;
inline constexpr UINT LVM_SETITEMTEXTW = 0x1074;
inline constexpr UINT LVM_INSERTGROUP = 0x1091;
inline constexpr UINT LVM_SETGROUPINFO = 0x1093;
inline constexpr UINT LVM_GETGROUPINFO = 0x1095;
inline constexpr UINT LVM_GETGROUPCOUNT = 0x1098;
inline constexpr UINT LVM_SETGROUPMETRICS = 0x109B;
inline constexpr UINT LVM_ENABLEGROUPVIEW = 0x109D;
inline constexpr UINT LVM_REMOVEALLGROUPS = 0x10A0;
inline constexpr UINT LVM_ISGROUPVIEWENABLED = 0x10AF;
// Messages added to the standard ones. lParam: a TmsControls::RowMarks*. Before all rows are replaced, the
// caller gets the marks, such as the focused row. Afterwards it adapts them by RowMarks::MapToNewRows and
// sets them again.
inline constexpr UINT LVM_GETMARKS = 0x10F0;
// Both numbers lie in the range that ListWindow::Handle passes on to HandleRows. Values added
// later have to stay within 0x1000 to 0x10FF, too, or they are treated as ordinary window
// messages.
inline constexpr UINT LVM_SETMARKS = 0x10F1;

// ListWindow uses these as indexes into its array of image lists and takes LVSIL_STATE as the
// upper limit, so they must stay 0, 1 and 2.
inline constexpr int LVSIL_NORMAL = 0;
inline constexpr int LVSIL_SMALL = 1;
inline constexpr int LVSIL_STATE = 2;
inline constexpr int LVIR_BOUNDS = 0;
inline constexpr int LVIR_ICON = 1;
inline constexpr int LVIR_LABEL = 2;
// These have the same values as LVIS_FOCUSED and LVIS_SELECTED below. ListWindow::Next relies on
// this: it compares the flags of the search directly with the state bits of a row.
inline constexpr UINT LVNI_FOCUSED = 1;
inline constexpr UINT LVNI_SELECTED = 2;
inline constexpr DWORD LVSICF_NOINVALIDATEALL = 1;
inline constexpr DWORD LVSICF_NOSCROLL = 2;
// The alignment is a number in the two lowest bits. A column's format is handed to the header
// unchanged and masked with 3 when its text is painted.
inline constexpr int LVCFMT_LEFT = 0;
inline constexpr int LVCFMT_RIGHT = 1;
inline constexpr int LVCFMT_CENTER = 2;

inline constexpr UINT LVIF_TEXT = 1;
inline constexpr UINT LVIF_IMAGE = 2;
inline constexpr UINT LVIF_PARAM = 4;
inline constexpr UINT LVIF_STATE = 8;
inline constexpr UINT LVIF_GROUPID = 0x100;
inline constexpr UINT LVIF_NORECOMPUTE = 0x800;
inline constexpr UINT LVIS_FOCUSED = 1;
inline constexpr UINT LVIS_SELECTED = 2;
// Bits 12 to 15 hold the number of the state image, counted from 1; 0 means none. For check boxes,
// 0x1000 is image 1, not checked, and 0x2000 is image 2, checked. The other state bits must
// survive when this number is changed, and the reverse.
inline constexpr UINT LVIS_STATEIMAGEMASK = 0xF000;
// A marker instead of a text: the program is to be asked whenever the text is needed. It is no
// readable address, so compare a pointer with it before reading the text. It cannot be constexpr
// because of the reinterpret_cast.
inline wchar_t* const LPSTR_TEXTCALLBACKW = reinterpret_cast<wchar_t*>(static_cast<intptr_t>(-1));
inline constexpr int I_IMAGECALLBACK = -1;
inline constexpr int I_GROUPIDNONE = -2;
// iItem and iSubItem name the cell, mask the members to read or write, and stateMask the bits of
// `state` that count. When a text is set, pszText is a string ending in zero; when it is read, it
// is the caller's buffer, with room for cchTextMax characters including the zero.
struct LVITEMW {
    UINT mask = 0;
    int iItem = 0, iSubItem = 0;
    UINT state = 0, stateMask = 0;
    wchar_t* pszText = nullptr;
    int cchTextMax = 0, iImage = 0;
    LPARAM lParam = 0;
    int iIndent = 0, iGroupId = 0;
};

inline constexpr UINT LVCF_FMT = 1;
inline constexpr UINT LVCF_WIDTH = 2;
inline constexpr UINT LVCF_TEXT = 4;
inline constexpr UINT LVCF_SUBITEM = 8;
// What the mask does not announce is replaced when a column is inserted: the width by 50 scaled
// pixels, the alignment by LVCFMT_LEFT. Without LVCF_TEXT the header gets no text.
struct LVCOLUMNW {
    UINT mask = 0;
    int fmt = 0, cx = 0;
    wchar_t* pszText = nullptr;
    int cchTextMax = 0, iSubItem = 0, iImage = 0, iOrder = 0;
};

inline constexpr UINT LVHT_NOWHERE = 1;
inline constexpr UINT LVHT_ONITEMICON = 2;
inline constexpr UINT LVHT_ONITEMLABEL = 4;
inline constexpr UINT LVHT_ONITEMSTATEICON = 8;
inline constexpr UINT LVHT_ONITEM = LVHT_ONITEMICON | LVHT_ONITEMLABEL | LVHT_ONITEMSTATEICON;
inline constexpr UINT LVHT_EX_GROUP_HEADER = 0x10000000;
inline constexpr UINT LVHT_EX_GROUP_COLLAPSE = 0x40000000;
// LVM_HITTEST returns the index of the row at `pt`, or -1 if there is none. But if `pt` is on the header of a
// group and the sender has set wParam to -1, the index of the group is returned.
struct LVHITTESTINFO {
    POINT pt;
    UINT flags = 0;
    int iItem = -1, iSubItem = 0, iGroup = -1;
};

inline constexpr UINT LVFI_PARAM = 1;
inline constexpr UINT LVFI_STRING = 2;
inline constexpr UINT LVFI_SUBSTRING = 4;
inline constexpr UINT LVFI_PARTIAL = 8;
inline constexpr UINT LVFI_WRAP = 0x20;
struct LVFINDINFOW {
    UINT flags = 0;
    const wchar_t* psz = nullptr;
    LPARAM lParam = 0;
    POINT pt;
    UINT vkDirection = 0;
};

// Groups
inline constexpr UINT LVGF_HEADER = 1;
inline constexpr UINT LVGF_STATE = 4;
inline constexpr UINT LVGF_GROUPID = 0x10;
inline constexpr UINT LVGS_NORMAL = 0;
inline constexpr UINT LVGS_COLLAPSED = 1;
inline constexpr UINT LVGS_NOHEADER = 4;
inline constexpr UINT LVGS_COLLAPSIBLE = 8;
inline constexpr int LVGGR_GROUP = 0;
inline constexpr int LVGGR_HEADER = 1;
inline constexpr UINT LVGMF_BORDERSIZE = 1;
// cbSize is preset, so an LVGROUP made by its defaults already carries the right size. It has to
// be set by hand if the memory is cleared afterwards.
struct LVGROUP {
    UINT cbSize = sizeof(LVGROUP), mask = 0;
    wchar_t* pszHeader = nullptr;
    int cchHeader = 0;
    wchar_t* pszFooter = nullptr;
    int cchFooter = 0, iGroupId = 0;
    UINT stateMask = 0, state = 0, uAlign = 0;
    wchar_t* pszSubtitle = nullptr;
    UINT cchSubtitle = 0;
    wchar_t* pszTask = nullptr;
    UINT cchTask = 0;
    wchar_t* pszDescriptionTop = nullptr;
    UINT cchDescriptionTop = 0;
    wchar_t* pszDescriptionBottom = nullptr;
    UINT cchDescriptionBottom = 0;
    int iTitleImage = 0, iExtendedImage = 0, iFirstItem = 0;
    UINT cItems = 0;
    wchar_t* pszSubsetTitle = nullptr;
    UINT cchSubsetTitle = 0;
};
// This holds only with pointers of 8 bytes, where each pointer is aligned to 8: for instance, 4
// bytes are left unused after cchHeader, uAlign and cchSubsetTitle. A member that is added,
// dropped or moved to another size stops the build here.
static_assert(sizeof(LVGROUP) == 152);
struct LVGROUPMETRICS {
    UINT cbSize = sizeof(LVGROUPMETRICS), mask = 0, Left = 0, Top = 0, Right = 0, Bottom = 0;
    COLORREF crLeft = 0, crTop = 0, crRight = 0, crBottom = 0, crHeader = 0, crFooter = 0;
};
static_assert(sizeof(LVGROUPMETRICS) == 48);

// The codes are negative numbers stored in the unsigned NMHDR::code, so -101 becomes 0xFFFFFF9B.
// Without the cast, the initialization in braces or comparisons with `code` would mix signed and
// unsigned values.
inline constexpr UINT LVN_ITEMCHANGED = static_cast<UINT>(-101);
inline constexpr UINT LVN_COLUMNCLICK = static_cast<UINT>(-108);
inline constexpr UINT LVN_BEGINDRAG = static_cast<UINT>(-109);
inline constexpr UINT LVN_ODCACHEHINT = static_cast<UINT>(-113);
inline constexpr UINT LVN_HOTTRACK = static_cast<UINT>(-121);
inline constexpr UINT LVN_KEYDOWN = static_cast<UINT>(-155);
inline constexpr UINT LVN_GETDISPINFOW = static_cast<UINT>(-177);
inline constexpr UINT LVN_ODFINDITEMW = static_cast<UINT>(-179);
inline constexpr UINT LVN_ENDSCROLL = static_cast<UINT>(-181);
// Sent when a group has been expanded or collapsed.
inline constexpr UINT LVN_GROUPSTATECHANGED = static_cast<UINT>(-188);

// Like the other records sent with WM_NOTIFY, it begins with its NMHDR. A receiver can therefore
// look at the code through an NMHDR pointer first and then choose the type to read.
struct NMLISTVIEW {
    NMHDR hdr;
    int iItem = -1, iSubItem = 0;
    UINT uNewState = 0, uOldState = 0, uChanged = 0;
    POINT ptAction;
    LPARAM lParam = 0;
};
// ListWindow::Notify sends this type even where a handler expects an NMLISTVIEW. So the members up
// to lParam must match that record in type and order, and additional ones belong at the end.
struct NMITEMACTIVATE {
    NMHDR hdr;
    int iItem = -1, iSubItem = 0;
    UINT uNewState = 0, uOldState = 0, uChanged = 0;
    POINT ptAction;
    LPARAM lParam = 0;
    UINT uKeyFlags = 0;
};
// The receiver answers either by writing into the buffer at item.pszText or by pointing pszText to
// a text of its own. That text must stay valid until the list has copied it, which happens after
// the handler has returned.
struct NMLVDISPINFOW {
    NMHDR hdr;
    LVITEMW item;
};
struct NMLVCACHEHINT {
    NMHDR hdr;
    int iFrom = 0, iTo = 0;
};
struct NMLVFINDITEMW {
    NMHDR hdr;
    int iStart = 0;
    LVFINDINFOW lvfi;
};
struct NMLVKEYDOWN {
    NMHDR hdr;
    WORD wVKey = 0;
    UINT flags = 0;
};
struct NMLVSCROLL {
    NMHDR hdr;
    int dx = 0, dy = 0;
};
struct NMLVGROUP {
    NMHDR hdr;
    int iGroupId = 0;
    UINT uNewState = 0, uOldState = 0;
};

// The header
inline constexpr UINT HDM_GETITEMCOUNT = 0x1200;
inline constexpr UINT HDM_LAYOUT = 0x1205;  // lParam: the HDLAYOUT to fill
// The numbers of the header begin above 0x10FF, so a list that receives one of them does not
// mistake it for a request about rows.
inline constexpr UINT HDM_HITTEST = 0x1206;
inline constexpr UINT HDM_GETITEMRECT = 0x1207;
inline constexpr UINT HDM_INSERTITEMW = 0x120A;
inline constexpr UINT HDM_GETITEMW = 0x120B;
inline constexpr UINT HDM_SETITEMW = 0x120C;
inline constexpr UINT HDM_DELETEITEM = 0x1202;
inline constexpr UINT HDI_WIDTH = 1;
inline constexpr UINT HDI_TEXT = 2;
inline constexpr UINT HDI_FORMAT = 4;
// With a mask of only HDI_WIDTH, a column is resized without touching its text and alignment;
// LVM_SETCOLUMNWIDTH is carried out this way.
struct HDITEMW {
    UINT mask = 0;
    int cxy = 0;
    wchar_t* pszText = nullptr;
    HBITMAP hbm = nullptr;
    int cchTextMax = 0, fmt = 0;
    LPARAM lParam = 0;
};
struct HDLAYOUT {
    RECT* prc = nullptr;         // in: client area of the list; out: what is left for the rows
    WINDOWPOS* pwpos = nullptr;  // out: place of the header
};
