#pragma once

#include "binding/VariantDataBind.h"

namespace Framework::Internal {

// The scripts of a page reach the data sources around the browser through their object `external`, which uses
// this interface. The returned binds belong to the browser, and are null if there is no such data source.
class IBrowser {
public:
    virtual VariantDataBind* GetDataBind(const TmsStringT<wchar_t>& dataSource,
                                         const TmsStringT<wchar_t>& property) = 0;
    virtual VariantEventBind* GetEventBind(const TmsStringT<wchar_t>& dataSource,
                                           const TmsStringT<wchar_t>& event) = 0;
    virtual void ExecScript(const wchar_t* code, const wchar_t* language) = 0;

protected:
    ~IBrowser() = default;
};

}  // namespace Framework::Internal
