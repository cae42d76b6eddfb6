/*
 * Tests the element that hosts a program's own window. The host without a delegate serves to check
 * the background color under both schemes. The other one gets its control from `ArrowsTestDS`
 * through the bound delegate, and the test then checks that this control fills its element and
 * receives the keys that it claims in its answer to `WM_GETDLGCODE`.
 */
#include "binding/ActiveViewDataContextDS.h"
#include "core/AppEventBroadcaster.h"
#include "platform/bindery/provider.h"
#include "platform/glazier/theme.h"
#include "platform/mfc/window.h"
#include "platform/utils/any.h"
#include "tests/support/window.h"

namespace {

// Creates the program's own control, which at first uses only the arrow keys.
class ArrowsTestDS : public DataSource<ArrowsTestDS> {
public:
    void FillDataSourceMap() { RegisterProperty<&ArrowsTestDS::GetCreate>(L"Create"); }
    TmsUtils::Any GetCreate() { return TmsUtils::MakeDelegate<&ArrowsTestDS::Create>(this); }
    Framework::PEHandle Create(Framework::PEHandle& parent) {
        // The size is only a start: the test expects the host to stretch the control to its
        // element.
        control.Create(nullptr, L"", WS_CHILD | WS_VISIBLE, CRect(0, 0, 10, 10),
                       CWnd::FromHandle(parent.GetWindow()), 0);
        return Framework::PEHandle(control.m_hWnd);
    }
    struct Control : CWnd {
        LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override {
            // The answer claims keys for the control. Keys that it does not claim are left to the
            // dialog navigation.
            if (message == WM_GETDLGCODE) return usedKeys;
            if (message == WM_KEYDOWN) keys.push_back(wParam);
            return CWnd::WindowProc(message, wParam, lParam);
        }
        LRESULT usedKeys = DLGC_WANTARROWS;
        std::vector<WPARAM> keys;
    } control;
};
DataSourceFactory<ArrowsTestDS> arrowsTestFactory(L"frame");

class CustomControlHostTest : public WindowTest {
protected:
    CustomControlHostTest()
        : WindowTest(
              LR"xml(<itemData guid="host" type="customControlHost" minWidth="60" minHeight="40"/>
<itemData guid="arrows" type="customControlHost" createDelegate="*Bind(DataSource=ArrowsTestDS;Path=Create)"/>)xml",
              LR"(<commandBarData guid="bar" type="toolbar"><toolbar><item guidRef="host"/><item guidRef="arrows"/></toolbar></commandBarData>)") {
    }
    // The scheme is shared by the whole program, so a test that has selected the dark one must not
    // leave it to the next.
    ~CustomControlHostTest() override { Glazier::Schemes().Select(false); }
};

}  // namespace

TEST_F(CustomControlHostTest, ItsBackgroundFollowsTheScheme) {
    const CPoint middle = Center(L"host");
    const SkColor light = display.GetPixel(middle);
    EXPECT_EQ(light, Glazier::SchemeColorAt(Glazier::Color_Base).ToSkColor());
    Glazier::Schemes().Select(true);
    // Announces the new scheme. `Run` then lets the repainting happen before the pixel is read.
    IAppEventBroadcaster::GetInstance().NotifyListeners(L"OnColorSchemeChanged");
    Run();
    EXPECT_EQ(display.GetPixel(middle), Glazier::SchemeColorAt(Glazier::Color_Base).ToSkColor());
}

TEST_F(CustomControlHostTest, ItsControlGetsTheKeysThatItWants) {
    auto& control = Framework::FindDataSource<ArrowsTestDS>(manager.GetDataContext())->control;
    ASSERT_TRUE(control.m_hWnd);
    CRect place, element;
    control.GetWindowRect(&place);
    control.GetParent()->GetWindowRect(&element);
    EXPECT_EQ(place, element) << "the control fills its element";
    control.SetFocus();
    Run();
    for (const int key : {VK_RIGHT, VK_UP, VK_TAB}) Key(key);
    Run();
    // Tab is missing because `DLGC_WANTARROWS` claims only the arrow keys.
    EXPECT_EQ(control.keys, (std::vector<WPARAM>{VK_RIGHT, VK_UP}));

    control.keys.clear();
    control.usedKeys = DLGC_WANTALLKEYS;  // all keys, also Return and Tab
    // The Tab above may have moved the focus away.
    control.SetFocus();
    Run();
    for (const int key : {VK_RETURN, VK_TAB}) Key(key);
    EXPECT_EQ(control.keys, (std::vector<WPARAM>{VK_RETURN, VK_TAB}));
}
