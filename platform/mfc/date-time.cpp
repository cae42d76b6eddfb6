/*
 * Converts dates between text, SYSTEMTIME and DATE, a number of days with the time of day as its
 * fraction. For text, Reader sorts the numbers into date and time and notes a named month; Parse
 * decides which number is the day, month or year, with the help of UserStyle. Both text and
 * SYSTEMTIME end in MakeDate, which checks the ranges, so an impossible date is refused instead of
 * carried over. COleDateTime builds on the same functions and keeps the outcome in its status.
 */
#include "platform/mfc/date-time.h"

#include "platform/comctl/date-format.h"
#include "platform/kernel/text.h"

#include <langinfo.h>
#include <locale.h>

#include <chrono>
#include <cmath>
#include <ctime>
#include <optional>
#include <span>

namespace {

using namespace std::chrono;

// Day 0 of a DATE. 1 January 1900 is therefore day 2.
constexpr sys_days Epoch = year{1899} / 12 / 30;
constexpr double FirstDay = -657434;  // 1 January 100
// The first day that is no longer allowed; 31 December 9999 is day 2958465.
constexpr double EndDay = 2958466;    // after 31 December 9999
constexpr int DaySeconds = 86400;

std::optional<DATE> MakeDate(int y, int m, int d, int hour, int minute, int second) {
    if (m < 1 || m > 12 || d < 1 || d > 31) return {};  // std::chrono keeps only 8 bits of larger numbers
    const year_month_day date{year{y}, month{static_cast<unsigned>(m)}, day{static_cast<unsigned>(d)}};
    if (y < 100 || y > 9999 || !date.ok()) return {};
    if (hour < 0 || hour > 23 || minute < 0 || minute > 59 || second < 0 || second > 59) return {};
    const double days = static_cast<double>((sys_days(date) - Epoch).count());
    const double time = (hour * 3600 + minute * 60 + second) / static_cast<double>(DaySeconds);
    return days < 0 ? days - time : days + time;  // day -1 at 6:00 is -1.25
}

// Completes a year of one or two digits, for instance 20 to 2020. Returns 0 for three digits, because such a
// year is incomplete.
int FullYear(int y, size_t digits) { return digits == 3 ? 0 : digits < 3 ? y + (y < 30 ? 2000 : 1900) : y; }

// How the user writes dates: the order of day, month and year, and the names of months and days, full and
// short, in the language of the locale and in that of the program.
struct DateStyle {
    std::string order;  // the letters d, m and y in the user's order
    // Four blocks of 12 or 7 names: full and short ones of the locale, then full and short ones of
    // the program. FindName relies on this layout.
    std::wstring months[48], days[28];
};

const DateStyle& UserStyle() {
    // Built once, at the first call, so later changes of the locale have no effect. The object is
    // deliberately not deleted and stays usable while the program exits.
    static const DateStyle& style = *new DateStyle([] {
        DateStyle result;
        const locale_t locale = newlocale(LC_TIME_MASK | LC_CTYPE_MASK, "", nullptr);
        const std::string format = locale ? nl_langinfo_l(D_FMT, locale) : "%m/%d/%y";
        for (size_t i = 0; i + 1 < format.size(); ++i) {
            if (format[i] != '%') continue;
            char c = format[++i];
            // Skips a modifier between the percent sign and the letter: "%-d.%-m.%Y" gives "dmy".
            if (c == '-' || c == 'E' || c == 'O') c = i + 1 < format.size() ? format[++i] : c;
            if (c == 'D') result.order = "mdy";
            if (c == 'F') result.order = "ymd";
            if (c == 'd' || c == 'e') result.order += 'd';
            if (c == 'm' || c == 'b' || c == 'B') result.order += 'm';
            if (c == 'y' || c == 'Y') result.order += 'y';
        }
        // Parse needs all three parts. A format such as "%d %b" gives just "dm" and falls back to
        // the default.
        if (result.order.size() != 3) result.order = "mdy";
        const auto read = [&](std::span<std::wstring> names, int whole, int abbreviated, auto ofProgram) {
            const int count = static_cast<int>(names.size()) / 4;
            for (int i = 0; i < count; ++i) {
                // Counts on the constants of the names being consecutive, from MON_1 to MON_12 for
                // instance.
                const auto ofLocale = [&](int first) {
                    return locale
                               ? TmsKernel::FromUtf8(nl_langinfo_l(static_cast<nl_item>(first + i), locale))
                               : std::wstring();
                };
                names[i] = ofLocale(whole);
                names[i + count] = ofLocale(abbreviated);
                names[i + 2 * count] = ofProgram(i, false);
                names[i + 3 * count] = ofProgram(i, true);
            }
            for (std::wstring& name : names)
                if (name.ends_with(L'.')) name.pop_back();  // the parser ignores the dot in "5 Dec. 2020"
        };
        read(result.months, MON_1, ABMON_1,
             [](int i, bool isShort) { return TmsControls::MonthName(i + 1, isShort); });
        read(result.days, DAY_1, ABDAY_1, TmsControls::WeekDayName);
        if (locale) freelocale(locale);
        return result;
    }());
    return style;
}

// Returns the number of the named month or weekday, counted from 0; -1: unknown name. English names are also
// accepted, and may be shortened to three letters or more.
int FindName(std::wstring_view word, std::span<const std::wstring> own,
             std::span<const std::wstring_view> english) {
    // Compares the word with an equally long beginning of the name: "Sept" finds September, while
    // "Ma" is too short. English comes first and wins if a word fits both.
    for (size_t i = 0; i < english.size(); ++i)
        if (word.size() >= 3 && word.size() <= english[i].size() &&
            !TmsKernel::CompareNoCase(word, english[i].substr(0, word.size())))
            return static_cast<int>(i);
    // These names must match in full. The remainder leads from the block to the number: with 12
    // months, index 26 is 2, which is March.
    for (size_t i = 0; i < own.size(); ++i)
        if (!TmsKernel::CompareNoCase(word, own[i])) return static_cast<int>(i % english.size());
    return -1;
}
int MonthNamed(std::wstring_view word) {  // 1 to 12; 0: not a month
    static constexpr std::wstring_view english[] = {L"January",   L"February", L"March",    L"April",
                                                    L"May",       L"June",     L"July",     L"August",
                                                    L"September", L"October",  L"November", L"December"};
    // The addition turns the -1 for an unknown name into 0.
    return FindName(word, UserStyle().months, english) + 1;
}
bool IsWeekDay(std::wstring_view word) {
    static constexpr std::wstring_view english[] = {L"Sunday",   L"Monday", L"Tuesday", L"Wednesday",
                                                    L"Thursday", L"Friday", L"Saturday"};
    return FindName(word, UserStyle().days, english) >= 0;
}

struct Number {
    int value = 0;
    // Tells "20", which is short for 2020, from "0020", which is the year 20.
    size_t digits = 0;
};

// Collects the numbers of the date and the time, and the named month. Read returns false if part of the text
// fits neither a date nor a time.
struct Reader {
    std::vector<Number> date;
    std::vector<int> time;
    int namedMonth = 0;
    bool afternoon = false, morning = false;

