/*
 * Turns handles into objects and implements the functions that create, query and delete pens,
 * brushes, fonts, bitmaps, regions and icons. AddObject stores an object in one table for the
 * whole process and returns its handle, FindObject resolves the handle, and RemoveObject destroys
 * the object. The public functions look handles up again on each call and then work on the Skia
 * data inside the object. Acquire and Release count uses, so that DeleteObject can leave an object
 * in use to the last Release.
 */
#include "platform/drawing/objects.h"
#include "include/core/SkColorPriv.h"
#include "include/core/SkPath.h"

namespace TmsDrawing {

namespace {

// A handle holds the slot index in its low 20 bits and a generation above them. This limits the
// table to 1,048,576 slots, in 1024 chunks of 1024.
constexpr int kSlotBits = 20;
constexpr size_t kChunk = 1024;

struct Slot {
    Object* object = nullptr;
    uint64_t handle = 0;
};
// Chunks are neither moved nor freed, so a Slot pointer stays valid while the table grows. Changes
// are made under `lock`; FindObject does not take it.
struct Table {
    std::mutex lock;
    std::atomic<Slot*> chunks[(1 << kSlotBits) / kChunk] = {};
    std::vector<size_t> free;
    size_t used = 1;  // includes slot 0, which stays empty
    uint64_t generation = 0;

