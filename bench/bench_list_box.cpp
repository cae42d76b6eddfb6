// Measures the listBox: scrolling a million virtual rows, and painting, pointer moves and selection with
// 100,000 rows in 100 groups.

#include "bench/own-dialog.h"
#include "bench/report.h"
#include "controls/ListBox.h"

#include <chrono>
#include <fstream>

namespace {

using Str = TmsStringT<wchar_t>;

// Feeds a listBox from this data source and times scrolling, painting, pointer moves and
// selection. For virtual rows the list gets delegates for the count and for a row by number, and
// MakeRow builds a row on request; otherwise it reads the nodes of items. The list writes its
// selection back through SetSelection, which counts the writes. main uses one Program after
// another: composite rows, virtual rows, then a document with groups.
class RowsDS : public DataSource<RowsDS> {
public:
    using Row = unsigned long long;

    void FillDataSourceMap() {
        RegisterReadWriteProperty<&RowsDS::GetItems, &RowsDS::SetItems>(L"Items");
        RegisterReadWriteProperty<&RowsDS::GetSelection, &RowsDS::SetSelection>(L"Selection");
        RegisterProperty<&RowsDS::GetCount>(L"Count");
        RegisterProperty<&RowsDS::GetItem>(L"Item");
    }
    WXmlNode GetItems() { return items.GetRootNode(); }
    // A read-write property is registered with a setter, but a write to Items is dropped.
    void SetItems(const WXmlNode&) {}
    WXmlNode GetSelection() { return selection; }
    void SetSelection(const WXmlNode& node) {
        selection = node;
        ++writes;
    }
    TmsUtils::Any GetCount() {
        return TmsUtils::Delegate<Row()>(this, [](void*) -> Row { return 1'000'000; });
    }
    // MakeRow is static and gets this object back as a void pointer, which it casts to reach
    // scratch.
    TmsUtils::Any GetItem() { return TmsUtils::Delegate<WXmlNode(Row)>(this, &MakeRow); }

    static WXmlNode MakeRow(void* self, Row number) {
        const WXmlNode row = static_cast<RowsDS*>(self)->scratch.CreateNode(L"itemData");
        row.Attribute(L"@type").SetString(L"listItemComposite");
        // Adds one part of the row and returns it, so that the caller can set the attribute that
        // differs: a guid for the icon, a text for the captions.
        const auto add = [&](const wchar_t* type, const wchar_t* dock) {
            const WXmlNode part = row.CreateChild(L"itemData");
            part.Attribute(L"@type").SetString(type);
            part.Attribute(L"@dock").SetString(dock);
            return part;
        };
        add(L"listItemStaticIcon", L"left").Attribute(L"@guid").SetString(L"guid://icon");
        add(L"caption", L"").Attribute(L"@text").SetString(Str::Format(L"Row %d", static_cast<int>(number)));
        add(L"caption", L"right").Attribute(L"@text").SetString(L"text");
        return row;
    }

    WXmlDoc items, scratch;
    WXmlNode selection;
    int writes = 0;
};
DataSourceFactory<RowsDS> rowsFactory(L"frame");

// Adjacent literals are joined, so both arguments must be wide string literals. ROWS(L"items",
// L"Items") gives items='*Bind(DataSource=RowsDS;Path=Items;BindType=TwoWay;UpdateType=Immediate)'
// and a space, which lets calls follow each other.
#define ROWS(name, path) \
    name L"='*Bind(DataSource=RowsDS;Path=" path L";BindType=TwoWay;UpdateType=Immediate)' "

class Program : public OwnDialog {
public:
    explicit Program(const wchar_t* attributes)
        : OwnDialog(Str::Format(L"<itemData guid='list' type='listBox' customSize='(600,800)' iconSize='20' "
                                L"multipleSelect='1' %s/>",
                                attributes),
                    L"<item guidRef='list' dock='top'/>") {
        Open();
    }

    WListBox& List() { return GetItem<WListBox>(L"list"); }

