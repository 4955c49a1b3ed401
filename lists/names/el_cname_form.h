// The steps in which the edit form of a name is set up, and in which it follows what a person
// enters and clicks. CName takes them when the engine asks for them.
#pragma once

#include "lists/names/el_cname.h"

class NameFormSteps {
  public:
    explicit NameFormSteps(CName& name) : m_name(name) {}

    // The form is set up again whenever it shows another name, or the same one anew. These two do
    // what is done for every type of name, before and after what is particular to one.
    void BeginEditForm(FormWinTag* form, short view);
    void FinishEditForm(FormWinTag* form, short view);
    void InitCustomerForm(FormWinTag* form);
    void InitVendorForm(FormWinTag* form);
    void InitializeVendorTaxFields(FormWinTag* form);
    // What an employee's form shows and allows, when it is made and for each employee in it.
    void EmployeeOnFormCreate(FormWinTag* form);
    void EmployeeInitEditForm(FormWinTag* form);
    void MaybeDisplayPayrollTab(FormWinTag* form);
    void InitMainTabset(FormWinTag* form);
    void InitPayrollTabs(FormWinTag* form);
    void InitWorkersCompTab(FormWinTag* form);
    // Asks the service broker for the link that offers payroll.
    void ConfigureEmployeePayrollLink(FormWinTag* form);

    // Single objects.
    void SetEditFormTitle(FormWinTag* form);
    void MaybeDisplayJobInfoTab(FormWinTag* form);
    void HideShowBillingRateLevelUI(FormWinTag* form);
    void HideShowClassUI(FormWinTag* form);
    void HideShowOLBAliasUI(FormWinTag* form);
    void HideShowPriceLevelUI(FormWinTag* form);
    void LoadReportingPeriodEndsPickListUI(FormWinTag* form);
    void ShowCreditCardConsentUI(FormWinTag* form);
    void UpdateClearAllButtonUI(FormWinTag* form);
    void UpdatePriceLevelFilter();

    // What follows from an entry or a click.
    void OnLastNameChanged(FormWinTag* form);
    void OnShipToChosen(FormWinTag* form);
    void OnShipToButton(FormWinTag* form, short button);
    void DeleteChosenShipTo(FormWinTag* form);
    void ChangeTypeInForm(FormWinTag* form);

  private:
    CName& m_name;
};
