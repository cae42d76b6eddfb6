#pragma once
// Device contexts and what is selected into them. All pixels have 32 bits, with premultiplied alpha. Drawing
// on a null or deleted context has no effect.

#include "platform/kernel/types.h"

// Objects
inline constexpr int PS_SOLID = 0;
inline constexpr int PS_DASH = 1;
inline constexpr int PS_DOT = 2;
inline constexpr int PS_DASHDOT = 3;
inline constexpr int PS_NULL = 5;
inline constexpr int PS_INSIDEFRAME = 6;
inline constexpr UINT BS_SOLID = 0;
inline constexpr UINT BS_NULL = 1;
inline constexpr UINT BS_PATTERN = 3;
inline constexpr int WHITE_BRUSH = 0;
inline constexpr int LTGRAY_BRUSH = 1;
inline constexpr int GRAY_BRUSH = 2;
inline constexpr int DKGRAY_BRUSH = 3;
inline constexpr int BLACK_BRUSH = 4;
inline constexpr int NULL_BRUSH = 5;
inline constexpr int HOLLOW_BRUSH = 5;
inline constexpr int WHITE_PEN = 6;
inline constexpr int BLACK_PEN = 7;
inline constexpr int NULL_PEN = 8;
inline constexpr int SYSTEM_FONT = 13;
inline constexpr int DEFAULT_GUI_FONT = 17;

struct LOGPEN {
    UINT lopnStyle = PS_SOLID;
    POINT lopnWidth;
    COLORREF lopnColor = 0;
};
struct LOGBRUSH {
    UINT lbStyle = BS_SOLID;
    COLORREF lbColor = 0;
    uintptr_t lbHatch = 0;
};
inline constexpr int LF_FACESIZE = 32;
struct LOGFONTW {
    LONG lfHeight = 0;  // positive: the height of a line, negative: the font size
    LONG lfWidth = 0, lfEscapement = 0, lfOrientation = 0;  // the angles are in tenths of a degree
    LONG lfWeight = 400;
    BYTE lfItalic = 0, lfUnderline = 0, lfStrikeOut = 0, lfCharSet = 1;
    BYTE lfOutPrecision = 0, lfClipPrecision = 0, lfQuality = 0, lfPitchAndFamily = 0;
    wchar_t lfFaceName[LF_FACESIZE] = {};
};
struct BITMAP {
    LONG bmType = 0, bmWidth = 0, bmHeight = 0, bmWidthBytes = 0;
    WORD bmPlanes = 1, bmBitsPixel = 32;
    void* bmBits = nullptr;  // null unless it is a DIB section
};
struct BITMAPINFOHEADER {
    DWORD biSize = 40;
    LONG biWidth = 0, biHeight = 0;  // a positive height: bottom row first
    WORD biPlanes = 1, biBitCount = 32;
    DWORD biCompression = 0, biSizeImage = 0;
    LONG biXPelsPerMeter = 0, biYPelsPerMeter = 0;
    DWORD biClrUsed = 0, biClrImportant = 0;
};
struct BITMAPINFO {
    BITMAPINFOHEADER bmiHeader;
    DWORD bmiColors[1] = {};
};

HPEN CreatePen(int style, int width, COLORREF color);
HBRUSH CreateSolidBrush(COLORREF color);
HBRUSH CreatePatternBrush(HBITMAP pattern);
HBRUSH GetSysColorBrush(int index);
HFONT CreateFontW(int height, int width, int escapement, int orientation, int weight, DWORD italic,
                  DWORD underline, DWORD strikeOut, DWORD charSet, DWORD outPrecision, DWORD clipPrecision,
                  DWORD quality, DWORD pitchAndFamily, const wchar_t* face);
HFONT CreateFontIndirectW(const LOGFONTW* font);
HBITMAP CreateBitmap(int width, int height, UINT planes, UINT bitsPerPixel, const void* bits);
HBITMAP CreateCompatibleBitmap(HDC dc, int width, int height);
inline constexpr UINT DIB_RGB_COLORS = 0;
HBITMAP CreateDIBSection(HDC dc, const BITMAPINFO* info, UINT usage, void** bits, HANDLE section,
                         DWORD offset);
int GetDIBits(HDC dc, HBITMAP bitmap, UINT start, UINT lines, void* bits, BITMAPINFO* info, UINT usage);
HGDIOBJ GetStockObject(int index);
int GetObjectW(HGDIOBJ object, int size, void* record);
BOOL DeleteObject(HGDIOBJ object);  // a selected object is only deleted when it is no longer selected
inline constexpr UINT OBJ_PEN = 1;
inline constexpr UINT OBJ_BRUSH = 2;
inline constexpr UINT OBJ_FONT = 6;
inline constexpr UINT OBJ_BITMAP = 7;
inline constexpr UINT OBJ_REGION = 8;
DWORD GetObjectType(HGDIOBJ object);

