#include "platform/bindery/broadcaster.h"

#include <condition_variable>
#include <exception>
#include <mutex>
#include <thread>
#include <unordered_map>

using Str = TmsStringT<wchar_t>;
using TmsUtils::DelegateMemento;

namespace {

struct Registration {
    DelegateMemento delegate;  // empty: taken out while somebody walked the list
    bool wantsName = false;
    uint64_t number = 0;  // in the order of registration

    bool operator==(const Registration& other) const {
        return delegate == other.delegate && wantsName == other.wantsName;
    }
};
struct RegistrationHash {
    size_t operator()(const Registration& r) const {
        const auto object = reinterpret_cast<uintptr_t>(r.delegate.object);
        const auto function = reinterpret_cast<uintptr_t>(r.delegate.function);
        return (object >> 3) * 0x9E3779B97F4A7C15u ^ function ^ (r.wantsName ? 1 : 0);
    }
};

constexpr size_t kNone = static_cast<size_t>(-1);
constexpr size_t kLongList = 16;  // from here on positions are kept by hash

// Who registered for one name.
struct List {
    std::vector<Registration> entries;
    std::unordered_map<Registration, size_t, RegistrationHash> positions;
    size_t count = 0;
    int passes = 0;  // while positive, nothing moves

    size_t Find(const Registration& wanted) const {
        if (!positions.empty()) {
            const auto found = positions.find(wanted);
            return found == positions.end() ? kNone : found->second;
        }
        for (size_t i = 0; i < entries.size(); ++i)
            if (entries[i] == wanted) return i;
        return kNone;
    }
    void Add(const Registration& added) {
        entries.push_back(added);
        ++count;
        if (!positions.empty()) positions[added] = entries.size() - 1;
        else if (entries.size() >= kLongList) Index();
    }
    void Remove(size_t position) {
        if (!positions.empty()) positions.erase(entries[position]);
        entries[position].delegate = {};
        --count;
        if (passes == 0 && entries.size() >= 2 * count) Compact();
    }
    void Compact() {
        if (entries.size() == count) return;
        std::erase_if(entries, [](const Registration& r) { return !r.delegate; });
        positions.clear();
        if (entries.size() >= kLongList) Index();
    }

private:
    void Index() {
        for (size_t i = 0; i < entries.size(); ++i)
            if (entries[i].delegate) positions[entries[i]] = i;
    }
};

}  // namespace

struct details::Broadcaster::State {
    // A walk over one list, or over all of them. The call under way is what others may have to wait for.
    struct Pass {
        std::thread::id thread = std::this_thread::get_id();
        const List* list = nullptr;
        Registration running;
        Pass* next = nullptr;
    };

    std::mutex mutex;
    std::condition_variable callEnded;
    std::unordered_map<Str, List> lists;
    Pass* passes = nullptr;
    int waiting = 0;
    uint64_t lastNumber = 0;
    bool dead = false;

    bool RunsElsewhere(const List* list, const Registration* wanted) const {
        for (const Pass* pass = passes; pass; pass = pass->next)
            if (pass->thread != std::this_thread::get_id() && pass->running.delegate &&
                (!wanted || (pass->list == list && pass->running == *wanted)))
                return true;
        return false;
    }
    void WaitForCalls(std::unique_lock<std::mutex>& lock, const List* list, const Registration* wanted) {
        if (!RunsElsewhere(list, wanted)) return;
        ++waiting;
        callEnded.wait(lock, [&] { return !RunsElsewhere(list, wanted); });
        --waiting;
    }

    // Calls one registration, which must still stand. False: this object is no more.
    bool Call(std::unique_lock<std::mutex>& lock, Pass& pass, const List& list, size_t position, const Str& name,
              std::exception_ptr& firstError) {
        const Registration registration = list.entries[position];
        if (!registration.delegate) return true;
        pass.list = &list;
        pass.running = registration;
        lock.unlock();
        try {
            if (registration.wantsName) TmsUtils::Delegate<void(const Str&)>{registration.delegate}(name);
            else TmsUtils::Delegate<void()>{registration.delegate}();
        } catch (...) {
            if (!firstError) firstError = std::current_exception();
        }
        lock.lock();
        pass.running.delegate = {};
        if (waiting) callEnded.notify_all();
        return !dead;
    }

    void UpdateOne(const Str& name, std::exception_ptr& firstError) {
        std::unique_lock lock(mutex);
        const auto found = lists.find(name);
        if (found == lists.end() || dead) return;
        List& list = found->second;
        Pass pass;
        Begin(pass);
        ++list.passes;
        const size_t count = list.entries.size();
        for (size_t i = 0; i < count && Call(lock, pass, list, i, found->first, firstError); ++i) {}
        End(pass);
        if (--list.passes == 0 && !dead) Clean(found);
    }

