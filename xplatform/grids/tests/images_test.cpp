// Controls that show an image: zooming, sliders, anchors and markers.

#include "xplatform/grids/MarkersControl.h"

#include "binding/DropData.h"
#include "binding/IDataContext.h"
#include "containers/BasePopupDialogOwner.h"
#include "core/DragDrop.h"
#include "frames/MainFrame.h"
#include "frames/tests/framework.h"
#include "items/UIDriver.h"
#include "platform/bindery/provider.h"
#include "platform/glazier/frame-chrome.h"
#include "platform/kernel/process.h"
#include "platform/kernel/text.h"
#include "platform/ole/data.h"
#include "platform/utils/any.h"
#include "platform/utils/text.h"
#include "platform/windows/desktop.h"

namespace {

using Framework::Marker;
using Framework::MarkerList;
using Framework::MarkerSelection;
using Framework::Modifier;
using Framework::UI::Experimental::WItemBase;

// A blue image that records where it was drawn.
class Probe : public Framework::FlexibleImage {
public:
    using FlexibleImage::Draw;
    // Records the rectangle after `SanitizeDrawParams` has adjusted it, not the one asked for. If
    // that call returns false, `place` keeps the result of the previous drawing.
    void Draw(const Framework::DCXCDC& dc, const DrawParams& given) override {
        DrawParams params = given;
        if (!SanitizeDrawParams(dc, params, 2)) return;
        place = params.imageRect;
        SkPaint paint;
        paint.setColor(SK_ColorBLUE);
        dc.getSkCanvas()->drawRect(SkiaUtility::CRectToSkRect(place), paint);
    }
    // Shared by all probes, whichever control shows them, so it holds the last drawing of any. A
    // test has to repaint its own control before it reads this.
    static inline CRect place;
};

// The data source behind the controls under test. Bindings read and write the public fields, which
// the tests also set by hand, and the recording methods leave their traces in `log`. `onCall` lets
// a test step in at the next recorded call or write, for example to close the dialog.
class PicturesDS : public DataSource<PicturesDS> {
public:
    using Str = TmsStringT<wchar_t>;

    PicturesDS() {
        auto* const list = new Framework::ImageListBase;
        list->SetItem(L"probe", TmsUtils::comlike_ptr<Framework::IImage>::Attach(new Probe));
        images = Framework::ImageList(list);
    }
    void FillDataSourceMap() {
        Publish<Framework::ImageList, &PicturesDS::images>(L"Images");
        // These are published as `Any`, so that a test can also supply a value of the wrong type,
        // such as 7.
        Publish<TmsUtils::Any, &PicturesDS::markers>(L"Markers");
        Publish<TmsUtils::Any, &PicturesDS::selection>(L"Selection");
        Publish<TmsUtils::Any, &PicturesDS::constraint>(L"Constraint");
        Publish<TmsUtils::Any, &PicturesDS::newMarker>(L"NewMarker");
        Publish<TmsUtils::Any, &PicturesDS::color>(L"Color");
        Publish<Str, &PicturesDS::preset>(L"Preset");
        Publish<Str, &PicturesDS::picture>(L"Picture");
        Publish<double, &PicturesDS::value>(L"Value");
        Publish<int, &PicturesDS::anchor>(L"Anchor");
        Publish<int, &PicturesDS::several>(L"Several");
        Publish<int, &PicturesDS::enabled>(L"Enabled");
        RegisterMethod<&PicturesDS::Record>(L"Record");
        RegisterMethod<&PicturesDS::OnHalf>(L"OnHalf");
        RegisterMethod<&PicturesDS::OnDrop>(L"OnDrop");
        RegisterMethod<&PicturesDS::OnZoom>(L"OnZoom");
    }
    void Record(const Str& what) {
        log += what + L" ";
        // Takes the function out before calling it. It therefore runs once, even if it leads to
        // further calls of this object.
        if (onCall) std::exchange(onCall, nullptr)();
    }
    void OnHalf(Str half) { Record(half.IsEmpty() ? Str(L"nowhere") : half); }
    void OnDrop(Framework::DropDataPtr data) {
        data->effect = DROPEFFECT_COPY;
        Record(data->position);
    }
    void OnZoom(double x, double y, int notches) { Record(Str::Format(L"zoom %.2f %.2f %d", x, y, notches)); }
    void Constrain(const Marker&, Marker& proposed) {
        proposed.y = 0.5;
        if (onCall) std::exchange(onCall, nullptr)();
    }
    bool AddMarker(double x, double y, Modifier modifier) {
        Record(Str::Format(L"new %d", static_cast<int>(modifier)));
        MarkerList all = GetMarkers();
        Marker added;
        added.x = x, added.y = y;
        // The number of markers keeps the IDs apart as long as none is removed: in an empty list
        // the first gets 100, the next 101.
        added.id.bytes[0] = static_cast<uint8_t>(100 + all.size());
        all.push_back(added);
        markers = all;
        UpdateListeners(L"Markers");
        return true;
    }
    MarkerList GetMarkers() const { return markers.Get<MarkerList>(); }
    std::wstring TakeLog() { return std::exchange(log, Str()).c_str(); }

