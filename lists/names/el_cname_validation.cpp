// What has to be right before a name is saved. A name that gets the text of another one of its type
// becomes one with it. Without a form, what would lead a person somewhere is left out.
#include "frame/proxies.h"
#include "frame/refused_setters.h"
#include "lists/accounts/el_caccnt.h"
#include "lists/currency/el_cexchange_rate_history.h"
#include "lists/currency/home_currency.h"
#include "lists/items/el_citem.h"
#include "lists/names/el_cname.h"
#include "lists/names/el_cname_edit_state.h"
#include "lists/names/el_cname_workspace.h"
#include "lists/names/el_name_list.h"
#include "lists/names/el_name_type_change.h"
#include "lists/names/name_form_objects.h"
#include "lists/names/ship_to_form.h"
#include "lists/payroll/el_cpaymenttemplate.h"
#include "lists/payroll/el_cpitm.h"
#include "lists/pricing/el_cpricerule.h"
#include "platform/bankwire/payees.h"
#include "platform/cardgate/authorizations.h"
#include "platform/choicebook/current_prefs.h"
#include "platform/commandhub/delayed_messages.h"
#include "platform/confirmkit/confirm.h"
#include "platform/formsmith/screen.h"
#include "platform/formsmith/tabs.h"
#include "platform/hostframe/closed_books.h"
#include "platform/rollbook/actions.h"
#include "platform/rollbook/list_references.h"
#include "platform/rollbook/refusals.h"
#include "platform/toolbench/dates.h"
#include "platform/toolbench/seedbank_cached_values.h"
#include "platform/toolbench/single_user.h"
#include "platform/toolbench/tax_numbers.h"

using namespace OvEnumerations;
using namespace NameForm;

