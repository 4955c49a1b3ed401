/*
 * Edits the exchange rates of one currency in a table with a row for each date, next to a calendar
 * that marks the dates with a rate. Entries stay in the rows, and deletions in a list, until the
 * currency is saved: locks are taken, OnSave deletes and writes, and the release of the locks
 * compares the rows with what was stored. Inactive rates aren't shown but are remembered by date,
 * so that a new entry can take over their record. Changes stored elsewhere are merged into the
 * rows, and a busy flag tells the code's own row changes from the user's.
 */
#include "lists/currency/currencyexchangeratesubform.h"

#include <algorithm>

#include "lists/currency/exchange_rate_saving.h"
#include "lists/currency/home_currency.h"
#include "platform/choicebook/prefs.h"
#include "platform/formsmith/messages.h"
#include "platform/formsmith/sub_form.h"
#include "platform/formsmith/window_events.h"
#include "platform/rollbook/actions.h"
#include "platform/rollbook/list_locks.h"
#include "platform/rollbook/places.h"
#include "platform/toolbench/dates.h"
#include "platform/toolbench/exchange_rate.h"

namespace {

constexpr short subFormId = 2470;
constexpr short homeText = 2473, exampleText = 2474;
constexpr short calendarField = 2475, ratesTable = 2476;
constexpr short dateColumn = 2478, rateColumn = 2479;
// The position of the rate column as TableSelectRow takes it, not its field number.
constexpr int rateColumnPlace = 1;
constexpr std::uint32_t guideLines = 0xA000;

constexpr int sameDateWarning = 2011, rateWarning = 2012, noDateWarning = 2047;
constexpr auto rateNotPositive = static_cast<ResultCode>(0x8004054C);

// Sets a flag for as long as it lives.
class While {
  public:
    // The earlier value is put back at the end, so an inner scope doesn't clear the flag for an
    // outer one.
    explicit While(bool& flag) : m_flag(flag), m_before(std::exchange(flag, true)) {}
    ~While() { m_flag = m_before; }
    While(const While&) = delete;
    While& operator=(const While&) = delete;

  private:
    bool& m_flag;
    const bool m_before;
};

bool IsShown(const CExchangeRateHistory& rate) {
    return !rate.GetIsHidden() && !rate.GetMarkedForDeletion();
}

}  // namespace

ResultCode CurrencyExchangeRateTableRowData::SetDate(const DateType32& date, CBFunctor0) {
    // When the form can't be edited, the date stays as it was and no error is reported.
    if (!m_owner.CanChangeRows()) return Result::ok;
    // The date of a stored rate is fixed: with another one it is another rate.
    if (date != m_values.date && m_values.recNum != 0) {
        // The row lets go of its record, which is deleted at the save, and goes on as a new rate.
        // This must come before the new date is set, as the record is noted under its old one.
        m_owner.GiveUpRecord(std::exchange(m_values.recNum, 0), m_values.date);
    }
    m_values.date = date;
    return Result::ok;
}

ResultCode CurrencyExchangeRateTableRowData::SetRate(const float& rate, CBFunctor0) {
    const ResultCode result = ValidateRate(rate);
    if (!Result::Failed(result) && m_owner.CanChangeRows()) m_values.rate = rate;
    return result;
}

ResultCode CurrencyExchangeRateTableRowData::ValidateRate(const float& rate) const {
    // An empty rate is accepted too: for a stored rate it means deletion at the save. Zero and
    // negative rates are refused.
    return rate > 0 || IsNoRate(rate) ? Result::ok : rateNotPositive;
}

bool CurrencyExchangeRateTableRowData::NeedsSave() const {
    const bool isEmpty = IsNoRate(m_values.rate) || !m_values.date.IsSet();
    // A stored rate that was changed counts even when it was emptied, since its record must then
    // be deleted. A new row counts only with both a date and a rate.
    return m_values.modified && (m_values.recNum != 0 || !isEmpty);
}

DateType32 CurrencyCalendarIF::GetToday() { return GetSystemDate(); }
void CurrencyCalendarIF::SetCurrentDate(DateType32 date) {
    if (m_calendar) FOCalSetNewDate(m_calendar, date);
}
void CurrencyCalendarIF::OnDateChosen(DateType32 date) { m_owner.SelectDateRow(date); }

