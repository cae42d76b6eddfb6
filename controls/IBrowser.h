#pragma once

#include "binding/VariantDataBind.h"

namespace Framework::Internal {

// How the object that a host gives to the scripts of a page reaches the data sources around the browser. The
// browser owns the binds; they are null when there is no such data source.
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
