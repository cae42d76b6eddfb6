// Binds between controls and data sources, and what happens when one of them goes.

#include "binding/BindingEngine.h"
#include "binding/CreateBind.h"
#include "binding/DataContext.h"
#include "binding/DataSourceProxy.h"
#include "binding/DynamicDataContextBind.h"
#include "binding/EventBind.h"
#include "binding/EventBinding.h"
#include "binding/ListItem.h"
#include "binding/TamsoBinding.h"
#include "core/AppFramework.h"
#include "platform/display.h"

namespace {

using Str = TmsStringT<wchar_t>;

class NumberDS : public DataSource<NumberDS> {
public:
    int number = 0, reads = 0, other = 0;
    IDataSource* current = nullptr;
    bool announcesFirst = false;
    Str property = L"Number";
    std::function<void()> onRun;

    void FillDataSourceMap() {
        RegisterIntProperty<&NumberDS::Get, &NumberDS::Set>(L"Number");
        RegisterIntProperty<&NumberDS::GetOther>(L"Other");
        RegisterProperty<&NumberDS::GetCurrent>(L"Current");
        RegisterStringProperty<&NumberDS::GetPropertyName>(L"Property");
        RegisterMethod<&NumberDS::Run>(L"Run");
        RegisterMethod<&NumberDS::Ask>(L"Ask");
    }
    int Get() { return ++reads, number; }
    void Set(int value) {
        if (announcesFirst) UpdateListeners(L"Number");
        number = value;
        UpdateListeners(L"Number");
    }
    int GetOther() { return other; }
    IDataSource* GetCurrent() { return current; }
    Str GetPropertyName() { return property; }
    void Run() {
        if (onRun) onRun();
    }
    void Ask(bool& answer) {
        answer = true;
        Run();
    }
};

struct Listener {
    int calls = 0;
    std::function<void()> act;
    void OnChanged() {
        ++calls;
        if (act) act();
    }
    Framework::BindListener Get() { return TmsUtils::MakeDelegate<&Listener::OnChanged>(this); }
};

template <class T>
std::unique_ptr<Framework::IDataBind<T>> Bind(IDataContext& context, const Str& text) {
    return std::unique_ptr<Framework::IDataBind<T>>(Framework::CreateDataBind<T>(&context, text.c_str()));
}

class BindsTest : public testing::Test {
protected:
    static NumberDS* Add(IDataContext& context) {
        auto* const source = NumberDS::CreateDataSourceInstance(context.GetDataSourceProvider());
        context.AddDataSource(source);
        return source;
    }

    DataContext context{static_cast<ICmnUI_FrameWrkMgr*>(nullptr), L"Test", L"bindsTest", nullptr};
    NumberDS& source = *Add(context);
};

}  // namespace

