#include "platform/comctl/typed-date.h"

#include "platform/comctl/edit-text.h"
#include "platform/comctl/type-ahead.h"
#include "platform/kernel/text.h"
#include "platform/mfc/date-time.h"
#include "platform/windows/queue.h"
#include "platform/windows/window.h"

#include <algorithm>
#include <cwctype>
#include <initializer_list>

namespace TmsControls {
namespace {

// A number or a name in a typed text.
struct Word {
    // Number: may belong to the date or to the time. Ignored: a name that says nothing, such as "Monday".
    enum Kind { Number, DateNumber, TimeNumber, Month, HalfDay, Ignored, Unknown } kind = Number;
    std::wstring text, signs;  // `signs`: the characters between this word and the next one
    bool IsNumber() const { return IsDigit(text[0]); }
};
using Words = std::vector<Word>;
using Format = std::vector<DatePart>;
using Order = std::vector<size_t>;  // indexes of the parts, in the order in which they are typed

bool IsOfDate(const DatePart& part) { return part.IsEditable() && part.kind < DatePart::Hour; }
bool IsOfTime(const DatePart& part) { return part.kind >= DatePart::Hour; }
bool IsYear(const std::wstring& text) {
    return text.size() == 4 && (text.starts_with(L"19") || text.starts_with(L"20"));
}
bool HasMonthName(const Words& words) { return std::ranges::count(words, Word::Month, &Word::kind) > 0; }

Words SplitWords(const std::wstring& text) {
    Words words;
    for (const wchar_t c : text) {
        const bool isSign = !IsDigit(c) && !IsNameLetter(c);
        const bool isNew =
            words.empty() || !words.back().signs.empty() || words.back().IsNumber() != IsDigit(c);
        if (!isSign && isNew) words.emplace_back();
        if (!words.empty()) (isSign ? words.back().signs : words.back().text) += c;
    }
    return words;
}

// Whether the number follows another number and a point, as 15 does in "8.15".
bool FollowsPoint(const Words& words, size_t i) {
    return i && words[i].IsNumber() && words[i - 1].IsNumber() && words[i - 1].signs == L".";
}

// The signs and names beside a number tell whether it belongs to the date or to the time. `looksAhead`: false
// for the first part of a number that fills several, because what follows the number belongs to the last one.
Word::Kind KindOfNumber(const Words& words, size_t i, bool looksAhead = true) {
    const Word before = i ? words[i - 1] : Word();
    const Word::Kind next = looksAhead && i + 1 < words.size() ? words[i + 1].kind : Word::Number;
    const std::wstring signs = looksAhead ? before.signs + words[i].signs : before.signs;
    if (signs.find(L':') != signs.npos || next == Word::HalfDay) return Word::TimeNumber;
    const bool isBesideMonth = before.kind == Word::Month || next == Word::Month;
    return isBesideMonth || signs.find_first_of(L"/-") != signs.npos ? Word::DateNumber : Word::Number;
}

// Finds out what a name means. The kinds of all later names must be known already.
// - "a" and "p" are AM and PM, but "a" may also be the beginning of April, unless it follows a time.
// - French "mar." is Tuesday if the name of a month follows, otherwise March.
// - In a format with the month as a number, "se" may still become September, but is no month yet.
// - Words of the format, such as "de" in "d 'de' MMMM", words in another script, and the second half of
//   Portuguese "sexta-feira" say nothing.
Word::Kind KindOfName(const Words& words, size_t i, const Format& format, const DatePart& selected) {
    const std::wstring& name = words[i].text;
    const std::optional<size_t> month = FindPart(format, {DatePart::Month});
    const bool beginsMonth = month && FindMonth(name);
    const bool isMonth = beginsMonth && name.size() >= (format[*month].length > 2 ? 1 : 3);
    const auto weekDay = [](int i) { return WeekDayName(i % 7, i >= 7); };
    const bool isWeekDay = FindByPrefix(name, 0, 14, weekDay) >= 0;
    const bool followsTime =
        selected.kind == DatePart::HalfDay || (i && words[i - 1].IsNumber() &&
                                               (IsOfTime(selected) || FollowsPoint(words, i - 1) ||
                                                KindOfNumber(words, i - 1) == Word::TimeNumber));
    const bool isUnfinished = i + 1 == words.size() && words[i].signs.empty();
    const auto isName = [&](std::wstring_view other) { return !TmsKernel::CompareNoCase(name, other); };

    if (std::ranges::any_of(std::initializer_list{L"a", L"p", L"am", L"pm"}, isName) &&
        (followsTime || (!isMonth && !isWeekDay)))
        return Word::HalfDay;
    const bool isSecondHalf = i && !words[i - 1].IsNumber() && words[i - 1].signs == L"-";
    const auto isNameIn = [&](const DatePart& part) {
        return std::ranges::count(SplitWords(part.text), name, &Word::text) > 0;
    };
    if (isSecondHalf || std::ranges::any_of(format, isNameIn)) return Word::Ignored;
    if (isWeekDay && (!isMonth || HasMonthName(words))) return Word::Ignored;
    if (isMonth) return Word::Month;
    if (isUnfinished && beginsMonth && !followsTime) return Word::Ignored;
    const bool isForeign = std::ranges::all_of(name, [](wchar_t letter) { return letter >= 0x80; });
    return isForeign ? Word::Ignored : Word::Unknown;
}

Words ReadWords(const std::wstring& text, const Format& format, const DatePart& selected) {
    Words words = SplitWords(text);
    for (size_t i = words.size(); i-- > 0;)
        if (!words[i].IsNumber()) words[i].kind = KindOfName(words, i, format, selected);
    // Only the longest name is the month: in "28 de junho de 1929", "de" is not the beginning of "dezembro".
    const auto monthLength = [](const Word& word) { return word.kind == Word::Month ? word.text.size() : 0; };
    const auto month = std::ranges::max_element(words.rbegin(), words.rend(), {}, monthLength);
    for (Word& word : words)
        if (word.kind == Word::Month && &word != &*month) word.kind = Word::Ignored;
    for (size_t i = 0; i < words.size(); ++i)
        if (words[i].IsNumber()) words[i].kind = KindOfNumber(words, i);
    // In "8.15 pm", both numbers belong to the time.
    for (size_t i = words.size(); i-- > 1;)
        if (FollowsPoint(words, i) && words[i].text.size() <= 2 && words[i - 1].kind == Word::Number)
            words[i - 1].kind = words[i].kind;
    return words;
}

// Puts the words of a typed text into the parts of a format. The functions that add a word return false if
// the format has no part for it.
struct PartFiller {
    const Format& format;
    const Words& words;
    const Order& order;
    const bool maySplit;  // a number may fill several parts, such as "1745"
    std::vector<std::wstring> texts = std::vector<std::wstring>(format.size());
    // The parts that the last word and the last number have filled. The next number is put behind the last
    // number, because a name may stand anywhere.
    std::optional<size_t> last = {}, lastNumber = {};
    bool isValid = true;  // all numbers fit their parts

