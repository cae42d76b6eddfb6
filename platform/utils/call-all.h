#pragma once

#include <exception>

#include "platform/utils/exceptions.h"

namespace TmsPlatform {

// Calls several functions, even if some of them throw. `End` throws the first exception again, the others are
// logged.
class CallAll {
public:
    template <class Name, class F>
    void Call(const Name& name, F&& call) {  // name: for the log; a text, or a function that returns one
        try {
            call();
        } catch (...) {
            if (!first)
                first = std::current_exception();
            else
                CallProgram(name, [] { throw; });
        }
    }
    void End() {
        if (first) std::rethrow_exception(first);
    }

private:
    std::exception_ptr first;
};

}  // namespace TmsPlatform
