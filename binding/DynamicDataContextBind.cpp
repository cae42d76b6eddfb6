#include "binding/DynamicDataContextBind.h"

#include "binding/IDataContext.h"
#include "binding/TellListeners.h"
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
    FollowEndOf(dataSource);
}

template <class T>
DynamicDataContextBind<T>::~DynamicDataContextBind() {
    EndLifetime();
    FollowEndOf(nullptr);
    contextBind->RemoveListener(MakeDelegate<&DynamicDataContextBind::OnContextChanged>(this));
}

template <class T>
void DynamicDataContextBind<T>::Connect(BindParseContext* context) {
    if (inner) inner->Connect(context);
}
// Keeps a reference to `inner`: the data source may activate another view, which replaces it during the call.
template <class T>
void DynamicDataContextBind<T>::Read(T& value) {
    if (isToldAtOnce && !lastSource) return void(value = T());
    if (const auto asked = inner) asked->Read(value);
}
template <class T>
void DynamicDataContextBind<T>::Write(const T& value) {
    if (const auto told = inner) told->Write(value);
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
    FollowEndOf(dataSource);
    this->contextName = context->GetContextName();
    for (const BindListener& listener : listeners) inner->AddListener(listener);
    Tell();
}

// Controls may call a function value at any time, even before they read it again in the next idle pass. Its
// former data source may be destroyed by then, so they read the new value at once.
template <class T>
void DynamicDataContextBind<T>::Tell() {
    if constexpr (std::is_same_v<T, TmsUtils::Any>) {
        const auto self = TmsUtils::GetWeak(this);
        isToldAtOnce = true;
        TellListeners(*this, listeners);
        if (!self) return;
        isToldAtOnce = false;
    }
    TellListeners(*this, listeners);
}

// Only for function values. Controls with other values keep showing the last one.
template <class T>
void DynamicDataContextBind<T>::FollowEndOf(IDataSource* dataSource) {
    if constexpr (std::is_same_v<T, TmsUtils::Any>) {
        const auto ending = MakeDelegate<&DynamicDataContextBind::OnSourceEnding>(this);
        if (lastSource) RemoveDestroyedHandler(*lastSource, ending);
        lastSource = dataSource;
        if (lastSource) AddDestroyedHandler(*lastSource, ending);
    }
}

template <class T>
void DynamicDataContextBind<T>::OnSourceEnding() {
    lastSource = nullptr;
    Tell();
}

#define INSTANTIATE(T) template class DynamicDataContextBind<T>;
FOR_ALL_VALUE_TYPES(INSTANTIATE)

}  // namespace Framework
#undef INSTANTIATE
