/*
 * Turns notices of changes to accounts, items and payroll items into records of the list review.
 * OnNotify drops the notices that don't count and hands the rest to
 * ProcessEdlistElementNotifications, which locks the review list, looks for the element's record
 * and makes or updates one. For a modification, FormerValues compares the element with its former
 * state and fills the tracked fields that still hold their marker from NotRecorded, so
 * ClearTrackedFields has to run before a record is first filled. A failure dooms the transaction
 * in which the element was changed.
 */
#include "lists/customfields/el_listreview_recorder.h"

#include <cstring>
#include <memory>

#include "frame/refused_setters.h"
#include "lists/accounts/el_caccnt.h"
#include "lists/customfields/el_clistreview.h"
#include "lists/customfields/el_listreview_former.h"
#include "lists/customfields/qualified_name.h"
#include "lists/items/el_citem.h"
#include "lists/names/el_cname.h"
#include "lists/payroll/el_cpitm.h"
#include "lists/small/el_csalestaxcode.h"
#include "lists/units/el_cunit.h"
#include "platform/filewarden/company_file.h"
#include "platform/hostframe/modes.h"
#include "platform/rollbook/list_locks.h"
#include "platform/toolbench/dates.h"

using namespace OvEnumerations;
using Element = CAbstractEdListElement;
using Review = CListReview;

namespace {

constexpr std::size_t longestName = sizeof(ListReviewType::name) - 1;

// Null for a list whose changes aren't recorded.
const char* PrefixOf(EdListTypeType list) {
    // OnNotify drops the other lists by this null. GetUniqueName joins the result to a string
    // unchecked, so a null must not get that far.
    return list == EL_ACCNT     ? "Account_"
           : list == EL_ITEM    ? "Item_"
           : list == EL_PAYITEM ? "PayrollItem_"
                                : nullptr;
}

// The number at its end makes it unique, and so it is the element's name that is cut.
std::string GetUniqueName(const char* name, int recNum, EdListTypeType list,
                          ReviewedAction action) {
    // Account 12 called Cash gives "Account_Cash_Add12" when it was added and
    // "Account_Cash_Merge12" when it was merged.
    const std::string end = (action == elementWasAdded      ? "_Add"
                             : action == elementWasModified ? "_Mod"
                             : action == elementWasDeleted  ? "_Del"
                                                            : "_Merge") +
                            std::to_string(recNum);
    return (PrefixOf(list) + std::string(name)).substr(0, longestName - end.size()) + end;
}

// Without the first parents where it is too long: it is its own name that the review compares.
std::string RecordedNameOf(const Element& element) {
    std::string name = QualifiedNameOf(element);
    // Drops one parent per turn: "Home:Kitchen:Sink" becomes "Kitchen:Sink" and then "Sink". With
    // no colon left the loop ends, and the name is returned at whatever length it has.
    while (name.size() > longestName && name.find(':') != name.npos) {
        name.erase(0, name.find(':') + 1);
    }
    return name;
}

int ParentOf(const Element& element) {
    const Element* parent = element.UseAbstractParent();
    return parent ? parent->GetRecNum() : 0;
}

// The element before its edit, or before the save that is under way. Null for one that was written
// without either.
const Element* FormerStateOf(const Element& element) {
    const Element* old =
        element.IsBeingSaved() ? element.GetStoredData() : element.GetOldEditData();
    return old && old->IsNotNew() ? old : nullptr;
}

// The element that is merged may bear the other one's name already.
const Element& NamedAs(const CNotifyDataEdListElement& change) {
    // Only a merge looks at the stored data; where there is none, the element itself is used. The
    // result refers to one of the two and must not outlive it.
    const Element* old =
        change.m_kind == elementMerging ? change.m_element->GetStoredData() : nullptr;
    return old ? *old : *change.m_element;
}

// Puts the former values of one change into a record, each unless the record has an older one.
class FormerValues {
  public:
    FormerValues(Review& review, const CNotifyDataEdListElement& change, bool keepAddAction)
        : m_review(review), m_change(change), m_keepAddAction(keepAddAction) {}

