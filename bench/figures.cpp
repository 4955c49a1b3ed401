/*
 * Gathers measured values under their names and prints them as a table with a column for each
 * length, the worst ratio and the goal. Values are matched to columns by position alone, so
 * callers must add them in the order of the lengths they pass to Print. Check ends the process
 * with status 1, so that no table follows a failed step.
 */
#include "bench/figures.h"

#include <cstdio>
#include <cstdlib>

void Check(bool done, const char* what) {
    if (done) return;
    std::fprintf(stderr, "%s failed\n", what);
    std::exit(1);
}

void Figures::Add(const std::string& what, Goal goal, double value) {
    // The name alone identifies a figure: the goal given at the first call stays, and later calls
    // just append a value.
    auto figure = std::ranges::find(m_figures, what, &Figure::what);
    if (figure == m_figures.end()) figure = m_figures.insert(figure, {what, goal, {}});
    figure->values.push_back(value);
}

void Figures::Print(const char* title, const std::vector<int>& lengths) const {
    std::printf("\n%-48s", title);
    for (const int length : lengths) std::printf("%10d   ", length);
    std::printf("   worst  goal\n");
    for (const auto& [what, goal, values] : m_figures) {
        const bool isTime = goal == wholeList || goal == sameForEach;
        std::printf("  %-46s", what.c_str());
        for (const double value : values) {
            isTime ? std::printf("%10.3f ms", value * 1e3) : std::printf("%10.2f x ", value);
        }
        double worst = 0;
        const bool isGrowth = isTime || goal == oneElement;
        const bool isLast = goal == nearPlainLast || goal == twicePlain;
        // Growth needs something to compare with, so it starts at the second value; with one
        // length the worst stays 0. A whole list is held against the length before it, other
        // growth against the shortest: 2, 3 and 5 ms under sameForEach give 2.5, over the limit of
        // 2.
        const std::size_t first = isGrowth ? 1 : isLast ? values.size() - 1 : 0;
        for (std::size_t i = first; i < values.size(); ++i) {
            const double base = goal == wholeList ? values[i - 1] : isGrowth ? values.front() : 1;
            worst = std::max(worst, values[i] / base);
        }
        const double limit = goal == wholeList       ? 15
                             : goal == nearPlain     ? 1.5
                             : goal == nearPlainLast ? 1.5
                             : goal == fivefoldPlain ? 5
                                                     : 2;
        if (goal != besidePlain)
            std::printf("%8.2f %5.1f%s", worst, limit, worst > limit ? "  missed" : "");
        std::printf("\n");
    }
    std::fflush(stdout);
}
