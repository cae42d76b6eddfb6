/*
 * Turns attribute text like "*Bind(...)" or "*DynamicBind(...)" into connected event binds. A
 * plain bind takes its data source from the data context, or else from the active view, which it
 * then follows. A dynamic bind wraps an inner bind from the maker and replaces it after its source
 * bind reports a change. Both the change listener and the next event lead to UseCurrentSource,
 * which does nothing unless isSourceOutdated is set. Arguments have to be parsed before Connect,
 * which uses the source bind without a null check.
 */
#include "binding/EventBind_DynamicBind.h"

#include "binding/BindParser.h"
#include "binding/BindingEngine.h"
#include "binding/CreateBind.h"
#include "binding/IDataContext.h"
#include "platform/host.h"
#include "platform/utils/exceptions.h"

using namespace Framework;
using Str = TmsStringT<wchar_t>;

IEventBind::~IEventBind() {
    WBindingEngine::OnObjectDestroyed(this);
    // The members still exist in the destructor body, so the listener is removed before
    // activeViewBind is destroyed.
    if (activeViewBind)
        activeViewBind->RemoveListener(TmsUtils::MakeDelegate<&IEventBind::OnActiveViewChanged>(this));
}

void IEventBind::FollowActiveView(std::unique_ptr<ActiveViewBind> newActiveViewBind,
                                  ActiveViewChanged onChanged) {
    activeViewBind = std::move(newActiveViewBind);
    // Stored before the listener is added, so that a notification finds the callback. The callback
    // is not called here; the caller does the first Init itself.
    onActiveViewChanged = std::move(onChanged);
    activeViewBind->AddListener(TmsUtils::MakeDelegate<&IEventBind::OnActiveViewChanged>(this));
}

void IEventBind::OnActiveViewChanged() {
    if (onActiveViewChanged) onActiveViewChanged(this, activeViewBind.get());
}

namespace {

bool StartsWith(const wchar_t*& cursor, std::wstring_view word) {
    if (std::wcsncmp(cursor, word.data(), word.size()) != 0) return false;
    // The cursor moves only on a match, so after a failed test the next word is tried at the same
    // place. "*Bind(" moves it by 6 characters.
    cursor += word.size();
    return true;
}

// Looks up the data source of the event in the context of the active view, and binds the event to it.
void BindToActiveView(IEventBind* bind, IEventBind::ActiveViewBind* activeView) {
    IDataContext* context = nullptr;
    activeView->Read(context);
    IDataSource* const source = context ? context->GetDataSource(bind->GetDataSourceName()) : nullptr;
    // Without a source the bind keeps its own context name and gets a null source, which detaches
    // it from the previous view.
    bind->Init(source ? context->GetContextName() : bind->GetContextName(), source, bind->GetPath(),
               bind->GetUpdateType());
    bind->Connect();
}

// Returns null, without calling the maker, if neither the context nor the active view has the
// source. The context is asked first, and a source found there is not tied to the active view.
IEventBind* MakeBind(BindParseContext& context, const Str& sourceName, const Str& path,
                     UpdateTypeEnum updateType, const EventBind_DynamicBind::Maker& maker) {
    if (IDataSource* const source = context.dataContext->GetDataSource(sourceName)) {
        IEventBind* const bind = maker();
        bind->Init(context.dataContext->GetContextName(), source, path, updateType);
        WatchDataSource(context, sourceName);
        return bind;
    }
    ActiveViewSource found = FindActiveViewSource(context.dataContext, sourceName);
    if (!found.context) return nullptr;
    IEventBind* const bind = maker();
    bind->FollowActiveView(std::move(found.contextBind), BindToActiveView);
    bind->Init(found.context->GetContextName(), found.dataSource, path, updateType);
    return bind;
}

}  // namespace

bool EventBind_DynamicBind::Parse(BindParseContext& context, const wchar_t* text, IEventBind*& result,
                                  Maker maker) {
    result = nullptr;
    if (!text) return false;
    if (StartsWith(text, L"*Bind(")) {
        Str sourceName, path;
        BindTypeEnum bindType = OneWay;
        UpdateTypeEnum updateType = Timer;
        if (!ParseBindArguments(context, text, sourceName, path, bindType, updateType)) return false;
        result = MakeBind(context, sourceName, path, updateType, maker);
    } else if (StartsWith(text, L"*DynamicBind(")) {
        // Held by a unique_ptr until the arguments are parsed, so a failed parse deletes the bind
        // and leaves `result` null.
        auto bind = std::make_unique<EventBind_DynamicBind>();
        if (!bind->ParseArguments(context, text, maker)) return false;
        result = bind.release();
    }
    if (!result) return false;
    result->Connect();
    // By now the bind is connected and handed over, so a missing parenthesis only changes the
    // return value. CreateEventBind ignores that value and still returns the bind.
    return *text == L')';
}

