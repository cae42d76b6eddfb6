#include "platform/comctl/typed-date.h"

#include "platform/comctl/date-format.h"
#include "platform/mfc/date-time.h"
#include "platform/windows/queue.h"
#include "platform/windows/window.h"

#include <string>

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
