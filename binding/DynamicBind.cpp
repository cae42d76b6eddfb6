#include "binding/DynamicBind.h"

#include "platform/bindery/data-source-call.h"
#include "platform/host.h"

namespace Framework {

template <class T>
Bind_DynamicBind<T>::~Bind_DynamicBind() {
    if (std::get<0>(this->arguments)) this->template Arg<0>().RemoveListener(SourceChanged());
    for (const Registration& registration : std::exchange(registrations, {})) Detach(registration);
}

template <class T>
void Bind_DynamicBind<T>::Connect(BindParseContext*) {
    bindType = this->template ReadArg<2>();
    this->template Arg<0>().AddListener(SourceChanged());
    dataSource.Set(this->template ReadArg<0>());
}

// Registers a listener for a property, but not at the data source: the data source notifies this bind, and
// this bind notifies the listener. If several binds of an expression registered the same listener at the data
// source, the data source would store the listener only once, and the first bind to remove it would remove it
// for all binds.
template <class T>
void Bind_DynamicBind<T>::Attach(const Registration& registration) {
    registrations.push_back(registration);
    listeners.Register(registration.listener, registration.name, false);
    if (dataSource) dataSource->RegisterP(PropertyChanged(), registration.name);
}

template <class T>
void Bind_DynamicBind<T>::Detach(const Registration& registration) {
    if (std::ranges::find(registrations, registration) == registrations.end())
        listeners.UnRegister(registration.listener, registration.name, false);
    if (dataSource &&
        std::ranges::find(registrations, registration.name, &Registration::name) == registrations.end())
        dataSource->UnRegisterP(PropertyChanged(), registration.name);
}

// The listener is also called when the data source is replaced. It may be added before there is a data
// source.
template <class T>
void Bind_DynamicBind<T>::AddListener(const BindListener& listener) {
    auto& source = this->template Arg<0>();
    if (source.GetUpdateType() != NoUpdate) source.AddListener(listener);
    Attach({listener, ReadName()});
}

template <class T>
void Bind_DynamicBind<T>::RemoveListener(const BindListener& listener) {
    auto& source = this->template Arg<0>();
    if (source.GetUpdateType() != NoUpdate) source.RemoveListener(listener);
    const auto found = std::ranges::find(registrations, listener, &Registration::listener);
    if (found == registrations.end()) return;
    const Registration removed = *found;
    registrations.erase(found);
    Detach(removed);
}

template <class T>
void Bind_DynamicBind<T>::Read(T& value) {
    UseCurrentSource();
    if (!dataSource) return;
    const DataSourceCall call(dataSource);
    if (const auto getter = FindPropertyGetter<T>(*dataSource, ReadName()).plain) value = getter();
}

template <class T>
void Bind_DynamicBind<T>::Write(const T& value) {
    UseCurrentSource();
    if (bindType != TwoWay || !dataSource) return;
    const DataSourceCall call(dataSource);
    if (const auto setter = FindPropertySetter<T>(*dataSource, ReadName()).plain) setter(value);
}

template <class T>
void Bind_DynamicBind<T>::OnSourceChanged() {
    isSourceOutdated = true;
    if (TmsComponent::IsOnMainThread()) UseCurrentSource();  // else the next read or write calls it
}

template <class T>
void Bind_DynamicBind<T>::UseCurrentSource() {
    if (!isSourceOutdated.exchange(false)) return;
    const std::vector<Registration> moved = std::exchange(registrations, {});
    for (const Registration& registration : moved) Detach(registration);
    dataSource.Set(this->template ReadArg<0>());
    const TmsStringT<wchar_t> name = ReadName();
    for (const Registration& registration : moved) Attach({registration.listener, name});
}

template class Bind_DynamicBind<int>;
template class Bind_DynamicBind<double>;
template class Bind_DynamicBind<unsigned>;
template class Bind_DynamicBind<unsigned long>;
template class Bind_DynamicBind<TmsStringT<wchar_t>>;
template class Bind_DynamicBind<CSize>;
template class Bind_DynamicBind<WCmnUI_Guid>;
template class Bind_DynamicBind<WCmnUI_List>;
template class Bind_DynamicBind<WCmnUI_ListItem>;
template class Bind_DynamicBind<WXmlNode>;
template class Bind_DynamicBind<ImageList>;
template class Bind_DynamicBind<IDataContext*>;
template class Bind_DynamicBind<TmsUtils::Any>;

}  // namespace Framework
