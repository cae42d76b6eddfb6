#pragma once
// Screens, mouse capture, cursors and whether tooltips are on.

#include <vector>

#include "platform/glazier/metrics.h"
#include "platform/utils/lifetime.h"

namespace Framework {
struct PEHandle;
}

bool AdjustRectForMultiScreens(CRect& rect, bool);  // returns true if `rect` was moved into the work area
void AdjustSizeableFrameForMultiScreens(CRect& rect);
CRect GetNearestMonitorWorkRect(CPoint point);
CRect GetNearestMonitorWorkRect(const CRect& rect);
CRect GetVirtualScreenRect();
namespace Glazier {
using ::AdjustRectForMultiScreens;
using ::AdjustSizeableFrameForMultiScreens;
using ::GetNearestMonitorWorkRect;
using ::GetVirtualScreenRect;
}  // namespace Glazier

// An element that can capture the mouse without a window of its own.
class IElementThatCaptures {
public:
    virtual ~IElementThatCaptures() = default;
    virtual bool HasMouseCapture() const = 0;
    virtual void ReleaseMouseCapture() = 0;
};
class ElementsThatCapture {
public:
    void Register(IElementThatCaptures* element) { elements.push_back(element); }
    void UnRegister(IElementThatCaptures* element) { std::erase(elements, element); }
    const std::vector<IElementThatCaptures*>& GetElements() const { return elements; }

private:
    std::vector<IElementThatCaptures*> elements;
};
bool TmsIsMouseCaptured();  // by one of the program's windows, or by a registered element
void TmsReleaseCapture();

namespace Framework {
// Returns the name of the former cursor.
TmsStringT<wchar_t> SetCursor(const TmsStringT<wchar_t>& name, const PEHandle& window);
TmsStringT<wchar_t> SetCursor(const TmsStringT<wchar_t>& name, HWND window);
}  // namespace Framework
class UTL_WaitCursorObject {
public:
    UTL_WaitCursorObject();
    ~UTL_WaitCursorObject();

private:
    TmsStringT<wchar_t> former;
};
bool UICUR_GetCursorPos(CPoint& point);

bool CMNUIIsToolTipsEnabled();

// Called by programs that use this library, never by the library itself.
void CMNUIEnableToolTips(bool enable);
