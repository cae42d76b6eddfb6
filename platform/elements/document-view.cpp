// The window of the program's document. It keeps its pixels while it is visible, so that the program has to
// paint only what has changed.
#include "platform/elements/element-window.h"
#include "platform/elements/pixels.h"

#include "include/core/SkCanvas.h"
#include "platform/drawing/dc.h"
#include "platform/drawing/skia-version.h"

#include <algorithm>

namespace Framework::UI {
namespace {

using namespace Elements;
using ViewRecords = Records<IPlatformDocumentView>;

// Pixels that are kept between paints. Their memory has room for a larger view, so that most changes of the
// size copy nothing.
class KeptPixels {
public:
    // Within the capacity, only a new surface is wrapped around the same memory, so the painted
    // pixels stay. An empty size drops the surface but keeps the memory.
    void SetSize(CSize size) {
        if (size == GetSize()) return;
        if (size.cx > capacity.cx || size.cy > capacity.cy) IncreaseCapacity(size);
        // The length of a row comes from the capacity, not from the width. Each pixel therefore
        // keeps its address when the width changes, and nothing has to be moved.
        surface = size.cx > 0 && size.cy > 0
                      ? SkSurfaces::WrapPixels(SkImageInfo::MakeN32(size.cx, size.cy, kOpaque_SkAlphaType),
                                               memory->data(), RowBytes())
                      : nullptr;
    }
    CSize GetSize() const { return surface ? CSize(surface->width(), surface->height()) : CSize(); }
    const sk_sp<SkSurface>& GetSurface() const { return surface; }
    // Returns the pixels of the surface. The surface does not own them, so hold the result while using the
    // surface.
    std::shared_ptr<const void> GetMemory() const { return memory; }

    // Moves the pixels in `from` by `dx` and `dy`, except those that would leave `clip`. Returns the area
    // that they cover now.
    CRect Scroll(int dx, int dy, const CRect& from, const CRect& clip) {
        const CRect all(CPoint(), GetSize()), source = from & all;
        // On a surface of 100 by 100, scrolling everything by dy = -10 gives the rows -10 to 90,
        // which are cut to 0 to 90. The last ten rows receive nothing and keep their old pixels.
        const CRect target = (source + CPoint(dx, dy)) & clip & all;
        // This also covers a missing surface: its size is empty, so the code below can rely on
        // having one.
        if (target.IsRectEmpty()) return {};
        const auto row = [&](int y) {
            return memory->data() + static_cast<size_t>(y) * static_cast<size_t>(capacity.cx);
        };
        const size_t bytes = static_cast<size_t>(target.Width()) * sizeof(uint32_t);
        for (int i = 0; i < target.Height(); ++i) {
            const int y =
                dy > 0 ? target.bottom - 1 - i : target.top + i;  // no row is overwritten before it was read
            // If dy is 0, source and target overlap within the same row, which memmove allows and
            // memcpy does not.
            std::memmove(row(y) + target.left, row(y - dy) + target.left - dx, bytes);
        }
        // The pixels were changed without Skia's knowledge. The call lets it drop what it derived
        // from the old content, and the retain mode says that the rest of the content still
        // counts.
        surface->notifyContentWillChange(SkSurface::kRetain_ContentChangeMode);
        return target;
    }

private:
    using Memory = std::vector<uint32_t>;

    size_t RowBytes() const { return static_cast<size_t>(capacity.cx) * sizeof(uint32_t); }
    // Neither dimension ever shrinks, and both are rounded up to multiples of 256: a first size of
    // 1000 by 300 gives a capacity of 1024 by 512.
    void IncreaseCapacity(CSize size) {
        constexpr int step = 256;  // spare room for a window that the user is enlarging
        const CSize former = capacity, copied = GetSize();
        capacity = {(std::max(size.cx, capacity.cx) + step - 1) / step * step,
                    (std::max(size.cy, capacity.cy) + step - 1) / step * step};
        // New pixels are opaque white until the program paints them.
        auto larger = std::make_shared<Memory>(
            static_cast<size_t>(capacity.cx) * static_cast<size_t>(capacity.cy), 0xFFFFFFFF);
        // The rows are copied one by one because they begin at other distances in the new memory.
        // Without a surface `copied` is empty, and the loop does nothing.
        for (int y = 0; y < copied.cy; ++y)
            std::copy_n(memory->begin() + static_cast<ptrdiff_t>(y) * former.cx, copied.cx,
                        larger->begin() + static_cast<ptrdiff_t>(y) * capacity.cx);
        // The surface points into the old memory, so it goes before that memory may be freed.
        surface.reset();
        memory = std::move(larger);
    }

