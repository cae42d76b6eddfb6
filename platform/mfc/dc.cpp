/*
 * Wraps GDI objects, device contexts and menus in C++ objects that forward to Windows functions on
 * a stored handle. The Create functions of GDI objects end in Attach, which stores the new handle
 * and enters the object in a table; Detach removes the entry. Where Windows returns a raw handle,
 * as when a pen is selected, ObjectOf looks in that table first and otherwise asks for a temporary
 * object. Contexts and menus have no such table, so their FromHandle goes straight to the
 * temporaries.
 */
#include "platform/mfc/dc.h"

#include "platform/mfc/menu.h"
#include "platform/mfc/temporary.h"
#include "platform/mfc/window.h"
#include "platform/windows/desktop.h"

const CRuntimeClass CBitmap::classCBitmap = {"CBitmap", sizeof(CBitmap), 0xFFFF, nullptr,
                                             &CObject::classCObject};

namespace {

// The objects that own GDI handles, by handle.
template <class T>
std::unordered_map<HGDIOBJ, T*>& Owners() {
    // The map is never freed, so it still exists when objects with static lifetime are destroyed
    // at exit: their destructors reach it through Detach.
    static std::unordered_map<HGDIOBJ, T*>& map = *new std::unordered_map<HGDIOBJ, T*>;
    return map;
}

// Stores the handle without Attach, so that a temporary object is not entered in the table as the
// owner.
void BindGdi(CGdiObject& object, HGDIOBJ handle) { object.m_hObject = handle; }
template <class T>
void Bind(T& object, HGDIOBJ handle) {
    BindGdi(object, handle);
}
void BindDC(CDC& dc, HDC handle) { dc.m_hDC = handle; }
void BindMenu(CMenu& menu, HMENU handle) { menu.m_hMenu = handle; }

// The cast is needed because the table holds owners of all kinds. If a plain CGdiObject owns a
// pen, CPen::FromHandle returns a temporary CPen, not that object. Null is never in the table,
// because Attach refuses it, so it goes to the temporaries too.
template <class T>
T* ObjectOf(HGDIOBJ handle) {
    const auto it = Owners<CGdiObject>().find(handle);
    if (it != Owners<CGdiObject>().end())
        if (T* own = dynamic_cast<T*>(it->second)) return own;
    return AfxTemporaries<T, HGDIOBJ, &Bind<T>>::Get(handle);
}

HGDIOBJ HandleOf(const CGdiObject* object) { return object ? object->m_hObject : nullptr; }

}  // namespace

// Objects

const CRuntimeClass* CGdiObject::GetRuntimeClass() const { return &classCObject; }
const CRuntimeClass* CBitmap::GetRuntimeClass() const { return &classCBitmap; }

// A failed creation passes null to this function and so comes back as FALSE. To reuse an object
// that holds a handle, call DeleteObject or Detach first.
BOOL CGdiObject::Attach(HGDIOBJ object) {
    if (!object || m_hObject) return FALSE;
    m_hObject = object;
    Owners<CGdiObject>()[object] = this;
    return TRUE;
}

HGDIOBJ CGdiObject::Detach() {
    const HGDIOBJ object = std::exchange(m_hObject, nullptr);
    if (object) Owners<CGdiObject>().erase(object);
    return object;
}

// Detach runs first, so the table has forgotten the handle before Windows can reuse its value for
// another object. The object is empty afterwards even if Windows refuses the deletion.
BOOL CGdiObject::DeleteObject() { return m_hObject && ::DeleteObject(Detach()); }
int CGdiObject::GetObject(int size, void* record) const { return GetObjectW(m_hObject, size, record); }

BOOL CPen::CreatePen(int style, int width, COLORREF color) {
    return Attach(::CreatePen(style, width, color));
}
CPen* CPen::FromHandle(HPEN pen) { return ObjectOf<CPen>(pen); }

BOOL CBrush::CreateSolidBrush(COLORREF color) { return Attach(::CreateSolidBrush(color)); }
// The pattern must not be null, because it is dereferenced to get its handle.
BOOL CBrush::CreatePatternBrush(CBitmap* pattern) { return Attach(::CreatePatternBrush(*pattern)); }
CBrush* CBrush::FromHandle(HBRUSH brush) { return ObjectOf<CBrush>(brush); }

