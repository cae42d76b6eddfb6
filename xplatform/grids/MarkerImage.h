#pragma once

#include "platform/glazier.h"
#include "xplatform/grids/Marker.h"

namespace Framework::UI::Experimental {

// What a marker looks like. A band runs across its bounds at the height of the image rectangle, the other
// shapes fill their bounds.
class MarkerImage final : public FlexibleImage {
public:
    explicit MarkerImage(const Marker& marker)
        : shape(marker.shape), color(marker.color), angle(marker.angle) {}

    using FlexibleImage::Draw;
    void Draw(const DCXCDC& dc, const DrawParams& given) override;

private:
    void DrawRing(SkCanvas* canvas, const DrawParams& params) const;
    void DrawSwatch(SkCanvas* canvas, const DrawParams& params) const;
    void DrawBand(SkCanvas* canvas, const DrawParams& params) const;
    void DrawTriangle(SkCanvas* canvas, const DrawParams& params) const;

    uint32_t shape;
    COLORREF color;
    double angle;
};

}  // namespace Framework::UI::Experimental
