/*
 * Runs the modal form for the opening balance of an account, with its date and exchange rate. The
 * constructor copies the three values out of the account and Create binds the fields to these
 * copies, so the account keeps its values until OnSave has checked the new ones and sets them.
 * OnReady fits texts, layout and visible fields to the type of account. Between the two, OnChanged
 * lets the rate follow the date, and OnEvent tells the fields which currency they show.
 */
#include "frame/refused_setters.h"
#include "lists/accounts/el_accnt.h"
#include "lists/currency/el_cexchange_rate_history.h"
#include "platform/basekit/ops.h"
#include "platform/choicebook/current_prefs.h"
#include "platform/formsmith/amount_field.h"
#include "platform/formsmith/layouts.h"
#include "platform/rollbook/refusals.h"
#include "platform/toolbench/exchange_rate.h"

using namespace OvEnumerations;

namespace {

// OnEvent compares these numbers with the ids of the objects it is asked about, so they have to
// agree with the form.
enum Object : short {
    dateField = 302,
    amountField = 303,
    amountLabel = 304,
    dateLabel = 305,
    explanation = 306,
    warning = 307,
    rateLabel = 329,
    rateUnit = 330,
    rateField = 331,
};

constexpr short formId = 300, withStatement = 301;
constexpr int formTexts = 308;
// Places in the list of texts formTexts, to be read through FormText; they are no objects of the
// form, though the numbers lie among theirs.
enum FormEntry {
    lastBankStatement = 309,
    lastCardStatement = 310,
    valueOfAsset = 311,
    balanceBeforeStart = 312,
    bankHadNoBalance = 313,
    cardHadNoBalance = 314,
    assetWasNotOwned = 315,
    accountHadNoBalance = 316,
    titleWithType = 317,
    openingBalanceCaption = 318,
    asOfCaption = 319,
    nameOfStatementDate = 325,
    nameOfOpeningDate = 326,
    lastForeignBankStatement = 327,
    lastForeignCardStatement = 328,
};

Util::TString FormText(int entry) { return Util::TString(GetOVListsInstance(), formTexts, entry); }

// The entry is itself a format, into which the help topic is put.
void SetHelpText(FormWinTag* form, short object, int entry, const char* topic) {
    Util::TString text;
    text.Format(FormText(entry), topic);
    FormWinSetObjTitle(form, object, text.c_str());
}

// Decides on the layout, on the name of the date in messages, and on whether a rate can be shown
// at all.
bool HasStatements(const CAccnt& account) {
    return account.GetType() == ACCNT_BANK || account.GetType() == ACCNT_CREDIT_CARD;
}

}  // namespace

// The initial rate of the date is looked up with m_pAccnt and m_date, so the class has to declare
// both before m_rateOfDate. A null account gets through here and is turned away by Create.
AccountOpeningBalanceForm::AccountOpeningBalanceForm(CAccnt* account)
    : m_pAccnt(account),
      m_amount(account ? account->GetBalance() : BalType()),
      m_date(account ? account->GetBalDate() : NullDate),
      m_rateOfDate(GetRateOfDate()),
      m_rate(account && account->GetExchangeRate() > 0 ? account->GetExchangeRate() : noRate) {}

float AccountOpeningBalanceForm::GetRateOfDate() const {
    const float rate = m_pAccnt ? FindExchangeRate(m_pAccnt->GetCurrency(), m_date) : 0;
    return rate > 0 ? rate : noRate;
}

// A rate that somebody has typed stays.
void AccountOpeningBalanceForm::OnChanged(short field) {
    if (field != dateField) return;
    // The new rate of the date is kept even if the field does not follow, because OnSave compares
    // with it. If the old date had 1.10 and the field shows 1.10, a new date with 1.25 changes the
    // field to 1.25; a typed 1.30 stays.
    const float before = std::exchange(m_rateOfDate, GetRateOfDate());
    if (m_rate != before) return;
    m_rate = m_rateOfDate;
    Refresh(m_form, rateField);
}

void AccountOpeningBalanceForm::Create() {
    if (!Util::Ops::Verify(m_pAccnt != nullptr, "m_pAccnt")) return;
    RunModal(GetOVListsInstance(), formId, nullptr,
             {BindAmount(amountField, &m_amount, m_pAccnt->GetCurrency().GetNumberFormat()),
              {dateField, &m_date},
              {rateField, &m_rate}});
}

// Needs an account, as do OnReady and OnSave; Create opens no form without one.
bool AccountOpeningBalanceForm::CanEdit() {
    return Util::Ops::Verify(m_pAccnt->CheckForWriteLock(), "ret");
}

