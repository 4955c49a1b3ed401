// What a payroll item has to be before it is saved, and what the verifier looks for.
#include "lists/accounts/el_caccnt.h"
#include "lists/currency/el_ccurrency.h"
#include "lists/names/el_cname.h"
#include "lists/payroll/el_cpitm.h"
#include "lists/payroll/el_pitem_objects.h"
#include "lists/payroll/pay_item_laws.h"
#include "lists/payroll/payment_template_builder.h"
#include "platform/choicebook/prefs.h"
#include "platform/confirmkit/confirm.h"
#include "platform/entrymill/problem_checkpoint.h"
#include "platform/rollbook/actions.h"
#include "platform/rollbook/list_cache.h"
#include "platform/rollbook/list_locks.h"
#include "platform/rollbook/undo.h"
#include "platform/toolbench/single_user.h"
#include "platform/wagedepot/payroll_texts.h"

using namespace OvEnumerations;
using namespace PayItemResult;
using namespace PayItemWizard;

namespace {

// 31: the array's last byte is for the terminator.
constexpr std::size_t longestName = sizeof(PayItemFields::name) - 1;

enum Problem {
    unknownType = 127,
    faultyBalance = 128,
    expenseAccountIsGone = 129,
    liabilityAccountIsGone = 130,
    agencyIsGone = 131,
    federalTaxWithoutKind = 244,
    noNameIsFree = 250,
    nameHasBlanks = 251,
    nameIsTwice = 252,
    wrongPaymentTemplate = 313,
    stateTaxWithoutState = 314,
    otherTaxWithoutKind = 315,
    wrongType = 316,
};

constexpr ListResultText results[] = {
    {ListResult::nameEmpty, Strings::refusals, 72},
    {ListResult::nameExists, Strings::payrollRefusals, nameIsTaken},
    {expenseAccountMissing, Strings::payrollRefusals, 3},
    {liabilityAccountMissing, Strings::payrollRefusals, 4},
    {expenseAccountInUse, singleUserTexts, changeAccountFeature},
    {liabilityAccountInUse, singleUserTexts, changeAccountFeature},
    {accountsAreTheSame, Strings::payrollRefusals, 1932},
    {stateMissing, Strings::payrollRefusals, 48},
    {localityMissing, Strings::payrollRefusals, 1930},
    {taxExists, Strings::payrollRefusals, stateTaxExists},
    {salesTaxAccount, Strings::payrollRefusals, 486},
    {salesTaxAgency, Strings::payrollRefusals, 487},
    {agencyNotValid, Strings::payrollRefusals, 488},
    {foreignAccount, Strings::furtherRefusals, 2055},
    {PaymentTemplateResult::notAVendor, Strings::payrollRefusals, 1931},
};

std::string Trimmed(std::string name) {
    // For a name of blanks alone the search gives npos, and npos + 1 is 0, so all is erased, and
    // the next line leaves the empty string as it is. Only spaces are cut, no tabs.
    name.erase(name.find_last_not_of(' ') + 1);
    return name.erase(0, name.find_first_not_of(' '));
}

// The name is shortened so that the suffix fits.
std::string WithSuffix(const std::string& name, const std::string& suffix) {
    // With the suffix " {1}" of four characters, 27 of the 31 remain for the name; an empty suffix
    // only cuts it to 31. A suffix longer than 31 would make the unsigned subtraction wrap.
    return name.substr(0, longestName - suffix.size()) + suffix;
}

std::string InBraces(int number) { return "{" + std::to_string(number) + "}"; }

bool IsTakenByOther(const CCPayItem& item, const std::string& name) {
    CCPayItem other;
    return EdListFindDuplicate(&item, &other, 0, name.c_str(), nullptr);
}

int CountNamed(const std::string& name) {
    int count = 0;
    ForEachPayItem(0, [&](const CCPayItem& item) {
        // Compares trimmed and without regard to case: " Bonus" and "bonus" both count for
        // "Bonus", the item that asks among them if it is in the list. The caller has to trim the
        // name it gives.
        count += Util::EqualIgnoringCase(Trimmed(item.GetName()).c_str(), name.c_str());
    });
    return count;
}

// The entry that says why the tax tables have no such tax for the state.
int WhyNoLaw(PayItemTypeType type, StateType state) {
    // The entries count on from 538: unemployment is 539, Oregon's 540, Washington's 541.
    enum { noWithholding = 515, noDisability = 538, noUnemployment, oregonsFund, washingtonsFund };
    if (type == PAYITEM_STATE_UNEMPLOYMENT) return noUnemployment;
    if (type != PAYITEM_STATE_DISABILITY) return noWithholding;
    if (state == GetStateTypeFromString("OR")) return oregonsFund;
    return state == GetStateTypeFromString("WA") ? washingtonsFund : noDisability;
}

}  // namespace

