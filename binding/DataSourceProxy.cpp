/*
 * Gives callers delegates that keep working while the object behind them is exchanged. Each
 * published delegate is bound to an entry in `entries`, and a call looks up the target's current
 * method there. PostConstruct fills the entries from the target, whose changes come back through
 * Entry::OnChanged to the proxy's own listeners. Entries outlive a change of target, since
 * published delegates still point to them.
 */
#include "binding/DataSourceProxy.h"

#include "binding/PropertyAccessors.h"
#include "binding/ValueTypes.h"
#include "platform/bindery/data-source-call.h"

namespace Framework {

using TmsUtils::MakeDelegate;

namespace {

template <class Entry, class F>
struct Forwarder;
template <class Entry, class R, class... A>
struct Forwarder<Entry, R(A...)> {
    // Returns an empty value if there is no target, or if the target has no such member.
    static R Call(void* self, A... arguments) {
        const auto& entry = *static_cast<Entry*>(self);
        // A local copy, so that the running call does not depend on `entry.delegate`, which a
        // change of target resets.
        const TmsUtils::Delegate<R(A...)> delegate(entry.delegate);
        const DataSourceCall call(entry.GetTarget());
        return delegate ? delegate(std::forward<A>(arguments)...) : R();
    }
};

template <class F, class Entry>
bool PublishMethod(Entry& entry) {
    if (!TypeOf<F>().IsSameType(*entry.type)) return false;
    entry.owner->_AddDelegate(entry.name, TmsUtils::Delegate<F>(&entry, &Forwarder<Entry, F>::Call),
                              *entry.type);
    return true;
}

template <class T, class Entry>
bool PublishValue(Entry& entry) {
    if (PublishMethod<T()>(entry) || PublishMethod<void(const T&)>(entry)) return true;
    if (!TypeOf<T>().IsSameType(*entry.type) && !TypeOf<const T>().IsSameType(*entry.type)) return false;
    entry.owner->_AddType(entry.name, *entry.type);
    return true;
}

}  // namespace

// The target would otherwise keep delegates to destroyed entries.
DataSourceProxy::~DataSourceProxy() { UnregisterFromBaseDataSource(); }

IDataContext* DataSourceProxy::GetDataContext() {
    IDataSourceProvider* const provider = target ? target->GetDataSourceProvider() : nullptr;
    return provider ? provider->GetDataContext() : nullptr;
}

void DataSourceProxy::SetDataSource(IDataSource* newTarget) {
    if (newTarget == target) return;
    targetName = newTarget->GetDataSourceName();
    // Has to run while `target` is still the old one, since it unregisters there.
    UnregisterFromBaseDataSource();
    target = newTarget;
    PostConstruct();
    // The names are collected first, so that no listener runs during the walk over the members.
    std::vector<TmsStringT<wchar_t>> names;
    ForEachName([&](const TmsStringT<wchar_t>& own, const runtime_type_base&) { names.push_back(own); });
    for (const auto& own : names) UpdateListeners(own);
}

void DataSourceProxy::Publish(Entry& entry) {
    if (PublishMethod<void()>(entry)) return;
#define TRY(T) \
    if (PublishValue<T>(entry)) return;
    FOR_CONTROL_VALUE_TYPES(TRY)
}

void DataSourceProxy::PostConstruct() {
    for (auto& [own, entry] : entries) entry.delegate = {};
    target->ForEachName([&](const TmsStringT<wchar_t>& shown, const runtime_type_base& type) {
        // An existing entry keeps its address and its first type. If "Count" was int() and a new
        // target has it as void(), the delegate stays empty.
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

// Callers may keep their delegates: with an empty memento, they get an empty value.
void DataSourceProxy::BaseDataSourceDeleted() {
    for (auto& [own, entry] : entries) entry.delegate = {};
    target = nullptr;
}

}  // namespace Framework
