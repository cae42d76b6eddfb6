#include "platform/tmsctl/tooltips.h"

#include "platform/comctl/looks.h"
#include "platform/comctl/native-control.h"
#include "platform/drawing/text.h"
#include "platform/utils/lifetime.h"
#include "platform/windows/desktop.h"
#include "platform/windows/display-link.h"

#include <algorithm>
#include <utility>

namespace {

constexpr UINT nextTipDelay = 100;  // delay when the pointer moves from one tool to the next
constexpr UINT balloonTime = 10000;
constexpr const wchar_t* tipClass = L"TamsoToolTip";
constexpr int maxTextWidth = 320;
constexpr int maxToolHeight = 64;  // for higher tools, the tip is placed near the pointer

// The window of a tooltip or balloon with plain text.
class TipWindow : public TmsControls::NativeControl {
public:
    struct Content {
        TmsStringT<wchar_t> header, text;
        int icon = 0;
        WToolTipController::NotifyCallback callback = nullptr;
        unsigned number = 0;
    };

    // `near`: any point on the monitor of the tip, which determines the scale.
    static HWND Make(const Content& content, DWORD style, CPoint near) {
        TipWindow* tip = nullptr;
        const HWND window =
            CreateWindowExW(WS_EX_NOACTIVATE | WS_EX_TOOLWINDOW | WS_EX_TOPMOST, tipClass, nullptr,
                            WS_POPUP | style, near.x, near.y, 0, 0, nullptr, nullptr, nullptr, &tip);
        if (tip) tip->content = content;
        return window;
    }
    static CSize Measure(HWND window) {
        CSize size;
        SendMessageW(window, WM_MEASURE, 0, reinterpret_cast<LPARAM>(&size));
        return size;
    }

protected:
    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override {
        switch (message) {
            case WM_NCCREATE:
                *static_cast<TipWindow**>(reinterpret_cast<CREATESTRUCT*>(lParam)->lpCreateParams) = this;
                return TRUE;
            case WM_MEASURE:
                *reinterpret_cast<CSize*>(lParam) = LayOut(nullptr).Size();
                return 0;
            case WM_MOUSEACTIVATE:
                return MA_NOACTIVATE;
            case WM_NCHITTEST:  // only a balloon can be clicked
                if (!IsEnabled()) return HTTRANSPARENT;
                return NativeControl::Handle(message, wParam, lParam);
            case WM_LBUTTONUP: {
                const Content clicked = content;
                WToolTipController::Instance().CancelToolTips();
                if (clicked.callback) clicked.callback(clicked.number);
                return 0;
            }
            default:
                return NativeControl::Handle(message, wParam, lParam);
        }
    }
    void Paint(HDC dc) override { LayOut(dc); }

private:
    static constexpr UINT WM_MEASURE = WM_USER + 1;

