// The date and time field on the headless display.
#include "platform/comctl/date-format.h"
#include "platform/comctl/typed-date.h"
#include "platform/display.h"
#include "platform/glazier/theme.h"
#include "platform/mfc/date-time-ctrl.h"
#include "platform/utils/services.h"
#include "tests/support/user.h"

#include <gtest/gtest.h>

#include <cstdlib>

namespace {

using Log = std::vector<std::string>;

// Types, pastes and clicks in a date and time field and compares its value and the notifications
// that its parent gets. The parent logs one word for each of them and, when the field asks for
// free text to be read, answers with ReadTypedDate. In DateTest, Make creates the field with a
// known format and start value, input changes it, and Value and TakeLog give the results. The
// tests of month and day names need no window. They choose the language of the program, each in a
// process of its own.
class DateParent : public CWnd {
public:
    Log log;

protected:
    BOOL OnNotify(WPARAM, LPARAM lParam, LRESULT*) override {
        NMHDR& header = *reinterpret_cast<NMHDR*>(lParam);
        switch (header.code) {
            case DTN_DATETIMECHANGE:
                log.push_back("change");
                break;
            case DTN_DROPDOWN:
                log.push_back("open");
                break;
            case DTN_CLOSEUP:
                log.push_back("close");
                break;
            case DTN_USERSTRINGW: {
                auto& request = reinterpret_cast<NMDATETIMESTRINGW&>(header);
                log.push_back("text");
                // The result goes back to the field in `request`, which it evaluates after this
                // handler returns. A change is therefore logged behind "text".
                TmsControls::ReadTypedDate(header.hwndFrom, request);
                break;
            }
            default:
                break;
        }
        return TRUE;
    }
};

class DateTest : public UserTest {
protected:
    DateTest() {
        display.Reset();
        parent.CreateEx(0, AfxRegisterWndClass(0), L"", WS_POPUP | WS_VISIBLE, CRect(100, 100, 500, 400),
                        nullptr, 0);
        parent.SetForegroundWindow();
    }
    ~DateTest() override {
        field.DestroyWindow();
        parent.DestroyWindow();
        display.Reset();
    }
    // The start value is 31 January 2024, 10:20:30. Parts that the input does not touch keep these
    // numbers, and the 31st shows how days are limited in shorter months. A test that calls this
    // again must destroy the field first.
    void Make(DWORD style, const wchar_t* format) {
        field.Create(WS_VISIBLE | WS_TABSTOP | style, CRect(10, 10, 160, 34), &parent, 5);
        field.SetFormat(format);
        field.SetTime({2024, 1, 31, 10, 20, 30});
        field.SetFocus();
        display.Run();
    }
    // Gives "-" if the field has no valid date. Only minutes and seconds have leading zeros, as in
    // "2024-1-31 10:20:30", and expected values must be written alike.
    std::string Value() const {
        ATL::COleDateTime time;
        SYSTEMTIME s;
        if (!field.GetTime(time) || !time.GetAsSystemTime(s)) return "-";
        char text[40];
        std::snprintf(text, sizeof text, "%d-%d-%d %d:%02d:%02d", s.wYear, s.wMonth, s.wDay, s.wHour,
                      s.wMinute, s.wSecond);
        return text;
    }
    // Empties the log as well, so each check covers only what happened since the one before.
    Log TakeLog() { return std::exchange(parent.log, {}); }