    Framework::ImageList images;
    TmsUtils::Any markers{MarkerList()}, selection{MarkerSelection()}, color;
    TmsUtils::Any constraint{Framework::MarkerConstraint()}, newMarker{Framework::NewMarkerHandler()};
    Str preset = L"ToFit", picture = L"probe", log;
    double value = 0.5;
    int anchor = 0, several = 0, enabled = 1;
    std::function<void()> onCall;

private:
    template <class T, T PicturesDS::*field>
    T Get() {
        return this->*field;
    }
    template <class T, T PicturesDS::*field>
    void Set(const T& written) {
        this->*field = written;
        if (onCall) std::exchange(onCall, nullptr)();
    }
    template <class T, T PicturesDS::*field>
    void Publish(const wchar_t* name) {
        RegisterReadWriteProperty<&PicturesDS::Get<T, field>, &PicturesDS::Set<T, field>>(name);
    }
};
const DataSourceFactory<PicturesDS> picturesFactory(L"frame");

// The bindings differ in direction and time: `READ` takes values from the source, `WRITE` also
// writes back each change at once, and `WRITE_LATE` only with the commit.
#define READ(path) "='*Bind(DataSource=PicturesDS;Path=" path ")' "
#define WRITE(path) "='*Bind(DataSource=PicturesDS;Path=" path ";BindType=TwoWay;UpdateType=Immediate)' "
#define WRITE_LATE(path) "='*Bind(DataSource=PicturesDS;Path=" path ";BindType=TwoWay;UpdateType=OnCommit)' "
#define CALL(path) "='*Bind(DataSource=PicturesDS;Path=" path ";UpdateType=Immediate)' "
#define BOX(item, size) "<container dock='top' " size "><item guidRef='" item "' dock='fill'/></container>"
// The same layout serves the panel, the dialog and the pop-up, so one test can run in all three.
// Equal minimum and maximum heights fix the height of each box.
#define ALL                                                                                             \
    BOX("photo", "minItemWidth='200' minItemHeight='40' maxItemHeight='40'")                            \
    BOX("view", "minItemWidth='200' minItemHeight='100' maxItemHeight='100'")                           \
    BOX("marks", "minItemWidth='200' minItemHeight='100' maxItemHeight='100'")                          \
    "<item guidRef='slider' dock='top'/><item guidRef='anchors' dock='topLeft'/><item guidRef='small' " \
    "dock='topLeft'/>"

// The photo binds dragging over it and the drop to the same method, so both leave an entry, but it
// leaves `onDragEnter` unbound. `small` only reads the anchor that `anchors` writes. The dialog
// `others` holds the controls that are not part of `ALL`.
constexpr const wchar_t* pictureDocument =
    L"<items><itemData guid='photo' type='staticImage' imageList" READ("Images") "content" READ("Picture")
    "bgColor" READ("Color") "onDblClick" CALL("OnHalf") "onDrop" CALL("OnDrop") "onDragOver" CALL("OnDrop")
    "onDragLeave" CALL("Record:leave") "/>"
    "<itemData guid='view' type='image' content='probe' imageList" READ("Images") "zoomPreset" WRITE("Preset") "/>"
    "<itemData guid='slider' type='imageSlider' content='probe' imageList" READ("Images") "value" WRITE("Value")
    "onCommit" CALL("Record:commit") "/>"
    "<itemData guid='anchors' type='anchors' selectedAnchor" WRITE("Anchor") "enable" READ("Enabled") "/>"
    "<itemData guid='small' type='anchors' controlStyle='small' selectedAnchor" READ("Anchor") "/>"
    "<itemData guid='marks' type='markers' markers" WRITE("Markers") "selectedMarkers" WRITE("Selection")
    "constraintEnforcer" READ("Constraint") "newMarkerHandler" READ("NewMarker") "multiSelect" READ("Several")
    "onCommit" CALL("Record:commit") "onDeleteKey" CALL("Record:delete") "onZoom" CALL("OnZoom") "/>"
    "<itemData guid='upright' type='imageSlider' orientation='vertical' value" WRITE_LATE("Value") "/>"
    "<itemData guid='square' type='markers' aspectRatio='1' markers" WRITE("Markers") "selectedMarkers" READ("Selection") "/>"
    "<itemData guid='tool' type='markers' appearance='toolbar' caption='Tool'/></items>"

