// What happens to text that is typed into a field: when it is written, and to which object.

#include "controls/tests/contract_elements.h"

// Also when it is the value that the first of them has already.
TEST_P(Contract, WhatIsTypedForSeveralObjectsReachesAll) {
    if ((GetParam().traits & (Types | Parts)) != Types) return;
    const std::wstring_view attributes = GetParam().attributes;
    const auto has = [&](const wchar_t* path) { return attributes.find(path) != attributes.npos; };
    const wchar_t* const held = has(L"{Number*}") ? L"40"
                                : has(L"{Word*}") ? L"pear"
                                : has(L"{Row*}")  ? L"Ash"
                                                  : L"Old";
    Stage user(GetParam(), {panel, L"OnLostFocus", L"showAmbiguous='1' topShowAmbiguous='1'"});
    user.TabInto();
    user.display.Type(held);
    user.Leave();
    if (Told(user.TakeStory()).writes.empty()) Fault(user, "writes nothing");
}

TEST_P(Contract, WhatIsTakenBackIsNoEdit) {
    if ((GetParam().traits & (Types | Parts)) != Types) return;
    for (const bool isEarly : {true, false}) {
        Stage user(GetParam(), {.update = L"OnLostFocus"});
        user.TabInto();
        for (const int key : {VK_END, static_cast<int>('9')}) user.Key(key);
        if (isEarly) user.source->BringNews(true), user.Run();
        user.Key(VK_BACK);
        if (!isEarly) user.source->BringNews(true), user.Run();
        user.Key(VK_TAB);
        if (const std::wstring story = user.TakeStory(); !Told(story).writes.empty())
            Fault(user, "wrote over the news: " + TmsPlatform::ToUtf8(story));
    }
    {
        Stage several(GetParam(), {.more = L"showAmbiguous='1'"});
        several.TabInto();
        several.Key('7');
        several.TakeStory();
        for (const int key : {VK_BACK, VK_TAB}) several.Key(key);
        if (const std::wstring story = several.TakeStory(); !Told(story).writes.empty())
            Fault(several, "wrote nothing over different values: " + TmsPlatform::ToUtf8(story));
    }
    Stage user(GetParam(), {.update = L"Immediate"});
    user.TabInto();
    for (const int key : {VK_END, static_cast<int>('9')}) user.Key(key);
    if (Told(user.TakeStory()).writes.empty()) return;  // numbers are written when they are whole
    user.source->BringNews(true), user.Run();
    user.Key(VK_TAB);
    if (const std::wstring story = user.TakeStory(); !Told(story).writes.empty())
        Fault(user, "wrote again, over the news: " + TmsPlatform::ToUtf8(story));
}

// What Return has written is what the next edit begins with.
TEST_P(Contract, WhatFollowsReturnIsAnEdit) {
    if ((GetParam().traits & (Types | Parts)) != Types) return;
    for (const wchar_t* const update : {L"OnLostFocus", L"OnCommit", L"TimeDelayed"}) {
        Stage user(GetParam(), {.place = panel, .update = update});
        std::wstring story;
        for (const int key : {int{'7'}, int{'9'}, VK_BACK}) {
            user.TabInto();
            if (key != '7') user.Key(VK_END);
            user.Key(key);
            user.Key(VK_RETURN);
            story += user.TakeStory() + L"| ";
        }
        const Told told(story);
        if (told.writes.size() != 3 || told.writes.front() != told.writes.back())
            Fault(user, "is not as before: " + TmsPlatform::ToUtf8(story));
    }
}

// After Escape, and after a shortcut that shows the next object, if the focus stays in the field.
TEST_P(Contract, TheNextKeyReplacesTheText) {
    if ((GetParam().traits & (Types | Parts)) != Types) return;
    constexpr Hand escape = [](Stage& user) { user.Key('7'), user.Key(VK_ESCAPE); };
    constexpr Hand showNext = [](Stage& user) {
        user.Key('7'), user.Key('S', {VK_CONTROL});
        user.source->BringNews(true), user.Run();
        user.TakeStory();
    };
    const bool isLong = GetParam().type == std::wstring_view(L"editBox.lines");
    std::wstring expected;
    const auto typeAfter = [&](Hand before) {
        Stage user(GetParam(), {.place = page, .update = L"OnLostFocus", .shortcuts = L"^s"});
        user.TabInto();
        before(user);
        if (GetFocus() == user.document) return expected;
        user.Key('8');
        user.Leave();
        return user.TakeStory();
    };
    expected = typeAfter([](Stage&) {});
    for (const Hand before : {escape, showNext}) {
        if (isLong && before == showNext) continue;  // the text may be a new version of the same one
        if (const std::wstring story = typeAfter(before); story != expected)
            Fault(Options{page}, TmsPlatform::ToUtf8(story + L"in place of " + expected));
    }
}