bool CurrencyCalendarIF::AddDate(DateType32 date) {
    // A date that is marked already needs no repainting.
    if (!m_marked.insert(date).second) return false;
    FOCalInvalidate(m_calendar);
    return true;
}

void CurrencyCalendarIF::SetDates(std::set<DateType32> dates) {
    if (dates == m_marked) return;
    m_marked = std::move(dates);
    FOCalInvalidate(m_calendar);
}

std::int64_t CurrencyExchangeRateSubForm::Procedure(FormMgrTag* subForm, FormEventType event,
                                                    FormObjTag*, short, std::int64_t lData1,
                                                    std::int64_t) {
    auto* rates = static_cast<CurrencyExchangeRateSubForm*>(SubFormGetRefConFromFormMgr(subForm));
    if (!rates) return 0;
    constexpr short tableMenu = 301;
    switch (event) {
        case subFormSetUp:
            // The event reports failure with a nonzero result, the reverse of what OnInitSubForm
            // returns.
            return !rates->OnInitSubForm(subForm);
        case subFormShown:
            rates->DisplayTableText(subForm);
            return 0;
        case subFormGetMenu:
            return ListData(new MenuInfo(tableMenu, GetOVWinInstance(), false, true));
        case subFormFreeMenu:
            // Frees what was allocated for subFormGetMenu.
            delete ListData::Pointer<MenuInfo>(lData1);
            return 0;
        default:
            return 0;
    }
}

bool CurrencyExchangeRateSubForm::OnInitSubForm(FormMgrTag* subForm) {
    m_subForm = subForm;
    return SubFormSetOffsets(subForm, GetOVListsInstance(), subFormId, subFormId,
                             {{calendarField, &m_calendar}, {ratesTable, this}});
}

void CurrencyExchangeRateSubForm::DisplayTableText(FormMgrTag* subForm) {
    constexpr int texts = 2481;
    const CCurrency currency = GetHomeCurrency();
    const Util::TString home = *currency.GetCode() ? currency.GetCode() : "USD";
    constexpr int inHomeCurrency = 2482, example = 2483;
    // The example needs two different currencies: CAD is set against USD, and every other home
    // currency against CAD.
    const char* other = home == "CAD" ? "USD" : "CAD";
    Util::TString text;
    text.FormatPositional(Util::TString(GetOVListsInstance(), texts, inHomeCurrency), home.c_str());
    FormWinSetObjTitle(subForm, homeText, text.c_str());
    text.FormatPositional(Util::TString(GetOVListsInstance(), texts, example), home.c_str(), other,
                          WriteRate(0.993F).c_str());
    FormWinSetObjTitle(subForm, exampleText, text.c_str());
}

bool CurrencyExchangeRateSubForm::OnGetData(int currency) {
    m_currency = currency;
    // A currency that isn't stored yet has no rates to read.
    if (currency == 0 || currency == newRecNum) return true;
    // Filling the table inserts rows, which would otherwise count as the user beginning to edit.
    const While busy(m_busy);
    const std::unique_ptr<ElfListType> rates(GetExchangeRatesPerCurrencyElflist(currency, true));
    if (!Util::Ops::Verify(rates != nullptr, "pElfList != NULL")) return true;
    CExchangeRateHistory rate;
    ElfListIter iter(rates.get(), &rate);
    // The list is read from its end and each shown rate is appended at the bottom. Later
    // insertions rely on dates that rise from top to bottom.
    for (iter.InitLast(); iter.HasPrev();) {
        if (iter.Prev().Failed()) return false;
        const DateType32 date = rate.GetAsOfDate();
        if (!IsShown(rate)) {
            m_hidden[date] = rate.GetRecNum();
            continue;
        }
        const int row = static_cast<int>(m_rows.size());
        // The insertion calls back OnInsertRows, which creates the entry in m_rows that the next
        // line fills.
        if (!m_table || !TableInsertRows(m_table, row, 1)) return false;
        // The modified flag isn't given and keeps its default, so a row that was just read doesn't
        // ask to be saved.
        m_rows[row]->m_values = {rate.GetRecNum(), date, rate.GetExchangeRate()};
        m_calendar.AddDate(date);
    }
    return true;
}

void CurrencyExchangeRateSubForm::ClearTable() {
    // Without the flag, OnDeleteRows would note each stored rate for deletion.
    const While busy(m_busy);
    if (m_table) TableDeleteRows(m_table, 0, TableGetTotRows(m_table));
    m_rows.clear();
    m_calendar.SetDates({});
    m_toDelete.clear();
    m_hidden.clear();
}

