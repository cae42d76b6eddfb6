/*
 * Keeps a strip of equally wide cells, one for each state of a button, and draws one of them with
 * a text beside it. The pixels come either from a resource, whose colors can be exchanged while
 * loading, or from 32-bit data; `resourceId` tells which and is 0 for data. Serialize stores
 * pixels in both cases, so a picture that was read back no longer belongs to a resource. The
 * longer Draw chooses the cell and leaves the painting to the shorter one.
 */
#include "platform/tmsctl/state-bitmap.h"

#include "platform/drawing/dc.h"
#include "platform/drawing/skia-version.h"
#include "platform/drawing/tms2d.h"
#include "platform/resources.h"

#include "include/core/SkCanvas.h"
#include "include/core/SkColorFilter.h"

#include <algorithm>
#include <cstdlib>

namespace {

constexpr DWORD archiveMark = 0x42535453;  // "STSB"; the data written by Serialize begins with it
constexpr DWORD archiveVersion = 1;
// At 4 bytes a pixel, a picture of 16384 by 16384 takes 2^30 bytes, which still fits in a signed
// 32-bit number.
constexpr int largestSide = 1 << 14;
const wchar_t* const bitmapType = MAKEINTRESOURCEW(2);

BITMAPINFO InfoOf(int width, int height) { return {.bmiHeader = {.biWidth = width, .biHeight = height}}; }

}  // namespace

const CRuntimeClass WStateBitmap::classWStateBitmap = {"WStateBitmap", sizeof(WStateBitmap), 1,
                                                       []() -> CObject* { return new WStateBitmap; },
                                                       &CBitmap::classCBitmap};

const CRuntimeClass* WStateBitmap::GetRuntimeClass() const { return &classWStateBitmap; }

BOOL WStateBitmap::Initialize(UINT id, const COLORMAP* map, int count, HINSTANCE from) {
    resourceId = id;
    instance = from;
    colors.assign(map, map + (map ? std::max(count, 0) : 0));
    return Reload();
}

BOOL WStateBitmap::LoadBitmapW(UINT id) { return Initialize(id, nullptr, 0, nullptr); }

// Deletes the old bitmap first, so a failed load leaves the object without a picture, though it
// still knows its resource.
BOOL WStateBitmap::Reload() {
    DeleteObject();
    const wchar_t* name = MAKEINTRESOURCEW(static_cast<int>(resourceId));
    const HINSTANCE module = instance ? instance : AfxFindResourceHandle(name, bitmapType);
    const HBITMAP loaded = ::LoadBitmapW(module, name);
    if (!loaded || !Attach(loaded)) return FALSE;
    SkBitmap& pixels = *TmsDrawing::GetBitmap(loaded);
    for (int y = 0; y < pixels.height() && !colors.empty(); ++y) {
        for (int x = 0; x < pixels.width(); ++x) {
            // getColor undoes the multiplication by alpha, so a translucent pixel is compared by
            // its plain color. The new color is multiplied by the old alpha before it is stored,
            // which keeps soft edges.
            const SkColor color = pixels.getColor(x, y);
            const COLORREF value = RGB(SkColorGetR(color), SkColorGetG(color), SkColorGetB(color));
            // The first entry that fits wins, and each pixel is looked up once. So a map with both
            // A to B and B to A swaps the two colors.
            const auto found = std::find_if(colors.begin(), colors.end(),
                                            [&](const COLORMAP& c) { return c.from == value; });
            if (found == colors.end()) continue;
            *pixels.getAddr32(x, y) = SkPreMultiplyARGB(SkColorGetA(color), GetRValue(found->to),
                                                        GetGValue(found->to), GetBValue(found->to));
        }
    }
    return TRUE;
}

