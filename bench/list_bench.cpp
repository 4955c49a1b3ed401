/*
 * Takes one list through its whole measurement: a new company is filled, copied, measured as a
 * whole and then element by element. Derived classes add data through Complete and FillMore and
 * extend the two measuring steps. The library works on the company file and the plain way on the
 * copy, so neither waits for the other's locks or sees its changes. MeasureWholeList leaves the
 * company open and creates m_plain, both of which MeasureOneElement needs, so the order in Run
 * matters.
 */
#include "bench/list_bench.h"

#include <malloc.h>

#include <cstring>
#include <vector>

#include "platform/confirmkit/confirm.h"
#include "platform/hostframe/company.h"
#include "platform/rollbook/actions.h"
#include "platform/rollbook/list_search.h"
#include "platform/rollbook/row_text_store.h"
#include "platform/rollbook/stored_columns.h"
#include "platform/toolbench/record_layout.h"

// Table and length make up the file name, so lists of several lengths can share a folder. m_copy
// is built from m_path and must stay declared after it.
ListBench::ListBench(EdListTag* list, const std::string& folder, int length, Figures& figures)
    : m_list(list),
      m_length(length),
      m_figures(figures),
      m_path(folder + "/" + list->m_description.table + std::to_string(length) + ".ovw"),
      m_copy(m_path + ".copy") {}

ListBench::~ListBench() { CloseCompany(); }

void ListBench::Run() {
    Check(CreateCompany(m_path, "bench").Succeeded(), "Making the company file");
    // Fill needs to know whether there are levels, so a blank element is asked beforehand.
    m_hasLevels = Get(0)->GetMaxSubLevel() > 0;
    m_figures.Add("Filling, 1,000 a transaction", Figures::wholeList, Seconds([&] { Fill(); }));
    FillMore();
    // The copy comes after FillMore so that it has the same extra data. SQLite refuses a target
    // that already has content, so the folder may not hold a copy from an earlier run.
    Check(Db().Execute("VACUUM INTO '" + m_copy + "'").Succeeded(), "Copying");
    MeasureWholeList();
    MeasureOneElement();
}

ListBench::Element ListBench::Get(int recNum) const {
    return EdListInstantiateClass(m_list, recNum, featurePlain);
}

std::string ListBench::NextName() {
    // Multiples of a step modulo a larger prime don't repeat until the prime is reached, so nearly
    // ten million names are distinct yet jump about: 6180339, 2360687, 8541026. The product needs
    // 64 bits; 32 would overflow after a few hundred names.
    constexpr std::int64_t prime = 9'999'991, step = 6'180'339;
    return "Entry " + std::to_string(++m_names * step % prime);
}

// The element comes back unsaved, so that a caller can still add to it before Save. A parent of 0
// leaves it at the top level.
ListBench::Element ListBench::MakeNew(int parent) {
    Element element = Get(0);
    Check(element->SetName(NextName().c_str(), {}) == Result::ok, "Naming");
    Complete(*element);
    if (parent != 0) Check(element->SetParent(*Get(parent), {}) == Result::ok, "Placing");
    return element;
}

int ListBench::Save(CAbstractEdListElement& element) {
    Check(element.Save() == Result::ok, "Saving");
    return element.GetRecNum();
}

// Batches are always written whole, so m_length has to be a multiple of 1,000. The first element
// has no parent, and m_first is set from it before any part needs it.
void ListBench::Fill() {
    constexpr int batch = 1000;
    for (int first = 0; first < m_length; first += batch) {
        DBMgr::DMTransactionHelper transaction;
        for (int done = first; done < first + batch; ++done) {
            const bool isPart = m_hasLevels && done % family != 0;
            // Rounding down finds the head of the family: element 37 goes under m_first + 30.
            // This, like Whole and Leaf, depends on record numbers that follow one another without
            // gaps.
            const int recNum = Save(*MakeNew(isPart ? m_first + done / family * family : 0));
            if (done == 0) m_first = recNum;
        }
        Check(transaction.Commit().Succeeded(), "Filling");
    }
}