void AccountOpeningBalanceForm::OnReady() {
    constexpr char startDate[] = "HAP_COA_GL_ORVANTA_START_DATE",
                   noBalance[] = "HAP_COA_NO_OPEN_BAL_BEFORE_START_DATE";
    const AccntTypeType type = m_pAccnt->GetType();
    // A foreign account without statements, such as a fixed asset, does not count here, so its
    // rate stays hidden.
    const bool isForeign = HasStatements(*m_pAccnt) && m_pAccnt->IsForeignCurrency();
    if (const std::string typeName = Text(Strings::accountTypes, type); !typeName.empty()) {
        Util::TString title;
        title.FormatPositional(FormText(titleWithType), typeName.c_str());
        FormWinSetTitle(m_form, title.c_str());
    }
    switch (type) {
        case ACCNT_BANK:
            SetHelpText(m_form, explanation,
                        isForeign ? lastForeignBankStatement : lastBankStatement, startDate);
            SetHelpText(m_form, warning, bankHadNoBalance, noBalance);
            break;
        case ACCNT_CREDIT_CARD:
            SetHelpText(m_form, explanation,
                        isForeign ? lastForeignCardStatement : lastCardStatement, startDate);
            SetHelpText(m_form, warning, cardHadNoBalance, noBalance);
            break;
        case ACCNT_FIXED_ASSET:
            SetHelpText(m_form, explanation, valueOfAsset, startDate);
            SetHelpText(m_form, warning, assetWasNotOwned, noBalance);
            break;
        default:
            SetHelpText(m_form, explanation, balanceBeforeStart, startDate);
            SetHelpText(m_form, warning, accountHadNoBalance, noBalance);
    }
    // The captions are replaced only where the layout with a statement is not used.
    if (HasStatements(*m_pAccnt)) {
        FormWinUseLayout(m_form, GetOVListsInstance(), withStatement);
    } else {
        FormWinSetObjTitle(m_form, amountLabel, FormText(openingBalanceCaption).c_str());
        FormWinSetObjTitle(m_form, dateLabel, FormText(asOfCaption).c_str());
    }
    if (isForeign) {
        constexpr int forOneUnit = 53;
        Util::TString unit;
        unit.Format(Text(Strings::captions, forOneUnit).c_str(), m_pAccnt->GetCurrency().GetCode());
        FormWinSetObjTitle(m_form, rateUnit, unit.c_str());
    } else {
        for (const short object : {rateLabel, rateUnit, rateField}) FormWinHideObj(m_form, object);
    }
}

// The checks run in the order date, home currency, rate, and the first that fails keeps the form
// open with a message. They apply only to an amount other than zero. A zero amount passes without
// a date or rate, and stores neverEntered and NullDate, whatever the date field holds.
bool AccountOpeningBalanceForm::OnSave() {
    constexpr int dateIsMissing = 1694, rateIsMissing = 2012;
    const bool isSet = m_amount.IsNonZero(), hasDate = m_date.month != 0, hasRate = m_rate > 0;
    if (isSet && !hasDate) {
        Util::TString message;
        message.Format(
            Text(Strings::furtherRefusals, dateIsMissing).c_str(),
            FormText(HasStatements(*m_pAccnt) ? nameOfStatementDate : nameOfOpeningDate).c_str());
        OVWarnMsgO3(message.c_str());
        FormWinSelectObj(m_form, dateField, 0);
        return false;
    }
    const CCurrency& currency = m_pAccnt->GetCurrency();
    if (isSet && CheckForeignAmount(currency, m_rate) == ExchangeRateResult::homeCurrencyUnknown) {
        OVWarnMsgO3(Refuse(ExchangeRateResult::homeCurrencyUnknown).GetMessage().c_str());
        return false;
    }
    if (isSet && !hasRate) {
        OVWarnMsgO3(Text(Strings::refusals, rateIsMissing).c_str());
        FormWinSelectObj(m_form, rateField, 0);
        return false;
    }
    // A rate equal to that of the date is stored as 0, a different one as it is: with 1.25 for the
    // date, 1.25 stores 0 and 1.30 stores 1.30.
    const CBFunctor0 nobody;
    // That of the date would have to follow when the date is changed in the account's form.
    m_pAccnt->SetExchangeRate(m_rate == m_rateOfDate ? 0 : m_rate);
    // Both setters run before TakenOrTold looks at their results, so a refused balance does not
    // keep the date from being set.
    return TakenOrTold(*m_pAccnt, {m_pAccnt->SetBalance(isSet ? m_amount : neverEntered, nobody),
                                   m_pAccnt->SetBalDate(isSet ? m_date : NullDate, nobody)});
}

// The rate is given in the home currency and the amount in that of the account. Other fields, and
// accounts whose type cannot have a currency, get an empty text.
std::string AccountOpeningBalanceForm::GetCurrencyCode(short field) const {
    const CCurrency home(PrefGetPrefHandleRef()->GetHomeCurrency().GetRecNum(), featurePlain);
    const CCurrency& currency = field == rateField ? home : m_pAccnt->GetCurrency();
    const bool hasOne = field == rateField ||
                        (field == amountField && m_pAccnt->IsAccountTypeMultiCurrencyCapable());
    return hasOne && currency.IsValid() ? currency.GetCode() : "";
}

std::int64_t AccountOpeningBalanceForm::OnEvent(FormEventType event, FormObjTag* object,
                                                std::int64_t, std::int64_t lData2) {
    if (!object) return 0;
    // With currencies switched off, this question falls through to the test below and is answered
    // with 0.
    if (event == formGetCurrencyKind && UsesCurrencies()) {
        if (object->id == amountField) return amountInCurrency;
        return object->id == rateField ? rateToCurrency : noCurrency;
    }
    // For this event lData2 carries the address of the text that takes the code.
    if (event != formGetCurrencyCode || !Util::Ops::Verify(lData2 != 0, "lData2 != NULL")) return 0;
    *ListData::Pointer<Util::TString>(lData2) = GetCurrencyCode(object->id).c_str();
    return 1;
}