// It may be meant for what the click changes.
TEST_P(Contract, WhatIsTypedIsWrittenBeforeAClickElsewhere) {
    Everywhere({L"Immediate"}, [&](Stage& user, bool byMouse) {
        if (!byMouse) return;
        user.Click(user.At({8, 8}, L"before"));
        user.Type(L"new");
        GetParam().mouse(user);
        user.Leave();
        const std::wstring story = user.TakeStory();
        if (!story.starts_with(L"Before=new ")) Fault(user, TmsPlatform::ToUtf8(story));
    });
}

// Or none, when the field shows another one by then. A row that is chosen counts alone.
TEST_P(Contract, WhatIsTypedReachesItsObjectOnce) {
    if (!(GetParam().traits & Types)) return;
    enum Expected { Typed, Nothing, Row, Both };    // what was typed, then what was there before
    constexpr Hand showAnother = [](Stage& user) {  // which looks the same
        user.SetAwake(0);
        user.source->BringNews(false), user.Run();
        user.SetAwake(1);
    };
    constexpr Hand showSeveral = [](Stage& user) {
        user.SetAwake(0);
        user.source->ambiguous = 1;
        user.source->UpdateListeners(L"Ambiguous"), user.Run();
        user.SetAwake(1);
    };
    constexpr Hand deleteObject = [](Stage& user) {
        user.source->BringNews(true);
        user.SetAwake(0);
    };
    constexpr Hand chooseRow = [](Stage& user) {
        Open(user);
        const CRect rect = user.RectOf();
        user.Click({rect.left + 20, rect.bottom + 30});
    };
    constexpr Hand lookAtRows = [](Stage& user) { Open(user), user.Click(user.At({8, 8}, L"before")); };
    constexpr Hand undoLater = [](Stage& user) {
        user.Leave();
        user.TabInto();
        user.Key('Z', {VK_CONTROL});
    };
    constexpr Hand undoAfterOtherField = [](Stage& user) {
        user.source->tellsAll = true;
        user.Click(user.At({8, 8}, L"before"));
        const std::wstring story = user.TakeStory();
        user.Type(L"x");
        user.Key(VK_TAB);
        user.source->story = story;
        user.Key('Z', {VK_CONTROL});
    };
    constexpr Hand undoForAnother = [](Stage& user) {  // which has the same text
        user.Leave();
        user.source->BringNews(false), user.Run();
        user.TabInto();
        user.Key('Z', {VK_CONTROL});
    };
    constexpr Hand visitAnotherProgram = [](Stage& user) {
        user.display.SwitchAway(), user.Run(1000);
        user.display.SwitchBack(), user.Run(1000);
    };
    constexpr const wchar_t *atOnce = L"Immediate", *later = L"OnLostFocus", *delayed = L"TimeDelayed";
    const bool isCombo = std::wstring_view(GetParam().type).starts_with(L"comboBox");
    const bool hasText = !(GetParam().traits & Parts);
    const bool opens = GetParam().traits & (Opens | Parts);
    const bool isText = isCombo || std::wstring_view(GetParam().type).starts_with(L"editBox");
    const struct {
        const char* name;
        Hand then;
        Expected expected;
        bool applies = true;
        std::vector<const wchar_t*> updates = {L"OnLostFocus"};
    } gestures[] = {
        {"left", [](Stage&) {}, Typed},
        {"news", [](Stage& user) { user.source->BringNews(false), user.Run(); }, Typed},
        {"disabled for a moment", [](Stage& user) { user.SetAwake(0), user.SetAwake(1); }, Typed},
        {"another object", showAnother, Nothing, true, {atOnce, later, delayed}},
        {"several objects", showSeveral, Nothing, true, {atOnce, later, delayed}},
        {"none", deleteObject, Nothing, true, {atOnce, later, delayed}},
        {"a row", chooseRow, Row, isCombo, {later, L"OnCommit"}},
        {"undone for the next object", undoForAnother, Typed, hasText},
        {"undone later", undoLater, Both, isText},
        {"undone after another field", undoAfterOtherField, Both, isText},
        {"another program", visitAnotherProgram, Typed, true, {later, atOnce, delayed}},
        {"a look at what opens", lookAtRows, Typed, opens, {later, atOnce, delayed}},
        {"Escape, which is late", Keys<VK_ESCAPE>, Typed, isText, {atOnce, delayed}},
        {"Escape", Keys<VK_ESCAPE>, Nothing},
        {"undone", [](Stage& user) { user.Key('Z', {VK_CONTROL}); }, Nothing, hasText},
        {"done again", [](Stage& user) { user.Key('Z', {VK_CONTROL}), user.Key('Y', {VK_CONTROL}); }, Typed,
         hasText},
        {"erased, which is undone",
         [](Stage& user) { user.Key('A', {VK_CONTROL}), user.Key(VK_DELETE), user.Key('Z', {VK_CONTROL}); },
         Typed, hasText},
    };
    for (const bool isEmpty : {false, true}) {
        std::wstring typed;
        for (const auto& [name, then, expected, applies, updates] : gestures)
            for (const wchar_t* const update : updates) {
                if (!applies) continue;
                Stage user(GetParam(), {panel, update, L"enable='{Awake}' showAmbiguous='{Ambiguous}'"});
                user.source->ambiguous = isEmpty;
                user.source->UpdateListeners(L"Ambiguous");
                user.SetAwake(1);
                user.TabInto();
                user.display.Type(L"7"), user.Run();
                if (update == delayed) user.Run(1000);
                if (expected == Nothing && update != later) user.TakeStory();
                then(user);
                user.Leave();
                const std::vector<std::wstring> writes = Told(user.TakeStory()).writes;
                if (typed.empty() && !writes.empty()) typed = writes.back();
                const bool isRight = expected == Nothing ? writes.empty()
                                     : expected == Typed ? writes == std::vector{typed}
                                     : expected == Both  ? writes.size() == (isEmpty ? 1 : 2)
                                                         : writes.size() == 1 && writes[0] != typed;
                if (isRight) continue;
                std::wstring all;
                for (const std::wstring& each : writes) all += each + L" ";
                Fault(user, name + (isEmpty ? ", several" : std::string()) + ": " + TmsPlatform::ToUtf8(all));
            }
    }
}

