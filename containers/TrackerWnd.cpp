/*
 * Draws feedback while something is dragged: a translucent pop-up for an item, and for a resized
 * edge an overlay across the frame or, in remote sessions, an inverted frame on the screen.
 * WTrackerWnd picks one implementation when it is constructed and passes each Move to it in client
 * coordinates of `parent`. The implementation converts them to screen coordinates. The two kinds
 * of window read fields such as `color` from the WTrackerWnd while they draw, so these can be set
 * after construction, but before the Move that shall show them. Destroy has to run before an
 * implementation is deleted.
 */
#include "containers/TrackerWnd.h"

#include "core/DpiScale.h"
#include "core/IFrameWrkMgr.h"
#include "frames/FrameVisual.h"
#include "frames/IUserInterfaceMgr.h"
#include "platform/glazier/metrics.h"
#include "platform/glazier/painter.h"
#include "platform/windows/desktop.h"

namespace {

// SetLayeredWindowAttributes needs WS_EX_LAYERED. The other two styles keep the window off the
// taskbar and stop it from becoming the active window.
constexpr DWORD exStyle = WS_EX_LAYERED | WS_EX_TOOLWINDOW | WS_EX_NOACTIVATE;
// With LWA_COLORKEY, pixels of exactly this color are not shown. Whatever shall be visible on the
// overlay must be painted in another color.
constexpr COLORREF transparent = RGB(255, 0, 255);

// GA_ROOT follows the chain of parents but not of owners, so an owned pop-up counts as its own
// frame. The result is null for a null window.
HWND FrameOf(CWnd* window) { return window ? GetAncestor(window->GetSafeHwnd(), GA_ROOT) : nullptr; }

// Makes the caption of the frame look active while the tracker is shown.
class CaptionHold {
public:
    explicit CaptionHold(CWnd* parent) : frame(FrameOf(parent)) {
        if (frame) SendMessageW(frame, WM_HOLDCAPTION, 0);
    }
    ~CaptionHold() {
        if (frame) SendMessageW(frame, WM_HOLDCAPTION, 1);
    }
    CaptionHold(const CaptionHold&) = delete;
    CaptionHold& operator=(const CaptionHold&) = delete;

private:
    HWND frame;
};

// A window that gets no input.
class FeedbackWindow : public CWnd {
protected:
    // With LWA_COLORKEY in `flags`, the color `key` is transparent.
    bool Open(CWnd* parent, const CRect& place, COLORREF key, DWORD flags) {
        // The hold is a local at first: if CreateEx fails, its destructor releases the caption
        // again. Once the window exists, the hold moves to the member and lasts until Close.
        auto newHold = std::make_unique<CaptionHold>(parent);
        if (!CreateEx(exStyle, AfxRegisterWndClass(CS_DBLCLKS), L"tracker", WS_POPUP | WS_DISABLED, place,
                      parent, 0))
            return false;
        captionHold = std::move(newHold);
        // An alpha of 128 out of 255 lets about half of what lies beneath show through. If this
        // call fails, the window and the hold stay until Close.
        if (!SetLayeredWindowAttributes(key, 128, flags)) return false;
        ShowWindow(SW_SHOWNOACTIVATE);
        return true;
    }
    // DestroyWindow does nothing without a window, so Close may also follow an Open that has
    // failed.
    void Close() {
        DestroyWindow();
        captionHold.reset();
    }

    virtual void OnPaint() = 0;

    // Passes the hit test on to windows of the same thread that lie beneath, so the tracker does
    // not get in the way of finding a drop target.
    LRESULT OnNcHitTest(CPoint) { return HTTRANSPARENT; }
    int OnMouseActivate(CWnd*, UINT, UINT) { return MA_NOACTIVATEANDEAT; }
    // Claims that the background is erased. OnPaint covers the area itself, and erasing first
    // would flicker.
    BOOL OnEraseBkgnd(CDC*) { return TRUE; }

