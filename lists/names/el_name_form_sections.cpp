/*
 * Prepares the sections of a name's form whose visibility and enabling depend on the name, the
 * preferences and the person's rights. The balance and currency functions read the name that
 * belongs to the form, while the sales tax function is told by its caller whether tax is on. The
 * pick list of sales tax returns and the currency dialog stand apart from these. The dialog gets
 * its texts through a request that its procedure reads back from the form, and it writes the
 * choice into the caller's currency.
 */
#include "lists/names/el_name_form_sections.h"

#include "lists/currency/home_currency.h"
#include "lists/names/el_cname_edit_state.h"
#include "lists/names/el_cname_form.h"
#include "lists/names/el_name_form.h"
#include "lists/names/name_form_objects.h"
#include "platform/choicebook/current_prefs.h"
#include "platform/entryline/sales_tax_returns.h"
#include "platform/hostframe/rights.h"
#include "platform/seedbank/seedbank_access.h"
#include "platform/toolbench/seedbank_cached_values.h"

using namespace OvEnumerations;
using namespace NameForm;

namespace {

// Newness comes from the form's edit state, not from the name itself.
bool IsNewName(const FormWinTag* form) {
    return CName::GetNameEditStateFromFormWin(form)->edited.isNew;
}

// A vendor's balance is kept negative, and shown as what the company owes.
std::string GetBalanceText(const CName& name) {
    // Without the right to see balances the text is empty, so the field stays blank instead of
    // showing a zero.
    if (!PasswordShowBalances()) return "";
    const BalType balance = name.GetTotalEndingBal();
    // The format is that of the name's own currency. A vendor's -250.00 is shown as 250.00, while
    // a customer's 250.00 stays as it is.
    return name.GetCurrency().GetNumberFormat().GetText(
        name.GetType() == NAME_VENDOR ? BalNegate(balance) : balance);
}

// Lives on the stack of AskOrvaAddCurrency while the dialog runs. The procedure gets its address
// and may only read it.
struct OrvaAddRequest {
    std::string title, typedName, description;
    bool isJob;
};

std::int64_t OrvaAddCurrencyFormProc(FormWinTag* form, FormEventType event, FormObjTag*,
                                     short objectId, std::int64_t, std::int64_t) {
    enum : short { label = 101, choice, notFoundText, adviceText };
    // Entries without a number count on from the one before: cancel is 13, list is 16, choose is
    // 88. A new entry put in between would shift those after it.
    enum { add = 12, cancel, setUp, isNotIn, list, toAdd = 86, toThe, choose, currencyOf = 121 };
    const auto text = [](int entry) { return Text(Strings::questions, entry); };
    const auto title = [&](short object, const std::string& caption) {
        FormWinSetObjTitle(form, object, caption.c_str());
    };
    const auto& request = *static_cast<const OrvaAddRequest*>(FormWinGetRefCon(form));
    if (event == formCreated) {
        FormWinSetTitle(form, request.title.c_str());
        Util::TString caption;
        caption.Format(text(currencyOf).c_str(), request.description.c_str());
        title(label, caption.c_str());
        Util::TString name = request.typedName.c_str();
        // A lone ampersand in a caption marks an access key, so "A&B" has to become "A&&B" to be
        // shown as it was typed.
        name.ReplaceAll("&", "&&", Util::LetterCase::exact);
        // The pieces are joined without separators, so the spaces between them must be part of the
        // texts.
        title(notFoundText, name.c_str() + text(isNotIn) + request.description + text(list));
        if (!SeedbankCachedValues::UsingExtendedTaxModel()) {
            title(adviceText,
                  text(toAdd) + name.c_str() + text(toThe) + request.description + text(choose));
        }
    } else if (event == formReady) {
        // The currency of a job can't be chosen here, just as InitNameCurrencyFields locks the
        // field for jobs.
        Enable(form, !request.isJob, label, choice);
        title(buttonOK, text(add));
        title(setUpButton, text(setUp));
        title(buttonCancel, text(cancel));
        SetStdCurrencyDropdownBehavior(form->Find(choice));
        FormWinCenterWindow(form);
    }
    return event == formClicked && objectId == setUpButton ? clickClose : 0;
}

}  // namespace

// The first Enable may switch fields on; the steps after it only switch them off. Moved further
// down, it would undo what the foreign currency or a missing approval has locked.
void InitNameBalanceFields(FormWinTag* form) {
    constexpr int captions = 14429, opening = 2, current = 3, noneInForeignCurrency = 2090;
    constexpr short entry[] = {openingBalanceField, balanceDateLabel, balanceDateField,
                               openingBalanceNote};
    constexpr short cardObjects[] = {1368, 1253};
    CName& name = *CName::GetNameFromFormWin(form);
    const bool isNew = IsNewName(form);
    FormWinSetObjTitle(form, balanceLabel, Text(captions, isNew ? opening : current).c_str());
    Show(form, isNew, entry);
    Show(form, !isNew, currentBalanceNote, currentBalanceText);
    if (!isNew) FormWinSetObjTitle(form, currentBalanceText, GetBalanceText(name).c_str());
    // The preference matters for new names alone; for any other name the condition is true
    // whatever the preference says.
    Enable(form, !isNew || !PrefGetPrefHandle()->GetHideOpeningBalanceFields(), balanceLabel,
           entry);
    // An opening balance can only be entered in the home currency.
    const bool isForeign = !name.GetCurrency().IsHomeCurrency();
    // Set on each call, with an empty text for the home currency, so that the hint doesn't stay
    // when a foreign currency is changed back.
    FormMgrSetObjToolTip(FormWinGetMgrHandle(form), openingBalanceField,
                         isForeign ? OVMessage(noneInForeignCurrency).GetText().c_str() : "");
    if (isForeign) {
        Enable(form, false, openingBalanceField, balanceDateField, balanceDateLabel);
        // The label is also the caption of the current balance, so it stays enabled for a name
        // that isn't new.
        if (isNew) Enable(form, false, balanceLabel);
    }
    if (!IsApproved(name, approveOpeningBalance)) {
        Enable(form, false, openingBalanceField, balanceDateField);
    }
    if (!IsApproved(name, approveCardData)) Enable(form, false, cardObjects);
}

