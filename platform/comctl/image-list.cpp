/*
 * Stores lists of equally large pictures, draws them, and shows one of them beside the pointer
 * during a drag. The public functions find a list by its handle in a single registry and report
 * failure for an unknown one. Masks and mask colors are applied when a bitmap is added, so that a
 * stored picture carries its own transparency and drawing needs no mask. ImageList_BeginDrag
 * creates a hidden window for the picture, ImageList_DragEnter shows it, ImageList_DragMove moves
 * it, ImageList_DragLeave hides it and ImageList_EndDrag destroys it. The state of this one drag
 * is in `drag`.
 */
#include "platform/comctl/image-list.h"

#include "platform/comctl/native-control.h"
#include "platform/drawing/dc.h"
#include "platform/drawing/gdi.h"
#include "platform/drawing/skia-version.h"
#include "platform/resources.h"
#include "platform/windows/messages.h"

#include <algorithm>
#include <map>
#include <memory>
#include <vector>

namespace TmsControls {
namespace {

struct ImageList {
    int width, height;
    // Only decides whether Append uses a mask bitmap; the mask itself isn't kept.
    bool hasMask;
    std::vector<SkBitmap> images;
};

// Handles are never reused. Otherwise an object with the handle of a deleted list could draw or delete
// another list.
struct Registry {
    // The lists are allocated one by one, so a pointer from Find stays valid while other lists
    // come and go, until its own list is destroyed.
    std::map<uintptr_t, std::unique_ptr<ImageList>> lists;
    // Starts at 1 so that no list gets the null handle, which means failure.
    uintptr_t next = 1;
};
Registry& Lists() {
    // Created at the first call and never deleted, so the lists can still be used while static
    // objects are being constructed or destroyed.
    static Registry& registry = *new Registry;
    return registry;
}

ImageList* Find(HIMAGELIST handle) {
    const auto found = Lists().lists.find(reinterpret_cast<uintptr_t>(handle));
    return found == Lists().lists.end() ? nullptr : found->second.get();
}

// Accepts a null list, so callers can pass the result of Find unchecked.
bool Has(const ImageList* list, int index) {
    return list && index >= 0 && index < static_cast<int>(list->images.size());
}

SkBitmap MakePicture(int width, int height) {
    SkBitmap picture;
    picture.allocPixels(SkImageInfo::MakeN32Premul(width, height));
    // allocPixels leaves the pixels undefined. Cut relies on transparent ones, because it writes
    // only the pixels that are visible.
    picture.eraseColor(SK_ColorTRANSPARENT);
    return picture;
}

// Cuts the image that starts at x out of a wide bitmap. Pixels that are set in the mask become transparent;
// without a mask, those of the mask color.
SkBitmap Cut(const ImageList& list, const SkBitmap& from, int x, const SkBitmap* mask, COLORREF maskColor) {
    SkBitmap picture = MakePicture(list.width, list.height);
    // If the bitmap is lower than the list's images, the rows below it stay transparent.
    const int width = std::min(list.width, from.width() - x), height = std::min(list.height, from.height());
    for (int row = 0; row < height; ++row) {
        for (int column = 0; column < width; ++column) {
            const SkColor color = from.getColor(x + column, row);
            // Any mask color other than black hides the pixel. Pixels outside a smaller mask stay
            // visible.
            const bool isMasked =
                mask ? x + column < mask->width() && row < mask->height() &&
                           (mask->getColor(x + column, row) & 0xFFFFFF) != 0
                     : RGB(SkColorGetR(color), SkColorGetG(color), SkColorGetB(color)) == maskColor;
            // getColor returns the color without premultiplied alpha, but the picture stores it
            // premultiplied.
            if (!isMasked) *picture.getAddr32(column, row) = SkPreMultiplyColor(color);
        }
    }
    return picture;
}

// Returns the index of the first new image, or -1 if nothing was added.
int Append(HIMAGELIST handle, HBITMAP bitmap, HBITMAP mask, COLORREF maskColor) {
    ImageList* list = Find(handle);
    const SkBitmap* from = TmsDrawing::GetBitmap(bitmap);
    if (!list || !from || from->width() < list->width) return -1;
    const int first = static_cast<int>(list->images.size());
    const SkBitmap* maskPixels = list->hasMask && mask ? TmsDrawing::GetBitmap(mask) : nullptr;
    // Takes only whole images: a bitmap 70 wide in a list of width 16 gives four, at 0, 16, 32 and
    // 48, and the last 6 columns are ignored.
    for (int x = 0; x + list->width <= from->width(); x += list->width)
        list->images.push_back(Cut(*list, *from, x, maskPixels, maskColor));
    return first;
}

void DrawPicture(HDC dc, const SkBitmap& picture, int x, int y, float alpha = 1.0f) {
    SkCanvas* canvas = TmsDrawing::GetCanvas(dc);
    if (!canvas) return;
    SkPaint paint;
    // This factor is applied on top of the transparency of the picture's own pixels.
    paint.setAlphaf(alpha);
    canvas->drawImage(SkImages::RasterFromBitmap(picture), static_cast<float>(x), static_cast<float>(y),
                      SkSamplingOptions(), &paint);
}

// The image that follows the pointer during a drag: a window that gets no mouse input.
class DragImage : public NativeControl {
public:
    // Set only after the window has been created. The copy shares its pixels with the list's
    // bitmap and keeps them alive even if the list is destroyed during the drag.
    SkBitmap picture;

protected:
    // WM_NCCREATE writes through the creation parameter unchecked, so whoever creates this window
    // must pass the address of a pointer.
    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override {
        if (message == WM_NCCREATE) {
            *static_cast<DragImage**>(reinterpret_cast<CREATESTRUCT*>(lParam)->lpCreateParams) = this;
            return TRUE;
        }
        // The hit test goes on to the windows below, so the image doesn't hide the drop target
        // under the pointer.
        if (message == WM_NCHITTEST) return HTTRANSPARENT;
        return NativeControl::Handle(message, wParam, lParam);
    }
    void Paint(HDC dc) override {
        const CRect rect = ClientRect();
        // Whatever the loop below leaves in this color is cut out by the color key that
        // ImageList_BeginDrag sets.
        const HBRUSH brush = CreateSolidBrush(clearColor);
        FillRect(dc, &rect, brush);
        DeleteObject(brush);
        // A color key cuts out the shape of the image, so each pixel is either shown or not.
        for (int y = 0; y < picture.height(); ++y)
            for (int x = 0; x < picture.width(); ++x)
                if (const SkColor color = picture.getColor(x, y); SkColorGetA(color) >= 128)
                    SetPixel(dc, x, y, RGB(SkColorGetR(color), SkColorGetG(color), SkColorGetB(color)));
    }

public:
    // Paint and the color key must use the same value. Pixels of the picture that have exactly
    // this color are invisible, too.
    static constexpr COLORREF clearColor = 0xFF00FF;
};
constexpr const wchar_t* dragImageClass = L"TamsoDragImage";

const struct ImageListRegistration {
    ImageListRegistration() { NativeControl::Register<DragImage>(dragImageClass, CS_SAVEBITS); }
} imageListRegistration;

// `isEntered` follows DragEnter and DragLeave, `isShown` follows DragShowNolock. They are separate
// so that hiding the image for a moment doesn't end the stay in a window.
struct {
    HWND window = nullptr;
    CPoint hotSpot;
    HWND lock = nullptr;  // points are relative to the corner of this window; null: the screen
    bool isEntered = false, isShown = true;
} drag;

// SW_SHOWNA shows the window without activating it, so the window that runs the drag stays active.
void ShowDragImage() { ShowWindow(drag.window, drag.isEntered && drag.isShown ? SW_SHOWNA : SW_HIDE); }

}  // namespace
}  // namespace TmsControls

