/*
 * Turns an item into rows of text and hands them to the print lists. An assembly is worked out in
 * full beforehand, as finished lines for the header and for the components, and the print
 * procedure then only looks them up by index. A fixed asset needs no procedure, since its texts
 * are cut into rows of caption and text and printed in one call. Captions come from string lists,
 * where the entry number ties a caption to its text, so the order of texts here and the numbering
 * there have to change together.
 */
#include "lists/items/el_item_paper.h"

#include <sstream>

#include "lists/accounts/el_caccnt.h"
#include "lists/items/el_citem.h"
#include "platform/basekit/memory_manager.h"
#include "platform/commandhub/print_list.h"
#include "platform/toolbench/currency_format.h"

using namespace OvEnumerations;

namespace {

using Cells = std::vector<std::string>;

std::string Caption(int list, int entry) {
    return Util::TString(GetOVListsInstance(), list, entry).c_str();
}

// Takes a block of texts over.
Cells Split(char* block) {
    Cells cells;
    // A null block gives no cells. Empty texts between tabs stay as empty cells, but one after the
    // last tab is lost: "a, tab, tab, b" gives three cells, while "a, tab, b, tab" gives two.
    std::istringstream texts(block ? block : "");
    // The stream holds a copy of the text, so the block can go before the cells are read.
    Util::GetMemoryManager().Free(block);
    for (std::string cell; std::getline(texts, cell, '\t');) {
        // A text of several lines has to stay one cell on one printed line, so "a\r\nb" becomes "a
        // b".
        std::erase(cell, '\r');
        std::ranges::replace(cell, '\n', ' ');
        cells.push_back(cell);
    }
    return cells;
}

// -- Assemblies

constexpr short assemblyPaper = 15564;

// The string list of the paper's number has a caption for each text of an assembly that is printed,
// by its place among them, and the titles of the columns.
class AssemblyPaper {
  public:
    explicit AssemblyPaper(const CItem& assembly) {
        AddHeader(assembly);
        AddComponents(assembly);
    }

    std::vector<std::string> header, lines;

  private:
    // Entries 0 to 24 of the same list caption the texts, so these start above them. The titles
    // run from 101 to 107 without a gap, which the loop over the columns needs.
    enum Entry {
        assemblyName = 100,
        firstTitle,
        costTitle = 104,
        quantityTitle,
        unitTitle,
        totalTitle,
        totalCost
    };

    void AddHeader(const CItem& assembly) {
        constexpr std::size_t captioned = 25;
        char name[1024];
        header.push_back(Caption(assemblyPaper, assemblyName) + assembly.GetQualifiedName(name));
        const Cells texts = Split(assembly.GetAssemblyStrings());
        // A text that is empty or only spaces is left out along with its caption.
        const auto add = [&](const std::string& caption, const std::string& text) {
            if (text.find_first_not_of(' ') != std::string::npos) header.push_back(caption + text);
        };
        // The place doubles as the caption's entry, which holds because blank texts are dropped
        // only in add and still count here.
        for (std::size_t place = 0; place < std::min(captioned, texts.size()); ++place) {
            add(Caption(assemblyPaper, static_cast<int>(place)), texts[place]);
        }
        // Custom fields bring their labels along.
        for (std::size_t place = captioned; place + 1 < texts.size(); place += 2) {
            // Label and text alternate from place 25. With 28 texts, 25 and 26 make a line, and 27
            // is passed over as a label without a text.
            add(texts[place] + ": ", texts[place + 1]);
        }
    }

    void AddComponents(const CItem& assembly) {
        std::vector<PListColumn> columns;
        for (int title = firstTitle; title <= totalTitle; ++title) {
            if (title == unitTitle && PrefGetPrefHandleRef()->GetUoMFeature() == 0) continue;
            columns.push_back(
                {Caption(assemblyPaper, title), title >= costTitle && title != unitTitle});
        }
        std::vector<Cells> rows;
        for (short line = 0; line < assembly.GetComponentCount(); ++line) {
            if (assembly.GetComponentItem(line).IsEmptyItem()) continue;
            rows.push_back(Split(assembly.GetSubAssemblyStrings(line)));
        }
        // The row gets a cell for each column, so the total lands in the last one whether or not
        // there is a column for units.
        Cells& total = rows.emplace_back(columns.size());
        total.front() = Caption(assemblyPaper, totalCost);
        total.back() = Money2Str(assembly.GetBomTotalCost());
        lines = PListAlignRows(columns, rows);
    }
};

// Any request but printFromTop and printLine is answered from the header. Null past the last line
// tells that there are no more.
char* PrintAssemblyProc(void* context, int request, int index, std::int64_t) {
    const auto& paper = *static_cast<const AssemblyPaper*>(context);
    if (request == printFromTop) return nullptr;
    const std::vector<std::string>& lines = request == printLine ? paper.lines : paper.header;
    return index < std::ssize(lines) ? CatStrings({lines[index].c_str()}) : nullptr;
}

}  // namespace

void PrintAssembly(const CItem& item, FormWinTag* parent) {
    if (item.GetType() != ITEM_ASSEMBLY) return;
    // The print procedure gets the address of this local object, so it can be called only until
    // this function returns.
    AssemblyPaper paper(item);
    PListResPrint(GetOVListsInstance(), assemblyPaper, &paper, PrintAssemblyProc,
                  static_cast<int>(paper.lines.size()), parent);
}

// -- Fixed assets

void PopFixedAssetPrint(FormWinTag*, int recNum) {
    constexpr int captions = 15565, title = 100, isNew = 101, isUsed = 102;
    const CItem asset(recNum, featurePlain);
    if (asset.IsNotValid() || asset.GetType() != ITEM_FIXED_ASSET) return;
    // An unset date and a zero amount become empty texts, which get no row below.
    const auto day = [](DateType32 date) { return date.IsSet() ? DateToString(date) : ""; };
    const auto money = [](BalType amount) { return amount.IsZero() ? "" : Money2Str(amount); };
    // In the order of their captions.
    const std::string texts[] = {asset.GetName(),
                                 asset.GetPostAccnt().GetName(),
                                 asset.GetPurchaseDesc(),
                                 Caption(captions, asset.GetIsAssetNew() ? isNew : isUsed),
                                 day(asset.GetPurchaseDate()),
                                 money(asset.GetUnitCost()),
                                 asset.GetVendorMfg(),
                                 asset.GetLongDesc(),
                                 day(asset.GetSaleDate()),
                                 money(asset.GetSalesPrice()),
                                 money(asset.GetSaleExpense()),
                                 asset.GetAssetDescription(),
                                 asset.GetLocation(),
                                 asset.GetPONum(),
                                 asset.GetSerialNum(),
                                 day(asset.GetWarrantyExp()),
                                 asset.GetAssetNum(),
                                 money(asset.GetCostBasis()),
                                 money(asset.GetAccDepr()),
                                 money(asset.GetUnrecBasis()),
                                 asset.GetNotes()};
    std::vector<Cells> rows;
    for (int entry = 0; entry < std::ssize(texts); ++entry) {
        std::string caption = Caption(captions, entry);
        std::istringstream lines(texts[entry]);
        // An empty text gives no line and so no row, but its entry still counts, which keeps later
        // captions with their texts.
        for (std::string line; std::getline(lines, line);) {
            std::erase(line, '\r');
            // Only the first line of a text gets the caption, since the exchange leaves it empty:
            // two lines of notes give a row with the caption and one without.
            rows.push_back({std::exchange(caption, ""), line});
        }
    }
    PListPrintRows(Caption(captions, title), {{}, {}}, rows);
}