    const AFX_MSGMAP* GetMessageMap() const override {
        // A call through a pointer to a virtual method reaches the override, so the entry for
        // OnPaint serves both derived windows.
        static const AFX_MSGMAP map(CWnd::GetMessageMap(),
                                    {
                                        On<WM_NCHITTEST, &FeedbackWindow::OnNcHitTest>(),
                                        On<WM_MOUSEACTIVATE, &FeedbackWindow::OnMouseActivate>(),
                                        On<WM_ERASEBKGND, &FeedbackWindow::OnEraseBkgnd>(),
                                        On<WM_PAINT, &FeedbackWindow::OnPaint>(),
                                    });
        return &map;
    }

    int GetBorder() const { return Glazier::Metrics(this).ScaleH(2); }

    // Paints a filled rectangle with a border. A rectangle as thin as a splitter is all border.
    void FillFeedback(CDC& dc, const CRect& rect, COLORREF color, COLORREF fill) const {
        dc.FillSolidRect(&rect, color);
        CRect inside = rect;
        inside.DeflateRect(GetBorder(), GetBorder());
        // The fill is left out unless the inside is wider and higher than one border. With a
        // border of 2, a bar 6 pixels thick has 2 left inside and stays solid, while one of 7 has
        // 3 left and gets a fill.
        if (std::min(inside.Width(), inside.Height()) > GetBorder()) dc.FillSolidRect(&inside, fill);
    }

private:
    std::unique_ptr<CaptionHold> captionHold;
};

COLORREF GetFieldColor() { return Glazier::SchemeColorAt(Glazier::Color_Field).ToColorRef(); }
COLORREF MixWithFieldColor(COLORREF color) {
    const COLORREF field = GetFieldColor();
    // Averages one channel at a time: 0 and 255 give 127. Averaging the packed COLORREF values
    // instead would carry bits from one channel into the next.
    const auto mean = [](int a, int b) { return (a + b) / 2; };
    return RGB(mean(GetRValue(color), GetRValue(field)), mean(GetGValue(color), GetGValue(field)),
               mean(GetBValue(color), GetBValue(field)));
}

CWnd* GetFrameWindow(CWnd* fallback) {
    auto* uiManager = InterfaceOf<IUserInterfaceMgr>(GetFrameworkManager());
    CWnd* frame = uiManager ? uiManager->GetMainFrameWnd() : nullptr;
    // In single-document mode, returns `fallback`, unless `fallback` is in the main frame: the drag may then
    // have begun in another frame. In this case, returns the window that has captured the mouse, because the
    // drag began there. The returned window becomes the owner of the tracker, and Wayland places the tracker
    // relative to its owner.
    if (uiManager && uiManager->IsSDIMode())
        frame = FrameOf(fallback) == FrameOf(frame) ? CWnd::GetCapture() : nullptr;
    // `frame` is null if there is no interface manager, or if no window of this thread has
    // captured the mouse in single-document mode. The tracker then gets the window that the caller
    // passed.
    return frame && frame->GetSafeHwnd() ? frame : fallback;
}

}  // namespace

// Marks the place of a dragged item with a translucent window, which is filled or only a border.
class WTrackerWnd::TrackerWindowImpl : public FeedbackWindow, public WTrackerWnd::Impl {
public:
    explicit TrackerWindowImpl(const WTrackerWnd& owner) : owner(owner) {}

    // The window starts with an empty rectangle, so nothing can be seen before the first Move.
    bool Create(CWnd* parent) override { return Open(parent, CRect(), 0, LWA_ALPHA); }

