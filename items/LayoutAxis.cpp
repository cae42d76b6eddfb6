#include "items/LayoutAxis.h"

#include <algorithm>

namespace LayoutAxis {
namespace {

constexpr int unlimited = 65535;

}  // namespace

BoundRect BindRect(int orientation, CRect& rect) {
    const CoordinateSystem& system = CoordinateSystem::Get(orientation);
    const auto order = system.EdgeOrder();
    LONG* const edges[] = {&rect.left, &rect.top, &rect.right, &rect.bottom};
    return {*edges[order[0]], *edges[order[1]], *edges[order[2]], *edges[order[3]], system.IsTransposed()};
}

void Axis::AllAtLeast(int v) {
    for (CSize* size : {&properties.preferred, &properties.minimum, &properties.maximum})
        Ref(*size) = std::max(Ref(*size), v);
}
void Axis::SetAll(int v) {
    Ref(properties.preferred) = Ref(properties.minimum) = Ref(properties.maximum) = v;
}
void Axis::MinimumAtMost(int v) { Ref(properties.minimum) = std::min(Minimum(), v); }
void Axis::SetMinimum(int v) {
    Ref(properties.minimum) = v;
    PreferredAtLeast(v);
}
void Axis::PreferredAtLeast(int v) {
    Ref(properties.preferred) = std::max(Preferred(), v);
    MaximumAtLeast(v);
}
void Axis::PreferredAtMost(int v) {
    Ref(properties.preferred) = std::min(Preferred(), v);
    MinimumAtMost(v);
}
void Axis::SetPreferred(int v) {
    Ref(properties.preferred) = v;
    MinimumAtMost(v);
    MaximumAtLeast(v);
}
void Axis::MaximumAtLeast(int v) { Ref(properties.maximum) = std::max(Maximum(), v); }
void Axis::SetMaximum(int v) {
    Ref(properties.maximum) = v;
    PreferredAtMost(v);
}

int Axis::Add(const Framework::LayoutProperties& other) {
    return Add(Get(other.preferred), Get(other.minimum), Get(other.maximum));
}
int Axis::Add(int preferred, int minimum, int maximum) {
    return vertical ? properties.AddHeights(preferred, minimum, maximum)
                    : properties.AddWidths(preferred, minimum, maximum);
}

void Axis::Stretch() { vertical ? properties.StretchVertically() : properties.StretchHorizontally(); }
bool Axis::IsStretching() const {
    return properties.stretchFlags &
               (vertical ? Framework::Stretch_Vertical : Framework::Stretch_Horizontal) &&
           Maximum() >= unlimited;
}
bool Axis::IsFixed() const { return Minimum() == Preferred() && Preferred() == Maximum(); }
int Axis::Clamp(int v) const { return std::max(Minimum(), std::min(v, Maximum())); }

OrientedAccessors MakeOrientedAccessors(int orientation, Framework::LayoutProperties& properties) {
    const CoordinateSystem& system = CoordinateSystem::Get(orientation);
    using namespace Framework;
    constexpr uint32_t placing[] = {Stretch_Left | Stretch_Vertical, Stretch_Top | Stretch_Horizontal,
                                    Stretch_Right | Stretch_Vertical, Stretch_Bottom | Stretch_Horizontal};
    const auto order = system.EdgeOrder();
    const bool transposed = system.IsTransposed();
    return {Axis(properties, transposed),
            Axis(properties, !transposed),
            {placing[order[0]], placing[order[1]], placing[order[2]], placing[order[3]]}};
}

}  // namespace LayoutAxis