namespace {

// First, middle and last name together.
constexpr std::size_t longestPersonName = 38;

// The rules for a name that has been there before.
ResultCode CheckTypeChange(const CName& name, const CName& old) {
    // Every rule below is only about a change of type, so saving a name that keeps its type runs
    // none of these searches.
    if (old.GetType() == name.GetType()) return Result::ok;
    if (Result::Failed(ASingleUserOnlyFeature::CheckSUOnlyFeatureAvailability(
            ASingleUserOnlyFeature::changeNameType))) {
        return NameResult::typeNeedsSingleUser;
    }
    // In server mode only an other name may take on a new type.
    if (IsServerMode(true) && old.GetType() != NAME_OTHER) return NameResult::typeInServerMode;
    // Forms change only other names. Transactions follow the others, but not all else.
    const auto any = [](const auto&) { return true; };
    // An account can name a vendor in more than one way, and only the role of tax agency binds it
    // to its type. In the other lists any mention counts.
    const auto collectsTax = [&](const CAccnt& account) { return account.GetTaxAgency() == old; };
    // For an other name the searches are skipped. The paychecks are looked up last, and only for
    // an employee.
    if (old.GetType() != NAME_OTHER &&
        (AnyNaming<CItem>(old, any) || AnyNaming<CCPayItem>(old, any) ||
         AnyNaming<CAccnt>(old, collectsTax) || AnyNaming<CPriceRule>(old, any) ||
         AnyNaming<CPaymentTemplate>(old, any) ||
         (old.GetType() == NAME_EMPLOYEE && OVPHasPayChecksAnyYear(old)))) {
        // The text is handed over here, because the plain fail returned below says nothing about
        // the reason.
        CName::Succeeded({Result::fail, "\"" + std::string(old.GetName()) +
                                            "\" is in use as what it is now, so its type stays."});
        return Result::fail;
    }
    if (name.GetType() == NAME_CUSTOMER && !CName::Succeeded(CheckMayBeCustomer(old))) {
        return Result::fail;
    }
    // Its jobs would lie below a name of another type.
    return name.HasChildren() ? NameResult::parentOfOtherType : Result::ok;
}

ResultCode CheckParent(const CName& name, const CName* old) {
    const CName& parent = name.GetParent();
    // A job needs a parent that is there. For a customer without a parent this passes, and the
    // function ends at the later test for one.
    if (name.IsJob() && (parent.IsNotValid() || parent.IsGone())) return ListResult::noParent;
    // It and its jobs may move below the customer to whom they are bound.
    if (old && name.GetParentRoot() != old->GetParentRoot() &&
        CountSubtreeRootDependencies(old) > 0) {
        return NameResult::dependsOnRoot;
    }
    if (const ResultCode room = SmallList::CheckNameAndRoom(name); Result::Failed(room))
        return room;
    // Without a parent there is no place to check. What follows may rely on a valid parent.
    if (parent.IsNotValid()) return Result::ok;
    const ResultCode place = name.CheckPlace(&parent);
    // The list speaks of places in general, so two of its verdicts are turned into the ones meant
    // for names. Other failures are passed on as they are.
    if (place == ListResult::parentIsBelow) return NameResult::parentIsBelow;
    if (place == ListResult::tooDeep) return NameResult::tooDeep;
    if (Result::Failed(place)) return place;
    // Data about a job can't stay on a name that gets jobs below it, so such a parent is refused.
    if (!parent.CanAddAJob(false)) return NameResult::parentHasJobData;
    return parent.GetType() == name.GetType() ? Result::ok : NameResult::parentOfOtherType;
}

// While a job was being entered, its customer may have become a job itself, below a new customer
// of the former name. That is the one that the person has chosen.
void FollowRenamedParent(CName& job, int recNum, const std::string& name) {
    // Read anew by its record number, because the copy in the job may date from before the change.
    const CName parent(job.GetParent().GetRecNum(), featurePlain);
    // If record 12 was chosen as "Smith" and is now the job "Kitchen" below a new "Smith", all
    // four conditions hold and the job moves to the new one. If 12 was merely renamed, it is no
    // job and stays the parent.
    if (parent.GetRecNum() == recNum && parent.GetName() != name && parent.IsJob() &&
        parent.GetParent().GetName() == name) {
        TakenOrTold(job, {job.SetParent(parent.GetParent())});
    }
}

ResultCode MergeOrRefuse(CName& name, CName& duplicate, FormWinTag* form,
                         CNameEditStateType* state) {
    // Only a saved name can merge, and only with one of its own type. In other cases the duplicate
    // is reported, and the edit state remembers that.
    if (name.IsNew() || duplicate.GetType() != name.GetType()) {
        if (form && state) state->edited.duplicateReported = true;
        return ELCheckDuplicateOrPendingDelete(&name, &duplicate, form);
    }
    // An employee with paychecks in any year can't be merged away.
    if (name.GetType() == NAME_EMPLOYEE && OVPHasPayChecksAnyYear(name)) {
        return NameResult::paychecksMerged;
    }
    if (UsesCurrencies() && name.GetType() == NAME_CUSTOMER &&
        !AreSameCurrency(name.GetCurrency(), duplicate.GetCurrency())) {
        return NameResult::mergedCurrenciesDiffer;
    }
    // Validate returns this result at once, so the rules after the search for duplicates aren't
    // applied to a name that merges.
    return EdListDoMerge(name.GetList(), name.GetView(), &name, &duplicate, mergeSameName);
}

// The bank knows a payee by its name and account number, and has its address and phone.
ResultCode CheckOnlinePayee(const CName& name, const CName& old, FormWinTag* form) {
    constexpr int payeeKeepsName = 2822, payeeHasPayments = 545;
    // The form shows the message later and points to the name field. Without a screen the text is
    // handed over through Succeeded instead, so that the caller still learns the reason.
    const auto refuse = [&](int why) {
        FormWinDelayedWarnMsg(form, why, nameField);
        if (!GetScreen()) name.Succeeded({Result::fail, OVMessage(why).GetText()});
        return Result::fail;
    };
    const PayeeDetails before = old.GetPayeeDetails(), now = name.GetPayeeDetails();
    // Passes if nothing that the bank holds has changed or if the name is no online payee. The
    // payee is read only after that.
    if (!OnlineUpdateNeeded(before, now) || !IsPayeeOnline(name)) return Result::ok;
    PayeeTag payee;
    if (!ReadPayee(name, &payee)) {
        name.Succeeded(Refuse(Refusal::unreadable));
        return Result::fail;
    }
    // A new name or account number is refused whatever else holds. A changed address or phone goes
    // on to the checks below.
    if (before.name != now.name || before.accountNumber != now.accountNumber) {
        return refuse(payeeKeepsName);
    }
    if (Result::Failed(InErrorRecovery(1, payee.bankID))) {
        name.Succeeded(Refuse(bankInRecovery));
        return Result::fail;
    }
    if (AnyPaymentsForPayee(name, pendingPayments)) return refuse(payeeHasPayments);
    // Details that aren't valid refuse at once, without the question. For a standard merchant it
    // is the yes that stops the saving.
    const bool isRefused =
        !OnlinePayeeIsValid(now) ||
        (IsPayeeStandardMerchant(payee) &&
         name.GetEdListConfirm()->AskStandardMerchant(name.GetName()) == confirmYes);
    return isRefused ? Result::fail : Result::ok;
}

// Like its balance, the limit of a vendor is negative.
ResultCode CheckCreditLimit(const CName& name) {
    const BalType limit = name.GetCreditLimit();
    // A limit that was never set has no sign to check, and neither has zero.
    if (!name.IsMultiCurrencySupported() || limit.IsNeverSet() || limit.IsZero()) {
        return Result::ok;
    }
    // A vendor with -500 passes, as both sides are true, and one with 500 is refused. For a
    // customer it is the other way round.
    return limit.IsNegative() == (name.GetType() == NAME_VENDOR) ? Result::ok
                                                                 : NameResult::creditLimitSign;
}

ResultCode CheckTaxItem(const CItem& item) {
    // An item that isn't valid means that none was chosen, which is allowed.
    const bool isTax = item.IsNotValid() || item.GetType() == ITEM_SALES_TAX ||
                       item.GetType() == ITEM_SALES_TAX_GROUP;
    return isTax ? Result::ok : NameResult::taxItemIsNoTax;
}

void ChooseTab(FormWinTag* form, short tabs, short page) {
    FormObjTag* strip = form->Find(tabs);
    // Set only if another page is showing, so a page that is already in front isn't activated
    // again.
    if (FOTabGetActiveTab(strip) != page) FOTabSetActiveTab(strip, page, 1);
}

}  // namespace

