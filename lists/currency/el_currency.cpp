// The edit-list side of currencies: their window and their edit form.
#include "lists/currency/currencyexchangeratesubform.h"
#include "lists/currency/el_ccurrency.h"
#include "platform/basekit/column_texts.h"
#include "platform/choicebook/current_prefs.h"
#include "platform/extrapack/currency_subform.h"
#include "platform/formsmith/messages.h"
#include "platform/formsmith/window_events.h"
#include "platform/reportmill/report.h"
#include "platform/rollbook/actions.h"
#include "platform/rollbook/edit_form.h"
#include "platform/rollbook/list_window.h"
#include "platform/toolbench/dates.h"
#include "platform/wayfinder/access_points.h"

namespace {

using namespace CurrencyForm;

// A name that is taken gets text 2002 whichever of the two codes reports it, nameExists or
// nameInUse.
constexpr ListResultText results[] = {
    {ListResult::nameEmpty, Strings::refusals, 2004, nameField},
    {ListResult::nameExists, Strings::furtherRefusals, 2002, nameField},
    {CurrencyResult::nameInUse, Strings::furtherRefusals, 2002, nameField},
    {CurrencyResult::codeInUse, Strings::furtherRefusals, 2003, codeField},
    {CurrencyResult::codeNeedsLetters, Strings::refusals, 2060, nameField},
    {CurrencyResult::codeTooLong, Strings::refusals, 2077, codeField},
    {CurrencyResult::rateMissing, Strings::refusals, 2078, 0},
    {CurrencyResult::inReviewCopy, Strings::moreRefusals, 1820, 0, reviewCopyHelp},
};

// The rate of a currency today, to be shown: without a record there is none.
struct LatestRate {
    // Both early returns leave the defaults below in place, so the home currency and a currency
    // without any record look the same to callers: rate is noRate and date is as it was
    // constructed. A found value of 0 means that there is no record.
    LatestRate(int currency, bool includeHidden) {
        // The home currency may have got rates while it was a foreign one.
        if (currency == HomeCurrencyId()) return;
        DateType32 today;
        const int found = GetLatestExchangeRateForCurrency(currency, today, includeHidden);
        if (found == 0) return;
        const CExchangeRateHistory record(found, featurePlain);
        rate = record.GetExchangeRate();
        date = record.GetAsOfDate();
    }
    float rate = noRate;
    DateType32 date;
};

// The rate and its date aren't kept in a currency's record. InitEntries declares them as computed,
// and the GetString methods look them up when they are asked for.
class ElCurrencyComponent final : public ListComponent<CCurrency> {
  public:
    explicit ElCurrencyComponent(EdListTag* list) : ListComponent(list, 1) {}

    bool InitEntries() override {
        return Declare({
            Hidden(1),
            Itself(15),
            Name(3),
            {.field = 4, .type = dictText, .at = DICT_MEMBER(code), .width = 16, .label = 195},
            {.field = 5,
             .type = dictText,
             .at = DICT_MEMBER(symbol),
             .width = 16,
             .usage = 12,
             .label = 196},
            {.field = rateField, .type = dictRate, .at = computed, .width = 21, .label = 197},
            {.field = dateField, .type = dictText, .at = computed, .width = 10, .label = 195},
            {.field = 7,
             .type = dictLong,
             .at = DICT_MEMBER(symbolPosition),
             .presentation = presentChoice,
             .pickList = 15133,
             .component = 6,
             .usage = 12,
             .label = 198},
            {.field = 8,
             .type = dictText,
             .at = DICT_MEMBER(decimalSeparator),
             .width = 2,
             .usage = 12,
             .label = 199},
            {.field = 9,
             .type = dictText,
             .at = DICT_MEMBER(separator),
             .width = 2,
             .usage = 12,
             .label = 201},
            {.field = 10,
             .type = dictText,
             .at = DICT_MEMBER(grouping),
             .width = 32,
             .usage = 12,
             .label = 202},
            {.field = 16,
             .type = dictShort,
             .at = DICT_MEMBER(decimalPlaces),
             .usage = 12,
             .label = 200},
            {.field = 11,
             .type = dictBit,
             .at = DICT_MEMBER(isEMU),
             .pickList = yesOrNo,
             .usage = 4},
            Created(12),
            Modified(13),
            ToBeDeleted(14),
        });
    }
    // The record is only checked for being there. The text comes from the overload below, which
    // looks the rate up by record number.
    void GetString(short field, long flags, DictDefFormatType format, const void* record,
                   int recNum, Bucket* bucket) override {
        if (!Util::Ops::Verify(record != nullptr, "hData != NULL")) return;
        GetString(field, flags, format, recNum, bucket);
    }
    // Adds nothing for fields other than the two computed ones. It asks for the latest rate
    // without hidden ones, whereas the list window and ShowCurrency ask with them, so the two can
    // show different rates for one currency.
    void GetString(short field, long flags, DictDefFormatType format, int recNum,
                   Bucket* bucket) override {
        if (field == rateField) Append(LatestRate(recNum, false).rate, flags, format, bucket);
        if (field == dateField) Append(LatestRate(recNum, false).date, flags, format, bucket);
    }

