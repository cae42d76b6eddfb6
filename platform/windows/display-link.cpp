/*
 * Mirrors top-level windows onto surfaces of the display. UpdateOnDisplay compares a window with
 * the SentState last recorded for it and sends the differences. It creates the surface when the
 * window first becomes visible, but leaves showing it to PresentPixels, which passes the dirty
 * pixels on and shows a surface that was waiting for them. Both finish by bringing the stacking
 * order up to date, and RemoveFromDisplay drops everything recorded about a window. The records
 * live in the one object returned by Links.
 */
#include "platform/windows/display-link.h"

#include "platform/drawing/dc.h"
#include "platform/windows/caret.h"
#include "platform/windows/desktop.h"
#include "platform/windows/messages.h"
#include "platform/windows/painting-internal.h"
#include "platform/windows/queue-internal.h"
#include "platform/windows/screen.h"

#include <unordered_map>

namespace TmsWindows {
namespace {

// What the display already knows about a window, so that only changes are sent.
struct SentState {
    // 0 means that there is no surface yet. UpdateOnDisplay relies on this to recognize an entry
    // that it has just added.
    uint64_t surface = 0;
    HWND owner = nullptr;
    CRect rect;
    std::wstring title;
    HICON icon = nullptr;
    DWORD layered = 0;
    COLORREF key = 0;
    BYTE alpha = 255;
    bool hasShape = false, shown = false, minimized = false, maximized = false;
    bool waitsForPixels = false;  // shown with its first pixels, otherwise it would appear empty for a moment
};

// `windows` and `surfaces` are inverse maps and must be changed together. `order` is the list last
// sent to the display, topmost first, and holds only shown surfaces.
struct Surfaces {
    std::unordered_map<HWND, SentState> windows;
    std::unordered_map<uint64_t, HWND> surfaces;
    std::vector<uint64_t> order;
};
// The object is never destroyed, so it can still be used while other static objects are being
// destroyed at exit.
Surfaces& Links() {
    static Surfaces& link = *new Surfaces;
    return link;
}

// Returns 0 both for a window without an owner and for an owner that has no surface.
uint64_t SurfaceOfOwner(const Window& w) {
    const auto owner = Links().windows.find(w.owner ? w.owner->handle : nullptr);
    return owner == Links().windows.end() ? 0 : owner->second.surface;
}

// Replaces the whole record, so fields not named here return to their defaults. SendAppearance
// then sends whatever differs from those, such as an alpha below 255.
void CreateSurfaceOf(const Window& w, SentState& sent) {
    const CRect rect(ScreenRect(w));
    sent = {.surface = IDisplay::Get().CreateSurface(
                {.owner = SurfaceOfOwner(w),
                 .rect = rect,
                 .popup = w.Has(WS_POPUP) && !w.Has(WS_CAPTION),
                 .tool = IsToolWindow(w),
                 .canSize = w.Has(WS_THICKFRAME),
                 .topMost = w.HasEx(WS_EX_TOPMOST),
                 .noActivate = w.HasEx(WS_EX_NOACTIVATE),
                 .inputTransparent = w.HasEx(WS_EX_TRANSPARENT | WS_EX_LAYERED),
                 .takesNoInput = w.Has(WS_DISABLED) && w.HasEx(WS_EX_NOACTIVATE),
                 .title = w.text}),
            .owner = w.owner ? w.owner->handle : nullptr,
            .rect = rect,
            .title = w.text};
    Links().surfaces[sent.surface] = w.handle;
}

void SendAppearance(const Window& w, SentState& sent) {
    IDisplay& display = IDisplay::Get();
    if (!w.extras) return;
    const WindowExtras& e = *w.extras;
    if (e.layered != sent.layered || e.key != sent.key || e.alpha != sent.alpha) {
        const COLORREF c = e.key;
        // COLORREF keeps red in the lowest byte, while the display gets red in the highest of
        // three: RGB(255, 128, 0) is 0x0080FF here and is sent as 0xFF8000.
        const uint32_t key = uint32_t{GetRValue(c)} << 16 | uint32_t{GetGValue(c)} << 8 | GetBValue(c);
        display.SetSurfaceOpacity(sent.surface, e.layered & LWA_ALPHA ? e.alpha : 255,
                                  e.layered & LWA_COLORKEY ? std::optional(key) : std::nullopt);
        sent.layered = e.layered;
        sent.key = e.key;
        sent.alpha = e.alpha;
    }
    // A shape is sent again on every call, as no copy is kept for comparison. `hasShape` makes
    // sure that its removal is sent once, as a null shape.
    if (e.shape || sent.hasShape) {
        display.SetSurfaceShape(sent.surface, e.shape.get());
        sent.hasShape = e.shape != nullptr;
    }
    const HICON icon = e.icons[ICON_BIG] ? e.icons[ICON_BIG] : e.icons[ICON_SMALL];
    const SkBitmap* picture = icon != sent.icon ? TmsDrawing::GetIconBitmap(icon) : nullptr;
    if (picture) display.SetSurfaceIcon(sent.surface, *picture);
    // Recorded even if there was no bitmap, so the lookup is not repeated until the icon changes.
    sent.icon = icon;
}

void SendOrder() {
    std::vector<uint64_t> order;
    for (const Window* w = Desktop().top; w; w = w->below) {
        const auto sent = Links().windows.find(w->handle);
        // Surfaces still waiting for their pixels are left out. PresentPixels calls this function
        // again once it has shown one.
        if (sent != Links().windows.end() && sent->second.shown) order.push_back(sent->second.surface);
    }
    if (order == Links().order) return;
    IDisplay::Get().SetSurfaceOrder(order);
    Links().order = std::move(order);
}

}  // namespace

HWND WindowOfSurface(uint64_t surface) {
    const auto found = Links().surfaces.find(surface);
    return found == Links().surfaces.end() ? nullptr : found->second;
}

uint64_t SurfaceId(const Window& w) {
    const auto sent = Links().windows.find(w.handle);
    return sent == Links().windows.end() ? 0 : sent->second.surface;
}

// Floating panels are recognized even without WS_EX_TOOLWINDOW: they have an owner and cannot be maximized.
// Dialogs are excluded by their WS_POPUP.
bool IsToolWindow(const Window& w) {
    return w.HasEx(WS_EX_TOOLWINDOW) || (w.owner && !w.Has(WS_POPUP) && !w.Has(WS_MAXIMIZEBOX));
}

void UpdateOnDisplay(Window& w) {
    const bool show = w.Has(WS_VISIBLE);
    // A window that has never been visible gets no surface. The test must come before operator[]
    // below, which would add an entry.
    if (!show && !Links().windows.contains(w.handle)) return;
    IDisplay& display = IDisplay::Get();
    SentState& sent = Links().windows[w.handle];
    if (!sent.surface) {
        CreateSurfaceOf(w, sent);
        UpdateTextInputArea();  // the caret may have been created before the surface
    }

    // A minimized window keeps the state to which it will be restored.
    const bool maximized = w.Has(WS_MINIMIZE) ? sent.maximized : w.Has(WS_MAXIMIZE);
    if (maximized != std::exchange(sent.maximized, maximized))
        display.SetSurfaceMaximized(sent.surface, maximized);
    const CRect rect(ScreenRect(w));
    if (rect != sent.rect) {
        // Reports the area being left, so it must run before `sent.rect` is overwritten below. The
        // new area is reported at the end.
        ScreenChanged(sent.rect);
        // After a change of size, the display starts with empty pixels.
        if (w.surface && rect.Size() != sent.rect.Size())
            w.surface->dirty.setRect(SkIRect::MakeWH(rect.Width(), rect.Height()));
        display.SetSurfaceRect(sent.surface, sent.rect = rect);
    }
    if (w.text != sent.title) display.SetSurfaceTitle(sent.surface, sent.title = w.text);
    const HWND owner = w.owner ? w.owner->handle : nullptr;
    if (owner != sent.owner) {
        display.SetSurfaceOwner(sent.surface, SurfaceOfOwner(w));
        sent.owner = owner;
    }
    SendAppearance(w, sent);
    const bool minimized = w.Has(WS_MINIMIZE), restored = sent.minimized && !minimized;
    if (!show && sent.shown) display.ShowSurface(sent.surface, sent.shown = false);
    // Showing is only noted here. PresentPixels does it after the first pixels have been passed
    // on.
    sent.waitsForPixels = show && !sent.shown;
    // The first presentation must cover the whole window, whatever was dirty before.
    if (sent.waitsForPixels) SurfaceOf(w).dirty.setRect(SkIRect::MakeWH(w.Width(), w.Height()));
    if (restored) display.ShowSurface(sent.surface, true);
    // If the display cannot minimize, the window is restored again. The command is posted, so it
    // is handled only after the new state has been recorded here.
    if (minimized && !sent.minimized && !display.MinimizeSurface(sent.surface))
        PostMessageW(w.handle, WM_SYSCOMMAND, SC_RESTORE);
    sent.minimized = minimized;
    SendOrder();
    ScreenChanged(rect);
}

void ActivateOnDisplay(const Window& w) {
    if (const uint64_t surface = SurfaceId(w)) IDisplay::Get().ActivateSurface(surface);
}

void RemoveFromDisplay(HWND window) {
    const auto sent = Links().windows.find(window);
    if (sent == Links().windows.end()) return;
    ScreenChanged(sent->second.rect);
    IDisplay::Get().DestroySurface(sent->second.surface);
    // Keeps the remembered order equal to what the display still has, so that SendOrder compares
    // correctly. The entry in `windows` goes last because `sent` points into it.
    std::erase(Links().order, sent->second.surface);
    Links().surfaces.erase(sent->second.surface);
    Links().windows.erase(sent);
}

void PresentPixels(Window& w) {
    const uint64_t surface = SurfaceId(w);
    SkPixmap pixels;
    if (!surface || !w.surface->pixels->peekPixels(&pixels)) return;
    // The bitmap wraps the window's own pixels without copying them, so anything drawn into it
    // also changes the window's surface.
    SkBitmap bitmap;
    bitmap.installPixels(SkImageInfo::MakeN32Premul(w.Width(), w.Height()), pixels.writable_addr(),
                         pixels.rowBytes());
    const CRect rect = ScreenRect(w), changed = FromSk(w.surface->dirty.getBounds());
    // The dirty region is relative to the window: a change at (10, 20) in a window at (100, 50) is
    // reported at (110, 70).
    ScreenChanged(changed + rect.TopLeft());
    const CaretOverlay caret(w, bitmap);
    IDisplay::Get().PresentSurface(surface, bitmap, w.surface->dirty);
    SentState& sent = Links().windows[w.handle];
    // Only the first presentation after the window became visible continues from here.
    if (!std::exchange(sent.waitsForPixels, false)) return;
    IDisplay::Get().ShowSurface(surface, sent.shown = true);
    // The surface must be marked as shown first, or SendOrder would skip it. An active window is
    // activated once more because it may have become active before its surface was visible.
    SendOrder();
    if (GetActiveWindow() == w.handle) IDisplay::Get().ActivateSurface(surface);
}

void PresentAll() {
    // The windows are collected first, so that nothing done while presenting can disturb the
    // iteration over the map.
    std::vector<Window*> shown;
    for (const auto& [handle, sent] : Links().windows)
        if (Window* const w = sent.shown ? Find(handle) : nullptr; w && w->surface) shown.push_back(w);
    for (Window* const w : shown) {
        // The whole window counts as dirty for this one call. The real region is put back
        // afterwards, so pending changes are still presented later.
        const SkRegion dirty =
            std::exchange(w->surface->dirty, SkRegion(SkIRect::MakeWH(w->Width(), w->Height())));
        PresentPixels(*w);
        w->surface->dirty = dirty;
    }
}

void WakeDisplay() {
    if (WindowThread()) IDisplay::Get().Wake();  // without a window thread there may be no display
}

void WaitForDisplay() {
    IDisplay& display = IDisplay::Get();
    // A negative `next` means that no timer is set, and the wait has no limit. With a timer at
    // 1500 and the time at 1200 it lasts at most 300. An overdue timer gives 0; without the clamp,
    // the negative difference would become a huge unsigned number.
    const int64_t next = NextTimer(), now = static_cast<int64_t>(display.GetTime());
    display.WaitForEvent(next < 0 ? std::nullopt
                                  : std::optional(static_cast<uint64_t>(std::max<int64_t>(next - now, 0))));
}

int64_t Now() { return static_cast<int64_t>(IDisplay::Get().GetTime()); }
POINT PointerPoint() { return IDisplay::Get().GetPointerPosition(); }

}  // namespace TmsWindows

std::string ExportWindow(HWND window) {
    const TmsWindows::Window* const w = TmsWindows::Find(window);
    return w ? IDisplay::Get().ExportSurface(TmsWindows::SurfaceId(*w)) : std::string();
}
