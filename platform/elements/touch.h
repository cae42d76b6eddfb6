#pragma once
// Turns a wheel into pan gestures.

#include <memory>

#include "platform/elements/IPlatformElement.h"

namespace Framework::UI {

class MouseWheelToPanGestureConverter {
public:
    using GestureHandler = std::function<bool(Gesture)>;
    using ClientToScreen = std::function<void(CPoint&)>;

    MouseWheelToPanGestureConverter();
    ~MouseWheelToPanGestureConverter();

    void SetPanUpdateInterval(int milliseconds);
    bool DoPan(IPlatformElement::MouseEvent const& event);  // true: taken
    void SetGestureHandler(GestureHandler handler);
    void SetClientToScreenDelegate(ClientToScreen delegate);

private:
    struct Impl;
    std::unique_ptr<Impl> impl;
};

}  // namespace Framework::UI

namespace TmsTouch {
using Framework::UI::MouseWheelToPanGestureConverter;
}