    // Example: "5/12/2020 14:30" gives the date numbers 5, 12 and 2020 and the time numbers 14 and
    // 30.
    bool Read(std::wstring_view text) {
        for (size_t i = 0; i < text.size();) {
            const wchar_t c = text[i];
            if (c >= L'0' && c <= L'9') {
                Number number;
                for (; i < text.size() && text[i] >= L'0' && text[i] <= L'9'; ++i, ++number.digits) {
                    // Refuses a fifth digit, so a date without separators, such as 20201231, is
                    // not accepted.
                    if (number.digits >= 4) return false;
                    number.value = number.value * 10 + (text[i] - L'0');
                }
                // A number belongs to the time if a colon follows it or came just before it. In
                // "14:30 5", this holds for 14 and 30, and 5 goes to the date.
                const bool inTime = (i < text.size() && text[i] == L':') || (!time.empty() && afterColon);
                afterColon = i < text.size() && text[i] == L':';
                if (inTime)
                    time.push_back(number.value);
                else
                    date.push_back(number);
                // A colon is accepted only here, directly after a number. Elsewhere it ends in the
                // last branch, so "14 :30" fails.
                if (afterColon) ++i;
            } else if (TmsControls::IsNameLetter(c)) {
                const size_t start = i;
                while (i < text.size() && TmsControls::IsNameLetter(text[i])) ++i;
                if (!Word(text.substr(start, i - start))) return false;
            } else if (TmsKernel::IsBlank(c) || c == L'/' || c == L'-' || c == L'.' || c == L',') {
                ++i;
            } else {
                return false;
            }
        }
        // The text must not end with an open colon, and a time has two or three numbers.
        return !afterColon && time.size() != 1 && time.size() <= 3;
    }

private:
    bool Word(std::wstring_view word) {
        if (!TmsKernel::CompareNoCase(word, L"am")) return morning = true;
        if (!TmsKernel::CompareNoCase(word, L"pm")) return afternoon = true;
        // Weekdays are ignored. In some languages the short names of a weekday and a month are equal: such a
        // word counts as the month only if the text names no other month.
        const int month = MonthNamed(word);
        const bool isWeekDay = IsWeekDay(word);
        // Once a month is certain, a further word must be a weekday. Example: if "mar" is both,
        // "mar 5 may" first takes March and then replaces it by May.
        if (!month || (namedMonth && !isMonthWeekDay)) return isWeekDay;
        namedMonth = month;
        isMonthWeekDay = isWeekDay;
        return true;
    }

