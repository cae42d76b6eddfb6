#pragma once

#include <unordered_set>
#include <vector>

#include "core/Modifiers.h"
#include "platform/kernel/types.h"
#include "platform/utils/delegate.h"
#include "platform/utils/text.h"

namespace Framework {

// A line from a marker to another one. Coordinates are fractions of the area that contains the markers.
struct MarkerLink {
    TmsUtils::Guid target;
    double x1 = 0, y1 = 0, x2 = 0, y2 = 0;  // the control points of the curve
    bool straight = false;

    bool operator==(const MarkerLink&) const = default;
};

struct Marker {
    enum Shape : uint32_t { Ring = 0, Swatch = 1, Band = 2, Triangle = 3 };

    double x = 0, y = 0;
    bool enabled = true;  // can be pressed
    bool hidden = false;  // only the links are drawn; the marker can still be pressed
    std::vector<MarkerLink> links;
    TmsUtils::Guid id;
    uint32_t shape = Ring;
    COLORREF color = 0;  // only used by `Swatch`
    double angle = 0;    // degrees, clockwise

    // Ignores shape, color and angle.
    bool operator==(const Marker& other) const {
        return id == other.id && x == other.x && y == other.y && enabled == other.enabled &&
               hidden == other.hidden && links == other.links;
    }
};

// Types of values that the element "markers" expects in a TmsUtils::Any.
using MarkerList = std::vector<Marker>;
using MarkerSelection = std::unordered_set<TmsUtils::Guid>;
using MarkerConstraint = TmsUtils::Delegate<void(const Marker& current, Marker& proposed)>;
// Called for a click that may add a marker at this place. The `Modifier` is the pressed mouse button, or
// Modifier_DoubleClick. Returns whether the list of markers has changed.
using NewMarkerHandler = TmsUtils::Delegate<bool(double x, double y, Modifier)>;
inline constexpr auto Modifier_DoubleClick = static_cast<Modifier>(0x4000);

}  // namespace Framework
