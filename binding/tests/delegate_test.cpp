#include <gtest/gtest.h>

#include "binding/DynamicProperty.h"
#include "binding/XmlNodeDataSource.h"

namespace {

// Listeners are removed by comparing delegates. With some link options, the program and the library make
// different delegates for the same function, and the program could not remove its listeners.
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
