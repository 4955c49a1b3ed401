// Processor time, and the table in which it is shown. No time says anything by itself: a figure
// counts by how it grows with the length of the list, or beside plain SQLite that does
// the same work in the same run.
#pragma once

#include <algorithm>
#include <ctime>
#include <functional>
#include <string>
#include <vector>

template <class Work>
double Seconds(Work work) {
    const auto now = [] {
        timespec time;
        clock_gettime(CLOCK_PROCESS_CPUTIME_ID, &time);
        return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) / 1e9;
    };
    const double start = now();
    work();
    return now() - start;
}

inline double Median(std::vector<double> times) {
    std::nth_element(times.begin(), times.begin() + times.size() / 2, times.end());
    return times[times.size() / 2];
}

// The median of so many rounds; `work` is told the round, and `clear` isn't counted.
template <class Work>
double Measure(
    int rounds, Work work, const std::function<void()>& clear = [] {}) {
    std::vector<double> times;
    for (int round = 0; round < rounds; ++round) {
        clear();
        times.push_back(Seconds([&] { work(round); }));
    }
    return Median(times);
}

// Ends the program when something that is measured hasn't worked.
void Check(bool done, const char* what);

class Figures {
  public:
    enum Goal {
        wholeList,      // ten times the elements cost at most fifteen times as much
        oneElement,     // a ratio, which in the longest list is at most twice that in the shortest
        sameForEach,    // a time that in the longest list is at most twice that in the shortest
        nearPlain,      // at most 1.5 times what the plain way costs
        nearPlainLast,  // the same, in the longest list
        twicePlain,     // at most twice, in the longest list
        fivefoldPlain,  // at most five times
        besidePlain     // for information
    };

    // Each figure is added once for each length, the shortest first.
    void Add(const std::string& what, Goal goal, double value);
    // The two take turns; `clear` goes before them and isn't counted.
    template <class Ours, class Plain>
    void Compare(
        const std::string& what, Goal goal, int rounds, Ours ours, Plain plain,
        const std::function<void()>& clear = [] {}) {
        std::vector<double> own, other;
        for (int round = 0; round < rounds; ++round) {
            clear();
            own.push_back(Seconds([&] { ours(round); }));
            other.push_back(Seconds([&] { plain(round); }));
        }
        Add(what, goal, Median(own) / Median(other));
    }
    void Print(const char* title, const std::vector<int>& lengths) const;

  private:
    struct Figure {
        std::string what;
        Goal goal;
        std::vector<double> values;  // seconds, or ratios to the plain way
    };
    std::vector<Figure> m_figures;
};
