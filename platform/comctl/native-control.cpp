#include "platform/comctl/native-control.h"

#include "platform/comctl/looks.h"
#include "platform/glazier/theme.h"
#include "platform/windows/queue.h"
#include "platform/windows/wheel.h"

namespace TmsControls {
namespace {

NativeControl* ControlOf(HWND window) {
    return reinterpret_cast<NativeControl*>(GetWindowLongPtrW(window, 0));
}

}  // namespace

void NativeControl::RegisterClass(const wchar_t* name, UINT classStyle, WNDPROC procedure) {
    // The layout of a control depends on its size, so the whole control is repainted when its size changes.
    const WNDCLASSEXW windowClass{.style = classStyle | CS_HREDRAW | CS_VREDRAW,
                                  .lpfnWndProc = procedure,
                                  .cbWndExtra = sizeof(NativeControl*),
                                  .hCursor = LoadCursorW(nullptr, IDC_ARROW),
                                  .lpszClassName = name};
    RegisterClassExW(&windowClass);
}

LRESULT NativeControl::Dispatch(HWND window, UINT message, WPARAM wParam, LPARAM lParam,
                                CreateFunction make) {
    NativeControl* control = ControlOf(window);
    if (!control) {
        if (message != WM_NCCREATE) return DefWindowProcW(window, message, wParam, lParam);
        control = make().release();
        control->window = window;
        SetWindowLongPtrW(window, 0, reinterpret_cast<LONG_PTR>(control));
    }
    ++control->depth;
    const LRESULT result = control->Handle(message, wParam, lParam);
    if (message == WM_NCDESTROY) {
        control->isDestroyed = true;
        SetWindowLongPtrW(window, 0, 0);
    }
    if (--control->depth == 0 && control->isDestroyed) delete control;
    return result;
}

LRESULT NativeControl::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
        case WM_PAINT: {
            PAINTSTRUCT paint;
            if (const HDC dc = BeginPaint(window, &paint)) Paint(dc);
            EndPaint(window, &paint);
            return 0;
        }
        case WM_PRINTCLIENT:
            Paint(reinterpret_cast<HDC>(wParam));
            return 0;
        case WM_NCCALCSIZE:
            return PaintsFrame() ? 0 : Default(message, wParam, lParam);
        case WM_ERASEBKGND:
            return 1;  // nothing to erase: Paint fills the whole client area
        case WM_SETFONT:
            font = reinterpret_cast<HFONT>(wParam);
            OnFontChanged();
            return 0;
        case WM_GETFONT:
            return reinterpret_cast<LRESULT>(font);
        case WM_MOUSEMOVE:
            TrackPointer();
            return 0;
        case WM_MOUSELEAVE:
            isHot = false;
            OnPointerChanged();
            return 0;
        case WM_SETTEXT: {
            const LRESULT result = Default(message, wParam, lParam);
            Invalidate();
            return result;
        }
        case WM_ENABLE:
            if (!wParam) isHot = false;
            // RDW_FRAME: repaints the scroll bars, too.
            RedrawWindow(window, nullptr, nullptr, RDW_INVALIDATE | RDW_FRAME);
            return 0;
        case WM_SETFOCUS:
        case WM_KILLFOCUS:
        case WM_UPDATEUISTATE:
        case WM_SYSCOLORCHANGE:
        case Glazier::WM_COLORSCHEMECHANGED:
            Invalidate();
            return Default(message, wParam, lParam);
        default:
            return Default(message, wParam, lParam);
    }
}

void NativeControl::TrackPointer() {
    if (isHot || !IsEnabled()) return;
    TRACKMOUSEEVENT request{.dwFlags = TME_LEAVE, .hwndTrack = window};
    TrackMouseEvent(&request);
    isHot = true;
    OnPointerChanged();
}

void NotifyParent(HWND window, int code) {
    const HWND parent = GetParent(window);
    if (!parent) return;
    const auto id = static_cast<WORD>(GetDlgCtrlID(window));
    SendMessageW(parent, WM_COMMAND, MAKEWPARAM(id, static_cast<WORD>(code)),
                 reinterpret_cast<LPARAM>(window));
}

CRect NativeControl::ClientRect() const {
    CRect rect;
    GetClientRect(window, &rect);
    return rect;
}

std::wstring NativeControl::Text() const {
    std::wstring text(static_cast<size_t>(GetWindowTextLengthW(window)), L'\0');
    text.resize(static_cast<size_t>(GetWindowTextW(window, text.data(), static_cast<int>(text.size()) + 1)));
    return text;
}

HFONT NativeControl::Font() const { return font ? font : DefaultFont(window); }

int NativeControl::Scaled(int length) const { return ScaledLength(window, length); }

int NativeControl::CountWheelSteps(WPARAM wParam, int stepsPerNotch) {
    return TmsWindows::CountWheelSteps(wheelRemainder, GET_WHEEL_DELTA_WPARAM(wParam), stepsPerNotch);
}

int NativeControl::LinesPerNotch() { return TmsWindows::WheelLinesPerNotch(); }

bool NativeControl::ShowsFocus() const { return TmsControls::ShowsFocus(window); }

}  // namespace TmsControls
