/*
 * Converts between orientations and their attribute texts through one table, indexed by the enum
 * value.
 */
#include "items/Orientation.h"

#include <array>

#include "binding/TamsoBinding.h"
#include "items/AttributeNames.h"

namespace {
// Keep the order of the enum: L"vertical" at index 2 is Orientation_Vertical.
constexpr std::array<const wchar_t*, 4> names = {L"notRead", L"default", L"vertical", L"horizontal"};
const AttributeNames ofOrientation(L"orientation", names);
}  // namespace

Orientation OrientationFromString(const TmsStringT<wchar_t>& text) {
    for (size_t i = 0; i < names.size(); ++i)
        if (text == names[i]) return static_cast<Orientation>(i);
    return Orientation_NotRead;
}
Orientation OrientationFromString(const ITamsoBinding<TmsStringT<wchar_t>>& binding) {
    return OrientationFromString(binding.GetValue());
}
const wchar_t* OrientationToString(Orientation orientation) {
    const auto index = static_cast<size_t>(orientation);
    // A negative value becomes a huge index, so it also gives L"notRead".
    return names[index < names.size() ? index : 0];
}
