#include "platform/windows/caret.h"

#include "platform/drawing/gdi.h"
#include "platform/windows/desktop.h"
#include "platform/windows/display-link.h"
#include "platform/windows/input.h"
#include "platform/windows/painting-internal.h"
#include "platform/windows/reset.h"

#include <utility>

namespace TmsWindows {
namespace {

constexpr UINT blinkTime = 530;

struct Caret {
    HWND window = nullptr;
    SIZE size;
    POINT position;
    bool hidden = false;  // true between CreateCaret and ShowCaret
    bool isBlinkedOn = true;
    UINT_PTR timer = 0;
    CaretFor what = CaretFor::Text;
};
Caret caret;

bool IsOn() { return caret.window && !caret.hidden && caret.isBlinkedOn; }

SkIRect RectOnTop(const Window& w) {
    SkIRect r = SkIRect::MakeXYWH(caret.position.x, caret.position.y, caret.size.cx, caret.size.cy);
    if (!r.intersect(ClientArea(w))) return SkIRect::MakeEmpty();
    const POINT origin = ClientInTop(w);
    return r.makeOffset(origin.x, origin.y);
}

// Marks the caret's place as dirty. Returns the top-level window for ShowPixels; null: there is no caret on
// the screen.
Window* MarkPlace() {
    Window* w = Find(caret.window);
    if (!w || !IsPaintable(*w)) return nullptr;
    Window& top = TopLevel(*w);
    if (!top.surface) return nullptr;
    top.surface->dirty.op(RectOnTop(*w), SkRegion::kUnion_Op);
    return &top;
}

void Blink(HWND, UINT, UINT_PTR, DWORD) {
    caret.isBlinkedOn = !caret.isBlinkedOn;
    if (Window* const top = MarkPlace()) ShowPixels(*top);
}

void RestartBlinking() {  // the caret is visible right after every change
    caret.isBlinkedOn = true;
    KillTimer(nullptr, std::exchange(caret.timer, 0));
    if (caret.window && !caret.hidden) caret.timer = SetTimer(nullptr, 0, blinkTime, Blink);
}

// Changes the caret, then redraws its old and its new place. The old place must not be redrawn before the
// change, because the caret would still appear there.
template <typename Change>
void Alter(Change&& change) {
    Window* const before = MarkPlace();
    change();
    RestartBlinking();
    Window* const after = MarkPlace();
    if (Window* const top = after ? after : before) ShowPixels(*top);
    UpdateTextInputArea();
}

}  // namespace

void UpdateTextInputArea() {
    const Window* w = Find(caret.window);
    const bool isWanted = w && caret.what == CaretFor::Text && IsInputMethodOn(caret.window);
    if (!isWanted) return IDisplay::Get().SetTextInputArea(0, nullptr);
    const Window& top = TopLevel(const_cast<Window&>(*w));
    CRect onDesktop, rect = FromSk(RectOnTop(*w));
    GetWindowRect(top.handle, &onDesktop);
    rect.OffsetRect(onDesktop.TopLeft());
    IDisplay::Get().SetTextInputArea(SurfaceId(top), &rect);
}

CaretOverlay::CaretOverlay(const Window& topLevel, SkBitmap& pixels) : pixels(pixels) {
    const Window* w = IsOn() ? Find(caret.window) : nullptr;
    if (w && &TopLevel(const_cast<Window&>(*w)) == &topLevel) rect = RectOnTop(*w);
    if (!rect.intersect(pixels.bounds())) rect.setEmpty();
    Invert();
}

void CaretOverlay::Invert() {
    for (int y = rect.top(); y < rect.bottom(); ++y)
        for (int x = rect.left(); x < rect.right(); ++x) *pixels.getAddr32(x, y) ^= 0x00FFFFFF;
}

void DestroyCaretOf(HWND window) {
    if (caret.window == window) DestroyCaret();
}

void ResetCaret() { caret = {}; }

}  // namespace TmsWindows

using namespace TmsWindows;

BOOL CreateCaret(HWND window, HBITMAP bitmap, int width, int height) {
    BITMAP picture;
    if (bitmap && GetObjectW(bitmap, sizeof(picture), &picture)) {  // only the size of the bitmap is used
        width = picture.bmWidth;
        height = picture.bmHeight;
    }
    return TmsWindows::CreateCaret(window, width, height, CaretFor::Text);
}

BOOL TmsWindows::CreateCaret(HWND window, int width, int height, CaretFor what) {
    if (!IsWindow(window)) return FALSE;
    // If the window already has the caret, DestroyCaret is not called, because it would end a composition.
    if (caret.window != window) DestroyCaret();
    Alter([&] {
        caret = {.window = window,
                 .size = {width ? width : 1, height ? height : 1},
                 .hidden = true,
                 .timer = caret.timer,
                 .what = what};
    });
    return TRUE;
}

BOOL DestroyCaret() {
    FinishComposition();  // without a caret the display no longer reports the composition
    if (!caret.window) return FALSE;
    Alter([] { caret.window = nullptr; });
    return TRUE;
}

BOOL ShowCaret(HWND window) {
    if (!caret.window || (window && window != caret.window) || !caret.hidden) return FALSE;
    Alter([] { caret.hidden = false; });
    return TRUE;
}

BOOL SetCaretPos(int x, int y) {
    if (!caret.window) return FALSE;
    Alter([&] { caret.position = {x, y}; });
    return TRUE;
}

BOOL GetCaretPos(POINT* point) {
    if (!point) return FALSE;
    *point = caret.position;
    return caret.window != nullptr;
}

UINT GetCaretBlinkTime() { return blinkTime; }
