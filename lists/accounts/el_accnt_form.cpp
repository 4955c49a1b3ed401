// The edit form of an account: a main window with the type, the number and two tabs. Which fields
// the general tab shows follows from the account's type, the preferences and what the account has.
#include <array>

#include "lists/accounts/el_accnt.h"
#include "lists/accounts/el_accnt_objects.h"
#include "lists/currency/home_currency.h"
#include "platform/basekit/ops.h"
#include "platform/choicebook/current_prefs.h"
#include "platform/commandhub/command.h"
#include "platform/commandhub/one_time_messages.h"
#include "platform/formsmith/accessibility.h"
#include "platform/formsmith/amount_field.h"
#include "platform/formsmith/object_texts.h"
#include "platform/formsmith/sub_form.h"
#include "platform/formsmith/tabs.h"
#include "platform/rollbook/edit_form.h"
#include "platform/seedbank/tax_lines.h"
#include "platform/toolbench/seedbank_cached_values.h"
#include "platform/toolbench/tax_ids.h"

using namespace AccntForm;
using namespace OvEnumerations;

namespace {

const CBFunctor0 nobody;

constexpr std::array<short, 4> checkOrderObjects{171, 172, reorderField, orderChecksBox};

constexpr int formTexts = 10700;
// Given as the answer to formDropListWidth for the tax line field by both the tab page and the
// sub-form around it.
constexpr int taxLinesWidth = 340;

// OpenAccntForm attaches the account to the tabs' sub-form, and AccntEditSubFormProc hands it on
// to the pages. The cast is unchecked, so nothing but a CAccnt may be attached there.
CAccnt* AccountOf(const FormMgrTag* page) { return static_cast<CAccnt*>(SubFormGetRefCon(page)); }

bool IsProfitOrLoss(const CAccnt& account) {
    return DoAccntTypesMatch(account.GetType(), ACCNT_PROFIT_AND_LOSS);
}

bool IsForeignOpeningBalanceAccnt(const CAccnt& account) {
    return account.AccntHasTargets() && UsesCurrencies() && account.IsForeignCurrency();
}

// The foreign case has to be asked first: a bank account in a foreign currency that already has
// targets gets the topic on changing the balance, not the one on entering it for a bank.
const char* GetOpeningBalanceHelpID(const CAccnt& account) {
    if (IsForeignOpeningBalanceAccnt(account)) return "HAP_CHANGE_FOREIGN_OPEN_BALANCE";
    switch (account.GetType()) {
        case ACCNT_BANK:
            return "HAP_COA_ENTER_OPENING_BALANCE_BANK";
        case ACCNT_FIXED_ASSET:
            return "HAP_COA_ENTER_OPEN_BAL_FIXED_ASSET";
        case ACCNT_CREDIT_CARD:
            return "HAP_COA_ENTER_OPEN_BAL_CREDIT_CARD";
        default:
            return "HAP_COA_ENTER_OPEN_BAL_OTHER_ACCT_TYPES";
    }
}

// Parts of the layout.

void ShowLink(FormMgrTag* page, bool shown, short link, short button) {
    // The link and the button do the same job, and at most one of them is visible: the button when
    // accessibility is on, the link otherwise. Callers therefore have to treat both object numbers
    // alike when they are clicked.
    Show(page, shown && !GlueIsAccessibiltyEnabled(), link);
    Show(page, shown && GlueIsAccessibiltyEnabled(), button);
}

// A field follows the box before it, which another module may have disabled for good.
void EnableBehindBox(FormMgrTag* page, short box, bool isTicked, short field) {
    const FormObjTag* before = page->Find(box);
    // A box that isn't on the page counts as disabled, so its field is disabled as well.
    Enable(page, isTicked && before && before->enabled, field);
}

void LayOutClass(FormMgrTag* page, const CAccnt& account) {
    const PrefsTag& preferences = Preferences();
    Show(page,
         IsProfitOrLoss(account) && preferences.GetUseClasses() && preferences.GetAssignClasses() &&
             !preferences.GetAssignClassesSpec(),
         classLabel, classField);
}

void LayOutInactiveBox(FormWinTag* form, const CAccnt& account) {
    Show(form, account.IsNotNew(), inactiveBox);
    // The cast is needed because the question can't be asked of a const account, while the layout
    // functions that call this have one.
    Enable(form, !const_cast<CAccnt&>(account).InactiveEditCheckboxNotAllowed(account.GetView()),
           inactiveBox);
    Refresh(form, inactiveBox);
}

// Checks can be ordered for accounts in the home currency, bank feeds set up for those in dollars.
void FollowCurrency(FormMgrTag* page, const CAccnt& account) {
    // Without currencies the first test already enables the check objects. The bank feeds button
    // belongs to the main window, not to the tab page, which is why the next call goes to
    // page->window.
    Enable(page, !UsesCurrencies() || !account.IsForeignCurrency(), checkOrderObjects);
    Enable(&page->window, account.IsAccountTypeOnlineCapable() && account.IsUSDCurrency(),
           bankFeedsButton);
}

void LayOutOnlineTab(FormMgrTag* page, const CAccnt& account) {
    constexpr int onlineBanking = 69;  // a feature of the application
    const bool shown = account.GetShowOnlineTab() && FeaturePermissionAvailable(onlineBanking, 0);
    Enable(page, shown, onlineTab);
    // The frame takes the place of the tab's contents: it is visible exactly when the tab is
    // disabled.
    Show(page, !shown, onlineFrame);
}

// Each of the two numbers has an edit field and a fixed text, of which the text wins when the
// account is online and the online number isn't empty. An online bank account with an account
// number but no routing number thus shows the former as text and the latter as a field.
void LayOutBankNumbers(FormMgrTag* page, const CAccnt& account) {
    const AccntTypeType type = account.GetType();
    const bool hasRouting = type == ACCNT_BANK || type == ACCNT_OTHER_CURRENT_LIABILITY;
    const bool isOnline = account.GetOnlineEnabled(false);
    const bool onlineRouting = hasRouting && isOnline && *account.GetOnlineRoutingNum();
    Show(page, hasRouting, routingLabel);
    Show(page, hasRouting && !onlineRouting, routingField);
    Show(page, onlineRouting, onlineRoutingText, routingHelp);
    if (onlineRouting) FormWinSetObjTitle(page, onlineRoutingText, account.GetOnlineRoutingNum());

    const bool onlineNumber =
        account.IsAccountTypeOnlineCapable() && isOnline && *account.GetOnlineAccntNum();
    Show(page, !onlineNumber, bankNumField);
    Show(page, onlineNumber, onlineNumberText, bankNumHelp);
    if (onlineNumber) FormWinSetObjTitle(page, onlineNumberText, account.GetOnlineAccntNum());

    constexpr int bankNumber = 13, cardNumber = 14, note = 16, accountNumber = 17;
    // Types that none of the tests below name, such as income, keep the caption for a note.
    int title = note;
    if (type == ACCNT_BANK) title = bankNumber;
    if (type == ACCNT_CREDIT_CARD) title = cardNumber;
    if (type == ACCNT_OTHER_CURRENT_ASSET || type == ACCNT_OTHER_ASSET ||
        type == ACCNT_OTHER_CURRENT_LIABILITY || type == ACCNT_LONG_TERM_LIABILITY) {
        title = accountNumber;
    }
    FormWinSetObjTitle(page, bankNumLabel, Text(Strings::captions, title).c_str());
    Refresh(page, bankNumField);
}

void LayOutReimbursement(FormMgrTag* page, const CAccnt& account) {
    // A view of the account list is numbered one above the type it shows, as for the parent field
    // in AccntFormSetupForType.
    constexpr short incomeAccounts = ACCNT_INCOME + 1;
    const bool shown = DoAccntTypesMatch(account.GetType(), ACCNT_ALL_EXPENSES) &&
                       Preferences().GetTrackReimbAccnts();
    Show(page, shown, reimbBox, reimbField);
    // The field can be used when the box is both ticked and enabled. That is why this function
    // runs again after each click on the box.
    EnableBehindBox(page, reimbBox, account.GetIsReimb(), reimbField);
    FOEditSetDefaultView(page->Find(reimbField), incomeAccounts);
    Refresh(page, reimbBox, reimbField);
}

void LayOutTaxLine(FormMgrTag* page, const CAccnt& account) {
    // Accounts that don't post have no tax line, and for the others the tax IDs must be ready
    // before the field is offered.
    const bool shown = account.GetType() != ACCNT_NON_POSTING && GetTaxIDPtr()->IsReady();
    Show(page, shown, taxLineLabel, taxLineField);
    ShowLink(page, shown, taxLineHelp, taxLineHelpButton);
    Refresh(page, taxLineField);
}

void LayOutTaxCode(FormMgrTag* page, const CAccnt& account) {
    Show(page,
         Preferences().GetSalesTaxEnabled() && SeedbankCachedValues::UsingExtendedTaxModel() &&
             account.CanHaveTaxCodes(),
         taxCodeLabel, taxCodeField);
    Refresh(page, taxCodeField);
}

// It was entered in the currency before.
void DropOpeningBalance(CAccnt& account) {
    account.SetBalance(neverEntered, nobody);
    account.SetBalDate(NullDate, nobody);
    account.SetExchangeRate(0);
}

// A new sub-account is kept in the currency of its parent. Answers whether the account is one.
bool FollowParentCurrency(CAccnt& account) {
    if (!account.IsNew() || !account.GetIsSubAccnt() || !account.HasAParent()) return false;
    const CAccnt& parent = account.GetParent();
    // Leaving here keeps an opening balance that was already entered. It is dropped below only
    // when the currency really changes, since the amount would otherwise be read in the wrong
    // currency.
    if (account.HasSameCurrency(parent)) return true;
    // A parent without a valid currency is taken to be in the default one, so the sub-account gets
    // the default too.
    if (parent.GetCurrency().IsValid()) {
        account.SetCurrency(parent.GetCurrency(), nobody);
    } else {
        account.SetDefaultCurrency();
    }
    DropOpeningBalance(account);
    return true;
}

// The states decide what the opening balance area shows. Without targets, the balance stored in
// the account tells notEntered from entered; once there are targets, the balance is to be found in
// the register, and the currency decides whether the button can still be used.
enum OpeningState { cantHaveOne, notEntered, entered, inRegister, inForeignRegister };

OpeningState GetOpeningState(const CAccnt& account) {
    if (!account.IsBalSheet() || account.IsSpecial(SPECIAL_UNDEPOSITED) ||
        account.IsSpecial(SPECIAL_OPENING_BALANCES) || account.IsSalesTaxAccount()) {
        return cantHaveOne;
    }
    // The balance is looked at only for accounts without targets. An account with targets is never
    // notEntered, even if its balance is zero.
    if (!account.AccntHasTargets()) return account.GetBalance().IsZero() ? notEntered : entered;
    return IsForeignOpeningBalanceAccnt(account) ? inForeignRegister : inRegister;
}

std::string FormText(int entry) {
    // The text is copied into a std::string before the temporary TString goes away at the end of
    // the statement.
    return Util::TString(GetOVListsInstance(), formTexts, entry).c_str();
}

std::string GetOpeningHelpText(const CAccnt& account) {
    constexpr int shouldI = 3, howToChangeForeign = 8;
    return FormText(IsForeignOpeningBalanceAccnt(account) ? howToChangeForeign : shouldI);
}

}  // namespace

