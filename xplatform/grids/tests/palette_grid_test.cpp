// Palettes in a toolbar and a dialog: what a click, a drag and the wheel do to them, and how large they are.

#include "core/DragDrop.h"
#include "frames/tests/framework.h"
#include "items/UIDriver.h"
#include "platform/bindery.h"
#include "xplatform/grids/CrossPlatformPaletteGrid.h"

namespace {

using Framework::DropDataPtr;
using Framework::UI::Experimental::WCrossPlatformPaletteGrid;
using Str = TmsStringT<wchar_t>;

// Swatches named by their container and their place in it: "a0", "a1", ... "b0".
class SwatchesDS : public DataSource<SwatchesDS> {
public:
    SwatchesDS() { live = this; }
    ~SwatchesDS() { live = live == this ? nullptr : live; }
    void FillDataSourceMap() {
        RegisterProperty<&SwatchesDS::GetItems>(L"Items");
        RegisterReadWriteProperty<&SwatchesDS::GetSelection, &SwatchesDS::SetSelection>(L"Selection");
        RegisterProperty<&SwatchesDS::GetImages>(L"Images");
        RegisterProperty<&SwatchesDS::GetMultiSelect>(L"MultiSelect");
        RegisterProperty<&SwatchesDS::GetCellSize>(L"CellSize");
        RegisterMethod<&SwatchesDS::OnClick>(L"OnClick");
        RegisterMethod<&SwatchesDS::OnDoubleClick>(L"OnDoubleClick");
        RegisterMethod<&SwatchesDS::OnDelete>(L"OnDelete");
        RegisterMethod<&SwatchesDS::OnBeginDrag>(L"OnBeginDrag");
        RegisterMethod<&SwatchesDS::OnDrag>(L"OnDrag");
        RegisterMethod<&SwatchesDS::OnDrop>(L"OnDrop");
    }

    // The sizes of the containers. Every picture is blue.
    static void Fill(std::initializer_list<int> sizes) {
        WXmlDoc document;
        document.LoadFromString(L"<items/>");
        wchar_t letter = L'a';
        for (const int size : sizes) {
            const WXmlNode container = document.GetRootNode().CreateChild(L"container");
            for (int i = 0; i < size; ++i) {
                const WXmlNode item = container.CreateChild(L"itemData");
                item.Attribute(L"@guid").SetString(Str::Format(L"%c%d", letter, i));
                item.Attribute(L"@icon").SetString(L"x");
                item.Attribute(L"@image").SetString(L"blue");
            }
            ++letter;
        }
        items = document.GetRootNode();
        if (live) live->UpdateListeners(L"Items");
    }
    static void Select(const wchar_t* xml) {
        WXmlDoc document;
        document.LoadFromString(xml);
        selection = document.GetRootNode();
        if (live) live->UpdateListeners(L"Selection");
    }

    WXmlNode GetItems() { return items; }
    WXmlNode GetSelection() { return selection; }
    void SetSelection(const WXmlNode& node) {
        selection = node;
        UpdateListeners(L"Selection");
    }
    Framework::ImageList GetImages() {
        static const Framework::ImageList images = [] {
            SkBitmap pixels;
            pixels.allocN32Pixels(16, 16);
            pixels.eraseColor(SK_ColorBLUE);
            const auto blue = TmsUtils::comlike_ptr<Framework::IBitmap>::Attach(
                Framework::ImageListBase::CreateNewBitmap());
            blue->SetBitmap(pixels);
            Framework::ImageList list(new Framework::ImageListBase);
            list->SetItem(L"blue", blue.get());
            return list;
        }();
        return images;
    }
    int GetMultiSelect() { return multiSelect; }
    CSize GetCellSize() { return cellSize; }
    void OnClick(TmsClr::OnSwatchClickData data, bool* handled) {
        log += Str::Format(L"%s:%x ", data.swatch.Attribute(L"@guid").GetString(), data.flags);
        clickRect = data.swatch.Attribute(L"@cellRect").GetRect();
        if (handled) *handled = true;
    }
    void OnDoubleClick() { log += L"double "; }
    void OnDelete() { log += L"delete "; }
    void OnBeginDrag(WXmlNode node) {
        log += Str::Format(L"drag %s ", node.Attribute(L"@guid").GetString());
        if (onDrag) onDrag();
    }
    void OnDrag(DropDataPtr data) { Note(L"over", data); }
    void OnDrop(DropDataPtr data) { Note(L"drop", data); }
    static void Note(const wchar_t* what, const DropDataPtr& data) {
        data->effect = effect;
        log += Str::Format(L"%s %s %s ", what, data->target.Attribute(L"@guid").GetString(), data->position);
    }

