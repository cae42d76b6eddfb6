#pragma once

#include "platform/utils/string.h"

template <class T>
class ITamsoBinding;

// The values of "@orientation". Split containers and separators have values of their own.
enum Orientation : int {
    Orientation_NotRead = 0,
    Orientation_Default = 1,
    Orientation_Vertical = 2,
    Orientation_Horizontal = 3,
};

Orientation OrientationFromString(const TmsStringT<wchar_t>& text);
Orientation OrientationFromString(const ITamsoBinding<TmsStringT<wchar_t>>& binding);
const wchar_t* OrientationToString(Orientation orientation);
