// The element "oldMarkers": selecting and dragging the markers of a wheel.

#include "controls/grids/Markers.h"
#include "binding/IDataContext.h"
#include "platform/bindery/provider.h"
#include "platform/elements/IPlatformElement.h"
#include "platform/glazier/clicks.h"
#include "platform/glazier/painter.h"
#include "platform/mfc/dc.h"
#include "platform/utils/any.h"
#include "platform/windows/input.h"
#include "platform/windows/messages.h"
#include "platform/windows/window.h"
#include "tests/support/window.h"

#include <cstdlib>

using Str = TmsStringT<wchar_t>;

namespace {

// Stands in for the application behind the wheel. The control writes its selection, drags and
// double clicks through bindings, and the setters record them for the tests. Drag and Double have
// a getter that returns an empty value, because only the writes matter.
class MarkersTestDS : public DataSource<MarkersTestDS> {
public:
    void FillDataSourceMap() {
        RegisterProperty<&MarkersTestDS::GetImages>(L"Images");
        RegisterReadWriteProperty<&MarkersTestDS::GetMarkers, &MarkersTestDS::SetMarkers>(L"Markers");
        RegisterReadWriteProperty<&MarkersTestDS::GetSelected, &MarkersTestDS::SetSelected>(L"Selected");
        RegisterReadWriteProperty<&MarkersTestDS::GetNothing, &MarkersTestDS::SetDrag>(L"Drag");
        RegisterReadWriteProperty<&MarkersTestDS::GetNothing, &MarkersTestDS::SetDouble>(L"Double");
        RegisterMethod<&MarkersTestDS::OnDown>(L"OnDown");
        RegisterMethod<&MarkersTestDS::OnUp>(L"OnUp");
    }

    Framework::ImageList GetImages() { return images; }
    WXmlNode GetMarkers() { return markers; }
    // Writes from the control are ignored, so the markers stay as the test loaded them, even after
    // a drag.
    void SetMarkers(const WXmlNode&) {}
    WXmlNode GetSelected() { return selected; }
    void SetSelected(const WXmlNode& node) {
        selected = node;
        // The new value goes back to the listeners, so the control works with the selection it has
        // just written.
        UpdateListeners(L"Selected");
    }
    TmsUtils::Any GetNothing() { return {}; }
    void SetDrag(const TmsUtils::Any& value) {
        // Values of another type are ignored. The comma keeps both actions under the condition:
        // `drag` holds the latest report and `drags` counts them.
        if (const auto* const place = value.TryGet<Markers::Drag>()) drag = *place, ++drags;
    }
    void SetDouble(const TmsUtils::Any& value) {
        // Two bindings write here. dblClickMarker sends a guid, and dblClickEmpty sends a
        // position, which is logged in hundredths: 0.5 and 0.25 become "empty 50,25 ".
        if (const Str* const guid = value.TryGet<Str>()) log += L"double " + guid->ToStdString() + L" ";
        if (const auto* const place = value.TryGet<Markers::Vector>())
            log += Str::Format(L"empty %d,%d ", static_cast<int>(place->x * 100),
                               static_cast<int>(place->y * 100))
                       .ToStdString();
    }
    void OnDown() { log += L"down "; }
    void OnUp() { log += L"up "; }
    void Load(const Str& xml) {
        document.LoadFromString(xml);
        markers = document.GetRootNode();
        UpdateListeners(L"Markers");
    }
    // Reading empties the log, so each check sees only what happened since the one before.
    std::wstring TakeLog() { return std::exchange(log, {}); }
    // Joins the guids in the order of the selection, so the tests also check this order.
    std::wstring Guids() {
        std::wstring guids;
        for (const WXmlNode& node : selected.GetNodes(L"itemData"))
            guids += node.Attribute(L"@guid").GetString().ToStdString();
        return guids;
    }

