// Binds between controls and data sources, and what happens when one of them is destroyed.

#include <thread>

#include "binding/ActiveViewDataContextDS.h"
#include "binding/BindCollection.h"
#include "binding/BindingEngine.h"
#include "binding/CreateBind.h"
#include "binding/DataContext.h"
#include "binding/DataSourceProxy.h"
#include "binding/DynamicDataContextBind.h"
#include "binding/EventBind.h"
#include "binding/EventBinding.h"
#include "binding/ListItem.h"
#include "binding/OneTimeConstantBind.h"
#include "binding/TamsoBinding.h"
#include "core/AppFramework.h"
#include "platform/display.h"
#include "platform/kernel/log.h"
#include "platform/kernel/process.h"
#include "platform/kernel/text.h"

namespace {

using Str = TmsStringT<wchar_t>;

// The data source of these tests. It counts its reads, writes and runs, and its hooks let a test
// act in the middle of such a call, for example to throw.
class NumberDS : public DataSource<NumberDS> {
public:
    int number = 0, reads = 0, writes = 0, runs = 0, other = 0;
    IDataSource* current = nullptr;
    bool announcesFirst = false;
    Str property = L"Number";
    // `onRead` and `onWrite` are cleared before they are called, so they act once, and a read
    // inside `onRead` does not start it again. `onRun` stays set and acts on each run until a test
    // replaces it.
    std::function<void()> onRun, onRead, onWrite;
    Str opened;

    void FillDataSourceMap() {
        RegisterIntProperty<&NumberDS::Get, &NumberDS::Set>(L"Number");
        RegisterIntProperty<&NumberDS::GetOther>(L"Other");
        RegisterProperty<&NumberDS::GetCurrent>(L"Current");
        RegisterProperty<&NumberDS::GetCounter>(L"Counter");
        RegisterProperty<&NumberDS::GetMoment>(L"Moment");
        RegisterStringProperty<&NumberDS::GetPropertyName>(L"Property");
        RegisterMethod<&NumberDS::Run>(L"Run");
        RegisterMethod<&NumberDS::Ask>(L"Ask");
        RegisterMethod<&NumberDS::Open>(L"Open");
        RegisterMethod<&NumberDS::OpenCopy>(L"OpenCopy");
        _AddDelegate(L"get_arged_Item", TmsUtils::MakeDelegate<&NumberDS::GetItem>(this),
                     TypeOf<int(const Str&)>());
    }
    int Get() {
        // The number is taken before the hook runs, so a hook that changes the source does not
        // change this result. If the hook throws, the read is not counted.
        const int read = number;
        if (onRead) std::exchange(onRead, nullptr)();
        return ++reads, read;
    }
    void Set(int value) {
        // A hook that throws leaves the number as it was, and nothing is announced.
        if (onWrite) std::exchange(onWrite, nullptr)();
        if (announcesFirst) UpdateListeners(L"Number");
        number = value;
        if (!announcesFirst) UpdateListeners(L"Number");
        ++writes;
    }
    int GetOther() {
        // Announces a change on every read. A binding that answered each announcement with a new
        // read would never finish.
        UpdateListeners(L"Other");
        return other;
    }
    IDataSource* GetCurrent() { return current; }
    Framework::UpdateTypeEnum GetMoment() { throw 5; }
    // The returned function holds a pointer to this source and must not be called after the source
    // is destroyed.
    TmsUtils::Any GetCounter() { return TmsUtils::MakeDelegate<&NumberDS::Get>(this); }
    Str GetPropertyName() { return property; }
    void Run() {
        if (onRun) onRun();
        ++runs;
    }
    int GetItem(const Str& argument) { return number + argument.GetLength(); }
    void Open(const Str& what) { opened += what + L";"; }
    // Takes its text by value, while `Open` takes a reference, so that events are tested with both
    // kinds of parameter.
    void OpenCopy(Str what) { Open(what); }
    void Ask(bool& answer) {
        // Set before `Run`, so the caller gets its answer even if `onRun` closes the control or
        // throws.
        answer = true;
        Run();
    }
};

// Counts calls and can act within one. The delegate from `Get` points to this object, so the
// object must not move or be destroyed while it is registered.
struct Listener {
    int calls = 0;
    std::function<void()> act;
    void OnChanged() {
        ++calls;
        if (act) act();
    }
    Framework::BindListener Get() { return TmsUtils::MakeDelegate<&Listener::OnChanged>(this); }
};

// The caller owns the bind. The result is null if the text cannot be parsed.
template <class T>
std::unique_ptr<Framework::IDataBind<T>> Bind(IDataContext& context, const Str& text) {
    return std::unique_ptr<Framework::IDataBind<T>>(Framework::CreateDataBind<T>(&context, text.c_str()));
}

class BindsTest : public testing::Test {
protected:
    // The context owns the source. Call this only for a context that has no NumberDS of its own:
    // otherwise AddDataSource destroys the new source, and the returned pointer is invalid.
    static NumberDS* Add(IDataContext& context) {
        auto* const source = NumberDS::CreateDataSourceInstance(context.GetDataSourceProvider());
        context.AddDataSource(source);
        return source;
    }

    DataContext context{static_cast<ICmnUI_FrameWrkMgr*>(nullptr), L"Test", L"bindsTest", nullptr};
    NumberDS& source = *Add(context);
};

}  // namespace