void ShowAccntHelp(const char* topic) {
    // A failure is just logged, so help that can't be opened doesn't interrupt the editing of the
    // account. The topic goes into the command as it stands.
    ExecuteCommandInCurrentContext(std::string("ovw:ovhelp?action=show&hapid=") + topic +
                                   "&scope=topic&mode=default")
        .LogFailure();
}

// The result can be null when the tabs aren't there, so callers test it before they lay out a
// page.
FormMgrTag* GetAccntTabs(FormWinTag* form) {
    return SubFormGetFormMgrHandle(FormWinGetObjHandle(form, tabsForm));
}

// Brings the whole area in line with the state and can be called again at any time. For notEntered
// there is the button to enter a balance and the help; for entered, the button, the amount and the
// date; for inRegister, the button to change it and a note; for inForeignRegister, the button is
// disabled and the help explains how to go about it.
void LayOutAccntOpeningBalance(FormMgrTag* page, const CAccnt& account) {
    constexpr int enterIt = 1, changeIt = 2;
    const OpeningState state = GetOpeningState(account);
    const bool hasTransactions = state == inRegister || state == inForeignRegister;
    Show(page, state != cantHaveOne, openingButton);
    Enable(page, state != inForeignRegister, openingButton);
    FormWinSetObjTitle(page, openingButton, FormText(hasTransactions ? changeIt : enterIt).c_str());
    Show(page, state == entered, balanceField, asOfLabel, dateField);
    ShowLink(page, state == notEntered || state == inForeignRegister, openingHelp,
             openingHelpButton);
    for (const short help : {openingHelp, openingHelpButton}) {
        FormWinSetObjTitle(page, help, GetOpeningHelpText(account).c_str());
    }
    Show(page, state == inRegister, balanceInRegisterText);
    Refresh(page, balanceField, dateField);
}

