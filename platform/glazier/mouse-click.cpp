/*
 * Turns the mouse events of a platform element into clicks and drags for the owner.
 * MouseMixinHandle records the pressed button in the shared State and passes presses and releases
 * on to a click tracker, which reports to the owner's OnMouseClick. Moves go through OnMove: once
 * a press has moved far enough and the owner takes drags, it cancels the pending click and starts
 * the drag instead. A pressed button of 0 means that no press is open, so a release that follows
 * is ignored.
 */
#include "platform/glazier/mixins.h"
#include "platform/glazier/tracking.h"

#include <utility>

namespace Glazier {

using Framework::UI::EventResult;
using Framework::UI::IPlatformElement;

struct WMouseClickMixin::State {
    explicit State(IMouseClickOwner& owner)
        : owner(owner), clicks(TmsUtils::MakeDelegate<&IMouseClickOwner::OnMouseClick>(&owner)) {}

    void OnMove(const IPlatformElement::MouseEvent& event);

    IMouseClickOwner& owner;
    Clicks clicks;
    uint32_t pressedButton = 0;       // 0: released, or a drag has begun
    bool reportsHeldButtons = false;  // events name the buttons that are held
};

// The button bits change their order: button 4 becomes 0x200, but button 2 becomes 0x400. Shift
// with the right button gives 0x4 | 0x200 = 0x204.
static unsigned FlagsOf(const IPlatformElement::MouseEvent& event) {
    constexpr uint32_t control = static_cast<uint32_t>(Framework::UI::ControlModifier::List) |
                                 static_cast<uint32_t>(Framework::UI::ControlModifier::Other);
    constexpr uint32_t leftButton = 1, middleButton = 2, rightButton = 4;
    const uint32_t buttons = event.button | event.buttonState;
    return (event.modifiers & control ? 0x1u : 0) |
           (event.modifiers & Framework::UI::kAltModifier ? 0x2u : 0) |
           (event.modifiers & Framework::UI::kShiftModifier ? 0x4u : 0) |
           (buttons & leftButton ? 0x100u : 0) | (buttons & rightButton ? 0x200u : 0) |
           (buttons & middleButton ? 0x400u : 0);
}

void WMouseClickMixin::State::OnMove(const IPlatformElement::MouseEvent& event) {
    const CPoint point(event.x, event.y);
    if (reportsHeldButtons && !(event.buttonState & pressedButton)) pressedButton = 0;  // released elsewhere
    if (!pressedButton || !owner.TakesMouseDrag()) return clicks.Move(point);
    const CPoint start = clicks.GetPressPoint();
    if (!IsDrag(start, point)) return;
    // All state is reset before the owner is called, so that mouse events arriving while the drag
    // runs find no open press.
    clicks.Cancel();
    clicks.IgnoreRelease();
    pressedButton = 0;
    owner.OnMouseDragStart(start);
}

WMouseClickMixin::WMouseClickMixin(IMouseClickOwner& owner) : state(std::make_unique<State>(owner)) {}
WMouseClickMixin::~WMouseClickMixin() = default;

void WMouseClickMixin::MouseMixinHandle(const IPlatformElement::MouseEvent& event, EventResult& result,
                                        IPlatformElement::MouseTypeEvent type) {
    using Type = IPlatformElement::MouseTypeEvent;
    const CPoint point(event.x, event.y);
    switch (type) {
        case Type::Down:
            state->pressedButton = event.button;
            // A missing bit in a later move proves a release only if the press itself was listed
            // in buttonState.
            state->reportsHeldButtons = event.buttonState & event.button;
            return state->clicks.Press(point, FlagsOf(event), true);
        case Type::Up:
            if (!std::exchange(state->pressedButton, 0)) state->clicks.IgnoreRelease();
            if (state->clicks.Release(point, state->owner.IsOnPressed(state->clicks.GetPressPoint(), point)))
                result.SetHandled();
            return;
        case Type::Move:
            return state->OnMove(event);
        case Type::Leave:
            return state->clicks.Cancel();
        case Type::DoubleClick:
            state->pressedButton = event.button;  // the second press may still begin a drag
            state->reportsHeldButtons = event.buttonState & event.button;
            if (state->clicks.PressAgain(point, FlagsOf(event))) result.SetHandled();
            return;
    }
}

}  // namespace Glazier