  private:
    // These numbers tie the declarations in InitEntries to the tests in GetString. They must
    // differ from the other numbers declared there, where 1, 3 to 5 and 7 to 16 are taken.
    static constexpr short rateField = 6, dateField = 17;
};

// Only stores the rate and the code in the handler. A label that is already on the screen needs
// RefreshComparisonLabel afterwards.
void ShowCurrency(CurrencyListSubformHandler& search, const CCurrency& currency) {
    search.m_rate = LatestRate(currency.GetRecNum(), true).rate;
    search.SetForeignCurrencyCode(currency.GetCode());
}

// A currency that a company file begins with is not deleted; it can become inactive.
std::int64_t RefuseToDelete(CCurrency& currency) {
    constexpr int askInstead = 15084, makeInactive = 69, isPredefined = 2005;
    // For a currency that is already inactive, the offer to make it inactive would be pointless,
    // so there is only a warning.
    if (currency.GetIsHidden()) {
        OVWarnMsgO(Text(Strings::refusals, isPredefined).c_str());
        return Result::fail;
    }
    const int chosen =
        OVActionMessageWithHelpO(GetOVWinInstance(), askInstead, "HAP_LIST_REMOVE_ENTRIES");
    if (chosen == makeInactive) EdListDoHideWithQuestion(0, &currency);
    // Answers 0 and 69 both end in a failure, the second after the currency was offered for
    // hiding. Any other answer gives ok.
    return chosen == 0 || chosen == makeInactive ? Result::fail : Result::ok;
}

// Fills the form from the top down: first the currency's own fields, then its rates. The table is
// emptied before OnGetData loads the rates of this record number, so that rows from before don't
// stay among them. A form without a currency is left alone.
std::int64_t SetFormTitle(FormWinTag* form, short view) {
    auto* currency = CCurrency::GetCurrencyFromFormWin(form);
    if (!currency) return 0;
    currency->InitializeEditForm(form, view);
    CurrencyExchangeRateSubForm* rates = currency->GetCurrencyExchangeRateSubForm();
    rates->ClearTable();
    rates->OnGetData(currency->GetRecNum());
    return 0;
}

}  // namespace

// Other code takes numbers from here: SetPopMenuState puts in the menu number 297, and the list of
// exchange rates declares its currency field with dictionary 35. The results table above is
// attached here too.
const SmallListInfo CCurrency::info = {
    .form = 2400,
    .nameField = nameField,
    .hiddenField = inactiveBox,
    .shift = {},
    .listTitle = 33,
    .newTitle = 135,
    .editTitle = 136,
    .columnTitles = {154, 155},
    .width = 200,
    .columnFields = {1, 0, 3, 14},
    .menu = 297,
    .listWindow = 15186,
    .filterChoices = 3036,
    .dictionary = 35,
    .component = 17,
    .elementLabel = 194,
    .dumpTag = "",
    .adding = SmallListInfo::asksNobody,
    .showsDataToApprovers = false,
    .extraWidths = {160},
    .helpFlags = 0,
    .results = results,
    .explainsReviewCopy = false,
};

