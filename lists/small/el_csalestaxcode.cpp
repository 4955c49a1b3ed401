/*
 * Stores sales tax codes, checks edits to them, finds their uses and creates the first two. Much
 * of it guards one property, whether a code is taxable: that may not change while the code is in
 * use, and a non-taxable code is refused tax items. Codes that the preferences name as defaults
 * count as used and can't be made inactive. Validate first lets SetDataBeforeValidate tidy the
 * record, then checks it, and may end in a merge with a code of the same name. The extended tax
 * model widens the search for uses and adds the rules on tax items.
 */
#include "lists/small/el_csalestaxcode.h"

#include "frame/refused_setters.h"
#include "lists/accounts/el_caccnt.h"
#include "lists/items/tax_items.h"
#include "lists/names/el_cname.h"
#include "platform/choicebook/prefs.h"
#include "platform/confirmkit/confirm.h"
#include "platform/entrymill/transactions.h"
#include "platform/filewarden/company_file.h"
#include "platform/formsmith/messages.h"
#include "platform/queryforge/columns.h"
#include "platform/rollbook/actions.h"
#include "platform/rollbook/columns.h"
#include "platform/rollbook/list_locks.h"
#include "platform/rollbook/list_references.h"
#include "platform/rollbook/lost_records.h"
#include "platform/toolbench/dqe_wrapper.h"
#include "platform/toolbench/seedbank_cached_values.h"

template struct ElementClass<CSalesTaxCode>;
// These match the extern template declarations of the header; files that include it rely on the
// instances made here.
template class RefCountedRecord<SalesTaxCodeType>;
template class ListElement<CSalesTaxCode, SalesTaxCodeType, SalesTaxCodeRow,
                           GetSalesTaxCodeListPtr>;
template class SmallListElement<CSalesTaxCode, SalesTaxCodeType, SalesTaxCodeRow,
                                GetSalesTaxCodeListPtr>;

constinit const NamedIn<MasterType> CSalesTaxCode::inMaster{&MasterType::GetSalesTaxCode,
                                                            &MasterType::SetSalesTaxCode};
constinit const NamedIn<TargType> CSalesTaxCode::inTarg{&TargType::GetSalesTaxCode,
                                                        &TargType::SetSalesTaxCode};

namespace {

using Record = SalesTaxCodeType;
using Row = SalesTaxCodeRow;
using Engine = EngineColumns<Record>;

// clang-format off
constexpr auto layout = RecordLayout(
    COLUMN(name, "name"),
    COLUMN(description, "description"),
    Engine::PackedFlags(
        COLUMN(taxable, "taxable"),
        Engine::Deleted(),
        Engine::Hidden(),
        Engine::ToBeDeleted()),
    Engine::DelCount(),
    Engine::Created(),
    Engine::Modified(),
    Engine::MayEnd(),
    COLUMN(salesTaxItem, "sales_tax_item_id").Names(OvEnumerations::EL_ITEM),
    COLUMN(purchaseTaxItem, "purchase_tax_item_id").Names(OvEnumerations::EL_ITEM),
    NeverStored(MEMBER(reserved), MEMBER(reservedToo)));
// clang-format on

constexpr TransactionUse use = {.hideMessage = 15023,
                                .hideAction = 23,
                                .inactiveMessage = 15010,
                                .inactiveAction = 10,
                                .help = "HAP_LIST_SALES_TAX_CODE_DELETE"};

// Vendors and accounts use codes only under the extended tax model.
bool IsUsedInLists(const CSalesTaxCode& code) {
    using namespace OvEnumerations;
    // Read once, so that names and accounts are judged by the same answer.
    const bool extended = SeedbankCachedValues::UsingExtendedTaxModel();
    // Customers count under either tax model, vendors just under the extended one. A name of
    // another type that holds the code doesn't count as a use.
    const auto usesIt = [=](const CName& name) {
        return name.GetType() == NAME_CUSTOMER || (extended && name.GetType() == NAME_VENDOR);
    };
    return AnyNaming<CName>(code, usesIt) ||
           (extended && AnyNaming<CAccnt>(code, [](const CAccnt&) { return true; })) ||
           AnyNaming<CItem>(code, [](const CItem&) { return true; });
}

// Whether the code has been made taxable or non-taxable, though what uses it relies on that.
bool HasLostItsKind(CSalesTaxCode& code) {
    // The stored copy shows what the code was before the edit; a new code, or one whose stored
    // copy is missing or lost, has no kind to lose. InUse comes last because it may query the
    // transactions, and is then asked only when the kind did change. A stored taxable code that is
    // now non-taxable and stands on an invoice gives true. Passing false keeps the check silent.
    const auto* before = static_cast<const CSalesTaxCode*>(code.GetStoredData());
    return code.IsNotNew() && before && !EdListWasLost(*before) &&
           before->GetIsTaxable() != code.GetIsTaxable() && code.InUse(false);
}

// Counts a use in either of two columns, the code of a line or the general sales tax code, and
// includes memorized transactions. It sets found even when the query fails, so callers must look
// at the status first.
Util::Status FindInTransactions(const CSalesTaxCode& code, bool& found) {
    DQEWrapper transactions;
    transactions.SetSelect(QueryColumn::line);
    transactions.SetTrans(DQE::withMemorized);
    // The two inner calls each build a comparison, and the outer call joins their results with
    // "either". Joined otherwise, a code found in one column alone could be missed.
    transactions.SetStatement(
        transactions.SetStatement(QueryColumn::lineSalesTaxCode, DQE::equal, code.GetRecNum()),
        DQE::either,
        transactions.SetStatement(QueryColumn::salesTaxCode, DQE::equal, code.GetRecNum()));
    transactions.SetExists(true);
    const Util::Status status = transactions.DoQuery();
    found = transactions.ResultExists();
    return status;
}

}  // namespace