    void Move(const CRect& rect) override {
        if (!GetSafeHwnd()) return;
        CRect target = rect, now;
        owner.parent->ClientToScreen(&target);
        GetWindowRect(&now);
        // Mouse messages often lead to the same rectangle again. Leaving here avoids needless work
        // in the window manager.
        if (target == now) return;
        const bool isResized = target.Size() != now.Size();
        // The region depends on the size alone, so a mere change of position keeps it. An outline
        // with a caption gets no region, because the region would cut the text away.
        if (isResized && owner.isOutline && owner.caption.IsEmpty()) ShowOnlyBorder(target.Size());
        SetWindowPos(&wndTopMost, target.left, target.top, target.Width(), target.Height(),
                     SWP_NOACTIVATE | SWP_SHOWWINDOW | (isResized ? SWP_NOCOPYBITS : 0));
        // Border and caption depend on the size, so the old pixels are useless after a resize.
        // RDW_UPDATENOW paints before Move returns, instead of when the message queue has run dry.
        if (isResized) RedrawWindow(nullptr, nullptr, RDW_INVALIDATE | RDW_ERASE | RDW_UPDATENOW);
    }

    void Destroy() override { Close(); }

private:
    void ShowOnlyBorder(CSize size) {
        const int border = GetBorder();
        const HRGN shape = CreateRectRgn(0, 0, size.cx, size.cy);
        const HRGN inside = CreateRectRgn(border, border, size.cx - border, size.cy - border);
        // Subtracts the inside and leaves a ring. For 100 x 40 with a border of 2, the hole
        // reaches from (2, 2) to (98, 38).
        CombineRgn(shape, shape, inside, RGN_DIFF);
        DeleteObject(inside);
        // The system owns `shape` from here on, so it must not be deleted, unlike `inside`. FALSE
        // saves a redraw, because Move resizes and repaints right afterwards.
        SetWindowRgn(shape, FALSE);
    }

    void OnPaint() override {
        CPaintDC dc(this);
        CRect area;
        GetClientRect(&area);
        FillFeedback(dc, area, owner.color,
                     owner.isOutline ? GetFieldColor() : MixWithFieldColor(owner.color));
        if (owner.caption.IsEmpty()) return;
        const Glazier::IMetrics& metrics = Glazier::Metrics(this);
        // The caption gets a strip of one text line plus padding: at the bottom with the default
        // font, otherwise at the left. With a text height of 16 and a padding of 8, the strip is
        // 32 thick. In a window only 20 high, std::max keeps its top at 0 instead of -12.
        const int room = metrics.TextHeight(Glazier::Font_Default) + 2 * metrics.ScaleV(8);
        CRect text = area;
        if (owner.font == Glazier::Font_Default)
            text.top = std::max(area.top, area.bottom - room);
        else
            text.right = std::min(area.right, area.left + room);
        Glazier::WGlazier(metrics).DrawUIText(Framework::DCXCDC(&dc), owner.caption, text, owner.font,
                                              Glazier::SchemeColorAt(Glazier::Color_Text), 48, 3);
    }

    const WTrackerWnd& owner;
};

// A window over the whole frame, on which the rectangle is painted.
class WTrackerWnd::TrackerResizeFeedback : public FeedbackWindow, public WTrackerWnd::Impl {
public:
    explicit TrackerResizeFeedback(const WTrackerWnd& owner) : owner(owner) {}

    bool Create(CWnd* parent) override {
        // The overlay takes the rectangle of the frame once. Move changes only what is painted on
        // it, so the window itself stays where it is.
        CRect place;
        ::GetWindowRect(FrameOf(parent), &place);
        return Open(parent, place, transparent, LWA_COLORKEY | LWA_ALPHA);
    }

    void Move(const CRect& rect) override {
        if (!GetSafeHwnd()) return;
        // Invalidates the old place before `feedback` changes and the new one afterwards. Without
        // the first call, the former rectangle would remain visible.
        InvalidateRect(&feedback, FALSE);
        feedback = rect;
        owner.parent->ClientToScreen(&feedback);
        ScreenToClient(&feedback);
        InvalidateRect(&feedback, FALSE);
        // Paints both places at once, so that the rectangle keeps up with the mouse.
        UpdateWindow();
    }

