#include "platform/entrymill/tx_list.h"

#include <map>
#include <set>
#include <utility>

#include "platform/entrymill/posting.h"
#include "platform/entrymill/statement.h"
#include "platform/filewarden/active_file.h"
#include "platform/hostframe/app_msg.h"
#include "platform/queryforge/catalogue.h"
#include "platform/toolbench/approve.h"
#include "platform/toolbench/stored_values.h"

using Records = std::vector<ItemInTxListTag>;

class TxListTag final : Approve<DBMgr::ApproveDataCommit> {
  public:
    TxListTag(const TCritType& criterion, TxListProcedure procedure, TxListProcedure admits,
              void* reference)
        : refCon(reference), m_criterion(criterion), m_procedure(procedure), m_admits(admits) {}
    ~TxListTag() override { delete m_waiting; }

    Util::Status Read(Records& lines);
    void CatchUp();
    void CatchUpSoon() {
        if (!m_waiting) m_waiting = new Message(*this);
    }

    void* const refCon;
    Records records;
    std::any attached;
    bool isLocked = false;

  private:
    static constexpr std::size_t mostSingleChanges = 100;

    struct Message final : AppMsg {
        explicit Message(TxListTag& owner) : list(owner) {}
        void ProcessMsg() override {
            list.m_waiting = nullptr;
            list.CatchUp();
        }
        TxListTag& list;
    };

    void OnApprove(Util::Status&, const DBMgr::ApproveDataCommit* commit) override {
        if (IsActiveDatabase(commit->m_database)) CatchUpSoon();
    }
    DBMgr::Statement Select() const;
    void TellChanges(const Records& before);

    const TCritType m_criterion;
    const TxListProcedure m_procedure, m_admits;
    Message* m_waiting = nullptr;
    // By which the list finds that its procedure has closed it.
    const std::shared_ptr<bool> m_life = std::make_shared<bool>();
};

DBMgr::Statement TxListTag::Select() const {
    std::string sql =
        std::string(
            "SELECT transaction_lines.id, transaction_id, item_id, (SELECT header.name_id"
            " FROM transaction_lines header WHERE header.transaction_id = transactions.id"
            " AND header.is_header <> 0), amount, date FROM ") +
        transactionsWithLines + " WHERE item_id " + (m_criterion.item ? "= ?1" : "IS NOT NULL") +
        " AND (?2 = 0 OR site_id = ?2) AND COALESCE(date, '') <= ?3 AND memorized = 0"
        " AND COALESCE(date, '') >= COALESCE(?5, '')"
        " AND (?4 >> view_type) & 1 = 1 AND ";
    sql += m_criterion.figure ? std::string(DQE::FindColumn(m_criterion.figure)->sql) + " <> 0"
                              : "is_header = 0";
    DBMgr::Statement lines =
        PrepareWith(sql + " ORDER BY date, 1", {m_criterion.item, m_criterion.site});
    BindDate(lines, 3, m_criterion.until);
    BindDate(lines, 5, m_criterion.since);
    lines.Bind(4, m_criterion.GetView().GetBits());
    return lines;
}

Util::Status TxListTag::Read(Records& lines) {
    std::set<int> known;
    for (const ItemInTxListTag& line : records) known.insert(line.line);
    DBMgr::Statement found = Select();
    const auto number = [&](int column) { return static_cast<int>(found.GetInt(column)); };
    while (found.Next()) {
        ItemInTxListTag line{number(0), number(1),       number(2),
                             number(3), found.GetInt(4), GetDate(found, 5)};
        const TxListChange added{nullptr, &line};
        if (m_admits && !m_admits(this, txLineAdded, &added, nullptr)) continue;
        if (!known.contains(line.line)) m_procedure(this, txInitRecord, nullptr, &line);
        lines.push_back(line);
    }
    found.GetStatus().LogFailure();
    return found.GetStatus();
}

void TxListTag::CatchUp() {
    if (isLocked) return;
    Records now;
    Util::Status status = Read(now);
    const std::weak_ptr<bool> life = m_life;
    if (status.Succeeded()) TellChanges(std::exchange(records, std::move(now)));
    if (!life.expired()) m_procedure(this, txListRead, nullptr, &status);
}

void TxListTag::TellChanges(const Records& before) {
    // The procedure may close the list, and its records with it.
    const Records now = records;
    std::map<int, TxListChange> changes;
    for (const ItemInTxListTag& line : before) changes[line.line].before = &line;
    for (const ItemInTxListTag& line : now) changes[line.line].after = &line;
    std::erase_if(changes, [](const auto& entry) {
        const auto [old, current] = entry.second;
        return old && current && *old == *current;
    });
    if (changes.size() > mostSingleChanges) {
        m_procedure(this, txListReloaded, nullptr, nullptr);
        return;
    }
    // What comes is told before what goes, so that nothing that stays seems gone in between.
    const std::weak_ptr<bool> life = m_life;
    for (const TxListMessage wanted : {txLineAdded, txLineChanged, txLineRemoved}) {
        for (const auto& [line, change] : changes) {
            const TxListMessage message = !change.before ? txLineAdded
                                          : change.after ? txLineChanged
                                                         : txLineRemoved;
            if (message == wanted && !life.expired()) m_procedure(this, message, &change, nullptr);
        }
    }
}

std::unique_ptr<TCritType> GetTCrit() {
    return DBMgr::DBManager::GetActiveFileMgr() ? std::make_unique<TCritType>() : nullptr;
}

ResultCode CreateTxList(const TCritType& criterion, TxListProcedure procedure,
                        TxListProcedure admits, void* refCon, int, TxListTag** list) {
    auto made = std::make_unique<TxListTag>(criterion, procedure, admits, refCon);
    Records lines;
    Util::Status status = made->Read(lines);
    made->records = std::move(lines);
    TxListTag* const told = made.get();
    *list = status.Succeeded() ? made.release() : nullptr;
    procedure(told, txListRead, nullptr, &status);
    return status.Succeeded() ? Result::ok : Result::fail;
}

void CloseTxList(TxListTag* list) { delete list; }
void TxListUpdate(TxListTag* list) { list->CatchUp(); }

void* TxListGetRefCon(const TxListTag* list) { return list ? list->refCon : nullptr; }
const Records& TxListGetRecords(const TxListTag* list) { return list->records; }
std::any& TxListGetAttachedObject(TxListTag* list) { return list->attached; }

void TxListLock(TxListTag* list, bool locked) {
    if (std::exchange(list->isLocked, locked) && !locked) list->CatchUpSoon();
}
bool IsTxListLocked(const TxListTag* list) { return list->isLocked; }
