/*
 * Converts between calendar values and text: format strings are split into parts, and each part
 * can print, step or set its own field of a SYSTEMTIME. Names come from ICU in the program's
 * language, with the C library's locale data as a fallback, while the default formats and the
 * first weekday come from the user's locale. ParseDateFormat supplies the parts that Show, Step,
 * Set and SetParts work with. Date changes pass through AddDays or AddMonths, and both end in
 * WithDate, which keeps the weekday in step and refuses dates out of range. The locale and the
 * name lists are read once, on first use, and then shared by later calls.
 */
#include "platform/comctl/date-format.h"

#include "platform/comctl/type-ahead.h"
#include "platform/kernel/text.h"
#include "platform/utils/services.h"

#include <langinfo.h>
#include <locale.h>
#include <unicode/ures.h>

#include <algorithm>
#include <chrono>
#include <cwctype>
#include <memory>

namespace TmsControls {
namespace {

using namespace std::chrono;

// The locale object is created once and never freed, because its users keep needing it. If the
// environment names a locale that is not installed, newlocale returns null and the "C" locale
// takes its place.
locale_t UserLocale() {
    static const locale_t locale = [] {
        const locale_t user = newlocale(LC_TIME_MASK | LC_CTYPE_MASK, "", nullptr);
        return user ? user : newlocale(LC_TIME_MASK | LC_CTYPE_MASK, "C", nullptr);
    }();
    return locale;
}
std::wstring Info(int item) {
    return TmsKernel::FromUtf8(nl_langinfo_l(static_cast<nl_item>(item), UserLocale()));
}

using Names = std::vector<std::wstring>;

// The names of months or days in the language of the program. If ICU does not know that language, they are in
// the user's language. Empty: ICU has no names.
Names ReadNames(const char* kind, const char* width, const char* form = "format") {
    struct Closer {
        void operator()(UResourceBundle* bundle) const { ures_close(bundle); }
    };
    // The bundle is chosen by the program's own language setting, not by the user's locale, so
    // names match the rest of the interface.
    const std::string language =
        TmsKernel::ToUtf8(IGLB_UILanguage::GetInst().GetLanguageText().MakeLower().AsView());
    UErrorCode error = U_ZERO_ERROR;
    std::unique_ptr<UResourceBundle, Closer> node(ures_open(nullptr, language.c_str(), &error));
    // Each step opens a child of the present node, and reset then closes the parent. No check is
    // needed in between: ICU functions do nothing once the error code holds a failure, so a
    // missing key simply leads to an empty list.
    for (const char* const key : {"calendar", "gregorian", kind, form, width})
        node.reset(ures_getByKey(node.get(), key, nullptr, &error));
    Names names;
    for (int32_t i = 0; U_SUCCESS(error) && i < ures_getSize(node.get()); ++i) {
        int32_t length = 0;
        const UChar* const text = ures_getStringByIndex(node.get(), i, &length, &error);
        if (U_SUCCESS(error))
            names.push_back(TmsPlatform::FromUtf16({text, static_cast<size_t>(length)}).ToStdString());
    }
    return names;
}
// The fallback adds the index to the first constant of a series, so it relies on constants such as
// MON_1 to MON_12 being consecutive.
std::wstring NameAt(const Names& names, int index, int ofLocale) {
    return index >= 0 && index < static_cast<int>(names.size()) ? names[static_cast<size_t>(index)]
                                                                : Info(ofLocale + index);
}

year_month_day DateOf(const SYSTEMTIME& time) {
    return {year{time.wYear}, month{time.wMonth}, day{time.wDay}};
}
// Replaces the date and keeps the time of day. An invalid date, or a year outside 100 to 9999,
// returns the time as it was, so stepping past the end of 9999 has no effect. The weekday is
// recomputed here, so callers need not maintain it.
SYSTEMTIME WithDate(SYSTEMTIME time, const year_month_day& date) {
    const int y = static_cast<int>(date.year());
    if (y < 100 || y > 9999 || !date.ok()) return time;
    time.wYear = static_cast<WORD>(y);
    time.wMonth = static_cast<WORD>(static_cast<unsigned>(date.month()));
    time.wDay = static_cast<WORD>(static_cast<unsigned>(date.day()));
    time.wDayOfWeek = static_cast<WORD>(weekday(sys_days(date)).c_encoding());
    return time;
}

// Pads with zeros but never shortens: 5 with two digits gives "05", and 12 with one digit stays
// "12".
std::wstring Number(int value, int digits) {
    std::wstring text = std::to_wstring(value);
    while (static_cast<int>(text.size()) < digits) text.insert(0, 1, L'0');
    return text;
}

// Case matters: M is the month and m the minute, H counts to 23 and h to 12. WeekDay has no entry,
// because it shares the letter d with Day and is told apart by length in ParseDateFormat.
constexpr std::pair<wchar_t, DatePart::Kind> letters[] = {
    {L'd', DatePart::Day},    {L'M', DatePart::Month},       {L'y', DatePart::Year},
    {L'H', DatePart::Hour},   {L'h', DatePart::HalfDayHour}, {L'm', DatePart::Minute},
    {L's', DatePart::Second}, {L't', DatePart::HalfDay}};

}  // namespace

// Returns the name in the language of the program or, if ICU has no names, in the language of the user's
// locale.
std::wstring MonthName(int month, bool isShort) {
    static const Names names = ReadNames("monthNames", "wide"),
                       shortNames = ReadNames("monthNames", "abbreviated");
    return NameAt(isShort ? shortNames : names, month - 1, isShort ? ABMON_1 : MON_1);
}
std::wstring MonthTitle(int month) {
    // The stand-alone form is the one used outside a full date. Without such a list, the form used
    // in dates serves instead. With a list, a month outside 1 to 12 makes at() throw.
    static const Names names = ReadNames("monthNames", "wide", "stand-alone");
    return names.empty() ? MonthName(month, false) : names.at(static_cast<size_t>(month - 1));
}
bool IsNameLetter(wchar_t c) {
    constexpr wchar_t firstEastAsian = 0x2E80;
    return c < firstEastAsian && TmsKernel::IsLetter(c);
}
int FindMonth(std::wstring_view beginning) {
    // The 36 candidates are three runs of twelve: titles, full names, then short names. The
    // remainder by 12 turns a hit back into a month: 30 is a short name, and 30 % 12 + 1 gives 7,
    // July.
    const int found = FindByPrefix(beginning, 0, 36, [](int i) {
        const int month = i % 12 + 1;
        const std::wstring name = i < 12 ? MonthTitle(month) : MonthName(month, i >= 24);
        // In "thg 5", as in Vietnamese, only the number tells the month.
        return name.find_first_of(L"0123456789") != name.npos ? std::wstring() : name;
    });
    return found < 0 ? 0 : found % 12 + 1;
}
std::wstring WeekDayName(int day, bool isShort) {
    static const Names names = ReadNames("dayNames", "wide"),
                       shortNames = ReadNames("dayNames", "abbreviated");
    return NameAt(isShort ? shortNames : names, day, isShort ? ABDAY_1 : DAY_1);
}

// Returns the first day of the week; 0 is Sunday. The locale counts the days from 1. Its day 1 is a Sunday,
// unless _NL_TIME_WEEK_1STDAY is 19971201: that date was a Monday.
int FirstDayOfWeek() {
    // For this item the C library returns the number itself in place of a pointer, so the pointer
    // is cast and must not be dereferenced. The next item is different: its value is the first
    // byte of the string.
    const auto reference =
        static_cast<int>(reinterpret_cast<intptr_t>(nl_langinfo_l(_NL_TIME_WEEK_1STDAY, UserLocale())));
    const int first = *nl_langinfo_l(_NL_TIME_FIRST_WEEKDAY, UserLocale());
    // Both conventions lead to the same result for Monday: reference 19971201 with first 1 gives 1
    // + 1 - 1 = 1, and a Sunday reference with first 2 gives 0 + 2 - 1 = 1.
    return ((reference == 19971201 ? 1 : 0) + first - 1) % 7;
}

int DaysOf(int y, int m) {
    return static_cast<int>(static_cast<unsigned>((year{y} / month{static_cast<unsigned>(m)} / last).day()));
}
int WeekDayOf(int y, int m, int d) {
    const year_month_day date{year{y}, month{static_cast<unsigned>(m)}, day{static_cast<unsigned>(d)}};
    return static_cast<int>(weekday(sys_days(date)).c_encoding());
}

// Counting in serial days carries over into other months and years: 31 January plus 1 is 1
// February.
SYSTEMTIME AddDays(const SYSTEMTIME& time, int count) {
    return WithDate(time, year_month_day(sys_days(DateOf(time)) + days(count)));
}
SYSTEMTIME AddMonths(const SYSTEMTIME& time, int count) {
    // Adding months keeps the day number, even if the new month lacks it. 31 January plus 1 gives
    // 31 February, which is not ok() and is replaced by the last day of February.
    const year_month_day date = DateOf(time) + months(count);
    return WithDate(time, date.ok() ? date : year_month_day(date.year() / date.month() / last));
}

// "d 'de' MMMM" becomes a Day of length 1, the text " de " and a Month of length 4.
std::vector<DatePart> ParseDateFormat(std::wstring_view format) {
    std::vector<DatePart> parts;
    const auto addText = [&](wchar_t character) {
        // Adjacent plain characters are gathered into one Text part, even across a quotation mark.
        if (parts.empty() || parts.back().kind != DatePart::Text) parts.push_back({});
        parts.back().text += character;
    };
    bool isQuoted = false;
    for (size_t i = 0; i < format.size();) {
        const wchar_t c = format[i];
        const auto letter = std::ranges::find(letters, c, &std::pair<wchar_t, DatePart::Kind>::first);
        // A quotation mark only switches the mode and is itself dropped. Between two of them,
        // letters such as d or M count as plain text.
        if (c == L'\'') {
            isQuoted = !isQuoted;
            ++i;
        } else if (isQuoted || letter == std::end(letters)) {
            addText(c);
            ++i;
        } else {
            // A run of the same letter forms one part. At the end of the format the search returns
            // npos, which min cuts to the size. One or two d are the day number, three or more the
            // weekday name.
            const size_t end = std::min(format.find_first_not_of(c, i), format.size());
            const int length = static_cast<int>(end - i);
            parts.push_back({c == L'd' && length > 2 ? DatePart::WeekDay : letter->second, length, {}});
            i = end;
        }
    }
    return parts;
}

std::optional<size_t> FindPart(const std::vector<DatePart>& format,
                               std::initializer_list<DatePart::Kind> kinds) {
    // The order of the format decides, not that of the kinds: in "dd.MM.yyyy", looking for Year or
    // Month finds index 2, the month.
    const auto found = std::ranges::find_first_of(format, kinds, {}, &DatePart::kind);
    return found == format.end() ? std::nullopt : std::optional(static_cast<size_t>(found - format.begin()));
}

// Translates the locale's strftime pattern, so "%d.%m.%Y" becomes "d.M.yyyy". The year is shown
// with four digits even if the locale uses two.
std::wstring UserDateFormat() {
    std::wstring format;
    const std::wstring pattern = Info(D_FMT);
    for (size_t i = 0; i < pattern.size(); ++i) {
        if (pattern[i] != L'%') {
            format += pattern[i];
            continue;
        }
        // Skips padding flags and the E and O modifiers, so that "%-d" is treated like "%d".
        while (i + 1 < pattern.size() &&
               std::wstring_view(L"-EO").find(pattern[i + 1]) != std::wstring_view::npos)
            ++i;
        // A percent sign at the very end yields a space, which lands in the default case. One
        // unknown specifier gives up the whole pattern in favour of the fixed format, rather than
        // leaving a date with a part missing.
        switch (i + 1 < pattern.size() ? pattern[++i] : L' ') {
            case L'd':
            case L'e':
                format += L"d";
                break;
            case L'm':
                format += L"M";
                break;
            case L'b':
            case L'B':
                format += L"MMM";
                break;
            case L'y':
            case L'Y':
                format += L"yyyy";
                break;
            case L'F':
                format += L"yyyy-MM-dd";
                break;
            default:
                return L"M/d/yyyy";
        }
    }
    return format;
}

std::wstring UserTimeFormat() {
    const std::wstring pattern = Info(T_FMT);
    // The locale decides only between the 12-hour and the 24-hour clock; order and separators are
    // fixed.
    const bool hasHalves =
        pattern.find(L"%I") != std::wstring::npos || pattern.find(L"%r") != std::wstring::npos;
    return hasHalves ? L"h:mm:ss tt" : L"HH:mm:ss";
}

std::wstring DatePart::Show(const SYSTEMTIME& time) const {
    switch (kind) {
        case Text:
            return text;
        case Day:
            return Number(time.wDay, length);
        case WeekDay:
            // The weekday is computed from the date, so a wDayOfWeek that was never filled in does
            // no harm.
            return WeekDayName(WeekDayOf(time.wYear, time.wMonth, time.wDay), length == 3);
        case Month:
            return length > 2 ? MonthName(time.wMonth, length == 3) : Number(time.wMonth, length);
        case Year:
            return length > 2 ? Number(time.wYear, 4) : Number(time.wYear % 100, length);
        case Hour:
            return Number(time.wHour, length);
        case HalfDayHour:
            // Maps 0 to 12, 12 to 12 and 13 to 1, since a 12-hour clock has no zero.
            return Number((time.wHour + 11) % 12 + 1, length);
        case Minute:
            return Number(time.wMinute, length);
        case Second:
            return Number(time.wSecond, length);
        case HalfDay:
            return std::wstring(time.wHour < 12 ? L"AM" : L"PM").substr(0, static_cast<size_t>(length));
    }
    return {};
}

SYSTEMTIME DatePart::Step(const SYSTEMTIME& time, int count) const {
    const auto around = [count](WORD value, int size) {
        // The remainder of a negative number is negative in C++, hence the second addition: minute
        // 0 stepped by -1 gives -1, then 59.
        return static_cast<WORD>(((value + count) % size + size) % size);
    };
    SYSTEMTIME result = time;
    switch (kind) {
        case Day: {
            const int size = DaysOf(time.wYear, time.wMonth);
            // Wraps the zero-based day within the month, then passes the difference to AddDays.
            // For 31 January and a count of 1, the wrapped value is 0 and the difference 0 + 1 -
            // 31 = -30, which leads to 1 January.
            return AddDays(time, ((time.wDay - 1 + count) % size + size) % size + 1 - time.wDay);
        }
        case Month:
            return AddMonths(
                time, static_cast<int>(around(static_cast<WORD>(time.wMonth - 1), 12)) + 1 - time.wMonth);
        case Year:
            // Going through AddMonths turns 29 February into 28 February in a year that is not a
            // leap year.
            return AddMonths(time, 12 * count);
        case Hour:
        case HalfDayHour:
            result.wHour = around(time.wHour, 24);
            break;
        case Minute:
            result.wMinute = around(time.wMinute, 60);
            break;
        case Second:
            result.wSecond = around(time.wSecond, 60);
            break;
        case HalfDay:
            // Switches between the halves of the day whatever the count is, so a count of 2 also
            // switches once.
            result.wHour = static_cast<WORD>((time.wHour + 12) % 24);
            break;
        default:
            break;
    }
    return result;
}

// When it returns false, the time has not been touched. The limit for a day depends on the month
// and year already in the time, so those must be set first.
bool DatePart::Set(SYSTEMTIME& time, int value) const {
    const auto put = [&](WORD& field, int least, int most) {
        if (value < least || value > most) return false;
        field = static_cast<WORD>(value);
        return true;
    };
    switch (kind) {
        case Day:
            if (value < 1 || value > DaysOf(time.wYear, time.wMonth)) return false;
            time = AddDays(time, value - time.wDay);
            return true;
        case Month:
            if (value < 1 || value > 12) return false;
            time = AddMonths(time, value - time.wMonth);
            return true;
        case Year: {
            // Short years are completed around a pivot: 29 becomes 2029, 30 becomes 1930 and 99
            // becomes 1999. Values from 100 to 999 stay as they are and are refused.
            const int full = value < 30 ? value + 2000 : value < 100 ? value + 1900 : value;
            if (full < 1000 || full > 9999) return false;
            time = AddMonths(time, 12 * (full - time.wYear));
            return true;
        }
        case Hour:
            return put(time.wHour, 0, 23);
        case HalfDayHour: {
            if (value < 1 || value > 12) return put(time.wHour, 0, 23);  // a 24-hour value needs no AM or PM
            // Keeps the present half of the day: 3 becomes 15 if the hour was in the afternoon.
            // The remainder turns 12 into 0, so 12 means midnight in the morning half and noon in
            // the other.
            time.wHour = static_cast<WORD>(value % 12 + (time.wHour >= 12 ? 12 : 0));
            return true;
        }
        case Minute:
            return put(time.wMinute, 0, 59);
        case Second:
            return put(time.wSecond, 0, 59);
        default:
            return false;
    }
}

// Returns whether a part is complete, so that the next digit belongs to the next part.
// - Month: after "2" or "3", another digit may follow, because the user may type the day first although the
// format begins with the month. Otherwise the day "24" would become month 2 and day 4.
// - Minute and second: after any first digit, another digit may follow. Otherwise the mistake "8:61" would
// become 8:06:01.
bool DatePart::IsFull(const std::wstring& digits) const {
    const int most = kind == Year                          ? 9999
                     : kind == Day || kind == Month        ? 31
                     : kind == Hour || kind == HalfDayHour ? 23
                                                           : 99;
    // Full means that the usual number of digits is reached, or that even a following 0 would
    // exceed the limit: for a day, "4" is full because 40 > 31, but "3" is not. The digits must
    // not be empty, since std::stoi would throw.
    return digits.size() >= (kind == Year ? 4 : 2) || std::stoi(digits) * 10 > most;
}

// The day is set last, because the month and the year limit it.
bool SetParts(SYSTEMTIME& time, const std::vector<DatePart>& parts, const std::vector<std::wstring>& typed) {
    // Works on a copy moved to the first of the month, so a change of month or year cannot shorten
    // the day on the way. `typed` needs an entry for each part.
    SYSTEMTIME result = AddDays(time, 1 - time.wDay);
    int day = -1;
    for (size_t i = 0; i < parts.size(); ++i) {
        const std::wstring& text = typed[i];
        if (text.empty()) continue;
        if (parts[i].kind == DatePart::HalfDay) {
            // "P" means afternoon and any other text morning. The hour moves by 12 only if it lies
            // in the wrong half: 3 with "P" becomes 15, while 15 stays.
            if ((text == L"P") != (result.wHour >= 12)) result = parts[i].Step(result, 1);
            continue;
        }
        // A text that starts with a digit skips the search for names: the month is 0, the
        // condition fails, and the text is read as a number below.
        if (const int month = std::iswdigit(static_cast<wint_t>(text[0])) ? 0 : FindMonth(text)) {
            parts[i].Set(result, month);
            continue;
        }
        // Four characters are enough for a year, and the limit keeps std::stoi from overflowing.
        if (text.size() > 4) return false;
        if (parts[i].kind == DatePart::Day)
            day = std::stoi(text);
        else if (!parts[i].Set(result, std::stoi(text)))
            return false;
    }
    // Without a typed day, the original one is taken from `time`, because `result` stands on the
    // first.
    if (day < 0) day = time.wDay;
    // Days above 31 are not reduced, so Set refuses 32 as a mistake; it refuses 0 as well.
    if (day <= 31) day = std::min(day, DaysOf(result.wYear, result.wMonth));  // 31 April becomes 30 April
    if (!DatePart{.kind = DatePart::Day}.Set(result, day)) return false;
    time = result;
    return true;
}

}  // namespace TmsControls
