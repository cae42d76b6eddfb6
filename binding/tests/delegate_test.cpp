#include <gtest/gtest.h>

#include "binding/DynamicProperty.h"
#include "binding/XmlNodeDataSource.h"

namespace {

// Listeners are taken off by value. If a delegate made here differed from one made in the library, as some
// link options have it, a host could never take its listeners off again.
TEST(Delegate, IsTheSameOnBothSidesOfTheLibrary) {
    WXmlDoc doc;
    ASSERT_TRUE(doc.LoadFromString(L"<data><count>3</count></data>"));
    WXmlNodeDataSource source(doc.GetRootNode(), L"Data");
    source.AddDynamicProperty<int>(L"count");
    const auto getter = source.GetDelegateMemento(L"get_count", TypeOf<int()>());
    ASSERT_TRUE(getter);
    auto* const property = static_cast<WDynamicProperty<int>*>(getter.object);
    EXPECT_EQ(getter,
              TmsUtils::DelegateMemento(TmsUtils::MakeDelegate<&WDynamicProperty<int>::Get>(property)));
}

}  // namespace
