// What the current user may see and do.
#pragma once

#include "platform/basekit/datetype32.h"
#include "platform/basekit/result.h"

bool PasswordShowBalances();
void SetShowBalances(bool shown);

// Whether the user may use a feature of the application: no approver refuses it. Nobody is told.
bool FeaturePermissionAvailable(int feature, int action);

// Sent when the user's rights have changed.
struct CNotifyDataPasswordLevelChange {};

// Negative when a transaction may not lie between the two days because the books are closed there.
ResultCode PasswordDateTransAvailable(int, DateType32 from, DateType32 to, bool hasForm,
                                      bool hasTransactions);