template <class T>
static bool ParseInto(BindParseContext& context, const wchar_t*& cursor,
                      std::unique_ptr<IDataBind<T>>& bind) {
    IDataBind<T>* parsed = nullptr;
    const bool succeeded = ParseBindValue<T>(context, cursor, parsed, false);
    // Takes over the bind even if parsing failed, so that one created halfway is deleted with its
    // owner.
    bind.reset(parsed);
    return succeeded;
}

bool EventBind_DynamicBind::ParseArguments(BindParseContext& context, const wchar_t*& cursor,
                                           Maker newMaker) {
    maker = newMaker;
    // The order is fixed: source, method, update type. An empty maker is rejected first, because
    // UseCurrentSource calls it unchecked.
    return maker && ParseInto(context, cursor, sourceBind) && SkipArgumentSeparator(cursor) &&
           ParseInto(context, cursor, methodBind) && SkipArgumentSeparator(cursor) &&
           ParseInto(context, cursor, updateTypeBind);
}

EventBind_DynamicBind::~EventBind_DynamicBind() {
    // Null if parsing failed before a source bind was made.
    if (sourceBind)
        sourceBind->RemoveListener(TmsUtils::MakeDelegate<&EventBind_DynamicBind::OnSourceChanged>(this));
}

const runtime_type_base& EventBind_DynamicBind::GetValueType() const {
    return innerValueType ? *innerValueType : TypeOf<void()>();
}

UpdateTypeEnum EventBind_DynamicBind::GetUpdateType() const {
    // This value remains if the bind leaves it unchanged.
    UpdateTypeEnum updateType = NoUpdate;
    TmsPlatform::Guarded([&] { updateTypeBind->Read(updateType); });
    return updateType;
}

void EventBind_DynamicBind::Connect() {
    // Listening starts before the first read, so a change in between is not missed. The flag is
    // initially true, so the call below does create the inner bind.
    sourceBind->AddListener(TmsUtils::MakeDelegate<&EventBind_DynamicBind::OnSourceChanged>(this));
    UseCurrentSource();
}

// May be called from any thread.
void EventBind_DynamicBind::OnSourceChanged() {
    isSourceOutdated = true;
    if (TmsComponent::IsOnMainThread()) UseCurrentSource();  // otherwise done at the next event
}

BindingHelpers::IInvokableBase* EventBind_DynamicBind::GetInvokable() {
    UseCurrentSource();
    return inner ? inner->GetInvokable() : nullptr;
}

void EventBind_DynamicBind::UseCurrentSource() {
    // The flag is cleared before the source is read. A change that arrives during the work sets it
    // again and leads to another round; clearing it at the end would lose that change.
    if (!isSourceOutdated.exchange(false)) return;
    // Read may leave the variable unchanged, and the old pointer must not survive that.
    currentSource = nullptr;
    sourceBind->Read(currentSource);
    // Made even without a source, to learn the value type. That type is kept after the inner bind
    // is deleted.
    inner.reset(maker());
    innerValueType = &inner->GetValueType();
    if (!currentSource) {
        inner.reset();
        return;
    }
    Str method;
    // Nothing listens to methodBind, so a new method name takes effect only when the source is
    // next reported as changed.
    methodBind->Read(method);
    inner->Init(methodBind->GetContextName(), currentSource, method, GetUpdateType());
    inner->Connect();
}

// The context must not be null. The result may be null, and otherwise belongs to the caller.
IEventBind* Framework::CreateEventBind(IDataContext* context, const wchar_t* text,
                                       TmsUtils::Delegate<IEventBind*()> maker) {
    BindParseContext parseContext{.dataContext = context, .frameworkManager = context->GetFrameworkManager()};
    IEventBind* result = nullptr;
    EventBind_DynamicBind::Parse(parseContext, text, result, maker);
    return result;
}
