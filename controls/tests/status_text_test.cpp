// The element "statusText": its content, its size and its clicks.

#include "binding/IDataContext.h"
#include "commandbars/BarDataMgr.h"
#include "controls/StatusText.h"
#include "items/WindowMover.h"
#include "platform/bindery/provider.h"
#include "platform/drawing/gdi.h"
#include "platform/glazier/images.h"
#include "platform/windows/keys.h"
#include "tests/support/window.h"

using Str = TmsStringT<wchar_t>;

namespace {

// The data source behind the bound elements. Each setter stores its value and then calls
// UpdateListeners with the name under which FillDataSourceMap registers the property. The two
// names have to match, or a changed value would not reach the bindings with that path. The fields
// are public, so that tests can look at them without a binding in between.
class StatusTestDS : public DataSource<StatusTestDS> {
public:
    void FillDataSourceMap() {
        RegisterReadWriteProperty<&StatusTestDS::GetText, &StatusTestDS::SetText>(L"Text");
        RegisterReadWriteProperty<&StatusTestDS::GetGround, &StatusTestDS::SetGround>(L"Ground");
        RegisterReadWriteProperty<&StatusTestDS::GetStyle, &StatusTestDS::SetStyle>(L"Style");
        RegisterReadWriteProperty<&StatusTestDS::GetItem, &StatusTestDS::SetItem>(L"Item");
        RegisterReadWriteProperty<&StatusTestDS::GetImages, &StatusTestDS::SetImages>(L"Images");
        RegisterMethod<&StatusTestDS::OnClick>(L"OnClick");
    }
    Str GetText() { return text; }
    void SetText(const Str& value) {
        text = value;
        UpdateListeners(L"Text");
    }
    unsigned long GetGround() { return ground; }
    void SetGround(unsigned long value) {
        ground = value;
        UpdateListeners(L"Ground");
    }
    Str GetStyle() { return style; }
    void SetStyle(const Str& value) {
        style = value;
        UpdateListeners(L"Style");
    }
    WCmnUI_ListItem GetItem() { return item; }
    void SetItem(const WCmnUI_ListItem& value) {
        item = value;
        UpdateListeners(L"Item");
    }
    Framework::ImageList GetImages() { return images; }
    void SetImages(const Framework::ImageList& value) {
        images = value;
        UpdateListeners(L"Images");
    }
    // A count instead of a flag, so that a test can tell one call from two.
    void OnClick(unsigned) { ++clicks; }

    // The start values are part of the tests: "bound" is expected to show "Ready" before anything
    // is set.
    Str text = L"Ready", style = L"normal";
    unsigned long ground = 0xFFFFFFFF;
    WCmnUI_ListItem item;
    Framework::ImageList images;
    int clicks = 0;
};
DataSourceFactory<StatusTestDS> statusSource(L"frame");

// Several elements differ in few attributes, so that a test can compare them. "large", "small" and
// "framed" have the same words, so a difference in size comes from the style or the border.
// "literal" and "marked" both have the text R&D once the XML is read. "field" writes to the same
// property that "bound" shows, but not before it loses the focus. "late" has an icon only while
// the text is "Failed".
constexpr const wchar_t* kStatusItems =
    LR"xml(
<itemData guid="plain" type="statusText" caption="Own caption"/>
<itemData guid="bound" type="statusText" text="*Bind(DataSource=StatusTestDS;Path=Text;BindType=OneWay)"
  background="*Bind(DataSource=StatusTestDS;Path=Ground)" style="*Bind(DataSource=StatusTestDS;Path=Style)"
  onClick="*Bind(DataSource=StatusTestDS;Path=OnClick;UpdateType=Immediate)"/>
<itemData guid="field" type="editBox" text="*Bind(DataSource=StatusTestDS;Path=Text;BindType=TwoWay;UpdateType=OnLostFocus)"/>
<itemData guid="large" type="statusText" text="Same words" style="maininstruction" contextMenu="own"/>
<itemData guid="small" type="statusText" text="Same words"/>
<itemData guid="literal" type="statusText" text="R&amp;D" style="body" multiLine="1"/>
<itemData guid="marked" type="statusText" text="R&amp;D" multiLine="1"/>
<itemData guid="wrapped" type="statusText" multiLine="1" wrapWidth="80" text="Many words that find no room on a single line"/>
<itemData guid="long" type="statusText" multiLine="1" text="A sheet shows what belongs together. This text is long enough that it needs several lines in a narrow window, and it should wrap between its words."/>
<itemData guid="framed" type="statusText" text="Same words" border="solid"/>
<itemData guid="icon" type="statusText" icon="guid://StockIcon::Info" iconSize="24" iconTightFit="1"/>
<itemData guid="late" type="statusText" iconSize="48" icon="*If(*EqS(*Bind(DataSource=StatusTestDS;Path=Text),'Failed'),'guid://StockIcon::Info','')"/>
<itemData guid="item" type="statusText" item="*Bind(DataSource=StatusTestDS;Path=Item)"/>
<itemData guid="image" type="statusText" icon="red" imageList="*Bind(DataSource=StatusTestDS;Path=Images)"/>)xml";
// The toolbar contains all the elements above. The two menus are for the last test: "own" is named
// by the attribute contextMenu of "large", and the other one is expected for an element without
// this attribute.
constexpr const wchar_t* kStatusBars =
    LR"xml(
