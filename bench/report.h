#pragma once

// Prints measured values with their limits.

#include <chrono>
#include <cstdio>

// False: a limit was exceeded, or something has failed; the program then exits with 1.
inline bool areLimitsKept = true;

inline void Fail(const char* error) {
    std::printf("error: %s\n", error);
    areLimitsKept = false;
}

struct Limit {
    const char* sign;  // "<=" or ">="
    double value;
    bool Allows(double measured) const { return *sign == '<' ? measured <= value : measured >= value; }
};
inline Limit AtMost(double value) { return {"<=", value}; }
inline Limit AtLeast(double value) { return {">=", value}; }

inline void Report(const char* what, double value, const char* unit) {
    std::printf("%-58s %10.3f %s\n", what, value, unit);
}
inline void Report(const char* what, double value, const char* unit, Limit limit) {
    const bool isKept = limit.Allows(value);
    std::printf("%-58s %10.3f %-10s %s %g%s\n", what, value, unit, limit.sign, limit.value,
                isKept ? "" : "  LIMIT EXCEEDED");
    areLimitsKept = areLimitsKept && isKept;
}

// Calls `run(i)` repeatedly and reports the average time, which must not exceed `limit` milliseconds.
template <class F>
void Measure(const char* what, int times, double limit, F&& run) {
    const auto start = std::chrono::steady_clock::now();
    for (int i = 0; i < times; ++i) run(i);
    const std::chrono::duration<double, std::milli> spent = std::chrono::steady_clock::now() - start;
    Report(what, spent.count() / times, "ms", AtMost(limit));
}
