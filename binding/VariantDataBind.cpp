/*
 * Lets script code read, write and watch properties and call methods through VARIANT values. The
 * two functions at the end find or create one object per member; its constructor looks at the
 * member's runtime type and makes a typed bind only if it can convert that type. An unsuitable
 * member therefore still yields an object, and the error code comes with its first use. Changes go
 * from the bind through a dispatched message to `NotifyListeners`, which invokes the script
 * functions only if the property's text differs from the last one reported.
 */
#include "binding/VariantDataBind.h"

#include <algorithm>

#include "binding/DataBind.h"
#include "binding/EventBind.h"
#include "binding/EventBinding.h"
#include "binding/IDataContext.h"
#include "binding/PropertyAccessors.h"
#include "core/AppFramework.h"
#include "core/HostDependencies.h"

using Str = TmsStringT<wchar_t>;

namespace Framework::Internal {
namespace {

Str ContextNameOf(IDataSource& source) {
    IDataSourceProvider* const provider = source.GetDataSourceProvider();
    IDataContext* const context = provider ? provider->GetDataContext() : nullptr;
    return context ? context->GetContextName() : Str();
}

// The cast is unchecked, so T must be the type that `GetDataType` reports. If the bind leaves
// `value` unchanged, the result is 0 or an empty text.
template <class T>
T ReadFrom(IBaseDataBind& bind) {
    T value{};
    static_cast<IDataBind<T>&>(bind).Read(value);
    return value;
}

template <class Binds>
auto FindOrMake(Binds& binds, IDataContext* context, const Str& sourceName, const Str& member) {
    // Source `Customer` and member `Name` give the key `Customer:Name`. A source that is not found
    // leaves no entry, so a later call looks for it again.
    const Str key = sourceName + L":" + member;
    const auto known = binds.find(key);
    if (known != binds.end()) return known->second.get();
    IDataSource* const source = context->GetDataSource(sourceName);
    using Holder = typename Binds::mapped_type::element_type;
    if (!source) return static_cast<Holder*>(nullptr);
    return (binds[key] = std::make_unique<Holder>(source, member)).get();
}

}  // namespace

VariantDataBind::VariantDataBind(IDataSource* dataSource, const wchar_t* propertyName)
    : dataSource(dataSource) {
    const runtime_type_base* const type = dataSource->GetDelegateType(propertyName);
    if (!type || type->IsFunction()) return;
    const BindTypeEnum bindType = type->IsConst() ? OneWay : TwoWay;
    const Str context = ContextNameOf(*dataSource);
    if (TypeOf<Str>().IsSameType(type->GetPlainType()))
        bind = std::make_unique<WDataBind<Str>>(context, dataSource, propertyName, bindType, Immediate);
    else if (TypeOf<int>().IsSameType(type->GetPlainType()))
        bind = std::make_unique<WDataBind<int>>(context, dataSource, propertyName, bindType, Immediate);
    if (bind) bind->Connect(nullptr);
}
VariantDataBind::~VariantDataBind() {
    EndLifetime();
    // The listener holds a plain pointer to this object. The bind, being a member, still exists
    // here and can drop it.
    if (bind) bind->RemoveListener(Listener());
    WBindingEngine::OnObjectDestroyed(this);
}

// Overwrites `value` without freeing its former content. The caller owns the result and has to
// release a text with `VariantClear`.
HRESULT VariantDataBind::ReadDataSource(VARIANT* value) {
    if (!bind) return E_INVALIDARG;
    if (TypeOf<Str>().IsSameType(bind->GetDataType())) {
        value->bstrVal = SysAllocString(ReadFrom<Str>(*bind));
        value->vt = VT_BSTR;
    } else {
        value->intVal = ReadFrom<int>(*bind);
        value->vt = VT_INT;
    }
    return S_OK;
}

// Converts to the type of the property first: for an int property, the text "12" is written as 12,
// while "abc" fails to convert and nothing is written.
HRESULT VariantDataBind::WriteDataSource(VARIANT value) {
    if (!bind) return E_INVALIDARG;
    const bool isText = TypeOf<Str>().IsSameType(bind->GetDataType());
    VARIANT converted;
    const HRESULT result = VariantChangeType(&converted, &value, 0, isText ? VT_BSTR : VT_I4);
    if (FAILED(result)) return result;
    if (isText)
        static_cast<IDataBind<Str>&>(*bind).Write(converted.bstrVal);
    else
        static_cast<IDataBind<int>&>(*bind).Write(static_cast<int>(converted.lVal));
    VariantClear(&converted);
    return result;
}

// Notifies the scripts of a web page when the property changes. This is done by a posted message, because the
// data source may announce the change on any thread, or while one of its methods still runs.
BindListener VariantDataBind::Listener() {
    return BindListener(this, [](void* self) {
        AppFramework().BindingEngine().Dispatch(
            TmsUtils::MakeDelegate<&VariantDataBind::NotifyListeners>(static_cast<VariantDataBind*>(self)),
            Timer);
    });
}

HRESULT VariantDataBind::AddListener(IDispatch* function) {
    if (!bind || !function) return E_INVALIDARG;
    if (std::ranges::find(listeners, function, &Function::get) != listeners.end()) return S_OK;
    // Only the first function sets the starting value. If the property went from 5 to 6 and the
    // message is still under way, reading again for a second function would make 6 look reported,
    // and the first function would miss it.
    if (listeners.empty()) reportedValue = ReadText();
    bind->AddListener(Listener());  // the data source ignores a listener that it already has
    listeners.emplace_back(function);
    return S_OK;
}
HRESULT VariantDataBind::RemoveListener(IDispatch* function) {
    std::erase_if(listeners, [&](const Function& listener) { return listener.get() == function; });
    if (bind && listeners.empty()) bind->RemoveListener(Listener());
    return S_OK;
}

void VariantDataBind::NotifyListeners() {
    // Once the source is gone, the bind must not be read any more.
    if (!dataSource) return listeners.clear();
    const Str value = ReadText();
    // Changes that come before the message arrives are merged: 1, 2, 3 is reported once as 3, and
    // 1, 2, 1 not at all.
    if (std::exchange(reportedValue, value) == value) return;
    const auto self = TmsUtils::GetWeak(this);
    // Loops over a copy, because a function may add or remove listeners, and a failed call removes
    // one below.
    for (const Function& listener : std::vector(listeners)) {
        VARIANT argument;
        // Read anew for each function, since the one before may have changed the property.
        ReadDataSource(&argument);
        DISPPARAMS parameters{.rgvarg = &argument, .cArgs = 1};
        const HRESULT result = listener->Invoke(DISPID_VALUE, DISPATCH_METHOD, &parameters, nullptr);
        // Comes before the check of `self`, so that the text is freed even if the call has
        // destroyed this object.
        VariantClear(&argument);
        if (!self) return;
        if (FAILED(result)) RemoveListener(listener);
    }
}

// The text form, such as "7" for 7, lets `reportedValue` serve both types. Needs a bind.
Str VariantDataBind::ReadText() {
    return TypeOf<Str>().IsSameType(bind->GetDataType()) ? ReadFrom<Str>(*bind)
                                                         : Str(std::to_wstring(ReadFrom<int>(*bind)));
}

VariantEventBind::VariantEventBind(IDataSource* dataSource, const wchar_t* methodName) {
    const runtime_type_base* const type = dataSource->GetDelegatesType({methodName, GetPathName(methodName)});
    if (!type || !type->IsFunction()) return;
    const bool takesText = TypeOf<void(const Str&)>().IsSameType(*type),
               hasText = !GetPathArgument(methodName).IsEmpty();
    // If the name already contains the text argument, the script need not supply one, so the
    // method is treated like one without arguments.
    if (TypeOf<void()>().IsSameType(*type) || (takesText && hasText))
        bind = std::make_unique<WEventBind<void()>>();
    else if (takesText || TypeOf<void(Str)>().IsSameType(*type) ||
             TypeOf<void(const Str&, Str)>().IsSameType(*type))
        bind = std::make_unique<WEventBind<void(Str)>>();
    if (!bind) return;
    bind->Init(ContextNameOf(*dataSource), dataSource, methodName, Timer);
    bind->Connect();
}

HRESULT VariantEventBind::FireEvent(SAFEARRAY* arguments) {
    if (!bind) return E_INVALIDARG;
    IEventBinding event(*bind);
    // In this case the script's arguments are ignored.
    if (TypeOf<void()>().IsSameType(bind->GetValueType())) {
        event.Tracker().Enable(true);
        event.Tracker().SetActivityProperty(L"control", L"browser");
        event.EstablishBind(*bind);
        event.Fire();
        return S_OK;
    }
    const auto& toText = TmsFrmWk::ObjectModelDependency().argumentsToText;
    if (!toText) return E_NOTIMPL;
    Str text;
    // If the arguments cannot be turned into one text, the method is not called.
    const HRESULT result = toText(arguments, text);
    if (FAILED(result)) return result;
    event.Fire(text);
    return S_OK;
}

// Properties and methods are kept in separate maps, so the same key may occur in both.
VariantDataBind* GetVariantDataBind(VariantBindMap& binds, IDataContext* context, const Str& dataSourceName,
                                    const Str& propertyName) {
    return FindOrMake(binds.data, context, dataSourceName, propertyName);
}
VariantEventBind* GetVariantEventBind(VariantBindMap& binds, IDataContext* context, const Str& dataSourceName,
                                      const Str& methodName) {
    return FindOrMake(binds.events, context, dataSourceName, methodName);
}

}  // namespace Framework::Internal
