/*
 * Tests the application events through one listener class and a few hooks, which all append words
 * to the log of the fixture. One comparison of this log therefore shows which handlers ran, how
 * often and in which order. Events are sent at once, or queued until the pending events are
 * dispatched, or held back while they are disabled. The broadcaster is a single object that
 * outlives the tests, so a test that adds hooks or disables events undoes this before it ends.
 */
#include <gtest/gtest.h>

#include "core/AppEventListener.h"
#include "core/AppEventRegistrar.h"
#include "core/GlobalEventBroadcaster.h"
#include "platform/utils/any.h"
#include "platform/utils/string.h"

using Str = TmsStringT<wchar_t>;

namespace {

IAppEventBroadcaster& Events() { return IAppEventBroadcaster::GetInstance(); }

class Listener : public AppEventListener {
public:
    // With `activate` set to false, the listener gets no events until ActivateAppEventListeners is
    // called. The log is kept as a reference, so it has to outlive the listener.
    explicit Listener(std::wstring& log, bool activate = true) : AppEventListener(activate), log(log) {}
    void InitEventMap() override {
        if (!BeginEventMap()) return;
        Listen<&Listener::OnPlain>(L"Plain", this);
        Listen<&Listener::OnNumber>(L"Number", this);
        Listen<&Listener::OnNumber64>(L"GlobalEvents::STIDeviceEvent", this);
    }
    // Lets a test act in the middle of a notification, for instance throw or destroy another
    // listener. It runs after "plain " is logged, so the call is on record even if it throws.
    std::function<void()> onPlain;

private:
    void OnPlain() {
        log += L"plain ";
        if (onPlain) onPlain();
    }
    void OnNumber(int number) { log += std::to_wstring(number) + L" "; }
    void OnNumber64(long long number) { log += std::to_wstring(number) + L" "; }

    std::wstring& log;
};

class EventsTest : public testing::Test {
protected:
    std::wstring log;
};

}  // namespace

TEST_F(EventsTest, ListenersGetTheirEventsAndHooksGetAll) {
    // A hook is a pair of an object and a function without captures, so the log is passed as the
    // object.
    const int hook = Events().RegisterEventHook(
        {&log, [](void* object, Str name, const std::vector<TmsUtils::Any>& values) {
             auto& text = *static_cast<std::wstring*>(object);
             text += L"[" + std::wstring(name.AsView()) + L" " + std::to_wstring(values.size()) + L"] ";
         }});
    {
        Listener listener(log), inactive(log, false);
        Events().NotifyListeners(L"Plain");
        Events().NotifyListeners(L"Number", 5);
        // The hook still logs "[Number 1]", but the value is not converted to int, so no handler
        // runs.
        Events().NotifyListeners(L"Number", true);  // no listener takes a bool
        inactive.ActivateAppEventListeners();
        // Activations are counted: two of them and one deactivation leave the listener active, so
        // the next event logs "plain " twice.
        inactive.ActivateAppEventListeners();
        inactive.DeactivateAppEventListeners();
        Events().NotifyListeners(L"Plain");
    }
    // Both listeners are destroyed by now, although one still had an activation left. Only the
    // hook adds to the log.
    Events().NotifyListeners(L"Plain");
    EXPECT_EQ(log, L"[Plain 0] plain [Number 1] 5 [Number 1] [Plain 0] plain plain [Plain 0] ");
    EXPECT_TRUE(Events().UnregisterEventHook(hook));
    EXPECT_FALSE(Events().UnregisterEventHook(hook));
}

TEST_F(EventsTest, UnregisteredListenersAreRegisteredAgainWithTheNextEvent) {
    Listener listener(log);
    WAppEventRegistrar::GetInstance().RegisterAppEvents();
    WAppEventRegistrar::GetInstance().UnregisterAppEvents();
    // The handlers were just removed. This event has to bring them back before it is delivered, or
    // it would be lost.
    Events().NotifyListeners(L"Plain");
    EXPECT_EQ(log, L"plain ");
}

