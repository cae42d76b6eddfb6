/*
 * Checks that items of the registered control types stay passive until the user acts. The test
 * first builds one item text per type, binding each attribute whose value type the witness data
 * source offers, then shows the items one after another and expects the shared counter to stay at
 * zero. A button clicked at the end must raise that counter, which proves that the bindings really
 * reach the data source.
 */
#include "binding/ValueTypes.h"
#include "core/ControlTypeRegistrar.h"
#include "items/ControlFactory.h"
#include "platform/kernel/text.h"
#include "tests/support/window.h"

namespace {

// Counts how often items write to this data source or call it.
class WitnessTestDS : public DataSource<WitnessTestDS> {
public:
    void FillDataSourceMap() {
        RegisterMethod<&WitnessTestDS::OnCall>(L"Method");
        RegisterReadWriteProperty<&WitnessTestDS::Get<int>, &WitnessTestDS::Set<int>>(L"Int");
        RegisterReadWriteProperty<&WitnessTestDS::Get<CSize>, &WitnessTestDS::Set<CSize>>(L"Size");
        RegisterReadWriteProperty<&WitnessTestDS::Get<Str>, &WitnessTestDS::Set<Str>>(L"Text");
        RegisterReadWriteProperty<&WitnessTestDS::Get<WXmlNode>, &WitnessTestDS::Set<WXmlNode>>(L"Node");
    }
    // Returns the first member whose type matches, or null if there is none. The caller then
    // leaves that attribute out of the item text.
    static const wchar_t* FindMember(const runtime_type_base& type) {
        const std::pair<const runtime_type_base&, const wchar_t*> members[] = {{TypeOf<void()>(), L"Method"},
                                                                               {TypeOf<int>(), L"Int"},
                                                                               {TypeOf<CSize>(), L"Size"},
                                                                               {TypeOf<Str>(), L"Text"},
                                                                               {TypeOf<WXmlNode>(), L"Node"}};
        for (const auto& [known, name] : members)
            if (type.IsSameType(known)) return name;
        return nullptr;
    }
    // Static, so that the test can read and reset the count without having the data source object
    // that the factory makes.
    static inline int acts = 0;

private:
    using Str = TmsStringT<wchar_t>;

    template <class T>
    T Get() const {
        // Nonzero and nonempty values give an item something to act on. A browser whose refresh
        // property is bound to Int, for example, sees 1 and runs the command, while 0 would end
        // RunCommand at once.
        if constexpr (std::is_same_v<T, int>) return 1;
        if constexpr (std::is_same_v<T, Str>) return L"a";
        return T();
    }
    template <class T>
    void Set(const T&) {
        // The value is ignored, so writing back an unchanged value counts too.
        ++acts;
    }
    void OnCall() { ++acts; }
};
DataSourceFactory<WitnessTestDS> witnessTestFactory(L"frame");

struct ForeignItem : WindowTest {
    explicit ForeignItem(const std::wstring& item)
        : WindowTest(L"",
                     LR"(<commandBarData guid="bar" type="toolbar"><toolbar><item guidRef="x"/></toolbar>
</commandBarData>)",
                     L"top", item.c_str()) {
        Run();
    }
    using WindowTest::Center, WindowTest::Click, WindowTest::manager;
    // GoogleTest needs this override before the fixture can be created as a plain local object.
    void TestBody() override {}
};

}  // namespace

// A workspace may come from an untrusted source.
TEST(ForeignItems, DoNothingBeforeTheUserUsesThem) {
    std::map<std::wstring, std::wstring> items;
    {
        // Shown without an item, this window just lends its manager to the factories. The block
        // closes it before the first real item appears.
        ForeignItem any(L"");
        auto& registrar = WControlTypeRegistrar::GetInstance();
        for (const TmsStringT<wchar_t>& type : registrar.GetElementNames()) {
            if (type.IsEmpty()) continue;
            std::wstring& item = items[type.ToStdString()];
            item = L"<itemData guid='x' type='" + type.ToStdString() + L"'";
            registrar.GetFactory(any.manager, type)
                ->SystemConstBinds()
                .ForEachOwn([&](const auto& attribute, Framework::IBaseBind* bind) {
                    // An attribute may have no bind, hence the null check. An int attribute named
                    // refresh adds
                    // refresh='*Bind(DataSource=WitnessTestDS;Path=Int;BindType=TwoWay;UpdateType=Immediate)'
                    // to the item.
                    if (const wchar_t* const member =
                            bind ? WitnessTestDS::FindMember(bind->GetValueType()) : nullptr)
                        item += L" " + attribute.ToStdString() + L"='*Bind(DataSource=WitnessTestDS;Path=" +
                                member + L";BindType=TwoWay;UpdateType=Immediate)'";
                });
            item += L"/>";
        }
    }
    for (const auto& [type, item] : items) {
        // Reset before the window is built, because its constructor already runs the item.
        WitnessTestDS::acts = 0;
        const ForeignItem shown(item);
        EXPECT_EQ(WitnessTestDS::acts, 0) << TmsKernel::ToUtf8(type);
    }
    ForeignItem button(
        L"<itemData guid='x' type='button' caption='Go' "
        L"onInvoke='*Bind(DataSource=WitnessTestDS;Path=Method)'/>");
    button.Click(ForeignItem::Center(L"x"));
    EXPECT_EQ(WitnessTestDS::acts, 1);
}