bool CCPayItem::GetErrorStringForResult(ResultCode code, char* text, Util::TString& helpAnchor,
                                        short& focusObject) {
    constexpr int listIsFull = 84;
    return ListElement::GetErrorStringForResult(code, text, helpAnchor, focusObject) ||
           FindResultText(results, code, text, helpAnchor, focusObject) ||
           GetErrorStringForListLimit(code, Strings::refusals, listIsFull, text);
}

ResultCode CCPayItem::Validate(FormWinTag*, void*) {
    ReplaceLostAccounts();
    // By now the stored item may have got another template.
    if (m_payrollFeature.IsLocked() && !LockPaymentTemplate()) return ListResult::noWriteLock;
    // LockPaymentTemplate does this too, but it is skipped while the payroll feature isn't locked.
    FollowPaymentTemplate();
    // Trimmed before the name is compared, or a leading space would hide a duplicate.
    TrimLeadingSpaces(this);
    if (IsNew()) {
        const ResultCode room = ValidateEdListWithinListLimit(GetList(), this);
        if (Result::Failed(room)) return room;
    }
    bool merge = false;
    if (const ResultCode named = ValidateName(merge); Result::Failed(named)) return named;
    // Two items never have one name: they become one, or this one isn't saved.
    if (CCPayItem other; merge && EdListFindDuplicate(this, &other, 0, nullptr, nullptr)) {
        // The merge stands in for the save, so the checks below aren't run.
        return EdListDoMerge(GetList(), 0, this, &other, mergeSameName);
    }
    // The stored item is opened afresh, because this one has its new type already and InUse looks
    // for users by type.
    if (IsOfOtherKind() && CCPayItem(GetRecNum(), featurePlain).InUse(false)) {
        Succeeded({Result::fail, "\"" + std::string(GetName()) +
                                     "\" is in use as what it is now, so its type stays."});
        return Result::fail;
    }
    if (GetIsStateRec() && GetState() == STATE_NONE) return stateMissing;
    if (GetPayItemType() == PAYITEM_OTHER_TAX && GetLocality() == 0) return localityMissing;
    if (const ResultCode changed = CheckAccountsUnchanged(); Result::Failed(changed)) {
        new DelayedWarnMsg(Text(singleUserTexts, changeAccountFeature).c_str());
        return changed;
    }
    // Who pays a new item, and so whether the list has it already, follows from its type. Its
    // accounts are made when nothing refuses it any more.
    if (IsNew()) FixDiskRecord(false, false, true);
    const ResultCode approved = SmallList::AskToSave(*this, nullptr);
    return Result::Failed(approved) ? approved : ValidateUniqueType();
}

// What a lost item can't know yet is no other kind.
bool CCPayItem::IsOfOtherKind() const {
    const auto* stored = IsNew() ? nullptr : static_cast<const CCPayItem*>(GetStoredData());
    if (!stored || !stored->ReadFromDisk() || !ReadFromDisk()) return false;
    PayItemKind before = stored->Loaded()->GetKind();
    const PayItemKind now = Loaded()->GetKind();
    // Stored without a state and now with one is no change; from one state to another, or from a
    // state to none, is.
    if (before.state == STATE_NONE) before.state = now.state;
    if (before.locality == 0) before.locality = now.locality;
    return before != now;
}

