/*
 * Fits rectangles into the work area of a monitor, finds and releases mouse capture, sets cursors
 * by name and holds the tooltip switch. The two adjusting functions get the area of the nearest
 * monitor and let MoveInto shift the rectangle. Capture belongs either to a window or to an
 * element in the ElementsThatCapture singleton, so both places are asked. Cursors are looked up
 * once and cached, and the last one set is remembered so that SetCursor can return the name of the
 * one it replaces.
 */
#include "platform/glazier/services.h"

#include "platform/elements/records.h"
#include "platform/resources.h"
#include "platform/windows/desktop.h"
#include "platform/windows/input.h"
#include "platform/windows/window.h"

#include <algorithm>
#include <deque>
#include <utility>

namespace {

CRect WorkRect(HMONITOR monitor) {
    MONITORINFO info;
    return GetMonitorInfoW(monitor, &info) ? CRect(info.rcWork) : CRect();
}

// Moves the rectangle into the work area. If the rectangle is larger than the area, its top left corner is
// still inside.
bool MoveInto(CRect& rect, const CRect& area) {
    const CRect before = rect;
    // The right edge is fitted first and the left edge last, so the left edge wins. In an area
    // from 0 to 1920, a rectangle from 1900 to 2000 moves to 1820. One that is 3000 wide gets
    // min(0, -1080), and then max(-1080, 0) brings it back to 0.
    rect.MoveToX(std::max(std::min<int>(rect.left, area.right - rect.Width()), area.left));
    rect.MoveToY(std::max(std::min<int>(rect.top, area.bottom - rect.Height()), area.top));
    return rect != before;
}

bool areToolTipsEnabled = true;

}  // namespace

bool AdjustRectForMultiScreens(CRect& rect, bool) {
    const CRect area = GetNearestMonitorWorkRect(rect);
    // An empty area means that no monitor information was available. The rectangle then stays as
    // it is.
    return !area.IsRectEmpty() && MoveInto(rect, area);
}

void AdjustSizeableFrameForMultiScreens(CRect& rect) {
    const CRect area = GetNearestMonitorWorkRect(rect);
    if (area.IsRectEmpty()) return;
    // Shrinks before moving, so that MoveInto finds a rectangle that fits and no edge is left
    // outside.
    rect.right = std::min<int>(rect.right, rect.left + area.Width());
    rect.bottom = std::min<int>(rect.bottom, rect.top + area.Height());
    MoveInto(rect, area);
}

CRect GetNearestMonitorWorkRect(CPoint point) {
    return WorkRect(MonitorFromPoint(point, MONITOR_DEFAULTTONEAREST));
}
CRect GetNearestMonitorWorkRect(const CRect& rect) {
    return WorkRect(MonitorFromRect(&rect, MONITOR_DEFAULTTONEAREST));
}
CRect GetVirtualScreenRect() {
    return {CPoint(GetSystemMetrics(SM_XVIRTUALSCREEN), GetSystemMetrics(SM_YVIRTUALSCREEN)),
            CSize(GetSystemMetrics(SM_CXVIRTUALSCREEN), GetSystemMetrics(SM_CYVIRTUALSCREEN))};
}

// Mouse capture. The loops use a copy of the list of elements, because an element may change the list when it
// is called.

bool TmsIsMouseCaptured() {
    if (GetCapture()) return true;
    const auto& registry = TmsUtils::Singleton<ElementsThatCapture>::GetInstance();
    return std::ranges::any_of(std::vector(registry.GetElements()), [&](const IElementThatCaptures* element) {
        // The copy may hold an element that an earlier call has removed from the registry and
        // perhaps destroyed. So the pointer is looked up in the current list before it is used.
        return std::ranges::count(registry.GetElements(), element) && element->HasMouseCapture();
    });
}

void TmsReleaseCapture() {
    if (GetCapture()) ReleaseCapture();
    const auto& registry = TmsUtils::Singleton<ElementsThatCapture>::GetInstance();
    for (IElementThatCaptures* element : std::vector(registry.GetElements()))
        if (std::ranges::count(registry.GetElements(), element) && element->HasMouseCapture())
            element->ReleaseMouseCapture();
}

// Cursors

namespace Framework {
namespace {

struct Cursor {
    TmsStringT<wchar_t> name;
    HCURSOR handle;
};

// Returns the cursor that is made of the picture with this name. If there is no such picture, returns the
// desktop's cursor of this name.
const Cursor& FindCursor(const TmsStringT<wchar_t>& name) {
    // A deque doesn't move its elements when it grows at the end, so the returned references and
    // `lastSet` stay valid. A null handle is cached, too, and isn't looked up again.
    static auto* const cache = new std::deque<Cursor>;
    for (const Cursor& cursor : *cache)
        if (cursor.name == name) return cursor;
    const bool isPicture = !Resources::GetIcon(name).IsEmpty();
    HCURSOR handle =
        isPicture ? static_cast<HCURSOR>(LoadImageW(nullptr, name.c_str(), IMAGE_CURSOR, 0, 0, 0)) : nullptr;
    if (!handle) handle = LoadCursorW(nullptr, name.c_str());
    return cache->emplace_back(name, handle);
}

const Cursor* lastSet = nullptr;

}  // namespace

TmsStringT<wchar_t> SetCursor(const TmsStringT<wchar_t>& name, HWND) {
    const Cursor* const cursor = name.IsEmpty() ? nullptr : &FindCursor(name);
    const HCURSOR former = ::SetCursor(cursor ? cursor->handle : nullptr);
    const Cursor* const before = std::exchange(lastSet, cursor);
    // The name is known only if the replaced cursor is the one that was set here last. Otherwise
    // other code has set a cursor since, and its handle is all there is to find a name by.
    if (before && before->handle == former) return before->name;
    const wchar_t* const formerName = former ? GetCursorName(former) : nullptr;
    return formerName ? TmsStringT<wchar_t>(formerName) : TmsStringT<wchar_t>();
}
TmsStringT<wchar_t> SetCursor(const TmsStringT<wchar_t>& name, const PEHandle& window) {
    return SetCursor(name, window.GetWindow());
}

}  // namespace Framework

// Objects that overlap must end in reverse order, because each one restores the cursor that it
// found.
UTL_WaitCursorObject::UTL_WaitCursorObject() : former(Framework::SetCursor(IDC_WAIT, HWND())) {}
UTL_WaitCursorObject::~UTL_WaitCursorObject() { Framework::SetCursor(former, HWND()); }

bool UICUR_GetCursorPos(CPoint& point) { return GetCursorPos(&point); }

bool CMNUIIsToolTipsEnabled() { return areToolTipsEnabled; }
void CMNUIEnableToolTips(bool enable) { areToolTipsEnabled = enable; }
