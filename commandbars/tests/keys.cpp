/*
 * Tests shortcut keys from the single key up to the table manager. Virtual keys and modifiers
 * become named key records, records form sequences that can be shown as text, saved and loaded,
 * and tables assign sequences to items. The modifiers come from the keyboard state, which the
 * helpers set for one stroke at a time. The table tests lay a user document over an application
 * document.
 */
#include <gtest/gtest.h>

#include "commandbars/KeyIterator.h"
#include "commandbars/KeyMgr.h"
#include "commandbars/KeySequence.h"
#include "commandbars/KeyTable.h"
#include "platform/utils/string.h"
#include "platform/windows/input.h"

using Str = TmsStringT<wchar_t>;

namespace {

constexpr unsigned shift = KeyModifier_Shift, alt = KeyModifier_Alt, ctrl = KeyModifier_Ctrl;

// Holds modifier keys down while it exists.
class Held {
public:
    // Replaces the whole keyboard state: 0x80 marks a key as down, and keys that are not named
    // count as up.
    explicit Held(unsigned modifiers) {
        BYTE state[256] = {};
        if (modifiers & shift) state[VK_SHIFT] = 0x80;
        if (modifiers & alt) state[VK_MENU] = 0x80;
        if (modifiers & ctrl) state[VK_CONTROL] = 0x80;
        SetKeyboardState(state);
    }
    // Clears all keys instead of restoring the former state, so the lifetimes of two such objects
    // must not overlap.
    ~Held() {
        const BYTE none[256] = {};
        SetKeyboardState(none);
    }
};

// Held lives for one pass of the loop, so AddKey sees exactly the modifiers of its own stroke.
// Plain first keys are allowed, so a sequence may also start with a letter alone.
WKeySequence Typed(std::initializer_list<std::pair<unsigned, unsigned>> strokes) {
    WKeySequence keys;
    keys.AllowPlainFirstKey(1);
    for (const auto& [virtualKey, modifiers] : strokes) {
        const Held held(modifiers);
        EXPECT_EQ(keys.AddKey(virtualKey, 1, true), 1);
    }
    return keys;
}

std::wstring Text(WKeySequence keys) {
    Str text;
    keys.GetDisplayText(text);
    return text.c_str();
}

struct Documents {
    WXmlDoc application, user;

    Documents() {
        application.LoadFromString(
            LR"(<uiConfig><shortcutKeyTables>
            <table tableID="first"><keySequence itemRef="save"><key ctrl="true">s</key></keySequence></table>
            <table tableID="second" noUnmodifiedKeys="true"/>
        </shortcutKeyTables></uiConfig>)");
        user.LoadFromString(L"<uiConfig/>");
    }
    WXmlCompositeNode Section() const { return WXmlCompositeNode(application, user, L"shortcutKeyTables"); }
};

// An empty text means that the item has no keys.
std::wstring KeysOf(_ICmnUI_KeyTable& table, const wchar_t* item) {
    WKeySequence keys;
    return table.GetSequence(item, true, keys) ? Text(keys) : L"";
}

}  // namespace

TEST(Keys, OnlySomeMayBeShortcuts) {
    // With plainKey set, A is allowed without modifiers, but some keys stay refused: F1 is not
    // allowed alone yet is with Shift, and F6 is allowed with Ctrl but not with Alt.
    const struct {
        unsigned virtualKey, modifiers;
        bool plainKey, allowed;
    } cases[] = {
        {'A', 0, false, false},         {'A', shift, false, false},     {VK_BACK, 0, false, false},
        {VK_F2, 0, false, true},        {VK_NUMPAD5, 0, false, true},   {VK_INSERT, 0, false, true},
        {VK_ESCAPE, 0, false, true},    {'A', 0, true, true},           {VK_F1, 0, true, false},
        {VK_F1, shift, true, true},     {VK_F6, alt, true, false},      {VK_F6, ctrl, true, true},
        {VK_DIVIDE, ctrl, true, false}, {VK_ESCAPE, ctrl, true, false}, {VK_TAB, ctrl, true, false},
        {VK_SHIFT, ctrl, true, false},  {0, ctrl, true, false},         {255, ctrl, true, false},
    };
    for (const auto& c : cases) {
        KeyRecord key{.plainKey = c.plainKey, .name = {}};
        EXPECT_EQ(KeyCodeToName(key, c.virtualKey, c.modifiers, 0, true), c.allowed)
            << c.virtualKey << " " << c.modifiers;
    }
}

