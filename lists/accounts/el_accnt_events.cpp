// What the account does when people work in its edit form and in the chart's window.
#include "frame/refused_setters.h"
#include "lists/accounts/el_accnt.h"
#include "lists/accounts/el_accnt_objects.h"
#include "lists/currency/home_currency.h"
#include "platform/cardgate/merchant_services.h"
#include "platform/choicebook/prefs.h"
#include "platform/commandhub/command.h"
#include "platform/commandhub/import_item.h"
#include "platform/entryline/reconciliation.h"
#include "platform/ledgerview/functions.h"
#include "platform/rollbook/edit_form_access.h"
#include "platform/rollbook/list_window.h"
#include "platform/rollbook/notifications.h"
#include "platform/voucherforms/transaction_forms.h"
#include "platform/wagelink/service_account.h"

using namespace OvEnumerations;

namespace {

// Carries the account through its edit form and answers clicks and menus in the chart.
// InitEditState makes the state that a form keeps, and InitializeEditForm hangs two subscribers on
// it, which adapt or restart the form when preferences or list elements change. Field changes and
// buttons arrive in FieldDataChanged and FormButtonClick; a new type passes through
// FollowTypeOnline before the form is laid out for it. IsEditDataDirty compares the account with
// its old edit data, so whatever is set on a new account's behalf has to be mirrored there or left
// out of the comparison.
const CBFunctor0 nobody;

using namespace AccntForm;

// Subscribers of an open form.
template <class Data>
class FormSubscriber : public CNotify<Data> {
  public:
    explicit FormSubscriber(FormWinTag* form) : m_form(form) {}

  protected:
    CAccnt* GetAccount() const { return static_cast<CAccnt*>(EdListGetFormElement(m_form)); }
    FormWinTag* const m_form;
};

class ElAccntPrefsChanged final : public FormSubscriber<CNotifyDataPrefsChanged> {
    using FormSubscriber::FormSubscriber;
    void OnNotify(const CNotifyDataPrefsChanged* change) override {
        // A form may hold no account at the moment; there is nothing to adapt then.
        CAccnt* account = GetAccount();
        if (!account) return;
        const PrefsTag &before = *change->m_hOldPrefs, &now = *change->m_hNewPrefs;
        // The currency is followed first, because the layout below is given the account and should
        // find it in its new state.
        if (AreCurrenciesChanged(before, now)) {
            FollowHomeCurrencyInForm(*account, *change, m_currencyFollower);
        }
        AccntFormPrefsChanged(m_form, before, now, *account);
    }
    // Belongs to the subscriber and not to one notification, so successive currency changes during
    // the life of the form go through the same follower.
    HomeCurrencyFollower m_currencyFollower;

  public:
    explicit ElAccntPrefsChanged(FormWinTag* form) : FormSubscriber(form) {}
};

// Shows the account as others have left it, unless it is being changed here.
class ElAccntEdListChanged final : public FormSubscriber<CNotifyDataEdListElementForUI> {
    void OnNotify(const CNotifyDataEdListElementForUI* change) override {
        CAccnt* account = GetAccount();
        if (!account) return;
        // Stands before the test of the list on purpose: a changed element of any list gets this
        // far, not only an account.
        if (change->m_kind == elementChanged) PSChangeServiceAccount(*account);
        if (change->m_list != account->GetList()) return;
        // A notification that names no element counts as being about this account too.
        const bool isAboutIt = !change->m_element || *change->m_element == *account;
        // Restarting drops what the form holds, so it takes all of these: the account is in the
        // file, is not locked for writing here, and its old copy is out of date. A change that
        // fails one of them passes without effect, since the branch below wants elementMaintained.
        if (change->m_kind == elementChanged && isAboutIt && account->IsNotNew() &&
            !account->IsWriteLocked() && account->GetOldEditData()->IsRefDataOutOfDate(0)) {
            EdListRestartForm(m_form);
        } else if (FormMgrTag* tabs = GetAccntTabs(m_form);
                   tabs && change->m_kind == elementMaintained) {
            // It may have got its first transaction.
            LayOutAccntOpeningBalance(tabs, *account);
            LayOutAccntCurrency(tabs, *account);
        }
    }