<commandBarData guid="bar" type="toolbar"><toolbar>
  <item guidRef="plain"/><item guidRef="bound"/><item guidRef="large"/><item guidRef="small"/><item guidRef="literal"/><item guidRef="marked"/><item guidRef="wrapped"/><item guidRef="long"/>
  <item guidRef="framed"/><item guidRef="icon"/><item guidRef="late"/><item guidRef="item"/><item guidRef="image"/><item guidRef="field"/></toolbar></commandBarData>
<commandBarData guid="own" type="menu"><menu><item guidRef="plain"/></menu></commandBarData>
<commandBarData guid="b298b2cb-c7f0-4266-aaf1-28c6b18592b1" type="menu"><menu><item guidRef="plain"/></menu></commandBarData>)xml";

class StatusTextTest : public WindowTest {
protected:
    explicit StatusTextTest(const wchar_t* dock = L"top") : WindowTest(kStatusItems, kStatusBars, dock) {}

    static Str CaptionOf(const wchar_t* item) {
        Str caption;
        Get(item)->GetCaptionText(caption);
        return caption;
    }
    // The size that the element asks for, not the place that it got. Tests that need the place
    // call GetItemScreenRect.
    static CSize SizeOf(const wchar_t* item) {
        return Get(item)->GetLayoutProperties(CMNUI_DOCK_NONE).preferred;
    }

    // The object that the binding of "bound" uses, not a second one. It can be looked up here
    // because the base class, which receives the definitions, is constructed before this member.
    StatusTestDS& source =
        dynamic_cast<StatusTestDS&>(Get(L"bound")->GetDataContext()->GetDataSourceReference(L"StatusTestDS"));
};

class VerticalStatusTextTest : public StatusTextTest {
protected:
    VerticalStatusTextTest() : StatusTextTest(L"left") {}
};

}  // namespace

// Compares pixels, because a correct layout does not prove that the whole text is painted.
// Searches from both ends for the first row with text, and compares the distance with the height
// of the element.
TEST_F(VerticalStatusTextTest, ShowsAllOfItsWords) {
    CRect rect;
    ASSERT_TRUE(Framework::Internal::WUIDriver().GetItemScreenRect(L"bar", L"small", rect));
    EXPECT_GT(rect.Height(), 2 * rect.Width());
    // The pixel in the top left corner counts as background. A row has text if one of its pixels
    // has another color.
    const auto hasTextAt = [&](int y) {
        for (int x = rect.left; x < rect.right; ++x)
            if (display.GetPixel({x, y}) != display.GetPixel(rect.TopLeft())) return true;
        return false;
    };
    // `rect.bottom` is outside of the element, so the last row is one above it. If nothing is
    // painted, `top` runs up to `bottom`, the distance is 0 and the test fails.
    int top = rect.top, bottom = rect.bottom - 1;
    while (top < bottom && !hasTextAt(top)) ++top;
    while (top < bottom && !hasTextAt(bottom)) --bottom;
    EXPECT_GT(bottom - top, rect.Height() / 2);
}

