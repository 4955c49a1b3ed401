// The program "orvanta-bench": how the cost of working with a list grows with its length. Given
// the name of a list, such as Names, it measures only that one.
#include <unistd.h>

#include <cstdio>
#include <filesystem>

#include "bench/assemblies.h"
#include "bench/item_sites.h"
#include "bench/list_bench.h"
#include "bench/list_review.h"
#include "bench/merging.h"
#include "bench/price_rules.h"
#include "bench/recording.h"
#include "bench/standing_orders.h"
#include "frame/registry.h"
#include "platform/basekit/heap.h"

// With the name of a list, that list alone.
int main(int count, char** arguments) {
    KeepFreedMemory();  // as the program does
    // On a disk, not in a file system of memory, so that writing takes what it takes.
    const std::filesystem::path folder =
        std::filesystem::current_path() / ("bench-" + std::to_string(getpid()));
    const std::vector<int> lengths{1'000, 10'000, 100'000};
    std::puts(
        "Processor time, or its ratio (x) to plain SQLite; work on one element is measured in "
        "plain\n"
        "transactions of one row. \"Worst\" is the growth over ten times the elements for work on\n"
        "the whole list, the growth from the shortest list for work on one element, and for\n"
        "opening the ratio itself.");
    const auto isWanted = [&](std::string_view name) { return count < 2 || arguments[1] == name; };
    for (const auto& [name, measure] : {std::pair{"StandingOrders", &MeasureStandingOrders},
                                        {"Assemblies", &MeasureAssemblies},
                                        {"ListReview", &MeasureListReview},
                                        {"PriceRules", &MeasurePriceRules},
                                        {"ItemSites", &MeasureItemSites},
                                        {"Recording", &MeasureRecording},
                                        {"Merging", &MeasureMerging}}) {
        if (!isWanted(name)) continue;
        std::filesystem::create_directory(folder);
        measure(folder);
        std::filesystem::remove_all(folder);
    }
    const std::pair<EdListTag*, decltype(&MakeAccountBench)> lists[] = {
        {GetShipListPtr(), nullptr},
        {GetProjListPtr(), nullptr},
        {GetAccntListPtr(), MakeAccountBench},
        {GetNameListPtr(), MakeNameBench},
        {GetItemListPtr(), MakeItemBench}};
    for (const auto& [list, make] : lists) {
        if (!isWanted(list->m_description.name)) continue;
        std::filesystem::create_directory(folder);
        Figures figures;
        for (const int length : lengths) {
            (make ? make(folder, length, figures)
                  : std::make_unique<ListBench>(list, folder, length, figures))
                ->Run();
        }
        figures.Print(list->m_description.name, lengths);
        std::filesystem::remove_all(folder);
    }
}
