/*
 * Tests how keystrokes become commands. The fixture loads key tables and items; Press then passes
 * a key to TranslateKey under a given keyboard state, releases the keys and lets pending messages
 * run. Commands end up in the frame, from which Ran takes them. The tests change one side, such as
 * the active table, the enabled commands, the keyboard layout or the user document, and press
 * again. Load reads the documents, so a test that replaces them calls it again.
 */
#include "binding/IDataContext.h"
#include "commandbars/BarDataMgr.h"
#include "commandbars/CommandHandlingEmulator.h"
#include "commandbars/KeyMgr.h"
#include "commandbars/KeyTable.h"
#include "commandbars/ModifierKeyMgr.h"
#include "commandbars/ShortCutKeyMgr.h"
#include "commandbars/tests/framework.h"
#include "core/DynamicCommandsMgr.h"
#include "core/IUIItemFactory.h"
#include "core/UIItemCreators.h"
#include "items/ReadableCCmdUI.h"
#include "platform/display.h"
#include "platform/display/keyboard.h"
#include "platform/kernel/text.h"
#include "uiconfig/GlobalItemProperties.h"
#include "uiconfig/IGlobalItemPropMgr.h"

namespace {

enum Command : unsigned { Comment = 1001, Open = 1002, Bold = 1003 };

class ShortcutTest : public FrameworkTest {
protected:
    ShortcutTest() {
        // The main table contains conflicts that the tests rely on: gone has no itemData, yet its
        // Ctrl+O stands before that of open and also starts a longer sequence, and Ctrl+2 belongs
        // to both open and bold.
        Application().LoadFromString(
            LR"(<uiConfig>
            <items><itemData guid="comment"/><itemData guid="open"/><itemData guid="bold"/></items>
            <shortcutKeyTables>
              <table tableID="main">
                <keySequence itemRef="comment"><key ctrl="true">k</key><key ctrl="true">c</key></keySequence>
                <keySequence itemRef="gone"><key ctrl="true">o</key></keySequence>
                <keySequence itemRef="open"><key ctrl="true">o</key></keySequence>
                <keySequence itemRef="gone"><key ctrl="true">o</key><key>o</key></keySequence>
                <keySequence itemRef="gone"><key ctrl="true">g</key></keySequence>
                <keySequence itemRef="open"><key ctrl="true">2</key></keySequence>
                <keySequence itemRef="bold"><key ctrl="true">2</key></keySequence>
              </table>
              <table tableID="signs">
                <keySequence itemRef="open"><key ctrl="true">/</key></keySequence>
                <keySequence itemRef="open"><key ctrl="true">?</key></keySequence>
                <keySequence itemRef="open"><key ctrl="true" shift="true">1</key></keySequence>
                <keySequence itemRef="open"><key ctrl="true" alt="true">q</key></keySequence>
              </table>
              <table tableID="text"><keySequence itemRef="bold"><key>VK_F5</key></keySequence></table>
              <table tableID="alone" ignoreMainTable="true"/>
            </shortcutKeyTables>
            <modifierKeyTables><table tableID="m">
                <keySequence guid="pan"><key shift="true">VK_SPACE</key></keySequence>
                <keySequence guid="copy"><key ctrl="true"/></keySequence>
                <keySequence guid="zoom"><key alt="true"/><key>VK_SPACE</key></keySequence>
            </table></modifierKeyTables></uiConfig>)");
        AddCommand(L"comment", Comment);
        AddCommand(L"open", Open);
        AddCommand(L"bold", Bold);
        frame.enabled = {Comment, Open, Bold};
        shortcuts.Load();
    }
    // The keyboard state belongs to the thread and outlives the fixture, so held keys would reach
    // the next test.
    ~ShortcutTest() override { Hold({}); }