    Framework::ImageList images{new Framework::ImageListBase};
    // `scratch` must be declared before `selected`, whose initial node it creates, because members
    // are initialized in the order of their declaration.
    WXmlDoc document, scratch;
    WXmlNode markers, selected = scratch.CreateNode(L"selection");
    Markers::Drag drag;
    int drags = 0;
    std::wstring log;
};
DataSourceFactory<MarkersTestDS> markersSourceFactory(L"frame");

// The pieces are joined as adjacent string literals, so both arguments must be literals. The space
// at the end separates the attributes.
#define MARKERS_BOUND(name, path) \
    name L"=\"*Bind(DataSource=MarkersTestDS;Path=" path L";BindType=TwoWay;UpdateType=Immediate)\" "

// clang-format off
constexpr const wchar_t* wheelItems =
    L"<itemData guid='wheel' type='oldMarkers' image='wheel' radius='90' "
    L"imageList='*Bind(DataSource=MarkersTestDS;Path=Images)' "
    MARKERS_BOUND(L"markers", L"Markers") MARKERS_BOUND(L"selectedMarker", L"Selected")
    MARKERS_BOUND(L"onDragWheelMarker", L"Drag") MARKERS_BOUND(L"dblClickMarker", L"Double")
    MARKERS_BOUND(L"dblClickEmpty", L"Double") MARKERS_BOUND(L"onSelectedMarkerDown", L"OnDown")
    MARKERS_BOUND(L"onSelectedMarkerUp", L"OnUp") L"/>";
constexpr const wchar_t* wheelBars =
    L"<commandBarData guid='bar' type='toolbar'><toolbar><item guidRef='wheel'/></toolbar></commandBarData>";
// clang-format on

class MarkersTest : public WindowTest {
protected:
    // The picture is a circle with the center (100, 100) and the radius 90, as in the attribute
    // `radius`. Marker positions from 0 to 1 span this circle, so x = 0.2 lies at 10 + 0.2 * 180 =
    // 46.
    MarkersTest() : WindowTest(wheelItems, wheelBars) {
        Framework::IBitmap* const picture = Framework::ImageListBase::CreateNewBitmap();
        CDC* const dc = picture->OpenDC({200, 200});
        WGlazier::GetInstance().DrawEllipse(Framework::DCXCDC(dc), CRect(10, 10, 190, 190), 1,
                                            Framework::Theme::ARGB(0xFF88AACC),
                                            Framework::Theme::ARGB(0xFF333333));
        picture->CloseDC(dc);
        source.images->SetItem(L"wheel", picture);
        picture->Release();
        source.UpdateListeners(L"Images");
        Wheel().UpdateFromBindings(true);
        Run();
        // The window has the size of the picture, so the tests can use pixels of the picture as
        // client coordinates.
        Wheel().SetWindowPos(nullptr, 0, 0, 200, 200, SWP_NOMOVE | SWP_NOZORDER);
        // Markers at the top, in the middle and at the right, and one that cannot be selected
        source.Load(
            L"<m><itemData guid='a' x='0.5' y='0'/><itemData guid='b' x='0.5' y='0.5'/>"
            L"<itemData guid='c' x='1' y='0.5' secondary='true'/><itemData guid='d' x='0.2' y='0.2' "
            L"selectable='false'/></m>");
        Run();
    }
    Markers& Wheel() { return *Get<Markers>(L"wheel"); }
    CPoint At(int x, int y) {
        CPoint point(x, y);
        Wheel().ClientToScreen(&point);
        return point;
    }

