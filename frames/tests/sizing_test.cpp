// A window that takes the size of its content.

#include "frames/SizingMixin.h"
#include "frames/Visual.h"
#include "frames/tests/framework.h"
#include "items/LayoutItem.h"

namespace {

// Each layout makes it want another.
class RestlessContent : public Framework::WLayoutItem, public IVisual {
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

    bool Create() override { return true; }
    void Destroy() override {}
    void Update() override {}
    void Focus() override {}
    TmsStringT<wchar_t> GetFocusId() override { return {}; }
    void SetWindowCaption(const TmsStringT<wchar_t>&) override {}
    bool AreMnemonicsShown() override { return false; }
    void FocusItem(IElement*) override {}
    void OnElementFocused(IElement*) override {}
    bool ReturnKeyThrowsFocus() override { return false; }
    bool FireDefaultButton() override { return false; }
    IElement* GetElement() override { return nullptr; }
    Framework::PEHandle GetNativeHandle() override { return {}; }
    CWnd* GetWindow() override { return nullptr; }
};

}  // namespace

TEST(SizingTest, ContentThatNeverSettlesIsLeftAsItIs) {
    CWnd window;
    window.CreateEx(0, AfxRegisterWndClass(0), nullptr, WS_POPUP | WS_VISIBLE, CRect(10, 10, 60, 60), nullptr, 0);
    RestlessContent content;
    WSizingMixin sizing(window, content, nullptr);
    sizing.MarkSizingInitialized();
    sizing.SizeToContent();
    EXPECT_GT(content.layouts, 0);
    window.DestroyWindow();
}
