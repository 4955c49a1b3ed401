// Workers' compensation codes: the kinds of work by which the insurance premium is charged, as a
// rate for each 100.00 of gross wages. Employees and the lines of paychecks name one. The code
// "Exempt" is made when it is first needed, and stays.
#pragma once

#include <optional>

#include "frame/registry.h"
#include "frame/small_list.h"
#include "lists/payroll/el_cworkerscompcode_codes.h"
#include "lists/payroll/el_cworkerscompcode_record.h"
#include "platform/rollbook/element_options.h"
#include "platform/wagetools/payroll_lock.h"

class CWorkersCompCode : public SmallListElement<CWorkersCompCode, WorkersCompCodeType,
                                                 WorkersCompCodeRow, GetWorkersCompCodeListPtr>,
                         public FinishedBeforeWrite {
  public:
    using SmallListElement::SmallListElement;
    static constexpr char holderCheck[] = "m_pWorkersCompCode != 0";
    static const SmallListInfo info;
    // The list is younger than the files whose records lack something.
    static constexpr int updateVersion = 0;
    static constexpr bool mendsOldRecords = false;
    // Its record has room for custom fields, but none can be defined for it.
    static constexpr int attributesOf = 0;
    bool ContainAttributes() const override { return false; }

    LIST_FIELD(Description, description, DescriptionBinder,
               FitsOr<WorkersCompResult::descriptionTooLong>);
    void GetDescription(char (&buffer)[32]) const { StoreText(buffer, GetDescription()); }

    // Today's. Where there is none, IsNoRate holds for the rate, and the date is null.
    BalType GetCurrentRate() const;
    DateType32 GetEffectiveDateOfCurrentRate() const;
    BalType GetNextRate() const;
    DateType32 GetEffectiveDateOfNextRate() const;
    // These two change what this element answers, and not the history.
    ResultCode SetCurrentRate(const BalType& rate, CBFunctor0 sender = {});
    ResultCode SetEffectiveDateOfCurrentRate(const DateType32& date, CBFunctor0 sender = {});

    // Today's or a later one.
    bool HasRate() const { return GetCurrentRate().IsNonZero() || GetNextRate().IsNonZero(); }

    BalType GetRateInEffect(const DateType32& date) const { return GetHistory().GetRate(date); }
    // See RateHistory::Add and WorkersCompCodeType::SetRate.
    ResultCode AddNewRate(const BalType& rate, const DateType32& date);
    ResultCode SetRateAndEffectiveDate(DateType32 date, const BalType& rate);
    ResultCode SetRateHistory(const RateHistory& history);
    // Answers the number of entries.
    short CopyRateHistory(RateHistory* target) const;
    short GetRateHistory(DateType32** starts, DateType32** ends, BalType** rates) const {
        return GetHistory().GetRateHistory(starts, ends, rates);
    }
    short GetRateHistory(DateType32 from, DateType32 to, DateType32** starts, DateType32** ends,
                         BalType** rates) const {
        return GetHistory().GetRateHistory(from, to, starts, ends, rates);
    }
    // Behind the last rate both dates are null.
    ResultCode GetFirstRateHistory(BalType& rate, DateType32& start, DateType32& end);
    ResultCode GetNextRateHistory(BalType& rate, DateType32& start, DateType32& end);
    [[nodiscard]] bool WriteRateHistory() { return GetHistory().WriteToDisk(GetRecNum()); }
    // Into the log.
    void DumpRateHistory() const;

    bool IsExemptCode() const;
    // Makes it where the list lacks it.
    static ResultCode GetExemptCode(CWorkersCompCode& exempt);
    bool HasTargets() { return ElementHasTargets(); }

    ResultCode Validate(FormWinTag* form, void* editState) override;
    bool IsSpecialRecord() const override { return IsExemptCode(); }
    bool InUse(unsigned char showMessages) override;
    CanMergeTag CanMerge(CAbstractEdListElement&, long&) const override { return mergeRefused; }
    bool Merge(CAbstractEdListElement&) override { return Util::Ops::Verify(false, "FALSE"); }
    static const NamedIn<TargType> inTarg;
    bool UsedInTarg(TargType*) const override { return true; }

    // The edit state is a WorkersCompCodeEditState; `source` points to a code that it is copied
    // from.
    void* InitEditState(std::int64_t source) override;
    void ReinitEditState(void* editState, std::int64_t source) override;
    void DestroyEditState(void* editState) override;
    bool IsEditDataDirty(void* editState) override;
    bool ShouldUseEditStateForCOM() const override { return false; }
    void FinishSeparateEdit(FormWinTag* form, bool isNew, void* editState) override;
    void UndoFinish() override;
    bool HasPayrollFeatureLock() const { return m_payrollFeature.IsLocked(); }

    void SetPopMenuState(SetMenuStateTag* state, short view) override;
    static ElfListSubformHandler* NewSearchHandler();
    // Has the windows of the list drawn anew.
    static void InvalClient();

  private:
    void DumpDescription(ElementDump& dump) const override {
        dump.Tag("Description", GetDescription());
    }
    RateHistory GetHistory() const;
    // Makes the rates of the loaded record, or else of the row, those of today.
    void UpdateRates() const;

    std::optional<RateHistoryIterator> m_iterator;
    // Without the rate of the form, while that is being saved.
    std::optional<RateHistory> m_historyBeforeFinish;
    OVPLock m_payrollFeature;
};

using CWorkersCompCodeUpdateManager = SmallListUpdateManager<CWorkersCompCode>;
using RefCountedWorkersCompCodeType = RefCountedRecord<WorkersCompCodeType>;

inline constexpr ListOrder WorkersCompCodeCompare = CompareByName;
ListProcedure WorkersCompCodeProc;

extern template class RefCountedRecord<WorkersCompCodeType>;
extern template class ListElement<CWorkersCompCode, WorkersCompCodeType, WorkersCompCodeRow,
                                  GetWorkersCompCodeListPtr>;
extern template class SmallListElement<CWorkersCompCode, WorkersCompCodeType, WorkersCompCodeRow,
                                       GetWorkersCompCodeListPtr>;