    "<dialogs><dialog guid='others' modeless='true'><container>"
    BOX("upright", "minItemHeight='100' maxItemHeight='100'") BOX("square", "minItemWidth='200' minItemHeight='100' maxItemHeight='100'")
    "<item guidRef='tool' dock='top'/>"
    "</container></dialog>"
    "<dialog guid='dialog' modeless='true' sendMouseWheelUnderCursor='true'><container>" ALL "</container></dialog>"
    "<dialog guid='popup' popUp='true' sendMouseWheelUnderCursor='true'><container>" ALL "</container></dialog></dialogs>"
    "<dockers><dockerData guid='panel' caption='Panel'>" ALL "</dockerData></dockers>"
    "<frame><container guid='Framework_MainFrame-layout' saveLayout='true'>"
    "<dockHost guid='panels' orientation='horizontal' categories='host+view+docker' dock='fill'>"
    "<dockHost guid='documents' orientation='horizontal' categories='host+view+document' dock='fill'/>"
    "</dockHost></container></frame>";

// Opens one container at a time and works its controls through the simulated display. The helpers
// for pointer and wheel call `Run`, so their effects are there when they return. A test sets
// fields of `source`, then calls `Change` or `Show` to make the controls read them.
class PictureControls : public FramesTest {
protected:
    PictureControls() {
        Load(pictureDocument);
        main = uiMgr.CreateMainFrame(Application().GetRootNode().GetNode(L"/uiConfig/frame"),
                                     manager.GetDataContext(), nullptr, false);
        EXPECT_TRUE(main && main->Show());
        main->GetVisual()->GetWindow()->SetWindowPos(nullptr, 0, 0, 1200, 1000,
                                                     SWP_NOZORDER | SWP_SHOWWINDOW);
        Run();
    }
    void Show(const wchar_t* where) {
        // `Element`, `Place`, `Close` and `IsOpen` refer to the container named here, so `Show`
        // has to come first.
        open = where;
        if (open == L"panel") {
            EXPECT_EQ(uiMgr.ShowDocker(where, manager.GetDataContext(), false, nullptr), where);
        } else if (open == L"popup") {
            launcher.uiManager = &uiMgr;
            launcher.launchSiteRect = CRect(100, 100, 160, 120);
            EXPECT_EQ(uiMgr.ShowPopupDialog(where, &launcher, false, false), where);
        } else {
            EXPECT_EQ(uiMgr.ShowDialog(where, manager.GetDataContext()), where);
        }
        Run();
    }
    void Close() {
        uiMgr.CloseDialog(WCmnUI_Guid(open), 0, manager.GetDataContext());
        Run();
    }
    bool IsOpen() { return uiMgr.IsFrameOpen(WCmnUI_Guid(open), manager.GetDataContext()); }
    void SetDpi(int dpi) {
        std::vector<DisplayMonitor> monitors = display.GetMonitors();
        for (DisplayMonitor& monitor : monitors) monitor.dpi = dpi;
        display.SetMonitors(monitors);
        Run();
    }

    Framework::UI::IPlatformElement* Element(const wchar_t* item) const {
        auto* const control = dynamic_cast<WItemBase*>(
            Framework::Internal::WUIDriver().GetItemInstance(WCmnUI_Guid(open), item));
        return control ? control->GetPlatformElement() : nullptr;
    }
    CRect Place(const wchar_t* item) const {
        auto* const element = Element(item);
        EXPECT_TRUE(element) << TmsPlatform::ToUtf8(item);
        // In screen coordinates, as the pointer functions expect. A missing element fails the test
        // but does not end it with a crash.
        return element ? element->ClientToScreen(element->GetRect()) : CRect();
    }
    void Press(CPoint point, int button = 1) {
        // Moves first and lets the control notice the pointer, as with a real mouse. The button
        // stays down until `Release`.
        display.MovePointer(point);
        Run();
        display.PressButton(button);
        Run();
    }
    void DragTo(CPoint point) {
        display.MovePointer(point);
        Run();
    }
    void Release(int button = 1) {
        display.ReleaseButton(button);
        Run();
    }
    void Wheel(int notches) {
        for (int i = 0; i < std::abs(notches); ++i) display.TurnWheel(notches > 0 ? 1 : -1);
        Run();
    }
    void Change(const wchar_t* property) {
        // Setting a field of `source` directly tells nobody. This announces the change under the
        // property's published name.
        source.UpdateListeners(property);
        Run();
    }
    void SetMarkers(std::initializer_list<Marker> list) {
        source.markers = MarkerList(list);
        Change(L"Markers");
    }
    // The ID depends on `id` alone, so `At(0, 0, 1).id` names marker 1 wherever it stands.
    static Marker At(double x, double y, uint8_t id) {
        Marker marker;
        marker.x = x, marker.y = y;
        marker.id.bytes[0] = id;
        return marker;
    }