    std::shared_ptr<Memory> memory = std::make_shared<Memory>();
    CSize capacity;
    sk_sp<SkSurface> surface;
};

// Returns the matrix that applies `first` and then `then`. Doubling and then moving by 10 takes x
// = 5 to 20; in the opposite order the result would be 30, so the arguments must not be swapped.
MATRIX Concatenate(const MATRIX& first, const MATRIX& then) {
    return {first.a * then.a + first.b * then.c,
            first.a * then.b + first.b * then.d,
            first.c * then.a + first.d * then.c,
            first.c * then.b + first.d * then.d,
            first.tx * then.a + first.ty * then.c + then.tx,
            first.tx * then.b + first.ty * then.d + then.ty};
}

// Paints in two steps: the program draws into the kept pixels, and OnPaintMessage copies the dirty
// part to the screen. During a zoom or pan the first step is left out, and the pixels are shown
// through a matrix instead.
class DocumentWindow : public ElementWindow {
public:
    DocumentWindow(std::shared_ptr<const ViewRecords> given, bool sendsKeyMessages)
        : ElementWindow({given, &given->requests.common, &given->events.common, &given->events.element},
                        ControlModifier::DocumentView),
          records(std::move(given)),
          sendsKeyMessages(sendsKeyMessages) {
        // Every view is listed, so that a view that paints can free the pixels of hidden ones. The
        // destructor must take it out again, or the list would keep a dangling pointer.
        All().push_back(this);
    }
    ~DocumentWindow() override { std::erase(All(), this); }

    // Returns null if the view has no area. After each successful call the caller owes one
    // ReleaseCanvas, because the count protects the pixels from being freed while the view is
    // hidden.
    SkCanvas* AcquireCanvas() {
        MakePixels();
        if (!pixels.GetSurface()) return nullptr;
        ++canvasesInUse;
        return pixels.GetSurface()->getCanvas();
    }
    void ReleaseCanvas() {
        // A surplus release is ignored, so the count cannot become negative.
        if (canvasesInUse > 0) --canvasesInUse;
        Invalidate(FALSE);
    }

    // A null rectangle stands for the whole client area. Only the area that received pixels is
    // invalidated; the strip that they left is not.
    void Scroll(int dx, int dy, const RECT* scroll, const RECT* clip) {
        const CRect all = ClientRect();
        const CRect moved = pixels.Scroll(dx, dy, scroll ? CRect(*scroll) : all, clip ? CRect(*clip) : all);
        if (!moved.IsRectEmpty()) InvalidateRect(moved, FALSE);
    }

    // Whether the program has requested the mouse capture and still has it. The capture during a press does
    // not count.
    bool HasOwnCapture() const { return hasOwnCapture; }
    // If a press has already captured the mouse, only the flag changes, and the capture now counts
    // as the program's own.
    void TakeCapture() {
        if (::GetCapture() != m_hWnd) SetCapture();
        hasOwnCapture = true;
    }
    // The flag is not cleared here. Windows answers the release with WM_CAPTURECHANGED, which
    // clears it just as it does when another window takes the capture.
    void EndCapture() {
        if (::GetCapture() == m_hWnd) ReleaseCapture();
    }