    // Whether there was anything to record.
    bool Record() {
        const Element& now = *m_change.m_element;
        const Element* old = FormerStateOf(now);
        // A record that has a name keeps it, so that it tells the name from before the first
        // change. The record of an addition follows the current name instead. Renaming Cash to
        // Petty Cash leaves Cash in the record of a modification, but puts Petty Cash into that of
        // an addition awaiting review.
        if (m_keepAddAction || !*m_review.GetElementName()) {
            m_review.SetElementName(RecordedNameOf(old && !m_keepAddAction ? *old : now).c_str());
        }
        // Comes before the test for a former state, because a change made in the list may have
        // none to compare. Where both comparisons run, the second finds the fields filled and
        // leaves them alone.
        if (!now.GetOldEditData()) RecordChangesFromList(now);
        if (!old) return m_changeRecorded;
        m_changeRecorded |= std::strcmp(old->GetName(), now.GetName()) != 0;
        // What is handed on is whether the element was hidden, so the field gets 1 for an element
        // that was active and 2 for one that was hidden.
        Flag(&Review::GetIsActive, &Review::SetIsActive, old->GetIsHidden(), now.GetIsHidden());
        Number(&Review::GetParentId, &Review::SetParentId, ParentOf(*old), ParentOf(now));
        // This field holds the present type, not the former one. It has to be set before
        // RecordItemChanges, which reads it to choose the field for the posting account.
        if (old->GetAbstractType() != now.GetAbstractType()) {
            m_review.SetListElementType(now.GetAbstractType());
            m_changeRecorded = true;
        }
        const EdListTypeType list = now.GetEdListType();
        if (list == EL_ACCNT) RecordAccountChanges(As<CAccnt>(*old), As<CAccnt>(now));
        if (list == EL_ITEM) RecordItemChanges(As<CItem>(*old), As<CItem>(now));
        if (list == EL_PAYITEM) RecordPayrollItemChanges(As<CCPayItem>(*old), As<CCPayItem>(now));
        return m_changeRecorded;
    }

  private:
    template <class Class>
    static const Class& As(const Element& element) {
        return static_cast<const Class&>(element);
    }

    // The list's window changes an element without an old-edit copy.
    void RecordChangesFromList(const Element& now) {
        const bool isHidden = now.GetIsHidden();
        // Works the former state out from the present one. Hidden now and just changed gives 1 !=
        // 1, so it was visible; hidden now but unchanged gives 1 != 0, so it was hidden before too
        // and Flag stores nothing.
        Flag(&Review::GetIsActive, &Review::SetIsActive, isHidden != m_change.m_isHiddenChanged,
             isHidden);
        Number(&Review::GetParentId, &Review::SetParentId,
               m_change.m_oldParent ? m_change.m_oldParent->GetRecNum() : 0, ParentOf(now));
    }

    void RecordAccountChanges(const CAccnt& old, const CAccnt& now) {
        Number(&Review::GetAccountType, &Review::SetAccountType, old.GetAbstractType(),
               now.GetAbstractType());
        // The number is a text and so is its marker. An account that goes from 1000 to 1010 and
        // then to 1020 keeps 1000, as the second change no longer finds the marker.
        if (std::strcmp(old.GetNumber(), now.GetNumber()) != 0 &&
            std::strcmp(m_review.GetAccountNum(), NotRecorded::accountNumber) == 0) {
            Store(&Review::SetAccountNum, old.GetNumber());
        }
        Number(&Review::GetTaxLineIdNum, &Review::SetTaxLineIdNum, old.GetTaxLineID(),
               now.GetTaxLineID());
    }

