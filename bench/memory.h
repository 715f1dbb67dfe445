// How much memory the process takes.
#pragma once

#include <malloc.h>

#include <cstdlib>
#include <fstream>
#include <limits>
#include <string>

// What the system's allocator has handed out, in bytes.
inline double AllocatedBytes() {
    const struct mallinfo2 info = mallinfo2();
    return static_cast<double>(info.uordblks + info.hblkhd);
}

// From now on, what one round leaves serves the next: new pages from the system cost more the busier the
// machine is.
inline void KeepMemory() {
    mallopt(M_MMAP_MAX, 0);
    mallopt(M_TRIM_THRESHOLD, std::numeric_limits<int>::max());
}

// The process's memory, in bytes: now, and at most since the last call of ForgetPeak.
struct Resident {
    double mNow = 0.0, mPeak = 0.0;

    Resident() {
        std::ifstream status("/proc/self/status");
        for (std::string line; std::getline(status, line);) {
            if (line.starts_with("VmRSS:")) mNow = std::atof(line.c_str() + 6) * 1024;
            if (line.starts_with("VmHWM:")) mPeak = std::atof(line.c_str() + 6) * 1024;
        }
    }
    static void ForgetPeak() {
        malloc_trim(0);
        std::ofstream("/proc/self/clear_refs") << "5";
    }
};

// How much more memory the work takes while it runs.
template <class Work>
double PeakGrowth(Work work) {
    Resident::ForgetPeak();
    const double before = Resident().mNow;
    work();
    return Resident().mPeak - before;
}