    void AddCommand(const wchar_t* guid, unsigned id) {
        IDataContext* const context = manager.GetDataContext();
        context->GetGIPMgr()->AddItemProperties(
            guid,
            new WCmnUI_GlobalItemProperties(
                &manager, context, guid, Framework::UI::Experimental::GetUIItemCreators().commandButton, id));
    }
    // Replaces the whole state, so calls do not add up: keys missing from the list are released.
    static void Hold(std::initializer_list<int> keys) {
        BYTE state[256] = {};
        for (const int key : keys) state[key] = 0x80;
        SetKeyboardState(state);
    }
    // Without a modifier the keys of an earlier Hold stay down for this stroke, which is how tests
    // press combinations of two modifiers. Afterwards everything is released, so Hold is needed
    // again before the next such stroke.
    bool Press(int key, int modifier = 0) {
        if (modifier) Hold({modifier});
        const bool used =
            shortcuts.TranslateKey({.key = static_cast<unsigned>(key), .type = 1, .text = {}}, nullptr);
        Hold({});
        // Lets messages that the keystroke posted arrive, so that Ran can be read right after the
        // return.
        RunMessages();
        return used;
    }
    std::vector<UINT> Ran() { return std::exchange(frame.commands, {}); }

    // As a member of the derived class it is destroyed before the manager whose address it gets.
    WCmnUI_ShortCutKeyMgr shortcuts{&manager};
};

using Commands = std::vector<UINT>;

}  // namespace

TEST_F(ShortcutTest, TwoStrokesRunOneCommand) {
    // The first stroke counts as used although no command runs, because a longer sequence starts
    // with it.
    EXPECT_TRUE(Press('K', VK_CONTROL));
    EXPECT_EQ(Ran(), Commands());
    EXPECT_FALSE(Press(VK_TAB)) << "is no shortcut and changes nothing";
    EXPECT_TRUE(Press('C', VK_CONTROL));
    EXPECT_EQ(Ran(), Commands{Comment});

    EXPECT_TRUE(Press('K', VK_CONTROL));
    EXPECT_FALSE(Press(VK_ESCAPE)) << "cancels the sequence";
    // Ctrl+C alone is no shortcut; it would run Comment if Ctrl+K were still pending.
    EXPECT_FALSE(Press('C', VK_CONTROL));
    EXPECT_EQ(Ran(), Commands());

    EXPECT_TRUE(Press('K', VK_CONTROL));
    // Ctrl+K,Ctrl+O does not exist, so the second stroke is taken as a new first one. It runs at
    // once: the longer Ctrl+O,O belongs to the missing item gone and must not make it wait.
    EXPECT_TRUE(Press('O', VK_CONTROL)) << "a shortcut of its own";
    EXPECT_EQ(Ran(), Commands{Open});
}

TEST_F(ShortcutTest, KeysThatTwoEnabledItemsHaveRunNeither) {
    EXPECT_FALSE(Press('G', VK_CONTROL)) << "its item does not exist";
    EXPECT_TRUE(Press('2', VK_CONTROL)) << "two enabled items have these keys";
    EXPECT_EQ(Ran(), Commands());
    // Ends whatever the ambiguous shortcut may have left pending, before the same keys are tried
    // with one enabled item.
    Press(VK_ESCAPE);
    frame.enabled.erase(Open);
    EXPECT_TRUE(Press('2', VK_CONTROL));
    EXPECT_EQ(Ran(), Commands{Bold});
}

TEST_F(ShortcutTest, RemovingAComponentRemovesItsShortcuts) {
    Application()
        .GetRootNode()
        .GetNode(L"items/itemData[@guid='bold']")
        .Attribute(L"@component")
        .SetString(L"text");
    Application()
        .GetRootNode()
        .GetNode(L"shortcutKeyTables/table[@tableID='text']")
        .Attribute(L"@component")
        .SetString(L"text");
    // Both the item bold and the table text carry this component by now, so the call has to drop
    // the table as well as bold's claim to Ctrl+2.
    shortcuts.RemoveComponent(L"text");
    EXPECT_FALSE(shortcuts.SetActiveTable(L"text"));
    EXPECT_TRUE(Press('2', VK_CONTROL)) << "only one item has these keys now";
    EXPECT_EQ(Ran(), Commands{Open});
}