    void RecordItemChanges(const CItem& old, const CItem& now) {
        const auto named = [&](auto get, auto set, auto field) {
            Number(get, set, (old.*field)().GetRecNum(), (now.*field)().GetRecNum());
        };
        named(&Review::GetSalesTaxCodeId, &Review::SetSalesTaxCodeId, &CItem::GetSalesTaxCode);
        Number(&Review::GetItemType, &Review::SetItemType, old.GetType(), now.GetType());
        named(&Review::GetCogsAccountId, &Review::SetCogsAccountId, &CItem::GetCogsAccnt);
        named(&Review::GetAssetAccountId, &Review::SetAssetAccountId, &CItem::GetInvAccnt);
        Amount(&Review::GetSalesPricePct, &Review::SetSalesPricePct, old.GetSalesPrice(),
               now.GetSalesPrice());
        named(&Review::GetUnitSetId, &Review::SetUnitSetId, &CItem::GetUnitSet);
        // The posting account of a fixed asset shares its field with the inventory account
        // compared above: if that one has been stored, the posting account is left out. The type
        // comes from the record, which Record has already brought up to date.
        if (m_review.GetListElementType() == ITEM_FIXED_ASSET) {
            named(&Review::GetAssetAccountId, &Review::SetAssetAccountId, &CItem::GetPostAccnt);
        } else {
            named(&Review::GetIncomeAccountId, &Review::SetIncomeAccountId, &CItem::GetPostAccnt);
        }
        named(&Review::GetAgencyIdOrTaxAuthority, &Review::SetAgencyIdOrTaxAuthority,
              &CItem::GetTaxAgency);
        Date(&Review::GetPurchaseDate, &Review::SetPurchaseDate, old.GetPurchaseDate(),
             now.GetPurchaseDate());
        Amount(&Review::GetPurchaseCost, &Review::SetPurchaseCost, old.GetGrossUnitCost(),
               now.GetGrossUnitCost());
        Date(&Review::GetSaleDate, &Review::SetSaleDate, old.GetSaleDate(), now.GetSaleDate());
        Amount(&Review::GetSalesExpenseAmt, &Review::SetSalesExpenseAmt, old.GetSaleExpense(),
               now.GetSaleExpense());
        Flag(&Review::GetIsNew, &Review::SetIsNew, old.GetIsAssetNew(), now.GetIsAssetNew());
    }

    void RecordPayrollItemChanges(const CCPayItem& old, const CCPayItem& now) {
        const auto named = [&](auto get, auto set, auto field) {
            Number(get, set, (old.*field)().GetRecNum(), (now.*field)().GetRecNum());
        };
        Number(&Review::GetPayrollItemType, &Review::SetPayrollItemType, old.GetPayItemType(),
               now.GetPayItemType());
        named(&Review::GetAgencyIdOrTaxAuthority, &Review::SetAgencyIdOrTaxAuthority,
              &CCPayItem::GetTaxAuthority);
        named(&Review::GetExpenseAccountId, &Review::SetExpenseAccountId,
              &CCPayItem::GetExpenseAccount);
        named(&Review::GetLiabilityAccountId, &Review::SetLiabilityAccountId,
              &CCPayItem::GetLiabilityAccount);
        const DateType32 today = GetSystemDate();
        Amount(&Review::GetDefaultRatePct, &Review::SetDefaultRatePct, old.GetDefaultAmount(today),
               now.GetDefaultAmount(today));
        Amount(&Review::GetLimitAmt, &Review::SetLimitAmt, old.GetLimit(), now.GetLimit());
        Number(&Review::GetTaxTrackingType, &Review::SetTaxTrackingType, old.GetW2Tracking(),
               now.GetW2Tracking());
        Number(&Review::GetPaymentSchedule, &Review::SetPaymentSchedule, old.GetPaymentSchedule(),
               now.GetPaymentSchedule());
    }

