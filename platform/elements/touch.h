#pragma once
// Passes gestures to their handlers: gestures with two fingers, and pans with a mouse wheel.

#include <memory>

#include "platform/elements/IPlatformElement.h"

struct GestureStep;

namespace Framework::UI {

using GestureHandler = std::function<bool(Gesture)>;
bool SendGesture(const GestureHandler& handler, const GestureStep& step);  // true: handled

class MouseWheelToPanGestureConverter {
public:
    using ClientToScreen = std::function<void(CPoint&)>;

    MouseWheelToPanGestureConverter();
    ~MouseWheelToPanGestureConverter();

    void SetPanUpdateInterval(int milliseconds);
    bool DoPan(IPlatformElement::MouseEvent const& event);  // true: handled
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
