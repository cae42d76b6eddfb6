#include "binding/BindCollection.h"

#include "items/Exception.h"

Framework::IBaseBind* WBindCollection::GetBind(const TmsStringT<wchar_t>& name) {
    if (Framework::IBaseBind* const bind = Find(name)) return bind;
    ThrowItemException<WCmnUI_Exception>(TmsStringT<wchar_t>::Format(L"Binding not found %s property.", name),
                                         L"WBindCollection::GetBind()");
}