// The transactions follow a change of account, which takes the file alone.
ResultCode CCPayItem::CheckAccountsUnchanged() const {
    const auto* before = static_cast<const CCPayItem*>(GetStoredData());
    // New items have no transactions, and when the file can be had alone the change is allowed, so
    // both pass at once.
    if (IsNew() || !before ||
        !Result::Failed(
            ASingleUserOnlyFeature::CheckSUOnlyFeatureAvailability(changeAccountFeature))) {
        return Result::ok;
    }
    const auto isChanged = [&](const CAccnt& now, const CAccnt& old) {
        // HasTargets comes last, as it queries the file. A missing account is left to
        // ValidateExpenseAccount and ValidateLiabilityAccount.
        return now.IsValid() && now != old && HasTargets();
    };
    if (isChanged(GetExpenseAccount(), before->GetExpenseAccount())) return expenseAccountInUse;
    return isChanged(GetLiabilityAccount(), before->GetLiabilityAccount()) ? liabilityAccountInUse
                                                                           : Result::ok;
}

ResultCode CCPayItem::ValidateName(const char* name, bool& merge) {
    merge = false;
    // Null and an empty name are the same refusal. The flag merge turns true only if a stored item
    // may become one with the item that has the name.
    return name && *name ? CheckForDuplicateName(name, merge) : ListResult::nameEmpty;
}

ResultCode CCPayItem::CheckForDuplicateName(const char* name, bool& merge) {
    merge = false;
    CCPayItem other;
    if (!EdListFindDuplicate(this, &other, 0, name, nullptr)) return nameIsUsable;
    // A stored item given the name of another may merge with it, and Validate then does so.
    // CanMerge has told the reason for a refusal, so a plain failure is enough.
    if (IsNotNew()) {
        long reason = 0;
        merge = CanMerge(other, reason) != mergeRefused;
        return merge ? nameIsUsable : Result::fail;
    }
    const ResultCode result = ELCheckDuplicateOrPendingDelete(this, &other, nullptr);
    // An undo says so itself.
    if (result == ListResult::nameExists && !EdListIsRestored(*this)) WarnOfPayroll(nameIsTaken);
    return result;
}

ResultCode CCPayItem::ValidateUniqueType() const {
    // A stored item of unchanged kind would find itself in the searches below.
    if (IsNotNew() && !IsOfOtherKind()) return Result::ok;
    if (IsSpecialUnique(GetSpecial()) && ExistsSpecialPayItem(GetSpecial())) return taxExists;
    // Where IsTaxUniqueForPlace() applies, local taxes are told apart by locality alone, state
    // taxes by type, state and payer: a state may have one tax for the employee and the same for
    // the company, but neither twice.
    const bool exists =
        IsTaxUniqueForPlace() &&
        (GetPayItemType() == PAYITEM_OTHER_TAX
             ? ExistsLocalTaxPayItem(GetLocality())
             : ExistsStateTaxPayItem(GetPayItemType(), GetState(), GetIsEmployeeRec()));
    return exists ? taxExists : Result::ok;
}

ResultCode CCPayItem::ValidateStateName(PayItemTypeType type, StateType state) {
    // Gives 1 if either payer has the tax and 0 if neither has; FormValidateField reads it as yes
    // or no.
    return ExistsStateTaxPayItem(type, state, true) || ExistsStateTaxPayItem(type, state, false);
}

ResultCode CCPayItem::ValidateTaxAuthority(const CName* agency) const {
    // An agency passed in must be valid. With null the item's own is checked, and there a missing
    // one is fine.
    if (agency && agency->IsNotValid()) return agencyNotValid;
    const CName& checked = agency ? *agency : GetTaxAuthority();
    return checked.IsValid() && checked.GetIsTaxAgency() ? salesTaxAgency : Result::ok;
}