ElfListSubformHandler* CCurrency::NewSearchHandler() {
    auto* search = new CurrencyListSubformHandler(OvEnumerations::EL_CURRENCY,
                                                  ElfListSubformHandler::smallListForm);
    CCurrency first(featurePlain);
    // Begins with the first currency of the list, inactive ones included, so that there is
    // something to compare before any selection is reported. With an empty list First fails, and
    // the handler keeps the values it was built with.
    if (EdListViewIter(first.GetList(), 0, withHidden, &first).First())
        ShowCurrency(*search, first);
    return search;
}

// Each message is either answered here alone, passed to the shared list procedure through `usual`,
// or both. Where both happen, the order matters. Messages that aren't named go to the shared
// procedure.
std::int64_t CurrencyProc(EdListTag* list, short view, EdProcMsgType message, std::int64_t lData1,
                          std::int64_t lData2, std::int64_t lData3) {
    const ListCall<CCurrency> call{list, view, message, lData1, lData2, lData3};
    const auto usual = [&] { return SmallListProcedure<CCurrency, ElCurrencyComponent>(call); };
    switch (message) {
        case ELMSG_INIT_EDIT_FORM:
            // Only a new currency takes over the format of the home currency. A stored one keeps
            // its own.
            if (CCurrency* edited = call.Edited(); edited && edited->IsNew()) {
                edited->CopyFormatFromHomeCurrency();
            }
            FormMgrRefresh(call.Form(), 1);
            return 0;
        case ELMSG_SET_FORM_TITLE:
            usual();
            // What the form shows depends on whether it begins with a new currency.
            list->Send(ELMSG_INIT_EDIT_FORM, view, call.Form());
            // Must follow the message sent above: InitializeEditForm prints the currency's format,
            // and for a new currency that has only now been copied from the home currency.
            return SetFormTitle(call.Form(), view);
        case ELMSG_GET_COLUMN_TITLE:
            // Only columns 0 and 1 have a title, as in the two entries of columnTitles.
            return call.Number() == 0 || call.Number() == 1 ? usual() : 0;
        case ELMSG_LIST_COMMAND: {
            CCurrency* selected = call.Element();
            // Only deleting a selected currency is special. A user-defined one gets the answer 0,
            // and others go through RefuseToDelete, whose result becomes the answer.
            if (call.Command()->id != menuDelete || !selected) return usual();
            return selected->GetIsUserDefinedCurrency() ? 0 : RefuseToDelete(*selected);
        }
        case ELMSG_CURRENT_ELEMENT_CHANGED: {
            const CCurrency* currency = call.Element();
            const EdListWindow* window = call.Window();
            // The result is null both without a window and when the window's search is of another
            // type. The check below covers the two cases.
            auto* search =
                window ? dynamic_cast<CurrencyListSubformHandler*>(window->GetSearch()) : nullptr;
            if (!Util::Ops::Verify(search, "currencySubForm != NULL") ||
                !Util::Ops::Verify(currency, "pcCurrency != NULL")) {
                return 0;
            }
            ShowCurrency(*search, *currency);
            search->RefreshComparisonLabel();
            return 0;
        }
        // The bit is added to the flags that the sender passed, so those already set remain. The
        // shared procedure isn't asked.
        case ELMSG_GET_LIST_FLAGS:
        case ELMSG_GET_ELEMENT_FLAGS:
            *call.Flags() |= EdListWindow::ofLaterLists;
            return 0;
        case ELMSG_GET_ELEMENT_TEXT: {
            const CCurrency* currency = call.Element();
            // Hidden rates count here. For the home currency the text is made from noRate and the
            // unset date.
            const LatestRate latest(currency->GetRecNum(), true);
            return ListData(CatColumns({currency->GetName(), currency->GetCode(),
                                        RateToString(latest.rate), DateToString(latest.date)}));
        }
        case ELMSG_COPY_ELEMENT_NAME: {
            const CCurrency* currency = call.Element();
            if (!Util::Ops::Verify(currency, "lData1") ||
                !Util::Ops::Verify(call.Buffer(), "lData2")) {
                return 0;
            }
            // Name and code are parted by a tab: a currency named Euro with the code EUR gives
            // "Euro", a tab and "EUR".
            return call.AnswerText(std::string(currency->GetName()) + "\t" + currency->GetCode());
        }
        case ELMSG_ENABLE_MENU:
            // Only the item for downloading rates depends on the access point. The rest of the
            // menu is left to the shared procedure.
            GlueEnableMenuItem(call.Menu()->m_menu, menuDownloadRates,
                               DM::Wayfinder::IsFeatureAccessPointEnabled("DER"));
            return usual();
        case ELMSG_QUERY_SUPPORTED_3:
            return 1;
        case ELMSG_GET_FORM_HELP: {
            const CAbstractEdListElement* edited = call.Edited();
            // The answer 1 goes with a help name stored in the sender's string. With nothing being
            // edited the string stays untouched and the answer is 0.
            if (!edited) return 0;
            *call.String() = edited->IsNew() ? "HAP_F1_NEW_CURRENCY" : "HAP_F1_EDIT_CURRENCY";
            return 1;
        }
        case ELMSG_FILL_HELP_INFO:
            // The shared procedure fills in the help first and the bit is added after it, so that
            // the filling can't undo it. ELMSG_LIST_INIT only needs the bit.
            usual();
            [[fallthrough]];
        case ELMSG_LIST_INIT:
            list->m_help.flags |= EdListHelpInfo::ofCurrencies;
            return 0;
        case ELMSG_GET_CURRENCY_CODE: {
            const PrefsTag* preferences = PrefGetPrefHandleRef();
            // Without several currencies the sender's string stays as it was. With them it is
            // always set, to an empty text when the number belongs to no valid currency.
            if (!preferences || !preferences->GetUseMultiCurrency()) return 0;
            auto& code = *call.String();
            const CCurrency named(static_cast<int>(call.Number()), featurePlain);
            code = named.IsValid() ? named.GetCode() : "";
            return 0;
        }
        case ELMSG_REPOSITION_FORM:
        case ELMSG_ADJUST_FORM_FOR_EDIT:
        case ELMSG_CLEAN_ATTRIBUTES:
            return 0;
        default:
            return usual();
    }
}

