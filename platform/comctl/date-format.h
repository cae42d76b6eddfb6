#pragma once
// Formats of dates and times, as the date field shows them part by part.
#include "platform/kernel/files.h"

#include <initializer_list>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace TmsControls {

struct DatePart {
    enum Kind { Text, Day, WeekDay, Month, Year, Hour, HalfDayHour, Minute, Second, HalfDay } kind = Text;
    int length = 1;     // number of letters in the format: 4 for "yyyy"
    std::wstring text;  // for kind Text: the characters between the other parts

    bool IsEditable() const { return kind != Text && kind != WeekDay; }
    std::wstring Show(const SYSTEMTIME& time) const;
    // Returns `time` with this part changed by `count`. All parts except the year wrap around: December is
    // followed by January of the same year.
    SYSTEMTIME Step(const SYSTEMTIME& time, int count) const;
    bool Set(SYSTEMTIME& time, int value) const;    // false: the value does not fit this part
    bool IsFull(const std::wstring& digits) const;  // no further digit fits
};

// Understands "dd", "MMM", "yyyy", "HH", "mm", "ss", "tt" and the like. Other characters, and quoted text,
// are shown as they are.
std::vector<DatePart> ParseDateFormat(std::wstring_view format);
std::optional<size_t> FindPart(const std::vector<DatePart>& format,
                               std::initializer_list<DatePart::Kind> kinds);
// Sets the parts of `time` to the typed texts. A part with an empty text keeps its value. The 29th to 31st
// become the last day of a shorter month. False: the result is no valid time, and `time` is unchanged.
bool SetParts(SYSTEMTIME& time, const std::vector<DatePart>& parts, const std::vector<std::wstring>& typed);
std::wstring UserDateFormat();  // short format of the user's locale
std::wstring UserTimeFormat();

// Whether the character may belong to the name of a month or weekday. East Asian signs do not: those for
// year, month and day only separate the numbers.
bool IsNameLetter(wchar_t c);
std::wstring MonthName(int month, bool isShort);  // 1 is January
// The name of a month that is shown without a day: in Polish "marzec", not "marca" as in "3 marca".
std::wstring MonthTitle(int month);
// The first month with a name that begins with the text; 0: none. Its names may have different letters: in
// Czech, July is "červenec", "července" in a date, or "čvc" for short.
int FindMonth(std::wstring_view beginning);
std::wstring WeekDayName(int day, bool isShort);  // 0 is Sunday
int FirstDayOfWeek();
int DaysOf(int year, int month);
int WeekDayOf(int year, int month, int day);
SYSTEMTIME AddDays(const SYSTEMTIME& time, int days);
// If the new month does not have the day, the result is the last day of that month.
SYSTEMTIME AddMonths(const SYSTEMTIME& time, int months);

}  // namespace TmsControls
