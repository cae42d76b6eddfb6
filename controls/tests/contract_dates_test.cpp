// Date fields

#include "controls/tests/contract_elements.h"

// Runs the same entry twice per type, place and key, first in digits and then in words, and
// compares the two logs. The bool inWords doubles as the index, so logs[0] holds the digits.
TEST(ContractDates, DatesInWordsAreWrittenLikeDatesInDigits) {
    for (const wchar_t* const type : {L"dateTime", L"dateTimeEx"})
        for (const wchar_t* const place : {panel, dialog, bar})
            for (const int key : {VK_RETURN, VK_F4}) {
                std::wstring logs[2];
                for (const bool inWords : {false, true}) {
                    ElementUser user({type, L"editable='1' curSel='{Date*}'"}, {place, L"OnCommit"});
                    user.Click(user.At({12, 10}));
                    user.display.Type(inWords ? L"May 6 2025" : L"5/6/2025");
                    // Counted after typing, so that only a window opened by the key itself adds
                    // "opens" to the log.
                    const int closed = CountWindows();
                    user.Key(key);
                    logs[inWords] = user.TakeLog() + (CountWindows() > closed ? L"opens " : L"") +
                                    (GetFocus() == user.document ? L"leaves" : L"");
                }
                // Two empty logs would be equal, so the digits must have left some trace first.
                EXPECT_NE(logs[0], L"") << type << place << key;
                EXPECT_EQ(logs[1], logs[0]) << type << place << key;
            }
}

// The source changes the date while the calendar is open. The user can still select the day that was marked
// before.
TEST(ContractDates, TheFormerDayCanBeSelectedAfterTheSourceChanged) {
    for (const wchar_t* const type : {L"dateTime", L"dateTimeEx"}) {
        const Element date{type, L"curSel='{Date*}'"};
        ElementUser user(date, {panel});
        OpenDropDown(user);
        user.source->date = ATL::COleDateTime(2025, 3, 30, 12, 30, 0);
        user.source->UpdateListeners(L"Date");
        user.Run();
        // Right and Left cancel each other out, so Return confirms the day that was marked at the
        // start.
        PressKeys<VK_RIGHT, VK_LEFT, VK_RETURN>(user);
        EXPECT_NE(user.TakeLog(), L"") << type;
    }
}

TEST(ContractDates, SelectingADayReturnsTheFocus) {
    // The bool tells whether the focus should go back to the document. In a dialog it must not go
    // there in any case, hence the extra condition on place below.
    constexpr std::pair<UserAction, bool> cases[] = {
        {PressKeys<VK_DOWN, VK_RETURN>, true},
        {PressKeys<VK_DOWN, VK_UP, VK_RETURN>, true},
        {PressKeys<VK_DOWN, VK_F2>, false},  // begins to type the date
    };
    for (const wchar_t* const type : {L"dateTime", L"dateTimeEx"})
        for (const wchar_t* const place : {panel, dialog, bar})
            for (const auto& [choose, returnsFocus] : cases) {
                const Element date{type, L"editable='1' curSel='{Date*}'"};
                ElementUser user(date, {place});
                OpenDropDown(user);
                choose(user);
                EXPECT_EQ(GetFocus() == user.document, returnsFocus && place != dialog) << type << place;
            }
}

// The shortcut may select another object, for which the day is not meant.
TEST(ContractDates, AShortcutFindsTheDayOfTheOpenCalendar) {
    for (const wchar_t* const type : {L"dateTime", L"dateTimeEx"}) {
        ElementUser user({type, L"curSel='{Date*}'"}, {.place = panel, .shortcuts = L"^s"});
        user.TabInto();
        user.Key(VK_F4);
        user.Key(VK_DOWN);
        user.Key('S', {VK_CONTROL});
        // Both numbers must agree: the day is written before the shortcut runs, and the shortcut
        // already sees it.
        EXPECT_EQ(user.TakeLog(), L"Date=4535852 shortcut(4535852) ") << type;
        user.Key(VK_ESCAPE);
        user.ClickNextField();
        // The shortcut has written the day, so Escape and leaving the field must not write it
        // again.
        EXPECT_EQ(user.TakeLog(), L"") << type;
    }
}