TEST_F(BindsTest, TextsReadAndWriteTheSource) {
    const Str number = L"*Bind(DataSource=NumberDS;Path=Number;BindType=TwoWay)";
    // Writing runs the calculation backwards. With the factor 2, writing 8 stores 8 / 2 = 4, and
    // `*Not` stores 1 for a written 0. The Docker and Toolbar texts read as 0 and ignore the
    // write, so the source keeps its 6.
    const struct {
        Str text;
        // While the source holds 6, the bind reads `read`. After `written` is written to the bind, the source
        // holds `stored`.
        int read, written, stored;
    } cases[] = {{number, 6, 4, 4},
                 {L"*Mult(" + number + L",2)", 12, 8, 4},
                 {L"*Mult(" + number + L",-1)", -6, INT_MIN, INT_MIN},  // -INT_MIN does not fit into an int
                 {L"*Not(" + number + L")", 0, 0, 1},
                 {L"*Docker('panel')", 0, 1, 6},
                 {L"*Toolbar('bar')", 0, 1, 6}};
    for (const auto& [text, read, written, stored] : cases) {
        source.number = 6;
        const auto bind = Bind<int>(context, text);
        ASSERT_TRUE(bind) << TmsPlatform::ToUtf8(text.AsView());
        int value = 0;
        bind->Read(value);
        EXPECT_EQ(value, read) << TmsPlatform::ToUtf8(text.AsView());
        Listener listener;
        bind->AddListener(listener.Get());
        bind->Write(written);
        bind->RemoveListener(listener.Get());
        EXPECT_EQ(source.number, stored) << TmsPlatform::ToUtf8(text.AsView());
    }
}

TEST_F(BindsTest, TextsThatNestTooDeeplyDoNotParse) {
    const auto nested = [](size_t depth) {
        std::wstring text;
        for (size_t i = 0; i < depth; ++i) text += L"*Not(";
        return Str(text + L"0" + std::wstring(depth, L')'));
    };
    // Each `*Not` swaps 0 and 1, so an odd number of them turns the inner 0 into 1.
    const auto deep = Bind<int>(context, nested(999));
    ASSERT_TRUE(deep);
    int value = 0;
    deep->Read(value);
    EXPECT_EQ(value, 1);
    EXPECT_FALSE(Bind<int>(context, nested(100000)));
}

// The source announces the change while it still holds 0. A binding that reads at that moment gets
// the old value, so `member` must keep its 5, and `other` must still be able to fetch the 5 later.
TEST_F(BindsTest, ASourceMayAnnounceAChangeBeforeStoringTheValue) {
    const auto bind = Bind<int>(
        context, L"*Bind(DataSource=NumberDS;Path=Number;BindType=TwoWay;UpdateType=SuperImmediate)");
    Listener control;
    ITamsoBinding<int> member(control.Get()), other;
    for (ITamsoBinding<int>* const each : {&member, &other}) each->EstablishBind(*bind), each->InitValue();
    source.announcesFirst = true;
    member = 5;
    EXPECT_EQ(source.number, 5);
    EXPECT_EQ(member, 5);
    EXPECT_EQ(control.calls, 0) << "the control has shown the former value in between";
    other.Update(false);
    EXPECT_EQ(other, 5);
}

// Each read announces another change of `Other`. The announcement below has to end with 5 in the
// binding, without endless recursion and without a call of Update.
TEST_F(BindsTest, ASourceMayAnnounceAChangeWhileItIsRead) {
    const auto bind = Bind<int>(context, L"*Bind(DataSource=NumberDS;Path=Other;UpdateType=SuperImmediate)");
    ITamsoBinding<int> member;
    member.EstablishBind(*bind);
    source.other = 5;
    source.UpdateListeners(L"Other");
    EXPECT_EQ(member, 5);
}

TEST_F(BindsTest, CancelReadsOnceAndItsCallbackMayCloseTheControl) {
    const auto bind = Bind<int>(
        context, L"*Bind(DataSource=NumberDS;Path=Number;BindType=TwoWay;UpdateType=SuperImmediate)");
    std::unique_ptr<ITamsoBinding<int>> member;
    // Destroys the binding from within its own callback, after which the binding must not touch
    // its members.
    Listener control{.act = [&] { member.reset(); }};
    member = std::make_unique<ITamsoBinding<int>>(control.Get());
    member->EstablishBind(*bind);
    member->InitValue();
    source.number = 9;
    source.reads = 0;
    // Reads 9 in place of the former 0 and notifies the control, which destroys the binding before
    // this call returns.
    member->Cancel();
    EXPECT_FALSE(member);
    EXPECT_EQ(control.calls, 1);
    EXPECT_EQ(source.reads, 1);
    source.Set(10);  // the control is closed, so its callback is not called
    EXPECT_EQ(control.calls, 1);

    // The source may close the control while the control reads a value.
    member = std::make_unique<ITamsoBinding<int>>(control.Get());
    member->EstablishBind(*bind);
    // Set after EstablishBind, so that a read made there could not use up the hook.
    source.onRead = [&] { member.reset(); };
    // The announcement makes the binding read, and the hook destroys it during that read. The
    // value that arrives afterwards must not be reported.
    source.Set(11);
    EXPECT_EQ(control.calls, 1);
}

TEST_F(BindsTest, PostedEventsCopyTheirArgumentsAndAreDroppedWithTheirBind) {
    int runs = 0;
    source.onRun = [&] { ++runs; };
    const auto make = [&](const wchar_t* method, Framework::UpdateTypeEnum when) {
        auto bind = std::make_unique<Framework::WEventBind<void(bool&)>>();
        bind->Init(L"Test", &source, method, when);
        bind->Connect();
        return bind;
    };
    bool answer = false;
    auto now = make(L"Ask", Framework::Immediate), later = make(L"Ask", Framework::Timer);
    IEventBinding(*now).FireAs<void(bool&)>(answer);
    EXPECT_TRUE(answer);
    EXPECT_EQ(runs, 1);
    {
        bool result = false;
        // The posted call outlives FireAs, so it must not keep a reference to `result`.
        IEventBinding(*later).FireAs<void(bool&)>(result);
        HeadlessDisplay::Get().Run(10);
        EXPECT_FALSE(result);  // the method wrote to a copy
    }
    EXPECT_EQ(runs, 2);
    // This call is still waiting when its bind is destroyed, so it is dropped and `runs` stays at
    // 2.
    IEventBinding(*later).FireAs<void(bool&)>(answer);
    later.reset();
    HeadlessDisplay::Get().Run(10);
    EXPECT_EQ(runs, 2);

    // The method may close the control that fired.
    auto member = std::make_unique<IEventBinding>(*now);
    source.onRun = [&] { member.reset(), now.reset(); };
    member->FireAs<void(bool&)>(answer);
    EXPECT_FALSE(now);
}