ResultCode CName::SetDataBeforeValidate() {
    const ResultCode result = CAbstractEdListElement::SetDataBeforeValidate();
    // Comes before Validate tests for an empty name and for duplicates, so both see the trimmed
    // text.
    TrimLeadingSpaces(this);
    // Only a new name without a date gets today's. The later check for closed books uses this
    // date.
    if (IsNew() && GetBalDate() == NullDate) SetBalDate(GetSystemDate());
    if (!UsesCurrencies()) return result;
    if (IsNotNew()) {
        // Its field may have been emptied.
        if (GetCurrency().IsNotValid()) SetDefaultCurrency();
    } else if (HasDefaultCurrency() && m_isDefaultHome && m_defaultCurrency != HomeCurrencyId()) {
        // The home currency has changed since. The customer of a job may have got another one.
        if (!IsJob()) {
            SetDefaultCurrency();
        } else if (GetParent().GetCurrency().IsHomeCurrency()) {
            // The job takes its currency from its customer again, but only if that customer uses
            // the home currency. Below a foreign customer the currency stays as it is, and
            // CheckCurrencyStillFits decides.
            OnParentChange();
        }
    }
    return result;
}

// A later rule overrules what an earlier one has found.
ResultCode CName::PreLockValidate(FormWinTag* form, void* editState) {
    ResultCode result = CAbstractEdListElement::PreLockValidate(form, editState);
    const NameTypeType type = GetType();
    // Looked at only if nothing has failed so far, so it doesn't replace an earlier failure, as
    // the card rule below may.
    if (type == NAME_VENDOR && !Result::Failed(result) &&
        SeedbankCachedValues::UsingExtendedTaxModel() &&
        ((GetTrackTaxOnPurchases() && GetTaxOnPurchasesAccount().IsNotValid()) ||
         (GetTrackTaxOnSales() && GetTaxOnSalesAccount().IsNotValid()))) {
        result = NameResult::noTaxAccount;
    }
    const BalType limit = GetCreditLimit();
    // A limit that was never set isn't questioned, but an entered zero is, as it allows no credit
    // at all. A no ends the validation right away.
    if (IsMultiCurrencySupported() && !limit.IsNeverSet() && limit.IsZero()) {
        const std::string code = UsesCurrencies() ? GetCurrency().GetCode() : "";
        if (GetEdListConfirm()->AskZeroCreditLimit(GetName(), code.c_str()) == confirmNo) {
            return NameResult::zeroCreditLimit;
        }
    }
    // Compares with the currency that is stored for the name, so it is for saved customers only.
    // It is left out in server mode, as it warns a person.
    if (type == NAME_CUSTOMER && IsNotNew() && !IsServerMode(true) &&
        CardAuthorizations::WarnedIfAuthorizationCurrencyBecameInvalid(
            *this, ElementRef(EL_CURRENCY, ReadRecNum(placeOfCurrency)))) {
        result = NameResult::cardCurrencyInvalid;
    }
    // Needs both the form and the edit state, so an employee saved without a form skips it.
    if (type == NAME_EMPLOYEE && form && editState &&
        !ValidateEmployeePayroll(form, this, static_cast<CNameEditStateType*>(editState))) {
        return Result::fail;
    }
    return result;
}

