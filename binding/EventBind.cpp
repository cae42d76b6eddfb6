/*
 * Binds an event to a method of a data source and calls it with as many of the event's leading
 * arguments as the method takes. WEventBind::Init stores the data source and the path, and Connect
 * then resolves the path, so it has to follow each Init. The resolving is done by a chain of
 * EventType levels, each with one parameter less than the one before and its own ResolvedMethod.
 * An invocation walks down the same chain to the level that found a method. InvokeBindExpression
 * runs all these steps at once for a binding text.
 */
#include "binding/EventBind.h"

#include "binding/BindParser.h"
#include "binding/CreateBind.h"
#include "binding/EventBinding.h"
#include "binding/IDataContext.h"
#include "binding/ValueTypes.h"
#include "core/AppFramework.h"
#include "core/DocumentLog.h"
#include "items/BindingOwner.h"
#include "platform/bindery/data-source-call.h"
#include "platform/elements.h"
#include "platform/pages.h"

using Str = TmsStringT<wchar_t>;

namespace Framework {
namespace BindingHelpers {
namespace {

// A signature without its last parameter.
template <class Done, class... Rest>
struct DropLast;
template <class... Done, class Last>
struct DropLast<void(Done...), Last> {
    using Type = void(Done...);
};
// Moves one type at a time to `Done` until a single one is left, which the specialization above
// drops. For double, double, int, `Done` becomes (double), then (double, double), and the result
// is void(double, double). `After` makes sure that a list of one type does not match here.
template <class... Done, class Next, class After, class... Rest>
struct DropLast<void(Done...), Next, After, Rest...> : DropLast<void(Done..., Next), After, Rest...> {};

// The parameter type of a method that takes class objects by reference.
template <class T>
using ByReference = std::conditional_t<std::is_class_v<T>, const T&, T>;

// Adds a text to the parameters of a method. If a document binds an event to "Open:recent", for example, the
// method "Open" gets the text "recent" as its first argument.
template <class F>
struct WithText;
template <class... Args>
struct WithText<void(Args...)> {
    using Type = void(const Str&, Args...);
};

}  // namespace

// Finds and calls a method with these parameters. The method may take them by value or by reference. If it
// also takes a text from the path, such as "recent" in "Open:recent", the text comes first, and the
// parameters are taken by value.
template <class... Args>
class ResolvedMethod {
public:
    // Returns whether the member fits these parameters. On false, EventType tries the next shorter
    // list. Call Clear before resolving again, since delegates that were found earlier are not
    // reset here.
    bool Resolve(IDataSource& source, const Str& path) {
        this->source = &source;
        description = DescribeMember(source.GetDataSourceName(), path);
        const Str name = GetPathName(path);
        const runtime_type_base* const type = source.GetDelegatesType({path, name});
        if (!type) return false;
        const auto find = [&]<class F>(const Str& member, TmsUtils::Delegate<F>& found) {
            // A memento carries no signature that the compiler could check, so it is converted
            // only if the types are equal.
            if (TypeOf<F>().IsSameType(*type))
                found = TmsUtils::Delegate<F>(source.GetDelegateMemento(member, *type));
            return static_cast<bool>(found);
        };
        argument = GetPathArgument(path);
        // Without a text in the path, the signature alone decides. A member that has the right
        // type but no delegate thus counts as fitting, and Connect does not report it. Call then
        // returns false.
        if (find(path, method) || find(path, referenceMethod) || argument.IsEmpty())
            return TypeOf<void(Args...)>().IsSameType(*type) ||
                   TypeOf<void(ByReference<Args>...)>().IsSameType(*type);
        return find(name, argMethod) || find(name, copyMethod);
    }
    void Clear() { *this = {}; }
    bool Call(Args... arguments) {
        const Str called = description;  // a copy, since the method may destroy this object
        const DataSourceCall call(source);
        try {
            // Same order as in Resolve. `argMethod` takes the text by reference, so it gets a
            // temporary copy: `argument` would be gone if the method destroyed this object.
            if (method)
                method(std::forward<Args>(arguments)...);
            else if (referenceMethod)
                referenceMethod(arguments...);
            else if (argMethod)
                argMethod(Str(argument), std::forward<Args>(arguments)...);
            else if (copyMethod)
                copyMethod(argument, std::forward<Args>(arguments)...);
            else
                return false;
            return true;
        } catch (...) {
            // The exception goes on to the caller. The log entry only adds which member was
            // called.
            LogDocumentFault(called);
            throw;
        }
    }
    bool IsSet() const { return method || referenceMethod || argMethod || copyMethod; }

private:
    const IDataSource* source = nullptr;
    Str description;
    TmsUtils::Delegate<void(Args...)> method;
    TmsUtils::Delegate<void(ByReference<Args>...)> referenceMethod;
    Str argument;
    TmsUtils::Delegate<void(const Str&, Args...)> argMethod;
    TmsUtils::Delegate<void(Str, Args...)> copyMethod;  // for methods that take the text by value
};

// The end of the chain: there is no shorter list to try, so false from here means that no method
// was called.
template <>
class EventType<void()> : public IInvokable<void()>, private NoEventType {
public:
    bool Invoke() override { return resolved.Call(); }
    bool Resolve(IDataSource& source, const Str& path) { return resolved.Resolve(source, path); }
    void Clear() { resolved.Clear(); }

private:
    ResolvedMethod<> resolved;
};

// One level of the chain. For void(Str, bool&), the levels are (Str, bool&), (Str) and (). If the
// data source has a method that takes only a Str, the first level finds nothing, the second
// resolves it, and Invoke drops the bool&.
template <class... Args>
class EventType<void(Args...)> : public IInvokable<void(Args...)>,
                                 private EventType<typename DropLast<void(), Args...>::Type> {
    using Shorter = EventType<typename DropLast<void(), Args...>::Type>;

public:
    bool Invoke(Args... arguments) override {
        if (resolved.IsSet()) return resolved.Call(std::forward<Args>(arguments)...);
        // The tuple holds references, not copies, so a bool& still leads to the caller's variable.
        // The index sequence is one shorter than the arguments, which leaves out the last one.
        return InvokeShorter({std::forward<Args>(arguments)...},
                             std::make_index_sequence<sizeof...(Args) - 1>());
    }
    bool Resolve(IDataSource& source, const Str& path) {
        return resolved.Resolve(source, path) || Shorter::Resolve(source, path);
    }
    void Clear() {
        resolved.Clear();
        Shorter::Clear();
    }

private:
    // With a single argument, `I` is empty and `all` is not read, hence the attribute.
    template <size_t... I>
    bool InvokeShorter([[maybe_unused]] std::tuple<Args&&...> all, std::index_sequence<I...>) {
        return Shorter::Invoke(
            std::forward<std::tuple_element_t<I, std::tuple<Args...>>>(std::get<I>(all))...);
    }

    ResolvedMethod<Args...> resolved;
};

}  // namespace BindingHelpers

template <class F>
WEventBind<F>::WEventBind(UpdateTypeEnum updateType)
    : invokable(std::make_unique<BindingHelpers::EventType<F>>()), updateType(updateType) {
    contextName = dataSourceName = kNullData;
    path = kNullPath;
}

template <class F>
WEventBind<F>::~WEventBind() = default;

template <class F>
const runtime_type_base& WEventBind<F>::GetValueType() const {
    return TypeOf<F>();
}
template <class F>
BindingHelpers::IInvokableBase* WEventBind<F>::GetInvokable() {
    // The cast picks the level with the full parameter list, as each shorter level has an
    // IInvokable base of its own. Callers have to expect null when there is no data source.
    return dataSource ? static_cast<BindingHelpers::IInvokable<F>*>(invokable.get()) : nullptr;
}

// If the data source is null, keeps the former names: they are needed to find the data source again.
template <class F>
void WEventBind<F>::Init(const Str& newContextName, IDataSource* newDataSource, const Str& methodPath,
                         UpdateTypeEnum newUpdateType) {
    // Comes first, and also for a null data source, because the resolved delegates belong to the
    // former one.
    invokable->Clear();
    dataSource.Set(newDataSource);
    if (!dataSource) return;
    contextName = newContextName;
    dataSourceName = dataSource->GetDataSourceName();
    path = methodPath;
    updateType = newUpdateType;
}

template <class F>
void WEventBind<F>::Connect() {
    if (!dataSource || invokable->Resolve(*dataSource, path)) return;
    // The logged signature has to include the text. For "Open:recent" and an event void(int), it
    // is void(const Str&, int).
    const bool givesText = !GetPathArgument(path).IsEmpty();
    LogUnfitMember(*dataSource, path, L"method",
                   givesText ? TypeOf<typename BindingHelpers::WithText<F>::Type>() : TypeOf<F>());
}

// Returns false, without calling anything, if the text is no bind expression or its arguments
// cannot be parsed. True does not mean that a method was called: if none fits, Connect logs this
// and Invoke does nothing.
bool InvokeBindExpression(IDataContext* context, const wchar_t* text, BindingTracker& tracker,
                          const WXmlNode& element, const Str& attribute) {
    constexpr std::wstring_view start = L"*Bind(";
    if (!text || std::wcsncmp(text, start.data(), start.size()) != 0) return false;
    const wchar_t* cursor = text + start.size();
    Str sourceName, methodPath;
    BindTypeEnum bindType = OneWay;
    UpdateTypeEnum updateType = Timer;
    BindParseContext parseContext{.dataContext = context, .frameworkManager = context->GetFrameworkManager()};
    if (!ParseBindArguments(parseContext, cursor, sourceName, methodPath, bindType, updateType)) return false;
    WEventBind<void()> bind;
    bind.Init(context->GetContextName(), &context->GetDataSourceReference(sourceName), methodPath, Timer);
    {
        // The block ends the place before the method runs, so it covers only Connect.
        const DocumentPlace place(element, attribute);
        bind.Connect();
    }
    // Stays before the call, and TrackEvent after it. If the method throws, TrackEvent is skipped.
    tracker.LoadActivity(bind);
    dynamic_cast<BindingHelpers::IInvokable<void()>&>(*bind.GetInvokable()).Invoke();
    tracker.TrackEvent(bind);
    return true;
}

// The member templates are defined in this file, so an event with another signature needs its own
// line here.
template class WEventBind<void()>;
template class WEventBind<void(unsigned)>;
template class WEventBind<void(int)>;
template class WEventBind<void(Str)>;
template class WEventBind<void(Str, bool&)>;
template class WEventBind<void(unsigned, bool&)>;
template class WEventBind<void(bool&)>;
template class WEventBind<void(WXmlNode)>;
template class WEventBind<void(WXmlNode, DropDataPtr&)>;
template class WEventBind<void(DropDataPtr)>;
template class WEventBind<void(WCmnUI_Guid)>;
template class WEventBind<void(WCmnUI_Guid, CPoint)>;
template class WEventBind<void(double, double, int)>;
template class WEventBind<void(UI::IPlatformElement::KeyEvent)>;
template class WEventBind<void(UI::IPlatformElement*)>;
template class WEventBind<void(TmsClr::OnSwatchClickData, bool*)>;
template class WEventBind<void(IHTMLEventObj*)>;

}  // namespace Framework

// Keeps only the address, so the bind has to live as long as it is used through `bind`.
void IEventBinding::EstablishBind(Framework::IEventBind& newBind) {
    bind = &newBind;
    tracker.LoadActivity(newBind);
}

// Without an owner there is nothing to write, which counts as success.
bool IEventBinding::WritePendingValues() { return !owner || owner->WritePending(); }

WBindingEngine& IEventBinding::BindingEngine() { return AppFramework().BindingEngine(); }