TEST_F(ShortcutTest, TheUsersShortcutsReturnWithTheirComponent) {
    _ICmnUI_GlobalItemPropMgr& items = *manager.GetDataContext()->GetGIPMgr();
    WKeySequence keys;
    keys.AddKey(VK_F11, 1, true);
    shortcuts.GetTable(L"main")->AddSequence(keys, L"bold", true);
    // The second pass also presses the key while the item is missing. That must not make the
    // manager forget the user's keys, since F11 has to work once the item is back.
    for (const bool isAskedFor : {false, true}) {
        items.GetItemProperties(L"bold").SetComponent(L"text");
        shortcuts.RemoveComponent(L"text");
        items.RemoveComponentItems(L"text");
        if (isAskedFor) {
            EXPECT_FALSE(Press(VK_F11));
        }
        AddCommand(L"bold", Bold);
        EXPECT_TRUE(Press(VK_F11));
        EXPECT_EQ(Ran(), Commands{Bold});
    }
}

TEST_F(ShortcutTest, TheActiveTablePrecedesTheMainTable) {
    EXPECT_FALSE(shortcuts.SetActiveTable(L"unknown"));
    EXPECT_TRUE(shortcuts.SetActiveTable(L"text"));
    EXPECT_TRUE(Press(VK_F5) && Press('O', VK_CONTROL));
    EXPECT_EQ(Ran(), (Commands{Bold, Open}));
    EXPECT_TRUE(shortcuts.SetActiveTable(L"alone"));
    EXPECT_FALSE(Press('O', VK_CONTROL));

    Str text;
    shortcuts.GetFirstShortCutKeyText(L"open", text);
    EXPECT_STREQ(text.c_str(), L"") << "the keys do nothing in this table";
    shortcuts.SetActiveTable(L"text");
    shortcuts.GetShortCutKeyText(L"bold", text);
    // The full text starts with the main table and has one shortcut per line, while the single
    // text below prefers the active table and gives F5.
    EXPECT_STREQ(text.c_str(), L"Ctrl+2\nF5");
    shortcuts.GetFirstShortCutKeyText(L"bold", text);
    EXPECT_STREQ(text.c_str(), L"F5");
}