// Creates the sub-form on first use and keeps it in m_rates, so the pointer never is null and
// stays the currency's own. The methods below take an empty m_rates to mean that no rates were
// edited.
CurrencyExchangeRateSubForm* CCurrency::GetCurrencyExchangeRateSubForm() {
    if (!m_rates) m_rates.reset(new CurrencyExchangeRateSubForm);
    return m_rates.get();
}

// Asking for the bindings creates the rates sub-form. The binding holds a plain pointer to it, so
// the currency has to outlive the use of the bindings.
std::vector<FormBinding> CCurrency::GetBindings() {
    return {{nameField, ListNameBinder()},
            {codeField, CodeBinder()},
            {ratesForm, CurrencyExchangeRateSubForm::Procedure, GetCurrencyExchangeRateSubForm()},
            {inactiveBox, IsHiddenBinder()}};
}

void CCurrency::InitializeEditForm(FormWinTag* form, short view) {
    // Only a currency that the user defined can get another name or code. In other currencies both
    // fields are disabled.
    const bool isUserDefined = GetIsUserDefinedCurrency() != 0;
    Enable(form, isUserDefined, nameField, codeField);
    PrintCurrencyFormat(form);
    SmallListElement::InitializeEditForm(form, view);
    // The home currency has no rates to enter, so their table is hidden. The window gets its size
    // last, when it is settled whether the table shows.
    Show(form, !IsHomeCurrency(), ratesForm);
    FormMgrSetWindowSize(form);
}

// The application has a second menu for currencies, which is served like that of their window.
void CCurrency::SetPopMenuState(SetMenuStateTag* state, short view) {
    constexpr short secondMenu = 298;
    // The number is changed in a copy: 298 becomes 297 for the shared code, while the caller's
    // state still says 298.
    SetMenuStateTag served = *state;
    if (served.m_menuId == secondMenu) served.m_menuId = info.menu;
    SmallListElement::SetPopMenuState(&served, view);
}

