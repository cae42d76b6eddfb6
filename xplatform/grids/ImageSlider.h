/*
 * Declares a slider that passes its track to the base class as the content rectangle. Only the
 * bindings and the state of a running drag are stored; the places of track and thumb are
 * calculated anew on each use.
 */
#pragma once

#include "platform/comctl/drag-watch.h"
#include "xplatform/grids/StaticImageControl.h"

namespace Framework::UI::Experimental {

// The element "imageSlider": a number from 0 to 1, chosen with a thumb on a picture.
class WImageSlider : public ImageBasedControl<WImageSlider> {
public:
    explicit WImageSlider(WCmnUI_GlobalItemProperties& properties);
    static BindingMap GetBindingMap();

    int CreateItem(_ICmnUI_UIItemContainer& container) override;
    using ImageBasedControl::CreateItem;

protected:
    void InitializeImageHandlers(IPlatformElement::EventHandlers& events) override;
    CRect GetContentRect() const override;  // the track
    void DrawOverlay(SkCanvas* canvas) override;
    LayoutProperties CalculateLayoutProperties(CMNUI_DOCK_POSITION dock) override;
    void UpdateAvailableForShowAmbiguous() override;

private:
    CSize GetThumbSize() const;
    CRect GetThumbRect() const;
    void OnButtonDown(CPoint point);
    void OnPointerMove(const MouseEvent& event);
    void OnButtonUp();
    void CancelDrag();
    void SetValueFromPoint(CPoint point);

    ITamsoBinding<double> value;
    ITamsoBinding<Str> orientation;
    IEventBinding onCommit;
    bool dragging = false;
    // What CancelDrag goes back to; set at each press that starts a drag.
    double valueAtPress = 0;
    // Started by the press and stopped by the release, or by a move without a pressed button.
    TmsControls::DragWatch escape;
};

}  // namespace Framework::UI::Experimental