    // Arranges icon, header and text, and paints them if `dc` is not null. Returns the size of the whole tip.
    CRect LayOut(HDC dc) const {
        const int margin = Scaled(8), gap = Scaled(4),
                  iconSize = content.icon >= 1 && content.icon <= 3 ? Scaled(16) : 0;
        const int left = margin + (iconSize ? iconSize + margin : 0);
        const HDC target = dc ? dc : CreateCompatibleDC(nullptr);
        if (dc) {
            TmsControls::PaintTipBackground(window, dc, ClientRect());
            if (iconSize)
                TmsControls::PaintTipIcon(dc, {{margin, margin}, CSize(iconSize, iconSize)}, content.icon);
        }
        const int saved = SaveDC(target);
        SetBkMode(target, TRANSPARENT);
        SetTextColor(target, TmsControls::SchemeColorRef(25));
        CRect all(0, 0, left, margin);
        const auto add = [&](const TmsStringT<wchar_t>& text, int font) {
            if (text.IsEmpty()) return;
            if (all.bottom > margin) all.bottom += gap;
            SelectObject(target, TmsControls::SchemeFont(window, font));
            CRect rect(left, all.bottom, left + Scaled(maxTextWidth), all.bottom);
            constexpr UINT format = DT_NOPREFIX | DT_EXPANDTABS | DT_READINGSIDE;
            constexpr UINT broken = DT_WORDBREAK | DT_BREAKWORDS;  // also breaks words, such as a long path
            // Only texts that are too wide are wrapped.
            DrawTextW(target, text, text.GetLength(), &rect, format | DT_CALCRECT);
            const bool isWide = rect.Width() > Scaled(maxTextWidth);
            if (isWide) {
                rect.right = left + Scaled(maxTextWidth);
                DrawTextW(target, text, text.GetLength(), &rect, format | DT_CALCRECT | broken);
            }
            if (dc) {
                rect.right = ClientRect().right - margin;  // right-to-left text begins at the right edge
                DrawTextW(target, text, text.GetLength(), &rect, format | (isWide ? broken : 0));
            }
            all.right = std::max(all.right, rect.right);
            all.bottom = rect.bottom;
        };
        add(content.header, 4);
        add(content.text, 1);
        RestoreDC(target, saved);
        if (!dc) DeleteDC(target);
        all.right += margin;
        all.bottom = std::max(all.bottom, margin + iconSize) + margin;
        return all;
    }

    Content content;
};

const struct Registration {
    Registration() { TmsControls::NativeControl::Register<TipWindow>(tipClass, CS_SAVEBITS | CS_DROPSHADOW); }
} registration;

// Places a tip below the rectangle, or above it if there is no room, with its left edge at `x`. With
// `isInColumn`, as for the rows of a menu, the tip is placed beside the rectangle if there is room. The tip
// always stays on the monitor.
CPoint PlaceBeside(const CRect& rect, int x, CSize size, int gap, bool isInColumn = false) {
    MONITORINFO monitor;
    GetMonitorInfoW(MonitorFromRect(&rect, MONITOR_DEFAULTTONEAREST), &monitor);
    const CRect work = monitor.rcWork;
    const int right = rect.right + gap, left = rect.left - gap - size.cx;
    if (isInColumn && (right + size.cx <= work.right || left >= work.left))
        return {right + size.cx <= work.right ? right : left,
                std::clamp(rect.top, work.top, std::max<int>(work.bottom - size.cy, work.top))};
    const bool fitsBelow = rect.bottom + gap + size.cy <= work.bottom;
    return {std::clamp(x, work.left, std::max<int>(work.right - size.cx, work.left)),
            fitsBelow ? rect.bottom + gap : std::max(rect.top - gap - size.cy, work.top)};
}

void ShowAt(HWND window, CPoint point, CSize size) {
    SetWindowPos(window, HWND_TOPMOST, point.x, point.y, size.cx, size.cy, SWP_NOACTIVATE | SWP_SHOWWINDOW);
}

// Whether the tool seems to be part of a column of tools, like a row of a menu. Such a tool fills more than
// half of the window's width, but less than half of the window's height.
bool IsInColumn(const CRect& tool, HWND window) {
    CRect windowRect;
    return GetWindowRect(window, &windowRect) && windowRect.Height() > 2 * tool.Height() &&
           2 * tool.Width() > windowRect.Width();
}

// Sends a request to the window, then to its parents, until one of them returns a value other than 0. Stores
// this window in `query.window`, unless a handler has already stored one.
LRESULT SendRequest(HWND window, ToolTipRequest request, ToolTipQuery& query) {
    for (; window; window = GetAncestor(window, GA_PARENT)) {
        const LRESULT answer = SendMessageW(window, WM_TAMSOTOOLTIP, static_cast<WPARAM>(request),
                                            reinterpret_cast<LPARAM>(&query));
        if (!answer) continue;
        if (!query.window) query.window = CWnd::FromHandle(window);
        return answer;
    }
    return 0;
}

}  // namespace

