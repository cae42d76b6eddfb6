#pragma once

#include "platform/bindery/data-source.h"
#include "platform/utils/dictionary.h"

class WDynamicPropertyBase {
public:
    virtual ~WDynamicPropertyBase() = default;
};

// Gets its properties at run time, one a name.
class WDynamicDataSource : public PartialDataSource<WDynamicDataSource> {
public:
    void FillDataSourceMap() {}

protected:
    TmsUtl::WDictionary<WDynamicPropertyBase, TmsStringT<wchar_t>> dynamicProperties{true};
};
