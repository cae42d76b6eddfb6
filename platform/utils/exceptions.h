#pragma once

#include <string>
#include <typeinfo>

namespace TmsPlatform {

// In a handler, of what was caught: what it says, else its type.
std::wstring DescribeException();
std::wstring DescribeType(const std::type_info& type);  // as the source code has it

}  // namespace TmsPlatform
