// The classic tree. 100,000 items, in 1,000 parents: filled in 0.5 s, a page painted in 2 ms, one changed
// item told in 1 ms.

#include "bench/report.h"
#include "binding/IDataContext.h"
#include "controls/grids/TreeCtrl.h"
#include "core/AppFrameWrkMgr.h"
#include "core/FrameWorkMgrPriv.h"
#include "frames/UserInterfaceMgr.h"
#include "items/UIDriver.h"
#include "platform/bindery.h"
#include "platform/display.h"
#include "uiconfig/AppUIConfig.h"
#include "uiconfig/UserUIConfig.h"

#include <chrono>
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
    void SetItems(const WXmlNode&) {}
    WXmlNode GetChecked() { return {}; }
    void SetChecked(const WXmlNode&) { ++told; }

    WXmlDoc items, templates;
    int told = 0;
};
DataSourceFactory<BranchesDS> branchesFactory(L"frame");

#define BRANCHES(name, path) \
    name L"='*Bind(DataSource=BranchesDS;Path=" path L";BindType=TwoWay;UpdateType=Immediate)' "

}  // namespace

int main() {
    HeadlessDisplay& display = HeadlessDisplay::Get();
    WAppFrameWrkMgr manager{nullptr};
    WUserInterfaceMgr& uiMgr = *manager.GetFrameWorkMgrPriv()->GetUIMgr();
    manager.GetFrameWorkMgrPriv()->GetAppUIConfig().GetDoc().LoadFromString(
        L"<uiConfig><items><itemData guid='tree' type='treeControl' showCheckBoxes='1' " BRANCHES(L"items", L"Items")
            BRANCHES(L"templates", L"Templates") BRANCHES(L"changedCheckedItems", L"Checked")
                L"/></items><dialogs><dialog guid='window' modeless='true'><container guid='content'>"
                L"<item guidRef='tree' dock='fill'/></container></dialog></dialogs></uiConfig>");
    manager.GetFrameWorkMgrPriv()->GetUserUIConfig().GetDoc().LoadFromString(L"<uiConfig/>");
    manager.StartupFinished();
    uiMgr.ShowDialog(L"window", manager.GetDataContext());
    const auto run = [&] {
        display.Run();
        uiMgr.OnIdleUpdate();
        display.Run();
    };
    run();
    auto& tree =
        dynamic_cast<WCmnUI_TreeCtrl&>(*Framework::Internal::WUIDriver().GetItemInstance(L"window", L"tree"));
    auto& source = dynamic_cast<BranchesDS&>(manager.GetDataContext()->GetDataSourceReference(L"BranchesDS"));
    tree.GetTopLevelParent()->SetWindowPos(nullptr, 0, 0, 620, 860, SWP_NOZORDER);
    run();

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
    source.templates.LoadFromString(
        L"<t><i name='t'><container><itemData type='button'/><itemData "
        L"type='button' visible='selectedOnly'/></container></i></t>");
    source.UpdateListeners(L"Templates");
    load(L"Item");
    Measure("100,000 items filled", 1, 500, [&](int) { run(); });
    load(L"Renamed");
    Measure("100,000 items given new names", 1, 500, [&](int) { run(); });
    tree.UpdateWindow();
    Measure("a page painted", 200, 2, [&](int i) {
        tree.SendMessage(WM_VSCROLL, i < 100 ? SB_PAGEDOWN : SB_PAGEUP);
        tree.Invalidate(FALSE);
        tree.UpdateWindow();
    });
    const HTREEITEM first = tree.GetNextItem(tree.GetNextItem(nullptr, TVGN_ROOT), TVGN_CHILD);
    tree.SelectItem(first);
    tree.SetFocus();
    run();
    Measure("one changed item told", 100, 1, [&](int) {
        tree.SendMessage(WM_KEYDOWN, VK_SPACE);
        tree.SendMessage(WM_KEYUP, VK_SPACE);
    });
    if (!source.told) std::puts("nothing was told"), allKept = false;
    uiMgr.CloseAllFrames();
    display.Reset();
    return allKept ? 0 : 1;
}