    // While the user zooms or pans, the kept pixels are shown transformed. The program paints again
    // afterwards.
    bool StartZoomPan(const MATRIX& matrix) {
        // Without pixels, or in a hidden view, there is nothing to transform, so the gesture is
        // refused.
        if (!pixels.GetSurface() || !IsWindowVisible()) return false;
        // The gesture starts with the identity, so its first frame looks the same as before.
        // OnFrame measures the time from this message time.
        zoomPan = ZoomPan{matrix, TmsMath::IdentityMatrix, GetMessageTime()};
        SetTimer(kFrameTimer, kFrameTime);
        return true;
    }
    // Does not call onZoomPanEnded, because here the program ends the gesture itself.
    // EndZoomPanAndNotify is for the other cases.
    void EndZoomPan() {
        if (!zoomPan) return;
        zoomPan.reset();
        KillTimer(kFrameTimer);
        Invalidate(FALSE);
    }
    std::optional<MATRIX> GetZoomPanMatrix() const {
        if (!zoomPan) return {};
        // The document is first mapped as it was at the start, and the zoom of the gesture is then
        // applied to that result.
        return Concatenate(zoomPan->start, zoomPan->sinceStart);
    }

protected:
    bool TakesFocusOnPress() const override { return true; }
    bool RepeatsAreMarkedByZero() const override { return true; }

    void OnPaintMessage() override {
        // The handle is copied because BeginPaint needs its EndPaint even if the element is
        // destroyed in between. After the paint handler, this branch uses only local variables.
        const HWND self = m_hWnd;
        const Alive alive(this);
        // Comes before MakePixels, so that the memory of hidden views is gone before new memory is
        // requested.
        FreePixelsOfHiddenViews();
        // May call onSize, whose handler can close the view. That is why the guard is asked before
        // BeginPaint.
        MakePixels();
        if (!alive) return;
        PAINTSTRUCT paint;
        const HDC dc = BeginPaint(self, &paint);
        // Holds the surface itself, as `memory` holds its pixels; a resize by the program replaces
        // both in the view.
        const sk_sp<SkSurface> surface = pixels.GetSurface();
        // Keeps the pixels alive: the program may close or enlarge the view while it paints.
        const auto memory = pixels.GetMemory();
        if (dc && surface) {
            const CRect dirty = ClientRect() & paint.rcPaint;
            // The program is not asked to paint during a gesture; the pixels from before it are
            // shown instead.
            if (zoomPan) {
                ShowTransformed(*surface, dc);
            } else {
                SkCanvas* const canvas = surface->getCanvas();
                // The canvas lives on between paints. Without the restore, a clip or matrix that
                // the program leaves behind would affect the next paint.
                const int level = canvas->save();
                CallHandler(records->requests.paint, canvas);
                canvas->restoreToCount(level);
                if (!dirty.IsRectEmpty()) ShowPixels(*surface, dc, dirty);
            }
        }
        EndPaint(self, &paint);
    }

    void OnSized(CSize size) override {
        // A hidden view drops its pixels instead of resizing them, which saves memory for views
        // that nobody sees.
        if (IsWindowVisible())
            pixels.SetSize(size);
        else
            pixels = {};  // new ones are made when they are needed
        const Alive alive(this);
        // The gesture transforms pixels of the former size, so it ends before the program hears of
        // the new one.
        if (zoomPan) EndZoomPanAndNotify();
        if (alive) CallHandler(records->events.onSize, static_cast<int>(size.cx), static_cast<int>(size.cy));
    }

    bool OnMoved(const MouseEvent& event) override {
        TmsWindows::DiscountActivity();
        return ElementWindow::OnMoved(event);
    }