// The account isn't const here because a new sub-account may take over its parent's currency.
// FollowParentCurrency has to stay first in the condition for isFixed, or a true test before it
// would skip that change. The opening balance and the check objects are laid out afterwards
// because both depend on the currency that results.
void LayOutAccntCurrency(FormMgrTag* page, CAccnt& account) {
    const bool shown = UsesCurrencies() && account.IsAccountTypeMultiCurrencyCapable();
    Show(page, shown, currencyLabel, currencyField);
    // When the field is hidden, the opening balance isn't laid out here either, so
    // AccntFormSetupForType does that itself beforehand.
    if (!shown) return;
    // Its sub-accounts would follow it, and a bank goes on sending dollars.
    const bool isFixed = FollowParentCurrency(account) ||
                         (account.IsNotNew() && account.AccntHasTargets()) ||
                         (account.GetOnlineEnabled(true) && account.IsUSDCurrency());
    Enable(page, !isFixed, currencyField);
    if (FormObjTag* field = page->Find(currencyField)) SetStdCurrencyDropdownBehavior(field);
    Refresh(page, currencyField);
    LayOutAccntOpeningBalance(page, account);
    FollowCurrency(page, account);
}

void AccntFormInitMain(FormWinTag* form, const CAccnt& account) {
    constexpr int saveAndClose = 4, saveAndNew = 5;
    // Special accounts and tax accounts have to keep their type.
    if (account.GetSpecial() != SPECIAL_NONE || account.GetIsTaxAccount()) {
        FormWinDisableObj(form, typeField);
    }
    Show(form, Preferences().GetUseANumbers(), numberLabel, numberField);
    if (FormMgrTag* tabs = GetAccntTabs(form)) LayOutClass(tabs, account);
    LayOutInactiveBox(form, account);
    FormWinSetObjTitle(form, buttonOK, FormText(saveAndClose).c_str());
    FormWinSetObjTitle(form, buttonNext, FormText(saveAndNew).c_str());
    // Saving and starting another account is offered for new accounts only, and not in a modal
    // window.
    Show(form, account.IsNew() && !FormWinIsModal(form), buttonNext);
}

