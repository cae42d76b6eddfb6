#pragma once

#include "platform/glazier/metrics.h"
#include "platform/mfc/values.h"

// Converts between pixels and the lengths at 96 dpi that documents and preferences contain. 0 and -1 stay as
// they are; all other results are at least 1.
namespace DpiScale {

constexpr int Scale(int value, int dpi) {
    if (value == 0 || value == -1) return value;
    const int scaled = static_cast<int>(static_cast<long long>(value) * dpi / 96);
    return scaled > 1 ? scaled : 1;
}
constexpr int Unscale(int pixels, int dpi) {
    if (pixels == 0 || pixels == -1) return pixels;
    const int units = static_cast<int>(static_cast<long long>(pixels) * 96 / dpi);
    return units > 1 ? units : 1;
}

int ScaleHorizontal(const Glazier::IMetrics& metrics, int value);
int ScaleVertical(const Glazier::IMetrics& metrics, int value);
CSize ScaleSize(const Glazier::IMetrics& metrics, int cx, int cy);
int UnscaleHorizontal(const Glazier::IMetrics& metrics, int pixels);
int UnscaleVertical(const Glazier::IMetrics& metrics, int pixels);

}  // namespace DpiScale

// Converts the widths of the four edges to pixels, each with the dpi of its axis.
CRect ScaleEdgeThicknessByDpi(const CRect& edges, const Glazier::IMetrics& metrics);
