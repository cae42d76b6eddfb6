// The window class "SCROLLBAR".
#include "platform/comctl/basic.h"
#include "platform/comctl/drag-watch.h"
#include "platform/comctl/looks.h"
#include "platform/comctl/native-control.h"
#include "platform/utils/keyboard.h"
#include "platform/windows/desktop.h"
#include "platform/windows/queue.h"

#include <algorithm>
#include <cstdlib>

namespace TmsControls {
namespace {

constexpr UINT_PTR repeatTimer = 1;
constexpr UINT firstDelay = 400, nextDelay = 50;

class ScrollBar : public NativeControl {
protected:
    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override;
    void Paint(HDC dc) override;

private:
    // Lengths along the bar, in pixels. `thumbStart` is the distance of the thumb from the beginning of the
    // bar.
    struct Parts {
        int length = 0, arrow = 0, thumbStart = 0, thumbLength = 0;  // thumbLength 0: no thumb
    };
    Parts Measure() const;
    CRect PartRect(int from, int to) const;
    int Along(CPoint point) const { return IsVertical() ? point.y : point.x; }
    int CodeAt(CPoint point) const;  // -1: a press there does nothing
    int PositionFor(int thumbStart) const;

    bool IsVertical() const { return HasStyle(SBS_VERT); }
    int LastPosition() const { return std::max(min, max - std::max(static_cast<int>(page), 1) + 1); }
    void SetInfo(const SCROLLINFO& info);
    BOOL GetInfo(SCROLLINFO& info) const;
    void Align();

    void OnPress(CPoint point);
    void OnMove(CPoint point);
    void OnRepeat();
    void EndPress();
    void CancelDrag();
    LRESULT OnKey(UINT message, WPARAM key, LPARAM lParam);
    void Notify(int code, int at = 0) const;

    int min = 0, max = 0, position = 0;
    UINT page = 0;
    UINT disabledArrows = ESB_ENABLE_BOTH;

