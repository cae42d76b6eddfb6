// What the elements of a UI document write and report when the user selects a value, and when he only looks
// at one.

#include "controls/tests/contract_elements.h"

// Also over several objects with different values.
TEST_P(Contract, PassingByChangesNothing) {
    const auto pass = [&](Stage& user, bool byMouse) {
        user.TabInto();
        if (byMouse) {
            user.display.TurnWheel(1);  // the pointer is over the field before it
            user.Leave();
            if (GetParam().traits & Opens) Open(user);
        } else {
            for (const auto& modifiers : {std::initializer_list<int>{}, {VK_SHIFT}})
                for (int i = 0; i < 2; ++i) user.Key(VK_TAB, modifiers);
        }
        if (byMouse && (GetParam().traits & Opens)) user.Key(VK_ESCAPE);
        user.Leave();
        const std::wstring story = user.TakeStory();
        if (!Told(story).writes.empty() || (!GetParam().Writes() && !story.empty()))
            Fault(user, (byMouse ? "mouse wrote " : "keys wrote ") + TmsPlatform::ToUtf8(story));
    };
    Everywhere({L"Immediate", L"OnLostFocus"}, pass);
    Everywhere({L"OnLostFocus"}, pass, L"showAmbiguous='1'");
    if ((GetParam().traits & (Types | Parts)) != Types) return;
    Everywhere(
        {L"OnLostFocus"},
        [&](Stage& user, bool byMouse) {
            if (byMouse) return;
            user.TabInto();
            user.Type(L"7");
            user.Key(VK_BACK);
            user.Leave();
            if (const std::wstring story = user.TakeStory(); !Told(story).writes.empty())
                Fault(user, "typed and erased: " + TmsPlatform::ToUtf8(story));
        },
        L"showAmbiguous='1'");
}

// With one object or several, whichever way one opens, looks and leaves. A mark that only stands there, or
// that the pointer passed over, is no choice.
TEST_P(Contract, WhoOnlyLooksChangesNothing) {
    if (!GetParam().Writes()) return;
    const bool opens = GetParam().traits & (Opens | Parts), isButton = GetParam().keys == Keys<VK_SPACE>;
    constexpr Hand stay = [](Stage&) {}, raise = [](Stage&user) { user.Key(VK_UP, {VK_MENU}); };
    constexpr Hand switchAway = [](Stage& user) {
        user.display.SwitchAway(), user.Run();
        user.display.SwitchBack(), user.Run();
    };
    const struct {
        const char* name;
        Hand hand;
        bool applies = true;
    } beginnings[] = {{"Tab", [](Stage& user) { user.TabInto(); }},
                      {"a press", Open, opens},
                      {"F4", [](Stage& user) { user.TabInto(), user.Key(VK_F4); }, opens},
                      {"Alt+Down", [](Stage& user) { user.TabInto(), user.Key(VK_DOWN, {VK_MENU}); }, opens}},
      looks[] = {{"", stay}, {", the pointer", PointAtRow}},
      ends[] = {{", a click", stay},
                {", Escape", Keys<VK_ESCAPE>},
                {", Tab", Keys<VK_TAB>},
                {", F4", Keys<VK_F4, VK_ESCAPE>},  // which may have opened it
                {", Alt+Up", raise, opens},
                {", Return", Keys<VK_RETURN>, !isButton},
                {", another program", switchAway}};
    for (const wchar_t* const update : {L"Immediate", L"OnLostFocus", L"TimeDelayed"})
        for (const wchar_t* const more :
             {L"", L"showAmbiguous='1' topShowAmbiguous='1' bottomShowAmbiguous='1'"}) {
            Stage user(GetParam(), {panel, update, more});
            for (const auto& begin : beginnings)
                for (const auto& look : looks)
                    for (const auto& end : ends) {
                        if (!begin.applies || !end.applies) continue;
                        if (look.hand == PointAtRow && end.hand == Hand(Keys<VK_RETURN>) &&
                            TakesPointedRow(GetParam()))
                            continue;
                        for (const Hand hand : {begin.hand, look.hand, end.hand}) hand(user);
                        user.Click(user.At({8, 8}, L"before"));
                        user.Run(1000);  // until a delayed one is written
                        const std::wstring story = user.TakeStory();
                        if (!Told(story).writes.empty())
                            Fault(user, (*more ? "several, " : "") + std::string(begin.name) + look.name +
                                            end.name + ": " + TmsPlatform::ToUtf8(story));
                    }
        }
}

TEST_P(Contract, ChoicesArriveOnceAndBeforeTheirEvents) {
    const auto judge = [&](Stage& user, bool byMouse) {
        user.Choose(byMouse);
        const bool isButton = GetParam().keys == Keys<VK_SPACE>;  // Return would press it once more
        if ((!byMouse && !isButton) || (GetParam().traits & Types)) user.Key(VK_RETURN);
        const std::wstring confirmed = user.TakeStory();
        user.Leave();
        const std::wstring story = confirmed + L"| " + user.TakeStory();
        const Told told(story);
        const auto fault = [&](const char* what) {
            Fault(user, std::string(byMouse ? "mouse: " : "keys: ") + what + TmsPlatform::ToUtf8(story));
        };
        if (!GetParam().Writes()) return told.events.size() == 1 ? void() : fault("not told once: ");
        if (told.writes.empty()) return fault("not written: ");
        if (told.writes.size() > 1) return fault("more than once: ");
        if (told.writes.front().empty()) return fault("nothing is chosen: ");
        if (!told.before.empty() && !told.before.front()) return fault("told too early: ");
        if (user.options.update == std::wstring(L"OnCommit") && !byMouse && Told(confirmed).writes.empty())
            fault("Return is no commit: ");
    };
    Everywhere(updateTypes, judge);
    Stage late(GetParam(), {.isLate = true});
    judge(late, true);
}

