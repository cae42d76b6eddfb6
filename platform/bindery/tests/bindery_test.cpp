/*
 * Checks how factories fill a provider with data sources, how these are found by name, and how
 * they call the listeners registered with them. The fixture makes a new child of the root provider
 * for each test and has the registrar fill it from the factories defined at namespace scope. Tests
 * then register delegates to Listener objects, which count their calls and may run an action that
 * changes the registrations in the middle of an update. One derived fixture shortens registering,
 * and another keeps a listener running on a second thread, so that tests can see who waits for it.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <atomic>
#include <functional>
#include <thread>

#include "platform/bindery/provider.h"
#include "platform/kernel/process.h"

using Str = TmsStringT<wchar_t>;

namespace {

class CounterDS : public DataSource<CounterDS> {
public:
    void FillDataSourceMap() {
        // The accessors get names of their own: the tests ask for get_Count and put_Count, while
        // the type is asked for under the plain name.
        RegisterReadWriteProperty<&CounterDS::GetCount, &CounterDS::SetCount>(L"Count");
        RegisterProperty<&CounterDS::GetTitle>(L"Title");
        RegisterMethod<&CounterDS::OnReset>(L"OnReset");
    }
    int GetCount() const { return count; }
    void SetCount(int newCount) { count = newCount; }
    const Str& GetTitle() { return title; }
    void OnReset() { count = 0; }

private:
    // AccessorsNeedTheExactSignature reads this 3 through the getter.
    int count = 3;
    Str title = L"Steps";
};
// The part before the comma matches the provider that the fixture calls L"Testing", despite the
// capital. Factories without the second part are found under the class name.
DataSourceFactory<CounterDS> counterFactory(L"testing,CounterDS");

// Looks up LaterDS, which the provider would otherwise create only after EagerDS. The lookup must create
// LaterDS at once.
class EagerDS : public DataSource<EagerDS> {
public:
    // Runs while the provider is still being filled, so null would mean that the lookup does not
    // create what has yet to come.
    void FillDataSourceMap() { hasFoundLater = GetDataSourceProvider()->FindDataSource(L"LaterDS"); }
    bool hasFoundLater = false;
};
class LaterDS : public DataSource<LaterDS> {
public:
    void FillDataSourceMap() {}
};
// Objects of one file are constructed in the order of their definitions. With laterFactory first,
// LaterDS could exist already and the test would prove nothing.
DataSourceFactory<EagerDS> eagerFactory(L"testing");
DataSourceFactory<LaterDS> laterFactory(L"testing");
namespace program {
// Shares its unqualified name with the class above. It has no factory here;
// LaterFactoryReplacesDataSourceOfSameName adds one.
class LaterDS : public DataSource<program::LaterDS> {
public:
    void FillDataSourceMap() {}
};
}  // namespace program

// A data source that cannot be created. The others must be created nevertheless.
class BrokenDS : public DataSource<BrokenDS> {
public:
    void FillDataSourceMap() { throw Str(L"no server"); }
};
DataSourceFactory<BrokenDS> brokenFactory(L"testing");

// A data source of the root provider, which all other providers share.
class SharedDS : public DataSource<SharedDS> {
public:
    void FillDataSourceMap() {}
};
DataSourceFactory<SharedDS> sharedFactory(L"root");

// Notifies its own listeners when the count of CounterDS changes.
class FollowerDS : public DataSourceListener<FollowerDS> {
public:
    // No property or method is called Followed, so the name is made known here; UpdateListeners
    // reports names that it does not know.
    void FillDataSourceMap() { MakeEventSource(L"Followed"); }

private:
    void InitDataListeners() override {
        AddDataListener(L"CounterDS", L"Count", TmsUtils::MakeDelegate<&FollowerDS::OnCount>(this));
    }
    void OnCount() { UpdateListeners(L"Followed"); }
};

// The delegates hold the address of this object, so it must neither move nor go away while it is
// registered.
struct Listener {
    std::function<void()> action;
    int calls = 0;
    void OnChanged() {
        // Counted before the action runs, so that an action can tell from `calls` which call it is
        // in.
        ++calls;
        if (action) action();
    }
    void OnChangedName(const Str& name) { names += name; }
    Str names;
    // Makes a new delegate at each call. Tests unregister with a second one, so delegates for the
    // same object and method have to count as equal.
    IBroadcaster::Listener Get() { return TmsUtils::MakeDelegate<&Listener::OnChanged>(this); }
    IBroadcaster::NamedListener GetNamed() { return TmsUtils::MakeDelegate<&Listener::OnChangedName>(this); }
};

class Provider : public testing::Test {
protected:
    // OnNewProvider is what creates the data sources, so the lookup of the counter has to follow
    // it.
    Provider() {
        IDataSourceRegistrar& registrar = IDataSourceRegistrar::GetInstance();
        provider = registrar.GetRootProvider()->MakeChild(L"Testing", nullptr);
        registrar.OnNewProvider(provider);
        counter = CounterDS::GetDataSource(provider);
    }
    ~Provider() override {
        // Some tests have destroyed the counter by now. That works because a destroyed data source
        // is no longer listed in its provider.
        if (provider) IDataSourceProvider::Destroy(provider);
    }

    IDataSourceProvider* provider;
    CounterDS* counter;
};

TEST_F(Provider, AccessorsNeedTheExactSignature) {
    ASSERT_TRUE(counter);
    const auto get = counter->GetDelegateMemento(L"get_Count", TypeOf<int()>());
    ASSERT_TRUE(get);
    EXPECT_EQ(TmsUtils::Delegate<int()>{get}(), 3);
    EXPECT_FALSE(counter->GetDelegateMemento(L"get_Count", TypeOf<bool()>()));
    // The setter is offered with a const reference, although SetCount takes its number by value.
    EXPECT_TRUE(counter->GetDelegateMemento(L"put_Count", TypeOf<void(const int&)>()));
    // GetTitle returns a reference, but the type is reported without it. Comparing addresses is
    // enough, since there is one object for each type.
    EXPECT_EQ(counter->GetDelegateType(L"Title"), &TypeOf<const Str>());
    EXPECT_EQ(counter->GetDelegateType(L"title"), nullptr);
    const Str arged = L"get_arged_Count", plain = L"get_Count";
    // The signatures are tried in order and the answer begins with the index of the one that fits:
    // nothing offers get_arged_Count, so it is 1.
    EXPECT_EQ(counter->_GetDelegate({{arged, TypeOf<int(const Str&)>()}, {plain, TypeOf<int()>()}}).first,
              1u);
}

TEST_F(Provider, CreatesDataSourceOnEarlyLookup) {
    EXPECT_TRUE(EagerDS::GetDataSource(provider)->hasFoundLater);
    EXPECT_THROW(provider->FindDataSourceReference(L"Nobody"), Str);
    EXPECT_THROW(provider->FindDataSourceReference(L"BrokenDS"), Str);
}

TEST_F(Provider, LaterFactoryReplacesDataSourceOfSameName) {
    // The name is taken by the other class, and a lookup by type must not return an object of that
    // one.
    EXPECT_FALSE(program::LaterDS::GetDataSource(provider));
    const DataSourceFactory<program::LaterDS> factory(L"testing");
    IDataSourceRegistrar& registrar = IDataSourceRegistrar::GetInstance();
    // The fixture's provider was filled before this factory existed. A second provider of the same
    // name shows which factory wins.
    IDataSourceProvider* const next = registrar.GetRootProvider()->MakeChild(L"Testing", nullptr);
    registrar.OnNewProvider(next);
    EXPECT_TRUE(program::LaterDS::GetDataSource(next));
    IDataSourceProvider::Destroy(next);
}

TEST_F(Provider, RootSharesDataSourceAndCreatesItAgainAfterEnd) {
    Listener destroyed;
    IDataSource* const shared = provider->FindDataSource(L"SharedDS");
    ASSERT_TRUE(shared);
    // The data source lives in the root. FindDataSource goes on to the parent, FindOwnDataSource
    // does not.
    EXPECT_FALSE(provider->FindOwnDataSource(L"SharedDS"));
    EXPECT_EQ(IDataSourceRegistrar::GetInstance().GetRootProvider()->FindDataSource(L"SharedDS"), shared);
    shared->AddOnDestroyedHandler(destroyed.Get());
    IDataSourceRegistrar::GetInstance().OnApplicationEnd();
    EXPECT_EQ(destroyed.calls, 1);
    // The former object was destroyed at the end of the application, so this lookup has to create
    // a new one.
    EXPECT_TRUE(provider->FindDataSource(L"SharedDS"));
}

TEST_F(Provider, DestroyedHandlersMayRemoveEachOther) {
    Listener looksUp, removes, removed;
    IDataSource* const source = counter;
    // By the time the handlers run, the data source can no longer be found.
    looksUp.action = [&] { EXPECT_FALSE(provider->FindDataSource(L"CounterDS")); };
    removes.action = [&] { source->RemoveOnDestroyedHandler(removed.Get()); };
    for (Listener* listener : {&looksUp, &removes, &removed, &removes})
        source->AddOnDestroyedHandler(listener->Get());
    IDataSource::Destroy(source);
    // One call of looksUp and one of removes, although removes was added twice.
    EXPECT_EQ(looksUp.calls + removes.calls, 2);
    EXPECT_EQ(removed.calls, 0);
}

TEST_F(Provider, LogsUnknownNamesAndEarlyUseOfContext) {
    struct HastyDS : DataSource<HastyDS> {
        HastyDS() { GetDataContext(); }
        void FillDataSourceMap() {}
    };
    // Static because the lambda for SetLog captures nothing and could not reach a local variable.
    static std::wstring log;
    TmsKernel::SetLog([](std::wstring_view text) { log += text; });
    const std::unique_ptr<HastyDS> hasty(HastyDS::CreateDataSourceInstance(provider));
    counter->UpdateListeners(L"Count,Cuont,Item:7");
    TmsKernel::SetLog(nullptr);
    EXPECT_NE(log.find(L"HastyDS: GetDataContext() returns null in the constructor"), log.npos)
        << TmsPlatform::ToUtf8(log);
    EXPECT_NE(log.find(L"UpdateListeners(L\"Cuont\") has no effect"), log.npos);
    // One line for HastyDS and one for Cuont. The known name and Item:7 cause none.
    EXPECT_EQ(std::ranges::count(log, L'\n'), 2);
}

TEST_F(Provider, ListensToDataSourceThatIsAddedLater) {
    FollowerDS* const follower = FollowerDS::CreateDataSourceInstance(nullptr);
    Listener early, late;
    // Registered before the follower has a provider, and hence before it can listen to the
    // counter. This registration must survive AddDataSource.
    follower->Register(early.Get(), L"Followed");
    provider->AddDataSource(follower);
    follower->Register(late.Get(), L"Followed");
    counter->UpdateListeners(L"Count");
    EXPECT_EQ(early.calls, 1);
    IDataSource::Destroy(counter);  // removes the listener of the follower
    // Still 1: the end of the counter does not count as a change of Count.
    EXPECT_EQ(late.calls, 1);
}

class Notification : public Provider {
protected:
    void Register(std::initializer_list<Listener*> listeners, const wchar_t* name = L"Count") {
        for (Listener* listener : listeners) counter->Register(listener->Get(), name);
    }
};

TEST_F(Notification, ReachesListenersThatStayRegistered) {
    Listener first, second, added;
    first.action = [&] {
        counter->UnRegister(second.Get(), L"Count");
        counter->Register(second.Get(), L"Count");  // the running update does not call it
        Register({&added});
    };
    Register({&first, &first, &second});
    counter->UpdateListeners(L"Title,Count");
    // Registered twice, called once.
    EXPECT_EQ(first.calls, 1);
    EXPECT_EQ(second.calls, 0);
    EXPECT_EQ(added.calls, 0);
    first.action = nullptr;
    counter->UpdateListeners(L"Count");
    EXPECT_EQ(second.calls, 1);
    EXPECT_EQ(added.calls, 1);
    // `first` was registered twice, but a single call of UnRegister is enough to remove it.
    counter->UnRegister(first.Get(), L"Count");
    counter->UpdateListeners(L"Count");
    // Two of the three updates reached it; the third came after UnRegister.
    EXPECT_EQ(first.calls, 2);
}

TEST_F(Notification, NestedOneFinishesFirst) {
    std::string order;
    Listener first, second;
    first.action = [&] {
        order += '1';
        // Without the condition the nested update would call this action again, without end.
        if (first.calls == 1) counter->UpdateListeners(L"Count");
    };
    second.action = [&] { order += '2'; };
    Register({&first, &second});
    counter->UpdateListeners(L"Count");
    // The outer update writes 1, the nested one writes 1 and 2, and then the outer one goes on
    // with its second listener and writes the last 2.
    EXPECT_EQ(order, "1122");
}

TEST_F(Notification, AcceptsSeveralNamesAllNamesAndCommasInNames) {
    Listener title, count, path;
    Register({&title}, L"Title");
    Register({&count, &title});
    Register({&path}, L"item[contains(@name,'a')]/@b");
    counter->RegisterP(count.GetNamed(), L"Count");
    counter->UpdateListeners(L"*");
    // The listener stands under two names, yet an update of all names calls it once.
    EXPECT_EQ(title.calls, 1);
    EXPECT_EQ(count.names, L"Count");
    counter->UpdateListeners(L"Count, Title");
    // Named one by one, both names reach it: 1 + 2 = 3. The blank after the comma does not matter.
    EXPECT_EQ(title.calls, 3);
    counter->UpdateListeners(L"item[contains(@name,'a')]/@b");
    EXPECT_EQ(path.calls, 2);
    // The names come sorted, capitals before small letters, and not in the order of registration.
    EXPECT_EQ(counter->GetRegisteredProperties(),
              (std::vector<Str>{L"Count", L"Title", L"item[contains(@name,'a')]/@b"}));
}

TEST_F(Notification, EndsWhenDataSourceIsDestroyed) {
    Listener destroyer, after, destroyed;
    // The pointer is cleared before the object goes, so that nothing uses it afterwards.
    destroyer.action = [&] { IDataSource::Destroy(std::exchange(counter, nullptr)); };
    counter->AddOnDestroyedHandler(destroyed.Get());
    Register({&destroyer, &after});
    Register({&after}, L"Title");
    counter->UpdateListeners(L"Count,Title");
    EXPECT_EQ(destroyed.calls, 1);
    EXPECT_EQ(after.calls, 0);
    EXPECT_FALSE(provider->FindOwnDataSource(L"CounterDS"));
}

TEST_F(Notification, ContinuesAfterFailingListener) {
    Listener failing, after;
    failing.action = [] { throw Str(L"first"); };
    Register({&failing, &after});
    EXPECT_THROW(counter->UpdateListeners(L"Count"), Str);
    // The exception reaches the caller only when the remaining listeners have been called.
    EXPECT_EQ(after.calls, 1);
}

TEST_F(Notification, KeepsOrderWhileLongListChanges) {
    std::vector<Listener> listeners(1000);
    std::vector<size_t> order;
    for (size_t i = 0; i < listeners.size(); ++i) {
        listeners[i].action = [&, i] {
            order.push_back(i);
            // Each even listener removes its neighbour before the neighbour's turn, which leaves
            // 500 of 1000. In the second pass the odd ones are gone already, and removing them
            // again changes nothing.
            if (i % 2 == 0) counter->UnRegister(listeners[i + 1].Get(), L"Count");
        };
        Register({&listeners[i]});
    }
    for (int pass = 0; pass < 2; ++pass) {
        order.clear();
        counter->UpdateListeners(L"Count");
        EXPECT_EQ(order.size(), 500u);
        EXPECT_TRUE(std::is_sorted(order.begin(), order.end()));
    }
    for (Listener& listener : listeners) counter->UnRegister(listener.Get(), L"Count");
    EXPECT_TRUE(counter->IsNothingRegistered());
}

// A listener is running on another thread, until LetReturn is called.
class NotificationOnOtherThread : public Notification {
protected:
    NotificationOnOtherThread() {
        slow.action = [this] {
            isRunning = true;
            isRunning.notify_all();
            mayReturn.wait(false);
            hasReturned = true;
        };
        Register({&slow});
        // The thread gets its own copy of the pointer, because a test sets `counter` to null while
        // the update is running.
        other = std::thread([this, source = counter] { source->UpdateListeners(L"Count"); });
        // Tests start when the listener is certainly running. It stays so until LetReturn, which
        // each test has to call, or the join in the destructor would never end.
        isRunning.wait(false);
    }
    ~NotificationOnOtherThread() override { other.join(); }
    void LetReturn() {
        mayReturn = true;
        mayReturn.notify_all();
    }

    Listener slow;
    std::atomic<bool> isRunning = false, mayReturn = false, hasReturned = false;
    std::thread other;
};

TEST_F(NotificationOnOtherThread, UnregisteringWaitsForRunningListener) {
    Listener quick;
    Register({&quick});
    counter->UnRegister(quick.Get(), L"Count");  // does not wait, since this listener is not running
    EXPECT_FALSE(hasReturned);
    // UnRegister blocks this thread, so another one has to let the listener go.
    std::thread helper([this] { LetReturn(); });
    counter->UnRegister(slow.Get(), L"Count");
    EXPECT_TRUE(hasReturned);
    helper.join();
}

TEST_F(NotificationOnOtherThread, DestructionWaitsForRunningListener) {
    Listener after;
    Register({&after});
    std::thread helper([this] { LetReturn(); });
    IDataSource::Destroy(std::exchange(counter, nullptr));
    EXPECT_TRUE(hasReturned);
    helper.join();
}

TEST_F(Notification, ThreadsMayNotifyWhileListenersChange) {
    std::atomic<bool> isOver = false;
    std::vector<std::thread> threads;
    for (int i = 0; i < 3; ++i)
        threads.emplace_back([&] {
            while (!isOver) counter->UpdateListeners(L"Count,Title");
        });
    for (int round = 0; round < 300; ++round) {
        // Freed at the end of the round. If UnRegister returned while another thread was still
        // calling the delegate, that call would write to freed memory.
        auto listener = std::make_unique<std::atomic<int>>(0);
        const IBroadcaster::Listener delegate(listener.get(),
                                              [](void* calls) { ++*static_cast<std::atomic<int>*>(calls); });
        counter->Register(delegate, L"Count");
        counter->UnRegister(delegate, L"Count");
    }
    isOver = true;
    for (std::thread& thread : threads) thread.join();
    EXPECT_TRUE(counter->IsNothingRegistered());
}

}  // namespace