void InitNameCurrencyFields(FormWinTag* form) {
    CName& name = *CName::GetNameFromFormWin(form);
    const bool usesCurrencies = UsesCurrencies();
    const bool isStored = usesCurrencies && !IsNewName(form);
    // It can still go back to the currency in which it has been used.
    const CName stored(name.GetRecNum(), featurePlain);
    // Compares the currency on the form with the stored one. A name stored in euros with three
    // transactions is locked; if the form already holds dollars, the field stays open so that
    // euros can be chosen again. Jobs are left out because canChange locks them anyway. The
    // transactions are counted last, when the cheaper tests have passed.
    const bool isUsed = isStored && !name.IsJob() &&
                        AreSameCurrency(name.GetCurrency(), stored.GetCurrency()) &&
                        name.CountTransactions() > 0;
    Show(form, usesCurrencies, currencyLabel, currencyField);
    Show(form, isStored, currencyCodeText);
    if (isStored && name.GetCurrency().IsValid()) {
        FormWinSetObjTitle(form, currencyCodeText, name.GetCurrency().GetCode());
    }
    const bool canChange = !name.IsJob() && !isUsed;
    if (usesCurrencies && canChange) SetStdCurrencyDropdownBehavior(form->Find(currencyField));
    NameFormSteps(name).UpdatePriceLevelFilter();
    const bool isApproved = IsApproved(name, approveCurrency);
    Enable(form, canChange && isApproved, currencyField);
    Show(form, isUsed || !isApproved, currencyNotice);
}

// With tax off, a customer's form shows the code greyed, and other forms hide it. The extended tax
// model replaces the item by the country, which needs tax to be on as well.
void ShowNameSalesTaxFields(FormWinTag* form, bool isEnabled, bool showsWhenOff) {
    enum : short {
        itemLabel = 1033,
        numberLabel = 1038,
        whereToTurnOn = 1039,
        isOffNote = 1041,
        sellingNote = 1042,
        codeLabel = 1090,
        countryLabel = 1113,
    };
    constexpr short code[] = {codeLabel, taxCodeField}, item[] = {itemLabel, taxItemField},
                    country[] = {countryLabel, taxCountryField},
                    number[] = {numberLabel, resaleNumberField, sellingNote},
                    offNotes[] = {isOffNote, whereToTurnOn};
    constexpr short taxItemsView = 18;
    const bool isExtended = SeedbankCachedValues::UsingExtendedTaxModel();
    // A customer's form keeps the code and the item in sight while there is no sales tax.
    const bool showsCode = isEnabled || form->id == customerForm;
    Show(form, showsCode, code);
    Show(form, showsCode && !isExtended, item);
    Enable(form, isEnabled, code, item);
    Show(form, isEnabled && isExtended, country);
    Show(form, isEnabled, number);
    Show(form, !isEnabled && showsWhenOff, offNotes);
    Refresh(form, code, item);
    if (!isEnabled) return;
    // If the lookup fails, the label keeps the caption it has.
    if (Util::TString term;
        isExtended && Seedbank::SeedbankAccess::LookupValue("TaxRegistrationNumberTerm", term)) {
        FormWinSetObjTitle(form, numberLabel, term.c_str());
    }
    FOEditChangeView(form->Find(taxItemField), taxItemsView, 0);
}

ResultCode BuildSalesTaxReturnPickList(std::unique_ptr<PickListTag>& list) {
    list = PickListNew();
    for (const auto& [id, name] : SalesTaxReturnCollection::GetInstance().GetDisplayNames()) {
        if (PickListAddItem(list.get(), id, name.c_str())) continue;
        // One refused entry discards the whole list, so a caller never gets a partly filled one.
        list.reset();
        return Result::fail;
    }
    return Result::ok;
}

short AskOrvaAddCurrency(FormWinTag* parent, const std::string& title, const std::string& typedName,
                         const std::string& description, short view, const CName* parentName,
                         CCurrency& currency) {
    // `choice` is the same object as in the procedure's enum, which counts up from 101. Both have
    // to change together.
    constexpr short dialog = 10516, choice = 102;
    // A type's view is its number plus one, because view 0 holds all names. A customer below a
    // valid parent is a job; without a parent it is an ordinary customer.
    OrvaAddRequest request{title, typedName, description,
                           view == NAME_CUSTOMER + 1 && parentName && parentName->IsValid()};
    // Stands as the answer if the dialog doesn't set a button.
    short button = buttonCancel;
    FormWinCreate(GetOVListsInstance(), dialog, OrvaAddCurrencyFormProc, nullptr, 0, parent, 0, 0,
                  &request, true, &button, {{choice, &currency}});
    return button;
}