    RowsDS& source = GetSource<RowsDS>(L"RowsDS");
};

template <class F>
double Seconds(int times, F&& run) {
    const auto start = std::chrono::steady_clock::now();
    for (int i = 0; i < times; ++i) run(i);
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count() / times;
}

double MemoryInMiB() {
    std::ifstream file("/proc/self/statm");
    long all = 0, resident = 0, shared = 0;
    file >> all >> resident >> shared;
    // The second field counts resident pages, so 10,240 of them give 40 MiB.
    return static_cast<double>(resident) * 4096 / (1 << 20);
}

double Pages(Program& program) {
    WListBox& list = program.List();
    CRect client;
    list.GetClientRect(&client);
    // SendMessage returns after the list has handled the scrolling, and UpdateWindow paints at
    // once, so each pass includes the painting of one page. A mean of 0.0005 s becomes 2,000 pages
    // a second.
    return 1 / Seconds(1000, [&](int) {
               list.SendMessage(LVM_SCROLL, 0, client.Height());
               list.UpdateWindow();
           });
}

}  // namespace

int main() {
    {
        Program program(ROWS(L"virtualSize", L"Count") ROWS(L"virtualIndexToItem", L"Item")
                            ROWS(L"currentSelection", L"Selection") L"navigableItemMode='composite'");
        Report("pages of composite rows", Pages(program), "a second");
        // Read in the first block, before the 100,000 rows exist, since the value covers the whole
        // process.
        Report("memory", MemoryInMiB(), "MiB", AtMost(40));
    }
    {
        Program program(ROWS(L"virtualSize", L"Count") ROWS(L"virtualIndexToItem", L"Item")
                            ROWS(L"currentSelection", L"Selection"));
        Report("pages of virtual rows", Pages(program), "a second");
        const double all = Seconds(1, [&](int) {
            program.List().SetFocus();
            program.display.Key('A', {VK_CONTROL});
            program.display.Run();
        });
        Report("Ctrl+A in a million virtual rows", all, "s");
    }
    {
        Program program(ROWS(L"items", L"Items") ROWS(L"currentSelection", L"Selection"));
        Str rows;
        for (int group = 0; group < 100; ++group) {
            rows += Str::Format(L"<itemData guid='g%d' text='Group'><container>", group);
            // The guid continues over the groups, so it is unique: row 5 of group 2 gets 2005.
            for (int i = 0; i < 1000; ++i)
                rows += Str::Format(L"<itemData guid='%d' text='Row %d' icon='guid://icon'/>",
                                    group * 1000 + i, i);
            rows += L"</container></itemData>";
        }
        program.source.items.LoadFromString(L"<items>" + rows + L"</items>");
        // The dialog was opened without rows and the document is already loaded, so only handing
        // over the rows and showing them is timed.
        const double opening = Seconds(1, [&](int) {
            program.source.UpdateListeners(L"Items");
            program.Run();
        });
        Report("100,000 rows in 100 groups open", opening, "s", AtMost(1));
        WListBox& list = program.List();
        const double pages = Pages(program);
        Report("pages of rows in groups", pages, "a second", AtLeast(1500));
        const double repaint = 1000 * Seconds(100, [&](int) { list.Invalidate(FALSE), list.UpdateWindow(); });
        Report("repaint of rows in groups", repaint, "ms", AtMost(2));
        // y runs from 100 to 599 and then starts again, so the moves cross many rows and stay
        // within the list's height of 800.
        const double move = 1000 * Seconds(1000, [&](int i) {
                                list.SendMessage(WM_MOUSEMOVE, 0, MAKELPARAM(50, 100 + i % 500));
                            });
        Report("pointer move over rows in groups", move, "ms", AtMost(0.1));
        list.SetFocus();
        // Drops the writes made before, so that the limit of 1 applies to Ctrl+A alone.
        program.source.writes = 0;
        const double all = Seconds(1, [&](int) {
            program.display.Key('A', {VK_CONTROL});
            program.display.Run();
        });
        Report("Ctrl+A in 100,000 rows", all, "s", AtMost(0.1));
        Report("  writes of the selection", program.source.writes, "", AtMost(1));
    }
    return areLimitsKept ? 0 : 1;
}
