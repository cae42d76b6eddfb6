// Date fields.

#include "controls/tests/contract_elements.h"

TEST(ContractDates, WordsEndLikeDigits) {
    for (const wchar_t* const type : {L"dateTime", L"dateTimeEx"})
        for (const wchar_t* const place : {panel, dialog, bar})
            for (const int key : {VK_RETURN, VK_F4}) {
                std::wstring stories[2];
                for (const bool inWords : {false, true}) {
                    Stage user({type, L"editable='1' curSel='{Date*}'"}, {place, L"OnCommit"});
                    user.Click(user.At({12, 10}));
                    user.display.Type(inWords ? L"May 6 2025" : L"5/6/2025");
                    const int closed = CountWindows();
                    user.Key(key);
                    stories[inWords] = user.TakeStory() + (CountWindows() > closed ? L"opens " : L"") +
                                       (GetFocus() == user.document ? L"leaves" : L"");
                }
                EXPECT_NE(stories[0], L"") << type << place << key;
                EXPECT_EQ(stories[1], stories[0]) << type << place << key;
            }
}

TEST(ContractDates, TheDayFromBeforeTheNewsCanBeChosen) {
    for (const wchar_t* const type : {L"dateTime", L"dateTimeEx"}) {
        const Element date{type, L"curSel='{Date*}'"};
        Stage user(date, {panel});
        Open(user);
        user.source->date = ATL::COleDateTime(2025, 3, 30, 12, 30, 0);
        user.source->UpdateListeners(L"Date");
        user.Run();
        Keys<VK_RIGHT, VK_LEFT, VK_RETURN>(user);
        EXPECT_NE(user.TakeStory(), L"") << type;
    }
}

TEST(ContractDates, AChosenDayGivesTheKeyboardBack) {
    for (const wchar_t* const type : {L"dateTime", L"dateTimeEx"})
        for (const wchar_t* const place : {panel, dialog, bar})
            for (const Hand choose : {Keys<VK_DOWN, VK_RETURN>, Keys<VK_DOWN, VK_UP, VK_RETURN>}) {
                const Element date{type, L"curSel='{Date*}'"};
                Stage user(date, {place});
                Open(user);
                choose(user);
                EXPECT_EQ(GetFocus() == user.document, place != dialog) << type << place;
            }
}