bool CurrencyExchangeRateSubForm::IsDirty() const {
    return !m_toDelete.empty() || std::any_of(m_rows.begin(), m_rows.end(),
                                              [](const auto& row) { return row->NeedsSave(); });
}

// Finds new rows that have a date but no rate. NeedsSave passes over them, so a save would drop
// them without a word.
bool CurrencyExchangeRateSubForm::LacksRate() const {
    return std::ranges::any_of(m_rows, [](const auto& row) {
        const Row::Values& values = row->m_values;
        return values.modified && values.recNum == 0 && values.date.IsSet() &&
               IsNoRate(values.rate);
    });
}

// Locks the records to delete, then a record for each row to save, then the list itself. The first
// failure stops the sequence and gives back the records, so a save begins with all locks or none.
bool CurrencyExchangeRateSubForm::AcquireInternalLocks4ElementWritten(LockReturnInfoType* info) {
    const auto lock = [&](const auto& record) { return record->AcquireWriteLock(info); };
    const auto lockRow = [&](const auto& row) {
        if (!row->NeedsSave()) return true;
        const int recNum = row->m_values.recNum;
        // The record stays with its row until the locks are released. OnSave writes through it,
        // and afterwards its number tells whether the rate was stored.
        row->m_record =
            std::make_unique<CExchangeRateHistory>(recNum ? recNum : newRecNum, featurePlain);
        return lock(row->m_record);
    };
    const bool locked = std::all_of(m_toDelete.begin(), m_toDelete.end(), lock) &&
                        std::all_of(m_rows.begin(), m_rows.end(), lockRow) &&
                        EdListLockList(info, GetExchangeRateHistoryListPtr());
    if (!locked) ReleaseRecords();
    // While this is set, OnNotify ignores the changes that the save itself causes.
    m_saving = locked;
    return locked;
}

void CurrencyExchangeRateSubForm::ReleaseInternalLocks4ElementWritten() {
    m_saving = false;
    EdListReleaseLockList(GetExchangeRateHistoryListPtr());
    // Must come before ReleaseRecords, which drops the records that the comparison needs.
    SettleWhatIsSaved();
    ReleaseRecords();
}

// The save may have failed, as a whole or from one rate on. The list tells what has reached the
// file; the rest is kept for the next save.
void CurrencyExchangeRateSubForm::SettleWhatIsSaved() {
    const auto exists = [](int recNum) {
        return EdListHasElement(GetExchangeRateHistoryListPtr(), recNum);
    };
    for (const auto& record : m_toDelete) record->ReleaseWriteLock();
    // A record that is gone needs no further deletion. One that still exists stays in the list for
    // the next save.
    std::erase_if(m_toDelete, [&](const auto& record) { return !exists(record->GetRecNum()); });
    std::erase_if(m_hidden, [&](const auto& hidden) { return !exists(hidden.second); });
    for (const auto& row : m_rows) {
        if (!row->m_record) continue;
        Row::Values& values = row->m_values;
        const int recNum = row->m_record->GetRecNum();
        if (!exists(recNum)) {
            // Without a record there are two cases. An emptied rate was deleted, so the row keeps
            // only its date; a new rate wasn't written, so it stays as entered.
            if (IsNoRate(values.rate)) values = {0, values.date};
            continue;
        }
        const CExchangeRateHistory stored(recNum, featurePlain);
        // The record exists but doesn't show the entered rate, so the write didn't get through and
        // the row stays modified.
        if (!IsShown(stored) || stored.GetExchangeRate() != values.rate) continue;
        // Gives a new rate its record number and resets the modified flag.
        values = {recNum, values.date, values.rate};
        m_hidden.erase(values.date);
        // A new currency gets its number only in the save. From here on OnNotify can recognize its
        // rates.
        m_currency = stored.GetCurrencyId();
    }
}

void CurrencyExchangeRateSubForm::ReleaseRecords() {
    for (const auto& record : m_toDelete) record->ReleaseWriteLock();
    for (const auto& row : m_rows) {
        if (row->m_record) row->m_record->ReleaseWriteLock();
        row->m_record.reset();
    }
}

