// The classic list of items of any height. 10,000 items of one to ten lines: a jump to the end, a step of a
// pixel in width and a page by key each stand painted within one frame, 16 ms.

#include "bench/report.h"
#include "binding/IDataContext.h"
#include "controls/grids/VariableItemListBox.h"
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

class NotesDS : public DataSource<NotesDS> {
public:
    void FillDataSourceMap() { RegisterProperty<&NotesDS::GetItems>(L"Items"); }
    WXmlNode GetItems() { return items.GetRootNode(); }

    WXmlDoc items;
};
DataSourceFactory<NotesDS> notesFactory(L"frame");

}  // namespace

int main() {
    constexpr double frame = 16;
    HeadlessDisplay& display = HeadlessDisplay::Get();
    WAppFrameWrkMgr manager{nullptr};
    WUserInterfaceMgr& uiMgr = *manager.GetFrameWorkMgrPriv()->GetUIMgr();
    manager.GetFrameWorkMgrPriv()->GetAppUIConfig().GetDoc().LoadFromString(
        L"<uiConfig><items><itemData guid='list' type='variableItemListBox' "
        L"items='*Bind(DataSource=NotesDS;Path=Items)'/></items><dialogs><dialog guid='window' "
        L"modeless='true'><container guid='content'><item guidRef='list' dock='fill'/></container></dialog>"
        L"</dialogs></uiConfig>");
    manager.GetFrameWorkMgrPriv()->GetUserUIConfig().GetDoc().LoadFromString(L"<uiConfig/>");
    manager.StartupFinished();
    uiMgr.ShowDialog(L"window", manager.GetDataContext());
    const auto run = [&] {
        display.Run();
        uiMgr.OnIdleUpdate();
        display.Run();
    };
    run();
    auto& list = dynamic_cast<WVariableItemListBox&>(
        *Framework::Internal::WUIDriver().GetItemInstance(L"window", L"list"));
    auto& source = dynamic_cast<NotesDS&>(manager.GetDataContext()->GetDataSourceReference(L"NotesDS"));
    CWnd& dialog = *list.GetTopLevelParent();
    const auto setWidth = [&](int width) {
        dialog.SetWindowPos(nullptr, 0, 0, width, 860, SWP_NOZORDER);
        run();
    };
    setWidth(320);

    Str notes;
    for (int i = 0; i < 10'000; ++i) {
        notes += Str::Format(L"<itemData guid='%d' text='Note %d", i, i);
        for (int word = 0; word < i % 60; ++word)
            notes += Str::Format(L" %s", word % 3 ? L"paper" : L"watercolour");
        notes += L"'/>";
    }
    source.items.LoadFromString(L"<items>" + notes + L"</items>");
    source.UpdateListeners(L"Items");
    Measure("10,000 items filled", 1, 500, [&](int) { run(); });

    list.SetFocus();
    run();
    const auto press = [&](unsigned key) {
        list.OnItemKeyDown(key, 1, 0);
        run();
    };
    Measure("a jump to the end or back", 21, frame, [&](int i) { press(i % 2 ? VK_HOME : VK_END); });
    if (list.GetItemRect(0).top >= 0) std::puts("the end is out of sight"), allKept = false;
    Measure("a page by key", 20, frame, [&](int) { press(VK_PRIOR); });
    Measure("a pixel wider", 60, frame, [&](int i) { setWidth(321 + i); });
    Measure("twice as wide or half", 40, frame, [&](int i) { setWidth(i % 2 ? 320 : 640); });
    uiMgr.CloseAllFrames();
    display.Reset();
    return allKept ? 0 : 1;
}
