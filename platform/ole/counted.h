#pragma once

#include <type_traits>

#include "platform/ole/values.h"

namespace TmsOle {

// Implements reference counting and QueryInterface: for IUnknown, for the interface `iid`, and for IDispatch
// if the class derives from it.
template <class Interface>
class Counted : public Interface {
public:
    explicit Counted(const GUID& iid = IID_IUnknown) : iid(iid) {}

    HRESULT QueryInterface(const GUID& asked, void** result) override {
        const bool isOwn = asked == IID_IUnknown || asked == iid ||
                           (std::is_base_of_v<IDispatch, Interface> && asked == IID_IDispatch);
        *result = isOwn ? static_cast<Interface*>(this) : nullptr;
        if (!*result) return E_NOINTERFACE;
        AddRef();
        return S_OK;
    }
    ULONG AddRef() override { return ++references; }
    ULONG Release() override {
        const ULONG left = --references;
        if (!left) delete this;
        return left;
    }

protected:
    virtual ~Counted() = default;

private:
    const GUID iid;
    ULONG references = 1;
};

}  // namespace TmsOle
