// Which shortcuts of the program work while a list or a field has the focus.

#include "binding/IDataContext.h"
#include "commandbars/IShortCutKeyMgr.h"
#include "frames/tests/framework.h"
#include "platform/bindery/provider.h"
#include "platform/mfc/values.h"
#include "platform/windows/keys.h"
#include "platform/windows/window.h"

using Str = TmsStringT<wchar_t>;

namespace {

// Loads markup with a shortcut table, shows modeless dialogs and sends clicks and keys to them. No
// dialog contains the button that a shortcut belongs to, so a matched key sequence is what runs
// the button's onInvoke binding, which calls a method of the data source, which appends a word to
// its log. The tests read and empty the log in one step, so each comparison sees just what came
// since the last. An empty log means that the control kept the key or the shortcut was cancelled.
class ListKeysDS : public DataSource<ListKeysDS> {
public:
    void FillDataSourceMap() {
        RegisterMethod<&ListKeysDS::OnUndo>(L"OnUndo");
        RegisterMethod<&ListKeysDS::OnSave>(L"OnSave");
        RegisterReadWriteProperty<&ListKeysDS::GetName, &ListKeysDS::SetName>(L"Name");
        RegisterMethod<&ListKeysDS::OnRedo>(L"OnRedo");
    }
    void OnUndo() { log += L"undo "; }
    void OnRedo() { log += L"redo "; }

    Str GetName() { return name; }
    void SetName(const Str& text) { name = text; }
    // Logs the name as it stands when the command runs, so the log tells whether typed text had
    // reached the source by then.
    void OnSave() { log += L"save " + name.ToStdString() + L" "; }

    std::wstring log;
    Str name;
};
const DataSourceFactory<ListKeysDS> listKeysFactory(L"frame");

// The literals join at compile time, so path must itself be a wide literal. The result begins with
// = and its own quotes and ends with a space, so it can directly follow an attribute name such as
// onInvoke.
#define KEYS_TELL(path) L"='*Bind(DataSource=ListKeysDS;Path=" path L";UpdateType=Immediate)' "

class ListKeysTest : public FramesTest {};

}  // namespace

TEST_F(ListKeysTest, TheSecondKeyOfAShortcutReachesTheProgram) {
    // Each name serves as the type and the guid of an item and, after "in-", as the guid of the
    // dialog that holds it.
    constexpr const wchar_t* types[] = {L"treeControl", L"listBox", L"variableItemListBox", L"editBox"};
    Str items, dialogs;
    for (const Str type : types) {
        items += Str::Format(L"<itemData guid='%s' type='%s' customSize='200,100'/>", type, type);
        dialogs += Str::Format(
            L"<dialog guid='in-%s' modeless='true' shortCutsTable='main'><container>"
            L"<item guidRef='%s' dock='top'/></container></dialog>",
            type, type);
    }
    Load(L"<items><itemData guid='undo' type='button' onInvoke" KEYS_TELL(L"OnUndo") L"/>" + items +
         L"</items><shortcutKeyTables><table tableID='main'>"
         L"<keySequence itemRef='undo'><key "
         L"ctrl='true'>k</key><key>o</key></keySequence></table></shortcutKeyTables>"
         L"<dialogs>" +
         dialogs + L"</dialogs>");
    manager.SetAvailableFeatures(CMNUI_SHORTCUT_KEY_MGR);
    dynamic_cast<_ICmnUI_ShortCutKeyMgr&>(*manager.GetInterface<ICmnUI_ShortCutKeyMgr>()).Load();
    auto& source = dynamic_cast<ListKeysDS&>(manager.GetDataContext()->GetDataSourceReference(L"ListKeysDS"));
    for (const Str type : types) {
        uiMgr.ShowDialog(L"in-" + type, manager.GetDataContext());
        Run();
        CRect place;
        ::GetWindowRect(GetForegroundWindow(), &place);
        // The item is 200 by 100 and docked at the top, so this point, measured from the corner of
        // the whole window, falls on it below the caption.
        const CPoint inside = place.TopLeft() + CSize(60, 50);
        Click(inside);
        for (const bool isClicked : {false, true}) {  // a click cancels an incomplete shortcut
            display.Key('K', {VK_CONTROL});
            Run();
            if (isClicked) Click(inside);
            display.Key('O');
            Run();
            EXPECT_EQ(std::exchange(source.log, {}), isClicked ? L"" : L"undo ") << type.ToStdString();
        }
        uiMgr.CloseAllFrames();
        Run();
    }
}