TEST_F(ShortcutTest, ShortcutsFollowTheKeyboardLayout) {
    // The key has to trigger the stored character, held with Shift if shifted is set. If the
    // layout types the character, its own key is used: / is Shift+7 on the German one. For a
    // character such as [ the key in its place on a US keyboard stands in, and the text shows what
    // that key types, here Ü.
    const struct {
        const char* layouts;
        const wchar_t* stored;
        int key;
        bool shifted;
        const wchar_t* shown;
    } cases[] = {
        {"us", L"+", VK_OEM_PLUS, true, L"Ctrl++"},
        {"us", L"[", VK_OEM_4, false, L"Ctrl+["},
        {"de", L"+", VK_OEM_PLUS, false, L"Ctrl++"},
        {"de", L"z", 'Z', false, L"Ctrl+Z"},
        {"de", L"/", '7', true, L"Ctrl+/"},
        {"de", L"[", VK_OEM_4, false, L"Ctrl+Ü"},  // Ctrl+[ cannot be typed on this keyboard
        {"de", L"{", VK_OEM_4, true, L"Ctrl+Shift+Ü"},
        {"fr", L"1", '1', false, L"Ctrl+1"},
        {"fr", L"1", '1', true, L"Ctrl+1"},  // this keyboard types 1 with Shift
        {"fr", L"-", '6', false, L"Ctrl+-"},
        {"hu", L"VK_QUOTE", '1', true, L"Ctrl+'"},
        {"ru", L"c", 'C', false, L"Ctrl+C"},
        {"ru", L"[", VK_OEM_4, false, L"Ctrl+["},
        {"us,ru", L"ж", VK_OEM_1, false, L"Ctrl+;"},  // was assigned in the Russian layout
        {"us,de", L"ü", VK_OEM_4, false, L"Ctrl+["},
        {"gr", L"q", 'Q', false, L"Ctrl+Q"},
        {"de", L"]", VK_OEM_PLUS, false, L"Ctrl++"},  // unless another command has Ctrl++, see below
    };
    HeadlessDisplay& display = HeadlessDisplay::Get();
    for (const auto& [layouts, stored, key, shifted, shown] : cases) {
        const std::string where = std::string(layouts) + " " + TmsKernel::ToUtf8(shown);
        TmsDisplay::Keyboard keyboard;
        const xkb_rule_names names{
            .rules = "evdev", .model = "pc105", .layout = layouts, .variant = "", .options = ""};
        keyboard.SetMap(
            xkb_keymap_new_from_names(keyboard.GetContext(), &names, XKB_KEYMAP_COMPILE_NO_FLAGS));
        display.SetKeyCharacters(keyboard.GetCharacters());
        RunMessages();

        Application().LoadFromString(Str::Format(
            LR"(<uiConfig><items><itemData guid="open"/><itemData guid="bold"/></items><shortcutKeyTables><table tableID="main">
                <keySequence itemRef="open"><key ctrl="true">%s</key></keySequence></table></shortcutKeyTables></uiConfig>)",
            stored));
        shortcuts.Load();
        // Naming Ctrl twice sets the same byte again and so means no Shift. Press gets no modifier
        // below, so it keeps this state.
        Hold({VK_CONTROL, shifted ? VK_SHIFT : VK_CONTROL});
        EXPECT_TRUE(Press(key)) << where;
        EXPECT_EQ(Ran(), Commands{Open}) << where;
        Str text;
        shortcuts.GetFirstShortCutKeyText(L"open", text);
        EXPECT_STREQ(text.c_str(), shown) << layouts;
    }

    // The German layout and the stored ] of the last case are still in effect. That shortcut was
    // reached with the + key, but once bold has Ctrl++ of its own, open loses the key and its text
    // becomes empty.
    WKeySequence plus;
    Hold({VK_CONTROL});
    plus.AddKey(VK_OEM_PLUS, 1, true);
    shortcuts.GetTable(L"main")->AddSequence(plus, L"bold", true);
    Str ofOpen, ofBold;
    shortcuts.GetFirstShortCutKeyText(L"open", ofOpen);
    shortcuts.GetFirstShortCutKeyText(L"bold", ofBold);
    EXPECT_STREQ((ofOpen + L"|" + ofBold).c_str(), L"|Ctrl++");
    // The display object is shared, so the layout has to be put back for later tests.
    display.Reset();
}

// On many keyboards, the right Alt key types characters like @. It is reported as Ctrl+Alt.
TEST_F(ShortcutTest, KeysThatTypeACharacterRunNoCommand) {
    shortcuts.SetActiveTable(L"signs");
    HeadlessDisplay& display = HeadlessDisplay::Get();
    for (const wchar_t* const typed : {L"@", L""}) {
        display.PutEvent({.type = DisplayEvent::KeyDown, .key = 'Q', .text = typed});
        RunMessages();
        Hold({VK_CONTROL, VK_MENU});
        // With @ the key types a character and is not used as a shortcut; with an empty text
        // Ctrl+Alt+Q runs the shortcut of the table signs.
        EXPECT_EQ(Press('Q'), !*typed);
    }
    display.Reset();
}

