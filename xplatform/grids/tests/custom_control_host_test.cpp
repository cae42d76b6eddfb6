#include "core/AppEventBroadcaster.h"
#include "platform/glazier.h"
#include "tests/support/window.h"

namespace {

class CustomControlHostTest : public WindowTest {
protected:
    CustomControlHostTest()
        : WindowTest(
              LR"(<itemData guid="host" type="customControlHost" minWidth="60" minHeight="40"/>)",
              LR"(<commandBarData guid="bar" type="toolbar"><toolbar><item guidRef="host"/></toolbar></commandBarData>)") {
    }
    ~CustomControlHostTest() override { Glazier::Schemes().Select(false); }
};

}  // namespace

TEST_F(CustomControlHostTest, ItsGroundFollowsTheScheme) {
    const CPoint middle = Center(L"host");
    const SkColor light = display.GetPixel(middle);
    EXPECT_EQ(light, Glazier::SchemeColorAt(Glazier::Color_Base).ToSkColor());
    Glazier::Schemes().Select(true);
    IAppEventBroadcaster::GetInstance().NotifyListeners(L"OnColorSchemeChanged");
    Run();
    EXPECT_EQ(display.GetPixel(middle), Glazier::SchemeColorAt(Glazier::Color_Base).ToSkColor());
}