BOOL CFont::CreateFontIndirect(const LOGFONTW* font) { return Attach(CreateFontIndirectW(font)); }
BOOL CFont::CreateFont(int height, int width, int escapement, int orientation, int weight, BYTE italic,
                       BYTE underline, BYTE strikeOut, BYTE charSet, BYTE outPrecision, BYTE clipPrecision,
                       BYTE quality, BYTE pitchAndFamily, const wchar_t* face) {
    return Attach(CreateFontW(height, width, escapement, orientation, weight, italic, underline, strikeOut,
                              charSet, outPrecision, clipPrecision, quality, pitchAndFamily, face));
}
CFont* CFont::FromHandle(HFONT font) { return ObjectOf<CFont>(font); }

BOOL CBitmap::CreateBitmap(int width, int height, UINT planes, UINT bitsPerPixel, const void* bits) {
    return Attach(::CreateBitmap(width, height, planes, bitsPerPixel, bits));
}
BOOL CBitmap::CreateCompatibleBitmap(CDC* dc, int width, int height) {
    return Attach(::CreateCompatibleBitmap(dc ? dc->m_hDC : nullptr, width, height));
}
int CBitmap::GetBitmap(BITMAP* record) const { return GetObject(sizeof *record, record); }
CSize CBitmap::GetSize() const {
    BITMAP record;
    return GetBitmap(&record) ? CSize(record.bmWidth, record.bmHeight) : CSize();
}
CBitmap* CBitmap::FromHandle(HBITMAP bitmap) { return ObjectOf<CBitmap>(bitmap); }

BOOL CRgn::CreateRectRgn(int left, int top, int right, int bottom) {
    return Attach(::CreateRectRgn(left, top, right, bottom));
}
BOOL CRgn::CreateRectRgnIndirect(const RECT* rect) { return Attach(::CreateRectRgnIndirect(rect)); }
BOOL CRgn::CreatePolygonRgn(const POINT* points, int count, int mode) {
    return Attach(::CreatePolygonRgn(points, count, mode));
}
// This object receives the result and must already hold a region. It may also be one of the
// sources, as in DrawDragRect.
int CRgn::CombineRgn(const CRgn* a, const CRgn* b, int mode) {
    return ::CombineRgn(*this, a ? static_cast<HRGN>(*a) : nullptr, b ? static_cast<HRGN>(*b) : nullptr,
                        mode);
}
void CRgn::SetRectRgn(const RECT* rect) {
    ::SetRectRgn(*this, rect->left, rect->top, rect->right, rect->bottom);
}
int CRgn::OffsetRgn(int dx, int dy) { return ::OffsetRgn(*this, dx, dy); }
int CRgn::GetRgnBox(RECT* rect) const { return ::GetRgnBox(*this, rect); }
BOOL CRgn::PtInRegion(POINT point) const { return ::PtInRegion(*this, point.x, point.y); }
BOOL CRgn::RectInRegion(const RECT* rect) const { return ::RectInRegion(*this, rect); }
BOOL CRgn::EqualRgn(const CRgn* other) const { return ::EqualRgn(*this, *other); }
CRgn* CRgn::FromHandle(HRGN region) { return ObjectOf<CRgn>(region); }

// Contexts

CDC::~CDC() {
    // CPaintDC and CWindowDC give their handle back in their own destructors, which run earlier
    // but leave m_hDC set. The flag prevents a deletion on top of that.
    if (m_hDC && !borrowed) ::DeleteDC(m_hDC);
}

BOOL CDC::Attach(HDC dc) {
    if (!dc || m_hDC) return FALSE;
    m_hDC = dc;
    return TRUE;
}
HDC CDC::Detach() { return std::exchange(m_hDC, nullptr); }
BOOL CDC::CreateCompatibleDC(const CDC* dc) { return Attach(::CreateCompatibleDC(dc ? dc->m_hDC : nullptr)); }
BOOL CDC::DeleteDC() { return m_hDC && ::DeleteDC(Detach()); }
CDC* CDC::FromHandle(HDC dc) { return AfxTemporaries<CDC, HDC, &BindDC>::Get(dc); }

int CDC::SaveDC() { return ::SaveDC(m_hDC); }
BOOL CDC::RestoreDC(int level) { return ::RestoreDC(m_hDC, level); }
int CDC::GetDeviceCaps(int index) const { return ::GetDeviceCaps(m_hDC, index); }