ResultCode CCPayItem::ValidateAccount(const CAccnt& account, const CAccnt* before,
                                      ResultCode inUse) const {
    // The query of HasTargets is made only for a stored item whose account really changes while
    // others may use the file.
    if (IsNotNew() && before && account != *before && MultiUserMode() && HasTargets()) return inUse;
    if (account.IsSalesTaxAccount()) return salesTaxAccount;
    const PrefsTag& preferences = *PrefGetPrefHandleRef();
    if (!preferences.GetUseMultiCurrency() || !account.IsForeignCurrency()) return Result::ok;
    const CCurrency home(preferences.GetHomeCurrency().GetRecNum(), featurePlain);
    // A foreign account is refused only where the home currency is USD: with EUR at home it
    // passes, and so it does when multi-currency is off.
    return std::strcmp(home.GetCode(), "USD") == 0 ? foreignAccount : Result::ok;
}

ResultCode CCPayItem::ValidateExpenseAccount(const CAccnt* account) const {
    const CAccnt& checked = account ? *account : GetExpenseAccount();
    if (checked.IsNotValid()) return expenseAccountMissing;
    const auto* before = static_cast<const CCPayItem*>(GetStoredData());
    const ResultCode result = ValidateAccount(
        checked, before ? &before->GetExpenseAccount() : nullptr, expenseAccountInUse);
    // People may overrule this one, so it must not hide the others.
    return !Result::Failed(result) && checked == GetLiabilityAccount() ? accountsAreTheSame
                                                                       : result;
}

ResultCode CCPayItem::ValidateLiabilityAccount(const CAccnt* account) const {
    const CAccnt& checked = account ? *account : GetLiabilityAccount();
    if (checked.IsNotValid()) return liabilityAccountMissing;
    const auto* before = static_cast<const CCPayItem*>(GetStoredData());
    return ValidateAccount(checked, before ? &before->GetLiabilityAccount() : nullptr,
                           liabilityAccountInUse);
}

ResultCode CCPayItem::ValidatePaymentTemplate(const CPaymentTemplate& chosen) const {
    if (chosen.IsNotValid() || chosen.IsGone()) {
        // Without tax tables nobody can tell which it needs.
        const bool needsOne =
            IsLiabilityItem() && PaymentTemplateAbstractBuilder::GetInstance(*this);
        // No template is fine for an item that isn't a liability or has no builder. One that is
        // named but gone fails in any case.
        return chosen.IsValid() || needsOne ? Result::fail : Result::ok;
    }
    // A template named by an item that needs no liability, or lacks the account for it, is wrong
    // however well it fits otherwise.
    if (!IsPaymentTemplateApplicable()) return Result::fail;
    const auto builder = PaymentTemplateAbstractBuilder::GetInstance(*this);
    if (!builder) return Result::ok;
    if (builder->GetPaymentTemplateType() != chosen.GetPaymentTemplateType()) return Result::fail;
    if (builder->GetPaymentTemplateType() != templateRulesDefined) return Result::ok;
    // With the right id the template is there, so building it writes nothing.
    return builder->GetRulesPaymentTemplateID() == chosen.GetRulesPaymentTemplateID()
               ? PaymentTemplateDirector().BuildPaymentTemplate(*builder)
               : Result::fail;
}

ResultCode CCPayItem::ValidateHidden(bool hide) {
    return IsNotValid() || hide == (GetIsHidden() != 0) ? Result::ok : ValidateIsHidden(hide);
}

ResultCode CCPayItem::FormValidateField(FormWinTag* form, short object, void* value,
                                        unsigned char) {
    if (object != stateField) return 0;
    auto& state = *static_cast<StateType*>(value);
    const PayItemTypeType type = GetPayItemType();
    // No side that pays means that the tax tables know no such tax for the state. A tax that
    // exists already is looked for only after that.
    if (const TaxSides sides(type, state); !sides.hasCompany && !sides.hasEmployee) {
        OVWarnMsgO(Text(Strings::payroll, WhyNoLaw(type, state)).c_str());
    } else if (ValidateStateName(type, state)) {
        WarnOfPayroll(stateTaxExists);
    } else {
        return 0;
    }
    // The refused state is cleared through the pointer, in the caller's value, and the form is
    // refreshed so that it doesn't go on showing it. 1 means refused, 0 accepted or another field.
    state = STATE_NONE;
    if (form) FormWinRefreshObj(form, object);
    return 1;
}

