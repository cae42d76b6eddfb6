#include "platform/bindery/broadcaster.h"

#include <condition_variable>
#include <mutex>
#include <thread>
#include <unordered_map>

#include "platform/bindery/ordered-set.h"
#include "platform/utils/call-all.h"
#include "platform/utils/text.h"

using Str = TmsStringT<wchar_t>;
using TmsUtils::DelegateMemento;

namespace {

struct Registration {
    DelegateMemento delegate;
    uint64_t wantsName : 1 = false;
    uint64_t number : 63 = 0;  // increases with each registration; NotifyAll calls listeners in this order

    explicit operator bool() const { return bool(delegate); }
    bool operator==(const Registration& other) const {
        return delegate == other.delegate && wantsName == other.wantsName;
    }
};
struct RegistrationHash {
    size_t operator()(const Registration& r) const {
        return std::hash<DelegateMemento>()(r.delegate) ^ r.wantsName;
    }
};

// A lock that is taken very often, but only held for moments. So taking it must be fast, while waiting for it
// may be slow.
class BriefLock {
public:
    void lock() {
        while (isTaken.exchange(true, std::memory_order_acquire)) std::this_thread::yield();
    }
    void unlock() { isTaken.store(false, std::memory_order_release); }

private:
    std::atomic<bool> isTaken = false;
};

// A call of UpdateListeners that has not returned yet, on any thread.
struct RunningUpdate {
    std::thread::id thread = std::this_thread::get_id();
    DelegateMemento
        runningListener;  // the listener that is being called; other threads may have to wait for it
    RunningUpdate* next = nullptr;
    TmsPlatform::CallAll all;
};

}  // namespace

namespace details {

// The listeners of a broadcaster. A running update keeps this object alive, even if a listener destroys the
// broadcaster. Listeners are called without the lock.
class Broadcaster::State {
public:
    void AddRef() { ++references; }
    void Release() {
        if (--references == 0) delete this;
    }

    void Register(const DelegateMemento& listener, const Str& name, bool wantsName) {
        const std::lock_guard lock(mutex);
        lists[name].Add({listener, wantsName, ++lastNumber});
    }
    void UnRegister(const DelegateMemento& listener, const Str& name, bool wantsName) {
        std::unique_lock lock(mutex);
        if (const auto found = lists.find(name); found != lists.end()) {
            found->second.Remove({listener, wantsName});
            EraseIfEmpty(*found);
        }
        // Waits even if the listener was not registered any more: it may have unregistered itself in a call
        // that is still running.
        WaitForCalls(lock, &listener);
    }
    void Stop() {
        std::unique_lock lock(mutex);
        isStopped = true;
        WaitForCalls(lock, nullptr);
    }

    void NotifyAll() {
        struct Place {
            Entry* entry;
            size_t position;
            uint64_t number;
        };
        std::unique_lock lock(mutex);
        std::vector<Entry*> walked;
        std::vector<Place> places;
        for (Entry& entry : lists) {
            walked.push_back(&entry);
            entry.second.BeginWalk();
            for (size_t i = 0; i < entry.second.GetLength(); ++i)
                places.push_back({&entry, i, entry.second[i].number});
        }
        std::sort(places.begin(), places.end(),
                  [](const Place& a, const Place& b) { return a.number < b.number; });
        RunningUpdate update;
        BeginUpdate(update);
        OrderedSet<Registration, RegistrationHash> notified;
        for (const Place& place : places) {
            const Registration registration = place.entry->second[place.position];
            if (!isStopped && registration && notified.Add(registration))
                Call(lock, update, registration, place.entry->first);
        }
        for (Entry* entry : walked) EndWalk(*entry);
        EndUpdate(lock, update);
    }
    void Notify(const std::vector<Str>& names) {
        std::unique_lock lock(mutex);
        RunningUpdate update;
        BeginUpdate(update);
        for (const Str& name : names) NotifyListenersOf(lock, update, name);
        EndUpdate(lock, update);
    }
    void Notify(const Str& name) {
        std::unique_lock lock(mutex);
        RunningUpdate update;
        BeginUpdate(update);
        NotifyListenersOf(lock, update, name);
        EndUpdate(lock, update);
    }

    bool HasListeners(const Str& name) const {
        const std::lock_guard lock(mutex);
        const auto found = lists.find(name);
        return found != lists.end() && found->second.GetCount() > 0;
    }
    bool IsEmpty() const {
        const std::lock_guard lock(mutex);
        return std::all_of(lists.begin(), lists.end(),
                           [](const Entry& e) { return e.second.GetCount() == 0; });
    }
    std::vector<Str> GetNames() const {
        std::vector<Str> names;
        const std::lock_guard lock(mutex);
        for (const auto& [name, list] : lists)
            if (list.GetCount() > 0) names.push_back(name);
        std::sort(names.begin(), names.end());
        return names;
    }

private:
    using List = OrderedSet<Registration, RegistrationHash>;
    using Entry = std::unordered_map<Str, List>::value_type;  // entries never change their address

