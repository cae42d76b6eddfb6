#pragma once
// The date and time field.

#include "platform/comctl/basic.h"
#include "platform/kernel/files.h"

inline constexpr const wchar_t* DATETIMEPICK_CLASSW = L"SysDateTimePick32";

inline constexpr DWORD DTS_SHORTDATEFORMAT = 0;
inline constexpr DWORD DTS_TIMEFORMAT = 9;
inline constexpr DWORD DTS_APPCANPARSE = 0x10;

inline constexpr UINT DTM_GETSYSTEMTIME = 0x1001;
inline constexpr UINT DTM_SETSYSTEMTIME = 0x1002;  // sends no notification
inline constexpr UINT DTM_SETFORMATW = 0x1032;
// Closes the open calendar; without one, ends typing. wParam: true accepts the chosen day or the typed text,
// false discards it.
inline constexpr UINT DTM_ENDINPUT = 0x10F0;
inline constexpr int GDT_VALID = 0;
inline constexpr int GDT_NONE = 1;

inline constexpr UINT DTN_DATETIMECHANGE = 0xFFFFFD09;
inline constexpr UINT DTN_DROPDOWN = 0xFFFFFD0E;
inline constexpr UINT DTN_CLOSEUP = 0xFFFFFD0F;
inline constexpr UINT DTN_USERSTRINGW = 0xFFFFFD17;
// Follows DTN_CLOSEUP if the user has chosen a day in the calendar and has not cancelled, even if the date
// stays the same.
inline constexpr UINT DTN_DAYCHOSEN = 0xFFFFFD18;

struct NMDATETIMECHANGE {
    NMHDR nmhdr;
    DWORD dwFlags = GDT_VALID;
    SYSTEMTIME st;
};
// Record of DTN_USERSTRINGW. `st` is preset to the present time. A handler that can read the text sets `st`,
// and dwFlags to GDT_VALID.
struct NMDATETIMESTRINGW {
    NMHDR nmhdr;
    const wchar_t* pszUserString = nullptr;
    SYSTEMTIME st;
    DWORD dwFlags = GDT_VALID;
};
