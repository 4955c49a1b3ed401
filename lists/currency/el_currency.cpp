// The edit-list side of currencies: their window and their edit form.
#include "lists/currency/currencyexchangeratesubform.h"
#include "platform/choicebook/prefs.h"
#include "platform/extrapack/currency_subform.h"
#include "platform/formsmith/messages.h"
#include "platform/reportmill/report.h"
#include "platform/rollbook/actions.h"
#include "platform/rollbook/list_window.h"
#include "platform/toolbench/dates.h"
#include "platform/wayfinder/access_points.h"

namespace {

using namespace CurrencyForm;

constexpr ListResultText results[] = {
    {ListResult::nameEmpty, 2000, 2004, nameField},
    {ListResult::nameExists, 2003, 2002, nameField},
    {CurrencyResult::nameInUse, 2003, 2002, nameField},
    {CurrencyResult::codeInUse, 2003, 2003, codeField},
    {CurrencyResult::codeNeedsLetters, 2000, 2060, nameField},
    {CurrencyResult::codeTooLong, 2000, 2077, codeField},
    {CurrencyResult::inReviewCopy, 2001, 1820, 0, "HAP_ACCT_REVIEW_COPY_OPTIONS_2"},
};

// The rate of a currency today, to be shown: without a record there is none.
struct LatestRate {
    LatestRate(int currency, bool includeHidden) {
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

class ElCurrencyComponent final : public SmallListComponent<CCurrency> {
  public:
    explicit ElCurrencyComponent(EdListTag* list) : SmallListComponent(list, 1) {}

    bool InitEntries() override {
        using Record = CurrencyType;
        using Row = CurrencyRow;
        const auto text = [&](short field, short row, std::uint64_t record, short width,
                              short usage, int label) {
            return InitEntry(field, dictText, dictRowAndRecord, row, record, width, 2, 0, 0, 0,
                             usage, HostLabel(label), "");
        };
        return InitHidden(1) && InitElement(15) && InitName(3, HostLabel(3)) &&
               text(4, offsetof(Row, code), offsetof(Record, code), 16, 14, 195) &&
               text(5, offsetof(Row, symbol), offsetof(Record, symbol), 16, 12, 196) &&
               InitEntry(rateField, dictRate, dictComputed, 0, 0, 21, 2, 0, 0, 0, 14,
                         HostLabel(197), "") &&
               InitEntry(dateField, dictText, dictComputed, 0, 0, 10, 2, 0, 0, 0, 14,
                         HostLabel(195), "") &&
               InitEntry(7, dictShort, dictRowAndRecord, offsetof(Row, symbolPosition),
                         offsetof(Record, symbolPosition), 2, 5, 0, 15133, 6, 12, HostLabel(198),
                         "") &&
               text(8, offsetof(Row, decimalSeparator), offsetof(Record, decimalSeparator), 2, 12,
                    199) &&
               text(9, offsetof(Row, separator), offsetof(Record, separator), 2, 12, 201) &&
               text(10, offsetof(Row, grouping), offsetof(Record, grouping), 32, 12, 202) &&
               InitEntry(16, dictShort, dictRowAndRecord, offsetof(Row, decimalPlaces),
                         offsetof(Record, decimalPlaces), 2, 2, 0, 0, 0, 12, HostLabel(200), "") &&
               InitBitFieldEntry(11, dictBit, dictRowAndRecord, offsetof(Row, isEMU),
                                 offsetof(Record, isEMU), 2, 4, 7, 1, 0xFFFF, 0, 15120, 0, 4, "",
                                 "") &&
               InitCreated(12) && InitModified(13) && InitToBeDeleted(14);
    }
    bool GetString(short field, long flags, int format, int recNum, Util::TString& text) override {
        if (field == rateField) {
            text = RateToString(LatestRate(recNum, false).rate).c_str();
        } else if (field == dateField) {
            text = DateToString(LatestRate(recNum, false).date).c_str();
        } else {
            return SmallListComponent::GetString(field, flags, format, recNum, text);
        }
        return true;
    }

  private:
    static constexpr short rateField = 6, dateField = 17;
};

void Show(CurrencyListSubformHandler& search, const CCurrency& currency) {
    search.m_rate = LatestRate(currency.GetRecNum(), true).rate;
    search.SetForeignCurrencyCode(currency.GetCode());
}

// A currency that a company file begins with is not deleted; it can become inactive.
std::int64_t RefuseToDelete(CCurrency& currency) {
    constexpr int makeInactive = 69;
    if (currency.GetIsHidden()) {
        OVWarnMsgO(Util::TString(GetOVWinInstance(), 2000, 2005).c_str());
        return Result::fail;
    }
    const int chosen =
        OVActionMessageWithHelpO(GetOVWinInstance(), 15084, "HAP_LIST_REMOVE_ENTRIES");
    if (chosen == makeInactive) EdListDoHideWithQuestion(0, &currency);
    return chosen == 0 || chosen == makeInactive ? Result::fail : Result::ok;
}

std::int64_t SetFormTitle(FormWinTag* form, short view) {
    auto* currency = static_cast<CCurrency*>(EdListGetFormElement(form));
    if (!currency) return 0;
    currency->InitializeEditForm(form, view);
    CurrencyExchangeRateSubForm* rates = currency->GetCurrencyExchangeRateSubForm();
    rates->ClearTable();
    rates->OnGetData(currency->GetRecNum());
    return 0;
}

}  // namespace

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
};

ElfListSubformHandler* CCurrency::NewSearchHandler() {
    auto* search = new CurrencyListSubformHandler(OvEnumerations::EL_CURRENCY, 30359);
    CCurrency first(featurePlain);
    if (EdListViewIter(first.GetList(), 0, withHidden, &first).First()) Show(*search, first);
    return search;
}

std::int64_t CurrencyProc(EdListTag* list, short view, EdProcMsgType message, std::int64_t lData1,
                          std::int64_t lData2, std::int64_t lData3) {
    const auto usual = [&] {
        return SmallListProcedure<CCurrency, ElCurrencyComponent>(list, view, message, lData1,
                                                                  lData2, lData3);
    };
    auto* currency = ListData::Pointer<CCurrency>(lData1);
    auto* form = ListData::Pointer<FormWinTag>(lData1);
    switch (message) {
        case ELMSG_OPEN_EDIT_FORM: {
            auto* edit = ListData::Pointer<EdListEditData>(lData1);
            CNotify<CNotifyDataEdListUI>::NotifyAll({edit->element});
            return ListData(CreateEditForm<CCurrency>(edit, ListData::Pointer<FormWinTag>(lData2),
                                                      lData3 != 0));
        }
        case ELMSG_INIT_EDIT_FORM:
            if (auto* edited = static_cast<CCurrency*>(EdListGetFormElement(form));
                edited && edited->IsNew()) {
                edited->CopyFormatFromHomeCurrency();
            }
            FormMgrRefresh(form, 1);
            return 0;
        case ELMSG_SET_FORM_TITLE:
            usual();
            // What the form shows depends on whether it begins with a new currency.
            list->Send(ELMSG_INIT_EDIT_FORM, view, form);
            return SetFormTitle(form, view);
        case ELMSG_GET_COLUMN_TITLE:
            return lData1 == 0 || lData1 == 1 ? usual() : 0;
        case ELMSG_LIST_COMMAND: {
            auto* selected = ListData::Pointer<CCurrency>(lData2);
            const bool deletes =
                ListData::Pointer<EdListCommand>(lData1)->id == EdListWindow::remove;
            if (!deletes || !selected) return usual();
            return selected->GetIsUserDefinedCurrency() ? 0 : RefuseToDelete(*selected);
        }
        case ELMSG_CURRENT_ELEMENT_CHANGED: {
            const auto* window = ListData::Pointer<EdListWindow>(lData2);
            auto* search = static_cast<CurrencyListSubformHandler*>(window->GetSearch());
            if (!Util::Ops::Verify(search, "currencySubForm != NULL") ||
                !Util::Ops::Verify(currency, "pcCurrency != NULL")) {
                return 0;
            }
            Show(*search, *currency);
            search->RefreshComparisonLabel();
            return 0;
        }
        case ELMSG_GET_LIST_FLAGS:
        case ELMSG_GET_ELEMENT_FLAGS:
            *ListData::Pointer<std::uint32_t>(lData1) |= 0x20A;
            return 0;
        case ELMSG_GET_ELEMENT_TEXT: {
            const LatestRate latest(currency->GetRecNum(), true);
            return ListData(
                CatStrings({currency->GetName(), currency->GetCode(),
                            RateToString(latest.rate).c_str(), DateToString(latest.date).c_str()}));
        }
        case ELMSG_COPY_ELEMENT_NAME: {
            auto* buffer = ListData::Pointer<char>(lData2);
            if (!Util::Ops::Verify(currency, "lData1") || !Util::Ops::Verify(buffer, "lData2")) {
                return 0;
            }
            currency->GetName(buffer);
            std::strcat(std::strcat(buffer, "\t"), currency->GetCode());
            return 0;
        }
        case ELMSG_ENABLE_MENU:
            if (DM::Wayfinder::IsFeatureAccessPointEnabled("DER")) {
                constexpr int downloadRates = 5183;
                GlueEnableMenuItem(ListData::Pointer<SetMenuStateTag>(lData1)->m_menu,
                                   downloadRates);
            }
            return usual();
        case ELMSG_QUERY_SUPPORTED_3:
            return 1;
        case ELMSG_GET_FORM_HELP: {
            const CAbstractEdListElement* edited =
                EdListGetFormElement(ListData::Pointer<FormWinTag>(lData2));
            if (!edited) return 0;
            *ListData::Pointer<Util::TString>(lData3) =
                edited->IsNew() ? "HAP_F1_NEW_CURRENCY" : "HAP_F1_EDIT_CURRENCY";
            return 1;
        }
        case ELMSG_FILL_HELP_INFO:
            usual();
            [[fallthrough]];
        case ELMSG_LIST_INIT:
            list->m_help.flags |= 0x40;
            return 0;
        case ELMSG_GET_CURRENCY_CODE: {
            const PrefsTag* preferences = PrefGetPrefHandleRef();
            if (!preferences || !preferences->GetUseMultiCurrency()) return 0;
            auto& code = *ListData::Pointer<Util::TString>(lData2);
            const CCurrency named(static_cast<int>(lData1), featurePlain);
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

CurrencyExchangeRateSubForm* CCurrency::GetCurrencyExchangeRateSubForm() {
    if (!m_rates) m_rates.reset(new CurrencyExchangeRateSubForm);
    return m_rates.get();
}

std::vector<FormBinding> CCurrency::GetBindings() {
    return {{nameField, ListNameBinder()},
            {codeField, CodeBinder()},
            {ratesForm, CurrencyExchangeRateSubForm::Procedure, GetCurrencyExchangeRateSubForm()},
            {inactiveBox, IsHiddenBinder()}};
}

void CCurrency::InitializeEditForm(FormWinTag* form, short view) {
    const bool isUserDefined = GetIsUserDefinedCurrency() != 0;
    Enable(form, isUserDefined, nameField, codeField);
    PrintCurrencyFormat(form);
    SmallListElement::InitializeEditForm(form, view);
    Show(form, !IsHomeCurrency(), ratesForm);
}

// A code has three letters; more can't be typed.
short CCurrency::BeforeKey(short object, KeyEvenInfoTag* key, FormWinTag* form) {
    if (object != codeField || key->m_code > 0xFF || !std::isalnum(key->m_code)) return 0;
    const FormObjTag* field = form->Find(codeField);
    int start = 0, end = 0;
    FOEditGetSel(field, start, end);
    return field->GetText().size() == 3 && start == end;
}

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

bool CCurrency::IsEditDataDirty(void* editState) {
    return SmallListElement::IsEditDataDirty(editState) || (m_rates && m_rates->IsDirty());
}

bool CCurrency::NeedInternalLocks4ElementWritten(void*) { return m_rates && m_rates->IsDirty(); }

bool CCurrency::AcquireInternalLocks4ElementWritten(LockReturnInfoType* info) {
    return !m_rates || m_rates->AcquireInternalLocks4ElementWritten(info);
}

void CCurrency::ReleaseInternalLocks4ElementWritten() {
    if (m_rates) m_rates->ReleaseInternalLocks4ElementWritten();
}

// The currency itself stays written when one of its rates can't be.
bool CCurrency::WriteAdditionalElementData(bool, void*) {
    if (m_rates && !m_rates->OnSave(GetRecNum())) OVWarnMsgO3(2013);
    return true;
}

void SetStdCurrencyDropdownBehavior(FormObjTag* object) {
    if (!Util::Ops::Verify(object != nullptr, "hOrvaFill")) return;
    object->style &= ~0x1000u;
    object->options |= 1u;
}