    WMainFrame* main = nullptr;
    Str open;
    WBasePopupDialogOwner launcher;
    PicturesDS& source =
        dynamic_cast<PicturesDS&>(manager.GetDataContext()->GetDataSourceReference(L"PicturesDS"));
};

}  // namespace

// Runs the same steps in a panel, a dialog and a pop-up at 96 and 192 dpi, with the distances
// multiplied by `scale`. The source is reset in each round, because the previous one has changed
// it.
TEST_F(PictureControls, WorkInPanelsDialogsAndPopUpsAtAnyDensity) {
    for (const int scale : {1, 2}) {
        SetDpi(96 * scale);
        for (const wchar_t* where : {L"panel", L"dialog", L"popup"}) {
            SCOPED_TRACE(testing::Message() << TmsPlatform::ToUtf8(where) << " x " << scale);
            source.anchor = 0, source.value = 0.5, source.preset = L"ToFit";
            source.markers = MarkerList{At(0.5, 0.5, 1), At(0.9, 0.5, 2)};
            Show(where);
            const CRect marks = Place(L"marks"), slider = Place(L"slider"), anchors = Place(L"anchors");
            EXPECT_EQ(slider.Height(), 18 * scale);
            EXPECT_EQ(anchors.Size(), CSize(38 * scale, 38 * scale));
            EXPECT_EQ(Place(L"small").Size(), CSize(30 * scale, 30 * scale));

            // The positions 0 to 1 span the width less 6 pixels at each side. At scale 1, a width
            // of 212 leaves 200, so a quarter is 50 pixels and moves the marker from 0.5 to 0.75.
            const int quarter = (marks.Width() - 12 * scale) / 4;
            Press(marks.CenterPoint());
            DragTo(marks.CenterPoint() + CSize(quarter, 0));
            Release();
            EXPECT_NEAR(source.GetMarkers()[0].x, 0.75, 0.01);
            EXPECT_EQ(source.GetMarkers()[1].x, 0.9);
            // The track begins 3 pixels inside the slider. At scale 1 and a width of 206, the
            // press is at 3 + 200 / 4 = 53 pixels and gives 0.25.
            Press({slider.left + 3 * scale + (slider.Width() - 6 * scale) / 4, slider.CenterPoint().y});
            Release();
            EXPECT_NEAR(source.value, 0.25, 0.01);
            // The middle of the 38 pixels hits the center square. The squares count row by row
            // from 0, so it is number 4.
            Click(anchors.TopLeft() + CSize(19 * scale, 19 * scale));
            EXPECT_EQ(source.anchor, 4);
            EXPECT_EQ(display.GetPixel(Place(L"photo").CenterPoint()), SK_ColorBLUE);
            display.MovePointer(Place(L"view").CenterPoint());
            Run();
            Wheel(1);
            EXPECT_EQ(source.preset, L"Custom");

            // Optional: saves pictures for a look by eye, such as images-panel1.png and
            // images-panel1-dark.png, and checks nothing.
            if (const char* const folder = std::getenv("TMS_PICTURES"))
                for (const bool dark : {false, true}) {
                    Glazier::Schemes().Select(dark);
                    Run();
                    display.SavePng(std::string(folder) + "/images-" + TmsPlatform::ToUtf8(where) +
                                    std::to_string(scale) + (dark ? "-dark" : "") + ".png");
                }
            Glazier::Schemes().Select(false);
            Close();
        }
    }
    SetDpi(96);
}