TEST_P(Contract, EscapeTakesBack) {
    if (!(GetParam().traits & (Types | Opens))) return;  // each click is a whole choice
    Everywhere({L"OnLostFocus", L"OnCommit"}, [&](Stage& user, bool byMouse) {
        if (byMouse && !(GetParam().traits & Types)) return;
        user.Choose(byMouse);
        const bool isListOpen = !(GetParam().traits & Types);
        user.Key(VK_ESCAPE);
        if (isListOpen && !user.IsOpen()) Fault(user, "closed the dialog too");
        if (user.IsOpen()) user.Leave();
        const std::wstring story = user.TakeStory();
        if (!Told(story).writes.empty()) Fault(user, "wrote " + TmsPlatform::ToUtf8(story));
    });
}

// As when only one was chosen elsewhere
TEST_P(Contract, AClickReplacesABareChoice) {
    const std::wstring_view attributes = GetParam().attributes;
    if (attributes.find(L"{Selection*}") == attributes.npos) return;
    Stage user(GetParam(), {panel});
    user.source->selection = user.source->rows.GetNodes(L"itemData")[3].Clone(true);
    user.source->UpdateListeners(L"Selection");
    user.Run();
    user.Choose(true);
    user.Leave();
    const std::wstring chosen = Describe(user.source->selection);
    if (chosen.find(L"Dogwood") != chosen.npos || chosen.empty()) Fault(user, TmsPlatform::ToUtf8(chosen));
}

// What is typed or pressed meanwhile arrives as if nothing had come.
TEST_P(Contract, NewsDoesNotDisturbTheHand) {
    const bool isField = GetParam().traits & Types;
    Everywhere({L"Immediate", L"OnLostFocus"}, [&](const Options& options, bool byMouse) {
        const auto work = [&](bool hasNewerSourceText) {
            Stage user(GetParam(), options);
            // The parts that are not typed are those of the news.
            if (!hasNewerSourceText && GetParam().traits & Parts) user.source->BringNews(true), user.Run();
            user.TakeStory();
            if (hasNewerSourceText) user.duringPress = [&] { user.source->BringNews(false), user.Run(); };
            user.Choose(byMouse);
            if (hasNewerSourceText) user.source->BringNews(isField), user.Run();
            if (isField) user.display.Type(L"8");
            if (isField || !byMouse) user.Key(VK_RETURN);
            user.Leave();
            return user.TakeStory();
        };
        const std::wstring calm = work(false), disturbed = work(true);
        const auto last = [](const std::wstring& story) {
            const Told told(story);
            return told.writes.empty() ? L"" : told.writes.back();
        };
        if (last(calm) != last(disturbed))
            Fault(options, std::string(byMouse ? "mouse: " : "keys: ") + TmsPlatform::ToUtf8(disturbed) +
                               "in place of " + TmsPlatform::ToUtf8(calm));
    });
}

// Its user has gone on meanwhile, perhaps to another object that has the same value.
TEST_P(Contract, WhatIsChosenForOneObjectReachesNoOther) {
    if (!GetParam().keys || !GetParam().Writes()) return;
    std::vector<SkColor> pictures[2];
    for (const bool chooses : {false, true}) {
        Stage user(GetParam(), {panel, L"OnLostFocus", L"enable='{Awake}'"});
        user.SetAwake(1);
        user.TabInto();
        if (chooses) GetParam().keys(user);
        if (!user.TakeStory().empty()) return;  // a click of a button is a whole choice
        user.SetAwake(0);
        user.Leave();
        user.SetAwake(1);
        user.TabInto();
        user.Leave();
        pictures[chooses] = user.TakePicture();
        if (const std::wstring story = user.TakeStory(); !Told(story).writes.empty())
            Fault(user, "is written: " + TmsPlatform::ToUtf8(story));
    }
    if (!LooksAlike(pictures[0], pictures[1])) Fault(Options{panel}, "is still shown");
}

TEST_P(Contract, WakesUpWithTheValueOfTheSource) {
    for (const wchar_t* const more : {L"enable='{Awake}'", L"visible='{Awake}'"}) {
        std::vector<SkColor> expected;
        std::wstring expectedStory;
        {
            Stage plain(GetParam(), {panel});
            plain.Click(plain.At({8, 8}, L"before"));
            expected = plain.TakePicture();
            plain.Choose(true);
            expectedStory = plain.TakeStory();
        }

        Stage user(GetParam(), {panel, L"Immediate", more});
        if (*more == L'v' && user.RectOf().Height() > 0) Fault(user, "does not begin hidden");
        user.SetAwake(1);
        user.Click(user.At({8, 8}, L"before"));
        if (const std::wstring story = user.TakeStory(); !story.empty())
            Fault(user, "wrote " + TmsPlatform::ToUtf8(story));
        const auto picture = user.TakePicture();  // one that comes later may get less room
        if (picture.size() == expected.size() && !LooksAlike(picture, expected))
            Fault(user, TmsPlatform::ToUtf8(more) + " looks different");
        user.Choose(true);
        if (const std::wstring story = user.TakeStory(); story != expectedStory)
            Fault(user, TmsPlatform::ToUtf8(more) + " " + TmsPlatform::ToUtf8(story) + "in place of " +
                            TmsPlatform::ToUtf8(expectedStory));
    }
}