ResultCode CCPayItem::SetUniqueName(const char* name, CBFunctor0 sender) {
    std::string free = WithSuffix(name, "");
    // If "Bonus" is taken, "Bonus {1}" is tried and then "Bonus {2}". Each try starts from the
    // given name, so suffixes don't pile up.
    for (int number = 1; IsTakenByOther(*this, free); ++number) {
        free = WithSuffix(name, " " + InBraces(number));
    }
    return SetName(free.c_str(), sender);
}

// Returns true if a problem remains, so VerifyData turns the answer round. A mended name sets the
// flag behind changed, if there is one.
bool CCPayItem::TrimSpacesAndResolveNameConflicts(bool fix, bool* changed) {
    const std::string trimmed = Trimmed(GetName());
    bool remains = false;
    const auto report = [&](Problem number, const std::string& better) {
        ProblemCheckpoint problem;
        problem.LogProblem(number, GetRecNum());
        problem.Record(*this);
        if (!fix || !Util::Ops::Verify(CheckForWriteLock(), "this->CheckForWriteLock()")) {
            remains = true;
        } else if (better.empty() || Result::Failed(SetName(better.c_str()))) {
            problem.ProblemNotFixable();
            remains = true;
        } else {
            problem.ProblemFixed();
            if (changed) *changed = true;
        }
    };
    // A name of blanks alone leaves nothing better to offer: report gets an empty string and can't
    // mend it.
    if (trimmed != GetName()) report(trimmed.empty() ? noNameIsFree : nameHasBlanks, trimmed);
    if (trimmed.empty() || !IsTakenByOther(*this, trimmed)) return remains;

    // Two items named "Bonus" give 2 and so "Bonus{2}". If one item has that name already, the
    // number goes up by one to "Bonus{3}". A new item isn't in the list yet and is added by
    // IsNew().
    int number = CountNamed(trimmed) + IsNew();
    while (const int taken = CountNamed(WithSuffix(trimmed, InBraces(number)))) number += taken;
    report(nameIsTwice, WithSuffix(trimmed, InBraces(number)));
    return remains;
}

// What only other types have tells a wrong one.
bool CCPayItem::FitsType(const Record& stored) const {
    const PayItemTypeType type = GetPayItemType();
    // Each condition is about a field that other types leave empty: a salary stored with a
    // locality of 5 fails, as only PAYITEM_OTHER_TAX may have one.
    return (GetTypeInfo().NeedsLiability() || stored.liabilityAccount == 0) &&
           (type == PAYITEM_FEDERAL_TAX || !IsKindOfFederalTax(stored.special)) &&
           (type == PAYITEM_OTHER_TAX || stored.locality == 0) &&
           (GetIsStateRec() || stored.state == STATE_NONE);
}

bool CCPayItem::VerifyFields() {
    bool isSound = true;
    // Goes on after a fault, so that one run records all of them; none is mended here.
    const auto check = [&](bool holds, Problem number, const CAbstractEdListElement* named) {
        if (holds) return;
        isSound = false;
        ProblemCheckpoint problem;
        problem.LogProblem(number, GetRecNum());
        problem.Record(*this);
        if (named) problem.Record(std::to_string(named->GetRecNum()));
        if (named) problem.Record(*named);
        problem.ProblemNotFixable();
    };
    const PayItemTypeType type = GetPayItemType();
    check(type != PAYITEM_FEDERAL_TAX || IsKindOfFederalTax(GetSpecial()), federalTaxWithoutKind,
          nullptr);
    check(!GetIsStateRec() || *StateNameFromStateType(GetState()), stateTaxWithoutState, nullptr);
    check(type != PAYITEM_OTHER_TAX || GetLocality() != 0, otherTaxWithoutKind, nullptr);
    // Holds as long as the types lie in one range from PAYITEM_SALARY to PAYITEM_BONUS.
    check(type >= PAYITEM_SALARY && type <= PAYITEM_BONUS, unknownType, nullptr);
    // The stored record is judged, since the loaded one has been adapted to its type. If it can't
    // be read, a fresh Record takes its place.
    check(FitsType(ReadStored().value_or(Record())), wrongType, nullptr);
    check(ValidateAmount(GetBalance()), faultyBalance, nullptr);
    check(GetExpenseAccount().VerifyRecNum(), expenseAccountIsGone, &GetExpenseAccount());
    check(GetLiabilityAccount().VerifyRecNum(), liabilityAccountIsGone, &GetLiabilityAccount());
    check(GetTaxAuthority().VerifyRecNum(), agencyIsGone, &GetTaxAuthority());
    return isSound;
}

