#pragma once

#include "platform/comctl/date-time.h"
#include "platform/glazier/metrics.h"

namespace TmsControls {

// Reads the text that a user has typed into a date field, as DTN_USERSTRINGW asks. What the text leaves out,
// such as the year or the time, is taken from the field. A text that is no date leaves the request unchanged.
void ReadTypedDate(HWND field, NMDATETIMESTRINGW& request);

// The width that a date field needs to show every date completely. An empty format means that of the locale.
int GetDateFieldWidth(const Glazier::IMetrics& metrics, bool isTime, const TmsStringT<wchar_t>& format);

}  // namespace TmsControls
