/*
 * Answers each question by reading the bank's record afresh, so what a bank has newly said counts
 * at once, and an unknown bank gets false.
 */
#include "platform/bankroute/connections.h"

#include "platform/bankwire/banks.h"
#include "platform/bankwire/online_accounts.h"

bool EBCache::IsBankOFX(const char* bankName) { return OnlineBank::Find(bankName).isOFX; }
bool EBCache::IsBankCreditCardOnly(const char* bankName) {
    return OnlineBank::Find(bankName).hasCreditCardsOnly;
}
bool EBCache::IsBrandingFileLinkPreferredS(const OEString& bankName) {
    return OnlineBank::Find(bankName.c_str()).prefersFileLink;
}
bool EBCache::IsAnyAcctExpFileLinkPreferred(std::uint32_t bankId) {
    return OnlineBank::Find(bankId).prefersFileLink;
}
// False too for an account that has no online record or whose numbers can't be opened.
bool EBCache::IsFileLinkPreferred(int account) {
    OVBAccntTag record;
    return OVBReadAccount(ElementRef(OvEnumerations::EL_ACCNT, account), &record) &&
           OnlineBank::Find(record.bankName).prefersFileLink;
}