    bool OnKey(const KeyEvent& event) override {
        const Alive alive(this);
        // The key handlers of the base class come first; the message handlers receive only what
        // they left unused. The result is true in any case, so the key goes no further.
        if (ElementWindow::OnKey(event) || !alive || !sendsKeyMessages) return true;
        SendKeyMessages(event);
        return true;
    }

    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override {
        switch (message) {
            case WM_GETDLGCODE:
                // Keeps a dialog from using Tab, the arrow keys or Return for its own navigation
                // while the document has the focus.
                return DLGC_WANTALLKEYS;
            case WM_SETCURSOR:  // the program itself sets the cursor when the pointer moves
                // The handler is only checked for, not called. TRUE stops Windows from setting the
                // window's own cursor, but outside the client area, as over scroll bars, the
                // default remains.
                if (LOWORD(static_cast<uintptr_t>(lParam)) == HTCLIENT &&
                    records->events.messages.onSetCursor)
                    return TRUE;
                break;
            case WM_CAPTURECHANGED: {
                // Cleared before the handler runs, so that the handler sees the loss and a capture
                // that it takes anew is not forgotten afterwards.
                hasOwnCapture = false;
                const Alive alive(this);
                if (handlers.events)
                    CallHandler(records->events.messages.onCaptureChanged,
                                FromHandle(reinterpret_cast<HWND>(lParam)));
                if (!alive) return 0;
                break;
            }
            case WM_TIMER:
                // Timers with another number belong to the base class.
                if (wParam != kFrameTimer) break;
                OnFrame();
                return 0;
            default:
                break;
        }
        return ElementWindow::WindowProc(message, wParam, lParam);
    }

private:
    static constexpr UINT_PTR kFrameTimer = 0x7002;
    // In milliseconds, which asks for about 62 frames per second. Timer messages have a low
    // priority, so fewer may arrive.
    static constexpr UINT kFrameTime = 16;
    struct ZoomPan {
        MATRIX start;       // how the document was mapped to the view when the gesture began
        MATRIX sinceStart;  // how the pixels painted before the gesture are zoomed and moved
        LONG startTime = 0;
    };

    // The list is created at its first use, so it exists before the first view registers, whatever
    // the order in which static objects are initialized.
    static std::vector<DocumentWindow*>& All() {
        static std::vector<DocumentWindow*> all;
        return all;
    }
    // Does nothing if there are pixels already or the view has no area. Otherwise the new pixels
    // are blank, and onSize tells the program their size before it draws.
    void MakePixels() {
        const CSize size = ClientRect().Size();
        if (pixels.GetSurface() || size.cx <= 0 || size.cy <= 0) return;
        pixels.SetSize(size);
        CallHandler(records->events.onSize, static_cast<int>(size.cx), static_cast<int>(size.cy));
    }
    // Frees the pixels of hidden views, such as those behind another tab, because each view has as many
    // pixels as its window. Keeps them while the program draws on them.
    void FreePixelsOfHiddenViews() {
        for (DocumentWindow* const other : All())
            if (other->pixels.GetSurface() && !other->canvasesInUse && !other->IsWindowVisible())
                other->pixels = {};
    }

    void OnFrame() {
        if (!zoomPan) return;
        if (!IsWindowVisible()) return EndZoomPanAndNotify();
        const Alive alive(this);
        // Message times count milliseconds, so a difference of 250 gives 0.25 seconds.
        const double seconds = (GetMessageTime() - zoomPan->startTime) / 1000.0;
        const MATRIX matrix = CallHandler(records->requests.getZoomPanMatrix, seconds);
        // The handler may have closed the view or ended the gesture, and then zoomPan must not be
        // used.
        if (!alive || !zoomPan) return;
        // An unchanged matrix would show the same picture, so the repaint is saved. The frame is
        // reported nevertheless.
        if (matrix != zoomPan->sinceStart) {
            zoomPan->sinceStart = matrix;
            Invalidate(FALSE);
        }
        CallHandler(records->events.onZoomPanFrame);
    }
    void EndZoomPanAndNotify() {
        // The state is cleared before the handler is called, so a gesture that the handler starts
        // is not cancelled at once.
        EndZoomPan();
        CallHandler(records->events.onZoomPanEnded);
    }
    void ShowTransformed(SkSurface& surface, HDC dc) const {
        SkCanvas* const target = TmsDrawing::GetCanvas(dc);
        SkPixmap all;
        if (!target || !surface.peekPixels(&all)) return;
        const SkAutoCanvasRestore restore(target, true);
        // A picture that is reduced or moved leaves parts of the view uncovered, and these must
        // not show old content.
        FillBackground(*target, ClientRect());
        const MATRIX& m = zoomPan->sinceStart;
        const auto f = [](double v) { return static_cast<SkScalar>(v); };
        // Skia expects the matrix row by row, while MATRIX keeps the factors for x' in a and c.
        // That is why c comes before b.
        target->concat(SkMatrix::MakeAll(f(m.a), f(m.c), f(m.tx), f(m.b), f(m.d), f(m.ty), 0, 0, 1));
        // The image borrows the pixels without copying them, so it may be used only within this
        // call, while the surface exists.
        target->drawImage(SkImages::RasterFromPixmap(all, nullptr, nullptr), 0, 0,
                          SkSamplingOptions(SkFilterMode::kLinear));
    }

