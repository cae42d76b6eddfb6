#pragma once

#include <source_location>
#include <string>
#include <type_traits>
#include <typeinfo>

namespace TmsPlatform {

// For use in a catch block: the text of the exception, or its type if it has none.
std::wstring DescribeException();
std::wstring DescribeType(const std::type_info& type);  // as written in source code

// An exception that is not thrown again has to be logged, otherwise it stays unnoticed. `CallProgram` is for
// code of the program, and logs the name of what it called. `Guarded` is for code of the library, and logs
// the place in the source where `Guarded` is called. Catch blocks that have more to do call `LogFailed` or
// `LogCaught` instead.
void LogFailed(const std::wstring& who);
void LogCaught(std::source_location place = std::source_location::current());

// An exception that is caught and thrown again several times is logged only by the first handler, which knows
// best what has failed. A handler that logs a message of its own and throws the exception again takes two
// steps:
// - It logs the message only if IsUnlogged returns true.
// - In any case, it then calls MarkAsLogged. This is necessary even if an earlier handler has marked the
// exception, because IsUnlogged removes the mark.
bool IsUnlogged();
void MarkAsLogged();

// If `call` throws, logs `name` and the exception, and returns false. `name` is a text, or a function that
// returns one.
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

// Returns the result of `action`. If it throws, logs the exception and returns `failure`. The overload
// without `failure` then returns a default value.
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
