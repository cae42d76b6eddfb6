#pragma once

#include <array>

#include "xplatform/grids/StaticImageControl.h"

namespace Framework::UI::Experimental {

// The element "anchors": nine squares for choosing the reference point of an object, such as a corner or the
// center. The squares are numbered row by row, from 0 at the top left.
class WAnchorsControl : public ImageBasedControl<WAnchorsControl> {
public:
    explicit WAnchorsControl(WCmnUI_GlobalItemProperties& properties);
    static BindingMap GetBindingMap();

    int CreateItem(_ICmnUI_UIItemContainer& container) override;
    using ImageBasedControl::CreateItem;

protected:
    void InitializeImageHandlers(IPlatformElement::EventHandlers& events) override;
    void DrawOverlay(SkCanvas* canvas) override;
    LayoutProperties CalculateLayoutProperties(CMNUI_DOCK_POSITION dock) override;
    void UpdateAvailableForShowAmbiguous() override;

private:
    static constexpr int none = -1;

    CSize Measure() const;
    std::array<SkRect, 9> GetSquares() const;
    void DrawLines(SkCanvas* canvas, const std::array<SkRect, 9>& squares, const SkPaint& paint) const;
    int HitTest(CPoint point) const;
    void SetHoveredAnchor(int anchor);

    ITamsoBinding<int> selectedAnchor;
    ITamsoBinding<Str> controlStyle;
    int hoveredAnchor = none;
};

}  // namespace Framework::UI::Experimental