// Contexts
HDC CreateCompatibleDC(HDC dc);
HDC CreateDCW(const wchar_t* driver, const wchar_t* device, const wchar_t* output, const void* mode);
BOOL DeleteDC(HDC dc);
int SaveDC(HDC dc);                 // returns the level, from 1
BOOL RestoreDC(HDC dc, int level);  // -1: the last saved level
HGDIOBJ SelectObject(HDC dc, HGDIOBJ object);
inline constexpr int HORZRES = 8;
inline constexpr int VERTRES = 10;
inline constexpr int BITSPIXEL = 12;
inline constexpr int PLANES = 14;
inline constexpr int LOGPIXELSX = 88;
inline constexpr int LOGPIXELSY = 90;
inline constexpr int DRIVERVERSION = 0;
int GetDeviceCaps(HDC dc, int index);
BOOL GetICMProfileW(HDC dc, DWORD* size, wchar_t* name);

COLORREF SetTextColor(HDC dc, COLORREF color);
COLORREF GetTextColor(HDC dc);
COLORREF SetBkColor(HDC dc, COLORREF color);
COLORREF GetBkColor(HDC dc);
inline constexpr int TRANSPARENT = 1;
inline constexpr int OPAQUE = 2;
int SetBkMode(HDC dc, int mode);
int GetBkMode(HDC dc);
inline constexpr int R2_BLACK = 1;
inline constexpr int R2_NOT = 6;
inline constexpr int R2_XORPEN = 7;
inline constexpr int R2_COPYPEN = 13;
int SetROP2(HDC dc, int mode);
inline constexpr UINT TA_LEFT = 0;
inline constexpr UINT TA_RIGHT = 2;
inline constexpr UINT TA_CENTER = 6;
inline constexpr UINT TA_BOTTOM = 8;
inline constexpr UINT TA_BASELINE = 24;
UINT SetTextAlign(HDC dc, UINT flags);

// Device point = point - window origin + viewport origin.
BOOL SetWindowOrgEx(HDC dc, int x, int y, POINT* former);
BOOL GetWindowOrgEx(HDC dc, POINT* origin);
BOOL SetViewportOrgEx(HDC dc, int x, int y, POINT* former);
BOOL OffsetViewportOrgEx(HDC dc, int dx, int dy, POINT* former);
BOOL GetViewportOrgEx(HDC dc, POINT* origin);
BOOL SetBrushOrgEx(HDC dc, int x, int y, POINT* former);

// Clipping. Except for RectVisible, these functions return 0 for an error, 1 for an empty clip, 2 for a
// rectangle, 3 for other shapes.
inline constexpr int ERRORREGION = 0;
inline constexpr int NULLREGION = 1;
inline constexpr int SIMPLEREGION = 2;
inline constexpr int COMPLEXREGION = 3;
int GetClipBox(HDC dc, RECT* rect);
BOOL RectVisible(HDC dc, const RECT* rect);
int SelectClipRgn(HDC dc, HRGN region);  // device coordinates; null: no clip
int ExcludeClipRect(HDC dc, int left, int top, int right, int bottom);
int IntersectClipRect(HDC dc, int left, int top, int right, int bottom);

// Regions
inline constexpr int RGN_AND = 1;
inline constexpr int RGN_OR = 2;
inline constexpr int RGN_XOR = 3;
inline constexpr int RGN_DIFF = 4;
inline constexpr int RGN_COPY = 5;
inline constexpr int ALTERNATE = 1;
inline constexpr int WINDING = 2;
HRGN CreateRectRgn(int left, int top, int right, int bottom);
HRGN CreateRectRgnIndirect(const RECT* rect);
HRGN CreatePolygonRgn(const POINT* points, int count, int mode);
int CombineRgn(HRGN result, HRGN a, HRGN b, int mode);
BOOL SetRectRgn(HRGN region, int left, int top, int right, int bottom);
int OffsetRgn(HRGN region, int dx, int dy);
int GetRgnBox(HRGN region, RECT* rect);
BOOL PtInRegion(HRGN region, int x, int y);
BOOL RectInRegion(HRGN region, const RECT* rect);
BOOL EqualRgn(HRGN a, HRGN b);