    // `get` and `set` are those of the record's field.
    void Store(auto set, const auto& value) {
        (m_review.*set)(value, {});
        // A change to a field that has its former value already doesn't get here. If nothing else
        // changed either, Record returns false and the caller writes nothing.
        m_changeRecorded = true;
    }
    void Number(auto get, auto set, int old, int now) {
        const auto recorded = (m_review.*get)();
        // The first former value wins: if the parent goes from 12 to 15 and on to 20, the record
        // keeps 12. It also keeps 12 when the parent returns to 12, since an entry is not taken
        // back.
        if (old == now || static_cast<int>(recorded) != NotRecorded::number) return;
        Store(set, static_cast<decltype(recorded)>(old));
    }
    void Flag(auto get, auto set, bool old, bool now) {
        // Zero is the marker here, which is why RecordedFlag turns clear and set into 1 and 2: a
        // former value stored as plain 0 would look like none.
        if (old != now && (m_review.*get)() == NotRecorded::flag) Store(set, RecordedFlag(old));
    }
    void Date(auto get, auto set, DateType32 old, DateType32 now) {
        if (old != now && (m_review.*get)() == NotRecorded::date) Store(set, old);
    }
    // A blank in the record means that nothing is recorded, so a former blank is stored as zero.
    void Amount(auto get, auto set, const BalType& old, const BalType& now) {
        const bool wasAbsent = old.flags & (BalType::neverSet | BalType::blank);
        // The zero takes its kind from the new value: a rate that goes from blank to 5% is
        // recorded as 0%, and a price that goes from blank to 20 as a plain 0.
        const BalType former =
            wasAbsent ? BalType::FromUnits(0, now.flags & (BalType::quantity | BalType::percentage))
                      : old;
        if (former != now && (m_review.*get)().IsBlank()) Store(set, former);
    }

    Review& m_review;
    const CNotifyDataEdListElement& m_change;
    const bool m_keepAddAction;  // nobody has seen the element yet under another name
    bool m_changeRecorded = false;
};

void SetMergedToInfo(Review& review, const Element* survivor) {
    if (!survivor) return;
    FailSaveOnRefusal({review.SetMergedToId(survivor->GetRecNum()),
                       review.SetMergedToName(RecordedNameOf(*survivor).c_str())});
}

Util::Status RefusedLock(const std::string& what) {
    Util::Ops::Log(Util::Ops::error, "Unable to Acquire a lock for List Review " + what);
    return ExplainRefusedLock();
}

Util::Status WriteForReview(Review& review) {
    // Each write asks for a new review, even of a record that had been reviewed.
    // UpdateTheExistingRecordAndSave therefore reads the old state before it gets here.
    review.SetAccountantReviewedType(awaitingReview);
    return review.WriteToDisk() ? Util::Status()
                                : Util::Status(Result::fail, Review::LastFailure());
}

std::unique_ptr<ElEdListElementChanged> recorder;

}  // namespace

void StartListReviewRecorder() {
    if (!recorder) recorder = std::make_unique<ElEdListElementChanged>();
}

void StopListReviewRecorder() { recorder.reset(); }

ElEdListElementChanged::ElEdListElementChanged()
    : m_systemInitializing(!DBMgr::DBManager::GetActiveFileMgr()) {}

void ElEdListElementChanged::OnNotify(const CNotifyDataEdListElement* pNotifyData) {
    IDBManager* file = DBMgr::DBManager::GetActiveFileMgr();
    if (!file || file->GetKind() == static_cast<int>(FileKind::records)) return;
    Util::Ops::Verify(pNotifyData, "pNotifyData != NULL");
    if (!pNotifyData || m_systemInitializing || pNotifyData->m_isForeign) return;
    const Element* element = pNotifyData->m_element;
    // A new element that is merged instead of added has never been in its list.
    if (!element || element->IsNotValid() || element->IsNew()) return;
    const EdListNotifyMsg kind = pNotifyData->m_kind;
    // Three kinds get through, and ProcessEdlistElementNotifications relies on that: what is
    // neither a change nor a merge it takes for a deletion.
    if (kind != elementChanged && kind != elementMerging && kind != elementRemoved) return;
    if (!PrefixOf(element->GetEdListType())) return;
    if (!element->IsWriteLocked() && MultiUserMode()) return;

    DBMgr::Database& database = file->GetDatabase();
    if (!database.InTransaction()) {
        Util::Ops::Log(Util::Ops::information,
                       "Trying to process a record " + std::to_string(element->GetRecNum()) +
                           " : " + element->GetName() +
                           " for List Review edlist without actually being in a write transaction");
    }
    const Util::Status status = ProcessEdlistElementNotifications(*pNotifyData);
    constexpr int notRecorded = 1;
    // This method can't return a failure, so it dooms the transaction. The change to the element
    // then can't be committed without its record.
    if (status.Failed()) {
        database.Doom({Result::fail, Text(Strings::listReview, notRecorded, status.GetMessage())});
    }
}