    bool afterColon = false, isMonthWeekDay = false;
};

std::optional<DATE> Parse(std::wstring_view text) {
    Reader r;
    if (!r.Read(text) || (r.date.empty() && r.time.empty())) return {};
    if ((r.morning || r.afternoon) && r.time.empty() && r.date.size() == 1) {  // "5 pm"
        r.time = {r.date[0].value, 0};
        r.date.clear();
    }

    int hour = 0, minute = 0, second = 0;
    if (!r.time.empty()) {
        hour = r.time[0], minute = r.time[1], second = r.time.size() > 2 ? r.time[2] : 0;
        if (r.morning || r.afternoon) {
            if (hour < 1 || hour > 12 || (r.morning && r.afternoon)) return {};
            // 12 am becomes 0, 12 pm stays 12, and 5 pm becomes 17.
            hour = hour % 12 + (r.afternoon ? 12 : 0);
        }
    } else if (r.morning || r.afternoon) {
        // "am" or "pm" without a time, as in "5/12 pm".
        return {};
    }
    if (r.date.empty()) {
        if (r.namedMonth) return {};
        // A time alone falls on day 0, so the DATE is a pure fraction: 18:00 is 0.75.
        return MakeDate(1899, 12, 30, hour, minute, second);
    }

    const std::time_t now = std::time(nullptr);
    std::tm local{};
    localtime_r(&now, &local);
    // Parts that the text leaves out keep these values: the current year and the first day of the
    // month.
    int year = local.tm_year + 1900, month = r.namedMonth, day = 1;
    // 29 becomes 2029 and 30 becomes 1930. Three digits give 0, which MakeDate refuses.
    const auto takeYear = [&](const Number& n) { year = FullYear(n.value, n.digits); };

    if (r.namedMonth) {
        if (r.date.size() > 2) return {};
        // "30 December 2020", "December 30, 2020", "2020 December 30", or without a day: "December 2020"
        const bool yearFirst = r.date[0].digits > 2;
        // A single short number is the day, so "May 20" is 20 May of this year, not May 2020.
        if (r.date.size() == 1 && !yearFirst) day = r.date[0].value;
        if (r.date.size() == 1 && yearFirst) takeYear(r.date[0]);
        if (r.date.size() == 2) {
            day = r.date[yearFirst ? 1 : 0].value;
            takeYear(r.date[yearFirst ? 0 : 1]);
        }
        return MakeDate(year, month, day, hour, minute, second);
    }

    std::string order = UserStyle().order;
    if (r.date[0].digits > 2) order = "ymd";
    // "12/2020" is a month and a year. With two short numbers the year drops out of the user's
    // order: "31.12" is read as "dm".
    if (r.date.size() == 2) {
        if (r.date[1].digits > 2)
            order = "my";
        else if (r.date[0].digits > 2)
            order = "ym";
        else
            std::erase(order, 'y');
    }
    if (r.date.size() != order.size()) return {};
    for (size_t i = 0; i < order.size(); ++i) {
        if (order[i] == 'y') takeYear(r.date[i]);
        if (order[i] == 'm') month = r.date[i].value;
        if (order[i] == 'd') day = r.date[i].value;
    }
    // In the order "dmy", "12/31/2020" fails here because there is no month 31; the swap below
    // then finds 31 December.
    const auto date = MakeDate(year, month, day, hour, minute, second);
    // If there is no such date, the day and the month are swapped, unless the text begins with the year.
    const bool mayBeSwapped = order.find('d') != order.npos && order.front() != 'y';
    return date || !mayBeSwapped ? date : MakeDate(year, day, month, hour, minute, second);
}

}  // namespace