    static constexpr int none = -1;
    int pressedCode = none;  // SB_... code of the pressed part; SB_THUMBTRACK: the thumb
    int hotCode = none;
    int grip = 0;  // distance from the beginning of the thumb to the pointer
    int trackPosition = 0, pressPosition = 0;
    DragWatch dragWatch;
};

// Paints the scroll bars that are part of other windows.
void PaintWindowBar(HWND window, HDC dc, const TmsWindows::ScrollBarPicture& picture) {
    PaintScrollBar(window, dc, picture.rect,
                   {.isVertical = picture.isVertical,
                    .thumb = picture.thumb,
                    .pressed = picture.isDragged ? ScrollBarLook::Thumb : ScrollBarLook::None,
                    .firstDisabled = picture.firstDisabled,
                    .lastDisabled = picture.lastDisabled});
}

const struct ScrollBarRegistration {
    ScrollBarRegistration() {
        NativeControl::Register<ScrollBar>(WC_SCROLLBARW, CS_DBLCLKS);
        TmsWindows::SetScrollBarPainter(PaintWindowBar);
    }
} scrollBarRegistration;

LRESULT ScrollBar::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
    const CPoint point(lParam);
    switch (message) {
        case WM_CREATE:
            Align();
            return 0;
        case WM_GETDLGCODE:
            return DLGC_WANTARROWS | Keys_Arrows | Keys_Paging;
        case SBM_SETSCROLLINFO:
            if (lParam) SetInfo(*reinterpret_cast<const SCROLLINFO*>(lParam));
            return position;
        case SBM_GETSCROLLINFO:
            return lParam && GetInfo(*reinterpret_cast<SCROLLINFO*>(lParam));
        case SBM_SETPOS: {
            const int former = position;
            SetInfo({.fMask = SIF_POS, .nPos = static_cast<int>(wParam)});
            return former;
        }
        case SBM_GETPOS:
            return position;
        case SBM_SETRANGE:
        case SBM_SETRANGEREDRAW:
            SetInfo({.fMask = SIF_RANGE, .nMin = static_cast<int>(wParam), .nMax = static_cast<int>(lParam)});
            return position;
        case SBM_GETRANGE:
            if (wParam) *reinterpret_cast<int*>(wParam) = min;
            if (lParam) *reinterpret_cast<int*>(lParam) = max;
            return 0;
        case SBM_ENABLE_ARROWS: {
            const bool changes = disabledArrows != static_cast<UINT>(wParam);
            disabledArrows = static_cast<UINT>(wParam);
            if (changes) Invalidate();
            return changes;
        }
        case WM_LBUTTONDOWN:
        case WM_LBUTTONDBLCLK:
            OnPress(point);
            return 0;
        case WM_MOUSEMOVE:
            OnMove(point);
            return NativeControl::Handle(message, wParam, lParam);
        case WM_MOUSELEAVE:
            hotCode = none;
            return NativeControl::Handle(message, wParam, lParam);
        case WM_TIMER:
            if (wParam == repeatTimer) OnRepeat();
            return 0;
        case WM_LBUTTONUP:
            if (pressedCode != none) ReleaseCapture();
            return 0;
        case WM_CAPTURECHANGED:
            EndPress();
            return 0;
        case WM_KEYDOWN:
        case WM_KEYUP:
            return OnKey(message, wParam, lParam);
        default:
            return NativeControl::Handle(message, wParam, lParam);
    }
}

// With the style SBS_TOPALIGN, gives the bar its standard thickness. SBS_LEFTALIGN, the same style for
// vertical bars, has the same value.
void ScrollBar::Align() {
    if (!HasStyle(SBS_TOPALIGN)) return;
    const CRect rect = ClientRect();
    const int width = IsVertical() ? GetSystemMetrics(SM_CXVSCROLL) : rect.Width();
    const int height = IsVertical() ? rect.Height() : GetSystemMetrics(SM_CYHSCROLL);
    SetWindowPos(window, nullptr, 0, 0, width, height, SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
}

void ScrollBar::SetInfo(const SCROLLINFO& info) {
    if (info.fMask & SIF_RANGE) {
        min = info.nMin;
        max = std::max(info.nMin, info.nMax);
    }
    if (info.fMask & SIF_PAGE) page = std::min(info.nPage, static_cast<UINT>(max - min + 1));
    if (info.fMask & SIF_POS) position = info.nPos;
    position = std::clamp(position, min, LastPosition());
    if (info.fMask & SIF_DISABLENOSCROLL)
        disabledArrows = LastPosition() > min ? ESB_ENABLE_BOTH : ESB_DISABLE_BOTH;
    Invalidate();
}

BOOL ScrollBar::GetInfo(SCROLLINFO& info) const {
    if (info.fMask & SIF_RANGE) info.nMin = min, info.nMax = max;
    if (info.fMask & SIF_PAGE) info.nPage = page;
    if (info.fMask & SIF_POS) info.nPos = position;
    if (info.fMask & SIF_TRACKPOS) info.nTrackPos = pressedCode == SB_THUMBTRACK ? trackPosition : position;
    return (info.fMask & SIF_ALL) != 0;
}

ScrollBar::Parts ScrollBar::Measure() const {
    const CRect rect = ClientRect();
    Parts parts{.length = IsVertical() ? rect.Height() : rect.Width()};
    parts.arrow = std::min<int>(IsVertical() ? rect.Width() : rect.Height(), parts.length / 2);
    const int track = parts.length - 2 * parts.arrow, smallest = Scaled(16);
    if (LastPosition() <= min || track < smallest) return parts;

    const double range = static_cast<double>(max) - min + 1;
    parts.thumbLength =
        page ? std::clamp(static_cast<int>(track * (page / range)), smallest, track) : smallest;
    const int shown = pressedCode == SB_THUMBTRACK ? trackPosition : position;
    const double part = (static_cast<double>(shown) - min) / (static_cast<double>(LastPosition()) - min);
    parts.thumbStart = parts.arrow + static_cast<int>((track - parts.thumbLength) * part + 0.5);
    return parts;
}

int ScrollBar::PositionFor(int thumbStart) const {
    const Parts parts = Measure();
    const int room = parts.length - 2 * parts.arrow - parts.thumbLength;
    if (room <= 0) return min;
    const double part = static_cast<double>(std::clamp(thumbStart - parts.arrow, 0, room)) / room;
    return static_cast<int>(min + part * (static_cast<double>(LastPosition()) - min) + 0.5);
}

CRect ScrollBar::PartRect(int from, int to) const {
    CRect rect = ClientRect();
    (IsVertical() ? rect.top : rect.left) = from;
    (IsVertical() ? rect.bottom : rect.right) = to;
    return rect;
}

int ScrollBar::CodeAt(CPoint point) const {
    if (!ClientRect().PtInRect(point)) return none;
    const Parts parts = Measure();
    const int at = Along(point);
    if (at < parts.arrow) return SB_LINEUP;
    if (at >= parts.length - parts.arrow) return SB_LINEDOWN;
    if (!parts.thumbLength) return none;
    if (at < parts.thumbStart) return SB_PAGEUP;
    return at < parts.thumbStart + parts.thumbLength ? SB_THUMBTRACK : SB_PAGEDOWN;
}

void ScrollBar::Notify(int code, int at) const {
    SendMessageW(GetParent(window), IsVertical() ? WM_VSCROLL : WM_HSCROLL,
                 MAKEWPARAM(static_cast<unsigned>(code), static_cast<unsigned>(at)),
                 reinterpret_cast<LPARAM>(window));
}

void ScrollBar::OnPress(CPoint point) {
    const int code = CodeAt(point);
    const bool goesUp = code == SB_LINEUP || code == SB_PAGEUP;
    if (code == none || disabledArrows == ESB_DISABLE_BOTH) return;
    if (code != SB_THUMBTRACK && (disabledArrows & (goesUp ? ESB_DISABLE_LTUP : ESB_DISABLE_RTDN))) return;

    trackPosition = pressPosition = position;
    grip = Along(point) - Measure().thumbStart;
    SetCapture(window);
    pressedCode = code;
    Invalidate();
    if (code == SB_THUMBTRACK)
        return dragWatch.Start([this] { SendMessageW(window, WM_KEYDOWN, VK_ESCAPE, 0); }, &ReleaseCapture);
    dragWatch.Start(nullptr, &ReleaseCapture);
    SetTimer(window, repeatTimer, firstDelay, nullptr);
    Notify(code);
}

void ScrollBar::OnMove(CPoint point) {
    const int code = CodeAt(point);
    if (code != hotCode && pressedCode == none) Invalidate();
    hotCode = code;
    if (pressedCode != SB_THUMBTRACK) return;
    const int newPosition = PositionFor(Along(point) - grip);
    if (newPosition == trackPosition) return;
    trackPosition = newPosition;
    Invalidate();
    Notify(SB_THUMBTRACK, newPosition);
}

// Scrolls on while the button is held and the pointer is on the pressed part. So paging ends when the thumb
// reaches the pointer.
void ScrollBar::OnRepeat() {
    SetTimer(window, repeatTimer, nextDelay, nullptr);
    POINT point;
    if (!GetCursorPos(&point)) return;
    ScreenToClient(window, &point);
    if (pressedCode != none && CodeAt(point) == pressedCode) Notify(pressedCode);
}

void ScrollBar::EndPress() {
    if (pressedCode == none) return;
    const int code = pressedCode;
    KillTimer(window, repeatTimer);
    dragWatch.Stop();
    if (code == SB_THUMBTRACK) Notify(SB_THUMBPOSITION, trackPosition);
    pressedCode = none;
    Invalidate();
    Notify(SB_ENDSCROLL);
}

// Moves the thumb back to where the drag has begun. The parent gets this as one more SB_THUMBTRACK, and no
// SB_THUMBPOSITION.
void ScrollBar::CancelDrag() {
    trackPosition = pressPosition;
    Notify(SB_THUMBTRACK, trackPosition);
    pressedCode = none;
    ReleaseCapture();
    Invalidate();
    Notify(SB_ENDSCROLL);
}

LRESULT ScrollBar::OnKey(UINT message, WPARAM key, LPARAM lParam) {
    int code = none;
    switch (key) {
        case VK_LEFT:
        case VK_UP:
            code = SB_LINEUP;
            break;
        case VK_RIGHT:
        case VK_DOWN:
            code = SB_LINEDOWN;
            break;
        case VK_PRIOR:
            code = SB_PAGEUP;
            break;
        case VK_NEXT:
            code = SB_PAGEDOWN;
            break;
        case VK_HOME:
            code = SB_TOP;
            break;
        case VK_END:
            code = SB_BOTTOM;
            break;
        case VK_ESCAPE:
            if (message == WM_KEYDOWN && pressedCode == SB_THUMBTRACK) return CancelDrag(), 0;
            [[fallthrough]];
        default:
            return Default(message, key, lParam);
    }
    Notify(message == WM_KEYDOWN ? code : SB_ENDSCROLL);
    return 0;
}

void ScrollBar::Paint(HDC dc) {
    const Parts parts = Measure();
    const auto part = [](int code) {
        return code == SB_LINEUP       ? ScrollBarLook::First
               : code == SB_LINEDOWN   ? ScrollBarLook::Last
               : code == SB_THUMBTRACK ? ScrollBarLook::Thumb
                                       : ScrollBarLook::None;
    };
    const bool isOff = !IsEnabled() || disabledArrows == ESB_DISABLE_BOTH || LastPosition() <= min;
    ScrollBarLook look{.isVertical = IsVertical(),
                       .hot = isHot ? part(hotCode) : ScrollBarLook::None,
                       .pressed = part(pressedCode),
                       .firstDisabled = isOff || (disabledArrows & ESB_DISABLE_LTUP) != 0,
                       .lastDisabled = isOff || (disabledArrows & ESB_DISABLE_RTDN) != 0};
    if (parts.thumbLength && !isOff)
        look.thumb = PartRect(parts.thumbStart, parts.thumbStart + parts.thumbLength);
    PaintScrollBar(window, dc, ClientRect(), look);
    PaintFocusRing(window, dc);
}

}  // namespace
}  // namespace TmsControls