TEST_F(PictureControls, AStaticImageReportsWhichHalfWasHit) {
    // Static, so that the function below can use it without a capture. It is cleared because it
    // outlives the test, which may be repeated.
    static std::wstring log;
    log.clear();
    TmsKernel::SetLog([](std::wstring_view text) { log += text; });
    Show(L"dialog");
    TmsKernel::SetLog(nullptr);
    // `WriteBgColor` must leave the one-way binding alone. A write to it would show up in the log
    // with its path.
    EXPECT_EQ(log.find(L"Path=Color"), log.npos) << "the color around the picture is not the user's input";
    const CRect photo = Place(L"photo");
    const CPoint top(photo.left + 20, photo.top + 5), bottom(photo.left + 20, photo.bottom - 5);
    display.DoubleClick(top, 2);
    display.AdvanceTime(1000);
    display.DoubleClick(top);
    display.AdvanceTime(1000);
    display.DoubleClick(bottom);
    Run();
    EXPECT_EQ(source.TakeLog(), L"top bottom ");

    Press(photo.CenterPoint());
    // `DoDragDropCross` returns only after the drop, so the moves have to be queued before it. The
    // move to `top` enters the photo, and the document binds no `onDragEnter`. The two entries
    // therefore come from the move to `bottom` and from the drop there.
    display.QueueStep([&] { display.MovePointer(top); });
    display.QueueStep([&] { display.MovePointer(bottom); });
    display.QueueStep([&] { display.ReleaseButton(); });
    EXPECT_EQ(Framework::DoDragDropCross(TmsClip::MimeDataView({{L"Own format", {1}}}), false),
              DWORD(DROPEFFECT_COPY));
    EXPECT_EQ(source.TakeLog(), L"bottom bottom ");

    // Without a valid picture or color, the background is shown.
    const SkColor ground = display.GetPixel(Place(L"photo").TopLeft() - CSize(1, 0));
    // An unknown name and a color of the wrong type both fall back to the background. The last
    // case shows that upper and lower case in the name make no difference.
    const struct {
        const wchar_t* picture;
        TmsUtils::Any color;
        SkColor shown;
    } cases[] = {{L"nobody", {}, ground},
                 {L"", Framework::Theme::ARGB(255, 255, 0, 0), SK_ColorRED},
                 {L"", 7, ground},
                 {L"PROBE", 7, SK_ColorBLUE}};
    for (const auto& [picture, color, shown] : cases) {
        source.picture = picture, source.color = color;
        source.UpdateListeners(L"Picture");
        Change(L"Color");
        EXPECT_EQ(display.GetPixel(top), shown) << TmsPlatform::ToUtf8(picture);
    }

    SkBitmap pixels;
    pixels.allocN32Pixels(32, 16);
    pixels.eraseColor(SK_ColorGREEN);
    const auto bitmap =
        TmsUtils::comlike_ptr<Framework::IBitmap>::Attach(Framework::ImageListBase::CreateNewBitmap());
    bitmap->SetBitmap(pixels);
    source.images->SetItem(L"small", bitmap.get());
    source.picture = L"small";
    Change(L"Picture");
    auto* const item = Framework::Internal::WUIDriver().GetItemInstance(WCmnUI_Guid(open), L"photo");
    EXPECT_EQ(item->GetLayoutProperties(CMNUI_DOCK_NONE).preferred, CSize(32, 16))
        << "it takes the size of its picture";
    EXPECT_EQ(display.GetPixel(photo.CenterPoint()), SK_ColorGREEN);
    // Fitted to the height of 40, the picture is 80 pixels wide. In a photo of 200 pixels it
    // begins at 60, so the point 20 pixels from the left shows the background.
    EXPECT_EQ(display.GetPixel(top), ground) << "the picture keeps its proportions";
}

TEST_F(PictureControls, AnImageIsZoomedAboutThePointerAndDragged) {
    Show(L"dialog");
    const CRect view = Place(L"view"), whole(CPoint(), view.Size());
    // Repaints the view first, because the photo and the slider also write `Probe::place`.
    const auto shown = [&] {
        Element(L"view")->Invalidate(CRect(), true);
        Run();
        return Probe::place;
    };
    const CPoint corner = view.TopLeft() + CSize(10, 10);
    display.MovePointer(corner);
    Run();
    Wheel(2);
    const CRect zoomed = shown();
    // Each notch scales by 1.2, and two give 1.44. The point 10 pixels from the corner would move
    // to 14.4, so the picture shifts by -4.4 to keep it there.
    EXPECT_NEAR(zoomed.Width(), view.Width() * 1.44, 1);
    EXPECT_NEAR(zoomed.left, 10 - 14.4, 2) << "the point under the pointer keeps its place";
    EXPECT_EQ(source.preset, L"Custom");
    Wheel(-2);
    EXPECT_NEAR(shown().left, 0, 1);
    EXPECT_NEAR(shown().Width(), view.Width(), 1);

    // Both drags work alike, although the second one begins soon after the first, like a double click.
    for (int i = 0; i < 2; ++i) {
        Press(corner);
        DragTo(corner + CSize(30, 20));
        Release();
        // The button is up, so this move must not shift the picture back.
        DragTo(corner);
        EXPECT_NEAR(shown().left, 30, 1);
        EXPECT_NEAR(shown().top, 20, 1);
        source.preset = L"ToFit";
        Change(L"Preset");
        EXPECT_EQ(shown(), whole);
    }

    // 1.2 to the power of 500 is about 4 times 10 to the power of 39, far beyond an int. The
    // rectangle must be limited and still cover the view on both sides.
    Wheel(500);
    EXPECT_GT(shown().Width(), 1'000'000);
    EXPECT_LT(Probe::place.left, 0);
    EXPECT_GT(Probe::place.right, view.Width());
    Wheel(-500);
    EXPECT_EQ(shown(), whole);
    Wheel(-100);
    EXPECT_NE(display.GetPixel(view.CenterPoint()), SK_ColorBLUE) << "the picture is too small to be visible";
}

