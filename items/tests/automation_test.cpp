// The user interface as automation reaches it, over the documents of a whole framework manager.

#include <gtest/gtest.h>

#include "binding/IDataContext.h"
#include "core/FrameWorkMgrPriv.h"
#include "core/AppFrameWrkMgr.h"
#include "items/ControlFactory.h"
#include "items/ObjectModel.h"
#include "items/UIDriver.h"
#include "uiconfig/AppUIConfig.h"
#include "uiconfig/GlobalItemProperties.h"
#include "uiconfig/IGlobalItemPropMgr.h"
#include "uiconfig/UserUIConfig.h"

using Str = TmsStringT<wchar_t>;

class AutomationTest : public testing::Test {
protected:
    AutomationTest() {
        manager.GetFrameWorkMgrPriv()->GetAppUIConfig().GetDoc().LoadFromString(
            L"<uiConfig><items><controlResources><separator visible='0'/></controlResources>"
            L"<itemData guid='save' type='spacer' userCaption='Save'/>"
            L"<itemData guid='off' type='spacer' enable='0' flyoutBarRef='more'/>"
            L"<itemData guid='line' type='separator'/><itemData guid='shown' type='separator' visible='1'/>"
            L"</items><commandBars><commandBarData guid='bar' type='toolbar'><toolbar>"
            L"<item guidRef='save'/><item guidRef='off'/></toolbar></commandBarData></commandBars></uiConfig>");
        manager.GetFrameWorkMgrPriv()->GetUserUIConfig().GetDoc().LoadFromString(L"<uiConfig/>");
    }

    WAppFrameWrkMgr manager{nullptr};
};

TEST_F(AutomationTest, FindsBarsAndItemsByIdentity) {
    Framework::Internal::WUIDriver driver;
    EXPECT_EQ(driver.GetNumItemsOnBar(L"bar"), 2);
    EXPECT_EQ(driver.GetNumItemsOnBar(L"none"), 0);

    Str text;
    bool hasFlyout = false;
    ASSERT_TRUE(driver.GetItem(L"bar", 1, text, hasFlyout));
    EXPECT_EQ(text, L"off");
    EXPECT_TRUE(hasFlyout);
    EXPECT_FALSE(driver.GetItem(L"bar", 2, text, hasFlyout));
    EXPECT_TRUE(text.IsEmpty() && !hasFlyout);
    EXPECT_TRUE(driver.GetSubBar(L"off", text));
    EXPECT_EQ(text, L"more");

    driver.GetCaptionText(L"save", text);
    EXPECT_EQ(text, L"Save");
    driver.GetCaptionText(L"none", text);
    EXPECT_EQ(text, L"Save");
    EXPECT_TRUE(driver.IsEnabled(L"save"));
    EXPECT_FALSE(driver.IsEnabled(L"off") || driver.Invoke(L"off") || driver.IsEnabled(L"none"));
    EXPECT_EQ(driver.GetItemInstance(L"bar", L"save"), nullptr) << "nothing is shown";
}

TEST_F(AutomationTest, HostedControlsHaveOneItemEach) {
    auto& model = Framework::Internal::ObjectModel();
    const Str item = model.HostedItemGuid(L"Palette", L"Host");
    ASSERT_FALSE(item.IsEmpty());
    EXPECT_EQ(model.HostedItemGuid(L"Palette", L"Host"), item);
    ASSERT_TRUE(model.ItemProperties(item, nullptr));
    EXPECT_TRUE(model.DeleteItemDefinition(item));
    EXPECT_NE(model.HostedItemGuid(L"Palette", L"Host"), item);
    EXPECT_EQ(model.ItemProperties(L"none", nullptr), nullptr);
}

TEST_F(AutomationTest, KindsOfControlsHaveDefaultsOfTheProduct) {
    const auto isVisible = [&](const wchar_t* guid) {
        WCmnUI_GlobalItemProperties& item = manager.GetDataContext()->GetGIPMgr()->GetItemProperties(guid);
        int visible = -1;
        static_cast<Framework::IDataBind<int>*>(item._Binds().GetBind(L"visible"))->Read(visible);
        return visible;
    };
    EXPECT_EQ(isVisible(L"line"), 0);
    EXPECT_EQ(isVisible(L"shown"), 1);
    EXPECT_EQ(isVisible(L"save"), 1);
}
