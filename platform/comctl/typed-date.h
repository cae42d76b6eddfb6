#pragma once

#include "platform/comctl/date-format.h"
#include "platform/comctl/date-time.h"
#include "platform/glazier/metrics.h"

namespace TmsControls {

// A typed text, split into the parts of a format.
struct TypedParts {
    std::vector<std::wstring> texts;  // for each part of the format; empty: not typed
    size_t next = 0;                  // the part that the next character belongs to
    bool isValid = true;              // false: a number is too large for its part
};
// Reads a text that the user has typed while the part `selected` was selected. The text may also be a whole
// date or time, which begins with another part. nullopt: it has more numbers than the format, or other words.
std::optional<TypedParts> ReadParts(const std::vector<DatePart>& format, size_t selected,
                                    const std::wstring& text);

// Reads the text that a user has typed into a date field, as DTN_USERSTRINGW asks. A date, year or time that
// the text leaves out is taken from the value that the field had before; if it had none, from today, 0:00. A
// text that cannot be read leaves the request unchanged.
void ReadTypedDate(HWND field, NMDATETIMESTRINGW& request);

// The width that a date field needs for a long date or time. An empty format means that of the locale.
int GetDateFieldWidth(const Glazier::IMetrics& metrics, bool isTime, const TmsStringT<wchar_t>& format);

}  // namespace TmsControls