// The checks come before the old bitmap is deleted, so data refused by them leaves the present
// picture in place. `bits` must hold width * height * 4 bytes. A negative height, which means top
// row first, is accepted.
BOOL WStateBitmap::Initialize(const BITMAPINFO* info, const void* bits) {
    if (!info || !bits || info->bmiHeader.biBitCount != 32) return FALSE;
    const int width = info->bmiHeader.biWidth, height = std::abs(info->bmiHeader.biHeight);
    if (width <= 0 || height <= 0 || width > largestSide || height > largestSide) return FALSE;
    DeleteObject();
    resourceId = 0;
    void* pixels = nullptr;
    if (!Attach(CreateDIBSection(nullptr, info, DIB_RGB_COLORS, &pixels, nullptr, 0)) || !pixels)
        return FALSE;
    std::memcpy(pixels, bits, static_cast<size_t>(width) * static_cast<size_t>(height) * 4);
    return TRUE;
}

// A picture from a resource is loaded again with the same color map, so the copy can also be
// reloaded later. Other pictures are copied by their pixels.
BOOL WStateBitmap::CopyFrom(const WStateBitmap& other) {
    stateCount = other.stateCount;
    normalState = other.normalState;
    disabledState = other.disabledState;
    pressedState = other.pressedState;
    if (other.IsFromResource())
        return Initialize(other.resourceId, other.colors.data(), static_cast<int>(other.colors.size()),
                          other.instance);
    if (!other.GetSafeHandle()) return TRUE;
    const CSize size = other.GetSize();
    BITMAPINFO info = InfoOf(size.cx, size.cy);
    std::vector<DWORD> bits(static_cast<size_t>(size.cx) * static_cast<size_t>(size.cy));
    GetDIBits(nullptr, other, 0, static_cast<UINT>(size.cy), bits.data(), &info, DIB_RGB_COLORS);
    return Initialize(&info, bits.data());
}

// Both directions must keep the same order: mark, version, four state numbers, width, height,
// pixels. An object without a bitmap is written with the size 0 by 0 and no pixels.
void WStateBitmap::Serialize(CArchive& archive) {
    if (archive.IsStoring()) {
        const CSize size = GetSafeHandle() ? GetSize() : CSize();
        BITMAPINFO info = InfoOf(size.cx, size.cy);
        std::vector<DWORD> bits(static_cast<size_t>(size.cx) * static_cast<size_t>(size.cy));
        if (!bits.empty())
            GetDIBits(nullptr, *this, 0, static_cast<UINT>(size.cy), bits.data(), &info, DIB_RGB_COLORS);
        archive << archiveMark << archiveVersion << stateCount << normalState << disabledState << pressedState
                << size.cx << size.cy;
        archive.Write(bits.data(), static_cast<UINT>(bits.size() * sizeof(DWORD)));
        return;
    }
    DWORD mark = 0, version = 0;
    archive >> mark >> version;
    if (mark != archiveMark || version != archiveVersion)
        AfxThrowArchiveException(CArchiveException::badClass);
    CSize size;
    archive >> stateCount >> normalState >> disabledState >> pressedState >> size.cx >> size.cy;
    if (size.cx < 0 || size.cy < 0 || size.cx > largestSide || size.cy > largestSide)
        AfxThrowArchiveException(CArchiveException::badClass);
    DeleteObject();
    resourceId = 0;
    if (!size.cx || !size.cy) return;
    // Reads row by row, so that a damaged size does not allocate much memory.
    std::vector<DWORD> bits;
    const auto row = static_cast<size_t>(size.cx);
    for (int y = 0; y < size.cy; ++y) {
        // The address for reading is computed after each resize, which may move the data. With 48
        // pixels in a row, each pass adds 48 numbers and reads 192 bytes into them.
        bits.resize(bits.size() + row);
        const UINT bytes = static_cast<UINT>(row * sizeof(DWORD));
        if (archive.Read(bits.data() + bits.size() - row, bytes) != bytes)
            AfxThrowArchiveException(CArchiveException::endOfFile);
    }
    const BITMAPINFO info = InfoOf(size.cx, size.cy);
    Initialize(&info, bits.data());
}

// A strip of 80 by 16 pixels with 5 states has cells of 16 by 16. A count below 1 is treated as 1,
// which avoids a division by zero.
CSize WStateBitmap::GetStateSize() const {
    const CSize size = GetSafeHandle() ? GetSize() : CSize();
    return {size.cx / std::max(stateCount, 1), size.cy};
}