using namespace TmsControls;

// Of the flags only ILC_MASK matters, since pictures always have 32 bits per pixel. `initialCount`
// merely reserves memory: the new list is empty. The last parameter is ignored.
HIMAGELIST ImageList_Create(int width, int height, UINT flags, int initialCount, int) {
    if (width <= 0 || height <= 0) return nullptr;
    auto list = std::make_unique<ImageList>(ImageList{width, height, (flags & ILC_MASK) != 0});
    list->images.reserve(static_cast<size_t>(std::max(initialCount, 0)));
    const uintptr_t handle = Lists().next++;
    Lists().lists.emplace(handle, std::move(list));
    return reinterpret_cast<HIMAGELIST>(handle);
}

// A second call with the same handle finds nothing and returns FALSE.
BOOL ImageList_Destroy(HIMAGELIST list) {
    return Lists().lists.erase(reinterpret_cast<uintptr_t>(list)) != 0;
}

int ImageList_GetImageCount(HIMAGELIST handle) {
    const ImageList* list = Find(handle);
    return list ? static_cast<int>(list->images.size()) : 0;
}

BOOL ImageList_GetIconSize(HIMAGELIST handle, int* width, int* height) {
    const ImageList* list = Find(handle);
    if (!list) return FALSE;
    if (width) *width = list->width;
    if (height) *height = list->height;
    return TRUE;
}

int ImageList_Add(HIMAGELIST list, HBITMAP bitmap, HBITMAP mask) {
    // CLR_NONE lies outside the 24 bits that RGB produces, so no pixel matches it. Without a
    // usable mask, the bitmap is therefore taken over as it is.
    return Append(list, bitmap, mask, CLR_NONE);
}
int ImageList_AddMasked(HIMAGELIST list, HBITMAP bitmap, COLORREF maskColor) {
    return Append(list, bitmap, nullptr, maskColor);
}

// -1 removes all images. Otherwise the later ones move down: after image 1 is removed, the former
// image 2 has the index 1, and indexes kept elsewhere must follow.
BOOL ImageList_Remove(HIMAGELIST handle, int index) {
    ImageList* list = Find(handle);
    if (!list || (index != -1 && !Has(list, index))) return FALSE;
    if (index < 0)
        list->images.clear();
    else
        list->images.erase(list->images.begin() + index);
    return TRUE;
}

