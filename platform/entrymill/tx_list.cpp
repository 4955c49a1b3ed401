#include "platform/entrymill/tx_list.h"

#include <algorithm>
#include <map>
#include <utility>

#include "platform/filewarden/company_file.h"
#include "platform/hostframe/app_msg.h"
#include "platform/toolbench/approve.h"

using Records = std::vector<ItemInTxListTag>;

class ItemTxListTag final : Approve<DBMgr::ApproveDataCommit> {
  public:
    ItemTxListTag(TViewBitset views, TxListProcedure procedure, TxListProcedure admits,
                  void* reference, int ownOption)
        : refCon(reference),
          option(ownOption),
          m_views(views),
          m_procedure(procedure),
          m_admits(admits) {}
    ~ItemTxListTag() override { delete m_waiting; }

    Util::Status Read(Records& lines);
    void CatchUpSoon() {
        if (!m_waiting) m_waiting = new Message(*this);
    }

    void* const refCon;
    const int option;
    Records records;
    std::any attached;
    bool isLocked = false;

  private:
    static constexpr std::size_t mostSingleChanges = 100;

    struct Message final : AppMsg {
        explicit Message(ItemTxListTag& owner) : list(owner) {}
        void ProcessMsg() override {
            list.m_waiting = nullptr;
            if (!list.isLocked) list.CatchUp();
        }
        ItemTxListTag& list;
    };

    void OnApprove(Util::Status&, const DBMgr::ApproveDataCommit* commit) override {
        IDBManager* file = DBMgr::DBManager::GetActiveFileMgr();
        if (file && commit->m_database == &file->GetDatabase()) CatchUpSoon();
    }
    void CatchUp();

    const TViewBitset m_views;
    const TxListProcedure m_procedure, m_admits;
    Message* m_waiting = nullptr;
    // By which the list finds that its procedure has closed it.
    const std::shared_ptr<bool> m_life = std::make_shared<bool>();
};

Util::Status ItemTxListTag::Read(Records& lines) {
    DBMgr::Statement found = DBMgr::Prepare(
        "SELECT line.id, line.item_id, header.name_id, line.amount FROM transactions"
        " JOIN transaction_lines line ON line.transaction_id = transactions.id"
        " JOIN transaction_lines header ON header.transaction_id = transactions.id"
        " WHERE memorized = 0 AND (? >> view_type) & 1 = 1 AND header.is_header <> 0"
        " AND line.is_header = 0 AND line.item_id IS NOT NULL ORDER BY line.id",
        {m_views.GetBits()});
    const auto number = [&](int column) { return static_cast<int>(found.GetInt(column)); };
    while (found.Next()) {
        ItemInTxListTag line{number(0), number(1), number(2), found.GetInt(3)};
        const TxListChange added{nullptr, &line};
        if (m_admits && !m_admits(this, txLineAdded, &added, nullptr)) continue;
        if (!std::ranges::binary_search(records, line.line, {}, &ItemInTxListTag::line)) {
            m_procedure(this, txInitRecord, nullptr, &line);
        }
        lines.push_back(line);
    }
    return found.GetStatus();
}

// A list that can't be read stays as it is until the next time.
void ItemTxListTag::CatchUp() {
    Records now;
    const Util::Status status = Read(now);
    if (status.Failed()) return status.LogFailure();
    const Records before = std::exchange(records, now);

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
                        TxListProcedure admits, void* refCon, int option, ItemTxListTag** list) {
    auto made =
        std::make_unique<ItemTxListTag>(criterion.GetView(), procedure, admits, refCon, option);
    Records lines;
    const Util::Status status = made->Read(lines);
    status.LogFailure();
    made->records = std::move(lines);
    *list = status.Succeeded() ? made.release() : nullptr;
    return *list ? Result::ok : Result::fail;
}

void CloseTxList(ItemTxListTag* list) { delete list; }

void* TxListGetRefCon(const ItemTxListTag* list) { return list ? list->refCon : nullptr; }
int TxListGetOption(const ItemTxListTag* list) { return list->option; }
const Records& TxListGetRecords(const ItemTxListTag* list) { return list->records; }
std::any& TxListGetAttachedObject(ItemTxListTag* list) { return list->attached; }

void TxListLock(ItemTxListTag* list, bool locked) {
    if (std::exchange(list->isLocked, locked) && !locked) list->CatchUpSoon();
}
bool IsTxListLocked(const ItemTxListTag* list) { return list->isLocked; }
