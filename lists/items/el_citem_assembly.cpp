// An assembly as a whole: how many can be built, what is locked and rewritten with it, and whether
// its components are sound. Every walk through components looks at an item once, and so ends also
// in a damaged file whose assemblies contain each other.
#include <cstring>
#include <map>
#include <set>

#include "lists/accounts/el_caccnt.h"
#include "lists/items/assemblycomponentsquery.h"
#include "lists/items/el_citem_pending.h"
#include "platform/choicebook/approval.h"
#include "platform/entrymill/item_history.h"
#include "platform/entrymill/problem_checkpoint.h"
#include "platform/filewarden/company_file.h"
#include "platform/formsmith/pick_list.h"
#include "platform/rollbook/list_search.h"

using namespace OvEnumerations;
using Util::Ops::Verify;

namespace {

// Treats an assembly together with what it contains and what contains it. One part works out how
// many can be built from the stock of the components. Another locks components, or the assemblies
// whose cost follows an item's, and keeps those locks in the item's pending work until they are
// released. Costs are rewritten from the contained assemblies up to the containing ones, because
// each total is read from components that must be up to date; AssemblyCosts does this also when
// the company's preference changes. The rest looks for missing or circular components and loads
// component lines from older files.
constexpr int componentMissing = 56, componentsInCircle = 1056;  // problems of the file
constexpr int costChoices = 14708;

// Rounded down to five decimals.
BalType HowOften(const BalType& onHand, const BalType& required) {
    // The product is formed in 128 bits, as a large stock times unitsPerWhole may not fit into 64.
    __extension__ const auto scaled =
        static_cast<__int128>(onHand.GetUnits()) * BalType::unitsPerWhole;
    const std::int64_t divisor = required.GetUnits();
    // Division in C++ cuts towards zero, so one is taken off when a remainder is negative: 10 for
    // 3 gives 3.33333, but -1 for 3 gives -0.33334. This holds for a positive divisor, which the
    // caller ensures by adding up positive quantities only.
    const auto units = scaled / divisor - (scaled % divisor < 0);
    constexpr std::int64_t most = 9'999'999'999'999'999;
    // The limit is applied before the number is narrowed to 64 bits, so that it can't wrap around.
    return BalType::FromUnits(
        static_cast<std::int64_t>(std::clamp<decltype(scaled / divisor)>(units, -most, most)),
        BalType::quantity);
}

// Appends the assemblies whose cost follows the item's, each after all that contain it.
bool FindCostFollowers(int item, std::set<int>& met, std::vector<int>& found) {
    std::vector<int> users;
    if (!CItem::Succeeded(GetAssembliesUsing(item, users))) return false;
    for (const int user : users) {
        // An assembly with a cost of its own ends the walk on this path: its cost won't change, so
        // those that contain it have nothing to follow through it. It isn't entered in `met`.
        if (!CItem(user, featurePlain).IsCostOverridden() || !met.insert(user).second) continue;
        if (!FindCostFollowers(user, met, found)) return false;
        // Added after the call above has added its users. With item 1 in assembly 2 and that in 3,
        // the list becomes 3, 2.
        found.push_back(user);
    }
    return true;
}

}  // namespace

// The cost of assemblies without a choice of their own follows the company's.
class AssemblyCosts final : Approve<ApprovePrefsChange> {
  public:
    // Of an assembly under its lock, with the price that follows.
    static bool Write(CItem& assembly, const BalType& cost) {
        // An unchanged cost counts as success and spares the write.
        if (cost == assembly.GetUnitCost()) return true;
        if (!ValidateAmount(cost) || Result::Failed(assembly.SetNetAndGrossUnitCost(cost)) ||
            Result::Failed(assembly.FollowNewCost())) {
            // Handing a failed status to Succeeded gives false, so the caller sees a refused cost
            // as it would a failed write.
            return CItem::Succeeded({Result::fail, "The cost of \"" +
                                                       std::string(assembly.GetName()) +
                                                       "\" would become negative or too large."});
        }
        return assembly.WriteToDisk();
    }