TEST_F(BindsTest, EachUpdateTypeWritesAtItsTime) {
    using Member = ITamsoBinding<int>;
    const auto run = [](Member&) { HeadlessDisplay::Get().Run(10); };
    // Losing the focus also writes for OnCommit and TimeDelayed, so no value stays pending in a
    // control that the user has left. A commit writes for OnCommit, but not for OnLostFocus.
    const struct {
        const wchar_t* updateType;
        // The numbers expected in the data source after the binding's value was changed from 1 to 5: at once,
        // or after a single event, which is a commit, a loss of focus or a message.
        int atOnce, afterCommit, afterFocus, afterMessage;
    } cases[] = {{L"Immediate", 5, 5, 5, 5},
                 {L"SuperImmediate", 5, 5, 5, 5},
                 {L"OnLostFocus", 1, 1, 5, 1},
                 {L"OnCommit", 1, 5, 5, 1},
                 {L"TimeDelayed", 1, 1, 5, 5}};
    for (const auto& test : cases) {
        const auto bind =
            Bind<int>(context, Str(L"*Bind(DataSource=NumberDS;Path=Number;BindType=TwoWay;UpdateType=") +
                                   test.updateType + L")");
        // Changes a binding from 1 to 5, lets `act` cause at most one event and returns what the
        // source holds then. Each call uses a new binding, so a pending write of one check cannot
        // affect the next.
        const auto storedAfter = [&](auto&& act) {
            source.number = 1;
            Member member;
            member.EstablishBind(*bind);
            member.Update(false);
            member = 5;
            act(member);
            // Announces a change although the 5 may not be written yet. Neither this nor the
            // Update may replace the pending input.
            source.UpdateListeners(L"Number");
            member.Update(false);  // reads nothing while a write is pending
            EXPECT_EQ(member, 5);
            const int stored = source.number;
            // Drops a pending write and reads the source again. For OnLostFocus after a commit,
            // the source still holds 1, so the binding returns to 1.
            member.Cancel();
            EXPECT_EQ(member, stored);
            return stored;
        };
        EXPECT_EQ(storedAfter([](Member&) {}), test.atOnce);
        EXPECT_EQ(storedAfter([](Member& member) { member.OnCommit(); }), test.afterCommit);
        EXPECT_EQ(storedAfter([](Member& member) { member.OnLostFocus(); }), test.afterFocus);
        EXPECT_EQ(storedAfter(run), test.afterMessage);
    }
}

TEST_F(BindsTest, ATimeDelayedBindWritesOnceEvenIfTheValueIsUnchanged) {
    const auto bind =
        Bind<int>(context, L"*Bind(DataSource=NumberDS;Path=Number;BindType=TwoWay;UpdateType=TimeDelayed)");
    ITamsoBinding<int> member;
    member.EstablishBind(*bind);
    // The binding holds 0 already. The assignments still count as input, but they share one
    // delayed write.
    for (int i = 0; i < 2; ++i) member = 0;
    HeadlessDisplay::Get().Run(10);
    EXPECT_EQ(source.writes, 1);
}

TEST_F(BindsTest, ExceptionsOfASourceAreLoggedAndChangeNothing) {
    // Static, because the lambda below captures nothing and so can only use variables with static
    // storage.
    static std::wstring log;
    log.clear();
    TmsKernel::SetLog([](std::wstring_view text) { log += text; });
    const Str number = L"DataSource=NumberDS;Path=Number";
    const auto bind =
        Bind<int>(context, L"*Mult(*Bind(" + number + L";BindType=TwoWay;UpdateType=Immediate),2)");
    Listener control;
    ITamsoBinding<int> member(control.Get());
    member.EstablishBind(*bind);
    source.number = 3;
    // Makes only the next read fail. The value stays at 0 then, and the read after it gives 3 * 2
    // = 6.
    source.onRead = [] { throw Str(L"no number"); };
    member.Update(true);  // notifies the control even if the value is unchanged
    EXPECT_EQ(member, 0);
    EXPECT_EQ(control.calls, 1);
    member.Update(false);
    EXPECT_EQ(member, 6);
    EXPECT_EQ(control.calls, 2);

    // Writing 8 would store 8 / 2 = 4, but the hook throws before `Set` stores anything.
    source.onWrite = [] { throw std::runtime_error("too large"); };
    member = 8;
    EXPECT_EQ(source.number, 3);
    member.Update(false);
    EXPECT_EQ(member, 6) << "the control has to show the value of the source again";

    // Stays set for both events below. `Ask` gives its answer through a reference, so its caller
    // must learn of the failure. For `Run`, the log entry is enough.
    source.onRun = [] { throw 5; };
    Framework::WEventBind<void(bool&)> ask;
    Framework::WEventBind<void()> run;
    ask.Init(L"Test", &source, L"Ask", Framework::Immediate);
    run.Init(L"Test", &source, L"Run", Framework::Immediate);
    ask.Connect();
    run.Connect();
    bool answer = false;
    EXPECT_THROW(IEventBinding(ask).FireAs<void(bool&)>(answer), int);
    EXPECT_NO_THROW(IEventBinding(run).Fire())
        << "exceptions are only passed on if the event expects a result";

    source.onRun = nullptr;
    source.current = &source;
    // The third argument is read from `Moment`, which throws, so the event gets no valid update
    // type. The method must still run once.
    const std::unique_ptr<Framework::IEventBind> undecided(Framework::CreateEventBind(
        &context,
        L"*DynamicBind(*Bind(DataSource=NumberDS;Path=Current), 'Run', "
        L"*Bind(DataSource=NumberDS;Path=Moment))",
        TmsUtils::Delegate<Framework::IEventBind*()>(
            this, [](void*) -> Framework::IEventBind* { return new Framework::WEventBind<void()>(); })));
    const int runs = source.runs;
    EXPECT_NO_THROW(IEventBinding(*undecided).Fire());
    // Lets a posted call run, so the check holds whether the method was called at once or later.
    HeadlessDisplay::Get().Run(10);
    EXPECT_EQ(source.runs, runs + 1);
    TmsKernel::SetLog(nullptr);
    const Str thrown = L": threw an exception: ", path = L"DataSource=NumberDS;Path=";
    // There is one entry for each failure, in order: the read, the write, `Ask`, `Run` and
    // `Moment`. A thrown text or std::exception is logged with its message, an int with the name
    // of its type.
    EXPECT_EQ(log, number + thrown + L"no number\n" + number + thrown + L"too large\n" + path + L"Ask" +
                       thrown + L"int\n" + path + L"Run" + thrown + L"int\n" + path + L"Moment" + thrown +
                       L"int\n");
}

