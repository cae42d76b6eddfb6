// The default handling of messages.
#include "platform/drawing/gdi.h"
#include "platform/mfc/values.h"
#include "platform/windows/caret.h"
#include "platform/windows/classes.h"
#include "platform/windows/frame.h"
#include "platform/windows/input-internal.h"
#include "platform/windows/input.h"
#include "platform/windows/painting-internal.h"
#include "platform/windows/pens.h"
#include "platform/windows/system.h"

#include <utility>

namespace TmsWindows {
namespace {

// Null for top-level windows, so messages that are handed upwards stop there and do not reach an
// owner.
HWND ParentOfChild(const Window& w) { return w.parent && !IsTopLevel(w) ? w.parent->handle : nullptr; }

// Alt or F10 opens the menu only if it is pressed and released with nothing in between. The press
// is noted in `menuKeyAlone`, other keys and mouse buttons clear it, and OnKeyUp looks whether it
// is still there: Alt down, F down, F up, Alt up opens nothing.
LRESULT OnKeyDown(HWND window, bool system, int key, bool repeated) {
    if (system && (key == VK_MENU || key == VK_F10)) {
        if (key == VK_F10 && GetKeyState(VK_SHIFT) < 0) {
            // The position -1 tells the receiver that the menu was asked for by keyboard, not at a
            // point.
            SendMessageW(window, WM_CONTEXTMENU, reinterpret_cast<WPARAM>(window), -1);
            menuKeyAlone = 0;
        } else if (!repeated) {
            menuKeyAlone = key;
        }
        return 0;
    }
    menuKeyAlone = 0;
    if (system && key == VK_F4 && GetKeyState(VK_MENU) < 0) {
        // Posted, because closing the window during the key message would move the focus to a wrong window.
        PostMessageW(GetAncestor(window, GA_ROOT), WM_SYSCOMMAND, SC_CLOSE, 0);
    } else if (key == VK_F1) {
        HELPINFO help{.iCtrlId = GetDlgCtrlID(window), .hItemHandle = window};
        GetCursorPos(&help.MousePos);
        SendMessageW(window, WM_HELP, 0, reinterpret_cast<LPARAM>(&help));
    }
    return 0;
}

LRESULT OnKeyUp(HWND window, int key) {
    if (key == VK_APPS) SendMessageW(window, WM_CONTEXTMENU, reinterpret_cast<WPARAM>(window), -1);
    // The note is cleared by the release of any key. The test of `key` keeps a key code of 0 from
    // matching an empty note.
    if (std::exchange(menuKeyAlone, 0) == key && key)
        SendMessageW(GetAncestor(window, GA_ROOT), WM_SYSCOMMAND, SC_KEYMENU, 0);
    return 0;
}

// The parents decide first, up to the top-level window; an answer other than 0 from above is
// final.
LRESULT OnMouseActivate(const Window& w, WPARAM wParam, LPARAM lParam) {
    const HWND parent = ParentOfChild(w);
    const LRESULT answer = parent ? SendMessageW(parent, WM_MOUSEACTIVATE, wParam, lParam) : 0;
    return answer ? answer : MA_ACTIVATE;
}

LRESULT OnSetCursor(const Window& w, WPARAM wParam, LPARAM lParam) {
    // The cast to SHORT keeps the sign, since some hit codes, such as HTERROR, are negative.
    const int hit = static_cast<SHORT>(LOWORD(static_cast<uintptr_t>(lParam)));
    const HWND parent = ParentOfChild(w);
    // A parent that sets a cursor itself returns TRUE, and the window below must then leave it
    // alone.
    if (parent && SendMessageW(parent, WM_SETCURSOR, wParam, lParam)) return TRUE;
    const Window* target = Find(reinterpret_cast<HWND>(wParam));  // under the pointer; may be inside `w`
    if (!target) return FALSE;
    switch (hit) {
        case HTCLIENT:
            // A class without a cursor leaves the choice to the window's own code, so the current
            // cursor stays.
            if (!target->windowClass->cursor) return FALSE;
            SetCursor(target->windowClass->cursor);
            return TRUE;
        case HTLEFT:
        case HTRIGHT:
            SetCursor(LoadCursorW(nullptr, IDC_SIZEWE));
            return TRUE;
        case HTTOP:
        case HTBOTTOM:
            SetCursor(LoadCursorW(nullptr, IDC_SIZENS));
            return TRUE;
        case HTTOPLEFT:
        case HTBOTTOMRIGHT:
            SetCursor(LoadCursorW(nullptr, IDC_SIZENWSE));
            return TRUE;
        case HTTOPRIGHT:
        case HTBOTTOMLEFT:
            SetCursor(LoadCursorW(nullptr, IDC_SIZENESW));
            return TRUE;
        default:
            SetCursor(LoadCursorW(nullptr, IDC_ARROW));
            return TRUE;
    }
}

// Returns 0 if the class has no brush, which tells the sender that the background is still to be
// painted.
LRESULT EraseBackground(const Window& w, HDC dc) {
    HBRUSH brush = w.windowClass->background;
    if (!brush) return 0;
    const auto value = reinterpret_cast<uintptr_t>(brush);
    // Small values are not handles but system colors plus 1: COLOR_WINDOW is 5 and is stored as 6.
    // The 1 keeps color 0 apart from null.
    if (value <= 32) brush = GetSysColorBrush(static_cast<int>(value) - 1);
    RECT clip;
    GetClipBox(dc, &clip);
    FillRect(dc, &clip, brush);
    return 1;
}

// A change request climbs to the top-level window, which turns it into an update that runs down
// through all children, so the whole tree ends up with the same change.
LRESULT OnInterfaceState(HWND window, UINT message, WPARAM wParam) {
    Window* w = Find(window);
    // Reading does not create the extras; a window without them counts as having state 0.
    const WORD current = w->extras ? w->extras->interfaceState : WORD{0};
    if (message == WM_QUERYUISTATE) return current;
    const HWND parent = ParentOfChild(*w);
    if (message == WM_CHANGEUISTATE)
        return parent ? SendMessageW(parent, message, wParam)
                      : SendMessageW(window, WM_UPDATEUISTATE, wParam);
    const WORD parts = HIWORD(wParam);
    // With a current state of 1, setting 2 gives 3, and clearing 1 from that gives 2. Other
    // actions leave the state as it is but still go on to the children.
    if (LOWORD(wParam) == UIS_SET) w->Extras().interfaceState = current | parts;
    if (LOWORD(wParam) == UIS_CLEAR) w->Extras().interfaceState = static_cast<WORD>(current & ~parts);
    for (HWND child : Children(*w)) SendMessageW(child, message, wParam);
    return 0;
}

LRESULT Print(HWND window, HDC dc, LPARAM what) {
    if (what & PRF_CHECKVISIBLE && !IsWindowVisible(window)) return 0;
    if (what & PRF_ERASEBKGND) SendMessageW(window, WM_ERASEBKGND, reinterpret_cast<WPARAM>(dc));
    if (what & PRF_CLIENT) SendMessageW(window, WM_PRINTCLIENT, reinterpret_cast<WPARAM>(dc), what);
    // Looked up only now, because the handlers called above may have destroyed the window.
    const Window* w = Find(window);
    if (!w || !(what & PRF_CHILDREN)) return 0;
    std::vector<HWND> children = Children(*w);
    // Runs backwards, so that the first child is drawn last and covers the siblings it overlaps.
    for (auto child = children.rbegin(); child != children.rend(); ++child) {
        const Window* c = Find(*child);
        if (!c || !c->Has(WS_VISIBLE)) continue;
        const int saved = SaveDC(dc);
        // The offset of the child's client area in this one. With the origin at (100, 100), a
        // child at (10, 20) whose client area starts at (2, 2) draws from (112, 122).
        const int x = c->rect.left + c->client.left, y = c->rect.top + c->client.top;
        POINT origin;
        GetViewportOrgEx(dc, &origin);
        SetViewportOrgEx(dc, origin.x + x, origin.y + y, nullptr);
        IntersectClipRect(dc, 0, 0, c->client.right - c->client.left, c->client.bottom - c->client.top);
        SendMessageW(*child, WM_PRINT, reinterpret_cast<WPARAM>(dc), what);
        // Brings back the origin and the clipping of the parent, from which the next child starts.
        RestoreDC(dc, saved);
    }
    return 0;
}

LRESULT SetIcon(Window& w, WPARAM which, LPARAM icon) {
    // `which` indexes an array, so larger values are refused. It is unsigned and cannot be
    // negative.
    if (which > ICON_BIG) return 0;
    const HICON old = std::exchange(w.Extras().icons[which], reinterpret_cast<HICON>(icon));
    InvalidateCaption(w);
    if (IsTopLevel(w)) UpdateOnDisplay(w);
    // The former icon goes back to the caller and is not destroyed here.
    return reinterpret_cast<LRESULT>(old);
}

LRESULT SetText(Window& w, const wchar_t* text) {
    w.text = text ? text : L"";
    InvalidateCaption(w);
    if (IsTopLevel(w)) UpdateOnDisplay(w);
    return TRUE;
}

}  // namespace
}  // namespace TmsWindows

