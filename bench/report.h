#pragma once

// Prints measured values, and whether they keep their limits.

#include <chrono>
#include <cstdio>

inline bool allKept = true;  // false: a limit was broken, and the program ends with 1

inline void Report(const char* what, double value, const char* unit, bool kept) {
    std::printf("%-58s %10.3f %-10s %s\n", what, value, unit, kept ? "ok" : "LIMIT BROKEN");
    allKept = allKept && kept;
}

// Calls `run(i)` `times` times and reports the average, which has to stay below `limit` milliseconds.
template <class F>
void Measure(const char* what, int times, double limit, F&& run) {
    const auto start = std::chrono::steady_clock::now();
    for (int i = 0; i < times; ++i) run(i);
    const std::chrono::duration<double, std::milli> spent = std::chrono::steady_clock::now() - start;
    Report(what, spent.count() / times, "ms", spent.count() / times < limit);
}