WToolTipController& WToolTipController::Instance() {
    return TmsUtils::Singleton<WToolTipController>::GetInstance();
}

void WToolTipController::CancelToolTips() {
    StopTimer();
    isBalloon = isElementTip = false;
    const HWND window = std::exchange(tipWindow, nullptr);
    if (ITamsoTip* tip = std::exchange(customTip, nullptr))
        tip->Release();
    else
        DestroyWindow(window);
}

void WToolTipController::OnMessage(const MSG& message) {
    switch (message.message) {
        case WM_MOUSEMOVE:
        case WM_NCMOUSEMOVE:
            return OnPointer(message.pt);
        // Needed when the pointer moves to another program: no mouse move reports that.
        case WM_MOUSELEAVE: {
            POINT pointer = {};
            GetCursorPos(&pointer);
            // When the pointer leaves our windows, some desktops report no further positions. GetCursorPos
            // may then still return a point in `toolRect`, so IsPointerAbsent is checked, too.
            const bool hasLeft = TmsWindows::IsPointerAbsent() || !toolRect.PtInRect(pointer);
            if (tipWindow && !isBalloon && hasLeft) CancelToolTips();
            return;
        }
        case WM_LBUTTONDOWN:
        case WM_RBUTTONDOWN:
        case WM_MBUTTONDOWN:
        case WM_NCLBUTTONDOWN:
        case WM_NCRBUTTONDOWN:
        case WM_MOUSEWHEEL:
        case WM_KEYDOWN:
        case WM_SYSKEYDOWN:
            // The balloon itself handles a click on it.
            if (message.hwnd != tipWindow || !tipWindow) CancelToolTips();
            return;
        default:
            return;
    }
}

void WToolTipController::OnFrameDeactivated() {
    if (!isBalloon) CancelToolTips();
}

void WToolTipController::OnPointer(CPoint point) {
    if (point == lastPoint) return;  // the pointer has not moved, but the window under it has changed
    lastPoint = point;
    if (isBalloon || (tipWindow && toolRect.PtInRect(point))) return;

    UINT delay = 500;
    SystemParametersInfoW(SPI_GETMENUSHOWDELAY, 0, &delay, 0);
    if (tipWindow) {
        CancelToolTips();
        delay = std::min(delay, nextTipDelay);
    }
    StartTimer(delay);
}

void WToolTipController::StartTimer(UINT milliseconds) {
    StopTimer();
    timer = SetTimer(nullptr, 0, milliseconds, OnTimer);
}

void WToolTipController::StopTimer() {
    if (timer) KillTimer(nullptr, std::exchange(timer, 0));
}

void WToolTipController::OnTimer(HWND, UINT, UINT_PTR firing, DWORD) {
    WToolTipController& controller = Instance();
    if (firing != controller.timer) return;
    controller.StopTimer();
    if (controller.isBalloon)
        controller.CancelToolTips();
    else
        controller.ShowTipUnderPointer();
}

void WToolTipController::ShowTipUnderPointer() {
    POINT pointer;
    if (!GetCursorPos(&pointer) || TmsWindows::IsPointerAbsent() || GetCapture() || !GetForegroundWindow())
        return;
    // An open menu gets all mouse messages, so `lastPoint` is out of date then. Windows behind the menu must
    // show no tip.
    if (pointer != lastPoint) return;
    const HWND under = WindowFromPoint(pointer);
    if (!IsWindowEnabled(GetAncestor(under, GA_ROOT))) return;  // behind a dialog
    ToolTipQuery query{.point = pointer};
    SendRequest(under, ToolTipRequest::MayShow, query);
    if (!(query.flags & 1) || (allowShowing && !allowShowing())) return;

    query.window = nullptr;
    if (!SendRequest(under, ToolTipRequest::FindTool, query) || query.id == -1) return;
    const HWND tool = AfxSafeHwnd(query.window);
    const auto sendToTool = [&](ToolTipRequest request) {
        return SendMessageW(tool, WM_TAMSOTOOLTIP, static_cast<WPARAM>(request),
                            reinterpret_cast<LPARAM>(&query));
    };
    sendToTool(ToolTipRequest::Texts);
    toolRect = query.rect;
    if (const LRESULT tip = sendToTool(ToolTipRequest::CustomTip))
        ShowCustomTip(reinterpret_cast<ITamsoTip*>(tip), query);
    else
        ShowPlainTip(query);
    TRACKMOUSEEVENT request{.dwFlags = TME_LEAVE, .hwndTrack = under};
    if (tipWindow) TrackMouseEvent(&request);
}

