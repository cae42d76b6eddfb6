// Grids of cells, alone and in the pop-up of a cell combo, as a document describes them and a user picks from
// them.

#include "binding/List.h"
#include "core/PlatformCreators.h"
#include "frames/tests/framework.h"
#include "items/UIDriver.h"
#include "platform/bindery.h"
#include "xplatform/lists/CellCombo.h"
#include "xplatform/lists/GridPicker.h"

namespace {

using Framework::UI::Experimental::WCellCombo;
using Framework::UI::Experimental::WGridPicker;

// The list that all cells come from.
class CellsDS : public DataSource<CellsDS> {
public:
    CellsDS() { live = this; }
    ~CellsDS() { live = live == this ? nullptr : live; }
    void FillDataSourceMap() {
        RegisterProperty<&CellsDS::GetItems>(L"Items");
        RegisterReadWriteProperty<&CellsDS::GetCurrent, &CellsDS::SetCurrent>(L"Current");
        RegisterProperty<&CellsDS::GetGrid>(L"Grid");
        RegisterMethod<&CellsDS::OnApply>(L"OnApply");
        RegisterMethod<&CellsDS::OnOther>(L"OnOther");
    }
    static void SetCount(int count) {
        items = WCmnUI_List();
        for (int i = 0; i < count; ++i)
            items.AddItem(i == 2 ? L"" : TmsStringT<wchar_t>::Format(L"%d", i).c_str());
        if (live) live->UpdateListeners(L"Items");
    }
    WCmnUI_List GetItems() { return items; }
    CSize GetGrid() { return grid; }
    WCmnUI_ListItem GetCurrent() { return current; }
    void SetCurrent(const WCmnUI_ListItem& item) {
        current = item;
        log += L"=" + item.GetString();
        UpdateListeners(L"Current");
    }
    void OnApply() {
        log += L" apply";
        if (onApply) std::exchange(onApply, nullptr)();
    }
    void OnOther() { log += L" other"; }
    static std::wstring TakeLog() { return std::exchange(log, TmsStringT<wchar_t>()).c_str(); }

    static inline CellsDS* live = nullptr;
    static inline WCmnUI_List items;
    static inline WCmnUI_ListItem current;
    static inline CSize grid{4, 2};
    static inline TmsStringT<wchar_t> log;
    static inline std::function<void()> onApply;
};
const DataSourceFactory<CellsDS> cellsFactory(L"frame");

#define CELLS                                                              \
    " items='*Bind(DataSource=CellsDS;Path=Items)' "                       \
    "currentItem='*Bind(DataSource=CellsDS;Path=Current;BindType=TwoWay)'" \
    " gridSize='*Bind(DataSource=CellsDS;Path=Grid)' "

class Cells : public FramesTest {
protected:
    Cells() {
        auto& create = Framework::UI::Experimental::GetPlatformElementCreators().listBoxControl;
        if (!create) create = &Framework::UI::QtDetail::CreatePlatformListBoxControl;
        CellsDS::grid = CSize(4, 2);
        CellsDS::current = WCmnUI_ListItem();
        CellsDS::TakeLog();
        CellsDS::SetCount(8);
        Load(
            L"<items><controlResources><toolbar locked='0' hidden='0'/><menu locked='0' "
            L"hidden='0'/></controlResources>"
            "<itemData guid='grid' type='gridPickerEx'" CELLS
            "onItemSelected='*Bind(DataSource=CellsDS;Path=OnApply)'/>"
            "<itemData guid='combo' type='cellComboEx' cellSize='(20,12)' otherBtnText='More'" CELLS
            "onApply='*Bind(DataSource=CellsDS;Path=OnApply)' "
            "onInvokeOtherBtn='*Bind(DataSource=CellsDS;Path=OnOther)'/>"
            "</items><commandBars><commandBarData guid='bar'><toolbar><item "
            "guidRef='combo'/></toolbar></commandBarData></commandBars>"
            "<dialogs><dialog guid='window' modeless='true'><container guid='content'><toolbar guidRef='bar' "
            "dock='top'/>"
            "<item guidRef='grid' dock='left'/></container></dialog>"
            "<dialog guid='second' modeless='true'><container guid='inner'><item guidRef='combo' "
            "dock='top'/></container></dialog>"
            "</dialogs>");
    }
    void Show(const wchar_t* dialog) {
        uiMgr.ShowDialog(dialog, manager.GetDataContext());
        Run();
    }
    template <class Item>
    static Item* Find(const wchar_t* container, const wchar_t* item) {
        return dynamic_cast<Item*>(Framework::Internal::WUIDriver().GetItemInstance(container, item));
    }
    static CRect Place(_ICmnUI_UIItem* item) {
        auto* const control = dynamic_cast<Framework::UI::Experimental::WItemBase*>(item);
        auto* const element = control ? control->GetPlatformElement() : nullptr;
        return element ? element->ClientToScreen(element->GetRect()) : CRect();
    }
    // The middle of a cell as wide as the picture with its margin, and the line after it.
    static CPoint Cell(const CRect& grid, int column, int row, CSize cell) {
        return {grid.left + column * (cell.cx + 7) + cell.cx / 2,
                grid.top + row * (cell.cy + 7) + cell.cy / 2};
    }

    HeadlessDisplay& user = HeadlessDisplay::Get();
};

}  // namespace

TEST_F(Cells, APickerTakesTheCellThatIsClickedOrChosenByKeys) {
    Show(L"window");
    WGridPicker* const picker = Find<WGridPicker>(L"content", L"grid");
    ASSERT_TRUE(picker);
    const CRect grid = Place(picker);
    EXPECT_EQ(grid.Width(), 98);
    Click(Cell(grid, 1, 1, {16, 16}));
    EXPECT_EQ(CellsDS::TakeLog(), L"=5 apply");
    Click(Cell(grid, 2, 0, {16, 16}));
    EXPECT_EQ(CellsDS::TakeLog(), L"") << "a cell without text and picture";
    user.Key(VK_LEFT);
    user.Key(VK_RETURN);
    Run();
    EXPECT_EQ(CellsDS::TakeLog(), L"=4 apply");
}
