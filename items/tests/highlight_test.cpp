// Tests the tint behind new items. An item is new if it was added to the program after the version that
// WWhatsNewDataSource names.

#include <gtest/gtest.h>

#include "binding/DataContext.h"
#include "items/ItemHighlight.h"
#include "items/UIItem_Wnd.h"
#include "items/WindowMover.h"
#include "items/tests/fakes.h"
#include "platform/display.h"
#include "platform/glazier/painter.h"

namespace {

// Pixels are compared with these two colours by exact value. A tint therefore counts as seen when
// the pixel is anything but the ground.
constexpr COLORREF ground = RGB(255, 255, 255), face = RGB(200, 0, 0);

class WhatsNewDS : public DataSource<WhatsNewDS> {
public:
    TmsStringT<wchar_t> GetDataSourceName() override { return L"WWhatsNewDataSource"; }
    // The version is stored before the listeners are told, so a listener that reads the property
    // in response gets the new value.
    void Show(const wchar_t* newSince) {
        since = newSince;
        UpdateListeners(L"SpecialHighlight");
    }
    TmsStringT<wchar_t> GetSince() const { return since; }
    // The event has to carry the same name as in Show, or the update there would reach no one who
    // listens for it.
    void FillDataSourceMap() {
        RegisterStringProperty<&WhatsNewDS::GetSince>(L"ShowNewSinceVersion");
        MakeEventSource(L"SpecialHighlight");
    }

private:
    // The first check below expects no tint for this value, although 24.5 is greater than 0.
    TmsStringT<wchar_t> since = L"0";
};

// An item that paints everything but a margin of 10 pixels, where the tint behind it stays visible.
class Face : public PlainItem {
protected:
    void DrawUIItem(const Framework::DCXCDC& dc) override {
        CRect rect = GetLayoutRect();
        // A layout rectangle of (20, 20, 80, 60) leaves a face of (30, 30, 70, 50). The point (25,
        // 25) is then in the margin and (50, 40) on the face.
        rect.DeflateRect(10, 10);
        Glazier::WGlazier::GetInstance().FillSolidRect(dc, rect, Framework::Theme::ARGB::FromColorRef(face));
    }
};

class PaintedField : public CWnd, public WCmnUI_UIItem_Wnd {
public:
    bool Make(CWnd* parent) {
        // The item part learns of its window before CreateEx, which already sends messages to it.
        window = this;
        return CreateEx(0, AfxRegisterWndClass(0), nullptr, WS_CHILD | WS_VISIBLE, CRect(), parent, 1);
    }
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override {
        if (message != WM_PAINT) return CWnd::WindowProc(message, wParam, lParam);
        CPaintDC dc(this);
        CRect client;
        GetClientRect(&client);
        // The field fills its whole client area, so another colour within the item must come from
        // outside this window.
        dc.FillSolidRect(&client, face);
        return 0;
    }
};

class PaintedBar : public CWnd {
public:
    // The bar doesn't own these items. They have to be taken out before they are destroyed,
    // because the next paint would still call them.
    std::vector<_ICmnUI_UIItem*> items;
    int clicks = 0;

protected:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override {
        // The click is counted and then still goes to the default handling.
        if (message == WM_LBUTTONDOWN) ++clicks;
        if (message != WM_PAINT) return CWnd::WindowProc(message, wParam, lParam);
        CPaintDC dc(this);
        CRect client;
        GetClientRect(&client);
        // The ground is painted first, so that nothing of an earlier position of an item stays
        // visible.
        dc.FillSolidRect(&client, ground);
        for (_ICmnUI_UIItem* item : items) item->DrawEx(Framework::DCXCDC(&dc));
        return 0;
    }
};

}  // namespace

TEST(HighlightTest, NewItemsAreTintedAndStillClickable) {
    HeadlessDisplay& display = HeadlessDisplay::Get();
    DataContext context(nullptr, L"Test", L"", nullptr);
    auto* whatsNew = WhatsNewDS::CreateDataSourceInstance(context.GetDataSourceProvider());
    context.AddDataSource(whatsNew);

    PaintedBar bar;
    // The bar's corner is at (100, 100) on the screen. The pixel and click positions below are bar
    // positions plus 100.
    ASSERT_TRUE(bar.CreateEx(0, AfxRegisterWndClass(0), L"", WS_POPUP | WS_VISIBLE, CRect(100, 100, 300, 200),
                             nullptr, 0));
    FakeContainer container;
    container.window = &bar;
    Framework::WWindowMover mover;
    {
        Placed<Face> item(&container, L"<itemData newForVersion='24.5'/>", &context);
        bar.items.push_back(&*item);
        item->LayoutInRect({20, 20, 80, 60}, mover);

        // Takes a position in the bar. The item is updated first and the display then handles what
        // is pending, so the colour that is read reflects the latest change.
        const auto pixel = [&](int x, int y) {
            item->UpdateItemRepresentation();
            display.Run();
            const SkColor color = display.GetPixel({100 + x, 100 + y});
            return RGB(SkColorGetR(color), SkColorGetG(color), SkColorGetB(color));
        };
        EXPECT_EQ(pixel(25, 25), ground);
        EXPECT_EQ(pixel(50, 40), face);
        whatsNew->Show(L"25");
        EXPECT_EQ(pixel(25, 25), ground) << "the item is older than version 25";
        // 24.5 comes after 24 but not after 25, so the same item is new now and wasn't a moment
        // ago.
        whatsNew->Show(L"24");
        EXPECT_NE(pixel(25, 25), ground);
        EXPECT_EQ(pixel(50, 40), face) << "the tint is behind the item";
        // The item ends at x = 80, and the tint must not reach past it.
        EXPECT_EQ(pixel(85, 25), ground);
        // On the bar this is (50, 40), the centre of the item.
        display.Click({150, 140});
        display.Run();
        EXPECT_EQ(bar.clicks, 1) << "the bar receives clicks on the tint";

        item->LayoutInRect({120, 20, 180, 60}, mover);
        EXPECT_NE(pixel(125, 25), ground) << "the tint moves with the item";

        // The exclusion alone changes nothing visible. The item disappears with the update that
        // follows OnItemsCustomized.
        item->SetExcluded(true);
        EXPECT_TRUE(item->IsItemVisible());
        WItemHighlight::OnItemsCustomized();
        item->UpdateItemRepresentation();
        EXPECT_FALSE(item->IsItemVisible());
        bar.items.clear();
    }
    {
        // The data source still names version 24, so this item is new as well.
        Placed<PaintedField> field(&container, L"<itemData newForVersion='24.5'/>", &context);
        ASSERT_TRUE(field->Make(&bar));
        field->LayoutInRect({20, 20, 80, 60}, mover);
        field->UpdateItemRepresentation();
        display.Run();
        // This is the leftmost pixel column of the item, at x = 20 in the bar. Two pixels further
        // right the field's own window covers the tint.
        EXPECT_NE(display.GetPixel({120, 140}), SkColorSetRGB(255, 255, 255))
            << "a field without a label has a tinted frame";
        EXPECT_EQ(display.GetPixel({122, 140}), SkColorSetRGB(200, 0, 0));
        field->DestroyItem();
    }
    container.window = nullptr;
}
