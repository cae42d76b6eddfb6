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

using Order = std::vector<size_t>;  // indexes of the parts, in the order in which they are typed

bool IsOfDate(const DatePart& part) { return part.IsEditable() && part.kind < DatePart::Hour; }
bool IsOfTime(const DatePart& part) { return part.kind >= DatePart::Hour; }

// An incomplete number may be the beginning of a greater one.
bool Fits(const DatePart& part, const std::wstring& number, bool isIncomplete) {
    if (number.size() > (part.kind == DatePart::Year ? 4 : 2)) return false;
    if (isIncomplete && (number == L"0" || number.size() == 3)) return true;
    SYSTEMTIME time{.wYear = 2024, .wMonth = 1, .wDay = 1};
    return part.Set(time, std::stoi(number));
}

// Puts the numbers and names of a typed text into the parts of a format. The signs and names beside a number
// tell whether it belongs to the date or to the time.
class PartReader {
public:
    PartReader(const std::vector<DatePart>& format, size_t selected, const std::wstring& text)
        : format(format), selected(selected) {
        for (const wchar_t c : text) {
            if (!IsDigit(c) && !IsNameLetter(c)) {
                if (!words.empty()) words.back().signs += c;
            } else if (words.empty() || !words.back().signs.empty() ||
                       words.back().IsNumber() != IsDigit(c)) {
                words.push_back({.text = {c}});
            } else {
                words.back().text += c;
            }
        }
        for (size_t i = words.size(); i-- > 0;)
            if (!words[i].IsNumber()) words[i].kind = KindOfName(i);
        for (size_t i = 0; i < words.size(); ++i)
            if (words[i].IsNumber()) words[i].kind = KindOfNumber(i, false);
        // In "8.15 pm", both numbers belong to the time.
        for (size_t i = words.size(); i-- > 1;)
            if (IsJoined(i) && words[i].text.size() <= 2 && words[i - 1].kind == Number)
                words[i - 1].kind = words[i].kind;
    }

    bool HasSeparators() const { return words.size() > 1 || (!words.empty() && !words[0].signs.empty()); }
    bool BeginsWithYear() const { return IsYear(0); }
    bool HasMonthName() const { return std::ranges::count(words, Month, &Word::kind) > 0; }

    // `splits`: a number may fill several parts, such as "1745".
    std::optional<TypedParts> Read(const Order& order, bool splits) const {
        TypedParts result{std::vector<std::wstring>(format.size()), selected};
        std::vector<std::wstring>& texts = result.texts;
        std::optional<size_t> last, lastNumber;
        for (size_t i = 0; i < words.size(); ++i) {
            const bool isNumber = words[i].IsNumber();
            if (isNumber ? !ReadNumber(i, order, splits, result, lastNumber) : !ReadName(i, texts, last))
                return {};
            if (isNumber) last = lastNumber;
        }
        if (last) result.next = NextPart(order, texts, *last);
        return result;
    }

private:
    enum Kind { Number, DateNumber, TimeNumber, Month, HalfDay, Separator, Unknown };
    struct Word {
        std::wstring text, signs = {};  // a number or name, and the signs that follow
        Kind kind = Number;
        bool IsNumber() const { return IsDigit(text[0]); }
    };

