#pragma once

#include <string>

namespace TmsPlatform {

// Writes a line to the log, unless the same text was written before. Remembers at most a thousand texts.
void LogOnce(const std::wstring& text);

// Writes a line to standard error, even if the log is off. For messages that the user must see, such as why
// the program ends.
void WriteToStandardError(const std::wstring& text);

}  // namespace TmsPlatform
