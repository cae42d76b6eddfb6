// What controls write and report when the user selects a value or leaves without selecting one.

#include "controls/tests/contract_elements.h"

// Tested with a single value, and with several objects that have different values.
TEST_P(Contract, FocusAloneWritesNothing) {
    const auto pass = [&](ElementUser& user, bool byMouse) {
        user.TabInto();
        if (byMouse) {
            user.display.TurnWheel(1);  // must not change the value, as the pointer is not over the element
            user.ClickNextField();
            if (GetParam().traits & HasDropDown) OpenDropDown(user);
        } else {
            for (const auto& modifiers : {std::initializer_list<int>{}, {VK_SHIFT}})
                for (int i = 0; i < 2; ++i) user.Key(VK_TAB, modifiers);
        }
        if (byMouse && (GetParam().traits & HasDropDown)) user.Key(VK_ESCAPE);
        user.ClickNextField();
        const std::wstring log = user.TakeLog();
        if (!LogEntries(log).writes.empty() || (!GetParam().WritesValue() && !log.empty()))
            AddFault(user, (byMouse ? "mouse wrote " : "keys wrote ") + TmsPlatform::ToUtf8(log));
    };
    ForEachCombination({L"Immediate", L"OnLostFocus"}, pass);
    ForEachCombination({L"OnLostFocus"}, pass, L"showAmbiguous='1'");
    if ((GetParam().traits & (HasTextField | HasDateParts)) != HasTextField) return;
    ForEachCombination(
        {L"OnLostFocus"},
        [&](ElementUser& user, bool byMouse) {
            if (byMouse) return;
            user.TabInto();
            user.Type(L"7");
            user.Key(VK_BACK);
            user.ClickNextField();
            if (const std::wstring log = user.TakeLog(); !LogEntries(log).writes.empty())
                AddFault(user, "typed and erased: " + TmsPlatform::ToUtf8(log));
        },
        L"showAmbiguous='1'");
}

// Focuses an element or opens its drop-down, may move the pointer over some rows, and then leaves the
// element. No combination of these steps may write a value. For combos in which the Return key selects the
// row under the pointer, this key is not tested after moving the pointer.
TEST_P(Contract, OpeningAndHoveringWriteNothing) {
    if (!GetParam().WritesValue()) return;
    const bool opens = GetParam().traits & (HasDropDown | HasDateParts),
               isButton = GetParam().keys == PressKeys<VK_SPACE>;
    constexpr UserAction stay = [](ElementUser&) {},
                         raise = [](ElementUser&user) { user.Key(VK_UP, {VK_MENU}); };
    constexpr UserAction switchAway = [](ElementUser& user) {
        user.display.SwitchAway(), user.Run();
        user.display.SwitchBack(), user.Run();
    };
    const struct {
        const char* name;
        UserAction action;
        bool applies = true;
    } beginnings[] = {{"Tab", [](ElementUser& user) { user.TabInto(); }},
                      {"a press", OpenDropDown, opens},
                      {"F4", [](ElementUser& user) { user.TabInto(), user.Key(VK_F4); }, opens},
                      {"Alt+Down", [](ElementUser& user) { user.TabInto(), user.Key(VK_DOWN, {VK_MENU}); },
                       opens}},
      looks[] = {{"", stay}, {", the pointer", PointAtRow}},
      ends[] = {{", a click", stay},
                {", Escape", PressKeys<VK_ESCAPE>},
                {", Tab", PressKeys<VK_TAB>},
                {", F4", PressKeys<VK_F4, VK_ESCAPE>},  // Escape in case F4 has opened the drop-down
                {", Alt+Up", raise, opens},
                {", Return", PressKeys<VK_RETURN>, !isButton},
                {", another program", switchAway}};
    for (const wchar_t* const update : {L"Immediate", L"OnLostFocus", L"TimeDelayed"})
        for (const wchar_t* const more :
             {L"", L"showAmbiguous='1' topShowAmbiguous='1' bottomShowAmbiguous='1'"}) {
            ElementUser user(GetParam(), {panel, update, more});
            for (const auto& begin : beginnings)
                for (const auto& look : looks)
                    for (const auto& end : ends) {
                        if (!begin.applies || !end.applies) continue;
                        if (look.action == PointAtRow && end.action == UserAction(PressKeys<VK_RETURN>) &&
                            SelectsHoveredRow(GetParam()))
                            continue;
                        for (const UserAction action : {begin.action, look.action, end.action}) action(user);
                        user.Click(user.At({8, 8}, L"before"));
                        user.Run(1000);  // also runs timers, which must not write anything either
                        const std::wstring log = user.TakeLog();
                        if (!LogEntries(log).writes.empty())
                            AddFault(user, (*more ? "several objects, " : "") + std::string(begin.name) +
                                               look.name + end.name + ": " + TmsPlatform::ToUtf8(log));
                    }
        }
}

