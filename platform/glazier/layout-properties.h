#pragma once

#include <cstdint>

#include "platform/mfc/values.h"

namespace Framework {

// How large an item wants to be. Additions keep minimum <= preferred <= maximum and never wrap.
struct LayoutProperties {
    CSize preferred;
    CSize minimum;
    static constexpr int endless = 65535;
    CSize maximum;  // `endless`: no limit
    bool heightDependsOnWidth = false;
    bool widthDependsOnHeight = false;
    uint32_t stretchFlags = 0;  // 0x3 grows horizontally, 0x300 vertically

    bool IsEmpty() const { return *this == LayoutProperties(); }
    int AddWidths(int dPreferred, int dMinimum, int dMaximum);  // the new minimum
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

    // By the flags: 1 the preferred length at the leading side, 2 at the trailing side, 3 all of it, 0
    // centred.
    CRect LayoutInRect(const CRect& rect) const;
    bool operator==(const LayoutProperties&) const = default;
};

}  // namespace Framework