  private:
    void OnApprove(Util::Status& status, const ApprovePrefsChange* change) override {
        // Other changes of the preferences are let through without a look at the items.
        if (change->before.GetCostOverride() == change->after.GetCostOverride() ||
            !GetItemListPtr()->GetCache()) {
            return;
        }
        std::set<int> met;
        std::vector<int> found;
        // Answering false keeps the walk going to the end. The numbers are gathered first and the
        // records written only afterwards, so nothing is rewritten during the walk.
        AnyElement<CItem>(ITEM_ASSEMBLY + 1, [&](const CItem& assembly) {
            AddFollowers(assembly.GetRecNum(), met, found);
            return false;
        });
        for (const int recNum : found) {
            // After the first failure the others are skipped, and its status is the one that is
            // kept.
            if (status.Succeeded()) status = Follow(recNum);
        }
    }

    // Each after those that it contains.
    static void AddFollowers(int recNum, std::set<int>& met, std::vector<int>& found) {
        const CItem item(recNum, featurePlain);
        // Marked before its components are visited, so a circle ends here.
        if (item.GetType() != ITEM_ASSEMBLY || !met.insert(recNum).second) return;
        for (short line = 0; line < item.GetComponentCount(); ++line) {
            AddFollowers(item.GetComponent(line).item, met, found);
        }
        // The walk goes through assemblies with a choice of their own as well, since they may
        // contain some that follow the company.
        if (item.GetPrefCostOverride() == assemblyCostAsCompany) found.push_back(recNum);
    }

    static Util::Status Follow(int recNum) {
        CItem assembly(recNum, featurePlain);
        const ElementWriteLock lock(assembly);
        if (!lock) return ExplainRefusedLock();
        // When costs no longer come from the components, the cost from before the override
        // returns.
        BalType cost = assembly.IsCostOverridden() ? assembly.GetBomTotalCost()
                                                   : assembly.GetBeforeOverrideUnitCost();
        // Where nobody has entered one, that of the components stays.
        if (cost.IsBlank()) cost = assembly.GetUnitCost();
        // The item's own cost is written first, because the assemblies that contain it then add up
        // their components anew.
        return Write(assembly, cost) && assembly.WriteCostFollowersUnderLock() ? Util::Status()
                                                                               : LastWriteFailure();
    }
};
static AssemblyCosts assemblyCosts;

ResultCode CItem::GetAssemblyMaxQtyCanBeBuilt(const DateType32& date, BalType& maximum,
                                              unsigned char& hasNoInventoryComponents) const {
    hasNoInventoryComponents = false;
    if (!Verify(GetType() == ITEM_ASSEMBLY, "(GetType() == ITEM_ASSEMBLY)")) return Result::fail;
    maximum = ItemAmounts::zeroQuantity;
    hasNoInventoryComponents = true;
    // Adds up lines with the same component. Lines of 2 and 3 need 5 for each assembly, so a stock
    // of 10 is enough for 2.
    std::map<int, BalType> required;
    for (short line = 0; line < GetComponentCount(); ++line) {
        const CItem& component = GetComponentItem(line);
        if (component.IsNotValid() || !component.IsInventoryOrAssembly()) continue;
        hasNoInventoryComponents = false;
        const BalType quantity = ItemAmounts::OneUnlessEntered(GetComponentQty(line));
        // Quantities of zero or less set no limit and are left out, which also keeps the divisor
        // in HowOften positive.
        if (quantity.GetUnits() > 0) BalAddPtr(&required[component.GetRecNum()], quantity);
    }
    std::optional<BalType> least;
    for (const auto& [recNum, quantity] : required) {
        ItemHistEntryType stock;
        if (!ValidateAmount(quantity) ||
            !Succeeded(ItemHistRead(ElementRef(EL_ITEM, recNum), date, stock))) {
            return Result::fail;
        }
        const BalType enoughFor = HowOften(stock.onHand, quantity);
        // The scarcest component decides: enough for 2.5 of one and 3 of another makes 2.5.
        least = std::min(least.value_or(enoughFor), enoughFor);
    }
    // Without a limiting component this stays zero. The flag tells the caller whether that is
    // because no component is kept in stock.
    maximum = least.value_or(maximum);
    return Result::ok;
}

ResultCode CItem::GetInvInfoForComponentItem(long line, const DateType32& date,
                                             const ItemHistOutputs& outputs) const {
    if (!Verify(GetType() == ITEM_ASSEMBLY, "(GetType() == ITEM_ASSEMBLY)")) return Result::fail;
    return Succeeded(ItemHistInvDataOn(GetComponentItem(line), date, outputs)) ? Result::ok
                                                                               : Result::fail;
}

