// What a company's workers' compensation has beside its codes.
#pragma once

#include "platform/basekit/datetype32.h"

class WorkersCompManager {
  public:
    // The file of the rate history that holds the experience modifications: the factors by which
    // the insurer raises or lowers all premiums.
    static constexpr long expModFile = 56;

    static const WorkersCompManager* GetInstance();
    // It is part of the payroll.
    bool IsEnabled() const;
    // Since when today's factor is in force; LowDate when there is none.
    DateType32 GetCurrentExpModRateDate() const;
};