    static std::wstring TakeLog() { return std::exchange(log, Str()).c_str(); }
    static std::wstring Selected() {
        std::wstring names;
        for (const WXmlNode& item : selection.GetNodes(L"descendant-or-self::itemData"))
            names += item.Attribute(L"@guid").GetString().ToStdString() + L" ";
        return names;
    }

    static inline SwatchesDS* live = nullptr;
    static inline WXmlNode items, selection;
    static inline Str log;
    static inline int multiSelect = 0;
    static inline CSize cellSize{16, 16};
    static inline CRect clickRect;
    static inline DWORD effect = DROPEFFECT_COPY;
    static inline std::function<void()> onDrag;
};
const DataSourceFactory<SwatchesDS> swatchesFactory(L"frame");

#define BIND_SWATCHES(PATH) "'*Bind(DataSource=SwatchesDS;Path=" PATH ")' "
#define BIND_SWATCHES_NOW(PATH) "'*Bind(DataSource=SwatchesDS;Path=" PATH ";UpdateType=Immediate)' "
#define SWATCHES \
    "type='paletteGridEx' caption='Colours' items=" BIND_SWATCHES("Items")                           \
    "selectedItems='*Bind(DataSource=SwatchesDS;Path=Selection;BindType=TwoWay;UpdateType=Immediate)' " \
    "imageList=" BIND_SWATCHES("Images") "multiSelect=" BIND_SWATCHES("MultiSelect")                 \
    "cellSize=" BIND_SWATCHES("CellSize") "onClick=" BIND_SWATCHES_NOW("OnClick")                    \
    "onDoubleClick=" BIND_SWATCHES_NOW("OnDoubleClick") "onDeleteKey=" BIND_SWATCHES_NOW("OnDelete") \
    "onBeginDrag=" BIND_SWATCHES_NOW("OnBeginDrag") "onDragOver=" BIND_SWATCHES_NOW("OnDrag")        \
    "onDrop=" BIND_SWATCHES_NOW("OnDrop")

class PaletteGridExTest : public FramesTest {
protected:
    PaletteGridExTest() {
        SwatchesDS::multiSelect = 0;
        SwatchesDS::cellSize = {16, 16};
        SwatchesDS::effect = DROPEFFECT_COPY;
        SwatchesDS::onDrag = nullptr;
        SwatchesDS::TakeLog();
        SwatchesDS::Select(L"<container/>");
        SwatchesDS::Fill({25, 8});
    }
    void Show() {
        Load(
            L"<items><controlResources><toolbar locked='0' hidden='0'/><menu locked='0' hidden='0'/>"
            "</controlResources><itemData guid='grid' maxRows='2' columnsCount='10' " SWATCHES
            "/>"
            "<itemData guid='strip' wrap='0' " SWATCHES
            "/></items>"
            "<commandBars><commandBarData guid='bar'><toolbar><item "
            "guidRef='strip'/></toolbar></commandBarData>"
            "</commandBars><dialogs><dialog guid='window' modeless='true'><container guid='content'>"
            "<toolbar guidRef='bar' dock='top'/><item guidRef='grid' "
            "dock='left'/></container></dialog></dialogs>");
        uiMgr.ShowDialog(L"window", manager.GetDataContext());
        Run();
    }
    static WCrossPlatformPaletteGrid* Grid(const wchar_t* container = L"window",
                                           const wchar_t* item = L"grid") {
        return dynamic_cast<WCrossPlatformPaletteGrid*>(
            Framework::Internal::WUIDriver().GetItemInstance(container, item));
    }
    static CRect Place(WCrossPlatformPaletteGrid* grid) {
        auto* const element = grid ? grid->GetPlatformElement() : nullptr;
        return element ? element->ClientToScreen(element->GetRect()) : CRect();
    }
    static CPoint Cell(int column, int row) {
        return Place(Grid()).TopLeft() + CSize(9 + column * 17, 9 + row * 17);
    }
    void MoveTo(CPoint point) {
        display.MovePointer(point);
        Run();
    }
    void Press(CPoint point, int key = 0) {
        if (key) display.PressKey(key);
        Click(point);
        if (key) display.ReleaseKey(key);
        Run(2000);
    }
};

}  // namespace

TEST_F(PaletteGridExTest, TenColumnsStayTenWithAScrollBar) {
    Show();
    const CRect place = Place(Grid());
    EXPECT_EQ(place.Width(), 171);
    EXPECT_EQ(place.Height(), 35);
    EXPECT_EQ(display.GetPixel(Cell(9, 1)), SK_ColorBLUE);
    Press(Cell(9, 1));
    EXPECT_EQ(SwatchesDS::Selected(), L"a19 ");
    display.MovePointer(Cell(3, 0));
    display.TurnWheel(-1);
    Run();
    Press(Cell(3, 1));
    EXPECT_EQ(SwatchesDS::Selected(), L"b3 ") << "the last line";
    SwatchesDS::Fill({12});
    Run();
    EXPECT_EQ(Grid()->GetLayoutRect().Size(), CSize(171, 35)) << "no bar is needed";
}

