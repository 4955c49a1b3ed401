// A row of the editor's table of related units. The table shows the active units of the set but its
// base unit, so that a unit's row isn't its position in the set.
#pragma once

#include "lists/units/uomeditset.h"

class UOMEditSetConvTable {
  public:
    enum Column : short { nameColumn = 1, abbreviationColumn = 2, ratioColumn = 3 };

    explicit UOMEditSetConvTable(UOMEditSet* editor) : m_pEditSet(editor) {}

    // Both answer 0 where there is no such row.
    std::size_t ConvertVisibleToActualRow(std::int64_t row) const;
    std::int64_t ConvertActualToVisibleRow(std::size_t position) const;
    ResultCode SetCurrentRow(std::int64_t row);

    // Of the unit in the current row.
    Util::TString GetName() const;
    Util::TString GetAbbrv() const;
    BalType GetRatio() const;
    ResultCode SetName(const Util::TString& name, CBFunctor0 sender = {});
    ResultCode SetAbbrv(const Util::TString& abbreviation, CBFunctor0 sender = {});
    ResultCode SetRatio(const BalType& ratio, CBFunctor0 sender = {});
    ResultCode ValidateName(const Util::TString& name) const;
    ResultCode ValidateAbbrv(const Util::TString& abbreviation) const;
    // Tells or asks the person itself. A ratio may be missing until the form is saved.
    ResultCode ValidateRatio(const BalType& ratio) const;

    int GetRowCount() const { return static_cast<int>(m_pEditSet->GetRows().size()); }

  private:
    // Null, after a failed check, without one.
    CUnit::ConvUnit GetUnit() const;

    UOMEditSet* m_pEditSet;
    std::size_t m_position = 0;
};
