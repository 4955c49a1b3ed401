#include "platform/rollbook/verify.h"

#include <algorithm>
#include <map>
#include <optional>
#include <set>

#include "platform/choicebook/prefs.h"
#include "platform/entrymill/problem_checkpoint.h"
#include "platform/filewarden/company_file.h"
#include "platform/filewarden/read_transaction.h"
#include "platform/frontdesk/main_window.h"
#include "platform/hostframe/modes.h"
#include "platform/rollbook/element.h"
#include "platform/rollbook/element_options.h"
#include "platform/rollbook/list_cache.h"
#include "platform/rollbook/list_locks.h"
#include "platform/rollbook/list_questions.h"
#include "platform/rollbook/list_search.h"
#include "platform/rollbook/lock_messages.h"
#include "platform/rollbook/lost_places.h"
#include "platform/rollbook/lost_records.h"
#include "platform/rollbook/places.h"
#include "platform/rollbook/refusals.h"
#include "platform/rollbook/session.h"
#include "platform/toolbench/record_layout.h"
#include "platform/toolbench/rival_rows.h"

namespace {

using InUse = DelayedEdListInUseMsg;

// By list and view.
auto& Cursors() {
    static std::map<std::pair<const EdListTag*, short>, std::unique_ptr<EdListCursor>> cursors;
    return cursors;
}

Util::Status NoMoreRecords() { return {EdListCursor::noRow, "No more records found"}; }

void LogProblem(const CAbstractEdListElement& element, const std::string& reason) {
    ProblemCheckpoint problem;
    problem.Record(element);
    problem.Record(reason);
}

// Why the lock was refused, and who has it.
std::string ExplainLock(const CAbstractEdListElement& element) {
    const std::string holder =
        WhoHasTheLock({LockReturnInfoType::inUse, element.GetRecNum(), element.GetList()});
    return holder.empty() ? ExplainRefusedLock().GetMessage()
                          : InUse::GetText(holder, element.GetList(), InUse::element);
}

constexpr int placeTexts = 3105;
enum PlaceText : int { wrongRow = 1, wrongPlace = 2 };

constexpr int lostTexts = 3103;
enum LostText : int { rebuiltName = 1, isLost = 2, isBack = 3, hasTwin = 4 };

void ReportLostRecord(EdListTag& list, LostText text, int recNum, const std::string& name = "") {
    char title[256] = "";
    list.Send(ELMSG_GET_LIST_TITLE, 0, title);
    Util::Ops::Log(Util::Ops::error, Text(lostTexts, text, std::to_string(recNum), title, name));
}

int ReportLostRecords(EdListTag& list) {
    const std::vector<int> lost = EdListFindLostRecords(list);
    for (const int recNum : lost) ReportLostRecord(list, isLost, recNum);
    return static_cast<int>(lost.size());
}

int ReportTwins(EdListTag& list) {
    const std::vector<int>& twins = list.GetCache()->GetTwins();
    for (const int recNum : twins) ReportLostRecord(list, hasTwin, recNum);
    return static_cast<int>(twins.size());
}

// What names a lost record gets one in its place, which can be merged or renamed. It is inactive,
// but for one that the preferences have new entries use, and for one with parts: they would become
// inactive with it, and have to be of its type.
Util::Status Rebuild(EdListTag& list, int recNum) {
    DBMgr::DMTransactionHelper transaction;
    ListCache& cache = *list.GetCache();
    Util::Status status = transaction.GetStatus();
    if (status.Succeeded()) status = cache.Refresh();
    // Another user's repair may have been faster.
    if (status.Succeeded() && EdListHasElement(&list, recNum)) return transaction.Commit();
    if (status.Succeeded()) status = cache.GetTable()->InsertBlank(recNum);
    if (status.Failed()) return status;
    cache.RecordChanges(recNum);
    cache.ReadRowAgain(recNum);
    const auto element = EdListInstantiateClass(&list, recNum, featurePlain);
    const ElementWriteLock lock(*element);
    if (!lock) return ExplainRefusedLock();
    std::string name = Text(lostTexts, rebuiltName, std::to_string(recNum));
    if (std::ssize(name) > list.m_description.nameLength) name = std::to_string(recNum);
    const std::vector<int> parts = cache.GetChildren(recNum);
    if (const ResultCode named = element->SetName(name.c_str(), {}); Result::Failed(named)) {
        return Refuse(named);
    }
    const bool staysActive = !parts.empty() || PrefGetPrefHandle()->Names(*element);
    if (!staysActive && Result::Failed(element->SetIsHidden(true, {}))) {
        Util::Ops::Log(Util::Ops::information, name + " stays active, since it is in use.");
    }
    element->InitRebuildRecord();
    if (!parts.empty()) {
        const auto part = EdListInstantiateClass(&list, parts.front(), featurePlain);
        const short type = part->GetAbstractType();
        const ResultCode result =
            type == element->GetAbstractType() ? Result::ok : element->SetAbstractType(type);
        if (Result::Failed(result)) return Refuse(result);
    }
    if (!element->WriteToDisk()) return element->GetLastFailure(Refusal::unreadable);
    status = transaction.Commit();
    // What would have no content comes back as deleted.
    if (status.Succeeded() && !element->GetDeleted()) {
        ReportLostRecord(list, isBack, recNum, element->GetName());
    }
    return status;
}

// The verification of an element clears its references to what isn't there, so all that the list
// names comes back before. False while some of it can't: another user keeps it from that, or the
// disk is full.
bool RebuildLostRecords(const EdListTag& verified) {
    bool isWhole = true;
    for (int number = 1; number <= EdListListHowMany(); ++number) {
        EdListTag& list = *EdListListGetEdList(number);
        const bool isNamed = &list == &verified || EdListNamesElementsOf(verified, list);
        if (!isNamed || !list.GetCache() || !list.GetCache()->GetTable()) continue;
        for (const int recNum : EdListFindLostRecords(list)) {
            const Util::Status rebuilt = Rebuild(list, recNum);
            rebuilt.LogFailure();
            isWhole &= rebuilt.Succeeded();
        }
    }
    return isWhole;
}

// Getters, list windows and totals take the balances from the list cache, which must have those of
// the record. With others in the file it may be behind for good reasons.
bool HasFiguresOfItsRow(CAbstractEdListElement& element) {
    const std::unique_ptr<ELRefCountedData> listed(element.CreateNewRefData(nullptr, 0));
    const void* record = element.GetDiskDataPtr();
    if (!listed || !record) return true;
    element.CopyInternalFields(listed->GetDataPtr(), record);
    element.CopyInternalFieldsFromList(listed->GetDataPtr());
    return !HaveDifferentFields(*element.GetList()->m_info, listed->GetDataPtr(), record,
                                internalFields);
}

// Windows and drop-downs choose their elements by the view of the row.
bool HasViewOfItsRow(CAbstractEdListElement& element, bool fix) {
    EdListTag* list = element.GetList();
    const void* record = element.GetDiskDataPtr();
    if (!record) return true;
    unsigned char* row = list->GetRow(element.GetRecNum());
    const short view = EdListGetRecordPlace(list, record).view;
    if (EdListGetRowView(list, row) == view) return true;
    if (!fix || !EdListSetRowView(list, row, view)) return false;
    EdListSaveIndex(list, true);
    return true;
}

// False when a problem remains.
bool VerifyElement(CAbstractEdListElement& element, bool fix, bool isStarted, bool hasPlace,
                   UList<VerifyIfcType>* clients) {
    EdListTag* list = element.GetList();
    const bool isAlone = !MultiUserMode();
    std::optional<ElementWriteLock> lock;
    std::optional<DBMgr::ReadTransaction> sameState;
    std::string refusal;
    if (!isAlone) {
        // What another user is editing is only looked at.
        if (fix) lock.emplace(element);
        if (lock && !*lock) {
            refusal = ExplainLock(element);
            fix = false;
        }
        // Others go on posting, and a record's figures must be held against the lines of its time.
        if (!fix) sameState.emplace();
        // The record may name what was added to another list a moment ago.
        EdListTakeOverChanges().LogFailure();
        if (element.IsGone()) return true;
    }
    // Without its query the list is read record by record, and so is what came after the query.
    const bool hasQuery = isStarted && EdListGetCursor(list, element.GetView());
    const bool isRead =
        (hasQuery && element.GetElementFromDQE().Succeeded()) || element.ReadFromDisk();
    const auto hasWrongRow = [&] {
        return isRead && isAlone && !(HasViewOfItsRow(element, fix) && HasFiguresOfItsRow(element));
    };
    bool isRowWrong = hasWrongRow();
    if (isRowWrong && fix) list->GetCache()->ReadRowAgain(element.GetRecNum());
    // Some lists tell by the level what an element is. Where the record is damaged too, the level
    // is written with that.
    if (fix && isRead) EdListHasLevelOfPlace(element, fix);
    unsigned char isMended = false;
    const bool isSound =
        isRead && element.VerifyData(&isMended, fix, list->m_info->GetRecordSize(), clients);
    const bool isStored = !isMended || element.WriteToDisk();
    const bool isWhole = isSound && isStored;
    const bool isInPlace = isWhole && hasPlace && EdListHasLevelOfPlace(element, fix);
    // A row has no room for a level that is far too great.
    if (isRowWrong && fix) isRowWrong = hasWrongRow();
    if (isInPlace && !isRowWrong) return true;
    if (isRead) element.VerifyDump();
    // What the list has found in the record, it has logged itself.
    if (isRowWrong) LogProblem(element, Text(placeTexts, wrongRow));
    if (isWhole && !isInPlace) LogProblem(element, Text(placeTexts, wrongPlace));
    if (!refusal.empty()) LogProblem(element, refusal);
    if (!isStored) LogProblem(element, CAbstractEdListElement::LastFailure());
    return false;
}

// What is mended of a few records reaches the file at once, since each transaction waits for the
// disk. Where that fails, each is mended by itself.
template <class Mend>
int MendTogether(Mend mend) {
    {
        DBMgr::DMTransactionHelper together;
        const int problems = together.GetStatus().Succeeded() ? mend() : 0;
        if (together.Commit().Succeeded()) return problems;
    }
    return mend();
}

}  // namespace

