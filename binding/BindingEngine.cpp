/*
 * Runs calls at once or posts them to a message-only window, whose handler runs them later. A
 * message carries just a number, and the call itself waits in `PostedCalls`; if it has been
 * withdrawn by then, the message does nothing. Binds to be deleted pass through two lists:
 * `queuedBinds` collects them, and `postedBinds` holds those whose deletion has been posted. After
 * `OnShutdown` no window is created again, so later calls are dropped and binds are deleted at
 * once.
 */
#include "binding/BindingEngine.h"

#include <map>
#include <mutex>

#include "binding/BindingEngineImpl.h"
#include "platform/bindery/data-source-call.h"
#include "platform/host.h"
#include "platform/kernel/modules.h"
#include "platform/pages.h"
#include "platform/utils/hooks.h"

using namespace Framework;

namespace {

// The posted calls, by number. Thread-safe. Never destroyed, since objects may still withdraw calls after the
// engine is destroyed. Calls run and are deleted outside of the lock, because they may post or withdraw
// others.
class PostedCalls {
public:
    using Record = std::unique_ptr<WBindingEngine::IEventData>;

    static PostedCalls& Get() {
        static auto& posted = *new PostedCalls;
        return posted;
    }
    WPARAM Add(Record record) {
        const std::lock_guard guard(lock);
        records[++lastNumber] = std::move(record);
        return lastNumber;
    }
    Record Take(WPARAM number) {  // null: the call was withdrawn
        const std::lock_guard guard(lock);
        // Removes the call under the lock, so it can be taken only once.
        auto node = records.extract(number);
        return node ? std::move(node.mapped()) : nullptr;
    }
    template <class Predicate>
    void Withdraw(const Predicate& concerns) {
        // Stands before the guard because locals are destroyed in reverse order.
        std::vector<Record> withdrawn;  // deleted after the lock is released
        const std::lock_guard guard(lock);
        for (auto it = records.begin(); it != records.end();) {
            if (concerns(*it->second)) {
                withdrawn.push_back(std::move(it->second));
                it = records.erase(it);
            } else {
                ++it;
            }
        }
    }
    void WithdrawAll() {
        Withdraw([](const WBindingEngine::IEventData&) { return true; });
    }

private:
    std::mutex lock;
    std::map<WPARAM, Record> records;
    WPARAM lastNumber = 0;
};

bool IsTestHarness() {
    // Looked up once; loading the module later changes nothing.
    static const bool isLoaded = GetModuleHandleW(L"UnitTestMarker.dll") != nullptr;
    return isLoaded;
}

}  // namespace

WBindingEngineImpl::WBindingEngineImpl()
    : ShutdownHook(TmsUtils::MakeDelegate<&WBindingEngineImpl::OnShutdown>(this), 0) {
    EnsureWindow();
}
WBindingEngineImpl::~WBindingEngineImpl() { OnShutdown(); }

bool WBindingEngineImpl::EnsureWindow() {
    if (GetSafeHwnd()) return true;
    // A window gets its messages on the thread that created it, so only the main thread may create
    // it. If that is not possible yet, the next use tries again.
    if (isShutDown || IsTestHarness() || !TmsComponent::IsOnMainThread()) return false;
    return CreateEx(0, AfxRegisterWndClass(0), L"WBindingEngineImpl", 0, 0, 0, 0, 0, HWND_MESSAGE, nullptr);
}

// Destroys the window before clearing the lists of binds. Clearing deletes the binds, which may cause calls
// of `DeleteLater` for further binds. Without a window, `DeleteLater` does not add these to the lists.
bool WBindingEngineImpl::OnShutdown() {
    // Set first, so that nothing called below can create the window again. A second run, from the
    // destructor, finds nothing left to do.
    isShutDown = true;
    PostedCalls::Get().WithdrawAll();
    if (GetSafeHwnd()) DestroyWindow();
    queuedBinds.clear();
    postedBinds.clear();
    return true;
}