    void Destroy() override { Close(); }

private:
    void OnPaint() override {
        CPaintDC dc(this);
        CRect clip;
        dc.GetClipBox(&clip);
        CDC memory;
        CBitmap bitmap;
        memory.CreateCompatibleDC(&dc);
        // The bitmap is made to match the window's DC, because a new memory DC holds a monochrome
        // bitmap and would yield another one.
        bitmap.CreateCompatibleBitmap(&dc, clip.Width(), clip.Height());
        CBitmap* former = memory.SelectObject(&bitmap);
        // Lets the code below use window coordinates on a bitmap that is only as large as the clip
        // box. If that box starts at (300, 200), this point lands on pixel (0, 0) of the bitmap.
        memory.SetWindowOrg(clip.left, clip.top);
        // The key color wipes the former rectangle and makes the rest of the overlay invisible.
        memory.FillSolidRect(&clip, transparent);
        if (!feedback.IsRectEmpty())
            FillFeedback(memory, feedback, owner.color, MixWithFieldColor(owner.color));
        dc.BitBlt(clip.left, clip.top, clip.Width(), clip.Height(), &memory, clip.left, clip.top, SRCCOPY);
        // A bitmap cannot be deleted while it is selected, and `bitmap` is destroyed before
        // `memory`.
        memory.SelectObject(former);
    }

    const WTrackerWnd& owner;
    CRect feedback;
};

// An inverted frame, drawn on the screen itself: in remote sessions a layered window would be slow.
class WTrackerWnd::TrackerXorImpl : public WTrackerWnd::Impl {
public:
    explicit TrackerXorImpl(const WTrackerWnd& owner) : owner(owner) {}

    bool Create(CWnd* parent) override {
        if (parent)
            parent->LockWindowUpdate();
        else
            CWnd::UnlockWindowUpdate();
        return true;
    }

    void Move(const CRect& rect) override {
        CRect target = rect;
        owner.parent->ClientToScreen(&target);
        CWnd* desktop = CWnd::GetDesktopWindow();
        // DCX_LOCKWINDOWUPDATE permits drawing although the parent is locked.
        CDC* dc = desktop->GetDCEx(nullptr, DCX_LOCKWINDOWUPDATE);
        if (!dc) return;
        const CSize thickness(4, 4);
        // Inverts the last frame again, which removes it, and draws the new one. An empty `last`
        // means that no frame has been drawn yet, so there is none to remove.
        dc->DrawDragRect(&target, thickness, last == CRect() ? nullptr : &last, thickness);
        desktop->ReleaseDC(dc);
        last = target;
    }

    void Destroy() override { CWnd::UnlockWindowUpdate(); }

private:
    const WTrackerWnd& owner;
    CRect last;  // in screen coordinates
};

WTrackerWnd::WTrackerWnd(CWnd* parent, bool resizeFeedback) : parent(parent), resizeFeedback(resizeFeedback) {
    CreateTrackerImpl();
}

WTrackerWnd::~WTrackerWnd() {
    // The implementations do not call Destroy from their destructors. Without this call, the lock
    // of TrackerXorImpl would stay in force.
    if (impl) impl->Destroy();
}

bool WTrackerWnd::CreateTrackerImpl() {
    // The former implementation must go first. Only one window can be locked at a time, so a later
    // Destroy would lift the lock that the new implementation has just set.
    if (impl) impl->Destroy();
    impl.reset();
    if (!resizeFeedback)
        impl = std::make_unique<TrackerWindowImpl>(*this);
    else if (GetSystemMetrics(SM_REMOTESESSION))
        impl = std::make_unique<TrackerXorImpl>(*this);
    else
        impl = std::make_unique<TrackerResizeFeedback>(*this);
    // On failure `impl` stays set, but without a window its Move does nothing. For an item, the
    // window passed here becomes the owner of the tracker and may differ from `parent`, which Move
    // still uses to convert coordinates.
    return impl->Create(resizeFeedback ? parent : GetFrameWindow(parent));
}

void WTrackerWnd::Move(const CRect& rect) {
    if (impl) impl->Move(rect);
}
