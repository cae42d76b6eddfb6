#pragma once

#include <source_location>
#include <string>
#include <typeinfo>

namespace TmsPlatform {

// In a handler, of what was caught: what it says, else its type.
std::wstring DescribeException();
std::wstring DescribeType(const std::type_info& type);  // as the source code has it
// Says once what was caught there. For handlers that go on without it: nobody else would ever tell.
void LogCaught(std::source_location place = std::source_location::current());

}  // namespace TmsPlatform
