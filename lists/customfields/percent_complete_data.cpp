/*
 * Builds the table of jobs and items whose percentage can be entered from the lines of the
 * estimates, and saves it. Each row counts its uses: AddLine counts a line under its job and its
 * item, and a row goes when its count reaches zero. Rebuild reads everything anew and Follow
 * applies the change of one line; OnReload and Follow call FollowMerges first, so that rows bear
 * the numbers of surviving elements. Entered values stay in the rows until Save writes them and
 * notifies the listeners.
 */
#include "lists/customfields/percent_complete_data.h"

#include <algorithm>

#include "lists/customfields/percent_complete.h"
#include "lists/customfields/percentcompleteui.h"
#include "lists/customfields/qualified_name.h"
#include "lists/items/el_citem.h"
#include "lists/names/el_cname.h"
#include "platform/entrymill/transactions.h"
#include "platform/filewarden/company_file.h"
#include "platform/frontdesk/main_window.h"
#include "platform/toolbench/glue_compare.h"
#include "platform/toolbench/notify.h"

using namespace OvEnumerations;
using Row = PercentCompleteTableRow;

namespace {

// Entries of the texts for long work.
constexpr int readingEstimates = 115, savingPercentages = 116;

std::string JobName(int job) { return QualifiedNameOf(CName(job, featurePlain)); }
std::string ItemName(int item) { return QualifiedNameOf(CItem(item, featurePlain)); }

auto IsRowOf(int job, int item) {
    return [=](const auto& row) { return row->job == job && row->item == item; };
}

bool HasRows(const ItemInTxListTag& line) {
    const CName name(line.siblingName, featurePlain);
    return name.IsValid() && name.GetType() == NAME_CUSTOMER && IsPercentCompleteItem(line.item);
}

std::set<int> WithParents(int job) {
    EdListTag* names = GetNameListPtr();
    std::set<int> jobs{job};
    // A job at sublevel 2 yields itself and two parents, thus three numbers.
    for (int level = names->GetHeader(job)->GetSublevel(); level > 0; --level) {
        job = names->GetHeader(job)->GetParent();
        jobs.insert(job);
    }
    return jobs;
}

Util::Status RemoveStoredPairs(const PercentCompleteTable& unused) {
    if (unused.empty()) return {};
    DBMgr::DMTransactionHelper transaction;
    Util::Status status = transaction.GetStatus();
    for (const auto& row : unused) {
        PercentCompleteMgr pairs;
        if (status.Failed() || !pairs.ReadRecord(row->job)) continue;
        pairs.RemovePair(row->job, row->item);
        status = pairs.WriteRecord(row->job);
    }
    return status.Succeeded() ? transaction.Commit() : status;
}

}  // namespace

bool IsPercentCompleteItem(int item) {
    // Item 0 stands for the row of the job itself and so can't count as an item here.
    if (item == 0 || item == endOfGroupItem) return false;
    const ItemTypeType type = CItem(item, featurePlain).GetType();
    return type != ITEM_SUBTOTAL && type != ITEM_GROUP && type != ITEM_PAYMENT &&
           type != ITEM_SALES_TAX && type != ITEM_GROUP_END;
}

const Util::TString& Row::GetName() {
    name = (item == 0 ? JobName(job) : "   " + ItemName(item)).c_str();
    return name;
}

int ComparePercentCompleteRows(const Row& a, const Row& b) {
    if (a.job != b.job) {
        const int order = GlueCompare(JobName(a.job), JobName(b.job));
        // Jobs of the same name are told apart by number, or their rows would mix.
        return order != 0 ? order : a.job - b.job;
    }
    // Puts the job's own row first: for items 0 and 5 the result is 0 - 1, which is negative.
    if (a.item == 0 || b.item == 0) return (a.item != 0) - (b.item != 0);
    return GlueCompare(ItemName(a.item), ItemName(b.item));
}

Row* PercentCompleteTable::AddRow(int job, int item) {
    Row* row = FindRow(job, item);
    if (!row) {
        row = emplace_back(std::make_shared<Row>(Row{.item = item, .job = job})).get();
        row->GetName();
    }
    // Found or new, the row gains a use with each call, and ReleaseRow has to undo each of them.
    // With two lines for one item, the row goes at the second release.
    ++row->useCount;
    return row;
}

Row* PercentCompleteTable::AddItemRow(int job, int item) {
    return IsPercentCompleteItem(item) ? AddRow(job, item) : nullptr;
}