    // Reports the key to the handlers that correspond to window messages, such as onKeyDown and onChar.
    void SendKeyMessages(const KeyEvent& event) const {
        const auto& messages = records->events.messages;
        // Alt with Ctrl is AltGr.
        const bool isAltDown = GetKeyState(VK_MENU) < 0 && GetKeyState(VK_CONTROL) >= 0;
        // Windows treats F10 as a system key even without Alt.
        const bool isSystem = isAltDown || event.key == VK_F10;
        const auto count = static_cast<UINT>(event.count);
        // A release produces no character, so it needs just this one call.
        if (event.type == 2)
            return CallHandler(isSystem ? messages.onSysKeyUp : messages.onKeyUp, event.key, count, 0xC000u);
        if (event.type != 1) return;
        const UINT flags = (isAltDown ? 0x2000u : 0u) | (event.repeated ? 0u : 0x4000u);
        const auto keepsAlive = records;  // the first call may destroy the element
        CallHandler(isSystem ? messages.onSysKeyDown : messages.onKeyDown, event.key, count, flags);
        // Keys such as the arrows type nothing and get no onChar.
        if (event.text.IsEmpty()) return;
        // This reference points into the records, which `keepsAlive` still holds if the element is
        // gone.
        const auto& typed = isSystem ? messages.onSysChar : messages.onChar;
        if (typed) typed(static_cast<UINT>(event.text.GetAt(0)), count, 0u);
    }

    std::shared_ptr<const ViewRecords> records;
    const bool sendsKeyMessages;
    KeptPixels pixels;
    int canvasesInUse = 0;
    bool hasOwnCapture = false;
    std::optional<ZoomPan> zoomPan;
};

// Controls one of the standard scroll bars of the view's window. It stores no position of its own
// but asks Windows for it.
class ViewScrollbar : public IPlatformScrollbar {
public:
    ViewScrollbar(CWnd& window, int bar) : window(window), bar(bar) {}

    void SetInfo(int minimum, int maximum, int page, int position) override {
        const SCROLLINFO info{.fMask = SIF_ALL,
                              .nMin = minimum,
                              .nMax = maximum,
                              .nPage = static_cast<UINT>(std::max(page, 0)),
                              .nPos = position};
        ::SetScrollInfo(window.m_hWnd, bar, &info, TRUE);
    }
    int GetPosition() const override { return ::GetScrollPos(window.m_hWnd, bar); }
    void Show(bool show) override { ::ShowScrollBar(window.m_hWnd, bar, show); }
    void Enable(bool enable) override {
        ::EnableScrollBar(window.m_hWnd, static_cast<UINT>(bar), enable ? ESB_ENABLE_BOTH : ESB_DISABLE_BOTH);
    }

private:
    CWnd& window;
    const int bar;
};

class DocumentView : public IPlatformDocumentView {
public:
    // The records are moved into the window; this object reaches the handlers only through it.
    DocumentView(std::shared_ptr<const ViewRecords> records, PEDisplayType type, bool sendsKeyMessages)
        : window(std::move(records), sendsKeyMessages), type(type) {}

    // The new view is as large as its parent's client area.
    bool CreateIn(PEHandle parent) {
        if (!window.CreateIn(parent, WS_VISIBLE)) return false;
        CRect rect;
        if (parent.GetWindow()) ::GetClientRect(parent.GetWindow(), rect);
        element.SetRect(rect);
        return true;
    }

