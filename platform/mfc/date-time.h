#pragma once
// Dates and times, stored as days since 30 December 1899.

#include "platform/kernel/files.h"
#include "platform/ole/values.h"

// Reads a text in the user's locale; `locale` and `flags` are not used. Fails if the text is neither a date
// nor a time.
HRESULT VarDateFromStr(const wchar_t* text, DWORD locale, DWORD flags, DATE* date);
BOOL VariantTimeToSystemTime(DATE date, SYSTEMTIME* time);
BOOL SystemTimeToVariantTime(const SYSTEMTIME* time, DATE* date);

namespace ATL {

class COleDateTime {
public:
    enum DateTimeStatus { error = -1, valid = 0, invalid = 1, null = 2 };

    COleDateTime() = default;
    explicit COleDateTime(DATE date) : m_dt(date) {}
    explicit COleDateTime(const SYSTEMTIME& time) { SetSystemTime(time); }
    COleDateTime(int year, int month, int day, int hour, int minute, int second);
    static COleDateTime GetCurrentTime();

    DateTimeStatus GetStatus() const { return m_status; }
    void SetStatus(DateTimeStatus status) { m_status = status; }
    bool GetAsSystemTime(SYSTEMTIME& time) const;
    bool SetSystemTime(const SYSTEMTIME& time);  // false: no such time, the status is then invalid
    operator DATE() const { return m_dt; }

    // Valid times are equal if they are less than half a second apart. Two null times are equal, invalid ones
    // never.
    bool operator==(const COleDateTime& other) const {
        constexpr double halfSecond = 1.0 / 172800;
        if (m_status != other.m_status) return false;
        if (m_status == null) return true;
        return m_status == valid && m_dt + halfSecond > other.m_dt && m_dt - halfSecond < other.m_dt;
    }

    DATE m_dt = 0;
    DateTimeStatus m_status = valid;
};

}  // namespace ATL

using ATL::COleDateTime;
