#pragma once

#include <string>

namespace TmsPlatform {

// A line of the log that is written once, however often what it tells happens.
void LogOnce(const std::wstring& text);

// A line on standard error that needs no log: what nobody would learn otherwise, such as why the program
// ends.
void Say(const std::wstring& text);

}  // namespace TmsPlatform
