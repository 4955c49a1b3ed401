// What the forms of a workers' compensation code edit beside its record, and the search bar of the
// list.
#pragma once

#include <optional>

#include "frame/field_binders.h"
#include "platform/basekit/baltype.h"
#include "platform/basekit/datetype32.h"
#include "platform/extrapack/search_subform.h"

class CWorkersCompCode;

// Says so in the list of payroll refusals.
inline constexpr short exemptIsFixed = 460;

// A rate and the date from which it is to be used. They reach the code's history when it is saved.
class WorkersCompCodeEditState {
  public:
    virtual ~WorkersCompCodeEditState() = default;

    // With the rate that the code has ahead. That of another code than the edited one is a change.
    void Fill(const CWorkersCompCode& code, bool isCopy);
    bool IsDirty() const;
    // May ask about paychecks that the rate would have applied to.
    ResultCode Validate(const CWorkersCompCode& code) const;

    const BalType& GetRate() const { return m_rate; }
    // An empty field is no rate.
    ResultCode SetRate(const BalType& rate, CBFunctor0 = {});
    const DateType32& GetStartDate() const { return m_startDate; }
    ResultCode SetStartDate(const DateType32& date, CBFunctor0 = {});

    auto* RateBinder() const {
        return MakeBinder(this, &WorkersCompCodeEditState::SetRate,
                          &WorkersCompCodeEditState::GetRate);
    }
    auto* StartDateBinder() const {
        return MakeBinder(this, &WorkersCompCodeEditState::SetStartDate,
                          &WorkersCompCodeEditState::GetStartDate);
    }

  private:
    BalType m_rate, m_initialRate;
    DateType32 m_startDate, m_initialStartDate;
    bool m_isCopy = false;
};

// Finds codes by their name, and by the rate that they have on a date.
class WorkersCompCodeSubformHandler : public ElfListSubformHandler {
  public:
    // It has no form of the shared kinds.
    WorkersCompCodeSubformHandler() : ElfListSubformHandler(0, 0) {}

    void FindRate(DateType32 date, const BalType& rate);
    void Reset();
    bool Shows(const CAbstractEdListElement& element) const override;
    // Has the windows of the list search again.
    void DataChanged() const;

  private:
    DateType32 m_date;
    std::optional<BalType> m_rate;
};