ResultCode CheckCurrencyStillFits(const CName& name, const CName* old) {
    // A name from before there were currencies has none.
    const auto foreignOf = [](const CName& one) {
        // No currency and the home currency both give 0. A name from the time before currencies
        // that now gets the home currency therefore counts as unchanged.
        const CCurrency& currency = one.GetCurrency();
        return currency.IsValid() && !currency.IsHomeCurrency() ? currency.GetRecNum() : 0;
    };
    const auto differs = [&](const CName& other) { return foreignOf(name) != foreignOf(other); };
    // A new name has no old state, so for it nothing changes and only the rule about the parent
    // can apply.
    const bool changes = old && differs(*old);
    // Checked for a new job, a changed currency or a changed parent. A job that already differs
    // from its parent can still be saved if neither is touched.
    if (name.IsJob() && (!old || changes || old->GetParent() != name.GetParent()) &&
        differs(name.GetParent())) {
        return NameResult::currencyOfParent;
    }
    const auto isAgency = [](const CName& one) { return one.IsUsedInTaxItem(); };
    // Applies to a move into a foreign currency, not back to the home currency. Names below this
    // one are looked at too, since an agency among them would be affected as well.
    if (changes && foreignOf(name) != 0 && (isAgency(name) || AnyPart(name, isAgency))) {
        return ItemResult::taxAgencyInOtherCurrency;
    }
    const auto isUsed = [](const CName& one) { return one.CountTransactions() > 0; };
    // One transaction, on the name or on any name below it, fixes the currency.
    return changes && (isUsed(name) || AnyPart(name, isUsed)) ? NameResult::currencyOfUsed
                                                              : Result::ok;
}