    Slot* At(size_t index) {
        // Pairs with the release store in AddObject: a thread that sees the chunk also sees its
        // initialized slots. Null means that no slot of this chunk was ever used.
        Slot* chunk = chunks[index / kChunk].load(std::memory_order_acquire);
        return chunk ? &chunk[index % kChunk] : nullptr;
    }
};
Table& GetTable() {
    static Table* const table = new Table;  // outlives every static object that owns a handle
    return *table;
}
size_t IndexOf(const void* handle) { return reinterpret_cast<uintptr_t>(handle) & ((1u << kSlotBits) - 1); }

}  // namespace

// Takes ownership. If no slot is left, the object is destroyed and the result is null.
void* AddObject(std::unique_ptr<Object> object) {
    Table& table = GetTable();
    std::lock_guard lock(table.lock);
    size_t index;
    if (!table.free.empty()) {
        index = table.free.back();
        table.free.pop_back();
    } else {
        index = table.used++;
        if (index >> kSlotBits) return nullptr;
        auto& chunk = table.chunks[index / kChunk];
        if (!chunk) chunk.store(new Slot[kChunk], std::memory_order_release);
    }
    Slot& slot = *table.At(index);
    // Each added object gets a new generation, so old handles to a reused slot no longer match.
    // The very first object has slot 1 and generation 1, which makes the handle 0x100001.
    slot.handle = (++table.generation << kSlotBits) | index;
    slot.object = object.release();
    return reinterpret_cast<void*>(slot.handle);
}

// Compares the whole handle and not just the index, so the handle of a removed object gives null
// even when its slot is in use again.
Object* FindObject(const void* handle) {
    if (!handle) return nullptr;
    const Slot* slot = GetTable().At(IndexOf(handle));
    return slot && slot->handle == reinterpret_cast<uintptr_t>(handle) ? slot->object : nullptr;
}

void RemoveObject(const void* handle) {
    Table& table = GetTable();
    std::unique_ptr<Object> removed;  // deleted without the lock: its destructor may remove other objects
    {
        std::lock_guard lock(table.lock);
        Slot* slot = table.At(IndexOf(handle));
        if (!slot || slot->handle != reinterpret_cast<uintptr_t>(handle)) return;
        removed.reset(std::exchange(slot->object, nullptr));
        slot->handle = 0;
        table.free.push_back(IndexOf(handle));
    }
}

// Each Acquire needs one Release. Until then, DeleteObject only marks the object.
void Acquire(const void* handle) {
    if (Object* object = FindObject(handle)) ++object->uses;
}

void Release(const void* handle) {
    Object* object = FindObject(handle);
    // The last use removes only an object that DeleteObject has marked. Others stay in the table
    // for later use.
    if (!object || --object->uses > 0 || !object->isDeletedOnRelease) return;
    RemoveObject(handle);
}

// A top-down bitmap is returned without a copy and shares memory with the object, so writing to
// the result would change the object. A bottom-up one is copied in reverse: with 3 rows, row 0
// comes from row 2.
SkBitmap BitmapObject::GetTopDown() const {
    if (!bottomUp) return pixels;
    SkBitmap turned;
    turned.allocPixels(pixels.info());
    for (int y = 0; y < pixels.height(); ++y)
        memcpy(turned.getAddr(0, y), pixels.getAddr(0, pixels.height() - 1 - y), pixels.info().minRowBytes());
    return turned;
}

SkRegion* GetRegion(HRGN region) {
    auto* object = Find<RegionObject>(region);
    return object ? &object->region : nullptr;
}

HRGN MakeRegion(const SkRegion& region) {
    auto object = std::make_unique<RegionObject>();
    object->region = region;
    return static_cast<HRGN>(AddObject(std::move(object)));
}

SkBitmap* GetBitmap(HBITMAP bitmap) {
    auto* object = Find<BitmapObject>(bitmap);
    return object ? &object->pixels : nullptr;
}

// The object shares the pixel memory of `bitmap`. CreateDIBSection depends on this, while
// GetIconInfo passes a copy to stay independent of the icon.
HBITMAP MakeBitmap(const SkBitmap& bitmap) {
    auto object = std::make_unique<BitmapObject>();
    object->pixels = bitmap;
    return static_cast<HBITMAP>(AddObject(std::move(object)));
}

SkBitmap* GetIconBitmap(HICON icon) {
    auto* object = Find<IconObject>(icon);
    return object ? &object->pixels : nullptr;
}

HICON MakeIcon(const SkBitmap& bitmap, SkIPoint hotSpot) {
    auto object = std::make_unique<IconObject>();
    object->pixels = bitmap;
    object->hotSpot = hotSpot;
    return static_cast<HICON>(AddObject(std::move(object)));
}

namespace {

std::function<COLORREF(int)>& SysColors() {
    static auto* const colors = new std::function<COLORREF(int)>;
    return *colors;
}

// Filled with opaque black. The result is null if a side is not positive or memory runs out, so
// callers check it before they make an object.
SkBitmap AllocateBitmap(int width, int height) {
    SkBitmap pixels;
    if (width > 0 && height > 0 && pixels.tryAllocN32Pixels(width, height)) pixels.eraseColor(SK_ColorBLACK);
    return pixels;
}

// Moves the object to the heap and marks it, so that DeleteObject reports success but leaves it
// alone.
template <class T>
void* MakeStock(T object) {
    auto stock = std::make_unique<T>(std::move(object));
    stock->stock = true;
    return AddObject(std::move(stock));
}
void* MakeStockBrush(UINT style, COLORREF color) {
    BrushObject brush;
    brush.style = style;
    brush.color = color;
    return MakeStock(std::move(brush));
}
void* MakeStockPen(int style, COLORREF color) {
    PenObject pen;
    pen.style = style;
    pen.color = color;
    return MakeStock(std::move(pen));
}
void* MakeStockFont() {
    FontObject font;
    font.record.lfHeight = -12;
    wcscpy(font.record.lfFaceName, L"MS Shell Dlg");
    font.face = MakeFace(font.record);
    return MakeStock(std::move(font));
}

}  // namespace

void* MakeStockBitmap() {
    BitmapObject bitmap;
    bitmap.pixels = AllocateBitmap(1, 1);
    return MakeStock(std::move(bitmap));
}

// An empty function brings back the built-in colors of GetSysColor.
void SetSysColors(std::function<COLORREF(int)> colors) { SysColors() = std::move(colors); }

}  // namespace TmsDrawing

using namespace TmsDrawing;

COLORREF GetSysColor(int index) {
    if (const auto& colors = SysColors()) return colors(index);
    switch (index) {
        case COLOR_WINDOW:
        case COLOR_HIGHLIGHTTEXT:
        case COLOR_INFOBK:
            return 0xFFFFFF;
        case COLOR_WINDOWTEXT:
        case COLOR_MENUTEXT:
        case COLOR_BTNTEXT:
        case COLOR_INFOTEXT:
            // Colors are 0xBBGGRR: here red is 0x1F, green 0x23 and blue 0x28.
            return 0x28231F;
        case COLOR_HIGHLIGHT:
            return 0xC0742F;
        case COLOR_HOTLIGHT:
            return 0xA85F1B;
        case COLOR_GRAYTEXT:
            return 0x7E756E;
        case COLOR_BTNSHADOW:
        case COLOR_WINDOWFRAME:
            return 0x857C75;
        default:
            return 0xF0EDEB;
    }
}

