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

// What the display was told last, so that only changes are passed on.
struct Told {
    uint64_t surface = 0;
    HWND owner = nullptr;
    CRect rect;
    std::wstring title;
    HICON icon = nullptr;
    DWORD layered = 0;
    COLORREF key = 0;
    BYTE alpha = 255;
    bool hasShape = false, shown = false, minimized = false, maximized = false;
    bool awaitsPicture = false;  // shown with its first pixels, or it would flash up empty
};

struct Surfaces {
    std::unordered_map<HWND, Told> windows;
    std::unordered_map<uint64_t, HWND> surfaces;
    std::vector<uint64_t> order;
};
Surfaces& Links() {
    static Surfaces& link = *new Surfaces;
    return link;
}

uint64_t SurfaceOfOwner(const Window& w) {
    const auto owner = Links().windows.find(w.owner ? w.owner->handle : nullptr);
    return owner == Links().windows.end() ? 0 : owner->second.surface;
}

void Create(const Window& w, Told& told) {
    const CRect rect(ScreenRect(w));
    told = {.surface = IDisplay::Get().CreateSurface(
                {.owner = SurfaceOfOwner(w),
                 .rect = rect,
                 .popup = w.Has(WS_POPUP) && !w.Has(WS_CAPTION),
                 .tool = IsTool(w),
                 .canSize = w.Has(WS_THICKFRAME),
                 .topMost = w.HasEx(WS_EX_TOPMOST),
                 .noActivate = w.HasEx(WS_EX_NOACTIVATE),
                 .inputTransparent = w.HasEx(WS_EX_TRANSPARENT | WS_EX_LAYERED),
                 .takesNoInput = w.Has(WS_DISABLED) && w.HasEx(WS_EX_NOACTIVATE),
                 .title = w.text}),
            .owner = w.owner ? w.owner->handle : nullptr,
            .rect = rect,
            .title = w.text};
    Links().surfaces[told.surface] = w.handle;
}

void TellAppearance(const Window& w, Told& told) {
    IDisplay& display = IDisplay::Get();
    if (!w.extras) return;
    const WindowExtras& e = *w.extras;
    if (e.layered != told.layered || e.key != told.key || e.alpha != told.alpha) {
        const COLORREF c = e.key;
        const uint32_t key = uint32_t{GetRValue(c)} << 16 | uint32_t{GetGValue(c)} << 8 | GetBValue(c);
        display.SetSurfaceOpacity(told.surface, e.layered & LWA_ALPHA ? e.alpha : 255,
                                  e.layered & LWA_COLORKEY ? std::optional(key) : std::nullopt);
        told.layered = e.layered;
        told.key = e.key;
        told.alpha = e.alpha;
    }
    if (e.shape || told.hasShape) {
        display.SetSurfaceShape(told.surface, e.shape.get());
        told.hasShape = e.shape != nullptr;
    }
    const HICON icon = e.icons[ICON_BIG] ? e.icons[ICON_BIG] : e.icons[ICON_SMALL];
    const SkBitmap* picture = icon != told.icon ? TmsDrawing::GetIconBitmap(icon) : nullptr;
    if (picture) display.SetSurfaceIcon(told.surface, *picture);
    told.icon = icon;
}