ResultCode CName::Validate(FormWinTag* form, void* editState) {
    if (!PrefGetPrefHandleRef()) return ListResult::fail;
    // May be null, so it is tested wherever it is needed further down.
    auto* state = static_cast<CNameEditStateType*>(editState);
    ResultCode result = SetDataBeforeValidate();
    if (Result::Failed(result)) return result;
    ResultCode refusal = Result::ok;
    // Stores the verdict and tells whether it is a failure, so that each rule fits on one line and
    // its own reason is returned. It is kept apart from result, which may carry a remark through
    // to the end.
    const auto refuses = [&](ResultCode verdict) { return Result::Failed(refusal = verdict); };

    const CName* old = GetOldName();
    // Must precede every rule that looks at the parent, as it may replace it.
    if (const auto& [recNum, name] = GetWorkspace().chosenParent; IsNew() && recNum != 0) {
        FollowRenamedParent(*this, recNum, std::string(name));
    }
    if (refuses(TreeList::CheckParentIsActive(*this))) return refusal;
    if (old && refuses(CheckTypeChange(*this, *old))) return refusal;
    // Up to 38 characters pass: 15 for the first name, 1 for the middle and 22 for the last are
    // just enough, and one more is refused.
    if (IsEmployee() && std::strlen(GetFirst()) + std::strlen(GetMi()) + std::strlen(GetLast()) >
                            longestPersonName) {
        return NameResult::personNameTooLong;
    }
    if (!*GetName()) return ListResult::nameEmpty;
    if (refuses(CheckParent(*this, old))) return refusal;
    if (refuses(CheckCurrencyStillFits(*this, old))) return refusal;
    // Refuses only if the job data is new. A customer that had both jobs and such data before can
    // still be saved.
    if (GetType() == NAME_CUSTOMER && !IsJob() && old && HasChildren() && HasTEJData() &&
        !old->HasTEJData()) {
        Succeeded({Result::fail, "\"" + std::string(GetName()) +
                                     "\" has jobs by now. Enter in them what you know about the "
                                     "job, and clear it here."});
        return Result::fail;
    }
    // The parent and the currency have been checked by now, so a name with a faulty one doesn't
    // get as far as a merge.
    if (CName duplicate(featurePlain); FindDuplicateName(*this, &duplicate, nullptr)) {
        return MergeOrRefuse(*this, duplicate, form, state);
    }

    // Today counts as not born yet. A date that was already stored isn't questioned, so an old
    // entry doesn't block other changes.
    if (GetDob() >= GetSystemDate() && (!old || old->GetDob() != GetDob())) {
        constexpr int notBornYet = 7016;
        Succeeded({Result::fail, Text(Strings::questions, notBornYet)});
        return Result::fail;
    }

    const bool isCustomer = GetType() == NAME_CUSTOMER;
    if (isCustomer && form && refuses(ValidateCustomerForm(form))) return refusal;
    if (IsEmployee() && refuses(ValidateEmployee(form, state))) return refusal;
    if (state && refuses(ValidateEditState(form, *state))) return refusal;
    if (IsNew() && GetOpeningBalance(state).IsNonZero() &&
        refuses(CheckForeignAmount(GetCurrency(), GetExchangeRate()))) {
        return refusal;
    }
    // For names saved without an edit state. With one, ValidateEditState has made the same check
    // of the closing date.
    if (!state && IsNew() && GetEndingBal().IsNonZero() &&
        Result::Failed(PasswordDateTransAvailable(0, GetBalDate(), GetBalDate(), form, false))) {
        return NameResult::dateIsClosed;
    }
    if (*GetTaxID() && refuses(ValidateTaxIDForNameType(GetTaxID()))) return refusal;
    if (GetIs1099Vendor() && !*GetTaxID()) {
        // Here yes means going back to enter the number. Otherwise the name is saved, and the
        // remark in result travels to the end unless a later rule refuses.
        if (GetEdListConfirm()->Ask1099VendorWithoutTaxID(GetName()) == confirmYes) {
            return NameResult::taxIDMissing;
        }
        result = NameResult::savedWithoutTaxID;
    }
    if (old && refuses(CheckOnlinePayee(*this, *old, form))) return refusal;
    if (refuses(CheckCreditLimit(*this))) return refusal;
    if (refuses(SmallList::AskToSave(*this, editState))) return refusal;
    if (isCustomer && refuses(CheckTaxItem(GetTaxItem()))) return refusal;
    if (isCustomer && IsInOtherCurrency(GetPriceLevel())) return NameResult::priceLevelCurrency;
    // Stands behind the rules above so that other names are locked only when those have passed.
    if (IsMultiCurrencySupported() && refuses(LockNamesWithSameShipTo(form))) return refusal;
    if (refuses(ValidateRequiredCustomFields(form))) return refusal;
    // They are made if they are missing, so nothing may refuse the name any more.
    if (IsNew() && GetOpeningBalance(state).IsNonZero()) {
        for (const auto& account : FindOpeningBalanceAccounts(featurePlain)) {
            // The loop leaves on the first account that isn't there, with a general message only
            // if making it has left no failure text.
            if (account->IsValid()) continue;
            // The reason that it couldn't be made tells a person more.
            return LastFailure().empty() ? NameResult::noOpeningBalanceAccount : ListResult::fail;
        }
    }
    if (IsEmployee() && form) ReportMissingJobTitle(form);
    // Either ok or the remark that the tax number is missing, since every refusal has returned
    // before.
    return result;
}

