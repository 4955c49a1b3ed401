#include "lists/accounts/el_accnt.h"
#include "platform/basekit/ops.h"
#include "platform/choicebook/prefs.h"

using namespace OvEnumerations;

namespace {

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

constexpr int formTexts = 308;

Util::TString FormText(int entry) { return Util::TString(GetOVListsInstance(), formTexts, entry); }

void SetHelpText(FormWinTag* form, short object, int entry, const char* topic) {
    Util::TString text;
    text.Format(FormText(entry).c_str(), topic);
    FormWinSetObjTitle(form, object, text.c_str());
}

bool HasStatements(const CAccnt& account) {
    return account.GetType() == ACCNT_BANK || account.GetType() == ACCNT_CREDIT_CARD;
}

}  // namespace

AccountOpeningBalanceForm::AccountOpeningBalanceForm(CAccnt* account)
    : m_pAccnt(account),
      m_amount(account ? account->GetBalance() : BalType()),
      m_date(account ? account->GetBalDate() : NullDate),
      m_rate(account ? account->GetExchangeRate() : 0) {}

void AccountOpeningBalanceForm::Create() {
    if (!Util::Ops::Verify(m_pAccnt != nullptr, "m_pAccnt")) return;
    short result = 0;
    FormWinCreate(GetOVListsInstance(), 300, Procedure, nullptr, 0, nullptr, 0, 0, this, true,
                  &result,
                  {{amountField, m_amount.Binder()},
                   {dateField, m_date.Binder()},
                   {rateField, m_rate.Binder()}});
}

std::int64_t AccountOpeningBalanceForm::Procedure(FormWinTag* form, FormEventType event,
                                                  FormObjTag*, short objectId, std::int64_t,
                                                  std::int64_t) {
    auto& dialog = *static_cast<AccountOpeningBalanceForm*>(FormWinGetRefCon(form));
    switch (event) {
        case formCreated:
            dialog.SetUp(form);
            return 0;
        case formClicked:
            return objectId == buttonOK ? dialog.OnOK() : clickGoOn;
        case formEditStarts:
            return !Util::Ops::Verify(dialog.m_pAccnt->CheckForWriteLock(), "ret");
        default:
            return 0;
    }
}

void AccountOpeningBalanceForm::SetUp(FormWinTag* form) {
    constexpr char startDate[] = "HAP_COA_GL_ORVANTA_START_DATE",
                   noBalance[] = "HAP_COA_NO_OPEN_BAL_BEFORE_START_DATE";
    m_form = form;
    const AccntTypeType type = m_pAccnt->GetType();
    const bool isForeign = HasStatements(*m_pAccnt) && m_pAccnt->IsForeignCurrency();
    char text[256];
    GetIndStringC(GetOVWinInstance(), 1250, type, text);
    if (*text) {
        Util::TString title;
        title.FormatPositional(FormText(317), text);
        FormWinSetTitle(form, title.c_str());
    }
    switch (type) {
        case ACCNT_BANK:
            SetHelpText(form, explanation, isForeign ? 327 : 309, startDate);
            SetHelpText(form, warning, 313, noBalance);
            break;
        case ACCNT_CREDIT_CARD:
            SetHelpText(form, explanation, isForeign ? 328 : 310, startDate);
            SetHelpText(form, warning, 314, noBalance);
            break;
        case ACCNT_FIXED_ASSET:
            SetHelpText(form, explanation, 311, startDate);
            SetHelpText(form, warning, 315, noBalance);
            break;
        default:
            SetHelpText(form, explanation, 312, startDate);
            SetHelpText(form, warning, 316, noBalance);
    }
    if (!HasStatements(*m_pAccnt)) {
        FormWinSetObjTitle(form, amountLabel, FormText(318).c_str());
        FormWinSetObjTitle(form, dateLabel, FormText(319).c_str());
    }
    if (isForeign) {
        GetIndStringC(GetOVWinInstance(), 4500, 53, text);
        Util::TString unit;
        unit.Format(text, m_pAccnt->GetCurrency().GetCode());
        FormWinSetObjTitle(form, rateUnit, unit.c_str());
    } else {
        for (const short object : {rateLabel, rateUnit, rateField}) FormWinHideObj(form, object);
    }
}

FormClickReturnType AccountOpeningBalanceForm::OnOK() {
    constexpr int dateIsMissing = 1694, rateIsMissing = 2012;
    const BalType amount = m_amount.Get();
    const DateType32 date = m_date.Get();
    const float rate = m_rate.Get();
    const bool isSet = amount.IsNonZero(), hasDate = date.month != 0, hasRate = rate > 0;
    if (isSet && !hasDate) {
        char format[256];
        GetIndStringC(GetOVWinInstance(), 2003, dateIsMissing, format);
        Util::TString message;
        message.Format(format, FormText(HasStatements(*m_pAccnt) ? 325 : 326).c_str());
        OVWarnMsgO3(message.c_str());
        FormWinSelectObj(m_form, dateField, 0);
        return clickStay;
    }
    if (isSet && !hasRate) {
        OVWarnMsgO3(rateIsMissing);
        FormWinSelectObj(m_form, rateField, 0);
        return clickStay;
    }
    const CBFunctor0 nobody;
    m_pAccnt->SetBalance(isSet ? amount : neverEntered, nobody);
    m_pAccnt->SetBalDate(isSet ? date : NullDate, nobody);
    m_pAccnt->SetExchangeRate(rate);
    return clickGoOn;
}
