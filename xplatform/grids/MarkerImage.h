#pragma once

#include <map>

#include "include/core/SkImage.h"
#include "platform/glazier/images.h"
#include "xplatform/grids/Marker.h"

namespace Framework::UI::Experimental {

// Draws a marker. The shape `Band` runs across `DrawParams::bounds`, vertically centered on
// `DrawParams::imageRect`. The other shapes are centered in the bounds.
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

// Draws markers of equal look from a cached picture: copying is many times faster than drawing.
class MarkerPainter {
public:
    // Calls with the same `metrics` must use a `box` of the same size, because they share cached pictures.
    void Draw(SkCanvas* canvas, const Marker& marker, const CRect& box, IImage::Effect effect,
              const Glazier::IMetrics& metrics);

private:
    struct Look {
        uint32_t shape;
        COLORREF color;
        uint64_t angle;  // as bits, so that NaN has an order, too
        IImage::Effect effect;
        const Glazier::IMetrics* metrics;  // identifies the dpi, because each dpi has one IMetrics object

        auto operator<=>(const Look&) const = default;
    };
    std::map<Look, sk_sp<SkImage>> pictures;
};

}  // namespace Framework::UI::Experimental