// Ignores the two DWORD parameters. The date is written only on success, and a null text counts as
// a mismatch.
HRESULT VarDateFromStr(const wchar_t* text, DWORD, DWORD, DATE* date) {
    const std::optional<DATE> parsed = text ? Parse(text) : std::nullopt;
    if (!parsed) return DISP_E_TYPEMISMATCH;
    *date = *parsed;
    return S_OK;
}

BOOL VariantTimeToSystemTime(DATE date, SYSTEMTIME* time) {
    // Before day 0 the fraction points away from zero: 1 January 100 at 18:00 is -657434.75, hence
    // the - 1. The negated form also refuses NaN.
    if (!(date > FirstDay - 1 && date < EndDay)) return FALSE;
    double whole = std::trunc(date);
    int seconds = static_cast<int>(std::lround(std::fabs(date - whole) * DaySeconds));
    // Rounding may reach a full day: 2.999999 becomes day 3 at 0:00, not 24:00 on day 2.
    if (seconds == DaySeconds) seconds = 0, whole += 1;
    const sys_days at = Epoch + days(static_cast<int>(whole));
    const year_month_day ymd(at);
    *time = {};
    time->wYear = static_cast<WORD>(static_cast<int>(ymd.year()));
    time->wMonth = static_cast<WORD>(static_cast<unsigned>(ymd.month()));
    time->wDay = static_cast<WORD>(static_cast<unsigned>(ymd.day()));
    time->wDayOfWeek = static_cast<WORD>(weekday(at).c_encoding());
    time->wHour = static_cast<WORD>(seconds / 3600);
    time->wMinute = static_cast<WORD>(seconds / 60 % 60);
    time->wSecond = static_cast<WORD>(seconds % 60);
    return TRUE;
}

BOOL SystemTimeToVariantTime(const SYSTEMTIME* time, DATE* date) {
    const auto made =
        MakeDate(time->wYear, time->wMonth, time->wDay, time->wHour, time->wMinute, time->wSecond);
    if (!made) return FALSE;
    // MakeDate knows whole seconds only, so the milliseconds are added here, away from zero for
    // negative days.
    const double fraction = time->wMilliseconds / 1000.0 / DaySeconds;
    *date = *made < 0 ? *made - fraction : *made + fraction;
    return TRUE;
}

namespace ATL {

COleDateTime::COleDateTime(int year, int month, int day, int hour, int minute, int second) {
    const auto made = MakeDate(year, month, day, hour, minute, second);
    // The 0 is itself a valid date, so only the status shows the failure.
    m_dt = made.value_or(0);
    m_status = made ? valid : invalid;
}

COleDateTime COleDateTime::GetCurrentTime() {
    const std::time_t now = std::time(nullptr);
    std::tm t{};
    localtime_r(&now, &t);
    // tm_sec can be 60 in a leap second, which MakeDate would refuse.
    return {t.tm_year + 1900, t.tm_mon + 1, t.tm_mday, t.tm_hour, t.tm_min, std::min(t.tm_sec, 59)};
}

bool COleDateTime::GetAsSystemTime(SYSTEMTIME& time) const {
    return m_status == valid && VariantTimeToSystemTime(m_dt, &time);
}

bool COleDateTime::SetSystemTime(const SYSTEMTIME& time) {
    // On failure m_dt keeps its former value, and the status marks it as invalid.
    const bool possible = SystemTimeToVariantTime(&time, &m_dt);
    m_status = possible ? valid : invalid;
    return possible;
}

}  // namespace ATL