TEST_F(ShortcutTest, ProgramsCanDisableShortcuts) {
    const std::deque<unsigned> open{Open};
    shortcuts.EnableShortCutKeys(0, nullptr);
    EXPECT_FALSE(Press('O', VK_CONTROL));
    // Enabled with a list, shortcuts work for the commands in it: Open runs, while Ctrl+K,Ctrl+C
    // for Comment does not.
    shortcuts.EnableShortCutKeys(1, &open);
    EXPECT_TRUE(Press('O', VK_CONTROL));
    EXPECT_EQ(Ran(), Commands{Open});
    Press('K', VK_CONTROL);
    EXPECT_FALSE(Press('C', VK_CONTROL));
}

TEST_F(ShortcutTest, TheFrameIsNotifiedWhenTheKeysAreReleased) {
    shortcuts.SetActiveTable(L"signs");
    const struct {
        int key;
        bool shifted;
    } cases[] = {{VK_OEM_2, false}, {VK_OEM_2, true}, {'1', true}};
    for (const auto& [key, shifted] : cases) {
        frame.shortcutsReleased = 0;
        // Unlike Press, this leaves the keyboard state to the test and runs no messages, so the
        // frame has to be notified during the call itself.
        const auto send = [&, code = static_cast<unsigned>(key)](int type) {
            return shortcuts.TranslateKey({.key = code, .type = type, .text = {}}, nullptr);
        };
        Hold({VK_CONTROL, shifted ? VK_SHIFT : VK_CONTROL});
        EXPECT_TRUE(send(1)) << key;
        Hold({});
        // The modifiers are already up when the key itself is released. The first release notifies
        // the frame, the second must not do so again, and neither counts as used.
        EXPECT_FALSE(send(2));
        EXPECT_FALSE(send(2));
        EXPECT_EQ(frame.shortcutsReleased, 1) << key;
    }
}

TEST_F(ShortcutTest, ChangedKeysReplaceTheShippedOnesInTheirWorkspaceOnly) {
    // Imitates a new start: both documents are loaded anew from text and the tables are read
    // again. The caller's GetXml yields the text before the user document is replaced.
    const auto restart = [&](const Str& workspace) {
        Application().LoadFromString(Application().GetXml());
        User().LoadFromString(workspace);
        shortcuts.Load();
    };
    const auto replace = [&](unsigned key) {
        WKeySequence keys;
        keys.AddKey(key, 1, true);
        shortcuts.GetTable(L"main")->ReplaceSequence(keys, L"comment", true);
    };
    const auto expectOnly = [&](int newKey, int oldKey) {
        // Ctrl+K has to be unused too: it is the first stroke of the shipped sequence, which the
        // new key replaces.
        EXPECT_FALSE(Press(oldKey) || Press('K', VK_CONTROL));
        EXPECT_TRUE(Press(newKey));
        EXPECT_EQ(Ran(), Commands{Comment});
    };
    replace(VK_F11);
    expectOnly(VK_F11, VK_F12);
    restart(User().GetXml());
    expectOnly(VK_F11, VK_F12);
    replace(VK_F12);
    expectOnly(VK_F12, VK_F11);
    restart(User().GetXml());
    expectOnly(VK_F12, VK_F11);
    Str text;
    shortcuts.GetShortCutKeyText(L"comment", text);
    EXPECT_STREQ(text.c_str(), L"F12");

    restart(L"<uiConfig/>");  // a workspace without changed shortcuts
    EXPECT_FALSE(Press(VK_F12));
    EXPECT_TRUE(Press('K', VK_CONTROL) && Press('C', VK_CONTROL));
    EXPECT_EQ(Ran(), Commands{Comment});
}