// Lays out everything that depends on the type, so it has to run whenever the type changes, and
// SetAccntFormTitle runs it for the first display. LayOutAccntCurrency comes last: it may change
// the currency and drop the opening balance, and then lays out again what depends on them.
void AccntFormSetupForType(FormWinTag* form, CAccnt& account) {
    const AccntTypeType type = account.GetType();
    Show(form,
         !account.GetShowOnlineTab() && account.IsNotNew() &&
             account.IsAccountTypeOnlineCapable() && account.IsUSDCurrency(),
         bankFeedsButton);
    FormMgrTag* page = GetAccntTabs(form);
    if (!page) return;
    LayOutClass(page, account);
    // Limits the choice of parents to the view for this type; a type numbered 3 would give view 4.
    FOEditChangeView(page->Find(parentField), static_cast<short>(type + 1), 0);
    LayOutOnlineTab(page, account);
    Show(page, type == ACCNT_BANK, checkOrderObjects);
    ShowLink(page, type == ACCNT_BANK, checksHelp, checksHelpButton);
    // LayOutAccntCurrency does this too, but not when the currency field is hidden, so a bank
    // account needs the call here.
    if (type == ACCNT_BANK) FollowCurrency(page, account);
    LayOutBankNumbers(page, account);
    LayOutReimbursement(page, account);
    LayOutTaxLine(page, account);
    LayOutAccntOpeningBalance(page, account);
    LayOutTaxCode(page, account);
    const bool hasIndustry = account.IsNew() && Preferences().GetStarterIndustryID() != 0;
    Show(page, hasIndustry, examplesButton);
    // The button stays visible but disabled when the industry has no examples for this account, so
    // it doesn't come and go as the user tries out types.
    Enable(page, hasIndustry && HasAccntExamples(account), examplesButton);
    Show(page, false, parentNameLabel, parentName);
    Show(page, type != ACCNT_NON_POSTING, isSubBox, parentField);
    EnableBehindBox(page, isSubBox, account.GetIsSubAccnt(), parentField);
    LayOutAccntCurrency(page, account);
}