void TellOrder() {
    std::vector<uint64_t> order;
    for (const Window* w = Desktop().top; w; w = w->below) {
        const auto told = Links().windows.find(w->handle);
        if (told != Links().windows.end() && told->second.shown) order.push_back(told->second.surface);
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
    const auto told = Links().windows.find(w.handle);
    return told == Links().windows.end() ? 0 : told->second.surface;
}

// Floating panels have an owner and cannot be maximised. Dialogs are pop-ups.
bool IsTool(const Window& w) {
    return w.HasEx(WS_EX_TOOLWINDOW) || (w.owner && !w.Has(WS_POPUP) && !w.Has(WS_MAXIMIZEBOX));
}

void TellDisplay(Window& w) {
    const bool show = w.Has(WS_VISIBLE);
    if (!show && !Links().windows.contains(w.handle)) return;
    IDisplay& display = IDisplay::Get();
    Told& told = Links().windows[w.handle];
    if (!told.surface) {
        Create(w, told);
        TellInputArea();  // a dialog may have its caret before it is shown
    }

    // A minimised window keeps the state to which it will be restored.
    const bool maximized = w.Has(WS_MINIMIZE) ? told.maximized : w.Has(WS_MAXIMIZE);
    if (maximized != std::exchange(told.maximized, maximized))
        display.SetSurfaceMaximized(told.surface, maximized);
    const CRect rect(ScreenRect(w));
    if (rect != told.rect) {
        ScreenChanged(told.rect);
        if (w.surface && rect.Size() != told.rect.Size())  // the display starts with new pixels then
            w.surface->dirty.setRect(SkIRect::MakeWH(rect.Width(), rect.Height()));
        display.SetSurfaceRect(told.surface, told.rect = rect);
    }
    if (w.text != told.title) display.SetSurfaceTitle(told.surface, told.title = w.text);
    const HWND owner = w.owner ? w.owner->handle : nullptr;
    if (owner != told.owner) {
        display.SetSurfaceOwner(told.surface, SurfaceOfOwner(w));
        told.owner = owner;
    }
    TellAppearance(w, told);
    const bool minimized = w.Has(WS_MINIMIZE), restored = told.minimized && !minimized;
    if (!show && told.shown) display.ShowSurface(told.surface, told.shown = false);
    told.awaitsPicture = show && !told.shown;
    if (told.awaitsPicture) SurfaceOf(w).dirty.setRect(SkIRect::MakeWH(w.Width(), w.Height()));
    if (restored) display.ShowSurface(told.surface, true);
    if (minimized && !told.minimized && !display.MinimizeSurface(told.surface))
        PostMessageW(w.handle, WM_SYSCOMMAND, SC_RESTORE);
    told.minimized = minimized;
    TellOrder();
    ScreenChanged(rect);
}

void ActivateOnDisplay(const Window& w) {
    if (const uint64_t surface = SurfaceId(w)) IDisplay::Get().ActivateSurface(surface);
}

void ForgetTopLevel(HWND window) {
    const auto told = Links().windows.find(window);
    if (told == Links().windows.end()) return;
    ScreenChanged(told->second.rect);
    IDisplay::Get().DestroySurface(told->second.surface);
    std::erase(Links().order, told->second.surface);
    Links().surfaces.erase(told->second.surface);
    Links().windows.erase(told);
}

void PresentPixels(Window& w) {
    const uint64_t surface = SurfaceId(w);
    SkPixmap pixels;
    if (!surface || !w.surface->pixels->peekPixels(&pixels)) return;
    SkBitmap bitmap;
    bitmap.installPixels(SkImageInfo::MakeN32Premul(w.Width(), w.Height()), pixels.writable_addr(),
                         pixels.rowBytes());
    const CRect rect = ScreenRect(w), changed = FromSk(w.surface->dirty.getBounds());
    ScreenChanged(changed + rect.TopLeft());
    const CaretOverlay caret(w, bitmap);
    IDisplay::Get().PresentSurface(surface, bitmap, w.surface->dirty);
    Told& told = Links().windows[w.handle];
    if (!std::exchange(told.awaitsPicture, false)) return;
    IDisplay::Get().ShowSurface(surface, told.shown = true);
    TellOrder();
    if (GetActiveWindow() == w.handle) IDisplay::Get().ActivateSurface(surface);
}

void PresentAll() {
    std::vector<Window*> shown;
    for (const auto& [handle, told] : Links().windows)
        if (Window* const w = told.shown ? Find(handle) : nullptr; w && w->surface) shown.push_back(w);
    for (Window* const w : shown) {
        const SkRegion dirty =
            std::exchange(w->surface->dirty, SkRegion(SkIRect::MakeWH(w->Width(), w->Height())));
        PresentPixels(*w);
        w->surface->dirty = dirty;
    }
}

void WakeDisplay() {
    if (WindowThread()) IDisplay::Get().Wake();  // before that there is no loop, and maybe no display either
}

void WaitForDisplay() {
    IDisplay& display = IDisplay::Get();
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