TEST_F(ShortcutTest, TheUserClearsAddsAndRemovesKeys) {
    _ICmnUI_KeyTable& table = *shortcuts.GetTable(L"main");
    manager.SetAvailableFeatures(CMNUI_SHORTCUT_KEY_MGR);
    dynamic_cast<_ICmnUI_ShortCutKeyMgr&>(*manager.GetInterface<ICmnUI_ShortCutKeyMgr>()).Load();
    WCmnUI_GlobalItemProperties& item = manager.GetDataContext()->GetGIPMgr()->GetItemProperties(L"comment");
    const auto expectInMenus = [&](const wchar_t* keys) {
        EXPECT_STREQ(item.GetShortcutText().c_str(), keys);
    };
    WKeySequence none, f11, f11Twice;
    f11.AddKey(VK_F11, 1, true);
    f11Twice = f11;
    f11Twice.AddKey(VK_F11, 1, true);

    expectInMenus(L"Ctrl+K,Ctrl+C");
    // Replacing with an empty sequence takes the shipped keys away. Adding an empty one below adds
    // nothing, so the text later shows F11,F11 alone.
    table.ReplaceSequence(none, L"comment", true);
    expectInMenus(L"");
    table.AddSequence(none, L"comment", true);
    table.AddSequence(f11Twice, L"comment", true);
    expectInMenus(L"F11,F11");
    table.RemoveSequence(f11);  // removes nothing, since the shortcut is F11,F11
    expectInMenus(L"F11,F11");
    table.RemoveSequence(f11Twice);
    expectInMenus(L"");
}

TEST_F(ShortcutTest, AMacroRunsOnlyWhileItsCategoryEnablesIt) {
    struct : WCmnUI_DynamicCategory {
        Str GetCategoryName() override { return L"Macros"; }
        Str GetCategoryId() override { return L"Macros"; }
        Str GetCommandCaption(const wchar_t*) override { return {}; }
        Str GetCommandToolTip(const wchar_t*) override { return {}; }
        Str GetCommandText(const wchar_t*) override { return {}; }
        void OnCommandUpdate(CCmdUI& state, const wchar_t*) override { state.Enable(isEnabled); }
        void OnCommandExecute(const wchar_t*) override { ++runs; }
        BOOL isEnabled = TRUE;
        int runs = 0;
    } macros;
    manager.SetAvailableFeatures(CMNUI_DYNAMIC_COMMANDS_MGR);
    manager.GetInterface<ICmnUI_DynamicCommandsMgr>()->AddCategory(&macros);
    WKeySequence keys;
    keys.AddKey(VK_F9, 1, true);
    const Str item =
        manager.GetInterface<_ICmnUI_UIItemFactory>()->CreateDynamicCommandItem(L"Run", L"Macros");
    shortcuts.GetTable(L"main")->AddSequence(keys, item, true);
    WCommandHandlingEmulator& nativeMenus = manager.GetBarDataMgr()->CommandEmulator();
    const unsigned id = nativeMenus.GetCommandId(item);
    // The enabled pass comes first and gives two runs. In the second pass the count has to stay at
    // 2, although the key and the menu command still count as handled.
    for (const BOOL isEnabled : {TRUE, FALSE}) {
        macros.isEnabled = isEnabled;
        WCmnUI_ReadableCCmdUI shown;
        EXPECT_TRUE(nativeMenus.OnCmdMsg(id, CN_UPDATE_COMMAND_UI, &shown, nullptr));
        EXPECT_EQ(shown.enabled, isEnabled);
        EXPECT_TRUE(Press(VK_F9));
        EXPECT_TRUE(nativeMenus.OnCmdMsg(id, CN_COMMAND, nullptr, nullptr));
        EXPECT_EQ(macros.runs, 2) << "once by its shortcut, and once in a native menu";
    }
}