// Shapes and copies. Lines and fills have hard edges.
int FillRect(HDC dc, const RECT* rect, HBRUSH brush);
int FrameRect(HDC dc, const RECT* rect, HBRUSH brush);  // one pixel wide, inside the rectangle
BOOL FillRgn(HDC dc, HRGN region, HBRUSH brush);
BOOL InvertRect(HDC dc, const RECT* rect);
BOOL DrawFocusRect(HDC dc, const RECT* rect);  // a second call removes the rectangle
BOOL MoveToEx(HDC dc, int x, int y, POINT* former);
BOOL LineTo(HDC dc, int x, int y);  // a thin line ends just before this point
BOOL Rectangle(HDC dc, int left, int top, int right, int bottom);
BOOL Polygon(HDC dc, const POINT* points, int count);
BOOL Polyline(HDC dc, const POINT* points, int count);
inline constexpr COLORREF CLR_INVALID = 0xFFFFFFFF;
COLORREF GetPixel(HDC dc, int x, int y);
COLORREF SetPixel(HDC dc, int x, int y, COLORREF color);
inline constexpr DWORD SRCCOPY = 0x00CC0020;
inline constexpr DWORD SRCPAINT = 0x00EE0086;
inline constexpr DWORD SRCAND = 0x008800C6;
inline constexpr DWORD SRCINVERT = 0x00660046;
inline constexpr DWORD PATCOPY = 0x00F00021;
inline constexpr DWORD PATINVERT = 0x005A0049;
inline constexpr DWORD DSTINVERT = 0x00550009;
inline constexpr DWORD BLACKNESS = 0x00000042;
inline constexpr DWORD WHITENESS = 0x00FF0062;
BOOL BitBlt(HDC dc, int x, int y, int width, int height, HDC source, int sourceX, int sourceY,
            DWORD operation);
BOOL StretchBlt(HDC dc, int x, int y, int width, int height, HDC source, int sourceX, int sourceY,
                int sourceWidth, int sourceHeight, DWORD operation);
BOOL PatBlt(HDC dc, int x, int y, int width, int height, DWORD operation);

// Text. Measuring and painting choose the same font and the same widths.
inline constexpr UINT DT_LEFT = 0;
inline constexpr UINT DT_TOP = 0;
inline constexpr UINT DT_CENTER = 0x1;
inline constexpr UINT DT_RIGHT = 0x2;
inline constexpr UINT DT_VCENTER = 0x4;
inline constexpr UINT DT_BOTTOM = 0x8;
inline constexpr UINT DT_WORDBREAK = 0x10;
inline constexpr UINT DT_SINGLELINE = 0x20;
inline constexpr UINT DT_EXPANDTABS = 0x40;
inline constexpr UINT DT_TABSTOP = 0x80;  // bits 8 to 15 of the format are the width of a tab in characters
inline constexpr UINT DT_NOCLIP = 0x100;
inline constexpr UINT DT_CALCRECT = 0x400;
inline constexpr UINT DT_NOPREFIX = 0x800;
inline constexpr UINT DT_EDITCONTROL = 0x2000;
inline constexpr UINT DT_PATH_ELLIPSIS = 0x4000;
inline constexpr UINT DT_END_ELLIPSIS = 0x8000;
int DrawTextW(HDC dc, const wchar_t* text, int count, RECT* rect, UINT format);  // returns the height
inline constexpr UINT ETO_OPAQUE = 2;
inline constexpr UINT ETO_CLIPPED = 4;
BOOL ExtTextOutW(HDC dc, int x, int y, UINT options, const RECT* rect, const wchar_t* text, UINT count,
                 const int* widths);
BOOL GetTextExtentPoint32W(HDC dc, const wchar_t* text, int count, SIZE* size);

// Computes in 64 bits and rounds halves away from zero. -1: the denominator is 0, or the result is too large.
int MulDiv(int number, int numerator, int denominator);

// Arguments of GetSysColor: the colors of the current scheme. The code in platform/glazier sets them with
// SetSysColors.
inline constexpr int COLOR_SCROLLBAR = 0;
inline constexpr int COLOR_MENU = 4;
inline constexpr int COLOR_WINDOW = 5;
inline constexpr int COLOR_WINDOWFRAME = 6;
inline constexpr int COLOR_MENUTEXT = 7;
inline constexpr int COLOR_WINDOWTEXT = 8;
inline constexpr int COLOR_HIGHLIGHT = 13;
inline constexpr int COLOR_HIGHLIGHTTEXT = 14;
inline constexpr int COLOR_BTNFACE = 15;
inline constexpr int COLOR_3DFACE = 15;
inline constexpr int COLOR_BTNSHADOW = 16;
inline constexpr int COLOR_GRAYTEXT = 17;
inline constexpr int COLOR_BTNTEXT = 18;
inline constexpr int COLOR_INFOTEXT = 23;
inline constexpr int COLOR_INFOBK = 24;
inline constexpr int COLOR_HOTLIGHT = 26;
COLORREF GetSysColor(int index);

// The functions that load icons and pictures are in platform/resources.h.
struct ICONINFO {
    BOOL fIcon = TRUE;
    DWORD xHotspot = 0, yHotspot = 0;
    HBITMAP hbmMask = nullptr, hbmColor = nullptr;
};
BOOL GetIconInfo(HICON icon, ICONINFO* info);  // the caller deletes the bitmaps
BOOL DestroyIcon(HICON icon);
inline constexpr UINT DI_NORMAL = 3;
BOOL DrawIconEx(HDC dc, int x, int y, HICON icon, int width, int height, UINT step, HBRUSH background,
                UINT flags);