    // This initializer runs before the body of the constructor, which already uses the source. The
    // cast to a reference throws if the source has another type.
    MarkersTestDS& source =
        dynamic_cast<MarkersTestDS&>(manager.GetDataContext()->GetDataSourceReference(L"MarkersTestDS"));
};

// Each step builds on the selection left by the step before. Control removes a in the fourth step,
// and a click beside the markers selects a, b and c. The last step hits d, which is not
// selectable, and changes nothing.
TEST_F(MarkersTest, ClicksSelect) {
    const struct {
        CPoint point;
        int key;
        std::wstring selected;
    } steps[] = {
        {{100, 10}, 0, L"a"},           {{104, 105}, VK_SHIFT, L"ab"}, {{190, 100}, VK_CONTROL, L"abc"},
        {{100, 10}, VK_CONTROL, L"bc"}, {{100, 100}, 0, L"b"},         {{150, 150}, 0, L"abc"},
        {{46, 46}, 0, L"abc"},
    };
    for (const auto& [point, key, selected] : steps) {
        if (key) display.PressKey(key);
        Click(At(point.x, point.y));
        if (key) display.ReleaseKey(key);
        EXPECT_EQ(source.Guids(), selected);
        // The pause keeps two clicks in a row from counting as a double click.
        Run(1000);
    }
    source.TakeLog();
    display.DoubleClick(At(190, 100));
    Run(1000);
    // Only part of the log is compared, because the two presses on the marker may log entries of
    // their own.
    EXPECT_TRUE(source.TakeLog().find(L"double c") != std::wstring::npos);
    // (100, 55) lies at (100 - 10) / 180 = 0.5 and (55 - 10) / 180 = 0.25. The point (2, 2) below
    // is outside the circle and reports nothing.
    display.DoubleClick(At(100, 55));
    Run(1000);
    EXPECT_EQ(source.TakeLog(), L"empty 50,25 ");
    display.DoubleClick(At(2, 2));
    Run();
    EXPECT_EQ(source.TakeLog(), L"");
}

TEST_F(MarkersTest, TheWheelIsPaintedWithoutMarkers) {
    source.markers = {};
    source.UpdateListeners(L"Markers");
    // Hiding and showing the window forces it to be painted anew without markers.
    for (const int command : {SW_HIDE, SW_SHOW}) {
        Wheel().ShowWindow(command);
        Run();
    }
    EXPECT_EQ(display.GetPixel(At(60, 100)), 0xFF88AACC);
}

TEST_F(MarkersTest, DragsReportThePositionOfTheMarker) {
    Click(At(150, 150));  // a click beside the markers selects all selectable ones
    display.MovePointer(At(102, 10));
    display.PressButton();
    Run();
    display.PressKey(VK_SHIFT);
    display.PressKey(VK_CONTROL);
    // The marker was pressed two pixels beside its center, so it moves to (190, 100).
    display.MovePointer(At(192, 100));
    Run();
    // A drag reports the position from the center in units of the radius, unlike the attributes x
    // and y: (190 - 100) / 90 = 1 and (100 - 100) / 90 = 0. The first two flags are true while
    // both keys are down.
    EXPECT_EQ(source.drag, Markers::Drag({1, 0}, true, true, false));
    if (const char* const folder = std::getenv("TMS_PICTURES"))
        display.SavePng(std::string(folder) + "/oldmarkers.png");
    display.ReleaseKey(VK_SHIFT);
    display.ReleaseKey(VK_CONTROL);
    Run();
    // Counted after the keys are released, because this may itself send a report.
    const int sent = source.drags;
    Run(), Run();
    EXPECT_EQ(source.drags, sent) << "the pointer has not moved";
    display.MovePointer(At(102, 190));
    display.ReleaseButton();
    Run();
    EXPECT_EQ(source.drag, Markers::Drag({0, 1}, false, false, false)) << "where the button was released";
    // The whole drag logs one press and one release. The click beside the markers at the start
    // logs neither.
    EXPECT_EQ(source.TakeLog(), L"down up ");
    // The pressed marker a has moved to the end of the selection.
    EXPECT_EQ(source.Guids(), L"bca") << "all stay selected after a drag";

    display.MovePointer(At(100, 100));
    display.PressButton();
    Run();
    ::ReleaseCapture();  // a message box does this, for example
    source.drags = 0;
    MoveTo(At(130, 100));
    // Once the capture is lost, moves report no drag, although the button is still down.
    EXPECT_EQ(source.drags, 0);
    display.ReleaseButton();
    Run();
    // The press is still closed by exactly one "up", although both the lost capture and the
    // release could end it.
    EXPECT_EQ(source.TakeLog(), L"down up ");

    // The markers lie on the picture of a wheel. Without this picture, the control cannot calculate positions
    // and reports no drags.
    source.images->RemoveAll();
    Wheel().UpdateFromBindings(true);
    source.drags = 0;
    // The messages are sent directly, so they reach the control even without a picture to hit. The
    // press and the release are still reported in pairs, but the double click is not.
    Wheel().SendMessage(WM_LBUTTONDOWN, MK_LBUTTON, MAKELPARAM(0, 0));
    Wheel().UpdateItem();
    Wheel().SendMessage(WM_LBUTTONUP, 0, MAKELPARAM(0, 0));
    Wheel().SendMessage(WM_LBUTTONDBLCLK, MK_LBUTTON, MAKELPARAM(50, 50));
    EXPECT_EQ(source.drags, 0);
    EXPECT_EQ(source.TakeLog(), L"down up ");
}

}  // namespace