Util::Status EdListCursor::MoveTo(int recNum) {
    const auto take = [&](bool hasRow) { return m_recNum = hasRow ? m_query.GetInteger(0) : 0; };
    if (m_recNum != recNum && !take(m_recNum == 0 ? m_query.First() : m_query.Next())) {
        return m_query.GetStatus().Failed() ? m_query.GetStatus() : NoMoreRecords();
    }
    if (m_recNum < recNum) {
        while (take(m_query.Next()) && m_recNum < recNum) {
        }
    } else {
        while (m_recNum > recNum) take(m_query.Prev());
    }
    return m_recNum == recNum ? Util::Status() : Util::Status(noRow, "No such record ID");
}

void EdListSetCursor(const EdListTag* list, std::unique_ptr<EdListCursor> cursor, short view) {
    // No cursor for the whole list leaves none for its views either.
    if (view == 0)
        std::erase_if(Cursors(), [&](const auto& kept) { return kept.first.first == list; });
    Cursors()[{list, view}] = std::move(cursor);
}

EdListCursor* EdListGetCursor(const EdListTag* list, short view) {
    EdListCursor* cursor = Cursors()[{list, view}].get();
    return cursor || view == 0 ? cursor : EdListGetCursor(list);
}

// The query says which records there are; their fields are read by the list's layout, as always.
Util::Status CAbstractEdListElement::GetElementFromDQE() {
    EdListCursor* cursor = EdListGetCursor(m_list, GetView());
    if (!cursor || IsNew()) return NoMoreRecords();
    if (const Util::Status moved = cursor->MoveTo(m_recNum); moved.Failed()) return moved;
    if (!LoadRecord()) return {Result::fail, "The record can't be read."};
    m_dirty = 0;
    return {};
}