// By another program or a question, or while the program disables the field for a moment
TEST_P(Contract, TypingGoesOnAfterAnInterruption) {
    if (!(GetParam().traits & Types)) return;
    constexpr std::pair<const char*, Hand> interruptions[] = {
        {"nothing", [](Stage&) {}},
        {"another program",
         [](Stage& user) {
             user.display.SwitchAway(), user.Run();
             user.display.SwitchBack(), user.Run();
         }},
        {"a question",
         [](Stage& user) {
             user.display.QueueStep([&] { user.display.Key(VK_ESCAPE); });
             user.uiMgr.ShowDialog(L"question", user.manager.GetDataContext());
             user.Run();
         }},
        {"disabled",
         [](Stage& user) {
             user.SetAwake(0);
             user.SetAwake(1);
         }},
    };
    const bool isCompleted = std::wstring_view(GetParam().attributes).starts_with(L"items='{Rows}'");
    const bool isDate = GetParam().traits & Parts;
    const wchar_t* const first = isCompleted ? L"Bi" : isDate ? L"5" : L"1.";
    const wchar_t* const second = isCompleted ? L"r" : isDate ? L"20" : L"5";
    for (const wchar_t* const place : {panel, dialog}) {
        std::wstring expected;
        for (const auto& [name, interrupt] : interruptions) {
            Stage user(GetParam(), {place, L"OnLostFocus", L"enable='{Awake}'"});
            user.SetAwake(1);
            user.TabInto();
            user.display.Type(first);
            user.Run();
            interrupt(user);
            if (isDate) user.Key(VK_RIGHT);  // where it has gone by itself
            user.display.Type(second);
            user.Leave();
            const std::wstring story = user.TakeStory();
            const Told told(story);
            const std::wstring last = told.writes.empty() ? L"" : told.writes.back();
            if (&interrupt == &interruptions[0].second) expected = last;
            if (last != expected)
                Fault(user, std::string(name) + ": " + TmsPlatform::ToUtf8(last) + " in place of " +
                                TmsPlatform::ToUtf8(expected));
        }
    }
}

// Later it may be for something else.
TEST_P(Contract, WhatIsTypedIsWrittenWhenItsFieldGoes) {
    if (!(GetParam().traits & Types)) return;
    std::wstring expected;
    for (const wchar_t* const more : {L"", L"visible='{Awake}'", L"enable='{Awake}' visible='{Awake}'"}) {
        Stage user(GetParam(), {panel, L"OnLostFocus", more});
        user.SetAwake(1);
        user.TabInto();
        user.display.Type(L"7");
        *more ? user.SetAwake(0) : user.Leave();
        const std::wstring story = user.TakeStory();
        if (!*more) expected = story;
        if (story != expected)
            Fault(user, TmsPlatform::ToUtf8(more + (L" " + story) + L"in place of " + expected));
        user.SetAwake(1);
        if (const std::wstring later = user.TakeStory(); !later.empty())
            Fault(user, TmsPlatform::ToUtf8(L"later " + later));
    }
}
