// A window that takes the size of its content.

#include "frames/SizingMixin.h"
#include "frames/tests/framework.h"
#include "items/LayoutItem.h"
#include "tests/support/visual.h"

namespace {

// Each layout makes it want another.
class RestlessContent : public Framework::WLayoutItem, public FakeVisual<> {
public:
    int layouts = 0;

    std::vector<ILayoutItem*> GetChildrenLayoutItems() override { return {}; }
    ILayoutItem* GetLayoutItem() override { return this; }

protected:
    Framework::LayoutProperties CalculateLayoutProperties(CMNUI_DOCK_POSITION) override {
        Framework::LayoutProperties properties;
        properties.preferred = properties.minimum = properties.maximum = CSize(100 + layouts % 2, 50);
        return properties;
    }
    void PerformLayoutInRect(CRect, Framework::IWindowMover&) override { ++layouts; }
    bool IsLayoutCacheValid() const override { return false; }
    const Glazier::IMetrics& GetLayoutMetrics() const override { return Glazier::MetricsOneToOne(); }
};

}  // namespace

TEST(SizingTest, ContentThatNeverSettlesIsLeftAsItIs) {
    CWnd window;
    window.CreateEx(0, AfxRegisterWndClass(0), nullptr, WS_POPUP | WS_VISIBLE, CRect(10, 10, 60, 60), nullptr,
                    0);
    RestlessContent content;
    WSizingMixin sizing(window, content, nullptr);
    sizing.MarkSizingInitialized();
    sizing.SizeToContent();
    EXPECT_GT(content.layouts, 0);
    window.DestroyWindow();
}
