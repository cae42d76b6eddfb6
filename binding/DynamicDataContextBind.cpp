#include "binding/DynamicDataContextBind.h"

#include "binding/CallListeners.h"
#include "binding/IDataContext.h"
#include "binding/ValueTypes.h"

namespace Framework {

using TmsUtils::MakeDelegate;

template <class T>
DynamicDataContextBind<T>::DynamicDataContextBind(ContextBind&& contextBind, const Str& contextName,
                                                  IDataSource* dataSource, const Str& path,
                                                  BindTypeEnum bindType, UpdateTypeEnum updateType)
    : inner(std::make_shared<WDataBind<T>>(contextName, dataSource, path, bindType, updateType)),
      contextBind(std::move(contextBind)),
      bindType(bindType),
      updateType(updateType) {
    this->contextName = contextName;
    this->dataSourceName = dataSource->GetDataSourceName();
    this->path = path;
    this->contextBind->AddListener(MakeDelegate<&DynamicDataContextBind::OnContextChanged>(this));
    TrackFunctionSource(dataSource);
}

template <class T>
DynamicDataContextBind<T>::~DynamicDataContextBind() {
    EndLifetime();
    TrackFunctionSource(nullptr);
    contextBind->RemoveListener(MakeDelegate<&DynamicDataContextBind::OnContextChanged>(this));
}

template <class T>
void DynamicDataContextBind<T>::Connect(BindParseContext* context) {
    if (inner) inner->Connect(context);
}
// Keeps a reference to `inner`: the data source may activate another view, which replaces `inner`.
template <class T>
void DynamicDataContextBind<T>::Read(T& value) {
    if (forcesImmediateUpdate && !functionSource) return void(value = T());
    if (const auto current = inner) current->Read(value);
}
template <class T>
void DynamicDataContextBind<T>::Write(const T& value) {
    if (const auto current = inner) current->Write(value);
}
template <class T>
void DynamicDataContextBind<T>::LogLostValue() const {
    if (inner) inner->LogLostValue();
}

template <class T>
void DynamicDataContextBind<T>::AddListener(const BindListener& listener) {
    if (inner) inner->AddListener(listener);
    listeners.push_back(listener);
}
template <class T>
void DynamicDataContextBind<T>::RemoveListener(const BindListener& listener) {
    if (inner) inner->RemoveListener(listener);
    std::erase(listeners, listener);
}

template <class T>
void DynamicDataContextBind<T>::OnContextChanged() {
    if (inner)
        for (const BindListener& listener : listeners) inner->RemoveListener(listener);
    IDataContext* context = nullptr;
    contextBind->Read(context);
    IDataSource* const dataSource = context ? context->GetDataSource(this->dataSourceName) : nullptr;
    if (!dataSource) {
        inner.reset();
        return;
    }
    inner = std::make_shared<WDataBind<T>>(context->GetContextName(), dataSource, this->path, bindType,
                                           updateType);
    inner->Connect(nullptr);
    TrackFunctionSource(dataSource);
    this->contextName = context->GetContextName();
    for (const BindListener& listener : listeners) inner->AddListener(listener);
    NotifyListeners();
}

// A value that is a function is read at once, not in the next idle pass. Otherwise a control could call the
// old function after its data source was destroyed.
template <class T>
void DynamicDataContextBind<T>::NotifyListeners() {
    if constexpr (std::is_same_v<T, TmsUtils::Any>) {
        const auto self = TmsUtils::GetWeak(this);
        forcesImmediateUpdate = true;
        CallListeners(*this, listeners);
        if (!self) return;
        forcesImmediateUpdate = false;
    }
    CallListeners(*this, listeners);
}

// If `T` is Any, notifies the listeners when `dataSource` is destroyed. The value may be a function of
// `dataSource`, so they have to read again, and get an empty value. Controls may keep showing values of all
// other types.
template <class T>
void DynamicDataContextBind<T>::TrackFunctionSource(IDataSource* dataSource) {
    if constexpr (std::is_same_v<T, TmsUtils::Any>) {
        const auto destroyed = MakeDelegate<&DynamicDataContextBind::OnFunctionSourceDestroyed>(this);
        if (functionSource) RemoveDestroyedHandler(*functionSource, destroyed);
        functionSource = dataSource;
        if (functionSource) AddDestroyedHandler(*functionSource, destroyed);
    }
}

template <class T>
void DynamicDataContextBind<T>::OnFunctionSourceDestroyed() {
    functionSource = nullptr;
    NotifyListeners();
}

#define INSTANTIATE(T) template class DynamicDataContextBind<T>;
FOR_ALL_VALUE_TYPES(INSTANTIATE)

}  // namespace Framework
#undef INSTANTIATE