HPEN CreatePen(int style, int width, COLORREF color) {
    auto pen = std::make_unique<PenObject>();
    pen->style = style;
    pen->width = std::max(width, 1);
    pen->color = color;
    return static_cast<HPEN>(AddObject(std::move(pen)));
}

HBRUSH CreateSolidBrush(COLORREF color) {
    auto brush = std::make_unique<BrushObject>();
    brush->color = color;
    return static_cast<HBRUSH>(AddObject(std::move(brush)));
}

HBRUSH CreatePatternBrush(HBITMAP pattern) {
    const auto* bitmap = Find<BitmapObject>(pattern);
    if (!bitmap) return nullptr;
    auto brush = std::make_unique<BrushObject>();
    brush->style = BS_PATTERN;
    brush->monochrome = bitmap->monochrome;
    // The brush gets its own top-down copy, so the pattern bitmap can be changed or deleted
    // afterwards.
    brush->pattern.allocPixels(bitmap->pixels.info());
    const SkBitmap pixels = bitmap->GetTopDown();
    pixels.readPixels(brush->pattern.pixmap());
    return static_cast<HBRUSH>(AddObject(std::move(brush)));
}

HBRUSH GetSysColorBrush(int index) {
    static auto* const brushes = new std::map<COLORREF, HBRUSH>;  // one for each color that was requested
    // The key is the color, not the index: indexes of the same color share a brush. When the
    // scheme changes, a new color gets a new brush, and handles given out earlier keep their
    // color.
    HBRUSH& brush = (*brushes)[GetSysColor(index)];
    if (!brush) brush = static_cast<HBRUSH>(MakeStockBrush(BS_SOLID, GetSysColor(index)));
    return brush;
}

HFONT CreateFontIndirectW(const LOGFONTW* record) {
    if (!record) return nullptr;
    auto font = std::make_unique<FontObject>();
    font->record = *record;
    font->face = MakeFace(*record);
    // Converts tenths of a degree to whole degrees: 900 becomes 90, and so does 905.
    font->angle = record->lfEscapement / 10;
    return static_cast<HFONT>(AddObject(std::move(font)));
}

HFONT CreateFontW(int height, int width, int escapement, int orientation, int weight, DWORD italic,
                  DWORD underline, DWORD strikeOut, DWORD charSet, DWORD outPrecision, DWORD clipPrecision,
                  DWORD quality, DWORD pitchAndFamily, const wchar_t* face) {
    LOGFONTW record;
    record.lfHeight = height;
    record.lfWidth = width;
    record.lfEscapement = escapement;
    record.lfOrientation = orientation;
    record.lfWeight = weight;
    record.lfItalic = static_cast<BYTE>(italic);
    record.lfUnderline = static_cast<BYTE>(underline);
    record.lfStrikeOut = static_cast<BYTE>(strikeOut);
    record.lfCharSet = static_cast<BYTE>(charSet);
    record.lfOutPrecision = static_cast<BYTE>(outPrecision);
    record.lfClipPrecision = static_cast<BYTE>(clipPrecision);
    record.lfQuality = static_cast<BYTE>(quality);
    record.lfPitchAndFamily = static_cast<BYTE>(pitchAndFamily);
    // Copies at most 31 characters. The record starts zeroed, so the name stays terminated; a null
    // `face` leaves it empty.
    if (face) wcsncpy(record.lfFaceName, face, LF_FACESIZE - 1);
    return CreateFontIndirectW(&record);
}

