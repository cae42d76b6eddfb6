#pragma once
// The functions send messages to the control. comctl/date-time.h declares these messages.

#include "platform/comctl/date-time.h"
#include "platform/mfc/date-time.h"
#include "platform/mfc/window.h"

#include <optional>

class CDateTimeCtrl : public CWnd {
public:
    using CWnd::Create;
    virtual BOOL Create(DWORD style, const RECT& rect, CWnd* parent, UINT id);

    BOOL SetTime(const COleDateTime& time);  // no notification; a null or invalid time empties the field
    void SetEmpty();
    BOOL GetTime(COleDateTime& time) const;
    BOOL SetFormat(const wchar_t* format);
    void EndInput(bool accepts);  // true: accepts the chosen day or the typed text; false: discards it
    // To be called for DTN_DROPDOWN, DTN_DATETIMECHANGE and DTN_CLOSEUP. Returns the date that the user has
    // chosen. nullopt: the calendar is open or was closed without a change, or the field has no date.
    std::optional<COleDateTime> ReadChoice(UINT notification);

private:
    bool isCalendarOpen = false;
    COleDateTime formerTime;  // if the calendar closes with this date, the user has not changed it
};