bool CurrencyExchangeRateSubForm::OnSave(int currency) {
    const auto remove = [](const auto& record) {
        return EdListDoDelete(record->GetList(), record->GetView(), record.get(), false, deleteNow);
    };
    // Deletions go first, so that a date is free again before a new rate is written for it.
    if (!std::all_of(m_toDelete.begin(), m_toDelete.end(), remove)) return false;
    return std::all_of(m_rows.begin(), m_rows.end(), [&](const auto& row) {
        if (!row->NeedsSave()) return true;
        const auto& [recNum, date, rate, modified] = row->m_values;
        if (!Util::Ops::Verify(row->m_record != nullptr, "pExchangeRateHistory != NULL")) {
            return false;
        }
        // An emptied rate gets this far only with a stored record, as NeedsSave skips new rows
        // without a rate.
        return IsNoRate(rate)
                   ? remove(row->m_record)
                   : !Result::Failed(WriteExchangeRate(*row->m_record, currency, date, rate));
    });
}

bool CurrencyExchangeRateSubForm::CanChangeRows() const {
    // Changes by the code itself pass without asking, as do those after the form is detached.
    // Otherwise the window is asked to begin editing, and any result but 0 is a refusal.
    return m_busy || !m_subForm || m_subForm->window.Send(formEditStarts) == 0;
}

std::vector<FormBinding> CurrencyExchangeRateSubForm::GetColumns() {
    return {{dateColumn, Cell(&Row::GetDate, &Row::SetDate)},
            {rateColumn, Cell(&Row::GetRate, &Row::SetRate, &Row::ValidateRate)}};
}

void CurrencyExchangeRateSubForm::OnAttached() { m_table->style = guideLines; }

void CurrencyExchangeRateSubForm::OnDetached() {
    m_subForm = nullptr;
    m_calendar.SetCalendarObject(nullptr);
}

void CurrencyExchangeRateSubForm::OnCellRefused(int, short column, ResultCode result) {
    if (column == rateColumn && result == rateNotPositive) OVWarnMsgO3(rateWarning);
}

bool CurrencyExchangeRateSubForm::OnInsertRows(int row, int count) {
    if (!CanChangeRows()) return false;
    for (int i = 0; i < count; ++i) {
        // Every new row goes in at the same index, so together they push the rows below down by
        // count.
        m_rows.insert(m_rows.begin() + row, std::make_unique<Row>(*this));
    }
    return true;
}

bool CurrencyExchangeRateSubForm::OnDeleteRows(int first, int count) {
    if (!CanChangeRows()) return false;
    const auto begin = m_rows.begin() + first;
    for (auto row = begin; row != begin + count; ++row) {
        const auto& [recNum, date, rate, modified] = (*row)->m_values;
        // Only a user's deletion reaches the stored rate. Rows that the code moves, clears or
        // drops are deleted while m_busy is set, and new rows have no record.
        if (recNum != 0 && !m_busy) DeleteAtSave(recNum, date);
    }
    m_rows.erase(begin, begin + count);
    // The calendar is derived from the remaining rows, so they must be erased first.
    MarkDates();
    return true;
}

void CurrencyExchangeRateSubForm::DeleteAtSave(int recNum, DateType32 date) {
    m_toDelete.push_back(std::make_unique<CExchangeRateHistory>(recNum, featurePlain));
    // With several users, the date also keeps its record number. If record 17 is deleted here and
    // its date is entered again, OnValidateRow gives the row record 17 back instead of creating a
    // second one.
    if (MultiUserMode()) m_hidden[date] = recNum;
}

// An inactive rate that the row had taken over stays as it was.
void CurrencyExchangeRateSubForm::GiveUpRecord(int recNum, DateType32 date) {
    if (IsShown(CExchangeRateHistory(recNum, featurePlain))) DeleteAtSave(recNum, date);
}

void CurrencyExchangeRateSubForm::MarkDates() {
    std::set<DateType32> dates;
    for (const auto& row : m_rows) {
        // A date without a rate isn't marked, whether the row is new or was emptied.
        if (row->GetDate().IsSet() && !IsNoRate(row->GetRate())) dates.insert(row->GetDate());
    }
    m_calendar.SetDates(std::move(dates));
}

void CurrencyExchangeRateSubForm::RefreshColumns() {
    TableDataChanged(m_table, rateColumn);
    TableDataChanged(m_table, dateColumn);
}

