/*
 * Adjusts the minimum, preferred and maximum size of a layout item and places the item in a
 * rectangle. Width and height go through the same helpers independently of each other. The
 * adjusting methods change the sizes and stretch flags that `LayoutInRect` later reads, without
 * changing them, to find the position and length on each axis.
 */
#include "platform/glazier/layout-properties.h"

#include <limits>

namespace Framework {
namespace {

constexpr int unlimited = 65535;

// Adds a positive delta. Leaves the value unchanged if the delta is negative or the sum does not fit.
int Sum(int value, int delta) {
    const long long sum = static_cast<long long>(value) + delta;
    return sum > std::numeric_limits<int>::max() ? value : std::max(value, static_cast<int>(sum));
}

int Add(LONG& preferred, LONG& minimum, LONG& maximum, int dPreferred, int dMinimum, int dMaximum) {
    // The order matters: each value is raised to at least the one before, so minimum <= preferred
    // <= maximum holds afterwards. From 10, 20, 30, a `dMinimum` of 15 alone gives 25, 25, 30.
    minimum = Sum(minimum, dMinimum);
    preferred = std::max(Sum(preferred, dPreferred), minimum);
    maximum = std::max(Sum(maximum, dMaximum), preferred);
    return minimum;
}

struct Span {
    int start, end;
};

Span Place(Span room, int minimum, int preferred, int maximum, bool keepsToStart, bool keepsToEnd) {
    const int available = room.end - room.start;
    const int wanted = keepsToStart && keepsToEnd ? available : std::min(preferred, available);
    // The minimum is applied last and wins over the maximum and the room. With 20, 40, 60 in a
    // room from 0 to 100, keeping to both sides gives 0 to 60, to the end 60 to 100, to neither 30
    // to 70. A room from 0 to 10 gives -5 to 15.
    const int length = std::max(std::min(wanted, maximum), minimum);
    const int start = keepsToStart ? room.start
                      : keepsToEnd ? room.end - length
                                   : room.start + (available - length) / 2;
    return {start, start + length};
}

}  // namespace

int LayoutProperties::AddWidths(int dPreferred, int dMinimum, int dMaximum) {
    return Add(preferred.cx, minimum.cx, maximum.cx, dPreferred, dMinimum, dMaximum);
}
int LayoutProperties::AddHeights(int dPreferred, int dMinimum, int dMaximum) {
    return Add(preferred.cy, minimum.cy, maximum.cy, dPreferred, dMinimum, dMaximum);
}
void LayoutProperties::Inflate(CSize size) {
    AddWidths(size.cx, size.cx, size.cx);
    AddHeights(size.cy, size.cy, size.cy);
}

void LayoutProperties::WidthAtLeast(int v) {
    for (LONG* width : {&preferred.cx, &minimum.cx, &maximum.cx}) *width = std::max(*width, v);
}
void LayoutProperties::HeightAtLeast(int v) {
    for (LONG* height : {&preferred.cy, &minimum.cy, &maximum.cy}) *height = std::max(*height, v);
}
void LayoutProperties::WidthAtMost(int v) {
    // Lowers the minimum too, so the order of the three values is kept.
    for (LONG* width : {&preferred.cx, &minimum.cx, &maximum.cx}) *width = std::min(*width, v);
}
void LayoutProperties::HeightAtMost(int v) {
    for (LONG* height : {&preferred.cy, &minimum.cy, &maximum.cy}) *height = std::min(*height, v);
}
void LayoutProperties::MaximumWidthAtLeast(int v) { maximum.cx = std::max(maximum.cx, v); }
void LayoutProperties::MaximumHeightAtLeast(int v) { maximum.cy = std::max(maximum.cy, v); }
void LayoutProperties::StretchHorizontally() {
    stretchFlags |= Stretch_Horizontal;
    // `LayoutInRect` limits the length to the maximum, so a small one would stop the stretching.
    MaximumWidthAtLeast(unlimited);
}
void LayoutProperties::StretchVertically() {
    stretchFlags |= Stretch_Vertical;
    MaximumHeightAtLeast(unlimited);
}

CRect LayoutProperties::LayoutInRect(const CRect& rect) const {
    const Span x = Place({rect.left, rect.right}, minimum.cx, preferred.cx, maximum.cx,
                         stretchFlags & Stretch_Left, stretchFlags & Stretch_Right);
    const Span y = Place({rect.top, rect.bottom}, minimum.cy, preferred.cy, maximum.cy,
                         stretchFlags & Stretch_Top, stretchFlags & Stretch_Bottom);
    return {x.start, y.start, x.end, y.end};
}

}  // namespace Framework
