#include "binding/DynamicBind.h"

#include "binding/PropertyAccessors.h"

namespace Framework {

template <class T>
Bind_DynamicBind<T>::~Bind_DynamicBind() {
    EndLifetime();
    if (dataSource) {
        for (const Registration& registration : registrations)
            dataSource->UnRegisterP(PropertyChanged(), registration.name);
        RemoveDestroyedHandler(*dataSource, SourceDestroyed());
    }
    if (std::get<0>(this->arguments)) this->template Arg<0>().RemoveListener(SourceChanged());
}

template <class T>
void Bind_DynamicBind<T>::Connect(BindParseContext*) {
    bindType = this->template ReadArg<2>();
    auto& source = this->template Arg<0>();
    source.AddListener(SourceChanged());
    source.Read(dataSource);
    if (dataSource) AddDestroyedHandler(*dataSource, SourceDestroyed());
}

// The listener also hears that the data source was replaced. Of changes it hears through the bind: a data
// source keeps a listener once, and that entry may belong to another part of the same expression.
template <class T>
void Bind_DynamicBind<T>::AddListener(const BindListener& listener) {
    auto& source = this->template Arg<0>();
    if (source.GetUpdateType() != NoUpdate) source.AddListener(listener);
    if (!dataSource) return;
    registrations.push_back({listener, ReadName()});
    dataSource->RegisterP(PropertyChanged(), registrations.back().name);
}

template <class T>
void Bind_DynamicBind<T>::RemoveListener(const BindListener& listener) {
    auto& source = this->template Arg<0>();
    if (source.GetUpdateType() != NoUpdate) source.RemoveListener(listener);
    const auto found = std::ranges::find(registrations, listener, &Registration::listener);
    if (found == registrations.end()) return;
    const TmsStringT<wchar_t> name = found->name;
    registrations.erase(found);
    const auto other = std::ranges::find(registrations, name, &Registration::name);
    if (dataSource && other == registrations.end()) dataSource->UnRegisterP(PropertyChanged(), name);
}

// The first one told may close others, or this bind.
template <class T>
void Bind_DynamicBind<T>::OnPropertyChanged(const TmsStringT<wchar_t>& name) {
    const auto self = TmsUtils::GetWeak(this);
    for (const Registration& told : std::vector(registrations)) {
        if (!self) return;
        const auto standing = std::ranges::find(registrations, told.listener, &Registration::listener);
        if (told.name == name && standing != registrations.end()) told.listener();
    }
}

template <class T>
void Bind_DynamicBind<T>::Read(T& value) {
    if (!dataSource) return;
    if (const auto getter = FindPropertyGetter<T>(*dataSource, ReadName()).plain) value = getter();
}

template <class T>
void Bind_DynamicBind<T>::Write(const T& value) {
    if (bindType != TwoWay || !dataSource) return;
    if (const auto setter = FindPropertySetter<T>(*dataSource, ReadName()).plain) setter(value);
}

template <class T>
void Bind_DynamicBind<T>::OnSourceChanged() {
    const TmsStringT<wchar_t> name = ReadName();
    IDataSource* const former = std::exchange(dataSource, this->template ReadArg<0>());
    for (Registration& registration : registrations) {
        if (former) former->UnRegisterP(PropertyChanged(), registration.name);
        registration.name = name;
        if (dataSource) dataSource->RegisterP(PropertyChanged(), name);
    }
    if (former) RemoveDestroyedHandler(*former, SourceDestroyed());
    if (dataSource) AddDestroyedHandler(*dataSource, SourceDestroyed());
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