int EdListVerify(EdListTag* list, bool fix, UList<VerifyIfcType>* clients) {
    const auto element = EdListInstantiateClass(list, 0, featurePlain);
    if (!element || !list->GetCache() || !list->GetCache()->GetTable()) return 0;
    EdListTakeOverChanges().LogFailure();
    fix = fix && RebuildLostRecords(*list);
    if (fix) EdListCleanAttributes(list);
    int problems = ReportLostRecords(*list) + ReportTwins(*list);
    if (!element->ListNeedsToBeVerified() && !clients) return problems;
    // A record that is mended before would keep its place.
    if (fix) EdListMendLostPlaces(list);
    const std::set<int> lost = EdListFindLostPlaces(list);
    const bool isStarted = !Result::Failed(element->VerifyStart(fix));
    const int count = list->GetFileCount();
    const auto verify = [&](int first, int last) {
        int found = 0;
        for (int recNum = first; recNum <= last; ++recNum) {
            if (!EdListHasElement(list, recNum)) continue;
            element->SetRecNum(recNum);
            found += !VerifyElement(*element, fix, isStarted, !lost.contains(recNum), clients);
        }
        return found;
    };
    constexpr int looking = 201, group = 100;
    const Working working(Strings::working, looking, count, workCanBeStopped | 1);
    bool isWanted = true;
    for (int first = 1; first <= count && isWanted; first += group) {
        const int last = std::min(first + group - 1, count);
        // Others would have to wait that long.
        const bool together = fix && !MultiUserMode();
        problems +=
            together ? MendTogether([&] { return verify(first, last); }) : verify(first, last);
        isWanted = Percent(last - first + 1);
    }
    element->VerifyStop();
    if (!isWanted) return verifyStopped;
    const auto* atStop = dynamic_cast<const ProblemsAtStop*>(element.get());
    return problems + (atStop ? atStop->GetProblemsAtStop() : 0);
}

bool EdListCleanAttributes(EdListTag* list) {
    return !MultiUserMode() && list->Send(ELMSG_CLEAN_ATTRIBUTES) != 0;
}