Util::Status ElEdListElementChanged::ProcessEdlistElementNotifications(const Change& change) {
    // The lock spans the search and the write. Without it, two changes to one element could both
    // find no record and add one each. When it is refused there is nothing to release, hence the
    // early return.
    if (!EdListLockList(nullptr, GetListReviewListPtr())) return RefusedLock("List");
    int record = 0;
    Util::Status status = FindListReviewRecord(change.m_element->GetRecNum(),
                                               change.m_element->GetEdListType(), record);
    // As a lambda it can return from several places and still reach the release of the lock below.
    const auto process = [&] {
        if (change.m_kind == elementChanged) {
            return change.m_isNew ? ProcessListElementAddChanges(change, record)
                                  : ProcessListElementModChanges(change, record);
        }
        const auto action = change.m_kind == elementMerging ? elementWasMerged : elementWasDeleted;
        if (record == 0) return SetRequiredFieldsForNewRecordAndSave(change, action);
        // The deletion that ends a merge is told by the record, which is rolled back with the
        // merge.
        const bool isPartOfMerge =
            action == elementWasDeleted &&
            Review(record, featurePlain).GetActionPerformedType() == elementWasMerged;
        return isPartOfMerge ? Util::Status()
                             : UpdateTheExistingRecordAndSave(change, record, action);
    };
    if (status.Succeeded()) status = process();
    EdListReleaseLockList(GetListReviewListPtr());
    return status;
}

Util::Status ElEdListElementChanged::FindListReviewRecord(int recNum, EdListTypeType list,
                                                          int& found) {
    DBMgr::Statement record = DBMgr::Prepare(
        "SELECT recnum FROM list_review WHERE element_id = ? AND list = ? AND deleted = 0",
        {recNum, list});
    // A failed read also leaves 0, so 0 means "no record" only together with a successful status.
    // The caller checks the status before it acts, or a failure could lead to a second record.
    found = record.Next() ? static_cast<int>(record.GetInt(0)) : 0;
    return record.GetStatus();
}

Util::Status ElEdListElementChanged::ProcessListElementAddChanges(const Change& change,
                                                                  int record) {
    if (record == 0) return SetRequiredFieldsForNewRecordAndSave(change, elementWasAdded);
    Util::Ops::Log(
        Util::Ops::error,
        "List Review Record Already Exists for the list id (edlistid): " + std::to_string(record));
    return {};
}

Util::Status ElEdListElementChanged::ProcessListElementModChanges(const Change& change,
                                                                  int record) {
    return record == 0 ? SetRequiredFieldsForNewRecordAndSave(change, elementWasModified)
                       : UpdateTheExistingRecordAndSave(change, record, elementWasModified);
}

Util::Status ElEdListElementChanged::SetRequiredFieldsForNewRecordAndSave(
    const Change& change, ActionPerformedType action) {
    const Element& element = *change.m_element;
    const Element& named = NamedAs(change);
    Review review(newRecNum, featurePlain);
    // Has to come before FormerValues, which fills a field only where it finds the marker. A
    // number that started as 0 would pass for a recorded one.
    ClearTrackedFields(review);
    FailSaveOnRefusal({review.SetActionPerformedType(action),
                       review.SetEdlistId(element.GetRecNum()),
                       review.SetEdlistType(element.GetEdListType()),
                       review.SetListElementType(element.GetAbstractType())});
    // For the other actions the name is enough. A modification that touched none of the tracked
    // fields leaves no record at all.
    if (action != elementWasModified) {
        review.SetElementName(RecordedNameOf(named).c_str());
    } else if (!FormerValues(review, change, false).Record()) {
        return {};
    }
    // The ending tells the first action and isn't changed later: a record made as "_Add12" keeps
    // that name when the element is deleted, and only its action says so.
    review.SetName(
        GetUniqueName(named.GetName(), element.GetRecNum(), element.GetEdListType(), action)
            .c_str());
    if (action == elementWasMerged) SetMergedToInfo(review, change.m_survivor);
    return WriteForReview(review);
}