constinit const DataListInfo salesTaxCodeInfo(layout);

// For "Tax" with the description "Taxable Sales", showDescription gives "Taxable Sales" and
// showBoth gives "Tax (Taxable Sales)". Without a description, showBoth gives the bare name. The
// buffer must hold 39 bytes: 4 for the name, 31 for the description, 3 for the space and brackets,
// and the terminator. A value of show that fits neither branch leaves the buffer untouched.
void CSalesTaxCode::GetDescName(EdlistShowNameTag show, char* buffer) const {
    const std::string description = GetDesc();
    if (show == showDescription && !description.empty()) {
        std::strcpy(buffer, description.c_str());
    } else if (show >= showName && show <= showBoth) {
        GetName(buffer);
        if (show == showBoth && !description.empty()) {
            std::strcat(buffer, (" (" + description + ")").c_str());
        }
    }
}

void CSalesTaxCode::DumpFields(ElementDump& dump) const {
    dump.Tag("Description", GetDesc()).Tag("Taxable", GetIsTaxable());
}

ResultCode CSalesTaxCode::CheckSalesTaxItem(const CItem& item) const {
    return CheckTaxItem(item, false);
}

ResultCode CSalesTaxCode::CheckPurchaseTaxItem(const CItem& item) const {
    return CheckTaxItem(item, true);
}

ResultCode CSalesTaxCode::CheckTaxItem(const CItem& item, bool forPurchases) const {
    // No item is acceptable for either kind of code. SetDataBeforeValidate depends on this when it
    // clears the items of a non-taxable code.
    if (item.IsNotValid()) return Result::ok;
    // The leading :: calls the free function. Without it the name would find this method again,
    // with the same arguments, and recurse without end.
    return GetIsTaxable() ? ::CheckTaxItem(item, forPurchases) : TaxCodeResult::itemOfNonTaxable;
}

// Without preferences no code is a default, so the answer is false.
bool CSalesTaxCode::IsDefault() const {
    const PrefsTag* preferences = PrefGetPrefHandleRef();
    return preferences && (preferences->GetDefaultTaxableCode() == *this ||
                           preferences->GetDefaultNontaxableCode() == *this);
}

// Just hiding a default is refused here; showing a code again, or hiding another one, goes to the
// usual check.
ResultCode CSalesTaxCode::ValidateIsHidden(unsigned char hidden) {
    return hidden && IsDefault() ? TaxCodeResult::defaultInactive
                                 : SmallListElement::ValidateIsHidden(hidden);
}

