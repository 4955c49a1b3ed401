// Figures of the company file that change as people work.
#pragma once

class CDynamicPrefs {
  public:
    // How many transaction lines there are, for showing how far a walk over them has come.
    static int GetTotTargets();
    static void SetLastCashSaleDocNo(const char* number);
};