void WToolTipController::ShowPlainTip(const ToolTipQuery& query) {
    if (query.text.IsEmpty() && query.header.IsEmpty()) return;
    const HWND window =
        TipWindow::Make({.header = query.header, .text = query.text}, WS_DISABLED, query.point);
    if (!window) return;
    tipWindow = window;
    const CSize size = TipWindow::Measure(window);
    const int gap = TmsControls::ScaledLength(window, 4),
              maxHeight = TmsControls::ScaledLength(window, maxToolHeight);
    CRect tool = query.rect;
    const bool isVertical =
        tool.Height() > tool.Width() && tool.Width() <= maxHeight;  // such as a tab with vertical text
    if (isVertical && tool.Height() > maxHeight) tool.top = query.point.y;
    if (!tool.IsRectEmpty() && (isVertical || tool.Height() <= maxHeight))
        return ShowAt(window,
                      PlaceBeside(tool, query.point.x, size, gap,
                                  isVertical || IsInColumn(tool, AfxSafeHwnd(query.window))),
                      size);
    // The tip must not cover the pointer, whose picture extends below its position.
    CRect clear(query.point, CSize(0, 0));
    clear.InflateRect(0, gap, 0, TmsControls::ScaledLength(window, 18));
    ShowAt(window, PlaceBeside(clear, query.point.x, size, 0), size);
}

void WToolTipController::ShowElementTip(const TmsStringT<wchar_t>& header, const TmsStringT<wchar_t>& text,
                                        CPoint point, const CRect& rect) {
    CancelToolTips();
    if (!GetForegroundWindow()) return;
    toolRect = rect;
    ShowPlainTip({.text = text, .header = header, .point = point, .rect = rect});
    isElementTip = tipWindow != nullptr;
}

void WToolTipController::ShowElementTip(ITamsoTip* tip, CPoint point, const CRect& rect) {
    CancelToolTips();
    toolRect = rect;
    ShowCustomTip(tip, {.point = point});
    isElementTip = tipWindow != nullptr;
}

void WToolTipController::ShowCustomTip(ITamsoTip* tip, const ToolTipQuery& query) {
    customTip = tip;
    tipWindow = tip->Show(AfxSafeHwnd(query.window));
    if (!tipWindow) return CancelToolTips();
    CRect rect, tool = query.rect;
    GetWindowRect(tipWindow, &rect);
    if (tool.IsRectEmpty()) tool = CRect(query.point, CSize(0, TmsControls::ScaledLength(tipWindow, 18)));
    ShowAt(tipWindow, PlaceBeside(tool, query.point.x, rect.Size(), TmsControls::ScaledLength(tipWindow, 4)),
           rect.Size());
}

bool WToolTipController::Notify(const CRect& rect, const TmsStringT<wchar_t>& header,
                                const TmsStringT<wchar_t>& body, int icon, NotifyCallback callback,
                                unsigned number, bool stays) {
    CancelToolTips();
    const HWND window = TipWindow::Make({header, body, icon, callback, number}, 0, rect.CenterPoint());
    if (!window) return false;
    tipWindow = window;
    isBalloon = true;
    const CSize size = TipWindow::Measure(window);
    ShowAt(window, PlaceBeside(rect, rect.CenterPoint().x, size, TmsControls::ScaledLength(window, 4)), size);
    if (!stays) StartTimer(balloonTime);
    return true;
}