Row* PercentCompleteTable::FindRow(int job, int item) const {
    const auto found = std::ranges::find_if(*this, IsRowOf(job, item));
    return found == end() ? nullptr : found->get();
}

bool PercentCompleteTable::ReleaseRow(int job, int item) {
    const auto found = std::ranges::find_if(*this, IsRowOf(job, item));
    if (found == end() || --(*found)->useCount > 0) return false;
    erase(found);
    return true;
}

void PercentCompleteTable::Sort() {
    std::ranges::sort(
        *this, [](const auto& a, const auto& b) { return ComparePercentCompleteRows(*a, *b) < 0; });
}

Util::Status PercentCompleteTable::LoadStoredPairs() {
    PercentCompleteMgr pairs;
    const Util::Status status = pairs.ReadAllRecords();
    for (const EdListPairValue& pair : pairs.GetEntries()) {
        if (Row* row = AddItemRow(pair.first, pair.second)) row->value = pair.value;
    }
    return status;
}

Util::Status SavePercentCompleteRows(unsigned jobFilter, const PercentCompleteTable& rows) {
    DoWorking(GetOVWinInstance(), static_cast<int>(rows.size()), Strings::working,
              savingPercentages, 1);
    DBMgr::DMTransactionHelper transaction;
    Util::Status status = transaction.GetStatus();
    for (auto row = rows.begin(); row != rows.end() && status.Succeeded();) {
        const int job = (*row)->job;
        // Rows of unwanted jobs are still walked through, since only the inner loop moves on.
        // Their record is written back as it was read.
        const bool isWanted = jobFilter == allJobs || jobFilter == static_cast<unsigned>(job);
        // A read that fails dooms the transaction, so that the job keeps its other pairs.
        PercentCompleteMgr pairs;
        // Starts from what is stored, because WriteRecord replaces the whole record and pairs
        // without a row here would be lost.
        pairs.ReadRecord(job);
        for (; row != rows.end() && (*row)->job == job; ++row) {
            Percent(1);
            if (isWanted && (*row)->item != 0) pairs.SetValue(job, (*row)->item, (*row)->value);
        }
        status = pairs.WriteRecord(job);
    }
    if (status.Succeeded()) status = transaction.Commit();
    EndWorking();
    return status;
}

Row* PercentCompleteData::AddLine(const ItemInTxListTag& line) {
    if (!HasRows(line)) return nullptr;
    m_table.AddJobRow(line.siblingName);
    return m_table.AddItemRow(line.siblingName, line.item);
}

ResultCode PercentCompleteData::Rebuild() {
    m_table.clear();
    m_lines.Close();
    // Rows that came up blank for want of their values would be saved so.
    PercentCompleteTable stored;
    const Util::Status loaded = stored.LoadStoredPairs();
    loaded.LogFailure();
    const std::unique_ptr<TCritType> estimates = GetTCrit();
    // The table is empty at this point; a caller that still needs the old rows has to keep them,
    // as OnReload does.
    if (loaded.Failed() || !estimates) return Result::fail;
    estimates->SetView({TVIEW_ESTIMATE});
    if (Result::Failed(m_lines.Open(*estimates))) return Result::fail;

    DoWorking(GetOVWinInstance(), m_lines.GetCount(), Strings::working, readingEstimates, 1);
    for (int index = m_lines.GetCount() - 1; index >= 0; --index) {
        Percent(1);
        Row* row = AddLine(*m_lines.GetRecord(index));
        if (const Row* pair = row ? stored.FindRow(row->job, row->item) : nullptr) {
            // The first line of a pair takes the stored value and releases the stored row; further
            // lines of the pair find none and leave the value as it is. What remains in stored
            // after the loop belongs to no estimate line and is deleted from the file.
            row->value = pair->value;
            stored.ReleaseRow(row->job, row->item);
        }
    }
    m_table.Sort();
    RemoveStoredPairs(stored).LogFailure();
    EndWorking();
    return Result::ok;
}

Util::Status PercentCompleteData::Save() {
    const Util::Status status = SavePercentCompleteRows(allJobs, m_table);
    if (status.Succeeded()) CNotify<CNotifyPercentComplete>::NotifyAll({});
    return status;
}

void PercentCompleteData::FilterByJob(int job, PercentCompleteTable& shown) const {
    shown.clear();
    std::ranges::copy_if(m_table, std::back_inserter(shown), [=](const auto& row) {
        // A row is shown for its own job and for each job above it, so choosing a job also shows
        // the jobs below.
        return job == 0 || WithParents(row->job).contains(job);
    });
}

