// A field of a form that shows a value of the tax tables for a payroll item.
#pragma once

#include "lists/payroll/el_cpitm.h"

class CTaxTableField {
  public:
    enum Kind : std::int32_t { entered = 0, pickList = 1 };

    CTaxTableField(const CCPayItem& item, std::int32_t law, Kind kind)
        : m_law(law), m_kind(kind), m_payItem(item) {}

    const CCPayItem& mGetPayItem() const { return m_payItem; }
    std::int32_t mGetLaw() const { return m_law; }
    bool mIsPickList() const { return m_kind == pickList; }
    // The day for which the tables are asked, and the version of them that the value came from.
    const DateType32& mGetDate() const { return m_date; }
    void mSetDate(const DateType32& date) { m_date = date; }
    std::int32_t mGetDataTaxVersion() const { return m_dataTaxVersion; }
    void mSetDataTaxVersion(std::int32_t version) { m_dataTaxVersion = version; }
    unsigned char mGetDispWarn() const { return m_displaysWarning; }
    void mSetDispWarn(unsigned char displays) { m_displaysWarning = displays; }
    unsigned char mGetWasError() const { return m_wasError; }
    void mSetWasError(unsigned char wasError) { m_wasError = wasError; }

  private:
    std::int32_t m_law;
    Kind m_kind;
    DateType32 m_date;
    std::int32_t m_dataTaxVersion = 0;
    unsigned char m_displaysWarning = 0;
    unsigned char m_wasError = 0;
    CCPayItem m_payItem;
};

// The filing statuses of a state's withholding.
class CStateWHFStatusPickList : public CTaxTableField {
  public:
    using CTaxTableField::CTaxTableField;
};
