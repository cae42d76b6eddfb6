/*
 * Picks the horizontal or vertical dpi of the metrics for each length and leaves the arithmetic to
 * Scale and Unscale.
 */
#include "core/DpiScale.h"

namespace DpiScale {

int ScaleHorizontal(const Glazier::IMetrics& metrics, int value) { return Scale(value, metrics.DpiX()); }
int ScaleVertical(const Glazier::IMetrics& metrics, int value) { return Scale(value, metrics.DpiY()); }
CSize ScaleSize(const Glazier::IMetrics& metrics, int cx, int cy) {
    return {ScaleHorizontal(metrics, cx), ScaleVertical(metrics, cy)};
}
// Both directions drop the fraction, so a round trip can lose a unit: at 144 dpi, 5 becomes 7
// pixels, and 7 pixels become 4.
int UnscaleHorizontal(const Glazier::IMetrics& metrics, int pixels) {
    return Unscale(pixels, metrics.DpiX());
}
int UnscaleVertical(const Glazier::IMetrics& metrics, int pixels) { return Unscale(pixels, metrics.DpiY()); }

}  // namespace DpiScale

CRect ScaleEdgeThicknessByDpi(const CRect& edges, const Glazier::IMetrics& metrics) {
    using namespace DpiScale;
    return {ScaleHorizontal(metrics, edges.left), ScaleVertical(metrics, edges.top),
            ScaleHorizontal(metrics, edges.right), ScaleVertical(metrics, edges.bottom)};
}
