/*
 * Provides a plain Win32 window that paints itself, and an interop module that hands out this
 * window. The module is registered while static variables are initialized, so nothing has to call
 * a setup function. Its CreateChild entry ends in CreateForeignControl, like a direct call of that
 * function, and also reports a fixed size.
 */
#include "demo/ForeignControl.h"

#include <unordered_map>

#include "controls/WPFHost.h"
#include "platform/comctl/looks.h"
#include "platform/glazier/metrics.h"
#include "platform/kernel/modules.h"
#include "platform/mfc/dc.h"
#include "platform/ole/values.h"
#include "platform/utils/delegate.h"
#include "platform/windows/messages.h"

namespace {

using Str = TmsStringT<wchar_t>;
using SizeScaling = TmsUtils::Delegate<CSize(CSize)>;

LRESULT Answer(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    if (message != WM_PAINT) return DefWindowProcW(window, message, wParam, lParam);
    PAINTSTRUCT paint;
    // BeginPaint also validates the window. Without it, WM_PAINT would arrive again and again.
    CDC& dc = *CDC::FromHandle(BeginPaint(window, &paint));
    CRect rect;
    GetClientRect(window, &rect);
    dc.FillSolidRect(rect, GetSysColor(COLOR_HIGHLIGHT));
    dc.SetTextColor(GetSysColor(COLOR_HIGHLIGHTTEXT));
    SelectObject(dc.GetSafeHdc(), TmsControls::SchemeFont(window, Glazier::Font_Default));
    dc.DrawText(L"Foreign", &rect, DT_CENTER | DT_VCENTER | DT_SINGLELINE);
    EndPaint(window, &paint);
    return 0;
}

// These functions stand in for TmsInterop.dll, the module that creates .NET controls. For every type they
// create the same control, which has no properties.
void LookupProperties(const Str&, std::unordered_map<Str, Str>&) {}
void QuerySizeInfo(HWND, WPFHostSizeInfo& info, const SizeScaling& scale) {
    // Equal sizes leave no room for stretching: if the delegate scales by 1.5, all three are 300 x
    // 60.
    info.desired = info.minimum = info.maximum = scale(CSize(200, 40));
}
HWND CreateChild(HWND parent, const RECT&, const Str&, WBindCollection&, WPFHostSizeInfo& info,
                 const SizeScaling& scale, IDispatch*) {
    // QuerySizeInfo ignores its window argument, so null will do before the control exists.
    QuerySizeInfo(nullptr, info, scale);
    return CreateForeignControl(parent);
}
void DestroyInterop(HWND window) { DestroyWindow(window); }

FARPROC Entry(auto* function) { return reinterpret_cast<FARPROC>(function); }
[[maybe_unused]] const HMODULE interop =
    TmsKernel::RegisterModule(L"TmsInterop.dll", {{"LookupProperties", Entry(&LookupProperties)},
                                                  {"QuerySizeInfo", Entry(&QuerySizeInfo)},
                                                  {"CreateChild", Entry(&CreateChild)},
                                                  {"DestroyInterop", Entry(&DestroyInterop)}});

}  // namespace

HWND CreateForeignControl(HWND parent) {
    // Runs on the first call only, because registering the same class name twice fails. If it
    // fails at once, the 0 is kept and later calls return null too.
    static const ATOM windowClass = [] {
        WNDCLASSEXW description{};
        description.cbSize = sizeof description;
        description.lpfnWndProc = &Answer;
        description.lpszClassName = L"ForeignControl";
        return RegisterClassExW(&description);
    }();
    return windowClass ? CreateWindowExW(0, L"ForeignControl", L"", WS_CHILD | WS_VISIBLE, 0, 0, 200, 40,
                                         parent, nullptr, nullptr, nullptr)
                       : nullptr;
}
