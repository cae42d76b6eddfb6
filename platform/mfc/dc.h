#pragma once
// Device contexts, and the objects that are selected into them. An object deletes its handle in its
// destructor, unless the handle is only lent to it.
//
// FromHandle returns the object that owns the handle. If there is none, and for device contexts, it returns a
// temporary object, valid until the next idle time.

#include "platform/drawing/gdi.h"
#include "platform/kernel/types.h"
#include "platform/mfc/object.h"
#include "platform/mfc/values.h"
#include "platform/windows/painting.h"

#include <string>
#include <string_view>

class CWnd;

class CGdiObject : public CObject {
public:
    CGdiObject() = default;
    ~CGdiObject() override { DeleteObject(); }

    const CRuntimeClass* GetRuntimeClass() const override;
    BOOL Attach(HGDIOBJ object);  // takes ownership; FALSE: null, or this has an object already
    HGDIOBJ Detach();
    BOOL DeleteObject();
    HGDIOBJ GetSafeHandle() const { return m_hObject; }
    int GetObject(int size, void* record) const;

    HGDIOBJ m_hObject = nullptr;
};

class CPen : public CGdiObject {
public:
    CPen() = default;
    CPen(int style, int width, COLORREF color) { CreatePen(style, width, color); }
    BOOL CreatePen(int style, int width, COLORREF color);
    operator HPEN() const { return static_cast<HPEN>(m_hObject); }
    static CPen* FromHandle(HPEN pen);
};

class CBrush : public CGdiObject {
public:
    CBrush() = default;
    explicit CBrush(COLORREF color) { CreateSolidBrush(color); }
    explicit CBrush(class CBitmap* pattern) { CreatePatternBrush(pattern); }
    BOOL CreateSolidBrush(COLORREF color);
    BOOL CreatePatternBrush(CBitmap* pattern);
    operator HBRUSH() const { return static_cast<HBRUSH>(m_hObject); }
    static CBrush* FromHandle(HBRUSH brush);
};

class CFont : public CGdiObject {
public:
    BOOL CreateFontIndirect(const LOGFONTW* font);
    BOOL CreateFont(int height, int width, int escapement, int orientation, int weight, BYTE italic,
                    BYTE underline, BYTE strikeOut, BYTE charSet, BYTE outPrecision, BYTE clipPrecision,
                    BYTE quality, BYTE pitchAndFamily, const wchar_t* face);
    operator HFONT() const { return static_cast<HFONT>(m_hObject); }
    static CFont* FromHandle(HFONT font);
};

class CBitmap : public CGdiObject {
public:
    static const CRuntimeClass classCBitmap;
    const CRuntimeClass* GetRuntimeClass() const override;

    BOOL CreateBitmap(int width, int height, UINT planes, UINT bitsPerPixel, const void* bits);
    BOOL CreateCompatibleBitmap(class CDC* dc, int width, int height);
    int GetBitmap(BITMAP* record) const;
    CSize GetSize() const;
    operator HBITMAP() const { return static_cast<HBITMAP>(m_hObject); }
    static CBitmap* FromHandle(HBITMAP bitmap);
};

class CRgn : public CGdiObject {
public:
    BOOL CreateRectRgn(int left, int top, int right, int bottom);
    BOOL CreateRectRgnIndirect(const RECT* rect);
    BOOL CreatePolygonRgn(const POINT* points, int count, int mode);
    int CombineRgn(const CRgn* a, const CRgn* b, int mode);
    void SetRectRgn(const RECT* rect);
    int OffsetRgn(int dx, int dy);
    int GetRgnBox(RECT* rect) const;
    BOOL PtInRegion(POINT point) const;
    BOOL RectInRegion(const RECT* rect) const;
    BOOL EqualRgn(const CRgn* other) const;
    operator HRGN() const { return static_cast<HRGN>(m_hObject); }
    static CRgn* FromHandle(HRGN region);
};

class CDC : public CObject {
public:
    CDC() = default;
    ~CDC() override;

    BOOL Attach(HDC dc);  // takes ownership; FALSE: null, or this has a context already
    HDC Detach();
    BOOL CreateCompatibleDC(const CDC* dc);  // null: like the screen
    BOOL DeleteDC();
    HDC GetSafeHdc() const { return m_hDC; }
    operator HDC() const { return m_hDC; }
    static CDC* FromHandle(HDC dc);

    int SaveDC();               // returns the level for RestoreDC
    BOOL RestoreDC(int level);  // -1: the state that was saved last
    int GetDeviceCaps(int index) const;

    // These functions return the object that was selected before, so that the caller can restore it.
    // Exception: the function for regions sets the clip region.
    CPen* SelectObject(CPen* pen);
    CBrush* SelectObject(CBrush* brush);
    CFont* SelectObject(CFont* font);
    CBitmap* SelectObject(CBitmap* bitmap);
    int SelectObject(CRgn* region) { return SelectClipRgn(region); }
    HGDIOBJ SelectObject(HGDIOBJ object);
    CGdiObject* SelectStockObject(int index);

