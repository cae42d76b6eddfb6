#pragma once

#include <cstdint>

#include "platform/mfc/values.h"

namespace Framework {

// The sides to which an item sticks when it has more room than it needs. With both sides of an axis it grows,
// with none it is centered.
enum StretchFlags : uint32_t {
    Stretch_None = 0,
    Stretch_Left = 0x1,
    Stretch_Right = 0x2,
    Stretch_Horizontal = Stretch_Left | Stretch_Right,
    Stretch_Top = 0x100,
    Stretch_Bottom = 0x200,
    Stretch_Vertical = Stretch_Top | Stretch_Bottom,
    Stretch_Both = Stretch_Horizontal | Stretch_Vertical,
};

// How large an item wants to be. AddWidths, AddHeights and Inflate keep minimum <= preferred <= maximum. They
// ignore negative numbers, and sums that would overflow.
struct LayoutProperties {
    CSize preferred;
    CSize minimum;
    static constexpr int endless = 65535;
    CSize maximum;  // `endless`: no limit
    bool heightDependsOnWidth = false;
    bool widthDependsOnHeight = false;
    uint32_t stretchFlags = Stretch_None;  // bits of `StretchFlags`

    bool IsEmpty() const { return *this == LayoutProperties(); }
    int AddWidths(int dPreferred, int dMinimum, int dMaximum);  // returns the new minimum
    int AddHeights(int dPreferred, int dMinimum, int dMaximum);
    void Inflate(CSize size);
    void WidthAtLeast(int v);
    void HeightAtLeast(int v);
    void WidthAtMost(int v);
    void HeightAtMost(int v);
    void MaximumWidthAtLeast(int v);
    void MaximumHeightAtLeast(int v);
    void StretchHorizontally();
    void StretchVertically();
    void SetFixed(CSize size) { preferred = minimum = maximum = size; }

    // Returns the item's rectangle in `rect`, by its sizes and stretch flags. If the minimum size does not
    // fit, the rectangle extends beyond `rect`.
    CRect LayoutInRect(const CRect& rect) const;
    bool operator==(const LayoutProperties&) const = default;
};

}  // namespace Framework
