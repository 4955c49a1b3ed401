// The small form that adds one unit to a set, when a person has typed into a field a unit that the
// set lacks. The set is locked for as long as the form is open.
#pragma once

#include "lists/units/el_cunit.h"

class UOMOrvaAdd {
  public:
    enum Object : short {
        explanation = 300,
        nameField = 301,
        abbreviationField = 302,
        ratioLabel = 303,
        ratioField = 304,
    };

    // `unit` is new and has the set as its parent. Whether it was saved.
    bool RunOrvaAdd(CUnit* unit, EdListEditData* edit, FormWinTag* parent);

    const char* GetConvName() const;
    ResultCode SetConvName(const char* name, CBFunctor0 sender);
    ResultCode ValidateConvName(const char* name);
    const char* GetConvAbbrv() const;
    ResultCode SetConvAbbrv(const char* abbreviation, CBFunctor0 sender);
    ResultCode ValidateConvAbbrv(const char* abbreviation);
    BalType GetConvRatio() const;
    ResultCode SetConvRatio(const BalType& ratio, CBFunctor0 sender);
    ResultCode ValidateConvRatio(const BalType& ratio);

    // 1, after telling the person why, when the unit can't be saved as it is.
    int ValidateFields(FormWinTag* form);
    // The name of an inactive unit is taken, its abbreviation is free.
    bool IsNameUnique(const Util::TString& name) const;
    bool IsAbbrvUnique(const Util::TString& abbreviation) const;
    void ShowInvalidRatioMessage() const;

  private:
    static std::int64_t FormProc(FormWinTag* form, FormEventType event, FormObjTag* object,
                                 short objectId, std::int64_t lData1, std::int64_t lData2);
    void SetUpForm(FormWinTag* form) const;
    bool HasUnit() const { return Util::Ops::Verify(m_pConvUnit, "m_pConvUnit"); }
    CUnit GetBaseUnit() const { return CUnit(m_unitSet.GetBaseRecNum(), featurePlain); }
    template <class Test>
    bool NoUnitOfSet(Test test) const;

    CUnit m_unitSet;
    CUnit* m_pConvUnit = nullptr;
    CSimpleAdvisorSite m_nameListeners, m_abbreviationListeners, m_ratioListeners;
};