    COLORREF SetTextColor(COLORREF color);
    COLORREF GetTextColor() const;
    COLORREF SetBkColor(COLORREF color);
    COLORREF GetBkColor() const;
    int SetBkMode(int mode);
    int GetBkMode() const;
    int SetROP2(int mode);
    UINT SetTextAlign(UINT flags);
    CPoint SetBrushOrg(int x, int y);
    CPoint SetBrushOrg(POINT point) { return SetBrushOrg(point.x, point.y); }

    CPoint SetWindowOrg(int x, int y);
    CPoint SetWindowOrg(POINT point) { return SetWindowOrg(point.x, point.y); }
    CPoint GetWindowOrg() const;
    CPoint SetViewportOrg(int x, int y);
    CPoint SetViewportOrg(POINT point) { return SetViewportOrg(point.x, point.y); }
    CPoint GetViewportOrg() const;

    int GetClipBox(RECT* rect) const;
    BOOL RectVisible(const RECT* rect) const;
    int SelectClipRgn(CRgn* region);  // null: removes the clip region
    int ExcludeClipRect(const RECT* rect);
    int ExcludeClipRect(int left, int top, int right, int bottom);
    int IntersectClipRect(const RECT* rect);
    int IntersectClipRect(int left, int top, int right, int bottom);

    void FillRect(const RECT* rect, CBrush* brush);
    void FillSolidRect(const RECT* rect, COLORREF color);  // also sets the background color
    void FillSolidRect(int x, int y, int width, int height, COLORREF color);
    void FrameRect(const RECT* rect, CBrush* brush);
    BOOL FillRgn(CRgn* region, CBrush* brush);
    void DrawFocusRect(const RECT* rect);
    // Inverts a band of the thickness `size` along the inside of the rectangle's edge. Removes the former
    // band, unless `last` is null. If both bands have the same brush, the pixels that they share stay as they
    // are.
    void DrawDragRect(const RECT* rect, SIZE size, const RECT* last, SIZE sizeLast, CBrush* brush = nullptr,
                      CBrush* brushLast = nullptr);
    CPoint MoveTo(int x, int y);
    CPoint MoveTo(POINT point) { return MoveTo(point.x, point.y); }
    BOOL LineTo(int x, int y);
    BOOL LineTo(POINT point) { return LineTo(point.x, point.y); }
    BOOL Rectangle(int left, int top, int right, int bottom);
    BOOL Rectangle(const RECT* rect) { return Rectangle(rect->left, rect->top, rect->right, rect->bottom); }
    BOOL Polygon(const POINT* points, int count);
    BOOL Polyline(const POINT* points, int count);
    COLORREF GetPixel(int x, int y) const;
    COLORREF GetPixel(POINT point) const { return GetPixel(point.x, point.y); }
    COLORREF SetPixel(int x, int y, COLORREF color);

    BOOL BitBlt(int x, int y, int width, int height, CDC* source, int sourceX, int sourceY, DWORD operation);
    BOOL StretchBlt(int x, int y, int width, int height, CDC* source, int sourceX, int sourceY,
                    int sourceWidth, int sourceHeight, DWORD operation);
    BOOL PatBlt(int x, int y, int width, int height, DWORD operation);

    int DrawText(const wchar_t* text, int count, RECT* rect, UINT format);
    int DrawText(std::wstring_view text, RECT* rect, UINT format) {
        return DrawText(text.data(), static_cast<int>(text.size()), rect, format);
    }
    BOOL ExtTextOut(int x, int y, UINT options, const RECT* rect, std::wstring_view text,
                    const int* widths = nullptr);
    BOOL ExtTextOut(int x, int y, UINT options, const RECT* rect, const wchar_t* text, UINT count,
                    const int* widths);
    CSize GetTextExtent(std::wstring_view text) const;
    CSize GetTextExtent(const wchar_t* text, int count) const {
        return GetTextExtent(std::wstring_view(text, static_cast<size_t>(count)));
    }

    // A checkerboard of the text color and the background color. All callers share one brush.
    static CBrush* GetHalftoneBrush();

    HDC m_hDC = nullptr;

protected:
    bool borrowed = false;  // the destructor does not delete the handle
    friend class AfxBorrowedDC;
};

// Calls BeginPaint and EndPaint.
class CPaintDC : public CDC {
public:
    explicit CPaintDC(CWnd* window);
    ~CPaintDC() override;

    PAINTSTRUCT m_ps;

private:
    HWND window;
};

// Draws on the whole window, frame included. Without a window, draws on the screen.
class CWindowDC : public CDC {
public:
    explicit CWindowDC(CWnd* window);
    ~CWindowDC() override;

private:
    HWND window;
};

// Wraps a device context that it does not own, for functions that take a CDC*.
class AfxBorrowedDC {
public:
    explicit AfxBorrowedDC(HDC handle) { dc.m_hDC = handle, dc.borrowed = true; }
    operator CDC*() { return &dc; }

private:
    CDC dc;
};
