#pragma once

#include <initializer_list>
#include <set>

#include "platform/utils/string.h"

// Lists attributes, such as L"@onResize", by which an item may write a value, call a method or create an
// object as soon as it is shown, not only when the user uses it. A control with such attributes registers
// them by a static object. An item that is defined in the user's document, but not in the application's, may
// come from an imported workspace of unknown origin. For such an item, bindings in these attributes are
// ignored.
class OwnActions {
public:
    OwnActions(std::initializer_list<TmsStringT<wchar_t>> attributes) { All().insert(attributes); }

    static std::set<TmsStringT<wchar_t>>& All() {
        static std::set<TmsStringT<wchar_t>> all;
        return all;
    }
};
