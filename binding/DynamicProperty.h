#pragma once

#include "binding/DynamicDataSource.h"

// A property that was added to a data source because a binding text names it. Do not give this template the
// attribute visibility("hidden"). Otherwise the program and the library would each have their own copy of
// this class, and delegates made from the two copies would be unequal.
template <class T>
class WDynamicProperty : public WDynamicPropertyBase {
public:
    using Str = TmsStringT<wchar_t>;
    using Getter = TmsUtils::Delegate<T(const Str&)>;
    using Setter = TmsUtils::Delegate<void(const Str&, const T&)>;

    WDynamicProperty(const Getter& getter, const Setter& setter, const Str& path)
        : getter(getter), setter(setter), path(path) {}

    T Get() { return getter(path); }
    void Set(const T& value) { setter(path, value); }

private:
    Getter getter;
    Setter setter;
    Str path;
};