HBITMAP CreateBitmap(int width, int height, UINT planes, UINT bitsPerPixel, const void* bits) {
    if (planes != 1 || (bitsPerPixel != 1 && bitsPerPixel != 32)) return nullptr;
    const SkBitmap pixels = AllocateBitmap(width, height);
    if (pixels.isNull()) return nullptr;
    if (bits && bitsPerPixel == 32) {
        for (int y = 0; y < height; ++y)
            memcpy(pixels.getAddr(0, y), static_cast<const char*>(bits) + size_t(y) * width * 4,
                   size_t(width) * 4);
    } else if (bits) {
        // Rows of 1-bit data are padded to 16 bits: a width of 17 takes (17 + 15) / 16 * 2 = 4
        // bytes.
        const int rowBytes = (width + 15) / 16 * 2;
        for (int y = 0; y < height; ++y)
            for (int x = 0; x < width; ++x) {
                // The highest bit is the leftmost pixel, so x = 9 is in the second byte of the
                // row, shifted by 6. A set bit becomes white, a clear one black, both opaque.
                const auto byte = static_cast<const BYTE*>(bits)[y * rowBytes + x / 8];
                *pixels.getAddr32(x, y) = byte >> (7 - x % 8) & 1 ? 0xFFFFFFFF : 0xFF000000;
            }
    }
    const HBITMAP bitmap = MakeBitmap(pixels);
    // Monochrome bitmaps are stored with 32 bits per pixel too. The flag records what was asked
    // for, and CreatePatternBrush passes it on.
    Find<BitmapObject>(bitmap)->monochrome = bitsPerPixel == 1;
    return bitmap;
}

HBITMAP CreateCompatibleBitmap(HDC, int width, int height) {
    const SkBitmap pixels = AllocateBitmap(width, height);
    return pixels.isNull() ? nullptr : MakeBitmap(pixels);
}

HBITMAP CreateDIBSection(HDC, const BITMAPINFO* info, UINT, void** bits, HANDLE, DWORD) {
    if (!info || info->bmiHeader.biBitCount != 32) return nullptr;
    SkBitmap pixels = AllocateBitmap(info->bmiHeader.biWidth, std::abs(info->bmiHeader.biHeight));
    if (pixels.isNull()) return nullptr;
    pixels.eraseColor(SK_ColorTRANSPARENT);
    const HBITMAP bitmap = MakeBitmap(pixels);
    auto& object = *Find<BitmapObject>(bitmap);
    object.section = true;
    // The memory keeps the row order that the caller chose, because the caller accesses it
    // directly through `*bits`. Code that needs the top row first must use GetTopDown or check
    // this flag.
    object.bottomUp = info->bmiHeader.biHeight > 0;
    if (bits) *bits = pixels.getPixels();
    return bitmap;
}

namespace {

// Calls `copy` for up to `lines` rows from row `start` on, and returns their number. Row 0 is the lowest one
// if `info` has a positive height.
template <class CopyRow>
int ForDibRows(HBITMAP bitmap, UINT start, UINT lines, const BITMAPINFO* info, CopyRow copy) {
    const auto* object = Find<BitmapObject>(bitmap);
    if (!object || !info || info->bmiHeader.biBitCount != 32) return 0;
    const int height = object->pixels.height();
    const int width = std::min<int>(info->bmiHeader.biWidth, object->pixels.width());
    const bool bottomUp = info->bmiHeader.biHeight > 0;
    int done = 0;
    for (int line = static_cast<int>(start); line < height && done < static_cast<int>(lines);
         ++line, ++done) {
        const int picture = bottomUp ? height - 1 - line : line;
        copy(object->pixels.getAddr32(0, object->bottomUp ? height - 1 - picture : picture), done, width);
    }
    return done;
}

}  // namespace

int GetDIBits(HDC, HBITMAP bitmap, UINT start, UINT lines, void* bits, BITMAPINFO* info, UINT) {
    const auto* object = Find<BitmapObject>(bitmap);
    if (!object || !info) return 0;
    if (!bits) {  // the caller asks only for the header
        info->bmiHeader.biWidth = object->pixels.width();
        // Positive, so a caller who uses this header for a second call gets the bottom row first.
        info->bmiHeader.biHeight = object->pixels.height();
        info->bmiHeader.biPlanes = 1;
        info->bmiHeader.biBitCount = 32;
        info->bmiHeader.biSizeImage = object->pixels.width() * object->pixels.height() * 4;
        return object->pixels.height();
    }
    return ForDibRows(bitmap, start, lines, info, [&](const uint32_t* row, int line, int width) {
        // Each row takes biWidth pixels in `bits`; if the bitmap is narrower, the rest is left
        // untouched. `line` is 0 for the first row delivered, whatever `start` is.
        memcpy(static_cast<uint32_t*>(bits) + size_t(line) * info->bmiHeader.biWidth, row, size_t(width) * 4);
    });
}