HGDIOBJ CDC::SelectObject(HGDIOBJ object) { return object ? ::SelectObject(m_hDC, object) : nullptr; }
// HandleOf returns a plain HGDIOBJ, which picks the overload above. That one ignores null, so a
// null pen selects nothing.
CPen* CDC::SelectObject(CPen* pen) { return ObjectOf<CPen>(SelectObject(HandleOf(pen))); }
CBrush* CDC::SelectObject(CBrush* brush) { return ObjectOf<CBrush>(SelectObject(HandleOf(brush))); }
CFont* CDC::SelectObject(CFont* font) { return ObjectOf<CFont>(SelectObject(HandleOf(font))); }
CBitmap* CDC::SelectObject(CBitmap* bitmap) { return ObjectOf<CBitmap>(SelectObject(HandleOf(bitmap))); }
CGdiObject* CDC::SelectStockObject(int index) {
    // The index does not tell which class the former object needs, so its handle is asked for its
    // type. Other types, and the null of a failed selection, give null.
    const HGDIOBJ former = SelectObject(GetStockObject(index));
    switch (GetObjectType(former)) {
        case OBJ_PEN:
            return ObjectOf<CPen>(former);
        case OBJ_BRUSH:
            return ObjectOf<CBrush>(former);
        case OBJ_FONT:
            return ObjectOf<CFont>(former);
        default:
            return nullptr;
    }
}

COLORREF CDC::SetTextColor(COLORREF color) { return ::SetTextColor(m_hDC, color); }
COLORREF CDC::GetTextColor() const { return ::GetTextColor(m_hDC); }
COLORREF CDC::SetBkColor(COLORREF color) { return ::SetBkColor(m_hDC, color); }
COLORREF CDC::GetBkColor() const { return ::GetBkColor(m_hDC); }
int CDC::SetBkMode(int mode) { return ::SetBkMode(m_hDC, mode); }
int CDC::GetBkMode() const { return ::GetBkMode(m_hDC); }
int CDC::SetROP2(int mode) { return ::SetROP2(m_hDC, mode); }
UINT CDC::SetTextAlign(UINT flags) { return ::SetTextAlign(m_hDC, flags); }

namespace {

// Turns the POINT that GDI fills in into a return value. Whether the call succeeded is not passed
// on.
template <class F>
CPoint Former(F&& set) {
    CPoint former;
    set(&former);
    return former;
}

}  // namespace

CPoint CDC::SetBrushOrg(int x, int y) {
    return Former([&](POINT* p) { SetBrushOrgEx(m_hDC, x, y, p); });
}
CPoint CDC::SetWindowOrg(int x, int y) {
    return Former([&](POINT* p) { SetWindowOrgEx(m_hDC, x, y, p); });
}
CPoint CDC::GetWindowOrg() const {
    return Former([&](POINT* p) { GetWindowOrgEx(m_hDC, p); });
}
CPoint CDC::SetViewportOrg(int x, int y) {
    return Former([&](POINT* p) { SetViewportOrgEx(m_hDC, x, y, p); });
}
CPoint CDC::GetViewportOrg() const {
    return Former([&](POINT* p) { GetViewportOrgEx(m_hDC, p); });
}

int CDC::GetClipBox(RECT* rect) const { return ::GetClipBox(m_hDC, rect); }
BOOL CDC::RectVisible(const RECT* rect) const { return ::RectVisible(m_hDC, rect); }
// GDI copies the region, so the caller still owns it and can change or delete it without effect on
// the clipping.
int CDC::SelectClipRgn(CRgn* region) {
    return ::SelectClipRgn(m_hDC, region ? static_cast<HRGN>(*region) : nullptr);
}
int CDC::ExcludeClipRect(int left, int top, int right, int bottom) {
    return ::ExcludeClipRect(m_hDC, left, top, right, bottom);
}
int CDC::ExcludeClipRect(const RECT* r) { return ExcludeClipRect(r->left, r->top, r->right, r->bottom); }
int CDC::IntersectClipRect(int left, int top, int right, int bottom) {
    return ::IntersectClipRect(m_hDC, left, top, right, bottom);
}
int CDC::IntersectClipRect(const RECT* r) { return IntersectClipRect(r->left, r->top, r->right, r->bottom); }

void CDC::FillRect(const RECT* rect, CBrush* brush) { ::FillRect(m_hDC, rect, *brush); }
void CDC::FillSolidRect(const RECT* rect, COLORREF color) {
    ::SetBkColor(m_hDC, color);
    // Without characters, ETO_OPAQUE just fills the rectangle with the background color, so no
    // brush is needed.
    ExtTextOutW(m_hDC, 0, 0, ETO_OPAQUE, rect, nullptr, 0, nullptr);
}
void CDC::FillSolidRect(int x, int y, int width, int height, COLORREF color) {
    FillSolidRect(CRect(CPoint(x, y), CSize(width, height)), color);
}
void CDC::FrameRect(const RECT* rect, CBrush* brush) { ::FrameRect(m_hDC, rect, *brush); }
BOOL CDC::FillRgn(CRgn* region, CBrush* brush) { return ::FillRgn(m_hDC, *region, *brush); }
void CDC::DrawFocusRect(const RECT* rect) { ::DrawFocusRect(m_hDC, rect); }

