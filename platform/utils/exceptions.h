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

// For whoever is asked at any time: what an exception ends gives `failure`, or an empty answer.
template <class T, class F>
T Guarded(T failure, F&& action, std::source_location place = std::source_location::current()) {
    try {
        return action();
    } catch (...) {
        LogCaught(place);
        return failure;
    }
}
template <class F>
auto Guarded(F&& action, std::source_location place = std::source_location::current()) -> decltype(action()) {
    try {
        return action();
    } catch (...) {
        LogCaught(place);
        return decltype(action())();
    }
}

}  // namespace TmsPlatform
