#pragma once
// Formats of dates and times, as the date field shows them part by part.
#include "platform/kernel/files.h"

#include <string>
#include <string_view>
#include <vector>

namespace TmsControls {

struct DatePart {
    enum Kind { Text, Day, WeekDay, Month, Year, Hour, HalfDayHour, Minute, Second, HalfDay } kind = Text;
    int length = 1;     // of its letters in the format
    std::wstring text;  // of what stands between

    bool IsEditable() const { return kind != Text && kind != WeekDay; }
    std::wstring Show(const SYSTEMTIME& time) const;
    // By one or more, from the last value to the first and back.
    SYSTEMTIME Step(const SYSTEMTIME& time, int count) const;
    bool Set(SYSTEMTIME& time, int value) const;    // false: no such moment
    bool IsFull(const std::wstring& digits) const;  // no further one makes a number of it
};

// "dd", "MMM", "yyyy", "HH", "mm", "ss", "tt" and the like; others stand for themselves, quoted ones too.
std::vector<DatePart> ParseDateFormat(std::wstring_view format);
// What was typed into the parts, over a moment that says the rest; empty texts leave theirs. False: no such
// moment.
bool SetParts(SYSTEMTIME& time, const std::vector<DatePart>& parts, const std::vector<std::wstring>& typed);
std::wstring UserDateFormat();  // short
std::wstring UserTimeFormat();

std::wstring MonthName(int month, bool isShort);  // from 1
int FindMonth(std::wstring_view beginning);       // of its name; 0: none has it
std::wstring WeekDayName(int day, bool isShort);  // 0 is Sunday
int FirstDayOfWeek();
int DaysOf(int year, int month);
int WeekDayOf(int year, int month, int day);
SYSTEMTIME AddDays(const SYSTEMTIME& time, int days);
SYSTEMTIME AddMonths(const SYSTEMTIME& time, int months);  // the day stays as far as the month has it

}  // namespace TmsControls