TEST_F(PictureControls, AnImageSliderFollowsThePointerBeyondItsEnds) {
    Show(L"dialog");
    const CRect slider = Place(L"slider");
    const auto thumb = [&](int x) {
        // Looks for the left edge of the thumb at `x`: black at the border, white one pixel
        // further in.
        const CPoint top(slider.left + x, slider.top);
        return display.GetPixel(top) == SK_ColorBLACK && display.GetPixel(top + CSize(1, 1)) == SK_ColorWHITE;
    };
    const int track = slider.Width() - 6;
    // Halves are rounded up: a track of 195 puts the thumb for 0.5 at 98. Values outside 0 to 1
    // stop at the nearer end, and NaN counts as 0.
    const struct {
        double value;
        int left;
    } cases[] = {{0.5, (track + 1) / 2}, {0, 0}, {1, track}, {-3, 0}, {1e300, track}, {std::nan(""), 0}};
    for (const auto& [value, left] : cases) {
        source.value = value;
        Change(L"Value");
        EXPECT_TRUE(thumb(left)) << value;
    }
    source.value = 0;
    Change(L"Value");
    Press({slider.right - 10, slider.CenterPoint().y});
    // The thumb is centered on the pointer. Its left edge is 10 + 3 pixels from the right end, and
    // 6 of these are the thumb's own width, which leaves 7 of the track.
    EXPECT_NEAR(source.value, double(track - 7) / track, 0.001);
    DragTo({slider.right + 300, slider.top - 50});
    EXPECT_EQ(source.value, 1);
    DragTo({slider.left - 300, slider.top});
    EXPECT_EQ(source.value, 0);
    Release();
    EXPECT_EQ(source.TakeLog(), L"commit ");
    DragTo(slider.CenterPoint());
    EXPECT_EQ(source.value, 0);
    Press(slider.CenterPoint());
    Release();
    Press(slider.CenterPoint());
    DragTo({slider.right + 300, slider.top});
    Release();
    EXPECT_EQ(source.value, 1) << "even if the press comes soon after another one";
}

TEST_F(PictureControls, AnchorsAreSelectedByClicksOnTheirSquares) {
    Show(L"dialog");
    const CRect anchors = Place(L"anchors");
    const auto click = [&](int x, int y) {
        Click(anchors.TopLeft() + CSize(x, y));
        return source.anchor;
    };
    EXPECT_EQ(click(30, 6), 2);
    EXPECT_EQ(click(12, 12), 2) << "a click between the squares changes nothing";
    EXPECT_EQ(click(6, 30), 6);
    const CPoint chosen = anchors.TopLeft() + CSize(6, 30);
    // Takes the pointer away, so that the color read next is not that of a square under the
    // pointer.
    display.MovePointer(CPoint(1, 1));
    Run();
    const SkColor fill = display.GetPixel(chosen);
    EXPECT_EQ(fill, Glazier::SchemeColorAt(Glazier::Color_Text).ToSkColor());
    // The valid numbers are 0 to 8. Those next to them select no square.
    for (const int none : {-1, 9}) {
        source.anchor = none;
        Change(L"Anchor");
        EXPECT_NE(display.GetPixel(chosen), fill);
    }
    source.anchor = 6, source.enabled = 0;
    source.UpdateListeners(L"Anchor");
    Change(L"Enabled");
    EXPECT_NE(display.GetPixel(chosen), fill);
    EXPECT_EQ(click(30, 6), 6);
}