BOOL ImageList_Draw(HIMAGELIST handle, int index, HDC dc, int x, int y, UINT style) {
    const ImageList* list = Find(handle);
    if (!Has(list, index)) return FALSE;
    // If both flags are set, ILD_BLEND50 wins.
    const float alpha = style & ILD_BLEND50 ? 0.5f : style & ILD_BLEND25 ? 0.75f : 1.0f;
    DrawPicture(dc, list->images[static_cast<size_t>(index)], x, y, alpha);
    return TRUE;
}

HIMAGELIST ImageList_LoadImageW(HINSTANCE module, const wchar_t* name, int width, int grow,
                                COLORREF maskColor, UINT kind, UINT flags) {
    const auto bitmap =
        static_cast<HBITMAP>(static_cast<HGDIOBJ>(LoadImageW(module, name, kind, 0, 0, flags)));
    const SkBitmap* pixels = TmsDrawing::GetBitmap(bitmap);
    if (!pixels) return nullptr;
    // The bitmap is a strip whose height becomes the image height: 64 by 16 with a width of 16
    // gives four images. The division is evaluated before ImageList_Create can reject a width of
    // 0, hence the lower bound of 1.
    const HIMAGELIST list = ImageList_Create(width, pixels->height(), ILC_COLOR32 | ILC_MASK,
                                             pixels->width() / std::max(width, 1), grow);
    ImageList_AddMasked(list, bitmap, maskColor);
    // The list holds its own copies of the pixels, so the bitmap is no longer needed. If no list
    // was created, adding has failed harmlessly and the bitmap is still released.
    DeleteObject(bitmap);
    return list;
}

BOOL ImageList_BeginDrag(HIMAGELIST handle, int index, int hotSpotX, int hotSpotY) {
    const ImageList* list = Find(handle);
    if (!Has(list, index)) return FALSE;
    // Comes after the check, so a call with a wrong index leaves a running drag alone.
    ImageList_EndDrag();
    DragImage* image = nullptr;
    // Also resets the flags, so the new window stays hidden until ImageList_DragEnter.
    drag = {.hotSpot = {hotSpotX, hotSpotY}};
    drag.window = CreateWindowExW(
        WS_EX_LAYERED | WS_EX_TRANSPARENT | WS_EX_TOPMOST | WS_EX_TOOLWINDOW | WS_EX_NOACTIVATE,
        dragImageClass, nullptr, WS_POPUP, 0, 0, list->width, list->height, nullptr, nullptr, nullptr,
        &image);
    if (!drag.window) return FALSE;
    image->picture = list->images[static_cast<size_t>(index)];
    constexpr BYTE alpha = 180;
    SetLayeredWindowAttributes(drag.window, DragImage::clearColor, alpha, LWA_COLORKEY | LWA_ALPHA);
    return TRUE;
}

void ImageList_EndDrag() {
    DestroyWindow(drag.window);
    // With a null window, later calls of ImageList_DragEnter return FALSE.
    drag = {};
}

// `lock` only sets the origin for the points. The window is moved before it is shown, so it
// doesn't appear at its old place first.
BOOL ImageList_DragEnter(HWND lock, int x, int y) {
    if (!drag.window) return FALSE;
    drag.lock = lock;
    drag.isEntered = true;
    ImageList_DragMove(x, y);
    ShowDragImage();
    return TRUE;
}

// Keeps the window and its picture, so that ImageList_DragEnter can show them again over another
// window.
BOOL ImageList_DragLeave(HWND) {
    drag.isEntered = false;
    ShowDragImage();
    return drag.window != nullptr;
}

// Whether the drag image is the frontmost window. Layered windows in front of it don't count, for instance
// the marker that shows where the dragged object will land.
static bool IsDragImageInFront() {
    // Goes from the front to the back past hidden and layered windows, and stops at the drag image
    // or at the first ordinary visible window.
    HWND window = GetTopWindow(nullptr);
    while (window && window != drag.window &&
           (!IsWindowVisible(window) || GetWindowLongW(window, GWL_EXSTYLE) & WS_EX_LAYERED))
        window = GetWindow(window, GW_HWNDNEXT);
    return window == drag.window;
}

BOOL ImageList_DragMove(int x, int y) {
    CRect corner;
    if (drag.lock) GetWindowRect(drag.lock, &corner);
    // With the corner of `lock` at (100, 200), the point (30, 40) and the hot spot (8, 8), the
    // image goes to (122, 232). It is raised only when an ordinary window covers it; raising it at
    // each move would also put it in front of the layered windows above it.
    return SetWindowPos(drag.window, HWND_TOPMOST, corner.left + x - drag.hotSpot.x,
                        corner.top + y - drag.hotSpot.y, 0, 0,
                        SWP_NOSIZE | SWP_NOACTIVATE | (IsDragImageInFront() ? SWP_NOZORDER : 0u));
}

// Has a visible effect only between ImageList_DragEnter and ImageList_DragLeave. Before that, the
// choice is remembered until the image is entered.
BOOL ImageList_DragShowNolock(BOOL show) {
    drag.isShown = show != FALSE;
    ShowDragImage();
    return drag.window != nullptr;
}