    IPlatformElement* GetElement() override { return &element; }
    PEHandle GetViewHandle() const override { return PEHandle(window.m_hWnd); }
    CRect GetWindowRect() const override {
        CRect rect;
        window.GetWindowRect(rect);
        return rect;
    }
    CRect GetClientRect() const override { return element.GetRect(); }
    // The result is relative to the view's client area and can be negative or too large, because
    // the pointer may be anywhere on the screen.
    void GetMousePosition(CPoint& point) const override {
        GetCursorPos(&point);
        window.ScreenToClient(&point);
    }
    void ScrollWindow(int dx, int dy, RECT const* scroll, RECT const* clip) override {
        window.Scroll(dx, dy, scroll, clip);
    }
    IPlatformScrollbar* GetScrollbar(ScrollbarOrientation orientation) override {
        return orientation == ScrollbarOrientation::Vertical ? &vertical : &horizontal;
    }
    int GetScrollbarExtent() const override { return GetSystemMetrics(SM_CXVSCROLL); }
    SkCanvas* GetCanvas() override { return window.AcquireCanvas(); }
    // The argument is not needed, because a view has only one canvas and merely counts its uses.
    void ReleaseCanvas(SkCanvas*) override { window.ReleaseCanvas(); }
    // The mapping has no effect, because the view shows its pixels as the program has painted them.
    bool SetPaintHelperLPtoDPMatrix(MATRIX const&) override { return window.m_hWnd != nullptr; }
    void RepaintFromCanvas(CRect* rect) override {
        window.InvalidateRect(rect ? static_cast<RECT*>(*rect) : nullptr, FALSE);
    }
    void UpdateNow(CRect const& rect) override {
        // An empty rectangle means the whole view. RDW_UPDATENOW paints before the call returns,
        // so the paint handler runs inside it.
        window.RedrawWindow(rect.IsRectEmpty() ? nullptr : static_cast<const RECT*>(rect), nullptr,
                            RDW_INVALIDATE | RDW_UPDATENOW);
    }
    bool HasMouseCapture() const override { return window.HasOwnCapture(); }
    void SetCapture() override { window.TakeCapture(); }
    void ReleaseMouseCapture() override { window.EndCapture(); }
    PEDisplayType GetDisplayType() const override { return type; }
    double StartLiquidZoomPan(MATRIX matrix) override { return window.StartZoomPan(matrix) ? 1.0 : 0.0; }
    void EndLiquidZoomPan() override { window.EndZoomPan(); }
    std::optional<MATRIX> GetLiquidZoomPanMatrix() const override { return window.GetZoomPanMatrix(); }

private:
    // The element and the scroll bars refer to this window. Members are destroyed in reverse
    // order, so it must be declared before them.
    DocumentWindow window;
    WindowElement element{window};
    ViewScrollbar horizontal{window, SB_HORZ}, vertical{window, SB_VERT};
    // Only reported by GetDisplayType; the way of painting does not depend on it.
    const PEDisplayType type;
};

}  // namespace

namespace ElementCreation {
Created<IPlatformDocumentView> CreatePlatformDocumentView(
    IPlatformElement const& parent, IPlatformDocumentView::RequestHandlers const& requests,
    IPlatformDocumentView::EventHandlers const& events) {
    return Make<DocumentView>(parent.GetHandle(), Copy<IPlatformDocumentView>(requests, events),
                              PEDisplayType::QtRaster, false);
}
// Unlike the other two functions, this one turns on the handlers for key messages, so a key that
// the common handlers leave unused also reaches onKeyDown and onChar.
Created<IPlatformDocumentView> CreatePlatformDocumentViewGivenPEHParent(
    PEHandle parent, IPlatformDocumentView::RequestHandlers const& requests,
    IPlatformDocumentView::EventHandlers const& events) {
    return Make<DocumentView>(parent, Copy<IPlatformDocumentView>(requests, events), PEDisplayType::QtRaster,
                              true);
}
Created<IPlatformDocumentView> CreatePlatformDocumentView(
    IPlatformElement const& parent, PEDisplayType type,
    IPlatformDocumentView::RequestHandlers const& requests,
    IPlatformDocumentView::EventHandlers const& events) {
    return Make<DocumentView>(parent.GetHandle(), Copy<IPlatformDocumentView>(requests, events), type, false);
}
}  // namespace ElementCreation

}  // namespace Framework::UI
