// The dialog that applies price rules to a transaction.
#pragma once

class CApplyPriceRuleDlg {
  public:
    // The picture of the button that opens it, for as long as the application's modules run.
    static void LoadPriceRuleButton();
    static void FreePriceRuleButton();
};