    bool AddWords() {
        for (size_t i = 0; i < words.size(); ++i)
            if (!(words[i].IsNumber() ? AddNumber(i) : AddName(i))) return false;
        return true;
    }

    bool AddNumber(size_t i) {
        const std::wstring& text = words[i].text;
        const bool isYear = IsMissingYear(i);
        // Two digits behind a sign belong together. Otherwise, the time "15:45" would become 15 April 2005.
        const bool splits = maySplit && (text.size() > 2 || !i);
        Word::Kind kind = maySplit && text.size() > 2 ? KindOfNumber(words, i, false) : words[i].kind;
        if (kind == Word::Number && FollowsPoint(words, i)) kind = KindOfLastNumber();
        for (size_t digit = 0; digit < text.size();) {
            const std::optional<size_t> part = FindPartFor(kind);
            if (!part && !digit) return false;
            if (part) last = lastNumber = part;  // otherwise, too many digits make the last number invalid
            std::wstring& number = texts[*lastNumber];
            do number += text[digit++];
            while (digit < text.size() && !(splits && format[*lastNumber].IsFull(number)));
            const bool isUnfinished = digit == text.size() && i + 1 == words.size() && words[i].signs.empty();
            isValid = isValid && part && Fits(format[*part], number, isUnfinished);
            kind = isYear ? KindOfLastNumber() : Word::Number;  // the other digits of a year stay in the date
        }
        return true;
    }

    // A year after the day must not be split into a day and an hour. Otherwise, "Nov 27, 1920" would become
    // the year 27 and the 19th, 20:00, if the format begins with the year.
    bool IsMissingYear(size_t i) const {
        const std::optional<size_t> year = FindPart(format, {DatePart::Year});
        return year && i && IsYear(words[i].text) && words[i].kind != Word::TimeNumber &&
               texts[*year].size() < static_cast<size_t>(format[*year].length);
    }

