#include "platform/comctl/typed-date.h"

#include "platform/mfc/date-time.h"

void TmsControls::ReadTypedDate(HWND field, NMDATETIMESTRINGW& request) {
    constexpr DWORD userLocale = 0x400;
    DATE date = 0;
    SYSTEMTIME shown = request.st, typed;
    if (!request.pszUserString || VarDateFromStr(request.pszUserString, userLocale, 0, &date) < 0 ||
        !VariantTimeToSystemTime(date, &typed))
        return;
    if (SendMessageW(field, DTM_GETSYSTEMTIME, 0, reinterpret_cast<LPARAM>(&shown)) != GDT_VALID)
        shown.wHour = shown.wMinute = shown.wSecond = shown.wMilliseconds = 0;  // it shows nothing: today
    const bool hasTime = typed.wHour || typed.wMinute || typed.wSecond || typed.wMilliseconds;
    if ((GetWindowLongPtrW(field, GWL_STYLE) & DTS_TIMEFORMAT) == DTS_TIMEFORMAT) {
        typed.wYear = shown.wYear, typed.wMonth = shown.wMonth;
        typed.wDay = shown.wDay, typed.wDayOfWeek = shown.wDayOfWeek;
    } else if (!hasTime) {
        typed.wHour = shown.wHour, typed.wMinute = shown.wMinute;
        typed.wSecond = shown.wSecond, typed.wMilliseconds = shown.wMilliseconds;
    }
    request.st = typed;
    request.dwFlags = GDT_VALID;
}