unsigned char CItem::ItemExistsOnAssemblyTrans() const {
    IDBManager* file = DBMgr::DBManager::GetActiveFileMgr();
    if (file && file->GetKind() == static_cast<int>(FileKind::records)) {
        Util::Ops::Log(Util::Ops::hardError,
                       "Invalid use of ItemExistsOnAssemblyTrans before migration is completed");
        return false;
    }
    bool exists = false;
    const Util::Status status = ItemHistIsOnBuild(*this, exists);
    if (status.Succeeded()) return exists;
    Util::Ops::Log(Util::Ops::hardError, "Query failure in ItemExistsOnAssemblyTrans.  Code: " +
                                             std::to_string(status.GetCode()) +
                                             " Msg: " + status.GetMessage());
    // When the query fails the answer is yes, so the caller acts as if such transactions existed.
    return true;
}

std::unique_ptr<PickListTag> CItem::BuildCostOverridePickList() {
    auto list = PickListNew();
    for (const int choice :
         {assemblyCostAsCompany, assemblyCostEntered, assemblyCostOfComponents}) {
        // The choice itself is the value of the entry, while its text is found one number higher.
        PickListAddItem(list.get(), choice,
                        Util::TString(GetOVListsInstance(), costChoices, choice + 1).c_str());
    }
    return list;
}

// -- The locks of the components

unsigned char CItem::AcquireWriteLock4Components(LockReturnInfoType* info, unsigned char nested,
                                                 EdListWriteLockList* list) {
    // Set at the start so that the early ways out also report success.
    if (info) info->status = LockReturnInfoType::granted;
    if (!nested && (IsNew() || GetComponentCount() == 0)) return true;
    std::unique_ptr<EdListWriteLockList> own;
    // A nested call adds to the caller's list. Otherwise a list is made here, and it goes to the
    // pending work only once every lock is held; if one is refused, it is dropped on return with
    // what it had gained.
    if (!nested || !list) list = (own = std::make_unique<EdListWriteLockList>()).get();
    for (const int recNum : GetAllComponents()) {
        if (recNum != GetRecNum() && !list->Add(info, GetList(), recNum)) return false;
    }
    if (own) Pending().componentLocks = std::move(own);
    return true;
}

void CItem::ReleaseWriteLock4Components() {
    // Without pending work there are no locks to give up, so this may be called even if none were
    // taken.
    if (m_own.pending) Pending().componentLocks.reset();
}

// -- The assemblies whose cost follows an item's

bool CItem::AcquireWriteLockForUnitCostChange(LockReturnInfoType* info) {
    if (info) info->status = LockReturnInfoType::granted;
    // In an accountant's copy the assemblies keep their cost.
    const bool keepsCosts = PrefGetPrefHandleRef()->GetIsAccntntCopy();
    // Followers that are already held are kept, so a second call doesn't lock them again.
    if (IsNew() || keepsCosts || !Pending().costFollowers.empty()) return true;
    // Starting with the item itself keeps a circle from listing it among its own followers.
    std::set<int> met{GetRecNum()};
    std::vector<int> found;
    if (!FindCostFollowers(GetRecNum(), met, found)) {
        if (info) info->status = LockReturnInfoType::none;
        return false;
    }
    std::vector<LockedItem> locked;
    // Goes backwards, so that a contained assembly stands before those that contain it.
    // WriteCostFollowers keeps to this order, and each total then includes the new costs below it.
    for (auto recNum = found.rbegin(); recNum != found.rend(); ++recNum) {
        if (!locked.emplace_back(new CItem(*recNum, featurePlain))->AcquireWriteLock(info)) {
            return false;
        }
    }
    // Reached only when all locks are held. After a refusal the local list ends, and the pending
    // work stays as it was.
    Pending().costFollowers = std::move(locked);
    return true;
}

void CItem::ReleaseWriteLocksForUnitCostChange() {
    if (m_own.pending) Pending().costFollowers.clear();
}

