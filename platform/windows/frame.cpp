/*
 * Computes, paints and operates the frame of a window: borders, caption with buttons, and scroll
 * bars. Painting and hit testing share the same geometry functions and the same list of caption
 * buttons, so what is drawn stays in line with what reacts to the mouse. A press travels from
 * DefaultHitTest as a hit code to OnFramePress, which starts scroll bar tracking or sends
 * WM_SYSCOMMAND, and OnSystemCommand carries that command out. Sent messages and the loop in
 * TrackButton run other handlers, so windows are looked up again by handle afterwards.
 */
#include "platform/windows/frame.h"

#include "platform/drawing/gdi.h"
#include "platform/windows/desktop.h"
#include "platform/windows/input.h"
#include "platform/windows/loops.h"
#include "platform/windows/menu.h"
#include "platform/windows/messages.h"
#include "platform/windows/painting-internal.h"

#include <algorithm>

namespace TmsWindows {
namespace {

// All in pixels. `captionHeight` is also the length of the corner zones in HitBorder.
constexpr int captionHeight = 23, sizeFrame = 4, dialogFrame = 3, buttonWidth = 34;

bool HasCaption(const Window& w) { return w.Has(WS_CAPTION); }

// Returns the area inside the borders, including the caption, in window coordinates.
RECT InnerRect(const Window& w) {
    // WS_CAPTION consists of WS_BORDER and WS_DLGFRAME, so masking it out removes the height of
    // the caption but also the dialog border, which the next line puts back. The client edge is
    // left out because it lies below the caption, not around it.
    RECT insets = FrameInsets(w.style & ~WS_CAPTION, w.exStyle & ~WS_EX_CLIENTEDGE);
    if (HasCaption(w) && !w.Has(WS_THICKFRAME)) insets = {dialogFrame, dialogFrame, dialogFrame, dialogFrame};
    return {insets.left, insets.top, w.Width() - insets.right, w.Height() - insets.bottom};
}
RECT CaptionRect(const Window& w) {
    RECT r = InnerRect(w);
    // Without a caption the rectangle has no height, so no point lies in it.
    r.bottom = HasCaption(w) ? std::min(r.top + captionHeight, r.bottom) : r.top;
    return r;
}

struct CaptionButton {
    int hit;
    WPARAM command;
};
// The order matters: PaintCaption and DefaultHitTest both walk this list and move left by
// `buttonWidth` for each entry. Without WS_MAXIMIZEBOX, the minimize button therefore moves up
// next to the close button.
std::vector<CaptionButton> CaptionButtons(const Window& w) {  // from the right
    if (!w.Has(WS_SYSMENU)) return {};
    std::vector<CaptionButton> buttons{{HTCLOSE, SC_CLOSE}};
    if (w.Has(WS_MAXIMIZEBOX))
        buttons.push_back({HTMAXBUTTON, w.Has(WS_MAXIMIZE) ? SC_RESTORE : SC_MAXIMIZE});
    if (w.Has(WS_MINIMIZEBOX)) buttons.push_back({HTMINBUTTON, SC_MINIMIZE});
    return buttons;
}

// Sorts a point on the sizing border into one of eight zones. In a window of 200 x 100, (2, 50)
// gives HTLEFT and (100, 1) gives HTTOP, but (10, 1) gives HTTOPLEFT, because the corners reach 23
// pixels along the edges.
int HitBorder(const Window& w, POINT p) {
    const int corner = captionHeight;
    const int x = p.x < corner ? -1 : p.x >= w.Width() - corner ? 1 : 0;
    const int y = p.y < corner ? -1 : p.y >= w.Height() - corner ? 1 : 0;
    const bool onSide = p.x < sizeFrame || p.x >= w.Width() - sizeFrame;
    if (onSide && y == 0) return x < 0 ? HTLEFT : HTRIGHT;
    if (!onSide && x == 0) return y < 0 ? HTTOP : HTBOTTOM;
    return y < 0 ? (x < 0 ? HTTOPLEFT : HTTOPRIGHT) : (x < 0 ? HTBOTTOMLEFT : HTBOTTOMRIGHT);
}

bool IsGrayed(HWND window, WPARAM command) {
    const Window* w = Find(window);
    const HMENU menu = w && w->extras ? w->extras->systemMenu : nullptr;
    const UINT state = menu ? GetMenuState(menu, static_cast<UINT>(command), MF_BYCOMMAND) : 0;
    // GetMenuState returns -1 for a command that the menu lacks. With all bits set, that would
    // look grayed, so it is excluded. Without a system menu of its own, a window has no grayed
    // commands.
    return state != static_cast<UINT>(-1) && state & (MF_GRAYED | MF_DISABLED);
}

// Waits until the mouse button is released. Returns whether that was over the caption button `hitCode`.
bool TrackButton(HWND window, int hitCode) {
    InnerLoop loop;
    SetCapture(window);
    // The loop also ends, with false, when the window loses the capture, for example because a
    // handler gives it to another window.
    for (MSG message; GetCapture() == window && loop.Next(message);) {
        if (message.message == WM_LBUTTONUP) {
            ReleaseCapture();
            // The window is looked up only now, since handlers run in the meantime may have
            // destroyed it.
            const Window* w = Find(window);
            return w && DefaultHitTest(*w, message.pt) == hitCode;
        }
        const bool isMouse = message.message >= WM_MOUSEFIRST && message.message <= WM_MOUSELAST;
        // Mouse messages are swallowed while the button is held. Others, such as timers and
        // painting, go on as usual.
        if (isMouse) continue;
        TranslateMessage(&message);
        DispatchMessageW(&message);
    }
    return false;
}

// Works because the HT and WMSZ codes list the edges in the same order: HTLEFT (10) becomes
// WMSZ_LEFT (1), and HTBOTTOMRIGHT (17) becomes WMSZ_BOTTOMRIGHT (8).
WPARAM EdgeOf(int hitCode) { return static_cast<WPARAM>(hitCode - HTLEFT) + WMSZ_LEFT; }

void DrawCaptionButton(HDC dc, const RECT& r, int hit, bool grayed) {
    const int x = (r.left + r.right) / 2, y = (r.top + r.bottom) / 2;
    HPEN pen = CreatePen(PS_SOLID, 1, GetSysColor(grayed ? COLOR_GRAYTEXT : COLOR_BTNTEXT));
    const HGDIOBJ old = SelectObject(dc, pen);
    // LineTo leaves out the end point, so callers pass one pixel more: from x - 4 to x + 5 draws
    // nine pixels, centered on x.
    const auto line = [&](int x1, int y1, int x2, int y2) {
        MoveToEx(dc, x1, y1, nullptr);
        LineTo(dc, x2, y2);
    };
    if (hit == HTCLOSE) {
        line(x - 4, y - 4, x + 5, y + 5);
        line(x + 4, y - 4, x - 5, y + 5);
    } else if (hit == HTMINBUTTON) {
        line(x - 4, y, x + 5, y);
    } else {
        line(x - 4, y - 4, x + 5, y - 4);
        line(x + 4, y - 4, x + 4, y + 5);
        line(x + 4, y + 4, x - 5, y + 4);
        line(x - 4, y + 4, x - 4, y - 5);
    }
    // A pen must not be deleted while it is selected into a device context.
    SelectObject(dc, old);
    DeleteObject(pen);
}

void PaintCaption(HDC dc, const Window& w) {
    RECT r = CaptionRect(w);
    for (const CaptionButton& button : CaptionButtons(w)) {
        DrawCaptionButton(dc, {r.right - buttonWidth, r.top, r.right, r.bottom}, button.hit,
                          IsGrayed(w.handle, button.command));
        // Each button takes its width from the right, and the text gets the rest. Three buttons
        // take 102 pixels.
        r.right -= buttonWidth;
    }
    r.left += 6;
    SetBkMode(dc, TRANSPARENT);
    SetTextColor(dc, GetSysColor(w.captionActive ? COLOR_BTNTEXT : COLOR_GRAYTEXT));
    DrawTextW(dc, w.text.c_str(), -1, &r, DT_SINGLELINE | DT_VCENTER | DT_END_ELLIPSIS | DT_NOPREFIX);
}

}  // namespace

// The widest border style wins, and the edge styles add to it. WS_CAPTION with WS_EX_CLIENTEDGE
// gives 3 + 2 = 5 on each side and 5 + 23 = 28 at the top. Both bits of WS_CAPTION must be set for
// a caption, as WS_BORDER alone is one of them.
RECT FrameInsets(DWORD style, DWORD exStyle) {
    int border = 0;
    if (style & WS_THICKFRAME)
        border = sizeFrame;
    else if (style & WS_DLGFRAME || exStyle & WS_EX_DLGMODALFRAME)
        border = dialogFrame;
    else if (style & WS_BORDER)
        border = 1;
    if (exStyle & WS_EX_CLIENTEDGE) border += 2;
    if (exStyle & WS_EX_STATICEDGE) border += 1;
    const int caption = (style & WS_CAPTION) == WS_CAPTION ? captionHeight : 0;
    return {border, border + caption, border, border};
}

RECT DefaultClient(const Window& w, RECT r) {
    const RECT insets = FrameInsets(w.style, w.exStyle);
    r = {r.left + insets.left, r.top + insets.top, r.right - insets.right, r.bottom - insets.bottom};
    if (w.Has(WS_VSCROLL)) r.right -= GetSystemMetrics(SM_CXVSCROLL);
    if (w.Has(WS_HSCROLL)) r.bottom -= GetSystemMetrics(SM_CYHSCROLL);
    // In a window smaller than its frame, the client area becomes empty instead of getting a
    // negative size.
    r.right = std::max(r.left, r.right);
    r.bottom = std::max(r.top, r.bottom);
    return r;
}

int DefaultHitTest(const Window& w, POINT screen) {
    const POINT origin = Origin(w), p{screen.x - origin.x, screen.y - origin.y};
    const RECT whole{0, 0, w.Width(), w.Height()};
    if (!PtInRect(&whole, p)) return HTNOWHERE;
    if (PtInRect(&w.client, p)) return HTCLIENT;
    for (int bar : {SB_HORZ, SB_VERT}) {
        const RECT r = ScrollBarRect(w, bar);
        if (PtInRect(&r, p)) return bar == SB_HORZ ? HTHSCROLL : HTVSCROLL;
    }
    const RECT inner = InnerRect(w);
    // A maximized window, or one without WS_THICKFRAME, reports HTBORDER here, which OnFramePress
    // ignores, so it cannot be sized by its border.
    if (!PtInRect(&inner, p)) return w.Has(WS_THICKFRAME) && !w.Has(WS_MAXIMIZE) ? HitBorder(w, p) : HTBORDER;
    RECT caption = CaptionRect(w);
    if (!PtInRect(&caption, p)) return HTBORDER;
    for (const CaptionButton& button : CaptionButtons(w)) {
        // With a caption ending at 196, the buttons start at 162, 128 and 94, so x = 150 hits the
        // second from the right.
        caption.right -= buttonWidth;
        if (p.x >= caption.right) return button.hit;
    }
    return HTCAPTION;
}

bool IsCaptionActive(HWND window) {
    const Window* w = Find(window);
    return w && w->captionActive;
}

void InvalidateCaption(Window& w) {
    if (HasCaption(w)) InvalidateFrame(w);
}

void PaintFrame(HWND window) {
    const Window* w = Find(window);
    const RECT whole{0, 0, w->Width(), w->Height()};
    if (w->client == whole) return;
    HDC dc = GetWindowDC(window);
    if (!dc) return;
    // The background below is filled over the whole window, so the client area must be cut out
    // first to keep its content.
    ExcludeClipRect(dc, w->client.left, w->client.top, w->client.right, w->client.bottom);
    FillRect(dc, &whole, GetSysColorBrush(COLOR_BTNFACE));
    // A window without borders gets no outline, because a piece of it could stay visible in the corner
    // between the scroll bars.
    if (FrameInsets(w->style, w->exStyle).left > 0) FrameRect(dc, &whole, GetSysColorBrush(COLOR_BTNSHADOW));
    if (HasCaption(*w)) PaintCaption(dc, *w);
    for (int bar : {SB_HORZ, SB_VERT}) PaintScrollBar(dc, *w, bar);
    ReleaseDC(window, dc);
}

void OnFramePress(HWND window, int hit, POINT p) {
    // Commands are sent to the window rather than carried out here, so that its own procedure can
    // handle them first.
    const LPARAM point = MAKELPARAM(static_cast<UINT>(p.x), static_cast<UINT>(p.y));
    if (hit == HTCAPTION) {
        SendMessageW(window, WM_SYSCOMMAND, SC_MOVE | HTCAPTION, point);
    } else if (hit >= HTLEFT && hit <= HTBOTTOMRIGHT) {
        SendMessageW(window, WM_SYSCOMMAND, SC_SIZE | EdgeOf(hit), point);
    } else if (hit == HTVSCROLL || hit == HTHSCROLL) {
        TrackScrollBar(window, hit == HTVSCROLL ? SB_VERT : SB_HORZ, p);
    } else if (hit == HTCLOSE || hit == HTMINBUTTON || hit == HTMAXBUTTON) {
        // The command is chosen before tracking, because the loop may run handlers that change or
        // destroy the window.
        WPARAM command = SC_CLOSE;
        for (const CaptionButton& button : CaptionButtons(*Find(window)))
            if (button.hit == hit) command = button.command;
        if (TrackButton(window, hit)) SendMessageW(window, WM_SYSCOMMAND, command, point);
    }
}

void OnSystemCommand(HWND window, WPARAM command, POINT p) {
    // The low four bits carry the hit code or edge added by OnFramePress: SC_MOVE | HTCAPTION is
    // 0xF012 and splits into 0xF010 and 2.
    const WPARAM what = command & 0xFFF0, detail = command & 0xF;
    if (IsGrayed(window, what)) return;
    switch (what) {
        case SC_CLOSE:
            SendMessageW(window, WM_CLOSE);
            break;
        case SC_MINIMIZE:
            ShowWindow(window, SW_MINIMIZE);
            break;
        case SC_MAXIMIZE:
            ShowWindow(window, SW_MAXIMIZE);
            break;
        case SC_RESTORE:
            ShowWindow(window, SW_RESTORE);
            break;
        case SC_MOVE:
        case SC_SIZE:
            if (!detail) GetCursorPos(&p);  // a command from the system menu has no point
            // The second argument is 0 for moving, otherwise the edge to drag. Sizing from the
            // menu names no edge and uses the bottom right corner.
            RunMoveSize(window, what == SC_MOVE ? 0 : detail ? detail : WMSZ_BOTTOMRIGHT, p);
            break;
        default:
            break;
    }
}

}  // namespace TmsWindows