    DateParent parent;
    CDateTimeCtrl field;
};

TEST_F(DateTest, PartsAreChangedByArrowKeysAndTyping) {
    Make(0, L"d. MMM yyyy");
    // Values set by the program are not reported.
    EXPECT_EQ(TakeLog(), Log());
    Key(VK_RIGHT);
    Key(VK_UP);
    EXPECT_EQ(Value(), "2024-2-29 10:20:30");  // February has no 31st
    Type(L"4");                                // no month begins with 4
    Key(VK_LEFT);
    Key(VK_LEFT);
    // The 4 filled the month and selected the year, so two steps to the left lead to the day. The
    // value does not change before Return, which limits 31 April to the 30th.
    Type(L"31");  // April has no 31st
    EXPECT_EQ(Value(), "2024-2-29 10:20:30");
    Key(VK_RETURN);
    EXPECT_EQ(Value(), "2024-4-30 10:20:30");
    // Return has selected the first part again, so this is the day. Two digits fill it, and Up
    // then changes the month.
    Type(L"07");
    Key(VK_UP);
    EXPECT_EQ(Value(), "2024-5-7 10:20:30");
    // Up and Return gave the first two changes. Typing 07 and pressing Up gave the other two.
    EXPECT_EQ(TakeLog(), Log(4, "change"));

    Key(VK_LEFT);
    display.MovePointer({120, 120});
    for (int i = 0; i < 6; ++i)  // a touchpad sends small parts of a notch
        display.PutEvent({.type = DisplayEvent::Wheel, .point = {120, 120}, .wheelY = 30}), display.Run();
    // Six events of 30 are 180, one and a half notches of 120. The day goes up once, from 7 to 8.
    EXPECT_EQ(Value(), "2024-5-8 10:20:30");
    EXPECT_EQ(TakeLog(), Log{"change"});
    field.SetTime(ATL::COleDateTime());
    EXPECT_EQ(TakeLog(), Log());
}

TEST_F(DateTest, ReadsCompleteDates) {
    constexpr DWORD editable = DTS_APPCANPARSE;
    // Without DTS_APPCANPARSE the keys go into the parts of the format, with it the parent may
    // read the whole text. So "24/12/2025" in M/d/yyyy is refused by the first and read with the
    // day first by the second. Typing "11/3/20250815" into parts fills month 11, day 3, year 2025,
    // hour 8 and minute 15, and the seconds stay 30. "11/3 8:15" has seconds 0 if the format has
    // no time, but keeps 30 if it has.
    const struct {
        DWORD style;
        const wchar_t *format, *typed;
        const char* value;
    } cases[] = {
        {0, L"M/d/yyyy", L"12/24/2025", "2025-12-24 10:20:30"},
        {editable, L"M/d/yyyy", L"3/4/25", "2025-3-4 10:20:30"},
        {editable, L"M/d/yyyy", L"24/12/2025", "2025-12-24 10:20:30"},  // the day first, as many write it
        {editable, L"M/d/yyyy", L"24 December", "2024-12-24 10:20:30"},
        {editable, L"yyyy-MM-dd", L"24.12.2025", "2025-12-24 10:20:30"},
        {editable, L"dd.MM.yyyy", L"3.4.2025 17:45", "2025-4-3 17:45:00"},  // in the order of the format
        {editable, L"M/d/yyyy", L"24/12/2025 17:45:12", "2025-12-24 17:45:12"},
        {editable, L"dd.MM.yyyy", L"3. April 2025", "2025-4-3 10:20:30"},
        {editable, L"dd.MM.yyyy", L"may 3, 2025", "2025-5-3 10:20:30"},
        {editable, L"d. MMMM yyyy", L"may", "2024-5-31 10:20:30"},
        {editable, L"dd.MM.yyyy", L"m", "2024-1-31 10:20:30"},  // a letter alone is no date
        {editable, L"M/d/yyyy", L"5:30 a", "2024-1-31 10:20:30"},
        {0, L"M/d/yyyy", L"24/12/2025", "2024-1-31 10:20:30"},
        {0, L"M/d/yyyy", L"5 may 2025", "2025-5-5 10:20:30"},
        {editable, L"M/d/yyyy", L"1/1/99999", "2024-1-31 10:20:30"},
        {0, L"dd.MM.yyyy", L"31122025", "2025-12-31 10:20:30"},
        {editable, L"d.M.yyyy", L"5.6.2020", "2020-6-5 10:20:30"},
        {0, L"d. M. yyyy", L"5. 6. 2020", "2020-6-5 10:20:30"},
        {0, L"d/M/yyyy", L"29/2/2028", "2028-2-29 10:20:30"},  // a leap day, typed before its year
        {0, L"M/d/yyyy", L"12\b\b3/4/2025", "2025-3-4 10:20:30"},
        {0, L"M/d/yyyy", L"2025-07-08", "2025-7-8 10:20:30"},
        {editable, L"M/d/yyyy", L"2/31/2025", "2025-2-28 10:20:30"},
        {editable, L"d.M.yyyy", L"2025-7-8", "2025-7-8 10:20:30"},
        {0, L"yyyy-MM-dd HH:mm", L"2025-11-03 08:15", "2025-11-3 8:15:30"},
        {0, L"M/d/yyyy HH:mm", L"2025-11-03 08:15", "2025-11-3 8:15:30"},
        {0, L"M/d/yyyy HH:mm", L"11/3/2025 08:15", "2025-11-3 8:15:30"},
        {0, L"M/d/yyyy HH:mm", L"11/3 8:15", "2024-11-3 8:15:30"},
        {0, L"M/d/yyyy HH:mm", L"11/3/20250815", "2025-11-3 8:15:30"},  // each full part selects the next one
        {0, L"yyyy-MM-dd HH:mm", L"2025-11-0308:15", "2025-11-3 8:15:30"},
        {0, L"HH:mm dd.MM.yyyy", L"081503.11.2025", "2025-11-3 8:15:30"},
        {editable, L"yyyy-MM-dd HH:mm", L"Nov 27, 1985", "1985-11-27 10:20:30"},
        {editable, L"MMM d, yyyy HH:mm", L"9 October 2017 10.32", "2017-10-9 10:32:30"},
        {0, L"d.M.yyyy h:mm tt", L"3.11. 08:15 pm", "2024-11-3 20:15:30"},
        {0, L"d MMM yyyy HH:mm", L"3 nov 8:15", "2024-11-3 8:15:30"},
        {editable, L"M/d/yyyy HH:mm", L"11/3 8:15", "2024-11-3 8:15:30"},
        {editable, L"M/d/yyyy", L"11/3 8:15", "2024-11-3 8:15:00"},
        {editable, L"d MMM yyyy", L"5/2/2025 8:15", "2025-2-5 8:15:00"},
        {DTS_TIMEFORMAT, L"HH:mm", L"17:45", "2024-1-31 17:45:30"},
        {DTS_TIMEFORMAT | editable, L"h:mm tt", L"5:30 pm", "2024-1-31 17:30:30"},
        {DTS_TIMEFORMAT | editable, L"h:mm tt", L"5:30 pam", "2024-1-31 5:30:30"},
        {DTS_TIMEFORMAT | editable, L"HH:mm", L"5:30 pm", "2024-1-31 17:30:00"},
        {DTS_TIMEFORMAT | editable, L"HH:mm", L"530 pm", "2024-1-31 17:30:00"},
        {DTS_TIMEFORMAT | editable, L"HH:mm", L"5.30.10", "2024-1-31 10:20:30"},  // no date, either
        {DTS_TIMEFORMAT, L"h:mm tt", L"20:15", "2024-1-31 20:15:30"},
        {DTS_TIMEFORMAT, L"HH:mm", L"7", "2024-1-31 7:20:30"},
        {DTS_TIMEFORMAT, L"HH:mm:ss", L"8:7:9", "2024-1-31 8:07:09"},
        {DTS_TIMEFORMAT, L"HH:mm:ss", L"8:61", "2024-1-31 10:20:30"},
        {0, L"d. MMMM yyyy", L"24 mar 2025", "2025-3-24 10:20:30"},
        {0, L"d MMM yyyy", L"5may2025", "2025-5-5 10:20:30"},
        {0, L"d MMM yyyy", L"2nd of May 2025", "2025-5-2 10:20:30"},    // neither November nor October
        {0, L"dd.MM.yyyy", L"15:45", "2024-1-31 10:20:30"},             // a time, not 15 April 2005
        {0, L"MMMM d, yyyy", L"Febuary 5, 2025", "2025-2-5 10:20:30"},  // letters that do not fit are skipped
        {editable, L"d 'de' MMMM 'de' yyyy", L"2 de May de 2025", "2025-5-2 10:20:30"},
        {0, L"MMM d, yyyy", L"july 4, 2025", "2025-7-4 10:20:30"},
        {0, L"d. MMM", L"3 ju\b\b8", "2024-8-3 10:20:30"},
        {0, L"d. MMM", L"3 x", "2024-1-3 10:20:30"},
    };
    for (const auto& [style, format, typed, value] : cases) {
        Make(style, format);
        Type(typed);
        // Losing the focus confirms the typed text, just as Return does in the other tests.
        parent.SetFocus();
        EXPECT_EQ(Value(), value) << typed;
        EXPECT_LE(TakeLog().size(), 2u) << typed;  // at most a request to read the text, and one change
        field.DestroyWindow();
    }
}

TEST_F(DateTest, SelectedDateIsCopiedAndReplacedByPasting) {
    for (const DWORD style : {DWORD{0}, DWORD{DTS_APPCANPARSE}}) {
        Make(style, L"M/d/yyyy");
        Key('A', {VK_CONTROL});
        // Puts the start date on the clipboard. Typing then replaces the selected date, and
        // pasting brings the old one back. The time is not in the format and stays as it was.
        Key('C', {VK_CONTROL});
        Type(L"5/6/2020");
        Key(VK_RETURN);
        EXPECT_EQ(Value(), "2020-5-6 10:20:30");
        Key('A', {VK_CONTROL});
        Key('V', {VK_CONTROL});
        EXPECT_EQ(Value(), "2020-5-6 10:20:30") << "pasted text is not confirmed yet";
        Key(VK_RETURN);
        EXPECT_EQ(Value(), "2024-1-31 10:20:30");
        field.DestroyWindow();
    }
}

TEST_F(DateTest, NextDateIsTypedFromTheFirstPart) {
    for (const DWORD style : {DWORD{0}, DWORD{DTS_APPCANPARSE}}) {
        Make(style, L"M/d/yyyy");
        Type(L"9/10/2021");
        // Return selects the month again, so the next date can be typed without moving back.
        Key(VK_RETURN);
        Type(L"5/6/2020");
        Key(VK_RETURN);
        EXPECT_EQ(Value(), "2020-5-6 10:20:30");
        Type(L"12/24/2021");  // replaced by another date before it is confirmed
        Key('A', {VK_CONTROL});
        Type(L"11/8/2022");
        Key(VK_RETURN);
        EXPECT_EQ(Value(), "2022-11-8 10:20:30");
        Type(L"12");
        // Typing 12 fills the month and selects the day already. Right must not go on to the year,
        // so 24 is the day.
        Key(VK_RIGHT);
        Type(L"24");
        Key(VK_RETURN);
        EXPECT_EQ(Value(), "2022-12-24 10:20:30");
        // 12 is the month and 1 the day. Another digit could follow the 1, so here Right does move
        // on, to the year.
        Type(L"121");
        Key(VK_RIGHT);
        Type(L"2023");
        Key(VK_RETURN);
        EXPECT_EQ(Value(), "2023-12-1 10:20:30");
        Type(L"3/4/2025");
        Key(VK_LEFT);
        Key(VK_LEFT);
        // Typing starts again at the month after two steps to the left. The year 2025 was not
        // typed over and stays.
        Type(L"1/7");  // keeps the year
        Key(VK_RETURN);
        EXPECT_EQ(Value(), "2025-1-7 10:20:30");
        // Return selected the month, so this leads to the day.
        Key(VK_RIGHT);
        Type(L"\b8");  // nothing has been typed that could be erased
        Key(VK_RETURN);
        EXPECT_EQ(Value(), "2025-1-8 10:20:30");
        field.DestroyWindow();
    }
}

TEST_F(DateTest, FormatMayChangeWhileTheUserTypes) {
    Make(0, L"M/d/yyyy");
    Type(L"2025-7");  // the year first
    // Drops what was typed so far: the result has the year 2024, not 2025. In the new format "m"
    // alone fits more than one month, and 8 then chooses August.
    field.SetFormat(L"MMM");
    Type(L"m8");
    Key(VK_RETURN);
    EXPECT_EQ(Value(), "2024-8-31 10:20:30");
}

TEST_F(DateTest, WholeDateOrTimeCanBeTypedFromAnyPart) {
    constexpr DWORD date = 0, time = DTS_TIMEFORMAT, editable = DTS_APPCANPARSE;
    // The result may depend on the part where typing starts. "650" in HH:mm is 6:50 from the hour,
    // as 65 is no hour, but changes nothing from the minute. "45:" is 4:05 from the hour and 10:45
    // from the minute. "6:50" in HH:mm:ss is 10:06:50 from the minute, but from the seconds, where
    // no part follows, it is read as a whole time.
    const struct {
        DWORD style;
        const wchar_t *format, *typed;
        // For each part that may be selected at first. A single value is for all parts.
        std::vector<std::string> values;
    } cases[] = {
        {date, L"M/d/yyyy", L"5/2/2025", {"2025-5-2 10:20:30"}},
        {date, L"M/d/yyyy", L"05/02/2025", {"2025-5-2 10:20:30"}},
        {date, L"M/d/yyyy HH:mm", L"2/3/2025", {"2025-2-3 10:20:30"}},
        {date, L"M/d/yyyy HH:mm", L"02/03/2025 11:05", {"2025-2-3 11:05:30"}},
        {date, L"M/d/yyyy HH:mm", L"2025-02-03 11:05", {"2025-2-3 11:05:30"}},
        {date, L"M/d/yyyy HH:mm:ss", L"2/3/2025", {"2025-2-3 10:20:30"}},
        {date, L"d.M.yyyy HH:mm", L"2.3.2025", {"2025-3-2 10:20:30"}},
        {date, L"M/d/yyyy h:mm tt", L"2/3/2025 6:50 pm", {"2025-2-3 18:50:30"}},
        {time, L"M/d/yyyy h:mm tt", L"2/3/2025 6:50 pm", {"2025-2-3 18:50:30"}},
        {date, L"d.M.yyyy HH:mm", L"18:50", {"18:50:30"}},
        {date, L"HH:mm d.M.yyyy", L"18:50", {"18:50:30"}},
        {date, L"M/d/yyyy HH:mm", L"6:50 pm", {"18:50:30"}},
        {date, L"M/d/yyyy h:mm tt", L"6:50 pm", {"18:50:30"}},
        {date, L"d 'de' MMMM yyyy HH:mm", L"10 de August 2017", {"2017-8-10 10:20:30"}},
        {time, L"M/d/yyyy h:mm tt", L"6:50 pm", {"18:50:30"}},
        {editable, L"M/d/yyyy", L"11:05:07", {"11:05:07"}},
        {editable, L"M/d/yyyy HH:mm", L"11:05:07", {"11:05:07"}},
        {editable, L"M/d/yyyy HH:mm", L"6:50 pm", {"18:50:00"}},
        {date, L"MMM d, yyyy HH:mm", L"Aug 5, 2025", {"2025-8-5 10:20:30"}},
        {date, L"ddd, d. MMM yyyy HH:mm", L"Sat, 7. Aug 2027 8:05", {"2027-8-7 8:05:30"}},
        {date, L"HH:mm dd.MM.yyyy", L"01.09.2006", {"2006-9-1 10:20:30"}},
        {date, L"d. M. yyyy h:mm:ss tt", L"11. 1. 2019 6:54:22 pm", {"2019-1-11 18:54:22"}},
        {editable, L"dd.MM.yyyy HH:mm", L"10.02.2019 8:05 am", {"2019-2-10 8:05:00"}},
        {time | editable, L"h:mm tt", L"06:28:53", {"6:28:53"}},
        {editable, L"d.M.yyyy", L"5.2.2025 \u0433.", {"2025-2-5 10:20:30"}},  // a Russian year
        {time | editable, L"HH:mm", L"11:05:07", {"11:05:07"}},
        {time, L"HH:mm", L"6:50", {"6:50:30"}},
        {time, L"HH:mm", L"18.05", {"18:05:30"}},
        {time, L"HH:mm", L"650", {"6:50:30", "10:20:30"}},
        {time, L"HH:mm", L"630:", {"6:30:30"}},
        {time, L"HH:mm", L"45:", {"4:05:30", "10:45:30"}},  // no hour
        {time, L"HH:mm", L"6:50 pm", {"18:50:30"}},
        {time, L"HH:mm", L"12:30 am", {"0:30:30"}},
        {time, L"HH:mm", L"18:50 pm", {"18:50:30"}},
        {time, L"HH:mm:ss", L"6:50", {"6:50:30", "10:06:50", "6:50:30"}},
        {time, L"HH:mm:ss", L"18.05.40", {"18:05:40"}},
        {time, L"h:mm tt", L"6:50", {"6:50:30"}},
        {time, L"h:mm tt", L"6:50 pm", {"18:50:30"}},
        {time, L"h:mm tt", L"650 pm", {"18:50:30"}},
        {time, L"h:mm tt", L"12:30 am", {"0:30:30"}},
        {time, L"h:mm tt", L"9 pm", {"21:20:30", "22:09:30", "21:20:30"}},
        {time, L"tt h:mm", L"6:50 pm", {"18:50:30"}},
        {time, L"h:mm:ss tt", L"6:50 pm", {"18:50:30"}},
        {time, L"h:mm:ss tt", L"6:50:40 pm", {"18:50:40"}},
    };
    for (const auto& [style, format, typed, values] : cases) {
        // Counts the parts where typing can start, two for HH:mm. A case needs either one value or
        // exactly this many, because the part is the index into its values.
        const auto parts = static_cast<size_t>(
            std::ranges::count_if(TmsControls::ParseDateFormat(format), &TmsControls::DatePart::IsEditable));
        for (size_t part = 0; part < parts; ++part) {
            Make(style, format);
            // The first part is selected after Make, so this many steps lead to the part under
            // test.
            for (size_t i = 0; i < part; ++i) Key(VK_RIGHT);
            Type(typed);
            Key(VK_RETURN);
            const std::string& value = values.size() == 1 ? values[0] : values[part];
            // A value without a hyphen is only a time. The date must then still be that of the
            // start value.
            EXPECT_EQ(Value(), value.find('-') == value.npos ? "2024-1-31 " + value : value)
                << format << " " << typed << " " << part;
            field.DestroyWindow();
        }
    }
}

TEST_F(DateTest, CalendarReportsEachDayBeforeItCloses) {
    Make(0, L"M/d/yyyy");
    Key(VK_F4);
    // Moves the chosen day down by a week, from 31 January to 7 February. The change is reported
    // at once, not when the calendar closes.
    Key(VK_DOWN);
    // Saves pictures of the open calendar in both colour schemes if this variable names a folder.
    // The checks are the same without it.
    if (const char* const folder = std::getenv("TMS_PICTURES"))
        for (const bool dark : {false, true}) {
            Glazier::Schemes().Select(dark);
            display.Run();
            display.SavePng(std::string(folder) + "/date" + (dark ? "-dark" : "") + ".png");
        }
    // Later tests in this process must find the light scheme again.
    Glazier::Schemes().Select(false);
    Key(VK_RETURN);
    EXPECT_EQ(TakeLog(), (Log{"open", "change", "close"}));
    EXPECT_EQ(Value(), "2024-2-7 10:20:30");
    Key(VK_F4);
    display.Click({450, 380}), display.Run();  // outside the calendar
    // No other day was chosen, so closing reports no change.
    EXPECT_EQ(TakeLog(), (Log{"open", "close"}));

    Key(VK_F4);
    Key(VK_DOWN);
    Key(VK_ESCAPE);  // takes back the chosen day and closes the calendar
    // The first change is 14 February, the second goes back to 7 February.
    EXPECT_EQ(TakeLog(), (Log{"open", "change", "change", "close"}));
    EXPECT_EQ(Value(), "2024-2-7 10:20:30");

    Key(VK_F4);
    Key(VK_DOWN);
    field.SetTime({2024, 2, 8, 10, 20, 30});
    // Escape takes back only a day chosen in the calendar. Here it would overwrite the newer date
    // of the program with 7 February.
    Key(VK_ESCAPE);
    EXPECT_EQ(Value(), "2024-2-8 10:20:30") << "the program has set another date meanwhile";
    TakeLog();

    Key(VK_F4);
    display.TurnWheel(-1), display.Run();  // shows other months
    Key(VK_ESCAPE);
    // Turning the wheel changes only the months shown. The value is the same, so Escape has
    // nothing to take back.
    EXPECT_EQ(TakeLog(), (Log{"open", "close"}));

    // Alt with either arrow key opens a closed calendar and closes an open one.
    for (const int key : {VK_UP, VK_DOWN, VK_DOWN, VK_UP}) display.Key(key, {VK_MENU}), display.Run();
    EXPECT_EQ(TakeLog(), (Log{"open", "close", "open", "close"}));
}

TEST_F(DateTest, FreeTextIsReadByTheParent) {
    Make(DTS_TIMEFORMAT | DTS_APPCANPARSE, L"HH:mm");
    // Begins to edit the whole field as free text.
    Key(VK_F2);
    Type(L"2020-05-06 07:08");
    Key(VK_RETURN);
    EXPECT_EQ(TakeLog(), (Log{"text", "change"}));
    // The field is for times, so only 07:08 is taken from the text and the date stays. The text
    // names no seconds, which become 0.
    EXPECT_EQ(Value(), "2024-1-31 7:08:00");
    Key(VK_F2);
    Type(L"nonsense");
    Key(VK_RETURN);
    // The parent was asked but found no date or time, so there is no change and the old value
    // stays.
    EXPECT_EQ(TakeLog(), Log{"text"});
    EXPECT_EQ(Value(), "2024-1-31 7:08:00");
}

// The locale may have another language than the program.
TEST(DateNames, AreInTheLanguageOfTheProgram) {
    // In this style, each EXPECT_EXIT starts the test program anew. The language chosen inside it
    // cannot reach the other tests.
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    const auto isGerman = [] {
        IGLB_UILanguage::GetInst().Choose(L"de");
        DATE read = 0;
        return TmsControls::MonthName(5, false) == L"Mai" &&
               TmsControls::WeekDayName(0, false) == L"Sonntag" &&
               SUCCEEDED(VarDateFromStr(L"3. M\u00E4rz 2024", 0x400, 0, &read)) &&
               COleDateTime(read) == COleDateTime(2024, 3, 3, 0, 0, 0);
    };
    // The exit code carries the result, as a failed expectation in the child process would not be
    // seen here.
    EXPECT_EXIT(std::exit(isGerman() ? 0 : 1), testing::ExitedWithCode(0), "");
    const auto isPolish = [] {
        IGLB_UILanguage::GetInst().Choose(L"pl");
        // Polish uses another form of the name inside a date, "marca", than for the month alone,
        // "marzec".
        return TmsControls::MonthName(3, false) == L"marca" && TmsControls::MonthTitle(3) == L"marzec";
    };
    EXPECT_EXIT(std::exit(isPolish() ? 0 : 1), testing::ExitedWithCode(0), "");
    const auto isPortuguese = [] {
        IGLB_UILanguage::GetInst().Choose(L"pt");  // "de" is also the beginning of December
        const auto june = TmsControls::ReadParts(TmsControls::ParseDateFormat(L"d MMM yyyy"), 0,
                                                 L"sexta-feira, 28 de junho de 1929");
        // The blanks of the format are parts as well: day, blank, month, blank, year. The month is
        // therefore at index 2. The weekday in front of the date is skipped.
        return june && TmsControls::FindMonth(june->texts[2]) == 6;
    };
    EXPECT_EXIT(std::exit(isPortuguese() ? 0 : 1), testing::ExitedWithCode(0), "");
    const auto isTurkish = [] {
        IGLB_UILanguage::GetInst().Choose(L"tr");  // the first letter of "Pazar" does not mean PM
        return TmsControls::ReadParts(TmsControls::ParseDateFormat(L"d MMM yyyy"), 0, L"P").has_value();
    };
    EXPECT_EXIT(std::exit(isTurkish() ? 0 : 1), testing::ExitedWithCode(0), "");
    const auto isCzech = [] {
        IGLB_UILanguage::GetInst().Choose(L"cs");
        const auto july = TmsControls::ReadParts(TmsControls::ParseDateFormat(L"MMM"), 0, L"\u010Dvc");
        // The short form means July. June's full name is also the beginning of July's, so an exact
        // match must come before a partial one.
        return july && TmsControls::FindMonth(july->texts[0]) == 7 &&
               TmsControls::FindMonth(L"\u010Derven") == 6;  // although "července" begins with it
    };
    EXPECT_EXIT(std::exit(isCzech() ? 0 : 1), testing::ExitedWithCode(0), "");
}

}  // namespace