    Word::Kind KindOfLastNumber() const {
        return IsOfDate(format[*lastNumber]) ? Word::DateNumber : Word::TimeNumber;
    }

    // `isUnfinished`: the user may go on typing, so "0" may become "05", and "202" may become "2025".
    static bool Fits(const DatePart& part, const std::wstring& number, bool isUnfinished) {
        if (number.size() > (part.kind == DatePart::Year ? 4 : 2)) return false;
        if (isUnfinished && (number == L"0" || number.size() == 3)) return true;
        SYSTEMTIME time{.wYear = 2024, .wMonth = 1, .wDay = 1};
        return part.Set(time, std::stoi(number));
    }

    std::optional<size_t> FindPartFor(Word::Kind kind) const {
        const auto isDate = [&](size_t part) { return IsOfDate(format[part]); };
        if (std::ranges::none_of(format, IsOfTime) || std::ranges::none_of(format, IsOfDate))
            kind = Word::Number;
        const auto accepts = [&](size_t part) {
            if (!texts[part].empty() || format[part].kind == DatePart::HalfDay) return false;
            // A part that the field does not show has the length 0. It only accepts what must be a time.
            return kind == Word::Number ? format[part].length > 0
                                        : isDate(part) == (kind == Word::DateNumber);
        };
        auto found = std::find_if(lastNumber ? std::ranges::find(order, *lastNumber) : order.begin(),
                                  order.end(), accepts);
        // The user may type the time first although the format begins with the date, or the other way round.
        // But after a time, a number belongs to the date only if its signs tell this, such as "/".
        if (found == order.end() && lastNumber && (isDate(*lastNumber) || kind == Word::DateNumber))
            found = std::ranges::find_if(order, accepts);
        return found == order.end() ? std::nullopt : std::optional(*found);
    }

    bool AddName(size_t i) {
        const Word& name = words[i];
        if (name.kind == Word::HalfDay) return AddHalfDay(i);
        if (name.kind != Word::Month) return name.kind == Word::Ignored;
        last = FindPart(format, {DatePart::Month});
        if (!texts[*last].empty()) return false;
        const std::wstring beginning = MonthName(FindMonth(name.text), false).substr(0, name.text.size());
        texts[*last] =
            TmsKernel::CompareNoCase(beginning, name.text) ? name.text : beginning;  // "May" for "may"
        return true;
    }

    bool AddHalfDay(size_t i) {
        const std::wstring& name = words[i].text;
        const std::optional<size_t> hour = FindPart(format, {DatePart::Hour, DatePart::HalfDayHour});
        if (!hour) return false;
        const bool isAfternoon = std::towupper(static_cast<wint_t>(name[0])) == L'P';
        std::wstring& number = texts[*hour];
        if (const std::optional<size_t> halfDay = FindPart(format, {DatePart::HalfDay})) {
            // The numbers of "6:50 pm" are not the minute and second.
            if (number.empty() && i > 1 && last && format[*last].kind == DatePart::Second) return false;
            last = halfDay;
            texts[*halfDay] = isAfternoon ? L"P" : L"A";
            return true;
        }
        // The field shows 24 hours, so "6:50 pm" becomes 18:50. "5 a" is no time in a field without a time.
        if (number.empty() || number.size() > 2 || (name.size() == 1 && !format[*hour].length)) return false;
        const int value = std::stoi(number);
        if (value <= 12) number = std::to_wstring(value % 12 + (isAfternoon ? 12 : 0));
        return true;
    }