const AFX_MSGMAP* WBindingEngineImpl::GetMessageMap() const {
    static const AFX_MSGMAP map(CWnd::GetMessageMap(), {On<WM_USER, &WBindingEngineImpl::OnPostedEvent>()});
    return &map;
}

bool WBindingEngineImpl::Post(std::unique_ptr<WBindingEngine::IEventData> record) {
    // Must come before the message is posted, because the call may run as soon as it is.
    record->PrepareForPosting();
    const WPARAM number = PostedCalls::Get().Add(std::move(record));
    if (PostMessageW(GetSafeHwnd(), WM_USER, number, 0)) return true;
    // No message will arrive for this number, so the call is taken back and deleted.
    PostedCalls::Get().Take(number);
    return false;
}

LRESULT WBindingEngineImpl::OnPostedEvent(WPARAM number, LPARAM) {
    if (const PostedCalls::Record record = PostedCalls::Get().Take(number)) record->Invoke();
    return 0;
}

void WBindingEngineImpl::DeleteLater(std::unique_ptr<WBindCollection> binds) {
    // Without a window, `binds` is deleted on return.
    if (!EnsureWindow()) return;
    queuedBinds.push_back(std::move(binds));
    // While a deletion is pending, new binds only queue up. Calls posted after that deletion may
    // still use them, so they need a later message of their own.
    if (postedBinds.empty()) PostDeletion();
}

void WBindingEngineImpl::PostDeletion() {
    std::ranges::move(std::exchange(queuedBinds, {}), std::back_inserter(postedBinds));
    Post(std::make_unique<WBindingEngine::EventData<void()>>(
        TmsUtils::MakeDelegate<&WBindingEngineImpl::DeletePostedBinds>(this)));
}

void WBindingEngineImpl::DeletePostedBinds() {
    // If the deletion is postponed, `postedBinds` stays filled, and `PostDeletion` later posts it
    // again together with newly queued binds.
    if (DataSourceCall::PostponeForAll(TmsUtils::MakeDelegate<&WBindingEngineImpl::PostDeletion>(this)))
        return;
    // The list is emptied before the binds die at the end of this function, so their destructors
    // can call `DeleteLater` without changing a list that is being cleared.
    const auto deleted = std::exchange(postedBinds, {});
    if (!queuedBinds.empty()) PostDeletion();
}

WBindingEngine::WBindingEngine() : impl(std::make_unique<WBindingEngineImpl>()) {}
WBindingEngine::~WBindingEngine() = default;

void WBindingEngine::Dispatch(IEventData* record, UpdateTypeEnum updateType) {
    // Owns the record before the first return, so a dropped call is deleted too.
    std::unique_ptr<IEventData> owned(record);
    if (!impl->EnsureWindow()) return;
    if (updateType == Immediate || updateType == SuperImmediate)
        owned->Invoke();
    else
        impl->Post(std::move(owned));
}
void WBindingEngine::Dispatch(TmsUtils::Delegate<void()> call, UpdateTypeEnum updateType) {
    Dispatch(new EventData<void()>(call), updateType);
}

void WBindingEngine::DeleteLater(std::unique_ptr<WBindCollection> binds) {
    impl->DeleteLater(std::move(binds));
}

void WBindingEngine::OnObjectDestroyed(const void* object) {
    PostedCalls::Get().Withdraw(
        [&](const WBindingEngine::IEventData& record) { return record.RefersTo(object); });
}

StoredArgument<IHTMLEventObj*>::~StoredArgument() {
    // Balances the `AddRef` of `PrepareForPosting`. For a call that ran at once, `owned` is null
    // and the caller's reference is untouched.
    if (owned) owned->Release();
}
void StoredArgument<IHTMLEventObj*>::PrepareForPosting() {
    // The test of `owned` keeps a second call from adding a reference that would not be released.
    if (!value || owned) return;
    value->AddRef();
    owned = value;
}
