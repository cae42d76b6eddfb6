#include "platform/elements/touch.h"

#include "platform/glazier/timer.h"
#include "platform/windows/messages.h"
#include "platform/windows/pens.h"
#include "platform/windows/queue.h"
#include "platform/windows/window.h"

#include <algorithm>
#include <utility>

namespace Framework::UI {
namespace {

template <class Step>
bool Send(const GestureHandler& handler, std::function<bool(const Step&)> GestureVisitor::*callback,
          const Step& step) {
    if (!handler) return false;
    const GestureHandler current = handler;
    return current(
        [&](const GestureVisitor& visitor) { return visitor.*callback && (visitor.*callback)(step); });
}

}  // namespace

bool SendGesture(const GestureHandler& handler, const GestureStep& step) {
    switch (step.phase) {
        case PointerPhase::Begin:
            return step.isZoom ? Send(handler, &GestureVisitor::zoomStart, ZoomGestureStart{step.point})
                               : Send(handler, &GestureVisitor::panStart, PanGestureStart{step.point});
        case PointerPhase::Continue:
            return step.isZoom ? Send(handler, &GestureVisitor::zoomContinue,
                                      ZoomGestureContinue{step.point, step.scale})
                               : Send(handler, &GestureVisitor::panContinue,
                                      PanGestureContinue{step.point, step.offset});
        default:
            return step.isZoom ? Send(handler, &GestureVisitor::zoomEnd, ZoomGestureEnd{step.point})
                               : Send(handler, &GestureVisitor::panEnd, PanGestureEnd{step.point});
    }
}

struct MouseWheelToPanGestureConverter::Impl {
    static constexpr int kPixelsPerNotch = 48;
    static constexpr unsigned kPause = 250;  // ms without a turn of the wheel, after which the pan ends

    void Flush() {
        lastUpdate = GetMessageTime();
        const CSize offset(pendingTurn.cx * kPixelsPerNotch / WHEEL_DELTA,
                           pendingTurn.cy * kPixelsPerNotch / WHEEL_DELTA);
        if (!offset.cx && !offset.cy) return;
        pendingTurn -=
            CSize(offset.cx * WHEEL_DELTA / kPixelsPerNotch, offset.cy * WHEEL_DELTA / kPixelsPerNotch);
        Send(handler, &GestureVisitor::panContinue, PanGestureContinue{point, offset});
    }
    void OnUpdate() {
        updateTimer.Stop();
        Flush();
    }
    void OnPause() {
        pauseTimer.Stop();
        updateTimer.Stop();
        isPanning = false;
        Flush();
        pendingTurn = {};
        Send(handler, &GestureVisitor::panEnd, PanGestureEnd{point});
    }

    GestureHandler handler;
    ClientToScreen clientToScreen;
    int interval = 0;
    bool isPanning = false;
    CPoint point;
    CSize pendingTurn;
    LONG lastUpdate = 0;
    WTimer updateTimer{TmsUtils::MakeDelegate<&Impl::OnUpdate>(this)},
        pauseTimer{TmsUtils::MakeDelegate<&Impl::OnPause>(this)};
};

MouseWheelToPanGestureConverter::MouseWheelToPanGestureConverter() : impl(std::make_unique<Impl>()) {}
MouseWheelToPanGestureConverter::~MouseWheelToPanGestureConverter() = default;

void MouseWheelToPanGestureConverter::SetPanUpdateInterval(int milliseconds) {
    impl->interval = milliseconds;
}
void MouseWheelToPanGestureConverter::SetGestureHandler(GestureHandler handler) {
    impl->handler = std::move(handler);
}
void MouseWheelToPanGestureConverter::SetClientToScreenDelegate(ClientToScreen delegate) {
    impl->clientToScreen = std::move(delegate);
}

bool MouseWheelToPanGestureConverter::DoPan(IPlatformElement::MouseEvent const& event) {
    if (!event.wheelX && !event.wheelY) return false;
    impl->point = CPoint(event.x, event.y);
    if (impl->clientToScreen) impl->clientToScreen(impl->point);
    if (!impl->isPanning) {
        if (!Send(impl->handler, &GestureVisitor::panStart, PanGestureStart{impl->point})) return false;
        impl->isPanning = true;
        impl->lastUpdate = GetMessageTime() - impl->interval;
    }
    impl->pendingTurn += CSize(event.wheelX, event.wheelY);
    impl->pauseTimer.Start(Impl::kPause);
    const int waited = GetMessageTime() - impl->lastUpdate;
    if (waited >= impl->interval)
        impl->Flush();
    else if (!impl->updateTimer.IsRunning())
        impl->updateTimer.Start(static_cast<unsigned>(impl->interval - waited));
    return true;
}

}  // namespace Framework::UI