  public:
    explicit ElAccntEdListChanged(FormWinTag* form) : FormSubscriber(form) {}
};

// Who takes card payments through the application has dealt with a bank already.
bool MayOfferSignUp(const FormWinTag* form) {
    const auto* edit = static_cast<const EdListEditData*>(FormWinGetRefCon(form));
    // Without edit data, or with the offersNothing flag, no offer is made, whatever the user has
    // set up for card payments.
    return edit && !(edit->flags & EdListEditData::offersNothing) &&
           !CreditCardPayment::UserHasTerminalDownload() &&
           !CreditCardPayment::UserHasMerchantAccount();
}

// Types without a case of their own become onlineOther. Whether a type can be online at all is not
// decided here; FollowTypeOnline asks IsAccountTypeOnlineCapable first.
OVBAccountType OnlineTypeOf(AccntTypeType type) {
    switch (type) {
        case ACCNT_BANK:
            return onlineBank;
        case ACCNT_CREDIT_CARD:
            return onlineCreditCard;
        case ACCNT_OTHER_CURRENT_LIABILITY:
            return onlineLiability;
        default:
            return onlineOther;
    }
}

}  // namespace

// The form's reference holds the edit data, and that holds the state as an untyped pointer.
// Callers have to test the result, as a form without edit data yields null.
AccntEditState* GetAccntEditState(const FormWinTag* form) {
    const auto* edit = static_cast<const EdListEditData*>(FormWinGetRefCon(form));
    return edit ? static_cast<AccntEditState*>(edit->editState) : nullptr;
}

void* CAccnt::InitEditState(std::int64_t) { return new AccntEditState; }
// The cast has to name the type that InitEditState created, because deleting the state also
// destroys the two subscribers that it owns.
void CAccnt::DestroyEditState(void* editState) { delete static_cast<AccntEditState*>(editState); }

// Resets the flags but keeps the subscribers, which InitializeEditForm makes only where they are
// missing.
void CAccnt::ReinitEditState(void* editState, std::int64_t) {
    auto& state = *static_cast<AccntEditState*>(editState);
    state.keepsOnlineData = false;
    state.signsUpOnline = false;
    // Somebody else may have changed the account.
    state.usesServices = GetOnlineBanking() || GetOnlineBillPmt();
}

void CAccnt::InitializeEditForm(FormWinTag* form, short) {
    InitializeListData();
    if (AccntEditState* state = GetAccntEditState(form)) {
        // A form can be initialized more than once with the same state. Keeping the existing
        // subscribers avoids making new ones each time, and the currency follower inside the first
        // keeps what it holds.
        if (!state->preferences) state->preferences = std::make_unique<ElAccntPrefsChanged>(form);
        if (!state->elements) state->elements = std::make_unique<ElAccntEdListChanged>(form);
    }
    AccntFormInitMain(form, *this);
    if (FormMgrTag* tabs = GetAccntTabs(form)) LayOutAccntCurrency(tabs, *this);
    StartEditHere();
}

// The account's online services follow its type: another kind of online account, or none.
void CAccnt::FollowTypeOnline() {
    // An account that is not online and does not show the tab has nothing that could follow the
    // type.
    if (!GetOnlineEnabled(false) && !GetShowOnlineTab()) return;
    AccntType* record = Writable();
    if (!record) return;
    // Has to come before the changes below: the record may not hold its online settings yet, and
    // they are about to be checked or cleared.
    TakeOverOnlineInfo();
    // The type that a new account is given is no edit, and neither is what follows from it.
    auto* old = IsNew() ? static_cast<CAccnt*>(GetWritableOldEditData()) : nullptr;
    // Stays null for an account that is in the file already, so there the same changes do count as
    // an edit.
    AccntType* before = old ? old->Writable() : nullptr;
    if (IsAccountTypeOnlineCapable()) {
        record->onlineAccntType = OnlineTypeOf(GetType());
        OVBValidateAccntTypeForSvcs(record->onlineAccntType, record->onlineBanking,
                                    record->onlineBillPmt, record->onlineBankName);
        // Copied after the validation, so that the old data gets the values that the account
        // really ends up with.
        if (before) {
            before->onlineAccntType = record->onlineAccntType;
            before->onlineBanking = record->onlineBanking;
            before->onlineBillPmt = record->onlineBillPmt;
        }
        return;
    }
    // From here on the type cannot be online: the switches, the bank and the texts that identify
    // the account there are all emptied, so that nothing of the former type's service stays in the
    // record.
    SetOnlineEnabled(false);
    SetShowOnlineTab(false);
    StoreText(record->onlineRoutingNum, "");
    StoreText(record->onlineAccntNum, "");
    StoreText(record->onlineSSN, "");
    record->onlineBankID = 0;
    record->onlineBanking = record->onlineBillPmt = 0;
    record->onlineAccntType = onlineBank;
    if (before) before->onlineAccntType = onlineBank;
}

