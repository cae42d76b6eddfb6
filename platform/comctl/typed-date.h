#pragma once

#include "platform/comctl/date-time.h"

namespace TmsControls {

// Answers a date field that asks what its user has typed. What the text leaves out stays as the field has it;
// a text that is no date is left unanswered.
void ReadTypedDate(HWND field, NMDATETIMESTRINGW& request);

}  // namespace TmsControls