HGDIOBJ GetStockObject(int index) {
    // Created once, at the first call. The order must match the constants from WHITE_BRUSH = 0 to
    // DEFAULT_GUI_FONT = 17; the null entries stand for 9 to 12 and 14 to 16.
    static void* const* const objects = new void* const [DEFAULT_GUI_FONT + 1] {
        MakeStockBrush(BS_SOLID, 0xFFFFFF), MakeStockBrush(BS_SOLID, 0xC0C0C0),
            MakeStockBrush(BS_SOLID, 0x808080), MakeStockBrush(BS_SOLID, 0x404040),
            MakeStockBrush(BS_SOLID, 0), MakeStockBrush(BS_NULL, 0), MakeStockPen(PS_SOLID, 0xFFFFFF),
            MakeStockPen(PS_SOLID, 0), MakeStockPen(PS_NULL, 0), nullptr, nullptr, nullptr, nullptr,
            MakeStockFont(), nullptr, nullptr, nullptr, MakeStockFont()
    };
    return index >= 0 && index <= DEFAULT_GUI_FONT ? objects[index] : nullptr;
}

int GetObjectW(HGDIOBJ handle, int size, void* record) {
    const auto copyRecord = [&](const auto& value) {
        // Without a buffer, the result is the size that the record needs. With a smaller `size`,
        // only the first bytes are copied.
        if (!record) return static_cast<int>(sizeof value);
        const int length = std::min<int>(size, sizeof value);
        if (length > 0) memcpy(record, &value, static_cast<size_t>(length));
        return length;
    };
    if (const auto* pen = Find<PenObject>(handle))
        return copyRecord(LOGPEN{static_cast<UINT>(pen->style), {pen->width, 0}, pen->color});
    if (const auto* brush = Find<BrushObject>(handle))
        return copyRecord(LOGBRUSH{brush->style, brush->color, 0});
    if (const auto* font = Find<FontObject>(handle)) return copyRecord(font->record);
    if (const auto* bitmap = Find<BitmapObject>(handle))
        return copyRecord(BITMAP{0, bitmap->pixels.width(), bitmap->pixels.height(),
                                 static_cast<LONG>(bitmap->pixels.rowBytes()), 1, 32,
                                 bitmap->section ? bitmap->pixels.getPixels() : nullptr});
    return 0;
}

DWORD GetObjectType(HGDIOBJ handle) {
    const Object* object = FindObject(handle);
    return object ? object->type : 0;
}

BOOL DeleteObject(HGDIOBJ handle) {
    Object* object = FindObject(handle);
    // Contexts and icons are refused here; DeleteDC and DestroyIcon are for them.
    if (!object || object->type == Object::Context || object->type == Object::Icon) return FALSE;
    if (object->stock) return TRUE;
    // The handle of an object in use stays valid until Release takes back the last use and removes
    // it.
    if (object->uses > 0)
        object->isDeletedOnRelease = true;
    else
        RemoveObject(handle);
    return TRUE;
}

// Regions

HRGN CreateRectRgn(int left, int top, int right, int bottom) {
    // Opposite corners may come in any order: (10, 10, 0, 0) gives the same region as (0, 0, 10,
    // 10).
    return MakeRegion(SkRegion(SkIRect::MakeLTRB(std::min(left, right), std::min(top, bottom),
                                                 std::max(left, right), std::max(top, bottom))));
}

HRGN CreateRectRgnIndirect(const RECT* rect) {
    return rect ? CreateRectRgn(rect->left, rect->top, rect->right, rect->bottom) : nullptr;
}

HRGN CreatePolygonRgn(const POINT* points, int count, int mode) {
    if (!points || count < 3) return nullptr;
    SkPath path = MakePolygon(points, count);
    if (mode != WINDING) path.setFillType(SkPathFillType::kEvenOdd);
    SkRegion region;
    // setPath needs a region to clip to. The bounds are rounded outward, so that no part of the
    // polygon is cut off.
    region.setPath(path, SkRegion(path.getBounds().roundOut()));
    return MakeRegion(region);
}

int Complexity(const SkRegion& region) {
    return region.isEmpty() ? NULLREGION : region.isRect() ? SIMPLEREGION : COMPLEXREGION;
}

