#pragma once
// The date and time field.

#include "platform/comctl/basic.h"
#include "platform/kernel/files.h"

inline constexpr const wchar_t* DATETIMEPICK_CLASSW = L"SysDateTimePick32";

inline constexpr DWORD DTS_SHORTDATEFORMAT = 0;
inline constexpr DWORD DTS_TIMEFORMAT = 9;
inline constexpr DWORD DTS_APPCANPARSE = 0x10;

inline constexpr UINT DTM_GETSYSTEMTIME = 0x1001;
inline constexpr UINT DTM_SETSYSTEMTIME = 0x1002;  // silent
inline constexpr UINT DTM_SETFORMATW = 0x1032;
inline constexpr UINT DTM_ENDINPUT =
    0x10F0;  // an open calendar or what is being typed; wParam: whether that counts
inline constexpr int GDT_VALID = 0;
inline constexpr int GDT_NONE = 1;

inline constexpr UINT DTN_DATETIMECHANGE = 0xFFFFFD09;
inline constexpr UINT DTN_DROPDOWN = 0xFFFFFD0E;
inline constexpr UINT DTN_CLOSEUP = 0xFFFFFD0F;
inline constexpr UINT DTN_USERSTRINGW = 0xFFFFFD17;

struct NMDATETIMECHANGE {
    NMHDR nmhdr;
    DWORD dwFlags = GDT_VALID;
    SYSTEMTIME st;
};
// `st` is preset to the present time; the handler puts in what it read, or leaves dwFlags other than
// GDT_VALID.
struct NMDATETIMESTRINGW {
    NMHDR nmhdr;
    const wchar_t* pszUserString = nullptr;
    SYSTEMTIME st;
    DWORD dwFlags = GDT_VALID;
};
