/*
 * Fills a company file with wide, shallow assemblies and two deep towers of them, then times
 * costing, the check for cycles and the search for uses. AddItem returns record numbers that go in
 * as components of later items, so whatever is a component has to be made first. Filling is one
 * transaction, committed before anything is read or the plain connection opens. The measured calls
 * also check their answers, so a quick but wrong result ends the run.
 */
#include "bench/assemblies.h"

#include "bench/plain.h"
#include "lists/items/assemblycomponentsquery.h"
#include "lists/items/whereuseddlg.h"
#include "platform/filewarden/company_file.h"
#include "platform/hostframe/company.h"

using namespace OvEnumerations;

namespace {

constexpr int assemblies = 10'000, parts = 100, levels = 20, rounds = 101;

// The name comes from the current count of the list, which grows with each item, so names differ.
// With a unit cost of 1 and the override set to the cost of the components, an assembly's expected
// cost can be worked out from its parts.
int AddItem(ItemTypeType type, const std::vector<int>& components = {}) {
    CItem item(0, featurePlain);
    item.SetName(("Item " + std::to_string(GetItemListPtr()->GetFileCount())).c_str());
    item.SetLongDesc("What it is");
    item.SetType(type);
    item.SetUnitCost(BalCreate(BalType::positive, 1, 0));
    item.SetPrefCostOverride(assemblyCostOfComponents);
    item.SetSubCount(static_cast<short>(components.size()));
    for (std::size_t line = 0; line < components.size(); ++line) {
        item.SetComponentItem(line, CItem(components[line], featurePlain));
    }
    Check(item.WriteToDisk(), "Adding an item");
    return item.GetRecNum();
}

// Each level has two lines: the next level twice, or once and beside it a part.
int AddLevels(int part, bool namesTwice) {
    int top = part;
    for (int level = 0; level < levels; ++level) {
        top = AddItem(ITEM_ASSEMBLY, {top, namesTwice ? top : part});
    }
    return top;
}

}  // namespace

void MeasureAssemblies(const std::string& folder) {
    const std::string path = folder + "/assemblies.ovw";
    Check(CreateCompany(path, "bench").Succeeded(), "Making the company file");
    DBMgr::DMTransactionHelper filling;
    for (int part = 0; part < parts; ++part) AddItem(ITEM_INVENTORY);
    for (int n = 0; n < assemblies; ++n) {
        // The three parts are neighbours and wrap round: n = 99 takes parts 100, 1 and 2. This
        // counts on the parts having records 1 to 100, as the first items of a new file.
        AddItem(ITEM_ASSEMBLY, {n % parts + 1, (n + 1) % parts + 1, (n + 2) % parts + 1});
    }
    // The towers stand on a part of their own, so that they don't add to the uses of the first
    // hundred, which are counted below.
    const int last = AddItem(ITEM_INVENTORY);
    const int twice = AddLevels(last, true), once = AddLevels(last, false);
    Check(filling.Commit().Succeeded(), "Filling");

    Figures figures;
    AssemblyComponentsQuery query;
    query.IncludeType(ITEM_ASSEMBLY);
    Check(query.DoQuery(), "Reading the components");
    const auto cost = [&](int top, int whole) {
        return [=, &query](int) {
            Check(query.GetRecursiveBomTotalCost(top) == BalCreate(BalType::positive, whole, 0),
                  "Costing");
        };
    };
    // A level that names the one below twice doubles the cost, so 20 levels over a part costing 1
    // come to 1,048,576; a level that adds one part beside it raises the cost by 1, to 21. Both
    // towers have equally many lines, so their times should be close unless the walk follows every
    // naming.
    figures.Compare("Cost, levels named twice / once", Figures::nearPlain, rounds,
                    cost(twice, 1 << levels), cost(once, levels + 1));
    {
        // Record 101 is the first assembly, made of parts 1 to 3. Neither tower contains it, so
        // the answer is ok.
        const CItem other(parts + 1, featurePlain);
        const auto check = [&](int top) {
            return [=, &other](int) {
                Check(other.ValidateComponent(CItem(top, featurePlain)) == Result::ok, "Checking");
            };
        };
        figures.Compare("Cycle check, levels named twice / once", Figures::nearPlain, rounds,
                        check(twice), check(once));
    }

    Plain plain(path);
    figures.Compare(
        "Where used / an indexed query", Figures::twicePlain, rounds,
        [&](int round) {
            std::vector<WhereUsedDlgRow> rows;
            const CItem part(round % parts + 1, featurePlain);
            // 10,000 assemblies with three lines each, spread evenly over 100 parts, give 300 uses
            // for each part.
            Check(WhereUsedDlg::LoadRows(part, rows).Succeeded() &&
                      rows.size() == 3 * assemblies / parts,
                  "Finding the uses");
        },
        [&](int round) {
            plain.Read(
                "SELECT recnum, name, description FROM items WHERE inactive = 0 AND recnum IN"
                " (SELECT item_id FROM item_components WHERE component_id = " +
                std::to_string(round % parts + 1) + ") ORDER BY name");
        });
    figures.Print("Assemblies", {assemblies});
    CloseCompany();
}
