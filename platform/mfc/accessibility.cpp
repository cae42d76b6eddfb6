/*
 * Answers accessibility queries about a window: its children, its text, its place on the screen
 * and what lies under a point. Clients address a child by number, counting the direct child
 * windows from 1 in Z order, topmost first. FindAddressed turns such a number into a handle, and
 * GetAccessibilityHitTest goes the other way, so both must count alike. The numbers are not
 * stored: when the Z order changes, the same number can mean another child.
 */
#include "platform/mfc/window.h"
#include "platform/ole/values.h"
#include "platform/windows/desktop.h"
#include "platform/windows/window.h"

namespace {

constexpr LONG Self = 0;  // the child number of the window itself

HWND ChildAt(HWND window, LONG number) {
    // The first child already is number 1, so number 3 takes two steps. A number beyond the last
    // child ends with null.
    HWND child = ::GetTopWindow(window);
    while (child && --number > 0) child = ::GetWindow(child, GW_HWNDNEXT);
    return child;
}

HWND FindAddressed(HWND window, const VARIANT& child) {
    if (!window || child.vt != VT_I4) return nullptr;
    return child.lVal == Self ? window : ChildAt(window, child.lVal);
}

}  // namespace

HRESULT CWnd::GetAccessibleChild(VARIANT child, IDispatch** result) {
    *result = nullptr;
    const HWND window = FindAddressed(m_hWnd, child);
    // The window itself is no child of its own, so number 0 is refused here, though the other
    // queries accept it.
    if (!window || window == m_hWnd) return E_INVALIDARG;
    CWnd* const object = FromHandlePermanent(window);
    *result = object ? object->GetIDispatch(TRUE) : nullptr;
    return *result ? S_OK : S_FALSE;  // S_FALSE: the child has no interface of its own, only its number
}

HRESULT CWnd::GetAccessibleChildCount(LONG* count) {
    *count = 0;
    if (!m_hWnd) return E_FAIL;
    // Hidden children count too, because ChildAt numbers them as well.
    for (HWND child = ::GetTopWindow(m_hWnd); child; child = ::GetWindow(child, GW_HWNDNEXT)) ++*count;
    return S_OK;
}

HRESULT CWnd::GetAccessibleName(VARIANT child, BSTR* name) {
    *name = nullptr;
    const HWND window = FindAddressed(m_hWnd, child);
    if (!window) return E_INVALIDARG;
    const std::wstring text = FromHandle(window)->GetWindowText();
    if (text.empty()) return S_FALSE;
    *name = SysAllocString(text.c_str());
    return S_OK;
}

HRESULT CWnd::GetAccessibilityLocation(LONG* left, LONG* top, LONG* width, LONG* height, VARIANT child) {
    RECT rect;
    const HWND window = FindAddressed(m_hWnd, child);
    if (!window || !::GetWindowRect(window, &rect)) return E_INVALIDARG;
    *left = rect.left, *top = rect.top, *width = rect.right - rect.left, *height = rect.bottom - rect.top;
    return S_OK;
}

HRESULT CWnd::GetAccessibilityHitTest(LONG x, LONG y, VARIANT* child) {
    VariantInit(child);
    CRect rect;
    CWnd::GetWindowRect(rect);
    if (!rect.PtInRect({x, y})) return S_FALSE;
    child->vt = VT_I4;
    // This answer stays if the point is in the window but over none of its visible children.
    child->lVal = Self;
    LONG number = 0;
    for (HWND window = ::GetTopWindow(m_hWnd); window; window = ::GetWindow(window, GW_HWNDNEXT)) {
        // Counted before the visibility test, so that hidden children keep their numbers: if the
        // first child is hidden and the second is hit, the result is 2.
        ++number;
        if (!::IsWindowVisible(window) || !::GetWindowRect(window, rect) || !rect.PtInRect({x, y})) continue;
        child->lVal = number;
        break;
    }
    return S_OK;
}