int CombineRgn(HRGN result, HRGN a, HRGN b, int mode) {
    SkRegion* const out = GetRegion(result);
    const SkRegion* const first = GetRegion(a);
    const SkRegion* const second = GetRegion(b);
    if (!out || !first || (mode != RGN_COPY && !second)) return ERRORREGION;
    // Indexed by mode - RGN_AND, so the order must follow the constants 1 to 4: RGN_DIFF takes
    // ops[3], which is `a` without `b`. The operands are copied first, so `result` may be the same
    // region as `a` or `b`.
    constexpr SkRegion::Op ops[] = {SkRegion::kIntersect_Op, SkRegion::kUnion_Op, SkRegion::kXOR_Op,
                                    SkRegion::kDifference_Op};
    if (mode == RGN_COPY)
        *out = SkRegion(*first);
    else if (mode >= RGN_AND && mode <= RGN_DIFF)
        out->op(SkRegion(*first), SkRegion(*second), ops[mode - RGN_AND]);
    else
        return ERRORREGION;
    return Complexity(*out);
}

BOOL SetRectRgn(HRGN region, int left, int top, int right, int bottom) {
    SkRegion* const out = GetRegion(region);
    if (out) out->setRect(SkIRect::MakeLTRB(left, top, right, bottom));
    return out != nullptr;
}

int OffsetRgn(HRGN region, int dx, int dy) {
    SkRegion* const out = GetRegion(region);
    if (!out) return ERRORREGION;
    out->translate(dx, dy);
    return Complexity(*out);
}

int GetRgnBox(HRGN region, RECT* rect) {
    const SkRegion* const found = GetRegion(region);
    if (!found || !rect) return ERRORREGION;
    *rect = FromSk(found->getBounds());
    return Complexity(*found);
}

BOOL PtInRegion(HRGN region, int x, int y) {
    const SkRegion* const found = GetRegion(region);
    return found && found->contains(x, y);
}

BOOL RectInRegion(HRGN region, const RECT* rect) {
    const SkRegion* const found = GetRegion(region);
    return found && rect && found->intersects(ToSk(*rect));
}

BOOL EqualRgn(HRGN a, HRGN b) {
    const SkRegion *const first = GetRegion(a), *const second = GetRegion(b);
    // An unknown handle equals nothing, not even itself.
    return first && second && *first == *second;
}

// Icons

BOOL GetIconInfo(HICON icon, ICONINFO* info) {
    const auto* object = Find<IconObject>(icon);
    if (!object || !info) return FALSE;
    SkBitmap copy;
    copy.allocPixels(object->pixels.info());
    object->pixels.readPixels(copy.pixmap());
    info->xHotspot = static_cast<DWORD>(object->hotSpot.x());
    info->yHotspot = static_cast<DWORD>(object->hotSpot.y());
    info->hbmColor = MakeBitmap(copy);
    info->hbmMask = CreateBitmap(copy.width(), copy.height(), 1, 1, nullptr);
    SkBitmap& mask = *GetBitmap(info->hbmMask);
    // The mask is black where the icon has any alpha, even 1 of 255, and white where it is fully
    // transparent. CreateBitmap stores 1-bit bitmaps with 32 bits per pixel, so getAddr32 works
    // here.
    for (int y = 0; y < copy.height(); ++y)
        for (int x = 0; x < copy.width(); ++x)
            *mask.getAddr32(x, y) = SkGetPackedA32(*copy.getAddr32(x, y)) ? 0xFF000000 : 0xFFFFFFFF;
    return TRUE;
}

BOOL DestroyIcon(HICON icon) {
    if (!Find<IconObject>(icon)) return FALSE;
    RemoveObject(icon);
    return TRUE;
}

int MulDiv(int number, int numerator, int denominator) {
    if (denominator == 0) return -1;
    const long long product = static_cast<long long>(number) * numerator;
    // Half of the denominator is added away from zero, because the division truncates: 7 * 1 / 2
    // gives (7 + 1) / 2 = 4, and -7 * 1 / 2 gives (-7 - 1) / 2 = -4.
    const long long half = std::llabs(static_cast<long long>(denominator)) / 2;
    const long long result = (product >= 0 ? product + half : product - half) / denominator;
    // -1 can also be a regular result, so it does not prove an error by itself.
    return result > INT32_MAX || result < INT32_MIN ? -1 : static_cast<int>(result);
}
