// Figures of the company file that change as people work. All but the first are preferences, and
// PrefsWriteAll writes them; while no file is open they are those of a new company.
#pragma once

#include <string>

#include "platform/basekit/baltype.h"
#include "platform/rollbook/element_ref.h"

class CDynamicPrefs {
  public:
    // How many transaction lines there are, for showing how far a walk over them has come.
    static int GetTotTargets();
    static void SetLastCashSaleDocNo(const char* number);
    static std::string GetPhoneNumber();

    // Finance charges: where they go, and their percentage.
    static ElementRef GetFinChrgAccnt();

    // The rules for keeping card data.
    static bool GetCompanyWillBypassPABP();
    static void SetPromptAdminForPABP(bool prompt);
};

CDynamicPrefs* GetPDynPrefs();