    bool IsYear(size_t i) const {
        const std::wstring& text = words[i].text;
        return text.size() == 4 && (text.starts_with(L"19") || text.starts_with(L"20"));
    }
    // Returns true for "1985" in "Nov 27, 1985" if the format begins with the year, so that 27 was taken for
    // it. Otherwise, 1985 would fill the day and the hour.
    bool IsMissingYear(size_t i, const std::vector<std::wstring>& texts) const {
        const std::optional<size_t> year = FindPart(format, {DatePart::Year});
        return year && i && IsYear(i) && words[i].kind != TimeNumber &&
               texts[*year].size() < static_cast<size_t>(format[*year].length);
    }
    // `isLong`: the number fills several parts. The sign after the number does not belong to the first one.
    bool HasSignBeside(size_t i, std::wstring_view signs, bool isLong = false) const {
        return (!isLong && words[i].signs.find_first_of(signs) != std::wstring::npos) ||
               (i && words[i - 1].signs.find_first_of(signs) != std::wstring::npos);
    }
    bool IsJoined(size_t i) const {  // to the number before, by a point
        return i && words[i].IsNumber() && words[i - 1].IsNumber() && words[i - 1].signs == L".";
    }
    Kind KindOfName(size_t i) const {
        const std::wstring& name = words[i].text;
        const std::optional<size_t> month = FindPart(format, {DatePart::Month});
        const size_t shortest = month && format[*month].length > 2 ? 1 : 3;
        const bool isMonth = month && name.size() >= shortest && FindMonth(name);
        const auto isName = [&](std::wstring_view other) { return !TmsKernel::CompareNoCase(name, other); };
        const bool isHalfDay = std::ranges::any_of(std::initializer_list{L"a", L"p", L"am", L"pm"}, isName);
        const bool isAtTime = format[selected].kind == DatePart::HalfDay ||
                              (i && (IsOfTime(format[selected]) || HasSignBeside(i - 1, L":")));
        if (isHalfDay && (!isMonth || isAtTime)) return HalfDay;
        // Weekdays only separate the numbers. French "mar." may be Tuesday or March.
        const bool isWeekDay = FindByPrefix(name, 0, 7, [](int day) { return WeekDayName(day, false); }) >= 0;
        if (isWeekDay && (!isMonth || HasMonthName())) return Separator;
        if (isMonth) return Month;
        // The user is still typing the name of a month.
        if (month && !isAtTime && i + 1 == words.size() && words[i].signs.empty() && FindMonth(name))
            return Separator;
        // Words in another script, such as the "г." after a Russian year, only separate the numbers, too.
        return std::ranges::all_of(name, [](wchar_t letter) { return letter >= 0x80; }) ? Separator : Unknown;
    }
    Kind KindOfNumber(size_t i, bool isLong) const {
        const auto isBeside = [&](Kind kind) {
            return (!isLong && i + 1 < words.size() && words[i + 1].kind == kind) ||
                   (kind == Month && i && words[i - 1].kind == kind);
        };
        return HasSignBeside(i, L":", isLong) || isBeside(HalfDay)  ? TimeNumber
               : HasSignBeside(i, L"/-", isLong) || isBeside(Month) ? DateNumber
                                                                    : Number;
    }

    // The part for a number. `former`: the part of the number before.
    std::optional<size_t> PartFor(Kind kind, const Order& order, const std::vector<std::wstring>& texts,
                                  std::optional<size_t> former) const {
        const auto isDate = [&](size_t part) { return IsOfDate(format[part]); };
        if (std::ranges::none_of(format, IsOfTime) || std::ranges::none_of(format, IsOfDate)) kind = Number;
        const auto accepts = [&](size_t part) {
            return texts[part].empty() && format[part].kind != DatePart::HalfDay &&
                   (kind == Number ? format[part].length > 0 : isDate(part) == (kind == DateNumber));
        };
        auto found =
            std::find_if(former ? std::ranges::find(order, *former) : order.begin(), order.end(), accepts);
        // The user may type the time first although the format begins with the date.
        if (found == order.end() && former && isDate(*former) != (kind == DateNumber))
            found = std::ranges::find_if(order, accepts);
        return found == order.end() ? std::nullopt : std::optional(*found);
    }

    // Returns false if the format has no part for the number. `last`: the part of the number before.
    bool ReadNumber(size_t i, const Order& order, bool splits, TypedParts& result,
                    std::optional<size_t>& last) const {
        std::vector<std::wstring>& texts = result.texts;
        const bool isYear = IsMissingYear(i, texts);
        std::wstring rest = words[i].text;
        while (!rest.empty()) {
            const bool isContinued = rest.size() < words[i].text.size();
            Kind kind = isContinued                 ? Number
                        : splits && rest.size() > 2 ? KindOfNumber(i, true)
                                                    : words[i].kind;
            if (kind == Number && (isContinued ? isYear : IsJoined(i)))
                kind = IsOfDate(format[*last]) ? DateNumber : TimeNumber;
            const std::optional<size_t> part = PartFor(kind, order, texts, last);
            if (!part && !isContinued) return false;
            if (part) last = part;  // otherwise, too many digits make the last number invalid
            std::wstring& number = texts[*last];
            do number += rest[0], rest.erase(0, 1);
            while (!rest.empty() && !(splits && format[*last].IsFull(number)));
            const bool isIncomplete = rest.empty() && i + 1 == words.size() && words[i].signs.empty();
            result.isValid = result.isValid && part && Fits(format[*last], number, isIncomplete);
        }
        return true;
    }

