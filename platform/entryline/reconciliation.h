// Reconciling an account with its statements. What is remembered from one time to the next lies in
// the account, whose class this library doesn't know.
#pragma once

#include "platform/basekit/result.h"
#include "platform/commandhub/menu.h"
#include "platform/entrymill/account_types.h"

// The lines of such accounts are cleared one by one, as they appear on statements.
inline bool AccntTypeIsClearable(OvEnumerations::AccntTypeType type) {
    return DoAccntTypesMatch(type, OvEnumerations::ACCNT_TAKES_TRANSFERS);
}
inline bool AccountTypeIsReconcilable(OvEnumerations::AccntTypeType type) {
    return AccntTypeIsClearable(type);
}

// The command asks for the account itself where the selected one doesn't suit it.
inline void ReconSetReconMenuItemState(SetMenuStateTag* state) {
    GlueEnableMenuItem(state->m_menu, menuReconcile);
}

// Whether a reconciliation has been begun or finished.
template <class Account>
bool ReconAccntHasReconState(const Account& account) {
    return account.GetReconStmtDate().IsSet() || account.GetLastStmtDate().IsSet();
}

// The target goes on where the source has stopped. The caller locks and writes it.
template <class Account>
ResultCode ReconMergeAccountsDoMerge(const Account& source, Account& target) {
    target.InternalSetReconStmtDate(source.GetReconStmtDate());
    target.InternalSetReconStmtAmount(source.GetReconStmtAmount());
    target.InternalSetAdjustmentExchRate(source.GetAdjustmentExchRate());
    target.InternalSetServiceChargeDate(source.GetServiceChargeDate());
    target.InternalSetServiceChargeAmount(source.GetServiceChargeAmount());
    target.InternalSetServiceChargeExchRate(source.GetServiceChargeExchRate());
    target.InternalSetServiceChargeAccnt(source.GetServiceChargeAccnt());
    target.InternalSetServiceChargeClass(source.GetServiceChargeClass());
    target.InternalSetInterestDate(source.GetInterestDate());
    target.InternalSetInterestAmount(source.GetInterestAmount());
    target.InternalSetInterestExchRate(source.GetInterestExchRate());
    target.InternalSetInterestAccnt(source.GetInterestAccnt());
    target.InternalSetInterestClass(source.GetInterestClass());
    target.InternalSetCcPmtAccnt(source.GetCcPmtAccnt());
    target.InternalSetCcPayee(source.GetCcPayee());
    target.InternalSetCcMemo(source.GetCcMemo());
    return target.SetLastStmtDate(source.GetLastStmtDate());
}