Util::Status ElEdListElementChanged::UpdateTheExistingRecordAndSave(const Change& change,
                                                                    int record,
                                                                    ActionPerformedType action) {
    Review review(record, featurePlain);
    const ElementWriteLock lock(review);
    if (!lock) return RefusedLock(std::string("element: ") + review.GetElementName());
    if (action == elementWasModified) {
        // After a review the former values start anew.
        const int state = review.GetAccountantReviewedType();
        // This empties the element name too, so that Record takes the name from before the present
        // change.
        if (state == reviewed) ClearTrackedFields(review);
        // Until an addition has been reviewed, later edits belong to it: the record stays an
        // addition, though it collects former values. After the review, the next edit turns it
        // into a modification.
        const bool keepAddAction =
            state == awaitingReview && review.GetActionPerformedType() == elementWasAdded;
        if (!FormerValues(review, change, keepAddAction).Record()) {
            // The clearing above is given up as well, so a reviewed record stays reviewed and
            // keeps its former values.
            review.DropChanges();
            return {};
        }
        if (keepAddAction) action = elementWasAdded;
    } else {
        // A deletion or merge brings the name up to date but leaves the former values of earlier
        // modifications in place.
        review.SetElementName(RecordedNameOf(NamedAs(change)).c_str());
    }
    if (action == elementWasMerged) SetMergedToInfo(review, change.m_survivor);
    review.SetActionPerformedType(action);
    return WriteForReview(review);
}

// A field that FormerValues is to fill needs its marker from here, or the comparison takes
// whatever the field holds for an older value and stores nothing. The action, the element's number
// and list, and the state of the review are left alone.
void ElEdListElementChanged::ClearTrackedFields(Review& review) {
    const auto clear = [&](const auto& value, auto... set) { ((review.*set)(value, {}), ...); };
    clear(NotRecorded::amount, &Review::SetSalesPricePct, &Review::SetPurchaseCost,
          &Review::SetGrossSaleAmt, &Review::SetSalesExpenseAmt, &Review::SetDefaultRatePct,
          &Review::SetLimitAmt, &Review::SetNewCodeRate, &Review::SetModificationFactor);
    clear(NotRecorded::number, &Review::SetItemType, &Review::SetAccountType,
          &Review::SetPayrollItemType, &Review::SetAgencyIdOrTaxAuthority,
          &Review::SetTaxTrackingType, &Review::SetDepositFrequency, &Review::SetSalesTaxItemId,
          &Review::SetVendorPrefillAct1, &Review::SetVendorPrefillAct2,
          &Review::SetVendorPrefillAct3, &Review::SetParentId, &Review::SetSalesTaxCodeId,
          &Review::SetUnitSetId, &Review::SetTaxLineIdNum, &Review::SetCogsAccountId,
          &Review::SetIncomeAccountId, &Review::SetAssetAccountId, &Review::SetExpenseAccountId,
          &Review::SetLiabilityAccountId);
    clear(NotRecorded::flag, &Review::SetIsNew, &Review::SetIsActive, &Review::SetIsTaxable);
    clear(NotRecorded::date, &Review::SetPurchaseDate, &Review::SetSaleDate);
    review.SetPaymentSchedule(LiabilityPayment::PaymentScheduleType{NotRecorded::number});
    // The empty name is the sign by which Record knows that it has to store one.
    review.SetElementName("");
    review.SetAccountNum(NotRecorded::accountNumber);
}