ResultCode CAccnt::FieldDataChanged(FormWinTag* form, short field) {
    constexpr int brandingIsMissing = 955;
    // An account that may not become inactive loses the tick again at once. The box has to be
    // redrawn, since the form still shows what the user clicked.
    if (field == inactiveBox && GetIsHidden() && !CanHide()) {
        SetIsHidden(false, nobody);
        FormWinRefreshObj(form, inactiveBox);
    }
    // Everything below depends on the type, so other fields are finished here.
    if (field != typeField) return Result::ok;
    // Comes before the branding test, which reads the tab's switch: a type that cannot be online
    // has turned it off by then and causes no warning.
    FollowTypeOnline();
    if (GetShowOnlineTab() && IsBrandingNecessary()) OVWarnMsgO(brandingIsMissing);
    const AccntTypeType type = GetType();
    // Only types of the profit and loss group keep a class. Record 0 empties the field, so that no
    // class is left over from the former type.
    if (!DoAccntTypesMatch(type, ACCNT_PROFIT_AND_LOSS)) {
        SetClassField(CClass(0, featurePlain), nobody);
    }
    if (!DoAccntTypesMatch(type, ACCNT_ALL_EXPENSES)) SetIsReimb(false, nobody);
    // Comes last, so that the layout is made from the fields as they were cleared above.
    AccntFormSetupForType(form, *this);
    return Result::ok;
}

ResultCode CAccnt::FormButtonClick(FormWinTag* form, short button, short) {
    constexpr int duplicateName = 81, inAccountForm = 4;
    const PrefsTag& preferences = *PrefGetPrefHandleRef();
    switch (button) {
        case buttonOK:
        case buttonNext: {
            // The prompt needs an income or expense type without a valid class, and preferences
            // that use classes, ask for them and assign them in general. With GetAssignClassesSpec
            // on, this prompt is left out.
            const bool needsClass = DoAccntTypesMatch(GetType(), ACCNT_PROFIT_AND_LOSS) &&
                                    preferences.GetUseClasses() && preferences.GetPromptClasses() &&
                                    preferences.GetAssignClasses() &&
                                    !preferences.GetAssignClassesSpec() &&
                                    GetClassField().IsNotValid();
            if (needsClass && !TxnDisplayClassMissingPrompt(inAccountForm)) return clickStay;
            // The save may be refused, and the next try be another button's.
            if (AccntEditState* state = GetAccntEditState(form)) {
                // Assigned on every pass and not just set: if OK on a new account makes it true
                // and the save is refused, a following click on Next makes it false again.
                state->signsUpOnline = button == buttonOK && IsNew() && MayOfferSignUp(form);
            }
            return clickGoOn;
        }
        case buttonCancel:
            m_checkOrderFlag = 0;
            return clickGoOn;
        case bankFeedsButton:
            // The parent is passed only for a sub-account; without the box, whatever stands in the
            // parent field has no say in the search.
            if (EdListFindDuplicate(this, nullptr, 0, nullptr,
                                    GetIsSubAccnt() ? &GetParent() : nullptr)) {
                OVWarnMsgO(duplicateName);
                return 1;
            }
            OLSignUpOnlineBanking(false, false, 0, GetRecNum(), false);
            return clickGoOn;
        case examplesButton:
            ChooseAccntExample(form, *this);
            return clickGoOn;
        case openingButton:
            // Once the account has transactions, its opening balance is no longer asked for in a
            // dialog. The report opens instead, with a note when the register takes no changes.
            if (AccntHasTargets()) {
                GetList()->Send(ELMSG_ORVA_REPORT, GetView(), this);
                if (!RegisterTakesChanges()) {
                    constexpr int formTexts = 10700, onlyShown = 10;
                    OVInfoMsgO(Util::TString(GetOVListsInstance(), formTexts, onlyShown).c_str());
                }
                return clickGoOn;
            }
            // Create returns when the person has answered, so the layout after it shows the
            // outcome. Without the lock the dialog is left out, but the page is still laid out.
            if (EdListUILock(form)) AccountOpeningBalanceForm(this).Create();
            if (FormMgrTag* tabs = GetAccntTabs(form)) LayOutAccntOpeningBalance(tabs, *this);
            return clickGoOn;
        default:
            return clickGoOn;
    }
}

