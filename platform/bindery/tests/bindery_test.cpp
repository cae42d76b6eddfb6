#include <gtest/gtest.h>

#include <atomic>
#include <functional>
#include <thread>

#include "platform/bindery.h"

using Str = TmsStringT<wchar_t>;

namespace {

class CounterDS : public DataSource<CounterDS> {
public:
    void FillDataSourceMap() {
        RegisterReadWriteProperty<&CounterDS::GetCount, &CounterDS::SetCount>(L"Count");
        RegisterProperty<&CounterDS::GetTitle>(L"Title");
        RegisterMethod<&CounterDS::OnReset>(L"OnReset");
    }
    int GetCount() const { return count; }
    void SetCount(int newCount) { count = newCount; }
    const Str& GetTitle() { return title; }
    void OnReset() { count = 0; }

private:
    int count = 3;
    Str title = L"Steps";
};
DataSourceFactory<CounterDS> counterFactory(L"testing,CounterDS");

// Asks for a data source whose turn comes later.
class EagerDS : public DataSource<EagerDS> {
public:
    void FillDataSourceMap() { hasFoundLater = GetDataSourceProvider()->FindDataSource(L"LaterDS"); }
    bool hasFoundLater = false;
};
class LaterDS : public DataSource<LaterDS> {
public:
    void FillDataSourceMap() {}
};
DataSourceFactory<EagerDS> eagerFactory(L"testing");
DataSourceFactory<LaterDS> laterFactory(L"testing");

struct Listener {
    std::function<void()> action;
    int calls = 0;
    static void Call(void* self) {
        auto* listener = static_cast<Listener*>(self);
        ++listener->calls;
        if (listener->action) listener->action();
    }
    IBroadcaster::Listener Get() { return {this, &Call}; }
};

class Provider : public testing::Test {
protected:
    Provider() {
        IDataSourceRegistrar& registrar = IDataSourceRegistrar::GetInstance();
        provider = registrar.GetRootProvider()->MakeChild(L"Testing", nullptr);
        registrar.OnNewProvider(provider);
        counter = CounterDS::GetDataSource(provider);
    }
    ~Provider() override {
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
    EXPECT_TRUE(counter->GetDelegateMemento(L"put_Count", TypeOf<void(const int&)>()));
    EXPECT_EQ(counter->GetDelegateType(L"Title"), &TypeOf<const Str>());
    EXPECT_EQ(counter->GetDelegateType(L"title"), nullptr);
}

TEST_F(Provider, MakesWhatIsAskedForEarly) {
    EXPECT_TRUE(EagerDS::GetDataSource(provider)->hasFoundLater);
    EXPECT_THROW(provider->FindDataSourceReference(L"Nobody"), Str);
}

TEST_F(Provider, ListenersMayChangeEverything) {
    Listener first, second, added;
    first.action = [&] {
        counter->UnRegister(second.Get(), L"Count");
        counter->Register(added.Get(), L"Count");
    };
    counter->Register(first.Get(), L"Count");
    counter->Register(first.Get(), L"Count");
    counter->Register(second.Get(), L"Count");
    counter->UpdateListeners(L"Title,Count");
    EXPECT_EQ(first.calls, 1);
    EXPECT_EQ(second.calls, 0);
    EXPECT_EQ(added.calls, 0);
    first.action = nullptr;
    counter->UpdateListeners(L"*");
    EXPECT_EQ(added.calls, 1);
}

TEST_F(Provider, APassEndsWithItsDataSource) {
    Listener destroyer, after, destroyed;
    destroyer.action = [&] { IDataSource::Destroy(std::exchange(counter, nullptr)); };
    counter->AddOnDestroyedHandler(destroyed.Get());
    counter->Register(destroyer.Get(), L"Count");
    counter->Register(after.Get(), L"Count");
    counter->UpdateListeners(L"Count");
    EXPECT_EQ(destroyed.calls, 1);
    EXPECT_EQ(after.calls, 0);
    EXPECT_FALSE(provider->FindOwnDataSource(L"CounterDS"));
}

TEST_F(Provider, OneFailingListenerDoesNotSilenceTheOthers) {
    Listener failing, after;
    failing.action = [] { throw Str(L"first"); };
    counter->Register(failing.Get(), L"Count");
    counter->Register(after.Get(), L"Count");
    EXPECT_THROW(counter->UpdateListeners(L"Count"), Str);
    EXPECT_EQ(after.calls, 1);
}

TEST_F(Provider, UnregisteringWaitsForACallOnAnotherThread) {
    std::atomic<bool> inside = false, left = false;
    Listener slow;
    slow.action = [&] {
        inside = true;
        std::this_thread::sleep_for(std::chrono::milliseconds(30));
        left = true;
    };
    counter->Register(slow.Get(), L"Count");
    std::thread other([&] { counter->UpdateListeners(L"Count"); });
    while (!inside) std::this_thread::yield();
    counter->UnRegister(slow.Get(), L"Count");
    EXPECT_TRUE(left);
    other.join();
}

}  // namespace