bool CSalesTaxCode::InUse(unsigned char showMessages) {
    // Preferences and lists come first, and the transactions are queried only if those show no
    // use.
    bool used = IsDefault() || IsUsedInLists(*this);
    if (!used) {
        const Util::Status status = FindInTransactions(*this, used);
        // A failed query can't prove the code free, so it counts as used, which keeps a code with
        // unknown uses from passing as unused.
        if (status.Failed()) {
            if (showMessages) OVWarnMsgO(status.GetMessage().c_str());
            return true;
        }
    }
    if (used && showMessages) {
        // An active default gets a plain warning, because ValidateIsHidden would refuse to hide
        // it. Other used codes get the offer described by use.
        if (IsDefault() && !GetIsHidden()) {
            OVWarnMsgO(isDefaultTaxCode);
        } else {
            OfferInsteadOfDeleting(*this, use);
        }
    }
    return used;
}

void CSalesTaxCode::InitRebuildRecord() {
    // Just the stored code that the preferences name as the default taxable one is made taxable
    // again; new codes and the rest are left as they are.
    if (IsNew() || PrefGetPrefHandleRef()->GetDefaultTaxableCode() != *this) return;
    FailSaveOnRefusal({SetIsTaxable(true, CBFunctor0())});
}

// Under the extended model a non-taxable code gives up both tax items. The result of the base
// class is kept and returned at the end, unless clearing an item is refused.
ResultCode CSalesTaxCode::SetDataBeforeValidate() {
    const ResultCode result = SmallListElement::SetDataBeforeValidate();
    // A save that will be refused mustn't cost the code its tax items.
    if (SeedbankCachedValues::UsingExtendedTaxModel() && !GetIsTaxable() &&
        !HasLostItsKind(*this)) {
        const CItem none(featurePlain);
        // Both setters run before FirstRefusal sees their results, so a refusal of the first
        // doesn't stop the second.
        const ResultCode refusal = FirstRefusal(
            {SetSalesTaxItem(none, CBFunctor0()), SetPurchaseTaxItem(none, CBFunctor0())});
        if (Result::Failed(refusal)) return refusal;
    }
    return result;
}

ResultCode CSalesTaxCode::Validate(FormWinTag* form, void* data) {
    // The result is held back until the end, so a refusal from a later check is reported in its
    // place.
    const ResultCode result = SetDataBeforeValidate();
    if (const ResultCode basic = SmallList::CheckNameAndRoom(*this); Result::Failed(basic)) {
        return basic;
    }
    const ResultCode refusal = SmallList::AskToSave(*this, nullptr);
    if (Result::Failed(refusal)) return refusal;

    // Receives the code found under the same name. A new code is then handled as a duplicate,
    // while an existing one, renamed to that name, merges with it.
    CSalesTaxCode other(0, featurePlain);
    if (EdListFindDuplicate(this, &other, 0, nullptr, nullptr)) {
        return IsNew() ? ELCheckDuplicateOrPendingDelete(this, &other, form)
                       : MergeWithNamesake(other, data);
    }
    // Comes after the search for a duplicate, so a merge is judged by the rules of
    // MergeWithNamesake instead.
    if (HasLostItsKind(*this)) return TaxCodeResult::inUse;
    // One item is enough: a taxable code with a sales item and no purchase item passes, and one
    // with neither is refused.
    if (SeedbankCachedValues::UsingExtendedTaxModel() && GetIsTaxable() &&
        GetSalesTaxItem().IsNotValid() && GetPurchaseTaxItem().IsNotValid()) {
        return TaxCodeResult::noItem;
    }
    return result;
}

ResultCode CSalesTaxCode::MergeWithNamesake(CSalesTaxCode& other, void* data) {
    // The stored kind is compared, not the edited one. A code stored as non-taxable can't merge
    // into a taxable one even if the form now says taxable.
    const auto* before = static_cast<const CSalesTaxCode*>(GetStoredData());
    if (before && before->GetIsTaxable() != other.GetIsTaxable()) return TaxCodeResult::otherKind;
    // The default would otherwise end up as an inactive code, which ValidateIsHidden forbids.
    if (other.GetIsHidden() && IsDefault()) return TaxCodeResult::defaultToInactive;
    // Tells the caller that a merge follows.
    if (data) static_cast<unsigned char*>(data)[3] = 1;
    return EdListDoMerge(GetList(), 0, this, &other, mergeSameName);
}