void AccntFormHiddenFlagChanged(FormWinTag* form, const CAccnt& account) {
    // Becoming inactive lays out the box anew, including the question whether it may be changed.
    // On the way back, an account with a parent simply gets the box enabled, so that it can be
    // made inactive again.
    if (account.GetIsHidden()) return LayOutInactiveBox(form, account);
    if (account.HasAParent()) FormWinEnableObj(form, inactiveBox);
    Refresh(form, inactiveBox);
}

void AccntFormPrefsChanged(FormWinTag* form, const PrefsTag& before, const PrefsTag& now,
                           CAccnt& account) {
    FormMgrTag* page = GetAccntTabs(form);
    if (!page) return;
    // True if at least one of the given getters answers differently for the two sets of
    // preferences.
    const auto changed = [&](auto... getters) {
        return (((before.*getters)() != (now.*getters)()) || ...);
    };
    if (changed(&PrefsTag::GetUseANumbers)) {
        Show(form, now.GetUseANumbers(), numberLabel, numberField);
    }
    if (changed(&PrefsTag::GetTrackReimbAccnts, &PrefsTag::GetVatEnabled)) {
        // This function and LayOutClass read Preferences() instead of now, so the new preferences
        // must already be in force when this is called.
        LayOutReimbursement(page, account);
    }
    if (changed(&PrefsTag::GetUseClasses, &PrefsTag::GetAssignClasses,
                &PrefsTag::GetAssignClassesSpec)) {
        LayOutClass(page, account);
    }
    if (AreCurrenciesChanged(before, now)) LayOutAccntCurrency(page, account);
    // The lines of another tax form are other lines.
    if (!changed(&PrefsTag::GetCountry, &PrefsTag::GetIncomeTaxForm) ||
        !account.AcquireWriteLock()) {
        return;
    }
    // The write lock has been acquired by this point; without it the account and its list stay as
    // they were. The old line is cleared before the new list goes in, because its number belongs
    // to the other form.
    account.SetTaxLineID(taxLineUnassigned, nobody);
    FormMgrSetObjPickListHandle(page, taxLineField, AccntBuildTaxLinePickList(taxLineUnassigned));
    LayOutTaxLine(page, account);
}

