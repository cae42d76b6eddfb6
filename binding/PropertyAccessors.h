#pragma once
// Finds the getter and setter of a data source for a binding path. A path is the name of a property, or a
// name, ":" and an argument.

#include "platform/bindery/data-source.h"

namespace Framework {

inline TmsStringT<wchar_t> GetPathName(const TmsStringT<wchar_t>& path) {
    const int colon = path.Find(L':');
    return colon < 0 ? path : path.Left(colon);
}
inline TmsStringT<wchar_t> GetPathArgument(const TmsStringT<wchar_t>& path) {
    const int colon = path.Find(L':');
    return colon < 0 ? TmsStringT<wchar_t>() : path.Mid(colon + 1);
}

// Reads or writes a property, with or without an argument from the path. At most one of the two delegates is
// set.
template <class Arged, class Plain>
struct PropertyAccessor {
    TmsUtils::Delegate<Arged> arged;
    TmsUtils::Delegate<Plain> plain;
};
template <class T>
using PropertyGetter = PropertyAccessor<T(const TmsStringT<wchar_t>&), T()>;
template <class T>
using PropertySetter = PropertyAccessor<void(const TmsStringT<wchar_t>&, const T&), void(const T&)>;

template <class Arged, class Plain>
PropertyAccessor<Arged, Plain> FindPropertyAccessor(IReflectable& reflection, const wchar_t* prefix,
                                                    const wchar_t* argedPrefix,
                                                    const TmsStringT<wchar_t>& path) {
    const TmsStringT<wchar_t> plainName = prefix + path, argedName = argedPrefix + GetPathName(path);
    const auto [position, delegate] =
        reflection._GetDelegate({{plainName, TypeOf<Plain>()}, {argedName, TypeOf<Arged>()}});
    PropertyAccessor<Arged, Plain> found;
    if (position == 0)
        found.plain = TmsUtils::Delegate<Plain>(delegate);
    else if (position == 1)
        found.arged = TmsUtils::Delegate<Arged>(delegate);
    return found;
}
template <class T>
PropertyGetter<T> FindPropertyGetter(IReflectable& reflection, const TmsStringT<wchar_t>& path) {
    return FindPropertyAccessor<T(const TmsStringT<wchar_t>&), T()>(reflection, L"get_", L"get_arged_", path);
}
template <class T>
PropertySetter<T> FindPropertySetter(IReflectable& reflection, const TmsStringT<wchar_t>& path) {
    return FindPropertyAccessor<void(const TmsStringT<wchar_t>&, const T&), void(const T&)>(
        reflection, L"put_", L"put_arged_", path);
}

inline void AddDestroyedHandler(IDataSource& source, const TmsUtils::Delegate<void()>& handler) {
    if (auto* implementation = dynamic_cast<DataSourceImpl*>(&source))
        implementation->AddOnDestroyedHandler(handler);
}
inline void RemoveDestroyedHandler(IDataSource& source, const TmsUtils::Delegate<void()>& handler) {
    if (auto* implementation = dynamic_cast<DataSourceImpl*>(&source))
        implementation->RemoveOnDestroyedHandler(handler);
}

// A pointer to a data source that becomes null when the data source is destroyed.
class DataSourcePointer {
public:
    explicit DataSourcePointer(IDataSource* source = nullptr) { Set(source); }
    ~DataSourcePointer() { Set(nullptr); }
    DataSourcePointer(const DataSourcePointer&) = delete;
    DataSourcePointer& operator=(const DataSourcePointer&) = delete;

    void Set(IDataSource* newSource) {
        if (newSource == source) return;
        const auto destroyed = TmsUtils::MakeDelegate<&DataSourcePointer::OnDestroyed>(this);
        if (source) RemoveDestroyedHandler(*source, destroyed);
        source = newSource;
        if (source) AddDestroyedHandler(*source, destroyed);
    }
    operator IDataSource*() const { return source; }
    IDataSource* operator->() const { return source; }

private:
    void OnDestroyed() { source = nullptr; }

    IDataSource* source = nullptr;
};

}  // namespace Framework