// A binding that marked itself as up to date after the read would lose the announcement made
// during the read, and would go on showing 99.
TEST_F(BindsTest, AChangeOnAnotherThreadDuringAReadIsReadToo) {
    const auto bind = Bind<int>(context, L"*Bind(DataSource=NumberDS;Path=Number)");
    Listener control;
    ITamsoBinding<int> member(control.Get());
    member.EstablishBind(*bind);
    source.number = 99;
    source.onRead = [&] {
        // Joining the thread inside the hook ensures that the announcement arrives before the read
        // returns, and that the threads do not access `number` at the same time.
        std::thread([&] {
            source.number = 100;
            source.UpdateListeners(L"Number");
        }).join();
    };
    member.Update(false);
    EXPECT_EQ(member, 99);
    member.Update(false);
    EXPECT_EQ(member, 100);
    member.Update(false);
    EXPECT_EQ(source.reads, 2);
    EXPECT_EQ(control.calls, 2);
}

// There are no values to compare here: a race would show as a crash or a hang.
TEST_F(BindsTest, ControlsMayOpenAndCloseWhileAnotherThreadAnnouncesChanges) {
    source.current = &source;
    for (const wchar_t* text : {L"*Bind(DataSource=NumberDS;Path=Number;UpdateType=SuperImmediate)",
                                L"*DynamicBind(*Bind(DataSource=NumberDS;Path=Current),'Number',OneWay)"}) {
        const auto bind = Bind<int>(context, text);
        ASSERT_TRUE(bind);
        std::atomic<int> passes = 0;
        std::atomic<bool> isDone = false;
        std::thread announcer([&] {
            for (; !isDone; ++passes) source.UpdateListeners(L"Number,Current");
        });
        // Runs at least 2000 rounds, and longer until the other thread has made 100 announcements,
        // so that the work of the two threads really overlaps.
        for (int i = 0; i < 2000 || passes < 100; ++i) {
            const auto member = std::make_unique<ITamsoBinding<int>>();
            member->EstablishBind(*bind);
            member->Update(false);
        }
        isDone = true;
        announcer.join();
    }
}

TEST_F(BindsTest, EventsFindTheirSourceWhileAnotherThreadReplacesIt) {
    source.current = &source;
    const std::unique_ptr<Framework::IEventBind> bind(Framework::CreateEventBind(
        &context, L"*DynamicBind(*Bind(DataSource=NumberDS;Path=Current), 'Run', Immediate)",
        TmsUtils::Delegate<Framework::IEventBind*()>(
            this, [](void*) -> Framework::IEventBind* { return new Framework::WEventBind<void()>(); })));
    std::atomic<bool> isDone = false;
    // The source stays the same, but each announcement tells the bind that it may have been
    // replaced. An event that is fired meanwhile must not be lost.
    std::thread announcer([&] {
        while (!isDone) source.UpdateListeners(L"Current");
    });
    for (int i = 0; i < 2000; ++i) IEventBinding(*bind).Fire();
    isDone = true;
    announcer.join();
    EXPECT_EQ(source.runs, 2000);
}

TEST_F(BindsTest, AnyThreadMayPostCalls) {
    constexpr int each = 500;
    static int runs;  // not atomic, because only this thread runs the posted calls
    runs = 0;
    WBindingEngine engine;
    const auto post = [&] {
        for (int i = 0; i < each; ++i)
            engine.Dispatch(TmsUtils::Delegate<void()>(nullptr, [](void*) { ++runs; }), Framework::Timer);
    };
    std::thread others[] = {std::thread(post), std::thread(post)};
    post();
    // All calls are posted before the display runs them: 500 from each of three threads, 1500 in
    // total.
    for (std::thread& other : others) other.join();
    HeadlessDisplay::Get().Run(10);
    EXPECT_EQ(runs, 3 * each);
}

