#pragma once

// Prints measured values, and whether they are within their limits.

#include <chrono>
#include <cstdio>

inline bool areLimitsKept = true;  // false if any value was not; the program then exits with 1

inline void Report(const char* what, double value, const char* unit, bool kept) {
    std::printf("%-58s %10.3f %-10s %s\n", what, value, unit, kept ? "ok" : "LIMIT EXCEEDED");
    areLimitsKept = areLimitsKept && kept;
}

// Calls `run(i)` repeatedly and reports the average time, which must be less than `limit` milliseconds.
template <class F>
void Measure(const char* what, int times, double limit, F&& run) {
    const auto start = std::chrono::steady_clock::now();
    for (int i = 0; i < times; ++i) run(i);
    const std::chrono::duration<double, std::milli> spent = std::chrono::steady_clock::now() - start;
    Report(what, spent.count() / times, "ms", spent.count() / times < limit);
}