// Asks the base class first and can only make its answer stricter. Two valid codes with the same
// sales item but different purchase items are refused with cannotMerge, whatever the base class
// said.
CanMergeTag CSalesTaxCode::CanMerge(CAbstractEdListElement& target, long& reason) const {
    const CanMergeTag usual = SmallListElement::CanMerge(target, reason);
    // The test of the list must precede the cast below, since an element of another list needn't
    // be a CSalesTaxCode.
    if (!SeedbankCachedValues::UsingExtendedTaxModel() || target.GetList() != GetList()) {
        return usual;
    }
    const auto& other = static_cast<const CSalesTaxCode&>(target);
    const bool taxAlike = GetSalesTaxItem() == other.GetSalesTaxItem() &&
                          GetPurchaseTaxItem() == other.GetPurchaseTaxItem();
    // As both sides must agree on validity, the second alternative applies when neither code is
    // valid; their items then don't matter.
    if (IsValid() == other.IsValid() && (taxAlike || other.IsNotValid())) return usual;
    reason = TaxCodeResult::cannotMerge;
    return mergeRefused;
}

// The nonTaxable object has no binding: the value travels through taxable alone, though
// FieldDataChanged answers to both.
std::vector<FormBinding> CSalesTaxCode::GetBindings() {
    return {{TaxCodeForm::codeField, ListNameBinder()},
            {TaxCodeForm::descriptionField, TaxCodeDescBinder()},
            {TaxCodeForm::taxable, IsTaxableBinder()},
            {TaxCodeForm::salesTaxItem, SalesTaxItemBinder()},
            {TaxCodeForm::purchaseTaxItem, PurchaseTaxItemBinder()},
            {TaxCodeForm::inactiveBox, IsHiddenBinder()}};
}

ResultCode CSalesTaxCode::FieldDataChanged(FormWinTag* form, short field) {
    if (field == TaxCodeForm::taxable || field == TaxCodeForm::nonTaxable)
        EnableTaxInformation(form);
    return Result::ok;
}

void CSalesTaxCode::EnableTaxInformation(FormWinTag* form) const {
    Enable(form, GetIsTaxable(), taxInformation);
}

namespace {

// Record number 0 when it can't be written.
CSalesTaxCode AddDefault(const char* name, const char* description, bool taxable) {
    CSalesTaxCode code(newRecNum, featurePlain);
    // All three setters run, and one refusal is enough to keep the code from being written.
    const ResultCode refusal = FirstRefusal(
        {code.SetCode(name), code.SetDesc(description), code.SetIsTaxable(taxable, CBFunctor0())});
    return !Result::Failed(refusal) && code.WriteToDisk() ? code : CSalesTaxCode(featurePlain);
}

}  // namespace

// Both codes and the preferences that name them are made in one transaction under the lock of the
// list. A list that already has elements is left unchanged.
bool CreateDefaultSalesTaxCodes() {
    EdListTag* list = GetSalesTaxCodeListPtr();
    // Without the lock there is nothing to release, so this is the one early return.
    if (!EdListLockList(nullptr, list)) return false;
    bool created = Util::Ops::Verify(EdListGetTot(list, 0) == 0, "elView.GetTotal() == 0");
    if (created) {
        DBMgr::DMTransactionHelper transaction;
        const CSalesTaxCode taxable = AddDefault("Tax", "Taxable Sales", true);
        const CSalesTaxCode nonTaxable = AddDefault("Non", "Non-Taxable Sales", false);
        // Commit stands last in the chain, so an invalid code or a failed change of preferences
        // skips it. The transaction object goes out of scope before the lock is released.
        created = taxable.IsValid() && nonTaxable.IsValid() &&
                  PrefsChange([&](PrefsTag& preferences) {
                      preferences.SetDefaultTaxableCode(taxable);
                      preferences.SetDefaultNontaxableCode(nonTaxable);
                  }).Succeeded() &&
                  transaction.Commit().Succeeded();
    }
    EdListReleaseLockList(list);
    return created;
}

// The name length of 4 plus a terminator fills the 5 bytes of SalesTaxCodeRow::name.
constinit const ListDescription salesTaxCodeList{
    .type = OvEnumerations::EL_SALES_TAX_CODE,
    .name = "SalesTaxCodes",
    .table = "sales_tax_codes",
    .id = 42,
    .rowSize = sizeof(SalesTaxCodeRow),
    .nameLength = 4,
    .records = 20,
    .layout = &salesTaxCodeInfo,
    .orders = {.view = SalesTaxCodeViewCompare,
               .name = SalesTaxCodeCompare,
               .qualified = SalesTaxCodeViewCompare},
    .procedure = SalesTaxCodeProc,
};
