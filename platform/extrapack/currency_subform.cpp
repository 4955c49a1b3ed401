#include "platform/extrapack/currency_subform.h"

#include "platform/basekit/tstring.h"
#include "platform/choicebook/prefs.h"
#include "platform/frontdesk/main_window.h"
#include "platform/rollbook/list_questions.h"

void CurrencyListSubformHandler::RefreshComparisonLabel() {
    m_label.clear();
    const PrefsTag* preferences = PrefGetPrefHandleRef();
    if (IsNoRate(m_rate) || !preferences) return;
    const std::string home = EdListGetCurrencyCode(EdListTypeToList(OvEnumerations::EL_CURRENCY),
                                                   preferences->GetHomeCurrency().GetRecNum());
    if (home.empty()) return;
    Util::TString label;
    constexpr int rateTexts = 3121, oneUnitIs = 1;
    label.FormatPositional(Util::TString(GetOVWinInstance(), rateTexts, oneUnitIs), m_code.c_str(),
                           RateToString(m_rate).c_str(), home.c_str());
    m_label = label.c_str();
}
