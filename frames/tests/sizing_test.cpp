// A window that takes the size of its content.

#include "frames/SizingMixin.h"
#include "frames/tests/framework.h"
#include "items/LayoutItem.h"
#include "platform/windows/display-link.h"
#include "tests/support/visual.h"

namespace {

// Stands in for a window's content: it reports one size as preferred, minimum and maximum, and
// counts its layouts.
class Content : public Framework::WLayoutItem, public FakeVisual<> {
public:
    bool isUnstable = false;  // wants another size after each layout
    int layouts = 0;

    std::vector<ILayoutItem*> GetChildrenLayoutItems() override { return {}; }
    ILayoutItem* GetLayoutItem() override { return this; }

protected:
    Framework::LayoutProperties CalculateLayoutProperties(CMNUI_DOCK_POSITION) override {
        Framework::LayoutProperties properties;
        // While unstable, the width follows the parity of the count: 100 after no layout, 101
        // after one, 100 again after two.
        properties.preferred = properties.minimum = properties.maximum =
            CSize(100 + (isUnstable ? layouts % 2 : 0), 50);
        return properties;
    }
    void PerformLayoutInRect(CRect, Framework::IWindowMover&) override { ++layouts; }
    bool IsLayoutCacheValid() const override { return !isUnstable; }
    const Glazier::IMetrics& GetLayoutMetrics() const override { return Glazier::MetricsOneToOne(); }
};

struct SizingTest : testing::Test {
    SizingTest() {
        // Starts at 50 by 50, which is not the content's size, so a test sees whether the window
        // was resized.
        window.CreateEx(0, AfxRegisterWndClass(0), nullptr, WS_POPUP | WS_VISIBLE, CRect(10, 10, 60, 60),
                        nullptr, 0);
        sizing.MarkSizingInitialized();
    }
    // Runs before the members are destroyed, so the window goes while the content and the mixin
    // still exist.
    ~SizingTest() override { window.DestroyWindow(); }

    CWnd window;
    Content content;
    WSizingMixin sizing{window, content, nullptr};
};

TEST_F(SizingTest, ContentThatChangesItsSizeWithEachLayoutDoesNotLoop) {
    content.isUnstable = true;
    // Repeating until the size settles would never return here. The count shows that a layout did
    // take place.
    sizing.SizeToContent();
    EXPECT_GT(content.layouts, 0);
}

TEST_F(SizingTest, AWindowKeepsTheSizeThatTheDesktopSets) {
    const CSize own(100, 50), tile(300, 400);
    // Both rounds use the same window and event. Only the forced size of the second round survives
    // SizeToContent.
    for (const bool isGiven : {false, true}) {
        HeadlessDisplay::Get().PutEvent({.type = DisplayEvent::Moved,
                                         .surface = TmsWindows::SurfaceId(*TmsWindows::Find(window)),
                                         .rect = {{10, 10}, tile},
                                         .isSizeForced = isGiven});
        HeadlessDisplay::Get().Run();
        sizing.SizeToContent();
        CRect rect;
        window.GetWindowRect(&rect);
        EXPECT_EQ(rect.Size(), isGiven ? tile : own);
    }
}

}  // namespace