// Reading an item makes it what its type and its template demand.
std::optional<CCPayItem::Record> CCPayItem::ReadStored() const {
    std::optional<Record> stored(std::in_place);
    std::int64_t change = 0;
    if (!Succeeded(GetList()->GetCache()->GetTable()->Read(GetRecNum(), &*stored, change)))
        return {};
    return stored;
}

// Those that it shows are of a template that isn't its own.
bool CCPayItem::TakeBackPayee() {
    const std::optional<Record> stored = ReadStored();
    Record* record = Writable();
    if (!record || !stored) return false;
    record->SetPayee(stored->GetPayee());
    return true;
}

bool CCPayItem::MendPaymentTemplate() {
    CPaymentTemplate paidBy(GetPaymentTemplate().GetRecNum(), featurePlain);
    const bool isThere = paidBy.IsValid() && !paidBy.IsGone();
    // Another one in its place would lack its schedule.
    if (isThere && Result::Failed(paidBy.ValidateRules(*this))) {
        const ElementWriteLock lock(paidBy);
        // If the template can't be locked, mended or written, the item isn't given another one
        // either.
        if (!lock || !paidBy.MendRules(*this) || !paidBy.WriteToDisk()) return false;
        // Mended rules may still be of the wrong kind for this item; then it goes on to another
        // template.
        if (!Result::Failed(ValidatePaymentTemplate(paidBy))) return true;
    }
    // The builder works from this item, so agency and number must be its own again before
    // SetupPaymentTemplate runs.
    return TakeBackPayee() && !Result::Failed(SetupPaymentTemplate());
}

bool CCPayItem::VerifyPaymentTemplate(bool fix, unsigned char* fixed) {
    const CPaymentTemplate& paidBy = GetPaymentTemplate();
    if (paidBy.GetList()->GetFileCount() == 0 || !Result::Failed(ValidatePaymentTemplate(paidBy))) {
        return true;
    }
    ProblemCheckpoint problem;
    problem.LogProblem(wrongPaymentTemplate, GetRecNum(), paidBy.GetRecNum());
    Util::TString names;
    names.Format("Pay item name: \"%s\",  Payment template name: \"%s\"\n", GetName(),
                 paidBy.GetDisplayName(0).c_str());
    Util::Ops::Log(Util::Ops::cannotContinue, names.c_str());
    problem.Record(*this);
    problem.Record(paidBy);
    if (fix && MendPaymentTemplate()) {
        *fixed = true;
        problem.ProblemFixed();
    }
    // False even after mending: the answer is whether the item was sound, and the flag fixed says
    // what became of it.
    return false;
}

bool CCPayItem::VerifyData(unsigned char* fixed, unsigned char fix, std::uint64_t,
                           UList<VerifyIfcType>* clients) {
    std::optional<ElementWriteLock> lock;
    if (fix) lock.emplace(*this);
    // If the lock is refused, the run goes on and only reports.
    const bool mends = lock && *lock;
    bool isRenamed = false;
    bool isSound = !TrimSpacesAndResolveNameConflicts(mends, &isRenamed);
    if (isRenamed) *fixed = true;
    // A damaged item can't tell its template.
    isSound &= VerifyFields() && VerifyPaymentTemplate(mends, fixed);
    // The clients are verified whatever was found before, as the call stands in front of isSound.
    return !VerifyClients(clients, verifyRecord, GetList(), fix, GetDiskDataPtr()) && isSound;
}
