// A text of any length, such as a report: it is made while it is shown, as far as somebody reads
// it.
#pragma once

#include <cstddef>
#include <functional>
#include <string>

struct ScreenReport {
    // Where the next page begins. False when that isn't wanted.
    using Take = std::function<bool(const std::string& page, std::size_t next)>;

    std::string title;
    // Makes pages of at most so many lines, from the place `begin` on; the first one is at 0.
    std::function<void(std::size_t begin, std::size_t lines, const Take& take)> read;
};

void ShowReport(const ScreenReport& report);