TEST_P(Contract, ValuesAreWrittenOnceAndBeforeTheirEvents) {
    const auto check = [&](ElementUser& user, bool byMouse) {
        user.Choose(byMouse);
        // Buttons get no Return, because it would press them again.
        const bool isButton = GetParam().keys == PressKeys<VK_SPACE>;
        if ((!byMouse && !isButton) || (GetParam().traits & HasTextField)) user.Key(VK_RETURN);
        const std::wstring confirmed = user.TakeLog();
        user.ClickNextField();
        const std::wstring log = confirmed + L"| " + user.TakeLog();
        const LogEntries entries(log);
        const auto fault = [&](const char* what) {
            AddFault(user, std::string(byMouse ? "mouse: " : "keys: ") + what + TmsPlatform::ToUtf8(log));
        };
        if (!GetParam().WritesValue())
            return entries.events.size() == 1 ? void() : fault("not exactly one event: ");
        if (entries.writes.empty()) return fault("not written: ");
        if (entries.writes.size() > 1) return fault("written more than once: ");
        if (entries.writes.front().empty()) return fault("an empty value was written: ");
        if (!entries.before.empty() && !entries.before.front())
            return fault("event before the value was written: ");
        if (user.options.update == std::wstring(L"OnCommit") && !byMouse &&
            LogEntries(confirmed).writes.empty())
            fault("Return wrote nothing: ");
    };
    ForEachCombination(updateTypes, check);
    ElementUser late(GetParam(), {.storesLater = true});
    check(late, true);
}

TEST_P(Contract, EscapeDiscardsTheInput) {
    // Only text fields and drop-downs must discard their input when the user presses Escape.
    if (!(GetParam().traits & (HasTextField | HasDropDown))) return;
    ForEachCombination({L"OnLostFocus", L"OnCommit"}, [&](ElementUser& user, bool byMouse) {
        if (byMouse && !(GetParam().traits & HasTextField)) return;
        user.Choose(byMouse);
        const bool isListOpen = !(GetParam().traits & HasTextField);
        user.Key(VK_ESCAPE);
        if (isListOpen && !user.IsDialogOpen()) AddFault(user, "closed the dialog too");
        if (user.IsDialogOpen()) user.ClickNextField();
        const std::wstring log = user.TakeLog();
        if (!LogEntries(log).writes.empty()) AddFault(user, "wrote " + TmsPlatform::ToUtf8(log));
    });
}

// A program may set the selection to the node of a single row, instead of a `<container>` of rows.
TEST_P(Contract, AClickReplacesASelectionGivenAsASingleNode) {
    const std::wstring_view attributes = GetParam().attributes;
    if (attributes.find(L"{Selection*}") == attributes.npos) return;
    ElementUser user(GetParam(), {panel});
    user.source->selection = user.source->rows.GetNodes(L"itemData")[3].Clone(true);
    user.source->UpdateListeners(L"Selection");
    user.Run();
    user.Choose(true);
    user.ClickNextField();
    const std::wstring chosen = Describe(user.source->selection);
    if (chosen.find(L"Dogwood") != chosen.npos || chosen.empty()) AddFault(user, TmsPlatform::ToUtf8(chosen));
}