void WStateBitmap::Draw(CDC& dc, const CRect& rect, const wchar_t* text, int state, int spacing,
                        bool disabled, bool pressed, bool hot, int* textWidth) {
    const CSize cell = GetStateSize();
    const CSize extent = text && *text ? dc.GetTextExtent(text) : CSize();
    const int width = cell.cx + (extent.cx ? spacing + extent.cx : 0);
    // Without a cell for the pressed state, a press moves the picture and the text by a pixel.
    const int offset = pressed && pressedState < 0 ? 1 : 0;
    // In a rectangle 100 wide, a cell of 16, a spacing of 4 and a text of 40 make a width of 60.
    // The picture then starts 20 from the left, the text 40.
    const CPoint at(rect.left + (rect.Width() - width) / 2 + offset,
                    rect.top + (rect.Height() - cell.cy) / 2 + offset);
    // A cell for the disabled state goes before one for the pressed state, and both ignore
    // `state`. Otherwise `state` counts from `normalState`: 1 + 2 gives cell 3, which begins at x
    // = 48 if cells are 16 wide.
    const int shown = disabled && disabledState >= 0 ? disabledState
                      : pressed && pressedState >= 0 ? pressedState
                                                     : normalState + state;
    Draw(dc, CRect(at, cell), CRect(CPoint(shown * cell.cx, 0), cell), disabled && disabledState < 0, pressed,
         hot);
    if (textWidth) *textWidth = extent.cx;
    if (!extent.cx) return;
    CRect textRect(at.x + cell.cx + spacing, rect.top + offset, rect.right, rect.bottom + offset);
    dc.DrawText(text, -1, &textRect, DT_SINGLELINE | DT_VCENTER);
}

void WStateBitmap::Draw(CDC& dc, const CRect& target, const CRect& source, bool disabled, bool, bool hot) {
    SkCanvas* canvas = TmsDrawing::GetCanvas(dc);
    const SkBitmap* pixels = TmsDrawing::GetBitmap(*this);
    if (!canvas || !pixels) return;
    SkPaint paint;
    if (disabled) {
        // Each row computes one channel. The weights add up to 1, so white stays white, and a pure
        // red of 255 becomes a gray of about 54. Alpha drops to 40 percent.
        constexpr float gray[20] = {0.21f, 0.72f, 0.07f, 0, 0, 0.21f, 0.72f, 0.07f, 0,    0,
                                    0.21f, 0.72f, 0.07f, 0, 0, 0,     0,     0,     0.4f, 0};
        paint.setColorFilter(SkColorFilters::Matrix(gray));
    } else if (hot) {
        constexpr float lighter[20] = {1, 0, 0, 0, 0.06f, 0, 1, 0, 0, 0.06f,
                                       0, 0, 1, 0, 0.06f, 0, 0, 0, 1, 0};
        paint.setColorFilter(SkColorFilters::Matrix(lighter));
    }
    // The strict constraint keeps the linear filter from mixing in pixels of the neighboring cell
    // when the picture is stretched.
    canvas->drawImageRect(SkImages::RasterFromBitmap(*pixels), SkiaUtility::CRectToSkRect(source),
                          SkiaUtility::CRectToSkRect(target), SkSamplingOptions(SkFilterMode::kLinear),
                          &paint, SkCanvas::kStrict_SrcRectConstraint);
}

void WStateBitmap::OnSysColorChange() {
    if (IsFromResource()) Reload();
}

void WStateBitmap::DrawStackedBitmap(CDC& dc, const CRect& rect, int state) {
    const CSize cell = GetStateSize();
    // The count starts at cell 0, not at `normalState`. Cells beyond the last are left out, and a
    // negative `state` draws nothing.
    for (int i = 0; i <= state && i < stateCount; ++i)
        Draw(dc, CRect(rect.TopLeft(), cell), CRect(CPoint(i * cell.cx, 0), cell), false, false, false);
}