TEST_F(EventsTest, IdleEventsMergeAndNewOnesWaitForTheNextPass) {
    Listener listener(log);
    Events().NotifyListenersOnIdle(L"Number", 1);
    Events().NotifyListenersOnIdle(L"Plain");
    // This event replaces the waiting "Number" with 1 and takes its place at the end of the queue,
    // behind "Plain". The event with 3 is kept as an entry of its own, which gives "plain 2 3 ".
    Events().NotifyListenersOnIdle(L"Number", 2);
    Events().NotifyListenersOnIdleNoCoalesce(L"Number", 3);
    // Queues an event while the queue is being dispatched. It must not join the running pass,
    // where it could also keep the pass from ending.
    listener.onPlain = [] { Events().NotifyListenersOnIdle(L"Number", 4); };
    Events().DispatchPendingEvents();
    EXPECT_EQ(log, L"plain 2 3 ");
    Events().DispatchPendingEvents();
    EXPECT_EQ(log, L"plain 2 3 4 ");
}

TEST_F(EventsTest, OnlyTheLastEventIsSentOnceItIsEnabledAgain) {
    Listener listener(log);
    Events().DisableEvent(L"Number");
    // Disabling is counted, so it takes two calls of EnableEvent before the event is sent. Of the
    // values 1, 2 and 3 that arrive meanwhile, just the last one is kept.
    Events().DisableEvent(L"Number");
    for (int number : {1, 2, 3}) Events().NotifyListeners(L"Number", number);
    Events().EnableEvent(L"Number", true);
    EXPECT_EQ(log, L"");
    EXPECT_TRUE(Events().AnyPendingDisableEvents(L"Number"));
    Events().EnableEvent(L"Number", true);
    EXPECT_EQ(log, L"3 ");
}

TEST_F(EventsTest, AllEventsAreEnabledAgainEvenIfTheirListenersAreGone) {
    auto listener = std::make_unique<Listener>(log);
    Events().NotifyListeners(L"Plain");
    Events().DisableAllEvents();
    // No listener exists while the events are enabled again. The event must not stay disabled for
    // the listener that is created afterwards.
    listener.reset();
    Events().EnableAllEvents(true);
    listener = std::make_unique<Listener>(log);
    Events().NotifyListeners(L"Plain");
    EXPECT_EQ(log, L"plain plain ");
}

TEST_F(EventsTest, AListenerMayDestroyAnotherWhileBothAreCalled) {
    // Listeners are called in the order of their addresses, so either may be the first.
    auto first = std::make_unique<Listener>(log), second = std::make_unique<Listener>(log);
    // Whichever listener is called first destroys the other one, which must then be skipped. The
    // log gets a single "plain " in both orders.
    first->onPlain = [&] { second.reset(); };
    second->onPlain = [&] { first.reset(); };
    Events().NotifyListeners(L"Plain");
    EXPECT_EQ(log, L"plain ");
}

TEST_F(EventsTest, AFailingListenerDoesNotStopTheOthers) {
    Listener first(log), second(log);
    first.onPlain = second.onPlain = [] { throw 1; };
    const auto addHook = [this] {
        return Events().RegisterEventHook({&log, [](void* object, Str, const std::vector<TmsUtils::Any>&) {
                                               *static_cast<std::wstring*>(object) += L"hook ";
                                               throw 2.0;
                                           }});
    };
    // Both hooks throw a double and run before the listeners, which throw an int. All four are
    // called, and the double of the first hook is the exception that comes out.
    const int hooks[] = {addHook(), addHook()};
    EXPECT_THROW(Events().NotifyListeners(L"Plain"), double) << "the first exception has to be rethrown";
    EXPECT_EQ(log, L"hook hook plain plain ");
    for (const int hook : hooks) Events().UnregisterEventHook(hook);
    log.clear();
    EXPECT_NO_THROW(IAppEventBroadcaster::Announce(L"Plain")) << "exceptions are only logged";
    EXPECT_EQ(log, L"plain plain ");
}

TEST_F(EventsTest, EventsOfOtherProcessesArriveByTheirIds) {
    Listener listener(log);
    const auto& global = IGlobalEventBroadcaster::GetInstance();
    EXPECT_NE(global.GetWindowMessageID(), global.GetParametrizedWindowMessageID());
    // The id selects the event "GlobalEvents::STIDeviceEvent", whose handler takes a long long.
    // The id None reaches no listener, so -1 is logged once.
    global.DispatchParametrizedEvent(GlobalEvents::DeviceEvent, -1);
    global.DispatchParametrizedEvent(GlobalEvents::None, -1);
    EXPECT_EQ(log, L"-1 ");
}
