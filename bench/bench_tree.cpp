// Measures the treeControl with 100,000 items: 1,000 parents with 99 children each.

#include "bench/own-dialog.h"
#include "bench/report.h"
#include "controls/grids/TreeCtrl.h"

#include <cstdio>

namespace {

using Str = TmsStringT<wchar_t>;

class BranchesDS : public DataSource<BranchesDS> {
public:
    void FillDataSourceMap() {
        RegisterReadWriteProperty<&BranchesDS::GetItems, &BranchesDS::SetItems>(L"Items");
        RegisterReadWriteProperty<&BranchesDS::GetTemplates, &BranchesDS::SetItems>(L"Templates");
        RegisterReadWriteProperty<&BranchesDS::GetChecked, &BranchesDS::SetChecked>(L"Checked");
    }
    WXmlNode GetItems() { return items.GetRootNode(); }
    WXmlNode GetTemplates() { return templates.GetRootNode(); }
    // A two-way binding needs a setter, but whatever the tree writes back is dropped, so the
    // documents stay as `load` filled them. It serves both items and templates.
    void SetItems(const WXmlNode&) {}
    WXmlNode GetChecked() { return {}; }
    // Only counts the calls; `main` uses the count to make sure that the key presses had an
    // effect.
    void SetChecked(const WXmlNode&) { ++told; }

    WXmlDoc items, templates;
    int told = 0;
};
DataSourceFactory<BranchesDS> branchesFactory(L"frame");

// Joined with the neighbouring literals by the compiler, so `name` and `path` must be wide string
// literals.
#define BRANCHES(name, path) \
    name L"='*Bind(DataSource=BranchesDS;Path=" path L";BindType=TwoWay;UpdateType=Immediate)' "

}  // namespace

int main() {
    OwnDialog program(
        L"<itemData guid='tree' type='treeControl' showCheckBoxes='1' " BRANCHES(L"items", L"Items")
            BRANCHES(L"templates", L"Templates") BRANCHES(L"changedCheckedItems", L"Checked") L"/>",
        L"<item guidRef='tree' dock='fill'/>");
    program.Open();
    auto& tree = program.GetItem<WCmnUI_TreeCtrl>(L"tree");
    auto& source = program.GetSource<BranchesDS>(L"BranchesDS");
    tree.GetTopLevelParent()->SetWindowPos(nullptr, 0, 0, 620, 860, SWP_NOZORDER);
    program.Run();

    // Writes 1,000 parents with 99 children each, 100,000 items in all. The guids depend only on
    // the numbers, so a second call with another word gives the same items new texts. Building and
    // parsing the XML happens before `Measure` starts its clock.
    const auto load = [&](const wchar_t* word) {
        Str rows;
        for (int parent = 0; parent < 1000; ++parent) {
            rows += Str::Format(L"<itemData guid='p%d' text='Parent %d'>", parent, parent);
            for (int i = 1; i < 100; ++i)
                rows +=
                    Str::Format(L"<itemData guid='%d-%d' text='%s %d' template='t'/>", parent, i, word, i);
            rows += L"</itemData>";
        }
        source.items.LoadFromString(L"<items>" + rows + L"</items>");
        source.UpdateListeners(L"Items");
    };
    // The children name this template with template='t'; the parents have none. It is announced
    // before the items that use it.
    source.templates.LoadFromString(
        L"<t><i name='t'><container><itemData type='button'/><itemData "
        L"type='button' visible='selectedOnly'/></container></i></t>");
    source.UpdateListeners(L"Templates");
    load(L"Item");
    Measure("100,000 items filled", 1, 500, [&](int) { program.Run(); });
    load(L"Renamed");
    Measure("100,000 items given new names", 1, 500, [&](int) { program.Run(); });
    tree.UpdateWindow();
    // 100 pages down and 100 pages up. The whole window is invalidated each time, and
    // `UpdateWindow` paints it before the run ends.
    Measure("a page painted", 200, 2, [&](int i) {
        tree.SendMessage(WM_VSCROLL, i < 100 ? SB_PAGEDOWN : SB_PAGEUP);
        tree.Invalidate(FALSE);
        tree.UpdateWindow();
    });
    // The first child of the first parent. It is selected and focused, and the resulting messages
    // are handled, before the measurement begins.
    const HTREEITEM first = tree.GetNextItem(tree.GetNextItem(nullptr, TVGN_ROOT), TVGN_CHILD);
    tree.SelectItem(first);
    tree.SetFocus();
    program.Run();
    // The messages go straight to the tree and `Run` is not called, so the time covers only what
    // happens while they are handled.
    Measure("one changed item told", 100, 1, [&](int) {
        tree.SendMessage(WM_KEYDOWN, VK_SPACE);
        tree.SendMessage(WM_KEYUP, VK_SPACE);
    });
    // A tree that ignored the key would look very fast, so no call of `SetChecked` counts as a
    // failure.
    if (!source.told) std::puts("nothing was told"), areLimitsKept = false;
    return areLimitsKept ? 0 : 1;
}
