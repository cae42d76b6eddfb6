#pragma once

#include "platform/bindery/data-source.h"
#include "platform/utils/dictionary.h"

class WDynamicPropertyBase {
public:
    virtual ~WDynamicPropertyBase() = default;
};

// A data source whose properties are added at run time.
class WDynamicDataSource : public PartialDataSource<WDynamicDataSource> {
public:
    void FillDataSourceMap() {}

protected:
    TmsUtl::WDictionary<WDynamicPropertyBase, TmsStringT<wchar_t>> dynamicProperties{true};
};
