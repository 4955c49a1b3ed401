// What the current user may see and do.
#pragma once

bool PasswordShowBalances();
void SetShowBalances(bool shown);

// Whether the user may use a feature of the application: no approver refuses it. Nobody is told.
bool FeaturePermissionAvailable(int feature, int action);

// Sent when the user's rights have changed.
struct CNotifyDataPasswordLevelChange {};
