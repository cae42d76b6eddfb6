#pragma once

#include "xplatform/grids/StaticImageControl.h"

namespace Framework::UI::Experimental {

// The element "image": a picture that the user can zoom with the wheel and move by dragging.
class WImageControl : public ImageBasedControl<WImageControl> {
public:
    explicit WImageControl(WCmnUI_GlobalItemProperties& properties);
    static BindingMap GetBindingMap();

    void OnItemCreated() override;

protected:
    void InitializeImageHandlers(IPlatformElement::EventHandlers& events) override;
    CRect GetImageRect(const CRect& contentRect) const override;
    IImage::Placement GetImagePlacement() const override { return IImage::Largest; }

private:
    void ApplyZoomPreset();
    void BeginPanning(const MouseEvent& event);
    void OnPointerMove(const MouseEvent& event);
    void OnButtonDown(const MouseEvent& event);
    void OnButtonUp(const MouseEvent& event);
    void OnDoubleClick(const MouseEvent& event);
    void OnWheel(const MouseEvent& event);
    void PassToImage(unsigned message, const MouseEvent& event);  // the image may react to the mouse

    ITamsoBinding<Str> zoomPreset;
    double zoom = 1;                  // 1: the picture just fits into the control
    double offsetX = 0, offsetY = 0;  // from the control's center to the picture's center
    CPoint lastPointer;
    bool panning = false;
};

}  // namespace Framework::UI::Experimental