CBrush* CDC::GetHalftoneBrush() {
    // One bit a pixel: set bits take the background color, the others the text color.
    static CBrush* const brush = [] {
        WORD rows[8];
        // Even rows are 0x5555 and odd rows 0xAAAA, the same pattern moved by one pixel. A row
        // takes a WORD, although it has 8 pixels, because the rows of such a bitmap are aligned to
        // 16 bits.
        for (int i = 0; i < 8; ++i) rows[i] = static_cast<WORD>(0x5555 << (i & 1));
        CBitmap pattern;
        pattern.CreateBitmap(8, 8, 1, 1, rows);
        // Created on the first call and then kept. Callers must not delete the brush or detach its
        // handle, since later calls return the same object.
        return new CBrush(&pattern);
    }();
    return brush;
}

void CDC::DrawDragRect(const RECT* rect, SIZE size, const RECT* last, SIZE sizeLast, CBrush* brush,
                       CBrush* brushLast) {
    // The band is the outer rectangle minus the deflated one. For 0, 0, 100, 50 and a thickness of
    // 4, the hole is 4, 4, 96, 46. A square of 6 would deflate to 4, 4, 2, 2; that counts as
    // empty, so there is no hole and the band covers the whole square.
    const auto band = [](CRgn& region, const RECT* outer, SIZE thickness) {
        CRect inner(*outer);
        inner.DeflateRect(thickness);
        CRgn hole;
        region.CreateRectRgnIndirect(outer);
        hole.CreateRectRgnIndirect(inner.IsRectEmpty() ? CRect() : inner);
        region.CombineRgn(&region, &hole, RGN_DIFF);
    };
    // SaveDC and RestoreDC enclose the changes of clip region, brush and colors, so the caller
    // gets the context back as it was. The region is moved in place, so it must not be combined or
    // inverted again afterwards.
    const auto invert = [this](CRgn& region, CBrush* with) {
        const int level = SaveDC();
        // Clip regions are in device points, so the region is converted.
        const CPoint shift = GetViewportOrg() - CSize(GetWindowOrg());
        // With the window origin at 0, 100 and the viewport origin at 0, 0, the shift is 0, -100,
        // and logical y 120 becomes device y 20. This requires that a logical unit is one pixel.
        region.OffsetRgn(shift.x, shift.y);
        CRect box;
        SelectClipRgn(&region);
        if (GetClipBox(box) != NULLREGION) {
            SelectObject(with);
            // Always the same colors: otherwise a second inversion might not restore the pixels.
            SetTextColor(RGB(0, 0, 0));
            SetBkColor(RGB(255, 255, 255));
            // PATINVERT combines pixels and brush by exclusive or: white brush pixels flip the
            // target, black ones leave it. The same call again restores it, which is how a former
            // band is removed.
            PatBlt(box.left, box.top, box.Width(), box.Height(), PATINVERT);
        }
        RestoreDC(level);
    };

    CBrush* const newBrush = brush ? brush : GetHalftoneBrush();
    // Without `brushLast`, the former band is taken to have been drawn with the new brush. A
    // caller that changes brushes must pass the old one.
    CBrush* const oldBrush = brushLast ? brushLast : newBrush;
    CRgn drawn;
    band(drawn, rect, size);
    if (!last) return invert(drawn, newBrush);

    CRgn erased;
    band(erased, last, sizeLast);
    if (newBrush != oldBrush) {
        // With different brushes, erasing the old outline and drawing the new one takes two steps.
        invert(erased, oldBrush);
        return invert(drawn, newBrush);
    }
    // Pixels in both bands drop out, because two inversions would cancel there. With a thickness
    // of 1, if the rectangle grows from 0, 0, 10, 10 to 0, 0, 12, 10, column 0 stays untouched,
    // column 9 is restored between its ends, and column 11 is newly inverted.
    drawn.CombineRgn(&drawn, &erased, RGN_XOR);
    invert(drawn, newBrush);
}

