#pragma once

#include <array>

#include "core/DpiScale.h"
#include "items/DockPosition.h"
#include "platform/glazier/metrics.h"

// Edges and sizes of rectangles along the main axis of a layout and across it. With these, one algorithm
// arranges items in any direction.
namespace LayoutAxis {

// References to the edges of a rectangle: its start and end, along and across the main axis. If the axis
// leads to the left, for instance, the start is the right edge.
struct BoundRect {
    LONG& startAlong;
    LONG& startAcross;
    LONG& endAlong;
    LONG& endAcross;
    bool transposed;

    // The size of the rectangle along and across the main axis.
    int Along() const { return std::abs(endAlong - startAlong); }
    int Across() const { return std::abs(endAcross - startAcross); }
};
BoundRect BindRect(int orientation, CRect& rect);

// The sizes of an item along one axis. Every operation keeps minimum <= preferred <= maximum. Additions
// ignore negative numbers, and sums that would overflow.
class Axis {
public:
    Axis(Framework::LayoutProperties& properties, bool vertical)
        : properties(properties), vertical(vertical) {}

    int Minimum() const { return Get(properties.minimum); }
    int Preferred() const { return Get(properties.preferred); }
    int Maximum() const { return Get(properties.maximum); }

    void AllAtLeast(int v);
    void MinimumAtMost(int v);
    void SetMinimum(int v);
    void PreferredAtLeast(int v);  // raises the maximum, too
    void PreferredAtMost(int v);   // lowers the minimum, too
    void SetPreferred(int v);
    void MaximumAtLeast(int v);
    void SetMaximum(int v);
    void SetAll(int v);
    int Add(const Framework::LayoutProperties& other);  // returns the new minimum
    int Add(int preferred, int minimum, int maximum);
    int Add(int v) { return Add(v, v, v); }
    void Stretch();
    bool IsStretching() const;  // whether the item grows without limit
    bool IsFixed() const;
    int Clamp(int v) const;

private:
    int Get(const CSize& size) const { return vertical ? size.cy : size.cx; }
    LONG& Ref(CSize& size) { return vertical ? size.cy : size.cx; }

    Framework::LayoutProperties& properties;
    bool vertical;
};

struct OrientedAccessors {
    Axis along;
    Axis across;
    // The stretch flags that attach an item to one edge and make it as long as this edge. One value for each
    // edge, in the order of `CoordinateSystem::EdgeOrder`.
    std::array<uint32_t, 4> placing;
};
OrientedAccessors MakeOrientedAccessors(int orientation, Framework::LayoutProperties& properties);

}  // namespace LayoutAxis

class DockSideAccessors {
public:
    static LayoutAxis::BoundRect ForSide(const CoordinateSystem& system, CRect& rect) {
        return LayoutAxis::BindRect(system.index, rect);
    }
};

// Converts lengths at 96 dpi to pixels and back, along the main axis of a layout or across it. Each axis has
// its own dpi.
class DpiAxisScalers {
public:
    DpiAxisScalers(const CoordinateSystem& system, const Glazier::IMetrics& metrics)
        : dpiAlong(system.IsTransposed() ? metrics.DpiY() : metrics.DpiX()),
          dpiAcross(system.IsTransposed() ? metrics.DpiX() : metrics.DpiY()) {}

    int ToPixelsAlong(int units) const { return DpiScale::Scale(units, dpiAlong); }
    int ToPixelsAcross(int units) const { return DpiScale::Scale(units, dpiAcross); }
    int ToUnitsAlong(int pixels) const { return DpiScale::Unscale(pixels, dpiAlong); }

private:
    int dpiAlong;
    int dpiAcross;
};
