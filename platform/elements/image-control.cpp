// The element of an image control. The control's `paint` handler draws the picture.
#include "platform/elements/element-window.h"
#include "platform/windows/wheel.h"

#include "include/core/SkCanvas.h"

namespace Framework::UI {
namespace {

using namespace Elements;
using ImageRecords = Records<IPlatformImageControl>;

class ImageWindow : public ElementWindow {
public:
    explicit ImageWindow(std::shared_ptr<const ImageRecords> given)
        : ElementWindow({given, &given->requests, &given->events, &given->events.element}),
          records(std::move(given)) {}

protected:
    void PaintElement(SkCanvas& canvas, const CRect&) override {
        const Alive alive(this);
        CallHandler(records->requests.paint, &canvas);
        // Only pictures that accept the focus show the focus ring.
        if (alive && CallHandler(handlers.requests->acceptsFocus)) MarkFocus(canvas);
    }

    // Passes on whole notches only, since zooming takes one step for each.
    bool OnWheel(const MouseEvent& event) override {
        MouseEvent notches = event;
        notches.wheelX = TmsWindows::CountWheelSteps(remainderX, event.wheelX);
        notches.wheelY = TmsWindows::CountWheelSteps(remainderY, event.wheelY);
        return (!notches.wheelX && !notches.wheelY) || ElementWindow::OnWheel(notches);
    }

private:
    std::shared_ptr<const ImageRecords> records;
    int remainderX = 0, remainderY = 0;
};

class ImageControl : public WindowedKind<IPlatformImageControl, ImageWindow> {
public:
    using WindowedKind::WindowedKind;
    bool CreateIn(PEHandle parent) { return window.CreateIn(parent); }
    void Update() override { window.Invalidate(FALSE); }
};

}  // namespace

namespace ElementCreation {
Created<IPlatformImageControl> CreatePlatformImageControl(
    PEHandle parent, IPlatformImageControl::RequestHandlers const& requests,
    IPlatformImageControl::EventHandlers const& events) {
    return Make<ImageControl>(parent, Copy<IPlatformImageControl>(requests, events));
}
}  // namespace ElementCreation

}  // namespace Framework::UI