std::set<int> PercentCompleteData::GetJobsWithRows() const {
    std::set<int> jobs;
    for (const auto& row : m_table) {
        if (row->item == 0) jobs.merge(WithParents(row->job));
    }
    return jobs;
}

void PercentCompleteData::OnNotify(const CNotifyDataEdListElement* change) {
    if (change->m_kind != elementMerged || !change->m_element || !change->m_survivor) return;
    const ListType list = change->m_element->GetEdListType();
    // A merge the other way round has failed.
    m_survivors.erase({list, change->m_survivor->GetRecNum()});
    m_survivors[{list, change->m_element->GetRecNum()}] = change->m_survivor->GetRecNum();
    m_rowsMayBeMerged = true;
}

int PercentCompleteData::FindSurvivor(ListType list, int recNum) const {
    auto merge = m_survivors.find({list, recNum});
    // Follows a chain: after merges of 5 into 8 and 8 into 9, 5 leads to 9. A number that is still
    // in its list ends the walk, so the entry of a merge that failed has no effect.
    while (merge != m_survivors.end() && !EdListHasElement(EdListTypeToList(list), recNum)) {
        recNum = merge->second;
        merge = m_survivors.find({list, recNum});
    }
    return recNum;
}

void PercentCompleteData::FollowMerges() {
    if (!std::exchange(m_rowsMayBeMerged, false)) return;
    const PercentCompleteTable before = std::exchange(m_table, {});
    // Rows that keep their numbers go in first, so that a merged row finds the survivor's row
    // whatever their order was.
    std::ranges::copy_if(before, std::back_inserter(m_table), [&](const auto& row) {
        return FindSurvivor(EL_NAME, row->job) == row->job &&
               FindSurvivor(EL_ITEM, row->item) == row->item;
    });
    for (const auto& row : before) {
        const int job = FindSurvivor(EL_NAME, row->job), item = FindSurvivor(EL_ITEM, row->item);
        if (job == row->job && item == row->item) continue;
        if (Row* own = m_table.FindRow(job, item)) {
            own->useCount += row->useCount;
            // The survivor's own value wins unless it is zero, the same rule as for the stored
            // pairs.
            if (own->value.IsZero()) own->value = row->value;
        } else {
            row->job = job;
            row->item = item;
            m_table.push_back(row);
        }
    }
}

void PercentCompleteData::RefreshEditor() {
    if (m_editor) m_editor->Refresh();
}

bool PercentCompleteData::PercentCompleteTxList::OnReload() {
    m_data.FollowMerges();
    PercentCompleteTable& table = m_data.m_table;
    // Copies pointers, not rows. Rebuild clears the table and makes new rows, while the old ones
    // live on here with what was entered.
    const PercentCompleteTable before = table;
    // What was entered can still be saved when the estimates can't be read any more.
    if (Result::Failed(m_data.Rebuild())) table = before;
    for (const auto& row : table) {
        // An entry that hasn't been saved takes precedence over the stored value that Rebuild put
        // in.
        if (const Row* old = before.FindRow(row->job, row->item)) row->value = old->value;
    }
    m_data.RefreshEditor();
    return true;
}

// The new line is counted first, so that a row which both lines have keeps its value.
void PercentCompleteData::PercentCompleteTxList::Follow(const TxListChange& change) {
    m_data.FollowMerges();
    Row* row = change.after ? m_data.AddLine(*change.after) : nullptr;
    // A row that comes back shows what is stored, which the next save would otherwise wipe out.
    if (PercentCompleteMgr pairs; row && row->useCount == 1 && pairs.ReadRecord(row->job)) {
        pairs.GetValue(row->job, row->item, row->value);
    }
    if (const ItemInTxListTag* old = change.before) {
        const int job = m_data.FindSurvivor(EL_NAME, old->siblingName);
        const int item = m_data.FindSurvivor(EL_ITEM, old->item);
        // Both rows are released together, as AddLine counted them together; a line without a row
        // in the table is passed over. For a line that keeps its job and item, a count of 1 goes
        // to 2 and back to 1.
        if (PercentCompleteTable& table = m_data.m_table; table.FindRow(job, item)) {
            table.ReleaseJobRow(job);
            table.ReleaseRow(job, item);
        }
    }
    m_data.RefreshEditor();
}