// A button may call a method that shows a dialog. If the button's panel is closed meanwhile, the binds of the
// panel must not be deleted before the method returns.
TEST_F(BindsTest, BindsAreDeletedAfterTheirLastEventHasReturned) {
    struct Witness : Framework::WOneTimeConstantBind<int> {
        // In the initializers, the `alive` in parentheses is the parameter: the caller's counter
        // goes up, and the member then refers to it.
        explicit Witness(int& alive) : WOneTimeConstantBind(0), alive(++alive) {}
        ~Witness() override { --alive; }
        int& alive;
    };
    int alive = 0;
    source.onRun = [&] {
        // Runs a nested message loop, as a dialog does. The event of the second panel can arrive
        // inside it, so the binds of both panels have to stay until both calls have returned.
        HeadlessDisplay::Get().Run(10);
        EXPECT_EQ(alive, 2) << "run " << source.runs;
    };
    for (int panel = 0; panel < 2; ++panel) {
        auto binds = std::make_unique<WBindCollection>(false);
        auto bind = std::make_unique<Framework::WEventBind<void()>>();
        bind->Init(L"", &source, L"Run", Framework::Timer);
        bind->Connect();
        IEventBinding(*bind).Fire();
        binds->TakeOwnership(std::move(bind));
        binds->TakeOwnership(std::make_unique<Witness>(alive));
        // The event is still pending. Deleting the binds at once would drop it, and `runs` would
        // not reach 2.
        AppFramework().BindingEngine().DeleteLater(std::move(binds));
    }
    HeadlessDisplay::Get().Run(10);
    EXPECT_EQ(source.runs, 2);
    EXPECT_EQ(alive, 0);
}

TEST_F(BindsTest, EventsFindTheirMethod) {
    const auto make = [&](const wchar_t* text) {
        return std::unique_ptr<Framework::IEventBind>(Framework::CreateEventBind(
            &context, text,
            TmsUtils::Delegate<Framework::IEventBind*()>(this, [](void*) -> Framework::IEventBind* {
                return new Framework::WEventBind<void(Str)>();
            })));
    };
    int runs = 0;
    source.onRun = [&] { ++runs; };
    source.current = &source;
    // Text after the first colon of the path replaces the event's own argument: `Open:recent:x`
    // passes `recent:x`, while `Open` passes `fired`. `Run` has no parameter, so the argument is
    // ignored. A path that names no method gives a bind that does nothing.
    const struct {
        const wchar_t *text, *opened;
        int runs;
    } cases[] = {{L"*Bind(DataSource=NumberDS;Path=Run;UpdateType=Immediate)", L"", 1},
                 {L"*Bind(DataSource=NumberDS;Path=Open:recent:x;UpdateType=Immediate)", L"recent:x;", 0},
                 {L"*Bind(DataSource=NumberDS;Path=Open;UpdateType=Immediate)", L"fired;", 0},
                 {L"*Bind(DataSource=NumberDS;Path=OpenCopy:recent;UpdateType=Immediate)", L"recent;", 0},
                 {L"*Bind(DataSource=NumberDS;Path=OpenCopy;UpdateType=Immediate)", L"fired;", 0},
                 {L"*Bind(DataSource=NumberDS;Path=None;UpdateType=Immediate)", L"", 0},
                 {L"*DynamicBind(*Bind(DataSource=NumberDS;Path=Current), 'Run', SuperImmediate)", L"", 1}};
    for (const auto& test : cases) {
        const auto bind = make(test.text);
        ASSERT_TRUE(bind) << TmsPlatform::ToUtf8(test.text);
        source.opened = L"";
        runs = 0;
        IEventBinding(*bind).Fire(L"fired");
        EXPECT_EQ(source.opened, test.opened) << TmsPlatform::ToUtf8(test.text);
        EXPECT_EQ(runs, test.runs) << TmsPlatform::ToUtf8(test.text);
    }
    // No bind is created for the update type Timer in a text, for a plain name or for a null text.
    EXPECT_FALSE(make(L"*Bind(DataSource=NumberDS;Path=Run;UpdateType=Timer)"));
    EXPECT_FALSE(make(L"Run"));
    EXPECT_FALSE(make(nullptr));
}

// A one-way bind to a writable property must log that the user's input is lost. In this test, the property
// belongs to the active document. Binds to such properties are of a special class, which must log this, too.
TEST_F(BindsTest, ValuesThatAreLostWithoutTwoWayAreLogged) {
    static std::wstring log;
    log.clear();
    TmsKernel::SetLog([](std::wstring_view text) { log += text; });
    DataContext frame(static_cast<ICmnUI_FrameWrkMgr*>(nullptr), L"Frame", nullptr, nullptr);
    auto* const active = ActiveViewDataContextDS::CreateDataSourceInstance(frame.GetDataSourceProvider());
    frame.AddDataSource(active);
    // Makes the fixture's context the active one. `frame` has no NumberDS itself, so the bind
    // reaches it through the active context.
    active->put_ActiveViewDataContext(&context);
    const auto bind = Bind<int>(frame, L"*Bind(DataSource=NumberDS;Path=Number)");
    ITamsoBinding<int> member;
    member.EstablishBind(*bind);
    member = 5;
    EXPECT_NE(log.find(L"NumberDS;Path=Number: the user's input is lost"), log.npos);
    TmsKernel::SetLog(nullptr);
}

// A list in a panel may keep a function that it got from a document's data source, even while another
// document is active. Calling the function after its document is destroyed would use a deleted data source.
TEST_F(BindsTest, AFunctionIsClearedWhenItsDocumentIsDestroyed) {
    DataContext frame(static_cast<ICmnUI_FrameWrkMgr*>(nullptr), L"Frame", nullptr, nullptr);
    auto* const active = ActiveViewDataContextDS::CreateDataSourceInstance(frame.GetDataSourceProvider());
    frame.AddDataSource(active);
    IDataContext* const document = frame.CreateChildDataContext(L"Document", nullptr);
    document->AddDataSource(NumberDS::CreateDataSourceInstance(document->GetDataSourceProvider()));
    active->put_ActiveViewDataContext(document);
    const auto bind = Bind<TmsUtils::Any>(frame, L"*Bind(DataSource=NumberDS;Path=Counter)");
    ASSERT_TRUE(bind);
    ITamsoBinding<TmsUtils::Any> member;
    member.EstablishBind(*bind);
    member.Update(false);
    // Switches to another active context without destroying the document. The binding is not
    // updated, so it keeps the function.
    active->put_ActiveViewDataContext(&frame);
    EXPECT_FALSE(member->IsEmpty());
    // Must empty the binding's value at once, without an Update, because the function points to
    // the source that is destroyed here.
    IDataContext::Destroy(document);
    EXPECT_TRUE(member->IsEmpty());
}

