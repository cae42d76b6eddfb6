#pragma once
// Gives the scripts of a web page access to properties and methods of data sources.

#include <map>
#include <memory>
#include <vector>

#include "binding/IEventBind.h"
#include "binding/PropertyAccessors.h"
#include "platform/bindery/data-source.h"
#include "platform/mfc/message-map.h"

namespace Framework::Internal {

// Access to one property, which has to be a text or an int. For other types, reading and writing return
// E_INVALIDARG.
class VariantDataBind : public TmsUtils::LifetimeTracked {
public:
    VariantDataBind(IDataSource* dataSource, const wchar_t* propertyName);
    ~VariantDataBind();

    HRESULT ReadDataSource(VARIANT* value);
    HRESULT WriteDataSource(VARIANT value);

    // Calls the function with each new value until a call fails, for instance because the page was closed.
    HRESULT AddListener(IDispatch* function);
    HRESULT RemoveListener(IDispatch* function);

private:
    using Function = TmsUtils::comlike_ptr<IDispatch>;

    BindListener Listener();
    void NotifyListeners();
    TmsStringT<wchar_t> ReadText();

    DataSourcePointer dataSource;
    std::unique_ptr<IBaseDataBind> bind;
    std::vector<Function> listeners;
    TmsStringT<wchar_t> reportedValue;
};

// Access to one method, which takes no arguments or one text. The call is posted, so `FireEvent` returns
// before the method runs.
class VariantEventBind {
public:
    VariantEventBind(IDataSource* dataSource, const wchar_t* methodName);

    HRESULT FireEvent(SAFEARRAY* arguments);

private:
    std::unique_ptr<IEventBind> bind;
};

// The properties and methods that the page of a browser control has used so far, by "source:member".
struct VariantBindMap {
    std::map<TmsStringT<wchar_t>, std::unique_ptr<VariantDataBind>> data;
    std::map<TmsStringT<wchar_t>, std::unique_ptr<VariantEventBind>> events;
};
// Both functions return null if there is no such data source. A bind that `binds` already contains is
// returned even if its data source has been destroyed.
VariantDataBind* GetVariantDataBind(VariantBindMap& binds, IDataContext* context,
                                    const TmsStringT<wchar_t>& dataSourceName,
                                    const TmsStringT<wchar_t>& propertyName);
VariantEventBind* GetVariantEventBind(VariantBindMap& binds, IDataContext* context,
                                      const TmsStringT<wchar_t>& dataSourceName,
                                      const TmsStringT<wchar_t>& methodName);
inline void DestroyVariantBindMap(VariantBindMap& binds) { binds = {}; }

}  // namespace Framework::Internal