namespace {

void ChangeCurrency(FormMgrTag* page, CAccnt& account) {
    constexpr int enterAgain = 279;
    // An account with targets has its opening balance in the register, and one whose balance was
    // never set has nothing to lose, so neither leads to a question.
    if (!account.AccntHasTargets() && !account.GetBalance().IsNeverSet()) {
        const bool again = OVConfirmMsgO("", Text(Strings::formQuestions, enterAgain).c_str());
        // The amount goes whatever the answer was, since it was meant in the old currency. It has
        // to go before the button is clicked for the user, so that entry starts without it. If the
        // user declines, the area is just laid out again.
        DropOpeningBalance(account);
        if (again) {
            account.FormButtonClick(&page->window, openingButton, 0);
        } else {
            LayOutAccntOpeningBalance(page, account);
        }
    }
    FollowCurrency(page, account);
}

// Called after the account has taken the new value, so each case reads the account and not the
// field. What depends on the changed field is then adjusted and drawn again.
std::int64_t GeneralInfoTabFieldDataChanged(FormMgrTag* page, CAccnt& account, short field) {
    constexpr int retainedEarningsAreNotTaxed = 2057;
    FormWinTag* form = &page->window;
    switch (field) {
        case isSubBox: {
            const CAccnt& parent = account.GetParent();
            EnableBehindBox(page, isSubBox, account.GetIsSubAccnt(), parentField);
            // An active account can't be placed under an inactive parent, so it becomes inactive
            // as well. This comes before LayOutInactiveBox, which shows the result.
            if (account.GetIsSubAccnt() && parent.IsValid() && parent.GetIsHidden()) {
                account.SetIsHidden(true, nobody);
            }
            Refresh(page, isSubBox, parentField);
            LayOutInactiveBox(form, account);
            LayOutAccntCurrency(page, account);
            break;
        }
        case parentField:
            account.SetHiddenField(form);
            // Another parent can mean another currency for a new sub-account.
            LayOutAccntCurrency(page, account);
            break;
        case taxLineField:
            // The message stands last in the condition, so it appears only for a real tax line,
            // not for the unassigned or not taxed ones. If it answers false, the line from before
            // the edit is restored, or unassigned if there is no earlier data.
            if (account.IsSpecial(SPECIAL_RETAINED_EARNINGS) &&
                account.GetTaxLineID() != taxLineUnassigned &&
                account.GetTaxLineID() != taxLineNotTaxed &&
                !OneTimeMessage(nullptr, retainedEarningsAreNotTaxed, nullptr, nullptr)) {
                const auto* before = static_cast<const CAccnt*>(account.GetOldEditData());
                account.SetTaxLineID(before ? before->GetTaxLineID() : taxLineUnassigned, nobody);
                Refresh(page, taxLineField);
            }
            break;
        case reimbBox:
            LayOutReimbursement(page, account);
            // Unticking the box also clears the account chosen behind it, by setting the empty one
            // with record 0; otherwise the choice would be kept unseen.
            if (!account.GetIsReimb()) account.SetReimbAccnt(CAccnt(0, featurePlain), nobody);
            break;
        case currencyField:
            ChangeCurrency(page, account);
            break;
        default:
            break;
    }
    return 0;
}

bool GeneralInfoTabSetup(FormMgrTag* page, CAccnt& account) {
    auto taxLines = AccntBuildTaxLinePickList(account.GetTaxLineID());
    // Ties each object of the page to a value of the account, which must therefore outlive the
    // page. The number format of the balance is asked for by a function instead of being passed
    // once, so that it can follow a change of currency.
    const bool bound = SubFormSetOffsets(
        page, GetOVListsInstance(), generalSubForm, generalSubForm,
        {{parentName, account.SubAccountParentNameBinder()},
         {nameField, account.ListNameBinder()},
         {isSubBox, account.IsSubAccountBinder()},
         {parentField, account.ParentBinder()},
         {classField, account.ClassBinder()},
         {currencyField, account.CurrencyBinder()},
         {descriptionField, account.DescriptionBinder()},
         {bankNumField, account.BankNumBinder()},
         {routingField, account.RoutingNumberBinder()},
         {taxLineField, account.TaxLineIDBinder(), std::move(taxLines)},
         {taxCodeField, account.TaxCodeBinder()},
         EnterInCurrency({balanceField, account.BalanceBinder()},
                         [&account] { return account.GetCurrency().GetNumberFormat(); }),
         {dateField, account.BalanceDateBinder()},
         {reimbBox, account.IsReimbBinder()},
         {reimbField, account.ReimbAccountBinder()},
         {reorderField, account.CheckReorderNumberBinder()},
         {orderChecksBox, account.CheckOrderFlagBinder()}});
    // Other modules can refuse an action for this account. The box is then disabled along with its
    // field, and that matters later: EnableBehindBox looks at the box, so laying out the page
    // again doesn't enable the field.
    const auto isAllowed = [&](ApproveDataEdListElement::Action action) {
        return ApproveDataEdListElement{action, &account}.ApproveAll().Succeeded();
    };
    if (!isAllowed(ApproveDataEdListElement::changeReimbursement)) {
        Enable(page, false, reimbBox, reimbField);
    }
    if (!isAllowed(ApproveDataEdListElement::changeParent)) {
        Enable(page, false, isSubBox, parentField);
    }
    return bound;
}

std::int64_t GeneralInfoTabFormProc(FormMgrTag* page, FormEventType event, FormObjTag* object,
                                    short objectId, std::int64_t lData1, std::int64_t) {
    CAccnt& account = *AccountOf(page);
    switch (event) {
        case formClicked:
            switch (objectId) {
                case checksHelp:
                case checksHelpButton:
                    ShowAccntHelp("HAP_ORDER_CHECKS");
                    return 0;
                case taxLineHelp:
                case taxLineHelpButton:
                    ShowAccntHelp("HAP_COA_FIELD_TAX_LINE_MAPPING");
                    return 0;
                case bankNumHelp:
                    ShowAccntHelp("HAP_OLB_CHANGE_BANK_ACCT_NO");
                    return 0;
                case routingHelp:
                    ShowAccntHelp("HAP_OLB_CHANGE_ROUTING_NO");
                    return 0;
                case openingHelp:
                case openingHelpButton:
                    ShowAccntHelp(GetOpeningBalanceHelpID(account));
                    return 1;
                default:
                    // Buttons that aren't help are left to the account, among them the one for the
                    // opening balance.
                    return account.FormButtonClick(&page->window, objectId, 0);
            }
        case formGetStaticText:
            // For this event lData1 is the address of the text to fill in. The text depends on the
            // account's currency, so it is fetched on request.
            if (objectId == openingHelp || objectId == openingHelpButton) {
                *ListData::Pointer<FormStaticText>(lData1) = {"Default",
                                                              GetOpeningHelpText(account), ""};
            }
            return 1;
        case formDataChanged:
            return GeneralInfoTabFieldDataChanged(page, account, objectId);
        case subFormFirstField:
            return nameField;
        case formDropListWidth:
            return objectId == taxLineField ? taxLinesWidth : 0;
        case subFormSetUp:
            // The form expects zero for success, so the result of the setup is turned around.
            return !GeneralInfoTabSetup(page, account);
        case formFieldRefused:
            account.OnValidateFieldFailed(objectId, object, static_cast<ResultCode>(lData1),
                                          &page->window);
            return 0;
        default:
            return 0;
    }
}

// Names the procedure that will run the chosen tab. For a kind other than 0 it answers 0 and
// leaves the procedure untouched.
std::int64_t AccntTabSelectProc(FormMgrTag*, short kind, short tab, SubFormProcedure* procedure) {
    if (kind != 0) return 0;
    if (tab == generalTab) *procedure = GeneralInfoTabFormProc;
    if (tab == onlineTab) *procedure = OnlineTabFormProc;
    return 1;
}

std::int64_t AccntEditSubFormProc(FormMgrTag* subForm, FormEventType event, FormObjTag* object,
                                  short objectId, std::int64_t lData1, std::int64_t) {
    switch (event) {
        case subFormFirstField:
            return nameField;
        case formDropListWidth:
            return objectId == taxLineField ? taxLinesWidth : 0;
        // Passing on its own reference here is what lets AccountOf find the account from within a
        // tab. As on the page, zero means success.
        case subFormSetUp:
            return !SubFormSetOffsets(subForm, GetOVListsInstance(), tabsSubForm, tabsSubForm,
                                      {{tabStrip, AccntTabSelectProc, SubFormGetRefCon(subForm)}});
        case formFieldRefused:
            AccountOf(subForm)->OnValidateFieldFailed(
                objectId, object, static_cast<ResultCode>(lData1), &subForm->window);
            return 0;
        default:
            return 0;
    }
}

}  // namespace