ResultCode CName::ValidateCustomerForm(FormWinTag* form) {
    constexpr int consentEvent = 241, shownForConsent = 112;
    const CNameEditStateType* state = GetNameEditStateFromFormWin(form);
    // Consent matters only if the card number was edited and isn't empty now. Clearing the number
    // needs none.
    if (state && state->edited.cardNumberEdited && Loaded() && IsStoreCardConsentFeatureEnabled() &&
        !GetViewableCreditCardNumberWithPabpEventCode(shownForConsent).IsEmpty()) {
        if (!Loaded()->cardConsent) {
            LogTrackingEvent(consentEvent,
                             "PCCP: StoreCard: Consent NOT given for update in Credit Card number");
            return NameResult::noCardConsent;
        }
        LogTrackingEvent(consentEvent,
                         "PCCP: StoreCard: Consent given for update in Credit Card number");
    }
    if (form->id == customerForm) new DelayedInProductMessage("NewCustomer", 0, "XSell");
    return Result::ok;
}

ResultCode CName::ValidateEditState(FormWinTag* form, CNameEditStateType& state) {
    // The amount typed in may not have reached the element yet, so it is looked at beside the
    // balance that the element has.
    const bool hasBalance =
        (state.edited.openingBalanceEntered && state.edited.openingBalance.IsNonZero()) ||
        GetEndingBal().IsNonZero();
    if (hasBalance &&
        Result::Failed(PasswordDateTransAvailable(0, GetBalDate(), GetBalDate(), form, false))) {
        return NameResult::dateIsClosed;
    }
    // The flag is cleared before the address is parsed. If the parsing stops the saving, the next
    // attempt goes through without asking again, until the address is edited anew.
    const bool isStopped = std::exchange(state.edited.addressToBeParsed, false) &&
                           MaybeParseAddress(form, &state, buttonOK);
    return isStopped ? Result::fail : Result::ok;
}

ResultCode CName::LockNamesWithSameShipTo(FormWinTag* form) {
    constexpr int listInUse = 4;
    LockReturnInfoType lock;
    if (AcquireWriteLock4ShipToRelatedElement(form, &lock)) return Result::ok;
    switch (lock.status) {
        // The call may return false and still report the lock as granted, which counts as success.
        case LockReturnInfoType::granted:
            return Result::ok;
        case LockReturnInfoType::changed:
            return NameResult::relatedNameChanged;
        case LockReturnInfoType::inUse:
        case listInUse:
            return NameResult::relatedNameInUse;
        case LockReturnInfoType::deleted:
            return NameResult::relatedNameDeleted;
        // An unknown status refuses, since without the lock the related names could change during
        // the save.
        default:
            return Result::fail;
    }
}