TEST_F(PaletteGridExTest, AClickNamesTheSwatchThatWasPressed) {
    Show();
    Click(Cell(2, 0));
    EXPECT_EQ(SwatchesDS::Selected(), L"a2 ");
    const CPoint corner = Place(Grid()).TopLeft();
    EXPECT_EQ(SwatchesDS::clickRect, CRect(corner + CSize(35, 5), CSize(16, 12)));
    display.TurnWheel(-1);
    Run(2000);
    EXPECT_EQ(SwatchesDS::TakeLog(), L"a2:1100 a2:2100 ") << "also the late one, after the wheel";
    EXPECT_EQ(SwatchesDS::Selected(), L"a2 ");
    display.DoubleClick(Cell(0, 1));
    Run(2000);
    EXPECT_EQ(SwatchesDS::TakeLog(), L"b0:1100 b0:4100 double ");
    display.Key(VK_DELETE, {VK_SHIFT});
    Run();
    EXPECT_EQ(SwatchesDS::TakeLog(), L"delete ");
    SwatchesDS::items.GetNode(L"container/itemData[@guid='b1']").Attribute(L"@icon").Delete();
    Press(Cell(1, 1));
    EXPECT_EQ(SwatchesDS::Selected(), L"") << "one without icon empties the selection";
}

TEST_F(PaletteGridExTest, ModifiersSelectSeveral) {
    SwatchesDS::multiSelect = 1;
    Show();
    const struct {
        CPoint cell;
        int key;
        std::wstring_view selected;
    } cases[] = {
        {{2, 0}, 0, L"a2 "},          {{4, 0}, VK_CONTROL, L"a2 a4 "},
        {{2, 0}, VK_CONTROL, L"a4 "}, {{1, 0}, VK_SHIFT, L"a1 a2 a3 a4 "},
        {{2, 0}, 0, L"a2 "},
    };
    for (const auto& [cell, key, selected] : cases) {
        Press(Cell(cell.x, cell.y), key);
        EXPECT_EQ(SwatchesDS::Selected(), selected);
    }
    // A press on one of several keeps all of them for a drag.
    Press(Cell(3, 0), VK_CONTROL);
    SwatchesDS::onDrag = [] { EXPECT_EQ(SwatchesDS::Selected(), L"a3 a2 "); };
    SwatchesDS::TakeLog();
    display.MovePointer(Cell(2, 0));
    display.PressButton();
    Run();
    MoveTo(Cell(5, 0));
    display.ReleaseButton();
    Run();
    EXPECT_EQ(SwatchesDS::TakeLog(), L"drag a2 ");
    EXPECT_EQ(SwatchesDS::Selected(), L"a3 a2 ");
}

TEST_F(PaletteGridExTest, ABarShowsWhereADropGoes) {
    SwatchesDS::Fill({4});
    Show();
    const SkColor marker = Glazier::SchemeColorAt(Glazier::Color_DropMarker).ToSkColor();
    const CPoint left = Cell(1, 0) - CSize(6, 0);
    SwatchesDS::onDrag = [&] {
        display.Then([&] { display.MovePointer(left - CSize(1, 0)); });
        display.Then([&] { display.MovePointer(left); });
        display.Then([&] { EXPECT_EQ(display.GetPixel(left - CSize(2, 0)), marker); });
        display.Then([&] { display.MovePointer(Cell(2, 0) + CSize(5, 0)); });
        display.Then([&] { display.ReleaseButton(); });
        Framework::DoDragDrop(TmsClip::MimeDataView({{L"test", {1}}}), false);
    };
    display.MovePointer(Cell(0, 0));
    display.PressButton();
    Run();
    MoveTo(Cell(0, 0) + CSize(6, 0));
    const std::wstring log = SwatchesDS::TakeLog();
    EXPECT_NE(log.find(L"over a1 left"), log.npos);
    EXPECT_TRUE(log.ends_with(L"drop a2 right "));
    EXPECT_NE(display.GetPixel(left - CSize(2, 0)), marker);
}

TEST_F(PaletteGridExTest, BadSizesDrawNothing) {
    SwatchesDS::cellSize = {-1, -1};
    Show();
    Press(Place(Grid()).CenterPoint());
    EXPECT_EQ(SwatchesDS::TakeLog(), L"");
    EXPECT_EQ(SwatchesDS::Selected(), L"");
}
