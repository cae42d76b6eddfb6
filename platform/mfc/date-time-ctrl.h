#pragma once
// Each operation sends the control's message. Codes and records stand in comctl/date-time.h.

#include "platform/comctl/date-time.h"
#include "platform/mfc/date-time.h"
#include "platform/mfc/window.h"

#include <optional>

class CDateTimeCtrl : public CWnd {
public:
    using CWnd::Create;
    virtual BOOL Create(DWORD style, const RECT& rect, CWnd* parent, UINT id);

    BOOL SetTime(const COleDateTime& time);  // silent; a null one empties the field
    BOOL GetTime(COleDateTime& time) const;
    BOOL SetFormat(const wchar_t* format);
    void EndInput(bool takes);  // an open calendar or what is being typed
    // What was chosen, as a notification of the field tells. Who only looks at the calendar chooses nothing.
    std::optional<COleDateTime> ReadChoice(UINT notification);

private:
    bool isCalendarOpen = false;
    COleDateTime timeBefore;  // it opened
};