    void UpdateAll(std::exception_ptr& firstError) {
        struct Place {
            std::unordered_map<Str, List>::iterator list;
            size_t position;
            uint64_t number;
        };
        std::unique_lock lock(mutex);
        if (dead) return;
        std::vector<Place> places;
        std::vector<std::unordered_map<Str, List>::iterator> walked;
        for (auto list = lists.begin(); list != lists.end(); ++list) {
            ++list->second.passes;
            walked.push_back(list);
            for (size_t i = 0; i < list->second.entries.size(); ++i)
                places.push_back({list, i, list->second.entries[i].number});
        }
        std::sort(places.begin(), places.end(), [](const Place& a, const Place& b) { return a.number < b.number; });
        Pass pass;
        Begin(pass);
        std::unordered_map<Registration, bool, RegistrationHash> told;
        for (const Place& place : places) {
            const Registration registration = place.list->second.entries[place.position];
            if (!registration.delegate || !told.emplace(registration, true).second) continue;
            if (!Call(lock, pass, place.list->second, place.position, place.list->first, firstError)) break;
        }
        End(pass);
        for (const auto& list : walked)
            if (--list->second.passes == 0 && !dead) Clean(list);
    }

    void Begin(Pass& pass) {
        pass.next = passes;
        passes = &pass;
    }
    void End(Pass& pass) {
        Pass** link = &passes;
        while (*link != &pass) link = &(*link)->next;
        *link = pass.next;
    }
    void Clean(std::unordered_map<Str, List>::iterator list) {
        if (list->second.count == 0) lists.erase(list);
        else list->second.Compact();
    }
};

namespace details {

Broadcaster::Broadcaster() = default;

Broadcaster::~Broadcaster() {
    if (!state) return;
    std::unique_lock lock(state->mutex);
    state->dead = true;  // a pass that is under way keeps the state and ends
    state->WaitForCalls(lock, nullptr, nullptr);
}

void Broadcaster::Register(const DelegateMemento& listener, const Str& name, bool wantsName) {
    if (!listener) return;
    if (!state) state = std::make_shared<State>();
    const std::lock_guard lock(state->mutex);
    List& list = state->lists[name];
    const Registration added{listener, wantsName, ++state->lastNumber};
    if (list.Find(added) == kNone) list.Add(added);
}

void Broadcaster::UnRegister(const DelegateMemento& listener, const Str& name, bool wantsName) {
    if (!state) return;
    std::unique_lock lock(state->mutex);
    const auto found = state->lists.find(name);
    if (found == state->lists.end()) return;
    const Registration removed{listener, wantsName, 0};
    const size_t position = found->second.Find(removed);
    if (position == kNone) return;
    found->second.Remove(position);
    const List* const list = &found->second;
    if (found->second.count == 0 && found->second.passes == 0) state->lists.erase(found);
    else state->WaitForCalls(lock, list, &removed);
}

void Broadcaster::UpdateListeners(const Str& names) {
    const std::shared_ptr<State> kept = state;
    if (!kept) return;
    std::exception_ptr firstError;
    if (names == L"*") {
        kept->UpdateAll(firstError);
    } else {
        const bool isOne = names.Find(L',') < 0 || [&] {
            const std::lock_guard lock(kept->mutex);
            return kept->lists.contains(names);
        }();
        if (isOne) {
            kept->UpdateOne(names, firstError);
        } else {
            for (int start = 0, end = 0; end >= 0 && !kept->dead; start = end + 1) {
                end = names.Find(L',', start);
                kept->UpdateOne(end < 0 ? names.Mid(start) : names.Mid(start, end - start).Trim(), firstError);
            }
        }
    }
    if (firstError) std::rethrow_exception(firstError);
}

bool Broadcaster::AreListenersAvailable(const Str& name) const {
    if (!state) return false;
    const std::lock_guard lock(state->mutex);
    const auto found = state->lists.find(name);
    return found != state->lists.end() && found->second.count > 0;
}

bool Broadcaster::IsNothingRegistered() const { return GetRegisteredProperties().empty(); }

std::vector<Str> Broadcaster::GetRegisteredProperties() const {
    std::vector<Str> names;
    if (!state) return names;
    const std::lock_guard lock(state->mutex);
    for (const auto& [name, list] : state->lists)
        if (list.count > 0) names.push_back(name);
    std::sort(names.begin(), names.end());
    return names;
}

}  // namespace details
