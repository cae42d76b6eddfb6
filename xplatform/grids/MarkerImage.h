#pragma once

#include <map>

#include "include/core/SkImage.h"
#include "platform/glazier/images.h"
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

// Paints markers of equal looks from one picture: copying is many times faster than drawing.
class MarkerPainter {
public:
    // The box is as large as markers are at this density.
    void Draw(SkCanvas* canvas, const Marker& marker, const CRect& box, IImage::Effect effect,
              const Glazier::IMetrics& metrics);

private:
    struct Look {
        uint32_t shape;
        COLORREF color;
        uint64_t angle;  // its bits, which order any value
        IImage::Effect effect;
        const Glazier::IMetrics* metrics;  // one for each density

        auto operator<=>(const Look&) const = default;
    };
    std::map<Look, sk_sp<SkImage>> pictures;
};

}  // namespace Framework::UI::Experimental
