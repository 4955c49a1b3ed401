// The dialog that shows which price rules may apply to a customer or an item: all active ones whose
// conditions about customers, or about items, and whose currency fit.
#pragma once

class CAbstractEdListElement;

class CPriceRuleForEdlistDlg {
  public:
    explicit CPriceRuleForEdlistDlg(const CAbstractEdListElement& element) : m_element(element) {}
    void DoModal() const;

  private:
    const CAbstractEdListElement& m_element;
};
