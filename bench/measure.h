// What the benchmarks share: the processor time that a job takes, and measures shown beside their limits.
#pragma once

#include <cstdio>
#include <cstdlib>
#include <ctime>

// Whether no measure has missed its limit yet.
inline bool gAllMet = true;

// The aim is what a careful implementation reaches; 0 for none.
inline void Report(const char* what, double measured, const char* unit, double limit, double aim = 0.0) {
    const bool met = measured <= limit;
    gAllMet = gAllMet && met;
    std::printf("%-44s %8.2f %-2s  (limit %g", what, measured, unit, limit);
    if (aim > 0.0) std::printf(", aim %g", aim);
    std::printf(")%s\n", met ? "" : "  MISSED");
}

// Ends the benchmark when a step that it measures, or needs, went wrong.
inline void Expect(bool isDone, const char* what) {
    if (isDone) return;
    std::fprintf(stderr, "failed: %s\n", what);
    std::exit(2);
}

// Of the processor, which a busy machine doesn't lengthen.
template <class Work>
double SecondsFor(Work work) {
    const std::clock_t start = std::clock();
    work();
    return double(std::clock() - start) / CLOCKS_PER_SEC;
}
