// The wizard's check lists: the taxes that an item affects, and the items that raise or lower the
// wages of a tax.
#include "lists/payroll/el_pitem_wizard.h"
#include "platform/formsmith/sub_form.h"
#include "platform/formsmith/table_source.h"
#include "platform/wagedepot/payroll_texts.h"

using namespace PayItemWizard;

namespace {

// A row is the index of its entry in the list.
class CheckList : public TableSource<short> {
  protected:
    explicit CheckList(TeskTableTag& table)
        : m_wizard(*static_cast<CCPayItemEditStateType*>(
              static_cast<CWizardIF*>(SubFormGetRefCon(TableGetFormMgr(&table))))) {}

    virtual CTaxabilityList& GetList() = 0;
    virtual bool Shows(short entry) = 0;
    virtual ResultCode Check(short entry, bool affects) = 0;

    CCPayItemEditStateType& m_wizard;

  private:
    // The list may have been loaded anew.
    int GetRowCount() final {
        m_rows.clear();
        for (short entry = 0; entry < GetList().GetNumItems(); ++entry) {
            if (Shows(entry)) m_rows.push_back(entry);
        }
        return static_cast<int>(m_rows.size());
    }
    short& RowAt(int row) final { return m_rows[row]; }

    std::vector<FormBinding> GetColumns() final {
        const auto isChecked = [this](short entry) { return GetList().GetItem(entry).affectsTax; };
        const auto check = [this](short entry, bool affects) { return Check(entry, affects); };
        const auto name = [this](short entry) {
            return std::string(GetList().GetItem(entry).name);
        };
        return {{checkColumn, Cell(isChecked, check)}, {nameColumn, Cell(name)}};
    }

    std::vector<short> m_rows;
};

class AffectedTaxes final : public CheckList {
  public:
    explicit AffectedTaxes(TeskTableTag& table) : CheckList(table) {}

  private:
    CNonGrossTaxabilityList& GetList() override { return m_wizard.cNonGrossTaxabilityList; }
    bool Shows(short entry) override { return entry < GetList().GetNumVisibleItems(); }
    ResultCode Check(short entry, bool affects) override {
        m_wizard.taxabilityEdited = true;
        short paired = -1;
        return GetList().SetAffectsTax(entry, affects, &m_wizard.GetRecord(), &paired);
    }
};

template <bool ofDeductions>
class TaxedItems final : public CheckList {
  public:
    explicit TaxedItems(TeskTableTag& table) : CheckList(table) {}

  private:
    CGrossTaxabilityList& GetList() override { return m_wizard.cGrossTaxabilityList; }
    bool Shows(short entry) override {
        return (GetList().GetPayItem(entry).GetPayItemType() == PAYITEM_DEDUCTION) == ofDeductions;
    }
    ResultCode Check(short entry, bool affects) override {
        constexpr short alwaysWages = 238;
        const CCPayItem& item = GetList().GetPayItem(entry);
        if (PSRestrictGrossAffectsPItem(m_wizard.GetRecord(), item)) return Result::fail;
        if (item.GetTypeInfo().IsCompensation()) {
            WarnOfPayroll(alwaysWages);
            return Result::fail;
        }
        GetList().SetIsChanged(entry, true);
        return GetList().SetAffectsTax(entry, affects);
    }
};

}  // namespace

std::int64_t NonGrossListTableProc(TeskTableTag* table, PopMsgTag message, std::int64_t lData1,
                                   std::int64_t lData2) {
    return TableSourceProcedure<AffectedTaxes>(table, message, lData1, lData2);
}

std::int64_t GrossListTableProc(TeskTableTag* table, PopMsgTag message, std::int64_t lData1,
                                std::int64_t lData2) {
    return TableSourceProcedure<TaxedItems<false>>(table, message, lData1, lData2);
}

std::int64_t GrossDeductListTableProc(TeskTableTag* table, PopMsgTag message, std::int64_t lData1,
                                      std::int64_t lData2) {
    return TableSourceProcedure<TaxedItems<true>>(table, message, lData1, lData2);
}
