// The exchange rates in the edit form of a foreign currency: a calendar, and a table with the date
// and the rate of each. A person adds a rate by choosing a date or by typing a row. Nothing is
// written before the currency is saved; its element then lets the sub-form lock, write and release
// what was changed.
#pragma once

#include <map>
#include <memory>
#include <set>
#include <vector>

#include "lists/currency/el_cexchange_rate_history.h"
#include "platform/choicebook/prefs.h"
#include "platform/formsmith/calendar.h"
#include "platform/formsmith/table_source.h"
#include "platform/toolbench/exchange_rate.h"

class CurrencyExchangeRateSubForm;

// One row of the table.
class CurrencyExchangeRateTableRowData {
  public:
    explicit CurrencyExchangeRateTableRowData(CurrencyExchangeRateSubForm& owner)
        : m_owner(owner) {}

    // Without a date and a rate a row stands for nothing.
    struct Values {
        int recNum = 0;  // of the stored rate, 0 for a new one
        DateType32 date;
        float rate = noRate;
        bool modified = false;
    };
    Values m_values;
    // While the currency is being saved.
    std::unique_ptr<CExchangeRateHistory> m_record;

    const DateType32& GetDate() const { return m_values.date; }
    ResultCode SetDate(const DateType32& date, CBFunctor0);
    const float& GetRate() const { return m_values.rate; }
    ResultCode SetRate(const float& rate, CBFunctor0);
    // A rate can be above 0 or missing.
    ResultCode ValidateRate(const float& rate) const;

    bool NeedsSave() const;

  private:
    CurrencyExchangeRateSubForm& m_owner;
};

// Marks the dates that have a rate.
class CurrencyCalendarIF final : public ICalendar {
  public:
    explicit CurrencyCalendarIF(CurrencyExchangeRateSubForm& owner) : m_owner(owner) {}

    DateType32 GetToday() override;
    void SetCurrentDate(DateType32 date) override;
    void OnDateChosen(DateType32 date) override;
    void SetCalendarObject(FormObjTag* calendar) override { m_calendar = calendar; }
    bool IsDateMarked(DateType32 date) override { return m_marked.contains(date); }
    // False when the date was marked before.
    bool AddDate(DateType32 date);
    // In place of those that are marked now.
    void SetDates(std::set<DateType32> dates);

  private:
    std::set<DateType32> m_marked;
    CurrencyExchangeRateSubForm& m_owner;
    FormObjTag* m_calendar = nullptr;
};

namespace CurrencyResult {
inline constexpr std::int32_t rateMissing = static_cast<std::int32_t>(0x80041426);
}  // namespace CurrencyResult

class CurrencyExchangeRateSubForm final : public TableSource<CurrencyExchangeRateTableRowData>,
                                          CNotify<CNotifyDataEdListElementForUI>,
                                          CNotify<CNotifyDataPrefsChanged> {
  public:
    CurrencyExchangeRateSubForm() : TableSource(Row(*this)) {}

    // The procedure of the sub-form, whose reference value is the object.
    static std::int64_t Procedure(FormMgrTag* subForm, FormEventType event, FormObjTag* object,
                                  short objectId, std::int64_t lData1, std::int64_t lData2);

    // Shows the rates of a currency; ClearTable comes first. False when they can't all be read.
    bool OnGetData(int currency);
    void ClearTable();

    bool IsDirty() const;
    // Locks the rates that will be written: all of them or none.
    bool AcquireInternalLocks4ElementWritten(LockReturnInfoType* info);
    // Writes the rates of the currency. False when one of them can't be; those before it are
    // written.
    bool OnSave(int currency);
    void ReleaseInternalLocks4ElementWritten();

    // Whether the currency may be edited: its form locks it for that.
    bool CanChangeRows() const;
    // Whether somebody has entered a date without its rate. The rows that the keyboard and the
    // calendar open by themselves are dropped when they stay empty.
    bool LacksRate() const;
    // Goes to the row of a date, which is added when there is none.
    void SelectDateRow(DateType32 date);
    // A row that gets another date no longer stands for its stored rate.
    void GiveUpRecord(int recNum, DateType32 date);

  private:
    using Row = CurrencyExchangeRateTableRowData;

    bool OnInitSubForm(FormMgrTag* subForm);
    void DisplayTableText(FormMgrTag* subForm);

    int GetRowCount() override { return static_cast<int>(m_rows.size()); }
    Row& RowAt(int row) override { return *m_rows[row]; }
    std::vector<FormBinding> GetColumns() override;
    void OnAttached() override;
    void OnDetached() override;
    bool CanInsert(int row) override { return row == 0 || m_rows[row - 1]->GetDate().IsSet(); }
    bool OnInsertRows(int row, int count) override;
    bool OnDeleteRows(int row, int count) override;
    void OnRowEntered(int row) override;
    bool OnValidateRow(int row) override;
    void OnCellRefused(int row, short column, ResultCode result) override;
    void OnCellChanged(int row, short) override { m_rows[row]->m_values.modified = true; }
    bool OnBeforeKey(const KeyEvenInfoTag& key) override;

    // Puts a row where its date belongs. False when another row has that date.
    bool MoveRowToDatePosition(int& row);
    // The row of the date, or the place where it belongs; `without` is a row that doesn't count.
    int FindPlace(DateType32 date, bool& exists, int without = -1) const;
    void DeleteAtSave(int recNum, DateType32 date);
    void MarkDates();
    // After the sub-form itself has changed the current row.
    void RefreshColumns();
    void SettleWhatIsSaved();
    void ReleaseRecords();

    void OnNotify(const CNotifyDataEdListElementForUI* changed) override;
    // What was told of rates before didn't reach the file.
    void OnChangesTakenBack();
    void OnNotify(const CNotifyDataPrefsChanged* change) override;
    void AddOrUpdateRow(const CExchangeRateHistory& rate);
    void RemoveRow(int recNum);
    void RemoveFromDeleteList(int recNum);

    FormMgrTag* m_subForm = nullptr;
    CurrencyCalendarIF m_calendar{*this};
    std::vector<std::unique_ptr<Row>> m_rows;
    int m_currency = 0;
    std::vector<std::unique_ptr<CExchangeRateHistory>> m_toDelete;
    // Rates that the table doesn't show: inactive and deleted ones. A row that is typed for such a
    // date takes the record over.
    std::map<DateType32, int> m_hidden;
    // The sub-form itself changes the table.
    bool m_busy = false;
    // What is told of changed rates are the sub-form's own.
    bool m_saving = false;
};
