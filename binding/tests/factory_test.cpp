// How the attributes of an item become binds, and which defaults replace those that cannot be parsed.

#include "binding/ActiveViewDataContextDS.h"
#include "binding/DataContext.h"
#include "binding/OneTimeConstantBind.h"
#include "binding/ValueTypes.h"
#include "items/ControlFactory.h"
#include "items/Exception.h"
#include "platform/kernel/text.h"
#include "tests/support/framework-manager.h"

namespace {

using Str = TmsStringT<wchar_t>;

// The test needs only the inherited `CreateDataBind` and the two tables of fallback binds, so the
// overrides do no work: one throws, and two are empty.
class Factory : public IControlFactory {
public:
    using IControlFactory::IControlFactory;
    _ICmnUI_UIItem& CreateControl(WCmnUI_GlobalItemProperties&, bool) override { throw Str(L"no control"); }
    void CreateBinds(WXmlNode, IDataContext*, WBindCollection&) override {}
    void IterateBindings(WCmnUI_Control&, WBindCollection&) override {}
};

}  // namespace

TEST(ControlFactory, FallsBackToTheDefaultThenToTheConstant) {
    FakeFrameworkManager manager;
    DataContext context(&manager, L"Test", L"factoryTest", nullptr);
    Factory factory(L"button", manager);
    // The table of defaults gets the address of this local object, which is destroyed before the
    // factory. The factory must therefore neither delete nor read the entry in its destructor.
    Framework::WOneTimeConstantBind<int> typeDefault(7);
    factory.DefaultBinds().SetAt(L"byType", &typeDefault);
    factory.DefaultBinds().SetAt(L"misspelt", &typeDefault);
    factory.SystemConstBinds().SetAt(L"constant", new Framework::WOneTimeConstantBind<int>(8));

    WXmlDoc doc;
    ASSERT_TRUE(doc.LoadFromString(
        L"<itemData byType='*Not(1' constant='*Foo(1)' own='*Not(0)' broken='*Xpr(None.x)' "
        L"misspelt='*Not(*Bind(DataSource=ActiveViewDataContextDS;Path=None))'/>"));
    // Lets the source named in `misspelt` be found, so that only its path, `None`, is wrong.
    context.AddDataSource(ActiveViewDataContextDS::CreateDataSourceInstance(context.GetDataSourceProvider()));
    const WXmlNode item = doc.GetRootNode();
    WBindCollection binds(false);
    // The return type is explicit because a deduced one would drop the reference, and the address
    // comparison below needs the same object.
    const auto bind = [&](const wchar_t* name) -> Framework::IDataBind<int>& {
        return factory.CreateDataBind<int>(item, &context, name, binds);
    };
    // `*Not(1` has no closing parenthesis and must count as unparsed here: if it were accepted,
    // `byType` would give 0 instead of 7.
    const struct {
        const wchar_t* name;
        int value;
    } cases[] = {{L"own", 1}, {L"byType", 7}, {L"misspelt", 7}, {L"constant", 8}};
    for (const auto& [name, expected] : cases) {
        int value = 0;
        bind(name).Read(value);
        EXPECT_EQ(value, expected) << TmsPlatform::ToUtf8(name);
    }
    EXPECT_EQ(&bind(L"byType"), &typeDefault);  // shared by all controls of the type

    factory.DefaultBinds().SetAt(L"broken", &typeDefault);  // unused, because the expression throws
    for (const wchar_t* name : {L"none", L"broken"}) {
        try {
            bind(name);
            ADD_FAILURE() << TmsPlatform::ToUtf8(name);
        } catch (const WCmnUI_ExceptionItemPostConstruct& thrown) {
            // The whole message is compared, so it names just the property, even for `broken`,
            // where the expression has thrown its own text.
            EXPECT_EQ(thrown.GetMessage(), Str::Format(L"Binding bad for %s property.", name));
            EXPECT_EQ(thrown.GetLocation(), L"WBindFactory::CreateBind()");
        }
    }
}