void CurrencyExchangeRateSubForm::OnRowEntered(int row) {
    const DateType32 date = m_rows[row]->m_values.date;
    TableEnableColumn(m_table, rateColumn);
    if (date.IsSet()) {
        // A row with a date doesn't let it be typed over; another date is reached through the
        // calendar or a new row.
        TableDisableColumn(m_table, dateColumn, false);
        m_calendar.SetCurrentDate(date);
    } else {
        TableEnableColumn(m_table, dateColumn);
    }
}

bool CurrencyExchangeRateSubForm::OnValidateRow(int row) {
    // This may move the row and change the index, so the values are fetched only afterwards.
    if (!MoveRowToDatePosition(row)) {
        OVWarnMsgO3(sameDateWarning);
        return false;
    }
    auto& [recNum, date, rate, modified] = m_rows[row]->m_values;
    if (!date.IsSet()) {
        // A row that is empty altogether may be left; a rate without a date may not.
        if (IsNoRate(rate)) return true;
        OVWarnMsgO3(noDateWarning);
        return false;
    }
    MarkDates();
    if (IsNoRate(rate)) return true;
    if (const auto hidden = m_hidden.find(date); hidden != m_hidden.end()) {
        // An unseen record already holds this date. The row takes its number, so that the save
        // overwrites that record instead of adding another for the same day. It must count as
        // modified to be saved at all, and must leave the delete list or the save would remove it.
        recNum = hidden->second;
        modified = true;
        RemoveFromDeleteList(recNum);
    }
    return true;
}

// Returns the row that has the date or, if there is none, the index to insert it at: behind the
// last row with an earlier date. With March 1, 3 and 5 in rows 0 to 2, March 4 belongs at 2. The
// row given as without is passed over, so that it doesn't find itself.
int CurrencyExchangeRateSubForm::FindPlace(DateType32 date, bool& exists, int without) const {
    exists = false;
    bool isFirst = true;
    int place = 0;
    for (int row = 0; row < std::ssize(m_rows); ++row) {
        const DateType32 other = m_rows[row]->m_values.date;
        if (row == without || !other.IsSet()) continue;
        isFirst = false;
        if (other == date) {
            exists = true;
            return row;
        }
        if (other < date) place = row + 1;
    }
    // With no dated row to go by, the active row is used, or the top when there is none.
    return isFirst ? std::max(TableGetLastActiveRow(m_table), 0) : place;
}

bool CurrencyExchangeRateSubForm::MoveRowToDatePosition(int& row) {
    // A copy, because deleting the row below destroys the original. It carries along the record
    // number and the modified flag.
    const Row::Values values = m_rows[row]->m_values;
    if (!values.date.IsSet()) return true;
    bool exists = false;
    int place = FindPlace(values.date, exists, row);
    if (exists) return false;
    // Rows without a date have no place of their own.
    while (place < row && !m_rows[place]->m_values.date.IsSet()) ++place;
    // The place was counted with the row still in the table. Moving row 0 behind rows 1 and 2
    // gives 3, which is 2 once row 0 is gone.
    if (place > row) --place;
    if (place == row) return true;
    // Keeps the deletion that is part of the move from deleting the stored rate.
    const While busy(m_busy);
    TableDeleteRows(m_table, row, 1);
    TableInsertRows(m_table, place, 1);
    m_rows[place]->m_values = values;
    TableSelectRow(m_table, place, false, -1, false);
    row = place;
    return true;
}

bool CurrencyExchangeRateSubForm::OnBeforeKey(const KeyEvenInfoTag& key) {
    const PrefsTag* preferences = PrefGetPrefHandleRef();
    const bool goesOn =
        key.m_code == KeyEvenInfoTag::tab ||
        (key.m_code == KeyEvenInfoTag::enter && preferences && preferences->GetCrIsTab());
    const int row = TableGetLastActiveRow(m_table);
    if (!goesOn || TableGetCurrentFieldId(m_table) != rateColumn || row < 0) return false;
    const DateType32 date = m_rows[row]->m_values.date;
    if (!date.IsSet()) return false;
    // Leaving a rate with Tab goes on to the next day, so consecutive rates can be typed in one
    // go: after March 31 comes April 1, in a new row if it has none.
    SelectDateRow(DateAdd(date, 1));
    return true;
}