void ListBench::ReadFirstRow() const {
    const Element element = Get(0);
    // The walk puts the row into `element`; an empty name counts as failure just as an empty list
    // does.
    Check(EdListViewIter(m_list, 0, withHidden, element.get()).First() && *element->GetName(),
          "Reading the first row");
}

void ListBench::Open() {
    Check(OpenCompany(m_path, "bench").Succeeded(), "Opening");
    ReadFirstRow();
}

// The columns that the list cache holds. The plain way is spared the levels.
std::string ListBench::GetPlainQuery() const {
    // A field may be stored in several columns, and fields without a column or outside the row are
    // passed over. The order clause must stay last, because MeasureWholeListAndMemory cuts the
    // query off there.
    std::string sql = "SELECT recnum, change";
    for (const OVDataDict& field : *m_list->m_info) {
        if (!field.column || field.row == OVDataDict::notInRow) continue;
        for (const auto& column : GetSqlColumns(field)) sql += ", " + column.name;
    }
    return sql + " FROM " + m_list->m_description.table + " ORDER BY name COLLATE NOCASE";
}

// CloseCompany runs before each round, uncounted, so every opening starts from a closed company.
// Nothing closes it after the last round, and the later steps use it as it is then. The plain side
// opens its file anew in each round here; the connection made afterwards is kept.
void ListBench::MeasureWholeList() {
    const std::string query = GetPlainQuery();
    m_figures.Add("Opening the company, to the first row", Figures::wholeList,
                  Measure(
                      m_listRounds, [&](int) { Open(); }, CloseCompany));
    // The company opens with all its lists, the plain way with this one alone.
    m_figures.Compare(
        "  / opening the file and a sorted query", Figures::nearPlain, m_listRounds,
        [&](int) { Open(); }, [&](int) { Plain(m_copy).Read(query); }, CloseCompany);
    m_plain = std::make_unique<Plain>(m_copy);
    m_figures.Compare(
        "This list alone / a sorted query", Figures::nearPlain, m_listRounds,
        [&](int) {
            Check(m_list->LoadCache(*DBMgr::DBManager::GetActiveFileMgr()).Succeeded(), "Loading");
            ReadFirstRow();
        },
        [&](int) { m_plain->Read(query); }, [&] { m_list->DropCache(); });

    const auto list = [&](int) {
        std::string names;
        const Element element = Get(0);
        EdListViewIter walk(m_list, 0, withHidden, element.get());
        for (bool more = walk.First(); more; more = walk.Next()) names += element->GetName();
        Check(std::ssize(names) > m_length, "Listing");
    };
    m_figures.Add("Listing all names", Figures::wholeList, Measure(quickRounds, list));
    m_figures.Compare(
        "  / a sorted query for them", Figures::besidePlain, m_listRounds, list, [&](int) {
            m_plain->Read(std::string("SELECT recnum, name FROM ") + m_list->m_description.table +
                          " ORDER BY name COLLATE NOCASE");
        });
}

// Adds what is in use within malloc's arenas to the large blocks that it maps separately.
static std::size_t GetHeapInUse() {
    // The store of texts keeps its blocks when a list is dropped, so what it hands out counts too.
    const struct mallinfo2 heap = mallinfo2();
    return heap.uordblks + heap.hblkhd + ElGetVariableCacheSize();
}

