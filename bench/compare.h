// Measures the library beside plain SQLite or plain memory that does the same work in the same run,
// and prints how many times as long it takes. Each pair takes turns; medians count.
#pragma once

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <string>
#include <vector>

template <class Work>
double Seconds(Work work) {
    const auto start = std::chrono::steady_clock::now();
    work();
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

template <class Ours, class Plain>
void Compare(const char* what, int rounds, Ours ours, Plain plain) {
    std::vector<double> own, other;
    for (int i = 0; i < rounds; ++i) {
        own.push_back(Seconds(ours));
        other.push_back(Seconds(plain));
    }
    const auto median = [](std::vector<double>& times) {
        std::nth_element(times.begin(), times.begin() + times.size() / 2, times.end());
        return times[times.size() / 2];
    };
    const double a = median(own), b = median(other);
    std::printf("%-48s %8.2f  (%.3f ms to %.3f ms)\n", what, a / b, a * 1e3, b * 1e3);
}

inline void Check(bool done, const char* what) {
    if (done) return;
    std::fprintf(stderr, "%s failed\n", what);
    std::exit(1);
}

// In a new company file in that folder.
void MeasureAccounts(const std::string& folder);