TEST(Keys, AreNamedByTheCharacterThatTheyType) {
    // Shift disappears into the name where it selects another character: Shift+1 is stored as !
    // without the shift flag. A letter keeps the flag, as Shift+A gives A with shift set.
    const struct {
        unsigned virtualKey, modifiers;
        int fromContext;
        const wchar_t* name;
        int shifted;
    } cases[] = {
        {VK_OEM_7, 0, 0, L"VK_QUOTE", 0},
        {VK_OEM_7, shift, 0, L"\"", 0},
        {VK_OEM_5, 0, 0, L"VK_BACKSLASH", 0},
        {'1', shift, 0, L"!", 0},
        {'A', shift, 0, L"A", 1},
        {'A', 0, 0, L"a", 0},
        {'A', shift, 1, L"a", 1},
        {VK_F12, 0, 0, L"VK_F12", 0},
        {VK_NUMPAD7, 0, 0, L"VK_NUMPAD7", 0},
    };
    for (const auto& c : cases) {
        KeyRecord key{.plainKey = 1, .name = {}};
        ASSERT_TRUE(KeyCodeToName(key, c.virtualKey, c.modifiers, c.fromContext, true));
        EXPECT_STREQ(key.name.c_str(), c.name);
        EXPECT_EQ(key.shift, c.shifted) << c.virtualKey;
        // A name such as ! has lost its Shift, so the way back to the virtual key is tested for
        // the other cases.
        if (!(c.modifiers & shift) || c.shifted) {
            EXPECT_EQ(KeyToVirtualKey(key), c.virtualKey);
        }
    }
    EXPECT_EQ(KeyToVirtualKey({.ctrl = 1, .name = {}}), 0u);
}

TEST(Keys, SequencesAreDisplayedSavedAndLoaded) {
    WKeySequence keys = Typed({{'K', ctrl}, {'C', ctrl}});
    EXPECT_EQ(Text(keys), L"Ctrl+K,Ctrl+C");
    EXPECT_STREQ(GetKeyText({.alt = 1, .name = L"ö"}).c_str(), L"Alt+Ö");
    Str path;
    // The path also demands that Shift, Alt and Cmd are absent; otherwise Ctrl+F5 would find a
    // stored Ctrl+Shift+F5 as well.
    EXPECT_STREQ(Typed({{VK_F5, ctrl}}).GetXPath(path).c_str(),
                 L"keySequence[key[1][not(@shift)][@ctrl='true'][not(@alt)][not(@cmd)]='VK_F5']");

    WXmlDoc document;
    document.LoadFromString(L"<table><keySequence/></table>");
    WXmlNode node = document.GetRootNode().GetNode(L"keySequence");
    EXPECT_EQ(keys.Save(node), 1);
    WKeySequence loaded;
    EXPECT_EQ(loaded.Load(node), 1);
    EXPECT_EQ(Text(loaded), L"Ctrl+K,Ctrl+C");
}

TEST(Keys, BackspaceRemovesTheLastKeyInEditMode) {
    WKeySequence keys(1);
    keys.AllowPlainFirstKey(1);
    keys.AddKey('A', 1, true);
    keys.AddKey('B', 1, true);
    // In edit mode Backspace is not stored as a key: from A,B it leaves A and reports success. Tab
    // is refused and leaves the count at 1.
    EXPECT_EQ(keys.AddKey(VK_BACK, 1, true), 1);
    EXPECT_EQ(Text(keys), L"A");
    EXPECT_EQ(keys.AddKey(VK_TAB, 1, true), 0);
    EXPECT_EQ(keys.GetKeyCount(), 1u);
}

TEST(KeyTables, TheFirstTableIsTheMainTableUnlessOneHasThatName) {
    Documents documents;
    // The user has changed the second table only.
    documents.user.LoadFromString(
        L"<uiConfig><shortcutKeyTables><table tableID='second'/></shortcutKeyTables></uiConfig>");
    WCmnUI_KeyMgr tables(nullptr, documents.Section());
    // The second table is in both documents but counts once, and it keeps noUnmodifiedKeys from
    // the application although the user's copy lacks it.
    EXPECT_EQ(tables.GetTableCount(), 2);
    EXPECT_STREQ(tables.GetMainTableID().c_str(), L"first");
    EXPECT_FALSE(tables.GetTable(L"SECOND")->AllowsPlainKeys());
    EXPECT_EQ(tables.GetTable(L"third"), nullptr);
    EXPECT_EQ(tables.GetTable(L"x'] | //*['"), nullptr);
}

TEST(KeyTables, ChangesAreSavedInTheUsersDocument) {
    Documents documents;
    WCmnUI_KeyMgr tables(nullptr, documents.Section());
    _ICmnUI_KeyTable& table = *tables.GetTable(L"first");
    WKeySequence open = Typed({{'O', ctrl}});

    EXPECT_FALSE(tables.IsCustomized());
    table.AddSequence(open, L"open", 1);
    table.AddSequence(open, L"other", 1);  // another item already uses these keys
    EXPECT_TRUE(tables.IsCustomized());
    EXPECT_EQ(KeysOf(table, L"open"), L"Ctrl+O");
    EXPECT_EQ(KeysOf(table, L"other"), L"");
    table.RemoveSequence(open);
    EXPECT_EQ(KeysOf(table, L"open"), L"");
}
