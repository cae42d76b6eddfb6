// A data source that changes an item, or recreates the items of its bar, while the item reads a property.

#include "binding/IDataContext.h"
#include "items/UIItemContainerWnd.h"
#include "tests/support/window.h"
#include "uiconfig/GlobalItemProperties.h"
#include "uiconfig/IGlobalItemPropMgr.h"

namespace {

using Str = TmsStringT<wchar_t>;

// Reading the name is what causes the trouble: the getter changes the very item that is asking, or
// runs a callback. `Shown` is the plain value that clicks on the item write.
class PictureDS : public DataSource<PictureDS> {
public:
    void FillDataSourceMap() {
        RegisterIntProperty<&PictureDS::Get, &PictureDS::Set>(L"Shown");
        RegisterStringProperty<&PictureDS::GetName>(L"Name");
    }
    int Get() { return shown; }
    void Set(int newShown) { shown = newShown; }
    Str GetName() {
        // The flag is cleared before the item is changed. If the change makes the item read the
        // name again, the nested call goes past this block instead of repeating it without end.
        if (std::exchange(isNew, false)) {
            auto& item = GetDataContext()->GetGIPMgr()->GetItemProperties(L"item");
            item.SetIcon(L"guid://other");
            item.GetBind(L"check");
        }
        // The callback is taken out of the member before it runs, so it runs once even if
        // recreated items read the name again, and it stays alive until it returns.
        if (onRead) std::exchange(onRead, nullptr)();
        return L"Picture";
    }

    int shown = 0;
    bool isNew = true;
    std::function<void()> onRead;
};
const DataSourceFactory<PictureDS> factory(L"frame");

class ChangedWhileReadTest : public WindowTest {
protected:
    ChangedWhileReadTest()
        : WindowTest(
              L"<itemData guid='item' type='checkButton' caption='*Xpr(PictureDS.Name)' "
              L"check='*Bind(DataSource=PictureDS;Path=Shown;BindType=TwoWay)'/>",
              L"<commandBarData guid='bar' type='toolbar'><toolbar><item guidRef='item'/></toolbar>"
              L"</commandBarData>") {}
};

}  // namespace

TEST_F(ChangedWhileReadTest, ItemStaysBound) {
    auto* const source =
        dynamic_cast<PictureDS*>(&manager.GetDataContext()->GetDataSourceReference(L"PictureDS"));
    ASSERT_TRUE(source);
    // Starting from 0, the clicks must write 1, 0 and 1. A binding lost during the first read
    // would leave the value at 0.
    for (const int shown : {1, 0, 1}) {
        Click(Center(L"item"));
        Run(1000);
        EXPECT_EQ(source->shown, shown);
    }
}

TEST_F(ChangedWhileReadTest, BarMayRecreateItsItems) {
    auto* const source =
        dynamic_cast<PictureDS*>(&manager.GetDataContext()->GetDataSourceReference(L"PictureDS"));
    ASSERT_TRUE(source);
    source->onRead = [&] {
        _ICmnUI_UIItemContainer* const bar = Get(L"item")->GetItemContainer();
        dynamic_cast<WCmnUI_UIItemContainerWnd&>(*bar).RecreateItems();
    };
    // Makes the item read its name again, which runs the callback in the middle of that read.
    source->UpdateListeners(L"Name");
    Run(1000);
    // Proves that the name was really read; otherwise the click below would test nothing.
    EXPECT_FALSE(source->onRead);
    Click(Center(L"item"));
    Run(1000);
    EXPECT_EQ(source->shown, 1);
}
