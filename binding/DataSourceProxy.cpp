#include "binding/DataSourceProxy.h"

#include "binding/PropertyAccessors.h"
#include "binding/ValueTypes.h"

namespace Framework {

using TmsUtils::MakeDelegate;

namespace {

template <class F>
struct Forwarder;
template <class R, class... A>
struct Forwarder<R(A...)> {
    // Answers the type's empty value while the target has nothing to call.
    static R Call(void* memento, A... arguments) {
        const TmsUtils::Delegate<R(A...)> delegate(*static_cast<TmsUtils::DelegateMemento*>(memento));
        return delegate ? delegate(std::forward<A>(arguments)...) : R();
    }
};

template <class F>
bool PublishMethod(DataSourceProxy& proxy, const TmsStringT<wchar_t>& name, TmsUtils::DelegateMemento& target,
                   const runtime_type_base& type) {
    if (!TypeOf<F>().IsSameType(type)) return false;
    proxy._AddDelegate(name, TmsUtils::Delegate<F>(&target, &Forwarder<F>::Call), type);
    return true;
}

template <class T>
bool PublishValue(DataSourceProxy& proxy, const TmsStringT<wchar_t>& name, TmsUtils::DelegateMemento& target,
                  const runtime_type_base& type) {
    if (PublishMethod<T()>(proxy, name, target, type) ||
        PublishMethod<void(const T&)>(proxy, name, target, type))
        return true;
    if (!TypeOf<T>().IsSameType(type) && !TypeOf<const T>().IsSameType(type)) return false;
    proxy._AddType(name, type);
    return true;
}

}  // namespace

DataSourceProxy::~DataSourceProxy() { UnregisterFromBaseDataSource(); }

IDataContext* DataSourceProxy::GetDataContext() {
    IDataSourceProvider* const provider = target ? target->GetDataSourceProvider() : nullptr;
    return provider ? provider->GetDataContext() : nullptr;
}

void DataSourceProxy::SetDataSource(IDataSource* newTarget) {
    if (newTarget == target) return;
    targetName = newTarget->GetDataSourceName();
    UnregisterFromBaseDataSource();
    target = newTarget;
    PostConstruct();
    std::vector<TmsStringT<wchar_t>> names;
    ForEachName([&](const TmsStringT<wchar_t>& own, const runtime_type_base&) { names.push_back(own); });
    for (const auto& own : names) UpdateListeners(own);
}

void DataSourceProxy::Publish(Entry& entry) {
    if (PublishMethod<void()>(*this, entry.name, entry.delegate, *entry.type)) return;
#define TRY(T) \
    if (PublishValue<T>(*this, entry.name, entry.delegate, *entry.type)) return;
    FOR_CONTROL_VALUE_TYPES(TRY)
}

void DataSourceProxy::PostConstruct() {
    for (auto& [own, entry] : entries) entry.delegate = {};
    target->ForEachName([&](const TmsStringT<wchar_t>& shown, const runtime_type_base& type) {
        const auto [position, isNew] = entries.try_emplace(shown, Entry{this, shown, {}, &type});
        Entry& entry = position->second;
        if (isNew) Publish(entry);
        if (type.IsSameType(*entry.type)) entry.delegate = target->GetDelegateMemento(shown, type);
        target->Register(MakeDelegate<&Entry::OnChanged>(&entry), shown);
    });
    AddDestroyedHandler(*target, MakeDelegate<&DataSourceProxy::BaseDataSourceDeleted>(this));
}

void DataSourceProxy::UnregisterFromBaseDataSource() {
    if (!target) return;
    RemoveDestroyedHandler(*target, MakeDelegate<&DataSourceProxy::BaseDataSourceDeleted>(this));
    for (auto& [own, entry] : entries) target->UnRegister(MakeDelegate<&Entry::OnChanged>(&entry), own);
}

void DataSourceProxy::BaseDataSourceDeleted() {
    for (auto& [own, entry] : entries) entry.delegate = {};
    target = nullptr;
}

}  // namespace Framework