// A code has three letters; more can't be typed.
short CCurrency::BeforeKey(short object, KeyEvenInfoTag* key, FormWinTag* form) {
    // The test against 0xFF has to come before isalnum, which is defined only for values of an
    // unsigned char and EOF. Keys that aren't letters or digits, such as those for moving and
    // erasing, pass.
    if (object != codeField || key->m_code > 0xFF || !std::isalnum(key->m_code)) return 0;
    const FormObjTag* field = form->Find(codeField);
    int start = 0, end = 0;
    FOEditGetSel(field, start, end);
    // With EUR in the field and nothing selected, another letter is stopped. With the R selected,
    // start and end differ and the letter may replace it.
    return field->GetText().size() == 3 && start == end;
}

// Typing eur stores EUR. The format is printed after SetCode so that it is made from the new code.
ResultCode CCurrency::FieldDataChanged(FormWinTag* form, short object) {
    if (object == codeField) {
        std::string code = GetCode();
        for (char& letter : code) letter = static_cast<char>(std::toupper(letter));
        SetCode(code.c_str(), CBFunctor0());
        PrintCurrencyFormat(form);
    }
    FormMgrRefresh(form, 1);
    return Result::ok;
}

// A changed rate counts as a change of the currency, even when none of the currency's own fields
// differ.
bool CCurrency::IsEditDataDirty(void* editState) {
    return SmallListElement::IsEditDataDirty(editState) || (m_rates && m_rates->IsDirty());
}

// This method and the next two go together: locks for the rates are needed only when rates were
// changed, and without a sub-form acquiring succeeds and releasing does nothing.
bool CCurrency::NeedInternalLocks4ElementWritten(void*) { return m_rates && m_rates->IsDirty(); }

bool CCurrency::AcquireInternalLocks4ElementWritten(LockReturnInfoType* info) {
    return !m_rates || m_rates->AcquireInternalLocks4ElementWritten(info);
}

void CCurrency::ReleaseInternalLocks4ElementWritten() {
    if (m_rates) m_rates->ReleaseInternalLocks4ElementWritten();
}

// Gives null when the form's element is of another type, so callers have to test the result.
CCurrency* CCurrency::GetCurrencyFromFormWin(const FormWinTag* form) {
    return dynamic_cast<CCurrency*>(EdListGetFormElement(form));
}

// The currency itself stays written when one of its rates can't be.
bool CCurrency::WriteAdditionalElementData(bool, void*) {
    constexpr int ratesNotSaved = 2013;
    if (m_rates && !m_rates->OnSave(GetRecNum())) OVWarnMsgO3(ratesNotSaved);
    return true;
}

// With USD as the home currency, "Amount" becomes "Amount (USD)". The label stays as it was
// without several currencies or without a valid home currency. A result that is too long is cut to
// size - 1 characters.
void AppendHomeCurrencyCode(char* label, std::size_t size) {
    const PrefsTag* preferences = PrefGetPrefHandleRef();
    if (!label || !preferences || !preferences->GetUseMultiCurrency()) return;
    const CCurrency home(preferences->GetHomeCurrency().GetRecNum(), featurePlain);
    // The label is copied to a string first, because snprintf must not read from the buffer that
    // it writes to.
    if (home.IsValid())
        std::snprintf(label, size, "%s (%s)", std::string(label).c_str(), home.GetCode());
}

void SetStdCurrencyDropdownBehavior(FormObjTag* object) {
    if (!Util::Ops::Verify(object != nullptr, "hOrvaFill")) return;
    // For the application's screen.
    constexpr std::uint32_t styleOfOtherLists = 0x1000, currencyOption = 1;
    // Clears one style bit and sets one option bit, leaving the others: style 0x1003 becomes
    // 0x0003, and options 4 become 5.
    object->style &= ~styleOfOtherLists;
    object->options |= currencyOption;
}