bool CAccnt::IsEditDataDirty(void* editState) {
    // Changed attributes are decisive by themselves; the comparison of the records below need not
    // notice them.
    if (Loaded() && Loaded()->attributes.AttributesNeedToBeSaved()) return true;
    auto* before = static_cast<CAccnt*>(GetWritableOldEditData());
    // The comparison needs both records. If either cannot be had, the plain dirty mark decides.
    if (!before || !ReadFromDisk() || !before->ReadFromDisk()) return IsDirty();
    // The box has no say in whether the element counts as dirty.
    if (GetIsSubAccnt() != before->GetIsSubAccnt()) return true;
    if (IsNew()) {
        // The type that a new account is given, and what came with it, is no edit.
        AccntType mine(*Loaded());
        // The copy borrows the old type and tax line, so these two cannot make a difference. A new
        // account whose type alone was switched compares as equal and is not dirty; once a name is
        // typed as well, the records differ and it is.
        mine.type = before->Loaded()->type;
        mine.taxLineID = before->Loaded()->taxLineID;
        // Both conditions are needed: the mark alone may come from the given type, and a
        // difference without the mark is not taken for an edit.
        if (IsDirty() && !(mine == *before->Loaded())) return true;
    } else {
        // Online settings are compared only when both records hold them.
        if (Loaded()->onlineInfoRead) before->TakeOverOnlineInfo();
        if (TreeElement::IsEditDataDirty(editState)) return true;
    }
    // Reached only when no real difference was found. The mark is taken away, so that an untouched
    // account is not due for writing.
    ClearNeedsToBeWritten();
    return false;
}

void CAccnt::PrepareForNext(FormWinTag* form, int savedRecNum, short view) {
    // No account was saved, so there is no type to carry over.
    if (savedRecNum == 0) return;
    // The next account starts with the type of the one just saved. If that is still newRecNum, it
    // cannot be read from the file, and the view stands in: view 3 gives type 2, as views are
    // numbered one above the types.
    SetType(savedRecNum == newRecNum ? static_cast<AccntTypeType>(view - 1)
                                     : CAccnt(savedRecNum, featurePlain).GetType(),
            nobody);
    InitializeListData();
    AccntFormSetupForType(form, *this);
}

// A new account typed into a field: "1000 Checking", or only a name.
bool CAccnt::SetupOrvaAdd(char* text, short view, std::int64_t above, EdListAddNewMiscData*) {
    std::string name = text;
    // Without account numbers in use, the whole text is the name, even if it starts with digits.
    if (PrefGetPrefHandleRef()->GetUseANumbers()) {
        if (FindAccntSep(text) && SkipAccntSep(text)) {
            name = SkipAccntSep(text);
        } else {
            constexpr std::size_t longestNumber = sizeof(AccntFields::number) - 1;
            std::size_t length = 0;
            // Takes digits, and hyphens after the first character, up to what the field holds. In
            // "1000 Checking" the space ends the count at 4; the number becomes "1000", and
            // "Checking" is left as the name.
            while (length < longestNumber &&
                   (std::isdigit(static_cast<unsigned char>(text[length])) ||
                    (length > 0 && text[length] == '-'))) {
                ++length;
            }
            if (length > 0) {
                char number[sizeof(AccntFields::number)];
                StoreText(number, name.substr(0, length).c_str());
                // A number that is refused ends the attempt before type and name are set.
                if (!TakenOrTold(*this, {SetNumber(number, nobody)})) return false;
                const char* rest = text + length;
                // Digits beyond the longest number are dropped and do not slip into the name. If
                // the field held seven, "12345678 Cash" would give the number 1234567 and the name
                // "Cash".
                rest += std::strspn(rest, "0123456789");
                name = rest + std::strspn(rest, " ");
            }
        }
    }
    SetTypeFromView(view);
    return TakeTypedName(*this, name.c_str(), sizeof(Record::name) - 1,
                         ListData::Pointer<const CAbstractEdListElement>(above));
}

