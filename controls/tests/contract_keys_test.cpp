// Keys that press a button or close a dialog while a control has the focus

#include "controls/tests/contract_elements.h"

// Removes the events, because a field that fires "onEnter" uses the Return key itself.
static std::wstring WithoutEvents(std::wstring attributes) {
    for (size_t event; (event = attributes.find(L"='{OnEvent}'")) != std::wstring::npos;) {
        const size_t start = attributes.rfind(L' ', event) + 1;
        attributes.erase(start, attributes.find(L'}', event) + 2 - start);
    }
    return attributes;
}

// The control still holds its value when the key is pressed, because it writes only when the focus leaves.
// Tab and a button's letter must write it, as must Return for the default button, but Escape must discard it.
TEST_P(Contract, KeysDoTheSameInAllDialogs) {
    Element element = GetParam();
    const std::wstring attributes = WithoutEvents(element.attributes);
    element.attributes = attributes.c_str();
    constexpr std::pair<const char*, UserAction> keys[] = {
        {"Tab", PressKeys<VK_TAB>},
        {"Return", PressKeys<VK_RETURN>},
        {"Escape", PressKeys<VK_ESCAPE>},
        {"Alt+Z", [](ElementUser& user) { user.Key('Z', {VK_MENU}); }},
    };
    // A row that is only marked in an open list, or a cell that Return would select, is not chosen yet.
    const bool isOnlyMarked =
        (element.traits & SelectsOnReturn) || (element.traits & (HasTextField | HasDropDown)) == HasDropDown;
    for (const auto& [name, press] : keys) {
        std::wstring expected;
        for (const wchar_t* const place : {dialog, ownDialog}) {
            ElementUser user(element, {place, L"OnLostFocus"});
            user.TabInto();
            user.TakeLog();
            element.keys ? element.keys(user) : element.mouse(user);
            const HWND focus = GetFocus();
            const size_t written = user.source->log.size();
            press(user);
            const std::wstring log = user.TakeLog();
            const size_t command = log.find(L"shortcut"), writes = LogEntries(log).writes.size();
            const bool isWritten = writes == element.WritesValue();
            if (command != log.npos &&
                (!(isWritten || isOnlyMarked) || log.find(L' ', command) + 1 != log.size()))
                AddFault(user, name + (" wrote " + TmsPlatform::ToUtf8(log)));
            if (press == keys[2].second && log.size() > written) AddFault(user, "Escape wrote the value");
            const std::wstring result =
                log + (GetFocus() == focus ? L"" : L"focus moved ") + (user.IsDialogOpen() ? L"" : L"closed");
            if (place == dialog)
                expected = result;
            else if (result != expected)
                AddFault(user, name + (": " + TmsPlatform::ToUtf8(result)) + " in place of " +
                                   TmsPlatform::ToUtf8(expected));
        }
    }
}

TEST_P(Contract, ControlF4OpensNoDropDown) {
    if (!(GetParam().traits & HasDropDown)) return;
    ElementUser user(GetParam(), {panel});
    user.TabInto();
    const int windows = CountWindows();
    user.Key(VK_F4, {VK_CONTROL});
    if (CountWindows() != windows) AddFault(user, "opened the drop-down");
}

// In a panel, Escape only returns the focus to the document.
TEST_P(Contract, EscapeInAPanelKeepsTheSelectedRow) {
    if (!(GetParam().traits & IsList)) return;
    ElementUser user(GetParam(), {panel, L"OnLostFocus"});
    user.Choose(false);
    user.Key(VK_ESCAPE);
    EXPECT_EQ(GetFocus(), user.document);
    EXPECT_EQ(LogEntries(user.TakeLog()).writes.size(), 1u);
}

// A handler of "onCommit" or "onLostFocus" would otherwise run twice for one input.
TEST_P(Contract, ReturnInADialogReportsATextOnce) {
    if (!(GetParam().traits & HasTextField)) return;
    ElementUser user(GetParam(), {dialog, L"OnLostFocus"});
    user.Choose(false);
    user.Key(VK_RETURN);
    user.TakeLog();
    user.ClickNextField();
    EXPECT_EQ(user.TakeLog(), L"");
}

// The program enables and disables the control while its dialog is open.
TEST(ContractOwnDialogs, TabSkipsControlsThatCannotBeUsed) {
    const std::pair<Element, bool> elements[] = {
        {{L"editBox", L""}, true}, {{L"button", L""}, true}, {{L"anchors", L""}, false}};
    for (const auto& [element, takesFocus] : elements) {
        ElementUser user(element, {.place = ownDialog, .more = L"enable='{Available}'"});
        for (const bool available : {true, false}) {
            user.SetAvailable(available);
            user.TabInto();
            const HWND focus = GetFocus();
            user.ClickNextField();
            EXPECT_EQ(GetFocus() != focus, takesFocus && available) << element.type << available;
        }
    }
}

// The field in which the month is typed only exists until the date is accepted.
TEST(ContractKeys, ReturnAfterTheNameOfAMonthPressesTheDefaultButton) {
    for (const wchar_t* const place : {dialog, ownDialog}) {
        ElementUser user({L"dateTime", L"editable='1' curSel='{Date*}'"}, {place, L"OnLostFocus"});
        user.TabInto();
        user.display.Type(L"5 feb 2025");
        user.Key(VK_RETURN);
        EXPECT_TRUE(user.TakeLog().starts_with(L"Date=4569352 shortcut")) << place;
    }
}
