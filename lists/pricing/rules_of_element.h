// The dialog that shows which price rules may apply to a customer or an item: all active ones but
// those that choose their customers or items one by one, and leave this one out.
#pragma once

class CAbstractEdListElement;

class CPriceRuleForEdlistDlg {
  public:
    explicit CPriceRuleForEdlistDlg(const CAbstractEdListElement& element) : m_element(element) {}
    void DoModal() const;

  private:
    const CAbstractEdListElement& m_element;
};