TEST_F(BindsTest, UseIsReportedOnlyWhileTrackingIsEnabled) {
    // A singleton, which would keep its listener beyond this test. The listener refers to `sent`,
    // so it is removed before the checks, one of which can end the test early.
    auto& service = TmsUtils::Singleton<Framework::Tracking::TrackingSystem>::GetInstance();
    std::vector<Framework::Tracking::Activity> sent;
    service.SetListener([&](const Framework::Tracking::Activity& activity) { sent.push_back(activity); });
    const auto bind = Bind<int>(context, L"*Bind(DataSource=NumberDS;Path=Number;BindType=TwoWay)");
    ITamsoBinding<int> member;
    member.EstablishBind(*bind);
    member = 1;
    EXPECT_TRUE(sent.empty());
    member.Tracker().Enable(true);
    member.Tracker().SetActivityProperty(L"control", L"button");
    member.EstablishBind(*bind);
    member = 2;
    // Only the assignment of 2 is reported: 1 came before tracking was enabled, and 3 comes while
    // it is suspended.
    member.Tracker().Suspend(true);
    member = 3;
    service.SetListener(nullptr);
    ASSERT_EQ(sent.size(), 1u);
    EXPECT_EQ(sent[0].name, L"Test::NumberDS::Number");
    EXPECT_EQ(sent[0].properties[L"setValue"], L"True");
    EXPECT_EQ(sent[0].properties[L"control"], L"button");
}

TEST_F(BindsTest, PostedCallsAreDeletedWithTheEngine) {
    struct Record : WBindingEngine::IEventData {
        Record(int& alive, int& runs) : alive(alive), runs(runs) { ++alive; }
        ~Record() override { --alive; }
        void Invoke() override { ++runs; }
        int &alive, &runs;
    };
    int alive = 0, runs = 0;
    {
        WBindingEngine engine;
        // Invoked and deleted before Dispatch returns, so the count is back at 0.
        engine.Dispatch(new Record(alive, runs), Framework::SuperImmediate);
        EXPECT_EQ(alive, 0);
        EXPECT_EQ(runs, 1);
        // Waits for the display. The engine owns it until then and deletes it at the end of this
        // block, without running it.
        engine.Dispatch(new Record(alive, runs), Framework::Timer);
        EXPECT_EQ(alive, 1);
    }
    EXPECT_EQ(alive, 0);
    HeadlessDisplay::Get().Run(10);
    EXPECT_EQ(runs, 1);
}

TEST_F(BindsTest, AListenerMayRemoveTheNextOneWhenTheContextChanges) {
    DataContext second(&context, L"Second", nullptr);
    Add(second)->number = 7;
    // A bind whose value is `current`, which the test changes.
    class ContextBind : public Framework::IDataBind<IDataContext*> {
    public:
        explicit ContextBind(IDataContext*& current, Framework::BindListener& listener)
            : current(current), listener(listener) {}
        const runtime_type_base& GetValueType() const override { return TypeOf<IDataContext*>(); }
        Framework::BindTypeEnum GetBindType() const override { return Framework::OneWay; }
        Framework::UpdateTypeEnum GetUpdateType() const override { return Framework::Immediate; }
        void AddListener(const Framework::BindListener& added) override { listener = added; }
        void RemoveListener(const Framework::BindListener&) override { listener = {}; }
        void Connect(Framework::BindParseContext*) override {}
        void Read(IDataContext*& value) override { value = current; }
        void Write(IDataContext* const&) override {}

    private:
        IDataContext*& current;
        Framework::BindListener& listener;
    };
    // `current` and `changed` are declared before the bind, because it refers to them until it is
    // destroyed.
    IDataContext* current = &context;
    Framework::BindListener changed;
    Framework::DynamicDataContextBind<int> bind(std::make_unique<ContextBind>(current, changed), L"Test",
                                                &source, L"Number", Framework::OneWay, Framework::Immediate);
    bind.Connect(nullptr);
    Listener closed, first{.act = [&] { bind.RemoveListener(closed.Get()); }};
    bind.AddListener(first.Get());
    bind.AddListener(closed.Get());
    current = &second;
    // The bind moves to the second context and notifies its listeners. `closed` is removed during
    // that and must not be called any more, as a real control could be gone by then.
    changed();
    EXPECT_EQ(first.calls, 1);
    EXPECT_EQ(closed.calls, 0);
    int value = 0;
    bind.Read(value);
    EXPECT_EQ(value, 7);
    // The listeners are destroyed before the bind, so none of them may stay registered.
    bind.RemoveListener(first.Get());
}

TEST_F(BindsTest, AListenerIsRemovedEvenIfThePropertyNameHasChanged) {
    DataContext other(&context, L"Other", nullptr);
    NumberDS& target = *Add(other);
    source.current = &target;
    const auto bind = Bind<int>(context,
                                L"*DynamicBind(*Bind(DataSource=NumberDS;Path=Current),"
                                L"*Bind(DataSource=NumberDS;Path=Property),OneWay)");
    ASSERT_TRUE(bind);
    Listener listener;
    bind->AddListener(listener.Get());
    target.UpdateListeners(L"Number");
    EXPECT_EQ(listener.calls, 1);
    // Changed without an announcement. RemoveListener has to use the name `Number`, under which
    // the listener was added, and not the current name `Other`.
    source.property = L"Other";
    bind->RemoveListener(listener.Get());
    target.UpdateListeners(L"Number,Other");
    EXPECT_EQ(listener.calls, 1);
}