TEST_F(PictureControls, MarkersMoveAsTheSourceAllows) {
    Show(L"dialog");
    const CRect marks = Place(L"marks");
    const CPoint middle = marks.CenterPoint();
    const auto selected = [&] { return source.selection.Get<MarkerSelection>().size(); };
    for (const COLORREF color : {RGB(255, 0, 0), RGB(0, 255, 0)}) {
        Marker swatch = At(0.5, 0.5, 1);
        swatch.shape = Marker::Swatch, swatch.color = color;
        SetMarkers({swatch});
        EXPECT_EQ(display.GetPixel(middle), SkColorSetRGB(GetRValue(color), GetGValue(color), 0));
    }
    Marker off = At(0.5, 0.5, 1), hidden = At(0.5, 0.5, 2);
    off.enabled = false, hidden.hidden = true;
    // One link leads to a hidden marker and one to an ID that no marker has. Neither may disturb
    // the control.
    off.links = {{.target = hidden.id, .straight = true}, {.target = TmsUtils::Guid::Generate()}};
    SetMarkers({off, hidden, At(0.5, 0.5, 3)});

    source.constraint = TmsUtils::MakeDelegate<&PicturesDS::Constrain>(&source);
    Change(L"Constraint");
    Press(middle);
    Release();
    Press(middle);  // so soon that it counts as a double click
    // All three markers lie at the same point. The second press has taken the hidden one, which
    // can be dragged although it is not shown. The disabled one keeps its place.
    EXPECT_TRUE(source.selection.Get<MarkerSelection>().contains(hidden.id));
    DragTo(middle + CSize(20, 20));
    Release();
    EXPECT_GT(source.GetMarkers()[1].x, 0.5);
    EXPECT_EQ(source.GetMarkers()[1].y, 0.5);
    EXPECT_EQ(source.GetMarkers()[0], off);
    EXPECT_EQ(source.GetMarkers()[2].x, 0.5);
    EXPECT_EQ(selected(), 0u);
    EXPECT_EQ(source.TakeLog(), L"commit commit ");

    // All selected markers are dragged together, and stay selected.
    source.several = 1;
    Change(L"Several");
    SetMarkers({At(0.2, 0.5, 1), At(0.8, 0.5, 2)});
    // The pixel of the position 0.2: with a width of 212, it is 6 + 200 / 5 = 46 from the left.
    Press({marks.left + 6 + (marks.Width() - 12) / 5, middle.y});
    // The selection changes while the button is down, and includes the ID 9 without a marker. The
    // drag must take up both markers, and the unknown ID must survive in the selection.
    source.selection = MarkerSelection{At(0, 0, 1).id, At(0, 0, 2).id, At(0, 0, 9).id};
    Change(L"Selection");
    DragTo(middle);
    Release();
    // The distance is 0.8 - 0.2. The pointer moves by 0.3, which would take the second marker to
    // 1.1, yet the distance must hold.
    EXPECT_NEAR(source.GetMarkers()[1].x - source.GetMarkers()[0].x, 0.6, 1e-9);
    EXPECT_EQ(selected(), 3u);
    SetMarkers({At(0.5, 0.5, 1), At(0.8, 0.5, 2)});
    Press(middle);
    source.markers = MarkerList{At(0.5, 0.5, 1)};
    source.UpdateListeners(L"Markers");
    DragTo(middle + CSize(5, 0));
    Release();
    EXPECT_EQ(source.GetMarkers().size(), 1u) << "the deleted marker is not restored";
    display.AdvanceTime(1000);
    source.TakeLog();

    source.newMarker = TmsUtils::MakeDelegate<&PicturesDS::AddMarker>(&source);
    Change(L"NewMarker");
    SetMarkers({});
    Press(middle);
    EXPECT_EQ(selected(), 1u) << "the new marker is selected at once";
    Release();
    display.AdvanceTime(1000);
    display.DoubleClick(middle);
    Run();
    // The first press creates a marker. The first click of the double click hits that marker and
    // only commits. The second click asks for another one, with a modifier of its own.
    EXPECT_EQ(source.TakeLog(), L"new 256 commit commit new 16384 commit ");
    Press(middle, 2);
    Release(2);
    display.Key(VK_DELETE);
    Run();
    Wheel(-1);
    EXPECT_EQ(source.TakeLog(), L"new 512 commit delete zoom 0.50 0.50 -1 ");
}

