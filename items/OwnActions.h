#pragma once

#include <initializer_list>
#include <set>

#include "platform/utils/string.h"

// By these attributes, such as L"@onResize", an item writes, calls or makes something as soon as it is shown,
// and not only when somebody uses it. Who has one registers it by a static object beside it. Items that only
// the user's document holds go without: he may have got it from anybody, with a workspace.
class OwnActions {
public:
    OwnActions(std::initializer_list<TmsStringT<wchar_t>> attributes) { All().insert(attributes); }

    static std::set<TmsStringT<wchar_t>>& All() {
        static std::set<TmsStringT<wchar_t>> all;
        return all;
    }
};
