#pragma once

#include "binding/BaseBind.h"
#include "platform/utils.h"

// The binds of one item by property name.
class WBindCollection : public TmsUtl::WDictionary<Framework::IBaseBind, TmsStringT<wchar_t>> {
public:
    explicit WBindCollection(bool ownsBinds) : WDictionary(ownsBinds) {}

    Framework::IBaseBind* GetBind(const TmsStringT<wchar_t>& name);  // throws when there is none
};
