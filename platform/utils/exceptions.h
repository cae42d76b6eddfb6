#pragma once

#include <source_location>
#include <string>
#include <type_traits>
#include <typeinfo>

namespace TmsPlatform {

// In a handler, of what was caught: what it says, else its type.
std::wstring DescribeException();
std::wstring DescribeType(const std::type_info& type);  // as the source code has it

// Whoever goes on after an exception logs it, or nobody would ever know of it. `CallProgram` calls a
// program's code, and the log has its name. `Guarded` does work of the library, and the log has the place in
// its source. In a handler that has more to do, `LogFailed` and `LogCaught` say the same.
void LogFailed(const std::wstring& who);
void LogCaught(std::source_location place = std::source_location::current());

// What is passed on through several is told by the first, who knows best what has failed. For those who tell
// it in their own way, and who then pass it on.
bool IsFirstToTell();
void MarkAsTold();

// The name is a text, or a function that makes it. False: it threw.
template <class Name, class F>
bool CallProgram(const Name& name, F&& call) {
    try {
        call();
        return true;
    } catch (...) {
        if constexpr (std::is_invocable_v<const Name&>)
            LogFailed(name());
        else
            LogFailed(name);
        return false;
    }
}

// What an exception ends gives `failure`, or an empty answer.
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