    // Returns false if the name does not fit the format.
    bool ReadName(size_t i, std::vector<std::wstring>& texts, std::optional<size_t>& last) const {
        const Word& name = words[i];
        if (name.kind == Separator) return true;
        if (name.kind == Month) {
            last = FindPart(format, {DatePart::Month});
            if (!texts[*last].empty()) return false;
            texts[*last] = MonthName(FindMonth(name.text), false).substr(0, name.text.size());
            return true;
        }
        const std::optional<size_t> hour = FindPart(format, {DatePart::Hour, DatePart::HalfDayHour});
        if (name.kind != HalfDay || !hour) return false;
        const bool isAfternoon = std::towupper(static_cast<wint_t>(name.text[0])) == L'P';
        std::wstring& number = texts[*hour];
        if (const std::optional<size_t> halfDay = FindPart(format, {DatePart::HalfDay})) {
            // The numbers of "6:50 pm" are not the minute and second.
            if (number.empty() && i > 1 && last && format[*last].kind == DatePart::Second) return false;
            last = halfDay;
            texts[*halfDay] = isAfternoon ? L"P" : L"A";
            return true;
        }
        if (number.empty() || number.size() > 2 || name.text.size() <= (format[*hour].length ? 0 : 1))
            return false;
        // The field shows 24 hours, so "6:50 pm" becomes 18:50.
        const int value = std::stoi(number);
        if (value <= 12) number = std::to_wstring(value % 12 + (isAfternoon ? 12 : 0));
        return true;
    }

    // Returns the part for the next character. `last`: the part of the last number or name.
    size_t NextPart(const Order& order, const std::vector<std::wstring>& texts, size_t last) const {
        const bool isFull = IsDigit(texts[last][0]) && format[last].IsFull(texts[last]);
        if (words.back().signs.empty() && !isFull) return last;
        const auto next = std::find_if(std::ranges::find(order, last), order.end(),
                                       [&](size_t part) { return texts[part].empty(); });
        return next == order.end() ? last : *next;
    }

    const std::vector<DatePart>& format;
    size_t selected;
    std::vector<Word> words;
};

}  // namespace

std::optional<TypedParts> ReadParts(const std::vector<DatePart>& format, size_t selected,
                                    const std::wstring& text) {
    const PartReader reader(format, selected, text);
    if (format[selected].kind == DatePart::HalfDay)
        selected = 0;  // a number can only begin a whole time there
    Order all, rest;
    for (size_t i = 0; i < format.size(); ++i) {
        if (format[i].IsEditable()) all.push_back(i);
        if (format[i].IsEditable() && i >= selected) rest.push_back(i);
    }
    if (rest.empty()) return {};
    Order dateFirst = all, yearFirst = all, dayFirst = all;
    std::ranges::stable_partition(dateFirst, [&](size_t i) { return IsOfDate(format[i]); });
    std::ranges::stable_sort(yearFirst, {},
                             [&](size_t i) { return IsOfDate(format[i]) ? -format[i].kind : 0; });
    std::ranges::stable_sort(dayFirst, {},
                             [&](size_t i) { return std::min(format[i].kind, DatePart::Hour); });

    // A text with separators may be a whole date or time, which does not begin with the selected part.
    std::vector<Order> orders{rest};
    if (reader.HasSeparators()) orders.insert(orders.end(), {all, dateFirst});
    if (reader.HasSeparators() && reader.BeginsWithYear()) orders.push_back(yearFirst);
    if (reader.HasMonthName()) orders.push_back(dayFirst);
    std::optional<TypedParts> invalid;
    for (const bool splits : {false, true})
        for (const Order& order : orders) {
            const std::optional<TypedParts> result = reader.Read(order, splits);
            if (result && result->isValid) return result;
            if (splits && !invalid) invalid = result;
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