    void NotifyListenersOf(std::unique_lock<BriefLock>& lock, RunningUpdate& update, const Str& name) {
        const auto found = lists.find(name);
        if (found == lists.end()) return;
        Entry& entry = *found;
        entry.second.BeginWalk();
        const size_t length = entry.second.GetLength();
        for (size_t i = 0; i < length && !isStopped; ++i)
            if (const Registration registration = entry.second[i])
                Call(lock, update, registration, entry.first);
        EndWalk(entry);
    }
    void Call(std::unique_lock<BriefLock>& lock, RunningUpdate& update, const Registration& registration,
              const Str& name) {
        update.runningListener = registration.delegate;
        lock.unlock();
        update.all.Call([&] { return L"A listener of " + std::wstring(name); },
                        [&] {
                            if (registration.wantsName)
                                TmsUtils::Delegate<void(const Str&)>{registration.delegate}(name);
                            else
                                TmsUtils::Delegate<void()>{registration.delegate}();
                        });
        lock.lock();
        update.runningListener = {};
        if (waitingThreads > 0) callEnded->notify_all();
    }
    void EndWalk(Entry& entry) {
        entry.second.EndWalk();
        EraseIfEmpty(entry);
    }
    void EraseIfEmpty(Entry& entry) {
        if (entry.second.GetLength() == 0) lists.erase(Str(entry.first));
    }

    void BeginUpdate(RunningUpdate& update) {
        update.next = runningUpdates;
        runningUpdates = &update;
    }
    // Ends the update, and rethrows the first exception that a listener has thrown.
    void EndUpdate(std::unique_lock<BriefLock>& lock, RunningUpdate& update) {
        RunningUpdate** link = &runningUpdates;
        while (*link != &update) link = &(*link)->next;
        *link = update.next;
        lock.unlock();
        update.all.End();
    }

    // Whether another thread is calling this listener. Null: any listener.
    bool RunsOnOtherThread(const DelegateMemento* delegate) const {
        for (const RunningUpdate* update = runningUpdates; update; update = update->next)
            if (update->runningListener && (!delegate || update->runningListener == *delegate) &&
                update->thread != std::this_thread::get_id())
                return true;
        return false;
    }
    void WaitForCalls(std::unique_lock<BriefLock>& lock, const DelegateMemento* delegate) {
        if (!RunsOnOtherThread(delegate)) return;
        if (!callEnded) callEnded = std::make_unique<std::condition_variable_any>();
        ++waitingThreads;
        callEnded->wait(lock, [&] { return !RunsOnOtherThread(delegate); });
        --waitingThreads;
    }

    mutable BriefLock mutex;
    std::unique_ptr<std::condition_variable_any> callEnded;  // created when the first thread has to wait
    std::unordered_map<Str, List> lists{2};                  // small, because most objects have few names
    RunningUpdate* runningUpdates = nullptr;
    int waitingThreads = 0;
    uint64_t lastNumber = 0;
    bool isStopped = false;
    std::atomic<int> references = 1;
};

Broadcaster::~Broadcaster() {
    if (State* const held = state.exchange(nullptr)) {
        held->Stop();
        held->Release();
    }
}

Broadcaster::State& Broadcaster::GetState() {
    State* made = state;
    if (made) return *made;
    auto* const fresh = new State;
    if (state.compare_exchange_strong(made, fresh)) return *fresh;
    delete fresh;  // another thread has already created the state
    return *made;
}

void Broadcaster::Register(const DelegateMemento& listener, const Str& name, bool wantsName) {
    if (listener) GetState().Register(listener, name, wantsName);
}

void Broadcaster::UnRegister(const DelegateMemento& listener, const Str& name, bool wantsName) {
    if (State* const existing = state; existing && listener) existing->UnRegister(listener, name, wantsName);
}

void Broadcaster::UpdateListeners(const Str& names) {
    const TmsUtils::comlike_ptr<State> held(state.load());  // a listener may destroy this object
    if (!held) return;
    if (names == L"*")
        held->NotifyAll();
    else if (names.Find(L',') < 0 || held->HasListeners(names))
        held->Notify(names);
    else
        held->Notify(TmsUtils::String::Split(names, L",", true, true));
}

bool Broadcaster::AreListenersAvailable(const Str& name) const {
    const State* const existing = state;
    return existing && existing->HasListeners(name);
}
bool Broadcaster::IsNothingRegistered() const {
    const State* const existing = state;
    return !existing || existing->IsEmpty();
}
std::vector<Str> Broadcaster::GetRegisteredProperties() const {
    const State* const existing = state;
    return existing ? existing->GetNames() : std::vector<Str>();
}

}  // namespace details
