/*
 * Binds a value to a property of a data source through delegates. Connect looks up the getter and,
 * for a two-way bind, the setter; Read and Write then call whichever was found, and do nothing if
 * there is none. A path may carry an argument, as in "name:argument", which is passed to an
 * accessor registered under the name alone.
 */
#include "binding/DataBind.h"

#include "binding/BindParser.h"
#include "binding/IDataContext.h"
#include "binding/ValueTypes.h"
#include "core/DocumentLog.h"
#include "platform/bindery/data-source-call.h"

namespace Framework {

// Calls a getter or setter. If it throws, logs the name of the property and passes the exception on.
template <class F>
static void CallProperty(const IDataSource* source, const IBaseBind& bind, F&& call) {
    // The called property may end the context that owns the source. DataSourceCall lets that
    // context postpone the destruction of its sources until this call is over.
    const DataSourceCall runningCall(source);
    try {
        call();
    } catch (...) {
        LogDocumentFault(DescribeMember(bind.GetDataSourceName(), bind.GetPath()));
        throw;
    }
}

template <class T>
WDataBind<T>::WDataBind(const Str& contextName, IDataSource* dataSource, const Str& path,
                        BindTypeEnum bindType, UpdateTypeEnum updateType)
    : dataSource(dataSource), bindType(bindType), updateType(updateType) {
    this->contextName = contextName;
    // Here the data source must not be null, although the other methods accept a null one.
    this->dataSourceName = dataSource->GetDataSourceName();
    this->path = path;
}

template <class T>
void WDataBind<T>::Connect(BindParseContext*) {
    if (!dataSource) return;
    const Str name = GetPathName(this->path);
    // The full path is tried first. For "Color:3", a plain getter of "Color:3" wins; otherwise a
    // getter of "Color" is sought, and Read passes it "3".
    getter = FindPropertyGetter<T>(*dataSource, this->path).plain;
    if (!getter) argedGetter = FindPropertyGetter<T>(*dataSource, name).arged;
    if (bindType == TwoWay) {
        setter = FindPropertySetter<T>(*dataSource, this->path).plain;
        if (!setter) argedSetter = FindPropertySetter<T>(*dataSource, name).arged;
    }
    const bool isReadable = getter || argedGetter, isWritable = setter || argedSetter;
    // The bind still works for reading after this message; only its writes have no effect.
    if (isReadable && bindType == TwoWay && !isWritable)
        DocumentPlace::LogFault(this->dataSourceName + L"." + this->path +
                                L" is read-only; remove BindType=TwoWay, or register a setter for it");
    if (isReadable || isWritable) return;
    LogUnfitMember(*dataSource, this->path, L"property", TypeOf<T>());
}

template <class T>
void WDataBind<T>::Read(T& value) {
    if (!dataSource) return;
    CallProperty(dataSource, *this, [&] {
        // Without a getter, `value` keeps what the caller put in it.
        if (getter)
            value = getter();
        else if (argedGetter)
            value = argedGetter(GetPathArgument(this->path));
    });
}

template <class T>
void WDataBind<T>::Write(const T& value) {
    if (!dataSource) return;
    CallProperty(dataSource, *this, [&] {
        if (setter)
            setter(value);
        else if (argedSetter)
            argedSetter(GetPathArgument(this->path), value);
    });
}

template <class T>
void WDataBind<T>::LogLostValue() const {
    if (!dataSource || bindType != OneWay) return;
    // Looks the setter up anew, because Connect leaves both setter delegates empty for a one-way
    // bind.
    const bool isWritable = FindPropertySetter<T>(*dataSource, this->path).plain ||
                            FindPropertySetter<T>(*dataSource, GetPathName(this->path)).arged;
    if (isWritable)
        LogDocumentFault(DescribeMember(this->dataSourceName, this->path),
                         L"the user's input is lost; add BindType=TwoWay");
}

// A listener of "name:argument" is also called when "name" changes.
template <class T>
void WDataBind<T>::AddListener(const BindListener& listener) {
    if (!dataSource) return;
    dataSource->Register(listener, this->path);
    if (!GetPathArgument(this->path).IsEmpty()) dataSource->Register(listener, GetPathName(this->path));
}
template <class T>
void WDataBind<T>::RemoveListener(const BindListener& listener) {
    if (!dataSource) return;
    // Must mirror AddListener: a bind to "Color:3" is registered under both "Color:3" and "Color",
    // and both entries have to go.
    dataSource->UnRegister(listener, this->path);
    if (!GetPathArgument(this->path).IsEmpty()) dataSource->UnRegister(listener, GetPathName(this->path));
}

#define INSTANTIATE(T) template class WDataBind<T>;
// The member templates are defined in this source file, so each value type must be instantiated
// here to be linked elsewhere.
FOR_ALL_VALUE_TYPES(INSTANTIATE)

}  // namespace Framework
#undef INSTANTIATE
