// What can only be done while nobody else has the company file open. Each such feature has a
// number. An object of the class keeps others out from `AcquireLock` until it is released or goes.
#pragma once

#include <cstddef>

#include "platform/basekit/result.h"
#include "platform/basekit/status.h"
#include "platform/hostframe/modes.h"

class ASingleUserOnlyFeature {
  public:
    enum Feature {
        mergeElements = 21,
        changeItemToInventory = 23,
        changeNameType = 27,
        switchBalanceSheetType = 28,
        changeTypeOfUsedAccount = 36,
        changeReimbursement = 37,
        changeInventoryAccount = 38,
        changeItemPassedThru = 49,
        changeTaxAgencySetup = 63,
    };

    // Negative when it can't be done now.
    static ResultCode CheckSUOnlyFeatureAvailability(int feature) {
        return MultiUserMode() ? Result::fail : Result::ok;
    }
    static void ShowSUOLockFailureMessage(int feature);
    // Why it can't be done now. Where nobody can be shown it, `text` says it.
    static void Explain(int feature, char* text, std::size_t size);

    ASingleUserOnlyFeature() = default;
    ASingleUserOnlyFeature(const ASingleUserOnlyFeature&) = delete;
    ASingleUserOnlyFeature& operator=(const ASingleUserOnlyFeature&) = delete;
    ~ASingleUserOnlyFeature() { ReleaseLock(); }

    // Whether the person learns why it can't be done now.
    enum Refusal { told, silent };
    [[nodiscard]] bool AcquireLock(int feature, Refusal refusal = told);
    // Why that was refused: somebody else has the file open, or no lock can be noted.
    const Util::Status& GetFailure() const { return m_failure; }
    void ReleaseLock();
    // Whether this program has made sure that it is alone. Who tries to open the file now is turned
    // away, but counts as a user for a moment.
    static bool IsAlone() { return m_timesAlone > 0; }

  private:
    static inline int m_timesAlone = 0;

    Util::Status m_failure;
    bool m_isLocked = false;
    bool m_isAlone = false;
};