TEST_F(StatusTextTest, AClickWritesTextTypedElsewhereFirst) {
    CRect field;
    ASSERT_TRUE(Framework::Internal::WUIDriver().GetItemScreenRect(L"bar", L"field", field));
    // Puts the focus into the edit box. Its binding writes on lost focus, so the "x" typed next is
    // not in the source yet.
    display.Click(field.CenterPoint());
    display.Type(L"x");
    Run();
    // Calls the click handler of the status text directly. With a real click, the toolbar would write the
    // typed text first, and the test would not show that the handler writes it.
    Get(L"bound")->OnItemLButtonDown(0, {});
    EXPECT_EQ(source.clicks, 1);
    // Does not compare the whole text, so it does not matter where in "Ready" the "x" was
    // inserted.
    EXPECT_TRUE(source.text.Contains(L"x"));
}

TEST_F(StatusTextTest, ShowsItsCaptionOrItsSource) {
    EXPECT_EQ(CaptionOf(L"plain"), L"Own caption");
    EXPECT_EQ(CaptionOf(L"bound"), L"Ready");
    const int before = static_cast<int>(SizeOf(L"bound").cx);
    source.SetText(L"Ready for a much longer message");
    Run();
    EXPECT_EQ(CaptionOf(L"bound"), L"Ready for a much longer message");
    EXPECT_GT(SizeOf(L"bound").cx, before);

    // Leaves its text in the source. The order of the two calls below does not matter, because
    // each sets its own text before it measures.
    const auto widthOf = [&](const wchar_t* text) {
        source.SetText(text);
        Run();
        return SizeOf(L"bound").cx;
    };
    // If the & were taken as the mark of an access key, it would take no room, and both texts
    // would be equally wide.
    EXPECT_GT(widthOf(L"R&D"), widthOf(L"RD")) << "in values of a source, & is an ordinary character";
}

TEST_F(StatusTextTest, ChangesOfItsLookAreShownAtOnce) {
    // Asks for the rectangle at each call, because a new style changes it.
    const auto place = [] {
        CRect rect;
        Framework::Internal::WUIDriver().GetItemScreenRect(L"bar", L"bound", rect);
        return rect;
    };
    source.SetGround(RGB(255, 0, 0));
    Run();
    // Looks right next to the left edge, where the ground is not covered by letters. RGB has red
    // in its lowest byte and SK_ColorRED has it in the third, so this also shows that the color is
    // converted.
    EXPECT_EQ(display.GetPixel({place().left + 1, place().CenterPoint().y}), SK_ColorRED);
    const int before = place().Width();
    source.SetStyle(L"maininstruction");
    Run();
    EXPECT_GT(place().Width(), before);
}

TEST_F(StatusTextTest, ItsContentMayBeAddedAndRemoved) {
    WCmnUI_ListItem chosen;
    chosen.SetString(L"Chosen");
    // First an item with a text, then an empty one, so the element has to show its content and
    // then give it up again.
    for (const WCmnUI_ListItem& item : {chosen, WCmnUI_ListItem()}) {
        source.SetItem(item);
        Run();
        EXPECT_EQ(CaptionOf(L"item"), item.GetString());
    }
    const Framework::ImageList images(new Framework::ImageListBase);
    // The list is still empty here, so the icon "red" is not found at first.
    source.SetImages(images);
    Run();
    SkBitmap pixels;
    pixels.allocN32Pixels(16, 16);
    pixels.eraseColor(SK_ColorRED);
    const auto bitmap =
        TmsUtils::comlike_ptr<Framework::IBitmap>::Attach(Framework::ImageListBase::CreateNewBitmap());
    bitmap->SetBitmap(pixels);
    // There is no second SetImages: the element has to notice that the list it already has got an
    // image, under the name that its attribute `icon` gives.
    images->SetItem(L"red", bitmap.get());
    Run();
    EXPECT_EQ(display.GetPixel(Center(L"image")), SK_ColorRED);
}

// With the first text, "Ready", the condition in the definition of "late" gives no icon. The new
// text turns it on, and the bar has to grow to the icon size of 48.
TEST_F(StatusTextTest, MakesRoomForAnIconThatIsSetLater) {
    source.SetText(L"Failed");
    Run();
    CRect rect;
    ASSERT_TRUE(Framework::Internal::WUIDriver().GetItemScreenRect(L"bar", L"late", rect));
    EXPECT_GE(rect.Height(), 48);
}