void CurrencyExchangeRateSubForm::SelectDateRow(DateType32 date) {
    // The current row is checked first and can hold the user back. It may also move, so places are
    // looked up only after that.
    if (!m_table || !TableValidateRow(m_table, true, true)) return;
    bool exists = false;
    const int row = FindPlace(date, exists);
    if (!exists && !TableInsertRows(m_table, row, 1)) return;
    TableSelectRow(m_table, row, false, rateColumnPlace, false);
    if (!exists) m_rows[row]->SetDate(date, CBFunctor0());
    // SetDate changes the row's values directly, so the table has to be told to show them.
    RefreshColumns();
}

void CurrencyExchangeRateSubForm::OnNotify(const CNotifyDataEdListElementForUI* changed) {
    if (m_saving || !m_table || changed->m_list != GetExchangeRateHistoryListPtr() ||
        m_currency == 0 || m_currency == newRecNum) {
        return;
    }
    // A notification without an element stands for a rollback and not for a single rate.
    if (!changed->m_element) return OnChangesTakenBack();
    const While busy(m_busy);
    const auto& rate = static_cast<const CExchangeRateHistory&>(*changed->m_element);
    const bool isOurs = rate.GetCurrencyId() == m_currency;
    if (changed->m_kind == elementDeleted) {
        RemoveRow(rate.GetRecNum());
    } else if (changed->m_kind != elementChanged) {
        return;
    } else if (isOurs && IsShown(rate)) {
        AddOrUpdateRow(rate);
    } else {
        // The rate became inactive or belongs to another currency. If no row has its record,
        // nothing is removed.
        RemoveRow(rate.GetRecNum());
        if (isOurs) m_hidden[rate.GetAsOfDate()] = rate.GetRecNum();
    }
    // A deletion still waiting here lapses: the record is either gone already or has new contents,
    // which are kept.
    RemoveFromDeleteList(rate.GetRecNum());
    RefreshColumns();
}

// The rollback may have been that of the currency's own save, which begins again with what was
// entered.
void CurrencyExchangeRateSubForm::OnChangesTakenBack() {
    const bool isEntered =
        std::ranges::any_of(m_rows, [](const auto& row) { return row->m_values.modified; });
    if (isEntered || !m_toDelete.empty()) return;
    // OnGetData only appends, so the old rows must go first.
    ClearTable();
    OnGetData(m_currency);
}

// The home currency has no rates, and those of the others are in it.
void CurrencyExchangeRateSubForm::OnNotify(const CNotifyDataPrefsChanged* change) {
    if (!m_subForm || !AreCurrenciesChanged(*change->m_hOldPrefs, *change->m_hNewPrefs)) return;
    FormWinTag& form = m_subForm->window;
    // Both texts name the home currency, so they are written anew before the window is laid out
    // again.
    DisplayTableText(m_subForm);
    Show(&form, !CCurrency::GetCurrencyFromFormWin(&form)->IsHomeCurrency(),
         CurrencyForm::ratesForm);
    FormMgrSetWindowSize(&form);
}

void CurrencyExchangeRateSubForm::AddOrUpdateRow(const CExchangeRateHistory& rate) {
    const DateType32 date = rate.GetAsOfDate();
    bool exists = false;
    const int row = FindPlace(date, exists);
    if (!exists) TableInsertRows(m_table, row, 1);
    // What was stored replaces whatever the row for that date held, even an entry that isn't saved
    // yet.
    m_rows[row]->m_values = {rate.GetRecNum(), date, rate.GetExchangeRate()};
    m_calendar.AddDate(date);
    m_hidden.erase(date);
    TableSelectRow(m_table, row, false, -1, false);
}

void CurrencyExchangeRateSubForm::RemoveRow(int recNum) {
    // The record may be known as a hidden one or as a row, so both are searched by its number.
    std::erase_if(m_hidden, [&](const auto& hidden) { return hidden.second == recNum; });
    const auto row = std::find_if(m_rows.begin(), m_rows.end(), [&](const auto& each) {
        return each->m_values.recNum == recNum;
    });
    if (row != m_rows.end()) {
        // OnDeleteRows erases the entry from m_rows, so the iterator is invalid afterwards. The
        // caller must have set m_busy, or the record would be noted for deletion.
        TableDeleteRows(m_table, static_cast<int>(row - m_rows.begin()), 1);
    }
}

void CurrencyExchangeRateSubForm::RemoveFromDeleteList(int recNum) {
    // Only the intention to delete is forgotten; the stored rate isn't touched.
    std::erase_if(m_toDelete, [&](const auto& record) { return record->GetRecNum() == recNum; });
}
