#pragma once

#include <exception>

#include "platform/utils/exceptions.h"

namespace TmsPlatform {

// Calls several, whoever of them fails. The caller hears of the first one at the end, the log has the others.
class EachInTurn {
public:
    template <class Name, class F>
    void Call(const Name& name, F&& call) {  // the name is that of `CallProgram`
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