namespace {

void ShowAttachments(const CAccnt& account, const char* source) {
    // The outcome is only logged, so neither the double click nor the button learns of a failure.
    ExecuteCommandInCurrentContext(
        "ovw:el_attachment?ListType=Accounts&Src=" + std::string(source) +
        "&RecordNumber=" + std::to_string(account.GetRecNum()))
        .LogFailure();
}

}  // namespace

short CAccnt::DoubleClick(void*, FOListColIdType* column) {
    constexpr short attachments = 25;
    // The column may be null; that counts like a click on any other column and opens the report.
    if (column && column->m_field == attachments) {
        ShowAttachments(*this, "Column");
    } else {
        GetList()->Send(ELMSG_ORVA_REPORT, GetView(), this);
    }
    return -1;
}

void CAccnt::UserAction(short action, FormWinTag*) {
    constexpr short attach = 15053;
    if (action == attach) ShowAttachments(*this, "Button");
}

void CAccnt::SetPopMenuState(SetMenuStateTag* state, short) {
    // Reconciliation has its say first. If the state is marked to be skipped after that, the menu
    // stays as it is.
    ReconSetReconMenuItemState(state);
    if (state->m_skip) return;
    const bool isOwn = state->m_info && state->m_info->m_ownMenu;
    const bool isEditPopup = state->m_context == SetMenuStateTag::editPopup;
    HMENU menu = nullptr;
    // FindMenu sets `menu`, which is used only when the answer is true.
    const bool offersEdits = state->FindMenu(isOwn, menu);
    if (offersEdits) GlueEnableMenuItem(menu, menuNew);
    // New needs no account, but the other commands act on one that is in the file.
    if (offersEdits && IsNotNew()) {
        for (const int command : {menuEdit, menuDelete, menuUse, menuAttach, menuAddSubaccount}) {
            GlueEnableMenuItem(menu, command);
        }
        if (isEditPopup) GlueEnableMenuItem(menu, menuUseFromPopup);
    }
    if (isEditPopup && state->m_info) OfferImport(*state->m_info, importAccounts);

    constexpr short activitiesMenu = 10;
    const bool isReportsPopup = state->m_context == SetMenuStateTag::reportsPopup;
    const bool offersRegister = !state->m_menu || isOwn || isReportsPopup ||
                                state->m_menuId == MenuGetEditOffset() ||
                                state->m_menuId == activitiesMenu;
    // In the reports popup the item is set either way, and so greyed when the account has no
    // register. In the other menus it is touched only for an account that has one.
    if (offersRegister && IsNotNew() && (HasRegister(*this) || isReportsPopup)) {
        GlueEnableMenuItem(state->m_menu, menuRegister, HasRegister(*this));
    }
    SetPopElfReportsMenuState(state, *this, true);
}

ResultCode CAccnt::SetPennaroAccntType(AccntTypeType type, CBFunctor0) {
    if (!MayChange()) return ListResult::noWriteLock;
    // A change to receivable or payable is let through although it is reported: the type is
    // stored, and the code goes back to the caller. Any other failure stops here with the old type
    // in place.
    const ResultCode result = ValidateType(type);
    if (Result::Failed(result) && result != AccntResult::typeToReceivableOrPayable) return result;
    // The right to see a bank's register goes when the new type is saved.
    const ResultCode stored = Write(placeOfType.With(FieldPlace::silent), type);
    short line = 0;
    // The default tax line belongs to the new type, so it is set only after the type was stored.
    if (!Result::Failed(stored) && GetDefaultTaxLineAssignment(line)) {
        SetTaxLineID_PostValidation(line);
    }
    // A failure to store outranks what the validation had to say.
    return Result::Failed(stored) ? stored : result;
}