TEST_F(BindsTest, ReadAndWriteWhatTheirTextSays) {
    const Str number = L"*Bind(DataSource=NumberDS;Path=Number;BindType=TwoWay)";
    const struct {
        Str text;
        int read, written, stored;  // with 6 in the source
    } cases[] = {{number, 6, 4, 4},
                 {L"*Mult(" + number + L",2)", 12, 8, 4},
                 {L"*Mult(" + number + L",-1)", -6, INT_MIN, INT_MIN},  // there is no such positive number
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

TEST_F(BindsTest, TextsNestDeeplyButNotWithoutEnd) {
    const auto nested = [](size_t depth) {
        std::wstring text;
        for (size_t i = 0; i < depth; ++i) text += L"*Not(";
        return Str(text + L"0" + std::wstring(depth, L')'));
    };
    const auto deep = Bind<int>(context, nested(999));
    ASSERT_TRUE(deep);
    int value = 0;
    deep->Read(value);
    EXPECT_EQ(value, 1);
    EXPECT_FALSE(Bind<int>(context, nested(100000)));
}

TEST_F(BindsTest, AWriteReachesASourceThatAnnouncesFirst) {
    const auto bind = Bind<int>(context, L"*Bind(DataSource=NumberDS;Path=Number;BindType=TwoWay;UpdateType=SuperImmediate)");
    ITamsoBinding<int> member;
    member.EstablishBind(*bind);
    member.InitValue();
    source.announcesFirst = true;
    member = 5;
    EXPECT_EQ(source.number, 5);
    EXPECT_EQ(member, 5);
}

TEST_F(BindsTest, CancelReadsOnceAndItsCallbackMayCloseTheControl) {
    const auto bind = Bind<int>(context, L"*Bind(DataSource=NumberDS;Path=Number;BindType=TwoWay;UpdateType=SuperImmediate)");
    std::unique_ptr<ITamsoBinding<int>> member;
    Listener control{.act = [&] { member.reset(); }};
    member = std::make_unique<ITamsoBinding<int>>(control.Get());
    member->EstablishBind(*bind);
    member->InitValue();
    source.number = 9;
    source.reads = 0;
    member->Cancel();
    EXPECT_FALSE(member);
    EXPECT_EQ(control.calls, 1);
    EXPECT_EQ(source.reads, 1);
    source.Set(10);  // nobody is left to hear it
    EXPECT_EQ(control.calls, 1);
}

TEST_F(BindsTest, APostedCallNeedsItsObjectsAndOwnsItsArguments) {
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
        bool gone = false;
        IEventBinding(*later).FireAs<void(bool&)>(gone);
        HeadlessDisplay::Get().Run(10);
        EXPECT_FALSE(gone);
    }
    EXPECT_EQ(runs, 2);
    IEventBinding(*later).FireAs<void(bool&)>(answer);
    later.reset();  // the control was closed
    HeadlessDisplay::Get().Run(10);
    EXPECT_EQ(runs, 2);

    // The method may close the control that fired.
    auto member = std::make_unique<IEventBinding>(*now);
    source.onRun = [&] { member.reset(), now.reset(); };
    member->FireAs<void(bool&)>(answer);
    EXPECT_FALSE(now);
}

TEST_F(BindsTest, AListenerMayCloseTheNextOneWhenTheContextChanges) {
    DataContext second(&context, L"Second", nullptr);
    Add(second)->number = 7;
    // Yields the context that is set.
    class ContextBind : public Framework::IDataBind<IDataContext*> {
    public:
        explicit ContextBind(IDataContext*& current, Framework::BindListener& listener) : current(current), listener(listener) {}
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
    IDataContext* current = &context;
    Framework::BindListener changed;
    Framework::DynamicDataContextBind<int> bind(std::make_unique<ContextBind>(current, changed), L"Test", &source, L"Number",
                                                Framework::OneWay, Framework::Immediate);
    bind.Connect(nullptr);
    Listener closed, first{.act = [&] { bind.RemoveListener(closed.Get()); }};
    bind.AddListener(first.Get());
    bind.AddListener(closed.Get());
    current = &second;
    changed();
    EXPECT_EQ(first.calls, 1);
    EXPECT_EQ(closed.calls, 0);
    int value = 0;
    bind.Read(value);
    EXPECT_EQ(value, 7);
    bind.RemoveListener(first.Get());
}

TEST_F(BindsTest, AListenerIsTakenOffTheNameThatItHas) {
    DataContext other(&context, L"Other", nullptr);
    NumberDS& target = *Add(other);
    source.current = &target;
    const auto bind = Bind<int>(context, L"*DynamicBind(*Bind(DataSource=NumberDS;Path=Current),"
                                         L"*Bind(DataSource=NumberDS;Path=Property),OneWay)");
    ASSERT_TRUE(bind);
    Listener listener;
    bind->AddListener(listener.Get());
    target.UpdateListeners(L"Number");
    EXPECT_EQ(listener.calls, 1);
    source.property = L"Other";
    bind->RemoveListener(listener.Get());
    target.UpdateListeners(L"Number,Other");
    EXPECT_EQ(listener.calls, 1);
}

TEST_F(BindsTest, ContextsOutliveTheirParents) {
    auto parent = std::make_unique<DataContext>(&context, L"Parent", nullptr);
    Add(*parent)->number = 1;
    EXPECT_EQ(parent->AddDataSource(parent->HasDataSource(L"NumberDS")), parent->HasDataSource(L"NumberDS"));
    DataContext child(parent.get(), L"Child", nullptr);
    EXPECT_EQ(child.GetDataSource(L"NumberDS"), parent->HasDataSource(L"NumberDS"));
    parent.reset();
    EXPECT_FALSE(child.GetDataSource(L"NumberDS"));
    EXPECT_FALSE(child.GetUIMgr());
    NumberDS* const own = Add(child);
    EXPECT_EQ(child.GetDataSource(L"NumberDS"), own);
}

TEST_F(BindsTest, ABindOutlivesItsSource) {
    auto own = std::make_unique<DataContext>(&context, L"Own", nullptr);
    Add(*own)->number = 3;
    const auto bind = Bind<int>(*own, L"*Bind(DataSource=NumberDS;Path=Number;BindType=TwoWay)");
    Listener listener;
    bind->AddListener(listener.Get());
    own.reset();
    int value = 8;
    bind->Read(value);
    bind->Write(1);
    bind->RemoveListener(listener.Get());
    EXPECT_EQ(value, 8);
}

TEST(ListItem, AnEntryThatFailsToPaintLeavesTheContextAsItWas) {
    CDC dc;
    ASSERT_TRUE(dc.CreateCompatibleDC(nullptr));
    dc.SetTextColor(RGB(1, 2, 3));
    WCmnUI_ListItem item;
    item.SetPaintItemCallback([](const WCmnUI_ListItem&) { throw 1; });
    for (int i = 0; i < 2; ++i) {
        item.Paint(Framework::DCXCDC(&dc), CRect(0, 0, 10, 10), Glazier::MetricsPrimaryDisplay(), false, false, true,
                   Framework::IImage::Plain);
        EXPECT_EQ(dc.GetTextColor(), RGB(1, 2, 3));
    }
}

TEST(DataSourceProxy, CallsOnlyWhatHasThePublishedType) {
    class TextDS : public DataSource<TextDS> {
    public:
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
    EXPECT_EQ(getter(), 0);
}
