#pragma once
// Turns a wheel into pan gestures, and remembers whether a press came from a finger or a pen.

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