TEST_F(BindsTest, APathMayHaveAnArgument) {
    source.number = 10;
    // A change of `Item` also concerns the paths with a non-empty argument, so the first case
    // hears both announcements. `Item` itself does not hear `Item:abc`. In `Item:a:b`, the
    // argument is `a:b` with three characters, which gives 10 + 3 = 13.
    const struct {
        const wchar_t* path;
        // `value` is what the bind reads. `calls` is how often its listener is called when the source
        // announces a change of "Item:abc" and then a change of "Item".
        int value, calls;
    } cases[] = {
        {L"Item:abc", 13, 2}, {L"Item", 10, 1}, {L"Item:", 10, 0}, {L"Item:a:b", 13, 1}, {L"None:a", -1, 0}};
    for (const auto& test : cases) {
        const auto bind = Bind<int>(context, Str(L"*Bind(DataSource=NumberDS;Path=") + test.path + L")");
        Listener listener;
        bind->AddListener(listener.Get());
        source.UpdateListeners(L"Item:abc");
        source.UpdateListeners(L"Item");
        bind->RemoveListener(listener.Get());
        source.UpdateListeners(L"Item");
        int value = -1;
        bind->Read(value);
        EXPECT_EQ(value, test.value) << TmsPlatform::ToUtf8(test.path);
        EXPECT_EQ(listener.calls, test.calls) << TmsPlatform::ToUtf8(test.path);
    }
}

TEST_F(BindsTest, ADynamicBindMovesToTheNewSource) {
    DataContext firstContext(&context, L"First", nullptr), secondContext(&context, L"Second", nullptr);
    NumberDS &first = *Add(firstContext), &second = *Add(secondContext);
    first.number = 1;
    second.number = 2;
    source.current = &first;
    const auto bind =
        Bind<int>(context, L"*DynamicBind(*Bind(DataSource=NumberDS;Path=Current),'Number', TwoWay)");
    ASSERT_TRUE(bind);
    int value = 0;
    Listener listener{.act = [&] { bind->Read(value); }};
    bind->AddListener(listener.Get());
    source.current = &second;
    source.UpdateListeners(L"Current");
    EXPECT_EQ(value, 2);  // the listener can read the new value already
    second.Set(5);
    EXPECT_EQ(value, 5);
    // The bind has left this source and must no longer listen to it.
    first.Set(6);
    EXPECT_EQ(value, 5);
    bind->Write(7);
    EXPECT_EQ(second.number, 7);
    source.current = nullptr;
    source.UpdateListeners(L"Current");
    // Without a source, the write is dropped. The listener's read has left `value` at 7, too.
    bind->Write(8);
    EXPECT_EQ(value, 7);
    EXPECT_EQ(second.number, 7);
    bind->RemoveListener(listener.Get());

    // A listener that is added while the bind has no source gets the changes of the bind's next source.
    bind->AddListener(listener.Get());
    source.current = &first;
    source.UpdateListeners(L"Current");
    first.Set(9);
    EXPECT_EQ(value, 9);
    bind->RemoveListener(listener.Get());
}

TEST_F(BindsTest, ADynamicBindKeepsTheListenersOfOtherBinds) {
    DataContext other(&context, L"Other", nullptr);
    source.current = &source;
    const auto bind = Bind<int>(context,
                                L"*And(*DynamicBind(*Bind(DataSource=NumberDS;Path=Current),'Number',OneWay),"
                                L"*Bind(DataSource=NumberDS;Path=Number))");
    ASSERT_TRUE(bind);
    Listener listener;
    // Both inner binds add the same listener to `Number` of the same source.
    bind->AddListener(listener.Get());
    source.current = Add(other);
    source.UpdateListeners(L"Current");
    listener.calls = 0;
    // The dynamic bind has moved away and removed its own registration. That of the other bind
    // must remain: 0 calls would mean that both were removed.
    source.Set(1);
    EXPECT_EQ(listener.calls, 1);
    bind->RemoveListener(listener.Get());
}

TEST_F(BindsTest, ContextsOutliveTheirParents) {
    auto parent = std::make_unique<DataContext>(&context, L"Parent", nullptr);
    Add(*parent)->number = 1;
    // Adding a source that the context already has returns it, and must not destroy it as a
    // duplicate.
    EXPECT_EQ(parent->AddDataSource(parent->HasDataSource(L"NumberDS")), parent->HasDataSource(L"NumberDS"));
    DataContext child(parent.get(), L"Child", nullptr);
    EXPECT_EQ(child.GetDataSource(L"NumberDS"), parent->HasDataSource(L"NumberDS"));
    parent.reset();
    // The child is not attached to its grandparent, so the fixture's NumberDS is not found either.
    EXPECT_FALSE(child.GetDataSource(L"NumberDS"));
    EXPECT_FALSE(child.GetUIMgr());
    NumberDS* const own = Add(child);
    EXPECT_EQ(child.GetDataSource(L"NumberDS"), own);
}