// The element must be a CAccnt, and it has to live as long as the window, which keeps bindings and
// a pointer to it. Null is returned without opening a window if the list of types can't be built.
FormWinTag* OpenAccntForm(EdListEditData* edit, FormWinTag* parent, bool modal) {
    auto& account = static_cast<CAccnt&>(*edit->element);
    CNotify<CNotifyDataEdListUI>::NotifyAll({&account});
    // The second argument narrows the list to the account's present type when the account demands
    // it; -1 stands for no such limit.
    auto types = BuildTypePickList(account.GetType() == ACCNT_NON_POSTING,
                                   account.IsLimitListToSizeOfOne() ? account.GetType() : -1);
    if (!types) return nullptr;
    const short form = CAccnt::info.form;
    return FormWinMultiPosCreate(GetOVListsInstance(), form, form, EdListEditProc,
                                 account.GetDiskDataPtr(), account.GetRecNum(), parent, edit, modal,
                                 {{typeField, account.AccountTypeBinder(), std::move(types)},
                                  {numberField, account.AccountNumberBinder()},
                                  {tabsForm, AccntEditSubFormProc, &account},
                                  {inactiveBox, account.IsHiddenBinder()}});
}

void SetAccntFormTitle(FormWinTag* form, bool keepsTypes) {
    constexpr int brandingIsMissing = 955;
    auto* account = static_cast<CAccnt*>(EdListGetFormElement(form));
    if (!account) return;
    // Must come before AccntFormSetupForType at the end, whose layout shows the online account and
    // routing numbers.
    if (account->GetOnlineEnabled(false) || account->GetShowOnlineTab()) account->ReadOnlineInfo();
    if (account->GetShowOnlineTab() && IsBrandingNecessary()) OVWarnMsgO(brandingIsMissing);
    const ListText& title = account->IsNew() ? CAccnt::info.newTitle : CAccnt::info.editTitle;
    FormWinSetTitle(form, title.Get(Strings::formTitles).c_str());
    // With keepsTypes the list from OpenAccntForm stays, including its possible limit to one type.
    // Otherwise it is replaced by one without that limit.
    if (!keepsTypes) {
        FormMgrSetObjPickListHandle(form, typeField,
                                    BuildTypePickList(account->GetType() == ACCNT_NON_POSTING, -1));
    }
    Enable(form, account->GetSpecial() == SPECIAL_NONE && !IsSharedWithOtherCompanies(*account),
           typeField);
    FormMgrTag* tabs = GetAccntTabs(form);
    // Without the tabs the title and the type field are already right, and the rest is skipped.
    if (!Util::Ops::Verify(tabs, "hSubFormMgr")) return;
    FOSubTabSetActiveTab(tabs->Find(tabStrip), generalTab, 0);
    AccntFormSetupForType(form, *account);
}