TEST_F(ListKeysTest, AFieldWithoutHistoryLeavesUndoAndRedoToShortcuts) {
    Load(L"<items><itemData guid='undo' type='button' onInvoke" KEYS_TELL(L"OnUndo") L"/><itemData guid='redo' type='button' "
         L"onInvoke" KEYS_TELL(L"OnRedo") L"/>"
         L"<itemData guid='name' type='editBox' customSize='200,20' "
         L"/></items>"
         L"<shortcutKeyTables><table tableID='main'><keySequence itemRef='undo'><key ctrl='true'>z</key></keySequence>"
         L"<keySequence itemRef='redo'><key ctrl='true'>y</key></keySequence></table></shortcutKeyTables>"
         L"<dialogs><dialog guid='form' modeless='true' shortCutsTable='main'><container>"
         L"<item guidRef='name' dock='top'/></container></dialog></dialogs>");
    manager.SetAvailableFeatures(CMNUI_SHORTCUT_KEY_MGR);
    dynamic_cast<_ICmnUI_ShortCutKeyMgr&>(*manager.GetInterface<ICmnUI_ShortCutKeyMgr>()).Load();
    auto& source = dynamic_cast<ListKeysDS&>(manager.GetDataContext()->GetDataSourceReference(L"ListKeysDS"));
    uiMgr.ShowDialog(Str(L"form"), manager.GetDataContext());
    Run();
    CRect place;
    ::GetWindowRect(GetForegroundWindow(), &place);
    Click(place.TopLeft() + CSize(60, 40));
    // The rows are one session and depend on their order. The first two find an untouched field,
    // so both keys go to the shortcuts. After Sun is typed, Ctrl+Z takes it back and Ctrl+Y
    // restores it within the field, so nothing is logged. The last Ctrl+Y finds nothing left to
    // redo and reaches the shortcut.
    const struct {
        const wchar_t* typed;
        int key;
        const wchar_t* told;
    } steps[] = {{L"", 'Z', L"undo "},
                 {L"", 'Y', L"redo "},
                 {L"Sun", 'Z', L""},
                 {L"", 'Y', L""},
                 {L"", 'Y', L"redo "}};
    for (const auto& [typed, key, told] : steps) {
        display.Type(typed);
        display.Key(key, {VK_CONTROL});
        Run();
        EXPECT_EQ(std::exchange(source.log, {}), told) << static_cast<char>(key);
    }
}

TEST_F(ListKeysTest, AShortcutRunsAfterTypedTextIsWrittenAndTypingContinues) {
    for (const Str when : {L"Immediate", L"OnLostFocus"}) {
        Load(L"<items><itemData guid='save' type='button' onInvoke" KEYS_TELL(L"OnSave") L"/>"
             L"<itemData guid='name' type='editBox' customSize='200,20' text='*Bind(DataSource=ListKeysDS;Path=Name;"
             L"BindType=TwoWay;UpdateType=" + when + L")'/></items>"
             L"<shortcutKeyTables><table tableID='main'><keySequence itemRef='save'><key ctrl='true'>s</key></keySequence>"
             L"</table></shortcutKeyTables>"
             L"<dialogs><dialog guid='form' modeless='true' shortCutsTable='main'><container>"
             L"<item guidRef='name' dock='top'/></container></dialog></dialogs>");
        manager.SetAvailableFeatures(CMNUI_SHORTCUT_KEY_MGR);
        dynamic_cast<_ICmnUI_ShortCutKeyMgr&>(*manager.GetInterface<ICmnUI_ShortCutKeyMgr>()).Load();
        auto& source =
            dynamic_cast<ListKeysDS&>(manager.GetDataContext()->GetDataSourceReference(L"ListKeysDS"));
        // Emptied before the dialog shows it, or the second pass could start with Sunday from the
        // first.
        source.name = Str();
        uiMgr.ShowDialog(Str(L"form"), manager.GetDataContext());
        Run();
        CRect place;
        ::GetWindowRect(GetForegroundWindow(), &place);
        Click(place.TopLeft() + CSize(60, 40));
        // No click comes between the two words: "day" lands behind "Sun" only if the field keeps
        // its focus and caret while the shortcut runs.
        for (const wchar_t* typed : {L"Sun", L"day"}) {
            display.Type(typed);
            display.Key('S', {VK_CONTROL});
            Run();
        }
        // With OnLostFocus the test does not move the focus either, so the shortcut itself has to
        // cause the write before OnSave reads the name.
        EXPECT_EQ(std::exchange(source.log, {}), L"save Sun save Sunday ") << when.ToStdString();
        uiMgr.CloseAllFrames();
        Run();
    }
}