ResultCode CName::OnValidate(FormWinTag* form, void* editState, bool askUser) {
    constexpr int title = 103, question = 114, goOn = 85, cancel = 13;
    const ResultCode result = CAbstractEdListElement::OnValidate(form, editState, askUser);
    // All that follows needs a person at a form, so without one the result of the base class
    // stands.
    if (Result::Failed(result) || !form) return result;
    if (IsEmployee()) OfferToSendPayrollData(form);

    const CName* old = GetOldName();
    // True only if the stored customer had a default address and now there is neither a default
    // nor a selected one. A new name has no old state and is never asked.
    const bool lostDefault = old && GetType() == NAME_CUSTOMER && GetDefaultShipToAddress() == 0 &&
                             GetSelectedShipTo() < 1 && old->GetDefaultShipToAddress() > 0;
    // The answer is the position of the button, so 0 is the first one, to go on. Any other answer
    // puts the cursor on the address box and refuses.
    if (!lostDefault ||
        ShowMessage({ScreenMessage::question,
                     Text(Strings::questions, title),
                     Text(Strings::questions, question, GetName()),
                     {Text(Strings::questions, goOn), Text(Strings::questions, cancel)},
                     1,
                     {}}) == 0) {
        return result;
    }
    FormWinSelectObj(form, ShipToForm::comboBox, selectAll);
    return NameResult::defaultShipToLost;
}

void CName::TweakFormUIOnValidateFailed(FormWinTag* form, ResultCode result) {
    if (!form) return;
    // Only results that belong to a certain place on the form are listed. For all others the form
    // stays as it is.
    switch (result) {
        case NameResult::taxItemIsNoTax:
            return ChooseTab(form, customerTabs, customerMorePage);
        case NameResult::noCardConsent:
            return ChooseTab(form, customerTabs, paymentPage);
        case NameResult::paychecksMerged:
            return FormWinSelectObj(form, nameField, selectAll);
        case TaxNumberResult::businessNumber:
            ChooseTab(form, vendorTabs, vendorMorePage);
            return FormWinSelectObj(form, vendorTaxIDField, selectAll);
        case ListResult::nameEmpty:
        case NameResult::personNameTooLong:
        case ListResult::nameExists:
            // Other forms are left alone. On the employee form all three results open the personal
            // page, but only an existing name also goes to the last name field.
            if (form->id != employeeForm) return;
            return ChooseEmployeeFormTab(form, personalPage,
                                         result == ListResult::nameExists ? lastNameField : 0);
    }
}

// A person's name is found in either order of its parts.
bool CName::StringToItem(const char* text, SearchModeType mode, short view) {
    const auto find = [&](const char* sought) {
        return CAbstractEdListElement::StringToItem(sought, mode, view);
    };
    // The text is first sought as it stands. A text with a colon isn't turned round, and a null
    // text goes no further than the first search.
    return find(text) || (text && !std::strchr(text, ':') && FindInBothNameOrders(text, find));
}

bool CName::ChangeName(const char* name) {
    // The field must also hold the closing zero, so a name as long as the field is already too
    // long. Unlike in Validate, an existing name is refused here and not merged with.
    return std::strlen(name) < sizeof(NameFields::name) &&
           !EdListFindDuplicate(this, nullptr, 0, name, UseAbstractParent()) &&
           !Result::Failed(SetName(name));
}

PayeeDetails CName::GetPayeeDetails() const {
    PayeeDetails details{GetName(), GetCompanyName(), GetNoteOrAccNum(), GetTel1(), {}};
    for (int line = 0; line < addressLines; ++line) details.address.push_back(GetAddr(line));
    if (IsEmployee()) {
        // An employee has these three in fields of their own, so they are added to the address.
        // Otherwise a move to another city would go unnoticed.
        details.address.insert(details.address.end(),
                               {GetListCity(), Read(PLACE_OF(state)), GetListZip()});
    }
    // Empty lines are dropped, so shifting a line doesn't count as a change: an empty line
    // followed by a street equals the street followed by an empty line when CheckOnlinePayee
    // compares old and new.
    std::erase(details.address, "");
    return details;
}
