/*
 * Shows a picture that the wheel zooms and the left button drags. The view consists of a zoom
 * factor and the offset of the picture's center: the pointer handlers change these and repaint,
 * and GetImageRect turns them into pixels. A bound preset works the other way, as ApplyZoomPreset
 * resets the view. Once the user pans or zooms, the preset becomes "Custom". Mouse messages also
 * go to the image itself through PassToImage.
 */
#include "xplatform/grids/ImageControl.h"

#include "items/AttributeNames.h"

using TmsUtils::MakeDelegate;

namespace Framework::UI::Experimental {
namespace {

const ElementRegistration<ElementFactory<WImageControl>> image_factoryfactory(L"image");
const AttributeNames ofZoomPreset(L"zoomPreset", {L"ToFit", L"100", L"1To1Pixel", L"Custom"});

constexpr double zoomStep = 1.2;  // for each notch of the wheel

}  // namespace

WImageControl::WImageControl(WCmnUI_GlobalItemProperties& properties)
    : ImageBasedControl(properties), zoomPreset(MakeDelegate<&WImageControl::ApplyZoomPreset>(this)) {}

BindingMap WImageControl::GetBindingMap() {
    static const BindingMapDestructor map{Prop(L"zoomPreset", &WImageControl::zoomPreset)};
    return map;
}

// Runs when zoomPreset changes. "Custom", which the control itself sets after panning or zooming,
// skips the reset, so the user's view stays as it is.
void WImageControl::ApplyZoomPreset() {
    const Str& preset = zoomPreset.GetValue();
    if (preset == L"ToFit" || preset == L"100" || preset == L"1To1Pixel") {
        zoom = 1;
        offsetX = offsetY = 0;
    }
    Repaint();
}

// Scales the content rectangle around its shifted center. For content from 0 to 100, zoom 1.2 and
// offsetX 10, the center is 60 and the picture runs from 0 to 120.
CRect WImageControl::GetImageRect(const CRect& contentRect) const {
    const double x = (contentRect.left + contentRect.right) * 0.5 + offsetX,
                 y = (contentRect.top + contentRect.bottom) * 0.5 + offsetY;
    const double width = contentRect.Width() * zoom, height = contentRect.Height() * zoom;
    return {ToPixel(x - width * 0.5), ToPixel(y - height * 0.5), ToPixel(x + width * 0.5),
            ToPixel(y + height * 0.5)};
}

// Gives the window an id that marks it as scrollable. Otherwise frames would not pass the wheel to the
// picture under the pointer.
void WImageControl::OnItemCreated() {
    ImageBasedControl::OnItemCreated();
    SetWindowLongPtrW(GetPlatformElement()->GetHandle().GetWindow(), GWLP_ID, AFX_IDW_PANE_FIRST);
}

// The pointer

void WImageControl::InitializeImageHandlers(IPlatformElement::EventHandlers& events) {
    events.onMouseMove = [this](const MouseEvent& event, EventResult&) { OnPointerMove(event); };
    events.onButtonDown = [this](const MouseEvent& event, EventResult&) { OnButtonDown(event); };
    events.onButtonUp = [this](const MouseEvent& event, EventResult&) { OnButtonUp(event); };
    events.onDoubleClick = [this](const MouseEvent& event, EventResult&) { OnDoubleClick(event); };
    events.onWheel = [this](const MouseEvent& event, EventResult& result) {
        result.SetHandled();  // otherwise the container scrolls, too
        OnWheel(event);
    };
}

void WImageControl::OnPointerMove(const MouseEvent& event) {
    const CPoint point(event.x, event.y);
    const CSize step = point - lastPointer;
    // Kept up to date without a drag, too, because OnWheel takes the pointer's place from here.
    lastPointer = point;
    panning = panning && event.buttonState;  // the button may have been released in another window
    PassToImage(WM_MOUSEMOVE, event);
    if (!panning) return;
    offsetX += step.cx;
    offsetY += step.cy;
    Repaint();
    zoomPreset = L"Custom";  // otherwise setting the former preset again would be ignored as no change
}

void WImageControl::BeginPanning(const MouseEvent& event) {
    panning = true;
    lastPointer = CPoint(event.x, event.y);
}

void WImageControl::OnButtonDown(const MouseEvent& event) {
    if (event.button != 1 && event.button != 4) return;
    if (event.button == 1) BeginPanning(event);
    PassToImage(event.button == 1 ? WM_LBUTTONDOWN : WM_RBUTTONDOWN, event);
    Repaint();
}

void WImageControl::OnButtonUp(const MouseEvent& event) {
    panning = false;
    PassToImage(WM_LBUTTONUP, event);
    Repaint();
    // During the drag, zoomPreset was assigned without being written at once; the release is the
    // time to write it.
    WritePending();
}

void WImageControl::OnDoubleClick(const MouseEvent& event) {
    if (event.button != 1) return;
    BeginPanning(event);  // a quick second press also drags
    PassToImage(WM_LBUTTONDBLCLK, event);
    Repaint();
}

// Zooms so that the point under the pointer keeps its place.
void WImageControl::OnWheel(const MouseEvent& event) {
    const double factor = event.wheelY < 0 ? 1 / zoomStep : zoomStep;
    const CRect rect = GetElementRect();
    const double x = lastPointer.x - rect.Width() * 0.5, y = lastPointer.y - rect.Height() * 0.5;
    for (int notches = std::abs(event.wheelY); notches > 0; --notches) {
        zoom *= factor;
        // The distance from the pointer to the picture's center grows by the factor, so the new
        // offset is x - (x - offsetX) * factor. With x = 50, offsetX = 0 and factor 1.2 it is -10:
        // the picture point at 50 goes to 60 and is moved back to 50.
        offsetX = offsetX * factor - x * (factor - 1);
        offsetY = offsetY * factor - y * (factor - 1);
    }
    Repaint();
    zoomPreset.WriteAtOnce(L"Custom");
}

void WImageControl::PassToImage(unsigned message, const MouseEvent& event) {
    if (const auto image = FindImage()) image->ProcessMessage(message, event.x, event.y);
}

}  // namespace Framework::UI::Experimental