bool CItem::WriteCostFollowers() {
    // Stops at the first failure. An assembly whose cost doesn't come from its components is
    // passed over as a success.
    return std::ranges::all_of(Pending().costFollowers, [](const LockedItem& assembly) {
        return !assembly->IsCostOverridden() ||
               AssemblyCosts::Write(*assembly, assembly->GetBomTotalCost());
    });
}

bool CItem::WriteCostFollowersUnderLock() {
    const bool written = AcquireWriteLockForUnitCostChange(nullptr)
                             ? WriteCostFollowers()
                             : Succeeded(ExplainRefusedLock());
    // Runs whether or not the write succeeded, so no follower stays locked.
    ReleaseWriteLocksForUnitCostChange();
    return written;
}

// -- The file

bool CItem::VerifyAssemblyComponents() const {
    // Returns true when a fault was found, not when the components are sound. In the map a missing
    // number is an item not yet met, false one whose components are still being walked, and true
    // one found sound.
    std::map<int, bool> isDone;
    return FindFaultyComponent(isDone);
}

bool CItem::FindFaultyComponent(std::map<int, bool>& isDone) const {
    isDone[GetRecNum()] = false;
    for (short line = 0; line < GetComponentCount(); ++line) {
        const CItem& component = GetComponentItem(line);
        const auto met = isDone.find(component.GetRecNum());
        // If 1 contains 2 and 2 contains 1, the walk reaches 1 again while its entry is still
        // false, and the circle is logged for 2 with component 1. A component that is merely used
        // twice has true by then.
        const bool isOnTheWay = component.IsValid() && met != isDone.end() && !met->second;
        if (isOnTheWay || !component.VerifyRecNum()) {
            ProblemCheckpoint problem;
            problem.LogProblem(isOnTheWay ? componentsInCircle : componentMissing, GetRecNum(),
                               component.GetRecNum());
            problem.Record(*this);
            problem.Record(component);
            return true;
        }
        if (met == isDone.end() && component.FindFaultyComponent(isDone)) return true;
    }
    isDone[GetRecNum()] = true;
    return false;
}

// The lines have reached the file with the record, in the transaction that is still open.
void CItem::WriteAssemblyData() {
    const bool fits = GetComponentCount() <= ASSEMBLY_ITEM_RECORD_SIZE;
    if (fits) return;
    Verify(fits, "this->m_pItem->m_item.subCount <= ASSEMBLY_ITEM_RECORD_SIZE");
    FailSaveUnless({ItemResult::tooManyComponents, "This assembly has too many components."});
}

bool CComponentsMgr::ReadLastShortEdList(int recNum, long count, IDBManager* file) {
    // Older files keep the lines of an assembly as one record, apart from the item's.
    constexpr int componentFile = 50;
    struct StoredLine {
        std::int32_t item;
        BalType quantity;
        std::int32_t unit;
    };
    // The bytes are copied straight into this struct, so its layout must match the stored one. A
    // change in the size of BalType stops the build here.
    static_assert(sizeof(StoredLine) == 20 && offsetof(StoredLine, unit) == 16);

    // Having nothing to read, or having read it already, counts as success, so lines changed since
    // loading aren't overwritten.
    if (recNum == 0 || recNum == newRecNum || count < 1 || m_isLoaded) return true;
    const bool fits = count <= ASSEMBLY_ITEM_RECORD_SIZE;
    Verify(fits, "componentsCount <= ASSEMBLY_ITEM_RECORD_SIZE");
    if (!fits || !file) return false;
    DBMgr::Statement record =
        file->GetDatabase().Prepare("SELECT bytes FROM old_records WHERE list = ? AND recnum = ?");
    record.Bind(1, std::int64_t{componentFile});
    record.Bind(2, std::int64_t{recNum});
    m_isLoaded = true;
    // Three lines need 60 bytes. A shorter record is refused before any line is changed, and
    // whatever a longer one has beyond that is ignored.
    if (!record.Next() || record.GetBytes(0).size() < count * sizeof(StoredLine)) return false;
    for (long index = 0; index < count; ++index) {
        StoredLine stored;
        // Copied rather than read through a pointer, since the bytes in the record need not be
        // aligned for the struct.
        std::memcpy(&stored, record.GetBytes(0).data() + index * sizeof stored, sizeof stored);
        ChangeItemLine(m_lines, index, [&](CComponent& line) {
            line = {stored.item, stored.quantity, stored.unit};
        });
    }
    return true;
}
