#pragma once
// Properties and methods of data sources as the scripts of a page see them.

#include <map>
#include <memory>
#include <vector>

#include "binding/IEventBind.h"
#include "binding/PropertyAccessors.h"
#include "platform/bindery/data-source.h"
#include "platform/mfc/message-map.h"

namespace Framework::Internal {

// One property. Texts and whole numbers only; anything else answers E_INVALIDARG.
class VariantDataBind : public TmsUtils::LifetimeTracked {
public:
    VariantDataBind(IDataSource* dataSource, const wchar_t* propertyName);
    ~VariantDataBind();

    HRESULT ReadDataSource(VARIANT* value);
    HRESULT WriteDataSource(VARIANT value);

    // The function is called with each new value until it answers failure, as those of a closed page do.
    HRESULT AddListener(IDispatch* function);
    HRESULT RemoveListener(IDispatch* function);

private:
    using Function = TmsUtils::comlike_ptr<IDispatch>;

    BindListener Listener();
    void TellListeners();
    TmsStringT<wchar_t> ReadText();

    DataSourcePointer dataSource;
    std::unique_ptr<IBaseDataBind> bind;
    std::vector<Function> listeners;
    TmsStringT<wchar_t> toldValue;
};

// One method, without arguments or with one text. It runs after the current message.
class VariantEventBind {
public:
    VariantEventBind(IDataSource* dataSource, const wchar_t* methodName);

    HRESULT FireEvent(SAFEARRAY* arguments);

private:
    std::unique_ptr<IEventBind> bind;
};

// What a browser has bound so far, by data source, ":" and member.
struct VariantBindMap {
    std::map<TmsStringT<wchar_t>, std::unique_ptr<VariantDataBind>> data;
    std::map<TmsStringT<wchar_t>, std::unique_ptr<VariantEventBind>> events;
};
// Null when there is no such data source.
VariantDataBind* GetVariantDataBind(VariantBindMap& binds, IDataContext* context,
                                    const TmsStringT<wchar_t>& dataSourceName,
                                    const TmsStringT<wchar_t>& propertyName);
VariantEventBind* GetVariantEventBind(VariantBindMap& binds, IDataContext* context,
                                      const TmsStringT<wchar_t>& dataSourceName,
                                      const TmsStringT<wchar_t>& methodName);
inline void DestroyVariantBindMap(VariantBindMap& binds) { binds = {}; }

}  // namespace Framework::Internal