TEST_F(PictureControls, CanBeVerticalAndKeepTheirAspectRatio) {
    Show(L"others");
    const CRect upright = Place(L"upright"), square = Place(L"square");
    EXPECT_EQ(upright.Width(), 18);
    Press({upright.CenterPoint().x, upright.bottom - 5});
    // The value 0 is at the top. With a height of 100, the target is 3 + 23 = 26 pixels down, and
    // 23 / 94 is close to 0.25. The pointer may leave the slider sideways.
    DragTo({upright.right + 50, upright.top + 3 + (upright.Height() - 6) / 4});
    Release();
    EXPECT_NEAR(source.value, 0.25, 0.01);

    SetMarkers({At(0, 0.5, 1), At(1, 0.5, 2)});
    // An aspect ratio of 1 makes the range as wide as it is high. For a height of 100 this is 88,
    // so the positions 0 and 1 lie 44 pixels from the center.
    const int half = (square.Height() - 12) / 2;
    for (const int side : {-1, 1})
        EXPECT_EQ(display.GetPixel(square.CenterPoint() + CSize(side * half, 0)), SK_ColorWHITE) << side;
    EXPECT_GT(Place(L"tool").Width(), 0);
}

TEST_F(PictureControls, MarkersIgnoreInvalidValuesAndSizes) {
    Show(L"dialog");
    const CRect marks = Place(L"marks");
    SetMarkers({At(0.5, 0.5, 1), At(1e300, std::nan(""), 2)});
    Press(marks.CenterPoint());
    // The size changes during the drag, first to nothing and then to 12 x 12, which the margins of
    // 6 pixels use up. Neither leaves a range to divide the movement by, and the marker must stay.
    Element(L"marks")->SetRect(CRect(0, 0, 0, 0));
    DragTo(marks.CenterPoint() + CSize(5, 5));
    Element(L"marks")->SetRect(CRect(0, 0, 12, 12));
    DragTo(marks.CenterPoint() + CSize(9, 9));
    Release();
    EXPECT_EQ(source.GetMarkers()[0].x, 0.5);
    Close();

    // A number fits none of these properties, so the control has to do without markers and
    // handlers.
    source.markers = source.selection = source.constraint = source.newMarker = 7;
    Show(L"dialog");
    Press(marks.CenterPoint());
    DragTo(marks.CenterPoint() + CSize(5, 5));
    Release();
    // One commit is from the first drag, the other from this one, which had no marker to move.
    EXPECT_EQ(source.TakeLog(), L"commit commit ");
}

// The source closes the dialog as soon as one of its methods is called or one of its values is set.
TEST_F(PictureControls, MayBeDestroyedByTheirEvents) {
    const auto press = [&](CPoint point) {
        Press(point);
        DragTo(point + CSize(3, 3));
        Release();
    };
    const auto turn = [&](CPoint point) {
        DragTo(point);
        Wheel(2);
    };
    const auto doubleClick = [&](CPoint point) {
        display.DoubleClick(point);
        Run();
    };
    source.constraint = TmsUtils::MakeDelegate<&PicturesDS::Constrain>(&source);
    const struct {
        const wchar_t* item;
        std::function<void(CPoint)> act;
        // True: the marker is already selected, so pressing it does not change the selection. The data source
        // then closes the dialog during the drag, when `Constrain` is called, instead of at the press.
        bool isSelectionKept = false;
    } cases[] = {{L"photo", doubleClick}, {L"view", turn},         {L"view", press},
                 {L"slider", press},      {L"anchors", press},     {L"marks", turn},
                 {L"marks", press},       {L"marks", press, true}, {L"marks", doubleClick}};
    for (const auto& [item, act, isSelectionKept] : cases) {
        SCOPED_TRACE(TmsPlatform::ToUtf8(item));
        // Values that the action at the center changes: the slider goes from 0.9 to 0.5 and the
        // anchor from 0 to 4. Without a change, nothing might be written and the dialog would stay
        // open.
        source.preset = L"ToFit", source.value = 0.9, source.anchor = 0, source.several = isSelectionKept;
        source.markers = MarkerList{At(0.5, 0.5, 1)};
        source.selection = isSelectionKept ? MarkerSelection{At(0, 0, 1).id} : MarkerSelection();
        Show(L"dialog");
        // Runs while the control is still handling its event, so the control must bear being
        // closed in the middle of it.
        source.onCall = [&] { uiMgr.CloseDialog(L"dialog", 0, manager.GetDataContext()); };
        act(Place(item).CenterPoint());
        // Also proves that the action has reached the source, since `onCall` is what closes the
        // dialog.
        EXPECT_FALSE(IsOpen());
        // Drops a call that was not used up, so that it cannot close the dialog of the next round.
        source.onCall = nullptr;
        display.AdvanceTime(1000);
    }
}