using namespace TmsWindows;

LRESULT CallWindowProcW(WNDPROC procedure, HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    return procedure ? procedure(window, message, wParam, lParam) : 0;
}

// Windows without a parent get no default handling. `w` is valid only until a message is sent,
// since a handler may destroy the window; a case that sends one must take what it needs from `w`
// before that.
LRESULT DefWindowProcW(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    Window* w = Find(window);
    if (!w || !w->parent) return 0;
    switch (message) {
        case WM_NCCREATE:
            return TRUE;
        case WM_NCCALCSIZE: {
            RECT& rect = *reinterpret_cast<RECT*>(lParam);  // a RECT, or a structure that begins with one
            rect = DefaultClient(*w, rect);
            return 0;
        }
        case WM_NCHITTEST:
            return DefaultHitTest(*w, CPoint(lParam));
        case WM_NCPAINT:
            PaintFrame(window);
            return 0;
        case WM_NCACTIVATE:
            w->captionActive = wParam;
            InvalidateCaption(*w);
            return TRUE;
        case WM_NCLBUTTONDOWN:
            OnFramePress(window, static_cast<int>(wParam), CPoint(lParam));
            return 0;
        case WM_NCLBUTTONDBLCLK:
            // A double click on the caption switches between maximized and restored, but does
            // nothing without a maximize box. On other parts of the frame it counts as a second
            // press, so fast clicks there are not lost.
            if (wParam == HTCAPTION && w->Has(WS_MAXIMIZEBOX) && !w->Has(WS_CHILD))
                SendMessageW(window, WM_SYSCOMMAND, w->Has(WS_MAXIMIZE) ? SC_RESTORE : SC_MAXIMIZE, lParam);
            else if (wParam != HTCAPTION)
                OnFramePress(window, static_cast<int>(wParam), CPoint(lParam));
            return 0;
        case WM_SYSCOMMAND:
            OnSystemCommand(window, wParam, CPoint(lParam));
            return 0;
        case WM_CLOSE:
            DestroyWindow(window);
            return 0;

        case WM_SETTEXT:
            return SetText(*w, reinterpret_cast<const wchar_t*>(lParam));
        case WM_GETTEXT:
            return CopyText(w->text, reinterpret_cast<wchar_t*>(lParam), static_cast<int>(wParam));
        case WM_GETTEXTLENGTH:
            return static_cast<LRESULT>(w->text.size());
        case WM_SETICON:
            return SetIcon(*w, wParam, lParam);
        case WM_GETICON:
            return wParam <= ICON_BIG && w->extras ? reinterpret_cast<LRESULT>(w->extras->icons[wParam]) : 0;

        case WM_WINDOWPOSCHANGED:
            OnPositionChanged(window, *reinterpret_cast<const WINDOWPOS*>(lParam));
            return 0;
        case WM_ACTIVATE:
            // The high word is not 0 while the window is minimized; it then gets no focus.
            if (LOWORD(wParam) != WA_INACTIVE && !HIWORD(wParam)) SetFocus(FocusOnActivation(window));
            return 0;
        case WM_CANCELMODE:
            if (GetCapture() == window) ReleaseCapture();
            return 0;
        case WM_QUERYENDSESSION:
            return TRUE;
        case WM_SETREDRAW:
            w->redrawOff = !wParam;
            return 0;

        case WM_PAINT: {
            PAINTSTRUCT paint;
            // Nothing is drawn, but the pair marks the area as painted; without it, WM_PAINT would
            // keep coming.
            BeginPaint(window, &paint);
            EndPaint(window, &paint);
            return 0;
        }
        case WM_ERASEBKGND:
            return EraseBackground(*w, reinterpret_cast<HDC>(wParam));
        case WM_PRINT:
            return Print(window, reinterpret_cast<HDC>(wParam), lParam);
        case WM_CTLCOLORMSGBOX:
        case WM_CTLCOLORBTN:
        case WM_CTLCOLORDLG:
        case WM_CTLCOLORSTATIC:
        case WM_CTLCOLORSCROLLBAR:
            return reinterpret_cast<LRESULT>(GetSysColorBrush(COLOR_BTNFACE));
        case WM_CTLCOLOREDIT:
        case WM_CTLCOLORLISTBOX:
            return reinterpret_cast<LRESULT>(GetSysColorBrush(COLOR_WINDOW));

        case WM_MOUSEACTIVATE:
            return OnMouseActivate(*w, wParam, lParam);
        case WM_SETCURSOR:
            return OnSetCursor(*w, wParam, lParam);
        case WM_RBUTTONUP: {
            POINT p = CPoint(lParam);
            // WM_CONTEXTMENU carries screen coordinates, the mouse message client coordinates.
            ClientToScreen(window, &p);
            return SendMessageW(window, WM_CONTEXTMENU, reinterpret_cast<WPARAM>(window),
                                MAKELPARAM(static_cast<UINT>(p.x), static_cast<UINT>(p.y)));
        }
        case WM_LBUTTONDOWN:
        case WM_RBUTTONDOWN:
        case WM_MBUTTONDOWN:
            // A click while Alt is held means that Alt was not pressed alone.
            menuKeyAlone = 0;
            return 0;
        case WM_CONTEXTMENU:
        case WM_MOUSEWHEEL:
        case WM_MOUSEHWHEEL:
        case WM_PENMESSAGE:
        case WM_PENPROXIMITY:
        case WM_PENCHANGE:
            // Handed up unchanged from parent to parent until a window handles it; a top-level
            // window ends the chain with 0.
            return ParentOfChild(*w) ? SendMessageW(ParentOfChild(*w), message, wParam, lParam) : 0;
        case WM_HELP:
            // GetParent also returns the owner of a popup, so help requested in a dialog can reach
            // the window that opened it.
            return GetParent(window) ? SendMessageW(GetParent(window), message, wParam, lParam) : 0;

        case WM_KEYDOWN:
        case WM_SYSKEYDOWN:
            // Bit 30 tells that the key was already down, which means auto-repeat.
            return OnKeyDown(window, message == WM_SYSKEYDOWN, static_cast<int>(wParam), lParam & 1 << 30);
        case WM_KEYUP:
        case WM_SYSKEYUP:
            return OnKeyUp(window, static_cast<int>(wParam));
        case WM_IME_COMPOSITION:
            ShowComposition(window);
            return 0;
        case WM_CHANGEUISTATE:
        case WM_UPDATEUISTATE:
        case WM_QUERYUISTATE:
            return OnInterfaceState(window, message, wParam);
        case WM_VKEYTOITEM:
        case WM_CHARTOITEM:
            // Tells a list box to carry out its own action for the key; 0 would select the first
            // item.
            return -1;
        default:
            return 0;
    }
}