    // Returns the part for the next character.
    size_t NextPart() const {
        const bool isFull = IsDigit(texts[*last][0]) && format[*last].IsFull(texts[*last]);
        if (words.back().signs.empty() && !isFull) return *last;
        const auto next = std::find_if(std::ranges::find(order, *last), order.end(),
                                       [&](size_t part) { return texts[part].empty(); });
        return next == order.end() ? *last : *next;
    }
};

}  // namespace

// Tries several orders of the parts, first from the selected part on, and returns the first result in which
// all numbers fit their parts. If there is none, numbers may fill several parts.
std::optional<TypedParts> ReadParts(const Format& format, size_t selected, const std::wstring& text) {
    const Words words = ReadWords(text, format, format[selected]);
    // While AM or PM is selected, a number can only begin a whole time.
    const size_t first = format[selected].kind == DatePart::HalfDay ? 0 : selected;
    Order all;
    for (size_t i = 0; i < format.size(); ++i)
        if (format[i].IsEditable()) all.push_back(i);
    std::vector<Order> orders{Order(std::ranges::lower_bound(all, first), all.end())};
    if (orders[0].empty()) return {};
    const auto addOrder = [&](auto rank) {
        std::ranges::stable_sort(orders.emplace_back(all), {}, [&](size_t i) { return rank(format[i]); });
    };
    // A text with separators may be a whole date or time, which does not begin with the selected part.
    if (words.size() > 1 || (!words.empty() && !words[0].signs.empty())) {
        orders.push_back(all);
        addOrder(IsOfTime);
        // Year, month, day
        if (IsYear(words[0].text)) addOrder([](auto& part) { return IsOfDate(part) ? -part.kind : 0; });
        // Day, month, year
        if (HasMonthName(words)) addOrder([](auto& part) { return std::min(part.kind, DatePart::Hour); });
    }

    std::optional<TypedParts> invalid;
    for (const bool maySplit : {false, true})
        for (const Order& order : orders) {
            PartFiller filler{format, words, order, maySplit};
            if (!filler.AddWords()) continue;
            const TypedParts result{filler.texts, filler.last ? filler.NextPart() : selected, filler.isValid};
            if (result.isValid) return result;
            if (maySplit && !invalid) invalid = result;
        }
    return invalid;
}

}  // namespace TmsControls

// In a time field "17" and "1745" mean 17:00 and 17:45.
static std::wstring WithColon(std::wstring text) {
    text.erase(text.find_last_not_of(L' ') + 1);
    if (text.empty() || text.find_first_not_of(L"0123456789") != text.npos) return text;
    return text.size() < 3 ? text + L":00" : text.insert(text.size() - 2, L":");
}

void TmsControls::ReadTypedDate(HWND field, NMDATETIMESTRINGW& request) {
    if (!request.pszUserString) return;
    constexpr DWORD userLocale = 0x400;
    const bool isTime = (GetWindowLongPtrW(field, GWL_STYLE) & DTS_TIMEFORMAT) == DTS_TIMEFORMAT;
    const std::wstring text = isTime ? WithColon(request.pszUserString) : request.pszUserString;
    DATE date = 0;
    SYSTEMTIME shown = request.st, typed;
    if (VarDateFromStr(text.c_str(), userLocale, 0, &date) < 0 || !VariantTimeToSystemTime(date, &typed))
        return;
    if (SendMessageW(field, DTM_GETSYSTEMTIME, 0, reinterpret_cast<LPARAM>(&shown)) != GDT_VALID)
        shown.wHour = shown.wMinute = shown.wSecond = shown.wMilliseconds = 0;  // empty field: today, 0:00
    DATE withYear = 0;
    // Reads the text again with the field's year. This fails if the text already contains a year, or only a
    // time.
    if (VarDateFromStr((text + L" " + std::to_wstring(shown.wYear)).c_str(), userLocale, 0, &withYear) >= 0)
        VariantTimeToSystemTime(withYear, &typed);
    const bool hasDate = date < 0 || date >= 1;
    const bool hasTime = typed.wHour || typed.wMinute || typed.wSecond || typed.wMilliseconds;
    if (isTime && hasDate && !hasTime) return;  // a date is no time
    if (isTime || !hasDate) {
        typed.wYear = shown.wYear, typed.wMonth = shown.wMonth;
        typed.wDay = shown.wDay, typed.wDayOfWeek = shown.wDayOfWeek;
    } else if (!hasTime) {
        typed.wHour = shown.wHour, typed.wMinute = shown.wMinute;
        typed.wSecond = shown.wSecond, typed.wMilliseconds = shown.wMilliseconds;
    }
    request.st = typed;
    request.dwFlags = GDT_VALID;
}

int TmsControls::GetDateFieldWidth(const Glazier::IMetrics& metrics, bool isTime,
                                   const TmsStringT<wchar_t>& format) {
    constexpr SYSTEMTIME widest{
        .wYear = 2000, .wMonth = 9, .wDayOfWeek = 3, .wDay = 27, .wHour = 22, .wMinute = 58, .wSecond = 58};
    constexpr int margin = 6, button = 24;
    const std::wstring own = isTime ? UserTimeFormat() : UserDateFormat();
    std::wstring text;
    for (const DatePart& part : ParseDateFormat(format.IsEmpty() ? own : format.ToStdString()))
        text += part.Show(widest);
    return metrics.TextExtent(text.c_str(), Glazier::Font_Default).cx + metrics.ScaleH(margin + button);
}