// The rows themselves are their fixed parts and the characters of their texts.
void ListBench::MeasureWholeListAndMemory() {
    // The comma makes sure the cache is gone before the heap is read. Loading and building the
    // index then account for the growth, to which the fixed parts of the rows are added by
    // calculation. The sizes are unsigned, so the second reading must not be below the first.
    const std::size_t heapWithoutRows = (m_list->DropCache(), GetHeapInUse());
    Check(m_list->LoadCache(*DBMgr::DBManager::GetActiveFileMgr()).Succeeded(), "Loading");
    m_list->GetIndex();
    const double fixed = static_cast<double>(m_length) * m_list->m_rowSize;
    const double used = fixed + static_cast<double>(GetHeapInUse() - heapWithoutRows);
    ListBench::MeasureWholeList();
    const std::string query = GetPlainQuery();
    m_figures.Compare(
        "This list alone / an unsorted query", Figures::nearPlain, m_listRounds,
        [&](int) {
            Check(m_list->LoadCache(*DBMgr::DBManager::GetActiveFileMgr()).Succeeded(), "Loading");
            m_list->GetIndex();
        },
        [&](int) { m_plain->Read(query.substr(0, query.find(" ORDER BY"))); },
        [&] { m_list->DropCache(); });
    const auto texts = static_cast<double>(m_plain->Read(query).texts.size());
    m_figures.Add("Memory / that of the rows", Figures::twicePlain, used / (fixed + texts));
}

// The counter lives in the copy and is made at the first call, so m_plain must exist by then. The
// change and the reading of the first row are timed together, which includes any work that the
// change put off until the next reading.
void ListBench::MeasureChange(const char* what, const std::function<void(int round)>& change,
                              int rounds) {
    m_plain->Run("CREATE TABLE IF NOT EXISTS counter AS SELECT 0 AS count");
    m_figures.Compare(
        what, Figures::oneElement, rounds,
        [&](int round) {
            change(round);
            ReadFirstRow();
        },
        [&](int) { m_plain->Run("UPDATE counter SET count = count + 1"); });
}

void ListBench::Rename(int recNum) {
    const Element element = Get(recNum);
    Check(element->SetName(NextName().c_str(), {}) == Result::ok, "Renaming");
    Save(*element);
}

void ListBench::Move(int recNum, int parent) {
    const Element element = Get(recNum);
    Check(element->SetParent(*Get(parent), {}) == Result::ok, "Moving");
    Save(*element);
}

// The first save is timed once, without a median, since no later one is the first. It has to stay
// ahead of the other changes.
void ListBench::MeasureOneElement() {
    // The first check of a name sorts the list by names, unless that is its view order.
    m_figures.Add("The first save after opening", Figures::wholeList,
                  Seconds([&] { Rename(Leaf(0)); }));
    MeasureChange("Renaming one", [&](int round) { Rename(Leaf(round)); });
    // Deleting takes the record numbers that Adding left here, one a round, so the two need this
    // order and equally many rounds. Afterwards the list has its former length.
    std::vector<int> added;
    MeasureChange("Adding one", [&](int) { added.push_back(Save(*MakeNew(0))); });
    MeasureChange("Deleting one",
                  [&](int round) { Check(Get(added[round])->DeleteElement(), "Deleting"); });
    if (!m_hasLevels) return;

    MeasureChange("Renaming one with parts", [&](int round) { Rename(Whole(round)); });
    // The leaf goes to the head of the next family. With 1,000 elements the rounds are 30 apart,
    // so round 2 moves m_first + 61 under m_first + 70.
    MeasureChange("Moving one", [&](int round) { Move(Leaf(round), Whole(round) + family); });
    // The target is the head of the last family, which no round reaches: with 1,000 elements the
    // last round moves m_first + 900 under m_first + 990. An element is thus not placed under
    // itself.
    MeasureChange("Moving one with parts",
                  [&](int round) { Move(Whole(round), m_first + m_length - family); });
    // Uses the second and third parts, as the first has been moved away by now. The answer to the
    // question about merging is set beforehand, so that it needn't be asked of anyone.
    MeasureChange("Merging two", [&](int round) {
        const Element merged = Get(Leaf(round) + 1);
        merged->GetEdListConfirm()->SetDefaultMerge(confirmYes);
        Check(EdListDoMerge(m_list, 0, merged.get(), Get(Leaf(round) + 2).get(), 0) == Result::ok,
              "Merging");
    });
}
