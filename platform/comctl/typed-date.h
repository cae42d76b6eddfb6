#pragma once

#include "platform/comctl/date-time.h"
#include "platform/glazier/metrics.h"

namespace TmsControls {

// Answers a date field that asks what its user has typed. What the text leaves out stays as the field has it;
// a text that is no date is left unanswered.
void ReadTypedDate(HWND field, NMDATETIMESTRINGW& request);

// Of a date field that shows each date whole. An empty format is the user's own.
int GetDateFieldWidth(const Glazier::IMetrics& metrics, bool isTime, const TmsStringT<wchar_t>& format);

}  // namespace TmsControls