TEST_F(StatusTextTest, SizesFollowStyleAndContent) {
    const CSize small = SizeOf(L"small");
    EXPECT_GT(SizeOf(L"large").cy, small.cy);
    // The border takes one pixel on each side, which makes 2 in both directions.
    EXPECT_EQ(SizeOf(L"framed"), small + CSize(2, 2));
    EXPECT_GT(SizeOf(L"literal").cx, SizeOf(L"marked").cx) << "the ampersand is visible";
    // At least three lines. The 2 allows for space around the text that is not repeated for each
    // line: if `small.cy` is 20, the limit is 3 * 18 = 54.
    EXPECT_GE(SizeOf(L"wrapped").cy, 3 * (small.cy - 2));
    // What the element adds to the width of its bare text. If this is 8, the limit for "wrapped"
    // below is 80 + 8 = 88.
    const int around =
        static_cast<int>(small.cx) - Glazier::MetricsOneToOne().TextExtent(L"Same words", 1).cx;
    EXPECT_LE(SizeOf(L"wrapped").cx, 80 + around) << "`wrapWidth` does not include the padding";
    EXPECT_LE(SizeOf(L"long").cx, 330) << "long texts wrap at a readable width";
    EXPECT_GE(SizeOf(L"long").cy, 3 * (small.cy - 2));
    // With iconTightFit, nothing is added around the icon.
    EXPECT_EQ(SizeOf(L"icon"), CSize(24, 24));
    EXPECT_GT(Get(L"wrapped")->GetHeightForSpecificWidth(60, false),
              Get(L"wrapped")->GetHeightForSpecificWidth(200, false));
}

TEST_F(StatusTextTest, SpareWidthDoesNotChangeTheLineBreaks) {
    Framework::WWindowMover mover;
    // Gives the other elements empty rectangles. Otherwise their pixels could lie in the widened
    // place of "wrapped" and look like its text.
    for (const wchar_t* const other :
         {L"plain", L"bound", L"large", L"small", L"literal", L"marked", L"framed", L"icon"})
        Get(other)->LayoutInRect({}, mover);
    const CSize size = SizeOf(L"wrapped");
    // Twice the preferred width at the same height. If the text were broken anew for this width,
    // its lines would reach into the right half, which has to stay empty.
    Get(L"wrapped")->LayoutInRect({0, 0, 2 * size.cx, size.cy}, mover);
    Get(L"wrapped")->InvalidateItem(1);
    display.Run();

    CRect place;
    ASSERT_TRUE(Framework::Internal::WUIDriver().GetItemScreenRect(L"bar", L"wrapped", place));
    // Makes sure that the element still has the wide place. After a new layout, the loop below
    // would check nothing of interest.
    ASSERT_EQ(place.Width(), 2 * size.cx);
    for (int y = place.top; y < place.bottom; ++y)
        for (int x = place.left + size.cx; x < place.right; ++x)
            ASSERT_EQ(display.GetPixel({x, y}), display.GetPixel(place.TopLeft())) << x << ' ' << y;
}

TEST_F(StatusTextTest, OnlyBoundClicksAreHandled) {
    Click(Center(L"bound"));
    EXPECT_EQ(source.clicks, 1);
    EXPECT_FALSE(Get(L"plain")->OnItemLButtonDown(0, CPoint()));
    // Even the bound element does not take the focus. So its click handler cannot rely on an edit
    // box losing the focus, and has to write typed text itself.
    EXPECT_FALSE(Get(L"bound")->DoesItemAcceptFocus());
}

TEST_F(StatusTextTest, ItsOwnMenuOpensInsteadOfThatOfTheToolbar) {
    for (const auto& [item, menu] :
         {std::pair(L"large", L"own"), std::pair(L"small", L"b298b2cb-c7f0-4266-aaf1-28c6b18592b1")}) {
        display.Click(Center(item), 2);
        Run();
        EXPECT_EQ(manager.GetBarDataMgr()->GetBarInstanceCount(menu), 1u);
        // Closes the menu, so that the second round does not start with the first menu open.
        display.Key(VK_ESCAPE);
        Run();
    }
}