CPoint CDC::MoveTo(int x, int y) {
    return Former([&](POINT* p) { MoveToEx(m_hDC, x, y, p); });
}
BOOL CDC::LineTo(int x, int y) { return ::LineTo(m_hDC, x, y); }
BOOL CDC::Rectangle(int left, int top, int right, int bottom) {
    return ::Rectangle(m_hDC, left, top, right, bottom);
}
BOOL CDC::Polygon(const POINT* points, int count) { return ::Polygon(m_hDC, points, count); }
BOOL CDC::Polyline(const POINT* points, int count) { return ::Polyline(m_hDC, points, count); }
COLORREF CDC::GetPixel(int x, int y) const { return ::GetPixel(m_hDC, x, y); }
COLORREF CDC::SetPixel(int x, int y, COLORREF color) { return ::SetPixel(m_hDC, x, y, color); }

BOOL CDC::BitBlt(int x, int y, int width, int height, CDC* source, int sourceX, int sourceY,
                 DWORD operation) {
    return ::BitBlt(m_hDC, x, y, width, height, source ? source->m_hDC : nullptr, sourceX, sourceY,
                    operation);
}
BOOL CDC::StretchBlt(int x, int y, int width, int height, CDC* source, int sourceX, int sourceY,
                     int sourceWidth, int sourceHeight, DWORD operation) {
    return ::StretchBlt(m_hDC, x, y, width, height, source ? source->m_hDC : nullptr, sourceX, sourceY,
                        sourceWidth, sourceHeight, operation);
}
BOOL CDC::PatBlt(int x, int y, int width, int height, DWORD operation) {
    return ::PatBlt(m_hDC, x, y, width, height, operation);
}

int CDC::DrawText(const wchar_t* text, int count, RECT* rect, UINT format) {
    return DrawTextW(m_hDC, text, count, rect, format);
}
BOOL CDC::ExtTextOut(int x, int y, UINT options, const RECT* rect, const wchar_t* text, UINT count,
                     const int* widths) {
    return ExtTextOutW(m_hDC, x, y, options, rect, text, count, widths);
}
BOOL CDC::ExtTextOut(int x, int y, UINT options, const RECT* rect, std::wstring_view text,
                     const int* widths) {
    return ExtTextOut(x, y, options, rect, text.data(), static_cast<UINT>(text.size()), widths);
}
CSize CDC::GetTextExtent(std::wstring_view text) const {
    CSize size;
    GetTextExtentPoint32W(m_hDC, text.data(), static_cast<int>(text.size()), &size);
    return size;
}

// BeginPaint also validates the update region, so this belongs in the handling of WM_PAINT. The
// object keeps the window's handle, not the CWnd, for the matching EndPaint.
CPaintDC::CPaintDC(CWnd* forWindow) : window(AfxSafeHwnd(forWindow)) {
    borrowed = true;
    m_hDC = BeginPaint(window, &m_ps);
}
CPaintDC::~CPaintDC() { EndPaint(window, &m_ps); }

CWindowDC::CWindowDC(CWnd* forWindow) : window(AfxSafeHwnd(forWindow)) {
    borrowed = true;
    m_hDC = ::GetWindowDC(window);
}
CWindowDC::~CWindowDC() { ::ReleaseDC(window, m_hDC); }

// Menus

CMenu* CMenu::FromHandle(HMENU menu) { return AfxTemporaries<CMenu, HMENU, &BindMenu>::Get(menu); }
BOOL CMenu::Attach(HMENU menu) {
    if (!menu || m_hMenu) return FALSE;
    m_hMenu = menu;
    return TRUE;
}
HMENU CMenu::Detach() { return std::exchange(m_hMenu, nullptr); }
BOOL CMenu::DestroyMenu() { return m_hMenu && ::DestroyMenu(Detach()); }
int CMenu::GetMenuString(UINT item, std::wstring& text, UINT flags) const {
    // The first call only measures. The buffer has room for the terminating null, which the count
    // of the second call leaves out: a text of 5 characters needs a buffer of 6 and ends with size
    // 5.
    const int length = GetMenuStringW(m_hMenu, item, nullptr, 0, flags);
    text.assign(static_cast<size_t>(std::max(length, 0)) + 1, L'\0');
    text.resize(static_cast<size_t>(
        GetMenuStringW(m_hMenu, item, text.data(), static_cast<int>(text.size()), flags)));
    return static_cast<int>(text.size());
}
BOOL CMenu::TrackPopupMenu(UINT flags, int x, int y, CWnd* window, const RECT*) {
    return ::TrackPopupMenu(m_hMenu, flags, x, y, 0, AfxSafeHwnd(window), nullptr);
}