// The source changes its lists and values during a click or while the user types. The result must be the same
// as without the change.
TEST_P(Contract, SourceChangesDoNotDisturbInput) {
    const bool isField = GetParam().traits & HasTextField;
    ForEachCombination({L"Immediate", L"OnLostFocus"}, [&](const Options& options, bool byMouse) {
        const auto work = [&](bool changesSource) {
            ElementUser user(GetParam(), options);
            // The test compares two runs, and both must write the same date. The user types only one part of
            // the date, and the source provides the rest. With `changesSource`, the source gets a new date
            // later. Without `changesSource`, the source gets the same new date here.
            if (!changesSource && GetParam().traits & HasDateParts) user.source->Reload(true), user.Run();
            user.TakeLog();
            if (changesSource) user.duringPress = [&] { user.source->Reload(false), user.Run(); };
            user.Choose(byMouse);
            if (changesSource) user.source->Reload(isField), user.Run();
            if (isField) user.display.Type(L"8");
            if (isField || !byMouse) user.Key(VK_RETURN);
            user.ClickNextField();
            return user.TakeLog();
        };
        const std::wstring undisturbed = work(false), disturbed = work(true);
        const auto last = [](const std::wstring& log) {
            const LogEntries entries(log);
            return entries.writes.empty() ? L"" : entries.writes.back();
        };
        if (last(undisturbed) != last(disturbed))
            AddFault(options, std::string(byMouse ? "mouse: " : "keys: ") + TmsPlatform::ToUtf8(disturbed) +
                                  "in place of " + TmsPlatform::ToUtf8(undisturbed));
    });
}

// Disables a control with unwritten input and enables it again, as if the user had selected another object.
// The control must discard the input even if both objects have the same value and the source therefore
// reports no change.
TEST_P(Contract, InputForOneObjectIsNotWrittenToTheNext) {
    if (!GetParam().keys || !GetParam().WritesValue()) return;
    std::vector<SkColor> pictures[2];
    for (const bool chooses : {false, true}) {
        ElementUser user(GetParam(), {panel, L"OnLostFocus", L"enable='{Available}'"});
        user.SetAvailable(1);
        user.TabInto();
        if (chooses) GetParam().keys(user);
        if (!user.TakeLog().empty()) return;  // some elements, such as check buttons, write at once
        user.SetAvailable(0);
        user.ClickNextField();
        user.SetAvailable(1);
        user.TabInto();
        user.ClickNextField();
        pictures[chooses] = user.TakePicture();
        if (const std::wstring log = user.TakeLog(); !LogEntries(log).writes.empty())
            AddFault(user, "wrote " + TmsPlatform::ToUtf8(log));
    }
    if (!LooksAlike(pictures[0], pictures[1])) AddFault(Options{panel}, "still shows the input");
}

TEST_P(Contract, ShowsTheValueOfTheSourceWhenItBecomesAvailable) {
    for (const wchar_t* const more : {L"enable='{Available}'", L"visible='{Available}'"}) {
        std::vector<SkColor> expected;
        std::wstring expectedLog;
        {
            ElementUser plain(GetParam(), {panel});
            plain.Click(plain.At({8, 8}, L"before"));
            expected = plain.TakePicture();
            plain.Choose(true);
            expectedLog = plain.TakeLog();
        }

        ElementUser user(GetParam(), {panel, L"Immediate", more});
        if (*more == L'v' && user.RectOf().Height() > 0) AddFault(user, "is visible at first");
        user.SetAvailable(1);
        user.Click(user.At({8, 8}, L"before"));
        if (const std::wstring log = user.TakeLog(); !log.empty())
            AddFault(user, "wrote " + TmsPlatform::ToUtf8(log));
        const auto picture = user.TakePicture();
        // An element that was hidden at first may get less room. Its picture cannot be compared then.
        if (picture.size() == expected.size() && !LooksAlike(picture, expected))
            AddFault(user, TmsPlatform::ToUtf8(more) + " looks different");
        user.Choose(true);
        if (const std::wstring log = user.TakeLog(); log != expectedLog)
            AddFault(user, TmsPlatform::ToUtf8(more) + " " + TmsPlatform::ToUtf8(log) + "in place of " +
                               TmsPlatform::ToUtf8(expectedLog));
    }
}
