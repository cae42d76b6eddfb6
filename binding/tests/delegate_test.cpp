#include <gtest/gtest.h>

#include "binding/DynamicProperty.h"
#include "binding/XmlNodeDataSource.h"

namespace {

// The program and the library must make equal delegates for the same function, but some link options prevent
// this. The program could then not remove its listeners, because listeners are found by comparing delegates.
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
