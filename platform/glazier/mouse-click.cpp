#include "platform/glazier/mixins.h"
#include "platform/windows/desktop.h"
#include "platform/windows/input.h"

#include <cstdlib>
#include <utility>

namespace Glazier {

using Framework::UI::EventResult;
using Framework::UI::IPlatformElement;

struct WMouseClickMixin::State : TmsUtils::LifetimeTracked {
    explicit State(IMouseClickOwner& owner) : owner(owner) {
        doubleClickTimer.Subscribe(TmsUtils::MakeDelegate<&State::OnDoubleClickTimeOver>(this));
        longPressTimer.Subscribe(TmsUtils::MakeDelegate<&State::OnLongPress>(this));
    }
    ~State() { EndLifetime(); }

    bool IsNear(CPoint point) const {
        return std::abs(point.x - pressPoint.x) <= GetSystemMetrics(SM_CXDOUBLECLK) &&
               std::abs(point.y - pressPoint.y) <= GetSystemMetrics(SM_CYDOUBLECLK);
    }
    bool IsDragFrom(CPoint point) const {
        return std::abs(point.x - pressPoint.x) > GetSystemMetrics(SM_CXDRAG) ||
               std::abs(point.y - pressPoint.y) > GetSystemMetrics(SM_CYDRAG);
    }
    bool Tell(unsigned kind) { return owner.OnMouseClick(pressPoint, pressFlags | kind); }
    void StopTimers() {
        doubleClickTimer.Stop();
        longPressTimer.Stop();
    }

    void OnDown(const IPlatformElement::MouseEvent& event);
    void OnUp(CPoint point, EventResult& result);
    void OnMove(const IPlatformElement::MouseEvent& event);
    void OnDoubleClick(const IPlatformElement::MouseEvent& event, EventResult& result);
    void OnDoubleClickTimeOver() {
        doubleClickTimer.Stop();
        if (!longPressTimer.IsRunning()) Tell(FinalClick);  // else the button is still held
    }
    void OnLongPress() {
        longPressTimer.Stop();
        ignoresRelease = true;
        Tell(LongPress);
    }
    void Press(const IPlatformElement::MouseEvent& event);

    IMouseClickOwner& owner;
    WTimer doubleClickTimer, longPressTimer;
    unsigned pressFlags = 0;
    uint32_t pressedButton = 0;  // while it is held and has not begun a drag
    bool tellsButtons = false;   // whether events name the buttons held
    CPoint pressPoint;
    bool ignoresRelease = false;
};

void WMouseClickMixin::State::Press(const IPlatformElement::MouseEvent& event) {
    constexpr uint32_t control = static_cast<uint32_t>(Framework::UI::ControlModifier::List) |
                                 static_cast<uint32_t>(Framework::UI::ControlModifier::Other);
    constexpr uint32_t leftButton = 1, middleButton = 2, rightButton = 4;
    const uint32_t buttons = event.button | event.buttonState;
    pressFlags =
        (event.modifiers & control ? 0x1u : 0) | (event.modifiers & Framework::UI::kAltModifier ? 0x2u : 0) |
        (event.modifiers & Framework::UI::kShiftModifier ? 0x4u : 0) | (buttons & leftButton ? 0x100u : 0) |
        (buttons & rightButton ? 0x200u : 0) | (buttons & middleButton ? 0x400u : 0);
    pressPoint = {event.x, event.y};
}

void WMouseClickMixin::State::OnDown(const IPlatformElement::MouseEvent& event) {
    const auto alive = TmsUtils::GetWeak(this);
    if (doubleClickTimer.IsRunning()) Tell(FinalClick);
    if (!alive) return;
    StopTimers();
    Press(event);
    pressedButton = event.button;
    tellsButtons = event.buttonState & event.button;
    longPressTimer.Start(2 * GetDoubleClickTime());
    doubleClickTimer.Start(GetDoubleClickTime());
}

void WMouseClickMixin::State::OnUp(CPoint point, EventResult& result) {
    longPressTimer.Stop();
    const bool isPressed = std::exchange(pressedButton, 0);
    if (std::exchange(ignoresRelease, false) || !isPressed || !IsNear(point)) return;
    if (Tell(doubleClickTimer.IsRunning() ? Click : FinalClick)) result.SetHandled();
}

void WMouseClickMixin::State::OnMove(const IPlatformElement::MouseEvent& event) {
    const CPoint point(event.x, event.y);
    if (tellsButtons && !(event.buttonState & pressedButton)) pressedButton = 0;  // released elsewhere
    if (pressedButton && IsDragFrom(point)) {
        StopTimers();
        pressedButton = 0;
        ignoresRelease = true;
        return owner.OnMouseDragStart(pressPoint);
    }
    if (IsNear(point) || pressedButton) return;
    const bool isPending = doubleClickTimer.IsRunning();
    StopTimers();
    if (isPending) Tell(FinalClick);
}

void WMouseClickMixin::State::OnDoubleClick(const IPlatformElement::MouseEvent& event, EventResult& result) {
    StopTimers();
    Press(event);
    pressedButton = 0;
    ignoresRelease = true;
    if (Tell(DoubleClick)) result.SetHandled();
}

WMouseClickMixin::WMouseClickMixin(IMouseClickOwner& owner) : state(std::make_unique<State>(owner)) {}
WMouseClickMixin::~WMouseClickMixin() = default;

void WMouseClickMixin::MouseMixinHandle(const IPlatformElement::MouseEvent& event, EventResult& result,
                                        IPlatformElement::MouseTypeEvent type) {
    using Type = IPlatformElement::MouseTypeEvent;
    switch (type) {
        case Type::Down:
            return state->OnDown(event);
        case Type::Up:
            return state->OnUp({event.x, event.y}, result);
        case Type::Move:
            return state->OnMove(event);
        case Type::Leave:
            return state->StopTimers();
        case Type::DoubleClick:
            return state->OnDoubleClick(event, result);
    }
}

}  // namespace Glazier
