#pragma once

#include "platform/comctl/date-time.h"
#include "platform/glazier/metrics.h"

namespace TmsControls {

// Reads the text that a user has typed into a date field, as DTN_USERSTRINGW asks. A date, year or time that
// the text leaves out is taken from the value that the field had before; if it had none, from today, 0:00. A
// text that cannot be read leaves the request unchanged.
void ReadTypedDate(HWND field, NMDATETIMESTRINGW& request);

// The width that a date field needs for a long date or time. An empty format means that of the locale.
int GetDateFieldWidth(const Glazier::IMetrics& metrics, bool isTime, const TmsStringT<wchar_t>& format);

}  // namespace TmsControls