TEST_F(BindsTest, ContextsAreFoundByNameAndCategory) {
    DataContext child(&context, L"Child", L"one, Two");
    EXPECT_EQ(context.FindChildByName(L"Child"), &child);
    // Names are compared with regard to case, but categories are not: `two` finds `Two`.
    // Categories are matched one by one, so the whole list finds nothing.
    EXPECT_FALSE(context.FindChildByName(L"child"));
    EXPECT_EQ(context.FindChildDataContext(L"two"), &child);
    EXPECT_FALSE(context.FindChildDataContext(L"one,Two"));
    EXPECT_EQ(child.GetCategories(), L"one,Two");
    EXPECT_EQ(child.HasDataSource(L"NumberDS"), &source);

    // Contexts identify data sources by name. If a context already has a data source of the same name,
    // `AddDataSource` destroys the new one and returns the existing one. `RemoveDataSource` removes the
    // existing one even if another data source of that name is passed.
    EXPECT_EQ(context.AddDataSource(NumberDS::CreateDataSourceInstance(context.GetDataSourceProvider())),
              &source);
    EXPECT_FALSE(context.AddDataSource(nullptr));
    const std::unique_ptr<NumberDS> other(NumberDS::CreateDataSourceInstance(nullptr));
    EXPECT_EQ(context.RemoveDataSource(other.get()), &source);
    EXPECT_FALSE(context.GetDataSource(L"NumberDS"));
    // The removed source belongs to the caller now. `source` is a dangling reference after this
    // line and must not be used below.
    IDataSource::Destroy(&source);

    auto parent = std::make_unique<DataContext>(&context, L"Parent", nullptr);
    IDataContext* const owned = parent->CreateChildDataContext(L"Owned", nullptr);
    parent.reset();
    EXPECT_FALSE(owned->GetParentContext());
    IDataContext::Destroy(owned);
    IDataContext::Destroy(nullptr);
}

// The context is destroyed in the middle of a call through a bind. The call still has to finish
// and deliver its result.
TEST_F(BindsTest, ASourceMayDestroyItsOwnContext) {
    enum { Read, Write, Call, ReadByExpression };
    for (const int use : {Read, Write, Call, ReadByExpression}) {
        IDataContext* const own = context.CreateChildDataContext(L"Own", nullptr);
        NumberDS* const ownSource = Add(*own);
        ownSource->number = 3;
        const auto number = Bind<int>(*own, use == ReadByExpression
                                                ? L"*XPR(NumberDS.Number)"
                                                : L"*Bind(DataSource=NumberDS;Path=Number;BindType=TwoWay)");
        ASSERT_TRUE(number);
        Listener listener{.act = [&] { IDataContext::Destroy(own); }};
        if (use == Write) ownSource->Register(listener.Get(), L"Number");
        // Set after the bind is created, because creating an XPR bind reads the source once and
        // would use up `onRead`.
        ownSource->onRead = ownSource->onRun = listener.act;
        const Framework::DataSourcePointer pointer(ownSource);
        int value = 0;
        if (use == Write) {
            number->Write(4);
        } else if (use == Call) {
            Framework::WEventBind<void(bool&)> ask;
            ask.Init(L"Own", ownSource, L"Ask", Framework::Immediate);
            ask.Connect();
            bool answer = false;
            IEventBinding(ask).FireAs<void(bool&)>(answer);
            EXPECT_TRUE(answer);
        } else {
            number->Read(value);
            // The 3 was taken before the hook destroyed the context and still has to arrive.
            EXPECT_EQ(value, 3);
        }
        EXPECT_FALSE(pointer) << use;
        EXPECT_FALSE(context.FindChildByName(L"Own"));
    }
}

TEST_F(BindsTest, ABindOutlivesItsSource) {
    auto own = std::make_unique<DataContext>(&context, L"Own", nullptr);
    Add(*own)->number = 3;
    const auto bind = Bind<int>(*own, L"*Bind(DataSource=NumberDS;Path=Number;BindType=TwoWay)");
    Listener listener;
    bind->AddListener(listener.Get());
    own.reset();
    // Keeps its 8, because a read without a source does not change it.
    int value = 8;
    bind->Read(value);
    bind->Write(1);
    bind->RemoveListener(listener.Get());
    EXPECT_EQ(value, 8);
}

TEST(ListItem, AFailedPaintRestoresTheDeviceContext) {
    CDC dc;
    ASSERT_TRUE(dc.CreateCompatibleDC(nullptr));
    dc.SetTextColor(RGB(1, 2, 3));
    WCmnUI_ListItem item;
    // Throws while the item is painted. Paint must not pass this on, since nothing here catches
    // it.
    item.SetPaintItemCallback([](const WCmnUI_ListItem&) { throw 1; });
    for (int i = 0; i < 2; ++i) {
        item.Paint(Framework::DCXCDC(&dc), CRect(0, 0, 10, 10), Glazier::MetricsPrimaryDisplay(), false,
                   false, true, Framework::IImage::Plain);
        EXPECT_EQ(dc.GetTextColor(), RGB(1, 2, 3));
    }
}

TEST(DataSourceProxy, CallsOnlyMembersOfThePublishedType) {
    class TextDS : public DataSource<TextDS> {
    public:
        // Publishes `Number` as a text, while NumberDS publishes an int under the same name.
        void FillDataSourceMap() { RegisterStringProperty<&TextDS::Get>(L"Number"); }
        Str Get() { return L"seven"; }
    };
    const std::unique_ptr<NumberDS> numbers(NumberDS::CreateDataSourceInstance(nullptr));
    const std::unique_ptr<TextDS> texts(TextDS::CreateDataSourceInstance(nullptr));
    numbers->number = 7;
    Framework::DataSourceProxy proxy(L"Proxy");
    proxy.SetDataSource(numbers.get());
    proxy.PostConstruct();
    const TmsUtils::Delegate<int()> getter{proxy.GetDelegateMemento(L"get_Number", TypeOf<int()>())};
    ASSERT_TRUE(getter);
    EXPECT_EQ(getter(), 7);
    proxy.SetDataSource(texts.get());
    // The getter was requested for an int. Calling the text getter through it would be undefined
    // behaviour, so it has to return 0 instead.
    EXPECT_EQ(getter(), 0);
}