TEST_F(ShortcutTest, KeysOfAMissingItemCanBeUsedAgain) {
    _ICmnUI_KeyTable& table = *shortcuts.GetTable(L"main");
    WKeySequence keys;
    Hold({VK_CONTROL});
    keys.AddKey('O', 1, true);
    // The cases build on each other, since the table keeps what was added. The missing item gone
    // takes nothing from open; bold is the user's choice and takes Ctrl+O from open; comment comes
    // too late, as bold has the keys already.
    const struct {
        const wchar_t* item;
        Command runs;
        const wchar_t* keysOfOpen;
    } cases[] = {
        {L"gone", Open, L"Ctrl+O\nCtrl+2"}, {L"bold", Bold, L"Ctrl+2"}, {L"comment", Bold, L"Ctrl+2"}};
    for (const auto& [item, runs, keysOfOpen] : cases) {
        table.AddSequence(keys, item, true);
        EXPECT_TRUE(Press('O', VK_CONTROL));
        EXPECT_EQ(Ran(), Commands{runs}) << TmsKernel::ToUtf8(item);
        Str text;
        shortcuts.GetShortCutKeyText(L"open", text);
        EXPECT_STREQ(text.c_str(), keysOfOpen) << TmsKernel::ToUtf8(item);
    }
}

TEST_F(ShortcutTest, TheUsersKeysPrecedeLongerSequencesOfTheApplication) {
    WKeySequence keys;
    Hold({VK_CONTROL});
    keys.AddKey('K', 1, true);
    // Ctrl+K for a missing item runs nothing and remains the first stroke of Ctrl+K,Ctrl+C. For
    // bold it runs at once, so the longer sequence can no longer be typed and its text is empty.
    const struct {
        const wchar_t *item, *longer;
        Commands runs;
    } cases[] = {{L"gone", L"Ctrl+K,Ctrl+C", {}}, {L"bold", L"", {Bold}}};
    for (const auto& [item, longer, runs] : cases) {
        shortcuts.GetTable(L"main")->AddSequence(keys, item, true);
        EXPECT_TRUE(Press('K', VK_CONTROL));
        EXPECT_EQ(Ran(), runs) << TmsKernel::ToUtf8(item);
        Press(VK_ESCAPE);
        Str text;
        shortcuts.GetShortCutKeyText(L"comment", text);
        EXPECT_STREQ(text.c_str(), longer);
    }
}

TEST_F(ShortcutTest, ModifierKeysAreActiveWhileTheyAreHeld) {
    WCmnUI_ModifierKeyMgr modifiers(&manager);
    EXPECT_FALSE(modifiers.IsAnyModifierKeyActive());
    // The user's sequence goes into a table that the application defines, and it has to be there
    // before Load reads the documents.
    User().GetRootNode().EnsureDescendantExists(
        L"modifierKeyTables/table[@tableID='m']/keySequence[@guid='own']/key[@alt='true']");
    modifiers.Load();
    // zoom needs Alt and Space, own needs Alt alone, so both are active at the same time.
    Hold({VK_MENU, VK_SPACE});
    EXPECT_TRUE(modifiers.IsModifierKeyActive(L"zoom") && modifiers.IsModifierKeyActive(L"own"));
    Hold({VK_SPACE});
    EXPECT_FALSE(modifiers.IsModifierKeyActive(L"pan"));
    Hold({VK_SPACE, VK_SHIFT});
    EXPECT_TRUE(modifiers.IsModifierKeyActive(L"pan"));
    EXPECT_FALSE(modifiers.IsModifierKeyActive(L"copy"));
    Str text;
    EXPECT_TRUE(modifiers.GetModifierKeyString(L"copy", text));
    EXPECT_STREQ(text.c_str(), L"Ctrl");

    _ICmnUI_KeyTable& table = *modifiers.GetKeyMgr()->GetTable(L"m");
    WKeySequence ctrl;
    table.GetSequence(L"copy", false, ctrl);
    // Two modifier sequences may use the same keys, whereas a shortcut is refused to a second
    // existing item. The change works without another Load.
    table.ReplaceSequence(ctrl, L"pan", false);
    Hold({VK_CONTROL});
    EXPECT_TRUE(modifiers.IsModifierKeyActive(L"copy") && modifiers.IsModifierKeyActive(L"pan"));
}
