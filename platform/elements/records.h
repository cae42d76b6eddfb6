#pragma once
// Types that native elements share with the controls that own them.

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "platform/kernel/types.h"
#include "platform/mfc/values.h"
#include "platform/utils/delegate.h"

namespace TmsClip {
class MimeDataView;
}

namespace Framework {

// A native window: its handle, and the kind of the handle. Kind 1 is an HWND; 0 means no window.
struct PEHandle {
    uint64_t handle = 0;
    uint32_t kind = 0;

    PEHandle() = default;
    PEHandle(uint64_t h, uint32_t k) : handle(h), kind(k) {}
    explicit PEHandle(HWND window) : handle(reinterpret_cast<uintptr_t>(window)), kind(window ? 1 : 0) {}

    HWND GetWindow() const {
        return kind == 1 ? reinterpret_cast<HWND>(static_cast<uintptr_t>(handle)) : nullptr;
    }
    explicit operator bool() const { return handle != 0; }
    bool operator==(const PEHandle&) const = default;
};

struct TouchData {
    CPoint point;
    int phase = 0;  // 0 down, 1 move, 2 up
};

// Zoom and pan gestures, in screen coordinates.
struct ZoomGestureStart {
    CPoint center;
};
struct ZoomGestureContinue {
    CPoint center;
    double scale = 1;  // factor since the last call
};
struct ZoomGestureEnd {
    CPoint center;
};
struct PanGestureStart {
    CPoint point;
};
struct PanGestureContinue {
    CPoint point;
    CSize offset;  // movement since the last call
};
struct PanGestureEnd {
    CPoint point;
};

// The handlers for the steps of a gesture. An empty handler counts as returning false.
struct GestureVisitor {
    std::function<bool(const ZoomGestureStart&)> zoomStart;
    std::function<bool(const ZoomGestureContinue&)> zoomContinue;
    std::function<bool(const ZoomGestureEnd&)> zoomEnd;
    std::function<bool(const PanGestureStart&)> panStart;
    std::function<bool(const PanGestureContinue&)> panContinue;
    std::function<bool(const PanGestureEnd&)> panEnd;
};
using Gesture = TmsUtils::function_view<bool(const GestureVisitor&)>;

namespace UI {

enum class ScrollbarOrientation : int { Horizontal = 0, Vertical = 1 };
enum class PenFakeMouse : int { None = 0, Fake = 1, Default = 2 };
using KeyboardButton = uint32_t;  // a virtual key; from combo boxes, an IPlatformComboBoxExControl::Key

// The bits of modifier keys in events. The bit of the Ctrl key depends on the kind of element: see
// `ControlModifier`.
inline constexpr uint32_t kShiftModifier = 0x02000000;
inline constexpr uint32_t kAltModifier = 0x08000000;
enum class ControlModifier : uint32_t { DocumentView = 0x10000000, List = 0x10000000, Other = 0x04000000 };
uint32_t CurrentModifierWord(ControlModifier control);  // the modifier keys held during the current message

struct EventResult {
    uint32_t value = 0;  // set by the handlers of drag and drop events: the drop effect
    bool handled = false;

    void SetHandled() {
        value = 1;
        handled = true;
    }
};

// Programs supply these values, but the library never reads them.
struct LayerSettings {
    uint8_t first = 0;
    uint8_t second = 1;
    int third = 0;
    int fourth = 2;
    std::optional<int> fifth;
};

}  // namespace UI
}  // namespace Framework

// The display type that a document view reports. It does not change how the view paints.
enum class PEDisplayType : int {
    Default = 0,
    WinRaster = 1,
    SkAppRaster = 2,
    SkAppOpenGL = 3,
    QtRaster = 4,
    QtOpenGL = 5
};
